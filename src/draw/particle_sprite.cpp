/*
 * Paints leaves, petals and blossoms from formulas, and places ready pictures of them on a target.
 * Baking maps every texel to a place in units of the particle's size, and an outline function
 * there decides colour and coverage. Drawing evaluates no formula: it works out which sprite is
 * meant, how a step on the screen moves through its texels, and hands that over as a job. Both
 * sides must agree on the scale, the middle of the sprite and the way variant and shape pick a
 * picture.
 */
#include "draw/particle_sprite.h"

#include "base/num.h"
#include "draw/blend.h"
#include "draw/sprites.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace {

// On the 80 px sprite the middle is 40 texels from the edge, or 1.38 units, which leaves room for
// the reach of 1.34 in draw_particle_sprite. A larger value here would cut that margin.
constexpr float texels_per_unit = 29.0f;

struct Palette {
    Rgb light;  // or the base of a petal
    Rgb middle;
    Rgb dark;  // or its tip
};

// The number of rows is part of the sprite numbering: seven rows of five leaves fill 0..34, and
// draw_particle_sprite has 35 fixed as the first petal.
constexpr std::array<Palette, 7> leaf_palettes{{
    {{0.62f, 0.25f, 0.22f}, {0.55f, 0.21f, 0.19f}, {0.42f, 0.15f, 0.14f}},
    {{0.76f, 0.41f, 0.19f}, {0.69f, 0.35f, 0.16f}, {0.54f, 0.25f, 0.12f}},
    {{0.79f, 0.61f, 0.27f}, {0.72f, 0.54f, 0.22f}, {0.58f, 0.42f, 0.17f}},
    {{0.64f, 0.58f, 0.27f}, {0.58f, 0.52f, 0.23f}, {0.46f, 0.41f, 0.18f}},
    {{0.58f, 0.40f, 0.25f}, {0.52f, 0.34f, 0.21f}, {0.40f, 0.26f, 0.16f}},
    {{0.68f, 0.31f, 0.18f}, {0.60f, 0.26f, 0.15f}, {0.46f, 0.19f, 0.12f}},
    {{0.74f, 0.62f, 0.38f}, {0.66f, 0.54f, 0.32f}, {0.52f, 0.41f, 0.24f}},
}};

// Variants that share a sprite must share a palette. That holds because sprites repeat after 8
// variants and these rows after 4, which divides 8.
constexpr std::array<Palette, 4> petal_palettes{{
    {{0.96f, 0.84f, 0.88f}, {0.98f, 0.92f, 0.94f}, {1.00f, 0.98f, 0.99f}},
    {{0.95f, 0.78f, 0.84f}, {0.97f, 0.86f, 0.90f}, {0.99f, 0.94f, 0.96f}},
    {{0.95f, 0.85f, 0.87f}, {0.99f, 0.94f, 0.95f}, {1.00f, 0.99f, 0.99f}},
    {{0.93f, 0.74f, 0.81f}, {0.97f, 0.84f, 0.89f}, {0.99f, 0.92f, 0.95f}},
}};

// Sprites 0..34: five leaves in seven palettes; 35..42: petals and blossoms.
size_t leaf_row(uint8_t variant) {
    return variant % leaf_palettes.size();
}

size_t leaf_column(uint8_t variant, uint8_t shape) {
    // The entry for shape 2 only fills the gap, since petal_shape is handled before this is asked.
    // Shapes from 6 on mix in the row: shape 7 with variant 9 is in row 2, so (7 + 2) % 5 gives
    // column 4.
    constexpr std::array<size_t, 6> columns{0, 1, 0, 2, 3, 4};
    return shape < columns.size() ? columns[shape] : (shape + leaf_row(variant)) % 5;
}

float unit(float x) {
    return clamp_to(x, 0.0f, 1.0f);
}

// How much of a texel lies inside an edge that is `inside` away.
float cover(float inside) {
    // The edge itself gives 0.5; half a texel further in gives 1 and half a texel out gives 0.
    return unit(inside * texels_per_unit + 0.5f);
}

// 1 on a line, fading out to both sides.
float near(float distance, float width) {
    return unit(1.0f - std::fabs(distance) / width);
}

Rgb darker(Rgb colour, float r, float g, float b) {
    return {std::max(colour.r - r, 0.0f), std::max(colour.g - g, 0.0f), std::max(colour.b - b, 0.0f)};
}

