/*
 * Checks how drawing is tracked in tiles of 16 x 16 px: which tiles a box marks, how marked tiles
 * join into boxes, when a whole picture counts as dirty and which buffer's drawing is recorded.
 * The marking tests start from clean_tiles, because a newly made DirtyTiles is dirty all over. The
 * last two tests compare layouts of pictures and turn float areas into pixel boxes.
 */
#include "draw/dirty_tiles.h"

#include "draw/test_frame.h"

#include <gtest/gtest.h>

#include <cmath>

namespace {

DirtyTiles clean_tiles(int width, int height) {
    DirtyTiles tiles(width, height);
    tiles.clear();
    return tiles;
}

}  // namespace

TEST(DirtyTiles, BoxesMarkTheTilesThatTheyTouch) {
    struct Case {
        PixelBox box;
        int tiles;
        PixelBox marked;
    };
    // 121 x 68 tiles; the last column is one pixel wide, the last row nine high.
    for (const Case& c : {Case{{0, 0, 16, 16}, 1, {0, 0, 16, 16}}, Case{{15, 0, 17, 1}, 2, {0, 0, 32, 16}},
                          Case{{1920, 1080, 1921, 1081}, 1, {1920, 1072, 1921, 1081}},
                          Case{{0, 20, 1921, 60}, 121 * 3, {0, 16, 1921, 64}},
                          Case{{-500, -3, 5000, 9000}, 121 * 68, {0, 0, 1921, 1081}}}) {
        DirtyTiles tiles = clean_tiles(1921, 1081);
        tiles.mark(c.box);
        EXPECT_EQ(tiles.count(), c.tiles);
        EXPECT_EQ(tiles.boxes(), std::vector{c.marked});
    }
    DirtyTiles tiles = clean_tiles(100, 100);
    // A box without width marks nothing, though it has a height.
    tiles.mark({5, 5, 5, 9});
    EXPECT_TRUE(tiles.boxes().empty());
}

TEST(DirtyTiles, JoinToFewBoxes) {
    DirtyTiles tiles = clean_tiles(1000, 100);
    for (const PixelBox& box : {PixelBox{0, 0, 32, 48}, {64, 0, 80, 16}, {64, 32, 80, 64}, {992, 16, 1000, 100}}) {
        tiles.mark(box);
    }
    // This touches column 1 alone, while the box above it spans columns 0 and 1. Rows join where
    // their spans match, so it becomes a box of its own. Boxes are ordered by top row, then by
    // left edge.
    tiles.mark({16, 48, 32, 49});
    EXPECT_EQ(tiles.boxes(),
              (std::vector<PixelBox>{
                  {0, 0, 32, 48}, {64, 0, 80, 16}, {992, 16, 1000, 100}, {64, 32, 80, 64}, {16, 48, 32, 64}}));
}

TEST(DirtyTiles, StartAllDirtyAndStaySoUntilCleared) {
    EXPECT_TRUE(DirtyTiles().all_dirty);
    EXPECT_TRUE(DirtyTiles().boxes().empty());
    DirtyTiles tiles(40, 20);
    EXPECT_EQ(tiles.count(), 6);
    EXPECT_EQ(tiles.boxes(), (std::vector{PixelBox{0, 0, 40, 20}}));
    tiles.clear();
    tiles.mark({0, 0, 1, 1});
    tiles.resize(40, 20);
    EXPECT_EQ(tiles.count(), 1);
    // 40 and 41 px both need three columns, yet a new size in pixels makes everything dirty; the
    // same size above kept its one mark.
    tiles.resize(41, 20);
    EXPECT_TRUE(tiles.all_dirty);
}

TEST(DirtyTiles, MergingLosesNothing) {
    DirtyTiles tiles = clean_tiles(200, 200);
    DirtyTiles other = clean_tiles(200, 200);
    tiles.mark({0, 0, 1, 1});
    other.mark({190, 190, 191, 191});
    tiles.merge(other);
    EXPECT_EQ(tiles.count(), 2);
    // Both widths need 13 columns, but the pixel sizes differ, so even a clean set makes
    // everything dirty.
    tiles.merge(clean_tiles(201, 200));
    EXPECT_TRUE(tiles.all_dirty);
}

