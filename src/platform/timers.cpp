#include "platform/timers.h"

#include "platform/x11.h"

#include <malloc.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>
#include <QApplication>
#include <QSocketNotifier>
#include <QSurfaceFormat>
#include <QTimer>
#include <atomic>
#include <chrono>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <thread>

namespace {

// Thrown out of the event loop when the X server ends.
struct DisplayLost {};

std::atomic<bool> started = false;
bool loop_runs = false;
bool display_lost = false;
bool quit_asked = false;
int signal_pipe[2];
int display_file = -1;  // a connection to the X server

// Tests run without a display.
const char* platform_plugin() {
    const char* wanted = std::getenv("QT_QPA_PLATFORM");
    return wanted != nullptr && std::string_view(wanted) == "offscreen" ? "offscreen" : "xcb";
}

// Holds while the application object is made; programs that we start later find their environment untouched.
class StartEnvironment {
public:
    StartEnvironment() {
        for (auto& [name, value, before] : changes_) {
            if (const char* old = std::getenv(name)) before = old;
            setenv(name, value, 1);
        }
    }
    ~StartEnvironment() {
        for (const auto& [name, value, before] : changes_) {
            if (before)
                setenv(name, before->c_str(), 1);
            else
                unsetenv(name);
        }
    }

private:
    struct Change {
        const char* name;
        const char* value;
        std::optional<std::string> before{};
    };
    // Device pixels everywhere, X11 also under Wayland, and no libraries that would only take memory.
    std::vector<Change> changes_ = {
        {"QT_QPA_PLATFORM", platform_plugin()},
        {"QT_ENABLE_HIGHDPI_SCALING", "0"},
        {"QT_SCALE_FACTOR", "1"},
        {"QT_SCREEN_SCALE_FACTORS", ""},
        {"QT_QPA_PLATFORMTHEME", "generic"},
        {"QT_XCB_GL_INTEGRATION", "none"},
        {"QT_NO_GLIB", "1"},
    };
};

// Qt says so and then calls exit(), unless it is interrupted here; the program still has files to write.
void print_message(QtMsgType type, const QMessageLogContext&, const QString& text) {
    if (display_lost) return;
    if (loop_runs && text.startsWith("The X11 connection broke")) {
        display_lost = true;
        throw DisplayLost();
    }
    if (text.startsWith("Unhandled client message")) return;  // some window managers send more than Qt knows
    if (type != QtDebugMsg && type != QtInfoMsg) std::fprintf(stderr, "%s\n", qPrintable(text));
}

// To read the desktop's new settings, Qt stops the X server for everybody else and lets it go only with its next
// requests: whoever of us waits for an answer before that waits for ever. Up to 6.4 it also crashes when the pointer
// gets another theme after a monitor has gone. Nothing here needs what it reads.
bool brings_new_settings(const xcb_generic_event_t& event) {
    const auto& change = reinterpret_cast<const xcb_property_notify_event_t&>(event);
    return event_type(event) == XCB_PROPERTY_NOTIFY && change.atom == x_atom("_XSETTINGS_SETTINGS");
}

// Qt takes each for a change of the monitors, reads them all again and crashes when the X server ends meanwhile, as it
// may at log-out.
bool moves_a_window(const xcb_generic_event_t& event) {
    const auto& change = reinterpret_cast<const xcb_configure_notify_event_t&>(event);
    return event_type(event) == XCB_CONFIGURE_NOTIFY && change.event == x_root() && change.window != x_root();
}

// The first watch hears an event last: all others know of it by then.
void keep_events_from_qt() {
    static const XEventWatch watch(
        [](const xcb_generic_event_t& event) { return brings_new_settings(event) || moves_a_window(event); });
}

// Whatever waits for an answer when the desktop ends may do so for ever. Until the event loop runs nothing is to be
// saved; later there is time for it.
void end_with_display() {
    static constexpr std::chrono::seconds last_files(45);
    // Connecting reads the environment, which the main thread is about to change.
    std::thread([x = xcb_connect(nullptr, nullptr)] {
        while (XReply<xcb_generic_event_t>(xcb_wait_for_event(x))) {
        }
        if (started) std::this_thread::sleep_for(last_files);
        std::_Exit(EXIT_FAILURE);
    }).detach();
}

void quit_on_signals() {
    if (socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0, signal_pipe) != 0) return;
    auto* notifier = new QSocketNotifier(signal_pipe[1], QSocketNotifier::Read, qApp);
    QObject::connect(notifier, &QSocketNotifier::activated, qApp, [notifier] {
        notifier->setEnabled(false);
        quit_event_loop();
    });
    struct sigaction action {};
    action.sa_handler = [](int) { [[maybe_unused]] const auto written = write(signal_pipe[0], "", 1); };
    action.sa_flags = SA_RESTART;  // a closing terminal sends it to the process and to its group: two must do no harm
    for (const int number : {SIGTERM, SIGINT, SIGHUP}) sigaction(number, &action, nullptr);
    std::signal(SIGPIPE, SIG_IGN);
}

