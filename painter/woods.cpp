/*
 * Grows meshes for trees and leaf litter. A trunk is a skin over stacked rings with root tubes and
 * perhaps a snowdrift; boughs branch from it by recursion and leave behind a list of twig points,
 * round which the leaves are strewn. Trunk, boughs and stubs agree on where the stem runs because
 * they evaluate the same curve with the same seed. The pines and the leaf patches come as five
 * variants each, from fixed seeds, and are returned as shape numbers of the scene.
 */
#include "woods.h"

#include "plants.h"

namespace {

// The way of a trunk; `t` is a share of its height.
struct Stem {
    // Only a reference, so the tree's description must live as long as the stem.
    const OldTree& tree;
    uint32_t seed;

    Vec3 at(float t) const {
        return {tree.crook * noise(t * 1.9f, 3, seed), tree.height * t, tree.crook * noise(t * 1.9f, 7, seed)};
    }
    // The max keeps the base of the power from going negative. With a radius of 0.34 the top still
    // measures 0.34 x 0.065 + 0.012, about 0.034.
    float radius(float t) const { return tree.radius * std::pow(std::max(0.0f, 1 - 0.96f * t), 0.85f) + 0.012f; }
};

void add_leaf(Mesh& m, Vec3 at, Vec3 along, Vec3 across, Vec3 up, float half, float wide, Vec3 shade, Material look) {
    // Half 0.05 and wide 0.58 put the sides 0.029 from the midrib. The fold lifts the four side
    // points while base and tip stay down, so the leaf isn't flat.
    const Vec3 l = along * half, w = across * (half * wide), fold = up * (half * wide * 0.35f);
    const Vec3 rim[6] = {at - l, at - l * 0.35f + w + fold,        at + l * 0.40f + w * 0.8f + fold,
                         at + l, at + l * 0.40f - w * 0.8f + fold, at - l * 0.35f - w + fold};
    for (int i = 1; i < 5; ++i) m.tri(rim[0], rim[i], rim[i + 1], shade, shade, shade, look);
}

}  // namespace

Mesh trunk(const OldTree& s, uint32_t seed) {
    constexpr int sides = 44;
    Mesh m;
    Rng r(seed + 700);
    const Stem stem{s, seed};
    struct Root {
        float angle, strength;
    };
    std::vector<Root> roots;
    const int count = 5 + int(r() * 2.5f);
    for (int i = 0; i < count; ++i) roots.push_back({2 * pi * (i + r.about(0.32f)) / count, r.in(0.55f, 1.1f)});
    auto buttress = [&](float angle) {
        float most = 0;
        for (const Root& root : roots) {
            // The remainder takes the short way round the circle: angles 0.1 and 6.2 are 0.18
            // apart, not 6.1. Without it a root near angle 0 would be cut off on one side.
            const float off = std::remainder(angle - root.angle, 2 * pi) / 0.36f;
            most = std::max(most, root.strength * std::exp(-off * off));
        }
        return most;
    };
    std::vector<std::vector<Vec3>> rings;
    for (float y = -0.45f; y < s.height;) {
        const float t = std::max(0.0f, y / s.height), foot = std::exp(-(y + 0.1f) / (1.25f * s.radius)),
                    flutes = std::exp(-std::max(0.0f, y) / (7 * s.radius));
        // `t` stops at 0, so below the ground the depth is added by hand; the rings start at -0.45
        // to bury the lower edge.
        const Vec3 middle = stem.at(t) + Vec3(0, std::min(y, 0.0f), 0);
        std::vector<Vec3> ring;
        for (int i = 0; i < sides; ++i) {
            const float a = 2 * pi * i / sides, root = buttress(a + 0.25f * y);
            const Vec3 out(std::cos(a), 0, std::sin(a));
            const float lumps = 0.10f * noise3(out * 1.1f + Vec3(0, y * 0.8f, 0), seed) +
                                0.035f * noise3(out * 3.5f + Vec3(0, y * 2.2f, 0), seed + 1);
            // `foot` goes on growing below the ground, hence the cap: with radius 0.34 it is 2.28
            // at the lowest ring and counts as 2.2.
            ring.push_back(middle + out * (stem.radius(t) * (1 + lumps + 0.16f * flutes * (root - 0.4f) +
                                                             std::min(2.2f, foot) * (0.12f + 0.75f * root))));
        }
        rings.push_back(ring);
        // Rings lie 6 cm apart where the roots flare and spread out to at most 0.4 m above, where
        // the shape changes slowly.
        y += y < 2.5f * s.radius ? 0.06f : std::clamp(0.05f * y, 0.10f, 0.4f);
    }
    m.skin(rings, true, s.bark);
    for (const Root& root : roots) {  // they run on over the ground and sink in
        std::vector<Vec3> path;
        std::vector<float> radius;
        const float far = s.radius * r.in(2.6f, 4.6f) * root.strength;
        for (int i = 0; i <= 12; ++i) {
            const float u = i / 12.0f, a = root.angle + 0.55f * u * noise(u * 3, root.angle * 5, seed);
            // Starts 0.9 radii out and 0.64 radii high, against the flared foot. At u = 1 the
            // height is about 0.22 - 0.9 = -0.68 radii, so the open end is under the ground.
            path.push_back(Vec3(std::cos(a), 0, std::sin(a)) * (s.radius * 0.9f + far * u) +
                           Vec3(0, s.radius * (0.42f * std::exp(-u * 5) + 0.22f) - u * u * s.radius * 0.9f, 0));
            radius.push_back(s.radius * mix(0.30f, 0.07f, std::sqrt(u)));
        }
        m.tube(path, radius, 10, s.bark);
    }
    if (s.snow) {
        std::vector<std::vector<Vec3>> drift;
        // From the rim inward, so that the rings climb as those of the trunk do and the faces turn
        // the same way. The rim lies 0.12 below the ground, which hides its edge.
        for (int j = 14; j >= 0; --j) {
            const float u = float(j) / 14, out = s.radius * 0.7f + (s.radius * 1.5f + 0.75f) * u;
            std::vector<Vec3> ring;
            for (int i = 0; i < sides; ++i) {
                const float a = 2 * pi * i / sides;
                const Vec3 way(std::cos(a), 0, std::sin(a));
                const float high = 0.36f + 0.17f * noise3(way * 1.3f, seed + 2) + 0.05f * noise3(way * 4, seed + 3);
                ring.push_back(way * (out * (1 + 0.15f * noise3(way * 1.7f, seed + 4))) +
                               Vec3(0, high * std::pow(1 - u, 1.7f) * 1.25f - 0.02f - 0.10f * u, 0));
            }
            drift.push_back(ring);
        }
        m.skin(drift, true, s.snow);
    }
    return m;
}

