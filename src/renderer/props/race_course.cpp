/*
 * Draws a race course as a striped lane with a gate at either end, built from tables of parts in
 * unit px. The places come from the course itself, and the prop adds its height on the stage and
 * its alpha. Two frames carry the drawing, one at the left end and one `length` further right, and
 * the tables are laid out from these. Order matters throughout, as later parts cover earlier ones:
 * the tape passes in front of one post and behind the other.
 */
#include "base/num.h"
#include "renderer/companions/colours.h"
#include "renderer/props/painters.h"

#include <algorithm>
#include <cmath>

// The track of the race with the gates at its ends.

namespace {

using enum PartShape;

constexpr ShadeColors chalk = flat({0.98f, 0.99f, 1});
constexpr ShadeColors black = flat({0.14f, 0.16f, 0.22f});

// clang-format off
// From the start line.
constexpr FigurePart start_gate[] = {
    {Line,    {-3, -0.6f, 3, -0.6f, 1},     chalk, 0.95f},
    {Line,    {-3, -1.7f, 3, -1.7f, 1},     flat({0.18f, 0.22f, 0.28f}), 0.95f},
    {Line,    {-3, -2.8f, 3, -2.8f, 1},     chalk, 0.95f},
    {Capsule, {-5, -1.5f, 1.3f, -5, -37, 1.1f}, {{0.86f, 0.89f, 0.94f}, {0.54f, 0.58f, 0.66f}}, 1},
    {Disc,    {-5, -38.2f, 1.8f},           flat({0.98f, 0.84f, 0.26f}), 1},
    {Box,     {-1.5f, -41.5f, 16.5f, 5.8f, 2},    flat({0.12f, 0.44f, 0.24f}), 1},
    {Box,     {-1.5f, -41.5f, 15.2f, 4.7f, 1.5f}, flat({0.2f, 0.72f, 0.38f}), 1},
};

// From the finish line; the tape hangs between the posts.
constexpr FigurePart far_post[] = {
    {Capsule, {-6.5f, -2.2f, 1.1f, -6.5f, -37.2f, 0.95f}, {{0.68f, 0.72f, 0.78f}, {0.42f, 0.46f, 0.54f}}, 0.88f},
};
// The tiles' middles are 2.4 apart and the colours alternate, so they read as one chequered strip
// across the lane.
constexpr FigurePart finish_line[] = {
    {Box, {-3.6f, -1.5f, 1.2f, 1.4f, 0.3f}, chalk, 0.94f},
    {Box, {-1.2f, -1.5f, 1.2f, 1.4f, 0.3f}, black, 0.94f},
    {Box, {1.2f, -1.5f, 1.2f, 1.4f, 0.3f},  chalk, 0.94f},
    {Box, {3.6f, -1.5f, 1.2f, 1.4f, 0.3f},  black, 0.94f},
};
// Both stripes slope by the same 1.2 from post to post, which keeps the thin one parallel to the
// wide one under it.
constexpr FigurePart whole_tape[] = {
    {Line, {-6.5f, -15.1f, 6.5f, -13.9f, 3.2f}, flat({0.96f, 0.24f, 0.28f}), 0.96f},
    {Line, {-6.5f, -15.6f, 6.5f, -14.4f, 0.9f}, flat({1, 0.86f, 0.34f}), 0.92f},
};
// The halves start at the posts, where the whole tape was tied, and fall outwards to the ground.
constexpr FigurePart torn_tape[] = {
    {Capsule, {-6.5f, -15, 1.4f, -22.5f, 0, 1.1f},  {{0.98f, 0.28f, 0.32f}, {0.78f, 0.14f, 0.18f}}, 0.94f},
    {Capsule, {6.5f, -14, 1.4f, 22.5f, 1.2f, 1.1f}, {{0.98f, 0.28f, 0.32f}, {0.78f, 0.14f, 0.18f}}, 0.94f},
};
constexpr FigurePart finish_gate[] = {
    {Capsule, {6.5f, -0.3f, 1.4f, 6.5f, -38.5f, 1.15f}, {{0.92f, 0.94f, 0.98f}, {0.56f, 0.6f, 0.68f}}, 1},
    {Disc,    {6.5f, -39.8f, 1.9f},          flat({1, 0.86f, 0.28f}), 1},
    {Box,     {0, -43.2f, 20, 6.4f, 2},      flat({0.74f, 0.14f, 0.18f}), 1},
    {Box,     {0, -43.2f, 18.4f, 5.1f, 1.4f}, flat({0.98f, 0.96f, 0.9f}), 1},
};
// clang-format on

constexpr float sign_height = 43.2f;

void draw_lane(const PartFrame& start, float length, float alpha) {
    constexpr float dash = 26;  // with the gap after it
    constexpr float most_dashes = 400;
    start.capsule({-10, -1.5f}, 2, {length + 10, -1.5f}, 2, {{0.88f, 0.35f, 0.28f}, {0.62f, 0.19f, 0.17f}},
                  0.92f * alpha);
    start.line({-8, -3}, {length + 8, -3}, 0.65f, {0.98f, 0.98f, 1}, 0.72f * alpha);
    // A dash starts before `length - 14` and is cut at `length - 10`, so the last one is never a
    // mere speck. A length of 83 gives ceil(53 / 26) = 3 dashes, at 16, 42 and 68, the last cut
    // from 79 to 73. Up to 30 there are none, and the cap bounds the loop for a huge length.
    const int dashes = to_whole<int>(std::ceil(clamp_to((length - 30) / dash, 0, most_dashes)));
    for (int i = 0; i < dashes; ++i) {
        const float x = 16 + dash * static_cast<float>(i);
        start.line({x, -1.5f}, {std::min(x + 11, length - 10), -1.5f}, 0.85f, {0.99f, 0.97f, 0.92f}, 0.78f * alpha);
    }
}

// At both ends of the sign.
void draw_chequers(const PartFrame& finish, float alpha) {
    for (const float side : {-1.0f, 1.0f}) {
        for (int i = 0; i < 6; ++i) {
            // The first three go down the inner column, the next three down the outer one. Three
            // is odd, so colouring by `i` alone makes neighbours differ both ways.
            const int column = i / 3;
            const Vec2 place{side * (column == 0 ? 15.1f : 16.7f), 1.9f * static_cast<float>(i % 3 - 1) - sign_height};
            finish.box(place, 0.85f, 0.95f, 0.15f, i % 2 == 0 ? black : chalk, alpha);
        }
    }
}

}  // namespace

