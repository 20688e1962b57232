/*
 * Runs encounter_phase on a small hand-built world and checks what it leaves behind: velocities
 * and facing, interjected beats, the fox's state, sound cues and timers. The fixture sets two
 * resting companions at x 300 and 700 with the fox at 500 between them, at noon and with the user
 * present. The tests move them or change the clock, settings or pointer, take one or more steps
 * and read the world. State carries over from step to step, which is how the tests show that an
 * event does not repeat.
 */
#include "world/queries.h"
#include "world/tick/tick.h"

#include <gtest/gtest.h>

#include <limits>

namespace {

// Two companions and the fox on the first of two monitors.
struct Encounters : testing::Test {
    Settings settings;
    World world{1920, 1080, settings};
    std::vector<SurfaceSpan> tops;
    Vec2 pointer{900, 500};

    void SetUp() override {
        // The two monitors meet at x = 1000 with the same ground, so a pair can stand close
        // together and still be on different monitors.
        set_monitor_layout(world, {{.x1 = 1000, .y1 = 1080, .ground = 1040, .primary = true},
                                   {.x0 = 1000, .x1 = 1920, .y1 = 1080, .ground = 1040}});
        world.companions.resize(2);
        world.companions[0].x = 300;
        world.companions[1].x = 700;
        for (Pet& pet : world.companions) {
            pet.active = true;
            pet.action = PetAction::Rest;
            pet.y = ground_at(world, pet.x);
        }
        world.fox.present = true;
        world.fox.state = FoxState::Idle;
        world.fox.x = 500;
        world.fox.y = ground_at(world, 500);
        world.local_hour = 12;
        world.day_number = 20000;
        world.user_present = true;
        world.scene_director.scene.reset();
    }

    // The context is built anew for each step, so changes a test makes to settings or pointer
    // count from its next step.
    void step(float seconds = 0.02f) {
        StepContext context{settings, tops, seconds, pointer};
        encounter_phase(world, context);
    }

    // Wander stands for having no interjected beat at all.
    Beat beat(size_t pet) const {
        return world.companions[pet].interjected ? world.companions[pet].interjected->beat : Beat::Wander;
    }
};

}  // namespace

TEST_F(Encounters, EverybodyNearHopsOnceWhenTheFoxLeaps) {
    // The distances to the fox at 500 are 319 and 321, just inside and just outside the reach of
    // the hop.
    world.companions[0].x = 181;
    world.companions[1].x = 821;
    world.fox.state = FoxState::Leap;
    step();
    EXPECT_LT(world.companions[0].vy, 0);
    EXPECT_EQ(world.companions[0].facing, 1);
    EXPECT_EQ(world.companions[1].vy, 0);
    // The fox is still in its leap here, so a second hop would show as a new upward speed.
    world.companions[0].vy = 0;
    step();
    EXPECT_EQ(world.companions[0].vy, 0);
}

TEST_F(Encounters, WhoeverStandsBesideTheFoxSaysHello) {
    // Both companions are 200 px from the fox, so 21 seconds passing must bring no greeting.
    step(21);
    EXPECT_TRUE(world.sound_cues.empty());

    // Not over the gap between two monitors.
    world.companions[0].x = 1010;
    world.fox.x = 990;
    step();
    EXPECT_TRUE(world.sound_cues.empty());

    // Now both are on the first monitor and 30 px apart, and the companion has to turn right to
    // face the fox.
    world.companions[0].x = 960;
    world.companions[0].species = Species::HarpSeal;
    step();
    EXPECT_EQ(world.sound_cues, std::vector<SoundCue>{SoundCue::SealYip});
    EXPECT_EQ(world.companions[0].facing, 1);
    EXPECT_GE(world.fox_plans.nudge_timer, 40);
}

