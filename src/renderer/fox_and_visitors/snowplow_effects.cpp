/*
 * Paints the plow's lights, its smoke and the snow and grit around it, all from a PlowFigure that
 * is only read. Stored bits of snow, grit and smoke are painted where they are, through the
 * `screen` frame. If there are no stored bits of snow or grit, a repeating pattern computed from
 * wheel_turn takes their place, so it moves only as the wheels do. Heaps and spray grow with
 * `snow`, and what flies or falls is stopped just above the road.
 */
#include "base/num.h"
#include "draw/blend.h"
#include "renderer/companions/colours.h"
#include "renderer/fox_and_visitors/beam.h"
#include "renderer/fox_and_visitors/snowplow_parts.h"

#include <algorithm>
#include <cmath>

// Lights of the snowplow, its smoke and the snow that it throws.

namespace {

constexpr Vec2 headlight{29.2f, -21.5f};
// The beam and the lamp start here, but the socket and the highlight in draw_beacon repeat 12.6 in
// numbers of their own and have to be moved along.
constexpr Vec2 beacon{12.6f, -54.1f};
constexpr Rgb white_snow{0.99f, 0.99f, 1};
constexpr Rgb pale_snow{0.90f, 0.95f, 0.99f};
constexpr Rgb blue_snow{0.72f, 0.81f, 0.93f};

float fraction(float x) {
    // Using floor keeps the result from going negative: -0.25 gives 0.75. The patterns therefore
    // also run on when the wheels have turned backwards.
    return x - std::floor(x);
}

void draw_clod(const PartFrame& screen, Vec2 centre, float size, float strength, float turn) {
    screen.soft_disc(centre, 1.55f * size, pale_snow, 0.22f * strength);
    screen.ellipse(centre, 1.12f * size, 0.88f * size, {white_snow, blue_snow}, 0.92f * strength, 0.735f * turn);
    // The lump circles the middle while both ellipses turn at different rates, so clods with
    // different `turn` don't look alike.
    const Vec2 lump{0.46f * size * std::cos(2.1f * turn), 0.34f * size * std::sin(2.1f * turn)};
    screen.ellipse(centre + lump, 0.756f * size, 0.602f * size, {white_snow, pale_snow}, 0.84f * strength,
                   -0.525f * turn);
}

void draw_heap_on_blade(const PlowFigure& figure) {
    const float k = figure.snow;
    const float height = 13 * k + 7;
    // Measures from the foot of the blade, with `up` positive, and adds the blade's own offset so
    // that the heap shakes and rises with it.
    const auto at = [&](float ahead, float up) { return Vec2{34.5f + ahead, -up} + figure.blade; };
    figure.body.quad(at(3.5f, 0.42f * height), at(27.28f, 0.96f * height), at(32.2f, 1.8f), at(4.5f, 1),
                     {white_snow, blue_snow}, 0.9f);
    for (int i = 0; i < 4; ++i) {
        const auto n = static_cast<float>(i);
        // Four lumps cover the sloping top edge. They run from 7.75 to 28.2 ahead and from 0.58 to
        // 0.95 of the height, which is 8.3 to 20 depending on the snow.
        figure.body.ellipse(at((0.25f + 0.22f * n) * 31, (0.58f + 0.1232f * n) * height), 1.8f * k + 3.8f, 1.3f * k + 2,
                            {white_snow, pale_snow}, 0.92f, 0.0484f * n - 0.085f);
    }
}

void draw_heap_ahead(const PlowFigure& figure) {
    const float length = 22 * figure.snow + 16;
    const float height = 9.5f * figure.snow + 5.5f;
    const float scale = figure.screen.scale;
    // Takes x from the tipping body but y from the road. The heap stays in front of the blade yet
    // never lifts off the ground with it.
    const Vec2 foot{figure.body.at({40.5f + figure.blade.x, 0}).x, figure.line_y * scale};
    const PartFrame heap(figure.screen.target, foot, scale, figure.plow.facing);
    heap.ellipse({0.54f * length, 0.3f}, 0.62f * length, 1.4f, {blue_snow, {0.54f, 0.64f, 0.78f}}, 0.34f);
    heap.quad({2, -0.72f * height}, {0.46f * length, -0.88f * height}, {1.08f * length, 0}, {0, 0},
              {white_snow, blue_snow}, 0.96f);
    heap.ellipse({0.38f * length, -0.72f * height}, 0.28f * length, 0.26f * height, {white_snow, pale_snow}, 0.96f,
                 0.08f);
    heap.ellipse({0.76f * length, -0.3f * height}, 0.24f * length, 0.24f * height, {pale_snow, blue_snow}, 0.95f,
                 0.22f);
    for (int i = 0; i < 4; ++i) {
        const auto n = static_cast<float>(i);
        const bool odd = i % 2 != 0;
        // The clods lie from 0.94 to 1.15 of the length, across the heap's tip at 1.08, and break
        // up its sharp edge.
        draw_clod(heap, {(0.94f + 0.07f * n) * length, odd ? -1.8f : -1.2f}, odd ? 1.4f : 1.0f, 0.9f, n + 3);
    }
}

void draw_spray(const PlowFigure& figure) {
    const float lowest = figure.line_y - 0.8f;
    float turn = 0;
    for (const PlowSpray& bit : figure.plow.spray) {
        const float age = clamp_to(bit.age / bit.life, 0, 1);
        const Vec2 place{bit.x, std::min(bit.y, lowest)};
        if (bit.powder) {
            figure.screen.soft_disc(place, 1.15f * bit.size, {0.94f, 0.97f, 1}, 0.36f * (1 - age));
        } else {
            // A clod keeps its strength longer than powder: halfway through its life it still has
            // three quarters of it, powder only half.
            draw_clod(figure.screen, place, bit.size, 0.94f * (1 - age * age), turn);
        }
        turn += 1;
    }
}

// Without bits of its own the snow flies in a pattern that turns with the wheels.
void draw_patterned_spray(const PlowFigure& figure) {
    const float k = figure.snow;
    const Vec2 source = figure.body.at(Vec2{58.68f, -(19.5f + 4.5f * k)} + figure.blade);
    const float scale = figure.screen.scale;
    const PartFrame air(figure.screen.target, source, scale, figure.plow.facing);
    // The source is in px, so it is divided by the scale first. The result is the road's height as
    // seen from the source, in the units of `air`.
    const float floor = figure.line_y - source.y / scale;
    const float turn = figure.plow.wheel_turn;
    for (int i = 0; i < 16; ++i) {
        // Each puff has its own place in a cycle that repeats after about 2.2 of wheel_turn. It
        // fades to nothing as q nears 1, which hides the jump back to the start.
        const float q = fraction(0.065f * static_cast<float>(i) + 0.45f * turn);
        const float t = 0.64f * q;
        const float e = 0.75f + 0.3f * k;
        const float x =
            2 * static_cast<float>(i % 5 - 2) + (9.5f * static_cast<float>(i % 4) + 8) * (0.7f + 0.4f * k) * t;
        // A throw under gravity. For a full heap, the slowest puffs start at 42, rise about 3.7 by
        // t = 0.175 and then fall until the floor stops them.
        const float y = 120 * t * t - (12 * static_cast<float>(i % 3) + 40) * e * t;
        air.soft_disc({x, std::min(y, floor - 1.5f)}, (3 * q + 2.8f) * e, {0.95f, 0.98f, 1}, 0.34f * (1 - q));
    }
    for (int i = 0; i < 22; ++i) {
        const float q = fraction(0.046f * static_cast<float>(i) + 0.5175f * turn);
        const float t = 0.72f * q;
        const float x =
            (9.5f * static_cast<float>(i % 6) + 12) * (0.4f * k + 0.75f) * t + 2.2f * static_cast<float>(i % 5 - 2);
        const float y = 180 * t * t - (13 * static_cast<float>(i % 4) + 52) * (0.35f * k + 0.75f) * t;
        draw_clod(air, {x, std::min(y, floor - 0.9f)}, (0.2f * static_cast<float>(i % 4) + 0.52f) * (0.28f * k + 0.78f),
                  clamp_to(0.9f - 0.44f * q, 0.36f, 0.9f), static_cast<float>(i));
    }
}

}  // namespace

