#pragma once

#include "base/num.h"
#include "draw/blend.h"
#include "draw/shaded.h"

#include <cmath>

#if defined(__x86_64__)
#include <immintrin.h>
#endif

// The same arithmetic for one pixel and for eight side by side. A formula is written once, for a `Lane`, in an .inl
// file that is included into both namespaces. The wide one stands between `eight_pixels_on.inl` and
// `eight_pixels_off.inl` and runs only where `has_avx2` says so.

// clang-format off

namespace one_pixel {

using Lane = float;
constexpr int lanes = 1;
constexpr float whole = 1.0f;

inline Lane splat(float value) { return value; }
inline Lane load(const float* values) { return *values; }
inline Lane root(Lane a) { return std::sqrt(a); }
inline Lane inverse(Lane a) { return 1.0f / a; }
inline Lane magnitude(Lane a) { return std::fabs(a); }
inline Lane smaller(Lane a, Lane b) { return a < b ? a : b; }
inline Lane larger(Lane a, Lane b) { return a > b ? a : b; }
inline Lane unit(Lane a) { return smaller(larger(a, 0.0f), 1.0f); }
inline Lane above(Lane a, float least) { return a > least ? a : 0.0f; }
inline Lane centres_from(float x) { return x + 0.5f; }
inline Lane only_before(Lane, float, Lane weight) { return weight; }

// clang-format on

struct FlatBrush {
    Rgb colour;

    explicit FlatBrush(Rgb flat) : colour(flat) {}
    Rgb at(Lane) const { return colour; }
};

struct ShadedBrush {
    ShadeColors colours;

    explicit ShadedBrush(const ShadeColors& pair) : colours(pair) {}
    Rgb at(Lane shade) const { return mix(colours.light, colours.shade, shade); }
};

template <typename Brush>
inline void lay(uint32_t* pixel, const Brush& brush, Lane weight, Lane shade) {
    if (weight > 0.003f) blend(*pixel, brush.at(shade), weight);
}

}  // namespace one_pixel

#if defined(__x86_64__)

#include "draw/eight_pixels_on.inl"

// clang-format off

namespace eight_pixels {

using Lane = __m256;
constexpr int lanes = 8;
constexpr float whole = 32767.0f;

inline Lane splat(float value) { return _mm256_set1_ps(value); }
inline Lane load(const float* values) { return _mm256_loadu_ps(values); }
inline Lane root(Lane a) { return _mm256_sqrt_ps(a); }
inline Lane inverse(Lane a) { return _mm256_rcp_ps(a); }  // to 1/4096
inline Lane magnitude(Lane a) { return _mm256_andnot_ps(splat(-0.0f), a); }
inline Lane smaller(Lane a, Lane b) { return _mm256_min_ps(a, b); }
inline Lane smaller(Lane a, float b) { return _mm256_min_ps(a, splat(b)); }
inline Lane larger(Lane a, Lane b) { return _mm256_max_ps(a, b); }
inline Lane larger(Lane a, float b) { return _mm256_max_ps(a, splat(b)); }
inline Lane unit(Lane a) { return smaller(larger(a, 0.0f), 1.0f); }
inline Lane above(Lane a, float least) { return _mm256_and_ps(a, _mm256_cmp_ps(a, splat(least), _CMP_GT_OQ)); }
inline Lane centres_from(float x) { return x + _mm256_setr_ps(0.5f, 1.5f, 2.5f, 3.5f, 4.5f, 5.5f, 6.5f, 7.5f); }
inline Lane only_before(Lane x, float end, Lane weight) {
    return _mm256_and_ps(weight, _mm256_cmp_ps(x, splat(end), _CMP_LT_OQ));
}

// clang-format on

// Channels have 16 bits: six below the point, and room for colours up to twice as bright as white. Half a unit is added
// from the start, so that cutting the six bits off rounds.
constexpr int fraction_bits = 6;
constexpr int half_unit = 1 << (fraction_bits - 1);

inline __m256i channels_of(Rgb colour) {
    const auto wide = [](float value) {
        return static_cast<int64_t>(clamp_to(value, 0.0f, 2.0f) * 255.0f * (1 << fraction_bits)) + half_unit;
    };
    return _mm256_set1_epi64x(wide(colour.b) | wide(colour.g) << 16 | wide(colour.r) << 32 | wide(1.0f) << 48);
}

// 0..1 as a share of 16 bits.
inline __m256i shares_of(Lane part) {
    return _mm256_cvtps_epi32(part * whole);
}

// The shares of the pixels 0, 1, 4, 5 and 2, 3, 6, 7, each for its four channels: the order in which bytes unpack.
inline __m256i lower_pixels(__m256i shares) {
    return _mm256_shuffle_epi8(
        shares, _mm256_broadcastsi128_si256(_mm_setr_epi8(0, 1, 0, 1, 0, 1, 0, 1, 4, 5, 4, 5, 4, 5, 4, 5)));
}

inline __m256i upper_pixels(__m256i shares) {
    return _mm256_shuffle_epi8(
        shares, _mm256_broadcastsi128_si256(_mm_setr_epi8(8, 9, 8, 9, 8, 9, 8, 9, 12, 13, 12, 13, 12, 13, 12, 13)));
}

struct FlatBrush {
    __m256i colour;

    explicit FlatBrush(Rgb flat) : colour(channels_of(flat)) {}
    __m256i lower(Lane) const { return colour; }
    __m256i upper(Lane) const { return colour; }
};

struct ShadedBrush {
    __m256i light;
    __m256i change;

    explicit ShadedBrush(const ShadeColors& pair)
        : light(channels_of(pair.light)), change(_mm256_sub_epi16(channels_of(pair.shade), light)) {}
    __m256i lower(Lane shade) const { return at(lower_pixels(shares_of(shade))); }
    __m256i upper(Lane shade) const { return at(upper_pixels(shares_of(shade))); }
    __m256i at(__m256i shares) const { return _mm256_add_epi16(light, _mm256_mulhrs_epi16(change, shares)); }
};

// `old` holds channels in the upper half of their 16 bits and 0x80 in the lower.
inline __m256i mixed(__m256i old, __m256i source, __m256i shares) {
    const __m256i from = _mm256_srli_epi16(old, 8 - fraction_bits);
    const __m256i to = _mm256_add_epi16(from, _mm256_mulhrs_epi16(_mm256_sub_epi16(source, from), shares));
    return _mm256_srai_epi16(to, fraction_bits);
}

template <typename Brush>
inline void lay(uint32_t* pixels, const Brush& brush, Lane weight, Lane shade) {
    const __m256i shares = _mm256_cvtps_epi32(weight);
    const __m256i half = _mm256_set1_epi8(-0x80);
    auto* place = reinterpret_cast<__m256i*>(pixels);
    const __m256i old = _mm256_loadu_si256(place);
    const __m256i lower = mixed(_mm256_unpacklo_epi8(half, old), brush.lower(shade), lower_pixels(shares));
    const __m256i upper = mixed(_mm256_unpackhi_epi8(half, old), brush.upper(shade), upper_pixels(shares));
    _mm256_storeu_si256(place, _mm256_packus_epi16(lower, upper));
}

// Whoever has called into this namespace calls it last. Compilers forget it between functions that hand each other wide
// values; then all that follows, down to the next tick of the world, runs at half its speed.
inline void finish() {
    _mm256_zeroupper();
}

}  // namespace eight_pixels

#include "draw/eight_pixels_off.inl"

#endif  // __x86_64__
