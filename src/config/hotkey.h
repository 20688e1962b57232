#pragma once

#include "base/types.h"

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

// A shortcut that works on the whole desktop.
struct Hotkey {
    uint32_t modifiers = 0;  // of `KeyModifier`, at least one of Alt, Ctrl and Win
    uint32_t keysym = 0;     // X's number of the key without Shift, one of 72

    static std::optional<Hotkey> from_parts(uint32_t modifiers, uint32_t keysym);
    static std::optional<Hotkey> parse(std::string_view text);
    static std::optional<std::string> key_name(uint32_t keysym);

    // "Ctrl+Alt+Shift+Win+" in this order, then the key.
    std::string to_text() const;

    friend bool operator==(const Hotkey&, const Hotkey&) = default;
};

// The program's shortcuts as texts; empty where another program has taken the keys.
struct ShortcutNames {
    std::string panel;
    std::string snow_globe;
    std::string effects;  // on and off
    std::string fireworks;
};
