/*
 * Paints one frame of a fireworks show from back to front: smoke, then the burst flashes if they
 * are wanted, then rockets, with the sparks on top. Nothing is moved or remembered here. Flashes
 * and sparks take their brightness and colour from `way`, their age as a share of their life,
 * while a rocket is drawn from its speed and power. Places and sizes are multiplied by `scale` to
 * get pixels. Each spark gets a SparkPen with its measures, which goes to the painter for its
 * kind.
 */
#include "base/num.h"
#include "base/vectors.h"
#include "draw/discs.h"
#include "draw/glow.h"
#include "draw/lines.h"
#include "draw/smoke.h"
#include "draw/tables.h"
#include "renderer/effects/weather.h"

#include <array>
#include <cmath>
#include <span>

namespace {

constexpr Rgb white_hot{1, 0.97f, 0.9f};

// A colour that changes on the way from 0 to 1.
struct ColourStop {
    float at;
    Rgb colour;
};

// Finds the first stop beyond `way` and mixes it with the one before; the last stop takes whatever
// is left, so that 1 still has a pair. With stops at 0, 0.16 and 0.52, a way of 0.34 is halfway
// between the second and the third. Stops must rise strictly, or the division is by zero. Fewer
// than two give a default colour.
Rgb colour_at(std::span<const ColourStop> stops, float way) {
    for (size_t i = 1; i < stops.size(); ++i) {
        if (way >= stops[i].at && i + 1 < stops.size()) continue;
        const ColourStop& from = stops[i - 1];
        return mix(from.colour, stops[i].colour, clamp_to((way - from.at) / (stops[i].at - from.at), 0, 1));
    }
    return {};
}

void draw_flash(const PixelBuffer& target, const BurstGlow& glow, float scale) {
    const float way = clamp_to(glow.age / glow.life, 0, 1);
    // Falls quickly at first and reaches 0 at the end of life, while the radius grows from 40 to
    // 148 times the glow's size.
    const float light = 0.34f * std::pow(1 - way, 1.85f);
    const Vec2 middle = Vec2{glow.x, glow.y} * scale;
    const float radius = (108 * way + 40) * glow.size * scale;
    fill_soft_disc(target, middle, radius, Rgb{glow.r, glow.g, glow.b}, 0.58f * light);
    fill_soft_disc(target, middle, 0.52f * radius, Rgb{glow.r, glow.g, glow.b}, 0.72f * light);
    // The white core has its own fade, which reaches 0 just where this condition ends, so it
    // doesn't blink out. At 0.19 its alpha is half of 0.55.
    if (way < 0.38f) {
        fill_soft_disc(target, middle, (24 * way + 18) * glow.size * scale, white_hot, 0.55f * (1 - way / 0.38f));
    }
}

void draw_rocket(const PixelBuffer& target, const Rocket& rocket, float scale) {
    constexpr float streak_time = 0.052f;
    const float size = clamp_to(rocket.power, 0.8f, 1.45f) * scale;
    const Vec2 head = Vec2{rocket.x, rocket.y} * scale;
    // The tail is reckoned back from the present velocity, not from a stored place: a speed of 500
    // gives a streak 26 units long.
    const Vec2 tail = head - Vec2{rocket.vx, rocket.vy} * (streak_time * scale);
    draw_tapered_capsule(target, tail, head, 0.35f * size, 1.75f * size, {1, 0.86f, 0.44f}, 0.05f, 0.88f);
    draw_glow(target, head, 6.2f * size, Rgb{rocket.r, rocket.g, rocket.b}, 0.72f, 0.45f);
    fill_soft_disc(target, head, 2.2f * size, white_hot, 0.95f);
}

// A spark on the screen: its head and how far it has come since the last step.
struct SparkPen {
    const PixelBuffer& target;
    const Spark& spark;
    float scale;
    float way;  // of its life, 0..1
    // `head` and `step` are worked out from the members above, so they must stay declared after
    // `spark` and `scale`. The pen holds references and must not outlive the spark or the buffer.
    Vec2 head{spark.x * scale, spark.y* scale};
    Vec2 step{(spark.x - spark.prev_x) * scale, (spark.y - spark.prev_y) * scale};

    // The tail is `steps` long.
    void streak(float steps, float tail_radius, float radius, Rgb colour, float tail_alpha, float alpha) const {
        // Radii are multiples of the spark's own size, and `tail_radius` is a share of `radius`:
        // 0.18 of 0.42 makes a tail end of about 0.08.
        const float size = radius * spark.size * scale;
        draw_tapered_capsule(target, head - step * steps, head, tail_radius * size, size, colour, tail_alpha, alpha);
    }

