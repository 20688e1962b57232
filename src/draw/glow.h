#pragma once

#include "base/types.h"
#include "draw/pixel_buffer.h"

// Light that fades outward; `hardness` 0..1 keeps more of it near the middle.
void draw_glow(const PixelBuffer& target, Vec2 centre, float radius, Rgb colour, float alpha, float hardness);
