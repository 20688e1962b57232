/*
 * Declares the parts of an indoor scene: a Room holds a window's measures and materials, and the
 * view behind it is a Picture of its own, which room and rainy_pane take.
 */
#pragma once
#include "pieces.h"

// A window from inside, its sill and curtains.
struct Room {
    // The default opening is 1.7 + 1.7 = 3.4 wide and 2.36 - 0.86 = 1.5 high.
    float left = -1.7f, right = 1.7f, low = 0.86f, high = 2.36f, z = 1.45f;
    Material wood, wall, frame;
};
Room room(Scene& scene, const Picture& view, bool rain);

Picture look_out(void (*recipe)(Scene&), int width, int samples);  // another picture, small and unfinished
Picture out_of_focus(const Picture& picture, float radius);        // discs of light
std::function<Vec3(float, float)> rainy_pane(const Picture& view, float aspect, uint32_t seed);

Piece sleeping_cat(Material fur, Material pale, Material dark);
Piece cat_bed(Material cloth, Material inside);
Piece book(Material cover, Material pages, float thick);
Piece mug(Scene& scene, Material m, Vec3 tea);
Piece potted_plant(Material pot, Material leaf, uint32_t seed);
void curtain(Mesh& m, Vec3 top, Vec3 along, float high, float folds, float depth, Material cloth, uint32_t seed);
