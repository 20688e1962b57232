/*
 * Checks that a change of the display moves every kind of place and leaves other values alone.
 * fill puts something into many of the world's lists, and places reads their coordinates back in a
 * fixed order, so two readings can be compared by index. The tests move the world there and back,
 * look at single values, follow the snow to the end of its surface, and try changes that should
 * only resize. A new thing with a position should be added to both helpers, or its conversion goes
 * unchecked.
 */
#include "world/world.h"

#include <gtest/gtest.h>

#include <limits>

namespace {

// Something in every list that a change of the display moves.
void fill(World& world) {
    set_monitor_layout(world, {{.x1 = 1920, .y1 = 1080, .ground = 1040, .has_taskbar = true, .primary = true},
                               {.x0 = 1920, .y0 = -200, .x1 = 3520, .y1 = 700, .ground = 700}});
    world.fox.x = 700;
    world.fox.climb = Climb{5, 720, 300};
    world.companions[0].x = 900;
    world.companions[0].y = 300;
    world.companions[0].look_at = Vec2{950, 250};
    world.particles = {spawn_confetti(100, 200, 30, -40)};
    world.snowballs = {make_snowball(1, 500, 1000)};
    world.loose_items = {{.x = 510, .y = 1030}};
    world.hop_builds = {{.start_x = 50, .target_x = 640}};
    world.auto_build = AutoSnowmanBuild{.target_x = 820, .hop_from = {790, 1020}};
    world.festive_trees.resize(1);
    world.festive_trees[0].x = 1500;
    world.festive_trees[0].y = 1040;
    world.treats.push_back({.x = 20, .y = 30, .rest_y = 1030, .min_x = 36, .max_x = 1884});
    world.window_piles[9] = Pile::new_window(400, 350, 600, 1);
    // The constructor sets the left end; only the right one is replaced here, through the
    // reference that emplace_back returns.
    world.ice_ledges.emplace_back(-5, 300.0f, 250.0f).x_max = 420;
    world.icon_rects = {{10, 20, 60, 90}};
    world.ground_leaves = {{.x = 333, .y = -2}};
    world.yeti.bubbles = {{.x = 5, .y = 6}};
    world.santa_visit.x = 1000;
    world.santa_visit.y = 150;
    world.santa_visit.cruise_y = 140;
}

// Relies on fill: the first entries and optional values are read without a check. When a
// comparison fails, the number printed is the position in this list.
std::vector<float> places(const World& world) {
    const Pet& pet = world.companions[0];
    const TossedTreat& treat = world.treats[0];
    const Pile& pile = world.window_piles.at(9);
    return {world.fox.x,
            world.fox.climb->edge_x,
            world.fox.climb->top,
            pet.x,
            pet.y,
            pet.look_at->x,
            world.particles[0].x,
            world.particles[0].y,
            world.snowballs[0].x,
            world.snowballs[0].y,
            world.loose_items[0].x,
            world.loose_items[0].y,
            world.hop_builds[0].start_x,
            world.hop_builds[0].target_x,
            world.auto_build->target_x,
            world.auto_build->hop_from.y,
            world.festive_trees[0].x,
            world.festive_trees[0].y,
            treat.x,
            treat.y,
            treat.rest_y,
            treat.min_x,
            treat.max_x,
            pile.x0,
            pile.top_y,
            world.ice_ledges[0].x_min,
            world.ice_ledges[0].x_max,
            world.icon_rects[0].x0,
            world.icon_rects[0].y1,
            world.ground_leaves[0].x,
            world.yeti.bubbles[0].x,
            world.yeti.bubbles[0].y,
            world.santa_visit.x,
            world.santa_visit.cruise_y,
            world.strips[1].x0,
            world.strips[1].y0,
            world.strips[1].ground,
            world.ground_pile.top_y,
            world.strip_piles[0].x0};
}

}  // namespace

