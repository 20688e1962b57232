#pragma once

#include <optional>
#include <string>
#include <string_view>

// A whole number of the settings that the desktop hands to its programs, "Gtk/EnableAnimations" for example.
std::optional<int> desktop_setting(std::string_view name);

// The same from the bytes in which they are published.
std::optional<int> find_setting(std::string_view published, std::string_view name);
