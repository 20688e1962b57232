#pragma once

#include <array>

// The sway of the fairy lights.
struct FairyString {
    std::array<float, 22> sway{};        // px, -18..18
    std::array<float, 22> sway_speed{};  // px/s
    double time = 0;
};