void draw_headlight_beam(const PlowFigure& figure) {
    draw_beam(figure.body.turned_at(headlight, 0), {138, 3.4f, 21.5f, 28, {1, 0.92f, 0.58f}, 0.25f, 1.4f, 1});
}

void draw_headlight(const PlowFigure& figure) {
    figure.body.soft_disc(headlight, 7.2f, {1, 0.90f, 0.48f}, 0.38f);
    figure.body.disc(headlight, 3, {1, 0.96f, 0.72f}, 0.99f);
    figure.body.disc({29.6f, -21.8f}, 1.6f, {1, 1, 0.92f}, 0.98f);
}

void draw_beacon(const PlowFigure& figure) {
    const PartFrame& body = figure.body;
    const float angle = (figure.plow.rush_time > 0 ? 10.5f : 6.8f) * figure.plow.drive_time;
    const float side = std::cos(angle);
    const float toward = std::sin(angle);  // the viewer
    const float reach = std::fabs(side);
    body.box({12.6f, -51.2f}, 3.8f, 1.3f, 0.8f, {{0.28f, 0.30f, 0.35f}, {0.12f, 0.14f, 0.18f}});
    body.soft_disc(beacon, 12 + 5 * std::max(toward, 0.0f), {1, 0.68f, 0.14f}, 0.22f + 0.28f * std::max(toward, 0.0f));
    if (reach > 0.14f) {
        // Faces whichever side the lamp points to, not the way the plow drives, but keeps the
        // body's tilt. Just above 0.14 the beam's strength starts from 0, so it doesn't flicker on
        // as the lamp comes round.
        const PartFrame lamp(body.target, body.at(beacon), body.scale, side < 0 ? -1.0f : 1.0f, body.angle);
        draw_beam(lamp, {28 + 26 * reach,
                         2,
                         7.5f + 5 * reach,
                         16,
                         {1, 0.78f, 0.22f},
                         0.42f * (reach - 0.14f) / 0.86f,
                         1.55f,
                         1.3f});
    }
    body.ellipse(beacon, 2.8f, 3.1f, {{1, 0.76f, 0.20f}, {0.86f, 0.42f, 0.04f}}, 0.95f);
    // The body's frame mirrors x, so multiplying by the facing cancels that and keeps the
    // highlight on the same side as the beam.
    const Vec2 highlight{12.6f + 1.6f * side * figure.plow.facing, -54.2f};
    body.disc(highlight, 1.35f, {1, 0.96f, 0.68f}, clamp_to(0.55f + 0.45f * toward, 0.28f, 1));
    if (toward > 0.45f) {
        // Grows from 0 to 0.92 as the lamp turns fully to the viewer. At `toward` = 0.725 it is
        // 0.46, and the sparkle measures about 6.9.
        const float flash = 0.92f * (toward - 0.45f) / 0.55f;
        body.sparkle(highlight, 4.8f + 4.5f * flash, flash, 0);
    }
}

