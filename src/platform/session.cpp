/*
 * Gathers what happens to the session, the power supply, the screens and other programs' windows
 * from D-Bus signals, X events and a timer, and hands it to one handler as SessionEvents. Many
 * D-Bus signals serve only as a nudge: the state is then asked for anew, and the answer arrives
 * later in a callback. Facts with two sides remember their last value, so that only a change is
 * told. The saving profile and the GNOME switch are kept outside the watch, where on_battery and
 * read_reduce_motion read them; both stay false until watch_session has run and the answers are
 * in.
 */
#include "platform/session.h"

#include "platform/desktop_settings.h"
#include "platform/power_supply.h"
#include "platform/told_desktop.h"
#include "platform/told_switch.h"
#include "platform/x11.h"

#include <xcb/dpms.h>
#include <xcb/randr.h>
#include <xcb/screensaver.h>

#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusPendingCallWatcher>
#include <QDBusPendingReply>
#include <QDBusUnixFileDescriptor>
#include <QDBusVariant>
#include <QGuiApplication>
#include <QProcess>
#include <QTimer>

namespace {

constexpr const char* properties = "org.freedesktop.DBus.Properties";

// A service of the desktop and what it can be asked about.
struct Service {
    const char* name;
    const char* path;
    const char* interface;
};
constexpr Service login{"org.freedesktop.login1", "/org/freedesktop/login1", "org.freedesktop.login1.Manager"};
// logind takes `auto` for the session of whoever asks, so its id needn't be looked up.
constexpr Service login_session{login.name, "/org/freedesktop/login1/session/auto", "org.freedesktop.login1.Session"};
constexpr Service power{"org.freedesktop.UPower", "/org/freedesktop/UPower", "org.freedesktop.UPower"};
constexpr Service profiles{"net.hadess.PowerProfiles", "/net/hadess/PowerProfiles", "net.hadess.PowerProfiles"};

// Each desktop has its own screen saver, which speaks for the lock as well.
constexpr const char* screen_savers[] = {"org.freedesktop.ScreenSaver", "org.gnome.ScreenSaver",
                                         "org.cinnamon.ScreenSaver", "org.mate.ScreenSaver", "org.xfce.ScreenSaver"};

constexpr const char* old_saver_status = "_SCREENSAVER_STATUS";

bool saves_power = false;
bool gnome_rests = false;  // its switch for animations is off; X11 programs aren't always told

// What has changed isn't told here; whoever hears it asks.
void on_signal(QDBusConnection bus, const char* service, const char* interface, const char* signal,
               const QStringList& about, std::function<void()> heard) {
    // The timer stands in for a slot: start() takes no arguments, so it fits signals of any kind,
    // and `heard` then runs from the event loop. Signals that come before it fires only start it
    // anew and lead to one call.
    auto* relay = new QTimer(qApp);
    relay->setSingleShot(true);
    relay->callOnTimeout(std::move(heard));
    bus.connect(service, {}, interface, signal, about, {}, relay, SLOT(start()));
}

// PropertiesChanged names the interface in its first argument, which is what the filter compares.
// The path stays open, since logind sends from the session's real path and not from `auto`. A
// change of another session may thus cause a needless question, but the answer is still about our
// own.
void on_change(const Service& service, std::function<void()> changed) {
    on_signal(QDBusConnection::systemBus(), service.name, properties, "PropertiesChanged", {service.interface},
              std::move(changed));
}

// Asks without waiting. `answered` runs later from the event loop, and only for a valid reply:
// when a service is missing, refuses or answers with another type, the values stay as they were.
// Answer can't be deduced from a lambda, so callers that pass one must name it.
template <typename Answer>
void ask(const QDBusMessage& question, std::function<void(const Answer&)> answered,
         const QDBusConnection& bus = QDBusConnection::systemBus()) {
    auto* call = new QDBusPendingCallWatcher(bus.asyncCall(question), qApp);
    QObject::connect(call, &QDBusPendingCallWatcher::finished, qApp, [call, answered = std::move(answered)] {
        const QDBusPendingReply<Answer> reply = *call;
        if (reply.isValid()) answered(reply.value());
        // Deleting it right here would destroy the watcher in the middle of its own signal.
        call->deleteLater();
    });
}

void ask_facts(const Service& service, std::function<void(const QVariantMap&)> answered) {
    auto question = QDBusMessage::createMethodCall(service.name, service.path, properties, "GetAll");
    question << service.interface;
    ask(question, std::move(answered));
}

// Its lambdas hold `this` and hang on qApp or on its own timers, so it has to live as long as
// events are handled.
class SessionWatch {
public:
    explicit SessionWatch(std::function<void(SessionEvent)> handler)
        : handler_(std::move(handler)), events_([this](const xcb_generic_event_t& event) { return hear(event); }) {
        watch_login();
        watch_power();
        // The variable is a list with colons: `ubuntu:GNOME` must count as well.
        if (qEnvironmentVariable("XDG_CURRENT_DESKTOP").toUpper().split(':').contains("GNOME")) watch_gnome_switch();
        watch_screens();
        hear_compositor([this] { handler_(SessionEvent::WindowsChanged); });
    }

private:
    // A fact and the two events that tell its changes.
    struct Fact {
        SessionEvent becomes_true;
        SessionEvent becomes_false;
        bool value = false;
    };

