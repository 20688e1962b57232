#include "config/season_clock.h"

#include <algorithm>
#include <utility>

namespace {

using Look = SunsetState::Look;

// Copies what a look holds, either way.
template <typename To, typename From>
void copy_look(To& to, const From& from) {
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

SunsetChange changed_from(WeatherEffect before, const Settings& settings) {
    if (settings.season == before) return {true, std::nullopt};
    return {true, settings.season};
}

SunsetChange begin_night(Settings& settings, SunsetState& state) {
    state.active = true;
    if (settings.preset == Preset::Cozy) return {};

    Look look;
    copy_look(look, settings);
    state.saved_look = look;
    const WeatherEffect before = settings.season;
    settings.set_preset(Preset::Cozy);
    return changed_from(before, settings);
}

SunsetChange end_night(Settings& settings, SunsetState& state) {
    const SunsetState night = std::exchange(state, {});
    if (!night.saved_look) return {};

    const WeatherEffect before = settings.season;
    copy_look(settings, *night.saved_look);
    return changed_from(before, settings);
}

}  // namespace

SunsetChange auto_sunset_season(Settings& settings, int hour, SunsetState& state) {
    if (!settings.auto_sunset) {
        state = {};
        return {};
    }
    const bool night = hour >= 18 || hour < 6;
    if (!state.active) return night ? begin_night(settings, state) : SunsetChange{};

    // Whoever chose another look at night keeps it in the morning.
    if (settings.season != WeatherEffect::Snow || settings.preset != Preset::Cozy) state.saved_look.reset();
    return night ? SunsetChange{} : end_night(settings, state);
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
