/*
 * Plays the slingshot on a simulated desk, mostly by pressing, moving, releasing and ticking as a
 * user would; one test places pellets itself and calls hit_pellets directly. The fixture switches
 * the toy on and ticks once, so that it has its place before a test reads it. Shots go through
 * shoot_at, which works back from the wanted point to the pull, and ring, which stills the bells
 * first. Steps inside a test build on each other, so their order matters.
 */
#include "world/queries.h"
#include "world/test_desk.h"
#include "world/toys/snowball_stack.h"
#include "world/unit_frame.h"

#include <gtest/gtest.h>

#include <cmath>
#include <functional>
#include <string>

namespace {

constexpr WindowHandle window = 5;

struct SlingshotTest : testing::Test {
    // Declared ahead of the two references, which are bound to its contents in the order of
    // declaration.
    TestDesk desk{{{window, 1200, 300, 1700, 600}}};
    World& world = desk.world;
    Slingshot& toy = world.slingshot;

    SlingshotTest() {
        desk.settings.slingshot_on = true;
        desk.tick();
    }

    // With the pointer, so that the snowball comes by there after `time` seconds.
    void shoot_at(Vec2 place, float time = 0.8f) {
        const Vec2 anchor{toy.anchor_x, toy.anchor_y};
        const Vec2 way = place - anchor - Vec2{0, pellet_gravity / 2 * time * time};
        const Vec2 pull = way * (1 / (shot_power(toy) * time - 1));
        // When this fails it leaves only the helper; the test itself goes on.
        ASSERT_TRUE(desk.press(anchor + Vec2{4, 4}));
        desk.move(anchor - pull);
        desk.release();
        desk.pointer = {-500, -500};
    }

    void ring(size_t target) {
        // A bell at rest is still at the aimed place when the pellet arrives.
        for (HangingTarget& bell : toy.targets) bell.angle = bell.spin = 0;
        shoot_at(target_centre(toy, toy.targets[target]));
        // Has to outlast the flight of 0.8 s, or the hit would come after the helper returns.
        desk.tick(60);
    }
};

}  // namespace

TEST_F(SlingshotTest, BringsTheBellsDownWithFiveHits) {
    // Four hits, one short of a knock-down, spread over the three bells because the count is
    // shared.
    for (const size_t target : {0u, 1u, 2u, 1u}) ring(target);
    EXPECT_EQ(world.targets_hit, 4u);
    EXPECT_EQ(toy.combo, 4u);
    EXPECT_FALSE(world.santa_visit.flying);

    ring(0);
    EXPECT_EQ(toy.state, TargetState::Falling);
    EXPECT_EQ(toy.popup_text, "Santa is coming!");
    EXPECT_TRUE(world.santa_visit.flying);
    // Long enough for the bells to land, yet short of the 7 s after which they are replaced by
    // fresh ones.
    desk.tick(250);
    for (const HangingTarget& target : toy.targets) {
        EXPECT_TRUE(target.landed);
        EXPECT_NEAR(target_centre(toy, target).y, ground_at(world, toy.anchor_x) - 17, 2);
    }
    // Nobody can hit them before they hang again.
    ring(1);
    // Still five: pellets pass fallen and rising bells.
    EXPECT_EQ(world.targets_hit, 5u);
    desk.tick(150);
    EXPECT_EQ(toy.state, TargetState::Hanging);
    // The middle bell hangs at full length, which is capped at 230 px.
    EXPECT_NEAR(target_centre(toy, toy.targets[1]).y, 230, 5);
}

