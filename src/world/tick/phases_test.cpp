/*
 * Checks other phases of the tick through a TestDesk, which has a world, settings, windows and a
 * pointer that the tests can press, move and drag. Each test switches on what it needs, lets some
 * ticks pass and reads the result from the world. Fifty ticks make a second here, so tick(150) is
 * 3 s.
 */
#include "world/test_desk.h"

#include "base/num.h"
#include "world/queries.h"
#include "world/visitors/visits.h"

#include <gtest/gtest.h>

#include <array>
#include <cmath>

// Drawn both ways, since drawing to the left moves the end that icicle offsets are measured from.
TEST(IceBrush, DrawsALedgeWithIciclesWhereTheyWereDrawn) {
    for (const float direction : {1.0f, -1.0f}) {
        TestDesk desk;
        desk.settings.ice_brush_on = true;
        const float start = direction > 0 ? 500.0f : 1100.0f;
        desk.press({start, 400});
        ASSERT_EQ(desk.world.ice_ledges.size(), 1u);
        const IceLedge& ledge = desk.world.ice_ledges[0];
        std::vector<float> places;  // where each icicle was drawn
        // 100 moves of 6 px cover 600 px, from 500 to 1100 or back. At 6 px a column that makes
        // the 100 columns of snow expected below.
        for (int i = 1; i <= 100; ++i) {
            desk.move({start + 6 * static_cast<float>(i) * direction, 400}, 1);
            // Fills only the new places with the present pointer, so older icicles keep the x at
            // which they came.
            places.resize(ledge.icicles.size(), desk.pointer.x);
        }
        desk.release();
        EXPECT_EQ(ledge.x_min, 500);
        EXPECT_EQ(ledge.x_max, 1100);
        EXPECT_EQ(ledge.snow.size(), 100u);
        ASSERT_GT(ledge.icicles.size(), 12u);
        for (size_t i = 0; i < places.size(); ++i) {
            // The brush sets an icicle at least 2 px from the left end, so one drawn right at that
            // end is off by up to 2.
            EXPECT_NEAR(ledge.x_min + ledge.icicles[i].dx, places[i], 2.1f) << direction;
        }
        desk.move({800, 700});
        EXPECT_EQ(desk.world.ice_ledges[0].points.size(), ledge.points.size());
    }
}

TEST(IceBrush, KeepsLedgesOnTheScreen) {
    TestDesk desk;
    desk.settings.ice_brush_on = true;
    // Both ends lie above the upper limit, so the whole ledge has to be drawn at 54. The second
    // drag goes below the lower limit, 24 px above the ground.
    desk.drag({400, 5}, {700, -40});
    desk.drag({900, 700}, {1200, 1079}, 3);
    ASSERT_EQ(desk.world.ice_ledges.size(), 2u);
    EXPECT_NEAR(desk.world.ice_ledges[0].y, 54, 0.1f);
    EXPECT_NEAR(desk.world.ice_ledges[1].points.back().y, strip_ground_y(desk.world, 1200) - 24, 0.1f);
}

TEST(IceBrush, CarriesWhoeverLandsOnALedge) {
    TestDesk desk;
    desk.settings.ice_brush_on = desk.settings.cute_pet_on = desk.settings.fox_on = true;
    // The ledge slopes from 600 down to 750, so standing on it has to be judged by its surface at
    // the feet's x and not by one height.
    desk.drag({500, 600}, {1100, 750}, 60);
    desk.pointer = {-500, -500};
    World& world = desk.world;
    desk.tick();
    Pet& pet = world.companions.at(0);
    Fox& fox = world.fox;
    pet.x = 700;
    fox.x = 900;
    // Above the ledge at both places, so both figures have to fall onto it.
    pet.y = fox.y = 560;
    fox.state = FoxState::Fall;
    fox.vy = 1;
    const auto stands = [&](Vec2 feet) {
        return std::fabs(feet.y - ice_ledge_surface(world.ice_ledges[0], feet.x)) < 3;
    };
    int steps = 0;
    for (int i = 0; i < 400; ++i) {
        desk.tick();
        if (i == 50) {
            EXPECT_TRUE(fox.ride && stands({fox.x, fox.y}));
        }
        if (i < 100) continue;
        ASSERT_TRUE(pet.perch) << i;
        steps += stands({pet.x, pet.y});
    }
    // 300 ticks are counted, from 100 to 399. Up to 19 of them may find the pet off the surface,
    // as in a hop, while its perch must last throughout.
    EXPECT_GT(steps, 280);

    apply_input_events(world, {InputEvent{.kind = InputKind::EraseIceLedges}}, desk.settings, false);
    desk.tick(200);
    // Once the ledge is erased, nobody may keep riding it; 4 s are enough to reach the ground.
    EXPECT_FALSE(pet.perch || fox.ride);
    EXPECT_NEAR(pet.y, ground_at(world, pet.x), 3);
}

TEST(PointerSpeed, IsSmoothAndLimited) {
    TestDesk desk;
    desk.move({100, 100});
    desk.tick(100);
    EXPECT_LT(desk.world.pointer_speed, 0.1f);
    desk.pointer.x += 5000;
    desk.tick();
    // 5000 px in one tick is far above the limit of 1800. One tick of smoothing takes 0.28 of that
    // for the speed, 504, and 0.3 for vx, 540.
    EXPECT_NEAR(desk.world.pointer_speed, 0.28f * 1800, 1);
    EXPECT_NEAR(desk.world.pointer_vx, 0.3f * 1800, 1);
}

