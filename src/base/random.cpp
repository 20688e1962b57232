/*
 * Draws chance numbers from one 64-bit xorshift state per thread, so drawing needs no lock. A
 * thread's first use seeds its state from the process seed and a shared counter that sets threads
 * apart; the process seed is a plain variable, so it has to be set before other threads draw. The
 * last functions work on a place or a state that the caller passes in.
 */
#include "base/random.h"

#include "base/num.h"

#include <atomic>
#include <cmath>

namespace {

constexpr uint64_t output_multiplier = 0x2545F4914F6CDD1D;
constexpr uint64_t seeding_multiplier = 0xD6E8FEB86659FD93;

uint64_t process_seed = 0x9E3779B97F4A7C15;
std::atomic<uint64_t> process_counter = 1;

struct ThreadRng {
    uint64_t state = 0;
    bool seeded = false;
};

thread_local ThreadRng thread_rng;

uint64_t step(uint64_t& x) {
    x ^= x >> 12;
    x ^= x << 25;
    x ^= x >> 27;
    return x * output_multiplier;
}

}  // namespace

void seed_process(uint64_t nanoseconds) {
    if (nanoseconds == 0) return;
    process_seed = nanoseconds;
    thread_rng_state() = nanoseconds;
}

uint64_t& thread_rng_state(std::optional<uint64_t> first_state) {
    ThreadRng& rng = thread_rng;
    if (!rng.seeded) {
        rng.state = first_state ? *first_state : process_seed ^ (process_counter.fetch_add(1) * seeding_multiplier);
        // Shifts and XORs turn 0 into 0 again, so a state of 0 would give 0 for ever.
        if (rng.state == 0) rng.state = output_multiplier;
        rng.seeded = true;
    }
    return rng.state;
}

uint32_t rng_next_u32() {
    return static_cast<uint32_t>(step(thread_rng_state()) >> 32);
}

float rng_unit() {
    return static_cast<float>(rng_next_u32()) * 0x1p-32f;
}

int rng_index(int n) {
    if (n <= 0) return 0;
    // rng_unit can give 1.0: with n = 3 that makes 3, and % n folds it back to 0.
    return to_whole<int>(std::floor(static_cast<float>(n) * rng_unit())) % n;
}

float position_hash(float x, float y) {
    const float value = std::sin(78.233f * y + 12.9898f * x) * 43758.547f;
    return std::fabs(value - std::trunc(value));
}

float xorshift64_unit(uint64_t& state) {
    // The top 24 bits fit a float exactly, so the largest result is 1 - 2^-24.
    return static_cast<float>(step(state) >> 40) * 0x1p-24f;
}

uint32_t xorshift32(uint32_t& state) {
    state ^= state << 13;
    state ^= state >> 17;
    state ^= state << 5;
    return state;
}

float xorshift32_unit(uint32_t& state) {
    return static_cast<float>(xorshift32(state) & 0xFFFF) / 65535.0f;
}
