/*
 * Paints an igloo at any stage of its building, up to the finished one with light in its doorway.
 * draw_thing cuts the pixel buffer off at the ground, gathers what the helpers share in a Building
 * and then paints the foot's shade, the dome, the glints, the entrance and the lamp over one
 * another. Dome and entrance are computed for each pixel: a callback turns it into a place in
 * design units, measures signed distances, negative inside, and answers with a colour and a
 * soft-edged opacity. The number of steps decides which blocks, glints and later layers appear.
 */
#include "base/num.h"
#include "draw/blend.h"
#include "renderer/props/painters.h"

#include <algorithm>
#include <array>
#include <cmath>

// A dome that grows block by block, worked out pixel by pixel from the distances to its edges. When it is complete,
// a lamp burns in it. Here y runs up from the ground.

namespace {

constexpr Rgb white{1, 1, 1};
constexpr float dome_w = 35;
constexpr float dome_h = 30;

struct Block {
    float x0;
    float x1;
    float y0;
    float y1;
    float shade;
    // Blocks that share a step appear together: the first step lays four, the eighth only the top
    // one.
    uint8_t step;  // in which it is laid
};

// clang-format off
constexpr std::array<Block, 21> blocks{{
    {-38, -24.5f, -1, 6.4f, 0.02f, 1},      {-24.5f, -12.5f, -1, 6.4f, -0.01f, 1}, {-12.5f, 0, -1, 6.4f, 0.015f, 1},
    {0, 12.5f, -1, 6.4f, -0.02f, 1},        {12.5f, 24.5f, -1, 6.4f, 0.01f, 2},    {24.5f, 38, -1, 6.4f, -0.015f, 2},
    {-37, -19, 6.4f, 12.6f, -0.01f, 2},     {-19, -6.2f, 6.4f, 12.6f, 0.02f, 3},   {-6.2f, 6.2f, 6.4f, 12.6f, -0.015f, 2},
    {6.2f, 19, 6.4f, 12.6f, 0.015f, 4},     {19, 37, 6.4f, 12.6f, 0, 2},
    {-34, -12.8f, 12.6f, 18.6f, 0.015f, 4}, {-12.8f, 0, 12.6f, 18.6f, -0.01f, 4},
    {0, 12.8f, 12.6f, 18.6f, 0.02f, 5},     {12.8f, 34, 12.6f, 18.6f, -0.02f, 4},
    {-30, -7.2f, 18.6f, 24.4f, -0.01f, 5},  {-7.2f, 7.2f, 18.6f, 24.4f, 0.015f, 6}, {7.2f, 30, 18.6f, 24.4f, -0.015f, 5},
    {-23, -5.6f, 24.4f, 31.2f, 0.01f, 6},   {-5.6f, 5.6f, 24.4f, 31.2f, 0.025f, 8}, {5.6f, 23, 24.4f, 31.2f, -0.01f, 7},
}};
// clang-format on

constexpr std::array<float, 9> heights{0, 8.7f, 14.9f, 14.9f, 20.9f, 26.7f, 32.7f, 32.7f, 32.7f};

// One igloo in one frame.
struct Building {
    const PixelBuffer& target;  // down to the ground
    Vec2 foot;                  // px
    float scale;
    float alpha;
    // Held by reference like the target, so both must outlive the Building.
    const stage::Igloo& igloo;
    // The size of a screen pixel in design units, 0.5 at scale 2. Soft edges are measured in it,
    // so they stay about a pixel wide at each scale. It and the pulse are initialised from members
    // above them, so the order of declaration matters.
    float pixel = 1 / scale;
    // Swings between 0.76 and 1, so the light only ever dims from its full strength.
    float pulse = igloo.complete ? 0.88f + 0.12f * std::sin(5 * igloo.since_step) : 1.0f;

    // Flips y as well: at scale 2, a pixel 20 rows above the foot is 10 up.
    Vec2 place_of(Vec2 point) const { return Vec2{point.x - foot.x, foot.y - point.y} * pixel; }
    PixelBox box(float half_w, float height) const {
        return pixel_box(target, foot.x - half_w * scale, foot.y - height * scale, foot.x + half_w * scale, foot.y);
    }

