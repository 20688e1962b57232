/*
 * Works out where lights can hang without a panel or nearer window over them. light_string takes
 * the first anchor with enough open width on a usable monitor, and falls back to the top of the
 * open sky.
 */
#include "world/signs.h"

#include "base/num.h"
#include "world/placement.h"
#include "world/queries.h"

#include <algorithm>
#include <cmath>

namespace {

// Below the panels along its top.
Rect sky_of(const World& world, const MonitorStrip& strip) {
    Rect sky{strip.x0, strip.y0, strip.x1, strip.ground};
    for (const Rect& panel : world.covered) {
        // Only a panel across the top edge that ends in the upper half counts. On a monitor from 0
        // to 1080, one from 0 to 30 lowers the sky to 30, while a cover down to 1080 is ignored.
        const bool above = panel.y0 <= strip.y0 && panel.y1 > strip.y0 && panel.y1 < (strip.y0 + strip.y1) / 2;
        if (above && panel.x0 < strip.x1 && panel.x1 > strip.x0) sky.y0 = std::max(sky.y0, panel.y1);
    }
    return sky;
}

// The longest part of a top that no nearer window covers.
Span longest_open_part(const World& world, const SurfaceSpan& top) {
    const std::vector<Span> parts = open_parts(world, top);
    if (parts.empty()) return {};
    return *std::ranges::max_element(parts, {}, [](const Span& part) { return part.x1 - part.x0; });
}

}  // namespace

Rect open_sky(const World& world) {
    return sky_of(world, world.strips[first_open_strip(world)]);
}

Vec2 LightString::at(float way) const {
    return {x0 + std::max(x1 - x0, 60.0f) * way, y + 11 * std::sin(pi * way)};
}

LightString light_string(const World& world, const std::vector<SurfaceSpan>& anchors) {
    constexpr float shortest = 140;
    for (const SurfaceSpan& anchor : anchors) {
        const Span part = longest_open_part(world, anchor);
        const std::optional<size_t> strip = strip_under(world.strips, (part.x0 + part.x1) / 2);
        // A narrow anchor must be open over its full width, a wide one over 140 px. The first that
        // fits wins, so the order of `anchors` sets the preference.
        const bool has_room = part.x1 - part.x0 >= std::min(anchor.right - anchor.left, shortest);
        if (!has_room || !strip || world.strips[*strip].excluded) continue;
        const float highest = sky_of(world, world.strips[*strip]).y0 + 10;
        return {part.x0 + 18, part.x1 - 18, std::max(anchor.top + 4, highest)};
    }
    const Rect sky = open_sky(world);
    return {sky.x0 + 28, std::max(sky.x1 - 28, sky.x0 + 120), sky.y0 + 10};
}