TEST_F(Encounters, TheDayBeginsOnceForAll) {
    struct Case {
        uint16_t hour;
        bool present;
        bool companions;
        bool pets_begin;
        bool fox_begins;
    };
    // Hours 5 and 9 lie just outside the morning, 6 and 8 just inside. An absent user holds
    // everything back at 7, and with companions switched off the fox begins alone.
    for (const Case& now :
         {Case{5, true, true, false, false}, Case{9, true, true, false, false}, Case{7, false, true, false, false},
          Case{8, true, true, true, true}, Case{6, true, false, false, true}}) {
        // SetUp keeps the existing companions and leaves settings alone, so beats, morning days
        // and cute_pet_on have to be set by hand for each case.
        SetUp();
        world.pets_morning_day = world.fox_morning_day = 0;
        for (Pet& pet : world.companions) pet.interjected.reset();
        world.local_hour = now.hour;
        world.user_present = now.present;
        settings.cute_pet_on = now.companions;
        step();
        EXPECT_EQ(beat(0) == Beat::MorningRoutine, now.pets_begin) << now.hour;
        EXPECT_EQ(beat(1) == Beat::MorningRoutine, now.pets_begin) << now.hour;
        EXPECT_EQ(world.fox.state == FoxState::Stretch, now.fox_begins) << now.hour;

        // With the results wiped, another step in the same hour must start nothing, as the day is
        // already marked as begun.
        for (Pet& pet : world.companions) pet.interjected.reset();
        world.fox.state = FoxState::Idle;
        step();
        EXPECT_EQ(beat(0), Beat::Wander) << now.hour;
        EXPECT_EQ(world.fox.state, FoxState::Idle) << now.hour;
    }
}

TEST_F(Encounters, TheUserIsWelcomedBackWhereThePointerIs) {
    constexpr float unknown = std::numeric_limits<float>::quiet_NaN();
    struct Case {
        float pointer;
        float last_pointer;
        float target;
    };
    // A target is kept 44 px inside the first monitor, so 5 becomes 44 and 1500 becomes 956. A
    // pointer at -500 is on no monitor: the last known 300 is used instead, and without one the
    // target is 500.
    for (const Case& now :
         {Case{600, 0, 600}, Case{5, 0, 44}, Case{1500, 0, 956}, Case{-500, 300, 300}, Case{-500, unknown, 500}}) {
        SetUp();
        world.companions[0].interjected.reset();
        pointer.x = now.pointer;
        world.welcome = {.pending = true, .time_left = 12, .x = now.last_pointer};
        step();
        EXPECT_EQ(beat(0), Beat::WelcomeBack);
        EXPECT_EQ(beat(1), Beat::Wander);
        EXPECT_FLOAT_EQ(world.companions[0].beat_target_x, now.target);
        EXPECT_EQ(world.fox.state, FoxState::Stretch);
        EXPECT_FALSE(world.welcome.pending);
        EXPECT_EQ(world.welcome.cooldown, 1200);
    }
}

TEST_F(Encounters, AWelcomeWaitsForAQuietMomentButNotForEver) {
    world.welcome = {.pending = true, .time_left = 12};
    // Solo play by one companion holds the welcome back. After 11 of its 12 seconds it is still
    // pending; 2 more use up the time, and it no longer waits.
    world.companions[1].play = SoloPlay{};
    step(11);
    EXPECT_TRUE(world.welcome.pending);
    EXPECT_EQ(beat(0), Beat::Wander);
    step(2);
    EXPECT_FALSE(world.welcome.pending);

    // Without companions the fox comes.
    settings.cute_pet_on = false;
    world.companions[1].play.reset();
    world.welcome = {.pending = true, .time_left = 12};
    // The pointer is left of the fox at 500, hence the facing of -1 below.
    pointer.x = 100;
    step();
    EXPECT_EQ(world.fox.state, FoxState::Stretch);
    EXPECT_EQ(world.fox.facing, -1);
    EXPECT_FALSE(world.welcome.pending);
}
