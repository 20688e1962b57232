/*
 * Runs penguins, snowplow, fox and the clearing of the desktop inside a complete World, stepped at
 * 35 frames a second. Desktop holds what a frame needs from outside (settings, windows, pointer),
 * so a test changes those fields or the world itself and then calls step or run. Random choices
 * are seeded per round in the tests that repeat over rounds, and the round number also picks the
 * monitor or character size there. The loops that wait for a visitor to leave mostly have a frame
 * limit, so a visitor that gets stuck fails a check afterwards.
 */
#include "base/random.h"
#include "world/input/commands.h"
#include "world/input/pointer.h"
#include "world/queries.h"
#include "world/visitors/visits.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

// Visitors in the whole world: two monitors with different grounds, and some windows.

namespace {

constexpr float frame = 1 / 35.0f;

struct Desktop {
    Settings settings;
    std::vector<WindowRect> windows{{1, 300, 940, 900, 1030}, {2, 1000, 500, 1500, 900}, {3, 2200, 1340, 2800, 1400}};
    World world;
    Vec2 pointer{-500, -500};

    // Switches off whatever could come by itself or add snow, so that a test meets just the
    // visitors it calls.
    static Settings quiet(CharSize size) {
        Settings settings;
        settings.char_size = size;
        settings.visitor = VisitorMode::Off;
        settings.story_mode = settings.yeti_on = settings.fox_on = settings.cute_pet_on = false;
        settings.amount = 0;
        return settings;
    }

    // Only one of the monitors shows anything.
    Desktop(CharSize size, size_t shown) : settings(quiet(size)), world(3200, 1440, settings) {
        // The grounds differ by 400 px (1040 and 1440), so a visitor that takes its height from
        // the wrong monitor fails the ground checks by far.
        MonitorStrip left{.x1 = 1920, .y1 = 1080, .ground = 1040, .has_taskbar = true, .primary = true};
        MonitorStrip right{.x0 = 1920, .x1 = 3200, .y1 = 1440, .ground = 1440};
        (shown == 0 ? right : left).excluded = true;
        set_monitor_layout(world, {left, right});
        run(1);
    }

    void step() { world.update(frame, windows, true, 1040, pointer.x, pointer.y, settings); }
    void run(float seconds) {
        // The cast drops a part frame: 0.5 s is 17.5 frames and runs 17.
        for (int i = 0; i < static_cast<int>(seconds / frame); ++i) step();
    }

    // They walk that way and have nothing else in mind, nor a window that they could jump onto.
    void bring_penguins(float x, float facing) {
        windows = {windows[1]};
        send_penguins(world);
        Penguin& leader = world.penguin_leader;
        for (Penguin* penguin : {&leader, &leader.followers[0], &leader.followers[1], &leader.followers[2]}) {
            penguin->x = x;
            penguin->facing = facing;
            // A full minute on both timers keeps them walking for longer than the tests look at
            // them.
            penguin->walk_time = penguin->state_time = 60;
            // Lines the chicks up behind the leader. From x 600, facing -1 at scale 1, the four
            // stand at 600, 630, 660 and 690.
            x -= 30 * facing * world.character_scale;
        }
        run(0.5f);
    }
};

// Copies the family, leader first, so that the same index means the same penguin in two snapshots
// as long as their sizes agree.
std::vector<Penguin> members(const Penguin& leader) {
    std::vector<Penguin> all{leader};
    all.insert(all.end(), leader.followers.begin(), leader.followers.end());
    return all;
}

// Average depth between two places.
float snow_on(const Pile& pile, float from, float to) {
    float sum = 0;
    // Starting at 1 avoids a division by zero when no column lies in the range, and the answer is
    // then 0. It also pulls the average down a little: three columns of 8 give 24 / 4 = 6.
    float count = 1;
    for (size_t i = 0; i < pile.heights.size(); ++i) {
        // The product is positive when both ends lie on the same side of the column. That makes
        // the order of from and to irrelevant, which callers use when a plow drives left.
        if ((pile.column_x(i) - from) * (pile.column_x(i) - to) > 0) continue;
        sum += pile.heights[i];
        count += 1;
    }
    return sum / count;
}

constexpr CharSize sizes[] = {CharSize::Small, CharSize::Normal, CharSize::Large};

}  // namespace

