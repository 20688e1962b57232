#pragma once

#include <cstddef>
#include <optional>
#include <string>
#include <string_view>

// Reads the character at `position` and moves past it; a malformed byte counts as one U+FFFD.
// The caller stops at the end of the text.
char32_t next_character(std::string_view text, size_t& position);

void append_character(std::string& text, char32_t character);

size_t count_characters(std::string_view text);

// The first `count` characters.
std::string_view first_characters(std::string_view text, size_t count);

// Position of the first byte that belongs to no character; none = the whole text is UTF-8.
std::optional<size_t> find_malformed(std::string_view text);

bool is_white_space(char32_t character);

// Without white space at both ends.
std::string_view trimmed(std::string_view text);

// Editors put U+FEFF before the first character of a file, some more than once.
std::string_view without_byte_order_marks(std::string_view text);

// A to Z alone are turned.
std::string ascii_lower(std::string_view text);
std::string ascii_upper(std::string_view text);

// One line of at most `most` characters, with tidy blanks and without invisible characters and the `unwanted` ones.
std::string tidy_line(std::string_view text, size_t most, std::u32string_view unwanted = {});