// `across` and `along` the long axis, in units of the particle's size.
Ink petal(const Palette& palette, float across, float along) {
    // Runs from 0 at along = -0.78 to 1 at 0.88. The clamp keeps the bases of the powers below
    // from going negative, which would give NaN.
    const float way = unit((along + 0.78f) / 1.66f);
    // The second term is a straight wedge that keeps the base pointed. Below -0.78 it turns
    // negative, so nothing is covered there.
    const float half =
        std::min(0.66f * std::pow(way, 0.52f) * std::pow(1.0f - way * way * way * way, 0.45f), 0.7f * (along + 0.78f));
    // The notch in the tip: on the axis the petal ends at 0.70, further to the sides close to
    // 0.88.
    const float tip = 0.88f - 0.18f * std::exp(-20.0f * across * across);
    const float weight = cover(std::min(half - std::fabs(across), tip - along));
    if (weight <= 0.0f) return {};

    // Both halves of the ramp meet in `middle` at 0.48, so the colour has no step there.
    Rgb colour = way < 0.48f ? mix(palette.light, palette.middle, way / 0.48f)
                             : mix(palette.middle, palette.dark, (way - 0.48f) / 0.52f);
    const float base = unit(1.0f - way / 0.38f);
    const float flush = 0.12f * base * base;
    const float rim = 0.03f * unit((way - 0.8f) / 0.2f);
    const float vein = 0.045f * near(across, 0.05f) * unit(1.0f - way);
    colour = darker(colour, 0.35f * flush + 0.3f * rim + 0.5f * vein, 1.15f * flush + rim + 1.2f * vein,
                    0.75f * flush + 0.7f * rim + 0.9f * vein);
    return {colour, weight};
}

Ink blossom(const Palette& palette, float across, float along) {
    constexpr float sector = two_pi / 5.0f;
    const float distance = std::hypot(across, along);
    // Folds the full circle onto one petal, with angle 0 on its axis. At 90 degrees, turned is
    // 126, floor takes off one sector of 72, and 126 - 72 - 36 leaves 18. Floor rather than
    // truncation makes this hold for negative angles too.
    const float turned = std::atan2(along, across) + 0.5f * sector;
    const float angle = turned - std::floor(turned / sector) * sector - 0.5f * sector;
    const float side = std::min(std::fabs(angle) / 0.62f, 1.0f);
    // Between petals the length falls to 0.28, and the last factor dents the middle of the outer
    // edge by 17 percent. It stays above zero, so the division for `way` is sound.
    const float length =
        (std::pow(1.0f - side * side, 0.55f) * 0.72f + 0.28f) * (1.0f - 0.17f * std::exp(-42.0f * angle * angle));
    const float weight = cover(std::min(length, 1.1f) - distance);
    if (weight <= 0.0f) return {};

    const float way = unit(distance / length);
    Rgb colour = way < 0.45f ? mix(palette.light, palette.middle, way / 0.45f)
                             : mix(palette.middle, palette.dark, (way - 0.45f) / 0.55f);
    if (distance > 0.16f) {
        // Darkens the flanks, so that neighbouring petals stand apart.
        const float edge = unit((std::fabs(angle) - 0.44f) / 0.18f);
        colour = darker(colour, 0.08f * edge, 0.088f * edge, 0.072f * edge);
    }
    if (distance < 0.27f) {
        colour = mix(colour, {0.96f, 0.84f, 0.58f}, 0.58f * std::pow(1.0f - distance / 0.27f, 1.3f));
        // The product of a ring at radius 0.175 and a narrow band about the axis leaves one dot on
        // each petal. The band is measured as arc length, angle times distance.
        const float stamen = near(distance - 0.175f, 0.075f) * near(angle * distance, 0.045f);
        colour = mix(colour, {0.92f, 0.62f, 0.34f}, std::min(1.6f * stamen, 1.0f));
    }
    return {colour, weight};
}

struct LeafPoint {
    // Positive inside. The outlines measure it sideways, or along the ray in `maple`, not to the
    // nearest point of the edge.
    float inside = -1;  // distance to the edge
    float vein = 0;     // 0..1
};

// Side veins that leave the middle one at a slant.
float side_veins(float across, float along, float count) {
    // Taking off a share of |across| moves a vein towards the tip as it runs outwards. With count
    // 4 the veins are 0.25 units apart and fade out 0.04 units from their middle.
    const float place = (along - 0.7f * std::fabs(across)) * count;
    return near(place - std::floor(place) - 0.5f, 0.16f);
}

// The way from the leaf's base to its tip.
float leaf_way(float along) {
    // Clamped to 0..1, which the outlines need for their fractional powers.
    return unit((along + 0.56f) / 1.54f);
}

