/*
 * Drives present_and_interact on a FakeDesktop, frame by frame. send_frame plays the render thread
 * and hands over a frame with one drawn box; the call under test takes it, and `overlay.shown`
 * keeps the boxes and opacity of each picture shown. What the world reports beside the frame is
 * put straight into `app.frames`, then looked for in the events, the settings and the overlay.
 */
#include "shell/present.h"

#include "platform/pointer.h"
#include "shell/fake_desktop.h"

#include <gtest/gtest.h>

#include <cmath>

namespace {

// Has to match the size of the fake overlay: a frame of another size is never shown.
constexpr int width = 320;
constexpr int height = 200;

using Boxes = std::vector<PixelBox>;

// As the render thread does it: a frame in which `box` was drawn.
void send_frame(App& app, FrameBuffer& own, const PixelBox& box) {
    own.ensure_back_buffer(width, height);
    // The buffer is used again for each frame, so old marks must go, or their boxes would count as
    // drawn in this one too.
    own.tiles.clear();
    own.tiles.mark(box);
    app.frames->hand_over(own);
}

struct Presented : FakeDesktop {
    FrameBuffer own;

    // The first frames after a start cover everything.
    Presented() {
        for (int i = 0; i < 3; ++i) present({});
        // Shown pictures and events are forgotten, so each test counts from nothing.
        overlay.shown.clear();
        app.shared->events.clear();
    }
    void present(const PixelBox& box) {
        send_frame(app, own, box);
        present_and_interact(app);
    }
};

}  // namespace

TEST(Present, CoversWhatWasDrawnAndWhatWentAway) {
    Presented desktop;
    desktop.present({0, 0, 16, 16});
    desktop.present({32, 16, 48, 32});
    ASSERT_EQ(desktop.overlay.shown.size(), 2u);
    EXPECT_EQ(desktop.overlay.shown[0].changed, (Boxes{{0, 0, 16, 16}}));
    // The first box is there again because it is gone from the second frame, and its pixels must
    // be cleared on screen.
    EXPECT_EQ(desktop.overlay.shown[1].changed, (Boxes{{0, 0, 16, 16}, {32, 16, 48, 32}}));

    // Two frames for one look at the screen.
    send_frame(desktop.app, desktop.own, {160, 160, 170, 170});
    desktop.present({64, 32, 80, 48});
    ASSERT_EQ(desktop.overlay.shown.size(), 3u);
    // The frame in between was never shown, but its box is kept. Boxes grow to whole tiles of 16
    // px: 160 to 170 becomes 160 to 176.
    EXPECT_EQ(desktop.overlay.shown[2].changed, (Boxes{{32, 16, 48, 32}, {64, 32, 80, 48}, {160, 160, 176, 176}}));

    // No frame has been posted since, so the call returns before it touches the overlay.
    present_and_interact(desktop.app);
    EXPECT_EQ(desktop.overlay.shown.size(), 3u) << "the same frame again";
}

TEST(Present, UpdatesEverythingWhenItMust) {
    Presented desktop;
    desktop.present({});
    ASSERT_EQ(desktop.overlay.shown.size(), 1u);
    EXPECT_EQ(desktop.overlay.shown[0].changed, Boxes{}) << "nothing has changed";
    desktop.overlay.shown.clear();

    // Three reasons for the whole picture in turn: another opacity, a frame drawn all over, and
    // that drawing gone again.
    desktop.app.settings.opacity = 0.5f;
    desktop.present({0, 0, 16, 16});
    desktop.present({0, 0, width, height});
    desktop.present({});
    ASSERT_EQ(desktop.overlay.shown.size(), 3u);
    for (const auto& shown : desktop.overlay.shown) {
        EXPECT_EQ(shown.changed, (Boxes{{0, 0, width, height}}));
        // 0.5 * 255 is 127.5, which rounds up.
        EXPECT_EQ(shown.opacity, 128);
    }

    // 0 is raised to 0.15, and 0.15 * 255 = 38.25 gives 38; 7 is cut to 1. NAN skips the limits
    // and counts as opaque.
    for (const auto& [opacity, byte] : {std::pair{0.0f, 38}, {0.5f, 128}, {7.0f, 255}, {NAN, 255}}) {
        EXPECT_EQ(opacity_byte(opacity), byte);
    }
}

TEST(Present, ComesBackWhenTheFramesAreInUse) {
    Presented desktop;
    send_frame(desktop.app, desktop.own, {0, 0, 16, 16});
    {
        const std::lock_guard lock(desktop.app.frames->mutex);
        present_and_interact(desktop.app);
    }
    EXPECT_EQ(desktop.present_timer.ms, 16);
    EXPECT_TRUE(desktop.overlay.shown.empty());
    // The failed try took nothing and didn't note the frame as presented, so this call still finds
    // it new.
    present_and_interact(desktop.app);
    EXPECT_EQ(desktop.overlay.shown.size(), 1u);
}

