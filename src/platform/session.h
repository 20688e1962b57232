#pragma once

#include <cstdint>
#include <functional>

enum class SessionEvent : uint8_t {
    Locked,
    Unlocked,
    Disconnected,
    Connected,
    Suspending,  // the machine sleeps when the handler is done
    Resumed,
    DisplayOff,
    DisplayOn,
    PowerChanged,
    AnimationsChanged,
    ScreensChanged,  // their places, their scale, or what panels leave free
    WindowsChanged,  // one of another program has moved, come or gone; comes often
};

void watch_session(std::function<void(SessionEvent)> handler);

// On battery, or saving power.
bool on_battery();

// Whether the desktop asks for less animation.
bool read_reduce_motion();
