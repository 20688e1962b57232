#pragma once

#include "base/types.h"

#include <array>
#include <cstdint>

// The lead side is the one that it faces; it is painted behind the trunk.
enum YetiJoint : size_t {
    Pelvis,
    Belly,
    Chest,
    Neck,
    Head,
    LeadShoulder,
    LeadElbow,
    LeadHand,
    TrailShoulder,
    TrailElbow,
    TrailHand,
    LeadHip,
    LeadKnee,
    LeadFoot,
    TrailHip,
    TrailKnee,
    TrailFoot,
};

enum class YetiFace : uint8_t { Calm, Wide, Bold, Laughing, Asleep, Hurt, Dizzy };
enum class YetiStance : uint8_t { Upright, Wide, Lying, OnBack };

// How the frost yeti stands: figure units from the ground point, facing already in x.
struct YetiPose {
    std::array<Vec2, 17> joints{};
    float head_tilt = 0;
    float body_lean = 0;
    float body_scale = 1;  // of the belly
    float lead_foot_tilt = 0;
    float trail_foot_tilt = 0;
    float scarf_trail = 0;  // how far the scarf streams
    float anim_phase = 0;   // of the scarf
    float facing = 1;
    float mouth_open = 0;     // open above 0.16
    float stance_weight = 0;  // snow angel; from 0.35 on seen from the front
    float sleep_amount = 0;
    float hand_reach = 0;  // fists forward and down
    YetiFace expression = YetiFace::Calm;
    YetiStance stance = YetiStance::Upright;
    bool holds_snowball = false;
    bool juggling = false;
    bool lead_hand_grips = false;
    bool trail_hand_grips = false;
    bool smug = false;  // eyes half closed
};

YetiPose blend_yeti_pose(const YetiPose& from, const YetiPose& to, float t);
