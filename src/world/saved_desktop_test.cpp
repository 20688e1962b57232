/*
 * Runs saving and restoring through whole worlds: one builds and saves a desktop, a later one
 * starts from the file, and the expectations compare the two or read the file back. Tests that
 * need a particular desktop write it before making their desk, because a world reads it at its
 * start. The waits are counted in ticks, 50 to the second, so tick(250) lasts five seconds and
 * outlasts both the 1.5 s between hash checks and the 2 s delay before saving.
 */
#include "world/saved_desktop.h"

#include "platform/helpers.h"
#include "platform/temporary_folder.h"
#include "world/queries.h"
#include "world/test_desk.h"
#include "world/toys/snowball_stack.h"

#include <gtest/gtest.h>

#include <cmath>
#include <memory>

namespace {

constexpr WindowHandle window = 5;

// Without a readable file this is an empty desktop, so a test fails on its expectations and not on
// an empty optional.
SavedDesktop desktop_on_disk() {
    return load_desktop().value_or(SavedDesktop{});
}

// One tree on the ground, one on a window, and a snowman.
void build_desktop(TestDesk& desk) {
    plant_tree(desk.world);
    plant_tree(desk.world);
    // The second tree is set on the top edge of the window by hand. Its counts differ from place
    // to place, so that a mix-up shows: 8, 0 and 6 are balls, lights and bells, and of the six
    // other ornaments the first is 1 and the fourth 2.
    FestiveTree& tree = desk.world.festive_trees[1];
    tree.surface = SurfaceKind::WindowTop;
    tree.window = window;
    tree.x = 1450;
    tree.y = 500;
    tree.target_size = 1.32f;
    tree.ornament_counts = {8, 0, 6, 1, 0, 0, 2, 0, 0};
    tree.topper = 4;
    tree.has_tinsel = true;
    spawn_one_snowman(desk.world);
    // Long enough for keep_desktop to notice the change and save it.
    desk.tick(250);
}

// Both begin at these places.
SavedDesktop beside_another_monitor(float own, float other) {
    // The monitor of 1920 is as wide as the desk's own screen, so fit_to_screen matches it and
    // keeps the scale at 1. The one of 1600 has no counterpart until a test adds it.
    SavedDesktop saved;
    saved.screen_width = 3520;
    saved.screen_height = 1080;
    saved.monitors = {{own, own + 1920}, {other, other + 1600}};
    return saved;
}

}  // namespace

TEST(SavedDesktop, OutlivesTheProgram) {
    const std::vector<WindowRect> windows{{window, 1200, 500, 1700, 800}};
    float snowman_x = 0;
    float tree_x = 0;
    {
        // The inner block ends the first world before the second one starts.
        TestDesk before(windows);
        before.world.santa_called_at = unix_now() - 1000;
        build_desktop(before);
        snowman_x = before.world.snowballs[0].x;
        tree_x = before.world.festive_trees[0].x;
    }
    const SavedDesktop saved = desktop_on_disk();
    ASSERT_EQ(saved.trees.size(), 2u);
    ASSERT_EQ(saved.snowmen.size(), 1u);

    TestDesk after(windows);
    const std::vector<FestiveTree>& trees = after.world.festive_trees;
    ASSERT_EQ(trees.size(), 2u);
    EXPECT_NEAR(trees[0].x, tree_x, 0.01f);
    // saved_tree stores no window handle. The tree gets it back from the landing spot found at x
    // 1450, on the window's top edge at 500.
    EXPECT_EQ(trees[1].window, window);
    EXPECT_EQ(trees[1].y, 500);
    EXPECT_EQ(trees[1].ornament_counts, (std::array<uint8_t, 9>{8, 0, 6, 1, 0, 0, 2, 0, 0}));
    EXPECT_EQ(trees[1].topper, 4);
    EXPECT_TRUE(trees[1].has_tinsel);
    EXPECT_NEAR(trees[1].size, 1.32f, 0.01f);
    // One snowman is three snowballs.
    ASSERT_EQ(after.world.snowballs.size(), 3u);
    EXPECT_NEAR(after.world.snowballs[0].x, snowman_x, 0.01f);

    // The margin of 60 s covers the time that passes while the test runs.
    EXPECT_NEAR(after.world.santa_timer, 14400 - 1000, 60);  // Santa comes no sooner for it

    // That alone is no change worth saving.
    after.tick(150);
    // Three seconds hold at least one hash check, so a restored desktop that differed from the
    // baseline would have set the flag.
    EXPECT_FALSE(after.world.desktop_changed);
}

