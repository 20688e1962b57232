/*
 * Turns a rendered picture into the final image and writes it as a JPEG. `finish` works in place:
 * exposure, brush strokes, sun rays, flakes, rain and bloom act on linear light, then each pixel
 * is graded and encoded for display, so it must run once and before `save`. Flakes and rain
 * compare themselves with `depth`, which holds nearness with one entry per pixel; `enlarge`
 * therefore resizes it along with the picture. Random numbers come from the scene's seed or the
 * pixel position, so the same input gives the same picture.
 */
#include <QBuffer>
#include <QFile>
#include <QImage>
#include <QImageWriter>
#include <QString>
#include "render.h"

namespace {
// Keeps edges and turns small texture into strokes: each of eight sectors offers its mean, the calmest one wins.
void brush(Picture& p, float radius) {
    const int r = int(std::ceil(radius));
    // Strokes smaller than this would hardly reach a neighbour, so the picture stays as it is.
    if (radius < 0.8f) return;
    struct Tap {
        int dx, dy;
        float share[8];
    };
    // The weights are the same for every pixel, so they are worked out once.
    std::vector<Tap> taps;
    for (int y = -r; y <= r; ++y)
        for (int x = -r; x <= r; ++x) {
            const float q = (x * x + y * y) / (radius * radius);
            if (q > 1.2f) continue;
            Tap t{x, y, {}};
            const float a = std::atan2(float(y), float(x));
            for (int k = 0; k < 8; ++k) {
                float d = a - k * pi / 4;
                // Wraps the angle into -pi to pi. For a = -3 and sector 4, at pi, the difference
                // of -6.14 becomes 0.14, so both count as neighbours.
                d -= 2 * pi * std::floor(d / (2 * pi) + 0.5f);
                // The middle pixel has no direction and counts fully in all eight sectors, which
                // also keeps each n[k] above zero.
                const float s = x || y ? std::exp(-d * d * 3.2f) : 1;
                t.share[k] = s < 0.04f ? 0 : s * std::exp(-q * 1.6f);
            }
            taps.push_back(t);
        }
    Picture in = p;
    // Averaging roots keeps a few very bright pixels from ruling a stroke; the result is squared
    // again at the end. Negative values are cut first, since their root would be NaN.
    for (Vec3& c : in.pixels)
        c = {std::sqrt(std::max(c.x, 0.0f)), std::sqrt(std::max(c.y, 0.0f)), std::sqrt(std::max(c.z, 0.0f))};
    parallel(p.height, [&](int y) {
        for (int x = 0; x < p.width; ++x) {
            __m128 sum[8], sq[8];
            float n[8] = {};
            for (int k = 0; k < 8; ++k) sum[k] = sq[k] = _mm_setzero_ps();
            for (const Tap& t : taps) {
                // Reads come from the copy, because other threads are writing rows of `p`
                // meanwhile.
                const Vec3& c = in.at(x + t.dx, y + t.dy);
                const __m128 v = _mm_setr_ps(c.x, c.y, c.z, 0), v2 = _mm_mul_ps(v, v);
                for (int k = 0; k < 8; ++k) {
                    if (t.share[k] == 0) continue;
                    const __m128 w = _mm_set1_ps(t.share[k]);
                    sum[k] = _mm_add_ps(sum[k], _mm_mul_ps(v, w));
                    sq[k] = _mm_add_ps(sq[k], _mm_mul_ps(v2, w));
                    n[k] += t.share[k];
                }
            }
            Vec3 out;
            float all = 0;
            for (int k = 0; k < 8; ++k) {
                alignas(16) float a[4], b[4];
                _mm_store_ps(a, sum[k]);
                _mm_store_ps(b, sq[k]);
                const Vec3 m = Vec3(a[0], a[1], a[2]) / n[k];
                // Variance as the mean of the squares minus the square of the mean; rounding can
                // push it just below zero, hence the max in the next line.
                const Vec3 v = Vec3(b[0], b[1], b[2]) / n[k] - m * m;
                const float d = std::max(0.0f, v.x + v.y + v.z) * 900;
                // The fourth power makes calm sectors win clearly: a variance of 0.001 gives d =
                // 0.9 and a weight of 0.60, while 0.003 gives d = 2.7 and only 0.02.
                const float w = 1 / (1 + d * d * d * d);
                // The tiny extra keeps `all` above zero when every sector is busy.
                out += m * (w + 1e-9f);
                all += w + 1e-9f;
            }
            out = out / all;
            p.at(x, y) = out * out;
        }
    });
}

// Odd sizes are rounded up, 5 to 3, so the last column reads past the edge and `at` has to accept
// that.
Picture half(const Picture& p) {
    Picture q((p.width + 1) / 2, (p.height + 1) / 2);
    parallel(q.height, [&](int y) {
        for (int x = 0; x < q.width; ++x)
            q.at(x, y) =
                (p.at(2 * x, 2 * y) + p.at(2 * x + 1, 2 * y) + p.at(2 * x, 2 * y + 1) + p.at(2 * x + 1, 2 * y + 1)) *
                0.25f;
    });
    return q;
}
// Blurs along rows and then along columns, ten reads per pixel instead of 25. The weights add up
// to 1, so brightness is kept.
Picture soften(const Picture& p) {
    static constexpr float g[5] = {0.0625f, 0.25f, 0.375f, 0.25f, 0.0625f};
    Picture a(p.width, p.height), b(p.width, p.height);
    parallel(p.height, [&](int y) {
        for (int x = 0; x < p.width; ++x) {
            Vec3 s;
            for (int i = -2; i <= 2; ++i) s += p.at(x + i, y) * g[i + 2];
            a.at(x, y) = s;
        }
    });
    parallel(p.height, [&](int y) {
        for (int x = 0; x < p.width; ++x) {
            Vec3 s;
            for (int i = -2; i <= 2; ++i) s += a.at(x, y + i) * g[i + 2];
            b.at(x, y) = s;
        }
    });
    return b;
}

// Light from the open sky streams past whatever stands before the sun.
void sun_rays(Picture& p, const Scene& scene, const std::vector<float>& depth) {
    // A point very far along the direction to the sun stands in for the sun itself.
    const Vec3 sun = Camera(scene.eye, p.width, p.height).project(scene.eye.at + scene.sky.sun * 1e4f);
    constexpr int coarse = 4, steps = 60;
    // The rays are soft, so a quarter of the width and height is enough.
    Picture bright(p.width / coarse, p.height / coarse), rays(bright.width, bright.height);
    parallel(bright.height, [&](int y) {
        for (int x = 0; x < bright.width; ++x) {
            // Counts as open sky from a nearness of 0.12 down, about 730 units away, and not at
            // all above 0.45, about 120 units.
            const float open = smooth(0.45f, 0.12f, depth[size_t(y * coarse) * p.width + x * coarse]);
            const float off = std::hypot(x * coarse - sun.x, y * coarse - sun.y) / (0.30f * p.width);
            const Vec3 c = p.at(x * coarse, y * coarse);
            // The cap at 1.5 keeps the sun's disc from outshining the rest of the sky.
            bright.at(x, y) =
                Vec3(std::min(c.x, 1.5f), std::min(c.y, 1.5f), std::min(c.z, 1.5f)) * (open * std::exp(-off * off));
        }
    });
    parallel(rays.height, [&](int y) {
        for (int x = 0; x < rays.width; ++x) {
            Vec3 sum;
            for (int i = 0; i < steps; ++i) {
                // Walks nine tenths of the way to the sun. Whatever stands in between is dark in
                // `bright` and lowers the sum, which is what draws the shafts.
                const float t = 0.9f * (i + 0.5f) / steps;
                sum += bright.smooth_at(mix(x + 0.5f, sun.x / coarse, t), mix(y + 0.5f, sun.y / coarse, t)) *
                       (1 - 0.5f * t);
            }
            rays.at(x, y) = sum / float(steps);
        }
    });
    parallel(p.height, [&](int y) {
        for (int x = 0; x < p.width; ++x)
            p.at(x, y) += rays.smooth_at((x + 0.5f) / coarse, (y + 0.5f) / coarse) * scene.finish.rays;
    });
}

void flakes(Picture& p, const Scene& scene, const std::vector<float>& depth) {
    const Finish& f = scene.finish;
    if (f.flakes <= 0) return;
    const float unit_px = p.width / 3840.0f;
    Rng r(scene.seed + 4000);
    for (int i = 0; i < int(2600 * f.flakes); ++i) {
        const float z = std::pow(r(), 0.6f);  // 0 near, 1 far
        const float dist = mix(1.5f, 60.0f, z * z * z);
        const float x = r() * p.width, y = r() * p.height, twist = f.flake_kind == 3 ? 1.42f : r() * pi;
        // Size follows 1 / distance within limits: 3 at 10 units, never above 17 for the closest
        // nor below 1.6 for the farthest.
        float size = std::clamp(30 / dist, 1.6f, 17.0f) * unit_px * f.flake_size * r.in(0.7f, 1.3f);
        const float blur = dist < 5 ? 0.75f : f.flake_kind == 1 ? 0.15f : 0.35f;  // near ones are out of focus
        const float alpha = (f.flake_kind == 3 ? 0.22f : dist < 5 ? 0.30f : 0.75f) * r.in(0.4f, 1.0f);
        const int reach = int(size * 1.3f) + 2;
        const float zz = 1 / (1 + dist * 0.01f);
        // Stretching one axis of the distance makes the shape narrow: kind 1 becomes a slim oval,
        // kind 3 a streak 26 times as long as wide, which its fixed twist sets almost upright.
        const float c0 = std::cos(twist), s0 = std::sin(twist),
                    flat = f.flake_kind == 1   ? r.in(1.1f, 2.4f)
                           : f.flake_kind == 3 ? 26.0f
                                               : 1.0f;
        for (int j = int(y) - reach; j <= int(y) + reach; ++j)
            for (int k = int(x) - reach; k <= int(x) + reach; ++k) {
                // Skips pixels outside the picture and those where something closer stands in
                // front of the flake.
                if (k < 0 || j < 0 || k >= p.width || j >= p.height || depth[size_t(j) * p.width + k] > zz * 1.03f)
                    continue;
                const float dx = (k + 0.5f - x) * c0 + (j + 0.5f - y) * s0,
                            dy = ((j + 0.5f - y) * c0 - (k + 0.5f - x) * s0) * flat;
                const float q = std::sqrt(dx * dx + dy * dy) / size;
                const float a = smooth(1, 1 - blur, q) * alpha;
                // Kind 2 adds its light like a spark; the others cover what is behind them.
                if (f.flake_kind == 2)
                    p.at(k, j) += f.flake_colour * (a * 2);
                else
                    p.at(k, j) =
                        mix(p.at(k, j), f.flake_colour * (f.flake_kind == 1 ? 0.75f + 0.25f * dx / size : 1.0f), a);
            }
    }
}

// Falling drops at all distances, each as bright as what lies behind it: they catch lamps and windows.
void rain(Picture& p, const Scene& scene, const std::vector<float>& depth) {
    if (scene.rain <= 0) return;
    // Blurred and shrunk to about an eighth before any drop is drawn, so drops do not light one
    // another.
    Picture around = soften(half(soften(half(soften(half(p))))));
    // Measured rather than taken as 1/8, because `half` rounds odd sizes up.
    const float part = float(around.width) / float(p.width);
    for (int i = 0; i < 3; ++i) around = soften(soften(around));
    // The width that one pixel covers at distance 1; dividing by it and by `far` turns lengths
    // into pixels.
    const float pixel = 2 * std::tan(scene.eye.width * pi / 360) / float(p.width);
    Rng r(scene.seed + 4100);
    for (int i = 0; i < int(9000 * scene.rain); ++i) {
        // y starts a little above the picture, so streaks cut off by the top edge occur too.
        const float far = 1.6f + 38 * std::pow(r(), 1.25f), x = r() * p.width, y = r.in(-0.1f, 1) * p.height,
                    lean = -0.10f + r.about(0.018f);
        const float high = r.in(0.28f, 0.50f) / (far * pixel), sharp = r.in(0.0016f, 0.0030f) / (far * pixel);
        // Thinner streaks than 0.62 pixels would break into dots, so they are drawn wider.
        const float wide = std::max(0.62f, std::min(sharp, 2.6f * p.width / 3840.0f)), near = 1 / (1 + far * 0.01f);
        // Makes up for that widening: a drop 0.31 pixels wide drawn at 0.62 gets half the
        // strength. Drops very close to the eye fade out.
        const float strength = r.in(0.35f, 1) * std::min(1.0f, sharp / wide) * smooth(1.2f, 4, far) * 0.60f;
        const Vec3 behind = around.smooth_at(x * part, (y + high * 0.5f) * part);
        const Vec3 light = at_most(behind * 1.7f, 1.1f) + scene.finish.flake_colour * (0.05f + 0.12f * luma(behind));
        for (int j = std::max(0, int(y)); j < std::min(p.height, int(y + high)); ++j) {
            const float t = (float(j) + 0.5f - y) / high, middle = x + lean * (float(j) - y);
            // Fades in over the upper 35 percent of the streak and out over the last 15.
            const float body = strength * smooth(0, 0.35f, t) * smooth(1, 0.85f, t);
            for (int k = std::max(0, int(middle - wide * 2)); k < std::min(p.width, int(middle + wide * 2) + 2); ++k) {
                const float off = (float(k) + 0.5f - middle) / wide;
                if (depth[size_t(j) * p.width + k] > near * 1.02f) continue;
                p.at(k, j) = mix(p.at(k, j), light, clamp01(body * std::exp(-off * off)));
            }
        }
    }
}
}  // namespace

