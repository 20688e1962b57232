/*
 * Plays a companion frame by frame on a made-up desktop. The fixture holds one Pet and what it
 * meets: windows, pointer, monitor width and ground. A test puts the Pet into a state through `be`
 * and direct writes to its fields, lets `run` or `time_until` call `step`, and looks at the
 * fields, cues and poses that come out. Some tests check a limit with values on both sides of it;
 * others go on for up to half an hour of its time to catch it stuck, trembling, off the screen or
 * jumping between poses.
 */
#include "base/vectors.h"
#include "world/companions/behaviour.h"
#include "world/poses/appearance.h"
#include "world/poses/bird_pose.h"
#include "world/poses/pet_pose.h"
#include "world/poses/seal_pose.h"

#include <gtest/gtest.h>

#include <array>
#include <cmath>
#include <limits>
#include <map>
#include <random>
#include <set>
#include <string>
#include <utility>

namespace {

// No comparison by size with NaN is true, so this makes a pointer without a place, and also a
// broken window edge or speed.
constexpr float nowhere = std::numeric_limits<float>::quiet_NaN();
constexpr float frame = 1.0f / 35;

// A companion on its own piece of desktop.
struct Companion : testing::Test {
    Pet pet;
    std::vector<SurfaceSpan> windows;
    Vec2 pointer{nowhere, nowhere};
    float pointer_speed = 0;
    float width = 1280;
    float ground = 700;
    std::vector<Particle> particles;
    std::vector<SoundCue> cues;
    float walked_backwards = 0;  // farthest in one step

    Companion() { be(Species::Kitten); }

    // Renews the Pet alone. Windows, pointer, width and `walked_backwards` stay as the last round
    // left them, so a loop over species must set or reset what it depends on. With y at `ground`
    // it starts on the ground; y grows downwards.
    void be(Species species, float x = 600) {
        pet = {};
        pet.species = pet.species_seen = species;
        pet.x = x;
        pet.y = ground;
    }

    void step() {
        // Emptied first, so what they hold after a step was made in that step.
        particles.clear();
        cues.clear();
        const float facing = pet.facing;
        const float x = pet.x;
        pet.ride_window(windows, particles, cues);
        pet.update(frame, width, ground, windows, pointer, pointer_speed, particles, cues);
        // A frame in which it turned has no clear direction and is left out. Facing 1 and going
        // from 600 to 598 counts as 2 backwards.
        const bool walks = pet.action == PetAction::Walk && pet.facing == facing;
        if (walks) walked_backwards = std::max(walked_backwards, (x - pet.x) * facing);
    }

    void run(float seconds) {
        // Rounds up to whole frames: 0.1 s is 4 steps.
        for (float t = 0; t < seconds; t += frame) step();
    }

    // Seconds until something is true, at most `limit`.
    template <typename Test>
    float time_until(Test test, float limit = 60) {
        // The test is asked before the first step, so what is true already takes 0 s, and then
        // between steps; some callers also use it to record or set something every frame. If it
        // stays false the result is `limit` or slightly more, so a caller has to compare the
        // result or check the state afterwards.
        float t = 0;
        for (; t < limit && !test(); t += frame) step();
        return t;
    }

    bool is_in_place() const {
        // On a monitor 50 wide, 50 - 36 = 14 lies left of 36; the larger one counts, so 36 is the
        // one place left.
        return pet.x >= 36 && pet.x <= std::max(width - 36, 36.0f) && pet.y > 0 && pet.y <= ground &&
               std::isfinite(pet.vx) && std::isfinite(pet.anim_clock) && std::isfinite(pet.look.x + pet.look.y);
    }

    bool heard(SoundCue cue) const { return std::find(cues.begin(), cues.end(), cue) != cues.end(); }
    bool stands_on(WindowHandle window) const { return pet.perch == window; }
};

// Handle 7, from 500 to 900 across, its top at 500 and so 200 px above the ground.
const SurfaceSpan a_window{7, 500, 900, 500};

}  // namespace