TEST(SavedDesktop, FitsAnotherScreen) {
    {
        TestDesk large;
        build_desktop(large);
    }
    const SavedDesktop saved = desktop_on_disk();
    // In snow the snowmen stand at once; in rain they go to the stash, with their places already
    // fitted, and come out when the season changes.
    for (const WeatherEffect effect : {WeatherEffect::Snow, WeatherEffect::Rain}) {
        Settings settings = TestDesk::quiet();
        settings.season = effect;
        // No monitor of the saved width is there, so everything is scaled: 960 / 1920 gives 0.5,
        // and each x is expected at half its saved value.
        World small(960, 540, settings);
        for (int i = 0; i < 3; ++i) small.update(0.02f, {}, false, 0, 0, 0, settings);
        ASSERT_EQ(small.festive_trees.size(), 2u);
        EXPECT_NEAR(small.festive_trees[0].x, saved.trees[0].x / 2, 0.01f);
        if (effect == WeatherEffect::Rain) {
            EXPECT_TRUE(small.snowballs.empty());
            settings.season = WeatherEffect::Snow;
            small.update(0.02f, {}, false, 0, 0, 0, settings);
        }
        ASSERT_EQ(small.snowballs.size(), 3u);
        EXPECT_NEAR(small.snowballs[0].x, saved.snowmen[0].x / 2, 0.01f);
    }
}

TEST(SavedDesktop, IsNeverEmptiedByARunThatShowedNothing) {
    {
        TestDesk desk;
        build_desktop(desk);
    }
    const SavedDesktop saved = desktop_on_disk();
    // This world isn't updated even once, so its desktop is still pending and save_desktop has to
    // return without writing.
    World unseen(1920, 1080, TestDesk::quiet());
    save_desktop(unseen);
    EXPECT_EQ(desktop_on_disk(), saved);

    // While it rains the snowmen are put away, not gone.
    TestDesk desk;
    // Now the world has been restored and may save, but built_desktop has to take the snowmen from
    // the stash.
    desk.settings.season = WeatherEffect::Rain;
    desk.tick(250);
    EXPECT_TRUE(desk.world.snowballs.empty());
    EXPECT_EQ(desktop_on_disk().snowmen, saved.snowmen);
}

// Another session of the same user may have saved its own: nobody needs to be at this one.
TEST(SavedDesktop, GoesOverAnotherOnlyWhereTheUserHasChangedIt) {
    {
        TestDesk desk;
        build_desktop(desk);
    }
    TestDesk looking_on;
    // Changes the world directly, without any input, so the session has a difference to save that
    // the user didn't make. The count goes 8, 7, 6, 5, 4 over the calls in this test.
    const auto lose_a_bauble = [&looking_on] {
        --looking_on.world.festive_trees[1].ornament_counts[0];
        looking_on.tick(250);
        save_desktop(looking_on.world);
    };
    lose_a_bauble();
    // Nobody else has written yet, so even a change without the user's hand is saved.
    EXPECT_EQ(desktop_on_disk().trees[1].balls, 7);
    TestDesk trial;
    // A run with this setting must leave the file alone, even though a tree is planted in it
    // below.
    trial.settings.only_for_this_run = true;
    SavedDesktop others = desktop_on_disk();
    // With one tree fewer the other session's desktop can be told from this one's at once.
    others.trees.pop_back();
    write_desktop(others);

    lose_a_bauble();
    plant_tree(trial.world);
    trial.tick(250);
    // The file still holds the other session's desktop, so neither the sixth bauble nor the
    // trial's tree has reached it.
    EXPECT_EQ(desktop_on_disk(), others);

    // A click that changes nothing.
    looking_on.press({960, 100});
    looking_on.release();
    // Two seconds include a hash check that finds no difference, which clears desktop_touched
    // before the next bauble goes.
    looking_on.tick(100);
    lose_a_bauble();
    EXPECT_EQ(desktop_on_disk(), others);

    // Snowmen need longer than a change has to wait.
    apply_input_events(looking_on.world, {{.kind = InputKind::SendSnowmen}}, looking_on.settings, false);
    // Twenty seconds hold many hash checks. hand_is_at_work keeps desktop_touched set while
    // snowballs fly or builds are under way.
    looking_on.tick(1000);
    // This time the user has changed something, so the whole desktop goes over the other one,
    // including the two baubles lost in the meantime.
    EXPECT_EQ(desktop_on_disk().trees[1].balls, 5);
    EXPECT_GT(desktop_on_disk().snowmen.size(), others.snowmen.size());

    // Nobody else has written since.
    lose_a_bauble();
    EXPECT_EQ(desktop_on_disk().trees[1].balls, 4);
}

