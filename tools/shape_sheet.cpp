// Every shape in a few sizes, magnified: shape_sheet FILE.ppm [scale] [ground as RRGGBB] [zoom].

#include "picture.h"

#include "base/num.h"
#include "draw/discs.h"
#include "draw/face_parts.h"
#include "draw/glow.h"
#include "draw/glow_digits.h"
#include "draw/hanging_icicle.h"
#include "draw/ice_hole.h"
#include "draw/item_icon.h"
#include "draw/lines.h"
#include "draw/outlines.h"
#include "draw/particle_sprite.h"
#include "draw/pixel_font.h"
#include "draw/shaded.h"
#include "draw/star_icon.h"

#include <cstdio>
#include <cstdlib>
#include <functional>

namespace {

// Draws a contact sheet of the drawing functions, so that their shapes can be compared side by
// side. Each entry of samples is a small function that paints one shape, with measures that depend
// on a size and a scale. The main function calls each of them for the sizes 0 to 7, every time on
// a small picture of its own, and copies these into one sheet, two samples to a row. The ground
// colour and the zoom come in only when the sheet is saved.
constexpr Rgb red{0.9f, 0.25f, 0.2f};
constexpr Rgb blue{0.3f, 0.55f, 0.95f};
constexpr ShadeColors fur{{0.98f, 0.72f, 0.42f}, {0.62f, 0.32f, 0.14f}};
constexpr EyeStyle eye{true,
                       {0.76f, 0.44f, 0.16f},
                       2.28f,
                       2.55f,
                       {0.13f, 0.15f, 0.22f},
                       1.32f,
                       {0.82f, 0.88f, 0.95f},
                       {0.11f, 0.13f, 0.2f}};

// Draws one shape around `place` at a size from 0 to 7.
using Sample = std::function<void(const PixelBuffer& target, Vec2 place, float size, float scale)>;

const std::vector<Sample> samples{
    [](auto& t, Vec2 p, float n, float s) { fill_soft_disc(t, p, (0.6f + n * 1.4f) * s, red, 1.0f); },
    [](auto& t, Vec2 p, float n, float s) { fill_disc(t, p, (0.4f + n * 1.4f) * s, red, 1.0f); },
    [](auto& t, Vec2 p, float n, float s) { draw_glow(t, p, (1.0f + n * 1.5f) * s, blue, 0.9f, n / 7.0f); },
    [](auto& t, Vec2 p, float n, float s) { draw_sparkle(t, p, (0.8f + n) * s, 1.0f, n * 0.3f); },
    [](auto& t, Vec2 p, float n, float s) { draw_heart(t, p, (1.0f + n) * s, 0.9f); },
    [](auto& t, Vec2 p, float n, float s) {
        // Half of the line, so that it stays centred on p and is 18 * scale long. The slope grows
        // by 0.45 rad per size, to 3.15 at size 7: about half a turn over the row.
        const Vec2 way = Vec2{std::cos(n * 0.45f), std::sin(n * 0.45f)} * (9.0f * s);
        draw_line(t, p - way, p + way, (0.4f + 0.6f * n) * s, red, 1.0f);
    },
    [](auto& t, Vec2 p, float n, float s) {
        const Vec2 way = Vec2{std::cos(n * 0.45f), std::sin(n * 0.45f)} * (9.0f * s);
        draw_tapered_capsule(t, p - way, p + way, 0.3f * s, (0.6f + 0.4f * n) * s, blue, 0.05f, 1.0f);
    },
    [](auto& t, Vec2 p, float n, float s) {
        // The turns 0, 2.4 and 4 rad are unevenly spaced, so the three sides differ in length, and
        // n * 0.3 turns the whole triangle from cell to cell.
        const auto corner = [&](float turn) {
            return p + Vec2{std::cos(n * 0.3f + turn), std::sin(n * 0.3f + turn)} * ((2.0f + n * 1.2f) * s);
        };
        fill_triangle(t, corner(0.0f), corner(2.4f), corner(4.0f), red, 0.9f);
    },
    [](auto& t, Vec2 p, float n, float s) {
        fill_rotated_round_rect(t, p, (1.0f + n) * s, (0.6f + n * 0.6f) * s, 0.4f * n * s, n * 0.35f, p, blue, 1.0f);
    },
    [](auto& t, Vec2 p, float n, float s) {
        stroke_ellipse(t, p, (1.0f + n * 1.3f) * s, (0.5f + n * 0.7f) * s, (0.5f + 0.2f * n) * s, blue, 1.0f);
    },
    [](auto& t, Vec2 p, float n, float s) {
        // Shorter than the 9 of the plain lines, since the thick end grows to 1 + 0.6 * 7 = 5.2: 6
        // + 5.2 = 11.2 still fits into the 14 up to the edge.
        const Vec2 way = Vec2{std::cos(n * 0.45f), std::sin(n * 0.45f)} * (6.0f * s);
        fill_shaded_capsule(t, p - way, (0.5f + 0.3f * n) * s, p + way, (1.0f + 0.6f * n) * s, fur, 1.0f);
    },
    [](auto& t, Vec2 p, float n, float s) {
        fill_shaded_ellipse(t, p, (1.0f + n * 1.3f) * s, (0.5f + n * 0.8f) * s, n * 0.35f, fur, 1.0f);
    },
    [](auto& t, Vec2 p, float n, float s) {
        fill_shaded_round_box(t, p, (1.0f + n * 1.2f) * s, (0.6f + n * 0.8f) * s, n * 0.5f * s, n * 0.2f, p, fur, 1.0f);
    },
    [](auto& t, Vec2 p, float n, float s) {
        // The corners go around the shape in order, and no two sides are parallel, so the shading
        // is seen on an irregular quad and not just on a box.
        const float a = (2.0f + n) * s;
        fill_shaded_quad(t,
                         {{{p.x - a, p.y - a},
                           {p.x + a, p.y - 0.6f * a},
                           {p.x + 0.7f * a, p.y + a},
                           {p.x - 0.8f * a, p.y + 0.5f * a}}},
                         fur, 1.0f);
    },
    [](auto& t, Vec2 p, float n, float s) {
        draw_carrot(t, p, (6.0f + 2.0f * n) * s, (4.0f + n) * s * 2.0f, n * 0.4f, s, 1.0f);
    },
    [](auto& t, Vec2 p, float n, float s) {
        // Sine and cosine are swapped compared with the lines above: the stick is upright at size
        // 0 and leans farther with each size, to 2.1 rad.
        const Vec2 way = Vec2{std::sin(n * 0.3f), std::cos(n * 0.3f)} * (9.0f * s);
        draw_wood_stick(t, p - way, (1.0f + 0.4f * n) * s, p + way, (1.0f + 0.3f * n) * s, s);
    },
    [](auto& t, Vec2 p, float n, float s) {
        const Vec2 way = Vec2{std::sin(n * 0.3f), std::cos(n * 0.3f)} * (9.0f * s);
        draw_candy_stick(t, p - way, p + way, (1.0f + 0.5f * n) * s, 2.2f, s);
    },
    [](auto& t, Vec2 p, float n, float s) {
        // Here n picks the type instead of the size: types 0 to 7, all equally large. The next
        // sample goes on with 8 to 15.
        draw_eye(t, p, eye, static_cast<EyeType>(to_whole<int>(n)), -1.0f, {0.5f, 0.0f}, 0.2f, 1.0f, 1.0f, 2.5f * s);
    },
    [](auto& t, Vec2 p, float n, float s) {
        // The argument after the type is -1 up to type 13 and 1 for the types 14 and 15, where n
        // is 6 or 7.
        draw_eye(t, p, eye, static_cast<EyeType>(8 + to_whole<int>(n)), n > 5 ? 1.0f : -1.0f, {0.5f, 0.0f}, 0.2f, 1.0f,
                 1.0f, 2.5f * s);
    },
    [](auto& t, Vec2 p, float n, float s) { draw_ground_shadow(t, p, 10.0f, s, n * 20.0f); },
    [](auto& t, Vec2 p, float n, float s) { draw_item_icon(t, p, static_cast<uint8_t>(n), 1, 1.0f, 1.4f * s); },
    [](auto& t, Vec2 p, float n, float s) {
        // Kinds 8 to 15. From 12 on they are drawn at 0.8 instead of 1.4.
        draw_item_icon(t, p, static_cast<uint8_t>(8.0f + n), 2, 1.0f, n < 4 ? 1.4f * s : 0.8f * s);
    },
    [](auto& t, Vec2 p, float n, float s) { draw_star_icon(t, p, (0.2f + n * 0.1f) * s, 1.0f); },
    [](auto& t, Vec2 p, float n, float s) {
        // Starts 11 above the middle, 3 below the upper edge of the cell. The longest is 4 + 2.3 *
        // 7 = 20.1, which leaves room below it.
        draw_hanging_icicle(t, p - Vec2{0.0f, 11.0f * s}, (4.0f + 2.3f * n) * s, (2.0f + 0.8f * n) * s, s);
    },
    [](auto& t, Vec2 p, float n, float s) {
        draw_ice_hole(t, p, (4.0f + n) * s, (1.5f + 0.4f * n) * s, n / 7.0f, 0.0f, 0.5f, 0.0f, 1.0f, 0.5f * s);
    },
    [](auto& t, Vec2 p, float n, float s) {
        // This sample and the next two go through the same first eight sprites. Each varies
        // another argument along with them, so a difference between the rows comes from that
        // argument.
        draw_particle_sprite(t, p, 8.0f * s, n * 0.4f, 0.0f, static_cast<uint8_t>(n), 0, 1.0f);
    },
    [](auto& t, Vec2 p, float n, float s) {
        draw_particle_sprite(t, p, 8.0f * s, 0.0f, 0.0f, static_cast<uint8_t>(n), static_cast<uint8_t>(n), 1.0f);
    },
    [](auto& t, Vec2 p, float n, float s) {
        draw_particle_sprite(t, p, 8.0f * s, 0.0f, n * 0.4f, static_cast<uint8_t>(n), 2, 1.0f);
    },
    [](auto& t, Vec2 p, float n, float s) {
        draw_text(t, "gK8%", p - Vec2{11.0f * s, 0.0f}, (0.6f + 0.07f * n) * s, s, red, 1.0f);
    },
};

}  // namespace