LeafPoint maple(float across, float along) {
    struct Lobe {
        float angle;
        float half;
        float length;
    };
    constexpr std::array<Lobe, 5> lobes{{{0.0f, 0.42f, 0.86f},
                                         {-0.86f, 0.38f, 0.76f},
                                         {0.86f, 0.38f, 0.76f},
                                         {-1.72f, 0.34f, 0.52f},
                                         {1.72f, 0.34f, 0.52f}}};
    const float distance = std::hypot(across, along);
    // The arguments are swapped on purpose: 0 points along the leaf to its tip, and lobes with
    // opposite angles mirror each other.
    const float angle = std::atan2(across, along);
    LeafPoint point;
    float reach = 0;
    for (const Lobe& lobe : lobes) {
        const float off = angle - lobe.angle;
        const float side = std::min(std::fabs(off) / lobe.half, 1.0f);
        reach = std::max(reach, lobe.length * std::pow(1.0f - std::pow(side, 1.55f), 0.68f));
        // The sine is also near zero straight behind a lobe, so without the limit of 1 radian its
        // vein would go on through the opposite side.
        if (std::fabs(off) < 1.0f) point.vein = std::max(point.vein, near(std::sin(off) * distance, 0.035f));
    }
    // The teeth fade where `reach` is below a third, so the notches between lobes and the base
    // stay smooth.
    const float teeth = 0.035f * std::cos(11.0f * angle) * unit(reach * 3.0f);
    point.inside = 0.32f + reach + teeth - distance;
    return point;
}

LeafPoint serrated(float across, float along) {
    const float way = leaf_way(along);
    // Shifted into 0..1, because a negative wave would make the power below NaN. The teeth cut the
    // smooth outline down to 0.56 of its width at most.
    const float wave = 0.5f * std::sin(7.0f * pi * way - 0.75f) + 0.5f;
    const float half = 0.62f * std::pow(way, 0.55f) * std::pow(1.0f - way * way * way, 0.46f) *
                       (0.56f + 0.44f * std::pow(wave, 0.85f));
    return {half - std::fabs(across), std::max(near(across, 0.035f), 0.7f * side_veins(across, along, 4.5f))};
}

LeafPoint oak(float across, float along) {
    const float way = leaf_way(along);
    // Swings between 0.58 and 1, which makes the rounded bays.
    const float lobes = 0.79f + 0.21f * std::cos(11.0f * pi * way + 0.6f);
    const float half = 1.52f * 0.68f * std::pow(way, 0.46f) * std::pow(1.0f - way, 0.68f) * lobes;
    return {half - std::fabs(across), std::max(near(across, 0.035f), 0.6f * side_veins(across, along, 3.6f))};
}

LeafPoint oval(float across, float along) {
    const float way = leaf_way(along);
    const float half = 1.16f * std::pow(way * (1.0f - way), 0.54f) * (1.0f - 0.14f * way);
    return {half - std::fabs(across), std::max(near(across, 0.035f), 0.45f * side_veins(across, along, 4.0f))};
}

LeafPoint slim(float across, float along) {
    const float way = leaf_way(along);
    // The leaf bends sideways by up to 0.085 at half its length. Edge and vein are both measured
    // from this bent line, so they stay together.
    const float off_middle = across - 0.085f * std::sin(pi * way);
    const float half = 0.348f * std::pow(way, 0.42f) * std::pow(1.0f - way, 0.7f);
    return {half - std::fabs(off_middle), near(off_middle, 0.035f)};
}

Ink stem(float across, float along) {
    const float off_middle = across - 0.06f * std::sin((along + 0.5f) * 3.4f);
    // The smallest of three distances: to the sides, to the lower end at -1.16 and to the upper
    // end at -0.28. The upper end reaches past the blade's base at -0.56, so no gap opens between
    // them.
    const float inside = std::min({0.035f - std::fabs(off_middle), along + 1.16f, -0.28f - along});
    return {{0.42f, 0.29f, 0.17f}, cover(inside)};
}

Ink leaf(const Palette& palette, size_t column, float across, float along) {
    // The order is that of the columns from leaf_column and so of the sprite numbers.
    constexpr std::array outlines{maple, serrated, oak, oval, slim};
    if (std::hypot(across, along) > 1.65f) return {};
    const LeafPoint point = outlines[column](across, along);
    const float weight = cover(point.inside);
    // The stem shows only where the blade covers nothing, so it looks as if it lay behind.
    if (weight <= 0.0f) return stem(across, along);

    // Lightest near the middle vein at along = -0.35, darker towards the sides and the tip.
    const float depth = std::min(1.0f, 0.45f * std::fabs(along + 0.35f) + 1.45f * std::fabs(across));
    const Rgb body = depth < 0.5f ? mix(palette.light, palette.middle, depth * 2.0f)
                                  : mix(palette.middle, palette.dark, depth * 2.0f - 1.0f);
    // Picks a vein that stands out: the first palette has a luma of about 0.31 and gets light
    // veins, the third about 0.56 and gets dark ones.
    const float luma = 0.299f * palette.middle.r + 0.587f * palette.middle.g + 0.114f * palette.middle.b;
    const Rgb vein = luma < 0.48f ? Rgb{0.78f, 0.66f, 0.44f} : Rgb{0.46f, 0.34f, 0.18f};
    return {mix(body, vein, 0.52f * point.vein), weight};
}

}  // namespace

