/*
 * Checks the text form of Settings: what settings_text writes, what parse_settings accepts, and
 * that the two agree. The tables of lenient input and older key names go through read_back, which
 * parses a text, writes the resulting settings out again and picks one key. Expected values are
 * therefore in the writer's spelling, such as "0" for "No". A rejected value shows up as the start
 * value or as an earlier good line, and the first test fixes what the start values are.
 */
#include "config/settings_file.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <limits>

namespace {

// Puts a line break before both the text and the key, so the first line is found like the others
// and "volume" doesn't match inside "sfx_volume=". A key on several lines gives the first of them;
// a missing key gives "(none)", which can be told from an empty value.
std::string value_in(const std::string& text, std::string_view key) {
    const std::string start = "\n" + std::string(key) + "=";
    const std::string lines = "\n" + text;
    const size_t found = lines.find(start);
    if (found == lines.npos) return "(none)";
    const size_t value = found + start.size();
    // On a last line without a line break, find gives npos; the count is then still larger than
    // what is left, and substr takes the rest.
    return lines.substr(value, lines.find('\n', value) - value);
}

// What a text makes of one key, written again.
std::string read_back(std::string_view text, std::string_view key) {
    return value_in(settings_text(parse_settings(text).settings), key);
}

}  // namespace

TEST(SettingsText, StartValues) {
    // Comparing the whole text fixes the order of the keys and the number of digits too: three for
    // amount, two for drift_depth. orig_wallpaper_pos and orig_wallpaper_mon have no line here, as
    // nothing is remembered yet.
    EXPECT_EQ(settings_text({}),
              "enabled=1\nseason=winter\npreset=gentle\namount=0.450\nsize=0.500\nspeed=0.420\nwind=0.120\n"
              "opacity=1.000\npile_on_windows=1\nsnow_on_icons=0\navoid_cursor=1\nroll_snowballs=1\nfrosty_corners=1\n"
              "icicles=1\nfireworks=0\nlightning=1\nfox_on=1\nslingshot_on=0\nfairy_lights=0\nsound_fx=0\n"
              "sfx_volume=0.250\nambience_on=0\nambience_volume=0.250\npause_fullscreen=1\npause_excluded=1\n"
              "campfire_on=0\ncocoa_mug_on=0\nwinter_wand=0\nlaser_on=0\nmusic_sync=0\nauto_weather=0\nauto_sunset=0\n"
              "ice_brush_on=0\nfoggy_glass_on=0\nyeti_on=0\nstory_mode=1\ncute_pet_on=1\ncute_pet_idx=0\n"
              "pet_friends=0\naccessory=none\n"
              "cute_pet_wardrobe=none,none,none,none,none,none,none,none,none,none,none\nvisitor=both\n"
              "visit_freq=15m\nchar_size=auto\nlaunch_at_startup=0\norig_wallpaper=\nwallpaper_idx=0,0,0,0,0,0,0,0\n"
              "last_gift_day=0\nfirst_run_done=0\npanel_more_weather=0\npanel_more_toys=0\npanel_more_settings=0\n"
              "snow_behind_windows=0\nkeep_active_clear=0\ngolden_snow=1\nwind_style=breeze\nwish_text=\n"
              "santa_visits=december\nsanta_name=\nplay_stats=0,0,0,0,0,0,0\ntips_seen=0\nauto_update_check=1\n"
              "last_update_check=0\nscreens=all\nscreens_off=\nreduce_motion=auto\ndrift_depth=1.00\n"
              "fox_visit_mins=0\npause_hotkey=Ctrl+Alt+P\n");
}

TEST(SettingsText, WritesNothingOutOfRange) {
    Settings settings;
    settings.amount = 1.7f;
    // NaN lies on neither side of a limit, so the start value 0.500 is expected and not an end of
    // the range.
    settings.size = std::numeric_limits<float>::quiet_NaN();
    settings.wind = -3.0f;
    settings.opacity = 0.05f;
    settings.drift_depth = 2.5f;
    settings.cute_pet_idx = 14;
    // Unlike the numbers above, this isn't moved to the nearest limit: 15 isn't an accepted
    // interval and becomes 0, while 10, 20 and 40 are kept in the tests below.
    settings.fox_visit_mins = 15;
    settings.pause_hotkey = "Shift+P";
    settings.orig_wallpaper = "/home/a\nb\r.png";
    settings.orig_wallpaper_pos = 9;
    // Two of the four pairs have to vanish: a tab separates monitor and path on the line, so a
    // name can't contain one, and the byte FF doesn't occur in UTF-8.
    settings.orig_wallpaper_mon = {{"DP-1", "/a.png"}, {"DP\t2", "/b.png"}, {"DP-3", "/\xFF.png"}, {"DP-4", "/d.png"}};
    const std::string text = settings_text(settings);
    for (const auto& [key, value] : std::initializer_list<std::pair<std::string_view, std::string_view>>{
             {"amount", "1.000"},
             {"size", "0.500"},
             {"wind", "-1.000"},
             {"opacity", "0.150"},
             {"drift_depth", "1.60"},
             {"cute_pet_idx", "10"},
             {"fox_visit_mins", "0"},
             {"pause_hotkey", "Ctrl+Alt+P"},
             {"orig_wallpaper", "/home/ab.png"},
         }) {
        EXPECT_EQ(value_in(text, key), value) << key;
    }
    // The position 9 is limited to 5, and the lines for the remembered desktop follow the last
    // regular key.
    EXPECT_TRUE(
        text.ends_with("pause_hotkey=Ctrl+Alt+P\norig_wallpaper_pos=5\norig_wallpaper_mon=DP-1\t/a.png\n"
                       "orig_wallpaper_mon=DP-4\t/d.png\n"));

    // A file name may hold any byte; the file must stay readable.
    settings.orig_wallpaper = "/home/\xFF.png";
    // Line breaks were cut out of the path above and the rest kept; a byte that isn't UTF-8
    // empties the whole value.
    EXPECT_EQ(value_in(settings_text(settings), "orig_wallpaper"), "");
}

