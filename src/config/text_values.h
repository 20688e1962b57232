#pragma once

#include <charconv>
#include <cmath>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

// Numbers and lists as the program's files write them, the same in every language of the desktop.

// A plain decimal number, alone in the text and finite; a "+" before it is fine.
template <typename Number>
std::optional<Number> parse_number(std::string_view text) {
    if (text.starts_with('+')) {
        text.remove_prefix(1);
        if (text.starts_with('-')) return std::nullopt;
    }
    Number value{};
    const char* end = text.data() + text.size();
    const auto [parsed_to, error] = std::from_chars(text.data(), end, value);
    if (error != std::errc{} || parsed_to != end) return std::nullopt;
    if constexpr (std::is_floating_point_v<Number>) {
        if (!std::isfinite(value)) return std::nullopt;
    }
    return value;
}

// With exactly so many digits after the point.
std::string format_decimal(float value, int digits);

// Every piece, the empty ones too; a text without the separator is one piece.
std::vector<std::string_view> split(std::string_view text, char separator);
