#pragma once

#include "base/types.h"
#include "world/visitors/penguin.h"

#include <cstdint>

enum class PenguinEyes : uint8_t { Open, Wide, HappyArcs, Plain };

// Where everything is on a penguin that faces right, in figure px from the ground between its feet; y down.
struct PenguinPose {
    Vec2 body;
    float body_rx = 0;
    float body_ry = 0;
    float body_tilt = 0;
    Vec2 head;
    float head_tilt = 0;
    float look = 1;  // +1 ahead, -1 back
    PenguinEyes eyes = PenguinEyes::Open;
    float beak_open = 0;
    Vec2 far_flipper;  // tip
    Vec2 near_flipper;
    float flipper_bend = 0;  // bow of both: ahead and up
    float flipper_lift = 0;
    Vec2 far_foot;  // heel
    float far_foot_angle = 0;
    Vec2 near_foot;
    float near_foot_angle = 0;
    float legs = 0;  // how much of them is seen
    float tail_wag = 0;
    Vec2 scarf_tip;
    float hide_head = 0;
    float hide_scarf = 0;
    float mound = 0;  // sits in a heap of snow
    float spray = 0;  // of a belly slide

    // From the body's middle, turned with it.
    Vec2 on_body(Vec2 offset) const;
};

// `unit`: px of the target for a figure px.
PenguinPose penguin_pose(const Penguin& penguin, PenguinState state, float unit);

// On the way from its last state to the present one.
PenguinPose blended_penguin_pose(const Penguin& penguin, float unit);
