/*
 * Turns the fox's state, clocks, turn and speed into a set of joint positions, radii and face
 * flags, and leaves the fox itself unchanged. solve_fox_pose lets pose_at_origin choose a builder
 * for the state, and in_time then sets the phase of the tail from body_phase. Stretch and Dig are
 * mixed from two poses, so there each half gets its tail phase before the mix. The builders for
 * moving and sitting start from a base pose and adjust it in a fixed order; others fill in one
 * table driven by leg_phase, body_phase or state_clock. y grows downward, so a more negative y is
 * higher, and x grows toward the nose.
 */
#include "base/num.h"
#include "base/vectors.h"
#include "world/companions/fox.h"
#include "world/poses/fox_pose.h"

#include <algorithm>
#include <cmath>

// How the fox looks in each of its states: facing right, from the middle of its feet.

namespace {

// Negative because up is negative. Lifts are subtracted from it, so a lift of 5 puts a paw at
// -6.4.
constexpr float sole = -1.4f;  // height of a paw on the ground

// clang-format off

// Gaits.

// A paw swings forward in the air and back on the ground.
Vec2 stepping_paw(float x, float stride, float lift, float phase) {
    // As phase grows, the cosine moves the paw forward just while the sine is negative, and that
    // is when the lift applies. Clipping at 0 keeps the paw flat on the way back. With x -8.2,
    // stride 6.2 and lift 5, the paw is at (-8.2, -6.4) for phase 3 pi / 2 and at (-8.2, -1.4) for
    // pi / 2.
    return {x + stride * std::cos(phase), sole - lift * std::max(-std::sin(phase), 0.0f)};
}

// Draws head and neck back over the shoulder in proportion to the turn. It moves the pose it is
// given, so it belongs after the base pose is complete. It leaves head_facing alone; the callers
// flip that themselves at a turn of 0.5.
void look_back(FoxPose& pose, float turn, float shoulder_shift, float head_ahead) {
    const float t = clamp_to(turn, 0.0f, 1.0f);
    // The shoulder goes first, since the targets of head and neck are measured from its new place.
    // For a walk at full turn it goes from 7.4 to 6.0, which puts the head at 6.4 and the neck at
    // 6.2.
    pose.shoulder.x -= shoulder_shift * t;
    pose.head.x += (pose.shoulder.x + head_ahead - pose.head.x) * t;
    pose.neck.x += (pose.shoulder.x + 0.2f - pose.neck.x) * t;
    pose.head.y += 0.8f * t;
    pose.head_turn = t;
}

// Diagonal legs go together: the far hind and near front paws share a phase, and the other two are
// half a cycle behind.
FoxPose walk(const Fox& fox) {
    const float phase = fox.leg_phase;
    // The absolute value of a sine at double speed gives four rises of up to 1.8 px in one leg
    // cycle. Hip, shoulder, neck and head all subtract it, so the trunk rises as one piece.
    const float bob = 1.8f * std::fabs(std::sin(2.0f * phase));
    // Fields that are left out keep their defaults from FoxPose, here the radii, chest and tail.
    // Designated initializers must stand in the order in which the struct declares its fields.
    return {
        .far_hind_paw = stepping_paw(-8.2f, 6.2f, 5.0f, phase),
        .near_hind_paw = stepping_paw(-8.2f, 6.2f, 5.0f, phase + pi), .hip = {-8.6f, -19.2f - bob},
        .far_front_paw = stepping_paw(7.4f, 6.4f, 5.4f, phase + pi),
        .near_front_paw = stepping_paw(7.4f, 6.4f, 5.4f, phase), .shoulder = {7.4f, -21.0f - bob},
        .neck = {7.2f, -24.0f - bob}, .head = {11.4f, -31.0f + 1.1f * std::cos(2.0f * phase) - bob},
        .head_tilt = fox.head_tilt + 0.04f,
    };
}

// A bound: the hind legs push together, the front legs catch the body.
FoxPose run(const Fox& fox, bool fleeing) {
    // In radians of leg phase. It keeps the two hind paws, and likewise the two front paws, from
    // covering each other exactly.
    constexpr float ahead = 0.35f;  // of the far legs
    const float phase = fox.leg_phase;
    // Rocks the trunk: at 1 the hip is 2.5 px lower and 1.4 px further forward, while the shoulder
    // is 2.5 px higher and 1.5 px further back. At -1 all of this is reversed.
    const float stretch = std::cos(phase);
    // The body rises up to 4.5 px while the hind paws push back on the ground and the front paws
    // swing forward. The floor of -0.2 limits the sinking in the other half of the cycle to 0.9
    // px.
    const float flight = 4.5f * std::max(std::sin(phase), -0.2f);
    // In flight hip, shoulder and head run 2 px lower, and the neck 1.7 px.
    const float low = fleeing ? 2.0f : 0.0f;
    const float neck = fleeing ? 0.8f : 0.0f;
    return {
        .far_hind_paw = stepping_paw(-8.6f, 9.0f, 8.0f, phase + ahead),
        .near_hind_paw = stepping_paw(-8.6f, 9.0f, 8.0f, phase),
        .hip = {-8.6f + 1.4f * stretch, -20.7f + 2.5f * stretch - flight + low},
        .far_front_paw = stepping_paw(7.8f, 9.2f, 8.5f, phase + ahead + pi),
        .near_front_paw = stepping_paw(7.8f, 9.2f, 8.5f, phase + pi),
        .shoulder = {7.8f - 1.5f * stretch, -22.2f - 2.5f * stretch - flight + low},
        .neck = {8.4f + neck, -25.2f - flight + 0.85f * low},
        .head = {12.6f + neck, -32.2f - 1.8f * stretch - flight + low},
        .head_tilt = 0.14f * stretch, .ear_lift = fleeing ? 0.72f : 0.48f, .tail_angle = 0.06f, .tail_curl = 0.04f,
        .tail_sway = fleeing ? 0.28f : 0.18f, .tail_sway_rate = fleeing ? 1.8f : 1.0f, .hip_radius = 7.6f,
        .shoulder_radius = 7.3f, .shadow_half_width = 19.5f, .white_eyes = fleeing,
    };
}

// Steps in the same diagonal order as the walk, but with the hip at -14.8 instead of -19.2 and
// with shorter, flatter strides. The trunk does not bob.
FoxPose creep(const Fox& fox) {
    const float phase = fox.leg_phase;
    FoxPose pose{
        .far_hind_paw = stepping_paw(-8.0f, 4.4f, 2.2f, phase),
        .near_hind_paw = stepping_paw(-8.0f, 4.4f, 2.2f, phase + pi), .hip = {-8.8f, -14.8f},
        .far_front_paw = stepping_paw(8.6f, 4.8f, 2.6f, phase + pi),
        .near_front_paw = stepping_paw(8.6f, 4.8f, 2.6f, phase), .shoulder = {7.8f, -16.4f},
        .neck = {8.4f, -18.22f}, .head = {12.6f, -24.2f},
        .head_tilt = fox.head_tilt + 0.04f, .ear_lift = -0.06f, .fold = 1, .tail_angle = 0.14f, .tail_curl = 0.08f,
        .hip_radius = 7.2f, .shoulder_radius = 7.1f, .chest_rx = 5.4f, .chest_ry = 6.2f, .chest_dx = 2.6f,
        .chest_dy = 1.1f,
    };
    // The wiggle replaces the stepping paws with four planted ones, so just the body moves. It
    // runs on body_phase and does not depend on leg_phase.
    if (fox.leap_windup > 0) {  // wiggles before it leaps
        const float clock = fox.body_phase;
        pose.far_hind_paw = {-5.6f, sole};
        pose.near_hind_paw = {-11.4f, sole};
        pose.far_front_paw = {6.0f, sole};
        pose.near_front_paw = {11.8f, sole};
        // The hip swings 2 px to either side and dips at twice that rate. Multiplying by facing
        // keeps the swing the same way round in the world whichever way the fox looks.
        pose.hip = pose.hip + Vec2{2.0f * std::sin(5.0f * clock) * fox.facing, 0.9f * std::cos(10.0f * clock)};
        pose.shoulder.y = -16.2f;
        pose.head.y += 0.8f * std::sin(5.0f * clock);
    }
    return pose;
}

// Has seen something.
FoxPose freeze(bool frightened) {
    // All paws are on the ground, and the head is at -34, 3 px above the middle height of a walk.
    // The alarm mark is not set here but by on_the_move.
    FoxPose pose{
        .far_hind_paw = {-9.0f, sole}, .near_hind_paw = {-6.0f, sole}, .hip = {-8.4f, -20.0f},
        .far_front_paw = {5.6f, sole}, .near_front_paw = {8.4f, sole}, .shoulder = {7.6f, -23.0f},
        .neck = {7.2f, -27.0f}, .head = {11.4f, -34.0f},
        .head_tilt = -0.18f, .ear_lift = -0.18f,
    };
    // The faster tail here equals that of a fleeing run, 1.8, and without fright the rate stays at
    // the 1 of creeping. on_the_move relies on this when it mixes the two before the tail has its
    // phase.
    if (frightened) {
        pose.tail_sway = 0.28f;
        pose.tail_sway_rate = 1.8f;
        pose.white_eyes = true;
    }
    return pose;
}

// Builds the gait, mixes in the freeze, then turns the head and adds the fox's own tail angle. The
// turn comes after the mix so that it acts in full on the frozen pose too.
FoxPose on_the_move(const Fox& fox, FoxState state) {
    const bool flees = state == FoxState::Flee;
    // Dash and Wander ignore crouch_time; they have no frozen pose.
    const bool frozen = fox.crouch_time > 0 && (flees || state == FoxState::Stalk);
    // Whatever is neither Wander nor Stalk runs, including a state that the switch in
    // pose_at_origin does not list.
    FoxPose pose = state == FoxState::Wander     ? walk(fox)
                   : state == FoxState::Stalk ? creep(fox)
                                                 : run(fox, flees);
    // The share of the frozen pose is crouch_time over 0.15, so 0.06 gives 0.4 and anything from
    // 0.15 up is fully frozen. Both poses belong to one state, which is why it is passed twice.
    if (frozen) pose = blend_fox_pose(pose, freeze(flees), clamp_to(fox.crouch_time / 0.15f, 0, 1), state, state);
    pose.alarm = frozen;
    look_back(pose, fox.turn, 1.4f, 0.4f);
    // The head changes sides halfway through the turn, while head_turn goes on smoothly from 0 to
    // 1. The tilt changes sign along with the side, except in a run that is not frozen, where the
    // tilt stays as it is.
    if (fox.turn > 0.5f) {
        pose.head_facing = -1;
        if (frozen || state == FoxState::Wander || state == FoxState::Stalk) pose.head_tilt *= -1;
    }
    // Added to the angle of the gait and then limited, so a strong swing cannot carry the tail
    // beyond -0.6 or 1.05. A walk at 0.34 with 0.9 added stops at 1.05.
    pose.tail_angle = clamp_to(pose.tail_angle + fox.tail_angle, -0.6f, 1.05f);
    return pose;
}

// Sitting upright.

FoxPose seated() {
    // The base for all upright sitting. It starts with the tail round the body and the front legs
    // straight, so an action that frees the tail or lifts a paw has to undo that.
    return {
        .far_hind_paw = {-1.8f, sole}, .near_hind_paw = {1.5f, sole}, .hip = {-4.5f, -10.2f},
        .far_front_paw = {8.2f, sole}, .near_front_paw = {5.2f, sole}, .shoulder = {5.8f, -23.0f},
        .neck = {6.2f, -24.0f}, .head = {10.3f, -36.2f},
        .ear_lift = 0.06f, .tail_angle = 0.12f, .tail_curl = 0.18f, .tail_sway = 0.05f, .tail_sway_rate = 0.7f,
        .tail_wrap = 1, .tuck_hind = 1, .front_straighten = 1, .hip_radius = 9.4f, .shoulder_radius = 8.2f,
        .chest_rx = 6.6f, .chest_ry = 8.8f, .chest_dx = 2.8f, .chest_dy = 2.0f, .shadow_half_width = 18.5f,
    };
}

// The tail lies free behind it and wags.
void wag(FoxPose& pose, float sway) {
    // Replaces the whole tail of the seated pose except its thickness and phase. tail_wrap has to
    // go to 0 here, or the tail would still count as lying round the body.
    pose.tail_angle = 0.22f;
    pose.tail_curl = 0.12f;
    pose.tail_sway = sway;
    pose.tail_sway_rate = 1.15f;
    pose.tail_wrap = 0;
}

// Adds to the heights already chosen, so it works on top of any seated action. Paws and hip stay
// where they are.
void breathe_and_nod(FoxPose& pose, const Fox& fox) {
    const float breath = 0.75f * std::sin(0.45f * fox.body_phase);
    // A pulse of 0.08 or less gives no nod. Above that the absolute sine makes the movement go
    // upward from rest: at a pulse of 1 the head rises up to 2.5 px, and shoulder and neck half as
    // much.
    const float nod = fox.music_pulse > 0.08f ? 2.5f * fox.music_pulse * std::fabs(std::sin(fox.wiggle_phase)) : 0.0f;
    pose.shoulder.y += breath - 0.5f * nod;
    pose.neck.y += 0.4f * breath - 0.5f * nod;
    pose.head.y += breath - nod;
}

// Presses the sitting body down and outward after a landing. Without a squash fox_give is 0 and
// nothing changes.
void squash_seated(FoxPose& pose, const Fox& fox) {
    // e goes up to 0.2. At that value the head sinks 1.08 px and the hip 0.28 px, the hip radius
    // grows by 14.4 % and the chest loses 9.6 % of its height, so the upper parts give way most.
    const float e = 0.2f * fox_give(fox);
    pose.hip.y += 1.4f * e;
    pose.shoulder.y += 3.6f * e;
    pose.head.y += 5.4f * e;
    pose.neck.y += 3.8f * e;
    pose.ear_lift += 0.45f * e;
    pose.hip_radius *= 1.0f + 0.72f * e;
    pose.shoulder_radius *= 1.0f + 0.8f * e;
    pose.chest_rx *= 1.0f + 0.85f * e;
    pose.chest_ry *= 1.0f - 0.48f * e;
    pose.shadow_half_width *= 1.0f + 0.65f * e;
}

// These cases mostly assign values instead of adding to them, so this has to run before breathing
// and squash, which add. The other way round, Cower would wipe out the ear movement of the squash.
void do_something_seated(FoxPose& pose, const Fox& fox, FoxState state) {
    const float phase = fox.leg_phase;
    switch (state) {
        case FoxState::MuzzleUp:
            wag(pose, 0.34f);
            pose.head.y -= 3.5f;
            pose.head_tilt = -0.62f;
            pose.eyes_closed = true;
            break;
        case FoxState::Doze:
            wag(pose, 0.12f);
            pose.head_tilt = -0.24f;
            pose.blink = true;
            pose.eyes_closed = true;
            break;
        case FoxState::Beg:
            wag(pose, 0.34f);
            // The two paws move against each other: at a sine of 1 the far one is at -8.5 and the
            // near one at -13.5. front_straighten has to be 0 for legs that are held out.
            pose.far_front_paw = {18.0f, -10.0f + 1.5f * std::sin(0.7f * phase)};
            pose.near_front_paw = {16.0f, -12.0f - 1.5f * std::sin(0.7f * phase)};
            pose.front_straighten = 0;
            break;
        case FoxState::Wash:
            pose.far_front_paw = {5.2f, sole};
            // The paw moves between -24.5 and -22, close to the head, while the other one carries
            // the weight. The tail stays almost round the body, since this case does not wag.
            pose.near_front_paw = {11.2f, -24.5f + 2.5f * std::fabs(std::sin(phase))};
            pose.head_tilt = 0.34f;
            pose.tail_wrap = 0.85f;
            pose.front_straighten = 0;
            pose.paw_raised = true;
            break;
        case FoxState::Cower:
            wag(pose, 0.12f);
            pose.head_tilt = 0.18f;
            pose.ear_lift = 0.35f;
            pose.white_eyes = true;
            break;
        case FoxState::FlickSnow: {
            // The negative half of the sine is cut off, so the paw flicks for about half a second
            // and then rests as long. At full reach it is at (20.5, -8.0).
            const float reach = std::max(std::sin(6.0f * fox.state_clock), 0.0f);
            wag(pose, 0.12f);
            pose.far_front_paw = {9.5f + 11.0f * reach, sole - 6.6f * reach};
            pose.front_straighten = 0;
            break;
        }
        default:
            // Idle ends up here: it is the one seated state that turns head and shoulder
            // gradually.
            look_back(pose, fox.turn, 1.0f, 0.2f);
            break;
    }
}

// The order matters: base, side of the head, action, then the movements that add to it. The tilt
// is set before the action because several actions replace it, while Beg, FlickSnow and Idle keep
// it.
FoxPose sit_upright(const Fox& fox, FoxState state) {
    FoxPose pose = seated();
    pose.head_facing = fox.turn > 0.5f ? -1.0f : 1.0f;
    pose.head_tilt = (fox.head_tilt - 0.05f) * pose.head_facing;
    do_something_seated(pose, fox, state);
    breathe_and_nod(pose, fox);
    squash_seated(pose, fox);
    const bool content = fox.puff_cooldown > 0.12f;
    // Or-assignment keeps eyes that the action has already closed; a plain assignment would open
    // those of Doze. Contentment ends at a cooldown of 0.12, but the stronger blush lasts until 0.
    pose.blink |= content;
    pose.happy_eyes |= content;
    pose.blush = fox.puff_cooldown > 0 ? 1.25f : 0.95f;
    return pose;
}

// Resting.

FoxPose lie_awake(const Fox& fox) {
    const float breath = std::sin(0.4f * fox.body_phase);
    // Just a negative tilt, the muzzle upward, lifts the head. At -0.3 the head rises 1.8 px and
    // the neck 0.81 px; from -0.6 on they stay at 3.6 and 1.62.
    const float up = clamp_to(-fox.head_tilt, 0.0f, 0.6f);
    // The breath moves the shoulder by half and the neck by 0.7 of what it moves the head, so the
    // movement grows toward the nose and the joints do not drift apart.
    return {
        .far_hind_paw = {-6.5f, sole}, .near_hind_paw = {-4.5f, sole}, .hip = {-11.5f, -7.8f},
        .far_front_paw = {20.5f, sole}, .near_front_paw = {17.5f, sole}, .shoulder = {7.8f, -9.0f + 0.275f * breath},
        .neck = {9.0f, -14.2f + 0.385f * breath - 2.7f * up}, .head = {13.5f, -19.2f + 0.55f * breath - 6.0f * up},
        .head_tilt = -0.02f + 0.8f * fox.head_tilt, .ear_lift = 0.06f, .tail_angle = 0.22f, .tail_curl = 0.16f,
        .tail_sway = 0.06f, .tail_sway_rate = 0.6f, .tuck_front = 1, .front_lift = 1, .hip_radius = 7.6f,
        .shoulder_radius = 7.8f, .chest_rx = 5.8f, .chest_ry = 5.4f, .chest_dx = 2.4f, .chest_dy = 0.8f,
        .chest_angle = -0.2f, .shadow_half_width = 23.5f,
    };
}

// One slow wave drives both the joints and body_size, so the body is 3 % larger just when the wave
// pushes the joints furthest.
FoxPose sleep(const Fox& fox) {
    const float wave = std::sin(0.38f * fox.body_phase);
    const float breath = 0.85f * wave;
    return {
        .far_hind_paw = {-3.0f, sole}, .near_hind_paw = {-2.0f, sole}, .hip = {-6.5f, -8.8f + 0.35f * breath},
        .far_front_paw = {10.5f, -1.6f}, .near_front_paw = {12.2f, -1.6f}, .shoulder = {4.8f, -8.8f + 0.45f * breath},
        .neck = {4.8f, -11.2f + 0.55f * breath}, .head = {8.2f, -12.8f + 0.65f * breath},
        .head_tilt = 0.22f, .ear_lift = 0.22f, .tail_angle = 0.08f, .tail_curl = 0.2f, .tail_sway = 0.02f,
        .tail_sway_rate = 0.4f, .tail_wrap = 1, .tuck_front = 1, .curl = 1, .front_lift = 1,
        .body_size = 1.0f + 0.03f * wave, .shoulder_radius = 8.4f, .chest_rx = 6.4f, .chest_ry = 5.6f,
        .chest_dx = 2.0f, .chest_dy = 0.6f, .chest_alpha = 0.88f, .shadow_half_width = 23, .eyes_closed = true,
    };
}

// Front quarters down, then hind legs far back.
FoxPose bow() {
    // The hip at -23 stands well above the shoulder at -11.4, and the front paws lie far ahead.
    // This is the first half of Stretch; reach_back is the second.
    return {
        .far_hind_paw = {-10.4f, sole}, .near_hind_paw = {-7.8f, sole}, .hip = {-9.0f, -23.0f},
        .far_front_paw = {16.4f, sole}, .near_front_paw = {13.8f, sole}, .shoulder = {7.8f, -11.4f},
        .neck = {11.2f, -13.4f}, .head = {15.8f, -16.0f},
        .head_tilt = 0.14f, .ear_lift = 0.14f, .tail_angle = 0.72f, .tail_curl = 0.16f, .tail_sway = 0.22f,
        .tail_sway_rate = 2.2f, .front_lift = 1, .hip_radius = 8.6f, .chest_rx = 5.8f, .chest_ry = 5.4f,
        .chest_dx = 2.2f, .chest_dy = 0.8f, .chest_angle = 0.25f, .shadow_half_width = 20, .blink = true,
        .happy_eyes = true,
    };
}

FoxPose reach_back() {
    // Here the hind paws lie 12 to 15 px behind the hip and the shoulder is up again. Both halves
    // keep all paws on the ground, so the mix slides them without lifting.
    return {
        .far_hind_paw = {-22.5f, sole}, .near_hind_paw = {-19.8f, sole}, .hip = {-7.6f, -17.2f},
        .far_front_paw = {10.4f, sole}, .near_front_paw = {8.0f, sole}, .shoulder = {8.2f, -21.8f},
        .neck = {8.8f, -24.0f}, .head = {13.6f, -30.8f},
        .head_tilt = -0.14f, .ear_lift = 0.1f, .tail_angle = 0.18f, .tail_curl = 0.08f, .tail_sway = 0.12f,
        .tail_sway_rate = 1.2f, .front_straighten = 0.85f, .crouch = 1, .shoulder_radius = 8.3f, .chest_ry = 7.4f,
        .chest_dx = 2.4f, .chest_dy = 1.6f, .shadow_half_width = 20.5f, .blink = true, .happy_eyes = true,
    };
}

// On its back, all paws in the air.
FoxPose roll_on_back(const Fox& fox) {
    // One sine serves all four paws: the far hind and near front paws move forward while the other
    // two move back.
    const float wave = std::sin(fox.leg_phase);
    return {
        .far_hind_paw = {-13.5f + 4.0f * wave, -22.5f}, .near_hind_paw = {-8.5f - 4.0f * wave, -24.0f},
        .hip = {-7.5f, -7.6f},
        .far_front_paw = {1.5f - 4.0f * wave, -24.5f}, .near_front_paw = {5.0f + 4.0f * wave, -23.0f},
        .shoulder = {6.5f, -7.8f}, .neck = {10.0f, -9.5f}, .head = {14.5f, -10.5f},
        .head_tilt = -0.62f, .ear_lift = 0.3f, .tail_angle = 0.1f, .tail_curl = 0.12f, .tail_sway = 0.32f,
        .tail_sway_rate = 3, .belly_up = 1, .hip_radius = 7.6f, .shoulder_radius = 7.6f, .chest_rx = 5.6f,
        .chest_ry = 5.6f, .chest_dy = -1.5f, .shadow_half_width = 22, .blush = 1.2f, .happy_eyes = true,
        .eyes_closed = true,
    };
}

// In the air and after it.

FoxPose fly(const Fox& fox, FoxState state) {
    // Speed downward is positive. It becomes -1 for a rise of 380 or faster and 1 for such a fall,
    // and nearly everything below follows from it: at 190 it is 0.5, the pitch 0.17 and the
    // stretch 0.11.
    const float fall = clamp_to(fox.vy / 380.0f, -1.0f, 1.0f);
    const float pitch = clamp_to(0.34f * fall, -0.36f, 0.36f);
    const float length = std::min(0.22f * std::fabs(fall), 0.22f);
    // Rising lifts the front paws and tucks the hind paws low; falling does the reverse. At full
    // fall the front height is 3.5 and the hind height 9.5, at full rise they are 16.5 and 1.5.
    const float front = clamp_to(10.0f - 6.5f * fall, 1.5f, 18.0f);
    const float hind = clamp_to(5.5f + 4.0f * fall, 1.5f, 14.0f);
    // The stretch lengthens the trunk and the cosine shortens it again as it tips. At full fall
    // the shoulder is at -17 and the hip at -22.5, so the nose points down. Neck and head are
    // placed from this shoulder and follow it.
    const Vec2 shoulder{11.75f * (1.0f + length) * std::cos(pitch), -21.5f + 4.5f * fall};
    return {
        .far_hind_paw = {-21.2f - 12.0f * length, -hind},
        .near_hind_paw = {-17.2f - 10.0f * length, -std::max(hind - 1.4f, 1.5f)},
        .hip = {-12.5f * (1.0f + length) * std::cos(pitch), -19.0f - 3.5f * fall},
        .far_front_paw = {19.2f + 12.0f * length, -front},
        .near_front_paw = {15.2f + 10.0f * length, -std::max(front - 1.6f, 1.5f)}, .shoulder = shoulder,
        .neck = shoulder + Vec2{2.0f, -2.5f}, .head = shoulder + Vec2{6.2f + 4.0f * length, -9.2f + 3.5f * fall},
        .head_tilt = pitch, .ear_lift = fall > 0.25f ? 0.16f : -0.14f, .tail_angle = 0.28f + 0.42f * fall,
        .tail_curl = 0.08f, .tail_sway = 0.22f, .tail_sway_rate = 1.8f, .hip_radius = 8.2f * (1.0f - 0.16f * length),
        .shoulder_radius = 8.0f * (1.0f - 0.14f * length), .chest_rx = 6.1f * (1.0f - 0.12f * length),
        .chest_ry = 7.4f * (1.0f + 0.15f * length), .chest_angle = 0.75f * pitch - 0.25f,
        .shadow_half_width = 18.5f * (1.0f + 0.4f * length), .blush = 1,
        .white_eyes = state == FoxState::Fall || fox.vy < -160,
    };
}

// Hangs from the pointer and swings.
FoxPose dangle(const Fox& fox) {
    const float phase = fox.leg_phase;
    // The lean is limited to 0.52 either way and multiplied by facing, which keeps it tied to the
    // world and not to the side the fox looks to.
    const float swing = clamp_to(fox.tilt, -0.52f, 0.52f) * fox.facing;
    const float kick = 4.2f * std::sin(phase);
    const Vec2 paddle{3.8f * std::cos(1.15f * phase), 4.2f * std::sin(1.15f * phase)};
    // The shoulder stays fixed and the parts below it trail more the lower they are: a swing of
    // 0.5 moves the hip back 6.5 px and the hind paws 9 px. The front paws circle at 1.15 times
    // the speed of the kick, so the legs do not move in step.
    FoxPose pose{
        .far_hind_paw = {-9.2f + kick - 18.0f * swing, -6.8f - 3.0f * std::cos(phase)},
        .near_hind_paw = {-3.4f + kick - 18.0f * swing, -4.5f + 3.0f * std::cos(phase)},
        .hip = {-6.0f - 13.0f * swing, -22.5f},
        .far_front_paw = {9.7f + paddle.x, -30.0f - paddle.y}, .near_front_paw = {8.7f - paddle.x, -27.7f + paddle.y},
        .shoulder = {4.5f, -41.5f},
        .neck = {6.0f, -45.7f}, .head = {8.9f, -52.7f},
        .head_tilt = 0.14f + 0.08f * std::sin(0.5f * phase) + 0.65f * swing, .ear_lift = 0.36f, .tail_angle = -0.68f,
        .tail_curl = -0.18f, .tail_sway = 0.36f, .tail_sway_rate = 2.6f, .hip_radius = 8.1f, .shoulder_radius = 8.2f,
        .chest_rx = 6, .chest_ry = 7.4f, .chest_dx = 2.2f, .chest_dy = 2, .shadow_half_width = 16.5f, .blush = 1.05f,
        .kind = FoxPoseKind::Dangle,
    };
    pose.blink = pose.happy_eyes = fox.puff_cooldown > 0.12f;
    return pose;
}

FoxPose land(const Fox& fox) {
    // How deep the crouch is. During a squash it goes from 0.3 up to 1 and back with fox_give;
    // with no squash it is 1. At 1 the hip is at -13, at 0.3 it is at -14.96.
    const float v = fox.squash > 0 ? 0.3f + 0.7f * fox_give(fox) : 1.0f;
    return {
        .far_hind_paw = {-14.4f - 1.8f * v, sole}, .near_hind_paw = {-11.8f - 1.5f * v, sole},
        .hip = {-9.6f - 1.3f * v, -15.8f + 2.8f * v},
        .far_front_paw = {15.6f + 1.8f * v, sole}, .near_front_paw = {13.0f + 1.5f * v, sole},
        .shoulder = {8.8f + 1.3f * v, -16.4f + 3.0f * v},
        .neck = {9.2f + v, -17.6f + 2.0f * v}, .head = {13.6f + 1.2f * v, -23.4f + 2.8f * v},
        .head_tilt = 0.12f, .ear_lift = 0.4f + 0.16f * v, .tail_angle = 0.22f + 0.2f * v, .tail_curl = 0.14f,
        .tail_sway = 0.24f, .tail_sway_rate = 1.8f, .front_lift = 0.45f * v, .hip_radius = 9, .shoulder_radius = 8.8f,
        .chest_rx = 6.4f + v, .chest_ry = 6.6f - 0.8f * v, .chest_dx = 2.4f, .chest_dy = 0.8f,
        .shadow_half_width = 21.0f + 3.5f * v, .blush = 1.25f, .blink = true, .happy_eyes = true,
    };
}

// Shakes the snow off; the same way round for either facing.
FoxPose shake(const Fox& fox) {
    // The sideways roll has half the speed of the up and down wave. The hip goes against shoulder,
    // neck and head, which twists the trunk, and the head swings furthest, by 4.05 px. The paws do
    // not move.
    const float roll = std::sin(0.85f * fox.leg_phase);
    const float side = roll * fox.facing;
    const float wave = std::sin(1.7f * fox.leg_phase);
    return {
        .far_hind_paw = {-9.2f, sole}, .near_hind_paw = {-6.4f, sole},
        .hip = {-8.6f - 1.95f * side, -19.5f + 1.6f * wave},
        .far_front_paw = {8.6f, sole}, .near_front_paw = {5.8f, sole},
        .shoulder = {7.6f + 3.0f * side, -20.8f + 2.0f * wave},
        .neck = {7.4f + 1.95f * side, -22.5f + 1.6f * wave}, .head = {11.6f + 4.05f * side, -28.5f + 1.8f * wave},
        .head_tilt = 0.28f * side, .ear_lift = 0.24f + 0.34f * std::fabs(roll), .tail_curl = 0.14f,
        .tail_sway = 0.48f, .tail_sway_rate = 4.6f, .shiver = 1, .hip_radius = 8.2f, .shoulder_radius = 8.2f,
        .chest_rx = 6.4f + 1.25f * wave, .chest_ry = 7.5f - 0.9f * wave, .shadow_half_width = 18.0f + 1.5f * wave,
        .blush = 0.95f, .blink = true,
    };
}

// Hops up and down; `solve_fox_pose` turns it about.
FoxPose bounce(const Fox& fox) {
    // The positive half of the wave is the hop, the negative half the press into the ground. slim
    // and wide are never both above 0, so the body is either drawn out or flattened.
    const float wave = std::sin(fox.leg_phase);
    // The power may be taken just for a wave of 0 or more, since a fractional power of a negative
    // number is NaN. At 1 the body rises 11.5 px; at -1 it sinks 0.8 px, and wide presses the hip
    // down by a further 1.68.
    const float rise = wave >= 0 ? 11.5f * std::pow(wave, 0.75f) : 0.8f * wave;
    const float slim = wave >= 0 ? 0.2f * wave : 0.0f;
    const float wide = wave >= 0 ? 0.0f : -0.14f * wave;
    // The hind paws leave the ground once the body is 2 px up, the front paws at 1.2 px, so the
    // legs stretch first. At the top the far hind paw is at about -9.5 and the hip at -29.7.
    const float hind = std::max(rise - 2.0f, 0.0f);
    const float front = std::max(rise - 1.2f, 0.0f);
    return {
        .far_hind_paw = {-12.0f + 3.5f * slim - 3.0f * wide, sole - 0.85f * hind},
        .near_hind_paw = {-9.0f + 2.5f * slim - 2.0f * wide, sole - 0.7f * hind},
        .hip = {-11.0f + 4.5f * slim - 3.0f * wide, -18.2f - rise + 12.0f * wide},
        .far_front_paw = {11.5f - 3.0f * slim + 3.0f * wide, sole - 1.05f * front},
        .near_front_paw = {8.5f - 2.0f * slim + 2.0f * wide, sole - 0.9f * front},
        .shoulder = {10.5f - 4.5f * slim + 3.0f * wide, -21.5f - rise + 16.0f * wide},
        .neck = {8.2f + 2.0f * wide, -24.0f - rise + 14.0f * wide},
        .head = {13.2f + 3.0f * wide, -31.5f - 1.05f * rise + 18.0f * wide},
        .head_tilt = -0.1f - 0.1f * wave, .ear_lift = -0.1f + 0.65f * wide, .tail_angle = 0.42f, .tail_curl = 0.18f,
        .tail_sway = 0.38f, .tail_sway_rate = 2.2f, .hip_radius = 8.2f, .shoulder_radius = 8.2f,
        .chest_rx = 6.2f * (1.0f - 0.35f * slim + 0.95f * wide),
        .chest_ry = 7.6f * (1.0f + 0.55f * slim - 0.55f * wide), .shadow_half_width = 18.5f + 16.0f * wide,
        .blush = 1.25f, .blink = wave > 0.55f, .happy_eyes = true,
    };
}

// Bounces in place, or looks back the while.
FoxPose bounce_in_place(const Fox& fox, bool looks_back) {
    // The body rises up to 6 px and the paws 3.6 px, so the legs lengthen on the way up. The
    // absolute sine makes two hops in one leg cycle.
    const float up = 6.0f * std::fabs(std::sin(fox.leg_phase));
    const float paws = sole - 0.6f * up;
    FoxPose pose{
        .far_hind_paw = {-10.4f, paws}, .near_hind_paw = {-7.4f, paws}, .hip = {-8.0f, -15.6f - up},
        .far_front_paw = {9.8f, paws}, .near_front_paw = {6.8f, paws}, .shoulder = {8.0f, -19.0f - up},
        .neck = {6.0f, -23.0f - up}, .head = {12.0f, -31.0f - up},
        .head_tilt = -0.42f, .ear_lift = 0.22f, .tail_angle = 0.55f, .tail_curl = 0.25f, .tail_sway = 0.38f,
        .tail_sway_rate = 2.2f, .hip_radius = 7.5f, .shoulder_radius = 7.8f, .shadow_half_width = 19, .blush = 1,
        .happy_eyes = true, .eyes_closed = true,
    };
    // Sets the head straight to the other side, without the gradual turn of look_back, and opens
    // the eyes that the happy bounce keeps shut.
    if (looks_back) {
        pose.head.x = 9;
        pose.head_facing = -1;
        pose.head_tilt = -0.14f;
        pose.happy_eyes = pose.eyes_closed = false;
    }
    return pose;
}

// In the snow.

constexpr float digs_from = 0.95f;  // s; before that it sniffs
// Also in seconds of state_clock. sit_up counts its wobble from here and pose_at_origin starts its
// mix here, so the two stay together when this value changes.
constexpr float digs_until = 2.65f;

FoxPose dig(const Fox& fox) {
    // Goes from 0 to 1 between 0.95 and 1.15 s. It scales the scraping, lowers the shoulder by 2.5
    // px, raises the hip by 4 and moves the head from its sniffing place to its digging place.
    const float digging = smoothstep((fox.state_clock - digs_from) / 0.2f);
    // The two front paws are half a turn apart, so they scrape in turn. At full reach a paw is 2.2
    // px further ahead and 5.5 px up. A negative reach draws it back at most 0.44 px and does not
    // lift it, so it cannot sink below the ground.
    const auto scraping_paw = [&](float x, float phase) {
        const float turn = 20.0f * (fox.state_clock - digs_from) + phase;
        const float reach = 5.5f * digging * std::max(std::sin(turn), -0.2f);
        return Vec2{x + 0.4f * reach, sole - std::max(reach, 0.0f)};
    };
    return {
        .far_hind_paw = {-9.4f, sole}, .near_hind_paw = {-5.8f, sole}, .hip = {-8.5f, -19.5f - 4.0f * digging},
        .far_front_paw = scraping_paw(9.6f, 0), .near_front_paw = scraping_paw(8.2f, pi),
        .shoulder = {7.8f, -15.0f + 2.5f * digging},
        .neck = mix(Vec2{8, -17}, Vec2{8.4f, -15.5f}, digging),
        .head = mix(Vec2{14.2f, -14.5f + 1.6f * std::sin(16.0f * fox.state_clock)},
                    Vec2{14.6f, -12.0f + 2.0f * std::sin(0.8f * fox.leg_phase)}, digging),
        .head_tilt = 0.42f + 0.13f * digging, .ear_lift = 0.12f, .tail_angle = 0.65f, .tail_curl = 0.18f,
        .tail_sway = 0.18f + 0.16f * digging, .tail_sway_rate = 2, .hip_radius = 8.6f, .shoulder_radius = 8,
        .chest_ry = 6, .chest_angle = 0.3f, .shadow_half_width = 21,
    };
}

// Up again with snow on its nose; it wobbles a little.
FoxPose sit_up(const Fox& fox) {
    // Held at 0 before digs_until, because this pose is also worked out while the fox still digs
    // and has no share in the mix.
    const float since = std::max(fox.state_clock - digs_until, 0.0f);
    // A swing that dies away: its first peak is about 0.14, some 0.09 s after the start, and by
    // 0.7 s it is so small that cutting it off does not show.
    const float wobble = since < 0.7f ? 0.22f * std::sin(14.0f * since) * std::exp(-4.5f * since) : 0.0f;
    // Above 0 the body is taller and thinner, below 0 lower and wider. The first peak lifts the
    // head about 2.1 px; a full give lowers it by 2.4.
    const float taller = wobble - 0.16f * fox_give(fox);
    const float breath = std::sin(1.5f * fox.body_phase);
    return {
        .far_hind_paw = {-1.8f, sole}, .near_hind_paw = {1.5f, sole}, .hip = {-4.0f, -11.5f - 2.5f * taller},
        .far_front_paw = {9.5f, sole}, .near_front_paw = {5.0f, sole},
        .shoulder = {6.5f - 2.6f * taller, -23.0f - 0.65f * breath - 13.5f * taller},
        .neck = {6.5f - taller, -24.0f - 0.39f * breath - 11.0f * taller},
        .head = {9.5f - 1.6f * taller, -36.0f - 0.65f * breath - 15.0f * taller},
        .head_tilt = -0.12f - 0.25f * taller, .ear_lift = -0.06f, .tail_angle = 0.38f, .tail_curl = 0.15f,
        .tail_sway = 0.28f, .tail_sway_rate = 2, .tuck_hind = 1, .front_straighten = 1, .hip_radius = 9.6f,
        .shoulder_radius = std::max(8.2f * (1.0f - 0.45f * taller), 5.5f),
        .chest_rx = std::max(6.8f * (1.0f - 0.42f * taller), 4.5f),
        .chest_ry = std::max(9.0f * (1.0f + 0.4f * taller), 6.0f), .chest_dx = 2.8f, .chest_dy = 2,
        .shadow_half_width = 21, .blush = 1.25f,
    };
}

// On a window's side and edge.

FoxPose climb(const Fox& fox) {
    // The side that it climbs is at x of about 15, where the paws hold. The trunk stands steep,
    // between 1.09 and 1.19 rad.
    const float phase = fox.leg_phase;
    const float wave = std::sin(phase);
    const float pitch = 1.14f + 0.05f * std::sin(2.0f * phase);
    const float bob = 1.4f * std::fabs(std::sin(2.0f * phase));
    // Uses the same pitch and bob as the shoulder, so the middle of the front strokes stays 4.4 px
    // above the shoulder however the trunk moves.
    const float reach = -18.4f - 21.0f * std::sin(pitch) - bob;
    // A paw is drawn 1.6 px off the side while it is in the upper half of its stroke. back serves
    // the far hind and near front paws, ahead the other two, each pair being up together.
    const float back = 1.6f * std::max(-wave, 0.0f);
    const float ahead = 1.6f * std::max(wave, 0.0f);
    const Vec2 hip{-3.8f, -14.0f - bob};
    // Derived from the hip by the pitch that also goes into trunk_pitch; a change to one has to
    // keep the other in agreement.
    const Vec2 shoulder = hip + Vec2{20.5f * std::cos(pitch), -21.0f * std::sin(pitch)};
    return {
        .far_hind_paw = {14.2f - back, -11.5f + 4.5f * wave - bob},
        .near_hind_paw = {14.2f - ahead, -11.5f - 4.5f * wave - bob}, .hip = hip,
        .far_front_paw = {15.0f - ahead, reach - 6.4f * wave}, .near_front_paw = {15.0f - back, reach + 6.4f * wave},
        .shoulder = shoulder,
        .neck = shoulder + Vec2{1.2f, -3.6f}, .head = shoulder + Vec2{2.6f, -11.4f},
        .trunk_pitch = pitch, .head_tilt = -0.52f, .ear_lift = -0.16f, .tail_angle = 0.72f, .tail_curl = -0.55f,
        .tail_sway = 0.22f, .tail_sway_rate = 2, .chest_rx = 5.8f, .chest_ry = 7.4f, .chest_dx = 3.2f,
        .chest_dy = -0.4f, .chest_angle = -0.95f, .shadow_half_width = 15, .blush = 0.95f, .kind = FoxPoseKind::Climb,
        .big_eyes = true,
    };
}

// The chest is over the edge, 14 px above its feet; the hind legs still push from the side.
FoxPose hang_at_edge(const Fox& fox) {
    // The breath moves the head 0.6 px, the neck 0.36 and the shoulder 0.24. The front paws stay
    // still on the edge, while the near hind paw shifts a little.
    const float breath = std::sin(1.1f * fox.leg_phase);
    return {
        .far_hind_paw = {9.6f, -1.2f}, .near_hind_paw = {6.8f, 0.4f + 0.6f * breath}, .hip = {-2.6f, -8.6f},
        .far_front_paw = {22.0f, -15.2f}, .near_front_paw = {18.6f, -15.2f},
        .shoulder = {7.6f, -23.4f + 0.24f * breath},
        .neck = {9.4f, -27.6f + 0.36f * breath}, .head = {13.4f, -35.2f + 0.6f * breath},
        .trunk_pitch = 0.94f, .head_tilt = -0.16f, .ear_lift = -0.26f, .tail_angle = 0.42f, .tail_curl = -0.4f,
        .tail_sway = 0.14f, .tail_sway_rate = 1.2f,
        .hip_radius = 7.8f, .shoulder_radius = 7.8f, .chest_rx = 6, .chest_ry = 6.6f, .chest_dx = 2.6f,
        .chest_dy = -0.8f, .chest_angle = -0.35f, .shadow_half_width = 21, .blush = 0.95f,
        .kind = FoxPoseKind::PullUp, .big_eyes = true,
    };
}

// Has lost its hold; leans back, all paws paddle.
FoxPose slide_off(const Fox& fox) {
    // The paws of each pair are on opposite sides of a circle, so they paddle against each other.
    // The shoulder is 8.6 px behind the hip, which is the backward lean that the negative
    // trunk_pitch goes with.
    const float phase = 0.8f * fox.leg_phase;
    const float bob = std::fabs(std::sin(0.5f * phase));
    const Vec2 wave{std::cos(phase), std::sin(phase)};
    return {
        .far_hind_paw = {9.0f - 5.2f * wave.y, -9.5f - 4.8f * wave.x - 0.72f * bob},
        .near_hind_paw = {9.0f + 5.2f * wave.y, -9.5f + 4.8f * wave.x - 0.72f * bob},
        .hip = {1.8f, -11.5f - 0.72f * bob},
        .far_front_paw = {2.7f + 5.6f * wave.x, -29.3f - 5.6f * wave.y - 1.08f * bob},
        .near_front_paw = {2.7f - 5.6f * wave.x, -29.3f + 5.6f * wave.y - 1.08f * bob},
        .shoulder = {-6.8f, -28.8f - 1.08f * bob},
        .neck = {-7.3f, -32.4f - 1.08f * bob}, .head = {-8.4f, -39.6f - 1.08f * bob},
        .trunk_pitch = -0.58f + 0.08f * wave.y, .head_tilt = -0.64f, .ear_lift = 0.78f, .tail_angle = 0.3f,
        .tail_curl = -0.65f, .tail_sway = 0.42f, .tail_sway_rate = 8.5f, .tail_thickness = 1.38f, .shiver = 0.55f,
        .chest_rx = 5.8f, .chest_ry = 7, .chest_dx = 3.4f, .chest_dy = 0.8f, .chest_angle = -0.75f,
        .shadow_half_width = 16.5f, .blush = 0.95f, .kind = FoxPoseKind::SlideOff, .white_eyes = true,
    };
}

// clang-format on

// The tail sways on while the pose changes.
FoxPose in_time(const Fox& fox, FoxPose pose) {
    // Has to be applied to each pose before two with different rates are mixed. The bow sways at
    // 2.2 and reach_back at 1.2: at a body_phase of 100, deriving the phase from the mixed rate
    // would run the tail through 100 rad during the change.
    pose.tail_phase = pose.tail_sway_rate * fox.body_phase;
    return pose;
}

// Chooses the builder. The moving states break out of the switch to on_the_move at the end, as
// does any state without a case.
FoxPose pose_at_origin(const Fox& fox, FoxState state) {
    using enum FoxState;
    switch (state) {
        case Wander:
        case Dash:
        case Flee:
        case Stalk:
            break;
        case Idle:
        case MuzzleUp:
        case Doze:
        case Beg:
        case Wash:
        case Cower:
        case FlickSnow:
            return sit_upright(fox, state);
        case LieAwake:
            return lie_awake(fox);
        case Sleep:
            return sleep(fox);
        case Leap:
        case Fall:
            return fly(fox, state);
        case Tossed:
        case Dangle:
            return dangle(fox);
        case Land:
            return land(fox);
        case Shake:
            return shake(fox);
        case Bounce:
            return bounce(fox);
        case Climb:
            return climb(fox);
        case PullUp:
            return hang_at_edge(fox);
        case SlideOff:
            return slide_off(fox);
        case BounceLookingBack:
        case BounceHappily:
            return bounce_in_place(fox, state == BounceLookingBack);
        case RollOnBack:
            return roll_on_back(fox);
        case Stretch:
            // The mix runs while stretch goes from 0.48 to 0.62 and is even at 0.55. Both tails
            // already have their phase, so solve_fox_pose must not set it again.
            return blend_fox_pose(in_time(fox, bow()), in_time(fox, reach_back()),
                                  smoothstep((fox.stretch - 0.48f) / 0.14f), state, state);
        case Dig:
            // Getting up takes the 0.3 s after digs_until, so at 2.8 s the two poses have equal
            // shares.
            return blend_fox_pose(in_time(fox, dig(fox)), in_time(fox, sit_up(fox)),
                                  clamp_to((fox.state_clock - digs_until) / 0.3f, 0, 1), state, state);
    }
    return on_the_move(fox, state);
}

}  // namespace

