/*
 * Presets that fill a Scene: light and weather, houses, trees, water, land and a room with a
 * window. They work by setting fields of the scene and by adding looks, shapes and geometry to it;
 * houses come back as a House to build from, trees as indices into `scene.shapes`. Order matters,
 * because some read what others set: the houses look at `scene.snow`, and `ridge` looks at
 * `has_water`, so snow and water come first.
 */
#include "kit.h"

// Writes just the fields a mood needs and resets none, so it belongs on a fresh scene: after a
// second call, clouds, mist or wetness of the first would linger. Changes of one's own go after
// it. The stops rise in height, as Sky::gradient needs, and begin at -0.1 so that the colour runs
// on a little below the horizon.
void mood(Scene& scene, Mood m) {
    Sky& s = scene.sky;
    Air& a = scene.air;
    switch (m) {
        case Mood::BlueHour:
            s.stops = {{-0.1f, hex(0xe7a98f)}, {0.03f, hex(0xdda59c)}, {0.10f, hex(0x9a8fbc)},
                       {0.22f, hex(0x5078b8)}, {0.45f, hex(0x234a8e)}, {0.9f, hex(0x102552)}};
            s.sun = unit(Vec3(-0.25f, 0.03f, 1));
            s.sun_glow = hex(0xff9a6a) * 0.35f;
            // The light falls from `key`, not from the bright spot at `sun`. The two are set apart
            // so that the glow can sit at the horizon while the light comes in higher and from the
            // side.
            s.key = unit(Vec3(-0.85f, 0.30f, 0.30f));
            s.light = hex(0xff9078) * 0.24f;
            s.stars = 0.6f;
            s.cloud = 0.38f;
            s.cloud_lit = hex(0xf0b0a0);
            s.cloud_shade = hex(0x5a6a9c);
            s.cloud_seed = 3;
            // Thin haze overall, with a denser layer of mist near the ground: at ground level the
            // mist is 15 times the haze.
            a.haze = 0.00006f;
            a.mist = 0.0009f;
            a.mist_height = 26;
            a.tint = {0.62f, 0.80f, 1.08f};
            break;
        case Mood::RoseEvening:
            s.stops = {{-0.1f, hex(0xf7ab8e)}, {0.03f, hex(0xf4a58e)}, {0.13f, hex(0xd98aa0)},
                       {0.30f, hex(0x8d72b0)}, {0.55f, hex(0x4a539c)}, {0.95f, hex(0x26326f)}};
            s.sun = unit(Vec3(-0.1f, 0.03f, 1));
            s.sun_glow = hex(0xff9a60) * 0.28f;
            s.key = unit(Vec3(-0.35f, 0.30f, 0.8f));
            s.light = hex(0xff9a80) * 0.30f;
            s.stars = 0.2f;
            s.cloud = 0.55f;
            s.cloud_lit = hex(0xffc4b0);
            s.cloud_shade = hex(0x9a7fb4);
            s.cloud_seed = 9;
            a.haze = 0.0012f;
            a.height = 300;
            a.halo = 0.05f;
            break;
        case Mood::PolarNight:
            s.stops = {{-0.1f, hex(0x2e5a6e)},
                       {0.03f, hex(0x2b556b)},
                       {0.15f, hex(0x1d3d5c)},
                       {0.4f, hex(0x11244a)},
                       {0.9f, hex(0x0a1433)}};
            s.key = unit(Vec3(-0.4f, 0.5f, -0.6f));
            s.light = hex(0x9fc4ff) * 0.16f;
            s.stars = 1;
            // Switches the aurora on, but the bands themselves are drawn by Sky::prepare, which
            // has to run after this.
            s.aurora = 1.1f;
            s.aurora_seed = 6;
            a.haze = 0.00005f;
            a.halo = 0.04f;
            break;
        case Mood::RainDusk:
            s.stops = {{-0.1f, hex(0x9c8fae)},
                       {0.05f, hex(0x8f8ab0)},
                       {0.25f, hex(0x5a6ea6)},
                       {0.6f, hex(0x37508c)},
                       {0.95f, hex(0x29407a)}};
            // No `sun_glow` and no `light` here: the evening has no bright spot and no directed
            // light, just the gradient and heavy cloud. Cloud 0.8 puts the threshold in Sky::at at
            // -0.15, so most of the noise above it counts as cloud.
            s.cloud = 0.8f;
            s.cloud_lit = hex(0x8f86a0);
            s.cloud_shade = hex(0x39466b);
            a.haze = 0.0035f;
            a.height = 200;
            a.halo = 0.10f;
            // The two rainy moods also reach beyond sky and air, to wet ground and to what falls
            // through the picture.
            scene.wet = 0.8f;
            scene.finish.flakes = 0.6f;
            scene.finish.flake_kind = 3;
            scene.finish.flake_size = 1.6f;
            scene.finish.flake_colour = hex(0xb8c4e0);
            break;
        case Mood::GoldenEvening:
            s.stops = {{-0.1f, hex(0xffd08a)}, {0.03f, hex(0xffc98a)}, {0.12f, hex(0xf2b58c)},
                       {0.28f, hex(0xbfa9a6)}, {0.55f, hex(0x7f9cba)}, {0.95f, hex(0x4d77a8)}};
            s.sun = unit(Vec3(0.35f, 0.10f, 1));
            s.sun_glow = hex(0xffb050) * 0.55f;
            s.key = unit(Vec3(0.75f, 0.30f, 0.45f));
            s.light = hex(0xffb870) * 1.15f;
            s.cloud = 0.45f;
            s.cloud_lit = hex(0xffdcb0);
            s.cloud_shade = hex(0xb09aa4);
            s.cloud_seed = 14;
            a.haze = 0.00022f;
            a.height = 500;
            break;
        case Mood::MistyMorning:
            s.stops = {{-0.1f, hex(0xcfd8d2)},
                       {0.05f, hex(0xd6dcd2)},
                       {0.25f, hex(0xc2d0cf)},
                       {0.6f, hex(0x9db7bf)},
                       {0.95f, hex(0x86a6b4)}};
            s.sun = unit(Vec3(0.15f, 0.25f, 1));
            s.sun_glow = hex(0xfff0c8) * 0.55f;
            s.key = unit(Vec3(0.25f, 0.55f, 0.75f));
            s.light = hex(0xfff0cc) * 0.7f;
            // About 80 times the default haze, but thinned to a third at 40 m, so high things
            // stand out of it.
            a.haze = 0.010f;
            a.height = 40;
            a.tint = {0.93f, 0.98f, 1.0f};
            break;
        case Mood::ClearNight:
            s.stops = {{-0.1f, hex(0x54608f)},
                       {0.03f, hex(0x4d5c8e)},
                       {0.15f, hex(0x2f427a)},
                       {0.4f, hex(0x182a5a)},
                       {0.9f, hex(0x0b1538)}};
            s.key = unit(Vec3(-0.5f, 0.6f, 0.2f));
            s.light = hex(0xa9c0ff) * 0.22f;
            s.stars = 1;
            a.haze = 0.00012f;
            a.halo = 0.05f;
            break;
        case Mood::FrostyDawn:
            s.stops = {{-0.1f, hex(0xffcdb0)}, {0.03f, hex(0xfcc8b2)}, {0.10f, hex(0xe6bccb)},
                       {0.24f, hex(0xa4b8dc)}, {0.5f, hex(0x6b97cf)},  {0.95f, hex(0x3f6fb4)}};
            s.sun = unit(Vec3(0.45f, 0.07f, 1));
            s.sun_glow = hex(0xffb27a) * 0.55f;
            s.key = unit(Vec3(0.80f, 0.27f, 0.52f));
            s.light = hex(0xffb98c) * 1.05f;
            s.cloud = 0.42f;
            s.cloud_lit = hex(0xffd8c4);
            s.cloud_shade = hex(0xb4aecb);
            s.cloud_seed = 23;
            a.haze = 0.00014f;
            a.height = 500;
            a.mist = 0.0006f;
            a.mist_height = 20;
            break;
        case Mood::SpringMorning:
            s.stops = {{-0.1f, hex(0xe9e6dc)}, {0.03f, hex(0xe4e6e4)}, {0.12f, hex(0xc4dcec)},
                       {0.32f, hex(0x93c2e6)}, {0.6f, hex(0x66a2d8)},  {0.95f, hex(0x4584c4)}};
            s.sun = unit(Vec3(-0.5f, 0.30f, 1));
            s.sun_glow = hex(0xfff0cc) * 0.35f;
            s.key = unit(Vec3(-0.60f, 0.55f, 0.25f));
            s.light = hex(0xfff0d4) * 0.95f;
            s.cloud = 0.50f;
            s.cloud_lit = hex(0xffffff);
            s.cloud_shade = hex(0xb6c6da);
            s.cloud_seed = 31;
            a.haze = 0.00028f;
            a.height = 350;
            break;
        case Mood::CityNight:
            s.stops = {{-0.1f, hex(0xa0709c)},
                       {0.03f, hex(0x90689c)},
                       {0.14f, hex(0x5c5294)},
                       {0.35f, hex(0x303674)},
                       {0.9f, hex(0x121a48)}};
            s.key = unit(Vec3(-0.5f, 0.6f, -0.4f));
            s.light = hex(0xa9b4ff) * 0.20f;
            s.stars = 0.9f;
            a.haze = 0.00035f;
            // A low ceiling for the haze keeps it among the houses and leaves the stars above
            // clear of most of it.
            a.height = 160;
            a.halo = 0.05f;
            break;
        case Mood::SummerDusk:
            s.stops = {{-0.1f, hex(0xe8b888)}, {0.03f, hex(0xd8b08e)}, {0.10f, hex(0x9fa79a)},
                       {0.24f, hex(0x56849c)}, {0.5f, hex(0x28507e)},  {0.95f, hex(0x122c58)}};
            s.sun = unit(Vec3(0.25f, 0.02f, 1));
            s.sun_glow = hex(0xffa850) * 0.28f;
            s.key = unit(Vec3(0.3f, 0.35f, 0.8f));
            s.light = hex(0xffc890) * 0.20f;
            s.stars = 0.4f;
            a.haze = 0.0007f;
            a.height = 120;
            a.mist = 0.0030f;
            a.mist_height = 5;
            a.halo = 0.05f;
            break;
        case Mood::Sunset:
            s.stops = {{-0.1f, hex(0xffb060)}, {0.03f, hex(0xffa45c)}, {0.10f, hex(0xf58a6a)},
                       {0.22f, hex(0xc4788e)}, {0.42f, hex(0x7a6ea6)}, {0.95f, hex(0x38488c)}};
            s.sun = unit(Vec3(-0.2f, 0.045f, 1));
            s.sun_glow = hex(0xffb050) * 0.8f;
            // The sun's spot stands about 2.5 degrees up, the light comes from about 13. At the
            // lower angle shadows would be some five times longer.
            s.key = unit(Vec3(-0.45f, 0.20f, 0.75f));
            s.light = hex(0xff9c58) * 1.25f;
            s.cloud = 0.52f;
            s.cloud_lit = hex(0xffc896);
            s.cloud_shade = hex(0x9c7898);
            s.cloud_seed = 44;
            a.haze = 0.00035f;
            a.height = 300;
            break;
        case Mood::StarryNight:
            s.stops = {{-0.1f, hex(0x4a7488)},
                       {0.03f, hex(0x426c86)},
                       {0.13f, hex(0x274a74)},
                       {0.35f, hex(0x13284f)},
                       {0.9f, hex(0x081030)}};
            s.key = unit(Vec3(-0.5f, 0.6f, 0.1f));
            s.light = hex(0xa4bcff) * 0.17f;
            s.stars = 1.3f;
            // The one mood with a milky way; Sky::at fades it in from the horizon up to a height
            // of 0.30.
            s.milky_way = 1;
            a.haze = 0.00008f;
            a.halo = 0.05f;
            break;
        case Mood::RainyDay:
            s.stops = {{-0.1f, hex(0xa9b4bc)},
                       {0.05f, hex(0xa2b0ba)},
                       {0.25f, hex(0x8496a6)},
                       {0.6f, hex(0x66798c)},
                       {0.95f, hex(0x52667a)}};
            s.cloud = 0.85f;
            s.cloud_lit = hex(0xb4bec6);
            s.cloud_shade = hex(0x5f7080);
            s.cloud_seed = 6;
            a.haze = 0.0016f;
            a.height = 260;
            a.halo = 0.08f;
            scene.wet = 0.5f;
            scene.finish.flakes = 0.7f;
            scene.finish.flake_kind = 3;
            scene.finish.flake_size = 1.6f;
            scene.finish.flake_colour = hex(0xccd6e0);
            break;
    }
}

