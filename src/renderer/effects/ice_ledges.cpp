#include "draw/discs.h"
#include "draw/lines.h"
#include "draw/shaded.h"
#include "renderer/effects/things.h"

namespace {

// In layers, so that no piece of the stroke covers the light on the one before it.
void draw_bar(const PixelBuffer& target, const std::vector<Vec2>& points, float scale) {
    const auto along = [&](auto draw) {
        for (size_t i = 1; i < points.size(); ++i) draw(points[i - 1] * scale, points[i] * scale);
    };
    along([&](Vec2 from, Vec2 to) { draw_line(target, from, to, 14 * scale, {0.25f, 0.68f, 0.98f}, 0.22f); });
    along([&](Vec2 from, Vec2 to) {
        fill_shaded_capsule(target, from, 5.2f * scale, to, 5.2f * scale,
                            {{0.34f, 0.76f, 0.98f}, {0.18f, 0.48f, 0.78f}}, 0.92f);
    });
    const Vec2 lit{0, 3.6f * scale};
    along([&](Vec2 from, Vec2 to) { draw_line(target, from - lit, to - lit, 2.2f * scale, {0.94f, 0.98f, 1}, 0.96f); });
}

void draw_ledge(const PixelBuffer& target, const IceLedge& ledge, float scale) {
    const std::vector<Vec2>& points = ledge.points;
    if (points.size() == 1) fill_soft_disc(target, points[0] * scale, 7 * scale, {0.52f, 0.84f, 1}, 0.85f);
    draw_bar(target, points, scale);

    float x = ledge.x_min + 3;
    for (const float depth : ledge.snow) {
        if (depth > 0.3f) {
            fill_soft_disc(target, Vec2{x, ice_ledge_y(ledge, x) - 4 - 0.5f * depth} * scale,
                           (3.2f + 0.35f * depth) * scale, {0.96f, 0.98f, 1}, 0.95f);
        }
        x += 6;
    }
    for (const LedgeIcicle& icicle : ledge.icicles) {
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
