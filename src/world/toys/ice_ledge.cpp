/*
 * Finds the height of a hand-drawn ice ledge at a given x, bare or with its snow.
 * `ice_ledge_surface` starts from the line that `ice_ledge_y` finds, goes up half the ice's
 * thickness, then up by the snow depth. Smaller y is higher.
 */
#include "world/toys/ice_ledge.h"

#include "base/num.h"

#include <algorithm>
#include <cmath>
#include <limits>

IceLedge::IceLedge(int64_t ledge_id, float start_x, float start_y)
    : id(ledge_id), points{{start_x, start_y}}, snow{0, 0}, x_min(start_x), x_max(start_x), y(start_y) {}

float ice_ledge_y(const IceLedge& ledge, float x) {
    const std::vector<Vec2>& points = ledge.points;
    if (points.empty()) return ledge.y;
    x = clamp_to(x, ledge.x_min, ledge.x_max);

    // A stroke may cross the same x several times: its highest line counts.
    float highest = std::numeric_limits<float>::infinity();
    for (size_t i = 1; i < points.size(); ++i) {
        const Vec2 a = points[i - 1];
        const Vec2 b = points[i];
        if (x < std::min(a.x, b.x) || x > std::max(a.x, b.x)) continue;
        // A nearly vertical piece would divide by almost 0, so its middle height stands for it.
        const float t = std::fabs(b.x - a.x) <= 0.001f ? 0.5f : clamp_to((x - a.x) / (b.x - a.x), 0, 1);
        highest = std::min(highest, a.y + (b.y - a.y) * t);
    }
    if (std::isfinite(highest)) return highest;
    // Reached with a single point, which has no segments: the nearest point gives the height.
    return std::min_element(points.begin(), points.end(),
                            [x](Vec2 a, Vec2 b) { return std::fabs(a.x - x) < std::fabs(b.x - x); })
        ->y;
}

float ice_ledge_surface(const IceLedge& ledge, float x) {
    constexpr float half_thickness = 4;
    constexpr float column_width = 6;
    const float bare = ice_ledge_y(ledge, x) - half_thickness;
    if (ledge.snow.empty()) return bare;
    const auto last = static_cast<float>(ledge.snow.size() - 1);
    // Depths belong to column centres: 9 px from `x_min` is exactly column 1, 6 px is half way
    // between 0 and 1.
    const float place = clamp_to((x - ledge.x_min) / column_width - 0.5f, 0, last);
    const float column = std::floor(place);
    const auto depth = [&](float index) { return ledge.snow[to_whole<size_t>(std::min(index, last))]; };
    return bare - std::lerp(depth(column), depth(column + 1), place - column);
}
