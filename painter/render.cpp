/*
 * Turns a scene into a picture by tracing some rays for each pixel and then taking out the noise.
 * parallel() spreads the work over threads; trace() has a PixelSampler follow the samples of each
 * pixel and stores their means in Layers. Light is then divided from surface colour, smoothed over
 * like neighbours and multiplied back, so that textures keep their detail, while mirrored light is
 * only smeared. render() runs these steps in order, since the later ones read what the earlier
 * ones have written.
 */
#include "render.h"

#include "tracer.h"

#include <atomic>
#include <cstdlib>
#include <thread>

// Threads take the next number from a shared counter until none is left, and the caller works
// along with them. Jobs run in any order and at the same time, so each may write only what is its
// own, and must not throw. All are done on return.
void parallel(int count, const std::function<void(int)>& job) {
    std::atomic<int> next{0};
    auto run = [&] {
        for (int i; (i = next++) < count;) job(i);
    };
    const char* wanted = std::getenv("PAINTER_THREADS");
    std::vector<std::thread> helpers;
    // The caller is the first thread, so the default of 3 starts two helpers; 1, or text that is
    // no number, starts none.
    for (int i = 1; i < (wanted ? std::atoi(wanted) : 3); ++i) helpers.emplace_back(run);
    run();
    for (std::thread& helper : helpers) helper.join();
}

namespace {

// What is known of each pixel. Light is kept apart from colours: it is smoothed, they stay sharp.
struct Layers {
    Picture tone;   // colours that light falls on
    // asked and lit are summed over the same samples, so lit / asked is the light alone.
    Picture asked;  // the same, of the samples whose light was asked for
    Picture lit;    // those in their light
    Picture rest;   // what needs no light: the sky, lamps, the air
    Picture gloss;  // mirrored by wet ground and dark panes
    Picture normal;
    std::vector<float> depth;  // 1 / (1 + distance / 100 m)
    std::vector<float> open;   // share of the free sky

    Layers(int width, int height)
        : tone(width, height),
          asked(width, height),
          lit(width, height),
          rest(width, height),
          gloss(width, height),
          normal(width, height),
          depth(tone.pixels.size()),
          open(tone.pixels.size()) {}
};

// 100 m gives 0.5 and 30000 m, added for the sky, about 0.003, so a mean over samples is not
// swamped by the far ones.
float nearness(float distance) {
    return 1 / (1 + distance * 0.01f);
}
float fraction(float v) {
    return v - std::floor(v);
}

// A tent filter about the pixel's centre, for v in 0..1.
float tent(float v) {
    // Results run from -1 to 1 and crowd about 0: 0.125 becomes -0.75 and then sqrt(0.25) - 1 =
    // -0.5.
    v = v * 2 - 1;
    return v < 0 ? std::sqrt(1 + v) - 1 : 1 - std::sqrt(1 - v);
}

struct PixelSampler {
    const Tracer& tracer;
    const Picture& sky;  // at half size
    const int samples;

    struct Sums {
        Vec3 tone, asked, lit, rest, gloss, normal;
        float depth = 0, open = 0;
    };

    Ray first_ray(float x, float y, Rng& random) const {
        const Eye& eye = tracer.scene.eye;
        const Vec3 way = tracer.camera.ray(x, y);
        if (eye.blur <= 0) return {eye.at, unit(way)};
        const float turn = 2 * pi * random(), out = std::sqrt(random()) * eye.blur;
        const Vec3 off = tracer.camera.right * (out * std::cos(turn)) + Vec3(0, out * std::sin(turn), 0);
        // Whatever the offset, the ray passes through eye.at + way * eye.focus, so things there
        // stay sharp. The square root above spreads the offsets evenly over the disc.
        return {eye.at + off, unit(way * eye.focus - off)};
    }

    static float mirroring(const Scene& scene, const Spot& spot, Vec3 way) {
        const float steep = 1 - std::fabs(dot(spot.normal, way));
        if (spot.water) return mix(scene.water_mirror, 1.0f, std::pow(steep, 3.0f));
        return spot.mirror > 0 ? spot.mirror * mix(0.08f, 1.0f, std::pow(steep, 4.0f)) : 0;
    }

