#pragma once

#include <string>
#include <string_view>
#include <vector>

std::vector<std::string> default_excluded_apps();

// One program name or word of a title a line; "#" starts a remark.
std::vector<std::string> parse_excluded_apps(std::string_view text);

// Never creates the file.
std::vector<std::string> load_excluded_apps();

// Opens the list in the user's text editor.
void edit_excluded_apps();
