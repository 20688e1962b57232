/*
 * Plays presses, releases, right clicks and wheel turns on a small test desk and checks both the
 * return values and the state left in the world. The fixture supplies one window and can furnish
 * the ground with well separated things, so a point picks out a single target. Presses and
 * releases go through the desk, while hover, right clicks and the wheel call the input functions
 * directly. Several expectations pin exact limits, such as the reach of a ledge.
 */
#include "world/input/pointer.h"

#include "world/queries.h"
#include "world/test_desk.h"

#include <gtest/gtest.h>

#include <limits>

namespace {

struct Pointer : testing::Test {
    // The window has id 7, spans x 400 to 1000 and has its top at y 500; the tests of window snow
    // and of planting a tree rely on these numbers.
    TestDesk desk{{{7, 400, 500, 1000, 900}}};
    World& world = desk.world;

    bool hover(Vec2 at, bool alt = false) { return hover_at(world, at.x, at.y, desk.settings, alt); }

    // The returned reference points into the vector, so another add_tree may leave it dangling.
    // Tests with two trees take their reference after both are added.
    FestiveTree& add_tree(float x) {
        FestiveTree tree;
        tree.id = world.next_tree_id++;
        tree.x = x;
        tree.y = 1080;
        tree.size = tree.target_size = 1;
        world.festive_trees.push_back(tree);
        return world.festive_trees.back();
    }

    // One of everything, out of each other's way.
    void furnish() {
        world.campfire.enabled = world.cocoa_mug.enabled = world.slingshot.enabled = true;
        // Anchor and pouch share one point, so the slingshot starts unstretched.
        world.slingshot.anchor_x = world.slingshot.pouch_x = 450;
        world.slingshot.anchor_y = world.slingshot.pouch_y = 1026;
        world.campfire.x = 150;
        world.cocoa_mug.x = 300;
        world.fox.present = true;
        world.fox.x = 600;
        world.companions[0].active = true;
        world.companions[0].x = 750;
        world.penguin_leader.active = true;
        world.penguin_leader.x = 900;
        add_tree(1100);
        Snowball ball = make_snowball(world.next_snowball_id++, 1250, 1060);
        ball.radius = 10;
        ball.on_ground = true;
        world.snowballs.push_back(ball);
        world.loose_items.push_back(spawn_loose_item(LooseItemKind::Scarf, 1400, 1050, 10, 0, 0, 5, 1));
    }
};

}  // namespace

TEST_F(Pointer, TakesAndDropsEverything) {
    furnish();
    // The last three places are the scarf, snow on the ground and snow on the window; the others
    // are figures or toys.
    const Vec2 places[] = {{150, 1050}, {300, 1060}, {450, 1026},  {450, 1070},  {600, 1050},  {750, 1050},
                           {900, 1050}, {1100, 990}, {1250, 1060}, {1400, 1058}, {1600, 1074}, {700, 492}};
    for (const Vec2 at : places) {
        EXPECT_TRUE(hover(at)) << at.x;
        const bool snow_or_item = at.x > 1300 || at.x == 700;
        // Two bools that must differ: figure_at has to be true exactly where the place isn't snow
        // or a loose item.
        EXPECT_NE(figure_at(world, at.x, at.y, desk.settings), snow_or_item) << at.x;
        // A tap: both events come before the next frame.
        EXPECT_TRUE(desk.press(at)) << at.x;
        EXPECT_TRUE(anything_held(world)) << at.x;
        // An empty corner counts as hovered while something is held.
        EXPECT_TRUE(hover({5, 5}));
        desk.release();
        EXPECT_FALSE(anything_held(world)) << at.x;
        EXPECT_FALSE(hover({at.x, at.y - 300}));
    }
    // The release of every press got lost but the last.
    for (const Vec2 at : places) desk.press(at);
    desk.release();
    EXPECT_FALSE(anything_held(world));
    // anything_held looks at the ids of a held ball or tree, so their own flags are checked
    // separately.
    for (const Snowball& ball : world.snowballs) EXPECT_FALSE(ball.held);
    for (const FestiveTree& tree : world.festive_trees) EXPECT_FALSE(tree.dragging);
}

TEST_F(Pointer, LeavesSwitchedOffMonitorsAlone) {
    furnish();
    world.strips[0].excluded = true;
    // The companion stands at this spot, yet the excluded strip hides it from the pointer.
    EXPECT_FALSE(hover({750, 1050}));
    EXPECT_FALSE(desk.press({750, 1050}));
    EXPECT_FALSE(desk.press({std::numeric_limits<float>::quiet_NaN(), 5}));
}

TEST_F(Pointer, FeelsTheGroundAndTheSkyWithAlt) {
    EXPECT_FALSE(hover({1500, 1030}));
    EXPECT_TRUE(hover({1500, 1030}, true));
    // Alt alone makes the ground react, but the sky also needs the fireworks setting.
    EXPECT_FALSE(hover({1500, 300}, true));
    desk.settings.fireworks = true;
    EXPECT_TRUE(hover({1500, 300}, true));
    EXPECT_FALSE(hover({1500, 300}));
    desk.settings.ice_brush_on = true;
    EXPECT_TRUE(hover({1500, 300}));
}