// The steps depend on their order: exposure comes first because later limits are fixed brightness
// values, strokes come before flakes and rain so that these stay crisp, and bloom comes after them
// so that they glow too.
void finish(Picture& p, const Scene& scene, const std::vector<float>& depth) {
    const Finish& f = scene.finish;
    for (Vec3& c : p.pixels) c = c * f.exposure;
    brush(p, f.brush * p.width / 3840.0f);
    if (f.rays > 0) sun_rays(p, scene, depth);
    flakes(p, scene, depth);
    rain(p, scene, depth);
    // Bloom: a tower of ever softer copies.
    if (f.bloom > 0) {
        std::vector<Picture> levels;
        Picture src = p;
        for (Vec3& c : src.pixels) {
            const float l = maxc(c);
            // Lets bright pixels through and holds dark ones back without a hard limit: 0.5 keeps
            // half, 0.1 only about 4 percent.
            c = c * (l * l / (l * l + 0.25f));
        }
        // More levels for wider pictures, so the glow keeps its share of the image: 3840 pixels
        // give 7, the smallest being 30 wide.
        const int count = std::max(4, int(std::lround(std::log2(p.width / 24.0f))));
        for (int i = 0; i < count; ++i) {
            src = soften(half(src));
            levels.push_back(src);
        }
        Picture sum = levels.back();
        // Goes from the smallest level up, adding each sum, enlarged, to the next finer one, so
        // the widest glow passes through all levels and stays smooth.
        for (int i = count - 2; i >= 0; --i) {
            Picture& l = levels[i];
            parallel(l.height, [&](int y) {
                for (int x = 0; x < l.width; ++x)
                    l.at(x, y) = l.at(x, y) + sum.smooth_at((x + 0.5f) / 2, (y + 0.5f) / 2) * 0.86f;
            });
            sum = l;
        }
        parallel(p.height, [&](int y) {
            for (int x = 0; x < p.width; ++x) p.at(x, y) += sum.smooth_at((x + 0.5f) / 2, (y + 0.5f) / 2) * f.bloom;
        });
    }
    parallel(p.height, [&](int y) {
        for (int x = 0; x < p.width; ++x) {
            Vec3 c = p.at(x, y);
            const float dx = (x + 0.5f) / p.width - 0.5f, dy = (y + 0.5f) / p.height - 0.5f;
            // The corners reach 0.65 and so get the full effect: a vignette of 0.5 leaves 1 - 0.5
            // * 1.6 = 0.2 of the light there.
            c = c * (1 - f.vignette * smooth(0.10f, 0.62f, dx * dx * 1.3f + dy * dy * 1.3f) * 1.6f);
            // Measured before the tints, so shadows and lights are chosen by the same brightness.
            const float l = luma(c);
            c = Vec3(l) + (c - Vec3(l)) * f.saturation;
            c = c + f.shadows * (1 - smooth(0, 0.25f, l));
            c = c * mix(Vec3(1), f.lights, smooth(0.1f, 0.6f, l));
            auto tone = [&](float v) {
                v = std::max(v, 0.0f);
                // Straight up to 0.6, then bent so that it nears 1 without passing it: 1.15
                // becomes about 0.85.
                v = v < 0.6f ? v : 0.6f + 0.4f * (1 - std::exp(-(v - 0.6f) / 0.55f));  // soft shoulder
                // The sRGB curve; from here on values are meant for display and no longer linear.
                v = v <= 0.0031308f ? v * 12.92f : 1.055f * std::pow(v, 1 / 2.4f) - 0.055f;
                // An S-curve that darkens below the middle and brightens above: 0.25 becomes 0.16
                // at full contrast.
                const float s = v * v * (3 - 2 * v);
                return mix(v, s, f.contrast);
            };
            p.at(x, y) = {tone(c.x), tone(c.y), tone(c.z)};
        }
    });
}

