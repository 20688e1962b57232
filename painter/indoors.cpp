/*
 * Makes things for an indoor scene and the room that holds them, with a picture standing behind
 * its window. The small pieces are built at the origin from lathes, tubes and boxes, except the
 * cat, whose body is a distance field that blob turns into a mesh. For the window, look_out
 * renders another scene into a Picture; room takes such a picture, blurs it or sends it through
 * rainy_pane, and stores the result as the function scene.pane. That function keeps its own
 * pictures, so the view may go once room has returned.
 */
#include "indoors.h"

#include "render.h"
#include "sky_lights.h"

#include <unordered_map>

namespace {

// Soft bodies are distance fields, below 0 inside.
float melt(float a, float b, float seam) {
    // A smooth minimum. Where the two distances differ by seam or more it is the plain one; where
    // they are equal it goes a quarter of seam lower, so a seam of 0.08 fills the crease by up to
    // 0.02. seam must be above 0.
    const float h = std::max(seam - std::fabs(a - b), 0.0f) / seam;
    return std::min(a, b) - h * h * seam * 0.25f;
}
float egg(Vec3 p, Vec3 centre, Vec3 radius) {
    const Vec3 q = p - centre;
    const Vec3 k(q.x / radius.x, q.y / radius.y, q.z / radius.z);
    // Exactly 0 on the surface but only an estimate elsewhere. Scaling by the smallest radius
    // keeps it from ever exceeding the true distance.
    return (length(k) - 1) * std::min(radius.x, std::min(radius.y, radius.z));
}
float stick(Vec3 p, Vec3 a, Vec3 b, float from, float to) {
    // t is the nearest point on the line from a to b, held to its ends, which makes them round. a
    // and b must differ, or this divides by 0.
    const float t = clamp01(dot(p - a, b - a) / dot(b - a, b - a));
    return length(p - mix(a, b, t)) - mix(from, to, t);
}

// Samples f on a grid, puts one point into each cell that the surface crosses, and joins the
// points of the four cells round every crossed grid edge. The body has to lie inside lo..hi with a
// cell or so to spare, because crossings at the border get no faces and would leave a hole.
// Halving cell costs about eight times the work.
Mesh blob(const std::function<float(Vec3)>& f, Vec3 lo, Vec3 hi, float cell, Material m) {
    Mesh out;
    const int nx = int((hi.x - lo.x) / cell) + 2, ny = int((hi.y - lo.y) / cell) + 2,
              nz = int((hi.z - lo.z) / cell) + 2;
    std::vector<float> v(size_t(nx) * ny * nz);
    auto at = [&](int x, int y, int z) { return (size_t(z) * ny + y) * nx + x; };
    auto place = [&](float x, float y, float z) { return lo + Vec3(x, y, z) * cell; };
    // Slices are filled in parallel, each writing only its own part of v. f is therefore called
    // from several threads at once and must not change shared state.
    parallel(nz, [&](int z) {
        for (int y = 0; y < ny; ++y)
            for (int x = 0; x < nx; ++x) v[at(x, y, z)] = f(place(x, y, z));
    });
    std::unordered_map<size_t, std::pair<Vec3, Vec3>> points;
    auto point = [&](int x, int y, int z) -> const std::pair<Vec3, Vec3>& {
        // A cell's point is made at its first use and then shared by the faces round it, so that
        // they meet without gaps.
        auto [it, fresh] = points.try_emplace(at(x, y, z));
        if (!fresh) return it->second;
        Vec3 sum;
        int n = 0;
        // Corner numbers hold x, y and z in bits 0, 1 and 2; the edges are listed four along x,
        // four along y and four along z.
        static constexpr int edge[12][2] = {{0, 1}, {2, 3}, {4, 5}, {6, 7}, {0, 2}, {1, 3},
                                            {4, 6}, {5, 7}, {0, 4}, {1, 5}, {2, 6}, {3, 7}};
        for (auto& e : edge) {
            auto corner = [&](int k) { return Vec3(x + (k & 1), y + (k >> 1 & 1), z + (k >> 2)); };
            const Vec3 a = corner(e[0]), b = corner(e[1]);
            const float fa = v[at(int(a.x), int(a.y), int(a.z))], fb = v[at(int(b.x), int(b.y), int(b.z))];
            if ((fa < 0) == (fb < 0)) continue;
            // The crossing is found by a straight line between the samples: -1 and 3 put it a
            // quarter of the way from a. The signs differ here, so the divisor is not 0.
            sum += mix(a, b, fa / (fa - fb));
            ++n;
        }
        // n is at least 1, since face asks only for cells that touch a crossed edge.
        const Vec3 p = place(sum.x / n, sum.y / n, sum.z / n);
        const float e = cell * 0.5f, c = f(p);
        // The field grows outwards, so its differences over half a cell give a normal that points
        // out of the body.
        it->second = {p, unit(Vec3(f(p + Vec3(e, 0, 0)) - c, f(p + Vec3(0, e, 0)) - c, f(p + Vec3(0, 0, e)) - c))};
        return it->second;
    };
    auto face = [&](std::array<int, 3> a, std::array<int, 3> b, std::array<int, 3> c, std::array<int, 3> d) {
        const auto p = point(a[0], a[1], a[2]), q = point(b[0], b[1], b[2]), r = point(c[0], c[1], c[2]),
                   s = point(d[0], d[1], d[2]);
        out.quad(p.first, q.first, r.first, s.first, p.second, q.second, r.second, s.second, m);
    };
    // Starting at 1 and stopping one early keeps both the cells at x - 1 and the samples at x + 1
    // inside the grid, and likewise for y and z.
    for (int z = 1; z + 1 < nz; ++z)
        for (int y = 1; y + 1 < ny; ++y)
            for (int x = 1; x + 1 < nx; ++x) {
                const bool in = v[at(x, y, z)] < 0;
                // An edge along x is ringed by the four cells that differ in y and z. The corner
                // order is the same whichever end is inside; the outward sense comes from the
                // normals.
                if (in != (v[at(x + 1, y, z)] < 0)) face({x, y - 1, z - 1}, {x, y, z - 1}, {x, y, z}, {x, y - 1, z});
                if (in != (v[at(x, y + 1, z)] < 0)) face({x - 1, y, z - 1}, {x, y, z - 1}, {x, y, z}, {x - 1, y, z});
                if (in != (v[at(x, y, z + 1)] < 0)) face({x - 1, y - 1, z}, {x, y - 1, z}, {x, y, z}, {x - 1, y, z});
            }
    return out;
}

}  // namespace