    // How much of a pixel lies inside of an edge, by its distance from it.
    float covered(float distance) const { return clamp_to((0.55f * pixel - distance) / (1.1f * pixel), 0, 1); }
};

// Red and green can only gain light, so they are capped above. Callers pass a blue of zero or
// less, so that one is held at zero from below.
Rgb lit(Rgb colour, Rgb light) {
    return {std::min(colour.r + light.r, 1.0f), std::min(colour.g + light.g, 1.0f), std::max(colour.b + light.b, 0.0f)};
}

// Relative to an ellipse about the foot, as a distance in px of the design.
float beyond(Vec2 place, float rx, float ry, float unit) {
    // Zero on the ellipse. The result is exact only where the ellipse's radius equals the unit;
    // with 4.9 by 8.9 and unit 6.9, a place 10% beyond the top gives 0.69 and not 0.89. That is
    // close enough for soft edges.
    return (std::hypot(place.x / rx, place.y / ry) - 1) * unit;
}

// Negative inside.
float distance_to(const Block& block, Vec2 place) {
    // Left free on each side, so neighbouring blocks stand 0.72 apart. draw_dome fills that joint
    // with mortar, and its edge must stay above this value for that.
    constexpr float gap = 0.36f;
    constexpr float corner = 1.15f;
    const float x = std::fabs(place.x - (block.x0 + block.x1) / 2) - ((block.x1 - block.x0) / 2 - gap - corner);
    const float y = std::fabs(place.y - (block.y0 + block.y1) / 2) - ((block.y1 - block.y0) / 2 - gap - corner);
    // A rounded rectangle: the first term counts outside of the inner box, the second inside of
    // it, and taking off the corner radius rounds it. In the middle of the block from 0 to 12.5
    // and -1 to 6.4, x is -4.74 and y is -2.19, which gives -3.34.
    return std::hypot(std::max(x, 0.0f), std::max(y, 0.0f)) + std::min(std::max(x, y), 0.0f) - corner;
}

// A new block grows to its size about the middle of what shows of it.
float size_of_new_blocks(const stage::Igloo& igloo) {
    constexpr float grown = 0.22f;
    // Zero, NaN and times past the growth all mean full size.
    if (igloo.complete || !(igloo.since_step > 0) || igloo.since_step >= grown) return 1;
    const float way = igloo.since_step / grown;
    // Starts at 0.72 and rises quickly at first: halfway through it is already 0.92. It eases into
    // 1 without going beyond it.
    return 0.72f + 0.28f * (way + 0.22f * std::sin(pi * way));
}

// Where a pixel lies in the wall.
struct Spot {
    // Stays this large when no laid block is near, and draw_dome then leaves the pixel empty.
    float distance = 1e6f;  // to the nearest block, cut to the dome
    float to_block = 0;     // before the cut
    float shade = 0;
    float u = 0;  // across the block and up it, 0..1
    float v = 0;
};

Spot nearest_block(Vec2 place, float from_dome, int steps, float new_size) {
    constexpr float reach = 2;
    Spot spot;
    for (const Block& block : blocks) {
        // A cheap test that spares most blocks the distance below. Its reach must stay wider than
        // the edge that draw_dome still paints.
        const bool near = place.x >= block.x0 - reach && place.x <= block.x1 + reach && place.y >= block.y0 - reach &&
                          place.y <= block.y1 + reach;
        if (block.step > steps || !near) continue;
        // The outer blocks stretch past the dome and below the ground. Size, middle and shading go
        // by the part that shows: the first block counts from -35 to -24.5 and from 0 up.
        const float left = std::max(block.x0, -dome_w);
        const float right = std::min(block.x1, dome_w);
        const float bottom = std::max(block.y0, 0.0f);
        const float top = std::min(block.y1, dome_h);
        Vec2 point = place;
        if (block.step == steps && new_size != 1) {
            const Vec2 middle{(left + right) / 2, (bottom + top) / 2};
            // To shrink the block, the place is moved away from the middle instead. At size 0.72,
            // a pixel 7.2 from the middle looks up the block at 10, so the block's border shows up
            // nearer in.
            point = middle + (place - middle) * (1 / new_size);
        }
        const float to_block = distance_to(block, point);
        // The larger of two distances is that of the overlap, so the block ends where the dome
        // does.
        const float distance = std::max(to_block, from_dome);
        if (distance >= spot.distance) continue;
        // The lower bounds of 1 keep the division sound for very narrow pieces.
        spot = {distance, to_block, block.shade, clamp_to((point.x - left) / std::max(right - left, 1.0f), 0, 1),
                clamp_to((point.y - bottom) / std::max(top - bottom, 1.0f), 0, 1)};
    }
    return spot;
}

void draw_dome(const Building& now) {
    // The table of heights has nine entries, so 8 is the last index.
    const int steps = std::min<int>(now.igloo.steps, 8);
    const float new_size = size_of_new_blocks(now.igloo);
    // Wider than the gap of 0.36 in distance_to, so pixels in the middle of a joint are still
    // painted.
    const float edge = 0.44f + 0.55f * now.pixel;
    // Only rows that can hold something are visited. Through step 5, the box ends 2.3 above the
    // highest block laid.
    paint(now.target, now.box(37, heights[static_cast<size_t>(steps)]), [&](Vec2 point) -> Ink {
        const Vec2 place = now.place_of(point);
        const float nx = place.x / dome_w;
        const float ny = place.y / dome_h;
        const float from_middle = nx * nx + ny * ny;
        // Rejects places more than about 4% outside of the dome before the roots are taken.
        if (place.y < 0 || from_middle > 1.08f) return {};
        const float steepness = std::hypot(nx / dome_w, ny / dome_h);
        // How far the ellipse's value is from 1, divided by how fast it changes there, gives
        // nearly the distance in px. It is good near the rim, where it matters: 0.9 above the top
        // it gives 0.87. The lower bound avoids a division by zero at the middle of the foot.
        const float from_dome = (std::sqrt(from_middle) - 1) / std::max(steepness, 0.0001f);
        if (from_dome > edge) return {};
        const Spot spot = nearest_block(place, from_dome, steps, new_size);
        if (spot.distance >= edge) return {};

        // Light from the upper left; white in it and blue in the shade.
        const float round = std::sqrt(std::max(1 - from_middle, 0.0f));
        // The root above treats the dome as a half ball and is largest where its surface faces the
        // viewer. Left has a negative nx, so both left and top gain light.
        const float light = std::pow(clamp_to(0.65f * round - 0.46f * nx + 0.6f * ny, 0, 1), 0.85f);
        // Within 0.03 either way; it makes each block lightest at its own upper left.
        const float grain = (0.65f * spot.v + 0.35f * (1 - spot.u) - 0.5f) * 0.06f;
        Rgb colour{clamp_to(0.67f + 0.32f * light + spot.shade + grain, 0, 1),
                   clamp_to(0.8f + 0.2f * light + 0.7f * spot.shade + grain, 0, 1),
                   clamp_to(0.94f + 0.06f * light + 0.4f * spot.shade + 0.7f * grain, 0, 1)};
        // A bright upper rim on each block. It asks for the distance before the cut, so the dome's
        // outline alone does not cause one.
        if (spot.to_block > -0.95f && spot.to_block < 0 && spot.v > 0.65f) {
            colour = {std::min(colour.r + 0.05f, 1.0f), std::min(colour.g + 0.04f, 1.0f),
                      std::min(colour.b + 0.03f, 1.0f)};
        }
        if (now.igloo.complete) {
            // Spreads from a point 4 above the ground. Sideways distance counts for less, so the
            // warmth reaches about 25 to each side but only 18 upwards.
            const float far = std::sqrt(0.5f * place.x * place.x + (place.y - 4) * (place.y - 4)) / 18;
            const float glow = clamp_to(1 - far, 0, 1) * 0.24f * now.pulse;
            colour = lit(colour, {0.35f * glow, 0.14f * glow, -0.18f * glow});
        }
        const float seam = 0.55f * now.pixel;
        if (spot.distance > -seam) {
            const Rgb mortar{0.46f + 0.12f * light, 0.6f + 0.12f * light, 0.78f + 0.1f * light};
            // Mortar begins just inside of the block and is complete 0.22 outside of it, which is
            // before the middle of a joint.
            colour = mix(colour, mortar, clamp_to((seam + spot.distance) / (0.22f + seam), 0, 1));
        }
        return {colour, clamp_to((edge - spot.distance) / (1.1f * now.pixel), 0, 1) * now.alpha * 0.99f};
    });
}

// These places are added to the foot directly, so here, unlike in the dome, up is negative. Each
// glint sits on a block and waits for the step that lays it.
void draw_glints(const Building& now) {
    struct Glint {
        Vec2 place;
        float radius;
        int step;
    };
    constexpr std::array<Glint, 9> glints{{{{-28, -4}, 0.65f, 1},
                                           {{-16, -3.2f}, 0.55f, 1},
                                           {{16, -4.2f}, 0.55f, 2},
                                           {{-24, -9.8f}, 0.65f, 2},
                                           {{-11, -10.2f}, 0.7f, 3},
                                           {{-18, -15.8f}, 0.75f, 4},
                                           {{-6, -16}, 0.6f, 4},
                                           {{-14, -21.8f}, 0.75f, 5},
                                           {{-1.5f, -27.2f}, 0.8f, 8}}};
    for (const Glint& glint : glints) {
        if (now.igloo.steps < glint.step) continue;
        // Never smaller than 0.55 screen pixels, or the glints would vanish at small scales.
        fill_disc(now.target, now.foot + glint.place * now.scale, std::max(glint.radius * now.scale, 0.55f), white,
                  0.78f * now.alpha);
    }
    const auto sparkle = [&](Vec2 place, float radius, float opacity, float turn) {
        draw_sparkle(now.target, now.foot + place * now.scale, radius * now.scale, opacity * now.alpha, turn);
    };
    const float time = now.igloo.since_step;
    // The angle is fixed while building goes on; the sparkle turns once the igloo is complete.
    if (now.igloo.steps >= 6) sparkle({-15.5f, -22}, 2.3f, 0.68f, now.igloo.complete ? 0.9f * time : 0.25f);
    if (now.igloo.steps >= 8) sparkle({-2, -27.2f}, 2.5f, 0.75f, now.igloo.complete ? 1.1f * time : 0.45f);
}

// Dark, until the lamp burns.
Rgb inside_colour(const Building& now, Vec2 place) {
    // The same radii as from_inside in draw_entrance; change them together.
    constexpr float rx = 4.9f;
    constexpr float ry = 8.9f;
    if (now.igloo.complete) {
        // Brightest 3 above the ground, close to where draw_lamp puts the flame.
        const float glow = clamp_to(1 - std::hypot(place.x / rx, (place.y - 3) / ry), 0, 1);
        return {(0.86f + 0.14f * glow) * std::min(now.pulse, 1.0f), 0.48f + 0.42f * glow, 0.14f + 0.4f * glow * glow};
    }
    const float out = std::min(std::hypot(place.x / rx, place.y / ry), 1.0f);
    const float deep = 1 - out * out;
    const float low = 1 - place.y / ry;
    return {0.05f + 0.07f * deep + 0.04f * low, 0.09f + 0.09f * deep + 0.05f * low, 0.18f + 0.14f * deep + 0.06f * low};
}

// Five blocks about the entrance.
Rgb arch_colour(const Building& now, Vec2 place, float from_inside, float from_outside) {
    const float angle = std::atan2(place.y, place.x);
    const float radius = std::hypot(place.x, place.y);
    float seam = 10;
    // Four joints, mirrored about the vertical, part the arch into five. The angle from the joint
    // times the radius is the length along the arc, so a joint is equally wide at the inner and
    // the outer rim.
    for (const float joint : {0.56f, 1.2f, pi - 1.2f, pi - 0.56f}) {
        seam = std::min(seam, std::fabs(angle - joint) * radius);
    }
    const float light = std::pow(clamp_to(0.55f - 0.45f * place.x / 8.4f + 0.55f * place.y / 12.6f, 0, 1), 0.85f);
    Rgb colour{0.72f + 0.27f * light, 0.84f + 0.16f * light, 0.95f + 0.05f * light};
    if (now.igloo.complete) {
        const float glow = (1 - clamp_to(from_inside / 2.2f, 0, 1)) * 0.25f * now.pulse;
        colour = lit(colour, {0.35f * glow, 0.12f * glow, -0.22f * glow});
    }
    constexpr Rgb mortar{0.48f, 0.62f, 0.8f};
    if (seam < 0.42f) return mix(colour, mortar, 0.85f * clamp_to(1 - seam / 0.42f, 0, 1));
    if (from_outside > -0.35f || from_inside < 0.35f) return mix(colour, mortar, 0.45f);
    // Picks the band nearer to the opening: straight up, the arch runs from 8.9 to 12.6 and this
    // holds below about 10.4.
    const bool middle = (from_inside + from_outside) / 2 < -0.3f;
    return middle ? lit(colour, {0.04f, 0.03f, 0}) : colour;
}

void draw_entrance(const Building& now) {
    // Roomy enough for the arch and for its shadow, which reaches 9.8 to the right.
    const PixelBox box = now.box(10.6f, 14.8f);
    const float edge = 0.55f * now.pixel;
    const auto from_inside = [](Vec2 place) { return beyond(place, 4.9f, 8.9f, 6.9f); };
    const auto from_outside = [](Vec2 place) { return beyond(place, 8.4f, 12.6f, 10.5f); };
    // The opening goes first; the second pass leaves its inside alone and lays arch and shadow
    // around it.
    paint(now.target, box, [&](Vec2 point) -> Ink {
        const Vec2 place = now.place_of(point);
        if (place.y < 0 || from_inside(place) > edge) return {};
        return {inside_colour(now, place), now.covered(from_inside(place)) * now.alpha * 0.98f};
    });
    paint(now.target, box, [&](Vec2 point) -> Ink {
        const Vec2 place = now.place_of(point);
        const float inner = from_inside(place);
        const float outer = from_outside(place);
        if (place.y < 0 || inner < -edge) return {};
        if (outer <= edge) {
            // Negating the inner distance makes the opening the outside, so the smaller cover
            // leaves only the ring between both ellipses.
            const float cover = std::min(now.covered(-inner), now.covered(outer));
            return {arch_colour(now, place, inner, outer), cover * now.alpha * 0.99f};
        }
        // Moved 1 to the right and slightly larger than the arch, so it shows mainly on the right,
        // away from the light.
        const float shadow = beyond(place - Vec2{1, 0}, 8.8f, 12.8f, 8.4f);
        const float up = clamp_to(place.y / 12.6f, 0, 1);
        const float cover = std::min(now.covered(shadow), now.covered(-outer));
        return {{0.56f + 0.18f * up, 0.7f + 0.16f * up, 0.86f + 0.1f * up}, cover * now.alpha * 0.96f};
    });
}

// The pulse changes the opacity of flame and glow, but the radius of the glow alone.
void draw_lamp(const Building& now) {
    fill_disc(now.target, now.foot - Vec2{0, 3.1f} * now.scale, 2 * now.scale, {1, 0.96f, 0.74f},
              0.92f * now.alpha * now.pulse);
    draw_glow(now.target, now.foot - Vec2{0, 2.2f} * now.scale, 18.5f * now.scale * now.pulse, {1, 0.74f, 0.28f},
              0.25f * now.alpha * now.pulse, 0.34f);
}

}  // namespace

