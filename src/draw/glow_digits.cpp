/*
 * Draws glowing digits and, from them, a countdown number that swells while it fades.
 * draw_countdown_number turns progress into alpha and size and places one or two digits;
 * draw_glow_digit lays a broad golden glow first and then the digit's lines over it as a single
 * shape.
 */
#include "draw/glow_digits.h"

#include "base/num.h"
#include "draw/digit_shapes.h"
#include "draw/glow.h"
#include "draw/shapes.h"

#include <algorithm>
#include <cmath>
#include <vector>

void draw_glow_digit(const PixelBuffer& target, char digit, Vec2 place, float sx, float sy, float stroke, float alpha) {
    if (!target.drawable() || !(alpha > 0.003f)) return;
    draw_glow(target, place, 1.95f * sy, {1.0f, 0.72f, 0.2f}, 0.2f * alpha, 0.3f);

    std::vector<GlowLine> lines;
    for (const DigitLine& line : digit_lines(digit)) {
        lines.push_back(
            {place + Vec2{line.from.x * sx, line.from.y * sy}, place + Vec2{line.to.x * sx, line.to.y * sy}});
    }
    constexpr ShadeColors white_to_gold{{1.0f, 0.97f, 0.86f}, {1.0f, 0.74f, 0.22f}};
    fill_shape(target, GlowLines{lines, 0.36f * stroke, 2.55f * stroke, std::min(alpha, 1.0f)}, white_to_gold);
}

void draw_countdown_number(const PixelBuffer& target, uint8_t number, float progress, Vec2 place, float size,
                           float scale) {
    const float way = clamp_to(progress, 0.0f, 1.0f);
    const float rest = 1.0f - way;
    // Fades in over the first 0.08 and then out, so nothing is drawn at 0 or 1. Halfway alpha is
    // 0.39 and the pop below 1.17.
    const float alpha = std::pow(rest, 1.35f) * std::min(way / 0.08f, 1.0f);
    if (!(alpha > 0.005f)) return;
    // Pops from 0.78 to 1.3 of its size.
    const float pop = (1.0f - rest * rest) * 0.52f + 0.78f;
    const float sy = size * pop * scale;
    const float sx = 0.56f * sy;
    const float stroke = std::max(0.16f * size * pop * scale, 2.5f * scale);
    const Vec2 centre = place * scale;
    // The remainder keeps this within 0 to 9, so a number of 100 or more shows its last two
    // digits, 123 as 23.
    const auto digit = [](int value) { return static_cast<char>('0' + value % 10); };
    if (number < 10) {
        draw_glow_digit(target, digit(number), centre, sx, sy, stroke, alpha);
        return;
    }
    const Vec2 aside{1.25f * sx, 0.0f};
    draw_glow_digit(target, digit(number / 10), centre - aside, sx, sy, stroke, alpha);
    draw_glow_digit(target, digit(number), centre + aside, sx, sy, stroke, alpha);
}
