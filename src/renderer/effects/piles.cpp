/*
 * Paints snow in three manners, each a painter that draw_pile_picture calls for the columns it
 * wants renewed. The public functions first ask paintable whether there is enough snow, then have
 * the picture brought up to date and laid over the target, and the window and ground manners add
 * glints last. Glints change with time, so they go straight onto the target and never into the
 * kept picture. Painters read the pile and the scale from the picture, not from the caller, and
 * work out each column of pixels from the snow at its middle. World px times the scale give px of
 * the frame.
 */
#include "base/num.h"
#include "draw/blend.h"
#include "draw/discs.h"
#include "draw/tables.h"
#include "renderer/effects/pile_picture.h"
#include "renderer/effects/snow_sample.h"
#include "renderer/effects/weather.h"

#include <algorithm>
#include <cmath>

// Snow on window tops, on the ground and on the taskbar, painted column by column.

namespace {

constexpr Rgb edge_tint{0.72f, 0.82f, 0.96f};
const ByteColor shadow_colour(Rgb{0.141f, 0.2f, 0.341f});
const ByteColor line_colour(Rgb{0.72f, 0.8f, 0.94f});
const ByteColor white(Rgb{1, 1, 1});
constexpr Rgb glint_halo{0.52f, 0.78f, 0.98f};
constexpr float snow_alpha = 0.97f;

// How snow is lit from its top to its base.
struct SnowLook {
    Rgb base;
    Rgb highlight;     // added at the very top
    Rgb depth;         // taken away further down
    Rgb band;          // and once more along the lower edge
    float shade_from;  // share of the depth where the shade begins
    float edge_mix;    // of the tint in a thin upper edge
    float tint;        // of a slope, and its limit
    float tint_limit;
};

constexpr SnowLook window_look{.base = {0.965f, 0.982f, 0.998f},
                               .highlight = {0.035f, 0.018f, 0.002f},
                               .depth = {0.195f, 0.142f, 0.062f},
                               .band = {0.115f, 0.088f, 0.04f},
                               .shade_from = 0.3f,
                               .edge_mix = 0.34f,
                               .tint = 0.06f,
                               .tint_limit = 0.04f};
constexpr SnowLook ground_look{.base = {0.955f, 0.976f, 0.997f},
                               .highlight = {0.045f, 0.024f, 0.003f},
                               .depth = {0.255f, 0.195f, 0.098f},
                               .band = {0.055f, 0.045f, 0.026f},
                               .shade_from = 0.28f,
                               .edge_mix = 0.3f,
                               .tint = 0.065f,
                               .tint_limit = 0.045f};

// The snow over one column of pixels; rows are px.
struct SnowColumn {
    int x = 0;
    float top = 0;
    float bottom = 0;
    // Differs from `bottom` on the ground, where shading follows the true surface but paint ends
    // on a whole row.
    float end = 0;  // where the paint stops: `bottom`, or the surface's whole row
    float alpha = snow_alpha;
    float slope = 0;        // rising to the right
    float shade_shift = 0;  // makes the shade's edge uneven
    float highlight_depth = 1;
    float band_depth = 1;
    float band_strength = 1;
};

// Rows outside the picture are dropped, but `x` isn't checked and has to lie in it. Alpha becomes
// a level from 1 to 256, so 0.5 gives 128; the negated test also drops a NaN.
void put(PilePicture& picture, int x, int y, ByteColor colour, float alpha) {
    if (!(alpha > 0.003f) || y < picture.box.y0 || y >= picture.box.y1) return;
    blend_level(picture.row(y)[x], colour, std::clamp(static_cast<int>(256 * alpha + 0.5f), 1, 256));
}

Rgb plus(Rgb a, Rgb b, float k) {
    return {std::min(a.r + b.r * k, 1.0f), std::min(a.g + b.g * k, 1.0f), std::min(a.b + b.b * k, 1.0f)};
}

// No floor is needed at 0: even the darkest snow of both looks, with depth, band and tint all
// taken away, keeps every channel above 0.5.
Rgb minus(Rgb a, Rgb b, float k) {
    return {a.r - b.r * k, a.g - b.g * k, a.b - b.b * k};
}

void paint_snow(PilePicture& picture, const SnowColumn& column, const SnowLook& look) {
    // Snow that rises to the right gets darker and snow that falls to the right lighter, as if lit
    // from the right. With the window's look the limit is reached at a slope of about 0.67.
    const float tint = std::clamp(-look.tint * column.slope, -look.tint_limit, look.tint_limit);
    const Rgb base{look.base.r + tint, look.base.g + 0.6f * tint, look.base.b};
    const float shade_from = look.shade_from + column.shade_shift;
    // At least one px, since the depth is divided by it below.
    const float body = std::max(column.bottom - column.top, 1.0f);
    const int first_row = to_whole<int>(std::floor(column.top));
    const int end = std::min(to_whole<int>(std::ceil(column.end)), picture.box.y1);
    for (int y = std::max(first_row, picture.box.y0); y < end; ++y) {
        const auto row = static_cast<float>(y);
        const float depth = std::max(row + 0.5f - column.top, 0.0f);
        Rgb colour;
        // The first row is always lit, even where the highlight is thinner than a row, so that the
        // surface keeps its bright line.
        if (y == first_row || depth < column.highlight_depth) {
            colour = plus(base, look.highlight, std::max(1 - depth / column.highlight_depth, 0.0f));
        } else {
            // With a shade from 0.3, a row at 0.65 of the depth is halfway through the shade and
            // loses half of `look.depth`.
            const float shade = smoothstep((std::min(depth / body, 1.0f) - shade_from) / (1 - shade_from));
            colour = minus(base, look.depth, shade);
            const float above_edge = column.bottom - row - 0.5f;
            if (above_edge < column.band_depth) {
                colour = minus(colour, look.band, (1 - above_edge / column.band_depth) * column.band_strength);
            }
        }
        // The share of the row that lies between top and end: a top at 10.3 covers 0.7 of row 10.
        // This smooths the surface without any second pass.
        const float coverage = std::min(std::min(row + 1, column.end) - std::max(row, column.top), 1.0f);
        if (!(coverage > 0.002f)) continue;
        // The less of its row the top covers, the more blue it gets. At 0.7 covered the window's
        // look mixes in about 0.07 of the tint, and from 0.88 on none.
        if (y == first_row && coverage < 0.88f) {
            colour = mix(colour, edge_tint, look.edge_mix * (1 - coverage / 0.88f));
        }
        const float alpha = coverage * column.alpha;
        if (alpha > 0.003f) blend(picture.row(y)[column.x], colour, alpha);
    }
}

// False for a pile without columns, which the code behind paintable relies on: it takes the
// deepest column and the last index without asking again.
bool holds_snow(const Pile& pile, float least) {
    return std::any_of(pile.heights.begin(), pile.heights.end(), [least](float height) { return height >= least; });
}

// How far the snow hangs over the window's edge: more where it is deep, and never quite even.
float lip_depth(float phase, float height, float x) {
    const float wave = 0.65f * table_sin(0.058f * x + phase) + 0.35f * table_sin(0.135f * x - 0.7f * phase + pi / 2);
    // The wave stays within -1 and 1, so the last factor runs from 0.44 to 1. Bare columns get no
    // lip, and the deepest possible one is 2.55 world px, at a height of 7.5 or more.
    return smoothstep(height / 0.9f) * (0.7f + 1.85f * std::min(height / 7.5f, 1.0f)) * (0.72f + 0.28f * wave);
}

// An end of a window's snow: it reaches out past the corner and curves down.
struct SnowEnd {
    float height = 0;
    float reach = 0;
    float lip = 0;
    float slope = 0;
    float descent = 0;  // towards the end
};

SnowEnd snow_end(const Pile& pile, bool right, float phase) {
    const size_t last = pile.heights.size() - 1;
    const size_t outer = right ? last : 0;
    // The neighbour further in, from which the slope is taken; with a single column it is the
    // outer column itself.
    const size_t inner = right ? (last > 0 ? last - 1 : 0) : std::min<size_t>(1, last);
    SnowEnd end;
    // A blocked corner keeps height 0 and therefore reach 0, so nothing is painted beyond it.
    if (!pile.blocked[outer]) end.height = std::max(pile.heights[outer], 0.0f);
    // Keeps the ends of a narrow window small: at a width of 10 they reach out 3.5 at most.
    const float most = std::min(0.35f * pile.width, 7.5f);
    if (end.height >= 1) {
        // Snow 5 deep reaches out 4.7. Below a height of 1 the reach shrinks smoothly and is gone
        // at 0.25.
        end.reach = std::min(most, std::clamp(0.42f * end.height + 2.6f, 2.8f, 7.2f));
    } else if (end.height >= 0.25f) {
        end.reach = std::min(most, 2.8f * smoothstep((end.height - 0.25f) / 0.75f));
    }
    end.lip = lip_depth(phase, end.height, right ? pile.x0 + pile.width : pile.x0);
    if (!pile.blocked[inner]) end.slope = right ? column_slope(pile, inner, outer) : column_slope(pile, outer, inner);
    // Slopes count as rising to the right, so the sign is turned for the right end: positive here
    // means falling towards the corner on both sides.
    end.descent = std::max(right ? -end.slope : end.slope, 0.0f);
    // The height was that of the column's middle; this carries it on to the corner, half a column
    // further. At most half of it is taken away, so a steep end doesn't vanish.
    end.height -= std::min(end.descent * Pile::column_width / 2, 0.5f * end.height);
    return end;
}

// Snow over one column of a window's top, world px.
struct LipColumn {
    float top = 0;
    float lip = 0;
    float slope = 0;
    float height = 0;
    float cap = 0;  // 0 over the window .. 1 at the tip of an end
};

LipColumn end_column(const Pile& pile, const SnowEnd& end, float outside, float side) {
    // Callers come here only when `outside` is less than the reach, so the reach is above 0 and
    // can be divided by.
    const float t = clamp_to(outside / end.reach, 0, 1);
    // Round where the snow ends level; where it slopes down to its end, it goes on so.
    const float steepness = std::min(end.descent * end.reach / std::max(end.height, 0.25f), 1.5f);
    // Runs from 1 at the corner to 0 at the tip. A level end is a quarter of an ellipse: at t =
    // 0.6 the curve is still 0.8. A falling end drops sooner.
    const float curve = std::sqrt(1 - t * t) * std::pow(1 - t, steepness);
    // At the tip the upper side has come down to 0.42 of the lip and the lip has shrunk to the
    // same 0.42, so both sides meet in a point.
    return {(1 - curve) * (pile.top_y + 0.42f * end.lip) + curve * (pile.top_y - end.height),
            (1 - 0.58f * t * t) * end.lip, (1 - t) * end.slope - side * 0.16f * t, curve * end.height, t};
}

void paint_lip_shadow(PilePicture& picture, int x, float edge, float length, float strength, float scale) {
    const float reach = 2.4f * length * scale;
    const float end = edge + reach;
    for (int y = to_whole<int>(std::floor(edge)); static_cast<float>(y) < end; ++y) {
        const auto row = static_cast<float>(y);
        // Goes from 1 at the snow's edge to 0 at the end of the shadow. Squares and cubes of it
        // make the shadow fade fast: 0.4 at the edge but 0.075 halfway, at full strength.
        const float m = 1 - clamp_to((row + 0.5f - edge) / std::max(reach, 0.5f), 0, 1);
        const float coverage = clamp_to(std::min(row + 1, end) - std::max(edge, row), 0, 1);
        const float alpha = 0.4f * strength * 0.5f * (m * m + m * m * m) * coverage;
        if (alpha > 0.004f) put(picture, x, y, shadow_colour, alpha);
    }
}

void paint_lip_column(PilePicture& picture, int x, const LipColumn& snow, float base_y, float uneven, float scale) {
    SnowColumn column;
    column.x = x;
    column.top = snow.top * scale;
    column.bottom = (base_y + snow.lip) * scale;
    column.end = column.bottom;
    const float body = column.bottom - column.top;
    // Too thin to show, or not a number.
    if (!(body >= 0.14f * scale)) return;

    // A thin first layer is translucent.
    float strength = 1;
    // Snow 0.2 deep has strength 0.5 and so about 0.61 alpha, less still where the body is under
    // 0.45 world px. The first flakes thus fade in instead of popping up.
    if (snow.height < 0.4f) {
        strength = clamp_to(snow.height / 0.4f, 0, 1);
        column.alpha = snow_alpha * (0.25f + 0.75f * strength) * clamp_to(body / (0.45f * scale), 0, 1);
    }
    float shadow_length = strength;
    // An end replaces both values, so its shadow depends on the distance from the corner alone; at
    // the tip it has 0.45 of the strength and 0.65 of the length.
    if (snow.cap > 0) {
        strength = 1 - 0.55f * snow.cap;
        shadow_length = 1 - 0.35f * snow.cap;
    }
    // The shadow has to come first: snow and shadow share the row of the lower edge, and the snow
    // must be blended over it.
    paint_lip_shadow(picture, x, column.bottom, shadow_length, strength, scale);

    column.slope = snow.slope;
    column.shade_shift = 0.06f * uneven;
    // The lower limits are in px of the frame, so that highlight and band don't vanish at small
    // scales.
    column.highlight_depth = std::max(1.8f * scale, 1.1f);
    column.band_depth = std::max(2.8f * scale, 1.4f);
    column.band_strength = 1 + 0.28f * snow.cap;
    paint_snow(picture, column, window_look);
}

// Glints keep their places and take turns in twinkling.
struct Glint {
    float r0 = 0;
    float r1 = 0;
    float r2 = 0;
};

// Turns a number into a fixed value from 0 to 1, both included. The same input gives the same
// result in every frame, so glints need no stored state.
float hash_unit(uint32_t value, uint32_t key) {
    value ^= key;
    value ^= value >> 15;
    value *= 0x85EBCA6Bu;
    value ^= value >> 13;
    return static_cast<float>(value & 0xFFFFu) / 65535.0f;
}

// The first value sets when a glint twinkles, the second how fast and how deep it lies, the third
// its place sideways.
Glint glint_at(uint32_t index, uint32_t key0, uint32_t key1, uint32_t key2) {
    return {hash_unit(index * 0x5E47B8A4u, key0), hash_unit(index * 0x1C053F75u, key1),
            hash_unit(index * 0x0CC836F5u, key2)};
}

struct Twinkle {
    float strength = 0;
    float angle = 0;
};

// The fourth power makes flashes short with long dark pauses: halfway up the wave the strength is
// only 0.06, below what either kind of glint needs to be drawn.
Twinkle twinkle_at(double time, double rate, float start) {
    const double phase = (std::isfinite(time) ? time : 0.0) * rate + static_cast<double>(two_pi * start);
    const auto wave = static_cast<float>(0.5 + 0.5 * std::sin(phase));
    // Wrapped while still a double, as a float would lose the fine steps of the angle once the
    // time has grown large.
    return {wave * wave * wave * wave, static_cast<float>(std::fmod(0.35 * phase, static_cast<double>(two_pi)))};
}

void draw_glint(const PixelBuffer& target, Vec2 centre, const Twinkle& twinkle, float halo, float star) {
    fill_soft_disc(target, centre, halo, glint_halo, 0.38f * twinkle.strength);
    draw_sparkle(target, centre, star, 0.78f * twinkle.strength, twinkle.angle);
}

// Depth of the snow in the column under x; none where it is blocked or too shallow.
std::optional<float> glint_depth(const Pile& pile, float x, float least) {
    // `x` must not lie left of the pile, since the index has no sign; both callers stay at least 8
    // px inside.
    const auto column = to_whole<size_t>((x - pile.x0) / Pile::column_width);
    if (column >= pile.heights.size() || pile.blocked[column] || !(pile.heights[column] >= least)) return std::nullopt;
    return pile.heights[column];
}

// These stay with the window.
void draw_window_glints(const PixelBuffer& target, const Pile& pile, float scale, double time) {
    // One glint for each 60 px, counted from the window's left edge so that they move along with
    // it. A width of 200 gives four places, and below 14 there are none.
    const int last = to_whole<int>(std::floor((pile.width - 14) / 60));
    for (int i = 0; i <= last; ++i) {
        // The seed shifts the index, so windows of equal width don't all glitter in the same
        // places.
        const Glint glint =
            glint_at((pile.seed & 0x7FFFu) + static_cast<uint32_t>(i), 0x1C2D9A0Bu, 0x6F815E70u, 0x2B4C1D3Eu);
        const float place = 10 + 60 * static_cast<float>(i) + 34 * glint.r2;
        if (place > pile.width - 8) continue;
        const float x = pile.x0 + place;
        const std::optional<float> depth = glint_depth(pile, x, 1.8f);
        const Twinkle twinkle = twinkle_at(time, 1.1 + 0.85 * static_cast<double>(glint.r1), glint.r0);
        if (!depth || !(twinkle.strength > 0.22f)) continue;
        // Just below the surface and never deeper than 0.48 of the snow: at a depth of 2 the glint
        // is at most 0.96 down.
        const float y = pile.height_at(x).value_or(pile.top_y - *depth) +
                        std::min(0.5f + 0.34f * glint.r1 * *depth, 0.48f * *depth);
        draw_glint(target, {x * scale, y * scale}, twinkle, (1.7f + 0.8f * twinkle.strength) * scale,
                   (1.5f + 0.9f * twinkle.strength) * scale);
    }
}

// These stay where they are on the screen, whatever becomes of the pile.
void draw_ground_glints(const PixelBuffer& target, const Pile& pile, float scale, double time) {
    // Cells are counted from the origin of the world, not from the pile, so a pile that grows
    // sideways uncovers new glints without moving the old ones. The outer cells may lie partly
    // outside; the test on `x` sorts those out.
    const int first = to_whole<int>(std::floor((pile.x0 + 12) / 52));
    const int last = to_whole<int>(std::ceil((pile.x0 + pile.width - 12) / 52));
    for (int cell = first; cell <= last; ++cell) {
        const Glint glint = glint_at(static_cast<uint32_t>(cell), 0x9A0B1C2Du, 0x5E6F7081u, 0x1A2B3C4Du);
        const float x = 52 * static_cast<float>(cell) + 32 * (glint.r2 - 0.5f);
        if (x < pile.x0 + 8 || x > pile.x0 + pile.width - 8) continue;
        const std::optional<float> depth = glint_depth(pile, x, 2.5f);
        const Twinkle twinkle = twinkle_at(time, 1.2 + 0.9 * static_cast<double>(glint.r1), glint.r0);
        if (!depth || !(twinkle.strength > 0.16f)) continue;
        // Even cells glint close to the surface, odd ones deeper: at a depth of 10 and r1 = 0.5
        // that is 4 px down. The inner max keeps the upper bound from falling below the lower,
        // which std::clamp doesn't allow.
        const float below = cell % 2 == 0
                                ? std::min(0.25f + 0.45f * glint.r1, 0.18f * *depth)
                                : std::clamp((0.28f + 0.24f * glint.r1) * *depth, 1.5f, std::max(*depth - 1.4f, 1.5f));
        const float y = pile.height_at(x).value_or(pile.top_y - *depth) + below;
        draw_glint(target, {x * scale, y * scale}, twinkle, (1.8f + 0.9f * twinkle.strength) * scale,
                   (1.6f + twinkle.strength) * scale);
    }
}

// Whether there is anything to paint on a surface that stands at `top_y`.
bool paintable(const PixelBuffer& target, const Pile& pile, float scale, float least) {
    // A surface at the very top of the frame or above it has no room for snow. The walk over the
    // columns comes last, after the cheap tests.
    return target.drawable() && std::isfinite(scale) && scale > 0.01f && std::isfinite(pile.x0) &&
           std::isfinite(pile.width) && std::isfinite(pile.top_y) && scale * pile.top_y > 0 && holds_snow(pile, least);
}

void paint_window_snow(PilePicture& picture, int first, int end) {
    const Pile& pile = picture.pile;
    const float scale = picture.scale;
    // Gives each seed its own wave along the edge, fixed for as long as the seed is.
    const float phase = static_cast<float>(pile.seed & 0xFFFFu) * 0.0013f;
    // Both ends are worked out even for a few columns in the middle, because the outer halves of
    // the end columns need their slope and descent too.
    const SnowEnd left = snow_end(pile, false, phase);
    const SnowEnd right = snow_end(pile, true, phase);
    const float end_x = pile.x0 + pile.width;
    for (int column = first; column < end; ++column) {
        const float x = (static_cast<float>(column) + 0.5f) / scale;
        LipColumn snow;
        if (x < pile.x0) {
            // Also skips an end without any reach.
            if (!(pile.x0 - x < left.reach)) continue;
            snow = end_column(pile, left, pile.x0 - x, -1);
        } else if (x > end_x) {
            if (!(x - end_x < right.reach)) continue;
            snow = end_column(pile, right, x - end_x, 1);
        } else {
            const SnowSample sample = sample_snow(pile, x);
            if (!sample.free || !(sample.height >= 0.08f)) continue;
            snow = {pile.top_y - sample.height, lip_depth(phase, sample.height, x), sample.slope, sample.height, 0};
            // Past the middle of an outer column the surface goes on as it came.
            const float before = pile.column_x(0) - x;
            const float behind = x - pile.column_x(pile.heights.size() - 1);
            if (before > 0) snow.slope = left.slope;
            if (behind >= 0) snow.slope = right.slope;
            // Takes the surface down to the corner at the same rate as snow_end did, so that it
            // joins the curved end there.
            snow.top += std::max(before, 0.0f) * left.descent + std::max(behind, 0.0f) * right.descent;
        }
        paint_lip_column(picture, column, snow, pile.top_y, 0.5f + 0.5f * table_sin(0.032f * x + phase), scale);
    }
}

// Deep snow presses its shadow onto the taskbar, a first dust doesn't.
void paint_taskbar_shadow(PilePicture& picture, int x, float surface, float depth) {
    // Snow 3 deep gives half of the full 0.42, and from 6 on it grows no darker.
    const float strength = 0.42f * smoothstep(depth / 6);
    const float end = surface + 1.5f * picture.scale;
    for (int y = to_whole<int>(std::round(surface)); static_cast<float>(y) < end; ++y) {
        // 1 on whole rows and less on the last one if the shadow ends within it.
        const float near = clamp_to(end - static_cast<float>(y), 0, 1);
        put(picture, x, y, shadow_colour, strength * near * near);
    }
}

void paint_ground_snow(PilePicture& picture, int first, int end) {
    const Pile& pile = picture.pile;
    const float scale = picture.scale;
    const float surface = pile.top_y * scale;
    // One column serves for the whole loop: what is set here holds for all of them, and top, slope
    // and shade_shift are set anew each time.
    SnowColumn column;
    column.bottom = surface;
    // Snow has to end on a whole row, or a half-covered one would leave a blurred line along the
    // ground. A surface at 100.4 ends the paint at 100.
    column.end = std::round(surface);
    column.highlight_depth = std::max(1.6f * scale, 1.0f);
    column.band_depth = std::max(1.8f * scale, 1.0f);
    for (column.x = first; column.x < end; ++column.x) {
        const float x = (static_cast<float>(column.x) + 0.5f) / scale;
        const SnowSample sample = sample_snow(pile, x);
        if (!sample.free) continue;
        column.top = surface - sample.height * scale;
        if (sample.height < 0.25f || std::floor(column.top) >= column.end) continue;
        column.slope = sample.slope;
        column.shade_shift = 0.07f * (0.5f + 0.5f * table_sin(0.021f * x + 0.8f));
        if (pile.kind == PileKind::Taskbar) paint_taskbar_shadow(picture, column.x, surface, sample.height);
        paint_snow(picture, column, ground_look);
    }
}

void paint_flat_snow(PilePicture& picture, int first, int end) {
    const Pile& pile = picture.pile;
    const float surface = pile.top_y * picture.scale;
    const float band_end = surface + 1.5f * picture.scale;
    const int surface_row = to_whole<int>(std::round(surface));
    for (int x = first; x < end; ++x) {
        const SnowSample sample = sample_snow(pile, (static_cast<float>(x) + 0.5f) / picture.scale);
        if (!sample.free || sample.height < 0.3f) continue;
        for (int y = surface_row; static_cast<float>(y) < band_end; ++y) {
            // At scale 1 and a surface at 100, row 100 gets 0.85 and row 101 half of that, since
            // the band ends at 101.5.
            put(picture, x, y, line_colour, 0.85f * std::min(band_end - static_cast<float>(y), 1.0f));
        }
        const float top = surface - sample.height * picture.scale;
        // Stops where the line begins, so that the two never overlap.
        for (int y = to_whole<int>(std::floor(top)); y < surface_row; ++y) {
            put(picture, x, y, white, snow_alpha * std::min(static_cast<float>(y) + 1 - top, 1.0f));
        }
    }
}

}  // namespace

