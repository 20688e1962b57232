#pragma once

#include "base/types.h"
#include "world/input/events.h"
#include "world/strip.h"
#include "world/weather/particle.h"
#include "world/weather/pile.h"

#include <cstdint>
#include <optional>
#include <span>
#include <unordered_map>
#include <vector>

enum class PlowStage : uint8_t { Entering, Plowing, Dumping, Reversing, DrivingOff };

struct PlowSmoke {
    float x = 0;
    float y = 0;
    float vx = 0;
    float vy = 0;
    float size = 0;  // radius
    float age = 0;
    float life = 0;
};

struct PlowSpray {
    float x = 0;
    float y = 0;
    float vx = 0;
    float vy = 0;
    float size = 0;
    float age = 0;
    float life = 0;
    bool powder = false;  // a light puff, else a chunk
};

struct Snowplow {
    std::optional<WindowHandle> window;       // window top that it drives on
    std::optional<WindowHandle> skip_window;  // the one that it has just fallen off
    std::vector<PlowSmoke> smoke;             // at most 24
    std::vector<PlowSpray> spray;             // off the blade, at most 90
    std::vector<PlowSpray> rear_puffs;
    float x = 0;   // centre
    float y = 0;   // line that it drives on
    float vx = 0;  // while falling
    float vy = 0;
    float facing = 1;
    float speed = 135;
    float wheel_turn = 0;
    float drive_time = 0;    // turns the beacon
    float rush_time = 0;     // faster after a click from the front
    float fullness = 0;      // snow shown on the blade, 0..1
    float load = 0;          // snow carried, 0..4000
    float engine_phase = 0;  // shakes body and blade
    float honk_time = 0;
    float warned_time = 0;  // s that it doesn't honk again at who is in its way
    float stage_time = 0;
    float pitch = 0;  // nose up is positive
    float dump_lift = 0;
    float blade_shudder = 0;
    bool active = false;
    bool falling = false;
    bool dumped = false;
    bool beeped = false;
    PlowStage stage = PlowStage::Entering;

    // `targets`: window tops to clear; empty = along the ground.
    void enter(float width, float ground_y, std::span<const SurfaceSpan> targets);
    void update(float dt, float width, Pile& ground, std::unordered_map<WindowHandle, Pile>& window_piles,
                std::span<const SurfaceSpan> tops, std::vector<Particle>& particles, std::vector<SoundCue>& cues);
    void on_click(float x, float ground_y, std::vector<Particle>& particles);
    void rescale(float k);
    void shift_x(float dx);
};
