/*
 * Grows plants and rocks as meshes from seeded random numbers and spreads them over the ground.
 * pine and tree build one mesh around an origin at the foot of the trunk. The functions that
 * return a list first register their looks, then several variants of a mesh, and hand back the
 * shape numbers. Those lists go to scatter or plant, which put copies into the scene. The same
 * seed gives the same result, but only while the order of random draws stays as it is: one more
 * draw changes everything drawn after it.
 */
#include "plants.h"

// foot is the share of the height left bare below the branches; above 0.2 the trunk is also
// thinner for its height and gets more sides. full scales the width of the crown. The trunk starts
// 0.3 below zero so that it still meets the ground on a slope.
Mesh pine(Material needles, Material bark, float height, uint32_t seed, float full, float fine, float foot) {
    Mesh m;
    Rng r(seed);
    m.rod({0, -0.3f, 0}, {0, height * 0.985f, 0}, height * (foot > 0.2f ? 0.0095f : 0.016f), 0.01f, bark,
          foot > 0.2f ? 12 : 7);
    const int tiers = 18 + int(height * 1.25f);
    const float widest = height * 0.20f * full;
    for (int t = 0; t < tiers; ++t) {
        // f stays above 0 and below 1, so the base of the power in reach is positive. The exponent
        // 0.80 sets the tiers closer together towards the top: f = 0.5 is already 0.57 of the way
        // up the crown.
        const float f = (t + 0.4f) / tiers;
        const float y = height * (foot + (0.985f - foot) * std::pow(f, 0.80f));
        const float reach = widest * std::pow(1 - std::pow(f, 0.80f), 0.86f) * r.in(0.86f, 1.12f) + height * 0.014f;
        // Before the random extra the count falls from 10 at the bottom to 6 at the top.
        const int count = 6 + int(5 * (1 - f)) + int(r() * 2);
        const float start = r() * 2 * pi;
        for (int b = 0; b < count; ++b) {
            const float a = start + 2 * pi * (b + r.about(0.3f)) / count;
            // drop changes sign where f * f * f passes 0.68 / 1.43, at f of about 0.78: branches
            // below that hang, those above rise.
            const float len = reach * r.in(0.66f, 1.18f), drop = mix(0.68f, -0.75f, f * f * f) * r.in(0.75f, 1.25f);
            const Vec3 out(std::cos(a), 0, std::sin(a)), side(-std::sin(a), 0, std::cos(a));
            const float root_y = y + r.about(0.45f) * height / tiers;  // no rungs
            auto spine = [&](float u) {
                return out * (len * u) +
                       Vec3(0, root_y + len * (-drop * std::pow(u, 1.3f) + 0.16f * drop * u * u * u * u), 0);
            };
            // Sprays to both sides of the branch, folded like a little roof.
            const int twigs = int((4 + len * 2.2f) * fine);
            // The loop divides by twigs, so fine must be at least 0.25 to keep it at 1 or more. It
            // makes twigs + 1 sprays on each side: len = 2 with fine = 1 gives twigs = 8, so 9
            // pairs and 72 triangles for one branch.
            for (int s = 0; s <= twigs; ++s) {
                const float u = 0.12f + 0.88f * s / twigs;
                const Vec3 root = spine(u), on = unit(spine(u + 0.02f) - spine(u - 0.02f));
                for (float q : {-1.0f, 1.0f}) {
                    const float open = s == twigs ? 0.12f : 0.85f;
                    const Vec3 way = unit(on * (1 - open * 0.45f) + side * (q * open) + Vec3(0, -0.25f, 0));
                    // Sprays are longest at u = 0.4, where the sine peaks, and the last one is
                    // short to close the tip. A larger fine makes more sprays but smaller ones: at
                    // 4 there are about four times as many, nearly half as long and a quarter as
                    // wide.
                    const float l = len *
                                        (s == twigs ? 0.16f
                                                    : 0.46f * std::sin(pi * std::min(1.0f, 0.22f + 0.70f * u)) *
                                                          r.in(0.75f, 1.2f)) /
                                        std::sqrt(fine) +
                                    0.05f;
                    const Vec3 flat = unit(cross(way, Vec3(0, 1, 0)));
                    const Vec3 tip = root + way * l + Vec3(0, -l * 0.18f, 0),
                               mid = root + way * (l * 0.42f) + Vec3(0, 0.03f * l, 0);
                    const float wide = l * 0.24f / std::sqrt(fine);
                    const Vec3 lo(0, -wide * 0.75f, 0);
                    const Vec3 left = mid + flat * wide + lo, right = mid - flat * wide + lo;
                    // The normals follow the tree and not the flat triangles: up leans outwards,
                    // and the two lower edges tilt apart so that the fold shows in the shading.
                    const Vec3 up = unit(Vec3(0, 1, 0) + out * 0.35f), nl = unit(up + flat * 0.75f),
                               nr = unit(up - flat * 0.75f);
                    m.tri(root, mid, left, up, up, nl, needles);
                    m.tri(mid, tip, left, up, up, nl, needles);
                    m.tri(root, right, mid, up, nr, up, needles);
                    m.tri(mid, right, tip, up, nr, up, needles);
                }
            }
        }
    }
    return m;
}

