#pragma once

#include "base/types.h"
#include "draw/dirty_tiles.h"
#include "draw/pixel_buffer.h"

#include <algorithm>
#include <cstdint>

#if defined(__SSE2__)
#include <emmintrin.h>
#endif

// The one way to the pixels.

// A colour and how much of it covers a pixel.
struct Ink {
    Rgb colour;
    float weight = 0;
};

// A colour as two pairs of channels for whole-number blending: R<<16 | B and 255<<16 | G.
struct ByteColor {
    uint32_t br = 0;
    uint32_t ga = 255u << 16;

    ByteColor() = default;
    explicit ByteColor(Rgb colour);
};

// Source over; `weight` counts as at most 1.
inline void blend(uint32_t& pixel, Rgb colour, float weight) {
    const float w = std::min(weight, 1.0f);
#if defined(__SSE2__)
    // All four channels at once; what lies outside of a byte's range stops at its limits.
    const __m128i zero = _mm_setzero_si128();
    const __m128i bytes = _mm_cvtsi32_si128(static_cast<int>(pixel));
    const __m128 old = _mm_cvtepi32_ps(_mm_unpacklo_epi16(_mm_unpacklo_epi8(bytes, zero), zero));
    const __m128 source = _mm_mul_ps(_mm_setr_ps(colour.b, colour.g, colour.r, 1.0f), _mm_set1_ps(255.0f * w));
    const __m128 mixed = _mm_add_ps(_mm_mul_ps(old, _mm_set1_ps(1.0f - w)), _mm_add_ps(source, _mm_set1_ps(0.5f)));
    const __m128i whole = _mm_packs_epi32(_mm_cvttps_epi32(mixed), zero);
    pixel = static_cast<uint32_t>(_mm_cvtsi128_si32(_mm_packus_epi16(whole, zero)));
#else
    const auto channel = [&](int shift, float value) {
        const float old = static_cast<float>((pixel >> shift) & 255u);
        const float mixed = old * (1.0f - w) + 255.0f * value * w + 0.5f;
        return (mixed > 0.0f ? static_cast<uint32_t>(std::min(mixed, 255.0f)) : 0u) << shift;
    };
    pixel = channel(0, colour.b) | channel(8, colour.g) | channel(16, colour.r) | channel(24, 1.0f);
#endif
}

// Source over in whole numbers: (level x source + (256 - level) x old + 128) / 256 for each channel, level 0..256.
inline void blend_level(uint32_t& pixel, ByteColor colour, int level) {
    const auto take = static_cast<uint32_t>(level);
    const uint32_t keep = 256u - take;
    const uint32_t br = (colour.br * take + (pixel & 0x00FF00FFu) * keep + 0x00800080u) >> 8;
    const uint32_t ga = colour.ga * take + ((pixel >> 8) & 0x00FF00FFu) * keep + 0x00800080u;
    pixel = (br & 0x00FF00FFu) | (ga & 0xFF00FF00u);
}

// Marks the box and blends what `ink` says of each pixel's centre: the plain form of every shape.
template <typename InkAt>
void paint(const PixelBuffer& target, const PixelBox& box, InkAt ink) {
    if (box.empty()) return;
    mark_dirty_rect(target, box);
    for (int y = box.y0; y < box.y1; ++y) {
        uint32_t* row = target.row(y);
        for (int x = box.x0; x < box.x1; ++x) {
            const Ink here = ink(Vec2{static_cast<float>(x) + 0.5f, static_cast<float>(y) + 0.5f});
            if (here.weight > 0.003f) blend(row[x], here.colour, here.weight);
        }
    }
}
