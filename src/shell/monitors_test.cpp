/*
 * Checks how the desktop is read into screens, ground, covering boxes and change counters, using
 * made-up monitors, bars and windows. The tests of screens go through `arrange`, which hands boxes
 * to arrange_screens; two others let find_surfaces build whole Surfaces on a FakeDesktop.
 * StandingBars and SharedState carry memory from one call to the next, so the order of the steps
 * matters in their tests.
 */
#include "shell/monitors.h"

#include "shell/fake_desktop.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace {

// The three areas share edges but no pixels: `left` ends at x 0, where `primary` begins, and
// `right` begins at 1920, where it ends.
const Monitor primary{.handle = 1, .area = {0, 0, 1920, 1080}, .work_area = {}, .primary = true};
const Monitor left{.handle = 2, .area = {-1280, 0, 0, 1024}, .work_area = {}, .primary = false};
const Monitor right{.handle = 3, .area = {1920, 0, 3840, 1080}, .work_area = {}, .primary = false};

std::vector<ScreenRect> arrange(const std::vector<Monitor>& monitors, const std::vector<PixelBox>& taskbars = {},
                                const std::vector<PixelBox>& films = {}, const Settings& settings = {}) {
    // The 800 x 600 box is the virtual screen; it shows in a result only when `monitors` is empty.
    return arrange_screens(monitors, taskbars, {0, 0, 800, 600}, films, settings);
}

// Keeps the order of `screens`, so expected lists name the primary first and then go from left to
// right, whatever order the monitors were given in.
std::vector<uint64_t> excluded(const std::vector<ScreenRect>& screens) {
    std::vector<uint64_t> handles;
    for (const ScreenRect& screen : screens) {
        if (screen.excluded) handles.push_back(screen.monitor);
    }
    return handles;
}

}  // namespace

TEST(Monitors, TheGroundLiesOnATaskbarAtTheBottomOnly) {
    const struct {
        PixelBox taskbar;
        int ground;
    } cases[] = {
        {{0, 1040, 1920, 1080}, 1040}, {{0, 1033, 1920, 1073}, 1033}, {{600, 1000, 1300, 1080}, 1080},
        {{0, 0, 1920, 40}, 1080},      {{0, 0, 60, 1080}, 1080},      {{0, 1010, 1920, 1050}, 1080},
        {{0, 1078, 1920, 1080}, 1080}, {{0, 500, 1920, 1080}, 1080},  {{0, 976, 1920, 1064}, 976},
    };
    // A gap below the bar may be 7 px (1073 to 1080) or 16 px for a bar 88 px high, but not 30 px.
    // Bars 2 px or 580 px high don't count, nor does one 700 px wide on a monitor of 1920.
    for (const auto& test : cases) {
        const auto screens = arrange({primary}, {test.taskbar});
        EXPECT_EQ(screens[0].ground, test.ground) << test.taskbar.x1 << " x " << test.taskbar.y0;
        EXPECT_EQ(screens[0].has_taskbar, test.ground != 1080);
    }
    // Of two bars that share the edge the higher top wins: 1020, although that bar is only 920 px
    // wide.
    EXPECT_EQ(arrange({primary}, {{0, 1040, 1000, 1080}, {1000, 1020, 1920, 1080}})[0].ground, 1020);
    // The bar that reaches up to 1030 is just 300 px wide and is passed over, so the ground is the
    // wide one's 1050.
    EXPECT_EQ(arrange({primary}, {{800, 1030, 1100, 1080}, {0, 1050, 1920, 1080}})[0].ground, 1050);
}

TEST(Monitors, DocksThatCarryNoSnowLieInFront) {
    const struct {
        PixelBox dock;
        bool in_front;
    } cases[] = {
        {{0, 1040, 1920, 1080}, false},  // the ground itself
        {{600, 1000, 1300, 1080}, true}, {{0, 0, 60, 1080}, true},
        {{0, 0, 1920, 40}, true},        {{5000, 0, 5040, 900}, false},
    };
    // Each dock is also given to `arrange` as a taskbar, so the first has become the ground and
    // isn't in front. The last begins at x 5000, far right of the primary, and has no screen to
    // cover.
    for (const auto& test : cases)
        EXPECT_EQ(lies_in_front(test.dock, arrange({primary}, {test.dock})), test.in_front) << test.dock.x1;
    // One that hides by itself keeps no ground.
    EXPECT_TRUE(lies_in_front({0, 1040, 1920, 1080}, arrange({primary})));
}

