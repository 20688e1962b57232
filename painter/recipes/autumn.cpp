/*
 * Paints autumn scenes, each by a function that fills the Scene it is given, starting from a mood
 * and then adjusting sky, air and finish. Each scene describes its path, lane, stream, road or
 * shore as a function of one coordinate, or its hills as one height function, and uses it both to
 * shape the land and to keep plants and buildings in place. The land must be set before ground()
 * or on_ground() is asked. Random draws come from locally seeded generators, so inserting a draw
 * moves whatever follows in that scene. autumn_recipes() hands the functions out by name.
 */
#include "recipes.h"

namespace {

// Shapes for three colour pairs, in that order, in one list. countryside_dawn() draws an index
// below nine from it, so it counts on three shapes from each leafy() call.
std::vector<int> autumn_woods(Scene& scene, float height, int leaves = 26000, float leaf = 0.0115f, int boughs = 4) {
    std::vector<int> woods;
    for (auto c : {std::array<uint32_t, 2>{0xf0a030, 0xd9772a}, {0xe0562a, 0xb83a24}, {0xf2c544, 0xd99a2e}})
        for (int kind : leafy(scene, c[0], c[1], height, leaves, leaf, boughs)) woods.push_back(kind);
    return woods;
}

void misty_forest(Scene& scene) {
    scene.eye = {{0, 1.9f, 0}, 0, 50, 0.34f};
    mood(scene, Mood::MistyMorning);
    scene.sky.stops = {{-0.1f, hex(0xb4bcae)},
                       {0.05f, hex(0xb8c0b0)},
                       {0.20f, hex(0xa4b4a4)},
                       {0.5f, hex(0x8cb0bc)},
                       {0.95f, hex(0x6c9cbc)}};
    scene.sky.sun = unit(Vec3(0.16f, 0.20f, 1));
    scene.sky.sun_glow = hex(0xffac50) * 0.34f;
    scene.sky.sun_width = 0.32f;
    // The key is a direction of its own, higher and further to the side than the sun set above.
    // Moving one does not move the other.
    scene.sky.key = unit(Vec3(0.34f, 0.34f, 0.9f));
    scene.sky.light = hex(0xffcc88) * 3.6f;
    scene.air.haze = 0.0080f;
    scene.air.height = 30;
    scene.air.tint = {0.70f, 0.86f, 0.92f};
    // The bends fade in between z 2 and 14, so the path starts straight at x 0.8 before the eye.
    // The square term then draws it to the right, by 10 m at z 50.
    auto path = [](float z) { return 0.8f + 3.4f * std::sin(z * 0.075f - 0.2f) * smooth(2, 14, z) + 0.004f * z * z; };
    // The path is pressed 0.16 into the ground. The fourth power gives the trough a flat floor and
    // steep sides: 1.2 m from the middle about 0.06 is left. Roughness starts 1 m off the path and
    // is full at 5 m. The height function copies `path`, so it can outlive this call.
    plain_land(scene, 0x7c6844, 0x5a4c3c, 400, [=](float x, float z) {
        return 0.9f * fbm(x * 0.05f, z * 0.05f, 3, 5) * smooth(1, 5, std::fabs(x - path(z))) +
               0.05f * std::fabs(x - path(z)) - 0.16f * std::exp(-std::pow((x - path(z)) / 1.2f, 4.0f)) + 0.02f * z;
    });
    OldTree beech;
    beech.bark = scene.look({hex(0x7c7468), hex(0x37302a), Grain::Bark, 0.11f, 1, 0, 0, 0, hex(0x66803a)});
    std::vector<int> beeches;
    for (auto c : {std::array<uint32_t, 2>{0xf8bc40, 0xd89034}, {0xf09038, 0xc86428}, {0xd8c850, 0xa8a03c}}) {
        beech.leaf_look = scene.look({hex(c[0]), hex(c[1]), Grain::Leaf, 1.6f, 0, 0, 0.8f});
        // Three sizes for each colour, 19, 21 and 23 high, with thicker trunks and more clear stem
        // as they grow.
        for (uint32_t i = 0; i < 3; ++i) {
            beech.height = 19 + 2.0f * i;
            beech.radius = 0.30f + 0.07f * i;
            beech.crook = 1.1f;
            beech.clear = 0.32f + 0.04f * i;
            beech.leaves = 34000;
            beech.leaf = 0.062f;
            // The seed comes from the colour: the remainders are 20, 10 and 6, so with i added the
            // nine beeches get nine different seeds. A new colour should keep clear of those runs.
            beeches.push_back(scene.shape(old_tree(beech, c[0] % 50 + i)));
        }
    }
    // Measured straight across in x, not at right angles to the path, so in a bend the true
    // distance is smaller.
    auto off = [=](float x, float z) { return std::fabs(x - path(z)); };
    plant(
        scene, beeches,
        {.count = 1500, .near = 8, .far = 230, .edge = 9, .smallest = 0.8f, .largest = 1.2f, .apart = 4.8f, .seed = 16},
        [&](float x, float z) {
            // Two places stay open: a glade from z 55 to 105 and the ground right before the eye.
            // Elsewhere the trees also keep off the path, by 3 m near the eye and 5 m at z 200.
            const bool glade = z > 55 && z < 105, before_the_eye = z < 12 && x > -7 && x < 8;
            return off(x, z) > 3 + 0.01f * z && !glade && !before_the_eye;
        });
    // Copied after the loop, so the bushes take the bark and the last of the three leaf colours.
    // Fields not set below also keep the values of the largest beech.
    OldTree bush = beech;
    bush.height = 2.6f;
    bush.radius = 0.022f;
    bush.crook = 0.4f;
    bush.clear = 0.10f;
    bush.reach = 0.5f;
    bush.rise = 0.9f;
    bush.boughs = 9;
    bush.leaves = 2600;
    bush.leaf = 0.045f;
    plant(scene, {scene.shape(old_tree(bush, 3)), scene.shape(old_tree(bush, 4))},
          {.count = 70, .near = 13, .far = 90, .edge = 9, .smallest = 0.35f, .largest = 0.8f, .sink = 0.05f, .seed = 7},
          [&](float x, float z) { return off(x, z) > 2.6f; });
    plant(scene, grass(scene, 0x9cae54, 0x5c7c40, 0.34f),
          {.count = 5000, .near = 3, .far = 60, .edge = 7, .smallest = 0.5f, .sink = 0.02f, .seed = 8},
          [&](float x, float z) { return off(x, z) > 1.4f && noise(x * 0.35f, z * 0.35f, 3) > 0.08f; });
    plant(scene, fallen_leaves(scene, 0xf0ac40, 0xb86430, 0.055f),
          {.count = 5000, .near = 2.5f, .far = 50, .edge = 5, .sink = -0.01f, .seed = 9},
          [](float, float) { return true; });
    scene.finish.rays = 0.45f;
    scene.finish.exposure = 1.25f;
    scene.finish.saturation = 1.2f;
}

void alpine_village(Scene& scene) {
    scene.eye = {{0, 15, -12}, 0, 50, 0.42f};
    mood(scene, Mood::GoldenEvening);
    scene.sky.stops = {{-0.1f, hex(0xffd8a0)}, {0.03f, hex(0xfccfa0)}, {0.10f, hex(0xe8c0ac)},
                       {0.22f, hex(0xa8b4cc)}, {0.45f, hex(0x6c9ccc)}, {0.95f, hex(0x3c70b0)}};
    scene.sky.sun = unit(Vec3(-0.9f, 0.16f, 0.6f));
    scene.sky.key = unit(Vec3(-0.88f, 0.34f, 0.10f));
    scene.sky.light = hex(0xffbc78) * 1.45f;
    scene.air.haze = 0.00007f;
    scene.air.mist = 0.0006f;
    scene.air.mist_height = 30;
    scene.snow_line = 560;
    // The lane sways 7 m to either side. The houses, church, maples and open meadow are all
    // measured from it, so a change here moves the village as a whole.
    auto lane = [](float z) { return 7 * std::sin(z * 0.022f + 0.4f); };
    ridge(
        scene, {{-1500, 4300, 900, 2200}, {1100, 5000, 1050, 2400}, {3300, 5400, 850, 2200}, {-3900, 6000, 850, 2400}},
        122,
        [=](float x, float z) {
            // The valley floor is flat for 26 m on both sides of the lane, and `off` counts from
            // there. The sides rise with its square, 21 m at off = 100, and this rise fades out
            // between 140 and 480 so that it does not run on without end.
            const float off = std::max(0.0f, std::fabs(x - lane(z)) - 26);
            return 0.045f * z + 0.0021f * off * off * smooth(480, 140, off) +
                   1.4f * fbm(x * 0.025f, z * 0.025f, 3, 6) * smooth(4, 14, off);
        },
        0x93a048, 0x77706a);
    const Material earth = scene.look({hex(0xc0a070), hex(0x9c8058), Grain::Plain, 0.7f});
    // Each piece ends on the lane at z + 2, exactly where the next one begins, so the bends leave
    // no cracks. It lies 0.06 above the ground to stay visible.
    for (float z = 0; z < 250; z += 2)
        scene.still.quad(scene.on_ground(lane(z) - 1.5f, z, 0.06f), scene.on_ground(lane(z) + 1.5f, z, 0.06f),
                         scene.on_ground(lane(z + 2) + 1.5f, z + 2, 0.06f),
                         scene.on_ground(lane(z + 2) - 1.5f, z + 2, 0.06f), earth);
    std::vector<House> styles;
    for (uint32_t c : {0xf0e8da, 0xe8d0ac, 0xe0c4b0}) styles.push_back(chalet(scene, c));
    for (House& style : styles) {  // weathered by the sun
        style.upper = scene.look({hex(0xa8744a), hex(0x7c5434), Grain::Planks, 0.22f});
        style.roof = scene.look({hex(0x9a6a54), hex(0x785042), Grain::Tiles, 0.3f});
    }
    Rng r(23);
    // The first number is the distance from the lane, negative to the left. Its sign also picks
    // the way the house is turned, so the two sides mirror each other.
    for (auto [side, z] : {std::array{14.0f, 56.0f},
                           {-33.0f, 66.0f},
                           {-14.0f, 80.0f},
                           {34.0f, 82.0f},
                           {13.0f, 94.0f},
                           {-31.0f, 106.0f},
                           {-13.0f, 120.0f},
                           {32.0f, 124.0f},
                           {-29.0f, 146.0f},
                           {13.0f, 152.0f},
                           {-12.0f, 164.0f},
                           {31.0f, 166.0f},
                           {14.0f, 186.0f},
                           {-27.0f, 188.0f}}) {
        const float x = lane(z) + side + r.about(1.5f);
        // A copy, so the size and the halved shine of one house do not pass to the next. The
        // remainder keeps the index inside the three styles even if the draw gave a full 1.
        House h = styles[size_t(r() * 3) % 3];
        h.wide = r.in(8, 10);
        h.deep = r.in(9, 11.5f);
        h.balcony = r() < 0.7f;
        h.lit = 0.45f;
        h.shine = h.shine * 0.5f;
        const Vec3 at = scene.on_ground(x, z);
        build(scene, house(h, uint32_t(z)), {at, (side > 0 ? 1 : -1) * r.in(0.2f, 0.9f)});
        if (r() < 0.2f) scene.smoke.push_back({at + Vec3(1.5f, 11, 0), 13, {7, 0, 0}, hex(0xb8b0b8)});
    }
    build(scene, church(styles[0], 17, 3), {scene.on_ground(lane(122) + 15, 124), 0.35f});
    std::vector<int> maples;
    for (auto c : {std::array<uint32_t, 2>{0xf0a030, 0xd9772a}, {0xe0562a, 0xb83a24}, {0xf2c544, 0xd99a2e}})
        for (int kind : leafy(scene, c[0], c[1], 8, 30000, 0.0105f, 7)) maples.push_back(kind);
    for (auto [side, z] : {std::array{-6.5f, 62.0f},
                           {5.5f, 74.0f},
                           {23.0f, 68.0f},
                           {-24.0f, 52.0f},
                           {-22.0f, 92.0f},
                           {5.0f, 112.0f},
                           {-6.0f, 138.0f},
                           {24.0f, 146.0f},
                           {40.0f, 104.0f}})
        scene.put(maples[size_t(r() * 9) % 9], {scene.on_ground(lane(z) + side, z, -0.2f), r() * 6, r.in(0.8f, 1.15f)},
                  r.about(0.2f));
    // The height is read at x + 8, half of the 16 given to fence(), so it fits the middle rather
    // than one end.
    for (int i = 0; i < 2; ++i) {
        const float x = i ? 8.0f : -24.0f;
        build(scene, fence(styles[0].wood, 16, 0), {{x, scene.ground(x + 8, 31) - 0.2f, 31}, 0.04f});
    }
    // Shared by larches and pines, so both leave the same clearings. The woods begin 54 m from the
    // lane, give or take the noise, and close across the valley beyond z 225.
    auto slopes = [&](float x, float z) {
        return (std::fabs(x - lane(z)) > 54 + 12 * noise(z * 0.03f, 3) || z > 225) &&
               fbm(x * 0.010f, z * 0.010f, 2, 3) > -0.10f;
    };
    plant(scene, larches(scene, 14), {.count = 3200, .near = 20, .far = 900, .seed = 8}, slopes);
    plant(scene, pines(scene, 14), {.count = 1500, .near = 20, .far = 1000, .seed = 9}, slopes);
    plant(scene, grass(scene, 0xb0b45c, 0x7c9044, 0.4f),
          {.count = 9000, .near = 14, .far = 90, .edge = 9, .sink = 0.02f, .seed = 8},
          [&](float x, float z) { return std::fabs(x - lane(z)) > 1.7f; });
}

void forest_stream(Scene& scene) {
    scene.eye = {{0, 1.7f, 0}, 0, 54, 0.40f};
    mood(scene, Mood::GoldenEvening);
    scene.sky.stops = {{-0.1f, hex(0xe8b878)}, {0.03f, hex(0xe8ba80)}, {0.12f, hex(0xe0b088)},
                       {0.28f, hex(0xb8a8a4)}, {0.55f, hex(0x7f9cba)}, {0.95f, hex(0x4d77a8)}};
    scene.sky.sun = unit(Vec3(0.07f, 0.30f, 1));
    scene.sky.sun_glow = hex(0xffb458) * 0.35f;
    scene.sky.key = unit(Vec3(0.10f, 0.40f, 0.90f));
    scene.sky.light = hex(0xffcc90) * 3.0f;
    scene.air.haze = 0.0038f;
    scene.air.height = 40;
    scene.air.tint = {0.90f, 0.90f, 0.95f};
    water(scene, hex(0x24403c), 0.030f);
    auto stream = [](float z) { return 0.6f + 3.0f * std::sin(z * 0.085f + 0.3f) + 0.0015f * z * z; };
    // A signed distance to the bank: negative in the water, zero at its edge, positive on land.
    // The stream is about 2.6 wide to each side, with noise breaking up the edge. Land, stones,
    // trees, grass and leaves below are all placed by this one value.
    auto off = [=](float x, float z) { return std::fabs(x - stream(z)) - 2.6f + 0.6f * noise(x * 0.5f, z * 0.4f, 3); };
    plain_land(scene, 0x8c6e38, 0x5a4634, 400, [=](float x, float z) {
        const float d = off(x, z);
        // The bed goes down as fast as the distance grows, to 0.7 at most: 0.3 from the edge it is
        // 0.3 deep, 2 m from it 0.7. On land a bank of 0.75 rises within 1.5 m, then the ground
        // climbs gently.
        return d < 0 ? std::max(-0.7f, d)
                     : 0.75f * smooth(0, 1.5f, d) + 0.09f * d + 0.6f * fbm(x * 0.1f, z * 0.1f, 3, 5) * smooth(0, 4, d);
    });
    const Material stone =
        scene.look({hex(0x8c8a80), hex(0x55544c), Grain::Plain, 0.25f, 0.9f, 0, 0, 0, hex(0x74863c)});
    const auto stones = boulders(scene, stone, 0.55f);
    // These stones line the water's edge, from 0.7 in the stream to 0.4 up the bank. The next call
    // reuses the shapes for a few in the middle, where noise gathers them in groups.
    plant(scene, stones,
          {.count = 1500,
           .near = 3.5f,
           .far = 60,
           .wide = 0.3f,
           .edge = 4,
           .smallest = 0.2f,
           .largest = 1.3f,
           .sink = 0.08f,
           .seed = 7},
          [&](float x, float z) { return std::fabs(off(x, z) + 0.15f) < 0.55f; });
    plant(scene, stones,
          {.count = 90, .near = 5, .far = 45, .wide = 0.2f, .edge = 2, .smallest = 0.3f, .sink = 0.0f, .seed = 9},
          [&](float x, float z) { return off(x, z) < -0.8f && noise(x * 0.3f, z * 0.5f, 8) > 0.1f; });
    OldTree maple;
    maple.bark = scene.look({hex(0x80705e), hex(0x34281f), Grain::Bark, 0.10f, 1, 0, 0, 0, hex(0x74863c)});
    std::vector<int> woods;
    for (auto c : {std::array<uint32_t, 2>{0xf0a030, 0xd9772a}, {0xe0562a, 0xb83a24}, {0xf2c544, 0xd99a2e}}) {
        maple.leaf_look = scene.look({hex(c[0]), hex(c[1]), Grain::Leaf, 1.6f, 0, 0, 0.6f});
        for (uint32_t i = 0; i < 3; ++i) {
            maple.height = 12 + 1.5f * i;
            maple.radius = 0.20f + 0.05f * i;
            maple.crook = 1.3f;
            maple.clear = 0.30f;
            maple.reach = 0.32f;
            maple.leaves = 40000;
            maple.leaf = 0.055f;
            // The remainders of the second colours are 18, 8 and 42, so with i added none of the
            // nine seeds repeats.
            woods.push_back(scene.shape(old_tree(maple, c[1] % 60 + i)));
        }
    }
    plant(scene, woods, {.count = 1400, .near = 8, .far = 190, .edge = 8, .smallest = 0.75f, .apart = 4.2f, .seed = 6},
          [&](float x, float z) { return off(x, z) > 1.2f + 0.012f * z; });
    plant(scene, grass(scene, 0xb0a44a, 0x74803c, 0.32f),
          {.count = 6000, .near = 3.2f, .far = 45, .edge = 7, .smallest = 0.5f, .sink = 0.02f, .seed = 8},
          [&](float x, float z) { return off(x, z) > 0.5f && noise(x * 0.4f, z * 0.4f, 3) > 0.05f; });
    // Centred on the stream at z 25. The 8.4 is set against about 5.2 of water, so a wider stream
    // needs a longer bridge.
    build(scene,
          footbridge(scene.look({hex(0x8c6a4c), hex(0x5e4430), Grain::Plain, 0.2f, 1, 0, 0, 0, hex(0x74863c)}), 8.4f),
          {{stream(25), 0.85f, 25}, 0.12f});
    plant(scene, fallen_leaves(scene, 0xf0a838, 0xc8582c, 0.05f),
          {.count = 4500, .near = 2.5f, .far = 45, .edge = 5, .sink = -0.01f, .seed = 9},
          [&](float x, float z) { return off(x, z) > 0.5f; });
    scene.litter = 0.22f;
    scene.litter_a = hex(0xf0a030);
    scene.litter_b = hex(0xc8502a);
    scene.finish.rays = 0.35f;
    scene.finish.exposure = 1.15f;
}

void countryside_dawn(Scene& scene) {
    scene.eye = {{0, 9, 0}, 0, 46, 0.46f};
    mood(scene, Mood::GoldenEvening);
    scene.sky.stops = {{-0.1f, hex(0xf4bca8)}, {0.03f, hex(0xecb0aa)}, {0.11f, hex(0xc8a0b4)},
                       {0.26f, hex(0x849cc4)}, {0.5f, hex(0x5484bc)},  {0.95f, hex(0x3464a4)}};
    scene.sky.sun = unit(Vec3(0.22f, 0.055f, 1));
    scene.sky.sun_glow = hex(0xffa070) * 0.20f;
    scene.sky.moon = 0.85f;
    // The moon takes the sun's place. This copies the direction, so it has to follow the line that
    // sets the sun.
    scene.sky.moon_at = scene.sky.sun;
    scene.sky.moon_colour = hex(0xfff0c8) * 1.6f;
    scene.sky.key = unit(Vec3(0.40f, 0.20f, 0.85f));
    scene.sky.light = hex(0xffb878) * 1.3f;
    scene.air.haze = 0.00018f;
    scene.air.mist = 0.0012f;
    scene.air.mist_height = 7;
    scene.air.tint = {0.80f, 0.92f, 1.12f};
    scene.finish.exposure = 0.95f;
    scene.finish.contrast = 0.4f;
    // Up to z 10 each term is zero, so the eye at 9 really is 9 above the ground. Beyond that the
    // land drops by 3 until z 60, the hills swell up to z 130, larger ones join in up to z 600,
    // and past z 100 it climbs 0.02 a metre.
    auto land = [](float x, float z) {
        const float rolling =
            13 * noise(x * 0.0065f, z * 0.0085f, 5) + 30 * noise(x * 0.0022f + 3, z * 0.0034f, 6) * smooth(150, 600, z);
        return rolling * smooth(20, 130, z) + 0.020f * std::max(0.0f, z - 100) - 3 * smooth(10, 60, z);
    };
    plain_land(scene, 0x9a9448, 0x8a7444, 3500, land);
    const auto woods = autumn_woods(scene, 9, 34000, 0.0100f, 7);
    Rng r(9);
    for (int line = 0; line < 20; ++line) {  // hedgerows between the fields
        // The gaps between hedges widen with distance, by 50, 54, 58 and so on: the first stands
        // at z 120, the second at 170, the eleventh at 800. The tilt is drawn once for each hedge,
        // so its trees stay in line.
        const float z0 = 120 + line * 48.0f + line * line * 2.0f, tilt = r.about(0.30f);
        for (float x = -0.7f * z0; x < 0.7f * z0; x += r.in(2.5f, 6.5f)) {
            const float z = z0 + tilt * x + r.about(3);
            // Noise along the hedge leaves openings in it, and the line number in the second
            // argument gives each hedge its own.
            if (z > 60 && noise(x * 0.012f, line * 3.7f, 3) > -0.05f)
                scene.put(woods[size_t(r() * 9) % 9], {{x, land(x, z) - 0.2f, z}, r() * 6, r.in(0.5f, 1.2f)},
                          r.about(0.2f));
        }
    }
    House farm = cabin(scene, 0x9c4a34);
    farm.wide = 8;
    farm.deep = 15;
    farm.high = 4.6f;
    farm.lit = 0.5f;
    build(scene, house(farm, 3), {{-30, land(-30, 96) - 0.3f, 96}, 0.9f});
    // The same House is changed and built again: the first building is already in the scene, so
    // only the second gets the pale walls and two floors.
    farm.wall = farm.upper = scene.look({hex(0xece0cc), hex(0xd8ccb8), Grain::Plain, 1});
    farm.deep = 9;
    farm.floors = 2;
    farm.high = 5.2f;
    farm.lit = 1;
    build(scene, house(farm, 4), {{-17, land(-17, 102) - 0.3f, 102}, 0.3f});
    scene.smoke.push_back({{-15.5f, land(-17, 102) + 10, 102}, 13, {6, 0, 0}, hex(0xe8d0c4)});
    const Material earth = scene.look({hex(0xb08a5c), hex(0x8c6a44), Grain::Plain, 0.7f}),
                   wood = scene.look({hex(0x7a6450), hex(0x5a4838), Grain::Plain, 0.3f});
    // Runs from x 6 near the eye to about -24 at z 92, where the farm begins. The grass and the
    // wooden fence follow it too.
    auto road = [](float z) { return mix(6.0f, -24.0f, smooth(8, 92, z)) + 3 * std::sin(z * 0.07f); };
    for (float z = 4; z < 92; z += 1) {
        // Each corner takes its own ground height, so the road tilts with the slope. The far
        // corners of one piece are the near corners of the next.
        auto at = [&](float side, float far) {
            return Vec3(road(far) + side, land(road(far) + side, far) + 0.05f, far);
        };
        scene.still.quad(at(-1.3f, z), at(1.3f, z), at(1.3f, z + 1), at(-1.3f, z + 1), earth);
    }
    for (float z = 14; z < 80; z += 2.2f) {
        // The rails run from this post to where the next one will stand, so the 2.2 here must
        // match the step of the loop.
        const Vec3 from = scene.on_ground(road(z) + 2.4f, z), to = scene.on_ground(road(z + 2.2f) + 2.4f, z + 2.2f);
        scene.still.rod(from - Vec3(0, 0.3f, 0), from + Vec3(0, 1.1f, 0), 0.07f, 0.06f, wood, 7);
        for (float high : {0.5f, 0.95f})
            scene.still.rod(from + Vec3(0, high, 0), to + Vec3(0, high, 0), 0.045f, 0.045f, wood, 6);
    }
    Tree maple;
    maple.bark = scene.look({hex(0x4a3a32), hex(0x32261f), Grain::Plain, 0.4f});
    maple.leaf_look = scene.look({hex(0xf2a838), hex(0xd8682a), Grain::Leaf, 1.6f, 0, 0, 0.45f});
    maple.height = 14;
    maple.boughs = 7;
    maple.spread = 0.85f;
    maple.trunk = 0.028f;
    maple.blossom = false;
    maple.leaf = 0.075f;
    maple.leaves = 120000;
    maple.droop = 0;
    scene.still.add(tree(maple, 41), {scene.on_ground(15, 55, -0.2f)});
    const Material hay = scene.look({hex(0xe8c468), hex(0xb88c3c), Grain::Plain, 0.12f});
    for (auto [x, z] :
         {std::array{-10.5f, 30.0f}, {-17.0f, 46.0f}, {19.0f, 52.0f}, {-4.5f, 66.0f}, {30.0f, 76.0f}, {12.0f, 84.0f}}) {
        Mesh bale;
        // The outline gives radius and height, starting and ending at radius 0 so both ends are
        // closed. Starting at -0.7 puts the middle of its 1.4 length at the origin, and the
        // quarter turn below then lays the bale on its side about its centre.
        bale.lathe({0, -0.7f, 0}, {{0, 0}, {0.76f, 0}, {0.84f, 0.08f}, {0.84f, 1.32f}, {0.76f, 1.4f}, {0, 1.4f}}, 28,
                   hay);
        // The centre is raised 0.72 while the radius is 0.84 * 1.05, about 0.88, so the bale rests
        // some 0.16 deep in the grass.
        scene.still.add(bale, {{x, land(x, z) + 0.72f, z}, 0.6f + 0.03f * x, 1.05f, pi / 2});
    }
    plant(scene, grass(scene, 0xd0b45c, 0xa08c48, 0.30f),
          {.count = 14000, .near = 6, .far = 90, .edge = 9, .sink = 0.02f, .seed = 8},
          [&](float x, float z) { return std::fabs(x - road(z)) > 1.5f; });
    scene.finish.rays = 0.2f;
}

void vineyard_sunset(Scene& scene) {
    scene.eye = {{0.3f, 3.6f, 0}, 0.04f, 54, 0.40f};
    mood(scene, Mood::Sunset);
    scene.sky.sun_glow = hex(0xffb050) * 0.5f;
    ridge(
        scene, {{-2200, 5200, 420, 2000}, {800, 6000, 520, 2400}, {3300, 5600, 460, 2200}}, 131,
        [](float x, float z) {
            // A hill of 17 around (42, 190) for the farm to stand on. Only past z 350 does the far
            // country begin to rise, so it does not disturb the vineyard.
            const float hill = std::hypot((x - 42) / 70, (z - 190) / 70);
            return 17 * std::exp(-hill * hill) - 4 * smooth(10, 90, z) +
                   2 * noise(x * 0.012f, z * 0.012f, 4) * smooth(10, 80, z) +
                   (45 + 70 * noise(x * 0.0016f, z * 0.0022f, 7)) * smooth(350, 1500, z);
        },
        0x9a8a4c, 0x7a6a52);
    std::vector<int> vines;
    for (auto c : {std::array<uint32_t, 2>{0xd8a038, 0xa86a28}, {0xb8a844, 0x7f8a38}, {0xc8582c, 0x983c24}})
        for (int k : leafy(scene, c[0], c[1], 1.75f, 3200)) vines.push_back(k);
    const Material post = scene.look({hex(0x8a7560), hex(0x6a5846)});
    Rng r(6);
    for (int row = -46; row <= 46; ++row)
        for (float z = 4; z < 165; z += 0.95f) {
            // The offset of 1.25 leaves the space between two rows open at x 0: rows -1 and 0
            // stand at -1.25 and 1.25, with the eye at 0.3 looking down between them.
            const float x = row * 2.5f + 1.25f;
            // Leaves out vines beyond the sides of a wedge that widens with distance, and those
            // within 26 m of the farm.
            if (std::fabs(x) > 0.62f * z + 5 || std::hypot(x - 42, z - 178) < 26) continue;
            const float y = scene.ground(x, z);
            // Odd rows shift the draw by 0.4, so the rows differ in colour. With draws from 0 to
            // below 1, even rows take shapes 0 to 5 and odd rows 2 to 8. This counts on nine vines
            // in the list.
            scene.put(vines[size_t((r() + (row & 1) * 0.4f) * 6) % 9],
                      {{x, y - 0.05f, z}, r() * 6, {r.in(0.8f, 1.05f), r.in(0.85f, 1.1f), r.in(0.9f, 1.2f)}},
                      r.about(0.3f));
            // A post at each sixth vine, in the near rows only. The quotient runs 4.21, 5.21,
            // 6.21, so the first stands at z 5.9, and the fraction keeps rounding from skipping
            // one.
            if (z < 60 && int(z / 0.95f) % 6 == 0) scene.still.rod({x, y, z}, {x, y + 1.9f, z}, 0.045f, 0.04f, post, 6);
        }
    House farm = town_house(scene, 0xe0b890);
    farm.wide = 11;
    farm.deep = 13;
    farm.floors = 2;
    farm.high = 6;
    farm.pitch = 0.45f;
    farm.lit = 0.7f;
    farm.shine = farm.shine * 2;
    farm.roof = scene.look({hex(0xb8674a), hex(0x96503a), Grain::Tiles, 0.3f});
    build(scene, house(farm, 4), {scene.on_ground(42, 180), 0.5f});
    // The farm is reused for a narrow tower beside it, keeping the walls, roof and doubled shine.
    farm.wide = 6;
    farm.deep = 6;
    farm.floors = 3;
    farm.high = 10.5f;
    build(scene, house(farm, 6), {scene.on_ground(33, 184), 0.5f});
    const Material cypress = scene.look({hex(0x3c5434), hex(0x263c28), Grain::Plain, 0.5f}),
                   bark = scene.look({hex(0x4a3a32)});
    // The x also serves as seed, turn and height: at 24 the remainder by 9 is 6, so the tree is
    // stretched to 0.92. Moving a cypress sideways therefore changes its shape.
    for (auto [x, z] : {std::array{24.0f, 176.0f},
                        {28.0f, 170.0f},
                        {53.0f, 172.0f},
                        {57.0f, 178.0f},
                        {61.0f, 184.0f},
                        {20.0f, 182.0f},
                        {48.0f, 168.0f}})
        scene.still.add(pine(cypress, bark, 12, uint32_t(x), 0.42f, 1.6f, 0.02f),
                        {scene.on_ground(x, z), x, {1, 0.8f + 0.02f * (int(x) % 9), 1}});
    plant(scene, grass(scene, 0xb8a852, 0x86883e, 0.28f),
          {.count = 8000, .near = 3.5f, .far = 45, .edge = 7, .sink = 0.02f, .seed = 8},
          [](float, float) { return true; });
    fireflies(
        scene, 50, 6,
        [&](Rng& q) {
            // The sideways range grows with z, so the lights fill the widening view evenly instead
            // of crowding the middle far away.
            const float z = 6 + 25 * q(), x = q.about(0.45f) * z;
            return Vec3(x, scene.ground(x, z) + 0.5f + 1.8f * q(), z);
        },
        Vec3(1, 0.8f, 0.3f) * 0.2f, 0.012f);
    scene.finish.rays = 0.4f;
}

void autumn_boathouse(Scene& scene) {
    scene.eye = {{0, 2.8f, 0}, 0, 55, 0.40f};
    mood(scene, Mood::GoldenEvening);
    water(scene, hex(0x2a3a40), 0.022f);
    auto shore = [](float x) { return 62 - 0.35f * x + 7 * std::sin(x * 0.06f); };
    ridge(
        scene, {{-1500, 3000, 800, 1900}, {1700, 3600, 900, 2100}, {100, 5200, 1000, 2300}}, 17,
        [=](float x, float z) {
            const float in = z - shore(x);
            // The bed sinks slowly, to 3 at most, and the land is capped at 70 so the wooded slope
            // stays below the mountains.
            return in < 0 ? std::max(-3.0f, in * 0.3f) : std::min(70.0f, 0.13f * in + 0.6f * smooth(0, 3, in));
        },
        0x8a7a45, 0x6a625c);
    std::vector<int> woods;
    for (auto c : {std::array<uint32_t, 2>{0xf0a030, 0xd9772a}, {0xe0562a, 0xb83a24}, {0xf2c544, 0xd99a2e}})
        for (int k : leafy(scene, c[0], c[1], 11)) woods.push_back(k);
    for (int k : pines(scene, 15)) woods.push_back(k);
    // The product of two draws favours small values, so the trees crowd towards the near shore: on
    // average z is about 215, not 390. The place is filled in before it is judged. Trees keep 4 m
    // back from the shore and 11 m from the boathouse.
    scatter(scene, woods, 2600, 4, [&](Rng& r, Place& p) {
        const float z = 40 + 700 * r() * r(), x = r.about(0.65f) * z;
        p.at = scene.on_ground(x, z, -0.2f);
        p.size = r.in(0.6f, 1.2f);
        return z > shore(x) + 4 && std::hypot(x - 13, z - 56) > 11;
    });
    House h = cabin(scene, 0x8a3a2a);
    h.wide = 7;
    h.deep = 10;
    h.high = 3.4f;
    build(scene, house(h, 4), {{13, 1.3f, 57}, 0.35f});
    const Material post = scene.look({hex(0x6a5444), hex(0x4c3c30), Grain::Boards, 0.3f}),
                   hull = scene.look({hex(0x3f7a78), hex(0x336a68)}),
                   inside = scene.look({hex(0xb08a5e), hex(0x8f6c48)});
    // The platform reaches from the water towards the shore, with its top at 1.12 just under the
    // house at 1.3. The jetty below lies 0.12 lower and runs 1 m under its edge, so the two join.
    scene.still.box({8, 0.9f, 47}, {19, 1.12f, 60}, post);
    scene.still.box({9.2f, 0.8f, 30}, {11.4f, 1.0f, 48}, post);
    // The posts alternate between the two sides, 2 m further on each time: z 31 at x 9.3, then z
    // 33 at x 11.3. They stand half a metre above the jetty.
    for (int i = 0; i < 14; ++i)
        scene.still.rod({i & 1 ? 11.3f : 9.3f, -2, 31 + i * 2.0f}, {i & 1 ? 11.3f : 9.3f, 1.5f, 31 + i * 2.0f}, 0.12f,
                        0.11f, post);
    build(scene, boat(hull, inside, 4.8f), {{6.6f, 0, 33}, 0.25f});
    scene.litter = 0.16f;
    scene.litter_a = hex(0xf0a030);
    scene.litter_b = hex(0xc8502a);
}

}  // namespace

// The order here is the order in which recipes() lists them.
std::vector<Recipe> autumn_recipes() {
    return {{"autumn-lakeside-boathouse", autumn_boathouse}, {"misty-forest", misty_forest},
            {"autumn-alpine-village", alpine_village},       {"autumn-forest-stream", forest_stream},
            {"autumn-countryside-dawn", countryside_dawn},   {"autumn-vineyard-sunset", vineyard_sunset}};
}
