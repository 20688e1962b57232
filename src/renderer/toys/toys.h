#pragma once

#include "renderer/fox_and_visitors/figures.h"
#include "renderer/frame_driver.h"

#include <cstdint>
#include <vector>

// Snowmen, toys and the small signs on the desktop.

void draw_snowman(const PixelBuffer& target, const Snowball& ball, float scale);

// Place and sizes are device px.
void draw_snowman_hat(const PixelBuffer& target, SnowmanHat hat, uint8_t hat_color, float x, float y, float w, float h,
                      float angle, float scale, float alpha);
void draw_slingshot(const PixelBuffer& target, const Slingshot& toy, float scale);
void draw_treat_shadows(const PixelBuffer& target, const std::vector<TossedTreat>& treats, float scale,
                        float figure_scale);
void draw_treats(const PixelBuffer& target, const std::vector<TossedTreat>& treats, float scale, float figure_scale);
void draw_wish_card(const PixelBuffer& target, const SantaVisit& visit, const SleighGround& ground, float scale);
void draw_tree_menu(const PixelBuffer& target, const TreeMenu& menu, float scale);
void draw_tip(const PixelBuffer& target, const Tip& tip, float scale);

// In the upper right corner of `sky`, world px.
void draw_focus_timer(const PixelBuffer& target, const Rect& sky, float remaining, float total, float scale);
