/*
 * Runs the real render thread on a fake desktop while the test's own thread plays the user
 * interface. Running starts the thread, pumps its frames and finally stops it and finishes the
 * file writer; LonelyCompanion adds a bare scene in which one figure can be found by its pixels.
 * The tests wait for counters and flags in the heartbeat and the frames, up to a deadline, instead
 * of relying on fixed sleeps. State shared with the thread is touched under its mutex or through
 * the app's own calls.
 */
#include "config/file_writer.h"
#include "config/settings_file.h"
#include "shell/commands.h"
#include "shell/fake_desktop.h"
#include "shell/messages.h"
#include "shell/monitors.h"
#include "shell/present.h"
#include "shell/watchdog.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/stat.h>

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <functional>
#include <memory>
#include <thread>
#include <utility>
#include <vector>

// The render thread as it is, against a user interface that does everything at once. Run them with the thread
// sanitizer.

namespace {

using std::chrono::milliseconds;
using std::chrono::seconds;
using std::chrono::steady_clock;

#ifdef __SANITIZE_THREAD__
constexpr seconds busy_time(30);
#else
constexpr seconds busy_time(2);
#endif

// A desktop with its render thread and file writer at work. All settings are in place before the
// thread starts, in the app as well as in the shared state, so they need no lock here.
struct Running : FakeDesktop {
    explicit Running(const Settings& settings = {}, float scale = 1) : FakeDesktop(640, 400) {
        app.settings = settings;
        app.settings.first_run_done = true;
        app.shared->settings = app.settings;
        app.display_scale = app.shared->display_scale = scale;
        app.watchdog.last_check = steady_clock::now();
        file_writer() = std::make_unique<FileWriter>();
        start_render_thread(app);
    }
    // The threads end first and the writer goes last. If a thread does not end, the writer is not
    // even asked to finish, and the test fails.
    ~Running() {
        EXPECT_TRUE(end() && saved());
        file_writer().reset();
    }

    // Quit is set before the wake-up, so that a sleeping thread finds it. The futures stay in the
    // list and stay ready, so this can be called again after another thread was started, as the
    // destructor does.
    bool end() {
        app.heartbeat->quit = true;
        app.shared->signal_wake_event();
        bool ended = true;
        for (const auto& thread : app.render_threads) {
            ended &= thread.wait_for(seconds(10)) == std::future_status::ready;
        }
        return ended;
    }
    bool saved() { return file_writer()->finish(steady_clock::now() + seconds(10)); }
    // Plays the user interface every 2 ms until it has happened or time is up. The condition is
    // asked once more at the end, so it must not use up what it looks at.
    bool within(seconds time, const std::function<bool()>& happened) {
        const auto deadline = steady_clock::now() + time;
        while (!happened() && steady_clock::now() < deadline) {
            present_and_interact(app);
            std::this_thread::sleep_for(milliseconds(2));
        }
        return happened();
    }
    uint64_t frames_posted() const { return app.frames->frames_posted; }

    // Whether the render thread gets to that round, left to itself.
    bool reaches(uint64_t round) const {
        const auto deadline = steady_clock::now() + seconds(10);
        // Nothing is presented here, unlike in within(): the round has to come without help from
        // the user interface.
        while (app.heartbeat->loops < round && steady_clock::now() < deadline)
            std::this_thread::sleep_for(milliseconds(1));
        return app.heartbeat->loops >= round;
    }
};

// A different desktop for each step: one window slides right while the top of the other rises by a
// quarter of that, and the ground jumps between 400 and 370 every 25 steps.
Surfaces moved_desktop(int step) {
    Surfaces surfaces;
    const auto x = static_cast<float>(step % 300);
    surfaces.windows = {{1, x, 150, x + 200, 300}, {2, 100, 200 - x / 4, 400, 350}};
    surfaces.strips = {{0, 0, 640, 400, step % 50 < 25 ? 400.0f : 370.0f, true, false, true, false}};
    surfaces.foreground = step % 3 == 0 ? 1 : 2;
    return surfaces;
}

// Goes through seven kinds of event in turn, at places that stay within 640 by 400. A press may
// thus be followed by a release or by the loss of the grab.
OverlayEvent pointer_event(int step) {
    constexpr std::array kinds{OverlayEventKind::Move,    OverlayEventKind::LeftDown,  OverlayEventKind::Move,
                               OverlayEventKind::LeftUp,  OverlayEventKind::RightDown, OverlayEventKind::Wheel,
                               OverlayEventKind::GrabLost};
    const size_t kind = static_cast<size_t>(step) % kinds.size();
    return {kinds[kind], step * 7 % 640, step * 5 % 400, step % 2 == 0 ? 1.0f : -1.0f, step % 11 == 0};
}

// A companion that is alone on the screen. Everything here is in device px.
struct LonelyCompanion : Running {
    LonelyCompanion() : Running(alone(), 2) {}

