/*
 * Does nothing at this step: a companion keeps its state unchanged.
 */
#include "world/cute_pets/behaviour.h"

void play_step(Pet&, const PetSurroundings&) {}
