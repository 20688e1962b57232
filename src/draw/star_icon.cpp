/*
 * Builds a five-pointed star from layers, back to front: a soft glow, five flat points each with a
 * shaded ridge, a round middle over the ridges' inner ends, and a sparkle on top. All lengths grow
 * with the size.
 */
#include "draw/star_icon.h"

#include "base/num.h"
#include "draw/discs.h"
#include "draw/glow.h"
#include "draw/lines.h"
#include "draw/shaded.h"

#include <cmath>

void draw_star_icon(const PixelBuffer& target, Vec2 centre, float size, float glow) {
    constexpr int points = 5;
    constexpr float step = two_pi / points;
    const auto at = [&](float radius, float angle) {
        return centre + Vec2{std::cos(angle), std::sin(angle)} * (radius * size);
    };

    draw_glow(target, centre, 17.0f * size, {1.0f, 0.9f, 0.36f}, 0.48f * glow, 0.28f);
    // The first tip is at -90 degrees, the others 72 apart. Neighbouring triangles share a base
    // corner, 36 degrees from either tip.
    for (int i = 0; i < points; ++i) {
        const float angle = static_cast<float>(i) * step - 0.5f * pi;
        const Vec2 tip = at(10.4f, angle);
        fill_triangle(target, tip, at(4.6f, angle - 0.5f * step), at(4.6f, angle + 0.5f * step), {0.96f, 0.74f, 0.14f},
                      0.98f);
        fill_shaded_capsule(target, centre, 1.9f * size, tip, 0.9f * size,
                            {{1.0f, 0.94f, 0.48f}, {0.94f, 0.68f, 0.14f}}, 0.95f);
    }
    fill_shaded_ellipse(target, centre, 4.232f * size, 4.232f * size, 0.0f,
                        {{1.0f, 0.98f, 0.74f}, {0.98f, 0.78f, 0.22f}}, 0.98f);
    draw_sparkle(target, centre, 11.5f * size, 0.78f + 0.2f * glow, 0.0f);
}
