/*
 * Animates the campfire, the cocoa mug and the laser dot, with y growing downwards. Fire and mug
 * stand on the ground unless dragged, and give off puffs at random, which `step_puffs` ages, drops
 * and moves. `shift_x` and `rescale` carry a toy over into another frame together with its puffs.
 * The laser dot runs after the pointer and leaves a trail of fading points.
 */
#include "world/toys/desk_toys.h"

#include "base/num.h"
#include "base/random.h"
#include "base/vectors.h"

#include <algorithm>
#include <cmath>

namespace {

// Those that have lived long enough go, the others age and `move`.
template <typename Move>
void step_puffs(std::vector<ToyPuff>& puffs, float dt, Move move) {
    // Ageing comes first, so a puff whose time is up isn't moved again.
    for (ToyPuff& puff : puffs) puff.age += dt;
    std::erase_if(puffs, [](const ToyPuff& puff) { return puff.age >= puff.life; });
    for (ToyPuff& puff : puffs) {
        // Changes the speed before it is used, so wind and pointer act in this very step.
        move(puff);
        puff.x += puff.vx * dt;
        puff.y += puff.vy * dt;
    }
}

bool is_finite(float x, float y) {
    return std::isfinite(x) && std::isfinite(y);
}

// The dot follows the pointer like a hand that isn't quite steady.
void follow_pointer(LaserDot& dot, float dt, Vec2 pointer) {
    // The share of the remaining way covered in this step: 0.48 for 0.03 s. Two half steps cover
    // as much as a whole one, apart from the jitter.
    const float way = 1 - std::exp(-22 * std::min(dt, 1.0f));
    const Vec2 hand = pointer + Vec2{rng_spread(2.8f), rng_spread(2.8f)};
    const Vec2 next = mix(Vec2{dot.dot_x, dot.dot_y}, hand, way);
    // Falls back to the pointer, which the caller has checked, if the sum overflows.
    dot.dot_x = std::isfinite(next.x) ? next.x : pointer.x;
    dot.dot_y = std::isfinite(next.y) ? next.y : pointer.y;
}

void shift_puffs(std::vector<ToyPuff>& puffs, float dx) {
    for (ToyPuff& puff : puffs) puff.x += dx;
}

void rescale_puffs(std::vector<ToyPuff>& puffs, float factor) {
    for (ToyPuff& puff : puffs) {
        // Speeds are lengths too; a puff's size stays as it is.
        for (float* length : {&puff.x, &puff.y, &puff.vx, &puff.vy}) *length *= factor;
    }
}

}  // namespace

void Campfire::shift_x(float dx) {
    // `grab_dx` is a distance, so a shift leaves it alone, while `rescale` changes it.
    x += dx;
    shift_puffs(sparks, dx);
}

void Campfire::rescale(float factor) {
    for (float* length : {&x, &y, &grab_dx}) *length *= factor;
    rescale_puffs(sparks, factor);
}

void CocoaToy::shift_x(float dx) {
    x += dx;
    shift_puffs(steam, dx);
}

void CocoaToy::rescale(float factor) {
    for (float* length : {&x, &y, &grab_dx, &grab_dy}) *length *= factor;
    rescale_puffs(steam, factor);
}

void update_campfire(Campfire& fire, float dt, float width, float ground_y, float wind, float music) {
    constexpr size_t most_sparks = 40;
    if (!fire.enabled) {
        fire.sparks.clear();
        return;
    }
    if (!fire.dragging) {
        fire.y = ground_y;
        // The 80 keeps the upper limit above the lower one on a narrow strip: a width of 100 gives
        // 56 to 80, not 56 to 44.
        fire.x = clamp_to(fire.x, 56, std::max(width - 56, 80.0f));
    }
    fire.flicker = wrap_phase(fire.flicker + (6 * music + 5.8f) * dt);
    // The chance is per call, whatever `dt` is: 0.45 in silence and 0.9 at music 1.
    if (fire.sparks.size() < most_sparks && rng_unit() < 0.45f + 0.45f * music) {
        ToyPuff spark;
        spark.x = fire.x + rng_spread(20);
        spark.y = fire.y - 12 - 14 * rng_unit();
        spark.vx = rng_spread(32) + 0.16f * wind;
        spark.vy = -(1 + 0.45f * music) * (34 + 42 * rng_unit());
        spark.life = 0.85f + rng_unit();
        spark.size = 1.4f + 1.5f * rng_unit();
        fire.sparks.push_back(spark);
    }
    step_puffs(fire.sparks, dt,
               [&](ToyPuff& spark) { spark.vx += (28 * std::sin(6 * spark.age + fire.flicker) + 0.12f * wind) * dt; });
}

