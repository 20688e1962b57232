/*
 * Picks the painter for a companion's build and hands on its arguments unchanged, except that
 * `world_x` goes only to the four-legged painter; a build outside the three cases draws nothing.
 */
#include "renderer/companions/birds.h"
#include "renderer/companions/painters.h"
#include "world/poses/appearance.h"

void paint_pet(const PixelBuffer& target, const Pet& pet, float ground_y, float world_x, float scale) {
    switch (build_of(pet.species)) {
        case PetBuild::Bird:
            paint_bird(target, pet, ground_y, scale);
            break;
        case PetBuild::Seal:
            paint_harp_seal(target, pet, ground_y, scale);
            break;
        case PetBuild::FourLegged:
            paint_four_legged(target, pet, ground_y, world_x, scale);
            break;
    }
}
