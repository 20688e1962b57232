#pragma once

#include "base/types.h"

#include <cstdint>

struct Fox;
struct FoxHeadFrame;
enum class FoxState : uint8_t;

enum class FoxPoseKind : uint8_t { Plain, Dangle, Climb, PullUp, SlideOff };

// The desktop fox in unit px: facing right with its feet at the origin, or placed in the world. The start values are
// those of its walk.
struct FoxPose {
    Vec2 far_hind_paw;
    Vec2 near_hind_paw;
    Vec2 hip;
    Vec2 far_front_paw;
    Vec2 near_front_paw;
    Vec2 shoulder;
    Vec2 neck;
    Vec2 head;  // centre
    float body_facing = 1;
    float head_facing = 1;
    float trunk_pitch = 0;  // up to 0.1 = level
    float head_tilt = 0;
    float head_turn = 0;     // 0..1
    float ear_lift = 0.04f;  // 0 upright, 1 laid back
    float fold = 0;          // front legs folded, hind legs seated
    float tail_angle = 0.34f;
    float tail_curl = 0.22f;
    float tail_sway = 0.14f;
    float tail_sway_rate = 1;
    float tail_phase = 0;  // of the sway; a blend mixes the two waves, not their rates
    float tail_wrap = 0;   // round the body; decides when the tail is painted
    float tail_thickness = 1;
    float tuck_hind = 0;  // quarters on the ground
    float tuck_front = 0;
    float curl = 0;  // curled up; also the lantern
    float belly_up = 0;
    float front_straighten = 0;
    float front_lift = 0;
    float crouch = 0;
    float shiver = 0;
    float body_size = 1;
    float hip_radius = 8.4f;
    float shoulder_radius = 8.1f;
    float chest_rx = 6.2f;  // offset from the shoulder
    float chest_ry = 7.6f;
    float chest_dx = 2.5f;
    float chest_dy = 1.5f;
    float chest_angle = -0.25f;
    float chest_alpha = 0.99f;
    float shadow_half_width = 17;
    float blush = 0.85f;
    FoxPoseKind kind = FoxPoseKind::Plain;
    bool blink = false;
    bool happy_eyes = false;
    bool eyes_closed = false;
    bool white_eyes = false;
    bool big_eyes = false;
    bool alarm = false;
    bool paw_raised = false;
};

// The pose of its state, at the origin.
FoxPose solve_fox_pose(const Fox& fox);

// `t` 0..1; hind and front quarters, head and tail each go at their own time.
FoxPose blend_fox_pose(const FoxPose& from, const FoxPose& to, float t, FoxState from_state, FoxState to_state);

// From the origin into the world.
FoxPose placed_fox_pose(FoxPose pose, Vec2 feet, float facing);

// The pose of this frame, with what the pointer does to it.
FoxPose build_fox_pose(const Fox& fox, float ground_y);
FoxHeadFrame fox_head_of(const FoxPose& pose);

// The side that it shows: it turns through all between -1 and 1.
float fox_shown_facing(const Fox& fox);

// How far the body gives way under a landing, 0..1.
float fox_give(const Fox& fox);
