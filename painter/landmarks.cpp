/*
 * Builds landmarks and street props as Pieces in their own coordinates. A function takes its
 * materials from the scene, a House style or the caller, fills p.mesh with simple shapes and, for
 * most things that shine, adds entries to p.lamps. Glowing surfaces and lamps are separate, and a
 * lamp often stands a little outside the surface it belongs to. shopfront and shop_goods are a
 * pair: both work out the door from width and seed, so they need the same two values. slit and
 * round_tower serve castle, swept_roof serves pagoda.
 */
#include "plants.h"
#include "things.h"

namespace {

const Vec3 warm(1.0f, 0.56f, 0.20f);

// A lit window on a round wall, seen from `angle`.
void slit(Mesh& m, Vec3 foot, float radius, float angle, float y, float wide, float high, Material glass) {
    // Angle 0 looks towards -z and a quarter turn towards +x. The flat pane stands 0.04 off the
    // wall, so the round wall doesn't cut through it. wide is half the width, high the full
    // height.
    const Vec3 out(std::sin(angle), 0, -std::cos(angle)), side(out.z, 0, -out.x);
    const Vec3 c = foot + out * (radius + 0.04f) + Vec3(0, y, 0);
    m.quad(c - side * wide, c + side * wide, c + side * wide + Vec3(0, high, 0), c - side * wide + Vec3(0, high, 0),
           glass);
}

// Shaft, wider head, roof and mast stand on top of each other: radius 4.2, high 34 and roof 17 put
// the top of the head at 38.2, the roof's tip at 55.2 and the mast's end at 57.2. The wall starts
// 6 below the foot, so sloping ground leaves no gap.
void round_tower(Mesh& m, const House& s, Vec3 foot, float radius, float high, float roof) {
    m.lathe(foot,
            {{radius * 1.08f, -6},
             {radius, 1},
             {radius, high},
             {radius * 1.22f, high + radius * 0.4f},
             {radius * 1.22f, high + radius}},
            24, s.wall);
    m.lathe(foot + Vec3(0, high + radius, 0), {{radius * 1.42f, -0.2f}, {radius * 0.62f, roof * 0.42f}, {0.05f, roof}},
            24, s.roof);
    m.rod(foot + Vec3(0, high + radius + roof - 0.3f, 0), foot + Vec3(0, high + radius + roof + 2, 0), 0.07f, 0.04f,
          s.wood);
    // Adding 0.13 * y to the angle winds the rows round the shaft. Lit or dark is plain
    // arithmetic, so a tower looks the same each time: y = 8.1, a = 0.1 gives int(57.6) = 57,
    // divisible by 3 and dark; y = 3.5 gives 25 and is lit.
    for (float y = 3.5f; y < high - 1; y += 4.6f)
        for (float a : {-0.75f, 0.1f, 0.85f})
            slit(m, foot, radius, a + 0.13f * y, y, 0.34f, 1.5f, int(y * 7 + a * 9) % 3 ? s.window : s.dark);
    for (float a = -1.2f; a < 1.3f; a += 0.48f)
        slit(m, foot, radius * 1.22f, a, high + radius * 0.5f, 0.22f, 0.8f, s.window);
}

}  // namespace

// Two halls from house, six round towers, and a wall joining the four lower ones in front. The
// halls use a changed copy of style, so the towers keep it as given.
Piece castle(const House& style) {
    Piece p;  // its gate looks towards -z
    Mesh& m = p.mesh;
    House hall = style;
    hall.balcony = hall.shutters = hall.door = false;
    hall.upper = hall.wall;
    hall.pitch = 1.5f;
    hall.over = 0.4f;
    hall.lit = 0.65f;
    hall.shine = hall.shine * 1.6f;
    hall.wide = 13;
    hall.deep = 30;
    hall.high = 21;
    hall.floors = 5;
    hall.columns = 4;
    hall.side_columns = 9;
    p.add(house(hall, 5), {{9, 0, 20}, -1.15f});
    // Reuses the copy: pitch, light and the other settings above carry over, so the first hall has
    // to be added before its size changes here.
    hall.wide = 10;
    hall.deep = 14;
    hall.high = 13;
    hall.floors = 3;
    hall.columns = 3;
    hall.side_columns = 4;
    p.add(house(hall, 6), {{-14, 0, 10}, 0.25f});
    round_tower(m, style, {-2, 0, 16}, 4.2f, 34, 17);
    round_tower(m, style, {22, 0, 9}, 3.0f, 25, 12);
    round_tower(m, style, {-23, 0, 6}, 3.2f, 17, 10);
    round_tower(m, style, {-8, 0, -3}, 2.4f, 11, 8);
    round_tower(m, style, {5, 0, -4}, 2.4f, 11, 8);
    round_tower(m, style, {31, 0, -1}, 2.8f, 13, 9);
    // The feet of the last four towers above, so the ends of the wall vanish inside them. Move one
    // and the other must follow.
    const Vec3 corners[] = {{-23, 0, 6}, {-8, 0, -3}, {5, 0, -4}, {31, 0, -1}};
    for (int i = 0; i < 3; ++i) {  // the wall with its crenels
        // Corners run with growing x, so out points towards -z: along (1, 0, 0) gives out (0, 0,
        // -0.7). In reverse order the battlements would face the halls. Just the outer face and
        // the top are built.
        const Vec3 a = corners[i], b = corners[i + 1], along = unit(b - a), out = Vec3(along.z, 0, -along.x) * 0.7f,
                   up(0, 1, 0);
        m.quad(a + out - up * 8.0f, b + out - up * 8.0f, b + out + up * 8.5f, a + out + up * 8.5f, style.stone);
        m.quad(a + out + up * 8.5f, b + out + up * 8.5f, b - out + up * 8.5f, a - out + up * 8.5f, style.stone);
        // Teeth of 1.2 with gaps of 0.9. The first stretch is 17.5 long and gets eight, at 0.6 to
        // 15.3; stopping 1.4 short keeps the last one on the wall. They start 0.1 below its top,
        // so no slit shows.
        for (float t = 0.6f; t < length(b - a) - 1.4f; t += 2.1f) {
            const Vec3 c = a + along * t + out + up * 8.4f;
            m.quad(c, c + along * 1.2f, c + along * 1.2f + up * 1.4f, c + up * 1.4f, style.stone);
            m.quad(c + up * 1.4f, c + along * 1.2f + up * 1.4f, c + along * 1.2f + up * 1.4f - out, c + up * 1.4f - out,
                   style.stone);
        }
    }
    // A lit pane for the gate, at -4.4 just in front of the wall, whose outer face lies between
    // -4.07 and -4.33 here. The first lamp shares its middle, x = -1.5.
    m.quad({-3.2f, -1, -4.4f}, {0.2f, -1, -4.4f}, {0.2f, 4.2f, -4.5f}, {-3.2f, 4.2f, -4.5f}, style.window);
    p.lamps.push_back({{-1.5f, 3, -8}, Vec3(1, 0.5f, 0.18f) * 60, 0, 0.5f, 0.6f});
    for (float x : {-17.0f, 14.0f, 26.0f}) p.lamps.push_back({{x, 2, -8}, Vec3(1, 0.55f, 0.24f) * 90, 0, 1, 0});
    return p;
}

