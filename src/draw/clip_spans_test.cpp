/*
 * Checks the clipping on small frames with known edges: which pixels survive a clipped draw, which
 * stretches of a row stay open, and which columns a rainbow row paints.
 */
#include "draw/clip_spans.h"

#include "draw/test_frame.h"

#include <gtest/gtest.h>

TEST(ClippedParticle, WindowsKeepTheirPixels) {
    TestFrame frame(20, 10, 7);
    const std::vector<Rect> windows{{-5, -5, 2, 2}, {100, 0, 200, 9}};
    // At scale 2 this covers columns 8 and 9 for the outer call; the inner one, at scale 1, keeps
    // column 4.
    const Rect active{4, 0, 5, 20};
    const auto paint_all = [&] { std::fill(frame.pixels.begin(), frame.pixels.end(), 9u); };
    draw_particle_clipped(frame.buffer, {1, 0, 15, 10}, windows, &active, 2.0f, [&] {
        // One clipped drawing inside another.
        draw_particle_clipped(frame.buffer, {0, 0, 20, 10}, {}, &active, 1.0f, paint_all);
    });
    EXPECT_EQ(frame.at(0, 0), 9u);  // covered, but outside of the particle's box
    EXPECT_EQ(frame.at(3, 3), 7u);
    EXPECT_EQ(frame.at(4, 3), 7u);
    EXPECT_EQ(frame.at(5, 3), 9u);
    EXPECT_EQ(frame.at(8, 9), 7u);
    EXPECT_EQ(frame.at(9, 9), 7u);
    EXPECT_EQ(frame.at(10, 9), 9u);
}

TEST(OpenSpans, AreWhatNoWindowCovers) {
    struct Case {
        std::vector<Rect> windows;
        std::vector<RowSpan> open;
    };
    std::vector<RowSpan> covered;
    std::vector<RowSpan> open;
    // At y = 50: no window; two that overlap; one that ends at 50 and one that starts at 51; one
    // inside a wider one; one without width, which splits the row.
    for (const Case& c :
         {Case{{}, {{0, 500}}}, Case{{{200, 0, 400, 60}, {100, 50, 300, 51}}, {{0, 100}, {400, 500}}},
          Case{{{100, 0, 300, 50}, {10, 51, 20, 60}}, {{0, 500}}}, Case{{{-10, 0, 600, 60}, {50, 0, 60, 60}}, {}},
          Case{{{300, 0, 300, 60}}, {{0, 300}, {300, 500}}}}) {
        collect_open_spans(c.windows, 50, 0, 500, covered, open);
        EXPECT_EQ(open, c.open) << c.windows.size();
    }
}

TEST(RainbowRow, IsRedOutsideAndVioletInside) {
    TestFrame frame(100, 1);
    RainbowRow row{frame.buffer.row(0), 100, 100.0f, 0.0f, 90.0f, 40.0f, 0.5f, 0, 0};
    // Columns 10 to 49 lie 89.5 to 50.5 px from the centre, inside the band of 50 to 90.
    EXPECT_EQ(span_rainbow_row(row, 60, 100), (std::pair{0, 0}));
    EXPECT_EQ(span_rainbow_row(row, -20, 30), (std::pair{10, 30}));
    EXPECT_EQ(span_rainbow_row(row, 30, 200), (std::pair{30, 50}));
    EXPECT_EQ(row.first, 10);
    EXPECT_EQ(row.end, 50);
    const auto channel = [&](int x, int shift) { return (frame.at(x, 0) >> shift) & 255u; };
    EXPECT_GT(channel(14, 16), channel(14, 0));
    EXPECT_LT(channel(45, 16), channel(45, 0));
    // Full weight in mid-band: 255 x 0.5 + 0.5 = 128 where the pixel held 0.
    EXPECT_EQ(channel(30, 24), 128u);
}
