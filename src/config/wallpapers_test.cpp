/*
 * Tests the choice of picture files in temporary folders, and the changing and restoring of
 * wallpapers against an imitated desktop. For the latter the fixture puts a small gsettings script
 * first in PATH, which keeps each key in a file of that name, so a test can set the desktop's
 * state beforehand and read afterwards what was written. Environment and working folder belong to
 * the whole process, so the fixture puts them back after each test.
 */
#include "config/wallpapers.h"

#include "config/wallpaper_thumbnails.h"
#include "platform/temporary_folder.h"
#include "platform/wallpaper.h"

#include <gtest/gtest.h>

#include <chrono>
#include <set>

namespace fs = std::filesystem;
using namespace std::chrono_literals;

namespace {

void put_file(const fs::path& path, std::string_view content = "picture") {
    fs::create_directories(path.parent_path());
    std::ofstream(path) << content;
}

// A desktop whose settings are files in a folder, and a working folder with one picture of snow.
class WallpapersOnDesktop : public testing::Test {
protected:
    // The script is called as "get schema key" or "set schema key value" and ignores the schema.
    // It writes without a line break, which is why restored values are compared without the one
    // that set_key may have put there.
    WallpapersOnDesktop() {
        const fs::path base = folder_.path("");
        fs::create_directories(base / "keys");
        put_file(base / "bin" / "gsettings",
                 "#!/bin/sh\nfile=" + (base / "keys").string() +
                     "/$3\ncase $1 in get) cat $file ;; set) printf %s \"$4\" >$file ;; esac\n");
        fs::permissions(base / "bin" / "gsettings", fs::perms::owner_all);
        put_file(base / "website" / "assets" / "img" / "wp" / "wp-snowy-cabin.jpg");
        // Lets wallpaper_search_dirs find the picture through the website folder below the working
        // folder.
        fs::current_path(base);
        // The old PATH stays behind the new folder because the script itself needs cat.
        setenv("PATH", ((base / "bin").string() + ":" + path_).c_str(), 1);
        setenv("XDG_CURRENT_DESKTOP", "ubuntu:GNOME", 1);
    }
    ~WallpapersOnDesktop() override {
        // Runs before folder_ is destroyed, so the process has left the folder by then.
        fs::current_path(before_);
        setenv("PATH", path_.c_str(), 1);
        unsetenv("XDG_CURRENT_DESKTOP");
    }

    void set_key(std::string_view name, std::string_view value) const { put_file(key(name), value); }
    std::string key_value(std::string_view name) const {
        std::ifstream file(key(name));
        return {std::istreambuf_iterator(file), {}};
    }
    fs::path key(std::string_view name) const { return folder_.path("keys") / name; }

    TemporaryFolder folder_;
    // This and before_ get their values before the constructor's body runs, and so hold the state
    // from before the changes.
    std::string path_ = std::getenv("PATH");
    fs::path before_ = fs::current_path();
};

}  // namespace

TEST(Wallpapers, SizeFollowsTheLargestMonitor) {
    struct Case {
        std::vector<MonitorSize> monitors;
        std::string_view size;
    };
    const TemporaryFolder folder;
    const fs::path place = folder.path("wallpapers");
    for (const auto& [monitors, size] : {
             Case{{}, "1920x1080"},
             Case{{{0, 4000}, {-5, 5}}, "1920x1080"},
             Case{{{1920, 1080}}, "1920x1080"},
             Case{{{2560, 1440}}, "2560x1440"},
             Case{{{3440, 1440}}, "3440x1440"},
             Case{{{2560, 1080}}, "3440x1440"},
             Case{{{2560, 1600}}, "2560x1600"},
             Case{{{2880, 1800}}, "2560x1600"},
             Case{{{1920, 1080}, {3840, 2160}, {1280, 1024}}, "3840x2160"},
         }) {
        // Just the file in the expected size exists, so any other choice finds nothing. Index 2 is
        // wp-snowy-cabin.
        const std::string name = "wp-snowy-cabin-" + std::string(size) + ".jpg";
        put_file(place / "sizes" / name);
        const auto file = pick_wallpaper_size({&place, 1}, WeatherEffect::Snow, 2, monitors);
        ASSERT_TRUE(file) << size;
        EXPECT_EQ(file->path.filename(), name);
        fs::remove_all(place);
    }
}

