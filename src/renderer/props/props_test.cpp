#include "renderer/props/props.h"

#include "draw/test_frame.h"
#include "renderer/props/painters.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

namespace {

// What shows clearly, from the prop's place; logical px.
Rect extent(Prop prop, float scale = 1) {
    TestFrame frame(400, 400);
    prop.x = prop.y = 200 / scale;
    draw_prop(frame.buffer, prop, scale);
    Rect box{200, 200, -200, -200};
    for (int y = 0; y < 400; ++y) {
        for (int x = 0; x < 400; ++x) {
            if (frame.alpha(x, y) < 100) continue;
            const Vec2 place = Vec2{static_cast<float>(x - 200), static_cast<float>(y - 200)} * (1 / scale);
            box = {std::min(box.x0, place.x), std::min(box.y0, place.y), std::max(box.x1, place.x),
                   std::max(box.y1, place.y)};
        }
    }
    return box;
}

Prop snowman() {
    Prop prop;
    prop.kind = PropKind::Snowman;
    prop.p1 = 16;
    prop.p2 = 11;
    prop.p3 = 7;
    prop.p4 = 1;
    return prop;
}

}  // namespace

TEST(PropPictures, ShowWhereTheThingIs) {
    struct Case {
        PropKind kind;
        Rect box;
    };
    constexpr Case cases[] = {
        {PropKind::Skateboard, {-15, -3, 14, 6}}, {PropKind::SnowmanBall, {-7, -7, 6, 6}},
        {PropKind::Sled, {-27, -5, 29, 5}},       {PropKind::SnowHeap, {-14, -9, 13, 1}},
        {PropKind::SnowDrift, {-19, -15, 18, 0}}, {PropKind::Sparkle, {-2, -2, 2, 2}},
    };
    for (const Case& now : cases) {
        Prop prop;
        prop.kind = now.kind;
        if (now.kind == PropKind::SnowmanBall) prop.p0 = 7;
        if (now.kind == PropKind::SnowDrift) {
            prop.p0 = 1;
            prop.p2 = 19;
            prop.p3 = 15;
        }
        for (const float scale : {1.0f, 2.0f}) {
            const Rect box = extent(prop, scale);
            const int kind = static_cast<int>(now.kind);
            EXPECT_NEAR(box.x0, now.box.x0, 2) << kind;
            EXPECT_NEAR(box.y0, now.box.y0, 2) << kind;
            EXPECT_NEAR(box.x1, now.box.x1, 2) << kind;
            EXPECT_NEAR(box.y1, now.box.y1, 2) << kind;
        }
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
    Prop prop = snowman();
    const Rect two_balls = extent(prop);
    prop.variant = 1;
    const Rect with_head = extent(prop);
    prop.aux1 = 1;
    const Rect with_arms = extent(prop);
    EXPECT_NEAR(two_balls.y0, -33, 2);
    EXPECT_NEAR(with_head.y0, -44, 2);
    EXPECT_GT(with_arms.x1, with_head.x1 + 8);
    prop.p9 = 0.9f;
    const Rect melted = extent(prop);
    EXPECT_GT(melted.y0, -2);
}

TEST(PropPictures, SledTurnsWithItsWay) {
    Prop sled;
    sled.kind = PropKind::Sled;
    const Rect right = extent(sled);
    sled.facing = -1;
    const Rect left = extent(sled);
    EXPECT_NEAR(left.x0, -right.x1, 2);
    sled.tow_point = Vec2{120, 180};
    EXPECT_NEAR(extent(sled).x0, -80, 2) << "the rope";
    sled.tow_point->y = std::numeric_limits<float>::infinity();
    EXPECT_NEAR(extent(sled).x0, left.x0, 2);
}
