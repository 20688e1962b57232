#pragma once

#include "draw/blend.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstddef>

// A band along a line of points, with its half width at each.
struct Band {
    static constexpr size_t capacity = 16;
    std::array<Vec2, capacity> points{};
    std::array<float, capacity> half_widths{};
    std::array<float, capacity> way{};  // 0..1, how far along the band each point lies
    size_t count = 0;

    void add(Vec2 point, float half_width) {
        points[count] = point;
        half_widths[count++] = half_width;
    }
};

// Where a pixel lies on a band.
struct BandPlace {
    float outside = 0.5f;  // distance to the edge, below 0 inside; 0.5 = too far to be touched
    float half_width = 0;
    float way = 0;
    float below = 0;  // distance under the middle line
};

// A band made ready for many pixels.
class BandSearch {
public:
    explicit BandSearch(const Band& band);
    BandPlace at(Vec2 pixel) const;

private:
    struct Piece {
        Vec2 from;
        Vec2 along;
        float per_length = 0;  // 1 / squared length
        float lean = 0;        // how far a tapering edge looks back along the piece
        float half_width = 0;
        float growth = 0;
        float way = 0;
        float advance = 0;
    };
    std::array<Piece, Band::capacity> pieces{};
    size_t count = 0;
};

// `colour` says the colour of a BandPlace.
template <typename ColourAt>
void fill_band(const PixelBuffer& target, const Band& band, float alpha, ColourAt colour) {
    if (!target.drawable() || band.count < 2 || !(alpha > 0.003f)) return;
    Vec2 low = band.points[0];
    Vec2 high = band.points[0];
    float reach = 0;
    for (size_t i = 0; i < band.count; ++i) {
        const Vec2 point = band.points[i];
        if (!std::isfinite(point.x) || !std::isfinite(point.y) || !std::isfinite(band.half_widths[i])) return;
        low = {std::min(low.x, point.x), std::min(low.y, point.y)};
        high = {std::max(high.x, point.x), std::max(high.y, point.y)};
        reach = std::max(reach, band.half_widths[i] + 1.5f);
    }
    const BandSearch search(band);
    const PixelBox box = pixel_box(target, low.x - reach, low.y - reach, high.x + reach, high.y + reach);
    paint(target, box, [&](Vec2 pixel) {
        const BandPlace place = search.at(pixel);
        if (place.outside >= 0.5f) return Ink{};
        return Ink{colour(place), std::min(0.5f - place.outside, 1.0f) * alpha};
    });
}
