/*
 * Draws a fishing spot: rod, ice hole, crate and line, and a leaping fish with droplets once the
 * catch is ready. The things are tables of parts, placed by a PartFrame whose origin is at the
 * hole. The order of the calls decides what covers what. All movement is worked out from
 * `spot.phase`, so nothing is kept between frames.
 */
#include "base/num.h"
#include "draw/ice_hole.h"
#include "renderer/companions/colours.h"
#include "renderer/effects/things.h"
#include "renderer/fox_and_visitors/part_frame.h"

#include <cmath>

namespace {

using enum PartShape;

// Runs from the tip of the rod at -2, -38 down to just above the hole. It stands apart from the
// rod because it is also drawn once more by itself.
constexpr FigurePart line{Line, {-2, -38, 0, -3, 1}, flat({0.88f, 0.96f, 1}), 0.78f};

// clang-format off
constexpr FigurePart rod[] = {
    {Capsule, {-22, -10, 1.8f, -2, -38, 0.9f},         {{0.76f, 0.54f, 0.26f}, {0.48f, 0.32f, 0.14f}},    0.98f},
    {Disc,    {-18, -14, 2.8f},                        flat({0.88f, 0.7f, 0.26f}),                        0.98f},
    line,
};

// The crate to sit on, from its middle.
constexpr FigurePart crate[] = {
    {Ellipse, {0, 7, 9.5f, 3.6f},                      flat({0.05f, 0.07f, 0.12f}),                       0.34f},
    {Box,     {0, 0, 8.6f, 7, 1.7f},                   flat({0.28f, 0.16f, 0.08f}),                       0.96f},
    {Box,     {0, 0, 8, 6.4f, 1.4f},                   flat({0.64f, 0.42f, 0.24f}),                       0.99f},
    {Box,     {0, 2.2f, 7.4f, 3.6f, 1},                flat({0.46f, 0.28f, 0.14f}),                       0.72f},
    {Capsule, {-8.2f, -5.7f, 1.5f, 8.2f, -5.7f, 1.5f}, {{0.76f, 0.52f, 0.3f}, {0.5f, 0.31f, 0.16f}},      0.99f},
    {Line,    {-7.4f, -1.5f, 7.4f, -1.5f, 0.75f},      flat({0.32f, 0.18f, 0.08f}),                       0.85f},
    {Line,    {-7.4f, 2.3f, 7.4f, 2.3f, 0.75f},        flat({0.32f, 0.18f, 0.08f}),                       0.85f},
    {Line,    {-6.2f, -3.6f, -6.2f, 5.4f, 1.6f},       flat({0.54f, 0.34f, 0.18f}),                       0.9f},
    {Line,    {6.2f, -3.6f, 6.2f, 5.4f, 1.6f},         flat({0.54f, 0.34f, 0.18f}),                       0.9f},
    // Nails.
    {Disc,    {-6.2f, -2.9f, 0.55f},                   flat({0.78f, 0.68f, 0.46f}),                       0.9f},
    {Disc,    {-6.2f, 4.4f, 0.55f},                    flat({0.78f, 0.68f, 0.46f}),                       0.9f},
    {Disc,    {6.2f, -2.9f, 0.55f},                    flat({0.78f, 0.68f, 0.46f}),                       0.9f},
    {Disc,    {6.2f, 4.4f, 0.55f},                     flat({0.78f, 0.68f, 0.46f}),                       0.9f},
};

// Parts are painted in this order: the body covers the roots of tail and fin, and the eye goes
// white, pupil, glint. The origin is the middle of the body, so the fish turns about it.
constexpr FigurePart fish[] = {
    // Tail and back fin.
    {Triangle, {-5.5f, 0, -12.2f, -4.6f, -9.4f, 0.2f}, flat({0.4f, 0.62f, 0.86f}),                        0.97f},
    {Triangle, {-5.5f, 0, -9.4f, -0.2f, -12, 4.4f},    flat({0.28f, 0.48f, 0.74f}),                       0.97f},
    {Triangle, {-2.6f, -2.8f, 2.8f, -3, -2.2f, -6.4f}, flat({0.46f, 0.7f, 0.92f}),                        0.96f},
    {Ellipse,  {0, 0, 7.6f, 3.8f},                     {{0.82f, 0.92f, 1}, {0.32f, 0.54f, 0.78f}},        0.99f},
    {Ellipse,  {0.6f, 1.5f, 4.4f, 1.1f},               {{0.98f, 1, 1}, {0.8f, 0.92f, 0.99f}},             0.75f},
    {Disc,     {4, -0.8f, 1.3f},                       flat({0.94f, 0.97f, 1}),                           1},
    {Disc,     {4.1f, -0.8f, 0.9f},                    flat({0.08f, 0.1f, 0.16f}),                        1},
    {Disc,     {3.8f, -1.1f, 0.38f},                   flat({1, 1, 1}),                                   1},
};
// Kept out of the fish's table because they share its place but not its tilt.
constexpr FigurePart droplets[] = {
    {Disc,     {-8.6f, 4.8f, 0.9f},                    flat({0.68f, 0.92f, 1}),                           0.82f},
    {Disc,     {1.6f, 6.6f, 1.1f},                     flat({0.68f, 0.92f, 1}),                           0.82f},
    {Disc,     {8.8f, 3.6f, 1},                        flat({0.68f, 0.92f, 1}),                           0.82f},
};
// clang-format on

}  // namespace

void draw_ice_fishing(const PixelBuffer& target, const FishingSpot& spot, float ground_y, float scale,
                      float figure_scale) {
    if (!spot.active) return;
    const PartFrame hole(target, Vec2{spot.x, feet_at(spot.y, ground_y)} * scale, figure_scale, 1);
    draw_parts(hole, rod);

    // The water is livelier once the fish is out.
    const float rounds = (spot.ready ? 0.45f : 0.22f) * spot.phase;
    // Falls from 0.9 to 0.12 in each round and then starts again. At a phase of 10 a waiting spot
    // has done 2.2 rounds, which gives 0.8; a ready one has done 4.5, which gives 0.5.
    const float ripple = clamp_to(1 - (rounds - std::floor(rounds)), 0.12f, 0.9f);
    draw_ice_hole(target, hole.at({0, -1.5f}), 18.8f * figure_scale, 5.6f * figure_scale, ripple, 0, 0.22f, spot.phase,
                  1, figure_scale);
    draw_parts(hole.upright({-24, -6.5f}), crate);
    // The hole was painted over the lower end of the line, so the line is laid on top again.
    draw_parts(hole, {&line, 1});

    if (!spot.ready) return;
    // Up is negative. The absolute sine makes the fish bounce between 11 and 21 units above the
    // origin, with a sharp turn at the bottom and a soft one at the top: phase 0 gives 11, a
    // quarter turn gives 21.
    const Vec2 place{0, -(10 * std::fabs(std::sin(spot.phase)) + 11)};
    // The tilt has a pace of its own, 1.4 against 1, so that the leaps don't all look the same.
    draw_parts(hole.turned_at(place, 0.35f * std::sin(1.4f * spot.phase)), fish);
    draw_parts(hole.upright(place), droplets);
}
