#pragma once

#include "world/cute_pets/pet.h"

// Width that a figure likes to have for itself, unit px.
inline constexpr float fox_personal_width = 50;

// Welcomes the user back or does its morning routine: not to be disturbed.
bool in_daily_moment(const Pet& pet);

// Nobody stands right beside it on that side.
bool has_way(const Pet& pet, float side);

// Rests or is busy with itself: it may be sent away.
bool is_at_ease(PetAction action);
