/*
 * Paints Santa's visit: a falling orb, the parcel and what rises out of it, the sleigh, and the
 * card on which a wish is chosen. One public function reads the visit, draws parcel and sleigh in
 * the order their heights ask for, and then lets the card's state pick the open card, the folding
 * card or the star. Helpers get a `PartFrame`, either the screen in world px or one centred on the
 * thing they draw. Nothing is kept between frames, so movement comes solely from the times stored
 * in the visit, and what is painted later lies on top.
 */
#include "base/num.h"
#include "base/utf8.h"
#include "base/vectors.h"
#include "draw/pixel_font.h"
#include "renderer/fox_and_visitors/figures.h"
#include "renderer/fox_and_visitors/part_frame.h"
#include "renderer/toys/boards.h"
#include "renderer/toys/toys.h"

#include <algorithm>
#include <cmath>
#include <string>
#include <vector>

namespace {

// In `visit.wish` this marks a wish that the user typed, whose text is in `visit.wish_text`.
constexpr int own_wish = -1;

constexpr Rgb white{1, 1, 1};
constexpr Rgb gold_rim{0.84f, 0.64f, 0.28f};
constexpr Rgb letter_paper{0.99f, 0.95f, 0.86f};
constexpr Rgb wax{0.82f, 0.14f, 0.18f};

// The user's wish without the characters that the font lacks.
std::string showable_wish(std::string_view wish) {
    std::string shown;
    // White space is only remembered here and written before the next character that can be shown.
    // So a run of it becomes one space, and none is left at either end: "☃ a  ☃ house ☃" becomes
    // "a house". `wrap_wish` depends on these single spaces.
    bool gap = false;
    for (size_t position = 0; position < wish.size();) {
        const char32_t character = next_character(wish, position);
        if (is_white_space(character)) {
            gap = !shown.empty();
        } else if (pixel_glyph(character).advance > 0) {
            if (gap) shown += ' ';
            gap = false;
            append_character(shown, character);
        }
    }
    // The result is never empty. `draw_own_wish` needs at least one line, since it subtracts 1
    // from an unsigned count, and it divides by the width of each line.
    return shown.empty() ? "Your wish" : shown;
}

// The parcel.

void draw_letter(const PartFrame& screen, const SantaVisit& visit) {
    const Vec2 foot{visit.parcel_x, visit.parcel_y};
    if (!std::isfinite(foot.x) || !std::isfinite(foot.y)) return;
    // `parcel_x` and `parcel_y` are the foot of the parcel. With the centre 12 higher, the rim
    // with its half height of 11.5 ends just above the ground.
    const PartFrame letter = screen.upright(foot - Vec2{0, 12});
    if (visit.parcel_landed) {
        // After landing the glow swings between 0.08 and 0.76, about once in 1.8 seconds.
        letter.soft_disc({0, 0}, 32, {1, 0.84f, 0.32f}, 0.42f + 0.34f * std::sin(3.5f * visit.parcel_age));
    } else {
        const Vec2 place = screen.at(foot);
        draw_gift_parachute(screen.target, place.x, place.y, place.y - 20 * screen.scale, visit.parcel_sway,
                            screen.scale);
    }
    draw_board(letter, {0, 1.5f}, {18.5f, 12.5f}, 3.2f, {0.14f, 0.1f, 0.08f}, 0.28f);
    draw_board(letter, {0, 0}, {17.5f, 11.5f}, 2.8f, {0.76f, 0.62f, 0.42f}, 0.98f);
    draw_board(letter, {0, 0}, {16, 10.2f}, 2.2f, letter_paper, 1);

    constexpr Vec2 flap_tip{0, 1};
    letter.triangle({-15, -9.5f}, {15, -9.5f}, flap_tip, {0.93f, 0.86f, 0.72f}, 0.95f);
    for (const float side : {-15.0f, 15.0f}) {
        letter.line({side, -9.5f}, flap_tip, 1.2f, {0.74f, 0.58f, 0.38f}, 0.85f);
    }
    // The seal covers the point where the two edges of the flap meet, so it has to follow them.
    letter.disc(flap_tip, 4.2f, wax, 0.98f);
    letter.soft_disc({-1, 0}, 1.8f, {1, 0.72f, 0.54f}, 0.75f);
}

void draw_greeting(const PartFrame& picture, float time, float fade) {
    draw_board(picture, {0, 0}, {15, 10}, 2.4f, gold_rim, 0.98f * fade, 0.08f);
    draw_board(picture, {0, 0}, {13.8f, 8.8f}, 2, {1, 0.97f, 0.88f}, fade, 0.08f);
    // The board is tilted by 0.08, but the lines are placed in the untilted frame. Sinking by 1
    // over a length of 15 makes them follow the tilt closely.
    for (const float y : {-4.0f, 0.0f, 4.0f}) {
        picture.line({-6, y}, {9, y + 1}, 1.1f, {0.7f, 0.56f, 0.4f}, 0.7f * fade);
    }
    picture.sparkle({-9, -1}, 6, fade, 2 * time);
}

void draw_snowflake_card(const PartFrame& picture, float time, float fade) {
    draw_board(picture, {0, 0}, {12, 15}, 2, {0.3f, 0.5f, 0.78f}, 0.98f * fade, -0.06f);
    draw_board(picture, {0, 0}, {10.8f, 13.8f}, 1.6f, {0.62f, 0.82f, 1}, fade, -0.06f);
    // Six arms, 60 degrees apart, turn by one radian per unit of time. At 7.5 they stay inside the
    // card's half width of 10.8 at each angle.
    for (int i = 0; i < 6; ++i) {
        picture.line({0, 0}, turned({7.5f, 0}, time + static_cast<float>(i) * pi / 3), 1.4f, white, fade);
    }
    picture.soft_disc({0, 0}, 2, white, fade);
}

void draw_opened_letter(const PartFrame& picture, float fade) {
    draw_board(picture, {0, 0}, {16, 11}, 2.4f, {0.76f, 0.6f, 0.4f}, 0.98f * fade, -0.12f);
    draw_board(picture, {0, 0}, {14.8f, 9.8f}, 2, letter_paper, fade, -0.12f);
    picture.triangle({-14, -8}, {13, -11}, {0, 2}, {0.92f, 0.84f, 0.7f}, 0.95f * fade);
    picture.disc({0, 1.5f}, 3.6f, wax, 0.98f * fade);
}

// What was inside rises out of the open parcel.
void draw_contents(const PartFrame& screen, const SantaVisit& visit) {
    const float time = visit.parcel_open;
    // The contents start to rise at 0.3 and arrive at 0.95, then fade from 1.35 to 1.7. The rise
    // is fast at first and slows down: half way through, at 0.625, `rise` is 1 - 0.125 = 0.875, so
    // the centre is already 24 + 43.75 above the parcel's foot.
    const float progress = clamp_to((time - 0.3f) / 0.65f, 0, 1);
    if (progress <= 0) return;
    const float left = 1 - progress;
    const float rise = 1 - left * left * left;
    const float size = rise + 0.6f;
    const float fade = clamp_to((1.7f - time) / 0.35f, 0, 1);
    const Vec2 centre{visit.parcel_x, visit.parcel_y - 24 - 50 * rise};
    // `size` is part of this frame's scale, so the pictures keep their own fixed units. The
    // sparkles further down use `screen` instead and have to multiply by `size` themselves.
    const PartFrame picture(screen.target, screen.at(centre), screen.scale * size, 1);

    picture.glow({0, 0}, 34, {1, 0.9f, 0.48f}, 0.65f * fade, 0.35f);
    switch (visit.parcel_kind) {
        case ParcelKind::WishCard:
            draw_greeting(picture, time, fade);
            break;
        case ParcelKind::HolidayCard:
            draw_snowflake_card(picture, time, fade);
            break;
        case ParcelKind::Letter:
        case ParcelKind::WishReply:
            draw_opened_letter(picture, fade);
            break;
    }
    if (progress <= 0.2f) return;
    for (int i = 0; i < 4; ++i) {
        const float angle = 2.4f * time + static_cast<float>(i) * pi / 2;
        const Vec2 around{26 * size * std::cos(angle), 18 * size * std::sin(angle)};
        screen.sparkle(centre + around, 5, 0.8f * fade, angle);
    }
}

void draw_parcel(const PartFrame& screen, const SantaVisit& visit) {
    if (!visit.parcel_active) return;
    if (visit.parcel_kind != ParcelKind::WishReply) {
        const Vec2 place = screen.at({visit.parcel_x, visit.parcel_y});
        // y grows downwards, so a parcel that still moves up has a negative speed and no parachute
        // yet.
        const bool parachute = !visit.parcel_landed && visit.parcel_vy >= 0;
        draw_gift_box(screen.target, place.x, place.y, visit.parcel_landed, parachute, visit.parcel_sway,
                      visit.parcel_age, visit.parcel_open, screen.scale);
    } else if (visit.parcel_open < 0.35f) {
        // The closed letter stays until 0.35, while its contents appear from 0.3 on. This short
        // overlap avoids a moment with nothing to see.
        draw_letter(screen, visit);
    }
    draw_contents(screen, visit);
}

// The card with the wishes to choose from.

constexpr float row_cell = 1.42f;
// Half the size of a row's paper. Rows stand 33 apart in `draw_open_card`, so two lit rims of half
// height 15.5 would still leave 2 between them. The same height decides there when a row may
// appear.
constexpr Vec2 row_half{110, 14.5f};
constexpr Rgb lit_rim{0.9f, 0.62f, 0.14f};
constexpr Rgb lit_paper{1, 0.91f, 0.64f};

// Both rows begin at their middle.
void draw_preset_row(const PartFrame& row, std::string_view wish, bool lit, float alpha) {
    if (lit) {
        draw_board(row, {0, 0}, {111, 15.5f}, 6.5f, lit_rim, alpha);
    } else {
        draw_board(row, {0, 0}, {110.8f, 15.3f}, 6.5f, {0.86f, 0.77f, 0.58f}, 0.9f * alpha);
    }
    draw_board(row, {0, 0}, row_half, 6, lit ? lit_paper : Rgb{1, 0.99f, 0.95f}, alpha);
    row.soft_disc({-100, 0}, 4.8f, {1, 0.8f, 0.24f}, 0.55f * alpha);
    row.sparkle({-100, 0}, 4.2f, alpha, 0);
    write(row, wish, {-90, 0}, row_cell, {0.22f, 0.14f, 0.09f}, alpha);
}

void draw_write_row(const PartFrame& row, bool lit, float alpha) {
    draw_board(row, {0, 0}, {110.9f, 15.4f}, 6.5f, lit ? lit_rim : Rgb{0.8f, 0.3f, 0.3f}, 0.9f * alpha);
    draw_board(row, {0, 0}, row_half, 6, lit ? lit_paper : Rgb{1, 0.96f, 0.93f}, alpha);

    const PartFrame pencil = row.upright({-106, 0});
    pencil.line({2.2f, 2.7f}, {11, -4.5f}, 3.2f, {0.98f, 0.78f, 0.2f}, alpha);
    pencil.line({10.1f, -3.75f}, {12.4f, -5.7f}, 3.2f, {0.96f, 0.56f, 0.62f}, alpha);
    pencil.triangle({3.4f, 1.3f}, {1, 4.2f}, {-0.6f, 5.7f}, {0.93f, 0.78f, 0.58f}, alpha);
    pencil.soft_disc({-0.2f, 5.3f}, 0.9f, {0.25f, 0.22f, 0.26f}, alpha);
    write(row, "Write a wish...", {-90, 0}, row_cell, {0.62f, 0.16f, 0.16f}, alpha);
}

void draw_open_card(const PartFrame& screen, const SantaVisit& visit) {
    const CardBox box = visit.card_box();
    const float left = 1 - clamp_to(visit.card_fade, 0, 1);
    // Quick at first, then slower: a `card_fade` of 0.5 gives 1 - 0.25 = 0.75 and a height of 0.2
    // + 0.6 = 0.8 of the box.
    const float shown = 1 - left * left;
    // It grows upwards and takes the title along.
    const float height = (0.2f + 0.8f * shown) * (box.bottom - box.top);
    const float top = box.bottom - height;
    const Vec2 middle{box.center_x, box.bottom - height / 2};
    draw_board(screen, middle + Vec2{0, 3}, {124, height / 2 + 2}, 11, {0.06f, 0.08f, 0.14f}, 0.4f);
    if (shown > 0.3f) {
        // The tail points at the anchor but stays within 104 of the middle. With its half width of
        // 8 it ends at 112, just before the rounded corner of the paper begins at 122 - 9.5 =
        // 112.5. The boards painted next cover its upper edge.
        const float tail = clamp_to(visit.card_anchor_x, box.center_x - 104, box.center_x + 104);
        screen.triangle({tail - 8, box.bottom - 1}, {tail + 8, box.bottom - 1}, {tail, box.bottom + 10},
                        {0.96f, 0.9f, 0.78f}, 0.98f);
    }
    draw_board(screen, middle, {123.5f, height / 2 + 1.5f}, 10.5f, gold_rim, 0.98f);
    draw_board(screen, middle, {122, height / 2}, 9.5f, {0.99f, 0.96f, 0.89f}, 0.99f);

    // Title and rows wait until the card is large enough, which is at a `card_fade` of about 0.26.
    if (shown <= 0.45f) return;
    const float alpha = clamp_to((shown - 0.45f) / 0.55f, 0, 1);
    const Vec2 title{box.center_x, top + 14.5f};
    draw_board(screen, title, {114, 9.5f}, 5.5f, {0.78f, 0.2f, 0.22f}, 0.95f * alpha);
    write_centred(screen, "MAKE A WISH", title, 1.45f, {1, 0.96f, 0.82f}, alpha);

    // A row comes out from under the title.
    float y = box.top + 44.5f;
    // The title moves up with the growing card while the rows have fixed places. A row fades in
    // over the first 5 px between the title's lower edge and its own upper edge. For the first row
    // this gap ends at 30 - 24 = 6, enough to show it fully. `y` is captured by reference, so each
    // call measures the current row.
    const auto out = [&] { return alpha * clamp_to((y - row_half.y - title.y - 9.5f) / 5, 0, 1); };
    const int lit = visit.state == SantaCard::RowHovered ? visit.row : -1;
    int row = 0;
    for (const uint8_t wish : visit.presets) {
        draw_preset_row(screen.upright({box.center_x, y}), preset_wish_text(wish % preset_wish_count), row == lit,
                        out());
        ++row;
        y += 33;
    }
    // After the loop `row` equals the number of presets, and that is the index under which the
    // writing row is hovered.
    draw_write_row(screen.upright({box.center_x, y}), row == lit, out());
}

// The chosen wish: the card folds into an orb, the orb rises as a star.

// As many words to a line as fit, at most four lines; a word that is too long stands alone.
std::vector<std::string_view> wrap_wish(std::string_view text, float cell, float widest) {
    constexpr size_t most_lines = 4;
    // These views point into the caller's text, which has to outlive them.
    std::vector<std::string_view> lines;
    for (size_t start = 0; start < text.size() && lines.size() < most_lines;) {
        size_t end = std::min(text.find(' ', start), text.size());
        // The first word is taken unmeasured, so a line always makes progress. Words are then
        // added while the line fits. In "a bb ccc", if only "a bb" fits, `end` stops at 4 and the
        // next line starts at 5, past the space. Text beyond the fourth line is dropped.
        while (end < text.size()) {
            const size_t next = std::min(text.find(' ', end + 1), text.size());
            if (measure_text(text.substr(start, next - start), cell) > widest) break;
            end = next;
        }
        lines.push_back(text.substr(start, end - start));
        start = end + 1;
    }
    return lines;
}

// `size` shrinks with the fold; the lines stay the same.
void draw_own_wish(const PartFrame& card, std::string_view wish, float size, float alpha) {
    constexpr float cell = 1.4f;
    constexpr float widest = 150;
    const std::string text = showable_wish(wish);
    const std::vector<std::string_view> lines = wrap_wish(text, cell, widest);
    // Lines are 11 * 1.4 = 15.4 apart and centred as a block: four of them stand at -23.1, -7.7,
    // 7.7 and 23.1.
    float y = -5.5f * cell * static_cast<float>(lines.size() - 1);
    for (const std::string_view line : lines) {
        // A single word can be wider than the limit. It gets smaller letters instead: a width of
        // 300 halves them.
        const float narrower = std::min(widest / measure_text(line, cell), 1.0f);
        write_centred(card, line, {0, y * size}, cell * narrower * size, {0.3f, 0.18f, 0.1f}, alpha);
        y += 11 * cell;
    }
}

void draw_orb(const PartFrame& orb, float fold) {
    // The orb waits until the fold has passed 0.12 and reaches full size at 1; a fold of 0.56
    // gives one half.
    const float size = clamp_to((fold - 0.12f) / 0.88f, 0, 1);
    if (size <= 0.01f) return;
    orb.glow({0, 0}, 34 * size + 20, {1, 0.86f, 0.28f}, 0.82f * size, 0.6f);
    orb.sparkle({0, 0}, 18 * size + 10, 1, 2.2f * fold);
    orb.sparkle({0, 0}, 11 * size + 6, 0.92f, 2.2f * fold + 0.78f);
    orb.soft_disc({0, 0}, 6 * size + 5, {1, 0.98f, 0.85f}, 0.96f);
}

void draw_folding_card(const PartFrame& screen, const SantaVisit& visit) {
    // The user may read the own wish before it folds.
    const bool own = visit.wish == own_wish;
    // A preset folds from the start. An own wish lies flat until 0.62 and then folds in the rest
    // of the time, so a `wish_t` of 0.81 is half a fold.
    const float fold = clamp_to(own ? (visit.wish_t - 0.62f) / 0.38f : visit.wish_t, 0, 1);
    const float turn = 0.78f * fold;
    // `turn` is both the angle and the loss of size: a full fold turns the card by 0.78 and leaves
    // 0.22 of it.
    const float size = std::max(1 - turn, 0.12f);
    const Vec2 half{86 * size, 64 * size};
    const float alpha = clamp_to(1 - 0.55f * fold, 0.25f, 0.98f);
    const PartFrame card = screen.upright({visit.wish_x, visit.wish_y});
    draw_board(card, {0, 0}, half + Vec2{2, 2}, 8 + 10 * fold, {0.96f, 0.76f, 0.28f}, alpha, turn);
    draw_board(card, {0, 0}, half, 7 + 10 * fold, {0.99f, 0.94f, 0.78f}, alpha, turn);

    const float reach = 0.82f * std::min(half.x, half.y);
    // On an own wish the creases stay invisible until the fold begins and are complete after a
    // quarter of it, so they don't cross the text while it is read.
    const float crease = 0.9f * alpha * (own ? std::min(4 * fold, 1.0f) : 1.0f);
    for (const float rise : {-0.65f * reach, 0.65f * reach}) {
        card.line({-reach, rise}, {reach, -rise}, 1.8f, {0.84f, 0.58f, 0.18f}, crease);
    }

    // The text fades in until `wish_t` is 0.12 and is gone after a third of the fold. It isn't
    // turned with the boards, and by then they have turned by just 0.26.
    const float text_alpha = clamp_to(1 - 3 * fold, 0, 1) * clamp_to(visit.wish_t / 0.12f, 0, 1);
    if (own && text_alpha > 0.01f) {
        draw_board(card, {0, 0}, half - Vec2{6, 6}, 6, {1, 0.98f, 0.9f}, 0.9f * text_alpha, turn);
        draw_own_wish(card, visit.wish_text, size, text_alpha);
    }
    draw_orb(card, fold);
}

void draw_wish_label(const PartFrame& star, std::string_view wish, float time) {
    constexpr float cell = 1.15f;
    std::string text = showable_wish(wish);
    // The limit counts characters, not bytes, so no UTF-8 sequence is cut. 22 characters stay
    // whole; 23 become 19 and three dots, which is 22 again.
    if (count_characters(text) > 22) text = std::string(first_characters(text, 19)) + "...";
    const float half_w = measure_text(text, cell) / 2;
    const float alpha = 0.95f * clamp_to(4 * time, 0, 1);
    constexpr Vec2 middle{0, 34};
    star.line({0, 12}, {0, 27}, 0.9f, {0.96f, 0.8f, 0.36f}, 0.8f * alpha);
    draw_board(star, middle, {7 + half_w, 7.5f}, 4, gold_rim, alpha);
    draw_board(star, middle, {6 + half_w, 6.5f}, 3.5f, {1, 0.97f, 0.88f}, alpha);
    write_centred(star, text, middle, cell, {0.4f, 0.22f, 0.1f}, alpha);
}

void draw_five_points(const PartFrame& star, float outer, float inner, float turn, Rgb colour) {
    constexpr float alpha = 0.99f;
    // Each triangle is one ray, with its base corners 36 degrees to either side of the tip.
    // Neighbours share these corners and leave a pentagon open in the middle, which the disc below
    // fills. Without a turn the first ray points straight up.
    for (int i = 0; i < 5; ++i) {
        const float angle = turn - pi / 2 + static_cast<float>(i) * two_pi / 5;
        star.triangle(turned({outer, 0}, angle), turned({inner, 0}, angle - pi / 5), turned({inner, 0}, angle + pi / 5),
                      colour, alpha);
    }
    star.soft_disc({0, 0}, 1.02f * inner, colour, alpha);
}

void draw_wish_star(const PartFrame& screen, const SantaVisit& visit) {
    const PartFrame star = screen.upright({visit.wish_x, visit.wish_y});
    const float time = visit.wish_time;
    // The label comes first so that the star covers the upper end of its string.
    if (visit.wish == own_wish) draw_wish_label(star, visit.wish_text, time);

    const float size = 0.82f + 0.18f * std::sin(5 * time);
    const float turn = 0.25f * std::sin(0.8f * time);
    star.glow({0, 0}, 44 * size, {1, 0.84f, 0.26f}, 0.8f, 0.5f);
    // The same star, slightly larger and darker, serves as the rim.
    draw_five_points(star, 20 * size + 1.6f, 9.2f * size + 1, turn, {0.78f, 0.46f, 0.06f});
    draw_five_points(star, 20 * size, 9.2f * size, turn, {1, 0.82f, 0.22f});
    star.soft_disc({-2.3f * size, -2.76f * size}, 4.14f * size, {1, 0.98f, 0.8f}, 0.85f);
    star.sparkle({0, 0}, 26 * size, 0.8f, turn + 0.4f);
    star.sparkle({0, 0}, 17 * size, 1, 1.6f * time);
    star.sparkle({0, 0}, 10, 0.92f, 1.6f * time + 0.78f);
}

}  // namespace

