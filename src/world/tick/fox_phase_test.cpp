/*
 * Puts the fox on a made-up desktop, steps its phase by hand and checks where it stands, how it
 * moves and how its visits end. Desktop owns the settings, the world and the pointer; tick builds
 * a fresh context from them, and run repeats tick until a condition holds or the simulated time is
 * used up. The tests steer by writing into the world between ticks, such as windows, trees or the
 * fox's own fields, and then read the same world back. No real time passes, so hours of fox life
 * are just many ticks.
 */
#include "base/num.h"
#include "base/random.h"
#include "base/vectors.h"
#include "world/poses/fox_pose.h"
#include "world/queries.h"
#include "world/tick/tick.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

namespace {

// Two monitors with grounds of their own; nothing lives there but the fox.
struct Desktop {
    // Must stay above world, whose initializer takes it: members are built in the order of their
    // declaration.
    Settings settings;
    World world{3840, 1080, settings};
    std::vector<WindowRect> windows;
    Vec2 pointer{-500, -500};

    explicit Desktop(float scale = 1) {
        // From here on the ticks of each Desktop draw from the same random state, whatever tests
        // ran before it on this thread.
        thread_rng_state() = 7;
        settings.fox_on = true;
        set_monitor_layout(world, {{0, 0, 1920, 1080, 1040, true, false, true}, {1920, 0, 3840, 1080, 1000}});
        world.companions.clear();
        world.character_scale = scale;
        world.fox.x = 900;
    }

    // The pose changes after the phase, so it follows the state that this tick has chosen.
    // Particles and sound cues are emptied because nothing here uses them up and the long runs
    // would pile them up.
    void tick(float dt = 0.03f) {
        TickContext context{.settings = settings, .frame_windows = windows};
        context.dt = dt;
        context.pointer = pointer;
        fox_phase(world, context);
        world.fox.change_pose();
        world.particles.clear();
        world.sound_cues.clear();
    }

    // Asks after each tick, not before the first, so a condition that already holds still costs
    // one tick. The result tells whether it held in time; with a condition that is false
    // throughout, run just lets the time pass.
    template <typename Until>
    bool run(float seconds, Until until, float dt = 0.03f) {
        for (float time = 0; time < seconds; time += dt) {
            tick(dt);
            if (until()) return true;
        }
        return false;
    }

    // Feet on the snow or on the window that it rides.
    bool on_its_feet() const {
        const Fox& fox = world.fox;
        // The slack grows with the size, 6 px at scale 1 and 12 px at scale 2, while on a window
        // it is 1 px. A ride on a window that is gone counts as not standing.
        if (!fox.ride) return std::fabs(fox.y - ground_at(world, fox.x)) < 6 * world.character_scale;
        for (const WindowRect& window : world.windows) {
            if (window.handle == *fox.ride) return std::fabs(fox.y - window.top) < 1;
        }
        return false;
    }

    // The pointer has to go where the fox was picked up before the tick, as the phase reads it
    // from the context. The answer is about the time after that tick, so a hold that the phase
    // ends at once gives false.
    bool holds(Vec2 at) {
        world.fox.pick_up(at, ground_at(world, world.fox.x), world.particles);
        pointer = at;
        tick();
        return world.fox.present && world.fox.held;
    }
};

// States in which the fox must have a place to stand. NeverGetsLost checks its position in these
// and limits the time between them.
bool is_calm(FoxState state) {
    return state == FoxState::Idle || state == FoxState::LieAwake || state == FoxState::Sleep ||
           state == FoxState::Wander;
}

}  // namespace

