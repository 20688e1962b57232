/*
 * Paints a fir in any position from lying to standing, with as many baubles, lights and stars as
 * it has been given so far. One frame turns with the tilt and carries the tree and its
 * decorations; another stays level for the shadow and the mound of snow. A single threshold on the
 * tilt switches between the two looks: mound and full snow when standing, shifted shadow and
 * visible cut end when lying. The tree is built from the trunk upwards, and decorations come last
 * so that the branches don't hide them.
 */
#include "base/num.h"
#include "renderer/companions/colours.h"
#include "renderer/props/painters.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <span>

// A fir that is carried in lying, planted and decorated. It turns about the foot of its trunk.

namespace {

using enum PartShape;

// In radians, about 7 degrees. Both draw_tier and draw_thing compare with it, so that snow, shadow
// and cut end change at the same moment.
constexpr float upright = 0.12f;  // it stands when it leans less

// clang-format off
constexpr FigurePart trunk[] = {
    {Capsule, {0, -1.5f, 4.6f, 0, -17, 3.5f},      {{0.52f, 0.32f, 0.18f}, {0.26f, 0.14f, 0.07f}}, 1},
    {Line,    {-1.6f, -4.5f, -1.2f, -13, 0.75f},   flat({0.68f, 0.46f, 0.28f}), 0.55f},
};
// Three nested ellipses from the outside in; the order matters, as a larger one would cover those
// before it.
constexpr FigurePart cut_end[] = {
    {Ellipse, {0, -1.2f, 2.7f, 4.3f}, {{0.44f, 0.26f, 0.14f}, {0.26f, 0.15f, 0.08f}}, 1},
    {Ellipse, {0, -1.2f, 1.9f, 3.2f}, {{0.88f, 0.72f, 0.46f}, {0.7f, 0.52f, 0.3f}},   1},
    {Ellipse, {0, -1.2f, 0.8f, 1.4f}, {{0.68f, 0.5f, 0.28f}, {0.56f, 0.39f, 0.21f}},  0.75f},
};
constexpr FigurePart tip[] = {
    {Capsule, {0, -56, 2.2f, 0, -62.5f, 0.85f}, {{0.16f, 0.48f, 0.25f}, {0.09f, 0.34f, 0.18f}}, 0.98f},
};
// clang-format on

struct Tier {
    float base;
    float peak;
    float half_w;
};
// From the lowest to the highest. Neighbours overlap: the first peaks at -34, well above the
// second's base at -24, so no trunk shows between them.
constexpr std::array<Tier, 4> tiers{
    {{-13.5f, -34, 20.5f}, {-24, -43.5f, 16.8f}, {-34, -52.5f, 13}, {-44, -61.5f, 8.8f}}};

// Higher ones are a little lighter. When the tree leans, snow stays only where it looks up.
void draw_tier(const PartFrame& tree, const Tier& tier, float lighter, float tilt, float alpha) {
    const auto [base, peak, w] = tier;
    // Height at which the boughs leave the trunk, a little nearer the base than the peak: -22.7
    // for the lowest tier.
    const float middle = 0.55f * base + 0.45f * peak;
    // The shaded side gains only 0.6 of the lightening, so higher tiers also get a bit more
    // contrast.
    const ShadeColors branch{{0.14f, 0.44f + lighter, 0.22f}, {0.06f, 0.23f + 0.6f * lighter, 0.12f}};
    const ShadeColors underside{{0.09f, 0.35f + lighter, 0.18f}, {0.05f, 0.2f + 0.6f * lighter, 0.1f}};
    // A dark, slightly larger triangle goes first and shows as an edge around the tier.
    tree.triangle({0, peak + 1.2f}, {-1.02f * w, base + 1.4f}, {1.02f * w, base + 1.4f}, {0.04f, 0.18f, 0.1f},
                  0.96f * alpha);
    for (const float side : {-1.0f, 1.0f}) {
        tree.capsule({0.22f * w * side, middle}, 2.5f, {w * side, base - 0.8f}, 1.25f, branch, 0.98f * alpha);
    }
    tree.ellipse({0, base}, 0.44f * w, 2.4f, underside, 0.96f * alpha);
    tree.triangle({0, peak}, {-w, base}, {w, base}, {0.09f, 0.36f + lighter, 0.18f}, 0.98f * alpha);
    tree.triangle({0, peak + 1}, {-0.72f * w, base - 2}, {0.42f * w, base - 2.3f}, {0.16f, 0.48f + lighter, 0.25f},
                  0.7f * alpha);
    for (const float side : {-1.0f, 1.0f}) {
        // A positive tilt leans the tree to the right, which turns its right side downwards, so
        // the snow on that side is left out. Below the threshold both sides keep theirs.
        if (std::fabs(tilt) >= upright && tilt * side > 0) continue;
        tree.capsule({0.4f * w * side, base - 5.2f}, 0.95f, {0.84f * w * side, base - 1.2f}, 0.75f,
                     {{0.99f, 1, 1}, {0.78f, 0.88f, 0.98f}}, 0.86f * alpha);
    }
}

void draw_baubles(const PartFrame& tree, size_t count, float alpha) {
    struct Bauble {
        Vec2 place;
        Rgb colour;
    };
    // Ordered from the bottom up, so a growing count decorates the tree from below: two baubles
    // fill the lowest pair.
    constexpr std::array<Bauble, 6> baubles{{{{-11, -17}, {0.94f, 0.22f, 0.28f}},
                                             {{10, -19}, {1, 0.8f, 0.24f}},
                                             {{-8, -31}, {0.26f, 0.68f, 0.98f}},
                                             {{8, -33}, {0.92f, 0.28f, 0.5f}},
                                             {{-5, -44}, {1, 0.78f, 0.24f}},
                                             {{4, -46}, {0.28f, 0.86f, 0.56f}}}};
    for (const Bauble& bauble : std::span(baubles).first(std::min(count, baubles.size()))) {
        // Shadow and gleam use this frame so that the light keeps coming from the upper left when
        // the tree leans. The hook and the ball are placed in the tree's own frame and follow it.
        const PartFrame ball = tree.upright(bauble.place);
        ball.disc({0.5f, 0.8f}, 2.7f, {0.02f, 0.07f, 0.03f}, 0.28f * alpha);
        tree.disc(bauble.place - Vec2{0, 2.5f}, 0.9f, {0.96f, 0.82f, 0.32f}, 0.95f * alpha);
        tree.ellipse(bauble.place, 2.75f, 2.75f, {scaled(bauble.colour, 1.12f), scaled(bauble.colour, 0.56f)},
                     0.98f * alpha);
        ball.disc({-0.9f, -0.9f}, 0.9f, {1, 1, 1}, 0.92f * alpha);
    }
}

void draw_lights(const PartFrame& tree, float time, float alpha) {
    constexpr std::array<Vec2, 7> places{{{-14, -15}, {0, -21}, {13, -17}, {-10, -28}, {4, -35}, {-6, -41}, {6, -48}}};
    constexpr std::array<Rgb, 4> colours{{{1, 0.84f, 0.3f}, {1, 0.3f, 0.28f}, {0.32f, 0.94f, 0.5f}, {0.36f, 0.74f, 1}}};
    for (size_t i = 0; i < places.size(); ++i) {
        const PartFrame light = tree.upright(places[i]);
        // Seven lights share four colours, so the fifth starts again with the first colour.
        const Rgb colour = colours[i % colours.size()];
        // Runs from 0.1 to 1, with each light 0.9 radians ahead of the one before. The bulb itself
        // stays between 0.775 and 1, so a light dims but never goes out.
        const float twinkle = 0.55f + 0.45f * std::sin(0.9f * static_cast<float>(i) + 4.5f * time);
        light.glow({}, 5.2f, colour, 0.36f * alpha * twinkle, 0.28f);
        light.disc({}, 1.6f, colour, (0.75f + 0.25f * twinkle) * alpha);
        light.disc({-0.35f, -0.35f}, 0.65f, {1, 0.99f, 0.92f}, 0.85f * alpha);
    }
}

void draw_star(const PartFrame& tree, float time, float alpha) {
    constexpr Vec2 centre{0, -63.8f};
    constexpr float outer = 5.8f;
    constexpr float inner = 2.6f;
    // Zero turns points up, since y grows downwards, and a quarter turn points right. The topmost
    // point of the star is ray(0, outer), at y = -63.8 - 5.8 = -69.6.
    const auto ray = [&](float turns, float length) {
        return centre + Vec2{std::sin(two_pi * turns), -std::cos(two_pi * turns)} * length;
    };
    tree.glow(centre, 10.5f, {1, 0.88f, 0.32f}, 0.36f * alpha * (0.75f + 0.25f * std::sin(3.8f * time)), 0.3f);
    for (int i = 0; i < 5; ++i) {
        const float turns = static_cast<float>(i) / 5;
        // Points are a fifth of a turn apart, so a tenth to either side is the notch between two
        // of them, and neighbouring triangles share that corner.
        tree.triangle(ray(turns, outer), ray(turns - 0.1f, inner), ray(turns + 0.1f, inner), {0.96f, 0.76f, 0.16f},
                      0.98f * alpha);
        tree.capsule(centre, 1.1f, ray(turns, outer), 0.55f, {{1, 0.94f, 0.48f}, {0.94f, 0.68f, 0.14f}}, 0.95f * alpha);
    }
    tree.ellipse(centre, 2.34f, 2.34f, {{1, 0.98f, 0.74f}, {0.98f, 0.78f, 0.22f}}, 0.98f * alpha);
    tree.sparkle(centre, 6.2f, 0.85f * alpha, 0.6f * time);
}

}  // namespace

