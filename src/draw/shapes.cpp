#include "draw/shapes.h"

#include "base/num.h"
#include "draw/blend.h"
#include "draw/tables.h"

#include <algorithm>
#include <cmath>

namespace one_pixel {

using Lane = float;
constexpr int lanes = 1;

inline Lane splat(float value) {
    return value;
}
inline Lane root(Lane a) {
    return std::sqrt(a);
}
inline Lane magnitude(Lane a) {
    return std::fabs(a);
}
inline Lane smaller(Lane a, Lane b) {
    return a < b ? a : b;
}
inline Lane larger(Lane a, Lane b) {
    return a > b ? a : b;
}
inline Lane unit(Lane a) {
    return smaller(larger(a, 0.0f), 1.0f);
}
inline Lane above(Lane a, float least) {
    return a > least ? a : 0.0f;
}

struct Group {
    int x;
    Lane centres;

    Group(int first, int, int) : x(first), centres(static_cast<float>(first) + 0.5f) {}
};

struct FlatBrush {
    Rgb colour;

    explicit FlatBrush(Rgb flat) : colour(flat) {}

    void blend(uint32_t* row, const Group& group, Lane weight, Lane) const {
        if (weight > 0.003f) ::blend(row[group.x], colour, weight);
    }
};

struct ShadedBrush {
    ShadeColors colours;

    explicit ShadedBrush(const ShadeColors& pair) : colours(pair) {}

    void blend(uint32_t* row, const Group& group, Lane weight, Lane shade) const {
        if (weight > 0.003f) ::blend(row[group.x], mix(colours.light, colours.shade, shade), weight);
    }
};

#include "draw/shape_rows.inl"

}  // namespace one_pixel

template <typename Shape>
void fill_shape(const PixelBuffer& target, const PixelBox& box, const Shape& shape, const ShadeColors& colours) {
    if (box.empty()) return;
    mark_dirty_rect(target, box);
    one_pixel::fill(target, box, shape, colours);
}

template void fill_shape(const PixelBuffer&, const PixelBox&, const SoftDisc&, const ShadeColors&);
template void fill_shape(const PixelBuffer&, const PixelBox&, const SolidDisc&, const ShadeColors&);
template void fill_shape(const PixelBuffer&, const PixelBox&, const Glow&, const ShadeColors&);
template void fill_shape(const PixelBuffer&, const PixelBox&, const Sparkle&, const ShadeColors&);
template void fill_shape(const PixelBuffer&, const PixelBox&, const Limb&, const ShadeColors&);
template void fill_shape(const PixelBuffer&, const PixelBox&, const Streak&, const ShadeColors&);
template void fill_shape(const PixelBuffer&, const PixelBox&, const Ellipse&, const ShadeColors&);
template void fill_shape(const PixelBuffer&, const PixelBox&, const RoundBox&, const ShadeColors&);
template void fill_shape(const PixelBuffer&, const PixelBox&, const Polygon&, const ShadeColors&);

PixelBox box_around_line(const PixelBuffer& target, Vec2 from, Vec2 to, float reach) {
    return pixel_box(target, std::min(from.x, to.x) - reach, std::min(from.y, to.y) - reach,
                     std::max(from.x, to.x) + reach, std::max(from.y, to.y) + reach);
}

void fill_polygon(const PixelBuffer& target, std::span<const Vec2> corners, float least_area,
                  const ShadeColors& colours, float alpha) {
    if (!(alpha > 0.003f)) return;
    Rect around{corners[0].x, corners[0].y, corners[0].x, corners[0].y};
    float area = 0;
    for (size_t i = 0; i < corners.size(); ++i) {
        const Vec2 here = corners[i];
        const Vec2 next = corners[(i + 1) % corners.size()];
        area += here.x * next.y - next.x * here.y;
        around = {std::min(around.x0, here.x), std::min(around.y0, here.y), std::max(around.x1, here.x),
                  std::max(around.y1, here.y)};
    }
    if (!(std::fabs(area) >= least_area)) return;

    Polygon polygon{.edges = {}, .top = around.y0, .height = std::max(around.y1 - around.y0, 1.0f), .alpha = alpha};
    for (size_t i = 0; i < polygon.edges.size(); ++i) {
        const Vec2 here = corners[i % corners.size()];
        const Vec2 way = corners[(i + 1) % corners.size()] - here;
        const float outwards = (area > 0.0f ? 1.0f : -1.0f) / std::max(std::hypot(way.x, way.y), 0.0001f);
        const Vec2 normal{way.y * outwards, -way.x * outwards};
        polygon.edges[i] = {normal.x, normal.y, -(normal.x * here.x + normal.y * here.y)};
    }
    const PixelBox box = pixel_box(target, around.x0 - 1.0f, around.y0 - 1.0f, around.x1 + 1.0f, around.y1 + 1.0f);
    fill_shape(target, box, polygon, colours);
}

void fill_turned_box(const PixelBuffer& target, Vec2 centre, float half_w, float half_h, float corner, float angle,
                     Vec2 pivot, const ShadeColors& colours, float alpha) {
    if (!(alpha > 0.003f) || !(half_w > 0.0f) || !(half_h > 0.0f)) return;
    const float cosine = std::cos(angle);
    const float sine = std::sin(angle);
    const Vec2 arm = centre - pivot;
    const Vec2 place = pivot + Vec2{cosine * arm.x - sine * arm.y, sine * arm.x + cosine * arm.y};
    const float reach_x = half_h * std::fabs(sine) + half_w * std::fabs(cosine) + 1.0f;
    const float reach_y = half_h * std::fabs(cosine) + half_w * std::fabs(sine) + 1.0f;
    const PixelBox box = pixel_box(target, place.x - reach_x, place.y - reach_y, place.x + reach_x, place.y + reach_y);
    fill_shape(target, box, RoundBox{place, half_w, half_h, corner, cosine, sine, alpha}, colours);
}