// Curled up at 0, about 45 cm long, its face towards -z at the left, its tail about it.
Piece sleeping_cat(Material fur, Material pale, Material dark) {
    // Both the field and the face drawn on it use these, so the eyes, nose and whiskers move along
    // when the head is changed.
    const Vec3 head(-0.200f, 0.098f, -0.075f), skull(0.068f, 0.055f, 0.058f);
    Piece c;
    c.mesh = blob(
        [&](Vec3 p) {
            float d = egg(p, {0.03f, 0.070f, 0.01f}, {0.190f, 0.088f, 0.145f});               // back
            d = melt(d, egg(p, {0.105f, 0.085f, -0.005f}, {0.112f, 0.100f, 0.128f}), 0.08f);  // haunch
            d = melt(d, egg(p, {-0.085f, 0.078f, 0.02f}, {0.100f, 0.074f, 0.100f}), 0.06f);   // shoulder
            d = melt(d, egg(p, head, skull), 0.022f);
            d = melt(d, egg(p, head + Vec3(0, -0.018f, -0.042f), {0.032f, 0.022f, 0.024f}), 0.020f);  // muzzle
            for (float s : {-1.0f, 1.0f}) {  // ears: flat, pointed, turned a little outwards
                const Vec3 foot = head + Vec3(s * 0.036f, 0.036f, 0.006f), q = p - foot;
                // up runs from 0 at the ear's foot to 1 at 0.048 above it. The half width shrinks
                // with it to a point, while the middle leans outwards by up to 1 cm.
                const float up = q.y / 0.048f, x = q.x - s * 0.010f * up;
                // The slanting sides make this value grow up to about 1.23 times as fast as a true
                // distance. The factor 0.8 brings that back to about 1, so that the seam keeps its
                // size.
                const float ear = std::max({std::fabs(x) - 0.024f * (1 - up), std::fabs(q.z + 0.10f * q.y) - 0.008f,
                                            q.y - 0.044f, -0.02f - q.y}) *
                                  0.8f;
                d = melt(d, ear, 0.012f);
            }
            for (float x : {-0.035f, 0.030f})  // paws below the chin
                d = melt(d, egg(p, head + Vec3(x, -0.062f, -0.032f), {0.030f, 0.021f, 0.036f}), 0.010f);
            float tail = 1;
            Vec3 last(0.205f, 0.036f, 0.045f);
            // Eighteen short sticks follow an oval from an angle of 0.25 to -2.1, thinning from
            // 3.3 to 1.7 cm. They are joined by a plain minimum, as melting each joint would swell
            // it; only the whole tail is melted into the body.
            for (int i = 1; i <= 18; ++i) {
                const float t = i / 18.0f, a = 0.25f - 2.35f * t;
                const Vec3 q(0.212f * std::cos(a) + 0.01f, 0.034f - 0.004f * t, 0.168f * std::sin(a) + 0.006f);
                const float thick = mix(0.033f, 0.017f, t * t);
                tail = std::min(tail, stick(p, last, q, thick, thick));
                last = q;
            }
            d = melt(d, tail, 0.016f);
            // The noise roughens the coat by a millimetre or so, stretched differently along each
            // axis. The maximum then cuts away everything below 2 mm, so that the cat lies flat.
            return std::max(d + 0.0014f * noise(p.x * 110, p.z * 70 + p.y * 80, 3), 0.002f - p.y);
        },
        {-0.31f, -0.01f, -0.24f}, {0.29f, 0.26f, 0.20f}, 0.004f, fur);
    // Gives the point of the skull's front at x, y from its centre, 1 mm out so that the fur does
    // not swallow it. For x = 0.030 and y = 0.004 it lies 0.053 before the centre. Outside the
    // skull's outline the root is held at 0.
    auto on = [&](float x, float y) {
        return head + Vec3(x, y,
                           -skull.z * std::sqrt(std::max(
                                          0.0f, 1 - x * x / (skull.x * skull.x) - y * y / (skull.y * skull.y))) -
                               0.001f);
    };
    for (float s : {-1.0f, 1.0f}) {
        std::vector<Vec3> lid;
        // Nine points, matching the nine radii below. The line is 6 mm lower in its middle than at
        // its ends, which makes a closed eye.
        for (int i = 0; i <= 8; ++i) {
            const float t = i / 4.0f - 1;
            lid.push_back(on(s * 0.030f + t * 0.013f, 0.010f - 0.006f * (1 - t * t)));
        }
        c.mesh.tube(lid, std::vector<float>(9, 0.0022f), 6, dark);
        c.mesh.ball(head + Vec3(s * 0.012f, -0.022f, -0.058f), {0.016f, 0.012f, 0.011f}, pale, 10);
        for (int i = 0; i < 3; ++i) {  // whiskers
            const Vec3 root = head + Vec3(s * 0.022f, -0.021f + 0.004f * float(i), -0.062f);
            const Vec3 tip = root + Vec3(s * 0.062f, 0.010f * float(i) - 0.014f, -0.012f);
            c.mesh.rod(root, tip, 0.0006f, 0.0003f, pale, 4);
        }
    }
    c.mesh.ball(head + Vec3(0, -0.011f, -0.068f), {0.0065f, 0.0048f, 0.005f}, dark, 8);
    return c;
}

