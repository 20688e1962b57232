/*
 * Builds triangle meshes from simple shapes and copies finished meshes into larger ones. The
 * shapes compute corners and normals, pass them through quad or tri, and end up as entries in one
 * growing list with normals packed into a single integer each. Place supplies the scaling,
 * leaning, turning and shifting when one mesh is added to another. Shapes only append, so a mesh
 * can be assembled from many calls in any order.
 */
#include "mesh.h"

Vec3 Place::point(Vec3 p) const {
    return at + direction(p);
}
// The order matters: scale along the mesh's own axes, lean about z, then turn about y. A quarter
// turn takes (1, 0, 0) to (0, 0, -1). The result keeps the scale, so it isn't a unit vector.
Vec3 Place::direction(Vec3 p) const {
    p = p * size;
    const float cl = std::cos(lean), sl = std::sin(lean), c = std::cos(turn), s = std::sin(turn);
    p = {p.x * cl - p.y * sl, p.x * sl + p.y * cl, p.z};
    return {p.x * c + p.z * s, p.y, p.z * c - p.x * s};
}
// Divides by the size instead of multiplying, so normals stay perpendicular to a stretched
// surface: with size (2, 1, 1), (1, 1, 0) becomes (0.5, 1, 0) before it is rotated and normalised.
// No component of size may be zero.
Vec3 Place::normal(Vec3 n) const {
    Place q = *this;
    q.size = Vec3(1 / size.x, 1 / size.y, 1 / size.z);
    return unit(q.direction(n));
}

// Ten bits per axis: -1 becomes 0, 0 becomes 512 and 1 becomes 1023. Without the clamp, a value
// slightly above 1 could spill into the next axis.
uint32_t pack_normal(Vec3 n) {
    auto c = [](float v) { return uint32_t(std::lround((std::clamp(v, -1.0f, 1.0f) + 1) * 511.5f)); };
    return c(n.x) | c(n.y) << 10 | c(n.z) << 20;
}
// The result is only near unit length, as rounding moves each axis by up to about 0.001; a packed
// 0 returns as 0.00098.
Vec3 unpack_normal(uint32_t n) {
    auto c = [&](int s) { return float((n >> s) & 1023) / 511.5f - 1; };
    return {c(0), c(10), c(20)};
}

