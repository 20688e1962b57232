/*
 * Plays the greeting in a simulated world and checks where the companion and the fox stand, what
 * the bubble shows and when it is over. The fixture asks for a greeting through an input event,
 * then steps the world in frames of 0.03 s and gathers the sounds. Most expected places belong to
 * a ground 1920 px wide, so a test that changes the layout has to state what moves and what stays.
 */
#include "world/queries.h"
#include "world/world.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

namespace {

struct GreetingTest : testing::Test {
    // Declared before `world`, since members are built in this order and the world takes the
    // settings.
    Settings settings = friends_and_fox();
    World world{1920, 1080, settings};
    std::vector<SoundCue> heard;

    static Settings friends_and_fox() {
        Settings settings;
        settings.pet_friends = 2;
        settings.fox_on = true;
        settings.yeti_on = settings.story_mode = false;
        settings.visitor = VisitorMode::Off;
        return settings;
    }

    Pet& pet() { return world.companions.front(); }

    void ask() { apply_input_events(world, {{.kind = InputKind::Greeting, .text = "Hi!"}}, settings, false); }

    // A frame runs while the time before it is below `seconds`: one for 0.03, two for 0.06. The
    // cues are cleared after each frame, or one that stays in the list would be gathered twice.
    void run(float seconds) {
        for (float t = 0; t < seconds; t += 0.03f) {
            world.update(0.03f, {}, false, 1080, -500, -500, settings);
            heard.insert(heard.end(), world.sound_cues.begin(), world.sound_cues.end());
            world.sound_cues.clear();
        }
    }
};

}  // namespace

TEST_F(GreetingTest, WalksInHopsAndSpeaks) {
    ask();
    run(0.03f);
    // After one frame both are still near their starts: the companion has about 174 px to go left
    // to 1710, the fox about 140 px to go right to 1642.
    EXPECT_NEAR(pet().x, 1884, 3);
    EXPECT_NEAR(world.fox.x, 1502, 3);

    run(2);
    EXPECT_FALSE(pet_speech_bubble(world));
    EXPECT_EQ(world.greeting.stage, GreetingStage::WalkIn);
    run(0.5f);
    EXPECT_EQ(world.greeting.stage, GreetingStage::Hop);
    EXPECT_EQ(pet().x, 1710);
    EXPECT_NEAR(world.fox.x, 1642, 0.5f);
    EXPECT_EQ(pet().emote_kind, EmoteKind::Heart);
    EXPECT_TRUE(world.fox.puppet);

    run(2);
    const std::optional<SpeechBubble> bubble = pet_speech_bubble(world);
    // Ends the test when there is no bubble, since the lines below dereference it.
    ASSERT_TRUE(bubble);
    EXPECT_EQ(bubble->text, "Hi!");
    EXPECT_EQ(bubble->x, 1710);
    EXPECT_NEAR(bubble->y, ground_at(world, 1710) - companion_profile(pet().species).head_height, 3);
    EXPECT_EQ(bubble->right, 1920);
    EXPECT_EQ(bubble->alpha, 1);
    EXPECT_EQ(bubble->pop, 1);
    EXPECT_FALSE(world.greeting_done);

    run(6);
    EXPECT_TRUE(world.greeting_done);
    EXPECT_FALSE(pet_speech_bubble(world));
    EXPECT_FALSE(pet().in_scene);
    EXPECT_FALSE(world.fox.puppet);
    EXPECT_TRUE(std::find(heard.begin(), heard.end(), SoundCue::Arpeggio) != heard.end());
}

// The stages keep their timing, but the fox stays free and no heart appears.
TEST_F(GreetingTest, IsCalmLater) {
    settings.first_run_done = true;
    ask();
    run(2.6f);
    EXPECT_EQ(world.greeting.stage, GreetingStage::Hop);
    EXPECT_FALSE(world.fox.puppet);
    EXPECT_EQ(pet().emote_kind, EmoteKind::None);
    run(9);
    EXPECT_TRUE(world.greeting_done);
}

