#pragma once

#include <cstdint>
#include <functional>

// System-wide; key and modifiers as in `Hotkey`. False when another program holds the combination.
bool register_hotkey(int id, uint32_t modifiers, uint32_t vk, std::function<void(int id)> handler);
void unregister_hotkey(int id);

// The key of `Hotkey` that a place on the keyboard (an X keycode) stands for; 0 = none.
uint32_t hotkey_vk(uint32_t place);
