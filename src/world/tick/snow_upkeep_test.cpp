/*
 * Runs the two snow phases directly, without World::update, on a world with one evenly covered
 * window. Each test changes settings or world fields between runs and then looks at the snow or
 * the particles. The gust is set by hand, since neither phase works it out.
 */
#include "world/tick/tick.h"

#include <gtest/gtest.h>

#include <cmath>

namespace {

struct SnowUpkeep : testing::Test {
    static constexpr WindowHandle window = 7;

    Settings settings;
    World world{1280, 720, settings};
    std::vector<SurfaceSpan> tops;

    void SetUp() override {
        Pile pile = Pile::new_window(200, 300, 600, 1);
        pile.heights.assign(pile.heights.size(), 8.0f);
        world.window_piles.emplace(window, pile);
    }

    void run(float seconds) {
        for (float t = 0; t < seconds; t += 0.02f) {
            StepContext step{settings, tops, 0.02f, {}};
            // Time moves on before the phases, because the choice of torn columns depends on it.
            world.world_time += 0.02;
            window_snow_phase(world, step);
            drift_phase(world, step);
        }
    }
};

}  // namespace

TEST_F(SnowUpkeep, SnowOnWindowsFadesWhenItIsSwitchedOffAndStaysWhenItIsSwitchedOnAgain) {
    // Lets the phase see window snow as wanted first; without that there is no change to start the
    // fade.
    run(0.1f);
    settings.pile_on_windows = false;
    run(1.0f);
    // One second is half of the 2 s fade, where the curve stands at 0.5.
    const float half = world.window_piles.at(window).snow();
    EXPECT_NEAR(half, 8.0f * 200 * 0.5f, 8.0f * 200 * 0.1f);

    settings.pile_on_windows = true;
    run(0.1f);
    EXPECT_GT(world.window_piles.at(window).snow(), 0.8f * half);

    settings.pile_on_windows = false;
    run(2.2f);
    EXPECT_EQ(world.window_piles.at(window).snow(), 0.0f);
}

TEST_F(SnowUpkeep, AForcedFadeGoesOnWhileSnowIsWanted) {
    run(0.1f);
    world.pile_clear_timer = 2.0f;
    world.pile_clear_forced = true;
    run(2.2f);
    EXPECT_EQ(world.window_piles.at(window).snow(), 0.0f);
    EXPECT_FALSE(world.pile_clear_forced);
}

TEST_F(SnowUpkeep, GustsBlowSnowOffWindowsButNotOffTheOneKeptClear) {
    settings.wind_style = WindStyle::Gusty;
    settings.wind = 0.8f;
    world.gust = 1.0f;
    world.particles.clear();
    run(1.0f);
    ASSERT_FALSE(world.particles.empty());
    for (const Particle& particle : world.particles) {
        EXPECT_GT(particle.vx, 0.0f);
        EXPECT_EQ(particle.source, static_cast<int64_t>(window));
    }

    settings.keep_active_clear = true;
    world.active_window = window;
    world.particles.clear();
    // Shrinking 8 px by 0.55 of the height plus 1.2 per second takes about 2.8 s, so 6 s is ample.
    run(6.0f);
    EXPECT_TRUE(world.particles.empty());
    EXPECT_LT(world.window_piles.at(window).snow(), 1.0f);
}

TEST_F(SnowUpkeep, SomebodyWhoStandsStillShapesTheDriftDownwind) {
    world.ground_pile = Pile::new_taskbar(0, 680, 1280);
    world.ground_pile.heights.assign(world.ground_pile.heights.size(), 12.0f);
    world.fox.present = true;
    world.fox.x = 640;
    settings.wind = 0.8f;
    run(8.0f);
    EXPECT_GT(world.stillness_time[0], 4.0f);
    const auto depth = [&](float x) { return 680.0f - *world.ground_pile.height_at(x); };
    // At character scale 1 the fox's hollow is centred 16 px downwind, at 656; 624 is the mirrored
    // point upwind.
    EXPECT_GT(std::fabs(depth(656) - depth(624)), 0.5f);
}
