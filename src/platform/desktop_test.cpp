/*
 * Tests the platform layer against a real X server and a private D-Bus, on which the tests
 * themselves play window manager, compositor, shell, login service and other programs. The main
 * fixture starts the platform once for the whole process, after bus, redirection and settings are
 * in place. Each test then sets properties or sends events, lets the event loop run until the
 * expected state appears, and takes its windows and properties away again. A second fixture starts
 * an X server of its own and ends it, to see what waiting threads do.
 */
#include "platform/desktop.h"

#include "platform/asked_window.h"
#include "platform/compositor.h"
#include "platform/frame_memory.h"
#include "platform/hotkeys.h"
#include "platform/overlay_window.h"
#include "platform/panel_window.h"
#include "platform/pointer.h"
#include "platform/process.h"
#include "platform/session.h"
#include "platform/timers.h"
#include "platform/told_desktop.h"
#include "platform/tray.h"
#include "platform/x11.h"

#include <gtest/gtest.h>
#include <xcb/composite.h>
#include <xcb/screensaver.h>
#include <xcb/shape.h>

#include <poll.h>
#include <unistd.h>
#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusPendingCall>
#include <QDBusUnixFileDescriptor>
#include <QDBusVirtualObject>
#include <QGuiApplication>
#include <QProcess>
#include <QTimer>
#include <QWindow>
#include <algorithm>
#include <array>
#include <chrono>
#include <csignal>
#include <cstdlib>
#include <cstring>
#include <functional>
#include <latch>
#include <thread>
#include <vector>

// Session and system bus in one, with nobody on it. Qt looks for both when it starts, and never again.
class PrivateBus {
public:
    // The daemon prints its address when it can be reached, so waiting for that line also waits
    // for the daemon. Both variables are overwritten, which keeps the tests away from the user's
    // own session and system services.
    PrivateBus() {
        daemon_.start("dbus-daemon", {"--session", "--nofork", "--print-address"});
        daemon_.waitForReadyRead();
        address_ = daemon_.readLine().trimmed();
        for (const char* name : {"DBUS_SESSION_BUS_ADDRESS", "DBUS_SYSTEM_BUS_ADDRESS"}) setenv(name, address_, 1);
    }
    ~PrivateBus() {
        daemon_.kill();
        daemon_.waitForFinished();
    }
    PrivateBus(const PrivateBus&) = delete;
    PrivateBus& operator=(const PrivateBus&) = delete;

    // Each name gives a connection of its own, which the bus sees as a separate program. That is
    // how one process can be service, stranger and client at once. Qt keeps the connection under
    // this name until `disconnectFromBus`.
    QDBusConnection join(const char* name) const { return QDBusConnection::connectToBus(address_, name); }

private:
    QProcess daemon_;
    QByteArray address_;
};

const PrivateBus& private_bus() {
    // Started by the first call, so that call must come before Qt looks for a bus; the daemon ends
    // with the process.
    static const PrivateBus bus;
    return bus;
}

// These want an X server without window manager or compositor, such as Xvfb: they play those roles themselves.
class BareDesktop : public testing::Test {
protected:
    void SetUp() override {
        x_ = x_queries();
        if (x_ == nullptr) GTEST_SKIP() << "no X server";
        // Runs once in the process, and its result holds for all later tests of this fixture. The
        // order counts: bus, redirection and the owner of the settings must be there before the
        // platform starts.
        static const bool started = [] {
            // Static because Qt goes on using the argument list and its count for as long as the
            // application lives.
            static char name[] = "quillaby";
            static char* arguments[] = {name, nullptr};
            static int count = 1;
            // Otherwise a platform chosen from outside, such as one without a screen, would
            // replace the X server.
            unsetenv("QT_QPA_PLATFORM");
            private_bus();
            compose_windows(true);
            settings_ = make_window({0, 0, 1, 1});
            own_selection("_XSETTINGS_S0", settings_);  // Qt looks for it when it starts, and never again
            return qApp == nullptr && start_platform(count, arguments);
        }();
        if (!started) GTEST_SKIP() << "another test has started without the X server";
        // Listed windows or a running compositor belong to a real desktop, whose state the tests
        // would overwrite and whose windows would change the results.
        if (!stacked_clients().empty() || compositor_runs()) GTEST_SKIP() << "somebody uses this desktop";
    }

    // The next test finds the desktop as it was: what is still on its way would be lost with this process.
    void TearDown() override {
        // The server handles the requests of a connection in order, so an answer to this one shows
        // that everything sent before has been carried out.
        if (x_ != nullptr) XAsked<xcb_get_input_focus_reply>(x_, xcb_get_input_focus(x_)).get();
    }

