/*
 * Draws small round figures by handing a shape, or for the heart a test of each point, to shared
 * fill code. The drawing functions first turn down shapes that are too faint or too small, with
 * comparisons written so that NaN fails them too.
 */
#include "draw/discs.h"

#include "base/num.h"
#include "draw/blend.h"
#include "draw/shapes.h"

#include <algorithm>
#include <cmath>

namespace {

PixelBox box_around(const PixelBuffer& target, Vec2 centre, float reach) {
    return pixel_box(target, centre.x - reach, centre.y - reach, centre.x + reach, centre.y + reach);
}

// The part of a soft disc's radius where its coverage is above 0.003.
float visible_part(float alpha) {
    if (alpha <= 0.005f) return 1.0f;
    // Alpha 0.01 gives 0.725 of the radius, alpha 0.9 nearly all of it.
    return clamp_to(1.0f - 0.00275f / alpha, 0.0f, 1.0f);
}

}  // namespace

void fill_soft_disc(const PixelBuffer& target, Vec2 centre, float radius, Rgb colour, float alpha) {
    if (!(alpha > 0.003f) || !(radius > 0.4f)) return;
    const float reach = radius * visible_part(alpha);
    if (!(reach > 0.0f)) return;
    fill_shape(target, SoftDisc{centre, radius, reach, alpha}, colour);
}

void fill_disc(const PixelBuffer& target, Vec2 centre, float radius, Rgb colour, float alpha) {
    if (!(alpha > 0.003f) || !(radius > 0.0f)) return;
    fill_shape(target, SolidDisc{centre, radius, alpha}, colour);
}

void draw_sparkle(const PixelBuffer& target, Vec2 centre, float radius, float alpha, float angle) {
    if (!(alpha > 0.003f) || !(radius > 0.25f)) return;
    constexpr ShadeColors icy_to_white{{0.88f, 0.95f, 1.0f}, {1.0f, 1.0f, 1.0f}};
    // The floors keep tiny sparkles from thinning away: radius 1 would give an arm width of 0.24
    // and gets 0.7.
    const Sparkle sparkle{.centre = centre,
                          .cosine = std::cos(angle),
                          .sine = std::sin(angle),
                          .reach = 1.4f * radius,
                          .arm_width = std::max(0.24f * radius, 0.7f),
                          .core = std::max(0.44f * radius, 0.5f),
                          .alpha = alpha};
    fill_shape(target, sparkle, icy_to_white);
}

void draw_heart(const PixelBuffer& target, Vec2 centre, float size, float alpha) {
    if (!(alpha > 0.003f) || !(size > 0.25f)) return;
    constexpr Rgb pink{1.0f, 0.36f, 0.56f};
    paint(target, box_around(target, centre, 1.3f * size), [&](Vec2 point) {
        const float x = (point.x - centre.x) / size;
        // Screen y grows downward, the heart's formula wants it upward.
        const float y = (centre.y - point.y) / size;
        const float round = x * x + y * y - 0.65f;
        // The last term widens the upper half into lobes and narrows the lower half to a point: at
        // x 0.5, y 0.8 is inside and y -0.8 outside.
        const bool inside = round * round * round - x * x * y * y * y <= 0.0f;
        return Ink{pink, inside ? alpha : 0.0f};
    });
}
