#pragma once

#include "world/weather/fireworks.h"

#include <cstddef>
#include <vector>

// What fireworks throw into the sky.

inline constexpr size_t most_sparks = 2500;
inline constexpr size_t most_smoke = 72;

// Steps every entry, the last one first, and takes out those for which `is_over` says so.
template <typename T, typename Step>
void step_all(std::vector<T>& list, Step is_over) {
    for (size_t i = list.size(); i-- > 0;) {
        if (!is_over(list[i])) continue;
        list[i] = list.back();
        list.pop_back();
    }
}

// Everything that shines or drifts has its colour in three fields.
template <typename Light>
Rgb colour_of(const Light& light) {
    return {light.r, light.g, light.b};
}

template <typename Light>
void set_colour(Light& light, Rgb colour) {
    light.r = colour.r;
    light.g = colour.g;
    light.b = colour.b;
}

Rgb draw_rocket_colour();

void burst(FireworksShow& show, const Rocket& rocket);
void step_shells(FireworksShow& show, float dt);
void step_sparks(FireworksShow& show, float dt);