TEST(SettingsText, ReadsWhatItWrites) {
    Settings settings;
    settings.apply_cozy_winter();
    settings.season = WeatherEffect::Starfall;
    settings.visitor = VisitorMode::Snowplow;
    settings.visit_freq = VisitFrequency::EveryMinute;
    settings.char_size = CharSize::Small;
    settings.wind_style = WindStyle::Gusty;
    settings.santa_visits = SantaVisits::Always;
    settings.screens = ScreensMode::Choose;
    settings.reduce_motion = ReduceMotion::Off;
    // The largest 32-bit number, and the top bit in tips_seen below, would be lost if either went
    // through a signed int.
    settings.wallpaper_idx = {4294967295, 1, 2, 3, 4, 5, 6, 7};
    settings.last_gift_day = 20000;
    settings.play_stats = {1, 2, 3, 4, 5, 6, 20000};
    settings.tips_seen = 0x80000001;
    settings.last_update_check = 1760000000;
    // Contains the characters that separate keys or start comments elsewhere; the value has to run
    // from the first "=" to the end of the line.
    settings.wish_text = "a sledge = fun; #1 für mich";
    settings.santa_name = "Zoë";
    settings.screens_off = {"1920x1080@-1920,0", "1280x1024@0,-200"};
    settings.fox_visit_mins = 40;
    settings.pause_hotkey = "Ctrl+Shift+F12";
    settings.orig_wallpaper = "/home/user/my picture=1.png";
    settings.orig_wallpaper_pos = 3;
    settings.orig_wallpaper_mon = {{"DP-1", "/a b.png"}, {"DP-2", "/c.png"}};

    const std::string text = settings_text(settings);
    const ParsedSettings parsed = parse_settings(text);
    EXPECT_EQ(settings_text(parsed.settings), text);
    // The 69 keys of the start text, one orig_wallpaper_pos and two orig_wallpaper_mon lines; a
    // repeated key counts for each line.
    EXPECT_EQ(parsed.recognized_keys, 72u);
    EXPECT_FALSE(parsed.damaged);
    // Equal texts alone would also result if the writer dropped something, so values with special
    // characters or several parts are compared with the originals.
    EXPECT_EQ(parsed.settings.wish_text, settings.wish_text);
    EXPECT_EQ(parsed.settings.cute_pet_wardrobe, settings.cute_pet_wardrobe);
    EXPECT_EQ(parsed.settings.orig_wallpaper_mon, settings.orig_wallpaper_mon);
}

