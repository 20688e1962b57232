#pragma once

#include <string>
#include <vector>

std::vector<std::string> default_excluded_apps();

// Never creates the file.
std::vector<std::string> load_excluded_apps();

// Opens the list in the user's text editor.
void open_excluded_apps_in_notepad();
