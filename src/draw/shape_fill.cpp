/*
 * Paints a shape by finding its pixel box, marking that box dirty and running the row code over
 * it. The row code is compiled twice from one include, once for single pixels and once for groups
 * of eight, and each namespace supplies its own lanes. The box is split by columns between the two
 * forms.
 */
#include "base/num.h"
#include "draw/lanes.h"
#include "draw/shapes.h"
#include "draw/tables.h"

#include <algorithm>
#include <cmath>

namespace one_pixel {

#include "draw/shape_rows.inl"

}  // namespace one_pixel

#if defined(__x86_64__)

#include "draw/eight_pixels_on.inl"

namespace eight_pixels {

#include "draw/shape_rows.inl"

}  // namespace eight_pixels

#include "draw/eight_pixels_off.inl"

#endif  // __x86_64__

namespace {

// The pixels of the buffer whose centres lie inside.
PixelBox pixels_inside(const PixelBuffer& target, const Rect& bounds) {
    // A NaN or an infinity in one bound carries into the sum, so one test covers all four. Such a
    // value must not reach the cast to int.
    if (!target.drawable() || !std::isfinite(bounds.x0 + bounds.y0 + bounds.x1 + bounds.y1)) return {};
    // Gives the first pixel whose centre lies past the edge: 2.3 gives 2 (centre 2.5), 2.6 gives
    // 3. Used for the far edge too, it is the end of the range, itself excluded. Clamping before
    // the cast keeps huge values within int.
    const auto first_from = [](float edge, int size) {
        return static_cast<int>(clamp_to(edge + 0.5f, 0.0f, static_cast<float>(size)));
    };
    return {first_from(bounds.x0, target.width), first_from(bounds.y0, target.height),
            first_from(bounds.x1, target.width), first_from(bounds.y1, target.height)};
}

}  // namespace

template <typename Shape>
void fill_shape(const PixelBuffer& target, const Shape& shape, const ShadeColors& colours) {
    const PixelBox box = pixels_inside(target, shape.bounds());
    if (box.empty()) return;
    mark_dirty_rect(target, box);
    PixelBox rest = box;
#if defined(__x86_64__)
    if (has_avx2()) {
        // Eight pixels from here on would reach past the end of the row.
        rest.x0 = std::max(box.x0, target.width - eight_pixels::lanes + 1);
        // In a row of 70 pixels the last group of eight may begin at 62, so this part ends at
        // column 63 and the plain form gets 63 to 69. In a row of 7 this box is empty and the
        // plain form does everything.
        eight_pixels::fill(target, {box.x0, box.y0, std::min(box.x1, rest.x0), box.y1}, shape, colours);
        eight_pixels::finish();
    }
#endif
    if (!rest.empty()) one_pixel::fill(target, rest, shape, colours);
}

// The template's body is known in this file alone, so a new shape needs a line here or its callers
// won't link.
template void fill_shape(const PixelBuffer&, const SoftDisc&, const ShadeColors&);
template void fill_shape(const PixelBuffer&, const SolidDisc&, const ShadeColors&);
template void fill_shape(const PixelBuffer&, const Glow&, const ShadeColors&);
template void fill_shape(const PixelBuffer&, const Sparkle&, const ShadeColors&);
template void fill_shape(const PixelBuffer&, const Limb&, const ShadeColors&);
template void fill_shape(const PixelBuffer&, const Streak&, const ShadeColors&);
template void fill_shape(const PixelBuffer&, const Ellipse&, const ShadeColors&);
template void fill_shape(const PixelBuffer&, const RoundBox&, const ShadeColors&);
template void fill_shape(const PixelBuffer&, const Ring&, const ShadeColors&);
template void fill_shape(const PixelBuffer&, const Fan&, const ShadeColors&);
template void fill_shape(const PixelBuffer&, const GlowLines&, const ShadeColors&);
template void fill_shape(const PixelBuffer&, const Polygon&, const ShadeColors&);
