/*
 * Writes, changes and reads back the log-on entry in a temporary configuration folder, checking
 * both the file's text and what the functions report.
 */
#include "platform/autostart.h"

#include "platform/temporary_folder.h"

TEST(AutostartEntry, KeepsEverySignOfACommandAndSeesThatItIsOff) {
    const TemporaryFolder folder;
    setenv("XDG_CONFIG_HOME", folder.path("").c_str(), 1);
    const std::string command = R"("/home/Zoë/100% $snow/a\b`c/quillaby" --startup)";
    EXPECT_TRUE(write_autostart(command));
    EXPECT_EQ(read_autostart(), command);
    EXPECT_FALSE(autostart_blocked());

    const std::string entry = folder.read("autostart/quillaby.desktop");
    // A percent sign is doubled, dollar and backtick get two backslashes in front, and one
    // backslash becomes four.
    EXPECT_NE(entry.find(R"(Exec="/home/Zoë/100%% \\$snow/a\\\\b\\`c/quillaby" --startup)"), entry.npos) << entry;
    // The second Hidden belongs to another group, so it must not cancel the first.
    folder.write("autostart/quillaby.desktop", entry + "Hidden=true\n[Desktop Action x]\nHidden=false\n");
    EXPECT_TRUE(autostart_blocked());

    // The program has moved: it stays off.
    EXPECT_TRUE(change_autostart("\"/new place/quillaby\" --startup"));
    EXPECT_EQ(read_autostart(), "\"/new place/quillaby\" --startup");
    EXPECT_TRUE(autostart_blocked());
    EXPECT_TRUE(write_autostart(command));
    EXPECT_FALSE(autostart_blocked());
    unsetenv("XDG_CONFIG_HOME");
}
