/*
 * Paints an icicle row by row, straight into the pixels. draw_hanging_icicle checks the sizes,
 * derives an Icicle measured in pixels and walks the rows of its clipped box. For each row near
 * the ice, fill_row asks row_at for the width, the sideways bend and the light, then gets each
 * pixel's ink from ice_ink. The drop comes last because it lies over the finished tip. Nothing is
 * kept between calls, so equal arguments give the same shape.
 */
#include "draw/hanging_icicle.h"

#include "base/num.h"
#include "draw/discs.h"

#include <algorithm>
#include <cmath>

namespace {

float unit(float x) {
    return clamp_to(x, 0.0f, 1.0f);
}

struct Icicle {
    Vec2 root;
    float length = 0;
    float half = 0;  // of the thickness
    float tip_radius = 0;
    float cap_radius = 0;  // how far the root rounds upwards
    float wobble = 0;      // phases, so that no two sizes look alike
    float ripple = 0;
};

// What a row of pixels has in common.
struct IcicleRow {
    float half_width = 0;
    float bend = 0;
    IceLight light;
};

// `depth` is below the root.
IcicleRow row_at(const Icicle& icicle, float depth) {
    if (depth < 0.0f) {
        // Rows above the root form half an ellipse that closes at cap_radius. The minimum keeps
        // the root's argument from going negative in the soft row beyond it.
        const float rise = std::min(-depth / icicle.cap_radius, 1.0f);
        return {.half_width = 1.16f * icicle.half * std::sqrt(1.0f - rise * rise), .light = {.frost = 0.72f}};
    }
    // Runs from 0 at the root to 1 at the tip and stays there for the rows that round off the end.
    const float way = std::min(depth / std::max(icicle.length, 1.0f), 1.0f);
    const float bulge = unit(1.0f - way / 0.22f);
    const float width = icicle.half * (1.0f + 0.18f * bulge * bulge);
    // Full width at the root, none at the tip; the square root keeps the lower part blunt. At way
    // 0.75 it is 0.46 * 0.5 + 0.54 * 0.25 = 0.365.
    const float taper = 0.46f * std::sqrt(1.0f - way) + 0.54f * (1.0f - way);
    const float wave =
        1.0f + 0.1f * std::sin(13.5f * way + icicle.wobble) + 0.05f * std::sin(24.0f * way + icicle.ripple);
    // The cosine of the first wave's phase is highest where that wave swells fastest, so the light
    // follows the bumps.
    const float shine = 0.5f * std::cos(13.5f * way + icicle.wobble) + 0.5f;
    // The tip radius stops the taper from thinning the row to nothing. The bend is zero at way 0
    // and 1, which keeps the tip below the root, where draw_tip_drop expects it.
    return {.half_width = std::max(width * wave * taper, icicle.tip_radius),
            .bend = std::sin(7.2f * way + icicle.wobble) * 0.08f * icicle.half * way * (1.0f - way),
            .light = {.frost = 0.72f * unit(1.0f - way / 0.18f),
                      .sheen = (1.0f - 0.65f * way) * 0.12f * shine * shine,
                      .gloss = 0.11f * shine * (1.0f - way)}};
}

void fill_row(uint32_t* pixels, const PixelBox& box, const Icicle& icicle, float depth) {
    const IcicleRow row = row_at(icicle, depth);
    const float middle = icicle.root.x + row.bend;
    const float reach = std::max(row.half_width, 0.5f) + 1.0f;
    const auto left = static_cast<float>(box.x0);
    const auto right = static_cast<float>(box.x1);
    // Clamped to the box before the conversion, so that the loop can't write outside the row.
    const int first = to_whole<int>(clamp_to(std::floor(middle - reach), left, right));
    const int end = to_whole<int>(clamp_to(std::ceil(middle + reach) + 1.0f, left, right));
    for (int x = first; x < end; ++x) {
        const float dx = static_cast<float>(x) + 0.5f - middle;
        float outside = std::fabs(dx) - row.half_width;
        // Below its length the icicle ends in a circle of tip_radius; the larger distance counts,
        // so both flank and circle limit the ice.
        if (depth > icicle.length) {
            outside = std::max(outside, std::hypot(dx, depth - icicle.length) - icicle.tip_radius);
        }
        // A soft edge one pixel wide: 0.28 px outside the outline gives a cover of 0.5, and 0.78
        // px gives none.
        const float cover = unit(0.78f - outside);
        if (cover <= 0.005f) continue;
        const Ink ink = ice_ink(row.light, clamp_to(dx / std::max(row.half_width, 0.5f), -1.0f, 1.0f));
        if (ink.weight * cover > 0.003f) blend(pixels[x], ink.colour, ink.weight * cover);
    }
}

// Some long icicles hold a drop.
void draw_tip_drop(const PixelBuffer& target, const Icicle& icicle, float scale) {
    const float length = icicle.length / scale;
    // Length and phases come from unscaled sizes, so the same icicle keeps or lacks its drop at
    // every display scale.
    if (length < 9.0f || !(std::sin(3.1f * icicle.wobble + 1.7f * icicle.ripple) > 0.2f)) return;
    const float size = (0.85f + 0.25f * std::min(length / 28.0f, 1.0f)) * scale;
    const Vec2 drop = icicle.root + Vec2{0.0f, icicle.length + 0.25f * size};
    fill_soft_disc(target, drop, 1.1f * size, {0.56f, 0.84f, 0.98f}, 0.55f);
    fill_soft_disc(target, drop - Vec2{0.22f * size, 0.22f * size}, std::max(0.55f * size, 0.5f * scale),
                   {0.96f, 0.99f, 1.0f}, 0.9f);
}

}  // namespace

