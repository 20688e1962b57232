/*
 * Checks what Settings works out by itself, without any file: the wind's speed from strength and
 * style, what presets and a reset change, and when motion is reduced.
 */
#include "config/settings.h"

#include <gtest/gtest.h>

#include <limits>

TEST(Settings, WindFollowsItsStyle) {
    struct Case {
        float wind;
        WindStyle style;
        float px;
    };
    // Breeze gives 75 for half the wind and 150 for 3.0, which therefore counts as 1.0. A blizzard
    // never gets weak: near zero it blows at 145.6, to the positive side even for -0.01, while
    // -0.5 keeps its direction. NaN must still give a usable speed.
    for (const Case& c : {
             Case{0.5f, WindStyle::Calm, 13.5f},
             Case{0.5f, WindStyle::Breeze, 75.0f},
             Case{0.5f, WindStyle::Gusty, 75.0f},
             Case{0.5f, WindStyle::Blizzard, 175.0f},
             Case{-0.5f, WindStyle::Blizzard, -175.0f},
             Case{0.01f, WindStyle::Blizzard, 145.6f},
             Case{-0.01f, WindStyle::Blizzard, 145.6f},
             Case{3.0f, WindStyle::Breeze, 150.0f},
             Case{std::numeric_limits<float>::quiet_NaN(), WindStyle::Breeze, 18.0f},
         }) {
        Settings settings;
        settings.wind = c.wind;
        settings.wind_style = c.style;
        EXPECT_NEAR(settings.wind_speed_px(), c.px, 0.001f) << c.wind << " style " << static_cast<int>(c.style);
    }
}

TEST(Settings, APresetBringsItsWeatherAndToys) {
    Settings settings;
    settings.season = WeatherEffect::Rain;
    settings.set_preset(Preset::Cozy);
    EXPECT_EQ(settings.season, WeatherEffect::Snow);
    EXPECT_TRUE(settings.campfire_on && settings.cocoa_mug_on);
    EXPECT_FLOAT_EQ(settings.opacity, 0.92f);

    // A preset also switches off toys that the one before brought, as the campfire shows.
    settings.set_preset(Preset::Romantic);
    EXPECT_EQ(settings.season, WeatherEffect::Sakura);
    EXPECT_FALSE(settings.campfire_on);
    EXPECT_TRUE(settings.cocoa_mug_on);

    // Custom has no look of its own, so the season stays what Romantic made it.
    settings.set_preset(Preset::Custom);
    EXPECT_EQ(settings.preset, Preset::Custom);
    EXPECT_EQ(settings.season, WeatherEffect::Sakura);
    EXPECT_FLOAT_EQ(settings.amount, 0.54f);
}

TEST(Settings, AResetKeepsWhatIsPersonal) {
    Settings settings;
    settings.launch_at_startup = true;
    settings.pause_hotkey = "Ctrl+F9";
    settings.wish_text = "a sledge";
    settings.play_stats[2] = 7;
    settings.first_run_done = true;
    settings.excluded_apps = {"player"};
    settings.auto_paused = true;
    // The startup switch and the hotkey go back to their defaults. The wish, the counts, the
    // excluded apps and the current pause aren't a matter of looks and stay.
    settings.reset_keep_personal();

    EXPECT_FALSE(settings.launch_at_startup);
    EXPECT_EQ(settings.pause_hotkey, "Ctrl+Alt+P");
    EXPECT_EQ(settings.wish_text, "a sledge");
    EXPECT_EQ(settings.play_stats[2], 7u);
    EXPECT_TRUE(settings.first_run_done);
    EXPECT_EQ(settings.excluded_apps, std::vector<std::string>{"player"});
    EXPECT_TRUE(settings.auto_paused);
}

TEST(Settings, MotionFollowsTheDesktopOnlyInAuto) {
    Settings settings;
    // A fresh Settings stands on Auto, so the desktop's wish decides until the user's Off
    // overrules it.
    EXPECT_FALSE(settings.reduced_motion());
    settings.system_reduce_motion = true;
    EXPECT_TRUE(settings.reduced_motion());
    settings.reduce_motion = ReduceMotion::Off;
    EXPECT_FALSE(settings.reduced_motion());
}
