/*
 * Draws and measures UTF-8 text with a small bitmap font held in tables that are built at compile
 * time. Text is decoded sign by sign, each sign is looked up as a glyph, and a pen moves on by the
 * glyph's advance and one cell of gap. A glyph then takes one of three ways to the target: plain
 * boxes on small display scales, cached coverage of round strokes for moderate cells, or strokes
 * worked out afresh for large ones. The cache belongs to the thread that draws and has to be
 * released on that thread.
 */
#include "draw/pixel_font.h"

#include "base/num.h"
#include "base/utf8.h"
#include "draw/blend.h"

#include <algorithm>
#include <cmath>
#include <unordered_map>
#include <vector>

namespace {

// Rows run from the top, and in each 0x10 is the leftmost cell and 0x01 the fifth. The last number
// is the advance without the gap. In 'L', six rows of 0x10 make the stem and 0x1F the foot.
struct FontEntry {
    char character;
    Glyph glyph;
};

// clang-format off
constexpr FontEntry font[] = {
    {' ', {{0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00}, 2}},
    {'!', {{0x10, 0x10, 0x10, 0x10, 0x10, 0x00, 0x10, 0x00, 0x00}, 1}},
    {'%', {{0x19, 0x1A, 0x02, 0x04, 0x08, 0x0B, 0x13, 0x00, 0x00}, 5}},
    {'&', {{0x0C, 0x12, 0x14, 0x08, 0x15, 0x12, 0x0D, 0x00, 0x00}, 5}},
    {'\'', {{0x08, 0x08, 0x10, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00}, 2}},
    {'(', {{0x04, 0x08, 0x10, 0x10, 0x10, 0x08, 0x04, 0x00, 0x00}, 3}},
    {')', {{0x10, 0x08, 0x04, 0x04, 0x04, 0x08, 0x10, 0x00, 0x00}, 3}},
    {'+', {{0x00, 0x04, 0x04, 0x1F, 0x04, 0x04, 0x00, 0x00, 0x00}, 5}},
    {',', {{0x00, 0x00, 0x00, 0x00, 0x00, 0x08, 0x10, 0x00, 0x00}, 2}},
    {'-', {{0x00, 0x00, 0x00, 0x1F, 0x00, 0x00, 0x00, 0x00, 0x00}, 5}},
    {'.', {{0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x10, 0x00, 0x00}, 1}},
    {'/', {{0x01, 0x02, 0x02, 0x04, 0x08, 0x08, 0x10, 0x00, 0x00}, 5}},
    {'0', {{0x0E, 0x11, 0x13, 0x15, 0x19, 0x11, 0x0E, 0x00, 0x00}, 5}},
    {'1', {{0x08, 0x18, 0x08, 0x08, 0x08, 0x08, 0x1C, 0x00, 0x00}, 3}},
    {'2', {{0x0E, 0x11, 0x01, 0x06, 0x08, 0x10, 0x1F, 0x00, 0x00}, 5}},
    {'3', {{0x1E, 0x01, 0x01, 0x0E, 0x01, 0x01, 0x1E, 0x00, 0x00}, 5}},
    {'4', {{0x02, 0x06, 0x0A, 0x12, 0x1F, 0x02, 0x02, 0x00, 0x00}, 5}},
    {'5', {{0x1F, 0x10, 0x1E, 0x01, 0x01, 0x11, 0x0E, 0x00, 0x00}, 5}},
    {'6', {{0x0E, 0x10, 0x1E, 0x11, 0x11, 0x11, 0x0E, 0x00, 0x00}, 5}},
    {'7', {{0x1F, 0x01, 0x02, 0x04, 0x08, 0x08, 0x08, 0x00, 0x00}, 5}},
    {'8', {{0x0E, 0x11, 0x11, 0x0E, 0x11, 0x11, 0x0E, 0x00, 0x00}, 5}},
    {'9', {{0x0E, 0x11, 0x11, 0x0F, 0x01, 0x01, 0x0E, 0x00, 0x00}, 5}},
    {':', {{0x00, 0x10, 0x00, 0x00, 0x10, 0x00, 0x00, 0x00, 0x00}, 1}},
    {'=', {{0x00, 0x00, 0x1F, 0x00, 0x1F, 0x00, 0x00, 0x00, 0x00}, 5}},
    {'A', {{0x0E, 0x11, 0x11, 0x1F, 0x11, 0x11, 0x11, 0x00, 0x00}, 5}},
    {'B', {{0x1E, 0x11, 0x11, 0x1E, 0x11, 0x11, 0x1E, 0x00, 0x00}, 5}},
    {'C', {{0x0E, 0x11, 0x10, 0x10, 0x10, 0x11, 0x0E, 0x00, 0x00}, 5}},
    {'D', {{0x1C, 0x12, 0x11, 0x11, 0x11, 0x12, 0x1C, 0x00, 0x00}, 5}},
    {'E', {{0x1F, 0x10, 0x10, 0x1E, 0x10, 0x10, 0x1F, 0x00, 0x00}, 5}},
    {'F', {{0x1F, 0x10, 0x10, 0x1E, 0x10, 0x10, 0x10, 0x00, 0x00}, 5}},
    {'G', {{0x0E, 0x11, 0x10, 0x17, 0x11, 0x11, 0x0E, 0x00, 0x00}, 5}},
    {'H', {{0x11, 0x11, 0x11, 0x1F, 0x11, 0x11, 0x11, 0x00, 0x00}, 5}},
    {'I', {{0x1C, 0x08, 0x08, 0x08, 0x08, 0x08, 0x1C, 0x00, 0x00}, 3}},
    {'J', {{0x07, 0x02, 0x02, 0x02, 0x12, 0x12, 0x0C, 0x00, 0x00}, 5}},
    {'K', {{0x11, 0x12, 0x14, 0x18, 0x14, 0x12, 0x11, 0x00, 0x00}, 5}},
    {'L', {{0x10, 0x10, 0x10, 0x10, 0x10, 0x10, 0x1F, 0x00, 0x00}, 5}},
    {'M', {{0x11, 0x1B, 0x15, 0x15, 0x11, 0x11, 0x11, 0x00, 0x00}, 5}},
    {'N', {{0x11, 0x19, 0x15, 0x13, 0x11, 0x11, 0x11, 0x00, 0x00}, 5}},
    {'O', {{0x0E, 0x11, 0x11, 0x11, 0x11, 0x11, 0x0E, 0x00, 0x00}, 5}},
    {'P', {{0x1E, 0x11, 0x11, 0x1E, 0x10, 0x10, 0x10, 0x00, 0x00}, 5}},
    {'Q', {{0x0E, 0x11, 0x11, 0x11, 0x15, 0x12, 0x0D, 0x00, 0x00}, 5}},
    {'R', {{0x1E, 0x11, 0x11, 0x1E, 0x14, 0x12, 0x11, 0x00, 0x00}, 5}},
    {'S', {{0x0F, 0x10, 0x10, 0x0E, 0x01, 0x01, 0x1E, 0x00, 0x00}, 5}},
    {'T', {{0x1F, 0x04, 0x04, 0x04, 0x04, 0x04, 0x04, 0x00, 0x00}, 5}},
    {'U', {{0x11, 0x11, 0x11, 0x11, 0x11, 0x11, 0x0E, 0x00, 0x00}, 5}},
    {'V', {{0x11, 0x11, 0x11, 0x11, 0x11, 0x0A, 0x04, 0x00, 0x00}, 5}},
    {'W', {{0x11, 0x11, 0x11, 0x15, 0x15, 0x1B, 0x11, 0x00, 0x00}, 5}},
    {'X', {{0x11, 0x11, 0x0A, 0x04, 0x0A, 0x11, 0x11, 0x00, 0x00}, 5}},
    {'Y', {{0x11, 0x11, 0x0A, 0x04, 0x04, 0x04, 0x04, 0x00, 0x00}, 5}},
    {'Z', {{0x1F, 0x01, 0x02, 0x04, 0x08, 0x10, 0x1F, 0x00, 0x00}, 5}},
    {'_', {{0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x1F, 0x00, 0x00}, 5}},
    {'a', {{0x00, 0x00, 0x0E, 0x01, 0x0F, 0x11, 0x0F, 0x00, 0x00}, 5}},
    {'b', {{0x10, 0x10, 0x1E, 0x11, 0x11, 0x11, 0x1E, 0x00, 0x00}, 5}},
    {'c', {{0x00, 0x00, 0x0E, 0x11, 0x10, 0x11, 0x0E, 0x00, 0x00}, 5}},
    {'d', {{0x01, 0x01, 0x0F, 0x11, 0x11, 0x11, 0x0F, 0x00, 0x00}, 5}},
    {'e', {{0x00, 0x00, 0x0E, 0x11, 0x1F, 0x10, 0x0E, 0x00, 0x00}, 5}},
    {'f', {{0x06, 0x09, 0x08, 0x1C, 0x08, 0x08, 0x08, 0x00, 0x00}, 5}},
    {'g', {{0x00, 0x00, 0x0F, 0x11, 0x11, 0x11, 0x0F, 0x01, 0x0E}, 5}},
    {'h', {{0x10, 0x10, 0x1E, 0x11, 0x11, 0x11, 0x11, 0x00, 0x00}, 5}},
    {'i', {{0x08, 0x00, 0x18, 0x08, 0x08, 0x08, 0x1C, 0x00, 0x00}, 3}},
    {'j', {{0x04, 0x00, 0x0C, 0x04, 0x04, 0x04, 0x04, 0x14, 0x08}, 3}},
    {'k', {{0x10, 0x10, 0x12, 0x14, 0x18, 0x14, 0x12, 0x00, 0x00}, 4}},
    {'l', {{0x18, 0x08, 0x08, 0x08, 0x08, 0x08, 0x1C, 0x00, 0x00}, 3}},
    {'m', {{0x00, 0x00, 0x1A, 0x15, 0x15, 0x11, 0x11, 0x00, 0x00}, 5}},
    {'n', {{0x00, 0x00, 0x1E, 0x11, 0x11, 0x11, 0x11, 0x00, 0x00}, 5}},
    {'o', {{0x00, 0x00, 0x0E, 0x11, 0x11, 0x11, 0x0E, 0x00, 0x00}, 5}},
    {'p', {{0x00, 0x00, 0x1E, 0x11, 0x11, 0x11, 0x1E, 0x10, 0x10}, 5}},
    {'q', {{0x00, 0x00, 0x0F, 0x11, 0x11, 0x11, 0x0F, 0x01, 0x01}, 5}},
    {'r', {{0x00, 0x00, 0x16, 0x19, 0x10, 0x10, 0x10, 0x00, 0x00}, 5}},
    {'s', {{0x00, 0x00, 0x0F, 0x10, 0x0E, 0x01, 0x1E, 0x00, 0x00}, 5}},
    {'t', {{0x08, 0x08, 0x1C, 0x08, 0x08, 0x09, 0x06, 0x00, 0x00}, 5}},
    {'u', {{0x00, 0x00, 0x11, 0x11, 0x11, 0x13, 0x0D, 0x00, 0x00}, 5}},
    {'v', {{0x00, 0x00, 0x11, 0x11, 0x11, 0x0A, 0x04, 0x00, 0x00}, 5}},
    {'w', {{0x00, 0x00, 0x11, 0x11, 0x15, 0x1B, 0x11, 0x00, 0x00}, 5}},
    {'x', {{0x00, 0x00, 0x11, 0x0A, 0x04, 0x0A, 0x11, 0x00, 0x00}, 5}},
    {'y', {{0x00, 0x00, 0x11, 0x11, 0x11, 0x11, 0x0F, 0x01, 0x0E}, 5}},
    {'z', {{0x00, 0x00, 0x1F, 0x02, 0x04, 0x08, 0x1F, 0x00, 0x00}, 5}},
};
// clang-format on

constexpr size_t glyph_columns = 5;
// Seven rows for the body and two below it for descenders such as that of 'g'.
constexpr size_t glyph_rows = 9;
// Text is centred on these rows alone, so descenders don't shift a line.
constexpr int body_rows = 7;

constexpr std::array<Glyph, 128> glyph_table = [] {
    std::array<Glyph, 128> table{};
    // Codes without an entry keep a default Glyph, the same as `unknown` in pixel_glyph. The index
    // is sound because the font holds only ASCII signs.
    for (const FontEntry& entry : font) table[static_cast<size_t>(entry.character)] = entry.glyph;
    return table;
}();

// The nearest signs that the font has for others that follow each other. Some letters get their dots, and the sharp s
// is one of its own.
struct Accented {
    char32_t first;
    // One sign per code, counted from `first`: U+00E9 is 41 after U+00C0, and plain[41] is 'e'. A
    // sign left out would shift all that follow it.
    std::string_view plain;
};
constexpr std::array accented{
    Accented{U'À',
             "AAAAAAACEEEEIIIIDNOOOOOxOUUUUYPsaaaaaaaceeeeiiiidnooooo/ouuuuypy"
             "AaAaAaCcCcCcCcDdDdEeEeEeEeEeGgGgGgGgHhHhIiIiIiIiIiIiJjKkkLlLlLlL"
             "lLlNnNnNnnNnOoOoOoOoRrRrRrSsSsSsSsTtTtTtUuUuUuUuUuUuWwYyYZzZzZzs"},
    Accented{U'Ơ', "Oo"},
    Accented{U'Ư', "Uu"},
    Accented{U'Ș', "SsTt"},
    Accented{U'Ạ',
             "AaAaAaAaAaAaAaAaAaAaAaAaEeEeEeEeEeEeEeEeIiIi"
             "OoOoOoOoOoOoOoOoOoOoOoOoUuUuUuUuUuUuUuYyYyYyYy"},
    Accented{U'’', "'"},
};
constexpr const Glyph* plain_letter(char32_t character) {
    for (const auto& [first, plain] : accented) {
        // The first comparison must come first, because the unsigned difference would wrap for
        // smaller characters.
        if (character >= first && character - first < plain.size())
            return &glyph_table[static_cast<size_t>(plain[character - first])];
    }
    return nullptr;
}

// Dots need two rows: a small letter has them free, a capital is so much lower.
constexpr Glyph with_dots(const Glyph& letter) {
    // The five of seven body rows that a capital keeps; rows 2 and 5 go. 'A' becomes 0E 11 1F 11
    // 11, placed in rows 2..6 below the dots.
    constexpr std::array<size_t, 5> low_capital{0, 1, 3, 4, 6};
    // A small letter has nothing in row 1. The dot of an 'i' in row 0 doesn't count, as the two
    // dots replace it.
    const bool is_small = letter.rows[1] == 0;
    Glyph dotted = letter;
    // 0x0A lights columns 1 and 3 of a wide letter, 0x14 columns 0 and 2 of a narrow one like 'i'.
    dotted.rows[0] = letter.advance > 3 ? 0x0A : 0x14;
    dotted.rows[1] = 0;
    for (size_t i = 0; i < low_capital.size() && !is_small; ++i) dotted.rows[i + 2] = letter.rows[low_capital[i]];
    return dotted;
}

constexpr std::u32string_view dotted = U"ÄËÏÖÜäëïöüÿ";
constexpr std::array<Glyph, dotted.size()> dotted_letters = [] {
    std::array<Glyph, dotted.size()> letters{};
    // Evaluated at compile time, so a character in `dotted` that has no plain letter stops the
    // build instead of reading through a null pointer.
    for (size_t i = 0; i < dotted.size(); ++i) letters[i] = with_dots(*plain_letter(dotted[i]));
    return letters;
}();

constexpr char32_t sharp_s = U'ß';
// Its stem reaches into the first descender row, which makes stroke_bounds take in all nine rows.
constexpr Glyph sharp_s_glyph{{0x0C, 0x12, 0x12, 0x16, 0x11, 0x11, 0x16, 0x10, 0x00}, 5};

bool lit(const Glyph& glyph, size_t column, size_t row) {
    // Column 0 is the highest of the five bits: 0x12 has columns 0 and 3 lit.
    return ((glyph.rows[row] >> (glyph_columns - 1 - column)) & 1) != 0;
}

bool blank(const Glyph& glyph) {
    return std::all_of(glyph.rows.begin(), glyph.rows.end(), [](uint8_t row) { return row == 0; });
}

// Calls `draw` with each visible glyph and the pen's place, in px from the text's left edge.
template <typename Draw>
void for_each_glyph(std::string_view text, float cell, Draw draw) {
    float pen = 0;
    for (size_t position = 0; position < text.size();) {
        // The loop has no step of its own and relies on next_character moving `position` on.
        const char32_t character = next_character(text, position);
        const Glyph& glyph = pixel_glyph(character);
        if (glyph.advance == 0) continue;
        // A space draws nothing but still moves the pen below.
        if (!blank(glyph)) draw(character, glyph, pen);
        pen += static_cast<float>(glyph.advance + 1) * cell;
    }
}

// --- Small displays: every lit cell is a box.

// How much of the part from `a` to `b` lies in the cell that begins at `cell`.
float overlap(float a, float b, float cell) {
    return std::max(std::min(b, cell + 1.0f) - std::max(a, cell), 0.0f);
}

// Cells that the part from `a` to `b` may touch.
std::pair<size_t, size_t> touched(float a, float b, size_t count) {
    const auto limit = static_cast<float>(count);
    // The end is exclusive: 1.2 to 2.7 touches cells 1 and 2 and gives {1, 3}. A part wholly
    // outside gives an empty range, and clamping before the casts keeps them in range.
    return {static_cast<size_t>(clamp_to(a, 0.0f, limit)), static_cast<size_t>(std::ceil(clamp_to(b, 0.0f, limit)))};
}

// Covered part of a pixel whose upper left corner lies at `corner`, in cells.
float box_cover(const Glyph& glyph, Vec2 corner, float cell) {
    // A pixel is 1 / cell wide when measured in cells.
    const Vec2 end = corner + Vec2{1.0f / cell, 1.0f / cell};
    const auto [first_row, end_row] = touched(corner.y, end.y, glyph_rows);
    const auto [first_column, end_column] = touched(corner.x, end.x, glyph.advance);
    float sum = 0;
    for (size_t row = first_row; row < end_row; ++row) {
        const float height = overlap(corner.y, end.y, static_cast<float>(row));
        for (size_t column = first_column; column < end_column; ++column) {
            if (lit(glyph, column, row)) sum += height * overlap(corner.x, end.x, static_cast<float>(column));
        }
    }
    // Turns an area in cells into a share of the pixel. With cell 2 a pixel is half a cell each
    // way, so a full one sums to 0.25, and times 4 that is 1.
    return std::min(sum * cell * cell, 1.0f);
}

void draw_boxes(const PixelBuffer& target, const Glyph& glyph, Vec2 place, float cell, Rgb colour, float alpha) {
    const PixelBox box = pixel_box(target, place.x, place.y, place.x + static_cast<float>(glyph.advance) * cell,
                                   place.y + static_cast<float>(glyph_rows) * cell);
    paint(target, box, [&](Vec2 point) {
        // `point` is the centre of the pixel, so half a pixel is taken off to get its corner.
        const Vec2 corner = (point - Vec2{0.5f, 0.5f} - place) * (1.0f / cell);
        return Ink{colour, box_cover(glyph, corner, cell) * alpha};
    });
}

// --- Large displays: round strokes join neighbouring cells. All lengths are cells.

constexpr float stroke_radius = 0.48f;

struct Stroke {
    Vec2 from;
    // The end point is from + way, not `way` itself.
    Vec2 way;
    float inverse_length2 = 0;  // 0 = a dot
};

// Traces the lit cells in four passes: runs in rows, runs in columns, diagonals, and dots for what
// is left. A cell may belong to several strokes, as at the corners of 'L'. `joined` only serves
// the last pass, so that no dot is added to a cell that a stroke already touches.
std::vector<Stroke> strokes_of(const Glyph& glyph) {
    std::vector<Stroke> strokes;
    std::array<std::array<bool, glyph_columns>, glyph_rows> joined{};
    const size_t columns = glyph.advance;

    const auto add = [&](size_t column, size_t row, int right, int down) {
        const Vec2 way{static_cast<float>(right), static_cast<float>(down)};
        const float length2 = way.x * way.x + way.y * way.y;
        strokes.push_back({{static_cast<float>(column) + 0.5f, static_cast<float>(row) + 0.5f},
                           way,
                           length2 > 0.0f ? 1.0f / length2 : 0.0f});
    };

    for (size_t row = 0; row < glyph_rows; ++row) {
        for (size_t column = 0; column < columns; ++column) {
            size_t end = column;
            while (end < columns && lit(glyph, end, row)) ++end;
            // A single cell is no run; a later pass picks it up.
            if (end < column + 2) continue;
            // Strokes run between cell centres, so a run of four cells, as in 0x1E, has a length
            // of 3.
            add(column, row, static_cast<int>(end - column) - 1, 0);
            // Leaves `column` at the end of the run. The outer loop then steps over the cell after
            // it, which is known to be unlit.
            for (; column < end; ++column) joined[row][column] = true;
        }
    }
    for (size_t column = 0; column < columns; ++column) {
        for (size_t row = 0; row < glyph_rows; ++row) {
            size_t end = row;
            while (end < glyph_rows && lit(glyph, column, end)) ++end;
            if (end < row + 2) continue;
            add(column, row, 0, static_cast<int>(end - row) - 1);
            for (; row < end; ++row) joined[row][column] = true;
        }
    }
    for (size_t row = 0; row + 1 < glyph_rows; ++row) {
        for (size_t column = 0; column + 1 < columns; ++column) {
            const bool falling = lit(glyph, column, row) && lit(glyph, column + 1, row + 1);
            const bool rising = lit(glyph, column + 1, row) && lit(glyph, column, row + 1);
            // Neither diagonal, or all four cells lit, which the runs have joined already.
            if (falling == rising) continue;
            const size_t upper = falling ? column : column + 1;
            const size_t lower = falling ? column + 1 : column;
            // A corner that is filled on either side is no diagonal.
            if (lit(glyph, lower, row) || lit(glyph, upper, row + 1)) continue;
            // Diagonals start at their upper cell and go one row down. In 'X' the rows 0x0A and
            // 0x04 give one stroke to the right and one to the left, which meet in column 2.
            add(upper, row, falling ? 1 : -1, 1);
            joined[row][upper] = true;
            joined[row + 1][lower] = true;
        }
    }
    for (size_t row = 0; row < glyph_rows; ++row) {
        for (size_t column = 0; column < columns; ++column) {
            // For instance the point of '.', which has no lit neighbour.
            if (lit(glyph, column, row) && !joined[row][column]) add(column, row, 0, 0);
        }
    }
    return strokes;
}

float stroke_cover(const std::vector<Stroke>& strokes, Vec2 point, float cell) {
    // Far beyond any stroke, so a glyph without strokes gets no cover.
    float nearest = 1e9f;
    for (const Stroke& stroke : strokes) {
        const Vec2 place = point - stroke.from;
        // Where the point falls along the stroke, 0 at its start and 1 at its end. The clamp below
        // turns the ends round, and a dot stays at 0 through its zero inverse length.
        const float along = (place.x * stroke.way.x + place.y * stroke.way.y) * stroke.inverse_length2;
        const Vec2 off = place - stroke.way * clamp_to(along, 0.0f, 1.0f);
        // The nearest stroke decides rather than a sum, so crossings don't come out heavier.
        // Squares are compared to need only one root.
        nearest = std::min(nearest, off.x * off.x + off.y * off.y);
    }
    // Scaled to px for an edge one pixel wide: with cell 4, a distance of 0.48 gives 0.5 and one
    // of 0.605 gives 0.
    return clamp_to((stroke_radius - std::sqrt(nearest)) * cell + 0.5f, 0.0f, 1.0f);
}

// What the strokes of a glyph at (0, 0) can touch, in px.
Rect stroke_bounds(const Glyph& glyph, float cell) {
    // Most glyphs leave the last two rows empty, and skipping them saves pixels.
    const bool descends = glyph.rows[body_rows] != 0 || glyph.rows[body_rows + 1] != 0;
    const float rows = static_cast<float>(descends ? glyph_rows : body_rows);
    // The soft edge reaches half a pixel past the stroke, and 0.75 leaves some room beyond that.
    const float pad = 0.75f + stroke_radius * cell;
    // Strokes start at the centre of the first cell. With cell 4 the pad is 2.67, so the bounds
    // begin at -0.67, left of and above the glyph's own place.
    const float first = 0.5f * cell - pad;
    return {first, first, std::max(static_cast<float>(glyph.advance) - 0.5f, 0.5f) * cell + pad,
            (rows - 0.5f) * cell + pad};
}

void draw_strokes(const PixelBuffer& target, const Glyph& glyph, Vec2 place, float cell, Rgb colour, float alpha) {
    // Traced once per call and shared by all pixels of the box.
    const std::vector<Stroke> strokes = strokes_of(glyph);
    const Rect bounds = stroke_bounds(glyph, cell);
    const PixelBox box =
        pixel_box(target, place.x + bounds.x0, place.y + bounds.y0, place.x + bounds.x1, place.y + bounds.y1);
    paint(target, box, [&](Vec2 point) {
        return Ink{colour, stroke_cover(strokes, (point - place) * (1.0f / cell), cell) * alpha};
    });
}

// --- Ready strokes of small glyphs, for places in eighths of a pixel.

struct ReadyGlyph {
    // Row by row, width * height values, where 255 is full cover.
    std::vector<uint8_t> cover;
    int width = 0;
    int height = 0;
    // May be negative, as strokes reach past the glyph's cells.
    int left = 0;  // of the upper left pixel, from the whole pixel of the pen
    int top = 0;
};

constexpr float largest_ready_cell = 12.0f;
// When the map is this full it is emptied as a whole, so there is no order of use to keep.
constexpr size_t most_ready_glyphs = 512;

// One map per thread, so drawing needs no lock.
thread_local std::unordered_map<uint64_t, ReadyGlyph> ready_glyphs;

ReadyGlyph make_ready(const Glyph& glyph, float cell, Vec2 shift) {
    const std::vector<Stroke> strokes = strokes_of(glyph);
    const Rect bounds = stroke_bounds(glyph, cell);
    ReadyGlyph ready;
    // Rounded outwards on all sides so that no partly covered pixel is lost. `shift` is the pen's
    // place within its pixel, from 0 to 7 eighths.
    ready.left = to_whole<int>(std::floor(bounds.x0 + shift.x));
    ready.top = to_whole<int>(std::floor(bounds.y0 + shift.y));
    ready.width = std::max(to_whole<int>(std::ceil(bounds.x1 + shift.x)) - ready.left, 1);
    ready.height = std::max(to_whole<int>(std::ceil(bounds.y1 + shift.y)) - ready.top, 1);
    ready.cover.reserve(static_cast<size_t>(ready.width * ready.height));
    for (int y = 0; y < ready.height; ++y) {
        for (int x = 0; x < ready.width; ++x) {
            const Vec2 centre{static_cast<float>(ready.left + x) + 0.5f, static_cast<float>(ready.top + y) + 0.5f};
            // The same mapping to cells as in draw_strokes, with `shift` in the role of the place.
            const float cover = stroke_cover(strokes, (centre - shift) * (1.0f / cell), cell);
            ready.cover.push_back(to_whole<uint8_t>(cover * 255.0f + 0.5f));
        }
    }
    return ready;
}

void lay(const PixelBuffer& target, const ReadyGlyph& glyph, int x, int y, ByteColor colour, int level) {
    // Clipped before the loops, as they index both the cover and the target unchecked. The buffer
    // itself must be drawable, which draw_text has tested.
    const PixelBox box{std::max(x + glyph.left, 0), std::max(y + glyph.top, 0),
                       std::min(x + glyph.left + glyph.width, target.width),
                       std::min(y + glyph.top + glyph.height, target.height)};
    if (box.empty()) return;
    mark_dirty_rect(target, box);
    for (int row = box.y0; row < box.y1; ++row) {
        const uint8_t* cover = &glyph.cover[static_cast<size_t>((row - y - glyph.top) * glyph.width)];
        uint32_t* pixels = target.row(row);
        for (int column = box.x0; column < box.x1; ++column) {
            // Scales the level by the cover and rounds: full cover leaves 256 at 256, since (256 *
            // 255 + 127) / 255 is 256.
            const int here = (level * cover[column - x - glyph.left] + 127) / 255;
            if (here > 0) blend_level(pixels[column], colour, here);
        }
    }
}

void draw_ready(const PixelBuffer& target, char32_t character, const Glyph& glyph, Vec2 place, float cell,
                ByteColor colour, int level) {
    // The size is kept in sixteenths, so that nearly equal sizes share an entry. It also has to
    // fit the 16 bits that the key gives it.
    const auto cell16 = std::max(to_whole<uint16_t>(cell * 16.0f + 0.5f), uint16_t{1});
    // The place in eighths of a pixel, rounded. 10.3 becomes 82, which is pixel 10 and 2 eighths.
    // Floor, the mask and the arithmetic shift agree below zero too: -0.3 becomes -2, which is
    // pixel -1 and 6 eighths.
    const int x8 = to_whole<int>(std::floor(place.x * 8.0f + 0.5f));
    const int y8 = to_whole<int>(std::floor(place.y * 8.0f + 0.5f));
    // The character sits above bit 32, the size in bits 8 to 23 and the two eighths in the lowest
    // six, so no parts overlap. Whatever else changes the picture of a glyph would have to join
    // the key.
    const uint64_t key = static_cast<uint64_t>(character) << 32 | static_cast<uint64_t>(cell16) << 8 |
                         static_cast<uint64_t>((x8 & 7) << 3 | (y8 & 7));
    auto found = ready_glyphs.find(key);
    if (found == ready_glyphs.end()) {
        // Emptied before the new entry goes in, so `found` stays valid for the call below.
        if (ready_glyphs.size() >= most_ready_glyphs) ready_glyphs.clear();
        const Vec2 shift{static_cast<float>(x8 & 7) / 8.0f, static_cast<float>(y8 & 7) / 8.0f};
        // Built from the rounded size and place, not the exact ones, or the picture would depend
        // on who asked for the key first.
        found = ready_glyphs.emplace(key, make_ready(glyph, static_cast<float>(cell16) / 16.0f, shift)).first;
    }
    lay(target, found->second, x8 >> 3, y8 >> 3, colour, level);
}

}  // namespace

