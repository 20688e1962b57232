#pragma once

#include "config/settings.h"

#include <array>
#include <string_view>

// What all have to know of a weather.
struct WeatherTraits {
    std::string_view name;
    bool wintry = false;        // companions dig in the snow and make it fly
    bool drops_leaves = false;  // leaves or petals come to rest
    bool restless = false;      // always something fast in it: every frame counts
};

inline constexpr std::array<WeatherTraits, weather_count> weather_table = std::to_array<WeatherTraits>({
    {.name = "Snow", .wintry = true},
    {.name = "Fireworks", .restless = true},
    {.name = "Rain", .restless = true},
    {.name = "Sakura", .drops_leaves = true},
    {.name = "Autumn", .drops_leaves = true},
    {.name = "Aurora", .wintry = true},
    {.name = "Starfall", .restless = true},
    {.name = "Fireflies", .restless = true},
});

constexpr const WeatherTraits& traits_of(WeatherEffect effect) {
    return weather_table[static_cast<size_t>(effect) % weather_count];
}
