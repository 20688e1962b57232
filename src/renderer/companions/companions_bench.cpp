/*
 * Times the drawing of three companions with crown and emotes on a 1920 by 1080 buffer, once for
 * each species that can come first. Each round draws them, then copies the whole buffer, so that
 * the cost can also be given relative to a plain memcpy on the same machine. Only the drawing
 * counts as the benchmark's time; the copy goes into the counters.
 */
#include "draw/dirty_tiles.h"
#include "renderer/companions/companions.h"

#include <benchmark/benchmark.h>

#include <array>
#include <chrono>
#include <cstring>

// What three dressed companions cost in a frame, counted in copies of its pixels.

namespace {

double seconds_since(std::chrono::steady_clock::time_point start) {
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

std::array<Pet, 3> walking_companions(Species first) {
    std::array<Pet, 3> pets;
    for (size_t i = 0; i < pets.size(); ++i) {
        // Steps of four mix the species in one run: a first of 1 gives 1, 5 and 9, each wrapped at
        // `species_count`.
        pets[i].species = static_cast<Species>((static_cast<size_t>(first) + 4 * i) % species_count);
        pets[i].x = 500.0f + 300.0f * static_cast<float>(i);
    }
    return pets;
}

void three_companions(benchmark::State& state) {
    constexpr float ground_y = 1032;
    const int width = 1920;
    const int height = 1080;
    std::vector<uint32_t> pixels(static_cast<size_t>(width) * height);
    std::vector<uint32_t> copy(pixels.size());
    const PixelBuffer frame{pixels, width, height};
    DirtyTiles tiles(width, height);
    tiles.clear();
    // Not passed to any draw call, but it ties `tiles` to `frame`, so it has to live as long as
    // the loop.
    const FrameTarget target(frame, tiles);
    std::array<Pet, 3> pets = walking_companions(static_cast<Species>(state.range(0)));

    double drawing = 0;
    double copying = 0;
    for ([[maybe_unused]] auto _ : state) {
        auto start = std::chrono::steady_clock::now();
        for (Pet& pet : pets) {
            pet.anim_clock += 0.2f;
            draw_pet(frame, pet, ground_y, 1);
            draw_pet_costume(frame, pet, ground_y, Accessory::Crown, 1);
            draw_pet_emotes(frame, pet, ground_y, 1, 0, 1920, true, true);
        }
        const double drawn = seconds_since(start);
        state.SetIterationTime(drawn);
        drawing += drawn;

        start = std::chrono::steady_clock::now();
        std::memcpy(copy.data(), pixels.data(), copy.size() * sizeof(uint32_t));
        // Nothing reads the copy, so without these two calls the compiler could drop the memcpy.
        benchmark::DoNotOptimize(copy.data());
        benchmark::ClobberMemory();
        copying += seconds_since(start);
    }
    // A ratio of totals over the whole run: 300 us of drawing against 600 us of copying gives 0.5.
    state.counters["copies"] = drawing / copying;
    state.counters["copy_us"] = copying * 1e6 / static_cast<double>(state.iterations());
}

}  // namespace

BENCHMARK(three_companions)
    ->Name("ThreeCompanions/first")
    ->DenseRange(0, species_count - 1)
    ->UseManualTime()
    ->Unit(benchmark::kMicrosecond);
