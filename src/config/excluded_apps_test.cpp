#include "config/excluded_apps.h"

#include "config/settings.h"
#include "config/temporary_folder.h"

using Apps = std::vector<std::string>;

TEST(ExcludedApps, ReadsTheUsersList) {
    struct Case {
        std::string_view text;
        Apps apps;
    };
    for (const Case& c : {
             Case{"\uFEFF  Zoom.EXE \t\r\n\r\n  # remark\r\nzoom.exe # twice", {"zoom.exe", "zoom.exe # twice"}},
             Case{"# only remarks\n\n", {}},
             Case{"", {}},
             Case{"player\n\xFF", default_excluded_apps()},
         }) {
        const TemporaryFolder folder;
        folder.write("excluded_apps.txt", c.text);
        EXPECT_EQ(load_excluded_apps(), c.apps) << c.text;
    }
}

TEST(ExcludedApps, TheFileIsMadeForTheEditorAlone) {
    const TemporaryFolder folder;
    EXPECT_EQ(load_excluded_apps(), (Apps{"obs64.exe", "zoom.exe", "ms-teams.exe", "adobe premiere pro.exe"}));
    EXPECT_EQ(folder.read("excluded_apps.txt"), "(none)");
}
