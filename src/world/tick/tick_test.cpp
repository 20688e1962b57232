/*
 * Drives a whole world through its update and then reads its piles, particles, icicles and masks,
 * so the phases are checked together and not one by one. A small desktop fixture holds the
 * settings, windows and pointer that go into each step; tests change them between runs, and the
 * next step sees the difference. Most expectations are ranges, since the weather is random. The
 * last test feeds in random windows, monitors, settings and step lengths, and after each tick
 * checks list sizes and snow depths.
 */
#include "world/tick/tick.h"

#include "base/random.h"
#include "base/vectors.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

namespace {

constexpr float frame = 1.0f / 35.0f;
// Not a number. As a pointer coordinate it is replaced by -500 in the tick, which keeps the
// pointer off the desktop; further down it also serves as a broken step length and a broken speed.
constexpr float anywhere = std::numeric_limits<float>::quiet_NaN();

// A desktop that only has weather.
Settings weather_only(WeatherEffect effect) {
    Settings settings;
    settings.season = effect;
    settings.fox_on = false;
    settings.cute_pet_on = false;
    settings.visitor = VisitorMode::Off;
    settings.santa_visits = SantaVisits::Off;
    settings.story_mode = false;
    return settings;
}

// The fixture keeps its own copy of the settings and hands settings, windows and pointer to each
// update. A test therefore acts on the world mostly by changing these members and running on.
struct Desktop {
    Settings settings;
    World world;
    std::vector<WindowRect> windows;
    Vec2 pointer{anywhere, anywhere};

    explicit Desktop(const Settings& chosen) : settings(chosen), world(1600, 900, chosen) {}

    void run(float seconds, float step = frame) {
        // The time is rounded up to whole steps: 0.1 s takes four frames of 1/35 s, and
        // `run(frame)` takes exactly one. The step has to be above 0 or the loop would not end.
        for (float left = seconds; left > 0.0f; left -= step) {
            world.update(step, windows, false, 0.0f, pointer.x, pointer.y, settings);
        }
    }

    // Mean depth of the snow on a window between two places on the screen.
    float depth(WindowHandle window, float from, float to) const {
        // `at` throws if the window has no pile, so a test that asks for a depth also demands that
        // the pile exists, even for a hidden window.
        const Pile& pile = world.window_piles.at(window);
        float sum = 0.0f;
        int count = 0;
        for (size_t i = 0; i < pile.heights.size(); ++i) {
            // The range includes `from` but not `to`.
            if (pile.column_x(i) < from || pile.column_x(i) >= to) continue;
            sum += pile.heights[i];
            ++count;
        }
        // With no column in the range this is 0 / 0, not a number, which fails both the
        // greater-than and the equality checks of the tests.
        return sum / static_cast<float>(count);
    }

    size_t count(ParticleKind kind) const {
        return static_cast<size_t>(std::count_if(world.particles.begin(), world.particles.end(),
                                                 [=](const Particle& particle) { return particle.kind == kind; }));
    }
};

}  // namespace

TEST(Tick, SnowSettlesOnWhatCanBeSeenOfAWindow) {
    Desktop desktop(weather_only(WeatherEffect::Snow));
    // Topmost first. The top edge of the third, at 400, lies within the second's 200 to 600 for x
    // up to 1300, so just its last 200 px are open. The edge of the first passes in front of the
    // second and collects snow along its full width.
    desktop.windows = {{1, 200, 300, 800, 700}, {2, 600, 200, 1300, 600}, {3, 700, 400, 1500, 800}};
    desktop.run(300);
    // The ranges stay 30 px off corners and overlaps, where the depth may taper.
    EXPECT_GT(desktop.depth(1, 230, 570), 2.0f);
    EXPECT_GT(desktop.depth(1, 630, 770), 2.0f);  // over the second
    EXPECT_GT(desktop.depth(2, 630, 1270), 2.0f);
    EXPECT_GT(desktop.depth(3, 1330, 1470), 2.0f);
    EXPECT_EQ(desktop.depth(3, 700, 1300), 0.0f);  // behind the second

    // Uncovered, it fills again; a maximised window in front takes everybody's snow away and has none.
    desktop.windows[1].top = 450;
    // With the second window's top at 450, the third's edge at 400 is free from 800 on; left of
    // that the first window still covers it.
    desktop.run(120);
    EXPECT_GT(desktop.depth(3, 820, 1280), 1.0f);
    desktop.windows.insert(desktop.windows.begin(), {4, 0, 0, 1600, 880});
    desktop.run(10);
    // The hidden windows must still have piles here, with nothing on them.
    for (const WindowHandle window : {1u, 2u, 3u, 4u}) EXPECT_EQ(desktop.depth(window, 0, 1600), 0.0f);
}

