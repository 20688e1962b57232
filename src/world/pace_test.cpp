/*
 * Starts from a world in which nothing moves, wakes one thing at a time and checks the level and
 * period that world_pace gives. The date tests after it cover golden days and the night flag.
 */
#include "world/world.h"

#include <gtest/gtest.h>

namespace {

struct Pace : testing::Test {
    Settings settings;
    World world{1920, 1080, {}};

    // Frost, particles, fox and companion would each raise the pace by themselves. With them gone
    // a test begins at level 2 and can blame a change on what it sets.
    Pace() {
        settings.frosty_corners = false;
        world.particles.clear();
        world.fox.present = false;
        world.companions[0].active = false;
    }

    std::pair<int, uint64_t> level(uint64_t period = 28) {
        const WorldPace pace = world_pace(world, settings, period);
        return {pace.level, pace.period_ms};
    }
};

using Level = std::pair<int, uint64_t>;

}  // namespace

TEST_F(Pace, SlowsDownTowardStillness) {
    EXPECT_EQ(level(), Level(2, 140));
    EXPECT_EQ(level(200), Level(2, 200));
    world.fox.present = true;
    world.fox.state = FoxState::Sleep;
    EXPECT_EQ(level(), Level(1, 84));
    world.fox.state = FoxState::Wander;
    EXPECT_EQ(level(), Level(1, 40));
    world.fox.state = FoxState::Dash;
    EXPECT_EQ(level(50), Level(0, 50));
}

TEST_F(Pace, HeavyWeatherNeedsEveryFrame) {
    world.particles.resize(1);
    EXPECT_EQ(level(), Level(1, 40));
    settings.amount = 0.81f;
    EXPECT_EQ(level(), Level(0, 28));
    settings.amount = 0.8f;
    // The amount is back at its limit, which doesn't count, so only the sideways speed is left;
    // its sign must not matter.
    world.particles[0].vx = -111;
    EXPECT_EQ(level(), Level(0, 28));
}

TEST(LocalDate, FindsGoldenDays) {
    World world(1920, 1080, {});
    const auto golden = [&](uint16_t month, uint16_t day) {
        set_local_date(world, 2024, month, day);
        return world.golden_day;
    };
    EXPECT_TRUE(golden(12, 25) && golden(1, 1) && golden(12, 31));
    EXPECT_FALSE(golden(0, 25) || golden(12, 0));
    int days = 0;
    // These months hold no fixed feast, so only lucky days count: 280 days at one in forty make
    // about 7.
    for (uint16_t month = 2; month <= 11; ++month) {
        for (uint16_t day = 1; day <= 28; ++day) days += golden(month, day);
    }
    EXPECT_GT(days, 2);
    EXPECT_LT(days, 16);
    set_local_date(world, 1970, 1, 1);
    EXPECT_EQ(world.day_number, 0u);
}

TEST(LocalDate, KnowsTheNight) {
    World world(1920, 1080, {});
    // 99 is cut to 23, hence night.
    for (const auto& [hour, night] : {std::pair{5, true}, {6, false}, {21, false}, {22, true}, {99, true}}) {
        set_local_time(world, 2024, 6, 1, static_cast<uint16_t>(hour), 0, 0);
        EXPECT_EQ(world.fox.night, night) << hour;
        EXPECT_EQ(world.companions[0].night, night) << hour;
    }
    EXPECT_EQ(world.local_hour, 23);
}
