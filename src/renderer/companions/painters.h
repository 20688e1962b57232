#pragma once

#include "base/types.h"
#include "draw/face_parts.h"
#include "draw/pixel_buffer.h"
#include "draw/shaded.h"
#include "world/companions/pet.h"

#include <span>

// What companions are painted with. Everything is px of the companion's sprite; `scale` is the display scale, `facing`
// and `side` are +1 or -1. No painter draws a ground shadow.

// Any companion, in the pose of this frame. The pet's place and `ground_y` are unit px of the sprite; `world_x` is
// its place in the world, by which a rolled-up Hedgehog turns.
void paint_pet(const PixelBuffer& target, const Pet& pet, float ground_y, float world_x, float scale);

// The eight species with four legs.
void paint_four_legged(const PixelBuffer& target, const Pet& pet, float ground_y, float world_x, float scale);

// It has just dug, and its head is still below the snow's surface.
bool comes_out_of_snow(const Pet& pet);

// In the middle of a spin its back is seen.
bool hides_face(const PoseOverlay& overlay);

// One eye; `tilt` turns it. `wide` opens it further.
void draw_expression_eye(const PixelBuffer& target, Vec2 centre, const EyeStyle& style, const Pet& pet, Mood face,
                         bool wide, float facing, float tilt, float scale);

// The mouth between its corner `back` and the chin `front`, with the tongue; `open` opens it whatever the face is.
void draw_pet_mouth_area(const PixelBuffer& target, Vec2 back, Vec2 front, float facing, float size, const Pet& pet,
                         Mood face, Rgb line, bool open, float tilt, float scale);

// A tongue stretched out, only while the companion reaches up.
void draw_tongue_out(const PixelBuffer& target, Vec2 root, float facing, float size, const Pet& pet, Rgb colour,
                     float scale);

// A fore or tail flipper of the seal.
void draw_seal_flipper(const PixelBuffer& target, Vec2 root, Vec2 tip, ShadeColors colours, float scale);

// The Duckling's yellow wing.
void draw_duckling_wing(const PixelBuffer& target, Vec2 shoulder, Vec2 tip, float side, bool far, float scale);

// Streaks and, when `flung`, drops of snow on both sides of a shaking body.
void draw_side_spray(const PixelBuffer& target, Vec2 centre, float half_width, float ground_y, float time, float amount,
                     bool flung, float scale);

// A curved, tapering band through 3 to 8 points, each with its half width. Its colours change from the `start` to the
// `end` pair between the parts `from` and `to` of its length.
void fill_smooth_stroke(const PixelBuffer& target, std::span<const Vec2> points, std::span<const float> half_widths,
                        ShadeColors start, ShadeColors end, float from, float to, float alpha);

// A spike whose colour runs from one end to the other.
void fill_gradient_capsule(const PixelBuffer& target, Vec2 from, Vec2 to, float from_radius, float to_radius, Rgb start,
                           Rgb end, float alpha);
