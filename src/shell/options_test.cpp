/*
 * Checks parse_options from outside: the exact wording of each refusal, and what is accepted,
 * limited or passed over.
 */
#include "shell/options.h"

#include <gtest/gtest.h>

TEST(Options, TellWhatIsWrong) {
    const struct {
        std::vector<std::string_view> arguments;
        const char* error;
    } cases[] = {
        {{"--bench"}, "--bench requires <seconds>"},
        {{"--replace", "--out"}, "--out requires <path>"},
        {{"--config"}, "--config requires <path-to-ini>"},
        {{"--bench", "abc"}, "invalid --bench seconds 'abc'"},
        {{"--bench", "5s"}, "invalid --bench seconds '5s'"},
        {{"--bench", ""}, "invalid --bench seconds ''"},
        {{"--bench", "0"}, "--bench seconds must be > 0, got '0'"},
        {{"--bench", "-1"}, "--bench seconds must be > 0, got '-1'"},
        {{"--bench", "inf"}, "--bench seconds must be > 0, got 'inf'"},
        {{"--bench", "nan"}, "--bench seconds must be > 0, got 'nan'"},
    };
    for (const auto& test : cases) {
        // Empty for each case, so a message can't be left over from the one before.
        std::string error;
        EXPECT_FALSE(parse_options(test.arguments, error));
        EXPECT_EQ(error, test.error);
    }
}

TEST(Options, TakeTheLastOfEachAndPassOverOthers) {
    std::string error;
    // "-style" is unknown and skipped. The second "--out" takes "--bench" as its path, so that one
    // isn't a flag without seconds, and the path "a" is replaced.
    const auto options =
        parse_options({"--bench", "0.01", "-style", "--out", "a", "--startup", "--out", "--bench"}, error);
    ASSERT_TRUE(options) << error;
    // 0.01 is raised to the shortest time, as 1e9 below is cut to a day.
    EXPECT_FLOAT_EQ(*options->bench_seconds, 0.05f);
    EXPECT_EQ(options->out, "--bench");
    EXPECT_TRUE(options->startup);
    EXPECT_FALSE(options->replace);
    EXPECT_FLOAT_EQ(*parse_options({"--bench", "1e9"}, error)->bench_seconds, 86400.0f);
}
