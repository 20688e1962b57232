/*
 * Builds houses as pieces, each a mesh together with lamps for the light that its windows throw,
 * and spreads them over a scene. chalet fills in the materials that the other styles start from
 * and alter, and house turns such a description into walls, roof, snow, windows and balcony round
 * the origin. street reshapes the styles into closed rows above shops, settle registers a few
 * finished shapes and puts them down many times, and towers makes its own plain blocks. Random
 * numbers are taken in a running order, so an added or dropped draw changes what is built after it
 * from the same seed.
 */
#include "houses.h"

#include "things.h"

namespace {
// A wall's windows in its own plane: origin lower left seen from outside, `u` along it, `n` outwards.
int windows(Piece& p, const House& s, Vec3 o, Vec3 u, Vec3 n, float wide, int columns, int floors, float floor_high,
            Rng& r, float low) {
    const Vec3 up(0, 1, 0);
    // Each window takes one number from r whether it turns out lit or dark. The count of lit ones
    // goes back to house, which sets the strength of the wall's lamp by it.
    int lit = 0;
    auto slab = [&](float a, float b, float c, float d, float out,
                    Material m) {  // a box on the wall: a..b along, c..d up
        // q is the outline on the wall and f the same outline moved out along n. The front and the
        // four sides are drawn; the back is left out because it lies against the wall.
        const Vec3 q[4] = {o + u * a + up * c, o + u * b + up * c, o + u * b + up * d, o + u * a + up * d};
        Vec3 f[4];
        for (int i = 0; i < 4; ++i) f[i] = q[i] + n * out;
        p.mesh.quad(f[0], f[1], f[2], f[3], m);
        for (int i = 0; i < 4; ++i) p.mesh.quad(q[i], q[(i + 1) & 3], f[(i + 1) & 3], f[i], m);
    };
    for (int f = 0; f < floors; ++f)
        for (int c = 0; c < columns; ++c) {
            const float w = 0.50f, h = 0.68f;  // half sizes
            // The columns share the wall evenly: 8 wide with 3 columns puts the centres at 1.33, 4
            // and 6.67.
            const float x = wide * (c + 0.5f) / columns, y = low + f * floor_high + floor_high * 0.52f;
            const bool on = r() < s.lit;
            lit += on;
            // The pane stands 2 cm before the wall, so that the two surfaces do not lie in one
            // plane.
            const Vec3 a = o + u * (x - w) + up * (y - h) + n * 0.02f, b = o + u * (x + w) + up * (y - h) + n * 0.02f;
            p.mesh.quad(a, b, b + up * (2 * h), a + up * (2 * h), on ? s.window : s.dark);
            slab(x - w - 0.09f, x - w, y - h - 0.05f, y + h + 0.09f, 0.09f, s.wood);
            slab(x + w, x + w + 0.09f, y - h - 0.05f, y + h + 0.09f, 0.09f, s.wood);
            slab(x - w - 0.09f, x + w + 0.09f, y + h, y + h + 0.10f, 0.10f, s.wood);
            slab(x - w - 0.14f, x + w + 0.14f, y - h - 0.10f, y - h, 0.18f, s.wood);
            slab(x - 0.025f, x + 0.025f, y - h, y + h, 0.05f, s.wood);
            slab(x - w, x + w, y + h * 0.25f - 0.025f, y + h * 0.25f + 0.025f, 0.05f, s.wood);
            if (s.thick > 0)
                p.mesh.pillow(o + u * (x - w - 0.12f) + up * (y - h) + n * 0.02f, u * (2 * w + 0.24f), n * 0.17f, up,
                              0.07f, s.snow);
            if (s.shutters) {
                slab(x - w - 0.62f, x - w - 0.11f, y - h, y + h, 0.06f, s.roof);
                slab(x + w + 0.11f, x + w + 0.62f, y - h, y + h, 0.06f, s.roof);
            }
        }
    return lit;
}
}  // namespace

// Finds the height of the roof slope at x and adds 2.02. With the default measures x is 1.8, so
// the top is 5.2 + 2.2 * 0.85 + 2.02 = 9.09. The depth comes from the first number of a fresh Rng,
// so a caller has to pass the same House and seed as to house() to get the spot where the chimney
// was built.
Vec3 chimney_top(const House& s, uint32_t seed) {
    const float half = s.wide / 2, x = half * 0.45f;
    return {x, s.high + (half - x) * s.pitch + 2.02f, s.deep / 2 * Rng(seed).in(-0.3f, 0.4f)};
}