namespace {

// Seen straight from ahead it would have one eye.
float turned_side(float side) {
    // Limits the size to 0.3 to 1 and keeps the sign, so 0.1 becomes 0.3 and -0.1 becomes -0.3.
    // The side thus jumps across the middle and is never 0, which would also leave the figure
    // without width.
    return std::copysign(clamp_to(std::fabs(side), 0.3f, 1), side);
}

}  // namespace

float fox_shown_facing(const Fox& fox) {
    // The sine eases the turn near both ends: a last_facing of 1 gives 1, 0.5 gives about 0.71,
    // and 0 gives 0.3.
    return turned_side(std::sin(0.5f * pi * fox.last_facing));
}

float fox_give(const Fox& fox) {
    // One half wave over a squash of 0.28: it is 1 at 0.14 and 0 at both ends. Above 0.28 the sine
    // turns negative and is cut to 0, so the callers can count on 0 to 1.
    return fox.squash > 0 ? std::max(std::sin(pi * fox.squash / 0.28f), 0.0f) : 0.0f;
}

// Works out the pose from the fox as it is now and keeps nothing between calls. The result is
// still at the origin and faces right, except that Bounce has its own turn in it.
FoxPose solve_fox_pose(const Fox& fox) {
    const FoxPose pose = pose_at_origin(fox, fox.state);
    // These are mixed from two, and so is the sway of their tail.
    if (fox.state == FoxState::Stretch || fox.state == FoxState::Dig) return pose;
    // The facing for Bounce changes sign at a leg_phase of pi, 3 pi and so on, just as the hop
    // comes down. The factor 1.6 holds it at full width for most of the time and makes the turn
    // quick: at 2 it is 0.86, at 3 it is 0.3 and at 3.3 it is -0.3.
    if (fox.state != FoxState::Bounce) return in_time(fox, pose);
    // At every second hop it turns about.
    return placed_fox_pose(in_time(fox, pose), {0, 0}, turned_side(1.6f * std::cos(0.5f * fox.leg_phase)));
}
