/*
 * Answers costly functions from tables that are filled on the first call and then only read. Sines
 * and powers are interpolated between two entries, while frost colours are taken straight from the
 * entry of their weight.
 */
#include "draw/tables.h"

#include "base/num.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace {

constexpr int steps = 256;

FrostInk frost_ink(int weight) {
    // Thin frost is a pale blue, dense frost nearly white.
    constexpr Rgb thin{0.54f, 0.74f, 0.94f};
    constexpr Rgb dense{0.88f, 0.95f, 1.0f};
    FrostInk ink;
    // Up to weight 22 the colour is thin, from 108 on dense; 65 lies halfway.
    ink.colour = ByteColor(mix(thin, dense, clamp_to(static_cast<float>(weight - 22) / 86.0f, 0.0f, 1.0f)));
    blend_level(ink.premultiplied, ink.colour, weight);
    return ink;
}

// The value between two entries of a table; `place` counts entries.
template <size_t size>
float between(const std::array<float, size>& table, float place) {
    // The last pair is used for the very end too: in a table of 257, place 256 reads entry 255
    // with a fraction of 1. A place must not be negative.
    const auto entry = std::min(static_cast<size_t>(place), size - 2);
    return table[entry] + (table[entry + 1] - table[entry]) * (place - static_cast<float>(entry));
}

using Powers = std::array<float, steps + 1>;

Powers powers_of(float exponent) {
    Powers table;
    for (size_t i = 0; i <= steps; ++i) table[i] = std::pow(static_cast<float>(i) / steps, exponent);
    return table;
}

}  // namespace

FrostInk frost_ramp(int weight) {
    static const auto ramp = [] {
        std::array<FrostInk, steps + 1> inks;
        for (int i = 0; i <= steps; ++i) inks[static_cast<size_t>(i)] = frost_ink(i);
        return inks;
    }();
    return ramp[static_cast<size_t>(std::clamp(weight, 0, steps))];
}

float table_sin(float angle) {
    constexpr size_t turn = 2048;
    static const auto table = [] {
        std::array<float, turn + 1> sines;
        for (size_t i = 0; i <= turn; ++i) sines[i] = std::sin(static_cast<float>(i) * (two_pi / turn));
        return sines;
    }();
    const float turns = angle / two_pi;
    // Taking off the floor wraps negative angles as well: -0.25 turns become 0.75, entry 1536.
    return between(table, clamp_to(turns - std::floor(turns), 0.0f, 1.0f) * turn);
}

float table_power(PowerTable table, float x) {
    // The order must match PowerTable, whose value is the index.
    static const std::array<Powers, 4> tables{powers_of(1.12f), powers_of(1.25f), powers_of(1.3f), powers_of(1.35f)};
    return between(tables[static_cast<size_t>(table)], clamp_to(x, 0.0f, 1.0f) * steps);
}

bool has_avx2() {
#if defined(__x86_64__)
    static const bool found = __builtin_cpu_supports("avx2") && __builtin_cpu_supports("fma");
    return found;
#else
    return false;
#endif
}
