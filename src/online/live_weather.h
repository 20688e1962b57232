#pragma once

#include "base/types.h"
#include "config/settings.h"

#include <atomic>
#include <chrono>
#include <optional>
#include <string_view>

std::atomic<bool>& weather_fetch_running();

// Housekeeping takes it.
std::atomic<std::optional<WeatherEffect>>& fetched_weather();
Locked<std::optional<time_point>>& last_weather_fetch();

// Until the next fetch. After a failure it comes soon, then ever more rarely.
std::chrono::minutes weather_pause(int failed_fetches);

// Asks when it is time to, or now.
void maybe_fetch_weather(bool enabled, bool forced);

std::optional<WeatherEffect> weather_of(std::string_view condition);
