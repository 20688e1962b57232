/*
 * Moves the resting leaves on by one tick. leaf_phase slides and ages the leaves on the ground,
 * ages those on windows and drops the faded ones; then a gust may set some ground leaves sliding,
 * and a fast pointer lifts leaves into the air. A gust only writes flight_time and slide_vx, so
 * its push shows from the next tick on.
 */
#include "base/num.h"
#include "base/random.h"
#include "world/queries.h"
#include "world/tick/tick.h"

#include <algorithm>
#include <cmath>

namespace {

// Turning after the landing, then a petal's slow end.
void age_leaf(RestingLeaf& leaf, float dt) {
    const bool petal = leaf.shape == petal_shape;
    if (leaf.wobble_time > 0.0f) {
        leaf.wobble_time = std::max(leaf.wobble_time - dt, 0.0f);
        leaf.angle += 1.4f * dt;
        leaf.flip += 11.0f * dt;
    }
    if (petal && !leaf.fading) {
        leaf.rest_age += dt;
        // The angle stands in for a random number: a petal rests between 14 s, where the sine is
        // 0, and 26 s, where it is 1 or -1.
        if (leaf.rest_age > 12.0f * std::fabs(std::sin(7.31f * leaf.angle)) + 14.0f) leaf.fading = true;
    }
    // From an alpha of 1, a petal is gone in about 2.2 s, other shapes in about 0.9 s.
    if (leaf.fading) leaf.alpha = std::max(leaf.alpha - (petal ? 0.45f : 1.1f) * dt, 0.0f);
}

void drop_faded(std::vector<RestingLeaf>& leaves) {
    std::erase_if(leaves, [](const RestingLeaf& leaf) { return !(leaf.alpha > 0.02f); });
}

// A gust pushes it along the ground of its monitor.
void slide(RestingLeaf& leaf, const World& world, float dt) {
    if (!(leaf.flight_time > 0.0f)) return;
    leaf.flight_time = std::max(leaf.flight_time - dt, 0.0f);
    const MonitorStrip& strip = world.strips[leaf.strip];
    // The max keeps the upper limit above the lower one on a strip only a few pixels wide.
    leaf.x = clamp_to(leaf.x + leaf.slide_vx * dt, strip.x0 + 4.0f, std::max(strip.x1 - 4.0f, strip.x0 + 8.0f));
    leaf.angle += std::copysign(4.5f * dt, leaf.slide_vx);
    leaf.flip += 7.5f * dt;
    // A step longer than 0.56 s would make the factor negative and turn the leaf back; the max
    // stops it instead.
    leaf.slide_vx *= std::max(1.0f - 1.8f * dt, 0.0f);
}

void gust(World& world, const TickContext& tick) {
    world.gust_timer -= tick.dt;
    if (world.gust_timer > 0.0f) return;
    world.gust_timer = 20.0f + 20.0f * rng_unit();
    std::vector<RestingLeaf>& leaves = world.ground_leaves;
    if (leaves.empty()) return;
    const float wind = tick.wind_base;
    const float direction = std::fabs(wind) > 6.0f ? std::copysign(1.0f, wind) : rng_unit() >= 0.5f ? -1.0f : 1.0f;
    const float strength = direction * (30.0f * rng_unit() + 32.0f + 0.45f * std::fabs(wind));
    // This gives 3 to 7 tries. One may hit a fading leaf and do nothing, or a leaf drawn before,
    // which then gets a new push.
    const auto tries = to_whole<size_t>(std::floor(4.5f * rng_unit() + 3.0f));
    for (size_t i = 0; i < std::min(tries, leaves.size()); ++i) {
        RestingLeaf& leaf = leaves[static_cast<size_t>(rng_index(static_cast<int>(leaves.size())))];
        if (leaf.fading) continue;
        leaf.flight_time = 0.6f * rng_unit() + 0.55f;
        leaf.slide_vx = (0.5f * rng_unit() + 0.75f) * strength;
    }
}

// The way of the pointer since the last tick, and what it sweeps up.
struct Sweep {
    Vec2 from;
    Vec2 way;
    Vec2 speed;
    float reach;

