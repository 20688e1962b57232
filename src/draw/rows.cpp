/*
 * Blends rows of premultiplied pixels: a picture over the frame, or one colour with a weight per
 * pixel or for the whole row. Where the processor has AVX2, the colour rows first go through
 * groups of lanes, and the plain loop takes up at the index those groups return. Without it that
 * index stays 0 and the plain loop does the whole row.
 */
#include "draw/rows.h"

#include "draw/blend.h"
#include "draw/lanes.h"
#include "draw/tables.h"

#include <algorithm>
#include <cstring>

#if defined(__x86_64__)

#include "draw/eight_pixels_on.inl"

namespace eight_pixels {

// These take whole groups only and return how many pixels they were.

static size_t blend_groups(uint32_t* pixels, std::span<const float> weights, Rgb colour) {
    const FlatBrush brush(colour);
    const size_t end = weights.size() - weights.size() % lanes;
    for (size_t i = 0; i < end; i += lanes) {
        lay(pixels + i, brush, unit(load(&weights[i])) * whole, splat(0.0f));
    }
    return end;
}

static size_t blend_groups(std::span<uint32_t> pixels, float weight, Rgb colour) {
    const FlatBrush brush(colour);
    // One weight serves the whole row, so its share is worked out once before the loop.
    const Lane share = unit(splat(weight)) * whole;
    const size_t end = pixels.size() - pixels.size() % lanes;
    for (size_t i = 0; i < end; i += lanes) lay(&pixels[i], brush, share, splat(0.0f));
    return end;
}

}  // namespace eight_pixels

#include "draw/eight_pixels_off.inl"

#endif  // __x86_64__

namespace {

// Adds what shows through of the lower pixel, two channels at a time in 16 bits each. A product is
// at most 255 * 255 + 128 = 65153, so it can't spill into its neighbour. For 200 under an alpha of
// 128: 200 * 127 + 128 = 25528, plus 99 is 25627, and the shift gives 100. The last sum stays
// within a byte as long as no upper channel exceeds its alpha.
uint32_t over(uint32_t upper, uint32_t lower) {
    const uint32_t keep = 255 - (upper >> 24);
    const auto scaled = [keep](uint32_t pair) {
        const uint32_t product = pair * keep + 0x00800080u;
        return (product + ((product >> 8) & 0x00FF00FFu)) >> 8 & 0x00FF00FFu;
    };
    return upper + (scaled(lower & 0x00FF00FFu) | scaled(lower >> 8 & 0x00FF00FFu) << 8);
}

}  // namespace

// Most pictures and most of what lies behind them are empty.
void lay_row_over(uint32_t* frame, const uint32_t* picture, int count) {
    constexpr int block = 16;
    for (int x = 0; x < count; x += block) {
        const int length = std::min(block, count - x);
        uint32_t above = 0;
        uint32_t behind = 0;
        for (int i = 0; i < length; ++i) {
            above |= picture[x + i];
            behind |= frame[x + i];
        }
        // A block with no bit set in the picture changes nothing. Over an empty stretch of frame
        // the result is the picture itself, so a copy will do.
        if (above == 0) continue;
        if (behind == 0) {
            std::memcpy(frame + x, picture + x, static_cast<size_t>(length) * sizeof(uint32_t));
        } else {
            for (int i = 0; i < length; ++i) frame[x + i] = over(picture[x + i], frame[x + i]);
        }
    }
}

void blend_row(uint32_t* pixels, std::span<const float> weights, Rgb colour) {
    size_t done = 0;
#if defined(__x86_64__)
    if (has_avx2()) {
        done = eight_pixels::blend_groups(pixels, weights, colour);
        eight_pixels::finish();
    }
#endif
    for (size_t i = done; i < weights.size(); ++i) {
        if (weights[i] > 0.003f) blend(pixels[i], colour, weights[i]);
    }
}

void blend_row(std::span<uint32_t> pixels, float weight, Rgb colour) {
    // Written as a negated comparison so that NaN is turned away as well, before either loop sees
    // it.
    if (!(weight > 0.003f)) return;
    size_t done = 0;
#if defined(__x86_64__)
    if (has_avx2()) {
        done = eight_pixels::blend_groups(pixels, weight, colour);
        eight_pixels::finish();
    }
#endif
    for (size_t i = done; i < pixels.size(); ++i) blend(pixels[i], colour, weight);
}
