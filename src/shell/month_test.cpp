/*
 * Plays thirty days of logging on and off, docking and undocking against a real World, and checks
 * that trees and snowmen keep their places and that memory and files don't grow. `Computer` joins
 * a FakeDesktop to a World that exists only from log_in to log_out, so what the next day finds
 * must have been saved. live_through_it drives it with a set rhythm of days and hours, once for
 * each side on which the second monitor may stand.
 */
#include "config/settings_file.h"
#include "shell/fake_desktop.h"
#include "shell/housekeeping.h"
#include "world/queries.h"
#include "world/saved_desktop.h"
#include "world/toys/snowball_stack.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <chrono>
#include <filesystem>

// A month with the program: what the user has built stays where it was, and nothing grows.

namespace {

using std::chrono::sys_days;

const MonitorStrip laptop{.x1 = 1920, .y1 = 1080, .ground = 1040, .has_taskbar = true, .primary = true};

using Monitors = std::vector<MonitorStrip>;
const Monitors alone{laptop};

// `world`, `plug`, `spend`, `memories` and `log_out` need a log_in before them, since there is no
// World otherwise. `day` and `hour` are set from outside and take effect at the next `spend`.
class Computer {
public:
    Settings& settings() { return desktop_.app.settings; }
    World& world() { return *world_; }

    void log_in(const Monitors& monitors) {
        // Replaces the settings in memory, so a change survives the night only if it has reached
        // the file.
        settings() = load_settings();
        desktop_.app.night = false;
        // The box around all monitors gives the World its size: 4480 x 1440 for the laptop with
        // the large monitor beside it.
        const Rect screen = box_round(monitors);
        world_ = std::make_unique<World>(screen.x1, screen.y1, settings());
        set_monitor_layout(*world_, monitors);
        spend(1);
    }

    void log_out() {
        record_usage_day(desktop_.app, static_cast<uint64_t>(day.time_since_epoch().count()), true);
        // Has to come before the reset, which ends the World that is being saved.
        save_desktop(*world_);
        world_.reset();
    }

    // `shift`: of what stays on the screen, since its left edge is another one now.
    void plug(const Monitors& monitors, float shift = 0) {
        const Rect screen = box_round(monitors);
        InputEvent change{.kind = InputKind::DisplayChange};
        change.width = static_cast<int>(screen.x1);
        change.height = static_cast<int>(screen.y1);
        change.display_scale = change.ratio = 1;
        // With -2560, what stood at 4060 on the docked laptop comes to 1500 on the laptop alone.
        change.shift_x = shift;
        apply_input_events(*world_, {change}, settings(), false);
        set_monitor_layout(*world_, monitors);
        spend(4);
    }

    // Windows open and close all the time.
    void spend(float seconds) {
        auto_sunset_season(settings(), static_cast<int>(hour), desktop_.app.night);
        const std::chrono::year_month_day date(day);
        const auto number = [](unsigned value) { return static_cast<uint16_t>(value); };
        set_local_time(*world_, number(static_cast<unsigned>(static_cast<int>(date.year()))),
                       number(unsigned{date.month()}), number(unsigned{date.day()}), number(hour), 59, 55);
        // Each call opens a window with a handle not used before, so anything kept per window
        // would pile up over the month if it weren't dropped. The left edge goes round in steps of
        // 120: handle 9 lies at 1080, handle 10 at 0.
        const auto left = static_cast<float>(++windows_opened_ % 10 * 120);
        const std::vector<WindowRect> windows{{windows_opened_, left, 300, left + 700, 900}};
        constexpr float step = 0.1f;
        for (float time = 0; time < seconds; time += step) {
            world_->update(step, windows, true, 1040, -500, -500, settings());
        }
    }

    // Everything that the program keeps about windows, snowmen and the like.
    size_t memories() const {
        const World& world = *world_;
        const IcicleField& ice = world.icicle_field;
        return world.window_piles.size() + world.window_last_rects.size() + world.window_leaves.size() +
               world.window_spots.size() + ice.rows.size() + ice.positions.size() + world.snowman_looks.size() +
               world.snowman_hits.size() + world.snowman_wobbles.size() + world.loose_items.size() +
               world.treats.size() + world.home_strips.size();
    }

    std::vector<std::string> files() const {
        std::vector<std::string> names;
        for (const auto& file : std::filesystem::directory_iterator(desktop_.folder.path("")))
            names.push_back(file.path().filename());
        // A directory is listed in no particular order, and the test compares the whole list.
        std::ranges::sort(names);
        return names;
    }

