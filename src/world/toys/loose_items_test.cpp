/*
 * Checks how loose items bounce, settle and lose their support, then how snowballs cope with bad
 * numbers, roll, burst and hop. The item tests share a world whose ground snow is levelled, so
 * that landing heights can be worked out exactly. Random parts of a launch are zeroed or covered
 * by a tolerance.
 */
#include "world/toys/loose_items.h"

#include "base/num.h"
#include "world/world.h"

#include <gtest/gtest.h>

#include <cmath>

namespace {

struct LooseItems : testing::Test {
    World world{1920, 1080, {}};

    // Just above the snow, falling.
    LooseItem falling(LooseItemKind kind, float vy) {
        std::fill(world.ground_pile.heights.begin(), world.ground_pile.heights.end(), 0.0f);
        LooseItem item = spawn_loose_item(kind, 500, 1060, 10, 0, 1, 0, 1);
        // The launch draws a random speed and spin; without them the item drops straight and keeps
        // its angle.
        item.vx = item.spin = 0;
        item.y = 1079 - reach_below(item);
        item.vy = vy;
        return item;
    }
};

}  // namespace

TEST_F(LooseItems, HatsBounceAndScarvesLie) {
    LooseItem hat = falling(LooseItemKind::Hat, 300);
    hat.step(0.01f, 920, world);
    EXPECT_FALSE(hat.resting);
    // Drag and gravity act before the bounce: about 307 px/s downwards becomes 86 upwards. The
    // scarf below lands at nearly 890 and still lies down at once.
    EXPECT_NEAR(hat.vy, -0.28f * (300 * std::exp(-0.007f) + 9.2f), 0.01f);
    EXPECT_EQ(hat.squash_time, 0.16f);

    LooseItem scarf = falling(LooseItemKind::Scarf, 900);
    scarf.step(0.01f, 920, world);
    EXPECT_TRUE(scarf.resting);
    EXPECT_NEAR(scarf.angle, 0, 0.1f);
    EXPECT_NEAR(scarf.y + reach_below(scarf), 1080, 0.01f);
}

TEST_F(LooseItems, HatsSettleOnTheNearestSide) {
    for (const auto& [shape, angle] : {std::pair{SnowmanHat::TopHat, pi}, std::pair{SnowmanHat::StockingCap, 1.3f}}) {
        LooseItem hat = falling(LooseItemKind::Hat, 100);
        hat.hat = shape;
        hat.angle = 3 + 2 * two_pi;
        // Set after the angle, as turning the hat changes how far it reaches down.
        hat.y = 1079.9f - reach_below(hat);
        hat.step(0.01f, 920, world);
        EXPECT_TRUE(hat.resting);
        // Settling adds up to 0.1 rad of random tilt, hence the tolerance.
        EXPECT_NEAR(hat.angle, angle, 0.11f);
    }
}

TEST_F(LooseItems, AHatFallsWhenItsWindowGoes) {
    world.windows = {{7, 400, 700, 700, 900}};
    world.window_piles[7] = Pile::new_window(400, 700, 300, 1);
    LooseItem hat = falling(LooseItemKind::Hat, 100);
    hat.y = 699.9f - reach_below(hat);
    hat.step(0.01f, 920, world);
    ASSERT_TRUE(hat.resting);
    EXPECT_EQ(hat.window, 7u);
    // The second step goes through the resting branch and shows that the hat stays while the pile
    // exists.
    hat.step(0.01f, 920, world);
    EXPECT_TRUE(hat.resting);
    world.window_piles.clear();
    hat.step(0.01f, 920, world);
    EXPECT_FALSE(hat.resting);
}

TEST(SnowballMotion, SpecklesStayOnTheBall) {
    for (int i = 0; i < 200; ++i) {
        for (const SnowSpeckle& speckle : make_snowball(1, 0, 0).speckles) {
            ASSERT_LT(speckle.distance + speckle.size, 0.9f);
            ASSERT_TRUE(speckle.alpha >= 0.2f && speckle.alpha <= 0.55f);
        }
    }
}

TEST(SnowballMotion, RepairsWhatIsNotANumber) {
    Snowball ball = make_snowball(1, NAN, 100);
    ball.radius = INFINITY;
    ball.vy = -INFINITY;
    ball.airborne = true;
    move_snowball(ball, 0.1f, 920, 0, 1000, INFINITY);
    // The radius falls back to 3.5, which puts the ball against the left edge at 0. The infinite
    // speed counts as 0, so one step of gravity gives 92.
    EXPECT_EQ(ball.x, 3.5f);
    EXPECT_FLOAT_EQ(ball.vy, 92);
    EXPECT_TRUE(ball.airborne);
    move_snowball(ball, 0.1f, 920, 0, 1000, 100);
    EXPECT_TRUE(ball.on_ground && !ball.airborne);
    EXPECT_EQ(ball.y, 96.5f);
}

TEST(SnowballMotion, RollsDownhillAndStopsOnTheFlat) {
    Snowball ball = make_snowball(1, 100, 100);
    ball.vx = 2.9f;
    EXPECT_EQ(roll_snowball_step(ball, 0.02f, 920, 0, 100), 0);
    for (int i = 0; i < 1000; ++i) roll_snowball_step(ball, 0.05f, 920, -9, ball.y);
    EXPECT_LT(ball.vx, -300);
    // After 1000 steps downhill the speed has to stay within a limit instead of growing on.
    EXPECT_GE(ball.vx, -420);
    EXPECT_EQ(roll_snowball_step(ball, 0.05f, 920, NAN, 100), 0);

    EXPECT_EQ(snowball_burst_chunks(ball, 0, 0, 40).size(), 28u);
    EXPECT_TRUE(snowball_burst_chunks(ball, NAN, 0, 40).empty());
    // Half way, the mean height is 90 and the hop lifts it by 30. Progress beyond 1 stays at the
    // end point.
    const Vec2 middle = hop_arc({0, 100}, {50, 80}, 0.5f, 30);
    EXPECT_FLOAT_EQ(middle.y, 60);
    EXPECT_EQ(hop_arc({0, 100}, {50, 80}, 7, 30), (Vec2{50, 80}));
}
