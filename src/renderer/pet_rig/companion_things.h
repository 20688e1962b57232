#pragma once

#include "renderer/pet_rig/brush.h"
#include "world/cute_pets/pet.h"

#include <optional>

// What lies around a companion and what it carries; logical px. Backs are drawn before it, fronts after it.

// Where it digs, or where it dug: that hole closes slowly.
struct DigPlace {
    Vec2 ground;
    float facing = 1;
    float width = 1;
    float height = 1;
    float alpha = 1;
    float heap = 0;  // of the snow thrown up: 1 while it digs, then it falls into the hole
};

std::optional<DigPlace> dig_place(const Pet& pet, float ground_y, bool digging);
void draw_dig_back(const LogicalBrush& brush, const DigPlace& place);
void draw_dig_front(const LogicalBrush& brush, const DigPlace& place, const Pet& pet);

// The hole in the snow that its play has opened.
void draw_snow_hole_back(const LogicalBrush& brush, const Pet& pet);
void draw_snow_hole_front(const LogicalBrush& brush, const Pet& pet);

void draw_puddle(const LogicalBrush& brush, const Pet& pet, float ground_y);
void draw_beat_effect(const LogicalBrush& brush, const Pet& pet, float feet_y);
void draw_beat_prop(const LogicalBrush& brush, const Pet& pet, float feet_y, float ground_y);
