#include "base/num.h"
#include "base/vectors.h"
#include "world/poses/bird_pose.h"
#include "world/poses/seal_pose.h"

#include <algorithm>
#include <cmath>

// Birds and seal glide from one pose to the next as a whole.

namespace {

bool blends(const Pet& pet) {
    return pet.action != PetAction::Dangle && !pet.carried && pet.blend_progress < 1 && pet.blend_from != pet.action;
}

// How far it has come. A head is in the snow before it is no longer drawn, and comes out only after that.
template <typename Pose>
float way_between(const Pose& from, const Pose& to, float progress) {
    if (from.head_hidden == to.head_hidden) return smoothstep(progress);
    return smoothstep(to.head_hidden > from.head_hidden ? 2.0f * progress : 2.0f * progress - 1.0f);
}

template <typename Pose>
Pose mixed(const Pose& from, const Pose& to, float progress, std::initializer_list<Vec2 Pose::*> points,
           std::initializer_list<float Pose::*> values) {
    const float way = way_between(from, to, progress);
    Pose pose = progress < 0.5f ? from : to;
    for (Vec2 Pose::*point : points) pose.*point = mix(from.*point, to.*point, way);
    for (float Pose::*value : values) pose.*value = from.*value + (to.*value - from.*value) * way;
    return pose;
}

// Rolling over, a bird's body stays above the ground and its head above the body.
void lift_body(BirdPose& pose, float ground_y) {
    const float upright = std::pow(std::fabs(std::cos(pose.body_angle)), 1.5f);
    const float radius = pose.body_rx + (pose.body_ry - pose.body_rx) * upright;
    const float y = std::min(pose.body.y, ground_y - 0.9f * radius);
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

// Bends from one overlay to the next; `solve` takes an overlay.
template <typename Solve>
auto bent_pose(const Pet& pet, const Solve& solve) {
    const auto pose = solve(pet.active_overlay());
    if (pet.carried || !(pet.overlay_progress < 1)) return pose;
    return mix_poses(solve(pet.overlay_from), pose, pet.overlay_progress);
}

}  // namespace

BirdPose blend_bird_pose(bool penguin, const Pet& pet, Vec2 feet, float scale) {
    const auto pose_of = [&](PetAction action) {
        return bent_pose(pet, [&](const PoseOverlay& overlay) {
            return solve_bird_pose(penguin, action, pet, overlay, feet, scale);
        });
    };
    const BirdPose to = pose_of(pet.action);
    if (!blends(pet)) return to;
    const BirdPose from = pose_of(pet.blend_from);
    BirdPose pose = mix_poses(from, to, pet.blend_progress);
    const bool rolls_over = from.posture * to.posture <= 0 && std::min(from.posture, to.posture) < -0.5f;
    if (rolls_over && from.head_hidden == to.head_hidden) lift_body(pose, feet.y);
    return pose;
}

SealPose blend_seal_pose(const Pet& pet, Vec2 feet, float scale) {
    const auto pose_of = [&](PetAction action) {
        return bent_pose(
            pet, [&](const PoseOverlay& overlay) { return solve_seal_pose(action, pet, overlay, feet, scale); });
    };
    const SealPose to = pose_of(pet.action);
    return blends(pet) ? mix_poses(pose_of(pet.blend_from), to, pet.blend_progress) : to;
}
