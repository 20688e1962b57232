/*
 * Checks that many spellings lead to one written form and that each key that has a name survives
 * the way to text and back. The first test goes through chosen texts, the second through a whole
 * range of key numbers.
 */
#include "config/hotkey.h"

#include <gtest/gtest.h>

TEST(Hotkey, ReadsWhatPeopleWriteAndWritesOneForm) {
    struct Case {
        std::string_view text;
        std::string_view written;  // empty = refused
    };
    // "Ctrl+F" means the letter, "Ctrl+Alt+f9" a function key, and "Ctrl+F+5" is refused because
    // the key has already come with F. F0 and F25 lie just outside the range.
    for (const Case& c : {
             Case{"ctrl+alt+p", "Ctrl+Alt+P"},
             Case{" Alt +  Ctrl + P ", "Ctrl+Alt+P"},
             Case{"Control+Super+PgDn", "Ctrl+Win+PageDown"},
             Case{"win+shift+alt+ctrl+space", "Ctrl+Alt+Shift+Win+Space"},
             Case{"Ctrl+Alt+f9", "Ctrl+Alt+F9"},
             Case{"Ctrl+F", "Ctrl+F"},
             Case{"Ctrl+Alt+;", "Ctrl+Alt+;"},
             Case{"Ctrl+ins", "Ctrl+Insert"},
             Case{"", ""},
             Case{"P", ""},
             Case{"Shift+P", ""},
             Case{"Ctrl+Alt", ""},
             Case{"Ctrl+P+Alt", ""},
             Case{"Ctrl++P", ""},
             Case{"Ctrl+Alt++", ""},
             Case{"Ctrl+Alt+F25", ""},
             Case{"Ctrl+Alt+F0", ""},
             Case{"Ctrl+F+5", ""},
             Case{"Ctrl+Alt+-", ""},
             Case{"Ctrl+ä", ""},
         }) {
        const auto hotkey = Hotkey::parse(c.text);
        EXPECT_EQ(hotkey ? hotkey->to_text() : "", c.written) << c.text;
    }
}

TEST(Hotkey, EveryKeyWithANameCanBeReadBack) {
    int keys = 0;
    for (uint32_t keysym = 0; keysym < 0x10000; ++keysym) {
        // The extra bit 16 has to be gone from the result.
        const auto hotkey = Hotkey::from_parts(KeyModifier::Ctrl | 16, keysym);
        if (!hotkey) continue;
        ++keys;
        EXPECT_EQ(hotkey->modifiers, KeyModifier::Ctrl);
        EXPECT_EQ(Hotkey::parse(hotkey->to_text()), hotkey) << hotkey->to_text();
    }
    // 41 signs, 24 F keys and 7 named keys; the number changes with the tables.
    EXPECT_EQ(keys, 72);
    EXPECT_FALSE(Hotkey::from_parts(KeyModifier::Shift, 'p'));
}
