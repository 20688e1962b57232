#pragma once

#include "base/types.h"
#include "draw/blend.h"
#include "draw/pixel_buffer.h"

// `root` is the middle of the upper end; `scale` the display scale.
void draw_hanging_icicle(const PixelBuffer& target, Vec2 root, float length, float thickness, float scale);

// What light does in a slice of an icicle.
struct IceLight {
    float frost = 0;
    float sheen = 0;
    float gloss = 0;
};

// Ice between the slice's left edge, -1, and its right one, 1: a bright band left of the middle, blue rims.
Ink ice_ink(const IceLight& light, float across);
