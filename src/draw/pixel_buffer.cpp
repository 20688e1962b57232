/*
 * Bounds areas to the whole pixels of a buffer, so that callers can loop over a box without
 * further checks.
 */
#include "draw/pixel_buffer.h"

#include "base/num.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

// First and end of the whole numbers from `low` to `high` that lie in 0..size.
std::pair<int, int> whole_range(float low, float high, int size) {
    const auto limit = static_cast<float>(size);
    // These comparisons come before the casts, since converting a float beyond the range of int is
    // undefined.
    if (high < 0 || low >= limit) return {0, 0};
    const int first = low > 0 ? static_cast<int>(low) : 0;
    if (high >= limit) return {first, size};
    const int last = static_cast<int>(high);
    // The end is one past ceil(high): 5.0 gives 6 and 5.2 gives 7.
    return {first, std::min(last + (static_cast<float>(last) < high ? 2 : 1), size)};
}

}  // namespace

PixelBuffer PixelBuffer::top_rows(int n) const {
    // std::clamp needs its upper bound not below the lower, hence the max for a negative height.
    return {pixels, width, std::clamp(n, 0, std::max(height, 0))};
}

PixelBox pixel_box(const PixelBuffer& target, float left, float top, float right, float bottom) {
    if (!target.drawable()) return {};
    if (!std::isfinite(left) || !std::isfinite(top) || !std::isfinite(right) || !std::isfinite(bottom)) return {};
    const auto [x0, x1] = whole_range(left, right, target.width);
    const auto [y0, y1] = whole_range(top, bottom, target.height);
    const PixelBox box{x0, y0, x1, y1};
    return box.empty() ? PixelBox{} : box;
}
