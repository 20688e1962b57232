/*
 * Builds small pictures from discs, lines, triangles and ellipses. draw_item_icon packs target,
 * centre, size and alpha into an IconPen and picks a painter by `kind`; the painter works in icon
 * units, which the pen turns into pixels. Within a painter the order of calls is the stacking
 * order, so outlines and bodies come before what lies on them.
 */
#include "draw/item_icon.h"

#include "base/num.h"
#include "draw/digit_shapes.h"
#include "draw/discs.h"
#include "draw/lines.h"
#include "draw/shaded.h"

#include <array>
#include <cmath>

namespace {

// Zero degrees points right and, as y grows downwards, 90 points down; -90 is the top.
Vec2 on_circle(float radius, float degrees) {
    const float angle = degrees * pi / 180.0f;
    return {radius * std::cos(angle), radius * std::sin(angle)};
}

// Places and lengths are in units of the icon's size, from its middle.
struct IconPen {
    // A reference, so a pen must not outlive the buffer; copies of a pen draw into the same one.
    const PixelBuffer& target;
    Vec2 centre;
    float size;
    float alpha;

    // For places only; radii and widths are multiplied by `size` without the centre. At size 2
    // around (50, 50), the place (-3.2, -2.5) becomes (43.6, 45).
    Vec2 at(Vec2 place) const { return centre + place * size; }

