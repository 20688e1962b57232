/*
 * Plays the companions' group games and solo plays in a simulated world, one fixed frame at a
 * time, and checks for jumps, sinking, leftovers and who may take part. Playground builds the
 * world and keeps its directors quiet; start() then lets one chosen kind through, and the tests
 * step on until the game goes idle. expect_free() and expect_landing() serve as the common check
 * afterwards. Two tests leave that path: one asks a separate PetDirector again and again, the
 * other drives a lone Pet directly.
 */
#include "world/companions/games.h"
#include "base/random.h"
#include "world/queries.h"
#include "world/visitors/visits.h"
#include "world/world.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <functional>
#include <random>
#include <set>

namespace {

// One step of the simulation: 35 make a second, so the limit of 12 px per step used below stands
// for 420 px/s.
constexpr float frame = 1 / 35.0f;
constexpr float width = 1000;
// The same handle goes into the window rectangles and into a companion's perch.
constexpr WindowHandle window = 7;

// Companions on uneven snow, with the fox, and nothing else to do than what the director is left to choose.
struct Playground {
    // Settings and windows are handed to the world on every step, so a test that changes them here
    // acts on the next step.
    Settings settings;
    World world;
    std::vector<WindowRect> windows;

    // Snow, companions and fox are placed after layout and settings, since the loops run over
    // whatever the world holds by then.
    explicit Playground(int companions, Species first = Species::Penguin, bool with_fox = true)
        : settings(choose(companions, first, with_fox)), world(width, 800, settings) {
        seed_process(3);
        set_monitor_layout(world, {{.x1 = width, .y1 = 800, .ground = 760, .primary = true}});
        apply_settings(world, settings);
        std::vector<float>& snow = world.ground_pile.heights;
        // Heights between 3 and 11 with a crest about every 157 entries, so that a game which
        // takes the ground for flat shows up as sinking or floating.
        for (size_t i = 0; i < snow.size(); ++i) snow[i] = 7 + 4 * std::sin(0.04f * static_cast<float>(i));
        for (size_t i = 0; i < world.companions.size(); ++i) {
            world.companions[i].x = 380 + 110 * static_cast<float>(i);
            world.companions[i].y = 0;
        }
        if (with_fox) {
            world.fox.arrive(width, 0);
            world.fox.x = 300;
            world.fox.y = ground_at(world, 300);
        }
        // Both directors wait practically forever from here on; start() clears the wait of the pet
        // director while it looks for a game.
        world.pet_director.cooldown = world.scene_director.cooldown = 1e6f;
        run(0.3f);
    }

    static Settings choose(int companions, Species first, bool with_fox) {
        Settings chosen;
        chosen.cute_pet_idx = static_cast<uint8_t>(first);
        // The first companion is not a friend, so two companions mean one friend. The count must
        // be at least 1, as 0 would wrap round to 255.
        chosen.pet_friends = static_cast<uint8_t>(companions - 1);
        chosen.yeti_on = chosen.story_mode = chosen.slingshot_on = false;
        chosen.fox_on = with_fox;
        chosen.visitor = VisitorMode::Off;
        chosen.amount = 0;
        chosen.char_size = CharSize::Normal;
        return chosen;
    }

    GroupPlay& game() { return world.pet_director.group; }
    bool plays() { return game().state != GroupPlayState::Idle; }
    void step() { world.update(frame, windows, false, 0, -500, -500, settings); }
    // Rounds up to whole steps: 0.3 s takes 11 of them, because the one at 10/35 s still begins
    // before the end.
    void run(float seconds) {
        for (float time = 0; time < seconds; time += frame) step();
    }

    // Only this one may come.
    bool start(std::optional<GroupPlayKind> group, std::optional<SoloPlayKind> solo) {
        PetDirector& director = world.pet_director;
        // A last start far in the future holds a kind back, while -1000 makes the chosen one long
        // overdue.
        director.group_last_start.fill(director.clock + 1e6);
        director.solo_last_start.fill(director.clock + 1e6);
        if (group) director.group_last_start[static_cast<size_t>(*group)] = -1000;
        if (solo) director.solo_last_start[static_cast<size_t>(*solo)] = -1000;
        const auto begun = [&] { return group ? plays() : !!world.companions.front().play; };
        // At most 4000 steps, about 114 s of the world's time. The wait is cleared before each so
        // that the director may choose at once, and it is put back afterwards to keep a second
        // game from following the first.
        for (int i = 0; i < 4000 && !begun(); ++i) {
            director.cooldown = 0;
            step();
        }
        director.cooldown = 1e6f;
        return begun();
    }