TEST(Footprints, FollowWhoWalksAndGoWithTheSnow) {
    TestDesk desk;
    desk.settings.fox_on = true;
    World& world = desk.world;
    Fox& fox = world.fox;
    // State and time are set anew before each tick, so the fox keeps walking whatever it would
    // choose. In 2 s, at 0.18 s between prints, about ten are due.
    for (int i = 0; i < 100; ++i) {
        fox.present = true;
        fox.state = FoxState::Wander;
        fox.state_time = 5;
        desk.tick();
    }
    ASSERT_GT(world.footprints.size(), 5u);
    for (const Footprint& print : world.footprints) {
        EXPECT_TRUE(print.paw && print.on_ground);
        EXPECT_LT(print.y, world.ground_pile.top_y);
        EXPECT_GT(print.y, world.ground_pile.top_y - 20);
    }
    // Takes the fox away so that it adds no new prints on the last tick.
    fox.present = false;
    // None is left in the air over what a plough leaves.
    TestDesk::lay_snow(world.ground_pile, 3);
    desk.tick();
    EXPECT_TRUE(world.footprints.empty());
}

TEST(Confetti, LiesOnTheSnowThatGrows) {
    TestDesk desk;
    World& world = desk.world;
    world.particles = {spawn_confetti(900, ground_at(world, 900) - 5, 0, 100)};
    for (const float depth : {12.0f, 16.0f, 19.0f, 24.0f}) {
        TestDesk::lay_snow(world.ground_pile, depth);
        desk.tick(8);
        ASSERT_EQ(world.particles.size(), 1u);
        // Exactly on the surface, so it was lifted with each new layer and not buried.
        EXPECT_EQ(world.particles[0].y, ground_at(world, 900));
    }
}

TEST(WindowSnow, FallsAllAlongTheTopThatAWindowLoses) {
    TestDesk desk({{1, 0, 60, 1920, 1040}});
    TestDesk::lay_snow(desk.world.window_piles.at(1), 60);
    // The window shrinks from 0 to 1920 down to 600 to 1200. In parts of 120 px it keeps parts 5
    // to 9, and snow has to fall from each of the others.
    desk.windows = {{1, 600, 200, 1200, 800}};
    desk.tick(2);
    std::array<int, 16> falling{};
    for (const Particle& flake : desk.world.particles)
        ++falling.at(static_cast<size_t>(clamp_to(flake.x / 120, 0, 15)));
    for (size_t part = 0; part < falling.size(); ++part) {
        const bool is_lost = part < 5 || part > 9;
        EXPECT_TRUE(falling.at(part) > 40 || !is_lost) << part;
    }
}

TEST(FoggyGlass, IsWipedByThePointerAndFogsUpAgain) {
    TestDesk desk;
    desk.settings.foggy_glass_on = true;
    const FoggyGlass& glass = desk.world.foggy_glass;
    // Cells are 10 px wide and high and stored row by row.
    const auto fog = [&](int x, int y) { return glass.cells[static_cast<size_t>(y / 10 * glass.cols + x / 10)]; };
    desk.pointer = {405, 305};
    desk.tick(150);
    EXPECT_GT(glass.fade, 0.95f);
    EXPECT_EQ(fog(500, 300), 1);
    desk.move({705, 305}, 100);
    EXPECT_LT(fog(600, 300), 0.1f);
    EXPECT_LT(fog(600, 310), 0.3f);
    // 55 px above the pointer's way, beyond the reach of the wipe.
    EXPECT_EQ(fog(600, 250), 1);
    EXPECT_FALSE(glass.drops.empty());
    EXPECT_LE(glass.drops.size(), 48u);
    // 40 s, as a fully wiped cell needs about 28 s at 0.036 a second, and the drops wipe new
    // trails while they run.
    desk.tick(50 * 40);
    EXPECT_EQ(fog(600, 300), 1);
    EXPECT_TRUE(glass.drops.empty());
    desk.settings.foggy_glass_on = false;
    desk.tick(150);
    EXPECT_LT(glass.fade, 0.015f);
}

// More would be unpleasant, and for some people dangerous.
TEST(Lightning, FlashesAtMostThreeTimesASecond) {
    for (const ReduceMotion reduce : {ReduceMotion::Off, ReduceMotion::On}) {
        TestDesk desk;
        desk.settings.season = WeatherEffect::Rain;
        desk.settings.reduce_motion = reduce;
        std::vector<float> flashes;
        float last = 0;
        for (int i = 0; i < 50 * 900; ++i) {
            // A moment of its own comes at the worst time.
            if (i % 97 == 0) weather_moment_step(desk.world, desk.settings, 0, 1920, 1080);
            desk.tick();
            const float now = desk.world.lightning_flash;
            // Only a rise in brightness starts a flash; while it fades the value falls.
            if (now > last) flashes.push_back(static_cast<float>(i) / 50);
            last = now;
        }
        EXPECT_EQ(flashes.empty(), reduce == ReduceMotion::On);
        // Any flash and the third one before it lie more than a second apart, so no second holds
        // four.
        for (size_t i = 3; i < flashes.size(); ++i) ASSERT_GT(flashes[i] - flashes[i - 3], 1) << flashes[i];
    }
}