    // Lets events in until something has become true.
    static bool soon(const std::function<bool()>& condition) {
        // Half a minute is only spent when a test fails: the loop ends as soon as the condition
        // holds. The condition may be called many times, so it must bear being repeated.
        const auto deadline = std::chrono::steady_clock::now() + std::chrono::seconds(30);
        while (!condition() && std::chrono::steady_clock::now() < deadline) {
            QCoreApplication::processEvents();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return condition();
    }

    // Lets events in for 100 ms whatever happens. It serves where something must not happen, which
    // can't be waited for, and where earlier events must have passed before the next step.
    static void rest() {
        const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(100);
        soon([end] { return std::chrono::steady_clock::now() > end; });
    }

    // The box gives the corners, while X wants place and size: {100, 100, 400, 300} becomes 300 x
    // 200 at 100, 100. A number can be handed in to use one again that has become free. The
    // requests may stay in the buffer until something flushes it or waits for an answer.
    static xcb_window_t make_window(const PixelBox& box, xcb_window_t window = xcb_generate_id(x_)) {
        const auto size = [](int value) { return static_cast<uint16_t>(value); };
        xcb_create_window(x_, 0, window, x_root(), static_cast<int16_t>(box.x0), static_cast<int16_t>(box.y0),
                          size(box.x1 - box.x0), size(box.y1 - box.y0), 0, XCB_WINDOW_CLASS_INPUT_OUTPUT, 0, 0,
                          nullptr);
        xcb_map_window(x_, window);
        return window;
    }

    // Atoms and window numbers are written as CARDINAL too. An empty list leaves the property in
    // place without any words, which is how the tests clear it. Nothing is flushed here.
    static void set(xcb_window_t window, const char* name, const std::vector<uint32_t>& words) {
        xcb_change_property(x_, XCB_PROP_MODE_REPLACE, window, x_atom(name), XCB_ATOM_CARDINAL, 32,
                            static_cast<uint32_t>(words.size()), words.data());
    }

    // An empty version stands for another window manager.
    static void name_mutter(xcb_window_t manager, std::string_view version) {
        xcb_change_property(x_, XCB_PROP_MODE_REPLACE, manager, x_atom("_MUTTER_VERSION"), XCB_ATOM_STRING, 8,
                            static_cast<uint32_t>(version.size()), version.data());
        set(x_root(), "_NET_SUPPORTING_WM_CHECK", {manager});
    }

    // For another program than the one that is tested.
    static bool grab_key(xcb_keycode_t key, uint16_t modifiers) {
        constexpr uint8_t mode = XCB_GRAB_MODE_ASYNC;
        // X gives a combination of key and modifiers to one client at a time and answers a second
        // one with an error. No error therefore means that the key was free and is now held by
        // this connection.
        const auto asked = xcb_grab_key_checked(x_, 0, x_root(), modifiers, key, mode, mode);
        return XReply<xcb_generic_error_t>(xcb_request_check(x_, asked)) == nullptr;
    }
    static void release_keys() {
        // Frees what this connection has grabbed; grabs of other connections stay. Waiting for the
        // check makes sure that the server has done it before the next grab.
        xcb_request_check(x_, xcb_ungrab_key_checked(x_, XCB_GRAB_ANY, x_root(), XCB_MOD_MASK_ANY));
    }

    // While redirected, windows are drawn aside and the server puts them together, as under a
    // compositor. That is separate from the selection by which a compositor makes itself known, so
    // a test can change one without the other.
    static void compose_windows(bool on) {
        const auto change = on ? xcb_composite_redirect_subwindows : xcb_composite_unredirect_subwindows;
        change(x_, x_root(), XCB_COMPOSITE_REDIRECT_AUTOMATIC);
        xcb_flush(x_);
    }

    // An owner of 0 gives the selection up, which looks as if its program had ended.
    static void own_selection(const char* name, xcb_window_t owner) {
        xcb_set_selection_owner(x_, owner, x_atom(name), XCB_CURRENT_TIME);
        xcb_flush(x_);
    }

    // Reads a single pixel with its alpha. The value 1 stands for no answer: it is neither the 0
    // of a see-through place nor a colour that the tests draw.
    static uint32_t pixel(xcb_window_t window, int16_t x, int16_t y) {
        XAsked<xcb_get_image_reply> image(x_, xcb_get_image(x_, XCB_IMAGE_FORMAT_Z_PIXMAP, window, x, y, 1, 1, ~0u));
        uint32_t colour = 1;
        if (image.get() != nullptr) std::memcpy(&colour, xcb_get_image_data(image.get()), sizeof colour);
        return colour;
    }

    // 0 = none
    static xcb_window_t window_called(const char* title) {
        // Finds windows of this process alone, by their exact title.
        const QWindowList windows = QGuiApplication::topLevelWindows();
        const auto found = std::ranges::find(windows, title, &QWindow::title);
        return found != windows.end() ? static_cast<xcb_window_t>((*found)->winId()) : 0;
    }

    // The input shape is a list of rectangles counted from the window's own corner. Right and
    // lower edges are outside, so a box of 100 px from 0 takes 99 but not 100. An empty list takes
    // no clicks at all.
    static bool takes_clicks(xcb_window_t window, int16_t x, int16_t y) {
        XAsked<xcb_shape_get_rectangles_reply> asked(x_, xcb_shape_get_rectangles(x_, window, XCB_SHAPE_SK_INPUT));
        const xcb_rectangle_t* first = xcb_shape_get_rectangles_rectangles(asked.get());
        return std::any_of(first, first + asked.get()->rectangles_len, [x, y](const xcb_rectangle_t& box) {
            return x >= box.x && x < box.x + box.width && y >= box.y && y < box.y + box.height;
        });
    }

    // An empty one; a compositor runs while it lives.
    struct ShownOverlay {
        static constexpr int width = 400;
        static constexpr int height = 300;
        // Made before the overlay, as members are set up in the order in which they are declared.
        const xcb_window_t compositor = make_window({0, 0, 1, 1});
        FramePixels pixels = FramePixels(width * height);
        std::unique_ptr<OverlayWindow> overlay;
        const QWindow* shown = nullptr;

        // The version is written before the selection gets its owner: whoever hears of the new
        // compositor can already read it. An empty text stands for a compositor other than picom.
        explicit ShownOverlay(std::string_view picom = {}) {
            xcb_change_property(x_, XCB_PROP_MODE_REPLACE, compositor, x_atom("COMPTON_VERSION"), XCB_ATOM_STRING, 8,
                                static_cast<uint32_t>(picom.size()), picom.data());
            own_selection(compositor_selection_name, compositor);
            overlay = create_overlay_window("overlay of the test", [](const OverlayEvent&) {});
            overlay->place({0, 0, width, height});
            // Takes the first window that Qt lists, so an overlay must be made before a panel or
            // any other window of the test.
            shown = QGuiApplication::allWindows().front();
            soon([this] { return shown->isExposed(); });
        }
        ShownOverlay(const ShownOverlay&) = delete;
        ShownOverlay& operator=(const ShownOverlay&) = delete;
        // The overlay is a member and goes after this body, so for a moment it outlives its
        // compositor.
        ~ShownOverlay() {
            own_selection(compositor_selection_name, 0);
            xcb_destroy_window(x_, compositor);
        }

        OverlayWindow* operator->() const { return overlay.get(); }
        xcb_window_t id() const { return static_cast<xcb_window_t>(shown->winId()); }
        // Without a list of changes the whole frame counts as new. The frame is shown at full
        // strength, 255.
        void present(std::span<const PixelBox> changed = std::array{PixelBox{0, 0, width, height}}) const {
            overlay->present({pixels, width, height}, changed, 255);
        }
    };

    // Shared by the static helpers and by `ShownOverlay`; set anew before each test, and null
    // without an X server, in which case the test is skipped.
    static inline xcb_connection_t* x_ = nullptr;
    static inline xcb_window_t settings_ = 0;  // where the desktop tells them
};

// To read new settings, Qt stops the X server for everybody else.
TEST_F(BareDesktop, GoesOnWhenSettingsAndWindowsChangeAtOnce) {
    // Five times, settings and window list change in one go, so that Qt's stop of the server meets
    // the questions that the new list brings. Both must be sent before the events are let in; with
    // a `rest` in between they would no longer meet.
    const ShownOverlay overlay;
    const xcb_window_t window = make_window({0, 0, 400, 300});
    const xcb_atom_t kind = x_atom("_XSETTINGS_SETTINGS");
    // A lock-up would happen inside a call that waits for the server, where no deadline of `soon`
    // is looked at. The signal ends the whole process instead.
    alarm(30);  // ends what would wait for ever
    for (uint32_t change = 1; change <= 5; ++change) {
        // Twelve bytes: the byte order with its filling, the serial number and a count of 0
        // settings. The serial number differs each time, so the block is never the same as before.
        const std::array<uint32_t, 3> none{0, change, 0};
        xcb_change_property(x_, XCB_PROP_MODE_REPLACE, settings_, kind, kind, 8, sizeof none, none.data());
        set(x_root(), "_NET_CLIENT_LIST_STACKING", {window});
        xcb_flush(x_);
        rest();
    }
    // Switched off again, or it would end a later test.
    alarm(0);
    set(x_root(), "_NET_CLIENT_LIST_STACKING", {});
    xcb_destroy_window(x_, window);
}

// The result is the larger of the configured text size and the enlarged one. At 72 dpi and factor
// 1 nothing is enlarged and 72 stays. At 96 dpi and factor 2 the text says 96 and the enlarged
// size is 96 * 2 = 192, which wins.
TEST_F(BareDesktop, HasTheSizeOfEverythingElse) {
    struct Case {
        uint32_t text;    // dpi
        uint32_t factor;  // of all windows
        uint32_t found;
    };
    const xcb_atom_t kind = x_atom("_XSETTINGS_SETTINGS");
    for (const auto& [text, factor, found] : {Case{72, 1, 72}, {120, 1, 120}, {96, 2, 192}, {120, 2, 240}}) {
        // A tab follows the colon, as in the resources of a real desktop; the number must be found
        // behind it.
        const std::string resource = "Xft.dpi:\t" + std::to_string(text) + "\n";
        xcb_change_property(x_, XCB_PROP_MODE_REPLACE, x_root(), XCB_ATOM_RESOURCE_MANAGER, XCB_ATOM_STRING, 8,
                            static_cast<uint32_t>(resource.size()), resource.data());
        // The length is given because the text holds zeros, at which it would end otherwise. It is
        // the head of the block: byte order 0, a serial number of 0, and 2 settings with the low
        // byte first.
        std::string told("\0\0\0\0\0\0\0\0\2\0\0\0", 12);
        // Writes one setting: kind 0 for a whole number, a filling byte, the name's length in two
        // bytes, the name, a serial number and the value. "Xft/DPI" has 7 letters, so it is filled
        // up to 8 and grows to 12 with the serial number. The value is copied as it lies in
        // memory, which fits the announced order on machines with the low byte first.
        const auto tell = [&told](std::string name, uint32_t value) {
            told += {0, 0, static_cast<char>(name.size()), 0};
            name.resize((name.size() + 3) / 4 * 4 + 4);  // filled up, then the number of the last change
            told.append(name).append(reinterpret_cast<const char*>(&value), sizeof value);
        };
        // The setting counts in 1024ths of a dpi, so 96 is published as 98304.
        tell("Xft/DPI", text * 1024);
        tell("Gdk/WindowScalingFactor", factor);
        xcb_change_property(x_, XCB_PROP_MODE_REPLACE, settings_, kind, kind, 8, static_cast<uint32_t>(told.size()),
                            told.data());
        xcb_flush(x_);
        EXPECT_EQ(display_dpi(), static_cast<int>(found)) << text << " " << factor;
    }
    xcb_delete_property(x_, x_root(), XCB_ATOM_RESOURCE_MANAGER);
    xcb_delete_property(x_, settings_, kind);
}

// Each window stands for one way to learn what the user sees: a frame that is told, a shadow to be
// taken off, a frame found from the surrounding window, and a panel with absurd numbers. All are
// read in one go, and the windows are destroyed before the checks, so that a failed `ASSERT`
// leaves none behind.
TEST_F(BareDesktop, TellsWindowsAsTheyAreSeen) {
    const xcb_window_t low = make_window({100, 100, 400, 300});
    const xcb_window_t high = make_window({200, 150, 600, 500});
    const xcb_window_t panel = make_window({0, 0, 800, 60});
    const xcb_window_t frame = make_window({650, 100, 950, 400});  // the window manager doesn't tell its size
    const xcb_window_t wrapped = make_window({0, 0, 296, 276});
    // The client lies 2 px from the left and 22 px from the top of its frame. It tells no sizes
    // itself, so its place has to come from the outer window.
    xcb_reparent_window(x_, wrapped, frame, 2, 22);
    // It ends at y 100, where the frame begins, has the same left and right edge and is 40 px
    // high. Up to a quarter of the frame's 300 px, which is 75, counts as titles.
    const xcb_window_t titles = make_window({650, 60, 950, 100});  // of the windows behind it too
    set(x_root(), "_NET_CURRENT_DESKTOP", {1});
    set(low, "_NET_WM_DESKTOP", {0});
    set(low, "_NET_FRAME_EXTENTS", {2, 3, 20, 4});      // left, right, top, bottom
    set(high, "_GTK_FRAME_EXTENTS", {10, 11, 12, 13});  // a shadow that the window draws itself
    set(low, "_NET_WM_STATE", {x_atom("_NET_WM_STATE_FULLSCREEN")});
    set(panel, "_NET_WM_WINDOW_TYPE", {x_atom("_NET_WM_WINDOW_TYPE_DOCK")});
    set(panel, "_NET_FRAME_EXTENTS", {0xffffffff, 0x7fffffff, 5000, 0});  // nonsense
    set(panel, "_NET_WM_STRUT_PARTIAL", {0, 0, 40, 0xffffffe8, 0, 0, 0, 0, 0, 599, 0, 0});
    // From x 50 to 800: the left 50 px of the panel let clicks through.
    const xcb_rectangle_t icons{50, 0, 750, 60};  // it is see-through beside them
    xcb_shape_rectangles(x_, XCB_SHAPE_SO_SET, XCB_SHAPE_SK_INPUT, XCB_CLIP_ORDERING_UNSORTED, panel, 0, 0, 1, &icons);
    set(x_root(), "_NET_CLIENT_LIST_STACKING", {panel, wrapped, low, high});

    // The stacking list runs from the bottom to the top, the result the other way round: high,
    // low, wrapped, panel.
    const auto windows = desktop_windows();
    const auto bars = desktop_edges().taskbars;
    set(x_root(), "_NET_CLIENT_LIST_STACKING", {});
    // The wrapped window isn't named because it goes with the frame that it lies in.
    for (const xcb_window_t window : {low, high, panel, frame, titles}) xcb_destroy_window(x_, window);

    ASSERT_EQ(windows.size(), 4u);
    EXPECT_EQ(windows[0].handle, high);
    // The shadow is taken off on all sides: 200 + 10, 150 + 12, 600 - 11 and 500 - 13.
    EXPECT_EQ(windows[0].frame, (PixelBox{210, 162, 589, 487}));
    EXPECT_TRUE(windows[0].visible && windows[0].captioned && !windows[0].cloaked && !windows[0].click_through);
    // The frame is added: 100 - 2, 100 - 20, 400 + 3 and 300 + 4.
    EXPECT_EQ(windows[1].frame, (PixelBox{98, 80, 403, 304}));
    // The window belongs to workspace 0 while 1 is the current one. It is still mapped and the
    // window manager isn't KWin, so it counts as seen.
    EXPECT_TRUE(!windows[1].cloaked && windows[1].captioned && windows[1].fullscreen)
        << "on another monitor's workspace";
    // The outer window begins at y 100; the titles above it move that up to 60.
    EXPECT_EQ(windows[2].frame, (PixelBox{650, 60, 950, 400}));
    EXPECT_TRUE(windows[2].captioned);
    EXPECT_TRUE(windows[3].shell);
    // The border sizes of the panel are absurd and count as 0, so its box stays as it was made.
    EXPECT_EQ(windows[3].frame, (PixelBox{0, 0, 800, 60}));
    ASSERT_EQ(bars.size(), 1u);
    EXPECT_EQ(bars[0].clicks, (PixelBox{50, 0, 800, 60}));
    // It keeps 40 px at the top from x 0 to 599, the last one included. Of that, the part where it
    // takes clicks is left, so it runs from 50 to 600. The absurd size at the bottom adds nothing.
    EXPECT_EQ(bars[0].kept, (PixelBox{50, 0, 600, 40}));
}

// Both kinds of window are told in the order of the stacking list, while the ordinary program
// between the same calls is left out. The menus are read before the list is emptied and the
// windows go.
TEST_F(BareDesktop, TellsMenusAndNotifications) {
    const xcb_window_t program = make_window({300, 300, 600, 500});
    const xcb_window_t calendar = make_window({100, 100, 400, 300});
    const xcb_window_t notification = make_window({500, 100, 700, 150});
    set(calendar, "_NET_WM_WINDOW_TYPE", {x_atom("_KDE_NET_WM_WINDOW_TYPE_APPLET_POPUP")});
    set(notification, "_NET_WM_WINDOW_TYPE", {x_atom("_NET_WM_WINDOW_TYPE_NOTIFICATION")});
    set(x_root(), "_NET_CLIENT_LIST_STACKING", {program, calendar, notification});
    const auto menus = desktop_edges().menus;
    set(x_root(), "_NET_CLIENT_LIST_STACKING", {});
    for (const xcb_window_t window : {program, calendar, notification}) xcb_destroy_window(x_, window);
    EXPECT_EQ(menus, (std::vector{PixelBox{100, 100, 400, 300}, PixelBox{500, 100, 700, 150}}));
}

TEST_F(BareDesktop, KnowsAFilmThatIsInNoList) {
    const xcb_window_t film = make_window({0, 0, 800, 600});
    set(x_root(), "_NET_ACTIVE_WINDOW", {film});
    // The window is active, but without WM_STATE it doesn't count as a client: the number alone
    // may be a leftover.
    EXPECT_TRUE(stacked_clients().empty()) << "one that was closed had the same number";
    set(film, "WM_STATE", {1, 0});
    EXPECT_EQ(stacked_clients(), std::vector{film});
    set(x_root(), "_NET_CLIENT_LIST_STACKING", {film});
    // Now it is both active and listed, and must still appear once.
    EXPECT_EQ(stacked_clients(), std::vector{film});
    for (const char* name : {"_NET_ACTIVE_WINDOW", "_NET_CLIENT_LIST_STACKING"}) set(x_root(), name, {});
    xcb_destroy_window(x_, film);
}

// KWin leaves them where they are; with others, what is there can be seen.
TEST_F(BareDesktop, KnowsWhichWindowsAreHiddenInTheirPlace) {
    const xcb_window_t window = make_window({100, 100, 400, 300});
    const xcb_window_t manager = make_window({0, 0, 1, 1});
    set(window, "_NET_WM_DESKTOP", {0});
    set(x_root(), "_NET_SUPPORTING_WM_CHECK", {manager});
    set(x_root(), "_NET_CLIENT_LIST_STACKING", {window});
    // Eight cases: two window managers, two properties and two values. The window is on workspace
    // 0 and stays mapped throughout, so a value of 1 hides it in name only. It counts as hidden
    // under KWin, whereas i3 would have unmapped it. Each property goes back to 0 before the other
    // one is tried.
    for (const std::string_view name : {"KWin", "i3"}) {
        xcb_change_property(x_, XCB_PROP_MODE_REPLACE, manager, x_atom("_NET_WM_NAME"), XCB_ATOM_STRING, 8,
                            static_cast<uint32_t>(name.size()), name.data());
        for (const char* change : {"_NET_SHOWING_DESKTOP", "_NET_CURRENT_DESKTOP"}) {
            for (const uint32_t value : {0u, 1u}) {
                set(x_root(), change, {value});
                // `at` throws when the list is empty, where an index would read outside it.
                EXPECT_EQ(desktop_windows().at(0).cloaked, value == 1 && name == "KWin") << name << change;
            }
            set(x_root(), change, {0});
        }
    }
    for (const char* name :
         {"_NET_SUPPORTING_WM_CHECK", "_NET_SHOWING_DESKTOP", "_NET_CURRENT_DESKTOP", "_NET_CLIENT_LIST_STACKING"})
        set(x_root(), name, {});
    for (const xcb_window_t each : {window, manager}) xcb_destroy_window(x_, each);
}

// Gives out a file that holds up the machine's sleep.
class LoginService : public QDBusVirtualObject {
public:
    static constexpr const char* name = "org.freedesktop.login1";
    static constexpr const char* path = "/org/freedesktop/login1";

