/*
 * Paints small weather details into a pixel buffer: snow caps on icons, drops, blown snow, resting
 * leaves and icicles. A cap is built column by column, where `cap_column` gives the outline and
 * `paint_cap_column` fills it; drops and falling icicles instead hand `paint` a function that
 * gives the ink of one pixel. Hanging icicles go into kept pictures, one per icicle and thread,
 * which are laid over the target again until size, place, scale or target no longer fit.
 */
#include "base/num.h"
#include "draw/blend.h"
#include "draw/discs.h"
#include "draw/glow.h"
#include "draw/hanging_icicle.h"
#include "draw/particle_sprite.h"
#include "renderer/effects/kept_picture.h"
#include "renderer/effects/snow_sample.h"
#include "renderer/effects/weather.h"

#include <algorithm>
#include <cmath>

// Small snow, leaves, drops and ice on and under the edges of things.

namespace {

// Blends in whole numbers; the box has been marked.
void put(const PixelBuffer& target, int x, int y, Rgb colour, float alpha) {
    // Even an alpha of 0 becomes level 1 of 256, so callers drop faint pixels before they get
    // here. Neither x nor y is checked against the target.
    blend_level(target.row(y)[x], ByteColor(colour), std::clamp(to_whole<int>(256 * alpha + 0.5f), 1, 256));
}

float square(float x) {
    return x * x;
}

// Share of the pixel row that lies between two heights.
float row_coverage(int y, float top, float bottom) {
    // Row 10 with top 10.25 and bottom 12 gives 11 - 10.25 = 0.75; a row outside gives a negative
    // number, which becomes 0.
    const auto row = static_cast<float>(y);
    return clamp_to(std::min(row + 1, bottom) - std::max(row, top), 0, 1);
}

// The side of a cap where it reaches past the icon.
struct CapEnd {
    float height = 0;
    float reach = 0;
    float lip = 0;
};

// Runs from 0.35 px without snow to 1.2 px at a depth of 9 or more, times the scale.
float cap_lip(float height, float scale) {
    return (0.85f * clamp_to(height / 9, 0, 1) + 0.35f) * scale;
}

CapEnd cap_end(float height, bool blocked, float scale) {
    CapEnd end;
    // A blocked end keeps height 0 and so gets no reach: the cap doesn't hang over on that side.
    if (!blocked) end.height = height;
    // A depth of 5 reaches out 3.4; from about 5.3 on it stays at 3.6.
    if (end.height >= 0.45f) end.reach = std::clamp(0.68f * end.height, 0.6f, 3.6f);
    end.lip = cap_lip(end.height, scale);
    return end;
}

struct CapColumn {
    float height = 0;
    float lower_edge = 0;  // px
};

CapColumn cap_column(const Pile& pile, const CapEnd& left, const CapEnd& right, float x, float line, float scale) {
    const float outside = std::max(pile.x0 - x, x - pile.x0 - pile.width);
    if (outside > 0) {
        const CapEnd& end = x < pile.x0 ? left : right;
        if (!(end.reach > 0)) return {};
        // The end is a quarter of an ellipse. Right at the pile's end q is 0, and height and lip
        // join those of the last column; halfway out q is 0.25 and 0.87 of the height is left; at
        // full reach the height is 0 and the lower edge has curled above the line.
        const float q = square(clamp_to(outside / end.reach, 0, 1));
        return {std::sqrt(1 - q) * end.height, line + (1 - q) * end.lip - 0.35f * scale * q};
    }
    const SnowSample sample = sample_snow(pile, x);
    if (!sample.free) return {};
    return {sample.height, line + cap_lip(sample.height, scale)};
}

void paint_cap_column(const PixelBuffer& target, int x, const CapColumn& cap, float line, float scale) {
    const float top = line - scale * cap.height;
    const float edge = cap.lower_edge;
    if (!(edge - top >= 0.35f * scale)) return;

    const float weight = clamp_to(cap.height / 9, 0.15f, 1);
    // Between 2.44 and 3.8 times the scale. With the widest lip, 1.2, that makes 5, just the room
    // that `draw_icon_cap` marks below the line. The rows here are held to the target and not to
    // that box, so a deeper shadow needs a larger box there.
    const float shadow = (1.6f * weight + 2.2f) * scale;
    for (int y = std::max(to_whole<int>(std::floor(edge)), 0);
         y < target.height && static_cast<float>(y) < edge + shadow; ++y) {
        const float near = clamp_to(1 - (static_cast<float>(y) + 0.5f - edge) / shadow, 0, 1);
        const float alpha =
            0.5f * (0.35f * weight + 0.65f) * std::pow(near, 1.45f) * row_coverage(y, edge, edge + shadow);
        if (alpha > 0.004f) put(target, x, y, {0.22f, 0.3f, 0.44f}, alpha);
    }
    // Snow comes after its shadow, and both share the row that the edge crosses: with an edge at
    // 10.4, snow covers 0.4 of row 10 and the shadow 0.6.
    for (int y = std::max(to_whole<int>(std::floor(top)), 0); y < target.height && static_cast<float>(y) < edge; ++y) {
        const float depth = clamp_to((static_cast<float>(y) + 0.5f - top) / std::max(edge - top, 1.0f), 0, 1);
        // The upper 35% stays white; below that the shade grows with the square, down to 0.84,
        // 0.9, 0.98.
        const float shade = square(clamp_to((depth - 0.35f) / 0.65f, 0, 1));
        const float alpha = 0.97f * row_coverage(y, top, edge);
        if (alpha > 0.003f) put(target, x, y, {1 - 0.16f * shade, 1 - 0.1f * shade, 1 - 0.02f * shade}, alpha);
    }
}

Rgb clamped(float r, float g, float b) {
    return {clamp_to(r, 0, 1), clamp_to(g, 0, 1), clamp_to(b, 0, 1)};
}

// Across a falling icicle at one point along it, px.
struct SpikeSlice {
    float half_width = 0;
    float centre = 0;
    IceLight light;
};

struct Spike {
    float length = 0;
    float half_width = 0;
    float tip_radius = 0;
    float scale = 1;
    float ripple0 = 0;  // phases that follow from its size
    float ripple1 = 0;

