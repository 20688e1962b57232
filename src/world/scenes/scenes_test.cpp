/*
 * Plays scenes on a simulated desktop and checks after each frame that nobody jumps, hovers, walks
 * backwards or gets stuck. `Desktop` owns the settings and the world; a test places the
 * companions, calls `start`, and lets `play` step until the director has no scene running. `play`
 * compares copies from before a frame with the world after it, and `expect_tidy` then makes sure
 * that everybody is free and the props fade away. The later tests look at the mapping between
 * world and stage, the choices of the director, and the motion of single props. Random numbers
 * come from fixed seeds, so that a failure can be repeated.
 */
#include "base/random.h"
#include "world/queries.h"
#include "world/scenes/scene.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <random>
#include <string>

namespace {

// 35 frames make a second, which the frame counts below rely on.
constexpr float frame_time = 1 / 35.0f;

// Two monitors with nobody but some companions.
struct Desktop {
    // Must stay before `world`: members are initialised in the order of their declaration, and the
    // world is built from these settings.
    Settings settings;
    World world;

    explicit Desktop(float width = 1280, CharSize size = CharSize::Normal, size_t companions = 2,
                     WeatherEffect weather = WeatherEffect::Snow)
        : settings(choose(size, companions, weather)), world(2 * width, 900, settings) {
        // The two grounds are 20 px apart, so whoever is put at the height of the wrong monitor
        // stands visibly off.
        set_monitor_layout(world, {{.x1 = width, .y1 = 900, .ground = 860, .primary = true},
                                   {.x0 = width, .y0 = 100, .x1 = 2 * width, .y1 = 900, .ground = 880}});
        // Without a band for icons the stage can take the whole monitor.
        // `LeavesRoomForIconsAndCampfire` sets its own.
        world.icon_band = 0;
        apply_settings(world, settings);
    }

    static Settings choose(CharSize size, size_t companions, WeatherEffect weather) {
        Settings chosen;
        chosen.season = weather;
        chosen.amount = 0;
        // The first companion isn't counted as a friend, so `companions` must be at least 1; 0
        // would wrap round to 255 friends.
        chosen.pet_friends = static_cast<uint8_t>(companions - 1);
        chosen.char_size = size;
        // Keeps others from walking into the picture. Tests that need the fox call `bring_fox`,
        // which switches it on again.
        chosen.fox_on = chosen.yeti_on = chosen.story_mode = false;
        chosen.visitor = VisitorMode::Off;
        return chosen;
    }

    Pet& pet(size_t i) { return world.companions[i]; }
    SceneDirector& director() { return world.scene_director; }

    // Waves of snow `depth` px high at most.
    void drift(float depth, float phase = 0) {
        for (size_t strip = 0; strip < 2; ++strip) {
            Pile& pile = *strip_pile(world, strip);
            for (size_t i = 0; i < pile.heights.size(); ++i) {
                // The wave runs from 0 to `depth`: with 24 it is 12 where the sine is 0. A wave is
                // 2 pi / 0.07, about 90, entries long, and `phase` shifts it so that rounds differ
                // in where the hills are.
                pile.heights[i] = depth * (0.5f + 0.5f * std::sin(0.07f * static_cast<float>(i) + phase));
            }
        }
    }

    void stand(size_t i, float x) {
        Pet& figure = pet(i);
        const float edge = 40 * world.character_scale;
        const MonitorStrip& strip = world.strips[nearest_strip(world, x)];
        // Keeps 40 px, scaled with the figures, from the ends of the monitor that x is on, so a
        // test may ask for places near the edge.
        x = std::clamp(x, strip.x0 + edge, strip.x1 - edge);
        // Ends whatever it was doing before the new place and pose are set, so that no story of
        // its own carries on from the old one.
        figure.cancel_story();
        figure.x = x;
        figure.y = ground_at(world, x);
        figure.vx = figure.vy = 0;
        figure.action = PetAction::Stand;
    }

    void bring_fox(float x) {
        settings.fox_on = true;
        Fox& fox = world.fox;
        // Comes before x and y are set, because its own idea of where the fox arrives must not win
        // over the place that the test wants.
        fox.arrive(400, 0);
        fox.x = x;
        fox.y = ground_at(world, x);
    }

    void light_fire(float x) {
        // Switched on in the settings as well as in the world, since the settings are handed in
        // again with each step.
        settings.campfire_on = world.campfire.enabled = world.campfire.user_placed = true;
        world.campfire.x = x;
    }

    // As the program does it.
    void live(float dt) { world.update(dt, {}, false, 0, -500, -500, settings); }

    // Companions alone are quicker.
    void step(float dt = frame_time) {
        // The fox needs the whole update. Without it the characters alone are moved, and
        // `world_time` is advanced by hand beside them.
        if (settings.fox_on) {
            live(dt);
        } else {
            world.update_characters(dt, {}, -500, -500, settings);
            world.world_time += static_cast<double>(dt);
        }
        // Particles aren't looked at after a step, and over thousands of frames they would pile up
        // and cost time.
        world.particles.clear();
    }

    bool start(int scene) {
        // `start_scene_now` goes on from the last scene, so the one before is entered: -1 for
        // scene 0. The result is checked against the index, as a scene that doesn't suit must not
        // pass for another one.
        director().last_index = scene - 1;
        start_scene_now(world);
        return director().running() && director().last_index == scene;
    }

