#pragma once

#include "draw/shaded.h"

// The wool of snowmen's scarves, round a neck or lost in the snow.
struct ScarfColours {
    ShadeColors wool;
    Rgb stripe;
};

inline constexpr ScarfColours red_scarf{{{0.92f, 0.22f, 0.26f}, {0.58f, 0.09f, 0.13f}}, {0.99f, 0.95f, 0.86f}};
inline constexpr ScarfColours blue_scarf{{{0.26f, 0.78f, 0.96f}, {0.1f, 0.46f, 0.72f}}, {0.98f, 0.96f, 0.9f}};
