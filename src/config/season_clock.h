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

struct SunsetChange {
    bool changed = false;
    std::optional<WeatherEffect> season;
};

// `night`: the evening has begun, as far as the settings know.
SunsetChange auto_sunset_season(Settings& settings, int hour, bool& night);

// Whoever chose another look at night keeps that.
void bring_back_day_look(Settings& settings);

// "1920x1080@-1920,0", from device px.
std::string monitor_label(int left, int top, int right, int bottom);

// One answer for each monitor; all may be off, the caller then takes the primary one.
std::vector<bool> monitor_enabled(std::span<const PanelMonitor> monitors, ScreensMode mode,
                                  std::span<const std::string> off);
