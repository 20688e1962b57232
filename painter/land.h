#pragma once
#include "scene.h"

// Mountains worn by water and frost; `rise` says where the ground is lifted, 0..1.
struct Massif {
    int n = 0;  // cells along a side
    float size = 0, x0 = 0, z0 = 0;
    std::vector<float> heights;
    Massif() = default;
    Massif(float x0, float z0, float size, float height, uint32_t seed, const std::function<float(float, float)>& rise);
    float at(float x, float z) const;
};
struct Peak {
    float x, z, height, radius;
};
Massif peaks(const std::vector<Peak>& peaks, uint32_t seed);

// Peaks behind a foreground that `near` gives; `rock` is the colour of steep places.
void ridge(Scene& scene, const std::vector<Peak>& p, uint32_t seed, std::function<float(float, float)> near,
           uint32_t ground = 0xe6ecf5, uint32_t rock = 0x4c4a55);
void plain_land(Scene& scene, uint32_t ground, uint32_t rock, float far, std::function<float(float, float)> land);
void lay_land(Scene& scene, Material m, float near, float far, float fine = 1);  // what the eye sees of scene.land

// At height 0, as far as one sees. Before the land, which leaves room for it.
void water(Scene& scene, Vec3 colour, float ripple);
void ice(Scene& scene);
