#pragma once

#include "base/types.h"
#include "draw/pixel_buffer.h"

void fill_round_rect(const PixelBuffer& target, Vec2 centre, float half_w, float half_h, float corner, Rgb colour,
                     float alpha);

// `centre` is the place before the turn about `pivot`.
void fill_rotated_round_rect(const PixelBuffer& target, Vec2 centre, float half_w, float half_h, float corner,
                             float angle, Vec2 pivot, Rgb colour, float alpha);

// The lower half is brighter.
void stroke_ellipse(const PixelBuffer& target, Vec2 centre, float rx, float ry, float width, Rgb colour, float alpha);

// `size` is the display scale, for rims and least widths.
void draw_carrot(const PixelBuffer& target, Vec2 centre, float length, float girth, float angle, float size,
                 float alpha);
