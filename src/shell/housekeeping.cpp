/*
 * Does the slow, regular work of the shell: it follows weather, sunset and power, counts days of
 * use, saves statistics and looks for updates. housekeeping_step calls the parts in turn, and each
 * decides by itself whether something is due. Counters travel in two stages, from the frames to
 * the app in take_play_counters and from there to the settings in record_usage_day. The functions
 * that take just settings or times can be tested without an app.
 */
#include "shell/housekeeping.h"

#include "base/dates.h"
#include "base/num.h"
#include "config/excluded_apps.h"
#include "config/season_clock.h"
#include "config/settings_file.h"
#include "online/live_weather.h"
#include "platform/helpers.h"
#include "shell/activity_guard.h"
#include "shell/app.h"
#include "shell/commands.h"
#include "shell/monitors.h"
#include "shell/watchdog.h"

#include <algorithm>
#include <chrono>
#include <utility>

namespace {

using std::chrono::seconds;
using std::chrono::steady_clock;

constexpr size_t streak = 5;  // in `Settings::play_stats`
constexpr size_t last_day = 6;

// Something that has never happened counts as long ago, so the first round does it at once.
bool passed(const std::optional<time_point>& since, seconds time) {
    return !since || steady_clock::now() - *since >= time;
}

void read_excluded_apps(App& app) {
    std::vector<std::string> list = load_excluded_apps();
    // Without this comparison the panel would be refreshed in each round.
    if (list == app.settings.excluded_apps) return;
    app.settings.excluded_apps = std::move(list);
    app.panel.refresh(app.settings);
}

// `season` is empty when other settings have changed; they are published all the same, but no
// weather event goes out.
void change_season(App& app, std::optional<WeatherEffect> season) {
    save_settings(app.settings);
    std::vector<InputEvent> events;
    if (season) events.push_back({.kind = InputKind::SetWeather, .effect = *season});
    publish(app, std::move(events));
    update_sound(app.settings);
    app.panel.refresh(app.settings);
}

// The evening look stays: real weather waits until the morning.
void follow_weather(App& app) {
    if (app.settings.auto_weather) maybe_fetch_weather(true, false);
    // Returns before the result is taken, so fetched weather waits in its place until the night or
    // the Cozy preset ends.
    if (app.night && app.settings.preset == Preset::Cozy) return;
    // Takes the result out, so it is applied once and can't override a season that the user picks
    // later.
    const auto fetched = fetched_weather().exchange(std::nullopt);
    if (const auto effect = apply_live_weather(app.settings, fetched)) change_season(app, effect);
}

void follow_the_hour(App& app) {
    const int hour = app.settings.auto_sunset ? local_time().hour : 0;
    const SunsetChange change = auto_sunset_season(app.settings, hour, app.night);
    if (change.changed) change_season(app, change.season);
}

void follow_updates(App& app) {
    const uint64_t now = unix_now();
    if (!app.settings.auto_update_check) return;
    if (!update_check_due(now, app.settings.last_update_check, app.last_update_attempt)) return;
    // Noted before the check starts, so a failure also waits 12 hours for the next attempt.
    app.last_update_attempt = now;
    check_for_updates(app, false);
}

// Extends the streak on the day after the last one, restarts it at 1 after a gap, and returns
// false for day 0 or a day already counted.
bool count_day(Settings& settings, uint64_t day) {
    auto& stats = settings.play_stats;
    if (day == 0 || day == stats[last_day]) return false;
    // Added in 64 bits, so that the largest stored day doesn't wrap to 0.
    const bool next_day = stats[last_day] != 0 && day == uint64_t{stats[last_day]} + 1;
    if (next_day) add_saturating(stats[streak], 1);
    // Two days in a row are at least 2, even if the stored streak was lost: 0 becomes 1 by the
    // addition and 2 here.
    stats[streak] = next_day ? std::max(stats[streak], 2u) : 1;
    stats[last_day] = static_cast<uint32_t>(day);
    return true;
}

// False when there was nothing to add.
bool fold_counters(App& app) {
    // Emptied while being read, so no count is added twice.
    const auto counters = std::exchange(app.run_play, {});
    bool any = false;
    for (size_t i = 0; i < counters.size(); ++i) {
        add_saturating(app.settings.play_stats[i], counters[i]);
        any |= counters[i] != 0;
    }
    return any;
}

bool fold_tips(App& app) {
    const uint32_t tips = std::exchange(app.run_tips, 0u);
    // Bits shown now but not seen before: shown 0110 and seen 0010 leave 0100.
    const bool any_new = (tips & ~app.settings.tips_seen) != 0;
    app.settings.tips_seen |= tips;
    return any_new;
}

}  // namespace