Mesh tree(const Tree& s, uint32_t seed) {
    Mesh m;
    Rng r(seed);
    std::vector<std::pair<Vec3, Vec3>> twigs;  // where leaves grow, and the way out of the crown
    // Draws one branch and calls itself for the branches on it. Level 0 is the trunk. Forks come
    // from the tips of levels 0 to 2 and side shoots from levels 1 to 3, so level 4 is the last.
    // It is a std::function because a lambda held by auto could not name itself.
    const std::function<void(Vec3, Vec3, float, float, int)> grow = [&](Vec3 at, Vec3 way, float len, float thick,
                                                                        int level) {
        std::vector<Vec3> path{at};
        std::vector<float> radius{thick};
        const int steps = level < 2 ? 9 : 6;
        Vec3 p = at, d = way;
        for (int i = 1; i <= steps; ++i) {
            const float bend = 0.13f + 0.04f * level;
            d = unit(d + Vec3(r.about(bend), r.about(bend) * 0.6f + (level > 1 ? -s.droop : 0.05f), r.about(bend)));
            p = p + d * (len / steps);
            path.push_back(p);
            // The branch thins to 0.62 of its starting radius, and the forks start at 0.58, just
            // thin enough to come out of its end.
            radius.push_back(thick * mix(1.0f, 0.62f, i / float(steps)));
            if (level >= 2) twigs.push_back({p, d});
            // Side shoots.
            if (level > 0 && level < 4 && i > 1 && (i & 1) && i < steps + (level < 3)) {
                // Reached at i = 3, 5, 7 and 9 on level 1, and at 3 and 5 on levels 2 and 3. The
                // cross product with a random vector gives a random direction square to the
                // branch.
                const Vec3 side = unit(cross(d, unit(Vec3(r.about(1), r.about(1), r.about(1)))));
                grow(p, unit(d * 0.55f + side * 0.85f + Vec3(0, 0.12f, 0)), len * r.in(0.42f, 0.62f), thick * 0.42f,
                     level + 1);
            }
        }
        m.tube(path, radius, level < 2 ? 9 : level < 3 ? 6 : 4, s.bark);
        if (level < 3) {
            // p and d now hold the tip and its direction, where the forks start.
            const int forks = level == 0 ? s.boughs : 2;
            const float start = r() * 6;
            for (int i = 0; i < forks; ++i) {
                const float a = start + 2 * pi * i / forks + r.about(0.4f);
                const Frame3 f = frame_of(d);
                const float open = level == 0 ? s.spread : 0.55f;
                grow(p,
                     unit(d * (1 - open * 0.4f) + (f.t * std::cos(a) + f.b * std::sin(a)) * open +
                          s.lean * (level == 0 ? 0.5f : 0.12f)),
                     len * r.in(0.72f, 0.95f) * (level == 0 ? 1.05f : 0.8f), thick * 0.58f, level + 1);
            }
        }
    };
    grow({0, -0.2f, 0}, unit(Vec3(0, 1, 0) + s.lean * 0.35f), s.height * 0.27f, s.height * s.trunk, 0);
    // The mean of the leaf points, lowered by 0.18 of the height, so that normals pointing away
    // from it lean upwards. With boughs = 0 there are no twigs, and the max keeps the division
    // valid.
    Vec3 middle;
    for (auto& t : twigs) middle += t.first;
    middle = middle / float(std::max<size_t>(1, twigs.size())) - Vec3(0, s.height * 0.18f, 0);
    // leaves is a total for the tree, rounded down per twig but never below 1. Each bough yields
    // 468 twigs, so 5 boughs make 2340, and 9000 leaves become 3 each, 7020 in all.
    const int each = std::max(1, int(s.leaves / std::max<size_t>(1, twigs.size())));
    for (auto& t : twigs) {
        const float puff = s.height * 0.045f * r.in(0.7f, 1.3f);
        for (int i = 0; i < each; ++i) {
            Vec3 off(r.about(1), r.about(1), r.about(1));
            // Pulls the corners of the cube in, so the puff looks round: an offset of length 1.5
            // becomes 0.9. Unlike drawing again, this uses the same number of draws for each leaf.
            if (dot(off, off) > 1) off = off * 0.6f;
            const Vec3 p = t.first + off * puff + Vec3(0, -s.hang * r() * r() * s.height * 0.2f, 0);
            const Vec3 n = unit(unit(p - middle) + off * 0.8f + Vec3(0, 0.35f, 0));  // soft shading, as of a cloud
            // The leaf itself faces a partly random way, while its corners are shaded with n.
            const Frame3 f = frame_of(unit(Vec3(r.about(1), r.about(1), r.about(1)) + n * 0.8f));
            const float size = s.leaf * r.in(0.7f, 1.25f), turn = r() * 6;
            if (s.blossom) {
                Vec3 c[6];
                for (int k = 0; k < 5; ++k) {
                    for (int q = 0; q < 3; ++q) {  // a petal with a round end
                        const float a = turn + k * 1.2566f + (q - 1) * 0.52f;
                        c[q] = p + (f.t * std::cos(a) + f.b * std::sin(a)) * (size * (q == 1 ? 1.08f : 0.80f)) +
                               f.n * (size * 0.25f);
                    }
                    m.tri(p, c[0], c[1], n, n, n, s.leaf_look);
                    m.tri(p, c[1], c[2], n, n, n, s.leaf_look);
                }
            } else {
                // Both side corners are lifted along f.n, which folds the leaf along its length.
                const Vec3 l = f.t * std::cos(turn) + f.b * std::sin(turn), w = cross(f.n, l);
                m.quad(p - l * size, p + w * (size * 0.55f) + f.n * (size * 0.2f), p + l * size,
                       p - w * (size * 0.55f) + f.n * (size * 0.2f), n, n, n, n, s.leaf_look);
            }
        }
    }
    return m;
}