// The base for the other houses, which take its looks and sizes and replace some. Each call adds
// eight looks to the scene, so for a row of equal houses call it once and reuse the House.
House chalet(Scene& scene, uint32_t wall) {
    House s;
    s.wall = scene.look({hex(wall), hex(wall) * 0.8f, Grain::Plain, 1.5f, 0.6f});
    s.upper = scene.look({hex(0x6b4630), hex(0x4a2f21), Grain::Planks, 0.22f, 0.5f});
    s.wood = scene.look({hex(0x4d3324), hex(0x39261b), Grain::Plain, 0.5f, 0.8f});
    s.roof = scene.look({hex(0x3d2e2a), hex(0x2c211f), Grain::Tiles, 0.3f, 1});
    s.snow = scene.look({hex(0xe8eef7), hex(0xe8eef7)});
    // Windows shine by their own glow and let no snow lie on them.
    s.window = scene.look({Vec3(0.1f), Vec3(0.1f), Grain::Window, 1, 0, Vec3(1.0f, 0.56f, 0.20f) * 1.5f});
    s.dark = scene.look({hex(0x1b2230), hex(0x1b2230), Grain::Plain, 1, 0, 0, 0, 0.5f});
    s.stone = scene.look({hex(0x8b857f), hex(0x5f5b58), Grain::Stone, 0.45f, 1});
    // Decided at the time of the call: `scene.snow` must be set before the house is made, or the
    // roof stays without its layer.
    if (scene.snow <= 0) s.thick = 0;
    return s;
}
// The wall colour goes into a look of its own, shared by lower and upper walls, so the chalet
// underneath can keep its default. The replaced looks stay in the scene, as materials are indices
// and nothing may move.
House cabin(Scene& scene, uint32_t wall) {
    House s = chalet(scene);
    s.wall = s.upper = scene.look({hex(wall), hex(wall) * 0.72f, Grain::Boards, 0.24f, 0.4f});
    s.wood = scene.look({hex(0xe9e4da), hex(0xd8d2c6)});
    s.wide = 5.8f;
    s.deep = 8;
    // Height and floors belong together: 3.1 m for one floor here, 9.3 m for three in
    // `town_house`. Change one and the other has to follow.
    s.high = 3.1f;
    s.floors = 1;
    s.columns = 2;
    s.lit = 0.85f;
    s.pitch = 0.95f;
    s.over = 0.45f;
    s.shutters = false;
    return s;
}
House town_house(Scene& scene, uint32_t wall) {
    House s = chalet(scene, wall);
    // The chalet's wooden upper storey gives way to the same wall from top to bottom.
    s.upper = s.wall;
    s.roof = scene.look({hex(0x7a4436), hex(0x5c352e), Grain::Tiles, 0.3f});
    s.shine = s.shine * 0.35f;
    s.pitch = 1.1f;
    s.over = 0.35f;
    s.lit = 0.6f;
    s.floors = 3;
    s.high = 9.3f;
    return s;
}
// A dark timbered lower part under a pale upper one, with a flatter roof that reaches further out
// than those of the cabin and the town house.
House old_wood_house(Scene& scene) {
    House h = chalet(scene);
    h.wall = scene.look({hex(0x5b4034), hex(0x432e27), Grain::Boards, 0.25f});
    h.upper = scene.look({hex(0xd8c9b4), hex(0xc0ae9a), Grain::Plain, 1.5f});
    h.wood = scene.look({hex(0x3b2820), hex(0x2a1c17)});
    h.roof = scene.look({hex(0x4d5266), hex(0x3a3e50), Grain::Tiles, 0.35f});
    h.pitch = 0.5f;
    h.over = 1.0f;
    h.lit = 0.8f;
    h.side_columns = 4;
    h.chimney = h.shutters = false;
    return h;
}

