#pragma once

#include "base/num.h"
#include "world/weather/pile.h"

#include <algorithm>
#include <cmath>
#include <cstddef>

// The snow of a pile at one place.
struct SnowSample {
    float height = 0;
    float slope = 0;    // rising to the right; level past the outer columns
    bool free = false;  // the nearest column isn't blocked
};

inline float column_slope(const Pile& pile, size_t left, size_t right) {
    return std::clamp((pile.heights[right] - pile.heights[left]) / Pile::column_width, -0.6f, 0.6f);
}

// Between the middles of the columns the height is interpolated.
inline SnowSample sample_snow(const Pile& pile, float x) {
    const float place = (x - pile.x0) / Pile::column_width - 0.5f;
    const float left = std::floor(place);
    const float f = place - left;
    const auto last = static_cast<float>(pile.heights.size() - 1);
    const auto i0 = to_whole<size_t>(clamp_to(left, 0, last));
    const auto i1 = to_whole<size_t>(clamp_to(left + 1, 0, last));
    if (pile.blocked[f < 0.5f ? i0 : i1]) return {};
    return {(1 - f) * pile.heights[i0] + f * pile.heights[i1], column_slope(pile, i0, i1), true};
}
