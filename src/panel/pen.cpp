/*
 * Draws the panel's text and its small line-and-disc icons straight onto a Canvas, keeping no
 * state between calls. Text passes through two stages: its style is looked up by PanelFont and
 * shrunk in small steps, and only if that is not enough are characters cut from it; both stages
 * ask the same fitting test. Icons take a centre and a half extent, and a switch on the weather
 * effect picks the helper that draws them. Coordinates grow downwards, so a negative y offset is
 * higher up.
 */
#include "panel/pen.h"

#include "base/num.h"
#include "base/utf8.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace {

// By `PanelFont`.
// clang-format off
constexpr std::array fonts{
    TextStyle{.weight = 700, .size = 14.5f},
    TextStyle{.serif = true, .italic = true, .size = 14.5f},
    TextStyle{.weight = 600, .size = 10.2f},
    TextStyle{.size = 12},
    TextStyle{.weight = 600, .size = 11.2f, .align = TextAlign::Trailing},
    TextStyle{.weight = 600, .size = 11.5f, .align = TextAlign::Centre},
    TextStyle{.size = 10.8f, .align = TextAlign::Centre},
    TextStyle{.size = 10.5f, .align = TextAlign::Trailing},
    TextStyle{.size = 11},
    TextStyle{.weight = 600, .size = 10, .align = TextAlign::Centre},
};
// clang-format on

const TextStyle& style_of(PanelFont font) {
    // A font value past the table gets the last style instead of reading beyond the array: with
    // ten styles, 12 becomes 9.
    return fonts[std::min(static_cast<size_t>(font), fonts.size() - 1)];
}

constexpr float smallest = 0.85f;  // share of a font's size
// A wrap width so large that panel text is measured as a single line.
constexpr float endless = 10000;

// The result has at most `count` characters with the ellipsis included, hence `count - 1` when the
// end is cut. `count` must be at least 1, or the unsigned subtraction wraps round; draw_panel_text
// goes no lower than 2.
std::string shortened(std::string_view text, size_t count, bool keep_end) {
    return keep_end ? ellipsize(text, count) : std::string(first_characters(text, count - 1)) + "…";
}

// Broken into lines, it fits in the box.
bool fits(std::string_view text, const TextStyle& style, const Rect& rect) {
    const float line = measure_text_block("x", style, endless).y;
    // A box lower than one line still counts as having room for one, otherwise no text could fit
    // it however short. The extra 1 and the 0.5 taken off the width below absorb small measuring
    // differences.
    const float room = std::max(rect.y1 - rect.y0, line) + 1;
    return measure_text_block(text, style, rect.x1 - rect.x0 - 0.5f).y <= room;
}

// `way` is an offset from the start, not an end point.
void draw_stroke(Canvas& canvas, Vec2 from, Vec2 way, Rgba colour, float width) {
    canvas.line(from, from + way, colour, width);
}

void draw_burst(Canvas& canvas, Vec2 centre, float size, Rgba colour) {
    for (int i = 0; i < 8; ++i) {
        const float angle = pi / 4 * static_cast<float>(i);
        const Vec2 way{std::cos(angle), std::sin(angle)};
        // Diagonal rays (odd `i`) start further out, so they are shorter, though all eight end at
        // `size`.
        const float start = i % 2 == 0 ? 0.25f : 0.45f;
        canvas.line(centre + way * (start * size), centre + way * size, colour, 1.25f);
    }
}

void draw_rain(Canvas& canvas, Vec2 centre, float size, Rgba colour) {
    for (int i = -1; i <= 1; ++i) {
        const float x = centre.x + 0.52f * size * static_cast<float>(i);
        // The middle streak sits a little lower than its neighbours. This shift and the slant are
        // fixed distances and do not grow with `size`.
        const float y = centre.y + (i == 0 ? 1.0f : -0.8f);
        canvas.line({x + 1, y - 0.52f * size}, {x - 1.2f, y + 0.52f * size}, colour, 1.35f);
    }
}

void draw_blossom(Canvas& canvas, Vec2 centre, float size, Rgba colour) {
    for (int i = 0; i < 5; ++i) {
        // The quarter turn back puts the first petal straight up. Petal centres lie about 0.56 of
        // `size` apart and each disc is 0.68 across, so neighbours overlap into one flower.
        const float angle = two_pi / 5 * static_cast<float>(i) - pi / 2;
        canvas.disc(centre + Vec2{std::cos(angle), std::sin(angle)} * (0.48f * size), 0.34f * size, colour);
    }
}