// One that hides from windows alone; the pointer calls it, rests on it, and goes.
TEST(Monitors, ABarThatStaysIsGroundLikeOneThatNeverHides) {
    const PixelBox bar{0, 1040, 1920, 1080};
    StandingBars standing;
    const auto is_ground = [&](int second, int pointer_y) {
        // The bars are made anew for each look, so what is known of earlier looks can only come
        // from `standing`.
        std::vector<Taskbar> bars{{bar, {}, bar}};
        standing.keep(bars, {.x = 900, .y = pointer_y}, time_point{} + std::chrono::seconds(second));
        return arrange({primary}, {bars[0].kept})[0].ground == bar.y0;
    };
    // `||` goes on only after a false, so when this passes all three looks have reached `standing`
    // in order. The pointer lies on the bar (1040 to 1080) at 0 and 8 s, and has left it by 13 s.
    EXPECT_FALSE(is_ground(0, 1060) || is_ground(8, 1060) || is_ground(13, 500)) << "it may leave with the pointer";
    // Once the bar counts as ground, a pointer that comes back to it at 19 s doesn't take that
    // away.
    EXPECT_TRUE(is_ground(18, 500) && is_ground(19, 1060)) << "it stays";
    std::vector<Taskbar> hidden;
    // A look without the bar ends its standing: at 21 s the wait begins again, and by 24 s it is
    // over.
    standing.keep(hidden, {}, time_point{} + std::chrono::seconds(20));
    EXPECT_FALSE(is_ground(21, 500)) << "it has only just come back";
    EXPECT_TRUE(is_ground(24, 500)) << "windows have made room for it";
}

// Start menu, calendar, notifications, and a terminal that drops down.
TEST(Monitors, NothingCoversAMenuNorTakesItsClicks) {
    const FakeDesktop desktop;
    const PixelBox menu{0, 400, 500, 1040};
    DesktopWindow terminal;
    terminal.frame = {0, 0, 1920, 400};
    terminal.visible = terminal.tool = terminal.topmost = true;
    const Surfaces surfaces = find_surfaces(desktop.app, std::array{terminal}, {{primary}, {}, {menu}});
    EXPECT_EQ(surfaces.in_front, (std::vector{menu, terminal.frame}));
    // Each box is listed once among the clicks for others, not once per reason to be there.
    for (const PixelBox& box : surfaces.in_front) EXPECT_EQ(std::ranges::count(surfaces.others_clicks, box), 1);
    EXPECT_TRUE(surfaces.covered.empty()) << "nobody moves aside";
}

TEST(Monitors, ThePrimaryOneComesFirstThenFromLeftToRight) {
    const auto screens = arrange({right, left, primary}, {{1920, 1040, 3840, 1080}});
    ASSERT_EQ(screens.size(), 3u);
    EXPECT_EQ(screens[0].monitor, 1u);
    EXPECT_EQ(screens[1].monitor, 2u);
    EXPECT_EQ(screens[2].monitor, 3u);
    EXPECT_FALSE(screens[0].has_taskbar);
    EXPECT_EQ(screens[2].ground, 1040);
    // Index 1 is the left monitor after sorting: from -1280 to 0 is 1280 px wide, and it is 1024
    // high.
    EXPECT_EQ(panel_monitors(screens)[1].caption, "2 · 1280×1024");

    // Without monitors the virtual screen stands in as a single primary one, with its lower edge,
    // 600, as the ground.
    const auto none = arrange({});
    ASSERT_EQ(none.size(), 1u);
    EXPECT_EQ(none[0].ground, 600);
    EXPECT_TRUE(none[0].primary);
}

