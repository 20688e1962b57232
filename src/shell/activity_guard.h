#pragma once

#include "config/settings.h"
#include "platform/desktop.h"

#include <cstdint>
#include <span>
#include <string>

struct App;

// How lively the user and the sound are; belongs to the render thread.
struct ActivityTracker {
    float music_level = 0;    // smoothed, 0..1
    float activity = 0;       // smoothed, 0..1
    uint32_t last_input = 0;  // ms, wraps
    float longest_idle = 0;   // s since the last new input
    float slept = 0;          // s that the machine had slept by the last look
    bool started = false;
    bool recent = false;     // input within 5 s
    bool came_back = false;  // after 300 s or more; the render thread clears it

    // These return the two levels.
    float update(float dt);
    float update_music(float dt, bool on);

    // The same from given readings: ms since the last input and its time stamp, and the peak of the output.
    float follow_input(float dt, uint32_t idle_ms, uint32_t input_time);
    float follow_peak(float dt, float peak);
};

// False when each monitor has a full-screen window.
bool desktop_visible(std::span<const Monitor> monitors, std::span<const DesktopWindow> windows);

// Whether an entry of the list is the program's name, or stands in its path or title.
bool is_excluded(const WindowProgram& program, std::span<const std::string> list);

// Pauses the effects under full-screen and listed programs, while locked, suspended or dark.
void run_activity_guard(App& app);

// The frame rate follows the power supply.
uint32_t frame_period_ms(bool low_power);
void poll_power(App& app);
