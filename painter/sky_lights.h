#pragma once
#include "pieces.h"

// Lights in the sky and in the air. All are solid and shining, so water mirrors them.
void light_string(Scene& scene, Vec3 a, Vec3 b, float sag, int bulbs, Vec3 light, float size);
void firework(Scene& scene, Vec3 centre, float radius, Vec3 colour, uint32_t seed);
void falling_star(Scene& scene, Vec3 head, Vec3 tail, float width, Vec3 colour);
void starfall(Scene& scene, int count, uint32_t seed, float size = 1);  // over the whole sky
void fireflies(Scene& scene, int count, uint32_t seed, const std::function<Vec3(Rng&)>& where, Vec3 colour, float size);
