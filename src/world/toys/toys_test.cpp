/*
 * Checks how trees, treats, gifts, tips and small desk toys behave over many steps. Ornaments, the
 * laser dot and the steam are driven straight through their own functions; the other tests build a
 * TestDesk, arrange its world and settings, and let ticks run, with 50 of them counted as a
 * second. Where a case must be forced, a test writes into the state after the call that sets it
 * up. Waiting loops have an upper bound, so that a thing that fails to happen ends in a failed
 * check and not in an endless run.
 */
#include "world/ground_things.h"
#include "world/queries.h"
#include "world/test_desk.h"
#include "world/toys/snowball_stack.h"
#include "world/visitors/visits.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numeric>
#include <set>

// Trees, treats, tips and the toys that stand about.

namespace {

int ornaments_on(const FestiveTree& tree) {
    // The start value is an int, so the uint8_t counts are added up as int and can't wrap at 255.
    return std::accumulate(tree.ornament_counts.begin(), tree.ornament_counts.end(), 0);
}

struct TreatDesk : TestDesk {
    // Companions stand at these places, awake and free.
    explicit TreatDesk(std::initializer_list<float> places, Species species = Species::Kitten) {
        settings.cute_pet_on = true;
        settings.cute_pet_idx = static_cast<uint8_t>(species);
        // The first place belongs to the pet itself, the others to its friends, so three places
        // give 2. An empty list would wrap to 255, so at least one place is needed.
        settings.pet_friends = static_cast<uint8_t>(places.size() - 1);
        apply_settings(world, settings);
        auto pet = world.companions.begin();
        for (const float x : places) {
            pet->x = x;
            pet->y = ground_at(world, x);
            pet->action = PetAction::Stand;
            ++pet;
        }
    }
};

}  // namespace

TEST(TreeOrnaments, TakeTurnsUntilTheTreeIsFull) {
    FestiveTree tree;
    tree.ornament_counts = {};
    for (int i = 0; i < 10; ++i) {
        EXPECT_TRUE(add_ornament(tree));
        EXPECT_EQ(tree.last_ornament, i % 9);
    }
    for (int i = 10; i < 51; ++i) EXPECT_TRUE(add_ornament(tree)) << i;
    const auto full = tree.ornament_counts;
    // Each kind has its own limit, and a full kind is passed over: 8 + 13 + 6 and six times 4 make
    // the 51 that were added.
    EXPECT_EQ(full, (std::array<uint8_t, 9>{8, 13, 6, 4, 4, 4, 4, 4, 4}));
    EXPECT_FALSE(add_ornament(tree));
    EXPECT_EQ(tree.ornament_counts, full);
}

TEST(TreeOrnaments, SurprisesComeInSevenLooks) {
    FestiveTree tree;
    std::set<std::pair<std::array<uint8_t, 9>, uint8_t>> looks;
    for (int i = 0; i < 7; ++i) {
        apply_tree_surprise(tree, i);
        EXPECT_GE(ornaments_on(tree), 14) << i;
        looks.insert({tree.ornament_counts, tree.topper});
    }
    EXPECT_EQ(looks.size(), 7u);
    const auto last = tree.ornament_counts;
    // Numbers beyond the seven wrap round: 13 is 6 again, the look that the loop set last.
    apply_tree_surprise(tree, 13);
    EXPECT_EQ(tree.ornament_counts, last);
}

TEST(DeskToys, TheLaserDotFollowsAndFades) {
    LaserDot dot;
    update_laser_dot(dot, 0.03f, 100, 100, true);
    EXPECT_EQ(dot.dot_x, 100);
    for (int i = 0; i < 40; ++i) update_laser_dot(dot, 0.03f, 500, 300, true);
    EXPECT_NEAR(dot.dot_x, 500, 3);
    EXPECT_NEAR(dot.dot_y, 300, 3);
    EXPECT_LE(dot.trail.size(), 24u);
    for (int i = 0; i < 10; ++i) update_laser_dot(dot, 0.03f, 500, 300, false);
    EXPECT_TRUE(dot.trail.empty());
    // Switched on anew, it doesn't come flying.
    update_laser_dot(dot, 0.03f, 50, 60, true);
    EXPECT_EQ(dot.dot_x, 50);
}

