#pragma once

#include <string>

// A message of this folder's own; waits for the tray when there is none yet.
void show_tray_notice(const std::string& title, const std::string& text);
