#pragma once

#include <string_view>

// crash.log beside the settings: a line for each fatal error and each decision of the watchdog. Any thread.

void write_crash_report(std::string_view message);
void write_watchdog_log(std::string_view message);

// Errors that nobody catches are written down, too, before they end the program.
void install_crash_hook();

// Starts a new file, and keeps the old one, once the file has grown past 256 KiB.
void append_log_file(std::string_view folder, std::string_view text);