TEST(Tick, NothingIsDoneForAWindowThatOthersHide) {
    Desktop desktop(weather_only(WeatherEffect::Snow));
    constexpr WindowRect left{1, 100, 200, 800, 700};
    constexpr WindowRect right{2, 800, 100, 1500, 600};
    // Neither front window hides this one alone. Together they do, because they meet at x = 800
    // without a gap and both reach beyond 250 to 550.
    constexpr WindowRect under_both{3, 300, 250, 1200, 550};
    // One pixel lower than the right window, which ends at 600, so a strip of it shows between 800
    // and 1200.
    constexpr WindowRect sticks_out{4, 300, 250, 1200, 601};
    desktop.windows = {left, right, under_both, sticks_out, right};
    desktop.windows.back().handle = 5;
    desktop.run(0.1f);
    const auto visible = [&desktop] {
        std::vector<WindowHandle> handles;
        for (const WindowRect& window : desktop.world.visible_windows) handles.push_back(window.handle);
        return handles;
    };
    EXPECT_EQ(visible(), (std::vector<WindowHandle>{1, 2, 4, 5})) << "icicles hang below two of the same place";

    // The left window now begins at 301, which uncovers one pixel column of the third, whose left
    // is 300.
    desktop.windows[0].left += 201;
    desktop.run(0.1f);
    EXPECT_EQ(visible(), (std::vector<WindowHandle>{1, 2, 3, 4, 5}));
    // At 305 to 1205 the third window is covered again. After a single step of 0.01 s the list is
    // still expected to hold all five windows, with the new position in it: places are followed
    // sooner than a newly hidden window is dropped.
    desktop.windows[2].left += 5;
    desktop.windows[2].right += 5;
    desktop.run(0.01f, 0.01f);
    EXPECT_EQ(desktop.world.visible_windows, desktop.windows) << "it goes along at once";
}

TEST(Tick, ADraggedWindowCarriesItsSnowAndAClosedOneDropsIt) {
    Desktop desktop(weather_only(WeatherEffect::Snow));
    desktop.windows = {{7, 300, 400, 1100, 700}, {8, 200, 100, 1300, 850}};
    desktop.run(240);
    const float before = desktop.world.window_piles.at(7).snow();
    // One pixel a frame is 35 px/s, a gentle drag. The pile must follow in the same step as the
    // window, without lagging a frame, while losing less than half of its snow.
    for (int i = 0; i < 30; ++i) {
        desktop.windows[0].left += 1;
        desktop.windows[0].right += 1;
        desktop.run(frame);
        EXPECT_FLOAT_EQ(desktop.world.window_piles.at(7).x0, desktop.windows[0].left);
    }
    const Pile& carried = desktop.world.window_piles.at(7);
    EXPECT_LT(carried.snow(), before);
    EXPECT_GT(carried.snow(), 0.5f * before);

    // Copied as a number because `carried` refers into the map, and that entry goes away with the
    // closed window.
    const float kept = carried.snow();
    const auto off_the_window = [&] {
        // A particle that came off a window carries that window's handle as its source, which
        // tells it apart from the weather's own flakes.
        return std::count_if(desktop.world.particles.begin(), desktop.world.particles.end(),
                             [](const Particle& particle) { return particle.source == 7; });
    };
    // The dragged rectangle is kept so that the window can be opened again with the same handle,
    // place and width.
    const WindowRect window = desktop.windows[0];
    desktop.windows.erase(desktop.windows.begin());
    desktop.run(0.1f);
    EXPECT_FALSE(desktop.world.window_piles.contains(7));
    EXPECT_GT(off_the_window(), 300);
    desktop.run(3);
    EXPECT_EQ(off_the_window(), 0);

    // Opened again soon, it has most of its snow.
    desktop.windows = {window};
    desktop.run(0.1f);
    EXPECT_NEAR(desktop.world.window_piles.at(7).snow(), 0.9f * kept, 0.05f * kept);
}

