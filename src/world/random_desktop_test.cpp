/*
 * Feeds a World with random monitors, windows, pointer places and input, much of it nonsense, and
 * checks after each step that it is still in order. RandomDesktop draws everything from one
 * generator, so a seed fixes the sequence of draws, and adding or moving a draw changes all that
 * follow. In each frame a new layout may come first, then an input event, then update and a few
 * queries, and last the assertions. Twelve seeds of 300 frames each run with most extras switched
 * on.
 */
#include "world/input/pointer.h"
#include "world/placement.h"
#include "world/queries.h"
#include "world/world.h"

#include <gtest/gtest.h>

#include <array>
#include <cmath>
#include <limits>
#include <random>

// A desktop that does whatever it likes: nothing may break, and nobody may get lost.

namespace {

class RandomDesktop {
public:
    explicit RandomDesktop(uint32_t seed) : random(seed) {}

    // Gives 0 to below - 1. The argument must be positive, since a remainder by 0 is undefined;
    // chance(1) is true every time.
    int number(int below) { return static_cast<int>(random() % static_cast<uint32_t>(below)); }
    bool chance(int one_in) { return number(one_in) == 0; }

    // Mostly a place on the screen, at times nonsense.
    float place() {
        // Values that upset arithmetic in different ways: NaN fails comparisons, infinity minus
        // itself turns into NaN, the huge ones do not fit an int, and -0.0 equals 0 but keeps its
        // sign.
        constexpr std::array<float, 5> odd{std::numeric_limits<float>::quiet_NaN(),
                                           std::numeric_limits<float>::infinity(), -1e30f, 1e9f, -0.0f};
        if (chance(12)) return odd[static_cast<size_t>(number(5))];
        // From -1000 to 4999.75 in quarters, which a float holds exactly.
        return static_cast<float>(number(6000) - 1000) + 0.25f * static_cast<float>(number(4));
    }

    std::vector<WindowRect> windows() {
        std::vector<WindowRect> list(static_cast<size_t>(number(9)));
        for (WindowRect& window : list) {
            // Twelve handles for up to eight windows: the same handle can occur twice in a list,
            // and it returns in later frames with quite another rectangle.
            window = {static_cast<WindowHandle>(1 + number(12)), place(), place(), place(), place()};
            // A third of the windows keep four unrelated edges, so right may lie left of left. The
            // rest get a width and height of 0 or more, though their corner can still be odd.
            if (chance(3)) continue;
            window.right = window.left + static_cast<float>(number(1500));
            window.bottom = window.top + static_cast<float>(number(900));
        }
        return list;
    }

    std::vector<MonitorStrip> monitors() {
        // May be empty; the world has to keep a strip of its own even then, as the test asserts.
        std::vector<MonitorStrip> list(static_cast<size_t>(number(4)));
        for (MonitorStrip& strip : list) {
            strip.x0 = static_cast<float>(number(2000) - 500);
            strip.y0 = chance(3) ? list[0].y1 : static_cast<float>(number(600) - 300);  // below the first, or beside it
            // At times the right edge is any place at all, even left of x0 or NaN.
            strip.x1 = chance(9) ? place() : strip.x0 + static_cast<float>(number(1500));
            strip.y1 = strip.y0 + static_cast<float>(number(900));
            strip.ground = place();
            strip.has_taskbar = chance(2);
            strip.excluded = chance(4);
            strip.primary = chance(2);
            // Four in five get a sensible ground, the lower edge or 40 px above it with a taskbar.
            // The others keep the random one from above.
            if (!chance(5)) strip.ground = strip.y1 - static_cast<float>(strip.has_taskbar ? 40 : 0);
        }
        return list;
    }

    InputEvent event() {
        InputEvent event;
        // Draws from all kinds up to DisplayChange, so a kind added behind that one would never be
        // tried here.
        event.kind = static_cast<InputKind>(number(static_cast<int>(InputKind::DisplayChange) + 1));
        event.effect = static_cast<WeatherEffect>(number(8));
        event.number = static_cast<uint64_t>(number(300));
        event.flag = chance(2);
        event.x = place();
        event.y = place();
        event.notches = static_cast<float>(number(7) - 3);
        event.text = "a red sled";
        // Width and height can be 0, as for the world itself at the start.
        event.width = number(2500);
        event.height = number(1500);
        event.display_scale = 1;
        event.shift_x = static_cast<float>(number(400) - 200);
        event.shift_y = static_cast<float>(number(400) - 200);
        // One of 0.5, 0.75, 1, 1.25 and 1.5, hence a positive ratio each time.
        event.ratio = 0.5f + 0.25f * static_cast<float>(number(5));
        return event;
    }