TEST(SavedDesktop, LeavesOutWhatIsGoing) {
    TestDesk desk;
    build_desktop(desk);
    std::vector<FestiveTree>& trees = desk.world.festive_trees;
    // A tree on its way out is skipped, so the second tree becomes the first one in the file.
    trees[0].removing = true;
    // The fox will bring it back.
    trees[1].has_topper = false;
    // With has_topper off, only the visit can tell that the topper belongs to this tree; both
    // carrying and the tree's id have to fit.
    desk.world.fox_plans.tree_visit = FoxTreeVisit{.tree_id = trees[1].id, .carrying = true};
    // Saved directly, without a tick, so the fox can't move on from the state set up here.
    save_desktop(desk.world);
    ASSERT_EQ(desktop_on_disk().trees.size(), 1u);
    EXPECT_TRUE(desktop_on_disk().trees[0].topper_shown);
}

TEST(SavedDesktop, HasSnowmenWholeWhoseHeadTheFoxHasTaken) {
    TestDesk desk;
    // The balls have consecutive ids from the bottom up: base, base + 1 for the body and base + 2
    // for the head.
    const uint32_t base = add_snowman(desk.world, 900, strip_ground_y(desk.world, 900), {22, 16, 12});
    find_snowball(desk.world.snowballs, base + 2)->hat = SnowmanHat::TopHat;
    save_desktop(desk.world);
    const SavedDesktop whole = desktop_on_disk();
    ASSERT_EQ(whole.snowmen.size(), 1u);
    desk.settings.fox_on = true;
    // Waits up to 300 seconds for the fox, one second at a time, and stops as soon as no whole
    // snowman is left.
    for (int second = 0; second < 300 && !find_snowmen(desk.world.snowballs).empty(); ++second) desk.tick(50);
    ASSERT_TRUE(find_snowmen(desk.world.snowballs).empty()) << "the fox leaves it alone";
    desk.tick(200);
    save_desktop(desk.world);
    // The missing head must still be counted with its radius and hat, or his theft would wipe the
    // snowman from the file.
    EXPECT_EQ(desktop_on_disk().snowmen, whole.snowmen);

    // Whoever takes the rest away means it.
    remove_snowball(desk.world, base + 1);
    save_desktop(desk.world);
    EXPECT_TRUE(desktop_on_disk().snowmen.empty());
}

TEST(SavedDesktop, LosesNoSnowmanWhoseHeadFallsOnAnother) {
    TestDesk desk;
    World& world = desk.world;
    const uint32_t first = add_snowman(world, 900, strip_ground_y(world, 900), {22, 16, 12});
    const uint32_t second = add_snowman(world, 1100, strip_ground_y(world, 1100), {17, 13, 9});
    save_desktop(world);
    const SavedDesktop whole = desktop_on_disk();
    // The second snowman loses its head first, to x 300, which leaves its body bare. Then the
    // first one's head is dropped from 60 above that body.
    for (const uint32_t base : {second, first}) {
        Snowball& head = *find_snowball(world.snowballs, base + 2);
        const Snowball& body = *find_snowball(world.snowballs, second + 1);
        launch_snowball(head, 0, 0);
        // Marks the head as stolen, as if the fox had been there, so that its snowman is still
        // saved whole.
        remember_stolen_head(world, head.id);
        head.x = base == first ? body.x : 300;
        head.y = body.y - 60;
    }
    desk.tick(200);
    // A head that merely landed on the wrong body makes no whole snowman, yet the file has to stay
    // as it was.
    EXPECT_TRUE(find_snowmen(world.snowballs).empty());
    save_desktop(world);
    EXPECT_EQ(desktop_on_disk().snowmen, whole.snowmen);

    // The user has put it there.
    stack_snowball(world, first + 2, second + 1);
    save_desktop(world);
    EXPECT_EQ(desktop_on_disk().snowmen.size(), 2u);
}