// Five trees from seeds 1 to 5 that share two looks. The result holds indices for Scene::put, so a
// whole wood can be planted from these few shapes.
std::vector<int> pines(Scene& scene, float height, float full, float foot) {
    const Material needles = scene.look({hex(0x1f3d38), hex(0x10262a), Grain::Plain, 0.6f, 0.58f}),
                   bark = scene.look({hex(0x3a2a24), hex(0x2c201c)});
    std::vector<int> kinds;
    for (int i = 0; i < 5; ++i) kinds.push_back(scene.shape(pine(needles, bark, height, i + 1, full, 1.6f, foot)));
    return kinds;
}
std::vector<int> larches(Scene& scene, float height) {
    std::vector<int> kinds;
    for (auto c : {std::array<uint32_t, 2>{0xf0b03a, 0xd08a28}, {0xe0942c, 0xb86e22}, {0xd8b848, 0xa8903a}}) {
        const Material needles = scene.look({hex(c[0]), hex(c[1]), Grain::Plain, 0.6f, 0.5f, 0, 0.2f}),
                       bark = scene.look({hex(0x5a4232), hex(0x443228)});
        // Two trees for each of three colours. Adding the colour's remainder by 7 keeps the seeds
        // apart: the remainders are 3, 6 and 1, which gives 3 and 4, 6 and 7, 1 and 2. With a new
        // colour, check that its seeds don't repeat these.
        for (uint32_t i = 0; i < 2; ++i)
            kinds.push_back(scene.shape(pine(needles, bark, height, i + c[0] % 7, 0.85f, 1.5f, 0.08f)));
    }
    return kinds;
}
std::vector<int> cherries(Scene& scene, Vec3 lean) {
    Tree t;
    t.bark = scene.look({hex(0x3d2b2c), hex(0x2c1f22), Grain::Plain, 0.4f});
    t.leaf_look = scene.look({hex(0xffd3dd), hex(0xf3a3bb), Grain::Leaf, 1.2f, 0, 0, 0.45f});
    t.lean = lean;
    std::vector<int> kinds;
    // Trees that lean to the left take seeds 20 to 22, the others 10 to 12, so that rows on two
    // sides of a path are not copies of each other.
    for (int i = 0; i < 3; ++i) kinds.push_back(scene.shape(tree(t, 10 + i + (lean.x < 0 ? 10 : 0))));
    return kinds;
}
std::vector<int> leafy(Scene& scene, uint32_t a, uint32_t b, float height, int leaves, float leaf) {
    Tree t;
    t.bark = scene.look({hex(0x4a3a32), hex(0x32261f), Grain::Plain, 0.4f});
    t.leaf_look = scene.look({hex(a), hex(b), Grain::Leaf, 1.6f, 0, 0, 0.45f});
    t.height = height;
    // Trees above 10 m get a smaller trunk value; exactly 10 still counts as small.
    t.trunk = height > 10 ? 0.021f : 0.035f;
    t.blossom = false;
    // `leaf` comes in as a share of the tree's height: 0.03 on a tree of 8 m makes 0.24.
    t.leaf = height * leaf;
    t.leaves = leaves;
    t.spread = 0.65f;
    t.droop = 0;
    std::vector<int> kinds;
    for (int i = 0; i < 3; ++i) kinds.push_back(scene.shape(tree(t, 30 + i)));
    return kinds;
}

