#pragma once

#include <cstdint>
#include <optional>

// Chance: one generator for each thread.

// Seeds the process and the calling thread; 0 changes nothing. Called at start-up, before any other thread.
void seed_process(uint64_t nanoseconds);

// The calling thread's state, seeded on first use (with `first_state` when it is given).
uint64_t& thread_rng_state(std::optional<uint64_t> first_state = std::nullopt);

uint32_t rng_next_u32();

// 0..1, and 1.0 does occur.
float rng_unit();

// Anywhere in a range of that width round 0.
inline float rng_spread(float width) {
    return width * (rng_unit() - 0.5f);
}

inline float rng_between(float low, float high) {
    return low + (high - low) * rng_unit();
}

// 0..n - 1.
int rng_index(int n);

// A fixed "random" number 0..1 of a place, for looks that must not change.
float position_hash(float x, float y);

// For what keeps a generator of its own; 0..1, never 1.0. The state must not be 0.
float xorshift64_unit(uint64_t& state);

// The small generator that figures and toys carry in their own state.
uint32_t xorshift32(uint32_t& state);

// Of the same; 0..1, and 1.0 does occur.
float xorshift32_unit(uint32_t& state);