    // Follows one sample, over up to two mirrors.
    void follow(Sums& sums, int x, int y, int sample, uint32_t id) const {
        const Scene& scene = tracer.scene;
        const float chance = unit_float(hash(id, 1)), u = unit_float(hash(id, 3)), v = unit_float(hash(id, 4));
        // Unless samples is a multiple of 5, each value below it comes up once: with 8 samples and
        // a shift of 3 the order is 3, 0, 5, 2, 7, 4, 1, 6. This spreads the choices below evenly
        // over the pixel.
        const int turn = (sample * 5 + int(id & 15)) % samples;
        Rng random(hash(id, sample + 10));
        // The same places in every pixel: calm edges.
        const float px = x + 0.5f + tent(fraction(0.5f + sample * 0.7548777f)),
                    py = y + 0.5f + tent((sample + 0.5f) / samples);
        Ray ray = first_ray(px, py, random);
        Vec3 share = 1;
        float distance = 0;
        bool glossy = false;
        for (int mirrors = 0; mirrors < 3; ++mirrors) {
            // Bound anew on each round: what is seen by way of a glossy first surface goes to
            // gloss, to be smeared later.
            Vec3& shine = glossy ? sums.gloss : sums.rest;
            Hit hit;
            if (!tracer.find(ray, &hit)) {
                shine += share * (mirrors ? tracer.sky(ray.d) : sky.smooth_at(px / 2, py / 2));
                if (!mirrors) sums.open += 1;
                if (!glossy) sums.depth += nearness(distance + 30000);
                return;
            }
            const Spot spot = tracer.surface(ray, hit, mirrors > 0);
            const float clear = tracer.clearness(ray.o, ray.d, hit.t);
            sums.rest += share * tracer.air_colour(ray.d) * (1 - clear);
            share = share * clear;
            distance += hit.t;
            shine += share * at_most(spot.glow, 6);

            // Water always splits its light between its own colour and the reflection. Other
            // surfaces go one way per sample: with mirror = 0.25 about a quarter of the samples
            // are reflected, which is why share is not scaled there. Below 0.05 they count as
            // matt.
            const float mirror = mirroring(scene, spot, ray.d);
            if (spot.water) {
                sums.rest += share * scene.water * tracer.ambient({0, 1, 0}) * (1 - mirror);
                share = share * mirror;
            } else if (mirror < 1 && (mirror < 0.05f || mirrors == 2 ||
                                      fraction(chance + (turn + 0.5f) / samples + mirrors * 0.37f) > mirror)) {
                const Vec3 colour = share * spot.colour;
                sums.tone += colour;
                // The second test makes sure of some light when the samples before this one found
                // no matt surface; otherwise the pixel's ratio could stay 0.
                if (sample % 3 == 0 || maxc(sums.asked) <= 0) {  // a third of the samples will do for light
                    const Vec3 light = tracer.light(spot, random, fraction(u + turn * 0.7548777f),
                                                    fraction(v + turn * 0.5698403f), true);
                    sums.asked += colour;
                    sums.lit += colour * at_most(light, 8);
                }
                if (!glossy) {
                    sums.normal += spot.normal;
                    sums.depth += nearness(distance);
                }
                return;
            } else if (!mirrors) {
                glossy = true;
                sums.normal += spot.normal;
                sums.depth += nearness(distance);
            }
            Vec3 onwards = ray.d - spot.normal * (2 * dot(ray.d, spot.normal));
            // A bumpy normal can send the mirrored ray down into the ground it comes from, so it
            // is kept just above level.
            if (onwards.y < 0.002f && spot.normal.y > 0.5f) onwards = unit(Vec3(onwards.x, 0.002f, onwards.z));
            // The start is lifted off the surface, or the ray could hit it again. The gap grows
            // with distance, as rounding errors do: 0.024 at 100 m.
            ray = {spot.place + spot.face * (0.004f + distance * 2e-4f), onwards};
            if (mirrors == 2) sums.rest += share * tracer.sky(onwards);
        }
    }
};

void trace(Layers& layers, const PixelSampler& sampler) {
    constexpr int tile = 32;
    // Rounded up, so a width of 100 makes 4 tiles, the last only 4 pixels wide. Tiles do not
    // overlap, hence no locks.
    const int width = layers.tone.width, height = layers.tone.height, across = (width + tile - 1) / tile;
    const float each = 1.0f / sampler.samples;
    auto pixel = [&](int x, int y) {
        PixelSampler::Sums sums;
        const uint32_t id = hash(x, y, sampler.tracer.scene.seed);
        for (int sample = 0; sample < sampler.samples; ++sample) sampler.follow(sums, x, y, sample, id);
        const size_t at = size_t(y) * width + x;
        layers.tone.pixels[at] = sums.tone * each;
        layers.asked.pixels[at] = sums.asked * each;
        layers.lit.pixels[at] = sums.lit * each;
        layers.rest.pixels[at] = sums.rest * each;
        layers.gloss.pixels[at] = sums.gloss * each;
        layers.normal.pixels[at] = sums.normal * each;
        layers.depth[at] = sums.depth * each;
        layers.open[at] = sums.open * each;
    };
    parallel(across * ((height + tile - 1) / tile), [&](int job) {
        const int x0 = job % across * tile, y0 = job / across * tile;
        for (int y = y0; y < std::min(height, y0 + tile); ++y)
            for (int x = x0; x < std::min(width, x0 + tile); ++x) pixel(x, y);
    });
}

// A pixel whose few rays were all unlucky must not stay a speck.
void remove_specks(Picture& light) {
    Picture out(light.width, light.height);
    parallel(light.height, [&](int y) {
        for (int x = 0; x < light.width; ++x) {
            std::array<float, 8> around;
            Vec3 sum;
            size_t count = 0;
            for (int j = -1; j <= 1; ++j)
                for (int i = -1; i <= 1; ++i) {
                    if (!i && !j) continue;
                    const Vec3& c = light.at(x + i, y + j);
                    around[count++] = luma(c);
                    sum += c * 0.125f;
                }
            // Sorted from dark to bright: a pixel darker than the third darkest neighbour is
            // raised to it in the neighbours' colour, and one brighter than the second brightest
            // is dimmed to it in its own.
            std::sort(around.begin(), around.end());
            const Vec3 own = light.at(x, y);
            const float bright = luma(own);
            Vec3& pixel = out.at(x, y);
            pixel = own;
            if (bright < around[2]) pixel = sum * (around[2] / std::max(luma(sum), 1e-5f));
            if (bright > around[6]) pixel = own * (around[6] / bright);
        }
    });
    std::swap(light, out);
}

// Nor a few such pixels together.
void fill_pits(Picture& light) {
    Picture out = light;
    parallel(light.height, [&](int y) {
        std::array<float, 25> around;
        for (int x = 0; x < light.width; ++x) {
            const float own = luma(light.at(x, y));
            size_t count = 0;
            for (int j = -2; j <= 2; ++j)
                for (int i = -2; i <= 2; ++i) around[count++] = luma(light.at(x + i, y + j));
            // The seventh darkest of 25, so up to six dark pixels together are still measured
            // against a brighter one.
            std::nth_element(around.begin(), around.begin() + 6, around.end());
            if (own < around[6] * 0.7f) {
                Vec3 sum;
                for (int j = -2; j <= 2; ++j)
                    for (int i = -2; i <= 2; ++i) sum += light.at(x + i, y + j);
                out.at(x, y) = sum * (around[6] / std::max(luma(sum), 1e-5f));
            }
        }
    });
    std::swap(light, out);
}

// Means over like neighbours, `reach` steps of `step` pixels to each side; `like` weighs them.
template <typename Like>
void average(Picture& picture, int step, int reach_x, int reach_y, Like like) {
    // picture keeps its old values until the swap, so `like` may read it too, as smooth_light()
    // does.
    Picture out(picture.width, picture.height);
    parallel(picture.height, [&](int y) {
        for (int x = 0; x < picture.width; ++x) {
            const size_t at = size_t(y) * picture.width + x;
            Vec3 sum;
            float weight = 0;
            for (int j = -reach_y; j <= reach_y; ++j)
                for (int i = -reach_x; i <= reach_x; ++i) {
                    const int u = x + i * step, v = y + j * step;
                    if (u < 0 || v < 0 || u >= picture.width || v >= picture.height) continue;
                    const size_t other = size_t(v) * picture.width + u;
                    const float k = like(at, other, std::abs(i), std::abs(j));
                    sum += picture.pixels[other] * k;
                    weight += k;
                }
            // Dividing by the weights makes up for neighbours beyond the border; `like` must be
            // above 0 for the pixel itself.
            out.pixels[at] = sum / weight;
        }
    });
    std::swap(picture, out);
}

Picture smooth_light(const Layers& layers) {
    Picture light(layers.lit.width, layers.lit.height);
    auto ratio = [](float a, float b) { return a / std::max(b, 1e-4f); };
    for (size_t i = 0; i < light.pixels.size(); ++i) {
        const Vec3 lit = layers.lit.pixels[i], asked = layers.asked.pixels[i];
        light.pixels[i] = {ratio(lit.x, asked.x), ratio(lit.y, asked.y), ratio(lit.z, asked.z)};
    }
    remove_specks(light);
    for (int i = 0; i < 2; ++i) fill_pits(light);
    // Wider steps with the same 25 reads: the four passes together reach 2 * (1 + 2 + 4 + 8) = 30
    // pixels each way.
    for (int step : {1, 2, 4, 8}) {
        average(light, step, 2, 2, [&](size_t a, size_t b, int i, int j) {
            static constexpr float bell[3] = {0.375f, 0.25f, 0.0625f};
            const Vec3 bend = layers.normal.pixels[b] - layers.normal.pixels[a];
            const float away = std::fabs(layers.depth[b] - layers.depth[a]) / (layers.depth[a] * 0.04f + 1e-5f);
            const float own = luma(light.pixels[a]),
                        other = std::fabs(luma(light.pixels[b]) - own) / (0.10f + 0.9f * own);
            // Each difference cuts the weight. Surfaces at right angles have dot(bend, bend) = 2,
            // so exp(-28), and a gap in brightness counts twice as much at step 4 as at step 1.
            return bell[i] * bell[j] *
                   std::exp(-dot(bend, bend) * 14 - away - other * other * 3.5f * std::sqrt(float(step)));
        });
    }
    return light;
}

// Wet ground and dark panes smear what they mirror.
void smear_gloss(Layers& layers) {
    // Reaches 14 pixels up and down but only 7 sideways, so mirrored lights are drawn out into
    // upright streaks.
    for (int step : {1, 2, 4}) {
        average(layers.gloss, step, 1, 2, [&](size_t a, size_t b, int i, int j) {
            const Vec3 bend = layers.normal.pixels[b] - layers.normal.pixels[a];
            const float away = std::fabs(layers.depth[b] - layers.depth[a]) / (layers.depth[a] * 0.05f + 1e-5f);
            return (1 - 0.3f * i) * (1 - 0.2f * j) * std::exp(-dot(bend, bend) * 8 - away);
        });
    }
}

Picture half_size_sky(const Tracer& tracer, int width, int height) {
    // Each pixel stands for a block of 2 by 2, seen through its centre. The margin serves samples
    // that fall just outside the picture.
    Picture sky((width + 1) / 2 + 2, (height + 1) / 2 + 2);
    parallel(sky.height, [&](int y) {
        for (int x = 0; x < sky.width; ++x) {
            sky.at(x, y) = tracer.scene.sky.at(unit(tracer.camera.ray(x * 2 + 1.0f, y * 2 + 1.0f)));
        }
    });
    return sky;
}

}  // namespace

Picture render(Scene& scene, int width, int height, int samples, std::vector<float>* depth) {
    scene.sky.prepare();
    const Tracer tracer(scene, width, height);
    const Picture sky = half_size_sky(tracer, width, height);
    Layers layers(width, height);
    trace(layers, {tracer, sky, samples});

    const Picture light = smooth_light(layers);
    smear_gloss(layers);
    Picture& picture = layers.rest;
    for (size_t i = 0; i < picture.pixels.size(); ++i) {
        picture.pixels[i] += light.pixels[i] * layers.tone.pixels[i] + layers.gloss.pixels[i];
    }
    // Reads the depth, so it has to run before the depth is moved out to the caller, whose pointer
    // must not be null.
    add_what_hangs_in_the_air(picture, tracer, sky, layers.depth, layers.open);
    *depth = std::move(layers.depth);
    // picture is a reference into layers, so without the move it would be copied.
    return std::move(picture);
}
