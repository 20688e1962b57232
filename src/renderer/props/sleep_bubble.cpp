/*
 * Draws a bubble that swells with the sleeper's breath and three letters that rise from it in a
 * loop. It keeps no state: places, sizes and strengths are worked out anew from the age, breath
 * and size passed in, so equal input gives an equal picture.
 */
#include "base/num.h"
#include "renderer/props/painters.h"

#include <algorithm>
#include <cmath>

// A bubble at the nose of somebody who sleeps soundly. Three letters rise from it in bubbles of their own.

namespace {

constexpr Rgb white{1, 1, 1};

void draw_letter(const PartFrame& air, Vec2 place, float size, float alpha) {
    constexpr Rgb ink{0.2f, 0.32f, 0.66f};
    air.disc(place, size, {0.74f, 0.88f, 1}, 0.72f * alpha);
    air.disc(place, 0.82f * size, {0.94f, 0.97f, 1}, 0.78f * alpha);
    air.disc(place - Vec2{0.3f, 0.3f} * size, std::max(0.2f * size, 0.6f), white, 0.8f * alpha);

    // A Z, legible at any size.
    const float h = 0.45f * size;
    // In unit px, but never thinner than 0.9 px of the target: at a scale of 0.5 it becomes 1.8.
    const float width = std::max(1.15f, 0.9f / air.scale);
    air.line(place + Vec2{-h, -h}, place + Vec2{h, -h}, width, ink, alpha);
    air.line(place + Vec2{h, -h}, place + Vec2{-h, h}, width, ink, alpha);
    air.line(place + Vec2{-h, h}, place + Vec2{h, h}, width, ink, alpha);
}

}  // namespace

void draw_thing(const PixelBuffer& target, const Prop& prop, const stage::SleepBubble& sleep, float scale) {
    const PartFrame nose = prop_frame(target, prop, scale);
    const float ahead = sleep.facing < 0 ? -1.0f : 1.0f;
    const float breath = clamp_to(sleep.breath, 0, 1);
    const float size = clamp_to(sleep.size, 0.2f, 1.2f);
    // From 2 when breathed out to 5.6 at full breath and size 1. The bubble's offset grows along,
    // so it swells ahead and upwards.
    const float radius = (1.4f * size + 2.2f) * breath + 2;
    const Vec2 bubble{0.35f * radius * ahead, -0.25f * radius};
    nose.disc(bubble, radius, {0.72f, 0.86f, 1}, 0.52f * prop.alpha);
    nose.disc(bubble, 0.8f * radius, {0.9f, 0.96f, 1}, 0.34f * prop.alpha);
    nose.disc(bubble - Vec2{0.3f, 0.3f} * radius, std::max(0.26f * radius, 0.7f), white, 0.85f * prop.alpha);

    for (int i = 0; i < 3; ++i) {
        const auto n = static_cast<float>(i);
        const float way = 0.33f * n + 0.62f * sleep.age;
        // The letters run a third of a round apart, and one round takes about 1.6 of `age`.
        const float k = way - std::floor(way);
        // Zero at both ends of the round, so the jump back to the nose isn't seen.
        const float strength = std::min(4 * k * (1 - k), 0.9f) * prop.alpha;
        // Written as a negation so that NaN is skipped too.
        if (!(strength > 0.02f)) continue;
        const float sway = 1.8f * std::sin(1.6f * n + 2.2f * sleep.age);
        draw_letter(nose, {(6 + 14 * k) * ahead + sway, -(9 + 24 * k)},
                    (3.4f + 0.55f * n + 1.1f * k) * (0.8f + 0.24f * size) * (0.8f + 0.3f * breath), strength);
    }
}
