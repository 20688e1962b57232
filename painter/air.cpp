/*
 * Paints see-through things over a rendered picture, in place: smoke, beams, rain splashes, stars,
 * the moon and lamp glows. A point in the scene is projected to a pixel middle and a radius, and
 * `around` then runs a blend on the pixels near it. Two arrays with one entry per pixel steer the
 * blends: `depth` holds nearness, so larger means closer, and hides what lies behind something,
 * while `open` scales the stars and the moon. Smoke and droplets mix while the rest adds, so the
 * order of the calls changes the result.
 */
#include "render.h"
#include "tracer.h"

namespace {

struct AirPainter {
    Picture& picture;
    const Tracer& tracer;
    const std::vector<float>& depth;
    const std::vector<float>& open;

    // Initialisers run in the order of declaration, so `tracer` has to stay above these two.
    const Scene& scene = tracer.scene;
    const Camera& camera = tracer.camera;

    // Falls from 1 at the eye towards 0 far away: 100 units off gives 1 / (1 + 1) = 0.5. Callers
    // raise it by a small factor so that a thing is not hidden by the very surface it touches.
    float nearness(Vec3 at) const { return 1 / (1 + length(at - scene.eye.at) * 0.01f); }

    // Calls paint(pixel, x - middle, y - middle, index) within `reach` pixels.
    template <typename Paint>
    void around(Vec3 middle, float reach, Paint paint) {
        // The ends are exclusive and clipped to the picture, so a middle far outside simply gives
        // no pixels.
        const int x1 = std::min(picture.width, int(middle.x + reach) + 1),
                  y1 = std::min(picture.height, int(middle.y + reach) + 1);
        for (int y = std::max(0, int(middle.y - reach)); y < y1; ++y)
            for (int x = std::max(0, int(middle.x - reach)); x < x1; ++x) {
                const size_t at = size_t(y) * picture.width + x;
                paint(picture.pixels[at], x - middle.x, y - middle.y, at);
            }
    }

    // Puffs that grow and thin out.
    void smoke(const Smoke& column) {
        constexpr int puffs = 90;
        Rng random(hash(uint32_t(column.at.x * 10), 4));
        const float size = column.high / 14;
        // A column with no colour of its own takes the light that falls from above.
        const Vec3 colour = maxc(column.colour) > 0 ? column.colour : tracer.ambient({0, 1, 0}) * 1.15f;
        for (int i = 0; i < puffs; ++i) {
            // Each puff gets a random place within its own slice of the column, which avoids gaps
            // and draws them from the bottom up.
            const float t = (i + random()) / puffs;
            const Vec3 waft = Vec3(random.about(0.35f), random.about(0.3f), 0) * ((0.2f + 2.2f * t) * size);
            // Drift grows with the square of t, so the column bends more the higher it gets.
            // Height runs ahead of t: at t = 0.5 a puff is already 0.57 of the way up.
            const Vec3 at = column.at + column.drift * t * t + Vec3(0, column.high * std::pow(t, 0.8f), 0) + waft;
            const Vec3 middle = camera.project(at);
            // Dividing by distance times `camera.pixel` turns a size in the scene into pixels.
            const float radius = (0.28f + 2.3f * std::pow(t, 0.9f)) * size / (middle.z * camera.pixel),
                        near = nearness(at) * 1.02f;
            const float strength = 0.13f * std::pow(1 - t, 1.2f) * smooth(0, 0.04f, t);
            around(middle, radius, [&](Vec3& pixel, float x, float y, size_t place) {
                const float off = (x * x + y * y) / (radius * radius);
                // `off` is a squared distance, so no root is needed; at 0.5 a quarter of the
                // strength is left, and at the rim none.
                if (off < 1 && depth[place] <= near) pixel = mix(pixel, colour, strength * (1 - off) * (1 - off));
            });
        }
    }

