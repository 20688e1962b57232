#pragma once

#include "platform/x11.h"

// Keeps a window right above the topmost window of other programs, and so below our own panel, menus and pop-ups.
class AboveClients {
public:
    explicit AboveClients(xcb_window_t window);
    void raise() const;

private:
    xcb_window_t window_;
    mutable std::vector<xcb_window_t> windows_;  // all, in the order of the last look
    mutable std::vector<xcb_window_t> seen_;     // order of the clients when ours were raised last
    XEventWatch order_;
};
