/*
 * Paints a cone of light row by row. For each pixel row draw_beam turns the conditions for being
 * inside the cone into limits on x, so that it visits only the pixels within. Their weights come
 * from two tables of powers, one along the beam and one across, and blend_row puts them down in
 * one go.
 */
#include "renderer/fox_and_visitors/beam.h"

#include "base/num.h"
#include "draw/dirty_tiles.h"
#include "draw/rows.h"
#include "world/strip.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <vector>

namespace {

// A power of 0..1, for many pixels.
class Fading {
public:
    explicit Fading(float exponent) {
        for (size_t i = 0; i < values.size(); ++i) values[i] = std::pow(static_cast<float>(i) / steps, exponent);
    }
    // x has to be within 0 to 1. At 1 the index is 64 and the next entry is read as well, which is
    // why the table has steps + 2 values.
    float operator()(float x) const {
        const float place = x * steps;
        const auto i = static_cast<size_t>(place);
        return values[i] + (values[i + 1] - values[i]) * (place - static_cast<float>(i));
    }

private:
    static constexpr int steps = 64;
    std::array<float, steps + 2> values{};
};

// Leaves of a span of x what has a + b x above 0.
void keep_positive(Span& span, float a, float b) {
    // The limit is where the line crosses 0: a = -3 and b = 0.5 raise x0 to 6. With b = 0 the row
    // is wholly in or shrinks to its first place.
    if (b > 0) span.x0 = std::max(span.x0, -a / b);
    if (b < 0) span.x1 = std::min(span.x1, -a / b);
    if (b == 0 && !(a > 0)) span.x1 = span.x0;
}

}  // namespace

void draw_beam(const PartFrame& lamp, const Beam& beam) {
    if (!lamp.target.drawable()) return;
    const Fading along(beam.along);
    const Fading across(beam.across);
    const Vec2 from = lamp.at({0, 0});
    const Vec2 end = lamp.at({beam.length, 0});
    const float margin = beam.margin * lamp.scale;
    const PixelBox box = pixel_box(lamp.target, std::min(from.x, end.x) - margin, std::min(from.y, end.y) - margin,
                                   std::max(from.x, end.x) + margin, std::max(from.y, end.y) + margin);
    if (box.empty()) return;
    mark_dirty_rect(lamp.target, box);

    // Each row crosses the cone once.
    const float slope = beam.growth / beam.length;
    // How far a place in the lamp's frame moves per pixel to the right. It is the same everywhere,
    // so one start per row is enough.
    const Vec2 step = lamp.place_of({1, 0}) - lamp.place_of({0, 0});
    static thread_local std::vector<float> weights;
    for (int y = box.y0; y < box.y1; ++y) {
        const Vec2 start = lamp.place_of({0.5f, static_cast<float>(y) + 0.5f});
        Span span{static_cast<float>(box.x0), static_cast<float>(box.x1 - 1)};
        // Ahead of the lamp, before the beam's end, and then within both slanted sides.
        keep_positive(span, start.x, step.x);
        keep_positive(span, beam.length - start.x, -step.x);
        for (const float side : {-1.0f, 1.0f}) {
            keep_positive(span, beam.half_width + slope * start.x - side * start.y, slope * step.x - side * step.y);
        }
        const int first = to_whole<int>(std::ceil(span.x0));
        weights.clear();
        for (int x = first; static_cast<float>(x) <= span.x1; ++x) {
            const Vec2 p = start + step * static_cast<float>(x);
            const float inside = 1 - std::fabs(p.y) / (beam.half_width + slope * p.x);
            weights.push_back(beam.strength * along(clamp_to(1 - p.x / beam.length, 0, 1)) *
                              across(clamp_to(inside, 0, 1)));
        }
        if (!weights.empty()) blend_row(lamp.target.row(y) + first, weights, beam.colour);
    }
}
