/*
 * Writes two pages into a temporary downloads folder and looks at what remains.
 */
#include "shell/card_export.h"
#include "config/files.h"
#include "platform/temporary_folder.h"

#include <gtest/gtest.h>

#include <cstdlib>

namespace fs = std::filesystem;

TEST(CardExport, LiesAmongTheDownloadsForItsOwnerAlone) {
    const TemporaryFolder folder;
    const fs::path downloads = folder.path("Téléchargements");
    folder.write("user-dirs.dirs", "XDG_DOWNLOAD_DIR=\"" + downloads.string() + "\"\n");
    // Sends the search for the downloads folder to the file written above, away from the user's
    // real one.
    setenv("XDG_CONFIG_HOME", folder.path("").c_str(), 1);
    write_card_page({UiRequestKind::LetterText, 0, "Dear Ada"});
    const auto page = write_card_page({UiRequestKind::WishReply, 3, ""});
    // Comes before the checks, since a failing `ASSERT_EQ` leaves the test at once.
    unsetenv("XDG_CONFIG_HOME");

    ASSERT_EQ(page, downloads / "Quillaby" / "snow_card.html");
    EXPECT_EQ(fs::status(page->parent_path()).permissions(), fs::perms::owner_all);
    // Two pages were written, but the second replaced the first.
    EXPECT_EQ(std::distance(fs::directory_iterator(page->parent_path()), {}), 1);
    const std::string text = read_text_file(*page).value();
    EXPECT_NE(text.find("\"#reply=3\""), text.npos);
    EXPECT_EQ(text.find("Ada"), text.npos) << "the last letter is gone";
}
