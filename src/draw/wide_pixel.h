#pragma once

#include <cstdint>

// The four channels of a pixel in one word, 16 bits each, so that all are worked on at once.
inline constexpr uint64_t wide_channels = 0x00FF00FF00FF00FF;

inline uint64_t spread(uint32_t pixel) {
    const uint64_t wide = pixel;
    return (wide | wide << 24) & wide_channels;
}

inline uint32_t packed(uint64_t wide) {
    return static_cast<uint32_t>(wide) | static_cast<uint32_t>(wide >> 24);
}
