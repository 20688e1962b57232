#pragma once

#include "base/types.h"
#include "world/companions/pet.h"

// Penguin and Duckling, in px of the sprite.
struct BirdPose {
    Vec2 far_foot;
    Vec2 near_foot;
    Vec2 body;           // centre
    float far_flap = 0;  // wings, -1..1
    float near_flap = 0;
    float far_foot_angle = 0;
    float near_foot_angle = 0;
    Vec2 head;  // centre
    float body_rx = 0;
    float body_ry = 0;
    float body_angle = 0;
    float posture = 0;      // 0 upright, +1 on the belly, -1 on the back
    float wing_spread = 0;  // 0..1.2
    float look = 1;         // the head's side
    float head_tilt = 0;
    float crouch = 0;  // legs folded
    float reach = 0;   // wing over the beak, asleep
    float shake = 0;
    float head_hidden = 0;  // from 0.5 on no head is drawn
};

struct BirdHead {
    float radius;
    float beak;  // length
};

constexpr BirdHead bird_head(bool penguin) {
    return penguin ? BirdHead{10.8f, 6.6f} : BirdHead{8.6f, 7.0f};
}

BirdPose solve_bird_pose(bool penguin, PetAction action, const Pet& pet, const PoseOverlay& overlay, Vec2 feet,
                         float scale);
BirdPose blend_bird_pose(bool penguin, const Pet& pet, Vec2 feet, float scale);

// A foot of a bird; `phase` is pi for the far one, 0 for the near one.
Vec2 bird_foot(float phase, bool penguin, PetAction action, const Pet& pet, Vec2 feet, Vec2 frame_point, Vec2 direction,
               float lean, float drop, float lift, float swing_x, float swing_y, float lift_factor, float scale);
