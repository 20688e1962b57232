/*
 * Turns requests for shaded capsules, ellipses, boxes and quads into the shape records that
 * fill_shape paints. Sizes and alphas too small to see end here or in the helpers for boxes and
 * polygons.
 */
#include "draw/shaded.h"

#include "base/num.h"
#include "draw/shapes.h"

#include <algorithm>
#include <cmath>

void fill_shaded_capsule(const PixelBuffer& target, Vec2 from, float from_radius, Vec2 to, float to_radius,
                         ShadeColors colours, float alpha) {
    // One positive radius is enough, so a capsule may taper to a point.
    if (!(alpha > 0.003f) || !(std::max(from_radius, to_radius) > 0.0f)) return;
    fill_shape(target, Limb{from, to, from_radius, to_radius, alpha}, colours);
}

void fill_shaded_ellipse(const PixelBuffer& target, Vec2 centre, float rx, float ry, float angle, ShadeColors colours,
                         float alpha) {
    if (!(alpha > 0.003f) || !(rx > 0.2f) || !(ry > 0.2f)) return;
    fill_shape(target, Ellipse{centre, rx, ry, std::cos(angle), std::sin(angle), alpha}, colours);
}

void fill_shaded_round_box(const PixelBuffer& target, Vec2 centre, float half_w, float half_h, float corner,
                           float angle, Vec2 pivot, ShadeColors colours, float alpha) {
    // A corner can't be rounder than half the shorter side: 9 on a box of half sizes 10 and 8
    // becomes 8.
    const float round = clamp_to(corner, 0.0f, std::min(half_w, half_h));
    fill_turned_box(target, centre, half_w, half_h, round, angle, pivot, colours, alpha);
}

void fill_shaded_quad(const PixelBuffer& target, const std::array<Vec2, 4>& corners, ShadeColors colours, float alpha) {
    fill_polygon(target, corners, 0.001f, colours, alpha);
}
