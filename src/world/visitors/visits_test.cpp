/*
 * Runs single steps of the visit code on a bare world and checks who comes, when, and what holds a
 * visit back. The fixture starts without penguins and with an empty ground pile; each test then
 * writes world fields and settings directly before it calls schedule_visits, ambient_visits or
 * summon_yeti. Later expectations in a test often build on fields that earlier calls left behind,
 * so the order of the lines matters.
 */
#include "world/visitors/visits.h"

#include "world/world.h"

#include <gtest/gtest.h>

namespace {

struct Visits : testing::Test {
    Settings settings;
    World world{1920, 1080, settings};

    Visits() {
        // Nobody is there yet.
        world.penguin_leader = {};
        world.ground_pile = Pile::new_ground(0, 1080, 1920, false);
    }

    void cover(float depth) { std::fill(world.ground_pile.heights.begin(), world.ground_pile.heights.end(), depth); }
};

}  // namespace

TEST_F(Visits, DeepSnowCallsThePlow) {
    struct Case {
        const char* what;
        float depth;
        int snowy_windows;
        WeatherEffect season;
        float plow_cooldown;
        bool urgent;
    };
    const Case cases[] = {
        {"deep snow", 23, 0, WeatherEffect::Snow, 0, true},
        {"not deep enough", 21, 0, WeatherEffect::Snow, 0, false},
        {"the plow was there", 23, 0, WeatherEffect::Snow, 40, false},
        {"one window", 0, 1, WeatherEffect::Snow, 0, false},
        {"two windows", 0, 2, WeatherEffect::Snow, 0, true},
        {"another season", 23, 2, WeatherEffect::Rain, 0, false},
    };
    for (const Case& now : cases) {
        cover(now.depth);
        world.windows = {{1, 100, 300, 500, 700}, {2, 600, 300, 900, 700}};
        // The cases share one world, and emplace keeps an existing pile, so the piles of the case
        // before must go first. Both windows are there in every case; only those with a pile count
        // as snowy.
        world.window_piles.clear();
        for (WindowHandle window = 1; window <= static_cast<WindowHandle>(now.snowy_windows); ++window) {
            Pile& pile = world.window_piles.emplace(window, Pile::new_window(100, 300, 300, 1)).first->second;
            std::fill(pile.heights.begin(), pile.heights.end(), 1.0f);
        }
        settings.season = now.season;
        world.plow_cooldown = now.plow_cooldown;
        // Far away from 12, so a countdown of exactly 12 afterwards shows that the urgent path has
        // set it.
        world.visit_countdown = 600;
        schedule_visits(world, 0.03f, settings);
        EXPECT_EQ(world.visit_countdown == 12, now.urgent) << now.what;
    }
}

TEST_F(Visits, PenguinsAndPlowTakeTurns) {
    settings.season = WeatherEffect::Rain;
    settings.visitor = VisitorMode::Both;
    settings.visit_freq = VisitFrequency::EveryMinute;
    const auto next_visit = [&] {
        world.penguin_leader = {};
        world.snowplow = {};
        // Less than the step of 0.03, so the visit falls due within this very call.
        world.visit_countdown = 0.01f;
        schedule_visits(world, 0.03f, settings);
        EXPECT_EQ(world.visit_countdown, 60);
        return world.plow_next;
    };
    EXPECT_TRUE(next_visit());
    EXPECT_FALSE(next_visit());
    // The penguins come now, which makes it the plow's turn. The plow is still cooling down at the
    // next call, so its turn stays open and plow_next remains true until the cooldown is 0.
    world.plow_cooldown = 50;
    EXPECT_TRUE(next_visit());
    EXPECT_TRUE(next_visit());
    world.plow_cooldown = 0;
    EXPECT_FALSE(next_visit());

    settings.visitor = VisitorMode::Snowplow;
    world.snowplow = {};
    world.plow_cooldown = 40;
    world.visit_countdown = 0;
    schedule_visits(world, 0.03f, settings);
    // With the plow as the only visitor, the countdown takes over the cooldown of 40 and not the
    // usual 60. The tolerance covers the 0.03 of the step.
    EXPECT_NEAR(world.visit_countdown, 40, 0.1f);
}

TEST_F(Visits, AmbientVisitsWaitForAQuietMoment) {
    settings.yeti_on = false;
    world.ambient_counter = 1;  // ice fishing
    world.ambient_timer = 0;
    world.world_time = 44;
    ambient_visits(world, 0.03f, settings);
    EXPECT_FALSE(world.fishing_spot.active);
    world.world_time = 46;
    world.train.active = true;
    ambient_visits(world, 0.03f, settings);
    EXPECT_FALSE(world.fishing_spot.active);
    // A visit that was held back leaves the timer at 0, so the next call can try again at once.
    EXPECT_EQ(world.ambient_timer, 0);
    world.train.active = false;
    settings.story_mode = false;
    ambient_visits(world, 0.03f, settings);
    EXPECT_FALSE(world.fishing_spot.active);

    settings.story_mode = true;
    ambient_visits(world, 0.03f, settings);
    EXPECT_TRUE(world.fishing_spot.active);
    EXPECT_TRUE(world.fishing_spot.x > 240 && world.fishing_spot.x < 1920) << world.fishing_spot.x;
    EXPECT_GE(world.ambient_timer, 60);
    EXPECT_EQ(world.ambient_counter, 2);
    EXPECT_TRUE(visitor_on_screen(world));
}

TEST_F(Visits, TheYetiComesToAMonitorThatShowsHim) {
    // The monitor from 0 to 1000 is excluded although it is the primary one, so the yeti at 400
    // has to move to the one from 1000 to 1920.
    set_monitor_layout(world, {{.x1 = 1000, .y1 = 1080, .ground = 1080, .excluded = true, .primary = true},
                               {.x0 = 1000, .x1 = 1920, .y1 = 1080, .ground = 1080}});
    world.fox.present = false;
    world.yeti.active = true;
    world.yeti.x = 400;
    summon_yeti(world);
    EXPECT_GE(world.yeti.x, 1000);
    EXPECT_EQ(world.yeti.mode, YetiMode::Approach);
    const float place = world.yeti.x;
    // He is on his way already, so a second call must leave him where he is.
    summon_yeti(world);
    EXPECT_EQ(world.yeti.x, place);
}