Piece cat_bed(Material cloth, Material inside) {
    Piece p;  // round, with a soft rim, 1 m wide
    std::vector<std::array<float, 2>> rim{};
    for (int i = 0; i <= 16; ++i) {
        // The angle runs from -0.35 pi, where the rim almost touches the ground, over the top to
        // pi on the inner side. The cushion starts at 0.42, beyond the rim's inner edge at 0.38,
        // so no gap shows.
        const float a = pi * (1.35f * float(i) / 16.0f - 0.35f);
        rim.push_back({0.44f + 0.06f * std::cos(a), 0.042f + 0.046f * std::sin(a)});
    }
    p.mesh.lathe({0, 0, 0}, rim, 72, cloth);
    p.mesh.lathe({0, 0, 0}, {{0.42f, 0.045f}, {0.25f, 0.060f}, {0, 0.065f}}, 48, inside);
    return p;
}

Piece book(Material cover, Material pages, float thick) {
    Piece p;  // its back towards -z
    // The pages lie between two boards of 3 mm, so thick has to be more than 0.006.
    p.mesh.box({-0.14f, 0.003f, -0.095f}, {0.14f, thick - 0.003f, 0.095f}, pages);
    p.mesh.box({-0.145f, 0, -0.1f}, {0.145f, 0.003f, 0.1f}, cover);
    p.mesh.box({-0.145f, thick - 0.003f, -0.1f}, {0.145f, thick, 0.1f}, cover);
    p.mesh.box({-0.145f, 0, -0.102f}, {0.145f, thick, -0.095f}, cover);
    return p;
}

