#pragma once

#include "world/companions/pet.h"

// Width that a figure likes to have for itself, unit px.
inline constexpr float fox_personal_width = 50;

// Who stands no more than that higher or lower is in the way, unit px.
inline constexpr float same_level = 26;

// How high it stands. On a window that is the same all along, whatever snow lies there.
inline float level_of(const Pet& pet, float ground) {
    return pet.perch ? pet.perch_top : pet.feet_y(ground);
}

// So near somebody walks up to another, unit px.
inline constexpr float least_way = 10;

// Welcomes the user back or does its morning routine: not to be disturbed.
bool in_daily_moment(const Pet& pet);

// To whoever is next on that side, unit px.
float free_way(const Pet& pet, float side);

// Nobody stands right beside it there. Who has stopped needs room for a few steps.
bool has_way(const Pet& pet, float side);

// Rests or is busy with itself: it may be sent away.
bool is_at_ease(PetAction action);
