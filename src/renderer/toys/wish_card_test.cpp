/*
 * Checks the wish card by its pixels. Each test paints a visit, changes only the wish text and
 * compares the two pictures, so no stored images are needed. One covers the star's label, the
 * other the text on the folding card.
 */
#include "draw/test_frame.h"
#include "renderer/toys/toys.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <string>
#include <utility>
#include <vector>

namespace {

// `wish` keeps its default, which has to mean the user's own wish, because the text isn't drawn
// otherwise.
SantaVisit visit_in(SantaCard state, const std::string& own_wish = {}) {
    SantaVisit visit;
    visit.state = state;
    visit.wish_text = own_wish;
    visit.wish_x = visit.card_anchor_x = 200;
    visit.wish_y = 150;
    visit.card_anchor_y = visit.ground = 290;
    visit.world_width = 400;
    visit.presets = {1, 2, 3, 4};
    return visit;
}

std::vector<uint32_t> picture_of(const SantaVisit& visit) {
    TestFrame frame(400, 300);
    draw_wish_card(frame.buffer, visit, {visit.ground, visit.ground, visit.ground}, 1);
    return frame.pixels;
}

// The box of the pixels in which two pictures differ.
PixelBox changes(const std::vector<uint32_t>& one, const std::vector<uint32_t>& other) {
    // The box starts inside out. Equal pictures leave it so, and its negative width then fails the
    // check for a minimum width.
    PixelBox box{400, 300, 0, 0};
    for (int i = 0; i < 400 * 300; ++i) {
        if (one[static_cast<size_t>(i)] == other[static_cast<size_t>(i)]) continue;
        box = {std::min(box.x0, i % 400), std::min(box.y0, i / 400), std::max(box.x1, i % 400 + 1),
               std::max(box.y1, i / 400 + 1)};
    }
    return box;
}

}  // namespace

TEST(WishCard, NamesTheStarAfterTheWish) {
    for (const auto& [typed, shown] : {
             std::pair{"", "Your wish"},
             std::pair{"雪", "Your wish"},
             std::pair{"☃ a  ☃ house ☃", "a house"},
             std::pair{"A wish of 23 characters", "A wish of 23 charac..."},
         }) {
        SantaVisit star = visit_in(SantaCard::Rising, typed);
        star.wish_time = 1;
        const auto picture = picture_of(star);
        star.wish_text = shown;
        EXPECT_EQ(picture, picture_of(star)) << typed;
        // Proves that the label is drawn at all; without one, the equality above would hold for
        // each text.
        star.wish_text = "Another";
        EXPECT_NE(picture, picture_of(star)) << typed;
    }
}

TEST(WishCard, KeepsAnOwnWishOnTheCard) {
    SantaVisit card = visit_in(SantaCard::Lifting, ".");
    // Before 0.62 an own wish is still unfolded and its text fully visible.
    card.wish_t = 0.4f;
    const auto almost_empty = picture_of(card);
    for (const char* wish : {"MMMMMMMMMMMMMMMMMMMMMMMMMMMMMMMMMMMMMMMMMMMMMMMMMMMMMMMMMMMM",
                             "MMMMMMMMMMMMMM MMMMMMMMMMMMMM MMMMMMMMMMMMMM MMMMMMMMMMMMMM M M M M M M M M"}) {
        card.wish_text = wish;
        const PixelBox text = changes(almost_empty, picture_of(card));
        // 76 is half the widest line, 75, and one pixel for soft edges. 58 is the inner paper's
        // half height, 64 - 6.
        EXPECT_GE(text.x0, 200 - 76) << wish;
        EXPECT_LE(text.x1, 200 + 76) << wish;
        EXPECT_GT(text.x1 - text.x0, 100) << wish;
        EXPECT_GE(text.y0, 150 - 58) << wish;
        EXPECT_LE(text.y1, 150 + 58) << wish;
    }
}
