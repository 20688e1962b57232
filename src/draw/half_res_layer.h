#pragma once

#include "draw/blend.h"
#include "draw/pixel_buffer.h"

#include <span>

// Smoke of a burst firework.
struct SmokePuff {
    float x = 0;
    float y = 0;
    float vx = 0;
    float vy = 0;
    float radius = 0;  // px
    float growth = 0;  // px/s
    float age = 0;
    float life = 0;
    float r = 0;
    float g = 0;
    float b = 0;
    float alpha = 0;  // at its height
};

// Colour and alpha of a puff at its age.
Ink smoke_look(const SmokePuff& puff);

// Large soft puffs, drawn at half the resolution and laid over the frame.
void draw_half_res_layer(const PixelBuffer& target, std::span<const SmokePuff> puffs, float scale);
void release_half_res_layer();