void draw_wish_card(const PixelBuffer& target, const SantaVisit& visit, const SleighGround& ground, float scale) {
    const PartFrame screen(target, {}, scale, 1);
    if (visit.orb_active) {
        const Vec2 orb{visit.orb_x, visit.orb_y};
        screen.soft_disc(orb, 22, {1, 0.85f, 0.25f}, 0.65f);
        screen.sparkle(orb, 15, 1, 0.3f);
    }

    // The parcel leaves the sleigh from behind and falls past it in front.
    const bool parcel_in_front = visit.parcel_active && !visit.parcel_landed && visit.parcel_y > visit.y + 24;
    // Just one of the two calls to `draw_parcel` takes place in a frame. A landed parcel is
    // painted before the sleigh, and the parcel is drawn even when no sleigh flies.
    if (!parcel_in_front) draw_parcel(screen, visit);
    if (visit.flying) draw_santa_sleigh(target, visit, ground, scale);
    if (parcel_in_front) draw_parcel(screen, visit);

    switch (visit.state) {
        case SantaCard::Open:
        case SantaCard::RowHovered:
            draw_open_card(screen, visit);
            break;
        case SantaCard::Lifting:
            draw_folding_card(screen, visit);
            break;
        case SantaCard::Rising:
            draw_wish_star(screen, visit);
            break;
        case SantaCard::None:
        case SantaCard::Answering:
            break;
    }
}