    // Nobody is kept by a game that has ended.
    void expect_free() {
        for (const Pet& pet : world.companions) {
            EXPECT_FALSE(pet.in_group_play || pet.play);
            EXPECT_EQ(pet.play_overlay.kind, PoseOverlayKind::None);
            // A companion may keep some stretch only while stretching is what it does now.
            EXPECT_FALSE(pet.stretch_amount > 0 && pet.action != PetAction::Stretching);
        }
        EXPECT_FALSE(world.fox.scene_busy);
    }

    // Whoever is in the air comes down.
    void expect_landing() {
        for (size_t i = 0; i < world.companions.size(); ++i) {
            const Pet& pet = world.companions[i];
            // Somebody inactive, on a window or climbing has no ground to meet; the others need
            // their feet within 4 px of the snow. The loop below allows 100 steps for that, just
            // under 3 s.
            const auto stands = [&] {
                return !pet.active || pet.perch || pet.climb ||
                       std::fabs(pet.feet_y(ground_at(world, pet.x)) - ground_at(world, pet.x)) < 4;
            };
            for (int frames = 0; frames < 100 && !stands(); ++frames) step();
            EXPECT_TRUE(stands()) << "companion " << i << " floats";
        }
    }
};

GroupPlayKind group_kind(int i) {
    return static_cast<GroupPlayKind>(i);
}

}  // namespace

// Compares positions before and after each step, so a jump at a change of beat shows up even if
// the game ends well. A failed ASSERT leaves the whole test, and the remaining games are then not
// run.
TEST(Games, EachRunsFromStartToEndWithoutAJump) {
    for (int kind = 0; kind < group_play_count; ++kind) {
        for (const int companions : {2, 3}) {
            SCOPED_TRACE(testing::Message() << "game " << kind << ", " << companions << " companions");
            Playground ground(companions, static_cast<Species>(kind % 11));
            ASSERT_TRUE(ground.start(group_kind(kind), std::nullopt));
            std::vector<Vec2> before;
            int beats = 0;
            float seconds = 0;
            while (ground.plays()) {
                before.clear();
                for (const Pet& pet : ground.world.companions) before.push_back({pet.x, pet.y});
                const float fox_before = ground.world.fox.x;
                // beats still holds the value of the previous round, so this is true just once,
                // when the first beat is over. The ground rises by 8 px, from 760 to 752, after
                // the positions were stored, so that rise has to fit into the 12 px allowed for a
                // step.
                if (beats == 0 && ground.game().beat > 0) {  // a taskbar grows
                    set_monitor_layout(ground.world, {{.x1 = width, .y1 = 800, .ground = 752, .primary = true}});
                }
                beats = std::max<int>(beats, ground.game().beat);
                ground.step();
                seconds += frame;
                for (size_t i = 0; i < before.size(); ++i) {
                    const Pet& pet = ground.world.companions[i];
                    if (!pet.in_group_play) continue;  // others make way
                    ASSERT_LT(std::fabs(pet.x - before[i].x), 12) << "companion " << i << " in beat " << beats;
                    ASSERT_LT(std::fabs(pet.y - before[i].y), 12) << "companion " << i << " in beat " << beats;
                    // y grows downwards, so more than 3 px below the surface counts as sinking.
                    ASSERT_LT(pet.y, ground_at(ground.world, pet.x) + 3) << "companion " << i << " sinks";
                }
                ASSERT_LT(std::fabs(ground.world.fox.x - fox_before), 12) << "the fox in beat " << beats;
                ASSERT_LT(ground.world.fox.y, ground_at(ground.world, ground.world.fox.x) + 3) << "the fox sinks";
            }
            EXPECT_GE(beats, 2);
            // Things without an alpha count as invisible. For the others the last return is still
            // compiled, so alpha has to be a float or the return type cannot be deduced.
            const auto seen = [](const auto& thing) {
                if constexpr (requires { thing.alpha; }) return thing.alpha;
                return 0.0f;
            };
            EXPECT_LT(std::visit(seen, ground.game().thing), 0.1f) << "what they played with vanishes at once";
            EXPECT_GT(seconds, 4.5f);
            // The 6.5 s wait after a broken-off game, in a later test, is chosen above this limit;
            // raise both together.
            EXPECT_LT(seconds, 6.2f);
            ground.expect_free();

            // Life goes on if somebody starts a beat other than resting within 350 steps, which is
            // 10 s.
            const auto walks = [](const Pet& pet) { return pet.beat_started && pet.action != PetAction::Rest; };
            bool lives = false;
            for (int i = 0; i < 350 && !lives; ++i) {
                ground.step();
                lives = std::any_of(ground.world.companions.begin(), ground.world.companions.end(), walks);
            }
            EXPECT_TRUE(lives);
        }
    }
}

