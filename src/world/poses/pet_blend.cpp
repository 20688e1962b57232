/*
 * Bends a companion's drawn pose smoothly when its action or its overlay changes.
 * blend_action_pose is the way in for a frame: it solves the old and the new stance through
 * bent_pose, which itself mixes two overlays while the overlay is changing, and then joins the
 * results with weights chosen for that pair of actions. mix_poses is the plain form, with one
 * weight for the whole body. Nothing here keeps state; the progress comes from the change records
 * of the Pet.
 */
#include "base/num.h"
#include "base/vectors.h"
#include "world/poses/pet_pose.h"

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
    // Gives a part its own window of t. This needs smoothstep to stay at 0 before the window and
    // at 1 after it: with begin 0.2 and length 0.65, the front rests until t = 0.2 and is done at
    // 0.85.
    const auto part = [t](float begin, float length) { return smoothstep((t - begin) / length); };
    const auto upright = [](PetAction action) { return action == Rest || action == Stand || action == Walk; };
    if (to == Attend && upright(from))
        return {part(0, 0.65f), part(0.2f, 0.65f), part(0.15f, 0.7f), part(0.45f, 0.55f)};
    if ((to == Attend && from == LieAwake) || (upright(to) && from == Attend)) {
        return {part(0.25f, 0.7f), part(0, 0.65f), part(0.15f, 0.65f), part(0.35f, 0.65f)};
    }
    if (to == LieAwake && from == Attend)
        return {part(0.25f, 0.65f), part(0, 0.7f), part(0.2f, 0.65f), part(0.35f, 0.65f)};
    if (from == Sleep && (to == Attend || to == LieAwake || to == Stretching || upright(to))) {
        return {part(0.3f, 0.7f), part(0.15f, 0.7f), part(0, 0.6f), part(0, 0.65f)};
    }
    if (to == Sleep && from == LieAwake)
        return {part(0, 0.75f), part(0, 0.75f), part(0.15f, 0.65f), part(0.35f, 0.65f)};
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
    // Fields that are not mixed below, such as kind, tongue_out, scratch_paw and tail_wag_speed,
    // come whole from the nearer pose and so switch at t = 0.5.
    PetPose pose = t < 0.5f ? a : b;
    for (Vec2 PetPose::*point : {&PetPose::hip, &PetPose::far_hind_paw, &PetPose::near_hind_paw}) {
        pose.*point = mix(a.*point, b.*point, w.rear);
    }
    for (Vec2 PetPose::*point : {&PetPose::chest, &PetPose::far_front_paw, &PetPose::near_front_paw}) {
        pose.*point = mix(a.*point, b.*point, w.front);
    }
    pose.head = mix(a.head, b.head, w.head);
    // A side has no halfway value, so it flips with the head. Waking from Sleep gives the head the
    // window 0 to 0.6, so it turns at t = 0.3.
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
PetPose bent_pose(const PetAppearance& look, const PetStance& stance, const Pet& pet, Vec2 feet, float scale) {
    // Each stance is solved with its own clock, so the pose being left keeps its own phase. The
    // copy leaves the Pet untouched.
    Pet posing = pet;
    posing.anim_clock = stance.clock;
    const auto solve = [&](const PoseOverlay& overlay) {
        return solve_pet_pose(look, stance.action, posing, overlay, feet, scale);
    };
    if (pet.carried) return solve(pet.active_overlay());
    return pet.overlay_change.shown(pet.active_overlay(), solve,
                                    [](const PetPose& from, const PetPose& to, const auto& change, const PoseOverlay&) {
                                        return mix_poses(from, to, change.progress);
                                    });
}

}  // namespace

PetPose mix_poses(const PetPose& from, const PetPose& to, float t) {
    const float all = smoothstep(t);
    return mixed_pose(from, to, {all, all, all, all}, t);
}

PetPose blend_action_pose(const PetAppearance& look, const Pet& pet, Vec2 feet, float scale) {
    const auto solve = [&](const PetStance& stance) { return bent_pose(look, stance, pet, feet, scale); };
    const PetStance now{pet.action, pet.anim_clock};
    // A pet that is carried or dangles takes its new pose at once, with no blend from the old
    // stance.
    if (pet.action == PetAction::Dangle || pet.carried) return solve(now);
    return pet.stance_change.shown(
        now, solve, [&](const PetPose& from, const PetPose& to, const auto& change, const PetStance& stance) {
            const BlendWeights weights = blend_weights(change.from.action, stance.action, change.progress);
            return mixed_pose(from, to, weights, change.progress);
        });
}