// Makes count attempts, not count plants: when choose returns false the place is dropped and not
// tried again. choose gets a place with its turn already drawn and fills in the rest. kinds must
// not be empty once a place is accepted.
void scatter(Scene& scene, const std::vector<int>& kinds, int count, uint32_t seed,
             const std::function<bool(Rng&, Place&)>& choose) {
    Rng r(seed);
    for (int i = 0; i < count; ++i) {
        Place p;
        p.turn = r() * 2 * pi;
        // The remainder keeps the index inside the list even if the product rounds up to its size.
        if (choose(r, p)) scene.put(kinds[int(r() * kinds.size()) % kinds.size()], p, r.about(0.25f));
    }
}

void plant(Scene& scene, const std::vector<int>& kinds, const Grove& g,
           const std::function<bool(float x, float z)>& free) {
    std::vector<Vec3> taken;
    scatter(scene, kinds, g.count, g.seed, [&](Rng& r, Place& p) {
        // The product of two draws crowds plants towards the near edge: near = 10, far = 90 and
        // two draws of 0.5 give z = 32.5. far is thus a depth added to near. The spread in x grows
        // with z, like a field of view.
        const float z = g.near + g.far * r() * r(), x = r.about(g.wide) * z + r.about(g.edge);
        p.at = {x, scene.ground(x, z) - g.sink, z};
        p.size = r.in(g.smallest, g.largest);
        // Distance is measured on the ground, without height, against each plant accepted so far,
        // so the cost grows with the square of the count. With apart = 0 the list stays empty and
        // nothing is crowded.
        const bool crowded = std::any_of(taken.begin(), taken.end(),
                                         [&](Vec3 other) { return std::hypot(x - other.x, z - other.z) < g.apart; });
        if (crowded || !free(x, z)) return false;
        if (g.apart > 0) taken.push_back(p.at);
        return true;
    });
}

