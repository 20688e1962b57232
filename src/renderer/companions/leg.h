#pragma once

#include "draw/pixel_buffer.h"
#include "draw/shaded.h"
#include "world/poses/appearance.h"

// One leg of a four-legged companion; px of its sprite.
struct PetLeg {
    Vec2 joint;
    Vec2 paw;
    bool front = false;
    bool far = false;
    float thickness = 1;
    float facing = 1;
    ShadeColors colours;
    Rgb marking;
    float marking_strength = 0;  // of the lower leg, 0 = none
    FootKind style{};
    Species species{};
    float lift = 0;  // -1 hangs, 0 stands, 1 is off the ground
    float ground_y = 0;
    float forward = 0;  // front legs: 1 = straight, in front of a seated body
    float tuck = 0;     // folded under the body
    float belly_up = 0;
    float alpha = 1;
    float scale = 1;
};

void draw_pet_leg(const PixelBuffer& target, const PetLeg& leg);

// A front leg held up, bent at the elbow; `reach` is its length.
void draw_raised_leg(const PixelBuffer& target, const PetLeg& leg, float reach);
