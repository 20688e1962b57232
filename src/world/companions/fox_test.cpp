/*
 * Runs the fox through stretches of simulated time and checks how it deals with windows, the
 * pointer, the laser dot and snowballs. Meadow owns everything that Fox::update() works on. The
 * tests set states, windows, balls or prey by hand and then step until a condition holds or the
 * time is up. Each Meadow starts the random numbers from the same seed, so a run repeats, but one
 * draw more or less in the fox's code can shift all that follows. FoxVisitSchedule is tested
 * alone, without a Meadow.
 */
#include "world/companions/fox.h"
#include "base/random.h"
#include "world/poses/fox_pose.h"

#include <gtest/gtest.h>

#include <cmath>

namespace {

// A monitor of 1600 px with the fox on it.
struct Meadow {
    Fox fox;
    Pile ground = Pile::new_ground(0, 1000, 1600, true);
    std::unordered_map<WindowHandle, Pile> window_snow;
    std::vector<SurfaceSpan> windows;
    std::vector<Snowball> balls;
    std::vector<Particle> particles;
    // Far outside the monitor, so the fox takes no notice of it until a test moves it.
    Vec2 pointer{-1000, -1000};
    std::optional<FoxPrey> prey;
    std::optional<uint32_t> knocked;

    explicit Meadow(FoxState state = FoxState::Wander, float seconds = 5) {
        // The generator belongs to the thread, not to the Meadow, so without this the outcome
        // would depend on the tests that ran before.
        thread_rng_state() = 42;
        fox.present = true;
        fox.x = 800;
        fox.state = fox.stance_seen.state = state;
        fox.state_time = seconds;
    }

    void step(float dt = 0.03f) {
        knocked = fox.update(dt, 1600, ground, window_snow, windows, pointer, balls, particles, prey);
        // Nothing here looks at the particles between steps. Clearing them keeps the vector small
        // over thousands of steps.
        particles.clear();
        for (Snowball& ball : balls) {
            // Flying balls are moved here, after the fox, so a ball that it launches has already
            // flown for one step when the test looks at it.
            if (ball.airborne) move_snowball(ball, dt, 920, 0, 1600, 2000);
        }
    }

    // x must lie on the ground, since the height is dereferenced unchecked. The reference holds
    // until the next ball is laid or the balls are cleared, for the vector may move its elements.
    Snowball& lay_ball(uint32_t id, float x, float height = 8) {
        return balls.emplace_back(make_snowball(id, x, *ground.height_at(x) - height));
    }

    template <typename Until>
    bool run(float seconds, Until until) {
        // Steps first and asks afterwards, so a condition that holds already still costs one step.
        // With a condition that stays false it simply lets time pass.
        for (float time = 0; time < seconds; time += 0.03f) {
            step();
            if (until()) return true;
        }
        return false;
    }

    float snow() const { return *ground.height_at(fox.x); }
    bool on_snow() const { return std::fabs(fox.y - snow()) < 2; }
};

}  // namespace

TEST(Fox, ComesBackToLifeFromEveryState) {
    for (int state = 0; state < fox_state_count; ++state) {
        Meadow meadow(static_cast<FoxState>(state), 1);
        // Starts high above the snow, also in states that belong on the ground or on a window that
        // isn't there. Each must find its way down.
        meadow.fox.y = 700;
        bool walked = false;
        bool sat = false;
        // 4000 steps of 0.03 s are 120 s, time enough for both a walk and a rest.
        for (int i = 0; i < 4000; ++i) {
            meadow.step();
            walked |= meadow.fox.state == FoxState::Wander;
            sat |= meadow.fox.state == FoxState::Idle;
            // Checked after every step, not just at the end: the fox keeps 32 px from both edges
            // of the monitor and never sinks below 1000.
            ASSERT_TRUE(meadow.fox.x >= 32 && meadow.fox.x <= 1568 && meadow.fox.y <= 1000) << state;
        }
        EXPECT_TRUE(walked && sat) << state;
    }
}

