#pragma once

#include <cmath>
#include <numbers>

// The angle of a clock that may have run for weeks, reduced to one turn before it loses precision.
inline float clock_angle(double angle) {
    return static_cast<float>(std::fmod(angle, 2.0 * std::numbers::pi));
}
