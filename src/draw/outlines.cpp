/*
 * Turns plain shape requests into calls of the general fill and line functions, so no pixel is
 * touched here directly. The round rectangles are one turned box in a single colour, with angle 0
 * when upright. The carrot is layered from back to front: a dark rim, the shaded body, then two
 * short ridges across it.
 */
#include "draw/outlines.h"

#include "draw/lines.h"
#include "draw/shaded.h"
#include "draw/shapes.h"

#include <algorithm>
#include <cmath>

void fill_round_rect(const PixelBuffer& target, Vec2 centre, float half_w, float half_h, float corner, Rgb colour,
                     float alpha) {
    fill_turned_box(target, centre, half_w, half_h, corner, 0.0f, centre, {colour, colour}, alpha);
}

void fill_rotated_round_rect(const PixelBuffer& target, Vec2 centre, float half_w, float half_h, float corner,
                             float angle, Vec2 pivot, Rgb colour, float alpha) {
    fill_turned_box(target, centre, half_w, half_h, corner, angle, pivot, {colour, colour}, alpha);
}

void stroke_ellipse(const PixelBuffer& target, Vec2 centre, float rx, float ry, float width, Rgb colour, float alpha) {
    // Written as negated comparisons so that NaN is turned away as well as small values.
    if (!(alpha > 0.005f) || !(rx > 0.5f) || !(ry > 0.25f)) return;
    const ShadeColors colours{{0.94f * colour.r, 0.96f * colour.g, colour.b},
                              {std::min(1.08f * colour.r, 1.0f), std::min(1.06f * colour.g, 1.0f), colour.b}};
    fill_shape(target, Ring{centre, rx, ry, std::max(0.5f * width, 0.35f), alpha}, colours);
}

void draw_carrot(const PixelBuffer& target, Vec2 centre, float length, float girth, float angle, float size,
                 float alpha) {
    const Vec2 along{std::cos(angle), std::sin(angle)};
    const Vec2 across{-along.y, along.x};
    const float thickness = std::max(1.2f * size, 0.11f * girth);
    // Times `girth` this gives `thickness` back: girth 40 at size 1 has thickness 4.4 and part
    // 0.11. The floor of 0.01 avoids dividing by zero.
    const float part = thickness / std::max(girth, 0.01f);
    const Vec2 base = centre - along * (0.38f * length);
    const Vec2 tip = centre + along * (0.38f * length);

    // The rim must come before the body, which covers all but the edge that shows through the
    // sideways shift.
    fill_shaded_capsule(target, base + across * (0.25f * part * girth), 1.05f * thickness,
                        tip + across * ((0.1f * part + 0.01f) * girth), std::max(0.28f * thickness, 0.5f * size),
                        {{0.62f, 0.22f, 0.04f}, {0.48f, 0.16f, 0.03f}}, 0.55f * alpha);
    fill_shaded_capsule(target, base, thickness, tip + across * (0.01f * girth),
                        std::max(0.24f * thickness, 0.45f * size), {{1.0f, 0.62f, 0.16f}, {0.86f, 0.38f, 0.07f}},
                        alpha);

    struct Ridge {
        float place;  // along the carrot, of its length
        float reach;  // to each side, of its thickness
    };
    for (const Ridge ridge : {Ridge{-0.1672f, 0.7984f}, Ridge{0.0456f, 0.5968f}}) {
        // A negative place lies towards the thick end: -0.1672 of a length of 50 is 8.4 px before
        // the centre.
        const Vec2 middle = centre + along * (ridge.place * length);
        const Vec2 side = across * (0.55f * ridge.reach * part * girth);
        draw_line(target, middle - side, middle + side, std::max(0.45f * size, 0.45f), {0.68f, 0.26f, 0.05f},
                  0.65f * alpha);
    }
}
