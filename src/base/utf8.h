#pragma once

#include <cstddef>
#include <string>
#include <string_view>

// Reads the character at `position` and moves past it; a malformed byte counts as one U+FFFD.
// The caller stops at the end of the text.
char32_t next_character(std::string_view text, size_t& position);

void append_character(std::string& text, char32_t character);

size_t count_characters(std::string_view text);

// The first `count` characters.
std::string_view first_characters(std::string_view text, size_t count);

// A name for letters: at most 24 characters, tidy blanks.
std::string clean_santa_name(std::string_view text);