TEST(Tick, AWindowPulledAwayQuicklyThrowsItsSnowOff) {
    Desktop desktop(weather_only(WeatherEffect::Snow));
    desktop.windows = {{7, 100, 300, 700, 700}};
    desktop.run(240);
    const float before = desktop.world.window_piles.at(7).snow();
    // 30 px a frame is 1050 px/s, thirty times the gentle drag above. After 20 frames the window
    // spans 700 to 1300 and is still on the 1600 px screen, so the loss comes from the pace and
    // not from leaving it.
    for (int i = 0; i < 20; ++i) {
        desktop.windows[0].left += 30;
        desktop.windows[0].right += 30;
        desktop.run(frame);
    }
    EXPECT_LT(desktop.world.window_piles.at(7).snow(), 0.3f * before);
    EXPECT_GT(std::count_if(desktop.world.particles.begin(), desktop.world.particles.end(),
                            [](const Particle& particle) { return particle.source == 7; }),
              100);
}

TEST(Tick, NothingHangsBesideAWindowThatWasMadeNarrower) {
    Desktop desktop(weather_only(WeatherEffect::Snow));
    desktop.windows = {{7, 400, 300, 1200, 600}};
    desktop.run(0.1f);
    // The reference is used again after the window has shrunk, so the row has to stay the same map
    // entry and be trimmed in place.
    std::vector<Icicle>& row = desktop.world.icicle_field.rows.at(7);
    for (Icicle& icicle : row) icicle.length = 4.5f;
    // Icicles and spots are measured from the window's left edge. The width falls from 800 to 300,
    // so the spot at 100 stays and the one at 700 has to go.
    desktop.world.window_spots[7] = {new_window_spot(100), new_window_spot(700)};
    desktop.windows[0].right -= 500;
    desktop.run(0.1f);
    EXPECT_FALSE(row.empty());
    for (const Icicle& icicle : row) EXPECT_LE(icicle.x, 300);
    EXPECT_EQ(desktop.world.window_spots.at(7).size(), 1u);
}

TEST(Tick, SnowAndIceOfAMaximisedWindowStayOffTheNextMonitor) {
    Desktop desktop(weather_only(WeatherEffect::Snow));
    // Two monitors, one above the other, that meet at y = 540. The upper one has a 40 px taskbar,
    // so its ground is at 500.
    set_monitor_layout(desktop.world, {{.x1 = 1920, .y1 = 540, .ground = 500, .has_taskbar = true, .primary = true},
                                       {.y0 = 540, .x1 = 1920, .y1 = 1080, .ground = 1080}});
    desktop.windows = {{7, 0, 0, 1920, 500}, {8, 0, 600, 1920, 1000}};
    desktop.run(0.1f);
    EXPECT_TRUE(desktop.world.icicle_field.rows.contains(8));
    // Maximised on the lower monitor, the window has its top edge on the border, and snow on it
    // would stand in the picture of the upper one. Hence the row of icicles has to vanish and no
    // column may stay unblocked.
    desktop.windows[1] = {8, 0, 540, 1920, 1080};
    desktop.run(0.1f);
    EXPECT_FALSE(desktop.world.icicle_field.rows.contains(8));
    EXPECT_EQ(std::ranges::count(desktop.world.window_piles.at(8).blocked, 0), 0);
}