    // Closes the reading end that was kept for the last caller.
    ~LoginService() override { close(end_); }
    QString introspect(const QString&) const override { return {}; }
    // Answers `Inhibit` with the writing end of a new pipe and keeps the reading end. For any
    // other call `false` tells Qt that nobody has dealt with it.
    bool handleMessage(const QDBusMessage& message, const QDBusConnection& bus) override {
        std::array<int, 2> ends{};
        if (message.member() != "Inhibit" || pipe(ends.data()) != 0) return false;
        // A caller that asks again gets a new pipe, so the reading end of the former one is closed
        // and replaced.
        close(std::exchange(end_, ends[0]));
        QDBusUnixFileDescriptor given;
        // The descriptor is handed over, not copied, and is closed along with the message. The
        // caller is then the one who holds the writing end, which is what `must_wait` relies on.
        given.giveFileDescriptor(ends[1]);
        return bus.send(message.createReply(QVariant::fromValue(given)));
    }
    // Nothing is ever written to the pipe, so `poll` finds 0 events for as long as the other end
    // is open. Once it is closed, `poll` reports that and returns 1. Before the first `Inhibit`,
    // -1 means that nobody holds anything up.
    bool must_wait() const {
        pollfd end{end_, 0, 0};
        return end_ >= 0 && poll(&end, 1, 0) == 0;
    }

private:
    int end_ = -1;  // sees whether the other one is closed
};

// Says that the screen is locked.
class ScreenSaver : public QDBusVirtualObject {
public:
    static constexpr const char* name = "org.mate.ScreenSaver";
    static constexpr const char* path = "/org/mate/ScreenSaver";

    QString introspect(const QString&) const override { return {}; }
    // Says yes to `GetActive`, so that a listener which starts late learns of a lock that no
    // signal has told it about. Other calls are refused.
    bool handleMessage(const QDBusMessage& message, const QDBusConnection& bus) override {
        return message.member() == "GetActive" && bus.send(message.createReply(true));
    }
};

// What the program hears of it. It listens once, so all tests share this.
struct Session {
    LoginService login;
    ScreenSaver saver;
    QDBusConnection services = private_bus().join("services");
    bool asleep = false;
    bool had_to_wait = false;
    bool locked = false;

    // Objects come before names, and names before `watch_session`: whoever finds a name can call
    // its object at once.
    Session() {
        services.registerVirtualObject(LoginService::path, &login);
        services.registerVirtualObject(ScreenSaver::path, &saver);
        for (const char* name : {LoginService::name, ScreenSaver::name}) EXPECT_TRUE(services.registerService(name));
        watch_session([this](SessionEvent event) {
            // Looked up inside the callback, because the file is let go of afterwards: a later
            // look couldn't tell whether it was still held when the news came.
            if (event == SessionEvent::Suspending) had_to_wait = login.must_wait();
            if (event == SessionEvent::Suspending || event == SessionEvent::Resumed)
                asleep = event == SessionEvent::Suspending;
            if (event == SessionEvent::Locked || event == SessionEvent::Unlocked)
                locked = event == SessionEvent::Locked;
        });
    }
};

Session& session() {
    // Made by the first test that needs it and never deleted: the callback given to
    // `watch_session` holds a pointer to it until the process ends.
    static auto& session = *new Session;
    return session;
}

// Any user may send what they like on the system bus.
TEST_F(BareDesktop, OnlyTheLoginServiceSendsItToSleep) {
    // Sends the signal of the login service from whichever connection is given. The text of the
    // message is the same for both, so the sender alone makes the difference.
    const auto say = [](const QDBusConnection& from, bool sleeps) {
        auto signal =
            QDBusMessage::createSignal(LoginService::path, "org.freedesktop.login1.Manager", "PrepareForSleep");
        from.send(signal << sleeps);
    };
    const auto waits = [] { return session().login.must_wait(); };
    // The file is asked for over the event loop, so the test first waits until it is held.
    ASSERT_TRUE(soon(waits));

    auto& first = session().services;
    auto stranger = private_bus().join("stranger");
    say(stranger, true);
    // The stranger's signal must change nothing, which takes a fixed time to see. The next one,
    // from the owner of the name, must get through.
    rest();
    EXPECT_FALSE(session().asleep);
    say(first, true);
    // Going to sleep includes letting go of the file, or the machine would be held up.
    EXPECT_TRUE(soon([&] { return session().asleep && !waits(); }));
    EXPECT_TRUE(session().had_to_wait) << "the machine may sleep before anything is saved";
    say(first, false);
    // After waking it must hold a new file, ready for the next sleep.
    EXPECT_TRUE(soon([&] { return !session().asleep && waits(); }));

    // The service has started anew.
    first.unregisterService(LoginService::name);
    // The name now belongs to the other connection. From here on the roles are swapped: the former
    // owner is ignored and the former stranger believed, so the owner must be followed and not
    // remembered once.
    ASSERT_TRUE(stranger.registerService(LoginService::name));
    rest();
    say(first, true);
    rest();
    EXPECT_FALSE(session().asleep);
    say(stranger, true);
    EXPECT_TRUE(soon([] { return session().asleep; }));
}

TEST_F(BareDesktop, KnowsThatTheScreenWasLockedBefore) {
    // No signal has told of a lock: the state can only come from the answer to `GetActive`.
    EXPECT_TRUE(soon([] { return session().locked; }));
    for (const QVariant& active : {QVariant(QVariantMap()), QVariant(false)}) {  // Qt would end with the first
        auto unlocked = QDBusMessage::createSignal(ScreenSaver::path, ScreenSaver::name, "ActiveChanged");
        // The first signal carries a map instead of yes or no and must be survived; the second one
        // unlocks.
        session().services.send(unlocked << active);
    }
    EXPECT_TRUE(soon([] { return !session().locked; }));
}

// Some window managers tell a client only when the user has let go of it.
TEST_F(BareDesktop, FollowsWindowsWhoseFramesAreDragged) {
    constexpr int left = 100;
    const xcb_window_t frame = make_window({left, 100, 500, 400});
    const xcb_window_t client = make_window({0, 0, 400, 300});
    // The client fills its frame, and the frame is moved from here on. The client's place within
    // it stays the same, so the client's own events may say nothing.
    xcb_reparent_window(x_, client, frame, 0, 0);
    set(client, "_NET_FRAME_EXTENTS", {0, 0, 0, 0});
    set(x_root(), "_NET_CLIENT_LIST_STACKING", {client});
    EXPECT_EQ(desktop_windows().size(), 1u);
    watch_session([](SessionEvent) {});
    rest();

    const auto start = std::chrono::steady_clock::now();
    // Four steps, to 150, 200, 250 and 300. Each is waited for before the next, so that none can
    // be skipped.
    for (uint32_t x = left + 50; x <= left + 200; x += 50) {
        xcb_configure_window(x_, frame, XCB_CONFIG_WINDOW_X, &x);
        xcb_flush(x_);
        EXPECT_TRUE(soon([x] { return desktop_windows().at(0).frame.x0 == static_cast<int>(x); })) << x;
    }
    // The limit holds for the four steps together. `soon` alone would also accept a place that was
    // noticed very late.
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(10));
    set(x_root(), "_NET_CLIENT_LIST_STACKING", {});
    xcb_destroy_window(x_, frame);
}