TEST(Present, KeepsChangesForACompositorThatIsBusy) {
    Presented desktop;
    desktop.overlay.is_ready = false;
    desktop.app.frames->interactive = true;
    desktop.app.frames->click_handled = true;
    desktop.present({0, 0, 16, 16});
    EXPECT_TRUE(desktop.overlay.interactive) << "clicks don't wait for it";
    // Put back by hand, so that the next check proves a second call and not just an old value.
    desktop.overlay.interactive = false;
    desktop.present({32, 16, 48, 32});
    EXPECT_TRUE(desktop.overlay.interactive) << "told again: the pointer may have moved";
    // The first frame takes click_handled and resets it, although its picture has to wait.
    EXPECT_EQ(desktop.app.shared->events.size(), 1u) << "a tap lets go once";
    EXPECT_TRUE(desktop.overlay.shown.empty());
    EXPECT_EQ(desktop.present_timer.ms, 16);
    desktop.overlay.is_ready = true;
    // No new frame is needed: while the compositor is busy last_presented stays behind, so the
    // waiting picture is still due.
    present_and_interact(desktop.app);
    ASSERT_EQ(desktop.overlay.shown.size(), 1u);
    EXPECT_EQ(desktop.overlay.shown[0].changed, (Boxes{{0, 0, 16, 16}, {32, 16, 48, 32}}));
}

TEST(Present, LeavesAFrameOfAnotherSizeWaiting) {
    Presented desktop;
    desktop.app.overlay_width = 640;
    desktop.present({0, 0, 16, 16});
    EXPECT_TRUE(desktop.overlay.shown.empty());
    // It hasn't been taken: the waiting frame still has its 320 px while the overlay is 640 wide.
    EXPECT_EQ(desktop.app.frames->waiting.width, width);
}

// No button is down here, as after a tap.
TEST(Present, LetsGoAtOnceWhatATapHasTaken) {
    Presented desktop;
    desktop.app.frames->click_handled = true;
    desktop.app.frames->interactive = true;
    desktop.present({});
    // A second frame without a new click must not send another Release.
    desktop.present({});
    EXPECT_TRUE(desktop.overlay.interactive);
    EXPECT_FALSE(desktop.app.dragging);
    ASSERT_EQ(desktop.app.shared->events.size(), 1u);
    EXPECT_EQ(desktop.app.shared->events[0].kind, InputKind::Release);
}

TEST(Present, LeavesClicksToATaskbarThatComesOut) {
    Presented desktop;
    desktop.app.frames->interactive = true;
    const auto takes_clicks = [&desktop](int px_above_the_edge) {
        // Puts the overlay's lower edge this many px below the pointer, wherever the real pointer
        // is, since the tests can't move it.
        desktop.app.overlay_y = pointer_state().y + px_above_the_edge - height;
        desktop.present({});
        return desktop.overlay.interactive;
    };
    EXPECT_TRUE(takes_clicks(1));
    desktop.app.taskbar_hides = true;
    // Coming from above, the pointer must be within 3 px of the edge to call the taskbar, so 40
    // leaves the clicks to the effects.
    EXPECT_TRUE(takes_clicks(40));
    EXPECT_FALSE(takes_clicks(1));
    // After the touch at 1 px the limit is 64, so the same 40 now belongs to the taskbar; 100 ends
    // the visit, and 40 is free again.
    EXPECT_FALSE(takes_clicks(40)) << "still on the taskbar";
    EXPECT_TRUE(takes_clicks(100));
    EXPECT_TRUE(takes_clicks(40));
}

TEST(Present, KeepsWhatTheWorldReports) {
    Presented desktop;
    App& app = desktop.app;
    app.settings.slingshot_on = true;
    app.frames->slingshot_closed = true;
    app.frames->greeting_finished = true;
    app.frames->play_counters = {1, 0, 2, 0, UINT32_MAX};
    app.frames->tips_shown = 5;
    // The frame's counters are added to these; the last would pass the largest value and stays
    // there instead of starting again from 0.
    app.run_play = {1, 1, 1, 1, 1};
    desktop.present({});
    // Looks at the shared copy, so the change must have been published and not only made in
    // `app.settings`.
    EXPECT_FALSE(app.shared->settings.slingshot_on);
    EXPECT_TRUE(app.shared->settings.first_run_done);
    EXPECT_EQ(app.panel.tour_page, 0);
    EXPECT_EQ(app.run_play, (std::array<uint32_t, 5>{2, 1, 3, 1, UINT32_MAX}));
    EXPECT_EQ(app.run_tips, 5u);
    EXPECT_NE(desktop.folder.read("settings.ini").find("first_run_done=1"), std::string::npos);
}