TEST(FoxPhase, StandsOnEveryMonitorAndWindowInEverySize) {
    for (const float scale : {0.85f, 1.0f, 2.0f}) {
        for (const float x : {900.0f, 2900.0f}) {
            SCOPED_TRACE(testing::Message() << "scale " << scale << ", x " << x);
            Desktop desktop(scale);
            Fox& fox = desktop.world.fox;
            fox.x = x;
            EXPECT_TRUE(desktop.run(30, [&] { return fox.state == FoxState::Idle; }));
            EXPECT_TRUE(desktop.on_its_feet());
            // It may stroll before it first idles, so this only demands that it stays within 900
            // px of its start.
            EXPECT_NEAR(fox.x, x, 900);

            desktop.world.windows = {{5, x - 400, 500, x + 400, 900}};
            fox.x = x;
            // The fox is put on the window by hand, so its height, ride_top and ride_left have to
            // match the window's top and left edge.
            fox.y = fox.ride_top = 500;
            fox.ride = 5;
            fox.ride_left = x - 400;
            desktop.run(5, [] { return false; });
            EXPECT_EQ(fox.ride, 5u);
            EXPECT_TRUE(desktop.on_its_feet());

            // With its window gone the ride must end, and the fox has to get down to the ground
            // and come to rest within 10 s.
            desktop.world.windows.clear();
            EXPECT_TRUE(desktop.run(10, [&] { return fox.state == FoxState::Idle; }));
            EXPECT_TRUE(desktop.on_its_feet());
        }
    }
}

TEST(FoxPhase, LandsOnTheSnowOfAWindow) {
    for (const float scale : {1.0f, 2.0f}) {
        Desktop desktop(scale);
        World& world = desktop.world;
        world.windows = {{5, 500, 600, 1300, 900}};
        // The pile spans the window's top, from 500 to 1300. Filled 15 px high on a top at 600,
        // its surface lies at 585, the height expected below.
        Pile& snow = world.window_piles.emplace(5, Pile::new_window(500, 600, 800, 1)).first->second;
        std::fill(snow.heights.begin(), snow.heights.end(), 15.0f);
        world.fox.y = 400;
        world.fox.vy = 10;
        world.fox.state = FoxState::Fall;
        ASSERT_TRUE(desktop.run(5, [&] { return world.fox.ride == 5u; }));
        // The frame of the landing is checked too, as the first look comes before the first extra
        // tick. Sinking to the bare top at 600 would fail.
        for (int frame = 0; frame < 6; ++frame) {
            EXPECT_NEAR(world.fox.y, 585, 0.5f) << frame;
            desktop.tick();
        }
    }
}

// In half an hour on a desktop with windows its body never jumps from one frame to the next.
TEST(FoxPhase, GoesFromPoseToPose) {
    constexpr float farthest = 13;  // px, of the head
    Desktop desktop;
    World& world = desktop.world;
    Fox& fox = world.fox;
    world.windows = {{5, 700, 860, 1300, 1000}, {6, 1400, 700, 1850, 900}};
    // Measured from the feet, so walking or falling doesn't count as a jump of the body. The
    // facing is changed in a copy, which leaves the real fox alone.
    const auto head = [&] {
        Fox shown = fox;
        shown.facing = fox_shown_facing(fox);
        return build_fox_pose(shown, 0).head - Vec2{fox.x, fox.y};
    };
    Vec2 last = head();
    FoxState before = fox.state;
    for (int frame = 0; frame < 30 * 60 * 35; ++frame) {
        // 3500 frames are 100 s at 35 a second. The pointer rests beside the fox for the first
        // 700, which is 20 s, and is off the screen for the other 80 s.
        if (frame % 3500 == 0) desktop.pointer = {fox.x + 200, 900};
        if (frame % 3500 == 700) desktop.pointer = {-500, -500};
        desktop.tick(1 / 35.0f);
        const Vec2 now = head();
        // Frames with a squash are left out, but last is still updated in them, so the next
        // comparison is again between neighbouring frames.
        if (fox.squash <= 0) {
            EXPECT_LT(length_of(now - last), farthest)
                << "state " << static_cast<int>(before) << " to " << static_cast<int>(fox.state) << " after "
                << fox.state_clock << " s";
        }
        last = now;
        before = fox.state;
    }
}

