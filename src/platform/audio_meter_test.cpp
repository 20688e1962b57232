/*
 * Checks `audio_peak` against a sound server of its own, with one tone on the speakers and another
 * as the microphone. The speakers are taken away, which must bring silence, and then replaced,
 * which must be heard again.
 */
#include "platform/audio_device.h"
#include "platform/temporary_folder.h"

#include <gtest/gtest.h>

#include <chrono>
#include <cstdlib>
#include <functional>
#include <string>
#include <thread>

namespace {

// True only when the shell reports exit status 0; the output is discarded.
bool call(const std::string& command) {
    return std::system((command + " >/dev/null 2>&1").c_str()) == 0;
}

// Polls, since the meter works on its own thread and pauses two seconds between attempts.
bool soon(const std::function<bool()>& condition) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(60);
    while (!condition()) {
        if (std::chrono::steady_clock::now() > end) return false;
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
    }
    return true;
}

// A server that takes the speakers away moves whoever listens to them to the microphone.
TEST(AudioMeter, HearsTheSpeakersAndNeverTheMicrophone) {
    if (!call("pulseaudio --version")) GTEST_SKIP() << "no sound server";
    const TemporaryFolder folder;
    // Has to come before the first `audio_peak`, whose thread looks for the server here, as do the
    // commands.
    setenv("PULSE_RUNTIME_PATH", folder.path("").c_str(), 1);
    ASSERT_TRUE(
        call("pulseaudio -n --daemonize --exit-idle-time=-1 -L module-native-protocol-unix -L module-sine-source "
             "-L 'module-null-sink sink_name=speakers' -L 'module-sine sink=speakers'"));

    const auto hears = [] { return audio_peak() > 0.1f; };
    // A peak of 0 could also be a moment without data, so the server must list no recording stream
    // either.
    const auto nobody_records = [] {
        return audio_peak() == 0 && call("test -z \"$(pactl list short source-outputs)\"");
    };
    EXPECT_TRUE(soon(hears));
    EXPECT_TRUE(call("pactl unload-module module-null-sink"));
    EXPECT_TRUE(soon(nobody_records));
    EXPECT_TRUE(call("pactl load-module module-null-sink sink_name=others"));
    EXPECT_TRUE(call("pactl load-module module-sine sink=others"));
    EXPECT_TRUE(soon(hears));

    call("pactl exit");
    EXPECT_TRUE(soon([] { return !call("pulseaudio --check"); }));
    unsetenv("PULSE_RUNTIME_PATH");
}

}  // namespace
