#pragma once

#include "config/settings.h"
#include "world/input/events.h"

#include <cstdint>
#include <optional>

struct App;

// The slow duties, every 2 s.
void housekeeping_step(App& app);

// Counters that the world has reported go to the lifetime statistics, at most once a minute unless `forced`. `day` is
// the local day number.
void record_usage_day(App& app, uint64_t day, bool forced);
uint64_t today();

// Takes what the world has counted since the last time. The caller holds the lock of the frames.
void take_play_counters(App& app);

// Santa's gift, once a day while it snows.
std::optional<InputEvent> daily_trigger(Settings& settings, uint64_t day);

// Once a week; after a failure again when 12 hours have passed. All in UNIX seconds, 0 = never.
bool update_check_due(uint64_t now, uint64_t last_success, uint64_t last_attempt);

// The fetched weather, when it isn't shown yet.
std::optional<WeatherEffect> apply_live_weather(Settings& settings, std::optional<WeatherEffect> fetched);