TEST(Fox, IsPettedAndWokenByACalmPointerAndRunsFromASwipe) {
    Meadow meadow;
    meadow.step();
    meadow.pointer = {meadow.fox.x, meadow.snow() - 28};
    EXPECT_TRUE(meadow.run(1, [&] { return meadow.fox.petting == 1; }));
    EXPECT_EQ(meadow.fox.state, FoxState::Idle);

    // The pointer still rests on the fox, so a single step has to wake it.
    meadow.fox.state = FoxState::Sleep;
    meadow.step();
    EXPECT_EQ(meadow.fox.state, FoxState::LieAwake);

    // Puts the pointer aside and lets 0.6 s pass, so that this jump isn't part of the swipe that
    // follows.
    meadow.pointer = {meadow.fox.x - 400, meadow.snow() - 60};
    meadow.run(0.6f, [] { return false; });
    const auto swipe = [&] {
        return meadow.run(0.3f, [&] {
            // 75 px per step of 0.03 s make 2500 px/s. From 400 px to the left, the pointer
            // reaches the fox after six steps.
            meadow.pointer.x += 75;
            return meadow.fox.state == FoxState::Dash;
        });
    };
    EXPECT_TRUE(swipe());
    // It runs the way the pointer went, away from where it came.
    EXPECT_EQ(meadow.fox.facing, 1);
    meadow.fox.state = FoxState::Idle;
    meadow.fox.state_time = 5;
    meadow.pointer.x = meadow.fox.x - 300;
    // The same swipe so soon after the first must not startle it again.
    EXPECT_FALSE(swipe());
}

TEST(Fox, RidesAWindowUntilItMovesTooFarOrVanishes) {
    struct Case {
        const char* what;
        Vec2 move;
        bool gone;
        bool stays;
    };
    for (const Case& test : {Case{"moves slowly", {10, -8}, false, true}, Case{"jumps aside", {20, 0}, false, false},
                             Case{"jumps up", {0, -15}, false, false}, Case{"vanishes", {}, true, false}}) {
        SCOPED_TRACE(test.what);
        Meadow meadow(FoxState::Idle);
        meadow.windows = {{7, 500, 1100, 600}};
        meadow.fox.ride = 7;
        // The same left edge and top as the window above, so the first step finds the window at
        // rest and the ride goes on.
        meadow.fox.ride_left = 500;
        meadow.fox.ride_top = meadow.fox.y = 600;
        meadow.step();
        ASSERT_EQ(meadow.fox.ride, 7u);
        SurfaceSpan& window = meadow.windows[0];
        // The whole move happens between two steps. 10 px aside and 8 up carry the fox along to
        // 810 and 592, while 20 aside or 15 up shake it off.
        window = {7, window.left + test.move.x, window.right + test.move.x, window.top + test.move.y};
        if (test.gone) meadow.windows.clear();
        meadow.step();
        EXPECT_EQ(meadow.fox.ride.has_value(), test.stays);
        if (test.stays) {
            EXPECT_FLOAT_EQ(meadow.fox.x, 810);
            EXPECT_FLOAT_EQ(meadow.fox.y, 592);
        } else {
            EXPECT_EQ(meadow.fox.state, FoxState::SlideOff);
            // Takes the window away, so the fox can't land on it again and must reach the snow.
            meadow.windows.clear();
            EXPECT_TRUE(meadow.run(4, [&] { return meadow.fox.state == FoxState::Idle; }));
            EXPECT_TRUE(meadow.on_snow());
        }
    }
}

// It climbs or leaps up, walks about there, and comes down again by itself.
TEST(Fox, VisitsAWindowAndComesBack) {
    Meadow meadow;
    meadow.windows = {{7, 500, 1100, 820}};
    // Going up is left to chance, hence the long limit of 900 s. Waiting for Idle makes sure that
    // it has arrived and isn't still climbing.
    EXPECT_TRUE(meadow.run(900, [&] { return meadow.fox.ride == 7u && meadow.fox.state == FoxState::Idle; }));
    EXPECT_FLOAT_EQ(meadow.fox.y, 820);
    EXPECT_TRUE(meadow.run(900, [&] { return !meadow.fox.ride && meadow.fox.state == FoxState::Idle; }));
    EXPECT_TRUE(meadow.on_snow());
}

