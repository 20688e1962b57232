/*
 * Makes balls with random marks and moves one ball at a time through flight, rolling, hopping and
 * bursting. move_snowball acts on airborne balls and clears that flag once the floor is reached,
 * while roll_snowball_step gets slope and resting height from its caller and checks no flags. Both
 * turn the ball by the way it went. y grows downwards, so a negative vy points up.
 */
#include "base/num.h"
#include "base/random.h"
#include "world/toys/snowball.h"

#include <algorithm>
#include <cmath>

// How single balls come to be, fly, roll, hop and burst; nothing here knows the others.

namespace {

constexpr float smallest_radius = 3.5f;
constexpr float largest_radius = 30;

SnowSpeckle new_speckle() {
    for (;;) {
        // The square root spreads marks evenly over the disc instead of crowding them in the
        // middle. A mark that would reach 0.9 is drawn anew, such as distance 0.85 with size 0.06.
        const float distance = 0.86f * std::sqrt(rng_unit());
        const float size = 0.025f + 0.035f * rng_unit();
        if (distance + size >= 0.9f) continue;
        const float angle = two_pi * rng_unit();
        // Light comes from the upper left.
        const float light = clamp_to((-std::cos(angle) - std::sin(angle)) * 0.5f, 0, 1);
        const float shade = (1 - 0.25f * light * distance) * (0.26f + 0.29f * rng_unit());
        return {angle, distance, size, clamp_to(shade, 0.2f, 0.55f)};
    }
}

void make_finite(float& value) {
    if (!std::isfinite(value)) value = 0;
}

float sane_radius(float radius) {
    return std::isfinite(radius) ? clamp_to(radius, smallest_radius, largest_radius) : smallest_radius;
}

}  // namespace

Snowball make_snowball(uint32_t id, float x, float y) {
    Snowball ball;
    ball.id = id;
    ball.x = x;
    ball.y = y;
    ball.pop_base_y = y;
    ball.squash_anchor_y = y;
    for (SnowSpeckle& speckle : ball.speckles) speckle = new_speckle();
    ball.roll_angle = two_pi * rng_unit();
    return ball;
}

void turn_snowball(Snowball& ball, float way) {
    // Way over radius is the angle in radians: 5 px at radius 10 turn the ball by 0.5. fmod keeps
    // the sign, so a turn to the left past zero needs a full turn added.
    const float angle = std::fmod(ball.roll_angle + way / std::max(ball.radius, 1.0f), two_pi);
    ball.roll_angle = angle < 0 ? angle + two_pi : angle;
}

void move_snowball(Snowball& ball, float dt, float gravity, float left, float right, float floor) {
    if (!(dt > 0) || !std::isfinite(dt)) return;
    // These repairs come before the flags are checked, so even a ball that doesn't fly leaves with
    // a usable radius and finite numbers.
    ball.radius = sane_radius(ball.radius);
    for (float* value : {&ball.x, &ball.y, &ball.vx, &ball.vy, &ball.roll_angle}) make_finite(*value);
    if (!ball.airborne || ball.held || ball.stacked) return;

    dt = std::min(dt, 0.1f);
    if (std::isfinite(gravity)) ball.vy += gravity * dt;
    ball.vx *= std::max(1 - 0.8f * dt, 0.0f);
    ball.x += ball.vx * dt;
    ball.y += ball.vy * dt;
    turn_snowball(ball, ball.vx * dt);

    const float first_x = left + ball.radius;
    const float last_x = right - ball.radius;
    if (std::isfinite(left) && std::isfinite(right) && last_x >= first_x) {
        if (ball.x < first_x) {
            ball.x = first_x;
            // Only outward speed is turned round; a ball already on its way back in keeps its
            // direction. At the left wall -100 becomes 45.
            if (ball.vx < 0) ball.vx *= -0.45f;
        } else if (ball.x > last_x) {
            ball.x = last_x;
            if (ball.vx > 0) ball.vx *= -0.45f;
        }
    }
    if (std::isfinite(floor) && ball.y >= floor - ball.radius) {
        ball.y = floor - ball.radius;
        ball.vy = 0;
        ball.vx *= 0.6f;
        ball.on_ground = true;
        ball.airborne = false;
    }
}