TEST(Wallpapers, FirstFolderWithThePictureWins) {
    const TemporaryFolder folder;
    const std::vector<fs::path> folders{folder.path("none"), folder.path("plain"), folder.path("both")};
    const MonitorSize monitor{1920, 1080};
    const auto pick = [&](uint32_t index) {
        const auto file = pick_wallpaper_size(folders, WeatherEffect::Snow, index, {&monitor, 1});
        return file ? file->path : fs::path();
    };
    EXPECT_EQ(pick(0), fs::path());
    put_file(folders[2] / "wp-winter-mountain-hut-blue-hour.jpg");
    put_file(folders[2] / "sizes" / "wp-winter-mountain-hut-blue-hour-1920x1080.jpg");
    EXPECT_EQ(pick(0), folders[2] / "sizes" / "wp-winter-mountain-hut-blue-hour-1920x1080.jpg");
    put_file(folders[1] / "wp-winter-mountain-hut-blue-hour.jpg");
    // Index 14 wraps to the first of the 14 snow pictures. The plain file in the second folder now
    // beats the fitting size in the third.
    EXPECT_EQ(pick(14), folders[1] / "wp-winter-mountain-hut-blue-hour.jpg");
    EXPECT_EQ(pick(1), fs::path());
    put_file(folders[1] / "wp-winter-pines.jpg");
    // wp-winter-pines has place 8, the first present one from 1 on. From 9 the search passes the
    // end and arrives at 0. No rain picture exists, so 9 comes back unchanged, though that list
    // has 7 entries.
    EXPECT_EQ(present_wallpaper(folders, WeatherEffect::Snow, 1), 8u);
    EXPECT_EQ(present_wallpaper(folders, WeatherEffect::Snow, 9), 0u);
    EXPECT_EQ(present_wallpaper(folders, WeatherEffect::Rain, 9), 9u);
}

TEST(Wallpapers, KnowsItsOwnPictures) {
    EXPECT_TRUE(is_seasonal_wallpaper_path("/apps/wallpapers/sizes/WP-Snowy-Cabin-1920x1080.JPG"));
    EXPECT_TRUE(is_seasonal_wallpaper_path("/home/copy of wp-fireflies-forest-pond.png"));
    EXPECT_FALSE(is_seasonal_wallpaper_path("/home/snowy-cabin.jpg"));
    EXPECT_FALSE(is_seasonal_wallpaper_path(""));
}

TEST_F(WallpapersOnDesktop, UsersOwnPicturesComeBack) {
    set_key("picture-uri", "'file:///home/me/day%20one.jpg'\n");
    set_key("picture-uri-dark", "\"file:///home/me/it's%20night.jpg\"\n");
    set_key("picture-options", "'scaled'\n");
    Settings settings;
    // In the second round the desktop already shows the program's picture, which must not take the
    // place of the remembered one.
    for (int round = 0; round < 2; ++round) {  // two pictures in a row
        remember_original_wallpaper(settings);
        // The 16 characters end at the bracket; the size after it depends on the monitors of the
        // machine that runs the test.
        EXPECT_EQ(apply_wallpaper(WeatherEffect::Snow, 2).value_or("").substr(0, 16), "wp-snowy-cabin (");
    }
    EXPECT_TRUE(is_seasonal_wallpaper_path(key_value("picture-uri-dark")));
    // The position 4 that apply_wallpaper sets is "zoom" on this desktop.
    EXPECT_EQ(key_value("picture-options"), "'zoom'");
    EXPECT_EQ(settings.orig_wallpaper, "/home/me/day one.jpg");
    EXPECT_NE(folder_.read("settings.ini").find("orig_wallpaper=/home/me/day one.jpg"), std::string::npos);

    EXPECT_TRUE(restore_original_wallpaper(settings));
    EXPECT_EQ(key_value("picture-uri"), "'file:///home/me/day%20one.jpg'");
    // The key's name serves as the monitor name here. The apostrophe in the file name has to
    // survive the quoting on the way out and back in.
    EXPECT_EQ(get_wallpaper("picture-uri-dark"), "/home/me/it's night.jpg");
    EXPECT_EQ(key_value("picture-options"), "'scaled'");
    EXPECT_TRUE(settings.orig_wallpaper.empty() && settings.orig_wallpaper_mon.empty() && !settings.orig_wallpaper_pos);
    EXPECT_FALSE(restore_original_wallpaper(settings));
}

// As after settings that were lost.
TEST_F(WallpapersOnDesktop, OurPictureIsNotTheUsersOwn) {
    // Applied without remembering first, so the desktop shows the program's picture and the
    // settings know of no other.
    ASSERT_TRUE(apply_wallpaper(WeatherEffect::Snow, 2));
    Settings settings;
    remember_original_wallpaper(settings);
    EXPECT_TRUE(settings.orig_wallpaper.empty() && settings.orig_wallpaper_mon.empty());
}

