/*
 * Checks what a change of monitors does to the snow world. The first two tests feed plain lists to
 * the conversion and filter functions. The others build a World, hand it strips through
 * set_monitor_layout and look at what became of piles, figures and built things. Many apply
 * further layouts to the same world, so a step starts from what the one before it left. Where the
 * origin moves too, remap_world goes first, because the new strips are given in the new
 * coordinates.
 */
#include "world/toys/snowball_stack.h"
#include "world/world.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <limits>
#include <utility>

namespace {

constexpr float nan = std::numeric_limits<float>::quiet_NaN();

// The ground is the lower edge, or 40 above it with a taskbar: a strip 1080 high gets 1040. The
// excluded and switched-off flags aren't named here, so they keep their defaults.
MonitorStrip monitor(float x0, float y0, float x1, float y1, bool taskbar = false, bool primary = false) {
    return {.x0 = x0,
            .y0 = y0,
            .x1 = x1,
            .y1 = y1,
            .ground = taskbar ? y1 - 40 : y1,
            .has_taskbar = taskbar,
            .primary = primary};
}

}  // namespace

TEST(MonitorLayout, TurnsDevicePixelsIntoStrips) {
    const std::vector<ScreenRect> screens{
        {.left = 0, .top = 0, .right = 3000, .bottom = 2000, .ground = 1940, .primary = true, .has_taskbar = true},
        {.left = -1500, .top = 500, .right = 0, .bottom = 1400, .ground = 1400, .excluded = true, .switched_off = true},
    };
    // The origin comes off first, then the scale divides: left 0 becomes (0 + 1500) / 1.5 = 1000
    // and right 3000 becomes 3000. The second screen begins at the origin and so lands on 0.
    const std::vector<MonitorStrip> strips = world_strips(screens, -1500, 0, 1.5f);
    ASSERT_EQ(strips.size(), 2u);
    EXPECT_FLOAT_EQ(strips[0].x0, 1000);
    EXPECT_FLOAT_EQ(strips[0].x1, 3000);
    EXPECT_FLOAT_EQ(strips[0].ground, 1940 / 1.5f);
    EXPECT_TRUE(strips[0].primary && strips[0].has_taskbar && !strips[0].excluded);
    EXPECT_FLOAT_EQ(strips[1].x0, 0);
    EXPECT_FLOAT_EQ(strips[1].y0, 500 / 1.5f);
    EXPECT_TRUE(strips[1].excluded && strips[1].switched_off);

    EXPECT_TRUE(monitor_strips_equal(strips, strips));
    std::vector<MonitorStrip> other = strips;
    other[1].excluded = false;
    EXPECT_FALSE(monitor_strips_equal(strips, other));
    other = strips;
    // NaN is unequal to itself, so a list holding it must differ even from itself; a shortcut by
    // address would break this.
    other[0].ground = nan;
    EXPECT_FALSE(monitor_strips_equal(other, other));
    other.pop_back();
    EXPECT_FALSE(monitor_strips_equal(strips, other));
}

TEST(MonitorLayout, KeepsOnlyWindowsOfAPossibleSize) {
    // A width of 32768 still passes and 32769 doesn't. The third is 70100 wide, the fourth has no
    // usable top, the fifth has no width. The sixth begins at negative coordinates, which is no
    // reason to drop it.
    const std::vector<WindowRect> windows{
        {1, 0, 0, 32768, 100}, {2, 0, 0, 32769, 100}, {3, -70000, 0, 100, 100},
        {4, 0, nan, 100, 100}, {5, 100, 0, 100, 100}, {6, -10, -10, 5, 5},
    };
    const std::vector<WindowRect> kept = usable_windows(windows);
    ASSERT_EQ(kept.size(), 2u);
    EXPECT_EQ(kept[0].handle, 1u);
    EXPECT_EQ(kept[1].handle, 6u);
}

TEST(MonitorLayout, IgnoresAListWithoutAUsableMonitor) {
    World world(1920, 1080, {});
    set_monitor_layout(world, {monitor(0, 0, 0, 900), monitor(nan, 0, 900, 900), monitor(0, 900, 800, 900)});
    EXPECT_FALSE(world.layout_applied);
    ASSERT_EQ(world.strips.size(), 1u);
    EXPECT_EQ(world.strips[0].x1, 1920);
}