// The X server gives a program that is started again the numbers that its windows had before.
TEST_F(BareDesktop, FollowsAWindowWithTheNumberOfAnother) {
    const xcb_window_t window = make_window({0, 0, 400, 300});
    set(x_root(), "_NET_CLIENT_LIST_STACKING", {window});
    // This first look makes the program remember the window, which is what the test then puts to
    // the proof.
    EXPECT_EQ(desktop_windows().size(), 1u);
    xcb_destroy_window(x_, window);
    xcb_flush(x_);
    EXPECT_TRUE(soon([] { return desktop_windows().empty(); }));  // though it is still listed

    // A new window under the old number, with the same size. What was remembered of the former one
    // must not stand for it.
    make_window({0, 0, 400, 300}, window);
    EXPECT_TRUE(soon([] { return desktop_windows().size() == 1; }));
    const auto start = std::chrono::steady_clock::now();
    // The state changes four times, so a single lucky look isn't enough. The time limit below
    // shows that changes are noticed soon and not only when old answers expire.
    for (const bool fullscreen : {true, false, true, false}) {
        set(window, "_NET_WM_STATE", {fullscreen ? x_atom("_NET_WM_STATE_FULLSCREEN") : 0});
        EXPECT_TRUE(soon([fullscreen] { return desktop_windows().at(0).fullscreen == fullscreen; }));
    }
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(6));
    set(x_root(), "_NET_CLIENT_LIST_STACKING", {});
    xcb_destroy_window(x_, window);
}

TEST_F(BareDesktop, FindsTaskbarsThatAreNotListed) {
    ASSERT_EQ(monitors().size(), 1u);
    // The monitor is taken to begin at 0, 0, so its right and lower edges serve as width and
    // height below.
    const PixelBox screen = monitors()[0].area;
    set(x_root(), "_NET_CURRENT_DESKTOP", {1});

    // One that the desktop draws without a window.
    const auto width = static_cast<uint32_t>(screen.x1);
    const auto height = static_cast<uint32_t>(screen.y1);
    set(x_root(), "_NET_WORKAREA", {0, 0, width, height, 0, 0, width, height - 30});
    // The work areas have four words for each workspace. Workspace 1 uses the second group, which
    // is 30 px lower than the screen, while the first group leaves nothing free. A bar of 30 px at
    // the bottom must follow from that difference.
    const auto drawn = desktop_edges().taskbars;
    const PixelBox work_area = monitors()[0].work_area;
    set(x_root(), "_NET_CURRENT_DESKTOP", {0xffffffff});  // nonsense
    // A workspace far outside the list has no work area, so no bar may be made up for it.
    EXPECT_TRUE(desktop_edges().taskbars.empty());
    set(x_root(), "_NET_CURRENT_DESKTOP", {});
    set(x_root(), "_NET_WORKAREA", {});
    ASSERT_EQ(drawn.size(), 1u);
    EXPECT_EQ(drawn[0].kept, (PixelBox{0, screen.y1 - 30, screen.x1, screen.y1}));
    EXPECT_EQ(work_area, (PixelBox{0, 0, screen.x1, screen.y1 - 30}));

    // One that the window manager keeps to itself.
    const xcb_window_t frame = make_window({0, 0, 800, 25});
    const xcb_window_t bar = make_window({0, 0, 800, 25});
    // The dock now lies inside another window and no longer directly on the desktop. It isn't in
    // the stacking list either, so it must be searched for deeper down.
    xcb_reparent_window(x_, bar, frame, 0, 0);
    set(bar, "_NET_WM_WINDOW_TYPE", {x_atom("_NET_WM_WINDOW_TYPE_DOCK")});
    set(bar, "_NET_WM_STRUT", {0, 0, 25, 0});
    const auto wrapped = desktop_edges().taskbars;
    // The dock is destroyed along with the window around it.
    xcb_destroy_window(x_, frame);
    ASSERT_EQ(wrapped.size(), 1u);
    EXPECT_EQ(wrapped[0].kept, (PixelBox{0, 0, 800, 25}));
}

TEST_F(BareDesktop, ShowsFramesAndTakesClicksOnlyWhereTheyAreDrawn) {
    constexpr int width = 400;
    constexpr int height = 300;
    const FramePixels empty(width * height);
    FramePixels pixels(width * height);
    // An opaque square from 80 to 120 in both directions; the rest of the frame is see-through.
    for (int y = 80; y < 120; ++y) std::fill_n(pixels.begin() + y * width + 80, 40, 0xff112233u);

    const auto overlay = create_overlay_window("overlay of the test", [](const OverlayEvent&) {});
    overlay->place({0, 0, width, height});
    ASSERT_FALSE(QGuiApplication::allWindows().empty());
    const QWindow* shown = QGuiApplication::allWindows().front();
    // The X number is needed because pixels and input shapes are asked of the server, not of Qt.
    const auto window = static_cast<xcb_window_t>(shown->winId());
    EXPECT_FALSE(shown->isVisible());  // it would be black

    const xcb_window_t compositor = make_window({0, 0, 1, 1});
    own_selection(compositor_selection_name, compositor);
    // Announcing a compositor is enough to bring up the window that was held back so far.
    ASSERT_TRUE(soon([shown] { return shown->isExposed(); }));
    rest();  // each exposure shows the whole frame again

    // Only the left half of the square is told to be new.
    overlay->present({empty, width, height}, {}, 255);
    // The first box ends at x 100, in the middle of the square. The second one reaches to 999, far
    // beyond the frame, and has to be cut to it.
    overlay->present({pixels, width, height}, std::array{PixelBox{0, 0, 100, height}, PixelBox{300, 0, 999, 999}}, 255);
    EXPECT_TRUE(soon([window] { return pixel(window, 90, 100) == 0xff112233u; }));
    // This place is coloured in the frame, but lies outside the boxes told as new, so the window
    // still shows the former frame there.
    EXPECT_EQ(pixel(window, 110, 100), 0u);

    xcb_warp_pointer(x_, 0, x_root(), 0, 0, 0, 0, 100, 100);
    rest();  // it is asked for once a frame
    // The pointer is on the square, but without `set_interactive` the overlay lets everything
    // through.
    EXPECT_FALSE(takes_clicks(window, 100, 100));
    overlay->set_interactive(true);
    EXPECT_TRUE(soon([&] { return takes_clicks(window, 100, 100); }));
    // At x 150 the frame is see-through, so clicks there still go to what lies below.
    EXPECT_FALSE(takes_clicks(window, 150, 100));
    overlay->set_interactive(false);
    EXPECT_TRUE(soon([&] { return !takes_clicks(window, 100, 100); }));

    own_selection(compositor_selection_name, 0);
    // Without a compositor it must hide again, just as before the first one came.
    EXPECT_TRUE(soon([shown] { return !shown->isVisible(); }));
    xcb_destroy_window(x_, compositor);
}

// Some compositors do so for films and games.
TEST_F(BareDesktop, HidesWhileTheCompositorLeavesTheScreen) {
    const ShownOverlay overlay;
    const xcb_window_t game = make_window({0, 0, 400, 300});
    set(game, "_NET_WM_BYPASS_COMPOSITOR", {1});
    // The selection keeps its owner, so the compositor still seems to run. That the windows are no
    // longer redirected is the sign that it has left the screen.
    compose_windows(false);
    EXPECT_TRUE(soon([&overlay] { return !overlay.shown->isVisible(); }));
    // Another 400 ms, long enough to show that the overlay doesn't come back while the game is
    // there.
    for (int i = 0; i < 4; ++i) rest();
    EXPECT_FALSE(overlay.shown->isVisible()) << "the game still asks for the screen";
    set(game, "_NET_WM_BYPASS_COMPOSITOR", {0});
    EXPECT_TRUE(soon([&overlay] { return overlay.shown->isVisible(); })) << "it may come back only for our window";
    rest();
    XAsked<xcb_query_tree_reply> tree(x_, xcb_query_tree(x_, x_root()));
    // The children of the root are listed from the bottom to the top, so the last one is in front.
    // The overlay came back below the game.
    EXPECT_EQ(children_in(tree.get()).back(), game) << "it stays in front";
    xcb_destroy_window(x_, game);
}

TEST_F(BareDesktop, SendsOneBoxAroundAllChangesToNewReleasesOfPicom) {
    // The two versions differ in whether several changed places are sent by themselves or as one
    // box around them.
    for (const auto& [picom, one_box] : {std::pair("v9.1", false), std::pair("v12.5", true)}) {
        ShownOverlay overlay(picom);
        overlay.present();
        rest();  // each exposure shows the whole frame again
        std::ranges::fill(overlay.pixels, 0xff112233u);
        // The whole frame has a new colour, but two small squares are told as changed. The box
        // around both runs from 10 to 100.
        overlay.present(std::array{PixelBox{10, 10, 20, 20}, PixelBox{90, 90, 100, 100}});
        EXPECT_TRUE(soon([&] { return pixel(overlay.id(), 95, 95) != 0; }));
        // Between the squares: coloured if one box was sent, and still see-through if the squares
        // went by themselves.
        EXPECT_EQ(pixel(overlay.id(), 50, 50) != 0, one_box) << picom;
        // Outside the common box as well, so nothing may be drawn here in either case.
        EXPECT_EQ(pixel(overlay.id(), 105, 50), 0u) << picom;
    }
}