Piece mug(Scene& scene, Material m, Vec3 tea) {
    Piece p;
    // One outline goes up the outside, over the lip and down the inside to the floor of the mug,
    // so a single lathe gives the wall its thickness.
    p.mesh.lathe({0, 0, 0},
                 {{0, 0.002f},
                  {0.034f, 0},
                  {0.040f, 0.012f},
                  {0.043f, 0.045f},
                  {0.043f, 0.088f},
                  {0.041f, 0.092f},
                  {0.038f, 0.088f},
                  {0.037f, 0.02f},
                  {0, 0.02f}},
                 40, m);
    std::vector<Vec3> path;
    for (int i = 0; i <= 10; ++i) {
        // The arc's ends lie at 0.048 from the axis; with a radius of 0.0055 the handle just
        // reaches the wall at 0.043.
        const float a = -1.35f + 2.7f * i / 10;
        path.push_back({0.042f + 0.028f * std::cos(a), 0.047f + 0.027f * std::sin(a), 0});
    }
    p.mesh.tube(path, std::vector<float>(11, 0.0055f), 10, m);
    p.mesh.lathe({0, 0.078f, 0}, {{0.038f, 0}, {0, 0}}, 30,
                 scene.look({tea, tea * 0.8f, Grain::Plain, 0.05f, 0, 0, 0, 0.3f}));
    return p;
}