TEST(Visitors, PenguinsCrossTheirMonitorOnFoot) {
    for (uint64_t round = 0; round < 12; ++round) {
        seed_process(round + 1);
        // Two monitors and three sizes give six pairings. Rounds 0 to 5 go through them with a
        // direct call, rounds 6 to 11 again by way of the visit countdown.
        const size_t home = round % 2;
        Desktop desktop(sizes[round % 3], home);
        World& world = desktop.world;
        const MonitorStrip& strip = world.strips[home];
        const float scale = world.character_scale;
        if (round < 6) {
            send_penguins(world);
        } else {
            desktop.settings.visitor = VisitorMode::Penguins;
            world.visit_countdown = 1;
            // 1.1 s is 38 whole frames, or about 1.09 s, just enough for the countdown of 1 s to
            // run out. Turning the mode off afterwards keeps a second family from coming.
            desktop.run(1.1f);
            desktop.settings.visitor = VisitorMode::Off;
        }
        ASSERT_EQ(world.penguin_leader.followers.size(), 3u);
        const float way = world.penguin_leader.facing;

        std::vector<Penguin> before = members(world.penguin_leader);
        for (int i = 0; i < 35 * 200 && world.penguin_leader.family_active(); ++i) {
            desktop.step();
            const std::vector<Penguin> now = members(world.penguin_leader);
            for (size_t j = 0; j < now.size(); ++j) {
                const Penguin& penguin = now[j];
                if (!penguin.active) continue;
                // No jumps from place to place: 12 px a frame is 420 px/s at scale 1.
                ASSERT_LT(std::fabs(penguin.x - before[j].x), 12 * scale) << "round " << round;
                const bool walks = penguin.vy == 0 && !penguin.window;
                // Beyond the monitor's edges ground_at could answer for the neighbour, and a
                // penguin in the air or on a window has other ground to stand on.
                if (!walks || penguin.x < strip.x0 || penguin.x > strip.x1) continue;
                ASSERT_NEAR(penguin.y, ground_at(world, penguin.x), 8) << "round " << round;
            }
            // The followers are dropped when the visit ends. Keeping the last snapshot of full
            // size leaves the final place of each penguin for the check below.
            if (now.size() == before.size()) before = now;
        }
        EXPECT_FALSE(world.penguin_leader.family_active()) << "round " << round;
        EXPECT_TRUE(world.penguin_leader.followers.empty());
        for (const Penguin& penguin : before) {
            // Negating both sides lets one comparison serve both ways. Going left from a monitor
            // that starts at 1920, -x > -1900 means that x is below 1900.
            EXPECT_GT(way > 0 ? penguin.x : -penguin.x, (way > 0 ? strip.x1 : -strip.x0) + 20) << "round " << round;
        }
    }
}

// It turned back to wait for the others, and slid past them.
TEST(Visitors, NoChickGoesHomeAlone) {
    Desktop desktop(CharSize::Normal, 0);
    desktop.bring_penguins(1200, 1);
    Penguin& chick = desktop.world.penguin_leader.followers[1];
    // 400 px behind the leader and facing away from it, so it has to turn round within the second
    // to end up right of 800.
    chick.x = 800;
    chick.facing = -1;
    desktop.run(1);
    EXPECT_GT(chick.x, 800);
}