void update_cocoa_toy(CocoaToy& mug, float dt, float width, float ground_y, float wind, float px, float py) {
    constexpr size_t most_steam = 18;
    if (!mug.enabled) {
        // Switching the mug off also ends a drag.
        mug.dragging = false;
        mug.steam.clear();
        return;
    }
    if (!mug.dragging) {
        mug.y = ground_y;
        mug.x = clamp_to(mug.x, 40, std::max(width - 40, 60.0f));
    }
    mug.phase = wrap_phase(mug.phase + dt);
    mug.hop_time = std::max(mug.hop_time - dt, 0.0f);
    if (mug.steam.size() < most_steam && rng_unit() < 0.24f) {
        ToyPuff puff;
        puff.x = mug.x + rng_spread(14);
        puff.y = mug.y - 26;
        puff.vx = rng_spread(10) + 0.14f * wind;
        puff.vy = -(16 + 12 * rng_unit());
        puff.life = 1.2f + rng_unit();
        puff.size = 3.5f + 2.7f * rng_unit();
        mug.steam.push_back(puff);
    }
    step_puffs(mug.steam, dt, [&](ToyPuff& puff) {
        // The pointer blows it aside.
        const Vec2 away = Vec2{puff.x, puff.y} - Vec2{px, py};
        const float distance = length_of(away);
        // Pushes sideways only. A puff 16 px to the right at pointer height gains the full 85 *
        // dt; the lower limit avoids dividing by almost nothing.
        if (distance > 1 && distance < 32) puff.vx += away.x / distance * 85 * dt;
        // Moves the place and not the speed, so the swaying doesn't build up.
        puff.x += 9 * std::sin(4 * puff.age + 2.4f * mug.phase) * dt;
        puff.size += 3.2f * dt;
    });
}

bool drag_cocoa_toy(CocoaToy& mug, float px, float py, float left, float right, float ground_y) {
    if (mug.dragging && is_finite(px, py)) {
        // The inner max keeps the limits in order when the range is narrower than 64 px.
        mug.x = clamp_to(px + mug.grab_dx, left + 32, std::max(right - 32, left + 32));
        mug.y = clamp_to(py + mug.grab_dy, 44, std::max(ground_y, 44.0f));
    }
    // Tells whether `px` is a usable number, dragged or not.
    return std::isfinite(px);
}

void update_laser_dot(LaserDot& dot, float dt, float px, float py, bool on) {
    constexpr size_t most_points = 24;
    // A negative, zero or unusable step counts as no time: nothing fades, and a dot already on
    // stays put.
    if (!(dt > 0) || !std::isfinite(dt)) dt = 0;
    // Comes before the check for `on`, so the trail still fades once the dot is off. A point of
    // full strength lasts about 0.26 s.
    for (TrailPoint& point : dot.trail) point.strength -= 3.8f * dt;
    std::erase_if(dot.trail,
                  [](const TrailPoint& point) { return !(point.strength > 0) || !is_finite(point.x, point.y); });

    const bool was_on = dot.was_on;
    dot.was_on = on;
    if (!on || !is_finite(px, py)) return;
    // Newly switched on, the dot starts at the pointer instead of gliding over from its old place.
    if (!was_on || !is_finite(dot.dot_x, dot.dot_y)) {
        dot.dot_x = px;
        dot.dot_y = py;
    } else if (dt > 0) {
        follow_pointer(dot, dt, {px, py});
    }
    // Drops the oldest point, so there are never more than 24 after the push.
    if (dot.trail.size() >= most_points) dot.trail.erase(dot.trail.begin());
    const float strength = dt > 0 ? 0.84f + 0.16f * rng_unit() : 1.0f;
    dot.trail.push_back({dot.dot_x, dot.dot_y, strength});
}
