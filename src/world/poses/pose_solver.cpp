/*
 * Solves the pose of a four-legged companion for one action, clock and overlay, and places the
 * feet of birds. `solved_pose` takes one of three ways: the table of dangling builds,
 * `special_pose`, or `action_pose` with layers on top for gaze, snow, mood, music, landing and
 * overlay. The layers work in unit px facing right and their order matters, since later ones
 * overwrite or build on what earlier ones left. `place_pose` then turns the result into sprite px,
 * once and at the end. `active_overlay`, `shown_mood` and `music_level` settle which of several
 * competing states counts.
 */
#include "base/num.h"
#include "base/vectors.h"
#include "world/poses/bird_pose.h"
#include "world/poses/pose_actions.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace {

// A paw of somebody who hangs from the pointer: it swings across and lifts, both as sines of the clock.
struct DanglingPaw {
    Vec2 rest;
    float swing = 0;
    float swing_phase = 0;
    float lift = 0;
    float lift_phase = 0;
    // The sine is cut off here, so 0 keeps a paw from dropping below its rest. With a lift of 3.5
    // and -0.3 it rises by up to 3.5 and dips by up to 1.05.
    float lowest = 0;  // of the lifting sine
};

// The rows of the table fill these fields by position, so a field that is moved or inserted shifts
// the numbers behind it. In `rear` and `front` the far paw comes first.
struct DanglingBuild {
    Vec2 hip;
    float sway = 0;       // of the hip, sideways
    float rear_sway = 0;  // of the hind paws
    float rear_rate = 1;
    std::array<DanglingPaw, 2> rear;
    Vec2 chest;
    float front_rate = 1;
    std::array<DanglingPaw, 2> front;
    Vec2 head;
    float tilt = 0;
    float tilt_sway = 0;
    std::array<float, 4> tail{};  // lift, curl, wag and its speed
    float ear_back = 0;
};

// As the phase of a swing whose lift has phase 0, it makes the paw circle instead of moving along
// a slanted line. Adding `pi` to both phases of the other paw puts it half a turn behind.
constexpr float quarter = 0.5f * pi;

// From the Snow Fox on, facing right, unit px from the feet.
// clang-format off
constexpr std::array<DanglingBuild, four_legged_count> dangling_builds = std::to_array<DanglingBuild>({
    {{-6.0f, -22.0f}, 2.0f, 2.0f, 1.8f, {{{{-8.5f, -5.0f}, 2.8f, 0, 2.5f, 0, 0}, {{-4.2f, -4.0f}, 2.8f, 0, 2.5f, pi, 0}}},
     {4.0f, -36.5f}, 1.4f,
     {{{{9.5f, -27.5f}, 3.2f, quarter, 3.5f, 0, -0.3f}, {{7.8f, -26.0f}, 3.2f, pi + quarter, 3.5f, pi, -0.3f}}},
     {7.8f, -46.3f}, 0.14f, 0.08f, {-0.68f, -0.15f, 0.42f, 2.8f}, 0.28f},
    {{-1.8f, -17.5f}, 2.0f, 4.4f, 1, {{{{-3.6f, -4.2f}}, {{-0.2f, -3.6f}}}},
     {1.2f, -38.5f}, 1, {{{{5.0f, -27.3f}}, {{3.6f, -25.9f}}}},
     {2.8f, -46.9f}, 0.08f, 0, {-1.12f, 0.72f, 0.26f, 1.6f}, 0.54f},
    {{-6.2f, -22.5f}, 1.6f, 1.6f, 2,
     {{{{-9.4f, -6.0f}, 4.5f, quarter, 4.2f, 0, -0.3f}, {{-4.4f, -4.5f}, 4.5f, pi + quarter, 4.2f, pi, -0.3f}}},
     {4.2f, -35.5f}, 2,
     {{{{10.4f, -27.3f}, 4.2f, quarter, 4.5f, 0, -0.4f}, {{8.8f, -25.7f}, 4.2f, pi + quarter, 4.5f, pi, -0.4f}}},
     {8.2f, -45.0f}, 0.1f, 0, {-0.65f, -0.15f, 0.65f, 3.8f}, 0.36f},
    {{-4.2f, -21.0f}, 1.6f, 1.6f, 2.8f,
     {{{{-8.2f, -6.0f}, 4.8f, quarter, 5.2f, 0, -0.4f},
       {{-5.4f, -4.5f}, 4.8f, 2.67035f + quarter, 5.2f, 2.67035f, -0.4f}}},
     {2.8f, -36.0f}, 1, {{{{8.0f, -29.2f}}, {{6.2f, -28.2f}}}},
     {5.8f, -44.5f}, 0.14f, 0, {-0.65f, -0.15f, 0.2f, 2.4f}, 0.1f},
    {{-4.8f, -19.5f}, 2.6f, 4.8f, 1, {{{{-6.8f, -3.0f}}, {{-2.8f, -2.0f}}}},
     {3.5f, -36.5f}, 1, {{{{9.5f, -26.0f}}, {{7.1f, -24.5f}}}},
     {7.3f, -44.7f}, 0.2f, 0, {-0.65f, -0.15f, 0.25f, 2.4f}, 0.18f},
    {{-5.0f, -25.0f}, 1.6f, 1.6f, 2.6f, {{{{-7.2f, -8.5f}, -0.72f}, {{-4.2f, -7.8f}, -0.72f}}},
     {3.8f, -36.5f}, 2.6f, {{{{7.4f, -20.0f}, -0.72f}, {{5.0f, -19.0f}, 0.72f}}},
     {8.0f, -47.1f}, 0.22f, 0, {-0.65f, -0.15f, 0.35f, 3.2f}, 0.42f},
    {{-3.2f, -28.0f}, 0, 0, 2.8f, {{{{-4.6f, -17.5f}, 1.6f}, {{-2.4f, -17.0f}, 1.6f}}},
     {2.6f, -29.0f}, 2.8f, {{{{4.4f, -18.0f}, 1.6f}, {{3.4f, -17.5f}, -1.6f}}},
     {6.2f, -30.2f}, 0.12f, 0, {-0.65f, -0.15f, 0.3f, 2.4f}, 0.24f},
    {{-5.2f, -21.5f}, 1.6f, 1.6f, 1.8f, {{{{-7.8f, -5.0f}, 2.5f, 0, 2.5f, 0, 0}, {{-3.4f, -4.0f}, 2.5f, 0, 2.5f, pi, 0}}},
     {4.0f, -36.5f}, 1.4f,
     {{{{10.2f, -27.5f}, 2.8f, quarter, 3.0f, 0, -0.3f}, {{8.0f, -26.0f}, 2.8f, pi + quarter, 3.0f, pi, -0.3f}}},
     {8.0f, -45.7f}, 0.08f, 0, {0.25f, -0.22f, 0.45f, 3.0f}, 0.15f},
});
// clang-format on

