#pragma once

#include "base/num.h"
#include "base/vectors.h"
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

    void measure();  // sets `way`
};

// Where a pixel lies on a band.
struct BandPlace {
    float outside = 0.5f;  // distance to the edge, below 0 inside; 0.5 = too far to be touched
    float half_width = 0;
    float way = 0;
    float below = 0;  // distance under the middle line
    float aside = 0;  // distance to the left of the way, below 0 to its right
};

// The pieces of a band that reach into a row of pixels, and from where to where they do.
struct BandRow {
    struct Part {
        size_t piece = 0;
        float left = 0;
        float right = 0;
    };
    float left = 0;
    float right = -1;
    std::array<Part, Band::capacity> parts{};
    size_t count = 0;
};

// A band made ready for many pixels.
class BandSearch {
public:
    explicit BandSearch(const Band& band);
    BandRow row(float y) const;
    BandPlace at(Vec2 pixel, const BandRow& row) const;

private:
    struct Piece {
        Vec2 from;
        Vec2 along;
        float per_length = 0;  // 1 / squared length
        float half_width = 0;
        float growth = 0;
        float way = 0;
        float advance = 0;
    };
    std::array<Piece, Band::capacity> pieces{};
    size_t count = 0;
};

inline BandPlace BandSearch::at(Vec2 pixel, const BandRow& row) const {
    BandPlace nearest;
    float per_length = 0;
    for (size_t i = 0; i < row.count; ++i) {
        const BandRow::Part& part = row.parts[i];
        if (pixel.x < part.left || pixel.x > part.right) continue;
        const Piece& piece = pieces[part.piece];
        const Vec2 place = pixel - piece.from;
        const float aside = place.x * piece.along.y - place.y * piece.along.x;
        const float t = std::min(std::max(dot(place, piece.along) * piece.per_length, 0.0f), 1.0f);
        const Vec2 off = place - piece.along * t;
        const float half_width = piece.half_width + piece.growth * t;
        const float reach = half_width + nearest.outside;
        const float squared = dot(off, off);
        if (reach <= 0 || squared >= reach * reach) continue;
        nearest = {std::sqrt(squared) - half_width, half_width, piece.way + piece.advance * t, off.y, aside};
        per_length = piece.per_length;
    }
    nearest.aside *= std::sqrt(per_length);
    return nearest;
}

// Blends what `ink` says of each BandPlace.
template <typename InkAt>
void paint_band(const PixelBuffer& target, const Band& band, InkAt ink) {
    if (!target.drawable() || band.count < 2) return;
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
    if (box.empty()) return;
    mark_dirty_rect(target, box);
    for (int y = box.y0; y < box.y1; ++y) {
        const float middle = static_cast<float>(y) + 0.5f;
        const BandRow row = search.row(middle);
        const int first = std::max(box.x0, to_whole<int>(row.left));
        const int end = std::min(box.x1, to_whole<int>(row.right + 1.0f));
        uint32_t* pixels = target.row(y);
        for (int x = first; x < end; ++x) {
            const Ink here = ink(search.at({static_cast<float>(x) + 0.5f, middle}, row));
            if (here.weight > 0.003f) blend(pixels[x], here.colour, here.weight);
        }
    }
}

// `colour` says the colour of a BandPlace.
template <typename ColourAt>
void fill_band(const PixelBuffer& target, const Band& band, float alpha, ColourAt colour) {
    if (!(alpha > 0.003f)) return;
    paint_band(target, band, [&](const BandPlace& place) {
        const float weight = std::min(0.5f - place.outside, 1.0f) * alpha;
        return weight > 0.003f ? Ink{colour(place), weight} : Ink{};
    });
}
