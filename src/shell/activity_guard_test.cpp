/*
 * Checks the verdicts on made-up monitors, windows and programs, then the whole guard on a
 * `FakeDesktop`, and last the tracker with readings given by hand. The guard's tests mostly look
 * at `app.shared`, so they see what was published and not merely what the app's own record says.
 * The tracker's steps build on each other: each one starts from the level and the stamp that the
 * last one left.
 */
#include "shell/activity_guard.h"

#include "shell/fake_desktop.h"
#include "shell/messages.h"

#include <gtest/gtest.h>

#include <limits>

namespace {

const std::vector<Monitor> two_monitors{{.handle = 1, .area = {0, 0, 1920, 1080}, .work_area = {}, .primary = true},
                                        {.handle = 2, .area = {1920, 0, 3200, 1024}, .work_area = {}}};

DesktopWindow window(const PixelBox& frame) {
    DesktopWindow made;
    // All flags that make it a full-screen window of the user are set; a test clears the one it is
    // about.
    made.visible = made.captioned = made.fullscreen = true;
    made.frame = frame;
    return made;
}

}  // namespace

TEST(ActivityGuard, SeesWhetherAnythingOfTheDesktopShows) {
    const DesktopWindow first = window({0, 0, 1920, 1080});
    const DesktopWindow second = window({1920, 0, 3200, 1024});
    DesktopWindow maximised = second;  // where no panel is
    maximised.fullscreen = false;
    using Windows = std::vector<DesktopWindow>;
    EXPECT_FALSE(desktop_visible(two_monitors, Windows{first, second}));
    // A single window can cover several monitors, and its edges may lie beyond theirs.
    EXPECT_FALSE(desktop_visible(two_monitors, Windows{window({-5, -5, 3300, 1100})}));
    // The frame still covers the second monitor, so only the flag makes the difference.
    EXPECT_TRUE(desktop_visible(two_monitors, Windows{first, maximised}));
    EXPECT_TRUE(desktop_visible(two_monitors, Windows{}));
    EXPECT_TRUE(desktop_visible({}, Windows{first}));
}

TEST(ActivityGuard, FindsListedPrograms) {
    // The title holds "jobs" so that "obs" has something to be wrongly found in, and a capital M
    // so that "meeting" needs the lower case.
    const WindowProgram program{"/opt/zoom/zoom", "zoom", "Weekly Meeting: new jobs"};
    for (const char* entry : {"zoom", "zoom.exe", " /opt/zoom ", "meeting"}) {
        // The empty entry in front must neither match nor end the search.
        EXPECT_TRUE(is_excluded(program, std::vector<std::string>{"", entry})) << entry;
    }
    for (const char* entry : {"", "   ", "zoom2", "obs", "obs64.exe"}) {
        EXPECT_FALSE(is_excluded(program, std::vector<std::string>{entry})) << entry;
    }
}

// Locked: paused whatever the settings say; the pointer lets go of everything.
TEST(ActivityGuard, PausesAndResumesOnce) {
    FakeDesktop desktop;
    App& app = desktop.app;
    app.interactive = app.dragging = true;
    on_session_event(app, SessionEvent::Locked);
    on_session_event(app, SessionEvent::Disconnected);
    EXPECT_TRUE(app.shared->settings.auto_paused);
    EXPECT_EQ(app.shared->settings_generation, 2u);
    // The second event finds the pause in place and publishes nothing, so there is one release and
    // not two.
    ASSERT_EQ(app.shared->events.size(), 1u);
    EXPECT_EQ(app.shared->events[0].kind, InputKind::Release);
    EXPECT_FALSE(app.interactive || app.dragging || desktop.overlay.interactive);

    on_session_event(app, SessionEvent::Connected);
    // The lock alone is still reason enough; each flag has to be cleared by its own event.
    EXPECT_TRUE(app.shared->settings.auto_paused);
    on_session_event(app, SessionEvent::Unlocked);
    EXPECT_FALSE(app.shared->settings.auto_paused);
}

TEST(ActivityGuard, RestsWhileTheOverlayCantBeSeen) {
    FakeDesktop desktop;
    App& app = desktop.app;
    desktop.overlay.composited = false;
    run_activity_guard(app);
    EXPECT_FALSE(app.shared->settings.auto_paused);  // somebody new is still being greeted
    app.settings.first_run_done = true;
    run_activity_guard(app);
    EXPECT_TRUE(app.shared->settings.auto_paused);

    desktop.overlay.composited = true;
    // The guard isn't called here: the event itself has to end the pause.
    on_overlay_event(app, {.kind = OverlayEventKind::CanBeSeen});
    EXPECT_FALSE(app.shared->settings.auto_paused);
}

TEST(ActivityTracker, FollowsTheUser) {
    ActivityTracker tracker;
    // 400 s idle at the first look is no absence, since nothing came before it.
    EXPECT_EQ(tracker.follow_input(0.1f, 400'000, 1000), 0.0f);
    EXPECT_FALSE(tracker.came_back);

    // The stamps lie 400 s apart, over the limit of 300 s. The level rises by 0.05 * 16 = 0.8 of
    // the way from 0 to 1.
    const float typing = tracker.follow_input(0.05f, 10, 401'000);
    EXPECT_FLOAT_EQ(typing, 0.8f);
    EXPECT_TRUE(tracker.recent);
    EXPECT_TRUE(tracker.came_back);

    // The stamp is old, but 200 ms is below 240, so the level rises on, from 0.8 to 0.96.
    EXPECT_GT(tracker.follow_input(0.05f, 200, 401'000), typing);
    EXPECT_LT(tracker.follow_input(0.05f, 300, 401'000), tracker.activity + 0.21f);
    tracker.came_back = false;
    const float before = tracker.activity;
    // The fall takes 0.1 * 4.2 = 0.42 of the level and leaves 0.58. 6000 ms is past the 5000 of
    // `recent`.
    tracker.follow_input(0.1f, 6000, 401'000);
    EXPECT_FLOAT_EQ(tracker.activity, before * 0.58f);
    EXPECT_FALSE(tracker.recent);
    // Only 6 s have passed, both by the stamps and by `longest_idle`.
    tracker.follow_input(0.1f, 0, 407'000);
    EXPECT_FALSE(tracker.came_back);
    EXPECT_EQ(tracker.follow_input(std::numeric_limits<float>::quiet_NaN(), 0, 1), tracker.activity);
}