// What they play with.
TEST(Games, ShowWhatTheyAreAbout) {
    const struct {
        GroupPlayKind kind;
        const char* what;
        bool (*seen)(const GroupThing& thing);
    } cases[] = {
        {GroupPlayKind::TugOfWar, "one lets the stick go",
         [](const GroupThing& thing) {
             // get_if gives null while the game holds some other thing, so the fields are read for
             // a stick alone. The alpha limit asks that it is still well visible once let go.
             const auto* stick = std::get_if<TuggedStick>(&thing);
             return stick && stick->let_go && stick->alpha > 0.5f;
         }},
        {GroupPlayKind::Nuzzle, "a heart", std::holds_alternative<HeartPop>},
        {GroupPlayKind::ContagiousYawn, "a yawn", std::holds_alternative<YawnMark>},
        {GroupPlayKind::FoxSnowballToss, "a snowball", std::holds_alternative<TossedBall>},
    };
    for (const auto& now : cases) {
        Playground ground(2);
        ASSERT_TRUE(ground.start(now.kind, std::nullopt));
        bool seen = false;
        while (ground.plays()) {
            ground.step();
            // A thing may be on show for a part of the game only, so each step is looked at and
            // one sighting is enough.
            seen |= now.seen(ground.game().thing);
        }
        EXPECT_TRUE(seen) << now.what;
    }
}

// A chaser is recognised by walking while laughing. Two different addresses in the set mean that
// the roles changed during the game; a single lasting chaser would leave one. The addresses tell
// companions apart only while the vector is not reallocated.
TEST(Games, WhoIsCaughtInTagRunsAfterTheOther) {
    Playground ground(2);
    ASSERT_TRUE(ground.start(GroupPlayKind::TagChase, std::nullopt));
    std::set<const Pet*> chasers;
    for (; ground.plays(); ground.step()) {
        for (const Pet& pet : ground.world.companions) {
            if (pet.action == PetAction::Walk && pet.mood == Mood::Laughing) chasers.insert(&pet);
        }
    }
    EXPECT_EQ(chasers.size(), 2u);
}

// Starts each game, lets it run for a random time, breaks it off in one way and then asks for the
// same end state whatever happened: no game, nobody bound to one, everybody down.
TEST(Games, LeaveNothingBehindWhenTheyAreBrokenOff) {
    const struct {
        const char* what;
        std::function<void(Playground&)> interrupt;
    } cases[] = {
        {"picked up",
         [](Playground& ground) {
             // cast holds indices into companions, so this hits somebody who takes part and not
             // simply the first companion.
             Pet& pet = ground.world.companions[ground.game().cast[0]];
             pet.pick_up({pet.x, pet.y - 10}, pet.y, ground.world.particles, ground.world.sound_cues);
         }},
        {"thrown", [](Playground& ground) { ground.world.companions[ground.game().cast[0]].fling(200, -300); }},
        {"taken by a scene",
         [](Playground& ground) { ground.world.companions[ground.game().cast[0]].in_scene = true; }},
        {"called away", [](Playground& ground) { ground.world.companions[ground.game().cast[0]].go_to(100); }},
        {"fewer companions", [](Playground& ground) { ground.settings.pet_friends = 0; }},
        {"no companions", [](Playground& ground) { ground.settings.cute_pet_on = false; }},
        {"no fox", [](Playground& ground) { ground.settings.fox_on = false; }},
        {"the fox is picked up",
         [](Playground& ground) {
             ground.world.fox.pick_up({300, 700}, 750, ground.world.particles);
         }},
        {"the fox flees", [](Playground& ground) { ground.world.fox.state = FoxState::Flee; }},
        {"another season", [](Playground& ground) { ground.settings.season = WeatherEffect::Autumn; }},
        {"another size", [](Playground& ground) { ground.settings.char_size = CharSize::Large; }},
        {"another monitor",
         [](Playground& ground) {
             // 200 px narrower and with the ground 30 px higher than the layout on which the game
             // began.
             set_monitor_layout(ground.world, {{.x1 = 800, .y1 = 800, .ground = 730, .primary = true}});
         }},
        {"a window over them",
         [](Playground& ground) {
             ground.windows = {{window, 200, 500, 900, 755}};
         }},
        {"the yeti",
         [](Playground& ground) {
             ground.settings.yeti_on = true;
             summon_yeti(ground.world);
         }},
        {"the snowplow", [](Playground& ground) { start_snowplow(ground.world); }},
        {"the train", [](Playground& ground) { start_train(ground.world); }},
        {"a family of penguins", [](Playground& ground) { send_penguins(ground.world); }},
    };
    // Another moment with every shuffled run.
    std::mt19937 random(static_cast<uint32_t>(testing::UnitTest::GetInstance()->random_seed()));
    for (const auto& now : cases) {
        for (int kind = 0; kind < group_play_count; ++kind) {
            // Without shuffling, gtest's seed is 0 and the moments repeat from run to run. The
            // trace below prints the moment, so a failure tells when the game was broken off.
            const float moment = std::uniform_real_distribution<float>(0, 5)(random);
            SCOPED_TRACE(testing::Message() << now.what << " in game " << kind << " after " << moment << " s");
            Playground ground(2);
            ASSERT_TRUE(ground.start(group_kind(kind), std::nullopt));
            ground.run(moment);
            // A game may be over after 4.5 s and the moment can be as late as 5 s, so there may be
            // nothing left to break off.
            if (!ground.plays()) continue;
            now.interrupt(ground);
            // Some interruptions only pick up a companion or the fox; without this they would hang
            // in the hand for the whole wait.
            for (Pet& pet : ground.world.companions) pet.carried = false;
            ground.world.fox.held = false;
            // Longer than the 6.2 s that a whole game may take.
            ground.run(6.5f);
            // Lifted only after the wait, so that a companion taken by a scene stays taken all
            // that time, yet is free again while expect_landing() steps on.
            for (Pet& pet : ground.world.companions) pet.in_scene = false;
            EXPECT_FALSE(ground.plays());
            ground.expect_free();
            ground.expect_landing();
        }
    }
}

