#include "base/num.h"
#include "base/vectors.h"
#include "config/settings_file.h"
#include "config/wallpapers.h"
#include "panel/controls.h"
#include "panel/layout.h"
#include "panel/text_boxes.h"
#include "platform/autostart.h"
#include "platform/desktop.h"
#include "platform/pointer.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <utility>

namespace {

struct PixelSize {
    int width = 0;
    int height = 0;
};

bool holds(const PixelBox& box, int x, int y) {
    return x >= box.x0 && x < box.x1 && y >= box.y0 && y < box.y1;
}

// The monitor that holds the middle of `area`, else the primary one.
Monitor monitor_of(const std::optional<PixelBox>& area) {
    const std::vector<Monitor> all = monitors();
    const auto holds_middle = [&](const Monitor& monitor) {
        return holds(monitor.area, (area->x0 + area->x1) / 2, (area->y0 + area->y1) / 2);
    };
    if (area) {
        const auto found = std::find_if(all.begin(), all.end(), holds_middle);
        if (found != all.end()) return *found;
    }
    const auto primary = std::find_if(all.begin(), all.end(), [](const Monitor& each) { return each.primary; });
    return primary != all.end() ? *primary : Monitor{.area = virtual_screen(), .work_area = virtual_screen()};
}

// Where the pointer is over a bar: the tray icon was clicked there. Else the primary one.
Monitor monitor_to_open_on() {
    const PointerState pointer = pointer_state();
    const Monitor monitor = monitor_of(PixelBox{pointer.x, pointer.y, pointer.x, pointer.y});
    const bool over_bar = !holds(monitor.work_area, pointer.x, pointer.y);
    return over_bar ? monitor : monitor_of(std::nullopt);
}

// Where the whole panel wouldn't fit on the screen, it gets smaller: the lowest row would be out of reach.
PixelSize fit_window(Panel& panel, const Settings& settings, const PixelBox& work_area) {
    constexpr float smallest = 0.6f;  // that can be read
    const PanelView view = panel_view(panel, std::chrono::steady_clock::now());
    const float height = build_panel_layout(panel.tab, settings, view).height + 2 * panel_margin;
    const float room = static_cast<float>(work_area.y1 - work_area.y0 - 8);
    panel.scale = panel.window->scale();
    const bool screen_known = room > 0;
    if (screen_known) panel.scale = std::min(panel.scale, std::max(room / height, smallest));
    return {to_whole<int>(std::round(panel_width * panel.scale)), to_whole<int>(std::round(height * panel.scale))};
}

// Over the pointer when that is near the taskbar, where the tray icon was clicked; else in the corner on the right.
// A desktop with a bar at the top has its tray there.
PixelBox opening_place(PixelSize size, const Monitor& monitor) {
    constexpr int near = 120;
    const PixelBox& screen = monitor.area;
    const PixelBox& work = monitor.work_area;
    const PointerState pointer = pointer_state();
    const bool bar_above = work.y0 > screen.y0;
    const bool bar_below = work.y1 < screen.y1 || !bar_above;
    const bool clicked_below = bar_below && pointer.y > screen.y1 - near;
    const bool at_top = bar_above && !clicked_below;
    const bool clicked = clicked_below || (at_top && pointer.y < screen.y0 + near);
    int x = screen.x1 - size.width - 16;
    if (clicked) x = std::min(pointer.x - size.width / 2, screen.x1 - size.width - 8);
    int y = at_top ? work.y0 : screen.y1 - size.height - (clicked ? 48 : 54);
    y = std::min(y, work.y1 - size.height - 4);
    x = std::max(std::min(x, work.x1 - size.width - 8), work.x0 + 8);
    y = std::max(y, work.y0 + 4);
    return {x, y, x + size.width, y + size.height};
}

// Draws the panel as things are now, and returns where it opens.
PixelBox get_ready(Panel& panel, const Settings& settings) {
    panel.hover.reset();
    panel.pointer.reset();
    panel.wallpapers_available = season_has_wallpaper(settings.season);
    panel.startup_blocked = settings.launch_at_startup && autostart_blocked();
    panel.notice = get_settings_notice();
    stop_expired_focus(panel, std::chrono::steady_clock::now());

    const Monitor monitor = monitor_to_open_on();
    const PixelBox place = opening_place(fit_window(panel, settings, monitor.work_area), monitor);
    panel.render(settings);
    return place;
}

// The pointer rests on the screen, so it comes to lie over another place of the panel. `old_scale` measured it.
void move_window(Panel& panel, const PixelBox& area, float old_scale) {
    const PixelBox before = panel.window->area();
    panel.window->place(area);
    if (!panel.pointer) return;
    const Vec2 way{static_cast<float>(before.x0 - area.x0), static_cast<float>(before.y0 - area.y0)};
    panel.pointer = (*panel.pointer * old_scale + way) * (1 / panel.scale);
}

// What fits stays or comes into the work area.
void bring_on_screen(Panel& panel) {
    const PixelBox area = panel.window->area();
    const PixelBox work = monitor_of(area).work_area;
    const int width = area.x1 - area.x0;
    const int height = area.y1 - area.y0;
    const int x = std::max(std::min(area.x0, work.x1 - width), work.x0);
    const int y = std::max(std::min(area.y0, work.y1 - height), work.y0);
    if (x != area.x0 || y != area.y0) move_window(panel, {x, y, x + width, y + height}, panel.scale);
}

}  // namespace

