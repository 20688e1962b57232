#pragma once

#include "renderer/rig_renderer/part_frame.h"
#include "world/scenes/prop.h"

#include <string_view>

// How the things on a stage are drawn. Places and lengths of a prop are logical px, `scale` makes them px of the
// target.

using PropPainter = void(const PixelBuffer& target, const Prop& prop, float scale);
PropPainter draw_sparkle_prop;
PropPainter draw_warm_glow;
PropPainter draw_snowman_ball;
PropPainter draw_scene_snowman;
PropPainter draw_snow_heap;
PropPainter draw_snow_drift;
PropPainter draw_skateboard;
PropPainter draw_sled;

// Lies at the prop's place and faces its way; `angle` turns it.
PartFrame prop_frame(const PixelBuffer& target, const Prop& prop, float scale, float facing = 1, float angle = 0);

inline constexpr Rgb prop_shadow{0.05f, 0.07f, 0.12f};

// Small things that several props share; places, lengths and `unit` are px.

// A mug on a counter: `place` has its origin on the wood under it.
void draw_cocoa_mug(const PartFrame& place, ShadeColors colours, float time, float steam_phase, float splash,
                    float alpha);
void draw_snow_brick(const PixelBuffer& target, Vec2 centre, float half_w, float half_h, float angle, float alpha,
                     float unit);
void draw_packed_snowball(const PixelBuffer& target, Vec2 centre, float radius, float angle, float alpha);

// Nose, eyes and mouth of coal come in this order: `parts` says how many are there. `radius` is the ball's, logical px.
void draw_snowman_face(const PixelBuffer& target, Vec2 centre, float radius, float angle, float side, int parts,
                       float alpha, float scale);

// Painted letters, centred; only those that stand on banners and in whistles.
struct Lettering {
    float glyph_w = 0;
    float glyph_h = 0;
    float gap = 0;
    float stroke = 0;
    Rgb colour;
};
void draw_painted_text(const PixelBuffer& target, std::string_view text, Vec2 centre, const Lettering& style,
                       float alpha);