TEST(MonitorLayout, SnowStaysWhereItsMonitorStays) {
    World world(1920, 1080, {});
    set_monitor_layout(world, {monitor(0, 0, 1920, 1080, false, true)});
    world.ground_pile.heights[100] = 20;

    // Wider by 100 px.
    set_monitor_layout(world, {monitor(0, 0, 2020, 1080, false, true)});
    EXPECT_FLOAT_EQ(world.ground_pile.width, 2020);
    EXPECT_FLOAT_EQ(world.ground_pile.heights[100], 20);
    EXPECT_FLOAT_EQ(world.ground_pile.heights.back(), 0);

    // In two halves on the same line.
    set_monitor_layout(world, {monitor(0, 0, 1000, 1080, false, true), monitor(1000, 0, 2020, 1080)});
    // ground_pile belongs to the first strip and strip_piles to the others, so two strips give one
    // entry. The marked column stays in the first pile; what the second holds is snow that lay
    // further right.
    ASSERT_EQ(world.strip_piles.size(), 1u);
    EXPECT_FLOAT_EQ(world.ground_pile.heights[100], 20);
    EXPECT_GT(world.strip_piles[0].snow(), 100);

    // A taskbar comes: nothing of the old snow belongs there.
    set_monitor_layout(world, {monitor(0, 0, 1000, 1080, true, true), monitor(1000, 0, 2020, 1080)});
    EXPECT_TRUE(world.first_pile_is_taskbar);
    EXPECT_EQ(world.ground_pile.kind, PileKind::Taskbar);
    EXPECT_EQ(world.ground_pile.snow(), 0);
    EXPECT_GT(world.strip_piles[0].snow(), 100);
}

TEST(MonitorLayout, AnEqualGroundMovesNothing) {
    World world(1920, 1080, {});
    set_monitor_layout(world, {monitor(0, 0, 1920, 1080, false, true)});
    world.ground_pile.heights[7] = 17;
    // Far outside the strip: a layout worked through in full would pull the fox back, so finding
    // it at 5000 shows that the figures weren't touched.
    world.fox.x = 5000;
    // Half a pixel off at two edges still counts as the same ground. The stored strip must be
    // replaced all the same, or the change of its excluded flag would be lost.
    MonitorStrip covered = monitor(0.5f, 0, 1920, 1080.5f, false, true);
    covered.excluded = true;
    set_monitor_layout(world, {covered});
    EXPECT_TRUE(world.strips[0].excluded);
    EXPECT_EQ(world.ground_pile.heights[7], 17);
    EXPECT_EQ(world.fox.x, 5000);
}

TEST(MonitorLayout, WhoeverStoodOnALostMonitorComesBack) {
    World world(3840, 1080, {});
    set_monitor_layout(world, {monitor(0, 0, 1920, 1080, false, true), monitor(1920, 0, 3840, 1080)});
    world.fox.x = 3000;
    world.fox.y = 300;
    world.fox.state = FoxState::LieAwake;
    world.companions[0].x = nan;
    world.companions[0].y = 5000;
    world.campfire.enabled = true;
    world.campfire.x = 3700;
    world.slingshot.enabled = true;
    world.slingshot.anchor_x = 2000;
    world.slingshot.placed = true;
    world.treats.push_back({.x = 2500});
    world.visitor_strips.fill(1);

    set_monitor_layout(world, {monitor(0, 0, 1920, 1080, false, true)});
    // 3000 is beyond the remaining strip, so the fox is set 45 inside its right edge, at 1875, and
    // walks inward. Its height of 300 is above the ground and stays.
    EXPECT_FLOAT_EQ(world.fox.x, 1920 - 45);
    EXPECT_EQ(world.fox.y, 300);
    EXPECT_EQ(world.fox.state, FoxState::Wander);
    EXPECT_FLOAT_EQ(world.fox.vx, -75);
    // NaN has no nearer side: the companion starts 36 from the left edge, heading right, and its y
    // of 5000 is brought up to the ground at 1080.
    EXPECT_FLOAT_EQ(world.companions[0].x, 36);
    EXPECT_FLOAT_EQ(world.companions[0].y, 1080);
    EXPECT_FLOAT_EQ(world.companions[0].vx, 55);
    EXPECT_FLOAT_EQ(world.campfire.x, 1920 - 56);
    EXPECT_FLOAT_EQ(world.slingshot.anchor_x, 1920 - 32);
    EXPECT_FALSE(world.slingshot.placed);
    EXPECT_FLOAT_EQ(world.treats[0].max_x, 1920 - 36);
    EXPECT_EQ(world.visitor_strips, (std::array<size_t, 6>{}));
}

TEST(MonitorLayout, LeavesStayWhenAnotherMonitorBecomesTheMainOne) {
    World world(3840, 1080, {});
    set_monitor_layout(world, {monitor(0, 0, 1920, 1080, false, true), monitor(1920, 0, 3840, 1080)});
    world.ground_leaves = {{.x = 300}, {.x = 2500, .strip = 1}};
    // The strips swap indexes while the leaves keep their x, so the index of a leaf has to follow
    // its place: 300 now lies in strip 1 and 2500 in strip 0.
    set_monitor_layout(world, {monitor(1920, 0, 3840, 1080, false, true), monitor(0, 0, 1920, 1080)});
    ASSERT_EQ(world.ground_leaves.size(), 2u);
    EXPECT_EQ(world.ground_leaves[0].strip, 1u);
    EXPECT_EQ(world.ground_leaves[1].strip, 0u);
}

