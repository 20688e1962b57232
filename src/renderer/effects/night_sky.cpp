/*
 * Paints the lights of the night: a field of twinkling stars, shooting stars with what they shed,
 * and fireflies. The stars are not stored; they are worked out again on each call from hashes of
 * sky cells, and only the world clock makes them twinkle. Shooting stars and fireflies are read
 * from state that is moved elsewhere, and nothing here changes the world. Places are in world px
 * until they are multiplied by scale for drawing, so tests against windows use the unscaled ones.
 */
#include "base/clock_angle.h"
#include "base/num.h"
#include "base/vectors.h"
#include "draw/discs.h"
#include "draw/glow.h"
#include "draw/lines.h"
#include "renderer/effects/weather.h"

#include <algorithm>
#include <bit>
#include <cmath>

// Stars, shooting stars and fireflies.

namespace {

bool behind_a_window(const World& world, float x, float y) {
    return std::any_of(world.windows.begin(), world.windows.end(), [=](const WindowRect& window) {
        // Left and top edges belong to the window, right and bottom edges do not, so a point on
        // the seam of two adjoining windows counts for one of them.
        return window.left <= x && x < window.right && window.top <= y && y < window.bottom;
    });
}

// A byte of a hash as 0..1.
float share(uint32_t hash, int shift) {
    // Takes the 8 bits from shift upwards; both 0 and 1 can occur.
    return static_cast<float>(hash >> shift & 255) / 255;
}

uint32_t scramble(uint32_t hash) {
    hash ^= hash >> 15;
    hash *= 0x2C1B3C6D;
    hash ^= hash >> 12;
    hash *= 0x297A2D39;
    return hash ^ hash >> 15;
}

// --- Stars keep their places: each follows from a hash of its cell of the sky.

constexpr float star_cell = 54;
constexpr float sky_part = 0.62f;  // of a monitor's height

struct Star {
    Vec2 place;
    float brightness = 0;
    float phase = 0;
    float warmth = 0;
    float height = 0;  // 0 at the top of the sky, 1 at its lower end
};

void draw_star(const PixelBuffer& target, const Star& star, double clock, float level, float scale) {
    // The phase also sets the pace, between 0.6 and 2.2, so neighbouring stars do not twinkle in
    // step. The product with the clock is made in double, since a float loses its fine steps once
    // the clock is large.
    const float pace = (0.5f + 0.5f * std::sin(3.7f * star.phase)) * 1.6f + 0.6f;
    const float twinkle = 0.72f + 0.28f * std::sin(clock_angle(static_cast<double>(pace) * clock) + star.phase);
    // Stars dim towards the lower end of the sky, where 35% of their light is left.
    const float alpha = (0.45f + 0.55f * star.brightness) * twinkle * (1 - 0.65f * star.height * star.height) * level;
    const float radius = (0.7f + 0.95f * star.brightness) * scale;
    const Rgb colour{0.82f + 0.18f * star.warmth, 0.88f + 0.06f * star.warmth, 1 - 0.18f * star.warmth};
    const Vec2 place = star.place * scale;
    if (star.brightness > 0.35f) draw_glow(target, place, 3.2f * radius, colour, 0.3f * alpha, 0.2f);
    fill_soft_disc(target, place, radius, colour, alpha);
    if (star.brightness > 0.72f) {
        draw_sparkle(target, place, twinkle * (5 * star.brightness + 5) * scale, 0.75f * alpha, 0);
    }
}

void draw_star_field(const PixelBuffer& target, const World& world, const Rect& area, float density, float level,
                     float scale) {
    const float height = std::max(area.y1 - area.y0, 1.0f) * sky_part;
    const int columns = to_whole<int>(std::ceil((area.x1 - area.x0) / star_cell));
    // Rounded up so that the last part of a cell is filled too. A monitor 1080 high has 669.6 px
    // of sky and gets 13 rows; stars of the last row that fall below the sky are skipped further
    // down.
    const int rows = to_whole<int>(std::ceil(height / star_cell));
    const int first_column = to_whole<int>(std::floor(area.x0 / star_cell));
    const int first_row = to_whole<int>(std::floor(area.y0 / star_cell));
    for (int row = 0; row < rows; ++row) {
        for (int column = 0; column < columns; ++column) {
            // Uses cell numbers counted from the world's origin, so monitors in different places
            // get different stars. Negative numbers wrap in the cast, which is well defined.
            uint32_t hash = (static_cast<uint32_t>(first_row + row) * 0x85EBCA77u ^ 0x2F6A1B3Du) ^
                            static_cast<uint32_t>(first_column + column) * 0x9E3779B1u;
            // Two tries per cell. At density 1 they succeed with chances of 0.85 and 0.12, at
            // density 0 the first still has 0.3.
            for (const float chance : {0.3f + 0.55f * density, 0.12f * density}) {
                // Must stay ahead of the skips: the second star then keeps its place whether or
                // not the first is hidden by a window.
                hash = scramble(hash);
                if (share(hash, 0) > chance) continue;
                const float down = (share(hash, 16) + static_cast<float>(row)) * star_cell;
                const Vec2 place{area.x0 + (share(hash, 8) + static_cast<float>(column)) * star_cell, area.y0 + down};
                if (down > height || place.x > area.x1 || behind_a_window(world, place.x, place.y)) continue;
                // The curve makes bright stars rare: a light of 0.5 gives a brightness of 0.175,
                // and the sparkle above 0.72 needs a light of about 0.88.
                const float light = share(hash, 24);
                const Star star{place, light * light * (0.4f + 0.6f * light),
                                static_cast<float>(std::rotl(hash, 7) & 1023) / 1024 * two_pi,
                                static_cast<float>(hash >> 3 & 31) / 31, down / height};
                draw_star(target, star, world.world_time, level, scale);
            }
        }
    }
}

// --- Shooting stars.

// What a shooting star has shed falls behind it.
void draw_shed_sparkles(const PixelBuffer& target, const ShootingStar& star, float light, float scale) {
    constexpr float glow_time = 0.65f;
    // Seeded with the bits of the speed, so the sparkles hold their pattern from frame to frame as
    // long as the star's speed does not change.
    uint32_t hash = (std::bit_cast<uint32_t>(star.vx) ^ std::rotl(std::bit_cast<uint32_t>(star.vy), 13)) * 0x9E3779B1u;
    for (int i = 0; i < 7; ++i, hash += 0x9E37) {
        // Sparkle i is shed at a star age of 0.1 + 0.13 * i. At star age 0.5 the first four are
        // alive, aged 0.4, 0.27, 0.14 and 0.01.
        const float age = star.age - 0.1f - 0.13f * static_cast<float>(i);
        if (!(age > 0 && age <= glow_time)) continue;
        // Going back by the full speed would give the spot where it was shed; 0.92 lets it drift
        // on after the star a little. The spread to the sides grows with its age.
        const float x = star.x - 0.92f * star.vx * age + (share(hash, 0) - 0.5f) * 50 * age;
        const float y = star.y - 0.92f * star.vy * age + share(hash, 8) * 30 * age + 60 * age * age;
        // The floor of 0.25 keeps sparkles visible while the star itself fades out.
        const float alpha = (1 - age / glow_time) * std::max(light, 0.25f);
        const Rgb colour = (hash >> 16 & 1) != 0 ? Rgb{1, 0.88f, 0.55f} : Rgb{0.8f, 0.92f, 1};
        fill_soft_disc(target, Vec2{x, y} * scale, 1.9f * scale, colour, alpha);
        if (i % 2 == 0) draw_sparkle(target, Vec2{x, y} * scale, 5 * scale, 0.9f * alpha, 6 * age);
    }
}

}  // namespace

