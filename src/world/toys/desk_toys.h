#pragma once

#include <limits>
#include <optional>
#include <vector>

// A spark of the fire, or steam of the mug.
struct ToyPuff {
    float x = 0;
    float y = 0;
    float vx = 0;
    float vy = 0;
    float age = 0;
    float life = 0;
    float size = 0;
};

struct Campfire {
    bool enabled = false;
    float x = 420;  // foot; y 0 or less = on the ground
    float y = 0;
    float grab_dx = 0;  // fire minus pointer
    bool dragging = false;
    bool placed = false;  // a free spot was found
    bool user_placed = false;
    std::optional<float> home_x{};  // where the user has put it, on a monitor that is away
    float flicker = 0;
    std::vector<ToyPuff> sparks;  // at most 40

    void shift_x(float dx);
    void rescale(float factor);
};

// A companion's seat at the fire. Times in s.
struct CampfireGuest {
    float seat_time = 0;  // left to sit
    float rest_time = 0;  // until it may sit again
    bool walking = false;
};

// A mug of cocoa.
struct CocoaToy {
    bool enabled = false;
    float x = 0;  // foot
    float y = 0;
    float grab_dx = 0;
    float grab_dy = 0;
    bool dragging = false;
    bool placed = false;  // a free spot was found
    bool user_placed = false;
    std::optional<float> home_x{};  // where the user has put it, on a monitor that is away
    float phase = 0;
    float hop_time = 0;
    std::vector<ToyPuff> steam;  // at most 18

    void shift_x(float dx);
    void rescale(float factor);
};

struct TrailPoint {
    float x = 0;
    float y = 0;
    float strength = 0;
};

// The red dot that companions chase; NaN while there is none.
struct LaserDot {
    float dot_x = std::numeric_limits<float>::quiet_NaN();
    float dot_y = std::numeric_limits<float>::quiet_NaN();
    std::vector<TrailPoint> trail;  // at most 24, oldest first
    bool was_on = false;
};

// Shown on the screen while it runs. Times in s.
struct FocusTimer {
    float remaining = 0;  // runs while above 0
    float total = 0;
};

// Fire and mug keep themselves on 0..width: call these in the frame of the monitor under them.
void update_campfire(Campfire& fire, float dt, float width, float ground_y, float wind, float music);
void update_cocoa_toy(CocoaToy& mug, float dt, float width, float ground_y, float wind, float px, float py);
bool drag_cocoa_toy(CocoaToy& mug, float px, float py, float left, float right, float ground_y);
void update_laser_dot(LaserDot& dot, float dt, float px, float py, bool on);
