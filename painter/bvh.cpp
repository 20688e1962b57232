/*
 * Builds a tree of boxes over triangles and finds where rays meet them, eight at a time. `Builder`
 * first splits the boxes into a tree with two children per node, then `build_tree` folds that into
 * nodes with eight and lists the leaves as ranges of a reordered index list. `Solid` turns each
 * range into one `Pack` with the same index, which is why its leaf size must not exceed the eight
 * lanes. `Solid::find` hands `walk` a function that tests one pack and shortens the ray at each
 * nearer hit.
 */
#include "bvh.h"
#include <future>

namespace {
// Works by permuting `order`: each `Half` stands for the entries from `first` to `first + count`,
// and its children share that range between them.
struct Builder {
    const std::vector<Box>& boxes;
    std::vector<Vec3> centres;
    std::vector<int> order;
    int leaf_size;
    struct Half {
        Box box;
        int left = -1, right = -1, first = 0, count = 0;
    };

    // `nodes` may move in memory whenever it grows, so children are linked by index and
    // `nodes[me]` is looked up again after the recursion instead of being held as a reference.
    void build(std::vector<Half>& nodes, int me, int first, int count, int depth) {
        Box box, middle;
        for (int i = first; i < first + count; ++i) {
            box.add(boxes[order[i]]);
            // The bins are laid over the centres, not the boxes, so their bounds are kept apart.
            middle.add(centres[order[i]]);
        }
        nodes[me].box = box;
        nodes[me].first = first;
        nodes[me].count = count;
        if (count <= leaf_size) return;
        // Counts full or partly filled leaves, since testing three triangles costs as much as
        // eight: with a leaf size of 8, 9 entries count as 2.
        auto effort = [&](int n) { return float((n + leaf_size - 1) / leaf_size); };
        constexpr int bins = 12;
        float best = 1e30f;
        int axis = -1, cut = 0;
        const float lo[3] = {middle.lo.x, middle.lo.y, middle.lo.z}, hi[3] = {middle.hi.x, middle.hi.y, middle.hi.z};
        auto value = [](Vec3 p, int a) { return a == 0 ? p.x : a == 1 ? p.y : p.z; };
        for (int a = 0; a < 3; ++a) {
            // When the centres hardly differ along an axis there is nothing to split, and the
            // scale below would divide by almost zero.
            if (hi[a] - lo[a] < 1e-7f * (1 + std::fabs(hi[a]))) continue;
            Box b[bins];
            int n[bins] = {};
            const float k = bins / (hi[a] - lo[a]);
            for (int i = first; i < first + count; ++i) {
                // The outermost centre lands on 12 exactly and is pulled back into bin 11.
                const int j = std::min(bins - 1, int((value(centres[order[i]], a) - lo[a]) * k));
                b[j].add(boxes[order[i]]);
                ++n[j];
            }
            // right[j] is the cost of bins j to 11 put together. The second sweep adds the cost of
            // bins 0 to j and so prices every cut without going over the boxes again.
            float right[bins];
            Box sum;
            int c = 0;
            for (int j = bins - 1; j > 0; --j) {
                // An empty box must not be added: its corners at 1e30 and -1e30 would be taken as
                // points and blow the sum up.
                if (n[j]) sum.add(b[j]);
                c += n[j];
                right[j] = sum.area() * effort(c);
            }
            sum = {};
            c = 0;
            for (int j = 0; j + 1 < bins; ++j) {
                if (n[j]) sum.add(b[j]);
                c += n[j];
                const float cost = sum.area() * effort(c) + right[j + 1];
                // Both sides need at least one entry, or the recursion would not get smaller.
                if (c && c < count && cost < best) {
                    best = cost;
                    axis = a;
                    cut = j;
                }
            }
        }
        int mid;
        if (axis < 0) {
            // No useful cut, for instance when all centres coincide: halve by count, which still
            // ends in leaves.
            mid = first + count / 2;
        } else {
            const float k = bins / (hi[axis] - lo[axis]);
            mid =
                int(std::partition(order.begin() + first, order.begin() + first + count,
                                   [&](int i) {
                                       // Has to be the same formula as in the binning above, or
                                       // the two sides would not match the cost that was chosen.
                                       return std::min(bins - 1, int((value(centres[i], axis) - lo[axis]) * k)) <= cut;
                                   }) -
                    order.begin());
            if (mid == first || mid == first + count) mid = first + count / 2;
        }
        // The two top levels hand their right part to another thread, so up to four run at once.
        // That part grows a vector of its own, because `nodes` must not be extended by two
        // threads; `order` can be shared since the ranges do not overlap.
        if (depth < 2 && count > 50000) {
            std::vector<Half> other(1);
            auto job = std::async(std::launch::async, [&] { build(other, 0, mid, first + count - mid, depth + 1); });
            const int left = int(nodes.size());
            nodes.emplace_back();
            build(nodes, left, first, mid - first, depth + 1);
            job.get();
            // Indexes in `other` count from its own start. With a base of 100 its child 1 becomes
            // 101, its root becomes node 100, and leaves keep their -1.
            const int base = int(nodes.size());
            for (Half n : other) {
                if (n.left >= 0) {
                    n.left += base;
                    n.right += base;
                }
                nodes.push_back(n);
            }
            nodes[me].left = left;
            nodes[me].right = base;
            return;
        }
        const int left = int(nodes.size());
        nodes.emplace_back();
        build(nodes, left, first, mid - first, depth + 1);
        const int right = int(nodes.size());
        nodes.emplace_back();
        build(nodes, right, mid, first + count - mid, depth + 1);
        nodes[me].left = left;
        nodes[me].right = right;
    }
};
}  // namespace

