#include "config/settings_file.h"
#include "shell/fake_desktop.h"
#include "shell/housekeeping.h"
#include "world/input/pointer.h"
#include "world/saved_scene.h"
#include "world/toys/snowball_stack.h"

#include <gtest/gtest.h>

#include <array>
#include <chrono>

// A month with the program: what the user has built stays where it was, and nothing grows.

namespace {

using std::chrono::sys_days;

const MonitorStrip laptop{.x1 = 1920, .y1 = 1080, .ground = 1040, .has_taskbar = true, .primary = true};

using Monitors = std::vector<MonitorStrip>;
const Monitors alone{laptop};
const Monitors docked{laptop, {.x0 = 1920, .x1 = 4480, .y1 = 1440, .ground = 1440}};

class Computer {
public:
    Settings& settings() { return desktop_.app.settings; }
    World& world() { return *world_; }

    void log_in(const Monitors& monitors) {
        settings() = load_settings();
        const Rect screen = box_round(monitors);
        world_ = std::make_unique<World>(screen.x1, screen.y1, settings());
        set_monitor_layout(*world_, monitors);
        spend(1);
    }

    void log_out() {
        auto_sunset_season(settings(), 12, desktop_.app.sunset);
        record_usage_day(desktop_.app, static_cast<uint64_t>(day.time_since_epoch().count()), true);
        save_scene(*world_);
        world_.reset();
    }

    // `shift`: of what stays on the screen, since its left edge is another one now.
    void plug(const Monitors& monitors, float shift = 0) {
        const Rect screen = box_round(monitors);
        InputEvent change{.kind = InputKind::DisplayChange};
        change.width = static_cast<int>(screen.x1);
        change.height = static_cast<int>(screen.y1);
        change.display_scale = change.ratio = 1;
        change.shift_x = shift;
        apply_input_events(*world_, {change}, settings(), false);
        set_monitor_layout(*world_, monitors);
        spend(4);
    }

    // Windows open and close all the time.
    void spend(float seconds) {
        auto_sunset_season(settings(), hour, desktop_.app.sunset);
        const std::chrono::year_month_day date(day);
        const auto number = [](unsigned value) { return static_cast<uint16_t>(value); };
        set_local_time(*world_, number(static_cast<unsigned>(static_cast<int>(date.year()))),
                       number(unsigned{date.month()}), number(unsigned{date.day()}), number(hour), 59, 55);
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

    sys_days day{std::chrono::year(2026) / 12 / 16};
    unsigned hour = 12;

private:
    FakeDesktop desktop_;
    std::unique_ptr<World> world_;
    WindowHandle windows_opened_ = 0;
};

std::vector<float> places(const World& world) {
    std::vector<float> list;
    for (const FestiveTree& tree : world.festive_trees) list.push_back(tree.x);
    for (const SnowmanRef& snowman : find_snowmen(world.snowballs)) list.push_back(snowman.head_x);
    return list;
}

}  // namespace

TEST(Month, LeavesEverythingWhereItWas) {
    Computer computer;
    computer.log_in(docked);
    computer.settings().auto_sunset = true;
    World& first = computer.world();
    plant_tree(first);
    plant_tree(first);
    first.festive_trees[1].x = 3000;
    add_snowman(first, 900, 1040, {22, 16, 12});
    add_snowman(first, 3700, 1440, {22, 16, 12});
    const std::vector<float> built = places(first);
    ASSERT_EQ(built.size(), 4u);
    computer.log_out();

    using enum WeatherEffect;
    constexpr std::array seasons{Snow, Snow, Rain, Snow, Aurora, Rain};
    size_t memories = 0;  // of an ordinary day
    for (int day = 1; day <= 30; ++day) {
        computer.day += std::chrono::days(1);
        computer.hour = 8;
        computer.log_in(day % 3 == 0 ? alone : docked);
        computer.settings().season = seasons[static_cast<size_t>(day) % seasons.size()];
        // The clock is set back, then forward.
        std::vector<unsigned> hours{9, 10, 11, 12, 15, 17, 19, 23};
        if (day == 12) hours = {9, 10, 9, 10, 15, 17, 23};
        if (day == 22) hours = {9, 11, 23, 3};
        for (const unsigned hour : hours) {
            computer.hour = hour;
            computer.spend(1);
            if (hour == 15) computer.plug(alone);
            if (hour == 17) computer.plug(docked);
        }
        if (day == 22) computer.plug(docked);
        ASSERT_EQ(places(computer.world()), built) << day;
        if (day == 1) memories = computer.memories();
        ASSERT_LE(computer.memories(), memories) << day;
        if (day % 4 == 0) computer.plug(alone);
        computer.log_out();
    }
}
