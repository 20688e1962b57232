/*
 * Lets drawing code work in unit px: the brush multiplies places and lengths by its scale and
 * passes them to the drawing functions, while angles, opacities and hardness go through unchanged.
 * It keeps no state between calls, so the order of calls matters only for what covers what.
 */
#pragma once

#include "base/types.h"
#include "draw/discs.h"
#include "draw/face_parts.h"
#include "draw/glow.h"
#include "draw/lines.h"
#include "draw/outlines.h"
#include "draw/pixel_buffer.h"
#include "draw/shaded.h"

#include <algorithm>

// Draws with unit px on a target of another scale. Where a width has a `least`, that is px of the target.
struct UnitBrush {
    // Held by reference, so the buffer must outlive the brush.
    const PixelBuffer& target;
    float scale = 1;

    void ellipse(Vec2 centre, float rx, float ry, float angle, ShadeColors colours, float alpha = 0.99f) const {
        fill_shaded_ellipse(target, centre * scale, rx * scale, ry * scale, angle, colours, alpha);
    }
    void capsule(Vec2 from, float from_radius, Vec2 to, float to_radius, ShadeColors colours,
                 float alpha = 0.99f) const {
        fill_shaded_capsule(target, from * scale, from_radius * scale, to * scale, to_radius * scale, colours, alpha);
    }
    void triangle(Vec2 a, Vec2 b, Vec2 c, Rgb colour, float alpha) const {
        fill_triangle(target, a * scale, b * scale, c * scale, colour, alpha);
    }
    void round_rect(Vec2 centre, float half_w, float half_h, float corner, Rgb colour, float alpha) const {
        fill_round_rect(target, centre * scale, half_w * scale, half_h * scale, corner * scale, colour, alpha);
    }
    void line(Vec2 from, Vec2 to, float width, Rgb colour, float alpha, float least = 0) const {
        // The larger of the two wins after scaling: width 0.8 at scale 0.5 is 0.4 px, which a
        // least of 0.7 raises to 0.7 px.
        draw_line(target, from * scale, to * scale, std::max(width * scale, least), colour, alpha);
    }
    void disc(Vec2 centre, float radius, Rgb colour, float alpha, float least = 0) const {
        fill_disc(target, centre * scale, std::max(radius * scale, least), colour, alpha);
    }
    void soft_disc(Vec2 centre, float radius, Rgb colour, float alpha) const {
        fill_soft_disc(target, centre * scale, radius * scale, colour, alpha);
    }
    void glow(Vec2 centre, float radius, Rgb colour, float alpha, float hardness) const {
        draw_glow(target, centre * scale, radius * scale, colour, alpha, hardness);
    }
    void sparkle(Vec2 centre, float radius, float alpha, float angle) const {
        draw_sparkle(target, centre * scale, radius * scale, alpha, angle);
    }
    // Unlike the other methods, only the place is multiplied here. half_width and height go on in
    // unit px, with the scale passed beside them.
    void ground_shadow(Vec2 ground, float half_width, float height = 0) const {
        draw_ground_shadow(target, ground * scale, half_width, scale, height);
    }
};
