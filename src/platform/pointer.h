#pragma once

#include <cstdint>

struct PointerState {
    int x = 0;  // device px of the virtual screen
    int y = 0;
    bool left_down = false;
    bool alt_down = false;
};

// Any thread.
PointerState pointer_state();

// Time stamp of the last input in ms; wraps, and stays the same while there is none. Any thread.
uint32_t last_input_time();