Mesh old_tree(const OldTree& s, uint32_t seed) {
    Mesh m = trunk(s, seed);
    Rng r(seed);
    const Stem stem{s, seed};
    std::vector<std::pair<Vec3, Vec3>> twigs;
    const std::function<void(Vec3, Vec3, float, float, int)> grow = [&](Vec3 at, Vec3 way, float len, float thick,
                                                                        int level) {
        // Indexed by level, which runs from 1 to 3; entry 0 is a filler.
        constexpr int steps_of[] = {0, 9, 7, 4}, sides_of[] = {0, 10, 6, 4};
        const int steps = steps_of[level];
        std::vector<Vec3> path{at};
        std::vector<float> radius{thick * (level == 1 ? 1.5f : 1.15f)};  // a collar
        Vec3 p = at, d = way;
        for (int i = 1; i <= steps; ++i) {
            const float u = i / float(steps), bend = 0.10f + 0.06f * float(level);
            // The upward pull is positive until u = 0.45 and negative after it, so a branch first
            // rises and then droops.
            d = unit(d + Vec3(r.about(bend), r.about(bend) * 0.7f + 0.10f * (0.45f - u), r.about(bend)));
            p += d * (len / float(steps));
            path.push_back(p);
            radius.push_back(std::max(0.005f, thick * mix(1.0f, 0.22f, std::pow(u, 0.8f))));
            if (level > 1) twigs.push_back({p, d});
            // Level 3 ends the recursion, and the first step stays bare. A bough of 9 steps thus
            // bears 8 branches and each of those, with 7 steps, 6 more: 8 x 7 + 48 x 4 = 248 twig
            // points.
            if (level == 3 || i < 2) continue;
            const Vec3 side = unit(cross(d, {0, 1, 0})) * (i & 1 ? 1.0f : -1.0f);
            const float share = len * mix(0.62f, 0.30f, u) * r.in(0.75f, 1.2f);
            grow(p, unit(d * 0.75f + side * r.in(0.55f, 0.95f) + Vec3(0, r.about(0.30f) + 0.08f, 0)), share,
                 radius.back() * 0.62f, level + 1);
        }
        m.tube(path, radius, sides_of[level], s.bark);
    };
    float turn = r() * 6;
    for (int i = 0; i < s.boughs; ++i) {
        const float u = (i + r() * 0.8f) / float(s.boughs), t = mix(s.clear, 0.97f, std::pow(u, 0.9f));
        // About the golden angle, 137.5 degrees, which keeps successive boughs from standing above
        // one another.
        turn += 2.39996f + r.about(0.4f);
        // The sine peaks where its mix is 0.5, at u = 0.3, so the longest boughs sit in the lower
        // part of the crown and the top ones are short.
        const float out = s.reach * s.height * std::pow(std::sin(pi * mix(0.30f, 0.97f, u)), 0.8f) * r.in(0.75f, 1.15f);
        const Vec3 way(std::cos(turn), s.rise * r.in(0.6f, 1.5f) + 1.1f * u * u, std::sin(turn));
        grow(stem.at(t), unit(way), out, stem.radius(t) * r.in(0.36f, 0.52f), 1);
    }
    if (s.leaves <= 0) return m;
    Vec3 middle;
    for (const auto& twig : twigs) middle += twig.first / float(twigs.size());
    // Leaf normals point away from this place. Setting it below the crown's middle turns more of
    // them upward.
    middle = middle - Vec3(0, s.height * 0.15f, 0);
    const bool frost = s.narrow < 0.2f;
    const float each = s.leaves / float(twigs.size());
    for (const auto& [place, way] : twigs) {
        const float puff = s.height * (frost ? 0.006f : 0.021f);
        // The draw is made anew at each test, yet the mean comes out right: for 13.4 leaves the
        // first 13 always pass and a 14th does in 40 % of cases.
        for (int i = 0; i < int(each + r()); ++i) {
            Vec3 off(r.about(1), r.about(1), r.about(1));
            if (dot(off, off) > 1) off = off * 0.6f;
            const Vec3 at = place + off * Vec3(1, 0.62f, 1) * puff - way * (r() * puff * 2);
            const Vec3 shade = unit(unit(at - middle) + off * 0.7f + Vec3(0, 0.4f, 0));
            const Frame3 f = frame_of(unit(Vec3(r.about(1), frost ? r.about(1) : 0.6f + r(), r.about(1))));
            const float a = r() * 2 * pi, half = s.leaf * r.in(0.65f, 1.2f);
            const Vec3 along = frost ? unit(way * 0.9f + f.n) : f.t * std::cos(a) + f.b * std::sin(a);
            // A needle of frost is shifted by half its length to stand with its base on the twig.
            // The tiny z keeps unit() from a zero vector when `along` is parallel to the normal.
            add_leaf(m, frost ? at + along * half : at, along, unit(cross(f.n, along) + Vec3(0, 0, 1e-4f)), f.n, half,
                     s.narrow, shade, s.leaf_look);
        }
    }
    return m;
}

