#pragma once

#include "config/hotkey.h"

struct App;

// The program's shortcuts on the whole desktop.
enum class HotkeyId : int { Panel = 1, SnowGlobe, Effects, Fireworks };

// Whether another shortcut of the program uses it.
bool is_taken_hotkey(const Hotkey& hotkey);

void register_hotkeys(App& app);
void unregister_hotkeys();

// False when another program holds it; `hotkey` then isn't registered.
bool register_pause_hotkey(App& app, const Hotkey& hotkey);

// From the settings, with the usual one when that fails.
void renew_pause_hotkey(App& app);
