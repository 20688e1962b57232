#pragma once

#include "world/poses/appearance.h"
#include "world/poses/pet_pose.h"

#include <initializer_list>
#include <utility>

// What the poses of a four-legged companion are made from. They are solved in unit px from the feet, y down, for one
// that faces right.
struct PoseBuild {
    const PetAppearance& look;
    Species species{};
    float facing = 1;
    float clock = 0;
    float hip_height = 0;  // standing, lowered by a landing
    float chest_height = 0;
    float hind_stretch = 0;

    // A movement that goes the same way on the screen whichever way it faces.
    float on_screen(float dx) const { return facing * dx; }

    // A number that some species have of their own.
    float by_species(float others, std::initializer_list<std::pair<Species, float>> own) const {
        for (const auto& [who, value] : own) {
            if (who == species) return value;
        }
        return others;
    }
};

// The pose of an action by itself; `Dangle`, `Climb`, `Perch` and `Tumble` are none of them.
PetPose action_pose(const PoseBuild& build, PetAction action);

// From unit px of one that faces right to px of the sprite.
void place_pose(PetPose& pose, Vec2 feet, float facing, float scale);
