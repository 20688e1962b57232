#pragma once

#include "base/types.h"
#include "world/strip.h"
#include "world/weather/particle.h"
#include "world/weather/pile.h"

#include <cstdint>
#include <optional>
#include <span>
#include <unordered_map>
#include <vector>

enum class PenguinState : uint8_t {
    Walk,
    Slide,
    Flee,
    Shiver,
    Hop,
    OnBack,
    HappyHop,
    Call,
    Bow,
    HeadInSnow,
    Peck,
    Sit,
    Sleep,
    Held,
};

// A penguin of the family; the leader has its chicks.
struct Penguin {
    std::vector<Penguin> followers;            // front to back
    std::optional<WindowHandle> window;        // window that it stands on
    std::optional<PenguinState> queued_state;  // copied from the leader, not yet taken
    float queued_delay = 0;
    float x = 0;  // feet
    float y = 0;
    float facing = 1;
    float speed = 0;  // unit px/s
    float vx = 0;     // in the air
    float vy = 0;
    float phase = 0;
    float pause_time = 0;
    float walk_time = 0;  // s until it decides on a stop or slide
    float slide_left = 0;
    float slide_duration = 0;
    float startle_time = 0;  // stands startled before it runs
    float flee_time = 0;
    float flee_speed = 190;
    float look_back = 0;  // looks back above 0.5
    float blink = -1.8f;  // below 0: eyes open; above 0: closed
    float flap_time = 0;
    float grab_dx = 0;  // feet minus pointer
    float grab_dy = 0;
    float drag_vx = 0;
    float drag_vy = 0;
    float drag_distance = 0;
    float tilt = 0;  // while held
    float squash_time = 0;
    float sparkle_cooldown = 0;
    float size = 1.12f;
    float pose_blend = 1;
    float state_time = 0;  // s left
    float bow_duration = 4.2f;
    float look_aside = 0;  // while pausing, -1..1
    bool active = false;
    bool sliding = false;
    bool held = false;     // the leader only
    bool in_fire = false;  // where nobody stops
    PenguinState state = PenguinState::Walk;
    PenguinState prev_state = PenguinState::Walk;

    void update_family(float dt, float width, Pile& ground, std::unordered_map<WindowHandle, Pile>& window_piles,
                       std::span<const SurfaceSpan> tops, float pointer_x, float pointer_y,
                       std::vector<Particle>& particles);
    void flee_from_plow(float direction, float plow_speed, std::vector<Particle>& particles);
    void drop(float ground_y, std::span<const SurfaceSpan> tops, std::vector<Particle>& particles);

    // Whether anybody of the family is there.
    bool family_active() const;
    void rescale(float k);
    void shift_x(float dx);
};

void spawn_penguin_family(Penguin& leader, float width);
