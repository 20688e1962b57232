/*
 * Picks the painter by species: penguin and duckling share one, the harp seal has its own, and a
 * species without a case goes to the rigged painter.
 */
#include "renderer/pet_rig/birds.h"
#include "renderer/pet_rig/painters.h"

void paint_pet(const PixelBuffer& target, const Pet& pet, float ground_y, float world_x, float scale) {
    switch (pet.species) {
        case Species::Penguin:
        case Species::Duckling:
            paint_bird(target, pet, ground_y, scale);
            break;
        case Species::HarpSeal:
            paint_harp_seal(target, pet, ground_y, scale);
            break;
        default:
            paint_rigged_pet(target, pet, ground_y, world_x, scale);
            break;
    }
}
