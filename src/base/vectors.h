#pragma once

#include "base/types.h"

#include <algorithm>
#include <cmath>

constexpr float dot(Vec2 a, Vec2 b) {
    return a.x * b.x + a.y * b.y;
}

inline float length_of(Vec2 v) {
    return std::sqrt(dot(v, v));
}

// Divided by its length, which counts as at least `least`.
inline Vec2 unit(Vec2 v, float least = 0.001f) {
    return v * (1.0f / std::max(length_of(v), least));
}

// Clockwise on the screen.
inline Vec2 turned(Vec2 v, float angle) {
    const float cosine = std::cos(angle);
    const float sine = std::sin(angle);
    return {v.x * cosine - v.y * sine, v.x * sine + v.y * cosine};
}

// Raised to a height when it is lower.
constexpr Vec2 above(Vec2 point, float y) {
    return {point.x, std::min(point.y, y)};
}

constexpr Vec2 mix(Vec2 a, Vec2 b, float t) {
    return a + (b - a) * t;
}