    static Settings alone() {
        Settings settings;
        settings.season = WeatherEffect::Sakura;
        settings.amount = 0;
        settings.fox_on = settings.yeti_on = false;
        settings.pet_friends = 0;
        return settings;
    }

    void connect(const PixelBox& screen, const std::vector<ScreenRect>& monitors) {
        // The layout is adopted first, because the strips are worked out from the overlay's
        // origin. The event it returns is then published together with them.
        InputEvent change = adopt_layout(app, screen, app.display_scale);
        Surfaces surfaces;
        surfaces.strips = world_strips(monitors, app.overlay_x, app.overlay_y, app.display_scale);
        publish_layout(app, surfaces, std::move(change));
    }

    // What is drawn now.
    PixelBox figure() {
        const FrameBuffer& frame = app.presented;
        PixelBox box{frame.width, frame.height, 0, 0};
        for (int i = 0; i < frame.width * frame.height; ++i) {
            // Only pixels with a top byte of 128 or more count, which leaves faint ones out. If
            // there are none, x1 and y1 remain 0.
            if (frame.pixels[static_cast<size_t>(i)] >> 24 < 128) continue;
            const int x = i % frame.width;
            const int y = i / frame.width;
            box = {std::min(box.x0, x), std::min(box.y0, y), std::max(box.x1, x + 1), std::max(box.y1, y + 1)};
        }
        return box;
    }

    // The width is compared first, so that a frame from before a change of layout is not measured.
    // The feet may be 6 px off the ground.
    bool stands_at(int ground) {
        return within(seconds(10),
                      [&] { return app.presented.width == app.overlay_width && std::abs(figure().y1 - ground) <= 6; });
    }

    // Presses at a point, gives the render thread three more rounds to answer, and lets go again,
    // so that nothing stays held for the next step.
    bool takes_click(int x, int y) {
        const auto taken = [this] {
            const std::lock_guard lock(app.frames->mutex);
            return std::exchange(app.frames->click_handled, false);
        };
        // Discards the answer to an earlier click, which would otherwise pass for this one's.
        taken();
        on_overlay_event(app, {OverlayEventKind::LeftDown, x, y, 0, false});
        EXPECT_TRUE(reaches(app.heartbeat->loops + 3));
        send_event(app, {.kind = InputKind::Release});
        return taken();
    }
};

}  // namespace

// Frames, input, scans, commands, session changes and watchdog checks all overlap here for
// busy_time. It passes if more than 20 frames came and the watchdog never had to restart the
// thread.
TEST(Threads, FramesEventsAndScansRunAgainstEachOther) {
    Running desktop;
    App& app = desktop.app;
    const auto start = steady_clock::now();
    const auto enough = [&] { return desktop.frames_posted() > 20 && steady_clock::now() > start + busy_time; };
    // The second limit ends the loop if the frames don't come: after 34 s, or 90 s with the thread
    // sanitizer.
    for (int step = 0; !enough() && steady_clock::now() < start + 2 * busy_time + seconds(30); ++step) {
        present_and_interact(app);
        on_overlay_event(app, pointer_event(step));
        if (step % 5 == 0) {
            const std::lock_guard lock(app.shared->mutex);
            publish_surfaces(*app.shared, moved_desktop(step));
        }
        if (step % 40 == 0) {
            // The remainder keeps to the commands listed before CheckUpdates, so neither that one
            // nor those after it, such as Quit, are ever run. The choice changes after every ten
            // commands.
            const auto command = static_cast<CommandKind>(step / 40 % static_cast<int>(CommandKind::CheckUpdates));
            run_command(app, {command, static_cast<uint8_t>(step / 400 % 4)});
        }
        if (step % 100 == 0) on_session_event(app, step % 200 == 0 ? SessionEvent::Locked : SessionEvent::Unlocked);
        if (step % 50 == 0) watchdog_check(app);
        std::this_thread::sleep_for(milliseconds(3));
    }
    EXPECT_EQ(app.watchdog.restarts, 0u);
    EXPECT_TRUE(enough());
}

