/*
 * Draws clothing and snow that lie loose in the world, and shows where the snowball in the hand
 * would go. The three functions after the namespace are the entry points; they take places in
 * world px and multiply them by scale. A lump's age is turned into one LumpPen, through which
 * heap, bumps, crumbs and melting are painted from back to front. Their shapes come from noise on
 * the lump's seed, so no shape is stored between frames. The throw preview shows either a marker
 * on a stack or a dotted flight, not both.
 */
#include "base/num.h"
#include "base/vectors.h"
#include "draw/discs.h"
#include "draw/glow.h"
#include "draw/lines.h"
#include "draw/outlines.h"
#include "draw/shaded.h"
#include "renderer/effects/things.h"
#include "renderer/toys/scarf.h"
#include "renderer/toys/toys.h"

#include <algorithm>
#include <array>
#include <cmath>

// What snowmen lose, what is left of them, and how a snowball in the hand would fly.

namespace {

constexpr Rgb white{1, 1, 1};

// Lost things.

// Points are parts of the scarf's width and height from its middle, turned with it.
void draw_lost_scarf(const PixelBuffer& target, Vec2 middle, float w, float h, float angle, float scale,
                     const ScarfColours& colours) {
    constexpr std::array<Vec2, 5> bends{{{-0.78f, 0.02f}, {-0.4f, -0.05f}, {0, 0.04f}, {0.4f, -0.04f}, {0.78f, 0.03f}}};
    const auto at = [&](Vec2 point) { return middle + turned({point.x * w, point.y * h}, angle); };
    const auto line = [&](Vec2 from, Vec2 to, float width, Rgb colour, float alpha) {
        // Widths are parts of the scarf's height, with a floor of 0.6 world px that keeps the
        // threads visible on a small scarf.
        draw_line(target, at(from), at(to), std::max(width * h, 0.6f * scale), colour, alpha);
    };
    // The fringe comes before the cloth, which then covers its inner ends. The threads spread
    // outwards: one that starts at 0.09 ends at 1.4 * 0.09 + 0.02 = 0.146.
    for (const float end : {-1.0f, 1.0f}) {
        for (const float y : {-0.09f, 0.0f, 0.09f}) {
            line({0.8f * end, y}, {0.98f * end, 1.4f * y + 0.02f}, 0.05f, y == 0 ? colours.stripe : colours.wool.light,
                 0.9f);
        }
    }
    for (size_t i = 1; i < bends.size(); ++i) {
        fill_shaded_capsule(target, at(bends[i - 1]), 0.15f * h, at(bends[i]), 0.15f * h, colours.wool, 1);
    }
    for (const float x : {-0.66f, -0.5f, 0.5f, 0.66f})
        line({x - 0.02f, -0.12f}, {x + 0.02f, 0.13f}, 0.07f, colours.stripe, 0.85f);
    for (int k = -3; k <= 3; ++k) {
        const float x = 0.12f * static_cast<float>(k);
        line({x, -0.08f}, {x + 0.03f, 0.08f}, 0.03f, colours.wool.shade, 0.45f);
    }
}

// Lumps.

// A number 0..1 that belongs to the lump for good.
float lump_noise(uint32_t seed, uint32_t i, uint32_t j) {
    // Callers give each trait its own j: 0 to 2 in the heap, 3 to 6 in the bumps, 7 and 8 in the
    // crumbs. Using one twice would tie two traits of the same part together.
    uint32_t v = (seed * 0x9E3779B9u + i * 0x360E51B7u + j * 0x1C8F3126u) ^ 0x85EBCA6Bu;
    v = (v ^ v >> 16) * 0x7FEB352Du;
    v = (v ^ v >> 15) * 0x846CA68Bu;
    // Dropping 8 of the 32 bits leaves 24, which a float holds exactly, so the result stays just
    // below 1.
    return static_cast<float>((v ^ v >> 16) >> 8) * 0x1p-24f;
}

// A heap of snow as it is drawn: px, from the middle of its foot.
struct LumpPen {
    const PixelBuffer& target;
    Vec2 foot;
    float w = 0;
    float h = 0;
    float alpha = 1;
    ShadeColors snow;