    SpikeSlice slice(float along) const;
};

SpikeSlice Spike::slice(float along) const {
    // Above the root the ice closes in a flat arc, from 0.94 of the half width at 0 to nothing at
    // -0.35 times the scale. The scale must not be 0 here.
    if (along < 0) {
        const float root = std::min(1.0f, along / (-0.35f * scale));
        return {0.94f * half_width * std::sqrt(1 - root * root), 0, {.frost = 0.2f}};
    }
    const float t = clamp_to(along / std::max(length, 1.0f), 0, 1);
    const float m = 1 - t;
    // The two waves change the width by 15% at most, which the margin in `draw_falling_icicle` has
    // to hold.
    const float ripple = 1 + 0.1f * std::sin(13.5f * t + ripple1) + 0.05f * std::sin(24 * t + ripple0);
    const float light = 0.5f + 0.5f * std::cos(13.5f * t + ripple1);
    SpikeSlice slice;
    // The square root keeps the spike full for longer and the plain m draws it to a point: at t =
    // 0.75 they add up to 0.23 + 0.135 = 0.365. The tip radius is the least half width, so the end
    // stays round instead of vanishing.
    slice.half_width = std::max(tip_radius, ripple * half_width * (0.46f * std::sqrt(m) + 0.54f * m));
    slice.centre = std::sin(7.2f * t + ripple1) * 0.08f * half_width * t * m;
    slice.light = {0.15f * m, (1 - 0.65f * t) * 0.12f * light * light, 0.11f * light * m};
    return slice;
}

struct IciclePicture : KeptPicture {
    Vec2 root;
    float length = 0;
    float width = 0;
};

// The address is only a key here and is not followed. If a new icicle gets the address of a gone
// one, the comparison of place and size decides whether the old picture will do.
thread_local std::unordered_map<const Icicle*, IciclePicture> icicle_pictures;

}  // namespace

