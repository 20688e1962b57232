/*
 * Decodes and encodes UTF-8 and builds the text helpers on that. Counting, cutting, trimming and
 * tidying walk the text through next_character, which moves on by at least one byte, so their
 * loops end on malformed input too. find_malformed asks decode itself, since only a length of 0
 * tells a broken byte from a real U+FFFD. The views that come back point into the caller's text
 * and live no longer than it.
 */
#include "base/utf8.h"

namespace {

constexpr char32_t replacement_character = 0xFFFD;

// A decoded character and its bytes; 0 bytes = malformed.
struct Decoded {
    char32_t character = replacement_character;
    size_t length = 0;
};

// Needs at least one byte, as it reads the first before it looks at the size.
Decoded decode(std::string_view text) {
    const auto byte = [&](size_t i) { return static_cast<unsigned char>(text[i]); };
    const unsigned char lead = byte(0);
    if (lead < 0x80) return {lead, 1};

    const size_t length = lead >= 0xF0 ? 4 : lead >= 0xE0 ? 3 : 2;
    // 0x80 to 0xBF only continue a character, 0xC0 and 0xC1 could only begin overlong forms, and
    // from 0xF5 on the result would lie beyond U+10FFFF. The size is checked here so that the loop
    // below stays inside the text.
    if (lead < 0xC2 || lead > 0xF4 || text.size() < length) return {};
    // Keeps the payload bits of the lead byte: 0x1F for two bytes, 0x0F for three, 0x07 for four.
    char32_t character = lead & (0x7Fu >> length);
    for (size_t i = 1; i < length; ++i) {
        if ((byte(i) & 0xC0) != 0x80) return {};
        character = character << 6 | (byte(i) & 0x3F);
    }
    const bool overlong = (length == 3 && character < 0x800) || (length == 4 && character < 0x10000);
    const bool surrogate = character >= 0xD800 && character <= 0xDFFF;
    if (overlong || surrogate || character > 0x10FFFF) return {};
    return {character, length};
}

bool is_invisible(char32_t c) {
    return c < 0x20 || (c >= 0x7F && c <= 0x9F) || c == 0x200B || c == 0x200E || c == 0x200F ||
           (c >= 0x202A && c <= 0x202E) || (c >= 0x2066 && c <= 0x2069) || c == 0xFEFF;
}

}  // namespace

char32_t next_character(std::string_view text, size_t& position) {
    const Decoded decoded = decode(text.substr(position));
    // Skips a malformed byte alone, so that a good character right behind it is still read.
    position += decoded.length == 0 ? 1 : decoded.length;
    return decoded.character;
}

void append_character(std::string& text, char32_t character) {
    const auto add = [&](char32_t byte) { text += static_cast<char>(static_cast<unsigned char>(byte)); };
    if (character < 0x80) {
        add(character);
    } else if (character < 0x800) {
        add(0xC0 | character >> 6);
        add(0x80 | (character & 0x3F));
    } else if (character < 0x10000) {
        add(0xE0 | character >> 12);
        add(0x80 | (character >> 6 & 0x3F));
        add(0x80 | (character & 0x3F));
    } else {
        add(0xF0 | (character >> 18 & 0x07));
        add(0x80 | (character >> 12 & 0x3F));
        add(0x80 | (character >> 6 & 0x3F));
        add(0x80 | (character & 0x3F));
    }
}

size_t count_characters(std::string_view text) {
    size_t count = 0;
    for (size_t position = 0; position < text.size(); ++count) next_character(text, position);
    return count;
}

std::string_view first_characters(std::string_view text, size_t count) {
    size_t end = 0;
    for (size_t i = 0; i < count && end < text.size(); ++i) next_character(text, end);
    return text.substr(0, end);
}

std::optional<size_t> find_malformed(std::string_view text) {
    for (size_t position = 0; position < text.size();) {
        const size_t length = decode(text.substr(position)).length;
        if (length == 0) return position;
        position += length;
    }
    return std::nullopt;
}

bool is_white_space(char32_t c) {
    return (c >= 0x09 && c <= 0x0D) || c == 0x20 || c == 0x85 || c == 0xA0 || c == 0x1680 ||
           (c >= 0x2000 && c <= 0x200A) || c == 0x2028 || c == 0x2029 || c == 0x202F || c == 0x205F || c == 0x3000;
}

std::string_view trimmed(std::string_view text) {
    size_t first = text.size();
    size_t end = text.size();
    for (size_t position = 0; position < text.size();) {
        const size_t start = position;
        if (is_white_space(next_character(text, position))) continue;
        // The size of the text stands for "nothing found yet"; if it stays so, first and end are
        // equal and the result is empty.
        if (first == text.size()) first = start;
        end = position;
    }
    return text.substr(first, end - first);
}

std::string_view without_byte_order_marks(std::string_view text) {
    constexpr std::string_view mark = "\uFEFF";
    while (text.starts_with(mark)) text.remove_prefix(mark.size());
    return text;
}

std::string ascii_lower(std::string_view text) {
    std::string lower(text);
    for (char& c : lower) {
        if (c >= 'A' && c <= 'Z') c = static_cast<char>(c - 'A' + 'a');
    }
    return lower;
}

std::string ascii_upper(std::string_view text) {
    std::string upper(text);
    for (char& c : upper) {
        if (c >= 'a' && c <= 'z') c = static_cast<char>(c - 'a' + 'A');
    }
    return upper;
}

std::string tidy_line(std::string_view text, size_t most, std::u32string_view unwanted) {
    std::string line;
    size_t count = 0;
    bool blank_waits = false;
    for (size_t position = 0; position < text.size() && count < most;) {
        const char32_t character = next_character(text, position);
        if (is_white_space(character)) {
            // A blank is only noted here and written before the next character that is kept, so
            // runs shrink to one and none stands at either end.
            blank_waits = !line.empty();
        } else if (!is_invisible(character) && unwanted.find(character) == unwanted.npos) {
            if (blank_waits) {
                // The blank counts too, and is left out when it would take the last place: with
                // most = 4, "äää y" ends as "äää".
                if (++count == most) break;
                line += ' ';
                blank_waits = false;
            }
            append_character(line, character);
            ++count;
        }
    }
    return line;
}
