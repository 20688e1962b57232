#include "renderer/frame_driver.h"

#include "world/world.h"

#include <benchmark/benchmark.h>

#include <array>
#include <chrono>
#include <cstring>

// What one step of the default snow on a settled desktop costs, alone and while a scene plays, counted in copies of the
// frame's pixels.

namespace {

double seconds_since(std::chrono::steady_clock::time_point start) {
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

constexpr int no_scene = -1;

void settled_snow(benchmark::State& state) {
    const auto scale = static_cast<int>(state.range(0));
    const std::vector<WindowRect> windows{
        {11, 500, 420, 1200, 900}, {12, 900, 200, 1700, 760}, {13, 160, 180, 840, 620}};
    const auto scene = static_cast<int>(state.range(1));
    Settings settings;
    if (scene != no_scene) settings.pet_friends = 1;
    World world(1920, 1080, settings);
    set_monitor_layout(world, {{0, 0, 1920, 1080, 1032, true, false, true, false}});
    const auto step = [&] { world.update(1.0f / 35, windows, true, 1032, 900, 600, settings); };
    for (int i = 0; i < 90 * 35; ++i) step();

    FrameDriverState driver;
    RendererState lists;
    std::array<FrameDib, 3> frames;
    for (FrameDib& frame : frames) frame.ensure_back_buffer(1920 * scale, 1080 * scale);
    std::vector<uint32_t> copy(frames[0].pixels.size());

    size_t next = 0;
    double update = 0;
    double render = 0;
    double copying = 0;
    FrameStats total;
    for ([[maybe_unused]] auto _ : state) {
        if (scene != no_scene && !world.scene_director.running()) {
            world.scene_director.last_index = scene - 1;
            start_scene_now(world);
        }
        auto start = std::chrono::steady_clock::now();
        step();
        const double updated = seconds_since(start);
        FrameDib& frame = frames[next++ % 3];
        const FrameStats stats = render_frame(driver, lists, frame, world, settings, static_cast<float>(scale));
        const double drawn = seconds_since(start);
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
        std::memcpy(copy.data(), frame.pixels.data(), copy.size() * sizeof(uint32_t));
        benchmark::DoNotOptimize(copy.data());
        benchmark::ClobberMemory();
        copying += seconds_since(start);
    }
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

}  // namespace

BENCHMARK(settled_snow)
    ->Name("SettledSnow")
    ->ArgNames({"scale", "scene"})
    ->ArgsProduct({{1, 2}, {no_scene}})
    ->ArgsProduct({{1}, benchmark::CreateDenseRange(0, 23, 1)})
    ->UseManualTime()
    ->Unit(benchmark::kMicrosecond);
