/*
 * Composes five night views over water or snow and hangs firework bursts in the sky behind them.
 * Each scene sets its mood before adjusting the sky, then shapes the terrain, and only then places
 * houses, lamps and trees, whose heights and filters depend on that terrain. Settlements are made
 * by callbacks that propose a random place and return whether to keep it. Shorelines are written
 * as small functions, but some lamps, boats and clearings repeat their numbers by hand and have to
 * be moved along with them.
 */
#include "recipes.h"

namespace {

// The factors lift the strongest channel above 1, to 1.2 for most of them, so a burst is brighter
// than a plain surface colour can be.
const Vec3 gold = hex(0xffb347) * 1.2f, rose = hex(0xff5a7a) * 1.2f, sky_blue = hex(0x6fd0ff) * 1.2f,
           violet = hex(0xa98cff) * 1.2f, mint = hex(0x7dffc0) * 1.1f;

// Shared start for two scenes. The gradient is assigned after mood() so that it wins, and a caller
// wanting its own stops must likewise assign them after this call, as old_town_river does.
void dark_dusk(Scene& scene) {
    mood(scene, Mood::ClearNight);
    scene.sky.stops = {{-0.1f, hex(0xc07a80)},
                       {0.03f, hex(0xa87090)},
                       {0.12f, hex(0x5e568e)},
                       {0.28f, hex(0x2a3570)},
                       {0.9f, hex(0x0d1640)}};
}

void seaside_town(Scene& scene) {
    scene.eye = {{0, 30, -20}, 0.02f, 60, 0.44f};
    dark_dusk(scene);
    water(scene, hex(0x142444), 0.045f);
    // Positive on land, negative at sea, as the larger of two coasts: one along the left side and
    // one across the far end. At (0, 100) the side coast gives about -14, so that is water; at
    // (-60, 100) it gives about 46, so that is land.
    auto inland = [](float x, float z) {
        return std::max(-18 - x - 0.10f * z + 14 * std::sin(z * 0.018f),
                        (z - 430 - 0.5f * x + 20 * std::sin(x * 0.02f)) * 0.8f);
    };
    // The shore is a step from the water up to 1.6, level for the first 7 units as a waterfront.
    // From there it climbs 0.40 per unit, 21.6 at 57 inland, until the gentler hill surface is
    // lower and min() switches to it.
    plain_land(scene, 0x5a6650, 0x77695e, 1500, [=](float x, float z) {
        const float in = inland(x, z);
        return in < 0 ? std::max(-4.0f, in * 0.4f)
                      : std::min(1.6f + 0.40f * std::max(0.0f, in - 7),
                                 70 + 0.05f * in + 45 * fbm(x * 0.004f, z * 0.004f, 4, 9)) +
                            2 * fbm(x * 0.02f, z * 0.02f, 3, 4) * smooth(10, 60, in);
    });
    std::vector<House> styles;
    for (uint32_t c : {0xf0e6d4, 0xe8c8a0, 0xe0a080, 0xf4efe6, 0xd8b8a8}) {
        House h = town_house(scene, c);
        h.wide = 8;
        h.deep = 9;
        h.floors = 2;
        h.high = 6;
        h.pitch = 0.42f;
        h.over = 0.4f;
        h.shine = h.shine * 1.6f;
        h.chimney = false;
        h.foot = 5;
        h.roof = scene.look({hex(0xb8674a), hex(0x96503a), Grain::Tiles, 0.3f});
        styles.push_back(h);
    }
    settle(scene, styles, {.count = 4500, .seed = 3, .apart = 11.5f}, [&](Rng& r, Place& p) {
        const float z = 25 + 560 * r(), x = r.about(0.62f) * z - 18, in = inland(x, z);
        p.at = scene.on_ground(x, z);
        p.turn = -pi / 2 + 0.35f + r.about(0.3f);
        // Houses fill a belt from 14 to 150 inland, and the last test thins them uphill: a place
        // 95 inland is dropped half the time, one at 150 about four times in five.
        if (in < 14 || in > 150 || r() < in / 190) return false;
        return true;
    });
    House nave = styles[3];
    build(scene, church(nave, 21, 3), {scene.on_ground(-78, 165), -0.9f});
    plant(scene, leafy(scene, 0x6c8a58, 0x44603c, 8), {.count = 5000, .near = 60, .far = 900, .seed = 6},
          [&](float x, float z) { return inland(x, z) > 24 && noise(x * 0.02f, z * 0.02f, 7) > -0.2f; });
    scene.air.haze = 0.00028f;
    const Piece lamp = street_lamp(scene, 4, lamplight * 8);
    // For each z, x walks in from the sea one unit at a time and the first spot more than 3 inland
    // gets the lamp, then break ends the row. At z 20 that is x = -19, with inland() about 3.9,
    // still on the level strip where a fixed height of 1.5 fits.
    for (float z = 20; z < 420; z += 11)
        for (float x = 60; x > -140; x -= 1)
            if (inland(x, z) > 3) {
                build(scene, lamp, {{x, 1.5f, z}});
                break;
            }
    const Material hull = scene.look({hex(0xe6e0d4), hex(0xd6d0c4)}), wood = scene.look({hex(0x8a6845), hex(0x6a5035)});
    Rng r(8);
    for (int i = 0; i < 16; ++i) {
        // This is the side coast of inland() solved for x, plus 12 to 42 units out to sea. If that
        // formula changes, change it here too, or boats will end up ashore.
        const float z = 55 + i * 17.0f, x = -18 - 0.10f * z + 14 * std::sin(z * 0.018f) + 12 + r.in(0, 30);
        build(scene, boat(hull, wood, 8), {{x, 0, z}, r.about(3)});
        scene.still.rod({x, 0, z}, {x, 10, z}, 0.07f, 0.04f, wood);
    }
    firework(scene, {95, 128, 410}, 46, gold, 1);
    firework(scene, {175, 100, 450}, 34, rose, 2);
    firework(scene, {28, 96, 430}, 26, sky_blue, 3);
}

void snowy_castle(Scene& scene) {
    scene.snow = 0.95f;
    scene.eye = {{0, 14, 0}, 0, 54, 0.30f};
    mood(scene, Mood::ClearNight);
    scene.sky.stops = {{-0.1f, hex(0x6a78b0)},
                       {0.03f, hex(0x5a6aa8)},
                       {0.15f, hex(0x34488a)},
                       {0.4f, hex(0x1a2a62)},
                       {0.9f, hex(0x0b1540)}};
    ridge(scene, {{-1700, 3300, 700, 1800}, {1600, 3700, 850, 2000}, {-200, 5600, 900, 2300}}, 71,
          [](float x, float z) {
              // Cubing the distance gives the castle hill a broad top and steep flanks: of its 34
              // units, about 30 remain halfway out, 12.5 at hill = 1 and barely 1 at 1.5.
              const float hill = std::hypot((x - 22) / 62, (z - 235) / 50);
              return 34 * std::exp(-hill * hill * hill) + 5 * fbm(x * 0.02f, z * 0.02f, 4, 4) + 0.02f * z;
          });
    House style = town_house(scene, 0xe8dcc8);
    style.roof = scene.look({hex(0x46587c), hex(0x34446a), Grain::Tiles, 0.35f, 0.55f});
    style.thick = 0.3f;
    build(scene, castle(style), {scene.on_ground(20, 226, -1.5f), 0.12f});
    House hut = chalet(scene);
    hut.floors = 1;
    hut.high = 3.4f;
    hut.wide = 7;
    hut.deep = 8;
    hut.lit = 0.9f;
    for (auto [x, z] : {std::array{-34.0f, 92.0f}, {-22.0f, 112.0f}, {-48.0f, 120.0f}, {-33.0f, 138.0f}})
        build(scene, house(hut, uint32_t(z)), {scene.on_ground(x, z), 0.4f * std::sin(z)});
    plant(scene, pines(scene, 14), {.count = 3600, .near = 16, .far = 800, .edge = 12, .seed = 8},
          [](float x, float z) {
              // Keeps pines out of four places: the castle's ellipse, a circle of 34 that holds
              // all four huts, a wedge in front of the eye that is 17 wide to each side at z 50,
              // and a strip leading up to the castle between z 150 and 200. Moving a building
              // means moving its clearing.
              return std::hypot((x - 20) / 50, (z - 222) / 32) > 1 && std::hypot(x + 34, z - 115) > 34 &&
                     !(z < 90 && std::fabs(x) < 0.30f * z + 2) &&
                     !(std::fabs(x - 20) < 34 && z > 150 && z < 200 && std::fabs(x - 20) < 20);
          });
    firework(scene, {-95, 135, 420}, 42, gold, 1);
    firework(scene, {128, 152, 440}, 40, violet, 2);
    firework(scene, {-28, 176, 460}, 26, sky_blue, 3);
    scene.finish.flakes = 0.2f;
}

void lake_village(Scene& scene) {
    scene.eye = {{0, 4.2f, 0}, 0, 58, 0.36f};
    mood(scene, Mood::StarryNight);
    scene.sky.milky_way = 0.5f;
    scene.sky.light = hex(0xc0ccff) * 0.40f;  // of the fireworks, too
    scene.sky.key = unit(Vec3(-0.35f, 0.5f, -0.7f));
    water(scene, hex(0x10283a), 0.013f);
    // The far shore as z for a given x. The square term brings it towards the eye at the sides, to
    // about 105 at x 100 against 120 in the middle.
    auto shore = [](float x) { return 120 + 9 * std::sin(x * 0.03f) - 0.0016f * x * x; };
    ridge(
        scene, {{-1300, 2900, 900, 1700}, {1200, 3300, 1050, 1900}, {3200, 4200, 900, 1900}, {-100, 5400, 1000, 2300}},
        81,
        [=](float x, float z) {
            const float in = z - shore(x);
            return in < 0 ? std::max(-3.0f, in * 0.3f) : std::min(70.0f, 0.7f * smooth(0, 3, in) + 0.10f * in);
        },
        0x3f5a38, 0x55565a);
    std::vector<House> styles;
    for (uint32_t c : {0xe4dccc, 0xd2b48c}) {
        House h = chalet(scene, c);
        h.wide = 8;
        h.deep = 9;
        h.floors = 2;
        h.high = 5;
        h.balcony = true;
        h.lit = 0.85f;
        h.shine = h.shine * 1.5f;
        styles.push_back(h);
    }
    settle(scene, styles, {.count = 700, .seed = 5, .apart = 14}, [&](Rng& r, Place& p) {
        const float x = r.about(62) + 6, z = shore(x) + 9 + 62 * r();
        p.at = scene.on_ground(x, z);
        p.turn = r.about(0.5f);
        // Leaves a clearing for the church, which is built at this same point after the houses.
        if (std::hypot(x - 12, z - 150) < 17) return false;
        return true;
    });
    build(scene, church(styles[0], 17, 3), {scene.on_ground(12, 150), 0.3f});
    const Piece lamp = street_lamp(scene, 3, lamplight * 7);
    for (int i = 0; i < 24; ++i) {
        const float x = -64 + i * 6.0f;
        build(scene, lamp, {{x, scene.ground(x, shore(x) + 3), shore(x) + 3}});
    }
    // Inside the village's width the forest starts 85 behind the shore, past the last houses at
    // 71; to either side of it, 5 is enough.
    plant(scene, pines(scene, 14), {.count = 3000, .near = 100, .far = 700, .seed = 8},
          [&](float x, float z) { return z > shore(x) + 5 && (std::fabs(x - 6) > 72 || z > shore(x) + 85); });
    const Material wood = scene.look({hex(0x7a5c44), hex(0x5a4232), Grain::Planks, 0.2f}),
                   hull = scene.look({hex(0x7a3028), hex(0x64261f)});
    scene.still.box({-10.6f, 0.55f, 4}, {-7.6f, 0.72f, 34}, wood);
    for (int i = 0; i < 8; ++i)
        for (float x : {-10.5f, -7.7f})
            scene.still.rod({x, -2, 6 + i * 4.0f}, {x, 1.25f, 6 + i * 4.0f}, 0.11f, 0.10f, wood);
    build(scene, storm_lantern(scene, 0.8f, lamplight * 1.2f), {{-8.3f, 0.72f, 31}});
    build(scene, boat(hull, wood, 5), {{-5.4f, 0, 27}, 0.2f});
    firework(scene, {-62, 90, 330}, 36, gold, 1);
    firework(scene, {74, 104, 350}, 30, mint, 4);
    firework(scene, {14, 78, 340}, 17, rose, 3);
    scene.finish.exposure = 1.6f;
}

void old_town_river(Scene& scene) {
    scene.eye = {{-4, 9, 0}, 0.06f, 58, 0.36f};
    dark_dusk(scene);
    scene.sky.stops = {{-0.1f, hex(0x78809c)},
                       {0.03f, hex(0x64749c)},
                       {0.14f, hex(0x36508a)},
                       {0.35f, hex(0x1a2c66)},
                       {0.9f, hex(0x0b1438)}};
    water(scene, hex(0x10203a), 0.028f);
    plain_land(scene, 0x4a5a44, 0x55565a, 1200, [](float x, float z) {
        // The bed ends in a sheer step of about 6 units at z 148. The stone box built below, from
        // z 146 to 149 and up to 3.3, covers that step as a quay wall.
        if (z < 148) return -3.0f;
        const float hill = std::hypot((x + 75) / 120, (z - 330) / 90);
        return 3.2f + 0.03f * (z - 150) + 48 * std::exp(-hill * hill * 1.6f);
    });
    std::vector<House> styles;
    for (uint32_t c : {0xe0c8a0, 0xd0a080, 0xc8b8a0, 0xd8d0c0}) {
        House h = town_house(scene, c);
        h.wide = 9;
        h.deep = 11;
        h.high = 9;
        h.shine = h.shine * 1.8f;
        h.foot = 4;
        styles.push_back(h);
    }
    scene.still.box({-500, -3, 146}, {500, 3.3f, 149}, styles[0].stone);
    settle(scene, styles, {.count = 4000, .seed = 7, .apart = 12.5f}, [&](Rng& r, Place& p) {
        const float z = 160 + 240 * r(), x = r.about(0.66f) * z;
        p.at = scene.on_ground(x, z);
        p.turn = r.about(0.2f) + (r() < 0.6f ? 0.0f : pi / 2);
        if (std::hypot((x + 75) / 58, (z - 322) / 40) < 1 || std::hypot(x - 52, z - 190) < 20) return false;
        return true;
    });
    House stone = town_house(scene, 0xd8c8ac);
    stone.roof = scene.look({hex(0x4f7a70), hex(0x3c6058), Grain::Tiles, 0.35f});
    build(scene, church(stone, 30, 3), {scene.on_ground(52, 190), 0.2f});
    build(scene, castle(stone), {{-75, scene.ground(-75, 322) - 3, 318}, 0.1f, 1.15f});
    build(scene, viaduct(stone.stone, 11, 17, 5, 8), {{-50.5f, 6.4f, 45.7f}, -0.62f});
    const Piece lamp = street_lamp(scene, 3.4f, lamplight * 9);
    for (int i = 0; i < 19; ++i) {
        // The lamps follow the viaduct's line, which runs at 0.62 radians, starting 35 units along
        // it. The offset (2.1, -3.0) is square to that line, so they stand in a row along one
        // edge.
        const float t = i * 8.2f;
        build(scene, lamp, {{-22 + t * std::cos(0.62f) + 2.1f, 7.6f, 66 + t * std::sin(0.62f) - 3.0f}});
    }
    for (int i = 0; i < 11; ++i) {  // its piers are lit from the water
        // The 11 lights and the spacing of 17 repeat the viaduct's own arguments, and its corner
        // and angle are repeated below. The offset of about 9 units lies square to the line, on
        // the side facing the eye.
        const float t = i * 17 + 1.9f;
        scene.lamps.push_back({{-50.5f + t * std::cos(0.62f) + 5.2f, 0.8f, 45.7f + t * std::sin(0.62f) - 7.3f},
                               lamplight * 34,
                               0,
                               0.4f,
                               0});
    }
    for (int i = 0; i < 40; ++i) build(scene, lamp, {{-200 + i * 10.0f, 3.3f, 150}});
    firework(scene, {36, 130, 420}, 44, gold, 1);
    firework(scene, {150, 122, 440}, 30, gold * 0.9f, 2);
    firework(scene, {-40, 112, 450}, 20, rose, 3);
    scene.finish.exposure = 1.2f;
}

void harbor_fireworks(Scene& scene) {
    scene.eye = {{0, 9, 0}, 0, 60, 0.36f};
    mood(scene, Mood::CityNight);
    water(scene, hex(0x0c1a33), 0.035f);
    ridge(
        scene, {{-1500, 2300, 380, 1400}, {1500, 2600, 450, 1600}, {200, 3600, 420, 1500}}, 5,
        [](float x, float z) {
            return z > 330 + 40 * std::sin(x * 0.01f) ? std::min(60 + 45 * noise(x * 0.005f, z * 0.003f, 6),
                                                                 1.8f + (0.20f + 0.12f * std::sin(x * 0.013f + 1)) *
                                                                            (z - 330 - 40 * std::sin(x * 0.01f)))
                                                      : -4.0f;
        },
        0x33443f, 0x4a4a52);
    House kinds[4] = {town_house(scene, 0xd2bfa0), town_house(scene, 0xb9806a), town_house(scene, 0xa9b4c0),
                      town_house(scene, 0xc9a27a)};
    Rng r(8);
    for (int row = 0; row < 7; ++row)
        for (int i = -24; i <= 24; ++i) {
            const float x = i * 14 + r.about(4), z = 345 + 40 * std::sin(x * 0.01f) + row * 19 + r.about(4);
            // A reference, so floors, height and shine are overwritten in the shared array each
            // time a kind is picked. The index needs r() to stay below 1; a value of 1 would reach
            // past the fourth entry.
            House& h = kinds[int(r() * 4)];
            // Gives 2 floors for draws below about 0.42, 3 up to about 0.83 and 4 above that, so
            // tall houses are the rarest.
            h.floors = 2 + int(r() * 2.4f);
            h.high = 3 * h.floors;
            h.shine = Vec3(1, 0.5f, 0.18f) * 14;
            if (r() < 0.85f) build(scene, house(h, row * 99 + i + 50), {scene.on_ground(x, z), r.about(0.4f), 1.25f});
        }
    // kinds[0] still carries the floors, height and shine from the last time the loop picked it,
    // so the church depends on those draws.
    build(scene, church(kinds[0], 24, 3), {scene.on_ground(-128, 372), 0.3f, 1.4f});
    firework(scene, {-82, 122, 420}, 46, hex(0xffb347) * 1.2f, 1);
    firework(scene, {70, 136, 460}, 54, hex(0xff5a7a) * 1.2f, 2);
    firework(scene, {-8, 92, 400}, 26, hex(0x6fd0ff) * 1.2f, 3);
    firework(scene, {165, 104, 440}, 34, hex(0xa98cff) * 1.2f, 4);
    const Material hull = scene.look({hex(0xd8d2c6), hex(0xc8c2b6)}), wood = scene.look({hex(0x8a6845), hex(0x6a5035)});
    const Material quay = scene.look({hex(0x7a5c44), hex(0x5a4232), Grain::Planks, 0.2f});
    const Piece lamp = street_lamp(scene, 3.2f, Vec3(1, 0.55f, 0.2f) * 5);
    for (float x : {-17.0f, 12.0f}) {  // two landing stages with sailing boats
        scene.still.box({x - 1.3f, 0.6f, 12}, {x + 1.3f, 0.85f, 62}, quay);
        for (int i = 0; i < 6; ++i) {
            const float z = 17 + i * 8.5f;
            build(scene, lamp, {{x + (i & 1 ? 1.1f : -1.1f), 0.85f, z}});
            for (float s : {-1.0f, 1.0f}) {
                // A quarter of the berths stay empty, which keeps the two rows of boats irregular.
                if (r() < 0.25f) continue;
                const Vec3 at(x + s * 5.4f, 0, z + 3);
                build(scene, boat(hull, wood, 7), {at, pi / 2 + r.about(0.1f)});
                scene.still.rod(at, at + Vec3(0, r.in(5.2f, 7.2f), 0), 0.05f, 0.03f, wood);
                scene.still.rod(at + Vec3(0, 1.5f, 0), at + Vec3(s * 2.9f, 1.6f, 0), 0.07f, 0.05f,
                                scene.look({hex(0xe8e2d6), hex(0xd8d2c6)}));
            }
        }
    }
}

}  // namespace

std::vector<Recipe> fireworks_recipes() {
    return {{"harbor-fireworks", harbor_fireworks},
            {"fireworks-seaside-town", seaside_town},
            {"fireworks-snowy-castle", snowy_castle},
            {"fireworks-lake-village", lake_village},
            {"fireworks-old-town-river", old_town_river}};
}
