#pragma once

#include "draw/sprites.h"

#include <array>

// The sides of the frosty squares in the upper and the lower corners of a screen; 0 = no frost on so small a one.
struct FrostSizes {
    int upper = 0;
    int lower = 0;

    friend bool operator==(const FrostSizes&, const FrostSizes&) = default;
};

FrostSizes frost_sizes(int screen_width, int screen_height);

// The same sizes always grow the same crystals.
std::array<FrostLayer, 4> grow_frost(const FrostSizes& sizes);