TEST_F(Companion, ActsOutItsWholeStory) {
    for (int i = 0; i < species_count; ++i) {
        be(static_cast<Species>(i));
        std::set<Beat> acted;
        for (float t = 0; t < 400; t += frame) {
            step();
            acted.insert(current_beat(pet));
            ASSERT_TRUE(is_in_place()) << i << " at " << pet.x << ", " << pet.y;
        }
        for (const StoryStep& part : companion_profile(pet.species).steps) {
            EXPECT_TRUE(acted.contains(part.beat)) << i << " never did " << static_cast<int>(part.beat);
        }
    }
}

TEST_F(Companion, EndsEveryBeat) {
    for (int beat = 0; beat < beat_count; ++beat) {
        for (int i = 0; i < species_count; ++i) {
            // The two starts are 9 and 44 px inside the ends at 36 and 1244, so that beats are
            // tried where there is little room to walk.
            be(static_cast<Species>(i), i % 2 == 0 ? 45.0f : 1200.0f);
            pet.weather = static_cast<WeatherEffect>((beat + i) % weather_count);
            pet.night = i % 3 == 0;
            pet.beat_target_x = 700;
            // Put in directly, so each species is tried with each beat, whether its own story has
            // it or not.
            pet.interjected = StoryStep{static_cast<Beat>(beat), EmoteKind::Fish, 2};
            // The limit must be longer than the 25 s it is held against: with a shorter one a beat
            // that doesn't end would pass.
            EXPECT_LT(time_until([&] { return !pet.interjected; }, 30), 25) << "beat " << beat << ", species " << i;
            EXPECT_TRUE(is_in_place()) << "beat " << beat << ", species " << i;
            EXPECT_LT(std::exchange(walked_backwards, 0), 0.1f) << "beat " << beat << ", species " << i;
        }
    }
}

TEST_F(Companion, TurnsWithoutTrembling) {
    for (int i = 0; i < 3 * species_count; ++i) {
        const int place = i / species_count;  // in the open, beside the pointer, at the edge of the screen
        be(static_cast<Species>(i % species_count));
        pointer = place == 1 ? Vec2{500, 690} : Vec2{nowhere, nowhere};
        width = place == 2 ? 180.0f : 1280.0f;
        for (int second = 0; second < 900; ++second) {
            int turns = 0;
            // Counted anew each second: 8 turns in about 35 frames are allowed, so turning every
            // other frame fails, while a few changes of mind don't.
            for (float t = 0; t < 1; t += frame) {
                const float facing = pet.facing;
                step();
                turns += pet.facing != facing;
            }
            ASSERT_LE(turns, 8) << i << ", beat " << static_cast<int>(current_beat(pet));
        }
    }
}

TEST_F(Companion, LooksAtThePointer) {
    for (const float side : {-1.0f, 1.0f}) {
        be(Species::Kitten);
        pointer = {pet.x + 90 * side, ground - 60};
        run(0.5f);
        EXPECT_GT(pet.look.x * side, 0.5f);
    }
}

TEST_F(Companion, TurnsRoundWithoutAJump) {
    float last_side = pet.shown_facing();
    for (int i = 0; i < 40; ++i) {
        // Turns away and, three frames later, back again. A jump from one side to the other would
        // be 2; less than 0.7 is allowed in a frame, and after 40 frames it must have come to rest
        // at exactly 1.
        if (i == 0) pet.facing = -1;
        if (i == 3) pet.facing = 1;
        pet.settle(frame);
        EXPECT_LT(std::fabs(pet.shown_facing() - last_side), 0.7f) << i;
        last_side = pet.shown_facing();
    }
    EXPECT_EQ(pet.shown_facing(), 1);
}