    bool catches(Vec2 at) const {
        const float square = way.x * way.x + way.y * way.y;
        const Vec2 to = at - from;
        // Finds the point of the pointer's way nearest to the leaf: for a way of 100 px to the
        // right and a leaf at (50, 20) from its start, t is 0.5 and 20 px of height remain, under
        // the limit of 28. A way of almost no length counts as a point, which avoids dividing by
        // zero.
        const float t = square <= 0.0001f ? 0.0f : clamp_to((to.x * way.x + to.y * way.y) / square, 0.0f, 1.0f);
        const Vec2 apart = to - way * t;
        return std::fabs(apart.x) < reach && std::fabs(apart.y) < 28.0f;
    }
};

std::optional<Sweep> pointer_sweep(const World& world, const TickContext& tick) {
    // NaN means there is no last position to draw a way from.
    if (std::isnan(world.prev_cursor.x) || std::isnan(world.prev_cursor.y)) return std::nullopt;
    const Vec2 way = tick.pointer - world.prev_cursor;
    const float pace = std::hypot(way.x, way.y) / std::max(tick.dt, 0.001f);
    if (!(pace >= 70.0f)) return std::nullopt;
    const Vec2 speed = way * (1.0f / std::max(tick.dt, 0.004f));
    return Sweep{world.prev_cursor,
                 way,
                 {clamp_to(speed.x, -540.0f, 540.0f), clamp_to(speed.y, -320.0f, 220.0f)},
                 std::min(34.0f + 0.015f * pace, 52.0f)};
}

// `place` gives a leaf's position in the world.
template <typename Place>
void sweep_up(World& world, std::vector<RestingLeaf>& leaves, std::optional<WindowHandle> window, const Sweep& sweep,
              const Settings& settings, const Place& place) {
    for (size_t i = leaves.size(); i-- > 0;) {
        // Copied, as the leaf is erased before the falling one is made from it.
        const RestingLeaf leaf = leaves[i];
        const Vec2 at = place(leaf);
        if (!(leaf.alpha > 0.15f) || !sweep.catches(at)) continue;
        leaves.erase(leaves.begin() + static_cast<std::ptrdiff_t>(i));
        const float vx = clamp_to(0.55f * sweep.speed.x + 90.0f * rng_unit() - 45.0f, -340.0f, 340.0f);
        // The limits keep it going up, whatever way the pointer went.
        const float vy = clamp_to(0.25f * sweep.speed.y - 60.0f * rng_unit() - 55.0f, -180.0f, -35.0f);
        spawn_falling_leaf(world, at.x, at.y, leaf, window, vx, vy, 0.25f, settings);
    }
}

void sweep_with_pointer(World& world, const TickContext& tick) {
    const auto sweep = pointer_sweep(world, tick);
    if (!sweep) return;
    for (const WindowRect& window : world.windows) {
        const auto found = world.window_leaves.find(window.handle);
        if (found == world.window_leaves.end()) continue;
        // Leaves on a window are placed from its left and upper edge.
        sweep_up(world, found->second, window.handle, *sweep, tick.settings, [&](const RestingLeaf& leaf) {
            return Vec2{leaf.x + window.left, leaf.y + window.top};
        });
    }
    sweep_up(world, world.ground_leaves, std::nullopt, *sweep, tick.settings, [&](const RestingLeaf& leaf) {
        return Vec2{leaf.x, leaf.y + world.strips[leaf.strip].ground};
    });
}

}  // namespace

void leaf_phase(World& world, TickContext& tick) {
    for (RestingLeaf& leaf : world.ground_leaves) {
        slide(leaf, world, tick.dt);
        age_leaf(leaf, tick.dt);
    }
    drop_faded(world.ground_leaves);
    for (auto& [window, leaves] : world.window_leaves) {
        for (RestingLeaf& leaf : leaves) age_leaf(leaf, tick.dt);
        drop_faded(leaves);
    }
    gust(world, tick);
    // The setting holds for sweeping up leaves on the ground too.
    if (tick.settings.pile_on_windows) sweep_with_pointer(world, tick);
}
