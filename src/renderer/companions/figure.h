#pragma once

#include "base/types.h"
#include "draw/pixel_buffer.h"
#include "draw/shaded.h"
#include "renderer/companions/leg.h"
#include "world/poses/appearance.h"
#include "world/poses/pet_pose.h"

// A four-legged companion while it is painted, with what its parts share; px of its sprite.
struct PetFigure {
    const PixelBuffer& target;
    const Pet& pet;
    const PetAppearance& look;
    const PetPose& pose;
    const PoseOverlay& overlay;  // the active one
    float scale = 1;
    float facing = 1;  // of the body, between -1 and 1 while it turns; the head has the pose's
    float side = 1;    // its sign
    float clock = 0;
    float feet_y = 0;
    float hip_radius = 0;
    float chest_radius = 0;
    Vec2 span{};  // from hip to chest
    float length = 0;
    Vec2 along{};         // its direction
    Vec2 down{};          // across it, to the belly
    bool tilted = false;  // the body follows that line
    float angle = 0;      // of the body
    ShadeColors leg_colours{};

    // A place on the line from hip (0) to chest (1), `depth` px below it.
    Vec2 on_body(float way, float depth) const { return pose.hip + span * way + down * depth; }

    // An offset in unit px, `ahead` where the body faces.
    Vec2 offset(float ahead, float lower) const { return Vec2{ahead * facing, lower} * scale; }

    float front_marking() const { return pet.species == Species::Bunny ? 0.42f : look.marking_strength; }
};

// The head's own frame: `ahead` where it looks, both in px, turned with it.
struct HeadFrame {
    Vec2 centre;
    float facing = 1;
    float angle = 0;
    float rx = 0;
    float ry = 0;

    Vec2 offset(float ahead, float lower) const;
    Vec2 at(float ahead, float lower) const { return centre + offset(ahead, lower); }
    bool upside_down() const;
};

HeadFrame head_frame(const PetFigure& figure);

// Body and haunch.
void draw_pet_body(const PetFigure& figure);
void draw_sitting_haunch(const PetFigure& figure);

// Height of the back above the line from hip to chest.
float back_height(const PetFigure& figure, float way);

// Neck and head; `near_leg` is the front leg whose paw is at the mouth.
void draw_pet_neck(const PetFigure& figure);
void draw_pet_head(const PetFigure& figure);
void draw_paw_at_mouth(const PetFigure& figure, const PetLeg& near_leg, float reach);
void draw_scratching_leg(const PetFigure& figure);

// What only some species have.
void draw_body_marks(const PetFigure& figure);
void draw_far_wing(const PetFigure& figure, float flap);
void draw_near_wing(const PetFigure& figure, float flap);

void draw_hedgehog_back(const PetFigure& figure);
void draw_hedgehog_underside(const PetFigure& figure);
void draw_hedgehog_head_spines(const PetFigure& figure, const HeadFrame& head);

// The spines under a Hedgehog on its back.
void draw_hedgehog_bed(const PetFigure& figure);

// Rolled up into a ball; `rolled` is how far, in px.
void draw_hedgehog_ball(const PixelBuffer& target, Vec2 centre, float radius, float rolled, float scale);
void draw_sleeping_hedgehog(const PixelBuffer& target, float x, float radius, float facing, float ground_y,
                            float scale);
