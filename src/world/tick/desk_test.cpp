/*
 * Checks how trees, fire, snow, figures and fireworks behave on a simulated desktop by moving a
 * pointer, changing windows or monitors and letting the world tick. The fixture gives each Desk
 * test a fresh world with one window from x 1200 to 1700 and its top at 500; y grows downwards. A
 * test sets state directly in world, ticks, then reads world again. A jump of the pointer is
 * movement too, so tests that measure a stroke let it settle and clear old effects first.
 */
#include "world/queries.h"
#include "world/scenes/scene.h"
#include "world/test_desk.h"
#include "world/toys/snowball_stack.h"

#include <gtest/gtest.h>

#include <array>

// Trees, campfire and the other things that stand about on the desktop.

namespace {

constexpr WindowHandle window = 5;

struct Desk : testing::Test {
    TestDesk desk{{{window, 1200, 500, 1700, 800}}};
    World& world = desk.world;

    FestiveTree& add_tree(float x) {
        // plant_tree picks a spot of its own, so x is overwritten and y has to be found again for
        // the new x.
        plant_tree(world);
        FestiveTree& tree = world.festive_trees.back();
        tree.x = x;
        tree.y = ground_at(world, x);
        return tree;
    }

    // Two monitors side by side, one of them switched off.
    void split(size_t off) {
        std::vector<MonitorStrip> halves(2, world.strips[0]);
        halves[0].x0 = 0;
        halves[0].x1 = halves[1].x0 = 960;
        halves[1].x1 = 1920;
        halves[1].primary = false;
        // An index of 2 matches neither half, so split(2) leaves both monitors on.
        for (size_t i = 0; i < 2; ++i) halves[i].switched_off = halves[i].excluded = i == off;
        set_monitor_layout(world, halves);
    }
};

}  // namespace

TEST_F(Desk, AQuickPointerShakesTrees) {
    FestiveTree& tree = add_tree(900);
    const auto sweep = [&](Vec2 from, Vec2 to) {
        desk.pointer = from;
        // Settles the pointer at the start: the jump to it may itself shake the tree, so sparkles,
        // boost and cooldown are cleared afterwards and what is read below comes from the sweep.
        desk.tick(30);
        world.wand_sparkles.clear();
        tree.spin_boost = tree.swipe_cooldown = 0;
        desk.pointer = to;
        desk.tick();
        return tree.spin_boost;
    };
    const float middle = tree.y - 60;
    EXPECT_GT(sweep({800, middle}, {1000, middle}), 1);
    EXPECT_EQ(world.wand_sparkles.size(), 5u);
    EXPECT_GT(sweep({900, middle - 200}, {900, middle + 20}), 1);
    EXPECT_EQ(sweep({900, middle}, {903, middle}), 0);               // slowly
    EXPECT_EQ(sweep({800, middle - 100}, {1000, middle - 100}), 0);  // above
    // From 800 to 880 the pointer climbs 80, so where it comes nearest to the tree, 20 to its
    // left, it is already 190 above the foot.
    EXPECT_EQ(sweep({800, middle - 50}, {880, middle - 130}), 0);    // past a corner
}

TEST_F(Desk, ATapDecoratesATreeAndADragMovesIt) {
    FestiveTree& tree = add_tree(900);
    // Snow has fallen since it was planted, and no hand is quite steady.
    TestDesk::lay_snow(world.ground_pile, 30);
    desk.tick();
    EXPECT_EQ(tree.y, ground_at(world, tree.x));
    const Vec2 foot{905, tree.y - 5};
    // Two pixels across and one down still count as a tap: the tree stays at 900 and gets a
    // decoration.
    desk.drag(foot, foot + Vec2{2, 1});
    EXPECT_EQ(tree.x, 900);
    EXPECT_FALSE(tree.moved);
    EXPECT_EQ(world.decorations_count, 1u);

    // However slowly.
    desk.drag(foot, foot + Vec2{60, 0}, 80);
    // The tree was gripped 5 to the right of its x and keeps that offset: the pointer ends at 965,
    // the tree at 960.
    EXPECT_NEAR(tree.x, 960, 0.01f);
    EXPECT_EQ(world.decorations_count, 1u);

    // Let go at 480, just above the window's top and within its 1200 to 1700, the tree settles on
    // the top edge.
    desk.drag({965, tree.y - 5}, {1400, 480});
    EXPECT_EQ(tree.window, window);
    EXPECT_EQ(tree.y, 500);
    desk.windows[0].top = 450;
    desk.tick(3);
    EXPECT_EQ(tree.y, 450);
    // With its window gone the tree has nothing to stand on, and keep_on_window puts it on the
    // ground.
    desk.windows.clear();
    desk.tick(3);
    EXPECT_EQ(tree.surface, SurfaceKind::Ground);
    EXPECT_EQ(tree.y, ground_at(world, tree.x));
}

