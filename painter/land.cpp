/*
 * Shapes mountains by simulated erosion and turns height functions into ground meshes around the
 * eye. ridge asks peaks for a Massif, which is read from a kept file or worn afresh and stored,
 * then joins it with the foreground into scene.land; lay_land samples that function and adds quads
 * to scene.still. scene.land must therefore be set before lay_land runs, as plain_land and ridge
 * do. water and ice set scene.has_water, which ridge reads once, so they come before it.
 */
#include "land.h"
#include <cstring>
#include <filesystem>
#include <fstream>

namespace {
// Water takes ten seconds to wear a mountain, so what it has made is kept for the next picture of the same place.
std::filesystem::path worn_before(const std::vector<Peak>& peaks, uint32_t seed) {
    // Values are folded in one after another, so the order of the peaks counts too. The id knows
    // nothing of the erosion constants: after a change to Massif the kept files must be deleted,
    // or old mountains come back.
    uint32_t id = seed;
    for (const Peak& peak : peaks)
        for (float v : {peak.x, peak.z, peak.height, peak.radius}) id = hash(id, uint32_t(int(v)));
    return std::filesystem::temp_directory_path() / "quillaby_mountains" / std::to_string(id);
}
}  // namespace

// Repeats lift, drainage and wear on a coarse grid, then refines it: 140 rounds at 192 cells a
// side, 70 at 384, 40 at 768, 16 at 1536. Large valleys settle cheaply and later passes add
// detail.
Massif::Massif(float x, float z, float size_, float height, uint32_t seed,
               const std::function<float(float, float)>& rise)
    : size(size_), x0(x), z0(z) {
    n = 192;
    heights.assign(size_t(n) * n, 0);
    Rng r(seed);
    for (float& v : heights) v = r() * 0.002f;
    for (int rounds : {140, 70, 40, 16}) {
        if (rounds != 140) {  // twice as fine
            const int m = n * 2;
            std::vector<float> g(size_t(m) * m);
            for (int j = 0; j < m; ++j)
                for (int i = 0; i < m; ++i) {
                    // Maps the centre of a fine cell into coarse cells: i = 3 gives 1.25, a
                    // quarter of the way from cell 1 to cell 2. The cap at n - 2 keeps p[n + 1]
                    // inside the grid.
                    const float fx = std::max(0.0f, i * 0.5f - 0.25f), fy = std::max(0.0f, j * 0.5f - 0.25f);
                    const int a = std::min(int(fx), n - 2), b = std::min(int(fy), n - 2);
                    const float u = fx - a, v = fy - b;
                    const float* p = &heights[size_t(b) * n + a];
                    g[size_t(j) * m + i] = mix(mix(p[0], p[1], u), mix(p[n], p[n + 1], u), v) + 0.0f;
                }
            heights.swap(g);
            n = m;
        }
        const size_t all = size_t(n) * n;
        const float cell = 1.0f / n;
        std::vector<float> lift(all), slope(all), area(all), soft(all);
        for (int j = 0; j < n; ++j)
            for (int i = 0; i < n; ++i) {
                const float wx = x0 + size * (i + 0.5f) / n, wz = z0 + size * (j + 0.5f) / n;
                lift[size_t(j) * n + i] = 0.10f * rise(wx, wz);
                // Dividing by n keeps the noise in the same place at each resolution. exp keeps
                // this positive, so the divisor 1 + f below stays above 1.
                soft[size_t(j) * n + i] = 4.5f * std::exp(0.8f * fbm(i * 14.0f / n, j * 14.0f / n, 4, seed + 8));
                slope[size_t(j) * n + i] = 1.05f + 0.55f * fbm(i * 9.0f / n, j * 9.0f / n, 4, seed + 3);
            }
        // to holds the cell that a cell drains into, itself for a border cell or a pit; from lists
        // the cells draining into i, at first[i] up to first[i + 1].
        std::vector<int> to(all), first(all + 1), from(all), order;
        for (int round = 0; round < rounds; ++round) {
            std::vector<int> count(all + 1, 0);
            for (int j = 0; j < n; ++j)
                for (int i = 0; i < n; ++i) {
                    const int me = j * n + i;
                    to[me] = me;
                    if (i == 0 || j == 0 || i == n - 1 || j == n - 1) continue;
                    float best = 0;
                    for (int b = -1; b <= 1; ++b)
                        for (int a = -1; a <= 1; ++a) {
                            if (!a && !b) continue;
                            const int o = me + b * n + a;
                            // Diagonal neighbours are farther away, hence 1/sqrt(2). The factor is
                            // hashed from the pair of cells, so it stays the same from round to
                            // round. Since best starts at 0, water only goes strictly downhill and
                            // the links can't form a loop.
                            const float s = (heights[me] - heights[o]) * (a && b ? 0.7071f : 1) *
                                            (0.6f + 0.8f * unit_float(hash(me, o)));
                            if (s > best) {
                                best = s;
                                to[me] = o;
                            }
                        }
                    if (to[me] != me) ++count[to[me]];
                }
            first[0] = 0;
            for (size_t i = 0; i < all; ++i) first[i + 1] = first[i] + count[i];
            std::vector<int> at(first.begin(), first.end() - 1);
            for (size_t i = 0; i < all; ++i)
                if (to[i] != int(i)) from[at[to[i]]++] = int(i);
            order.clear();
            for (size_t i = 0; i < all; ++i)
                if (to[i] == int(i)) order.push_back(int(i));
            // The list grows while it is read: outlets first, then whatever drains into them, so a
            // cell stands behind the one it drains into. An index is needed because push_back may
            // move the storage.
            for (size_t i = 0; i < order.size(); ++i)
                for (int k = first[order[i]]; k < first[order[i] + 1]; ++k) order.push_back(from[k]);
            std::fill(area.begin(), area.end(), cell * cell);
            // Backwards, so a cell has gathered all the area above it before passing it on.
            for (size_t i = all; i-- > 0;)
                if (to[order[i]] != order[i]) area[to[order[i]]] += area[order[i]];
            const float dt = 0.02f;
            for (int me : order) {
                const int t = to[me];
                const int i = me % n, j = me / n;
                if (i == 0 || j == 0 || i == n - 1 || j == n - 1) {
                    heights[me] = 0;
                    continue;
                }
                heights[me] += dt * lift[me];
                if (t == me) continue;
                const float len = cell * ((t % n != i && t / n != j) ? 1.4142f : 1);
                const float f = soft[me] * dt * std::sqrt(area[me]) / len;
                // Wear solved with the neighbour's new height, which the order has already
                // settled. It is a weighted mean: f = 1 goes halfway to t, f = 3 three quarters,
                // so a large f can't overshoot.
                heights[me] = (heights[me] + f * heights[t]) / (1 + f);
                heights[me] = std::min(heights[me], heights[t] + slope[me] * len * 0.8f);
            }
        }
    }
    for (int pass = 0; pass < 2; ++pass) {  // frost rounds the edges
        std::vector<float> g = heights;
        for (int j = 1; j + 1 < n; ++j)
            for (int i = 1; i + 1 < n; ++i) {
                const float* p = &heights[size_t(j) * n + i];
                g[size_t(j) * n + i] = p[0] * 0.25f + (p[-1] + p[1] + p[n] + p[-n]) * 0.125f +
                                       (p[n - 1] + p[n + 1] + p[-n - 1] + p[1 - n]) * 0.0625f;
            }
        heights.swap(g);
    }
    float top = 1e-6f;
    for (float& v : heights) {
        v = std::max(v, 0.0f);
        top = std::max(top, v);
    }
    for (float& v : heights) v *= height / top;
}
// Height at a world position, 0 outside the grid, by cubic curves along four rows and then across
// them. The bounds leave one cell before and two after, for the 4 by 4 patch that is read.
float Massif::at(float x, float z) const {
    float u = (x - x0) / size * n - 0.5f, v = (z - z0) / size * n - 0.5f;
    if (u < 1 || v < 1 || u > n - 3 || v > n - 3) return 0;
    const int i = int(u), j = int(v);
    u -= i;
    v -= j;
    auto cubic = [](float a, float b, float c, float d, float t) {
        return b + 0.5f * t * (c - a + t * (2 * a - 5 * b + 4 * c - d + t * (3 * (b - c) + d - a)));
    };
    float r[4];
    for (int k = 0; k < 4; ++k) {
        const float* p = &heights[size_t(j + k - 1) * n + i - 1];
        r[k] = cubic(p[0], p[1], p[2], p[3], u);
    }
    return cubic(r[0], r[1], r[2], r[3], v);
}
Massif peaks(const std::vector<Peak>& p, uint32_t seed) {
    const auto kept = worn_before(p, seed);
    if (std::ifstream file(kept, std::ios::binary); file) {
        Massif m;
        // Same order as the writes at the end: n, size, x0, z0, heights. If the file is cut short,
        // the test below fails and the mountain is made again.
        file.read(reinterpret_cast<char*>(&m.n), sizeof m.n);
        for (float* v : {&m.size, &m.x0, &m.z0}) file.read(reinterpret_cast<char*>(v), sizeof *v);
        m.heights.resize(size_t(m.n) * m.n);
        file.read(reinterpret_cast<char*>(m.heights.data()), std::streamsize(m.heights.size() * sizeof(float)));
        if (file) return m;
    }
    float x0 = 1e9f, x1 = -1e9f, z0 = 1e9f, z1 = -1e9f, top = 0;
    for (const Peak& k : p) {
        x0 = std::min(x0, k.x - k.radius * 1.3f);
        x1 = std::max(x1, k.x + k.radius * 1.3f);
        z0 = std::min(z0, k.z - k.radius * 1.3f);
        z1 = std::max(z1, k.z + k.radius * 1.3f);
        top = std::max(top, k.height);
    }
    const float size = std::max(x1 - x0, z1 - z0);
    const Massif m((x0 + x1 - size) / 2, (z0 + z1 - size) / 2, size, top, seed, [&](float x, float z) {
        float s = 0;
        const float wx = x + size * 0.03f * fbm(x / size * 8, z / size * 8, 3, seed + 1),
                    wz = z + size * 0.03f * fbm(x / size * 8, z / size * 8, 3, seed + 2);
        for (const Peak& k : p) {
            // q is the squared distance over the squared radius. At q = 0.5 the highest peak lifts
            // by 0.5 * (0.35 + 0.65 * 0.05) = 0.19, from q = 1 on by nothing. Taking the largest
            // lift keeps overlapping peaks from adding up.
            const float q = ((wx - k.x) * (wx - k.x) + (wz - k.z) * (wz - k.z)) / (k.radius * k.radius);
            s = std::max(s, k.height / top * std::max(0.0f, 1 - q) * (0.35f + 0.65f * std::exp(-q * 6)));
        }
        return s;
    });
    std::filesystem::create_directories(kept.parent_path());
    std::ofstream file(kept, std::ios::binary);
    file.write(reinterpret_cast<const char*>(&m.n), sizeof m.n);
    for (const float* v : {&m.size, &m.x0, &m.z0}) file.write(reinterpret_cast<const char*>(v), sizeof *v);
    file.write(reinterpret_cast<const char*>(m.heights.data()), std::streamsize(m.heights.size() * sizeof(float)));
    return m;
}