// A large picture takes 25 MB while it is read. Left alone, the C library would keep them for the next one.
void return_large_blocks() {
#ifdef M_MMAP_THRESHOLD
    mallopt(M_MMAP_THRESHOLD, 4 << 20);
    mallopt(M_TRIM_THRESHOLD, 8 << 20);
#endif
}

class MainTimer : public Timer {
public:
    explicit MainTimer(std::function<void()> tick) { timer_.callOnTimeout(std::move(tick)); }

    void start(int ms, bool once) override {
        timer_.setTimerType(ms < 100 ? Qt::PreciseTimer : Qt::CoarseTimer);
        timer_.setSingleShot(once);
        timer_.start(ms);
    }
    void stop() override { timer_.stop(); }

private:
    QTimer timer_;
};

}  // namespace

bool start_platform(int& argc, char** argv) {
    if (platform_plugin() == std::string_view("xcb") && x_queries() == nullptr) {
        const char* display = std::getenv("DISPLAY");
        std::fprintf(stderr, "quillaby: no X server answers at DISPLAY=%s\n", display != nullptr ? display : "");
        return false;
    }
    if (x_queries() != nullptr) {
        display_file = xcb_get_file_descriptor(x_queries());
        end_with_display();
    }
    return_large_blocks();
    {
        const StartEnvironment environment;
        // A desktop's own theme would take 20 MB, and some lose the submenus in the tray after the first choice.
        QApplication::setDesktopSettingsAware(false);
        // Whoever is connected to the session manager is ended with it by exit(), before anything is saved.
        QApplication::setAttribute(Qt::AA_DisableSessionManager);
        // Transparent windows have 8 bits for each colour, whatever the screen has. Otherwise Qt makes them solid.
        QSurfaceFormat format;
        format.setRedBufferSize(8);
        format.setGreenBufferSize(8);
        format.setBlueBufferSize(8);
        QSurfaceFormat::setDefaultFormat(format);
        new QApplication(argc, argv);  // lasts until the process ends
    }
    qInstallMessageHandler(print_message);
    keep_events_from_qt();
    QApplication::setApplicationName("Quillaby");
    QApplication::setQuitOnLastWindowClosed(false);
    QApplication::setDoubleClickInterval(0);  // the second of two quick clicks is a click like any other
    quit_on_signals();
    return true;
}

void run_event_loop() {
    started = true;
    if (quit_asked) return;
    loop_runs = true;
    try {
        QApplication::exec();
    } catch (const DisplayLost&) {
    }
    loop_runs = false;
}

bool display_ended_early() {
    if (started) return false;
    constexpr int longest_end = 5000;  // ms; Qt crashes without the session's bus, too, which may end before the server
    pollfd display{display_file, POLLRDHUP, 0};
    return poll(&display, 1, longest_end) > 0;
}

void quit_event_loop() {
    quit_asked = true;
    QCoreApplication::exit(0);
}

void post_to_main(std::function<void()> task) {
    if (qApp != nullptr) QMetaObject::invokeMethod(qApp, std::move(task), Qt::QueuedConnection);
}

std::unique_ptr<Timer> make_timer(std::function<void()> tick) {
    return std::make_unique<MainTimer>(std::move(tick));
}