TEST(SavedDesktop, StaysAsItIsWhoeverLivesThere) {
    TestDesk desk;
    Settings& settings = desk.settings;
    settings.fox_on = settings.cute_pet_on = settings.yeti_on = true;
    settings.pet_friends = 2;
    settings.visit_freq = VisitFrequency::EveryMinute;
    for (const float x : {300.0f, 700.0f, 1100.0f, 1600.0f}) {
        add_snowman(desk.world, x, strip_ground_y(desk.world, x), {22, 16, 12});
    }
    plant_tree(desk.world);
    // Sorted, because only the places matter here and not the order of trees and snowmen.
    const auto places = [&desk] {
        save_desktop(desk.world);
        std::vector<float> list;
        for (const SavedTree& tree : desktop_on_disk().trees) list.push_back(tree.x);
        for (const SavedSnowman& snowman : desktop_on_disk().snowmen) list.push_back(snowman.x);
        std::ranges::sort(list);
        return list;
    };
    const std::vector<float> built = places();
    // Four snowmen and one tree.
    ASSERT_EQ(built.size(), 5u);
    for (int minute = 1; minute <= 20; ++minute) {
        desk.tick(3000);
        // Compared exactly: after twenty minutes of visitors not even a slight drift is allowed,
        // as it would count as a change and be saved.
        ASSERT_EQ(places(), built) << minute;
    }
}

// Trees stood there first, and whoever moves the two means it.
TEST(SavedDesktop, HasRoomForCampfireAndMug) {
    Settings settings = TestDesk::quiet();
    settings.campfire_on = settings.cocoa_mug_on = true;
    // Each call is a new start of the program on the same file. Five updates are enough to restore
    // the desktop and place the toys.
    const auto start_again = [&settings] {
        auto world = std::make_unique<World>(1920.0f, 1080.0f, settings);
        for (int i = 0; i < 5; ++i) world->update(0.028f, {}, false, 0, -500, -500, settings);
        return world;
    };
    const auto first = start_again();
    // The trees are put exactly where the toys stand. The toys weren't placed by the user, so
    // their places aren't saved and the next run has to move them aside.
    for (const float x : {first->campfire.x, first->cocoa_mug.x}) {
        plant_tree(*first);
        first->festive_trees.back().x = x;
    }
    save_desktop(*first);
    const auto second = start_again();
    ASSERT_EQ(second->festive_trees.size(), 2u);
    EXPECT_GT(std::fabs(second->campfire.x - first->campfire.x), 70);
    EXPECT_GT(std::fabs(second->cocoa_mug.x - first->cocoa_mug.x), 60);

    TestDesk desk;
    desk.settings = settings;
    desk.tick();
    const float ground = ground_at(desk.world, 900);
    // Dragging makes a toy user_placed, so from here on its place is in the file and the third run
    // must keep it.
    desk.drag({desk.world.campfire.x, ground - 12}, {900, ground - 12});
    desk.drag({desk.world.cocoa_mug.x, ground - 12}, {1100, ground - 12});
    desk.tick(250);
    const auto third = start_again();
    EXPECT_NEAR(third->campfire.x, 900, 1);
    EXPECT_NEAR(third->cocoa_mug.x, 1100, 1);
}

TEST(SavedDesktop, WaitsForAMonitorThatIsAwayAtTheStart) {
    const MonitorStrip own{.x1 = 1920, .y1 = 1080, .ground = 1080, .primary = true};
    const MonitorStrip other{.x0 = 1920, .x1 = 3520, .y1 = 900, .ground = 900};
    SavedDesktop saved = beside_another_monitor(0, 1920);
    // The tree and both toys belong to the second monitor, from 1920 to 3520, which isn't there at
    // first.
    saved.trees = {{.x = 2700, .y = 900}};
    saved.campfire_x = 3300;
    saved.mug_x = 3400;
    const TemporaryFolder folder;
    write_desktop(saved);

    TestDesk desk;
    World& world = desk.world;
    desk.settings.campfire_on = desk.settings.cocoa_mug_on = true;
    desk.tick(250);
    // The toys stand in for themselves on the monitor that is there, clear of each other, while
    // their homes stay at 3300 and 3400.
    EXPECT_LT(world.campfire.x, 1920);
    EXPECT_LT(world.cocoa_mug.x, 1920);
    EXPECT_GT(std::fabs(world.campfire.x - world.cocoa_mug.x), 70);
    // A move of one unit counts as a click and mustn't give the mug a new home.
    desk.drag({world.cocoa_mug.x, 1068}, {world.cocoa_mug.x + 1, 1068});  // only tapped
    plant_tree(world);
    desk.tick(250);
    EXPECT_EQ(desktop_on_disk().campfire_x, 3300);
    EXPECT_EQ(desktop_on_disk().mug_x, 3400);
    // The tree on the absent monitor is saved along with the newly planted one.
    EXPECT_EQ(desktop_on_disk().trees.size(), 2u);

    desk.drag({world.campfire.x, 1068}, {900, 1068});  // at home there from now on
    remap_world(world, 0, 0, 1, 3520, 1080);
    set_monitor_layout(world, {own, other});
    desk.tick(250);
    EXPECT_NEAR(world.campfire.x, 900, 1);
    // The mug, which was only tapped, goes back to its old home, while the campfire stays where it
    // was dragged to.
    EXPECT_NEAR(world.cocoa_mug.x, 3400, 1);
    EXPECT_NEAR(world.festive_trees[0].x, 2700, 1);
    EXPECT_NEAR(*desktop_on_disk().campfire_x, 900, 1);
}

