#pragma once

#include <cstdint>

// A key of `Hotkey`, as X finds it.
struct HotkeyKey {
    uint32_t keysym = 0;  // 0 = not one of its keys
    uint8_t place = 0;    // keycode on a US keyboard, for layouts without that sign; 0 = every layout has it
};

HotkeyKey hotkey_key(uint32_t vk);
