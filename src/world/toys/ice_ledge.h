#pragma once

#include "base/types.h"

#include <cstdint>
#include <vector>

struct LedgeIcicle {
    float dx = 0;  // from the ledge's left end
    float length = 0;
};

// A ledge drawn with the ice brush.
struct IceLedge {
    int64_t id = 0;                    // negative, so it never equals a window's handle
    std::vector<Vec2> points;          // in drawing order, 6 px apart or more
    std::vector<float> snow;           // depth of each 6 px from x_min on, at most 14
    std::vector<LedgeIcicle> icicles;  // at most 24
    float x_min = 0;
    float x_max = 0;
    float y = 0;  // mean of the points

    IceLedge(int64_t id, float x, float y);
};

float ice_ledge_y(const IceLedge& ledge, float x);
float ice_ledge_surface(const IceLedge& ledge, float x);  // the top of the snow on it