TEST_F(WallpapersOnDesktop, PlainDesktopBecomesPlainAgain) {
    // Two quotes are an empty string as gsettings prints it: no light picture, but a dark one of
    // the user's own. Both keys have to end as they began.
    set_key("picture-uri", "''");
    set_key("picture-uri-dark", "'file:///home/me/night.jpg'");
    set_key("picture-options", "'zoom'");
    Settings settings;
    remember_original_wallpaper(settings);
    EXPECT_TRUE(apply_wallpaper(WeatherEffect::Snow, 2));
    EXPECT_TRUE(restore_original_wallpaper(settings));
    EXPECT_EQ(key_value("picture-uri"), "''");
    EXPECT_EQ(key_value("picture-uri-dark"), "'file:///home/me/night.jpg'");
}

// LXDE's file manager has a folder for each profile, called by whoever puts the system together.
TEST_F(WallpapersOnDesktop, ProfileInUseHoldsThePicture) {
    const fs::path settings = folder_.path("pcmanfm");
    put_file(settings / "LXDE" / "desktop-items-0.conf", "[*]\nwallpaper=/home/me/old.jpg\nwallpaper_mode=fit\n");
    put_file(settings / "LXDE-pi" / "desktop-items-0.conf", "[*]\nwallpaper=/home/me/day.jpg\nwallpaper_mode=crop\n");
    // Makes the LXDE profile an hour older, so the more recently written LXDE-pi counts as the one
    // in use. Its "crop" is position 4.
    fs::last_write_time(settings / "LXDE" / "desktop-items-0.conf", fs::file_time_type::clock::now() - 1h);
    setenv("XDG_CURRENT_DESKTOP", "LXDE", 1);
    setenv("XDG_CONFIG_HOME", folder_.path("").c_str(), 1);
    EXPECT_EQ(get_wallpaper(""), "/home/me/day.jpg");
    EXPECT_EQ(get_wallpaper_position(), 4);
    // The fixture doesn't reset this variable, so the test does it itself.
    unsetenv("XDG_CONFIG_HOME");
}

// Somebody who uses two desktops.
TEST_F(WallpapersOnDesktop, PicturesOfAnotherDesktopAreKeptForIt) {
    Settings settings;
    settings.orig_wallpaper = "default";
    // These monitor names and "default" mean nothing to the desktop imitated here, so no picture
    // is accepted and the entries have to stay.
    settings.orig_wallpaper_mon = {{"1", "default"}, {"2", "/home/me/day.jpg"}};
    EXPECT_FALSE(restore_original_wallpaper(settings));
    EXPECT_EQ(settings.orig_wallpaper_mon.size(), 2u);
}

TEST_F(WallpapersOnDesktop, FailureIsNoSuccess) {
    Settings settings;
    settings.orig_wallpaper = "/home/me/day.jpg";
    setenv("XDG_CURRENT_DESKTOP", "GNOME", 1);
    // The replacement fails on every call. It is a new file, so it needs the permission to run
    // again.
    fs::remove(folder_.path("bin") / "gsettings");
    put_file(folder_.path("bin") / "gsettings", "#!/bin/sh\nexit 1\n");
    fs::permissions(folder_.path("bin") / "gsettings", fs::perms::owner_all);
    EXPECT_FALSE(apply_wallpaper(WeatherEffect::Snow, 2));
    EXPECT_FALSE(restore_original_wallpaper(settings));
    // The remembered path must survive the failed attempt, or the user's picture would be lost.
    EXPECT_EQ(settings.orig_wallpaper, "/home/me/day.jpg");
}

// Seasons share some of their pictures.
TEST_F(WallpapersOnDesktop, ThumbnailsAreLoadedOnce) {
    // The list lives as long as the process, so the counts hold as long as nothing has filled it
    // before this test.
    const WallpaperThumbnails& all = wallpaper_thumbnails();
    // The second load of sakura adds nothing. Two of the nine fireflies pictures are in the sakura
    // list too, so 6 + 7 = 13. Names without a file count as well, as they are listed with null
    // pixels.
    for (const auto& [season, count] :
         {std::pair{WeatherEffect::Sakura, 6u}, {WeatherEffect::Sakura, 6u}, {WeatherEffect::Fireflies, 13u}}) {
        load_wallpaper_thumbnails(season);
        EXPECT_EQ(all.entries.size(), count);
    }
    std::set<std::string_view> names;
    for (const WallpaperThumbnail& each : all.entries) names.insert(each.stem);
    EXPECT_EQ(names.size(), 13u);
}
