/*
 * Checks how companions keep their distance from each other, the fox, trees, campfire and window
 * edges. Each test places the three kittens of the fixture, runs one or more tick phases in steps
 * of 0.03 s, and looks at where they end up and how they got there. Some tests run a single phase
 * to see its effect alone; others chain phases within each step, with spacing_phase first, because
 * the later ones may use what it stored. Several count changes of facing or time spent walking on
 * the spot, since a good final position would not reveal jitter on the way.
 */
#include "world/companions/spacing.h"
#include "world/queries.h"
#include "world/test_desk.h"
#include "world/tick/tick.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <memory>
#include <vector>

namespace {

// Three standing kittens on bare ground.
struct Company : testing::Test {
    // Declared before the world, which is constructed from it; members are initialised in the
    // order of declaration.
    Settings settings;
    std::vector<SurfaceSpan> window_tops;
    World world{1920, 1080, settings};

    Company() {
        // The fox is away unless a test brings it in, so it doesn't count as a neighbour by
        // accident.
        world.fox.present = false;
        world.ground_pile = Pile::new_ground(0, 1080, 1920, false);
        world.companions.resize(3);
        for (size_t i = 0; i < 3; ++i) {
            Pet& pet = world.companions[i];
            pet.species = Species::Kitten;
            pet.x = 600 + 400 * static_cast<float>(i);
            pet.y = 1080;
            pet.vx = 0;
            pet.action = PetAction::Stand;
        }
    }

    Pet& pet(size_t index) { return world.companions[index]; }

    // A time below one step, such as 0.01, still gives exactly one call, as the loop starts at 0;
    // 3 s give about a hundred. The pointer is parked far off the desktop.
    template <typename Phase>
    void run(Phase phase, float seconds) {
        StepContext step{settings, window_tops, 0.03f, {-500, -500}};
        for (float t = 0; t < seconds; t += step.dt) phase(world, step);
    }
};

}  // namespace

TEST_F(Company, KnowWhoIsNear) {
    pet(0).x = 900;
    pet(1).x = 1000;
    pet(2).x = 1010;
    // 30 px above the others, more than the 26 of same_level, so it is in nobody's way though it
    // is only 10 px from pet 1.
    pet(2).y = 1050;  // on something higher
    run(spacing_phase, 0.01f);
    const float gap = 100 - 0.9f * 68;
    EXPECT_NEAR(pet(0).free_ahead, gap, 0.01f);
    EXPECT_EQ(pet(1).free_ahead, 1000);
    EXPECT_EQ(pet(0).point_of_interest, 1000.0f);
    EXPECT_TRUE(pet(0).can_turn);
    // The same neighbour is now behind. Its gap of 38.8 is more than the 14 needed to turn, so
    // both ways stay open.
    pet(0).facing = -1;
    run(spacing_phase, 0.01f);
    EXPECT_EQ(pet(0).free_ahead, 1000);
    EXPECT_TRUE(pet(0).can_turn);
    // Now 60 - 61.2 = -1.2 is left behind it, too little to turn.
    pet(1).x = 960;
    run(spacing_phase, 0.01f);
    EXPECT_FALSE(pet(0).can_turn);

    // Who acts in a scene gets the open values back, although pet 0 still stands 60 px away.
    pet(1).in_scene = true;
    run(spacing_phase, 0.01f);
    EXPECT_EQ(pet(1).free_ahead, 1000);
    EXPECT_FALSE(pet(1).point_of_interest);
}

TEST_F(Company, DriftAwayFromACrowd) {
    // Pet 0 feels 0.87 from the one at 20 px and 0.74 from the one at 40 px, far above the 0.25
    // that makes leaving worthwhile. At 1500 both are beyond 155 px, so it feels nothing and has
    // no preferred side.
    for (size_t i = 0; i < 3; ++i) pet(i).x = 400 + 20 * static_cast<float>(i);
    run(spacing_phase, 0.01f);
    EXPECT_EQ(pet(0).preferred_dir, 1);
    pet(0).x = 1500;
    run(spacing_phase, 0.01f);
    EXPECT_EQ(pet(0).preferred_dir, 0);
}