TEST_F(BareDesktop, WaitsForACompositorThatTellsWhenAFrameIsDrawn) {
    using std::chrono::seconds;
    using std::chrono::steady_clock;
    const ShownOverlay overlay;
    // Imitates the message by which a compositor says that a frame has been drawn.
    const auto tell = [&] {
        xcb_client_message_event_t message{};
        message.response_type = XCB_CLIENT_MESSAGE;
        message.format = 32;
        message.window = overlay.id();
        message.type = x_atom("_NET_WM_FRAME_DRAWN");
        xcb_send_event(x_, 0, overlay.id(), 0, reinterpret_cast<const char*>(&message));
        xcb_flush(x_);
    };
    const auto ready = [&] { return overlay->ready(); };
    overlay.present();
    // No message has come yet, so the overlay must not wait for one.
    EXPECT_TRUE(ready()) << "others say nothing";

    // About a second passes between the frame and its message, which makes the compositor look
    // slow.
    for (int i = 0; i < 10; ++i) rest();
    tell();
    // The first message shows that this compositor does tell, and how late. The overlay pauses
    // because of that, then is ready again by itself.
    EXPECT_TRUE(soon([&] { return !ready(); })) << "a slow one rests";
    EXPECT_TRUE(soon(ready));
    overlay.present();
    // From now on a frame that was sent holds back the next one until its message comes.
    EXPECT_FALSE(ready()) << "the next one has some time, too";
    const auto start = steady_clock::now();
    tell();
    EXPECT_TRUE(soon(ready));
    EXPECT_LT(steady_clock::now() - start, seconds(3));

    overlay.present();
    // No message follows this frame. The wait must end nevertheless, and the next frame must then
    // not be held back.
    EXPECT_TRUE(soon(ready)) << "for ever after a lost answer";
    overlay.present();
    EXPECT_TRUE(ready());
}

// Everything would be black: it tells the X server two seconds later.
TEST_F(BareDesktop, ShowsNothingSeeThroughAsSoonAsKWinStopsComposing) {
    auto kwin = private_bus().join("kwin");
    // The name must be on the bus before the overlay is made, as on a desktop where KWin is
    // already running.
    ASSERT_TRUE(kwin.registerService("org.kde.KWin"));
    const ShownOverlay overlay;
    const auto panel = create_panel_window("panel of the test", [](const PanelInput&) {});
    constexpr int size = 100;
    std::vector<uint32_t> half_shadow(size * size, 0x20000000);
    // The upper 50 rows are opaque black, the lower 50 a faint shadow that would turn solid
    // without a compositor.
    std::fill_n(half_shadow.begin(), size * size / 2, 0xff000000);
    panel->present({half_shadow, size, size});
    panel->show({50, 50, 50 + size, 50 + size});
    // Asks for the height of the window's visible outline, which shrinks when the shadow is cut
    // off. The number is looked up once, when the function is made.
    const auto seen_height = [id = window_called("panel of the test")] {
        XAsked<xcb_shape_query_extents_reply> asked(x_, xcb_shape_query_extents(x_, id));
        return int{asked.get()->bounding_shape_extents_height};
    };
    // Composing is on at the start, so `false` comes first: that way each of the two signals
    // changes something.
    for (const bool composes : {false, true}) {
        auto signal = QDBusMessage::createSignal("/Compositor", "org.kde.kwin.Compositing", "compositingToggled");
        kwin.send(signal << composes);
        EXPECT_TRUE(soon([&] { return overlay.shown->isVisible() == composes; }));
        // Without composing the 50 opaque rows are left; with it all 100 are back.
        EXPECT_TRUE(soon([&] { return seen_height() == (composes ? size : size / 2); }));
    }
    // Takes the name off the bus as well, so that later tests find no KWin.
    QDBusConnection::disconnectFromBus("kwin");
}

TEST_F(BareDesktop, LeavesOutWhatLiesInFront) {
    ShownOverlay overlay;
    std::ranges::fill(overlay.pixels, 0xff112233u);
    overlay.present();
    const auto covers = [&overlay](int16_t x, int16_t y) { return pixel(overlay.id(), x, y) != 0; };
    EXPECT_TRUE(soon([&] { return covers(150, 280) && covers(300, 200); }));
    const PixelBox dock{100, 260, 200, 300};
    const PixelBox panel{250, 100, 350, 280};
    // The dock's box is kept free, the panel's box only as long as the overlay lies behind it. The
    // box that waits for the pointer overlaps the panel from x 250 to 300.
    overlay->leave_free({&dock, 1}, {});
    overlay->lie_behind({&panel, 1});
    overlay->wait_for_pointer_at(std::array{PixelBox{200, 180, 300, 220}});
    overlay.present();
    EXPECT_TRUE(soon([&] { return !covers(150, 280) && !covers(300, 200); }));
    // Outside both boxes the frame must stay as it was.
    EXPECT_TRUE(covers(50, 280));
    // This place lies in the waiting box but not under the panel, so it takes clicks even though
    // the pointer is elsewhere.
    EXPECT_TRUE(takes_clicks(overlay.id(), 210, 200));
    // This one lies in the waiting box too, but the panel is in front and must get the click.
    EXPECT_FALSE(takes_clicks(overlay.id(), 290, 200));
    // With the panel gone its place is drawn again without a new `present`, while the dock's place
    // stays free.
    overlay->lie_behind({});
    EXPECT_TRUE(soon([&] { return covers(300, 200); }));
    EXPECT_FALSE(covers(150, 280));
}

// Some compositors of Wayland announce places and sizes that they don't give.
TEST_F(BareDesktop, KnowsWhereThePanelReallyIs) {
    constexpr int small = 100;
    constexpr int large = 200;
    // Big enough for the larger panel; the smaller one uses the first 100 * 100 pixels of it.
    const std::vector<uint32_t> pixels(large * large, 0xff000000);
    const auto panel = create_panel_window("panel of the test", [](const PanelInput&) {});
    panel->present({pixels, small, small});
    panel->show({50, 60, 50 + small, 60 + small});
    const QWindowList windows = QGuiApplication::topLevelWindows();
    const auto shown = std::ranges::find(windows, "panel of the test", &QWindow::title);
    ASSERT_TRUE(shown != windows.end() && soon([&] { return (*shown)->isExposed(); }));
    const auto id = static_cast<xcb_window_t>((*shown)->winId());
    EXPECT_EQ(panel->covered(), (std::vector{PixelBox{50, 60, 150, 160}}));

    // An event that announces 200 x 200 at 300, 0, though the window itself stays 100 x 100 at 50,
    // 60. `area` follows the event, `covered` must tell what is really on the screen.
    xcb_configure_notify_event_t lie{};
    lie.response_type = XCB_CONFIGURE_NOTIFY;
    lie.event = lie.window = id;
    lie.x = 300;
    lie.width = lie.height = large;
    xcb_send_event(x_, 0, id, XCB_EVENT_MASK_STRUCTURE_NOTIFY, reinterpret_cast<const char*>(&lie));
    xcb_flush(x_);
    ASSERT_TRUE(soon([&] { return panel->area() == PixelBox{300, 0, 300 + large, large}; }));
    EXPECT_EQ(panel->covered(), (std::vector{PixelBox{50, 60, 150, 160}}));

    panel->present({pixels, large, large});
    // The panel believes that it has this size already. The real window must be given it all the
    // same, so the server is asked.
    EXPECT_TRUE(soon([&] { return AskedPlace(id).box().x1 - AskedPlace(id).box().x0 == large; }));
}

// Whoever waits for an answer at log-out may wait for one that never comes.
TEST_F(BareDesktop, AsksNothingWhenOthersMoveTheirWindows) {
    const xcb_window_t window = make_window({0, 0, 100, 100});
    select_root_events(XCB_EVENT_MASK_SUBSTRUCTURE_NOTIFY);
    bool moved = false;
    const XEventWatch moves([&](const xcb_generic_event_t& event) {
        moved |= event_type(event) == XCB_CONFIGURE_NOTIFY;
        return false;
    });
    // Lets everything through that the new window itself gives rise to, so that those requests
    // aren't counted.
    rest();
    // The connection numbers its requests one after the other, so an empty one shows how far the
    // count has come.
    const auto next_request = [] { return xcb_no_operation(x_events()).sequence; };
    const unsigned first = next_request();
    constexpr uint32_t x = 200;
    xcb_configure_window(x_, window, XCB_CONFIG_WINDOW_X, &x);
    xcb_flush(x_);
    ASSERT_TRUE(soon([&] { return moved; }));
    // The second empty request is the next number after the first: nothing was sent on this
    // connection while the move was dealt with.
    EXPECT_EQ(next_request(), first + 1);
    xcb_destroy_window(x_, window);
}

// The calendar and notifications lie in front of it.
TEST_F(BareDesktop, RaisesThePanelOverTaskbarsAlone) {
    const ShownOverlay overlay;
    const auto panel = create_panel_window("panel of the test", [](const PanelInput&) {});
    panel->show({50, 50, 150, 150});
    const xcb_window_t id = window_called("panel of the test");
    int asked = 0;
    select_root_events(XCB_EVENT_MASK_SUBSTRUCTURE_NOTIFY);  // brings what the window manager is asked for, too
    const XEventWatch requests([&](const xcb_generic_event_t& event) {
        const auto& request = reinterpret_cast<const xcb_configure_request_event_t&>(event);
        // Counts the wishes of the panel's window alone, as the test moves other windows too.
        if (event_type(event) == XCB_CONFIGURE_REQUEST && request.window == id) ++asked;
        return false;
    });
    const xcb_window_t program = make_window({0, 0, 400, 300});
    const xcb_window_t opened = make_window({50, 50, 150, 150});
    const auto stack = [](const std::vector<uint32_t>& clients) {
        set(x_root(), "_NET_CLIENT_LIST_STACKING", clients);
        xcb_flush(x_);
        rest();
    };
    // First a list without the new window, then its type, then the list with it on top. The count
    // goes back to 0 just before the last step, so that only the reaction to the new window is
    // seen.
    const auto is_raised_over = [&](const char* type) {
        stack({program, id});
        set(opened, "_NET_WM_WINDOW_TYPE", {x_atom(type)});
        asked = 0;
        stack({program, id, opened});
        return asked > 0;
    };
    EXPECT_FALSE(is_raised_over("_KDE_NET_WM_WINDOW_TYPE_APPLET_POPUP"));
    EXPECT_FALSE(is_raised_over("_NET_WM_WINDOW_TYPE_NOTIFICATION"));
    // Tried several times, as a single change may be passed over; the two cases above must hold at
    // the first attempt.
    EXPECT_TRUE(soon([&] { return is_raised_over("_NET_WM_WINDOW_TYPE_DOCK"); }));
    stack({});
    for (const xcb_window_t window : {program, opened}) xcb_destroy_window(x_, window);
}