// Enlarges with a cubic curve through the old pixels, which stays sharper than a linear blend. One
// scale serves both axes, so `small` should be 16:9, and `depth` must come in with the size of
// `small`.
Picture enlarge(const Picture& small, int width, std::vector<float>* depth) {
    const float part = float(small.width) / float(width);
    auto cubic = [](float a, float b, float c, float d, float t) {
        // Gives exactly b at t = 0 and c at t = 1; a and d only shape the slope.
        return b + 0.5f * t * (c - a + t * (2 * a - 5 * b + 4 * c - d + t * (3 * (b - c) + d - a)));
    };
    Picture out(width, width * 9 / 16);
    // A separate array, since all rows still read the old depth while this one fills.
    std::vector<float> far(out.pixels.size());
    parallel(out.height, [&](int y) {
        for (int x = 0; x < out.width; ++x) {
            // Lines up pixel centres: at double size the first pixel lies at -0.25, a quarter
            // pixel outside the first old centre.
            const float u = (x + 0.5f) * part - 0.5f, v = (y + 0.5f) * part - 0.5f;
            const int i = int(std::floor(u)), j = int(std::floor(v));
            auto along = [&](auto channel) {
                float rows[4];
                for (int k = 0; k < 4; ++k) {
                    const int row = j + k - 1;
                    rows[k] = cubic(small.at(i - 1, row).*channel, small.at(i, row).*channel,
                                    small.at(i + 1, row).*channel, small.at(i + 2, row).*channel, u - i);
                }
                // The curve can swing below zero beside a hard bright edge, and light must not be
                // negative.
                return std::max(0.0f, cubic(rows[0], rows[1], rows[2], rows[3], v - j));
            };
            out.at(x, y) = {along(&Vec3::x), along(&Vec3::y), along(&Vec3::z)};
            // Depth takes the nearest old pixel, because a blend across an outline would invent a
            // distance where nothing stands.
            const int near_x = std::clamp(int(u + 0.5f), 0, small.width - 1),
                      near_y = std::clamp(int(v + 0.5f), 0, small.height - 1);
            far[size_t(y) * out.width + x] = (*depth)[size_t(near_y) * small.width + near_x];
        }
    });
    *depth = std::move(far);
    return out;
}

