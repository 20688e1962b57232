/*
 * Turns the yeti's mode, phase and timers into the joints, tilts and face of one pose.
 * shown_yeti_pose is the outermost step: it calls yeti_pose, which picks a builder by mode and
 * mirrors the result if he faces left, and then blends with prev_pose while a change is under way.
 * Builders take positive x as forward, the ground as y 0 and up as negative. A builder has to
 * place a joint before it calls a helper that reads it. The yeti himself is not changed.
 */
#include "world/poses/yeti_pose.h"

#include "base/num.h"
#include "base/vectors.h"

#include <algorithm>
#include <cmath>

namespace {

using enum YetiFace;

// One foot within its step: it swings forward, then carries him.
struct Step {
    float lift;  // negative = up
    float stride;
    float bend;    // of the foot
    float raised;  // 0..1
};

Step step_at(float phase, float height, float reach) {
    float turn = std::fmod(phase, two_pi);
    if (turn < 0) turn += two_pi;
    if (turn >= pi) return {0, reach - 2 * reach * (turn - pi) / pi, 0, 0};
    // pow gives NaN for a negative base with this exponent, so the sine must not slip below zero.
    const float bend = std::max(std::sin(turn), 0.0f);
    const float raised = std::pow(bend, 0.82f);
    return {-height * raised, 2 * reach * smoothstep(turn / pi) - reach, bend, raised};
}

struct Gait {
    float height;
    float reach;
    float hip;           // from the pelvis
    float lead_foot;     // ahead of it
    float trail_foot;    // behind it
    float knee_forward;  // of a lifted lead leg
    float tilt;          // of a lifted foot
};
constexpr Gait walk{5.4f, 4.4f, 6, 7.6f, 5.2f, 0.8f, 0.28f};
constexpr Gait run{6.8f, 5.6f, 5.8f, 7, 6.8f, 1, 0.34f};

// A short round knee: it takes only a part of the bend that two bones would need.
void place_knee(YetiPose& pose, YetiJoint hip, const Step& step, float forward) {
    const Vec2 root = pose.joints[hip];
    const Vec2 foot = pose.joints[hip + 2];
    const Vec2 ankle{foot.x, foot.y - 1.5f};
    const float middle = (root.x + foot.x) / 2;
    const float bent = middle_joint(root, ankle, yeti_leg, yeti_leg, -1).x;
    // With the middle at 2 and the bent knee at 7, the knee goes to 2 + 0.42 * 5 = 4.1 before
    // forward is added. A quarter of the lift takes it up with the foot.
    pose.joints[hip + 1] = {middle + 0.42f * (bent - middle) + forward, (root.y + ankle.y) / 2 + 0.25f * step.lift};
}

void stride(YetiPose& pose, const Gait& gait, float phase) {
    // Half a turn apart, so one foot swings while the other stands. The pelvis must be set by now,
    // and the knees come last because place_knee reads hip and foot.
    const Step lead = step_at(phase + pi, gait.height, gait.reach);
    const Step trail = step_at(phase, gait.height, gait.reach);
    const Vec2 pelvis = pose.joints[Pelvis];
    pose.joints[LeadHip] = pelvis + Vec2{gait.hip, -0.4f};
    pose.joints[LeadFoot] = {pelvis.x + lead.stride + gait.lead_foot + 1.2f * lead.raised, lead.lift};
    pose.joints[TrailHip] = pelvis + Vec2{-gait.hip, 0.5f};
    pose.joints[TrailFoot] = {pelvis.x + trail.stride - gait.trail_foot - trail.raised, trail.lift};
    place_knee(pose, LeadHip, lead, gait.knee_forward * lead.raised);
    place_knee(pose, TrailHip, trail, -(1.2f + trail.raised));
    pose.lead_foot_tilt = -gait.tilt * lead.bend;
    pose.trail_foot_tilt = -gait.tilt * trail.bend;
}

YetiFace blinking(const Yeti& yeti, YetiFace otherwise) {
    return yeti.blink > 0 ? Hurt : otherwise;
}

YetiPose walking_pose(const Yeti& yeti) {
    const float p = yeti.phase;
    const float sway = std::sin(p);
    // Two dips in each turn: the body is lowest at 0 and pi, when one foot lands and the other
    // leaves, and highest in between, when a foot is at the top of its swing.
    const float bob = std::cos(2 * p);
    const float swing = std::cos(p);
    const float crouch = 2.4f * clamp_to(yeti.sag, 0, 1);
    const Vec2 pelvis{0.72f * sway, -21.5f + 2 * bob + 0.65f * crouch};
    const Vec2 chest{1.52f * sway - 0.4f, -42 + 1.64f * bob + 0.42f * crouch};

    YetiPose pose;
    auto& at = pose.joints;
    at[Pelvis] = pelvis;
    at[Belly] = {1.04f * sway + 1.2f, -29.2f + 1.8f * bob + 0.55f * crouch};
    at[Chest] = chest;
    at[Neck] = chest + Vec2{0.9f, -0.5f};
    at[Head] = {1.1f + 1.52f * sway + 0.35f * std::sin(2 * p),
                chest.y - 11 - 0.7f * bob + 0.35f * clamp_to(yeti.head_sink, 0, 4)};
    at[LeadShoulder] = chest + Vec2{10.2f, 1.4f};
    at[LeadHand] = {chest.x + 12.4f - 4.2f * swing, pelvis.y - 0.5f - 1.4f * std::fabs(swing)};
    at[TrailShoulder] = chest + Vec2{-10.6f, 2.2f};
    at[TrailHand] = {chest.x + 3.4f * swing - 11.4f, pelvis.y - 0.2f - 1.4f * std::fabs(swing)};
    // Two bones of 9.9 reach 0.985 * 19.8 = 19.5, and mid-step the lead hand is about 18.7 from
    // its shoulder, so the arms hang almost straight.
    constexpr float hanging_arm = 9.9f;
    bend_limb(pose, LeadShoulder, hanging_arm, 1);
    bend_limb(pose, TrailShoulder, hanging_arm, 1);
    stride(pose, walk, p);
    pose.head_tilt = -0.055f * sway - 0.02f;
    pose.body_lean = 0.08f * sway + 0.04f;
    pose.scarf_trail = 16;
    pose.anim_phase = 1.3f * p;
    pose.mouth_open = yeti.mouth_open;
    pose.expression = blinking(yeti, Calm);
    return pose;
}

YetiPose running_pose(const Yeti& yeti, YetiFace face) {
    const float p = yeti.phase;
    const float sway = std::sin(p);
    const float bob = std::cos(2 * p);
    const Vec2 chest{4.2f + 1.36f * sway, -41 + 2.04f * bob};
    // The arms swing between two places, lower on the way.
    const float back = smoothstep(0.5f + 0.5f * std::cos(p));
    // 0 at both ends and 1 halfway. Measured from the chest, the lead hand goes from -3.5 to 10.5
    // but passes through -3.5 + 7 + 8.5 = 12, lower than either end.
    const float arc = 1 - (2 * back - 1) * (2 * back - 1);

    YetiPose pose;
    auto& at = pose.joints;
    at[Pelvis] = {-1.5f + 0.56f * sway, -20.6f + 2.4f * bob};
    at[Belly] = {1.8f + 0.96f * sway, -28.6f + 2.208f * bob};
    at[Chest] = chest;
    at[Neck] = chest + Vec2{1.4f, -0.5f};
    at[Head] = {chest.x + 2.4f, -51.6f + 1.32f * bob};
    at[LeadShoulder] = chest + Vec2{8.6f, 1.2f};
    // Elbows and hands are both written out, with no bend_limb after them, so they have to be
    // tuned together. As the lead arm goes back, the trail arm comes forward.
    at[LeadElbow] = chest + Vec2{10.8f - back * (31.5f + 0.8f * sway), 11.5f + 5 * back + 3.5f * arc};
    at[LeadHand] = chest + Vec2{15.8f - back * (43 + 0.8f * sway), -3.5f + 14 * back + 8.5f * arc};
    at[TrailShoulder] = chest + Vec2{-9.8f, 2};
    at[TrailElbow] = chest + Vec2{-18.3f + 4 * back, 12 - 0.8f * back + 3.5f * arc};
    at[TrailHand] = chest + Vec2{-21.3f + 17.9f * back, 4.5f - 4.3f * back + 8.5f * arc};
    stride(pose, run, p);
    pose.head_tilt = 0.06f - 0.05f * sway;
    pose.body_lean = 0.175f + 0.04f * sway;
    pose.body_scale = 1.02f;
    pose.scarf_trail = 22;
    pose.anim_phase = 1.5f * p;
    pose.mouth_open = yeti.mouth_open;
    pose.expression = blinking(yeti, face);
    return pose;
}

// Sits back on his heels, juggles or warms his hands.
YetiPose squatting_pose(const Yeti& yeti, bool juggles) {
    const float p = yeti.phase;
    const float breath = std::sin(0.45f * p);
    const float beat = std::sin(0.85f * p);
    const float swing = std::cos(0.85f * p);
    // Lowers the pelvis but raises belly, chest and head, so he stretches with each bounce.
    const float bounce = juggles ? 1.6f * std::fabs(std::sin(1.7f * p)) : 0.0f;
    const Vec2 chest{juggles ? -0.8f - 1.2f * swing : -0.8f, -35.5f + 0.8f * breath - 0.7f * bounce};

    YetiPose pose;
    auto& at = pose.joints;
    at[Pelvis] = {-3.5f, -12 + 0.25f * bounce};
    at[Belly] = {1.2f, -20.5f + 0.36f * breath - 0.35f * bounce};
    at[Chest] = chest;
    at[Neck] = chest + Vec2{1, -0.5f};
    at[Head] = chest + Vec2{1.6f, -11.2f - 0.3f * bounce};
    at[LeadShoulder] = chest + Vec2{8.6f, 1.2f};
    at[TrailShoulder] = chest + Vec2{-8.2f, 2.2f};
    if (juggles) {
        // Sine for height and cosine for width send each hand round an oval. The heights are
        // opposite: at beat 1 the lead hand is down at -21.5 and the trail hand up at -25.5.
        at[LeadHand] = {22 + 4 * swing, -28 + 6.5f * beat};
        at[TrailHand] = {4 * swing - 12, -19 - 6.5f * beat};
    } else {
        at[LeadHand] = {23.5f, -24.5f + 1.4f * std::sin(1.15f * p)};
        at[TrailHand] = {19.5f, -21 + 1.4f * std::sin(1.15f * p + 1.1f)};
    }
    at[LeadHip] = {1, -12.5f + 0.25f * bounce};
    at[LeadFoot] = {14.8f, 0};
    at[TrailHip] = {-7, -11.2f + 0.25f * bounce};
    at[TrailFoot] = {10.8f, 0};
    bend_limb(pose, LeadShoulder, yeti_arm, 1);
    bend_limb(pose, TrailShoulder, yeti_arm, 1);
    // The ankles lie 1 behind the feet at 14.8 and 10.8, which bend_knees does not do; move them
    // along when the feet move.
    at[LeadKnee] = middle_joint(at[LeadHip], {13.8f, -1.5f}, yeti_leg, yeti_leg, -1);
    at[TrailKnee] = middle_joint(at[TrailHip], {9.8f, -1.5f}, yeti_leg, yeti_leg, -1);

    pose.lead_foot_tilt = -0.35f;
    pose.trail_foot_tilt = -0.32f;
    pose.scarf_trail = 10.5f;
    pose.stance = YetiStance::Wide;
    if (juggles) {
        pose.head_tilt = 0.12f * swing - 0.24f;
        pose.body_lean = 0.07f * swing + 0.04f;
        pose.body_scale = 1.05f + 0.04f * std::fabs(beat);
        pose.mouth_open = std::max(yeti.mouth_open, 0.34f + 0.22f * std::fabs(beat));
        pose.anim_phase = 0.85f * p;
        pose.juggling = true;
        pose.expression = blinking(yeti, std::fabs(beat) > 0.84f ? Laughing : Calm);
    } else {
        pose.head_tilt = pose.body_lean = 0.06f;
        pose.body_scale = 1.05f;
        pose.mouth_open = std::max(yeti.mouth_open, 0.12f);
        pose.anim_phase = 0.4f * p;
        pose.lead_hand_grips = pose.trail_hand_grips = true;
        pose.expression = blinking(yeti, breath > 0.55f ? Laughing : Calm);
    }
    return pose;
}

YetiPose warming_pose(const Yeti& yeti) {
    // Close to either end one pose is enough. In between both are built and mixed, with warm as
    // the share of the squat.
    if (yeti.warm <= 0.02f) return walking_pose(yeti);
    if (yeti.warm >= 0.98f) return squatting_pose(yeti, false);
    return blend_yeti_pose(walking_pose(yeti), squatting_pose(yeti, false), yeti.warm);
}

// Sneaks along with a snowball in his hands; standing he lifts it to his head.
YetiPose sneaking_pose(const Yeti& yeti) {
    const float p = yeti.phase;
    const bool moving = std::fabs(yeti.vx) > 10;
    const float bob = moving ? std::fabs(std::sin(2 * p)) : 0.0f;
    const float swing = moving ? 0.8f * std::cos(p) : 0.0f;
    const float lift = clamp_to(yeti.windup_time / 0.55f, 0, 1);
    const bool lifts = !moving && lift > 0.05f;
    // Moving, he takes small steps, 1.1 high. Standing, the trail foot stays 1 above the ground,
    // to go with the raised heel set below.
    const Step lead = moving ? step_at(p + pi, 1.1f, 2) : Step{0, 1, 0, 0};
    const Step trail = moving ? step_at(p, 1.1f, 2) : Step{-1, -1, 0, 0};
    const float pelvis = bob - 17.6f;
    const float chest = bob - 35.2f;

    YetiPose pose;
    auto& at = pose.joints;
    at[Pelvis] = {-1.2f, pelvis};
    at[Belly] = {1.2f, bob - 24.2f};
    at[Chest] = {2.4f, chest};
    at[Neck] = {3.5f, chest - 0.5f};
    at[Head] = {5, chest - 10.2f};
    at[LeadShoulder] = {11, chest + 1.2f};
    at[LeadElbow] = {14.8f, chest + 9.2f};
    at[LeadHand] = {16.8f, chest + 5.2f + swing};
    at[TrailShoulder] = {-6, chest + 2};
    at[TrailElbow] = {-6.6f, chest + 9.2f};
    at[TrailHand] = {1, chest + 5.6f - swing};
    if (lifts) {
        at[TrailHand] = {2.6f - 6.5f * lift, chest + 5.6f - 10.5f * lift};
        // Worked out from the hand's new place, so it must follow that line. The mix starts at the
        // carrying elbow: at lift 0.05 smoothstep gives under 0.01, so the elbow does not snap.
        const Vec2 bent = middle_joint(at[TrailShoulder], at[TrailHand], yeti_arm, yeti_arm, 1);
        at[TrailElbow] = mix(at[TrailElbow], bent, smoothstep(lift));
    }
    at[LeadHip] = {5, pelvis - 0.3f};
    at[LeadKnee] = {9, -10 + 0.4f * lead.lift};
    at[LeadFoot] = {lead.stride + 6.6f, lead.lift};
    at[TrailHip] = {-7.4f, pelvis + 0.5f};
    at[TrailKnee] = {-11.2f, -10 + 0.4f * trail.lift};
    at[TrailFoot] = {trail.stride - 9.6f, trail.lift};

    // The heel of the foot that stays behind comes off the ground.
    const bool lead_tilts = moving && lead.lift < -0.15f;
    (lead_tilts ? pose.lead_foot_tilt : pose.trail_foot_tilt) = 0.58f;
    pose.head_tilt = -0.06f;
    pose.body_lean = 0.22f;
    pose.body_scale = 0.98f;
    pose.scarf_trail = 9;
    pose.anim_phase = p;
    pose.hand_reach = lifts ? 1 - lift : 1.0f;
    pose.expression = blinking(yeti, Calm);
    pose.holds_snowball = !moving || yeti.windup_time > 0.05f;
    pose.smug = true;
    return pose;
}

// Hit: he sways, and his arms look for a hold.
YetiPose reeling_pose(const Yeti& yeti) {
    // hit_cooldown is the clock here: turn stays 0 until it falls below 1.65 and is about 10.7
    // when it reaches 0, some 1.7 sways.
    const float turn = 6.5f * std::max(1.65f - yeti.hit_cooldown, 0.0f);
    const float sway = std::sin(turn);
    const float swing = std::cos(turn);
    const float bob = std::cos(2 * turn);
    const float jolt = std::fabs(std::sin(2 * turn));
    // Split by sign, so only the foot on the side he leans to steps out and lifts: at sway 1 the
    // lead foot goes to 9.5, -3.5 and the trail foot stays put.
    const float right = std::max(sway, 0.0f);
    const float left = std::max(-sway, 0.0f);
    const Vec2 chest{7.14f * sway, -41.6f + 2.2f * bob};

    YetiPose pose;
    auto& at = pose.joints;
    // The share of sway grows with height, from 2.72 here to 9.724 at the head, so he tips like a
    // pole.
    at[Pelvis] = {2.72f * sway, -21 + 1.1f * bob};
    at[Belly] = {1 + 4.896f * sway, -28.8f + 1.54f * bob};
    at[Chest] = chest;
    stand_upright(pose, 0);
    at[Neck] = {0.8f + 8.16f * sway, chest.y - 0.5f};
    at[Head] = {1.6f + 9.724f * sway, -52.6f - 1.2f * jolt + 2.2f * bob};
    at[LeadHand] = chest + Vec2{23.2f + 4 * swing, -7 - 7 * sway};
    at[TrailHand] = chest + Vec2{-20.8f + 5 * swing, -10 + 7 * sway};
    at[LeadFoot] = {7.5f + 2 * right, -3.5f * right};
    at[TrailFoot] = {-7 - 2 * left, -3.5f * left};
    bend_limb(pose, LeadShoulder, yeti_arm, 1);
    bend_limb(pose, TrailShoulder, yeti_arm, -1);
    bend_knees(pose);
    pose.head_tilt = 0.3f * sway + 0.06f * bob;
    pose.body_lean = 0.22f * sway;
    pose.body_scale = 1 + 0.05f * jolt;
    pose.lead_foot_tilt = 0.25f * right;
    pose.trail_foot_tilt = -0.25f * left;
    pose.scarf_trail = 16;
    pose.anim_phase = turn;
    pose.mouth_open = 0.95f;
    pose.expression = Dizzy;
    pose.lead_hand_grips = pose.trail_hand_grips = true;
    return pose;
}

YetiPose winding_up_pose(const Yeti& yeti) {
    const float way = smoothstep(yeti.windup_time / 1.15f);
    YetiPose pose;
    auto& at = pose.joints;
    at[Pelvis] = {-1.5f - 1.5f * way, -20.8f};
    at[Belly] = {0.5f - 1.5f * way, -28.6f};
    at[Chest] = {-1 - 4.5f * way, -41.8f};
    stand_upright(pose, 0.6f);
    at[TrailHip].y = at[Pelvis].y + 0.5f;
    at[Head] = at[Chest] + Vec2{1.5f, -11};
    at[LeadHand] = {17.2f + 4 * way, -37.8f - 5 * way};
    // The throwing hand goes from -13.8, -41.8 back and up to -30.8, -57.8. The ball is held once
    // way passes 0.15, at a windup_time of about 0.28.
    at[TrailHand] = {-13.8f - 17 * way, -41.8f - 16 * way};
    at[LeadFoot] = {7.5f + 3 * way, -2.5f * way};
    at[TrailFoot] = {-7 - 1.5f * way, 0};
    bend_limb(pose, LeadShoulder, yeti_arm, 1);
    bend_limb(pose, TrailShoulder, yeti_arm, -1);
    bend_knees(pose);
    pose.head_tilt = -0.1f * way;
    pose.body_lean = -0.22f * way;
    pose.lead_foot_tilt = -0.22f * way;
    pose.scarf_trail = 13;
    pose.mouth_open = 0.25f * way;
    pose.holds_snowball = way > 0.15f;
    pose.lead_hand_grips = pose.trail_hand_grips = true;
    return pose;
}

YetiPose throwing_pose(const Yeti& yeti) {
    // Grows as throw_pause falls: 0 at 0.42 and 1 from 0.252 down, where 2.5 * (1 - 0.6) = 1. The
    // arm comes down in the first two fifths, and the rest holds the end of the throw.
    const float way = smoothstep(2.5f * clamp_to(1 - yeti.throw_pause / 0.42f, 0, 1));
    YetiPose pose;
    auto& at = pose.joints;
    at[Pelvis] = {2 + 4.5f * way, -20.2f};
    at[Belly] = {4.5f + 5 * way, -28};
    at[Chest] = {6 + 6 * way, -40.2f};
    stand_upright(pose, 1.4f);
    at[LeadShoulder] = at[Chest] + Vec2{8, 1};
    at[TrailHip].y = at[Pelvis].y + 0.5f;
    at[Head] = at[Chest] + Vec2{2.8f, -10.8f};
    at[LeadHand] = {2.5f + 0.5f * way, -28.2f};
    at[TrailHand] = {2 + 20 * way, -52 + 32.5f * way};
    at[LeadFoot] = {11.5f, 0};
    at[TrailFoot] = {-11.5f, -1.8f};
    bend_limb(pose, LeadShoulder, yeti_arm, 1);
    bend_limb(pose, TrailShoulder, yeti_arm, 1);
    bend_knees(pose);
    pose.head_tilt = 0.12f;
    pose.body_lean = 0.2f + 0.1f * way;
    pose.trail_foot_tilt = 0.42f;
    pose.scarf_trail = 20;
    pose.mouth_open = 0.55f;
    pose.lead_hand_grips = true;
    return pose;
}

YetiPose snowball_pose(const Yeti& yeti) {
    // While throw_pause is above 0 the throw is shown, whatever windup_time says. Phase and face
    // are set here for both, since neither builder sets them.
    YetiPose pose = yeti.throw_pause > 0 ? throwing_pose(yeti) : winding_up_pose(yeti);
    pose.anim_phase = yeti.phase;
    pose.expression = Bold;
    return pose;
}

// There is no default case, so the compiler can warn when a mode is added without a pose. A value
// that matches no case gets a default pose.
YetiPose pose_to_the_right(const Yeti& yeti) {
    switch (yeti.mode) {
        case YetiMode::Stroll:
        case YetiMode::Leave:
            return walking_pose(yeti);
        case YetiMode::Approach:
            return sneaking_pose(yeti);
        case YetiMode::Dash:
            return running_pose(yeti, Wide);
        case YetiMode::Knocked:
            return reeling_pose(yeti);
        case YetiMode::Chase:
            return running_pose(yeti, Bold);
        case YetiMode::SnowballPlay:
            return snowball_pose(yeti);
        case YetiMode::WarmAtCampfire:
            return warming_pose(yeti);
        case YetiMode::Laugh:
            return laughing_pose(yeti);
        case YetiMode::SnowAngel:
            return snow_angel_pose(yeti);
        case YetiMode::Juggle:
            return squatting_pose(yeti, true);
        case YetiMode::Wave:
            return waving_pose(yeti);
        case YetiMode::Rest:
            return resting_pose(yeti);
        case YetiMode::Tumble:
            return tumbling_pose(yeti);
    }
    return {};
}

}  // namespace

