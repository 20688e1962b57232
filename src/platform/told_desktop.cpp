/*
 * Keeps the last JSON description of the desktop that a compositor sent over the session bus, and
 * turns it into boxes in X11 pixels when asked. hear_compositor creates the one Listener, which
 * takes the bus name, has KWin load the script and then stores each accepted Tell before it calls
 * back. told_desktop parses the stored text anew at each call, so a changed screen width counts at
 * once. enlarged_monitor stands apart: it works on its arguments alone.
 */
#include "platform/told_desktop.h"

#include "platform/pointer.h"
#include "platform/process.h"

#include <unistd.h>
#include <QCoreApplication>
#include <QDBusConnection>
#include <QDBusConnectionInterface>
#include <QDBusMessage>
#include <QDBusPendingCallWatcher>
#include <QDBusServiceWatcher>
#include <QDBusVirtualObject>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QMap>
#include <algorithm>
#include <array>
#include <cmath>
#include <filesystem>
#include <utility>

namespace {

constexpr const char* our_name = "quillaby.Windows";
constexpr const char* script_name = "quillaby";  // in KWin
constexpr const char* kwin = "org.kde.KWin";
constexpr const char* gnome_shell = "org.gnome.Shell";

int whole(double place) {
    return static_cast<int>(std::lround(place));
}

// Edges that are missing or no numbers count as 0. The clamp comes before the rounding, since
// 1e300 would fit no int. Each edge is rounded by itself, so boxes that touch still do after
// scaling.
PixelBox read_box(const QJsonValue& value, double scale) {
    const auto edge = [edges = value.toArray(), scale](qsizetype index) {
        return whole(std::clamp(edges.at(index).toDouble() * scale, -1e6, 1e6));
    };
    return {edge(0), edge(1), edge(2), edge(3)};
}

std::vector<PixelBox> read_boxes(const QJsonValue& value, double scale) {
    std::vector<PixelBox> boxes;
    for (const QJsonValue& box : value.toArray()) boxes.push_back(read_box(box, scale));
    return boxes;
}

// Whether the area is that of the monitor: only panels and docks are missing.
bool is_work_area(const PixelBox& area, const PixelBox& monitor) {
    const bool inside =
        area.x0 >= monitor.x0 && area.y0 >= monitor.y0 && area.x1 <= monitor.x1 && area.y1 <= monitor.y1;
    // More than three quarters, in each direction: 992 of 1080 will do (3968 > 3240), 540 of 1080
    // won't (2160 < 3240).
    const auto most = [](int part, int all) { return 4 * part > 3 * all; };
    return inside && most(area.x1 - area.x0, monitor.x1 - monitor.x0) &&
           most(area.y1 - area.y0, monitor.y1 - monitor.y0);
}

QDBusMessage to_scripts(const char* method, const QVariantList& arguments = {}) {
    QDBusMessage order = QDBusMessage::createMethodCall(kwin, "/Scripting", "org.kde.kwin.Scripting", method);
    // Where KWin doesn't run, the bus must not start it merely to answer.
    order.setAutoStartService(false);
    order.setArguments(arguments);
    return order;
}

void ask_scripts(const char* method, const QVariantList& arguments, std::function<void()> answered) {
    auto* call =
        new QDBusPendingCallWatcher(QDBusConnection::sessionBus().asyncCall(to_scripts(method, arguments)), qApp);
    QObject::connect(call, &QDBusPendingCallWatcher::finished, qApp, [call, answered = std::move(answered)] {
        // An error ends the chain here: the next step isn't sent. Whatever else the answer says is
        // ignored, so having had nothing to unload doesn't keep the script from being loaded.
        if (!call->isError()) answered();
        call->deleteLater();
    });
}

// One that a crash left behind is replaced: KWin must have unloaded it before it loads another of its name. It starts
// all that don't run yet: the number that it gives to a script may be another one's as well.
void load_kwin_script() {
    const auto start = [] { QDBusConnection::sessionBus().send(to_scripts("start")); };
    const auto load = [start] {
        const auto file = std::filesystem::path(program_path()).parent_path() / "compositors/kwin.js";
        ask_scripts("loadScript", {QString::fromStdString(file.string()), script_name}, start);
    };
    ask_scripts("unloadScript", {script_name}, load);
}

class Listener : public QDBusVirtualObject {
public:
    explicit Listener(std::function<void()> changed) : changed_(std::move(changed)) {
        for (const char* name : {kwin, gnome_shell}) {
            owners_.addWatchedService(name);
            // The unique name of the owner, empty while there is none. The watcher keeps it
            // current from here on.
            compositors_[name] = bus_.interface()->serviceOwner(name);
        }
        connect(&owners_, &QDBusServiceWatcher::serviceOwnerChanged, this,
                [this](const QString& name, const QString& before, const QString& now) {
                    compositors_[name] = now;
                    // What a compositor told ends with it: the empty text makes told_desktop
                    // return nothing until another one speaks.
                    if (!before.isEmpty() && before == speaker_) hear({}, {});
                    // A KWin that has just started doesn't have the script yet.
                    if (name == kwin && !now.isEmpty()) load_kwin_script();
                });
        // The object and the name come before the script, which may speak as soon as it runs.
        bus_.registerVirtualObject("/", this);
        bus_.registerService(our_name);
        load_kwin_script();
    }

