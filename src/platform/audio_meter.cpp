#include "platform/audio_device.h"
#include "platform/process.h"

#include <alsa/asoundlib.h>

#include <algorithm>
#include <array>
#include <atomic>
#include <chrono>
#include <cstdlib>
#include <fstream>
#include <string>
#include <system_error>
#include <thread>

namespace {

using std::chrono_literals::operator""s;

constexpr unsigned rate = 44100;
constexpr unsigned latency = 50'000;  // µs
constexpr auto retry_pause = 5s;
constexpr auto patience = 3s;  // without a question, then the meter ends

using Clock = std::chrono::steady_clock;

struct Meter {
    std::atomic<float> peak = 0;
    std::atomic<Clock::time_point> asked = Clock::time_point{};
    std::atomic<bool> running = false;

    bool wanted() const { return Clock::now() - asked.load() < patience; }
};

// What the sound server plays, as something to record from. PipeWire before 0.3.67 takes the microphone for the name
// that PulseAudio knows, which in turn refuses the other one.
std::string monitor_name() {
    const char* folder = std::getenv("XDG_RUNTIME_DIR");
    std::string process;
    std::string name;
    std::ifstream(std::string(folder != nullptr ? folder : "") + "/pulse/pid") >> process;
    std::ifstream("/proc/" + process + "/comm") >> name;
    return name == "pulseaudio" ? "@DEFAULT_MONITOR@" : "@DEFAULT_SINK@.monitor";
}

snd_pcm_t* open_monitor() {
    const std::string monitor = "pcm.quillaby_monitor { type pulse device \"" + monitor_name() + "\" }";
    snd_config_t* config = nullptr;
    if (snd_config_top(&config) < 0) return nullptr;
    snd_input_t* text = nullptr;
    snd_pcm_t* pcm = nullptr;
    if (snd_input_buffer_open(&text, monitor.data(), static_cast<ssize_t>(monitor.size())) == 0) {
        if (snd_config_load(config, text) == 0) {
            snd_pcm_open_lconf(&pcm, "quillaby_monitor", SND_PCM_STREAM_CAPTURE, SND_PCM_NONBLOCK, config);
        }
        snd_input_close(text);
    }
    snd_config_delete(config);
    constexpr int resample = 1;
    if (pcm &&
        snd_pcm_set_params(pcm, SND_PCM_FORMAT_S16, SND_PCM_ACCESS_RW_INTERLEAVED, 2, rate, resample, latency) < 0) {
        snd_pcm_close(pcm);
        return nullptr;
    }
    return pcm;
}

// Until the server goes away or nobody asks any more.
void listen(snd_pcm_t* pcm, Meter& meter) {
    constexpr int longest_wait = 500;  // ms
    std::array<int16_t, 2 * rate / 40> heard;
    snd_pcm_start(pcm);
    while (meter.wanted()) {
        if (snd_pcm_wait(pcm, longest_wait) == 0) {
            meter.peak = 0;
            continue;
        }
        const snd_pcm_sframes_t frames = snd_pcm_readi(pcm, heard.data(), heard.size() / 2);
        if (frames == -EAGAIN) continue;
        if (frames < 0) {
            if (snd_pcm_recover(pcm, static_cast<int>(frames), 1) < 0) return;
            snd_pcm_start(pcm);
            continue;
        }
        int loudest = 0;
        for (auto sample = heard.begin(); sample != heard.begin() + 2 * frames; ++sample) {
            loudest = std::max(loudest, std::abs(int{*sample}));
        }
        meter.peak = static_cast<float>(loudest) / 32768;
    }
}

void run(Meter& meter) {
    name_thread("quillaby-meter");
    silence_sound_library();
    while (meter.wanted()) {
        if (snd_pcm_t* pcm = open_monitor()) {
            listen(pcm, meter);
            snd_pcm_close(pcm);
        }
        meter.peak = 0;
        if (meter.wanted()) std::this_thread::sleep_for(retry_pause);
    }
    meter.running = false;
}

}  // namespace

float audio_peak() {
    static auto& meter = *new Meter;  // its thread may outlive everything else
    meter.asked = Clock::now();
    if (!meter.running.exchange(true)) {
        try {
            std::thread(run, std::ref(meter)).detach();
        } catch (const std::system_error&) {
            meter.running = false;
        }
    }
    return meter.peak;
}
