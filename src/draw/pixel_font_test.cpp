/*
 * Draws short texts into small in-memory frames and checks single pixels, sums of alpha and
 * measured widths. Most cases use white with cells of one pixel, so that a lit cell is a whole
 * pixel and expected values can be counted by hand. The later cases compare two drawings of one
 * text: kept strokes against direct ones, and a cut frame against a larger one.
 */
#include "draw/pixel_font.h"

#include "draw/test_frame.h"

#include <gtest/gtest.h>

#include <limits>
#include <utility>

namespace {

constexpr Rgb white{1, 1, 1};

// Sum of alpha in units of one full pixel: two pixels at half alpha count as one.
float ink(const TestFrame& frame) {
    float sum = 0;
    for (const uint32_t pixel : frame.pixels) sum += static_cast<float>(pixel >> 24) / 255.0f;
    return sum;
}

}  // namespace

TEST(PixelFont, TextIsAsWideAsItsGlyphsWithoutAGapAtTheEnd) {
    struct Case {
        std::string_view text;
        float cell;
        float width;
    };
    // Two letters of 5 cells and the gap of 1 make 11 cells, 22 px at 2 px each. Characters
    // outside the font, a cut-off UTF-8 sequence and a cell that is zero, negative or infinite add
    // no width.
    for (const Case& c :
         {Case{"AB", 2, 22}, Case{"A?B", 2, 22}, Case{"i l", 1, 10}, Case{"", 2, 0}, Case{"?\xE2\x98\x83\xC3", 2, 0},
          Case{"AB", 0, 0}, Case{"AB", -1, 0}, Case{"AB", std::numeric_limits<float>::infinity(), 0}}) {
        EXPECT_FLOAT_EQ(measure_text(c.text, c.cell), c.width) << c.text;
    }
}

TEST(PixelFont, ShowsLettersThatItLacksAsTheirNearestOnes) {
    for (const auto& [text, plain] :
         {std::pair{"Ôõmý", "Oomy"}, {"Łódź, Æœ", "Lodz, Ao"}, {"ſ×ČžŰ", "sxCzU"}, {"Tặng ở Țară", "Tang o Tara"}}) {
        TestFrame frame(80, 16);
        TestFrame expected(80, 16);
        draw_text(frame.buffer, text, {2, 6}, 1.0f, 1.0f, white, 1.0f);
        draw_text(expected.buffer, plain, {2, 6}, 1.0f, 1.0f, white, 1.0f);
        EXPECT_EQ(frame.pixels, expected.pixels) << text;
    }
    EXPECT_FLOAT_EQ(measure_text("ß", 1), 5);
}

TEST(PixelFont, LettersKeepTheirDots) {
    for (const char* letter : {"Ä", "Ë", "Ï", "Ö", "Ü", "ä", "ë", "ï", "ö", "ü", "ÿ"}) {
        TestFrame frame(16, 16);
        // The middle at 6.5 puts the seven body rows on pixel rows 3 to 9, so the dots fall on row
        // 3 and row 4 must stay blank.
        draw_text(frame.buffer, letter, {2, 6.5f}, 1.0f, 1.0f, white, 1.0f);
        int dots = 0;
        for (int x = 0; x < 16; ++x) {
            dots += frame.alpha(x, 3) == 255;
            EXPECT_EQ(frame.alpha(x, 4), 0) << letter;
        }
        EXPECT_EQ(dots, 2) << letter;
        EXPECT_GT(ink(frame), 8) << letter;
    }
}

TEST(PixelFont, SmallTextLightsWholeCells) {
    TestFrame frame(30, 20);
    draw_text(frame.buffer, "L i", {3, 8.5f}, 1.0f, 1.0f, white, 1.0f);
    // Rows 5 to 11; the L's foot is five cells wide, a space takes two cells and its gap.
    EXPECT_EQ(frame.at(3, 5), 0xFFFFFFFF);
    EXPECT_EQ(frame.at(4, 5), 0u);
    EXPECT_EQ(frame.at(7, 11), 0xFFFFFFFF);
    EXPECT_EQ(frame.at(7, 12), 0u);
    EXPECT_EQ(frame.at(13, 5), 0xFFFFFFFF);
    EXPECT_FLOAT_EQ(ink(frame), 11 + 9);

    TestFrame between(30, 20);
    // Half a pixel further right, the one-pixel stem covers half of column 3 and half of column 4:
    // 127.5 rounds to 128 in both.
    draw_text(between.buffer, "L", {3.5f, 8.5f}, 1.0f, 1.0f, white, 1.0f);
    EXPECT_EQ(between.alpha(3, 5), 128);
    EXPECT_EQ(between.alpha(4, 5), 128);
}

TEST(PixelFont, KeptStrokesLookLikeFreshOnes) {
    // Cells up to 12 px come from the store, in eighths of a pixel; a little more is drawn directly.
    TestFrame kept(120, 130);
    TestFrame direct(120, 130);
    // Both coordinates are whole eighths, so rounding to the store's steps moves nothing and the
    // two drawings can be compared pixel by pixel.
    draw_text(kept.buffer, "g", {10.25f, 60.5f}, 12.0f, 2.0f, white, 0.8f);
    draw_text(direct.buffer, "g", {10.25f, 60.5f}, 12.0001f, 2.0f, white, 0.8f);
    for (size_t i = 0; i < kept.pixels.size(); ++i) ASSERT_LE(difference(kept.pixels[i], direct.pixels[i]), 2) << i;
    EXPECT_GT(ink(kept), 1000);

    TestFrame again(120, 130);
    draw_text(again.buffer, "g", {10.25f, 60.5f}, 12.0f, 2.0f, white, 0.8f);
    EXPECT_EQ(again.pixels, kept.pixels);
    release_glyphs();
}

TEST(PixelFont, TextIsCutAtTheEdges) {
    for (const float scale : {1.0f, 2.0f}) {
        for (const Vec2 place : {Vec2{-4, 2}, Vec2{17, 8}, Vec2{3, -2}, Vec2{3, 18}}) {
            TestFrame small(20, 16);
            TestFrame large(60, 56);
            draw_text(small.buffer, "gW", place, 1.5f, scale, white, 1.0f);
            // The shift is a whole number of pixels, which keeps the text's position within a
            // pixel the same; only the cut at the small frame's edges differs.
            draw_text(large.buffer, "gW", place + Vec2{20, 20}, 1.5f, scale, white, 1.0f);
            for (int y = 0; y < 16; ++y) {
                for (int x = 0; x < 20; ++x) ASSERT_LE(difference(small.at(x, y), large.at(x + 20, y + 20)), 1);
            }
        }
    }
}
