/*
 * Feeds take_pulse() made-up times, so that stalls are tested without waiting, and fills a crash
 * log to see when it is put aside.
 */
#include "shell/watchdog.h"

#include "shell/crash_log.h"
#include "shell/fake_desktop.h"

#include <gtest/gtest.h>

#include <chrono>

using std::chrono::milliseconds;

TEST(Watchdog, CountsOnlyTheTimeOfAStandstill) {
    Heartbeat heartbeat;
    Watchdog watchdog;
    time_point now{};
    const auto after = [&](int ms) { return take_pulse(watchdog, heartbeat, now += milliseconds(ms)); };

    heartbeat.loops = 5;
    // A new loop count, so the sum starts at 0. The next three checks bring it to 2, 4 and 6 s,
    // and only the last is above 5.
    EXPECT_EQ(after(2000), Pulse::Fine);
    EXPECT_EQ(after(2000), Pulse::Fine);
    EXPECT_EQ(after(2000), Pulse::Fine);
    EXPECT_EQ(after(2000), Pulse::Stalled);

    ++heartbeat.loops;
    EXPECT_EQ(after(2000), Pulse::Fine);
    EXPECT_EQ(after(3000), Pulse::Fine);
    // A gap above 4 s clears the 3 s gathered before; otherwise the next check would report a
    // stall.
    EXPECT_EQ(after(4500), Pulse::Fine) << "the desktop slept";
    EXPECT_EQ(after(3000), Pulse::Fine);
    heartbeat.idle = true;
    for (int i = 0; i < 10; ++i) EXPECT_EQ(after(2000), Pulse::Fine);
    heartbeat.failed = true;
    EXPECT_EQ(after(1), Pulse::Failed);
}

TEST(CrashLog, StartsANewFileWhenFull) {
    const TemporaryFolder folder;
    constexpr size_t full = 256 * 1024;
    folder.write("crash.log", std::string(full, 'x'));
    write_watchdog_log("first");
    // A log of exactly the full size still takes a line. Only the second write finds it larger and
    // moves it away.
    EXPECT_EQ(folder.read("crash.old.log"), "(none)");
    write_watchdog_log("second");
    EXPECT_GT(folder.read("crash.old.log").size(), full);
    const std::string log = folder.read("crash.log");
    EXPECT_TRUE(log.starts_with("["));
    EXPECT_TRUE(log.ends_with("] Quillaby " QUILLABY_VERSION " panic on thread 'watchdog': second\n")) << log;
}
