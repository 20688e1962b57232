/*
 * Checks the two functions that work from their arguments alone: the reading of a compositor's
 * message, with scaling, filtering and odd input, and the search for a monitor's real box among
 * the work areas.
 */
#include "platform/told_desktop.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <QCoreApplication>
#include <QDBusConnection>
#include <QDBusConnectionInterface>
#include <QDBusMessage>
#include <QProcess>

namespace {

// Lowest window first, as compositors tell them. %1 becomes the process of the test itself, so the
// window 8 counts as our own although it is active.
const QString two_windows = R"({"width": 1000, "workAreas": [[0, 0, 1000, 560]],
    "docks": [[0, 560, 1000, 600]], "menus": [[0, 200, 400, 560]],
    "windows": [{"id": 7, "box": [10, 20, 300.4, 400], "process": 1, "program": "Film", "title": "A film"},
                {"id": 8, "box": [0, 0, 500, 500], "process": %1, "active": true},
                {"id": 4503599627370495, "box": [100, 100, 200, 300], "active": true, "fullscreen": true}]})";

}  // namespace

// The scale is 1500 / 1000 = 1.5.
TEST(ToldDesktop, FillsTheScreenAndLeavesOurWindowsOut) {
    const auto desktop = read_told_desktop(two_windows.arg(getpid()), 1500);
    ASSERT_TRUE(desktop && desktop->windows.size() == 2);
    EXPECT_EQ(desktop->windows[0].window.frame, (PixelBox{150, 150, 300, 450}));
    // This id needs more than 32 bits: a handle cut short would show here.
    EXPECT_EQ(desktop->windows[0].window.handle, 4503599627370495u);
    EXPECT_EQ(desktop->active, 4503599627370495u);
    EXPECT_TRUE(desktop->windows[0].window.fullscreen && !desktop->windows[1].window.fullscreen);
    // 300.4 * 1.5 = 450.6, rounded to 451.
    EXPECT_EQ(desktop->windows[1].window.frame, (PixelBox{15, 30, 451, 600}));
    EXPECT_EQ(desktop->windows[1].title, "A film");
    EXPECT_EQ(desktop->work_areas, (std::vector{PixelBox{0, 0, 1500, 840}}));
    EXPECT_EQ(desktop->docks, (std::vector{PixelBox{0, 840, 1500, 900}}));
    EXPECT_EQ(desktop->menus, (std::vector{PixelBox{0, 300, 600, 840}}));

    for (const char* odd : {"", "[]", "{}", R"({"width": 0, "windows": []})"})
        EXPECT_FALSE(read_told_desktop(odd, 1500)) << odd;
    // One bad part doesn't spoil the message: docks that are no list give no boxes, and each
    // window fails by itself, for want of a valid id or of a box with an area. 1e300 is clamped to
    // 1000000, right of the missing edge at 0.
    const auto odd_windows = read_told_desktop(R"({"width": 1000, "docks": 3, "windows": [4, {"id": -1}, {"id": 5},
        {"id": 6, "box": [1e300, 0]}]})",
                                               1500);
    EXPECT_TRUE(odd_windows && odd_windows->windows.empty());
}

TEST(ToldDesktop, FindsMonitorsWhereGnomeHasPutThem) {
    struct Case {
        const char* what;
        PixelBox known, real;
        std::vector<PixelBox> work_areas;
    };
    // The second monitor begins where the first ends, so its place changes with the first one's
    // width: 3840 here, 1920 below.
    const std::vector<PixelBox> doubled{{0, 64, 3840, 2160}, {3840, 0, 6400, 1440}};
    const std::vector<PixelBox> halved{{0, 32, 1920, 1080}, {1920, 0, 4480, 1440}};
    const std::vector<PixelBox> with_docks{{176, 64, 3840, 2160}, {3840, 0, 7680, 1990}};
    // "new place, old size" needs the factor 1/2 for the size alone: 5120 x 2880 becomes 2560 x
    // 1440 at the same 1920. In the last two no candidate fits, so the known box comes back.
    const Case cases[] = {
        {"old size", {0, 0, 1920, 1080}, {0, 0, 3840, 2160}, doubled},
        {"as told", {3840, 0, 6400, 1440}, {3840, 0, 6400, 1440}, doubled},
        {"old place", {1920, 0, 4480, 1440}, {3840, 0, 6400, 1440}, doubled},
        {"new place, old size", {1920, 0, 7040, 2880}, {1920, 0, 4480, 1440}, halved},
        {"beside a dock", {0, 0, 1920, 1080}, {0, 0, 3840, 2160}, with_docks},
        {"above a dock", {1920, 0, 3840, 1080}, {3840, 0, 7680, 2160}, with_docks},
        {"upright, beside a dock", {0, 0, 1080, 1920}, {0, 0, 1080, 1920}, {{88, 32, 1080, 1920}}},
        {"half of it kept", {0, 0, 1920, 1080}, {0, 0, 1920, 1080}, {{0, 0, 1920, 540}}},
        {"nothing told", {0, 0, 1920, 1080}, {0, 0, 1920, 1080}, {}},
    };
    for (const auto& [what, known, real, work_areas] : cases)
        EXPECT_EQ(enlarged_monitor(known, work_areas), real) << what;
}