TEST(Fox, IsCarriedAndDropped) {
    struct Case {
        const char* what;
        Vec2 way;  // from where it stood
        float seconds;
        FoxState state;
    };
    for (const Case& test :
         {Case{"hardly moved", {2, -3}, 0.3f, FoxState::Leap}, Case{"onto a window", {-200, -170}, 1, FoxState::Land},
          Case{"thrown", {300, -300}, 0.3f, FoxState::Fall}}) {
        SCOPED_TRACE(test.what);
        // Asleep it stays at x 800, which the check of its place after the carrying relies on.
        Meadow meadow(FoxState::Sleep);
        meadow.windows = {{7, 500, 700, 820}};
        meadow.step();
        const Vec2 start{meadow.fox.x, meadow.fox.y - 20};
        meadow.pointer = start;
        meadow.fox.pick_up(start, meadow.snow(), meadow.particles);
        const int steps = static_cast<int>(test.seconds / 0.03f);
        for (int i = 1; i <= steps; ++i) {
            // Moves in equal parts, so the speed is the whole way over the seconds. The last case
            // covers 300 px each way in 0.3 s and must count as a throw.
            meadow.pointer = start + test.way * (static_cast<float>(i) / static_cast<float>(steps));
            meadow.step();
        }
        EXPECT_NEAR(meadow.fox.x, 800 + test.way.x, 0.01f);
        meadow.fox.drop(meadow.snow(), meadow.windows, meadow.particles);
        // The second case ends at x 600, above the window from 500 to 700, and so must land there
        // at once.
        EXPECT_EQ(meadow.fox.state, test.state);
        meadow.pointer = {-1000, -1000};
        EXPECT_TRUE(meadow.run(4, [&] { return meadow.fox.state == FoxState::Idle; }));
        // Which place it ends at depends on the case, but it must stand exactly on the window or
        // on the snow.
        EXPECT_TRUE(meadow.fox.ride ? meadow.fox.y == 820 : meadow.on_snow());
    }
}

TEST(Fox, FollowsTheLaserDot) {
    Meadow meadow(FoxState::Sleep);
    meadow.step();
    meadow.fox.red_dot = Vec2{1100, 995};
    // It stops within 28 px of the dot, so coming from the left it sits down at about 1072.
    EXPECT_TRUE(meadow.run(8, [&] { return meadow.fox.state == FoxState::Idle && meadow.fox.x > 1070; }));
    meadow.fox.red_dot = Vec2{1000, 940};
    // From 1072 the dot at 1000 is 72 px away, in the stalking zone. Creeping at 42 px/s for 0.3 s
    // takes about 13 px, which leaves more than the 55 px that a jump needs.
    EXPECT_TRUE(meadow.run(3, [&] { return meadow.fox.state == FoxState::Leap && meadow.fox.vx < 0; }));
    // Out of reach it waits at the nearest place instead of walking on the spot.
    meadow.fox.red_dot = Vec2{1599, 995};
    EXPECT_TRUE(meadow.run(20, [&] { return meadow.fox.x > 1520; }));
    // Two more seconds show that it has come to rest there and doesn't go back and forth.
    meadow.run(2, [] { return false; });
    EXPECT_EQ(meadow.fox.state, FoxState::Idle);
}

TEST(Fox, HopsWhenHitAndShakesOffTheSnow) {
    Meadow meadow;
    meadow.step();
    meadow.fox.booped(-200, meadow.particles);
    EXPECT_EQ(meadow.fox.facing, -1);
    // Two waits in this order: it must first leave the snow, or the landing check would hold from
    // the start.
    EXPECT_TRUE(meadow.run(0.3f, [&] { return meadow.fox.y < meadow.snow() - 10; }));
    EXPECT_TRUE(meadow.run(0.5f, [&] { return meadow.fox.vy == 0 && meadow.on_snow(); }));
    EXPECT_TRUE(meadow.run(30, [&] { return meadow.fox.snow_cover == 0; }));
}

