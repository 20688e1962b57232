/*
 * Provides the vector, colour, random and noise functions that the painting is computed with. One
 * type holds points, directions and linear colours, so a product of two is taken channel by
 * channel. Randomness rests on an integer hash that feeds both the generator and the noise
 * corners, and no global state is kept, so equal seeds and inputs repeat the same details.
 */
#pragma once
#include <algorithm>
#include <cmath>
#include <cstdint>
#include <functional>
#include <vector>

struct Vec3 {
    float x = 0, y = 0, z = 0;
    Vec3() = default;
    Vec3(float v) : x(v), y(v), z(v) {}
    Vec3(float a, float b, float c) : x(a), y(b), z(c) {}
};
inline Vec3 operator+(Vec3 a, Vec3 b) {
    return {a.x + b.x, a.y + b.y, a.z + b.z};
}
inline Vec3 operator-(Vec3 a, Vec3 b) {
    return {a.x - b.x, a.y - b.y, a.z - b.z};
}
inline Vec3 operator*(Vec3 a, Vec3 b) {
    return {a.x * b.x, a.y * b.y, a.z * b.z};
}
inline Vec3 operator*(Vec3 a, float k) {
    return {a.x * k, a.y * k, a.z * k};
}
inline Vec3 operator*(float k, Vec3 a) {
    return a * k;
}
inline Vec3 operator/(Vec3 a, float k) {
    return a * (1.0f / k);
}
inline Vec3 operator-(Vec3 a) {
    return {-a.x, -a.y, -a.z};
}
inline Vec3& operator+=(Vec3& a, Vec3 b) {
    return a = a + b;
}
inline Vec3& operator*=(Vec3& a, Vec3 b) {
    return a = a * b;
}
inline float dot(Vec3 a, Vec3 b) {
    return a.x * b.x + a.y * b.y + a.z * b.z;
}
inline Vec3 cross(Vec3 a, Vec3 b) {
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}
inline float length(Vec3 a) {
    return std::sqrt(dot(a, a));
}
// The floor prevents a division by zero: a zero vector comes back as zero, not with length 1.
inline Vec3 unit(Vec3 a) {
    return a / std::max(length(a), 1e-20f);
}
inline Vec3 mix(Vec3 a, Vec3 b, float t) {
    return a + (b - a) * t;
}
inline float mix(float a, float b, float t) {
    return a + (b - a) * t;
}
inline float clamp01(float v) {
    return v < 0 ? 0 : v > 1 ? 1 : v;
}
// S-shaped ramp from 0 at a to 1 at b, flat at both ends. smooth(0, 2, 0.5) eases 0.25 to about
// 0.156. With a above b the ramp falls; a and b must differ.
inline float smooth(float a, float b, float v) {
    v = clamp01((v - a) / (b - a));
    return v * v * (3 - 2 * v);
}
inline float luma(Vec3 c) {
    return 0.2126f * c.x + 0.7152f * c.y + 0.0722f * c.z;
}
inline Vec3 at_most(Vec3 c, float v) {
    return {std::min(c.x, v), std::min(c.y, v), std::min(c.z, v)};
}
inline float maxc(Vec3 c) {
    return std::max(c.x, std::max(c.y, c.z));
}
// Scales so that the largest channel becomes v and the hue stays. Needs a channel above zero,
// since black would divide by zero.
inline Vec3 as_bright(Vec3 c, float v) {
    return c / maxc(c) * v;
}
constexpr float pi = 3.14159265f;

inline float to_linear(float v) {
    return v <= 0.04045f ? v / 12.92f : std::pow((v + 0.055f) / 1.055f, 2.4f);
}
// Reads 0xRRGGBB as sRGB and returns linear light: 0xff8000 gives about (1, 0.216, 0). The top
// byte is ignored.
inline Vec3 hex(uint32_t c) {
    return {to_linear(((c >> 16) & 255) / 255.0f), to_linear(((c >> 8) & 255) / 255.0f), to_linear((c & 255) / 255.0f)};
}