TEST_F(Pointer, DecoratesTreesByTaps) {
    FestiveTree& tree = add_tree(1100);
    const auto tap = [&](float height) {
        desk.press({1100, 1080 - height});
        desk.release();
    };
    tap(120);
    EXPECT_EQ(tree.topper, 1);
    // A tap near the foot steps through three sizes. The tree starts at the middle step, so the
    // order is 1.32, then round to 0.82, then 1.05.
    for (const float size : {1.32f, 0.82f, 1.05f}) {
        tap(5);
        EXPECT_EQ(tree.target_size, size);
    }
    // One topper and three size changes, each counted as a decoration.
    EXPECT_EQ(world.decorations_count, 4u);
    EXPECT_TRUE(world.desktop_changed);

    // Dragged onto the window.
    desk.press({1100, 1040});
    tree.x = 700;
    tree.y = 480;
    // The moved flag makes the release plant the tree instead of decorating it. From y 480 it
    // settles on the window's top at 500.
    tree.moved = true;
    desk.release();
    EXPECT_EQ(tree.window, 7u);
    EXPECT_EQ(tree.y, 500);
}

TEST_F(Pointer, RunsTheMenuOfATree) {
    add_tree(1100);
    add_tree(1850);
    const FestiveTree& tree = world.festive_trees[0];
    const TreeMenu& menu = world.tree_menu;
    ASSERT_TRUE(right_click_at(world, 1850, 1000, desk.settings));
    // 58 is the gap for size 1 and 134 the menu's width; on the right there was no room.
    EXPECT_FLOAT_EQ(menu.x, 1850 - 58 - 134);
    right_click_at(world, 1100, 1000, desk.settings);
    EXPECT_EQ(menu.tree_id, tree.id);
    EXPECT_FLOAT_EQ(menu.x, 1158);

    // The menu acts on the press, so no release is needed before checking.
    desk.press({menu.x + 10, menu.y + 6});
    EXPECT_EQ(tree.topper, 1);
    EXPECT_NE(menu.state, TreeMenuState::Closed);
    // The bottom row removes the tree and closes the menu, whereas the topper row left it open.
    desk.press({menu.x + 10, menu.y + 101});
    EXPECT_TRUE(tree.removing);
    EXPECT_EQ(menu.state, TreeMenuState::Closed);

    // It can't be called back.
    EXPECT_FALSE(wheel_at(world, 1100, 1000, 1, desk.settings));
    EXPECT_FALSE(right_click_at(world, 1100, 1000, desk.settings));

    // Above the first row and below the last one it closes.
    for (const float y : {0.0f, 102.0f}) {
        right_click_at(world, 1850, 1000, desk.settings);
        ASSERT_NE(menu.state, TreeMenuState::Closed);
        desk.press({menu.x + 10, menu.y + y});
        desk.release();
        EXPECT_EQ(menu.state, TreeMenuState::Closed) << y;
    }
}

TEST_F(Pointer, TurnsTreesLargerAndSmaller) {
    FestiveTree& tree = add_tree(1100);
    // Ten notches count as five, so 1 grows to 1.5. Five more would give 2.25, which stops at 1.8;
    // then halving gives 0.9, and 0.45 stops at 0.6.
    for (const auto& [notches, size] : {std::pair{10.0f, 1.5f}, {5.0f, 1.8f}, {-5.0f, 0.9f}, {-5.0f, 0.6f}}) {
        EXPECT_TRUE(wheel_at(world, 1100, 1000, notches, desk.settings));
        EXPECT_FLOAT_EQ(tree.target_size, size);
    }
    EXPECT_FALSE(wheel_at(world, 1500, 1000, 1, desk.settings));
}

TEST_F(Pointer, DrawsAndErasesIceLedges) {
    desk.settings.ice_brush_on = true;
    for (int i = 0; i < 11; ++i) {
        EXPECT_TRUE(desk.press({1200 + 50 * static_cast<float>(i), 300}));
        desk.release();
    }
    // Eleven taps leave ten ledges.
    ASSERT_EQ(world.ice_ledges.size(), 10u);
    EXPECT_EQ(world.ice_ledges.back().id, -1010);
    // With the brush on, a right click that misses would still remove the last ledge and hide the
    // miss.
    desk.settings.ice_brush_on = false;
    // The ledge lies at y 300 and can be hit up to 22 px away, so 323 misses and 322 hits.
    EXPECT_FALSE(right_click_at(world, 1400, 323, desk.settings));
    EXPECT_TRUE(right_click_at(world, 1400, 322, desk.settings));
    EXPECT_EQ(world.ice_ledges.size(), 9u);

    IceLedge loop(-1, 100, 50);
    // The line doubles back, so x 150 lies on it at y 60 and again at y 80; the first crossing
    // counts. Beyond the right end the height is that of the point at x_max, not of the last
    // point.
    loop.points = {{100, 50}, {200, 70}, {100, 90}};
    loop.x_max = 200;
    EXPECT_FLOAT_EQ(ice_ledge_y(loop, 150), 60);
    EXPECT_FLOAT_EQ(ice_ledge_y(loop, 500), 70);
}