TEST_F(Companion, ReturnsToWhatItWasDoing) {
    pet.beat_started = true;
    pet.vx = 30;
    pet.interjection_cooldown = 0;
    // Wandering, until something comes to its mind.
    pet.beat_left = 10;
    // The wait of 9 s is shorter than the 10 s left of the beat, so the wandering can't run out
    // first.
    time_until([&] { return pet.interjected.has_value(); }, 9);
    ASSERT_TRUE(pet.interjected && pet.resume);
    const float left = pet.resume->left;
    time_until([&] { return !pet.interjected && pet.beat_started; });
    EXPECT_EQ(current_beat(pet), Beat::Wander);
    EXPECT_NEAR(pet.beat_left, left, 2 * frame);
}

TEST_F(Companion, DoesNothingTwiceInAMinute) {
    be(Species::ShibaPup);
    pet.clock = 1000;
    // Last done 30 s ago by its clock, so it may not dig again yet; it has to do something else,
    // and the story moves on from step 3 to 4.
    pet.last_run[static_cast<size_t>(Beat::Dig)] = 970;
    pet.story_index = 3;
    step();
    ASSERT_TRUE(pet.interjected);
    EXPECT_NE(pet.interjected->beat, Beat::Dig);
    EXPECT_EQ(pet.story_index, 4u);

    // With nothing else to do it looks around.
    be(Species::ShibaPup);
    pet.clock = 1000;
    pet.last_run.fill(970);
    pet.story_index = 3;
    step();
    ASSERT_TRUE(pet.interjected);
    EXPECT_EQ(pet.interjected->beat, Beat::Search);
}

TEST_F(Companion, ClimbsWhatItCanReach) {
    struct Case {
        float x;
        SurfaceSpan window;
        bool night;
        bool climbs;
    };
    // Neighbouring cases enclose a limit: 20 px from the window is near enough and 30 isn't; a
    // lower end 210 px above the ground can be reached and one at 230 can't.
    for (const Case& c : {
             Case{480, a_window, false, true}, Case{470, a_window, false, false},  // too far
             Case{480, a_window, true, false},                                     // asleep on its feet
             Case{480, {7, 500, 530, 500}, false, false},                          // too narrow
             Case{480, {7, 500, 900, 40}, false, false},                           // too high
             Case{480, {7, 500, 900, 670}, false, false},                          // hardly a step
             Case{480, {7, nowhere, 900, 500}, false, false},
             Case{480, {7, 500, 900, 300, 490}, false, true},   // a leap up to its lower end
             Case{480, {7, 500, 900, 300, 470}, false, false},  // nothing to hold on to
         }) {
        be(Species::Kitten, c.x);
        pet.night = c.night;
        windows = {c.window};
        PetSurroundings around{.dt = frame,
                               .width = width,
                               .ground_y = ground,
                               .windows = windows,
                               .pointer = pointer,
                               .particles = particles,
                               .cues = cues};
        EXPECT_EQ(start_climb(pet, around), c.climbs) << c.x << ", window " << c.window.left;
    }
}

TEST_F(Companion, LeapsToWindowsAboveIt) {
    const SurfaceSpan high{7, 500, 900, 300, 500};
    for (int i = 0; i < species_count; ++i) {
        // 15 px outside and inside each end of the window, so it has to get to the edge from both
        // directions.
        for (const float x : {485.0f, 515.0f, 885.0f, 915.0f}) {
            windows = {high};
            be(static_cast<Species>(i), x);
            pet.action = PetAction::Stand;
            std::vector<PetAction> poses;
            float held_at = 0;
            time_until([&] {
                if (pet.climb && (poses.empty() || poses.back() != pet.action)) poses.push_back(pet.action);
                // The largest y is the lowest point at which it held on. It has to be less than 24
                // px below the window's lower end, so above 524.
                if (pet.action == PetAction::Climb) held_at = std::max(held_at, pet.y);
                return stands_on(7);
            });
            const std::vector<PetAction> whole_way{PetAction::Crouch, PetAction::Hop, PetAction::Climb,
                                                   PetAction::Perch};
            EXPECT_EQ(poses, whole_way) << i << " from " << x;
            EXPECT_LT(held_at, high.bottom + 24) << "holds on to nothing";
        }
    }
}

