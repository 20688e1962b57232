#include "world/cute_pets/fox_step.h"

// The fox doesn't play with snowballs yet.

void FoxStep::look_for_prey() {}

bool FoxStep::stalk() {
    return false;
}

void FoxStep::bat_ball_in_air() {}

bool FoxStep::land_among_balls() {
    return false;
}

void FoxStep::balance_ball() {}

bool FoxStep::is_busy_with_ball() const {
    return fox.chase_ball || fox.nose_ball;
}