TEST(DirtyTiles, OnlyTheFrameBeingDrawnIsMarked) {
    TestFrame frame(64, 64);
    TestFrame sprite(64, 64);
    DirtyTiles tiles = clean_tiles(64, 64);
    {
        const FrameTarget drawing(frame.buffer, tiles);
        mark_dirty_rect(sprite.buffer, {0, 0, 64, 64});
        EXPECT_EQ(tiles.count(), 0);
        DirtyTiles inner = clean_tiles(64, 64);
        {
            const FrameTarget nested(sprite.buffer, inner);
            mark_dirty_rect(sprite.buffer, {0, 0, 1, 1});
        }
        // Once the nested target is gone the outer one counts again, and a view of the frame's top
        // rows still counts as the frame.
        mark_dirty_rect(frame.buffer.top_rows(20), {0, 0, 1, 1});
        EXPECT_EQ(inner.count(), 1);
        EXPECT_EQ(tiles.count(), 1);
    }
    mark_dirty_rect(frame.buffer, {0, 0, 64, 64});
    EXPECT_EQ(tiles.count(), 1);
}

TEST(KeptTiles, ChangeWhereOtherPicturesLie) {
    struct Laid {
        PixelBox box;
        uint32_t picture;
    };
    const Laid wide{{0, 0, 64, 16}, 1};
    const Laid narrow{{20, 0, 30, 20}, 2};
    struct Case {
        std::vector<Laid> before;
        std::vector<Laid> now;
        int changed;
    };
    // Of the 4 x 2 tiles, wide covers the top four and narrow two in column 1. They share one
    // tile, so swapping their order changes just that one.
    for (const Case& c : {Case{{wide, narrow}, {wide, narrow}, 0},
                          {{wide}, {wide, narrow}, 2},
                          {{wide}, {}, 4},
                          {{narrow, wide}, {wide, narrow}, 1},
                          {{wide}, {{wide.box, 3}}, 4}}) {
        KeptTiles before;
        KeptTiles now;
        for (KeptTiles* kept : {&before, &now}) {
            kept->resize(64, 32);
            kept->lay({0, 0, 64, 32}, 9);  // forgotten
            kept->resize(64, 32);
        }
        for (const Laid& laid : c.before) before.lay(laid.box, laid.picture);
        for (const Laid& laid : c.now) now.lay(laid.box, laid.picture);
        DirtyTiles changed = clean_tiles(64, 32);
        now.mark_changes(before, changed);
        EXPECT_EQ(changed.count(), c.changed);
    }
}

TEST(PixelBuffer, AnAreaBecomesTheWholePixelsInside) {
    const TestFrame frame(100, 50);
    // Low edges round down, 1.5 to 1. The exclusive high edges end one past the rounded-up value:
    // 3.5 and 4.0 both give 5, and 0.0 gives 1.
    EXPECT_EQ(pixel_box(frame.buffer, 1.5f, 2.0f, 3.5f, 4.0f), (PixelBox{1, 2, 5, 5}));
    EXPECT_EQ(pixel_box(frame.buffer, -1e30f, -5.0f, 1e30f, 0.0f), (PixelBox{0, 0, 100, 1}));
    for (const float outside : {-0.5f, 100.0f, 1e30f, INFINITY, NAN}) {
        EXPECT_TRUE(pixel_box(frame.buffer, outside, 0.0f, outside, 10.0f).empty()) << outside;
    }
    // 99 pixels can't hold 100 x 50, so the box is empty whatever the area.
    const PixelBuffer too_short{frame.buffer.pixels.first(99), 100, 50};
    EXPECT_TRUE(pixel_box(too_short, 0.0f, 0.0f, 10.0f, 10.0f).empty());
}