TEST(DeskToys, SteamGivesWayToThePointer) {
    const auto drift = [](float pointer_x) {
        CocoaToy mug;
        mug.enabled = true;
        float way = 0;
        for (int i = 0; i < 60; ++i) {
            // The puff is put back at x 300 on every pass, so each step is measured from the same
            // place and the speeds just add up.
            mug.steam = {{300, 400, 0, 0, 0.1f, 9, 4}};
            update_cocoa_toy(mug, 0.03f, 1000, 500, 0, pointer_x, 400);
            way += mug.steam.front().vx;
        }
        return way;
    };
    // A pointer 10 px to the left drives the steam right, and the other way round. Straight over
    // the puff it has no side to push to, and at 40 px it is out of range.
    EXPECT_GT(drift(290), 1);
    EXPECT_LT(drift(310), -1);
    EXPECT_EQ(drift(300), 0);
    EXPECT_EQ(drift(340), 0);
}

TEST(Toys, GiftsLandNeitherInTheCampfireNorBehindADock) {
    constexpr Rect dock{807, 1023, 1113, 1072};
    // 765 and 1155 are 42 px from the left and the right end of the dock, nearer than the 60 px
    // kept from a fire, so a gift that makes way for one obstacle can run into the other.
    for (const float fire : {400.0f, 765.0f, 1155.0f}) {
        for (const float wanted : {400.0f, 900.0f, 1000.0f}) {
            TestDesk desk;
            World& world = desk.world;
            world.covered = {dock};
            desk.settings.campfire_on = desk.settings.only_for_this_run = true;
            world.campfire.x = fire;
            world.campfire.user_placed = true;
            call_santa(world);
            SantaVisit& santa = world.santa_visit;
            santa.drop_x = wanted;
            for (int i = 0; i < 3000 && !santa.parcel_landed; ++i) desk.tick();
            ASSERT_TRUE(santa.parcel_landed);
            EXPECT_GT(std::fabs(santa.parcel_x - fire), 60);
            EXPECT_FALSE(santa.parcel_x > dock.x0 - 20 && santa.parcel_x < dock.x1 + 20) << santa.parcel_x;
        }
    }
}

TEST(Toys, GiftsLandWhereTheyAndTheirCardAreShown) {
    constexpr float half_card = 122;
    // 300 and 1500 lie on excluded monitors, and 620 is on the shown one but too near its edge.
    // With 122 px for half the card, 722 to 878 is left for the drop.
    for (const float wanted : {300.0f, 620.0f, 1500.0f}) {
        TestDesk desk;
        World& world = desk.world;
        set_monitor_layout(world, {{.x1 = 600, .y1 = 1080, .ground = 1080, .excluded = true, .primary = true},
                                   {.x0 = 600, .x1 = 1000, .y1 = 1080, .ground = 1080},
                                   {.x0 = 1000, .x1 = 1920, .y1 = 1080, .ground = 1080, .excluded = true}});
        call_santa(world);
        world.santa_visit.drop_x = wanted;
        desk.tick();
        EXPECT_GT(world.santa_visit.drop_x, 600 + half_card);
        EXPECT_LT(world.santa_visit.drop_x, 1000 - half_card);
    }
}

TEST(Toys, StandBesideADockAndNotInOneAnother) {
    // The second leaves no room beside it.
    for (const Rect& dock : {Rect{807, 1023, 1113, 1072}, Rect{0, 1040, 1920, 1080}}) {
        TestDesk desk;
        World& world = desk.world;
        world.covered = {dock};
        desk.settings.campfire_on = desk.settings.cocoa_mug_on = desk.settings.slingshot_on = true;
        desk.settings.only_for_this_run = true;
        desk.tick();
        for (int i = 0; i < 3; ++i) plant_tree(world);
        spawn_one_snowman(world);
        EXPECT_EQ(send_snowmen(world), 3);
        desk.tick(500);
        std::vector<GroundThing> things = ground_things(world);
        std::erase_if(things,
                      [](const GroundThing& thing) { return thing.body == 0 || thing.kind == GroundThingKind::Panel; });
        for (const GroundThing& thing : things) {
            EXPECT_FALSE(dock.x0 > 0 && thing.x > dock.x0 && thing.x < dock.x1) << thing.x;
        }
        std::ranges::sort(things, {}, &GroundThing::x);
        EXPECT_GT(things.size(), 6u);
        for (size_t i = 1; i < things.size(); ++i) {
            // A body counts as the reach to each side, so neighbours must be further apart than
            // the sum of both: 30 and 20 need more than 50 px.
            EXPECT_GT(things[i].x - things[i - 1].x, things[i].body + things[i - 1].body) << dock.x0 << ' ' << i;
        }
    }
}

