// What a ray finds on a surface: the drawing of wood, stone, water and land, and what has fallen onto it.
#include "tracer.h"

namespace {

// Working state for one hit. The grain functions read the geometry from here and write their
// answer through spot. snow starts as fallen times the look's own share, and a grain that wants
// none sets it to 0 before lay_snow reads it.
struct Touch {
    const Scene& scene;
    const Look& look;
    Spot& spot;
    Vec3 way;  // of the ray
    Vec3 at;   // in the thing's own measure
    Vec3 normal;
    float side;   // along a wall
    float u, v;   // in a quad
    float pixel;  // how wide a pixel of the picture is here, metres
    float tint;
    float fallen;   // snow, 0..1
    float snow;     // how much of it stays
    uint32_t quad;  // the same for both halves
    int thing;
    bool rough;

    // 1 close up; with strength 4 and a pixel as wide as the look's scale it is down to 1 / 5.
    float fine(float strength) const { return 1 / (1 + strength * pixel / look.scale); }  // fades with the distance
};

// Dark joints between whole numbers.
float joint(float x, float wide) {
    // wide is the share of each unit that the line takes: 0.16 darkens 0.08 on either side of its
    // middle.
    return smooth(1 - wide, 1, std::fabs(x - std::floor(x) - 0.5f) * 2);
}

float chance(float column, float row, int shift) {
    return unit_float(hash(int(std::floor(column)) + shift, int(std::floor(row)) + shift));
}
// Odd rows slide by half a cell. The bit test holds below zero too: row -0.5 floors to -1, which
// is odd.
float staggered(float x, float row) {
    return x + 0.5f * (int(std::floor(row)) & 1);
}

void plain(Touch& t) {
    t.spot.colour = mix(t.look.colour, t.look.second, 0.5f + 0.5f * noise3(t.at / t.look.scale, 3));
}

// across counts planks, while along stays a plain length; the noise runs fast in the first and
// slowly in the second, which draws it out into streaks.
void wood(Touch& t, float across, float along) {
    const float each = unit_float(hash(uint32_t(int(std::floor(across + 0.5f)) + 999)));
    const Vec3 colour =
        mix(t.look.colour, t.look.second, 0.5f * each + 0.25f + 0.25f * noise(across * 6, along * 0.7f, 5));
    // The joint widens with the pixel so that it is not lost between two rays, and pales as it
    // widens. With a pixel of a quarter of the scale, wide is 0.41 and the darkening at most 0.275
    // instead of 0.55.
    const float wide = 0.16f + std::min(0.5f, t.pixel / t.look.scale);
    t.spot.colour = colour * (1 - 0.55f * joint(across, wide) * t.fine(4));
}
// Height counts the planks, so they lie level; boards swaps the two arguments and they stand
// upright.
void planks(Touch& t) {
    wood(t, t.at.y / t.look.scale, t.side);
}
void boards(Touch& t) {
    wood(t, t.side / t.look.scale, t.at.y);
}

void stone(Touch& t) {
    const float row = t.at.y / (t.look.scale * 0.55f);
    const float x = staggered(t.side / t.look.scale, row) + 0.2f * noise(row, t.side, 4);
    // The larger of the two joints, not their sum, so a crossing is no darker than the lines that
    // meet there.
    const float gap = std::max(joint(x + 0.5f, 0.1f), joint(row + 0.5f, 0.16f)) * t.fine(4);
    t.spot.colour =
        mix(t.look.colour, t.look.second, chance(x, row, 500) * 0.8f + 0.2f * noise3(t.at * 3)) * (1 - 0.4f * gap);
}

void tiles(Touch& t) {
    const float row = t.at.y / (t.look.scale * 0.7f), x = staggered(t.side / t.look.scale, row);
    // Dark only in the lowest 0.3 of a row, strongest at its bottom edge.
    const float edge = smooth(0.7f, 1, 1 - (row - std::floor(row))) * t.fine(3);
    t.spot.colour =
        mix(t.look.colour, t.look.second, chance(x, row, 500) * 0.7f + 0.3f * noise3(t.at, 2)) * (1 - 0.35f * edge);
}

// Laid out in x and z, so this grain is for ground; on an upright wall one of the two would hardly
// change and the pattern would smear.
void cobbles(Touch& t) {
    const float row = t.at.z / (t.look.scale * 0.8f), x = staggered(t.at.x / t.look.scale, row), fine = t.fine(5);
    const float gap = std::max(joint(x + 0.5f, 0.25f), joint(row + 0.5f, 0.3f)) * fine;
    t.spot.colour =
        mix(t.look.colour, t.look.second, chance(x, row, 5000) * 0.8f + 0.2f * noise3(t.at * 2)) * (1 - 0.5f * gap);
    t.spot.normal =
        unit(t.normal + Vec3(std::sin(2 * pi * (x - 0.5f)), 0, std::sin(2 * pi * (row - 0.5f))) * (-0.07f * fine));
}

// A lit room: brighter below the lamp, curtains at the sides.
void window(Touch& t) {
    // Drawn from the quad, not the triangle, so both halves of a window get the same brightness
    // and no seam shows on the diagonal.
    const float bright = 0.75f + 0.5f * unit_float(hash(t.quad, 3));
    const float curtain = smooth(0.30f, 0.36f, std::fabs(t.u - 0.5f) + 0.05f * std::sin(t.v * 5)) * 0.45f;
    const float lamp = 0.55f + 0.75f * std::exp(-((t.u - 0.5f) * (t.u - 0.5f) * 5 + (t.v - 0.6f) * (t.v - 0.6f) * 5));
    t.spot.glow =
        t.look.glow * mix(Vec3(1), Vec3(1, 0.86f, 0.66f), curtain * 2) * (bright * lamp * (1 - curtain * 0.5f));
    t.spot.mirror = 0.05f;
    // With no snow lay_snow returns at once, and the glow is not dimmed.
    t.snow = 0;
}

// Rows of windows, some lit, seen from afar.
void offices(Touch& t) {
    // Roofs and undersides get no windows: they keep what surface() filled in from the look, and
    // their snow.
    if (std::fabs(t.normal.y) > 0.5f) return;
    const float row = t.at.y / 3.4f, x = t.side / t.look.scale;
    const int floor = int(std::floor(row)), room = int(std::floor(x));
    // Tells walls of one building apart by the way they face: a normal.x of 1, 0 or -1 gives 8, 5
    // or 2, so rooms with equal numbers round the corner are drawn separately.
    const uint32_t wall = hash(t.thing + 7, uint32_t(int(t.normal.x * 3) + 5));
    const uint32_t id = hash(uint32_t(room + 9000), uint32_t(floor + 9000), wall);
    // The share of lit rooms is itself drawn for each floor, from 0.06 to 0.36, so some storeys
    // are nearly dark and others busy.
    const bool lit = unit_float(id) < 0.06f + 0.30f * unit_float(hash(uint32_t(floor + 77), uint32_t(t.thing + 3)));
    const float pane =
        smooth(0.98f, 0.80f, std::fabs(x - room - 0.5f) * 2) * smooth(0.85f, 0.62f, std::fabs(row - floor - 0.5f) * 2);
    // From a pixel width of 1.6 m on, far is 1 and single windows give way to an even faint glow;
    // rays that hit or miss a lit pane by chance would flicker there. About one room in four has
    // cold light.
    const float far = clamp01(t.pixel / 1.6f), cold = unit_float(hash(id, 5)) > 0.75f ? 0.8f : 0.0f;
    const Vec3 light = mix(t.look.glow, Vec3(luma(t.look.glow)) * Vec3(0.75f, 0.95f, 1.25f), cold);
    t.spot.glow =
        mix(lit ? light * (pane * (0.45f + 0.9f * unit_float(hash(id, 2)))) : Vec3(0), t.look.glow * 0.10f, far);
    t.spot.colour = mix(t.look.colour, t.look.second, pane * (1 - far));
    t.spot.mirror = 0.15f * pane;
    t.snow = 0;
}

void pane(Touch& t) {
    // The picture is optional; without one the pane glows evenly in the look's own colour.
    t.spot.glow = t.scene.pane ? t.scene.pane(t.u, t.v) : t.look.glow;
    t.spot.colour = 0.02f;
    t.snow = 0;
}

void paper(Touch& t) {
    t.spot.glow = t.look.glow * (0.65f + 0.5f * std::exp(-(t.v - 0.45f) * (t.v - 0.45f) * 7));
}

// Plates between cracks that run upwards; 0 in a crack, 1 on a plate.
float bark_height(Vec3 p) {
    // The noise is first bent by another, then squeezed to 0.15 in height, which stretches its
    // cracks to almost seven times their width.
    const Vec3 q = (p + Vec3(0.16f * noise3(p * 0.6f, 24))) * Vec3(1, 0.15f, 1);
    const float cracks = std::fabs(noise3(q, 25)), breaks = std::fabs(noise3(p * Vec3(0.5f, 0.55f, 0.5f), 27)),
                fine = std::fabs(noise3(q * 2.9f, 26));
    // The three weights add up to 1, so the height stays within 0..1. The cracks lie where a noise
    // passes through zero.
    return 0.66f * smooth(0, 0.34f, cracks) + 0.08f * smooth(0, 0.15f, breaks) + 0.26f * smooth(0, 0.45f, fine);
}
void bark(Touch& t) {
    const Vec3 p = t.at / t.look.scale;
    // Far away the height settles at 0.7, a plain tone between crack and plate.
    const float fine = t.fine(1.5f), high = mix(0.7f, bark_height(p), fine);
    t.spot.colour = mix(t.look.second, t.look.colour, high) * (1 + 0.22f * noise3(p * 0.13f, 28) + t.tint * 0.5f);
    // The slope costs three more heights of four noises each, so it is left out for rough hits and
    // where the relief would be too faint to see.
    if (t.rough || fine < 0.15f) return;
    constexpr float step = 0.07f;
    auto rise = [&](Vec3 to) { return (bark_height(p + to) - high) / step; };
    const Vec3 slope = Vec3(rise({step, 0, 0}), rise({0, step, 0}), rise({0, 0, step})) * (0.30f * fine);
    // Only the part of the slope that lies in the surface may tilt the normal; the rest would
    // merely change its length.
    t.spot.normal = unit(t.normal - (slope - t.normal * dot(slope, t.normal)));
}

void grow_moss(Touch& t) {
    // A black moss colour means that the look has no moss.
    if (maxc(t.look.moss) <= 0) return;
    const float low = t.look.grain == Grain::Bark ? 0.75f * std::exp(-std::max(0.0f, t.at.y) / 1.1f) : 0.0f;
    const float patch = noise3(t.at * 1.7f, 33) + 0.4f * noise3(t.at * 9, 34);
    // With patch at 0, a level top reaches 0.74 and is nearly overgrown, an upright side 0.12 and
    // stays bare, and the foot of a trunk 0.87 through low, which is fully grown.
    const float grown = smooth(0.42f, 0.80f, 0.62f * t.normal.y + low + 0.12f + 0.5f * patch);
    t.spot.colour = mix(t.spot.colour, t.look.moss * (0.8f + 0.5f * noise3(t.at * 23, 35)), grown * 0.92f);
}

void leaf(Touch& t) {
    t.spot.colour = mix(t.look.colour, t.look.second, clamp01(0.5f + 0.75f * noise3(t.at / t.look.scale, 3) + t.tint));
    // surface() does not turn the normals of leaves towards the eye, so one may point away here.
    // It is bent back a little, not flipped.
    if (dot(t.spot.normal, t.way) > 0.3f) t.spot.normal = unit(t.spot.normal - t.way * 0.3f);
}

// Stripes across the back.
void fur(Touch& t) {
    const Vec3 at = t.at / t.look.scale;
    const float bend = 0.5f * noise3(at * 0.7f, 5);
    const float stripe = std::sin((at.x + bend) * 6.28f) + 0.5f * noise3(at * 2, 6);
    // Stripes need a normal that points up or nearly sideways; the belly keeps the ground colour.
    const float soft = (0.75f + 0.25f * noise3(at * 0.9f, 8)) * smooth(-0.1f, 0.6f, t.normal.y);
    const Vec3 colour =
        mix(t.look.colour, t.look.second, smooth(0.35f, 1.15f, stripe) * soft + 0.18f * noise3(at * 0.6f, 9));
    t.spot.colour = colour * (1 + 0.10f * noise3(t.at * 300, 7));
}

// Rings that drops have left on water; each layer has its own drops.
Vec3 rain_rings(Vec3 at, float rain, float pixel) {
    Vec3 slope;
    for (uint32_t layer = 0; layer < 4; ++layer) {
        const float cell = 0.34f + 0.15f * float(layer), x = at.x / cell + 0.37f * float(layer),
                    z = at.z / cell + 0.61f * float(layer);
        const uint32_t id = hash(uint32_t(int(std::floor(x))), uint32_t(int(std::floor(z))), layer + 90);
        if (unit_float(id) > rain) continue;
        const float age = unit_float(hash(id, 1)), reach = 0.06f + 0.38f * age;
        // The small addition keeps the division by out below from failing in the very middle of a
        // ring.
        const float dx = x - std::floor(x) - 0.5f, dz = z - std::floor(z) - 0.5f, out = std::hypot(dx, dz) + 1e-4f;
        const float wide = 0.075f + pixel / cell, off = (out - reach) / wide;
        // Older rings are wider and weaker. The last factor reaches 0 at half a cell, since the
        // neighbouring cell knows nothing of this ring and would cut it off.
        const float wave = std::sin(off * 3.2f) * std::exp(-off * off) * (1.15f - age) * smooth(0.5f, 0.42f, out);
        slope += Vec3(dx, 0, dz) * (wave / out * 0.42f / (1 + 5 * pixel / cell));
    }
    return slope;
}

void water(Touch& t) {
    const Vec3 at = t.spot.place;
    // Full waves up to 59 m, half at 119 m; beyond that the normal is pressed towards straight up.
    const float far = std::min(1.0f, 60 / (t.spot.distance + 1));
    Vec3 slope;
    float wave = t.scene.ripple;
    for (float f : {0.35f, 1.1f, 3.3f, 9.0f}) {
        const float fade = 1 / (1 + t.pixel * f * 1.5f);
        const Vec3 s(noise(at.x * f + 5, at.z * f * 1.5f, 31), 0, noise(at.x * f, at.z * f * 1.5f + 9, 37));
        // Waves finer than a pixel are weakened, but 0.4 of their strength remains, so distant
        // water does not turn into a flat mirror.
        slope += s * (wave * (0.4f + 0.6f * fade));
        wave *= 0.8f;
    }
    // A low view stretches the pixel over the water by 1 / -way.y. The limit of 0.03 caps this and
    // covers rays that do not go down.
    if (t.scene.rain > 0) slope += rain_rings(at, t.scene.rain, t.pixel / std::max(0.03f, -t.way.y));
    t.spot.normal = unit(Vec3(slope.x * 0.5f, 1, slope.z) + Vec3(0, 0.5f * (1 - far), 0));
    t.spot.water = true;
    t.snow = 0;
    if (!t.scene.foam) return;
    const float lace = 0.5f + 0.9f * fbm(at.x * 0.9f, at.z * 1.6f, 4, 38);
    // A hard choice, foam or water, because spot.water has no value in between.
    if (smooth(0.35f, 0.75f, t.scene.foam(at.x, at.z) * lace) < 0.5f) return;
    t.spot.water = false;
    t.spot.colour = hex(0xdfe9ee);
    t.spot.normal = {0, 1, 0};
}

// Cracks run where a noise changes its sign; snow has drifted over the rest.
void ice(Touch& t) {
    const Vec3 q = t.at;
    float crack = 0, strength = 0.9f;
    for (float f : {0.035f, 0.11f, 0.33f}) {
        const float bent = q.x * f + 0.5f * noise(q.z * f * 0.9f, q.x * f * 0.9f, 41),
                    off = std::fabs(noise(bent, q.z * f, 42));
        // A crack is at least as wide as the pixel asks for, and fades in return. The strongest of
        // the three sizes wins.
        crack = std::max(crack, strength * smooth(0.016f + t.pixel * f * 1.5f, 0.002f, off) / (1 + t.pixel * f * 6));
        strength *= 0.7f;
    }
    const float drift = smooth(0.12f, 0.50f, fbm(q.x * 0.035f, q.z * 0.035f, 5, 44));
    const Vec3 deep = mix(t.look.colour, t.look.second, 0.5f + 0.7f * fbm(q.x * 0.08f, q.z * 0.08f, 4, 43));
    t.spot.colour = mix(mix(deep, Vec3(0.62f, 0.76f, 0.86f), crack), Vec3(0.80f, 0.86f, 0.94f), drift);
    t.spot.mirror = t.look.mirror * (1 - drift) * (1 - 0.7f * crack);
    // The drifts above are this grain's snow; lay_snow would cover the ice a second time.
    t.snow = 0;
}

// Relief too fine for the mesh: rock faces, wind ripples in the snow.
Vec3 relief(const Touch& t, float rocky) {
    Vec3 slope;
    auto bump = [&](float f, float high, uint32_t seed) {
        // Bumps too small for the pixel would only give noise, so each size drops out by itself
        // with distance.
        if (t.pixel * f > 0.7f) return;
        const float e = 0.2f / f;
        const Vec3 p = t.spot.place;
        const float here = noise3(p * f, seed);
        auto rise = [&](Vec3 step) { return noise3((p + step) * f, seed) - here; };
        // e * f is always 0.2, so high means the same steepness for broad and for fine bumps.
        slope += Vec3(rise({e, 0, 0}), rise({0, e, 0}), rise({0, 0, e})) * (high / (e * f));
    };
    bump(0.015f, 0.05f + 0.25f * rocky, 11);
    bump(0.045f, 0.03f + 0.30f * rocky, 12);
    bump(0.15f, 0.02f + 0.30f * rocky, 13);
    bump(0.5f, 0.03f + 0.25f * rocky, 14);
    if (t.pixel < 0.2f) bump(2.5f, 0.03f, 15);
    return slope;
}

void land(Touch& t) {
    const Vec3 p = t.spot.place, n = t.normal;
    const float steep = smooth(0.50f, 0.70f, 1 - n.y + 0.10f * fbm(p.x * 0.02f, p.z * 0.02f + p.y * 0.03f, 4, 3));
    const float rocky = smooth(0.24f, 0.52f, 1 - n.y + 0.22f * fbm(p.x * 0.006f, p.z * 0.006f + p.y * 0.009f, 5, 4));
    const Vec3 slope = t.rough ? Vec3() : relief(t, rocky);
    t.spot.normal = unit(n - (slope - n * dot(slope, n)));
    t.spot.colour = mix(t.look.colour, t.look.second, rocky) * (1 + 0.25f * fbm(p.x * 0.3f, p.z * 0.3f, 3, 8));
    // Reads the normal after the relief has bent it, so snow settles on small ledges of a rock
    // face. The order of these lines matters.
    const float ledges = smooth(0.52f, 0.74f, t.spot.normal.y + 0.18f * noise3(p * 0.03f, 21));
    t.snow = t.fallen * t.look.snow * (1 - steep) * mix(1.0f, ledges, rocky);
}

// There is no default: a grain without a case here would keep the plain values that surface() sets
// first.
void draw_grain(Touch& t) {
    switch (t.look.grain) {
        case Grain::Plain:
            return plain(t);
        case Grain::Bark:
            return bark(t);
        case Grain::Planks:
            return planks(t);
        case Grain::Boards:
            return boards(t);
        case Grain::Stone:
            return stone(t);
        case Grain::Tiles:
            return tiles(t);
        case Grain::Cobbles:
            return cobbles(t);
        case Grain::Window:
            return window(t);
        case Grain::Offices:
            return offices(t);
        case Grain::Pane:
            return pane(t);
        case Grain::Paper:
            return paper(t);
        case Grain::Leaf:
            return leaf(t);
        case Grain::Fur:
            return fur(t);
        case Grain::Water:
            return water(t);
        case Grain::Ice:
            return ice(t);
        case Grain::Land:
            return land(t);
    }
}

// Without a snow line the snow is the same everywhere. With a line at 100 m and no noise there is
// none of the extra snow at 85 m, half at 100 m and all of it at 115 m.
float snow_on(const Scene& scene, Vec3 p) {
    if (scene.snow_line <= 0) return scene.snow;
    const float height = p.y / scene.snow_line + 0.25f * fbm(p.x * 0.004f, p.z * 0.004f, 4, 71);
    return std::max(scene.snow, smooth(0.85f, 1.15f, height));
}

void lay_snow(Touch& t) {
    Spot& spot = t.spot;
    const bool ground = t.look.grain == Grain::Land;
    // Land has worked out its own cover. For the others t.snow only says whether snow may lie at
    // all, and is worked out anew from the slope.
    if (!ground && t.snow > 0) {
        // A look that holds snow badly needs a flatter place: a share of 1 starts at 0.30, a share
        // of 0.5 at 0.575.
        const float bare = 0.55f * (1 - t.look.snow);
        t.snow =
            t.fallen * smooth(0.30f + bare, 0.62f + bare, t.normal.y + (0.22f + bare) * noise3(spot.place * 2.3f, 21));
    }
    if (t.snow <= 0) return;
    const float trodden =
        t.scene.track && ground && spot.distance < 200 ? t.scene.track(spot.place.x, spot.place.z) : 0;
    spot.colour = mix(spot.colour, mix(Vec3(0.84f, 0.88f, 0.95f), Vec3(0.50f, 0.56f, 0.72f), trodden), t.snow);
    spot.through *= 1 - t.snow;
    spot.glow = spot.glow * (1 - t.snow);
    spot.mirror *= 1 - t.snow;
}

// Piles and hulls are dark where the water reaches them.
void wet_the_foot(Touch& t) {
    const Grain g = t.look.grain;
    const float high = t.spot.place.y;
    if (!t.scene.has_water || high >= 0.5f || g == Grain::Water || g == Grain::Land || g == Grain::Ice ||
        g == Grain::Leaf)
        return;
    const float dry = smooth(0.05f, 0.5f, high + 0.12f * noise3(t.spot.place * 1.5f, 4));
    t.spot.colour = t.spot.colour * mix(Vec3(0.42f, 0.48f, 0.45f), Vec3(1), dry);
}

// Petals and leaves that have come down; true when one lies here.
bool lay_litter(Touch& t) {
    constexpr float cell = 0.10f;
    Spot& spot = t.spot;
    if (t.scene.litter <= 0 || t.normal.y <= 0.75f || t.look.grain == Grain::Leaf || t.look.grain == Grain::Window)
        return false;
    const float px = spot.place.x, pz = spot.place.z, x = px / cell, z = pz / cell;
    const float thick = spot.water ? smooth(0.0f, 0.55f, fbm(px * 0.5f, pz * 0.16f, 3, 61))
                                   : 0.35f + 0.65f * smooth(-0.4f, 0.5f, noise(px * 0.4f, pz * 0.4f, 62));
    const uint32_t id = hash(uint32_t(int(std::floor(x))), uint32_t(int(std::floor(z))));
    const float turn = unit_float(hash(id, 1)) * 6.28f;
    // The middle lies between 0.35 and 0.65 of the cell and the piece reaches 0.32 at most, so it
    // never crosses into the next cell.
    const float dx = x - std::floor(x) - 0.35f - 0.3f * unit_float(hash(id, 2));
    const float dz = z - std::floor(z) - 0.35f - 0.3f * unit_float(hash(id, 3));
    const float along = dx * std::cos(turn) + dz * std::sin(turn),
                across = (dz * std::cos(turn) - dx * std::sin(turn)) * 1.7f;
    if (unit_float(id) >= t.scene.litter * thick || along * along + across * across >= 0.10f) return false;
    spot.colour = mix(t.scene.litter_a, t.scene.litter_b, unit_float(hash(id, 4)));
    // Undoes ripples and bumps under the piece, which lies flat and dull even on water.
    spot.normal = t.normal;
    spot.water = false;
    spot.mirror = 0;
    return true;
}

// wet and rain are separate: the ground may shine without falling drops, and rings appear only
// while it rains, strongest in the puddles.
void wet(Touch& t) {
    Spot& spot = t.spot;
    const float rain = t.scene.wet, x = spot.place.x, z = spot.place.z;
    if (rain <= 0 || t.normal.y <= 0.7f || spot.water) return;
    const float puddle = smooth(-0.1f, 0.35f, fbm(x * 0.35f, z * 0.35f, 3, 55));
    spot.mirror = std::max(spot.mirror, rain * (0.25f + 0.75f * puddle));
    spot.colour = spot.colour * (1 - 0.45f * rain);
    // Puddles are the calmer part: the ripple factor falls from 0.042 on damp ground to 0.007.
    spot.normal =
        unit(spot.normal + Vec3(noise(x * 5, z * 5, 8), 0, noise(x * 5, z * 5, 9)) * (0.035f * (1.2f - puddle)));
    if (t.scene.rain > 0)
        spot.normal = unit(spot.normal +
                           rain_rings(spot.place, t.scene.rain, t.pixel / std::max(0.03f, -t.way.y)) * (0.3f * puddle));
}

}  // namespace