PetPose dangling(Species species, float facing, float clock) {
    // The row comes from the species, so the order of the table has to match `four_legged_row`,
    // and the species has to be a four-legged one.
    const DanglingBuild& build = dangling_builds[four_legged_row(species)];
    // `place_pose` multiplies x and tilt by `facing` again, so the two cancel out and the sway
    // goes the same way on the screen for either direction. The swing of the single paws has no
    // such factor and is mirrored.
    const float sway = facing * std::sin(0.55f * clock);
    const auto paw = [clock](const DanglingPaw& limb, float rate, float dx) {
        return limb.rest + Vec2{limb.swing * std::sin(rate * clock + limb.swing_phase) + dx,
                                -limb.lift * std::max(std::sin(rate * clock + limb.lift_phase), limb.lowest)};
    };
    PetPose pose;
    pose.kind = PetPoseKind::Dangling;
    pose.hip = build.hip + Vec2{build.sway * sway, 0};
    pose.chest = build.chest;
    pose.far_hind_paw = paw(build.rear[0], build.rear_rate, build.rear_sway * sway);
    pose.near_hind_paw = paw(build.rear[1], build.rear_rate, build.rear_sway * sway);
    pose.far_front_paw = paw(build.front[0], build.front_rate, 0);
    pose.near_front_paw = paw(build.front[1], build.front_rate, 0);
    pose.head = build.head;
    pose.tilt = build.tilt + build.tilt_sway * sway;
    pose.tail_lift = build.tail[0];
    pose.tail_curl = build.tail[1];
    pose.tail_wag = build.tail[2];
    pose.tail_wag_speed = build.tail[3];
    pose.ear_back = build.ear_back;
    pose.ear_droop = species == Species::Bunny ? 1.0f : 0.0f;
    pose.tongue_out = species == Species::ShibaPup;
    return pose;
}

// Raises the wag but does not calm a tail that is already wagging more or faster.
void wag_at_least(PetPose& pose, float amount, float speed) {
    pose.tail_wag = std::max(pose.tail_wag, amount);
    pose.tail_wag_speed = std::max(pose.tail_wag_speed, speed);
}

// Looks back over its shoulder, up or down.
void look_around(PetPose& pose, const Pet& pet, PetAction action) {
    const float nod = clamp_to(pet.look.y, -1.0f, 1.0f);
    // The look is behind its back. `pose.facing` is relative to the body until `place_pose`, so -1
    // means the head is turned back. Later layers multiply their tilts by it, which is why this
    // one runs first.
    if (pet.look.x * pet.facing < -0.45f) {
        pose.head.x -= 3.0f;
        pose.facing = -1;
    }
    // Only an upward look lifts the head: a `look.y` of -1 raises it by 2 and tilts it by -0.32,
    // while 0.5 leaves its height alone and tilts it by 0.16. A negative tilt points up.
    pose.head.y += 2.0f * std::min(nod, 0.0f);
    pose.tilt = (action == PetAction::LookUp ? -0.5f : 0.32f * nod) * pose.facing;
}

