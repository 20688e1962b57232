#pragma once

#include "draw/pixel_buffer.h"
#include "draw/shaded.h"
#include "world/poses/appearance.h"
#include "world/poses/pet_pose.h"

#include <span>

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

struct ChainLink {
    float length = 0;
    float from_radius = 0;
    float to_radius = 0;
    float blend = 0;  // 0 has the first pair of colours, 1 the second
};

// Links one behind the other, in which a wave runs to the tip. Angle 0 is backwards, more is upwards.
struct Chain {
    Vec2 root;
    float facing = 1;
    float angle = 0;
    float bend = 0;
    float phase = 0;
    float wave = 0;
    float thickness = 1;
    std::span<const ChainLink> links;
    ShadeColors first;
    ShadeColors second;
    float ground_y = 0;
    float scale = 1;
    float rest = 0;  // 0..1, laid along the curve from the root past `control` to `end`
    Vec2 control;
    Vec2 end;
};

struct ChainTip {
    Vec2 from;
    Vec2 to;
};

ChainTip draw_chain(const PixelBuffer& target, const Chain& chain);

void draw_pet_ear(const PixelBuffer& target, const PetAppearance& look, Species species, const HeadPart& part,
                  float back, float droop, float twitch);
void draw_dragon_horn(const PixelBuffer& target, const HeadPart& part);
void draw_antler(const PixelBuffer& target, const HeadPart& part);
void draw_dragon_wing(const PixelBuffer& target, Vec2 shoulder, float facing, float flap, bool far, float scale);

void draw_pet_tail(const PixelBuffer& target, const PetAppearance& look, const PetPose& pose, const Pet& pet,
                   float ground_y, float scale);