void draw_thing(const PixelBuffer& target, const Prop& prop, const stage::DeliveryTree& tree, float scale) {
    const PartFrame ground = prop_frame(target, prop, scale);
    const PartFrame figure = prop_frame(target, prop, scale, 1, tree.tilt + prop.angle);
    // The tilt alone decides this; prop.angle turns the figure but doesn't count here.
    const bool stands = std::fabs(tree.tilt) < upright;
    if (stands) {
        draw_prop_shadow(ground, 0.5f, 20, 0.28f * prop.alpha);
        ground.ellipse({0, -2}, 16.5f, 4.8f, {{0.96f, 0.99f, 1}, {0.72f, 0.83f, 0.95f}}, 0.96f * prop.alpha);
    } else {
        // Moves the shadow under the crown: a tree lying flat to the right, with a tilt of a
        // quarter turn, casts it 26 units right of the foot.
        draw_prop_shadow(ground.upright({26 * std::sin(tree.tilt), 0}), 2.5f, 26, 0.22f * prop.alpha);
    }
    draw_parts(figure, trunk, prop.alpha);
    if (!stands) draw_parts(figure, cut_end, prop.alpha);
    // Going upwards lets each tier lap over the one below it. The lightening grows from 0 to
    // 0.075.
    for (size_t i = 0; i < tiers.size(); ++i) {
        draw_tier(figure, tiers[i], 0.025f * static_cast<float>(i), tree.tilt, prop.alpha);
    }
    draw_parts(figure, tip, prop.alpha);
    draw_baubles(figure, tree.baubles, prop.alpha);
    if (tree.has_lights) draw_lights(figure, tree.age, prop.alpha);
    if (tree.has_star) draw_star(figure, tree.age, prop.alpha);
}