    bool anybody_claimed() const {
        // What a scene may leave behind on somebody: the claim itself, a raised ground, or a pose
        // laid over its own. One of them is enough to count.
        return world.fox.scene_busy ||
               std::any_of(world.companions.begin(), world.companions.end(), [](const Pet& figure) {
                   return figure.in_scene || figure.ground_override ||
                          figure.scene_overlay.kind != PoseOverlayKind::None;
               });
    }
};

// Who and what a scene needs.
struct Company {
    size_t companions = 2;
    bool fox = false;
};

// Scenes for any weather are played in snow too, where the ground can be uneven.
WeatherEffect weather_for(int scene) {
    return scene_info(scene).weather == SceneWeather::Autumn ? WeatherEffect::Autumn : WeatherEffect::Snow;
}

// With each cast that it can have.
std::vector<Company> companies_for(int scene) {
    // Scenes that need the fox get it with two and with three companions. The others are played
    // once with the bare pair and once with a third companion and the fox at hand, so that
    // optional parts are played as well.
    if (scene_info(scene).needs_fox) return {{2, true}, {3, true}};
    return {{2, false}, {3, true}};
}

// Nobody in it jumps from one place to another, hovers or sinks in.
void expect_smooth(const Desktop& desktop, const std::vector<Pet>& before, const std::string& where) {
    const float scale = desktop.world.character_scale;
    for (size_t i = 0; i < before.size(); ++i) {
        const Pet& pet = desktop.world.companions[i];
        // Who joins or leaves in this frame is passed over, since its place may change outside the
        // scene.
        if (!before[i].in_scene || !pet.in_scene) continue;
        const float way = std::fabs(pet.x - before[i].x);
        // 14 px in 1/35 s is 490 px/s. The hurried walk of `haste` stops at 380 px/s, about 11 px
        // a frame, unless a scene asks for more.
        ASSERT_LT(way, 14 * scale) << where << ": from x " << before[i].x;
        ASSERT_LT(std::fabs(pet.y - before[i].y), 25 * scale) << where << ": from y " << before[i].y;
        const bool stands = pet.vy == 0 && !pet.ground_override;
        // Only somebody at rest without a ground of its own is measured against the snow. For the
        // others the surface is their own y, so that the check below holds by itself.
        const float surface = stands ? ground_at(desktop.world, pet.x) : pet.y;
        ASSERT_NEAR(pet.y, surface, 3 * scale) << where;
        ASSERT_EQ(pet.stance_seen.action, pet.action) << where << ": shows a pose that it hasn't turned to";
    }
}

// Nothing jumps.
void expect_smooth_props(const Desktop& desktop, const std::vector<Prop>& before, const std::string& where) {
    const float scale = desktop.world.character_scale;
    for (const Prop& prop : desktop.world.scene_director.props) {
        // Props are matched by their owner tag, not by their place in the vector, which shifts
        // when one before them is gone.
        const auto old =
            std::find_if(before.begin(), before.end(), [&](const Prop& p) { return p.owner == prop.owner; });
        // New things have no earlier place, one that turned into another kind may sit elsewhere,
        // and fading ones are on their way out.
        if (old == before.end() || old->thing.index() != prop.thing.index() || prop.fading) continue;
        // Leaves room for `Moment::carry`: 600 px/s on both axes is 17 px each in a frame, or
        // about 24 along the diagonal.
        ASSERT_LT(std::hypot(prop.x - old->x, prop.y - old->y), 30 * scale)
            << where << ", thing " << prop.thing.index();
    }
}

// How far each has walked without looking where it goes; a moonwalk is 47 px long.
void expect_walk_ahead(const Desktop& desktop, const std::vector<Pet>& before, std::array<float, 3>& backwards,
                       const std::string& where) {
    for (size_t i = 0; i < before.size(); ++i) {
        const Pet& pet = desktop.world.companions[i];
        // Positive when it moved against its facing: from 100 to 97 with facing 1 gives 3.
        const float way = (before[i].x - pet.x) * pet.facing;
        const bool walks = pet.in_scene && pet.action == PetAction::Walk && pet.facing == before[i].facing;
        // Adds up over frames and starts again at 0 as soon as it stops walking, turns or gets
        // ahead. A single backward step is harmless; a long one reaches the limit.
        backwards.at(i) = walks && way > 0 ? backwards.at(i) + way : 0;
        ASSERT_LT(backwards.at(i), 55 * desktop.world.character_scale) << where;
    }
}

// Who has walked for a second has got somewhere. Legs may run in the air, and a bed is made by turning about.
void expect_to_get_on(const Desktop& desktop, const std::vector<Pet>& before, std::array<float, 3>& from,
                      std::array<int, 3>& frames, const std::string& where) {
    for (size_t i = 0; i < before.size(); ++i) {
        const Pet& pet = desktop.world.companions[i];
        const bool walks =
            pet.in_scene && pet.action == PetAction::Walk && !pet.ground_override && pet.facing == before[i].facing;
        // `from` is where the count began. More than 6 px away from there it has got on, and the
        // count starts anew from the new place.
        if (!walks || std::fabs(pet.x - from.at(i)) > 6) {
            from.at(i) = pet.x;
            frames.at(i) = 0;
        }
        // The count is compared before it goes up, so 36 frames in a row pass and the next one
        // fails.
        ASSERT_LE(frames.at(i)++, 35) << where << ": at x " << pet.x;
    }
}

// Whoever comes from the other side of the campfire walks through it.
void expect_no_stay_in_fire(const Desktop& desktop, const std::vector<Pet>& before, std::array<int, 3>& frames,
                            const std::string& where) {
    for (size_t i = 0; i < before.size(); ++i) {
        const Pet& pet = desktop.world.companions[i];
        // Less than 1 px in a frame counts as staying. Somebody who walks through the fire moves
        // farther than that and sets the count back to 0.
        const bool stays = pet.in_scene && in_campfire(desktop.world, pet.x) && std::fabs(pet.x - before[i].x) < 1;
        frames.at(i) = stays ? frames.at(i) + 1 : 0;
        ASSERT_LT(frames.at(i), 35) << where;
    }
}

// Plays the scene to its end and returns how long it took.
float play(Desktop& desktop, const std::string& where) {
    float seconds = 0;
    std::array<float, 3> backwards{};
    std::array<float, 3> walked_from{};
    std::array<int, 3> frames{};
    std::array<int, 3> frames_in_fire{};
    // The limit lies above the 45 s that the callers accept, so a scene that hangs ends the loop
    // and then fails there.
    while (desktop.director().running() && seconds < 50) {
        const std::vector<Pet> before = desktop.world.companions;
        const std::vector<Prop> props_before = desktop.director().props;
        // Taken before the step, because the scene may be gone after it.
        const std::string moment = where + ", stage " + std::to_string(desktop.director().scene->phase);
        desktop.step();
        seconds += frame_time;
        expect_smooth(desktop, before, moment);
        expect_walk_ahead(desktop, before, backwards, moment);
        expect_to_get_on(desktop, before, walked_from, frames, moment);
        expect_smooth_props(desktop, props_before, moment);
        expect_no_stay_in_fire(desktop, before, frames_in_fire, moment);
        // A fatal assertion leaves just the helper that it is in. Without this the loop would run
        // on and report the same trouble for each frame.
        if (testing::Test::HasFatalFailure()) return seconds;
    }
    return seconds;
}

// Whoever was in it is free at once; the props take their time.
void expect_tidy(Desktop& desktop, const std::string& where) {
    EXPECT_FALSE(desktop.director().running()) << where;
    EXPECT_FALSE(desktop.anybody_claimed()) << where;
    // Holds back the next scene for longer than the 9 s of waiting below, or its props would be
    // taken for leftovers.
    desktop.director().cooldown = 100;
    for (float seconds = 0; seconds < 9; seconds += frame_time) desktop.step();
    EXPECT_TRUE(desktop.director().props.empty()) << where;
}

Prop made(const stage::Thing& thing, float x, float y = 0) {
    Prop prop;
    prop.thing = thing;
    prop.x = x;
    prop.y = y;
    return prop;
}

// Is there a thing of that kind, and is that true of it?
template <typename Kind>
bool shows(const Desktop& desktop, bool (*is)(const Kind& thing)) {
    return std::ranges::any_of(desktop.world.scene_director.props, [is](const Prop& prop) {
        // Faded things don't count. The kind must be checked before `as` asks for it.
        return prop.alpha > 0.5f && prop.is<Kind>() && is(prop.as<Kind>());
    });
}

// The two have one thing of that kind each.
template <typename Kind>
bool each_has_one(Desktop& desktop, float reach) {
    std::array<int, 2> near{};
    int things = 0;
    for (const Prop& prop : desktop.director().props) {
        if (!prop.is<Kind>()) continue;
        ++things;
        // Counts for each companion the things near it. With both standing close together each
        // would have two, so {1, 1} also proves that they have moved apart.
        for (size_t i = 0; i < 2; ++i) near.at(i) += std::fabs(prop.x - desktop.pet(i).x) < reach;
    }
    return things == 2 && near == std::array{1, 1};
}

// Goes on until somebody stops it.
struct EndlessScene : Scene {
    bool tick(std::vector<Pet>&, Fox*, std::vector<Prop>&, SceneContext&) override { return false; }
};

}  // namespace

