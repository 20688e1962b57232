/*
 * Turns window input into changes of panel state and settings. Panel::handle_input takes the time
 * once and hands each kind of input on; its result says whether the input was used. Mouse
 * positions become layout units and are looked up in hit_regions, which the last render left
 * behind, so what can be clicked is what was last laid out. The state changes first and render
 * follows. A slider drag changes the settings at each move but saves them only on release.
 */
#include "config/settings_file.h"
#include "config/wallpaper_thumbnails.h"
#include "panel/controls.h"
#include "panel/layout.h"
#include "panel/text_boxes.h"
#include "platform/pointer.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <utility>

namespace {

constexpr uint32_t escape_key = 0xff1b;

// Ctrl pressed on its own arrives as a key too: Left Ctrl, 0xffe3, lies inside the range.
// capture_key skips such keys and waits for the one that follows.
bool is_modifier(uint32_t keysym) {
    constexpr uint32_t shift_left = 0xffe1;
    constexpr uint32_t hyper_right = 0xffee;  // Ctrl, Alt and Win lie between them
    constexpr uint32_t alt_gr = 0xfe03;
    return (keysym >= shift_left && keysym <= hyper_right) || keysym == alt_gr;
}

// At scale 2 the pixel 300 becomes 150 units. A scale that is zero, negative or not finite counts
// as 1.
Vec2 panel_point(const Panel& panel, const PanelInput& input) {
    const float scale = std::isfinite(panel.scale) && panel.scale > 0 ? panel.scale : 1;
    return {input.x / scale, input.y / scale};
}

void capture_key(Panel& panel, const Settings& settings, const PanelInput& input, time_point now) {
    if (is_modifier(input.keysym)) return;
    // Checked before from_parts, so Escape ends the capture and cannot become a shortcut. A
    // refused key leaves the capture on for another try; an accepted one is queued, not applied
    // here.
    if (input.keysym == escape_key) {
        panel.shortcut_capture = false;
    } else if (const auto shortcut = Hotkey::from_parts(input.modifiers, input.keysym)) {
        panel.shortcut_capture = false;
        panel.pending_actions.push_back({.kind = PanelActionKind::SetShortcut, .shortcut = *shortcut});
    } else {
        panel.status = {"Use Ctrl, Alt or Win with a letter, number, F-key or Space", true, now};
    }
    panel.render(settings);
}

// Closes what was opened last: a text box, the tour, the panel.
void escape(Panel& panel, Settings& settings) {
    if (panel.wish_box_open) {
        commit_wish_text(panel, settings);
    } else if (panel.name_box_open) {
        commit_name_text(panel, settings);
    } else if (panel.tour_page) {
        panel.tour_page.reset();
        panel.reposition(settings);
    } else {
        panel.toggle(settings);
        return;
    }
    panel.render(settings);
}

bool press_key(Panel& panel, Settings& settings, const PanelInput& input, time_point now) {
    // During a capture all keys end here. Otherwise only Escape without Alt is used.
    if (panel.shortcut_capture) {
        capture_key(panel, settings, input, now);
        return true;
    }
    if (input.keysym != escape_key || (input.modifiers & KeyModifier::Alt) != 0) return false;
    escape(panel, settings);
    return true;
}

// Once a second the rest of the time is shown anew.
void tick_focus_timer(Panel& panel, const Settings& settings, time_point now) {
    if (!panel.focus_running || !panel.focus_end) return;
    stop_expired_focus(panel, now);
    // Asked again, since stop_expired_focus may just have ended the session. With 300 ms left the
    // tick comes after 300, with 25 minutes after 1000, with 10 ms after 50.
    if (panel.focus_running && panel.window) {
        const auto left = std::chrono::duration_cast<std::chrono::milliseconds>(*panel.focus_end - now).count();
        panel.window->set_timer(PanelInputKind::FocusTick, static_cast<int>(std::clamp<int64_t>(left, 50, 1000)));
    }
    if (panel.visible) panel.render(settings);
}

void poll_thumbnails(Panel& panel, const Settings& settings) {
    // Comes before render, which may start another loader and set the timer to 150 ms again.
    if (!wallpaper_thumbnails().loading && panel.window) panel.window->set_timer(PanelInputKind::ThumbnailTick, 0);
    if (panel.visible) panel.render(settings);
}

void drag_window(Panel& panel) {
    if (!panel.window) return;
    const PointerState pointer = pointer_state();
    const PixelBox area = panel.window->area();
    // Measured on the screen from the start of the drag, because input positions shift with the
    // window itself. A window that began at 100 with the cursor at 500 goes to 130 once the cursor
    // is at 530.
    const int x = panel.drag_window_start.x + pointer.x - panel.drag_cursor_start.x;
    const int y = panel.drag_window_start.y + pointer.y - panel.drag_cursor_start.y;
    panel.window->place({x, y, x + area.x1 - area.x0, y + area.y1 - area.y0});
}

void follow_pointer(Panel& panel, const Settings& settings) {
    const auto under = panel.pointer ? panel_hit_test(panel.hit_regions, *panel.pointer) : std::nullopt;
    // Moves within one control draw nothing.
    if (under == panel.hover) return;
    panel.hover = under;
    panel.render(settings);
}

void move_pointer(Panel& panel, Settings& settings, Vec2 point) {
    panel.pointer = point;
    if (panel.window_drag) {
        drag_window(panel);
    } else if (panel.slider_drag) {
        set_slider(settings, *panel.slider_drag, point.x, panel.slider_x0, panel.slider_x1);
        panel.render(settings);
    } else {
        follow_pointer(panel, settings);
    }
}

// Whether it is the second press of a double click whose first has moved the panel or changed what lies there.
bool is_stray_press(Panel& panel, const PanelHitRegion& region, const PanelInput& input, time_point now) {
    constexpr std::chrono::milliseconds double_click{400};
    constexpr float steady = 4;  // px
    const PixelBox area = panel.window ? panel.window->area() : PixelBox{};
    // On the screen, so that a pointer at rest is recognised even after the panel has moved under
    // it.
    const Vec2 place{input.x + static_cast<float>(area.x0), input.y + static_cast<float>(area.y0)};
    const auto last = std::exchange(panel.last_press, PanelPress{region.kind, region.index, place, area, now});
    const bool again = last && now - last->time < double_click && std::fabs(place.x - last->place.x) <= steady &&
                       std::fabs(place.y - last->place.y) <= steady;
    // A quick second press on the same control of an unmoved panel counts as a normal press, so
    // fast clicking still works.
    return again && (last->panel != area || last->kind != region.kind || last->index != region.index);
}

void press_button(Panel& panel, Settings& settings, const PanelInput& input, time_point now) {
    const Vec2 point = panel_point(panel, input);
    panel.pointer = point;
    const auto under = panel_hit_test(panel.hit_regions, point);
    if (!under) return;
    const PanelHitRegion region = panel.hit_regions[*under];  // the list is replaced below
    if (is_stray_press(panel, region, input, now)) return;
    const ClickResult result = click_control(panel, settings, region, point.x, now);
    if (result.redraw) {
        panel.reposition(settings);
        panel.render(settings);
    }
    if (result.save) save_settings(settings);
}

void release_button(Panel& panel, const Settings& settings) {
    panel.window_drag = false;
    if (!panel.slider_drag) return;
    // Cleared before follow_pointer, because render does not look up the hover during a drag.
    panel.slider_drag.reset();
    save_settings(settings);
    follow_pointer(panel, settings);
}

}  // namespace

