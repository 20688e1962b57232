/*
 * Paints the fox's tail as one band of fur along a line of nine points from root to tip.
 * draw_fox_tail takes that line from the freely swaying shape or, once wrap passes 0.01, from a
 * similar shape turned towards a curve and held off the floor. Both shapes get their directions
 * from segment_angle and are worked out in unit px; the points are scaled just before the fill.
 * fill_tail then looks up the width in the fur table and gets its paint from fur_colour.
 */
#include "base/num.h"
#include "base/vectors.h"
#include "renderer/companions/fills.h"
#include "renderer/fox_and_visitors/fox_parts.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace {

constexpr size_t segments = 8;
using TailLine = std::array<Vec2, segments + 1>;  // from the root to the tip

constexpr std::array<float, segments> free_lengths{3.6f, 4.4f, 4.7f, 4.8f, 4.6f, 4.3f, 3.8f, 3.4f};
constexpr std::array<float, segments> laid_lengths{3.5f, 4.2f, 4.4f, 4.5f, 4.3f, 4.0f, 3.6f, 3.2f};

float middle_of(size_t segment) {
    return (static_cast<float>(segment) + 0.5f) / static_cast<float>(segments);
}

float segment_angle(const FoxTail& tail, size_t segment) {
    const float t = middle_of(segment);
    // The sway weighs 0.33 in the first segment and 1.05 in the last. Each segment runs 0.48 rad
    // behind the one before, so the last lags by 3.36 rad and swings roughly against the first.
    return tail.angle - tail.curl * t +
           tail.sway * (0.28f + 0.82f * t) * std::sin(tail.phase - 0.48f * static_cast<float>(segment));
}

// y runs down, so a positive angle lifts the tail.
Vec2 step_back(const FoxTail& tail, float angle, float length) {
    return Vec2{-std::cos(angle) * tail.facing, -std::sin(angle)} * length;
}

TailLine free_line(const FoxTail& tail) {
    // A tail without curl is arched by up to 0.14 rad; the arch fades as the curl nears 0.45
    // either way, so a curl of 0.225 leaves 0.07.
    const float arch = 0.14f * (1.0f - std::min(1.0f, std::fabs(tail.curl) / 0.45f));
    TailLine line{tail.root};
    for (size_t i = 0; i < segments; ++i) {
        const float angle = segment_angle(tail, i) + arch * std::sin(1.25f * pi * middle_of(i) - 0.25f);
        line[i + 1] = line[i] + step_back(tail, angle, free_lengths[i]);
    }
    return line;
}

// Half its width, roughly: so far it stays off the floor.
float rough_half_width(float t) {
    // The sine can come out a hair below zero at t = 1, and pow of a negative base with a
    // fractional exponent is NaN, hence the max.
    return 5.7f * std::pow(std::max(std::sin(pi * t), 0.0f), 0.66f) + 2.1f * (1.0f - t);
}

// Seen from the root, `ahead` of it where the fox faces.
struct Polar {
    float angle = 0;
    float distance = 0;
};

Polar polar(const FoxTail& tail, Vec2 point) {
    const Vec2 away{(point.x - tail.root.x) * tail.facing, point.y - tail.root.y};
    return {std::atan2(away.y, away.x), length_of(away)};
}

// Turns every point of the free tail about the root to its place on the curve.
TailLine laid_line(const FoxTail& tail, float thickness) {
    TailLine line{tail.root};
    for (size_t i = 0; i < segments; ++i) {
        // Each step starts from the point already held off the floor, so a lifted joint carries
        // the rest along.
        const Vec2 next = line[i] + step_back(tail, segment_angle(tail, i), laid_lengths[i]);
        line[i + 1] = above(next, tail.floor_y - 0.45f * rough_half_width(middle_of(i)) * tail.thickness);
    }
    for (size_t i = 1; i <= segments; ++i) {
        const float t = static_cast<float>(i) / static_cast<float>(segments);
        // The quadratic curve at t. Angle and distance from the root are mixed below instead of
        // the points, since a straight mix could pull the tail through its own root.
        const Vec2 goal = mix(mix(tail.root, tail.control, t), mix(tail.control, tail.end, t), t);
        Polar from = polar(tail, line[i]);
        // A free tail that points up and back has an angle such as -2.6. As 3.68 it reaches a goal
        // of 0.5 by way of 2.09, behind and below the root; from -2.6 the halfway angle would be
        // -1.05, above and ahead.
        if (from.angle < -0.35f) from.angle += two_pi;  // goes round below
        const Polar to = polar(tail, goal);
        const float angle = from.angle + (to.angle - from.angle) * tail.wrap;
        const float distance = from.distance + (to.distance - from.distance) * tail.wrap;
        line[i] = above(tail.root + Vec2{std::cos(angle) * tail.facing, std::sin(angle)} * distance,
                        tail.floor_y - 0.42f * rough_half_width(t) * thickness);
    }
    return line;
}

float wave_up(float angle) {
    return std::pow(std::max(std::sin(angle), 0.0f), 1.35f);
}

// What the fur is like at each place along the tail; px at thickness 1.
struct FurSlice {
    float half_width = 0;
    float upper_tuft = 0;
    float lower_tuft = 0;
};

constexpr size_t slices = 96;

