#pragma once
#include "scene.h"

// Trees to stand among: a furrowed trunk that tapers and grips the ground, boughs all the way up.
struct OldTree {
    float height = 18;
    float radius = 0.34f;  // of the trunk, above its roots
    float crook = 0.5f;    // how far it strays from the upright, metres
    float clear = 0.35f;   // share of the height without boughs
    int boughs = 18;
    float reach = 0.28f;  // of the longest boughs, a share of the height
    float rise = 0.45f;   // how steeply they leave the trunk
    int leaves = 60000;
    float leaf = 0.05f;    // half its length, metres
    float narrow = 0.58f;  // its width, a share of its length; below 0.2 it is a needle of frost
    Material bark = 0, leaf_look = 0;
    Material snow = 0;  // drifted about its foot; 0: none
};
Mesh old_tree(const OldTree& s, uint32_t seed);
Mesh trunk(const OldTree& s, uint32_t seed);  // without boughs

std::vector<int> fallen_leaves(Scene& scene, uint32_t a, uint32_t b, float leaf);  // in patches of a metre

// Pines with a high crown, dead stubs below it.
std::vector<int> old_pines(Scene& scene, float height, Material needles, Material bark);
