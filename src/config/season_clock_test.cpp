/*
 * Walks the settings through an evening, a night and a morning by calling auto_sunset_season with
 * chosen hours, and checks the monitor labels and choices. Each sequence carries one `night` flag
 * from call to call, because the result depends on it as much as on the hour.
 */
#include "config/season_clock.h"

#include <gtest/gtest.h>

namespace {

// A day look that differs from Cozy in season, preset, amount and icicles, so a field that is not
// restored shows up.
Settings rainy_evening() {
    Settings settings;
    settings.auto_sunset = true;
    settings.season = WeatherEffect::Rain;
    settings.preset = Preset::Windy;
    settings.amount = 0.3f;
    settings.icicles = false;
    return settings;
}

}  // namespace

TEST(SeasonClock, TheCozyNightGivesEverythingBack) {
    Settings settings = rainy_evening();
    // These two are not part of a DayLook, so neither the evening nor the morning may touch them.
    settings.enabled = false;
    settings.pet_friends = 1;
    bool night = false;
    EXPECT_FALSE(auto_sunset_season(settings, 17, night).changed);

    const SunsetChange evening = auto_sunset_season(settings, 18, night);
    EXPECT_TRUE(evening.changed);
    EXPECT_EQ(evening.season, WeatherEffect::Snow);
    EXPECT_EQ(settings.preset, Preset::Cozy);
    EXPECT_TRUE(settings.campfire_on && settings.icicles);
    EXPECT_FALSE(settings.enabled);
    // 3 o'clock is before 6 and still belongs to the same night, so nothing flips.
    EXPECT_FALSE(auto_sunset_season(settings, 3, night).changed);

    const SunsetChange morning = auto_sunset_season(settings, 6, night);
    EXPECT_TRUE(morning.changed);
    EXPECT_EQ(morning.season, WeatherEffect::Rain);
    EXPECT_EQ(settings.preset, Preset::Windy);
    EXPECT_FLOAT_EQ(settings.amount, 0.3f);
    // The campfire was off by default and the icicles by choice; Cozy had lit both.
    EXPECT_FALSE(settings.campfire_on || settings.icicles);
    EXPECT_EQ(settings.pet_friends, 1);
    EXPECT_FALSE(auto_sunset_season(settings, 7, night).changed);
}

TEST(SeasonClock, WhatTheUserChoosesAtNightStays) {
    // The choice falls between 22 and 23 o'clock. The call at 23 drops the stored day look, which
    // leaves the one at 8 nothing to restore.
    const auto morning_after = [](auto choose) {
        Settings settings = rainy_evening();
        bool night = false;
        auto_sunset_season(settings, 22, night);
        choose(settings);
        EXPECT_FALSE(auto_sunset_season(settings, 23, night).changed);
        EXPECT_FALSE(auto_sunset_season(settings, 8, night).changed);
        return settings;
    };
    EXPECT_EQ(morning_after([](Settings& s) { s.season = WeatherEffect::Aurora; }).season, WeatherEffect::Aurora);
    EXPECT_EQ(morning_after([](Settings& s) { s.set_preset(Preset::Gentle); }).preset, Preset::Gentle);
    // Switching the feature off ends the night at once, but the Cozy look stays, as it is no
    // longer known to be borrowed.
    EXPECT_EQ(morning_after([](Settings& s) { s.auto_sunset = false; }).preset, Preset::Cozy);
}

TEST(SeasonClock, MonitorsAreChosenByTheirPlace) {
    // Width is 0 - (-1280) = 1280 and height 824 - (-200) = 1024.
    EXPECT_EQ(monitor_label(-1280, -200, 0, 824), "1280x1024@-1280,-200");

    const std::vector<PanelMonitor> monitors{{"1920x1080@0,0", "", true}, {"1280x1024@1920,0", "", false}};
    // The second label matches no monitor and has no effect. The first one counts only in Choose.
    const std::vector<std::string> off{"1280x1024@1920,0", "800x600@0,0"};
    using Flags = std::vector<bool>;
    EXPECT_EQ(monitor_enabled(monitors, ScreensMode::All, off), (Flags{true, true}));
    EXPECT_EQ(monitor_enabled(monitors, ScreensMode::Main, off), (Flags{true, false}));
    EXPECT_EQ(monitor_enabled(monitors, ScreensMode::Choose, off), (Flags{true, false}));
}