TEST_F(GreetingTest, IsHeldBesideTheCampfire) {
    settings.campfire_on = world.campfire.user_placed = true;
    // Each fire is near one usual place: 1650 is 8 px from the fox's 1642, and 1720 is 10 px from
    // the companion's 1710.
    for (const float fire : {1650.0f, 1720.0f}) {
        world.campfire.x = fire;
        ask();
        run(5);
        EXPECT_EQ(world.greeting.stage, GreetingStage::Speech);
        EXPECT_GT(std::fabs(pet().x - fire), 45) << fire;
        EXPECT_GT(std::fabs(world.fox.x - fire), 45) << fire;
    }
}

TEST_F(GreetingTest, CanBeReadBesideAWideTaskbar) {
    world.covered = {{1700, 0, 1920, 1080}};
    ask();
    run(5);
    const std::optional<SpeechBubble> bubble = pet_speech_bubble(world);
    ASSERT_TRUE(bubble);
    // The usual 1710 would be under the covered part, which begins at 1700 and also limits the
    // bubble.
    EXPECT_LT(bubble->x, 1600);
    EXPECT_EQ(bubble->right, 1700);
}

TEST_F(GreetingTest, IsHeldOnAMonitorThatIsOn) {
    set_monitor_layout(world, {{.x1 = 960, .y1 = 1080, .ground = 1080, .excluded = true, .switched_off = true},
                               {.x0 = 960, .x1 = 1920, .y1 = 1080, .ground = 1080}});
    ask();
    run(5);
    EXPECT_TRUE(pet_speech_bubble(world));
    EXPECT_EQ(pet().x, 1710);
    EXPECT_NEAR(world.fox.x, 1642, 0.5f);
}

// While a desktop starts, its taskbar often comes last.
TEST_F(GreetingTest, TheFoxStandsOnATaskbarThatComesLater) {
    ask();
    run(5);
    // The ground rises by 40 px and sinks again while the fox stands in the greeting.
    for (const float ground : {1040.0f, 1080.0f}) {
        set_monitor_layout(world, {{.x1 = 1920, .y1 = 1080, .ground = ground, .has_taskbar = ground < 1080}});
        run(0.1f);
        EXPECT_TRUE(world.fox.puppet);
        EXPECT_NEAR(world.fox.y, ground_at(world, world.fox.x), 1) << ground;  // it snows
    }
}

TEST_F(GreetingTest, EndsWhenTheCompanionIsTakenAway) {
    ask();
    run(1);
    pet().pick_up({pet().x, pet().y - 10}, 1080, world.particles, world.sound_cues);
    run(0.06f);
    EXPECT_TRUE(world.greeting_done);
    EXPECT_TRUE(pet().carried);
    EXPECT_FALSE(world.fox.puppet);

    settings.cute_pet_on = false;
    ask();
    // Asking clears the flag that the last greeting left, so the check below sees a new end.
    EXPECT_FALSE(world.greeting_done);
    run(0.06f);
    EXPECT_TRUE(world.greeting_done);
    EXPECT_EQ(world.greeting.stage, GreetingStage::None);
}

TEST_F(GreetingTest, OutlivesAChangeOfTheDisplay) {
    const float widths[] = {1024, 3840, 200};
    for (const float width : widths) {
        ask();
        run(1);
        const float before = pet().x;
        set_monitor_layout(world, {{.x1 = width, .y1 = 800, .ground = 800, .primary = true}});
        for (int frame = 0; frame < 400; ++frame) {
            // Read after the layout has changed, so a move made by that change is no jump. The 5
            // px allowed in a frame are about 167 px/s.
            const float x = pet().x;
            run(0.03f);
            ASSERT_TRUE(pet().x >= 0 && pet().x <= width) << width;
            if (world.greeting.stage != GreetingStage::None) {
                ASSERT_NEAR(pet().x, x, 5) << "jumps from " << before << " on " << width;
            }
        }
        EXPECT_TRUE(world.greeting_done) << width;
        set_monitor_layout(world, {{.x1 = 1920, .y1 = 1080, .ground = 1080, .primary = true}});
    }
}

TEST_F(GreetingTest, SpeaksOnlyWhereThereAreEffects) {
    ask();
    run(5);
    ASSERT_TRUE(pet_speech_bubble(world));
    world.strips[0].excluded = true;
    EXPECT_FALSE(pet_speech_bubble(world));
}
