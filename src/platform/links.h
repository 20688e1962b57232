#pragma once

#include <string_view>

// In the user's browser, with the part after the "#" of a file's address too.
void open_url(std::string_view url);
void open_text_editor(std::string_view path);
