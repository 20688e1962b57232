/*
 * Runs one sound thread and passes it wishes and requests under a mutex. set_wishes() and play()
 * start the thread once there is something to hear, store what is wanted, set wake and notify.
 * stream() picks that up through take_wishes(), renders outside the lock and sleeps between
 * refills; it alone opens, feeds and closes the device. shut_down() sets stop and waits briefly
 * for ended.
 */
#include "sound/audio_control.h"

#include "base/num.h"
#include "platform/process.h"

#include <cmath>
#include <system_error>

namespace {

using std::chrono_literals::operator""ms;

constexpr float too_quiet = 0.001f;
constexpr size_t most_requests = 32;

constexpr auto refill_pause = 25ms;
constexpr auto retry_pause = 2000ms;     // while there is nothing to play on
constexpr auto device_rest = 3000ms;     // of silence, then the device is given back
constexpr auto longest_goodbye = 300ms;  // a sound server that hangs must not hold up the program's end

// False when the device is gone.
bool fill(AudioDevice& device, Mixer& mixer) {
    const auto room = device.room();
    if (!room) return false;
    AudioBlock block;
    // Asks before each block, so that no further silence is queued once the sound has ended.
    for (size_t i = 0; i < *room && mixer.audible(); ++i) {
        mixer.render(block);
        if (!device.submit(block)) return false;
    }
    return true;
}

}  // namespace

void AudioControl::set_wishes(SoundWishes wanted) {
    // NaN and infinity both become silence, while 1.5 becomes 1.
    wanted.volume = std::isfinite(wanted.volume) ? clamp_to(wanted.volume, 0, 1) : 0;
    const std::scoped_lock lock(mutex);
    if (wanted.enabled && wanted.ambience_on && wanted.volume > too_quiet) start();
    if (!thread.joinable() || wanted == wishes) return;
    wishes = wanted;
    wake = true;
    changed.notify_all();
}

void AudioControl::play(SoundCue id, float volume) {
    if (!std::isfinite(volume) || volume <= too_quiet) return;
    const std::scoped_lock lock(mutex);
    start();
    if (!thread.joinable()) return;
    // Further requests are dropped while 32 wait. start() has reserved room for them, so this
    // doesn't allocate.
    if (requests.size() < most_requests) requests.push_back({id, std::min(volume, 1.0f)});
    wake = true;
    changed.notify_all();
}

void AudioControl::shut_down() {
    std::unique_lock lock(mutex);
    stop = true;
    changed.notify_all();
    if (!thread.joinable()) return;
    const bool in_time = changed.wait_for(lock, longest_goodbye, [this] { return ended; });
    // A detached thread still takes this mutex when it goes on, so the lock must be released and
    // the object has to outlive it.
    lock.unlock();
    if (in_time)
        thread.join();
    else
        thread.detach();
}

// A thread that can't be had now is asked for again with the next sound.
void AudioControl::start() {
    // The caller holds the mutex. Checking stop keeps a late play() from starting a new thread
    // after shut_down().
    if (thread.joinable() || stop) return;
    requests.reserve(most_requests);
    try {
        thread = std::thread([this] { run(); });
    } catch (const std::system_error&) {
    }
}

void AudioControl::run() {
    name_thread("quillaby-audio");
    hurry_thread();
    stream();
    const std::scoped_lock lock(mutex);
    // stream() has returned and its device is gone, so nothing can sound once ended is seen.
    ended = true;
    changed.notify_all();
}

void AudioControl::stream() {
    Mixer mixer;
    std::unique_ptr<AudioDevice> device;
    while (take_wishes(mixer)) {
        if (!mixer.audible()) {
            if (!device)
                sleep(std::nullopt);
            else if (!sleep(device_rest))
                device.reset();
            continue;
        }
        if (!device) device = open();
        if (!device) {
            mixer.voices = {};  // nobody wants to hear them later
            sleep(retry_pause);
            continue;
        }
        if (!fill(*device, mixer)) device.reset();
        sleep(refill_pause);
    }
}

bool AudioControl::take_wishes(Mixer& mixer) {
    const std::scoped_lock lock(mutex);
    mixer.wishes = wishes;
    for (const Request& request : requests) mixer.play(request.id, request.volume);
    requests.clear();
    return !stop;
}

bool AudioControl::sleep(std::optional<std::chrono::milliseconds> longest) {
    std::unique_lock lock(mutex);
    const auto wanted = [this] { return wake || stop; };
    if (longest)
        changed.wait_for(lock, *longest, wanted);
    else
        changed.wait(lock, wanted);
    // A wake that comes while the thread is busy stays set and ends the next sleep at once: that
    // may cost one idle turn, but no wish is missed.
    return std::exchange(wake, false) || stop;
}