    // Multiplies in the lump's alpha, so that what is drawn through here fades as one while the
    // lump melts.
    void ellipse(Vec2 offset, float rx, float ry, float strength = 1, float angle = 0) const {
        fill_shaded_ellipse(target, foot + offset, rx, ry, angle, snow, strength * alpha);
    }
};

void draw_heap(const LumpPen& lump, uint32_t seed) {
    for (uint32_t i = 0; i < 3; ++i) {
        const float height = (0.62f + 0.3f * lump_noise(seed, i, 2)) * lump.h;
        // Centres lie near -0.41, 0 and 0.41 of the width and shift by at most 0.1. With half
        // widths of at least 0.42 the three mounds overlap for every seed.
        const float x = (static_cast<float>(i) - 1) * 0.4133f + (lump_noise(seed, i, 0) - 0.5f) * 0.2f;
        lump.ellipse({x * lump.w, -0.55f * height}, (0.42f + 0.14f * lump_noise(seed, i, 1)) * lump.w, 0.62f * height,
                     0.92f);
    }
    lump.ellipse({0, -0.42f * lump.h}, lump.w, 0.55f * lump.h);
}

void draw_bumps(const LumpPen& lump, uint32_t seed) {
    for (uint32_t i = 0; i < 7; ++i) {
        const auto noise = [&](uint32_t j) { return lump_noise(seed, i, j); };
        // Seven even slots with middles from -0.86 to 0.86. The shift is at most 0.09, so the
        // bumps keep their order and t stays within 0.95.
        const float t = 2 * (static_cast<float>(i) + 0.5f) / 7 - 1 + 0.18f * (noise(3) - 0.5f);
        const float size = lump.w * (0.17f + 0.09f * noise(4)) * (1 - 0.25f * std::fabs(t));
        // Follows the broad mound of draw_heap, centred 0.42 h above the foot with a half height
        // of 0.55 h; 0.506 is 0.92 of that. Change both places together, or the bumps float above
        // the heap or vanish in it.
        const float edge = -0.42f * lump.h - 0.506f * lump.h * std::sqrt(std::max(1 - t * t, 0.0f));
        // Positive y points down, so a bump sinks into the outline by a quarter to half of its
        // size.
        const Vec2 place{0.78f * lump.w * t, edge + (0.25f + 0.25f * noise(5)) * size};
        const Vec2 at = lump.foot + place;
        constexpr Rgb shadow{0.62f, 0.72f, 0.88f};
        // Shadow, bump and highlight go on in this order. Shadow and highlight have colours of
        // their own and bypass the pen, so they must multiply in its alpha themselves.
        fill_shaded_ellipse(lump.target, at + Vec2{0.06f, 0.16f} * size, 1.06f * size, 0.86f * size, 0,
                            {shadow, shadow}, 0.45f * lump.alpha);
        lump.ellipse(place, size, 0.8f * size, 1, (noise(6) - 0.5f) * 0.6f);
        fill_shaded_ellipse(lump.target, at - Vec2{0.2f, 0.36f} * size, 0.5f * size, 0.24f * size, 0,
                            {white, {0.94f, 0.97f, 1}}, 0.6f * lump.alpha);
    }
}

void draw_crumbs(const LumpPen& lump, uint32_t seed, float grown, float scale) {
    float side = -1;
    for (uint32_t i = 0; i < 5; ++i) {
        const float x = side * (1 + 0.45f * lump_noise(seed, i, 7)) * lump.w;
        // Crumbs follow grown only in part: they start at 60% of their full size, not at nothing.
        const float size = (2 + 3 * lump_noise(seed, i, 8)) * scale * (0.4f * grown + 0.6f);
        lump.ellipse({x, -0.7f * size}, size, 0.8f * size);
        side = -side;
    }
}

void draw_melting(const LumpPen& lump, float melted, float scale) {
    draw_glow(lump.target, lump.foot + Vec2{-0.25f * lump.w, -0.6f * lump.h}, 0.22f * lump.w, {0.86f, 0.94f, 1},
              0.35f * melted, 0.6f);
    fill_shaded_ellipse(lump.target, lump.foot - Vec2{0, 0.5f * scale}, 1.15f * lump.w, (1.6f + 1.2f * melted) * scale,
                        0, {{0.78f, 0.86f, 0.96f}, {0.62f, 0.72f, 0.88f}}, 0.3f * melted);
}

// The ball in the hand.

bool draw_stack_marker(const PixelBuffer& target, const World& world, const Snowball& ball, float scale) {
    // Returns true when a stack top near the ball was found and marked, which tells the caller to
    // leave out the flight.
    const auto id = find_stack_top_near(world.snowballs, ball.id, ball.x, ball.y, ball.radius);
    const Snowball* top = id ? find_snowball(world.snowballs, *id) : nullptr;
    if (!top) return false;
    // The centres are 0.85 of the two radii apart, so the marker overlaps the top ball a little:
    // two radii of 10 give 17 px, not 20.
    const Vec2 place = Vec2{top->x, top->y - (top->radius + ball.radius) * 0.85f} * scale;
    const float radius = ball.radius * scale;
    const float pulse = 0.75f + 0.25f * static_cast<float>(std::sin(7 * world.world_time));
    stroke_ellipse(target, place, radius, radius, 1.1f * scale, {0.55f, 0.78f, 1}, 0.85f * pulse);
    fill_soft_disc(target, place, radius, {0.85f, 0.93f, 1}, 0.16f * pulse);
    return true;
}

// A dot every 16 px, fainter and smaller on the way.
void draw_flight(const PixelBuffer& target, const World& world, const SnowballThrow& thrown, float scale) {
    constexpr float step = 0.025f;
    Vec2 at{thrown.x, thrown.y};
    Vec2 speed{thrown.vx, thrown.vy};
    float length = 0;
    float next_dot = 14;
    float dots = 0;
    for (int i = 0; i < 90; ++i) {
        // The speed changes first and then moves the ball. A step adds 920 * 0.025 = 23 to the
        // downward speed and keeps 98% of the sideways speed.
        speed = {0.98f * speed.x, speed.y + 920 * step};
        at = at + speed * step;
        // The upper edge is not tested, because a ball that leaves there falls back into view.
        if (at.x > world.world_width + 20 || at.y > world.world_height + 20 || at.x < -20) return;
        length += length_of(speed) * step;
        if (length < next_dot) continue;
        // At the fifteenth dot the fade is 0, so 14 dots are the limit whatever the strength.
        const float fade = clamp_to(1 - dots / 14, 0, 1) * thrown.strength;
        if (fade <= 0.03f) return;
        const float radius = std::max(3.3f - 1.4f * dots / 14, 1.5f) * scale;
        fill_soft_disc(target, at * scale, 1.1f * scale + radius, {0.2f, 0.3f, 0.48f}, 0.55f * fade);
        fill_soft_disc(target, at * scale, radius, {0.97f, 0.99f, 1}, 0.95f * fade);
        next_dot += 16;
        dots += 1;
    }
}

}  // namespace

