#pragma once

#include <optional>
#include <string>
#include <string_view>

// A whole number of the settings that the desktop hands to its programs, "Gtk/EnableAnimations" for example.
std::optional<int> desktop_setting(std::string_view name);

// How much larger the desktop makes all windows than their programs know.
float window_factor();

// The same from the bytes in which they are published.
std::optional<int> find_setting(std::string_view published, std::string_view name);
