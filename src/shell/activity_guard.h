#pragma once

#include <cstdint>

struct App;

// How lively the user and the sound are; belongs to the render thread.
struct ActivityTracker {
    float music_level = 0;   // smoothed, 0..1
    float activity = 0;      // smoothed, 0..1
    uint32_t last_input = 0; // ms, wraps
    float longest_idle = 0;  // s since the last new input
    bool started = false;
    bool recent = false;     // input within 5 s
    bool came_back = false;  // after 300 s or more; the render thread clears it

    // These return the two levels.
    float update(float dt);
    float update_music(float dt, bool on);
};

ActivityTracker open_audio_meter();

// Pauses the effects under full-screen and listed programs, while locked, suspended or dark.
void run_activity_guard(App& app);
