/*
 * Keeps the frost in the corners in step with the settings, melts it where the pointer moves and
 * lets it grow back. Opacity and thaw mask change separately: the first runs toward a target, the
 * second heals cell by cell.
 */
#include "base/num.h"
#include "world/glass_size.h"
#include "world/tick/tick.h"

#include <algorithm>
#include <cmath>

namespace {

float wanted_frost(const Settings& settings) {
    if (!settings.auto_sunset) return 1;
    return settings.preset == Preset::Cozy ? 0.85f : clamp_to(settings.opacity, 0.42f, 1);
}

// Most of the frost comes quickly, the rest slowly.
float toward(float level, float target, float dt) {
    // Fading goes at 1.85 a second. Rising from 0 takes about 0.5 s to 0.75 and 6 s more to 1.
    if (target < level) return std::max(level - 1.85f * dt, target);
    return std::min(level + (level < 0.75f ? 1.45f : 0.04f) * dt, target);
}

}  // namespace

void frost_phase(World& world, TickContext& tick) {
    FrostCorners& frost = world.frost_corners;
    const bool active = tick.settings.season == WeatherEffect::Snow && tick.settings.frosty_corners;
    // The mask is made when first needed and then kept.
    if (active && frost.thaw_mask.empty()) {
        const GlassSize glass = glass_size(world.world_width, world.world_height);
        frost = FrostCorners(glass.width, glass.height);
    }
    frost.active = active;
    frost.target_opacity = active ? wanted_frost(tick.settings) : 0.0f;
    const Vec2 last = world.prev_cursor;
    if (active && (std::fabs(tick.pointer.x - last.x) > 0.5f || std::fabs(tick.pointer.y - last.y) > 0.5f)) {
        frost.thaw(tick.pointer.x, tick.pointer.y, 70);
    }
    frost.opacity = clamp_to(toward(frost.opacity, frost.target_opacity, tick.dt), 0, 1);
    // The thawed flag saves the walk over the mask once each cell is back at 1, about 22 s after a
    // full thaw.
    if (!active || frost.target_opacity <= 0.01f || !frost.thawed) return;
    const float grown = 0.045f * tick.dt;
    for (float& cell : frost.thaw_mask) cell = std::min(cell + grown, 1.0f);
    frost.thawed = std::ranges::any_of(frost.thaw_mask, [](float cell) { return cell < 1; });
}
