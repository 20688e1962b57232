/*
 * Times a single world update for a scene that has already filled up. Each benchmark builds its
 * own world and overlapping windows, runs ten simulated minutes (35 * 600 frames) untimed, then
 * measures further steps of that same world, so its state goes on developing between the measured
 * ones.
 */
#include "world/world.h"

#include <benchmark/benchmark.h>

// A tick of a desktop on which it has snowed, rained or shed leaves for a while.
static void tick(benchmark::State& state, WeatherEffect effect, int window_count) {
    constexpr float frame = 1.0f / 35.0f;
    Settings settings;
    settings.season = effect;
    World world(1920, 1080, settings);
    std::vector<WindowRect> windows;
    for (int i = 0; i < window_count; ++i) {
        const float offset = 90.0f * static_cast<float>(i);
        // Handles start at 1. Even the tenth window has its top edge on the screen, at 150 + 810 =
        // 960 of 1080.
        windows.push_back(
            {static_cast<WindowHandle>(i) + 1, 60 + offset, 150 + offset, 1060 + offset, 700 + offset / 2});
    }
    const auto step = [&] {
        world.update(frame, windows, true, 1040, 900, 500, settings);
        world.sound_cues.clear();
    };
    for (int i = 0; i < 35 * 600; ++i) step();
    for (auto _ : state) step();
}

BENCHMARK_CAPTURE(tick, snow, WeatherEffect::Snow, 4)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(tick, snow_on_many_windows, WeatherEffect::Snow, 10)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(tick, rain, WeatherEffect::Rain, 4)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(tick, autumn, WeatherEffect::Autumn, 4)->Unit(benchmark::kMicrosecond);
