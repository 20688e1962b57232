/*
 * Paints a scarf from capsules, lines and ellipses in three independent ways: streaming behind the
 * neck, tied as a knot, and lying across neck and ground. The streaming and the lying scarf look
 * up the neck in the figure; the knot takes a frame in which its coordinates already count from
 * the neck. Within each function the order of the calls is the stacking, so bands, ribs and knots
 * come after the cloth they lie on.
 */
#include "base/vectors.h"
#include "renderer/fox_and_visitors/yeti_parts.h"

#include <array>
#include <cmath>

// The yeti's red scarf.

namespace {

void draw_fringe(const PartFrame& frame, Vec2 from, Vec2 to, float width) {
    frame.line(from, to, width, scarf_cream.light, 0.9f);
}

}  // namespace

void draw_streaming_scarf(const YetiFigure& figure) {
    const PartFrame& frame = figure.frame;
    const YetiPose& pose = figure.pose;
    const Vec2 neck = figure.at(Neck);
    // With no trail the length is 0, yet the links still reach 7.5 behind the neck and flutter by
    // 1.2.
    const float length = 0.72f * pose.scarf_trail;
    const float flutter = 1.2f + 0.06f * pose.scarf_trail;
    Vec2 from = neck + Vec2{-7.2f, 0.5f};
    for (int i = 1; i <= 4; ++i) {
        const auto k = static_cast<float>(i);
        // With a trail of 20 the length is 14.4, so the links end 11.1, 14.7, 18.3 and 21.9 behind
        // the neck. Each lags 0.575 in phase behind the one before, which sends the wave towards
        // the loose end.
        const Vec2 to = neck + Vec2{-(0.25f * k * length + 7.5f),
                                    1 + 2.375f * k + std::sin(1.15f * pose.anim_phase - 0.575f * k) * flutter};
        const float radius = 2.4f - 0.0875f * k;
        frame.capsule(from, radius, to, radius - 0.3f, i == 3 ? scarf_cream : scarf_red);
        from = to;
    }
    const float width = visible(frame, 0.75f, 0.7f);
    // After the loop `from` is the end of the last link, where the fringe begins.
    for (const float lower : {0.3f, 1.2f, 2.1f}) draw_fringe(frame, from, from + Vec2{-2, lower}, width);
}

void draw_yeti_scarf_knot(const PartFrame& neck) {
    constexpr Vec2 back{-8.4f, -1.2f};
    constexpr Vec2 middle{1, 2};
    constexpr Vec2 front{8.4f, -0.4f};
    neck.capsule(back, 2.5f, middle, 2.8f, scarf_red);
    neck.capsule(middle, 2.8f, front, 2.3f, scarf_red);
    const float width = visible(neck, 0.72f, 0.65f);
    for (const Vec2 rib : {mix(back, middle, 0.34f), mix(back, middle, 0.68f), mix(middle, front, 0.45f)}) {
        neck.line(rib - Vec2{0, 1.4f}, rib + Vec2{0, 1.4f}, width, scarf_rib, 0.34f);
    }
    neck.capsule({3, 2.4f}, 2.1f, {3.8f, 9.2f}, 1.95f, scarf_red);
    neck.capsule({3.5f, 7.2f}, 2, {3.7f, 8.2f}, 2, scarf_cream, 0.98f);
    neck.ellipse({3, 2.4f}, 2.6f, 2.2f, scarf_red);
    for (const float side : {-1.0f, 0.0f, 1.0f}) {
        draw_fringe(neck, {3.8f + 0.8075f * side, 10.6f}, {3.9f + 0.95f * side, 12.2f}, width);
    }
}

// Over his neck and along the ground.
void draw_lying_scarf(const YetiFigure& figure) {
    const PartFrame& frame = figure.frame;
    const Vec2 neck = figure.at(Neck);
    const float width = visible(frame, 0.7f, 0.65f);
    struct Link {
        Vec2 place;
        float radius;
    };
    const std::array<Link, 3> over{
        {{neck + Vec2{-4.2f, -7}, 2.2f}, {neck + Vec2{0.2f, 0.4f}, 2.5f}, {neck + Vec2{-0.2f, 7.2f}, 2.3f}}};
    const Vec2 knot = neck + Vec2{0.4f, 6.4f};
    // Past the knot only x follows the neck; y is fixed in the frame, so the tail stays on the
    // ground whatever the neck's height.
    const std::array<Link, 4> tail{
        {{knot, 2.1f}, {{neck.x + 2.2f, -3.2f}, 2}, {{neck.x + 6.4f, -1.7f}, 1.9f}, {{neck.x + 10.6f, -1.4f}, 1.8f}}};
    const auto draw = [&](const Link& a, const Link& b) {
        frame.capsule(a.place, a.radius, b.place, b.radius, scarf_red);
    };
    for (size_t i = 1; i < over.size(); ++i) draw(over[i - 1], over[i]);
    // A loop of its own, or the second capsule would cover part of the first rib.
    for (size_t i = 1; i < over.size(); ++i) {
        const Vec2 rib = mix(over[i - 1].place, over[i].place, 0.45f);
        frame.line(rib - Vec2{1.3f, 0}, rib + Vec2{1.3f, 0}, width, scarf_rib, 0.34f);
    }
    for (size_t i = 1; i < tail.size(); ++i) draw(tail[i - 1], tail[i]);
    // Lies along the last link of the tail, with radii about 0.1 larger so that the band covers
    // the red.
    frame.capsule({neck.x + 8.4f, -1.55f}, 1.95f, {neck.x + 9.5f, -1.48f}, 1.92f, scarf_cream, 0.98f);
    frame.ellipse(knot, 2.4f, 2.1f, scarf_red, 0.99f, 0.25f);
    const Vec2 end = tail.back().place;
    for (const float lower : {-0.85f, 0.0f, 0.85f}) {
        draw_fringe(frame, end + Vec2{1.4f, 0.85f * lower}, end + Vec2{3.1f, lower}, width);
    }
}