// Asks a director 40 times per case whether it starts a game, with one obstacle at a time. The
// first case has none and shows that the set-up can lead to a game at all.
TEST(Games, OnlyTheFreeAndNearPlayTogether) {
    const struct {
        const char* what;
        std::function<void(World&)> change;
        bool together;
    } cases[] = {
        {"near each other", [](World&) {}, true},
        {"too far apart", [](World& world) { world.companions[1].x = world.companions[0].x + 330; }, false},
        {"one in the air", [](World& world) { world.companions[1].y -= 60; }, false},
        {"one on a window",
         [](World& world) {
             // The perch is set at the companion's own height, so being on a window has to rule it
             // out and not a difference in height.
             world.companions[1].perch = window;
             world.companions[1].perch_top = world.companions[1].y;
         },
         false},
        {"one dizzy", [](World& world) { world.companions[1].dizzy_left = 1; }, false},
        {"one asleep", [](World& world) { world.companions[1].action = PetAction::Sleep; }, false},
    };
    for (const auto& now : cases) {
        Playground ground(2, Species::Kitten, false);
        World& world = ground.world;
        // Puts both into the same state, on the ground height that the spans below also use, so
        // that the change under test makes the difference.
        for (Pet& pet : world.companions) {
            pet.action = PetAction::Stand;
            pet.fidget_left = 0;
            pet.interjected.reset();
            pet.y = 750;
            pet.vy = 0;
        }
        now.change(world);
        PetDirector director;
        DirectorInputs inputs;
        inputs.dt = frame;
        inputs.pointer_speed = 100;
        const std::vector<StageSpan> spans(2, StageSpan{0, width, 750});
        int started = 0;
        for (int i = 0; i < 40; ++i) {
            // Each try works on a copy; a game begun in one try would otherwise alter the
            // companions for the next. Resetting group, last starts and wait makes all kinds due
            // again.
            std::vector<Pet> pets = world.companions;
            director.group = {};
            director.group_last_start.fill(-1000);
            director.cooldown = 0;
            director.update(pets, spans, nullptr, std::nullopt, inputs, world.particles, world.sound_cues,
                            WeatherEffect::Snow);
            started += director.group.state != GroupPlayState::Idle;
        }
        // The two lines differ in strictness. A near pair must start in more than half of the
        // tries, so 12 starts fail here; the others must not start at all, so a single start fails
        // in the next line.
        EXPECT_EQ(started > 20, now.together) << now.what;
        EXPECT_EQ(started > 0, now.together) << now.what;
    }
}

