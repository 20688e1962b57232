/*
 * Puts loading and saving of the settings to the test on real files in temporary folders. Settings
 * stamped with a number are saved or written by hand, then files are damaged, cut, linked or moved
 * away, and the number that load_settings returns tells which file it took. The notice is state
 * shared by the whole process, so a test reads it right after the call it asks about. Some tests
 * also change the process itself, with a limit on file size or a child that gets killed.
 */
#include "config/settings_file.h"

#include "config/files.h"
#include "config/season_clock.h"
#include "platform/temporary_folder.h"

#include <sys/resource.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <random>
#include <thread>

namespace {

// One number goes into three settings that stand at different places in the file, so a text put
// together from two saves gives itself away.
Settings numbered(uint32_t number) {
    Settings settings;
    settings.tips_seen = number;
    settings.last_gift_day = number;
    settings.wish_text = "wish " + std::to_string(number);
    return settings;
}

// Rebuilds the settings from tips_seen alone and compares the whole text, so one differing setting
// is enough for false.
bool is_numbered(const Settings& settings) {
    return settings_text(settings) == settings_text(numbered(settings.tips_seen));
}

// Boils the notice down to its first matching word, tried in this order. A text with none of the
// words comes back whole, so a failed comparison shows it.
std::string notice_kind() {
    const std::string notice = get_settings_notice().value_or("none");
    for (const char* kind : {"restored", "kept", "default"}) {
        if (notice.find(kind) != notice.npos) return kind;
    }
    return notice;
}

// As long as it lives, this process can write no file beyond so many bytes, like on a full disk.
class FullDisk {
public:
    explicit FullDisk(rlim_t bytes) {
        getrlimit(RLIMIT_FSIZE, &before_);
        // Only the soft limit goes down. The hard one stays, because a process without privileges
        // couldn't raise it again in the destructor.
        const rlimit tight{bytes, before_.rlim_max};
        setrlimit(RLIMIT_FSIZE, &tight);
        // A write beyond the limit raises SIGXFSZ, which ends the process by default. Ignored, it
        // lets the write fail with an error instead.
        handler_ = std::signal(SIGXFSZ, SIG_IGN);
    }
    ~FullDisk() {
        // The limit goes back first, so no write meets the tight one with the old handler in
        // place.
        setrlimit(RLIMIT_FSIZE, &before_);
        std::signal(SIGXFSZ, handler_);
    }

private:
    rlimit before_{};
    void (*handler_)(int) = nullptr;
};

}  // namespace

TEST(SettingsFile, StartsWithWhatIsLeft) {
    const std::string good = settings_text(numbered(1));
    const std::string old = settings_text(numbered(2));
    // The second line has no '=', which marks the text as damaged, while the first still counts as
    // a recognized key. That separates "kept" from "default" when there is no backup.
    const std::string half = "tips_seen=1\nvolume\n";
    struct Case {
        std::string name;
        std::optional<std::string> file;
        std::optional<std::string> backup;
        uint32_t number;
        std::string notice;
    };
    // An optional without a value means that the file isn't there at all, which differs from an
    // empty one: with no files it is a first run without a notice, while an empty file calls for
    // the backup.
    for (const Case& c : {
             Case{"first run", {}, {}, 0, "none"},
             Case{"whole", good, old, 1, "none"},
             Case{"missing", {}, old, 2, "restored"},
             Case{"both lost", {}, "garbage", 0, "default"},
             Case{"zeroed", std::string(400, '\0'), old, 2, "restored"},
             Case{"zeroed, no backup", std::string(400, '\0'), {}, 0, "default"},
             Case{"empty", "", old, 2, "restored"},
             Case{"damaged", half, old, 2, "restored"},
             Case{"damaged, no backup", half, {}, 1, "kept"},
             Case{"damaged twice", half, half, 1, "restored"},
             Case{"not UTF-8", good + "\xFF", {}, 0, "default"},
         }) {
        const TemporaryFolder folder;
        if (c.file) folder.write("settings.ini", *c.file);
        if (c.backup) folder.write("settings.ini.bak", *c.backup);
        // Loading has to come before the look at the notice, which tells how this very load went.
        EXPECT_EQ(load_settings().tips_seen, c.number) << c.name;
        EXPECT_EQ(notice_kind(), c.notice) << c.name;
    }
}