TEST(Monitors, EffectsStayOffCoveredAndUnchosenOnes) {
    using Handles = std::vector<uint64_t>;
    // A film may end 1 px short of each edge and still take the monitor; with 2 px free at the
    // left the effects stay.
    EXPECT_EQ(excluded(arrange({primary, right}, {}, {{1920, 0, 3840, 1080}})), Handles{3});
    EXPECT_EQ(excluded(arrange({primary, right}, {}, {{1921, 1, 3839, 1079}})), Handles{3});
    EXPECT_EQ(excluded(arrange({primary, right}, {}, {{1922, 0, 3840, 1080}})), Handles{});

    Settings settings;
    settings.screens = ScreensMode::Main;
    EXPECT_EQ(excluded(arrange({left, primary, right}, {}, {}, settings)), (Handles{2, 3}));
    settings.screens = ScreensMode::Choose;
    settings.screens_off = {"1920x1080@0,0", "1920x1080@1920,0"};
    // Both are switched off, yet the primary keeps its effects, so some screen always has them.
    // Sorting puts `right` at index 1.
    const auto all_off = arrange({right, primary}, {}, {}, settings);
    EXPECT_EQ(excluded(all_off), Handles{3});
    EXPECT_TRUE(all_off[1].switched_off);
}

// Whoever works on another monitor, or beside a small window, still sees the film.
TEST(Monitors, AFilmIsInSightUntilALargeWindowHidesIt) {
    const auto window = [](const PixelBox& frame, bool fullscreen = false) {
        DesktopWindow made;
        made.frame = frame;
        made.visible = made.captioned = true;
        made.fullscreen = fullscreen;
        return made;
    };
    const DesktopWindow film = window(right.area, true);
    const DesktopWindow other_film = window(primary.area, true);
    const DesktopWindow editor = window({100, 100, 1900, 1000});
    // Covers 700 x 100 px of the film's 1920 x 1080, about 3 %.
    const DesktopWindow controls = window({2500, 900, 3200, 1000});
    // Leaves only the upper 40 of 1080 rows free, so about 96 % of the film is hidden.
    const DesktopWindow browser = window({1920, 40, 3840, 1080});
    DesktopWindow minimised = browser;
    minimised.minimised = true;
    const struct {
        const char* in_front;
        std::vector<DesktopWindow> windows;  // topmost first
        std::vector<PixelBox> films;
    } cases[] = {
        {"nothing", {film, browser}, {right.area}},
        {"a window on another monitor", {editor, film}, {right.area}},
        {"a small window", {controls, film}, {right.area}},
        {"a large window", {browser, film}, {}},
        {"a minimised window", {minimised, film}, {right.area}},
        {"another film on the same monitor", {film, film}, {right.area}},
        {"another film elsewhere", {other_film, film}, {primary.area, right.area}},
    };
    for (const auto& test : cases) EXPECT_EQ(films_in_sight(test.windows), test.films) << test.in_front;
    // Unlike the user's choice, a film takes the primary's effects too, so here no screen has any
    // left.
    EXPECT_EQ(excluded(arrange({primary, right}, {}, {right.area, primary.area})), (std::vector<uint64_t>{1, 3}));

    const FakeDesktop desktop;
    const Surfaces surfaces = find_surfaces(desktop.app, std::array{editor, film}, {{primary, right}, {}, {}});
    EXPECT_EQ(excluded(surfaces.screens), std::vector<uint64_t>{3});
    // The editor's top is at y 100; the box reaches 5 px to either side of it.
    EXPECT_EQ(std::ranges::count(surfaces.others_clicks, PixelBox{100, 95, 1900, 105}), 1) << "the upper edge, to drag";
}

TEST(Monitors, OnlyAChangedListIsNews) {
    SharedState shared;
    Surfaces surfaces;
    surfaces.windows = {{7, 10, 20, 300, 200}};
    surfaces.strips = {{0, 0, 1920, 1080, 1040, true, false, true, false}};
    publish_surfaces(shared, surfaces);
    publish_surfaces(shared, surfaces);
    EXPECT_EQ(shared.windows_generation, 1u);
    EXPECT_EQ(shared.strips_generation, 1u);
    // One pixel is enough to make the list of windows new; the strips have a counter of their own,
    // which stays at 1.
    surfaces.windows[0].left += 1;
    publish_surfaces(shared, surfaces);
    EXPECT_EQ(shared.windows_generation, 2u);
    EXPECT_EQ(shared.strips_generation, 1u);
}
