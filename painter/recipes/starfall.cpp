/*
 * Composes four night scenes and hands them out by name through the table at the end. A recipe
 * fills the Scene it is given: eye and mood early, then its own sky, then land or water, and only
 * after that what stands on them, because houses, tents and trees are placed by the height of the
 * ground. Small functions of x and z hold the geography, and the same one that shapes the land
 * often decides where boulders, plants or foam may go. The four end with starfall().
 */
#include "recipes.h"

// A river winds through it, past a few huts; the hour of the day is the caller's.
void white_valley(Scene& scene) {
    // Centre line of the river, as x for a given z. Land, huts and pines all measure from it, so a
    // change here moves them together.
    auto river = [](float z) { return 45 * std::sin(z * 0.010f) - 10; };
    scene.has_water = true;
    scene.water = hex(0x10263c);
    ridge(scene,
          {{-1900, 2500, 1000, 1700},
           {1900, 2700, 1050, 1800},
           {-3000, 4600, 1000, 2100},
           {2800, 5000, 1100, 2200},
           {0, 7500, 1000, 2600}},
          191, [=](float x, float z) {
              // Metres from the bank, 7 m off the centre line; below 0 is the bed, which stops at
              // -1.5. The whole sum after the colon belongs to the dry side: a low bank, then
              // slopes that grow with the square of the distance past 40 m (about 23 m high at off
              // = 200), then roughness. Both sides give 0 at off = 0, so the shore has no step.
              const float off = std::fabs(x - river(z)) - 7;
              return off < 0
                         ? std::max(-1.5f, 0.3f * off)
                         : std::min(1.5f, 0.3f * off) +
                               0.0009f * std::max(0.0f, off - 40) * std::max(0.0f, off - 40) * smooth(600, 200, off) +
                               1.5f * fbm(x * 0.02f, z * 0.02f, 3, 4) * smooth(3, 30, off);
          });
    scene.still.quad({-900, 0, 20}, {900, 0, 20}, {900, 0, 2000}, {-900, 0, 2000},
                     scene.look({0, 0, Grain::Water, 1, 0}));
    House hut = chalet(scene);
    hut.floors = 1;
    hut.high = 3.6f;
    hut.wide = 8;
    hut.deep = 9;
    hut.lit = 1;
    hut.shine = hut.shine * 2.4f;
    Rng r(4);
    // The first number is the distance from the river's centre, not an x: 24 at z = 182 becomes
    // 33.6 + 24 = 57.6.
    for (auto [off, z] : {std::array{24.0f, 182.0f},
                          {44.0f, 200.0f},
                          {-28.0f, 190.0f},
                          {-42.0f, 215.0f},
                          {30.0f, 260.0f},
                          {46.0f, 285.0f},
                          {-30.0f, 340.0f}}) {
        const float x = river(z) + off;
        build(scene, house(hut, uint32_t(z)), {scene.on_ground(x, z), r.about(0.8f)});
        if (r() < 0.6f) scene.smoke.push_back({{x + 2, scene.ground(x, z) + 9, z}, 14, {5, 0, 0}, hex(0x6a80a4)});
    }
    plant(scene, pines(scene, 15), {.count = 4200, .near = 40, .far = 1100, .edge = 20, .seed = 8},
          [&](float x, float z) {
              // Counted from the river's centre, not from the bank. Noise moves the edge of the
              // forest about 62 m, and patches of trees come as near as 50 m.
              const float off = std::fabs(x - river(z));
              return off > 62 + 20 * noise(z * 0.02f, 3) ||
                     (off > 16 && fbm(x * 0.02f, z * 0.02f, 2, 5) > 0.32f && off > 50);
          });
}

