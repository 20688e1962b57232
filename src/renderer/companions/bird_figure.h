#pragma once

#include "base/vectors.h"
#include "renderer/companions/brush.h"
#include "world/companions/pet.h"
#include "world/poses/bird_pose.h"

// A Penguin or Duckling while it is painted, with what its parts share; unit px.
struct BirdFigure {
    UnitBrush brush;
    const Pet& pet;
    const BirdPose& pose;
    const PoseOverlay& overlay;  // the active one
    bool penguin = true;
    float facing = 1;  // of the body; the head has the pose's
    float clock = 0;
    float feet_y = 0;
    float head_radius = 0;
    float head_angle = 0;

    bool has_head() const { return pose.head_hidden < 0.5f; }

    // A place on the body, `ahead` where it faces.
    Vec2 on_body(float ahead, float lower) const {
        return pose.body + turned({ahead * facing, lower}, pose.body_angle);
    }

    // A place on the head, `ahead` toward the beak.
    Vec2 on_head(float ahead, float lower) const { return pose.head + turned({ahead * pose.look, lower}, head_angle); }
};

Vec2 bird_shoulder(const BirdFigure& bird);
Vec2 bird_wing_tip(const BirdFigure& bird, bool far);
void draw_bird_leg(const BirdFigure& bird, bool far);
void draw_penguin_flipper(const BirdFigure& bird, Vec2 shoulder, Vec2 tip);