// near has to be above 0: the ring distance grows by a factor and would never leave 0. The step is
// also capped at 20 for detail 1, which takes over from a distance of 20 / 0.0075, about 2667.
void lay_land(Scene& scene, Material m, float near, float far, float fineness) {
    const float detail = scene.detail * fineness;
    // Rings about the eye, fine where it looks.
    const float half = scene.eye.width * pi / 360 * 1.12f + 0.03f;
    std::vector<float> turn;
    const int fine = std::max(300, int(1100 * detail));
    for (int i = 0; i <= fine; ++i) turn.push_back(scene.eye.turn - half + 2 * half * i / fine);
    const int coarse = 160;
    for (int i = 1; i < coarse; ++i) turn.push_back(scene.eye.turn + half + (2 * pi - 2 * half) * i / coarse);
    turn.push_back(scene.eye.turn - half + 2 * pi);
    std::vector<float> ring{0.05f};
    const float grow = 1 + 0.0075f / std::max(0.25f, detail);
    for (float d = near; d < far;) {
        ring.push_back(d);
        d = std::min(d * grow, d + 20 / std::max(0.25f, detail));
    }
    const int n = int(turn.size()), rows = int(ring.size());
    std::vector<Vec3> p(size_t(n) * rows), q(p.size());
    parallel(rows, [&](int j) {
        for (int i = 0; i < n; ++i) {
            const float x = scene.eye.at.x + std::sin(turn[i]) * ring[j],
                        z = scene.eye.at.z + std::cos(turn[i]) * ring[j];
            p[size_t(j) * n + i] = {x, scene.land(x, z), z};
        }
    });
    // A second pass, since a normal needs the finished rows on both sides. At the edges the clamp
    // falls back to a one-sided difference.
    parallel(rows, [&](int j) {
        for (int i = 0; i < n; ++i) {
            const Vec3 a = p[size_t(j) * n + std::max(i - 1, 0)], b = p[size_t(j) * n + std::min(i + 1, n - 1)];
            const Vec3 c = p[size_t(std::max(j - 1, 0)) * n + i], d = p[size_t(std::min(j + 1, rows - 1)) * n + i];
            Vec3 k = unit(cross(d - c, b - a));
            q[size_t(j) * n + i] = k.y < 0 ? -k : k;
        }
    });
    for (int j = 0; j + 1 < rows; ++j)
        for (int i = 0; i + 1 < n; ++i) {
            const size_t a = size_t(j) * n + i, b = a + 1, c = b + n, d = a + n;
            scene.still.quad(p[a], p[b], p[c], p[d], q[a], q[b], q[c], q[d], m);
        }
}