void draw_icon_cap(const PixelBuffer& target, const Pile& pile, float scale) {
    if (!target.drawable() || !(scale > 0.01f)) return;
    // This also turns away a pile without columns, which must not get as far as `front` below.
    if (std::none_of(pile.heights.begin(), pile.heights.end(), [](float height) { return height >= 0.35f; })) return;
    const CapEnd left = cap_end(pile.heights.front(), pile.blocked.front() != 0, scale);
    const CapEnd right = cap_end(pile.heights.back(), pile.blocked.back() != 0, scale);
    const float deepest = *std::max_element(pile.heights.begin(), pile.heights.end());
    const float line = (pile.top_y + 0.5f) * scale;
    const PixelBox box = pixel_box(target, (pile.x0 - left.reach) * scale, line - deepest * scale,
                                   (pile.x0 + pile.width + right.reach) * scale, line + 5 * scale);
    if (box.empty()) return;
    mark_dirty_rect(target, box);
    for (int x = box.x0; x < box.x1; ++x) {
        const float world_x = (static_cast<float>(x) + 0.5f) / scale;
        paint_cap_column(target, x, cap_column(pile, left, right, world_x, line, scale), line, scale);
    }
}

// A drop that lies on an edge: a small dome over its soft shadow.
void draw_rain_spot(const PixelBuffer& target, Vec2 place_px, float size, float alpha, float scale) {
    if (!target.drawable() || !(size > 0.1f) || !(scale > 0.01f)) return;
    const float half_width = std::max(1.45f * size * scale, 1.5f * scale);
    const float half_height = std::max(0.72f * size * scale, 1.15f * scale);
    const float middle = place_px.y + 0.18f * scale;
    const float shadow = 0.8f * scale;
    const PixelBox box = pixel_box(target, place_px.x - half_width - 1, middle - half_height - 1,
                                   place_px.x + half_width + 1, middle + shadow);
    paint(target, box, [&](Vec2 pixel) -> Ink {
        const float u = (pixel.x - place_px.x) / half_width;
        // The dome is cut flat at `middle`, with only shadow below. Past its ends 1 - u * u is
        // negative, and the test against 0.005 turns that into 0.
        if (pixel.y > middle) {
            const float below = (pixel.y - middle) / shadow;
            const float weight = below < 1 ? (1 - u * u) * (1 - below) * alpha * 0.28f : 0.0f;
            return {{0.18f, 0.3f, 0.48f}, weight > 0.005f ? weight : 0.0f};
        }
        const float w = (pixel.y - middle) / half_height;
        const float distance = std::sqrt(u * u + w * w);
        const float coverage = clamp_to(0.75f - (distance - 1) * std::min(half_width, half_height), 0, 1);
        const float rim = clamp_to((distance - 0.62f) / 0.38f, 0, 1);
        const float highlight = square(clamp_to(1 - (square((u + 0.38f) / 0.42f) + w * w), 0, 1));
        return {clamped(0.62f - 0.32f * rim + 0.38f * highlight, 0.85f - 0.28f * rim + 0.15f * highlight,
                        0.98f - 0.14f * rim + 0.02f * highlight),
                std::min(coverage * (0.58f + 0.24f * rim + 0.22f * highlight) * alpha, 0.9f)};
    });
}

// Puffs that a gust blows off a window's snow.
void draw_spindrift(const PixelBuffer& target, const Pile& pile, float scale, double time, float strength,
                    float direction) {
    if (!(pile.snow() >= 4)) return;
    const int count = std::clamp(to_whole<int>(std::floor(pile.width / 34)), 3, 16);
    const auto columns = pile.heights.size();
    const float drift = 50 * strength + 60;
    constexpr Rgb snow{0.97f, 0.99f, 1.0f};
    for (int i = 0; i < count; ++i) {
        const auto index = static_cast<float>(i);
        // A number from 0 to 1 that depends only on the puff's index and the pile's seed, so a
        // puff keeps its place and pace from frame to frame without being stored.
        const double hash =
            std::sin(12.9898 * static_cast<double>(i) + static_cast<double>(pile.seed) * 1e-4) * 43758.547;
        const auto chance = static_cast<float>(std::fabs(hash - std::trunc(hash)));
        // A puff starts over 0.85 to 1.35 times per unit of time, and 0.618 sets the puffs apart.
        // The sum stays in double because a float would lose its fraction once `time` is large.
        const double turns = 0.618 * static_cast<double>(i) + static_cast<double>(0.5f * chance + 0.85f) * time;
        const auto age = static_cast<float>(turns - std::floor(turns));
        const float place = (index / static_cast<float>(count) + 0.999f * chance) * 0.5f * static_cast<float>(columns);
        const size_t column = to_whole<size_t>(place) % columns;
        if (!(pile.heights[column] >= 1.5f)) continue;
        // A puff appears within the first 12% of its life and then thins out: at age 0.06 it has
        // 0.5 * 0.94 = 0.47 of the strength.
        const float fade = std::min(age / 0.12f, 1.0f) * (1 - age) * strength;
        if (!(fade >= 0.02f)) continue;

        const float x = pile.x0 + Pile::column_width * (static_cast<float>(column) + 0.5f);
        const float y = pile.top_y - pile.heights[column] - 2;
        const float rise = 6 * chance + 10;
        const float puff_x = x + direction * age * drift;
        const float puff_y = y - rise * age + 1.5f * std::sin(6 * chance + 9 * age);
        const float radius = (9 * age + 3) * scale;
        draw_glow(target, {puff_x * scale, puff_y * scale}, radius, snow, 0.75f * fade, 0.45f);
        draw_glow(target, {(puff_x - 7 * direction * age) * scale, (puff_y + 1.5f) * scale}, 0.7f * radius, snow,
                  0.55f * fade, 0.45f);
        for (int grain = 0; grain < 3; ++grain) {
            const auto k = static_cast<float>(grain);
            const float ahead = std::min(age + 0.07f * k, 1.0f);
            const Vec2 centre{x + direction * drift * ahead + 3 * std::sin(5 * chance + 2.3f * k),
                              y - rise * ahead + 3 * std::cos(4 * chance + 1.7f * k)};
            fill_soft_disc(target, centre * scale, (0.9f + 0.3f * k) * scale, {1, 1, 1}, 0.9f * fade);
        }
    }
}

