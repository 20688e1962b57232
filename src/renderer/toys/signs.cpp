/*
 * Draws the tree menu, a tip bubble and the focus timer straight onto a pixel buffer, from values
 * handed in on each call. Each of the three builds a frame from the scale, works in logical units
 * and makes smaller upright frames for icons and signs, which the helpers fill around their own
 * origin. Menu and tip work out their opacity from their ages first and stop early when they can
 * hardly be seen; the timer has no fade.
 */
#include "base/num.h"
#include "base/vectors.h"
#include "draw/pixel_font.h"
#include "renderer/companions/colours.h"
#include "renderer/toys/boards.h"
#include "renderer/toys/toys.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <string>

// The menu of a tree, tips and the focus timer.

namespace {

using enum PartShape;

constexpr float text_cell = 1.42f;

// Pixels back to logical units: a target 1920 wide at scale 2 is 960 wide here.
float world_width(const PartFrame& screen) {
    return static_cast<float>(screen.target.width) / screen.scale;
}

// Tree menu.

// clang-format off
constexpr FigurePart bauble[] = {
    {Ellipse,  {0, 0.8f, 4.4f, 4.4f},             {{1, 0.44f, 0.44f}, {0.66f, 0.1f, 0.16f}}, 1},
    {Line,     {0, -5.6f, 0, -3.4f, 1.6f},        flat({0.86f, 0.7f, 0.3f}),                 1},
};
// The dots lie on a circle of radius 3.4, about a third of a turn apart.
constexpr FigurePart three_dots[] = {
    {SoftDisc, {3.4f, 0, 2.2f},                   flat({0.98f, 0.36f, 0.4f}),                1},
    {SoftDisc, {-1.7165f, 2.9349f, 2.2f},         flat({0.36f, 0.7f, 1}),                    1},
    {SoftDisc, {-1.6669f, -2.9634f, 2.2f},        flat({1, 0.82f, 0.28f}),                   1},
};
// With the line that parts it from the rows above.
constexpr FigurePart cross[] = {
    {Line,     {-6, -12, 104, -12, 0.8f},         flat({0.86f, 0.78f, 0.7f}),                0.8f},
    {Line,     {-3.6f, -3.6f, 3.6f, 3.6f, 1.6f},  flat({0.7f, 0.3f, 0.26f}),                 1},
    {Line,     {-3.6f, 3.6f, 3.6f, -3.6f, 1.6f},  flat({0.7f, 0.3f, 0.26f}),                 1},
};
// clang-format on

struct MenuRow {
    std::string_view text;
    // Only a view, so the parts must live as long as the row; the arrays above are constants.
    std::span<const FigurePart> icon;  // empty = the star
    Rgb colour;
};

constexpr Rgb menu_ink{0.24f, 0.16f, 0.12f};
// The position in this list is what `menu.row` refers to. Rows sit at 18, 42, 66 and 90 on a board
// 108 high, so another row needs a taller board. The line in the last icon, 12 above its row,
// falls at 78, midway between the last two.
constexpr std::array<MenuRow, 4> menu_rows{{
    {"Next topper", {}, menu_ink},
    {"Add ornament", bauble, menu_ink},
    {"Surprise me", three_dots, menu_ink},
    {"Remove tree", cross, {0.6f, 0.22f, 0.2f}},
}};

void draw_small_star(const PartFrame& star, float alpha) {
    star.glow({}, 6, {1, 0.78f, 0.2f}, 0.55f * alpha, 0.4f);
    for (int i = 0; i < 5; ++i) {
        // Five rays a fifth of a turn apart. Taking off pi / 2 points the first one straight up.
        star.line({}, turned({4.6f, 0}, static_cast<float>(i) * two_pi / 5 - pi / 2), 2, {0.96f, 0.7f, 0.12f}, alpha);
    }
    star.soft_disc({}, 2.2f, {1, 0.86f, 0.3f}, alpha);
}

// Tips.

void draw_light_bulb(const PartFrame& bulb, float alpha) {
    constexpr Rgb socket{0.5f, 0.46f, 0.4f};
    bulb.glow({0, -1}, 8, {1, 0.84f, 0.3f}, 0.45f * alpha, 0.4f);
    bulb.soft_disc({0, -1.6f}, 4.4f, {1, 0.8f, 0.22f}, alpha);
    bulb.soft_disc({-1.4f, -3}, 1.4f, {1, 0.97f, 0.82f}, 0.8f * alpha);
    bulb.line({-2.2f, 3.6f}, {2.2f, 3.6f}, 1.6f, socket, alpha);
    bulb.line({-1.6f, 5.4f}, {1.6f, 5.4f}, 1.3f, socket, alpha);
}

// A bubble that points down at what it explains.
void draw_tip_bubble(const PartFrame& bubble, Vec2 half, float tail, float alpha) {
    constexpr Rgb rim{0.3f, 0.52f, 0.8f};
    constexpr Rgb paper{0.97f, 0.99f, 1};
    const float foot = half.y;
    const auto round_box = [&](Vec2 centre, float wider, Rgb colour, float strength) {
        // The corner is as large as half the height, which makes the ends half circles at each
        // size.
        draw_board(bubble, centre, half + Vec2{wider, wider}, half.y + wider, colour, strength * alpha);
    };
    round_box({0, 3}, 2.5f, {0.04f, 0.08f, 0.18f}, 0.16f);
    // The rim's tail goes under both boxes and the paper's tail over them.
    bubble.triangle({tail - 7, foot - 1}, {tail + 7, foot - 1}, {tail, foot + 9}, rim, 0.95f * alpha);
    round_box({}, 1.4f, rim, 0.95f);
    round_box({}, 0, paper, 0.98f);
    // Starts inside the paper and is narrower than the tail beneath, so it wipes out the rim
    // across the mouth and leaves it along the two slanting sides.
    bubble.triangle({tail - 5.6f, foot - 1.5f}, {tail + 5.6f, foot - 1.5f}, {tail, foot + 6.8f}, paper, 0.98f * alpha);
}

// Focus timer.

std::string clock_text(float remaining) {
    constexpr uint32_t most_minutes = 999;
    // Rounded up, so 59.2 shows as 01:00 and 00:00 comes only when nothing is left. Negative times
    // count as 0.
    const auto seconds = to_whole<uint32_t>(std::ceil(std::max(remaining, 0.0f)));
    const auto two_digits = [](uint32_t n) { return (n < 10 ? "0" : "") + std::to_string(n); };
    // Only the minutes are capped; the seconds still run. Two digits are the least, so 100 minutes
    // show as 100:00.
    return two_digits(std::min(seconds / 60, most_minutes)) + ":" + two_digits(seconds % 60);
}

// The dots run out towards the top.
void draw_dial(const PartFrame& dial, float part_left) {
    constexpr int most_dots = 36;
    dial.disc({}, 15, {0.08f, 0.1f, 0.18f}, 0.72f);
    // Half the time left gives 18 dots. The clamp keeps the number between 0 and 36 for any finite
    // share.
    const int dots = to_whole<int>(std::round(most_dots * clamp_to(part_left, 0, 1)));
    for (int i = 0; i < dots; ++i) {
        // Dot 0 is at the top and the rest follow clockwise, 10 degrees apart. The highest numbers
        // vanish first, so the top dot is the last to go.
        const float angle = static_cast<float>(i) * two_pi / most_dots - pi / 2;
        dial.soft_disc(turned({11.5f, 0}, angle), 1.8f, {0.35f, 0.78f, 1}, 0.92f);
    }
    draw_hourglass(dial, {1, 0.8f, 0.28f}, 0.95f);
}

}  // namespace

