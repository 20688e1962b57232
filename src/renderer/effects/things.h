#pragma once

#include "renderer/frame_driver.h"

#include <span>
#include <vector>

// Painters of trees, toys and loose things. Positions are world px times `scale`; what grows with the characters also
// takes `figure_scale`.

void draw_festive_tree(const PixelBuffer& target, const FestiveTree& tree, float scale, float figure_scale);

// Forgets the pictures of trees that weren't drawn since the last call.
void release_tree_pictures();

void draw_campfire(const PixelBuffer& target, const Campfire& fire, float ground_y, float scale, float figure_scale);
void draw_campfire_glow(const PixelBuffer& target, const Campfire& fire, float ground_y, float scale,
                        float figure_scale);
void draw_cocoa_mug_toy(const PixelBuffer& target, const CocoaToy& mug, float ground_y, float scale,
                        float figure_scale);
void draw_ice_fishing(const PixelBuffer& target, const FishingSpot& spot, float ground_y, float scale,
                      float figure_scale);

void draw_loose_item(const PixelBuffer& target, const LooseItem& item, float scale);
void draw_snow_lump(const PixelBuffer& target, const SnowLump& lump, float scale);

// The thing of the companions' group play.
void draw_group_thing_back(const PixelBuffer& target, const GroupPlay& play, float figure_scale);
void draw_group_thing_front(const PixelBuffer& target, const GroupPlay& play, float figure_scale);

void draw_ice_ledges(const PixelBuffer& target, const std::vector<IceLedge>& ledges, float scale);
void draw_laser_trail(const PixelBuffer& target, const LaserDot& dot, float scale);
void draw_throw_preview(const PixelBuffer& target, const World& world, float scale);

// All device px.
void draw_band(const PixelBuffer& target, float ax, float ay, float bx, float by, float width, float sag, float bulge,
               float scale);

// Reads the places that are taken and adds its own.
void draw_bubbles(const PixelBuffer& target, std::span<const Bubble> bubbles, float scale, float figure_scale,
                  std::span<const MonitorStrip> strips, FrameLabels& labels);
