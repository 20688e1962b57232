#pragma once

#include "renderer/companions/brush.h"
#include "world/companions/pet.h"

#include <optional>

// What lies around a companion and what it carries; unit px. Backs are drawn before it, fronts after it.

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
void draw_dig_back(const UnitBrush& brush, const DigPlace& place);
void draw_dig_front(const UnitBrush& brush, const DigPlace& place, const Pet& pet);

// The hole in the snow that its play has opened.
void draw_snow_hole_back(const UnitBrush& brush, const Pet& pet);
void draw_snow_hole_front(const UnitBrush& brush, const Pet& pet);

void draw_puddle(const UnitBrush& brush, const Pet& pet, float ground_y);
void draw_beat_effect(const UnitBrush& brush, const Pet& pet, float feet_y);
void draw_beat_prop(const UnitBrush& brush, const Pet& pet, float feet_y, float ground_y);
