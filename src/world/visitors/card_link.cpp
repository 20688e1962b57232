/*
 * Turns a request into the part of the card page's address from the "#" on. Numbers go in as they
 * are, and text is percent-encoded byte by byte. A user's wish is first split into plain words and
 * compared with the phrases of distress; on a match the fragment asks for care and the wish itself
 * is left out.
 */
#include "world/visitors/card_link.h"

#include "base/utf8.h"

#include <algorithm>
#include <array>

namespace {

// Whoever writes one of these gets a kind word and a place to call, not a game.
constexpr std::array<std::string_view, 29> words_of_distress{
    "kill myself",      "killing myself",  "suicide",          "suicidal",    "want to die",
    "wanna die",        "wish i was dead", "wish i were dead", "end my life", "end it all",
    "take my own life", "hurt myself",     "self harm",        "self-harm",   "no reason to live",
    "marna chahta",     "marna chahti",    "mar jaun",         "mar jau",     "mar jaana",
    "khudkushi",        "khud kushi",      "atmahatya",        "aatmahatya",  "जीना नहीं",
    "मरना चाहता",       "मरना चाहती",      "आत्महत्या",          "खुदकुशी",
};

// Letters, digits and the marks on them, of any script; not punctuation, symbols and emoji.
bool belongs_to_word(char32_t c) {
    struct Range {
        char32_t first;
        char32_t last;
    };
    constexpr std::array<Range, 9> others{{
        {0x80, 0xA9},
        {0xAB, 0xB1},
        {0xB6, 0xB8},
        {0xD7, 0xD7},
        {0xF7, 0xF7},
        {0x964, 0x965},
        {0x2000, 0x2BFF},
        {0x3000, 0x303F},
        {0x1F000, 0x1FAFF},
    }};
    // The hyphen counts as a letter, so "self-harm" stays one word and matches its phrase.
    if (c < 0x80) return (c >= '0' && c <= '9') || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c == '-';
    return std::ranges::none_of(others, [c](const Range& range) { return c >= range.first && c <= range.last; });
}

// In lower case, with one blank round every word.
std::string words_of(std::string_view text) {
    std::string words = " ";
    for (size_t position = 0; position < text.size();) {
        // `next_character` moves `position` on, which is what ends the loop.
        const char32_t character = next_character(text, position);
        if (belongs_to_word(character))
            append_character(words, character);
        else if (!words.ends_with(' '))
            words += ' ';
    }
    // Together with the blank at the start this lets a phrase match at either end: "i WANT to...
    // die!" becomes " i want to die ".
    if (!words.ends_with(' ')) words += ' ';
    return ascii_lower(words);
}

bool tells_of_distress(std::string_view wish) {
    const std::string words = words_of(wish);
    return std::ranges::any_of(words_of_distress, [&](std::string_view phrase) {
        // ASCII phrases must match as whole words, so "want to dine" isn't "want to die". The
        // others are found inside longer words too. The cast is needed because a byte above 0x7F
        // may be negative as a plain char.
        const bool whole_words = static_cast<unsigned char>(phrase[0]) < 0x80;
        return words.find(whole_words ? " " + std::string(phrase) + " " : std::string(phrase)) != words.npos;
    });
}

std::string escape(std::string_view text) {
    constexpr std::string_view digits = "0123456789ABCDEF";
    std::string escaped;
    for (const char c : text) {
        const bool letter_or_digit = (c >= '0' && c <= '9') || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z');
        if (letter_or_digit || c == '-' || c == '.' || c == '_' || c == '~') {
            escaped += c;
            continue;
        }
        // Unsigned, so that both halves index 0 to 15: "é" is the bytes C3 A9 and becomes
        // "%C3%A9".
        const auto byte = static_cast<unsigned char>(c);
        escaped.append({'%', digits[byte >> 4], digits[byte & 15]});
    }
    return escaped;
}

}  // namespace

std::string card_fragment(const UiRequest& request) {
    switch (request.kind) {
        case UiRequestKind::SantaLetter:
            return "#letter=" + std::to_string(request.number);
        case UiRequestKind::WishReply:
            return "#reply=" + std::to_string(request.number);
        case UiRequestKind::UserWish:
            return tells_of_distress(request.text) ? "#care=1" : "#mywish=" + escape(request.text);
        case UiRequestKind::LetterText:
            return "#myletter=" + escape(request.text);
        default:
            return "";
    }
}
