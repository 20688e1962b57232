#pragma once

#include "base/types.h"
#include "draw/pixel_buffer.h"

#include <cstdint>

// How a figure's eyes look; sizes are unit px.
struct EyeStyle {
    bool has_iris = true;  // coloured iris inside the eye disc
    Rgb iris_colour;
    float iris_size = 0;   // radius
    float eye_size = 0;    // radius
    Rgb eye_colour;        // of the disc
    float pupil_size = 0;  // radius, 0 = none
    Rgb lid_colour;
    Rgb line_colour;  // arcs, lashes, spiral, mouth
};

// The numbers of `Mood`.
enum class EyeType : uint8_t {
    Open,
    Arch,
    WideArch,
    Heart,
    Startled,
    Drooping,
    Cup,
    Spiral,
    Curious,
    Grumpy,
    Squeezed,
    Chewing,
    Vee,
};

// `closed` above 0 draws a dash, `gaze` is -1..1 each way; `facing` and `side` are +1 or -1.
void draw_eye(const PixelBuffer& target, Vec2 centre, const EyeStyle& style, EyeType type, float closed, Vec2 gaze,
              float phase, float facing, float side, float scale);

// `radius` and `shift` are px.
void fill_eye_shape(const PixelBuffer& target, Vec2 centre, float radius, const EyeStyle& style, Vec2 shift,
                    EyeType type, float tilt, float line_width, float scale);
void draw_spiral_eye(const PixelBuffer& target, Vec2 centre, float radius, const EyeStyle& style, float phase,
                     float direction, float scale);

// Above 0 in height a brow, below 0 a smile.
void draw_arc_stroke(const PixelBuffer& target, Vec2 centre, float half_width, float height, float width, Rgb colour,
                     float alpha);

// The soft shadow under a figure; `half_width` and `height` above the ground are unit px.
void draw_ground_shadow(const PixelBuffer& target, Vec2 ground, float half_width, float scale, float height);
