#include "world/signs.h"

#include "base/num.h"
#include "world/placement.h"

#include <algorithm>
#include <cmath>

Rect open_sky(const World& world) {
    const MonitorStrip& strip = world.strips[first_open_strip(world)];
    Rect sky{strip.x0, strip.y0, strip.x1, strip.ground};
    for (const Rect& panel : world.covered) {
        const bool above = panel.y0 <= strip.y0 && panel.y1 > strip.y0 && panel.y1 < (strip.y0 + strip.y1) / 2;
        if (above && panel.x0 < strip.x1 && panel.x1 > strip.x0) sky.y0 = std::max(sky.y0, panel.y1);
    }
    return sky;
}

Vec2 LightString::at(float way) const {
    return {x0 + std::max(x1 - x0, 60.0f) * way, y + 11 * std::sin(pi * way)};
}

LightString light_string(const World& world, const std::vector<SurfaceSpan>& anchors) {
    const auto is_seen = [&](const SurfaceSpan& anchor) {
        const std::optional<size_t> strip = strip_under(world.strips, (anchor.left + anchor.right) / 2);
        return strip && !world.strips[*strip].excluded;
    };
    const Rect sky = open_sky(world);
    const auto highest = std::ranges::find_if(anchors, is_seen);
    if (highest == anchors.end()) return {sky.x0 + 28, std::max(sky.x1 - 28, sky.x0 + 120), sky.y0 + 10};
    return {highest->left + 18, highest->right - 18, std::max(highest->top + 4, sky.y0 + 10)};
}