// The order matters: the sharp s and the dotted letters are also in `accented`, which would turn
// them into bare letters. The result refers to static tables, so callers may keep it.
const Glyph& pixel_glyph(char32_t character) {
    static constexpr Glyph unknown;
    if (character == sharp_s) return sharp_s_glyph;
    if (const size_t i = dotted.find(character); i != dotted.npos) return dotted_letters[i];
    if (const Glyph* letter = plain_letter(character)) return *letter;
    return character < glyph_table.size() ? glyph_table[character] : unknown;
}

float measure_text(std::string_view text, float cell) {
    if (!(cell > 0.0f) || !std::isfinite(cell)) return 0.0f;
    int cells = 0;
    for (size_t position = 0; position < text.size();) {
        // Counts by the same rule as for_each_glyph, so the width matches what is drawn.
        const int advance = pixel_glyph(next_character(text, position)).advance;
        if (advance > 0) cells += advance + 1;
    }
    // The gap after the last glyph is taken off: "Hi" is 6 + 4 - 1 = 9 cells. Empty text gives 0
    // through the max.
    return static_cast<float>(std::max(cells - 1, 0)) * cell;
}

void draw_text(const PixelBuffer& target, std::string_view text, Vec2 place, float cell, float ui_scale, Rgb colour,
               float alpha) {
    // The negated comparisons refuse NaN as well.
    if (!target.drawable() || !(alpha > 0.003f) || !(cell > 0.2f)) return;
    if (!std::isfinite(cell) || !std::isfinite(place.x) || !std::isfinite(place.y)) return;
    // `place` is the left edge and the middle of the seven body rows, so the top lies 3.5 cells
    // higher.
    const float top = place.y - 0.5f * static_cast<float>(body_rows) * cell;
    const float bottom = top + static_cast<float>(glyph_rows) * cell;
    // Leaves before any decoding when the whole line is above or below the target. The pixel of
    // margin allows for soft edges.
    if (bottom < -1.0f || top > static_cast<float>(target.height) + 1.0f) return;

    const ByteColor bytes(colour);
    // Opacity on a scale where 256 is full, for the cached way; the other two take `alpha` as it
    // is.
    const int level = to_whole<int>(std::min(alpha, 1.0f) * 256.0f + 0.5f);
    for_each_glyph(text, cell, [&](char32_t character, const Glyph& glyph, float pen) {
        const Vec2 corner{place.x + pen, top};
        const float right = corner.x + static_cast<float>(glyph.advance) * cell;
        // Leaves only the lambda, so the pen still moves on and later glyphs are tried.
        if (right < -1.0f || corner.x > static_cast<float>(target.width) + 1.0f) return;
        if (ui_scale < 1.5f)
            draw_boxes(target, glyph, corner, cell, colour, alpha);
        else if (cell <= largest_ready_cell)
            draw_ready(target, character, glyph, corner, cell, bytes, level);
        else
            draw_strokes(target, glyph, corner, cell, colour, alpha);
    });
}

void release_glyphs() {
    // Empties the map of the calling thread alone; glyphs cached by other threads stay until those
    // threads call this or end.
    ready_glyphs = {};
}
