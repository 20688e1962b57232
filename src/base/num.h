#pragma once

#include <cmath>
#include <cstdint>
#include <limits>
#include <numbers>

inline constexpr float pi = std::numbers::pi_v<float>;
inline constexpr float two_pi = 2.0f * std::numbers::pi_v<float>;

// A number cut to a whole one: NaN gives 0, everything too large or too small stops at T's limits.
// Coordinates, sizes, counts and colours go through here, so no value that isn't finite does harm.
template <typename T>
constexpr T to_whole(double value) {
    if (value != value) return T{0};
    if (value <= static_cast<double>(std::numeric_limits<T>::min())) return std::numeric_limits<T>::min();
    if (value >= static_cast<double>(std::numeric_limits<T>::max())) return std::numeric_limits<T>::max();
    return static_cast<T>(value);
}

// Clamp for computed bounds: crossed bounds and NaN give `low`.
constexpr float clamp_to(float value, float low, float high) {
    if (!(value > low) || !(low <= high)) return low;
    return value < high ? value : high;
}

// x² (3 - 2x) of x clamped to 0..1.
constexpr float smoothstep(float x) {
    const float t = clamp_to(x, 0.0f, 1.0f);
    return t * t * (3.0f - 2.0f * t);
}

// An animation phase that keeps its precision: reduced by whole turns once it exceeds a thousand of them.
inline float wrap_phase(float phase) {
    constexpr float limit = two_pi * 1000.0f;
    if (!std::isfinite(phase)) return 0.0f;
    return std::fabs(phase) >= limit ? std::fmod(phase, limit) : phase;
}

constexpr void add_saturating(uint32_t& counter, uint32_t n) {
    constexpr uint32_t most = std::numeric_limits<uint32_t>::max();
    counter = n > most - counter ? most : counter + n;
}
