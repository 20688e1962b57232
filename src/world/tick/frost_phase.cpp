#include "base/num.h"
#include "world/glass_size.h"
#include "world/tick/tick.h"

#include <algorithm>
#include <cmath>

namespace {

// Memory.

template <typename T>
void give_back(std::vector<T>& list, size_t least) {
    const size_t wanted = std::max(least, 2 * list.size());
    if (list.capacity() <= 2 * wanted) return;
    std::vector<T> smaller;
    smaller.reserve(wanted);
    smaller.assign(list.begin(), list.end());
    list = std::move(smaller);
}

void trim_lists(World& world) {
    if (++world.tick_counter % 64 != 0) return;
    give_back(world.particles, 128);
    if (world.snowball_fragments.capacity() > 256) give_back(world.snowball_fragments, 32);
    if (world.wand_sparkles.capacity() > 256) give_back(world.wand_sparkles, 32);
}

// Frost in the corners.

float wanted_frost(const Settings& settings) {
    if (!settings.auto_sunset) return 1;
    return settings.preset == Preset::Cozy ? 0.85f : clamp_to(settings.opacity, 0.42f, 1);
}

// Most of the frost comes quickly, the rest slowly.
float toward(float level, float target, float dt) {
    if (target < level) return std::max(level - 1.85f * dt, target);
    return std::min(level + (level < 0.75f ? 1.45f : 0.04f) * dt, target);
}

void step_frost(World& world, const TickContext& tick) {
    FrostCorners& frost = world.frost_corners;
    const bool active = tick.settings.season == WeatherEffect::Snow && tick.settings.frosty_corners;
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
    if (!active || frost.target_opacity <= 0.01f || !frost.thawed) return;
    const float grown = 0.045f * tick.dt;
    for (float& cell : frost.thaw_mask) cell = std::min(cell + grown, 1.0f);
    frost.thawed = std::ranges::any_of(frost.thaw_mask, [](float cell) { return cell < 1; });
}

// Snowmen.

void step_pops(World& world, float dt) {
    constexpr float pop_duration = 0.45f;
    for (Snowball& ball : world.snowballs) {
        if (!ball.pop_state) continue;
        ball.pop_time = std::min(ball.pop_time + dt, pop_duration);
        ball.pop_state = ball.pop_time < pop_duration;
    }
}

void step_fox_ball(World& world, float dt) {
    world.fox_ball.time_left = std::max(world.fox_ball.time_left - dt, 0.0f);
    if (world.fox_ball.time_left <= 0) world.fox_ball.id.reset();
}

// The fox may visit a snowman that has been left alone for a while.
void find_calm_snowman(World& world, TickContext& tick) {
    constexpr float calm_after = 45;
    const std::vector<SnowmanRef> snowmen = find_snowmen(world.snowballs);
    std::erase_if(world.snowman_looks, [&](const auto& age) {
        return std::none_of(snowmen.begin(), snowmen.end(),
                            [&](const SnowmanRef& snowman) { return snowman.base_id == age.first; });
    });
    const auto distance = [&](const SnowmanRef& snowman) { return std::fabs(snowman.head_x - world.fox.x); };
    for (const SnowmanRef& snowman : snowmen) {
        const float age = world.snowman_looks[snowman.base_id] += tick.dt;
        const bool nearer = !tick.featured_snowman || distance(snowman) < distance(*tick.featured_snowman);
        if (age >= calm_after && nearer) tick.featured_snowman = snowman;
    }
}

}  // namespace

void frost_phase(World& world, TickContext& tick) {
    trim_lists(world);
    step_frost(world, tick);
    step_pops(world, tick.dt);
    step_fox_ball(world, tick.dt);
    find_calm_snowman(world, tick);
}
