#pragma once

#include "renderer/fox_and_visitors/part_frame.h"

// A cone of light from the origin of a frame straight ahead.
struct Beam {
    float length;
    float half_width;  // at the lamp
    float growth;
    float margin;
    Rgb colour;
    float strength;
    float along;  // exponents of its fading
    float across;
};
void draw_beam(const PartFrame& lamp, const Beam& beam);
