/*
 * Paints a campfire from tables of simple shapes placed around its foot, with y growing downwards,
 * so that heights are negative. One flicker value, worked out from the fire's own clock, moves
 * glows, stones and flames together. draw_campfire paints the hearth from back to front;
 * draw_campfire_glow is a separate pass that adds a wide faint glow and the sparks. Both get their
 * frame from hearth_of, which keeps them on the same spot.
 */
#include "base/num.h"
#include "renderer/companions/colours.h"
#include "renderer/effects/things.h"
#include "renderer/fox_and_visitors/part_frame.h"

#include <cmath>

namespace {

using enum PartShape;

// For the sawn ends of the logs. Their ellipses repeat the end points of the capsules in the table
// below, so a log that is moved needs its cut ends moved too.
constexpr ShadeColors cut_wood{{0.76f, 0.56f, 0.34f}, {0.46f, 0.3f, 0.16f}};

// clang-format off
constexpr FigurePart logs[] = {
    {Capsule, {-21, -2.6f, 3.6f, 19, -9.8f, 3.2f},     {{0.44f, 0.26f, 0.14f}, {0.18f, 0.1f, 0.05f}}},
    {Capsule, {21, -2.6f, 3.6f, -19, -9.8f, 3.2f},     {{0.48f, 0.29f, 0.16f}, {0.18f, 0.1f, 0.05f}}},
    {Capsule, {-16, -4, 3.1f, 16, -4, 3.1f},           {{0.36f, 0.2f, 0.11f}, {0.18f, 0.1f, 0.05f}}},
    {Ellipse, {-21, -2.6f, 2.016f, 2.8f, -0.15f},      cut_wood, 0.92f},
    {Ellipse, {21, -2.6f, 2.016f, 2.8f, 0.15f},        cut_wood, 0.92f},
    {Ellipse, {-16, -4, 1.728f, 2.4f, -0.15f},         cut_wood, 0.92f},
    {Ellipse, {16, -4, 1.728f, 2.4f, 0.15f},           cut_wood, 0.92f},
};
// Painted after the logs and their glow, so the embers shine on top of the wood.
constexpr FigurePart coals[] = {
    {Disc,    {-5, -6.5f, 3.2f},                       flat({1, 0.54f, 0.12f}), 0.85f},
    {Disc,    {6, -6.5f, 2.9f},                        flat({1, 0.48f, 0.1f}),  0.85f},
};

constexpr struct {
    Vec2 place;
    float half_w;
    float half_h;
    float grey;
} stones[] = {
    {{-20, -2.1f}, 5.1f, 4.3f, 0.46f},
    {{-11, -1.8f}, 5.6f, 4.6f, 0.54f},
    {{0, -1.6f},   5.9f, 4.7f, 0.49f},
    {{11, -1.8f},  5.5f, 4.5f, 0.56f},
    {{20, -2.2f},  4.9f, 4.2f, 0.44f},
};

// From back to front. The tip licks to both sides in two rhythms.
constexpr struct {
    Vec2 foot;
    float radius;
    Vec2 tip;
    float tip_radius;
    // Shares of the slow and the quick sway that the tip takes on. A negative share leans against
    // the others.
    float slow;
    float quick;
    ShadeColors colours;
    float alpha;
} flames[] = {
    {{-6.5f, -10.5f}, 6.2f, {-10.5f, -30}, 1,    0,     0.6f,  {{0.96f, 0.28f, 0.06f}, {0.98f, 0.45f, 0.08f}}, 0.9f},
    {{6.5f, -10.5f},  5.8f, {10.5f, -28},  1,    0,     -0.5f, {{0.96f, 0.3f, 0.07f}, {0.98f, 0.48f, 0.09f}},  0.9f},
    {{0, -10.5f},     9.8f, {0, -41},      1.2f, 1,     0,     {{0.98f, 0.34f, 0.06f}, {1, 0.56f, 0.1f}},      0.94f},
    {{0, -10},        7,    {0, -32},      1,    0,     0.75f, {{1, 0.58f, 0.12f}, {1, 0.78f, 0.22f}},         0.96f},
    {{0, -9.5f},      4.2f, {0, -22},      0.8f, 0.35f, 0,     {{1, 0.9f, 0.48f}, {1, 0.98f, 0.82f}},          0.98f},
};
// clang-format on

float flicker_of(const Campfire& fire) {
    // Swings between 0.76 and 1, so it can scale a size or an opacity without ever putting the
    // fire out.
    return 0.88f + 0.12f * std::sin(1.4f * fire.flicker);
}

void draw_stones(const PartFrame& hearth, float flicker) {
    for (const auto& [place, half_w, half_h, grey] : stones) {
        // A single grey makes the whole stone: a warm tone above it for the light side, a bluish
        // one at about half of it for the shade. The last value tilts the stones outwards, by 0.3
        // at x = 20.
        hearth.ellipse(place, half_w, half_h,
                       {{grey + 0.18f, grey + 0.14f, grey + 0.12f}, {0.5f * grey, 0.52f * grey, 0.6f * grey}}, 0.99f,
                       0.015f * place.x);
        // Lit by the fire.
        hearth.ellipse(place - Vec2{1.1f, 1.3f}, 0.45f * half_w, 0.36f * half_h,
                       {{1, 0.78f, 0.46f}, {grey + 0.22f, grey + 0.18f, grey + 0.16f}}, 0.42f * flicker);
    }
}

// `time` is the same clock that the flicker comes from. The slow sway reaches 4.8 units to both
// sides, the quick one 3.6.
void draw_flames(const PartFrame& hearth, float time, float flicker) {
    const float slow = 4.8f * std::sin(2.1f * time);
    const float quick = 3.6f * std::cos(3 * time + 1.2f);
    hearth.glow({0, -14.5f}, 18, {0.96f, 0.28f, 0.06f}, 0.72f, 0.3f);
    for (const auto& flame : flames) {
        // The foot stays in place while the tip moves. The first flame takes 0.6 of the quick
        // sway, so its tip wanders from -12.66 to -8.34; the tall one sinks from -41 to about -31
        // at the lowest flicker.
        const Vec2 tip{flame.tip.x + flame.slow * slow + flame.quick * quick, flame.tip.y * flicker};
        hearth.capsule(flame.foot, flame.radius, tip, flame.tip_radius, flame.colours, flame.alpha);
    }
}

// Places go by `scale` and sizes by `figure_scale`, so the fire can be enlarged without leaving
// its spot on the ground.
PartFrame hearth_of(const PixelBuffer& target, const Campfire& fire, float ground_y, float scale, float figure_scale) {
    return {target, Vec2{fire.x, feet_at(fire.y, ground_y)} * scale, figure_scale, 1};
}

}  // namespace