Piece potted_plant(Material pot, Material leaf, uint32_t seed) {
    Piece p;
    Rng r(seed);
    p.mesh.lathe({0, 0, 0},
                 {{0, 0},
                  {0.055f, 0},
                  {0.072f, 0.11f},
                  {0.080f, 0.112f},
                  {0.080f, 0.13f},
                  {0.070f, 0.13f},
                  {0.066f, 0.11f},
                  {0, 0.11f}},
                 32, pot);
    for (int i = 0; i < 34; ++i) {
        // Stems that reach further out stay lower: the height is scaled by 1.07 at 0.06 and by
        // 0.65 at 0.20, which rounds the plant.
        const float a = r() * 2 * pi, out = r.in(0.06f, 0.20f), high = r.in(0.05f, 0.26f) * (1.25f - out * 3),
                    size = r.in(0.035f, 0.06f);
        const Vec3 dir(std::cos(a), 0, std::sin(a)), side(-std::sin(a), 0, std::cos(a));
        const Vec3 root(0, 0.11f, 0), tip = dir * out + Vec3(0, 0.13f + high, 0);
        p.mesh.tube({root, mix(root, tip, 0.5f) + Vec3(0, 0.03f, 0), tip}, {0.003f, 0.0025f, 0.002f}, 5, leaf);
        // A leaf of eight strips, folded and bent.
        Vec3 before[3], nb[3];
        for (int s = 0; s <= 8; ++s) {
            // The leaf is widest about a third of the way along. The small addition keeps both
            // ends from shrinking to nothing.
            const float t = s / 8.0f, wide = size * 0.62f * std::sin(pi * std::pow(t, 0.65f)) + 0.0005f;
            // The quadratic term wins soon, so the leaf rises slightly and then hangs: its end is
            // 0.95 of size below its start.
            const Vec3 c = tip + dir * (size * 1.9f * t) + Vec3(0, size * (0.35f * t - 1.3f * t * t), 0);
            const Vec3 now[3] = {c + side * wide + Vec3(0, wide * 0.35f, 0), c,
                                 c - side * wide + Vec3(0, wide * 0.35f, 0)};
            const Vec3 up = unit(Vec3(0, 1, 0) + dir * (0.2f + t));
            const Vec3 nn[3] = {unit(up - side * 0.35f), up, unit(up + side * 0.35f)};
            // The first row has nothing to join and is only stored; each later row is joined to
            // the one before it.
            for (int k = 0; s && k < 2; ++k)
                p.mesh.quad(before[k], now[k], now[k + 1], before[k + 1], nb[k], nn[k], nn[k + 1], nb[k + 1], leaf);
            for (int k = 0; k < 3; ++k) {
                before[k] = now[k];
                nb[k] = nn[k];
            }
        }
    }
    return p;
}

void curtain(Mesh& m, Vec3 top, Vec3 along, float high, float folds, float depth, Material cloth, uint32_t seed) {
    // Fourteen strips to a fold, so four folds make 56 strips of 14 rows.
    const int nu = int(folds * 14), nv = 14;
    // along must be neither zero nor upright, or the cross product gives no direction for the
    // folds.
    const Vec3 n = unit(cross(along, {0, 1, 0}));
    auto at = [&](float a, float b) {
        // The second wave runs 2.2 times to each fold, so neighbouring folds differ. seed shifts
        // the waves, and the last factor lets the folds deepen from 55% at the top to their full
        // depth at the hem.
        const float w = std::sin(a * folds * 2 * pi + 0.5f * std::sin(b * 2 + seed)) +
                        0.4f * std::sin(a * folds * 4.4f * pi + 1.3f + seed);
        return top + along * (a * (1 + 0.05f * std::sin(b * 3 + seed))) - Vec3(0, b * high, 0) +
               n * (depth * w * (0.55f + 0.45f * b));
    };
    auto nn = [&](float a, float b) {
        return unit(cross(at(a + 0.002f, b) - at(a - 0.002f, b), at(a, b + 0.01f) - at(a, b - 0.01f)));
    };
    for (int i = 0; i < nu; ++i)
        for (int j = 0; j < nv; ++j) {
            const float a = i / float(nu), b = (i + 1) / float(nu), c = j / float(nv), d = (j + 1) / float(nv);
            m.quad(at(a, c), at(b, c), at(b, d), at(a, d), nn(a, c), nn(b, c), nn(b, d), nn(a, d), cloth);
        }
}

