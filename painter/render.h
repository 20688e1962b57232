#pragma once
#include "scene.h"

class Tracer;

// `depth`: 1 / (1 + distance / 100 m) of each pixel.
Picture render(Scene& scene, int width, int height, int samples, std::vector<float>* depth);

// Smoke, beams, stars, the moon and the light about lamps, each behind what stands before it.
void add_what_hangs_in_the_air(Picture& picture, const Tracer& tracer, const Picture& half_size_sky,
                               const std::vector<float>& depth, const std::vector<float>& open);

Picture enlarge(const Picture& small, int width, std::vector<float>* depth);

// Brush, flakes, shine and colours; the picture is ready to be saved.
void finish(Picture& picture, const Scene& scene, const std::vector<float>& depth);
bool save(const Picture& picture, const std::string& file);