bool Panel::handle_input(Settings& settings, const PanelInput& input) {
    const time_point now = std::chrono::steady_clock::now();
    switch (input.kind) {
        case PanelInputKind::MouseMove:
            move_pointer(*this, settings, panel_point(*this, input));
            return true;
        case PanelInputKind::MouseLeave:
            pointer.reset();
            follow_pointer(*this, settings);
            return true;
        case PanelInputKind::MouseDown:
            press_button(*this, settings, input, now);
            return true;
        case PanelInputKind::MouseUp:
            release_button(*this, settings);
            return true;
        case PanelInputKind::Key:
            return press_key(*this, settings, input, now);
        case PanelInputKind::Character:
            if (!type_character(*this, settings, input.character)) return false;
            render(settings);
            return true;
        case PanelInputKind::Composing:
            composing = wish_box_open || name_box_open ? input.text : "";
            render(settings);
            return true;
        case PanelInputKind::Close:
            if (visible) toggle(settings);
            return true;
        case PanelInputKind::FocusTick:
            tick_focus_timer(*this, settings, now);
            return true;
        case PanelInputKind::ThumbnailTick:
            poll_thumbnails(*this, settings);
            return true;
        case PanelInputKind::StatusTick:
            // panel_view leaves out a status whose time is up, so drawing again removes it.
            if (visible) render(settings);
            return true;
        case PanelInputKind::Placed:
            return false;
    }
    // Reached by a kind not listed above; without a default the compiler can warn about it.
    return false;
}