TEST(Treats, EverySpeciesEatsWhatItLikes) {
    std::set<EmoteKind> looks;
    for (int i = 0; i < species_count; ++i) {
        TreatDesk desk({700}, static_cast<Species>(i));
        for (const float x : {1000.0f, 705.0f}) {
            desk.world.companions[0].x = 700;
            desk.tick(100);  // back to its senses
            // The pet may have wandered during those ticks, so the distance is taken from where it
            // is now: 300 px off first, then 5 px, almost at its feet.
            drop_treat(desk.world, desk.world.companions[0].x + x - 700);
            ASSERT_EQ(desk.world.treats[0].target, TreatTarget::Companion) << i << " " << x;
            looks.insert(desk.world.treats[0].look);
            int ticks = 0;
            // A treat leaves the list when eaten but also when its 8.5 s are over, about 425
            // ticks, so an empty list alone proves nothing and the ticks are counted.
            while (!desk.world.treats.empty() && ticks < 420) {
                desk.tick();
                ++ticks;
            }
            EXPECT_LT(ticks, 250) << i << " " << x;  // else it was left to lie
        }
    }
    using enum EmoteKind;
    EXPECT_TRUE(looks.contains(Fish) && looks.contains(Carrot) && looks.contains(Bone) && looks.contains(Acorn));
}

TEST(Treats, AreSharedOutAndTheOldestGoes) {
    TreatDesk desk({500, 900, 1400});
    const auto drop = [&](float x) {
        drop_treat(desk.world, x);
        return desk.world.treats.back().companion;
    };
    // At 600 pet 0 is 100 px away and wins. At 620 it runs already, so pet 1 takes it at 280 px,
    // and 640 is left to pet 2.
    EXPECT_EQ(drop(600), 0u);
    EXPECT_EQ(drop(620), 1u);
    EXPECT_EQ(drop(640), 2u);
    EXPECT_EQ(drop(660), 0u);  // all run already
    EXPECT_EQ(drop(0), 0u);
    EXPECT_EQ(desk.world.treats.back().x, desk.world.treats.back().min_x);
    drop(700);
    drop(710);
    // That makes seven drops; the list holds six, so the one at 600 is gone and 620 is in front.
    ASSERT_EQ(desk.world.treats.size(), 6u);
    EXPECT_EQ(desk.world.treats.front().x, 620);

    // Whoever is picked up forgets it, and nobody else comes.
    for (Pet& pet : desk.world.companions) pet.carried = true;
    desk.tick();
    for (const TossedTreat& treat : desk.world.treats) EXPECT_EQ(treat.target, TreatTarget::Nobody);
    desk.tick(430);
    EXPECT_TRUE(desk.world.treats.empty());
}

TEST(Treats, AMonitorKeepsItsOwn) {
    TreatDesk desk({500});
    set_monitor_layout(desk.world, {{0, 0, 960, 1080, 1080, true}, {960, 0, 1920, 1080, 1080, true}});
    desk.world.companions[0].x = 940;
    // This is 60 px from the pet but across the border at 960, while the next one, 240 px away, is
    // on its own monitor.
    drop_treat(desk.world, 1000);
    EXPECT_EQ(desk.world.treats[0].target, TreatTarget::Nobody);
    drop_treat(desk.world, 700);
    EXPECT_EQ(desk.world.treats[1].target, TreatTarget::Companion);

    desk.world.treats[0].vx = -400;
    desk.tick(100);
    EXPECT_GT(desk.world.treats[0].x, 960);
}