TEST(SettingsFile, AnUnreadableFileGivesWayToTheBackupAndIsKept) {
    const auto make_folder = [](const std::string& path) { return mkdir(path.c_str(), 0700); };
    // Opening such a pipe for reading normally blocks until a writer comes, so this case would
    // hang if loading simply waited.
    const auto make_pipe = [](const std::string& path) { return mkfifo(path.c_str(), 0600); };  // nobody writes to it
    // The plus turns each lambda into a plain function pointer. Without it the two have different
    // types and fit no common list.
    for (int (*const make)(const std::string&) : {+make_folder, +make_pipe}) {
        const TemporaryFolder folder;
        make(folder.path("settings.ini").string());
        EXPECT_EQ(load_settings().tips_seen, 0u);
        EXPECT_EQ(notice_kind(), "default");
        folder.write("settings.ini.bak", settings_text(numbered(3)));
        EXPECT_EQ(load_settings().tips_seen, 3u);
        EXPECT_EQ(notice_kind(), "restored");
        // A rename can't put a file in a folder's place, so the save has to move the unreadable
        // thing aside first.
        save_settings(numbered(4));
        EXPECT_EQ(load_settings().tips_seen, 4u);
        EXPECT_TRUE(std::filesystem::exists(folder.path("settings.damaged.ini"))) << "it may hold more";
    }
}

TEST(SettingsFile, ADiskThatComesAfterTheStartLosesNothing) {
    for (const std::string link : {"", "nowhere", "Quillaby"}) {  // an empty folder until then, nothing, no answer
        const TemporaryFolder folder;
        save_settings(numbered(1));
        // The new name lies beside the old one, so a rename moves the folder with all its files
        // and a second one brings it back.
        const std::filesystem::path own = folder.path("").parent_path(), away = own.string() + ".away";
        std::filesystem::rename(own, away);
        if (link.empty()) {
            std::filesystem::create_directory(own);
        } else {
            std::filesystem::create_symlink(link, own);
        }
        EXPECT_EQ(load_settings().tips_seen, 0u);
        // Only the empty folder takes the write. Behind either link there is nothing to write
        // into, and the caller must hear of it.
        EXPECT_EQ(write_settings(numbered(2)), link.empty());
        // This removes a link itself, not what it points to. It must be gone before the real
        // folder can take its name back.
        std::filesystem::remove_all(own);
        std::filesystem::rename(away, own);
        // The file with number 1 turns up again although the load never saw it. This write must
        // set it aside rather than replace it, as the check of settings.damaged.ini shows.
        EXPECT_TRUE(write_settings(numbered(2)));
        EXPECT_EQ(notice_kind(), link == "Quillaby" ? "default" : "kept");
        // Cleared by hand, so that a notice after the next write could only come from that write.
        set_settings_notice(std::nullopt);
        EXPECT_TRUE(write_settings(numbered(3)));
        EXPECT_EQ(notice_kind(), "none") << "told once";
        EXPECT_EQ(folder.read("settings.damaged.ini"), settings_text(numbered(1)));
        EXPECT_EQ(folder.read("settings.ini"), settings_text(numbered(3)));
    }
}

TEST(SettingsFile, TheBackupFollowsOneSaveBehindAndTakesNoDamage) {
    const TemporaryFolder folder;
    // With the folder gone, the first save has to make it.
    std::filesystem::remove(folder.path(""));
    save_settings(numbered(1));
    // There is no earlier save to keep yet, so the backup starts out equal to the file.
    EXPECT_EQ(folder.read("settings.ini.bak"), settings_text(numbered(1)));
    save_settings(numbered(2));
    save_settings(numbered(3));
    EXPECT_EQ(folder.read("settings.ini"), settings_text(numbered(3)));
    EXPECT_EQ(folder.read("settings.ini.bak"), settings_text(numbered(2)));

    // The damaged file carries number 9. Were it copied to the backup like a whole one, the last
    // check would find it there instead of number 2.
    folder.write("settings.ini", "tips_seen=9\nvolume\n");
    save_settings(numbered(4));
    EXPECT_EQ(folder.read("settings.ini"), settings_text(numbered(4)));
    EXPECT_EQ(folder.read("settings.ini.bak"), settings_text(numbered(2)));
}

