/*
 * Holds the picture names for each season and hands them out as spans over constant arrays, which
 * stay valid for the whole run. A place in an array is the index by which a picture is chosen, so
 * reordering changes what an index means. The size of each array must match its entries: a surplus
 * place would be an empty name, which is_seasonal_wallpaper_path finds in every path.
 */
#include "config/wallpapers.h"

#include <array>

namespace {

// clang-format off
constexpr std::array<std::string_view, 14> snow{
    "wp-winter-mountain-hut-blue-hour",
    "wp-snowy-alpine-town",
    "wp-snowy-cabin",
    "wp-snowy-city-lanterns",
    "wp-snowy-lantern",
    "wp-snowy-metro-night",
    "wp-snowy-nordic-city",
    "wp-snowy-town-twilight",
    "wp-winter-pines",
    "wp-winter-village",
    "wp-winter-wonderland",
    "wp-winter-forest-dawn",
    "wp-cabin-window-view",
    "wp-mountain-viaduct-night",
};

// Two of these are in the list for snow as well; a name may be in several lists, but each list has
// it once.
constexpr std::array<std::string_view, 7> fireworks{
    "wp-fireworks-seaside-town",
    "wp-fireworks-snowy-castle",
    "wp-harbor-fireworks",
    "wp-snowy-city-lanterns",
    "wp-snowy-metro-night",
    "wp-fireworks-lake-village",
    "wp-fireworks-old-town-river",
};

constexpr std::array<std::string_view, 7> rain{
    "wp-rain-old-town-evening",
    "wp-rainy-cafe",
    "wp-rain-window-cozy",
    "wp-rain-forest-cabin",
    "wp-rain-tram-boulevard",
    "wp-rain-autumn-park",
    "wp-rain-mountain-village",
};

constexpr std::array<std::string_view, 6> sakura{
    "wp-sakura-canal-evening",
    "wp-sakura-dusk",
    "wp-sakura-river-morning",
    "wp-sakura-temple-steps",
    "wp-sakura-night-lanterns",
    "wp-sakura-mountain-lake",
};

constexpr std::array<std::string_view, 6> autumn{
    "wp-autumn-lakeside-boathouse",
    "wp-misty-forest",
    "wp-autumn-alpine-village",
    "wp-autumn-forest-stream",
    "wp-autumn-countryside-dawn",
    "wp-autumn-vineyard-sunset",
};

// The two snowy names come from the list for snow, and wp-aurora-frozen-lake is used again for
// starfall.
constexpr std::array<std::string_view, 7> aurora{
    "wp-aurora-glass-cabin",
    "wp-aurora-red-fishing-huts",
    "wp-aurora-cottage",
    "wp-snowy-cabin",
    "wp-snowy-nordic-city",
    "wp-aurora-frozen-lake",
    "wp-aurora-fjord-village",
};

constexpr std::array<std::string_view, 9> starfall{
    "wp-starfall-coastal-lighthouse",
    "wp-starfall-alpine-lake",
    "wp-starfall-desert-dunes",
    "wp-starfall-snowy-valley",
    "wp-mountain-viaduct-night",
    "wp-aurora-frozen-lake",
    "wp-snowy-metro-night",
    "wp-sakura-mountain-lake",
    "wp-fireworks-lake-village",
};

// Four names of its own and five from sakura, autumn and rain.
constexpr std::array<std::string_view, 9> fireflies{
    "wp-fireflies-river-valley",
    "wp-fireflies-forest-pond",
    "wp-fireflies-meadow-dusk",
    "wp-fireflies-lantern-garden",
    "wp-sakura-night-lanterns",
    "wp-autumn-vineyard-sunset",
    "wp-misty-forest",
    "wp-sakura-dusk",
    "wp-rain-forest-cabin",
};
// clang-format on

}  // namespace

// The result is never empty, so callers can take an index modulo its size.
std::span<const std::string_view> season_wallpapers(WeatherEffect season) {
    switch (season) {
        case WeatherEffect::Snow:
            return snow;
        case WeatherEffect::Fireworks:
            return fireworks;
        case WeatherEffect::Rain:
            return rain;
        case WeatherEffect::Sakura:
            return sakura;
        case WeatherEffect::Autumn:
            return autumn;
        case WeatherEffect::Aurora:
            return aurora;
        case WeatherEffect::Starfall:
            return starfall;
        case WeatherEffect::Fireflies:
            return fireflies;
    }
    // Reached for a number cast to WeatherEffect that none of the cases has.
    return snow;
}
