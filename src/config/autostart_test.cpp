/*
 * Runs the startup setting against an autostart entry in a temporary configuration folder: first
 * how the entry decides the setting and when its command is replaced, then switching it on and off
 * directly.
 */
#include "config/autostart.h"

#include "platform/autostart.h"
#include "platform/process.h"
#include "platform/temporary_folder.h"

TEST(Autostart, TheDesktopsEntryDecidesAndIsMended) {
    const TemporaryFolder folder;
    setenv("XDG_CONFIG_HOME", folder.path("").c_str(), 1);
    // Both files must exist, as a command whose program is a regular file is left alone.
    folder.write("other program", "");
    folder.write("plain", "");
    const std::string here = "\"" + program_path() + "\" --startup";
    const std::string other = "\"" + folder.path("other program").string() + "\" --startup";
    const std::string unquoted = folder.path("plain").string() + " --anything";
    struct Case {
        std::optional<std::string> before;
        std::optional<std::string> after;
    };
    // The last three are mended: a program that is gone, a quote that never closes and so names no
    // program, and a folder instead of a file.
    for (const Case& c : {
             Case{{}, {}},
             Case{here, here},
             Case{other, other},
             Case{unquoted, unquoted},
             Case{"\"/gone/quillaby\" --startup", here},
             Case{"\"", here},
             Case{"\"" + folder.path("").string() + "\"", here},
         }) {
        write_autostart(c.before);
        Settings settings;
        // Starts as the opposite of the entry, so the first sync must report a change and the
        // second none.
        settings.launch_at_startup = !c.before.has_value();
        EXPECT_TRUE(sync_autostart_at_launch(settings));
        EXPECT_EQ(settings.launch_at_startup, c.before.has_value());
        EXPECT_FALSE(sync_autostart_at_launch(settings));
        EXPECT_EQ(read_autostart(), c.after);
    }
    set_launch_at_startup(true);
    EXPECT_EQ(read_autostart(), here);
    set_launch_at_startup(false);
    set_launch_at_startup(false);
    EXPECT_FALSE(read_autostart());
    unsetenv("XDG_CONFIG_HOME");
}
