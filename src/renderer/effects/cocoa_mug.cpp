/*
 * Paints a mug of cocoa that can hop, with its shadow, steam, handle, candy cane and marshmallows.
 * The shapes are tables in figure units around the foot of the mug, with negative y above the
 * ground. draw_cocoa_mug_toy keeps two frames: one stays on the ground for the shadow, the other
 * is raised by the hop and carries the mug and its contents. The steam uses neither, as its puffs
 * have their own places on the screen.
 */
#include "base/num.h"
#include "renderer/companions/colours.h"
#include "renderer/effects/things.h"
#include "renderer/fox_and_visitors/part_frame.h"

#include <array>
#include <cmath>

namespace {

using enum PartShape;

// clang-format off
constexpr FigurePart body[] = {
    // Rim, side and the shaded part below.
    {Box,     {0, -13, 11.6f, 12.4f, 3.8f},            flat({0.44f, 0.08f, 0.11f}),                       0.94f},
    {Box,     {0, -13, 11, 11.8f, 3.4f},               flat({0.88f, 0.22f, 0.26f}),                       0.99f},
    {Box,     {1.2f, -9, 9.8f, 7.2f, 2.8f},            flat({0.62f, 0.11f, 0.15f}),                       0.72f},
    {Ellipse, {0, -2.6f, 10.6f, 2.8f},                 {{0.76f, 0.16f, 0.2f}, {0.52f, 0.09f, 0.13f}},    0.92f},
    {Capsule, {-5.4f, -18.8f, 1.6f, -5.4f, -6.6f, 1.6f}, {{1, 0.64f, 0.66f}, {0.94f, 0.36f, 0.4f}},       0.52f},
    // China, cocoa and foam.
    {Ellipse, {0, -23.4f, 11.8f, 3.5f},                {{0.99f, 0.98f, 0.96f}, {0.8f, 0.84f, 0.9f}},      0.99f},
    {Ellipse, {0, -23.4f, 9.8f, 2.5f},                 {{0.38f, 0.2f, 0.1f}, {0.2f, 0.09f, 0.04f}},       0.99f},
    {Ellipse, {-1.8f, -23.8f, 4.6f, 1.4f, -0.06f},     {{0.99f, 0.96f, 0.9f}, {0.86f, 0.78f, 0.68f}},     0.9f},
};
// Each white disc is a highlight up and to the left of the ellipse before it and has to move along
// with it.
constexpr FigurePart marshmallows[] = {
    {Ellipse, {-4.6f, -25.2f, 3, 2, 0.16f},            {{1, 0.99f, 0.96f}, {0.84f, 0.78f, 0.72f}},        0.99f},
    {Disc,    {-5.4f, -25.9f, 0.75f},                  flat({1, 1, 1}),                                   0.9f},
    {Ellipse, {1.6f, -24.7f, 3, 2, -0.2f},             {{1, 0.99f, 0.96f}, {0.84f, 0.78f, 0.72f}},        0.99f},
    {Disc,    {0.9f, -25.4f, 0.75f},                   flat({1, 1, 1}),                                   0.9f},
};
// clang-format on

constexpr std::array<Vec2, 5> handle{{{9.6f, -20}, {15.2f, -19.2f}, {17.2f, -14.2f}, {14.8f, -9.6f}, {9.6f, -8.4f}}};
// The first point lies in the cocoa, the others form the hook.
constexpr std::array<Vec2, 5> candy_cane{{{5.2f, -23}, {6.4f, -29.4f}, {8.4f, -32}, {10.8f, -31.4f}, {11.8f, -28.8f}}};

// Joins neighbouring points with capsules; their round ends close the bends. It is called twice,
// first wide and dark, then narrower and light, which leaves an outline of 0.55 units.
void draw_handle(const PartFrame& mug, float radius, ShadeColors colours, float alpha) {
    for (size_t i = 1; i < handle.size(); ++i) {
        mug.capsule(handle[i - 1], radius, handle[i], radius, colours, alpha);
    }
}

void draw_candy_cane(const PartFrame& mug) {
    constexpr ShadeColors rim{{0.46f, 0.14f, 0.16f}, {0.32f, 0.08f, 0.1f}};
    constexpr std::array<ShadeColors, 2> stripes{
        {{{0.99f, 0.99f, 0.98f}, {0.84f, 0.86f, 0.9f}}, {{0.94f, 0.18f, 0.22f}, {0.68f, 0.1f, 0.14f}}}};
    for (size_t i = 1; i < candy_cane.size(); ++i) {
        // The whole rim is painted before the first stripe. In a single loop, the rim of one piece
        // would cover the end of the stripe before it.
        mug.capsule(candy_cane[i - 1], 1.45f, candy_cane[i], 1.45f, rim, 0.88f);
    }
    for (size_t i = 1; i < candy_cane.size(); ++i) {
        // Each of the four pieces is half white and half red, which makes eight stripes in turn.
        const Vec2 middle = (candy_cane[i - 1] + candy_cane[i]) * 0.5f;
        mug.capsule(candy_cane[i - 1], 1.15f, middle, 1.15f, stripes[0], 0.99f);
        mug.capsule(middle, 1.15f, candy_cane[i], 1.15f, stripes[1], 0.99f);
    }
}

}  // namespace

void draw_cocoa_mug_toy(const PixelBuffer& target, const CocoaToy& toy, float ground_y, float scale,
                        float figure_scale) {
    if (!toy.enabled) return;
    const PartFrame foot(target, Vec2{toy.x, feet_at(toy.y, ground_y)} * scale, figure_scale, 1);
    // One arc of a sine over 0.36 s: 0 at both ends and 6 units high at 0.18 s. It counts on a hop
    // time of no more than 0.36, beyond which the sine turns negative.
    const float lift = toy.hop_time > 0 ? 6 * std::sin(pi * toy.hop_time / 0.36f) : 0.0f;
    // The shadow narrows as the mug rises, from 13.5 units to 9 at the top of the hop, where 6 /
    // 18 takes away a third.
    foot.ellipse({0, 1.5f}, (1 - clamp_to(lift / 18, 0, 0.35f)) * 13.5f, 3.6f, flat({0.05f, 0.07f, 0.12f}), 0.34f);
    for (const ToyPuff& puff : toy.steam) {
        const float age = clamp_to(puff.age / puff.life, 0, 1);
        // Fades in and out with the age. The limit of 0.48 cuts the top off the curve, so a puff
        // keeps its full opacity from about 0.15 to 0.85 of its life.
        draw_glow(target, Vec2{puff.x, puff.y} * scale, 1.45f * puff.size * figure_scale, {0.95f, 0.97f, 1},
                  clamp_to(3.8f * age * (1 - age), 0, 0.48f), 0.32f);
    }
    const PartFrame mug = foot.upright({0, -lift});
    // The handle comes before the body, which hides its joints; the marshmallows come last and lie
    // over the foot of the cane.
    draw_handle(mug, 2.2f, {{0.46f, 0.08f, 0.11f}, {0.34f, 0.05f, 0.08f}}, 0.94f);
    draw_handle(mug, 1.65f, {{0.9f, 0.24f, 0.28f}, {0.62f, 0.11f, 0.15f}}, 0.99f);
    draw_parts(mug, body);
    draw_candy_cane(mug);
    draw_parts(mug, marshmallows);
}