TEST_F(SlingshotTest, HangsItsBellsOnItsOwnMonitor) {
    set_monitor_layout(world, {{.x1 = 960, .y1 = 1080, .ground = 1080, .primary = true},
                               {.x0 = 960, .x1 = 1920, .y1 = 1080, .ground = 1080}});
    // The slingshot stands 100 px off the middle, so bells that followed it instead of the monitor
    // would show up.
    for (const float middle : {480.0f, 1440.0f}) {
        toy.user_placed = true;
        toy.anchor_x = middle + 100;
        desk.tick();
        EXPECT_EQ(toy.targets_x, middle);
    }
    // Now one monitor above the other, with the slingshot on the lower one. From y 540 to 1080 the
    // strings are based on 0.22 * 540 = 118.8, the shortest is 95 px, and its bell hangs near 635.
    // Hung from the top of the upper monitor, none could be lower than 230.
    set_monitor_layout(world, {{.y0 = 540, .x1 = 1920, .y1 = 1080, .ground = 1080, .primary = true},
                               {.x1 = 1920, .y1 = 540, .ground = 540}});
    desk.tick();
    for (const HangingTarget& bell : toy.targets) EXPECT_GT(target_centre(toy, bell).y, 600);
}

TEST_F(SlingshotTest, CountsHitsInARow) {
    ring(1);
    ring(1);
    EXPECT_EQ(toy.combo, 2u);
    // Low over the ground and away from the bells, so it lands and ends the row.
    shoot_at({1000, 1060});
    desk.tick(80);
    EXPECT_TRUE(toy.pellets.empty());
    EXPECT_EQ(toy.combo, 0u);

    // A hand that hardly moves shoots nothing.
    desk.drag({toy.anchor_x, toy.anchor_y}, {toy.anchor_x + 6, toy.anchor_y + 6});
    // 6 px each way is 72 squared, under the 100 that a shot needs.
    EXPECT_TRUE(toy.pellets.empty());
}

TEST_F(SlingshotTest, HitsWhateverIsInTheWay) {
    const float ground = ground_at(world, 900);
    const auto add_tree = [&] {
        FestiveTree tree;
        tree.x = 900;
        tree.y = ground;
        tree.snow_load = 1;
        world.festive_trees.push_back(tree);
    };
    // The functions run when the case has its turn, so each sees the world as the earlier cases
    // left it.
    struct Case {
        std::string word;
        std::function<Vec2()> set_up;  // returns the place to shoot at
        std::function<bool()> reacts;
    };
    const Case cases[] = {
        {"Tree!",
         [&] {
             add_tree();
             return Vec2{900, ground - 50};
         },
         [&] { return world.festive_trees[0].snow_load < 0.1f && world.festive_trees[0].jiggle > 0; }},
        {"Tree!",
         [&] {
             add_tree();
             return Vec2{948, ground - 78};  // beside the branches
         },
         [&] { return world.festive_trees[0].snow_load > 0.9f && world.festive_trees[0].phase > 1; }},
        {"Icicle!",
         [&] {
             // The window's left edge is 1200 and its lower edge 600, so an icicle at x 100 with
             // length 20 has its tip at (1300, 620).
             world.icicle_field.rows[window] = {{.x = 100, .length = 20, .max_length = 20, .width = 5}};
             return Vec2{1300, 620};
         },
         [&] { return world.icicle_field.rows[window][0].length == 0 && world.icicle_field.falling.size() == 1; }},
        {"Bullseye!",
         [&] {
             add_snowman(world, 900, ground, {20, 14, 10});
             return Vec2{900, ground - 20};
         },
         [&] { return world.snowballs.size() == 3; }},
        {"Boop!",
         [&] {
             Pet& pet = world.companions[0];
             pet.active = true;
             pet.x = 900;
             pet.y = ground;
             // 20 px to the right of the pet, to go with the facing of 1 expected below.
             return Vec2{920, ground - 24};
         },
         [&] {
             const Pet& pet = world.companions[0];
             return pet.held_expression == Mood::InLove && pet.facing == 1 && pet.emote_kind == EmoteKind::Heart;
         }},
        {"Boop!",
         [&] {
             world.fox.present = true;
             world.fox.x = 900;
             world.fox.y = ground;
             return Vec2{900, ground - 22};
         },
         [&] { return world.bubbles.size() == 1; }},
        {"Yeti!",
         [&] {
             world.yeti.active = true;
             world.yeti.mode = YetiMode::Knocked;
             world.yeti.x = 900;
             return Vec2{900, ground - 42};
         },
         [&] { return world.yeti.mode == YetiMode::Chase; }},
    };
    for (const Case& target : cases) {
        const Vec2 place = target.set_up();
        // The first pellet is placed right on its target without speed; the second is far from
        // everything and must survive, which leaves one.
        toy.pellets = {{place.x, place.y, 0, 0}, {100, 100, 0, 0}};
        // Any number but 0 would do: the hit has to add to the row, not restart it.
        toy.combo = 6;
        hit_pellets(world);
        EXPECT_EQ(toy.popup_text, target.word);
        EXPECT_EQ(toy.combo, 7u) << target.word;
        EXPECT_EQ(toy.pellets.size(), 1u) << target.word;
        EXPECT_TRUE(target.reacts()) << target.word;
        world.festive_trees.clear();
        world.snowballs.clear();
        // Most cases stand at x 900, so something left over could take the next pellet.
        world.companions[0].active = world.fox.present = world.yeti.active = false;
    }

    // A ball that lies alone is no target.
    world.snowballs = {make_snowball(1, 900, ground - 5)};
    toy.pellets = {{900, ground - 8, 0, 0}};
    hit_pellets(world);
    EXPECT_EQ(toy.pellets.size(), 1u);
}

