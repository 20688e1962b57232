#pragma once

#include "renderer/fox_and_visitors/part_frame.h"
#include "world/toys/festive_tree.h"

// The parts of a festive tree. Its frame has the origin at the foot of the pot; lengths are tree units.

// What pops up when a group of decorations changes.
struct TreePop {
    float size = 1;
    float flash = 0;
};

// `time` is what is left of 0.2 s.
TreePop tree_pop(float time);

void draw_tinsel(const PartFrame& frame, const FestiveTree& tree);
void draw_tree_ornaments(const PartFrame& frame, const FestiveTree& tree);
void draw_tree_topper(const PartFrame& frame, const FestiveTree& tree);

// Hangs from the frame's origin.
void draw_golden_bell(const PartFrame& bell);