// Runs 63000 steps, half an hour of the world's time, with the director left to its own rhythm.
TEST(Games, ComeOftenAndNeverTwiceInARow) {
    Playground ground(3, Species::Bunny);
    PetDirector& director = ground.world.pet_director;
    // Takes back the practically endless wait set by Playground.
    director.cooldown = 3.5f;
    std::array<int, group_play_count> games{};
    std::array<int, solo_play_count> plays{};
    double last_game = 0;
    double last_play = 0;
    std::optional<GroupPlayKind> before;
    for (int i = 0; i < 35 * 60 * 30; ++i) {
        ground.step();
        // A start is recognised by the newest start time going up, which also happens when the
        // same kind starts again; comparing kinds alone would miss the repeat this test looks for.
        const double game = *std::max_element(director.group_last_start.begin(), director.group_last_start.end());
        const double play = *std::max_element(director.solo_last_start.begin(), director.solo_last_start.end());
        if (game > last_game) {
            last_game = game;
            // before is empty until the first game, so that one has nothing to repeat.
            EXPECT_NE(director.last_group_kind, before);
            before = director.last_group_kind;
            ++games[static_cast<size_t>(*before)];
        }
        if (play > last_play) {
            last_play = play;
            ++plays[static_cast<size_t>(*director.last_solo_kind)];
        }
    }
    for (int kind = 0; kind < group_play_count; ++kind) {
        EXPECT_GT(games[static_cast<size_t>(kind)], 0) << "game " << kind;
    }
    // Counts kinds and not starts: at least 11 different solo plays have to occur.
    EXPECT_GT(std::count_if(plays.begin(), plays.end(), [](int count) { return count > 0; }), 10);
}

TEST(SoloPlay, EachSpeciesPlaysEachInEveryWeather) {
    for (int kind = 0; kind < solo_play_count; ++kind) {
        for (int species = 0; species < 11; ++species) {
            // Each pair of play and species gets one weather, not all of them: play 2 with species
            // 5 gets number 7 modulo the count. Adding the species shifts the weather from one
            // species to the next.
            const auto weather = static_cast<WeatherEffect>((kind + species) % weather_count);
            SCOPED_TRACE(testing::Message() << "play " << kind << ", species " << species);
            Pet pet;
            pet.species = pet.species_seen = static_cast<Species>(species);
            pet.weather = weather;
            pet.x = 70;
            pet.y = 750;
            pet.action = PetAction::Stand;
            start_solo_play(pet, static_cast<SoloPlayKind>(kind), {0, 400, 750}, 1, {120, 700}, false);
            std::vector<Particle> particles;
            std::vector<SoundCue> cues;
            float seconds = 0;
            // The 10 s bound stops a play that does not finish by itself, which then fails the 5.5
            // s limit below.
            for (; pet.play && seconds < 10; seconds += frame) {
                const Vec2 before{pet.x, pet.y};
                pet.update(frame, 400, 750, {}, {250, 560}, 0, particles, cues);
                // The stage reaches from 0 to 400, so the companion has to keep 38 px away from
                // either edge.
                ASSERT_TRUE(pet.x >= 38 && pet.x <= 362);
                ASSERT_LT(std::fabs(pet.x - before.x), 9) << seconds;
                ASSERT_LT(std::fabs(pet.y - before.y), 12) << seconds;
                ASSERT_LT(pet.play ? pet.play->size : 0, 10) << seconds;
            }
            EXPECT_GT(seconds, 2.8f);
            EXPECT_LT(seconds, 5.5f);
            EXPECT_FALSE(pet.marker || pet.look_at || pet.beat_prop);
            // A play may end in mid-air, where a vertical speed is accepted in place of rest.
            EXPECT_TRUE(pet.action == PetAction::Rest || pet.vy != 0);
        }
    }
}

TEST(SoloPlay, LeapsOntoALowWindowAndFallsWhenThatCloses) {
    Playground ground(1, Species::Kitten, false);
    ground.windows = {{window, 200, 718, 800, 755}};
    ground.run(0.2f);
    ASSERT_TRUE(ground.start(std::nullopt, SoloPlayKind::LeapToLedge));
    Pet& pet = ground.world.companions.front();
    // start() returns as soon as the play exists, so the leap gets up to 120 steps, about 3.4 s,
    // to reach the window.
    for (int i = 0; i < 120 && !pet.perch; ++i) ground.step();
    // Both are needed: the window has to close under a companion that sits on it while its play is
    // still running.
    ASSERT_TRUE(pet.perch && pet.play);
    ground.windows.clear();
    ground.run(3);
    EXPECT_FALSE(pet.perch);
    ground.expect_free();
    EXPECT_NEAR(pet.y, ground_at(ground.world, pet.x), 3);
}