// Each step is reversible, so different inputs never collide, but 0 maps to 0; the 1 added in Rng
// keeps seed 0 away from that.
inline uint32_t hash(uint32_t x) {
    x ^= x >> 16;
    x *= 0x7feb352du;
    x ^= x >> 15;
    x *= 0x846ca68bu;
    x ^= x >> 16;
    return x;
}
inline uint32_t hash(uint32_t a, uint32_t b, uint32_t c = 0) {
    return hash(a + 0x9e3779b9u * hash(b + 0x85ebca6bu * hash(c + 77u)));
}
// Drops the low 8 bits because a float holds 24 exactly; the result therefore stays below 1.
inline float unit_float(uint32_t h) {
    return (h >> 8) * (1.0f / 16777216.0f);
}

struct Rng {
    uint32_t s;
    explicit Rng(uint32_t seed) : s(hash(seed + 1)) {}
    // The state steps linearly and only its hash is handed out, which hides the regular low bits.
    // A copied generator repeats the same numbers.
    float operator()() {
        s = s * 747796405u + 2891336453u;
        return unit_float(hash(s));
    }
    float in(float a, float b) { return a + (b - a) * (*this)(); }
    float about(float a) { return a * ((*this)() * 2 - 1); }
};

// Gradient noise, about -1..1.
inline float noise(float x, float y, uint32_t seed = 0) {
    // Floor rather than truncation keeps cells even across zero: -0.25 lies in cell -1 at 0.75.
    const float fx = std::floor(x), fy = std::floor(y);
    const int ix = int(fx), iy = int(fy);
    x -= fx;
    y -= fy;
    auto g = [&](int i, int j) {
        const uint32_t h = (uint32_t(ix + i) * 0x9e3779b1u) ^ (uint32_t(iy + j) * 0x85ebca77u) ^ (seed * 0xc2b2ae3du);
        const uint32_t k = hash(h);
        const float gx = float(k & 0xffff) / 32767.5f - 1, gy = float(k >> 16) / 32767.5f - 1;
        return gx * (x - i) + gy * (y - j);
    };
    // These weights have zero slope and curvature at 0 and 1, so no creases show along cell
    // borders.
    const float u = x * x * x * (x * (x * 6 - 15) + 10), v = y * y * y * (y * (y * 6 - 15) + 10);
    return 1.35f * mix(mix(g(0, 0), g(1, 0), u), mix(g(0, 1), g(1, 1), u), v);
}
// Dividing by the summed weights keeps the range of a single noise whatever the gain; octaves must
// be at least 1.
inline float fbm(float x, float y, int octaves, uint32_t seed = 0, float gain = 0.5f) {
    float s = 0, a = 1, n = 0;
    for (int i = 0; i < octaves; ++i) {
        s += a * noise(x, y, seed + i * 17);
        n += a;
        a *= gain;
        // Turns by about 36 degrees and doubles the frequency, so the octaves' grids don't line
        // up. t holds the new x because y still needs the old one.
        const float t = x * 1.62f + y * 1.18f + 3.1f;
        y = y * 1.62f - x * 1.18f + 7.7f;
        x = t;
    }
    return s / n;
}
// Three-dimensional by three planes; cheap and good enough for stains and bumps.
inline float noise3(Vec3 p, uint32_t seed = 0) {
    return 0.58f * (noise(p.x + p.z * 0.37f, p.y + p.z * 0.61f, seed) +
                    noise(p.z + p.x * 0.41f, p.y * 0.83f - p.x * 0.29f, seed + 5) +
                    noise(p.x - 0.31f * p.y, p.z + 0.47f * p.y, seed + 9));
}

struct Frame3 {
    Vec3 t, b, n;
};
inline Frame3 frame_of(Vec3 n) {
    // The helper axis changes near vertical, where the cross product with y would vanish. n must
    // have length 1.
    const Vec3 t = unit(std::fabs(n.y) < 0.9f ? cross({0, 1, 0}, n) : cross({1, 0, 0}, n));
    return {t, cross(n, t), n};
}
inline Vec3 cosine_ray(Vec3 n, float u, float v) {
    const Frame3 f = frame_of(n);
    // Picks a point on a disc and lifts it onto the hemisphere, which favours directions near n by
    // their cosine. u = 0.25 gives radius 0.5, 30 degrees off n.
    const float r = std::sqrt(u), a = 2 * pi * v;
    return unit(f.t * (r * std::cos(a)) + f.b * (r * std::sin(a)) + n * std::sqrt(std::max(0.0f, 1 - u)));
}

void parallel(int count, const std::function<void(int)>& job);  // three threads at most