TEST(Tick, ASnowmanBuildsItselfInDeepSnow) {
    Desktop desktop(weather_only(WeatherEffect::Snow));
    Pile& ground = desktop.world.ground_pile;
    // Zero makes an attempt due at once. This first one finds hardly any snow on the ground and
    // must not start a build.
    desktop.world.auto_snowman_timer = 0;
    desktop.run(frame);
    EXPECT_FALSE(desktop.world.auto_build);  // not enough snow yet

    // Filled by hand to nine tenths of what each column can hold, which spares the test the long
    // wait for deep snow.
    for (size_t i = 0; i < ground.heights.size(); ++i) ground.heights[i] = 0.9f * ground.capacities[i];
    desktop.world.auto_snowman_timer = 0;
    desktop.run(frame);
    ASSERT_TRUE(desktop.world.auto_build);
    desktop.run(8);
    EXPECT_FALSE(desktop.world.auto_build);
    const std::vector<Snowball>& balls = desktop.world.snowballs;
    // Fatal on purpose, since the next lines index the balls. The base is first and the head last,
    // and the head has to stand within 1 px of the base.
    ASSERT_EQ(balls.size(), 3u);
    EXPECT_EQ(balls[2].role, SnowballRole::Head);
    EXPECT_NEAR(balls[2].x, balls[0].x, 1);
    for (const Snowball& ball : balls) EXPECT_FALSE(ball.building);
}

TEST(Tick, EveryWeatherHasItsParticles) {
    struct Case {
        WeatherEffect effect;
        ParticleKind kind;
        size_t count;
    };
    // The counts are what a minute settles at with these settings on a 1600 by 900 desktop. Snow
    // may deviate by 12%, so 236 to 300 flakes pass. Where 0 is wanted the margin is 0 as well,
    // and no flake at all may be left.
    constexpr Case cases[] = {
        {WeatherEffect::Snow, ParticleKind::Snowflake, 268},   {WeatherEffect::Fireworks, ParticleKind::Snowflake, 38},
        {WeatherEffect::Rain, ParticleKind::RainDrop, 311},    {WeatherEffect::Sakura, ParticleKind::Petal, 135},
        {WeatherEffect::Autumn, ParticleKind::Leaf, 93},       {WeatherEffect::Aurora, ParticleKind::Snowflake, 38},
        {WeatherEffect::Starfall, ParticleKind::Snowflake, 0}, {WeatherEffect::Fireflies, ParticleKind::Snowflake, 0},
    };
    // One desktop goes through all the cases in order, so a change of weather also has to get rid
    // of surplus flakes, such as the 38 of Aurora before Starfall.
    Desktop desktop(weather_only(WeatherEffect::Snow));
    for (const Case& wanted : cases) {
        desktop.settings.season = wanted.effect;
        desktop.run(60);
        EXPECT_NEAR(static_cast<double>(desktop.count(wanted.kind)), static_cast<double>(wanted.count),
                    0.12 * static_cast<double>(wanted.count))
            << static_cast<int>(wanted.effect);
    }
}

TEST(Tick, NothingFallsThroughTheGround) {
    constexpr float ground = 850;
    for (int effect = 0; effect < weather_count; ++effect) {
        Desktop desktop(weather_only(static_cast<WeatherEffect>(effect)));
        set_monitor_layout(desktop.world, {{0, 0, 1600, 900, ground, true, false, true, false}});
        desktop.run(30);
        // Just particles on the screen that move downwards count: those beside it have no ground
        // to land on, and rising ones are not falling through. One pixel is allowed for the step
        // in which they land.
        const auto below = [](const Particle& particle) {
            const bool on_screen = particle.x >= 0 && particle.x < 1600;
            return on_screen && particle.vy > 0 && particle.y > ground + 1;
        };
        EXPECT_TRUE(std::none_of(desktop.world.particles.begin(), desktop.world.particles.end(), below)) << effect;
    }
}