// The window closes, or a treat is thrown.
TEST_F(Companion, GivesUpALeapThatLeadsNowhere) {
    const auto gather = [&] {
        windows = {{7, 500, 900, 300, 500}};
        be(Species::Kitten, 485);
        // Stops it while it crouches for the leap, with `climb` already set.
        time_until([&] { return pet.action == PetAction::Crouch && pet.climb; });
        ASSERT_TRUE(pet.climb);
    };
    gather();
    windows.clear();
    run(0.1f);
    EXPECT_EQ(pet.y, ground);
    EXPECT_LT(pet.action, PetAction::Dangle);
    EXPECT_FALSE(pet.climb);

    gather();
    pet.go_to(800);
    EXPECT_FALSE(pet.climb);

    gather();
    time_until([&] { return pet.action == PetAction::Hop; });
    // By now it is 0.2 s into the leap, so losing the window makes it tumble, where the crouching
    // one above simply stays on the ground.
    run(0.2f);
    windows.clear();
    step();
    EXPECT_EQ(pet.action, PetAction::Tumble);
}

TEST_F(Companion, VisitsAWindowAndComesDownAgain) {
    windows = {a_window};
    be(Species::Bunny, 485);
    EXPECT_LT(time_until([&] { return stands_on(7); }), 30);
    EXPECT_EQ(pet.y, 500);
    const float visit = time_until([&] { return pet.y == ground; });
    EXPECT_GT(visit, 10);
    EXPECT_LT(visit, 45);
    EXPECT_TRUE(pet.x < 500 || pet.x > 900);

    // There is no way down beyond the edge of the screen.
    for (const SurfaceSpan& window : {SurfaceSpan{7, -200, 640, 500}, SurfaceSpan{7, 300, 1280, 500}}) {
        windows = {window};
        // Starts on the side where the window reaches or passes the edge of the screen, so it has
        // to cross to the other end to get down. From y = 480 it first drops 20 px onto the top.
        be(Species::Bunny, window.left < 0 ? 60.0f : 1200.0f);
        pet.y = 480;
        EXPECT_LT(time_until([&] { return pet.y == ground; }), 45);
    }
    // Covers the whole width: it has to stay up for 3000 frames, about 86 s, and still find more
    // than 4 different beats to do.
    windows = {{7, 0, 1280, 500}};
    be(Species::Bunny);
    pet.y = 480;
    std::set<Beat> acted;
    for (int i = 0; i < 3000; ++i) {
        step();
        acted.insert(current_beat(pet));
    }
    EXPECT_TRUE(stands_on(7));
    EXPECT_GT(acted.size(), 4u);
}

TEST_F(Companion, RidesCalmWindowsOnly) {
    for (const float move : {10.0f, 20.0f}) {
        windows = {a_window};
        be(Species::Kitten);
        pet.y = 490;
        time_until([&] { return stands_on(7); }, 2);
        const float x = pet.x;
        windows[0].left += move;
        windows[0].right += move;
        // Called without `update`, so a change of x comes from the window alone. 10 px in one step
        // carry it along, 20 shake it off; the limit lies between.
        pet.ride_window(windows, particles, cues);
        EXPECT_EQ(stands_on(7), move < 14);
        EXPECT_EQ(pet.x, move < 14 ? x + move : x);
    }
    // Speaks of the last round, the one with 20 px; its cues are still there because no step has
    // run since.
    EXPECT_EQ(pet.action, PetAction::Tumble);
    EXPECT_TRUE(heard(SoundCue::SlideWhistle));
    run(3);
    EXPECT_EQ(pet.y, ground);
    EXPECT_LT(pet.action, PetAction::Dangle);

    // It vanishes under a climber.
    be(Species::Kitten, 490);
    windows = {a_window};
    time_until([&] { return pet.action == PetAction::Climb; });
    run(0.5f);
    windows.clear();
    step();
    EXPECT_EQ(pet.action, PetAction::Tumble);
}