TEST(FoxPhase, LeavesAndComesBackBySchedule) {
    Desktop desktop;
    World& world = desktop.world;
    desktop.settings.fox_visit_mins = 10;
    EXPECT_TRUE(desktop.run(900, [&] {
        // Holds it 120 px from the edge between the monitors until its walk is planned. The
        // nearest edge is then the wrong way out.
        if (world.fox.present && !world.fox_plans.walk) world.fox.x = 1800;  // near the other monitor
        return !world.fox.present;
    }));
    EXPECT_EQ(world.fox_plans.schedule.state, FoxVisit::Away);
    EXPECT_TRUE(world.fox.x < 0 || world.fox.x > 3840);  // not onto the other monitor
    // This also lets the 400 s pass, so together with the next line the fox has to return between
    // 400 and 1000 s after it left.
    EXPECT_FALSE(desktop.run(400, [&] { return world.fox.present; }));
    EXPECT_TRUE(desktop.run(600, [&] { return world.fox.present; }));
    EXPECT_TRUE(
        desktop.run(30, [&] { return world.fox_plans.schedule.state == FoxVisit::Present && !world.fox.puppet; }));
    EXPECT_TRUE(desktop.on_its_feet());

    // The switch works within one tick both ways, without a walk out or in.
    desktop.settings.fox_on = false;
    desktop.tick();
    EXPECT_FALSE(world.fox.present);
    desktop.settings.fox_on = true;
    desktop.tick();
    EXPECT_TRUE(world.fox.present);
}

TEST(FoxPhase, LeavesALaptopBelowAWiderMonitorByItsSide) {
    Desktop desktop;
    World& world = desktop.world;
    // The laptop lies below the middle of a monitor that reaches farther on both sides. Beyond the
    // laptop's edges, at 277 and 1643, the other monitor's ground is at 1080, far above the fox's
    // 1848.
    set_monitor_layout(world, {{.x0 = 277, .y0 = 1080, .x1 = 1643, .y1 = 1848, .ground = 1848, .primary = true},
                               {.x1 = 1920, .y1 = 1080, .ground = 1080}});
    desktop.settings.fox_visit_mins = 10;
    world.fox.y = 1848;
    bool has_left = false;
    EXPECT_TRUE(desktop.run(3000, [&] {
        // A fox that climbed to the upper monitor's ground would be near 1080, so 1700 tells the
        // two grounds apart.
        EXPECT_TRUE(!world.fox.present || world.fox.y > 1700) << world.fox.x;
        has_left |= !world.fox.present;
        world.strips[0].excluded = has_left;  // by a film; the fox still comes back there
        // Stops at the first failure instead of reporting it again on each of the many ticks left.
        return HasFailure() || (has_left && world.fox.is_free());
    }));
}

TEST(FoxPhase, StaysWithWhoeverGrabsItWhileItLeaves) {
    Desktop desktop;
    World& world = desktop.world;
    desktop.settings.fox_visit_mins = 10;
    ASSERT_TRUE(desktop.run(900, [&] { return world.fox_plans.walk.has_value(); }));
    // Lets it walk for a second, so that it is grabbed on its way and not at the very start.
    desktop.run(1, [] { return false; });
    ASSERT_TRUE(desktop.holds({900, 700}));
    desktop.run(5, [] { return false; });
    EXPECT_TRUE(world.fox.present && world.fox.held);
    // The grab has to call off the departure: the schedule is back at Present although a walk out
    // had begun.
    EXPECT_EQ(world.fox_plans.schedule.state, FoxVisit::Present);
    world.fox.drop(ground_at(world, world.fox.x), {}, world.particles);
    EXPECT_TRUE(desktop.run(10, [&] { return world.fox.state == FoxState::Wander && world.fox.is_free(); }));
}

