/*
 * Draws the held ice ledge along the pointer, with icicles now and then and confetti around it.
 * The ledge is found by its id on each tick, so nothing happens once it is gone.
 */
#include "base/num.h"
#include "base/random.h"
#include "base/vectors.h"
#include "world/queries.h"
#include "world/tick/tick.h"

#include <algorithm>
#include <cmath>

namespace {

void add_point(IceLedge& ledge, Vec2 point) {
    constexpr float column_width = 6;
    ledge.points.push_back(point);
    // Icicles are measured from the left end.
    const float grown_left = std::max(ledge.x_min - point.x, 0.0f);
    // Drawing to the left moves the end that offsets count from. If it goes from 500 to 494, each
    // offset grows by 6 and the icicles stay in place.
    for (LedgeIcicle& icicle : ledge.icicles) icicle.dx += grown_left;
    ledge.x_min = std::fmin(ledge.x_min, point.x);
    ledge.x_max = std::fmax(ledge.x_max, point.x);
    float sum = 0;
    for (const Vec2 each : ledge.points) sum += each.y;
    ledge.y = sum / static_cast<float>(ledge.points.size());
    const float columns = std::max(std::ceil((ledge.x_max - ledge.x_min) / column_width), 2.0f);
    // One column for 6 px, at least two; snow that is already there is kept.
    ledge.snow.resize(std::max(ledge.snow.size(), to_whole<size_t>(columns)));
}

}  // namespace

void ice_brush_phase(World& world, TickContext& tick) {
    constexpr float least_way = 6;
    constexpr size_t most_icicles = 24;
    if (!world.held.ledge || !tick.settings.ice_brush_on) return;
    const auto ledge = std::find_if(world.ice_ledges.begin(), world.ice_ledges.end(),
                                    [&](const IceLedge& each) { return each.id == *world.held.ledge; });
    if (ledge == world.ice_ledges.end()) return;

    // At least 56, so the range from 54 down to here is never empty.
    const float lowest = std::max(landing_ground_y(world, tick.pointer.x, tick.pointer.y) - 24, 56.0f);
    const Vec2 point{tick.pointer.x, std::min(std::max(tick.pointer.y, 54.0f), lowest)};
    // A pointer that rests adds no points, and so no icicles either.
    if (ledge->points.empty() || length_of(point - ledge->points.back()) >= least_way) {
        add_point(*ledge, point);
        if (rng_unit() < 0.35f && ledge->icicles.size() < most_icicles) {
            ledge->icicles.push_back({std::max(point.x - ledge->x_min, 2.0f), rng_between(6, 17)});
        }
    }
    if (rng_unit() < 0.35f && world.particles.size() < most_particles) {
        world.particles.push_back(
            spawn_confetti(tick.pointer.x + rng_spread(16), tick.pointer.y + rng_spread(16), rng_spread(50), 0));
    }
}
