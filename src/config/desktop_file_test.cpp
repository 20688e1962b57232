/*
 * Writes desktops as text and as scene.txt in a temporary folder, and reads them back. The first
 * test fixes the exact text, the second checks that damaged files give what they can and stay
 * beside the new one, and the third covers odd values, limits and headers. Most comparisons go
 * through desktop_text, so they cover defaults and clamping as well.
 */
#include "config/desktop_file.h"

#include "platform/temporary_folder.h"

#include <limits>

TEST(SavedDesktop, KeepsWhatTheUserBuilt) {
    SavedDesktop desktop;
    desktop.screen_width = 2560;
    desktop.screen_height = 1400;
    desktop.santa_called_at = 1760000000;
    desktop.campfire_x = 420;
    desktop.trees.push_back({1280, 1352, 1.05f, {1, 0, 0, 2, 0, 0}, 2, 3, 4, 0, true, false});
    // Has no ground, so its line ends after ten values; the next snowman has one and gets an
    // eleventh.
    desktop.snowmen.push_back({-12.5f, 30, 20, 14, 0, 2, 1, 5, 3, 4});
    desktop.snowmen.push_back({700, 30, 20, 14, 0, 2, 1, 5, 3, 4, 1829});
    EXPECT_EQ(desktop_text(desktop),
              "quillaby-scene 1\nscreen 2560.00 1400.00\nsanta 1760000000\ncampfire 420.00\n"
              "tree 1280.00 1352.00 1.05 2 1 3 4 0 0 1,0,0,2,0,0\n"
              "snowman -12.50 30.00 20.00 14.00 0 2 1 5 3 4\n"
              "snowman 700.00 30.00 20.00 14.00 0 2 1 5 3 4 1829.00\n");

    const TemporaryFolder folder;
    EXPECT_FALSE(load_desktop());
    EXPECT_TRUE(write_desktop(desktop));
    EXPECT_EQ(load_desktop(), desktop);
    EXPECT_EQ(folder.read("scene.tmp"), "(none)");
    // The file on disk is in order, but `unread` keeps it as a whole before the empty desktop
    // replaces it.
    EXPECT_TRUE(write_desktop({}, true));
    EXPECT_EQ(folder.read("scene.damaged.txt"), desktop_text(desktop));

    desktop.trees[0].x = std::numeric_limits<float>::infinity();
    EXPECT_NE(desktop_text(desktop).find("\ntree 0 1352.00"), std::string::npos);
}

// One stray byte: the rest is read, and the old file stays beside the new one.
TEST(SavedDesktop, LosesNothingToDamage) {
    const std::string header = "quillaby-scene 1\n";
    const std::string screen = "screen 1920.00 1080.00\nsanta 7\n";
    const std::string tree = "tree 500.00 1080.00 1.05 0 1 0 0 0 0 0,0,0,0,0,0\n";
    const std::string snowman = "snowman 900.00 22.00 16.00 12.00 0 2 1 0 0 0\n";
    struct Case {
        const char* what;
        std::string text;
        size_t trees;
        size_t snowmen;
        bool kept;
    };
    // "at the end" loses no tree or snowman, yet the stray byte isn't written back, so the texts
    // differ and the old one is kept. In "cut off" the snowman lacks two radii and is dropped.
    // "another version" isn't read at all, so an empty desktop replaces it.
    for (const Case& c : {
             Case{"whole", header + screen + tree + snowman, 1, 1, false},
             Case{"in the header", "quillaby-sc\xffne 1\n" + screen + tree + snowman, 1, 1, true},
             Case{"in a tree", header + screen + "tree 50\xff.00 1080.00 1.05\n" + snowman, 0, 1, true},
             Case{"at the end", header + screen + tree + snowman + "\x80", 1, 1, true},
             Case{"cut off", header + screen + tree + "snowman 900.00 22", 1, 0, true},
             Case{"another version", "quillaby-scene 2\n" + tree, 0, 0, true},
         }) {
        const TemporaryFolder folder;
        folder.write("scene.txt", c.text);
        const SavedDesktop desktop = load_desktop().value_or(SavedDesktop{});
        EXPECT_EQ(desktop.trees.size(), c.trees) << c.what;
        EXPECT_EQ(desktop.snowmen.size(), c.snowmen) << c.what;
        // The second write finds what the first has just written and must leave the kept copy
        // alone.
        EXPECT_TRUE(write_desktop(desktop) && write_desktop(desktop));
        EXPECT_EQ(folder.read("scene.txt"), desktop_text(desktop)) << c.what;
        EXPECT_EQ(folder.read("scene.damaged.txt"), c.kept ? c.text : "(none)") << c.what;
    }
}

TEST(SavedDesktop, ReadsLeniently) {
    struct Case {
        std::string_view lines;
        std::string_view understood;
    };
    // A required number that is missing or unreadable drops the line, and "Tree" is no keyword.
    // Other values are pulled into range: scale 5 becomes 1.8 and .1 becomes 0.6, radius 2 becomes
    // 4 and 100 becomes 60.
    for (const Case& c : {
             Case{"", ""},
             Case{"santa 7\nsanta -5", ""},
             Case{"tree 1 2\nTree 1 2 1\ntree 1 nan 1\ntree", ""},
             Case{"tree  1\t2 5 9", "tree 1.00 2.00 1.80 5 1 0 0 0 0 0,0,0,0,0,0\n"},
             Case{"tree 1 2 .1 x 0 256 -1 3 7 9,1,,x,2,3,4 more", "tree 1.00 2.00 0.60 0 0 0 0 3 1 4,1,0,0,2,3\n"},
             Case{"snowman 5 2 100 30", "snowman 5.00 4.00 60.00 30.00 0 2 1 0 0 0\n"},
             Case{"snowman 5 9 9 9 1 1 1 1 7 8", "snowman 5.00 9.00 9.00 9.00 1 1 1 1 3 2\n"},
         }) {
        // The byte order mark before the header and the blank behind it must not matter.
        const auto desktop = parse_desktop("\uFEFFquillaby-scene 1 \n" + std::string(c.lines));
        ASSERT_TRUE(desktop);
        EXPECT_EQ(desktop_text(*desktop), "quillaby-scene 1\nscreen 0.00 0.00\nsanta 0\n" + std::string(c.understood))
            << c.lines;
    }
    // Lines are split at the line feed alone, so the carriage return has to count as white space.
    // An infinite width is refused and leaves 0, while the height beside it is still read.
    const auto desktop = parse_desktop("quillaby-scene 1\r\nscreen inf 900\r\nsanta +42\r\n");
    ASSERT_TRUE(desktop);
    EXPECT_EQ(desktop->screen_width, 0.0f);
    EXPECT_EQ(desktop->screen_height, 900.0f);
    EXPECT_EQ(desktop->santa_called_at, 42u);

    std::string crowd = "quillaby-scene 1\n";
    // Twenty of each go in; those past the limits of 3 and 12 are passed over without failing the
    // rest.
    for (int i = 0; i < 20; ++i) crowd += "tree 1 2 1\nsnowman 1 9 9 9\n";
    EXPECT_EQ(parse_desktop(crowd)->trees.size(), 3u);
    EXPECT_EQ(parse_desktop(crowd)->snowmen.size(), 12u);

    EXPECT_FALSE(parse_desktop(""));
    EXPECT_FALSE(parse_desktop("quillaby-scene 2\nsanta 7\n"));
}
