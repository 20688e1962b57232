/*
 * Computes the complete pose of the seal from its action, its clock, its squash and one overlay.
 * solve_seal_pose packs these into a SealBuild, and solve chooses the function that returns a full
 * pose for the action, then lets apply_overlay change it; a held or bounding seal skips that
 * second step. Only at the very end are the points mirrored, scaled and moved to the feet, and
 * facing, tilt and head_tilt given their sign. No state is kept between calls, so continuous
 * motion comes from the clock and the overlay's values.
 */
#include "world/poses/seal_pose.h"

#include "base/num.h"
#include "base/vectors.h"

#include <algorithm>
#include <cmath>

// The Harp Seal, solved in unit px from its feet, y down, for one that faces right.

namespace {

// The input of one solve. It borrows the pet and the overlay by reference, so it must not outlive
// the call. solve_seal_pose fills it by position, so the order of the fields matters. landing is
// the squash, already limited to 0 to 1.
struct SealBuild {
    const Pet& pet;
    const PoseOverlay& overlay;
    PetAction action{};
    float clock = 0;
    float landing = 0;

    // A movement that goes the same way on the screen whichever way it faces.
    float on_screen(float dx) const { return pet.facing * dx; }
};

// The flippers paddle on ellipses half a turn apart, through the added pi, while the tail and the
// body sway more slowly.
SealPose hang(const SealBuild& b) {
    const float p = b.clock;
    const float sway = b.on_screen(1.8f * std::sin(0.7f * p));
    SealPose pose;
    pose.tail = {-1.5f + sway, -12.5f};
    pose.body = {0.4f * sway, -20.5f};
    pose.chest = {1.8f, -28};
    pose.head = {4.8f, -35.8f};
    pose.far_flipper = {10.4f + 2.2f * std::cos(3.6f * p), -30.2f - 5.8f * std::sin(3.6f * p)};
    pose.near_flipper = {-5.4f + 2.0f * std::cos(3.6f * p + pi), -29.8f - 5.8f * std::sin(3.6f * p + pi)};
    pose.tilt = 0.08f + b.on_screen(0.06f * std::sin(1.1f * p));
    pose.head_tilt = b.on_screen(0.08f * std::sin(0.8f * p));
    pose.tail_angle = 0.28f * std::sin(2.8f * p) + 0.14f;
    pose.tail_spread = 0.52f;
    pose.tail_open = 0.36f * std::cos(3.6f * p);
    pose.thickness = 1.04f;
    pose.wide_eyes = true;
    return pose;
}

// Bounds along like a caterpillar.
SealPose run(const SealBuild& b) {
    const float p = b.clock;
    const float push = std::cos(p);
    const float up = 5.2f * std::max(0.0f, std::cos(p - 0.3f));
    const float gather = smoothstep(0.5f - 0.5f * push);
    SealPose pose;
    pose.tail = {-13.2f + 5.2f * gather, -(up + 5.6f + 1.4f * gather)};
    pose.chest = {9.2f - 2.4f * gather, -(up + 8.4f + 1.6f * (1.0f - gather))};
    pose.body = {0.5f * (pose.tail.x + pose.chest.x), -(up + 7.4f + 6.4f * gather)};
    pose.head = pose.chest + Vec2{1.2f * push + 5.6f, gather - 6.8f};
    // Hangs each flipper on the chest, so it rises with the bound. The min keeps it at least 0.8
    // px above the ground when the chest comes down. The near one follows 0.4 later.
    const auto flipper = [&](float phase) {
        return Vec2{pose.chest.x + 5.2f * std::cos(p - phase) + 4.4f,
                    std::min(pose.chest.y + 5.4f - 3.8f * std::max(0.0f, std::sin(p - phase)), -0.8f)};
    };
    pose.far_flipper = flipper(0);
    pose.near_flipper = flipper(0.4f);
    pose.tilt = 0.16f * gather - 0.12f;
    pose.tail_angle = 0.36f * gather - 0.04f;
    pose.tail_spread = 0.12f * std::max(0.0f, push) + 0.42f;
    pose.tail_open = 0.22f * std::sin(2.0f * p);
    pose.length = 1.18f - 0.34f * gather;
    pose.thickness = 0.86f + 0.28f * gather;
    return pose;
}

// Pulls itself up a window's side, flipper over flipper.
SealPose climb(const SealBuild& b) {
    const float pull = std::sin(b.clock);
    SealPose pose;
    pose.tail = {-8.5f, -6.5f};
    pose.body = {-5.6f, -14 - 0.6f * pull};
    pose.chest = {-2.8f, -22 - 1.2f * pull};
    pose.head = {1.2f, -31 - 1.2f * pull};
    pose.far_flipper = {4.5f, -26 + 4.0f * pull};
    pose.near_flipper = {4.2f, -22 - 4.0f * pull};
    pose.tilt = -0.3f;
    pose.tail_angle = 0.3f + 0.12f * pull;
    pose.tail_open = 0.2f * pull;
    return pose;
}

// Rests on the edge that it has climbed, ready to hop.
SealPose perch(const SealBuild& b) {
    const float breath = 0.4f * std::sin(1.1f * b.clock);
    SealPose pose;
    pose.tail = {-9.6f, -5.8f};
    pose.body = {-1.4f, -7.6f};
    pose.chest = {6.0f, -10.4f + 0.5f * breath};
    pose.head = {10.2f, -19.4f + breath};
    pose.far_flipper = {11.6f, -1.2f};
    pose.near_flipper = {8.6f, -1};
    pose.tilt = -0.16f;
    pose.tail_angle = 0.34f;
    pose.thickness = 1.04f;
    pose.wide_eyes = true;
    return pose;
}

// Knocked over backwards, its flippers beat the air.
SealPose tumble(const SealBuild& b) {
    const float q = 1.6f * b.clock;
    const float rock = std::sin(q);
    SealPose pose;
    pose.tail = {6.5f, -9.5f - 1.2f * rock};
    pose.body = {0, -9.2f};
    pose.chest = {-6.5f, -13.5f + 0.8f * rock};
    pose.head = {-9.5f, -22.5f + 1.2f * rock};
    pose.far_flipper = pose.chest + Vec2{7.5f + 2.6f * std::cos(q), -7 - 2.6f * rock};
    pose.near_flipper = pose.chest + Vec2{10.5f - 2.6f * std::cos(q), -3.5f + 2.6f * rock};
    pose.tilt = -0.56f;
    pose.tail_angle = -0.5f + 0.3f * rock;
    pose.tail_spread = 0.55f;
    pose.belly_up = 1;
    pose.shake = 0.6f;
    pose.wide_eyes = true;
    return pose;
}

// Breath lifts chest and head fully and the body by half, while the tail and the flippers stay put
// on the ground.
SealPose lie_down(const SealBuild& b) {
    const float breath = 0.25f * std::sin(1.1f * b.clock);
    SealPose pose;
    pose.tail = {-11.2f, -5.4f};
    pose.body = {-1, -6.4f + 0.5f * breath};
    pose.chest = {7.6f, -7.2f + breath};
    pose.head = {12.2f, -13.8f + breath};
    pose.far_flipper = {12.4f, -1.2f};
    pose.near_flipper = {10, -1};
    pose.tilt = 0.06f;
    pose.tail_angle = 0.14f;
    pose.tail_spread = 0.28f;
    pose.tail_open = 0.09f * std::sin(1.1f * b.clock);
    pose.length = 1.08f;
    pose.thickness = 0.9f;
    return pose;
}

SealPose walk(const SealBuild& b) {
    const float step = std::sin(b.clock);
    // gather follows the whole step, while reach and push each cover one half of it and are 0 in
    // the other, so the flippers lift in turn. At a step of 1 the seal is short, 0.88, and its
    // near flipper is up at -3.7; at -1 it is long, 1.08, and the far one is up at -4.4.
    const float gather = smoothstep(0.5f * step + 0.5f);
    const float reach = std::max(0.0f, -step);
    const float push = std::max(0.0f, step);
    const float swing = 3.8f * std::cos(b.clock + pi);
    SealPose pose;
    pose.tail = {-11.8f + 4.0f * gather, -6 - 1.8f * reach};
    pose.chest = {6.8f - 0.8f * gather, -8.8f - 2.6f * reach};
    pose.body = {pose.tail.x + 0.52f * (pose.chest.x - pose.tail.x), -7.6f - 5.2f * gather - 1.2f * reach};
    pose.head = pose.chest + Vec2{4.4f + 0.6f * reach, gather - 7.4f - 1.2f * reach};
    pose.far_flipper = {pose.chest.x + 6.2f + swing, -1.4f - 3.0f * reach};
    pose.near_flipper = {pose.chest.x + 3.6f - swing, -1.1f - 2.6f * push};
    pose.tilt = 0.14f * gather - 0.08f;
    pose.tail_angle = 0.2f + 0.34f * reach;
    pose.tail_spread = 0.34f + 0.08f * reach;
    pose.tail_open = 0.1f * std::cos(b.clock);
    pose.length = 1.08f - 0.2f * gather;
    pose.thickness = 0.92f + 0.16f * gather;
    return pose;
}

SealPose hop(const SealBuild& b) {
    // The max cuts off the lower half of the sine, so the seal spends half of each cycle low, with
    // its chest at 11 px, and peaks at 17.5 in the other half.
    const float up = std::max(0.0f, std::sin(b.clock));
    const float height = 6.5f * up + 11.0f;
    SealPose pose;
    pose.tail = {-10.8f, -7 - 4.5f * up};
    pose.chest = {7, -height};
    pose.body = {0.5f * (pose.tail.x + pose.chest.x), -9.2f - 5.8f * up};
    pose.head = {11.2f, -height - 8.2f};
    pose.far_flipper = {13.4f, -height + 2.5f - 3.0f * up};
    pose.near_flipper = {11.2f, -height + 3.2f - 2.8f * up};
    pose.tilt = -0.18f;
    pose.tail_angle = 0.48f + 0.2f * up;
    pose.tail_spread = 0.44f;
    pose.tail_open = 0.14f * std::sin(2.0f * b.clock);
    pose.thickness = 1.06f;
    return pose;
}

SealPose sleep(const SealBuild& b) {
    // Breath is a share of the length, so it is multiplied up for the points: 0.03 moves the body
    // by 0.42 px. Length and thickness change in opposite directions, and the head lies still.
    const float breath = 0.03f * std::sin(0.85f * b.clock);
    SealPose pose;
    pose.tail = {-8.6f, -5.6f};
    pose.body = {-0.8f, -7 - 14.0f * breath};
    pose.chest = {5.8f, -6.8f - 12.0f * breath};
    pose.head = {8.2f, -8.2f};
    pose.far_flipper = {10, -1.2f};
    pose.near_flipper = {10.8f, -1.4f};
    pose.tilt = 0.16f;
    pose.tail_angle = -0.04f;
    pose.tail_spread = 0.24f;
    pose.length = 1.08f + breath;
    pose.thickness = 0.88f - breath;
    return pose;
}

// Head in the snow, its tail waves above.
SealPose dig(const SealBuild& b) {
    SealPose pose;
    pose.tail = {-2.5f, -13.5f};
    pose.body = {-0.2f, -8.5f};
    pose.chest = {3.2f, -3.2f};
    pose.head = {5.2f, -0.5f};
    // Both flippers share one point, as the front of the seal is in the snow; head_hidden goes
    // with that. The movement is left to the tail.
    pose.far_flipper = pose.near_flipper = {3.2f, -1.5f};
    pose.tilt = 1.2f;
    pose.tail_angle = 0.2f + 0.32f * std::sin(7.0f * b.clock);
    pose.tail_spread = 0.48f;
    pose.tail_open = 0.34f * std::cos(7.0f * b.clock);
    pose.length = 0.95f;
    pose.thickness = 1.05f;
    pose.head_hidden = 1;
    return pose;
}

SealPose lie_flat(const SealBuild& b) {
    // Sprawl and Sliding share this pose. A sliding seal raises its chest by 1 px and holds its
    // head higher, at -12.6 instead of -10, and wags its tail.
    const bool slides = b.action == PetAction::Sliding;
    SealPose pose;
    pose.tail = {-12.5f, -5.2f};
    pose.body = {-1, -5.8f};
    pose.chest = {8.6f, slides ? -6.8f : -5.8f};
    pose.head = pose.chest + Vec2{5.2f, slides ? -5.8f : -4.2f};
    pose.far_flipper = {5, -2};
    pose.near_flipper = {3.2f, -1.6f};
    pose.tilt = slides ? -0.08f : 0.18f;
    pose.tail_angle = slides ? 0.28f + 0.14f * std::sin(4.0f * b.clock) : 0.1f;
    pose.tail_spread = 0.4f;
    pose.tail_open = 0.12f * std::sin(3.5f * b.clock);
    pose.length = 1.14f;
    pose.thickness = 0.84f;
    return pose;
}

SealPose lie_on_back(const SealBuild& b) {
    const float turn = 3.8f * b.clock;
    SealPose pose;
    pose.tail = {-9.5f, -7.4f};
    pose.body = {0, -7.8f};
    pose.chest = {8.2f, -8.4f};
    pose.head = {12.6f, -14};
    // The flippers circle above the chest half a turn apart, on ellipses 2.6 px to the side and
    // 2.2 px up and down. The tail swings at the same rate.
    pose.far_flipper = pose.chest + Vec2{2.6f * std::cos(turn) + 1.2f, -2.2f * std::sin(turn) - 7.0f};
    pose.near_flipper = pose.chest + Vec2{2.6f * std::cos(turn + pi) - 0.4f, -2.2f * std::sin(turn + pi) - 6.8f};
    pose.tilt = -0.22f;
    pose.head_tilt = b.on_screen(0.08f * std::sin(1.1f * b.clock));
    pose.tail_angle = 0.34f + 0.22f * std::sin(turn);
    pose.tail_open = 0.24f * std::cos(turn);
    pose.length = 1.04f;
    pose.thickness = 0.96f;
    pose.belly_up = 1;
    pose.mouth_open = true;
    return pose;
}

SealPose groom(const SealBuild& b) {
    const float wave = std::sin(3.4f * b.clock);
    SealPose pose;
    pose.tail = {-10, -6.2f};
    pose.body = {-1.2f, -8};
    pose.chest = {6.6f, -10.4f};
    pose.head = {10.6f, -18.2f + 1.2f * std::fabs(wave)};
    pose.far_flipper = {10.2f, -1.2f};
    // Placed from the head, so it follows when the head dips. The fabs above makes the head dip
    // twice per wave, while head_tilt acts only in its positive half.
    pose.near_flipper = pose.head + Vec2{4.2f + 1.8f * wave, 2.6f - 2.2f * wave};
    pose.tilt = 0.14f;
    pose.head_tilt = -0.18f * std::max(0.0f, wave);
    pose.tail_angle = 0.32f;
    pose.tail_spread = 0.3f;
    pose.length = 1;
    return pose;
}

// First long and low, then up.
SealPose stretch(const SealBuild& b) {
    // Driven by hind_stretch and not by the clock, so the pose holds still while that value does.
    // Half way, up is 0.5, the head is at {12.1, -16.6} and the length is 1.04.
    const float up = smoothstep(b.pet.hind_stretch);
    const auto between = [up](float low, float high) { return low + (high - low) * up; };
    SealPose pose;
    pose.tail = mix(Vec2{-10.5f, -9.2f}, Vec2{-10.8f, -5.8f}, up);
    pose.body = mix(Vec2{-1, -7.8f}, Vec2{-1, -8.2f}, up);
    pose.chest = mix(Vec2{7.8f, -6.6f}, Vec2{7.2f, -11.8f}, up);
    pose.head = mix(Vec2{13.2f, -12.6f}, Vec2{11, -20.6f}, up);
    pose.far_flipper = mix(Vec2{16, -1}, Vec2{11, -1.2f}, up);
    pose.near_flipper = mix(Vec2{14.6f, -0.9f}, Vec2{8.6f, -1}, up);
    pose.tilt = between(-0.25f, -0.34f);
    pose.tail_angle = between(0.54f, 0.62f);
    pose.tail_spread = between(0.36f, 0.38f);
    pose.length = between(1.12f, 0.96f);
    pose.thickness = between(0.88f, 1.04f);
    return pose;
}

SealPose sway(const SealBuild& b) {
    const float wave = std::sin(b.clock);
    const float amount = std::fabs(wave);
    // Points and tilts take aside, so the seal leans to the same side of the screen whichever way
    // it faces. Tail and chest move against each other, which bends the body. amount peaks at both
    // ends of the swing, so the seal is longest and thinnest twice per cycle.
    const float aside = b.on_screen(wave);
    SealPose pose;
    pose.tail = {-10.2f - 1.8f * aside, -6.2f};
    pose.body = {-1.2f + 1.2f * aside, -7.8f};
    pose.chest = {6.8f + 1.8f * aside, -9.8f};
    pose.head = {pose.chest.x + 4.2f + 2.2f * aside, -17.6f};
    pose.far_flipper = {pose.chest.x + 4.8f, -1.2f - 1.8f * amount};
    pose.near_flipper = {pose.chest.x + 1.4f, -1 - 1.5f * (1.0f - amount)};
    pose.tilt = 0.22f * aside;
    pose.head_tilt = 0.24f * aside;
    pose.tail_angle = 0.34f + 0.22f * wave;
    pose.tail_open = 0.3f * wave;
    pose.length = 1.0f + 0.08f * amount;
    pose.thickness = 1.0f - 0.06f * amount;
    pose.shake = b.action == PetAction::Shaking ? 0.85f : 0.45f;
    return pose;
}

SealPose skid(const SealBuild& b) {
    // solve_seal_pose raises the squash to at least 0.65 for a skid, so the seal is always drawn
    // out here: its length runs from about 1.22 to 1.26.
    const float low = b.landing;
    SealPose pose;
    pose.tail = {-12.2f - 2.4f * low, -4.8f};
    pose.body = {0, -5.4f};
    pose.chest = {9.2f + 2.4f * low, -5.6f};
    pose.head = {pose.chest.x + 4.6f, -10.6f};
    pose.far_flipper = {pose.chest.x + 9, -1.5f};
    pose.near_flipper = {pose.chest.x + 6.4f, -1.1f};
    pose.tilt = 0.14f * low;
    pose.tail_angle = 0.4f;
    pose.tail_spread = 0.54f;
    pose.length = 1.14f + 0.12f * low;
    pose.thickness = 0.78f - 0.04f * low;
    pose.shake = 0.45f * low;
    return pose;
}

// Serves the actions that action_pose has no case for, and varies the pose for Peer, Crouch,
// Attend and LookUp.
SealPose rest(const SealBuild& b) {
    const bool paws = b.action == PetAction::Peer;
    const bool stalks = b.action == PetAction::Crouch;
    const bool upright = b.action == PetAction::Attend;
    const bool looks_up = b.action == PetAction::LookUp;
    const float breath = std::sin(1.2f * b.clock);
    // A positive lift raises the chest, as it is subtracted from y: 1.4 takes it from -9.4 to
    // -10.8, and -2.4 brings it down to -7. The body follows by 0.3 of that.
    const float lift = paws ? -1.8f : stalks ? -2.4f : upright || looks_up ? 1.4f : 0.0f;
    const float scrape = paws ? 3.0f * std::sin(4.0f * b.clock) : 0.0f;
    const float lifted = 0.4f * std::fabs(scrape);
    SealPose pose;
    pose.tail = {-10.5f, stalks ? -5.4f : -6.2f};
    pose.body = {-1.5f, -7.8f - 0.3f * lift};
    pose.chest = {6.8f, -9.4f - lift + 0.2f * breath};
    pose.head = pose.chest + Vec2{4.4f, 0.4f * breath - (upright ? 8.2f : 7.8f)};
    // The flippers scrape in opposite directions, by up to 3 px, and are highest at the ends of
    // the stroke, 1.2 px above their usual place. Without Peer scrape is 0 and they stay down.
    pose.far_flipper = {pose.chest.x + 6.4f + b.on_screen(scrape), -1.4f - lifted};
    pose.near_flipper = {pose.chest.x + 4.2f - b.on_screen(scrape), -1.1f - lifted};
    pose.tilt = paws ? 0.34f : looks_up ? -0.46f : 0.0f;
    pose.tail_angle = 0.08f * breath + (upright ? 0.42f : 0.34f);
    pose.tail_spread = 0.32f;
    pose.tail_open = 0.1f * std::cos(1.2f * b.clock);
    pose.length = stalks ? 1.1f : 1.0f + 0.14f * b.landing;
    pose.thickness = stalks ? 0.88f : 1.0f - 0.1f * b.landing;
    return pose;
}

SealPose action_pose(const SealBuild& b) {
    switch (b.action) {
        case PetAction::Climb:
            return climb(b);
        case PetAction::Perch:
            return perch(b);
        case PetAction::Tumble:
            return tumble(b);
        case PetAction::LieAwake:
            return lie_down(b);
        case PetAction::Walk:
            return walk(b);
        case PetAction::Hop:
        case PetAction::Bound:
            return hop(b);
        case PetAction::Sleep:
            return sleep(b);
        case PetAction::Digging:
            return dig(b);
        case PetAction::Sprawl:
        case PetAction::Sliding:
            return lie_flat(b);
        case PetAction::Roll:
            return lie_on_back(b);
        case PetAction::Grooming:
            return groom(b);
        case PetAction::Stretching:
            return stretch(b);
        case PetAction::Shaking:
        case PetAction::Wobbling:
            return sway(b);
        case PetAction::Skid:
            return skid(b);
        // An action without its own case silently gets the resting pose. Dangle doesn't come this
        // far, as solve handles it first.
        default:
            return rest(b);
    }
}

// The sign of the overlay's value picks the phase: positive draws the head back and up, negative
// throws it forward and down, and within 0.01 of zero the pose stays as it was. At -0.5 the head
// moves by {2.9, 1.6} and the tilt becomes 0.29. The tilts replace those of the action.
void sneeze(SealPose& pose, const SealBuild& b) {
    const float breath = b.overlay.a;
    const float amount = std::min(std::fabs(breath), 1.0f);
    if (breath > 0.01f) {
        pose.length = (1.0f - 0.05f * amount) * 1.06f;
        pose.head = pose.head - Vec2{(4.2f + b.on_screen(std::sin(1.1f * b.clock))) * amount, 3.6f * amount};
        pose.tilt = -0.68f * amount;
        pose.head_tilt = -0.26f * amount;
    } else if (breath < -0.01f) {
        pose.head = pose.head + Vec2{5.8f, 3.2f} * amount;
        pose.tilt = 0.58f * amount;
        pose.head_tilt = 0.28f * amount;
    }
}

// After its own tail.
void spin(SealPose& pose, float angle) {
    // Suggests a turn by shortening the seal around its middle. At angle 0 it has its full length;
    // at a quarter turn tail and chest are down to 42% of their distance and raised. Because of
    // the fabs, both half turns look alike.
    const float along = 0.42f + 0.58f * std::fabs(std::cos(angle));
    const float across = std::fabs(std::sin(angle));
    const float middle = 0.5f * (pose.tail.x + pose.chest.x);
    pose.tail = {middle + (pose.tail.x - middle) * along, pose.tail.y - 2.5f * across};
    pose.chest = {middle + (pose.chest.x - middle) * along, pose.chest.y - 3.2f * across};
    // Uses the chest that was just moved and puts the head 55% of the way back to the body, so
    // that it looks towards the tail. The facing of -1 is relative: solve_seal_pose multiplies it
    // by that of the pet.
    pose.head = {pose.chest.x + 0.55f * (pose.body.x - pose.chest.x), pose.chest.y - 6.8f - 2.2f * across};
    pose.facing = -1;
    pose.tail_angle = 0.65f;
}

// Into its hole.
void sink(SealPose& pose, const SealBuild& b) {
    const float down = 14.0f * clamp_to(b.overlay.a, 0.0f, 1.2f);
    // The hole's x is given in the same coordinates as pet.x. With the pet at 100, the hole at 110
    // and facing -1, x is -10 here and becomes +10 in the final mirroring.
    const float x = b.on_screen(b.overlay.b - b.pet.x);
    // Replaces the six points of the action. With down at 14 the head is still 3 px above the
    // ground while the body is 8 px below it; at the limit of 16.8 the head is just 0.2 px above.
    pose.tail = {x - 6, -4 + down};
    pose.body = {x, -6 + down};
    pose.chest = {x + 3, -9 + down};
    pose.head = {x + 2, -17 + down};
    pose.far_flipper = {x + 8, -2 + down};
    pose.near_flipper = {x + 6, -1.5f + down};
}

void make_snow_angel(SealPose& pose, const PoseOverlay& overlay) {
    const float wave = clamp_to(overlay.a, -1.0f, 1.0f);
    const float amount = std::fabs(wave);
    // At wave 0 both flippers point up, 11 px and 11.8 px above the chest. At 1 and -1 they are
    // lower and spread to opposite sides, and they swap sides with the sign.
    pose.far_flipper = pose.chest - Vec2{7.5f * wave, 6.5f * (1.0f - amount) + 4.5f};
    pose.near_flipper = pose.chest + Vec2{8.5f * wave, -7.0f * (1.0f - amount) - 4.8f};
    pose.tail_open = wave * (overlay.flag % 2 == 1 ? 0.78f : 0.55f);
    pose.tail_spread = 0.55f + 0.25f * amount;
}

// Edits the finished pose of the action. Some kinds add to it, others replace a value, so the
// order matters: a flipper that is placed from the head needs the head moved first. The overlay's
// a means something different per kind, such as an amount, an angle or the phase of a wave.
void apply_overlay(SealPose& pose, const SealBuild& b) {
    const float a = b.overlay.a;
    const float amount = std::min(std::fabs(a), 1.0f);
    const float p = b.clock;
    switch (b.overlay.kind) {
        case PoseOverlayKind::Sniff:
            pose.tail_open = 0.2f * std::sin(3.2f * p);
            // Takes the head 72% of the way to 8.5 px above the ground, wherever the action held
            // it: from -17.2 it comes to about -10.9, before the slow bobbing of 1.4 px.
            pose.head = {pose.head.x + 3.0f, pose.head.y + 0.72f * (-8.5f - pose.head.y) + 1.4f * std::sin(1.6f * p)};
            pose.chest.y += 2.2f;
            pose.tail_angle = 0.46f;
            pose.tilt = 0.1f * std::sin(1.6f * p) + 0.42f;
            return;
        case PoseOverlayKind::ReachUp: {
            const float reach = clamp_to(a, 0.0f, 1.0f);
            pose.head.y -= 2.2f * reach + 2.2f;
            pose.chest.y -= 1.4f * reach;
            pose.tilt = -0.34f * reach - 0.48f;
            return;
        }
        case PoseOverlayKind::Sneeze:
            return sneeze(pose, b);
        case PoseOverlayKind::Spin:
            return spin(pose, a);
        case PoseOverlayKind::Sink:
            return sink(pose, b);
        case PoseOverlayKind::Lean: {
            // Tilt and shift are separate inputs. The head moves about twice as far as the chest,
            // so the seal bends instead of sliding as a block.
            const float tilt = clamp_to(a, -0.95f, 0.95f);
            pose.chest = pose.chest + Vec2{2.2f * b.overlay.b, 2.4f * b.overlay.c};
            pose.head = pose.head + Vec2{4.5f * b.overlay.b, 4.5f * b.overlay.c};
            pose.tilt = tilt;
            pose.head_tilt = 0.58f * tilt;
            return;
        }
        case PoseOverlayKind::PawToMouth: {
            const float wave = std::sin(a);
            pose.head.y += 1.8f * wave;
            pose.near_flipper = pose.head + Vec2{4.0f + 2.4f * wave, 2.4f - 3.2f * wave};
            pose.head_tilt = -0.26f * std::max(0.0f, wave);
            return;
        }
        case PoseOverlayKind::Flap: {
            const float wave = std::sin(4.5f * p);
            pose.far_flipper = pose.chest + Vec2{5.5f, -5.0f * wave};
            pose.near_flipper = pose.chest + Vec2{3.5f, -5.5f * wave};
            pose.tail_open = 0.28f * wave;
            return;
        }
        // Reached only by actions outside the upright list in solve; for those in the list, run
        // replaces the whole pose.
        case PoseOverlayKind::Run:
            pose.chest.x += 1.6f;
            pose.head.x += 2.5f;
            pose.tail_angle = 0.16f;
            return;
        case PoseOverlayKind::Puff:
            // Positive values swell the seal and draw its head back; negative ones lengthen it and
            // push chest and head forward. length and thickness are multiplied, so the action's
            // own proportions remain.
            if (a > 0.01f) {
                pose.length *= 1.0f + 0.14f * amount;
                pose.thickness *= 1.0f + 0.12f * amount;
                pose.head.x -= 1.8f * amount;
            } else if (a < -0.01f) {
                pose.length *= 1.0f + 0.1f * amount;
                pose.chest.x += 3.2f * amount;
                pose.head.x += 4.2f * amount;
            }
            return;
        case PoseOverlayKind::RainSway:
            pose.tail_open += 0.16f * a;
            pose.head.y -= std::fabs(a);
            pose.tilt = 0.08f * a - 0.1f;
            return;
        case PoseOverlayKind::PawsToFace:
            pose.head.y += 1.1f * a;
            pose.far_flipper = pose.head + Vec2{4.2f, 1.4f * a - 0.4f};
            pose.near_flipper = pose.head + Vec2{3.8f, 1.4f * a - 0.3f};
            pose.head_tilt = 0.08f * a - 0.08f;
            return;
        case PoseOverlayKind::Sneak:
            // The waves are half a turn apart and cut off at 0, so while one flipper lifts the
            // other keeps the height that the action gave it.
            pose.far_flipper.y -= 5.2f * std::max(0.0f, std::sin(p));
            pose.near_flipper.y -= 5.2f * std::max(0.0f, std::sin(p + pi));
            pose.head = pose.head + Vec2{2, 1.5f};
            return;
        case PoseOverlayKind::SnowAngel:
            return make_snow_angel(pose, b.overlay);
        default:
            return;
    }
}

SealPose solve(const SealBuild& b) {
    // Being held comes first and returns at once, so neither the action nor an overlay can alter
    // the hanging pose.
    if (b.action == PetAction::Dangle || b.pet.carried) return hang(b);
    const bool upright = b.action == PetAction::Rest || b.action == PetAction::Stand || b.action == PetAction::Walk ||
                         b.action == PetAction::Hop || b.action == PetAction::Bound;
    if (upright && b.overlay.kind == PoseOverlayKind::Run) return run(b);
    SealPose pose = action_pose(b);
    apply_overlay(pose, b);
    return pose;
}

}  // namespace

SealPose solve_seal_pose(PetAction action, const Pet& pet, const PoseOverlay& overlay, Vec2 feet, float scale) {
    // A skid needs its stretched shape even when the squash has faded, hence the minimum of 0.65.
    // Other actions take the squash as it is.
    const float squash = action == PetAction::Skid ? std::max(pet.squash, 0.65f) : pet.squash;
    SealPose pose = solve({pet, overlay, action, pet.anim_clock, clamp_to(squash, 0.0f, 1.0f)});
    // The one place where unit px become screen px. With the feet at {400, 600}, facing -1 and
    // scale 2, the point {10, -20} lands at {380, 560}. Doing this earlier would break the
    // overlays, which add offsets in unit px.
    for (Vec2* point : {&pose.tail, &pose.body, &pose.chest, &pose.head, &pose.far_flipper, &pose.near_flipper}) {
        *point = feet + Vec2{pet.facing * point->x, point->y} * scale;
    }
    // Mirroring reverses the sense of a rotation, so the tilts change sign along with facing. The
    // other values, tail_angle among them, are left relative to the seal.
    for (float* signed_value : {&pose.facing, &pose.tilt, &pose.head_tilt}) *signed_value *= pet.facing;
    return pose;
}