// A cushion that hangs over the window's edge and throws a soft shadow on it.
void draw_window_pile(const PixelBuffer& target, const Pile& pile, float scale, double time) {
    if (!paintable(target, pile, scale, 0.08f) || !(pile.width > 0.5f)) return;
    // The margins must hold all that the painter may reach: an end goes out 7.2 at most, and the
    // deepest lip of 2.55 with its shadow of 2.4 goes down 4.95.
    draw_pile_picture(target, pile, scale, {.sides = 7.5f, .below = 5.5f}, paint_window_snow);
    draw_window_glints(target, pile, scale, time);
}

// Snow that stands on the ground or on a taskbar.
void draw_ground_pile(const PixelBuffer& target, const Pile& pile, float scale, double time) {
    if (!paintable(target, pile, scale, 0.15f)) return;
    // No ends hang over here, so the sides need nothing; the 2 below take the taskbar's shadow of
    // 1.5.
    draw_pile_picture(target, pile, scale, {.sides = 0, .below = 2}, paint_ground_snow);
    draw_ground_glints(target, pile, scale, time);
}

// Plain white snow with a blue line under it.
void draw_plain_pile(const PixelBuffer& target, const Pile& pile, float scale) {
    // Window tops keep their full look, but time 0 makes their glints stand still.
    if (pile.kind == PileKind::WindowTop) return draw_window_pile(target, pile, scale, 0);
    if (!paintable(target, pile, scale, 0.3f)) return;
    draw_pile_picture(target, pile, scale, {.sides = 0, .below = 2}, paint_flat_snow);
}
