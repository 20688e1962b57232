/*
 * Six blossom scenes, each a function that fills the Scene it is given, and one list that names
 * them. A scene sets the eye and a mood, and sets any sky values of its own after the mood so that
 * they have the last word. The land comes next, because ground and on_ground are asked for heights
 * on it; the canal lays none and uses typed heights. Built pieces and plants follow. Scatter comes
 * from Rng objects with fixed seeds, so an added or removed draw moves whatever is drawn after it.
 */
#include "recipes.h"

namespace {

// Only the amount varies between the scenes that call this; sakura_canal sets the same four values
// itself, with another colour.
void falling_petals(Scene& scene, float many) {
    scene.finish.flakes = many;
    scene.finish.flake_size = 2.2f;
    scene.finish.flake_kind = 1;
    scene.finish.flake_colour = hex(0xffc4d4);
}

void dusk(Scene& scene) {
    scene.eye = {{0, 2.6f, 0}, 0, 54, 0.30f};
    mood(scene, Mood::RoseEvening);
    scene.sky.stops = {{-0.1f, hex(0xf8a080)}, {0.03f, hex(0xee9486)}, {0.12f, hex(0xc47a9c)},
                       {0.28f, hex(0x7c62a8)}, {0.5f, hex(0x40468c)},  {0.95f, hex(0x1e2860)}};
    scene.sky.stars = 0.5f;
    scene.sky.key = unit(Vec3(-0.70f, 0.40f, -0.25f));
    scene.sky.light = hex(0xffb0a0) * 0.55f;
    ridge(
        scene, {{-1900, 4200, 550, 1900}, {900, 5200, 700, 2300}, {3300, 5600, 600, 2200}}, 101,
        [](float x, float z) {
            // An oval mound: at x 7, z 25 hill is 0 and the term gives its full 2.3, while 17 to
            // the side hill is 1 and about 0.85 is left. The last term lowers the land between z
            // 45 and 420, so it falls away behind the tree.
            const float hill = std::hypot((x - 7) / 17, (z - 25) / 14);
            return 2.3f * std::exp(-hill * hill) + 0.5f * fbm(x * 0.05f, z * 0.05f, 3, 5) - 60 * smooth(45, 420, z);
        },
        0x5c7a44, 0x5a5a60);
    Tree grand;
    grand.bark = scene.look({hex(0x4a3434), hex(0x302426), Grain::Plain, 0.4f});
    grand.leaf_look = scene.look({hex(0xffd3dd), hex(0xf095b2), Grain::Leaf, 1.2f, 0, 0, 0.45f});
    grand.height = 12.5f;
    grand.boughs = 5;
    grand.spread = 0.95f;
    grand.leaves = 90000;
    grand.leaf = 0.060f;
    grand.hang = 0.25f;
    grand.lean = {-0.25f, 0, 0};
    // The trunk starts 0.2 below the ground so that no gap shows on the slope. The lanterns are
    // offset from this point as well, but the mound keeps its own centre.
    const Vec3 at(7.5f, scene.ground(7.5f, 25) - 0.2f, 25);
    scene.still.add(tree(grand, 12), {at});
    const Piece lantern = paper_lantern(scene, 0.5f, Vec3(1, 0.42f, 0.16f) * 2.2f);
    // Negative z brings each lantern towards the eye, in front of the trunk. No bough is looked up
    // for the upper end of the rod, so the offsets have to suit this very tree.
    for (auto [x, y, z] :
         {std::array{-5.6f, 3.5f, -1.0f}, {-3.9f, 3.0f, -2.4f}, {-1.9f, 3.3f, -2.8f}, {1.0f, 3.7f, -2.2f}}) {
        build(scene, lantern, {at + Vec3(x, y, z)});
        scene.still.rod(at + Vec3(x, y, z), at + Vec3(x, y + 1.6f, z), 0.008f, 0.008f, grand.bark, 4);
    }
    build(scene, bench(scene.look({hex(0x8a5a3a), hex(0x6c442c)}), scene.look({hex(0x22252b)})),
          {scene.on_ground(4.6f, 22.6f), 0.35f});
    plant(scene, grass(scene, 0x7f9a52, 0x4f6f3e, 0.40f),
          {.count = 12000, .near = 4, .far = 70, .edge = 9, .sink = 0.02f, .seed = 5},
          [](float, float) { return true; });
    plant(scene, flowers(scene, 0xf0d8e4, 0.38f),
          {.count = 700, .near = 4, .far = 40, .edge = 9, .sink = 0.02f, .seed = 6}, [](float, float) { return true; });
    const Material town = scene.look({Vec3(0.2f), Vec3(0.2f), Grain::Plain, 1, 0, lamplight * 3});
    Rng r(4);
    for (int i = 0; i < 420; ++i) {
        // z is drawn first because the sideways spread is a share of it, which keeps the town
        // equally wide to the eye at each distance. The radius grows from 1.44 at z 900 to 2.34 at
        // z 2400, making up for part of the distance.
        const float z = 900 + 1500 * r(), x = -260 + r.about(0.38f) * z;
        scene.still.ball(scene.on_ground(x, z, 3), 0.9f + z * 0.0006f, town, 4);
    }
    fireflies(
        scene, 70, 6,
        [&](Rng& q) {
            const float z = 7 + 25 * q(), x = q.about(0.5f) * z;
            // A product of two draws is small more often than large, so the fireflies gather near
            // the 0.4 floor and thin out upwards.
            return Vec3(x, scene.ground(x, z) + 0.4f + 2 * q() * q(), z);
        },
        Vec3(1, 0.85f, 0.3f) * 0.2f, 0.016f);
    scene.litter = 0.35f;
    falling_petals(scene, 0.25f);
}

void river_morning(Scene& scene) {
    scene.eye = {{0, 3.4f, 0}, 0, 58, 0.40f};
    mood(scene, Mood::SpringMorning);
    water(scene, hex(0x2c5468), 0.018f);
    scene.snow_line = 520;
    // Centre of the river as an x for each z. Land, trees and bridge all use it, so a changed bend
    // moves them together.
    auto river = [](float z) { return 11 * std::sin(z * 0.020f) * smooth(0, 50, z) + 0.5f; };
    // Sideways distance from the waterline: negative over the river, positive on land. It is
    // measured along x, not square to the bend, and the noise roughens the half width of 6.
    auto off = [=](float x, float z) { return std::fabs(x - river(z)) - 6 + 0.6f * noise(x * 0.2f, z * 0.12f, 3); };
    ridge(
        scene, {{-2600, 6200, 1000, 2600}, {900, 7400, 1250, 3000}, {4200, 6600, 900, 2600}}, 111,
        [=](float x, float z) {
            const float d = off(x, z);
            // The bed slopes down to -2, reached about 3.3 from the bank. On land the height is
            // about 1.57 at d 4.5 and then grows slowly with the square of d, until min holds it
            // at 60 from about d 640 on.
            return d < 0 ? std::max(-2.0f, d * 0.6f)
                         : std::min(60.0f, 1.5f * smooth(0, 4.5f, d) + 0.015f * d + 0.00012f * d * d);
        },
        0x86a858, 0x76787c);
    // The first set leans towards positive x and serves the left bank, the second the reverse, so
    // trees[s > 0] leans over the water on both sides. The index modulo 3 needs at least three
    // entries in each set.
    const std::vector<int> trees[2] = {cherries(scene, {0.55f, 0.05f, 0}), cherries(scene, {-0.55f, 0.05f, 0})};
    Rng r(5);
    for (int row = 0; row < 2; ++row)
        for (int i = 0; i < 40; ++i)
            for (float s : {-1.0f, 1.0f}) {
                // x follows the river at this tree's own z. The front row stands about 9.8 from
                // the centre, some 3.8 clear of the water, and the back row 7.5 further out.
                const float z = 9 + i * 6.8f + r.about(1.2f) + 3 * row,
                            x = river(z) + s * (9.8f + 7.5f * row + r.about(0.6f));
                // Thins the back row by about two in five. The front row makes no draw here, since
                // row is tested first, and a skipped tree makes none of the draws below.
                if (row && r() < 0.4f) continue;
                scene.put(trees[s > 0][size_t(i) % 3], {scene.on_ground(x, z, -0.1f), r.about(0.5f), r.in(0.9f, 1.2f)},
                          r.about(0.2f));
            }
    auto dry = [=](float x, float z) { return off(x, z) > 0.3f; };
    plant(scene, grass(scene, 0xa8c860, 0x6c9a44, 0.38f),
          {.count = 12000, .near = 4, .far = 80, .edge = 9, .sink = 0.02f, .seed = 5}, dry);
    plant(scene, flowers(scene, 0xffe04a, 0.45f, 20),
          {.count = 1500, .near = 4, .far = 60, .edge = 9, .sink = 0.02f, .seed = 6}, dry);
    // 24 from the bank leaves both rows of cherries free, as the back one stands only about 11
    // from it.
    plant(scene, leafy(scene, 0x90b458, 0x5f8f44, 9), {.count = 900, .near = 70, .far = 900, .seed = 3},
          [&](float x, float z) { return off(x, z) > 24; });
    const Material stone = scene.look({hex(0xb0a8a0), hex(0x8a847e), Grain::Stone, 0.7f}),
                   red = scene.look({hex(0xc04a34), hex(0xa03c2c)});
    // At z 78 the sine is at its crest (78 * 0.020 = 1.56), so the river runs straight ahead and
    // the bridge can cross it without a turn. Another z would need one.
    build(scene, arch_bridge(stone, red, 19, 3.2f, 2.0f), {{river(78), 1.6f, 78}});
    scene.litter = 0.22f;
    falling_petals(scene, 0.22f);
}

void temple_steps(Scene& scene) {
    scene.eye = {{-1.3f, 1.9f, 0}, 0.04f, 52, 0.25f};
    mood(scene, Mood::RoseEvening);
    scene.sky.stops = {{-0.1f, hex(0xffd0a4)}, {0.03f, hex(0xfcc6a4)}, {0.14f, hex(0xeeb0b0)},
                       {0.32f, hex(0xb4a0cc)}, {0.6f, hex(0x7890cc)},  {0.95f, hex(0x4a6cb4)}};
    scene.sky.key = unit(Vec3(-0.65f, 0.50f, -0.25f));
    scene.sky.light = hex(0xffc49a) * 0.85f;
    // The stair climbs 54 * 0.19 = 10.26 over a run of 54 * 0.42 = 22.68, ending at z 42.68. Land,
    // stones and terrace are all derived from these values.
    constexpr float from = 20, tread = 0.42f, rise = 0.19f, half = 2.6f;
    constexpr int steps = 54;
    // A smooth ramp, not steps: it meets the top of each tread only at its back edge, for example
    // 0.19 at z 20.42, and lies below it elsewhere.
    auto stair = [](float z) { return rise * steps * clamp01((z - from) / (tread * steps)); };
    plain_land(scene, 0x7a9450, 0x6a5c48, 400, [=](float x, float z) {
        const float off = std::fabs(x) - half;
        // Under the stair the soil is kept 0.3 below the ramp so that it cannot show through the
        // treads. The jump back up comes at |x| = 3.0, inside the edging blocks, which reach from
        // 2.58 to 3.06.
        return stair(z) + (off < 0.4f ? -0.3f
                                      : 0.35f * smooth(0.4f, 2.5f, off) +
                                            0.5f * fbm(x * 0.15f, z * 0.15f, 3, 4) * smooth(1, 5, off) + 0.07f * off);
    });
    const Material stone = scene.look({hex(0xa8a29a), hex(0x817c76), Grain::Plain, 0.5f}),
                   edge = scene.look({hex(0x918b84), hex(0x6e6963), Grain::Stone, 0.6f}),
                   shade = scene.look({hex(0x5c5654), hex(0x4a4644), Grain::Plain, 0.5f});
    scene.still.box({-half, -0.4f, -6}, {half, 0, from}, stone);
    for (int i = 0; i < steps; ++i) {  // treads reach over what carries them
        const float y = (i + 1) * rise, z = from + i * tread;
        // The dark riser stands 0.05 behind the front of its tread, which leaves a lip. It reaches
        // into the slab by 0.01 and runs on under the next step, so no gap opens.
        scene.still.box({-half, y - rise - 0.6f, z + 0.05f}, {half, y - 0.06f, z + tread + 0.2f}, shade);
        scene.still.box({-half, y - 0.07f, z}, {half, y, z + tread + 0.1f}, stone);
    }
    const float top = steps * rise, back = from + steps * tread;
    scene.still.box({-half * 3, top - 1, back}, {half * 3, top, back + 60}, stone);
    // One block covers two steps and rises 0.28 above the upper one. With an even number of steps
    // the last block ends at the terrace; an odd number would push it one tread too far.
    for (float s : {-1.0f, 1.0f})
        for (int i = 0; i < steps; i += 2)
            scene.still.box({s * (half + 0.22f) - 0.24f, i * rise - 1, from + i * tread},
                            {s * (half + 0.22f) + 0.24f, (i + 2) * rise + 0.28f, from + (i + 2) * tread}, edge);
    build(scene, temple_gate(scene, 5.6f, 6.2f), {{0, 0, 17.8f}});
    build(scene, pagoda(scene, 4, 5.6f), {{5.2f, top, back + 15}, 0.25f});
    for (int i = 0; i < 5; ++i)
        for (float s : {-1.0f, 1.0f}) {
            const float z = 12 + i * 6.2f;
            build(scene, stone_lantern(scene, 1.7f, lamplight * 2.4f), {scene.on_ground(s * 3.7f, z)});
        }
    const std::vector<int> trees[2] = {cherries(scene, {0.45f, 0.05f, 0}), cherries(scene, {-0.45f, 0.05f, 0})};
    Rng r(7);
    for (int i = 0; i < 26; ++i)
        for (float s : {-1.0f, 1.0f}) {
            // The product of two draws crowds the trees towards the stair, and i & 1 sets every
            // other one back by 1 to break up the line.
            const float z = 12 + i * 2.1f + r.about(0.8f), x = s * (6.6f + 9 * r() * r() + (i & 1));
            scene.put(trees[s > 0][size_t(i) % 3], {scene.on_ground(x, z, -0.2f), r.about(0.5f), r.in(0.8f, 1.1f)},
                      r.about(0.2f));
        }
    plant(scene, grass(scene, 0x9ab45a, 0x648444, 0.30f),
          {.count = 6000, .near = 4, .far = 40, .edge = 7, .sink = 0.02f, .seed = 5},
          [=](float x, float) { return std::fabs(x) > half + 0.7f; });
    plant(scene, pines(scene, 17), {.count = 500, .near = 45, .far = 150, .seed = 3},
          [](float x, float z) { return std::fabs(x) > 16 || z > 75; });
    scene.litter = 0.30f;
    falling_petals(scene, 0.25f);
}

void night_lanterns(Scene& scene) {
    scene.eye = {{0, 2.1f, 0}, 0, 58, 0.35f};
    mood(scene, Mood::ClearNight);
    scene.sky.stops = {{-0.1f, hex(0x605a94)},
                       {0.03f, hex(0x50528e)},
                       {0.15f, hex(0x303a7a)},
                       {0.4f, hex(0x18225a)},
                       {0.9f, hex(0x0b1238)}};
    scene.sky.moon = 1.0f;
    scene.sky.moon_at = unit(Vec3(0.06f, 0.25f, 1));
    auto path = [](float z) { return 3 * std::sin(z * 0.05f) * smooth(0, 30, z); };
    plain_land(scene, 0x4a6440, 0x5a4c40, 400, [=](float x, float z) {
        // Negative on the path, where both terms vanish and the land stays flat for the paving.
        // Outside, a low verge rises first and the unevenness comes in more slowly.
        const float off = std::fabs(x - path(z)) - 2.3f;
        return 0.15f * smooth(0, 0.5f, off) + 0.3f * fbm(x * 0.1f, z * 0.1f, 3, 5) * smooth(0, 4, off);
    });
    const Material paving = scene.look({hex(0x8c8484), hex(0x6c666a), Grain::Cobbles, 0.5f}),
                   post = scene.look({hex(0x3a2822), hex(0x2a1c18)});
    // Each strip ends on the path(z + 1) edge where the next one starts, so the bend has no
    // cracks. The 0.03 lifts the paving clear of the flat ground.
    for (float z = -4; z < 160; z += 1)
        scene.still.quad({path(z) - 2.3f, 0.03f, z}, {path(z) + 2.3f, 0.03f, z}, {path(z + 1) + 2.3f, 0.03f, z + 1},
                         {path(z + 1) - 2.3f, 0.03f, z + 1}, paving);
    const std::vector<int> trees[2] = {cherries(scene, {0.65f, 0.05f, 0}), cherries(scene, {-0.65f, 0.05f, 0})};
    const Piece red = paper_lantern(scene, 0.62f, Vec3(1, 0.16f, 0.06f) * 2.0f),
                white = paper_lantern(scene, 0.62f, Vec3(1, 0.62f, 0.32f) * 2.6f);
    Rng r(5);
    for (int i = 0; i < 30; ++i)
        for (float s : {-1.0f, 1.0f}) {
            const float z = 6 + i * 5.2f;
            scene.put(trees[s > 0][size_t(i) % 3],
                      {{path(z) + s * 5.4f, 0.1f, z + r.about(0.6f)}, r.about(0.5f), r.in(0.9f, 1.15f)}, r.about(0.2f));
            // The trees go on for the whole loop, but posts, rails and lanterns end with i 20, so
            // this test has to stay below the tree.
            if (i > 20) continue;
            for (float more : {0.0f, 2.6f}) {  // a rail at each side, hung with lanterns
                const float x = path(z + more) + s * 3.0f;
                scene.still.rod({x, 0, z + more}, {x, 2.7f, z + more}, 0.045f, 0.045f, post, 7);
                // Each rail ends at the next post. Two spans of 2.6 make the 5.2 between values of
                // i, so the rail runs on unbroken; change one and the other must follow.
                scene.still.rod({x, 2.62f, z + more}, {path(z + more + 2.6f) + s * 3.0f, 2.62f, z + more + 2.6f}, 0.03f,
                                0.03f, post, 6);
                // The colour depends on i and the half step, not on the side, so facing lanterns
                // match. Along the path it goes white, red, red, white, white, red. Each hangs
                // halfway between two posts.
                build(scene, (i + (more > 0)) & 1 ? red : white,
                      {{path(z + more + 1.3f) + s * 3.0f, 2.55f, z + more + 1.3f}});
            }
        }
    plant(scene, pines(scene, 9), {.count = 700, .near = 18, .far = 260, .seed = 3},
          [&](float x, float z) { return std::fabs(x - path(z)) > 12; });
    fireflies(
        scene, 60, 6,
        [&](Rng& q) {
            const float z = 6 + 30 * q(), x = path(z) + q.about(5);
            return Vec3(x, 0.4f + 2 * q(), z);
        },
        Vec3(0.95f, 0.95f, 0.28f) * 0.2f, 0.014f);
    scene.litter = 0.40f;
    falling_petals(scene, 0.28f);
}

void mountain_lake(Scene& scene) {
    scene.eye = {{0, 2.6f, 0}, 0, 52, 0.36f};
    mood(scene, Mood::RoseEvening);
    scene.sky.stops = {{-0.1f, hex(0xf8b8b0)}, {0.03f, hex(0xf0acb4)}, {0.10f, hex(0xc898c0)},
                       {0.22f, hex(0x7c7cbc)}, {0.45f, hex(0x3c4c98)}, {0.95f, hex(0x18245c)}};
    scene.sky.stars = 0.9f;
    scene.sky.cloud = 0.25f;
    scene.sky.key = unit(Vec3(-0.72f, 0.34f, -0.40f));
    scene.sky.light = hex(0xffb098) * 0.95f;
    scene.air.haze = 0.00011f;
    scene.air.tint = {0.78f, 0.84f, 1.10f};
    scene.snow_line = 1150;
    water(scene, hex(0x2c3868), 0.010f);
    plain_land(scene, 0x4a5a48, 0x4c4858, 12500, [](float x, float z) {
        // Positive on the near shore, negative over the lake. At x 0 the shore ends at z 9.5; the
        // square term carries it further out at both sides, up to 12 more, so the water lies in a
        // bay.
        const float near = 9.5f + 4.5f * smooth(-1.5f, -7, x) + std::min(0.050f * x * x, 12.0f) +
                           1.0f * std::sin(x * 0.5f) - z,
                    dx = x - 500, dz = z - 8200, d = std::hypot(dx, dz), turn = std::atan2(dx, dz);
        // The bank rises from 0 at the water's edge and levels at 1 about 3.3 inland.
        if (near > 0) return std::min(1.0f, 0.30f * near);
        // Scales the distance from the peak by a factor that varies mostly with the bearing, so
        // furrows run down the slopes.
        const float gullies = 1 + 0.05f * noise(turn * 7, d * 0.0010f, 4) + 0.035f * fbm(turn * 20, d * 0.0016f, 3, 5);
        const float cone =
            std::min(3000 * std::exp(-d * gullies / 1500), 2150 + 60 * noise(x * 0.004f, z * 0.004f, 6) + 0.10f * dx);
        const float hills = std::max(8.0f, 120 + 420 * fbm(x * 0.0011f, z * 0.0011f, 5, 7)) * smooth(2050, 3300, z);
        // Up to z 1500 the lake has a flat bed at -4. Beyond it the added term lifts the land by
        // 10 in all to form the far shore, and the 30 taken off sinks the long tail of the cone
        // under the hills.
        return z < 1500 ? -4.0f : std::max(hills, cone - 30) - 4 + 10 * smooth(1500, 2700, z);
    });
    Tree branchy;
    branchy.bark = scene.look({hex(0x6a5048), hex(0x2c1f20), Grain::Bark, 0.08f});
    branchy.leaf_look = scene.look({hex(0xffd8e2), hex(0xf4a0ba), Grain::Leaf, 1.2f, 0, 0, 0.55f});
    branchy.height = 8;
    branchy.lean = {0.75f, 0.05f, 0};
    branchy.leaves = 110000;
    branchy.leaf = 0.036f;
    branchy.hang = 0.3f;
    scene.still.add(tree(branchy, 12), {{-6.6f, 0.65f, 13.0f}, 0.2f, 1.05f});
    // Everything but the lean is kept from the first tree, and the other number passed to tree
    // gives a different one. The two lean towards each other and frame the lake.
    branchy.lean = {-0.7f, 0, 0};
    scene.still.add(tree(branchy, 15), {{11.6f, 0.7f, 16.0f}, 0.1f, 0.95f});
    // With a bank slope of 0.30, a height of 0.12 keeps the grass about 0.4 from the water; the
    // flowers' 0.25 keeps them about 0.8 away.
    plant(scene, grass(scene, 0x8aa458, 0x5a7c42, 0.32f),
          {.count = 7000, .near = 3, .far = 22, .wide = 0.7f, .edge = 6, .sink = 0.02f, .seed = 5},
          [&](float x, float z) { return scene.ground(x, z) > 0.12f; });
    plant(scene, flowers(scene, 0xffe8ee, 0.34f),
          {.count = 260, .near = 3, .far = 16, .wide = 0.7f, .edge = 6, .sink = 0.02f, .seed = 6},
          [&](float x, float z) { return scene.ground(x, z) > 0.25f; });
    build(scene, temple_gate(scene, 6.4f, 7.2f), {{9.5f, -0.4f, 58}, 0.18f});
    const Material wood = scene.look({hex(0x6a5444), hex(0x4c3c30), Grain::Planks, 0.2f}),
                   hull = scene.look({hex(0x9a6a48), hex(0x7a5038), Grain::Planks, 0.14f});
    build(scene, boat(hull, wood, 5), {{-0.6f, 0, 27}, 0.95f});
    // Placed by hand to suit the boat: 1.7 across and 1.15 ahead of its position, close to the
    // direction of its 0.95 turn. Moving or turning the boat means working this out again.
    const Vec3 mast(1.1f, 0, 28.15f);
    build(scene, paper_lantern(scene, 0.4f, Vec3(1, 0.45f, 0.18f) * 1.6f), {mast + Vec3(0, 1.78f, 0)});
    scene.still.rod(mast + Vec3(0, 0.2f, 0), mast + Vec3(0, 1.85f, 0), 0.03f, 0.02f, wood);
    Rng r(4);
    const Material town = scene.look({Vec3(0.2f), Vec3(0.2f), Grain::Plain, 1, 0, lamplight * 4});
    for (int i = 0; i < 130; ++i) {  // a town on the far shore
        // The product pulls the lights towards x -700, with a few strays up to 420 to either side.
        // Their height is treated likewise, so they crowd low along the shore.
        const float x = -700 + r.about(1) * r() * 420;
        scene.still.ball({x, 14 + 26 * r() * r(), 2350}, r.in(1.4f, 2.6f), town, 4);
    }
    scene.litter = 0.12f;
    starfall(scene, 3, 5, 0.8f);
    falling_petals(scene, 0.16f);
}

void sakura_canal(Scene& scene) {
    scene.eye = {{0.9f, 2.5f, 0}, 0, 60, 0.42f};
    mood(scene, Mood::RoseEvening);
    scene.sky.moon = 0.9f;
    scene.sky.moon_at = unit(Vec3(-0.17f, 0.27f, 1));
    water(scene, hex(0x28304e), 0.022f);
    scene.litter = 0.35f;
    const Material stone = scene.look({hex(0x8d8688), hex(0x65606a), Grain::Stone, 0.7f}),
                   paving = scene.look({hex(0x8f8580), hex(0x756c6c), Grain::Plain, 0.8f}),
                   red = scene.look({hex(0xa8402c), hex(0x8c3226)});
    const Material wood = scene.look({hex(0x4a3026), hex(0x33211b), Grain::Boards, 0.3f}),
                   hull = scene.look({hex(0x9a6a48), hex(0x7a5038), Grain::Planks, 0.14f});
    House h = old_wood_house(scene);
    h.stone = stone;
    const Piece lantern = paper_lantern(scene, 0.55f, Vec3(1, 0.45f, 0.18f) * 3.5f);
    const std::vector<int> trees[2] = {cherries(scene, {0.75f, 0.05f, 0}), cherries(scene, {-0.75f, 0.05f, 0})};
    Rng r(5);
    for (float s : {-1.0f, 1.0f}) {  // quays
        // The wall starts at -2, well under the water, and 1.15 is the level on which paving,
        // houses, trees and posts stand. It is written out in each place, so change them together.
        scene.still.quad({s * 5, -2, -20}, {s * 5, -2, 220}, {s * 5, 1.15f, 220}, {s * 5, 1.15f, -20}, stone);
        scene.still.quad({s * 5, 1.15f, -20}, {s * 5, 1.15f, 220}, {s * 90, 1.15f, 220}, {s * 90, 1.15f, -20}, paving);
        // The 0.2 is added after the side is applied, so the lower corner stays the smaller one on
        // the left as well: -5.35 to -4.95.
        scene.still.box({s * 5.15f - 0.2f, 1.05f, -20}, {s * 5.15f + 0.2f, 1.32f, 220}, stone);
        for (int i = 0; i < 18; ++i) {
            h.wide = r.in(7, 9);
            h.deep = r.in(8.5f, 9.5f);
            h.high = r.in(5, 6);
            // The same House is resized for each call. Even numbers go to the left side and odd
            // ones to the right, so none repeats, and the half turn makes both rows face the
            // canal.
            build(scene, house(h, i * 2 + (s > 0)), {{s * 14.5f, 1.15f, 6 + i * 10.5f}, s > 0 ? pi : 0.0f});
        }
        for (int i = 0; i < 24; ++i) {
            // The side shifts z by 1.4 either way, so trees and lanterns do not stand exactly
            // opposite each other.
            const float z = 4 + i * 7.5f + s * 1.4f;
            scene.put(trees[s > 0][i % 3], {{s * 6.1f, 1.15f, z}, r.about(0.5f), r.in(0.85f, 1.15f)}, r.about(0.2f));
            for (float q : {1.2f, 4.8f}) {
                // Keeps posts away from the eye and ends them before the trees do. For i 0 the
                // left side loses both, at 3.8 and 7.4, and the right side only the one at 6.6.
                if (i > 14 || z + q < 8) continue;
                scene.still.rod({s * 5.3f, 1.15f, z + q}, {s * 5.3f, 3.6f, z + q}, 0.04f, 0.03f, wood);
                build(scene, lantern, {{s * 5.05f, 3.5f, z + q}});
            }
        }
    }
    build(scene, arch_bridge(stone, red, 13, 3.2f, 1.5f), {{0, 1.25f, 46}});
    build(scene, boat(hull, hull, 5.5f), {{-1.9f, 0, 19}, 0.15f});
    build(scene, lantern, {{-1.95f, 1.9f, 20.35f}, 0, 0.8f});
    scene.still.rod({-1.95f, 0.3f, 20.6f}, {-1.95f, 1.95f, 20.6f}, 0.03f, 0.02f, wood);
    scene.finish.flakes = 0.25f;
    scene.finish.flake_size = 2.2f;
    scene.finish.flake_kind = 1;
    scene.finish.flake_colour = hex(0xffb9cc);
}

}  // namespace

// Pairs each name with its function; no scene is built here.
std::vector<Recipe> sakura_recipes() {
    return {{"sakura-canal-evening", sakura_canal},    {"sakura-dusk", dusk},
            {"sakura-river-morning", river_morning},   {"sakura-temple-steps", temple_steps},
            {"sakura-night-lanterns", night_lanterns}, {"sakura-mountain-lake", mountain_lake}};
}
