/*
 * Builds snowy scenes, each by a function that fills the Scene it is given. As a rule a recipe
 * sets the snow, the eye and a mood first, then overrides single sky, air or finish values, then
 * lays the ground and stands things on it, so the ground must come before the calls that ask for
 * its height. A path, river or street is one small function of depth z, shared by the ground, the
 * trodden track and the placing of things, which keeps them in line. Two recipes first paint
 * another scene and use it as the view behind a window. The table at the end hands the recipes out
 * by name.
 */
#include "recipes.h"

namespace {

// At the end of several ways.
const std::vector<Peak> far_peaks{
    {-1700, 4600, 900, 2300}, {900, 6200, 1150, 2700}, {3100, 5200, 800, 2100}, {-3900, 6000, 900, 2500}};

// The snow on a path that many have walked.
std::function<float(float, float)> trodden(float (*path)(float z)) {
    // The path is a plain function pointer, so only a lambda that captures nothing can be passed
    // in; the pointer is copied, so the result may outlive the caller. The noise is added to the
    // distance from the middle and not to the strength, which makes the edge wander while the
    // middle stays at the full 0.5.
    return [=](float x, float z) { return 0.5f * smooth(1.6f, 0.6f, std::fabs(x - path(z)) + 0.3f * noise(x, z, 4)); };
}

void snowy_cabin(Scene& scene) {
    scene.snow = 1;
    scene.eye = {{0, 3.4f, -9}, 0, 50, 0.31f};
    mood(scene, Mood::PolarNight);
    scene.sky.aurora_seed = 11;
    scene.sky.aurora_low_edge = 0.26f;
    // Leads to the cabin: the middle moves from x -1.5 to 5.4 between z 6 and 25, with a sway of
    // 0.8 on top. At z 25 it is near 6.2, just in front of the cabin at x 6.6.
    auto path = [](float z) { return mix(-1.5f, 5.4f, smooth(6, 25, z)) + 0.8f * std::sin(z * 0.3f); };
    ridge(scene, {{-1500, 4400, 800, 2300}, {1900, 5000, 1000, 2400}}, 41, [=](float x, float z) {
        // The fourth power gives the path a flat floor and steep sides. At 0.4 from the middle p
        // is 0.5 and 94% of the depth is left, at 0.8 it is 37%, at 1.2 under 1%. The last factor
        // ends the hollow between z 23 and 27, so that it does not run on under the cabin.
        const float p = (x - path(z)) / 0.8f;
        return 0.7f * fbm(x * 0.06f, z * 0.06f, 3, 5) - 0.28f * std::exp(-p * p * p * p) * smooth(27, 23, z);
    });
    House log = chalet(scene);
    log.wall = log.upper = scene.look({hex(0x7a4c30), hex(0x553320), Grain::Planks, 0.30f, 0.4f});
    log.wide = 9.5f;
    log.deep = 9;
    log.high = 3.3f;
    log.floors = 1;
    log.columns = 3;
    log.side_columns = 2;
    log.lit = 1;
    log.thick = 0.6f;
    log.pitch = 0.95f;
    log.over = 1.3f;
    log.shutters = false;
    // The height is read at z 29, one unit nearer the eye than the cabin's centre, so the front
    // side decides how deep it sits.
    const Vec3 at(6.6f, scene.ground(6.6f, 29), 30);
    build(scene, house(log, 8), {at, 0.32f});
    // The offset is added in scene axes and does not turn with the cabin. After a change to the
    // cabin's turn, height or pitch, the smoke has to be moved by hand to stay over the roof.
    scene.smoke.push_back({at + Vec3(2.2f, 8.4f, 0), 10, {4, 0, 0}, hex(0x6f86a0)});
    const Material needles = scene.look({hex(0x1f3d38), hex(0x10262a), Grain::Plain, 0.6f, 0.5f});
    // The 5.5 is given twice, to the pine and to its lights, and the two have to stay equal.
    build(scene, lit_tree(scene, pine(needles, log.wood, 5.5f, 4), 5.5f, 90, 5), {scene.on_ground(-2.4f, 25)});
    for (float z : {15.5f, 20.5f})
        build(scene, storm_lantern(scene, 0.75f, lamplight * 1.2f), {scene.on_ground(path(z) + 1.3f, z)});
    build(scene, fence(log.wood, 12, log.snow), {{-16, scene.ground(-10, 22) - 0.1f, 23}, 0.15f});
    plant(scene, pines(scene, 15), {.count = 2200, .near = 16, .far = 500, .seed = 4}, [&](float x, float z) {
        // A tree must pass both tests: outside an ellipse of 15 by 16 about the cabin, and outside
        // a wedge that widens with depth in front of the eye. At z 20 the wedge keeps everything
        // with x between -9 and 9 free.
        return std::hypot((x - 4) / 15, (z - 24) / 16) > 1 && !(z < 30 && std::fabs(x) < 0.30f * z + 3);
    });
    scene.finish.flakes = 0.15f;
}

void city_lanterns(Scene& scene) {
    scene.snow = 1;
    scene.eye = {{-0.6f, 3.4f, 0}, 0.02f, 58, 0.36f};
    mood(scene, Mood::CityNight);
    // The inner fabs folds left onto right and the outer one measures from 0.9, so a single term
    // presses two wheel ruts, at x -0.9 and 0.9, each about 0.25 to either side.
    plain_land(scene, 0xe6ecf5, 0x4c4a55, 400, [](float x, float z) {
        return 0.06f * fbm(x * 0.5f, z * 0.5f, 3, 5) -
               0.05f * std::exp(-std::pow(std::fabs(std::fabs(x) - 0.9f) / 0.25f, 4.0f));
    });
    std::vector<House> styles;
    for (uint32_t c : {0xc9a27a, 0xb9705a, 0xa9b0a0, 0xd8c4a0, 0x8f9cb5}) styles.push_back(town_house(scene, c));
    street(scene, {.half = 7.5f, .from = 5, .to = 100, .seed = 4}, styles);
    House tower = styles[3];
    build(scene, church(tower, 27, 3), {{1.5f, 0, 122}});
    const Piece lantern = paper_lantern(scene, 0.62f, Vec3(1, 0.13f, 0.05f) * 1.1f);
    const Material wire = scene.look({hex(0x14120f)});
    for (int row = 0; row < 9; ++row) {  // strung across the street
        const float z = 13 + row * 9.5f;
        Vec3 before;
        // Nine posts in t make eight lengths of wire. The sag 3.6 * t * (1 - t) is zero at both
        // ends and 0.9 in the middle, so the wire hangs from 7.2 down to 6.3. The first point has
        // no point before it and draws no wire, and neither end carries a lantern, which leaves
        // seven in a row.
        for (int i = 0; i <= 8; ++i) {
            const float t = i / 8.0f;
            const Vec3 at(mix(-7.2f, 7.2f, t), 7.2f - 3.6f * t * (1 - t), z);
            if (i) scene.still.rod(before, at, 0.015f, 0.015f, wire, 4);
            if (i && i < 8) build(scene, lantern, {at});
            before = at;
        }
    }
    const Piece lamp = street_lamp(scene, 3.8f, lamplight * 5);
    // The lowest bit of i picks the side, so the lamps alternate left and right, 7 apart in depth.
    for (int i = 0; i < 14; ++i) build(scene, lamp, {{i & 1 ? 4.9f : -4.9f, 0, 12 + i * 7.0f}});
    scene.finish.flakes = 0.6f;
}

// Seen out of focus behind the lantern.
void lamplit_avenue(Scene& scene) {
    scene.snow = 1;
    scene.eye = {{0, 2.2f, 0}, 0, 56, 0.36f};
    mood(scene, Mood::BlueHour);
    auto path = [](float z) { return 2.5f * std::sin(z * 0.06f); };
    // The middle of the path stays nearly level: the bank rises only between 1.5 and 3.5 from it,
    // and the bumps set in beyond 2. The small slope of 0.02 goes on outwards without end.
    ridge(scene, far_peaks, 11, [=](float x, float z) {
        const float off = std::fabs(x - path(z));
        return 0.35f * smooth(1.5f, 3.5f, off) + 0.25f * fbm(x * 0.12f, z * 0.12f, 3, 5) * smooth(2, 5, off) +
               0.02f * off;
    });
    scene.track = trodden(path);
    Tree frosty;
    frosty.bark = scene.look({hex(0x847880), hex(0x5e5460), Grain::Plain, 0.4f});
    frosty.leaf_look = scene.look({hex(0xf2f5fc), hex(0xc3d2ee), Grain::Leaf, 1.6f, 0, 0, 0.45f});
    frosty.height = 8.5f;
    frosty.blossom = false;
    frosty.leaf = 0.036f;
    frosty.leaves = 150000;
    frosty.spread = 0.65f;
    frosty.droop = 0;
    std::vector<int> frosted;
    // The trees are heavy, with 150000 leaves asked for in each, so three are shaped once and then
    // put down many times by index. Turn, size and a slight extra lean hide the repeats.
    for (uint32_t i = 0; i < 3; ++i) frosted.push_back(scene.shape(tree(frosty, 30 + i)));
    const Piece lamp = street_lamp(scene, 3, lamplight * 4);
    Rng r(3);
    for (int i = 0; i < 16; ++i)
        for (float s : {-1.0f, 1.0f}) {
            const float z = 9 + i * 6.5f, x = path(z) + s * 4.6f;
            scene.put(frosted[size_t(i) % 3], {scene.on_ground(x, z, -0.2f), r.about(3), r.in(0.9f, 1.15f)},
                      r.about(0.2f));
            // Each string runs from this tree to where the next one on the same side will stand.
            // Its far end works out the x of the next step again, so the 6.5 and the 4.6 must
            // match those used for z and x above.
            if (i > 0 && i < 11)
                light_string(scene, {x, 3.1f, z}, {path(z + 6.5f) + s * 4.6f, 3.1f, z + 6.5f}, 0.7f, 11,
                             lamplight * 0.5f, 0.045f);
            // Lamps come at i 1, 4, 7, 10 and 13. They stand 3 further on than the tree and 2.6
            // from the middle, between the path and the trunks at 4.6.
            if (i % 3 == 1) build(scene, lamp, {scene.on_ground(path(z + 3) + s * 2.6f, z + 3)});
        }
    plant(scene, pines(scene, 13), {.count = 1500, .near = 15, .far = 700, .seed = 8},
          [&](float x, float z) { return std::fabs(x - path(z)) > 12; });
    scene.finish.flakes = 0.45f;
}

void wonderland(Scene& scene) {
    scene.snow = 1;
    scene.eye = {{0, 2.0f, 0}, 0, 54, 0.34f};
    mood(scene, Mood::BlueHour);
    auto path = [](float z) { return 2.0f * std::sin(z * 0.045f); };
    ridge(scene, far_peaks, 11, [=](float x, float z) {
        const float off = std::fabs(x - path(z));
        return 0.30f * smooth(1.5f, 3.2f, off) + 0.35f * fbm(x * 0.12f, z * 0.12f, 3, 5) * smooth(2, 6, off) +
               0.02f * off;
    });
    scene.track = trodden(path);
    OldTree frosted;
    frosted.bark = scene.look({hex(0x746a72), hex(0x3a3038), Grain::Bark, 0.10f, 0.8f});
    frosted.leaf_look = scene.look({hex(0xf4f6fc), hex(0xd0dcf2), Grain::Leaf, 1.6f, 0, 0, 0.4f});
    // One material for the snow on the boughs and on the bench, so that both catch the same light.
    const Material snow = scene.look({hex(0xe8eef7), hex(0xe8eef7)});
    frosted.snow = snow;
    frosted.height = 10;
    frosted.radius = 0.24f;
    frosted.crook = 0.8f;
    frosted.clear = 0.24f;
    frosted.boughs = 17;
    frosted.reach = 0.34f;
    frosted.rise = 0.7f;
    frosted.leaves = 110000;
    frosted.leaf = 0.075f;
    frosted.narrow = 0.07f;
    std::vector<int> trees;
    for (uint32_t i = 0; i < 4; ++i) trees.push_back(scene.shape(old_tree(frosted, 30 + i)));
    const Piece lamp = street_lamp(scene, 3.2f, lamplight * 5);
    Piece seat = bench(scene.look({hex(0x7a5038), hex(0x5c3c2a)}), scene.look({hex(0x22252b)}));
    // The snow goes into the bench's own mesh before it is built, so it is moved and turned
    // together with the seat. Added to the scene afterwards, it would need the same placing worked
    // out again.
    seat.mesh.pillow({-0.92f, 0.46f, -0.25f}, {1.84f, 0, 0}, {0, 0, 0.47f}, {0, 1, 0}, 0.08f, snow);
    Rng r(3);
    for (float s : {-1.0f, 1.0f}) {
        for (int i = 0; i < 13; ++i) {
            const float z = 9 + i * 7.0f, x = path(z) + s * (5.4f + r.about(0.4f));
            // The remainder keeps the index below 4 even if the draw should come out as exactly 1.
            // The order of the draws from r matters: one more or one fewer changes the trees that
            // follow.
            scene.put(trees[size_t(r() * 4) % 4], {scene.on_ground(x, z, -0.12f), r() * 6, r.in(0.85f, 1.12f)});
        }
        // Declared inside the loop over the sides, so each side starts its own chain and no string
        // crosses the path. The first lamp only sets the point from which the next string starts.
        Vec3 before;
        for (int i = 0; i < 10; ++i) {  // lights hang from lamp to lamp
            const float z = 9.5f + i * 7.0f;
            // The strings are tied 3.05 above the foot, a little below the 3.2 given to the lamp.
            // If the lamp's height changes, this has to follow.
            const Vec3 foot = scene.on_ground(path(z) + s * 2.7f, z), top = foot + Vec3(0, 3.05f, 0);
            build(scene, lamp, {foot});
            if (i) light_string(scene, before, top, 0.55f, 15, lamplight * 0.35f, 0.035f);
            before = top;
        }
    }
    const Vec3 rest = scene.on_ground(path(13.5f) + 3.05f, 13.5f);
    build(scene, seat, {rest, pi / 2 - 0.1f});
    const Material needles = scene.look({hex(0x1f3d38), hex(0x10262a), Grain::Plain, 0.6f, 0.5f});
    // Stands at z 82, beyond the last lamps at z 72.5, as the bright goal at the end of the path.
    // The 14 for the pine and for its lights must agree.
    build(scene, lit_tree(scene, pine(needles, frosted.bark, 14, 4), 14, 260, 5),
          {scene.on_ground(path(82) + 2.4f, 82)});
    plant(scene, pines(scene, 13), {.count = 1500, .near = 45, .far = 700, .seed = 8},
          [&](float x, float z) { return std::fabs(x - path(z)) > 24; });
    scene.finish.flakes = 0.40f;
}

void lantern(Scene& scene) {
    scene.snow = 1;
    scene.eye = {{0, 1.30f, 0}, 0, 38, 0.46f};
    scene.air.haze = 0;
    scene.air.halo = 0.05f;
    scene.sky.stops = {{0, hex(0x3c5a94)}, {1, hex(0x7c94cc)}};
    // The avenue is painted and blurred once, when the lambda is made, and not for each point of
    // the pane. The shared pointer keeps the picture alive as long as the pane needs it and lets
    // copies of the lambda share it. The v is turned over because it is counted from the bottom
    // and the picture's rows from the top; 0.9 dims the view slightly.
    scene.pane = [view = std::make_shared<Picture>(out_of_focus(look_out(lamplit_avenue, 1440, 8), 20))](
                     float u, float v) { return view->smooth_at(u * view->width, (1 - v) * view->height) * 0.9f; };
    scene.still.quad({-2.2f, 0.28f, 5}, {2.2f, 0.28f, 5}, {2.2f, 2.76f, 5}, {-2.2f, 2.76f, 5},
                     scene.look({0, 0, Grain::Pane}));
    const Material snow = scene.look({hex(0xe8eef7), hex(0xdfe7f3)}),
                   wood = scene.look({hex(0x5a4030), hex(0x3e2c22), Grain::Planks, 0.16f, 0.5f});
    scene.still.box({-3, 0.2f, 1.9f}, {3, 0.86f, 2.9f}, wood);
    // The snow starts at 0.84, just under the top of the board at 0.86, so no gap shows between
    // them. The lantern at 0.975 and the berries at 0.995 are set by hand to this snow, and must
    // be moved if its height or thickness changes.
    scene.still.pillow({-2.2f, 0.84f, 1.86f}, {4.4f, 0, 0}, {0, 0, 1.1f}, {0, 1, 0}, 0.16f, snow, 0.25f, 3);
    build(scene, storm_lantern(scene, 0.60f, lamplight * 0.34f), {{0.42f, 0.975f, 2.32f}, 0.45f});
    const Material berry = scene.look({hex(0xc8302a), hex(0xa02420), Grain::Plain, 0.1f, 0.1f, 0, 0, 0.2f});
    const Material gold = scene.look({hex(0xe0a848), hex(0xc88f38), Grain::Plain, 0.1f, 0, 0, 0, 0.35f});
    // The first entry spells out std::array so that the bare braces after it can take the same
    // type. Each entry is x, z and radius, and all the numbers need the f, since the array's type
    // is deduced from them.
    for (auto [x, z, r] : {std::array{0.06f, 2.08f, 0.056f}, {-0.055f, 2.05f, 0.042f}, {-0.155f, 2.10f, 0.034f}}) {
        // The centre is lifted by r, so that balls of different size rest at the same height,
        // 0.995. Gold is picked by size: of the three radii only 0.042 lies between 0.038 and
        // 0.045. A new radius in that range would turn gold too.
        scene.still.ball({x, 0.995f + r, z}, r, r < 0.045f && r > 0.038f ? gold : berry, 20);
        // The cap starts 0.004 inside the ball so that it does not float. For the radius 0.056 the
        // top is at 1.107, and the cap goes from 1.103 to 1.117.
        scene.still.rod({x, 0.995f + 2 * r - 0.004f, z}, {x, 0.995f + 2 * r + 0.010f, z}, 0.008f, 0.008f, gold, 10);
    }
    scene.finish.flakes = 0.35f;
}

void metro_night(Scene& scene) {
    scene.snow = 0.9f;
    scene.eye = {{0, 8.5f, 0}, 0, 60, 0.36f};
    mood(scene, Mood::CityNight);
    water(scene, hex(0x141c3c), 0.03f);
    plain_land(scene, 0xe6ecf5, 0x4c4a55, 900, [](float x, float z) {
        // Here bank counts from the near shore, which winds about z 15 by 3 either way, and far
        // from z 150. The near side is tested first and climbs gently towards the eye. The far
        // side rises at 0.3 until it is capped at 2.2, about 7.3 from the shore. Between them the
        // bed falls from 1.6 and stops at -3, reached 4.6 out.
        const float bank = z - 15 - 3 * std::sin(x * 0.05f + 1), far = z - 150;
        return bank < 0  ? 1.6f - 0.03f * bank + 0.2f * fbm(x * 0.1f, z * 0.1f, 3, 5)
               : far > 0 ? std::min(2.2f, far * 0.3f)
                         : std::max(-3.0f, 1.6f - bank);
    });
    towers(scene,
           {.near = 260, .far = 900, .left = -620, .right = 620, .low = 22, .high = 190, .count = 150, .seed = 5});
    const Material concrete = scene.look({hex(0x8d8f9c), hex(0x767886), Grain::Plain, 3, 0.8f});
    build(scene, viaduct(concrete, 10, 24, 10, 5), {{-125, 12.5f, 88}, -0.06f});
    // The train has to share the viaduct's turn and lie on its line. It is 79 further along x, and
    // 79 * 0.06 is about 4.7, which explains z 92.5 against 88. Move or turn one and the other
    // must follow.
    build(scene, train(scene, 5, 0x2c5a8c), {{-46, 12.9f, 92.5f}, -0.06f});
    const Piece lamp = street_lamp(scene, 3.6f, lamplight * 5);
    for (int i = 0; i < 9; ++i) build(scene, lamp, {scene.on_ground(-26 + i * 6.5f, 11)});
    for (int i = 0; i < 40; ++i) build(scene, lamp, {{-160 + i * 8.0f, 1.6f, 157}, 0, 1.3f});
    const auto frosted = leafy(scene, 0xeef2fa, 0xbccbe8, 7, 16000);
    for (int i = 0; i < 26; ++i) scene.put(frosted[size_t(i) % 3], {{-165 + i * 13.0f, 1.5f, 162}, float(i), 1.3f});
    // The comparison serves as an index: the left tree takes shape 0, the right one shape 1. The x
    // is also used as the turn, so that the two do not face the same way.
    for (float x : {-13.5f, 14.5f}) scene.put(frosted[x > 0], {scene.on_ground(x, 15), x, 1.0f});
    scene.finish.flakes = 0.4f;
}

void nordic_city(Scene& scene) {
    scene.snow = 0.95f;
    scene.eye = {{0, 3.6f, 0}, 0.06f, 58, 0.34f};
    mood(scene, Mood::PolarNight);
    scene.sky.aurora = 0.75f;
    scene.sky.aurora_seed = 14;
    scene.sky.aurora_turn = -0.7f;
    scene.sky.aurora_low_edge = 0.32f;
    scene.sky.stops = {{-0.1f, hex(0x7a8aa8)},
                       {0.03f, hex(0x64809f)},
                       {0.14f, hex(0x35608a)},
                       {0.4f, hex(0x17336a)},
                       {0.9f, hex(0x0b1740)}};
    water(scene, hex(0x10263c), 0.026f);
    plain_land(scene, 0xe6ecf5, 0x4c4a55, 900, [](float x, float z) {
        // The bed jumps straight up to the quay at z 46. Behind z 58 the town climbs by 0.10, so
        // the third row at z 106 stands 4.8 higher than the first and can be seen over it. The
        // term in x lifts the far left and right a little.
        return z < 46 ? -3.0f : 1.5f + 0.10f * std::max(0.0f, z - 58) + 0.00002f * x * x;
    });
    const Material stone = scene.look({hex(0x7d7a7c), hex(0x5a585c), Grain::Stone, 0.8f, 0.6f});
    // Covers the sudden step in the ground at z 46. It reaches from 45.2 to 46.5 in depth and its
    // top, 1.7, is just above the quay's 1.5.
    scene.still.box({-300, -2, 45.2f}, {300, 1.7f, 46.5f}, stone);
    std::vector<House> styles;
    for (uint32_t c : {0xd09a3a, 0xa83a2c, 0x3f6f92, 0xe4dcc8, 0x4c7a5c, 0xc86a3a, 0xd8b060})
        styles.push_back(town_house(scene, c));
    Rng r(6);
    for (int row = 0; row < 3; ++row)
        for (float x = -95; x < 110;) {
            House h = styles[size_t(r() * 7) % 7];
            h.wide = r.in(6, 8.4f);
            h.deep = 10;
            // Gives 3 or 4 floors mostly, and 5 only when the draw is above about 0.91. The height
            // follows from it at 2.8 a floor, so the two must be set in this order.
            h.floors = 3 + int(r() * 2.2f);
            h.high = 2.8f * h.floors;
            h.pitch = 1.15f;
            h.columns = h.wide > 7.2f ? 3 : 2;
            h.shutters = false;
            h.lit = 0.55f;
            const float z = 58 + row * 24, y = scene.ground(x, z);
            // Half the width is added because houses are placed by their middle. The 200 in the
            // seed keeps it above zero before the cast, since x starts at -95.
            build(scene, house(h, uint32_t(row * 50 + int(x) + 200)), {{x + h.wide / 2, y, z}});
            // The front row stands nearly wall to wall with a gap of 0.1; the rows behind leave 3.
            x += h.wide + (row ? 3 : 0.1f);
        }
    build(scene, church(styles[3], 24, 3), {scene.on_ground(34, 128)});
    const Piece lamp = street_lamp(scene, 3.4f, lamplight * 4.5f);
    for (int i = 0; i < 22; ++i) build(scene, lamp, {{-62 + i * 6.2f, 1.6f, 48}});
    const Material inside = scene.look({hex(0xa9835a), hex(0x8a6845)}),
                   mast = scene.look({hex(0x7a5a3c), hex(0x62482f)});
    for (int i = 0; i < 7; ++i) {
        const Vec3 at(-38 + i * 12.5f + r.about(2), 0, 41 + r.about(1));
        build(scene, boat(scene.look({hex(i & 1 ? 0xe0dcd0 : 0x2f5a78), hex(i & 1 ? 0xd0ccc0 : 0x264a64)}), inside, 8),
              {at, 1.45f + r.about(0.15f)});
        // Mast and boom go into the scene by themselves and not into the boat's mesh. They start
        // from the same point, but the boat's small random turn does not reach them.
        scene.still.rod(at, at + Vec3(0, 9, 0), 0.07f, 0.04f, mast);
        scene.still.rod(at + Vec3(-2.6f, 1.7f, 0), at + Vec3(0, 1.9f, 0), 0.05f, 0.05f, mast);
    }
    scene.finish.flakes = 0.25f;
}

void town_twilight(Scene& scene) {
    scene.snow = 1;
    scene.eye = {{0, 62, -20}, 0, 48, 0.58f};
    mood(scene, Mood::FrostyDawn);
    scene.sky.stops = {{-0.1f, hex(0xe0a898)}, {0.03f, hex(0xcc9ca4)}, {0.10f, hex(0x8c8cb8)},
                       {0.22f, hex(0x5870b4)}, {0.45f, hex(0x305098)}, {0.95f, hex(0x18306c)}};
    scene.sky.light = hex(0xffac88) * 0.40f;
    scene.finish.exposure = 0.95f;
    scene.finish.saturation = 0.95f;
    scene.sky.key = unit(Vec3(0.75f, 0.32f, -0.2f));
    scene.air.tint = {0.58f, 0.84f, 1.12f};
    scene.air.haze = 0.00007f;
    scene.sky.stars = 0.25f;
    auto river = [](float z) { return 60 * std::sin(z * 0.009f + 0.4f) - 20; };
    ridge(scene,
          {{-1500, 4600, 900, 2300},
           {1400, 5000, 1050, 2400},
           {3600, 6200, 900, 2500},
           {-4000, 6000, 950, 2500},
           {0, 8000, 1200, 2900}},
          52, [=](float x, float z) {
              // Taken from the water's edge: below zero within 9 of the river's middle. There the
              // bed lies at -2.5, then the bank climbs one for one to 0. Past 60 the valley sides
              // grow with the square, so 160 out they are 10 high, until the last factor lets them
              // sink again between 400 and 900.
              const float off = std::fabs(x - river(z)) - 9;
              return (off < 0 ? -2.5f : std::min(0.0f, -2.5f + off)) +
                     0.0010f * std::max(0.0f, off - 60) * std::max(0.0f, off - 60) * smooth(900, 400, off);
          });
    scene.has_water = true;
    scene.water = hex(0x2a3454);
    // One large sheet at -1.4 that shows only where the ground is lower. The bank passes that
    // height 1.1 outside the bed, so the river looks about 20 wide. Raising the sheet towards 0
    // would flood the level banks.
    scene.still.quad({-900, -1.4f, 40}, {900, -1.4f, 40}, {900, -1.4f, 1200}, {-900, -1.4f, 1200},
                     scene.look({0, 0, Grain::Water, 1, 0}));
    std::vector<House> styles;
    for (uint32_t c : {0xd9cfc0, 0xc98f70, 0xb8a890, 0xa7b2bd}) {
        House h = town_house(scene, c);
        h.wide = 9;
        h.deep = 13;
        h.floors = 3;
        h.high = 8;
        h.shine = h.shine * 3.6f;
        h.lit = 0.65f;
        styles.push_back(h);
    }
    settle(scene, styles, {.count = 5000, .seed = 6, .apart = 15.5f}, [&](Rng& r, Place& p) {
        // The sideways spread grows with z, so the houses fill the widening view instead of a
        // strip. Here off is the full distance to the river's middle, without the 9 taken away in
        // the ground above.
        const float z = 70 + 560 * r(), x = r.about(0.55f) * z + r.about(20), off = std::fabs(x - river(z));
        p.at = scene.on_ground(x, z);
        p.turn = r.about(0.25f) + (r() < 0.5f ? 0.0f : pi / 2);
        // Refuses places near the water, high up the slopes, or within 24 of (34, 200), where the
        // church is built next. If the church moves, this point has to move with it.
        if (off < 20 || off > 180 || std::hypot(x - 34, z - 200) < 24) return false;
        return true;
    });
    build(scene, church(styles[0], 30, 3), {scene.on_ground(34, 200), 0.4f, 1.15f});
    // Four spans of 10 make 40, so starting 20 to the left of the river's middle sets the bridge
    // evenly across it.
    for (float z : {170.0f, 330.0f}) build(scene, viaduct(styles[0].stone, 4, 10, 8, 6), {{river(z) - 20, 2.2f, z}});
    plant(scene, pines(scene, 15), {.count = 4500, .near = 60, .far = 1500, .wide = 0.6f, .edge = 30, .seed = 8},
          [&](float x, float z) { return std::fabs(x - river(z)) > 165 + 25 * noise(z * 0.02f, 3) || z > 680; });
    scene.finish.flakes = 0.2f;
}

void pines_in_snow(Scene& scene) {
    scene.snow = 1;
    scene.eye = {{0, 3.0f, -9}, 0, 54, 0.34f};
    mood(scene, Mood::FrostyDawn);
    ridge(scene, {{-1100, 4300, 900, 2300}, {1700, 5600, 1200, 2500}, {-3300, 5400, 1000, 2300}}, 43,
          [](float x, float z) {
              // The last term lets the ground sink by 30 between z 80 and 420, which drops the
              // distant wood below the near trees and opens the view to the mountains.
              return 1.5f * fbm(x * 0.035f, z * 0.035f, 3, 9) + 0.10f * noise(x * 0.4f, z * 0.25f, 6) -
                     30 * smooth(80, 420, z);
          });
    const Material needles = scene.look({hex(0x24483c), hex(0x14302c), Grain::Plain, 0.6f, 0.72f}),
                   bark = scene.look({hex(0x4a342a), hex(0x382620)});
    // Placed by hand as x, z and height, to frame the view. The z is also the seed, so moving a
    // tree to another whole z changes its form as well as its place.
    for (auto [x, z, high] : {std::array{-7.6f, 14.0f, 13.0f},
                              {-12.5f, 20.0f, 17.0f},
                              {9.0f, 17.0f, 11.0f},
                              {14.0f, 24.0f, 18.0f},
                              {5.0f, 33.0f, 8.0f},
                              {-4.2f, 30.0f, 6.5f},
                              {-3.0f, 11.0f, 2.2f},
                              {6.2f, 12.5f, 3.0f}})
        scene.still.add(pine(needles, bark, high, uint32_t(z), 1.05f, 5, 0.02f), {scene.on_ground(x, z, -0.2f)});
    plant(scene, pines(scene, 15), {.count = 2600, .near = 26, .far = 900, .seed = 4},
          [&](float x, float z) { return fbm(x * 0.02f, z * 0.02f, 2, 9) > -0.05f && std::fabs(x) > 0.16f * z; });
    scene.sky.key = unit(Vec3(-0.75f, 0.42f, -0.40f));
    scene.sky.light = hex(0xffb898) * 0.9f;
    scene.finish.flakes = 0.08f;
}

void village(Scene& scene) {
    scene.snow = 1;
    scene.eye = {{0, 9, 0}, 0, 54, 0.52f};
    mood(scene, Mood::SpringMorning);
    scene.sky.key = unit(Vec3(-0.85f, 0.33f, 0.25f));
    scene.sky.light = hex(0xffcf94) * 1.0f;
    scene.finish.exposure = 0.80f;
    auto lane = [](float z) { return 10 * std::sin(z * 0.03f) - 3; };
    ridge(scene, {{-900, 3700, 820, 1900}, {1900, 4500, 980, 2300}, {-3300, 5400, 900, 2300}, {300, 6800, 1250, 2900}},
          61, [=](float x, float z) {
              const float p = (x - lane(z)) / 1.8f;
              // Rolling ground with a steady climb away from the eye, and the lane pressed in by
              // 0.25. The last term is a round hill 9 high at (40, 110) for the church, which is
              // built at the same point; 26 from its top about a third of the height is left.
              return 5 * fbm(x * 0.010f, z * 0.010f, 3, 5) + 0.035f * z - 0.25f * std::exp(-p * p * p * p) +
                     9 * std::exp(-std::pow(std::hypot(x - 40, z - 110) / 26, 2.0f));
          });
    // Has its own widths, 1.9 and 1.2, because this lane is broader than the paths served by
    // trodden.
    scene.track = [=](float x, float z) {
        return 0.55f * smooth(1.9f, 1.2f, std::fabs(x - lane(z)) + 0.3f * noise(x, z, 4));
    };
    std::vector<House> styles;
    for (uint32_t c : {0xe4dccc, 0xd2b48c, 0xc8a494}) styles.push_back(chalet(scene, c));
    Rng r(12);
    for (auto [x, z] : {std::array{-15.0f, 48.0f},
                        {13.0f, 56.0f},
                        {-28.0f, 70.0f},
                        {-7.0f, 80.0f},
                        {17.0f, 90.0f},
                        {-32.0f, 104.0f},
                        {-13.0f, 116.0f},
                        {5.0f, 128.0f},
                        {-44.0f, 132.0f},
                        {-26.0f, 150.0f},
                        {60.0f, 142.0f}}) {
        // A copy, so the changes below do not reach the next house of the same style. All the
        // houses draw from one generator in turn, so adding a draw or an entry alters the ones
        // after it.
        House h = styles[size_t(r() * 3) % 3];
        h.wide = r.in(8, 10);
        h.deep = r.in(9, 12);
        h.balcony = r() < 0.6f;
        h.lit = 0.12f;
        h.thick = 0.5f;
        const Vec3 at(x, scene.ground(x, z), z);
        build(scene, house(h, uint32_t(z)), {at, r.about(0.9f)});
        if (r() < 0.5f) scene.smoke.push_back({at + Vec3(1.5f, 11, 0), 16, {7, 0, 0}, hex(0xdfe6f0)});
    }
    build(scene, church(styles[0], 13, 3), {scene.on_ground(40, 110, -0.5f), 0.5f, 0.85f});
    const auto yard = pines(scene, 9);
    for (auto [x, z, size] : {std::array{-24.5f, 51.0f, 1.0f},
                              {-4.0f, 66.0f, 0.7f},
                              {24.0f, 62.0f, 1.1f},
                              {27.5f, 66.0f, 0.7f},
                              {-19.0f, 88.0f, 1.1f},
                              {28.0f, 100.0f, 0.9f},
                              {52.0f, 116.0f, 1.1f},
                              {32.0f, 42.0f, 0.8f}})
        scene.put(yard[size_t(z) % 5], {scene.on_ground(x, z, -0.2f), x, size});
    // Each length is 18, so the second ends at x 2.4 and the third begins at 8.6. The lane passes
    // z 33 at about x 5.4, through the gap. The ground is read at x + 9, the middle of each
    // length.
    for (float x : {-34.0f, -15.6f, 8.6f})  // with a gap for the path
        build(scene, fence(styles[0].wood, 18, styles[0].snow), {{x, scene.ground(x + 9, 33) - 0.2f, 33.0f}, -0.05f});
    plant(scene, pines(scene, 14), {.count = 3200, .near = 20, .far = 900, .seed = 8}, [&](float x, float z) {
        // Trees need the noise for groves, a place well to the side or beyond z 175 so that the
        // village stays open, and must also keep out of the foreground.
        return fbm(x * 0.012f, z * 0.012f, 2, 3) > 0.02f && (std::fabs(x - 5) > 62 || z > 175) &&
               !(z < 60 && std::fabs(x) < 20);
    });
}

void forest_dawn(Scene& scene) {
    scene.snow = 1;
    scene.eye = {{0, 1.8f, 0}, 0.05f, 54, 0.34f};
    mood(scene, Mood::FrostyDawn);
    scene.sky.stops = {{-0.1f, hex(0xeab49c)}, {0.03f, hex(0xe8b4a4)}, {0.10f, hex(0xd0a8bc)},
                       {0.24f, hex(0x94a8d4)}, {0.5f, hex(0x5f8bc8)},  {0.95f, hex(0x3f6fb4)}};
    // The sun and the key light further down both point ahead, low and a little to the right. Keep
    // them close, or the glow in the sky and the light on the trunks will disagree.
    scene.sky.sun = unit(Vec3(0.13f, 0.115f, 1));
    scene.sky.sun_glow = hex(0xffa860) * 0.30f;
    scene.sky.key = unit(Vec3(0.19f, 0.13f, 0.97f));
    scene.sky.light = hex(0xffa868) * 3.4f;
    scene.air.haze = 0.0042f;
    scene.air.height = 45;
    scene.air.tint = {0.70f, 0.80f, 1.0f};
    // The sway grows from nothing over the first 12, so the path begins calmly at -0.8 by the eye.
    // The square term then bends it to the right, by 16 at z 60.
    auto path = [](float z) { return -0.8f + 2.6f * std::sin(z * 0.085f) * smooth(0, 12, z) + 0.0045f * z * z; };
    plain_land(scene, 0xe6ecf5, 0x4c4a55, 500, [=](float x, float z) {
        const float off = std::fabs(x - path(z)), p = off / 0.9f;
        return 0.9f * fbm(x * 0.07f, z * 0.07f, 4, 5) * smooth(0.5f, 5, off) - 0.22f * std::exp(-p * p * p * p) +
               0.03f * off + 0.06f * noise(x * 0.9f, z * 0.9f, 7) * smooth(0.7f, 2, off);
    });
    scene.track = [=](float x, float z) {
        return 0.5f * smooth(0.9f, 0.4f, std::fabs(x - path(z)) + 0.25f * noise(x * 2, z * 2, 4));
    };
    const Material needles = scene.look({hex(0x2a4840), hex(0x142c2c), Grain::Plain, 0.6f, 0.62f}),
                   bark = scene.look({hex(0x96705a), hex(0x4c342a), Grain::Bark, 0.10f, 0.6f});
    plant(
        scene, old_pines(scene, 25, needles, bark),
        {.count = 1600, .near = 8, .far = 420, .edge = 9, .smallest = 0.75f, .largest = 1.2f, .apart = 5.2f, .seed = 6},
        [&](float x, float z) {
            // No old pine stands between z 62 and 230. Elsewhere the space kept beside the path
            // grows with depth, from 2.6 to 3.6 at z 50.
            const bool glade = z > 62 && z < 230;  // lets the low sun in
            return std::fabs(x - path(z)) > 2.6f + 0.02f * z && !glade;
        });
    plant(scene, pines(scene, 3.5f, 1, 0.06f, 3),
          {.count = 150, .near = 9, .far = 120, .edge = 8, .smallest = 0.25f, .largest = 1.0f, .seed = 7},
          [&](float x, float z) { return std::fabs(x - path(z)) > 2.2f && z < 58; });
    scene.finish.exposure = 1.2f;
    scene.finish.rays = 0.40f;
    scene.finish.flakes = 0.10f;
    scene.finish.flake_colour = hex(0xffe2c0);
}

void winter_mountain_hut(Scene& scene) {
    scene.snow = 1;
    scene.eye = {{0, 8.4f, 0}, 0, 50, 0.56f};
    mood(scene, Mood::BlueHour);
    auto path = [](float z) {
        // The sine is counted back from z 43, where it is zero and the slide across is complete.
        // The path therefore ends at exactly 7.7 whatever the strength of the sway.
        return mix(-2.0f, 7.7f, smooth(8, 43, z)) + 2.4f * std::sin((43 - z) * 0.13f);
    };  // ends at the door
    ridge(scene,
          {{-1100, 4300, 1150, 2500},
           {1700, 5600, 1050, 2500},
           {-3300, 5400, 1000, 2300},
           {300, 7000, 1300, 2900},
           {3900, 4900, 800, 1900}},
          7, [=](float x, float z) {
              // Lifts the ground under the eye by 3.9 and lets it fall away until z 32, so one
              // looks down on the hut.
              const float slope = 3.9f * smooth(32, 3, z) + 0.9f * fbm(x * 0.045f, z * 0.045f, 3, 5) +
                                  0.10f * noise(x * 0.35f, z * 0.35f, 6);
              const float p = (x - path(z)) / 0.85f;
              // The hollow fades out between z 41 and 46, at the hut. Behind it the land drops by
              // 95, and adding 0.2 * |x| starts the drop sooner at the sides: at x 100 it begins
              // at z 38 instead of 58, which rounds the shoulder.
              return slope - 0.30f * std::exp(-p * p * p * p) * smooth(46, 41, z) -
                     95 * smooth(58, 420, z + 0.2f * std::fabs(x));
          });
    scene.track = [=](float x, float z) {
        const float q = std::fabs(x - path(z)) / 0.8f + 0.12f * noise(x * 2, z, 5);
        return smooth(1.1f, 0.6f, q) * smooth(46, 43, z) * 0.8f;
    };
    House s = chalet(scene);
    s.wide = 7.2f;
    s.deep = 8.5f;
    s.high = 4.3f;
    s.floors = 1;
    s.lit = 1;
    s.thick = 0.55f;
    s.columns = 2;
    s.side_columns = 2;
    // Sunk by 0.55 below the ground read at z 45, in front of the middle at 47, so that the walls
    // go into the slope.
    const Vec3 at(9.5f, scene.ground(9.5f, 45) - 0.55f, 47);
    build(scene, house(s, 3), {at, 0.42f});
    scene.smoke.push_back({at + Vec3(1.6f, 8.9f, 0), 12, {6, 0, 0}, hex(0x9fa3c8)});
    build(scene, fence(s.wood, 16, s.snow), {{-15, scene.ground(-9, 33) - 0.1f, 32}, -0.12f});
    // The x of each entry is an offset from the path at that depth, not a place in the scene, so
    // the lamps follow when the path is changed.
    for (Vec3 l : {Vec3(-4.2f, 0, 32), Vec3(2.4f, 0, 35)})
        build(scene, street_lamp(scene, 2.3f, Vec3(1, 0.52f, 0.18f) * 4), {scene.on_ground(path(l.z) + l.x, l.z)});
    scatter(scene, pines(scene, 12), 2600, 4, [&](Rng& r, Place& p) {
        // Multiplying two draws crowds the trees towards the eye: 0.5 and 0.5 give z 239, where a
        // single 0.5 would give 464.
        const float z = 14 + 900 * r() * r(), x = r.about(0.62f) * z + r.about(5);
        p.at = scene.on_ground(x, z, -0.25f);
        p.size = r.in(0.55f, 1.15f);
        return std::hypot((x - 5) / 17, (z - 36) / 26) > 1 && (z > 75 || fbm(x * 0.03f, z * 0.03f, 2, 9) > -0.05f) &&
               !(z < 40 && std::fabs(x) < 0.22f * z + 3);
    });
    scene.finish.flakes = 0.12f;
}

void snowy_alpine_town(Scene& scene) {
    scene.snow = 1;
    scene.eye = {{0, 15, -12}, -0.02f, 50, 0.56f};
    mood(scene, Mood::BlueHour);
    auto street = [](float z) { return 6 * std::sin(z * 0.018f); };
    ridge(scene, far_peaks, 11, [=](float x, float z) {
        // Zero within 10 of the street's middle, so the street has no cross slope. Outside, the
        // valley side grows with the square, 5.5 at 50 out, and fades between 150 and 500.
        const float off = std::max(0.0f, std::fabs(x - street(z)) - 10);
        return 0.045f * z + 0.0022f * off * off * smooth(500, 150, off) +
               0.4f * noise(x * 0.06f, z * 0.06f, 6) * smooth(4, 12, off);
    });
    std::vector<House> styles;
    for (uint32_t c : {0xd9cfc0, 0xd2b48c, 0xc09a92, 0xa7b2bd}) styles.push_back(chalet(scene, c));
    Rng r(21);
    for (int row = 0; row < 13; ++row)
        for (int side = -4; side <= 4; ++side) {
            // Odd columns are set 5 further back, so the rows do not form straight lines. Columns
            // are 16 apart but drawn 5 towards the street, which puts the first ones about 11 from
            // its middle.
            const float z = 22 + row * 17 + r.about(2.5f) + 5 * (side & 1),
                        x = street(z) + side * 16 + (side > 0 ? -5 : 5) + r.about(2);
            // Leaves out the street itself, about a third of the outer plots, the right side of
            // rows 2 and 3 as a square for the lit tree at (10, 64), and the nearest plots of the
            // first two rows, which would block the view.
            if (!side || (std::abs(side) > 2 && r() < 0.35f) || (row > 1 && row < 4 && side > 0 && side < 3) ||
                (row < 2 && std::abs(side) == 1))
                continue;
            House s = styles[int(r() * 4)];
            s.wide = r.in(7.5f, 10);
            s.deep = r.in(9, 12);
            s.floors = r() < 0.6f ? 2 : 3;
            s.high = 2.7f * s.floors;
            s.balcony = r() < 0.5f;
            s.lit = 0.6f;
            s.shine = s.shine * 0.6f;
            s.upper = r() < 0.55f ? styles[0].upper : s.wall;
            // Nine columns from -4 to 4 and a step of 9 a row give each house a seed of its own.
            // The sign mirrors the turn, so that the two sides of the street are angled opposite
            // ways.
            build(scene, house(s, 100 + row * 9 + side),
                  {scene.on_ground(x, z), (side > 0 ? 1 : -1) * r.in(0.2f, 1.3f)});
        }
    const auto trees = pines(scene, 13);
    const Material needles = scene.look({hex(0x1f3d38), hex(0x10262a), Grain::Plain, 0.6f, 0.5f});
    build(scene, lit_tree(scene, pine(needles, styles[0].wood, 13, 3), 13, 170, 3), {scene.on_ground(10, 64)});
    build(scene, church(styles[0], 19, 3), {scene.on_ground(24, 128), 0.5f});
    const Piece lamp = street_lamp(scene, 4, Vec3(1, 0.55f, 0.2f) * 9);
    for (int i = 3; i < 22; ++i) {
        const float z = 14 + i * 10, x = street(z) + (i & 1 ? 4.2f : -4.2f);
        build(scene, lamp, {scene.on_ground(x, z)});
    }
    // Uses the generator that scatter hands in, not the r of the houses, so changes to the town
    // leave the wood as it is.
    scatter(scene, trees, 2600, 8, [&](Rng& q, Place& p) {
        const float z = 15 + 900 * q() * q(), x = q.about(0.75f) * (z + 20);
        p.at = scene.on_ground(x, z, -0.2f);
        p.size = q.in(0.6f, 1.2f);
        return std::fabs(x) > 62 + 10 * noise(z * 0.03f, 3) || z > 255 + x * 0.3f;
    });
    scene.finish.flakes = 0.5f;
}

void viaduct_night(Scene& scene) {
    scene.snow = 0.95f;
    scene.eye = {{0, 13, 0}, 0, 55, 0.44f};
    mood(scene, Mood::ClearNight);
    scene.sky.moon = 1.0f;
    scene.sky.moon_at = unit(Vec3(-0.20f, 0.285f, 1));
    scene.sky.key = unit(Vec3(-0.62f, 0.55f, -0.35f));
    scene.sky.light = hex(0xa9c0ff) * 0.34f;
    scene.air.mist = 0.0010f;
    scene.air.mist_height = 18;
    scene.finish.exposure = 1.65f;
    auto brook = [](float z) { return -8 + 0.05f * z + 9 * std::sin(z * 0.021f); };
    const Place bridge{{-118, 20, 172}, 0.26f};  // it comes nearer to the right
    std::vector<Vec3> feet;
    // The feet are worked out in the bridge's own axes and carried into the scene by its placing,
    // so they turn with it. The 13 and the 17 must match the ones given to viaduct below, or snow,
    // plinths and trees will miss the piers.
    for (int i = 0; i < 13; ++i) feet.push_back(bridge.point({17 * float(i) + 1.87f, 0, 0}));
    ridge(scene, {{-1400, 2900, 1000, 1900}, {1500, 3200, 1100, 2000}, {100, 5200, 1200, 2300}}, 31,
          [=](float x, float z) {
              // The distance to the brook shapes the valley: a floor at -20, sides that rise with
              // the square and then by a further 50. The bumps are held back near the water.
              const float d = std::fabs(x - brook(z));
              float drift = 0;  // snow about the piers
              for (Vec3 foot : feet)
                  drift += 2.6f * std::exp(-std::pow(std::hypot(x - foot.x, z - foot.z + 1) / 6.5f, 2.0f));
              return -20 + 0.0062f * d * d * smooth(320, 60, d) + 50 * smooth(45, 190, d) + drift +
                     2.5f * fbm(x * 0.03f, z * 0.03f, 3, 4) * smooth(4, 16, d);
          });
    const Material stone = scene.look({hex(0xb4aa9e), hex(0x857d75), Grain::Stone, 0.9f, 0.8f});
    build(scene, viaduct(stone, 13, 17, 40, 5), bridge);
    for (Vec3 foot : feet) {
        Mesh plinth;
        plinth.box({-2.7f, -8, -3.8f}, {2.7f, 1.0f, 3.8f}, stone);
        plinth.box({-2.3f, 1.0f, -3.3f}, {2.3f, 2.0f, 3.3f}, stone);
        const float ground = scene.ground(foot.x, foot.z);
        // Only piers that stand low get a plinth; where the hillside has risen to 8 or more there
        // is none. The lower block reaches 8 below the ground, so that no gap opens on a slope.
        if (ground < 8) scene.still.add(plinth, {{foot.x, ground, foot.z}, bridge.turn});
    }
    const auto young = pines(scene, 6);
    Rng r(9);
    for (Vec3 foot : feet)  // trees have grown up about them
        for (int i = 0; i < 7; ++i) {
            // The turn covers a little over half a circle, and the sine is taken from z, so the
            // trees stand mainly on the side of the pier that faces the eye.
            const float turn = r.in(-0.1f, 1.1f) * pi, out = r.in(4.6f, 7.5f);
            const float x = foot.x + out * std::cos(turn), z = foot.z - out * std::sin(turn);
            scene.put(young[size_t(i) % 5], {scene.on_ground(x, z, -0.3f), r() * 6, r.in(0.4f, 1.1f)});
        }
    // The bridge's own placing puts the train on the deck, 152 along it. The added pi turns it
    // about to run the other way without leaving the line.
    build(scene, train(scene, 5, 0x9c2f25), {bridge.point({152, 0.35f, 0}), bridge.turn + pi});
    House hut = chalet(scene);
    hut.lit = 1;
    hut.shine = hut.shine * 2.2f;
    // The first number is the distance from the brook, with its sign for the side. It also sets
    // the turn, so huts on opposite banks are angled opposite ways: 0.48 at 16, -0.63 at -21.
    for (auto [off, z] :
         {std::array{16.0f, 214.0f}, {-17.0f, 232.0f}, {20.0f, 250.0f}, {-21.0f, 268.0f}, {14.0f, 292.0f}})
        build(scene, house(hut, uint32_t(z)), {scene.on_ground(brook(z) + off, z), 0.03f * off});
    scatter(scene, pines(scene, 14), 3600, 8, [&](Rng& r, Place& p) {
        const float z = 18 + 900 * r() * r(), x = r.about(0.7f) * z + r.about(12);
        p.at = scene.on_ground(x, z, -0.3f);
        p.size = r.in(0.6f, 1.2f);
        // Distance in z from the line of the bridge. The 172 and 118 repeat its starting point and
        // 0.266 is the tangent of its turn of 0.26, so all three must change with the bridge.
        const float beside = std::fabs(z - 172 + 0.266f * (x + 118));
        // Keeps the trees off the bridge, the brook, the huts between z 200 and 310, and the wedge
        // before the eye. The noise thins the rest into groves.
        return fbm(x * 0.012f, z * 0.012f, 2, 3) > -0.12f && beside > 9 && std::fabs(x - brook(z)) > 14 &&
               !(z > 200 && z < 310 && std::fabs(x - brook(z)) < 34) && !(z < 75 && std::fabs(x) < 0.34f * z);
    });
    scene.finish.flakes = 0.12f;
}

void evening_valley(Scene& scene) {
    scene.snow = 1;
    scene.eye = {{0, 34, 0}, 0, 52, 0.44f};
    mood(scene, Mood::BlueHour);
    white_valley(scene);
}

void cabin_window(Scene& scene) {
    scene.eye = {{0, 1.40f, -1.62f}, 0, 56, 0.44f, 0.004f, 2.75f};
    // The valley is painted first and handed to the room as its view. The low and z that come back
    // with the room place everything on the sill, so the things follow if the room changes.
    const Room o = room(scene, look_out(evening_valley, 1920, 10), false);
    build(scene,
          mug(scene, scene.look({hex(0x9c3a30), hex(0x8a3028), Grain::Plain, 0.1f, 0, 0, 0, 0.25f}), hex(0x5a2c12)),
          {{-0.75f, o.low, o.z - 0.38f}, -0.5f, 1.3f});
    scene.smoke.push_back({{-0.75f, o.low + 0.11f, o.z - 0.38f}, 0.28f, {0.03f, 0, 0}, Vec3(0.45f, 0.42f, 0.42f)});
    const Vec3 sill(0.88f, o.low, o.z - 0.34f);
    build(scene, storm_lantern(scene, 0.42f, Vec3(1, 0.55f, 0.2f) * 0.14f), {sill, 0.4f});
    const Material berry = scene.look({hex(0xc8302a), hex(0xa02420), Grain::Plain, 0.1f, 0, 0, 0, 0.2f});
    const Material gold = scene.look({hex(0xe0a848), hex(0xc88f38), Grain::Plain, 0.1f, 0, 0, 0, 0.35f});
    for (auto [x, z, r] : {std::array{-0.24f, -0.17f, 0.034f}, {-0.33f, -0.12f, 0.028f}, {0.17f, -0.15f, 0.030f}}) {
        // Gold goes to radii below 0.029, here only the 0.028. The balls are placed from the
        // lantern's point and lifted by r to rest on the sill.
        scene.still.ball(sill + Vec3(x, r, z), r, r < 0.029f ? gold : berry, 24);
        scene.still.rod(sill + Vec3(x, 2 * r - 0.003f, z), sill + Vec3(x, 2 * r + 0.006f, z), 0.005f, 0.005f, gold, 10);
    }
    const Material pages = scene.look({hex(0xe9dcc2), hex(0xcdbd9f), Grain::Planks, 0.004f});
    build(scene, book(scene.look({hex(0x34506b), hex(0x2c4459)}), pages, 0.034f),
          {{-1.18f, o.low, o.z - 0.36f}, 0.2f, 1.15f});
    // Lies on the first book: a thickness of 0.034 at the size 1.15 is 0.039, the amount it is
    // raised. A change to either number needs a new height here.
    build(scene, book(scene.look({hex(0x8a4a34), hex(0x743e2c)}), pages, 0.028f),
          {{-1.16f, o.low + 0.039f, o.z - 0.36f}, -0.15f, 1.05f});
}

}  // namespace

// The functions above are private to this unit, so this table is the way to reach them. The avenue
// and the evening valley are not listed, as they serve only as views for other recipes.
std::vector<Recipe> snow_recipes() {
    return {{"winter-mountain-hut-blue-hour", winter_mountain_hut},
            {"snowy-alpine-town", snowy_alpine_town},
            {"mountain-viaduct-night", viaduct_night},
            {"cabin-window-view", cabin_window},
            {"snowy-cabin", snowy_cabin},
            {"snowy-city-lanterns", city_lanterns},
            {"snowy-lantern", lantern},
            {"snowy-metro-night", metro_night},
            {"snowy-nordic-city", nordic_city},
            {"snowy-town-twilight", town_twilight},
            {"winter-pines", pines_in_snow},
            {"winter-village", village},
            {"winter-wonderland", wonderland},
            {"winter-forest-dawn", forest_dawn}};
}
