#pragma once

#include "draw/sprites.h"

#include <array>
#include <cstdint>
#include <vector>

// Frost in the corners of the screen; the pointer thaws it.
struct FrostCorners {
    std::array<FrostLayer, 4> layers;  // top left, top right, bottom left, bottom right
    std::vector<float> thaw_mask;      // cells of 12 x 12 px, 1 intact .. 0 wiped; empty = no frost made
    bool thawed = false;               // some cells aren't whole
    uint64_t generation = 1;           // grows when the layers are made anew
    int cols = 0;
    int rows = 0;
    int width = 0;
    int height = 0;
    float opacity = 0.75f;
    float target_opacity = 1;
    bool active = true;

    FrostCorners(int width, int height);

    // An empty record stays empty.
    void resize(int width, int height);
    void thaw(float x, float y, float radius);
    void refreeze();
    void clear();
};
