/*
 * Checks the frost in the screen corners: its squares fit the screen, its crystals are strong at
 * the corner and thin out inward, and they are grown again only when needed.
 */
#include "world/weather/frost.h"

#include "world/weather/frost_growth.h"

#include <gtest/gtest.h>

#include <algorithm>

TEST(Frost, CornersFitTheScreen) {
    EXPECT_EQ(frost_sizes(1920, 1080), (FrostSizes{317, 413}));
    EXPECT_EQ(frost_sizes(31, 1080), FrostSizes{});
    // On a low screen the two squares share the height: 16 + 20 is just the 36 px there are.
    EXPECT_EQ(frost_sizes(5000, 36), (FrostSizes{16, 20}));
    const FrostSizes wide = frost_sizes(5000, 600);
    EXPECT_LE(wide.upper + wide.lower, 600);
}

TEST(Frost, CrystalsReachFromTheCornerInward) {
    const FrostCorners frost(800, 600);
    for (const FrostLayer& layer : frost.layers) {
        const auto strongest = [&](int from, int to) {
            float most = 0;
            for (int y = from; y < to; ++y) {
                for (int x = from; x < to; ++x) {
                    most = std::max(most, layer.coverage[static_cast<size_t>(y * layer.size + x)]);
                }
            }
            return most;
        };
        EXPECT_GT(strongest(0, layer.size / 4), 0.3f);
        EXPECT_LT(strongest(layer.size * 7 / 8, layer.size), 0.1f);
        EXPECT_GT(layer.rows_used, layer.size / 2);
        EXPECT_LE(*std::max_element(layer.row_extents.begin(), layer.row_extents.end()), layer.size);
    }
    EXPECT_EQ(frost.layers[0].coverage, FrostCorners(800, 600).layers[0].coverage);
    EXPECT_NE(frost.layers[0].coverage, frost.layers[1].coverage);
}

TEST(Frost, GrowsAnewOnlyForAnotherSize) {
    FrostCorners frost(800, 600);
    frost.thaw_mask[5] = 0;
    // After one pixel more the generation must read 1, yet the cell wiped above has to be frosted
    // again.
    frost.resize(801, 600);
    EXPECT_EQ(frost.generation, 1u);
    EXPECT_EQ(frost.thaw_mask[5], 1);
    frost.resize(1600, 900);
    EXPECT_EQ(frost.generation, 2u);
    EXPECT_EQ(frost.cols, 1600 / 12 + 1);
    frost.clear();
    // Once cleared, the frost must not come back through a mere change of size.
    frost.resize(800, 600);
    EXPECT_TRUE(frost.thaw_mask.empty());
}
