#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <span>

// 16-bit stereo at 44100 Hz, in blocks of 768 frames.
class AudioDevice {
public:
    virtual ~AudioDevice() = default;
    virtual bool submit(std::span<const int16_t> block) = 0;
    virtual void reset() = 0;
};

// `block_done` comes on any thread. Any thread.
std::unique_ptr<AudioDevice> open_audio_device(std::function<void()> block_done);

// How loud the desktop plays right now, 0..1; 0 without a meter. Any thread.
float audio_peak();
