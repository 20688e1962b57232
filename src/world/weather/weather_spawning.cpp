/*
 * Makes the particles of the weather, of bursts and of leaves that take off again, and appends
 * them to `World::particles`. For weather, a starting point is chosen on a monitor first, the
 * sliders are turned into factors, and the maker for the effect then builds the particle there;
 * without a starting point nothing is added. Bursts and falling leaves skip the choice of a
 * monitor, because the caller gives their place and velocity. Both instead carry a stamp counted
 * from `world_time` and a note of their source.
 */
#include "base/num.h"
#include "base/random.h"
#include "world/weather/falling.h"
#include "world/weather/leaves.h"
#include "world/world.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double falling_time = 0.35;  // s before thrown snow may land where it came from

// What the sliders make of a particle's size and fall speed.
struct Factors {
    float size = 1;
    float speed = 1;
};

// A slider of 0.1 gives a size of 0.645, 0.5 gives 1.025 and 1 gives 1.5. A size that isn't finite
// leaves the starting value of 1.025, so it counts like the middle of the slider.
Factors factors_of(const Settings& settings) {
    Factors factors{1.025f, fall_speed_factor(settings)};
    if (std::isfinite(settings.size)) factors.size = 0.55f + 0.95f * clamp_to(settings.size, 0.1f, 1.0f);
    return factors;
}

// At least 1 px, so that a strip without width still has a weight and the total in `pick_strip` is
// positive as soon as one strip takes part.
float width_of(const MonitorStrip& strip) {
    return std::max(strip.x1 - strip.x0, 1.0f);
}

// A monitor with effects, the wider the likelier.
const MonitorStrip* pick_strip(const std::vector<MonitorStrip>& strips) {
    float total = 0.0f;
    const MonitorStrip* first = nullptr;
    for (const MonitorStrip& strip : strips) {
        if (strip.excluded) continue;
        if (!first) first = &strip;
        total += width_of(strip);
    }
    // The widths are laid end to end and `u` is a point on them. With strips of 1920 and 2560 px
    // and a draw of 0.5, `u` is 2240; the first strip leaves 320, the second takes it below zero
    // and is chosen.
    float u = total * rng_unit();
    for (const MonitorStrip& strip : strips) {
        if (strip.excluded) continue;
        u -= width_of(strip);
        if (u <= 0.0f) return &strip;
    }
    // Reached with a strip when rounding leaves `u` just above zero after the last one. It is null
    // if all strips are excluded, which callers have to test.
    return first;
}

// Right and bottom edges don't count, so a point on the border of two adjoining monitors belongs
// to one of them.
bool is_on_a_monitor(const std::vector<MonitorStrip>& strips, float x, float y) {
    return std::ranges::any_of(strips, [=](const MonitorStrip& strip) {
        return x >= strip.x0 && x < strip.x1 && y >= strip.y0 && y < strip.y1;
    });
}

// Over the top of a monitor, or anywhere on it.
std::optional<Vec2> starting_point(const World& world, bool fill, float y) {
    const float above = 2.0f + 28.0f * rng_unit();
    // Before the real monitors are known, the single strip stands for the whole screen. This is
    // the one branch that uses the caller's `y`; the other draws its own height within the chosen
    // strip.
    if (!world.layout_applied && world.strips.size() <= 1) {
        if (world.strips.front().excluded) return std::nullopt;
        return Vec2{(world.world_width + 120.0f) * rng_unit() - 60.0f, fill ? y : -above};
    }
    const MonitorStrip* strip = pick_strip(world.strips);
    if (!strip) return std::nullopt;
    const float left = strip->x0 - 40.0f;
    // Filling stops at the strip's ground line, not at its lower edge. At least 1 px remains if
    // the ground isn't below the top.
    const float height = std::max(strip->ground, strip->y0 + 1.0f) - strip->y0;
    const float x = left + (strip->x1 + 40.0f - left) * rng_unit();
    if (fill) return Vec2{x, strip->y0 + rng_unit() * height};
    // Over the top may lie another monitor, whose ground would catch it.
    constexpr float below_its_ground = 16.0f;
    // For a monitor whose top is at 1080 under another one, a start 10 px higher would be at 1070,
    // on the upper monitor. The particle starts at 1096 instead, past that monitor's ground.
    return Vec2{x, strip->y0 + (is_on_a_monitor(world.strips, x, strip->y0 - above) ? below_its_ground : -above)};
}

