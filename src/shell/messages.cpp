#include "shell/messages.h"

#include "config/file_writer.h"
#include "config/hosts.h"
#include "config/settings_file.h"
#include "platform/helpers.h"
#include "platform/links.h"
#include "shell/activity_guard.h"
#include "shell/app.h"
#include "shell/commands.h"
#include "shell/monitors.h"
#include "shell/window_scan.h"

#include <chrono>
#include <string>
#include <thread>
#include <utility>

namespace {

void store_pointer(App& app, float x, float y) {
    app.pointer_x = x / app.display_scale;
    app.pointer_y = y / app.display_scale;
    const std::lock_guard lock(app.shared->mutex);
    app.shared->pointer_x = app.pointer_x;
    app.shared->pointer_y = app.pointer_y;
}

void end_drag(App& app) {
    if (!std::exchange(app.dragging, false)) return;
    send_event(app, {.kind = InputKind::Release});
}

void send_pointer_event(App& app, InputEvent event) {
    event.x = app.pointer_x;
    event.y = app.pointer_y;
    send_event(app, std::move(event));
}

// Whoever double-clicks by habit means one click; the second would undo the first.
bool ends_double_click(App& app) {
    constexpr std::chrono::milliseconds double_click{500};
    const time_point now = std::chrono::steady_clock::now();
    const auto last = std::exchange(app.last_tray_click, now);
    return last && now - *last < double_click;
}

// The render thread saves before it rests.
void wait_for_rest(App& app) {
    const time_point deadline = std::chrono::steady_clock::now() + std::chrono::seconds(2);
    while (!app.heartbeat->idle && std::chrono::steady_clock::now() < deadline) {
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
    file_writer()->finish(deadline);
}

}  // namespace

void reassert_overlay(App& app) {
    app.overlay->place(
        {app.overlay_x, app.overlay_y, app.overlay_x + app.overlay_width, app.overlay_y + app.overlay_height});
}

void publish_pointer(App& app, const PointerState& pointer) {
    store_pointer(app, static_cast<float>(pointer.x - app.overlay_x), static_cast<float>(pointer.y - app.overlay_y));
}

void on_overlay_event(App& app, const OverlayEvent& event) {
    if (app.bench) return;
    if (event.kind == OverlayEventKind::CanBeSeen) return run_activity_guard(app);
    store_pointer(app, static_cast<float>(event.x), static_cast<float>(event.y));
    switch (event.kind) {
        case OverlayEventKind::CanBeSeen:
        case OverlayEventKind::Move:
            break;
        case OverlayEventKind::LeftDown:
            send_pointer_event(app, {.kind = InputKind::LeftClick, .flag = event.alt});
            break;
        case OverlayEventKind::LeftUp:
        case OverlayEventKind::GrabLost:
            end_drag(app);
            break;
        case OverlayEventKind::RightDown:
            if (app.interactive) send_pointer_event(app, {.kind = InputKind::RightClick});
            break;
        case OverlayEventKind::Wheel:
            if (app.interactive) send_pointer_event(app, {.kind = InputKind::Wheel, .notches = event.notches});
            break;
    }
}

void on_session_event(App& app, SessionEvent event) {
    const auto back_on_screen = [&app](bool& flag, bool value) {
        flag = value;
        reassert_overlay(app);
    };
    switch (event) {
        case SessionEvent::Locked:
            app.locked = true;
            break;
        case SessionEvent::Unlocked:
            back_on_screen(app.locked, false);
            break;
        case SessionEvent::Disconnected:
            app.disconnected = true;
            break;
        case SessionEvent::Connected:
            back_on_screen(app.disconnected, false);
            break;
        case SessionEvent::Suspending:
            app.suspended = true;
            break;
        case SessionEvent::Resumed:
            app.display_on = true;
            back_on_screen(app.suspended, false);
            break;
        case SessionEvent::DisplayOff:
            app.display_on = false;
            break;
        case SessionEvent::DisplayOn:
            back_on_screen(app.display_on, true);
            break;
        case SessionEvent::PowerChanged:
            poll_power(app);
            return;
        case SessionEvent::AnimationsChanged:
            app.settings.system_reduce_motion = read_reduce_motion();
            publish(app);
            app.panel.refresh(app.settings);
            return;
        case SessionEvent::ScreensChanged:
            if (layout_changed(app)) {
                relayout_overlay(app);
            } else {
                scan_windows(app);
                app.panel.refresh(app.settings);
            }
            return;
        case SessionEvent::WindowsChanged:
            scan_windows_soon(app);
            return;
    }
    run_activity_guard(app);
    if (event == SessionEvent::Suspending) wait_for_rest(app);
}

void on_copy_request(App& app, CopyRequest request) {
    if (request == CopyRequest::Quit) {
        quit_event_loop();
    } else if (!app.panel.visible) {
        toggle_panel(app);
    } else if (app.panel.window) {
        app.panel.window->raise();
        app.panel.window->take_focus();
    }
}

void on_tray_event(App& app, TrayEvent event, int id) {
    switch (event) {
        case TrayEvent::Click:
            if (!ends_double_click(app)) toggle_panel(app);
            break;
        case TrayEvent::Item:
            if (const auto command = command_of(id)) run_command(app, *command);
            break;
        case TrayEvent::MessageClick:
            if (std::exchange(app.update_balloon, false)) open_url("https://" + site_host() + "/download.html");
            break;
        case TrayEvent::TrayBack:
            app.panel.has_tray = app.tray->add();
            reassert_overlay(app);
            scan_windows(app);
            break;
    }
}

// A shortcut that the user tries to choose for something else is taken already.
void on_hotkey(App& app, HotkeyId id) {
    if (app.panel.visible && app.panel.shortcut_capture) {
        const bool own = id == HotkeyId::Effects;
        app.panel.shortcut_capture = false;
        app.panel.status = PanelStatus{
            own ? "That is already the on/off shortcut" : "That shortcut already does something in Quillaby", !own,
            std::chrono::steady_clock::now()};
        app.panel.refresh(app.settings);
        return;
    }
    switch (id) {
        case HotkeyId::Panel:
            toggle_panel(app);
            break;
        case HotkeyId::SnowGlobe:
            run_command(app, {CommandKind::SnowGlobe});
            break;
        case HotkeyId::Effects:
            run_command(app, {CommandKind::ToggleEffects});
            break;
        case HotkeyId::Fireworks:
            run_command(app, {CommandKind::Fireworks});
            break;
    }
}

void on_update_result(App& app, UpdateResult result, bool manual) {
    if (result != UpdateResult::NoReply && result != UpdateResult::NoSite) {
        app.settings.last_update_check = unix_now();
        save_settings(app.settings);
    }
    if (result != UpdateResult::Newer && !manual) return;

    std::string version;
    if (result == UpdateResult::Newer) {
        const std::lock_guard lock(latest_version().mutex);
        version = latest_version().value;
    }
    const auto [title, text] = update_check_texts(result, version);
    app.update_balloon = result == UpdateResult::Newer;
    if (app.tray) app.tray->show_message(title, text, app.update_balloon ? "Open download page" : "");
}
