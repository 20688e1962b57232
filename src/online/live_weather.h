#pragma once

#include "base/types.h"

#include <atomic>
#include <chrono>
#include <cstdint>
#include <optional>
#include <string_view>

std::atomic<bool>& weather_fetch_running();

// 0 = nothing new; housekeeping takes it.
std::atomic<uint8_t>& fetched_weather_code();
Locked<std::optional<time_point>>& last_weather_fetch();

// Until the next fetch. After a failure it comes soon, then ever more rarely.
std::chrono::minutes weather_pause(int failed_fetches);

// Asks when it is time to, or now.
void maybe_fetch_weather(bool enabled, bool forced);

// 1 snow, 3 rain, 5 grey or windy, 6 clear; 0 = none of them.
uint8_t weather_code_of(std::string_view condition);