// Far flakes mostly pass in front of the windows, near ones settle.
Particle new_flake(Vec2 at, const Factors& factors) {
    struct Layer {
        float up_to;
        float passing;
    };
    constexpr std::array<Layer, 3> layers{{{0.4f, 0.55f}, {0.68f, 0.30f}, {1.0f, 0.12f}}};
    const float r = rng_unit();
    // The limits are cumulative: a draw of 0.5 is past 0.4 but under 0.68 and gives layer 1. So
    // the layers get shares of 0.4, 0.28 and 0.32.
    const size_t layer = r < layers[0].up_to ? 0 : r < layers[1].up_to ? 1 : 2;
    const bool passes_windows = layers[layer].passing > position_hash(at.x, at.y);
    return spawn_snowflake(layer, at.x, at.y, passes_windows, factors.size, factors.speed);
}

// The sky effects have a few faint flakes far away.
Particle new_faint_flake(Vec2 at, const Factors& factors) {
    Particle flake = spawn_snowflake(0, at.x, at.y, false, 0.75f * factors.size, 0.35f * factors.speed);
    flake.alpha = 0.15f + 0.25f * rng_unit();
    flake.variant = rng_unit() < 0.4f ? 1 : 0;
    return flake;
}

// Effects without a case of their own get the faint flakes, so a new effect that needs another
// particle must be added here.
Particle new_weather_particle(WeatherEffect effect, Vec2 at, const Factors& factors) {
    switch (effect) {
        case WeatherEffect::Snow:
            return new_flake(at, factors);
        case WeatherEffect::Rain:
            return spawn_rain_drop(at.x, at.y, factors.size, factors.speed);
        case WeatherEffect::Sakura:
            return spawn_petal(at.x, at.y, factors.size, factors.speed);
        case WeatherEffect::Autumn:
            return spawn_leaf(at.x, at.y, factors.size, factors.speed);
        default:
            return new_faint_flake(at, factors);
    }
}

}  // namespace

// A slider of 0.1 gives 0.595 and 1 gives 1.9; a speed that isn't finite counts like 0.42. Reduced
// motion is applied last, so it slows the fallback too.
float fall_speed_factor(const Settings& settings) {
    const float factor = std::isfinite(settings.speed) ? 0.45f + 1.45f * clamp_to(settings.speed, 0.1f, 1.0f) : 1.059f;
    return settings.reduced_motion() ? 0.65f * factor : factor;
}

void spawn_weather_particle(World& world, const Settings& settings, bool fill, float y) {
    if (const auto at = starting_point(world, fill, y)) {
        world.particles.push_back(new_weather_particle(settings.season, *at, factors_of(settings)));
    }
}

// When the list is full the new particle is dropped, and those already in the air stay.
void spawn_burst_particle(World& world, float x, float y, float vx, float vy, int64_t source) {
    if (world.particles.size() >= most_particles) return;
    world.particles.push_back(make_burst_particle(x, y, vx, vy, source, world.world_time + falling_time));
}

// The maker fills in a complete particle first, then the look of the resting leaf and the given
// velocity are written over it. In the other order the maker's values would win and the leaf would
// change its look as it takes off.
void spawn_falling_leaf(World& world, float x, float y, const RestingLeaf& leaf, std::optional<WindowHandle> window,
                        float vx, float vy, float no_land_delay, const Settings& settings) {
    const Factors factors = factors_of(settings);
    const float start_y = std::max(y - 4.0f, 0.0f);
    const bool petal = leaf.shape == petal_shape;
    // Petals, and anything that falls in the sakura season, start from the petal maker. `kind` is
    // set from the shape afterwards, so a leaf in that season is still a `Leaf`.
    const bool floats = petal || settings.season == WeatherEffect::Sakura;
    Particle particle = floats ? spawn_petal(x, start_y, factors.size, factors.speed)
                               : spawn_leaf(x, start_y, factors.size, factors.speed);
    particle.kind = petal ? ParticleKind::Petal : ParticleKind::Leaf;
    particle.size = leaf.size;
    particle.angle = leaf.angle;
    particle.flutter = leaf.flip;
    particle.variant = leaf.variant;
    particle.shape = leaf.shape;
    particle.vx = vx;
    particle.fall_speed = vy;
    particle.response = 0.55f;
    particle.stamp = world.world_time + static_cast<double>(no_land_delay);
    particle.source = window ? static_cast<int64_t>(*window) : source_ground_leaf;
    world.particles.push_back(particle);
}
