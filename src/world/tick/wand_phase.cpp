/*
 * Adds two sparkles at the pointer whenever it has moved far enough in a tick, then ages and moves
 * all sparkles. New ones therefore take their first step in the same tick. The list also holds the
 * crumbs that trees lose in `tree_phase`, and they fall and fade here too.
 */
#include "base/num.h"
#include "base/random.h"
#include "base/vectors.h"
#include "world/tick/tick.h"

namespace {

WandSparkleKind wand_colour(WeatherEffect effect) {
    switch (effect) {
        case WeatherEffect::Fireworks:
            return static_cast<WandSparkleKind>(rng_index(4));
        case WeatherEffect::Sakura:
            return WandSparkleKind::Pink;
        case WeatherEffect::Autumn:
            return WandSparkleKind::Gold;
        case WeatherEffect::Aurora:
            return WandSparkleKind::Mint;
        default:
            return WandSparkleKind::White;
    }
}

// The pointer leaves a trail.
void wave_wand(World& world, const TickContext& tick) {
    const Vec2 way = tick.pointer - world.prev_cursor;
    if (!tick.settings.winter_wand || !(length_of(way) >= 3.5f) || world.wand_sparkles.size() >= most_wand_sparkles)
        return;
    // Chosen once, so both sparkles of a tick match even when the kind is random.
    const WandSparkleKind kind = wand_colour(world.weather_effect);
    for (int i = 0; i < 2; ++i) {
        WandSparkle sparkle;
        sparkle.x = tick.pointer.x + 12 * rng_unit() - 6;
        sparkle.y = tick.pointer.y + 12 * rng_unit() - 6;
        // Sparkles drift along with the pointer, and mostly start upwards, between -35 and 18.
        sparkle.vx = 2.4f * way.x + 56 * rng_unit() - 28;
        sparkle.vy = 53 * rng_unit() - 35;
        sparkle.angle = two_pi * rng_unit();
        sparkle.life = 0.45f + 0.5f * rng_unit();
        sparkle.size = 3.2f + 3 * rng_unit();
        sparkle.kind = kind;
        world.wand_sparkles.push_back(sparkle);
    }
}

void step_sparkles(std::vector<WandSparkle>& sparkles, float dt) {
    // Goes backwards because the last sparkle fills the gap: it has had its step already, so none
    // is skipped or aged twice. The order of the list isn't kept.
    for (size_t i = sparkles.size(); i-- > 0;) {
        WandSparkle& sparkle = sparkles[i];
        sparkle.age += dt;
        if (sparkle.age >= sparkle.life) {
            sparkle = sparkles.back();
            sparkles.pop_back();
            continue;
        }
        sparkle.vy += 38 * dt;
        sparkle.angle += 3.2f * dt;
        sparkle.x += sparkle.vx * dt;
        sparkle.y += sparkle.vy * dt;
    }
}

}  // namespace

void wand_phase(World& world, TickContext& tick) {
    wave_wand(world, tick);
    step_sparkles(world.wand_sparkles, tick.dt);
}
