/*
 * Sets up seven rainy scenes, from town streets to a cabin, a park, a mountain village and a room
 * behind a window. The three street scenes stand on one level slab, so their objects are placed at
 * plain heights, while the country scenes shape terrain first. Curved streets, paths and ponds are
 * small functions read by the ground, the furniture and the planting filters alike, which keeps
 * them aligned. old_town serves twice: as a scene of its own, and as the view that rain_window
 * passes to look_out(), so an edit to it shows in both.
 */
#include "recipes.h"

namespace {

Material cobbles(Scene& scene) {
    return scene.look({hex(0x7a7880), hex(0x56545e), Grain::Cobbles, 0.22f});
}

// A single level quad at height zero. It reaches 50 units behind the origin, so the ground also
// lies under and behind an eye set at a negative z.
void floor_of(Scene& scene, Material look) {
    scene.still.quad({-200, 0, -50}, {200, 0, -50}, {200, 0, 400}, {-200, 0, 400}, look);
}

// Callers index this list directly, up to entry 4, so it must keep at least five colours, and
// reordering them repaints particular houses.
std::vector<House> town_styles(Scene& scene) {
    std::vector<House> styles;
    for (uint32_t c : {0xc9a27a, 0xb9806a, 0xa9b0a0, 0xd2bfa0, 0x9aa3b5, 0xc58f80})
        styles.push_back(town_house(scene, c));
    return styles;
}

void old_town(Scene& scene) {
    scene.eye = {{-0.4f, 2.2f, 0}, 0.06f, 56, 0.38f};
    mood(scene, Mood::RainDusk);
    scene.wet = 0.9f;
    scene.rain = 1;
    scene.finish.flakes = 0;
    floor_of(scene, cobbles(scene));
    const auto styles = town_styles(scene);
    // Centre of the street as x for a given z: straight up to z 8, then curving as a square, 5.6
    // at z 48 and about 20.8 at z 85 where the houses end. Lamps, pots and light strings add their
    // offsets to it, so they follow the same curve.
    auto bend = [](float z) { return 0.0035f * std::max(0.0f, z - 8) * std::max(0.0f, z - 8); };
    street(scene, {.half = 5.4f, .from = 5, .to = 85, .floors = 2, .seed = 9, .goods = true, .bend = bend}, styles);
    build(scene, church(styles[3], 22, 3), {{9, 0, 112}, -0.3f});
    const Piece lamp = street_lamp(scene, 3.5f, lamplight * 4.5f);
    for (int i = 0; i < 12; ++i) {
        const float z = 10 + i * 6.5f;
        build(scene, lamp, {{bend(z) + (i & 1 ? 3.2f : -3.2f), 0, z}});
    }
    const Material pot = scene.look({hex(0xa85c3c), hex(0x8c4a30)}),
                   leaf = scene.look({hex(0x4c7a45), hex(0x35603a), Grain::Leaf, 0.1f, 0, 0, 0.35f});
    for (auto [side, z] : {std::array{-4.5f, 13.0f}, {4.6f, 16.5f}, {-4.5f, 20.5f}, {4.6f, 25.0f}, {-4.5f, 29.0f}})
        build(scene, potted_plant(pot, leaf, uint32_t(z)), {{bend(z) + side, 0, z}, z, 3.2f});
    for (float z : {20.0f, 33.0f, 46.0f})  // strung across the street
        light_string(scene, {bend(z) - 5.3f, 6.3f, z}, {bend(z) + 5.3f, 6.3f, z + 2}, 1.0f, 20,
                     Vec3(1, 0.6f, 0.25f) * 0.3f, 0.05f);
}

void cafe(Scene& scene) {
    scene.eye = {{-3.6f, 1.75f, -1.5f}, 0.24f, 52, 0.40f};
    mood(scene, Mood::RainDusk);
    scene.wet = 0.75f;
    floor_of(scene, cobbles(scene));
    auto styles = town_styles(scene);
    const float z = 10;
    struct Front {
        float x, wide;
        uint32_t paint, awning;
        int style;
    };
    for (const Front& f : {Front{1.5f, 9.0f, 0x2f5148, 0xb8473a, 3}, Front{10.2f, 8.2f, 0x5a3a2c, 0x3c5f8a, 1},
                           Front{18.2f, 7.6f, 0x3c4658, 0xc98a3c, 2}, Front{26, 7.8f, 0x6a3430, 0x3f7a66, 0}}) {
        // A copy, so the changes below do not leak into other houses of the same style.
        House h = styles[size_t(f.style)];
        h.wide = f.wide;
        h.deep = 10;
        h.floors = 2;
        h.high = 6.2f;
        h.foot = 0;
        h.door = false;
        // The dwelling sits on top of the shop, which is why its height is 3.65 and it has no
        // door. With a depth of 10, z + 5 brings its face to the shopfront's line. The widths
        // leave 0.1 between neighbours: the first ends at x 6, the second starts at 6.1.
        build(scene, house(h, uint32_t(f.x) + 3), {{f.x, 3.65f, z + 5}});
        build(scene, shopfront(scene, f.wide - 0.1f, f.paint, f.awning, uint32_t(f.wide * 10)), {{f.x, 0, z}});
    }
    for (int i = 0; i < 5; ++i) {
        House h = styles[size_t(i)];
        h.floors = 3;
        h.high = 9;
        h.deep = 11;
        h.wide = 9;
        build(scene, house(h, uint32_t(i) + 70), {{-12, 0, 24 + i * 9.1f}, -pi / 2});
    }
    for (int i = 0; i < 4; ++i) {
        House h = styles[size_t(i) + 1];
        h.floors = 3;
        h.high = 9;
        h.deep = 11;
        h.wide = 8;
        build(scene, house(h, uint32_t(i) + 80), {{-19 + i * 8.1f, 0, 78}});
    }
    // x also supplies the seed and the turn. Adding 9 keeps the seed positive, since converting a
    // negative float to unsigned is undefined: x = -1.6 gives 4.
    for (auto [x, deep] : {std::array{-1.6f, 8.1f}, {3.3f, 7.9f}, {5.4f, 8.4f}})
        build(scene, cafe_table(scene, uint32_t(x * 3 + 9)), {{x, 0, deep}, x});
    const Material pot = scene.look({hex(0xa85c3c), hex(0x8c4a30)}),
                   leaf = scene.look({hex(0x4c7a45), hex(0x35603a), Grain::Leaf, 0.1f, 0, 0, 0.35f});
    for (float x : {-2.9f, 0.35f, 5.9f})
        build(scene, potted_plant(pot, leaf, uint32_t(x + 5)), {{x, 0, 9.55f}, x, 3.4f});
    const Piece lamp = street_lamp(scene, 3.5f, lamplight * 4.5f);
    for (auto [x, deep] : {std::array{-5.2f, 9.5f}, {7.4f, 6.5f}, {-6.0f, 22.0f}, {-6.4f, 34.0f}})
        build(scene, lamp, {{x, 0, deep}});
    // The ends repeat the positions of the first two lamps above, so the string hangs from their
    // posts only while both stay in step.
    light_string(scene, {-5.2f, 3.5f, 9.5f}, {7.4f, 3.4f, 6.5f}, 0.8f, 18, Vec3(1, 0.6f, 0.25f) * 0.35f, 0.05f);
}

void forest_cabin(Scene& scene) {
    scene.eye = {{0, 2.2f, -4}, 0, 54, 0.36f};
    mood(scene, Mood::RainyDay);
    scene.sky.stops = {{-0.1f, hex(0x90a6a8)},
                       {0.05f, hex(0x88a0a4)},
                       {0.25f, hex(0x6c868e)},
                       {0.6f, hex(0x4c6470)},
                       {0.95f, hex(0x3c5260)}};
    scene.air.haze = 0.0024f;
    scene.air.height = 30;
    scene.wet = 0;
    scene.rain = 0.75f;
    scene.finish.flakes = 0;
    scene.finish.exposure = 2.1f;
    scene.sky.cloud = 1;
    scene.sky.cloud_lit = hex(0x7c8c90);
    scene.sky.cloud_shade = hex(0x4c5e66);
    scene.sky.key = unit(Vec3(-0.4f, 0.8f, -0.5f));
    scene.sky.light = hex(0xb8ccd0) * 0.30f;
    water(scene, hex(0x1c3434), 0.02f);
    auto pond = [](float x, float z) {
        return std::hypot((x + 3.0f) / 12, (z - 11) / 8) + 0.12f * noise(x * 0.25f, z * 0.25f, 4) - 1;
    };
    // The bed levels out at -1.2 and the bank at 0.50, about 0.31 past the edge. Behind z 42 the
    // land climbs 0.14 per unit, 7 by z 92, and so raises the forest behind the cabin.
    plain_land(scene, 0x4f6a38, 0x4c4432, 500, [=](float x, float z) {
        const float off = pond(x, z);
        return off < 0 ? std::max(-1.2f, 2.5f * off)
                       : std::min(0.50f, 1.6f * off) + 0.8f * fbm(x * 0.08f, z * 0.08f, 3, 5) * smooth(0.1f, 1, off) +
                             0.14f * std::max(0.0f, z - 42) + 0.02f * std::fabs(x);
    });
    House h = cabin(scene, 0x8a5c3c);
    h.wall = h.upper = scene.look({hex(0x8a5c3c), hex(0x5e3d28), Grain::Planks, 0.28f});
    h.wood = scene.look({hex(0x4a3224), hex(0x38261c)});
    h.roof = scene.look({hex(0x5a5244), hex(0x3c362e), Grain::Tiles, 0.28f, 1, 0, 0, 0, hex(0x5e7838)});
    h.wide = 7.5f;
    h.deep = 8.5f;
    h.lit = 1;
    h.over = 1;
    h.pitch = 0.85f;
    h.shine = h.shine * 1.2f;
    const Place at{{7, scene.ground(7, 27), 27.5f}, 0.42f};
    build(scene, house(h, 4), at);
    // chimney_top() gets the same house and the same 4 as house() above, and at.point() carries
    // the result into the world. A different number in one of them could part the smoke from its
    // chimney.
    scene.smoke.push_back({at.point(chimney_top(h, 4)), 9, {4, 0, 0}, hex(0xa8b8bc)});
    const Material wood = scene.look({hex(0x6a5444), hex(0x4c3c30), Grain::Planks, 0.2f});
    scene.still.box({1.2f, 0.42f, 12}, {2.9f, 0.54f, 21.5f}, wood);
    for (float z : {12.3f, 15.5f, 18.5f})
        for (float x : {1.3f, 2.8f}) scene.still.rod({x, -1, z}, {x, 0.95f, z}, 0.08f, 0.07f, wood);
    build(scene, storm_lantern(scene, 0.62f, lamplight * 1.1f), {{2.45f, 0.54f, 12.7f}});
    build(scene, boat(scene.look({hex(0xb0503a), hex(0x8c3c2c)}), wood, 4.2f), {{-0.4f, 0, 13.4f}, 0.5f});
    auto dry = [=](float x, float z) { return pond(x, z) > 0.03f; };
    // Ground kept free of grass and flowers: a circle of 6 around the cabin, and a lane from x 2.1
    // to 4.9 in front of it.
    auto yard = [](float x, float z) {
        return std::hypot(x - 7, z - 27) < 6 || (std::fabs(x - 3.5f) < 1.4f && z < 27);
    };
    plant(scene, grass(scene, 0x7c9a4c, 0x4c7038, 0.42f),
          {.count = 9000, .near = 3, .far = 55, .edge = 9, .smallest = 0.5f, .sink = 0.02f, .seed = 5},
          [&](float x, float z) { return dry(x, z) && !yard(x, z); });
    plant(scene, grass(scene, 0x8aa058, 0x5a743c, 1.3f, 60),
          {.count = 420, .near = 3, .far = 25, .edge = 9, .sink = 0.02f, .seed = 6}, [&](float x, float z) {
              // Tall grass stands on both sides of the water's edge but leaves x from -1 to 5
              // open, where the boat and the landing stage are.
              const float off = pond(x, z);
              return off > -0.08f && off < 0.08f && (x < -1 || x > 5) && noise(x * 0.5f, z * 0.5f, 9) > 0;
          });
    const Material stone =
        scene.look({hex(0x84847c), hex(0x50524a), Grain::Plain, 0.25f, 0.9f, 0, 0, 0, hex(0x64803c)});
    plant(
        scene, boulders(scene, stone, 0.5f),
        {.count = 5000, .near = 4, .far = 30, .edge = 9, .smallest = 0.15f, .largest = 0.9f, .sink = 0.05f, .seed = 7},
        [&](float x, float z) {
            return std::fabs(pond(x, z)) < 0.035f && std::fabs(x - 2) > 1.6f && noise(x * 0.4f, z * 0.4f, 6) > -0.1f;
        });
    const Vec3 door = at.point({0, 0, -5.6f});
    const auto slabs = boulders(scene, stone, 0.62f);
    // t runs from 0 to 1, so the first slab lies just past the end of the stage at z 21.5 and the
    // last at the point in front of the door. Odd ones shift by 0.12 to break the line. boulders()
    // has to return at least six shapes.
    for (int i = 0; i < 6; ++i) {  // from the landing stage to the door
        const float t = i / 5.0f, x = mix(2.1f, door.x, t) + 0.12f * float(i & 1), z = mix(21.9f, door.z, t);
        scene.put(slabs[size_t(i)], {scene.on_ground(x, z, 0.02f), float(i), {1, 0.22f, 0.9f}});
    }
    plant(scene, flowers(scene, 0xf4f0e4, 0.42f, 9),
          {.count = 420, .near = 4, .far = 32, .edge = 9, .sink = 0.02f, .seed = 12},
          [&](float x, float z) { return dry(x, z) && !yard(x, z) && noise(x * 0.25f, z * 0.25f, 3) > 0.05f; });
    OldTree alder;
    alder.bark = scene.look({hex(0x6c6456), hex(0x322a22), Grain::Bark, 0.10f, 1, 0, 0, 0, hex(0x64803c)});
    alder.leaf_look = scene.look({hex(0x9cbc58), hex(0x5c8c44), Grain::Leaf, 1.6f, 0, 0, 0.5f});
    alder.height = 10;
    alder.radius = 0.22f;
    alder.crook = 1.2f;
    alder.clear = 0.20f;
    alder.reach = 0.36f;
    alder.leaves = 80000;
    alder.boughs = 30;
    alder.leaf = 0.045f;
    std::vector<int> alders;
    // Three shapes are made once and reused for six trees. The choice is the whole part of z
    // modulo 3, so z 20.5 takes shape 2 and z 30 shape 0; moving a tree in depth can change its
    // form.
    for (uint32_t i = 0; i < 3; ++i) alders.push_back(scene.shape(old_tree(alder, 70 + i)));
    for (auto [x, z, size] : {std::array{-9.6f, 20.5f, 1.1f},
                              {-14.5f, 25.0f, 1.0f},
                              {-4.5f, 30.0f, 0.9f},
                              {16.5f, 25.0f, 1.1f},
                              {20.0f, 33.0f, 1.2f},
                              {-20.0f, 34.0f, 1.2f}})
        scene.put(alders[size_t(z) % 3], {scene.on_ground(x, z, -0.05f), x, size});
    plant(scene, pines(scene, 15, 1, 0.10f, 2.4f), {.count = 2600, .near = 32, .far = 260, .smallest = 0.7f, .seed = 4},
          [&](float x, float z) { return dry(x, z) && std::hypot((x - 3) / 19, (z - 24) / 16) > 1; });
}

void tram_boulevard(Scene& scene) {
    scene.eye = {{0.6f, 2.5f, 0}, -0.02f, 58, 0.38f};
    mood(scene, Mood::RainDusk);
    scene.wet = 0.8f;
    floor_of(scene, scene.look({hex(0x5c5c66), hex(0x484852), Grain::Plain, 0.6f}));
    const auto styles = town_styles(scene);
    street(scene, {.half = 13, .from = 4, .to = 170, .shops_to = 60, .floors = 3, .seed = 14}, styles);
    const Material rail = scene.look({hex(0x9a9ca6), hex(0x8a8c96), Grain::Plain, 1, 0, 0, 0, 0.7f}),
                   kerb = scene.look({hex(0x8a8680), hex(0x6e6a66), Grain::Stone, 0.7f}),
                   wire = scene.look({hex(0x1a1a20)});
    // Each track has two rails 0.72 to either side of its centre and a wire above. The trams below
    // use the same -2.6 and 2.2 and must move with the tracks.
    for (float track : {-2.6f, 2.2f}) {
        for (float x : {track - 0.72f, track + 0.72f})
            scene.still.box({x - 0.04f, -0.1f, -5}, {x + 0.04f, 0.012f, 200}, rail);
        scene.still.rod({track, 5.3f, -5}, {track, 5.3f, 200}, 0.016f, 0.016f, wire, 4);
    }
    // On the left side s turns 6.2 and 13 into -6.2 and -13, so min() and max() put the smaller x
    // into the first corner for both pavements.
    for (float s : {-1.0f, 1.0f})
        scene.still.box({std::min(s * 6.2f, s * 13), -0.2f, -5}, {std::max(s * 6.2f, s * 13), 0.14f, 200}, kerb);
    build(scene, tram(scene, 0xb03a30), {{-2.6f, 0, 15}});
    build(scene, tram(scene, 0xb03a30), {{2.2f, 0, 74}});
    const auto trees = leafy(scene, 0xa8a048, 0x6a7a3a, 8.5f);
    const Piece lamp = street_lamp(scene, 4.4f, lamplight * 6);
    for (int i = 0; i < 16; ++i)
        for (float s : {-1.0f, 1.0f}) {
            const float z = 11 + i * 10.0f;
            scene.put(trees[size_t(i) % 3], {{s * 8.2f, 0.1f, z}, i * 1.7f + s, 0.95f}, 0.1f * s);
            build(scene, lamp, {{s * 7, 0.14f, z + 5}});
        }
}

void autumn_park(Scene& scene) {
    scene.eye = {{0, 2.2f, 0}, 0, 56, 0.36f};
    mood(scene, Mood::RainyDay);
    scene.sky.stops = {{-0.1f, hex(0xc8b8a8)},
                       {0.05f, hex(0xbcb2aa)},
                       {0.25f, hex(0x949aa6)},
                       {0.6f, hex(0x6c7a90)},
                       {0.95f, hex(0x566880)}};
    scene.air.haze = 0.005f;
    scene.air.height = 60;
    scene.wet = 0.75f;
    auto path = [](float z) { return 4.5f * std::sin(z * 0.055f); };
    // Level to 2.1 on either side of the path, with bumps fading in over the next 5 units. The
    // paving is 2.15 wide to each side and flat, so higher ground in the middle would poke through
    // it.
    plain_land(scene, 0x7d8a48, 0x6a5c40, 500, [=](float x, float z) {
        const float off = std::fabs(x - path(z)) - 2.1f;
        return 0.10f * smooth(0, 0.4f, off) + 0.35f * fbm(x * 0.07f, z * 0.07f, 3, 5) * smooth(0, 5, off);
    });
    const Material paving = scene.look({hex(0x77747a), hex(0x5c5a62), Grain::Plain, 0.5f});
    // Each strip ends on the two points where the next begins, since both use path() at the same
    // z, so the bends show no gaps.
    for (float z = -4; z < 140; z += 1)
        scene.still.quad({path(z) - 2.15f, 0.03f, z}, {path(z) + 2.15f, 0.03f, z}, {path(z + 1) + 2.15f, 0.03f, z + 1},
                         {path(z + 1) - 2.15f, 0.03f, z + 1}, paving);
    std::vector<int> trees;
    for (auto [a, b] : {std::array<uint32_t, 2>{0xf0a030, 0xd9772a}, {0xe0562a, 0xb83a24}, {0xf2c544, 0xd99a2e}})
        for (int k : leafy(scene, a, b, 11, 120000, 0.0055f, 6)) trees.push_back(k);
    plant(scene, trees, {.count = 400, .near = 12, .far = 260, .edge = 8, .smallest = 0.75f, .seed = 5},
          [&](float x, float z) { return std::fabs(x - path(z)) > 4.6f; });
    const Piece lamp = street_lamp(scene, 3.3f, lamplight * 3.6f),
                seat = bench(scene.look({hex(0x8a5a3a), hex(0x6c442c)}), scene.look({hex(0x22252b)}));
    for (int i = 0; i < 12; ++i) {
        // Lamps change sides with each step. The bench stands 2.4 further on and takes path()
        // again at its own z, or it would drift off the edge in a bend; s * pi / 2 turns it with
        // its side.
        const float z = 9 + i * 8.5f, s = i & 1 ? 1.0f : -1.0f, x = path(z) + s * 2.7f;
        build(scene, lamp, {{x, 0.1f, z}});
        build(scene, seat, {{path(z + 2.4f) + s * 2.8f, 0.08f, z + 2.4f}, s * pi / 2 + 0.1f});
    }
    plant(scene, grass(scene, 0x9aa050, 0x6c7c3c, 0.28f),
          {.count = 5000, .near = 4, .far = 40, .edge = 7, .sink = 0.02f, .seed = 8},
          [&](float x, float z) { return std::fabs(x - path(z)) > 2.5f; });
    scene.litter = 0.22f;
    scene.litter_a = hex(0xf0a030);
    scene.litter_b = hex(0xc8502a);
}

void mountain_village(Scene& scene) {
    scene.eye = {{0, 18, -12}, 0, 50, 0.50f};
    mood(scene, Mood::RainyDay);
    scene.air.haze = 0.0011f;
    scene.air.height = 900;
    scene.sky.cloud = 0;
    auto lane = [](float z) { return 8 * std::sin(z * 0.022f); };
    ridge(
        scene, {{-1000, 2500, 900, 1700}, {1200, 2900, 1050, 1900}, {100, 4600, 1000, 2200}}, 91,
        [=](float x, float z) {
            // The valley floor is free of slope for 12 units on either side of the lane. Beyond it
            // the sides rise with the square of the distance, 28 at off = 100, and the reversed
            // smooth() edges fade this climb out between 120 and 420, so the slopes do not grow
            // without limit behind the village.
            const float off = std::max(0.0f, std::fabs(x - lane(z)) - 12);
            return 0.05f * z + 0.0028f * off * off * smooth(420, 120, off) +
                   1.2f * fbm(x * 0.03f, z * 0.03f, 3, 6) * smooth(4, 14, off);
        },
        0x6a8c4a, 0x6c6e6c);
    const Material road = scene.look({hex(0x6a6a70), hex(0x54545c), Grain::Plain, 0.6f});
    // Corners are laid on the ground and raised by 0.07, enough to keep the road from sinking into
    // the terrain where it bends between samples.
    for (float z = 0; z < 300; z += 2)
        scene.still.quad(scene.on_ground(lane(z) - 2.6f, z, 0.07f), scene.on_ground(lane(z) + 2.6f, z, 0.07f),
                         scene.on_ground(lane(z + 2) + 2.6f, z + 2, 0.07f),
                         scene.on_ground(lane(z + 2) - 2.6f, z + 2, 0.07f), road);
    std::vector<House> styles;
    for (uint32_t c : {0xe4dccc, 0xd2b48c, 0xc8a494}) styles.push_back(chalet(scene, c));
    // By reference, so the new cladding and roofs stay in the list that the loop below copies
    // from.
    for (House& style : styles) {
        style.upper = scene.look({hex(0x94684a), hex(0x6c4a34), Grain::Planks, 0.22f});
        style.roof = scene.look({hex(0x6c7886), hex(0x525e6c), Grain::Tiles, 0.3f});
    }
    Rng r(17);
    for (int row = 0; row < 9; ++row)
        for (float s : {-2.1f, -1.0f, 1.0f, 2.1f}) {
            // The values of s put houses about 13 and 27 units from the lane. The inner rows are
            // complete, while the outer ones lose roughly two places in five.
            if (std::fabs(s) > 2 && r() < 0.4f) continue;
            const float z = 34 + row * 25 + r.about(4), x = lane(z) + s * 13 + r.about(2);
            House h = styles[size_t(r() * 3) % 3];
            h.wide = r.in(8, 10);
            h.deep = r.in(9, 12);
            h.balcony = r() < 0.7f;
            h.lit = 0.7f;
            h.shine = h.shine * 0.7f;
            build(scene, house(h, uint32_t(row * 10 + s * 3 + 50)),
                  {scene.on_ground(x, z), (s > 0 ? 1 : -1) * r.in(0.3f, 1.2f)});
        }
    build(scene, church(styles[0], 19, 3), {scene.on_ground(-15, 150), 0.3f});
    const Piece lamp = street_lamp(scene, 3.8f, lamplight * 6);
    for (int i = 0; i < 14; ++i) {
        const float z = 14 + i * 15, x = lane(z) + (i & 1 ? 3.6f : -3.6f);
        build(scene, lamp, {scene.on_ground(x, z)});
    }
    scene.finish.exposure = 1.7f;
    // Forest keeps about 46 units from the lane with a ragged edge, but past z 255 it closes
    // across the valley, behind the last row of houses near z 234.
    plant(scene, pines(scene, 14), {.count = 3400, .near = 20, .far = 900, .seed = 8},
          [&](float x, float z) { return std::fabs(x - lane(z)) > 46 + 12 * noise(z * 0.03f, 3) || z > 255; });
    plant(scene, grass(scene, 0x9ab860, 0x6a9044, 0.5f),
          {.count = 5000, .near = 6, .far = 60, .edge = 8, .sink = 0.03f, .seed = 8},
          [&](float x, float z) { return std::fabs(x - lane(z)) > 3.2f; });
}

void rain_window(Scene& scene) {
    scene.eye = {{0, 1.40f, -1.62f}, 0, 56, 0.44f, 0.005f, 2.75f};
    const Room o = room(scene, look_out(old_town, 1280, 12), true);
    // The sill's height and the window's depth come from the room, and the objects below are set
    // relative to both, so they follow if the room changes.
    const float low = o.low, z = o.z;
    const Material pages = scene.look({hex(0xe9dcc2), hex(0xcdbd9f), Grain::Planks, 0.004f});
    const Piece cat =
        sleeping_cat(scene.look({hex(0xdcae80), hex(0xa66e40), Grain::Fur, 0.040f, 0, 0, 0.1f}),
                     scene.look({hex(0xf0dcc0), hex(0xe6cfb0)}), scene.look({hex(0x3a2018), hex(0x3a2018)}));
    build(scene, cat, {{0.98f, low + 0.052f, z - 0.31f}, 0.12f, 1.18f});
    build(scene,
          cat_bed(scene.look({hex(0x86a4a8), hex(0x6c8c92), Grain::Plain, 0.03f}),
                  scene.look({hex(0xd8c4a4), hex(0xc8b290), Grain::Plain, 0.05f})),
          {{0.99f, low, z - 0.32f}, 0, {0.74f, 0.8f, 0.56f}});
    build(scene,
          mug(scene, scene.look({hex(0xe8dccb), hex(0xd9cbb8), Grain::Plain, 0.1f, 0, 0, 0, 0.25f}), hex(0x5a2c12)),
          {{-0.13f, low, z - 0.40f}, -0.5f, 1.15f});
    // Starts at the mug's x and z and 0.10 above the sill, so steam and mug must be moved
    // together.
    scene.smoke.push_back({{-0.13f, low + 0.10f, z - 0.40f}, 0.26f, {0.03f, 0, 0}, Vec3(0.45f, 0.42f, 0.42f)});
    build(scene,
          potted_plant(scene.look({hex(0xb5643f), hex(0x9c5434)}),
                       scene.look({hex(0x4c7a45), hex(0x35603a), Grain::Leaf, 0.1f, 0, 0, 0.35f}), 3),
          {{-1.15f, low, z - 0.30f}, 0, 1.35f});
    float y = low;
    // Bits of the colour choose thickness, shift and turn. For these three they agree: each book
    // is 0.040 thick, and the scale of 1.05 makes it 0.042, which is why y grows by t * 1.05. The
    // stack ends 0.126 above the sill.
    for (uint32_t c : {0x34506b, 0xa9583a, 0x4f6b4a}) {
        const float t = 0.030f + 0.010f * ((c >> 3) & 1);
        build(scene, book(scene.look({hex(c), hex(c) * 0.8f, Grain::Plain, 0.1f}), pages, t),
              {{-0.56f + 0.012f * ((c >> 1) & 1), y, z - 0.36f}, 0.25f - 0.2f * ((c >> 1) & 3), 1.05f});
        y += t * 1.05f;
    }
    // y now holds the top of the stack, so the lantern rises or falls with the number of books.
    build(scene, paper_lantern(scene, 0.13f, Vec3(1, 0.5f, 0.2f) * 0.10f), {{-0.56f, y + 0.155f, z - 0.36f}});
}

}  // namespace

// The names are paired with plain function pointers, so a recipe runs when its caller chooses it,
// not while the list is built.
std::vector<Recipe> rain_recipes() {
    return {{"rain-window-cozy", rain_window},
            {"rain-old-town-evening", old_town},
            {"rainy-cafe", cafe},
            {"rain-forest-cabin", forest_cabin},
            {"rain-tram-boulevard", tram_boulevard},
            {"rain-autumn-park", autumn_park},
            {"rain-mountain-village", mountain_village}};
}