void draw_starfall_sky(const PixelBuffer& target, const World& world, float scale, float level, float density) {
    if (!(level > 0.01f)) return;
    for (const Rect& area : skies_with_effects(world.strips)) {
        draw_star_field(target, world, area, clamp_to(density, 0, 1), level, scale);
    }
}

void draw_shooting_star(const PixelBuffer& target, const ShootingStar& star, float scale) {
    const float risen = clamp_to(star.age / 0.12f, 0, 1);
    const float way = clamp_to(star.age / star.life, 0, 1);
    // Comes up within 0.12, then falls slowly at first: half way through its life it still has
    // 75%.
    const float light = (1 - way * way) * risen;
    if (!(light > 0.01f)) return;

    const Vec2 head = Vec2{star.x, star.y} * scale;
    const float length = (1 - 0.4f * way) * (0.5f + 0.5f * risen) * 150 * scale;
    // The trail starts at 75 px, reaches up to 150 as the star lights up and shortens again by up
    // to 40%.
    const Vec2 trail = unit(Vec2{star.vx, star.vy}, 1) * length;
    draw_tapered_capsule(target, head - trail, head, 0.6f * scale, 2.3f * scale, {0.62f, 0.8f, 1}, 0, 0.22f * light);
    draw_tapered_capsule(target, head - trail, head, 0.25f * scale, scale, {0.92f, 0.97f, 1}, 0, 0.85f * light);
    draw_glow(target, head, 11 * scale, {0.8f, 0.92f, 1}, 0.55f * light, 0.35f);
    fill_soft_disc(target, head, 2.4f * scale, {1, 1, 1}, light);
    draw_sparkle(target, head, 9 * scale, light, 3 * star.age);
    draw_shed_sparkles(target, star, light, scale);
}

void draw_fireflies(const PixelBuffer& target, const World& world, bool hide_behind_windows, float scale) {
    for (const Firefly& fly : world.night_sky.fireflies) {
        const bool perched = fly.state == FireflyState::Perched;
        if (!(fly.alpha > 0.01f)) continue;
        // Perched fireflies are exempt: they sit on a window's edge, and its top and left edges
        // count as behind the window.
        if (hide_behind_windows && !perched && behind_a_window(world, fly.x, fly.y)) continue;

        const float light = firefly_glow(fly);
        const Vec2 place = Vec2{fly.x, fly.y} * scale;
        const Rgb glow{0.8f + 0.2f * fly.warmth, 1 - 0.14f * fly.warmth, 0.36f - 0.06f * fly.warmth};
        // Between its flashes one sees the beetle.
        const Vec2 body{fly.vx >= 0 ? 1.1f : -1.1f, -0.3f};
        // The body fades as the light comes on, down to 30% of its strength at full light.
        fill_soft_disc(target, place + body * scale, 0.95f * scale, {0.22f, 0.17f, 0.1f},
                       (1 - 0.7f * light) * 0.32f * fly.alpha);
        draw_glow(target, place, (12 + 12 * light) * scale, glow, 0.32f * light, 0);
        draw_glow(target, place, 5.5f * scale, {(glow.r + 1) / 2, 1, (glow.b + 0.8f) / 2}, 0.75f * light, 0.55f);
        // Between flashes a quarter of the core remains, so the firefly does not vanish.
        fill_soft_disc(target, place, (0.9f + 0.6f * light) * scale, {1, 1, 0.82f},
                       std::min(0.25f + 0.75f * light, 1.0f) * fly.alpha);
        // It lights up the window's edge that it sits on.
        if (perched && light > 0.5f) {
            draw_glow(target, place + Vec2{0, 2.5f * scale}, 9 * scale, glow, 0.16f * light, 0);
        }
    }
}
