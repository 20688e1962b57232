#pragma once

#include "base/num.h"

#include <cmath>

// What frost and condensation cover: the screen, within reason.
struct GlassSize {
    int width = 0;
    int height = 0;
};

inline GlassSize glass_size(float screen_width, float screen_height) {
    return {
        .width = to_whole<int>(std::ceil(clamp_to(screen_width, 64, 32768))),
        .height = to_whole<int>(std::ceil(clamp_to(screen_height, 64, 16384))),
    };
}