Ink ice_ink(const IceLight& light, float across) {
    // The band is centred at -0.5 and fades out 0.38 to either side; at -0.31 it is 0.5, and
    // squared 0.25.
    const float bright = unit(1.0f - std::fabs((across + 0.5f) / 0.38f));
    const float highlight = bright * bright;
    const float dark = unit((across - 0.52f) / 0.44f);
    const float right_shade = dark * dark;
    const float edge = 1.0f - unit(1.0f - 1.15f * std::fabs(across - 0.1f));
    const float glint = unit(0.55f - 0.45f * across) * light.sheen;
    const float rim = unit((std::fabs(across) - 0.68f) / 0.32f);

    const float red = 0.3f + 0.28f * edge + 0.18f * light.frost;
    const float green = 0.56f + 0.24f * edge + 0.12f * light.frost;
    const float blue = 0.85f + 0.12f * edge + 0.05f * light.frost;
    // The highlight pulls each channel towards near white instead of adding to it: a red of 0.3
    // under full highlight becomes 0.3 + 0.92 * 0.67 = 0.92.
    const Rgb colour{
        unit(red + 0.92f * highlight * (0.97f - red) + 0.11f * right_shade + light.gloss + glint),
        unit(green + 0.92f * highlight * (0.99f - green) + 0.09f * right_shade + light.gloss + glint),
        unit(blue + 0.88f * highlight * (1.0f - blue) + 0.05f * right_shade + 0.5f * (glint + light.gloss))};
    const Rgb rimmed{colour.r + 0.42f * rim * (0.3f - colour.r), colour.g + 0.3f * rim * (0.56f - colour.g),
                     colour.b + 0.14f * rim * (0.86f - colour.b)};
    const float alpha = 0.58f + 0.26f * highlight + 0.12f * right_shade + 0.08f * light.frost + 0.1f * rim;
    return {rimmed, clamp_to(alpha, 0.0f, 0.92f)};
}

void draw_hanging_icicle(const PixelBuffer& target, Vec2 root, float length, float thickness, float scale) {
    // Written as negated comparisons so that NaN is turned away too; an infinite scale would pass
    // them and has its own test.
    if (!(length > 0.5f) || !(thickness > 0.4f) || !(scale > 0.01f) || !std::isfinite(scale)) return;
    const float half = 0.5f * thickness;
    // A row's half width reaches at most 1.18 * 1.15 = 1.36 halves, plus a slight bend, so 1.45
    // leaves room for the soft edge.
    const float margin = 1.45f * half + 2.5f * scale;
    const PixelBox box = pixel_box(target, root.x - margin, root.y - margin, root.x + margin, root.y + length + margin);
    if (box.empty()) return;
    mark_dirty_rect(target, box);

    // Phases must not depend on the display scale: 5 by 30 at scale 1 and 10 by 60 at scale 2 get
    // the same waves.
    const float unscaled_width = thickness / scale;
    const float unscaled_length = length / scale;
    const Icicle icicle{.root = root,
                        .length = length,
                        .half = half,
                        .tip_radius = std::min(0.42f * scale, 0.45f * half),
                        .cap_radius = std::max(0.42f * half, 0.6f * scale),
                        .wobble = 2.91f * unscaled_width + 1.37f * unscaled_length,
                        .ripple = 2.63f * unscaled_length - 1.73f * unscaled_width};
    for (int y = box.y0; y < box.y1; ++y) {
        const float depth = static_cast<float>(y) + 0.5f - root.y;
        if (depth < -icicle.cap_radius - 1.0f || depth > length + icicle.tip_radius + 1.0f) continue;
        fill_row(target.row(y), box, icicle, depth);
    }
    draw_tip_drop(target, icicle, scale);
}
