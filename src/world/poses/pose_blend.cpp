/*
 * Turns the state of a bird or a seal into a pose in sprite px and glides when its stance or
 * overlay changes. Two blends are nested: `stance_change` mixes whole stances, and each stance
 * given to `solve` is itself bent between overlays by `overlay_change`. Both end in `mix_poses`. A
 * carried companion skips both blends, one that dangles without being carried skips the outer one.
 */
#include "base/num.h"
#include "base/vectors.h"
#include "world/poses/bird_pose.h"
#include "world/poses/seal_pose.h"

#include <algorithm>
#include <cmath>

// Birds and seal glide from one pose to the next as a whole.

namespace {

// How far it has come. A head is in the snow before it is no longer drawn, and comes out only after that.
template <typename Pose>
float way_between(const Pose& from, const Pose& to, float progress) {
    // Going under, the way is done at progress 0.5, just when `mixed` starts to copy from `to`;
    // coming out, it stays at 0 until then. At progress 0.25 the first gives `smoothstep(0.5)`,
    // the second a negative input that has to count as 0.
    if (from.head_hidden == to.head_hidden) return smoothstep(progress);
    return smoothstep(to.head_hidden > from.head_hidden ? 2.0f * progress : 2.0f * progress - 1.0f);
}

template <typename Pose>
Pose mixed(const Pose& from, const Pose& to, float progress, std::initializer_list<Vec2 Pose::*> points,
           std::initializer_list<float Pose::*> values) {
    const float way = way_between(from, to, progress);
    // Whatever is missing from both lists, such as `head_hidden`, jumps at half way. A new field
    // that should glide has to be listed in `mix_poses`.
    Pose pose = progress < 0.5f ? from : to;
    for (Vec2 Pose::*point : points) pose.*point = mix(from.*point, to.*point, way);
    for (float Pose::*value : values) pose.*value = from.*value + (to.*value - from.*value) * way;
    return pose;
}

// Rolling over, a bird's body stays above the ground and its head above the body.
void lift_body(BirdPose& pose, float ground_y) {
    // 1 when the body is upright or upside down, 0 when it lies on its side, so the radius below
    // it goes from `body_ry` to `body_rx`.
    const float upright = std::pow(std::fabs(std::cos(pose.body_angle)), 1.5f);
    const float radius = pose.body_rx + (pose.body_ry - pose.body_rx) * upright;
    const float y = std::min(pose.body.y, ground_y - 0.9f * radius);
    // Keeps the head's distance to the body and so needs the old `body.y`, which is overwritten
    // last.
    pose.head.y = std::min(pose.head.y + y - pose.body.y, y - 0.72f * pose.body_ry * upright);
    pose.body.y = y;
}

BirdPose mix_poses(const BirdPose& from, const BirdPose& to, float progress) {
    return mixed<BirdPose>(
        from, to, progress, {&BirdPose::far_foot, &BirdPose::near_foot, &BirdPose::body, &BirdPose::head},
        {&BirdPose::far_flap, &BirdPose::near_flap, &BirdPose::far_foot_angle, &BirdPose::near_foot_angle,
         &BirdPose::body_rx, &BirdPose::body_ry, &BirdPose::body_angle, &BirdPose::posture, &BirdPose::wing_spread,
         &BirdPose::head_tilt, &BirdPose::crouch, &BirdPose::reach, &BirdPose::shake});
}

SealPose mix_poses(const SealPose& from, const SealPose& to, float progress) {
    return mixed<SealPose>(
        from, to, progress,
        {&SealPose::tail, &SealPose::body, &SealPose::chest, &SealPose::head, &SealPose::far_flipper,
         &SealPose::near_flipper},
        {&SealPose::tilt, &SealPose::head_tilt, &SealPose::tail_angle, &SealPose::tail_spread, &SealPose::tail_open,
         &SealPose::length, &SealPose::thickness, &SealPose::belly_up, &SealPose::shake});
}

// Works on a copy. Each stance keeps its own clock, but `action` stays the current one, so the
// solvers are given the stance's action separately.
Pet posed_at(Pet pet, const PetStance& stance) {
    pet.anim_clock = stance.clock;
    return pet;
}

// Bends from one overlay to the next; `solve` takes the companion and an overlay.
template <typename Solve>
auto bent_pose(const Pet& pet, const Solve& solve) {
    const auto bent = [&](const PoseOverlay& overlay) { return solve(pet, overlay); };
    if (pet.carried) return bent(pet.active_overlay());
    return pet.overlay_change.shown(pet.active_overlay(), bent,
                                    [](const auto& from, const auto& to, const auto& change, const PoseOverlay&) {
                                        return mix_poses(from, to, change.progress);
                                    });
}

BirdPose turned_into(const BirdPose& from, const BirdPose& to, float progress, float ground_y) {
    BirdPose pose = mix_poses(from, to, progress);
    // The posture changes sign or touches 0, with one end below -0.5: 1 to -1 rolls over, 0.2 to
    // -0.4 does not. A head on its way into or out of the snow must be free to come down, which
    // `lift_body` would prevent.
    const bool rolls_over = from.posture * to.posture <= 0 && std::min(from.posture, to.posture) < -0.5f;
    if (rolls_over && from.head_hidden == to.head_hidden) lift_body(pose, ground_y);
    return pose;
}

}  // namespace

BirdPose blend_bird_pose(bool penguin, const Pet& pet, Vec2 feet, float scale) {
    const auto solve = [&](const PetStance& stance) {
        return bent_pose(posed_at(pet, stance), [&](const Pet& posing, const PoseOverlay& overlay) {
            return solve_bird_pose(penguin, stance.action, posing, overlay, feet, scale);
        });
    };
    const PetStance now{pet.action, pet.anim_clock};
    if (pet.action == PetAction::Dangle || pet.carried) return solve(now);
    return pet.stance_change.shown(now, solve,
                                   [&](const BirdPose& from, const BirdPose& to, const auto& change, const PetStance&) {
                                       return turned_into(from, to, change.progress, feet.y);
                                   });
}

SealPose blend_seal_pose(const Pet& pet, Vec2 feet, float scale) {
    const auto solve = [&](const PetStance& stance) {
        return bent_pose(posed_at(pet, stance), [&](const Pet& posing, const PoseOverlay& overlay) {
            return solve_seal_pose(stance.action, posing, overlay, feet, scale);
        });
    };
    const PetStance now{pet.action, pet.anim_clock};
    if (pet.action == PetAction::Dangle || pet.carried) return solve(now);
    return pet.stance_change.shown(now, solve,
                                   [](const SealPose& from, const SealPose& to, const auto& change, const PetStance&) {
                                       return mix_poses(from, to, change.progress);
                                   });
}