    // A beam is a row of 700 overlapping soft discs whose light adds up, so changing `steps` also
    // changes its brightness.
    void beam(const Beam& ray) {
        constexpr int steps = 700;
        for (int i = 0; i < steps; ++i) {
            const float t = (i + 0.5f) / steps;
            const Vec3 at = mix(ray.from, ray.to, t), middle = camera.project(at);
            // Close to the eye or behind it the division by z would give huge or negative radii.
            if (middle.z < 1) continue;
            const float near = nearness(at) * 1.02f, radius = mix(ray.narrow, ray.wide, t) / (middle.z * camera.pixel);
            const Vec3 light = ray.light * (std::pow(1 - t, 1.5f) * 0.02f);
            around(middle, radius * 2, [&](Vec3& pixel, float x, float y, size_t place) {
                if (depth[place] < near) pixel += light * std::exp(-(x * x + y * y) / (radius * radius) * 2);
            });
        }
    }

    // Where drops burst: a crown of droplets, on whatever lies uppermost.
    void splashes() {
        Rng random(scene.seed + 4200);
        const float half = std::tan(scene.eye.width * pi / 360);
        for (int i = 0; i < int(3000 * scene.rain); ++i) {
            const float far = 2.5f + 19 * std::pow(random(), 0.8f), side = random.about(half * 1.05f) * far;
            // The ray starts 40 units above the chosen point and falls straight down, so a roof
            // stops it before the ground does.
            const Vec3 above = scene.eye.at + camera.ahead * far + camera.right * side + Vec3(0, 40, 0);
            Hit hit;
            const float size = random.in(0.012f, 0.032f), bright = random.in(0.5f, 1);
            const Ray fall{above, {0, -1, 0}};
            if (!tracer.find(fall, &hit)) continue;
            const Spot spot = tracer.surface(fall, hit, true);
            // Only surfaces tilted less than about 37 degrees from level get a splash.
            if (spot.normal.y < 0.8f || spot.through > 0) continue;
            const Vec3 at = above - Vec3(0, hit.t, 0), middle = camera.project(at);
            if (middle.y < 0 || middle.y > picture.height) continue;
            const Vec3 light = tracer.ambient({0, 1, 0}) * 0.30f + picture.at(int(middle.x), int(middle.y)) * 1.2f;
            const float near = nearness(at) * 1.004f, unit_px = size / (middle.z * camera.pixel);
            for (int drop = 0; drop < 7; ++drop) {
                // `out` runs from -1 to 1 and the middle droplet flies highest: 1.15 there against
                // 0.40 at both ends, before the random factor.
                const float out = (drop - 3) / 3.0f, up = (1.15f - 0.75f * out * out) * random.in(0.5f, 1.3f);
                const Vec3 place = middle + Vec3(out * 1.5f, -up, 0) * unit_px;
                // Half a pixel at least, or distant droplets would slip between the pixels.
                const float radius = std::max(0.5f, unit_px * random.in(0.14f, 0.3f));
                around(place, radius * 2, [&](Vec3& pixel, float x, float y, size_t where) {
                    if (depth[where] > near) return;
                    pixel = mix(pixel, light, 0.60f * bright * std::exp(-(x * x + y * y) / (radius * radius)));
                });
            }
        }
    }

    void star(float x, float y, float radius, Vec3 colour) {
        around({x - 0.5f, y - 0.5f, 0}, radius * 3 + 1, [&](Vec3& pixel, float dx, float dy, size_t place) {
            pixel += colour * (std::exp(-(dx * dx + dy * dy) / (radius * radius)) * open[place]);
        });
    }

    void stars(const Picture& half_size_sky) {
        const Sky& sky = scene.sky;
        const float scale = picture.width / 3840.0f;
        // Two generators, so that changing the amount of milky way does not move the single stars.
        Rng dust(scene.seed + 950), random(scene.seed + 900);
        for (int i = 0; i < int(26000 * sky.milky_way); ++i) {
            const float x = dust() * picture.width, y = dust() * picture.height, bright = std::pow(dust(), 9.0f),
                        kept = dust();
            // All four numbers are drawn before any test, so a skipped grain does not shift those
            // that follow.
            const Vec3 way = unit(camera.ray(x, y));
            if (way.y < 0.03f || kept > sky.on_milky_way(way)) continue;
            star(x, y, std::max(0.55f, 0.9f * scale),
                 Vec3(0.85f, 0.9f, 1) * ((0.06f + 0.5f * bright) * smooth(0.03f, 0.3f, way.y)));
        }
        for (int i = 0; i < int(9000 * sky.stars); ++i) {
            const float x = random() * picture.width, y = random() * picture.height, bright = std::pow(random(), 14.0f),
                        tint = random();
            const Vec3 way = unit(camera.ray(x, y));
            if (way.y < 0.02f) continue;
            // Bright sky drowns stars: a luma of 0.1 leaves 0.8 of the light, and from about 0.33
            // on nothing is left.
            const float dark = clamp01(1.15f - luma(half_size_sky.smooth_at(x / 2, y / 2)) * 3.5f);
            const Vec3 colour = mix(Vec3(0.75f, 0.85f, 1), Vec3(1, 0.9f, 0.75f), tint);
            star(x, y, std::max(0.55f, (0.9f + 1.1f * bright) * scale),
                 colour * ((0.07f + 1.6f * bright) * smooth(0.02f, 0.35f, way.y) * dark));
        }
    }

