#include "shell/monitors.h"

#include "base/num.h"
#include "shell/activity_guard.h"
#include "shell/app.h"
#include "shell/messages.h"
#include "shell/window_scan.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <iterator>
#include <string>
#include <tuple>
#include <utility>

namespace {

int width_of(const PixelBox& box) {
    return box.x1 - box.x0;
}
int height_of(const PixelBox& box) {
    return box.y1 - box.y0;
}
PixelBox area_of(const ScreenRect& screen) {
    return {screen.left, screen.top, screen.right, screen.bottom};
}

// The monitor that holds most of the box, the later one when two hold the same; none when it lies outside.
std::optional<size_t> screen_under(std::span<const ScreenRect> screens, const PixelBox& box) {
    std::optional<size_t> best;
    int64_t most = 1;
    for (size_t i = 0; i < screens.size(); ++i) {
        const int64_t shared_area = overlap(area_of(screens[i]), box);
        if (shared_area < most) continue;
        most = shared_area;
        best = i;
    }
    return best;
}

ScreenRect make_screen(const PixelBox& area, uint64_t handle, bool primary) {
    return {.left = area.x0,
            .top = area.y0,
            .right = area.x1,
            .bottom = area.y1,
            .ground = area.y1,
            .monitor = handle,
            .primary = primary};
}

// A short dock carries no snow: that would float in the air beside it, also where it stands before a whole taskbar.
void lay_ground_on_taskbars(std::vector<ScreenRect>& screens, std::span<const PixelBox> taskbars) {
    constexpr float whole = 0.97f;  // of the monitor's width, all taskbars at its lower edge together
    for (size_t i = 0; i < screens.size(); ++i) {
        ScreenRect& screen = screens[i];
        const float enough = whole * static_cast<float>(screen.right - screen.left);
        int width = 0;
        int top = screen.bottom;
        for (const PixelBox& taskbar : taskbars) {
            if (screen_under(screens, taskbar) != i || !is_bottom_taskbar(area_of(screen), taskbar)) continue;
            const bool is_whole = static_cast<float>(width_of(taskbar)) >= enough;
            width += width_of(taskbar);
            top = is_whole ? taskbar.y0 : std::min(top, taskbar.y0);
            if (is_whole) break;
        }
        if (static_cast<float>(width) < enough) continue;
        screen.ground = top;
        screen.has_taskbar = true;
    }
}

// A pixel may be missing on each side.
void exclude_covered(std::vector<ScreenRect>& screens, const PixelBox& window) {
    for (ScreenRect& screen : screens) {
        screen.excluded |= window.x0 <= screen.left + 1 && window.y0 <= screen.top + 1 &&
                           window.x1 >= screen.right - 1 && window.y1 >= screen.bottom - 1;
    }
}

// At least one monitor stays on. The list is sorted, so the first one is the primary one if there is any.
void switch_off_unchosen(std::vector<ScreenRect>& screens, const Settings& settings) {
    std::vector<bool> enabled = monitor_enabled(panel_monitors(screens), settings.screens, settings.screens_off);
    enabled.resize(screens.size());
    if (std::ranges::find(enabled, true) == enabled.end()) enabled[0] = true;
    for (size_t i = 0; i < screens.size(); ++i) {
        if (enabled[i]) continue;
        screens[i].excluded = true;
        screens[i].switched_off = true;
    }
}

// The primary taskbar may not lie on the first strip.
std::optional<float> taskbar_line(const Surfaces& surfaces, std::span<const PixelBox> taskbars) {
    const auto under = taskbars.empty() ? std::nullopt : screen_under(surfaces.screens, taskbars[0]);
    const MonitorStrip& first = surfaces.strips[0];
    const MonitorStrip& strip = first.has_taskbar ? first : surfaces.strips[under.value_or(0)];
    return strip.has_taskbar ? std::optional(strip.ground) : std::nullopt;
}

// The outermost pixels of a monitor, where the pointer brings hidden panels out.
std::array<PixelBox, 4> outer_pixels(const ScreenRect& screen) {
    constexpr int width = 3;
    const auto [x0, y0, x1, y1] = area_of(screen);
    return {{{x0, y0, x0 + width, y1}, {x1 - width, y0, x1, y1}, {x0, y0, x1, y0 + width}, {x0, y1 - width, x1, y1}}};
}

// Where the pointer takes hold of a window's upper edge, under its snow: outside of the frame, within it, or both.
PixelBox upper_grip(const DesktopWindow& window, float display_scale) {
    const int reach = to_whole<int>(5 * display_scale);
    const PixelBox& frame = window.frame;
    return {frame.x0, frame.y0 - reach, frame.x1, frame.y0 + reach};
}

}  // namespace

int64_t overlap(const PixelBox& a, const PixelBox& b) {
    const int64_t width = std::min(a.x1, b.x1) - std::max(a.x0, b.x0);
    const int64_t height = std::min(a.y1, b.y1) - std::max(a.y0, b.y0);
    return width > 0 && height > 0 ? width * height : 0;
}

