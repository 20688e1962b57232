/*
 * Runs the show in steps of 1/35 s on a 1920 px wide sky and checks where rockets burst, that the
 * lists keep their limits, and how launches follow the clock. No test fills `skies`, so rockets
 * rise from `ground` toward y 0. As launches are random, places and numbers are checked with a
 * margin.
 */
#include "world/weather/fireworks.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

namespace {

constexpr float frame = 1.0f / 35;
constexpr float width = 1920;
constexpr float ground = 1032;

// Adding 0.5 rounds to the nearest step, so `frame` as the time gives exactly one.
void run(FireworksShow& show, float seconds, bool ambient = false) {
    for (int i = 0; i < static_cast<int>(seconds * 35 + 0.5f); ++i) show.update(frame, ambient, width, ground);
}

}  // namespace

TEST(Fireworks, RocketBurstsWhereTheSkyWasClicked) {
    for (const Vec2 target : {Vec2{300, 200}, Vec2{1500, 700}, Vec2{900, 1020}}) {
        FireworksShow show;
        show.launch_rocket_to(target.x, target.y, ground);
        while (show.glows.empty()) run(show, frame);
        EXPECT_NEAR(show.glows[0].x, target.x, 60);
        // The rocket starts 2 px above the ground and climbs at least 60, so the target at 1020 is
        // expected at 970.
        EXPECT_NEAR(show.glows[0].y, std::min(target.y, ground - 62), 40);
        EXPECT_FALSE(show.smoke.empty());
        run(show, 8);
        EXPECT_TRUE(show.glows.empty() && show.sparks.empty() && show.smoke.empty() && show.shells.empty());
    }
}

TEST(Fireworks, BurstHighInTheSkyByThemselves) {
    FireworksShow show;
    size_t bursts = 0;
    for (int i = 0; i < 30 * 35; ++i) {
        show.update(frame, true, width, ground);
        bursts = std::max(bursts, show.glows.size());
        for (const BurstGlow& glow : show.glows) ASSERT_LT(glow.y, ground / 2);
    }
    EXPECT_GT(bursts, 0u);
}

TEST(Fireworks, StayWithinTheirLimits) {
    FireworksShow show;
    for (int i = 0; i < 60 * 35; ++i) {
        if (i % 3 == 0) show.launch_cascade(width, ground);
        // Every fiftieth step is a long one, so the limits must hold at uneven times too.
        show.update(i % 50 == 0 ? 0.25f : frame, true, width, ground);
        ASSERT_LE(show.sparks.size(), 2500u);
        ASSERT_LE(show.smoke.size(), 72u);
        for (const Spark& spark : show.sparks) ASSERT_TRUE(std::isfinite(spark.x) && std::isfinite(spark.y));
    }
    EXPECT_GT(show.sparks.size(), 1500u);
}

TEST(Fireworks, PairsGoRoundTheLanesAndCascadesTakeThemAll) {
    FireworksShow show;
    const auto places = [&show] {
        std::vector<int> lanes;
        // The lanes lie at 0.16, 0.38, 0.62 and 0.84 of the width, one in each quarter, so the
        // quarter is the lane.
        for (const Rocket& rocket : show.rockets) lanes.push_back(static_cast<int>(rocket.x / width * 4));
        show.rockets.clear();
        return lanes;
    };
    show.launch_pair(width, ground);
    EXPECT_EQ(places(), (std::vector{0, 1}));
    show.launch_pair(width, ground);
    EXPECT_EQ(places(), (std::vector{2, 3}));
    for (int i = 0; i < 2; ++i) {
        show.launch_cascade(width, ground);
        // A cascade starts one rocket at once and queues three. Lane 0 comes twice because
        // cascades leave `next_lane` where it was.
        EXPECT_EQ(places(), std::vector{0});
        show.queued.clear();
    }
}

TEST(Fireworks, CountDownToMidnightAndCelebrateOnce) {
    FireworksShow show;
    show.on_local_time(2030, 12, 31, 23, 59, 49);
    EXPECT_FALSE(show.countdown_active);
    // The clock is read in each second, but never at the same moment.
    float since = 0.4f;
    for (int second = 50; second < 60; ++second) {
        show.on_local_time(2030, 12, 31, 23, 59, second);
        EXPECT_EQ(show.countdown_number, 60 - second);
        run(show, since);
        EXPECT_TRUE(show.countdown_active);
        EXPECT_EQ(show.countdown_number, 60 - second);
        run(show, 1 - since);
        since = 0.9f - since;
    }
    show.on_local_time(2031, 1, 1, 0, 0, 0);
    EXPECT_FALSE(show.countdown_active);
    int rockets = 0;
    for (int i = 0; i < 65 * 35; ++i) {
        const size_t before = show.rockets.size();
        if (i % 35 == 0) show.on_local_time(2031, 1, 1, 0, i / 35 / 60, i / 35 % 60);
        show.update(frame, false, width, ground);
        // Counts just the growth: a shrinking list wraps round in `size_t`, the cast makes it
        // negative, and the maximum turns it to 0. A start and a burst in one step cancel out, so
        // the sum can be too low.
        rockets += std::max(static_cast<int>(show.rockets.size() - before), 0);
    }
    EXPECT_GT(rockets, 90);
    EXPECT_EQ(show.show_left, 0);
    show.on_local_time(2031, 1, 1, 0, 0, 59);
    EXPECT_EQ(show.show_left, 0);
    show.on_local_time(2032, 1, 1, 0, 0, 59);
    EXPECT_EQ(show.show_left, 60);
    show.clear();
    run(show, 2);
    EXPECT_TRUE(show.rockets.empty());
}