TEST(Tips, AreGivenOnceEach) {
    TestDesk desk({{5, 1200, 500, 1700, 800}});
    World& world = desk.world;
    plant_tree(world);
    add_snowman(world, 1000, ground_at(world, 1000), {20, 14, 10});
    desk.settings.slingshot_on = true;
    desk.settings.fox_on = true;
    desk.settings.story_mode = false;  // no train that clears the snow away
    TestDesk::lay_snow(world.ground_pile, 20);
    std::vector<std::string_view> given;
    const auto watch = [&](int seconds) {
        given.clear();
        for (int i = 0; i < seconds * 50; ++i) {
            // Only the tick in which a tip appears counts, so one that stays up is noted once.
            const bool had = world.tip.has_value();
            desk.tick();
            if (world.tip && !had) given.push_back(world.tip->text);
        }
    };
    watch(230);
    std::sort(given.begin(), given.end());
    EXPECT_EQ(given, (std::vector<std::string_view>{
                         "Drag a window to shake the snow off", "Drag on the snow to scoop a snowball",
                         "Knock its hat off with a snowball", "Pull the pouch back and let go",
                         "Rest the pointer on the fox to pet it", "Right-click the tree to decorate it"}));

    // The next start knows them from the settings.
    desk.settings.tips_seen = std::exchange(world.tips_new, 0u);
    world.tips_shown = 0;
    watch(60);
    EXPECT_TRUE(given.empty());
}

TEST(Tips, CountOnlyWhenTheyCouldBeRead) {
    TestDesk desk;
    World& world = desk.world;
    plant_tree(world);
    const auto cover = [&world] { world.covered = {{0, 0, world.world_width, world.world_height}}; };
    const auto runs_until = [&desk](auto condition) {
        for (int i = 0; i < 60 * 50 && !condition(); ++i) desk.tick();
        return condition();
    };
    const auto has_tip = [&world] { return world.tip.has_value(); };
    cover();
    EXPECT_FALSE(runs_until(has_tip));
    world.covered.clear();
    EXPECT_TRUE(runs_until(has_tip));
    cover();
    desk.tick();
    EXPECT_FALSE(has_tip());
    // A tip cut short isn't marked as seen.
    EXPECT_EQ(world.tips_new, 0u);
    world.covered.clear();
    EXPECT_TRUE(runs_until([&world] { return world.tips_new != 0; }));
}

TEST(TreeMenus, LightTheRowUnderThePointerAndCloseAlone) {
    TestDesk desk;
    plant_tree(desk.world);
    const FestiveTree tree = desk.world.festive_trees[0];
    const auto open = [&] {
        right_click_at(desk.world, tree.x, tree.y - 60, desk.settings);
        ASSERT_EQ(desk.world.tree_menu.state, TreeMenuState::Open);
    };
    open();
    TreeMenu& menu = desk.world.tree_menu;
    for (uint8_t row = 0; row < 4; ++row) {
        // Rows are 24 px apart, so row 3 is touched at 78 px from the top; 104 px, used below, is
        // still inside the 108 px box but past the rows.
        desk.pointer = {menu.x + 40, menu.y + 6 + 24 * static_cast<float>(row)};
        desk.tick();
        EXPECT_EQ(menu.state, TreeMenuState::RowHovered);
        EXPECT_EQ(menu.row, row);
    }
    desk.pointer.y = menu.y + 104;  // below the last one
    desk.tick();
    EXPECT_EQ(menu.state, TreeMenuState::Open);
    // 110 px to the left still counts as near, even for 3 s; 20 px more and the menu closes within
    // 2.6 s.
    desk.pointer = {menu.x - 110, menu.y};
    desk.tick(150);
    EXPECT_EQ(menu.state, TreeMenuState::Open);
    desk.pointer.x -= 20;
    desk.tick(130);
    EXPECT_EQ(menu.state, TreeMenuState::Closed);

    open();
    desk.world.festive_trees.clear();
    desk.tick();
    EXPECT_EQ(menu.state, TreeMenuState::Closed);
}
