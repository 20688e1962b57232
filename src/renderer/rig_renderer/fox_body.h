#pragma once

#include "renderer/pet_rig/brush.h"
#include "world/cute_pets/fox.h"

// Paints the fox and says where its head has come to lie; logical px.
FoxHeadFrame draw_fox(const LogicalBrush& brush, const Fox& fox, float ground_y);
