/*
 * Builds the pose for an action from a companion's measures and its clock. action_pose is the way
 * in: it picks a builder by action, and for some actions by species too. A builder holds no state;
 * it usually places hip and chest first, measures head and paws from them, and leaves what it does
 * not set at the defaults of PetPose. The ground is y = 0 and up is negative, with the head end at
 * positive x. Movement within a pose comes from sines of the clock. Some builders start from
 * standing or seated and change the result.
 */
#include "world/poses/pose_actions.h"

#include "base/num.h"
#include "base/vectors.h"

#include <algorithm>
#include <cmath>

using enum Species;

namespace {

// Sets the four values that shape and wag the tail together. A builder that neither calls this nor
// sets the fields by hand keeps the defaults 0.45, 0.3, 0.12 and 1. tail_rest is separate and
// stays as it was.
void set_tail(PetPose& pose, float lift, float curl, float wag, float wag_speed) {
    pose.tail_lift = lift;
    pose.tail_curl = curl;
    pose.tail_wag = wag;
    pose.tail_wag_speed = wag_speed;
}

// Resting

PetPose standing(const PoseBuild& b) {
    const float half = 0.5f * b.look.body_length;
    const float breath = std::sin(0.9f * b.clock);
    PetPose pose;
    pose.hip = {-half, -b.hip_height + 0.15f * breath};
    pose.chest = {half, -b.chest_height + 0.5f * breath};
    // The far paws are set ahead of the near ones, by 2 px behind and 1.8 px in front, so that
    // both show. With a body_length of 20 the hind paws are at -8.5 and -10.5, the front paws at
    // 11 and 9.2.
    pose.far_hind_paw = {-half + 1.5f, 0};
    pose.near_hind_paw = {-half - 0.5f, 0};
    pose.far_front_paw = {half + 1.0f, 0};
    pose.near_front_paw = {half - 0.8f, 0};
    pose.head = pose.chest + Vec2{b.look.head_forward, -b.look.head_rise};
    return pose;
}

PetPose looking_up(const PoseBuild& b) {
    PetPose pose = standing(b);
    pose.head.y -= 2.5f;
    pose.tilt = -0.5f;
    return pose;
}

PetPose seated(const PoseBuild& b) {
    const PetAppearance& look = b.look;
    const float length = look.body_length;
    const float hip_radius = look.hip_radius;
    const float paw_y = b.by_species(0, {{Reindeer, -0.8f}});
    // The Reindeer and the Hedgehog measure the chest from its radius, not from its standing
    // height, which keeps it near the ground: 1.02 radii puts the Reindeer's lower edge just 0.02
    // radii above it. The others sit with the chest higher than when standing.
    const float chest_up = b.by_species(1.14f * b.chest_height, {{Bunny, 1.22f * b.chest_height},
                                                                 {Reindeer, 1.02f * look.chest_radius},
                                                                 {Hedgehog, 1.44f * look.chest_radius}});
    PetPose pose;
    pose.kind = PetPoseKind::Seated;
    pose.hip = {-length * b.by_species(0.28f, {{Bunny, 0.2f}, {Reindeer, 0.42f}}),
                -hip_radius * b.by_species(1.0f, {{Bunny, 0.94f}, {Reindeer, 0.9f}, {Hedgehog, 0.8f}})};
    pose.chest = {length * b.by_species(0.24f, {{Bunny, 0.14f}, {Reindeer, 0.4f}, {Hedgehog, 0.16f}}),
                  -chest_up + 0.5f * std::sin(0.9f * b.clock)};
    const float far_rear =
        b.by_species(0.55f * hip_radius, {{Bunny, 0.58f * hip_radius}, {Reindeer, 2.8f}, {Hedgehog, 2.2f}});
    const float near_rear =
        b.by_species(0.8f * hip_radius, {{Bunny, 0.84f * hip_radius}, {Reindeer, 4.2f}, {Hedgehog, 3.4f}});
    pose.far_hind_paw = {pose.hip.x + far_rear, paw_y};
    pose.near_hind_paw = {pose.hip.x + near_rear, paw_y};
    pose.far_front_paw = {pose.chest.x + b.by_species(2.8f, {{Bunny, 0.6f}, {Reindeer, -2.0f}, {Hedgehog, 0.6f}}),
                          paw_y};
    pose.near_front_paw = {pose.chest.x + b.by_species(1.0f, {{Bunny, 1.5f}, {Reindeer, -2.6f}, {Hedgehog, 1.4f}}),
                           paw_y};
    pose.head = pose.chest +
                Vec2{look.head_forward * b.by_species(0.52f, {{Bunny, 0.54f}, {Reindeer, 0.7f}, {Hedgehog, 0.72f}}),
                     -look.head_rise * b.by_species(0.94f, {{Bunny, 0.96f}, {Reindeer, 1.02f}, {Hedgehog, 2.6f}})};
    set_tail(pose, b.by_species(-0.15f, {{Bunny, -0.1f}, {Reindeer, 0.15f}, {Hedgehog, 0.45f}}),
             b.by_species(1.0f, {{Bunny, 0.8f}, {Reindeer, 0.2f}, {Hedgehog, 0.3f}}), 0.12f, 1);
    pose.tail_rest = b.by_species(0, {{SnowFox, 1.0f}, {Kitten, 1.0f}});
    pose.ear_back = b.by_species(0, {{Bunny, 0.16f}});
    pose.sit = b.by_species(1, {{Reindeer, 0.65f}});
    pose.tuck = b.by_species(0, {{Reindeer, 1.0f}});
    return pose;
}

PetPose scratching(const PoseBuild& b) {
    PetPose pose = seated(b);
    const float beat = std::sin(b.clock);
    // The paw is placed from the head before the head moves back by 0.4 px; swapping the two steps
    // would shift the paw as well. It sweeps 1.15 px up and down but only 0.65 px sideways. No
    // other builder here fills scratch_paw.
    pose.scratch_paw =
        pose.head + Vec2{-0.72f * b.look.head_rx + b.on_screen(0.65f * beat), 0.04f * b.look.head_ry + 1.15f * beat};
    pose.head.x -= 0.4f;
    pose.tilt = 0.24f;
    pose.tail_wag = 0.32f;
    pose.tail_wag_speed = 4;
    pose.ear_back = 0.28f;
    return pose;
}

// One front paw is at the muzzle, the Bunny's both. The Reindeer lowers its head to a leg instead.
PetPose grooming(const PoseBuild& b) {
    const PetAppearance& look = b.look;
    const float length = look.body_length;
    const float breath = 0.5f * std::sin(0.9f * b.clock);
    const float lick = std::sin(3.8f * b.clock);
    const float paw_y = b.by_species(0, {{Reindeer, -0.8f}});
    const float chest_up = b.by_species(1.18f * b.chest_height,
                                        {{Reindeer, 1.02f * look.chest_radius}, {Hedgehog, 1.62f * look.chest_radius}});
    PetPose pose;
    pose.kind = PetPoseKind::Grooming;
    pose.hip = {b.by_species(-0.26f * length, {{Reindeer, -0.42f * length}, {Hedgehog, 1.4f}}),
                -look.hip_radius * b.by_species(1.0f, {{Reindeer, 0.9f}, {Hedgehog, 0.86f}})};
    pose.chest = {b.by_species(0.24f * length, {{Reindeer, 0.4f * length}, {Hedgehog, 5.8f}}), -chest_up + breath};
    pose.far_hind_paw = {pose.hip.x + b.by_species(0.55f * look.hip_radius, {{Reindeer, 2.8f}}), paw_y};
    pose.near_hind_paw = {pose.hip.x + b.by_species(0.8f * look.hip_radius, {{Reindeer, 4.2f}}), paw_y};
    pose.far_front_paw = {pose.chest.x + 0.8f, 0};

    if (b.species == Reindeer) {
        pose.head = {0.14f * length, pose.chest.y - 0.4f * look.head_rise + 1.1f * lick};
        pose.far_front_paw = {pose.chest.x - 2.0f, paw_y};
        pose.near_front_paw = {pose.chest.x - 2.6f, paw_y};
    } else if (b.species == Hedgehog) {
        pose.head = {11, pose.chest.y - 5.2f + 1.2f * lick};
        pose.near_front_paw = {1.05f * look.head_forward + 8.6f,
                               pose.chest.y + 0.48f * look.head_ry + 2.1f * lick - 4.4f};
    } else {
        const float head_up = 0.84f * look.head_rise;
        // The muzzle is worked out without the lick. Were the bob of the head in it, the paw would
        // carry that movement on top of its own 2.6 px.
        const Vec2 muzzle{pose.chest.x + 0.56f * look.head_forward + 0.58f * look.head_rx + 0.85f * look.muzzle_length,
                          pose.chest.y - head_up + 0.48f * look.head_ry};
        pose.head = {pose.chest.x + 0.56f * look.head_forward, pose.chest.y - head_up + 1.2f * lick};
        // The head moves 1.2 px with the lick and the paw 2.6 px the same way, so the paw rubs 1.4
        // px each way along the muzzle.
        pose.near_front_paw = muzzle + Vec2{0.8f, 2.6f * lick + 1.2f};
        if (b.species == Bunny) {
            // The difference of a sine and a cosine is a wave too, about 1.7 px high and an eighth
            // of a turn behind the near paw, so the two paws do not move as one.
            pose.far_front_paw = muzzle + Vec2{0.2f, 1.2f * lick - 1.2f * std::cos(3.8f * b.clock) + 0.4f};
        }
    }

    pose.tilt = b.by_species(0.34f, {{Reindeer, -0.34f}});
    pose.tail_rest = b.by_species(0, {{SnowFox, 0.9f}, {Kitten, 0.9f}});
    pose.ear_back = b.by_species(0.12f, {{Bunny, 0.22f}, {Reindeer, 0.25f}});
    pose.sit = b.by_species(1, {{Reindeer, 0.65f}});
    pose.tuck = b.by_species(0, {{Reindeer, 1.0f}});
    pose.groom = 1;
    // A lick above 0 means that the head is below its middle place, so the tongue shows on the low
    // part of the stroke, about half of the time.
    pose.tongue_out = lick > b.by_species(0.05f, {{Reindeer, 0.0f}});
    return pose;
}

PetPose lying(const PoseBuild& b) {
    const PetAppearance& look = b.look;
    const float length = look.body_length;
    const float breath = b.by_species(0.15f, {{Hedgehog, 0.125f}}) * std::sin(0.9f * b.clock);
    const float reach = 0.85f * look.chest_radius;
    const float rear_y = b.by_species(0, {{Reindeer, -0.8f}});
    PetPose pose;
    pose.kind = PetPoseKind::Lying;
    pose.hip = {-length * b.by_species(0.44f, {{Bunny, 0.32f}, {Hedgehog, 0.42f}}),
                -look.hip_radius * b.by_species(0.86f, {{Bunny, 0.88f}, {Reindeer, 0.84f}, {Hedgehog, 0.8f}}) + breath};
    pose.chest = {
        length * b.by_species(0.36f, {{Bunny, 0.28f}, {Hedgehog, 0.38f}}),
        -look.chest_radius * b.by_species(0.9f, {{Bunny, 0.92f}, {Reindeer, 0.88f}, {Hedgehog, 0.84f}}) + breath};
    pose.far_hind_paw = {pose.hip.x + b.by_species(2.6f, {{Bunny, 2.5f}, {Reindeer, 3.0f}, {Hedgehog, 1.5f}}), rear_y};
    pose.near_hind_paw = {pose.hip.x + b.by_species(4.5f, {{Bunny, 4.0f}, {Reindeer, 4.4f}, {Hedgehog, 2.4f}}), rear_y};
    // The front paws lie well ahead of the chest, the near one further. For a species without an
    // entry and a chest_radius of 8, reach is 6.8 and the paws are 12 and 13.6 px ahead.
    pose.far_front_paw = {
        pose.chest.x + b.by_species(reach + 5.2f, {{Bunny, 4.5f}, {Reindeer, 6.8f}, {Hedgehog, 2.4f}}), 0};
    pose.near_front_paw = {
        pose.chest.x + b.by_species(reach + 6.8f, {{Bunny, 5.8f}, {Reindeer, 8.6f}, {Hedgehog, 3.2f}}), 0};
    pose.head = pose.chest +
                Vec2{look.head_forward * b.by_species(0.75f, {{Bunny, 0.68f}, {Reindeer, 0.72f}, {Hedgehog, 0.9f}}),
                     -look.head_rise * b.by_species(0.8f, {{Reindeer, 0.88f}, {Hedgehog, 0.55f}})};
    pose.tilt = b.by_species(-0.05f, {{Bunny, 0.0f}, {Reindeer, -0.04f}, {Hedgehog, 0.04f}});
    pose.tail_lift = b.by_species(0.15f, {{Bunny, 0.45f}, {Reindeer, 0.45f}, {Hedgehog, 0.45f}});
    pose.tail_curl = b.by_species(0.4f, {{Bunny, 0.3f}, {Reindeer, 0.3f}, {Hedgehog, 0.3f}});
    pose.tail_rest = b.by_species(0, {{SnowFox, 0.42f}, {Kitten, 0.42f}, {MintDragon, 0.42f}});
    pose.ear_back = b.by_species(0, {{Bunny, 0.24f}});
    pose.lie = 1;
    return pose;
}

PetPose hedgehog_ball(const PoseBuild& b) {
    PetPose pose;
    pose.kind = PetPoseKind::Ball;
    // All points share one centre, so a blend into or out of this pose gathers or spreads the
    // whole body at that point.
    pose.hip = pose.chest = pose.head = pose.far_hind_paw = pose.near_hind_paw = pose.far_front_paw =
        pose.near_front_paw = {0, -1.1f * b.look.hip_radius};
    set_tail(pose, 0.4f, 0.3f, 0.15f, 1.5f);
    return pose;
}

PetPose asleep(const PoseBuild& b) {
    const PetAppearance& look = b.look;
    const float length = look.body_length;
    const float wave = std::sin((b.species == Reindeer ? 0.9f : 0.95f) * b.clock);
    // Breathing out stops at -0.45, so the body's place is held for about a third of each breath.
    // The Reindeer moves through the full wave.
    const float breath = b.species == Reindeer ? wave : std::max(wave, -0.45f);
    PetPose pose;
    pose.kind = PetPoseKind::Asleep;
    pose.lie = 1;
    pose.curl = 1;
    pose.body_scale = 1.0f + b.by_species(0.085f, {{Reindeer, 0.05f}, {Hedgehog, 0.02f}}) * wave;
    if (b.species == Hedgehog) {
        // 0.0168 is 0.84 times the 0.02 of body_scale, so the centre rises in the same share as
        // the body grows and the lower edge hardly moves.
        const float body_y = -look.hip_radius * (0.84f + 0.0168f * wave);
        pose.hip = {-1.8f, body_y};
        pose.chest = {1.8f, body_y};
        pose.head = {5, -0.48f * look.head_ry};
        return pose;
    }

    pose.hip = {-length * b.by_species(0.24f, {{Bunny, 0.26f}, {PolarBear, 0.36f}, {Reindeer, 0.48f}}),
                -look.hip_radius * b.by_species(0.88f, {{Bunny, 0.9f}, {PolarBear, 0.8f}, {Reindeer, 0.8f}}) -
                    b.by_species(0.6875f, {{Bunny, 0.75f}, {Reindeer, 0.315f}}) * breath};
    pose.chest = {length * b.by_species(0.16f, {{Bunny, 0.22f}, {PolarBear, 0.34f}, {Reindeer, 0.44f}}),
                  -look.chest_radius * b.by_species(0.9f, {{Bunny, 0.94f}, {PolarBear, 0.8f}, {Reindeer, 0.82f}}) -
                      b.by_species(1.3125f, {{PolarBear, 1.25f}, {Reindeer, 0.765f}}) * breath};
    const float paw_y = b.by_species(0, {{PolarBear, -0.5f}, {Reindeer, -0.5f}});
    pose.far_hind_paw = {pose.hip.x + b.by_species(3.0f, {{Bunny, 2.0f}, {PolarBear, 3.5f}, {Reindeer, 4.4f}}), paw_y};
    pose.near_hind_paw = {pose.hip.x + b.by_species(4.2f, {{Bunny, 3.0f}, {PolarBear, 5.0f}, {Reindeer, 5.8f}}), paw_y};
    pose.far_front_paw = {pose.chest.x + b.by_species(3.5f, {{Bunny, 1.4f}, {PolarBear, 9.5f}, {Reindeer, -3.4f}}),
                          paw_y};
    pose.near_front_paw = {pose.chest.x + b.by_species(4.2f, {{Bunny, 2.0f}, {PolarBear, 5.5f}, {Reindeer, -4.2f}}),
                           b.by_species(0, {{PolarBear, -0.8f}, {Reindeer, -0.5f}})};
    // The Reindeer's head is placed from the middle of the body, at 0.1 of the length, well behind
    // its chest at 0.44. This goes with the facing of -1 set at the end. The other heads stay
    // ahead of the chest.
    pose.head = {b.by_species(pose.chest.x + 0.3f * look.head_rx, {{Bunny, pose.chest.x + 0.42f * look.head_forward},
                                                                   {PolarBear, pose.chest.x + 6.8f},
                                                                   {Reindeer, 0.1f * length}}),
                 -look.head_ry * b.by_species(0.86f, {{Bunny, 1.02f}, {PolarBear, 0.8f}, {Reindeer, 0.92f}}) -
                     b.by_species(0.625f, {{PolarBear, 0.5625f}, {Reindeer, 0.378f}}) * breath};
    pose.tilt = b.by_species(0.26f, {{Bunny, 0.14f}, {PolarBear, 0.14f}, {Reindeer, -0.16f}});
    pose.head_tilt = b.by_species(0, {{PolarBear, 0.28f}});
    const bool short_tail = b.species == Bunny || b.species == PolarBear || b.species == Reindeer;
    if (short_tail) {
        set_tail(pose, 0.45f, 0.3f, 0.02f, 0.4f);
    } else {
        set_tail(pose, 0.1f, -0.35f, 0.03f, 0.4f);
        pose.tail_rest = 1;
    }
    pose.ear_back = b.by_species(0.3f, {{Bunny, 0.98f}, {PolarBear, 0.22f}, {Reindeer, 0.34f}});
    pose.tuck = b.by_species(0, {{Reindeer, 1.0f}});
    if (b.species == Reindeer) pose.facing = -1;  // its nose on its flank
    return pose;
}

PetPose sprawled(const PoseBuild& b) {
    const float length = b.look.body_length;
    // The second value is a floor for long, slim bodies: it wins once body_length is more than six
    // times chest_radius. With a length of 40 and a radius of 6 the two are 14.72 and 15.2.
    const float reach = std::max(0.26f * length + 0.72f * b.look.chest_radius, 0.38f * length);
    PetPose pose;
    pose.hip = {-0.5f * length, -0.84f * b.look.hip_radius};
    pose.chest = {0.5f * length, -0.84f * b.look.chest_radius};
    pose.far_hind_paw = {-0.84f * length, 0};
    pose.near_hind_paw = {-0.96f * length, 0};
    pose.far_front_paw = {pose.chest.x + reach, 0};
    pose.near_front_paw = {pose.chest.x + reach + 1.6f, 0};
    pose.head = {pose.chest.x + 0.76f * b.look.head_forward + 0.3f * b.look.head_rx, -0.82f * b.look.head_ry};
    pose.tilt = 0.2f;
    set_tail(pose, -0.15f, 0.1f, 0.06f, 1.5f);
    pose.ear_back = 0.6f;
    return pose;
}

PetPose bouncing_low(const PoseBuild& b) {
    const float bounce = 0.5f * std::sin(2.0f * b.clock);
    PetPose pose;
    pose.hip = {-0.45f * b.look.body_length, -0.84f * b.hip_height + bounce};
    pose.chest = {0.42f * b.look.body_length, -0.86f * b.chest_height + bounce};
    pose.far_hind_paw = {pose.hip.x - 1.5f, 0};
    pose.near_hind_paw = {pose.hip.x + 0.5f, 0};
    pose.far_front_paw = {pose.chest.x + 2.5f, 0};
    pose.near_front_paw = {pose.chest.x + 1.0f, 0};
    pose.head = pose.chest + Vec2{b.look.head_forward, -0.95f * b.look.head_rise};
    pose.tilt = -0.12f;
    set_tail(pose, 0.12f, 0.3f, 0.35f, 3);
    pose.ear_back = 0.6f;
    return pose;
}

PetPose skidding(const PoseBuild& b) {
    PetPose pose = standing(b);
    pose.kind = PetPoseKind::Squashed;
    // With up negative, min takes the higher place. It lifts the body when its joints stand lower
    // than its radius allows: a hip_height of 5 with a hip_radius of 8 gives -7.36 in place of
    // about -5.
    pose.hip.y = std::min(pose.hip.y, -0.92f * b.look.hip_radius);
    pose.chest.y = std::min(pose.chest.y, -0.9f * b.look.chest_radius);
    pose.far_hind_paw = pose.near_hind_paw = {pose.hip.x, 0};
    pose.far_front_paw = pose.near_front_paw = {pose.chest.x, 0};
    return pose;
}

// Moving

// A foot of a walk around the place under its joint: forward in the air for 46 % of the phase, then back on the ground.
Vec2 walk_cycle_foot(float stride, float height, float phase) {
    constexpr float swing = 0.46f;
    const float turns = phase / two_pi;
    // floor, not a cut toward zero, keeps u between 0 and 1 for a negative phase as well: -0.25
    // turns become 0.75.
    const float u = turns - std::floor(turns);
    if (u < swing) {
        const float way = pi * u / swing;
        // The cosine carries the foot from -stride to +stride, slow at both ends. The power below
        // 1 widens the top of the arc: half the sine still gives about 0.6 of the height. max
        // matters at the end of the swing, where rounding can make the sine slightly negative and
        // pow would return NaN.
        return {-stride * std::cos(way), -height * std::pow(std::max(std::sin(way), 0.0f), 0.74f)};
    }
    // The foot goes back at an even speed from +stride to -stride, and so meets both ends of the
    // swing without a jump. With a stride of 5 and u = 0.73 it is at 0, right under the joint.
    return {stride - 2.0f * stride * (u - swing) / (1.0f - swing), 0};
}

// Diagonal pairs of feet move together.
void place_trotting_feet(PetPose& pose, float stride, float height, float phase) {
    // The pairs are half a cycle apart. As a swing takes 0.46 of a cycle, less than half, one pair
    // has landed before the other lifts. Hip and chest must have their x before this call.
    const Vec2 leading = walk_cycle_foot(stride, height, phase + pi);
    const Vec2 trailing = walk_cycle_foot(stride, height, phase);
    pose.far_hind_paw = Vec2{pose.hip.x, 0} + leading;
    pose.near_front_paw = Vec2{pose.chest.x, 0} + leading;
    pose.far_front_paw = Vec2{pose.chest.x, 0} + trailing;
    pose.near_hind_paw = Vec2{pose.hip.x, 0} + trailing;
}

PetPose walking(const PoseBuild& b) {
    const PetAppearance& look = b.look;
    const float half = 0.5f * look.body_length;
    PetPose pose;
    if (b.species == Hedgehog) {
        // The body wave runs at twice the phase given to the feet, here and in the other branch,
        // so body and steps stay locked together.
        const float wave = std::sin(4.0f * b.clock);
        const float bob = 2.15f * std::fabs(wave);
        pose.hip = {-half + 1.6f, -b.hip_height - bob + 0.65f * wave - 0.2625f};
        pose.chest = {half + 2.8f, -b.chest_height - bob - 0.65f * wave + 0.9f};
        pose.head = pose.chest + Vec2{look.head_forward + 0.55f * wave + 2.0f,
                                      -look.head_rise + 0.8f * std::cos(4.0f * b.clock) + 0.45f * bob + 0.8325f};
        place_trotting_feet(pose, 2.6f, 1.95f, 2.0f * b.clock);
        pose.tilt = 0.14f + 0.06f * wave;
    } else {
        const float wave = std::sin(2.0f * b.clock);
        // Taller legs give a bigger bob, within limits: a hip_height of 15 gives 1, one of 20 is
        // held at 1.32 and one of 9 at 0.75.
        const float build = clamp_to(look.hip_height / 15.0f, 0.75f, 1.32f);
        const float bob = 2.1f * build * std::fabs(wave);
        pose.hip = {-half, -b.hip_height - bob + 1.05f * build * wave};
        pose.chest = {half, -b.chest_height - bob - 1.05f * build * wave};
        // Adding 0.72 of the bob takes back most of the chest's lift, so the head keeps only 0.28
        // of it and looks steadier.
        pose.head = pose.chest + Vec2{look.head_forward + 0.55f * wave,
                                      -look.head_rise + 0.65f * std::cos(2.0f * b.clock) + 0.72f * bob};
        // The cap on the stride takes hold when hip_height is over 0.6 of body_length. With a
        // length of 20, a hip_height of 15 gives 8.1 and is cut to 7.8, while one of 10 gives 7.6.
        const float stride = std::min(0.1f * look.hip_height + 0.33f * look.body_length, 0.39f * look.body_length);
        place_trotting_feet(pose, stride, 5.0f * clamp_to(look.hip_height / 15.0f, 0.75f, 1.25f), b.clock);
        pose.tilt = 0.04f + 0.07f * wave;
    }
    set_tail(pose, 0.48f, 0.28f, 0.22f, 1.9f);
    pose.ear_back = 0.08f;
    return pose;
}

// What tells one jump from another. height is the lift in px at the top; pitch is a slope,
// multiplied by half the body_length to tip hip and chest against each other.
struct Leap {
    float height = 0;
    float pitch = 0;
    bool kicks = false;  // hind legs thrown back in the air
};

// The spine is long in the air and short on the ground.
PetPose leaping(const PoseBuild& b, const Leap& leap) {
    const PetAppearance& look = b.look;
    // The first half turn of the clock is the flight, the second the crouch on the ground, so at
    // most one of air and crouch is above 0.
    const float air = std::max(std::sin(b.clock), 0.0f);
    const float crouch = std::max(-std::sin(b.clock), 0.0f);
    // The cosine tips the chest up at take-off, levels the body at the top and tips the chest down
    // for the landing. With a pitch of 0.16 and a body_length of 20, hip and chest each move 1.6
    // px at the start.
    const float pitch = leap.pitch * std::cos(b.clock);
    const float half = 0.5f * look.body_length * (1.0f + 0.15f * air - 0.08f * crouch);
    const float height = leap.height * air;
    PetPose pose;
    pose.hip = {-half, -b.hip_height * (1.0f - 0.22f * crouch) - height + 0.5f * look.body_length * pitch};
    pose.chest = {half, -b.chest_height * (1.0f - 0.22f * crouch) - height - 0.5f * look.body_length * pitch};
    pose.head = pose.chest + Vec2{look.head_forward, -look.head_rise - 3.0f * pitch};

    // Multiplying by air keeps the paw at y = 0 during the crouch. At the top it hangs 0.68 of
    // chest_height below the chest, and a positive offset, as for the near paw, puts it a little
    // lower.
    const auto front_paw = [&](float offset) {
        return Vec2{pose.chest.x + 1.1f * offset + air * (7.2f + 0.48f * look.chest_radius),
                    air * (pose.chest.y + 0.68f * look.chest_height + 1.1f * std::max(offset, 0.0f))};
    };
    const auto rear_paw = [&](float offset) {
        const Vec2 place{pose.hip.x + 1.1f * offset - air * (8.6f + 0.34f * look.hip_radius),
                         air * (pose.hip.y + 0.64f * look.hip_height + std::max(offset, 0.0f))};
        // The kick aims behind the hip and, for both offsets used here, above it. smoothstep(air)
        // brings it in fully only at the top and lets it go before the landing, so the paws still
        // meet the ground.
        const Vec2 kick = pose.hip + Vec2{offset - 10.0f, offset - 2.5f};
        return leap.kicks ? mix(place, kick, smoothstep(air)) : place;
    };
    pose.far_front_paw = front_paw(-1.5f);
    pose.near_front_paw = front_paw(1.0f);
    pose.far_hind_paw = rear_paw(-1.0f);
    pose.near_hind_paw = rear_paw(1.5f);
    pose.tilt = -0.8f * pitch;
    set_tail(pose, 0.7f + 0.4f * air, 0.3f, 0.3f, 2.6f);
    pose.ear_back = 0.15f + 0.35f * air;
    return pose;
}

// A smaller jump than leaping: the body keeps its length, the pitch is fixed at 0.07 and there is
// no kick. leap_height is the lift in px at the top.
PetPose hedgehog_leaping(const PoseBuild& b, float leap_height) {
    const PetAppearance& look = b.look;
    const float half = 0.5f * look.body_length;
    const float air = std::max(std::sin(b.clock), 0.0f);
    const float crouch = std::max(-std::sin(b.clock), 0.0f);
    const float pitch = 0.07f * std::cos(b.clock);
    const float height = leap_height * air;
    PetPose pose;
    pose.hip = {-half, -b.hip_height * (1.0f - 0.14f * crouch) - height + 0.3f * look.body_length * pitch};
    pose.chest = {half, -b.chest_height * (1.0f - 0.14f * crouch) - height - 0.3f * look.body_length * pitch};
    pose.head = pose.chest + Vec2{look.head_forward, -look.head_rise - 1.5f * pitch};
    const auto paw = [air](Vec2 joint, float radius, float dx) { return Vec2{joint.x + dx, air * (joint.y + radius)}; };
    pose.far_front_paw = paw(pose.chest, 1.06f * look.chest_radius, -0.08f);
    pose.near_front_paw = paw(pose.chest, 1.06f * look.chest_radius, 0.88f);
    pose.far_hind_paw = paw(pose.hip, 1.04f * look.hip_radius, -0.78f);
    pose.near_hind_paw = paw(pose.hip, 1.04f * look.hip_radius, 0.18f);
    pose.tilt = -0.6f * pitch;
    pose.ear_back = 0.1f + 0.14f * air;
    return pose;
}

PetPose pawing_at_snow(const PoseBuild& b) {
    const bool small = b.species == Hedgehog;
    const float length = b.look.body_length;
    PetPose pose;
    pose.kind = PetPoseKind::RumpUp;
    pose.hip = {-length * (small ? 0.44f : 0.5f), -b.hip_height * (small ? 1.04f : 1.12f)};
    pose.chest = {length * (small ? 0.4f : 0.45f), -b.chest_height * (small ? 0.78f : 0.62f)};
    pose.far_hind_paw = {pose.hip.x - (small ? 0.6f : 1.0f), 0};
    pose.near_hind_paw = {pose.hip.x + (small ? 0.8f : 1.5f), 0};
    // A paw follows a circle whose lower half is cut flat at the ground. The phases are pi apart,
    // so one paw is down while the other is up.
    const auto paw = [&](float phase) {
        const float angle = 1.6f * b.clock + phase;
        const float up = std::max(std::sin(angle), 0.0f);
        return small ? Vec2{pose.chest.x + 1.8f + 2.2f * std::cos(angle), -2.4f * up}
                     : Vec2{pose.chest.x + 3.0f + 4.0f * std::cos(angle), -5.0f * up};
    };
    pose.far_front_paw = paw(0);
    pose.near_front_paw = paw(pi);
    pose.head = pose.chest + (small ? Vec2{1.05f * b.look.head_forward, 0.6f} : Vec2{1.1f * b.look.head_forward, 1.5f});
    pose.tilt = small ? 0.34f : 0.5f;
    if (!small) {
        set_tail(pose, 0.9f, 0.4f, 0.38f, 3);
        pose.ear_back = 0.1f;
    }
    return pose;
}

PetPose stalking(const PoseBuild& b) {
    const float wiggle = std::sin(7.0f * b.clock);
    const float reach = b.look.chest_height <= 16.0f ? 2.4f : 3.2f;
    PetPose pose;
    // The hip swings 0.8 px along the body and lifts at both ends of the swing, since fabs makes
    // two rises out of each wave.
    pose.hip = {-0.5f * b.look.body_length + 0.8f * wiggle, -0.82f * b.hip_height - 1.2f * std::fabs(wiggle)};
    // min takes the higher of the two places, so the crouch does not bring the chest closer to the
    // ground than 1.18 radii. A chest_height of 16 and a chest_radius of 8 give -8.64 and -9.44,
    // and the second is used.
    pose.chest = {0.42f * b.look.body_length, std::min(-0.54f * b.chest_height, -1.18f * b.look.chest_radius)};
    pose.far_hind_paw = {pose.hip.x + 2.5f, 0};
    pose.near_hind_paw = {pose.hip.x + 4.0f, 0};
    pose.far_front_paw = {pose.chest.x + reach, 0};
    pose.near_front_paw = {pose.chest.x + reach - 1.2f, 0};
    pose.head = pose.chest + Vec2{1.05f * b.look.head_forward, -0.45f * b.look.head_rise};
    pose.tilt = 0.1f;
    set_tail(pose, 0.05f, 0.3f, 0.25f, 4);
    pose.ear_back = -0.15f;
    return pose;
}

PetPose digging(const PoseBuild& b) {
    const bool hedgehog = b.species == Hedgehog;
    const bool fox = b.species == SnowFox;
    const float length = b.look.body_length;
    PetPose pose;
    pose.kind = PetPoseKind::Digging;
    pose.hip = hedgehog ? Vec2{-2.0f, -10.6f}
                        : Vec2{-clamp_to(0.16f * length, 2.2f, 3.8f), -clamp_to(0.88f * b.hip_height, 11.4f, 15.8f)};
    pose.chest = {hedgehog ? 2.8f : clamp_to(0.22f * length, 2.4f, 4.6f), -2.8f};
    pose.far_front_paw = pose.near_front_paw = {pose.chest.x, -1.5f};
    // No head is drawn for this kind, but blends still mix the point, so it needs a place to come
    // from and go to.
    pose.head = {pose.chest.x + 4.0f, -1};

    const float kick_up = fox ? 11.4f : hedgehog ? 6.2f : clamp_to(0.62f * b.hip_height, 8.8f, 11.8f);
    const float swing = fox ? 2.2f : 2.4f;
    // The hind paws are above the hip, since kick_up is taken from its y. They swing by 2.4 px
    // around that height, half a turn apart, so one goes up as the other comes down.
    const auto paw = [&](float phase, float dx) {
        const float kick = std::sin(14.0f * b.clock + phase);
        return pose.hip + Vec2{dx - swing * kick, -kick_up - 2.4f * kick};
    };
    pose.far_hind_paw = paw(0, fox ? 0.4f : -6.0f);
    pose.near_hind_paw = paw(pi, fox ? 3.6f : -1.8f);
    pose.tilt = 0.6f;
    set_tail(pose, fox ? 0.88f : 1.66f, 0.16f, 0.48f, 9);
    return pose;
}

PetPose rolling(const PoseBuild& b) {
    const PetAppearance& look = b.look;
    const bool hedgehog = b.species == Hedgehog;
    const float length = hedgehog ? std::max(look.body_length, 10.6f) : look.body_length;
    const float sway = b.on_screen(0.9f * std::sin(0.6f * b.clock));
    const float thickness = hedgehog ? 1.08f : 1.0f;
    PetPose pose;
    pose.kind = PetPoseKind::OnBack;
    pose.hip = {-0.42f * length + sway, -thickness * look.hip_radius};
    pose.chest = {0.36f * length + sway, -thickness * (hedgehog ? look.hip_radius : look.chest_radius)};

    // The paws circle in the air, the near ones a little lower.
    const auto paw = [&](float x, float radius, float height, float leg_share, float phase, bool near) {
        // The part of the leg outside the body, with a floor so that short legs still show. A
        // height of 15 and a radius of 8 give 10.6; with a share of 0.66 the paw then circles
        // about 14.5 px above the centre of the body.
        const float leg = std::max(height - 0.55f * radius, 0.8f * radius);
        const float body = hedgehog ? look.hip_radius : radius;
        const float up = hedgehog ? body + 6.6f : 0.94f * body + leg_share * leg;
        return Vec2{x + clamp_to(0.28f * leg, 2.0f, 3.6f) * std::cos(b.clock + phase),
                    -thickness * body - up * (near ? 0.96f : 1.0f) -
                        clamp_to(0.16f * leg, 1.2f, 2.3f) * std::sin(b.clock + phase)};
    };
    pose.far_hind_paw = paw(pose.hip.x - 0.9f, look.hip_radius, look.hip_height, 0.66f, 0.7f, false);
    pose.near_hind_paw = paw(pose.hip.x + 1.5f, look.hip_radius, look.hip_height, 0.66f, 0.7f + pi, true);
    pose.far_front_paw =
        paw(pose.chest.x + (hedgehog ? 0.8f : -1.4f), look.chest_radius, look.chest_height, 0.64f, 2.25f, false);
    pose.near_front_paw =
        paw(pose.chest.x - (hedgehog ? 0.8f : 3.0f), look.chest_radius, look.chest_height, 0.64f, 2.25f + pi, true);
    const float head_size = std::max(look.head_rx, look.head_ry) * (b.species == Reindeer ? 1.16f : 1.12f);
    // The larger half-size of the head, with some margin, keeps its centre high enough to lie on
    // the ground. A head smaller than the chest is raised to nearly the chest's radius.
    pose.head = {pose.chest.x + 0.9f * look.head_forward + 0.56f * look.head_rx,
                 -std::max(head_size, 0.98f * look.chest_radius)};
    pose.tilt = b.species == Reindeer ? -2.24f : -2.38f;
    pose.head_tilt = 0.06f * std::sin(1.2f * b.clock);
    set_tail(pose, -0.08f, 0.22f, 0.1f, 3);
    pose.ear_back = 0.72f;
    pose.ear_droop = 0.85f;
    pose.belly_up = 1;
    return pose;
}

// The first part of the stretch, with the rump high and the front paws far ahead. It does not use
// the clock: action_pose gets the movement by mixing it with stretching_hind.
PetPose stretching_front(const PoseBuild& b) {
    const float length = b.look.body_length;
    PetPose pose;
    pose.kind = PetPoseKind::RumpUp;
    if (b.species == Hedgehog) {
        pose.hip = {-8, -1.16f * b.hip_height};
        pose.chest = {8, -0.86f * b.look.chest_radius};
        pose.far_hind_paw = {-7, 0};
        pose.near_hind_paw = {-8.5f, 0};
        pose.far_front_paw = {17.8f, 0};
        pose.near_front_paw = {15.8f, 0};
        pose.head = pose.chest + Vec2{7.4f, -3};
    } else {
        pose.hip = {-0.5f * length, -1.12f * b.hip_height};
        pose.chest = {0.42f * length, -0.5f * b.chest_height};
        pose.far_hind_paw = {pose.hip.x + 1.0f, 0};
        pose.near_hind_paw = {pose.hip.x - 0.5f, 0};
        pose.far_front_paw = {0.97f * length, 0};
        pose.near_front_paw = {0.87f * length, 0};
        pose.head = pose.chest + Vec2{1.15f * b.look.head_forward, -0.35f * b.look.head_rise};
    }
    pose.tilt = -0.3f;
    set_tail(pose, 1, 0.3f, 0.12f, 1.5f);
    pose.ear_back = 0.3f;
    return pose;
}

// The second part of the stretch: the front paws stand under the chest and the hind legs trail
// out. Except for the Hedgehog, the far hind paw is 0.56 of the length behind the hip.
PetPose stretching_hind(const PoseBuild& b) {
    const float length = b.look.body_length;
    PetPose pose;
    pose.kind = PetPoseKind::HindStretch;
    if (b.species == Hedgehog) {
        pose.hip = {-4.2f, -0.94f * b.hip_height};
        pose.chest = {4.6f, -1.18f * b.chest_height};
        pose.far_hind_paw = {-11, 0};
        pose.near_hind_paw = {-9.4f, 0};
        pose.head = pose.chest + Vec2{4.6f, -3.6f};
    } else {
        pose.hip = {-0.38f * length, -0.94f * b.hip_height};
        pose.chest = {0.46f * length, -1.04f * b.chest_height};
        pose.far_hind_paw = {-0.94f * length, 0};
        pose.near_hind_paw = {-0.82f * length, 0};
        pose.head = pose.chest + Vec2{0.95f * b.look.head_forward, -1.02f * b.look.head_rise};
    }
    pose.far_front_paw = {pose.chest.x + 1.2f, 0};
    pose.near_front_paw = {pose.chest.x + 0.2f, 0};
    pose.tilt = -0.16f;
    set_tail(pose, 0.35f, 0.08f, 0.1f, 1.5f);
    pose.ear_back = 0.12f;
    return pose;
}

PetPose shaking(const PoseBuild& b) {
    // A shorter body shakes less: a body_length of 9 halves the swings, 18 or more gives them in
    // full, and the strength does not go below 0.45.
    const float strength = clamp_to(b.look.body_length / 18.0f, 0.45f, 1.0f);
    const float head_wave = std::sin(b.clock + 0.7f);
    const float hip_dx = b.on_screen(-1.3f * strength * std::sin(b.clock));
    const float chest_dx = b.on_screen(2.0f * strength * std::sin(b.clock));
    PetPose pose = standing(b);
    // This drops the breath that standing put into the chest; the head is then placed from the
    // same height.
    pose.chest.y = -b.chest_height;
    // The head adds chest_dx by itself because the loop below has not moved the chest yet. Placed
    // after the loop, it would get the shift twice.
    pose.head = {pose.chest.x + b.look.head_forward + chest_dx + b.on_screen(2.8f * strength * head_wave),
                 -b.chest_height - b.look.head_rise};
    for (Vec2* point : {&pose.hip, &pose.far_hind_paw, &pose.near_hind_paw}) point->x += hip_dx;
    for (Vec2* point : {&pose.chest, &pose.far_front_paw, &pose.near_front_paw}) point->x += chest_dx;
    pose.tilt = b.on_screen(0.34f * head_wave);
    set_tail(pose, 0.4f, 0.3f, 0.62f, 1);
    pose.ear_back = clamp_to(0.16f * std::sin(b.clock + 1.2f) + 0.08f, -0.12f, 0.42f);
    pose.shake = 1;
    return pose;
}

PetPose wobbling(const PoseBuild& b) {
    const float half = 0.5f * b.look.body_length;
    const float sway = b.on_screen(2.0f * std::sin(2.5f * b.clock));
    // The slow sway moves the whole body one way. The fast jitter goes to hip and chest with
    // opposite signs, so it stretches and shortens the spine.
    const float jitter = b.on_screen(0.9f * std::sin(24.0f * b.clock));
    // The paws slide apart twice in each sway, up to 3 px beyond a stance that is wide already:
    // the far front paw is 7.5 to 10.5 px ahead of the chest.
    const float spread = 3.0f * std::fabs(std::sin(2.5f * b.clock));
    PetPose pose;
    pose.hip = {-half + sway + jitter, -0.82f * b.hip_height};
    pose.chest = {half + sway - jitter, -0.82f * b.chest_height};
    pose.far_hind_paw = {pose.hip.x - spread - 5.5f, 0};
    pose.near_hind_paw = {pose.hip.x - spread - 3.5f, 0};
    pose.far_front_paw = {pose.chest.x + spread + 7.5f, 0};
    pose.near_front_paw = {pose.chest.x + spread + 5.5f, 0};
    pose.head = {half + b.look.head_forward + sway, pose.chest.y - 0.9f * b.look.head_rise};
    pose.tilt = 0.15f;
    set_tail(pose, 0.4f, 0.3f, 0.3f, 3);
    pose.ear_back = 0.5f;
    return pose;
}

}  // namespace

