/*
 * Plays blocks of sound on ALSA's default device without ever blocking. `open_audio_device` hands
 * out a device only after `prepare` has set the format and the buffer sizes. From then on the
 * caller asks `room` how many blocks to bring and passes each to `submit`. Both try to recover
 * from errors, and both work with `used`, the amount kept waiting, which grows when the sound runs
 * short and never shrinks.
 */
#include "platform/audio_device.h"

#include <alsa/asoundlib.h>

#include <algorithm>
#include <chrono>

namespace {

constexpr unsigned rate = 44100;

// The library would write on standard error whatever it doesn't like.
void say_nothing(const char*, int, const char*, int, const char*, ...) {}

class AlsaDevice final : public AudioDevice {
public:
    explicit AlsaDevice(snd_pcm_t* opened) : pcm(opened) {}

    bool prepare() {
        snd_pcm_hw_params_t* what = nullptr;
        snd_pcm_hw_params_alloca(&what);
        // Wishes only: the `_near` calls below write back what the device really grants, and all
        // later sums rely on that `buffer`.
        snd_pcm_uframes_t period = 2 * audio_block_frames;
        buffer = 16 * audio_block_frames;
        if (snd_pcm_hw_params_any(pcm, what) < 0 || snd_pcm_hw_params_set_rate_resample(pcm, what, 1) < 0 ||
            snd_pcm_hw_params_set_access(pcm, what, SND_PCM_ACCESS_RW_INTERLEAVED) < 0 ||
            snd_pcm_hw_params_set_format(pcm, what, SND_PCM_FORMAT_S16) < 0 ||
            snd_pcm_hw_params_set_channels(pcm, what, 2) < 0 || snd_pcm_hw_params_set_rate(pcm, what, rate, 0) < 0 ||
            snd_pcm_hw_params_set_period_size_near(pcm, what, &period, nullptr) < 0 ||
            snd_pcm_hw_params_set_buffer_size_near(pcm, what, &buffer) < 0 || snd_pcm_hw_params(pcm, what) < 0) {
            return false;
        }
        snd_pcm_sw_params_t* how = nullptr;
        snd_pcm_sw_params_alloca(&how);
        // Playback starts by itself once half of the usual amount is waiting: 4608 / 2 = 2304
        // frames, or three blocks. A buffer smaller than one block could never take a whole one.
        return buffer >= audio_block_frames && snd_pcm_sw_params_current(pcm, how) == 0 &&
               snd_pcm_sw_params_set_start_threshold(pcm, how, std::min(buffer, used) / 2) == 0 &&
               snd_pcm_sw_params(pcm, how) == 0;
    }

    ~AlsaDevice() override {
        // Throws away what is still waiting, so that closing doesn't play it out.
        snd_pcm_drop(pcm);
        snd_pcm_close(pcm);
    }
    // The handle has one owner; a copy would close it twice.
    AlsaDevice(const AlsaDevice&) = delete;
    AlsaDevice& operator=(const AlsaDevice&) = delete;

    std::optional<size_t> room() override {
        snd_pcm_sframes_t frames = snd_pcm_avail_update(pcm);
        if (frames < 0) {
            // One attempt to recover, then the device counts as gone.
            if (!recovered(frames)) return std::nullopt;
            frames = snd_pcm_avail_update(pcm);
        }
        if (frames < 0) return std::nullopt;
        const snd_pcm_uframes_t free = std::min(static_cast<snd_pcm_uframes_t>(frames), buffer);
        // The lower of two figures, as the buffer may look full while little is left to hear.
        const snd_pcm_uframes_t waiting = std::min(buffer - free, unheard());
        if (waiting < 2 * audio_block_frames && plays_on()) keep_more();
        // Whole blocks up to `used`: with 3000 of 4608 frames waiting, 1608 are missing, which
        // makes two blocks.
        return waiting < used ? std::min(used - waiting, free) / audio_block_frames : 0;
    }

    bool submit(const AudioBlock& block) override {
        const int16_t* next = block.data();
        snd_pcm_uframes_t left = audio_block_frames;
        last_block = std::chrono::steady_clock::now();
        while (left > 0) {
            const snd_pcm_sframes_t written = snd_pcm_writei(pcm, next, left);
            // The rest of the block is dropped rather than waited for; the device is still there.
            if (written == -EAGAIN || written == 0) return true;  // no more room than it said
            if (written < 0) {
                if (!recovered(written)) return false;
                continue;
            }
            // A frame is two samples, while `left` counts frames.
            next += 2 * written;
            left -= static_cast<snd_pcm_uframes_t>(written);
        }
        return true;
    }

private:
    // A sound server makes room in large steps: it may have played nearly everything before it asks for more.
    snd_pcm_uframes_t unheard() const {
        snd_pcm_sframes_t frames = 0;
        // Without an answer, `room` falls back on the fill of the buffer.
        if (snd_pcm_delay(pcm, &frames) < 0) return buffer;
        return static_cast<snd_pcm_uframes_t>(std::max(frames, snd_pcm_sframes_t{0}));
    }

    // False when it was silent on purpose.
    bool plays_on() const {
        constexpr std::chrono::milliseconds longest_delay{500};
        return std::chrono::steady_clock::now() - last_block < longest_delay;
    }

    // The machine was so busy that there was a gap, or nearly one.
    void keep_more() { used = std::min(used + 2 * audio_block_frames, buffer); }

    // After a gap or the machine's sleep.
    bool recovered(snd_pcm_sframes_t error) {
        // -EPIPE means that the buffer ran empty. That is a reason to keep more only if blocks
        // were still coming.
        if (error == -EPIPE && plays_on()) keep_more();
        return snd_pcm_recover(pcm, static_cast<int>(error), 1) == 0;
    }

    snd_pcm_t* pcm;
    snd_pcm_uframes_t buffer = 0;
    // Starts at six blocks and grows by two at a time, up to the whole buffer.
    snd_pcm_uframes_t used = 6 * audio_block_frames;  // of it
    std::chrono::steady_clock::time_point last_block;
};

}  // namespace

std::unique_ptr<AudioDevice> open_audio_device() {
    snd_lib_error_set_handler(say_nothing);
    snd_pcm_t* pcm = nullptr;
    if (snd_pcm_open(&pcm, "default", SND_PCM_STREAM_PLAYBACK, SND_PCM_NONBLOCK) < 0) return nullptr;
    // Owns the handle from here on, so a failed `prepare` closes it too.
    auto device = std::make_unique<AlsaDevice>(pcm);
    if (!device->prepare()) return nullptr;
    return device;
}