void draw_campfire(const PixelBuffer& target, const Campfire& fire, float ground_y, float scale, float figure_scale) {
    if (!fire.enabled) return;
    const PartFrame hearth = hearth_of(target, fire, ground_y, scale, figure_scale);
    const float flicker = flicker_of(fire);
    // The shadow and the wide glows come first, so the wood stays crisp in front of them.
    hearth.ellipse({0, 1.5f}, 24, 3.6f, flat({0.05f, 0.07f, 0.12f}), 0.34f);
    hearth.glow({0, -16}, 68 * flicker, {1, 0.48f, 0.1f}, 0.16f, 0.34f);
    hearth.glow({0, -18}, 36 * flicker, {1, 0.66f, 0.18f}, 0.28f, 0.3f);
    draw_parts(hearth, logs);
    // Lies between logs and coals: it reddens the wood but leaves the coals bright.
    hearth.glow({0, -7.5f}, 14, {1, 0.38f, 0.08f}, 0.78f * flicker, 0.32f);
    draw_parts(hearth, coals);
    draw_stones(hearth, flicker);
    draw_flames(hearth, fire.flicker, flicker);
}

void draw_campfire_glow(const PixelBuffer& target, const Campfire& fire, float ground_y, float scale,
                        float figure_scale) {
    if (!fire.enabled) return;
    hearth_of(target, fire, ground_y, scale, figure_scale)
        .glow({0, -20}, 54 * flicker_of(fire), {1, 0.56f, 0.14f}, 0.065f, 0.28f);
    for (const ToyPuff& spark : fire.sparks) {
        // Sparks have places of their own on the screen, not relative to the hearth. They fade in
        // a straight line: at half their life the opacity is 0.475. The life has to be above 0.
        fill_soft_disc(target, Vec2{spark.x, spark.y} * scale, spark.size * figure_scale, {1, 0.78f, 0.28f},
                       0.95f * clamp_to(1 - spark.age / spark.life, 0, 1));
    }
}
