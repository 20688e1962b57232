#pragma once

#include "world/input/events.h"
#include "world/poses/yeti_skeleton.h"
#include "world/visitors/fishing_spot.h"
#include "world/weather/particle.h"

#include <cstdint>
#include <optional>
#include <vector>

enum class YetiMode : uint8_t {
    Stroll,
    Approach,
    Dash,
    Knocked,
    Chase,
    SnowballPlay,
    WarmAtCampfire,
    Laugh,
    SnowAngel,
    Juggle,
    Wave,
    Rest,
    Tumble,
    Leave,
};

enum class YetiCarry : uint8_t { Nothing, Carrot, Fish };

struct YetiSnowball {
    float x = 0;
    float y = 0;
    float vx = 0;
    float vy = 0;
    bool at_fox = false;  // else at the yeti
};

enum class YetiBubbleKind : uint8_t { Alarm, Orange, Blue };

struct YetiBubble {
    float x = 0;
    float y = 0;
    float age = 0;
    float life = 1.15f;
    YetiBubbleKind kind{};
    bool follow = false;  // drawn at the yeti's head
};

struct YetiHits {
    bool fox_hit = false;
    bool fox_caught = false;
};

struct Yeti {
    std::vector<YetiSnowball> snowballs;  // in flight, at most 12
    std::vector<YetiBubble> bubbles;      // at most 8
    float ball_x = 0;                     // rolling snowball, its ground point
    float ball_y = 0;
    float ball_vx = 0;
    float ball_radius = 0;
    float ball_spin = 0;
    bool ball_rolling = false;
    std::optional<YetiPose> prev_pose;  // where the blend starts
    std::optional<YetiPose> pose;       // of the last step
    float x = 0;                        // feet
    float y = 0;
    float vx = 0;
    float vy = 0;
    float facing = 1;
    float mode_left = 0;
    float hop_time = 0;  // spent in Tumble
    float phase = 0;
    float windup_time = 0;  // counts up to the throw
    float throw_pause = 0;
    float hit_cooldown = 0;  // dizzy after a knock
    float sag = 0;           // of the body, after a step or landing
    float head_sink = 0;     // while walking
    float blink = 0;         // as the penguins'
    float mouth_open = 0;
    float step_sign = 0;
    float warm = 1;  // beside the fire
    float pose_blend = 1;
    float blend_duration = 0.24f;
    float icon_reserve = 0;  // unit px kept free at the left
    bool active = false;
    YetiCarry carry = YetiCarry::Nothing;
    YetiMode mode = YetiMode::Stroll;
    YetiMode pose_mode = YetiMode::Stroll;

    void enter(float width, float ground_y);
    void start_approach(float target_x);
    void start_snowball_play();
    YetiHits update(float dt, float width, float ground_y, float fox_x, bool fox_present, float campfire_x,
                    bool campfire_present, FishingSpot& spot, std::vector<Particle>& particles,
                    std::vector<SoundCue>& cues);
    void knock(std::vector<Particle>& particles, std::vector<SoundCue>& cues);
    void add_bubble(float x, float y, YetiBubbleKind kind);
    void rescale(float k);
    void shift_x(float dx);
};

YetiPose yeti_pose(const Yeti& yeti);
