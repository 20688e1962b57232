/*
 * Adds a slow sine and three layers of hashed, smoothly blended values; the same x and seed give
 * the same result.
 */
#include "base/noise.h"

#include "base/num.h"

#include <cmath>

namespace {

struct Octave {
    float offset;
    float cell;  // px
    uint32_t salt;
    float weight;
};

constexpr Octave octaves[] = {
    {0.0f, 54.0f, 0x13579BDF, 0.42f},
    {19.0f, 23.0f, 0x2468ACE1, 0.30f},
    {7.0f, 11.5f, 0x9E3779B9, 0.16f},
};

// -1..1
float cell_value(uint32_t cell, uint32_t seed) {
    uint32_t v = (cell * 0x9E3779B1u) ^ seed;
    v ^= v >> 15;
    v *= 0x27D4EB2Du;
    v ^= v >> 13;
    return static_cast<float>(v & 0xFFFF) / 32767.5f - 1.0f;
}

}  // namespace

float value_noise_1d(float x, uint32_t seed) {
    float sum = 0.22f * std::sin(0.044f * x + two_pi * static_cast<float>(seed & 0xFFFF) / 65535.0f);
    for (const Octave& octave : octaves) {
        const float u = (x + octave.offset) / octave.cell;
        const auto cell = static_cast<uint32_t>(to_whole<int32_t>(std::floor(u)));
        const float f = u - std::floor(u);
        // Flat at both ends, so that neighbouring cells join without a kink; f = 0.5 gives 0.5.
        const float fade = f * f * f * (f * (6.0f * f - 15.0f) + 10.0f);
        const uint32_t octave_seed = (seed ^ octave.salt) * 0x85EBCA77u;
        const float a = cell_value(cell, octave_seed);
        // The next cell starts from this same value, which keeps the line unbroken.
        const float b = cell_value(cell + 1, octave_seed);
        sum += octave.weight * (a + (b - a) * fade);
    }
    // The weights add up to 0.22 + 0.42 + 0.30 + 0.16 = 1.10, so a rare sum can overshoot.
    return clamp_to(sum, -1.0f, 1.0f);
}
