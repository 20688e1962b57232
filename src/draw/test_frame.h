/*
 * Gives tests a picture that owns its pixels, together with the buffer that drawing functions
 * take, and ways to read the result back.
 */
#pragma once

#include "draw/pixel_buffer.h"

#include <algorithm>
#include <cstdlib>
#include <vector>

// A small picture for tests.
struct TestFrame {
    // Declared before the buffer, which is built from it.
    std::vector<uint32_t> pixels;
    PixelBuffer buffer;

    TestFrame(int width, int height, uint32_t ground = 0)
        : pixels(static_cast<size_t>(width) * static_cast<size_t>(height), ground), buffer{pixels, width, height} {}
    // The buffer refers to this frame's own pixels, so a copied one would still draw into the
    // first frame.
    TestFrame(const TestFrame&) = delete;
    TestFrame& operator=(const TestFrame&) = delete;

    uint32_t at(int x, int y) const { return buffer.row(y)[x]; }
    int alpha(int x, int y) const { return static_cast<int>(at(x, y) >> 24); }
    bool empty() const {
        return std::all_of(pixels.begin(), pixels.end(), [](uint32_t pixel) { return pixel == 0; });
    }
};

// The largest difference of a channel.
inline int difference(uint32_t a, uint32_t b) {
    int most = 0;
    for (const int shift : {0, 8, 16, 24}) {
        const int one = static_cast<int>((a >> shift) & 255u);
        const int other = static_cast<int>((b >> shift) & 255u);
        most = std::max(most, std::abs(one - other));
    }
    return most;
}