    // Facts start as false: a session that is locked at the start is told as Locked, an unlocked
    // one isn't told at all.
    void tell(Fact& fact, bool value) {
        if (std::exchange(fact.value, value) != value) handler_(value ? fact.becomes_true : fact.becomes_false);
    }

    void watch_login() {
        on_switch(qApp, QDBusConnection::systemBus(), login.name, login.interface, "PrepareForSleep",
                  [this](bool sleeps) {
                      // The handler does its work within this call, while the descriptor still
                      // holds the sleep back. Closing it first would let the machine sleep too
                      // early.
                      tell(suspended_, sleeps);
                      awake_ = {};
                      // The old descriptor went with this sleep; the next one needs its own.
                      if (!sleeps) stay_awake();
                  });
        stay_awake();
        const auto read_session = [this] {
            ask_facts(login_session, [this](const QVariantMap& facts) {
                login_locked_ = facts.value("LockedHint").toBool();
                tell_lock();
                // An answer without `Active` counts as active, so it can't report a disconnection.
                tell(away_, !facts.value("Active", true).toBool());
            });
        };
        on_change(login_session, read_session);
        read_session();
        const QDBusConnection bus = QDBusConnection::sessionBus();
        for (const char* saver : screen_savers) {
            QAction* relay = on_switch(qApp, bus, nullptr, saver, "ActiveChanged", [this](bool active) {
                // The count is right only if a saver is heard just when its state changes.
                // Therefore the answer to GetActive goes to the QAction and not to the count: an
                // action set to the state it already has doesn't announce it again.
                active_savers_ += active ? 1 : -1;
                tell_lock();
            });
            // The screen may be locked already. Of the savers only one runs: asking mustn't start the others.
            const QString path = '/' + QString(saver).replace('.', '/');
            // The path follows from the name: org.gnome.ScreenSaver is asked at
            // /org/gnome/ScreenSaver.
            auto question = QDBusMessage::createMethodCall(saver, path, saver, "GetActive");
            question.setAutoStartService(false);
            const auto tell_relay = [relay](bool active) { relay->setChecked(active); };
            ask<bool>(question, tell_relay, bus);
        }
    }

    // The machine waits with its next sleep until this is closed, a few seconds at most.
    void stay_awake() {
        auto request = QDBusMessage::createMethodCall(login.name, login.path, login.interface, "Inhibit");
        request << "sleep"
                << "Quillaby"
                << "Saves what was built"
                << "delay";
        // Kept in a member, since the delay lasts only while the descriptor is open. If the
        // request is refused, the machine sleeps without waiting for the handler.
        ask<QDBusUnixFileDescriptor>(request, [this](const QDBusUnixFileDescriptor& file) { awake_ = file; });
    }

    // Several sources may report the same lock one after the other. The first brings Locked, and
    // Unlocked comes once all of them are clear.
    void tell_lock() { tell(locked_, login_locked_ || active_savers_ > 0 || old_saver_active_); }

    // One screen saver speaks no D-Bus: it writes on the root window whether it blanks or locks the screen.
    void read_old_saver() {
        XProperty status(x_root(), old_saver_status);
        // Without the property there are no words, which counts as not active.
        old_saver_active_ = !status.words().empty() && status.words()[0] != 0;
        tell_lock();
    }

    void watch_power() {
        const auto read_profile = [this] {
            ask_facts(profiles, [this](const QVariantMap& facts) {
                const bool saves = facts.value("ActiveProfile").toString() == "power-saver";
                if (std::exchange(saves_power, saves) != saves) handler_(SessionEvent::PowerChanged);
            });
        };
        // Told without comparing: any property of UPower may have changed, so on_battery can still
        // give the same answer as before.
        on_change(power, [this] { handler_(SessionEvent::PowerChanged); });
        on_change(profiles, read_profile);
        read_profile();
    }

    static void watch_gnome_switch() {
        const auto read_switch = [] {
            auto* question = new QProcess(qApp);
            QObject::connect(question, &QProcess::finished, question, [question] {
                // Sets only the variable. The next poll() sees that read_reduce_motion answers
                // differently and tells it, up to 2 s later. An empty output counts as animations
                // on.
                gnome_rests = question->readAllStandardOutput().startsWith("false");
                question->deleteLater();
            });
            question->start("gsettings", {"get", "org.gnome.desktop.interface", "enable-animations"});
        };
        on_signal(QDBusConnection::sessionBus(), nullptr, "ca.desrt.dconf.Writer", "Notify",
                  {"/org/gnome/desktop/interface/enable-animations"}, read_switch);
        read_switch();
    }