TEST(Tick, AQuickPointerWipesAStrokeIntoTheCondensation) {
    Settings settings = weather_only(WeatherEffect::Rain);
    settings.foggy_glass_on = true;
    Desktop desktop(settings);
    // A second at rest gives the stroke a known starting point; the jump of 500 px then happens
    // within one frame.
    desktop.pointer = {200, 400};
    desktop.run(1);
    desktop.pointer = {700, 400};
    desktop.run(frame);
    const FoggyGlass& glass = desktop.world.foggy_glass;
    // The indices rest on cells of 10 px: y = 400 is row 40, and x from 200 to 700 is cells 20 to
    // 70. Checking the highest value among them proves that the whole path is wiped and not just
    // its ends.
    const auto row = glass.cells.begin() + 40 * glass.cols;
    EXPECT_LT(*std::max_element(row + 20, row + 71), 0.3f);
    // Cells 80 to 119, from x = 800 on, lie beyond the stroke and must still be fogged.
    EXPECT_GT(*std::min_element(row + 80, row + 120), 0.9f);
}

TEST(Tick, ThePointerThawsWipesAndSparklesWhereItIs) {
    Settings settings = weather_only(WeatherEffect::Snow);
    settings.foggy_glass_on = settings.winter_wand = true;
    Desktop desktop(settings);
    const World& world = desktop.world;
    const Vec2 place{1500, 300};
    // Two frames, 10 px apart, because wiping and sparkling need a pointer that moves. It ends
    // exactly on `place`.
    for (const float way : {10.0f, 0.0f}) {
        desktop.pointer = place - Vec2{way, 0};
        desktop.run(frame);
    }
    const auto off = [&](Vec2 point) { return length_of(point - place); };
    const auto clearest = [&](const std::vector<float>& cells, int cols) {
        const auto cell = static_cast<int>(std::ranges::min_element(cells) - cells.begin());
        // Turns the index of the lowest cell back into a position. Cells are square, so one size
        // serves both axes. The result is the cell's upper left corner and not its middle, which
        // the 30 px margin has to cover as well.
        return Vec2{static_cast<float>(cell % cols), static_cast<float>(cell / cols)} *
               (world.world_width / static_cast<float>(cols));
    };
    EXPECT_LT(off(clearest(world.frost_corners.thaw_mask, world.frost_corners.cols)), 30);
    EXPECT_LT(off(clearest(world.foggy_glass.cells, world.foggy_glass.cols)), 30);
    EXPECT_FALSE(world.wand_sparkles.empty());
    for (const WandSparkle& sparkle : world.wand_sparkles) EXPECT_LT(off({sparkle.x, sparkle.y}), 30);
}

TEST(Tick, WipedFrostFreezesOverAgain) {
    Desktop desktop(weather_only(WeatherEffect::Snow));
    for (const float x : {30.0f, 40.0f}) {
        desktop.pointer = {x, 30};
        desktop.run(frame);
    }
    const auto thinnest = [&desktop] { return std::ranges::min(desktop.world.frost_corners.thaw_mask); };
    EXPECT_LT(thinnest(), 0.1f);
    // 24 s in 96 steps of 0.25 s, the longest a tick takes. The pointer still rests at (40, 30),
    // so this also shows that a pointer at rest doesn't hold the frost open.
    desktop.run(24, 0.25f);
    // The exact comparison holds only if the mask is stopped at 1 and doesn't merely approach it.
    EXPECT_EQ(thinnest(), 1.0f);
}

TEST(Tick, LeavesComeToRestAndThePointerSweepsThemUp) {
    for (const WeatherEffect effect : {WeatherEffect::Sakura, WeatherEffect::Autumn}) {
        Desktop desktop(weather_only(effect));
        desktop.windows = {{5, 200, 300, 1200, 700}};
        // The pointer waits at the left end of the window's top edge while the leaves gather, and
        // at rest it must not lift one.
        desktop.pointer = {200, 300};
        desktop.run(120);
        ASSERT_GT(desktop.world.ground_leaves.size(), 10u);
        ASSERT_GT(desktop.world.window_leaves.at(5).size(), 4u);

        const auto lifted = [&] {
            return std::count_if(desktop.world.particles.begin(), desktop.world.particles.end(),
                                 [](const Particle& particle) { return particle.source == 5; });
        };
        EXPECT_EQ(lifted(), 0);
        // It crosses the full 1000 px of the edge in a single frame, so leaves between both ends
        // have to be caught too. Lifted ones turn into particles with the window as their source,
        // and at most one leaf may stay.
        desktop.pointer = {1200, 300};
        desktop.run(frame);
        EXPECT_GT(lifted(), 3);
        EXPECT_LT(desktop.world.window_leaves.at(5).size(), 2u);
    }
}

