#pragma once

#include <cstdint>
#include <functional>

// System-wide; key and modifiers as in `Hotkey`. False when another program holds the combination.
bool register_hotkey(int id, uint32_t modifiers, uint32_t keysym, std::function<void(int id)> handler);
void unregister_hotkey(int id);

// The key at a place on the keyboard (an X keycode), whatever sign the modifiers make of it; 0 = none.
uint32_t hotkey_keysym(uint32_t place);