void draw_tree_menu(const PixelBuffer& target, const TreeMenu& menu, float scale) {
    // Fully open at an age of 0.14. The fade starts when `away` passes 1.8 and ends at 2.5.
    const float open = clamp_to(menu.age / 0.14f, 0, 1);
    const float alpha = open * (1 - clamp_to((menu.away - 1.8f) / 0.7f, 0, 1));
    // Written as a negation so that a NaN opacity also ends here.
    if (!(alpha > 0.01f)) return;
    // It rises into its place.
    const PartFrame corner(target, Vec2{menu.x, menu.y + 6 * (1 - open)} * scale, scale, 1);
    constexpr Vec2 middle{67, 54};
    corner.glow(middle + Vec2{0, 5}, 75, {0.05f, 0.06f, 0.12f}, 0.26f * alpha, 0.5f);
    draw_board(corner, middle, {68.2f, 55.2f}, 10.5f, {0.72f, 0.3f, 0.26f}, 0.95f * alpha);
    // Using the middle as half the size makes the board run from the corner to (134, 108).
    draw_board(corner, middle, middle, 9.5f, {1, 0.98f, 0.94f}, 0.98f * alpha);

    // Without a hovered row this is one past the last index, which no row matches.
    const size_t lit = menu.state == TreeMenuState::RowHovered ? menu.row : menu_rows.size();
    float y = 18;
    for (size_t i = 0; i < menu_rows.size(); ++i) {
        const auto& [text, icon, colour] = menu_rows[i];
        const PartFrame place = corner.upright({18, y});
        // Painted before the icon and the text, which would otherwise be covered.
        if (i == lit) draw_board(corner, {middle.x, y}, {62, 10.5f}, 7, {1, 0.88f, 0.56f}, alpha);
        if (icon.empty()) {
            draw_small_star(place, alpha);
        } else {
            draw_parts(place, icon, alpha);
        }
        write(corner, text, {30, y}, text_cell, colour, alpha);
        y += 24;
    }
}