TEST_F(Companion, LandsInItsOwnWay) {
    for (int i = 0; i < species_count; ++i) {
        for (const float speed : {-2000.0f, 300.0f, 2000.0f}) {
            be(static_cast<Species>(i), 300);
            ASSERT_TRUE(pet.pick_up({300, ground - 20}, ground, particles, cues));
            pointer = {300, 200};
            run(0.2f);
            EXPECT_EQ(pet.action, PetAction::Dangle);
            pet.fling(speed, nowhere);
            EXPECT_LE(std::fabs(pet.vx), 900);
            EXPECT_LT(time_until([&] { return pet.tumble_left > 0; }), 3);
            EXPECT_LT(time_until([&] { return !pet.reacting(); }), 3) << i;
            EXPECT_TRUE(is_in_place()) << i;
        }
    }
}

TEST_F(Companion, IsDazedByDeepFallsOnly) {
    for (const float height : {60.0f, 100.0f}) {
        be(Species::Kitten);
        pet.carried = true;
        pet.y = ground - height;
        pet.set_down(ground);
        time_until([&] { return pet.y == ground; });
        EXPECT_EQ(pet.dizzy_left > 0, height > 70);
    }
}

TEST_F(Companion, IsStartledOnceInAWhile) {
    pointer = {pet.x - 40, ground - 20};
    pointer_speed = 1000;
    step();
    EXPECT_LT(pet.vy, 0);
    EXPECT_EQ(pet.emote_kind, EmoteKind::Exclaim);
    // The pointer stays close and fast for these 2 s; at their end it must be at rest and not
    // leaping again.
    run(2);
    EXPECT_EQ(pet.vy, 0);

    be(Species::Hedgehog);
    pointer = {pet.x - 40, ground - 20};
    pet.facing = -1;
    step();
    pointer_speed = 0;
    time_until([&] { return pet.action == PetAction::Curl; });
    EXPECT_EQ(pet.facing, 1);  // away from the pointer

    be(Species::Kitten);
    pointer_speed = 1000;
    pet.action = PetAction::Sleep;
    // The last step of its story, and asleep: the same fast pointer must leave it without an
    // emote.
    pet.story_index = companion_profile(pet.species).steps.size() - 1;
    step();
    EXPECT_EQ(pet.emote_kind, EmoteKind::None);
}

TEST_F(Companion, LikesToBeStrokedButNotForEver) {
    pet.story_index = 1;
    pointer = {pet.x, ground - 24};
    EXPECT_NEAR(time_until([&] { return pet.expression_hold > 0; }), 0.6f, 2 * frame);
    EXPECT_EQ(pet.mood, Mood::InLove);
    // Can still be heard, as `time_until` returns right after the step that made it.
    EXPECT_TRUE(heard(SoundCue::Pip));
    // A pointer that lies about lets it go in the end.
    const size_t step_before = pet.story_index;
    run(60);
    EXPECT_NE(pet.story_index, step_before);
}

TEST_F(Companion, IsPickedUpWhereItIs) {
    struct Case {
        Vec2 from_feet;
        bool taken;
    };
    // Each limit has a value on either side: 34 and 35 px sideways, 8 and 9 below the feet, 72 and
    // 73 above them.
    for (const Case& c : {Case{{34, -72}, true}, Case{{0, 8}, true}, Case{{35, -20}, false}, Case{{0, 9}, false},
                          Case{{0, -73}, false}, Case{{nowhere, 0}, false}}) {
        for (const float y : {0.0f, 400.0f}) {
            be(Species::Kitten);
            pet.y = y;
            // A y of 0 stands for being on the ground, so the feet are then at `ground`.
            const Vec2 feet{pet.x, y > 0 ? y : ground};
            EXPECT_EQ(pet.pick_up(feet + c.from_feet, ground, particles, cues), c.taken) << c.from_feet.x;
        }
    }
}

