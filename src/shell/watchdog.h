#pragma once

#include "base/types.h"

#include <cstdint>

struct App;
struct Heartbeat;
struct Watchdog;

enum class Pulse : uint8_t { Fine, Stalled, Failed };

// What the heartbeat tells at this moment. A loop that stands still counts as stalled after more than 5 s, measured by
// checks that come in time.
Pulse take_pulse(Watchdog& watchdog, const Heartbeat& heartbeat, time_point now);

// Starts a new render thread in place of one that has stalled or failed, three times; then closes the program.
void watchdog_check(App& app);