// Builds round x = 0 and z = 0 with the ground floor at y = 0; the walls go on for s.foot below
// that. s.floors must not be 0, as the storey height is divided by it.
Piece house(const House& s, uint32_t seed) {
    Piece p;
    Rng r(seed);
    Mesh& m = p.mesh;
    const float a = s.wide / 2, b = s.deep / 2, top = s.high + a * s.pitch;
    const float storey = s.high / s.floors;
    // Walls; the gables stand before (-z) and behind.
    m.box({-a, -s.foot, -b}, {a, s.high * 0.45f, b}, s.wall);
    m.box({-a, s.high * 0.45f, -b}, {a, s.high, b}, s.upper);
    for (float z : {-b, b}) m.tri({-a, s.high, z}, {a, s.high, z}, {0, top, z}, s.upper);
    // The stone base stands 6 cm out from the walls, so that it covers them up to 0.35 instead of
    // sharing their plane.
    m.box({-a - 0.06f, -s.foot, -b - 0.06f}, {a + 0.06f, 0.35f, b + 0.06f}, s.stone);
    // Roof.
    const float k = std::sqrt(1 + s.pitch * s.pitch);
    for (float side : {-1.0f, 1.0f}) {
        // down follows the pitch past the wall to the eaves: half a width of 4 plus 0.9 goes 4.9
        // out and 4.165 down. The extra 0.12 lifts the boards clear of the gable's edge.
        const Vec3 ridge(0, top + 0.12f, -b - s.over), down = Vec3(side * (a + s.over), -(a + s.over) * s.pitch, 0),
                                                       along(0, 0, s.deep + 2 * s.over);
        // Dividing by k makes this the unit normal of the slope, so t is a board thickness of 0.16
        // whatever the pitch.
        const Vec3 up = Vec3(side * s.pitch, 1, 0) / k, t = up * 0.16f;
        const Vec3 c[4] = {ridge, ridge + down, ridge + down + along, ridge + along};
        m.quad(c[0] + t, c[1] + t, c[2] + t, c[3] + t, s.roof);
        m.quad(c[0], c[1], c[2], c[3], s.wood);
        for (int i = 0; i < 4; ++i) m.quad(c[i], c[(i + 1) & 3], c[(i + 1) & 3] + t, c[i] + t, s.wood);
        // The snow begins a little beyond the ridge, so that the pillows of both sides overlap
        // there, and ends 1.5% past the eaves.
        if (s.thick > 0)
            m.pillow(c[0] + t - unit(down) * (s.thick * 0.4f), down * 1.015f + unit(down) * (s.thick * 0.4f), along, up,
                     s.thick, s.snow, 0.15f, seed);
    }
    // Each side's boards are offset along their own normal, which leaves a kite-shaped gap at each
    // end of the ridge. Measured straight up, a thickness of 0.16 becomes 0.16 * k, about 0.21 at
    // a pitch of 0.85; that is the kite's upper tip, and beside gives its two side corners.
    const Vec3 peak(0, top + 0.12f, 0), rise(0, 0.16f * k, 0);
    const Vec3 beside(0.16f * s.pitch / k, 0.16f / k, 0);
    for (float z : {-b - s.over, b + s.over}) {  // where the boards of both sides meet
        const Vec3 end(0, 0, z);
        m.quad(peak + end, peak + beside + end, peak + rise + end, peak + beside * Vec3(-1, 1, 1) + end, s.wood);
    }
    if (s.thick > 0) {  // snow over the ridge
        // The rod stops one radius short of the roof's ends, and a ball closes each end. As the
        // balls are only 0.9 r long in z, the snow stays just within the overhang.
        const float r = s.thick * 0.52f, e = b + s.over - r;
        const Vec3 ridge(0, top + 0.26f + s.thick * 0.45f, e);
        m.rod(ridge, ridge * Vec3(1, 1, -1), r, r, s.snow, 16);
        for (float q : {-1.0f, 1.0f}) m.ball(ridge * Vec3(1, 1, q), {r, r, r * 0.9f}, s.snow, 10);
    }
    if (s.chimney) {
        // chimney_top starts its own Rng from the same seed and uses the first number. Skipping
        // that number here keeps the first window's light from hanging on the chimney's position.
        r();  // has placed the chimney
        const auto [x, y, z] = chimney_top(s, seed);
        // The stack starts 3 below its top, hence 0.98 under the slope at its middle, so no gap
        // shows at the downhill edge.
        m.box({x - 0.35f, y - 3, z - 0.35f}, {x + 0.35f, y - 0.12f, z + 0.35f}, s.stone);
        m.box({x - 0.45f, y - 0.12f, z - 0.45f}, {x + 0.45f, y, z + 0.45f}, s.stone);
        if (s.thick > 0) m.pillow({x - 0.45f, y, z - 0.45f}, {0.9f, 0, 0}, {0, 0, 0.9f}, {0, 1, 0}, 0.22f, s.snow);
    }
    // Windows and the light that they throw.
    struct Side {
        Vec3 o, u, n;
        float wide;
        int columns;
    };
    // Going round the house, each wall starts where the one before it ended. The front comes
    // first, and all four draw from the same r.
    const Side sides[4] = {{{-a, 0, -b}, {1, 0, 0}, {0, 0, -1}, s.wide, s.columns},
                           {{a, 0, -b}, {0, 0, 1}, {1, 0, 0}, s.deep, s.side_columns},
                           {{a, 0, b}, {-1, 0, 0}, {0, 0, 1}, s.wide, s.columns},
                           {{-a, 0, b}, {0, 0, -1}, {-1, 0, 0}, s.deep, s.side_columns}};
    for (const Side& q : sides) {
        const bool front = q.n.z < 0;
        const int lit = windows(p, s, q.o, q.u, q.n, q.wide, q.columns, s.floors, storey, r, 0.1f);
        // A wall without lit windows gets no lamp. The strength grows with the root of the count,
        // so four lit windows throw twice the light of one.
        if (lit)
            p.lamps.push_back({q.o + q.u * (q.wide / 2) + Vec3(0, storey * 0.62f, 0) + q.n * 0.45f,
                               s.shine * std::sqrt(float(lit)), q.n, 0.5f, 0.25f});
        // The window's upper board ends 0.1 + 1.144 + 0.68 + 0.10 = 2.02 above the wall, so it
        // needs a gable higher than 2.2. Its lit state is not counted for the lamp, which is
        // already set.
        if (front && a * s.pitch > 2.2f) {  // one below the ridge
            House one = s;
            one.shutters = false;
            windows(p, one, q.o + Vec3(a - 0.9f, s.high + 0.1f, 0), q.u, q.n, 1.8f, 1, 1, 2.2f, r, 0);
        }
    }
    if (s.door) {
        // Both cases give a border between two columns: 8 wide with 3 columns gives -1.33, halfway
        // between the first two windows, while an even number has such a border at 0.
        const float x = s.columns % 2 ? -a + s.wide / s.columns : 0;
        m.box({x - 0.62f, -0.4f, -b - 0.10f}, {x + 0.62f, 2.25f, -b}, s.wood);
        m.box({x - 0.50f, -0.4f, -b - 0.13f}, {x + 0.50f, 2.1f, -b - 0.02f}, s.roof);
        m.quad({x - 0.3f, 1.25f, -b - 0.14f}, {x + 0.3f, 1.25f, -b - 0.14f}, {x + 0.3f, 1.9f, -b - 0.14f},
               {x - 0.3f, 1.9f, -b - 0.14f}, s.window);
        m.box({x - 0.9f, -1.2f, -b - 1.1f}, {x + 0.9f, 0.02f, -b}, s.stone);
    }
    if (s.balcony) {
        const float y = storey + 0.05f, d = 1.25f;
        m.box({-a - 0.3f, y - 0.14f, -b - d}, {a + 0.3f, y, -b}, s.wood);
        m.box({-a - 0.3f, y + 0.92f, -b - d - 0.05f}, {a + 0.3f, y + 1.02f, -b - d + 0.08f}, s.wood);
        // Boards 0.15 wide at steps of 0.24 leave gaps of 0.09.
        for (float x = -a - 0.2f; x < a + 0.2f; x += 0.24f)
            m.box({x, y, -b - d}, {x + 0.15f, y + 0.92f, -b - d + 0.05f}, s.wood);
        for (float x : {-a - 0.1f, a - 0.05f})
            m.box({x, -1, -b - d + 0.05f}, {x + 0.16f, s.high + 0.4f, -b - d + 0.2f}, s.wood);
        if (s.thick > 0)
            m.pillow({-a - 0.3f, y + 1.02f, -b - d - 0.08f}, {s.wide + 0.6f, 0, 0}, {0, 0, 0.2f}, {0, 1, 0}, 0.1f,
                     s.snow);
    }
    return p;
}