namespace {

void coastal_lighthouse(Scene& scene) {
    scene.eye = {{0, 8, 0}, 0, 58, 0.36f};
    mood(scene, Mood::StarryNight);
    scene.sky.light = hex(0xa4bcff) * 0.75f;
    scene.sky.key = unit(Vec3(-0.75f, 0.42f, -0.30f));
    scene.finish.exposure = 1.25f;
    water(scene, hex(0x0e2438), 0.05f);
    // The order matters: cliff() takes its outward side from the direction of travel, so a
    // reversed list would turn the rock face towards the land.
    std::vector<Vec3> edge;  // of the headland, from far right round its tip to near right
    for (auto [x, z] : {std::array{400.0f, 190.0f},
                        {88.0f, 160.0f},
                        {56.0f, 150.0f},
                        {34.0f, 139.0f},
                        {20.0f, 124.0f},
                        {15.0f, 111.0f},
                        {19.0f, 99.0f},
                        {30.0f, 92.0f},
                        {40.0f, 84.0f},
                        {47.0f, 72.0f},
                        {60.0f, 62.0f},
                        {84.0f, 55.0f},
                        {400.0f, 20.0f}})
        edge.push_back({x, 0, z});
    // Holds its own copy of the outline, because scene.foam keeps this function after the recipe
    // has returned.
    auto inland = [edge](float x, float z) {  // metres from the edge, below 0 over the sea
        float nearest = 1e9f;
        bool inside = false;
        for (size_t i = 0; i < edge.size(); ++i) {
            const Vec3 a = edge[i], b = edge[(i + 1) % edge.size()], d = b - a;
            const float t = clamp01(((x - a.x) * d.x + (z - a.z) * d.z) / (d.x * d.x + d.z * d.z));
            // The last side only closes the outline at x = 400 and is no coast, so it is left out
            // of the distance but still counts for inside.
            if (i + 1 < edge.size()) nearest = std::min(nearest, std::hypot(x - a.x - d.x * t, z - a.z - d.z * t));
            // Each side crossed to the right of the point flips the answer; level sides fail the
            // first test, so d.z is never 0 in the division. From (34, 116) only the closing side
            // is crossed, so the point is inside, about 15.7 m from the edge.
            if ((a.z > z) != (b.z > z) && x < a.x + d.x * (z - a.z) / d.z) inside = !inside;
        }
        return inside ? nearest : -nearest;
    };
    auto top = [](float x, float z) {
        return 10.5f + 0.05f * (x - 20) + 0.04f * (z - 70) + 1.6f * fbm(x * 0.05f, z * 0.05f, 3, 6);
    };
    plain_land(scene, 0x5c7448, 0x5c5654, 1500, [=](float x, float z) {
        const float in = inland(x, z);
        // The land starts 3 m behind the edge and has its full height at 5 m, so its steep rim
        // hides under the turf that cliff() lays 6.75 m inland.
        return in < 3 ? -5.0f : mix(top(x, z) - 3, top(x, z), smooth(3, 5, in));
    });
    // cliff() takes the height of its rim from y; inland() looks only at x and z.
    for (Vec3& p : edge) p.y = top(p.x, p.z);
    const Material rock = scene.look({hex(0x8c8478), hex(0x56504c), Grain::Plain, 0.9f, 1, 0, 0, 0, hex(0x586c3c)});
    const Material turf = scene.look({hex(0x5c7448), hex(0x4c6440), Grain::Plain, 0.8f});
    scene.still.add(cliff(edge, -1.5f, rock, turf, 5));
    const Vec3 at(34, scene.ground(34, 116) - 0.3f, 116);
    build(scene, lighthouse(scene, 24), {at, 0.25f});
    // 24 repeats the number given to lighthouse() above; the two must change together, or the
    // beams leave the lamp.
    const Vec3 light = at + Vec3(0, 24 * 1.075f, 0);
    scene.beams.push_back({light, light + Vec3(-260, 8, -40), 0.8f, 13, Vec3(1, 0.84f, 0.54f) * 0.9f});
    scene.beams.push_back({light, light + Vec3(230, -4, 40), 0.8f, 13, Vec3(1, 0.84f, 0.54f) * 0.7f});
    House keeper = cabin(scene, 0xe8e2d6);
    keeper.wide = 7;
    keeper.lit = 1;
    keeper.roof = scene.look({hex(0x8c3a2e), hex(0x722e26), Grain::Tiles, 0.3f});
    build(scene, house(keeper, 4), {scene.on_ground(51, 112, 0.8f), 0.3f});
    scatter(scene, boulders(scene, rock, 1.5f), 2600, 7, [&](Rng& r, Place& p) {
        const float z = 30 + 130 * r() * r(), x = r.about(0.7f) * z + r.about(9);
        p.at = {x, r.in(-0.6f, 0.3f), z};
        p.size = r.in(0.25f, 1.7f);
        // Keeps boulders 2.7 to 8.3 m out from the edge, about where the leaning cliff meets the
        // sea.
        return std::fabs(inland(x, z) + 5.5f) < 2.8f;
    });
    scene.foam = [=](float x, float z) {
        // Full foam up to 6.5 m off the edge and none beyond 12.5 m, with noise fraying the line.
        return smooth(-12.5f, -6.5f, inland(x, z) + 1.8f * noise(x * 0.2f, z * 0.2f, 9));
    };
    scatter(scene, grass(scene, 0x7a9458, 0x4c6840, 0.6f), 16000, 8, [&](Rng& r, Place& p) {
        const float z = 40 + 130 * r() * r(), x = r.about(0.7f) * z + r.about(9);
        p.at = {x, top(x, z) - 0.06f, z};
        p.size = r.in(0.5f, 1.1f);
        return inland(x, z) > 0.4f;
    });
    starfall(scene, 5, 3);
}

void alpine_lake(Scene& scene) {
    scene.eye = {{0, 3.2f, 0}, 0, 58, 0.38f};
    mood(scene, Mood::StarryNight);
    scene.sky.milky_way = 1.2f;
    scene.sky.milky_pole = unit(Vec3(0.86f, 0.22f, -0.10f));
    scene.sky.light = hex(0xa4bcff) * 0.45f;
    scene.sky.key = unit(Vec3(-0.5f, 0.5f, -0.45f));
    scene.finish.exposure = 2.3f;
    water(scene, hex(0x0e2436), 0.009f);
    // Above 0 on the near shore, below 0 beyond it: the waterline is at z = 15 for x = 0 and at
    // about 19.9 for x = 10.
    auto bank = [](float x, float z) { return 15 + 0.9f * std::max(0.0f, x) * 0.6f + 1.5f * std::sin(x * 0.35f) - z; };
    ridge(
        scene, {{-1100, 2600, 950, 1500}, {1200, 2900, 1100, 1700}, {100, 4300, 1250, 2000}, {-3000, 3900, 900, 1900}},
        181,
        [=](float x, float z) {
            const float near = bank(x, z), far = z - 300 - 20 * std::sin(x * 0.01f);
            return near > 0  ? std::min(1.6f, 0.22f * near) + 0.2f * fbm(x * 0.2f, z * 0.2f, 3, 4) * smooth(0, 3, near)
                   : far > 0 ? std::min(60.0f, 0.2f * far)
                             : -3.0f;
        },
        0x4a6048, 0x5a5c64);
    scene.snow_line = 700;
    House hut = chalet(scene);
    hut.lit = 1;
    hut.shine = hut.shine * 3;
    // The seed is x + 90 because a negative float must not be converted to unsigned; -78 gives 12.
    for (float x : {-78.0f, -58.0f, -41.0f, 34.0f})
        build(scene, house(hut, uint32_t(x + 90)), {scene.on_ground(x, 309 + 0.05f * x), 0.01f * x, 1.2f});
    build(scene, tent(scene, 0xe88a3c, 1.7f), {scene.on_ground(7.2f, 15), 0.5f});
    plant(scene, rocks(scene, 0x77787c, 0x50525a, 0.6f),
          {.count = 300, .near = 4, .far = 25, .edge = 9, .smallest = 0.3f, .largest = 1.5f, .seed = 7},
          [=](float x, float z) { return std::fabs(bank(x, z)) < 0.9f; });
    plant(scene, grass(scene, 0x6c8650, 0x48603e, 0.35f),
          {.count = 4500, .near = 3.5f, .far = 25, .edge = 9, .sink = 0.02f, .seed = 8},
          [=](float x, float z) { return bank(x, z) > 0.9f && std::hypot(x - 7.2f, z - 14.5f) > 2.2f; });
    for (auto [x, z, high] : {std::array{13.5f, 19.0f, 11.0f},
                              {17.0f, 22.0f, 14.0f},
                              {15.0f, 14.0f, 8.0f},
                              {-10.5f, 12.0f, 7.5f},
                              {-13.5f, 14.0f, 12.0f}})
        scene.still.add(pine(scene.look({hex(0x24443a), hex(0x142c2a), Grain::Plain, 0.6f}),
                             scene.look({hex(0x3a2a24)}), high, uint32_t(z), 1, 2.2f),
                        {{x, std::max(0.0f, scene.ground(x, z)) - 0.2f, z}});
    plant(scene, pines(scene, 14),
          {.count = 4200, .near = 290, .far = 900, .smallest = 0.6f, .largest = 1.2f, .seed = 9},
          [&](float x, float z) {
              // The gaps below z = 325 keep trees off the huts: x from -90 to -30 for three of
              // them, 24 to 44 for the fourth.
              return scene.ground(x, z) > 1 && !(z < 325 && (std::fabs(x + 60) < 30 || std::fabs(x - 34) < 10));
          });
    starfall(scene, 6, 4);
}

void desert_dunes(Scene& scene) {
    scene.eye = {{0, 27, 0}, 0, 58, 0.36f};
    mood(scene, Mood::StarryNight);
    scene.sky.stops = {{-0.1f, hex(0xd0988a)},
                       {0.03f, hex(0xc08a90)},
                       {0.12f, hex(0x70699c)},
                       {0.3f, hex(0x324682)},
                       {0.9f, hex(0x0d1840)}};
    scene.sky.light = hex(0xffc9a0) * 0.5f;
    scene.sky.key = unit(Vec3(-0.95f, 0.22f, 0.30f));
    scene.sky.stars = 1.6f;
    auto dunes = [](float x, float z) {  // long crests, one behind the other
        // Without the second term the ridges would be knife-sharp where the noise crosses 0. It
        // grows with z, from 0.012 to 0.052 at z = 1000.
        auto crest = [z](float v) { return std::hypot(v, 0.012f + 0.00004f * z); };  // rounded by the wind
        const float bend = 60 * noise(x * 0.004f, z * 0.003f, 2) + 16 * noise(x * 0.013f, z * 0.010f, 4);
        const float a = 1 - crest(noise((x + bend) * 0.0055f, (z + bend * 0.6f) * 0.0032f, 7)) * 1.7f,
                    b = 1 - crest(noise((x - bend) * 0.016f, (z + bend) * 0.010f, 8)) * 1.6f;
        return 30 * std::max(0.0f, a) * std::max(0.0f, a) * smooth(10, 160, z) +
               5 * std::max(0.0f, b) * std::max(0.0f, b) + 0.030f * z * smooth(200, 1500, z);
    };
    // Distance from the middle of the camp, 1 on an ellipse of 28 by 24 m. The ground is level up
    // to 0.65 and pure dune from 1.5; tents and lamp all lie within 0.63, so they stand on the
    // level part.
    const auto camp = [](float x, float z) { return std::hypot((x - 36) / 28, (z - 142) / 24); };
    const float floor = dunes(36, 142) * 0.8f + 3;
    scene.land = [=](float x, float z) { return mix(floor, dunes(x, z), smooth(0.65f, 1.5f, camp(x, z))); };
    lay_land(scene, scene.look({hex(0xe2b088), hex(0xd6a27a), Grain::Plain, 40}), 0.8f, 5000, 2.5f);
    for (auto [x, z, size, turn] :
         {std::array{28.0f, 139.0f, 3.9f, 0.5f}, {38.0f, 134.0f, 3.5f, -0.3f}, {46.0f, 142.0f, 4.1f, -0.7f}})
        build(scene, tent(scene, 0xe8c090, size), {scene.on_ground(x, z), turn});
    scene.lamps.push_back({scene.on_ground(35, 127, 0.9f), lamplight * 60, 0, 0.5f, 1});
    scene.still.ball(scene.on_ground(35, 127, 0.3f), {0.5f, 0.8f, 0.5f},
                     scene.look({Vec3(0.2f), Vec3(0.2f), Grain::Plain, 1, 0, lamplight * 6}), 8, 0.4f, 3);
    starfall(scene, 7, 4);
}

void snowy_valley(Scene& scene) {
    scene.snow = 1;
    scene.eye = {{0, 40, 0}, 0, 58, 0.40f};
    mood(scene, Mood::StarryNight);
    scene.sky.milky_way = 1.3f;
    scene.sky.milky_pole = unit(Vec3(0.93f, 0.05f, 0.22f));
    scene.sky.light = hex(0xa4bcff) * 0.26f;
    scene.air.mist = 0.0009f;
    scene.air.mist_height = 14;
    // white_valley() itself sets no eye, sky or air, so they are set here.
    white_valley(scene);
    starfall(scene, 6, 9);
}

}  // namespace

// The scene functions are private to this file, and this table is the way to them.
std::vector<Recipe> starfall_recipes() {
    return {{"starfall-coastal-lighthouse", coastal_lighthouse},
            {"starfall-alpine-lake", alpine_lake},
            {"starfall-desert-dunes", desert_dunes},
            {"starfall-snowy-valley", snowy_valley}};
}