    void disc(float radius, Rgb colour, float alpha) const {
        fill_soft_disc(target, head, radius * spark.size * scale, colour, alpha);
    }
};

// White at first, then its own colour, then embers. In its last half it flickers.
void draw_burst_star(const SparkPen& pen) {
    const Spark& star = pen.spark;
    const Rgb own{star.r, star.g, star.b};
    const float way = pen.way;
    const float flicker = table_sin(28 * star.age + star.phase);
    float light = table_power(PowerTable::Star, 1 - way);
    // The factor swings between 0.04 and 1. A twinkling star has it from birth, the others only
    // after 0.55 of their life.
    if (way > 0.55f || star.twinkle) light *= 0.52f + 0.48f * flicker;
    // Written as a negation so that a NaN returns here too.
    if (!(light > 0.01f)) return;

    const std::array<ColourStop, 5> stops{{{0, {1, 0.98f, 0.92f}},
                                           {0.16f, own},
                                           {0.52f, mix(own, {1, 0.56f, 0.14f}, 0.42f)},
                                           {0.8f, {0.94f, 0.28f, 0.04f}},
                                           {1, {0.64f, 0.11f, 0.02f}}}};
    const Rgb colour = colour_at(stops, way);
    pen.streak(2.2f, 0.18f, 0.42f, colour, 0.04f * light, 0.78f * light);
    pen.disc(1.15f, colour, 0.44f * light);
    // The white core shrinks to nothing at 0.38 of the life; below 0.04 it isn't worth a disc.
    const float core = 1 - way / 0.38f;
    if (core > 0.04f) pen.disc(0.52f, {1, 0.98f, 0.92f}, 0.78f * light * core);
    // The sparkle's strength starts from 0 at the same 0.55 that lets it in, so it swells instead
    // of popping up: a flicker of 0.775 gives half.
    if (star.twinkle && way > 0.2f && flicker > 0.55f) {
        draw_sparkle(pen.target, pen.head, 1.35f * star.size * pen.scale, 0.82f * light * (flicker - 0.55f) / 0.45f,
                     2.2f * star.age + star.phase);
    }
}

void draw_cinder(const SparkPen& pen) {
    constexpr std::array<ColourStop, 4> stops{{{0, {1, 0.94f, 0.72f}},
                                               {0.22f, {1, 0.58f, 0.14f}},
                                               {0.58f, {0.92f, 0.24f, 0.04f}},
                                               {1, {0.54f, 0.08f, 0.02f}}}};
    // The sine is first brought to 0..1 and then to 0.22..1, so flicker alone never puts a cinder
    // out.
    const float flicker = 0.22f + 0.78f * (0.5f + 0.5f * table_sin(36 * pen.spark.age + pen.spark.phase));
    const float light = table_power(PowerTable::Ember, 1 - pen.way) * table_power(PowerTable::Spark, flicker);
    if (!(light > 0.008f)) return;
    const Rgb colour = colour_at(stops, pen.way);
    pen.streak(2.4f, 0.15f, 0.38f, colour, 0.04f * light, 0.74f * light);
    pen.disc(0.95f, colour, 0.72f * light);
}

void draw_streak(const SparkPen& pen) {
    const float light = table_power(PowerTable::Spark, 1 - pen.way);
    if (!(light > 0.008f)) return;
    // No stops here: the spark's own colour turns evenly to orange. The tail is one step long and
    // so reaches back to the previous place.
    const Rgb colour = mix({pen.spark.r, pen.spark.g, pen.spark.b}, {1, 0.45f, 0.12f}, pen.way);
    pen.streak(1, 0.2f, 0.42f, colour, 0.1f * light, 0.76f * light);
    pen.disc(0.95f, colour, 0.48f * light);
}

void draw_spark(const PixelBuffer& target, const Spark& spark, float scale) {
    const SparkPen pen{target, spark, scale, clamp_to(spark.age / spark.life, 0, 1)};
    switch (spark.kind) {
        case SparkKind::Star:
            return draw_burst_star(pen);
        case SparkKind::Cinder:
            return draw_cinder(pen);
        case SparkKind::Streak:
            return draw_streak(pen);
    }
}

// Large soft puffs cost less at half the resolution.
void draw_smoke(const PixelBuffer& target, std::span<const SmokePuff> smoke, float scale) {
    if (smoke.empty()) return;
    // All three conditions must hold; a small target or a low scale gets its puffs one by one at
    // full resolution.
    if (target.width > 512 && target.height >= 64 && scale >= 1.5f) return draw_half_res_layer(target, smoke, scale);
    for (const SmokePuff& puff : smoke) draw_smoke_puff(target, puff, scale);
}

}  // namespace

void draw_fireworks_layer(const PixelBuffer& target, const FireworksShow& show, float scale, bool flashes) {
    if (!target.drawable()) return;
    draw_smoke(target, show.smoke, scale);
    if (flashes) {
        for (const BurstGlow& glow : show.glows) draw_flash(target, glow, scale);
    }
    for (const Rocket& rocket : show.rockets) draw_rocket(target, rocket, scale);
    for (const Spark& spark : show.sparks) draw_spark(target, spark, scale);
}