namespace {
// Two narrowing quads and a pointed tip along a bent line. The way it leans and the way it is wide
// are drawn separately, so blades show both face and edge.
void blade(Mesh& m, Vec3 root, float tall, float wide, Rng& r, Material look) {
    const float a = r() * 2 * pi, b = r() * 2 * pi;
    const Vec3 lean = Vec3(std::cos(a), 0, std::sin(a)) * (tall * r.in(0.12f, 0.60f)),
               side = Vec3(std::cos(b), 0, std::sin(b)) * wide, up(0, 1, 0);
    const Vec3 p[4] = {root, root + up * (tall * 0.45f) + lean * 0.15f, root + up * (tall * 0.82f) + lean * 0.5f,
                       root + up * tall * 0.97f + lean};
    const Vec3 n = unit(up + lean / tall);
    for (int i = 0; i < 2; ++i)
        m.quad(p[i] - side, p[i] + side, p[i + 1] + side * (0.9f - 0.3f * i), p[i + 1] - side * (0.9f - 0.3f * i), n, n,
               n, n, look);
    m.tri(p[2] - side * 0.6f, p[2] + side * 0.6f, p[3], n, n, n, look);
}
Vec3 in_tuft(Rng& r, float reach) {
    // The square root spreads roots evenly over the disc; a plain r() would bunch them in the
    // middle. They start a little below zero so that no gap shows at the ground.
    const float a = r() * 2 * pi, out = reach * std::sqrt(r());
    return {out * std::cos(a), -0.05f * reach, out * std::sin(a)};
}
}  // namespace

std::vector<int> grass(Scene& scene, uint32_t a, uint32_t b, float height, int blades) {
    const Material look = scene.look({hex(a), hex(b), Grain::Leaf, 0.8f, 0.3f, 0, 0.4f});
    std::vector<int> kinds;
    for (uint32_t i = 0; i < 4; ++i) {
        Mesh m;
        // Fixed seeds give the same four tufts on each call with equal sizes.
        Rng r(i + 60);
        for (int k = 0; k < blades; ++k)
            blade(m, in_tuft(r, height * 1.1f), height * r.in(0.45f, 1.1f), height * 0.011f + 0.0025f, r, look);
        kinds.push_back(scene.shape(m));
    }
    return kinds;
}

std::vector<int> flowers(Scene& scene, uint32_t head, float height, int heads) {
    const Material stem = scene.look({hex(0x5c7a3c), hex(0x47632f), Grain::Leaf, 0.8f, 0, 0, 0.4f}),
                   petals = scene.look({hex(head), hex(head) * 0.82f, Grain::Leaf, 0.3f, 0, 0, 0.35f}),
                   eye = scene.look({hex(0xf2c860), hex(0xd0a040)});
    std::vector<int> kinds;
    for (uint32_t i = 0; i < 3; ++i) {
        Mesh m;
        Rng r(i + 80);
        for (int k = 0; k < heads; ++k) {
            const Vec3 root = in_tuft(r, height * 1.2f),
                       top = root + Vec3(r.about(0.1f), r.in(0.75f, 1.1f), r.about(0.1f)) * height;
            blade(m, root, height * 0.5f, height * 0.012f, r, stem);
            m.rod(root, top, height * 0.006f, height * 0.005f, stem, 4);
            // The -0.3 tips the heads towards -z, which is towards a camera with turn 0.
            const Vec3 n = unit(Vec3(r.about(0.6f), 1, r.about(0.6f) - 0.3f));
            const Frame3 f = frame_of(n);
            const float size = height * r.in(0.06f, 0.09f);
            for (int q = 0; q < 7; ++q) {
                // Seven petals, 0.8976 or a seventh of a turn apart. Each reaches 0.42 to both
                // sides, less than half that step, so a thin gap stays between neighbours.
                const float a = q * 0.8976f, b = a + 0.42f, c = a - 0.42f;
                auto rim = [&](float t, float s) {
                    return top + (f.t * std::cos(t) + f.b * std::sin(t)) * (size * s) + n * (size * 0.15f);
                };
                m.quad(top, rim(c, 0.75f), rim(a, 1.05f), rim(b, 0.75f), n, n, n, n, petals);
            }
            m.ball(top + n * (size * 0.1f), size * 0.28f, eye, 4);
        }
        kinds.push_back(scene.shape(m));
    }
    return kinds;
}

