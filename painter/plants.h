#pragma once
#include "scene.h"

struct Tree {
    float height = 7;
    float trunk = 0.035f;  // its radius, a share of the height
    int boughs = 4;
    float spread = 0.8f, droop = 0.05f, hang = 0;
    Vec3 lean = 0;  // where the crown reaches
    int leaves = 26000;
    float leaf = 0.05f;
    bool blossom = true;
    Material bark = 0, leaf_look = 0;
};
Mesh tree(const Tree& s, uint32_t seed);

// `full`: how wide, `fine`: how many twigs, `foot`: share of the trunk without branches.
Mesh pine(Material needles, Material bark, float height, uint32_t seed, float full = 1, float fine = 1,
          float foot = 0.06f);

// Shapes to plant, a few of each; two colours, between which each tree finds its own.
std::vector<int> pines(Scene& scene, float height, float full = 1, float foot = 0.06f, float fine = 1.6f);
std::vector<int> larches(Scene& scene, float height);
std::vector<int> cherries(Scene& scene, Vec3 lean);
std::vector<int> leafy(Scene& scene, uint32_t a, uint32_t b, float height, int leaves = 26000, float leaf = 0.0115f,
                       int boughs = 4);
std::vector<int> grass(Scene& scene, uint32_t a, uint32_t b, float height, int blades = 170);
std::vector<int> flowers(Scene& scene, uint32_t head, float height, int heads = 14);
std::vector<int> rocks(Scene& scene, uint32_t a, uint32_t b, float size);

// `choose` finds a place and says whether it is free.
void scatter(Scene& scene, const std::vector<int>& kinds, int count, uint32_t seed,
             const std::function<bool(Rng&, Place&)>& choose);

struct Grove {  // between `near` and `far`, denser near the eye
    int count = 1000;
    float near = 10, far = 600;
    float wide = 0.7f, edge = 8;  // half its width: a share of the distance, and metres
    float smallest = 0.6f, largest = 1.2f;
    float sink = 0.2f;
    float apart = 0;  // metres between their trunks
    uint32_t seed = 1;
};
void plant(Scene& scene, const std::vector<int>& kinds, const Grove& grove,
           const std::function<bool(float x, float z)>& free);
