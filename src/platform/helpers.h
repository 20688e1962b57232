#pragma once

#include <chrono>
#include <cstdint>
#include <optional>
#include <string>

struct LocalTime {
    uint16_t year = 0;
    uint16_t month = 0;
    uint16_t day = 0;
    uint16_t hour = 0;
    uint16_t minute = 0;
    uint16_t second = 0;
};

// Any thread.
LocalTime local_time();

// Seconds. Any thread.
uint64_t unix_now();

// How long the machine has slept since it was started: the steady clock leaves that out. Any thread.
std::chrono::nanoseconds time_asleep();

// The folder that holds the program's own folder; none = no file is read or written. Any thread.
std::optional<std::string> config_folder();

// Where the user's browser may read, even one in a sandbox: that sees no hidden folders.
std::string downloads_folder();