// The power may fail at night.
TEST(SettingsFile, HasTheLookOfTheDayAllNight) {
    Settings settings = numbered(1);
    settings.auto_sunset = true;
    settings.season = WeatherEffect::Rain;
    settings.set_preset(Preset::Windy);
    // Taken before the season clock touches the settings. What is saved at night must read back as
    // exactly this text.
    const std::string by_day = settings_text(settings);
    bool night = false;
    auto_sunset_season(settings, 20, night);
    save_settings(settings);
    EXPECT_EQ(settings.season, WeatherEffect::Snow);
    EXPECT_EQ(settings_text(load_settings()), by_day);

    // Aurora is neither the day's look nor the Snow of the night, so it has to be saved as the
    // user's own choice.
    settings.season = WeatherEffect::Aurora;  // chosen at night
    save_settings(settings);
    EXPECT_EQ(load_settings().season, WeatherEffect::Aurora);
}

// Whoever keeps such files in one place links to them from here.
TEST(SettingsFile, ASymbolicLinkStaysOne) {
    const TemporaryFolder folder;
    std::filesystem::create_directory(folder.path("dotfiles"));
    std::filesystem::create_symlink("dotfiles/first", folder.path("settings.ini"));
    // The chain has a relative link, which counts from the folder it lies in, and an absolute one.
    // Its end doesn't exist before the first save, which must create it there; a rename onto
    // settings.ini itself would replace the link with a plain file.
    std::filesystem::create_symlink(folder.path("dotfiles/quillaby.ini"), folder.path("dotfiles/first"));
    for (const uint32_t number : {1u, 2u}) {
        save_settings(numbered(number));
        EXPECT_TRUE(std::filesystem::is_symlink(folder.path("settings.ini")));
        EXPECT_TRUE(std::filesystem::is_symlink(folder.path("dotfiles/first")));
        EXPECT_EQ(folder.read("dotfiles/quillaby.ini"), settings_text(numbered(number)));
    }
    // The backup stays beside the link and doesn't move to where the link leads.
    EXPECT_EQ(folder.read("settings.ini.bak"), settings_text(numbered(1)));
}

TEST(SettingsFile, AFailedSaveLeavesTheFilesAlone) {
    const TemporaryFolder folder;
    save_settings(numbered(1));
    {
        // The settings take more than 100 bytes, so the write breaks off partway. The block ends
        // the limit before the saves further down.
        const FullDisk disk(100);
        save_settings(numbered(2));
        const auto error = write_file_atomic(folder.path("a"), folder.path("a.tmp"), std::string(200, 'a'));
        EXPECT_NE(error.value_or("").find("failed to write temp file"), std::string::npos);
    }
    EXPECT_EQ(folder.read("settings.ini"), settings_text(numbered(1)));
    EXPECT_EQ(folder.read("settings.ini.bak"), settings_text(numbered(1)));
    EXPECT_EQ(folder.read("settings.ini.tmp"), "(none)");

    // Neither a temporary file nor a rename is possible here.
    std::filesystem::create_directory(folder.path("settings.ini.tmp"));
    save_settings(numbered(2));
    EXPECT_EQ(folder.read("settings.ini"), settings_text(numbered(1)));
    // A folder that holds something can't be replaced by renaming a file onto it, so here the
    // write succeeds and only the last step fails. The temporary file must not stay behind.
    std::filesystem::create_directories(folder.path("b/c"));
    const auto error = write_file_atomic(folder.path("b"), folder.path("b.tmp"), "b");
    EXPECT_NE(error.value_or("").find("failed to rename"), std::string::npos);
    EXPECT_EQ(folder.read("b.tmp"), "(none)");
}

TEST(SettingsFile, AFileCutAnywhereGivesWayToTheBackup) {
    const TemporaryFolder folder;
    const std::string whole = settings_text(numbered(1));
    const std::string backup = settings_text(numbered(2));
    folder.write("settings.ini.bak", backup);
    // Stops one short of losing just the final line break, since without that the text still says
    // everything.
    for (size_t length = 0; length < whole.size() - 1; ++length) {
        folder.write("settings.ini", whole.substr(0, length));
        ASSERT_EQ(load_settings().wish_text, "wish 2") << length;
        ASSERT_EQ(notice_kind(), "restored") << length;
        // The next round writes settings.ini anew, so this save only has to prove that the cut
        // file never reaches the backup.
        if (length % 50 != 0) continue;  // saving takes its time
        save_settings(numbered(3));
        ASSERT_EQ(folder.read("settings.ini.bak"), backup) << length;
    }

    // Whoever writes it by hand needn't name everything, and an earlier version knew fewer settings.
    folder.write("settings.ini", "tips_seen=1\nseason=rain");
    EXPECT_EQ(load_settings().season, WeatherEffect::Rain);
    // The loop above also cut at this very place and got the backup, because that one went
    // further. With both files ending before the same key, nothing is missing.
    const std::string earlier = whole.substr(0, whole.find("drift_depth"));
    folder.write("settings.ini", earlier);
    folder.write("settings.ini.bak", earlier);
    EXPECT_EQ(load_settings().tips_seen, 1u);
    EXPECT_EQ(notice_kind(), "none");
}