void draw_resting_leaf(const PixelBuffer& target, Vec2 reference, const RestingLeaf& leaf, float scale) {
    const Vec2 centre = Vec2{reference.x + leaf.x, reference.y + leaf.y} * scale;
    const float shadow = clamp_to(0.24f * leaf.alpha, 0, 0.28f);
    if (shadow > 0.01f) {
        fill_soft_disc(target, centre + Vec2{0, 1.15f * scale}, std::max(0.68f * leaf.size * scale, 1.2f * scale),
                       {0.06f, 0.1f, 0.18f}, shadow);
    }
    draw_particle_sprite(target, centre, leaf.size * scale, leaf.angle, leaf.flip, leaf.variant, leaf.shape,
                         leaf.alpha);
}

// Narrow above, round below, with a soft spot of light.
void draw_drop(const PixelBuffer& target, float x, float top, float tip, float half_width, float tip_ratio,
               float alpha) {
    if (!target.drawable() || !(tip - top > 0.5f) || !(half_width > 0.3f)) return;
    // Middle of the round end. With a tip at 20 and a half width of 3 it lies at 17: above it the
    // drop widens from `tip_ratio` of its half width, below it closes as a circle.
    const float bulb = tip - half_width;
    const float taper = std::max(bulb - top, 0.5f);
    const PixelBox box = pixel_box(target, x - half_width - 1.5f, top - 1, x + half_width + 1.5f, tip + 1);
    paint(target, box, [&](Vec2 pixel) -> Ink {
        const float below_bulb = pixel.y - bulb;
        const float reach =
            below_bulb < 0
                ? half_width * (tip_ratio + (1 - tip_ratio) * smoothstep((pixel.y - top) / taper))
                : half_width * std::sqrt(std::max(1 - square(below_bulb / std::max(half_width, 0.5f)), 0.0f));
        if (!(reach > 0.15f)) return {};
        const float dx = pixel.x - x;
        const float coverage = clamp_to(0.75f - std::max({std::fabs(dx) - reach, top - pixel.y, pixel.y - tip}), 0, 1);
        if (!(coverage > 0.005f)) return {};
        const float edge = clamp_to((std::fabs(dx) / std::max(reach, 0.4f) - 0.55f) / 0.45f, 0, 1);
        const float highlight =
            square(clamp_to(1 - square((dx + 0.34f * half_width) / std::max(0.45f * half_width, 0.5f)) -
                                square((below_bulb + 0.28f * half_width) / std::max(0.42f * half_width, 0.5f)),
                            0, 1));
        const float depth = 0.12f * clamp_to((pixel.y - top) / (tip - top), 0, 1);
        return {clamped(0.64f - 0.32f * edge + 0.36f * highlight, 0.86f - 0.28f * edge + 0.14f * highlight,
                        0.98f - 0.12f * edge + 0.02f * highlight),
                clamp_to(coverage * (0.58f + 0.22f * edge + 0.2f * highlight + depth) * alpha, 0, 0.94f)};
    });
}

