/*
 * Checks the small helpers around the desktop: local time, the stamp of the last input, the
 * display scale, the reader of desktop settings and the battery check. Most tests pass made-up
 * numbers or bytes, so they need no desktop. The time zone test changes TZ for the whole process
 * and unsets it afterwards, and the battery test builds its own folder of supplies.
 */
#include "platform/desktop.h"
#include "platform/desktop_settings.h"
#include "platform/helpers.h"
#include "platform/idle_stamp.h"
#include "platform/power_supply.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <string>

using namespace std::string_literals;

TEST(LocalTime, FollowsTheTimeZone) {
    setenv("TZ", "HERE0", 1);
    const int before = local_time().hour;
    // The sign in TZ is reversed: -9 lies nine hours ahead of UTC.
    setenv("TZ", "THERE-9", 1);
    const int after = local_time().hour;
    unsetenv("TZ");
    // Adding 24 keeps the difference positive past midnight: 20 before and 5 after give 9.
    const int later = (after - before + 24) % 24;
    EXPECT_TRUE(later == 9 || later == 10) << later;  // the hour may have ended in between
}

TEST(IdleStamp, StaysWhileThereIsNoInput) {
    IdleStamp stamp;
    stamp.update(5000, 1000);
    EXPECT_EQ(stamp.last_input, 4000u);
    // 5030 - 1027 is 4003: so near to the old stamp it counts as the same input.
    stamp.update(5030, 1027);  // 3 ms off
    EXPECT_EQ(stamp.last_input, 4000u);
    stamp.update(9000, 20);
    EXPECT_EQ(stamp.last_input, 8980u);
}

TEST(IdleStamp, LivesThroughTheEndOfTheClock) {
    IdleStamp stamp;
    stamp.update(0xffffff00u, 10);
    // The clock has wrapped: 490 is a smaller number than the old stamp, 0xfffffef6, yet the newer
    // one.
    stamp.update(500, 10);
    EXPECT_EQ(stamp.last_input, 490u);
}

TEST(DisplayScale, StaysInItsRange) {
    // Without a dpi the scale is 1. Otherwise it is dpi / 96, held between 0.5 and 4: 20 would
    // give 0.21 and 480 would give 5.
    for (const auto& [dpi, scale] : {std::pair{0, 1.0f}, {48, 0.5f}, {20, 0.5f}, {144, 1.5f}, {480, 4.0f}}) {
        EXPECT_FLOAT_EQ(scale_from_dpi(dpi), scale);
    }
}

// Byte order, serial number and count; then each setting: kind, length and text of the name, serial number, value.
TEST(DesktopSettings, FindsANumberBehindOtherKinds) {
    const std::string published = "\0\0\0\0\7\0\0\0\4\0\0\0"s + "\1\0\5\0Theme\0\0\0\0\0\0\0\3\0\0\0abc\0"s +
                                  "\2\0\4\0Tint\0\0\0\0\1\1\2\2\3\3\4\4"s + "\0\0\3\0One\0\0\0\0\0\1\0\0\0"s +
                                  "\0\0\4\0Zero\0\0\0\0\0\0\0\0"s;
    EXPECT_EQ(find_setting(published, "One"), 1);
    EXPECT_EQ(find_setting(published, "Zero"), 0);
    EXPECT_EQ(find_setting(published, "Theme"), std::nullopt);
    // A name that isn't there makes the search walk through everything, so each cut hits it at
    // another place.
    for (size_t size = 0; size < published.size() - 4; ++size)
        EXPECT_EQ(find_setting(std::string_view(published).substr(0, size), "Missing"), std::nullopt);
    EXPECT_EQ(find_setting("\1\0\0\0\0\0\0\1\0\0\0\1\0\0\0\1A\0\0\0\0\0\0\0\0\0\1\0"s, "A"), 256);  // big endian
}

TEST(PowerSupply, TellsWhenTheBatteryDrains) {
    namespace fs = std::filesystem;
    const fs::path folder = fs::path(testing::TempDir()) / "power_supplies";
    const auto put = [&folder](const char* supply, const char* fact, const char* value) {
        fs::create_directories(folder / supply);
        std::ofstream(folder / supply / fact) << value << '\n';
    };
    // An earlier run may have left its files. The first check then meets a folder that doesn't
    // exist.
    fs::remove_all(folder);
    EXPECT_FALSE(discharging(folder));
    put("mouse", "type", "Battery");
    put("mouse", "scope", "Device");
    put("mouse", "status", "Discharging");
    EXPECT_FALSE(discharging(folder));
    put("BAT0", "type", "Battery");
    put("BAT0", "status", "Discharging");
    put("AC", "type", "Mains");
    put("AC", "online", "0");
    EXPECT_TRUE(discharging(folder));
    // Mains power outweighs a battery that still reports that it drains.
    put("AC", "online", "1");
    EXPECT_FALSE(discharging(folder));
    fs::remove_all(folder);
}