bool is_bottom_taskbar(const PixelBox& monitor, const PixelBox& taskbar) {
    if (monitor.empty() || taskbar.empty() || width_of(taskbar) <= height_of(taskbar)) return false;
    const int gap = std::max(8, height_of(taskbar) / 2);  // below one that floats
    return taskbar.y1 >= monitor.y1 - gap && taskbar.y0 >= monitor.y0 + height_of(monitor) / 2 &&
           taskbar.y0 < monitor.y1 - 4 && height_of(taskbar) < height_of(monitor) / 2;
}

bool lies_in_front(const PixelBox& taskbar, std::span<const ScreenRect> screens) {
    const auto under = screen_under(screens, taskbar);
    if (!under) return false;
    const ScreenRect& screen = screens[*under];
    const bool carries_snow = screen.has_taskbar && is_bottom_taskbar(area_of(screen), taskbar);
    return !carries_snow;
}

std::vector<PixelBox> films_in_sight(std::span<const DesktopWindow> windows) {
    std::vector<PixelBox> films;
    for (auto window = windows.begin(); window != windows.end(); ++window) {
        if (!window->fullscreen || !is_user_window(*window)) continue;
        const PixelBox& film = window->frame;
        const auto hides = [&film](const DesktopWindow& nearer) {
            return is_user_window(nearer) && 2 * overlap(nearer.frame, film) > overlap(film, film);
        };
        if (std::none_of(windows.begin(), window, hides)) films.push_back(film);
    }
    return films;
}

std::vector<ScreenRect> arrange_screens(std::span<const Monitor> monitors, std::span<const PixelBox> taskbars,
                                        const PixelBox& virtual_screen, std::span<const PixelBox> films,
                                        const Settings& settings) {
    std::vector<ScreenRect> screens;
    for (const Monitor& monitor : monitors) {
        if (!monitor.area.empty()) screens.push_back(make_screen(monitor.area, monitor.handle, monitor.primary));
    }
    if (screens.empty()) screens.push_back(make_screen(virtual_screen, 0, true));

    lay_ground_on_taskbars(screens, taskbars);
    for (const PixelBox& film : films) exclude_covered(screens, film);
    std::ranges::stable_sort(
        screens, {}, [](const ScreenRect& screen) { return std::tuple(!screen.primary, screen.left, screen.top); });
    switch_off_unchosen(screens, settings);
    return screens;
}

void StandingBars::keep(std::vector<Taskbar>& bars, const PointerState& pointer, time_point now) {
    constexpr std::chrono::seconds sure{3};
    constexpr std::chrono::seconds called{10};  // by the pointer: longer than most look into a menu
    std::vector<Seen> seen;
    for (Taskbar& bar : bars) {
        if (!bar.kept.empty() || bar.shown.empty()) continue;
        const auto known = std::ranges::find(seen_, bar.shown, &Seen::place);
        Seen now_seen = known != seen_.end() ? *known : Seen{bar.shown, now + sure};
        const PixelBox tip{pointer.x, pointer.y, pointer.x + 1, pointer.y + 1};
        if (now < now_seen.stands_from && overlap(bar.clicks, tip) > 0) now_seen.stands_from = now + called;
        if (now >= now_seen.stands_from) bar.kept = bar.shown;
        seen.push_back(now_seen);
    }
    seen_ = std::move(seen);
}

std::vector<PanelMonitor> panel_monitors(std::span<const ScreenRect> screens) {
    std::vector<PanelMonitor> monitors;
    for (const ScreenRect& screen : screens) {
        const std::string size =
            std::to_string(screen.right - screen.left) + "×" + std::to_string(screen.bottom - screen.top);
        monitors.push_back({monitor_label(screen.left, screen.top, screen.right, screen.bottom),
                            std::to_string(monitors.size() + 1) + " · " + size, screen.primary});
    }
    return monitors;
}

void list_monitors_in_panel(App& app, std::span<const ScreenRect> screens) {
    app.panel.set_monitors(panel_monitors(screens), app.settings);
}

