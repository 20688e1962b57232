#pragma once

#include "base/types.h"
#include "world/companions/pet.h"

// The Harp Seal, in px of its sprite.
struct SealPose {
    Vec2 tail;
    Vec2 body;
    Vec2 chest;
    Vec2 head;
    Vec2 far_flipper;  // tips; the near one waves and is painted last
    Vec2 near_flipper;
    float facing = 1;
    float tilt = 0;  // these two turn the head
    float head_tilt = 0;
    float tail_angle = 0;
    float tail_spread = 0.42f;
    float tail_open = 0;
    float length = 0.96f;  // stretches the body
    float thickness = 1;
    float belly_up = 0;     // above 0.5 on its back
    float head_hidden = 0;  // from 0.5 on no head is drawn
    float shake = 0;        // side spray
    bool wide_eyes = false;
    bool mouth_open = false;
};

// From the middle of the head.
inline constexpr Vec2 seal_muzzle{9.6f, 0.8f};

SealPose solve_seal_pose(PetAction action, const Pet& pet, const PoseOverlay& overlay, Vec2 feet, float scale);
SealPose blend_seal_pose(const Pet& pet, Vec2 feet, float scale);
