/*
 * Checks which list results from a given file, and that loading alone makes no file. Each case
 * writes its text into a temporary folder of its own and loads it from there, so the reading, the
 * UTF-8 check and the parsing are tested together.
 */
#include "config/excluded_apps.h"

#include "platform/temporary_folder.h"

using Apps = std::vector<std::string>;

TEST(ExcludedApps, ReadsTheUsersList) {
    // Written out in full rather than built by the code under test, so that a change to the shared
    // heading shows up here.
    const std::string first_list =
        "# Quillaby App Exclusion List\r\n"
        "# Add one executable name (e.g. zoom.exe) or window title keyword per line.\r\n"
        "# When any listed app is focused, desktop effects auto-pause.\r\n"
        "# Save this file and Quillaby will reload it automatically.\r\n"
        "\r\nobs64.exe\r\nzoom.exe\r\nms-teams.exe\r\nadobe premiere pro.exe\r\n";
    struct Case {
        std::string text;
        Apps apps;
    };
    // The byte FF is never valid UTF-8, so that file is passed over whole, "player" included. One
    // line added to the first list makes it the user's own, and its old entries then count.
    for (const Case& c : {
             Case{"\uFEFF  Zoom.EXE \t\r\n\r\n  # remark\r\nzoom.exe # twice", {"zoom.exe", "zoom.exe # twice"}},
             Case{"# only remarks\n\n", {}},
             Case{"", {}},
             Case{"player\n\xFF", default_excluded_apps()},
             Case{first_list, default_excluded_apps()},  // nobody has changed it
             Case{first_list + "zoom\r\n", {"obs64.exe", "zoom.exe", "ms-teams.exe", "adobe premiere pro.exe", "zoom"}},
         }) {
        const TemporaryFolder folder;
        folder.write("excluded_apps.txt", c.text);
        EXPECT_EQ(load_excluded_apps(), c.apps) << c.text;
    }
}

TEST(ExcludedApps, TheFileIsMadeForTheEditorAlone) {
    const TemporaryFolder folder;
    EXPECT_EQ(load_excluded_apps(), (Apps{"obs", "zoom", "teams-for-linux", "kdenlive"}));
    EXPECT_EQ(folder.read("excluded_apps.txt"), "(none)");
}