    void disc(Vec2 place, float radius, Rgb colour) const {
        fill_disc(target, at(place), radius * size, colour, alpha);
    }
    void line(Vec2 from, Vec2 to, float width, Rgb colour) const {
        draw_line(target, at(from), at(to), width * size, colour, alpha);
    }
    void triangle(Vec2 a, Vec2 b, Vec2 c, Rgb colour) const {
        fill_triangle(target, at(a), at(b), at(c), colour, alpha);
    }
    void ellipse(Vec2 place, float rx, float ry, const ShadeColors& colours) const {
        fill_shaded_ellipse(target, at(place), rx * size, ry * size, 0.0f, colours, alpha);
    }
};

void draw_question(const IconPen& pen) {
    constexpr Rgb colour{0.36f, 0.48f, 0.92f};
    Vec2 previous{-3.2f, -2.5f};
    // Each stroke begins where the last one ended, so the calls must follow the path of the pen.
    const auto go_to = [&](Vec2 next) {
        pen.line(previous, next, 1.9f, colour);
        previous = next;
    };
    // The hook runs over the top in steps of 27 degrees, from 207 to 423, which is 63 degrees at
    // the lower right. From there the next stroke leads back to the middle.
    for (int i = 0; i < 9; ++i) {
        go_to(Vec2{0.0f, -3.0f} + on_circle(3.4f, 207.0f + 27.0f * static_cast<float>(i)));
    }
    go_to({0.0f, 1.6f});
    pen.disc({0.0f, 4.6f}, 1.3f, colour);
}

void draw_exclamation(const IconPen& pen) {
    constexpr Rgb colour{0.96f, 0.4f, 0.22f};
    pen.line({0.0f, -5.5f}, {0.0f, 1.2f}, 2.4f, colour);
    pen.disc({0.0f, 4.6f}, 1.4f, colour);
}

void draw_heart_icon(const IconPen& pen) {
    // draw_heart is given pixels, not icon units, so the size is multiplied in here.
    draw_heart(pen.target, pen.centre, 5.6f * pen.size, pen.alpha);
}

void draw_fish(const IconPen& pen) {
    pen.ellipse({1.0f, 0.0f}, 5.2f, 3.0f, {{0.62f, 0.82f, 0.98f}, {0.3f, 0.52f, 0.8f}});
    // The tail's point at -3.6 lies inside the body, whose left end is at 1 - 5.2 = -4.2, so no
    // gap shows.
    pen.triangle({-3.6f, 0.0f}, {-7.0f, -3.2f}, {-7.0f, 3.2f}, {0.36f, 0.58f, 0.86f});
    pen.disc({3.6f, -0.6f}, 0.8f, {0.06f, 0.08f, 0.12f});
}

void draw_snowflake(const IconPen& pen) {
    // Three lines through the middle, 60 degrees apart, make six arms; 0.2 radians tilts them off
    // the axes.
    for (int i = 0; i < 3; ++i) {
        const float angle = 0.2f + static_cast<float>(i) * pi / 3.0f;
        const Vec2 arm{5.0f * std::cos(angle), 5.0f * std::sin(angle)};
        pen.line(arm * -1.0f, arm, 1.4f, {0.4f, 0.66f, 0.96f});
    }
    pen.disc({}, 1.4f, {0.56f, 0.78f, 1.0f});
}

void draw_star(const IconPen& pen) {
    for (int i = 0; i < 5; ++i) {
        const float degrees = 72.0f * static_cast<float>(i) - 90.0f;
        // Neighbouring points share an inner corner: those at -90 and -18 degrees meet at -54. The
        // triangles leave a pentagon open with corners at 2.5, which the disc of 2.6 fills.
        pen.triangle(on_circle(6.0f, degrees), on_circle(2.5f, degrees - 36.0f), on_circle(2.5f, degrees + 36.0f),
                     {1.0f, 0.8f, 0.2f});
    }
    pen.disc({}, 2.6f, {1.0f, 0.84f, 0.28f});
}

void draw_note(const IconPen& pen) {
    constexpr Rgb colour{0.22f, 0.52f, 0.98f};
    pen.disc({-2.5f, 3.0f}, 2.5f, colour);
    // The stem stands at the head's right edge: -2.5 + 2.5 = 0.
    pen.line({0.0f, 3.0f}, {0.0f, -5.0f}, 1.6f, colour);
    pen.line({0.0f, -5.0f}, {4.5f, -3.5f}, 1.8f, colour);
}

void draw_carrot_icon(const IconPen& pen) {
    constexpr Rgb leaf{0.26f, 0.7f, 0.3f};
    pen.triangle({-2.6f, -3.0f}, {2.6f, -3.0f}, {0.0f, 6.0f}, {0.98f, 0.52f, 0.12f});
    pen.line({0.0f, -3.0f}, {-2.5f, -6.5f}, 1.4f, leaf);
    pen.line({0.0f, -3.0f}, {2.5f, -6.5f}, 1.4f, leaf);
}

void draw_bone(const IconPen& pen) {
    constexpr std::array knobs{Vec2{-4.6f, -1.4f}, Vec2{-4.6f, 1.4f}, Vec2{4.6f, -1.4f}, Vec2{4.6f, 1.4f}};
    constexpr Rgb rim{0.62f, 0.47f, 0.3f};  // it is nearly as white as the thought that it lies in
    // The whole rim goes down before any pale part; otherwise the knobs' outlines would cut across
    // the shaft. It shows 0.8 units all round: 2.4 - 1.6 at the shaft, 2.7 - 1.9 at the knobs.
    pen.line({-4.0f, 0.0f}, {4.0f, 0.0f}, 4.8f, rim);
    for (const Vec2 knob : knobs) pen.disc(knob, 2.7f, rim);
    fill_shaded_capsule(pen.target, pen.at({-4.0f, 0.0f}), 1.6f * pen.size, pen.at({4.0f, 0.0f}), 1.6f * pen.size,
                        {{0.99f, 0.97f, 0.92f}, {0.86f, 0.82f, 0.74f}}, pen.alpha);
    for (const Vec2 knob : knobs) pen.disc(knob, 1.9f, {0.97f, 0.95f, 0.9f});
}

void draw_acorn(const IconPen& pen) {
    pen.ellipse({0.0f, 1.6f}, 3.8f, 4.4f, {{0.86f, 0.56f, 0.26f}, {0.62f, 0.36f, 0.14f}});
    // Drawn after the nut to cover its top: the nut begins at -2.8 and the cap reaches down to
    // 0.2.
    pen.ellipse({0.0f, -2.2f}, 4.6f, 2.4f, {{0.52f, 0.34f, 0.18f}, {0.36f, 0.22f, 0.1f}});
    pen.line({0.0f, -4.4f}, {1.0f, -6.4f}, 1.2f, {0.36f, 0.22f, 0.1f});
}

void draw_flower(const IconPen& pen) {
    for (int i = 0; i < 5; ++i) {
        pen.disc(on_circle(3.2f, 72.0f * static_cast<float>(i)), 2.4f, {0.98f, 0.52f, 0.68f});
    }
    pen.disc({}, 1.9f, {1.0f, 0.82f, 0.22f});
}

void draw_flame(const IconPen& pen) {
    constexpr Rgb colour{0.98f, 0.42f, 0.12f};
    pen.triangle({-4.0f, 3.0f}, {4.0f, 3.0f}, {0.6f, -7.0f}, colour);
    // Its radius equals half the triangle's base, which rounds off the flame's foot.
    pen.disc({0.0f, 2.6f}, 4.0f, colour);
    pen.disc({0.0f, 3.0f}, 2.4f, {1.0f, 0.82f, 0.24f});
}

// "1-2-3" with one digit in front.
void draw_counting(const IconPen& pen, uint8_t chosen) {
    for (int digit = 1; digit <= 3; ++digit) {
        // A `chosen` outside 1 to 3 leaves all three digits plain.
        const bool bold = digit == chosen;
        const Vec2 half = bold ? Vec2{2.6f, 4.4f} : Vec2{2.1f, 3.7f};
        const Vec2 middle{10.2f * static_cast<float>(digit - 2), 0.0f};
        const Rgb colour = bold ? Rgb{0.96f, 0.42f, 0.16f} : Rgb{0.28f, 0.42f, 0.78f};
        for (const DigitLine& line : digit_lines(static_cast<char>('0' + digit))) {
            pen.line(middle + Vec2{line.from.x * half.x, line.from.y * half.y},
                     middle + Vec2{line.to.x * half.x, line.to.y * half.y}, bold ? 1.75f : 1.35f, colour);
        }
    }
    // The pen is constant, so the dashes get a copy with less alpha. They are centred on 5.1,
    // halfway between digits 10.2 apart.
    IconPen faint = pen;
    faint.alpha *= 0.85f;
    faint.line({-6.5f, 0.0f}, {-3.7f, 0.0f}, 1.3f, {0.42f, 0.54f, 0.82f});
    faint.line({3.7f, 0.0f}, {6.5f, 0.0f}, 1.3f, {0.42f, 0.54f, 0.82f});
}

}  // namespace

void draw_item_icon(const PixelBuffer& target, Vec2 centre, uint8_t kind, uint8_t variant, float alpha, float size) {
    // The position in this table is the `kind`, so a new painter in the middle would shift the
    // pictures after it.
    constexpr std::array painters{draw_question,  draw_exclamation, draw_heart_icon, draw_fish,
                                  draw_snowflake, draw_star,        draw_note,       draw_carrot_icon,
                                  draw_bone,      draw_acorn,       draw_flower,     draw_flame};
    const IconPen pen{target, centre, size, alpha};
    if (kind < painters.size())
        painters[kind](pen);
    else if (kind == painters.size())
        draw_counting(pen, variant);
}