TEST(Fox, LandsWhoeverLeadsIt) {
    Meadow meadow;
    meadow.step();
    meadow.fox.scene_busy = true;
    // At 150 px/s a step of 0.03 s falls 4.5 px, more than the gap of 1.2, so this one step has to
    // end in a landing.
    meadow.fox.y = meadow.snow() - 1.2f;
    meadow.fox.vx = 14;
    meadow.fox.vy = 150;
    meadow.step();
    EXPECT_EQ(meadow.fox.vy, 0);
    EXPECT_EQ(meadow.fox.vx, 0);
    EXPECT_NEAR(meadow.fox.y, meadow.snow(), 0.1f);
}

TEST(FoxVisitSchedule, ComesAndGoes) {
    constexpr float forever = std::numeric_limits<float>::infinity();
    // A fixed counter makes the drawn times known, so they can be compared with numbers.
    FoxVisitSchedule schedule{.counter = 0};
    EXPECT_EQ(schedule.tick(1, 0, false), FoxCall::Nothing);
    EXPECT_EQ(schedule.remaining, forever);
    EXPECT_EQ(schedule.tick(1, 10, false), FoxCall::Nothing);
    EXPECT_NEAR(schedule.remaining, 261.05f, 0.01f);
    // 261 of the 261.05 s pass here, as each tick of 5 counts for 1. The next full second uses up
    // the rest, yet true holds the fox back, so it leaves at the first tick with false, even one
    // of length 0.
    for (int i = 0; i < 261; ++i) EXPECT_EQ(schedule.tick(5, 10, true), FoxCall::Nothing);  // long frames count 1 s
    EXPECT_EQ(schedule.tick(NAN, 10, false), FoxCall::Nothing);
    EXPECT_EQ(schedule.tick(1, 10, true), FoxCall::Nothing);
    EXPECT_EQ(schedule.tick(0, 10, false), FoxCall::Leave);
    schedule.fox_left(10);
    EXPECT_NEAR(schedule.remaining, 607.8f, 0.1f);
    EXPECT_EQ(schedule.tick(1, 0, false), FoxCall::Return);  // the user wants it to stay
    schedule.fox_back();
    EXPECT_EQ(schedule.state, FoxVisit::Present);
    EXPECT_TRUE(schedule.remaining >= 180 && schedule.remaining <= 300);
}

TEST(Fox, IsSeenToTakeFrightAtTheSnowplow) {
    Meadow meadow(FoxState::Idle);
    meadow.step();
    meadow.fox.startle(1, 135, meadow.particles);
    meadow.fox.change_pose();
    EXPECT_TRUE(meadow.run(0.2f, [&] { return build_fox_pose(meadow.fox, meadow.snow()).alarm; }));
}

TEST(Fox, StalksASnowmansHeadBatsItAwayAndRests) {
    Meadow meadow(FoxState::Idle, 30);
    Fox& fox = meadow.fox;
    // 300 px away, so the stalk begins in its fast part.
    meadow.lay_ball(7, 1100, 45).stacked = true;
    meadow.prey = FoxPrey{7, 1100, meadow.balls[0].y};
    meadow.step();
    EXPECT_EQ(fox.state, FoxState::Stalk);
    const auto walks = [&](float speed) {
        const float from = fox.x;
        meadow.step();
        // A step covers 2.85 px at 95 px/s and 1.26 px at 42 px/s, so a tolerance of 0.1 px tells
        // the two apart.
        return std::fabs(fox.x - from - speed * 0.03f) < 0.1f;
    };
    // It crouches first and must not move yet.
    EXPECT_TRUE(walks(0));
    ASSERT_TRUE(meadow.run(1, [&] { return fox.crouch_time <= 0; }));
    EXPECT_TRUE(walks(95));
    // Just inside the 160 px where it slows down, and still well outside the 68 px where it stops
    // to leap.
    ASSERT_TRUE(meadow.run(3, [&] { return 1100 - fox.x < 155; }));
    EXPECT_TRUE(walks(42));
    ASSERT_TRUE(meadow.run(6, [&] { return meadow.knocked.has_value(); }));
    EXPECT_TRUE(meadow.balls[0].airborne && meadow.balls[0].vx > 0 && meadow.balls[0].vy < 0);

    ASSERT_TRUE(meadow.run(2, [&] { return fox.state == FoxState::Idle; }));
    // The rest lasts 25 s and has only just begun.
    EXPECT_GT(fox.state_time, 24);
    meadow.balls.clear();
    meadow.lay_ball(8, 700);
    meadow.prey = FoxPrey{8, 700, meadow.balls[0].y};
    // The leap started a pause of 180 s. 170 s later it must still be on, and within another 60 s
    // it has to end.
    EXPECT_FALSE(meadow.run(170, [&] { return fox.state == FoxState::Stalk; }));
    EXPECT_TRUE(meadow.run(60, [&] { return fox.state == FoxState::Stalk; }));
}

