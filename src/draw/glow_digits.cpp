#include "draw/glow_digits.h"

#include "base/num.h"
#include "draw/blend.h"
#include "draw/digit_shapes.h"
#include "draw/glow.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace {

float distance2(Vec2 point, const DigitLine& line) {
    const Vec2 way = line.to - line.from;
    const Vec2 place = point - line.from;
    const float length2 = std::max(way.x * way.x + way.y * way.y, 0.0001f);
    const Vec2 off = place - way * clamp_to((place.x * way.x + place.y * way.y) / length2, 0.0f, 1.0f);
    return off.x * off.x + off.y * off.y;
}

// `upper` laid over `lower`, as one ink.
Ink over(Ink upper, Ink lower) {
    const float rest = lower.weight * (1.0f - upper.weight);
    const float weight = upper.weight + rest;
    return weight > 0.0f ? Ink{mix(upper.colour, lower.colour, rest / weight), weight} : Ink{};
}

}  // namespace

void draw_glow_digit(const PixelBuffer& target, char digit, Vec2 place, float sx, float sy, float stroke, float alpha) {
    if (!target.drawable() || !(alpha > 0.003f)) return;
    draw_glow(target, place, 1.95f * sy, {1.0f, 0.72f, 0.2f}, 0.2f * alpha, 0.3f);

    std::vector<DigitLine> lines;
    Rect around{place.x, place.y, place.x, place.y};
    for (const DigitLine& line : digit_lines(digit)) {
        const auto placed = [&](Vec2 point) { return place + Vec2{point.x * sx, point.y * sy}; };
        lines.push_back({placed(line.from), placed(line.to)});
        for (const Vec2 end : {lines.back().from, lines.back().to}) {
            around = {std::min(around.x0, end.x), std::min(around.y0, end.y), std::max(around.x1, end.x),
                      std::max(around.y1, end.y)};
        }
    }

    const float halo_radius = 2.55f * stroke;
    const float pad = halo_radius + 2.0f;
    const PixelBox box = pixel_box(target, around.x0 - pad, around.y0 - pad, around.x1 + pad, around.y1 + pad);
    paint(target, box, [&](Vec2 point) {
        float nearest = 1e18f;
        for (const DigitLine& line : lines) nearest = std::min(nearest, distance2(point, line));
        if (!(nearest < halo_radius * halo_radius)) return Ink{};
        const float distance = std::sqrt(nearest);
        const float fade = 1.0f - distance / std::max(halo_radius, 1.0f);
        const Ink halo{{1.0f, 0.74f, 0.22f}, clamp_to(fade * fade * fade * 0.62f * alpha, 0.0f, 1.0f)};
        const float core = clamp_to(0.36f * stroke - distance + 0.5f, 0.0f, 1.0f);
        return over({{1.0f, 0.97f, 0.86f}, std::min(core * 0.94f * alpha, 1.0f)}, halo);
    });
}

void draw_countdown_number(const PixelBuffer& target, uint8_t number, float progress, Vec2 place, float size,
                           float scale) {
    const float way = clamp_to(progress, 0.0f, 1.0f);
    const float rest = 1.0f - way;
    const float alpha = std::pow(rest, 1.35f) * std::min(way / 0.08f, 1.0f);
    if (!(alpha > 0.005f)) return;
    // Pops from 0.78 to 1.3 of its size.
    const float pop = (1.0f - rest * rest) * 0.52f + 0.78f;
    const float sy = size * pop * scale;
    const float sx = 0.56f * sy;
    const float stroke = std::max(0.16f * size * pop * scale, 2.5f * scale);
    const Vec2 centre = place * scale;
    const auto digit = [](int value) { return static_cast<char>('0' + value % 10); };
    if (number < 10) {
        draw_glow_digit(target, digit(number), centre, sx, sy, stroke, alpha);
        return;
    }
    const Vec2 aside{1.25f * sx, 0.0f};
    draw_glow_digit(target, digit(number / 10), centre - aside, sx, sy, stroke, alpha);
    draw_glow_digit(target, digit(number), centre + aside, sx, sy, stroke, alpha);
}
