#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <optional>

// 16-bit stereo at 44100 Hz.
inline constexpr size_t audio_block_frames = 768;
using AudioBlock = std::array<int16_t, 2 * audio_block_frames>;

// What the user has chosen to listen with. It keeps six blocks, some 100 ms, and more on a machine that is too busy
// to bring the next one in time. It never waits.
class AudioDevice {
public:
    virtual ~AudioDevice() = default;

    // Blocks that it would take now; none = the device is gone.
    virtual std::optional<size_t> room() = 0;

    // False when the device is gone.
    virtual bool submit(const AudioBlock& block) = 0;
};

// Null when there is none now. Destroying it ends the sound at once. Any thread.
std::unique_ptr<AudioDevice> open_audio_device();

// How loud the desktop plays right now, 0..1; 0 without a meter. Any thread; the first call starts the meter, which
// ends when nobody has asked for a while.
float audio_peak();