TEST(Tick, RainRunsDownWindowsAndLightningFollows) {
    Desktop desktop(weather_only(WeatherEffect::Rain));
    desktop.windows = {{5, 200, 300, 1200, 700}};
    size_t drops = 0;
    size_t strikes = 0;
    for (int i = 0; i < 35 * 60; ++i) {
        // Cleared before each step so that a clap of thunder is counted once.
        desktop.world.sound_cues.clear();
        desktop.run(frame);
        // Drops come and go, so the peak is kept; at the end of the minute there might be none.
        drops = std::max(drops, desktop.world.falling_drops.size());
        strikes += static_cast<size_t>(
            std::count(desktop.world.sound_cues.begin(), desktop.world.sound_cues.end(), SoundCue::Thunder));
    }
    EXPECT_GT(drops, 0u);
    EXPECT_LE(desktop.world.window_spots.at(5).size(), 36u);
    // 5 to 14 strikes in 60 s mean one about every 4 to 12 s.
    EXPECT_GE(strikes, 5u);
    EXPECT_LE(strikes, 14u);
}

TEST(Tick, NothingMovesWhileItIsOffOrTheStepIsNoTime) {
    Desktop desktop(weather_only(WeatherEffect::Snow));
    const float x = desktop.world.particles.front().x;
    // None of these steps may advance the world: zero, negative, not a number, endless. The clock
    // and the first flake are compared exactly below.
    for (const float step : {0.0f, -1.0f, anywhere, std::numeric_limits<float>::infinity()}) {
        desktop.world.update(step, {}, false, 0, 0, 0, desktop.settings);
    }
    desktop.settings.auto_paused = true;
    // Changed during the pause to show that a new character size is taken over even while time
    // stands still.
    desktop.settings.char_size = CharSize::Large;
    desktop.run(1);
    EXPECT_EQ(desktop.world.world_time, 0.0);
    EXPECT_EQ(desktop.world.particles.front().x, x);
    EXPECT_FLOAT_EQ(desktop.world.character_scale, 1.3f);
    desktop.settings.auto_paused = false;
    // A single step of one second counts as no more than 0.25 s, a value that floating point holds
    // exactly.
    desktop.run(1, 1);
    EXPECT_EQ(desktop.world.world_time, 0.25);
}

// Clocks that grow for days must not make the air stand still or turn to noise.
TEST(Tick, AfterTenDaysItSnowsAsOnTheFirst) {
    // Averages over ten minutes. `pace` is the mean sideways speed and `spread` how much the
    // flakes differ in it at one moment; a spread near 0 would mean that they all drift alike.
    // `ground` and `window` are the snow lying at the end.
    struct Weather {
        double pace = 0;
        double spread = 0;
        double ground = 0;
        double window = 0;
    };
    Desktop desktop(weather_only(WeatherEffect::Snow));
    desktop.windows = {{9, 300, 300, 1300, 700}};
    const auto observe = [&] {
        Weather weather;
        constexpr int samples = 600;
        for (int i = 0; i < samples; ++i) {
            desktop.run(1, 0.1f);
            double sum = 0;
            double squares = 0;
            for (const Particle& particle : desktop.world.particles) {
                const auto vx = static_cast<double>(particle.vx);
                sum += vx;
                squares += vx * vx;
            }
            const auto count = static_cast<double>(desktop.world.particles.size());
            weather.pace += sum / count / samples;
            // The variance is the mean of the squares less the square of the mean. For nearly
            // equal speeds rounding can push it just below 0, and the root would not be a number,
            // hence the lower bound.
            weather.spread += std::sqrt(std::max(squares / count - sum * sum / count / count, 0.0)) / samples;
        }
        weather.ground = static_cast<double>(desktop.world.ground_pile.snow());
        weather.window = static_cast<double>(desktop.world.window_piles.at(9).snow());
        return weather;
    };
    // Half an hour lets the snow reach its lasting depth first, or the second look would differ
    // simply because more had fallen.
    desktop.run(1800, 0.25f);
    const Weather first = observe();
    // The clocks are set forward instead of simulating ten days. At 864000 s neighbouring floats
    // are 1/16 s apart, more than a frame of 1/35 s, so a clock or phase kept in one would stick
    // or jump.
    desktop.world.world_time += 10 * 86400.0;
    desktop.world.wind_travel += 10 * 86400.0 * 0.8 * 18;
    const Weather last = observe();
    // An absolute margin, as the mean speed can be close to 0, where a share of it would allow
    // next to nothing.
    EXPECT_NEAR(last.pace, first.pace, 3);
    EXPECT_NEAR(last.spread, first.spread, 0.1 * first.spread);
    EXPECT_NEAR(last.ground, first.ground, 0.05 * first.ground);
    EXPECT_NEAR(last.window, first.window, 0.1 * first.window);
}

