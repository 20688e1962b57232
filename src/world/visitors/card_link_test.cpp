/*
 * Checks the fragments that `card_fragment` makes for the card page, and the letters that
 * `compose_santa_letter` writes from the user's counts, name, hour and seed. The helper `letter`
 * fills in a name, an hour and a seed, so that a test gives only what it is about.
 */
#include "world/visitors/card_link.h"
#include "world/visitors/santa_letter.h"

#include <gtest/gtest.h>

#include <array>
#include <set>

namespace {

using Stats = std::array<uint32_t, 6>;

std::string letter(const Stats& stats, std::string_view name = "Ada", int hour = 9, uint64_t seed = 1) {
    return compose_santa_letter(name, stats, hour, seed);
}

bool tells(const std::string& text, std::string_view words) {
    return text.find(words) != text.npos;
}

}  // namespace

TEST(CardLink, TellsThePageWhatToShow) {
    const auto fragment = [](UiRequestKind kind, uint64_t number, std::string text) {
        return card_fragment({kind, number, std::move(text)});
    };
    EXPECT_EQ(fragment(UiRequestKind::CardPage, 0, ""), "");
    EXPECT_EQ(fragment(UiRequestKind::SantaLetter, 7, ""), "#letter=7");
    EXPECT_EQ(fragment(UiRequestKind::WishReply, 3, ""), "#reply=3");
    // Encoding goes by bytes, so the one letter "é" takes two escapes.
    EXPECT_EQ(fragment(UiRequestKind::UserWish, 0, "a é!\"%"), "#mywish=a%20%C3%A9%21%22%25");
    EXPECT_EQ(fragment(UiRequestKind::LetterText, 0, "Dear\n<b>"), "#myletter=Dear%0A%3Cb%3E");
}

TEST(CardLink, AnswersDistressWithCare) {
    const auto cares = [](std::string wish) {
        return card_fragment({UiRequestKind::UserWish, 0, std::move(wish)}) == "#care=1";
    };
    // Case, punctuation, curly quotes and runs of blanks must not hide a phrase.
    for (const char* wish : {"I want to die", "i WANT to... die!", "Self-Harm!", "“suicide”", "आत्महत्या",
                             "मरना चाहता हूँ।", "जीना नहीं चाहती", "no  reason\tto live"}) {
        EXPECT_TRUE(cares(wish)) << wish;
    }
    // Near misses: a phrase has to match to the end of its last word, and "selfharm" lacks the
    // hyphen or blank.
    for (const char* wish : {"I want to dine", "selfharm", "a new dice", "नया साल", ""})
        EXPECT_FALSE(cares(wish)) << wish;
}

TEST(SantaLetter, TellsOfWhatTheUserDidMost) {
    const std::string busy = letter({12, 1, 2, 5, 100, 6});
    EXPECT_TRUE(busy.starts_with("Dear Ada,\n\n"));
    EXPECT_TRUE(busy.ends_with("\nSanta"));
    EXPECT_TRUE(tells(busy, "fox"));
    EXPECT_TRUE(tells(busy, "a dozen snowmen"));
    // Fits "Trees" as well as "trees", wherever the word stands in its sentence.
    EXPECT_TRUE(tells(busy, "rees"));
    EXPECT_FALSE(tells(busy, "bell"));
    EXPECT_LT(busy.find("fox"), busy.find("a dozen"));
    EXPECT_TRUE(tells(busy, "Six days in a row now!"));
    EXPECT_TRUE(tells(letter({0, 0, 0, 0, 0, 7}), "visited the snow 7 days"));
    // A single day makes no row.
    EXPECT_FALSE(tells(letter({1, 0, 0, 0, 0, 1}), "in a row"));
}

TEST(SantaLetter, IsTheSameForTheSameDayOnly) {
    std::set<std::string> letters;
    for (uint64_t seed = 0; seed < 40; ++seed) {
        letters.insert(letter({}, "", 3, seed));
        // A name without letters counts as no name, and the hours 3 and 23 give the same letter.
        EXPECT_EQ(letter({}, "", 3, seed), letter({}, " <> ", 23, seed));
    }
    // Different seeds may give the same letter, so 40 different ones aren't asked for.
    EXPECT_GT(letters.size(), 20u);
    EXPECT_TRUE(letters.begin()->starts_with("Dear friend,\n\n"));
}