// Half sizes at the eaves; the corners reach up by `lift`.
void swept_roof(Mesh& m, Vec3 eaves, float half_x, float half_z, float high, float lift, Material roof,
                Material below) {
    constexpr int along = 14, up = 8;
    constexpr float top = 0.16f;  // what is left of the square at the ridge
    for (int side = 0; side < 4; ++side) {
        // A point on one side: s runs from -1 to 1 along it, t from 0 at the eaves to 1 at the
        // ridge. The cube of s keeps the lift to the corners, 0.125 at s = 0.5 and 1 at the end,
        // and it fades out upwards. At t = 0.5 the height is only 0.355 of high, which makes the
        // roof hollow.
        auto at = [&](float s, float t) {
            const float k = mix(1.0f, top, t), x = s * k, z = k, corner = std::pow(std::fabs(s), 3.0f);
            const float y = high * (0.42f * t + 0.58f * t * t) + lift * corner * (1 - t) * (1 - t);
            const float spread = 1 + 0.05f * corner * (1 - t);
            // Quarter turns of the same side, facing -z, +x, +z and -x. Neighbours meet without a
            // gap, since s = 1 on one and s = -1 on the next give the same point.
            const float turned[4][2] = {{x, -z}, {z, x}, {-x, z}, {-z, -x}};
            return eaves + Vec3(turned[side][0] * half_x * spread, y, turned[side][1] * half_z * spread);
        };
        auto normal = [&](float s, float t) {
            const Vec3 n = unit(cross(at(s + 0.01f, t) - at(s - 0.01f, t), at(s, t + 0.01f) - at(s, t - 0.01f)));
            return n.y < 0 ? -n : n;
        };
        for (int i = 0; i < along; ++i)
            for (int j = 0; j < up; ++j) {
                const float a = 2.0f * i / along - 1, b = 2.0f * (i + 1) / along - 1, c = j / float(up),
                            d = (j + 1) / float(up);
                m.quad(at(a, c), at(b, c), at(b, d), at(a, d), normal(a, c), normal(b, c), normal(b, d), normal(a, d),
                       roof);
                const Vec3 under(0, -0.05f * high - 0.08f, 0);
                // The underside is built for the lower four rows, which reach in to 0.58 of the
                // half size. In pagoda the wall stands at 1 / 1.75 = 0.57, so the rest lies over
                // the room below.
                if (j < 4) m.quad(at(a, c) + under, at(b, c) + under, at(b, d) + under, at(a, d) + under, below);
                if (!j) m.quad(at(a, 0), at(b, 0), at(b, 0) + under, at(a, 0) + under, below);
            }
    }
    m.box(eaves + Vec3(-half_x * top * 1.15f, high - 0.1f, -half_z * top * 1.15f),
          eaves + Vec3(half_x * top * 1.15f, high + 0.10f * high, half_z * top * 1.15f), below);
}

// Stacks storeys with y as the running height, starting on the stone base at 0.6. A storey adds
// its wall height plus 0.15 * size, less than the 0.26 * size that a roof rises, so the top of a
// roof ends inside the storey above.
Piece pagoda(Scene& scene, int storeys, float size) {
    Piece p;
    const Material red = scene.look({hex(0xb4452f), hex(0x96382a), Grain::Plain, 0.8f}),
                   cream = scene.look({hex(0xe6d8c0), hex(0xd8c8ae)}),
                   tiles = scene.look({hex(0x4a5468), hex(0x384052), Grain::Tiles, 0.3f});
    const Material paper = scene.look({Vec3(0.2f), Vec3(0.2f), Grain::Window, 1, 0, warm * 1.3f}),
                   wood = scene.look({hex(0x5a2f24), hex(0x42241c)}), gold = scene.look({hex(0xd8aa50), hex(0xc0923c)}),
                   stone = scene.look({hex(0x9a948c), hex(0x78736c), Grain::Stone, 0.6f});
    p.mesh.box({-size * 0.72f, -2, -size * 0.72f}, {size * 0.72f, 0.6f, size * 0.72f}, stone);
    float y = 0.6f;
    for (int i = 0; i < storeys; ++i) {
        // With size 10 the half widths are 5, 4.45, 3.9 and so on. They stay positive up to i = 9,
        // so ten storeys are the limit. The ground storey is the tallest, 5.2 against 3.3.
        const float a = size * (0.50f - 0.055f * i), high = size * (i ? 0.33f : 0.52f), eaves = a * 1.75f;
        p.mesh.box({-a, y, -a}, {a, y + high, a}, cream);
        for (float s : {-1.0f, -0.34f, 0.34f, 1.0f})
            for (float q : {-1.0f, 1.0f}) {
                p.mesh.box({s * a - 0.04f * size, y, q * a - 0.04f * size},
                           {s * a + 0.04f * size, y + high, q * a + 0.04f * size}, red);
                p.mesh.box({q * a - 0.04f * size, y, s * a - 0.04f * size},
                           {q * a + 0.04f * size, y + high, s * a + 0.04f * size}, red);
            }
        for (float x : {-0.67f, 0.0f, 0.67f})
            for (int turn = 0; turn < 4; ++turn) {
                // The panels are worked out for the front and turned to the four sides. Their
                // middles, at 0 and 0.67 of a, fall between the posts at 0.34 and 1.
                const Place place{{0, y, 0}, turn * pi / 2};
                const float w = a * 0.24f, z = -a - 0.01f * size;
                p.mesh.quad(place.point({x * a - w, high * 0.18f, z}), place.point({x * a + w, high * 0.18f, z}),
                            place.point({x * a + w, high * 0.80f, z}), place.point({x * a - w, high * 0.80f, z}),
                            paper);
            }
        if (i) p.mesh.box({-a * 1.25f, y, -a * 1.25f}, {a * 1.25f, y + 0.05f * size, a * 1.25f}, red);
        y += high;
        swept_roof(p.mesh, {0, y - 0.02f * size, 0}, eaves, eaves, size * (i + 1 == storeys ? 0.42f : 0.26f),
                   size * 0.13f, tiles, wood);
        y += size * 0.15f;
        // y is already past this storey, so the lamps are reckoned back down. Their strength grows
        // with the square of size, since light falls off with the square of the distance: a pagoda
        // of twice the size looks as bright.
        for (float x : {-1.0f, 1.0f})
            p.lamps.push_back(
                {{x * a * 1.5f, y - high * 0.6f, -a * 1.5f}, warm * (size * size * 0.14f), 0, 0.3f, 0.2f});
    }
    // Begins inside the roof cap, whose top is about 0.29 * size above y. The six rings shrink
    // from 0.055 to 0.03 of size on the way up.
    p.mesh.rod({0, y + size * 0.2f, 0}, {0, y + size * 1.0f, 0}, size * 0.018f, size * 0.008f, gold);
    for (int i = 0; i < 6; ++i)
        p.mesh.ball({0, y + size * (0.36f + 0.08f * i), 0},
                    {size * (0.055f - 0.005f * i), size * 0.012f, size * (0.055f - 0.005f * i)}, gold, 6);
    return p;
}