PetPose action_pose(const PoseBuild& build, PetAction action) {
    const bool hedgehog = build.species == Hedgehog;
    switch (action) {
        case PetAction::Rest:
        case PetAction::Attend:
            return seated(build);
        case PetAction::LieAwake:
            return lying(build);
        case PetAction::Walk:
            // The Bunny leaps in place of walking, with the height and pitch of a Bound but
            // without the kick.
            return build.species == Bunny ? leaping(build, {7, 0.22f, false}) : walking(build);
        case PetAction::Hop:
            return hedgehog ? hedgehog_leaping(build, 5.2f) : leaping(build, {10, 0.16f, false});
        case PetAction::Bound:
            return hedgehog ? hedgehog_leaping(build, 3.8f) : leaping(build, {7, 0.22f, true});
        case PetAction::Sleep:
            return asleep(build);
        case PetAction::Curl:
            return hedgehog ? hedgehog_ball(build) : asleep(build);
        case PetAction::Peer:
            return pawing_at_snow(build);
        case PetAction::LookUp:
            return looking_up(build);
        case PetAction::Crouch:
            return stalking(build);
        case PetAction::Digging:
            return digging(build);
        case PetAction::Sprawl:
        case PetAction::Sliding:
            return sprawled(build);
        case PetAction::Roll:
            return rolling(build);
        case PetAction::Scratching:
            return scratching(build);
        case PetAction::Grooming:
            return grooming(build);
        case PetAction::Stretching:
            // A hind_stretch of 0 gives the front stretch and 1 the hind one. The points glide
            // between them, but kind jumps from RumpUp to HindStretch at 0.5.
            return mix_poses(stretching_front(build), stretching_hind(build), build.hind_stretch);
        case PetAction::Shaking:
            return shaking(build);
        case PetAction::Wobbling:
            return wobbling(build);
        case PetAction::Jiggle:
            return bouncing_low(build);
        case PetAction::Skid:
            return skidding(build);
        default:
            return standing(build);
    }
}
