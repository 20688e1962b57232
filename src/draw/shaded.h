#pragma once

#include "base/types.h"
#include "draw/pixel_buffer.h"

#include <array>

// The colours of a shape's top and bottom; the same twice = flat.
struct ShadeColors {
    Rgb light;
    Rgb shade;

    friend bool operator==(const ShadeColors&, const ShadeColors&) = default;
};

void fill_shaded_capsule(const PixelBuffer& target, Vec2 from, float from_radius, Vec2 to, float to_radius,
                         ShadeColors colours, float alpha);
void fill_shaded_ellipse(const PixelBuffer& target, Vec2 centre, float rx, float ry, float angle, ShadeColors colours,
                         float alpha);

// `centre` is the place before the turn about `pivot`.
void fill_shaded_round_box(const PixelBuffer& target, Vec2 centre, float half_w, float half_h, float corner,
                           float angle, Vec2 pivot, ShadeColors colours, float alpha);

// Convex, corners in either order; shaded by height on the screen.
void fill_shaded_quad(const PixelBuffer& target, const std::array<Vec2, 4>& corners, ShadeColors colours, float alpha);