// Finds the elbow or knee between two bones by the law of cosines. With bones of 10 and an end 12
// away, forward is 144 / 24 = 6 and aside sqrt(100 - 36) = 8. On a limb pointing down, side 1 puts
// the joint towards negative x and -1 towards positive x, which is why knees pass -1.
Vec2 middle_joint(Vec2 root, Vec2 end, float upper, float lower, float side) {
    // Stopping at 0.985 leaves a slight bend in a stretched limb. An end further off is not pulled
    // in: only the joint is returned, worked out as if the end were within reach.
    const float farthest = 0.985f * (upper + lower);
    const float nearest = std::min(std::fabs(upper - lower) + 0.5f, farthest);
    const Vec2 way = end - root;
    const float distance = length_of(way);
    const float reach = std::min(std::max(farthest, 0.05f), std::max(nearest, distance));
    // If root and end coincide there is no direction, so the limb is taken to point down instead
    // of dividing by zero.
    const Vec2 along = distance > 0.0001f ? way * (1 / distance) : Vec2{0, 1};
    const float forward = (reach * reach + upper * upper - lower * lower) / (2 * reach);
    const float aside = side * std::sqrt(std::max(upper * upper - forward * forward, 0.0f));
    return root + along * forward + Vec2{-along.y, along.x} * aside;
}

