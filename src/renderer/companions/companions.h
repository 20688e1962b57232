#pragma once

#include "config/settings.h"
#include "draw/pixel_buffer.h"
#include "world/companions/pet.h"
#include "world/scenes/prop.h"

// Companions with all that belongs to them; the caller hands over a copy in unit px.

void draw_pet(const PixelBuffer& target, const Pet& pet, float ground_y, float scale);

// After `draw_pet`.
void draw_pet_costume(const PixelBuffer& target, const Pet& pet, float ground_y, Accessory costume, float scale);

// After everything else there; `left` and `right` are the edges of its monitor.
void draw_pet_emotes(const PixelBuffer& target, const Pet& pet, float ground_y, float scale, float left, float right,
                     bool show_emote, bool show_zs);

void draw_coach_bear(const PixelBuffer& target, float x, float ground_y, float facing, float walk_phase,
                     CoachMotion motion, float whistle, float clock, float scale);