TEST_F(Desk, TheFoxKnocksBallsOffATree) {
    FestiveTree& tree = add_tree(900);
    tree.ornament_counts[0] = 8;
    world.fox.x = 950;
    // Nine rounds for eight balls: the last finds none and must not take the count below 0. No
    // tick runs in between, so it isn't stepping that leaves six in the list.
    for (int i = 0; i < 9; ++i) {
        tree.fox_cooldown = 0;
        fox_knock_ornament(world, 0);
        fox_knock_ornament(world, 0);  // not at once again
    }
    EXPECT_EQ(tree.ornament_counts[0], 0);
    ASSERT_EQ(world.knocked_ornaments.size(), 6u);
    // The fox stands at 950, to the right of the tree, so the balls fly left.
    EXPECT_LT(world.knocked_ornaments.back().vx, 0);
    EXPECT_FLOAT_EQ(world.knocked_ornaments.back().r, 0.94f);  // the first was red
    EXPECT_TRUE(world.desktop_changed);
}

TEST_F(Desk, AQuickPointerFlicksSnow) {
    // Four pixels below the surface, so that the stroke cuts into the snow.
    const float surface = ground_at(world, 600) + 4;
    const auto flick = [&](float way) {
        desk.pointer = {600, surface};
        // Lets the pointer come to rest at 600, or the way back from the last flick would become
        // part of the stroke.
        desk.tick(2);
        world.particles.clear();
        desk.pointer = {600 + way, surface};
        desk.tick();
        return world.particles.size();
    };
    // 20 pixels lie within the width limits of flick_snow but are too slow; 700 exceed its 600 and
    // count as a jump.
    EXPECT_EQ(flick(20), 0u);
    EXPECT_EQ(flick(700), 0u);
    EXPECT_GE(flick(-60), 10u);
    for (const Particle& snow : world.particles) EXPECT_LT(snow.vx, 0);
    world.strips[0].excluded = true;
    EXPECT_EQ(flick(60), 0u);
}

TEST_F(Desk, TheCampfireMeltsSnow) {
    desk.settings.campfire_on = true;
    desk.tick();
    const float x = world.campfire.x;
    // The first place that place_campfire wants: left edge 0, an icon band of 240, and 120 more.
    EXPECT_EQ(x, 240 + 120);
    EXPECT_NEAR(world.campfire.y, ground_at(world, x), 1);
    Snowball ball = make_snowball(1, x + 60, ground_at(world, x) - 5);
    ball.on_ground = true;
    world.snowballs.push_back(ball);
    ball.id = 2;
    // With a home elsewhere the ball is a guest to is_guest, so it keeps its radius although it
    // lies as near to the fire as the first one, which melts away.
    ball.home_x = 2500;  // waits here for its monitor
    world.snowballs.push_back(ball);
    desk.tick(40);
    ASSERT_EQ(world.snowballs.size(), 1u);
    EXPECT_EQ(world.snowballs[0].radius, ball.radius);
    EXPECT_GT(ground_at(world, x), world.strips[0].ground - 6);
    // Melting ends 36 from the fire, so at 40 the snow still lies more than 10 deep.
    EXPECT_LT(ground_at(world, x + 40), world.strips[0].ground - 10);

    // It makes way for icons alone.
    add_tree(x + 20);
    desk.tick();
    EXPECT_EQ(world.campfire.x, x);
    world.icon_band = 400;
    desk.tick();
    EXPECT_GT(world.campfire.x, 400 + 42);
}

TEST_F(Desk, FiguresLeaveAMonitorThatIsSwitchedOff) {
    desk.settings.cute_pet_on = true;
    desk.settings.pet_friends = 1;
    split(2);
    desk.tick();
    for (Pet& pet : world.companions) pet.x = 1300;
    start_scene_now(world);
    ASSERT_TRUE(world.scene_director.running());
    split(1);
    desk.tick(2);
    for (const Pet& pet : world.companions) EXPECT_NEAR(pet.x, 960 - 70, 20);
}

