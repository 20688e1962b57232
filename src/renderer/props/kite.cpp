/*
 * Paints a kite with its line and tail. draw_thing makes a tilted frame for the cloth, finds in it
 * where the line is tied and where the tail begins, and opens untilted frames at those two points
 * that face downwind. That way both hang by the wind and follow the kite without turning with it.
 * Line and tail are painted first and the cloth over them, so their upper ends are covered.
 */
#include "base/num.h"
#include "base/vectors.h"
#include "renderer/companions/colours.h"
#include "renderer/props/painters.h"

#include <array>
#include <cmath>

// A kite of four colours. Line and tail hang from it and blow with the wind, however it is tilted.

namespace {

using enum PartShape;

constexpr ShadeColors spar{{0.72f, 0.48f, 0.25f}, {0.42f, 0.25f, 0.12f}};
// In the cloth's own coordinates, so it has to go through cloth.at before it can serve as the
// origin of another frame.
constexpr Vec2 bridle{0, 2.5f};  // where the line is tied
// The lowest corner of the triangles below; move it together with them.
constexpr Vec2 bottom{0, 14};

// clang-format off
constexpr FigurePart kite_parts[] = {
    {Line,     {0, -11, 10.5f, -1.5f, 1.8f},       flat({0.24f, 0.22f, 0.3f}),  0.45f},
    {Line,     {10.5f, -1.5f, 0, 14, 1.8f},        flat({0.24f, 0.22f, 0.3f}),  0.45f},
    {Line,     {0, 14, -10.5f, -1.5f, 1.8f},       flat({0.24f, 0.22f, 0.3f}),  0.45f},
    {Line,     {-10.5f, -1.5f, 0, -11, 1.8f},      flat({0.24f, 0.22f, 0.3f}),  0.45f},
    {Triangle, {0, -1.5f, 0, -11, -10.5f, -1.5f},  flat({0.98f, 0.34f, 0.4f}),  1},
    {Triangle, {0, -1.5f, 0, -11, 10.5f, -1.5f},   flat({1, 0.82f, 0.28f}),     1},
    {Triangle, {0, -1.5f, -10.5f, -1.5f, 0, 14},   flat({0.26f, 0.8f, 0.88f}),  1},
    {Triangle, {0, -1.5f, 10.5f, -1.5f, 0, 14},    flat({0.96f, 0.48f, 0.2f}),  1},
    {Triangle, {0, -1.5f, 10.5f, -1.5f, 0, 14},    flat({0.62f, 0.24f, 0.08f}), 0.26f},
    {Triangle, {0, -1.5f, 0, 14, -5.4f, 6.2f},     flat({0.1f, 0.36f, 0.46f}),  0.22f},
    {Line,     {0, -11, 10.5f, -1.5f, 1},          flat({0.99f, 0.97f, 0.92f}), 0.94f},
    {Line,     {10.5f, -1.5f, 0, 14, 1},           flat({0.99f, 0.97f, 0.92f}), 0.94f},
    {Line,     {0, 14, -10.5f, -1.5f, 1},          flat({0.99f, 0.97f, 0.92f}), 0.94f},
    {Line,     {-10.5f, -1.5f, 0, -11, 1},         flat({0.99f, 0.97f, 0.92f}), 0.94f},
    {Capsule,  {0, -11, 0.52f, 0, 14, 0.52f},      spar,                        0.95f},
    {Capsule,  {-10.5f, -1.5f, 0.52f, 10.5f, -1.5f, 0.52f}, spar,               0.95f},
    {Ellipse,  {0, -1.5f, 1.35f, 1.35f},           {{1, 0.95f, 0.82f}, {0.72f, 0.54f, 0.28f}}, 1},
    {Glow,     {-2.6f, -4.8f, 3, 0.3f},            flat({1, 1, 1}),             0.36f},
};
// clang-format on

// It bows with the wind, most in its middle.
void draw_taut_line(const PartFrame& from, Vec2 hand, float flutter, float alpha) {
    constexpr int pieces = 6;
    // Turns the hand's place on the target into this frame's coordinates, in which the line starts
    // at the origin.
    const Vec2 end = from.place_of(hand * from.scale);
    // A single NaN or infinity would spoil each piece of the line, so none is drawn.
    if (!std::isfinite(end.x) || !std::isfinite(end.y)) return;
    // Between 1.5 and 3.7 sideways, so the line always bows to the same side.
    const float bow = 2.6f + 1.1f * std::sin(1.4f * flutter);
    Vec2 last;
    for (int i = 1; i <= pieces; ++i) {
        const float way = static_cast<float>(i) / pieces;
        // The sine is zero at the far end and 1 at the third of the six pieces, so the line still
        // meets the hand however far it bows.
        const Vec2 next = end * way + Vec2{bow * std::sin(pi * way), 0};
        from.line(last, next, 0.95f, {0.94f, 0.96f, 1}, 0.9f * alpha);
        last = next;
    }
}

void draw_torn_line(const PartFrame& from, float flutter, float alpha) {
    constexpr int pieces = 4;
    Vec2 last;
    for (int i = 1; i <= pieces; ++i) {
        const auto n = static_cast<float>(i);
        // Between 2 and 7, so the loose end stays on one side of the knot. The lag of 0.75 for
        // each piece makes the swing run down the line.
        const float aside = 4.5f + 2.5f * from.facing * std::sin(1.8f * flutter - 0.75f * n);
        // The share n / pieces lets the swing grow from the knot; the end hangs 14 below it.
        const Vec2 next{aside * n / pieces, 3.5f * n};
        from.line(last, next, 0.85f, {0.94f, 0.96f, 1}, 0.85f * alpha);
        last = next;
    }
}

// Two triangles that meet in the knot, with a bead over the joint. The way must have length 1,
// since it sets the size: for {1, 0} the corners lie 3.4 before and behind the knot and 2.1 to
// each side.
void draw_bow(const PartFrame& tail, Vec2 knot, Vec2 way, Rgb bright, Rgb dark, float alpha) {
    const Vec2 along = way * 3.4f;
    const Vec2 across = Vec2{-way.y, way.x} * 2.1f;
    tail.triangle(knot, knot - along + across, knot - along - across, bright, alpha);
    tail.triangle(knot, knot + along + across, knot + along - across, dark, alpha);
    tail.ellipse(knot, 1.15f, 1.15f, {{1, 0.98f, 0.9f}, dark}, alpha);
}

void draw_tail(const PartFrame& tail, float flutter, float alpha) {
    constexpr std::array<ShadeColors, 3> bows{{{{0.98f, 0.34f, 0.44f}, {0.68f, 0.14f, 0.24f}},
                                               {{1, 0.84f, 0.28f}, {0.76f, 0.54f, 0.1f}},
                                               {{0.3f, 0.88f, 0.84f}, {0.14f, 0.58f, 0.58f}}}};
    // Two pieces of tail for each bow and one place to start from, seven in all. Another colour in
    // bows lengthens this by itself.
    std::array<Vec2, 2 * bows.size() + 1> places;
    for (size_t i = 0; i < places.size(); ++i) {
        const auto n = static_cast<float>(i);
        const float way = n / static_cast<float>(places.size() - 1);
        // Both waves widen with the way along the tail, so its end whips more than its root.
        // Without the ripple it would run straight to 34 aside and 10 down.
        const float ripple = 1.4f * way * std::cos(0.9f * flutter - 0.4f * n) +
                             (1.8f + 4.4f * way) * std::sin(1.4f * flutter - 0.7f * n);
        places[i] = {34 * way, 10 * way + ripple};
        if (i > 0) tail.line(places[i - 1], places[i], 1.05f, {0.98f, 0.93f, 0.8f}, 0.92f * alpha);
    }
    for (size_t i = 0; i < bows.size(); ++i) {
        // Bows sit on places 2, 4 and 6, the last on the tip. Each takes its direction from the
        // piece of tail that leads to it.
        const Vec2 knot = places[2 * i + 2];
        draw_bow(tail, knot, unit(knot - places[2 * i + 1], 0.01f), bows[i].light, bows[i].shade, alpha);
    }
}

}  // namespace

void draw_thing(const PixelBuffer& target, const Prop& prop, const stage::Kite& kite, float scale) {
    const PartFrame cloth = prop_frame(target, prop, scale, 1, prop.angle);
    // No wind at all counts as wind to the right.
    const float downwind = kite.wind < 0 ? -1.0f : 1.0f;
    const PartFrame line(target, cloth.at(bridle), scale, downwind);
    // Without an end to hold it, the line is drawn short and loose.
    if (kite.line_end) {
        draw_taut_line(line, *kite.line_end, kite.flutter, prop.alpha);
    } else {
        draw_torn_line(line, kite.flutter, prop.alpha);
    }
    draw_tail({target, cloth.at(bottom), scale, downwind}, kite.flutter, prop.alpha);
    draw_parts(cloth, kite_parts, prop.alpha);
}
