#pragma once

#include "platform/audio_device.h"
#include "sound/mixer.h"

#include <chrono>
#include <condition_variable>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <thread>
#include <utility>
#include <vector>

// The sound thread and what the others want of it. The thread starts with the first thing to be heard.
class AudioControl {
public:
    using OpenDevice = std::function<std::unique_ptr<AudioDevice>()>;

    explicit AudioControl(OpenDevice opener) : open(std::move(opener)) {}

    void set_wishes(SoundWishes wanted);
    void play(SoundCue id, float volume);

    // Nothing sounds afterwards.
    void shut_down();

private:
    struct Request {
        SoundCue id;
        float volume;
    };

    void start();
    void run();
    void stream();

    // False when it is time to end.
    bool take_wishes(Mixer& mixer);

    // Until somebody wants something, or for so long at most; false when the time is up.
    bool sleep(std::optional<std::chrono::milliseconds> longest);

    OpenDevice open;
    std::mutex mutex;  // guards the rest
    std::condition_variable changed;
    std::thread thread;
    SoundWishes wishes;
    std::vector<Request> requests;  // at most 32
    bool wake = false;              // a wake-up that came early
    bool stop = false;
    bool ended = false;
};
