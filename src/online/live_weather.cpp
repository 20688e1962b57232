#include "online/live_weather.h"

#include "base/utf8.h"
#include "config/hosts.h"
#include "platform/helpers.h"
#include "platform/https.h"

#include <algorithm>
#include <chrono>
#include <system_error>
#include <thread>
#include <vector>

namespace {

constexpr int patience = 4000;  // ms

// Since the last answer. It outlives everything else, since a fetch may.
std::atomic<int>& failures() {
    static auto& count = *new std::atomic<int>(0);
    return count;
}

void fetch_weather() {
    const auto reply = https_request(weather_host(), "/?format=%C", patience);
    const bool answered = reply && reply->status == 200;
    const uint8_t code = answered ? weather_code_of(reply->body) : 0;
    if (code != 0) fetched_weather_code() = code;
    failures() = answered ? 0 : failures() + 1;
    weather_fetch_running() = false;
}

}  // namespace

// These outlive everything else, since a fetch may.
std::atomic<bool>& weather_fetch_running() {
    static auto& running = *new std::atomic<bool>(false);
    return running;
}

std::atomic<uint8_t>& fetched_weather_code() {
    static auto& code = *new std::atomic<uint8_t>(0);
    return code;
}

Locked<std::optional<time_point>>& last_weather_fetch() {
    static auto& last = *new Locked<std::optional<time_point>>;
    return last;
}

std::chrono::minutes weather_pause(int failed_fetches) {
    constexpr std::chrono::minutes usual = std::chrono::hours(3);
    constexpr std::chrono::minutes first{5};
    return failed_fetches == 0 ? usual : std::min(first * (1 << std::min(failed_fetches - 1, 10)), usual);
}

void maybe_fetch_weather(bool enabled, bool forced) {
    if (!enabled) return;
    const time_point now = std::chrono::steady_clock::now() + time_asleep();
    auto& last = last_weather_fetch();
    const std::lock_guard lock(last.mutex);
    if (!forced && last.value && now - *last.value < weather_pause(failures())) return;
    if (weather_fetch_running().exchange(true)) return;
    last.value = now;
    try {
        std::thread(fetch_weather).detach();
    } catch (const std::system_error&) {
        weather_fetch_running() = false;
    }
}

uint8_t weather_code_of(std::string_view condition) {
    struct Sky {
        uint8_t code;
        std::vector<std::string_view> words;
    };
    static const std::vector<Sky> skies{
        {1, {"snow", "sleet", "ice", "blizzard"}},
        {3, {"rain", "drizzle", "thunder", "shower"}},
        {6, {"clear", "star"}},
        {5, {"wind", "mist", "fog", "cloud", "overcast", "haze", "smoke"}},
    };
    const std::string text = ascii_lower(condition);
    const auto tells_of = [&](const Sky& sky) {
        return std::ranges::any_of(sky.words, [&](std::string_view word) { return text.find(word) != text.npos; });
    };
    const auto sky = std::ranges::find_if(skies, tells_of);
    return sky != skies.end() ? sky->code : 0;
}
