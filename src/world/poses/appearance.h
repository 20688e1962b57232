#pragma once

#include "base/types.h"
#include "draw/face_parts.h"
#include "draw/shaded.h"
#include "world/companions/pet.h"

#include <cstdint>

enum class EarKind : uint8_t { Pointed, Round, Long, Leaf, Fin };
enum class TailType : uint8_t { Bushy, Slender, Curled, Puff, Stub, Dragon };
enum class FootKind : uint8_t { Paw, DragonClaw, Hoof, BunnyFoot, BearPaw };

struct EarShape {
    EarKind kind{};
    float length = 0;
    float width = 0;
};

// Build and colours of a four-legged species; px at scale 1.
struct PetAppearance {
    EyeStyle eyes;
    EarShape ear_shape;
    float body_length = 0;    // hip to chest
    float leg_thickness = 0;  // radius
    float hip_radius = 0;
    float chest_radius = 0;
    float hip_height = 0;  // above the feet, standing
    float chest_height = 0;
    float head_rx = 0;
    float head_ry = 0;
    float head_forward = 0;  // from the chest
    float head_rise = 0;
    float muzzle_length = 0;
    float muzzle_radius = 0;
    Vec2 face_offset;  // forward and up from the head's centre
    ShadeColors fur_colours;
    ShadeColors cream_colours;
    Rgb marking_colour;
    Rgb inner_ear_colour;
    Rgb nose_colour;
    float marking_strength = 0;  // of the legs
    bool head_ruff = true;
    TailType tail_type{};
    FootKind foot_kind{};

    static const PetAppearance& of_species(Species species);
};

constexpr size_t four_legged_before(int species) {
    size_t count = 0;
    for (int i = 0; i < species; ++i) count += build_of(static_cast<Species>(i)) == PetBuild::FourLegged;
    return count;
}

// Tables of the four-legged species are in the order of `Species`; anybody else has the first row.
inline constexpr size_t four_legged_count = four_legged_before(species_count);
constexpr size_t four_legged_row(Species species) {
    return build_of(species) == PetBuild::FourLegged ? four_legged_before(static_cast<int>(species)) : 0;
}