// Walks along z once for each side of the street and puts the next house where the last one ended.
// Only a house's start is tested against s.to, so the last one may reach past it. styles must not
// be empty.
void street(Scene& scene, const Street& s, const std::vector<House>& styles) {
    static constexpr uint32_t paints[] = {0x3f5a4c, 0x7a3230, 0x32485f, 0x6a4a32, 0x4a3f58},
                              awnings[] = {0xb8473a, 0x3f7a66, 0x3c5f8a, 0xc98a3c};
    constexpr float shop = 3.65f;
    Rng r(s.seed);
    uint32_t number = s.seed * 100;
    for (float side : {-1.0f, 1.0f})
        for (float z = s.from; z < s.to; ++number) {
            // The copy keeps the style's materials, pitch and light, while its size, floors and
            // door are set anew below. The remainder keeps the index in range even if r() gave 1.
            House h = styles[size_t(r() * styles.size()) % styles.size()];
            h.wide = r.in(6.4f, 8.8f);
            h.deep = 11;
            h.floors = s.floors + (r() < 0.4f);
            h.high = 3.05f * h.floors;
            h.columns = h.wide > 7.6f ? 3 : 2;
            float deep = h.wide, aside = 0;  // from corner to corner, so that neighbours meet
            // deep is the step along z for which the front, as a chord of the bend, is h.wide
            // long. Each round corrects the last guess: with a bend of 0.1 per unit and a width of
            // 8 it goes from 8 to 7.96 and settles. The sideways shift has to stay below the
            // width, or the root has no real value.
            for (int i = 0; i < 4; ++i) {
                aside = s.bend(z + deep) - s.bend(z);
                deep = std::sqrt(h.wide * h.wide - aside * aside);
            }
            const float middle = z + deep / 2, turn = side * pi / 2 + std::atan(aside / deep);
            const Vec3 front(s.bend(z) + aside / 2 + side * s.half, 0, middle);
            const bool open = middle < s.shops_to;
            // The house is set down at the height of the shop. Over an open shop its walls must
            // not reach into the room below; elsewhere they go down by the same 3.65 and meet the
            // ground.
            h.foot = open ? 0.0f : shop;
            h.door = false;
            build(scene, house(h, number), {front + Vec3(side * h.deep / 2, shop, 0), turn});
            if (open)
                build(scene,
                      shopfront(scene, h.wide - 0.1f, paints[int(r() * 5) % 5], awnings[int(r() * 4) % 4], number),
                      {front, turn});
            if (open && s.goods) build(scene, shop_goods(scene, h.wide - 0.1f, number), {front, turn});
            z += deep;
        }
}

