/*
 * Works in two steps: hang turns a swag from tree units into a line of points in px, and
 * paint_swag fills the band around that line with the ink of Tinsel. The size from tree_pop scales
 * the width, and with it the core, the halo and the ripple of the line. has_tinsel isn't read
 * here, so draw_tinsel paints whatever it says.
 */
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
        // Both waves are 0 at the ends, so these stay in place. The second one lifts the middle a
        // little: at scale 1 and width 2.3 the first swag hangs 6.5 - 0.8 = 5.7 below the straight
        // line there.
        const float sag = std::sin(pi * t) * swag.sag * tree.scale + std::sin(3 * pi * t) * 0.35f * width;
        line[static_cast<size_t>(i)] = mix(from, to, t) + Vec2{0, sag};
    }
    return line;
}

struct Tinsel {
    float width;
    float shimmer;  // phase

    float core_radius() const { return 0.62f * width; }
    float halo_radius() const { return 1.45f * width; }
    float glitter(float way) const { return std::min(0.88f + 0.12f * std::sin(26 * way + shimmer), 1.0f); }

    // `below` the middle it is darker.
    Ink ink(float distance, float below, float glitter) const {
        // Full up to half a px inside the radius and gone half a px outside it, which smooths the
        // edge.
        const float core = clamp_to(core_radius() - distance + 0.5f, 0, 1);
        const float halo = clamp_to(1 - distance / halo_radius(), 0, 1);
        const float light = clamp_to(0.5f - 0.4f * below / halo_radius(), 0.25f, 1);
        return {{glitter * (0.9f + 0.1f * core), (0.88f + 0.12f * light) * (0.8f + 0.16f * core),
                 (0.86f + 0.14f * light) * (0.56f + 0.28f * core)},
                0.94f * std::min(0.58f * core + 0.62f * halo, 1.0f)};
    }
};

// Column by column: the line bends so little that the piece over and under a pixel is the nearest one.
void paint_swag(const PixelBuffer& target, const Line& line, const Tinsel& tinsel) {
    constexpr float anywhere = std::numeric_limits<float>::infinity();
    const float reach = tinsel.halo_radius();
    const auto [top, bottom] = std::ranges::minmax(line, {}, &Vec2::y);
    // Twice the reach is enough for pieces up to 60 degrees steep, where the height taken per
    // column is reach / cos 60 = 2 * reach.
    const PixelBox box =
        pixel_box(target, line.front().x - reach, top.y - 2 * reach, line.back().x + reach, bottom.y + 2 * reach);
    if (box.empty()) return;
    mark_dirty_rect(target, box);
    for (int x = box.x0; x < box.x1; ++x) {
        const float middle = static_cast<float>(x) + 0.5f;
        // The points are evenly spaced in x, so proportion finds the piece. At the right end `way`
        // is 14, one past the last piece, hence the min below.
        const float way = clamp_to((middle - line.front().x) / (line.back().x - line.front().x), 0, 1) * pieces;
        const size_t piece = std::min(static_cast<size_t>(way), size_t{pieces - 1});
        const Vec2 from = line[piece];
        const Vec2 along = line[piece + 1] - from;
        const Vec2 per_length2 = along * (1 / dot(along, along));
        // Inner pieces count as endless, so no rounded ends show at the joints. The outermost two
        // are cut off at the ends of the swag, which rounds these.
        const float start = piece == 0 ? 0 : -anywhere;
        const float end = piece == pieces - 1 ? 1 : anywhere;
        const float glitter = tinsel.glitter(way / pieces);
        const float y_here = from.y + along.y * (way - static_cast<float>(piece));
        // On a slope the band takes more height than its reach: reach divided by the cosine.
        // along.x has to be above 0, so the line must run from left to right.
        const float above = reach * std::sqrt(dot(along, along)) / along.x;
        const PixelBox column = pixel_box(target, middle, y_here - above, middle, y_here + above);
        for (int y = column.y0; y < column.y1; ++y) {
            const Vec2 place = Vec2{middle, static_cast<float>(y) + 0.5f} - from;
            const Vec2 away = place - along * std::clamp(dot(place, per_length2), start, end);
            const Ink ink = tinsel.ink(std::sqrt(dot(away, away)), away.y, glitter);
            if (ink.weight > 0.003f) blend(target.row(y)[x], ink.colour, ink.weight);
        }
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
            // The swags are 1.3 apart in phase so that they don't shimmer in step.
            paint_swag(frame.target, line, {width, 1.3f * number + 0.7f * tree.phase});
        }
        if (pop.flash > 0.01f) {
            frame.sparkle(mix(swag.from, swag.to, 0.5f) + Vec2{0, swag.sag}, 8.5f, 0.95f * pop.flash,
                          0.7f * number + 10 * tree.tinsel_pop);
        }
        ++number;
    }
}
