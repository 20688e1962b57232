#include "platform/audio_device.h"
#include "platform/process.h"

#include <pulse/pulseaudio.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <cmath>
#include <span>
#include <system_error>
#include <thread>

namespace {

using std::chrono_literals::operator""s;

constexpr pa_sample_spec peaks{PA_SAMPLE_FLOAT32NE, 30, 2};  // the server sends the loudest of each 30th of a second
constexpr auto retry_pause = 2s;
constexpr auto patience = 3s;  // without a question, then the meter ends

using Clock = std::chrono::steady_clock;

struct Meter {
    std::atomic<float> peak = 0;
    std::atomic<Clock::time_point> asked = Clock::time_point{};
    std::atomic<bool> running = false;
    bool connected = false;  // to the server, its speakers and what they play

    bool wanted() const { return Clock::now() - asked.load() < patience; }
};

Meter& meter_of(void* data) {
    return *static_cast<Meter*>(data);
}

void hear(pa_stream* stream, size_t, void* data) {
    const void* heard = nullptr;
    size_t bytes = 0;
    while (pa_stream_peek(stream, &heard, &bytes) == 0 && bytes > 0) {
        float loudest = 0;
        if (heard) {
            for (const float value : std::span(static_cast<const float*>(heard), bytes / sizeof(float))) {
                loudest = std::max(loudest, std::fabs(value));
            }
        }
        meter_of(data).peak = loudest;
        pa_stream_drop(stream);
    }
}

void follow_stream(pa_stream* stream, void* data) {
    if (!PA_STREAM_IS_GOOD(pa_stream_get_state(stream))) meter_of(data).connected = false;
}

// A stream whose speakers go away would be moved to the microphone, unless it ends with them.
void listen_to(pa_context* context, const pa_sink_info* speakers, int end, void* data) {
    if (end < 0) meter_of(data).connected = false;
    if (end != 0 || !speakers->monitor_source_name) return;  // without a name, it would be the microphone
    // PipeWire takes a name that begins with a number for whatever has that number, also the microphone.
    if (const char first = *speakers->monitor_source_name; first >= '0' && first <= '9') return;
    pa_stream* stream = pa_stream_new(context, "Music sync", &peaks, nullptr);
    if (!stream) return;
    pa_stream_set_read_callback(stream, hear, data);
    pa_stream_set_state_callback(stream, follow_stream, data);
    constexpr auto whatever = static_cast<uint32_t>(-1);
    const pa_buffer_attr at_once{whatever, whatever, whatever, whatever, 2 * sizeof(float)};
    constexpr int flags =
        PA_STREAM_DONT_MOVE | PA_STREAM_PEAK_DETECT | PA_STREAM_ADJUST_LATENCY | PA_STREAM_DONT_INHIBIT_AUTO_SUSPEND;
    pa_stream_connect_record(stream, speakers->monitor_source_name, &at_once, static_cast<pa_stream_flags_t>(flags));
    pa_stream_unref(stream);
}

void follow_server(pa_context* context, void* data) {
    const auto state = pa_context_get_state(context);
    if (!PA_CONTEXT_IS_GOOD(state)) meter_of(data).connected = false;
    if (state != PA_CONTEXT_READY) return;
    // Other speakers: all anew.
    const auto start_again = [](pa_context*, pa_subscription_event_type_t, uint32_t, void* meter) {
        meter_of(meter).connected = false;
    };
    pa_context_set_subscribe_callback(context, start_again, data);
    pa_operation_unref(pa_context_subscribe(context, PA_SUBSCRIPTION_MASK_SERVER, nullptr, nullptr));
    pa_operation_unref(pa_context_get_sink_info_by_name(context, "@DEFAULT_SINK@", listen_to, data));
}

// Until the speakers or the server go away or nobody asks any more.
void listen(pa_mainloop* loop, pa_context* context, Meter& meter) {
    constexpr int longest_wait = 500'000;  // µs
    pa_context_set_state_callback(context, follow_server, &meter);
    meter.connected = pa_context_connect(context, nullptr, PA_CONTEXT_NOAUTOSPAWN, nullptr) == 0;
    while (meter.connected && meter.wanted()) {
        if (pa_mainloop_prepare(loop, longest_wait) < 0 || pa_mainloop_poll(loop) < 0) break;
        if (pa_mainloop_dispatch(loop) == 0) meter.peak = 0;
    }
    pa_context_disconnect(context);
}

void run(Meter& meter) {
    name_thread("quillaby-meter");
    while (meter.wanted()) {
        if (pa_mainloop* loop = pa_mainloop_new()) {
            if (pa_context* context = pa_context_new(pa_mainloop_get_api(loop), "Quillaby")) {
                listen(loop, context, meter);
                pa_context_unref(context);
            }
            pa_mainloop_free(loop);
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
