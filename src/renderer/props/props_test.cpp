/*
 * Draws props into a test frame and checks the box of the pixels that show, so size and place are
 * pinned down but not colours. The tests change a prop, measure it again through the same helper
 * and compare the boxes in unit px, which makes results at different scales comparable. The helper
 * takes its prop by value, so moving it to the middle of the frame leaves the test's own prop as
 * it was.
 */
#include "renderer/props/props.h"

#include "draw/test_frame.h"
#include "renderer/props/painters.h"

#include <gtest/gtest.h>

#include <limits>

namespace {

// What shows clearly, from the prop's place; unit px.
Rect extent(Prop prop, float scale = 1, int faintest = 100) {
    // The place is divided by `scale` so that it lands on pixel (200, 200) at each scale. The box
    // starts inside out and comes back that way if no pixel reaches `faintest`.
    TestFrame frame(400, 400);
    prop.x = prop.y = 200 / scale;
    draw_prop(frame.buffer, prop, scale);
    Rect box{200, 200, -200, -200};
    for (int y = 0; y < 400; ++y) {
        for (int x = 0; x < 400; ++x) {
            if (frame.alpha(x, y) < faintest) continue;
            const Vec2 place = Vec2{static_cast<float>(x - 200), static_cast<float>(y - 200)} * (1 / scale);
            box = {std::min(box.x0, place.x), std::min(box.y0, place.y), std::max(box.x1, place.x),
                   std::max(box.y1, place.y)};
        }
    }
    return box;
}

}  // namespace

TEST(PropPictures, ShowWhereTheThingIs) {
    struct Case {
        stage::Thing thing;
        Rect box;
    };
    // The far edges count the last pixel that shows, not the line behind it: a ball of radius 7
    // covers pixels -7 to 6.
    const Case cases[] = {
        {stage::Skateboard{}, {-15, -3, 14, 6}},
        {stage::SnowmanBall{.radius = 7}, {-7, -7, 6, 6}},
        {stage::Sled{}, {-27, -5, 29, 5}},
        {stage::SnowHeap{}, {-14, -9, 13, 1}},
        {stage::SnowDrift{.growth = 1}, {-19, -15, 18, 0}},
        {stage::Sparkle{}, {-2, -2, 2, 2}},
        {stage::SnowFort{3}, {-62, -20, 62, 1}},
        {stage::TeamFort{true, 6}, {-21, -39, 21, 1}},
        {stage::DeliveryTree{}, {-21, -63, 20, 3}},
        {stage::CocoaStand{}, {-23, -43, 22, 1}},
        {stage::TowerStar{}, {-13, -14, 13, 11}},
        {stage::GiantSnowball{.radius = 18}, {-19, -18, 18, 17}},
        {stage::Campfire{}, {-13, -22, 12, 3}},
        {stage::RoastingStick{}, {-1, -3, 27, 2}},
        {stage::FishingHole{}, {-28, -8, 27, 5}},
        {stage::SoggyBoot{.water = 0}, {-10, -13, 11, 11}},
        {stage::LeafPile{.growth = 1, .stir = 0}, {-37, -27, 35, 4}},
    };
    for (const Case& now : cases) {
        Prop prop;
        prop.thing = now.thing;
        for (const float scale : {1.0f, 2.0f}) {
            const Rect box = extent(prop, scale);
            const size_t kind = now.thing.index();
            EXPECT_NEAR(box.x0, now.box.x0, 2) << kind;
            EXPECT_NEAR(box.y0, now.box.y0, 2) << kind;
            EXPECT_NEAR(box.x1, now.box.x1, 2) << kind;
            EXPECT_NEAR(box.y1, now.box.y1, 2) << kind;
        }
        // A prop that is almost transparent, or whose place is NaN, must leave no pixel at all.
        // Both are drawn into one frame, since neither may touch it.
        TestFrame frame(60, 60);
        prop.alpha = 0.01f;
        draw_prop(frame.buffer, prop, 1);
        prop.alpha = 1;
        prop.x = std::numeric_limits<float>::quiet_NaN();
        draw_prop(frame.buffer, prop, 1);
        EXPECT_TRUE(frame.empty());
    }
}

TEST(PropPictures, SnowmanGrowsAndMelts) {
    Prop prop;
    prop.thing = stage::Snowman{};
    // A reference into the prop, so the parts switched on below show in the next measurement.
    auto& snowman = prop.as<stage::Snowman>();
    const Rect two_balls = extent(prop);
    snowman.has_head = true;
    const Rect with_head = extent(prop);
    snowman.has_arms = true;
    const Rect with_arms = extent(prop);
    EXPECT_NEAR(two_balls.y0, -33, 2);
    EXPECT_NEAR(with_head.y0, -44, 2);
    EXPECT_GT(with_arms.x1, with_head.x1 + 8);
    // Fading melts a snowman, so its top must sink. At a tenth of full alpha its pixels would miss
    // the usual threshold of 100, hence the lower one.
    prop.alpha = 0.1f;
    const Rect melted = extent(prop, 1, 10);
    EXPECT_GT(melted.y0, -12);
}

TEST(PropPictures, IglooGrowsAndNeverBelowTheGround) {
    struct Case {
        uint8_t steps;
        float top;
    };
    for (const Case& now : {Case{1, -6}, Case{2, -12}, Case{5, -24}, Case{8, -30}}) {
        Prop igloo;
        igloo.thing = stage::Igloo{now.steps, now.steps == 8, 1};
        const Rect box = extent(igloo, 2);
        EXPECT_NEAR(box.x0, -35, 1.5f) << int{now.steps};
        EXPECT_NEAR(box.y0, now.top, 1.5f) << int{now.steps};
        // With a threshold of 1 even the faintest pixel on or below the ground line fails the
        // test.
        EXPECT_LT(extent(igloo, 2, 1).y1, 0) << int{now.steps};
    }
}

TEST(PropPictures, SledTurnsWithItsWay) {
    Prop sled;
    sled.thing = stage::Sled{};
    const Rect right = extent(sled);
    sled.facing = -1;
    const Rect left = extent(sled);
    EXPECT_NEAR(left.x0, -right.x1, 2);
    std::optional<Vec2>& rope_end = sled.as<stage::Sled>().rope_end;
    // The rope's end is a place on the stage, not an offset: the sled stands at x = 200, so 120
    // shows at -80. An end that isn't finite must drop the rope and leave the sled.
    rope_end = Vec2{120, 180};
    EXPECT_NEAR(extent(sled).x0, -80, 2) << "the rope";
    rope_end->y = std::numeric_limits<float>::infinity();
    EXPECT_NEAR(extent(sled).x0, left.x0, 2);
}
