/*
 * Passes UTF-8 text between this program and the desktop's clipboard.
 */
#pragma once

#include <optional>
#include <string>
#include <string_view>

std::optional<std::string> clipboard_get_text();
bool clipboard_set_text(std::string_view text);
