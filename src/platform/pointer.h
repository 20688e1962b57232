#pragma once

#include <cstdint>
#include <optional>

struct PointerState {
    int x = 0;  // device px of the virtual screen
    int y = 0;
    bool left_down = false;
    bool alt_down = false;
    bool on_window = false;  // that takes the mouse there
    bool on_shell = false;   // what the desktop itself shows in front of all windows
};

// Any thread.
PointerState pointer_state();

// A button went down or up: the next answer must know it.
void forget_pointer_state();

// In a Wayland session the pointer is told only over the windows of X11 programs, of which we are one.
bool pointer_hides();

// Time stamp of the last input in ms; wraps, and stays the same while there is none. None when the desktop doesn't
// tell. Any thread.
std::optional<uint32_t> last_input_time();
