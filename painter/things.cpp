/*
 * Builds props for a scene, each as a Piece that holds a mesh and, where the thing shines, its
 * lamps. A builder either takes finished materials or asks the scene for them, then adds simple
 * shapes to the mesh and returns the piece by value. Whatever glows is made twice, as a glowing
 * surface to look at and as a lamp near it that carries the light, so the two must be moved
 * together. Sizes are in metres with y upwards, and many parts start below 0 so that they stay
 * rooted in uneven ground.
 */
#include "things.h"

Piece street_lamp(Scene& scene, float high, Vec3 light) {
    Piece p;
    const Material iron = scene.look({hex(0x22252b), hex(0x1a1c21), Grain::Plain, 1, 0.6f}),
                   glass = glowing(scene, as_bright(light, 2.6f)), snow = scene.look({hex(0xe8eef7), hex(0xe8eef7)});
    // Pairs of radius and height above the starting point. The post starts 0.3 under the ground,
    // so it ends at high - 0.27, just where the glass begins; the glass ends where the cap begins.
    // With high at 4 that is 3.73 and 4.15.
    p.mesh.lathe({0, -0.3f, 0},
                 {{0.13f, 0},
                  {0.13f, 0.5f},
                  {0.07f, 0.75f},
                  {0.045f, 1.2f},
                  {0.04f, high - 0.1f},
                  {0.09f, high},
                  {0.03f, high + 0.03f}},
                 10, iron);
    p.mesh.lathe({0, high - 0.27f, 0}, {{0.09f, 0}, {0.17f, 0.42f}}, 6, glass);
    p.mesh.lathe({0, high + 0.15f, 0}, {{0.23f, 0}, {0.16f, 0.1f}, {0.05f, 0.22f}, {0.0f, 0.34f}}, 6, iron);
    if (scene.snow > 0) p.mesh.ball({0, high + 0.30f, 0}, {0.2f, 0.12f, 0.2f}, snow, 6);
    // Close to the middle of the glass, which reaches from high - 0.27 to high + 0.15.
    p.lamps.push_back({{0, high - 0.05f, 0}, light, 0, 0.12f, 1});
    return p;
}
// Hangs down from 0: the paper reaches from -1.1 s up to 0, so the piece can be placed by the
// point it hangs from.
Piece paper_lantern(Scene& scene, float s, Vec3 light) {
    Piece p;
    const Material paper = glowing(scene, as_bright(light, 1.5f), Grain::Paper), dark = scene.look({hex(0x1c1512)});
    std::vector<std::array<float, 2>> f;
    for (int i = 0; i <= 14; ++i) {
        const float t = i / 14.0f;
        // The sine runs from 0.1 to 0.9 of a half turn, so the ends stay open at about 0.2 s, the
        // radius of the dark rims. Every other ring is drawn in to 0.965, which gives the paper
        // its ribs.
        f.push_back(
            {s * 0.42f * std::pow(std::sin(pi * (0.10f + 0.8f * t)), 0.6f) * (i & 1 ? 1.0f : 0.965f), s * 1.1f * t});
    }
    p.mesh.lathe({0, -s * 1.1f, 0}, f, 14, paper);
    p.mesh.lathe({0, -s * 1.16f, 0}, {{s * 0.2f, 0}, {s * 0.22f, s * 0.08f}}, 12, dark);
    p.mesh.lathe({0, -s * 0.03f, 0}, {{s * 0.22f, 0}, {s * 0.2f, s * 0.07f}, {0, s * 0.08f}}, 12, dark);
    p.lamps.push_back({{0, -s * 0.55f, 0}, light, 0, s * 0.3f, 1});
    return p;
}
Piece church(const House& style, float high, uint32_t seed) {
    Piece p;
    // A copy, so the caller's style keeps its values; the tower below still uses the original.
    House nave = style;
    nave.wide = 10;
    nave.deep = 18;
    nave.high = 7.5f;
    nave.pitch = 1.25f;
    nave.floors = 1;
    nave.columns = 1;
    nave.side_columns = 4;
    nave.lit = 1;
    nave.balcony = nave.chimney = nave.shutters = false;
    nave.upper = nave.wall;
    nave.over = 0.4f;
    p.add(house(nave, seed), {{0, 0, 9}});
    Mesh& m = p.mesh;
    const float a = 2.6f;
    // The tower is centred on z = -1.5, not 0, and this shift comes back in everything built on it
    // below.
    m.box({-a, -1, -a - 1.5f}, {a, high, a - 1.5f}, style.wall);
    for (float y : {high * 0.55f, high}) m.box({-a - 0.2f, y - 0.25f, -a - 1.7f}, {a + 0.2f, y, a - 1.3f}, style.stone);
    for (int i = 0; i < 4; ++i) {  // bell windows and clocks
        const float t = i * pi / 2;
        // u runs along the wall and n points out of it. For i = 0 they are (1, 0, 0) and (0, 0,
        // -1), the front; each step goes a quarter turn further.
        const Vec3 u(std::cos(t), 0, -std::sin(t)), n(-std::sin(t), 0, -std::cos(t));
        // Set 0.03 in front of the wall, since two surfaces in the same plane would fight over the
        // ray.
        const Vec3 c = Vec3(0, high * 0.82f, -1.5f) + n * (a + 0.03f);
        m.quad(c - u * 0.55f - Vec3(0, 1.1f, 0), c + u * 0.55f - Vec3(0, 1.1f, 0), c + u * 0.55f + Vec3(0, 0.9f, 0),
               c - u * 0.55f + Vec3(0, 0.9f, 0), i & 1 ? style.dark : style.window);
    }
    const float foot = high, s = a + 0.35f;
    const Vec3 tip(0, high + high * 0.72f, -1.5f);
    // The corners stand 0.35 outside the tower, so the roof overhangs it.
    const Vec3 c[4] = {{-s, foot, -s - 1.5f}, {s, foot, -s - 1.5f}, {s, foot, s - 1.5f}, {-s, foot, s - 1.5f}};
    for (int i = 0; i < 4; ++i) {  // a spire that bends out at its foot
        // A straight spire would be at 2.48 from the axis here, 16 % of the way up from 2.95.
        // Drawing it in to 0.78 gives 1.93, and so the bend. x can be scaled at once because the
        // axis is at x = 0.
        const Vec3 k0 = mix(c[i], tip, 0.16f) * Vec3(0.78f, 1, 1) + Vec3(0, 0.5f, 0),
                   k1 = mix(c[(i + 1) & 3], tip, 0.16f) * Vec3(0.78f, 1, 1) + Vec3(0, 0.5f, 0);
        // z has to be moved to the axis before it is scaled and back afterwards, or the spire
        // would lean.
        const Vec3 a0(k0.x, k0.y, (k0.z + 1.5f) * 0.78f - 1.5f), a1(k1.x, k1.y, (k1.z + 1.5f) * 0.78f - 1.5f);
        m.quad(c[i], c[(i + 1) & 3], a1, a0, style.roof);
        m.tri(a0, a1, tip, style.roof);
    }
    m.rod(tip - Vec3(0, 0.3f, 0), tip + Vec3(0, 1.6f, 0), 0.06f, 0.05f, style.wood);
    m.box(tip + Vec3(-0.4f, 0.95f, -0.05f), tip + Vec3(0.4f, 1.07f, 0.05f), style.wood);
    // Stands 0.6 in front of the tower wall and points away from it, so the wall does not swallow
    // the light.
    p.lamps.push_back({{0, 2.5f, -a - 2.1f}, style.shine * 2, {0, 0, -1}, 0.4f, 0.3f});
    return p;
}
Piece arch_bridge(Material stone, Material rail, float span, float wide, float rise) {
    Piece p;  // along x, water at -2
    const int n = 28;
    // A parabola: 0 at both ends, rise in the middle, three quarters of it at t = 0.25.
    auto deck = [&](float t) { return rise * (1 - (2 * t - 1) * (2 * t - 1)); };
    for (int i = 0; i < n; ++i) {
        const float t0 = i / float(n), t1 = (i + 1) / float(n), x0 = (t0 - 0.5f) * span, x1 = (t1 - 0.5f) * span;
        auto under = [&](float t) {
            // The opening takes the middle 86 % of the span. Outside it the root would be of a
            // negative number, so the underside stays at -2.2, just below the water. At the crown
            // it is 0.45 below the deck.
            const float q = (2 * t - 1) / 0.86f;
            return std::fabs(q) >= 1 ? -2.2f : -2.2f + (rise + 1.75f) * std::sqrt(1 - q * q);
        };
        for (float z : {-wide / 2, wide / 2}) {
            p.mesh.quad({x0, under(t0), z}, {x1, under(t1), z}, {x1, deck(t1) + 0.15f, z}, {x0, deck(t0) + 0.15f, z},
                        stone);
            // Outwards on either side, so one set of quads serves both rails.
            const float o = z < 0 ? -0.12f : 0.12f;
            p.mesh.quad({x0, deck(t0) + 0.85f, z + o}, {x1, deck(t1) + 0.85f, z + o}, {x1, deck(t1) + 0.98f, z + o},
                        {x0, deck(t0) + 0.98f, z + o}, rail);
            p.mesh.quad({x0, deck(t0) + 0.98f, z + o}, {x1, deck(t1) + 0.98f, z + o}, {x1, deck(t1) + 0.98f, z - o},
                        {x0, deck(t0) + 0.98f, z - o}, rail);
            p.mesh.quad({x0, deck(t0) + 0.40f, z}, {x1, deck(t1) + 0.40f, z}, {x1, deck(t1) + 0.50f, z},
                        {x0, deck(t0) + 0.50f, z}, rail);
            // Posts stand at the start of a segment, every fourth one, with an extra one at the
            // last.
            if (i % 4 == 0 || i == n - 1)
                p.mesh.box({x0 - 0.07f, deck(t0), z - 0.07f}, {x0 + 0.07f, deck(t0) + 1.12f, z + 0.07f}, rail);
        }
        p.mesh.quad({x0, deck(t0), -wide / 2}, {x1, deck(t1), -wide / 2}, {x1, deck(t1), wide / 2},
                    {x0, deck(t0), wide / 2}, stone);
        p.mesh.quad({x0, under(t0), -wide / 2}, {x1, under(t1), -wide / 2}, {x1, under(t1), wide / 2},
                    {x0, under(t0), wide / 2}, stone);
    }
    return p;
}
Piece footbridge(Material wood, float span) {
    Piece p;
    constexpr float half = 0.62f;
    // 0 at both ends and 0.075 of the span in the middle: 0.6 m for a span of 8.
    auto deck = [&](float x) { return 0.075f * span * (1 - 4 * x * x / (span * span)); };
    // Planks 0.15 wide at steps of 0.17 leave gaps of 2 cm; the noise makes their ends uneven.
    for (float x = -span / 2; x < span / 2; x += 0.17f) {
        const float y = deck(x), out = half + 0.10f + 0.04f * noise(x * 9, 3);
        p.mesh.box({x, y - 0.05f, -out}, {x + 0.15f, y, out}, wood);
    }
    for (float z : {-half, half}) {
        std::vector<Vec3> beam, rail, middle;
        for (int i = 0; i <= 16; ++i) {
            const float x = span * (i / 16.0f - 0.5f);
            beam.push_back({x, deck(x) - 0.17f, z * 0.8f});
            rail.push_back({x, deck(x) + 0.95f, z});
            middle.push_back({x, deck(x) + 0.52f, z});
            if (i % 4 == 0) p.mesh.rod({x, deck(x) - 0.3f, z}, {x, deck(x) + 1.02f, z}, 0.055f, 0.05f, wood, 9);
        }
        // One radius for each point: 17, because the loop above runs from 0 to 16 inclusive.
        // Change both together.
        p.mesh.tube(beam, std::vector<float>(17, 0.13f), 10, wood);
        p.mesh.tube(rail, std::vector<float>(17, 0.048f), 9, wood);
        p.mesh.tube(middle, std::vector<float>(17, 0.035f), 8, wood);
    }
    return p;
}
Piece boat(Material hull, Material inside, float length) {
    Piece p;  // along z, floats at 0
    const int n = 18;
    // At t = 1 the sine can come out just below 0, and a negative number to a broken power is not
    // a number; hence the max. A boat of 4 m is 0.05 from the middle line at its ends and 0.55 at
    // its widest.
    auto half = [&](float t) { return length * (0.012f + 0.125f * std::pow(std::max(0.0f, std::sin(pi * t)), 0.62f)); };
    auto rim = [&](float t) { return length * (0.062f + 0.16f * std::pow(std::fabs(t - 0.5f), 2.2f)); };
    for (int i = 0; i < n; ++i) {
        const float a = i / float(n), b = (i + 1) / float(n), za = (a - 0.5f) * length, zb = (b - 0.5f) * length;
        for (float s : {-1.0f, 1.0f}) {
            // r is on the rim and k at the bottom, on the left or right by s. Both a and b come
            // from the same formulas, so neighbouring segments meet without a gap.
            const Vec3 r0(s * half(a), rim(a), za), r1(s * half(b), rim(b), zb),
                k0(s * half(a) * 0.6f, -0.12f, za * 0.86f),
                k1(s * half(b) * 0.6f, -0.12f, zb * 0.86f);  // bow and stern lean out
            p.mesh.quad(r0, r1, k1, k0, hull);
            const Vec3 in(-s * 0.05f, 0, 0);
            p.mesh.quad(r0, r1, r1 + in, r0 + in, inside);
            // The inner skin ends 0.15 above the outer bottom, at 0.03, so the floor lies above
            // the water at 0 and the water does not show inside the boat.
            p.mesh.quad(r0 + in, r1 + in, k1 + Vec3(0, 0.15f, 0), k0 + Vec3(0, 0.15f, 0), inside);
            p.mesh.quad(k0 + Vec3(0, 0.15f, 0), k1 + Vec3(0, 0.15f, 0), Vec3(0, 0.03f, zb * 0.86f),
                        Vec3(0, 0.03f, za * 0.86f), inside);
        }
    }
    for (float t : {0.25f, 0.55f})
        p.mesh.box({-half(t), rim(t) - 0.14f, (t - 0.5f) * length - 0.12f},
                   {half(t), rim(t) - 0.09f, (t - 0.5f) * length + 0.12f}, inside);
    p.mesh.quad({-half(0), rim(0), -length / 2}, {half(0), rim(0), -length / 2},
                {half(0) * 0.6f, -0.12f, -length * 0.43f}, {-half(0) * 0.6f, -0.12f, -length * 0.43f}, hull);
    return p;
}
Piece fence(Material wood, float length, Material snow) {
    Piece p;  // along x
    // A fixed seed: two fences of the same length have the same uneven posts.
    Rng r(5);
    for (float x = 0; x <= length; x += 2) {
        p.mesh.box({x - 0.06f, -0.6f, -0.06f}, {x + 0.06f, 1.05f + r.about(0.05f), 0.06f}, wood);
        // A snow material of 0 means no snow, here and on the rails.
        if (snow) p.mesh.ball({x, 1.10f, 0}, {0.10f, 0.08f, 0.10f}, snow, 6);
    }
    for (float y : {0.45f, 0.85f}) {
        p.mesh.box({-0.2f, y, -0.03f}, {length + 0.2f, y + 0.11f, 0.03f}, wood);
        if (snow)
            p.mesh.pillow({-0.2f, y + 0.11f, -0.05f}, {length + 0.4f, 0, 0}, {0, 0, 0.10f}, {0, 1, 0}, 0.07f, snow);
    }
    return p;
}
Piece lit_tree(Scene& scene, const Mesh& tree, float height, int bulbs, uint32_t seed) {
    Piece p;
    // A copy of the tree, so one mesh can serve for trees with and without lights.
    p.mesh = tree;
    Rng r(seed);
    const Material warm = glowing(scene, as_bright(Vec3(1, 0.62f, 0.25f), 3.2f)),
                   gold = glowing(scene, as_bright(Vec3(1, 0.75f, 0.35f), 4));
    for (int i = 0; i < bulbs; ++i) {  // a garland winds upwards
        // A cone has less room towards its top, so the bulbs thin out upwards: half of them hang
        // in the lowest 29 % of the garland. The half in i + 0.5 keeps t below 1. 46 radians are a
        // little over seven turns.
        const float t = (i + 0.5f) / bulbs, up = 1 - std::sqrt(1 - t), a = up * 46,
                    out = height * (0.215f * std::pow(1 - up, 0.86f) + 0.014f);
        const Vec3 at(out * std::cos(a), height * (0.05f + 0.92f * up), out * std::sin(a));
        p.mesh.ball(at, height * 0.0075f, warm, 5);
        // Only every fifth bulb carries a lamp, to keep their number down; it sits 0.3 further
        // out, clear of the branches.
        if (i % 5 == 0)
            p.lamps.push_back(
                {at + Vec3(std::cos(a), 0, std::sin(a)) * 0.3f, Vec3(1, 0.55f, 0.2f) * 1.3f, 0, 0.2f, 0.15f});
    }
    p.mesh.ball({0, height * 1.01f, 0}, height * 0.022f, gold, 8);
    p.lamps.push_back({{0, height * 1.02f, 0}, Vec3(1, 0.7f, 0.3f) * 3, 0, 0.2f, 1});
    return p;
}

