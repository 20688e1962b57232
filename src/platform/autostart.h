#pragma once

#include <optional>
#include <string>

// The command that the desktop runs for this program at log-on.
std::optional<std::string> read_autostart();

// A new entry, switched on; none removes it.
bool write_autostart(std::optional<std::string> command);

// The same entry with another command: what the user has chosen in the desktop's settings stays.
bool change_autostart(const std::string& command);

// The entry is there, but the desktop has switched it off.
bool autostart_blocked();

// Where the user can switch it on again.
void open_startup_settings();
