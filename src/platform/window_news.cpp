#include "platform/window_news.h"

#include "platform/x11.h"

#include <xcb/shape.h>
#include <chrono>
#include <unordered_map>

namespace {

constexpr uint64_t longest_trust = 3000;  // ms

uint64_t now_ms() {
    const auto now = std::chrono::steady_clock::now().time_since_epoch();
    return static_cast<uint64_t>(std::chrono::duration_cast<std::chrono::milliseconds>(now).count());
}

// Hears what windows tell of themselves and what the window manager does with its own ones around them.
class WindowNews {
public:
    uint64_t version(xcb_window_t window) {
        if (!changes_.contains(window) && !listen_to(window)) return 0;
        // Not all at the same moment.
        return (changes_[window] << 32) + (now_ms() + 131 * window % longest_trust) / longest_trust;
    }

private:
    // False when the window is gone. Its number isn't kept: a program that is started again often gets the same one.
    bool listen_to(xcb_window_t window) {
        xcb_connection_t* x = x_events();
        if (!is_own_window(window)) {
            const uint32_t events = XCB_EVENT_MASK_PROPERTY_CHANGE | XCB_EVENT_MASK_STRUCTURE_NOTIFY;
            xcb_change_window_attributes(x, window, XCB_CW_EVENT_MASK, &events);
        }
        if (x_has(xcb_shape_id)) xcb_shape_select_input(x, window, 1);
        // Questions go another way: they mustn't be answered before this is heard.
        XAsked<xcb_get_window_attributes_reply> there(x, xcb_get_window_attributes(x, window));
        if (there.get() == nullptr) return false;
        changes_[window] = ++news_;
        frames_[frame_of(window)] = window;
        return true;
    }

    bool hear(const xcb_generic_event_t& event) {
        switch (event_type(event)) {
            case XCB_PROPERTY_NOTIFY:
                changed(reinterpret_cast<const xcb_property_notify_event_t&>(event).window);
                break;
            case XCB_CONFIGURE_NOTIFY:
                changed(reinterpret_cast<const xcb_configure_notify_event_t&>(event).window);
                break;
            case XCB_MAP_NOTIFY:
                changed(reinterpret_cast<const xcb_map_notify_event_t&>(event).window);
                break;
            case XCB_UNMAP_NOTIFY:
                changed(reinterpret_cast<const xcb_unmap_notify_event_t&>(event).window);
                break;
            case XCB_REPARENT_NOTIFY:
                moved_into_another(reinterpret_cast<const xcb_reparent_notify_event_t&>(event).window);
                break;
            case XCB_DESTROY_NOTIFY: {
                const xcb_window_t window = reinterpret_cast<const xcb_destroy_notify_event_t&>(event).window;
                changes_.erase(window);
                frames_.erase(window);
                break;
            }
            default:
                if (event_type(event) == shape_notify_)
                    changed(reinterpret_cast<const xcb_shape_notify_event_t&>(event).affected_window);
        }
        return false;
    }

    void changed(xcb_window_t window) {
        if (const auto frame = frames_.find(window); frame != frames_.end()) window = frame->second;
        if (const auto known = changes_.find(window); known != changes_.end()) known->second = ++news_;
    }

    void moved_into_another(xcb_window_t window) {
        if (!changes_.contains(window)) return;
        std::erase_if(frames_, [window](const auto& frame) { return frame.second == window; });
        frames_[frame_of(window)] = window;
        changed(window);
    }

    // Asked while the X server is there: events may be left when it is gone.
    static int shape_notify() {
        const auto* shape = xcb_get_extension_data(x_events(), &xcb_shape_id);
        return shape != nullptr && shape->present != 0 ? shape->first_event + XCB_SHAPE_NOTIFY : -1;
    }

    int shape_notify_ = shape_notify();
    uint64_t news_ = 0;                                      // so far, of all windows
    std::unordered_map<xcb_window_t, uint64_t> changes_;     // the last of each
    std::unordered_map<xcb_window_t, xcb_window_t> frames_;  // whose window is inside
    XEventWatch events_{[this](const xcb_generic_event_t& event) { return hear(event); }};
};

}  // namespace

uint64_t window_version(xcb_window_t window) {
    static uint64_t always_new = 0;
    if (x_events() == nullptr) return ++always_new;
    static auto& news = *new WindowNews;  // as long as the connection
    return news.version(window);
}
