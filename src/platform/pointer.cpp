#include "platform/pointer.h"

#include "platform/idle_stamp.h"
#include "platform/x11.h"

#include <xcb/screensaver.h>
#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <utility>

namespace {

using std::chrono::steady_clock;

constexpr int any_button = XCB_KEY_BUT_MASK_BUTTON_1 | XCB_KEY_BUT_MASK_BUTTON_2 | XCB_KEY_BUT_MASK_BUTTON_3;

// What the user does with the mouse and the keys. It takes one trip to the X server, and whoever asks within the same
// frame gets the same answer.
struct InputNews {
    PointerState pointer;
    xcb_window_t window = 0;    // below the pointer
    bool window_shows = false;  // some compositors lay an invisible one below all others
    bool shell_window = false;  // GNOME draws its bar, docks and notifications on one that the X server lists nowhere
    IdleStamp idle;
    bool knows_idle = false;
    std::optional<steady_clock::time_point> asked_at;

    void ask(steady_clock::time_point now) {
        xcb_connection_t* x = x_queries();
        asked_at = now;
        XAsked<xcb_query_pointer_reply> place(x, xcb_query_pointer(x, x_root()));
        std::optional<XAsked<xcb_screensaver_query_info_reply>> rest;
        if (x_has(xcb_screensaver_id)) rest.emplace(x, xcb_screensaver_query_info(x, x_root()));

        pointer.left_down = false;  // without an answer it stays where it was
        if (const auto* found = place.get(); found != nullptr) {
            if (std::exchange(window, found->child) != window) look_at_window();
            // The window that a button was pressed on keeps the mouse until it is let go, wherever that goes.
            const bool held = (found->mask & any_button) != 0;
            pointer = {found->root_x,
                       found->root_y,
                       (found->mask & XCB_KEY_BUT_MASK_BUTTON_1) != 0,
                       (found->mask & XCB_KEY_BUT_MASK_MOD_1) != 0,
                       window_shows || held,
                       shell_window};
        }
        const auto* info = rest ? rest->get() : nullptr;
        knows_idle = info != nullptr;
        if (!knows_idle) return;
        const auto ms = std::chrono::duration_cast<std::chrono::milliseconds>(now.time_since_epoch());
        idle.update(static_cast<uint32_t>(ms.count()), info->ms_since_user_input);
    }

    void look_at_window() {
        window_shows = shell_window = false;
        if (window == 0) return;
        xcb_connection_t* x = x_queries();
        XAsked<xcb_get_window_attributes_reply> attributes(x, xcb_get_window_attributes(x, window));
        XAsked<xcb_query_tree_reply> all(x, xcb_query_tree(x, x_root()));
        if (attributes.get() == nullptr || all.get() == nullptr) return;
        window_shows = attributes.get()->_class != XCB_WINDOW_CLASS_INPUT_ONLY;
        shell_window = std::ranges::count(children_in(all.get()), window) == 0;
    }
};

Locked<InputNews>& last_news() {
    static Locked<InputNews> news;
    return news;
}

InputNews input_news() {
    constexpr std::chrono::milliseconds fresh{10};
    Locked<InputNews>& last = last_news();
    if (x_queries() == nullptr) return {};
    const std::lock_guard lock(last.mutex);
    const auto now = steady_clock::now();
    if (!last.value.asked_at || now - *last.value.asked_at >= fresh) last.value.ask(now);
    return last.value;
}

}  // namespace

PointerState pointer_state() {
    return input_news().pointer;
}

void forget_pointer_state() {
    Locked<InputNews>& last = last_news();
    const std::lock_guard lock(last.mutex);
    last.value.asked_at.reset();
}

bool pointer_hides() {
    return std::getenv("WAYLAND_DISPLAY") != nullptr;
}

std::optional<uint32_t> last_input_time() {
    const InputNews news = input_news();
    if (!news.knows_idle) return std::nullopt;
    return news.idle.last_input;
}
