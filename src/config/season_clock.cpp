/*
 * Puts the cozy look on in the evening and takes it off in the morning, and works out which
 * monitors show effects. The caller keeps `night` between calls, so the look changes only when the
 * state flips, not at each call. Meanwhile the day's look waits in `day_look`, whose presence
 * tells the morning that there is something to bring back.
 */
#include "config/season_clock.h"

#include <algorithm>
#include <utility>

namespace {

// Copies what a look holds, either way.
template <typename To, typename From>
void copy_look(To& to, const From& from) {
    // A field added to DayLook has to be added here too, or the morning would not restore it.
    to.season = from.season;
    to.preset = from.preset;
    to.amount = from.amount;
    to.size = from.size;
    to.speed = from.speed;
    to.wind = from.wind;
    to.opacity = from.opacity;
    to.fairy_lights = from.fairy_lights;
    to.campfire_on = from.campfire_on;
    to.cocoa_mug_on = from.cocoa_mug_on;
    to.frosty_corners = from.frosty_corners;
    to.icicles = from.icicles;
    to.fox_on = from.fox_on;
}

bool shows_evening_look(const Settings& settings) {
    return settings.auto_sunset && settings.season == WeatherEffect::Snow && settings.preset == Preset::Cozy;
}

// The copy has to come first, since set_preset overwrites these fields.
void put_on_evening_look(Settings& settings) {
    DayLook look;
    copy_look(look, settings);
    settings.set_preset(Preset::Cozy);
    settings.day_look = look;
}

}  // namespace

SunsetChange auto_sunset_season(Settings& settings, int hour, bool& night) {
    // Once the user has chosen another look, the stored one must not come back over it.
    if (!shows_evening_look(settings)) settings.day_look.reset();
    const bool late = settings.auto_sunset && (hour >= 18 || hour < 6);
    // The new state is stored even when nothing changes below, so each flip is dealt with once.
    if (std::exchange(night, late) == late) return {};

    const WeatherEffect before = settings.season;
    const bool changes = late ? settings.preset != Preset::Cozy : settings.day_look.has_value();
    if (!changes) return {};
    if (late)
        put_on_evening_look(settings);
    else
        bring_back_day_look(settings);
    // Going from plain Snow to Cozy counts as a change but names no season.
    return {true, settings.season == before ? std::nullopt : std::optional(settings.season)};
}

void bring_back_day_look(Settings& settings) {
    // Emptied in either case, so a second call does nothing.
    const auto look = std::exchange(settings.day_look, std::nullopt);
    if (look && shows_evening_look(settings)) copy_look(settings, *look);
}

std::string monitor_label(int left, int top, int right, int bottom) {
    return std::to_string(right - left) + "x" + std::to_string(bottom - top) + "@" + std::to_string(left) + "," +
           std::to_string(top);
}

std::vector<bool> monitor_enabled(std::span<const PanelMonitor> monitors, ScreensMode mode,
                                  std::span<const std::string> off) {
    std::vector<bool> enabled;
    for (const PanelMonitor& monitor : monitors) {
        const bool switched_off = std::find(off.begin(), off.end(), monitor.label) != off.end();
        enabled.push_back(mode == ScreensMode::All || (mode == ScreensMode::Main ? monitor.primary : !switched_off));
    }
    return enabled;
}
