/*
 * Paints polar-night scenes under an aurora, each by a function that fills the Scene it is given.
 * The order of steps matters: sky fields are set after mood() so that they have the last word, and
 * ridge() gets its height function before anything asks ground() or on_ground() where to stand.
 * Where a scene has a shore, a small function of one coordinate describes it and the land is
 * shaped from that; in the two fishing villages the huts take their places from it too.
 * aurora_recipes() hands these functions out by name.
 */
#include "recipes.h"

namespace {

void glass_hut(Scene& scene) {
    scene.snow = 1;
    scene.eye = {{0, 3.0f, -2.5f}, 0.02f, 54, 0.31f};
    mood(scene, Mood::PolarNight);
    scene.sky.aurora_seed = 14;
    scene.sky.aurora_low_edge = 0.20f;
    scene.sky.aurora = 1.2f;
    ridge(scene, {{-2100, 4300, 650, 2000}, {1700, 5000, 800, 2300}}, 141, [](float x, float z) {
        return 0.7f * fbm(x * 0.05f, z * 0.05f, 3, 5) + 0.06f * noise(x * 0.5f, z * 0.3f, 6) - 10 * smooth(60, 300, z);
    });
    // One height for the whole cabin, read a little behind its centre and raised by 0.45, so the
    // floor stays level where the ground does not.
    const float y = scene.ground(5, 19) + 0.45f;
    build(scene, glass_cabin(scene), {{5.2f, y, 17.5f}, 0.30f});
    for (auto [x, z] : {std::array{-3.6f, 15.5f}, {-0.8f, 17.0f}})
        build(scene, storm_lantern(scene, 0.6f, lamplight), {scene.on_ground(x, z)});
    // Two clearings are kept: an ellipse round the cabin, and a strip from x -9 to 14 as far as z
    // 55. A tree at (0, 50) is outside the ellipse, at about 2.0, but the strip still refuses it.
    plant(scene, pines(scene, 12), {.count = 1500, .near = 24, .far = 500, .smallest = 0.4f, .seed = 4},
          [](float x, float z) { return std::hypot((x - 4) / 14, (z - 20) / 15) > 1 && (x < -9 || x > 14 || z > 55); });
}

void red_huts(Scene& scene) {
    scene.snow = 0.95f;
    scene.eye = {{0, 2.8f, 0}, 0, 54, 0.32f};
    mood(scene, Mood::PolarNight);
    scene.sky.aurora_seed = 14;
    scene.sky.aurora_turn = 0.9f;
    scene.sky.aurora_low_edge = 0.22f;
    scene.sky.aurora_low = hex(0x8dffb0);
    scene.sky.aurora_high = hex(0xd05ac8);
    water(scene, hex(0x0c2233), 0.016f);
    auto shore = [](float x) { return 34 - 0.20f * x + 2.5f * std::sin(x * 0.22f); };
    ridge(
        scene, {{-500, 1900, 900, 1100}, {1300, 2300, 800, 1300}, {-2300, 3000, 900, 1600}, {500, 4400, 1000, 1900}},
        151,
        [=](float x, float z) {
            // Distance past the shoreline, negative over water. The bed falls 0.6 a metre and
            // levels out at -3, which is also where the hut posts start. Land climbs 1.3 in the
            // first 2.5 m and is capped at 30. The roughness fades in from 1 m inland, so the
            // waterline stays smooth.
            const float in = z - shore(x);
            return in < 0 ? std::max(-3.0f, in * 0.6f)
                          : std::min(30.0f, 1.3f * smooth(0, 2.5f, in) + 0.07f * in +
                                                1.4f * fbm(x * 0.09f, z * 0.09f, 3, 5) * smooth(1, 7, in));
        },
        0xdfe8f2, 0x3a3d48);
    House hut = cabin(scene, 0xb03426);
    hut.wide = 6.4f;
    hut.deep = 8.5f;
    hut.high = 3.2f;
    hut.lit = 1;
    hut.foot = 0.2f;
    hut.thick = 0.45f;
    const Material post = scene.look({hex(0x4a3a30), hex(0x33281f), Grain::Plain, 0.4f, 0.7f});
    const Piece lamp = street_lamp(scene, 2.5f, lamplight * 3.2f);
    for (int i = 0; i < 4; ++i) {
        // Measured from the shoreline, so each deck straddles it: 3.4 m towards the water and 5 m
        // towards the land. The deck and hut heights are fixed instead, because the ground slopes
        // beneath them.
        const float x = -14.5f + i * 11.2f, z = shore(x) - 0.5f;
        build(scene, house(hut, uint32_t(i) + 11), {{x, 1.75f, z + 3.5f}, 0.18f - 0.08f * i});
        scene.still.box({x - 4.6f, 1.5f, z - 3.4f}, {x + 4.6f, 1.72f, z + 5}, post);
        // Ten posts in two rows: k % 5 picks the column and the whole-number k / 5 the row. For k
        // = 7 that is the middle column of the second row, at x and z + 0.2. They end at 1.6,
        // inside the deck slab, so no gap shows.
        for (int k = 0; k < 10; ++k)
            scene.still.rod({x - 4.4f + 2.2f * (k % 5), -3, z - 3.2f + 3.4f * (k / 5)},
                            {x - 4.4f + 2.2f * (k % 5), 1.6f, z - 3.2f + 3.4f * (k / 5)}, 0.12f, 0.12f, post);
        build(scene, lamp, {{x + 4.1f, 1.72f, z - 2.7f}});
        // A gangway to the next deck, which begins at x + 6.6, so this one overlaps both ends. The
        // last hut has no neighbour to reach.
        if (i < 3) scene.still.box({x + 4.4f, 1.52f, z - 2.4f}, {x + 7.4f, 1.68f, z - 0.6f}, post);
    }
    const Material hull = scene.look({hex(0x2f5a78), hex(0x2f5a78)}),
                   inside = scene.look({hex(0xa9835a), hex(0x8a6845)});
    build(scene, boat(hull, inside, 5), {{-4.5f, 0, 25}, 1.1f});
    build(scene, boat(inside, inside, 4.4f), {{7.5f, 0, 22}, 1.9f});
    plant(scene, rocks(scene, 0x5a5c64, 0x3c3e48, 1.1f),
          {.count = 400, .near = 18, .far = 50, .edge = 9, .smallest = 0.4f, .largest = 1.5f, .seed = 7},
          [=](float x, float z) { return std::fabs(z - shore(x)) < 1.6f; });
}

void cottage(Scene& scene) {
    scene.snow = 0.97f;
    scene.eye = {{0, 3.2f, 0}, 0, 54, 0.30f};
    mood(scene, Mood::PolarNight);
    scene.sky.stops = {{-0.1f, hex(0x4c4f88)},
                       {0.03f, hex(0x424a84)},
                       {0.15f, hex(0x2a3470)},
                       {0.4f, hex(0x171f52)},
                       {0.9f, hex(0x0c1038)}};
    scene.sky.aurora_seed = 17;
    scene.sky.aurora_low_edge = 0.20f;
    scene.sky.aurora = 1.25f;
    scene.sky.aurora_low = hex(0xc07aff);
    scene.sky.aurora_high = hex(0xff5aa8);
    water(scene, hex(0x141c40), 0.03f);
    // Here the land is on the near side, so `in` below is the shore minus z, the reverse of
    // red_huts(). The hill term adds 2.6 m around (8, 30), where the cottage stands.
    auto shore = [](float x) { return 52 + 0.5f * x + 5 * std::sin(x * 0.08f); };
    ridge(scene, {{-1700, 3900, 500, 1900}, {1500, 4600, 650, 2200}}, 161, [=](float x, float z) {
        const float in = shore(x) - z, hill = std::hypot((x - 8) / 15, (z - 30) / 13);
        return in < 0 ? std::max(-3.0f, in * 0.4f)
                      : 1.6f * smooth(0, 9, in) + 2.6f * std::exp(-hill * hill) * smooth(0, 10, in) +
                            0.5f * fbm(x * 0.07f, z * 0.07f, 3, 5) * smooth(0, 8, in);
    });
    // The strength of the track: 0.6 along the middle, fading out between 0.4 and 0.75 m to the
    // side and ending between z 25.5 and 27. The edges are given in falling order to make it fade.
    // Moving the house or the gate means changing the path here as well.
    scene.track = [](float x, float z) {  // from the gate to the door
        const float path = mix(2.2f, 6.9f, smooth(14, 27, z)) + 0.25f * std::sin(z * 0.9f);
        return 0.6f * smooth(0.75f, 0.4f, std::fabs(x - path) + 0.12f * noise(x * 2, z * 2, 5)) * smooth(27, 25.5f, z);
    };
    plant(scene, pines(scene, 11), {.count = 900, .near = 34, .far = 60, .wide = 0.9f, .edge = 20, .seed = 6},
          [&](float x, float z) { return scene.ground(x, z) > 0.5f && x < -7 - 0.15f * z && z > 30; });
    House home = cabin(scene, 0xf0ead8);
    home.wood = scene.look({hex(0x4a6a8c), hex(0x3c587a)});
    home.wide = 7.6f;
    home.deep = 8;
    home.lit = 1;
    home.thick = 0.5f;
    home.shutters = true;
    const Vec3 at(8.2f, scene.ground(8.2f, 29) - 0.2f, 30);
    build(scene, house(home, 8), {at, 0.35f});
    scene.smoke.push_back({at + Vec3(1.7f, 8.2f, 0), 10, {4, 0, 0}, hex(0x8a86b8)});
    const Material white = scene.look({hex(0xe8e4da), hex(0xd8d4ca)});
    auto rail = [&](float x) { return 19 + 0.12f * x; };
    // The opening from 2.4 to 4.2 lets the track through: at z 19.3 the path lies near x 3.7.
    for (float x = -15; x < 17; x += 0.42f) {  // a picket fence
        if (x > 2.4f && x < 4.2f) continue;
        const float z = rail(x), y = scene.ground(x, z);
        scene.still.box({x - 0.055f, y - 0.3f, z - 0.02f},
                        {x + 0.055f, y + 0.82f + 0.05f * std::sin(x * 7.5f), z + 0.02f}, white);
        // The last picket before the gate carries no rails, as they would reach 0.42 on, into the
        // opening. The limit is 2.4 - 0.42 = 1.98, so a new spacing needs a new limit.
        if (x > 1.98f && x < 2.4f) continue;
        const Vec3 next = scene.on_ground(x + 0.42f, rail(x + 0.42f));
        for (float h : {0.28f, 0.62f})
            scene.still.rod({x, y + h, z + 0.05f}, next + Vec3(0, h, 0.05f), 0.035f, 0.035f, white, 4);
    }
    build(scene, street_lamp(scene, 2.5f, lamplight * 3.4f), {{2.0f, scene.ground(2, 18.6f), 18.6f}});
    for (auto [x, z, high] :
         {std::array{16.5f, 27.0f, 7.0f}, {19.0f, 31.0f, 9.0f}, {-0.8f, 33.0f, 4.5f}, {-12.0f, 24.0f, 6.0f}})
        scene.still.add(pine(scene.look({hex(0x1f3d38), hex(0x10262a), Grain::Plain, 0.6f, 0.58f}),
                             scene.look({hex(0x3a2a24)}), high, uint32_t(z), 1, 2),
                        {scene.on_ground(x, z, -0.2f)});
    scene.finish.flakes = 0.1f;
}

void frozen_lake(Scene& scene) {
    scene.snow = 0.95f;
    scene.eye = {{0, 2.1f, 0}, 0, 58, 0.40f};
    mood(scene, Mood::PolarNight);
    scene.sky.aurora_seed = 6;
    scene.sky.aurora_turn = 1.1f;
    scene.sky.aurora_low_edge = 0.17f;
    scene.sky.aurora = 1.3f;
    scene.sky.stars = 0.8f;
    scene.sky.light = hex(0x9fe8d0) * 0.22f;
    ice(scene);
    ridge(
        scene, {{-1700, 3100, 900, 1800}, {1900, 3500, 1000, 1900}, {200, 4800, 1200, 2300}, {-4000, 4600, 900, 2100}},
        171,
        [](float x, float z) {
            // The far shore lies around z 420. In front of it the second term of max() rules:
            // -0.14 over most of the lake, just under the level of zero, and a mound up to 0.96
            // around (8.5, 27). That islet carries the tent, lanterns and single pines, so they
            // have to move with it.
            const float in = z - 420 + 30 * noise(x * 0.006f, 2, 4),
                        mound = std::hypot((x - 8.5f) / 7.5f, (z - 27) / 4.5f);
            return std::max(in < 0 ? -4.0f : std::min(25.0f, 0.05f * in), 1.1f * std::exp(-mound * mound) - 0.14f);
        },
        0xdfe8f2, 0x3a3d48);
    build(scene, tent(scene, 0xe0603a, 1.9f), {scene.on_ground(7.2f, 26, -0.05f), 0.55f});
    for (auto [x, z] : {std::array{4.9f, 25.2f}, {9.4f, 24.6f}})
        build(scene, storm_lantern(scene, 0.6f, lamplight * 1.3f), {scene.on_ground(x, z, -0.03f)});
    for (auto [x, z, high] : {std::array{11.5f, 28.0f, 5.0f}, {13.2f, 27.0f, 3.4f}, {3.4f, 28.5f, 2.6f}})
        scene.still.add(pine(scene.look({hex(0x1f3d38), hex(0x10262a), Grain::Plain, 0.6f, 0.58f}),
                             scene.look({hex(0x3a2a24)}), high, uint32_t(z), 1, 2),
                        {scene.on_ground(x, z, -0.1f)});
    plant(scene, pines(scene, 15), {.count = 2600, .near = 400, .far = 500, .edge = 40, .seed = 5},
          [&](float x, float z) { return scene.ground(x, z) > 0.5f && noise(x * 0.006f, z * 0.01f, 8) > -0.25f; });
    plant(scene, rocks(scene, 0x5a5c64, 0x3c3e48, 0.5f),
          {.count = 16, .near = 7, .far = 50, .edge = 5, .sink = 0.1f, .seed = 3},
          [](float x, float) { return std::fabs(x) > 3; });
}

void aurora_fjord(Scene& scene) {
    scene.snow = 0.95f;
    scene.eye = {{0, 5.5f, 0}, 0.05f, 60, 0.33f};
    mood(scene, Mood::PolarNight);
    water(scene, hex(0x0c2233), 0.03f);
    auto shore = [](float z) { return 9 + 7 * std::sin(z * 0.03f + 1) + 0.10f * z; };
    ridge(
        scene,
        {{-2600, 3600, 1100, 2000},
         {2300, 3000, 1200, 2000},
         {700, 6400, 1000, 2200},
         {-1500, 6600, 900, 2000},
         {4200, 5200, 1000, 2000}},
        23,
        [=](float x, float z) {
            const float in = x - shore(z) + 3 * noise(x * 0.08f, z * 0.08f, 4);
            // The slope of 0.22 gives way to the gentler 30 + 0.03 * in about 158 m inland, where
            // the two lines meet, so the village bank does not grow into a mountain.
            return in < 0 ? std::max(-4.0f, in * 0.5f)
                          : std::min(0.22f * in + 0.9f * noise(x * 0.12f, z * 0.12f, 5) * smooth(0, 6, in),
                                     30 + 0.03f * in);
        },
        0xdfe8f2, 0x3a3d48);
    House kinds[3] = {cabin(scene, 0x9c2f25), cabin(scene, 0xc08a3e), cabin(scene, 0xd9d4c8)};
    const Material post = scene.look({hex(0x4a3a30), hex(0x33281f), Grain::Plain, 0.4f, 0.7f}),
                   hull = scene.look({hex(0x2f5a78), hex(0x2f5a78)}),
                   inside = scene.look({hex(0xa9835a), hex(0x8a6845)});
    const Piece lamp = street_lamp(scene, 2.6f, Vec3(1, 0.55f, 0.2f) * 3);
    // One generator serves the whole village in sequence, so an added or removed draw changes
    // everything placed after it.
    Rng r(3);
    for (int i = 0; i < 15; ++i) {  // on their stilts
        // Houses start up to a metre out over the water. The floor is at least 1.7 and otherwise
        // 0.3 above the ground at the centre, with the stilts reaching up to it.
        const float z = 27 + i * 13 + r.about(2), x = shore(z) + r.in(-1, 2.5f),
                    y = std::max(1.7f, scene.ground(x, z) + 0.3f);
        // The second colour goes to i = 2, 7 and 12, the third to 4 and 11, and the first to the
        // other ten.
        build(scene, house(kinds[i % 5 == 2 ? 1 : i % 7 == 4 ? 2 : 0], i + 40), {{x, y, z}, 1.2f + r.about(0.4f)});
        for (int k = 0; k < 12; ++k)
            scene.still.rod({x - 5 + 2 * (k % 6), -3, z - 3 + 6 * (k / 6)},
                            {x - 5 + 2 * (k % 6), y, z - 3 + 6 * (k / 6)}, 0.13f, 0.13f, post);
        scene.still.box({x - 6.5f, y - 0.25f, z - 4.5f}, {x + 4, y - 0.02f, z + 4.5f}, post);
        build(scene, lamp, {{x - 5.8f, y, z - 3.6f}});
    }
    for (int i = 0; i < 30; ++i) {
        const float z = 60 + i * 14 + r.about(5), x = shore(z) + r.in(12, 55);
        build(scene, house(kinds[0], i + 90), {scene.on_ground(x, z), r.in(0.2f, 1.8f)});
    }
    // The middle number is not a height: it is passed on as the turn of the boat, while the height
    // is 0.
    for (Vec3 b : {Vec3(-6, 0.4f, 27), Vec3(2.2f, 1.9f, 31), Vec3(-13, 2.6f, 58)})
        build(scene, boat(hull, inside, 5.2f), {{b.x, 0, b.z}, b.y});
    // Changed only after the near houses are built, so just the distant ones below shine brighter.
    kinds[0].shine = kinds[0].shine * 6;
    // Each house walks outwards along its own bearing from 900 m in steps of 20 and settles on the
    // first ground above 5. For i = 10 the bearing is about -0.4, so at 1000 m it tests x -389, z
    // 921. A bearing that finds no such ground before 4000 m gets no house.
    for (int i = 0; i < 34; ++i)  // the other shore
        for (float a = -0.62f + i * 0.022f + r.about(0.008f), d = 900; d < 4000; d += 20)
            if (const float x = d * std::sin(a), z = d * std::cos(a), y = scene.ground(x, z); y > 5) {
                build(scene, house(kinds[0], i + 300), {{x, y, z}, r.about(0.5f), 1.6f});
                break;
            }
}

}  // namespace

// The order here is the order in which recipes() lists them.
std::vector<Recipe> aurora_recipes() {
    return {{"aurora-fjord-village", aurora_fjord},
            {"aurora-glass-cabin", glass_hut},
            {"aurora-red-fishing-huts", red_huts},
            {"aurora-cottage", cottage},
            {"aurora-frozen-lake", frozen_lake}};
}
