/*
 * Builds small shining things as geometry in `scene.still`, with looks of their own that glow.
 * Strings, fireworks and fireflies also add lamps, which light their surroundings; falling stars
 * are geometry alone. Randomness comes from the given seed, so the same arguments place things the
 * same way.
 */
#include "sky_lights.h"

void light_string(Scene& scene, Vec3 a, Vec3 b, float sag, int bulbs, Vec3 light, float size) {
    const Material wire = scene.look({hex(0x14120f)}), glass = glowing(scene, as_bright(light, 3));
    std::vector<Vec3> path;
    for (int i = 0; i <= bulbs; ++i) {
        // The wire hangs in a parabola: 4t(1 - t) is 0 at both ends and 1 in the middle, where it
        // drops by the full sag. Both ends stay without a bulb, so `bulbs` = 26 hangs 25 of them;
        // it must be at least 1.
        const float t = i / float(bulbs);
        const Vec3 p = mix(a, b, t) - Vec3(0, sag * 4 * t * (1 - t), 0);
        path.push_back(p);
        if (i && i < bulbs) {
            scene.still.ball(p - Vec3(0, size * 1.3f, 0), {size, size * 1.25f, size}, glass, 6);
            scene.lamps.push_back({p - Vec3(0, size * 1.3f, 0), light, 0, size, 1});
        }
    }
    scene.still.tube(path, std::vector<float>(path.size(), size * 0.2f), 4, wire);
}

void firework(Scene& scene, Vec3 c, float radius, Vec3 colour, uint32_t seed) {
    Rng r(seed);
    // Sparks slow down and sink; their trails glow brighter towards the end. A smaller shell has its own colour.
    auto shell = [&](int rays, float reach, Vec3 light) {
        // One look per piece of trail, shared by the shell's rays. The glow factor climbs from
        // 0.12 through about 1.04 in the middle to 3.32.
        constexpr int steps = 9;
        Material looks[steps];
        for (int i = 0; i < steps; ++i)
            looks[i] = scene.look({0, 0, Grain::Plain, 1, 0,
                                   mix(light, Vec3(1, 0.9f, 0.7f), i + 1 == steps ? 0.7f : 0.15f) *
                                       (0.12f + 3.2f * std::pow(i / (steps - 1.0f), 1.8f))});
        for (int i = 0; i < rays; ++i) {
            // Equal steps in y and a golden-angle turn spread the rays evenly over the sphere.
            const float y = 1 - 2 * (i + 0.5f) / rays, a = i * 2.39996f + r.about(0.2f), q = std::sqrt(1 - y * y);
            const Vec3 way = Vec3(q * std::cos(a), y, q * std::sin(a)) * (reach * r.in(0.80f, 1.06f));
            const float from = r.in(0.22f, 0.36f), to = r.in(0.88f, 1.0f);
            Vec3 before;
            for (int s = 0; s <= steps; ++s) {
                const float t = mix(from, to, s / float(steps));
                const Vec3 p = c + way * (1 - std::pow(1 - t, 1.45f)) - Vec3(0, reach * 0.20f * t * t * t, 0);
                if (s) scene.still.rod(before, p, radius * 0.0022f, radius * 0.0034f, looks[s - 1], 4);
                before = p;
            }
            scene.still.ball(before, radius * r.in(0.006f, 0.011f), looks[steps - 1], 4);
        }
    };
    shell(130, radius, colour);
    if (seed & 1) shell(60, radius * 0.48f, mix(colour, Vec3(1, 0.86f, 0.62f), 0.65f));
    // One lamp stands for the whole burst and grows with the square of the radius: 50 gives 50
    // times `colour`.
    scene.lamps.push_back({c, colour * (radius * radius * 0.02f), 0, radius * 0.1f, 5});
}

// Fourteen tapering rods, from nothing at the tail to nearly full glow at the head. Each call adds
// fourteen looks.
void falling_star(Scene& scene, Vec3 head, Vec3 tail, float width, Vec3 colour) {
    for (int i = 0; i < 14; ++i) {
        const float a = i / 14.0f, b = (i + 1) / 14.0f;
        scene.still.rod(mix(tail, head, a), mix(tail, head, b), width * a, width * b,
                        scene.look({0, 0, Grain::Plain, 1, 0, colour * (0.08f + 2.5f * a * a * a)}), 6);
    }
}

void starfall(Scene& scene, int count, uint32_t seed, float size) {
    Rng r(seed);
    // Reads the eye's turn, width and horizon, so set those first. `top` is the rise of the upper
    // picture edge per metre of distance.
    const float half = scene.eye.width * pi / 360, top = (1 - scene.eye.horizon) * 1.125f * std::tan(half);
    for (int i = 0; i < count; ++i) {
        // Each star gets its own slot across the view: with four, the first falls within the
        // leftmost quarter.
        const float turn = scene.eye.turn + half * (2 * (i + r()) / count - 1), up = top * r.in(0.42f, 0.80f),
                    far = 9000, long_ = r.in(0.05f, 0.13f);
        auto at = [&](float a, float b) { return scene.eye.at + Vec3(std::sin(a), b, std::cos(a)) * far; };
        falling_star(scene, at(turn, up), at(turn + long_, up + long_ * 0.62f), 5.5f * size * r.in(0.6f, 1.2f),
                     hex(0xd4e4ff) * 1.4f);
    }
}

void fireflies(Scene& scene, int count, uint32_t seed, const std::function<Vec3(Rng&)>& where, Vec3 colour,
               float size) {
    const Material glow = glowing(scene, as_bright(colour, 4));
    Rng r(seed);
    for (int i = 0; i < count; ++i) {
        // `where` draws from the same generator, so changing how often it draws also shifts the
        // sizes and brightness that follow.
        const Vec3 p = where(r);
        const float s = size * r.in(0.6f, 1.3f);
        scene.still.ball(p, s, glow, 4);
        scene.lamps.push_back({p, colour * r.in(0.4f, 1), 0, s, 1});
    }
}
