#pragma once

#include <chrono>
#include <cstdint>
#include <mutex>

// The small types that every folder shares.

// A place, an offset or a speed; y grows downwards.
struct Vec2 {
    float x = 0;
    float y = 0;

    friend bool operator==(const Vec2&, const Vec2&) = default;
};

constexpr Vec2 operator+(Vec2 a, Vec2 b) {
    return {a.x + b.x, a.y + b.y};
}
constexpr Vec2 operator-(Vec2 a, Vec2 b) {
    return {a.x - b.x, a.y - b.y};
}
constexpr Vec2 operator*(Vec2 a, float k) {
    return {a.x * k, a.y * k};
}

// A box; the right and the lower edge are outside.
struct Rect {
    float x0 = 0;
    float y0 = 0;
    float x1 = 0;
    float y1 = 0;

    constexpr bool holds(float x, float y) const { return x >= x0 && x < x1 && y >= y0 && y < y1; }
    friend bool operator==(const Rect&, const Rect&) = default;
};

// A box of whole pixels; x1 and y1 are outside.
struct PixelBox {
    int x0 = 0;
    int y0 = 0;
    int x1 = 0;
    int y1 = 0;

    bool empty() const { return x1 <= x0 || y1 <= y0; }
    friend bool operator==(const PixelBox&, const PixelBox&) = default;
};

// A straight colour, each channel nominally 0..1.
struct Rgb {
    float r = 0;
    float g = 0;
    float b = 0;

    friend bool operator==(const Rgb&, const Rgb&) = default;
};

constexpr Rgb mix(Rgb a, Rgb b, float t) {
    return {a.r + (b.r - a.r) * t, a.g + (b.g - a.g) * t, a.b + (b.b - a.b) * t};
}

// Brighter or darker by a factor, each channel at most 1.
constexpr Rgb scaled(Rgb colour, float k) {
    const auto channel = [k](float value) { return value * k < 1.0f ? value * k : 1.0f; };
    return {channel(colour.r), channel(colour.g), channel(colour.b)};
}

// A window of the desktop; 0 = none, always below 2^63.
using WindowHandle = uint64_t;

using time_point = std::chrono::steady_clock::time_point;

// What is held down together with another key.
struct KeyModifier {
    enum Bit : uint32_t { Alt = 1, Ctrl = 2, Shift = 4, Win = 8 };
};

// Something that several threads share.
template <typename T>
struct Locked {
    std::mutex mutex;
    T value{};
};