TEST(Scenes, PlayToTheEndOnAnyGround) {
    struct Stage {
        const char* name;
        float width;
        size_t monitor;
        float snow;
        CharSize size;
        float campfire = 0;  // its place
    };
    // A campfire at 0 means none. The large and small sizes and the second monitor are mixed in so
    // that scale and offset mistakes show up.
    constexpr Stage stages[] = {
        {"flat", 1280, 0, 0, CharSize::Normal},
        {"deep snow", 1280, 0, 24, CharSize::Normal},
        {"second monitor", 1280, 1, 24, CharSize::Large},
        {"narrow", 420, 0, 12, CharSize::Normal},
        {"wide", 2600, 1, 12, CharSize::Small},
        {"left of the fire", 1920, 0, 12, CharSize::Normal, 1200},
        {"right of the fire", 1920, 0, 0, CharSize::Large, 900},
    };
    for (const Stage& stage : stages) {
        for (int scene = 0; scene < scene_count; ++scene) {
            const std::string where = std::string(scene_info(scene).name) + ", " + stage.name;
            for (const Company& company : companies_for(scene)) {
                // Seeded anew for each company, so that a scene plays the same whatever ran before
                // it.
                seed_process(7);
                Desktop desktop(stage.width, stage.size, company.companions, weather_for(scene));
                if (weather_for(scene) == WeatherEffect::Snow) desktop.drift(stage.snow);
                // Far apart, or all at one end.
                const float left = static_cast<float>(stage.monitor) * stage.width;
                // The third place of the pair is filler that the loop below doesn't reach. The
                // trio stands within the last fifth of the monitor, which leaves long ways to the
                // planned places.
                const std::array<float, 3> places =
                    company.companions > 2 ? std::array{0.95f, 0.9f, 0.8f} : std::array{0.3f, 0.7f, 0.0f};
                for (size_t i = 0; i < company.companions; ++i) desktop.stand(i, left + places.at(i) * stage.width);
                if (company.fox) desktop.bring_fox(left + 0.5f * stage.width);
                if (stage.campfire > 0) desktop.light_fire(stage.campfire);
                ASSERT_TRUE(desktop.start(scene)) << where;
                // Known only now, since the scene decides about the fox when it is made. Switching
                // it off lets `step` take the quicker way.
                if (!desktop.director().scene->uses_fox) desktop.settings.fox_on = false;  // only costs time
                EXPECT_LT(play(desktop, where), 45) << where;
                if (HasFatalFailure()) return;
                expect_tidy(desktop, where);
            }
        }
    }
}