// Runs on the time that is left, not on the clock of the animation. `pet.facing` cancels out in
// `place_pose`, and the head swings twice as far as the chest.
void shake_snow_off(PetPose& pose, const Pet& pet) {
    const float wave = pet.facing * 2.2f * std::sin(48.0f * pet.shake_off_left);
    pose.chest.x += 0.5f * wave;
    pose.head.x += wave;
}

// Works on the ears the action has set: good moods add to them, tired, dizzy and grumpy ones lay
// them back at least so far, and a startled one replaces them. A sleeper in a good mood is left as
// it is, so its tail stays still.
void show_mood(PetPose& pose, Mood mood, bool asleep) {
    switch (mood) {
        case Mood::Content:
        case Mood::Laughing:
        case Mood::InLove:
            if (asleep) return;
            pose.ear_back += 0.2f;
            wag_at_least(pose, 0.32f, 3.2f);
            return;
        case Mood::Startled:
            pose.ear_back = -0.15f;
            return;
        case Mood::Drowsy:
        case Mood::Asleep:
        case Mood::Yawning:
            pose.ear_back = std::max(pose.ear_back, 0.4f);
            return;
        case Mood::Dizzy:
            pose.ear_back = std::max(pose.ear_back, 0.5f);
            return;
        case Mood::Grumpy:
            pose.ear_back = std::max(pose.ear_back, 0.45f);
            return;
        default:
            return;
    }
}

// The body bobs up once for every `pi` of the phase, as the sine is taken without its sign. The
// head tilts at half the phase and needs `4 * pi` for one swing to both sides, which is four
// beats.
void move_to_music(PetPose& pose, float level, float phase) {
    const float beat = level * std::fabs(std::sin(phase));
    pose.chest.y -= 1.1f * beat;
    pose.head.y -= 2.5f * beat;
    pose.tilt -= 0.08f * beat * pose.facing;
    pose.head_tilt += 0.09f * level * std::sin(0.5f * phase) * pose.facing;
    pose.ear_back += 0.1f * level * beat + 0.2f * level * std::sin(phase);
    wag_at_least(pose, 0.24f * level, 3.6f);
}

// Spreads the legs and lowers the body, never into the ground.
void squash(PetPose& pose, const PetAppearance& look, float amount) {
    const float hip_low = -1.06f * look.hip_radius;
    const float chest_low = -1.04f * look.chest_radius;
    for (Vec2* point : {&pose.hip, &pose.far_hind_paw, &pose.near_hind_paw}) point->x -= 2.4f * amount;
    for (Vec2* point : {&pose.chest, &pose.far_front_paw, &pose.near_front_paw}) point->x += 2.4f * amount;
    // Goes 56% of the way to the low height at full amount, then holds the hip at least 0.92 radii
    // above the ground. From -20 with a radius of 6, the low height is -6.36 and the hip ends at
    // -12.36.
    pose.hip.y = std::min(pose.hip.y + 0.56f * amount * (hip_low - pose.hip.y), -0.92f * look.hip_radius);
    pose.chest.y = std::min(pose.chest.y + 0.6f * amount * (chest_low - pose.chest.y), -0.9f * look.chest_radius);
    // Comes on top of the 2.4 above, so at full amount the far hind paw slides back by 5.4 and the
    // near one by 4, and the legs spread instead of moving as a block.
    pose.far_hind_paw.x -= 3.0f * amount;
    pose.near_hind_paw.x -= 1.6f * amount;
    pose.far_front_paw.x += 3.4f * amount;
    pose.near_front_paw.x += 2.2f * amount;
    pose.head.x += 1.6f * amount;
    // Measures from the chest that has just been lowered, so the chest has to be done first.
    pose.head.y += 0.52f * amount * (pose.chest.y - 0.68f * look.head_ry - pose.head.y);
    pose.tilt += 0.14f * amount * pose.facing;
    pose.ear_back = std::max(pose.ear_back, 0.46f * amount);
    pose.squash = amount;
    pose.kind = PetPoseKind::Squashed;
}

// Overlays

void set_tail(PetPose& pose, float lift, float wag, float wag_speed) {
    pose.tail_lift = lift;
    pose.tail_wag = wag;
    pose.tail_wag_speed = wag_speed;
}

