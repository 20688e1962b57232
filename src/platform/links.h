#pragma once

#include <string_view>

// In the user's browser. Desktops open a local page by its path and lose what follows a "#".
void open_url(std::string_view url);
void open_text_editor(std::string_view path);