Panel Panel::create() {
    Panel panel;
    panel.wallpapers_available = season_has_wallpaper(WeatherEffect::Snow);
    return panel;
}

void Panel::toggle(Settings& settings) {
    if (!window) return;
    if (visible) {
        if (slider_drag) save_settings(settings);  // nobody will let go of it
        commit_wish_text(*this, settings);
        commit_name_text(*this, settings);
        hide();
        return;
    }
    window->show(get_ready(*this, settings));
    visible = true;
}

void Panel::start_tour(const Settings& settings) {
    tour_page = 0;
    if (visible) {
        refresh(settings);
    } else if (window) {
        PixelBox place = get_ready(*this, settings);
        // Those who have just greeted stand in the corner below.
        const int room = std::max(place.y0 - monitor_of(place).work_area.y0 - 4, 0);
        const int lift = std::min(to_whole<int>(60 * scale), room);
        place.y0 -= lift;
        place.y1 -= lift;
        window->place(place);
        visible = true;
    }
}

void Panel::refresh(const Settings& settings) {
    notice = get_settings_notice();
    wallpapers_available = season_has_wallpaper(settings.season);
    if (!visible) return;
    reposition(settings);
    render(settings);
}

void Panel::reposition(const Settings& settings) {
    if (!visible || !window) return;
    const PixelBox area = window->area();
    const PixelBox work = monitor_of(area).work_area;
    const float old_scale = scale;
    const PixelSize size = fit_window(*this, settings, work);
    if (area.x1 - area.x0 == size.width && area.y1 - area.y0 == size.height) return;

    // The edges that are nearer to those of the screen stay where they are.
    const int highest = work.y0 + 4;
    const int lowest = std::max(highest, work.y1 - 4 - size.height);
    const bool upper_half = (area.y0 + area.y1) / 2 < (work.y0 + work.y1) / 2;
    const bool left_half = (area.x0 + area.x1) / 2 < (work.x0 + work.x1) / 2;
    const int y = std::clamp(upper_half ? area.y0 : area.y1 - size.height, highest, lowest);
    const int x = left_half ? area.x0 : area.x1 - size.width;
    move_window(*this, {x, y, x + size.width, y + size.height}, old_scale);
}

void Panel::set_monitors(std::vector<PanelMonitor> now, const Settings& settings) {
    if (now == monitors) return;
    monitors = std::move(now);
    if (visible && window) {
        reposition(settings);
        bring_on_screen(*this);
    }
    refresh(settings);
}

void Panel::open_wish_box(Settings& settings) {
    commit_name_text(*this, settings);
    tour_page.reset();
    shortcut_capture = false;
    reset_armed = false;
    hover.reset();
    tab = 1;
    settings.panel_more_toys = true;
    wish_input = settings.wish_text;
    wish_box_open = true;
    if (!visible) {
        toggle(settings);
        return;
    }
    reposition(settings);
    render(settings);
    if (window) window->take_focus();
}

void Panel::hide() {
    if (visible && notice && !tour_page) {  // the tour doesn't show it
        notice.reset();
        set_settings_notice(std::nullopt);
    }
    if (window) {
        window->take_all_keys(false);
        window->hide();
    }
    visible = false;
    window_drag = false;
    slider_drag.reset();
    reset_armed = false;
    wish_box_open = false;
    name_box_open = false;
    composing.clear();
    shortcut_capture = false;
    hover.reset();
    pointer.reset();
}
