/*
 * Draws a striped scarf in three states by laying a row of points along its middle and handing
 * them to one shared strip painter. The points are already px of the target by then, while widths
 * and stitches still get their size from `unit`. The strip paints the wool first, then the stripes
 * over it, then the fringes at its ends. What differs between the states is how the points are
 * found: a rippling wave, a tail that swings from the neck, or a fixed curve between two ends.
 */
#include "base/vectors.h"
#include "renderer/props/painters.h"

#include <array>
#include <cmath>
#include <span>

// The striped scarf: loose, round somebody's neck, or between two who pull at it.

namespace {

constexpr ShadeColors wool{{0.92f, 0.24f, 0.36f}, {0.64f, 0.11f, 0.21f}};
constexpr Rgb cream{0.99f, 0.96f, 0.9f};
constexpr Rgb teal{0.18f, 0.74f, 0.68f};

// A quarter turn that keeps the length: (1, 0) becomes (0, -1), which is up, as y grows downwards.
constexpr Vec2 across(Vec2 v) {
    return {v.y, -v.x};
}

void draw_fringe(const PixelBuffer& target, Vec2 from, Vec2 end, float unit, float alpha) {
    // The direction runs from the inner neighbour to the end, so the threads point away from the
    // wool. The `::` is needed because the parameter `unit` hides the function.
    const Vec2 along = ::unit(end - from, 0.01f) * unit;
    const Vec2 aside = across(along) * 1.6f;
    draw_line(target, end, end + along * 4 + aside, 0.75f * unit, {0.86f, 0.2f, 0.32f}, 0.92f * alpha);
    draw_line(target, end, end + along * 4.6f, 0.75f * unit, cream, 0.92f * alpha);
    draw_line(target, end, end + along * 4 - aside, 0.75f * unit, {0.86f, 0.2f, 0.32f}, 0.92f * alpha);
}

// Along px of the target; `unit` is that of its stitches. Only a worn one has no fringe at its first end.
void draw_strip(const PixelBuffer& target, std::span<const Vec2> points, float half_width, float unit, float alpha,
                bool first_fringe = true) {
    const float radius = half_width * unit;
    for (size_t i = 1; i < points.size(); ++i) {
        fill_shaded_capsule(target, points[i - 1], radius, points[i], radius, wool, alpha);
    }
    // Stripes stand on inner points and at right angles to the line between their neighbours, so
    // they follow the bends.
    for (size_t i = 1; i + 1 < points.size(); ++i) {
        const Vec2 edge = across(::unit(points[i + 1] - points[i - 1], 0.01f)) * (0.92f * radius);
        draw_line(target, points[i] + edge, points[i] - edge, 1.05f * unit, i % 2 == 1 ? teal : cream, 0.9f * alpha);
    }
    // Both fringes need a neighbour to take their direction from, so a strip must have at least
    // two points.
    if (first_fringe) draw_fringe(target, points[1], points[0], unit, alpha);
    draw_fringe(target, points[points.size() - 2], points.back(), unit, alpha);
}

}  // namespace

void draw_thing(const PixelBuffer& target, const Prop& prop, const stage::LooseScarf& scarf, float scale) {
    const PartFrame frame = prop_frame(target, prop, scale, 1, prop.angle);
    if (prop.grounded) {
        // The shadow's frame leaves out the angle, so it stays flat when the scarf is turned.
        draw_prop_shadow(prop_frame(target, prop, scale), 3.2f, 30 * scarf.length, 0.2f * prop.alpha);
    }
    const float lowest = prop.grounded ? 1.0f : 3.6f;  // on the ground its folds rise, they don't dip in
    std::array<Vec2, 13> points;
    // About half the points for a short scarf keep its stripes from crowding: at full length they
    // are 70 / 12 = 5.8 apart, at half length 35 / 6, the same.
    const size_t count = scarf.length < 0.7f ? 7 : points.size();
    for (size_t i = 0; i < count; ++i) {
        const float way = 2 * static_cast<float>(i) / static_cast<float>(count - 1) - 1;
        const float fold = std::min(3.6f * std::sin(3.8f * way + scarf.ripple), lowest);
        points[i] = frame.at(Vec2{35 * way, fold} * scarf.length);
    }
    draw_strip(target, std::span(points).first(count), 2.5f, scale, prop.alpha);
}

void draw_thing(const PixelBuffer& target, const Prop& prop, const stage::WornScarf& scarf, float scale) {
    const PartFrame neck = prop_frame(target, prop, scale, scarf.facing);
    std::array<Vec2, 9> points;
    const size_t count = scarf.long_tail ? points.size() : 5;
    for (size_t i = 0; i < count; ++i) {
        const float share = static_cast<float>(i) / static_cast<float>(count - 1);
        // The swing is multiplied by `share`, so it is zero at the neck and grows towards the free
        // end.
        const float wave = share * std::sin(2.8f * share + scarf.wave);
        points[i] = scarf.long_tail ? Vec2{-3.5f - 36 * share, 1 + 2 * share + 2.8f * wave}
                                    : Vec2{-3.5f - 13 * share, 0.5f + 5.5f * share + 1.4f * wave};
        points[i] = neck.at(points[i]);
    }
    // The first end has no fringe, as the ring round the neck is drawn over it.
    draw_strip(target, std::span(points).first(count), 2.2f, scale, prop.alpha, false);

    neck.ellipse({}, 7.2f, 2.8f, wool, prop.alpha, -0.22f);
    // This frame ignores `facing`: mirrored, cream and teal would trade places whenever the wearer
    // turns.
    const PartFrame collar = prop_frame(target, prop, scale);
    for (const float x : {-4.65f, -1.55f, 1.55f, 4.65f}) {
        // Exact comparison works here, because the values are the very literals of the loop.
        const bool is_cream = x == -4.65f || x == 1.55f;
        collar.line({x - 0.7f, -2}, {x + 0.7f, 2}, 0.95f, is_cream ? cream : teal, 0.88f * prop.alpha);
    }
}

void draw_thing(const PixelBuffer& target, const Prop& prop, const stage::TautScarf& scarf, float scale) {
    // How far it hangs off the straight way, of its slack.
    constexpr std::array<float, 11> belly{0,       0.3965f, 0.7834f, 0.8965f, 0.7554f, 0.65f,
                                          0.7554f, 0.8965f, 0.7834f, 0.3965f, 0};
    const Vec2 from = Vec2{prop.x, prop.y} * scale;
    const Vec2 way = scarf.other_end * scale - from;
    // With the other end to the right, positive slack hangs down. Of a slack of 5 the middle gets
    // 3.25 and the deepest points 4.48, while the ends stay put.
    const Vec2 aside = across(unit(way, 1)) * (-scarf.slack * scale);
    std::array<Vec2, belly.size()> points;
    for (size_t i = 0; i < points.size(); ++i) {
        points[i] = from + way * (static_cast<float>(i) / 10) + aside * belly[i];
    }
    draw_strip(target, points, 2.3f, scale, prop.alpha);
}