std::vector<int> rocks(Scene& scene, uint32_t a, uint32_t b, float size) {
    const Material stone = scene.look({hex(a), hex(b), Grain::Plain, size * 0.5f, 0.9f});
    std::vector<int> kinds;
    for (uint32_t i = 0; i < 5; ++i) {
        Mesh m;
        // The ball is centred on the origin, so about half of the rock lies below the place where
        // it is put.
        m.ball(0, {size, size * 0.62f, size * 0.85f}, stone, 18, 0.42f, i * 13 + 3);
        kinds.push_back(scene.shape(m));
    }
    return kinds;
}

std::vector<int> pines(Scene& scene, float height, float full, float foot, float fine) {
    const Material needles = scene.look({hex(0x1f3d38), hex(0x10262a), Grain::Plain, 0.6f, 0.58f}),
                   bark = scene.look({hex(0x3a2a24), hex(0x2c201c)});
    std::vector<int> kinds;
    // pine takes fine before foot, while this function takes foot before fine. Both are floats, so
    // a swap would compile unnoticed.
    for (int i = 0; i < 5; ++i) kinds.push_back(scene.shape(pine(needles, bark, height, i + 1, full, fine, foot)));
    return kinds;
}

std::vector<int> cherries(Scene& scene, Vec3 lean) {
    Tree t;
    t.bark = scene.look({hex(0x3d2b2c), hex(0x2c1f22), Grain::Plain, 0.4f});
    t.leaf_look = scene.look({hex(0xffd3dd), hex(0xf3a3bb), Grain::Leaf, 1.2f, 0, 0, 0.45f});
    t.lean = lean;
    std::vector<int> kinds;
    // Trees leaning towards negative x use seeds 20 to 22 instead of 10 to 12, so two groups
    // leaning opposite ways are not twins.
    for (int i = 0; i < 3; ++i) kinds.push_back(scene.shape(tree(t, 10 + i + (lean.x < 0 ? 10 : 0))));
    return kinds;
}

std::vector<int> larches(Scene& scene, float height) {
    std::vector<int> kinds;
    for (auto c : {std::array<uint32_t, 2>{0xf0b03a, 0xd08a28}, {0xe0942c, 0xb86e22}, {0xd8b848, 0xa8903a}}) {
        const Material needles = scene.look({hex(c[0]), hex(c[1]), Grain::Plain, 0.6f, 0.5f, 0, 0.2f}),
                       bark = scene.look({hex(0x5a4232), hex(0x443228)});
        // The remainders of the three colours are 3, 6 and 1, so the seeds are 3 and 4, 6 and 7, 1
        // and 2, and no two trees share a shape. A new colour can break that.
        for (uint32_t i = 0; i < 2; ++i)
            kinds.push_back(scene.shape(pine(needles, bark, height, i + c[0] % 7, 0.85f, 1.5f, 0.08f)));
    }
    return kinds;
}

std::vector<int> leafy(Scene& scene, uint32_t a, uint32_t b, float height, int leaves, float leaf, int boughs) {
    Tree t;
    t.bark = scene.look({hex(0x4a3a32), hex(0x32261f), Grain::Plain, 0.4f});
    t.leaf_look = scene.look({hex(a), hex(b), Grain::Leaf, 1.6f, 0, 0, 0.45f});
    t.height = height;
    t.trunk = height > 10 ? 0.021f : 0.035f;
    t.boughs = boughs;
    t.blossom = false;
    // leaf comes in as a share of the height: 0.02 on a tree of 8 makes leaves of 0.16.
    t.leaf = height * leaf;
    t.leaves = leaves;
    t.spread = 0.65f;
    t.droop = 0;
    std::vector<int> kinds;
    for (int i = 0; i < 3; ++i) kinds.push_back(scene.shape(tree(t, 30 + i)));
    return kinds;
}
