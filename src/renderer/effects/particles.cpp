/*
 * Draws weather particles one at a time, plus the sparkles of the wand. draw_weather_particle
 * decides whether a particle is drawn plainly or has to respect windows, a clear area, a blizzard
 * or golden flakes. It then draws it whole, drops it or has it clipped, depending on how its
 * bounding box lies against the windows. The drawing itself goes through draw_particle, which
 * picks a painter by kind, or through the golden variant. That box comes from drawn_reach, so a
 * painter that reaches further needs a larger reach there.
 */
#include "base/num.h"
#include "draw/blend.h"
#include "draw/clip_spans.h"
#include "draw/discs.h"
#include "draw/glow.h"
#include "draw/lines.h"
#include "draw/outlines.h"
#include "draw/particle_sprite.h"
#include "renderer/effects/weather.h"

#include <algorithm>
#include <cmath>

// Everything that falls and flies.

namespace {

Vec2 place(const Particle& particle, float scale) {
    return {particle.x * scale, particle.y * scale};
}

// How strongly a flake catches the light; only some do.
float flake_glint(const Particle& flake) {
    // Flakes of variant 0 do not glint. The others do so twice per turn, since the angle counts
    // double.
    if (flake.variant == 0) return 0;
    const float facing = std::cos(2 * flake.angle + flake.phase);
    // The high power keeps the flash short: a facing of 0.8 gives 0.11. Callers skip values up to
    // 0.08, so a glint shows from a facing of about 0.78.
    return facing > 0.72f ? std::pow(facing, 10.0f) : 0;
}

// Thrown snow and flakes close by: a lumpy ball, lit from above, blurred when it is fast.
void draw_near_flake(const PixelBuffer& target, const Particle& flake, float scale) {
    const Vec2 centre = place(flake, scale);
    const float size = flake.size * scale;
    const float speed = std::hypot(flake.vx, flake.fall_speed);
    // The limit of 150 also keeps the division by speed below away from zero.
    if (!flake.burst && speed > 150) {
        // The blur grows with speed up to 20 px at 625. At a speed of 400 it is 12.8 px long and
        // has half of its full strength, which it reaches at 650.
        const float length = std::min(0.032f * speed, 20.0f) * scale;
        const Vec2 tail = centre - Vec2{flake.vx, flake.fall_speed} * (length / speed);
        draw_tapered_capsule(target, tail, centre, 0.28f * size, 0.95f * size, {0.94f, 0.97f, 1.0f}, 0.02f,
                             0.34f * flake.alpha * std::min((speed - 150) / 500, 1.0f));
    }
    const int lobes = flake.burst ? 4 : 3;
    // Uneven lobes spaced around the centre make the outline lumpy. Angles and sizes follow from
    // the flake's phase, so it keeps its shape while it turns.
    for (int i = 0; i < lobes; ++i) {
        const auto index = static_cast<float>(i);
        const float angle =
            two_pi * index / static_cast<float>(lobes) + flake.angle + 0.5f * std::sin(1.7f * index + flake.phase);
        const float radius = 1.12f * (0.58f + 0.16f * std::sin(index + 3 * flake.phase)) * size;
        const Vec2 lobe = centre + Vec2{std::cos(angle), 0.85f * std::sin(angle)} * (0.42f * size);
        if (radius > 0.3f) draw_glow(target, lobe, radius, {0.95f, 0.98f, 1.0f}, 0.62f * flake.alpha, 0.42f);
    }
    // Shade at the lower right, then white at the upper left on top of it; in the other order the
    // shade would grey the lit side.
    draw_glow(target, centre + Vec2{0.24f, 0.28f} * size, 0.98f * size, {0.72f, 0.81f, 0.95f}, 0.36f * flake.alpha,
              0.25f);
    draw_glow(target, centre - Vec2{0.1f, 0.1f} * size, 0.88f * size, {1, 1, 1}, 0.95f * flake.alpha, 0.72f);
    const float glint = flake.burst ? 0 : flake_glint(flake);
    if (glint > 0.08f) {
        draw_sparkle(target, centre - Vec2{0.08f, 0.1f} * size, clamp_to(0.68f * size, 2.2f * scale, 4.6f * scale),
                     0.82f * glint, flake.angle);
    }
}

void draw_flake(const PixelBuffer& target, const Particle& flake, float scale) {
    // Layer 0 is a plain blur, layer 1 a sharper one that can glint, and layers from 2 up take the
    // lumpy form. Burst flakes take it whatever their layer.
    if (flake.burst || flake.layer >= 2) return draw_near_flake(target, flake, scale);
    const Vec2 centre = place(flake, scale);
    const float size = flake.size * scale;
    if (flake.layer == 0)
        return draw_glow(target, centre, 1.9f * size, {0.86f, 0.92f, 1.0f}, 0.75f * flake.alpha, 0.15f);

    draw_glow(target, centre, 1.55f * size, {0.93f, 0.96f, 1.0f}, 0.85f * flake.alpha, 0.45f);
    const float glint = flake_glint(flake);
    if (glint > 0.08f) {
        draw_sparkle(target, centre, clamp_to(0.95f * size, 2 * scale, 3.8f * scale), 0.78f * glint, flake.angle);
    }
}

// Thin and clear above, thick and bright at its lower end; the wind slants it.
void draw_rain_drop(const PixelBuffer& target, const Particle& drop, float scale, float wind_px) {
    const Vec2 bottom = place(drop, scale);
    const float length = drop.size * scale;
    // Sideways way during the time the drop needs to fall its own length. Size 20, vy 500 and wind
    // 100 give 0.04 * 71 = 2.84 px. The floor of 250 keeps slow drops from lying flat and avoids
    // dividing by zero.
    const float slant = drop.size / std::max(drop.vy, 250.0f) * (0.55f * wind_px + 16) * scale;
    const Vec2 top{bottom.x - slant, bottom.y - length};
    const float length2 = slant * slant + length * length;
    // Has to come before the painting: it guarantees that length2, the divisor there, is above
    // zero. A length or alpha that is not a number is turned away as well.
    if (!target.drawable() || !(drop.alpha > 0.004f) || !(std::fabs(length) >= 0.5f)) return;

    constexpr std::array<float, 3> widths{0.38f, 0.52f, 0.7f};
    const float half_width = scale * widths[std::min<size_t>(drop.layer, 2)] + 0.65f;
    // One px more than the widest part of the drop, so the box does not cut its soft edge.
    const float reach = half_width + 1;
    const PixelBox box = pixel_box(target, std::min(top.x, bottom.x) - reach, std::min(top.y, bottom.y) - reach,
                                   std::max(top.x, bottom.x) + reach, std::max(top.y, bottom.y) + reach);
    paint(target, box, [&](Vec2 pixel) -> Ink {
        const Vec2 away = pixel - top;
        // Nearest point on the drop's middle line, from 0 at the top to 1 at the bottom. Clamping
        // rounds off both ends.
        const float t = clamp_to((away.x * slant + away.y * length) / length2, 0, 1);
        const float dx = away.x - t * slant;
        const float dy = away.y - t * length;
        // The root makes the drop widen quickly below its tip: a quarter of the way down it has
        // 63% of its full width.
        const float radius = (0.26f + 0.74f * std::sqrt(t)) * half_width;
        const float distance2 = dx * dx + dy * dy;
        // Compares squares first, so pixels outside the drop cost no root.
        if (distance2 >= radius * radius) return {};
        const float distance = std::sqrt(distance2);
        const float near = clamp_to(1 - distance / std::max(radius, 0.25f), 0, 1);
        const float light = near * near * t * 0.24f;
        // Opacity rises with the square of t: 4% at the top, 28% half way and 100% at the bottom.
        return {{std::min(1.0f, 0.58f + 0.26f * t + light), std::min(1.0f, 0.78f + 0.16f * t + 0.8f * light),
                 std::min(1.0f, 0.94f + 0.06f * t + 0.3f * light)},
                clamp_to((radius - distance) / 1.1f, 0, 1) * drop.alpha * (0.04f + 0.96f * t * t)};
    });
}

void draw_water_streak(const PixelBuffer& target, const Particle& streak, float scale) {
    const Vec2 centre = place(streak, scale);
    const float width = std::max(0.72f * streak.size, 0.62f) * scale;
    // The tail covers the way of the last 0.022 units of time, so at a speed of 200 it is 4.4 px
    // long. A streak at rest shrinks to its round head.
    draw_tapered_capsule(target, centre - Vec2{streak.vx, streak.vy} * (0.022f * scale), centre, 0.2f * width,
                         0.85f * width, {0.74f, 0.9f, 1.0f}, 0.08f * streak.alpha, 0.82f * streak.alpha);
    fill_soft_disc(target, centre, width, {0.8f, 0.93f, 1.0f}, 0.88f * streak.alpha);
    fill_soft_disc(target, centre - Vec2{0.25f, 0.25f} * width, std::max(0.38f * width, 0.42f * scale),
                   {0.98f, 1.0f, 1.0f}, 0.9f * streak.alpha);
}

void draw_ice_chip(const PixelBuffer& target, const Particle& chip, float scale) {
    const Vec2 centre = place(chip, scale);
    const float c = std::cos(chip.angle) * chip.size * scale;
    const float n = std::sin(chip.angle) * chip.size * scale;
    // The base runs through the centre and is twice the size long. The tip stands off it by 0.8 of
    // the size at angle 0 and 0.7 at a quarter turn, so the chip changes shape slightly as it
    // spins.
    fill_triangle(target, centre - Vec2{c, n}, centre + Vec2{c, n}, centre + Vec2{-0.7f * n, 0.8f * c},
                  {0.82f, 0.95f, 1.0f}, chip.alpha);
}

void draw_confetti(const PixelBuffer& target, const Particle& piece, float scale) {
    constexpr std::array<Rgb, 4> colours{
        {{0.98f, 0.22f, 0.26f}, {0.98f, 0.82f, 0.2f}, {0.2f, 0.88f, 0.45f}, {0.25f, 0.72f, 1.0f}}};
    const Vec2 centre = place(piece, scale);
    const float size = piece.size * scale;
    // The flutter narrows the piece as if it tumbled. The floor of 0.25 keeps an edge-on piece
    // visible, and the cap on the variant keeps the index inside the table.
    fill_rotated_round_rect(target, centre, size, 0.55f * size * std::max(std::fabs(std::cos(piece.flutter)), 0.25f),
                            0.8f * scale, piece.angle, centre, colours[std::min<size_t>(piece.variant, 3)],
                            piece.alpha);
}

void draw_particle(const PixelBuffer& target, const Particle& particle, float scale, float wind_px) {
    const Vec2 centre = place(particle, scale);
    const float size = particle.size * scale;
    switch (particle.kind) {
        case ParticleKind::Snowflake:
            return draw_flake(target, particle, scale);
        case ParticleKind::Leaf:
            return draw_particle_sprite(target, centre, size, particle.angle, particle.flutter, particle.variant,
                                        particle.shape, particle.alpha);
        case ParticleKind::Petal:
            return draw_particle_sprite(target, centre, size, particle.angle, particle.flutter, particle.variant,
                                        petal_shape, particle.alpha);
        case ParticleKind::RainDrop:
            return draw_rain_drop(target, particle, scale, wind_px);
        case ParticleKind::Streak:
            return draw_water_streak(target, particle, scale);
        case ParticleKind::Chip:
            return draw_ice_chip(target, particle, scale);
        case ParticleKind::Heart:
            return draw_heart(target, centre, std::min(0.68f * size, 5.2f * scale), particle.alpha);
        case ParticleKind::Confetti:
            return draw_confetti(target, particle, scale);
    }
}

// A flake of a lucky day.
void draw_golden_glint(const PixelBuffer& target, const Particle& flake, float scale) {
    const Vec2 centre = place(flake, scale);
    const float size = flake.size * scale;
    draw_glow(target, centre, 2.6f * size, {1.0f, 0.8f, 0.36f}, 0.22f * flake.alpha, 0.1f);
    draw_glow(target, centre, 1.45f * size, {1.0f, 0.82f, 0.38f}, 0.92f * flake.alpha, 0.45f);
    draw_glow(target, centre - Vec2{0.18f, 0.18f} * size, 0.7f * size, {1.0f, 0.97f, 0.8f}, 0.85f * flake.alpha, 0.5f);
    const float facing = std::sin(3 * flake.phase + 1.7f * flake.angle);
    if (facing > 0.55f) {
        // Rises from 0 at a facing of 0.55 to 1 at full facing and is squared below, so the
        // sparkle fades in instead of popping up.
        const float k = (facing - 0.55f) / 0.45f;
        draw_sparkle(target, centre, clamp_to(1.25f * size, 2.2f * scale, 5.5f * scale), 0.85f * k * k * flake.alpha,
                     0.5f * flake.angle + 0.4f);
    }
}

bool is_golden(const Particle& particle) {
    // The fraction of a multiple of the phase serves as a fixed lot, so a flake stays golden as
    // long as its phase stays. A phase of 0.15 gives 1.0965, fraction 0.0965, golden; a phase of 1
    // gives 0.31, not golden.
    const float chance = 7.31f * particle.phase;
    return particle.kind == ParticleKind::Snowflake && particle.layer >= 1 && !particle.burst &&
           chance - std::floor(chance) < 0.16f;
}

// The blizzard draws a line behind a flake.
void draw_blizzard_streak(const PixelBuffer& target, const Particle& flake, float scale, float wind_px, float fade) {
    const float fall = std::max(flake.fall_speed, 40.0f);
    const float speed = std::hypot(wind_px, fall);
    // Scales the motion to a set length: the streak is 1.6 times the smaller of 3.2 * size + 4 and
    // 11, so at most 17.6 px. drawn_reach allows 18 for it; raise both together.
    const float k = std::min(3.2f * flake.size + 4, 11.0f) / std::max(speed, 1.0f);
    const Vec2 centre = place(flake, scale);
    const float radius = std::max(0.45f * flake.size, 0.35f) * scale;
    draw_tapered_capsule(target, centre - Vec2{wind_px, fall} * (1.6f * k * scale), centre, 0.3f * radius, radius,
                         {0.93f, 0.96f, 1.0f}, 0, flake.alpha * fade * (flake.layer == 0 ? 0.36f : 0.48f));
}

// How much of a particle remains near the window that is kept clear; 0 inside it.
float fade_beside(const Rect& window, float x, float y) {
    // Distance to the nearest edge on this axis, or 0 between the two edges. Particles return to
    // full strength 12 px away from the window.
    const float dx = std::max({window.x0 - x, x - window.x1, 0.0f});
    const float dy = std::max({window.y0 - y, y - window.y1, 0.0f});
    return smoothstep(std::hypot(dx, dy) / 12);
}

// World px that a particle may reach from its place.
float drawn_reach(const Particle& particle, bool streak) {
    // The 22 covers the blur behind fast near flakes, which is up to 20 px long. Too small a reach
    // lets a particle spill over a window, because its box then seems to miss it.
    float reach = 2 * particle.size + (particle.layer == 2 ? 22.0f : 2.0f);
    if (particle.kind == ParticleKind::Leaf || particle.kind == ParticleKind::Petal) reach = 1.7f * particle.size + 2;
    if (particle.kind == ParticleKind::RainDrop) reach = particle.size + 6;
    return streak ? reach + 18 : reach;
}

bool contains(const Rect& window, const Rect& box) {
    // Touching edges count here, but not in overlaps: a box that merely touches a window from
    // outside is drawn without clipping.
    return window.x0 <= box.x0 && window.x1 >= box.x1 && window.y0 <= box.y0 && window.y1 >= box.y1;
}

bool overlaps(const Rect& window, const Rect& box) {
    return window.x0 < box.x1 && window.x1 > box.x0 && window.y0 < box.y1 && window.y1 > box.y0;
}

}  // namespace

