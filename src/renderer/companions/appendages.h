#pragma once

#include "draw/pixel_buffer.h"
#include "draw/shaded.h"
#include "world/poses/appearance.h"
#include "world/poses/pet_pose.h"

// What sticks out of a four-legged companion; px of its sprite.

// An ear, horn or antler.
struct HeadPart {
    Vec2 root;
    float facing = 1;
    float angle = 0;     // of the head
    float belly_up = 0;  // pressed flat, above the ground
    float ground_y = 0;
    bool far = false;
    float scale = 1;
};

void draw_pet_ear(const PixelBuffer& target, const PetAppearance& look, Species species, const HeadPart& part,
                  float back, float droop, float twitch);
void draw_dragon_horn(const PixelBuffer& target, const HeadPart& part);
void draw_antler(const PixelBuffer& target, const HeadPart& part);
void draw_dragon_wing(const PixelBuffer& target, Vec2 shoulder, float facing, float flap, bool far, float scale);

void draw_pet_tail(const PixelBuffer& target, const PetAppearance& look, const PetPose& pose, const Pet& pet,
                   float ground_y, float scale);