TEST_F(Company, StepApart) {
    pet(0).x = pet(1).x = 900;
    pet(2).x = 903;
    run(separation_phase, 3);
    std::array<float, 3> x{pet(0).x, pet(1).x, pet(2).x};
    // Sorted, because the test doesn't care who ends up on which side. The distance of 61.2 is the
    // one at which the gap of the spacing code becomes 0.
    std::sort(x.begin(), x.end());
    EXPECT_NEAR(x[1] - x[0], 0.9f * 68, 2);
    EXPECT_NEAR(x[2] - x[1], 0.9f * 68, 2);
}

TEST_F(Company, MakeRoomForThoseWhoStay) {
    pet(1).x = 905;
    pet(0).x = 900;
    pet(0).in_scene = true;
    run(separation_phase, 3);
    // The actor must not move at all, so the other has to make up the whole distance, with 2 px of
    // tolerance.
    EXPECT_EQ(pet(0).x, 900);
    EXPECT_GE(pet(1).x - 900, 0.9f * 68 - 2);

    // A sleeper wakes when another is in its place, and nobody is pushed off the monitor.
    pet(0).in_scene = false;
    // Only 1 px apart and close to the left edge: neither may end up left of 36, so the room has
    // to be found on the right.
    pet(0).x = 38;
    pet(1).x = 37;
    pet(0).action = PetAction::Sleep;
    run(separation_phase, 3);
    EXPECT_NE(pet(0).action, PetAction::Sleep);
    EXPECT_GE(std::min(pet(0).x, pet(1).x), 36);
    EXPECT_GT(std::fabs(pet(0).x - pet(1).x), 55);
}

TEST_F(Company, WalkAheadOfTheFox) {
    world.fox.present = true;
    world.fox.state = FoxState::Wander;
    world.fox.facing = 1;
    pet(1).x = 1600;
    pet(2).x = 1750;
    for (const PetAction action : {PetAction::Sleep, PetAction::Peer, PetAction::Shaking, PetAction::Crouch}) {
        for (const bool plays : {false, true}) {
            pet(0).x = 600;
            pet(0).action = action;
            if (plays) pet(0).play.emplace().elapsed = 1;
            float slid = 0;
            // The fox advances 1.7 px per step of 0.03 s, about 57 px per second, right through
            // the place where the companion rests.
            for (world.fox.x = 400; world.fox.x < 700; world.fox.x += 1.7f) {
                const float x = pet(0).x;
                run(separation_phase, 0.03f);
                // Counts the way made while the resting action still shows. Up to 12 px of such
                // sliding is accepted; beyond that it has to get up to move.
                if (pet(0).action == action) slid += pet(0).x - x;
            }
            EXPECT_GT(pet(0).x, 700);
            EXPECT_LE(slid, 12) << static_cast<int>(action) << (plays ? " in a play" : "");
        }
    }
}

TEST_F(Company, LetWhoRunsForATreatPass) {
    pet(1).x = 680;
    // An actor doesn't step aside, so the runner from 600 to 900 has to get past it at 680.
    pet(1).in_scene = true;
    pet(0).go_to(900);
    StepContext step{settings, window_tops, 0.03f, {-500, -500}};
    float farthest = 0;
    for (float t = 0; t < 6; t += step.dt) {
        for (const auto phase : {spacing_phase, companion_phase, separation_phase}) phase(world, step);
        // The farthest point is kept because the runner may have turned elsewhere by the end of
        // the 6 s.
        farthest = std::max(farthest, pet(0).x);
    }
    EXPECT_GT(farthest, 880);
}