Piece viaduct(Material stone, int spans, float span, float high, float wide) {
    Piece p;  // along x, its rails at 0
    // Each span is a pier and then an opening, so the row begins with a pier and ends with an
    // opening. A span of 10 gives a pier of 2.2 and a half circle of radius 3.9.
    const float pier = span * 0.22f, open = span - pier, r = open / 2, z = wide / 2;
    for (int s = 0; s < spans; ++s) {
        const float x0 = s * span, mid = x0 + pier + r;
        // Goes down to 1.6 times high, so that the piers still reach the ground where it falls
        // away.
        p.mesh.box({x0, -high * 1.6f, -z * 1.1f}, {x0 + pier, -r - 1.6f, z * 1.1f}, stone);
        p.mesh.box({x0 - 0.25f, -r - 1.9f, -z * 1.2f}, {x0 + pier + 0.25f, -r - 1.5f, z * 1.2f}, stone);
        for (float q : {-z, z})
            p.mesh.quad({x0, -r - 1.6f, q}, {x0 + pier, -r - 1.6f, q}, {x0 + pier, 0, q}, {x0, 0, q}, stone);
        const int n = 20;
        for (int i = 0; i < n; ++i) {
            // The angle runs over a half circle from the pier to the next one. The arch springs at
            // -r - 1.6, and its crown is 1.6 below 0; the side quads fill the wall from there up
            // to 0.
            const float a = pi * i / n, b = pi * (i + 1) / n, xa = mid - r * std::cos(a), xb = mid - r * std::cos(b),
                        ya = -r - 1.6f + r * std::sin(a), yb = -r - 1.6f + r * std::sin(b);
            for (float q : {-z, z}) p.mesh.quad({xa, ya, q}, {xb, yb, q}, {xb, 0, q}, {xa, 0, q}, stone);
            p.mesh.quad({xa, ya, -z}, {xb, yb, -z}, {xb, yb, z}, {xa, ya, z}, stone);
        }
    }
    const float end = spans * span;
    p.mesh.box({0, 0, -z - 0.35f}, {end, 0.35f, z + 0.35f}, stone);
    for (float q : {-z - 0.3f, z}) p.mesh.box({0, 0.3f, q}, {end, 1.25f, q + 0.3f}, stone);
    return p;
}
Piece train(Scene& scene, int cars, uint32_t paint) {
    Piece p;  // along x, on its rails at 0
    const Material body = scene.look({hex(paint), hex(paint) * 0.8f, Grain::Plain, 3, 0.8f}),
                   roof = scene.look({hex(0x3a3e46), hex(0x30333a)}),
                   cream = scene.look({hex(0xe3d6ba), hex(0xd6c8aa)});
    const Material glass = scene.look({Vec3(0.1f), Vec3(0.1f), Grain::Window, 1, 0, Vec3(1, 0.66f, 0.30f) * 1.9f}),
                   head = glowing(scene, as_bright(Vec3(1, 0.85f, 0.6f), 6));
    for (int c = 0; c < cars; ++c) {
        // Cars of 18.2 at steps of 19 leave 0.8 between them.
        const float x = c * 19.0f, l = 18.2f;
        p.mesh.box({x, 0.9f, -1.4f}, {x + l, 2.1f, 1.4f}, body);
        p.mesh.box({x, 2.1f, -1.39f}, {x + l, 3.6f, 1.39f}, cream);
        p.mesh.pillow({x, 3.6f, -1.45f}, {l, 0, 0}, {0, 0, 2.9f}, {0, 1, 0}, 0.45f, roof, 0);
        // The ninth window ends at 17.3, inside the car. The panes stand 0.03 outside the cream
        // wall, or the wall would hide them.
        for (float i = 0; i < 9; ++i)
            for (float z : {-1.42f, 1.42f})
                p.mesh.quad({x + 0.7f + i * 1.9f, 2.25f, z}, {x + 2.1f + i * 1.9f, 2.25f, z},
                            {x + 2.1f + i * 1.9f, 3.25f, z}, {x + 0.7f + i * 1.9f, 3.25f, z}, glass);
        for (float b : {2.5f, 15.0f}) p.mesh.box({x + b, 0.2f, -1.2f}, {x + b + 2.4f, 0.9f, 1.2f}, roof);
        // One lamp on each side stands for the whole row of windows. It is outside the car and
        // points away from it, so the body does not block it.
        for (float z : {-2.2f, 2.2f})
            p.lamps.push_back({{x + 9, 2.4f, z}, Vec3(1, 0.6f, 0.25f) * 7, {0, 0, z > 0 ? 1.0f : -1.0f}, 0.5f, 0.2f});
    }
    for (float z : {-0.8f, 0.8f}) p.mesh.ball({-0.05f, 1.5f, z}, 0.16f, head, 6);
    // A single lamp for both headlights, ahead of the first car: the train faces towards -x.
    p.lamps.push_back({{-1.2f, 1.5f, 0}, Vec3(1, 0.8f, 0.5f) * 30, {-1, 0, 0}, 0.2f, 2});
    return p;
}
Piece lighthouse(Scene& scene, float h) {
    Piece p;
    const Material white = scene.look({hex(0xe8e2d6), hex(0xd6cfc2), Grain::Plain, 2}),
                   red = scene.look({hex(0xb23a2c), hex(0x9a3026), Grain::Plain, 2}),
                   dark = scene.look({hex(0x2a2624), hex(0x1e1a18)}),
                   lamp = glowing(scene, as_bright(Vec3(1, 0.85f, 0.5f), 6));
    for (int i = 0; i < 5; ++i) {
        const float a = i / 5.0f, b = (i + 1) / 5.0f;
        // Each band starts with the radius at which the one below ends, so the tower tapers in one
        // line, from 0.13 h to 0.08 h.
        p.mesh.lathe({0, h * a, 0}, {{h * mix(0.13f, 0.08f, a), 0}, {h * mix(0.13f, 0.08f, b), h * 0.2f}}, 28,
                     i & 1 ? red : white);
    }
    p.mesh.lathe({0, h, 0}, {{h * 0.08f, 0}, {h * 0.115f, h * 0.015f}, {h * 0.115f, h * 0.03f}, {h * 0.05f, h * 0.03f}},
                 28, red);
    p.mesh.lathe({0, h * 1.03f, 0}, {{h * 0.05f, 0}, {h * 0.05f, h * 0.09f}}, 12, lamp);
    p.mesh.lathe({0, h * 1.12f, 0}, {{h * 0.07f, 0}, {h * 0.045f, h * 0.04f}, {0, h * 0.07f}}, 20, red);
    p.mesh.rod({0, h * 1.18f, 0}, {0, h * 1.25f, 0}, h * 0.004f, h * 0.002f, dark, 6);
    const Material glass = scene.look({Vec3(0.1f), Vec3(0.1f), Grain::Window, 1, 0, Vec3(1, 0.62f, 0.26f) * 2});
    // Repeats the taper of the bands above; if one changes, the other must follow, or the windows
    // sink into the wall or float before it. A turn of 0 faces -z.
    auto on_wall = [&](float turn, float y, float out) {
        return Vec3(std::sin(turn), 0, -std::cos(turn)) * (h * mix(0.13f, 0.08f, y) + out) + Vec3(0, h * y, 0);
    };
    for (int i = 0; i < 5; ++i) {
        // Height and turn grow together, so the windows climb round the tower as if along a stair.
        const float turn = -0.9f + 0.42f * float(i), y = 0.16f + 0.17f * float(i), wide = h * 0.011f, high = h * 0.040f;
        const Vec3 side(std::cos(turn), 0, std::sin(turn)), foot = on_wall(turn, y, 0.03f), up(0, high, 0);
        p.mesh.quad(foot - side * wide, foot + side * wide, foot + side * wide + up, foot - side * wide + up, glass);
        const Vec3 sill = on_wall(turn, y, 0.12f);
        p.mesh.rod(sill - side * (wide * 1.5f), sill + side * (wide * 1.5f), 0.09f, 0.09f, dark, 6);
        p.mesh.rod(sill - side * (wide * 1.5f) + up, sill + side * (wide * 1.5f) + up, 0.09f, 0.09f, dark, 6);
    }
    for (int i = 0; i < 28; ++i) {
        // The rail stands at 0.112 h, just inside the gallery's rim of 0.115 h. The last section
        // ends at a full turn and closes the ring.
        const float a = 2 * pi * float(i) / 28, b = 2 * pi * float(i + 1) / 28, out = h * 0.112f;
        const Vec3 from(std::sin(a) * out, h * 1.03f, std::cos(a) * out),
            to(std::sin(b) * out, h * 1.03f, std::cos(b) * out);
        p.mesh.rod(from, from + Vec3(0, h * 0.045f, 0), 0.045f, 0.045f, dark, 5);
        for (float y : {0.024f, 0.045f})
            p.mesh.rod(from + Vec3(0, h * y, 0), to + Vec3(0, h * y, 0), 0.04f, 0.04f, dark, 5);
        if (i % 4) continue;
        // 0.47 of the rail's radius is 0.053 h, just outside the glowing cylinder of 0.05 h; the
        // height must stay as it is, hence the 1. Every fourth post has such a bar, seven in all.
        const Vec3 bar = from * Vec3(0.47f, 1, 0.47f);
        p.mesh.rod(bar, bar + Vec3(0, h * 0.09f, 0), 0.05f, 0.05f, dark, 5);
    }
    // Halfway up the glowing cylinder, which reaches from 1.03 h to 1.12 h.
    p.lamps.push_back({{0, h * 1.075f, 0}, Vec3(1, 0.8f, 0.45f) * 60, 0, h * 0.06f, 3});
    return p;
}