    // Something to take hold of.
    Vec2 toy(const World& world) {
        const Slingshot& slingshot = world.slingshot;
        const std::vector<FestiveTree>& trees = world.festive_trees;
        const std::array<Vec2, 5> places{{
            {slingshot.pouch_x, slingshot.pouch_y},
            {slingshot.anchor_x, slingshot.anchor_y + 45},
            {world.campfire.x, world.campfire.y - 10},
            {world.cocoa_mug.x, world.cocoa_mug.y - 10},
            trees.empty() ? Vec2{} : Vec2{trees[0].x, trees[0].y - 50},
        }};
        return places[static_cast<size_t>(number(5))];
    }

private:
    std::mt19937 random;
};

// A generous bound: figures may walk well off the screen but not run away. The constant keeps it
// usable when the world has width 0; at a width of 1000 the limit is 120000.
bool is_somewhere(const World& world, float x) {
    return std::isfinite(x) && std::fabs(x) < 20 * world.world_width + 1e5f;
}

}  // namespace

TEST(RandomDesktop, BreaksNothing) {
    for (uint32_t seed = 1; seed <= 12; ++seed) {
        RandomDesktop desktop(seed);
        Settings settings;
        settings.season = static_cast<WeatherEffect>(seed % weather_count);
        settings.pet_friends = 2;
        settings.yeti_on = settings.campfire_on = settings.cocoa_mug_on = settings.slingshot_on = true;
        settings.fairy_lights = settings.snow_on_icons = settings.foggy_glass_on = settings.laser_on = true;
        World world(static_cast<float>(desktop.number(2500)), static_cast<float>(desktop.number(1500)), settings);
        for (int frame = 0; frame < 300; ++frame) {
            if (desktop.chance(20)) set_monitor_layout(world, desktop.monitors());
            if (desktop.chance(6)) {
                InputEvent event = desktop.event();
                // A third of the events become clicks on a toy, one in nine of them with the right
                // button.
                if (desktop.chance(3)) {
                    const Vec2 toy = desktop.toy(world);
                    event.kind = desktop.chance(9) ? InputKind::RightClick : InputKind::LeftClick;
                    event.x = toy.x;
                    event.y = toy.y;
                }
                // The settings belong to this test and go into every later update, so they have to
                // follow a change of weather.
                if (event.kind == InputKind::SetWeather) settings.season = event.effect;
                apply_input_events(world, {event}, settings, desktop.chance(2));
            }
            // Drawn beforehand because update, the hover and the queries below must all get the
            // same pointer.
            const float x = desktop.place();
            const float y = desktop.place();
            world.update(0.03f, desktop.windows(), desktop.chance(2), desktop.place(), x, y, settings);
            hover_at(world, x, y, settings, desktop.chance(2));
            // The results of these calls do not matter, only that they return for any place.
            surface_under_point(world, x, y);
            find_window_landing_spot(world, x, y, 50);
            // The index goes up to 3 while monitors() gives at most three, so it can point past
            // the last strip.
            place_on_strip(world, static_cast<size_t>(desktop.number(4)), {x, y}, 40, GroundThingKind::None);
            world_pace(world, settings, 28);

            ASSERT_FALSE(world.strips.empty());
            ASSERT_FALSE(world.companions.empty());
            // The ground must be finite even where x itself is NaN or infinite.
            ASSERT_TRUE(std::isfinite(ground_at(world, x))) << x;
            ASSERT_TRUE(is_somewhere(world, world.fox.x)) << world.fox.x;
            ASSERT_TRUE(is_somewhere(world, world.snowplow.x)) << world.snowplow.x;
            ASSERT_TRUE(is_somewhere(world, world.santa_visit.x)) << world.santa_visit.x;
            ASSERT_TRUE(is_somewhere(world, world.penguin_leader.x)) << world.penguin_leader.x;
            for (const Penguin& chick : world.penguin_leader.followers) ASSERT_TRUE(is_somewhere(world, chick.x));
            for (const Pet& pet : world.companions) ASSERT_TRUE(is_somewhere(world, pet.x)) << pet.x;
            // A NaN height fails both comparisons, so this needs no separate check for finite
            // values.
            for (const float height : world.ground_pile.heights) ASSERT_TRUE(height >= 0 && height < 60) << height;
        }
    }
}