Piece temple_gate(Scene& scene, float wide, float high) {
    Piece p;  // along x
    const Material red = scene.look({hex(0xcc4a30), hex(0xa83a28), Grain::Plain, 1.2f}),
                   black = scene.look({hex(0x2a2422), hex(0x1e1a18)});
    const float r = high * 0.045f, half = wide / 2;
    for (float s : {-1.0f, 1.0f}) {
        p.mesh.rod({s * half * 1.05f, -0.5f, 0}, {s * half * 0.95f, high * 0.93f, 0}, r, r * 0.92f, red, 20);
        p.mesh.rod({s * half * 1.05f, -0.5f, 0}, {s * half * 1.05f, high * 0.07f, 0}, r * 1.3f, r * 1.25f, black, 20);
    }
    p.mesh.box({-half * 1.22f, high * 0.72f, -r * 0.7f}, {half * 1.22f, high * 0.79f, r * 0.7f}, red);
    p.mesh.box({-r * 0.9f, high * 0.79f, -r * 0.6f}, {r * 0.9f, high * 0.92f, r * 0.6f}, red);
    constexpr int steps = 24;  // the top beam bends upwards at its ends
    // t runs from -1 to 1. With high = 10 the beam's underside is at 9.1 in the middle and 9.65 at
    // the ends, where the black cap reaches 10.5, so the gate stands a little taller than high.
    auto bend = [&](float t) { return Vec3(t * half * 1.42f, high * (0.91f + 0.055f * t * t), 0); };
    for (int i = 0; i < steps; ++i) {
        const Vec3 a = bend(2.0f * i / steps - 1), b = bend(2.0f * (i + 1) / steps - 1);
        // One step of a bar: low and top are shares of high above the curve, deep counts in post
        // radii. End faces come only with the first and last step, as the steps in between cover
        // each other's ends.
        auto bar = [&](float low, float top, float deep, Material m) {
            const Vec3 y0(0, low * high, 0), y1(0, top * high, 0), z(0, 0, deep * r);
            p.mesh.quad(a + y0 - z, b + y0 - z, b + y1 - z, a + y1 - z, m);
            p.mesh.quad(a + y0 + z, b + y0 + z, b + y1 + z, a + y1 + z, m);
            p.mesh.quad(a + y1 - z, b + y1 - z, b + y1 + z, a + y1 + z, m);
            p.mesh.quad(a + y0 - z, b + y0 - z, b + y0 + z, a + y0 + z, m);
            if (i == 0) p.mesh.quad(a + y0 - z, a + y0 + z, a + y1 + z, a + y1 - z, m);
            if (i + 1 == steps) p.mesh.quad(b + y0 - z, b + y0 + z, b + y1 + z, b + y1 - z, m);
        };
        bar(0, 0.045f, 1.0f, red);
        bar(0.045f, 0.085f, 1.5f, black);
    }
    return p;
}

Piece stone_lantern(Scene& scene, float high, Vec3 light) {
    Piece p;
    // The glow keeps the colour of light but not its strength: (20, 10, 4) becomes (2.4, 1.2,
    // 0.48). light needs a component above 0, or this divides by zero.
    const Material stone = scene.look({hex(0x9c978e), hex(0x726e68), Grain::Plain, 0.15f, 0.9f}),
                   fire = glowing(scene, light / maxc(light) * 2.4f);
    const float k = high;
    p.mesh.lathe(0,
                 {{0.20f * k, -0.05f * k},
                  {0.20f * k, 0.06f * k},
                  {0.085f * k, 0.12f * k},
                  {0.075f * k, 0.46f * k},
                  {0.16f * k, 0.54f * k},
                  {0.17f * k, 0.60f * k},
                  {0, 0.60f * k}},
                 6, stone);
    p.mesh.lathe({0, 0.60f * k, 0}, {{0.105f * k, 0}, {0.105f * k, 0.17f * k}}, 6, fire);
    for (int i = 0; i < 6; ++i) {
        const float a = i * pi / 3;
        p.mesh.rod({0.112f * k * std::cos(a), 0.60f * k, 0.112f * k * std::sin(a)},
                   {0.112f * k * std::cos(a), 0.77f * k, 0.112f * k * std::sin(a)}, 0.022f * k, 0.022f * k, stone, 5);
    }
    p.mesh.lathe({0, 0.77f * k, 0},
                 {{0, 0},
                  {0.25f * k, 0.015f * k},
                  {0.25f * k, 0.04f * k},
                  {0.13f * k, 0.11f * k},
                  {0.04f * k, 0.15f * k},
                  {0.05f * k, 0.19f * k},
                  {0, 0.24f * k}},
                 6, stone);
    // Three lamps about a third of a turn apart, 0.22 from the axis and so outside the glowing
    // drum of 0.105, whose own mesh would enclose a lamp at the centre. Together they give 1.2
    // times light.
    for (int i = 0; i < 3; ++i)
        p.lamps.push_back(
            {Vec3(0.22f * k * std::sin(i * 2.1f + 0.5f), 0.68f * k, -0.22f * k * std::cos(i * 2.1f + 0.5f)),
             light * 0.4f, 0, 0.06f * k, i ? 0.0f : 1.0f});
    return p;
}