// A positive breath rears back and up, a negative one throws the head forward and down, and the
// narrow band around 0 holds a fixed pose with the head slightly back. Beyond 1 either way the
// movement grows no further.
void sneeze(PetPose& pose, const PoseBuild& b, float breath) {
    const PetAppearance& look = b.look;
    // Small animals move less: a chest height of 12 gives 0.8 of the full movement, and the limits
    // keep the extremes between 0.42 and 1.05.
    const float build = clamp_to(look.chest_height / 15.0f, 0.42f, 1.05f);
    const float amount = std::min(std::fabs(breath), 1.0f);
    const float chest_low = -0.92f * look.chest_radius;
    if (breath > 0.01f) {
        pose.chest = {pose.chest.x - 1.6f * amount * build, std::min(pose.chest.y - 2.2f * amount * build, chest_low)};
        // The second part is a tremble that goes the same way on the screen whichever way it
        // faces; the first part is always away from where the body points.
        pose.head.x -= 3.4f * amount * build + b.on_screen(0.9f * amount * std::sin(1.1f * b.clock));
        pose.head.y -= 3.2f * amount * build;
        pose.tilt = -0.58f * amount * pose.facing;
        pose.head_tilt = -0.22f * amount * pose.facing;
        pose.ear_back = 0.58f * amount;
        pose.body_scale = 1.0f + 0.07f * amount;
    } else if (breath < -0.01f) {
        pose.chest = {pose.chest.x + 2.2f * amount * build, std::min(pose.chest.y + 2.2f * amount * build, chest_low)};
        pose.head.x += 4.4f * amount * build;
        pose.head.y = std::min(pose.head.y + 2.4f * amount * build, -0.92f * look.head_ry);
        pose.tilt = 0.54f * amount * pose.facing;
        pose.head_tilt = 0.24f * amount * pose.facing;
        pose.ear_back = 0.85f * amount;
    } else {
        pose.chest.y = std::min(pose.chest.y, chest_low);
        pose.head.x -= 1.6f * build;
        pose.tilt = -0.28f * pose.facing;
        pose.ear_back = 0.25f;
    }
}

// Fakes a turn in a side view by drawing hip and chest together around their middle. With the hip
// at -6 and the chest at 6, a quarter turn leaves 36% of the length: the chest comes to 2.16, the
// hip to -4.36 with its extra 2.2. The paws stay where they were.
void spin(PetPose& pose, const PetAppearance& look, float angle) {
    const float along = 0.36f + 0.64f * std::fabs(std::cos(angle));
    const float across = std::fabs(std::sin(angle));
    const float middle = 0.5f * (pose.hip.x + pose.chest.x);
    pose.hip = {middle + (pose.hip.x - middle) * along - 2.2f * across, pose.hip.y - 1.8f * across};
    pose.chest = {middle + (pose.chest.x - middle) * along, pose.chest.y - 3.6f * across};
    // Uses the hip and chest already moved, so the head sits 28% of the way back from the chest
    // and, with `facing` at -1, looks towards the tail.
    pose.head = {pose.chest.x + 0.28f * (pose.hip.x - pose.chest.x),
                 pose.chest.y - 0.9f * across - 0.68f * look.head_rise};
    pose.facing = -1;
    pose.tilt = -0.32f;
    pose.tail_curl = 1.8f;
    set_tail(pose, 1.45f, 0.45f, 4);
}

void sink(PetPose& pose, float depth) {
    // Shifts the listed points alike, so the shape is kept. A depth of 0.5 lowers them by 10.5,
    // and from 1.2 on it stays at 25.2.
    const float down = 21.0f * clamp_to(depth, 0.0f, 1.2f);
    for (Vec2* point : {&pose.hip, &pose.chest, &pose.head, &pose.far_hind_paw, &pose.near_hind_paw,
                        &pose.far_front_paw, &pose.near_front_paw}) {
        point->y += down;
    }
    if (depth < 0.65f) pose.ear_back = -0.18f;
}

// Licks its paw and washes its face with it, in turns.
void lick_paw(PetPose& pose, const PetAppearance& look, float phase) {
    const float wave = std::sin(phase);
    // Overshoots 0 and 1 on purpose of the blend: once the slow sine is beyond about 0.42 either
    // way, the paw stays fully at the cheek or at the tongue, and it changes over in between.
    const float washing = smoothstep(0.5f + 1.2f * std::sin(0.45f * phase));
    const Vec2 at_tongue{0.58f * look.head_rx + 0.7f * look.muzzle_length, 0.78f * look.head_ry + 1.4f * wave};
    const Vec2 at_cheek{0.45f * look.head_rx + 2.2f * wave, -0.1f * look.head_ry + 4.0f * wave};
    pose.head.y += 1.6f * wave + (1.0f - washing) * (2.2f - 0.4f * wave);
    // Is fixed to the head after its nod, so the head's height has to be set before.
    pose.near_front_paw = pose.head + mix(at_tongue, at_cheek, washing);
    // Pulls the tilt towards the licking one while the paw is at the tongue; at the cheek the tilt
    // found in the pose is left alone.
    pose.tilt += (1.0f - washing) * ((0.36f + 0.12f * wave) * pose.facing - pose.tilt);
    pose.head_tilt = -0.34f * washing * std::max(wave, 0.0f) * pose.facing;
    pose.tongue_out = washing < 0.5f;
}

// Leans back and swells while the breath is positive, lunges forward while it is negative. Between
// -0.01 and 0.01 the pose stays untouched, unlike in `sneeze`.
void puff(PetPose& pose, float breath) {
    const float amount = std::min(std::fabs(breath), 1.0f);
    if (breath > 0.01f) {
        pose.chest = pose.chest + Vec2{-2.5f, -2.0f} * amount;
        pose.head = pose.head + Vec2{-4.5f, -3.5f} * amount;
        pose.tilt = -0.52f * amount * pose.facing;
        pose.ear_back = 0.45f * amount;
        pose.body_scale = 1.0f + 0.1f * amount;
    } else if (breath < -0.01f) {
        pose.chest.x += 3.8f * amount;
        pose.head = pose.head + Vec2{6.8f, -0.8f} * amount;
        pose.tilt = -0.18f * amount * pose.facing;
        pose.ear_back = 0.85f * amount;
    }
}

