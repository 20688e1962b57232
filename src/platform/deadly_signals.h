#pragma once

#include <string>

// From now on a deadly signal, such as an access to foreign memory, adds a line to the file before it ends the program:
// the time in UNIX seconds in brackets, `text`, the signal's name.
void write_down_deadly_signals(const std::string& path, const std::string& text);
