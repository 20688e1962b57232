#pragma once

#include "config/settings.h"

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

struct ParsedSettings {
    Settings settings;
    uint64_t recognized_keys = 0;
    bool damaged = false;
    std::string_view next_key;  // what comes next if this is a file's beginning; empty for a whole one
};

// Never fails: what says nothing is passed over.
ParsedSettings parse_settings(std::string_view text);

// The content of settings.ini.
std::string settings_text(const Settings& settings);

// The user's settings; what went wrong stands in the notice afterwards.
Settings load_settings();

// Nobody waits for the disk where a `file_writer` runs.
void save_settings(const Settings& settings);

// False when the disk refuses them.
bool write_settings(const Settings& settings);

// A settings file named on the command line, for this run only; none with the reason in `error`.
std::optional<Settings> load_config_file(std::string_view path, std::string& error);

// What the panel tells about a damaged settings file. Any thread.
std::optional<std::string> get_settings_notice();
void set_settings_notice(std::optional<std::string> notice);

// One tidy line: at most 60 characters, a name for letters 24.
std::string normalize_user_text(std::string_view text);
std::string clean_santa_name(std::string_view text);
