/*
 * Reads the desktop's windows and monitors and passes them on to the world, the overlay and the
 * settings panel. The predicates decide which windows carry snow, belong to the user or lie above
 * everything. scan_windows() does the full round and sets the timer for the next one,
 * scan_windows_soon() brings that forward, and look_at_windows() chooses between a scan and the
 * activity guard alone.
 */
#include "shell/window_scan.h"

#include "platform/pointer.h"
#include "shell/activity_guard.h"
#include "shell/app.h"
#include "shell/messages.h"
#include "shell/monitors.h"

#include <algorithm>
#include <utility>

namespace {

constexpr int smallest_width = 80;  // device px, a window of this size is still too small
constexpr int smallest_height = 40;
constexpr int scan_ms = 250;
constexpr int soon_ms = 16;

bool on_screen(const DesktopWindow& window) {
    return window.visible && !window.minimised && !window.cloaked && !window.shell && !window.click_through;
}

bool seen(const DesktopWindow& window) {
    return on_screen(window) && !window.tool;
}

// A monitor that is excluded for another reason than being switched off.
bool covered(const ScreenRect& screen) {
    return screen.excluded && !screen.switched_off;
}

}  // namespace

// Menus, tips and the like have no caption and give themselves away by one of the three other marks.
bool carries_snow(const DesktopWindow& window) {
    if (!seen(window)) return false;
    if (!window.captioned && (window.owned || window.no_activate || window.topmost)) return false;
    return window.frame.x1 - window.frame.x0 > smallest_width && window.frame.y1 - window.frame.y0 > smallest_height;
}

// Less strict than carries_snow(): size doesn't matter, and without a caption only no_activate
// rules a window out.
bool is_user_window(const DesktopWindow& window) {
    return seen(window) && (window.captioned || !window.no_activate);
}

bool lies_above_all(const DesktopWindow& window) {
    return on_screen(window) && window.topmost && !window.captioned;
}

Rect to_world(const PixelBox& box, int origin_x, int origin_y, float scale) {
    // Moves the origin first and scales afterwards: edge 0 with origin -600 and scale 2 lies at
    // 300.
    const auto place = [scale](int edge, int origin) { return static_cast<float>(edge - origin) / scale; };
    return {place(box.x0, origin_x), place(box.y0, origin_y), place(box.x1, origin_x), place(box.y1, origin_y)};
}

std::vector<WindowRect> snow_windows(std::span<const DesktopWindow> windows, int origin_x, int origin_y, float scale) {
    std::vector<WindowRect> found;
    for (const DesktopWindow& window : windows) {
        if (!carries_snow(window)) continue;
        const auto [x0, y0, x1, y1] = to_world(window.frame, origin_x, origin_y, scale);
        found.push_back({window.handle, x0, y0, x1, y1});
    }
    return found;
}

std::optional<DesktopWindow> front_user_window(std::span<const DesktopWindow> windows, WindowHandle foreground) {
    const auto front = std::ranges::find(windows, foreground, &DesktopWindow::handle);
    // The end is ruled out before the iterator is read. Handle 0 stands for no window.
    if (foreground == 0 || front == windows.end() || !is_user_window(*front)) return std::nullopt;
    return *front;
}

void scan_windows(App& app) {
    // Cleared at the start, so that a change during the scan can ask for another one.
    app.scan_is_near = false;
    publish_pointer(app, pointer_state());
    const Surfaces surfaces = read_surfaces(app);
    if (!desktop_answers()) return;
    if (std::ranges::any_of(surfaces.screens, covered)) {
        // The world must stand still before it sees its monitor covered: it would clear that away.
        run_activity_guard(app);
        if (!effects_run(app.settings)) return;
    }
    bool moved = false;
    {
        const std::lock_guard lock(app.shared->mutex);
        // The generation tells whether publishing changed the windows; the render thread is woken
        // only then, and after the lock is released, so it needn't wait for it.
        const uint64_t before = app.shared->windows_generation;
        publish_surfaces(*app.shared, surfaces);
        moved = app.shared->windows_generation != before;
    }
    if (moved) app.shared->signal_wake_event();
    app.overlay->leave_free(surfaces.in_front, surfaces.others_clicks);
    app.overlay->lie_behind(surfaces.panel);
    app.overlay->stay_on_top();
    app.taskbar_hides = !surfaces.any_taskbar;
    list_monitors_in_panel(app, surfaces.screens);
    if (effects_run(app.settings)) app.scan_timer->start(scan_ms, true);
}

void scan_windows_soon(App& app) {
    // Many calls in a row lead to one early scan: the first sets the mark, and the others return
    // until a scan clears it.
    if (!app.settings.enabled || std::exchange(app.scan_is_near, true)) return;
    app.scan_timer->start(soon_ms, true);
}

void look_at_windows(App& app) {
    if (effects_run(app.settings)) {
        scan_windows(app);
    } else {
        // No scan runs here to clear the mark, and if it stayed set, scan_windows_soon() would do
        // nothing from then on.
        app.scan_is_near = false;
        if (app.settings.enabled) run_activity_guard(app);
    }
}
