#include "base/num.h"
#include "base/vectors.h"
#include "draw/blend.h"
#include "renderer/effects/festive_tree.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <span>

// Three golden swags across a tree: a bright core in a soft halo, lighter above, that shimmers along its way.

namespace {

struct Swag {
    Vec2 from;
    Vec2 to;
    float sag;
    float thickness;
};

constexpr std::array<Swag, 3> swags{{
    {{-12, -96}, {14, -90}, 6.5f, 2.3f},
    {{-21, -72}, {23.5f, -63}, 9, 2.7f},
    {{-30, -45}, {32.5f, -34}, 11, 3},
}};

constexpr int pieces = 14;
using Line = std::array<Vec2, pieces + 1>;  // px, from left to right in even steps

Line hang(const PartFrame& tree, const Swag& swag, float width) {
    const Vec2 from = tree.at(swag.from);
    const Vec2 to = tree.at(swag.to);
    Line line;
    for (int i = 0; i <= pieces; ++i) {
        const float t = static_cast<float>(i) / pieces;
        const float sag = std::sin(pi * t) * swag.sag * tree.scale + std::sin(3 * pi * t) * 0.35f * width;
        line[static_cast<size_t>(i)] = mix(from, to, t) + Vec2{0, sag};
    }
    return line;
}

struct NearestPoint {
    float distance2 = std::numeric_limits<float>::infinity();
    float way = 0;    // pieces along the line
    float below = 0;  // px that the place lies under it
};

struct Piece {
    Vec2 from;
    Vec2 way;
    float per_length2 = 1;
};

NearestPoint nearest_point(std::span<const Piece> line, Vec2 place) {
    NearestPoint nearest;
    float number = 0;
    for (const auto& [from, way, per_length2] : line) {
        const float part = std::clamp(dot(place - from, way) * per_length2, 0.0f, 1.0f);
        const Vec2 away = place - from - way * part;
        if (dot(away, away) < nearest.distance2) nearest = {dot(away, away), number + part, away.y};
        ++number;
    }
    return nearest;
}

struct Tinsel {
    float width;
    float shimmer;  // phase

    float core_radius() const { return 0.62f * width; }
    float halo_radius() const { return 1.45f * width; }
    float reach() const { return halo_radius() + 1; }

    Ink ink(const NearestPoint& nearest) const {
        if (!(nearest.distance2 <= reach() * reach())) return {};
        const float distance = std::sqrt(nearest.distance2);
        const float core = clamp_to(core_radius() - distance + 0.5f, 0, 1);
        const float halo = clamp_to(1 - distance / halo_radius(), 0, 1);
        const float light = clamp_to(0.5f - 0.4f * nearest.below / std::max(halo_radius(), 0.5f), 0.25f, 1);
        const float glitter = std::min(0.88f + 0.12f * std::sin(26 * nearest.way / pieces + shimmer), 1.0f);
        return {{glitter * (0.9f + 0.1f * core), (0.88f + 0.12f * light) * (0.8f + 0.16f * core),
                 (0.86f + 0.14f * light) * (0.56f + 0.28f * core)},
                0.94f * std::min(0.58f * core + 0.62f * halo, 1.0f)};
    }
};

// In strips, one over and under each piece: only the pieces around it can be nearest there.
void paint_swag(const PixelBuffer& target, const Line& points, const Tinsel& tinsel) {
    const float reach = tinsel.reach();
    const float step = points[1].x - points[0].x;
    const int around = to_whole<int>(std::min(std::ceil(reach / step), static_cast<float>(pieces)));
    const auto first_column = [](float x) { return to_whole<int>(std::ceil(x - 0.5f)); };
    std::array<Piece, pieces> line;
    for (size_t i = 0; i < pieces; ++i) {
        const Vec2 way = points[i + 1] - points[i];
        line[i] = {points[i], way, 1 / std::max(dot(way, way), 0.0001f)};
    }
    for (int i = 0; i < pieces; ++i) {
        const int first = std::max(i - around, 0);
        const int end = std::min(i + around + 1, pieces);
        const auto [top, bottom] = std::minmax_element(points.begin() + first, points.begin() + end + 1,
                                                       [](Vec2 a, Vec2 b) { return a.y < b.y; });
        const float left = i == 0 ? points.front().x - reach : points[static_cast<size_t>(i)].x;
        const float right = i == pieces - 1 ? points.back().x + reach : points[static_cast<size_t>(i) + 1].x;
        PixelBox box = pixel_box(target, left, top->y - reach, right, bottom->y + reach);
        box.x0 = std::max(box.x0, first_column(left));
        box.x1 = std::min(box.x1, first_column(right));
        const std::span near = std::span(line).subspan(static_cast<size_t>(first), static_cast<size_t>(end - first));
        paint(target, box, [&](Vec2 place) {
            NearestPoint nearest = nearest_point(near, place);
            nearest.way += static_cast<float>(first);
            return tinsel.ink(nearest);
        });
    }
}

}  // namespace

void draw_tinsel(const PartFrame& frame, const FestiveTree& tree) {
    const TreePop pop = tree_pop(tree.tinsel_pop);
    float number = 0;
    for (const Swag& swag : swags) {
        const float width = swag.thickness * frame.scale * pop.size;
        const Line line = hang(frame, swag, width);
        if (width > 0.2f && frame.target.drawable()) {
            paint_swag(frame.target, line, {width, 1.3f * number + 0.7f * tree.phase});
        }
        if (pop.flash > 0.01f) {
            frame.sparkle(mix(swag.from, swag.to, 0.5f) + Vec2{0, swag.sag}, 8.5f, 0.95f * pop.flash,
                          0.7f * number + 10 * tree.tinsel_pop);
        }
        ++number;
    }
}