// At 3000 px/s it moves 60 px a frame, more than a bell is wide.
TEST_F(SlingshotTest, LetsNothingFastPassThrough) {
    // A bell can be hit over at most 2 * 27 = 54 px of the way, less than the 60 px of a frame, so
    // one check a frame could step over it from some starts. Nine starts, 7 px apart, try nearly
    // every position within a frame.
    for (int start = 0; start < 60; start += 7) {
        toy.targets[1].angle = toy.targets[1].spin = 0;
        toy.pellets = {{960 - 400 - static_cast<float>(start), target_centre(toy, toy.targets[1]).y - 10, 3000, 0}};
        // Without this the fifth round would knock the bells down and the later ones would find
        // nothing to hit.
        toy.hits = world.targets_hit = 0;
        desk.tick(20);
        EXPECT_EQ(world.targets_hit, 1u) << start;
    }
}

TEST_F(SlingshotTest, StandsWhereItIsPut) {
    EXPECT_EQ(toy.anchor_x, 240 + 46);  // beside the icons
    FestiveTree tree;
    // Taken from the first place now but added to the world further down, where it forces the
    // slingshot to move.
    tree.x = toy.anchor_x + 10;
    desk.settings.campfire_on = true;
    desk.tick();
    const Vec2 fire{world.campfire.x, ground_at(world, world.campfire.x) - 20};
    desk.press(fire);
    desk.move({toy.anchor_x, fire.y});
    EXPECT_EQ(toy.anchor_x, 240 + 46) << "the campfire is carried past";
    desk.move(fire);
    desk.release();
    // This covers the slingshot's place, which alone must not drive it away.
    world.covered = {{200, 500, 600, 1080}};
    desk.tick();
    EXPECT_EQ(toy.anchor_x, 240 + 46) << "the settings open";
    world.covered.clear();
    desk.settings.campfire_on = false;
    world.festive_trees.push_back(tree);
    desk.tick();
    EXPECT_GT(std::fabs(toy.anchor_x - tree.x), 32 + 45);

    const Vec2 handle{toy.anchor_x, toy.anchor_y + 45};
    desk.drag(handle, {0, 500});
    // x 0 is cut to slingshot_margin.
    EXPECT_EQ(toy.anchor_x, 34);
    desk.drag({34, toy.anchor_y + 45}, {1400, 500});
    EXPECT_EQ(toy.anchor_x, 1400);
    // The tree now stands right on it, but a place chosen by hand is kept, unlike the automatic
    // one above.
    world.festive_trees[0].x = 1400;
    desk.tick();
    EXPECT_EQ(toy.anchor_x, 1400);

    // Put away by a right click, it comes back when it is switched on again.
    right_click_at(world, toy.anchor_x, toy.anchor_y, desk.settings);
    EXPECT_TRUE(world.slingshot_dismissed);
    desk.settings.slingshot_on = false;
    desk.tick();
    desk.settings.slingshot_on = true;
    desk.tick();
    EXPECT_FALSE(toy.put_away);
    // The place chosen by hand, 1400, is given up as well.
    EXPECT_LT(toy.anchor_x, 600);
}
