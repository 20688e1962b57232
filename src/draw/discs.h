#pragma once

#include "base/types.h"
#include "draw/pixel_buffer.h"

// Places, sizes and angles of all shapes are device px and clockwise radians, alpha is 0..1. A shape that isn't finite,
// misses the buffer or has no alpha above 0.003 draws and marks nothing.

void fill_soft_disc(const PixelBuffer& target, Vec2 centre, float radius, Rgb colour, float alpha);
void fill_disc(const PixelBuffer& target, Vec2 centre, float radius, Rgb colour, float alpha);

// A glittering star with slowly turning arms; reaches 1.4 radius.
void draw_sparkle(const PixelBuffer& target, Vec2 centre, float radius, float alpha, float angle);

// A small pink heart without a soft edge.
void draw_heart(const PixelBuffer& target, Vec2 centre, float size, float alpha);
