/*
 * Runs single visitor steps on a desktop with two monitors, without the rest of the tick, so that
 * changes in snow and sounds come from the visitor under test. `Street` sets up the world and
 * repeats a step function. The tests check that the plow clears just its own monitor, that
 * penguins walk on the snow, leave in the end and keep moving in the campfire, and how near the
 * plow has to be for them to flee.
 */
#include "world/tick/visitor_steps.h"

#include "world/queries.h"
#include "world/visitors/visits.h"

#include <gtest/gtest.h>

#include <array>
#include <cmath>
#include <utility>

namespace {

// Two snowed-in monitors of different height; visitors come to the second.
struct Street {
    // Comes before `world`, which is built from it.
    Settings settings;
    std::vector<SurfaceSpan> window_tops;
    World world{1920, 1080, settings};

    explicit Street(CharSize size = CharSize::Normal) {
        settings.char_size = size;
        // The excluded first monitor leaves the second, strip 1, to the visitors. Its snow is in
        // `strip_piles[0]`.
        set_monitor_layout(world, {{.x1 = 1000, .y1 = 1080, .ground = 1080, .excluded = true, .primary = true},
                                   {.x0 = 1000, .y0 = 100, .x1 = 2000, .y1 = 1000, .ground = 1000}});
        world.character_scale = character_scale_for(world, size);
        for (Pile* pile : {&world.ground_pile, &world.strip_piles[0]}) {
            for (size_t i = 0; i < pile->heights.size(); ++i) {
                // Waves between 4 and 20 px, cut off where the pile can't hold that much.
                pile->heights[i] = std::min(pile->capacities[i], 12 + 8 * std::sin(0.05f * static_cast<float>(i)));
            }
        }
        world.penguin_leader = {};
        world.fox.present = false;
    }

    template <typename Phase>
    void run(Phase phase, float seconds) {
        // The pointer is far off the desktop, so it touches nobody.
        const StepContext step{settings, window_tops, 0.03f, {-500, -500}};
        // The first step comes at 0 s, so 0.01 s runs exactly one step of 0.03.
        for (float t = 0; t < seconds; t += step.dt) phase(world, step);
    }
};

}  // namespace

TEST(VisitorSteps, ThePlowClearsItsOwnMonitor) {
    // Several sizes, because the snow is cleared directly at scale 1 and through copies at others.
    for (const CharSize size : {CharSize::Normal, CharSize::Large, CharSize::Small}) {
        Street street(size);
        World& world = street.world;
        const float here = world.strip_piles[0].snow();
        const float there = world.ground_pile.snow();
        const float left = world.strip_piles[0].x0;
        start_snowplow(world);
        street.run(step_snowplow, 30);
        EXPECT_FALSE(world.snowplow.active);
        EXPECT_LT(world.strip_piles[0].snow(), 0.03f * here);
        EXPECT_EQ(world.ground_pile.snow(), there);
        // The pile was moved into the strip's frame in each step and has to be back exactly.
        EXPECT_EQ(world.strip_piles[0].x0, left);
    }
}

TEST(VisitorSteps, PenguinsWalkOnTheSnowAndLeave) {
    for (const CharSize size : {CharSize::Normal, CharSize::Large}) {
        Street street(size);
        World& world = street.world;
        send_penguins(world);
        Penguin& leader = world.penguin_leader;
        ASSERT_EQ(leader.followers.size(), 3u);
        int steps = 0;
        // The limit of 20000 steps, 600 s, makes a family that never leaves fail instead of hang.
        for (; steps < 20000 && leader.family_active(); ++steps) {
            street.run(step_penguins, 0.01f);
            for (const Penguin& chick : leader.followers) {
                // Chicks in the air or near the edges of the monitor needn't be at snow height.
                if (!chick.active || chick.vy != 0 || chick.x < 1010 || chick.x > 1990) continue;
                ASSERT_NEAR(chick.y, ground_at(world, chick.x), 4) << chick.x;
            }
        }
        EXPECT_LT(steps, 20000);
        // A family that vanished at once would pass the other checks.
        EXPECT_GT(steps, 500);
        EXPECT_TRUE(leader.followers.empty());
    }
}

TEST(VisitorSteps, PenguinsDontStopInTheCampfire) {
    Street street;
    World& world = street.world;
    world.campfire.enabled = true;
    world.campfire.x = 1500;
    // Stops come at random, so one family would prove little.
    for (int family = 0; family < 20; ++family) {
        send_penguins(world);
        Penguin& leader = world.penguin_leader;
        std::array<float, 3> before{};
        std::array<int, 3> frames{};
        for (int steps = 0; steps < 3000 && leader.family_active(); ++steps) {
            street.run(step_penguins, 0.01f);
            for (size_t i = 0; i < leader.followers.size(); ++i) {
                const Penguin& chick = leader.followers[i];
                // Compares with the x of the last step and stores the new one in the same go.
                const bool moves = std::exchange(before.at(i), chick.x) != chick.x || chick.vy != 0;
                frames.at(i) = !moves && in_campfire(world, chick.x) ? frames.at(i) + 1 : 0;
                // Five still steps in a row, 0.15 s, are too many; a move or leaving the fire
                // starts the count again.
                ASSERT_LT(frames.at(i), 5);
            }
        }
        leader = {};
    }
}

TEST(VisitorSteps, PenguinsFleeFromThePlowOnTheirMonitor) {
    struct Case {
        float ahead;
        size_t plow_strip;
        bool flee;
    };
    // Just within and just beyond the 250 px ahead, just beyond the 20 behind, and near enough but
    // on the other monitor.
    for (const Case& now : {Case{249, 1, true}, Case{251, 1, false}, Case{-21, 1, false}, Case{100, 0, false}}) {
        Street street;
        World& world = street.world;
        send_penguins(world);
        world.penguin_leader.x = 1500;
        world.snowplow.active = true;
        world.snowplow.facing = -1;
        world.snowplow.x = 1500 + now.ahead;
        world.visitor_strips[VisitorStrip::Snowplow] = now.plow_strip;
        flee_from_snowplow(world);
        EXPECT_EQ(world.penguin_leader.flee_time > 0, now.flee) << now.ahead;
        EXPECT_EQ(world.sound_cues.size(), now.flee ? 1u : 0u);
        // A second call at once must not honk again.
        flee_from_snowplow(world);
        EXPECT_EQ(world.sound_cues.size(), now.flee ? 1u : 0u);
    }
}
