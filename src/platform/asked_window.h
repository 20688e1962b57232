#pragma once

#include "platform/x11.h"

#include <algorithm>
#include <initializer_list>
#include <span>

// What the X server answers about a window.

inline bool has_any(std::span<const uint32_t> atoms, std::initializer_list<const char*> names) {
    return std::ranges::any_of(names,
                               [atoms](const char* name) { return std::ranges::count(atoms, x_atom(name)) > 0; });
}

inline uint32_t word(std::span<const uint32_t> words, size_t index) {
    return index < words.size() ? words[index] : 0;
}
inline int pixels(std::span<const uint32_t> words, size_t index) {
    constexpr uint32_t largest = 32767;  // no screen is larger, whatever a window says
    return static_cast<int>(std::min(word(words, index), largest));
}

// The window that says who manages the others.
inline xcb_window_t window_manager() {
    XProperty check(x_root(), "_NET_SUPPORTING_WM_CHECK");
    return word(check.words(), 0);
}

// Place and state on the screen.
class AskedPlace {
public:
    explicit AskedPlace(xcb_window_t window)
        : attributes_(x_queries(), xcb_get_window_attributes(x_queries(), window)),
          size_(x_queries(), xcb_get_geometry(x_queries(), window)),
          corner_(x_queries(), xcb_translate_coordinates(x_queries(), window, x_root(), 0, 0)) {}

    bool viewable() { return attributes_.get() != nullptr && attributes_.get()->map_state == XCB_MAP_STATE_VIEWABLE; }

    // Empty when the window is gone.
    PixelBox box() {
        if (size_.get() == nullptr || corner_.get() == nullptr) return {};
        const int x = corner_.get()->dst_x;
        const int y = corner_.get()->dst_y;
        return {x, y, x + size_.get()->width, y + size_.get()->height};
    }

private:
    XAsked<xcb_get_window_attributes_reply> attributes_;
    XAsked<xcb_get_geometry_reply> size_;
    XAsked<xcb_translate_coordinates_reply> corner_;
};
