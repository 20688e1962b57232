#pragma once

#include "base/types.h"
#include "draw/pixel_buffer.h"

// `root` is the middle of the upper end; `scale` the display scale.
void draw_hanging_icicle(const PixelBuffer& target, Vec2 root, float length, float thickness, float scale);
