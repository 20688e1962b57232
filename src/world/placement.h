#pragma once

#include "world/ground_things.h"

#include <cstdint>
#include <vector>

// The first candidate with room, or the best place there is.
float place_on_strip(const World& world, size_t strip, const std::vector<float>& candidates, float half_width,
                     ItemKind kind);
std::vector<Obstacle> collect_obstacles(const World& world, ItemKind kind);
bool ground_spot_free(const World& world, size_t strip, float x, float half_width,
                      const std::vector<Obstacle>& obstacles);

// A click into the sky.
void sky_click(World& world, float x, float y, WeatherEffect effect);
void snow_puff_at(World& world, float x, float y, float width, float height);
