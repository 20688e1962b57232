/*
 * Checks the UTF-8 helpers with round trips and with malformed, padded and unwanted characters,
 * and also the day count of base/dates.h.
 */
#include "base/utf8.h"

#include "base/dates.h"

#include <gtest/gtest.h>

TEST(Utf8, ReadsWhatItWrites) {
    // Covers each encoded length from one to four bytes, and U+FFFD itself, which must not be
    // taken for an error.
    for (const char32_t character : {U'a', U'é', U'…', U'\uFFFD', U'\U0001F98A'}) {
        std::string text;
        append_character(text, character);
        size_t position = 0;
        EXPECT_EQ(next_character(text, position), character);
        EXPECT_EQ(position, text.size());
        EXPECT_FALSE(find_malformed(text));
    }
}

TEST(Utf8, MalformedBytesStandAloneAndNeverRunPastTheEnd) {
    struct Case {
        std::string_view text;
        size_t characters;
        size_t malformed;
    };
    // Each rejected byte counts as one character: in the overlong case both bytes after the "a"
    // are refused one by one, which makes 3, and the first of them stands at 1.
    for (const Case& c : {
             Case{"ab\xC3", 3, 2},            // cut short
             Case{"\xF0\x9F\xA6", 3, 0},      // cut short
             Case{"a\xC0\xAF", 3, 1},         // overlong
             Case{"\xED\xA0\x80", 3, 0},      // surrogate
             Case{"\xF4\x90\x80\x80", 4, 0},  // beyond the last character
             Case{"\x80z", 2, 0},             // continuation without a start
         }) {
        EXPECT_EQ(count_characters(c.text), c.characters);
        EXPECT_EQ(find_malformed(c.text), c.malformed);
    }
}

TEST(Utf8, TrimsEveryKindOfWhiteSpace) {
    EXPECT_EQ(trimmed("\u3000\t a b\u00A0\r\n"), "a b");
    EXPECT_EQ(trimmed(" \u2003 "), "");
}

TEST(Utf8, TidiesNames) {
    EXPECT_EQ(tidy_line("  Anna \t\u00A0 Lena\t", 24), "Anna Lena");
    EXPECT_EQ(tidy_line(" < > ", 24, U"<>"), "");
    EXPECT_EQ(tidy_line("a\u200B<b>\x01\u202Ec", 24, U"<>"), "abc");
    EXPECT_EQ(tidy_line("äääää", 4), "ääää");
    EXPECT_EQ(tidy_line("äää y", 4), "äää");
}

TEST(Dates, CountDaysSince1970) {
    EXPECT_EQ(days_from_civil(1970, 1, 1), 0u);
    EXPECT_EQ(days_from_civil(2024, 12, 25), 20082u);
    // The day before 1970 gives 0, month 0 and day 0 count as 1, and a day past the month's end
    // runs on into the next month.
    EXPECT_EQ(days_from_civil(1969, 12, 31), 0u);
    EXPECT_EQ(days_from_civil(2024, 0, 0), days_from_civil(2024, 1, 1));
    EXPECT_EQ(days_from_civil(2023, 2, 31), days_from_civil(2023, 3, 3));
}