void draw_plow_trail(const PlowFigure& figure) {
    if (!figure.moving || (figure.plow.fullness <= 0.02f && figure.plow.load <= 0.5f)) return;
    figure.ground.capsule({-16, -0.7f}, 1.8f, {-74, -0.5f}, 0.7f, {{0.86f, 0.92f, 0.99f}, {0.56f, 0.68f, 0.82f}},
                          0.38f);
    figure.ground.line({-22, -0.2f}, {-72, -0.2f}, 0.85f, {0.92f, 0.96f, 1}, 0.36f);
}

void draw_plow_smoke(const PlowFigure& figure) {
    for (const PlowSmoke& puff : figure.plow.smoke) {
        const float age = clamp_to(puff.age / puff.life, 0, 1);
        const float grey = 0.28f + 0.46f * age;
        figure.screen.soft_disc({puff.x, puff.y}, puff.size, {grey, grey, grey + 0.05f}, 0.44f * (1 - age));
    }
}

void draw_grit(const PlowFigure& figure) {
    constexpr Rgb grit{0.96f, 0.90f, 0.72f};
    const float lowest = figure.line_y - 0.8f;
    for (const PlowSpray& bit : figure.plow.rear_puffs) {
        const float age = clamp_to(bit.age / bit.life, 0, 1);
        figure.screen.disc({bit.x, std::min(bit.y, lowest)}, bit.size, grit, 0.9f * (1 - age));
    }
    // The pattern below is only for a moving plow without stored grit. With both, the grit would
    // be painted twice over.
    if (!figure.plow.rear_puffs.empty() || !figure.moving) return;

    const Vec2 spreader = figure.body.at({-38.8f, -10.2f});
    const float scale = figure.screen.scale;
    const PartFrame air(figure.screen.target, spreader, scale, figure.plow.facing);
    for (int i = 0; i < 7; ++i) {
        const bool odd = i % 2 != 0;
        const float q = fraction(0.14f * static_cast<float>(i) + 0.9f * figure.plow.wheel_turn);
        const float t = 0.42f * q;
        // Odd grains start faster and rise about 2, even ones about 0.7. The limit is the road's
        // height measured from the spreader.
        const float y = std::min(180 * t * t - (odd ? 38 : 22) * t, lowest - spreader.y / scale);
        air.disc({-((18 * static_cast<float>(i % 3) + 38) * t + 1.5f), y}, odd ? 1.25f : 0.85f, grit, 0.88f * (1 - q));
    }
}

void draw_pushed_snow(const PlowFigure& figure) {
    // Nearly empty blades show no heap. Above either limit `snow` is at least 0.1, so even a tiny
    // load gives a heap of some size.
    if (figure.plow.fullness <= 0.05f && figure.plow.load <= 1.2f) return;
    draw_heap_on_blade(figure);
    // This heap rests on the road, so a falling plow has only the one on its blade.
    if (!figure.plow.falling) draw_heap_ahead(figure);
    if (figure.plow.spray.empty()) {
        draw_patterned_spray(figure);
    } else {
        draw_spray(figure);
    }
}