void draw_weather_particle(const PixelBuffer& target, const Particle& particle, float scale, float wind_px,
                           const ParticlePassContext& pass) {
    const bool plain = pass.behind.empty() && !pass.keep_clear && !pass.blizzard_px && !pass.golden;
    // Relies on the order of ParticleKind: kinds from Chip upwards ignore windows, the clear area
    // and the fade. Where a new kind is placed decides which path it takes.
    if (plain || particle.kind >= ParticleKind::Chip) return draw_particle(target, particle, scale, wind_px);

    const float fade = pass.keep_clear ? fade_beside(*pass.keep_clear, particle.x, particle.y) : 1.0f;
    if (!(fade >= 0.02f)) return;
    const bool golden = pass.golden && is_golden(particle);
    const bool streak =
        pass.blizzard_px && particle.kind == ParticleKind::Snowflake && particle.layer < 2 && !particle.burst;
    // The streak gets the original particle and the fade separately; given the faded copy, it
    // would fade twice. It goes first so that the flake lies on top, and a golden flake replaces
    // the normal drawing.
    const auto draw = [&] {
        if (streak) draw_blizzard_streak(target, particle, scale, *pass.blizzard_px, fade);
        Particle faded = particle;
        faded.alpha *= fade;
        if (golden) return draw_golden_glint(target, faded, scale);
        draw_particle(target, faded, scale, wind_px);
    };

    // Thrown snow flies in front of the windows.
    const std::span<const Rect> windows = particle.burst ? std::span<const Rect>() : pass.behind;
    const Rect* active = pass.keep_clear ? &*pass.keep_clear : nullptr;
    const float reach = drawn_reach(particle, streak);
    const Rect box{particle.x - reach, particle.y - reach, particle.x + reach, particle.y + reach};
    const auto any = [&](auto test) {
        return (active && test(*active, box)) ||
               std::any_of(windows.begin(), windows.end(), [&](const Rect& window) { return test(window, box); });
    };
    // The cheap answers come first: a box inside a single window is hidden, and one that meets no
    // window is drawn whole. A box hidden by two windows together passes this test and is left to
    // the clipping.
    if (any(contains)) return;
    if (!any(overlaps)) return draw();
    draw_particle_clipped(target, pixel_box(target, box.x0 * scale, box.y0 * scale, box.x1 * scale, box.y1 * scale),
                          windows, active, scale, draw);
}

