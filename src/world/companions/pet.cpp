/*
 * Tells what occupies a companion and ends its solo play.
 */
#include "world/companions/pet.h"

bool Pet::busy() const {
    return in_scene || in_group_play;
}

bool Pet::reacting() const {
    return stunned_left > 0 || dizzy_left > 0 || expression_hold > 0 || tumble_left > 0 || flung;
}

bool Pet::engaged() const {
    return reacting() || red_dot_active;
}

void Pet::clear_play() {
    // The director calls this every frame of a scene; without a play, pose and marks stay
    // untouched.
    if (!play) return;
    play.reset();
    marker.reset();
    look_at.reset();
    beat_prop.reset();
    vx = 0;
    stretch_amount = 0;
    beat_started = false;
    if (in_scene || carried) return;
    action = PetAction::Rest;
    mood = Mood::Neutral;
}