TEST(Fox, KicksWhatLiesAtItsFeetButNoSnowman) {
    for (const bool snowman : {false, true}) {
        Meadow meadow(FoxState::Leap, 1);
        Fox& fox = meadow.fox;
        // Dropped from 40 px up, so the kick comes from an ordinary landing and not from a hunting
        // leap.
        fox.y = meadow.snow() - 40;
        fox.vx = 11;
        meadow.lay_ball(1, 810);
        meadow.lay_ball(2, 900);
        meadow.lay_ball(3, 815);
        if (snowman) {
            Snowball& head = meadow.lay_ball(4, 815, 20);
            head.stacked = true;
            // The head names ball 3 as its parent, which makes ball 3 the base. It is then spared
            // although it lies in reach like ball 1.
            head.parent_id = 3;
        }
        ASSERT_TRUE(meadow.run(2, [&] { return fox.state == FoxState::Idle; }));
        EXPECT_TRUE(meadow.balls[0].airborne);
        EXPECT_FALSE(meadow.balls[1].airborne) << "too far away";
        EXPECT_NE(meadow.balls[2].airborne, snowman);
        const float speed = std::hypot(meadow.balls[0].vx, meadow.balls[0].vy);
        // kick_balls() gives at least hypot(90, 100), about 135 px/s. Near a snowman it gives at
        // most 0.35 times hypot(180, 200), about 94, so 118 lies between the two.
        EXPECT_EQ(speed < 118, snowman) << "hard enough to break a snowman";
    }
}

TEST(Fox, CatchesAFlyingBallOnItsNoseAndBringsIt) {
    const auto throw_balls = [](Meadow& meadow, float speed, auto until) {
        // The fox ignores some balls by chance and looks at each id once, so every throw gets a
        // new id and finds the fox back at 800.
        for (uint32_t id = 1; id < 60; ++id) {
            meadow.fox.state = FoxState::Idle;
            meadow.fox.state_time = 5;
            meadow.fox.x = 800;
            meadow.balls.clear();
            launch_snowball(meadow.lay_ball(id, 640, 60), speed, 0);
            if (meadow.run(1.2f, until)) return true;
        }
        return false;
    };
    Meadow meadow(FoxState::Idle);
    const Fox& fox = meadow.fox;
    EXPECT_FALSE(throw_balls(meadow, -300, [&] { return fox.nose_ball.has_value(); })) << "flies away";
    ASSERT_TRUE(throw_balls(meadow, 300, [&] { return fox.balancing; }));
    // Taken after the last ball was laid. The throws at the end clear the vector, so it must not
    // be used after them.
    const Snowball& ball = meadow.balls[0];
    EXPECT_TRUE(ball.on_nose && !ball.airborne);
    bool walked = false;
    ASSERT_TRUE(meadow.run(4, [&] {
        walked |= fox.state == FoxState::Wander;
        return fox.tossed_ball.has_value();
    }));
    EXPECT_TRUE(walked && ball.airborne && !ball.on_nose);
    // The tolerance of 2 allows for the step that the ball has already flown after the flick.
    EXPECT_NEAR(ball.vx, 45 * fox.facing, 2);
    // The pause is drawn between 20 and 35 s, while 59 throws may take 71 s. A catch after the
    // pause would be fair, so only those with more than 15 s left count.
    EXPECT_FALSE(throw_balls(meadow, 300, [&] { return fox.balance_cooldown > 15 && fox.nose_ball; }));
}
