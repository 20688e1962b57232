/*
 * Times a drawing callback against a plain memcpy of the same pixels and reports the ratio, which
 * says more across machines than seconds do. Every round draws first and copies second, and the
 * two sums grow side by side. The time of an iteration is set by hand and covers the drawing
 * alone, so a benchmark that calls this has to be registered with UseManualTime().
 */
#pragma once

#include "draw/dirty_tiles.h"

#include <benchmark/benchmark.h>

#include <chrono>
#include <cstring>
#include <vector>

// Tells what painting the same things over and over costs in a frame of 1920 x 1080, counted in copies of its pixels.
template <typename Draw>
void measure(benchmark::State& state, Draw draw) {
    constexpr int width = 1920;
    constexpr int height = 1080;
    const auto seconds_since = [](std::chrono::steady_clock::time_point start) {
        return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
    };
    std::vector<uint32_t> pixels(static_cast<size_t>(width) * height);
    std::vector<uint32_t> copy(pixels.size());
    const PixelBuffer frame{pixels, width, height};
    DirtyTiles tiles(width, height);
    tiles.clear();
    double drawing = 0;
    double copying = 0;
    for ([[maybe_unused]] auto _ : state) {
        auto start = std::chrono::steady_clock::now();
        {
            // Ends with this block, so the work of its destructor still counts as drawing.
            const FrameTarget marks(frame, tiles);
            draw(frame);
        }
        state.SetIterationTime(seconds_since(start));
        drawing += seconds_since(start);
        start = std::chrono::steady_clock::now();
        std::memcpy(copy.data(), pixels.data(), pixels.size() * sizeof(uint32_t));
        // Keeps the compiler from dropping a copy that nobody reads.
        benchmark::DoNotOptimize(copy.data());
        benchmark::ClobberMemory();
        copying += seconds_since(start);
    }
    // 6 ms of drawing against 2 ms of copying give 3.
    state.counters["copies"] = drawing / copying;
}
