/*
 * Paints the print of a body lying in snow, with wings and legs swept out to both sides.
 * draw_thing packs the prop and the angel into one Hollow, from which the helpers take position,
 * unit lengths, opacity, spread and tilt. Layers go on from back to front: pale rims first, then
 * wings and legs, then the blue body and head over their roots, and last the glow, twinkles and
 * motes.
 */
#include "base/num.h"
#include "renderer/props/painters.h"

#include <algorithm>
#include <cmath>

// What somebody has pressed into the snow with wide wings.

namespace {

constexpr Rgb ridge{0.98f, 0.99f, 1};
constexpr Rgb edge{0.97f, 0.99f, 1};

// A hollow in px of the target. Its widths and heights have units of their own: large ones grow no taller.
struct Hollow {
    const PixelBuffer& target;
    float scale;
    float alpha;
    Vec2 middle;
    // Target px per unit across. With size 2 and scale 3 it is 6, while h stops at 1.28 * 3 =
    // 3.84.
    float w;
    float h;
    float spread;
    float tilt;  // of who lay there

    // Below this the wings and head count as upright, though the ellipses still turn by their
    // share of the tilt.
    bool is_tilted() const { return std::fabs(tilt) > 0.05f; }
    Vec2 at(float x, float y) const { return middle + Vec2{x * w, y * h}; }
    void ellipse(Vec2 centre, float rx, float ry, float turn, ShadeColors colours, float opacity) const {
        fill_shaded_ellipse(target, centre, rx * w, ry * h, turn * tilt, colours, opacity * alpha);
    }
    // Ends and width are already target px here, so callers scale them first; groove() likewise
    // takes px points, but radii in units of h.
    void line(Vec2 from, Vec2 to, float width, Rgb colour, float opacity) const {
        draw_line(target, from, to, width, colour, opacity * alpha);
    }
    void groove(Vec2 from, float from_radius, Vec2 to, float to_radius, ShadeColors colours, float opacity) const {
        fill_shaded_capsule(target, from, from_radius * h, to, to_radius * h, colours, opacity * alpha);
    }
};

// A fan of five feathers between ridges of pushed-up snow. A tilted angel has swept farther on one side.
void draw_side(const Hollow& snow, float side) {
    // Negative on the side that swept farther. With tilt 0.4 the left side gets -0.4: its wing is
    // 1.52 times as long and `lower` is 3 * h, down the screen. The right side gets 0.4, a wing of
    // 0.38 and the same distance upwards.
    const float lean = snow.is_tilted() ? snow.tilt * side : 0;
    const float wing = (7 + 18.5f * snow.spread) * snow.w * (lean < 0 ? 1.52f : lean > 0 ? 0.38f : 1);
    const float leg = (4.4f + 9.2f * snow.spread) * snow.w * (lean < 0 ? 1.42f : lean > 0 ? 0.45f : 1);
    const float lower = -7.5f * lean * snow.h;
    // Mirrors x for the side but takes px, unlike Hollow::at.
    const auto beside = [&](float x, float y) { return snow.middle + Vec2{side * x, y}; };

    const Vec2 tip = beside(2 * snow.w + wing, -0.1f * snow.h + 0.6f * lower);
    snow.line(beside(0.92f * wing, -(2.6f + 1.3f * snow.spread) * snow.h + lower), tip, 1.65f * snow.h, ridge, 0.82f);
    snow.line(tip, beside(0.85f * wing, (2.2f + 0.8f * snow.spread) * snow.h + 0.3f * lower), 1.65f * snow.h, ridge,
              0.82f);

    const Vec2 shoulder = beside(3.8f * snow.w, -0.5f * snow.h + 0.25f * lower);
    Vec2 last;
    for (int i = 0; i < 5; ++i) {
        const float share = static_cast<float>(i) / 4;
        // Runs from -0.54 to 0.36 over the five feathers. A spread above 1 opens the fan no
        // further, yet still lengthens the wing.
        const float angle = (-0.54f + 0.9f * share) * std::min(snow.spread, 1.0f);
        const float reach = (0.82f + 0.18f * std::sin(pi * share)) * wing;
        // The clamp keeps long wings as flat as the body. At spread 1 on the far-swept side, the
        // first feather would rise 0.24 * 31.8 * 0.51 = 3.9 units of w; it stops at 3.6 * h.
        const Vec2 feather = shoulder + Vec2{side * reach * std::cos(angle),
                                             clamp_to(0.24f * reach * std::sin(angle), -3.6f * snow.h, 3.2f * snow.h) +
                                                 (0.8f - 0.45f * share) * lower};
        snow.groove(shoulder, 1.45f, feather, 1.15f + 0.6f * snow.spread, {{0.32f, 0.54f, 0.84f}, {0.62f, 0.8f, 0.96f}},
                    0.88f);
        snow.line(shoulder + Vec2{side * 2 * snow.w, 0}, feather, 0.65f * snow.scale, {0.24f, 0.44f, 0.74f}, 0.58f);
        if (i > 0) snow.line(last, feather, 1.2f * snow.scale, edge, 0.75f);
        last = feather;
    }

    const float lift = lean > 0 ? 1.2f : 0;
    const Vec2 foot = beside(2.2f * snow.w + leg, (3.8f + 0.9f * snow.spread - lift) * snow.h);
    snow.groove(beside(2.2f * snow.w, 1.8f * snow.h), 1.25f, foot, 1.45f, {{0.34f, 0.56f, 0.85f}, {0.62f, 0.8f, 0.96f}},
                0.84f);
    snow.line(beside(1.5f * snow.w, 4.4f * snow.h), foot + Vec2{side * snow.w, 0.8f * snow.h}, 1.2f * snow.scale, edge,
              0.74f);
}

void draw_twinkles(const Hollow& snow, float phase) {
    const float strength = 0.5f + 0.5f * std::sin(1.4f * phase);
    const auto twinkle = [&](Vec2 place, float k, float turn) {
        draw_sparkle(snow.target, place, (2 + 1.5f * k) * snow.scale, (0.45f + 0.45f * k) * snow.alpha, turn);
    };
    // The two take turns: one is brightest when the other is faintest.
    twinkle(snow.at(-10.5f, -2.2f), strength, 0.4f * phase);
    twinkle(snow.at(10.5f, -2), 1 - strength, -0.4f * phase);
}

// Four motes rise from a finished angel, one after the other.
void draw_motes(const Hollow& snow, const Prop& prop) {
    for (int i = 0; i < 4; ++i) {
        const auto n = static_cast<float>(i);
        // Neighbours start 0.27 of a climb apart; k is the part of the climb done, from 0 up to 1.
        const float way = 0.38f * prop.phase + 0.27f * n;
        const float k = way - std::floor(way);
        // Fades in over the first 18% and out over the last quarter, so the jump from the top back
        // to the bottom happens at strength 0.
        const float strength = std::min(k / 0.18f, 1.0f) * std::min(4 * (1 - k), 1.0f) * snow.alpha;
        const float aside = 8.5f * n - 12.75f + 3.5f * std::sin(1.3f * prop.phase + 2.1f * n);
        // Height is counted from the prop in scene units, so a bigger angel spreads its motes
        // wider but sends them no higher.
        const Vec2 place{snow.middle.x + aside * snow.w, (prop.y - 2 - 26 * k) * snow.scale};
        const float radius = (2.6f + 1.8f * (1 - k)) * snow.scale;
        draw_glow(snow.target, place, 1.8f * radius, {0.78f, 0.94f, 1}, 0.32f * strength, 0.3f);
        draw_sparkle(snow.target, place, radius, 0.92f * strength, 0.8f * prop.phase + n);
    }
}

}  // namespace