TEST_F(Company, StayOnTheirWindows) {
    // Two windows of equal height with a gap of 20 px between them. The limits checked below lie
    // 18 px inside each edge: 318 to 482 and 538 to 682.
    window_tops = {{1, 300, 500, 600}, {2, 520, 700, 600}};
    for (size_t i = 0; i < 3; ++i) {
        pet(i).y = pet(i).perch_top = 600;
        pet(i).perch = i == 2 ? 2 : 1;
    }
    pet(0).x = 470;  // acts in a play there, so that the free ground begins on the other window
    pet(0).in_group_play = true;
    pet(1).x = 480;
    pet(2).x = 540;
    run(separation_phase, 3);
    EXPECT_TRUE(pet(1).x >= 318 && pet(1).x <= 482) << pet(1).x;
    EXPECT_TRUE(pet(2).x >= 538 && pet(2).x <= 682) << pet(2).x;
}

TEST_F(Company, WalkOutOfTrees) {
    world.festive_trees.resize(1);
    world.festive_trees[0].x = 600;
    world.festive_trees[0].y = 1080;
    world.festive_trees[0].size = 1;
    world.fox.present = true;
    world.fox.x = 1000;
    world.fox.state = FoxState::Idle;
    pet(1).x = 300;
    run(clearance_phase, 0.03f);
    // One step moves it 3.3 px, which is 110 px per second.
    EXPECT_NEAR(pet(0).x, 603.3f, 0.1f);
    EXPECT_EQ(pet(0).action, PetAction::Walk);
    for (int i = 0; i < 60; ++i) {
        // Stands again before each step, so that each call meets one who has stopped, not one
        // walking by as at the end of this test.
        pet(0).action = PetAction::Stand;
        run(clearance_phase, 0.03f);
    }
    EXPECT_NEAR(pet(0).x, 600 + 36 + 15.3f, 4);
    EXPECT_EQ(pet(1).x, 300);
    EXPECT_EQ(world.fox.x, 1000);

    // Not while it walks by.
    pet(0).x = 600;
    pet(0).vx = 38;
    pet(0).action = PetAction::Walk;
    run(clearance_phase, 0.03f);
    EXPECT_EQ(pet(0).x, 600);
}

TEST_F(Company, ActWithoutAFoxInTheirMidst) {
    struct Story : Scene {
        bool tick(std::vector<Pet>&, Fox*, std::vector<Prop>&, SceneContext&) override { return false; }
    };
    world.scene_director.scene = std::make_unique<Story>();
    world.scene_director.scene->cast = {0, 1};
    world.fox.present = true;
    pet(1).x = 700;
    // With the fox in the play, its place between the actors at 600 and 700 is right and it stays.
    // Otherwise it has to leave, past 740 and so beyond both.
    for (const bool plays_along : {true, false}) {
        world.scene_director.scene->uses_fox = plays_along;
        world.fox.x = 660;
        for (int i = 0; i < 60; ++i) {
            world.fox.state = FoxState::Idle;
            run(clearance_phase, 0.03f);
        }
        if (plays_along) {
            EXPECT_EQ(world.fox.x, 660);
        } else {
            EXPECT_GT(world.fox.x, 740);
        }
    }
}

// However little room there is between two trees.
TEST_F(Company, FindTheirWayBetweenTwoTrees) {
    world.festive_trees.resize(2);
    pet(1).x = 1500;
    pet(2).x = 1800;
    // Each tree claims 36 + 15.3 = 51.3 px on either side, so gap is the room left between the two
    // claims: at -1 they overlap, at 8.8 there is a narrow strip.
    for (float gap = -1; gap < 9; gap += 0.7f) {
        for (FestiveTree& tree : world.festive_trees) {
            tree.x = &tree == &world.festive_trees[0] ? 600 : 600 + 2 * (36 + 15.3f) + gap;
            tree.y = 1080;
            tree.size = 1;
        }
        for (float start = 580; start < 720; start += 7) {
            pet(0).x = start;
            // Facing neither way, so the first choice of a side already counts as a turn. The one
            // turn allowed below means that it keeps to that choice.
            pet(0).facing = 0;
            int turns = 0;
            for (int i = 0; i < 100; ++i) {
                const float facing = pet(0).facing;
                run(clearance_phase, 0.03f);
                turns += pet(0).facing != facing;
            }
            EXPECT_LE(turns, 1) << "gap " << gap << ", from " << start;
        }
    }
}

