/*
 * Paints the small things that go with a pet's idle moments, either worn or held by it, lying near
 * it, or bursting out for a short time. The three functions at the end are the way in; each
 * returns at once when the pet lacks the prop or effect it needs, and otherwise hands its numbers
 * to one of the painters above. The fields a and b of a prop mean something else for each kind, so
 * the painter decides how they are read. Nothing is kept between calls: movement comes from the
 * pet's clock, the effect's elapsed time and the prop's own values.
 */
#include "base/num.h"
#include "base/vectors.h"
#include "renderer/companions/companion_things.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace {

constexpr Rgb water{0.78f, 0.94f, 1.0f};

void draw_puff_burst(const UnitBrush& brush, const BeatEffect& effect) {
    struct Puff {
        Vec2 place;
        float radius;
    };
    constexpr std::array<Puff, 4> puffs{
        {{{0, 0}, 7.2f}, {{6.5f, -3.5f}, 5.8f}, {{11, 2.5f}, 5.2f}, {{16.5f, -1}, 4.5f}}};
    // The floor of 0.05 avoids a division by zero for an effect without length. The clamp also
    // keeps 1 - way from going negative, for which pow with a fractional exponent gives NaN.
    const float way = clamp_to(effect.elapsed / std::max(effect.length, 0.05f), 0.0f, 1.0f);
    const float fade = std::pow(1.0f - way, 0.65f);
    const Vec2 start{effect.x, effect.y};
    for (const Puff& puff : puffs) {
        // The spacing between the puffs doubles on the way, from 0.6 to 1.2 of the listed places,
        // so the cloud stretches: the last puff goes from 13.9 to 51.8 px ahead.
        const float ahead = 28.0f * way + 4.0f + puff.place.x * (0.6f + 0.6f * way);
        brush.glow(start + Vec2{ahead * effect.facing, puff.place.y - 4.0f * way}, puff.radius * (0.75f + 1.15f * way),
                   {0.96f, 0.98f, 1.0f}, 0.9f * fade, 0.45f);
    }
    // The spark runs in front of the puffs, from 8 to 66 px ahead. It rises a little first and
    // ends 8 px lower than it began.
    brush.sparkle(start + Vec2{(58.0f * way + 8.0f) * effect.facing, 8.0f * way - 6.0f * std::sin(pi * way)}, 4.4f,
                  0.98f * fade, 14.0f * effect.elapsed);
}

void draw_blossom(const UnitBrush& brush, Vec2 centre, float clock) {
    for (int i = 0; i < 5; ++i) {
        // The petals stand a fifth of a turn apart. The same angle places a petal and turns its
        // ellipse, so the long side points outward while the flower slowly spins.
        const float angle = 0.15f * clock + two_pi * static_cast<float>(i) / 5.0f;
        brush.ellipse(centre + turned({1.75f, 0}, angle), 1.55f, 1.15f, angle,
                      {{1.0f, 0.78f, 0.88f}, {0.95f, 0.56f, 0.74f}}, 0.96f);
    }
    brush.disc(centre, 1.05f, {1.0f, 0.9f, 0.56f}, 0.99f);
    brush.disc(centre - Vec2{0.3f, 0.3f}, 0.45f, {1.0f, 1.0f, 0.96f}, 0.88f);
}

void draw_fallen_leaf(const UnitBrush& brush, const BeatProp& leaf) {
    // Written as a negated test so that a NaN alpha is skipped too.
    if (!(leaf.alpha > 0.02f)) return;
    // Here a and b are the place on the ground itself, not an offset from the pet.
    const Vec2 place{leaf.a, leaf.b};
    // The shadow is given no alpha, so it is dropped once the leaf is faint instead of fading with
    // it.
    if (leaf.alpha > 0.2f) brush.ground_shadow(place, 9.5f);
    const Vec2 centre = place - Vec2{0, 3.6f};
    const auto at = [&](float x, float y) { return centre + turned({x, y}, leaf.angle); };
    brush.line(at(-6.4f, 1.4f), at(0.6f, 0), 1.15f, {0.48f, 0.26f, 0.12f}, 0.95f * leaf.alpha);
    brush.ellipse(at(1, -2.8f), 4, 2, leaf.angle - 0.65f, {{0.98f, 0.62f, 0.2f}, {0.82f, 0.3f, 0.1f}},
                  0.96f * leaf.alpha);
    brush.ellipse(at(1, 2.8f), 4, 2, leaf.angle + 0.65f, {{0.92f, 0.4f, 0.14f}, {0.72f, 0.2f, 0.08f}},
                  0.96f * leaf.alpha);
    // The middle blade goes over the inner edges of the two side lobes, and the vein over all
    // three.
    brush.ellipse(at(2.8f, 0), 5.4f, 2.6f, leaf.angle, {{0.96f, 0.48f, 0.14f}, {0.76f, 0.24f, 0.08f}},
                  0.98f * leaf.alpha);
    brush.line(at(-0.6f, 0), at(6.2f, 0), 0.75f, {1.0f, 0.8f, 0.44f}, 0.74f * leaf.alpha);
}

