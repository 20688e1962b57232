/*
 * Works out the character scale and the place of a monitor strip, with indexes and sizes held in
 * range for the callers.
 */
#include "world/unit_frame.h"

#include "world/queries.h"

#include <algorithm>
#include <cmath>

float unit_scale(const World& world) {
    // At least 0.01, so that callers may divide by it; 1.00005 becomes exactly 1, and UnitFrame
    // then skips rescaling.
    const float scale = std::max(world.character_scale, 0.01f);
    return std::fabs(scale - 1.0f) <= 0.0001f ? 1.0f : scale;
}

StripFrame strip_frame(const World& world, size_t strip) {
    // There must be a strip, as size() - 1 wraps at 0.
    const MonitorStrip& chosen = world.strips[std::min(strip, world.strips.size() - 1)];
    return {chosen.x0, std::max(chosen.x1 - chosen.x0, 1.0f), chosen.ground};
}

size_t visitor_strip(const World& world, size_t visitor) {
    return std::min(world.visitor_strips[visitor], world.strips.size() - 1);
}

std::vector<SurfaceSpan> tops_over(const World& world, const StripFrame& strip, std::vector<SurfaceSpan> tops,
                                   float x) {
    for (SurfaceSpan& top : tops) top.open = open_part(world, top, x);
    return collect_surfaces_in_band(tops, strip.left, strip.width, strip.left, 1.0f / unit_scale(world));
}