void sneak(PetPose& pose, float clock) {
    // The low power lifts a paw quickly and keeps it high: half a sine gives about 4.4 of the 6.5
    // px. The sine has to be cut at 0 first, as a negative number to a broken power is not a
    // number.
    const auto lift = [clock](float phase) { return -6.5f * std::pow(std::max(std::sin(clock + phase), 0.0f), 0.55f); };
    // Diagonal paws share a phase, far hind with near front, so one pair stands while the other is
    // raised. The heights count from the ground, whatever the hip and chest do below.
    pose.far_hind_paw = {pose.hip.x + 0.4f, lift(pi)};
    pose.near_hind_paw = {pose.hip.x - 1.6f, lift(0)};
    pose.far_front_paw = {pose.chest.x - 0.1f, lift(0)};
    pose.near_front_paw = {pose.chest.x - 1.9f, lift(pi)};
    pose.hip.y += 2.6f;
    pose.chest.y += 3.6f;
    pose.head = pose.head + Vec2{2.4f, 3.2f};
    pose.tilt = 0.18f * pose.facing;
    pose.tail_lift = 0.25f;
    pose.tail_wag = 0.1f;
    pose.ear_back = -0.25f;
}

// Waves its limbs on its back; an odd flag lets the hind legs lead.
void make_snow_angel(PetPose& pose, const PoseBuild& b, const PoseOverlay& overlay) {
    // The front paws sweep in opposite directions. At a wave of 1 the far one is 12.5 ahead of the
    // chest and 21 above the feet, the near one 10.5 behind it and 11.5 up.
    const float wave = clamp_to(overlay.a, -1.0f, 1.0f);
    pose.far_front_paw = {pose.chest.x + 1.0f + 11.5f * wave, -16.25f - 4.75f * wave};
    pose.near_front_paw = {pose.chest.x + 1.0f - 11.5f * wave, -16.25f + 4.75f * wave};
    if (overlay.flag % 2 == 1) {
        // Takes `overlay.a` before it is limited, at a pace of its own, so the hind legs do not
        // keep time with the front ones. With an even flag they follow the same wave, smaller.
        const float own = std::sin(1.3f * overlay.a + 0.5f);
        pose.far_hind_paw = {pose.hip.x - 1.0f - 9.5f * own, -14.75f - 4.25f * own};
        pose.near_hind_paw = {pose.hip.x - 1.0f + 9.5f * own, -14.75f + 4.25f * own};
    } else {
        pose.far_hind_paw = {pose.hip.x - 1.0f + 8.55f * wave, -14.75f + 3.825f * wave};
        pose.near_hind_paw = {pose.hip.x - 1.0f - 8.55f * wave, -14.75f - 3.825f * wave};
    }
    if (overlay.flag == 1) {
        // Comes after the hind paws are placed from the hip, so the body rocks while they do not
        // move along.
        pose.hip.x += b.on_screen(2.2f * wave);
        pose.head_tilt = 0.28f * wave * pose.facing;
    }
}