// An open box 4.5 deep behind z = 0, furnished inside, with the front built across it and an
// awning towards -z. Jars and posters share r, so one more draw early on changes what follows.
// wide must be above about 2.45, or the door leaves no room on its narrow side.
Piece shopfront(Scene& scene, float wide, uint32_t paint, uint32_t awning, uint32_t seed) {
    Piece p;
    Rng r(seed);
    const float half = wide / 2, deep = 4.5f, high = 3.6f;
    const Material wood = scene.look({hex(paint), hex(paint) * 0.8f, Grain::Plain, 0.6f}),
                   wall = scene.look({hex(0xd8a878), hex(0xb98658), Grain::Plain, 1.5f}),
                   floor = scene.look({hex(0x7a5238), hex(0x5c3c2a), Grain::Planks, 0.2f});
    const Material bulb = glowing(scene, Vec3(1, 0.72f, 0.40f) * 4), shelf = scene.look({hex(0x5a3826), hex(0x44291c)}),
                   cream = scene.look({hex(0xf0e4d0), hex(0xe6d8c2)}),
                   cloth = scene.look({hex(awning), hex(awning) * 0.9f, Grain::Plain, 1, 1, 0, 0.3f});
    Mesh& m = p.mesh;
    m.quad({-half, 0, 0}, {half, 0, 0}, {half, 0, deep}, {-half, 0, deep}, floor);
    m.quad({-half, 0, deep}, {half, 0, deep}, {half, high, deep}, {-half, high, deep}, wall);
    m.quad({-half, high, 0}, {half, high, 0}, {half, high, deep}, {-half, high, deep}, wall);
    for (float s : {-1.0f, 1.0f})
        m.quad({s * half, 0, 0}, {s * half, 0, deep}, {s * half, high, deep}, {s * half, high, 0}, wall);
    // Inside: shelves with jars and bottles, a counter, lamps over it.
    const Material jars[] = {scene.look({hex(0xb9553a), hex(0x9c4530)}), scene.look({hex(0x4f7a68), hex(0x3e6254)}),
                             cream, scene.look({hex(0xd9a441), hex(0xc08c30)})};
    // The mask keeps the index within the four materials even if int(r() * 4) came to 4.
    auto jar = [&](Vec3 at) {
        const float w = r.in(0.045f, 0.09f), t = r.in(0.16f, 0.40f);
        m.lathe(at, {{w, 0}, {w, t * 0.65f}, {w * 0.4f, t * 0.8f}, {w * 0.4f, t}, {0, t}}, 10, jars[int(r() * 4) & 3]);
    };
    for (float y : {1.35f, 1.95f, 2.55f}) {
        m.box({-half * 0.86f, y, deep - 0.4f}, {half * 0.86f, y + 0.05f, deep}, shelf);
        for (float x = -half * 0.82f; x < half * 0.82f; x += r.in(0.14f, 0.34f)) jar({x, y + 0.05f, deep - 0.2f});
    }
    for (float s : {-1.0f, 1.0f})  // posters along the sides
        for (float z : {1.0f, 2.1f, 3.2f}) {
            // The paper stands 0.015 off the wall and the print 0.025, so the three surfaces don't
            // share a plane. The print leaves a margin of 0.08 below and 0.2 above.
            const float x = s * (half - 0.015f), low = r.in(1.15f, 1.35f), high_edge = low + r.in(0.7f, 1.0f);
            const Material print = jars[int(r() * 4) & 3];
            m.quad({x, low, z}, {x, low, z + 0.7f}, {x, high_edge, z + 0.7f}, {x, high_edge, z}, cream);
            const float in = s * (half - 0.025f);
            m.quad({in, low + 0.08f, z + 0.07f}, {in, low + 0.08f, z + 0.63f}, {in, high_edge - 0.2f, z + 0.63f},
                   {in, high_edge - 0.2f, z + 0.07f}, print);
        }
    m.box({-half * 0.8f, 0, deep - 1.7f}, {half * 0.45f, 1.08f, deep - 1.1f}, shelf);
    m.box({-half * 0.82f, 1.08f, deep - 1.75f}, {half * 0.47f, 1.14f, deep - 1.05f}, cream);
    for (int i = 0; i < 4; ++i) {
        const Vec3 at(half * (-0.72f + 0.46f * i), 2.45f, 1.7f);
        m.rod(at, {at.x, high, at.z}, 0.01f, 0.01f, shelf, 4);
        m.lathe(at - Vec3(0, 0.05f, 0), {{0.20f, -0.06f}, {0.11f, 0.08f}, {0.02f, 0.14f}}, 16, wood);
        m.ball(at - Vec3(0, 0.08f, 0), 0.075f, bulb, 8);
        p.lamps.push_back({at - Vec3(0, 0.22f, 0), Vec3(1, 0.62f, 0.30f) * 2.6f, 0, 0.12f, 0.2f});
    }
    // The front: a low panel, posts, a door a little aside, a board above.
    const float door = half * (seed & 1 ? 0.55f : -0.55f);
    // Fills the front between two x with panes of 1.25 or more, but at least one. For wide = 6 and
    // an odd seed the door is at 1.65: the left part is 4.1 wide and gets 3 panes, the right 0.8
    // and gets 1. Posts outnumber panes by one.
    auto beside = [&](float from, float to) {
        m.box({from, 0, -0.10f}, {to, 0.62f, 0.08f}, wood);
        m.box({from, 0.62f, -0.16f}, {to, 0.69f, 0.10f}, wood);
        const int panes = std::max(1, int((to - from) / 1.25f));
        for (int i = 0; i <= panes; ++i) {
            const float x = mix(from, to, i / float(panes));
            m.box({x - 0.04f, 0.6f, -0.09f}, {x + 0.04f, 2.95f, 0.07f}, wood);
        }
        m.box({from, 2.42f, -0.07f}, {to, 2.48f, 0.05f}, wood);
    };
    beside(-half, door - 0.55f);
    beside(door + 0.55f, half);
    for (float x : {door - 0.50f, door + 0.42f}) m.box({x, 0, -0.05f}, {x + 0.09f, 2.45f, 0.03f}, wood);
    m.box({door - 0.5f, 0, -0.05f}, {door + 0.5f, 0.5f, 0.03f}, wood);
    m.box({door - 0.5f, 2.3f, -0.05f}, {door + 0.5f, 2.45f, 0.03f}, wood);
    m.box({-half - 0.05f, 2.95f, -0.22f}, {half + 0.05f, high, 0.1f}, wood);
    m.box({-half - 0.1f, high - 0.08f, -0.34f}, {half + 0.1f, high + 0.05f, 0.1f}, wood);
    for (float s : {-1.0f, 1.0f}) m.box({s * half - 0.14f, 0, -0.2f}, {s * half + 0.14f, 3, 0.1f}, wood);
    // An awning in broad stripes.
    const int stripes = int(wide / 0.42f);
    const float edge = half + 0.06f;  // up to its neighbour's, or light shows between them
    for (int i = 0; i < stripes; ++i) {
        const float a = mix(-edge, edge, i / float(stripes)), b = mix(-edge, edge, (i + 1) / float(stripes));
        // Shops with odd seeds hang their awning 0.012 higher, so where it overlaps an even
        // neighbour's the two don't lie in one plane. It falls from about 3 at the wall to 2.45 at
        // the rim, with a flap of 0.2 below.
        const float y = 3.0f + 0.012f * float(seed & 1), out = -1.35f, low = y - 0.55f, wider = 1.015f;
        const Material c = i & 1 ? cream : cloth;
        m.quad({a, y, -0.2f}, {b, y, -0.2f}, {b * wider, low, out}, {a * wider, low, out}, c);
        m.quad({a * wider, low, out}, {b * wider, low, out}, {b * wider, low - 0.20f, out - 0.01f},
               {a * wider, low - 0.20f, out - 0.01f}, c);
    }
    p.lamps.push_back({{0, 1.7f, -0.35f}, Vec3(1, 0.56f, 0.24f) * 16, {0, 0, -1}, 0.6f, 0.1f});
    return p;
}