TEST_F(BareDesktop, ComesBackOnTopWhenPushedDown) {
    const ShownOverlay overlay;
    const xcb_window_t client = make_window({50, 50, 150, 150});
    set(x_root(), "_NET_CLIENT_LIST_STACKING", {client});
    // The children come from the bottom to the top, so the later position is the higher one.
    const auto on_top = [&] {
        XAsked<xcb_query_tree_reply> tree(x_, xcb_query_tree(x_, x_root()));
        const auto order = children_in(tree.get());
        return std::ranges::find(order, overlay.id()) > std::ranges::find(order, client);
    };
    const uint32_t below = XCB_STACK_MODE_BELOW;
    // Without a sibling named, this puts the overlay at the very bottom of all windows.
    xcb_configure_window(x_, overlay.id(), XCB_CONFIG_WINDOW_STACK_MODE, &below);
    EXPECT_FALSE(on_top());
    overlay->stay_on_top();
    EXPECT_TRUE(soon(on_top));
    set(x_root(), "_NET_CLIENT_LIST_STACKING", {});
    xcb_destroy_window(x_, client);
}

// GNOME draws its bar, docks and notifications on a window that the X server lists nowhere, just as its screen saver's.
TEST_F(BareDesktop, LeavesClicksToWhatTheShellShowsInFront) {
    if (!x_has(xcb_screensaver_id)) GTEST_SKIP();
    ShownOverlay overlay;
    std::ranges::fill(overlay.pixels, 0xff112233u);
    xcb_warp_pointer(x_, 0, x_root(), 0, 0, 0, 0, 100, 100);
    overlay.present();
    // Asks to be interactive each time anew, so that the overlay looks again at what lies under
    // the pointer.
    const auto takes = [&overlay] {
        overlay->set_interactive(true);
        return takes_clicks(overlay.id(), 100, 100);
    };
    EXPECT_TRUE(soon(takes));
    // The saver's window covers 400 x 300 from the corner and thus the pointer at 100, 100. It
    // plays the shell's window here because the server doesn't list it among the children of the
    // root.
    xcb_screensaver_set_attributes(x_, x_root(), 0, 0, 400, 300, 0, XCB_WINDOW_CLASS_INPUT_OUTPUT, 0, 0, 0, nullptr);
    xcb_force_screen_saver(x_, XCB_SCREEN_SAVER_ACTIVE);
    // The overlay is drawn at that place, but something unlisted is in front, so it must leave the
    // click to it.
    EXPECT_TRUE(soon([&takes] { return !takes(); }));
    xcb_force_screen_saver(x_, XCB_SCREEN_SAVER_RESET);
    EXPECT_TRUE(soon(takes));
    // Gives the screen saver back, or the later tests couldn't set attributes of their own.
    xcb_screensaver_unset_attributes(x_, x_root());
}

TEST_F(BareDesktop, FindsTaskbarsThatTheShellShowsInFront) {
    if (!x_has(xcb_screensaver_id)) GTEST_SKIP();
    const PixelBox screen = monitors().at(0).area;
    const auto width = static_cast<uint16_t>(screen.x1);
    const auto height = static_cast<uint16_t>(screen.y1);
    const xcb_window_t other = make_window({0, 0, 100, 100});  // alone, the screen saver's would be listed
    xcb_screensaver_set_attributes(x_, x_root(), 0, 0, width, height, 0, XCB_WINDOW_CLASS_INPUT_OUTPUT, 0, 0, 0,
                                   nullptr);
    xcb_force_screen_saver(x_, XCB_SCREEN_SAVER_ACTIVE);
    // Asks which child of the root lies at 0, 0. That names the saver's window, though a list of
    // the children would leave it out.
    XAsked<xcb_translate_coordinates_reply> shell(x_, xcb_translate_coordinates(x_, x_root(), x_root(), 0, 0));
    ASSERT_NE(shell.get(), nullptr);

    const PixelBox bar{0, screen.y1 - 40, screen.x1, screen.y1};
    const PixelBox room_of_dock{screen.x1 / 20, screen.y1 - 40, screen.x1 * 19 / 20, screen.y1};
    // Four cases: a bar over the full width and a dock's room from 5 % to 95 % of it, each with
    // and without space kept clear.
    for (const auto& [told, keeps] :
         {std::pair(bar, true), std::pair(bar, false), std::pair(room_of_dock, true), std::pair(room_of_dock, false)}) {
        const xcb_rectangle_t clicks{static_cast<int16_t>(told.x0), static_cast<int16_t>(told.y0),
                                     static_cast<uint16_t>(told.x1 - told.x0), 40};
        // The window covers the screen; its input shape is the one sign of where the shell shows
        // something.
        xcb_shape_rectangles(x_, XCB_SHAPE_SO_SET, XCB_SHAPE_SK_INPUT, XCB_CLIP_ORDERING_UNSORTED, shell.get()->child,
                             0, 0, 1, &clicks);
        set(x_root(), "_NET_WORKAREA", {0, 0, width, height - (keeps ? 40u : 0u)});
        const DesktopEdges edges = desktop_edges();
        EXPECT_TRUE(edges.menus.empty());
        // The narrower room is no taskbar, because it tells where a dock may appear and not where
        // one is.
        ASSERT_EQ(edges.taskbars.size(), told == bar ? 1u : 0u);
        if (told != bar) continue;
        EXPECT_EQ(edges.taskbars[0].clicks, bar);
        // Without a smaller work area the bar still takes clicks but keeps no windows away.
        EXPECT_EQ(edges.taskbars[0].kept, keeps ? bar : PixelBox{});
    }
    set(x_root(), "_NET_WORKAREA", {});
    xcb_force_screen_saver(x_, XCB_SCREEN_SAVER_RESET);
    xcb_screensaver_unset_attributes(x_, x_root());
    xcb_destroy_window(x_, other);
}

// Docks that dodge windows hide from other docks there.
TEST_F(BareDesktop, IsNoDockOnGnome) {
    const xcb_window_t manager = make_window({0, 0, 1, 1});
    for (const auto& [version, type] :
         {std::pair("", "_NET_WM_WINDOW_TYPE_DOCK"), std::pair("48.4", "_NET_WM_WINDOW_TYPE_NOTIFICATION")}) {
        // The window manager must be named before the overlay is made, as its type is read right
        // afterwards.
        name_mutter(manager, version);
        const ShownOverlay overlay;
        XProperty types(overlay.id(), "_NET_WM_WINDOW_TYPE");
        ASSERT_FALSE(types.words().empty());
        EXPECT_EQ(types.words()[0], x_atom(type));
    }
    xcb_delete_property(x_, x_root(), x_atom("_NET_SUPPORTING_WM_CHECK"));
    xcb_destroy_window(x_, manager);
}

// Sway gives a held mouse to whatever takes clicks where it is. GNOME would go on sending clicks here afterwards.
TEST_F(BareDesktop, TakesAllClicksWhileItHoldsTheMouseInWaylandButNotOnGnome) {
    const xcb_window_t manager = make_window({0, 0, 1, 1});
    setenv("WAYLAND_DISPLAY", "wayland-0", 1);
    // One window manager without a version of Mutter, and one with it: the same held mouse must
    // give different input shapes.
    for (const auto& [version, takes_all] : {std::pair("", true), std::pair("48.4", false)}) {
        name_mutter(manager, version);
        ShownOverlay overlay;
        std::ranges::fill(overlay.pixels, 0xff112233u);
        xcb_warp_pointer(x_, 0, x_root(), 0, 0, 0, 0, 100, 100);
        overlay.present();
        const auto takes = [&overlay](int16_t x, int16_t y) { return takes_clicks(overlay.id(), x, y); };
        // The request is repeated until the drawn place under the pointer takes clicks, which the
        // rest of the test builds on.
        EXPECT_TRUE(soon([&] {
            overlay->set_interactive(true);
            return takes(100, 100);
        }));
        for (const bool held : {true, false}) {
            // Presses and lets go of a real button through another program. If that isn't
            // installed, the next check fails after its time.
            QProcess::execute("xdotool", {held ? "mousedown" : "mouseup", "1"});
            EXPECT_TRUE(soon([held] { return (QGuiApplication::mouseButtons() != Qt::NoButton) == held; }));
            // The far corner at 390, 290 takes clicks only while the button is held and only
            // outside GNOME. The place under the pointer must take them in all cases.
            EXPECT_TRUE(soon([&] { return takes(100, 100) && takes(390, 290) == (held && takes_all); })) << version;
        }
    }
    unsetenv("WAYLAND_DISPLAY");
    xcb_delete_property(x_, x_root(), x_atom("_NET_SUPPORTING_WM_CHECK"));
    xcb_destroy_window(x_, manager);
}

// Others show every window at full strength.
TEST_F(BareDesktop, FadesWhatChangesWhereSwayDoesNot) {
    const xcb_window_t manager = make_window({0, 0, 1, 1});
    constexpr std::string_view name = "wlroots wm";
    xcb_change_property(x_, XCB_PROP_MODE_REPLACE, manager, x_atom("_NET_WM_NAME"), x_atom("UTF8_STRING"), 8,
                        static_cast<uint32_t>(name.size()), name.data());
    set(x_root(), "_NET_SUPPORTING_WM_CHECK", {manager});
    setenv("WAYLAND_DISPLAY", "wayland-0", 1);
    // The variable is set just while the overlay is made, so that later tests start without
    // Wayland.
    ShownOverlay overlay;
    unsetenv("WAYLAND_DISPLAY");
    const auto present = [&overlay](uint32_t colour, const PixelBox& changed) {
        std::ranges::fill(overlay.pixels, colour);
        // A strength of 51 of 255 is one fifth, so a full channel of 255 becomes 51, which is
        // 0x33. The overlay must do this itself here.
        overlay->present({overlay.pixels, overlay.width, overlay.height}, std::array{changed}, 51);
    };
    present(0xffff0000, {0, 0, overlay.width, overlay.height});
    present(0xff0000ff, {10, 10, 20, 20});
    EXPECT_TRUE(soon([&overlay] { return pixel(overlay.id(), 15, 15) == 0x33000033; }));
    // Outside the changed square the first colour stays, faded once. Fading the whole window again
    // with each frame would make it weaker.
    EXPECT_EQ(pixel(overlay.id(), 50, 50), 0x33330000u);
    xcb_delete_property(x_, x_root(), x_atom("_NET_SUPPORTING_WM_CHECK"));
    xcb_destroy_window(x_, manager);
}