// The desktop counts from the left one, as soon as that is there.
TEST(SavedDesktop, GoesHomeWhenAMonitorComesBackAtTheLeft) {
    // Only the right-hand monitor is there at first, and it begins at 0, so the shift is -1600:
    // the tree goes from 2600 to 1000 and the mug from 3000 to 1400.
    SavedDesktop saved = beside_another_monitor(1600, 0);
    saved.trees = {{.x = 2600, .y = 1080}, {.x = 1100, .y = 900}};
    saved.snowmen = {{700, 22, 16, 12}, {1900, 22, 16, 12}};
    saved.mug_x = 3000;
    const TemporaryFolder folder;
    write_desktop(saved);

    TestDesk desk;
    World& world = desk.world;
    desk.settings.campfire_on = desk.settings.cocoa_mug_on = true;
    desk.tick(250);
    EXPECT_NEAR(world.festive_trees[0].x, 1000, 1);
    EXPECT_NEAR(world.cocoa_mug.x, 1400, 1);
    EXPECT_NEAR(world.campfire.x, 700, 60) << "where the first snowman will stand";

    // With the left monitor back, the right one begins at 1600 again, and everything is expected
    // at its saved place.
    remap_world(world, 0, 0, 1, 3520, 1080);
    set_monitor_layout(world, {{.x0 = 1600, .x1 = 3520, .y1 = 1080, .ground = 1080, .primary = true},
                               {.x1 = 1600, .y1 = 900, .ground = 900}});
    desk.tick(250);
    EXPECT_NEAR(world.festive_trees[0].x, 2600, 1);
    EXPECT_NEAR(world.festive_trees[1].x, 1100, 1);
    EXPECT_NEAR(world.cocoa_mug.x, 3000, 1);
    const std::vector<SavedSnowman> snowmen = snowmen_to_save(world);
    ASSERT_EQ(snowmen.size(), 2u);
    for (size_t i = 0; i < 2; ++i) {
        EXPECT_NEAR(snowmen[i].x, saved.snowmen[i].x, 1);
        EXPECT_EQ(snowmen[i].bottom_radius, 22) << "not beside the fire";
    }
}

TEST(SavedDesktop, MakesTheBestOfADamagedFile) {
    struct Case {
        const char* text;
        size_t trees;
        size_t snowballs;
    };
    const TemporaryFolder folder;
    // Text that breaks off within its first line of data yields nothing. In the last two, whole
    // lines count even with absurd values, and the unfinished second snowman is dropped, which
    // leaves three balls.
    for (const Case& damaged : {
             Case{"", 0, 0},
             Case{"\xff\xfe\x00 binary", 0, 0},
             Case{"quillaby-scene 1\nscreen 1920 10", 0, 0},
             Case{"quillaby-scene 1\ntree 900 10", 0, 0},
             Case{"quillaby-scene 1\nscreen nan -5\nsanta 99999999999999999999\ntree 1e30 -1e30 7 99 1 99 99 99\n", 1,
                  0},
             Case{"quillaby-scene 1\ntree -1e30 1e30 0\nsnowman 700 1e9 0 -3 9 9 9 9 9 9\nsnowman 1e30 9 9 9", 1, 3},
         }) {
        folder.write("scene.txt", damaged.text);
        TestDesk desk;
        const World& world = desk.world;
        ASSERT_EQ(world.festive_trees.size(), damaged.trees) << damaged.text;
        EXPECT_EQ(world.snowballs.size(), damaged.snowballs) << damaged.text;
        for (const FestiveTree& tree : world.festive_trees) {
            // Places as far out as 1e30 have to end up on the screen.
            EXPECT_TRUE(tree.x >= 0 && tree.x <= 1920 && tree.y > 0 && tree.y <= 1080) << damaged.text;
            // plant_saved_tree keeps the size between 0.6 and 1.8 and replaces a topper above 5 by
            // 0.
            EXPECT_TRUE(tree.size >= 0.6f && tree.size <= 1.8f && tree.topper < 6) << damaged.text;
        }
    }
}