Surfaces find_surfaces(const App& app, std::span<const DesktopWindow> windows, const DesktopEdges& edges) {
    const auto& [monitors, taskbars, menus] = edges;
    std::vector<PixelBox> kept;  // by those that don't hide
    for (const Taskbar& bar : taskbars)
        if (!bar.kept.empty()) kept.push_back(bar.kept);

    Surfaces surfaces;
    std::vector<PixelBox> films;
    if (app.settings.pause_fullscreen) films = films_in_sight(windows);
    const PixelBox overlay{app.overlay_x, app.overlay_y, app.overlay_x + app.overlay_width,
                           app.overlay_y + app.overlay_height};
    surfaces.screens = arrange_screens(monitors, kept, overlay, films, app.settings);
    surfaces.strips = world_strips(surfaces.screens, app.overlay_x, app.overlay_y, app.display_scale);
    surfaces.windows = snow_windows(windows, app.overlay_x, app.overlay_y, app.display_scale);
    surfaces.taskbar_y = taskbar_line(surfaces, kept);
    for (const ScreenRect& screen : surfaces.screens)
        std::ranges::copy(outer_pixels(screen), std::back_inserter(surfaces.others_clicks));
    for (const DesktopWindow& window : windows)
        if (is_user_window(window)) surfaces.others_clicks.push_back(upper_grip(window, app.display_scale));
    surfaces.any_taskbar = !taskbars.empty();
    for (const Taskbar& bar : taskbars) {
        surfaces.others_clicks.push_back(bar.clicks);
        if (lies_in_front(bar.clicks, surfaces.screens)) surfaces.in_front.push_back(bar.clicks);
    }
    if (app.panel.window) surfaces.panel = app.panel.window->covered();
    std::vector<PixelBox> covered = surfaces.in_front;
    std::ranges::copy(surfaces.panel, std::back_inserter(covered));
    for (const PixelBox& box : covered)
        surfaces.covered.push_back(to_world(box, app.overlay_x, app.overlay_y, app.display_scale));
    // Nothing in the world moves aside for these.
    std::vector<PixelBox> above_all = menus;
    for (const DesktopWindow& window : windows) {
        const bool snowed_on = window.fullscreen && !app.settings.pause_fullscreen;
        if (lies_above_all(window) && !snowed_on) above_all.push_back(window.frame);
    }
    std::ranges::copy(above_all, std::back_inserter(surfaces.in_front));
    std::ranges::copy(above_all, std::back_inserter(surfaces.others_clicks));
    return surfaces;
}

Surfaces read_surfaces(App& app) {
    DesktopEdges edges = desktop_edges();
    app.standing_bars.keep(edges.taskbars, pointer_state(), std::chrono::steady_clock::now());
    Surfaces surfaces = find_surfaces(app, desktop_windows(), edges);
    surfaces.foreground = foreground_window();
    return surfaces;
}

void publish_surfaces(SharedState& shared, const Surfaces& surfaces) {
    if (shared.windows != surfaces.windows) {
        shared.windows = surfaces.windows;
        ++shared.windows_generation;
    }
    if (!monitor_strips_equal(shared.strips, surfaces.strips)) {
        shared.strips = surfaces.strips;
        ++shared.strips_generation;
    }
    shared.taskbar_y = surfaces.taskbar_y;
    shared.covered = surfaces.covered;
    shared.foreground_window = surfaces.foreground;
}

bool layout_changed(const App& app) {
    const PixelBox screen = virtual_screen();
    const bool changed = screen.x0 != app.overlay_x || screen.y0 != app.overlay_y ||
                         width_of(screen) != app.overlay_width || height_of(screen) != app.overlay_height ||
                         std::fabs(scale_from_dpi(display_dpi()) - app.display_scale) > 0.01f;
    return changed && desktop_answers();
}

InputEvent adopt_layout(App& app, const PixelBox& screen, float display_scale) {
    const int old_x = std::exchange(app.overlay_x, screen.x0);
    const int old_y = std::exchange(app.overlay_y, screen.y0);
    const float old_scale = std::exchange(app.display_scale, display_scale);
    app.overlay_width = std::max(width_of(screen), 1);
    app.overlay_height = std::max(height_of(screen), 1);

    InputEvent change{.kind = InputKind::DisplayChange};
    change.width = app.overlay_width;
    change.height = app.overlay_height;
    change.display_scale = display_scale;
    change.shift_x = static_cast<float>(old_x - app.overlay_x) / display_scale;
    change.shift_y = static_cast<float>(old_y - app.overlay_y) / display_scale;
    change.ratio = old_scale / display_scale;
    return change;
}

void publish_layout(const App& app, const Surfaces& surfaces, InputEvent change) {
    SharedState& shared = *app.shared;
    {
        const std::lock_guard lock(shared.mutex);
        shared.overlay_width = app.overlay_width;
        shared.overlay_height = app.overlay_height;
        shared.display_scale = app.display_scale;
        publish_surfaces(shared, surfaces);
        shared.events.push_back(std::move(change));
    }
    shared.signal_wake_event();
}

void read_layout(App& app) {
    adopt_layout(app, virtual_screen(), scale_from_dpi(display_dpi()));
}

void relayout_overlay(App& app) {
    const PixelBox screen = virtual_screen();
    const float scale = scale_from_dpi(display_dpi());
    if (!desktop_answers()) return;
    const InputEvent change = adopt_layout(app, screen, scale);
    reassert_overlay(app);
    const Surfaces surfaces = read_surfaces(app);
    if (!desktop_answers()) return;
    publish_layout(app, surfaces, change);
    list_monitors_in_panel(app, surfaces.screens);
    app.panel.refresh(app.settings);
    run_activity_guard(app);
}
