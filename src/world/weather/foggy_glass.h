#pragma once

#include <vector>

struct FogDrop {
    float x = 0;
    float y = 0;
    float vy = 0;
    float size = 0;
    float age = 0;
    float life = 0;
};

// A film of condensation that the pointer wipes away.
struct FoggyGlass {
    std::vector<float> cells;    // 10 x 10 px each, 1 fogged .. 0 clear
    std::vector<FogDrop> drops;  // at most 48
    int cols = 0;
    int rows = 0;
    float fade = 0;  // strength of the whole film, 0..1

    // All fogged afterwards; drops and fade stay.
    void resize(int width, int height);
    void wipe(float x, float y, float radius, bool make_drop);
};
