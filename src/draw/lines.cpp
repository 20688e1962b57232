/*
 * Draws lines, tapered strokes, triangles and two kinds of sticks. The plain ones are handed on as
 * shapes with a flat colour. The sticks instead give `paint` a function that works out the ink at
 * a point: it splits the point into a part along the axis and one across it, takes the distance to
 * the outline for the soft edge, and asks `wood` or `candy` for the body's colour.
 */
#include "draw/lines.h"

#include "base/num.h"
#include "base/vectors.h"
#include "draw/blend.h"
#include "draw/discs.h"
#include "draw/shapes.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace {

// `reach` has to include radius, rim and soft edge, or the box cuts the stick off.
PixelBox box_around_line(const PixelBuffer& target, Vec2 from, Vec2 to, float reach) {
    return pixel_box(target, std::min(from.x, to.x) - reach, std::min(from.y, to.y) - reach,
                     std::max(from.x, to.x) + reach, std::max(from.y, to.y) + reach);
}

// A stick's long axis and the direction across it that points to the right.
struct Axis {
    Vec2 along;
    Vec2 across;
    float length = 0;
};

Axis axis_of(Vec2 from, Vec2 to) {
    const Vec2 way = to - from;
    // The lower limit avoids a division by zero when both ends coincide.
    const float distance = std::max(length_of(way), 0.01f);
    const Vec2 along = way * (1.0f / distance);
    // Across points right whether the stick runs up or down: along (0, 1) and (0, -1) both give
    // (1, 0). So swapping the ends of a stick that isn't level doesn't move its lit side.
    return {along, {std::fabs(along.y), along.y < 0.0f ? along.x : -along.x}, distance};
}

// Lit from the left, with a warm light on the right edge; `across` is -1..1.
Rgb wood(float across) {
    constexpr Rgb pale{0.85f, 0.61f, 0.35f};
    constexpr Rgb brown{0.61f, 0.39f, 0.19f};
    constexpr Rgb dark{0.33f, 0.18f, 0.08f};
    constexpr Rgb rim_light{0.58f, 0.37f, 0.19f};
    // Fully pale up to -0.35, brown at about 0.47, and 0.74 at the right edge, roughly halfway
    // from brown to dark.
    const float shade = clamp_to((across + 0.35f) * 0.55f, 0.0f, 1.0f);
    const Rgb body = shade >= 0.45f ? mix(brown, dark, (shade - 0.45f) / 0.55f) : mix(pale, brown, shade / 0.45f);
    return across > 0.65f ? mix(body, rim_light, (across - 0.65f) / 0.35f * 0.16f) : body;
}

// Red and white stripes that wind around the stick; `across` is -1..1, `along` 0..1.
Rgb candy(float across, float along, float turns) {
    constexpr Rgb red{0.86f, 0.16f, 0.20f};
    constexpr Rgb white{0.99f, 0.96f, 0.92f};
    // The arcsine turns the place across into an angle around a round stick, so stripes crowd
    // together at its edges. It needs `across` within -1..1, which the caller clamps.
    const float turn = std::asin(across) / pi * 1.15f + along * turns;
    // The steep sine makes flat stripes with narrow blends: pure red below about -0.18, pure white
    // above 0.18.
    const float stripe = clamp_to(std::sin(turn * two_pi) * 2.8f + 0.5f, 0.0f, 1.0f);
    const float light = 1.0f - clamp_to((across + 0.3f) * 0.34f, 0.0f, 0.52f);
    return scaled(mix(red, white, stripe), light);
}

}  // namespace

void draw_line(const PixelBuffer& target, Vec2 from, Vec2 to, float width, Rgb colour, float alpha) {
    if (!(alpha > 0.003f) || !(width > 0.0f)) return;
    const float radius = 0.5f * width;
    fill_shape(target, Limb{from, to, radius, radius, alpha}, colour);
}