// Nothing of it is below the ground.
void draw_thing(const PixelBuffer& target, const Prop& prop, const stage::Igloo& igloo, float scale) {
    // The row of the ground, at most the whole buffer. An igloo whose ground is above the top edge
    // has nothing to show.
    const int rows = std::min(to_whole<int>(std::round(prop.y * scale)), target.height);
    if (igloo.steps == 0 || rows <= 0 || !target.drawable()) return;
    const PixelBuffer above_ground = target.top_rows(rows);
    // Keeps a reference to above_ground, which therefore has to be a named local and not a
    // temporary in this call.
    const Building now{above_ground, Vec2{prop.x, prop.y} * scale, scale, prop.alpha, igloo};
    const PartFrame ground = prop_frame(above_ground, prop, scale);
    const float half_w = igloo.steps == 1 ? 34.5f : 37.5f;
    constexpr Rgb core{0.09f, 0.15f, 0.26f};
    ground.ellipse({0, -0.7f}, half_w, 2.1f, {{0.14f, 0.22f, 0.36f}, {0.1f, 0.17f, 0.29f}}, 0.34f * prop.alpha);
    ground.ellipse({0, -0.3f}, half_w - 1.5f, 0.95f, {core, core}, 0.32f * prop.alpha);
    draw_dome(now);
    draw_glints(now);
    // The rows behind the arch, up to 12.6, are complete from step 4 on, so the entrance is always
    // painted over a closed wall.
    if (igloo.steps < 5) return;
    draw_entrance(now);
    if (igloo.complete) draw_lamp(now);
}
