/*
 * Works out the colour of the sky in one direction by laying things over each other: a gradient by
 * height, the milky way, clouds, then the aurora. Clouds are mixed over what lies behind them,
 * while the aurora is added last and so shines in front. The aurora is not worked out per
 * direction: Sky::prepare draws it once into `curtains`, and Sky::at looks it up there. Until that
 * has run with `aurora` above 0, no aurora appears.
 */
#include "scene.h"

// Stops must be sorted by rising height, since a later stop below y overwrites the result of an
// earlier one. Below the first stop its colour stays; above the last, t is held at 1. Half
// smoothstep and half linear, so the colour never quite rests at a stop.
Vec3 Sky::gradient(Vec3 d) const {
    if (stops.empty()) return 0.3f;
    const float y = d.y;
    Vec3 c = stops.front().colour;
    for (size_t i = 0; i + 1 < stops.size(); ++i)
        if (y > stops[i].height) {
            const float t = clamp01((y - stops[i].height) / (stops[i + 1].height - stops[i].height));
            c = mix(stops[i].colour, stops[i + 1].colour, t * t * (3 - 2 * t) * 0.5f + t * 0.5f);
        }
    const float near = std::max(0.0f, dot(d, sun));
    const float wide = std::exp((near - 1) / (sun_width * sun_width));
    return c + sun_glow * wide;
}

// Goes by the sine of the angle off the band's plane: 1 on the band itself, about 0.37 at a sine
// of 0.173, which is 10 degrees.
float Sky::on_milky_way(Vec3 d) const {
    const float off = dot(d, milky_pole);
    return std::exp(-off * off / 0.030f);
}

Vec3 Sky::at(Vec3 d) const {
    Vec3 c = gradient(d);
    if (milky_way > 0 && d.y > 0) {
        const Frame3 f = frame_of(milky_pole);
        const float along = std::atan2(dot(d, f.t), dot(d, f.b)), off = dot(d, milky_pole);
        const float wisps = 0.55f + 0.75f * fbm(along * 4, off * 10, 5, 91);
        const float lane = smooth(0.0f, 0.45f, fbm(along * 5 + 3, off * 16, 5, 93)) * std::exp(-off * off / 0.006f);
        const Vec3 tint = mix(hex(0x8fa4ff), hex(0xffc9b0), std::exp(-off * off / 0.010f) * 0.75f);
        c += tint * (milky_way * 0.15f * on_milky_way(d) * std::max(0.0f, wisps) * (1 - 0.8f * lane) *
                     smooth(0.0f, 0.30f, d.y));
    }
    if (cloud > 0 && d.y > -0.01f) {
        // Lays the direction onto a flat ceiling, so clouds crowd together towards the horizon.
        // The 0.10 keeps k finite there: 10 at the horizon, about 0.91 straight up.
        const float k = 1.0f / (std::max(d.y, 0.0f) + 0.10f);
        const float x = d.x * k * 1.1f * cloud_scale, z = d.z * k * 1.1f * cloud_scale;
        auto density = [&](float a, float b) {
            const float wx = fbm(a * 0.8f + 3, b * 0.8f, 3, cloud_seed + 40),
                        wy = fbm(a * 0.8f, b * 0.8f + 9, 3, cloud_seed + 80);
            return fbm(a + wx * 0.9f, b * 1.5f + wy * 0.6f, 6, cloud_seed, 0.52f);
        };
        // More cloud lowers the threshold: 0.4 gives an edge of 0.15, 0.8 one of -0.15.
        const float edge = 0.45f - cloud * 0.75f;
        const float n = density(x, z);
        const float cover = smooth(edge, edge + cloud_soft, n) * smooth(-0.01f, 0.06f, d.y);
        if (cover > 0.001f) {
            const float step = 0.16f;
            // The density is sampled again a small step towards the sun; where it is thinner
            // there, this spot counts as lit.
            const Vec3 to = unit(Vec3(sun.x - d.x, 0, sun.z - d.z));
            const float lit =
                clamp01(0.5f + 1.7f * (n - density(x + to.x * step, z + to.z * step)) - 0.35f * (n - edge));
            const float near = std::exp((std::max(0.0f, dot(d, sun)) - 1) / 0.35f);
            c = mix(c, mix(cloud_shade, cloud_lit, clamp01(lit * (0.45f + 0.8f * near))) + sun_glow * (0.3f * near),
                    cover * 0.92f);
        }
    }
    if (curtains && d.y > 0) {
        float a = std::atan2(d.x, d.z) - aurora_turn;
        // Wraps the angle to half a turn either side. The picture spans 2 radians each way, so
        // beyond that x fails the test below.
        a -= 2 * pi * std::floor(a / (2 * pi) + 0.5f);
        const float x = (a / 4.0f + 0.5f) * curtains->width,
                    y = std::asin(std::min(1.0f, d.y)) / 1.4f * curtains->height;
        if (x > 1 && x < curtains->width - 1 && y < curtains->height - 1) c += curtains->smooth_at(x, y) * aurora;
    }
    return c;
}