TEST(Scenes, LeaveThoseOnAWindowThere) {
    for (int scene = 0; scene < scene_count; ++scene) {
        Desktop desktop(1280, CharSize::Normal, 3, weather_for(scene));
        for (size_t i = 0; i < 3; ++i) desktop.stand(i, 300 + 300 * static_cast<float>(i));
        // 300 px up it fails the check for standing on the stage, which allows 2 px. A scene that
        // widens its cast has to do without it.
        desktop.pet(2).y -= 300;
        desktop.pet(2).perch = 7;
        if (scene_info(scene).needs_fox) desktop.bring_fox(1000);
        ASSERT_TRUE(desktop.start(scene)) << scene_info(scene).name;
        EXPECT_EQ(desktop.director().scene->cast.size(), 2u) << scene_info(scene).name;
    }
}

// On a busy machine a frame may last a quarter of a second.
TEST(Scenes, SurviveLongFrames) {
    std::mt19937 random(5);
    for (int scene = 0; scene < scene_count; ++scene) {
        for (const Company& company : companies_for(scene)) {
            const std::string where = scene_info(scene).name;
            Desktop desktop(1280, CharSize::Normal, company.companions, weather_for(scene));
            for (size_t i = 0; i < company.companions; ++i) desktop.stand(i, 300 + 300 * static_cast<float>(i));
            if (company.fox) desktop.bring_fox(1100);
            ASSERT_TRUE(desktop.start(scene)) << where;
            // `StagedScene::tick` catches exceptions, writes them to stderr and ends the scene.
            // Such a scene would look like one that is simply over, so the text has to be empty.
            testing::internal::CaptureStderr();
            float seconds = 0;
            while (desktop.director().running() && seconds < 50) {
                // About one frame in six is long. `play` isn't used here because its limits are px
                // for a frame of 1/35 s.
                const float dt = random() % 6 == 0 ? 0.25f : frame_time;
                desktop.step(dt);
                seconds += dt;
            }
            EXPECT_EQ(testing::internal::GetCapturedStderr(), "");
            EXPECT_LT(seconds, 45) << where;
            expect_tidy(desktop, where);
        }
    }
}

TEST(Scenes, EndWhenSomebodyIsPickedUp) {
    for (int scene = 0; scene < scene_count; ++scene) {
        for (const int seconds : {1, 4, 8}) {
            const std::string where = std::string(scene_info(scene).name) + " after " + std::to_string(seconds) + " s";
            Desktop desktop(1280, CharSize::Normal, 2, weather_for(scene));
            desktop.stand(0, 400);
            desktop.stand(1, 800);
            if (scene_info(scene).needs_fox) desktop.bring_fox(1000);
            ASSERT_TRUE(desktop.start(scene)) << where;
            // Three moments, so that different stages are interrupted.
            for (int i = 0; i < seconds * 35; ++i) desktop.step();
            Pet& held = desktop.pet(1);
            ASSERT_TRUE(held.pick_up({held.x, held.y - 10}, held.y, desktop.world.particles, desktop.world.sound_cues));
            // One step is enough for the scene to let go. The companion must still be carried
            // after it: the end of a scene mustn't drop what the user holds.
            desktop.step();
            EXPECT_TRUE(held.carried);
            // The ground of the first monitor, which has no snow on it in this test.
            held.set_down(860);
            expect_tidy(desktop, where);
        }
    }
}

