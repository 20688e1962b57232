#pragma once

#include "config/settings.h"
#include "draw/pixel_buffer.h"
#include "world/world.h"

#include <array>

// Fox and visitors. At a character scale other than 1 the caller hands over a copy in unit px and multiplies `scale`.

void draw_desktop_fox(const PixelBuffer& target, const World& world, const Settings& settings, float scale,
                      float character_scale);
void draw_penguin(const PixelBuffer& target, const Penguin& leader, float ground_y, float scale);
void draw_snowplow(const PixelBuffer& target, const Snowplow& plow, float ground_y, float scale);
void draw_train(const PixelBuffer& target, const Train& train, float ground_y, float scale);
void draw_yeti(const PixelBuffer& target, const Yeti& yeti, float ground_y, float scale);

// What a flight throws its shadows from, px ahead of the sleigh's middle, and the ground under each.
inline constexpr std::array<float, 3> sleigh_and_reindeer{2, 80, 144};
using SleighGround = std::array<float, sleigh_and_reindeer.size()>;

// Santa is never scaled with the characters; places of the parcel are device px.
void draw_santa_sleigh(const PixelBuffer& target, const SantaVisit& visit, const SleighGround& ground, float scale);
void draw_gift_box(const PixelBuffer& target, float x, float y, bool landed, bool parachute, float sway, float age,
                   float open, float scale);
void draw_gift_parachute(const PixelBuffer& target, float x, float y, float line_top_y, float sway, float scale);
