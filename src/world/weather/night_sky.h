#pragma once

#include "base/types.h"
#include "world/strip.h"

#include <cstdint>
#include <vector>

enum class FireflyState : uint8_t { Flying, Approaching, Perched };

struct Firefly {
    FireflyState state = FireflyState::Flying;
    WindowHandle perch_window = 0;  // the window it flies to or sits on
    float perch_dx = 0;             // from the window's left edge
    float perch_left = 0;           // the window's edges when it landed
    float perch_top = 0;
    float x = 0;
    float y = 0;
    float vx = 0;
    float vy = 0;
    float heading = 0;
    double blink_clock = 0;
    float blink_period = 0;
    float alpha = 0;
    uint32_t seed = 0;
    float timer = 0;   // s to the next perch, or left on it
    float warmth = 0;  // colour, 0..1
    bool leaving = false;
};

struct ShootingStar {
    float x = 0;
    float y = 0;
    float vx = 0;
    float vy = 0;
    float age = 0;
    float life = 0;
};

// Aurora, starfall and fireflies.
struct NightSky {
    std::vector<Firefly> fireflies;  // at most 72 that stay
    bool surge_active = false;       // the aurora flares up
    float surge_elapsed = 0;
    float surge_timer = 28;   // s to the next surge
    double aurora_phase = 0;  // added to the clock when the aurora is drawn
    float star_timer = 4;     // s to the next shooting star of Starfall
    float shower_left = 0;    // s of the meteor shower
    float shower_dir = 1;
    float sky_tint = 0;  // darkness of the upper sky, 0..1
    Vec2 pointer_last{-9999, -9999};
    float pointer_still = 0;  // s
    uint64_t rng = 0x5EED57A3;

    void aurora_surge_step(float dt, bool reduced_motion);
    void starfall_spawn_tick(float dt, float amount, const std::vector<Rect>& sky, bool reduced_motion,
                             std::vector<ShootingStar>& out);
    void update_fireflies(float dt, double clock, float amount, const std::vector<Rect>& sky,
                          const std::vector<WindowRect>& windows, Vec2 pointer, float speed_factor, float count_factor);

    // Strength of the running surge, 0..1.
    float surge_envelope() const;
};

// How bright a firefly glows right now, 0..1.
float firefly_glow(const Firefly& firefly);