namespace {

template <typename T>
void any_of_them(T& value, int count) {
    // Gives a value from 0 to `count` - 1, so `count` has to match the number of the enum's
    // values.
    value = static_cast<T>(rng_index(count));
}

void any_settings(Settings& settings) {
    any_of_them(settings.season, 8);
    any_of_them(settings.wind_style, 4);
    any_of_them(settings.reduce_motion, 3);
    settings.amount = rng_unit();
    settings.size = rng_between(0, 1.2f);
    // Now and then the speed is not a number, which must not spread into positions.
    settings.speed = rng_index(20) == 0 ? anywhere : rng_unit();
    settings.wind = rng_between(-1.2f, 1.2f);
    settings.drift_depth = rng_between(0.2f, 2);
    for (bool* on : {&settings.pile_on_windows, &settings.snow_on_icons, &settings.avoid_cursor, &settings.icicles,
                     &settings.keep_active_clear, &settings.roll_snowballs, &settings.low_power, &settings.fireworks}) {
        *on = rng_index(4) != 0;
    }
}

WindowRect any_window(WindowHandle handle) {
    constexpr float odd[] = {anywhere, 1e30f, -1e30f, std::numeric_limits<float>::infinity(), 0.0f};
    const float left = rng_between(-400, 2800);
    const float top = rng_between(-200, 1000);
    WindowRect window{handle, left, top, left + rng_between(1, 1500), top + rng_between(1, 900)};
    // The right side may turn out to be not a number, infinite, or left of the left side: with
    // left at 500 and right at 0 the width is -500.
    if (rng_index(30) == 0) window.right = odd[rng_index(5)];
    if (rng_index(30) == 0) window.top = odd[rng_index(5)];
    return window;
}

void shuffle_windows(std::vector<WindowRect>& windows) {
    // A new window comes in front. Its handle is one of just 40, so it can equal that of a window
    // already open, and two entries then share a handle.
    if (rng_index(40) == 0) windows.insert(windows.begin(), any_window(1 + static_cast<WindowHandle>(rng_index(40))));
    if (windows.size() > 12 || (rng_index(40) == 0 && !windows.empty())) {
        // One goes at random, or whenever there are more than 12, which bounds the list.
        windows.erase(windows.begin() + rng_index(static_cast<int>(windows.size())));
    }
    if (windows.empty()) return;
    WindowRect& dragged = windows[static_cast<size_t>(rng_index(static_cast<int>(windows.size())))];
    const float pace = rng_index(3) == 0 ? 40.0f : 2.0f;
    const Vec2 moved{rng_between(-pace, pace), rng_between(-pace, pace)};
    dragged.left += moved.x;
    dragged.top += moved.y;
    dragged.bottom += moved.y;
    // One time in three the right side goes against the left and the window is resized: moved by
    // 10, it becomes 20 px narrower.
    dragged.right += rng_index(3) == 0 ? -moved.x : moved.x;
}

std::vector<MonitorStrip> any_monitors() {
    std::vector<MonitorStrip> strips;
    float left = 0;
    // One to three strips from left to right, some with a gap of 100 px. The first is the primary
    // one, and it may be excluded like the others.
    for (int i = rng_index(3); i >= 0; --i) {
        MonitorStrip strip{.x0 = left, .y0 = rng_between(0, 200), .x1 = left + rng_between(300, 1400)};
        strip.y1 = strip.y0 + rng_between(400, 1000);
        strip.has_taskbar = rng_index(2) == 0;
        strip.ground = strip.y1 - (strip.has_taskbar ? 40.0f : 0.0f);
        strip.excluded = rng_index(4) == 0;
        strip.primary = strips.empty();
        strips.push_back(strip);
        left = strip.x1 + (rng_index(3) == 0 ? 100.0f : 0.0f);
    }
    return strips;
}

void expect_sound(const Pile& pile) {
    ASSERT_EQ(pile.heights.size(), pile.capacities.size());
    for (size_t i = 0; i < pile.heights.size(); ++i) {
        // Written as what must hold, so a height that isn't a number fails too. The factor allows
        // for rounding at the brim.
        ASSERT_TRUE(pile.heights[i] >= 0.0f && pile.heights[i] <= pile.capacities[i] * 1.0001f) << pile.heights[i];
    }
}

// The limits catch lists that grow without end. A failed assertion leaves just the function it
// stands in, so the test itself has to look for one.
void expect_sound(const World& world) {
    ASSERT_LE(world.particles.size(), 2000u);
    ASSERT_LE(world.snowball_fragments.size(), 128u);
    ASSERT_LE(world.ground_leaves.size(), 220u);
    ASSERT_LE(world.rain_drips.size(), 40u);
    ASSERT_LE(world.ripples.size(), 64u);
    ASSERT_LE(world.remembered_snow.size(), 12u);
    ASSERT_LE(world.icicle_field.drips.size(), 80u);
    ASSERT_LE(world.icicle_field.falling.size(), 2000u);
    ASSERT_LE(world.falling_drops.size(), 200u);
    for (const auto& [window, leaves] : world.window_leaves) ASSERT_LE(leaves.size(), 20u);
    for (const auto& [window, spots] : world.window_spots) ASSERT_LE(spots.size(), 36u);
    // The sum is finite only if both coordinates are, so one check covers the two.
    for (const Particle& particle : world.particles) ASSERT_TRUE(std::isfinite(particle.x + particle.y));
    expect_sound(world.ground_pile);
    for (const Pile& pile : world.strip_piles) expect_sound(pile);
    for (const auto& [window, pile] : world.window_piles) expect_sound(pile);
}

}  // namespace

