#include "base/num.h"
#include "base/vectors.h"
#include "draw/blend.h"
#include "renderer/effects/festive_tree.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>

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
    float way = 0;    // 0..1 along the line
    float below = 0;  // px that the place lies under it
};

NearestPoint nearest_point(const Line& line, Vec2 place, float reach) {
    const float step = line[1].x - line[0].x;
    const int first = std::max(to_whole<int>((place.x - reach - line[0].x) / step), 0);
    const int last = std::min(to_whole<int>((place.x + reach - line[0].x) / step), pieces - 1);
    NearestPoint nearest;
    for (int i = first; i <= last; ++i) {
        const Vec2 from = line[static_cast<size_t>(i)];
        const Vec2 piece = line[static_cast<size_t>(i) + 1] - from;
        const float part = clamp_to(dot(place - from, piece) / std::max(dot(piece, piece), 0.0001f), 0, 1);
        const Vec2 away = place - from - piece * part;
        if (dot(away, away) < nearest.distance2) {
            nearest = {dot(away, away), (static_cast<float>(i) + part) / pieces, away.y};
        }
    }
    return nearest;
}

void paint_swag(const PixelBuffer& target, const Line& line, float width, float shimmer) {
    const float core_radius = 0.62f * width;
    const float halo_radius = 1.45f * width;
    const float reach = halo_radius + 1;
    const auto [top, bottom] = std::minmax_element(line.begin(), line.end(), [](Vec2 a, Vec2 b) { return a.y < b.y; });
    const PixelBox box =
        pixel_box(target, line.front().x - reach, top->y - reach, line.back().x + reach, bottom->y + reach);
    paint(target, box, [&](Vec2 place) -> Ink {
        const NearestPoint nearest = nearest_point(line, place, reach);
        if (!(nearest.distance2 <= reach * reach)) return {};
        const float distance = std::sqrt(nearest.distance2);
        const float core = clamp_to(core_radius - distance + 0.5f, 0, 1);
        const float halo = clamp_to(1 - distance / halo_radius, 0, 1);
        const float light = clamp_to(0.5f - 0.4f * nearest.below / std::max(halo_radius, 0.5f), 0.25f, 1);
        const float glitter = std::min(0.88f + 0.12f * std::sin(26 * nearest.way + shimmer), 1.0f);
        return {{glitter * (0.9f + 0.1f * core), (0.88f + 0.12f * light) * (0.8f + 0.16f * core),
                 (0.86f + 0.14f * light) * (0.56f + 0.28f * core)},
                0.94f * std::min(0.58f * core + 0.62f * halo, 1.0f)};
    });
}

}  // namespace

void draw_tinsel(const PartFrame& frame, const FestiveTree& tree) {
    const TreePop pop = tree_pop(tree.tinsel_pop);
    float number = 0;
    for (const Swag& swag : swags) {
        const float width = swag.thickness * frame.scale * pop.size;
        const Line line = hang(frame, swag, width);
        if (width > 0.2f && frame.target.drawable()) {
            paint_swag(frame.target, line, width, 1.3f * number + 0.7f * tree.phase);
        }
        if (pop.flash > 0.01f) {
            frame.sparkle(mix(swag.from, swag.to, 0.5f) + Vec2{0, swag.sag}, 8.5f, 0.95f * pop.flash,
                          0.7f * number + 10 * tree.tinsel_pop);
        }
        ++number;
    }
}