void water(Scene& scene, Vec3 colour, float ripple) {
    scene.has_water = true;
    scene.water = colour;
    scene.ripple = ripple;
    const float far = 15000;
    scene.still.quad({-far, 0, -50}, {far, 0, -50}, {far, 0, far}, {-far, 0, far},
                     scene.look({0, 0, Grain::Water, 1, 0}));
}

void ice(Scene& scene) {
    const float far = 15000;
    scene.has_water = true;
    scene.still.quad({-far, 0, -50}, {far, 0, -50}, {far, 0, far}, {-far, 0, far},
                     scene.look({hex(0x2c5878), hex(0x173a58), Grain::Ice, 1, 0, 0, 0, 0.9f}));
}

void plain_land(Scene& scene, uint32_t ground, uint32_t rock, float far, std::function<float(float, float)> land) {
    scene.land = std::move(land);
    lay_land(scene, scene.look({hex(ground), hex(rock), Grain::Land}), 0.8f, far);
}

void ridge(Scene& scene, const std::vector<Peak>& p, uint32_t seed, std::function<float(float, float)> near,
           uint32_t ground, uint32_t rock) {
    // Shared, so copies of the scene.land function don't copy the heights, 1536 * 1536 floats.
    auto hills = std::make_shared<Massif>(peaks(p, seed));
    const float sink = scene.has_water ? 25 : 0;
    float far = 0;
    for (const Peak& k : p) far = std::max(far, std::hypot(k.x, k.z) + k.radius);
    const bool wet = scene.has_water;
    scene.land = [=](float x, float z) {
        const float m = hills->at(x, z) - sink, n = near(x, z);
        // Over water the higher surface wins: a mountain of 100 shows 75, and its rim sinks to
        // -25, below the surface. On dry land both add up: 100 on a foreground of 2 gives 102.
        return wet ? std::max(n, m) : n + m;
    };
    lay_land(scene, scene.look({hex(ground), hex(rock), Grain::Land}), 0.8f, far);
}