const std::array<FurSlice, slices + 1>& fur_slices() {
    // Built on the first call and shared afterwards, which spares the powers for each pixel. The
    // half width is 2.75 at the root, about 6.92 halfway and 0.49 at the tip; both tufts fade to
    // nothing at the ends.
    static const std::array<FurSlice, slices + 1> table = [] {
        std::array<FurSlice, slices + 1> made;
        for (size_t i = 0; i <= slices; ++i) {
            const float s = static_cast<float>(i) / static_cast<float>(slices);
            const float bulge = std::pow(std::max(std::sin(pi * s), 0.0f), 0.66f);
            const float tuft = 0.85f * clamp_to(4.2f * s * (1.0f - s), 0.0f, 1.0f);
            made[i] = {0.65f * (1.0f - 0.25f * s) + 5.7f * (1.0f - 0.14f * s) * bulge + 2.1f * (1.0f - s),
                       tuft * wave_up(3.6f * pi * (s - 0.11f)), tuft * wave_up(4.2f * pi * s)};
        }
        return made;
    }();
    return table;
}

FurSlice fur_at(float way) {
    const float place = clamp_to(way, 0.0f, 1.0f) * static_cast<float>(slices);
    // At way 1 place is 96; i stays at 95 and t becomes 1, so i + 1 is still within the table.
    const size_t i = std::min(to_whole<size_t>(place), slices - 1);
    const float t = place - static_cast<float>(i);
    const FurSlice& a = fur_slices()[i];
    const FurSlice& b = fur_slices()[i + 1];
    return {a.half_width + (b.half_width - a.half_width) * t, a.upper_tuft + (b.upper_tuft - a.upper_tuft) * t,
            a.lower_tuft + (b.lower_tuft - a.lower_tuft) * t};
}

// `side` -1 lower edge .. 1 upper edge, `depth` 0 top .. 1 bottom.
Rgb fur_colour(float s, float side, float depth) {
    const float g = clamp_to((s - 0.26f) / 0.48f, 0.0f, 1.0f);
    Rgb light = mix(Rgb{0.92f, 0.43f, 0.14f}, Rgb{0.85f, 0.36f, 0.11f}, g);
    Rgb shade = mix(Rgb{0.65f, 0.22f, 0.06f}, Rgb{0.55f, 0.17f, 0.05f}, g);

    const float band = clamp_to((s - 0.22f) / 0.18f, 0.0f, 1.0f) * clamp_to((0.76f - s) / 0.16f, 0.0f, 1.0f);
    if (band > 0.01f) {  // dark strands in the middle
        const float strands = 0.5f + 0.5f * std::cos(1.1f * std::sin(5.2f * s) + 6.8f * side);
        const float drift = 0.55f + 0.45f * std::sin(4.2f * s + 1.8f * side);
        const float much =
            band * (drift * strands * 0.42f + 0.14f) * clamp_to(1.0f + 0.28f * side, 0.45f, 1.0f) * 0.46f;
        // At most (0.42 + 0.14) * 0.46, about 0.26, so the strands tint the fur without replacing
        // it.
        light = mix(light, {0.42f, 0.15f, 0.05f}, much);
        shade = mix(shade, {0.28f, 0.10f, 0.04f}, much);
    }

    // The wavy edge lies between 0.718 and 0.792, so no white is lost by skipping everything up to
    // 0.71.
    if (s > 0.71f) {
        const float edge = 0.755f + 0.025f * std::cos(7.5f * side) + 0.012f * std::sin(13.0f * side);
        const float white = smoothstep((s - edge) / 0.05f);
        light = mix(light, {0.99f, 0.99f, 1.0f}, white);
        shade = mix(shade, {0.83f, 0.86f, 0.92f}, white);
    }
    return mix(light, shade, depth);
}

// `line` in px of the target.
void fill_tail(const PixelBuffer& target, const TailLine& line, float facing, float thickness, float scale) {
    const float size = std::max(thickness, 0.5f) * scale;
    Band band;
    for (const Vec2 point : line) band.add(point, 7.7f * size);  // wide enough for every tuft
    band.measure();
    paint_band(target, band, [&](const BandPlace& place) {
        if (place.outside >= 0.5f) return Ink{};
        const FurSlice fur = fur_at(place.way);
        const float above = place.aside * -facing;
        // Goes gradually from the lower tuft to the upper one around the centre line, so the
        // outline has no jump there.
        const float upper = 0.5f + 0.5f * clamp_to(above / std::max(0.55f * fur.half_width * size, 1.0f), -1.0f, 1.0f);
        const float tuft = fur.lower_tuft + (fur.upper_tuft - fur.lower_tuft) * upper;
        const float radius = std::max((fur.half_width + tuft) * size, 0.45f * scale);
        // Softens the edge over one px: with a radius of 5, the fur is full up to 4.55 from the
        // centre line and gone at 5.55.
        const float coverage = clamp_to(radius + 0.55f - (place.outside + place.half_width), 0.0f, 1.0f);
        if (coverage <= 0.003f) return Ink{};
        const float width = std::max(radius, 1.0f);
        return Ink{fur_colour(place.way, clamp_to(above / width, -1.0f, 1.0f),
                              clamp_to(0.5f + 0.5f * place.below / width, 0.0f, 1.0f)),
                   0.99f * coverage};
    });
}

}  // namespace

void draw_fox_tail(const UnitBrush& brush, const FoxTail& tail) {
    const bool laid = tail.wrap > 0.01f;
    // A laid tail gets up to 14 % thinner: thickness 1 at wrap 1 becomes 0.86.
    const float thickness = laid ? std::max(tail.thickness, 0.5f) * (1.0f - 0.14f * tail.wrap) : tail.thickness;
    TailLine line = laid ? laid_line(tail, thickness) : free_line(tail);
    for (Vec2& point : line) point = point * brush.scale;
    fill_tail(brush.target, line, tail.facing, thickness, brush.scale);
}
