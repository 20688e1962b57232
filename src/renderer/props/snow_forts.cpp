/*
 * Draws a wall of snow bricks that can fall to ruin, single bricks, and small team forts with a
 * flag and a heap of snowballs. The wall is table-driven: each course lists where its bricks stand
 * and where they end up, and draw_thing blends between the two by the fort's ruin. In both forts a
 * shadow and a bank of snow go down first, so that the bricks stand in them.
 */
#include "base/num.h"
#include "renderer/props/painters.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <span>

// Walls of snow bricks, and the bricks that somebody carries there.

namespace {

// In the middle of the wall, and what its fall adds; lengths from the middle of its foot.
struct FortBrick {
    float x;
    float half_w;
    float slide;  // aside
    float drop;   // height at which it comes to lie
    float turn;
};

// One row of the wall. A brick's half width comes from its own entry, its half height from here,
// and `shrink` is the share of both that it loses in full ruin.
struct Course {
    std::span<const FortBrick> bricks;
    float height;  // above where they come to lie
    float half_h;
    float shrink;
};

// clang-format off
constexpr FortBrick first_bricks[] = {
    {-50, 9.4f, -15, 2.8f, -0.34f}, {-30, 9.4f, -8.5f, 3.2f, 0.18f}, {-10, 9.4f, -2.5f, 2.6f, -0.14f},
    {10, 9.4f, 3, 2.9f, 0.22f},     {30, 9.4f, 9, 3.1f, -0.26f},     {50, 9.4f, 15.5f, 2.7f, 0.36f},
};
// Offset by half a brick from the row below, with short bricks closing the ends: -54.6 - 4.7 =
// -59.3, nearly flush with -50 - 9.4 = -59.4.
constexpr FortBrick second_bricks[] = {
    {-54.6f, 4.7f, -17, 4.4f, -0.52f}, {-40, 9.2f, -11.5f, 4.8f, -0.28f}, {-20, 9.2f, -5, 5.2f, 0.31f},
    {0, 9.2f, 1, 5, -0.22f},
    {20, 9.2f, 6.5f, 4.9f, 0.25f},     {40, 9.2f, 12, 4.6f, -0.29f},      {54.6f, 4.7f, 17.5f, 4.2f, 0.48f},
};
constexpr FortBrick battlements[] = {
    {-53.5f, 5.8f, -20, 3, -0.64f},    {-20.5f, 5.8f, -8, 6.2f, 0.44f},
    {20.5f, 5.8f, 8.5f, 5.8f, -0.46f}, {53.5f, 5.8f, 20.5f, 3.2f, 0.62f},
};
// clang-format on
constexpr std::array<Course, 3> courses{
    {{first_bricks, 4, 3.5f, 0.12f}, {second_bricks, 10.6f, 3.3f, 0.18f}, {battlements, 16.8f, 3, 0.22f}}};

void draw_bank(const PartFrame& ground, float half_w, float half_h, float lift, float alpha) {
    ground.ellipse({0, -lift}, half_w, half_h, {{0.98f, 0.99f, 1}, {0.75f, 0.86f, 0.96f}}, alpha);
}

// `side` is the end where its pole stands.
void draw_team_flag(const PartFrame& ground, float side, Rgb upper, Rgb lower, float alpha) {
    // Left is -1, right is 1. The cloth points inwards, from x 15.5 to 4.3 on the right.
    const float pole = 15.5f * side;
    const Vec2 tip{pole - 11.2f * side, -32.5f};
    ground.capsule({pole, -1.8f}, 1, {pole, -36.5f}, 0.8f, {{0.68f, 0.45f, 0.24f}, {0.38f, 0.22f, 0.11f}}, alpha);
    ground.ellipse({pole, -37.3f}, 1.45f, 1.45f, {{1, 0.9f, 0.36f}, {0.74f, 0.52f, 0.1f}}, alpha);
    // Covers the whole cloth in `upper`; the next triangle lays `lower` over its bottom half,
    // which shares the tip.
    ground.triangle({pole, -36.5f}, {pole, -28.5f}, tip, upper, alpha);
    ground.triangle({pole, -32.5f}, {pole, -28.5f}, tip, lower, 0.85f * alpha);
}

}  // namespace