TEST(Tick, NoDisorderBreaksIt) {
    Desktop desktop(weather_only(WeatherEffect::Snow));
    for (int i = 0; i < 20000; ++i) {
        if (rng_index(200) == 0) any_settings(desktop.settings);
        if (rng_index(1000) == 0) set_monitor_layout(desktop.world, any_monitors());
        if (rng_index(50) == 0) desktop.pointer = {rng_between(-100, 2500), rng_between(-100, 1300)};
        if (rng_index(200) == 0) desktop.pointer.x = rng_index(2) ? anywhere : 1e30f;
        // Adding to a coordinate that isn't a number leaves it so, and 1e30 swallows the 30 px. A
        // lost pointer therefore stays lost until a new place is drawn, some 50 ticks on average.
        desktop.pointer = desktop.pointer + Vec2{rng_between(-30, 30), rng_between(-30, 30)};
        shuffle_windows(desktop.windows);
        // Left as it was when no window is open, so it can name a closed one.
        if (!desktop.windows.empty()) desktop.world.active_window = desktop.windows.front().handle;
        // One step in 50 may be negative or far above the longest allowed.
        const float step = rng_index(50) == 0 ? rng_between(-0.1f, 1.0f) : rng_between(0.001f, 0.1f);
        desktop.world.update(step, desktop.windows, rng_index(300) != 0, rng_between(800, 860), desktop.pointer.x,
                             desktop.pointer.y, desktop.settings);
        desktop.world.sound_cues.clear();
        expect_sound(desktop.world);
        // Stops at the first broken tick, with its number, before later ones bury the cause.
        if (HasFatalFailure()) FAIL() << "tick " << i;
    }
}
