#pragma once

#include "world/world.h"

#include <vector>

// Where signs and lights hang: on monitors that show them, and never under a panel.

// The sky of the first monitor with effects.
Rect open_sky(const World& world);

struct LightString {
    float x0 = 0;
    float x1 = 0;
    float y = 0;

    // 0 is its left end, 1 its right one; it sags in between.
    Vec2 at(float way) const;
};

// Over the highest of the window tops and ice ledges that can be seen, else along the top of a monitor.
LightString light_string(const World& world, const std::vector<SurfaceSpan>& anchors);