void draw_leaf(Canvas& canvas, Vec2 centre, float size, Rgba colour) {
    canvas.line(centre + Vec2{-0.7f, 0.7f} * size, centre + Vec2{0.75f, -0.75f} * size, colour, 1.3f);
    canvas.line(centre, centre + Vec2{-0.55f, -0.35f} * size, colour, 1.25f);
    canvas.line(centre, centre + Vec2{0.35f, 0.55f} * size, colour, 1.25f);
}

void draw_aurora(Canvas& canvas, Vec2 centre, float size, Rgba colour) {
    // Only the x offsets scale; the wave keeps its height of a few units at any size.
    const std::array points{centre + Vec2{-size, 2}, centre + Vec2{-0.15f * size, -2.5f},
                            centre + Vec2{0.45f * size, 1.5f}, centre + Vec2{size, -2.2f}};
    for (size_t i = 1; i < points.size(); ++i) canvas.line(points[i - 1], points[i], colour, 1.4f);
}

void draw_meteor(Canvas& canvas, Vec2 centre, float size, Rgba colour) {
    const Vec2 star = centre + Vec2{0.35f, 0.3f} * size;
    for (const Vec2 way : {Vec2{1, 0}, Vec2{0, 1}, Vec2{-1, 0}, Vec2{0, -1}}) {
        draw_stroke(canvas, star, way * (0.62f * size), colour, 1.25f);
    }
    // The tail leaves the star between its left and upper arms, starting 0.45 of `size` away on
    // both axes so that it doesn't run into the middle.
    canvas.line(star - Vec2{0.45f, 0.45f} * size, centre - Vec2{size, size}, colour, 1.1f);
}

void draw_fireflies(Canvas& canvas, Vec2 centre, float size, Rgba colour) {
    canvas.disc(centre + Vec2{-0.55f, 0.35f} * size, 0.3f * size, colour);
    canvas.disc(centre + Vec2{0.45f, -0.4f} * size, 0.26f * size, colour);
    canvas.disc(centre + Vec2{0.5f, 0.55f} * size, 0.2f * size, colour);
}

}  // namespace

void draw_panel_text(Canvas& canvas, std::string_view text, const Rect& rect, PanelFont font, Rgba colour,
                     bool keep_end) {
    TextStyle style = style_of(font);
    // The limits and steps are shares of the original size. Steps of 2% go from 86% to 84% before
    // the loop stops, so size 12 can end at 10.08, just under the 85% mark.
    const float full_size = style.size;
    while (!fits(text, style, rect) && style.size > smallest * full_size) style.size -= 0.02f * full_size;

    std::string shorter;
    // Each round cuts the original text again, not the last result, so ellipses don't pile up. Ten
    // characters first become eight and an ellipsis. The loop ends at one character and an
    // ellipsis even if that is still too wide, and a text of two characters or fewer is not cut.
    for (size_t count = count_characters(text); count > 2 && !fits(shorter.empty() ? text : shorter, style, rect);) {
        shorter = shortened(text, --count, keep_end);
    }
    canvas.text(shorter.empty() ? text : shorter, rect, style, colour);
}

// Measured at the font's full size, before any shrinking. The fitting test takes 0.5 off a box's
// width, so a box exactly this wide offers slightly less than the text needs.
float panel_text_width(std::string_view text, PanelFont font) {
    return measure_text_block(text, style_of(font), endless).x;
}

void draw_season_icon(Canvas& canvas, WeatherEffect season, Vec2 centre, float size, Rgba colour) {
    // There is no default case, so a value outside these effects draws nothing.
    switch (season) {
        case WeatherEffect::Fireworks:
            draw_burst(canvas, centre, size, colour);
            break;
        case WeatherEffect::Rain:
            draw_rain(canvas, centre, size, colour);
            break;
        case WeatherEffect::Sakura:
            draw_blossom(canvas, centre, size, colour);
            break;
        case WeatherEffect::Autumn:
            draw_leaf(canvas, centre, size, colour);
            break;
        case WeatherEffect::Aurora:
            draw_aurora(canvas, centre, size, colour);
            break;
        case WeatherEffect::Starfall:
            draw_meteor(canvas, centre, size, colour);
            break;
        case WeatherEffect::Fireflies:
            draw_fireflies(canvas, centre, size, colour);
            break;
        case WeatherEffect::Snow:
            draw_snowflake(canvas, centre, size, colour);
            break;
    }
}

void draw_snowflake(Canvas& canvas, Vec2 centre, float size, Rgba colour) {
    for (int i = 0; i < 3; ++i) {
        // Three lines through the centre, 60 degrees apart, make six arms.
        const float angle = pi / 3 * static_cast<float>(i);
        const Vec2 arm = Vec2{std::cos(angle), std::sin(angle)} * size;
        canvas.line(centre - arm, centre + arm, colour, 1.35f);
    }
}
