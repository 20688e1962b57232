/*
 * Runs the wand, focus and character phases alone, without a whole world update, and checks
 * sparkles, the end of the focus timer and the speed of a carried companion. Each run is one frame
 * of 0.03 s with a given pointer.
 */
#include "world/tick/tick.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace {

struct Sparkles : testing::Test {
    Settings settings;
    World world{1920, 1080, settings};
    std::vector<WindowRect> windows;

    void run(Vec2 pointer) {
        TickContext tick{.settings = settings, .frame_windows = windows};
        tick.dt = 0.03f;
        tick.pointer = pointer;
        wand_phase(world, tick);
        focus_phase(world, tick);
        character_phase(world, tick);
        // Set last, so that the next run's phases still find the pointer's former place here.
        world.prev_cursor = pointer;
    }
};

}  // namespace

TEST_F(Sparkles, FollowTheWand) {
    settings.winter_wand = true;
    world.weather_effect = settings.season = WeatherEffect::Sakura;
    run({500, 500});
    run({503, 500});
    EXPECT_TRUE(world.wand_sparkles.empty());
    // The first 3 px made no sparkle; with these 3.5 it is 6.5 in all, and two appear.
    run({506.5f, 500});
    ASSERT_EQ(world.wand_sparkles.size(), 2u);
    EXPECT_EQ(world.wand_sparkles[0].kind, WandSparkleKind::Pink);
    // 33 frames are 0.99 s, by which time both have gone out.
    for (int i = 0; i < 33; ++i) run({506.5f, 500});
    EXPECT_TRUE(world.wand_sparkles.empty());
}

TEST_F(Sparkles, TheFocusTimerEndsOnceAndWithJoy) {
    world.companions[0].x = 700;
    // Lasts two frames: 0.02 is left after the first, and the second ends it at exactly 0.
    world.focus.remaining = 0.05f;
    run({500, 500});
    EXPECT_TRUE(world.sound_cues.empty());
    run({500, 500});
    EXPECT_EQ(world.focus.remaining, 0);
    EXPECT_EQ(world.companions[0].emote_kind, EmoteKind::Heart);
    EXPECT_EQ(world.wand_sparkles.size(), 10u);
    const auto arpeggios = [&] {
        return std::count(world.sound_cues.begin(), world.sound_cues.end(), SoundCue::Arpeggio);
    };
    EXPECT_GE(arpeggios(), 1);
    world.sound_cues.clear();
    run({500, 500});
    EXPECT_EQ(arpeggios(), 0);
}

TEST_F(Sparkles, ACarriedCompanionFliesAsThePointerWent) {
    world.companions[0].carried = true;
    run({500, 500});
    EXPECT_EQ(world.held.pet_throw.count, 0u);
    // 6 px in 0.03 s are 200 px/s, and 3 px upwards are -100.
    run({506, 497});
    EXPECT_NEAR(world.held.pet_throw.vx, 200, 0.5f);
    EXPECT_NEAR(world.held.pet_throw.vy, -100, 0.5f);
    // 294 px in a frame would be 9800 px/s; it is capped at 900 before smoothing.
    run({800, 497});
    EXPECT_NEAR(world.held.pet_throw.vx, 0.6f * 900 + 80, 0.5f);
    world.companions[0].carried = false;
    run({800, 497});
    EXPECT_EQ(world.held.pet_throw.count, 0u);
}