// KWin keeps places at the screen's scale. When that alone changes, it would go on with the old size.
TEST_F(BareDesktop, TellsItsPlaceOnceMoreInWayland) {
    setenv("WAYLAND_DISPLAY", "wayland-0", 1);
    const ShownOverlay overlay;
    bool told = false;
    const XEventWatch places([&](const xcb_generic_event_t& event) {
        const auto& place = reinterpret_cast<const xcb_configure_notify_event_t&>(event);
        // Looks for the size as well, so that an event about another window or another size
        // doesn't count.
        const bool is_ours = event_type(event) == XCB_CONFIGURE_NOTIFY && place.window == overlay.id();
        told |= is_ours && place.width == ShownOverlay::width && place.height == ShownOverlay::height;
        return false;
    });
    rest();
    // Events from showing the overlay have passed by now and are forgotten. What comes next can
    // only be the answer to `place`, which names the same place as before.
    told = false;
    overlay->place({0, 0, ShownOverlay::width, ShownOverlay::height});
    EXPECT_TRUE(soon([&told] { return told; }));
    unsetenv("WAYLAND_DISPLAY");
}

// KWin takes the title bar, which it has given it by mistake, only off a window that comes anew.
TEST_F(BareDesktop, IsShownAnewInWaylandWhenKWinsSettingsChange) {
    setenv("WAYLAND_DISPLAY", "wayland-0", 1);
    const ShownOverlay overlay;
    unsetenv("WAYLAND_DISPLAY");
    std::vector<int> seen;
    const XEventWatch window([&](const xcb_generic_event_t& event) {
        const int type = event_type(event);
        // Both kinds of event have the window that hears them at the same position, so one type
        // serves for reading either.
        const auto& change = reinterpret_cast<const xcb_map_notify_event_t&>(event);
        if ((type == XCB_UNMAP_NOTIFY || type == XCB_MAP_NOTIFY) && change.event == overlay.id()) seen.push_back(type);
        return false;
    });
    QDBusConnection kwin = private_bus().join("kwin");
    kwin.send(QDBusMessage::createSignal("/KWin", "org.kde.KWin", "reloadConfig"));
    // Exactly one disappearance followed by one return; a further pair would be seen as flicker
    // and fails the test.
    EXPECT_TRUE(soon([&seen] { return seen == std::vector{XCB_UNMAP_NOTIFY, XCB_MAP_NOTIFY}; }));
    QDBusConnection::disconnectFromBus("kwin");
}

// Its icon would be there twice for a moment.
TEST_F(BareDesktop, StaysInItsTrayWhileGnomeRenewsTheOneForOldPrograms) {
    int back = 0;
    const auto tray = create_tray(
        {}, 0, "", [] { return std::vector<TrayItem>{}; },
        [&back](TrayEvent event, int) { back += event == TrayEvent::TrayBack ? 1 : 0; });
    // Sends what a new tray for old programs announces to all when it takes over its selection.
    const auto renew = [] {
        xcb_client_message_event_t message{};
        message.response_type = XCB_CLIENT_MESSAGE;
        message.format = 32;
        message.window = x_root();
        message.type = x_atom("MANAGER");
        message.data.data32[1] = x_atom("_NET_SYSTEM_TRAY_S0");
        xcb_send_event(x_, 0, x_root(), XCB_EVENT_MASK_STRUCTURE_NOTIFY, reinterpret_cast<const char*>(&message));
        xcb_flush(x_);
    };
    renew();
    // Without the service on the bus the old tray is the one in use, so its return counts.
    EXPECT_TRUE(soon([&back] { return back == 1; }));
    QDBusConnection taskbar = private_bus().join("taskbar");
    ASSERT_TRUE(taskbar.registerService("org.kde.StatusNotifierWatcher"));
    // The service for newer icons has come, and the icon has to move there.
    EXPECT_TRUE(soon([&back] { return back == 2; }));
    renew();
    rest();
    // The old tray announces itself again, but the icon lives in the other one now, so the number
    // must stay at 2.
    EXPECT_EQ(back, 2);
    QDBusConnection::disconnectFromBus("taskbar");
}

// Qt would wait for its answer for 25 s, and the snow with it.
TEST_F(BareDesktop, MakesNoIconWhileTheTraysServiceHangs) {
    const xcb_window_t old_tray = make_window({0, 0, 1, 1});
    own_selection("_NET_SYSTEM_TRAY_S0", old_tray);
    QObject service;  // would answer on this thread, which waits
    QDBusConnection taskbar = private_bus().join("taskbar");
    ASSERT_TRUE(taskbar.registerObject("/StatusNotifierWatcher", &service));
    ASSERT_TRUE(taskbar.registerService("org.kde.StatusNotifierWatcher"));
    const auto tray = create_tray(
        {}, 0, "", [] { return std::vector<TrayItem>{}; }, [](TrayEvent, int) {});
    // The service has a name but can't answer before this call returns. It has to come back with a
    // refusal at once, even though the old tray would be there.
    EXPECT_FALSE(tray->add());
    QDBusConnection::disconnectFromBus("taskbar");
    own_selection("_NET_SYSTEM_TRAY_S0", 0);
    xcb_destroy_window(x_, old_tray);
}

// What comes to GNOME in Wayland before its shell is ready for X11 programs stays hidden.
TEST_F(BareDesktop, WaitsForTheShellOfGnome) {
    const xcb_window_t owner = make_window({0, 0, 1, 1});
    own_selection(compositor_selection_name, owner);
    QDBusConnection bus = private_bus().join("gnome");
    QObject shell;  // answers on this thread, as soon as that comes to it
    ASSERT_TRUE(bus.registerObject("/org/gnome/Shell", &shell) && bus.registerService("org.gnome.Shell"));
    setenv("WAYLAND_DISPLAY", "wayland-0", 1);
    bool told = false;
    // The variables are read while this object is made, so Wayland needs to be set only around
    // this line.
    const Compositor compositor([&told] { told = true; });
    unsetenv("WAYLAND_DISPLAY");
    // The selection has an owner and a compositor seems to run, but the shell hasn't answered yet.
    EXPECT_FALSE(compositor.composes());
    // Both are needed: the new state, and the call that tells of it, as nobody would ask again
    // otherwise.
    EXPECT_TRUE(soon([&] { return told && compositor.composes(); }));
    QDBusConnection::disconnectFromBus("gnome");
    own_selection(compositor_selection_name, 0);
    xcb_destroy_window(x_, owner);
}

// Plays the desktop that is asked for its overviews. It answers 300 ms late with what was true
// when the question came, so an answer can be out of date on arrival.
class Cinnamon : public QDBusVirtualObject {
public:
    bool expo = false;

    QString introspect(const QString&) const override { return {}; }
    bool handleMessage(const QDBusMessage& question, const QDBusConnection& bus) override {
        const auto answer = question.createReply(QVariantMap{{"OverviewActive", false}, {"ExpoActive", expo}});
        QTimer::singleShot(300, [bus, answer] { bus.send(answer); });  // it is busy opening them
        return true;
    }
};

// They lie below, without the windows that snow lies on.
TEST_F(BareDesktop, HidesWhileCinnamonShowsAnOverview) {
    const xcb_window_t owner = make_window({0, 0, 1, 1});
    own_selection(compositor_selection_name, owner);
    QDBusConnection bus = private_bus().join("cinnamon");
    Cinnamon cinnamon;
    ASSERT_TRUE(bus.registerVirtualObject("/org/Cinnamon", &cinnamon) && bus.registerService("org.Cinnamon"));
    // The object looks at this variable once, while it is made, and searches it for "Cinnamon".
    setenv("XDG_CURRENT_DESKTOP", "X-Cinnamon", 1);
    Compositor compositor([] {});
    unsetenv("XDG_CURRENT_DESKTOP");
    cinnamon.expo = true;
    // Called a single time, as if one frame had seen the pointer go to the desktop. Everything
    // that follows must come from the object's own questions.
    compositor.look_for_overview(true);
    EXPECT_TRUE(soon([&compositor] { return !compositor.composes(); }));
    cinnamon.expo = false;
    EXPECT_TRUE(soon([&compositor] { return compositor.composes(); })) << "no frame asks again";
    QDBusConnection::disconnectFromBus("cinnamon");
    own_selection(compositor_selection_name, 0);
    xcb_destroy_window(x_, owner);
}

// GNOME knows from 45 on whose they are.
TEST_F(BareDesktop, HidesWhereItWouldTakeTheClicksOfOthers) {
    const xcb_window_t manager = make_window({0, 0, 1, 1});
    const xcb_window_t program = make_window({500, 0, 900, 900});
    // The compositor's own, below all others.
    const xcb_window_t guard = xcb_generate_id(x_);
    // With this set, window managers leave the window alone; it takes input but can't be seen.
    const uint32_t unmanaged = 1;
    xcb_create_window(x_, 0, guard, x_root(), 0, 0, 1920, 1080, 0, XCB_WINDOW_CLASS_INPUT_ONLY, XCB_COPY_FROM_PARENT,
                      XCB_CW_OVERRIDE_REDIRECT, &unmanaged);
    const uint32_t lowest = XCB_STACK_MODE_BELOW;
    xcb_configure_window(x_, guard, XCB_CONFIG_WINDOW_STACK_MODE, &lowest);
    xcb_map_window(x_, guard);
    // The same walk under the two releases between which the behaviour changes: up to 44 the
    // overlay must hide, from 45 on it may stay.
    for (const auto& [gnome, stays] : {std::pair("44.9", false), std::pair("45.1", true)}) {
        name_mutter(manager, gnome);
        setenv("WAYLAND_DISPLAY", "wayland-0", 1);
        const ShownOverlay overlay;
        unsetenv("WAYLAND_DISPLAY");
        // Ten frames with the pointer a little lower each time, since one look at one place isn't
        // enough to decide.
        const auto walk = [&](int16_t x) {
            for (int16_t y = 100; y < 110; ++y) {
                xcb_warp_pointer(x_, 0, x_root(), 0, 0, 0, 0, x, y);
                std::this_thread::sleep_for(std::chrono::milliseconds(12));  // a frame
                overlay.present();
            }
        };
        // The program begins at x 500, so the pointer is over a window that really takes the
        // clicks.
        walk(600);
        EXPECT_TRUE(overlay.shown->isVisible());
        walk(100);  // only the overlay is there, which takes nothing
        EXPECT_EQ(overlay.shown->isVisible(), stays) << gnome;
    }
    xcb_delete_property(x_, x_root(), x_atom("_NET_SUPPORTING_WM_CHECK"));
    for (const xcb_window_t window : {guard, program, manager}) xcb_destroy_window(x_, window);
}