// Fills the window of the shopfront built with the same wide and seed. The rule for the door is
// written out in both, so a change to one belongs in the other.
Piece shop_goods(Scene& scene, float wide, uint32_t seed) {
    Piece p;
    Mesh& m = p.mesh;
    Rng r(seed + 50);
    const float half = wide / 2 - 0.25f, door = wide / 2 * (seed & 1 ? 0.55f : -0.55f);
    const Material board = scene.look({hex(0x6a4630), hex(0x52341f), Grain::Planks, 0.2f}),
                   crust = scene.look({hex(0xc8843c), hex(0x9c5c26), Grain::Plain, 0.09f}),
                   green = scene.look({hex(0x5c8a48), hex(0x3c6a38), Grain::Leaf, 0.1f, 0, 0, 0.3f}),
                   clay = scene.look({hex(0xb5643f), hex(0x9c5434)}),
                   star = glowing(scene, Vec3(1, 0.70f, 0.34f) * 2.2f, Grain::Paper);
    std::vector<Material> bright;
    for (uint32_t c : {0xb8402e, 0x3c6a86, 0xe0b04a, 0x4f7a5a, 0xe8dcc8, 0x8a4a6a, 0xd87a3a})
        bright.push_back(scene.look({hex(c), hex(c) * 0.8f, Grain::Plain, 0.2f}));
    auto any = [&] { return bright[size_t(r() * 7) % 7]; };
    // The trade follows the seed, and so does the door's side: bread and flowers come with the
    // door at -0.55, books and pots with it at +0.55.
    const int trade = int(seed % 4);
    // Tiers are 1.1 wide. A centre nearer than 1.05 to the door, half a tier plus half a door, is
    // refused, as is an overrun of more than 0.3; then the search moves on by 0.3. With wide = 6
    // and an odd seed three tiers fit, starting at -2.75, -1.6 and -0.45.
    for (float from = -half; from < half;) {  // tiers behind the panes, but not behind the door
        const float to = from + 1.1f;
        if (std::fabs((from + to) / 2 - door) < 1.05f || to > half + 0.3f) {
            from += 0.3f;
            continue;
        }
        for (int tier = 0; tier < 3; ++tier) {
            const float y = 0.74f + 0.24f * float(tier), z = 0.28f + 0.26f * float(tier);
            m.box({from, 0.3f, z - 0.12f}, {to, y, z + 0.14f}, board);
            // x moves by the random size: 2.3 sizes for goods about two sizes wide, 0.95 for
            // books, whose backs are 0.9 wide.
            for (float x = from + 0.09f; x < to - 0.05f;) {
                const float size = r.in(0.055f, 0.09f);
                const Vec3 at(x + size, y, z);
                if (trade == 0) {  // bread
                    m.ball(at + Vec3(0, size * 0.62f, 0), {size * r.in(1.0f, 1.5f), size * 0.75f, size * 1.1f}, crust,
                           8);
                } else if (trade == 1) {  // books
                    const float tall = r.in(0.18f, 0.27f);
                    m.box(at + Vec3(-size * 0.45f, 0, -0.08f), at + Vec3(size * 0.45f, tall, 0.08f), any());
                } else if (trade == 2) {  // flowers
                    m.lathe(at, {{size * 0.7f, 0}, {size, size * 1.5f}, {0, size * 1.5f}}, 12, clay);
                    m.ball(at + Vec3(0, size * 2.5f, 0), size * 1.25f, green, 7, 0.4f, seed);
                    const Material petals = any();
                    // The colour was drawn before the loop, so a pot has flowers of one kind; -0.6
                    // shifts them towards the street.
                    for (int i = 0; i < 9; ++i)
                        m.ball(at + Vec3(r.about(1), r.in(1.9f, 3.7f), r.about(0.7f) - 0.6f) * size, size * 0.32f,
                               petals, 5);
                } else {  // pots and jugs
                    m.lathe(
                        at,
                        {{size * 0.6f, 0}, {size, size * 1.1f}, {size * 0.5f, size * 2.2f}, {size * 0.7f, size * 2.7f}},
                        14, any());
                }
                x += size * (trade == 1 ? 0.95f : 2.3f);
            }
        }
        m.ball({(from + to) / 2, r.in(2.0f, 2.2f), 0.5f}, 0.13f, star, 9);
        from = to + 0.05f;
    }
    return p;
}