    // Thirty days from here cross the turn of the year, so day, month and year all change on the
    // way.
    sys_days day{std::chrono::year(2026) / 12 / 16};
    unsigned hour = 12;

private:
    FakeDesktop desktop_;
    std::unique_ptr<World> world_;
    WindowHandle windows_opened_ = 0;
};

// Sorted, because trees and snowmen may come back from a file in another order; only where they
// stand counts.
std::vector<float> places(const World& world) {
    std::vector<float> list;
    for (const FestiveTree& tree : world.festive_trees) list.push_back(tree.x);
    for (const SnowmanRef& snowman : find_snowmen(world.snowballs)) list.push_back(snowman.head_x);
    std::ranges::sort(list);
    return list;
}

void build(World& world, float tree_x, float snowman_x) {
    plant_tree(world);
    // Relies on plant_tree adding the new tree at the end of the list.
    world.festive_trees.back().x = tree_x;
    add_snowman(world, snowman_x, strip_ground_y(world, snowman_x), {22, 16, 12});
}

// `shift`: of the laptop's own screen while it is docked.
void live_through_it(const Monitors& docked, float shift) {
    Computer computer;
    computer.log_in(docked);
    // Set after log_in, which would have replaced it.
    computer.settings().auto_sunset = true;
    // `docked` holds the laptop's own screen first and the other monitor second; the places below
    // depend on that.
    const float beside = docked[1].x0;
    build(computer.world(), shift + 1500, shift + 900);
    build(computer.world(), beside + 1080, beside + 1780);
    std::vector<float> built = places(computer.world());
    ASSERT_EQ(built.size(), 4u);
    computer.log_out();

    using enum WeatherEffect;
    constexpr std::array seasons{Snow, Snow, Rain, Snow, Aurora, Rain};
    WeatherEffect season = Snow;
    size_t memories = 0;  // of an ordinary day
    for (int day = 1; day <= 30; ++day) {
        computer.day += std::chrono::days(1);
        computer.hour = 8;
        // Every third day begins with the laptop alone and skips the unplugging at 15; at 17 it is
        // docked like on other days.
        const bool travels = day % 3 == 0;
        computer.log_in(travels ? alone : docked);
        if (day > 1) {
            ASSERT_EQ(computer.settings().season, season) << day << ": chosen the day before";
        }
        // The index is the day modulo 6: day 2 brings Rain, day 6 starts over with Snow.
        season = computer.settings().season = seasons[static_cast<size_t>(day) % seasons.size()];
        // The clock is set back, then forward.
        std::vector<unsigned> hours{9, 10, 11, 12, 15, 17, 19, 23};
        if (day == 12) hours = {9, 10, 9, 10, 15, 17, 23};
        // Neither 15 nor 17 is among these hours, so the monitors stay docked all day, and 3
        // o'clock comes after 23.
        if (day == 22) hours = {9, 11, 23, 3};
        for (const unsigned hour : hours) {
            computer.hour = hour;
            computer.spend(1);
            if (hour == 15 && !travels) computer.plug(alone, -shift);
            if (hour == 17) computer.plug(docked, shift);
        }
        // The laptop is docked at this point on each day, so places can be compared without any
        // shift.
        ASSERT_EQ(places(computer.world()), built) << day;
        // The first day sets the limit for all later ones.
        if (day == 1) memories = computer.memories();
        ASSERT_LE(computer.memories(), memories) << day;
        // Every fourth day ends undocked: what stands on the absent monitor has to be saved as
        // well.
        if (day % 4 == 0) computer.plug(alone, -shift);
        // Built while the other monitor and its things are away.
        if (day == 16) {
            // Placed in the coordinates of the laptop alone, so this must follow the plug above.
            // Docked, the same things stand `shift` further right, which is how `built` lists
            // them.
            build(computer.world(), 300, 1300);
            built.insert(built.end(), {shift + 300, shift + 1300});
            std::ranges::sort(built);
            memories += 1;
        }
        computer.log_out();
    }
    // The same three files after thirty days: none is added per day.
    EXPECT_EQ(computer.files(), (std::vector<std::string>{"scene.txt", "settings.ini", "settings.ini.bak"}));
}

}  // namespace

// The laptop is at the left here, so its edge stays at 0 when the monitor goes, and nothing
// shifts.
TEST(Month, LeavesEverythingWhereItWas) {
    live_through_it({laptop, {.x0 = 1920, .x1 = 4480, .y1 = 1440, .ground = 1440}}, 0);
}

TEST(Month, LeavesEverythingWhereItWasBesideAMonitorAtTheLeft) {
    // Moved right by the other monitor's width, yet still first in the list, as live_through_it
    // expects.
    MonitorStrip own = laptop;
    own.x0 += 2560;
    own.x1 += 2560;
    live_through_it({own, {.x1 = 2560, .y1 = 1440, .ground = 1440}}, 2560);
}
