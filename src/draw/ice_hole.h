#pragma once

#include "base/types.h"
#include "draw/pixel_buffer.h"

// A hole in the ice with moving water.
void draw_ice_hole(const PixelBuffer& target, Vec2 centre, float rx, float ry, float ripple, float ripple_x,
                   float glint, float glint_time, float alpha, float scale);