// Builds two variants of each style once, so that every placed house only refers to a shared
// shape. s.count is the number of tries: a try is lost when choose refuses or another house is too
// near. styles must not be empty.
void settle(Scene& scene, const std::vector<House>& styles, const Settlement& s,
            const std::function<bool(Rng&, Place&)>& choose) {
    struct Kind {
        int shape;
        Piece lamps;
    };
    std::vector<Kind> kinds;
    for (size_t i = 0; i < styles.size(); ++i)
        for (uint32_t k = 0; k < 2; ++k) {
            Piece built = house(styles[i], s.seed * 50 + uint32_t(i) * 2 + k);
            const int shape = scene.shape(std::move(built.mesh));
            // The mesh now belongs to the scene, so only the lamps are kept, as a piece with an
            // empty mesh that build can place beside each copy.
            kinds.push_back({shape, {{}, std::move(built.lamps)}});
        }
    Rng r(s.seed);
    std::vector<Vec3> taken;
    for (int i = 0; i < s.count; ++i) {
        Place place;
        if (!choose(r, place)) continue;
        if (std::any_of(taken.begin(), taken.end(), [&](Vec3 other) { return length(other - place.at) < s.apart; }))
            continue;
        taken.push_back(place.at);
        const Kind& kind = kinds[size_t(r() * kinds.size()) % kinds.size()];
        scene.put(kind.shape, place);
        build(scene, kind.lamps, place);
    }
}