// QUILLABY_TEST_SCENES makes it longer.
TEST(Scenes, AlwaysEndByThemselves) {
    const char* wanted = std::getenv("QUILLABY_TEST_SCENES");
    // Text that isn't a number gives 0 from `atoi`, and then no round is played.
    const int count = wanted ? std::atoi(wanted) : 150;
    std::mt19937 random(11);
    // One generator feeds the rounds in turn, so one more or one fewer draw changes those that
    // follow. A failing round is repeated by running from the start.
    const auto number = [&](int below) { return static_cast<int>(random() % static_cast<uint32_t>(below)); };
    const auto share = [&] { return static_cast<float>(number(1000)) / 1000; };
    float longest = 0;
    for (int i = 0; i < count; ++i) {
        const int scene = number(scene_count);
        // The product of two shares leans towards 0, so narrow stages come up more often than wide
        // ones; the range is 480 to just under 2880.
        const float width = 480 + 2400 * share() * share();  // a stage has at least 360 px of the largest figures
        const size_t monitor = static_cast<size_t>(number(2));
        const std::string where = std::string(scene_info(scene).name) + ", round " + std::to_string(i);
        seed_process(random());
        const size_t companions = 2 + static_cast<size_t>(number(2));
        Desktop desktop(width, static_cast<CharSize>(number(3)), companions, weather_for(scene));
        if (weather_for(scene) == WeatherEffect::Snow) desktop.drift(26 * share(), 6 * share());
        // Between 5 and 95 % of the chosen monitor; `monitor` is 0 or 1 and moves the place by a
        // whole width.
        const auto somewhere = [&] { return width * (static_cast<float>(monitor) + 0.05f + 0.9f * share()); };
        for (size_t k = 0; k < companions; ++k) {
            // The lowest bit is set because a xorshift generator that starts at 0 stays at 0.
            desktop.pet(k).rng = static_cast<uint32_t>(random()) | 1;
            desktop.pet(k).species = static_cast<Species>(number(species_count));
            desktop.stand(k, somewhere());
        }
        // Keeps the settings in step with the species given to the first companion by hand, as
        // they are handed in with each step.
        desktop.settings.cute_pet_idx = static_cast<uint8_t>(desktop.pet(0).species);
        if (scene_info(scene).needs_fox || number(3) == 0) desktop.bring_fox(somewhere());
        desktop.world.world_time = 1e4 * static_cast<double>(share());
        ASSERT_TRUE(desktop.start(scene)) << where;
        if (!desktop.director().scene->uses_fox) desktop.settings.fox_on = false;
        const float seconds = play(desktop, where);
        if (HasFatalFailure()) return;
        longest = std::max(longest, seconds);
        ASSERT_LT(seconds, 45) << where;
        expect_tidy(desktop, where);
        // Also catches the expectations in `expect_tidy`, which aren't fatal, so that the first
        // bad round stays the last one in the report.
        if (HasFailure()) return;
    }
    RecordProperty("longest", std::to_string(longest));
}

// What a story is about can be seen in it.
TEST(Scenes, TellTheirStories) {
    struct Story {
        int scene;
        const char* what;
        bool (*seen)(Desktop& desktop);
    };
    // The numbers are places in the table of scenes, so they have to follow when its order
    // changes.
    const Story stories[] = {
        {2, "somebody tows the sled",
         [](Desktop& desktop) {
             return shows<stage::Sled>(desktop, [](const auto& sled) { return sled.rope_end.has_value(); });
         }},
        {3, "each wears half of the scarf",
         [](Desktop& desktop) { return each_has_one<stage::WornScarf>(desktop, 20); }},
        {5, "the thief gets half of the snack",
         [](Desktop& desktop) { return each_has_one<stage::Treat>(desktop, 40); }},
        {10, "the kite flies away",
         [](Desktop& desktop) {
             return shows<stage::Kite>(desktop, [](const auto& kite) { return kite.is_loose(); });
         }},
        {15, "a light burns in the igloo",
         [](Desktop& desktop) {
             return shows<stage::Igloo>(desktop, [](const auto& igloo) { return igloo.complete; });
         }},
        {16, "a marshmallow is served",
         [](Desktop& desktop) {
             return shows<stage::CocoaStand>(desktop, [](const auto& stand) { return stand.marshmallows < 4; });
         }},
    };
    for (const Story& story : stories) {
        Desktop desktop;
        desktop.stand(0, 400);
        desktop.stand(1, 800);
        ASSERT_TRUE(desktop.start(story.scene));
        bool seen = false;
        while (desktop.director().running()) {
            desktop.step();
            // A single frame in which it can be seen is enough; the scene still plays to its end.
            seen |= story.seen(desktop);
        }
        EXPECT_TRUE(seen) << story.what;
    }
}

// Whoever was drawn to win is the first to reach the tape, and that isn't always the same one.
TEST(Scenes, RaceIsWonByAnybody) {
    // Place of "Coach Bear Race" in the table, and below the stage in which they run. Both have to
    // follow when the table or the stages of the race change.
    constexpr int race = 23;
    constexpr int running = 4;
    std::array<int, 3> wins{};
    for (int round = 0; round < 12; ++round) {
        Desktop desktop(1280, CharSize::Normal, 3);
        for (size_t i = 0; i < 3; ++i) desktop.stand(i, 300 + 200 * static_cast<float>(i));
        desktop.world.world_time = 3.7 * round;
        ASSERT_TRUE(desktop.start(race));
        std::vector<size_t> finished;
        while (desktop.director().running() && finished.empty()) {
            desktop.step();
            // After a step the scene may be over, so that is asked before its phase. Standing
            // beyond the finish counts only during the run.
            if (!desktop.director().running() || desktop.director().scene->phase != running) continue;
            const auto& course = desktop.director().props.at(1).as<stage::RaceCourse>();
            for (size_t i = 0; i < 3; ++i) {
                if (desktop.pet(i).x >= course.finish) finished.push_back(i);
            }
            // The tape tears in the very frame in which the first one reaches it, neither before
            // nor after.
            EXPECT_EQ(course.tape_torn, !finished.empty()) << round;
        }
        // Two at the tape in the same frame would be a tie, which the race has to avoid.
        ASSERT_EQ(finished.size(), 1u) << round;
        ++wins.at(finished[0]);
    }
    for (const int count : wins) EXPECT_GT(count, 0);
}

