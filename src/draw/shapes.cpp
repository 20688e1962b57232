/*
 * Gives each shape the rectangle that fill_shape turns into pixels to mark and paint, and prepares
 * polygons and turned boxes for it. A rectangle that is too small cuts the shape's soft edge off,
 * while one that is too large just costs time. The margins therefore go with the width of each
 * shape's fade.
 */
#include "draw/shapes.h"

#include "base/vectors.h"

#include <algorithm>
#include <cmath>

namespace {

Rect around(Vec2 centre, float reach_x, float reach_y) {
    return {centre.x - reach_x, centre.y - reach_y, centre.x + reach_x, centre.y + reach_y};
}

Rect around_line(Vec2 from, Vec2 to, float reach) {
    return {std::min(from.x, to.x) - reach, std::min(from.y, to.y) - reach, std::max(from.x, to.x) + reach,
            std::max(from.y, to.y) + reach};
}

}  // namespace

Rect SoftDisc::bounds() const {
    return around(centre, reach, reach);
}

// Coverage is one half at the radius itself and ends half a pixel beyond it.
Rect SolidDisc::bounds() const {
    return around(centre, radius + 0.5f, radius + 0.5f);
}

Rect Glow::bounds() const {
    return around(centre, reach, reach);
}

Rect Sparkle::bounds() const {
    return around(centre, reach, reach);
}

Rect Limb::bounds() const {
    return around_line(from, to, std::max(from_radius, to_radius) + 0.5f);
}

Rect Streak::bounds() const {
    return around_line(from, to, std::max(from_radius, to_radius) + 0.6f);
}

Rect Ellipse::bounds() const {
    // A long one fades out slowly at its ends: that stops here.
    constexpr float fade = 2.0f;
    // The half extents of a turned ellipse. With rx 6 and ry 12 after a quarter turn they are 12
    // across and 6 down, 14 and 8 with the fade.
    return around(centre, length_of({rx * cosine, ry * sine}) + fade, length_of({rx * sine, ry * cosine}) + fade);
}

Rect RoundBox::bounds() const {
    return around(centre, half_h * std::fabs(sine) + half_w * std::fabs(cosine) + 0.5f,
                  half_h * std::fabs(cosine) + half_w * std::fabs(sine) + 0.5f);
}

Rect Ring::bounds() const {
    return around(centre, rx + half_width + 1.25f, ry + half_width + 1.25f);
}

// Takes the whole height on one side of the centre, whatever the angles. With side -1, outer 20,
// soft 3 and flatness 0.8 it reaches 23 px to the left and 18.4 px up and down.
Rect Fan::bounds() const {
    const float reach = outer + soft;
    const float end = centre.x + reach * side;
    return {std::min(centre.x, end), centre.y - flatness * reach, std::max(centre.x, end), centre.y + flatness * reach};
}

Rect GlowLines::bounds() const {
    if (lines.empty()) return {};
    // Starting from the first line keeps the origin out of the box; the return above makes sure
    // that there is one.
    Rect box = around_line(lines[0].from, lines[0].to, halo);
    for (const GlowLine& line : lines) {
        const Rect part = around_line(line.from, line.to, halo);
        box = {std::min(box.x0, part.x0), std::min(box.y0, part.y0), std::max(box.x1, part.x1),
               std::max(box.y1, part.y1)};
    }
    return box;
}

Rect Polygon::bounds() const {
    return {corners.x0 - 1.0f, corners.y0 - 1.0f, corners.x1 + 1.0f, corners.y1 + 1.0f};
}

void fill_polygon(const PixelBuffer& target, std::span<const Vec2> corners, float least_area,
                  const ShadeColors& colours, float alpha) {
    if (!(alpha > 0.003f)) return;
    // Reads the first corner before the count matters, so the span must not be empty.
    Polygon polygon{.edges = {}, .corners = {corners[0].x, corners[0].y, corners[0].x, corners[0].y}, .alpha = alpha};
    float area = 0;
    for (size_t i = 0; i < corners.size(); ++i) {
        const Vec2 here = corners[i];
        const Vec2 next = corners[(i + 1) % corners.size()];
        // Sums up twice the signed area; the sign tells which way round the corners go. (0, 0),
        // (4, 0), (0, 3) gives 12.
        area += here.x * next.y - next.x * here.y;
        Rect& box = polygon.corners;
        box = {std::min(box.x0, here.x), std::min(box.y0, here.y), std::max(box.x1, here.x), std::max(box.y1, here.y)};
    }
    if (!(std::fabs(area) >= least_area)) return;
    // Fills all four edges. For a triangle the fourth repeats the first, which leaves the shape as
    // it is.
    for (size_t i = 0; i < polygon.edges.size(); ++i) {
        const Vec2 here = corners[i % corners.size()];
        const Vec2 way = corners[(i + 1) % corners.size()] - here;
        // The sign turns the normals outwards for either order of corners. In the triangle above,
        // the edge from (0, 0) to (4, 0) gets the normal (0, -1), so the inner point (1, 1) is at
        // -1. The lower limit on the length keeps two equal corners from dividing by zero.
        const float outwards = (area > 0.0f ? 1.0f : -1.0f) / std::max(length_of(way), 0.0001f);
        const Vec2 normal{way.y * outwards, -way.x * outwards};
        polygon.edges[i] = {normal.x, normal.y, -(normal.x * here.x + normal.y * here.y)};
    }
    fill_shape(target, polygon, colours);
}

void fill_turned_box(const PixelBuffer& target, Vec2 centre, float half_w, float half_h, float corner, float angle,
                     Vec2 pivot, const ShadeColors& colours, float alpha) {
    if (!(alpha > 0.003f) || !(half_w > 0.0f) || !(half_h > 0.0f)) return;
    // Moving the centre about the pivot and then turning the box about its own centre by the same
    // angle equals turning the whole box about the pivot.
    const Vec2 place = pivot + turned(centre - pivot, angle);
    fill_shape(target, RoundBox{place, half_w, half_h, corner, std::cos(angle), std::sin(angle), alpha}, colours);
}