// Both output pointers are needed. Afterwards leaf i covers the entries of `order` given by
// ranges[i] as start and count; an empty list of boxes still gives a root with one leaf of no
// entries.
std::vector<Node> build_tree(const std::vector<Box>& boxes, int leaf_size, std::vector<int>* order,
                             std::vector<std::array<int, 2>>* ranges) {
    Builder b{boxes, {}, {}, leaf_size};
    b.centres.resize(boxes.size());
    b.order.resize(boxes.size());
    for (size_t i = 0; i < boxes.size(); ++i) {
        b.centres[i] = (boxes[i].lo + boxes[i].hi) * 0.5f;
        b.order[i] = int(i);
    }
    std::vector<Builder::Half> two(1);
    two.reserve(boxes.size());
    b.build(two, 0, 0, int(boxes.size()), 0);
    std::vector<Node> nodes;
    struct Job {
        int from, to;
    };
    std::vector<Job> jobs{{0, 0}};
    nodes.emplace_back();
    while (!jobs.empty()) {
        const Job j = jobs.back();
        jobs.pop_back();
        int kids[8] = {j.from};
        int n = 1;
        // Gathers up to eight children by replacing the largest box that can still be opened with
        // its two halves, until eight are found or only leaves remain.
        while (n < 8) {
            int open = -1;
            float area = -1;
            for (int i = 0; i < n; ++i)
                if (two[kids[i]].left >= 0 && two[kids[i]].box.area() > area) {
                    open = i;
                    area = two[kids[i]].box.area();
                }
            if (open < 0) break;
            const auto& k = two[kids[open]];
            kids[n++] = k.right;
            kids[open] = k.left;
        }
        alignas(32) float v[6][8];
        int child[8];
        for (int i = 0; i < 8; ++i) {
            if (i >= n) {
                // An unused slot gets an inside-out box, which no ray enters.
                for (int a = 0; a < 6; ++a) v[a][i] = a < 3 ? 1e30f : -1e30f;
                child[i] = -1;
                continue;
            }
            const auto& k = two[kids[i]];
            v[0][i] = k.box.lo.x;
            v[1][i] = k.box.lo.y;
            v[2][i] = k.box.lo.z;
            v[3][i] = k.box.hi.x;
            v[4][i] = k.box.hi.y;
            v[5][i] = k.box.hi.z;
            if (k.left < 0) {
                // The first leaf becomes -2, the second -3; `walk` turns this back into an index.
                child[i] = -2 - int(ranges->size());
                ranges->push_back({k.first, k.count});
            } else {
                child[i] = int(nodes.size());
                nodes.emplace_back();
                jobs.push_back({kids[i], child[i]});
            }
        }
        // Taken only now, because the `emplace_back` above may have moved all nodes.
        Node& out = nodes[j.to];
        for (int a = 0; a < 3; ++a) {
            out.lo[a] = _mm256_load_ps(v[a]);
            out.hi[a] = _mm256_load_ps(v[a + 3]);
        }
        std::copy(child, child + 8, out.child);
    }
    *order = std::move(b.order);
    return nodes;
}

Solid::Solid(Mesh mesh) {
    std::vector<Box> boxes(mesh.tris.size());
    for (size_t i = 0; i < boxes.size(); ++i) {
        for (Vec3 p : mesh.tris[i].p) boxes[i].add(p);
        box.add(boxes[i]);
    }
    std::vector<int> order;
    std::vector<std::array<int, 2>> ranges;
    nodes = build_tree(boxes, 8, &order, &ranges);
    packs.resize(ranges.size());
    for (size_t r = 0; r < ranges.size(); ++r) {
        // f[k][i] is value k of triangle i, so that each row loads as one register.
        alignas(32) float f[9][8] = {};
        Pack& p = packs[r];
        for (int i = 0; i < 8; ++i) {
            // Lanes without a triangle keep -1, and `find` passes over them.
            p.id[i] = -1;
            if (i >= ranges[r][1]) continue;
            p.id[i] = order[ranges[r][0] + i];
            const Tri& t = mesh.tris[p.id[i]];
            const Vec3 a = t.p[1] - t.p[0], b = t.p[2] - t.p[0];
            const float v[9] = {t.p[0].x, t.p[0].y, t.p[0].z, a.x, a.y, a.z, b.x, b.y, b.z};
            for (int k = 0; k < 9; ++k) f[k][i] = v[k];
        }
        for (int k = 0; k < 3; ++k) {
            p.v[k] = _mm256_load_ps(f[k]);
            p.a[k] = _mm256_load_ps(f[k + 3]);
            p.b[k] = _mm256_load_ps(f[k + 6]);
        }
    }
    // Skins stay in the order of the mesh, so `Hit::tri` is an index into them.
    skins.reserve(mesh.tris.size());
    for (const Tri& t : mesh.tris) skins.push_back({{t.n[0], t.n[1], t.n[2]}, t.material, t.half});
}