TEST(Stage, IsFlatForScenesAndTheWorldIsAsBefore) {
    Desktop desktop(1280, CharSize::Large);
    World& world = desktop.world;
    desktop.drift(24);
    desktop.stand(0, 1500);
    desktop.stand(1, 2200);
    // Puts the stage on the second monitor, where the first two companions stand. The copy added
    // next goes to the first monitor and so has to be left out.
    world.visitor_strips[VisitorStrip::Stage] = 1;
    world.companions.push_back(world.companions.front());
    desktop.stand(2, 300);
    const stage::Track track{{1800, 870}, {1900, 870}};
    add_prop(desktop.director().props, stage::SnowmanBall{.track = track}, 1900, 850, 1);
    const std::vector<Pet> before = world.companions;
    {
        // Turns the world into stage px for as long as it lives and back when it goes. The braces
        // matter: the comparisons after them need the world as it was.
        const StageFrame stage(world);
        uint32_t rng = 1;
        const SceneContext context = stage.context(rng, 0);
        EXPECT_NEAR(context.stage_width, 1280 / 1.3f, 0.1f);
        // The second monitor begins at 1280, so 1500 is 220 px into it, and figures of the large
        // size are 1.3 times as big: about 169 stage px.
        EXPECT_NEAR(desktop.pet(0).x, 220 / 1.3f, 0.1f);
        EXPECT_NEAR(desktop.pet(0).y, context.ground_y, 0.1f);
        EXPECT_NEAR(desktop.pet(1).y, context.ground_y, 0.1f);
        EXPECT_FALSE(desktop.pet(2).active) << "on the other monitor";
        EXPECT_EQ(collect_scene_candidate_pets(world.companions, context.ground_y), (std::vector<size_t>{0, 1}));
    }
    for (size_t i = 0; i < before.size(); ++i) {
        EXPECT_NEAR(desktop.pet(i).x, before[i].x, 0.01f);
        EXPECT_NEAR(desktop.pet(i).y, before[i].y, 0.01f);
        EXPECT_TRUE(desktop.pet(i).active);
    }
    const Prop& ball = desktop.director().props.front();
    EXPECT_NEAR(ball.x, 1900, 0.01f);
    EXPECT_NEAR(ball.y, 850, 0.01f);
    const stage::Track& left_behind = *ball.as<stage::SnowmanBall>().track;
    // Both ends of the track are checked through pointers to its members. The track lies inside
    // the thing, so it has to be mapped to and fro together with the prop.
    for (const auto end : {&stage::Track::from, &stage::Track::to}) {
        EXPECT_NEAR((left_behind.*end).x, (track.*end).x, 0.01f);
        EXPECT_NEAR((left_behind.*end).y, 870, 0.01f);
    }
}

TEST(Stage, IceLiesOnLevelSnow) {
    Desktop desktop;
    World& world = desktop.world;
    desktop.drift(24);
    desktop.stand(0, 300);
    desktop.stand(1, 1000);
    // No scene may start here, or its things would join the one in the test.
    desktop.director().cooldown = 100;
    Prop& rink = add_prop(desktop.director().props, stage::IceRink{}, 600, ground_at(world, 600), 1);
    rink.pinned = rink.grounded = true;
    // Two seconds for the snow under the ice to become level.
    for (int i = 0; i < 70; ++i) desktop.step();
    ASSERT_EQ(desktop.director().props.size(), 1u);
    const float ice = desktop.director().props.front().y;
    for (const float x : {525.0f, 560.0f, 600.0f, 640.0f, 675.0f}) EXPECT_NEAR(ground_at(world, x), ice, 1) << x;
    EXPECT_GT(std::fabs(ground_at(world, 920) - ground_at(world, 965)), 10) << "not elsewhere";

    // Ten more seconds, after which the edge between ice and snow must be a slope: less than 3 px
    // of height for each 3 px of way.
    for (int i = 0; i < 350; ++i) desktop.step();
    for (float x = 400; x < 800; x += 3) {
        EXPECT_LT(std::fabs(ground_at(world, x + 3) - ground_at(world, x)), 3) << "a step at " << x;
    }
}

TEST(Stage, TracksFollowTheSnow) {
    Desktop desktop(1280, CharSize::Large);
    World& world = desktop.world;
    desktop.drift(24);
    desktop.stand(0, 300);
    desktop.stand(1, 1000);
    desktop.director().cooldown = 100;
    std::vector<Prop>& props = desktop.director().props;
    const Vec2 start{700, ground_at(world, 700)};
    // -200 stage px are -260 world px at a scale of 1.3, so these tracks end at 440 like the track
    // of the ball, and one loop can check both.
    add_prop(props, stage::SnowTracks{-200}, start.x, start.y, 1).pinned = true;
    const stage::Track track{start, {440, ground_at(world, 440)}};
    add_prop(props, stage::SnowmanBall{.track = track}, 440, track.to.y - 4, 1).pinned = true;
    desktop.step();
    for (const stage::Drops& drops :
         {props.at(0).as<stage::SnowTracks>().drops, props.at(1).as<stage::SnowmanBall>().track->drops}) {
        for (const size_t i : {0u, 5u, 16u}) {
            // Sample 0 lies at the start and sample 16 at the end, 260 px to the left; sample 5 is
            // at 618.75. Drops are in stage px below the start, hence the 1.3 in the comparison.
            const float x = start.x - 260 * static_cast<float>(i) / 16;
            EXPECT_NEAR(1.3f * drops.at(i), ground_at(world, x) - ground_at(world, start.x), 0.5f) << x;
        }
    }
}

