/*
 * Pins the exact text of a shared look and what import makes of texts that were altered by hand.
 * The lenient cases compare looks by exporting them again, so one string shows all the fields that
 * a code carries.
 */
#include "config/preset_code.h"

#include <gtest/gtest.h>

#include <limits>

TEST(PresetCode, SharesALook) {
    Settings settings;
    settings.season = WeatherEffect::Rain;
    settings.wind = -0.125f;
    // -0.125 is -12.5 percent, and std::round takes halves away from zero, hence -13.
    EXPECT_EQ(preset_code_export(settings), "QUILLABY1:RAIN:45:50:42:-13:100");

    Settings other;
    EXPECT_TRUE(preset_code_import(other, " \r\n" + preset_code_export(settings) + "\n"));
    EXPECT_EQ(other.season, WeatherEffect::Rain);
    EXPECT_EQ(other.preset, Preset::Custom);
    EXPECT_FLOAT_EQ(other.wind, -0.13f);

    // Neither value fits a whole number: NaN is written as 0, and 1e30 stops at the largest
    // int32_t.
    settings.amount = std::numeric_limits<float>::quiet_NaN();
    settings.size = 1e30f;
    EXPECT_EQ(preset_code_export(settings), "QUILLABY1:RAIN:0:2147483647:42:-13:100");
}

TEST(PresetCode, ReadsLeniently) {
    struct Case {
        std::string_view code;
        std::string_view look;  // empty = refused
    };
    for (const Case& c : {
             Case{"QUILLABY1:Rain:250:0:50:-300:5", "QUILLABY1:RAIN:100:10:50:-100:15"},
             Case{"QUILLABY1: RAIN:1:50:abc:0:inf", "QUILLABY1:SNOW:1:50:42:0:100"},
             Case{"QUILLABY1::::::", "QUILLABY1:SNOW:45:50:42:12:100"},
             Case{"QUILLABY1:RAIN:45:50:42:12", ""},
             Case{"QUILLABY1:RAIN:45:50:42:12:100:", ""},
             Case{"quillaby1:RAIN:45:50:42:12:100", ""},
             Case{"", ""},
         }) {
        Settings settings;
        // Differs from the Snow fallback, so a season that import replaced can be told from one it
        // left alone.
        settings.season = WeatherEffect::Aurora;
        const std::string before = preset_code_export(settings);
        const bool accepted = preset_code_import(settings, c.code);
        EXPECT_EQ(accepted, !c.look.empty()) << c.code;
        EXPECT_EQ(preset_code_export(settings), accepted ? c.look : before) << c.code;
    }
}
