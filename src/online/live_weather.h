#pragma once

#include "base/types.h"

#include <atomic>
#include <cstdint>
#include <optional>

std::atomic<bool>& weather_fetch_running();

// 0 = nothing new; housekeeping takes it.
std::atomic<uint8_t>& fetched_weather_code();
Locked<std::optional<time_point>>& last_weather_fetch();

void maybe_fetch_weather(bool enabled, bool forced);