// Many cases set tilt and ears outright instead of adding to them, and so replace what mood, music
// and landing have done. That is why this layer comes last. A kind without a case leaves the pose
// as it is.
void apply_overlay(PetPose& pose, const PoseBuild& b, const PoseOverlay& overlay, Mood mood) {
    const PetAppearance& look = b.look;
    switch (overlay.kind) {
        case PoseOverlayKind::Sniff: {
            const float wave = std::sin(1.6f * b.clock);
            pose.chest.y += 3.6f;
            pose.head.x += 4.0f;
            // Keeps a tenth of the head's height and adds most of its own radius, which brings a
            // high and a low head alike near the ground. From -40 with a `head_ry` of 7 it comes
            // to about -9.8.
            pose.head.y = 0.1f * pose.head.y - 0.9f * 0.92f * look.head_ry + 1.8f * wave;
            pose.tilt = (0.58f + 0.12f * wave) * pose.facing;
            set_tail(pose, 1.15f, 0.35f, 9);
            pose.ear_back = -0.2f;
            return;
        }
        case PoseOverlayKind::ReachUp: {
            const float reach = clamp_to(overlay.a, 0.0f, 1.0f);
            pose.chest.y -= 1.5f * reach;
            pose.head.y -= 2.5f + 2.5f * reach;
            pose.tilt = -(0.52f + 0.36f * reach) * pose.facing;
            pose.ear_back = -0.18f;
            return;
        }
        case PoseOverlayKind::Sneeze:
            sneeze(pose, b, overlay.a);
            return;
        case PoseOverlayKind::Spin:
            spin(pose, look, overlay.a);
            return;
        case PoseOverlayKind::Sink:
            sink(pose, overlay.a);
            return;
        case PoseOverlayKind::Lean: {
            const float tilt = clamp_to(overlay.a, -0.95f, 0.95f);
            // `b` moves it along the way it faces and `c` down; the head goes farther than the
            // chest, so the neck bends with the lean.
            pose.chest = pose.chest + Vec2{3.0f * overlay.b, 3.2f * overlay.c};
            pose.head = pose.head + Vec2{5.5f * overlay.b, 5.5f * overlay.c};
            pose.tilt = tilt * pose.facing;
            pose.head_tilt = 0.65f * tilt * pose.facing;
            pose.ear_back = mood == Mood::Drowsy || mood == Mood::Asleep ? 0.28f : -0.26f;
            return;
        }
        case PoseOverlayKind::PawToMouth:
            lick_paw(pose, look, overlay.a);
            return;
        // Reached only by actions that `own_kind` does not turn into `Zooming`, such as `Attend`.
        case PoseOverlayKind::Run:
            pose.chest = pose.chest + Vec2{3.8f, 2.2f};
            pose.head = pose.head + Vec2{5.2f, 2.4f};
            pose.tilt = 0.24f * pose.facing;
            set_tail(pose, 0.15f, 0.3f, 3);
            pose.ear_back = 0.88f;
            return;
        case PoseOverlayKind::Puff:
            puff(pose, overlay.a);
            return;
        case PoseOverlayKind::RainSway:
            pose.head.y -= 1.1f * std::fabs(overlay.a);
            pose.tilt = (0.08f * overlay.a - 0.12f) * pose.facing;
            wag_at_least(pose, 0.24f, 3.4f);
            pose.ear_back = -0.15f;
            return;
        case PoseOverlayKind::PawsToFace:
            pose.head.y += 1.1f * overlay.a;
            // Both paws hang on the head after its nod and so stay at the face.
            pose.far_front_paw = pose.head + Vec2{look.face_offset.x + 0.8f, -look.face_offset.y + 1.5f * overlay.a};
            pose.near_front_paw = pose.far_front_paw - Vec2{0.4f, 0};
            pose.head_tilt = (0.08f * overlay.a - 0.08f) * pose.facing;
            wag_at_least(pose, 0.24f, 3.5f);
            pose.ear_back = 0.14f;
            return;
        case PoseOverlayKind::Sneak:
            sneak(pose, b.clock);
            return;
        case PoseOverlayKind::SnowAngel:
            make_snow_angel(pose, b, overlay);
            return;
        default:
            return;
    }
}

// Climbing, perching and tumbling have a kind whatever the overlay; running gives one only to the
// upright actions listed. Without a value the pose is built by `action_pose` and the layers.
std::optional<PetPoseKind> own_kind(PetAction action, const PoseOverlay& overlay) {
    switch (action) {
        case PetAction::Climb:
            return PetPoseKind::Climb;
        case PetAction::Perch:
            return PetPoseKind::Perch;
        case PetAction::Tumble:
            return PetPoseKind::Tumble;
        case PetAction::Rest:
        case PetAction::Stand:
        case PetAction::Walk:
        case PetAction::Hop:
        case PetAction::Bound:
            if (overlay.kind == PoseOverlayKind::Run) return PetPoseKind::Zooming;
            return std::nullopt;
        default:
            return std::nullopt;
    }
}

PetPose solved_pose(const PetAppearance& look, PetAction action, const Pet& pet, const PoseOverlay& overlay, Vec2 feet,
                    float scale) {
    // Being held wins over everything else: neither overlay, mood nor landing changes this pose.
    // `action` may differ from `pet.action`, as the caller chooses it.
    if (action == PetAction::Dangle || pet.carried) {
        PetPose pose = dangling(pet.species, pet.facing, pet.anim_clock);
        place_pose(pose, feet, pet.facing, scale);
        return pose;
    }
    if (const std::optional<PetPoseKind> kind = own_kind(action, overlay)) {
        // Gets feet, facing and scale itself, so `place_pose` is not applied here.
        return special_pose(look, pet.species, pet.facing, pet.anim_clock, *kind, feet, scale);
    }

    // A skid counts as a landing of at least 0.65, which makes the legs 0.857 of their height. A
    // full landing leaves 0.78.
    const float landing = clamp_to(action == PetAction::Skid ? std::max(pet.squash, 0.65f) : pet.squash, 0.0f, 1.0f);
    const float standing = 1.0f - 0.22f * landing;
    const PoseBuild build{look,
                          pet.species,
                          pet.facing,
                          pet.anim_clock,
                          look.hip_height * standing,
                          look.chest_height * standing,
                          pet.hind_stretch};
    PetPose pose = action_pose(build, action);

    const bool at_rest = action == PetAction::Rest || action == PetAction::Stand || action == PetAction::Attend;
    // A curled hedgehog counts as awake, so a good mood still shows on it.
    const bool asleep = action == PetAction::Sleep || (action == PetAction::Curl && pet.species != Species::Hedgehog);
    if (at_rest || action == PetAction::LookUp) look_around(pose, pet, action);
    if (pet.shake_off_left > 0) shake_snow_off(pose, pet);
    const Mood mood = pet.action == PetAction::Dangle ? shown_mood(pet) : pet.mood;
    show_mood(pose, mood, asleep);
    // Has to follow `show_mood`, which may push the ears outside this range.
    if (action == PetAction::Shaking) pose.ear_back = clamp_to(pose.ear_back, -0.12f, 0.42f);
    // Both actions have to be at rest: `at_rest` looks at the one being solved, `music_level` at
    // the companion's current one.
    if (const float music = music_level(pet); at_rest && music > 0) move_to_music(pose, music, pet.music_phase);
    // These lie low or have the body in a position of their own, so a landing does not spread
    // their legs, though it still lowers the heights in `build`.
    const bool can_be_squashed =
        action != PetAction::Sleep && action != PetAction::Curl && action != PetAction::Digging;
    if (can_be_squashed && landing > 0.05f) squash(pose, look, landing);
    apply_overlay(pose, build, overlay, mood);

    place_pose(pose, feet, pet.facing, scale);
    return pose;
}

}  // namespace

