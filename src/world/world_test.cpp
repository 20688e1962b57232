/*
 * Checks how a world takes its size, how many particles it starts with and how its monitors share
 * the weather. The first tests look at a world right after it is built or resized, with sizes and
 * amounts that include NaN and infinity. The last one runs the simulation with one monitor above
 * another and counts where particles and leaves end up.
 */
#include "world/world.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <limits>

namespace {

constexpr float nan = std::numeric_limits<float>::quiet_NaN();
constexpr float infinity = std::numeric_limits<float>::infinity();

Settings weather(WeatherEffect season) {
    Settings settings;
    settings.season = season;
    return settings;
}

}  // namespace

TEST(World, FitsAnyScreen) {
    const World odd(nan, infinity, {});
    EXPECT_EQ(odd.world_width, 1920);
    EXPECT_EQ(odd.world_height, 1080);
    const World small(10, 10, {});
    EXPECT_EQ(small.world_width, 64);
    EXPECT_EQ(small.strips[0].y1, 64);
    // A height of 64 px works out at about 0.15, so this is the lower limit of the scale.
    EXPECT_FLOAT_EQ(small.character_scale, 0.85f);

    // Frost and condensation have an end, the world hasn't.
    const World wide(40000, 100, {});
    EXPECT_EQ(wide.strips[0].x1, 40000);
    EXPECT_EQ(wide.ground_pile.width, 40000);
    // The glass stops at 32768 px while strip and pile keep the full width; 3277 is a tenth of
    // that, rounded up.
    EXPECT_EQ(wide.frost_corners.width, 32768);
    EXPECT_EQ(wide.foggy_glass.cols, 3277);
}

TEST(World, StartsFullOfWeather) {
    Settings settings = weather(WeatherEffect::Snow);
    settings.amount = 1;
    settings.wind_style = WindStyle::Blizzard;
    settings.reduce_motion = ReduceMotion::Off;
    EXPECT_EQ(World(1920, 1080, settings).particles.size(), 670u);
    settings.low_power = true;
    // The same settings with low power give half of 670. The flag stays set for the cases below.
    EXPECT_EQ(World(1920, 1080, settings).particles.size(), 335u);
    settings.season = WeatherEffect::Autumn;
    settings.amount = 0.01f;
    settings.reduce_motion = ReduceMotion::On;
    EXPECT_EQ(World(1920, 1080, settings).particles.size(), 12u);
    // Infinity means no particles here, not as many as possible.
    for (const float amount : {0.0f, -1.0f, nan, infinity}) {
        settings.amount = amount;
        EXPECT_TRUE(World(1920, 1080, settings).particles.empty()) << amount;
    }
    EXPECT_TRUE(World(1920, 1080, weather(WeatherEffect::Fireflies)).particles.empty());
}

TEST(World, TheMonitorsAreKnownBetterThanTheScreen) {
    World world(1920, 1080, weather(WeatherEffect::Rain));
    world.resize(2560, 1440);
    EXPECT_EQ(world.strips[0].x1, 2560);
    EXPECT_EQ(world.ground_pile.width, 2560);
    EXPECT_FLOAT_EQ(world.character_scale, 1.3f);
    // One bad side rejects the whole call, so the height of 900 isn't taken either.
    world.resize(nan, 900);
    EXPECT_EQ(world.world_width, 2560);

    set_monitor_layout(world, {{.x1 = 2560, .y1 = 1440, .ground = 1400, .has_taskbar = true, .primary = true}});
    // With the layout known, the strip and the pile at 1400 stay, while world and frost take the
    // new width.
    world.resize(1000, 800);
    EXPECT_EQ(world.world_width, 1000);
    EXPECT_EQ(world.strips[0].x1, 2560);
    EXPECT_EQ(world.ground_pile.top_y, 1400);
    EXPECT_EQ(world.frost_corners.width, 1000);
}

TEST(World, AMonitorBelowAnotherHasItsOwnWeather) {
    for (const WeatherEffect season : {WeatherEffect::Snow, WeatherEffect::Rain, WeatherEffect::Sakura}) {
        World world(1920, 2160, weather(season));
        set_monitor_layout(world, {{0, 1080, 1920, 2160, 2120, true}, {0, 0, 1920, 1080, 1080}});
        // 1500 steps of 0.02 s are 30 s of weather, with the pointer kept off both monitors.
        for (int i = 0; i < 1500; ++i) world.update(0.02f, {}, true, 2120, -500, -500, weather(season));
        // 1200 is 120 px below the border at 1080, so particles just crossing it don't count for
        // the lower monitor. Its share has to lie between a quarter and three quarters.
        const auto below = std::ranges::count_if(world.particles, [](const Particle& each) { return each.y > 1200; });
        EXPECT_GT(below, std::ssize(world.particles) / 4) << static_cast<int>(season);
        EXPECT_LT(below, std::ssize(world.particles) * 3 / 4) << static_cast<int>(season);
        const auto lie = [&](size_t strip) {
            return std::ranges::count(world.ground_leaves, strip, &RestingLeaf::strip);
        };
        // An equality, so it also demands that snow and rain do not leave more than five leaves on
        // both strips.
        EXPECT_EQ(lie(0) > 5 && lie(1) > 5, season == WeatherEffect::Sakura);

        // A film there leaves all of the upper one alone.
        set_monitor_layout(world, {{0, 1080, 1920, 2160, 2120, true, true}, {0, 0, 1920, 1080, 1080}});
        bool reaches_ground = false;
        for (int i = 0; i < 500; ++i) {
            world.update(0.02f, {}, true, 2120, -500, -500, weather(season));
            // One particle in the last 30 px above the upper ground, in any of the 500 steps, is
            // enough. The limit on `kind` relies on the order of the enum, which must keep the
            // falling weather up to `RainDrop`.
            reaches_ground |= std::ranges::any_of(world.particles, [](const Particle& each) {
                return each.kind <= ParticleKind::RainDrop && each.x > 0 && each.x < 1920 && each.y > 1050 &&
                       each.y < 1080;
            });
        }
        EXPECT_TRUE(reaches_ground) << static_cast<int>(season);
    }
}
