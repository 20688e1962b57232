#pragma once

#include "config/settings.h"

#include <optional>
#include <span>
#include <string>
#include <vector>

// A monitor as the panel lists it.
struct PanelMonitor {
    std::string label;    // as in `Settings::screens_off`
    std::string caption;  // "2 · 1920×1080"
    bool primary = false;

    friend bool operator==(const PanelMonitor&, const PanelMonitor&) = default;
};

// The cozy evening look and what it replaced.
struct SunsetState {
    struct Look {
        WeatherEffect season{};
        Preset preset{};
        float amount = 0;
        float size = 0;
        float speed = 0;
        float wind = 0;
        float opacity = 0;
        bool fairy_lights = false;
        bool campfire_on = false;
        bool cocoa_mug_on = false;
        bool frosty_corners = false;
        bool icicles = false;
        bool fox_on = false;
    };

    bool active = false;             // it is night
    std::optional<Look> saved_look;  // comes back in the morning; none once the user has chosen another look
};

struct SunsetChange {
    bool changed = false;
    std::optional<WeatherEffect> season;
};

SunsetChange auto_sunset_season(Settings& settings, int hour, SunsetState& state);

// "1920x1080@-1920,0", from device px.
std::string monitor_label(int left, int top, int right, int bottom);

// One answer for each monitor; all may be off, the caller then takes the primary one.
std::vector<bool> monitor_enabled(std::span<const PanelMonitor> monitors, ScreensMode mode,
                                  std::span<const std::string> off);
