#pragma once

#include "renderer/fox_and_visitors/part_frame.h"
#include "world/visitors/snowplow.h"

// The snowplow being drawn: a small tracked truck with a hopper of grit and a hinged blade. The body rocks; its points
// are measured from the middle of the line that it drives on.
struct PlowFigure {
    const Snowplow& plow;
    PartFrame body;
    PartFrame ground;  // neither rocks nor turns
    PartFrame screen;  // world px
    float line_y = 0;  // that it drives on, world px
    float bob = 0;     // of the body, figure px; down is positive
    float snow = 0;    // carried, 0.1..1
    bool moving = false;

    // Of the blade: `ahead`, `lower`.
    Vec2 blade{};

    // A point that rocks only by a share of the body's bob.
    Vec2 loose(Vec2 p, float share) const { return {p.x, p.y - (1 - share) * bob}; }
};

void draw_plow_blade(const PlowFigure& figure);
void draw_plow_tracks(const PlowFigure& figure);

void draw_headlight_beam(const PlowFigure& figure);
void draw_headlight(const PlowFigure& figure);
void draw_beacon(const PlowFigure& figure);
void draw_plow_trail(const PlowFigure& figure);
void draw_plow_smoke(const PlowFigure& figure);
void draw_grit(const PlowFigure& figure);
void draw_pushed_snow(const PlowFigure& figure);
