/*
 * Moves rain water and lightning one tick on. A window with enough resting spots may start a drip,
 * which runs down one side and turns into a falling drop at the lower edge. That drop ends behind
 * a nearer window, splashes on a strip's ground or leaves the screen area. The steps run from
 * source to end, so a drop released in a tick also falls in it.
 */
#include "base/num.h"
#include "base/random.h"
#include "world/queries.h"
#include "world/tick/tick.h"

#include <algorithm>

namespace {

constexpr size_t spots_for_drip = 4;
constexpr size_t most_drips = 40;
constexpr size_t most_ripples = 42;
constexpr float ripple_life = 0.25f;

void start_drips(World& world) {
    for (const WindowRect& window : world.windows) {
        const auto spots = world.window_spots.find(window.handle);
        if (spots == world.window_spots.end() || spots->second.size() < spots_for_drip) continue;
        // A chance of 3.5 % per window and tick; the limit is shared by all windows.
        if (rng_unit() >= 0.035f || world.rain_drips.size() >= most_drips) continue;
        RainDrip drip;
        drip.window = window.handle;
        drip.side = rng_unit() < 0.5f ? 1 : 0;
        drip.speed = 45.0f + 50.0f * rng_unit();
        drip.size = 1.6f + rng_unit();
        drip.trail = 8.0f + 10.0f * rng_unit();
        world.rain_drips.push_back(drip);
    }
}

void run_drips(World& world, float dt) {
    std::vector<RainDrip>& drips = world.rain_drips;
    // Going backwards lets the last entry fill a gap: it has been handled already.
    for (size_t i = drips.size(); i-- > 0;) {
        RainDrip& drip = drips[i];
        const auto window = std::find_if(world.windows.begin(), world.windows.end(),
                                         [&](const WindowRect& entry) { return entry.handle == drip.window; });
        // If the window is gone, its drip goes too, without a falling drop.
        if (window != world.windows.end()) {
            drip.y += drip.speed * dt;
            if (drip.y < window->bottom - window->top) continue;
            const float x = drip.side == 0 ? window->left + 1.5f : window->right - 1.5f;
            world.falling_drops.push_back({drip.window, x, window->bottom, 0.7f * drip.speed, drip.size});
        }
        drip = drips.back();
        drips.pop_back();
    }
}

void splash(World& world, float x, float ground) {
    for (const float side : {-1.0f, 0.0f, 1.0f}) {
        // The outer streaks fly 13 to 43 px/s sideways, the middle one at most 5.
        const float vx = 10.0f * rng_unit() - 5.0f + side * (20.0f * rng_unit() + 18.0f);
        const float vy = -(24.0f * rng_unit() + 20.0f);
        world.particles.push_back(spawn_streak(x + 1.5f * side, ground - 0.8f, vx, vy));
    }
    if (world.ripples.size() < most_ripples) world.ripples.push_back({x, ground - 1.0f, 0.0f, ripple_life});
}

// A nearer window hides it, and so ends its fall.
bool is_covered(const World& world, const FallingDrop& drop) {
    for (const WindowRect& window : world.windows) {
        // Windows are listed nearest first, so those met before the drop's own window lie in front
        // of it.
        if (window.handle == drop.window) return false;
        if (window.holds(drop.x, drop.y)) return true;
    }
    return false;
}

void drop_to_ground(World& world, const TickContext& tick) {
    std::vector<FallingDrop>& drops = world.falling_drops;
    for (size_t i = drops.size(); i-- > 0;) {
        FallingDrop& drop = drops[i];
        drop.vy += 644.0f * tick.dt;
        drop.y += drop.vy * tick.dt;
        if (is_covered(world, drop)) {
            // nothing more is seen of it
        } else if (const auto strip = landing_strip(world.strips, drop.x, drop.y)) {
            const float ground = world.strips[*strip].ground;
            if (drop.y < ground) continue;
            splash(world, drop.x, ground);
        } else if (drop.y <= tick.outer.y1 + 25.0f) {
            // Beside the strips a drop falls on until it is 25 px below the area.
            continue;
        }
        drop = drops.back();
        drops.pop_back();
    }
}

void strike(World& world, const Rect& area) {
    world.lightning_timer = 4.5f + 7.0f * rng_unit();
    world.lightning_flash = 0.85f;
    world.lightning_double = rng_unit() < 0.7f;
    world.sound_cues.push_back(SoundCue::Thunder);

    const float width = std::max(area.x1 - area.x0, 64.0f);
    const float height = std::max(area.y1 - area.y0, 64.0f);
    Vec2 point{area.x0 + 0.15f * width + 0.7f * width * rng_unit(), area.y0};
    const float end = area.y0 + 0.35f * height + 0.3f * height * rng_unit();
    world.bolt_points.assign(1, point);
    // Each step goes down by at least 24 px, so the loop ends. For a height of 1080 the end lies
    // 378 to 702 px down.
    while (point.y < end) {
        point = point + Vec2{68.0f * rng_unit() - 34.0f, 24.0f * rng_unit() + 24.0f};
        world.bolt_points.push_back(point);
    }
}

void flash(World& world, const TickContext& tick) {
    // The timer stands still meanwhile and goes on from there later.
    if (!tick.settings.lightning || tick.reduced_motion) {
        world.lightning_flash = 0.0f;
        world.bolt_points.clear();
        return;
    }
    if (world.lightning_flash > 0.0f) {
        world.lightning_flash = std::max(world.lightning_flash - 3.8f * tick.dt, 0.0f);
        // The flag is cleared here, so a strike flares up once more at most: from 0.85 it takes
        // about 0.14 s to get here, then 0.68 fades in 0.18 s.
        if (world.lightning_double && world.lightning_flash < 0.32f) {
            world.lightning_double = false;
            world.lightning_flash = 0.68f;
        } else if (world.lightning_flash <= 0.01f) {
            world.bolt_points.clear();
        }
    }
    world.lightning_timer -= tick.dt;
    if (world.lightning_timer <= 0.0f) strike(world, tick.outer);
}

}  // namespace

void rain_phase(World& world, TickContext& tick) {
    // With the setting off no drips start, but those under way still finish.
    if (tick.settings.pile_on_windows) start_drips(world);
    run_drips(world, tick.dt);
    drop_to_ground(world, tick);
    flash(world, tick);
}
