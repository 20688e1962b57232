/*
 * Runs the weather's share of a tick. The number of falling particles is nudged towards a target
 * first, then snowball fragments move on, then leaves, rain or snow get their own phase. The
 * target is weather_particle_count times the share of monitor width that isn't excluded. Below it
 * particles are spawned; removal starts only beyond an extra tolerance, so the count isn't pushed
 * to and fro around the target.
 */
#include "base/num.h"
#include "config/weather.h"
#include "world/tick/tick.h"

#include <algorithm>
#include <cmath>

namespace {

// Small steps let a changed setting fade in: full snow, 450 + 65 = 515, needs at least 65 ticks
// from nothing.
constexpr size_t most_new = 8;  // in one tick
constexpr size_t most_gone = 6;
constexpr size_t tolerated = 25;  // surplus

// Particles for the full amount, and so many in any case.
struct Density {
    float by_amount = 0;
    float always = 0;
};

Density density_of(WeatherEffect effect) {
    switch (effect) {
        case WeatherEffect::Snow:
            return {450, 65};
        case WeatherEffect::Rain:
            return {480, 95};
        case WeatherEffect::Sakura:
            return {210, 40};
        case WeatherEffect::Autumn:
            return {145, 28};
        case WeatherEffect::Fireworks:
        case WeatherEffect::Aurora:
            return {45, 18};
        case WeatherEffect::Starfall:
        case WeatherEffect::Fireflies:
            break;
    }
    // Zeros make weather_particle_count return 0 before its minimum of 12 applies.
    return {};
}

// Part of the monitors' width that has effects.
float enabled_share(const std::vector<MonitorStrip>& strips) {
    float all = 0.0f;
    float enabled = 0.0f;
    for (const MonitorStrip& strip : strips) {
        const float width = std::max(strip.x1 - strip.x0, 1.0f);
        all += width;
        if (!strip.excluded) enabled += width;
    }
    return all > 0.0f ? clamp_to(enabled / all, 0.0f, 1.0f) : 1.0f;
}

void keep_population(World& world, const TickContext& tick) {
    const auto wanted = static_cast<float>(weather_particle_count(tick.settings));
    const auto target = to_whole<size_t>(std::round(wanted * enabled_share(world.strips)));
    if (tick.falling_count < target) {
        const size_t missing = std::min(target - tick.falling_count, most_new);
        for (size_t i = 0; i < missing; ++i) spawn_weather_particle(world, tick.settings, false, 0.0f);
    } else if (tick.falling_count > target + tolerated) {
        size_t gone = 0;
        std::erase_if(world.particles, [&](const Particle& particle) {
            // Relies on the order of ParticleKind. Flakes shed by windows have passes_windows set
            // and so are spared.
            const bool surplus =
                gone < most_gone && particle.kind <= ParticleKind::RainDrop && !particle.passes_windows;
            if (surplus) ++gone;
            return surplus;
        });
    }
}

}  // namespace

int weather_particle_count(const Settings& settings) {
    const Density density = density_of(settings.season);
    // The negated comparison also catches NaN.
    if (!(settings.amount > 0.0f) || !std::isfinite(settings.amount) || density.always <= 0.0f) return 0;
    float count = density.by_amount * std::min(settings.amount, 1.0f) + density.always;
    if (settings.low_power) count *= 0.5f;
    if (settings.reduced_motion()) count *= 0.55f;
    if (settings.season == WeatherEffect::Snow && settings.wind_style == WindStyle::Blizzard) count *= 1.3f;
    // Snow at amount 0.5 in low power gives (225 + 65) * 0.5 = 145, and 80 with reduced motion as
    // well.
    return std::max(to_whole<int>(std::round(count)), 12);
}

void population_phase(World& world, TickContext& tick) {
    keep_population(world, tick);
    step_snowball_fragments(world.snowball_fragments, tick.dt, 920.0f);

    const WeatherEffect effect = world.weather_effect;
    if (traits_of(effect).drops_leaves) {
        leaf_phase(world, tick);
        return;
    }
    world.ground_leaves.clear();
    world.window_leaves.clear();
    if (effect == WeatherEffect::Rain) rain_phase(world, tick);
    if (effect == WeatherEffect::Snow) snow_phase(world, tick);
}