void towers(Scene& scene, const Skyline& s) {
    std::vector<Material> looks;
    for (auto c : {std::array<uint32_t, 2>{0x3a4058, 0x20263a},
                   {0x54506a, 0x2a2c44},
                   {0x2c3a54, 0x18223a},
                   {0x625a66, 0x302e40}})
        looks.push_back(scene.look({hex(c[0]), hex(c[1]), Grain::Offices, 2.6f, 0, Vec3(1.0f, 0.66f, 0.30f) * 1.1f}));
    const Material red = scene.look({Vec3(0.2f), Vec3(0.2f), Grain::Plain, 1, 0, Vec3(1, 0.12f, 0.08f) * 4}),
                   steel = scene.look({hex(0x4a4e5c), hex(0x4a4e5c)});
    Rng r(s.seed);
    for (int i = 0; i < s.count; ++i) {
        const float x = r.in(s.left, s.right), z = r.in(s.near, s.far), wide = r.in(14, 30), deep = r.in(14, 28);
        // Falls from 1 in the middle of the skyline to 0.25 at its left and right ends.
        const float middle = 1 - 0.75f * std::fabs(x - (s.left + s.right) / 2) / ((s.right - s.left) / 2);
        // The power makes tall towers rare, and the second limit ties height to distance: with the
        // default of 0.32 a tower at 200 stays below 64.
        float high = std::min(s.low + (s.high - s.low) * std::pow(r(), 1.8f) * middle, s.steepest * z), y = 0, in = 0;
        Mesh m;
        for (int step = 1 + int(r() * 3); step > 0; --step) {  // it narrows as it rises
            // Each step but the last takes 62% of the height still left. With three steps a tower
            // of 100 is set back at 62 and 85.6.
            const float top = y + (high - y) * (step == 1 ? 1.0f : 0.62f);
            m.box({-wide / 2 + in, y, -deep / 2 + in}, {wide / 2 - in, top, deep / 2 - in}, looks[size_t(i) & 3]);
            y = top;
            in += 2.2f;
        }
        if (high > s.low + 0.45f * (s.high - s.low)) {
            m.rod({0, high, 0}, {0, high * 1.18f, 0}, 0.5f, 0.2f, steel, 6);
            m.ball({0, high * 1.18f, 0}, 0.7f, red, 5);
        }
        scene.put(scene.shape(std::move(m)), {{x, -2, z}, r.about(0.25f)});
    }
}

House chalet(Scene& scene, uint32_t wall) {
    House s;
    s.wall = scene.look({hex(wall), hex(wall) * 0.8f, Grain::Plain, 1.5f, 0.6f});
    s.upper = scene.look({hex(0x6b4630), hex(0x4a2f21), Grain::Planks, 0.22f, 0.5f});
    s.wood = scene.look({hex(0x4d3324), hex(0x39261b), Grain::Plain, 0.5f, 0.8f});
    s.roof = scene.look({hex(0x3d2e2a), hex(0x2c211f), Grain::Tiles, 0.3f, 1});
    s.snow = scene.look({hex(0xe8eef7), hex(0xe8eef7)});
    s.window = scene.look({Vec3(0.1f), Vec3(0.1f), Grain::Window, 1, 0, Vec3(1.0f, 0.56f, 0.20f) * 1.5f});
    s.dark = scene.look({hex(0x1b2230), hex(0x1b2230), Grain::Plain, 1, 0, 0, 0, 0.5f});
    s.stone = scene.look({hex(0x8b857f), hex(0x5f5b58), Grain::Stone, 0.45f, 1});
    // house tests thick before each bit of snow, so 0 leaves all of it out.
    if (scene.snow <= 0) s.thick = 0;
    return s;
}

House cabin(Scene& scene, uint32_t wall) {
    House s = chalet(scene);
    s.wall = s.upper = scene.look({hex(wall), hex(wall) * 0.72f, Grain::Boards, 0.24f, 0.4f});
    s.wood = scene.look({hex(0xe9e4da), hex(0xd8d2c6)});
    s.wide = 5.8f;
    s.deep = 8;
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
    // This has to follow the call of chalet, which gives the upper walls planks.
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

House old_wood_house(Scene& scene) {
    House h = chalet(scene);
    h.wall = scene.look({hex(0x5b4034), hex(0x432e27), Grain::Boards, 0.25f});
    h.upper = scene.look({hex(0xd8c9b4), hex(0xc0ae9a), Grain::Plain, 1.5f});
    h.wood = scene.look({hex(0x3b2820), hex(0x2a1c17)});
    h.roof = scene.look({hex(0x4d5266), hex(0x3a3e50), Grain::Tiles, 0.35f});
    // At the default width this makes the gable only 2 high, too low for the window that house
    // puts below the ridge.
    h.pitch = 0.5f;
    h.over = 1.0f;
    h.lit = 0.8f;
    h.side_columns = 4;
    h.chimney = h.shutters = false;
    return h;
}