int main(int count, char** arguments) {
    if (count < 2) {
        std::fputs("shape_sheet FILE.ppm [scale] [ground as RRGGBB] [zoom]\n", stderr);
        return 1;
    }
    const float scale = count > 2 ? std::strtof(arguments[2], nullptr) : 1.0f;
    // Read as hexadecimal without a leading sign: for text that isn't a number strtoul gives 0,
    // which is black.
    const auto ground = static_cast<uint32_t>(count > 3 ? std::strtoul(arguments[3], nullptr, 16) : 0x404858);
    const int zoom = count > 4 ? std::atoi(arguments[4]) : 4;

    constexpr int sizes = 8;
    const int cell = to_whole<int>(28.0f * scale);
    const int columns = 2;
    // Rounded up, so that an odd sample still gets its row: 29 samples make (29 + 1) / 2 = 15
    // rows, the last one half empty.
    const int rows = (static_cast<int>(samples.size()) + columns - 1) / columns;
    Picture sheet(cell * sizes * columns, cell * rows);
    for (size_t i = 0; i < samples.size(); ++i) {
        for (int size = 0; size < sizes; ++size) {
            // A picture per cell, so that a shape that is too large ends at the edge and doesn't
            // run into its neighbour.
            Picture picture(cell, cell);
            // Off the pixel grid on purpose.
            const float middle = 14.0f * scale + 0.3f;
            samples[i](picture.buffer, {middle, middle}, static_cast<float>(size), scale);
            const int place = static_cast<int>(i);
            // Sample 3 at size 5 goes into column 1 * 8 + 5 = 13 and row 1: with cells of 28 px,
            // to 364, 28.
            sheet.copy_from(picture, (place % columns * sizes + size) * cell, place / columns * cell);
        }
    }
    return save_picture(arguments[1], sheet.buffer, ground, zoom) ? 0 : 1;
}