// Mirrors x, scales and moves to the feet. With feet at (100, 200), facing -1 and scale 2, the
// point (4, -36.5) lands on (92, 127). A second call would scale and mirror again, so a pose goes
// through here once.
void place_pose(PetPose& pose, Vec2 feet, float facing, float scale) {
    const auto placed = [&](Vec2 point) { return feet + Vec2{facing * point.x, point.y} * scale; };
    if (pose.scratch_paw) pose.scratch_paw = placed(*pose.scratch_paw);
    for (Vec2* point : {&pose.hip, &pose.chest, &pose.head, &pose.far_hind_paw, &pose.near_hind_paw,
                        &pose.far_front_paw, &pose.near_front_paw}) {
        *point = placed(*point);
    }
    // A head turned back (-1) on a body that faces left (-1) ends up facing right (1). The tilts
    // change sign with the body in the same way.
    pose.facing *= facing;
    pose.tilt *= facing;
    pose.head_tilt *= facing;
}

// The first source that applies wins. `play` and group play count even when their overlay is
// `None` and so silence fidgets, while a scene without an overlay lets the later ones through. The
// result is a reference into the companion, to be used while that is alive and unchanged.
const PoseOverlay& Pet::active_overlay() const {
    const auto is_set = [](const PoseOverlay& overlay) { return overlay.kind != PoseOverlayKind::None; };
    if (play) return play->overlay;
    if (in_scene && is_set(scene_overlay)) return scene_overlay;
    if (in_group_play) return play_overlay;
    return is_set(fidget_overlay) ? fidget_overlay : beat_overlay;
}

// While held, a neutral or laughing mood gives way to the one the species has for being carried;
// others still show. Otherwise a mood that is set wins, and climbing, perching or tumbling only
// colours a neutral one.
Mood shown_mood(const Pet& pet) {
    if (pet.carried || pet.action == PetAction::Dangle) {
        const bool plain = pet.mood == Mood::Neutral || pet.mood == Mood::Laughing;
        return plain ? companion_profile(pet.species).when_carried : pet.mood;
    }
    if (pet.mood != Mood::Neutral) return pet.mood;
    if (pet.action == PetAction::Climb || pet.action == PetAction::Perch) return Mood::Curious;
    return pet.action == PetAction::Tumble ? Mood::Startled : Mood::Neutral;
}

float music_level(const Pet& pet) {
    const bool at_rest =
        pet.action == PetAction::Rest || pet.action == PetAction::Stand || pet.action == PetAction::Attend;
    const bool free = !pet.in_scene && !pet.in_group_play && !pet.play && pet.dizzy_left <= 0 && pet.stunned_left <= 0;
    // The result is either 0 or above 0.25 and at most 1. An infinite level counts as silence
    // rather than as full volume.
    const bool heard = pet.music_pulse && std::isfinite(pet.audio_level) && pet.audio_level > 0.25f;
    return at_rest && free && heard ? std::min(pet.audio_level, 1.0f) : 0.0f;
}

PetPose solve_pet_pose(const PetAppearance& look, PetAction action, const Pet& pet, const PoseOverlay& overlay,
                       Vec2 feet, float scale) {
    PetPose pose = solved_pose(look, action, pet, overlay, feet, scale);
    // Has to wait for all layers, since mood, music and overlays may still change the speed of the
    // wag.
    pose.tail_phase = pet.anim_clock * pose.tail_wag_speed;
    return pose;
}