    const QString& told() const { return told_; }

protected:
    QString introspect(const QString&) const override { return {}; }

    bool handleMessage(const QDBusMessage& message, const QDBusConnection& bus) override {
        // The sender's unique name is compared, not a well-known one, so it matches what
        // serviceOwner gave.
        if (message.member() != "Tell" || !compositors_.values().contains(message.service())) return false;
        // Without an argument this is an empty text, which counts as nothing told.
        hear(message.service(), message.arguments().value(0).toString());
        bus.send(message.createReply());
        return true;
    }

private:
    void hear(const QString& speaker, const QString& told) {
        speaker_ = speaker;
        told_ = told;
        // Last, so that a callback which asks told_desktop gets the new text.
        changed_();
    }

    std::function<void()> changed_;
    // Must stay above owners_, which is initialized with it.
    QDBusConnection bus_ = QDBusConnection::sessionBus();
    QDBusServiceWatcher owners_{{}, bus_};
    QMap<QString, QString> compositors_;  // who owns their names; known in advance, since anybody can call, and often
    QString speaker_;
    QString told_;
};

// Set once and never deleted; that it is set also marks that listening has begun.
const Listener* listener = nullptr;

}  // namespace

std::optional<ToldDesktop> read_told_desktop(const QString& message, int screen_width) {
    const QJsonObject told = QJsonDocument::fromJson(message.toUtf8()).object();
    const double width = told["width"].toDouble();
    // Text that isn't a JSON object ends here too, as its width reads as 0. This also keeps the
    // division below from a zero.
    if (!(width >= 1)) return std::nullopt;
    const double scale = screen_width / width;

    ToldDesktop desktop;
    desktop.work_areas = read_boxes(told["workAreas"], scale);
    desktop.docks = read_boxes(told["docks"], scale);
    desktop.menus = read_boxes(told["menus"], scale);
    for (const QJsonValue& each : told["windows"].toArray()) {
        const qint64 id = each["id"].toInteger();
        const qint64 process = each["process"].toInteger();
        const PixelBox frame = read_box(each["box"], scale);
        // Entries that aren't objects have the id 0 and are dropped as well. Since this comes
        // before the active window is set, one of ours never becomes it.
        if (id <= 0 || frame.empty() || process == getpid()) continue;
        ToldWindow& known = desktop.windows.emplace_back();
        known.window.handle = static_cast<WindowHandle>(id);
        known.window.frame = frame;
        known.window.visible = true;
        known.window.captioned = true;  // menus, tips and the like aren't told
        known.window.fullscreen = each["fullscreen"].toBool();
        known.process = static_cast<uint32_t>(process);
        known.program = each["program"].toString();
        known.title = each["title"].toString();
        if (each["active"].toBool()) desktop.active = known.window.handle;
    }
    // The message lists the lowest window first. The active one is kept as a handle, not an index,
    // so it survives the turn.
    std::ranges::reverse(desktop.windows);
    return desktop;
}

std::optional<ToldDesktop> told_desktop() {
    if (listener == nullptr || listener->told().isEmpty()) return std::nullopt;
    return read_told_desktop(listener->told(), virtual_screen().x1);
}

PixelBox enlarged_monitor(const PixelBox& known, std::span<const PixelBox> work_areas) {
    // The ratios of the factors 1, 2 and 3 to each other. 1.0 comes first, so that a monitor which
    // already fits its work area stays as it is.
    constexpr std::array factors{1.0, 2.0, 1.0 / 2, 3.0, 1.0 / 3, 3.0 / 2, 2.0 / 3};
    for (const double factor : factors) {
        // Both wrong, only the size, only the place. With an area of {3840, 0, 6400, 1440}, a
        // known {1920, 0, 4480, 1440} fails at factor 1; at 2 the first two boxes are 5120 wide,
        // too much for an area of 2560, and the third matches exactly.
        for (const auto& [place, size] : {std::pair(factor, factor), {1.0, factor}, {factor, 1.0}}) {
            const int x = whole(known.x0 * place);
            const int y = whole(known.y0 * place);
            const PixelBox box{x, y, x + whole((known.x1 - known.x0) * size), y + whole((known.y1 - known.y0) * size)};
            if (std::ranges::any_of(work_areas, [&box](const PixelBox& area) { return is_work_area(area, box); }))
                return box;
        }
    }
    return known;
}

void hear_compositor(std::function<void()> changed) {
    // Further calls do nothing, and their callback is dropped. Without a connection interface() is
    // null, which the Listener's constructor couldn't bear.
    if (listener != nullptr || !pointer_hides() || !QDBusConnection::sessionBus().isConnected()) return;
    listener = new Listener(std::move(changed));
    QObject::connect(qApp, &QCoreApplication::aboutToQuit, [] {
        constexpr int patience_ms = 500;
        // Waits for the answer, as the event loop is ending, but only briefly, lest a stuck KWin
        // hold up the exit.
        QDBusConnection::sessionBus().call(to_scripts("unloadScript", {script_name}), QDBus::Block, patience_ms);
    });
}
