/*
 * Paints a strip of ice to slide on and a rink to skate on, each through its own draw_thing. Both
 * give up on tiny sizes, build a PartFrame from the prop's place and the scale, cap the opacity at
 * 1 and then lay translucent shapes over one another, so the order of the calls is the order of
 * the layers. The rink hands one frame down through ice, glints, old marks, fresh trail and
 * sparkles. Nothing is kept between frames: movement comes from the prop's phase and from the
 * values in the rink.
 */
#include "base/num.h"
#include "renderer/props/painters.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <span>

// Ice to slide and to skate on.

namespace {

constexpr Rgb white{1, 1, 1};

// Shifts the sine into 0..1, so that it can serve directly as a strength.
float wave(float phase) {
    return 0.5f + 0.5f * std::sin(phase);
}

// In halves of the rink's width and height, and how far the middle hangs down; px.
struct SkateMark {
    Vec2 from;
    Vec2 to;
    float bend;
};
// Shown as a prefix, so this order is also the order in which marks appear. On a rink 100 wide,
// -0.56 lies 28 left of the middle.
constexpr std::array<SkateMark, 8> skate_marks{{{{-0.56f, -0.15f}, {-0.18f, 0.25f}, -0.8f},
                                                {{0.14f, -0.25f}, {0.54f, 0.12f}, 0.7f},
                                                {{-0.34f, 0.22f}, {0.16f, -0.1f}, 0.9f},
                                                {{-0.68f, 0.1f}, {-0.32f, -0.22f}, -0.6f},
                                                {{0.28f, 0.24f}, {0.68f, -0.08f}, -0.7f},
                                                {{-0.12f, -0.28f}, {0.36f, 0.18f}, 0.8f},
                                                {{-0.46f, -0.04f}, {0.04f, 0.28f}, -0.5f},
                                                {{0.02f, 0.06f}, {0.48f, -0.22f}, 0.6f}}};

// It does not depend on the rink's width: a wide rink gets longer, not deeper.
constexpr float pond_height = 4.8f;  // half of it

// From the rim inwards. Each ellipse is smaller than the one before it, which leaves a ring of the
// earlier colour showing around it.
void draw_pond(const PartFrame& pond, float half_w, float alpha) {
    constexpr float half_h = pond_height;
    pond.ellipse({0, 0.7f}, half_w + 4.5f, half_h + 1.4f, {{0.88f, 0.94f, 1}, {0.64f, 0.78f, 0.94f}}, 0.5f * alpha);
    pond.ellipse({0, 0.2f}, half_w + 1.8f, half_h + 0.6f, {{0.48f, 0.7f, 0.9f}, {0.32f, 0.54f, 0.78f}}, 0.78f * alpha);
    pond.ellipse({}, half_w, half_h, {{0.84f, 0.95f, 1}, {0.52f, 0.79f, 0.96f}}, 0.94f * alpha);
    pond.ellipse({-0.05f * half_w, -0.5f}, 0.84f * half_w, 0.68f * half_h, {{0.94f, 0.99f, 1}, {0.7f, 0.89f, 0.99f}},
                 0.55f * alpha);
    // At this height the ice still reaches about 0.85 of half_w to each side, so the line ends on
    // it.
    pond.line({-0.66f * half_w, -0.52f * half_h}, {0.62f * half_w, -0.52f * half_h}, 0.65f, {0.98f, 1, 1},
              0.68f * alpha);
}

void draw_glints(const PartFrame& pond, float half_w, float phase, float alpha) {
    struct Glint {
        float start;
        float half_length;
        float height;
        float strength;
    };
    constexpr std::array<Glint, 3> glints{{{0, 13, -0.18f, 0.66f}, {2.1f, 10.5f, 0.22f, 0.52f}, {4, 8, -0.05f, 0.44f}}};
    for (const Glint& glint : glints) {
        // Each glint swings up to 0.62 of half_w to either side. The different starts keep the
        // three from moving as one.
        const Vec2 place{0.62f * half_w * std::sin(0.42f * phase + glint.start), glint.height * pond_height};
        const Vec2 way{glint.half_length, 1.2f};
        pond.line(place - way, place + way, 0.9f, white, glint.strength * alpha);
    }
}

// The count must not exceed the size of skate_marks, because first() needs that many elements. The
// caller passes 8 at most.
void draw_marks(const PartFrame& pond, float half_w, size_t count, float alpha) {
    for (const SkateMark& mark : std::span(skate_marks).first(count)) {
        const Vec2 from{mark.from.x * half_w, mark.from.y * pond_height};
        const Vec2 to{mark.to.x * half_w, mark.to.y * pond_height};
        // Y grows downwards, so a positive bend sags and a negative one arches. Two straight
        // pieces are enough for so shallow a curve.
        const Vec2 middle = (from + to) * 0.5f + Vec2{0, mark.bend};
        pond.line(from, middle, 0.48f, {0.96f, 0.99f, 1}, 0.58f * alpha);
        pond.line(middle, to, 0.48f, {0.96f, 0.99f, 1}, 0.58f * alpha);
    }
}

// Behind whoever skates.
void draw_fresh_trail(const PartFrame& pond, const stage::IceRink& rink, float alpha) {
    // Written as a negation so that NaN leaves here too.
    if (!(rink.fresh_trail > 0.02f)) return;
    const float from = clamp_to(rink.skater_x, -0.46f * rink.width, 0.46f * rink.width);
    const float end = 0.46f * rink.width;
    // Only the sign of the facing counts. On a rink 100 wide, a skater at -30 who faces right
    // would leave a trail to -58; it is cut to -46, so it stays on the ice.
    const float to = clamp_to(from - std::copysign(28.0f, rink.skater_facing), -end, end);
    const float strength = 0.78f * alpha * std::min(rink.fresh_trail, 1.0f);
    // Two parallel lines, 2 apart, one for each skate.
    pond.line({from, -1.1f}, {to, -1.6f}, 0.65f, {0.98f, 1, 1}, strength);
    pond.line({from, 0.9f}, {to, 0.4f}, 0.65f, {0.98f, 1, 1}, strength);
}

void draw_sparkles(const PartFrame& pond, const stage::IceRink& rink, float phase, float alpha) {
    const float half_w = rink.width / 2;
    // A burst replaces the quiet twinkling below. Its strength is full from 0.9 up; at 0.45 and
    // full alpha it is 0.5, which makes the size 0.75 and the middle sparkle about 7.1 in radius.
    if (rink.burst > 0.01f) {
        const float strength = std::min(rink.burst / 0.9f, 1.0f) * alpha;
        const float size = 0.5f + 0.5f * strength;
        const float turn = 7 * rink.burst;
        pond.sparkle({-0.55f * half_w, -0.3f * pond_height}, 7.5f * size, strength, turn - 1.1f);
        pond.sparkle({0, -0.45f * pond_height}, 9.5f * size, strength, turn);
        pond.sparkle({0.58f * half_w, -0.2f * pond_height}, 7 * size, strength, turn + 1.16f);
        return;
    }
    // Even at strength 0 a quarter of the opacity remains, so these dim but do not go out.
    const auto twinkle = [&](float x, float strength, float turn) {
        pond.sparkle({x * half_w, -0.35f * pond_height}, 2.2f + 1.8f * strength, (0.25f + 0.55f * strength) * alpha,
                     0.3f * phase + turn);
    };
    twinkle(-0.45f, wave(1.1f * phase), 0);
    twinkle(0.42f, wave(1.1f * phase + 2.2f), 1);
}

}  // namespace

