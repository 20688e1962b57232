#pragma once

#include "base/types.h"
#include "platform/x11.h"

#include <xcb/sync.h>

#include <chrono>

// Keeps a window's frames from coming faster than the compositor shows them. Those of GNOME and Cinnamon put a lot off
// until they have nothing to draw: the entries of menus, at log-in the whole desktop. They tell when a frame is drawn;
// for others nothing waits.
class FramePace {
public:
    explicit FramePace(xcb_window_t window);
    void sent();
    bool ready() const { return std::chrono::steady_clock::now() >= next_; }

private:
    bool hear(const xcb_generic_event_t& event);

    xcb_window_t window_;
    xcb_sync_counter_t counter_;
    uint32_t frame_ = 0;
    bool drawn_ = true;                // since the last frame was sent
    time_point waits_since_;           // for an answer
    std::chrono::nanoseconds took_{};  // until the last one
    time_point next_;
    XEventWatch answers_;
};