TEST_F(Companion, GoesWhereItIsSent) {
    pet.go_to(900);
    EXPECT_LT(time_until([&] { return pet.held_expression == Mood::InLove && pet.expression_hold > 0; }), 10);
    EXPECT_NEAR(pet.x, 900, 15);

    be(Species::Kitten);
    ASSERT_TRUE(pet.welcome_back(200));
    EXPECT_LT(time_until([&] { return !pet.interjected; }), 9);
    EXPECT_NEAR(pet.x, 200, 20);
    EXPECT_FALSE(pet.welcome_back(std::numeric_limits<float>::infinity()));

    be(Species::Kitten);
    pet.action = PetAction::Sleep;
    ASSERT_TRUE(pet.morning_routine());
    // The four parts add up to 4.15 s; 0.2 s, or 7 frames, are left for rounding each of them to
    // frames.
    EXPECT_NEAR(time_until([&] { return !pet.interjected; }), 0.35f + 1.15f + 1.8f + 0.85f, 0.2f);
}

TEST_F(Companion, HuntsTheLaserDotIfItIsSmall) {
    be(Species::ShibaPup, 300);
    const auto catches = [&] {
        pet.set_red_dot(700, ground - 10, true);
        return pet.red_dot_phase == RedDotPhase::Caught;
    };
    EXPECT_LT(time_until(catches), 8);
    EXPECT_NEAR(pet.x, 700, 16);
    pet.set_red_dot(0, 0, false);
    EXPECT_FALSE(pet.red_dot_active);
    EXPECT_EQ(pet.action, PetAction::Rest);

    be(Species::PolarBear, 300);
    pet.action = PetAction::Sleep;
    pet.set_red_dot(600, ground - 10, true);
    EXPECT_FALSE(pet.red_dot_active);
    EXPECT_EQ(pet.action, PetAction::Stand);
}

TEST_F(Companion, VariesItsEmotes) {
    pet.show_emote(EmoteKind::Heart, 0, 1);
    EXPECT_EQ(pet.emote_kind, EmoteKind::Heart);
    for (int i = 0; i < 10; ++i) {
        const EmoteKind before = pet.emote_kind;
        step();
        pet.show_emote(before, 0, 1);
        EXPECT_NE(pet.emote_kind, before);
    }
    pet.show_emote(EmoteKind::Count, 1, 1);
    // Count is told apart by its number: 1 and then 2 may follow each other, 2 and 2 may not.
    pet.show_emote(EmoteKind::Count, 2, 1);
    EXPECT_EQ(pet.emote_kind, EmoteKind::Count);
    pet.show_emote(EmoteKind::Count, 2, 1);
    EXPECT_NE(pet.emote_kind, EmoteKind::Count);
}

// Whoever is called away from a falling flake doesn't take it along.
TEST_F(Companion, LeavesTheFlakeThatItWatched) {
    using Interruption = void (*)(Pet&);
    int number = 0;
    for (const Interruption interrupts :
         {Interruption{[](Pet& one) { one.held_expression = Mood::Content, one.expression_hold = 0.6f; }},
          Interruption{[](Pet& one) { one.set_red_dot(one.x + 60, one.y, true); }},
          Interruption{[](Pet& one) { one.in_scene = true; }}, Interruption{[](Pet& one) { one.go_to(900); }},
          Interruption{[](Pet& one) { one.fling(200, -300); }}}) {
        be(Species::SnowFox);
        pet.interjected = StoryStep{Beat::CatchFlakes, {}, 6};
        // Time for the beat to set its marker; without one the check after the interruption would
        // prove nothing.
        run(0.3f);
        ASSERT_TRUE(pet.marker);
        interrupts(pet);
        step();
        EXPECT_FALSE(pet.marker) << "interruption " << number;
        ++number;
    }
}

