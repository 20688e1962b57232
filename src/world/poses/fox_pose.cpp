/*
 * Builds the pose in which a fox is drawn, blending the old stance into the new one while its
 * state changes. Each stance is solved relative to the feet, the two are mixed with separate
 * timing for hind legs, front legs, head and tail, and the result is then mirrored and moved to
 * the fox's place. Reactions to the pointer come last, because they use the final facing. The head
 * frame is taken from this finished pose, so it follows the same blend and reactions.
 */
#include "world/poses/fox_pose.h"

#include "base/num.h"
#include "base/vectors.h"
#include "world/companions/fox.h"

#include <algorithm>
#include <cmath>
#include <initializer_list>

namespace {

// How far each part of the body has gone to its new pose.
struct BlendWeights {
    // 0 keeps the old pose and 1 shows the new one.
    float hind = 0;
    float front = 0;
    float head = 0;
    float tail = 0;
};

// Each window ends at or before t = 1, so the parts arrive together even though they set off at
// different times. Pairs of states without a case of their own move as one.
BlendWeights blend_weights(FoxState from, FoxState to, float t) {
    using enum FoxState;
    // The quotient is negative before the window and can exceed 1 after it, so this relies on
    // smoothstep holding its ends. With begin 0.4 and length 0.6, t = 0.7 gives 0.5, half way.
    const auto part = [t](float begin, float length) { return smoothstep((t - begin) / length); };
    const auto moves = [](FoxState state) { return state == Wander || state == Dash || state == Stalk; };
    if (to == Idle && moves(from)) return {part(0, 0.65f), part(0.15f, 0.7f), part(0.15f, 0.7f), part(0.4f, 0.6f)};
    if ((to == Idle && from == LieAwake) || (from == Idle && moves(to))) {
        return {part(0.22f, 0.73f), part(0, 0.68f), part(0.15f, 0.65f), part(0.3f, 0.7f)};
    }
    if (from == Sleep && (to == Idle || to == LieAwake || to == Wander || to == Dash || to == Stretch)) {
        return {part(0.3f, 0.7f), part(0.15f, 0.7f), part(0, 0.62f), part(0, 0.65f)};
    }
    if (from == Idle && to == LieAwake)
        return {part(0.25f, 0.67f), part(0, 0.72f), part(0.18f, 0.67f), part(0.15f, 0.7f)};
    if (from == LieAwake && to == Sleep)
        return {part(0, 0.75f), part(0, 0.75f), part(0.15f, 0.65f), part(0.35f, 0.65f)};
    if (from == LieAwake && to == Stretch)
        return {part(0.15f, 0.7f), part(0, 0.75f), part(0.1f, 0.7f), part(0.25f, 0.75f)};
    const float all = smoothstep(t);
    return {all, all, all, all};
}

// The sway of a tail as a point that turns: a mix of two sways again, without a flutter between two rates.
Vec2 sway_of(float amount, float phase) {
    return Vec2{std::cos(phase), std::sin(phase)} * amount;
}

// Inverse of sway_of. The phase comes back within -pi..pi, and a negative amount returns as a
// positive one half a turn away.
void sway_tail(FoxPose& pose, Vec2 sway) {
    pose.tail_sway = length_of(sway);
    pose.tail_phase = std::atan2(sway.y, sway.x);
}

bool heeds_pointer(FoxState state) {
    using enum FoxState;
    return state != Sleep && state != Leap && state != Dangle && state != Fall && state != Land && state != SlideOff;
}

// Expects a pose already placed in the world, since the offsets are signed by its facings.
// Strength fades in with petting, apart from the eyes, which switch at 0.35.
void enjoy_petting(FoxPose& pose, const Fox& fox) {
    const float much = clamp_to(fox.petting, 0.0f, 1.0f);
    // Written as a negation so that NaN also leaves the pose alone.
    if (!(much > 0.01f)) return;
    const float wave = std::sin(2.4f * fox.body_phase);
    pose.ear_lift += (0.5f - pose.ear_lift) * much;
    if (much > 0.35f) pose.happy_eyes = pose.blink = true;
    pose.blush = std::min(pose.blush + 0.35f * much, 1.3f);
    pose.head = pose.head + Vec2{(0.8f + 0.5f * wave) * pose.body_facing, -2.4f - 0.9f * wave} * much;
    pose.neck.y -= much;
    pose.head_tilt += pose.head_facing * much * (0.07f * wave - 0.22f);
    const float faster = pose.tail_phase + 0.9f * fox.body_phase;
    sway_tail(pose, mix(sway_of(pose.tail_sway, pose.tail_phase), sway_of(pose.tail_sway + 0.22f, faster), much));
}

}  // namespace

