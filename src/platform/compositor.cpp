#include "platform/compositor.h"

#include "platform/asked_window.h"
#include "platform/pointer.h"
#include "platform/told_switch.h"

#include <xcb/composite.h>
#include <xcb/xfixes.h>
#include <QDBusMessage>
#include <QDBusPendingCallWatcher>
#include <QDBusPendingReply>
#include <QVariantMap>
#include <algorithm>
#include <iterator>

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

// Whether a film or a game wants the screen for itself. Otherwise any window in front brings the compositor back.
bool screen_is_wanted() {
    XAsked<xcb_query_tree_reply> top(x_queries(), xcb_query_tree(x_queries(), x_root()));
    std::vector<xcb_window_t> windows = stacked_clients();
    std::ranges::copy(children_in(top.get()), std::back_inserter(windows));
    std::vector<XProperty> wishes;
    for (const xcb_window_t window : windows) wishes.emplace_back(window, "_NET_WM_BYPASS_COMPOSITOR");
    return std::ranges::any_of(wishes, [](XProperty& wish) { return word(wish.words(), 0) == 1; });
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
    asked_cinnamon_.setSingleShot(true);
    asked_cinnamon_.callOnTimeout([this] {
        if (overview_) ask_cinnamon();
    });
    if (!pointer_hides()) watch_screen();
    if (pointer_hides() && QDBusConnection::sessionBus().isConnected()) await_gnome_shell();
}

// For a film or a game some compositors leave the screen to the X server without a word. One can only see that a window
// of theirs goes, and that others have no picture of their own any more.
void Compositor::watch_screen() {
    xcb_connection_t* x = x_queries();
    if (x == nullptr || !x_has(xcb_composite_id)) return;
    probe_ = xcb_generate_id(x);
    const uint32_t unmanaged = 1;
    xcb_create_window(x, XCB_COPY_FROM_PARENT, probe_, x_root(), -100, -100, 1, 1, 0, XCB_WINDOW_CLASS_INPUT_OUTPUT,
                      XCB_COPY_FROM_PARENT, XCB_CW_OVERRIDE_REDIRECT, &unmanaged);
    xcb_map_window(x, probe_);
    look_again_.setSingleShot(true);
    look_again_.callOnTimeout([this] { look_at_screen(screen_is_wanted()); });
    select_root_events(XCB_EVENT_MASK_SUBSTRUCTURE_NOTIFY);
    unmapped_ = std::make_unique<XEventWatch>([this](const xcb_generic_event_t& event) {
        if (event_type(event) == XCB_UNMAP_NOTIFY) look_at_screen(true);
        return false;
    });
    look_at_screen(true);
}

// On an empty desktop it may come back only for our window, which then has to be shown first.
void Compositor::look_at_screen(bool wait_for_it) {
    constexpr int again_ms = 250;  // nobody tells when it goes on
    xcb_connection_t* x = x_queries();
    const xcb_pixmap_t picture = xcb_generate_id(x);
    const XReply<xcb_generic_error_t> error(
        xcb_request_check(x, xcb_composite_name_window_pixmap_checked(x, probe_, picture)));
    if (!error) xcb_free_pixmap(x, picture);
    const bool left = error && wait_for_it && compositor_runs();
    if (left) look_again_.start(again_ms);
    if (std::exchange(left_screen_, left) != left) changed_();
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

// Cinnamon lays its overviews of windows and workspaces below our window: snow would hang in the air there. It takes
// the pointer for them, as for its panel and menus, and says what it shows only when asked.
void Compositor::look_for_overview(bool shell_has_pointer) {
    if (cinnamon_ && shell_has_pointer && !asked_cinnamon_.isActive()) ask_cinnamon();
}

void Compositor::ask_cinnamon() {
    constexpr int again_ms = 200;
    asked_cinnamon_.start(again_ms);
    auto question =
        QDBusMessage::createMethodCall("org.Cinnamon", "/org/Cinnamon", "org.freedesktop.DBus.Properties", "GetAll");
    question << "org.Cinnamon";
    question.setAutoStartService(false);
    auto* answer = new QDBusPendingCallWatcher(QDBusConnection::sessionBus().asyncCall(question), &owner_);
    QObject::connect(answer, &QDBusPendingCallWatcher::finished, &owner_, [this, answer] {
        answer->deleteLater();
        const QVariantMap shown = QDBusPendingReply<QVariantMap>(*answer).value();
        const bool overview = shown["OverviewActive"].toBool() || shown["ExpoActive"].toBool();
        // After a late answer no frame may come to ask again.
        if (overview && !asked_cinnamon_.isActive()) asked_cinnamon_.start(again_ms);
        if (std::exchange(overview_, overview) != overview) changed_();
    });
}

bool Compositor::composes() const {
    return !pauses() && compositor_runs();
}

bool Compositor::pauses() const {
    return shell_starts_ || left_screen_ || overview_ || !kwin_->isChecked();
}
