#include "renderer/pet_rig/painters.h"

void paint_pet(const PixelBuffer& target, const Pet& pet, float ground_y, float world_x, float scale) {
    const bool four_legged = pet.species >= Species::SnowFox && pet.species <= Species::MintDragon;
    if (four_legged) paint_rigged_pet(target, pet, ground_y, world_x, scale);
}