// The splash runs from 0 to 1 and shows nothing at either end. At 0.5 alpha is 0.39, the streaks
// reach 16 px to both sides, and the drops are 10 px out, 12 and 10.5 px above the ground.
void draw_splash(const UnitBrush& brush, const Pet& pet, float splash, float ground_y) {
    const float way = std::min(splash, 1.0f);
    const float alpha = 0.78f * (1.0f - way);
    if (way <= 0 || alpha <= 0.04f) return;
    const float spread = 16.0f * way + 8.0f;
    // The inner ends of the streaks start 2 px above the ground and sink to it as the splash
    // spreads.
    const float edge = ground_y - 2.0f * (1.0f - way);
    const float arc = std::sin(pi * way);
    brush.line({pet.x - spread, ground_y}, {pet.x - 0.55f * spread, edge}, 1.1f, water, alpha);
    brush.line({pet.x + 0.55f * spread, edge}, {pet.x + spread, ground_y}, 1.1f, water, alpha);
    const float reach = (8.0f * way + 6.0f) * pet.facing;
    brush.disc({pet.x - reach, ground_y - 8.0f * arc - 4.0f}, 1.2f, {0.82f, 0.96f, 1.0f}, alpha);
    brush.disc({pet.x + reach, ground_y - 7.0f * arc - 3.5f}, 1.1f, {0.82f, 0.96f, 1.0f}, alpha);
}

void draw_umbrella(const UnitBrush& brush, const Pet& pet, float tilt, float feet_y) {
    struct Layer {
        Vec2 place;
        float rx;
        float ry;
        ShadeColors colours;
        float alpha;
    };
    constexpr std::array<Layer, 3> canopy{{
        {{0, 1.2f}, 16.8f, 5.2f, {{0.16f, 0.5f, 0.26f}, {0.1f, 0.34f, 0.18f}}, 0.96f},
        {{0, -0.5f}, 15.8f, 5.3f, {{0.34f, 0.8f, 0.42f}, {0.18f, 0.56f, 0.28f}}, 0.99f},
        {{1.5f, -2.6f}, 9.8f, 3.4f, {{0.44f, 0.86f, 0.48f}, {0.24f, 0.66f, 0.34f}}, 0.94f},
    }};
    const float f = pet.facing;
    const float height = companion_profile(pet.species).head_height;
    const Vec2 hand{pet.x + 8.2f * f, feet_y - 0.46f * height};
    // Tilt moves the top and turns the canopy together. With tilt 1 the top is 6.2 px ahead of the
    // pet and the canopy is turned by 0.14 rad; facing mirrors both.
    const Vec2 top{pet.x + (4.2f + 2.0f * tilt) * f, feet_y - height - 21.0f};
    const float angle = 0.14f * tilt * f;
    const auto at = [&](float x, float y) { return top + turned({x * f, y}, angle); };

    // The stick is painted before the canopy, which covers its upper end.
    brush.capsule(hand, 1.2f, top, 1, {{0.56f, 0.36f, 0.18f}, {0.36f, 0.2f, 0.09f}}, 0.98f);
    brush.capsule(hand, 1.15f, hand + Vec2{-2.0f * f, 1.6f}, 0.9f, {{0.48f, 0.28f, 0.14f}, {0.32f, 0.18f, 0.08f}},
                  0.96f);
    // The wide end of this point lies under the canopy painted next, so only its tip sticks out
    // behind.
    brush.triangle(at(-10.5f, -2.2f), at(-10.5f, 2.2f), at(-20.5f, 2.6f), {0.2f, 0.6f, 0.31f}, 0.96f);
    for (const Layer& layer : canopy) {
        brush.ellipse(top + Vec2{layer.place.x * f, layer.place.y}, layer.rx, layer.ry, angle, layer.colours,
                      layer.alpha);
    }
    for (const Vec2 end : {Vec2{-14, 1.6f}, Vec2{-7, 2.2f}, Vec2{6, 2.2f}, Vec2{13, 1.2f}}) {
        brush.line(at(0, -1.8f), at(end.x, end.y), 0.75f, {0.64f, 0.94f, 0.6f}, 0.65f);
    }
    brush.disc(at(11.5f, 2.4f), 1.1f, water, 0.9f);
    brush.disc(at(-10, 2), 0.95f, water, 0.86f);
}

}  // namespace

void draw_puddle(const UnitBrush& brush, const Pet& pet, float ground_y) {
    // The puddle keeps one alpha as long as b is above zero, so it remains after b passes 1 and
    // the splash has gone.
    if (!pet.beat_prop || pet.beat_prop->kind != BeatPropKind::Umbrella || !(pet.beat_prop->b > 0)) return;
    brush.ellipse({pet.x, ground_y + 0.3f}, 18.5f, 3.6f, 0, {{0.58f, 0.84f, 1.0f}, {0.34f, 0.62f, 0.88f}}, 0.55f);
}

void draw_beat_effect(const UnitBrush& brush, const Pet& pet, float feet_y) {
    // Play, alone or in a group, suppresses the effect.
    if (!pet.beat_effect || pet.play || pet.in_group_play) return;
    if (pet.beat_effect->kind == BeatEffectKind::PuffBurst) {
        draw_puff_burst(brush, *pet.beat_effect);
        return;
    }
    // For this kind x is an offset from the head, whereas a puff burst reads x and y as the place
    // where it starts.
    const Vec2 place = pet_head_anchor(pet, feet_y) + Vec2{pet.beat_effect->x, -1.5f};
    brush.glow(place, 4.4f, {1, 1, 1}, 0.92f, 0.5f);
    brush.sparkle(place, 4.5f, 0.96f, 0.6f * pet.anim_clock);
}

void draw_beat_prop(const UnitBrush& brush, const Pet& pet, float feet_y, float ground_y) {
    if (!pet.beat_prop) return;
    const BeatProp& prop = *pet.beat_prop;
    switch (prop.kind) {
        case BeatPropKind::Blossom:
            draw_blossom(brush, pet_head_anchor(pet, feet_y) + Vec2{prop.a, -1.6f}, pet.anim_clock);
            break;
        case BeatPropKind::Leaf:
            draw_fallen_leaf(brush, prop);
            break;
        case BeatPropKind::Umbrella:
            // The splash goes first, so the umbrella covers it where they overlap.
            draw_splash(brush, pet, prop.b, ground_y);
            draw_umbrella(brush, pet, prop.a, feet_y);
            break;
    }
}
