#pragma once

#include "base/types.h"
#include "world/companions/pet.h"

#include <cstdint>
#include <optional>

struct PetAppearance;

enum class PetPoseKind : uint8_t {
    Standing,
    Zooming,
    Seated,
    Lying,
    Asleep,
    OnBack,
    Grooming,
    RumpUp,
    HindStretch,
    Digging,  // no head is drawn
    Ball,
    Dangling,
    Squashed,
    Climb,
    Perch,
    Tumble,
};

// A four-legged companion, in px of its sprite. The far paws are painted first.
struct PetPose {
    std::optional<Vec2> scratch_paw;  // hind paw at the ear
    Vec2 hip;                         // rear body
    Vec2 far_hind_paw;
    Vec2 near_hind_paw;
    Vec2 chest;  // front body
    Vec2 far_front_paw;
    Vec2 near_front_paw;
    Vec2 head;             // centre
    float facing = 1;      // side of the head; body and legs follow `Pet::facing`
    float head_angle = 0;  // tilt of the body; above 0.08 it follows the line from hip to chest
    float tilt = 0;        // these two turn the head
    float head_tilt = 0;
    float tail_lift = 0.45f;  // root angle
    float tail_curl = 0.3f;
    float tail_wag = 0.12f;  // amplitude
    float tail_wag_speed = 1;
    float tail_phase = 0;  // of the wag; a blend mixes the two waves, not their speeds
    float tail_rest = 0;   // laid along the body; decides when the tail is painted
    float tail_scale = 1;  // thickness
    float ear_back = 0;
    float ear_droop = 0;
    float sit = 0;    // seated
    float tuck = 0;   // hooves folded
    float lie = 0;    // on the belly
    float groom = 0;  // paw at the mouth
    float curl = 0;
    float belly_up = 0;
    float squash = 0;
    float shake = 0;
    float body_scale = 1;
    bool tongue_out = false;
    bool wide_eyes = false;
    PetPoseKind kind = PetPoseKind::Standing;
};

// The face that it makes: held by the pointer, its species' own in place of a plain one; on a wall or knocked over,
// curious or startled.
Mood shown_mood(const Pet& pet);

// How strongly it moves to the music, 0..1; 0 while it has something else to do.
float music_level(const Pet& pet);

PetPose solve_pet_pose(const PetAppearance& look, PetAction action, const Pet& pet, const PoseOverlay& overlay,
                       Vec2 feet, float scale);
PetPose special_pose(const PetAppearance& look, Species species, float facing, float anim_clock, PetPoseKind kind,
                     Vec2 feet, float scale);

// `t` of the way from one to the other.
PetPose mix_poses(const PetPose& from, const PetPose& to, float t);

// Where a scarf is worn.
Vec2 pet_neck_anchor(const Pet& pet, float ground_y);

// The pose of this frame.
PetPose blend_action_pose(const PetAppearance& look, const Pet& pet, Vec2 feet, float scale);
