/*
 * Fetches the current weather on a detached thread and turns the reply's text into an effect. A
 * caller starts a fetch when the pause since the last one is over; the thread leaves its result in
 * shared atomics and clears the running flag last, so whoever sees the flag cleared finds the
 * result in place. The pause depends on how many fetches have failed in a row.
 */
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
    const auto weather = answered ? weather_of(reply->body) : std::nullopt;
    // An answer that names no known weather keeps the earlier effect, yet still counts as a
    // success.
    if (weather) fetched_weather() = weather;
    failures() = answered ? 0 : failures() + 1;
    weather_fetch_running() = false;
}

}  // namespace

// These outlive everything else, since a fetch may.
std::atomic<bool>& weather_fetch_running() {
    static auto& running = *new std::atomic<bool>(false);
    return running;
}

std::atomic<std::optional<WeatherEffect>>& fetched_weather() {
    static auto& weather = *new std::atomic<std::optional<WeatherEffect>>;
    return weather;
}

Locked<std::optional<time_point>>& last_weather_fetch() {
    static auto& last = *new Locked<std::optional<time_point>>;
    return last;
}

std::chrono::minutes weather_pause(int failed_fetches) {
    constexpr std::chrono::minutes usual = std::chrono::hours(3);
    constexpr std::chrono::minutes first{5};
    // After failures the pause doubles from 5 minutes: 5, 10, 20, up to 160, then 3 hours from the
    // seventh on. The cap of 10 keeps the shift small.
    return failed_fetches == 0 ? usual : std::min(first * (1 << std::min(failed_fetches - 1, 10)), usual);
}

void maybe_fetch_weather(bool enabled, bool forced) {
    if (!enabled) return;
    const time_point now = std::chrono::steady_clock::now() + time_asleep();
    auto& last = last_weather_fetch();
    const std::lock_guard lock(last.mutex);
    if (!forced && last.value && now - *last.value < weather_pause(failures())) return;
    // Even a forced call starts no second fetch beside a running one.
    if (weather_fetch_running().exchange(true)) return;
    last.value = now;
    try {
        std::thread(fetch_weather).detach();
    } catch (const std::system_error&) {
        // Without this reset a thread that failed to start would block all later fetches.
        weather_fetch_running() = false;
    }
}

std::optional<WeatherEffect> weather_of(std::string_view condition) {
    struct Sky {
        WeatherEffect weather;
        std::vector<std::string_view> words;
    };
    // The first match wins, so the order matters: "drizzle and mist" is Rain. Words match inside
    // others, as "cloud" in "cloudy"; "sunny" matches nothing.
    static const std::vector<Sky> skies{
        {WeatherEffect::Snow, {"snow", "sleet", "ice", "blizzard"}},
        {WeatherEffect::Rain, {"rain", "drizzle", "thunder", "shower"}},
        {WeatherEffect::Aurora, {"clear", "star"}},
        {WeatherEffect::Autumn, {"wind", "mist", "fog", "cloud", "overcast", "haze", "smoke"}},
    };
    const std::string text = ascii_lower(condition);
    const auto tells_of = [&](const Sky& sky) {
        return std::ranges::any_of(sky.words, [&](std::string_view word) { return text.find(word) != text.npos; });
    };
    const auto sky = std::ranges::find_if(skies, tells_of);
    return sky != skies.end() ? std::optional(sky->weather) : std::nullopt;
}
