#pragma once

#include "world/world.h"

// What clicks do to festive trees.

void change_topper(FestiveTree& tree);

// Without room for another ornament the tree only shakes.
bool hang_ornament(FestiveTree& tree);

// How sparkles start round a tree: anywhere in a box above its foot.
struct TreeGlitter {
    float width;
    float height;
    float foot;  // height of the box's lower edge
    float vx;    // up to this to both sides together
    float vy;
    float rise;
};

void spawn_tree_glitter(World& world, const FestiveTree& tree, int count, const TreeGlitter& glitter);

// How snow starts at a tree's foot, to both sides in turn.
struct FootSnow {
    float way;
    float least_way;
    float vx;
    float least_vx;
    float vy;
    float least_vy;
};

void spawn_foot_snow(World& world, Vec2 foot, int count, const FootSnow& snow);