std::vector<int> old_pines(Scene& scene, float height, Material needles, Material bark) {
    const Material snow = scene.snow > 0 ? scene.look({hex(0xe8eef7), hex(0xe8eef7)}) : Material(0);
    std::vector<int> kinds;
    for (uint32_t i = 0; i < 5; ++i) {
        Rng r(i + 300);
        OldTree s;
        s.height = height;
        s.radius = height * r.in(0.010f, 0.0155f);
        s.crook = 0.06f;  // what pine() puts inside is straight
        s.bark = bark;
        s.snow = snow;
        const float clear = r.in(0.34f, 0.46f);
        Mesh m = pine(needles, bark, height, i + 1, 0.70f, 6, clear);
        // The stem below must get this same seed, i + 20, or the stubs would start beside the
        // trunk.
        m.add(trunk(s, i + 20));
        const Stem stem{s, i + 20};
        for (float t = 0.08f; t < clear + 0.05f; t += r.in(0.006f, 0.022f)) {
            // Stubs grow longer towards the crown: the last factor rises from 0.5 at the ground to
            // 1.5 at `clear`.
            const float a = r() * 2 * pi, long_ = height * r.in(0.008f, 0.055f) * (0.5f + t / clear);
            const Vec3 out(std::cos(a), r.in(-0.35f, 0.15f), std::sin(a)), from = stem.at(t);
            m.tube({from, from + out * (long_ * 0.6f), from + out * long_ + Vec3(r.about(0.1f), -0.12f * long_, 0)},
                   {0.035f, 0.022f, 0.006f}, 5, bark);
        }
        kinds.push_back(scene.shape(std::move(m)));
    }
    return kinds;
}

std::vector<int> fallen_leaves(Scene& scene, uint32_t a, uint32_t b, float leaf) {
    const Material look = scene.look({hex(a), hex(b), Grain::Leaf, 0.12f, 0.3f, 0, 0.35f});
    std::vector<int> kinds;
    for (uint32_t i = 0; i < 5; ++i) {
        Mesh m;
        Rng r(i + 500);
        for (int k = 0; k < 60; ++k) {
            // The root spreads the leaves evenly over the disc; without it they would crowd in the
            // middle. Half of them lie beyond 0.42 m.
            const float turn = r() * 2 * pi, out = 0.6f * std::sqrt(r());
            const Vec3 at(out * std::cos(turn), r.in(0.004f, 0.03f), out * std::sin(turn));
            const Frame3 f = frame_of(unit(Vec3(r.about(0.5f), 1, r.about(0.5f))));
            const float way = r() * 2 * pi;
            const Vec3 along = f.t * std::cos(way) + f.b * std::sin(way);
            add_leaf(m, at, along, cross(f.n, along), f.n, leaf * r.in(0.7f, 1.2f), 0.62f, f.n, look);
        }
        kinds.push_back(scene.shape(std::move(m)));
    }
    return kinds;
}