TEST(DisplayChange, GoesThereAndBack) {
    World world(3520, 1080, {});
    fill(world);
    const std::vector<float> before = places(world);
    remap_world(world, -150, 80, 1.25f, 4000, 1400);
    const std::vector<float> moved = places(world);
    // Each place has to move, so none may be a fixed point. For x that is 600, as 1.25 * 600 - 150
    // = 600, and for y it is -320.
    for (size_t i = 0; i < before.size(); ++i) EXPECT_NE(before[i], moved[i]) << i;
    EXPECT_EQ(world.world_width, 4000);

    // The inverse of x' = k x + dx is x'/k - dx/k, so the shifts are divided by the ratio too. The
    // fox goes from 700 to 725 and back by 725 * 0.8 + 120 = 700.
    remap_world(world, 150 / 1.25f, -80 / 1.25f, 1 / 1.25f, 3520, 1080);
    const std::vector<float> after = places(world);
    for (size_t i = 0; i < before.size(); ++i) EXPECT_NEAR(before[i], after[i], 0.01f) << i;
}

TEST(DisplayChange, MovesPlacesAndNothingElse) {
    World world(3520, 1080, {});
    fill(world);
    remap_world(world, 10, 20, 2, 7040, 2160);
    // The fox stands on the ground with y 0 and keeps it, while the companion at 300 goes to 2 *
    // 300 + 20 = 620.
    EXPECT_EQ(world.fox.y, 0);
    EXPECT_EQ(world.companions[0].y, 620);
    // The companion moves from 900 to 1810, and what it looks at is carried along by the same 910.
    // It stays 50 px away instead of being scaled to 100.
    EXPECT_EQ(world.companions[0].look_at->x, 950 + 910);
    // Speed and size are no places, so doubling the scale leaves them as they were.
    EXPECT_EQ(world.particles[0].vx, 30);
    EXPECT_EQ(world.snowballs[0].radius, 3.5f);
    EXPECT_EQ(world.ground_leaves[0].y, -2);
}

TEST(DisplayChange, SnowStillEndsWhereItsSurfaceDoes) {
    World world(3520, 1080, {});
    fill(world);
    Pile& pile = world.window_piles.at(9);
    // The pile is 600 px wide with columns of 3 px. At half the length column 51 covers 76.5 to
    // 78, which falls into column 25, where the peak must turn up again.
    pile.heights[51] = 9;
    world.icicle_field.rows[9] = {{.x = 580}};
    const auto end = [](const Pile& snow) { return snow.x0 + snow.width; };
    remap_world(world, 0, 0, 0.5f, 1760, 540);
    EXPECT_EQ(end(pile), 500);
    EXPECT_EQ(pile.heights[25], 9);
    // The ground pile belongs to the first monitor and ends at 1920 / 2, the strip pile to the
    // second and ends at 3520 / 2.
    EXPECT_EQ(end(world.ground_pile), 960);
    EXPECT_EQ(end(world.strip_piles[0]), 1760);
    // Measured from the left edge of its window, so just halved.
    EXPECT_EQ(world.icicle_field.rows[9][0].x, 290);
}

TEST(DisplayChange, OnlyResizesWhenThereIsNothingToMove) {
    constexpr float nan = std::numeric_limits<float>::quiet_NaN();
    World world(3520, 1080, {});
    fill(world);
    const std::vector<float> before = places(world);
    // The first change is valid but too small to notice: neither shift exceeds 0.5 and the ratio
    // is off by 0.00005. The others are unusable through NaN, zero or a negative ratio.
    const std::array<float, 3> changes[] = {{0.5f, -0.5f, 1.00005f}, {nan, 0, 1}, {9, 9, 0}, {9, 9, -1}, {9, 9, nan}};
    float width = 3000;
    for (const auto& [dx, dy, ratio] : changes) {
        // All changes hit the same world one after another, so a single slip would stay visible.
        // The width grows by 1 each time to prove that the resize really ran.
        remap_world(world, dx, dy, ratio, ++width, 900);
        EXPECT_EQ(places(world), before);
        EXPECT_EQ(world.world_width, width);
    }
}
