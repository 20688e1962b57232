/*
 * Times the surges of the aurora and the shooting stars with two independent countdowns, each
 * advanced by its own step function once a tick. Both draw from the one `rng` of `NightSky`, so
 * the order of the calls and draws decides what comes next. Reduced motion makes both kinds of
 * event rarer.
 */
#include "world/weather/night_sky.h"

#include "base/num.h"
#include "base/random.h"

#include <algorithm>
#include <cmath>

// Surges of the aurora and shooting stars; the fireflies have a file of their own.

namespace {

constexpr float surge_duration = 7;  // s

// A short one is slower and burns out earlier. `direction` is -1 or 1; 0 leaves it to chance.
ShootingStar make_shooting_star(uint64_t& rng, const std::vector<Rect>& sky, bool is_short, float direction) {
    // Each rectangle is equally likely, whatever its size. `sky` must not be empty, or size() - 1
    // would wrap; the `min` catches a product that rounds up to the size.
    const auto choice = to_whole<size_t>(static_cast<float>(sky.size()) * xorshift64_unit(rng));
    const Rect& area = sky[std::min(choice, sky.size() - 1)];
    const float width = area.x1 - area.x0;
    // At least 120, so that the range for y below stays positive: 0.32 * 120 - 18 = 20.4.
    const float height = std::max(area.y1 - area.y0, 120.0f);
    const float side = xorshift64_unit(rng);
    const bool leftwards = direction != 0 ? direction < 0 : side >= 0.55f;
    // A star starts on the side it flies away from: on 1920 px leftwards from 768..1900,
    // rightwards from 20..1152.
    const float first = leftwards ? area.x0 + 0.4f * width : area.x0 + 20;
    const float last = leftwards ? area.x1 - 20 : area.x0 + 0.6f * width;

    ShootingStar star;
    star.x = first + xorshift64_unit(rng) * (last - first);
    star.y = area.y0 + 18 + xorshift64_unit(rng) * (0.32f * height - 18);
    const float speed = is_short ? 330 + 140 * xorshift64_unit(rng) : 420 + 220 * xorshift64_unit(rng);
    star.vx = leftwards ? -speed : speed;
    star.vy = (0.18f + 0.24f * xorshift64_unit(rng)) * speed;
    star.life = is_short ? 0.8f + 0.35f * xorshift64_unit(rng) : 1.1f + 0.4f * xorshift64_unit(rng);
    return star;
}

}  // namespace

float NightSky::surge_envelope() const {
    if (!surge_active) return 0;
    const float way = clamp_to(surge_elapsed / surge_duration, 0, 1);
    // Rises over the first 30 % (2.1 s) and falls over the second half (3.5 s); in between both
    // terms are at least 1 and it holds its peak.
    return smoothstep(std::min(way / 0.3f, (1 - way) * 2));
}

// The countdown rests while a surge runs, so the 35 to 70 s count from its end. A surge adds about
// 3.8 to the phase, at most 0.9 for each second.
void NightSky::aurora_surge_step(float dt, bool reduced_motion) {
    if (surge_active) {
        const float hurry = reduced_motion ? 0.36f : 0.9f;
        aurora_phase += static_cast<double>(hurry * surge_envelope() * dt);
        surge_elapsed += dt;
        surge_active = surge_elapsed < surge_duration;
        return;
    }
    surge_timer -= dt;
    if (surge_timer > 0) return;
    surge_timer = (35 + 35 * xorshift64_unit(rng)) * (reduced_motion ? 1.6f : 1.0f);
    surge_active = true;
    surge_elapsed = 0;
}

void NightSky::starfall_spawn_tick(float dt, float amount, const std::vector<Rect>& sky, bool reduced_motion,
                                   std::vector<ShootingStar>& out) {
    constexpr float shower_haste = 8;
    const bool shower = shower_left > 0;
    shower_left = std::max(shower_left - dt, 0.0f);
    // At full amount the wait of 3 to 7 s shrinks to about 0.4 to 0.9 s in a shower.
    star_timer -= shower ? shower_haste * dt : dt;
    if (star_timer > 0) return;

    // An amount that isn't finite counts as one half.
    const float rate = std::isfinite(amount) ? 11 * clamp_to(amount, 0, 1) : 5.5f;
    star_timer = (0.6f + 0.8f * xorshift64_unit(rng)) * (16 - rate) * (reduced_motion ? 1.8f : 1.0f);
    const bool is_short = xorshift64_unit(rng) < 0.35f;
    // With no sky the timer has still been set anew, so nothing piles up for later.
    if (!sky.empty()) out.push_back(make_shooting_star(rng, sky, is_short, shower ? shower_dir : 0));
}
