/*
 * Drops far more leaves and petals than fit and checks the limits that `leaves.cpp` keeps. The
 * random scatter is left in, so most checks are bounds rather than exact counts.
 */
#include "world/weather/leaves.h"

#include "world/world.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

namespace {

constexpr uint8_t petal = 2;
constexpr uint8_t leaf = 0;

size_t fading(const std::vector<RestingLeaf>& leaves) {
    return static_cast<size_t>(std::count_if(leaves.begin(), leaves.end(), [](const auto& one) { return one.fading; }));
}

}  // namespace

TEST(Leaves, TheGroundHoldsSoMany) {
    World world(1920, 1080, {});
    rest_leaf_on_ground(world, {-50, 1080}, 6, 0, 0, petal);
    // NaN must find no strip, just like a point left of the monitor.
    rest_leaf_on_ground(world, {NAN, 1080}, 6, 0, 0, petal);
    EXPECT_TRUE(world.ground_leaves.empty());
    // The last 220 begin at i = 280, so the oldest left lies near x = 840. Fading starts at 205,
    // which leaves about 15 fading at the end.
    for (int i = 0; i < 500; ++i) rest_leaf_on_ground(world, {static_cast<float>(i * 3), 1080}, 6, 0, 0, petal);
    EXPECT_EQ(world.ground_leaves.size(), 220u);
    EXPECT_GT(world.ground_leaves.front().x, 700);
    EXPECT_GT(fading(world.ground_leaves), 10u);

    // Leaves pile up in a heap, but not for ever.
    world.ground_leaves.clear();
    // 960 is the middle of a heap. All land within 5 px of it and so count as neighbours of each
    // other, until five lie there.
    for (int i = 0; i < 100; ++i) rest_leaf_on_ground(world, {960, 1080}, 6, 0, 0, leaf);
    EXPECT_GE(world.ground_leaves.size(), 5u);
    EXPECT_LE(world.ground_leaves.size(), 9u);
}

TEST(Leaves, AWindowHoldsAsManyAsItsWidthAllows) {
    World world(1920, 1080, {});
    struct Case {
        float width;
        uint8_t shape;
        size_t most;
    };
    const Case cases[] = {{100, leaf, 6}, {100, petal, 5}, {560, leaf, 20}, {560, petal, 13}, {1200, petal, 14}};
    WindowHandle window = 1;
    for (const Case& top : cases) {
        // A fresh handle starts each case with an empty list.
        ++window;
        for (int i = 0; i < 2000; ++i) {
            const float x = static_cast<float>(i % 97) / 97 * top.width;
            rest_leaf_on_window(world, window, x, top.width, 6, 0, 0, top.shape);
        }
        EXPECT_LE(world.window_leaves[window].size(), top.most) << top.width;
        // Four always fit, because crowding refuses nobody before that.
        EXPECT_GE(world.window_leaves[window].size(), std::min<size_t>(top.most, 4)) << top.width;
    }
}