// Whatever pointer and windows do, it stays on the screen and finds something to do.
TEST_F(Companion, SurvivesARestlessDesktop) {
    std::mt19937 random(5);
    const auto number = [&](float low, float high) { return std::uniform_real_distribution(low, high)(random); };
    const auto one_in = [&](int n) { return random() % static_cast<unsigned>(n) == 0; };
    for (int i = 0; i < species_count; ++i) {
        be(static_cast<Species>(i));
        // Narrower than the two margins of 36 together, so that one species has hardly a place to
        // stand.
        width = i == 3 ? 50.0f : 1280.0f;
        for (float t = 0; t < 1800; t += frame) {
            // On average every 300 frames, or 8.6 s. The ranges overlap, so the left edge may come
            // out right of the right one, and the top above the screen or under the ground.
            if (one_in(300)) windows = {{7, number(-300, 900), number(300, 1500), number(-50, 720)}, a_window};
            if (one_in(900)) windows.clear();
            if (one_in(20)) pointer = one_in(6) ? Vec2{nowhere, 4e9f} : Vec2{number(-100, 1400), number(-100, 800)};
            pointer_speed = number(0, 1) < 0.9f ? 30.0f : 2000.0f;
            if (one_in(2000)) pet.pick_up({pet.x, pet.feet_y(ground) - 10}, ground, particles, cues);
            if (pet.carried && one_in(40)) pet.fling(number(-1500, 1500), number(-1500, 500));
            if (one_in(3000)) pet.go_to(number(-100, 1400));
            if (one_in(4000)) pet.weather = static_cast<WeatherEffect>(random() % weather_count);
            if (one_in(9000)) pet.night = !pet.night;
            for (SurfaceSpan& window : windows) window.left += number(-3, 3);
            step();
            ASSERT_TRUE(std::isfinite(pet.x + pet.y + pet.vx + pet.vy + pet.look.x + pet.look.y));
            ASSERT_TRUE(pet.y > 0 && pet.x >= 32 && pet.x <= std::max(width - 32, 36.0f)) << pet.x << ", " << pet.y;
        }
        windows.clear();
        pointer = {nowhere, nowhere};
        if (pet.carried) pet.set_down(ground);
        // After half an hour of disorder it gets 90 quiet seconds and must run something more in
        // them; a companion stuck for good would leave the counts as they were.
        const std::array<uint32_t, beat_count> done = pet.run_count;
        run(90);
        EXPECT_NE(pet.run_count, done) << "species " << i;
    }
}

TEST(Friends, StandApartAndKeepToTheStrip) {
    struct Case {
        int j;
        Species main;
        float left;
        float width;
        float x;
        Species species;
    };
    for (const Case& c : {Case{1, Species::Penguin, 0, 1920, 1056, Species::ShibaPup},
                          Case{2, Species::Penguin, 0, 1920, 1632, Species::Reindeer},
                          Case{1, Species::MintDragon, 100, 100, 160, Species::Penguin}}) {
        const Pet pet = make_friend(c.j, c.main, c.left, c.width, 1);
        EXPECT_FLOAT_EQ(pet.x, c.x);
        EXPECT_EQ(pet.species, c.species);
        EXPECT_NE(pet.rng, 0u);
    }
}

namespace {

// Body, head and the near front limb as they are painted, from the feet.
std::array<Vec2, 3> shown_body(Pet pet) {
    // `pet` is a copy, so its facing may be replaced by the one shown in mid-turn without
    // disturbing the companion under test.
    pet.facing = pet.shown_facing();
    switch (build_of(pet.species)) {
        case PetBuild::Bird: {
            const BirdPose pose = blend_bird_pose(pet.species == Species::Penguin, pet, {}, 1);
            return {pose.body, pose.head, pose.near_foot};
        }
        case PetBuild::Seal: {
            const SealPose pose = blend_seal_pose(pet, {}, 1);
            return {pose.body, pose.head, pose.near_flipper};
        }
        case PetBuild::FourLegged:
            break;
    }
    const PetPose pose = blend_action_pose(PetAppearance::of_species(pet.species), pet, {}, 1);
    // The middle between hip and chest stands for the body here. The three points come in the same
    // order for each build, and `farthest` below relies on that order.
    return {(pose.hip + pose.chest) * 0.5f, pose.head, pose.near_front_paw};
}

}  // namespace

