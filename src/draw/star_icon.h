#pragma once

#include "base/types.h"
#include "draw/pixel_buffer.h"

// The star of the festive trees.
void draw_star_icon(const PixelBuffer& target, Vec2 centre, float size, float glow);
