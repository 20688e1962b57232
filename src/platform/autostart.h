#pragma once

#include <optional>
#include <string>

// The command that the desktop runs for this program at log-on.
std::optional<std::string> read_autostart();

// None removes it.
bool write_autostart(std::optional<std::string> command);

// The entry is there, but the desktop has switched it off.
bool autostart_blocked();

// Where the user can switch it on again.
void open_startup_settings();
