/*
 * Measures what updating and drawing a world of 1920 by 1080 costs, with copies of a frame as the
 * yardstick. Desktop owns the world, the caches and three buffers; a measured frame goes through
 * step, draw and copy_frame in that order, since the copy takes the buffer drawn last. Two
 * benchmarks time whole frames after a long warm-up, and the third times nothing but the frost
 * painter.
 */
#include "renderer/frame_driver.h"

#include "renderer/effects/weather.h"
#include "world/world.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <array>
#include <chrono>
#include <cstring>
#include <ctime>

// What one step costs on a desktop with three windows, also while a scene plays, counted in copies of the frame's
// pixels.

namespace {

double seconds_since(std::chrono::steady_clock::time_point start) {
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

struct Desktop {
    const std::vector<WindowRect> windows{
        {11, 500, 420, 1200, 900}, {12, 900, 200, 1700, 760}, {13, 160, 180, 840, 620}};
    Settings settings;
    World world;
    int scale;
    FrameDriverState driver;
    RendererState lists;
    std::array<FrameBuffer, 3> frames;
    size_t next = 0;
    std::vector<uint32_t> copy;

    // The scale enlarges the buffers but not the world: 2 gives 3840 by 2160 pixels. Buffers and
    // copy get their size here, so that allocating them falls outside the measurement.
    explicit Desktop(const Settings& chosen, int display_scale = 1)
        : settings(chosen), world(1920, 1080, settings), scale(display_scale) {
        set_monitor_layout(world, {{0, 0, 1920, 1080, 1032, true, false, true, false}});
        for (FrameBuffer& frame : frames) frame.ensure_back_buffer(1920 * scale, 1080 * scale);
        copy.resize(frames[0].pixels.size());
    }

    void step() { world.update(1.0f / 35, windows, true, 1032, 900, 600, settings); }

    FrameStats draw() {
        // Moves on before drawing, so that copy_frame finds the new frame at the same index. Each
        // buffer still holds the frame from three draws ago, which gives the clearing real work.
        next = (next + 1) % frames.size();
        return render_frame(driver, lists, frames[next], world, settings, static_cast<float>(scale));
    }

    void copy_frame() {
        std::memcpy(copy.data(), frames[next].pixels.data(), copy.size() * sizeof(uint32_t));
        // Nobody reads the copy; without these two calls the compiler could drop the memcpy.
        benchmark::DoNotOptimize(copy.data());
        benchmark::ClobberMemory();
    }
};

constexpr int no_scene = -1;

void settled_snow(benchmark::State& state) {
    const auto scene = static_cast<int>(state.range(1));
    Settings settings;
    if (scene != no_scene) settings.pet_friends = 1;
    Desktop desktop(settings, static_cast<int>(state.range(0)));
    // 3150 steps of 1/35 s let 90 seconds pass in the world before anything is timed.
    for (int i = 0; i < 90 * 35; ++i) desktop.step();

    double update = 0;
    double render = 0;
    double copying = 0;
    FrameStats total;
    for ([[maybe_unused]] auto _ : state) {
        // A scene that has ended is started again before the clock runs, so its start isn't
        // counted. For scene 0 the last index becomes -1.
        if (scene != no_scene && !desktop.world.scene_director.running()) {
            desktop.world.scene_director.last_index = scene - 1;
            start_scene_now(desktop.world);
        }
        auto start = std::chrono::steady_clock::now();
        desktop.step();
        const double updated = seconds_since(start);
        const FrameStats stats = desktop.draw();
        const double drawn = seconds_since(start);
        // `drawn` counts from before the step and so covers update and drawing; the copy below
        // comes too late to be part of it.
        state.SetIterationTime(drawn);
        update += updated;
        render += drawn - updated;
        total.clear += stats.clear;
        total.snow += stats.snow;
        total.piles += stats.piles;
        total.chars += stats.chars;
        total.pets += stats.pets;
        total.fx += stats.fx;

        start = std::chrono::steady_clock::now();
        desktop.copy_frame();
        copying += seconds_since(start);
    }
    // Stage times are sums in nanoseconds: 3,500,000 over 100 iterations give 35 µs.
    const auto mean_us = [&](uint64_t stage) {
        return static_cast<double>(stage) / 1000 / static_cast<double>(state.iterations());
    };
    state.counters["copies"] = (update + render) / copying;
    state.counters["copy_us"] = copying * 1e6 / static_cast<double>(state.iterations());
    state.counters["update_us"] = update * 1e6 / static_cast<double>(state.iterations());
    state.counters["clear_us"] = mean_us(total.clear);
    state.counters["snow_us"] = mean_us(total.snow);
    state.counters["piles_us"] = mean_us(total.piles);
    state.counters["chars_us"] = mean_us(total.chars);
    state.counters["pets_us"] = mean_us(total.pets);
    state.counters["fx_us"] = mean_us(total.fx);
}

// Only the processor's time counts, so that a busy machine doesn't make a second look lively.
void liveliest_second(benchmark::State& state) {
    constexpr int frames_per_second = 35;
    Settings settings;
    // The argument is a WeatherEffect, except that the number just past the last one stands for
    // the blizzard.
    const bool blizzard = state.range(0) == weather_count;
    if (blizzard) {
        settings.set_preset(Preset::Blizzard);
        settings.wind_style = WindStyle::Blizzard;
    } else {
        settings.season = static_cast<WeatherEffect>(state.range(0));
    }
    // Set after the preset, so that this amount holds in both branches.
    settings.amount = 1;
    Desktop desktop(settings);
    for (int i = 0; i < 30 * frames_per_second; ++i) desktop.step();

    std::clock_t most = 0;
    std::clock_t total = 0;
    std::clock_t copying = 0;
    // One iteration is one second of the world, 35 frames. Drawing and copying are summed apart,
    // frame by frame.
    for ([[maybe_unused]] auto _ : state) {
        std::clock_t second = 0;
        for (int i = 0; i < frames_per_second; ++i) {
            std::clock_t start = std::clock();
            desktop.step();
            desktop.draw();
            second += std::clock() - start;
            start = std::clock();
            desktop.copy_frame();
            copying += std::clock() - start;
        }
        most = std::max(most, second);
        total += second;
    }
    // The mean time of 35 copies, to match a second of 35 frames. If the costliest second took 350
    // ticks and this is 100, "copies" shows 3.5.
    const double copy = static_cast<double>(copying) / static_cast<double>(state.iterations());
    state.counters["copies"] = static_cast<double>(most) / copy;
    state.counters["mean"] = static_cast<double>(total) / static_cast<double>(copying);
    // Looked up by the argument, so the order must follow WeatherEffect, with the blizzard at
    // weather_count.
    constexpr std::array names{"Snow",   "Fireworks", "Rain",      "Sakura",  "Autumn",
                               "Aurora", "Starfall",  "Fireflies", "Blizzard"};
    state.SetLabel(names[static_cast<size_t>(state.range(0))]);
}

void untouched_frost(benchmark::State& state) {
    Desktop desktop(Settings{});
    desktop.step();
    // The arguments stay the same, so after the first round the cache already fits and the cost of
    // finding that out remains.
    for ([[maybe_unused]] auto _ : state) {
        draw_frost_corners_cached(desktop.driver.frost, desktop.world.frost_corners, 1920, {1080, 1080}, 1);
    }
}

}  // namespace

// DenseRange includes its upper end, which brings in the blizzard. The fixed 60 iterations take
// the maximum over equally many seconds in each run.
BENCHMARK(liveliest_second)
    ->Name("LiveliestSecond")
    ->DenseRange(0, weather_count)
    ->Iterations(60)
    ->Unit(benchmark::kMillisecond);
BENCHMARK(untouched_frost)->Name("UntouchedFrost")->Unit(benchmark::kMicrosecond);
// The two products add up: two runs without a scene, then scenes 0 to 23 at scale 1. Manual time
// takes what SetIterationTime was given; otherwise the copy would count too.
BENCHMARK(settled_snow)
    ->Name("SettledSnow")
    ->ArgNames({"scale", "scene"})
    ->ArgsProduct({{1, 2}, {no_scene}})
    ->ArgsProduct({{1}, benchmark::CreateDenseRange(0, 23, 1)})
    ->UseManualTime()
    ->Unit(benchmark::kMicrosecond);