TEST(Threads, ManyEarlyCallsLeaveNoPauseBehind) {
    Running desktop;
    ASSERT_TRUE(desktop.within(seconds(10), [&] { return desktop.frames_posted() > 3; }));
    // Rested from one by one, these rounds would take 14 s.
    for (int call = 0; call < 500; ++call) {
        // Waiting for each round keeps the wake-ups from merging into one, so there really are 500
        // early rounds.
        const uint64_t next = desktop.app.heartbeat->loops + 1;
        desktop.app.shared->signal_wake_event();
        ASSERT_TRUE(desktop.reaches(next));
    }
    // If those rounds had left a debt of 14 s, the next frames would miss this limit of 10 s.
    const uint64_t frames = desktop.frames_posted();
    EXPECT_TRUE(desktop.within(seconds(10), [&] { return desktop.frames_posted() > frames + 2; }));
}

TEST(Threads, APauseShowsOneEmptyFrameAndSleeps) {
    Running desktop;
    App& app = desktop.app;
    ASSERT_TRUE(desktop.within(seconds(10), [&] { return desktop.frames_posted() > 3; }));
    run_command(app, {CommandKind::ToggleEffects});
    ASSERT_TRUE(desktop.within(seconds(10), [&] { return app.heartbeat->idle.load(); }));
    // The thread may have gone idle after the last look at its frames, so the empty one is fetched
    // here.
    present_and_interact(app);
    EXPECT_EQ(std::ranges::count(app.presented.pixels, 0u), std::ssize(app.presented.pixels));

    // A command is carried out meanwhile, without another frame, and kept.
    const uint64_t frames = desktop.frames_posted();
    const uint64_t loops = app.heartbeat->loops;
    send_event(app, {.kind = InputKind::PlantTree});
    // A higher count shows that a round was run for the command, and idle that the thread has gone
    // back to sleep after it.
    ASSERT_TRUE(desktop.within(seconds(10), [&] { return app.heartbeat->loops > loops && app.heartbeat->idle; }));
    EXPECT_EQ(desktop.frames_posted(), frames);
    EXPECT_TRUE(desktop.saved());
    EXPECT_EQ(load_desktop().value_or(SavedDesktop{}).trees.size(), 1u);

    // A monitor has gone: the empty frame gets the new size.
    app.overlay_width = 320;
    {
        // The width and the event that announces it change under one lock, so the thread can't see
        // one without the other.
        const std::lock_guard lock(app.shared->mutex);
        app.shared->overlay_width = 320;
        app.shared->events.push_back(
            {.kind = InputKind::DisplayChange, .width = 320, .height = 400, .display_scale = 1, .ratio = 1});
    }
    app.shared->signal_wake_event();
    EXPECT_TRUE(desktop.within(seconds(10), [&] { return app.presented.width == 320; }));
}

