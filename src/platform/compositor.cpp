#include "platform/compositor.h"

#include "platform/pointer.h"
#include "platform/told_switch.h"

#include <xcb/xfixes.h>
#include <QDBusMessage>
#include <QDBusPendingCallWatcher>

namespace {

// Calls back whenever a compositor comes or goes.
std::unique_ptr<XEventWatch> watch_compositor(std::function<void()> changed) {
    xcb_connection_t* x = x_events();
    const auto* fixes = x != nullptr ? xcb_get_extension_data(x, &xcb_xfixes_id) : nullptr;
    if (fixes == nullptr || fixes->present == 0) return nullptr;
    const xcb_atom_t selection = x_atom(compositor_selection_name);
    xcb_xfixes_select_selection_input(x, x_root(), selection,
                                      XCB_XFIXES_SELECTION_EVENT_MASK_SET_SELECTION_OWNER |
                                          XCB_XFIXES_SELECTION_EVENT_MASK_SELECTION_WINDOW_DESTROY |
                                          XCB_XFIXES_SELECTION_EVENT_MASK_SELECTION_CLIENT_CLOSE);
    const int notify = fixes->first_event + XCB_XFIXES_SELECTION_NOTIFY;
    return std::make_unique<XEventWatch>([=](const xcb_generic_event_t& event) {
        if (event_type(event) == notify &&
            reinterpret_cast<const xcb_xfixes_selection_notify_event_t&>(event).selection == selection)
            changed();
        return false;
    });
}

}  // namespace

// KWin tells the X server two seconds after it has stopped, and a second before it goes on.
Compositor::Compositor(std::function<void()> changed)
    : changed_(changed),
      watch_(watch_compositor(changed)),
      kwin_(on_switch(&owner_, QDBusConnection::sessionBus(), "org.kde.KWin", "org.kde.kwin.Compositing",
                      "compositingToggled", [changed](bool) { changed(); })) {
    const QSignalBlocker quiet(kwin_);
    kwin_->setChecked(true);
    if (pointer_hides() && QDBusConnection::sessionBus().isConnected()) await_gnome_shell();
}

// In Wayland sessions GNOME starts its X server for the first X11 program. A window that comes before the shell has
// set that up stays hidden for good; the shell answers only afterwards. Other desktops have none.
void Compositor::await_gnome_shell() {
    shell_starts_ = true;
    auto question =
        QDBusMessage::createMethodCall("org.gnome.Shell", "/org/gnome/Shell", "org.freedesktop.DBus.Properties", "Get");
    question << "org.gnome.Shell"
             << "ShellVersion";
    question.setAutoStartService(false);
    auto* answer = new QDBusPendingCallWatcher(QDBusConnection::sessionBus().asyncCall(question), &owner_);
    QObject::connect(answer, &QDBusPendingCallWatcher::finished, &owner_, [this, answer] {
        answer->deleteLater();
        shell_starts_ = false;
        changed_();
    });
}

bool Compositor::composes() const {
    return !pauses() && compositor_runs();
}

bool Compositor::pauses() const {
    return shell_starts_ || !kwin_->isChecked();
}