// The surface is one flat sheet at height 0, from 50 m behind the origin out to 15 km. Land shows
// where it rises above 0. Call this before `ridge`, which shapes its mountains differently once
// `has_water` is set.
void water(Scene& scene, Vec3 colour, float ripple) {
    scene.has_water = true;
    scene.water = colour;
    scene.ripple = ripple;
    const float far = 15000;
    scene.still.quad({-far, 0, -50}, {far, 0, -50}, {far, 0, far}, {-far, 0, far},
                     scene.look({0, 0, Grain::Water, 1, 0}));
}
// Counts as water for `ridge` too, and lies at the same height. It leaves `water` and `ripple` as
// they are and brings its own look, with a strong mirror and no snow on it.
void ice(Scene& scene) {
    const float far = 15000;
    scene.has_water = true;
    scene.still.quad({-far, 0, -50}, {far, 0, -50}, {far, 0, far}, {-far, 0, far},
                     scene.look({hex(0x2c5878), hex(0x173a58), Grain::Ice, 1, 0, 0, 0, 0.9f}));
}
// Replaces any land set before. It is stored first, so that Scene::ground already answers with the
// new heights while `lay_land` runs.
void plain_land(Scene& scene, uint32_t ground, uint32_t rock, float far, std::function<float(float, float)> land) {
    scene.land = std::move(land);
    lay_land(scene, scene.look({hex(ground), hex(rock), Grain::Land}), 0.8f, far);
}
void ridge(Scene& scene, const std::vector<Peak>& p, uint32_t seed, std::function<float(float, float)> near,
           uint32_t ground, uint32_t rock) {
    // Shared, because the function stored in `scene.land` outlives this call, and copies of it
    // should use the same mountains rather than duplicate them.
    auto hills = std::make_shared<Massif>(peaks(p, seed));
    const float sink = scene.has_water ? 25 : 0;
    float far = 0;
    // The land reaches just as far as the outermost foot of a peak, measured from the origin: a
    // peak at (300, 400) with radius 200 needs 700 m. Without peaks it is 0.
    for (const Peak& k : p) far = std::max(far, std::hypot(k.x, k.z) + k.radius);
    const bool wet = scene.has_water;
    // `wet` and `sink` are captured by value, so adding water later doesn't change this land.
    scene.land = [=](float x, float z) {
        // With water the mountains are lowered by 25 m and the higher of the two grounds wins.
        // Near ground at -3 and a hill of 20 give -3, still under water; a hill of 100 gives 75.
        // Without the sinking, low foothills would fill the lake. On dry land the two are added: 2
        // and 100 make 102.
        const float m = hills->at(x, z) - sink, n = near(x, z);
        return wet ? std::max(n, m) : n + m;
    };
    lay_land(scene, scene.look({hex(ground), hex(rock), Grain::Land}), 0.8f, far);
}