void housekeeping_step(App& app) {
    watchdog_check(app);
    // Tried again in each round until the tray accepts the icon.
    if (!app.panel.has_tray && app.tray) app.panel.has_tray = app.tray->add();
    if (layout_changed(app)) relayout_overlay(app);
    if (passed(app.last_power_poll, seconds(10))) poll_power(app);
    // A benchmark goes no further, so it neither changes settings nor saves statistics.
    if (app.bench) return;

    read_excluded_apps(app);
    if (app.panel.notice != get_settings_notice()) app.panel.refresh(app.settings);  // the file came late
    // An open panel needs the guard's findings even while the effects are off.
    if (app.settings.enabled || app.panel.visible) run_activity_guard(app);
    follow_weather(app);
    follow_the_hour(app);
    const uint64_t day = today();
    record_usage_day(app, day, false);
    follow_updates(app);
    if (auto event = daily_trigger(app.settings, day)) {
        // daily_trigger has noted the day in the settings. Saving that before the event goes out
        // keeps a restart from bringing a second gift.
        save_settings(app.settings);
        send_event(app, std::move(*event));
    }
}

uint64_t today() {
    const LocalTime now = local_time();
    return days_from_civil(now.year, now.month, now.day);
}

void take_play_counters(App& app) {
    FrameExchange& frames = *app.frames;
    const auto counters = std::exchange(frames.play_counters, {});
    // Added, not assigned, since earlier counts may still wait for their save.
    for (size_t i = 0; i < counters.size(); ++i) add_saturating(app.run_play[i], counters[i]);
    app.run_tips |= std::exchange(frames.tips_shown, 0u);
}

void record_usage_day(App& app, uint64_t day, bool forced) {
    if (app.bench) return;
    const bool new_day = count_day(app.settings, day);
    const bool due = forced || passed(app.last_stats_save, seconds(60));
    // When nothing is due, fold_counters isn't called and the counts stay in app.run_play for a
    // later round.
    const bool counted = due && fold_counters(app);
    // Tips and new days don't wait for the minute to pass.
    const bool new_tips = fold_tips(app);
    // The time of the last save stays as it was, so after a quiet spell the next count is written
    // without delay.
    if (!new_day && !counted && !new_tips) return;

    app.last_stats_save = steady_clock::now();
    save_settings(app.settings);
    // The render thread's copy gets these two fields directly; the generation isn't raised, so
    // this doesn't look like a change of settings.
    const std::lock_guard lock(app.shared->mutex);
    app.shared->settings.play_stats = app.settings.play_stats;
    app.shared->settings.tips_seen = app.settings.tips_seen;
}

std::optional<InputEvent> daily_trigger(Settings& settings, uint64_t day) {
    if (!settings.enabled || settings.auto_paused || settings.season != WeatherEffect::Snow) return std::nullopt;
    if (day == 0 || day == settings.last_gift_day) return std::nullopt;
    // Marks the day as used, so the caller has to save the settings and send the event.
    settings.last_gift_day = day;
    return InputEvent{.kind = InputKind::DailySanta, .number = day};
}

// A time in the future comes from a clock that was set back.
bool update_check_due(uint64_t now, uint64_t last_success, uint64_t last_attempt) {
    constexpr uint64_t hour = 3600;
    // `time > now` is tested before the subtraction, which would wrap around for unsigned numbers.
    const auto old = [now](uint64_t time, uint64_t age) { return time == 0 || time > now || now - time >= age; };
    // Both must be old: 604,800 s since a success and 43,200 s since an attempt.
    return old(last_success, 7 * 24 * hour) && old(last_attempt, 12 * hour);
}

std::optional<WeatherEffect> apply_live_weather(Settings& settings, std::optional<WeatherEffect> fetched) {
    if (!fetched || !settings.auto_weather || fetched == settings.season) return std::nullopt;
    settings.season = *fetched;
    return fetched;
}
