/*
 * Paints bent strokes and straight capsules whose colour changes along their length. A stroke
 * becomes a Band, has its corners cut, is measured and goes to fill_band, which asks BandSearch
 * for the pieces near each row and then for the nearest place of each pixel. Measuring has to
 * follow the last change of points, because BandSearch copies `way` when it is built. The capsule
 * needs no band and works out each pixel directly.
 */
#include "renderer/companions/fills.h"

#include "base/num.h"
#include "base/vectors.h"
#include "renderer/companions/painters.h"

#include <limits>

namespace {

// Cuts the corners and keeps both ends.
Band with_cut_corners(const Band& band) {
    // A band of three points has a single corner, which is cut deeper.
    const float first = band.count == 3 ? 0.32f : 0.26f;
    Band cut;
    const auto add = [&](size_t i, float t) {
        const float from = band.half_widths[i];
        cut.add(mix(band.points[i], band.points[i + 1], t), from + (band.half_widths[i + 1] - from) * t);
    };
    // Needs at least two points, as the unsigned count would wrap below that.
    const size_t last = band.count - 2;  // segment
    cut.add(band.points[0], band.half_widths[0]);
    // Each inner point is replaced by two, one on either side, so n points become 2n - 2: three
    // give four, then six.
    for (size_t i = 0; i <= last; ++i) {
        if (i > 0) add(i, first);
        if (i < last) add(i, 1.0f - first);
    }
    cut.add(band.points[last + 1], band.half_widths[last + 1]);
    return cut;
}

}  // namespace

void Band::measure() {
    float length = 0;
    for (size_t i = 1; i < count; ++i) {
        // Coinciding points still count as 0.01 px apart, so `way` keeps rising. Gaps of 3 and 1
        // px give 0, 0.75 and 1.
        length += std::max(length_of(points[i] - points[i - 1]), 0.01f);
        way[i] = length;
    }
    for (size_t i = 1; i < count; ++i) way[i] /= std::max(length, 0.0001f);
}

BandSearch::BandSearch(const Band& band) : count(band.count - 1) {
    for (size_t i = 0; i < count; ++i) {
        const Vec2 along = band.points[i + 1] - band.points[i];
        // The floor avoids dividing by zero when both ends coincide.
        const float squared = std::max(dot(along, along), 0.0001f);
        const float growth = band.half_widths[i + 1] - band.half_widths[i];
        pieces[i] = {band.points[i],
                     along,
                     1.0f / squared,
                     band.half_widths[i],
                     growth,
                     band.way[i],
                     band.way[i + 1] - band.way[i]};
    }
}

BandRow BandSearch::row(float y) const {
    // Left starts beyond right, so a row that no piece reaches stays an empty range.
    BandRow row{.left = std::numeric_limits<float>::max()};
    for (size_t i = 0; i < count; ++i) {
        const Piece& piece = pieces[i];
        // The wider end plus half a pixel of soft edge, used for the whole piece. This may let in
        // too much but misses nothing; `at` does the exact test.
        const float reach = piece.half_width + std::max(piece.growth, 0.0f) + 0.5f;
        const float above = y - reach - piece.from.y;
        const float below = y + reach - piece.from.y;
        if (std::max(piece.along.y, 0.0f) < above || std::min(piece.along.y, 0.0f) > below) continue;
        float from = 0;
        float to = 1;
        // Finds which stretch of the piece comes within reach of the row: one falling 10 px with a
        // reach of 2 is used from 0.3 to 0.7 for a row 5 px down. Nearly level pieces are taken
        // whole, as the division would blow up.
        if (std::fabs(piece.along.y) > 0.01f) {
            const float a = above / piece.along.y;
            const float b = below / piece.along.y;
            from = clamp_to(std::min(a, b), 0.0f, 1.0f);
            to = clamp_to(std::max(a, b), 0.0f, 1.0f);
        }
        const float start = piece.from.x + piece.along.x * from;
        const float end = piece.from.x + piece.along.x * to;
        const BandRow::Part part{i, std::min(start, end) - reach, std::max(start, end) + reach};
        row.left = std::min(row.left, part.left);
        row.right = std::max(row.right, part.right);
        row.parts[row.count++] = part;
    }
    return row;
}

void fill_smooth_stroke(const PixelBuffer& target, std::span<const Vec2> points, std::span<const float> half_widths,
                        ShadeColors start, ShadeColors end, float from, float to, float alpha) {
    if (points.size() != half_widths.size() || points.size() < 3 || points.size() > 8) return;
    Band band;
    for (size_t i = 0; i < points.size(); ++i) {
        // Written as a negation so that NaN is refused too.
        if (!(half_widths[i] > 0.0f)) return;
        band.add(points[i], half_widths[i]);
    }
    // Stopping above 8 points keeps the band within its capacity of 16: five points become 8 and
    // then 14, while eight become 14 and get no second pass.
    for (int pass = 0; pass < 2 && band.count <= 8; ++pass) band = with_cut_corners(band);
    band.measure();

    fill_band(target, band, alpha, [&](const BandPlace& place) {
        const float t = smoothstep((place.way - from) / std::max(to - from, 0.0001f));
        // Gives 0.05 at the upper edge, 0.5 in the middle and 0.95 at the lower one. Bands under 1
        // px of half width are divided by 1, which softens their shading.
        const float down = clamp_to(0.5f + 0.45f * place.below / std::max(place.half_width, 1.0f), 0.0f, 1.0f);
        return mix(mix(start.light, end.light, t), mix(start.shade, end.shade, t), down);
    });
}

void fill_gradient_capsule(const PixelBuffer& target, Vec2 from, Vec2 to, float from_radius, float to_radius, Rgb start,
                           Rgb end, float alpha) {
    const float reach = std::max(from_radius, to_radius) + 1.5f;
    if (!target.drawable() || !(alpha > 0.003f) || !(reach > 1.5f)) return;
    const Vec2 along = to - from;
    const float squared = std::max(dot(along, along), 0.0001f);
    const PixelBox box = pixel_box(target, std::min(from.x, to.x) - reach, std::min(from.y, to.y) - reach,
                                   std::max(from.x, to.x) + reach, std::max(from.y, to.y) + reach);
    paint(target, box, [&](Vec2 pixel) {
        const float t = clamp_to(dot(pixel - from, along) / squared, 0.0f, 1.0f);
        const Vec2 middle = from + along * t;
        const float radius = from_radius + t * (to_radius - from_radius);
        // Falls from 1 to 0 across the pixel around the edge, which smooths the outline.
        const float cover = radius + 0.5f - length_of(pixel - middle);
        if (cover <= 0.0f) return Ink{};
        // Shifts the blend towards `end` below the middle line and towards `start` above it, so
        // the colours meet at a slant. At the edges 0.14 is cut to 0.1 and -0.14 to -0.08.
        const float nudge = clamp_to(0.14f * (pixel.y - middle.y) / std::max(radius, 0.5f), -0.08f, 0.1f);
        return Ink{mix(start, end, clamp_to(nudge + smoothstep(t), 0.0f, 1.0f)), std::min(cover, 1.0f) * alpha};
    });
}
