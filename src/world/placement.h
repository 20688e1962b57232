#pragma once

#include "world/ground_things.h"

#include <cstdint>
#include <vector>

// Where whatever has no place yet is put: the first strip that shows it, 0 when none does.
size_t first_open_strip(const World& world);

// On a monitor that was switched off.
bool on_dark_strip(const World& world, float x);

// The first candidate with room, or the best place there is.
float place_on_strip(const World& world, size_t strip, const std::vector<float>& candidates, float half_width,
                     GroundThingKind kind);
std::vector<Obstacle> collect_obstacles(const World& world, GroundThingKind kind);
bool ground_spot_free(const World& world, size_t strip, float x, float half_width,
                      const std::vector<Obstacle>& obstacles);

// Out from behind docks and the settings panel; stays when they leave no room.
float clear_of_panels(const World& world, float x, float half_width);

// A click into the sky.
void sky_click(World& world, float x, float y, WeatherEffect effect);
void snow_puff_at(World& world, float x, float y, float width, float height);
