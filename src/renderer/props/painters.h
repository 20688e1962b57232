#pragma once

#include "renderer/fox_and_visitors/part_frame.h"
#include "world/scenes/prop.h"

#include <string_view>

// How the things on a stage are drawn, one painter a kind. Places and lengths are unit px, `scale` makes them px of
// the target.

template <typename Kind>
using ThingPainter = void(const PixelBuffer& target, const Prop& prop, const Kind& thing, float scale);
ThingPainter<stage::Skateboard> draw_thing;
ThingPainter<stage::SnowmanBall> draw_thing;
ThingPainter<stage::Snowman> draw_thing;
ThingPainter<stage::Sled> draw_thing;
ThingPainter<stage::SnowHeap> draw_thing;
ThingPainter<stage::SnowballPile> draw_thing;
ThingPainter<stage::ThrownSnowball> draw_thing;
ThingPainter<stage::LooseScarf> draw_thing;
ThingPainter<stage::WornScarf> draw_thing;
ThingPainter<stage::TautScarf> draw_thing;
ThingPainter<stage::SnowDrift> draw_thing;
ThingPainter<stage::Treat> draw_thing;
ThingPainter<stage::IceSlide> draw_thing;
ThingPainter<stage::IceRink> draw_thing;
ThingPainter<stage::Sparkle> draw_thing;
ThingPainter<stage::MusicBox> draw_thing;
ThingPainter<stage::SnowAngel> draw_thing;
ThingPainter<stage::ParadeSnowflake> draw_thing;
ThingPainter<stage::Kite> draw_thing;
ThingPainter<stage::SnowTracks> draw_thing;
ThingPainter<stage::Campfire> draw_thing;
ThingPainter<stage::RoastingStick> draw_thing;
ThingPainter<stage::SnowFort> draw_thing;
ThingPainter<stage::SnowBrick> draw_thing;
ThingPainter<stage::WarmGlow> draw_thing;
ThingPainter<stage::SleepBubble> draw_thing;
ThingPainter<stage::DeliveryTree> draw_thing;
ThingPainter<stage::TeamFort> draw_thing;
ThingPainter<stage::Igloo> draw_thing;
ThingPainter<stage::CocoaStand> draw_thing;
ThingPainter<stage::Marshmallow> draw_thing;
ThingPainter<stage::TowerStar> draw_thing;
ThingPainter<stage::GiantSnowball> draw_thing;
ThingPainter<stage::RaceCourse> draw_thing;
ThingPainter<stage::CoachBear> draw_thing;
ThingPainter<stage::LeafPile> draw_thing;
ThingPainter<stage::FishingHole> draw_thing;
ThingPainter<stage::SoggyBoot> draw_thing;

// Lies at the prop's place and faces its way; `angle` turns it.
PartFrame prop_frame(const PixelBuffer& target, const Prop& prop, float scale, float facing = 1, float angle = 0);

// Under a thing on the ground: flat, or it would darken whatever is below the ground.
void draw_prop_shadow(const PartFrame& ground, float y, float half_width, float alpha);

// Small things that several props share; places, lengths and `unit` are px.

// A mug on a counter: `place` has its origin on the wood under it.
void draw_cocoa_mug(const PartFrame& place, ShadeColors colours, float time, float steam_phase, float splash,
                    float alpha);
void draw_snow_brick(const PixelBuffer& target, Vec2 centre, float half_w, float half_h, float angle, float alpha,
                     float unit);
void draw_packed_snowball(const PixelBuffer& target, Vec2 centre, float radius, float angle, float alpha);

// Nose, eyes and mouth of coal come in this order: `parts` says how many are there. `radius` is the ball's, unit px.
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