void draw_thing(const PixelBuffer& target, const Prop& prop, const stage::SnowAngel& angel, float scale) {
    const Hollow snow{.target = target,
                      .scale = scale,
                      .alpha = std::min(prop.alpha, 1.0f),
                      .middle = Vec2{prop.x, prop.y + 5.2f} * scale,
                      .w = angel.size * scale,
                      .h = std::min(angel.size, 1.28f) * scale,
                      .spread = clamp_to(angel.wings, 0, 1.25f),
                      .tilt = clamp_to(prop.angle, -0.6f, 0.6f)};
    const float head = snow.is_tilted() ? 8 * snow.tilt : 0;
    snow.ellipse(snow.at(0, 0.8f), 10.6f, 4.4f, 0.35f, {ridge, {0.82f, 0.91f, 0.99f}}, 0.72f);
    snow.ellipse(snow.at(head, -3.3f), 5.4f, 2.5f, 1.1f, {ridge, {0.84f, 0.92f, 0.99f}}, 0.76f);
    if (snow.spread > 0.02f) {
        for (const float side : {-1.0f, 1.0f}) draw_side(snow, side);
    }
    snow.ellipse(snow.at(0, 0.5f), 7.2f, 3.2f, 0.4f, {{0.28f, 0.48f, 0.78f}, {0.56f, 0.76f, 0.95f}}, 0.94f);
    snow.ellipse(snow.at(head, -3), 4.2f, 2, 1.1f, {{0.26f, 0.46f, 0.76f}, {0.54f, 0.74f, 0.94f}}, 0.95f);
    draw_glow(target, snow.at(0, -0.5f), 5.4f * snow.w, {0.22f, 0.44f, 0.74f}, 0.34f * snow.alpha, 0.25f);
    if (snow.spread > 0.35f) draw_twinkles(snow, prop.phase);
    if (angel.finished) draw_motes(snow, prop);
}
