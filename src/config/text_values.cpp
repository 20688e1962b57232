/*
 * Turns floats into text with a fixed number of digits and cuts lists into views of their pieces,
 * which stay valid as long as the text they came from.
 */
#include "config/text_values.h"

#include <array>

std::string format_decimal(float value, int digits) {
    std::array<char, 64> text;  // the largest float has 39 digits before the point
    const auto written = std::to_chars(text.data(), text.data() + text.size(), value, std::chars_format::fixed, digits);
    return {text.data(), written.ptr};
}

std::vector<std::string_view> split(std::string_view text, char separator) {
    std::vector<std::string_view> pieces;
    for (;;) {
        const size_t end = text.find(separator);
        pieces.push_back(text.substr(0, end));
        if (end == text.npos) return pieces;
        // Skips the separator as well; a separator at the end leaves an empty text, so "a," gives
        // "a" and "".
        text.remove_prefix(end + 1);
    }
}