TEST_F(Company, SitDownBesideATreeAtThePointer) {
    world.festive_trees.resize(1);
    world.festive_trees[0].x = 730;
    world.festive_trees[0].y = 1080;
    world.festive_trees[0].size = 1;
    // The pointer goes from 690 to 766, so the place to sit lies before, within and behind the
    // tree at 730.
    for (float pointer = 690; pointer < 770; pointer += 4) {
        StepContext step{settings, window_tops, 0.03f, {pointer, 1060}};
        pet(0).x = 620;
        pet(0).interjected = StoryStep{Beat::SeekCursor, {}, 6};
        pet(0).beat_started = false;
        int turns = 0;
        for (int i = 0; i < 150; ++i) {
            const float facing = pet(0).facing;
            for (const auto phase : {spacing_phase, companion_phase, separation_phase, clearance_phase}) {
                phase(world, step);
            }
            turns += pet(0).facing != facing;
        }
        EXPECT_LE(turns, 4) << pointer;
    }
}

TEST_F(Company, StandStillBetweenATreeAndAPlay) {
    world.festive_trees.resize(1);
    world.festive_trees[0].x = 600;
    world.festive_trees[0].y = 1080;
    world.festive_trees[0].size = 1;
    pet(0).x = 690;
    pet(0).in_scene = true;
    // No place here suits both: the tree claims everything up to 651.3, while the actor at 690
    // wants 61.2 px, so all from 628.8 on. The companion has to settle for something instead of
    // being sent to and fro.
    pet(1).x = 635;
    run(separation_phase, 1);
    int turns = 0;
    for (int i = 0; i < 100; ++i) {
        const float facing = pet(1).facing;
        run(separation_phase, 0.03f);
        run(clearance_phase, 0.03f);
        turns += pet(1).facing != facing;
    }
    EXPECT_LE(turns, 1);
}

// Nobody walks on the spot: neither between fox, mug and screen's edge, nor where a tree keeps it from the campfire,
// nor against somebody on a window that is a little higher.
TEST_F(Company, StandWhereTheyDontGetOn) {
    // Runs the phases together and returns the highest count of seconds that the watcher reached,
    // so a short spell in the middle isn't missed.
    const auto longest_walk_on_the_spot = [&](size_t index, float seconds) {
        StepContext step{settings, window_tops, 0.03f, {-500, -500}};
        OnTheSpot walk{{pet(index).x, pet(index).x}};
        float longest = 0;
        for (float t = 0; t < seconds; t += step.dt) {
            for (const auto phase :
                 {spacing_phase, companion_phase, campfire_phase, separation_phase, clearance_phase}) {
                phase(world, step);
            }
            walk.watch(pet(index).x, pet(index).action == PetAction::Walk, step.dt);
            longest = std::max(longest, walk.seconds);
        }
        return longest;
    };
    world.fox.present = true;
    world.fox.state = FoxState::Idle;
    // Fox, mug and companion stand about 45 px apart, with the monitor ending at 1920, so hardly
    // any way is left on either side.
    world.fox.x = 1769;
    world.cocoa_mug.enabled = true;
    world.cocoa_mug.x = 1815;
    for (const Beat beat : {Beat::Wander, Beat::Search, Beat::CatchFlakes, Beat::Zoomies}) {
        pet(0).x = 1860;
        pet(0).interjected = StoryStep{beat, {}, 8};
        pet(0).beat_started = false;
        EXPECT_LT(longest_walk_on_the_spot(0, 7.5f), 1) << static_cast<int>(beat);
    }

    world.campfire.enabled = true;
    world.campfire.x = 1000;
    world.festive_trees.resize(1);
    world.festive_trees[0].y = 1080;
    world.festive_trees[0].size = 1;
    world.festive_trees[0].x = 1020;
    // The tree at 1020 claims the ground up to 1071.3, so the first starts lie within its reach
    // and the later ones outside, all facing the fire.
    for (float start = 1040; start < 1160; start += 10) {
        pet(0).x = start;
        pet(0).facing = -1;
        pet(0).interjected = StoryStep{Beat::Wander, {}, 8};
        pet(0).beat_started = false;
        EXPECT_LT(longest_walk_on_the_spot(0, 5), 1) << start;
    }

    // The windows overlap from 500 to 560 and differ by 29 px in height. That is more than
    // same_level, so spacing_phase reports no neighbour although the two stand close.
    window_tops = {{1, 300, 560, 600, 1000}, {2, 500, 800, 629, 1000}};
    for (size_t i = 0; i < 2; ++i) {
        pet(i).x = i == 0 ? 480 : 560;
        pet(i).y = i == 0 ? 600 : 629;
        pet(i).perch = i + 1;
        pet(i).perch_left = i == 0 ? 300 : 500;
        pet(i).perch_top = pet(i).y;
        pet(i).perch_time = 20;
        pet(i).interjected.reset();
        pet(i).beat_started = false;
    }
    EXPECT_LT(longest_walk_on_the_spot(0, 5), 1);
}

