/*
 * Checks which desktop windows carry snow or can cover a monitor, and how screen pixels become
 * world units. A table starts each case from one plain captioned window and changes at most two
 * fields, so a failing row points to the rule behind it. Snow and use are expected separately,
 * since several windows count as the user's but carry no snow.
 */
#include "shell/window_scan.h"

#include <gtest/gtest.h>

namespace {

// Takes a plain function pointer, so the lambdas of the cases can't capture anything.
DesktopWindow window(void (*change)(DesktopWindow&)) {
    DesktopWindow made;
    made.handle = 5;
    made.frame = {0, 100, 800, 700};
    made.visible = true;
    made.captioned = true;
    change(made);
    return made;
}

}  // namespace

TEST(WindowScan, KnowsWhatCarriesSnowAndWhatCoversAScreen) {
    const struct {
        const char* what;
        void (*change)(DesktopWindow&);
        bool snow;
        bool user;
    } cases[] = {
        {"plain", [](DesktopWindow&) {}, true, true},
        {"dialog", [](DesktopWindow& w) { w.owned = w.topmost = true; }, true, true},
        {"hidden", [](DesktopWindow& w) { w.visible = false; }, false, false},
        {"minimised", [](DesktopWindow& w) { w.minimised = true; }, false, false},
        {"elsewhere", [](DesktopWindow& w) { w.cloaked = true; }, false, false},
        {"tool", [](DesktopWindow& w) { w.tool = true; }, false, false},
        {"overlay", [](DesktopWindow& w) { w.click_through = true; }, false, false},
        {"panel", [](DesktopWindow& w) { w.shell = true; }, false, false},
        {"popup",
         [](DesktopWindow& w) {
             w.captioned = false;
             w.owned = true;
         },
         false, true},
        {"bare and on top",
         [](DesktopWindow& w) {
             w.captioned = false;
             w.topmost = true;
         },
         false, true},
        {"keyboard",
         [](DesktopWindow& w) {
             w.captioned = false;
             w.no_activate = true;
         },
         false, false},
        {"bare", [](DesktopWindow& w) { w.captioned = false; }, true, true},
        {"just large enough",
         [](DesktopWindow& w) {
             // 81 by 41 is one pixel above both limits: 80 wide or 40 high is already too small
             // for snow, though the user may still work there.
             w.frame = {0, 0, 81, 41};
         },
         true, true},
        {"narrow",
         [](DesktopWindow& w) {
             w.frame = {0, 0, 80, 200};
         },
         false, true},
        {"low",
         [](DesktopWindow& w) {
             w.frame = {0, 0, 200, 40};
         },
         false, true},
    };
    for (const auto& test : cases) {
        EXPECT_EQ(carries_snow(window(test.change)), test.snow) << test.what;
        EXPECT_EQ(is_user_window(window(test.change)), test.user) << test.what;
    }
}

TEST(WindowScan, TellsPlacesInTheWorld) {
    const std::vector windows{window([](DesktopWindow&) {}), window([](DesktopWindow& w) { w.tool = true; })};
    const auto found = snow_windows(windows, -1920, 0, 2.0f);
    ASSERT_EQ(found.size(), 1u);
    // Left is (0 + 1920) / 2 = 960, top 100 / 2 = 50, right (800 + 1920) / 2 = 1360. The tool
    // window is left out.
    EXPECT_EQ(found[0], (WindowRect{5, 960, 50, 1360, 350}));
}