// He is there from the start, before the monitors are known.
TEST(MonitorLayout, FirstVisitorsShowThemselvesWhereSomethingIsShown) {
    Settings settings;
    settings.yeti_on = true;
    for (const bool first_is_off : {false, true}) {
        World world(3840, 1080, settings);
        std::vector<MonitorStrip> strips{monitor(0, 0, 1920, 1080, true, true),
                                         monitor(1920, 0, 3840, 1080, false, false)};
        strips[0].excluded = first_is_off;
        set_monitor_layout(world, strips);
        for (int i = 0; i < 10; ++i) world.update(0.03f, {}, false, 0, 0, 0, settings);
        EXPECT_EQ(world.yeti.x > 1920, first_is_off);
        // 3168 is 0.65 along the second strip, 1920 + 1248; 2496 is 0.65 of the whole 3840. The
        // margin of 60 allows for movement during the ten steps.
        EXPECT_NEAR(world.penguin_leader.x, first_is_off ? 3168 : 2496, 60);
    }
}

TEST(MonitorLayout, EverybodyLivesOnTheMainOfTwoMonitorsOneAboveTheOther) {
    World world(1920, 1848, Settings());
    set_monitor_layout(world, {monitor(500, 1080, 1866, 1848, true, true), monitor(0, 0, 1920, 1080)});
    for (const float x : {world.fox.x, world.companions[0].x, world.cocoa_mug.x}) EXPECT_GE(x, 500);

    // Another one becomes the main one.
    world.fox.x = world.companions[0].x = 1800;
    // 1800 is still under the upper monitor, but the new main one ends at 1366, so having some
    // monitor at that x isn't enough to stay.
    set_monitor_layout(world, {monitor(0, 1080, 1366, 1848, true, true), monitor(0, 0, 1920, 1080)});
    for (const float x : {world.fox.x, world.companions[0].x}) EXPECT_LT(x, 1366);
}

// A monitor goes dark for a moment, on either side.
TEST(MonitorLayout, BuiltThingsWaitForTheirMonitor) {
    const MonitorStrip own = monitor(0, 0, 1920, 1080, true, true);
    for (const float side : {1.0f, -1.0f}) {
        const float shift = side > 0 ? 0.0f : 1600.0f;  // of the own monitor while the other one lies at its left
        const std::vector<MonitorStrip> both{monitor(shift, 0, shift + 1920, 1080, true, true),
                                             side > 0 ? monitor(1920, 0, 3520, 900) : monitor(0, 0, 1600, 900)};
        const float there = both[1].x0;
        World world(3520, 1080, {});
        set_monitor_layout(world, both);
        world.festive_trees.resize(3);
        world.festive_trees[0].x = there + 800;
        world.festive_trees[1].x = there + 1100;
        world.festive_trees[2].x = shift + 500;
        const uint32_t snowman = add_snowman(world, there + 300, 900, {22, 16, 12});
        add_snowman(world, there + 1400, 900, {22, 16, 12});
        world.campfire.x = there + 500;
        world.cocoa_mug.x = there + 1500;
        world.campfire.enabled = world.campfire.user_placed = true;
        world.cocoa_mug.enabled = world.cocoa_mug.user_placed = true;
        const auto places = [&] {
            std::vector<float> list;
            for (const FestiveTree& tree : world.festive_trees) list.push_back(tree.x);
            for (const SnowmanRef& standing : find_snowmen(world.snowballs)) list.push_back(standing.head_x);
            list.insert(list.end(), {world.campfire.x, world.cocoa_mug.x});
            return list;
        };
        const std::vector<float> at_home = places();

        // With the other monitor at the left, this takes the own one from 1600 to 0 and the things
        // on the lost one to negative x, the first tree from 800 to -800. The layout call then
        // brings them in.
        remap_world(world, -shift, 0, 1, 1920, 1080);
        set_monitor_layout(world, {own});
        std::vector<float> away = places();
        ASSERT_EQ(away.size(), 7u);
        std::ranges::sort(away);
        for (size_t i = 0; i < away.size(); ++i) {
            EXPECT_TRUE(away[i] > 20 && away[i] < 1900) << away[i];
            EXPECT_TRUE(i == 0 || away[i] - away[i - 1] > 30) << away[i];  // side by side
        }
        EXPECT_FLOAT_EQ(find_snowball(world.snowballs, snowman)->y, 1040 - 22 + 1.5f);

        // What the user puts elsewhere in the meantime stays there.
        world.festive_trees[1].home_x.reset();
        const float chosen = world.festive_trees[1].x;

        remap_world(world, shift, 0, 1, 3520, 1080);
        set_monitor_layout(world, both);
        std::vector<float> back = places();
        // Checks the one tree that was put elsewhere, then writes its old place over it so that
        // the next line can compare the whole list.
        EXPECT_EQ(std::exchange(back[1], at_home[1]), chosen + shift);
        EXPECT_EQ(back, at_home);
        EXPECT_TRUE(world.home_strips.empty());
    }
}