void draw_loose_item(const PixelBuffer& target, const LooseItem& item, float scale) {
    // The negated comparison also drops a size that is not a number.
    if (!std::isfinite(item.x) || !std::isfinite(item.y) || !std::isfinite(item.angle) || !(item.size > 0.5f)) return;
    const Vec2 at = Vec2{item.x, item.y} * scale;
    const float size = item.size * scale;
    // At full squash a size of 50 is drawn 58 wide and 42 high; the effect runs out as squash_time
    // falls from 0.18 to 0.
    const float squash = 0.16f * clamp_to(item.squash_time / 0.18f, 0, 1);
    const float w = (1 + squash) * size;
    const float h = (1 - squash) * size;
    if (item.resting) {
        // Indexed by the number of the kind, so the table must follow the order of LooseItemKind
        // and grow with it.
        constexpr std::array<float, 3> reach{0.9f, 0.45f, 0.85f};
        constexpr Rgb shadow{0.4f, 0.5f, 0.68f};
        const Vec2 foot{at.x, (item.y + reach_below(item) + 0.5f) * scale};
        fill_shaded_ellipse(target, foot, reach[static_cast<size_t>(item.kind)] * size, std::max(0.16f * size, scale),
                            0, {shadow, shadow}, 0.3f);
    }
    switch (item.kind) {
        case LooseItemKind::Hat:
            return draw_snowman_hat(target, item.hat, item.hat_color, at.x, at.y, w, h, item.angle, scale, 1);
        case LooseItemKind::Nose:
            return draw_carrot(target, at, w, h, item.angle, scale, 1);
        case LooseItemKind::Scarf:
            return draw_lost_scarf(target, at, w, h, item.angle, scale, item.scarf_color == 1 ? blue_scarf : red_scarf);
    }
}