// Stacks bands from 0.28 to 2.95, each starting where the one below ends, puts a curved roof over
// them up to 3.29, then sets windows, lights and the rods of the current collector on the outside.
Piece tram(Scene& scene, uint32_t paint) {
    Piece p;  // along z, its front looks towards -z
    const Material body = scene.look({hex(paint), hex(paint) * 0.9f, Grain::Plain, 3, 0.8f, 0, 0, 0.25f}),
                   cream = scene.look({hex(0xf0e6d0), hex(0xe4d8c0), Grain::Plain, 3, 0.8f, 0, 0, 0.2f}),
                   dark = scene.look({hex(0x24262c), hex(0x1c1e22)}),
                   roof = scene.look({hex(0x8a8c94), hex(0x74767e), Grain::Plain, 3, 0.8f, 0, 0, 0.2f});
    const Material glass = scene.look({Vec3(0.1f), Vec3(0.1f), Grain::Window, 1, 0, Vec3(1, 0.70f, 0.36f) * 1.5f}),
                   front = scene.look(
                       {hex(0x10141a), hex(0x0c1014), Grain::Plain, 1, 0, Vec3(1, 0.62f, 0.3f) * 0.01f, 0, 0.12f}),
                   light = glowing(scene, Vec3(1, 0.88f, 0.66f) * 6),
                   sign = glowing(scene, Vec3(1, 0.62f, 0.16f) * 1.6f);
    constexpr float half = 1.2f, length = 14;
    Mesh& m = p.mesh;
    // Seen from above its ends are rounded.
    std::vector<Vec3> outline;
    for (int i = 0; i <= 10; ++i) {
        const float a = pi * i / 10;
        outline.push_back({half * std::copysign(std::pow(std::fabs(std::cos(a)), 0.55f), std::cos(a)), 0,
                           -0.75f * std::pow(std::sin(a), 0.8f)});
    }
    // Draws one layer of the body: the front from outline, then two straight sides and a flat
    // back. in pulls it inwards as a share, so 0.05 turns the half width of 1.2 into 1.14; a
    // negative one makes it stand out, as for the cream strip.
    auto band = [&](float low, float high, float in, Material look) {
        for (size_t i = 0; i + 1 < outline.size(); ++i) {
            const Vec3 a = outline[i] * Vec3(1 - in, 1, 1 - in), b = outline[i + 1] * Vec3(1 - in, 1, 1 - in);
            m.quad(a + Vec3(0, low, 0), b + Vec3(0, low, 0), b + Vec3(0, high, 0), a + Vec3(0, high, 0), look);
        }
        const float x = half * (1 - in);
        for (float s : {-x, x}) m.quad({s, low, 0}, {s, low, length}, {s, high, length}, {s, high, 0}, look);
        m.quad({-x, low, length}, {x, low, length}, {x, high, length}, {-x, high, length}, look);
    };
    band(0.28f, 0.55f, 0.05f, dark);
    band(0.55f, 1.35f, 0, body);
    band(1.35f, 1.45f, -0.015f, cream);
    band(1.45f, 2.55f, 0.01f, cream);
    band(2.55f, 2.95f, 0, body);
    for (int i = 0; i < 5; ++i) {  // the roof draws in as it rises
        const float a = pi / 2 * i / 5, b = pi / 2 * (i + 1) / 5;
        // rise goes from 0 to a quarter turn: the outline shrinks from 1 to 0.55 while the height
        // grows by 0.34, steeply at first and flat at the top. The box in the last step is the
        // lid, with the same 0.55.
        auto at = [&](size_t corner, float rise) {
            const float in = 1 - 0.45f * (1 - std::cos(rise));
            return outline[corner] * Vec3(in, 1, in) + Vec3(0, 2.95f + 0.34f * std::sin(rise), 0);
        };
        for (size_t k = 0; k + 1 < outline.size(); ++k) m.quad(at(k, a), at(k + 1, a), at(k + 1, b), at(k, b), roof);
        for (size_t end : {size_t(0), outline.size() - 1}) {
            const Vec3 along(0, 0, length);
            m.quad(at(end, a), at(end, a) + along, at(end, b) + along, at(end, b), roof);
        }
        if (i == 4) m.box({-half * 0.55f, 3.2f, -0.4f}, {half * 0.55f, 3.29f, length}, roof);
    }
    for (size_t i = 1; i + 2 < outline.size(); ++i) {  // windscreen
        const Vec3 out(0, 0, -0.04f), a = outline[i] + out, b = outline[i + 1] + out;
        m.quad(a + Vec3(0, 1.5f, 0), b + Vec3(0, 1.5f, 0), b + Vec3(0, 2.5f, 0), a + Vec3(0, 2.5f, 0), front);
    }
    for (float x : {-0.45f, 0.45f}) {  // posts and wipers
        m.box({x - 0.03f, 1.46f, -0.84f}, {x + 0.03f, 2.54f, -0.6f}, cream);
        m.rod({x * 0.2f, 1.5f, -0.83f}, {x * 0.2f + 0.3f, 2.05f, -0.83f}, 0.012f, 0.008f, dark, 5);
    }
    m.box({-0.8f, 0.40f, -0.86f}, {0.8f, 0.56f, -0.5f}, dark);
    m.box({-0.55f, 2.60f, -0.84f}, {0.55f, 2.88f, -0.6f}, dark);
    m.quad({-0.48f, 2.64f, -0.85f}, {0.48f, 2.64f, -0.85f}, {0.48f, 2.84f, -0.85f}, {-0.48f, 2.84f, -0.85f}, sign);
    // Nine panes a side, from 0.35 to 12.35, each 1.28 long with 0.22 between them; the last ends
    // at 13.63, before the back at 14.
    for (float z = 0.35f; z < length - 1; z += 1.5f)
        for (float s : {-half - 0.02f, half + 0.02f})
            m.quad({s, 1.55f, z}, {s, 1.55f, z + 1.28f}, {s, 2.48f, z + 1.28f}, {s, 2.48f, z}, glass);
    for (float x : {-0.62f, 0.62f}) {
        m.ball({x, 0.95f, -0.70f}, {0.13f, 0.13f, 0.08f}, light, 8);
        p.lamps.push_back({{x, 0.95f, -1.1f}, Vec3(1, 0.82f, 0.55f) * 5, {0, 0, -1}, 0.15f, 0.12f});
    }
    for (float z : {2.0f, 7.0f, 12.0f})
        for (float s : {-1.0f, 1.0f})
            p.lamps.push_back({{s * 1.9f, 2.0f, z}, Vec3(1, 0.6f, 0.28f) * 6, {s, 0, 0}, 0.5f, 0});
    m.rod({0, 3.2f, 5}, {0, 4.3f, 3.4f}, 0.03f, 0.03f, dark);
    m.rod({0, 4.3f, 3.4f}, {0, 5.25f, 4.6f}, 0.03f, 0.03f, dark);
    m.rod({-0.7f, 5.27f, 4.6f}, {0.7f, 5.27f, 4.6f}, 0.03f, 0.03f, dark);
    return p;
}

Piece bench(Material wood, Material iron) {
    Piece p;  // along x, 1.8 m, looks towards -z
    for (float x : {-0.75f, 0.75f}) {
        p.mesh.box({x - 0.03f, 0, -0.22f}, {x + 0.03f, 0.43f, -0.16f}, iron);
        p.mesh.box({x - 0.03f, 0, 0.16f}, {x + 0.03f, 0.43f, 0.22f}, iron);
        p.mesh.box({x - 0.03f, 0.38f, -0.24f}, {x + 0.03f, 0.43f, 0.24f}, iron);
        p.mesh.rod({x, 0.40f, 0.20f}, {x, 0.92f, 0.34f}, 0.025f, 0.025f, iron, 6);
    }
    for (int i = 0; i < 4; ++i)
        p.mesh.box({-0.9f, 0.43f, -0.24f + 0.125f * i}, {0.9f, 0.465f, -0.14f + 0.125f * i}, wood);
    for (int i = 0; i < 3; ++i) {
        // The slats go 0.035 back for 0.13 up, which is the lean of the iron rods: 0.14 over 0.52.
        const float y = 0.56f + 0.13f * i, z = 0.235f + 0.035f * i;
        p.mesh.box({-0.9f, y, z}, {0.9f, y + 0.095f, z + 0.035f}, wood);
    }
    return p;
}