void bake_particle_sprite(const PixelBuffer& target, uint8_t variant, uint8_t shape) {
    const Vec2 middle{0.5f * static_cast<float>(target.width), 0.5f * static_cast<float>(target.height)};
    const Palette& petals = petal_palettes[variant % petal_palettes.size()];
    const Palette& leaves = leaf_palettes[leaf_row(variant)];
    paint(target, {0, 0, target.width, target.height}, [&](Vec2 point) {
        const Vec2 place = (point - middle) * (1.0f / texels_per_unit);
        if (shape != petal_shape) return leaf(leaves, leaf_column(variant, shape), place.x, place.y);
        return variant % 8 < 4 ? petal(petals, place.x, place.y) : blossom(petals, place.x, place.y);
    });
}

void draw_particle_sprite(const PixelBuffer& target, Vec2 centre, float size, float angle, float flutter,
                          uint8_t variant, uint8_t shape, float alpha) {
    if (!(size > 0.2f) || !(alpha > 0.01f) || !std::isfinite(angle) || !std::isfinite(flutter)) return;
    const bool is_petal = shape == petal_shape;
    const float reach = (is_petal ? 1.24f : 1.34f) * size;
    const float facing = std::cos(flutter);
    // The floor keeps a particle seen from its edge visible and prevents a division by zero in
    // `across`.
    const float squash = std::max(std::fabs(facing), is_petal ? 0.16f : 0.14f);
    const float cosine = std::cos(angle);
    const float sine = std::sin(angle);
    // Half the bounding box of a turned ellipse whose half axes are reach along the leaf and reach
    // * squash across it.
    const float half_w = reach * std::hypot(sine * squash, cosine);
    const float half_h = reach * std::hypot(cosine * squash, sine);
    const PixelBox box = pixel_box(target, centre.x - half_w, centre.y - half_h, centre.x + half_w, centre.y + half_h);
    if (box.empty()) return;
    mark_dirty_rect(target, box);

    // Texels of a step to the right: across the leaf (u) and along it (v).
    const float along = texels_per_unit / size;
    // Foreshortening packs more texels into a pixel: size 14.5 with squash 0.5 steps 2 texels
    // along and 4 across.
    const float across = along / squash;
    const Vec2 first{static_cast<float>(box.x0) + 0.5f - centre.x, static_cast<float>(box.y0) + 0.5f - centre.y};
    // Fixed point with 16 bits of fraction.
    const auto fixed = [](float texels) { return to_whole<int32_t>(std::round(texels * 65536.0f)); };
    SpriteSampleJob job;
    // Must number the pictures as bake_particle_sprite draws them: shape 5 with variant 9 is
    // column 4 in row 2, sprite 14, and a petal of variant 9 is sprite 36.
    job.sprite = static_cast<int>(is_petal ? 35u + variant % 8u : leaf_column(variant, shape) + 5 * leaf_row(variant));
    job.box = box;
    // The place in the sprite of the box's first pixel centre; the steps below lead on from there.
    // Index 39.5 stands for the middle, as texel centres lie half a texel past their index.
    job.u = fixed(39.5f + across * (cosine * first.y - sine * first.x));
    job.v = fixed(39.5f + along * (cosine * first.x + sine * first.y));
    job.u_column = fixed(-across * sine);
    job.v_column = fixed(along * cosine);
    job.u_row = fixed(across * cosine);
    job.v_row = fixed(along * sine);
    job.alpha = to_whole<int>(std::min(alpha, 1.0f) * 256.0f + 0.5f);
    // Leaves are darker on their back, petals rosier.
    job.shade = facing >= 0.0f ? 256 : is_petal ? 216 : 170;
    // Red loses less than the other channels on a petal's back, which gives the rosy tint.
    job.red_shade = facing < 0.0f && is_petal ? 248 : job.shade;
    // Halvings of the sprite that suit the mean texel step. Size 29 seen from the front steps 1
    // texel and stays at level 0, size 6.5 steps about 4.5 and comes to about level 2.
    job.level = to_whole<int>(std::log2(std::max(std::sqrt(along * across) / 1.1f, 1.0f)));
    draw_cached_sprite(target, job);
}