TEST(FoxPhase, BorrowsTheTopperOfATree) {
    for (const float scale : {1.0f, 2.0f}) {
        Desktop desktop(scale);
        World& world = desktop.world;
        FestiveTree tree;
        tree.id = 3;
        tree.x = 1200;
        tree.y = 1040;
        world.festive_trees = {tree};
        world.fox_plans.tree_timer = 0;
        ASSERT_TRUE(desktop.run(500, [&] {
            // Capping the timer after each tick keeps a newly drawn long wait from using up the
            // 500 s.
            world.fox_plans.tree_timer = std::min(world.fox_plans.tree_timer, 5.0f);
            return world.fox_plans.tree_visit.has_value();
        }));
        // The visit is looked at first, since it may end and leave the optional empty.
        EXPECT_TRUE(
            desktop.run(60, [&] { return world.fox_plans.tree_visit && world.fox_plans.tree_visit->carrying; }));
        EXPECT_FALSE(world.festive_trees[0].has_topper);
        // The visit may end only with the topper back on the tree and the fox free again.
        EXPECT_TRUE(desktop.run(90, [&] { return !world.fox_plans.tree_visit; }));
        EXPECT_TRUE(world.festive_trees[0].has_topper);
        EXPECT_TRUE(world.fox.is_free());
    }
}

// Half a day with windows that come, go and move, a restless pointer that grabs it now and then, and visits.
TEST(FoxPhase, NeverGetsLost) {
    for (const float scale : {0.85f, 1.0f, 2.0f}) {
        SCOPED_TRACE(scale);
        Desktop desktop(scale);
        World& world = desktop.world;
        Fox& fox = world.fox;
        // Random numbers of its own, so what the test does to the desktop doesn't shift with how
        // many numbers the fox draws.
        uint32_t seed = 99;
        // From 0 up to, but not including, most. So random(400) < 1 comes true about once in 400
        // ticks, or every 28 s at the mean step of 0.07 s.
        const auto random = [&](float most) { return most * static_cast<float>(xorshift32(seed) & 0xFFFF) / 65536.0f; };
        double calm_at = 0;
        double time = 0;
        // Four hours for each of three sizes make the half day.
        const double end = 4 * 3600;
        while (time < end) {
            const float dt = 0.02f + random(0.1f);
            time += static_cast<double>(dt);
            if (random(400) < 1) desktop.settings.fox_visit_mins = random(2) < 1 ? 0 : 10;
            if (random(100) < 1) desktop.pointer = {random(3840), random(1080)};
            desktop.pointer.x += random(6) - 3;
            if (random(2000) < 1 && fox.present && !fox.held) desktop.holds(desktop.pointer);
            if (random(50) < 1 && fox.held) {
                // Brought back over the desktop first, because the ground for the drop is looked
                // up at its x.
                fox.x = clamp_to(fox.x, 45, 3795);
                fox.drop(ground_at(world, fox.x), {}, world.particles);
            }
            if (random(300) < 1) {
                const float left = random(3400);
                // Replaces the whole list by one window with handle 1, 2 or 3. The window that the
                // fox rides may thus vanish, or turn up elsewhere under the same handle.
                world.windows = {{static_cast<WindowHandle>(1 + random(3)), left, 60 + random(800), left + 500, 1000}};
            }
            for (WindowRect& window : world.windows) window.left += random(4) - 2;
            desktop.tick(dt);

            ASSERT_TRUE(std::isfinite(fox.x) && std::isfinite(fox.y)) << time;
            if (!fox.present) {
                ASSERT_EQ(world.fox_plans.schedule.state, FoxVisit::Away);
                // Being away is no way of being stuck, so the clock starts again.
                calm_at = time;
            } else if (is_calm(fox.state) && fox.is_free()) {
                ASSERT_TRUE(fox.x > -1 && fox.x < 3841) << time << " x " << fox.x;
                // A calm state may still be in the air for a moment, as when its window goes; then
                // it needn't have its feet on anything.
                ASSERT_TRUE(fox.vy != 0 || desktop.on_its_feet()) << time << " state " << int(fox.state);
                calm_at = time;
            }
            // Falls, scenes and holds must all lead back to calm within 60 s. A hold ends after
            // about 50 ticks, or 3.5 s, on average.
            ASSERT_LT(time - calm_at, 60) << "stuck in state " << int(fox.state);
        }
    }
}
