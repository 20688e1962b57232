/*
 * Runs the night sky in fixed steps of 1/35 s and checks how often things happen, where they start
 * and how they end. The aurora and the shooting stars are stepped directly, while the fireflies go
 * through `Night`, which holds the surroundings that they react to. Counts are checked as ranges
 * where chance decides them.
 */
#include "world/weather/night_sky.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

namespace {

constexpr float frame = 1.0f / 35;

// One monitor, no windows and a pointer far outside, unless a test changes them between runs. The
// clock and the fireflies carry over from one `run` to the next.
struct Night {
    NightSky sky;
    std::vector<Rect> area = std::vector(1, Rect{0, 0, 1920, 1032});
    std::vector<WindowRect> windows;
    Vec2 pointer{-500, -500};
    double clock = 0;

    void run(float seconds, float amount = 1, float count_factor = 1) {
        // The count is cut to whole ticks, so run(0.03f) is exactly one: 0.03 * 35 = 1.05.
        for (int i = 0; i < static_cast<int>(seconds * 35); ++i) {
            clock += static_cast<double>(frame);
            sky.update_fireflies(frame, clock, amount, area, windows, pointer, 1, count_factor);
        }
    }

    auto count(FireflyState state) const {
        return std::count_if(sky.fireflies.begin(), sky.fireflies.end(),
                             [state](const Firefly& fly) { return fly.state == state; });
    }
};

}  // namespace

TEST(Aurora, SurgesRiseAndFallBetweenCalmStretches) {
    NightSky sky;
    int surges = 0;
    float strongest = 0;
    float last = 0;
    for (int i = 0; i < 35 * 600; ++i) {
        sky.aurora_surge_step(frame, false);
        const float now = sky.surge_envelope();
        // The steepest change is about 0.02 a tick, so a larger step would mean that the surge
        // jumps.
        EXPECT_LT(std::fabs(now - last), 0.05f);
        // The envelope is 0 in the tick that starts a surge and again once it has ended, so each
        // surge is counted once.
        if (last == 0 && now > 0) ++surges;
        strongest = std::max(strongest, now);
        last = now;
    }
    // One in 42 to 77 s, the first after 28.
    EXPECT_GE(surges, 8);
    // After the first at 28 s, 572 s are left: seven more at 77 s apart, thirteen at 42 s.
    EXPECT_LE(surges, 14);
    EXPECT_EQ(strongest, 1);
    EXPECT_GT(sky.aurora_phase, 20);
}

TEST(Starfall, StarsStartInTheSkyOfAMonitorAndFollowTheShower) {
    // The second area is only 45 px wide and doesn't start at 0, which tests the margins at the
    // sides and the offsets.
    const std::vector<Rect> sky{{0, 0, 1920, 1032}, {1920, 200, 1965, 900}};
    struct Case {
        const char* what;
        float shower;
        float direction;
        int least;
        int most;
    };
    for (const Case& each :
         {Case{"calm", 0, 1, 12, 40}, Case{"to the left", 60, -1, 70, 180}, Case{"to the right", 60, 1, 70, 180}}) {
        NightSky night;
        std::vector<ShootingStar> stars;
        // Calm gives a star about every 5 s, some 24 in 120 s; a shower one in about 0.6 s, some
        // 96 in 60 s.
        for (int i = 0; i < 35 * (each.shower > 0 ? 60 : 120); ++i) {
            // Set once only: the tick itself counts the shower down.
            if (i == 0) night.shower_left = each.shower, night.shower_dir = each.direction;
            night.starfall_spawn_tick(frame, 1, sky, false, stars);
        }
        EXPECT_GE(static_cast<int>(stars.size()), each.least) << each.what;
        EXPECT_LE(static_cast<int>(stars.size()), each.most) << each.what;
        // Nothing moves the stars here, so these are still the places where they started.
        for (const ShootingStar& star : stars) {
            EXPECT_TRUE(std::any_of(sky.begin(), sky.end(), [&](const Rect& area) {
                return star.x >= area.x0 && star.x <= area.x1 && star.y >= area.y0 && star.y <= area.y1;
            })) << each.what;
            if (each.shower > 0) {
                EXPECT_GT(star.vx * each.direction, 0) << each.what;
            }
        }
    }
    NightSky night;
    std::vector<ShootingStar> none;
    // Neither a NaN amount nor an empty sky may break the tick or yield a star.
    for (int i = 0; i < 35 * 60; ++i) night.starfall_spawn_tick(frame, NAN, {}, false, none);
    EXPECT_TRUE(none.empty());
}

TEST(Fireflies, ComeOneByOneAndFadeAway) {
    Night night;
    night.run(1);
    EXPECT_LT(night.sky.fireflies.size(), 14u);
    night.run(40);
    EXPECT_EQ(night.sky.fireflies.size(), 72u);
    night.run(10, 1, 0.55f);
    // 0.55 * 72 = 39.6, rounded to 40; the surplus must have faded out within the 10 s.
    EXPECT_EQ(night.sky.fireflies.size(), 40u);
    for (const Firefly& fly : night.sky.fireflies) {
        EXPECT_TRUE(fly.x > -40 && fly.x < 1960 && fly.y > 150 && fly.y < 1050) << fly.x << ", " << fly.y;
        EXPECT_LE(firefly_glow(fly), 1);
    }
    night.run(5, 0, 0);
    EXPECT_TRUE(night.sky.fireflies.empty());
}

TEST(Fireflies, SitOnWindowTopsUntilTheWindowMoves) {
    Night night;
    night.windows = {{7, 300, 500, 1500, 900}};
    night.run(60);
    const auto seated = night.count(FireflyState::Perched);
    EXPECT_GT(seated, 3);
    EXPECT_LE(seated + night.count(FireflyState::Approaching), 18);
    for (const Firefly& fly : night.sky.fireflies) {
        // 2.5 px above the window's top at 500.
        EXPECT_TRUE(fly.state != FireflyState::Perched || fly.y == 497.5f) << fly.y;
    }
    night.windows[0].left += 1;
    night.run(0.03f);
    // A shift of 1 px is tolerated; the one that may be missing can have left of its own accord in
    // that tick.
    EXPECT_GE(night.count(FireflyState::Perched), seated - 1);
    night.windows[0].top -= 2;
    night.run(0.03f);
    // Two pixels upwards make all of them take off within a single tick.
    EXPECT_EQ(night.count(FireflyState::Perched), 0);
}

TEST(Fireflies, GatherRoundARestingPointer) {
    const auto nearby = [](Vec2 pointer) {
        Night night;
        night.run(40);
        night.pointer = pointer;
        night.run(25);
        // Both calls count round the same point, (960, 800), wherever the pointer is, so the
        // second tells how many are there by chance.
        return std::count_if(night.sky.fireflies.begin(), night.sky.fireflies.end(),
                             [](const Firefly& fly) { return std::hypot(fly.x - 960, fly.y - 800) < 120; });
    };
    EXPECT_GT(nearby({960, 800}), nearby({-500, 800}) + 4);
}
