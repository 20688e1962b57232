/*
 * Runs a real FileWriter against a temporary folder in which the disk is made slow or made to
 * refuse. A pipe in place of the temporary file holds up the writer's thread, and a folder in its
 * place makes opening it fail. The tests then look at what the files hold, since finish() returns
 * true for a refusal as well as for success.
 */
#include "config/file_writer.h"

#include "config/settings_file.h"
#include "platform/temporary_folder.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <chrono>

namespace {

SavedDesktop with_trees(size_t count) {
    SavedDesktop desktop;
    desktop.trees.resize(count);
    return desktop;
}

time_point in_time() {
    return std::chrono::steady_clock::now() + std::chrono::seconds(30);
}

size_t saved_trees() {
    return load_desktop().value_or(SavedDesktop{}).trees.size();
}

}  // namespace

TEST(FileWriter, KeepsNobodyWaitingAndLosesNothing) {
    const TemporaryFolder folder;
    FileWriter writer;
    EXPECT_TRUE(writer.finish(in_time()));
    EXPECT_FALSE(writer.newest_desktop());
    write_desktop({});  // by another session, since then

    // A pipe is as slow as its reader, and refuses to be flushed.
    const std::string pipe = folder.path("scene.tmp");
    ASSERT_EQ(mkfifo(pipe.c_str(), 0600), 0);
    alarm(30);  // ends what would wait for ever
    // Only the first change is the user's. Its mark has to outlive two replacements for the third
    // desktop to win over the other session's file.
    for (size_t count = 1; count <= 3; ++count) writer.write({with_trees(count), {}, count == 1});
    alarm(0);
    EXPECT_EQ(writer.newest_desktop(), with_trees(3));
    // Opening a pipe for writing blocks until somebody reads from it, so the time runs out here.
    EXPECT_FALSE(writer.finish(std::chrono::steady_clock::now() + std::chrono::milliseconds(50)));
    EXPECT_EQ(saved_trees(), 0u);
    // Without O_NONBLOCK this open could itself wait for a writer.
    const int reader = open(pipe.c_str(), O_RDONLY | O_NONBLOCK | O_CLOEXEC);
    // finish() may return true for the refused flush, with the desktop still unsaved; hence
    // several attempts.
    for (int attempt = 0; saved_trees() == 0 && attempt < 10; ++attempt) EXPECT_TRUE(writer.finish(in_time()));
    EXPECT_EQ(saved_trees(), 3u);
    EXPECT_EQ(folder.read("scene.damaged.txt"), desktop_text({})) << "this session had never read it";
    close(reader);

    // Another session has saved its own.
    write_desktop(with_trees(1));
    // Not the user's change, so it gives way to the other session's file, and yet counts as
    // finished. The same desktop marked as the user's replaces that file below, and the other
    // session's is kept aside.
    writer.write({with_trees(2), {}, false});
    EXPECT_TRUE(writer.finish(in_time()));
    EXPECT_EQ(saved_trees(), 1u);
    writer.write({with_trees(2), {}, true});
    EXPECT_TRUE(writer.finish(in_time()));
    EXPECT_EQ(saved_trees(), 2u);
    EXPECT_EQ(folder.read("scene.damaged.txt"), desktop_text(with_trees(1)));
}

TEST(FileWriter, TriesAgainWhatTheDiskRefuses) {
    Settings settings;
    settings.tips_seen = 2;
    // Each name blocks one of the two files, so that a refusal of either is seen not to hold back
    // the other.
    for (const char* name : {"settings.ini.tmp", "scene.tmp"}) {
        const TemporaryFolder folder;
        const std::filesystem::path obstacle = folder.path(name);
        std::filesystem::create_directories(obstacle);
        {
            FileWriter writer;
            writer.write(settings);
            writer.write({with_trees(2), {}, true});
            EXPECT_TRUE(writer.finish(in_time()));
            EXPECT_NE(load_settings().tips_seen == 2, saved_trees() == 2) << "one is free: " << name;
            // Removed before the writer goes out of scope, whose destructor has to bring the rest
            // to the disk.
            std::filesystem::remove(obstacle);
        }
        EXPECT_EQ(load_settings().tips_seen, 2u);
        EXPECT_EQ(saved_trees(), 2u);
    }
}
