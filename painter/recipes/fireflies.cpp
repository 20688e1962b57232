/*
 * Fills a Scene with one of four night or dusk landscapes and then sets fireflies drifting over
 * it. Each function starts with the eye and a mood, then overwrites parts of the result, so those
 * assignments must stay after mood(). The land comes next, because ground() and on_ground() are
 * asked for heights by the steps after it. Where there is water, one small lambda describes the
 * shoreline, and the terrain, the planting filters and the loose details read it, so changing it
 * moves them together.
 */
#include "recipes.h"

namespace {

const Vec3 firefly = Vec3(0.95f, 0.95f, 0.28f) * 0.35f;

void forest_pond(Scene& scene) {
    scene.eye = {{0, 2.0f, 0}, 0, 56, 0.38f};
    mood(scene, Mood::ClearNight);
    scene.sky.stops = {{-0.1f, hex(0x78a898)},
                       {0.03f, hex(0x6a9c98)},
                       {0.15f, hex(0x3c6c84)},
                       {0.4f, hex(0x1b3c62)},
                       {0.9f, hex(0x0c1c3e)}};
    scene.sky.moon = 1.3f;
    scene.sky.moon_at = unit(Vec3(-0.10f, 0.26f, 1));
    scene.sky.sun = scene.sky.moon_at;
    scene.sky.sun_glow = hex(0xa8d8c8) * 0.20f;
    scene.sky.key = unit(Vec3(-0.15f, 0.55f, 0.8f));
    scene.sky.light = hex(0xb0e0d8) * 0.35f;
    scene.air.haze = 0.0035f;
    scene.air.height = 50;
    scene.air.mist = 0.010f;
    scene.air.mist_height = 1.6f;
    water(scene, hex(0x0e2a2a), 0.010f);
    // Signed shoreline measure: negative over water, zero at the edge, positive on land. Without
    // the noise, the centre (0, 17) gives -1 and (0, 30) gives 0, so a step of 0.1 is about 1.3
    // units of ground.
    auto pond = [](float x, float z) {
        return std::hypot(x / 13, (z - 17) / 13) + 0.10f * noise(x * 0.25f, z * 0.25f, 4) - 1;
    };
    // The bed sinks at three times the measure and levels out at -1.5, reached where pond() is
    // -0.5. On land the rolling fbm is faded in with distance, so the bank beside the water keeps
    // an even height.
    plain_land(scene, 0x4c6a38, 0x4a4434, 400, [=](float x, float z) {
        const float off = pond(x, z);
        return off < 0 ? std::max(-1.5f, 3 * off)
                       : 0.8f * smooth(0, 0.5f, off) + 0.5f * fbm(x * 0.1f, z * 0.1f, 3, 5) * smooth(0, 1, off);
    });
    auto dry = [=](float x, float z) { return pond(x, z) > 0.12f; };
    // Trees keep nearly 3 units from the water. Past z 30 the second test also clears a wedge from
    // x = -0.2z to 0, centred on the moon's bearing: at z 100 nothing grows between -20 and 0,
    // which leaves the moon in view.
    plant(scene, leafy(scene, 0x5c8a44, 0x35603a, 13, 60000, 0.0078f),
          {.count = 480, .near = 12, .far = 130, .edge = 9, .smallest = 0.7f, .seed = 3},
          [=](float x, float z) { return pond(x, z) > 0.22f && !(std::fabs(x + 0.10f * z) < 0.10f * z && z > 30); });
    plant(scene, grass(scene, 0x7c9c4c, 0x4a7040, 0.5f),
          {.count = 7000, .near = 3, .far = 40, .edge = 9, .sink = 0.02f, .seed = 8}, dry);
    plant(scene, grass(scene, 0x84a050, 0x52743c, 1.5f, 50),
          {.count = 700, .near = 3, .far = 32, .edge = 9, .sink = 0.02f, .seed = 9}, [=](float x, float z) {
              const float off = pond(x, z);
              return off > -0.07f && off < 0.10f && noise(x * 0.4f, z * 0.4f, 7) > 0.0f;
          });
    plant(scene, rocks(scene, 0x77806c, 0x4c5844, 0.5f),
          {.count = 300, .near = 4, .far = 30, .edge = 9, .smallest = 0.3f, .largest = 1.4f, .seed = 7},
          [=](float x, float z) { return std::fabs(pond(x, z) - 0.04f) < 0.05f; });
    const Material pad = scene.look({hex(0x5c8c50), hex(0x40703e), Grain::Plain, 0.15f}),
                   petal = scene.look({hex(0xf8e4ec), hex(0xf0c4d4), Grain::Plain, 0.1f, 1, Vec3(0.10f, 0.08f, 0.09f)});
    Rng r(6);
    for (int i = 0; i < 130; ++i) {  // water lilies in groups
        // All three draws come before the test that may skip this lily, so changing the test drops
        // or adds lilies without moving the others.
        const float z = 5.5f + 17 * r(), x = r.about(0.6f) * z, size = r.in(0.16f, 0.34f);
        if (pond(x, z) > -0.12f || noise(x * 0.35f, z * 0.35f, 12) < 0.12f) continue;
        scene.still.lathe({x, 0.012f, z}, {{size, 0}, {size * 0.95f, 0.014f}, {0, 0.008f}}, 18, pad);
        // This counts tries, not lilies kept, so the number of blossoms depends on which multiples
        // of four pass the filter above.
        if (i % 4 == 0)
            for (int k = 0; k < 16; ++k) {
                // Two rings of eight petals, 0.7854 (an eighth of a turn) apart, the second
                // shifted by half a step. Outer petals reach 0.098 out and 0.091 up, inner ones
                // 0.046 out and 0.122 up, so the inner ring stands steeper.
                const float a = k * 0.7854f + (k > 7 ? 0.39f : 0), out = k > 7 ? 0.35f : 0.75f, s = 0.13f;
                const Vec3 c(x, 0.03f, z),
                    tip = c + Vec3(out * s * std::cos(a), s * (1.15f - out * 0.6f), out * s * std::sin(a)),
                    side = Vec3(-std::sin(a), 0, std::cos(a)) * (s * 0.26f);
                scene.still.quad(c, mix(c, tip, 0.6f) - side, tip, mix(c, tip, 0.6f) + side, petal);
            }
    }
    // Clamping the ground at zero keeps the insects above the water surface where the bed lies
    // below it. Multiplying two draws crowds them low: two halves add 0.65 to the 0.3 base, where
    // a single draw would add 1.3.
    fireflies(
        scene, 210, 6,
        [&](Rng& q) {
            const float z = 4 + 32 * q(), x = q.about(0.55f) * z;
            return Vec3(x, std::max(0.0f, scene.ground(x, z)) + 0.3f + 2.6f * q() * q(), z);
        },
        firefly, 0.016f);
}

void meadow_dusk(Scene& scene) {
    scene.eye = {{0, 1.8f, 0}, 0, 54, 0.30f};
    mood(scene, Mood::SummerDusk);
    ridge(
        scene, {{-1900, 4200, 420, 1900}, {1100, 5200, 520, 2300}, {3500, 5600, 460, 2200}}, 201,
        [](float x, float z) { return 1.6f * noise(x * 0.02f, z * 0.02f, 5) * smooth(5, 40, z) + 0.012f * z; },
        0x66803c, 0x5a5a50);
    Tree oak;
    oak.bark = scene.look({hex(0x4a3a32), hex(0x32261f), Grain::Plain, 0.4f});
    oak.leaf_look = scene.look({hex(0x6f9444), hex(0x41683a), Grain::Leaf, 1.6f, 0, 0, 0.45f});
    oak.height = 14;
    oak.boughs = 7;
    oak.spread = 0.85f;
    oak.trunk = 0.028f;
    oak.blossom = false;
    oak.leaf = 0.085f;
    oak.leaves = 130000;
    oak.droop = 0;
    scene.still.add(tree(oak, 41), {scene.on_ground(-9.5f, 34, -0.2f)});
    auto all = [](float, float) { return true; };
    plant(scene, grass(scene, 0x9cac54, 0x5f8040, 0.75f),
          {.count = 16000, .near = 2.6f, .far = 75, .edge = 6, .sink = 0.02f, .seed = 5}, all);
    // The second number seeds the planting, while the colour itself seeds the noise in the filter,
    // so the three flowers grow in different patches.
    for (auto [colour, seed] : {std::array<uint32_t, 2>{0xf6f0e4, 6}, {0xe86a5a, 7}, {0x9a8ce0, 8}})
        plant(scene, flowers(scene, colour, 0.72f, 9),
              {.count = 900, .near = 2.6f, .far = 45, .edge = 6, .sink = 0.02f, .seed = seed},
              [c = colour](float x, float z) { return noise(x * 0.12f, z * 0.12f, c) > 0.05f; });
    plant(scene, leafy(scene, 0x66883e, 0x3f6238, 9, 26000, 0.0115f, 7),
          {.count = 800, .near = 90, .far = 700, .seed = 3},
          [](float x, float z) { return fbm(x * 0.008f, z * 0.008f, 2, 4) > 0.05f; });
    fireflies(
        scene, 360, 6,
        [&](Rng& q) {
            const float z = 3.5f + 50 * q() * q(), x = q.about(0.55f) * z;
            return Vec3(x, scene.ground(x, z) + 0.5f + 2.2f * q() * q(), z);
        },
        Vec3(1, 0.85f, 0.25f) * 0.32f, 0.015f);
}

void lantern_garden(Scene& scene) {
    scene.eye = {{0, 2.6f, 0}, 0.02f, 56, 0.38f};
    mood(scene, Mood::ClearNight);
    scene.sky.light = hex(0xa9c0ff) * 0.42f;
    scene.sky.key = unit(Vec3(-0.45f, 0.7f, -0.35f));
    scene.finish.exposure = 1.5f;
    scene.sky.stops = {{-0.1f, hex(0x6c78a8)},
                       {0.03f, hex(0x5c6ca0)},
                       {0.15f, hex(0x38508c)},
                       {0.4f, hex(0x1c2e68)},
                       {0.9f, hex(0x0d1640)}};
    scene.air.mist = 0.004f;
    scene.air.mist_height = 2;
    water(scene, hex(0x102a30), 0.010f);
    auto pond = [](float x, float z) {
        return std::hypot((x + 1) / 10, (z - 17) / 10) + 0.14f * noise(x * 0.22f, z * 0.22f, 4) - 1;
    };
    plain_land(scene, 0x567a40, 0x544c3c, 400, [=](float x, float z) {
        const float off = pond(x, z);
        return off < 0 ? std::max(-1.2f, 3 * off)
                       : 0.6f * smooth(0, 0.35f, off) +
                             0.9f * std::max(0.0f, noise(x * 0.09f, z * 0.09f, 5)) * smooth(0.2f, 1, off) +
                             0.02f * std::max(0.0f, z - 25);
    });
    const Material stone = scene.look({hex(0x9a948c), hex(0x74706a), Grain::Stone, 0.5f}),
                   red = scene.look({hex(0xc0452f), hex(0x9c3828)}), wood = scene.look({hex(0x4a3026), hex(0x33211b)});
    // The height is written out because on_ground() would follow the pond bed, which lies near
    // -0.85 here before the noise.
    build(scene, arch_bridge(stone, red, 11, 2.0f, 1.6f), {{0.5f, 0.55f, 24}, 0.12f});
    for (auto [x, z] :
         {std::array{-5.8f, 7.0f}, {5.6f, 8.2f}, {-10.8f, 17.5f}, {9.8f, 18.0f}, {-7.2f, 28.0f}, {8.6f, 28.5f}})
        build(scene, stone_lantern(scene, 1.5f, lamplight * 2.6f), {scene.on_ground(x, z), x});
    // The shapes of all three colour pairs share one list, so a single plant() call mixes red and
    // green trees under one count and filter.
    std::vector<int> maples;
    for (auto c : {std::array<uint32_t, 2>{0xb8402c, 0x8a2c24}, {0x6f9444, 0x41683a}, {0x86a04c, 0x52783e}})
        for (int k : leafy(scene, c[0], c[1], 6.5f, 30000)) maples.push_back(k);
    plant(scene, maples, {.count = 150, .near = 9, .far = 80, .edge = 8, .smallest = 0.7f, .seed = 12},
          [=](float x, float z) { return pond(x, z) > 0.32f && !(z < 14 && std::fabs(x) < 7); });
    plant(scene, pines(scene, 9), {.count = 300, .near = 55, .far = 160, .seed = 4}, [](float, float) { return true; });
    plant(scene, leafy(scene, 0x6a9a4c, 0x42703c, 1.1f, 5000),
          {.count = 200, .near = 5, .far = 50, .edge = 8, .smallest = 0.6f, .largest = 1.4f, .sink = 0.35f, .seed = 6},
          [=](float x, float z) { return pond(x, z) > 0.16f; });
    plant(scene, rocks(scene, 0x8a8a80, 0x5c6050, 0.55f),
          {.count = 420, .near = 4, .far = 35, .edge = 9, .smallest = 0.3f, .largest = 1.3f, .seed = 7},
          [=](float x, float z) { return std::fabs(pond(x, z) - 0.03f) < 0.05f; });
    plant(scene, grass(scene, 0x86a852, 0x567c40, 0.16f),
          {.count = 9000, .near = 3.5f, .far = 35, .edge = 8, .sink = 0.01f, .seed = 8},
          [=](float x, float z) { return pond(x, z) > 0.10f; });
    build(scene, pagoda(scene, 1, 6.5f), {{-9.5f, scene.ground(-9.5f, 34), 36}, 0.35f});
    const Piece lantern = paper_lantern(scene, 0.42f, Vec3(1, 0.42f, 0.16f) * 1.5f);
    // Two strings sag from 4.6 at the ends to 3.5 in the middle. The nearer one drifts from z 14
    // to 16, the other stays at z 27. Of seven points, the five inner ones carry a lantern.
    for (int side = 0; side < 2; ++side)
        for (int i = 0; i <= 6; ++i) {  // over the water from tree to tree
            const float t = i / 6.0f, x = mix(side ? -11.0f : -8.0f, side ? 11.0f : 10.5f, t),
                        z = side ? 27.0f : 14.0f + 2 * t;
            if (i && i < 6) build(scene, lantern, {{x, 4.6f - 4.4f * t * (1 - t), z}});
            // Joins the previous point to this one, so the first point has no rod. The curve is
            // repeated with t - 1/6; the copies must agree or the cord misses the lanterns.
            if (i)
                scene.still.rod(
                    {mix(side ? -11.0f : -8.0f, side ? 11.0f : 10.5f, t - 1 / 6.0f),
                     4.6f - 4.4f * (t - 1 / 6.0f) * (1 - t + 1 / 6.0f), side ? 27.0f : 14.0f + 2 * (t - 1 / 6.0f)},
                    {x, 4.6f - 4.4f * t * (1 - t), z}, 0.01f, 0.01f, wood, 4);
        }
    fireflies(
        scene, 200, 6,
        [&](Rng& q) {
            const float z = 4 + 28 * q(), x = q.about(0.55f) * z;
            return Vec3(x, std::max(0.0f, scene.ground(x, z)) + 0.3f + 2.2f * q() * q(), z);
        },
        firefly, 0.014f);
}

void fireflies_river(Scene& scene) {
    scene.eye = {{0, 3.4f, 0}, 0, 58, 0.38f};
    mood(scene, Mood::ClearNight);
    scene.sky.stops = {{-0.1f, hex(0x9490ac)},
                       {0.03f, hex(0x8488ac)},
                       {0.15f, hex(0x4c5a94)},
                       {0.4f, hex(0x24326c)},
                       {0.9f, hex(0x0f1842)}};
    scene.sky.moon = 1.1f;
    scene.sky.moon_at = unit(Vec3(0.25f, 0.30f, 1));
    scene.air.mist = 0.004f;
    scene.air.mist_height = 7;
    water(scene, hex(0x10282e), 0.018f);
    // Centre line of the river as x for a given z. The smooth() factor lets bends of up to 14
    // units grow in with distance.
    auto river = [](float z) { return 14 * std::sin(z * 0.022f) * smooth(0, 60, z); };
    ridge(
        scene, {{-1600, 3000, 700, 1900}, {1500, 3400, 800, 2000}, {0, 5200, 800, 2200}}, 9,
        [=](float x, float z) {
            // Distance past the water's edge, whose half width is 5.5 at the eye and 6.5 at z 100
            // before the noise. The bed stops at -2; the bank steepens with d, reaching about 9.3
            // at d 100, and is capped at 90.
            const float d = std::fabs(x - river(z)) - 5.5f - 0.01f * z + 1.5f * noise(x * 0.1f, z * 0.1f, 3);
            return d < 0 ? std::max(-2.0f, d * 0.5f)
                         : std::min(90.0f, 0.06f * d + 0.35f * smooth(0, 2, d) + 0.0003f * d * d);
        },
        0x3f5a38, 0x4a4c46);
    // The margin of 2.5 past the plain edge covers the 1.5 by which the noise can widen the river,
    // as long as noise stays within one.
    auto dry = [&](float x, float z) { return std::fabs(x - river(z)) > 8 + 0.01f * z; };
    scatter(scene, leafy(scene, 0x4f7a3c, 0x2f5a34, 9), 700, 3, [&](Rng& r, Place& p) {
        const float z = 16 + 500 * r() * r(), x = r.about(0.7f) * z + r.about(10);
        p.at = scene.on_ground(x, z, -0.2f);
        p.size = r.in(0.6f, 1.2f);
        return dry(x, z) && std::fabs(x - river(z)) > 14;
    });
    scatter(scene, leafy(scene, 0x5d8a44, 0x3c6a38, 1.0f, 1200), 900, 5, [&](Rng& r, Place& p) {
        const float z = 5 + 90 * r() * r(), x = r.about(0.7f) * z + r.about(8);
        p.at = scene.on_ground(x, z, -0.1f);
        p.size = r.in(0.5f, 1.2f);
        return dry(x, z);
    });
    fireflies(
        scene, 420, 6,
        [&](Rng& r) {
            const float z = 6 + 90 * r() * r(), x = river(z) + r.about(0.5f) * z + r.about(4);
            return Vec3(x, std::max(0.0f, scene.ground(x, z)) + 0.3f + 3 * r() * r(), z);
        },
        Vec3(0.95f, 0.95f, 0.28f) * 0.35f, 0.018f);
}

}  // namespace

// The scene functions have internal linkage, so other sources reach them through the pointers in
// this table.
std::vector<Recipe> fireflies_recipes() {
    return {{"fireflies-river-valley", fireflies_river},
            {"fireflies-forest-pond", forest_pond},
            {"fireflies-meadow-dusk", meadow_dusk},
            {"fireflies-lantern-garden", lantern_garden}};
}
