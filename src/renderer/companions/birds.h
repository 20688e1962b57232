#pragma once

#include "draw/pixel_buffer.h"
#include "world/companions/pet.h"

// The companions without four legs; arguments as for `paint_pet`.
void paint_bird(const PixelBuffer& target, const Pet& pet, float ground_y, float scale);
void paint_harp_seal(const PixelBuffer& target, const Pet& pet, float ground_y, float scale);