void draw_snow_lump(const PixelBuffer& target, const SnowLump& lump, float scale) {
    constexpr float rise_time = 0.55f;
    constexpr float melt_start = 75.55f;
    constexpr float melt_time = 45;
    const float melted = clamp_to((lump.age - melt_start) / melt_time, 0, 1);
    const float missing = 1 - clamp_to(lump.age / rise_time, 0, 1);
    // Rising slows towards its end: at half of rise_time, missing is 0.5 and grown is already
    // 0.75. Melting is even, from age 75.55 to 120.55.
    const float grown = lump.age < rise_time ? 1 - missing * missing : 1 - melted;
    if (!(grown > 0.01f) || !std::isfinite(lump.x) || !std::isfinite(lump.y)) return;

    // Its foot is in the snow.
    const Vec2 foot = Vec2{lump.x, lump.y + 1.5f} * scale;
    // Ends the buffer at the foot, so the undersides of the ellipses do not show below the ground
    // line. The pen keeps a reference to it, so it must live as long as the pen.
    const PixelBuffer above = target.top_rows(to_whole<int>(std::ceil(foot.y)));
    // Height follows grown in full, width only in its last quarter. At grown 0.5 the lump has half
    // its height but 87.5% of its width, so it sinks rather than shrinks.
    const LumpPen pen{above,
                      foot,
                      (0.75f + 0.25f * grown) * lump.width * scale,
                      grown * lump.height * scale,
                      1 - 0.25f * melted,
                      {{0.99f, 1, 1}, {0.7f - 0.08f * melted, 0.8f - 0.05f * melted, 0.92f}}};
    constexpr Rgb shadow{0.05f, 0.07f, 0.12f};
    // Goes to the whole target because it reaches below the foot, and comes first so that the snow
    // covers its upper part.
    fill_shaded_ellipse(target, pen.foot + Vec2{0, 1.5f * scale}, (0.8f + 0.2f * grown) * lump.width * scale * 1.05f,
                        3.6f * scale, 0, {shadow, shadow}, 0.34f);
    draw_heap(pen, lump.seed);
    draw_bumps(pen, lump.seed);
    draw_crumbs(pen, lump.seed, grown, scale);
    fill_shaded_ellipse(target, pen.foot + Vec2{-0.18f * pen.w, -0.78f * pen.h}, 0.45f * pen.w, 0.16f * pen.h, -0.12f,
                        {white, {0.96f, 0.98f, 1}}, 0.55f * pen.alpha);
    if (melted > 0.05f) draw_melting(pen, melted, scale);
}

void draw_throw_preview(const PixelBuffer& target, const World& world, float scale) {
    const Snowball* ball = world.held.snowball ? find_snowball(world.snowballs, *world.held.snowball) : nullptr;
    // The marker is tried first; the throw is worked out only if no stack was found.
    if (!ball || draw_stack_marker(target, world, *ball, scale)) return;
    const std::optional<SnowballThrow> thrown = held_snowball_throw(world);
    if (!thrown) return;
    if (world.held.pull_origin) {
        const Vec2 origin = *world.held.pull_origin * scale;
        draw_line(target, origin, Vec2{thrown->x, thrown->y} * scale, 0.9f * scale, {0.62f, 0.76f, 0.95f},
                  0.38f * thrown->strength);
        stroke_ellipse(target, origin, 4 * scale, 4 * scale, 0.9f * scale, {0.62f, 0.78f, 1}, 0.55f * thrown->strength);
    }
    draw_flight(target, world, *thrown, scale);
}