void draw_thing(const PixelBuffer& target, const Prop& prop, const stage::IceSlide& slide, float scale) {
    if (!(slide.length > 2)) return;
    const PartFrame frame(target, Vec2{prop.x, prop.y + 1.8f} * scale, scale, 1);
    const float alpha = std::min(prop.alpha, 1.0f);
    const float half = slide.length / 2;
    // The bright ice ends 1.8 short of its rim. The lower bound keeps the two ends in order on
    // very short slides: at length 3 the difference would be negative.
    const float inner = std::max(half - 1.8f, 0.5f);
    frame.capsule({-half, 0.7f}, 2.5f, {half, 0.7f}, 2.5f, {{0.6f, 0.8f, 0.96f}, {0.4f, 0.62f, 0.88f}}, 0.55f * alpha);
    frame.capsule({-inner, 0}, 1.85f, {inner, 0}, 1.85f, {{0.86f, 0.96f, 1}, {0.56f, 0.82f, 0.98f}}, 0.92f * alpha);
    if (half > 6) {
        frame.line({-0.88f * half, -0.85f}, {0.88f * half, -0.85f}, 0.8f, {0.98f, 1, 1}, 0.85f * alpha);
        const float streak = std::min(0.1f * half, 14.0f);
        for (int k = -2; k <= 2; ++k) {
            // The remainder of an odd negative k is -1, so the test compares with 0 and not with
            // 1.
            const Vec2 place{0.32f * static_cast<float>(k) * half, k % 2 == 0 ? -0.35f : 0.45f};
            frame.line(place - Vec2{streak, 0}, place + Vec2{streak, 0}, 0.55f, white, 0.7f * alpha);
        }
    }
    // About one sparkle for each 44 of length, but at least one and no more than six.
    const int count = std::clamp(to_whole<int>(slide.length / 44), 1, 6);
    for (int i = 0; i < count; ++i) {
        const auto n = static_cast<float>(i);
        const float strength = wave(prop.phase + 1.35f * n);
        // Spreads them evenly from -0.84 to 0.84 of the half: three land at -0.84, 0 and 0.84. A
        // single one goes to the middle, which also avoids dividing by zero.
        const float x = count > 1 ? (1.68f * n / static_cast<float>(count - 1) - 0.84f) * half : 0;
        frame.sparkle({x, -1 - 0.8f * static_cast<float>(i % 2)}, 2.2f + 2.1f * strength,
                      (0.28f + 0.68f * strength) * alpha, 0.35f * prop.phase + 0.5f * n);
    }
}

void draw_thing(const PixelBuffer& target, const Prop& prop, const stage::IceRink& rink, float scale) {
    if (!(rink.width > 4)) return;
    const PartFrame pond(target, Vec2{prop.x, prop.y + 4.9f} * scale, scale, 1);
    const float alpha = std::min(prop.alpha, 1.0f);
    const float half_w = rink.width / 2;
    draw_pond(pond, half_w, alpha);
    draw_glints(pond, half_w, prop.phase, alpha);
    // Two marks show even on fresh ice. The cap of 6 keeps the sum within the eight of the table.
    draw_marks(pond, half_w, size_t{2} + std::min<size_t>(rink.marks, 6), alpha);
    draw_fresh_trail(pond, rink, alpha);
    draw_sparkles(pond, rink, prop.phase, alpha);
}
