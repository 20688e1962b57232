#include "platform/compositor.h"

#include "platform/asked_window.h"
#include "platform/pointer.h"
#include "platform/told_switch.h"

#include <xcb/xfixes.h>
#include <QDBusMessage>
#include <QDBusPendingCallWatcher>
#include <QDBusPendingReply>
#include <QVariantMap>
#include <algorithm>
#include <array>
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

// Whether a film or a game asks for the screen. Otherwise any window in front of it brings the compositor back.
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
      watch_(watch_compositor([this] {
          new_ = true;
          changed_();
      })),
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

// For a film or a game some compositors leave the screen to the X server without a word. Only what they compose counts
// as seen in whole even if it isn't: a window that lies half off the screen hears of both. Its other half brings picom
// back, which does nothing for an empty desktop.
void Compositor::watch_screen() {
    xcb_connection_t* x = x_events();
    if (x == nullptr) return;
    const xcb_window_t probe = xcb_generate_id(x);
    const std::array<uint32_t, 2> unmanaged_and_events{1, XCB_EVENT_MASK_VISIBILITY_CHANGE};
    xcb_create_window(x, XCB_COPY_FROM_PARENT, probe, x_root(), -1, 1, 2, 1, 0, XCB_WINDOW_CLASS_INPUT_OUTPUT,
                      XCB_COPY_FROM_PARENT, XCB_CW_OVERRIDE_REDIRECT | XCB_CW_EVENT_MASK, unmanaged_and_events.data());
    const uint32_t below = XCB_STACK_MODE_BELOW;
    xcb_configure_window(x, probe, XCB_CONFIG_WINDOW_STACK_MODE, &below);
    const uint32_t faintest = 0x01010101;  // where nothing covers it
    xcb_change_property(x, XCB_PROP_MODE_REPLACE, probe, x_atom("_NET_WM_WINDOW_OPACITY"), XCB_ATOM_CARDINAL, 32, 1,
                        &faintest);
    left_screen_ = true;
    asked_films_.setSingleShot(true);
    asked_films_.callOnTimeout([this] {
        constexpr int again_ms = 500;  // nobody tells of a film's end when what lies behind it fills the screen, too
        if (!compositor_runs()) return;
        if (screen_is_wanted())
            asked_films_.start(again_ms);
        else
            follow_screen(false);
    });
    seen_in_whole_ = std::make_unique<XEventWatch>([this, probe](const xcb_generic_event_t& event) {
        if (event_type(event) != XCB_VISIBILITY_NOTIFY) return false;
        const auto& news = reinterpret_cast<const xcb_visibility_notify_event_t&>(event);
        if (news.window == probe) follow_screen(news.state != XCB_VISIBILITY_UNOBSCURED);
        return false;
    });
    xcb_map_window(x, probe);
    xcb_flush(x);
}

void Compositor::follow_screen(bool left) {
    constexpr int patience_ms = 250;  // some ask only once they fill the screen
    if (left)
        asked_films_.start(patience_ms);
    else
        asked_films_.stop();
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

bool Compositor::is_new() {
    return std::exchange(new_, false);
}

bool Compositor::composes() const {
    return !pauses() && compositor_runs();
}

bool Compositor::pauses() const {
    return shell_starts_ || overview_ || !kwin_->isChecked() || (left_screen_ && compositor_runs());
}
