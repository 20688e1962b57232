/*
 * Finds the places on a pet where something else is attached: the tip of its beak, nose or muzzle,
 * its neck, and the spot for its emote bubble. The first two solve the same blended pose that
 * belongs to the pet's build, at scale 1 and with the feet on the given ground, and measure from
 * the head or chest of that pose. The bubble needs no pose, just the height of the species' head.
 */
#include "base/num.h"
#include "base/vectors.h"
#include "world/poses/appearance.h"
#include "world/poses/bird_pose.h"
#include "world/poses/pet_pose.h"
#include "world/poses/seal_pose.h"
#include "world/queries.h"

#include <algorithm>
#include <cmath>

namespace {

// The side of the head goes into both the offset and the angle, so a bird that looks back has its
// beak behind it. With no tilt the tip is 0.8 * reach + beak ahead of the head's middle.
Vec2 beak_tip(bool penguin, const BirdPose& pose) {
    const auto [reach, beak] = bird_head(penguin);
    const float lift = penguin ? 0.8f : 0.3f;
    const float angle = 0.62f * pose.look * pose.head_tilt;
    return pose.head + turned({0.8f * reach * pose.look, 0.16f * reach}, angle) +
           Vec2{beak * pose.look * std::cos(angle), 0.85f * beak * pose.head_tilt + lift};
}

Vec2 seal_nose(const SealPose& pose) {
    const float tilt = pose.tilt + pose.head_tilt;
    return pose.head + turned({seal_muzzle.x * pose.facing, seal_muzzle.y}, 0.45f * tilt) +
           Vec2{0, 1.8f * pose.facing * tilt};
}

Vec2 muzzle_tip(const PetAppearance& look, const PetPose& pose) {
    const float tilt = pose.tilt + pose.head_tilt;
    const float forward = look.muzzle_length + 0.58f * look.head_rx + 0.22f * look.muzzle_radius;
    const float down = 0.24f * look.head_ry - 0.16f * look.muzzle_radius;
    // The more it lies on its back, the more the muzzle turns with the head: the factor goes from
    // 0.45 to 1, while the extra drop of 2.4 px fades to 0.
    return pose.head + turned({forward * pose.facing, down}, (0.55f * pose.belly_up + 0.45f) * tilt) +
           Vec2{0, 2.4f * pose.facing * tilt * (1.0f - pose.belly_up)};
}

}  // namespace

Vec2 pet_head_anchor(const Pet& pet, float ground_y) {
    const Vec2 feet{pet.x, pet.feet_y(ground_y)};
    switch (build_of(pet.species)) {
        case PetBuild::Bird: {
            const bool penguin = pet.species == Species::Penguin;
            return beak_tip(penguin, blend_bird_pose(penguin, pet, feet, 1));
        }
        case PetBuild::Seal:
            return seal_nose(blend_seal_pose(pet, feet, 1));
        case PetBuild::FourLegged:
            break;
    }
    const PetAppearance& look = PetAppearance::of_species(pet.species);
    return muzzle_tip(look, blend_action_pose(look, pet, feet, 1));
}

Vec2 pet_neck_anchor(const Pet& pet, float ground_y) {
    const Vec2 feet{pet.x, pet.feet_y(ground_y)};
    switch (build_of(pet.species)) {
        case PetBuild::Bird: {
            const bool penguin = pet.species == Species::Penguin;
            const BirdPose pose = blend_bird_pose(penguin, pet, feet, 1);
            // From the head towards the body, so the neck is found however the bird is bent. For
            // an upright one this is (0, 1), and the vector across it below is (1, 0).
            const Vec2 neck = unit(pose.body - pose.head);
            // Past a quarter turn of the head its front lies on the other side, so the sideways
            // offset changes its sign.
            const bool upside_down = std::cos(0.62f * pose.look * pose.head_tilt) < 0;
            const float ahead = (penguin ? -0.4f : 1.2f) * (upside_down ? -pose.look : pose.look);
            return pose.head + neck * (penguin ? 9.1f : 7.2f) + Vec2{neck.y, -neck.x} * ahead;
        }
        case PetBuild::Seal: {
            const SealPose pose = blend_seal_pose(pet, feet, 1);
            return mix(pose.chest, pose.head, 0.42f) + Vec2{0, 1.4f};
        }
        case PetBuild::FourLegged:
            break;
    }
    const PetPose pose = blend_action_pose(PetAppearance::of_species(pet.species), pet, feet, 1);
    const bool hedgehog = pet.species == Species::Hedgehog;
    return mix(pose.chest, pose.head, hedgehog ? 0.3f : 0.34f) + Vec2{0, hedgehog ? 2.8f : 2.0f};
}

std::optional<Vec2> emote_anchor(const Pet& pet, float ground_y, float scale, float left, float right,
                                 unsigned frame_height) {
    if (pet.emote_kind == EmoteKind::None) return std::nullopt;
    const float appearing = clamp_to(pet.emote_age / 0.08f, 0.0f, 1.0f);
    const float leaving = clamp_to((pet.emote_duration - pet.emote_age) / 0.16f, 0.0f, 1.0f);
    // Shows nothing in the first 0.044 and the last 0.088 of the emote's time, where the bubble
    // would be less than 0.55 there.
    if (appearing * leaving < 0.55f) return std::nullopt;

    // The frame's limits come in frame px, the pet's place in unit px. Everything is fitted in
    // unit px, and the result is scaled at the end.
    const float per_px = scale > 0 ? 1.0f / scale : 1.0f;
    const float bottom = std::min(static_cast<float>(frame_height) * per_px, std::max(ground_y, 30.0f));
    const float margin = pet.emote_kind == EmoteKind::Count ? 20.0f : 16.0f;
    const Vec2 wanted{pet.x + 18.0f * pet.facing, pet.feet_y(ground_y) - companion_profile(pet.species).head_height -
                                                      34.0f + 1.5f * std::sin(3.0f * pet.emote_age)};
    return fit_bubble(wanted.x, wanted.y, pet.x, left * per_px, right * per_px, 0, bottom, margin, 16, 14) * scale;
}
