#pragma once

#include "base/types.h"

#include <cstdint>
#include <span>

// A view of pixels: premultiplied B | G<<8 | R<<16 | A<<24, top row first, `width` words a row; 0 = transparent.
// Whatever draws takes it first, as `target`.
struct PixelBuffer {
    std::span<uint32_t> pixels;
    int width = 0;
    int height = 0;

    // Every function that writes pixels asks this first.
    bool drawable() const {
        return width > 0 && height > 0 && pixels.size() >= static_cast<size_t>(width) * static_cast<size_t>(height);
    }

    uint32_t* row(int y) const { return pixels.data() + static_cast<size_t>(y) * static_cast<size_t>(width); }

    // The first n rows; marks tiles like the whole buffer.
    PixelBuffer top_rows(int n) const;
};

// The whole pixels that an area touches, inside the buffer: floor(left) to ceil(right), that column included, the same
// for rows. Empty when a bound isn't finite or the area misses the buffer.
PixelBox pixel_box(const PixelBuffer& target, float left, float top, float right, float bottom);