TEST_F(Desk, ToysStandOnAMonitorThatIsOn) {
    desk.settings.campfire_on = desk.settings.cocoa_mug_on = desk.settings.slingshot_on = true;
    // The right monitor goes dark first, so toys that settled on the left have to move over when
    // the left goes dark in the second round.
    for (const size_t off : {1u, 0u}) {
        split(off);
        desk.tick();
        plant_tree(world);
        world.snowballs.clear();
        world.hop_builds.clear();
        ASSERT_GT(send_snowmen(world), 0);
        apply_input_events(world, {InputEvent{.kind = InputKind::Treat}}, desk.settings, false);
        for (const float x : {world.campfire.x, world.cocoa_mug.x, world.slingshot.anchor_x, world.treats.back().x,
                              world.festive_trees.back().x, world.hop_builds.back().target_x}) {
            EXPECT_EQ(x > 960, off == 0) << x;
        }
    }
}

TEST_F(Desk, BothOfTwoMonitorsOneAboveTheOtherAreAlive) {
    std::vector<MonitorStrip> strips{{.x1 = 1920, .y1 = 540, .ground = 500, .has_taskbar = true, .primary = true},
                                     {.y0 = 540, .x1 = 1920, .y1 = 1080, .ground = 1080}};
    set_monitor_layout(world, strips);
    const auto monitor_at = [](float y) { return y > 540 ? 1 : 0; };

    for (const float y : {460.0f, 1030.0f}) {
        // y serves as x too, which lets the two balls fall at different places.
        Snowball ball = make_snowball(world.next_snowball_id++, y, y);
        launch_snowball(ball, 0, 0);
        world.snowballs.push_back(ball);
        desk.tick(40);
        EXPECT_NEAR(find_snowball(world.snowballs, ball.id)->y, landing_ground_y(world, y, y), 20);
    }

    desk.settings.fireworks = true;
    std::array<int, 2> bursts{};
    for (int i = 0; i < 1000; ++i) {
        desk.tick();
        // A glow counts again in each tick that it lasts, which is enough to tell whether a
        // monitor got bursts at all.
        for (const BurstGlow& glow : world.fireworks_show.glows) ++bursts.at(monitor_at(glow.y));
    }
    EXPECT_GT(bursts[0], 0);
    EXPECT_GT(bursts[1], 0);

    // The pointer rolls up the snow on the one and leaves alone what stands on the other.
    const uint32_t below = add_snowman(world, 900, 1080, {22, 16, 12});
    desk.lay_snow(world.ground_pile, 12);
    // The stroke runs at 494, just above the upper ground at 500, and crosses x 900, where the
    // snowman of the lower monitor stands.
    desk.move({700, 494});
    desk.move({1100, 494}, 40);
    EXPECT_EQ(monitor_at(find_snowball(world.snowballs, below)->y), 1);

    // Everybody leaves the one that is switched off.
    desk.settings.fox_on = true;
    const uint32_t snowman = add_snowman(world, 900, 500, {22, 16, 12});
    strips[0].excluded = strips[0].switched_off = true;
    set_monitor_layout(world, strips);
    desk.tick(200);
    EXPECT_EQ(monitor_at(feet_on_line(world, world.fox.x, world.fox.y)), 1);
    EXPECT_EQ(monitor_at(find_snowball(world.snowballs, snowman)->y), 1);
}

TEST_F(Desk, SparksLandOnTheGround) {
    const float ground = ground_at(world, 900);
    for (int rocket = 0; rocket < 12; ++rocket) {
        world.fireworks_show.launch_rocket_to(600 + 50 * static_cast<float>(rocket), ground - 70, ground);
    }
    size_t most = 0;
    for (int i = 0; i < 150; ++i) {
        desk.tick();
        const std::vector<Spark>& sparks = world.fireworks_show.sparks;
        // The check below also passes when there are no sparks, so the peak shows that there were
        // plenty.
        most = std::max(most, sparks.size());
        for (const Spark& spark : sparks) ASSERT_LE(spark.y, ground_at(world, spark.x) + 16) << i;
    }
    EXPECT_GT(most, 500u);
}

// Companions would jump up at its sides.
TEST(DeskSnow, SlopesDownToAWindowThatStandsOnTheGround) {
    TestDesk desk({{window, 800, 600, 1200, 1080}});
    // Friends may lay ice beside it.
    add_prop(desk.world.scene_director.props, stage::IceRink{}, 700, ground_at(desk.world, 700), 1).pinned = true;
    desk.tick(100);
    // height_at gives a y on the screen, so the depth is the distance up from the ground at 1080.
    const auto depth = [&](float x) { return 1080 - desk.world.ground_pile.height_at(x).value(); };
    for (const float beside : {797.0f, 1203.0f}) EXPECT_LT(depth(beside), 3) << beside;
    EXPECT_GT(depth(600), 10);
}
