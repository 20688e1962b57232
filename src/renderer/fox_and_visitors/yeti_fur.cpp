/*
 * Fills the two pixel effects that give the fur its depth: a capsule lit across its width, and a
 * soft shadow along the outline of one. Both turn figure units into a Capsule in pixels, take its
 * bounding box and measure each pixel against the nearest point of the axis. The shadow reads the
 * target before it blends, so its result depends on what has been painted so far.
 */
#include "base/num.h"
#include "base/vectors.h"
#include "draw/blend.h"
#include "draw/rows.h"
#include "renderer/fox_and_visitors/yeti_parts.h"
#include "world/strip.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace {

// A tapered limb as its pixels see it, px.
struct Capsule {
    Vec2 from;
    // Must stay declared before inverse_length2: members are initialised in this order, and that
    // one is computed from `way`.
    Vec2 way;
    float from_radius;
    float growth;
    // The floor avoids a division by zero when both ends coincide. `along` then gives 0 and the
    // limb is a disc of from_radius.
    float inverse_length2;

    Capsule(Vec2 start, float start_radius, Vec2 end, float end_radius)
        : from(start),
          way(end - start),
          from_radius(start_radius),
          growth(end_radius - start_radius),
          inverse_length2(1 / std::max(dot(way, way), 0.0001f)) {}

    // The clamp makes the ends round: beyond an end the distance is taken to the end itself.
    float along(Vec2 point) const { return clamp_to(dot(point - from, way) * inverse_length2, 0, 1); }
    float radius(float place) const { return from_radius + place * growth; }
    Vec2 offset(Vec2 point, float place) const { return point - from - way * place; }

    // The part of a row of pixels that lies so near to the line through both ends.
    Span near_in_row(float y, float distance) const {
        // A nearly level limb may touch the whole row, so nothing is cut here and the box sets the
        // limits. The caller turns these bounds into int, which 1e9 still fits.
        if (std::fabs(way.y) < 0.01f) return {-1e9f, 1e9f};
        const float middle = from.x + (y - from.y) * way.x / way.y;
        // Widens the distance by the slope: for a way of (3, 4) and a distance of 2 it is 2 * 5 /
        // 4 = 2.5 px along the row.
        const float half = distance * length_of(way) / std::fabs(way.y);
        return {middle - half, middle + half};
    }

    PixelBox box(const PixelBuffer& target, float margin) const {
        const Vec2 to = from + way;
        const float reach = std::max(from_radius, from_radius + growth) + margin;
        return pixel_box(target, std::min(from.x, to.x) - reach, std::min(from.y, to.y) - reach,
                         std::max(from.x, to.x) + reach, std::max(from.y, to.y) + reach);
    }
};

Capsule capsule_px(const PartFrame& frame, Vec2 from, float from_radius, Vec2 to, float to_radius) {
    return {frame.at(from), from_radius * frame.scale, frame.at(to), to_radius * frame.scale};
}

}  // namespace

void fill_lit_capsule(const PartFrame& frame, Vec2 from, float from_radius, Vec2 to, float to_radius,
                      ShadeColors colours) {
    if (!frame.target.drawable() || !(std::max(from_radius, to_radius) > 0)) return;
    const Capsule limb = capsule_px(frame, from, from_radius, to, to_radius);
    paint(frame.target, limb.box(frame.target, 1.5f), [&](Vec2 pixel) {
        const float place = limb.along(pixel);
        // At least half a pixel, so that a tiny limb does not vanish and the division below stays
        // finite.
        const float radius = std::max(limb.radius(place), 0.5f);
        const Vec2 offset = limb.offset(pixel, place);
        if (dot(offset, offset) >= (radius + 0.5f) * (radius + 0.5f)) return Ink{};
        // Fades over one pixel across the edge: with a radius of 4, cover is 1 at 3.5 px, 0.5 at 4
        // and 0 at 4.5.
        const float cover = clamp_to(radius + 0.5f - length_of(offset), 0, 1);
        // About -1 on the side that faces up and ahead, 1 on the opposite one. The mix then runs
        // from `light` to `shade`, with 0.52 on the axis.
        const float depth = (0.82f * offset.y - 0.57f * frame.facing * offset.x) / radius;
        return Ink{mix(colours.light, colours.shade, clamp_to(0.52f + 0.52f * depth, 0, 1)), 0.99f * cover};
    });
}

void fill_contact_shadow(const PartFrame& frame, const ContactShadow& shadow) {
    const PixelBuffer& target = frame.target;
    // On a small sprite the least width takes over: a band of 3.2 at scale 0.5 is 1.6 px, so a
    // least_band of 2.2 wins. It also keeps the division by `band` valid.
    const float band = std::max(shadow.band * frame.scale, shadow.least_band);
    if (!target.drawable()) return;
    const Capsule limb = capsule_px(frame, shadow.from, shadow.from_radius, shadow.to, shadow.to_radius);
    const PixelBox box = limb.box(target, band + 1.5f);
    const float reach = std::max(limb.radius(0), limb.radius(1)) + band;
    const float per_fade = 1 / std::max(shadow.fade_in, 0.01f);
    // Kept between calls to save an allocation per row. Old values do no harm, as the loop writes
    // each weight before blend_row reads it.
    static thread_local std::vector<float> weights;
    for (int y = box.y0; y < box.y1; ++y) {
        const float middle = static_cast<float>(y) + 0.5f;
        const Span row = limb.near_in_row(middle, reach);
        const int first = std::max(box.x0, to_whole<int>(row.x0));
        const int end = std::min(box.x1, to_whole<int>(row.x1) + 1);
        if (first >= end) continue;
        uint32_t* pixels = target.row(y) + first;
        weights.resize(static_cast<size_t>(end - first));
        for (size_t i = 0; i < weights.size(); ++i) {
            const Vec2 pixel{static_cast<float>(first) + static_cast<float>(i) + 0.5f, middle};
            const float place = limb.along(pixel);
            const float outside = length_of(limb.offset(pixel, place)) - limb.radius(place);
            // Full strength from `band` inside the outline up to the outline, then falling
            // outwards: with a band of 4, 1 px outside gives 0.75, squared 0.56. Deeper inside it
            // is 0, since the limb is normally painted over that part.
            const float near = outside < -band ? 0.0f : std::max(1 - std::max(outside, 0.0f) / band, 0.0f);
            // With a fade_in of 0.2, a pixel at 0.1 of the way gets half the strength. Values up
            // to 0.01 mean no fade at all.
            const float grown = shadow.fade_in > 0.01f ? std::min(place * per_fade, 1.0f) : 1.0f;
            constexpr uint32_t half_opaque = 128;
            // The top byte is the pixel's opacity. Pixels under half are skipped, so the shadow
            // stays on the painted figure and does not spill into the empty sprite around it.
            weights[i] = pixels[i] >> 24 < half_opaque ? 0.0f : shadow.alpha * near * near * grown;
        }
        blend_row(pixels, weights, shadow.colour);
    }
}