// Returns one foot in sprite px. A phase below 0.5 means the near foot, and the cosine of the
// phase sets the two apart. `lean`, `drop`, `lift` and `lift_factor` are used as px already, while
// `swing_x` and `swing_y` are still scaled here. With y down, a negative `lift` raises the ground
// line.
Vec2 bird_foot(float phase, bool penguin, PetAction action, const Pet& pet, Vec2 feet, Vec2 frame_point, Vec2 direction,
               float lean, float drop, float lift, float swing_x, float swing_y, float lift_factor, float scale) {
    const PoseOverlay& overlay = pet.active_overlay();
    const float f = pet.facing;
    const float fs = f * scale;
    const float clock = pet.anim_clock;
    const bool near = phase < 0.5f;
    const float ground_y = feet.y + lift;
    switch (action) {
        case PetAction::Digging: {
            const float reach = (penguin ? 1.4f : 1.8f) * fs;
            const float kick = std::sin(8.0f * clock + phase);
            // Goes from the frame point along the body, then across it by part of `lean`, using
            // the direction turned by a quarter, and lastly back and up with the kick.
            return frame_point + direction * reach + Vec2{-direction.y, direction.x} * (0.46f * lean) -
                   Vec2{(2.6f * kick + (near ? 4.4f : -0.2f)) * fs, (2.2f * kick + 10.6f) * scale};
        }
        case PetAction::Sprawl:
        case PetAction::Sliding:
            // Stays behind the frame point and ignores `lift`. The cut sine lets the foot paddle
            // upwards only, from 1.5 to 4.3 unit px above the feet.
            return {frame_point.x - (1.4f * scale + lean) * f + 1.5f * scale * std::cos(phase),
                    feet.y - 1.5f * scale - 2.8f * scale * std::max(std::sin(phase + 9.0f * clock), 0.0f)};
        case PetAction::Roll: {
            if (overlay.kind == PoseOverlayKind::SnowAngel) {
                // The near foot follows the overlay. The far one mirrors it at 0.9, or with a flag
                // swings at its own pace. Both are highest in the middle of the sweep, where the
                // wave is 0.
                const float wave = near                ? overlay.a
                                   : overlay.flag != 0 ? std::sin(1.4f * overlay.a + 0.5f)
                                                       : -0.9f * overlay.a;
                return {frame_point.x + (penguin ? 2.8f : 1.8f) * fs * direction.x - 0.38f * lean * direction.y +
                            (6.8f * wave - 0.8f) * fs,
                        frame_point.y - (penguin ? 1.1f : 1.3f) * drop - 4.5f * scale * (1.0f - std::fabs(wave))};
            }
            // The foot pedals round an ellipse above the body, wider than it is high.
            const float turn = phase + 4.2f * clock;
            return {
                frame_point.x + (penguin ? 2.0f + 2.4f * std::cos(turn) : 2.8f + 2.8f * std::cos(turn)) * fs,
                frame_point.y - (penguin ? 1.12f : 1.34f) * drop - (penguin ? 1.8f : 2.2f) * scale * std::sin(turn)};
        }
        case PetAction::Stretching:
            // The near foot slides from 2 ahead to 5.8 behind as the stretch goes from 0 to 1. The
            // far one stands as usual, by way of the last line.
            if (near) return {feet.x + (2.0f - 7.8f * smoothstep(pet.hind_stretch)) * fs, feet.y};
            break;
        case PetAction::Wobbling:
            return {feet.x + (near ? 5.2f : -5.2f) * fs,
                    feet.y - 2.5f * scale * std::max(std::sin(clock + phase), 0.0f)};
        case PetAction::Walk:
        case PetAction::Peer: {
            const float up = std::max(std::sin(clock + phase), 0.0f);
            const float raised = overlay.kind == PoseOverlayKind::Sneak ? std::pow(up, 0.55f) : up;
            // The foot moves forward while the sine is positive and it is raised, and back along
            // the ground while it is negative. At an angle of 0 it is farthest back, at `pi`
            // farthest ahead, and halfway between it is at its highest.
            return {feet.x - swing_x * fs * std::cos(clock + phase), ground_y - swing_y * scale * raised};
        }
        case PetAction::Hop:
        case PetAction::Bound:
            // Both feet leave the ground together. Their small offset uses `scale` without the
            // facing, so it is not mirrored.
            return {feet.x + 1.5f * scale * std::cos(phase), ground_y - 0.9f * lift_factor};
        case PetAction::Attend:
            if (penguin) return {feet.x + (near ? 6.2f : 3.2f) * fs, ground_y};
            return {feet.x + (3.6f + 1.1f * std::cos(phase)) * fs, ground_y};
        case PetAction::LieAwake:
            if (penguin) {
                return {frame_point.x - ((near ? 3.2f : 1.4f) * scale + 0.92f * lean) * f, ground_y - 0.4f * scale};
            }
            return {feet.x + (3.6f + 1.1f * std::cos(phase)) * fs, ground_y};
        case PetAction::Sleep:
            return {feet.x + (3.6f + 1.1f * std::cos(phase)) * fs, ground_y};
        case PetAction::Rest:
            if (!penguin) return {feet.x + (3.6f + 1.1f * std::cos(phase)) * fs, ground_y};
            break;
        default:
            break;
    }
    // Plain standing, also for a resting penguin and the far foot of a stretch: phase 0 puts the
    // foot 2 unit px ahead, `pi` 2 behind.
    return {feet.x + 2.0f * fs * std::cos(phase), ground_y};
}