void draw_thing(const PixelBuffer& target, const Prop& prop, const stage::SnowFort& fort, float scale) {
    if (fort.stage == 0) return;
    const PartFrame ground = prop_frame(target, prop, scale);
    const float ruin = clamp_to(fort.ruin, 0, 1);
    draw_prop_shadow(ground, 1, 65 + 14 * ruin, 0.24f * prop.alpha);
    draw_bank(ground, 62 + 11 * ruin, 2.6f + 3.2f * ruin, 1.4f + 2 * ruin, (0.88f + 0.1f * ruin) * prop.alpha);
    // Courses are stored from the ground up, so a stage of 2 shows the lower two. The min is
    // needed because first() must not be asked for more than the three there are.
    for (const Course& course : std::span(courses).first(std::min<size_t>(fort.stage, courses.size()))) {
        const float size = (1 - course.shrink * ruin) * scale;
        for (const FortBrick& brick : course.bricks) {
            // At ruin 0.5 the leftmost brick of the second course lies at x -54.6 - 8.5 = -63.1
            // and height 2.2 + 5.3 = 7.5, with half its turn and 0.91 of its size.
            const Vec2 place{brick.x + brick.slide * ruin, -(brick.drop * ruin + course.height * (1 - ruin))};
            draw_snow_brick(target, ground.at(place), brick.half_w * size, course.half_h * size, brick.turn * ruin,
                            prop.alpha, scale);
        }
    }
    if (fort.stage < 3) return;
    // Gone once ruin reaches 1/8, because the sparkles sit at fixed places on two battlements and
    // would hang in the air when these fall.
    const float twinkle = clamp_to(1 - 8 * ruin, 0, 1) * (0.55f + 0.45f * std::sin(3.8f * fort.age)) * prop.alpha;
    ground.sparkle({-53.5f, -20.5f}, 3.4f, twinkle, 1.3f * fort.age);
    ground.sparkle({20.5f, -20.2f}, 2.9f, 0.85f * twinkle, -1.1f * fort.age);
}

void draw_thing(const PixelBuffer& target, const Prop& prop, const stage::SnowBrick& brick, float scale) {
    // Written as a negation so that a size of NaN is skipped too.
    if (!(brick.size > 0.05f)) return;
    const float size = brick.size * scale;
    draw_snow_brick(target, Vec2{prop.x, prop.y} * scale, 6.2f * size, 3.3f * size, prop.angle, prop.alpha, scale);
}

// The flag is up when the wall is high enough.
void draw_thing(const PixelBuffer& target, const Prop& prop, const stage::TeamFort& fort, float scale) {
    // In building order, two to a row. Rows are 7.2 apart, just twice the half height of 3.6, so
    // they touch.
    constexpr std::array<Vec2, 6> bricks{
        {{-11.4f, -4}, {5, -4}, {-5, -11.2f}, {11.4f, -11.2f}, {-11.4f, -18.4f}, {5, -18.4f}}};
    if (fort.bricks == 0) return;
    const PartFrame ground = prop_frame(target, prop, scale);
    draw_prop_shadow(ground, 0.6f, 25, 0.26f * prop.alpha);
    draw_bank(ground, 22, 2.2f, 1.1f, 0.88f * prop.alpha);
    for (const Vec2 place : std::span(bricks).first(std::min<size_t>(fort.bricks, bricks.size()))) {
        draw_snow_brick(target, ground.at(place), 8 * scale, 3.6f * scale, 0, prop.alpha, scale);
    }
    // Four bricks make two full rows. Blue has its pole on the left, the other team on the right.
    if (fort.bricks >= 4 && fort.blue) {
        draw_team_flag(ground, -1, {0.36f, 0.72f, 1}, {0.18f, 0.46f, 0.82f}, prop.alpha);
    } else if (fort.bricks >= 4) {
        draw_team_flag(ground, 1, {0.98f, 0.36f, 0.4f}, {0.68f, 0.14f, 0.18f}, prop.alpha);
    }
    // Balls climb to the right in steps of 6.8 across and 5.2 up; more than three look like three.
    for (int i = 0; i < std::min<int>(fort.balls, 3); ++i) {
        const auto n = static_cast<float>(i);
        const Vec2 ball{6.8f * (n - 1), -(5.2f * n + 8)};
        ground.ellipse(ball, 3.4f, 2.8f, {{0.58f, 0.74f, 0.92f}, {0.86f, 0.94f, 1}}, 0.85f * prop.alpha, 0.15f * n);
        ground.disc(ball + Vec2{0.6f, 0.7f}, 1.7f, {0.99f, 1, 1}, 0.72f * prop.alpha);
    }
}
