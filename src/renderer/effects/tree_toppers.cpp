/*
 * Draws the ornament on a festive tree's tip, with a flash that follows the tree's topper_pop.
 * draw_tree_topper sets up a frame above the tree's origin, scaled by the pop, and draw_topper
 * picks a painter by style number. Figures that don't move are constant tables for draw_parts; the
 * other painters add glow, sparkle or sway around such tables or draw straight into the frame.
 * Nothing is kept between calls, so the look follows from tree.phase and tree.topper_pop alone.
 */
#include "base/num.h"
#include "base/vectors.h"
#include "draw/outlines.h"
#include "draw/star_icon.h"
#include "renderer/companions/colours.h"
#include "renderer/effects/festive_tree.h"

#include <cmath>

// What stands on the tip of a festive tree. Each painter gets a frame at its middle; `glow` is 0.1..1.

namespace {

using enum PartShape;

constexpr Rgb white{1, 1, 1};

// Six equal arms are painted one after the other, and the middle comes last to cover the place
// where they meet.
void draw_crystal(const PartFrame& crystal, float glow) {
    crystal.glow({}, 16.5f, {0.55f, 0.88f, 1}, 0.45f * glow, 0.28f);
    for (int i = 0; i < 6; ++i) {
        // Steps of 60 degrees from -90. Since y grows downwards, the first arm ends at (0, -10.6),
        // straight up.
        const float angle = static_cast<float>(i) * pi / 3 - pi / 2;
        const Vec2 tip = turned({10.6f, 0}, angle);
        // Side twigs leave the arm at 58 % of its length, 6.1 of 10.6 units from the middle.
        const Vec2 fork = tip * 0.58f;
        // The darker capsule must come first: it is wider by 0.3 at the root and 0.22 at the tip,
        // and that rim outlines the light one on top.
        crystal.capsule({}, 1.25f, tip, 0.72f, {{0.48f, 0.74f, 0.96f}, {0.34f, 0.6f, 0.88f}}, 0.78f);
        crystal.capsule({}, 0.95f, tip, 0.5f, {{0.99f, 1, 1}, {0.72f, 0.91f, 1}}, 0.98f);
        // 0.76 rad is about 44 degrees to either side of the arm.
        for (const float turn : {-0.76f, 0.76f}) {
            crystal.capsule(fork, 0.62f, fork + turned({3.6f, 0}, angle + turn), 0.34f,
                            {{0.98f, 1, 1}, {0.7f, 0.9f, 1}}, 0.94f);
        }
        crystal.disc(tip, 0.85f, {0.95f, 0.99f, 1}, 0.94f);
    }
    crystal.ellipse({}, 2.7f, 2.7f, {white, {0.68f, 0.89f, 1}}, 0.98f);
    crystal.sparkle({}, 8.2f, 0.75f + 0.2f * glow, 0.2f);
}

// clang-format off
constexpr FigurePart bow[] = {
    {Capsule, {0, 2, 1.9f, -6, 12.2f, 1.4f},       {{0.9f, 0.16f, 0.22f}, {0.58f, 0.08f, 0.12f}},  0.96f},
    {Capsule, {0, 2, 1.9f, 6, 12.2f, 1.4f},        {{0.9f, 0.16f, 0.22f}, {0.58f, 0.08f, 0.12f}},  0.96f},
    {Ellipse, {-6.6f, 0, 6.4f, 4.4f, 0.24f},       {{0.96f, 0.24f, 0.28f}, {0.62f, 0.09f, 0.13f}}, 0.98f},
    {Ellipse, {-5.6f, 0.3f, 3.2f, 1.8f, 0.24f},    {{0.54f, 0.07f, 0.1f}, {0.36f, 0.05f, 0.08f}},  0.68f},
    {Ellipse, {6.6f, 0, 6.4f, 4.4f, -0.24f},       {{0.96f, 0.24f, 0.28f}, {0.62f, 0.09f, 0.13f}}, 0.98f},
    {Ellipse, {5.6f, 0.3f, 3.2f, 1.8f, -0.24f},    {{0.54f, 0.07f, 0.1f}, {0.36f, 0.05f, 0.08f}},  0.68f},
    {Ellipse, {0, 0, 3.5f, 3.1f},                  {{1, 0.88f, 0.34f}, {0.76f, 0.52f, 0.1f}},      0.99f},
};

// Coordinates are those of draw_angel's own frame, with y downwards. Order matters, as robe and
// head have to cover the roots of the wings. The second triangle shades the right half of the
// robe.
constexpr FigurePart angel[] = {
    // Wings.
    {Ellipse,  {-6.2f, -1, 6.4f, 3.4f, 0.55f},     {white, {0.78f, 0.86f, 0.96f}},                 0.97f},
    {Ellipse,  {-5.2f, 1.4f, 4.6f, 2.2f, 0.35f},   {{0.96f, 0.98f, 1}, {0.74f, 0.82f, 0.94f}},     0.9f},
    {Ellipse,  {6.2f, -1, 6.4f, 3.4f, -0.55f},     {white, {0.78f, 0.86f, 0.96f}},                 0.97f},
    {Ellipse,  {5.2f, 1.4f, 4.6f, 2.2f, -0.35f},   {{0.96f, 0.98f, 1}, {0.74f, 0.82f, 0.94f}},     0.9f},
    // Robe and head.
    {Triangle, {0, -3, -5.6f, 9, 5.6f, 9},         flat({0.98f, 0.84f, 0.4f}),                     0.99f},
    {Triangle, {0.5f, -2, 1, 9, 5.6f, 9},          flat({0.84f, 0.62f, 0.2f}),                     0.7f},
    {Ellipse,  {0, 9, 5.8f, 1.3f},                 {{1, 0.96f, 0.78f}, {0.86f, 0.68f, 0.3f}},      0.98f},
    {Ellipse,  {0, -5.6f, 2.9f, 2.9f},             {{1, 0.88f, 0.76f}, {0.9f, 0.7f, 0.56f}},       1},
};

// The berries follow the leaves to lie on them; draw_holly then hangs a bell between.
constexpr FigurePart holly[] = {
    {Ellipse,  {-4.4f, -6.6f, 3.8f, 1.6f, -0.45f}, {{0.3f, 0.7f, 0.38f}, {0.1f, 0.4f, 0.2f}},      0.98f},
    {Ellipse,  {4.4f, -6.6f, 3.8f, 1.6f, 0.45f},   {{0.3f, 0.7f, 0.38f}, {0.1f, 0.4f, 0.2f}},      0.98f},
    {SoftDisc, {-1.6f, -6.4f, 1.4f},               flat({0.9f, 0.12f, 0.16f}),                     1},
    {SoftDisc, {1.6f, -6.4f, 1.4f},                flat({0.9f, 0.12f, 0.16f}),                     1},
};
// clang-format on

void draw_angel(const PartFrame& place, float glow) {
    // The table is drawn 1.35 times as large and 2.7 units higher. The hem at y = 9 thus lands at
    // 9 * 1.35 - 2.7 = 9.45 in the topper's frame, and the halo at -15.9.
    const PartFrame figure(place.target, place.at({0, -2.7f}), 1.35f * place.scale, 1);
    constexpr Vec2 halo{0, -9.8f};
    figure.glow({}, 17, {1, 0.94f, 0.7f}, 0.42f * glow, 0.28f);
    draw_parts(figure, angel);
    // Unlike the methods of the frame, stroke_ellipse takes target px, so the place goes through
    // at() and each radius and the width are multiplied by the scale here.
    stroke_ellipse(figure.target, figure.at(halo), 3.4f * figure.scale, 1.1f * figure.scale, 0.9f * figure.scale,
                   {1, 0.86f, 0.3f}, 0.95f);
    figure.sparkle(halo, 7, 0.6f + 0.3f * glow, 0.3f);
}

void draw_pink_heart(const PartFrame& heart, float glow) {
    heart.glow({}, 17, {1, 0.46f, 0.56f}, 0.48f * glow, 0.28f);
    draw_heart(heart.target, heart.at({0, 0.5f}), 11.5f * heart.scale, 1);
    heart.soft_disc({-3.6f, -2.6f}, 1.6f, white, 0.75f);
    heart.sparkle({3.5f, -3}, 8, 0.55f + 0.35f * glow, 0.4f);
}

void draw_holly(const PartFrame& sprig, float glow, float phase) {
    sprig.glow({}, 16, {1, 0.88f, 0.4f}, 0.42f * glow, 0.28f);
    draw_parts(sprig, holly);
    // The bell's frame shares the sprig's target and gets a last value that swings between -0.12
    // and 0.12 with the phase.
    draw_golden_bell({sprig.target, sprig.at({0, -5.5f}), 1.7f * sprig.scale, 1, 0.12f * std::sin(0.9f * phase)});
}

// Styles 1 to 5 have painters of their own. Zero and any number above 5 fall through to the star,
// so an unknown style still shows something.
void draw_topper(const PartFrame& place, uint8_t style, float glow, float phase) {
    switch (style) {
        case 1:
            return draw_crystal(place, glow);
        case 2:
            return draw_parts(place, bow);
        case 3:
            return draw_angel(place, glow);
        case 4:
            return draw_pink_heart(place, glow);
        case 5:
            return draw_holly(place, glow, phase);
        default:
            return draw_star_icon(place.target, place.origin, place.scale, glow);
    }
}

}  // namespace

void draw_tree_topper(const PartFrame& frame, const FestiveTree& tree) {
    constexpr Vec2 place{0, -127};
    const TreePop pop = tree_pop(tree.topper_pop);
    // The sine runs from -1 to 1, which gives the glow its range of 0.1 to 1 that the painters
    // count on.
    draw_topper({frame.target, frame.at(place), pop.size * frame.scale, 1}, tree.topper,
                0.55f + 0.45f * std::sin(2 * tree.phase), tree.phase);
    // This uses the tree's frame, not the topper's, so the flash keeps its size of 13 units
    // however small the pop makes the topper.
    if (pop.flash > 0.01f) frame.sparkle(place, 13, pop.flash, 12 * tree.topper_pop);
}
