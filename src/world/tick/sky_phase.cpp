/*
 * Steps the light and the small moving things of the sky according to the current weather effect.
 * The strips are turned into a list of sky rectangles once per tick, and the aurora, starfall and
 * firefly code share the effect and NightSky as their state. Changes of weather are softened: the
 * tint eases towards its new value, and fireflies are told to leave instead of vanishing at once.
 */
#include "base/num.h"
#include "base/random.h"
#include "config/weather.h"
#include "world/tick/tick.h"

#include <algorithm>
#include <cmath>

namespace {

void light_sky(World& world, const TickContext& tick, const std::vector<Rect>& skies) {
    NightSky& sky = world.night_sky;
    const float amount = clamp_to(tick.settings.amount, 0.0f, 1.0f);
    const WeatherEffect effect = world.weather_effect;
    // A surge or shower ends with its weather, so it isn't resumed when that weather returns.
    if (effect != WeatherEffect::Aurora) sky.surge_active = false;
    if (effect != WeatherEffect::Starfall) sky.shower_left = 0.0f;

    float tint = 0.0f;
    if (effect == WeatherEffect::Starfall) {
        // Even an amount of 0 tints the sky by 0.55, and 1 gives the full tint. Aurora runs from
        // 0.5 to 1 in the same way.
        tint = 0.45f * amount + 0.55f;
        sky.starfall_spawn_tick(tick.dt, tick.settings.amount, skies, tick.reduced_motion, world.shooting_stars);
    } else if (effect == WeatherEffect::Aurora) {
        tint = 0.5f * amount + 0.5f;
        sky.aurora_surge_step(tick.dt, tick.reduced_motion);
    }
    // At 60 ticks a second this closes 1% of the gap per tick. The cap of 1 prevents overshooting
    // after a long tick, and the next line ends the approach, which would otherwise only creep
    // closer.
    sky.sky_tint += (tint - sky.sky_tint) * std::min(0.6f * tick.dt, 1.0f);
    if (std::fabs(tint - sky.sky_tint) <= 0.002f) sky.sky_tint = tint;
}

// After the weather changes, updates go on with an amount and count factor of 0 for as long as
// fireflies are left in the list.
void step_fireflies(World& world, const TickContext& tick, const std::vector<Rect>& skies) {
    NightSky& sky = world.night_sky;
    const bool wanted = world.weather_effect == WeatherEffect::Fireflies;
    if (!wanted && sky.fireflies.empty()) return;
    if (!wanted) {
        for (Firefly& firefly : sky.fireflies) firefly.leaving = true;
    }
    const float amount = wanted ? tick.settings.amount : 0.0f;
    const float count_factor = !wanted ? 0.0f : tick.reduced_motion ? 0.55f : 1.0f;
    sky.update_fireflies(tick.dt, world.world_time, amount, skies, world.windows, tick.pointer,
                         tick.reduced_motion ? 0.65f : 1.0f, count_factor);
}

// Stars start in the half they fly away from. With x0 at 0 and a width of 1000, those going right
// begin between 40 and 450, those going left between 550 and 960.
ShootingStar new_shooting_star(const Rect& outer) {
    // At the least width of 160 the rightward range is still 32 wide; below about 89 it would turn
    // negative.
    const float width = std::max(outer.x1 - outer.x0, 160.0f);
    const bool rightwards = rng_unit() < 0.6f;
    const float middle = outer.x0 + 0.55f * width;
    const float pace = 420.0f + 200.0f * rng_unit();
    ShootingStar star;
    star.x = rightwards ? outer.x0 + 40.0f + (0.45f * width - 40.0f) * rng_unit()
                        : middle + (std::max(outer.x1 - 40.0f, middle + 1.0f) - middle) * rng_unit();
    star.y = outer.y0 + 26.0f + 94.0f * rng_unit();
    star.vx = rightwards ? pace : -pace;
    star.vy = 95.0f + 85.0f * rng_unit();
    star.life = 1.45f;
    return star;
}

void move_shooting_stars(World& world, const TickContext& tick) {
    constexpr float margin = 140;
    std::erase_if(world.shooting_stars, [&](ShootingStar& star) {
        star.age += tick.dt;
        star.x += star.vx * tick.dt;
        star.y += star.vy * tick.dt;
        return !(star.age < star.life && star.x > tick.outer.x0 - margin && star.x < tick.outer.x1 + margin);
    });
}

// Often over fireworks, seldom in a clear winter night.
void add_shooting_stars(World& world, const TickContext& tick) {
    const WeatherEffect effect = world.weather_effect;
    const bool fireworks = effect == WeatherEffect::Fireworks;
    const bool winter_night = is_night(world) && traits_of(effect).wintry;
    if (!fireworks && !winter_night) return;
    // Counts down only under fireworks or in a wintry night, and keeps its rest in between. The
    // next wait is 13 to 22 s over fireworks and 40 to 90 s otherwise.
    world.shooting_star_timer -= tick.dt;
    if (world.shooting_star_timer > 0.0f) return;
    world.shooting_star_timer = fireworks ? 13.0f + 9.0f * rng_unit() : 40.0f + 50.0f * rng_unit();
    world.shooting_stars.push_back(new_shooting_star(tick.outer));
}

}  // namespace

void sky_phase(World& world, TickContext& tick) {
    const std::vector<Rect> skies = skies_with_effects(world.strips);
    move_shooting_stars(world, tick);
    light_sky(world, tick, skies);
    step_fireflies(world, tick, skies);
    add_shooting_stars(world, tick);
}
