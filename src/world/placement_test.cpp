/*
 * Checks where things are put on the ground, which window catches a falling tree and what a click
 * into the sky adds, in a world that the fixture has cleared of icons, companion and fox. The
 * tests put in the obstacles they need and compare the result with a distance worked out by hand.
 */
#include "world/placement.h"

#include "world/queries.h"

#include <gtest/gtest.h>

#include <cmath>

namespace {

struct Placement : testing::Test {
    World world{1920, 1080, {}};

    // These three would otherwise take up room in tests that don't mention them.
    Placement() {
        world.strips[0].primary = false;
        world.companions[0].active = false;
        world.fox.present = false;
    }

    float place(std::vector<float> candidates) {
        return place_on_strip(world, 0, candidates, 30, GroundThingKind::CocoaMug);
    }
};

}  // namespace

TEST_F(Placement, TakesTheFirstFreeCandidate) {
    EXPECT_EQ(place({900, 300}), 900);
    EXPECT_EQ(place({5}), 44);
    world.strips[0].primary = true;  // icons at the left
    EXPECT_EQ(place({5}), 240 + 44);

    // The fire needs 42 + 30 + 22 px; the mug isn't in its own way.
    world.campfire.enabled = true;
    world.campfire.x = 900;
    world.cocoa_mug.enabled = true;
    world.cocoa_mug.x = 300;
    EXPECT_EQ(place({900, 300}), 300);
    // The fire needs 94 px, and 96 is the first multiple of 16 that covers them.
    EXPECT_EQ(place({900}), 900 + 96);
}

TEST_F(Placement, FiguresCountOnlyWhileThereIsRoom) {
    Pet& pet = world.companions[0];
    pet.active = true;
    pet.x = 900;
    EXPECT_EQ(place({900}), 900 + 80);
    world.strips[0].x1 = 100;
    pet.x = 50;
    EXPECT_EQ(place({50}), 50);
}

TEST_F(Placement, AFullGroundStillHasARoomiestPlace) {
    world.strips[0].x1 = 400;
    world.festive_trees.resize(2);
    world.festive_trees[0].x = 100;
    world.festive_trees[1].x = 300;
    // The middle between the trees is 200, and 204 is the nearest step of 16 counted from the left
    // end at 44.
    EXPECT_EQ(place({100}), 44 + 10 * 16);
    world.strips[0].x1 = 60;
    // 60 px can't hold both margins of 44, so the right one wins and gives 16.
    EXPECT_EQ(place({50}), 60 - 44);
}

TEST_F(Placement, ATreeLandsOnAWindowOrBesideIt) {
    world.windows = {{1, 400, 600, 900, 1080}, {2, 300, 300, 1000, 500}};
    const auto land = [&](float x, float y) { return *find_window_landing_spot(world, x, y, 50); };
    // Window 2 has its top at 300 and still catches at 40 px below it; one pixel lower goes on to
    // window 1.
    EXPECT_EQ(land(600, 340).window, 2u);
    EXPECT_EQ(land(600, 341).window, 1u);
    const LandingSpot spot = land(600, 900);
    EXPECT_EQ(spot.surface, SurfaceKind::Ground);
    // The half width of 50 and a gap of 4 px, left of the window's edge at 400.
    EXPECT_EQ(spot.x, 400 - 54);
    EXPECT_EQ(spot.y, ground_at(world, spot.x));

    world.windows = {{1, 0, 0, 1920, 1080}};
    EXPECT_EQ(land(600, 900).x, 600);
    EXPECT_FALSE(find_window_landing_spot(world, NAN, 900, 50));
}

TEST_F(Placement, AStarPassesThroughTheClickedPlace) {
    sky_click(world, 700, 200, WeatherEffect::Starfall);
    ASSERT_EQ(world.shooting_stars.size(), 1u);
    const ShootingStar& star = world.shooting_stars[0];
    EXPECT_NEAR(star.x + 0.22f * star.vx, 700, 0.01f);
    EXPECT_NEAR(star.y + 0.22f * star.vy, 200, 0.01f);
}

TEST_F(Placement, PuffsRespectTheLimits) {
    world.particles.resize(1599);
    world.wand_sparkles.resize(118);
    snow_puff_at(world, 500, 500, 20, 20);
    EXPECT_EQ(world.particles.size(), 1600u);
    EXPECT_EQ(world.wand_sparkles.size(), 120u);
    EXPECT_LT(world.wand_sparkles[118].x, 500);
    EXPECT_GT(world.wand_sparkles[119].x, 500);
}