TEST(SettingsFile, StaysAsPrivateAsItWas) {
    const TemporaryFolder folder;
    save_settings(numbered(1));
    // Replacing a read-only file needs rights on the folder, not on the file. The two saves that
    // follow carry it on into the backup as well.
    std::filesystem::permissions(folder.path("settings.ini"), std::filesystem::perms::owner_read);
    save_settings(numbered(2));
    save_settings(numbered(3));
    for (const char* file : {"settings.ini", "settings.ini.bak"}) {
        const auto others = std::filesystem::perms::group_all | std::filesystem::perms::others_all;
        EXPECT_EQ(std::filesystem::status(folder.path(file)).permissions() & others, std::filesystem::perms::none);
    }
    EXPECT_EQ(load_settings().tips_seen, 3u);
}

TEST(SettingsFile, AProgramKilledWhileSavingLeavesWholeSettings) {
    // The fixed seed gives the same row of pauses, each below 100 milliseconds, though where the
    // kill hits still varies.
    std::mt19937 random(7);
    for (int round = 0; round < 10; ++round) {
        const TemporaryFolder folder;
        save_settings(numbered(1));
        const pid_t child = fork();
        if (child == 0) {
            for (uint32_t number = 2; number < 102; ++number) save_settings(numbered(number));
            // Ends the child at once, so that it neither goes on with the test nor runs the exit
            // handlers it has from its parent.
            _exit(0);
        }
        std::this_thread::sleep_for(std::chrono::microseconds(random() % 100000));
        kill(child, SIGKILL);
        // Once this returns the child is gone for certain, and nothing writes while the files are
        // read.
        waitpid(child, nullptr, 0);

        const Settings settings = load_settings();
        EXPECT_EQ(notice_kind(), "none");
        // Which save was the last doesn't matter, only that the file holds one of them entirely.
        EXPECT_TRUE(is_numbered(settings)) << settings.tips_seen;
        EXPECT_TRUE(is_numbered(parse_settings(folder.read("settings.ini.bak")).settings));
    }
}

TEST(SettingsFile, AFileNamedByTheUserIsReadAsItIs) {
    const TemporaryFolder folder;
    const std::string path = folder.path("other.ini").string();
    save_settings(numbered(1));
    folder.write("excluded_apps.txt", "player\n");
    struct Case {
        std::string text;
        std::string error;
    };
    // In the last case the seven bytes of "season=" take places 0 to 6, so the bad byte is number
    // 7.
    for (const Case& c : {
             Case{"season=rain", ""},
             Case{"", ""},
             Case{std::string(4, '\0'), "failed to parse config '" + path + "': file contains all NUL bytes"},
             Case{"season=\xFF", "failed to read config '" + path + "': invalid UTF-8 (at byte 7)"},
         }) {
        folder.write("other.ini", c.text);
        std::string error;
        auto settings = load_config_file(path, error);
        EXPECT_EQ(error, c.error);
        ASSERT_EQ(settings.has_value(), c.error.empty());
        if (!settings) continue;
        EXPECT_EQ(settings->season, c.text.empty() ? WeatherEffect::Snow : WeatherEffect::Rain);
        // The folder's excluded_apps.txt names "player", which must not get into settings from a
        // file named by the user.
        EXPECT_EQ(settings->excluded_apps, Settings().excluded_apps);

        // The user's own settings stay as they are.
        save_settings(*settings);
        // Even a reset must not make these settings ones that save_settings would write.
        settings->reset_keep_personal();
        save_settings(*settings);
        EXPECT_EQ(folder.read("settings.ini"), settings_text(numbered(1)));
    }
    std::string error;
    EXPECT_FALSE(load_config_file(folder.path("nowhere").string(), error));
    EXPECT_TRUE(error.ends_with("No such file or directory")) << error;
}
