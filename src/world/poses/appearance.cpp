/*
 * Holds the build and colours of the four-legged species, one constant row for each, and hands out
 * the row of a given species. The number of rows has to equal four_legged_count, or the array
 * doesn't compile, so a new four-legged species needs a row at once. Their order isn't checked: a
 * row in the wrong place gives one species the looks of another. Fields that a row leaves out keep
 * the default from the struct, as with the ears of kind Round and Fin, which name a length and
 * leave the width at 0.
 */
#include "world/poses/appearance.h"

#include "world/poses/pet_pose.h"

#include <array>

namespace {

// In the order of `Species`, from the Snow Fox on.
// clang-format off
constexpr std::array<PetAppearance, four_legged_count> appearances = std::to_array<PetAppearance>({
    {
        .eyes = {true, {0.84f, 0.49f, 0.14f}, 2.28f, 2.5f, {0.14f, 0.12f, 0.16f}, 1.34f,
                 {0.96f, 0.98f, 1.0f}, {0.1f, 0.09f, 0.11f}},
        .ear_shape = {EarKind::Pointed, 10.8f, 7.5f},
        .body_length = 20.5f, .leg_thickness = 2.15f,
        .hip_radius = 7.4f, .chest_radius = 7.5f, .hip_height = 17.5f, .chest_height = 19.0f,
        .head_rx = 9.1f, .head_ry = 7.9f, .head_forward = 5.2f, .head_rise = 11.0f,
        .muzzle_length = 7.8f, .muzzle_radius = 3.0f, .face_offset = {3.9f, 1.3f},
        .fur_colours = {{0.99f, 0.99f, 1.0f}, {0.68f, 0.78f, 0.91f}},
        .cream_colours = {{1.0f, 1.0f, 1.0f}, {0.86f, 0.91f, 0.98f}},
        .marking_colour = {0.62f, 0.73f, 0.88f}, .inner_ear_colour = {0.98f, 0.86f, 0.88f},
        .nose_colour = {0.12f, 0.11f, 0.14f}, .marking_strength = 0.45f, .head_ruff = true,
        .tail_type = TailType::Bushy, .foot_kind = FootKind::Paw,
    },
    {
        .eyes = {true, {0.22f, 0.56f, 0.96f}, 2.38f, 2.62f, {0.16f, 0.15f, 0.22f}, 1.3f,
                 {0.97f, 0.95f, 0.94f}, {0.18f, 0.15f, 0.18f}},
        .ear_shape = {EarKind::Pointed, 7.6f, 7.5f},
        .body_length = 17.0f, .leg_thickness = 1.75f,
        .hip_radius = 6.4f, .chest_radius = 6.2f, .hip_height = 14.2f, .chest_height = 15.2f,
        .head_rx = 8.8f, .head_ry = 8.0f, .head_forward = 4.2f, .head_rise = 9.6f,
        .muzzle_length = 1.2f, .muzzle_radius = 2.1f, .face_offset = {3.7f, 0.9f},
        .fur_colours = {{0.99f, 0.98f, 0.97f}, {0.81f, 0.79f, 0.84f}},
        .cream_colours = {{1.0f, 0.99f, 0.98f}, {0.9f, 0.88f, 0.92f}},
        .marking_colour = {0.56f, 0.5f, 0.58f}, .inner_ear_colour = {0.99f, 0.72f, 0.78f},
        .nose_colour = {0.96f, 0.56f, 0.64f}, .marking_strength = 0.78f, .head_ruff = true,
        .tail_type = TailType::Slender, .foot_kind = FootKind::Paw,
    },
    {
        .eyes = {true, {0.4f, 0.23f, 0.1f}, 2.18f, 2.42f, {0.1f, 0.08f, 0.08f}, 1.24f,
                 {0.88f, 0.52f, 0.22f}, {0.07f, 0.06f, 0.06f}},
        .ear_shape = {EarKind::Pointed, 7.5f, 7.2f},
        .body_length = 19.5f, .leg_thickness = 2.25f,
        .hip_radius = 7.4f, .chest_radius = 7.5f, .hip_height = 15.8f, .chest_height = 17.0f,
        .head_rx = 9.3f, .head_ry = 8.3f, .head_forward = 4.8f, .head_rise = 10.4f,
        .muzzle_length = 4.8f, .muzzle_radius = 2.9f, .face_offset = {3.7f, 1.4f},
        .fur_colours = {{0.92f, 0.56f, 0.24f}, {0.68f, 0.34f, 0.12f}},
        .cream_colours = {{0.99f, 0.96f, 0.88f}, {0.9f, 0.83f, 0.72f}},
        .marking_colour = {0.99f, 0.94f, 0.82f}, .inner_ear_colour = {0.98f, 0.84f, 0.74f},
        .nose_colour = {0.09f, 0.08f, 0.09f}, .marking_strength = 0.58f, .head_ruff = true,
        .tail_type = TailType::Curled, .foot_kind = FootKind::Paw,
    },
    {
        .eyes = {true, {0.4f, 0.24f, 0.14f}, 2.32f, 2.56f, {0.16f, 0.12f, 0.1f}, 1.3f,
                 {0.92f, 0.82f, 0.7f}, {0.14f, 0.1f, 0.1f}},
        .ear_shape = {EarKind::Long, 16.5f, 4.3f},
        .body_length = 16.0f, .leg_thickness = 1.8f,
        .hip_radius = 8.6f, .chest_radius = 5.9f, .hip_height = 12.4f, .chest_height = 12.6f,
        .head_rx = 8.4f, .head_ry = 7.8f, .head_forward = 3.6f, .head_rise = 8.8f,
        .muzzle_length = 1.9f, .muzzle_radius = 2.5f, .face_offset = {3.4f, 1.4f},
        .fur_colours = {{0.95f, 0.85f, 0.74f}, {0.72f, 0.6f, 0.48f}},
        .cream_colours = {{0.99f, 0.98f, 0.95f}, {0.9f, 0.87f, 0.83f}},
        .marking_colour = {0.66f, 0.54f, 0.44f}, .inner_ear_colour = {0.99f, 0.72f, 0.78f},
        .nose_colour = {0.92f, 0.52f, 0.6f}, .marking_strength = 0.0f, .head_ruff = true,
        .tail_type = TailType::Puff, .foot_kind = FootKind::BunnyFoot,
    },
    {
        .eyes = {true, {0.24f, 0.18f, 0.14f}, 2.1f, 2.32f, {0.12f, 0.11f, 0.13f}, 1.18f,
                 {0.97f, 0.96f, 0.92f}, {0.09f, 0.09f, 0.11f}},
        .ear_shape = {EarKind::Round, 3.2f},
        .body_length = 21.5f, .leg_thickness = 2.95f,
        .hip_radius = 9.0f, .chest_radius = 9.0f, .hip_height = 15.6f, .chest_height = 16.6f,
        .head_rx = 9.4f, .head_ry = 8.8f, .head_forward = 5.2f, .head_rise = 8.8f,
        .muzzle_length = 4.2f, .muzzle_radius = 3.6f, .face_offset = {3.7f, 1.8f},
        .fur_colours = {{0.99f, 0.98f, 0.95f}, {0.58f, 0.66f, 0.78f}},
        .cream_colours = {{1.0f, 0.99f, 0.97f}, {0.88f, 0.89f, 0.91f}},
        .marking_colour = {0.72f, 0.75f, 0.8f}, .inner_ear_colour = {0.78f, 0.72f, 0.7f},
        .nose_colour = {0.1f, 0.1f, 0.12f}, .marking_strength = 0.0f, .head_ruff = true,
        .tail_type = TailType::Stub, .foot_kind = FootKind::BearPaw,
    },
    {
        .eyes = {true, {0.5f, 0.29f, 0.12f}, 2.26f, 2.5f, {0.14f, 0.1f, 0.08f}, 1.28f,
                 {0.79f, 0.54f, 0.34f}, {0.12f, 0.08f, 0.06f}},
        .ear_shape = {EarKind::Leaf, 7.8f, 4.0f},
        .body_length = 17.5f, .leg_thickness = 1.65f,
        .hip_radius = 5.9f, .chest_radius = 6.3f, .hip_height = 19.5f, .chest_height = 21.0f,
        .head_rx = 8.0f, .head_ry = 7.1f, .head_forward = 5.5f, .head_rise = 12.2f,
        .muzzle_length = 5.8f, .muzzle_radius = 2.6f, .face_offset = {3.1f, 1.4f},
        .fur_colours = {{0.84f, 0.58f, 0.36f}, {0.53f, 0.33f, 0.18f}},
        .cream_colours = {{0.99f, 0.95f, 0.87f}, {0.87f, 0.79f, 0.67f}},
        .marking_colour = {0.34f, 0.22f, 0.15f}, .inner_ear_colour = {0.97f, 0.83f, 0.76f},
        .nose_colour = {0.13f, 0.09f, 0.09f}, .marking_strength = 0.25f, .head_ruff = true,
        .tail_type = TailType::Puff, .foot_kind = FootKind::Hoof,
    },
    {
        .eyes = {true, {0.27f, 0.18f, 0.12f}, 2.16f, 2.4f, {0.1f, 0.08f, 0.08f}, 1.22f,
                 {0.94f, 0.87f, 0.74f}, {0.1f, 0.08f, 0.08f}},
        .ear_shape = {EarKind::Round, 2.75f},
        .body_length = 7.6f, .leg_thickness = 1.48f,
        .hip_radius = 9.6f, .chest_radius = 8.8f, .hip_height = 10.6f, .chest_height = 10.2f,
        .head_rx = 7.8f, .head_ry = 7.2f, .head_forward = 3.6f, .head_rise = 0.9f,
        .muzzle_length = 4.5f, .muzzle_radius = 2.45f, .face_offset = {3.2f, 1.4f},
        .fur_colours = {{0.97f, 0.9f, 0.78f}, {0.78f, 0.66f, 0.52f}},
        .cream_colours = {{1.0f, 0.96f, 0.87f}, {0.89f, 0.8f, 0.67f}},
        .marking_colour = {0.45f, 0.32f, 0.22f}, .inner_ear_colour = {0.97f, 0.72f, 0.74f},
        .nose_colour = {0.11f, 0.09f, 0.09f}, .marking_strength = 0.65f, .head_ruff = true,
        .tail_type = TailType::Stub, .foot_kind = FootKind::Paw,
    },
    {
        .eyes = {true, {0.96f, 0.72f, 0.22f}, 2.28f, 2.52f, {0.12f, 0.16f, 0.16f}, 1.24f,
                 {0.4f, 0.82f, 0.72f}, {0.1f, 0.16f, 0.16f}},
        .ear_shape = {EarKind::Fin, 7.0f},
        .body_length = 18.5f, .leg_thickness = 2.35f,
        .hip_radius = 7.6f, .chest_radius = 7.3f, .hip_height = 15.6f, .chest_height = 16.8f,
        .head_rx = 9.1f, .head_ry = 8.2f, .head_forward = 5.2f, .head_rise = 10.2f,
        .muzzle_length = 5.0f, .muzzle_radius = 3.3f, .face_offset = {3.3f, 1.8f},
        .fur_colours = {{0.42f, 0.86f, 0.76f}, {0.18f, 0.54f, 0.48f}},
        .cream_colours = {{0.94f, 0.9f, 0.99f}, {0.72f, 0.65f, 0.88f}},
        .marking_colour = {0.68f, 0.58f, 0.86f}, .inner_ear_colour = {0.78f, 0.7f, 0.92f},
        .nose_colour = {0.16f, 0.38f, 0.35f}, .marking_strength = 0.0f, .head_ruff = false,
        .tail_type = TailType::Dragon, .foot_kind = FootKind::DragonClaw,
    },
});
// clang-format on

}  // namespace

// The row is the number of four-legged species that come before this one in Species, so birds and
// the seal in between take up no row. With two four-legged species and one bird ahead of it, a
// species has row 2. Moving a species in the enum past another four-legged one means moving its
// row too.
const PetAppearance& PetAppearance::of_species(Species species) {
    // A species that isn't four-legged gets row 0, so the index stays within the table, but the
    // measures are those of the first species. Callers that care ask build_of first, as
    // pet_head_anchor does. The table is a constant of the whole program, so the reference stays
    // valid and may be kept.
    return appearances[four_legged_row(species)];
}