void Mesh::tri(Vec3 a, Vec3 b, Vec3 c, Vec3 na, Vec3 nb, Vec3 nc, Material m) {
    tris.push_back({{a, b, c}, {pack_normal(na), pack_normal(nb), pack_normal(nc)}, m, 0});
}
void Mesh::tri(Vec3 a, Vec3 b, Vec3 c, Material m) {
    // The normal follows the order of the corners, so swapping two turns it over.
    const Vec3 n = unit(cross(b - a, c - a));
    tri(a, b, c, n, n, n, m);
}
// Splits along the diagonal from a to c. half records which side of it a triangle is on, and is
// set through back(), so it must follow each tri call directly.
void Mesh::quad(Vec3 a, Vec3 b, Vec3 c, Vec3 d, Vec3 na, Vec3 nb, Vec3 nc, Vec3 nd, Material m) {
    tri(a, b, c, na, nb, nc, m);
    tris.back().half = 1;
    tri(a, c, d, na, nc, nd, m);
    tris.back().half = 2;
}
void Mesh::quad(Vec3 a, Vec3 b, Vec3 c, Vec3 d, Material m) {
    // The cross product of the diagonals still works when two neighbouring corners coincide, and
    // gives a bent quad one average normal.
    const Vec3 n = unit(cross(c - a, d - b));
    quad(a, b, c, d, n, n, n, n, m);
}
void Mesh::box(Vec3 l, Vec3 h, Material m) {
    quad({l.x, l.y, l.z}, {h.x, l.y, l.z}, {h.x, h.y, l.z}, {l.x, h.y, l.z}, m);
    quad({h.x, l.y, h.z}, {l.x, l.y, h.z}, {l.x, h.y, h.z}, {h.x, h.y, h.z}, m);
    quad({l.x, l.y, h.z}, {l.x, l.y, l.z}, {l.x, h.y, l.z}, {l.x, h.y, h.z}, m);
    quad({h.x, l.y, l.z}, {h.x, l.y, h.z}, {h.x, h.y, h.z}, {h.x, h.y, l.z}, m);
    quad({l.x, h.y, l.z}, {h.x, h.y, l.z}, {h.x, h.y, h.z}, {l.x, h.y, h.z}, m);
    quad({l.x, l.y, h.z}, {h.x, l.y, h.z}, {h.x, l.y, l.z}, {l.x, l.y, l.z}, m);
}
// Sweeps a ring of points along the path, joins it to the previous ring and closes both ends with
// flat fans. radius needs an entry for every path point.
void Mesh::tube(const std::vector<Vec3>& path, const std::vector<float>& radius, int sides, Material m) {
    std::vector<Vec3> before, before_n;
    Vec3 t0;
    for (size_t i = 0; i < path.size(); ++i) {
        const Vec3 d = unit(path[std::min(i + 1, path.size() - 1)] - path[i ? i - 1 : 0]);
        if (!i) t0 = frame_of(d).t;
        // Carries the last ring's direction on, made perpendicular to the new one. A fresh frame
        // at each point could jump and twist the tube.
        t0 = unit(t0 - d * dot(t0, d));
        const Vec3 b = cross(d, t0);
        std::vector<Vec3> ring, normals;
        // Includes the first point again at the end, so k + 1 needs no wrapping below.
        for (int k = 0; k <= sides; ++k) {
            const float a = 2 * pi * k / sides;
            normals.push_back(t0 * std::cos(a) + b * std::sin(a));
            ring.push_back(path[i] + normals.back() * radius[i]);
        }
        for (int k = 0; k < sides; ++k) {
            if (i)
                quad(before[k], before[k + 1], ring[k + 1], ring[k], before_n[k], before_n[k + 1], normals[k + 1],
                     normals[k], m);
            if (!i || i + 1 == path.size()) tri(path[i], ring[k], ring[k + 1], m);
        }
        before = ring;
        before_n = normals;
    }
}
// Covers a grid of points with quads. There must be at least one row, and every row must be as
// long as the first.
void Mesh::skin(const std::vector<std::vector<Vec3>>& rows, bool round, Material look) {
    const int along = int(rows[0].size()), last = int(rows.size()) - 1;
    auto at = [&](int j, int i) {
        // A round skin wraps, so with 8 columns -1 reads 7 and 8 reads 0; an open one repeats its
        // edge, which makes the edge normals one-sided differences.
        const int column = round ? (i + along) % along : std::clamp(i, 0, along - 1);
        return rows[size_t(std::clamp(j, 0, last))][size_t(column)];
    };
    auto normal = [&](int j, int i) { return unit(cross(at(j + 1, i) - at(j - 1, i), at(j, i + 1) - at(j, i - 1))); };
    for (int j = 0; j < last; ++j)
        for (int i = 0; i < (round ? along : along - 1); ++i)
            quad(at(j, i), at(j, i + 1), at(j + 1, i + 1), at(j + 1, i), normal(j, i), normal(j, i + 1),
                 normal(j + 1, i + 1), normal(j + 1, i), look);
}
// Turns a profile of radius and height pairs about the vertical axis through foot. It adds no
// caps, so an end is closed only where its radius is 0.
void Mesh::lathe(Vec3 foot, const std::vector<std::array<float, 2>>& f, int sides, Material m) {
    for (size_t i = 0; i + 1 < f.size(); ++i) {
        // The profile's direction turned by a right angle: from (2, 0) to (1, 3) it gives (3, 1),
        // outwards and up. This faces outwards for a profile listed from bottom to top.
        auto slope = [&](size_t j) {
            const size_t a = j ? j - 1 : 0, b = std::min(j + 1, f.size() - 1);
            return std::array<float, 2>{f[b][1] - f[a][1], f[a][0] - f[b][0]};
        };
        auto at = [&](size_t j, int k) {
            const float a = 2 * pi * k / sides;
            return foot + Vec3(f[j][0] * std::cos(a), f[j][1], f[j][0] * std::sin(a));
        };
        auto nn = [&](size_t j, int k) {
            const float a = 2 * pi * k / sides;
            const auto s = slope(j);
            return unit(Vec3(s[0] * std::cos(a), s[1], s[0] * std::sin(a)));
        };
        for (int k = 0; k < sides; ++k)
            quad(at(i, k), at(i, k + 1), at(i + 1, k + 1), at(i + 1, k), nn(i, k), nn(i, k + 1), nn(i + 1, k + 1),
                 nn(i + 1, k), m);
    }
}
void Mesh::ball(Vec3 c, Vec3 r, Material m, int rings, float rough, uint32_t seed) {
    const int sides = rings * 2;
    auto at = [&](int i, int k) {
        const float a = pi * i / rings, b = 2 * pi * (k % sides) / sides;
        const Vec3 d(std::sin(a) * std::cos(b), std::cos(a), std::sin(a) * std::sin(b));
        return c + d * r * (1 + rough * noise3(d * 1.7f + Vec3(float(seed % 97)), seed));
    };
    auto n = [&](int i, int k) {
        // At the poles all points of a ring coincide and the cross product would be zero, so the
        // normals are fixed.
        if (i <= 0) return Vec3(0, 1, 0);
        if (i >= rings) return Vec3(0, -1, 0);
        return unit(cross(at(i, k + 1) - at(i, k + sides - 1), at(i + 1, k) - at(i - 1, k))) * -1.0f;
    };
    for (int i = 0; i < rings; ++i)
        for (int k = 0; k < sides; ++k) {
            Vec3 q[4] = {n(i, k), n(i, k + 1), n(i + 1, k + 1), n(i + 1, k)};
            const Vec3 mid = at(i, k) - c;
            // Turns round normals that face the centre, judged from the quad's first corner.
            // Nearly vertical ones are left alone, which spares the fixed pole normals.
            for (Vec3& v : q)
                if (dot(v, mid) < 0 && std::fabs(v.y) < 0.999f) v = -v;
            quad(at(i, k), at(i, k + 1), at(i + 1, k + 1), at(i + 1, k), q[0], q[1], q[2], q[3], m);
        }
}
// Lays a rounded sheet over the rectangle spanned by u and v; it has no underside. thick must be
// above zero.
void Mesh::pillow(Vec3 o, Vec3 u, Vec3 v, Vec3 up, float thick, Material m, float wave, uint32_t seed) {
    // Thin sheets get finer cells, within 6 to 40 per side: thick 0.4 gives cells of 0.28, so a
    // side of length 3 has 10.
    const float cell = std::min(0.35f, thick * 0.7f);
    const int nu = std::clamp(int(length(u) / cell), 6, 40), nv = std::clamp(int(length(v) / cell), 6, 40);
    const float lu = length(u), lv = length(v);
    auto at = [&](int i, int j) {
        const float a = std::clamp(i, 0, nu) / float(nu), b = std::clamp(j, 0, nv) / float(nv);
        const float e = std::min(std::min(a, 1 - a) * lu, std::min(b, 1 - b) * lv) / thick;  // distance from the rim
        // A quarter circle that reaches full height at distance thick from the rim; halfway there
        // it is already 0.87.
        const float h = e >= 1 ? 1 : std::sqrt(std::max(0.0f, 1 - (1 - e) * (1 - e)));
        const Vec3 flat = o + u * a + v * b;
        const float w = 1 + wave * 2 * noise(flat.x * 0.7f + seed, flat.z * 0.7f + flat.y * 0.5f, seed);
        // The rim hangs over a little, as snow does.
        const Vec3 out = (unit(u) * (a - 0.5f) + unit(v) * (b - 0.5f)) * (thick * 0.5f * (1 - h * 0.5f));
        return flat + out + up * (thick * h * w);
    };
    auto n = [&](int i, int j) {
        const Vec3 k = unit(cross(at(i + 1, j) - at(i - 1, j), at(i, j + 1) - at(i, j - 1)));
        // Flips the normal to the side of up, so u and v may come in either order.
        return dot(k, up) < 0 ? -k : k;
    };
    for (int i = 0; i < nu; ++i)
        for (int j = 0; j < nv; ++j)
            quad(at(i, j), at(i + 1, j), at(i + 1, j + 1), at(i, j + 1), n(i, j), n(i + 1, j), n(i + 1, j + 1),
                 n(i, j + 1), m);
}
// Appends transformed copies and leaves other unchanged. It must be a different mesh, because the
// list grows while other's is being read.
void Mesh::add(const Mesh& other, const Place& place) {
    for (Tri t : other.tris) {
        for (int i = 0; i < 3; ++i) {
            t.p[i] = place.point(t.p[i]);
            t.n[i] = pack_normal(place.normal(unpack_normal(t.n[i])));
        }
        tris.push_back(t);
    }
}
void Mesh::add(const Mesh& other, const Place& place, const std::function<Material(Material)>& change) {
    // Remembers the old end of the list so that change reaches only the new triangles.
    const size_t first = tris.size();
    add(other, place);
    for (size_t i = first; i < tris.size(); ++i) tris[i].material = change(tris[i].material);
}