Picture look_out(void (*recipe)(Scene&), int width, int samples) {
    Scene scene;
    // Set before the recipe runs, so that it can suit its detail to the size of the picture: 1920
    // wide gives 0.5.
    scene.detail = width / 3840.0f;
    recipe(scene);
    std::vector<float> depth;
    return render(scene, width, width * 9 / 16, samples, &depth);
}

// Averages a disc of pixels with equal weights, which turns small lights into round spots. The
// cost grows with the square of radius, and below 1 only the pixel itself is left. Near the border
// it asks p.at for positions outside the picture.
Picture out_of_focus(const Picture& p, float radius) {
    Picture out(p.width, p.height);
    std::vector<std::array<int, 2>> taps;
    const int r = int(radius);
    for (int y = -r; y <= r; ++y)
        for (int x = -r; x <= r; ++x)
            if (x * x + y * y <= radius * radius) taps.push_back({x, y});
    parallel(p.height, [&](int y) {
        for (int x = 0; x < p.width; ++x) {
            Vec3 s;
            for (auto& t : taps) s += p.at(x + t[0], y + t[1]);
            out.at(x, y) = s / float(taps.size());
        }
    });
    return out;
}

// Draws the water once into a picture and returns a function that looks up the view through it.
// Lengths are in heights of the pane, so x runs from 0 to aspect and drops keep their shape. In z,
// 0 to 1 is bare pane with that share of mist wiped off, and 2 to 3 is a drop, from its centre to
// its rim.
std::function<Vec3(float, float)> rainy_pane(const Picture& view, float aspect, uint32_t seed) {
    const int h = 2200, w = int(h * aspect);
    auto water = std::make_shared<Picture>(w, h);  // slope along x and y, and how far the mist is wiped off
    std::vector<float> high(size_t(w) * h, 0);
    Rng r(seed);
    auto drop = [&](float x, float y, float radius, float tall, float wipe) {
        const float px = x * h, py = y * h, q = radius * h;
        // Taken from the position, so each drop gets its own uneven outline without drawing from
        // r.
        const uint32_t id = hash(uint32_t(px * 7), uint32_t(py * 7));
        const int reach = int(q * 1.5f * tall) + 2;
        for (int j = int(py) - reach; j <= int(py) + reach; ++j)
            for (int i = int(px) - reach; i <= int(px) + reach; ++i) {
                if (i < 0 || j < 0 || i >= w || j >= h) continue;
                const float dx = (i + 0.5f - px) / q, dy = (j + 0.5f - py) / (q * tall);
                const float a = std::atan2(dy, dx);
                const float rim = 1 + 0.10f * std::sin(a * 2 + (id & 7)) + 0.06f * std::sin(a * 3 + (id >> 3 & 7)) -
                                  0.10f * dy;  // fuller below
                const float d = std::sqrt(dx * dx + dy * dy) / rim;
                const size_t k = size_t(j) * w + i;
                if (d < 1) {
                    // The drop's height as a dome. Where drops overlap the higher one keeps the
                    // pixel, whatever order they are drawn in.
                    const float up = std::sqrt(1 - d * d) * radius;
                    if (up <= high[k]) continue;
                    high[k] = up;
                    const float bend = d * d * 0.9f + 0.35f * d;
                    // The slope points back towards the centre and grows from 0 there to 1.25 at
                    // the rim, which is what turns the image over. The lower limit avoids dividing
                    // by 0 in the middle.
                    water->pixels[k] = {-dx / std::max(d, 0.01f) * bend, -dy / std::max(d, 0.01f) * bend, 2 + d};
                } else if (d < 1 + wipe && water->pixels[k].z < 1) {
                    // Round the drop the mist is wiped off, fully at the rim and fading to none at
                    // 1 + wipe. Taking the larger value keeps what others have already cleared.
                    water->pixels[k].z = std::max(water->pixels[k].z, 1 - (d - 1) / wipe);
                }
            }
    };
    for (int i = 0; i < 16; ++i) {  // runners and the beads that they leave
        float x = r() * aspect;
        const float from = r.in(-0.3f, 0.5f), to = from + r.in(0.25f, 0.8f), size = r.in(0.008f, 0.0125f);
        // One step is 4.84 rows and each step clears six, so the track has no gaps.
        for (float y = from; y < to; y += 0.0022f) {
            x += 0.0009f * noise(y * 30, float(i), seed) * 2;
            const float wide = size * (0.55f + 0.2f * noise(y * 18, i + 50.0f, seed));
            for (int k = -int(wide * h * 1.3f); k <= int(wide * h * 1.3f); ++k)
                for (int l = 0; l < 6; ++l) {
                    const int a = int(x * h) + k, b = int(y * h) + l;
                    if (a < 0 || b < 0 || a >= w || b >= h) continue;
                    Vec3& p = water->pixels[size_t(b) * w + a];
                    if (p.z < 1) p.z = std::max(p.z, smooth(1.3f, 0.8f, std::fabs(k) / (wide * h)));
                }
            // A bead at about one step in eighteen; a track of 0.5 has some 227 steps and so
            // leaves about 12.
            if (r() < 0.055f) drop(x + r.about(0.3f) * size, y, size * r.in(0.15f, 0.42f), r.in(1, 1.4f), 0.2f);
        }
        drop(x, to, size, 1.45f, 0.25f);
    }
    for (int i = 0; i < 150; ++i) drop(r() * aspect, r(), r.in(0.006f, 0.0125f), r.in(1.0f, 1.3f), 0.35f);
    for (int i = 0; i < 1100; ++i) drop(r() * aspect, r(), r.in(0.0022f, 0.0062f), r.in(1, 1.2f), 0.3f);
    for (int i = 0; i < 9000; ++i) drop(r() * aspect, r(), r.in(0.0007f, 0.0021f), 1, 0.2f);
    // Shared pointers let copies of the returned function use the same pictures, which live as
    // long as one of them does. All three have the size of the view, so one x, y fits them all.
    auto soft = std::make_shared<Picture>(out_of_focus(view, view.width * 0.0100f));
    auto near = std::make_shared<Picture>(out_of_focus(view, view.width * 0.003f));
    auto mist = std::make_shared<Picture>(out_of_focus(*soft, view.width * 0.02f));
    return [=](float u, float v) {
        const Vec3 k = water->smooth_at(u * w, (1 - v) * h);
        const float x = u * soft->width, y = (1 - v) * soft->height;
        const Vec3 behind = soft->smooth_at(x, y);
        const Vec3 fog = mist->smooth_at(x, y) * 0.92f + Vec3(0.012f, 0.014f, 0.018f);
        // 1.5 lies between the values of bare pane and those of drops, so it also parts them where
        // the lookup blends the two.
        if (k.z < 1.5f) return mix(mix(behind, fog, 0.60f), behind, clamp01(k.z));
        // A drop shows the world upside down.
        const Vec3 in = near->smooth_at(std::clamp(x + k.x * 0.24f * soft->width, 4.0f, soft->width - 4.0f),
                                        std::clamp(y + k.y * 0.36f * soft->height, 4.0f, soft->height - 4.0f));
        const float d = k.z - 2;
        // The drop darkens from 1.15 to 0.40 towards its rim, and a small highlight sits where the
        // slope is near (-0.30, -0.42).
        return in * (1.15f - 0.75f * smooth(0.65f, 1.0f, d)) +
               Vec3(0.10f, 0.11f, 0.13f) * smooth(0.25f, 0.0f, std::hypot(k.x + 0.30f, k.y + 0.42f));
    };
}