// Gathers what one hit needs, sets the look's plain values and lets the layers change them in
// turn. A negative hit.thing means the still scenery, whose points and normals need no turning.
Spot Tracer::surface(const Ray& ray, const Hit& hit, bool rough) const {
    const Solid& solid = hit.thing < 0 ? still_ : *things_[hit.thing].solid;
    const Solid::Skin& skin = solid.skins[hit.tri];
    const Look& look = scene.looks[skin.material];
    Spot spot;
    spot.distance = hit.t;
    spot.place = ray.o + ray.d * hit.t;

    Vec3 n = unpack_normal(skin.n[0]) * (1 - hit.u - hit.v) + unpack_normal(skin.n[1]) * hit.u +
             unpack_normal(skin.n[2]) * hit.v;
    Vec3 own = spot.place;
    float tint = 0;
    if (hit.thing >= 0) {
        const Turned& t = things_[hit.thing];
        const Vec3 d = spot.place - t.at;
        // Measures the point along the thing's own axes, so that the grain moves with it; the
        // normal goes the other way, out into the scene.
        own = {dot(d, t.x), dot(d, t.y), dot(d, t.z)};
        n = t.x * n.x + t.y * n.y + t.z * n.z;
        tint = t.tint;
    }
    n = unit(n);
    if (look.grain != Grain::Leaf) {  // thin things have two sides; at a rim the normal is only bent
        // Above 0 the normal points away from the eye. Equal corner normals mean a flat face seen
        // from behind, which is flipped. On a rounded one a small excess is bent away instead: the
        // result meets the ray at -0.02 before unit(), just facing the eye.
        const float away = dot(n, ray.d);
        const bool flat = skin.n[0] == skin.n[1] && skin.n[1] == skin.n[2];
        if (away > 0 && (flat || (away > 0.35f && look.grain != Grain::Land)))
            n = -n;
        else if (away > 0)
            n = unit(n - ray.d * (away + 0.02f));
    }
    spot.normal = spot.face = n;
    spot.colour = look.colour;
    spot.glow = look.glow;
    spot.through = look.through;
    spot.mirror = look.mirror;

    // Turns the triangle's coordinates into those of the whole quad: 0.2 and 0.3 become 0.5 and
    // 0.3 in the first half, 0.2 and 0.5 in the second.
    const float u = skin.half == 1 ? hit.u + hit.v : hit.u, v = skin.half == 2 ? hit.u + hit.v : hit.v;
    const float side = std::fabs(n.x) > std::fabs(n.z) ? own.z : own.x, fallen = snow_on(scene, spot.place);
    // The second half is stored right after the first, so both give the number of the first.
    const uint32_t quad = hit.tri - (skin.half == 2);
    Touch touch{
        scene, look,      spot, ray.d, own, n, side, u, v, hit.t * camera.pixel, tint, fallen, fallen * look.snow,
        quad,  hit.thing, rough};
    // The order is that of the layers: snow covers moss and the wet foot, litter lies on the snow,
    // and a spot under litter is not made wet.
    draw_grain(touch);
    grow_moss(touch);
    wet_the_foot(touch);
    lay_snow(touch);
    if (!lay_litter(touch)) wet(touch);
    return spot;
}
