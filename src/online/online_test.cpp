/*
 * Checks how a site's reply is judged as an update, which weather effect a sky's description
 * selects, and how long to pause between weather requests. Replies are built by hand and passed
 * straight to read_latest_version, so these tests send no request. Tables of cases drive the
 * loops, and a failing row prints its input.
 */
#include "online/live_weather.h"
#include "online/update_check.h"

#include <gtest/gtest.h>

#include <string>

TEST(UpdateCheck, ReadsWhatTheSiteSays) {
    struct Case {
        std::string value;
        UpdateResult result;
    };
    // All are compared with 1.8.0. A fourth number is refused, and 4294967296 is one more than a
    // uint32_t holds.
    const std::vector<Case> cases{
        {"1.8.1", UpdateResult::Newer},
        {"1.10.0", UpdateResult::Newer},
        {"2", UpdateResult::Newer},
        {"v1.9.0-beta", UpdateResult::Newer},
        {"1.9+b7", UpdateResult::Newer},
        {"1.8.0", UpdateResult::UpToDate},
        {" V1.8", UpdateResult::UpToDate},
        {"1.7.9", UpdateResult::UpToDate},
        {"1.9.0.1", UpdateResult::BadReply},
        {"1..0", UpdateResult::BadReply},
        {"1.", UpdateResult::BadReply},
        {"", UpdateResult::BadReply},
        {"4294967296", UpdateResult::BadReply},
        {"new", UpdateResult::BadReply},
        {std::string(33, '1'), UpdateResult::BadReply},
    };
    for (const Case& c : cases) {
        std::string version;
        // Two decoys come first: a "version" whose value is a number, and one that is itself a
        // value. Blanks around the last colon must not matter either.
        const HttpsReply reply{200, "{\"version\": 9, \"a\": \"version\", \"version\"\n:\t\"" + c.value + "\"}"};
        EXPECT_EQ(read_latest_version(reply, "1.8.0", version), c.result) << c.value;
        EXPECT_EQ(version, c.result == UpdateResult::Newer ? c.value : "");
    }
    std::string version;
    EXPECT_EQ(read_latest_version(std::nullopt, "1.8.0", version), UpdateResult::NoReply);
    EXPECT_EQ(read_latest_version(HttpsReply{404, "\"version\":\"9\""}, "1.8.0", version), UpdateResult::BadReply);
    // The closing quote is missing, so a reply that was cut short isn't taken for version 9.
    EXPECT_EQ(read_latest_version(HttpsReply{200, "\"version\":\"9"}, "1.8.0", version), UpdateResult::BadReply);
}

TEST(LiveWeather, KnowsTheWordsForEachSky) {
    const std::vector<std::pair<const char*, std::optional<WeatherEffect>>> skies{
        {"Light snow", WeatherEffect::Snow},
        {"Light rain and snow", WeatherEffect::Snow},
        {"Patchy rain nearby", WeatherEffect::Rain},
        {"Thundery outbreaks", WeatherEffect::Rain},
        {"Clear", WeatherEffect::Aurora},
        {"Partly cloudy", WeatherEffect::Autumn},
        {"Mist", WeatherEffect::Autumn},
        {"Sunny", std::nullopt},
    };
    for (const auto& [condition, weather] : skies) EXPECT_EQ(weather_of(condition), weather) << condition;
}

// Before the Wi-Fi is up the first one fails.
TEST(LiveWeather, IsAskedForAgainSoonAfterAFailure) {
    // The index is the number of failures: none gives 180, one gives 5, then it doubles up to the
    // cap.
    const std::vector<int> minutes{180, 5, 10, 20, 40, 80, 160, 180, 180};
    for (size_t failures = 0; failures < minutes.size(); ++failures) {
        EXPECT_EQ(weather_pause(static_cast<int>(failures)).count(), minutes[failures]) << failures;
    }
    EXPECT_EQ(weather_pause(1000).count(), 180);
}