TEST(SettingsText, ReadsLeniently) {
    struct Case {
        std::string_view text;
        std::string_view key;
        std::string_view written;
    };
    // An unreadable value mostly leaves what was there: "lightning=maybe" keeps the 0 before it,
    // and "amount=0,7" the start value. Numbers beyond a limit are moved to it, but fox_visit_mins
    // keeps 10 when 15 and 300 follow. tips_seen falls back to 0 on -1, whereas last_gift_day
    // keeps 5. In lists with fixed places a bad piece becomes 0 or none without shifting the rest,
    // so "3,,x, 7" has 7 in the fourth place; screens_off drops the bad label instead.
    for (const Case& c : {
             Case{"lightning=No", "lightning", "0"},
             Case{"lightning=0\nlightning=maybe", "lightning", "0"},
             Case{"Lightning=0", "lightning", "1"},
             Case{"auto_update_check=off", "auto_update_check", "1"},
             Case{"auto_update_check=FALSE", "auto_update_check", "0"},
             Case{"season=snow", "season", "winter"},
             Case{"season= Blossom ", "season", "sakura"},
             Case{"preset=cozy\npreset=stormy", "preset", "gentle"},
             Case{"amount=2", "amount", "1.000"},
             Case{"amount=nan", "amount", "0.450"},
             Case{"amount=", "amount", "0.450"},
             Case{"amount=0,7", "amount", "0.450"},
             Case{"amount=+.7e0", "amount", "0.700"},
             Case{"opacity=0.01", "opacity", "0.150"},
             Case{"cute_pet_idx=-3", "cute_pet_idx", "0"},
             Case{"cute_pet_idx=42", "cute_pet_idx", "10"},
             Case{"cute_pet_idx=4\ncute_pet_idx=x", "cute_pet_idx", "4"},
             Case{"fox_visit_mins=10\nfox_visit_mins=15\nfox_visit_mins=300", "fox_visit_mins", "10"},
             Case{"fox_visit_mins=+20", "fox_visit_mins", "20"},
             Case{"tips_seen=5\ntips_seen=-1", "tips_seen", "0"},
             Case{"last_gift_day=5\nlast_gift_day=-1", "last_gift_day", "5"},
             Case{"wallpaper_idx=3,,x, 7", "wallpaper_idx", "3,0,0,7,0,0,0,0"},
             Case{"play_stats=5,200000000", "play_stats", "5,100000000,0,0,0,0,0"},
             Case{"screens_off=1920x1080@0,0; bad label ;2560x1440@1920,0", "screens_off",
                  "1920x1080@0,0;2560x1440@1920,0"},
             Case{"cute_pet_wardrobe=scarf,,Tiny_Crown", "cute_pet_wardrobe",
                  "scarf,none,crown,none,none,none,none,none,none,none,none"},
             Case{"pause_hotkey=alt + control + p", "pause_hotkey", "Ctrl+Alt+P"},
             Case{"pause_hotkey=Ctrl+K\npause_hotkey=Shift+K", "pause_hotkey", "Ctrl+K"},
             Case{"orig_wallpaper_mon=A\t/1\norig_wallpaper_mon=A\t/2\norig_wallpaper_mon=B\t", "orig_wallpaper_mon",
                  "A\t/2"},
             Case{"\uFEFF\uFEFFwind_style=gusts\r\nenabled=0\r\n", "wind_style", "gusty"},
         }) {
        EXPECT_EQ(read_back(c.text, c.key), c.written) << c.text;
    }
    // The blanks in the middle shrink to one space before the text is cut to 60 characters: 30 + 1
    // + 29, so 11 of the 40 letters b are lost.
    const std::string long_wish = "wish_text=" + std::string(30, 'a') + " \t " + std::string(40, 'b');
    EXPECT_EQ(read_back(long_wish, "wish_text"), std::string(30, 'a') + " " + std::string(29, 'b'));
}

TEST(SettingsText, ACurrentKeyWinsOverItsOlderName) {
    struct Case {
        std::string_view text;
        std::string_view key;
        std::string_view written;
    };
    // The order of the lines doesn't matter between a current key and its older name. The old
    // volume feeds both sfx_volume and ambience_volume, each unless it has a line of its own. Even
    // an unreadable line counts as one: "sfx_volume=abc" blocks volume=0.3 and leaves 0.250.
    for (const Case& c : {
             Case{"thunder=0", "lightning", "0"},
             Case{"thunder=0\nlightning=1", "lightning", "1"},
             Case{"lightning=1\nthunder=0", "lightning", "1"},
             Case{"pet_idx=3\npet_species=4", "cute_pet_idx", "4"},
             Case{"sfx_volume=0.8\nvolume=0.3", "sfx_volume", "0.800"},
             Case{"sfx_volume=0.8\nvolume=0.3", "ambience_volume", "0.300"},
             Case{"sfx_volume=abc\nvolume=0.3", "sfx_volume", "0.250"},
             Case{"first_run_hello_done=0\nfirst_run_hello_done=1", "first_run_done", "0"},
         }) {
        EXPECT_EQ(read_back(c.text, c.key), c.written) << c.text;
    }
}

TEST(SettingsText, KnowsDamageAndEarlierVersions) {
    struct Case {
        std::string_view text;
        uint64_t keys;
        bool damaged;
        // The expected first_run_done. A text with known keys but no line for it counts as
        // greeted; an empty text or one without known keys doesn't.
        bool greeted;
    };
    // Comments, section headings and unknown keys are neither counted nor damage. A line without
    // "=", an empty key or a zero byte is damage, yet the good lines around it still count. The
    // length 22 is given because a view made from the bare literal would end at the zero byte,
    // after 13 characters.
    for (const Case& c : {
             Case{"", 0, false, false},
             Case{"enabled=0", 1, false, true},
             Case{"enabled=0\nfirst_run_done=0", 2, false, false},
             Case{"[main]\n; volume\n# =\nfuture_key=1\n", 0, false, false},
             Case{"volume", 0, true, false},
             Case{"enabled=1\n =1", 1, true, true},
             Case{std::string_view("enabled=1\nsea\0son=rain", 22), 1, true, true},
         }) {
        const ParsedSettings parsed = parse_settings(c.text);
        EXPECT_EQ(parsed.recognized_keys, c.keys) << c.text;
        EXPECT_EQ(parsed.damaged, c.damaged) << c.text;
        EXPECT_EQ(parsed.settings.first_run_done, c.greeted) << c.text;
    }
}