TEST(Visitors, PenguinsAreCarriedAndThrown) {
    for (const CharSize size : sizes) {
        seed_process(3);
        Desktop desktop(size, 0);
        World& world = desktop.world;
        world.strips[1].excluded = false;
        const float scale = world.character_scale;
        Penguin& leader = world.penguin_leader;
        desktop.bring_penguins(600, 1);

        // Grabs the leader 28 px (times scale) above its feet. A failed ASSERT in here leaves just
        // the lambda, and the test goes on.
        const auto take = [&] {
            desktop.pointer = {leader.x, leader.y - 28 * scale};
            ASSERT_TRUE(click_at(world, desktop.pointer.x, desktop.pointer.y, desktop.settings, false));
            ASSERT_TRUE(leader.held);
        };
        // Spreads the way evenly over the frames, so the frame count sets how fast the pointer is
        // moving at the moment of release.
        const auto move = [&](Vec2 to, int frames) {
            const Vec2 step = (to - desktop.pointer) * (1 / static_cast<float>(frames));
            for (int i = 0; i < frames; ++i) {
                desktop.pointer = desktop.pointer + step;
                desktop.step();
            }
        };

        // A click makes it plop down.
        take();
        drop_held(world);
        EXPECT_TRUE(leader.sliding);
        desktop.run(4);
        EXPECT_FALSE(leader.sliding);

        // Let go over a window it stands there, on its own feet.
        take();
        // The same 28 px offset as in the grip, which brings the feet to about 480, a little above
        // the window's top edge at 500.
        move({1250, 480 - 28 * scale}, 40);
        // Moving to where the pointer already is means 20 frames of standing still, so the drop is
        // not a throw.
        move(desktop.pointer, 20);
        drop_held(world);
        desktop.run(0.3f);
        EXPECT_EQ(leader.window, WindowHandle{2});
        EXPECT_NE(leader.state, PenguinState::Held);

        // Thrown at the wall it comes back.
        take();
        move({1500, 600}, 10);
        // 350 px in 8 frames is about 1530 px/s, and the release follows without a rest: this one
        // is a throw.
        move({1850, 560}, 8);
        drop_held(world);
        EXPECT_GT(leader.vx, 100);
        desktop.run(2);
        EXPECT_TRUE(leader.active);
        EXPECT_LT(leader.x, 1920);
        EXPECT_NEAR(leader.y, ground_at(world, leader.x), 8);

        // The family moves with it to another monitor.
        take();
        move({3000, 1300}, 40);
        move(desktop.pointer, 20);
        drop_held(world);
        desktop.run(2);
        EXPECT_NEAR(leader.y, ground_at(world, leader.x), 8);
        for (const Penguin& chick : leader.followers) {
            EXPECT_TRUE(chick.active);
            EXPECT_GT(chick.x, 1920 - 150 * scale);
            // A chick may still be left of the border at 1920, where ground_at would give the
            // other monitor's ground. The max asks for the ground just inside the new one.
            EXPECT_NEAR(chick.y, ground_at(world, std::max(chick.x, 1921.0f)), 30);
        }
    }
}

TEST(Visitors, SnowplowClearsWhereItDrives) {
    bool seen[2] = {};
    for (uint64_t round = 0; round < 12; ++round) {
        seed_process(round + 1);
        const size_t home = round % 2;
        Desktop desktop(sizes[round % 3], home);
        World& world = desktop.world;
        const MonitorStrip& strip = world.strips[home];
        Pile& snow = *strip_pile(world, home);
        // Filled to capacity, so that cleared and untouched columns are easy to tell apart.
        snow.heights = snow.capacities;
        Pile& other = *strip_pile(world, 1 - home);
        const float other_snow = snow_on(other, 0, 3200);

        // Penguins in its way run.
        start_snowplow(world);
        const Snowplow& plow = world.snowplow;
        ASSERT_TRUE(plow.active);
        const float way = plow.facing;
        // Notes which way it drove; the last line of the test demands that both ways came up in
        // the twelve rounds.
        seen[way > 0] = true;
        const float start = way > 0 ? strip.x0 : strip.x1;
        const float end = way > 0 ? strip.x1 : strip.x0;
        const float scale = world.character_scale;
        for (int i = 0; i < 35 * 60 && plow.active; ++i) {
            desktop.step();
            ASSERT_EQ(plow.y, strip.ground) << "round " << round;
            if (plow.stage != PlowStage::Plowing) continue;
            ASSERT_LT(snow_on(snow, start, plow.x), 0.1f) << "round " << round;
            // Near the far end the stretch ahead becomes too short, or even turns round, since it
            // runs from 60 px (times scale) before the plow to 30 px before the edge.
            if (std::fabs(end - plow.x) < 300) continue;
            ASSERT_GT(snow_on(snow, plow.x + 60 * scale * way, end - 30 * way), 6) << "round " << round;
        }
        EXPECT_FALSE(plow.active);
        EXPECT_GT((plow.x - end) * way, 100 * scale);
        EXPECT_LT(snow_on(snow, strip.x0, strip.x1), 0.1f);
        EXPECT_NEAR(snow_on(other, 0, 3200), other_snow, 0.1f);
        EXPECT_GT(world.plow_cooldown, 60);
    }
    EXPECT_TRUE(seen[0] && seen[1]);
}

TEST(Visitors, SnowplowClearsWindowsAndComesDown) {
    for (uint64_t round = 0; round < 6; ++round) {
        seed_process(round + 1);
        Desktop desktop(sizes[round % 3], 0);
        World& world = desktop.world;
        empty_desktop(world);
        Pile& top = world.window_piles.at(2);
        // After the clearing, this window top is the one place that gets snow back, and that is
        // what draws the plow to window 2.
        std::fill(top.heights.begin(), top.heights.end(), 8.0f);
        start_snowplow(world);
        const Snowplow& plow = world.snowplow;
        ASSERT_EQ(plow.window, WindowHandle{2});
        bool fell = false;
        for (int i = 0; i < 35 * 60 && plow.active; ++i) {
            desktop.step();
            // Falling lasts for part of the visit, so it is collected frame by frame; after the
            // loop the flag would say nothing about it.
            fell |= plow.falling;
        }
        EXPECT_TRUE(fell);
        EXPECT_FALSE(plow.active);
        EXPECT_LT(snow_on(top, 1000, 1500), 0.1f) << "round " << round;
    }
}

