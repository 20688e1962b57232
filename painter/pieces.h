#pragma once
#include "scene.h"

// Something that is built once and stands in one place or many, with its lamps.
struct Piece {
    Mesh mesh;
    std::vector<Lamp> lamps;
    void add(const Piece& piece, const Place& place);
};
void build(Scene& scene, const Piece& piece, const Place& place);

const Vec3 lamplight(1, 0.55f, 0.20f);
Material glowing(Scene& scene, Vec3 light, Grain grain = Grain::Plain);