Piece tent(Scene& scene, uint32_t cloth, float size) {
    Piece p;  // a ridge along z, lit from inside
    const Material canvas = scene.look(
                       {hex(cloth), hex(cloth) * 0.85f, Grain::Plain, 0.8f, 0.3f, hex(cloth) * warm * 0.75f}),
                   inside = glowing(scene, warm * 2.2f), rope = scene.look({hex(0x8a7a62)});
    // Half width and half length, but full height: size 2 gives a tent 2.48 wide, 4 long and 1.44
    // high.
    const float w = size * 0.62f, h = size * 0.72f, l = size;
    const Vec3 front(0, h, -l), back(0, h * 0.94f, l);
    for (float s : {-1.0f, 1.0f}) {
        // belly pulls the middle of the cloth inwards and down, so each side sags between ridge
        // and ground. The front flaps stop at 0.35 of w, which leaves the doorway.
        const Vec3 a(s * w, 0, -l * 0.94f), b(s * w, 0, l * 0.94f), belly = Vec3(-s * w * 0.06f, -h * 0.05f, 0);
        const Vec3 m0 = mix(front, a, 0.5f) + belly, m1 = mix(back, b, 0.5f) + belly;
        p.mesh.quad(front, back, m1, m0, canvas);
        p.mesh.quad(m0, m1, b, a, canvas);
        p.mesh.tri(front, a, Vec3(s * w * 0.35f, 0, -l * 0.96f), canvas);
        p.mesh.rod(mix(front, a, 0.55f), {s * w * 2.1f, 0, -l * 1.1f}, 0.008f * size, 0.008f * size, rope, 4);
    }
    p.mesh.tri({-w, 0, l * 0.9f}, {w, 0, l * 0.9f}, back, canvas);
    p.mesh.tri({-w * 0.35f, 0.02f, -l * 0.90f}, {w * 0.35f, 0.02f, -l * 0.90f},
               front - Vec3(0, 0.05f * size, -0.06f * size), inside);
    // The lamps stand outside the canvas, before the door and at both sides; as in pagoda their
    // strength grows with the square of size.
    p.lamps.push_back({{0, h * 0.45f, -l * 1.35f}, warm * (size * size * 1.1f), 0, 0.2f, 0.7f});
    for (float s : {-1.0f, 1.0f})
        p.lamps.push_back({{s * w * 1.6f, h * 0.5f, 0}, warm * (size * size * 0.35f), 0, 0.3f, 0});
    return p;
}

Piece storm_lantern(Scene& scene, float k, Vec3 light) {
    Piece p;
    const Material iron = scene.look({hex(0x2a2a2e), hex(0x1e1e22), Grain::Plain, 0.05f, 0.4f, 0, 0, 0.15f}),
                   wax = scene.look({hex(0xf6e6c8), hex(0xf0dcb8), Grain::Plain, 1, 0, warm * 0.9f}),
                   flame = glowing(scene, Vec3(1, 0.70f, 0.30f) * 6), snow = scene.look({hex(0xe8eef7), hex(0xe8eef7)});
    const float a = 0.22f * k, low = 0.07f * k, top = 0.66f * k;
    Mesh& m = p.mesh;
    m.box({-a * 1.15f, 0, -a * 1.15f}, {a * 1.15f, low, a * 1.15f}, iron);
    for (float x : {-a, a})
        for (float z : {-a, a}) m.rod({x, low, z}, {x, top, z}, 0.018f * k, 0.018f * k, iron, 8);
    for (float y : {low + 0.02f * k, top - 0.015f * k})
        for (float s : {-a, a}) {
            m.rod({-a, y, s}, {a, y, s}, 0.010f * k, 0.010f * k, iron, 6);
            m.rod({s, y, -a}, {s, y, a}, 0.010f * k, 0.010f * k, iron, 6);
        }
    m.box({-a * 1.2f, top, -a * 1.2f}, {a * 1.2f, top + 0.03f * k, a * 1.2f}, iron);
    const Vec3 tip(0, top + 0.20f * k, 0);
    const Vec3 c[4] = {{-a * 1.2f, top + 0.03f * k, -a * 1.2f},
                       {a * 1.2f, top + 0.03f * k, -a * 1.2f},
                       {a * 1.2f, top + 0.03f * k, a * 1.2f},
                       {-a * 1.2f, top + 0.03f * k, a * 1.2f}};
    // Each roof side stops three quarters of the way to tip; the chimney added next starts lower,
    // at 0.13 * k, and stands in the cut. The mask joins the last corner to the first.
    for (int i = 0; i < 4; ++i)
        m.quad(c[i], c[(i + 1) & 3], mix(c[(i + 1) & 3], tip, 0.75f), mix(c[i], tip, 0.75f), iron);
    m.lathe({0, top + 0.13f * k, 0}, {{0.08f * k, 0}, {0.08f * k, 0.07f * k}, {0.10f * k, 0.08f * k}, {0, 0.12f * k}},
            16, iron);
    // A flat ball centred just under the chimney's top at 0.25 * k and slightly wider than it,
    // 0.106 against 0.10. scene.snow has to be set before this call.
    if (scene.snow > 0) m.ball({0, top + 0.245f * k, 0}, {0.106f * k, 0.034f * k, 0.106f * k}, snow, 24, 0.10f, 3);
    std::vector<Vec3> ring;
    for (int i = 0; i <= 72; ++i) {
        const float t = 2 * pi * i / 72;
        ring.push_back({0.10f * k * std::cos(t), top + 0.34f * k + 0.10f * k * std::sin(t), 0});
    }
    m.tube(ring, std::vector<float>(ring.size(), 0.011f * k), 12, iron);
    m.lathe({0, low, 0},
            {{0.075f * k, 0},
             {0.075f * k, 0.195f * k},
             {0.073f * k, 0.206f * k},
             {0.067f * k, 0.212f * k},
             {0.055f * k, 0.211f * k},
             {0, 0.205f * k}},
            36, wax);
    std::vector<std::array<float, 2>> tongue;
    for (int i = 0; i <= 16; ++i) {
        const float t = i / 16.0f;
        // The width is nothing at both ends and greatest near t = 0.25, low down, where sqrt(t) =
        // 0.5; there it is about 0.028 * k.
        tongue.push_back({0.030f * k * std::sin(pi * std::sqrt(t)) * std::sqrt(1 - 0.6f * t), 0.125f * k * t});
    }
    m.lathe({0, low + 0.215f * k, 0}, tongue, 20, flame);
    p.lamps.push_back({{0, low + 0.30f * k, 0}, light, 0, 0.03f * k, 1});
    return p;
}

Piece cafe_table(Scene& scene, uint32_t seed) {
    Piece p;
    Rng r(seed);
    const Material wood = scene.look({hex(0x8a5c3c), hex(0x6c462e), Grain::Plain, 0.2f, 1, 0, 0, 0.2f}),
                   iron = scene.look({hex(0x26282c), hex(0x1c1e22)});
    p.mesh.lathe(0, {{0.24f, 0}, {0.05f, 0.04f}, {0.03f, 0.10f}, {0.03f, 0.70f}}, 14, iron);
    p.mesh.lathe({0, 0.70f, 0}, {{0, 0}, {0.36f, 0}, {0.37f, 0.02f}, {0.36f, 0.035f}, {0, 0.035f}}, 26, wood);
    for (float side : {-1.0f, 1.0f}) {  // bentwood chairs
        // A chair is built around the origin, its back towards +z, then turned a quarter and set
        // beside the table. The small random shift and turn keep the two from looking alike.
        Mesh chair;
        for (float x : {-0.17f, 0.17f})
            for (float z : {-0.17f, 0.17f})
                chair.rod({x * 1.15f, 0, z * 1.15f}, {x, 0.46f, z}, 0.014f, 0.014f, iron, 6);
        chair.lathe({0, 0.45f, 0}, {{0, 0}, {0.21f, 0}, {0.22f, 0.015f}, {0.21f, 0.03f}, {0, 0.03f}}, 18, wood);
        for (float k : {1.0f, 0.62f}) {
            std::vector<Vec3> back;
            for (int i = 0; i <= 12; ++i) {
                const float a = pi * i / 12;
                back.push_back({0.19f * k * std::cos(a), 0.46f + 0.46f * k * std::pow(std::sin(a), 0.6f),
                                0.18f + 0.05f * std::sin(a)});
            }
            chair.tube(back, std::vector<float>(back.size(), 0.012f), 6, iron);
        }
        p.mesh.add(chair, {{side * 0.62f, 0, r.about(0.1f)}, side * pi / 2 + r.about(0.3f)});
    }
    return p;
}