// However quickly it changes its mind.
TEST_F(Companion, BeginsEachChangeAtWhatIsShown) {
    for (const Species species : {Species::Kitten, Species::Duckling, Species::HarpSeal}) {
        be(species);
        pet.action = pet.stance_seen.action = PetAction::Stand;
        for (const PetAction next : {PetAction::Attend, PetAction::Sleep, PetAction::Attend, PetAction::Hop}) {
            const std::array<Vec2, 3> before = shown_body(pet);
            pet.action = next;
            pet.beat_overlay.kind = next == PetAction::Sleep ? PoseOverlayKind::Sneeze : PoseOverlayKind::Sniff;
            // With no time passed the change is taken up, but nothing of it may show yet. The 0.08
            // s afterwards let it begin, so that the next change follows close behind.
            pet.settle(0);
            const std::array<Vec2, 3> after = shown_body(pet);
            for (size_t i = 0; i < after.size(); ++i) EXPECT_LT(length_of(after[i] - before[i]), 0.01f);
            pet.settle(0.08f);
        }
    }
}

// Half an hour with each of them, on a desktop with a window: from one frame to the next the body moves no farther than
// an eye follows, and nobody stops in mid-step or in mid-leap.
TEST_F(Companion, NeverJumpsFromOnePoseToTheNext) {
    constexpr std::array<float, 3> farthest{12, 12, 16};  // px
    windows = {{7, 700, 1100, 520}};
    for (int species = 0; species < species_count; ++species) {
        be(static_cast<Species>(species), 300);
        pet.rng = 99 + static_cast<uint32_t>(species);
        pet.settle(frame);
        std::map<std::string, std::pair<int, float>> jumps;
        int frozen = 0;  // frames
        std::array<Vec2, 3> last = shown_body(pet);
        for (int i = 0; i < 30 * 60 * 35; ++i) {
            const Pet before = pet;
            // For the first 20 s of every 90 the pointer is at 600, otherwise nowhere.
            pointer = {i / 35 % 90 < 20 ? 600.0f : nowhere, 640};
            step();
            pet.settle(frame);
            const std::array<Vec2, 3> now = shown_body(pet);
            float way = 0;  // beyond that
            for (size_t part = 0; part < now.size(); ++part) {
                way = std::max(way, length_of(now[part] - last[part]) - farthest[part]);
            }
            last = now;
            const bool in_motion = pet.action == PetAction::Walk || pet.action == PetAction::Hop;
            // A walk shows in `anim_clock` and a leap in y; if neither has changed, it hangs in
            // mid-motion.
            const bool still = pet.anim_clock == before.anim_clock && pet.y == before.y;
            frozen = in_motion && still ? frozen + 1 : 0;
            // Tested for exactly 4, so one long standstill is reported once and not in each
            // further frame.
            EXPECT_NE(frozen, 4) << "species " << species << ", beat " << static_cast<int>(current_beat(pet));
            // A hard landing may move the body farther in one frame, so a quick rise of `squash`
            // is let through.
            const bool lands = pet.squash > before.squash + 0.1f;  // with all its weight
            if (way <= 0 || lands) continue;
            // Jumps are grouped by change of action, beat and stage: one failure for each kind,
            // with its count and its worst, instead of one for each frame.
            const std::string what = "action " + std::to_string(static_cast<int>(before.action)) + " to " +
                                     std::to_string(static_cast<int>(pet.action)) + " in beat " +
                                     std::to_string(static_cast<int>(current_beat(pet))) + ", stage " +
                                     std::to_string(pet.beat_stage);
            auto& [count, most] = jumps[what];
            ++count;
            most = std::max(most, way);
        }
        for (const auto& [what, jump] : jumps) {
            ADD_FAILURE() << "species " << species << ": " << what << ": " << jump.second << " px too far, "
                          << jump.first << " times";
        }
    }
}