float roll_snowball_step(Snowball& ball, float dt, float gravity, float slope, float target_y) {
    if (!(dt > 0) || !std::isfinite(dt) || !std::isfinite(slope) || !std::isfinite(target_y)) return 0;
    dt = std::min(dt, 0.05f);
    slope = clamp_to(slope, -2.5f, 2.5f);

    // A rolling ball gets 5/7 of the pull down the slope.
    make_finite(ball.vx);
    // A positive slope falls to the right. Slope over the root is the sine of its angle: 0.75
    // gives 0.6, and with gravity 920 a pull of about 394 px/s².
    float v = ball.vx + slope / std::sqrt(slope * slope + 1) * gravity * 0.71428573f * dt;
    const float friction = 0.1f * gravity * dt;
    // Friction can stop the ball but never push it backwards.
    v = std::fabs(v) <= friction ? 0.0f : v - std::copysign(friction, v);
    v *= std::max(1 - 0.6f * dt, 0.0f);
    // On nearly level snow a slow ball gets a speed of exactly 0, which roll() compares against to
    // leave it at rest.
    if (std::fabs(slope) < 0.07f && std::fabs(v) < 3) v = 0;
    v = clamp_to(v, -420, 420);

    ball.vx = v;
    ball.vy = 0;
    ball.x += v * dt;
    turn_snowball(ball, v * dt);
    const float drop = target_y - ball.y;
    // Downwards the ball may drop faster the steeper and quicker it rolls, so it keeps to the
    // slope; upwards it covers only a share of the way, at most half at the longest step of 0.05
    // s.
    ball.y += drop > 0 ? std::min(drop, dt * (1.3f * std::fabs(slope * v) + 160)) : std::min(10 * dt, 1.0f) * drop;
    return v * dt;
}

std::vector<SnowballFragment> snowball_burst_chunks(const Snowball& ball, float x, float y, int count) {
    if (count <= 0 || !std::isfinite(x) || !std::isfinite(y)) return {};
    const int n = std::min(count, 28);
    const float radius = sane_radius(ball.radius);
    const bool moves = std::isfinite(ball.vx) && std::isfinite(ball.vy);
    const float power = moves ? clamp_to(std::hypot(ball.vx, ball.vy), 30, 600) : 120.0f;
    const float drift = std::isfinite(ball.vx) ? 0.22f * clamp_to(ball.vx, -240, 240) : 0.0f;

    std::vector<SnowballFragment> chunks(static_cast<size_t>(n));
    for (int i = 0; i < n; ++i) {
        SnowballFragment& chunk = chunks[static_cast<size_t>(i)];
        const float place = (static_cast<float>(i) + 0.5f) / static_cast<float>(n);
        // Chunks fan out over the upper half, from right to left, each turned a little at random.
        // A single chunk has place 0.5 and goes almost straight up.
        const float angle = -pi * (0.08f + 0.84f * place) + 0.36f * rng_unit() - 0.18f;
        const float share = 0.28f + 0.34f * rng_unit();
        const float speed = share * power + 24 + 44 * rng_unit();
        chunk.x = x + 0.35f * radius * std::cos(angle);
        chunk.y = y + 0.25f * radius * std::sin(angle);
        chunk.size = clamp_to((0.18f + 0.24f * rng_unit()) * radius, 1.2f, 9.5f);
        chunk.vx = speed * std::cos(angle) + drift;
        chunk.vy = speed * std::sin(angle) - (12 + 26 * rng_unit());
        chunk.alpha = 0.62f + 0.32f * rng_unit();
        chunk.life = 0.22f + 0.24f * rng_unit();
    }
    return chunks;
}

Vec2 hop_arc(Vec2 from, Vec2 to, float t, float height) {
    const float u = clamp_to(t, 0, 1);
    const float eased = smoothstep(0.85f * u + 0.15f * u * u);
    // The second term lifts the straight line by a parabola that is zero at both ends. With height
    // 40 it adds 30 at a quarter of the time and 40 at half.
    return {from.x + (to.x - from.x) * eased, from.y + (to.y - from.y) * u - 4 * height * u * (1 - u)};
}