void draw_window_icicle(const PixelBuffer& target, const Icicle& icicle, Vec2 root_px, float scale) {
    const float length = icicle.length * scale;
    const float width = icicle.width * scale;
    IciclePicture& picture = icicle_pictures[&icicle];
    // Nobody sees it grow by less than a tenth of a pixel.
    if (!picture.made_for(target, scale) || picture.root != root_px || picture.width != width ||
        !(std::fabs(picture.length - length) < 0.1f)) {
        // The length is compared with the one last painted, not with that of the frame before, so
        // slow growth adds up: a picture made at 20 still serves at 20.05 and is renewed at 20.11.
        const float margin = 0.75f * width + 2.5f * scale;
        picture.root = root_px;
        picture.length = length;
        picture.width = width;
        picture.reset(
            target, scale,
            pixel_box(target, root_px.x - margin, root_px.y - margin, root_px.x + margin, root_px.y + length + margin));
        // `reset` has to come first, because paper and corner belong to the new picture; the root
        // is moved into it by taking off its corner.
        draw_hanging_icicle(picture.paper(), root_px - picture.corner(), length, width, scale);
        picture.trim();
    }
    lay_over(target, picture);
}

// Reaches only the pictures of the calling thread, so it has to run on the one that paints.
void release_icicle_pictures() {
    release_unused(icicle_pictures);
}

// A rippled spike of ice, turned by its fall; `place_px` is its broken root.
void draw_falling_icicle(const PixelBuffer& target, Vec2 place_px, float length, float width, float angle,
                         float scale) {
    if (!target.drawable() || !std::isfinite(angle)) return;
    if (!(length > 0.5f) || !(width > 0.4f) || !(scale > 0.01f)) return;
    Spike spike;
    spike.length = length;
    spike.half_width = width / 2;
    spike.tip_radius = std::min(0.42f * scale, 0.45f * spike.half_width);
    spike.scale = scale;
    // Length and width are in px, so dividing by the scale gives an icicle the same ripples at
    // each scale.
    spike.ripple0 = (2.63f * length - 1.73f * width) / scale;
    spike.ripple1 = (2.91f * width + 1.37f * length) / scale;

    const float ca = std::cos(angle);
    const float sa = std::sin(angle);
    const bool upright = std::fabs(angle) < 0.0001f;
    // The spike turns about its root: at angle 0 the tip hangs straight down, and a small positive
    // angle moves it to the left.
    const Vec2 tip{place_px.x - length * sa, place_px.y + length * ca};
    const float margin = 1.45f * spike.half_width + 2.5f * scale;
    const PixelBox box = pixel_box(target, std::min(place_px.x, tip.x) - margin, std::min(place_px.y, tip.y) - margin,
                                   std::max(place_px.x, tip.x) + margin, std::max(place_px.y, tip.y) + margin);
    paint(target, box, [&](Vec2 pixel) -> Ink {
        const Vec2 away = pixel - place_px;
        // Turns the pixel into the spike's own axes, in which the tip lies at across 0 and along
        // `length`.
        const float across = ca * away.x + sa * away.y;
        const float along = ca * away.y - sa * away.x;
        // A tilted spike shows a slanting break: at scale 1, a point 4 px across has it at 0.88 -
        // 0.35 = 0.53 along.
        const float broken_edge = upright ? -0.35f * scale : 0.22f * across - 0.35f * scale;
        if (along > length + spike.tip_radius + 1 || along < broken_edge - 1) return {};
        const SpikeSlice slice = spike.slice(along);
        const float off = across - slice.centre;
        float distance = std::fabs(off) - slice.half_width;
        if (along > length) distance = std::max(distance, std::hypot(off, along - length) - spike.tip_radius);
        if (!upright && along < broken_edge + 1) distance = std::max(distance, broken_edge - along);
        const float coverage = clamp_to(0.78f - distance, 0, 1);
        if (!(coverage > 0.005f)) return {};
        Ink ink = ice_ink(slice.light, clamp_to(off / std::max(slice.half_width, 0.5f), -1, 1));
        ink.weight *= coverage;
        return ink;
    });
}
