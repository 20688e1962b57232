/*
 * Draws each ice ledge as a thick bar along its points, then the snow heaped on it, then the
 * icicles below. Snow and icicles find their height by asking ice_ledge_y at their own x, so they
 * follow the slope of the ledge.
 */
#include "draw/discs.h"
#include "draw/lines.h"
#include "renderer/effects/things.h"

#include <array>

namespace {

struct Layer {
    float width;  // px
    float lift;   // px
    Rgb colour;
    float alpha;
};

// A round bar with light on it. Each layer runs along the whole stroke, so that no piece of it shows its ends.
constexpr std::array bar_layers{
    Layer{14, 0, {0.25f, 0.68f, 0.98f}, 0.22f},  Layer{10.4f, 0, {0.18f, 0.48f, 0.78f}, 0.92f},
    Layer{8.4f, 0.9f, {0.23f, 0.57f, 0.84f}, 1}, Layer{6.4f, 1.8f, {0.28f, 0.66f, 0.91f}, 1},
    Layer{4.4f, 2.7f, {0.34f, 0.76f, 0.98f}, 1}, Layer{2.2f, 3.6f, {0.94f, 0.98f, 1}, 0.96f},
};

void draw_bar(const PixelBuffer& target, const std::vector<Vec2>& points, float scale) {
    for (const Layer& layer : bar_layers) {
        // Narrower layers are lifted further, which puts the light on the upper side. The
        // narrowest reaches 4.7 px above the middle, still within the widest one's 7.
        const Vec2 lift{0, layer.lift};
        for (size_t i = 1; i < points.size(); ++i) {
            draw_line(target, (points[i - 1] - lift) * scale, (points[i] - lift) * scale, layer.width * scale,
                      layer.colour, layer.alpha);
        }
    }
}

void draw_ledge(const PixelBuffer& target, const IceLedge& ledge, float scale) {
    const std::vector<Vec2>& points = ledge.points;
    // A single point has no stretch for draw_bar to paint, so a disc of half the widest bar's
    // width stands in.
    if (points.size() == 1) fill_soft_disc(target, points[0] * scale, 7 * scale, {0.52f, 0.84f, 1}, 0.85f);
    draw_bar(target, points, scale);

    // One snow depth for each 6 px, placed in the middle of its stretch: the third lies at `x_min`
    // + 15. Bare stretches must move `x` on too.
    float x = ledge.x_min + 3;
    for (const float depth : ledge.snow) {
        if (depth > 0.3f) {
            // A depth of 4 puts the heap 6 px above the ledge with a radius of 4.6.
            fill_soft_disc(target, Vec2{x, ice_ledge_y(ledge, x) - 4 - 0.5f * depth} * scale,
                           (3.2f + 0.35f * depth) * scale, {0.96f, 0.98f, 1}, 0.95f);
        }
        x += 6;
    }
    for (const LedgeIcicle& icicle : ledge.icicles) {
        // The root lies 4 px below the middle line, inside the bar, so no gap shows above the
        // icicle.
        const Vec2 root{ledge.x_min + icicle.dx, ice_ledge_y(ledge, ledge.x_min + icicle.dx) + 4};
        fill_triangle(target, (root - Vec2{2.4f, 0}) * scale, (root + Vec2{2.4f, 0}) * scale,
                      (root + Vec2{0, icicle.length}) * scale, {0.74f, 0.92f, 1}, 0.84f);
    }
}

}  // namespace

void draw_ice_ledges(const PixelBuffer& target, const std::vector<IceLedge>& ledges, float scale) {
    for (const IceLedge& ledge : ledges) {
        if (!ledge.points.empty()) draw_ledge(target, ledge, scale);
    }
}