// Builds a closed room about a window and shows `view` in its pane. The returned Room gives the
// measures of the opening and the looks for wall, wood and frame, so that furniture can match. It
// overwrites haze, halo, sky stops and `pane`, so a mood set before loses those.
Room room(Scene& scene, const Picture& view, bool rain) {
    Room o;
    scene.air.haze = 0;
    scene.air.halo = 0.05f;
    // Two black stops, not an empty list: without stops Sky::gradient returns a grey of 0.3, which
    // would light the room.
    scene.sky.stops = {{0, 0.0f}, {1, 0.0f}};
    const float l = o.left, r = o.right, low = o.low, high = o.high, z = o.z;
    // The ratio of width to height of the opening goes along, so the rain on the pane can be
    // fitted to its shape. In dry weather the view is blurred once, here, and the function keeps
    // that picture alive by sharing it.
    if (rain)
        scene.pane = rainy_pane(view, (r - l) / (high - low), 4);
    else
        scene.pane = [p = std::make_shared<Picture>(out_of_focus(view, 1.5f))](float u, float v) {
            // v runs upwards and rows run downwards, so v = 1 reads the first row and v = 0 the
            // last.
            return p->smooth_at(u * p->width, (1 - v) * p->height);
        };
    o.wall = scene.look({hex(0x8f7d70), hex(0x87766a), Grain::Plain, 0.6f});
    o.wood = scene.look({hex(0x8a5a3a), hex(0x6c442c), Grain::Planks, 0.11f});
    o.frame = scene.look({hex(0xb9a48d), hex(0xad9880), Grain::Plain, 0.2f});
    const Material linen = scene.look({hex(0xc9b295), hex(0xb89f82), Grain::Plain, 0.05f, 0, 0, 0.35f});
    Mesh& m = scene.still;
    m.quad({l, low, z}, {r, low, z}, {r, high, z}, {l, high, z}, scene.look({0, 0, Grain::Pane}));
    // Four boxes leave the opening free. They start 2 cm in front of the pane, which therefore
    // sits slightly recessed.
    m.box({-4, -1, z - 0.02f}, {l, 4, z + 0.2f}, o.wall);
    m.box({r, -1, z - 0.02f}, {4, 4, z + 0.2f}, o.wall);
    m.box({l, -1, z - 0.02f}, {r, low, z + 0.2f}, o.wall);
    m.box({l, high, z - 0.02f}, {r, 4, z + 0.2f}, o.wall);
    // Back, ceiling, sides and floor. Ceiling, sides and floor run on to z = 2, so the window wall
    // has to stand before that to close the room.
    m.quad({-4, -1, -4}, {4, -1, -4}, {4, 4, -4}, {-4, 4, -4}, o.wall);
    m.quad({-4, 4, -4}, {4, 4, -4}, {4, 4, 2}, {-4, 4, 2}, o.wall);
    m.quad({-4, -1, -4}, {-4, 4, -4}, {-4, 4, 2}, {-4, -1, 2}, o.wall);
    m.quad({4, -1, -4}, {4, 4, -4}, {4, 4, 2}, {4, -1, 2}, o.wall);
    m.quad({-4, -1, -4}, {4, -1, -4}, {4, -1, 2}, {-4, -1, 2}, o.wood);
    // The uprights are 8 cm wide and centred on the edges of the opening, so half of each outer
    // one covers the joint with the wall. The middle one stands at a fixed 0.45, off centre, and
    // needs left and right to lie on either side of it.
    for (float x : {l, 0.45f, r}) m.box({x - 0.04f, low, z - 0.07f}, {x + 0.04f, high, z + 0.02f}, o.frame);
    for (float y : {low, high - 0.05f}) m.box({l, y, z - 0.07f}, {r, y + 0.06f, z + 0.02f}, o.frame);
    // The top of the sill is level with the lower edge of the opening and reaches 62 cm into the
    // room; things put on it stand at height `low`.
    m.box({l - 0.15f, low - 0.06f, z - 0.62f}, {r + 0.15f, low, z}, o.wood);
    // The offsets mirror each other: 35 cm over the wall and 27 cm over the window on either side.
    // Both hang 1 cm below the middle of the rod, at the same depth.
    curtain(m, {l - 0.35f, high + 0.25f, z - 0.16f}, {0.62f, 0, 0}, 2.6f, 4, 0.035f, linen, 1);
    curtain(m, {r - 0.27f, high + 0.25f, z - 0.16f}, {0.62f, 0, 0}, 2.6f, 4, 0.035f, linen, 2);
    m.rod({-2.2f, high + 0.26f, z - 0.16f}, {2.2f, high + 0.26f, z - 0.16f}, 0.014f, 0.014f, o.wood);
    // Two warm lamps without any body; a halo of 0 keeps them from showing as a glow in the air.
    scene.lamps.push_back({{1.9f, 2.1f, -0.2f}, Vec3(1, 0.60f, 0.32f) * 1.9f, 0, 0.15f, 0});
    scene.lamps.push_back({{-1.6f, 2.0f, -1.0f}, Vec3(1, 0.62f, 0.36f) * 1.2f, 0, 0.15f, 0});
    // Hangs 6 cm in front of the curtains. In the middle the wire drops to 4 cm below the upper
    // edge of the opening, so its bulbs stand against the view.
    light_string(scene, {l - 0.1f, high + 0.12f, z - 0.22f}, {r + 0.1f, high + 0.12f, z - 0.22f}, 0.16f, 26,
                 Vec3(1, 0.6f, 0.28f) * 0.012f, 0.011f);
    return o;
}