void draw_tip(const PixelBuffer& target, const Tip& tip, float scale) {
    // Fades in over the first 0.25 of its age, stays, and fades out from 5.9 to 6.5. The smaller
    // of the two ramps wins.
    const float alpha = std::min(clamp_to((6.5f - tip.age) / 0.6f, 0, 1), clamp_to(4 * tip.age, 0, 1));
    if (!(alpha > 0.01f)) return;
    const PartFrame screen(target, {}, scale, 1);
    const float pop = tip.age < 0.3f ? 0.85f + 0.15f * tip.age / 0.3f : 1.0f;
    // The 21 on each side is the 12 to the bulb and the 9 from there to the text, so the text has
    // equal margins once the bubble is full size.
    const Vec2 half = Vec2{measure_text(tip.text, text_cell) / 2 + 21, 14} * pop;
    const float least = 6 + half.x;
    // Keeps the bubble 6 units from the sides. With half.x at 60 on a screen 400 wide, the centre
    // stays between 66 and 334. On a screen too narrow for it both limits become `least`, and the
    // left margin is kept.
    const Vec2 centre{clamp_to(tip.x, least, std::max(world_width(screen) - least, least)),
                      tip.y - 30 + 1.5f * std::sin(2.2f * tip.age)};
    const PartFrame bubble = screen.upright(centre);
    // The tail still points at tip.x when the bubble was pushed aside, but stays 14 from its ends.
    // The 21 * 0.85 in half.x alone exceeds 14, so the limits keep their order even for very short
    // text.
    draw_tip_bubble(bubble, half, clamp_to(tip.x - centre.x, 14 - half.x, half.x - 14), alpha);
    const PartFrame bulb = bubble.upright({12 - half.x, 0});
    draw_light_bulb(bulb, alpha);
    write(bulb, tip.text, {9, 0}, text_cell * pop, {0.16f, 0.22f, 0.34f}, alpha);
}

void draw_focus_timer(const PixelBuffer& target, const Rect& sky, float remaining, float total, float scale) {
    constexpr float cell = 2;
    constexpr Rgb night{0.02f, 0.03f, 0.06f};
    const PartFrame screen(target, {}, scale, 1);
    // 42 in from the right edge, but in a narrow sky no nearer than 24 to the left one.
    const Vec2 dial{std::max(sky.x1 - 42, sky.x0 + 24), sky.y0 + 42};
    const std::string text = clock_text(remaining);
    const float half_text = measure_text(text, cell) / 2;
    const float half = 10 + half_text;

    // To the left of the dial, or to its right where there is no room.
    float x = dial.x - 22 - half;
    const float least = sky.x0 + 6 + half;
    // On the right the sign may run past the sky, so it is pulled back to 6 from the edge, yet
    // never further left than `least`.
    if (x < least) x = std::min(dial.x + 22 + half, std::max(sky.x1 - half - 6, least));
    const PartFrame sign = screen.upright({x, dial.y});
    draw_board(sign, {0, 1.4f}, {half + 1.4f, 14.4f}, 14.4f, night, 0.28f);
    draw_board(sign, {}, {half + 1, 14}, 14, {0.42f, 0.66f, 0.94f}, 0.48f);
    draw_board(sign, {}, {half, 13}, 13, {0.08f, 0.1f, 0.18f}, 0.8f);
    // A dark copy one unit down and to the right, painted first as the shadow of the text.
    write(sign, text, {1 - half_text, 1}, cell, night, 0.55f);
    write(sign, text, {-half_text, 0}, cell, {0.97f, 0.98f, 1}, 0.98f);
    // A total below 1 counts as 1, so a total of 0 does not divide by zero.
    draw_dial(screen.upright(dial), remaining / std::max(total, 1.0f));
}