// The Möller-Trumbore test on eight triangles at once. With `any` the first hit ends the walk, so
// sorting the children would be wasted and `far` stays as it was.
template <bool any>
bool Solid::find(Vec3 o, Vec3 d, float& far, Hit* nearest) const {
    const __m256 ox = _mm256_set1_ps(o.x), oy = _mm256_set1_ps(o.y), oz = _mm256_set1_ps(o.z);
    const __m256 dx = _mm256_set1_ps(d.x), dy = _mm256_set1_ps(d.y), dz = _mm256_set1_ps(d.z);
    bool found = false;
    auto mul = [](__m256 a, __m256 b) { return _mm256_mul_ps(a, b); };
    auto sub = [](__m256 a, __m256 b) { return _mm256_sub_ps(a, b); };
    auto add = [](__m256 a, __m256 b) { return _mm256_add_ps(a, b); };
    walk<!any>(nodes, o, d, far, [&](int leaf, float& reach) {
        const Pack& p = packs[leaf];
        const __m256 px = sub(mul(dy, p.b[2]), mul(dz, p.b[1])), py = sub(mul(dz, p.b[0]), mul(dx, p.b[2])),
                     pz = sub(mul(dx, p.b[1]), mul(dy, p.b[0]));
        const __m256 det = add(mul(p.a[0], px), add(mul(p.a[1], py), mul(p.a[2], pz)));
        // A ray parallel to a triangle divides by zero. The infinities and NaNs that follow fail
        // the ordered comparisons below, so no special case is needed; the sign of `det` is not
        // tested, so both faces count.
        const __m256 inv = _mm256_div_ps(_mm256_set1_ps(1), det);
        const __m256 tx = sub(ox, p.v[0]), ty = sub(oy, p.v[1]), tz = sub(oz, p.v[2]);
        const __m256 u = mul(add(mul(tx, px), add(mul(ty, py), mul(tz, pz))), inv);
        const __m256 qx = sub(mul(ty, p.a[2]), mul(tz, p.a[1])), qy = sub(mul(tz, p.a[0]), mul(tx, p.a[2])),
                     qz = sub(mul(tx, p.a[1]), mul(ty, p.a[0]));
        const __m256 v = mul(add(mul(dx, qx), add(mul(dy, qy), mul(dz, qz))), inv);
        const __m256 t = mul(add(mul(p.b[0], qx), add(mul(p.b[1], qy), mul(p.b[2], qz))), inv);
        const __m256 zero = _mm256_setzero_ps();
        __m256 ok = _mm256_and_ps(_mm256_cmp_ps(u, zero, _CMP_GE_OQ), _mm256_cmp_ps(v, zero, _CMP_GE_OQ));
        ok = _mm256_and_ps(ok, _mm256_cmp_ps(add(u, v), _mm256_set1_ps(1), _CMP_LE_OQ));
        ok = _mm256_and_ps(
            ok, _mm256_and_ps(_mm256_cmp_ps(t, zero, _CMP_GT_OQ), _mm256_cmp_ps(t, _mm256_set1_ps(reach), _CMP_LT_OQ)));
        int mask = _mm256_movemask_ps(ok);
        if (!mask) return false;
        alignas(32) float ft[8], fu[8], fv[8];
        _mm256_store_ps(ft, t);
        _mm256_store_ps(fu, u);
        _mm256_store_ps(fv, v);
        while (mask) {
            const int k = __builtin_ctz(mask);
            mask &= mask - 1;
            // `reach` may have shrunk since the mask was made, so each lane is compared once more.
            if (p.id[k] < 0 || ft[k] >= reach) continue;
            found = true;
            if (any) return true;
            // This refers to the caller's `far`, so it also makes `walk` drop boxes behind the
            // hit.
            reach = ft[k];
            nearest->t = ft[k];
            nearest->u = fu[k];
            nearest->v = fv[k];
            nearest->tri = p.id[k];
        }
        return false;
    });
    return found;
}

// On a miss `nearest` is left untouched, and `thing` is never set here.
bool Solid::hit(Vec3 o, Vec3 d, float& far, Hit* nearest) const {
    return nearest ? find<false>(o, d, far, nearest) : find<true>(o, d, far, nullptr);
}