    void moon() {
        const Sky& sky = scene.sky;
        const Vec3 middle = camera.project(scene.eye.at + sky.moon_at * 1000) - Vec3(0.5f, 0.5f, 0);
        // `sky.moon` is the radius as an angle in degrees, turned into pixels here.
        const float radius = sky.moon * pi / 180 / camera.pixel;
        around(middle, radius * 14, [&](Vec3& pixel, float x, float y, size_t place) {
            const float u = x / radius, v = y / radius, off = std::sqrt(u * u + v * v);
            // The glow fades to nothing between 8 and 14 radii, exactly where `around` stops, so
            // no square edge shows.
            const float shine = (0.22f * std::exp(-off * 0.55f) + 0.10f * std::exp(-off * 0.2f)) * smooth(14, 8, off);
            const float seas = 1 - 0.16f * smooth(-0.05f, 0.5f, fbm(u * 1.3f + 4, v * 1.3f, 4, 77));
            pixel += sky.moon_colour * (open[place] * shine);
            // (1 - off) * radius is the distance to the rim in pixels; adding a half gives an edge
            // one pixel wide, half covered at the rim itself.
            pixel = mix(pixel, sky.moon_colour * seas, clamp01((1 - off) * radius + 0.5f) * open[place]);
        });
    }

    void halo(const Lamp& lamp) {
        const Vec3 middle = camera.project(lamp.at), way = lamp.at - scene.eye.at;
        if (lamp.halo <= 0 || middle.z < 0.3f) return;
        // Brightness goes into the size: a lamp four times as strong gets a glow twice as wide,
        // while `light` below keeps only its hue.
        const float radius = std::sqrt(maxc(lamp.colour)) * 0.9f / (middle.z * camera.pixel), near = nearness(lamp.at);
        if (radius * 2.5f < 1 || radius * 2.5f > picture.width) return;
        const float strength = scene.air.halo * lamp.halo * tracer.clearness(scene.eye.at, unit(way), length(way));
        const Vec3 light = lamp.colour / std::max(maxc(lamp.colour), 1e-5f) * strength;
        around(middle, radius * 2.5f, [&](Vec3& pixel, float x, float y, size_t place) {
            // A gradual change from hidden to visible, so that the lamp's own body, at about the
            // same depth, does not cut its glow.
            const float off = std::sqrt(x * x + y * y) / radius, before = smooth(1.25f, 0.95f, depth[place] / near);
            pixel += light * (before * std::exp(-off * 3.2f) * smooth(2.5f, 1.2f, off));
        });
    }
};

}  // namespace

void add_what_hangs_in_the_air(Picture& picture, const Tracer& tracer, const Picture& half_size_sky,
                               const std::vector<float>& depth, const std::vector<float>& open) {
    AirPainter painter{picture, tracer, depth, open};
    for (const Smoke& column : tracer.scene.smoke) painter.smoke(column);
    for (const Beam& ray : tracer.scene.beams) painter.beam(ray);
    if (tracer.scene.rain > 0) painter.splashes();
    painter.stars(half_size_sky);
    if (tracer.scene.sky.moon > 0) painter.moon();
    if (tracer.scene.air.halo > 0)
        for (const Lamp& lamp : tracer.scene.lamps) painter.halo(lamp);
}
