#pragma once
#include "scene.h"

Mesh boulder(Material stone, float size, uint32_t seed);  // broken, its edges worn
std::vector<int> boulders(Scene& scene, Material stone, float size);

// A rock face below `edge`, in layers and blocks. The sea lies to the right of whoever walks along it.
Mesh cliff(const std::vector<Vec3>& edge, float foot, Material rock, Material turf, uint32_t seed);