TEST(Stage, LeavesRoomForIconsAndCampfire) {
    struct Case {
        float width;
        float icons;
        float campfire;
        float stage;
    };
    // 1000 less 300 for the icons leaves 700. A fire at 450 takes 14 px to each side: 464 to 1000
    // is 536, and with the fire at 900 the part from 300 to 886 is 586. At 650 just 336 px would
    // be left on either side, less than a stage has at least, so it stays at 700. A fire at 200 is
    // among the icons and changes nothing.
    for (const Case& now :
         {Case{500, 300, 0, 500}, Case{1000, 300, 0, 700}, Case{600, 300, 0, 420}, Case{300, 0, 0, 360},
          Case{1000, 300, 200, 700}, Case{1000, 300, 450, 536}, Case{1000, 300, 900, 586}, Case{1000, 300, 650, 700}}) {
        Desktop desktop(now.width);
        desktop.world.icon_band = now.icons;
        if (now.campfire > 0) desktop.light_fire(now.campfire);
        desktop.stand(0, 0.4f * now.width);
        desktop.stand(1, 0.8f * now.width);
        ASSERT_TRUE(desktop.start(0));
        const StageFrame stage(desktop.world);
        uint32_t rng = 1;
        EXPECT_NEAR(stage.context(rng, 0).stage_width, now.stage, 0.5f) << now.width << ", " << now.campfire;
    }
}

TEST(Stage, TheCoachComesFromBeyondTheMonitor) {
    constexpr int race = 23;
    Desktop desktop;
    desktop.drift(24);
    desktop.stand(0, 300);
    desktop.stand(1, 500);
    desktop.light_fire(800);
    ASSERT_TRUE(desktop.start(race));
    desktop.step();
    // The place of the coach is read from the thing itself, in world px once the step is over;
    // 1280 is the end of the first monitor.
    EXPECT_GT(desktop.director().props.front().as<stage::CoachBear>().x, 1280);
    for (int i = 0; i < 30; ++i) desktop.step();
    const Prop& coach = desktop.director().props.front();
    const float x = coach.as<stage::CoachBear>().x;
    EXPECT_GT(x, 800) << "still beyond the stage";
    // Beyond the stage the snow isn't level, so the coach has to follow the real ground there.
    EXPECT_NEAR(coach.y, ground_at(desktop.world, x), 1);
}

TEST(Scenes, SuitTheWeather) {
    struct Case {
        WeatherEffect weather;
        int count;
    };
    for (const Case& now :
         {Case{WeatherEffect::Snow, 23}, Case{WeatherEffect::Autumn, 14}, Case{WeatherEffect::Rain, 13}}) {
        // Of the 24 scenes 13 suit any weather, 10 need snow and 1 needs autumn: 13 + 10, 13 + 1
        // and 13.
        int allowed = 0;
        // Starts one before the table and ends one behind it; both must be refused, or the sums
        // would be too high.
        for (int scene = -1; scene <= scene_count; ++scene) allowed += scene_allowed_in_weather(scene, now.weather);
        EXPECT_EQ(allowed, now.count);
    }
    EXPECT_FALSE(scene_allowed_in_weather(22, WeatherEffect::Snow));
    EXPECT_STREQ(scene_display_name(24), "Skateboard Chase");
    EXPECT_STREQ(scene_display_name(21), "Fishing Surprise");
}

TEST(SceneDirector, EndsAScene) {
    struct Case {
        const char* why;
        void (*happen)(Desktop& desktop);
    };
    // The first case changes nothing and shows that the scene would go on. Each of the others
    // brings about one reason for the director to end it.
    const Case cases[] = {
        {"nothing", [](Desktop&) {}},
        {"no friends' scenes", [](Desktop& desktop) { desktop.settings.cute_pet_on = false; }},
        {"thaw", [](Desktop& desktop) { desktop.settings.season = WeatherEffect::Rain; }},
        {"too long", [](Desktop& desktop) { desktop.director().elapsed = 45; }},
        {"somebody is gone", [](Desktop& desktop) { desktop.director().scene->cast.push_back(9); }},
        {"the fox is gone", [](Desktop& desktop) { desktop.director().scene->uses_fox = true; }},
        {"a greeting", [](Desktop& desktop) { desktop.world.greeting.requested = true; }},
        {"another size", [](Desktop& desktop) { desktop.settings.char_size = CharSize::Large; }},
        {"a monitor less", [](Desktop& desktop) { set_monitor_layout(desktop.world, {desktop.world.strips[0]}); }},
    };
    for (const Case& now : cases) {
        Desktop desktop;
        SceneDirector& director = desktop.director();
        // This scene doesn't end by itself, so when it is over, the director has ended it.
        director.scene = std::make_unique<EndlessScene>();
        director.scene->cast = {0, 1};
        director.last_index = 1;
        desktop.pet(0).in_scene = desktop.pet(1).in_scene = true;
        add_prop(director.props, stage::Sled{}, 500, 854, 5).pinned = true;
        now.happen(desktop);
        // The whole update is needed here rather than `step`, which without the fox moves just the
        // characters.
        desktop.live(frame_time);
        const bool goes_on = now.why == cases[0].why;
        EXPECT_EQ(director.running(), goes_on) << now.why;
        EXPECT_EQ(desktop.pet(1).in_scene, goes_on) << now.why;
        // The sled isn't removed at once; it begins to fade when the scene is over.
        ASSERT_EQ(director.props.size(), 1u) << now.why;
        EXPECT_EQ(director.props[0].fading, !goes_on) << now.why;
    }
}

