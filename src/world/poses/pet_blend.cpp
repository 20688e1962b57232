#include "base/num.h"
#include "base/vectors.h"
#include "world/poses/pet_pose.h"

#include <algorithm>
#include <cmath>

namespace {

// How far each part of the body has gone to its new pose. Sitting down begins with the hind quarters, the tail is last.
struct BlendWeights {
    float rear = 0;
    float front = 0;
    float head = 0;
    float tail = 0;
};

BlendWeights blend_weights(PetAction from, PetAction to, float t) {
    using enum PetAction;
    const auto part = [t](float begin, float length) { return smoothstep((t - begin) / length); };
    const auto upright = [](PetAction action) { return action == Rest || action == Stand || action == Walk; };
    if (to == Attend && upright(from))
        return {part(0, 0.65f), part(0.2f, 0.65f), part(0.15f, 0.7f), part(0.45f, 0.55f)};
    if ((to == Attend && from == Sit) || (upright(to) && from == Attend)) {
        return {part(0.25f, 0.7f), part(0, 0.65f), part(0.15f, 0.65f), part(0.35f, 0.65f)};
    }
    if (to == Sit && from == Attend) return {part(0.25f, 0.65f), part(0, 0.7f), part(0.2f, 0.65f), part(0.35f, 0.65f)};
    if (from == Sleep && (to == Attend || to == Sit || to == Stretching || upright(to))) {
        return {part(0.3f, 0.7f), part(0.15f, 0.7f), part(0, 0.6f), part(0, 0.65f)};
    }
    if (to == Sleep && from == Sit) return {part(0, 0.75f), part(0, 0.75f), part(0.15f, 0.65f), part(0.35f, 0.65f)};
    const float all = smoothstep(t);
    return {all, all, all, all};
}

float mix(float a, float b, float t) {
    return a + (b - a) * t;
}

// The wag of a tail as a point that turns: mixing two of them gives a wag again, without a flutter between two speeds.
Vec2 wag_of(const PetPose& pose) {
    return Vec2{std::cos(pose.tail_phase), std::sin(pose.tail_phase)} * pose.tail_wag;
}

PetPose mixed_pose(const PetPose& a, const PetPose& b, const BlendWeights& w, float t) {
    const float all = smoothstep(t);
    PetPose pose = t < 0.5f ? a : b;
    for (Vec2 PetPose::*point : {&PetPose::hip, &PetPose::rear_paw_a, &PetPose::rear_paw_b}) {
        pose.*point = mix(a.*point, b.*point, w.rear);
    }
    for (Vec2 PetPose::*point : {&PetPose::chest, &PetPose::front_paw_a, &PetPose::front_paw_b}) {
        pose.*point = mix(a.*point, b.*point, w.front);
    }
    pose.head = mix(a.head, b.head, w.head);
    pose.facing = w.head < 0.5f ? a.facing : b.facing;

    const auto blend = [&](float weight, std::initializer_list<float PetPose::*> values) {
        for (float PetPose::*value : values) pose.*value = mix(a.*value, b.*value, weight);
    };
    blend(w.rear, {&PetPose::sit, &PetPose::tuck});
    blend(w.front, {&PetPose::head_angle, &PetPose::lie, &PetPose::groom});
    blend(w.head, {&PetPose::tilt, &PetPose::head_tilt, &PetPose::ear_back, &PetPose::ear_droop});
    blend(w.tail, {&PetPose::tail_lift, &PetPose::tail_curl, &PetPose::tail_rest, &PetPose::tail_scale});
    blend(all, {&PetPose::curl, &PetPose::belly_up, &PetPose::squash, &PetPose::body_scale, &PetPose::shake});

    const Vec2 wag = mix(wag_of(a), wag_of(b), w.tail);
    pose.tail_wag = length_of(wag);
    pose.tail_phase = std::atan2(wag.y, wag.x);
    return pose;
}

// Bends from one overlay to the next.
PetPose bent_pose(const PetAppearance& look, PetAction action, const Pet& pet, Vec2 feet, float scale) {
    const PetPose pose = solve_pet_pose(look, action, pet, pet.active_overlay(), feet, scale);
    if (pet.carried || !(pet.overlay_progress < 1)) return pose;
    return mix_poses(solve_pet_pose(look, action, pet, pet.overlay_from, feet, scale), pose, pet.overlay_progress);
}

}  // namespace

PetPose mix_poses(const PetPose& from, const PetPose& to, float t) {
    const float all = smoothstep(t);
    return mixed_pose(from, to, {all, all, all, all}, t);
}

PetPose blend_action_pose(const PetAppearance& look, const Pet& pet, Vec2 feet, float scale) {
    const PetPose to = bent_pose(look, pet.action, pet, feet, scale);
    if (pet.action == PetAction::Dangle || pet.carried || !(pet.blend_progress < 1) || pet.blend_from == pet.action) {
        return to;
    }
    const PetPose from = bent_pose(look, pet.blend_from, pet, feet, scale);
    const float t = clamp_to(pet.blend_progress, 0.0f, 1.0f);
    PetPose pose = mixed_pose(from, to, blend_weights(pet.blend_from, pet.action, t), t);

    const auto stands = [](const PetPose& one) {
        return one.kind != PetPoseKind::Digging && one.kind <= PetPoseKind::Squashed && one.belly_up < 0.2f;
    };
    if (stands(from) && stands(to)) {
        for (Vec2* paw : {&pose.rear_paw_a, &pose.rear_paw_b, &pose.front_paw_a, &pose.front_paw_b}) {
            paw->y = std::min(paw->y, feet.y);
        }
    }
    return pose;
}
