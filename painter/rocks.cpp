/*
 * Makes stone shapes as stacks of point rows that skin() turns into meshes. boulder() pushes the
 * points of a sphere in and out, and boulders() registers six such shapes with the scene; cliff()
 * raises a wall along an outline and folds its top back over the land as turf.
 */
#include "rocks.h"

Mesh boulder(Material stone, float size, uint32_t seed) {
    constexpr int rings = 30, sides = 44;
    Rng r(seed + 900);
    struct Break {
        Vec3 way;
        float at;
    };
    std::vector<Break> breaks;  // planes along which it has split
    for (int i = 0; i < 11; ++i)
        breaks.push_back({unit(Vec3(r.about(1), r.about(0.8f), r.about(1))), r.in(0.62f, 0.92f)});
    std::vector<std::vector<Vec3>> all;
    for (int j = 0; j <= rings; ++j) {
        // The clamp keeps the end rings from shrinking to a single point.
        const float a = pi * (1 - std::clamp(j / float(rings), 0.003f, 0.997f));
        std::vector<Vec3> ring;
        for (int i = 0; i < sides; ++i) {
            const float b = 2 * pi * i / sides;
            const Vec3 d(std::sin(a) * std::cos(b), std::cos(a), std::sin(a) * std::sin(b));
            float out = 1;
            for (const Break& k : breaks) {
                const float facing = dot(d, k.way);
                // Along d the plane is met at k.at / facing: 0.7 gives 0.7 straight on, but 1.4 at
                // facing = 0.5, which leaves the sphere as it is.
                if (facing > 0.05f) out = std::min(out, k.at / facing);
            }
            out = mix(out, 1.0f, 0.12f) + 0.06f * noise3(d * 2.3f, seed) + 0.025f * noise3(d * 7, seed + 1);
            ring.push_back(d * Vec3(1, 0.66f, 0.84f) * (out * size));
        }
        all.push_back(ring);
    }
    Mesh m;
    m.skin(all, true, stone);
    return m;
}

std::vector<int> boulders(Scene& scene, Material stone, float size) {
    std::vector<int> kinds;
    for (uint32_t i = 0; i < 6; ++i) kinds.push_back(scene.shape(boulder(stone, size, i)));
    return kinds;
}

Mesh cliff(const std::vector<Vec3>& edge, float foot, Material rock, Material turf, uint32_t seed) {
    constexpr float cell = 0.16f;
    struct Post {
        Vec3 at, out;
        float along;
    };
    std::vector<Post> posts;
    float along = 0;
    for (size_t i = 0; i + 1 < edge.size(); ++i) {
        const Vec3 step = edge[i + 1] - edge[i];
        // At least one part, so a very short step still gets a post; 12.65 m makes 79.
        const int parts = std::max(1, int(length(step) / cell));
        for (int k = 0; k < parts; ++k, along += length(step) / float(parts))
            posts.push_back({edge[i] + step * (k / float(parts)), {}, along});
    }
    const int reach = 12, count = int(posts.size());  // corners are rounded, or the face would fold
    for (int i = 0; i < count; ++i) {
        const Vec3 way = posts[size_t(std::min(i + reach, count - 1))].at - posts[size_t(std::max(i - reach, 0))].at;
        // Always the same side of the direction of travel: a path towards -z faces -x. So the
        // order of edge decides where the face looks.
        posts[size_t(i)].out = unit(Vec3(way.z, 0, -way.x));
    }
    // How far the face stands out: buttresses, blocks between joints, ledges between layers.
    auto stands_out = [&](float s, float y) {
        const float tilt = y + 0.10f * s + 0.8f * noise(s * 0.07f, y * 0.05f, seed + 2);
        const float bent = s + 1.5f * noise(s * 0.1f, y * 0.16f, seed + 6);
        float sum =
            3.2f * noise(bent * 0.050f, y * 0.03f, seed) -
            2.6f * std::pow(1 - std::min(1.0f, 2.2f * std::fabs(noise(bent * 0.085f, y * 0.03f, seed + 1))), 3.0f) +
            0.9f * fbm(bent * 0.22f, y * 0.14f, 4, seed + 7);
        for (const auto& [high, wide, depth] :
             {std::array{2.1f, 9.0f, 0.8f}, std::array{0.8f, 2.1f, 0.45f}, std::array{0.30f, 0.7f, 0.20f}}) {
            // Each row of blocks is shifted by an amount of its own, so joints do not line up from
            // layer to layer.
            const float row = std::floor(tilt / high), x = bent / wide + 0.5f * noise(s * 0.6f / wide, row, seed + 3) +
                                                           unit_float(hash(uint32_t(int(row) + 90), seed));
            const float block = unit_float(hash(uint32_t(int(std::floor(x)) + 900), uint32_t(int(row) + 90), seed + 4));
            const float inside = x - std::floor(x), up = tilt / high - row;
            const float worn = smooth(0, 0.10f, std::min(inside, 1 - inside)) * smooth(0, 0.14f, std::min(up, 1 - up));
            sum += depth * (block * worn - 0.25f);
        }
        // Hollows end at about 2.2 m, short of the land that coastal_lighthouse() starts 3 m
        // behind the edge.
        return std::max(sum, -2.2f) + 0.12f * noise(s * 1.9f, y * 2.3f, seed + 5);
    };
    float top = 0;
    for (Vec3 p : edge) top = std::max(top, p.y);
    // j is divided by this below, so the top must lie at least one cell above foot.
    const int rows = int((top - foot) / cell);
    std::vector<std::vector<Vec3>> all;
    for (int j = 0; j <= rows + 9; ++j) {  // the last ones are turf on the land behind
        std::vector<Vec3> row;
        for (const Post& post : posts) {
            const float t = std::min(1.0f, j / float(rows)), y = mix(foot, post.at.y, t);
            const float lean = 0.30f * (post.at.y - y) * (0.6f + 0.8f * (1 - t)),
                        in = 0.75f * float(std::max(0, j - rows));
            // The bumps fade out over the top 7% of the height, so the rim follows edge exactly
            // and meets the turf.
            const float out = lean + stands_out(post.along, y) * smooth(1, 0.93f, t) - in;
            row.push_back({post.at.x + post.out.x * out, y + 0.22f * std::min(in, 1.0f) - 0.10f * in,
                           post.at.z + post.out.z * out});
        }
        all.push_back(row);
    }
    Mesh m;
    // Both meshes hold the row at the rim, so no gap opens between rock and turf.
    m.skin({all.begin(), all.begin() + rows + 1}, false, rock);
    m.skin({all.begin() + rows, all.end()}, false, turf);
    return m;
}