TEST(SceneDirector, ChoosesAnotherSceneEachTime) {
    Desktop desktop;
    SceneDirector& director = desktop.director();
    int last = -1;
    std::array<int, scene_count> played{};
    for (int i = 0; i < 200; ++i) {
        desktop.stand(0, 400);
        desktop.stand(1, 800);
        desktop.bring_fox(1000);
        // Shorter than one frame, so the next step has to start a scene.
        director.cooldown = 0.01f;
        desktop.step();
        ASSERT_TRUE(director.running());
        EXPECT_NE(director.last_index, last);
        last = director.last_index;
        ++played.at(static_cast<size_t>(last));
        // Releases everybody and draws a new pause. The pause is overwritten at the top of the
        // next round.
        director.end_scene(desktop.world.companions, &desktop.world.fox);
        EXPECT_GE(director.cooldown, 16);
        EXPECT_LE(director.cooldown, 28);
    }
    for (int scene = 0; scene < scene_count; ++scene) {
        // 200 draws are enough for each scene that suits snow to come up, the one with the fox
        // included, as it is brought in each time. The others must not come up at all.
        EXPECT_EQ(played[static_cast<size_t>(scene)] > 0, scene_allowed_in_weather(scene, WeatherEffect::Snow))
            << scene;
    }
}

TEST(SceneDirector, WaitsForTwoWhoAreFree) {
    Desktop desktop;
    desktop.stand(0, 400);
    desktop.stand(1, 800);
    // A dizzy companion isn't free, which leaves one, and a scene needs two.
    desktop.pet(1).dizzy_left = 3;
    desktop.director().cooldown = 0.01f;
    desktop.step();
    EXPECT_FALSE(desktop.director().running());
    // The director tries again after 8 s instead of in each frame. Asking for a scene directly
    // doesn't help either, and it leaves the last index as it was.
    EXPECT_EQ(desktop.director().cooldown, 8);
    start_scene_now(desktop.world);
    EXPECT_FALSE(desktop.director().running());
    EXPECT_EQ(desktop.director().last_index, -1);
}

TEST(Props, MoveAsTheirKindDoes) {
    std::vector<Particle> particles;
    std::vector<SoundCue> cues;
    uint32_t rng = 5;
    // A frame of 1 ms, a stage 1000 px wide and the ground at 500. The small steps keep the
    // results close to the exact motion.
    SceneContext context{particles, cues, rng, 0.001f, 1000, 500};
    const auto run = [&](Prop& prop, float seconds) {
        for (float t = 0; t < seconds; t += context.dt) prop.update(context);
    };

    // y is the centre: with a radius of 7 the lowest point is at 480.
    Prop ball = made(stage::SnowmanBall{.radius = 7}, 300, 473);  // 20 px above the ground
    run(ball, 0.3f);
    EXPECT_LT(ball.vy, 0) << "bounces";
    EXPECT_EQ(particles.size(), 4u);
    run(ball, 0.3f);
    EXPECT_TRUE(ball.grounded);
    EXPECT_FLOAT_EQ(ball.y, 493);
    ball.vx = 50;
    run(ball, 1);
    // Friction stops it after about 13.9 px. Rolling without slipping turns it by way / radius,
    // 13.9 / 7, or about 2 radians.
    EXPECT_NEAR(ball.x, 313.9f, 0.2f);
    EXPECT_NEAR(ball.as<stage::SnowmanBall>().roll, 13.9f / 7, 0.05f) << "rolls as far as it goes";

    Prop snowball = made(stage::ThrownSnowball{}, 300, 490);
    run(snowball, 0.3f);
    EXPECT_TRUE(snowball.fading) << "bursts";

    Prop scarf = made(stage::LooseScarf{}, 300, 492);
    scarf.vy = -245;
    scarf.spin = 5.5f;
    while (!scarf.grounded) {
        scarf.update(context);
        // The end is 35 px from the middle, so it hangs 35 * |sin(angle)| below y, most when the
        // scarf is upright.
        ASSERT_LE(scarf.y + 35 * std::fabs(std::sin(scarf.angle)), 500) << "its end dips into the snow";
    }

    Prop sparkle = made(stage::Sparkle{}, 300);
    sparkle.pinned = true;
    run(sparkle, 0.27f);
    EXPECT_EQ(sparkle.alpha, 1);
    run(sparkle, 0.22f);
    EXPECT_LE(sparkle.alpha, 0.01f);

    Prop snowman = made(stage::Snowman{}, 300);
    snowman.fade_delay = 6;
    snowman.pinned = snowman.fading = true;
    run(snowman, 5.99f);
    EXPECT_EQ(snowman.alpha, 1);
    run(snowman, 1);
    // 0.99 s into the fade half of it is gone, so it takes about 2 s in all.
    EXPECT_NEAR(snowman.alpha, 0.5f, 0.02f);

    // The stage begins beside the icons.
    context.desktop = {-700, 1000};
    // At -98 px/s it would be near -194 after 3 s, off the stage but still on the desktop, which
    // begins at -700. After 9 s it would be near -782, out of sight, and may vanish.
    Prop kite = made(stage::Kite{}, 100, 380);
    kite.vx = -98;
    kite.fading = true;
    run(kite, 3);
    EXPECT_EQ(kite.alpha, 1) << "is still to be seen";
    run(kite, 6);
    EXPECT_EQ(kite.alpha, 0);

    Prop sled = made(stage::Sled{}, 5, 494);
    sled.vx = -30;
    sled.grounded = true;
    sled.friction = 0;
    sled.update(context);
    // At the end of the stage it is put back to 34 and sent the other way at half its speed.
    // Friction is 0 so that the 15 comes out exactly.
    EXPECT_EQ(sled.x, 34);
    EXPECT_EQ(sled.vx, 15);
}
