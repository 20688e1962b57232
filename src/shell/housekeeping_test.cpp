/*
 * Checks the streak of days, the throttled saving of statistics, the daily gift, the times of
 * update checks and the live weather. Days and times are passed in as numbers, so no result
 * depends on the date; the throttle test relies on its calls following each other within a minute.
 */
#include "shell/housekeeping.h"

#include "config/settings_file.h"
#include "shell/fake_desktop.h"

#include <gtest/gtest.h>

TEST(Housekeeping, CountsDaysInARow) {
    FakeDesktop desktop;
    App& app = desktop.app;
    const auto streak_after = [&app](uint64_t day) {
        record_usage_day(app, day, false);
        return app.settings.play_stats[5];
    };
    // Day 102 comes twice and counts once, 104 follows a gap and restarts, and day 0 leaves the
    // streak alone.
    for (const auto& [day, streak] : {std::pair{100, 1u}, {101, 2}, {102, 3}, {102, 3}, {104, 1}, {0, 1}}) {
        EXPECT_EQ(streak_after(static_cast<uint64_t>(day)), streak) << day;
    }
    // The last day is still 104, so 105 continues the row, and the lost streak is raised to 2.
    app.settings.play_stats[5] = 0;
    EXPECT_EQ(streak_after(105), 2u);
}

TEST(Housekeeping, WritesCountersAtMostOnceAMinute) {
    FakeDesktop desktop;
    App& app = desktop.app;
    // The last counter is full already; adding it to the stored 7 must stop at the maximum instead
    // of wrapping.
    app.run_play = {1, 0, 0, 0, UINT32_MAX};
    app.settings.play_stats[4] = 7;
    record_usage_day(app, 100, false);
    EXPECT_EQ(app.settings.play_stats[0], 1u);
    EXPECT_EQ(app.settings.play_stats[4], UINT32_MAX);
    EXPECT_EQ(app.shared->settings.play_stats, app.settings.play_stats);
    // Statistics reach the shared settings without counting as a new generation.
    EXPECT_EQ(app.shared->settings_generation, 1u);

    app.run_play[0] = 5;
    record_usage_day(app, 100, false);
    // The 5 wait in app.run_play; the forced call below adds them to the 1.
    EXPECT_EQ(app.settings.play_stats[0], 1u);
    record_usage_day(app, 100, true);
    EXPECT_EQ(app.settings.play_stats[0], 6u);
}

TEST(Housekeeping, SantaBringsOneGiftADay) {
    Settings settings;
    settings.season = WeatherEffect::Rain;
    EXPECT_FALSE(daily_trigger(settings, 100));
    settings.season = WeatherEffect::Snow;
    EXPECT_FALSE(daily_trigger(settings, 0));
    // The refused calls haven't used up the day, so 100 still brings the gift.
    const auto event = daily_trigger(settings, 100);
    ASSERT_TRUE(event);
    EXPECT_EQ(event->number, 100u);
    EXPECT_FALSE(daily_trigger(settings, 100));
    settings.auto_paused = true;
    EXPECT_FALSE(daily_trigger(settings, 101));
}

TEST(Housekeeping, ChecksForUpdatesWeekly) {
    constexpr uint64_t now = 2'000'000'000;
    // The times lie one second on either side of the week and of the 12 hours. The last case has
    // both in the future, which counts as due.
    const struct {
        uint64_t success;
        uint64_t attempt;
        bool due;
    } cases[] = {
        {0, 0, true},
        {now - 604'799, 0, false},
        {now - 604'800, 0, true},
        {now - 604'800, now - 43'199, false},
        {now - 604'800, now - 43'200, true},
        {now + 1, now + 1, true},
    };
    for (const auto& test : cases) EXPECT_EQ(update_check_due(now, test.success, test.attempt), test.due);
}

TEST(Housekeeping, FollowsTheWeatherOutside) {
    Settings settings;
    EXPECT_FALSE(apply_live_weather(settings, WeatherEffect::Rain)) << "not asked for";
    settings.auto_weather = true;
    EXPECT_FALSE(apply_live_weather(settings, std::nullopt));
    EXPECT_EQ(apply_live_weather(settings, WeatherEffect::Rain), WeatherEffect::Rain);
    // The call before has set the season, so the same weather is no longer news.
    EXPECT_FALSE(apply_live_weather(settings, WeatherEffect::Rain)) << "already shown";
}
