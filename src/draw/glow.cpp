/*
 * Fills a round glow made of a halo and a core, whose shares follow from hardness, and ends it
 * where it gets too faint to see.
 */
#include "draw/glow.h"

#include "base/num.h"
#include "draw/shapes.h"

#include <algorithm>
#include <cmath>

void draw_glow(const PixelBuffer& target, Vec2 centre, float radius, Rgb colour, float alpha, float hardness) {
    if (!(alpha > 0.003f) || !(radius > 0.3f)) return;
    const float hard = clamp_to(hardness, 0.0f, 1.0f);
    const float halo = 1.0f - hard;
    const float core = 1.6f * hard;
    // Beyond this part of the squared radius it adds less than 0.003.
    const float visible = 1.0f - std::min(1.0f, std::sqrt(0.003f / ((halo + core) * alpha)));
    if (!(visible > 0.0f)) return;
    // visible is a part of the squared radius, hence the root: hardness 0 and alpha 0.3 give 0.9,
    // a reach of 0.95 radius.
    const float reach = radius * std::sqrt(visible);
    fill_shape(target, Glow{centre, radius, reach, halo * alpha, core * alpha}, colour);
}