Room room(Scene& scene, const Picture& view, bool rain) {
    Room o;
    scene.air.haze = 0;
    scene.air.halo = 0.05f;
    scene.sky.stops = {{0, 0.0f}, {1, 0.0f}};
    const float l = o.left, r = o.right, low = o.low, high = o.high, z = o.z;
    if (rain)
        scene.pane = rainy_pane(view, (r - l) / (high - low), 4);
    else
        scene.pane = [p = std::make_shared<Picture>(out_of_focus(view, 1.5f))](float u, float v) {
            return p->smooth_at(u * p->width, (1 - v) * p->height);
        };
    o.wall = scene.look({hex(0x8f7d70), hex(0x87766a), Grain::Plain, 0.6f});
    o.wood = scene.look({hex(0x8a5a3a), hex(0x6c442c), Grain::Planks, 0.11f});
    o.frame = scene.look({hex(0xb9a48d), hex(0xad9880), Grain::Plain, 0.2f});
    const Material linen = scene.look({hex(0xc9b295), hex(0xb89f82), Grain::Plain, 0.05f, 0, 0, 0.35f});
    Mesh& m = scene.still;
    m.quad({l, low, z}, {r, low, z}, {r, high, z}, {l, high, z}, scene.look({0, 0, Grain::Pane}));
    // Four boxes leave the opening for the window free, and their thickness shows as its reveal.
    m.box({-4, -1, z - 0.02f}, {l, 4, z + 0.2f}, o.wall);
    m.box({r, -1, z - 0.02f}, {4, 4, z + 0.2f}, o.wall);
    m.box({l, -1, z - 0.02f}, {r, low, z + 0.2f}, o.wall);
    m.box({l, high, z - 0.02f}, {r, 4, z + 0.2f}, o.wall);
    m.quad({-4, -1, -4}, {4, -1, -4}, {4, 4, -4}, {-4, 4, -4}, o.wall);
    m.quad({-4, 4, -4}, {4, 4, -4}, {4, 4, 2}, {-4, 4, 2}, o.wall);
    m.quad({-4, -1, -4}, {-4, 4, -4}, {-4, 4, 2}, {-4, -1, 2}, o.wall);
    m.quad({4, -1, -4}, {4, 4, -4}, {4, 4, 2}, {4, -1, 2}, o.wall);
    m.quad({-4, -1, -4}, {4, -1, -4}, {4, -1, 2}, {-4, -1, 2}, o.wood);
    for (float x : {l, 0.45f, r}) m.box({x - 0.04f, low, z - 0.07f}, {x + 0.04f, high, z + 0.02f}, o.frame);
    for (float y : {low, high - 0.05f}) m.box({l - 0.3f, y, z - 0.075f}, {r + 0.3f, y + 0.06f, z + 0.02f}, o.frame);
    m.box({l - 0.15f, low - 0.06f, z - 0.62f}, {r + 0.15f, low, z}, o.wood);
    // Both curtains overlap the opening by 0.27 and reach 0.35 past it. Different seeds keep their
    // folds from matching.
    curtain(m, {l - 0.35f, high + 0.25f, z - 0.16f}, {0.62f, 0, 0}, 2.6f, 4, 0.035f, linen, 1);
    curtain(m, {r - 0.27f, high + 0.25f, z - 0.16f}, {0.62f, 0, 0}, 2.6f, 4, 0.035f, linen, 2);
    m.rod({-2.2f, high + 0.26f, z - 0.16f}, {2.2f, high + 0.26f, z - 0.16f}, 0.014f, 0.014f, o.wood);
    scene.lamps.push_back({{0.5f, 2.1f, -0.7f}, Vec3(1, 0.60f, 0.32f) * 2.1f, 0, 0.15f, 0});
    scene.lamps.push_back({{-0.5f, 2.0f, -1.0f}, Vec3(1, 0.62f, 0.36f) * 1.4f, 0, 0.15f, 0});
    light_string(scene, {l - 0.1f, high + 0.12f, z - 0.22f}, {r + 0.1f, high + 0.12f, z - 0.22f}, 0.16f, 26,
                 Vec3(1, 0.6f, 0.28f) * 0.012f, 0.011f);
    return o;
}
