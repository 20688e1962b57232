/*
 * Holds the boxes, rays and tree nodes, and the walk that carries a ray through the tree. `walk`
 * tests eight child boxes at once, keeps those it meets on a stack and calls `leaf` for the
 * leaves. `far` is shared by reference between the caller, the walk and `leaf`: when a leaf lowers
 * it, waiting entries that start beyond it are thrown away. `Solid` uses this for triangles packed
 * eight to a leaf.
 */
#pragma once
#include <immintrin.h>
#include "mesh.h"

struct Box {
    // Starts inside out, so the first point added becomes both corners.
    Vec3 lo = 1e30f, hi = -1e30f;
    void add(Vec3 p) {
        lo = {std::min(lo.x, p.x), std::min(lo.y, p.y), std::min(lo.z, p.z)};
        hi = {std::max(hi.x, p.x), std::max(hi.y, p.y), std::max(hi.z, p.z)};
    }
    // Takes the corners as plain points, so an empty `b` would stretch the box to 1e30 on all
    // sides; callers must leave those out.
    void add(const Box& b) {
        add(b.lo);
        add(b.hi);
    }
    float area() const {
        const Vec3 d = hi - lo;
        // Half the surface, which is enough for comparing; an empty box gives 0.
        return d.x < 0 ? 0 : d.x * d.y + d.y * d.z + d.z * d.x;
    }
};

struct Ray {
    Vec3 o, d;
    float far = 1e30f;
};
struct Hit {
    float t = 1e30f, u = 0, v = 0;
    int tri = -1, thing = -1;
};

// Eight boxes at a time; children: >= 0 a node, -1 none, below that the leaf -2 - i.
struct alignas(32) Node {
    // Each register holds one coordinate of all eight boxes.
    __m256 lo[3], hi[3];
    int child[8];
};
std::vector<Node> build_tree(const std::vector<Box>& boxes, int leaf_size, std::vector<int>* order,
                             std::vector<std::array<int, 2>>* ranges);

// Calls bool leaf(int index, float& far), the nearest ones first when `sorted`; true ends the walk.
template <bool sorted, typename Leaf>
bool walk(const std::vector<Node>& nodes, Vec3 o, Vec3 d, float& far, Leaf leaf) {
    // Keeps a direction of 0 from dividing by zero by using a tiny value of the same sign.
    auto safe = [](float v) { return 1.0f / (std::fabs(v) < 1e-12f ? (v < 0 ? -1e-12f : 1e-12f) : v); };
    const __m256 ox = _mm256_set1_ps(o.x), oy = _mm256_set1_ps(o.y), oz = _mm256_set1_ps(o.z);
    const __m256 ix = _mm256_set1_ps(safe(d.x)), iy = _mm256_set1_ps(safe(d.y)), iz = _mm256_set1_ps(safe(d.z));
    const bool sx = d.x < 0, sy = d.y < 0, sz = d.z < 0;
    struct Entry {
        int node;
        float t;
    } stack[192];
    int top = 0;
    int now = 0;
    for (;;) {
        if (now >= 0) {
            const Node& n = nodes[now];
            const __m256 *lo = n.lo, *hi = n.hi;
            auto reach = [](__m256 plane, __m256 from, __m256 inverse) {
                return _mm256_mul_ps(_mm256_sub_ps(plane, from), inverse);
            };
            // The sign of the direction tells which plane is met first, so the ray enters at the
            // largest of three distances, or at 0 when it starts inside.
            const __m256 t0 =
                _mm256_max_ps(_mm256_max_ps(reach(sx ? hi[0] : lo[0], ox, ix), reach(sy ? hi[1] : lo[1], oy, iy)),
                              _mm256_max_ps(reach(sz ? hi[2] : lo[2], oz, iz), _mm256_setzero_ps()));
            const __m256 t1 =
                _mm256_min_ps(_mm256_min_ps(reach(sx ? lo[0] : hi[0], ox, ix), reach(sy ? lo[1] : hi[1], oy, iy)),
                              _mm256_min_ps(reach(sz ? lo[2] : hi[2], oz, iz), _mm256_set1_ps(far)));
            // The small factor keeps rounding from losing boxes that are flat or only grazed.
            int mask = _mm256_movemask_ps(_mm256_cmp_ps(t0, _mm256_mul_ps(t1, _mm256_set1_ps(1.000001f)), _CMP_LE_OQ));
            if (mask) {
                alignas(32) float t[8];
                _mm256_store_ps(t, t0);
                const int first = top;
                while (mask) {
                    const int k = __builtin_ctz(mask);
                    mask &= mask - 1;
                    if (n.child[k] == -1) continue;
                    const Entry e{n.child[k], t[k]};
                    int j = top++;
                    // Sorts only what this node pushed, farthest first, so that the nearest is
                    // popped next.
                    if (sorted)
                        for (; j > first && stack[j - 1].t < e.t; --j) stack[j] = stack[j - 1];
                    stack[j] = e;
                }
            }
        } else if (leaf(-2 - now, far)) {
            return true;
        }
        do {
            // The popped box may have become too far away since it was pushed.
            if (!top) return false;
            --top;
        } while (stack[top].t > far);
        now = stack[top].node;
    }
}

struct Solid {
    struct alignas(32) Pack {
        // One corner and the two edges leaving it, in eight lanes each.
        __m256 v[3], a[3], b[3];
        int id[8];
    };
    struct Skin {
        uint32_t n[3];
        uint16_t material, half;
    };
    std::vector<Node> nodes;
    std::vector<Pack> packs;
    std::vector<Skin> skins;
    Box box;
    explicit Solid(Mesh mesh);
    bool hit(Vec3 o, Vec3 d, float& far, Hit* nearest) const;  // without `nearest` any hit will do

private:
    template <bool any>
    bool find(Vec3 o, Vec3 d, float& far, Hit* nearest) const;
};