void draw_thing(const PixelBuffer& target, const Prop& prop, const stage::RaceCourse& course, float scale) {
    // The smaller of the two places gets the start gate, so the length is never negative and the
    // signs read from left to right.
    const float left = std::min(course.start, course.finish);
    const float length = std::fabs(course.finish - course.start);
    // An end that is NaN or infinite shows up in the difference, so one check covers both.
    if (!std::isfinite(length)) return;
    const PartFrame start(target, Vec2{left, prop.y} * scale, scale, 1);
    const PartFrame finish = start.upright({length, 0});
    const float alpha = std::min(prop.alpha, 1.0f);
    draw_lane(start, length, alpha);
    draw_parts(start, start_gate, alpha);
    // Lettering is measured in px of the target, unlike the tables, so its sizes are scaled here.
    draw_painted_text(target, "START", start.at({-1.5f, -41.5f}),
                      {3.6f * scale, 5.2f * scale, 1.4f * scale, 0.85f * scale, {1, 0.99f, 0.94f}}, alpha);
    draw_parts(finish, far_post, alpha);
    // On a very short course the tiles would run into the start gate's lines.
    if (length > 12) draw_parts(finish, finish_line, alpha);
    draw_parts(finish, course.tape_torn ? torn_tape : whole_tape, alpha);
    draw_parts(finish, finish_gate, alpha);
    draw_chequers(finish, alpha);
    draw_painted_text(target, "FINISH", finish.at({0, -sign_height}),
                      {3 * scale, 5 * scale, 1.2f * scale, 0.82f * scale, {0.76f, 0.12f, 0.16f}}, alpha);
}