// Returns false when encoding, opening or writing fails. The JPEG is made in memory first, so a
// failed encoding leaves an existing file alone.
bool save(const Picture& p, const std::string& file) {
    QImage image(p.width, p.height, QImage::Format_RGB32);
    parallel(p.height, [&](int y) {
        auto* row = reinterpret_cast<QRgb*>(image.scanLine(y));
        for (int x = 0; x < p.width; ++x) {
            const Vec3& c = p.at(x, y);
            const uint32_t h = hash(x, y, 5), g = hash(x, y, 6);
            // The same noise goes to all three channels, so grey stays free of coloured specks.
            const float n = unit_float(h) + unit_float(g) - 1;  // a triangle of one step against banding
            // Clamped before the conversion, so noise at black or white cannot push a value out of
            // range.
            auto b = [&](float v) { return int(std::clamp(v * 255 + 0.5f + n, 0.0f, 255.0f)); };
            row[x] = qRgb(b(c.x), b(c.y), b(c.z));
        }
    });
    // As good as it gets in 1.15 MB: fifty pictures shall stay a download of less than 60 MB.
    QByteArray bytes;
    // Tries 95 downwards and stops at the first that fits; if none does, the last try at 81 is
    // written although it is larger.
    for (int quality = 95; quality > 80; --quality) {
        // Each try must start from an empty buffer.
        bytes.clear();
        QBuffer buffer(&bytes);
        QImageWriter writer(&buffer, "jpg");
        writer.setQuality(quality);
        writer.setOptimizedWrite(true);
        writer.setProgressiveScanWrite(true);
        if (!writer.write(image)) return false;
        if (bytes.size() <= 1'150'000) break;
    }
    QFile out(QString::fromStdString(file));
    // A short write, for example on a full disk, counts as failure too.
    return out.open(QIODevice::WriteOnly) && out.write(bytes) == bytes.size();
}
