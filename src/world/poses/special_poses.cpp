/*
 * Turns a pet's measurements and a clock into hip, chest, head and paw positions for four lively
 * poses. special_pose sets the tail defaults, picks one builder by kind and lets place_pose put
 * the result at the feet. Each builder calls lay_trunk first, since it sets the hip and chest that
 * head and paws are measured from. They work in local coordinates with the front towards positive
 * x and up as negative y. Nothing is kept between calls, so the same clock gives the same pose.
 */
#include "base/num.h"
#include "base/vectors.h"
#include "world/poses/pose_actions.h"

#include <algorithm>
#include <cmath>

// Running flat out, climbing, on a window's edge, knocked over: the body follows the line from hip to chest.

namespace {

// The chest lies `angle` above the hip.
void lay_trunk(PetPose& pose, const PetAppearance& look, Vec2 hip, float angle, float stretch = 1) {
    // The floor of 0.95 hip radii keeps a very short body from shrinking into its own hip. climb
    // repeats this formula, so change both together.
    const float length = std::max(look.body_length, 0.95f * look.hip_radius) * stretch;
    pose.hip = hip;
    pose.chest = hip + turned({length, 0}, -angle);
    pose.head_angle = std::max(std::fabs(angle), 0.2f);
}

// A gallop: the hind legs push, all fly, the front legs catch the body. Both of a pair move nearly together.
void zoom(PetPose& pose, const PetAppearance& look, float clock) {
    // A hip height of 15 gives 1; from 10.5 down it stays at 0.7 and from 18.75 up at 1.25, which
    // bounds the flight and the lift of the paws.
    const float build = clamp_to(look.hip_height / 15.0f, 0.7f, 1.25f);
    const float reach = 0.24f * look.body_length + 0.3f * look.hip_height;
    const float stretch = std::cos(clock);
    const float flight = 3.4f * build * std::max(stretch, 0.0f);
    // Hip offset and trunk length grow by the same tenth, so the body stretches about its middle.
    // Flight is taken off the paws too, so the whole animal leaves the ground.
    lay_trunk(pose, look, {-0.5f * look.body_length * (1.0f + 0.1f * stretch), -0.9f * look.hip_height - flight},
              0.06f - 0.14f * std::sin(clock), 1.0f + 0.1f * stretch);
    pose.head =
        pose.chest + Vec2{1.15f * look.head_forward + 1.2f, -0.74f * look.head_rise + 0.9f * std::sin(clock + 0.6f)};

    // While the sine is positive the paw is lifted and swings from back to front. The front pair
    // runs half a turn apart from the hind pair: at clock 0 the near hind paw is hindmost and the
    // near front paw foremost, the full stretch.
    const auto paw = [&](float x, float phase) {
        return Vec2{x - reach * std::cos(clock + phase),
                    -5.5f * build * std::max(std::sin(clock + phase), 0.0f) - flight};
    };
    pose.far_hind_paw = paw(pose.hip.x, 0.45f);
    pose.near_hind_paw = paw(pose.hip.x, 0);
    pose.far_front_paw = paw(pose.chest.x + 1.0f, pi + 0.45f);
    pose.near_front_paw = paw(pose.chest.x + 1.0f, pi);
    pose.tilt = 0.1f + 0.05f * std::sin(clock);
    pose.tail_lift = 0.24f;
    pose.tail_curl = 0.1f;
    pose.ear_back = 0.62f;
}

// Up a window's side, which stands at the feet: the body hangs behind, the paws reach in turns.
void climb(PetPose& pose, const PetAppearance& look, float clock) {
    constexpr float wall = 4.5f;
    const float bob = 0.8f * std::sin(2.0f * clock);
    const float upright = 1.36f;
    const float length = std::max(look.body_length, 0.95f * look.hip_radius);
    // Worked out backwards: the hip goes where the chest ends 2.4 plus its radius short of the
    // wall, so length must match what lay_trunk uses.
    lay_trunk(pose, look, {wall - 2.4f - look.chest_radius - length * std::cos(upright), -look.hip_radius - 3.5f + bob},
              upright);
    pose.head = pose.chest + Vec2{0.5f * look.head_forward, -0.88f * look.head_rise};

    // Far front and near hind share a phase and the other two are half a turn off, so diagonal
    // paws move together.
    const auto paw = [&](float y, float phase) { return Vec2{wall, y - 3.4f * std::sin(clock + phase)}; };
    pose.far_front_paw = paw(pose.chest.y - 3.5f, 0);
    pose.near_front_paw = paw(pose.chest.y - 1.5f, pi);
    pose.far_hind_paw = paw(pose.hip.y + 0.6f * look.hip_radius, pi);
    pose.near_hind_paw = paw(pose.hip.y + 0.7f * look.hip_radius, 0);
    pose.tilt = -0.3f;
    pose.tail_lift = 0.2f;
    pose.tail_curl = 0.5f;
    pose.ear_back = 0.12f;
}

// It has pulled itself up and crouches on the edge, ready to hop.
void perch(PetPose& pose, const PetAppearance& look, Species species, float clock) {
    const float breath = 0.5f * std::sin(1.1f * clock);
    lay_trunk(pose, look, {-0.2f * look.body_length, -0.96f * look.hip_radius}, 0.42f, 0.78f);
    pose.chest.y += breath;
    // The chest already carries breath, so the head moves twice as far, by up to 1 against 0.5.
    pose.head = pose.chest + Vec2{0.8f * look.head_forward, -0.8f * look.head_rise + breath};
    pose.far_hind_paw = {pose.hip.x + 0.62f * look.hip_radius, 0};
    pose.near_hind_paw = {pose.hip.x + 0.86f * look.hip_radius, 0};
    pose.far_front_paw = {pose.chest.x + 4.4f, 0};
    pose.near_front_paw = {pose.chest.x + 2.6f, 0};
    pose.tilt = 0.16f;
    pose.tail_lift = 0.2f;
    pose.ear_back = -0.1f;
    pose.sit = species == Species::Hedgehog ? 0.25f : 0.5f;
    pose.wide_eyes = true;
}

// Backwards through the air, all paws paddling.
void tumble(PetPose& pose, const PetAppearance& look, float clock) {
    const float wave = 1.6f * clock;
    // Angles around 1.9 are past upright (about 1.57), so the chest lies above and behind the hip.
    lay_trunk(pose, look, {2.5f, -look.hip_radius - 2.0f - 0.8f * std::fabs(std::sin(0.5f * wave))},
              1.9f + 0.1f * std::sin(wave), 0.92f);
    pose.head = pose.chest + Vec2{-0.1f * look.head_forward, -0.86f * look.head_rise};
    const auto paw = [&](Vec2 joint, float ahead, float lower, float phase) {
        return joint + Vec2{ahead + 3.0f * std::cos(wave + phase), lower + 3.0f * std::sin(wave + phase)};
    };
    const float leg = 0.55f * look.hip_height;
    pose.far_hind_paw = paw(pose.hip, leg + 2.0f, 0.5f, 0);
    pose.near_hind_paw = paw(pose.hip, leg, 2.5f, pi);
    pose.far_front_paw = paw(pose.chest, look.chest_radius + 5.5f, -1.0f, 0.5f * pi);
    pose.near_front_paw = paw(pose.chest, look.chest_radius + 4.0f, 1.0f, 1.5f * pi);
    pose.tilt = -0.5f;
    pose.tail_lift = 0.1f;
    pose.tail_curl = 0.5f;
    pose.tail_wag = 0.3f;
    pose.tail_wag_speed = 1.6f;
    pose.ear_back = 0.3f;
    pose.shake = 1;
    pose.wide_eyes = true;
}

}  // namespace

PetPose special_pose(const PetAppearance& look, Species species, float facing, float anim_clock, PetPoseKind kind,
                     Vec2 feet, float scale) {
    PetPose pose;
    pose.kind = kind;
    // Set before the switch so that a builder can replace them, as tumble does.
    pose.tail_wag = 0.14f;
    pose.tail_wag_speed = 1.5f;
    switch (kind) {
        case PetPoseKind::Zooming:
            zoom(pose, look, anim_clock);
            break;
        case PetPoseKind::Climb:
            climb(pose, look, anim_clock);
            break;
        case PetPoseKind::Perch:
            perch(pose, look, species, anim_clock);
            break;
        case PetPoseKind::Tumble:
            tumble(pose, look, anim_clock);
            break;
        default:
            break;
    }
    place_pose(pose, feet, facing, scale);
    return pose;
}