    void watch_screens() {
        constexpr int poll_ms = 2000;
        constexpr int settle_ms = 100;  // one change of the monitors brings many events
        // Taken as known from the start, so that the first poll doesn't tell it as a change.
        no_animations_ = read_reduce_motion();
        poll_.callOnTimeout([this] { poll(); });
        poll_.start(poll_ms);
        screens_.setSingleShot(true);
        screens_.setInterval(settle_ms);
        screens_.callOnTimeout([this] { handler_(SessionEvent::ScreensChanged); });
        if (x_events() == nullptr) return;
        select_root_events(XCB_EVENT_MASK_PROPERTY_CHANGE | XCB_EVENT_MASK_SUBSTRUCTURE_NOTIFY);
        // Comes after the selection of events: in the other order a change between the two would
        // go unheard.
        read_old_saver();
        // The server gives extensions their event numbers at run time. Without RandR the base
        // stays 0, which hear() takes as none.
        if (const auto* randr = xcb_get_extension_data(x_events(), &xcb_randr_id); randr != nullptr && randr->present)
            randr_event_ = randr->first_event;
    }

    // Windows that move, come or go. The three events begin alike.
    static bool is_about_windows(const xcb_generic_event_t& event) {
        const int type = event_type(event);
        if (type != XCB_CONFIGURE_NOTIFY && type != XCB_MAP_NOTIFY && type != XCB_UNMAP_NOTIFY) return false;
        const auto& change = reinterpret_cast<const xcb_map_notify_event_t&>(event);
        // The root reports its direct children here, with itself as `event`. Changes of the root
        // and of our own windows are left out.
        return change.event == x_root() && change.window != x_root() && !is_own_window(change.window);
    }

    bool hear(const xcb_generic_event_t& event) {
        if (is_about_windows(event)) {
            handler_(SessionEvent::WindowsChanged);
            return false;  // others keep account of each window
        }
        const int type = event_type(event);
        // RandR counts its two events from the base. Without the check for 0, errors, which have
        // type 0, would pass for changes of the monitors.
        const bool monitors = randr_event_ != 0 && (type == randr_event_ || type == randr_event_ + XCB_RANDR_NOTIFY);
        const auto& property = reinterpret_cast<const xcb_property_notify_event_t&>(event);
        // The type is compared first: only then do the fields of `property` mean anything.
        const bool of_root = type == XCB_PROPERTY_NOTIFY && property.window == x_root();
        if (of_root && property.atom == x_atom(old_saver_status)) read_old_saver();
        const bool scale = of_root && property.atom == XCB_ATOM_RESOURCE_MANAGER;
        const bool panels = of_root && property.atom == x_atom("_NET_WORKAREA");
        // A running timer isn't started anew, so a long burst can't put the news off. Events at 0,
        // 40 and 90 ms are told once at 100; one at 130 is told at 230.
        if ((monitors || scale || panels) && !screens_.isActive()) screens_.start();
        return false;
    }

    // What nobody announces.
    void poll() {
        tell(dark_, display_dark());
        const bool reduced = read_reduce_motion();
        if (std::exchange(no_animations_, reduced) != reduced) handler_(SessionEvent::AnimationsChanged);
    }

    // Switched off to save power, or blanked.
    static bool display_dark() {
        xcb_connection_t* x = x_queries();
        constexpr uint8_t blanked = 1;
        if (x_has(xcb_screensaver_id)) {
            XAsked<xcb_screensaver_query_info_reply> saver(x, xcb_screensaver_query_info(x, x_root()));
            if (saver.get() != nullptr && saver.get()->state == blanked) return true;
        }
        if (!x_has(xcb_dpms_id)) return false;
        XAsked<xcb_dpms_info_reply> energy(x, xcb_dpms_info(x));
        // `state` is 0 while DPMS is disabled, and the level is then ignored. Standby, suspend and
        // off all count as dark.
        return energy.get() != nullptr && energy.get()->state != 0 &&
               energy.get()->power_level != XCB_DPMS_DPMS_MODE_ON;
    }

    std::function<void(SessionEvent)> handler_;
    Fact suspended_{SessionEvent::Suspending, SessionEvent::Resumed};
    Fact locked_{SessionEvent::Locked, SessionEvent::Unlocked};
    Fact away_{SessionEvent::Disconnected, SessionEvent::Connected};
    Fact dark_{SessionEvent::DisplayOff, SessionEvent::DisplayOn};
    QDBusUnixFileDescriptor awake_;
    bool login_locked_ = false;
    int active_savers_ = 0;
    bool old_saver_active_ = false;
    bool no_animations_ = false;
    int randr_event_ = 0;
    QTimer poll_;
    QTimer screens_;
    // Stands last because hear() uses the members above: they exist before the first event can
    // come.
    XEventWatch events_;
};

}  // namespace

// Needs the application object, which owns the relays and the pending calls. Only the first call
// counts: a later handler is dropped and never called.
void watch_session(std::function<void(SessionEvent)> handler) {
    static SessionWatch* watch = nullptr;
    if (watch == nullptr) watch = new SessionWatch(std::move(handler));
}

bool on_battery() {
    // A saving profile counts on mains too, and spares reading the supplies.
    return saves_power || discharging("/sys/class/power_supply");
}

bool read_reduce_motion() {
    // Either source is enough. The setting tells whether animations are on, so 0 asks for less.
    return gnome_rests || desktop_setting("Gtk/EnableAnimations") == 0;
}