TEST(Threads, ABusyDiskHoldsUpNobodyAndLosesNothing) {
    Running desktop;
    App& app = desktop.app;
    const std::array pipes{desktop.folder.path("settings.ini.tmp"), desktop.folder.path("scene.tmp")};
    // Opening a pipe for writing blocks until somebody opens it for reading, so the writer gets
    // stuck at its first file.
    for (const auto& pipe : pipes) ASSERT_EQ(mkfifo(pipe.c_str(), 0600), 0);  // as slow as its reader
    // They come whatever fails before, or nothing would ever end.
    std::shared_ptr<void> readers(nullptr, [&](void*) {
        // A shared_ptr calls its deleter even for a null pointer. It is declared after the desktop
        // and so destroyed before it, which frees the writer before ~Running() waits for it.
        // O_NONBLOCK lets these calls return at once.
        for (const auto& pipe : pipes) open(pipe.c_str(), O_RDONLY | O_NONBLOCK | O_CLOEXEC);
    });
    const auto plant_tree = [&](size_t trees) {
        run_command(app, {CommandKind::PlantTree});
        // Counts the trees in what the writer was last given, whether or not it has reached the
        // disk.
        const auto handed_over = [] { return file_writer()->newest_desktop().value_or(SavedDesktop{}).trees.size(); };
        return desktop.within(seconds(30), [&] { return handed_over() == trees; });
    };
    ASSERT_TRUE(plant_tree(1));
    const uint64_t frames = desktop.frames_posted();
    EXPECT_TRUE(desktop.within(seconds(10), [&] { return desktop.frames_posted() > frames + 10; }));

    // The next thread goes on with what is still on its way.
    EXPECT_TRUE(desktop.end());
    start_render_thread(app);
    // Two trees are possible only if the new thread took over the first one from the writer, as
    // the disk has none yet.
    ASSERT_TRUE(plant_tree(2));
    EXPECT_FALSE(load_desktop());
    // The settings in memory have this flag set; false shows that they have not reached the disk
    // either.
    EXPECT_FALSE(load_settings().first_run_done);
    readers.reset();
    EXPECT_TRUE(desktop.within(seconds(30), [] { return load_desktop().value_or(SavedDesktop{}).trees.size() == 2; }));
    EXPECT_TRUE(load_settings().first_run_done);
}

TEST(Threads, AFailedRenderThreadIsReplacedThreeTimes) {
    // Set before the first thread starts, and removed only after the inner block has ended all of
    // them, since changing the environment while another thread reads it is a race.
    setenv("QUILLABY_TEST_FAULT", "error", 1);
    {
        Running desktop;
        App& app = desktop.app;
        // Four failures: the checks at 0, 1 and 2 restarts each start a new thread, and the one at
        // 3 gives up. That makes four threads with the first.
        for (uint32_t restarts = 0; restarts <= 3; ++restarts) {
            ASSERT_TRUE(desktop.within(seconds(20), [&] { return app.heartbeat->failed.load(); }));
            EXPECT_EQ(app.watchdog.restarts, restarts);
            watchdog_check(app);
        }
        EXPECT_TRUE(app.watchdog.given_up);
        EXPECT_EQ(app.render_threads.size(), 4u);
        const std::string log = desktop.folder.read("crash.log");
        EXPECT_NE(log.find("panic on thread 'unnamed': test fault\n"), std::string::npos);
        EXPECT_NE(log.find("render thread panicked; restarting it (3 of 3)\n"), std::string::npos);
        EXPECT_NE(log.find("render thread panicked again after 3 restarts; closing\n"), std::string::npos);
    }
    unsetenv("QUILLABY_TEST_FAULT");
}

TEST(Threads, AClickTakesTheCompanionWhereItIsDrawn) {
    LonelyCompanion desktop;
    const ScreenRect right{0, 0, 640, 400, 380, 1, true, true, false, false};
    desktop.connect({0, 0, 640, 400}, {right});
    ASSERT_TRUE(desktop.stands_at(380));
    const PixelBox alone = desktop.figure();
    EXPECT_TRUE(desktop.takes_click((alone.x0 + alone.x1) / 2, (alone.y0 + alone.y1) / 2));
    ASSERT_TRUE(desktop.stands_at(380));
    // Half a screen away from the figure, wrapping round at the edge: with x0 at 400 the click
    // goes to 80.
    EXPECT_FALSE(desktop.takes_click((desktop.figure().x0 + 320) % 640, 300));

    // Another monitor at its left: it stays on its own, whose taskbar has grown.
    const int x = desktop.figure().x0;
    const ScreenRect grown{0, 0, 640, 400, 340, 1, true, true, false, false};
    // The overlay now begins at -600 and is 1240 px wide, so a figure that stays where it was on
    // the desktop is drawn 600 px further right.
    desktop.connect({-600, 0, 640, 400}, {grown, {-600, 0, 0, 400, 400, 2, false, false, false, false}});
    ASSERT_TRUE(desktop.stands_at(340));
    const PixelBox moved = desktop.figure();
    EXPECT_NEAR(moved.x0, x + 600, 250);  // it may have walked on
    EXPECT_TRUE(desktop.takes_click((moved.x0 + moved.x1) / 2, (moved.y0 + moved.y1) / 2));
}
