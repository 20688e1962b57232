#include "draw/app_icon.h"

#include <gtest/gtest.h>

TEST(AppIcon, AWhiteFlakeOnABlueDisc) {
    const auto icon = render_app_icon(32);
    ASSERT_EQ(icon.size(), 32u * 32u);
    const auto at = [&](size_t column, size_t row) { return icon[row * 32 + column]; };
    EXPECT_EQ(at(0, 0) >> 24, 0u);
    EXPECT_EQ(at(31, 31) >> 24, 0u);
    EXPECT_EQ(at(18, 16), 0xFFFFFFFFu);  // on the arm to the right
    EXPECT_EQ(at(16, 28), 0xFF2D7AEAu);  // between the two lower arms
    EXPECT_TRUE(render_app_icon(0).empty());
}