// Counts on YetiJoint listing each limb as root, middle, end. Both ends must be set; whatever
// stood in the middle is overwritten.
void bend_limb(YetiPose& pose, YetiJoint root, float bone, float side) {
    pose.joints[root + 1] = middle_joint(pose.joints[root], pose.joints[root + 2], bone, bone, side);
}

void bend_knees(YetiPose& pose) {
    for (const YetiJoint hip : {LeadHip, TrailHip}) {
        const Vec2 foot = pose.joints[hip + 2];
        pose.joints[hip + 1] = middle_joint(pose.joints[hip], {foot.x, foot.y - 1.5f}, yeti_leg, yeti_leg, -1);
    }
}

// Needs Chest and Pelvis. Call it before adjusting the neck, a shoulder or a hip, since it
// overwrites them, and before bending limbs, which start from them. Belly, head, hands and feet
// are left to the caller.
void stand_upright(YetiPose& pose, float neck) {
    const Vec2 chest = pose.joints[Chest];
    const Vec2 pelvis = pose.joints[Pelvis];
    pose.joints[Neck] = chest + Vec2{neck, -0.5f};
    pose.joints[LeadShoulder] = chest + Vec2{8.2f, 1};
    pose.joints[TrailShoulder] = chest + Vec2{-7.8f, 2};
    pose.joints[LeadHip] = pelvis + Vec2{4.2f, -0.5f};
    pose.joints[TrailHip] = pelvis + Vec2{-3.8f, 0.6f};
}

YetiPose yeti_pose(const Yeti& yeti) {
    YetiPose pose = pose_to_the_right(yeti);
    if (yeti.facing >= 0) return pose;
    for (Vec2& joint : pose.joints) joint.x = -joint.x;
    // These four angles have a direction, so they flip along with x. A new one in YetiPose has to
    // join the list, or it would tilt the wrong way when he faces left.
    for (float* angle : {&pose.head_tilt, &pose.body_lean, &pose.lead_foot_tilt, &pose.trail_foot_tilt}) {
        *angle = -*angle;
    }
    pose.facing = -1;
    return pose;
}

YetiPose shown_yeti_pose(const Yeti& yeti) {
    const YetiPose now = yeti_pose(yeti);
    // pose_blend is the share of the new pose. Near 1, or with no earlier pose, the new one is
    // shown as it is; prev_pose is tested before it is read.
    return yeti.pose_blend >= 0.999f || !yeti.prev_pose ? now : blend_yeti_pose(*yeti.prev_pose, now, yeti.pose_blend);
}
