/*
 * Draws one bubble on an otherwise zero frame of 600 by 200 px and reduces the result to the
 * smallest box around the changed pixels and whether each of them lies in a marked tile. The test
 * checks both for a monitor 300 px wide: near its two edges, at its top and with hardly any
 * opacity.
 */
#include "shell/speech_bubble.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace {

struct Drawn {
    // Inside out at first, so that the first pixel found sets all four edges. x1 and y1 are
    // exclusive, and x1 stays 0 if nothing was drawn.
    PixelBox box{1000, 1000, 0, 0};
    bool all_marked = true;
};

Drawn draw(const SpeechBubble& bubble) {
    std::vector<uint32_t> pixels(600 * 200);
    const PixelBuffer frame{pixels, 600, 200};
    DirtyTiles tiles(600, 200);
    tiles.clear();
    draw_speech_bubble(frame, tiles, bubble, 1);
    Drawn drawn;
    for (int y = 0; y < 200; ++y) {
        for (int x = 0; x < 600; ++x) {
            if (frame.row(y)[x] == 0) continue;
            PixelBox& box = drawn.box;
            box = {std::min(box.x0, x), std::min(box.y0, y), std::max(box.x1, x + 1), std::max(box.y1, y + 1)};
            // One bit for each tile of 16 by 16 px, 64 to a word: the pixel at x 20, y 40 belongs
            // to column 1 of row 2.
            const int tile = y / 16 * tiles.columns + x / 16;
            drawn.all_marked &= (tiles.words[static_cast<size_t>(tile / 64)] >> (tile % 64) & 1) != 0;
        }
    }
    return drawn;
}

}  // namespace

TEST(SpeechBubble, StaysOnItsMonitorAboveTheHead) {
    SpeechBubble bubble{.text = "Hi", .x = 5, .y = 150, .left = 0, .right = 300, .alpha = 1};
    for (const float x : {5.0f, 150.0f, 295.0f}) {
        bubble.x = x;
        const auto [box, all_marked] = draw(bubble);
        EXPECT_TRUE(all_marked);
        EXPECT_GE(box.x0, 9);
        EXPECT_LE(box.x1, 291);
        EXPECT_NEAR(box.x1 - box.x0, 161, 2);
        EXPECT_NEAR(box.y1, 150 - 31 + 9 + 3, 2);  // the tail's tip and its shadow
    }
    bubble.y = 0;
    EXPECT_NEAR(draw(bubble).box.y0, 6 + 9, 2);
    bubble.alpha = 0.005f;
    EXPECT_EQ(draw(bubble).box.x1, 0);
}
