#include "base/num.h"
#include "base/vectors.h"
#include "world/tick/tick.h"

#include <algorithm>
#include <cmath>

// Condensation: the pointer wipes it away, drops run down, and slowly the glass fogs up again.

namespace {

// A quick pointer wipes a stroke too, not a row of dots.
void wipe_with_pointer(World& world, const TickContext& tick) {
    constexpr float radius = 22;
    constexpr float longest_way = 600;  // whatever is farther off it didn't pass
    const Vec2 last = world.prev_cursor;
    const Vec2 way = tick.pointer - last;
    if (!(std::fabs(way.x) > 0.5f || std::fabs(way.y) > 0.5f)) return;
    const float length = length_of(way);
    const int steps = length <= longest_way ? 1 + to_whole<int>(2 * length / radius) : 1;
    for (int i = 1; i < steps; ++i) {
        const Vec2 passed = last + way * (static_cast<float>(i) / static_cast<float>(steps));
        world.foggy_glass.wipe(passed.x, passed.y, radius, false);
    }
    world.foggy_glass.wipe(tick.pointer.x, tick.pointer.y, radius, true);
}

// Each wipes its own trail.
void run_drops(FoggyGlass& glass, float floor_y, float dt) {
    for (size_t i = glass.drops.size(); i-- > 0;) {
        FogDrop& drop = glass.drops[i];
        drop.age += dt;
        drop.vy = std::min(drop.vy + 22 * dt, 115.0f);
        drop.x += 6 * std::sin(6 * drop.age) * dt;
        drop.y += drop.vy * dt;
        glass.wipe(drop.x, drop.y, 6.5f, false);
        if (drop.age < drop.life && drop.y < floor_y) continue;
        drop = glass.drops.back();
        glass.drops.pop_back();
    }
}

}  // namespace

void glass_phase(World& world, TickContext& tick) {
    FoggyGlass& glass = world.foggy_glass;
    const bool wanted = tick.settings.foggy_glass_on;
    if (wanted) wipe_with_pointer(world, tick);
    glass.fade += std::min(2.2f * tick.dt, 1.0f) * ((wanted ? 1.0f : 0.0f) - glass.fade);
    if (!wanted && glass.fade < 0.01f) {
        glass.drops.clear();
        return;
    }
    for (float& cell : glass.cells) cell = std::min(cell + 0.036f * tick.dt, 1.0f);
    run_drops(glass, world.world_height, tick.dt);
}