FoxPose blend_fox_pose(const FoxPose& from, const FoxPose& to, float t, FoxState from_state, FoxState to_state) {
    using P = FoxPose;
    const BlendWeights weights = blend_weights(from_state, to_state, t);
    // Members not mixed below, such as body_facing and the eye flags, jump from the old pose to
    // the new at half time.
    FoxPose pose = t < 0.5f ? from : to;
    const auto points = [&](float weight, std::initializer_list<Vec2 P::*> members) {
        for (Vec2 P::*member : members) pose.*member = mix(from.*member, to.*member, weight);
    };
    const auto values = [&](float weight, std::initializer_list<float P::*> members) {
        for (float P::*member : members) pose.*member = from.*member + (to.*member - from.*member) * weight;
    };
    points(weights.hind, {&P::far_hind_paw, &P::near_hind_paw, &P::hip});
    values(weights.hind, {&P::tuck_hind, &P::crouch});
    points(weights.front, {&P::far_front_paw, &P::near_front_paw, &P::shoulder, &P::neck});
    values(weights.front, {&P::trunk_pitch, &P::tuck_front, &P::front_straighten, &P::front_lift});
    points(weights.head, {&P::head});
    values(weights.head, {&P::head_tilt, &P::head_turn, &P::ear_lift});
    // A side can't be mixed without passing through 0, so it flips when the head is half way. On
    // waking from Sleep to Idle that is at t = 0.31, before the other switches.
    pose.head_facing = weights.head < 0.5f ? from.head_facing : to.head_facing;
    values(weights.tail, {&P::tail_angle, &P::tail_curl, &P::tail_wrap, &P::tail_thickness});
    sway_tail(pose, mix(sway_of(from.tail_sway, from.tail_phase), sway_of(to.tail_sway, to.tail_phase), weights.tail));
    values(smoothstep(t), {&P::fold, &P::curl, &P::belly_up, &P::shiver, &P::body_size, &P::hip_radius,
                           &P::shoulder_radius, &P::chest_rx, &P::chest_ry, &P::chest_dx, &P::chest_dy, &P::chest_angle,
                           &P::chest_alpha, &P::shadow_half_width, &P::blush});
    // Mixing can carry a paw too low, so the limit is applied afterwards, while y is still
    // relative to the feet.
    for (Vec2 P::*paw : {&P::far_hind_paw, &P::near_hind_paw, &P::far_front_paw, &P::near_front_paw}) {
        pose.*paw = above(pose.*paw, -1.4f);
    }
    return pose;
}

// Expects a pose relative to the feet, and must be applied once. With facing -1 and feet at x =
// 100, a point at x = 5 lands at 95.
FoxPose placed_fox_pose(FoxPose pose, Vec2 feet, float facing) {
    for (Vec2 FoxPose::*point :
         {&FoxPose::far_hind_paw, &FoxPose::near_hind_paw, &FoxPose::hip, &FoxPose::far_front_paw,
          &FoxPose::near_front_paw, &FoxPose::shoulder, &FoxPose::neck, &FoxPose::head}) {
        pose.*point = feet + Vec2{(pose.*point).x * facing, (pose.*point).y};
    }
    pose.body_facing *= facing;
    pose.head_facing *= facing;
    pose.head_tilt *= facing;
    return pose;
}

FoxPose build_fox_pose(const Fox& fox, float ground_y) {
    const auto solve = [&](const FoxStance& stance) {
        // A copy lets an earlier stance be solved with the fox's present values for everything the
        // stance doesn't hold.
        Fox posing = fox;
        posing.state = stance.state;
        posing.state_clock = stance.clock;
        posing.leg_phase = stance.leg_phase;
        posing.vy = stance.vy;
        posing.turn = stance.turn;
        return solve_fox_pose(posing);
    };
    FoxPose pose = fox.stance_change.shown(
        fox.stance(), solve, [](const FoxPose& from, const FoxPose& to, const auto& change, const FoxStance& stance) {
            return blend_fox_pose(from, to, change.progress, change.from.state, stance.state);
        });
    pose = placed_fox_pose(pose, {fox.x, fox.feet_y(ground_y)}, fox.facing);
    if (heeds_pointer(fox.state)) {
        // Goes before petting, which pulls the ears towards 0.5 and at full strength overrides
        // this.
        if (fox.attention > 0.01f) pose.ear_lift -= 0.24f * fox.attention;
        enjoy_petting(pose, fox);
    }
    return pose;
}

FoxHeadFrame fox_head_of(const FoxPose& pose) {
    return {.x = pose.head.x,
            .y = pose.head.y,
            .neck_x = pose.neck.x,
            .neck_y = pose.neck.y,
            .facing = pose.head_facing,
            .body_facing = pose.body_facing,
            .tilt = pose.head_tilt,
            .turn = pose.head_turn};
}

FoxHeadFrame fox_head_frame(const Fox& fox, float ground_y, float scale) {
    FoxHeadFrame head = fox_head_of(build_fox_pose(fox, ground_y));
    // Only positions scale; facings, tilt and turn don't depend on size.
    for (float FoxHeadFrame::*length :
         {&FoxHeadFrame::x, &FoxHeadFrame::y, &FoxHeadFrame::neck_x, &FoxHeadFrame::neck_y}) {
        head.*length *= scale;
    }
    return head;
}