TEST(Visitors, PenguinsRunFromTheSnowplow) {
    seed_process(5);
    Desktop desktop(CharSize::Normal, 0);
    World& world = desktop.world;
    desktop.bring_penguins(600, -1);
    // Both the place and the direction are drawn by start_snowplow. The test needs a plow on the
    // ground driving right, towards a family that walks left.
    do {
        start_snowplow(world);
    } while (world.snowplow.window || world.snowplow.facing != 1);
    const Penguin& leader = world.penguin_leader;
    for (int i = 0; i < 35 * 12 && leader.flee_time <= 0; ++i) desktop.step();
    ASSERT_GT(leader.flee_time, 0);
    EXPECT_GT(leader.facing, 0);
    EXPECT_NE(std::count(world.sound_cues.begin(), world.sound_cues.end(), SoundCue::Pip), 0);
    for (const Penguin& chick : leader.followers) EXPECT_GT(chick.flee_time, 0);
    while (world.snowplow.active && leader.active) {
        desktop.step();
        if (!leader.active || world.snowplow.stage != PlowStage::Plowing || leader.window) continue;
        ASSERT_GT(leader.x, world.snowplow.x);
    }
}

TEST(Visitors, ASnowplowHonksOnceAtACorneredFox) {
    for (uint64_t round = 0; round < 4; ++round) {
        seed_process(round + 1);
        Desktop desktop(CharSize::Normal, 0);
        World& world = desktop.world;
        desktop.windows.clear();
        desktop.settings.fox_on = true;
        desktop.run(1);
        start_snowplow(world);
        // 120 px from the edge that the plow is heading for, which leaves the fox little room to
        // run.
        world.fox.x = world.snowplow.facing > 0 ? 1800.0f : 120.0f;
        world.sound_cues.clear();
        // Relies on the order of PlowStage: Plowing and whatever comes before it count as still at
        // work.
        while (world.snowplow.stage <= PlowStage::Plowing) {
            const bool leaped = world.fox.state == FoxState::Leap;
            desktop.step();
            // Goes on just in the frame where a leap has ended. The fox must then be at most 5 px
            // above the ground, y growing downwards.
            if (!leaped || world.fox.state == FoxState::Leap) continue;
            EXPECT_GT(world.fox.y, ground_at(world, world.fox.x) - 5) << "its leap ends in the air";
        }
        EXPECT_EQ(std::ranges::count(world.sound_cues, SoundCue::Pip), 1) << round;
    }
}

TEST(Visitors, AllAtOnce) {
    Desktop desktop(CharSize::Large, 0);
    World& world = desktop.world;
    call_all_visitors(world);
    EXPECT_TRUE(world.penguin_leader.active && world.snowplow.active && world.santa_visit.flying && world.fox.present);
    EXPECT_FALSE(world.shooting_stars.empty());
    // Two minutes for the penguins and the plow to finish, although they started together and
    // share one monitor.
    desktop.run(120);
    EXPECT_FALSE(world.penguin_leader.family_active() || world.snowplow.active);
}

TEST(Visitors, ClearingTheDesktopLeavesItBare) {
    Desktop desktop(CharSize::Normal, 0);
    World& world = desktop.world;
    world.ground_pile.heights = world.ground_pile.capacities;
    world.snowballs = {make_snowball(1, 500, 1000)};
    // Held while it is removed: the clearing must also let go of it, or the hold would outlive the
    // snowball.
    world.held.snowball = 1;
    world.festive_trees.resize(2);
    world.treats.resize(1);
    world.santa_visit.parcel_active = world.santa_visit.flying = true;
    empty_desktop(world);
    EXPECT_EQ(snow_on(world.ground_pile, 0, 1920), 0);
    EXPECT_TRUE(world.snowballs.empty() && world.festive_trees.empty() && world.treats.empty());
    EXPECT_FALSE(anything_held(world));
    EXPECT_FALSE(world.santa_visit.parcel_active);
    // The parcel belongs to the desktop and goes, but the flight itself carries on.
    EXPECT_TRUE(world.santa_visit.flying);
}
