/*
 * Draws two glittering things, a six-armed snowflake and a five-pointed star, from soft glows at
 * the back to sparkles in front. Their motion comes from sines of the prop's phase or the star's
 * age, so nothing is remembered between frames. Both use the same helpers for directions and for a
 * glint that swells and fades.
 */
#include "base/num.h"
#include "renderer/props/painters.h"

#include <algorithm>
#include <cmath>

// What glitters over a scene: the parade's snowflake and the star over the tower.

namespace {

constexpr Rgb white{1, 1, 1};

// Unit vector; as y grows downwards, -pi / 2 points up and larger angles go clockwise.
Vec2 towards(float angle) {
    return {std::cos(angle), std::sin(angle)};
}

// Swings between 0 and 1, for glints that must not turn negative.
float wave(float phase) {
    return 0.5f + 0.5f * std::sin(phase);
}

// Five points in one colour, each of a triangle and a ridge.
struct StarLayer {
    // Distance of the tips from the centre; `notch` is that of the inner corners between them.
    float point;
    float notch;
    float ridge_foot;
    float ridge_tip;
    Rgb colour;
    ShadeColors ridge;
    float alpha;
};

void draw_star_layer(const PartFrame& star, const StarLayer& layer, float tilt, float alpha) {
    constexpr float fifth = two_pi / 5;
    for (int k = 0; k < 5; ++k) {
        const float angle = tilt - pi / 2 + fifth * static_cast<float>(k);
        const Vec2 tip = towards(angle) * layer.point;
        // Each triangle spans the 36 degrees to either side of its tip and ends at the line
        // between two notches. The five-sided middle stays open, which is why the ridges start at
        // the centre and the caller lays an ellipse on top.
        star.triangle(tip, towards(angle + fifth / 2) * layer.notch, towards(angle - fifth / 2) * layer.notch,
                      layer.colour, layer.alpha * alpha);
        star.capsule({}, layer.ridge_foot, tip, layer.ridge_tip, layer.ridge, layer.alpha * alpha);
    }
}

}  // namespace

void draw_thing(const PixelBuffer& target, const Prop& prop, const stage::ParadeSnowflake& flake, float scale) {
    if (!(flake.size > 0.05f)) return;
    // The frame gets no angle: the arms add prop.angle themselves, so that the glints can circle
    // at a pace of their own.
    const PartFrame place(target, Vec2{prop.x, prop.y} * scale, flake.size * scale, 1);
    const float alpha = std::min(prop.alpha, 1.0f);
    const float pulse = 1 + 0.08f * std::sin(1.8f * prop.phase);
    place.glow({}, 24 * pulse, {0.68f, 0.88f, 1}, 0.34f * alpha, 0.32f);
    place.glow({}, 13 * pulse, {0.92f, 0.98f, 1}, 0.48f * alpha, 0.28f);
    for (int k = 0; k < 6; ++k) {
        const float angle = prop.angle + pi / 3 * static_cast<float>(k);
        const Vec2 tip = towards(angle) * (13.5f * pulse);
        // A wide pale line under a narrow white one gives the arm a soft edge.
        place.line({}, tip, 1.65f, {0.84f, 0.95f, 1}, 0.92f * alpha);
        place.line({}, tip, 0.75f, white, 0.96f * alpha);
        for (const float branch : {-0.78f, 0.78f}) {
            // Twigs leave at 58% of the arm, about 45 degrees to either side. Their root moves
            // with the pulse, their length does not.
            place.line(tip * 0.58f, tip * 0.58f + towards(angle + branch) * 4.6f, 1.15f, {0.88f, 0.97f, 1},
                       0.88f * alpha);
        }
    }
    place.sparkle({}, 16.5f * pulse, 0.95f * alpha, prop.angle);
    place.sparkle({}, 10.5f * pulse, 0.82f * alpha, prop.angle + pi / 4);
    for (int j = 0; j < 3; ++j) {
        const auto n = static_cast<float>(j);
        // 1.9 apart in phase, so the three do not flash together.
        const float glint = wave(2.3f * prop.phase + 1.9f * n);
        place.sparkle(towards(0.9f * prop.phase + n * two_pi / 3) * 14.5f, 3.2f + 2.5f * glint,
                      (0.4f + 0.55f * glint) * alpha, n - 1.4f * prop.angle);
    }
    place.disc({}, 2.4f, white, 0.95f * alpha);
}

void draw_thing(const PixelBuffer& target, const Prop& prop, const stage::TowerStar& thing, float scale) {
    const float time = thing.age;
    const float excitement = clamp_to(thing.excitement, 0, 1);
    const float tilt = 0.14f * std::sin(1.9f * time);
    const float pulse = 1 + 0.07f * std::sin(3.8f * time);
    const float alpha = std::min(prop.alpha, 1.0f);
    const PartFrame star = prop_frame(target, prop, scale).upright({0, 2.2f * std::sin(3.1f * time)});
    const float point = 11.2f * pulse;
    const float notch = 5.2f * pulse;
    star.glow({}, 14 * pulse, {1, 0.82f, 0.22f}, 0.26f * alpha, 0.3f);
    star.glow({}, 8.5f * pulse, {1, 0.94f, 0.52f}, 0.4f * alpha, 0.25f);
    // The dark layer comes first and reaches farther, 12.4 against 11.2 at the tips and 6.1
    // against 5.2 at the notches when pulse is 1. What sticks out is the outline.
    draw_star_layer(star,
                    {point + 1.2f,
                     notch + 0.9f,
                     2.2f,
                     1.6f,
                     {0.78f, 0.44f, 0.08f},
                     {{0.98f, 0.72f, 0.14f}, {0.76f, 0.42f, 0.08f}},
                     0.92f},
                    tilt, alpha);
    draw_star_layer(star, {point, notch, 2.6f, 1.15f, {1, 0.86f, 0.24f}, {{1, 0.94f, 0.48f}, {0.96f, 0.72f, 0.16f}}, 1},
                    tilt, alpha);
    star.ellipse({}, 4.8f, 4.4f, {{1, 0.97f, 0.68f}, {0.96f, 0.74f, 0.18f}}, alpha, tilt);
    // The gloss takes no tilt and stays at the upper left while the star rocks.
    star.disc({-1.8f, -2}, 1.45f, {1, 1, 0.96f}, 0.9f * alpha);
    for (int j = 0; j < 3; ++j) {
        const auto n = static_cast<float>(j);
        const Vec2 way = towards(1.8f * time + n * two_pi / 3);
        const float glint = wave(4.2f * time + 2.1f * n);
        // Sparkles circle on an oval, 12.5 by 10 at rest and 15 by 12 at full excitement.
        // Excitement leaves their speed alone, so a change of mood does not make them jump along
        // the path.
        star.sparkle({(12.5f + 2.5f * excitement) * way.x, (10 + 2 * excitement) * way.y},
                     2.4f + 1.9f * glint + 1.4f * excitement, (0.45f + 0.5f * glint) * alpha, 2.2f * time + n);
    }
}