TEST_F(Company, GatherAtTheCampfire) {
    world.campfire.enabled = true;
    world.campfire.x = 1000;
    for (size_t i = 0; i < 3; ++i) pet(i).x = 990 + 10 * static_cast<float>(i);
    run(campfire_phase, 3);
    // The seats are 50 px to either side of the fire, and those who sit there have to face it.
    EXPECT_NEAR(pet(0).x, 950, 3);
    EXPECT_NEAR(pet(1).x, 1050, 3);
    for (size_t i = 0; i < 2; ++i) {
        EXPECT_EQ(pet(i).action, PetAction::Attend) << i;
        EXPECT_GT((1000 - pet(i).x) * pet(i).facing, 0) << i;
    }
    EXPECT_GT(pet(2).x, 1084);  // no seat left

    // A story may make one of them jump.
    pet(0).action = PetAction::Hop;
    pet(0).vy = -300;
    run(campfire_phase, 0.03f);
    EXPECT_EQ(pet(0).action, PetAction::Hop);
}

TEST_F(Company, PushNobodyIntoTheCampfire) {
    world.campfire.enabled = true;
    world.campfire.x = 1000;
    pet(0).x = 950;
    pet(1).x = 960;
    pet(2).x = 1700;
    run(separation_phase, 3);
    EXPECT_FALSE(in_campfire(world, pet(1).x));
    // Far less than the usual 61.2 px is asked for, because the fire at 1000 leaves pet 1 little
    // room to step aside.
    EXPECT_GT(pet(1).x - pet(0).x, 20);
}

// At the ends of the monitor and among the desktop icons, and whoever stands in the way.
TEST_F(Company, LeaveTheCampfireWhereverItBurns) {
    world.campfire.enabled = world.strips[0].primary = true;
    world.icon_band = 240;
    for (const float fire : {60.0f, 180.0f, 280.0f, 1000.0f, 1860.0f}) {
        const float inward = fire < 960 ? 1.0f : -1.0f;
        world.campfire.x = fire;
        // Lined up from the fire toward the middle of the monitor, as the other way would put some
        // beyond its edge: 1860 + 160 is 2020.
        for (size_t i = 0; i < 3; ++i) pet(i).x = fire + 80 * static_cast<float>(i) * inward;
        // One step runs all four phases in turn, so each can react to the others, which wouldn't
        // happen if each ran alone for 3 s.
        const auto live = [](World& desktop, StepContext& step) {
            for (const auto phase : {spacing_phase, companion_phase, campfire_phase, separation_phase}) {
                phase(desktop, step);
            }
        };
        run(live, 3);
        for (size_t i = 0; i < 3; ++i) EXPECT_FALSE(in_campfire(world, pet(i).x)) << fire << ", " << i;
    }
}
