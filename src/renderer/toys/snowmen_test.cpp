/*
 * Finds the first and last row that draw_snowman marks and checks how they shift when the head
 * loses its hat and scarf.
 */
#include "draw/test_frame.h"
#include "renderer/toys/toys.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace {

// Rows that show something, top and bottom.
std::pair<int, int> rows_of(const Snowball& ball) {
    // A blank frame yields {200, -1}, so the top lies below the bottom.
    TestFrame frame(200, 200);
    draw_snowman(frame.buffer, ball, 1);
    int top = 200;
    int bottom = -1;
    for (int y = 0; y < 200; ++y) {
        const uint32_t* row = frame.buffer.row(y);
        if (std::none_of(row, row + 200, [](uint32_t pixel) { return pixel != 0; })) continue;
        top = std::min(top, y);
        bottom = y;
    }
    return {top, bottom};
}

}  // namespace

TEST(Snowmen, ShowWhatTheyWear) {
    Snowball head = make_snowball(1, 100, 100);
    head.radius = 20;
    head.role = SnowballRole::Head;
    const int hat_top = rows_of(head).first;
    EXPECT_LT(hat_top, 65);
    EXPECT_GT(rows_of(head).second, 125);  // the scarf
    // Bits 0 and 2 take away hat and scarf.
    head.accessory_flags = 5;
    // The soft rim decides the row: 100 - 20 - 0.9 = 79.1.
    EXPECT_EQ(rows_of(head).first, 79);
    EXPECT_LT(rows_of(head).second, 123);
    head.accessory_flags = 0;
    head.hat = SnowmanHat::None;
    EXPECT_EQ(rows_of(head).first, 79);
}