TEST_F(BareDesktop, KnowsWindowsOfWaylandFromTheCompositorAlone) {
    // Opens both connections under their names; further down they are fetched by those names.
    for (const char* name : {"stranger", "compositor"}) private_bus().join(name);
    ASSERT_TRUE(QDBusConnection("compositor").registerService("org.gnome.Shell"));
    setenv("WAYLAND_DISPLAY", "wayland-0", 1);
    int changes = 0;
    hear_compositor([&changes] { ++changes; });
    // Sends one window, number 7, as the active one. The receiver is in this same process, so the
    // call must not block: the events that `soon` lets in are what deliver and answer it. An error
    // in the answer means that the speaker was refused.
    const auto tell = [&](const char* speaker) {
        auto message = QDBusMessage::createMethodCall("quillaby.Windows", "/", "quillaby.Windows", "Tell");
        message << R"({"width": 100, "windows": [{"id": 7, "box": [0, 0, 50, 50], "active": true}]})";
        const QDBusPendingCall call = QDBusConnection(speaker).asyncCall(message);
        EXPECT_TRUE(soon([&call] { return call.isFinished(); }));
        return !call.isError();
    };

    const xcb_window_t front = make_window({100, 100, 400, 300});
    const xcb_window_t behind = make_window({200, 150, 600, 500});
    set(x_root(), "_NET_CLIENT_LIST_STACKING", {behind, front});
    set(x_root(), "_NET_ACTIVE_WINDOW", {front});
    // Asks for the list and for the active window, as the two are found on separate ways and must
    // agree.
    const auto sees_only = [](WindowHandle window) {
        const auto windows = desktop_windows();
        return windows.size() == 1 && windows[0].handle == window && foreground_window() == window;
    };
    // The connection doesn't own the shell's name on the bus, so its windows must not be believed.
    EXPECT_FALSE(tell("stranger"));
    EXPECT_TRUE(sees_only(front));  // nobody says what covers the other one
    EXPECT_TRUE(tell("compositor"));
    // One change: the refused message must not have called back.
    EXPECT_EQ(changes, 1);
    // The two X11 windows are still there and listed, but what the compositor tells replaces them.
    EXPECT_TRUE(sees_only(7));
    QDBusConnection::disconnectFromBus("compositor");
    // When the speaker leaves the bus its list must go too, or old windows would stay for ever.
    EXPECT_TRUE(soon([&] { return sees_only(front); }));

    set(x_root(), "_NET_CLIENT_LIST_STACKING", {});
    set(x_root(), "_NET_ACTIVE_WINDOW", {0});
    for (const xcb_window_t window : {front, behind}) xcb_destroy_window(x_, window);
    unsetenv("WAYLAND_DISPLAY");
}

TEST_F(BareDesktop, RefusesShortcutsThatOthersHold) {
    constexpr uint32_t ctrl_alt = 3;
    // Even if they hold it for one state of the locks only.
    const uint16_t modifiers = XCB_MOD_MASK_CONTROL | XCB_MOD_MASK_1 | XCB_MOD_MASK_LOCK;
    // Taken with Caps Lock on and no other state. The shortcut has to work in any state of the
    // locks, so this one conflict is enough to refuse it.
    ASSERT_TRUE(grab_key(33, modifiers));
    EXPECT_FALSE(register_hotkey(3, ctrl_alt, 'p', [](int) {}));
    release_keys();
    EXPECT_TRUE(register_hotkey(3, ctrl_alt, 'p', [](int) {}));
    // The same keys under another number are refused as well, as long as the first number holds
    // them.
    EXPECT_FALSE(register_hotkey(4, ctrl_alt, 'p', [](int) {}));
    unregister_hotkey(3);
    // After `unregister_hotkey` the keys must be free for another number.
    EXPECT_TRUE(register_hotkey(4, ctrl_alt, 'p', [](int) {}));
    unregister_hotkey(4);
}

TEST_F(BareDesktop, FindsTheKeysOfShortcutsOnAnyKeyboard) {
    constexpr xcb_keycode_t p = 33;
    // Gives the key one sign and no others, as if another keyboard layout were in use.
    const auto write_on_p = [](xcb_keysym_t sign) { xcb_change_keyboard_mapping(x_, 1, p, 1, &sign); };
    constexpr xcb_keysym_t cyrillic_ze = 0x6da;
    write_on_p(cyrillic_ze);
    // Pairs of a sign and the key where it must be found. The first one is no longer written on
    // its key, so it has to be found by its place.
    const std::pair<xcb_keysym_t, xcb_keycode_t> keys[] = {{'p', p},  {'0', 19},    {' ', 65},     {';', 47},
                                                           {']', 35}, {0xffbe, 67}, {0xffca, 191}, {0xff50, 110}};
    for (const auto& [keysym, place] : keys) {
        EXPECT_EQ(hotkey_keysym(place), keysym);
        EXPECT_TRUE(register_hotkey(3, KeyModifier::Ctrl, keysym, [](int) {}));
        // Another connection fails to get the key, which shows that the shortcut was put on
        // exactly this one.
        EXPECT_FALSE(grab_key(place, XCB_MOD_MASK_CONTROL)) << keysym;
        unregister_hotkey(3);
        // If the grab above did succeed, it would block the pairs that follow.
        release_keys();
    }
    constexpr xcb_keysym_t escape = 0xff1b;
    // A key that no pair above uses is still named by its sign.
    EXPECT_EQ(hotkey_keysym(9), escape);
    // The mapping belongs to the whole server, so it is put back for the tests that come later.
    write_on_p('p');
}

TEST_F(BareDesktop, LetsOneCopyRunAndHearTheOthers) {
    std::vector<CopyRequest> heard;
    // Nobody has claimed the program yet, so there is no one to ask.
    EXPECT_FALSE(ask_running_copy(CopyRequest::OpenPanel));
    EXPECT_TRUE(claim_program([&heard](CopyRequest request) { heard.push_back(request); }));
    // The claim holds even against the same process.
    EXPECT_FALSE(claim_program([](CopyRequest) {}));
    EXPECT_TRUE(ask_running_copy(CopyRequest::OpenPanel));
    EXPECT_TRUE(ask_running_copy(CopyRequest::Quit));
    // The requests are handed over through the event loop, both and in the order in which they
    // were made.
    EXPECT_TRUE(soon([&heard] { return heard.size() == 2; }));
    EXPECT_EQ(heard, (std::vector{CopyRequest::OpenPanel, CopyRequest::Quit}));

    stop_listening();
    // Requests find nobody any more, but the claim itself stays until the process ends, so no
    // second copy starts while this one saves.
    EXPECT_FALSE(ask_running_copy(CopyRequest::OpenPanel));
    EXPECT_FALSE(claim_program([](CopyRequest) {})) << "it still writes";
    // If it took this process for another copy, the test run would end here.
    end_running_copy();  // that would be this process
}

// New threads find an X server of their own, which soon ends.
class LostDesktop : public testing::Test {
protected:
    void SetUp() override {
        // The server chooses a free number itself and writes it to its output when it is ready, so
        // waiting for that line is enough. `-noreset` keeps it from starting over when its last
        // client leaves.
        server_.start("Xvfb", {"-displayfd", "1", "-screen", "0", "64x64x24", "-nolisten", "tcp", "-noreset"});
        ASSERT_TRUE(server_.waitForReadyRead());
        process_ = static_cast<pid_t>(server_.processId());
        // The number is written without a colon. A connection that is already open isn't touched
        // by the new value; one opened from now on goes to this server.
        qputenv("DISPLAY", ":" + server_.readLine().trimmed());
    }
    void TearDown() override {
        // Later tests must find the former server again.
        qputenv("DISPLAY", before_);
        server_.kill();
        server_.waitForFinished();
    }

    pid_t process_ = 0;

private:
    QProcess server_;
    // Read when the fixture is made, which is before `SetUp` overwrites it.
    QByteArray before_ = qgetenv("DISPLAY");
};

// At log-out the render thread and the main one may both wait for an answer.
TEST_F(LostDesktop, LeavesNoThreadWaiting) {
    // Whoever asks first waits last.
    constexpr std::chrono::milliseconds a_moment(300);
    // Static because the threads are detached: if they hang, they outlive the test and would still
    // use these. Three meet at `connected`, the two threads and the main one.
    static std::latch connected(3), stopped(1), asked(1), ended(2);
    std::thread([=] {
        // Any question opens the thread's connection, which must happen while the server still
        // answers.
        x_atom("WM_NAME");
        connected.arrive_and_wait();
        stopped.wait();
        // Sent while the server is stopped: the question is under way, but its answer is fetched
        // only after the pause below.
        XProperty name(x_root(), "WM_NAME");
        asked.count_down();
        std::this_thread::sleep_for(a_moment);
        // By now the other thread has begun to wait, though it asked later: the order of asking
        // and of waiting is reversed.
        name.text();
        ended.count_down();
    }).detach();
    std::thread([] {
        x_atom("WM_NAME");
        connected.arrive_and_wait();
        asked.wait();
        XProperty(x_root(), "WM_NAME").text();
        ended.count_down();
    }).detach();
    connected.arrive_and_wait();
    // A stopped server keeps its connections open and says nothing, so a question can be sent but
    // not answered.
    kill(process_, SIGSTOP);
    stopped.count_down();
    asked.wait();
    // 600 ms, twice the first thread's pause, so both are waiting when the server ends.
    std::this_thread::sleep_for(2 * a_moment);
    kill(process_, SIGKILL);
    const auto deadline = std::chrono::steady_clock::now() + std::chrono::seconds(30);
    while (!ended.try_wait() && std::chrono::steady_clock::now() < deadline) std::this_thread::sleep_for(a_moment);
    // Joining would hang together with the threads; the latch makes that a failed test.
    EXPECT_TRUE(ended.try_wait());
}

// What the user lets go then is saved where it was.
TEST_F(LostDesktop, LeavesThePointerWhereItWas) {
    // A thread of its own, as the connection of the main one leads to another server.
    std::thread([this] {
        xcb_connection_t* x = x_queries();
        xcb_warp_pointer(x, 0, x_root(), 0, 0, 0, 0, 40, 30);
        // Drops what is known of the pointer, so that the next look asks the server.
        forget_pointer_state();
        EXPECT_EQ(pointer_state().x, 40);
        kill(process_, SIGKILL);
        // Takes events until there are none because the connection has failed. From then on the
        // program is sure to ask a server that is gone.
        while (XReply<xcb_generic_event_t>(xcb_wait_for_event(x))) {
        }
        forget_pointer_state();
        // Nothing can be learned any more, so the last known place must stay and not turn into 0,
        // 0.
        EXPECT_EQ(pointer_state().x, 40);
        EXPECT_EQ(pointer_state().y, 30);
    }).join();
}
