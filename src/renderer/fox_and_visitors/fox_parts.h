#pragma once

#include "renderer/companions/brush.h"
#include "world/companions/fox.h"

// What the fox is made of; unit px, angles in radians.

inline constexpr ShadeColors fox_fur{{0.90f, 0.42f, 0.14f}, {0.64f, 0.22f, 0.06f}};
inline constexpr ShadeColors fox_cream{{0.99f, 0.95f, 0.87f}, {0.87f, 0.79f, 0.68f}};
inline constexpr ShadeColors fox_paws{{0.20f, 0.19f, 0.23f}, {0.11f, 0.10f, 0.13f}};

struct FoxLeg {
    Vec2 joint;
    Vec2 paw;
    float facing = 1;
    bool far = false;
    float paw_angle = 0;
    float alpha = 1;
};

// Weights 0..1, each takes the knee further from its place.
struct FrontLegBend {
    float straighten = 0;
    float lift = 0;
    float fold = 0;
};
struct HindLegBend {
    float crouch = 0;
    float sit = 0;
};

void draw_fox_front_leg(const UnitBrush& brush, const FoxLeg& leg, const FrontLegBend& bend = {});
void draw_fox_hind_leg(const UnitBrush& brush, const FoxLeg& leg, const HindLegBend& bend = {});

struct FoxTail {
    Vec2 root{};
    float facing = 1;  // it grows the other way
    float angle = 0;   // at the root, above the horizontal
    float phase = 0;   // of the sway, which runs from root to tip
    float sway = 0;
    float curl = 0;  // bend over the whole length, the tip goes down
    float thickness = 1;
    float wrap = 0;  // 0..1, laid along a curve from the root to `end`
    Vec2 control{};  // of that curve
    Vec2 end{};
    float floor_y = 0;  // a wrapped tail stays above it
};

void draw_fox_tail(const UnitBrush& brush, const FoxTail& tail);

struct FoxFace {
    float ear_lift = 0;  // 0 upright, 1 laid back
    float blush = 0;
    bool blink = false;
    bool eyes_closed = false;
    bool happy_eyes = false;
    bool white_eyes = false;
    bool big_eyes = false;
    bool snowy_nose = false;
};

void draw_fox_head(const UnitBrush& brush, const FoxHeadFrame& head, const FoxFace& face);