void draw_sparkle_particles(const PixelBuffer& target, const std::vector<WandSparkle>& sparkles, float scale) {
    for (const WandSparkle& sparkle : sparkles) {
        const float age = clamp_to(sparkle.age / sparkle.life, 0, 1);
        // The clamp on age keeps the base at 0 or above, since a fractional power of a negative
        // number is not a number. Half way through its life a sparkle has about 41% of its
        // strength.
        const float alpha = std::pow(1 - age, 1.3f);
        const float radius = (1 - 0.35f * age) * sparkle.size * scale;
        const Vec2 centre{sparkle.x * scale, sparkle.y * scale};
        switch (sparkle.kind) {
            case WandSparkleKind::White:
                draw_sparkle(target, centre, 1.4f * radius, alpha, sparkle.angle);
                break;
            case WandSparkleKind::Pink:
                fill_soft_disc(target, centre, 0.9f * radius, {1.0f, 0.72f, 0.86f}, alpha);
                break;
            case WandSparkleKind::Gold:
                fill_soft_disc(target, centre, 0.9f * radius, {1.0f, 0.76f, 0.32f}, alpha);
                break;
            case WandSparkleKind::Mint:
                fill_soft_disc(target, centre, 0.9f * radius, {0.42f, 0.95f, 0.78f}, alpha);
                break;
        }
    }
}
