#pragma once

#include <string_view>

// crash.log beside the settings: a line for each fatal error and each decision of the watchdog. Once it has grown past
// 256 KiB it becomes crash.old.log. Any thread.

void write_crash_report(std::string_view message);
void write_watchdog_log(std::string_view message);

// Errors that nobody catches and deadly signals are written down, too, before they end the program.
void install_crash_hook();
