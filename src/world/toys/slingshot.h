#pragma once

#include "base/types.h"
#include "world/input/events.h"
#include "world/weather/particle.h"

#include <array>
#include <cstdint>
#include <string_view>
#include <vector>

struct Pellet {
    static constexpr float radius = 9;

    float x = 0;
    float y = 0;
    float vx = 0;
    float vy = 0;
};

enum class TargetState : uint8_t { Hanging, Falling, Rising };

struct HangingTarget {
    float x_offset = 0;  // from the middle one
    float length = 150;  // px from the upper edge
    float angle = 0;     // from the vertical
    float spin = 0;
    float flash = 0;
    float drop = 0;  // px fallen
    float drop_vy = 0;
    bool landed = false;
};

// The slingshot with its targets; nothing of it grows with the character scale.
struct Slingshot {
    bool enabled = false;
    bool put_away = false;  // by a right click, until the setting goes off
    bool placed = false;    // a free spot was found
    bool user_placed = false;
    bool carried = false;
    bool aiming = false;   // the pouch is in the hand
    float anchor_x = 280;  // between the prongs
    float anchor_y = 600;
    float pouch_x = 280;
    float pouch_y = 600;
    float grab_dx = 0;
    float lift = 0;  // 0..1
    float recoil_time = 0;
    float recoil_dx = 0;
    float recoil_dy = 0;
    float idle_time = 0;  // s; snow gathers from 90 on
    std::vector<Pellet> pellets;
    TargetState state = TargetState::Hanging;
    float state_time = 0;
    float targets_x = 640;  // string of the middle one
    float targets_y = 0;    // upper edge of the monitor that they hang from
    std::array<HangingTarget, 3> targets{{
        {.x_offset = -58, .angle = 0.05f},
        {.x_offset = 0, .angle = -0.04f},
        {.x_offset = 58, .angle = 0.03f},
    }};
    uint32_t hits = 0;   // since the last knock-down; the fifth knocks down
    uint32_t combo = 0;  // hits in a row
    std::string_view popup_text;
    float popup_time = 0;
    float glow_time = 0;
    float near_miss_time = 0;
    bool santa_request = false;
    std::vector<SoundCue> sound_cues;
};

inline constexpr float pellet_gravity = 598;  // px/s²

// Its least distance to the sides of a monitor.
inline constexpr float slingshot_margin = 34;

// How far the pouch can be pulled.
inline constexpr float slingshot_reach = 88;

// Speed of a shot for each px of the pull; a tall screen needs more.
float shot_power(const Slingshot& toy);

// Snow that has gathered on an idle slingshot, 0..1.
float slingshot_snow(const Slingshot& toy);

// Rising targets come down from above the screen: how far up they still are, negative.
float target_rise(const Slingshot& toy, const HangingTarget& target);
Vec2 target_centre(const Slingshot& toy, const HangingTarget& target);

// True when a target was hit.
bool update_target_game(Slingshot& toy, float dt, float world_width, float ground_y, std::vector<Particle>& particles);

// The pouch goes to the pointer as far as the bands allow.
void pull_pouch(Slingshot& toy, Vec2 pointer);

// The pointer lets go: a shot, a new place, or away with it.
void release_pouch(Slingshot& toy);
void set_slingshot_down(Slingshot& toy, std::vector<Particle>& particles);
void put_slingshot_away(Slingshot& toy, std::vector<Particle>& particles);
void shake_snow_off_slingshot(Slingshot& toy, std::vector<Particle>& particles);

// Flying pellets against everything they can hit.
void hit_pellets(World& world);