// Bands that wind across the sky; each place on a band sends a ray upwards, and where it folds back they add up.
void Sky::prepare() {
    if (aurora <= 0) return;
    // Row 0 is the horizon. Sky::at applies `aurora` and `aurora_turn`, so those can change later;
    // seed, colours and low edge are baked in here.
    curtains = std::make_shared<Picture>(4096, 900);  // 4 by 1.4 radians
    Picture& m = *curtains;
    constexpr int bands = 4, steps = 26000;
    for (int b = 0; b < bands; ++b) {
        const uint32_t s = aurora_seed * 31 + b * 7;
        const float low = aurora_low_edge + 0.15f * b + 0.04f * unit_float(hash(s)), power = b == 0 ? 1.0f : 0.75f / b;
        for (int i = 0; i < steps; ++i) {
            // 26000 steps run over about 4300 columns, so some six rays share a column, and more
            // where the band doubles back.
            const float t = i / float(steps);
            const float az = (t - 0.5f) * 4.2f + 0.40f * noise(t * 6, b, s) + 0.13f * noise(t * 17, b, s + 1) +
                             0.035f * noise(t * 47, b, s + 2);
            const float foot = low + 0.20f * noise(t * 5.2f, b + 9.0f, s + 3) + 0.05f * noise(t * 15, b, s + 4) +
                               0.30f * (t - 0.5f) * (b & 1 ? 1 : -1) * 0.6f;
            const float patch = smooth(-0.30f, 0.35f, noise(t * 3.7f, b + 3.0f, s + 5));
            const float ray = 0.55f + 0.28f * noise(t * 260, b, s + 6) + 0.28f * noise(t * 90, b, s + 7);
            const float tall = (0.20f + 0.10f * noise(t * 11, b, s + 8)) * (0.6f + 0.8f * ray);
            const float lean = 0.45f * noise(t * 3.1f, b, s + 9) + 0.10f;  // rays fan out
            if (patch <= 0) continue;
            const float k = power * patch * std::max(0.10f, ray) * 0.13f;
            // Stops at 2.2 times the ray's height, where `fade` has reached zero.
            for (int y = std::max(0, int((foot - 0.03f) / 1.4f * m.height));
                 y < std::min(m.height, int((foot + tall * 2.2f) / 1.4f * m.height)); ++y) {
                const float h = (y / float(m.height) * 1.4f - foot) / tall;
                const float x = (az / 4.0f + 0.5f) * m.width + lean * (y - foot / 1.4f * m.height);
                const int col = int(std::floor(x));
                if (col < 0 || col + 1 >= m.width) continue;
                const float fade =
                    smooth(-0.07f, 0.03f, h) * std::exp(-std::max(h, 0.0f) * 2.3f) * smooth(2.2f, 1.2f, h);
                const Vec3 c = mix(mix(aurora_low, Vec3(0.9f, 0.35f, 0.6f), 0.35f * smooth(0.05f, -0.05f, h)),
                                   aurora_high, smooth(0.15f, 0.9f, h)) *
                               (k * fade);
                // Shares the light between two columns, so slanted rays have no steps: x = 10.25
                // puts 0.75 in column 10 and 0.25 in column 11.
                m.pixels[size_t(y) * m.width + col] += c * (1 - (x - col));
                m.pixels[size_t(y) * m.width + col + 1] += c * (x - col);
            }
        }
    }
    for (int pass = 0; pass < 2; ++pass) {  // soft rays
        // The blur reads from a copy, as the rows are overwritten while their neighbours are still
        // needed.
        Picture q = m;
        parallel(m.height, [&](int y) {
            for (int x = 0; x < m.width; ++x) {
                Vec3 sum;
                float n = 0;
                const int r = 7 + y / 60;
                for (int i = -r; i <= r; ++i) {
                    const float k = 1 - std::fabs(i) / (r + 1.0f);
                    sum += q.at(x + i, y) * k;
                    n += k;
                }
                // The last pass also tames the sums where rays pile up: a peak of 1 becomes 0.56,
                // and none can pass 1.25.
                m.at(x, y) = pass ? sum / n / (1 + 0.8f * maxc(sum / n)) : sum / n;
            }
        });
    }
}
