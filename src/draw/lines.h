#pragma once

#include "base/types.h"
#include "draw/pixel_buffer.h"

// Round ends; `width` is the full width.
void draw_line(const PixelBuffer& target, Vec2 from, Vec2 to, float width, Rgb colour, float alpha);

// Radius and alpha run from one end to the other.
void draw_tapered_capsule(const PixelBuffer& target, Vec2 from, Vec2 to, float from_radius, float to_radius, Rgb colour,
                          float from_alpha, float to_alpha);

// The corners may come in either order.
void fill_triangle(const PixelBuffer& target, Vec2 a, Vec2 b, Vec2 c, Rgb colour, float alpha);

// `scale` is the display scale, for rims and least widths.
void draw_wood_stick(const PixelBuffer& target, Vec2 from, float from_radius, Vec2 to, float to_radius, float scale);
void draw_candy_stick(const PixelBuffer& target, Vec2 from, Vec2 to, float half_width, float turns, float scale);