Piece glass_cabin(Scene& scene) {
    Piece p;  // a ridge along z; glass is what isn't there
    const Material frame = scene.look({hex(0x3a2a22), hex(0x2a1e18), Grain::Plain, 0.5f, 0.3f}),
                   floor = scene.look({hex(0x9c6c46), hex(0x7c5436), Grain::Planks, 0.18f, 0}),
                   wood = scene.look({hex(0xb98a5c), hex(0x976c46), Grain::Boards, 0.2f, 0});
    const Material linen = scene.look({hex(0xf2ebe0), hex(0xe4dccf), Grain::Plain, 0.3f, 0}),
                   wool = scene.look({hex(0xa8483a), hex(0x8c3a30), Grain::Plain, 0.2f, 0}),
                   bulb = glowing(scene, Vec3(1, 0.7f, 0.38f) * 4),
                   deck = scene.look({hex(0x6a5242), hex(0x4c3a30), Grain::Planks, 0.2f, 0.8f});
    constexpr float half = 3.2f, high = 5.4f, deep = 7.5f;
    Mesh& m = p.mesh;
    m.box({-half - 0.6f, -1.5f, -1.7f}, {half + 0.6f, 0, deep + 0.4f}, deck);
    m.box({-half, 0, 0}, {half, 0.06f, deep}, floor);
    m.tri({-half, 0, deep}, {half, 0, deep}, {0, high, deep}, wood);
    // A point on the sloping side: t = 0 is the eaves at (3.2, 0), t = 1 the ridge at (0, 5.4). It
    // gives the +x side, and flip mirrors it.
    auto edge = [&](float t, float z) { return Vec3(half * (1 - t), high * t, z); };
    for (float s : {-1.0f, 1.0f}) {
        const Vec3 flip(s, 1, 1);
        for (int i = 0; i <= 5; ++i) {
            const float z = deep * i / 5;
            m.rod(edge(0, z) * flip, edge(1, z) * flip, i % 5 ? 0.045f : 0.11f, i % 5 ? 0.045f : 0.11f, frame, 8);
        }
        for (float t : {0.0f, 0.34f, 0.67f}) m.rod(edge(t, 0) * flip, edge(t, deep) * flip, 0.05f, 0.05f, frame, 6);
        // The lower part is a wooden roof under snow, the upper one open to the sky.
        const Vec3 up = unit(Vec3(high, half, 0)) * Vec3(s, 1, 1), a = edge(0, deep * 0.55f) * flip,
                   b = edge(1, deep * 0.55f) * flip;
        // Covers the whole slope from eaves to ridge, but only from z = 4.125 back to 7.65; in
        // front of that just the frame is built. up is at right angles to the slope, so the snow
        // at 0.08 lies over the boards at 0.05.
        m.quad(a + up * 0.05f, b + up * 0.05f, b + up * 0.05f + Vec3(0, 0, deep * 0.47f),
               a + up * 0.05f + Vec3(0, 0, deep * 0.47f), wood);
        m.pillow(a + up * 0.08f, b - a, {0, 0, deep * 0.48f}, up, 0.28f, scene.look({hex(0xe8eef7), hex(0xe8eef7)}),
                 0.15f, 3);
    }
    m.rod({0, high, -0.1f}, {0, high, deep + 0.1f}, 0.12f, 0.12f, frame, 8);
    // Uprights end where the slope is at that x: 1.05 gives 5.4 * (1 - 0.328) = 3.63. The
    // crossbars below solve the same line for x: 2.35 gives 1.81.
    for (float x : {-1.05f, 1.05f})
        m.rod({x, 0, 0}, {x, high * (1 - std::fabs(x) / half), 0}, 0.055f, 0.055f, frame, 6);
    for (float y : {2.35f, 3.7f}) {
        const float x = half * (1 - y / high);
        m.rod({-x, y, 0}, {x, y, 0}, 0.05f, 0.05f, frame, 6);
    }
    m.box({-1.2f, 0.06f, 3.0f}, {1.2f, 0.45f, 5.6f}, wood);  // the bed, seen from its foot
    m.pillow({-1.2f, 0.42f, 3.0f}, {2.4f, 0, 0}, {0, 0, 2.6f}, {0, 1, 0}, 0.28f, linen, 0.1f, 2);
    m.pillow({-1.25f, 0.50f, 2.95f}, {2.5f, 0, 0}, {0, 0, 1.4f}, {0, 1, 0}, 0.26f, wool, 0.2f, 4);
    for (float x : {-0.95f, 0.15f})
        m.pillow({x, 0.66f, 4.9f}, {0.8f, 0, 0}, {0, 0, 0.5f}, {0, 1, 0}, 0.18f, linen, 0.1f, 5);
    for (float x : {-1.9f, 1.9f}) {
        m.box({x - 0.25f, 0.06f, 4.9f}, {x + 0.25f, 0.55f, 5.4f}, wood);
        m.lathe({x, 0.55f, 5.15f}, {{0.07f, 0}, {0.02f, 0.03f}, {0.02f, 0.24f}}, 12, frame);
        m.lathe({x, 0.78f, 5.15f}, {{0.16f, 0}, {0.10f, 0.22f}}, 16, bulb);
        p.lamps.push_back({{x, 0.9f, 4.75f}, Vec3(1, 0.58f, 0.26f) * 5, 0, 0.15f, 0.6f});
    }
    p.lamps.push_back({{0, 3.2f, 3}, Vec3(1, 0.60f, 0.28f) * 7, 0, 0.2f, 0.3f});
    // This lamp and the two below stand outside the frame, before the front and at both sides, for
    // the light that falls around the cabin.
    p.lamps.push_back({{0, 1.4f, -1.2f}, Vec3(1, 0.58f, 0.26f) * 9, {0, 0, -1}, 0.5f, 0});
    for (float s : {-1.0f, 1.0f})
        p.lamps.push_back({{s * 3.3f, 1.2f, 2.4f}, Vec3(1, 0.58f, 0.26f) * 8, {s, 0, 0}, 0.5f, 0});
    return p;
}