// A laptop below the main monitor: figures don't live there, but the user may have built something.
TEST(MonitorLayout, ASnowmanComesBackToTheLowerMonitor) {
    const MonitorStrip main = monitor(0, 0, 1920, 1080, true, true);
    const MonitorStrip laptop = monitor(0, 1080, 1366, 1848);
    World world(1920, 1848, {});
    set_monitor_layout(world, {main, laptop});
    add_snowman(world, 700, 1848, {22, 16, 12});
    world.campfire.enabled = true;
    world.campfire.x = 700;
    // The second round has a smaller monitor without a taskbar, so the snowman lands first on
    // ground 1040, then on 768. It starts from the snowman that the first round restored.
    for (const MonitorStrip& left : {main, monitor(0, 0, 1366, 768, false, true)}) {
        set_monitor_layout(world, {left});
        EXPECT_EQ(world.snowballs[0].y, left.ground - 22 + 1.5f);
        const float x = world.snowballs[0].x;
        EXPECT_TRUE(x < 640 || x > 760) << x;  // not in the fire
        // The saved ground is that of the home monitor, not the one he stands on for now; without
        // it he couldn't return to 1848 after the restore.
        const std::vector<SavedSnowman> saved = snowmen_to_save(world);
        EXPECT_EQ(saved[0].ground, 1848) << "whatever the snow lifts it to";
        world.snowballs.clear();
        restore_snowmen(world, saved);  // as at a start
        set_monitor_layout(world, {main, laptop});
        ASSERT_EQ(world.snowballs.size(), 3u);
        EXPECT_EQ(world.snowballs[0].x, 700);
        EXPECT_EQ(world.snowballs[0].y, 1848 - 22 + 1.5f);
    }
}

// The desktop's panel starts anew.
TEST(MonitorLayout, WhatStandsOnTheGroundFollowsIt) {
    World world(1920, 1080, {});
    const MonitorStrip with_taskbar = monitor(0, 0, 1920, 1080, true, true);
    set_monitor_layout(world, {with_taskbar});
    const uint32_t snowman = add_snowman(world, 600, 1040, {22, 16, 12});
    world.festive_trees.resize(1);
    world.festive_trees[0].y = 1035;
    const float standing = find_snowball(world.snowballs, snowman)->y;
    // The ids of a snowman run upward from the lowest ball, so + 2 is the head. Once off the stack
    // it must follow the ground by itself, not through the balls beneath it.
    Snowball& fallen_head = *find_snowball(world.snowballs, snowman + 2);
    fallen_head.stacked = false;
    fallen_head.on_ground = true;
    const float lying = fallen_head.y;
    // The ground drops from 1040 to 1080, and tree and balls go down by the same 40. The way back
    // must give the exact old values.
    set_monitor_layout(world, {monitor(0, 0, 1920, 1080, false, true)});
    EXPECT_EQ(world.festive_trees[0].y, 1075);
    EXPECT_EQ(find_snowball(world.snowballs, snowman)->y, standing + 40);
    EXPECT_EQ(fallen_head.y, lying + 40);
    set_monitor_layout(world, {with_taskbar});
    EXPECT_EQ(world.festive_trees[0].y, 1035);
    EXPECT_EQ(find_snowball(world.snowballs, snowman)->y, standing);
    EXPECT_EQ(fallen_head.y, lying);
}

TEST(MonitorLayout, ScalesFiguresByThePrimaryMonitor) {
    World world(1920, 1080, {});
    const std::pair<float, float> scale_by_height[] = {{720, 0.85f}, {1080, 1}, {1440, 1.3f}, {2160, 1.8f}, {4320, 2}};
    for (const auto& [height, scale] : scale_by_height) {
        // The primary monitor comes second in the list, so a scale taken from the first strip, 600
        // high, would fail here.
        set_monitor_layout(world, {monitor(0, 0, 800, 600), monitor(800, 0, 3000, height, false, true)});
        EXPECT_NEAR(world.character_scale, scale, 1e-5f) << height;
        EXPECT_EQ(world.world_height, std::max(height, 600.0f));
        EXPECT_EQ(world.foggy_glass.rows, static_cast<int>(world.world_height) / 10 + 1);
    }
}