void draw_tapered_capsule(const PixelBuffer& target, Vec2 from, Vec2 to, float from_radius, float to_radius, Rgb colour,
                          float from_alpha, float to_alpha) {
    // Gives up only if both ends are invisible, since a streak may fade out towards one of them.
    if (!(from_alpha > 0.003f) && !(to_alpha > 0.003f)) return;
    const Vec2 way = to - from;
    // Ends less than half a pixel apart give no useful direction, so a disc at `to` stands in.
    if (dot(way, way) < 0.25f) {
        fill_soft_disc(target, to, to_radius > 0.5f ? to_radius : 0.5f, colour, to_alpha);
        return;
    }
    fill_shape(target, Streak{from, to, from_radius, to_radius, std::min(from_alpha, 1.0f), std::min(to_alpha, 1.0f)},
               colour);
}

void fill_triangle(const PixelBuffer& target, Vec2 a, Vec2 b, Vec2 c, Rgb colour, float alpha) {
    fill_polygon(target, std::array{a, b, c}, 0.0f, {colour, colour}, alpha);
}

void draw_wood_stick(const PixelBuffer& target, Vec2 from, float from_radius, Vec2 to, float to_radius, float scale) {
    constexpr Rgb bark{0.21f, 0.11f, 0.05f};
    // Follows the scale within limits in pixels: 0.95 at scale 1, but 0.7 at scale 0.5 and 2.2 at
    // scale 3.
    const float rim = clamp_to(0.95f * scale, 0.7f, 2.2f);
    const Axis axis = axis_of(from, to);
    const PixelBox box = box_around_line(target, from, to, std::max(from_radius, to_radius) + rim + 1.5f);
    paint(target, box, [&](Vec2 point) {
        const Vec2 place = point - from;
        // Clamping finds the nearest place on the axis; beyond an end the distance is measured
        // from that end, which rounds it.
        const float way = clamp_to(dot(place, axis.along) / axis.length, 0.0f, 1.0f);
        // The lower limit also keeps the division by `radius` below from reaching zero.
        const float radius = std::max(0.5f, from_radius + (to_radius - from_radius) * way);
        const Vec2 off_axis = place - axis.along * (axis.length * way);
        const float inside = radius - length_of(off_axis);
        const float cover = clamp_to(inside + rim + 0.5f, 0.0f, 1.0f);
        if (cover <= 0.003f) return Ink{};
        const float across = clamp_to(dot(off_axis, axis.across) / radius, -1.0f, 1.0f);
        // Two soft edges: wood turns to bark around the radius, and bark fades out at the rim.
        // With a rim of 0.95, a point on the radius is half wood, half bark; 0.95 px outside it,
        // the cover is 0.5.
        return Ink{mix(bark, wood(across), clamp_to(inside + 0.5f, 0.0f, 1.0f)), cover * 0.99f};
    });
}

void draw_candy_stick(const PixelBuffer& target, Vec2 from, Vec2 to, float half_width, float turns, float scale) {
    if (!(half_width > 0.5f)) return;
    constexpr Rgb outline{0.34f, 0.08f, 0.10f};
    const float rim = clamp_to(0.85f * scale, 0.6f, 1.8f);
    const Axis axis = axis_of(from, to);
    const PixelBox box = box_around_line(target, from, to, half_width + rim + 1.5f);
    paint(target, box, [&](Vec2 point) {
        const float along = dot(point - from, axis.along);
        const float across = dot(point - from, axis.across);
        // Positive beyond either end. The ends are flat, unlike the wooden stick's, and only the
        // outline's corners are round: 3 past the end and 4 past the side make a distance of 5.
        const float past_end = std::max(-along, along - axis.length);
        const float past_side = std::fabs(across) - half_width;
        const float outside = past_end > 0.0f ? length_of({past_end, std::max(past_side, 0.0f)}) : past_side;
        const float cover = clamp_to(rim - outside + 0.5f, 0.0f, 1.0f);
        if (cover <= 0.003f) return Ink{};
        // `along` becomes a share of the length, so `turns` counts the red and white pairs from
        // end to end, however long the stick is.
        const Rgb body =
            candy(clamp_to(across / half_width, -1.0f, 1.0f), clamp_to(along / axis.length, 0.0f, 1.0f), turns);
        return Ink{mix(outline, body, clamp_to(0.5f - outside, 0.0f, 1.0f)), cover * 0.99f};
    });
}
