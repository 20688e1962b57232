#pragma once

#include "renderer/frame_driver.h"
#include "world/signs.h"

#include <array>
#include <cstdint>
#include <utility>
#include <vector>

// Painters of weather and sky. Records are in world px, `scale` is the display scale; what is marked px is device px.

// Particles.
void draw_weather_particle(const PixelBuffer& target, const Particle& particle, float scale, float wind_px,
                           const ParticlePassContext& pass);
void draw_sparkle_particles(const PixelBuffer& target, const std::vector<WandSparkle>& sparkles, float scale);

// Snow on surfaces.
void draw_window_pile(const PixelBuffer& target, const Pile& pile, float scale, double time);
void draw_ground_pile(const PixelBuffer& target, const Pile& pile, float scale, double time);
void draw_plain_pile(const PixelBuffer& target, const Pile& pile, float scale);
void draw_icon_cap(const PixelBuffer& target, const Pile& pile, float scale);
void draw_spindrift(const PixelBuffer& target, const Pile& pile, float scale, double time, float strength,
                    float direction);
void draw_resting_leaf(const PixelBuffer& target, Vec2 reference, const RestingLeaf& leaf, float scale);
void draw_rain_spot(const PixelBuffer& target, Vec2 place_px, float size, float alpha, float scale);

void draw_window_icicle(const PixelBuffer& target, const Icicle& icicle, Vec2 root_px, float scale);

// Forget the pictures of snow and ice that weren't drawn since the last call.
void release_pile_pictures();
void release_icicle_pictures();

// All px.
void draw_drop(const PixelBuffer& target, float x, float top, float tip, float half_width, float tip_ratio,
               float alpha);
void draw_falling_icicle(const PixelBuffer& target, Vec2 place_px, float length, float width, float angle, float scale);

// Sky.
void draw_sky_tint(const PixelBuffer& target, const World& world, float scale, float band, float strength);

// Over one monitor, px. On the next one its folds go on.
void draw_aurora(const PixelBuffer& target, const PixelBox& monitor, double time, float intensity, float surge);
void draw_starfall_sky(const PixelBuffer& target, const World& world, float scale, float level, float density);
void draw_shooting_star(const PixelBuffer& target, const ShootingStar& star, float scale);
void draw_fireflies(const PixelBuffer& target, const World& world, bool hide_behind_windows, float scale);
void draw_lightning(const PixelBuffer& target, float flash, const std::vector<Vec2>& bolt, float scale);
void draw_blizzard_haze(const PixelBuffer& target, const World& world, float scale, float strength, float wind_px,
                        bool reduced_motion);
void draw_fireworks_layer(const PixelBuffer& target, const FireworksShow& show, float scale, bool flashes);

// First and end row of the rainbow in a frame of that height.
std::pair<int, int> rainbow_rows(float world_width, float ground_y, float scale, int height);

// `target` begins with the frame's row `first_row`. Returns the painted box in the frame; `spans`, when given, takes
// the painted columns of each row from the first one on.
PixelBox draw_rainbow(const PixelBuffer& target, int first_row, float world_width, float ground_y, float scale,
                      std::vector<std::array<uint16_t, 4>>* spans);

// Glass. The film marks nothing: its frames are all dirty.
void draw_foggy_glass(const PixelBuffer& target, const FoggyGlass& glass, float scale);

// Frost stands on the floor, in px on the left and on the right.
void draw_frost_corners(const PixelBuffer& target, const FrostCorners& frost, std::array<int, 2> floor, float scale);
void draw_frost_corners_cached(FrostCaches& caches, const FrostCorners& frost, int width, std::array<int, 2> floor,
                               float scale);

void draw_fairy_lights(const PixelBuffer& target, const FairyString& lights, const LightString& string, float level,
                       float scale);
