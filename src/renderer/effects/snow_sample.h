#pragma once

#include "base/num.h"
#include "world/weather/pile.h"

#include <algorithm>
#include <cmath>
#include <cstddef>

// The snow of a pile at one place.
struct SnowSample {
    float height = 0;
    float slope = 0;    // rising to the right
    float rise = 0;     // px of height for each px to either side, however steep
    bool free = false;  // the nearest column isn't blocked
};

// From one column to another, at most 0.6 either way.
inline float column_slope(const Pile& pile, size_t from, size_t to) {
    if (from == to) return 0;
    const float run = Pile::column_width * static_cast<float>(to - from);
    return std::clamp((pile.heights[to] - pile.heights[from]) / run, -0.6f, 0.6f);
}

// Between the middles of the columns height and slope are interpolated, or the light would show every column.
inline SnowSample sample_snow(const Pile& pile, float x) {
    const float place = (x - pile.x0) / Pile::column_width - 0.5f;
    const float left = std::floor(place);
    const float f = place - left;
    const size_t last = pile.heights.size() - 1;
    const auto i0 = std::min(to_whole<size_t>(left), last);
    const auto i1 = std::min(to_whole<size_t>(left + 1), last);
    if (pile.blocked[f < 0.5f ? i0 : i1]) return {};
    const float slope0 = column_slope(pile, i0 > 0 ? i0 - 1 : 0, std::min(i0 + 1, last));
    const float slope1 = column_slope(pile, i1 > 0 ? i1 - 1 : 0, std::min(i1 + 1, last));
    return {(1 - f) * pile.heights[i0] + f * pile.heights[i1], (1 - f) * slope0 + f * slope1,
            std::fabs(pile.heights[i1] - pile.heights[i0]) / Pile::column_width, true};
}
