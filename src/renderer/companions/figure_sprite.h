#pragma once

#include "base/num.h"
#include "base/types.h"
#include "draw/figure_scratch.h"
#include "draw/pixel_buffer.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <utility>
#include <vector>

// The part of the frame that a figure may cover, px; far away it stays far away.
struct SpriteBox {
    int64_t left = 0;
    int64_t top = 0;
    int width = 0;
    int height = 0;

    // Lengths are unit px.
    static SpriteBox around(Vec2 feet, float half_width, float above, float below, float scale) {
        const int half = to_whole<int>(std::ceil(half_width * scale));
        const int over = to_whole<int>(std::ceil(above * scale));
        const int under = to_whole<int>(std::ceil(below * scale));
        return {int64_t{to_whole<int>(feet.x * scale)} - half, int64_t{to_whole<int>(feet.y * scale)} - over, 2 * half,
                over + under};
    }

    bool meets(const PixelBuffer& target) const {
        return width > 0 && height > 0 && left < target.width && top < target.height && left + width > 0 &&
               top + height > 0;
    }

    // In unit px.
    Vec2 corner(float scale) const { return {static_cast<float>(left) / scale, static_cast<float>(top) / scale}; }
};

// Has a figure painted into the thread's sprite and lays that over the frame.
template <typename Paint>
void draw_through_sprite(const PixelBuffer& target, const SpriteBox& box, float feet_y, const FigureBlitStyle& style,
                         float scale, Paint paint) {
    FigureScratch& scratch = figure_scratch(false);
    std::vector<uint32_t> own;
    const bool nested = std::exchange(scratch.in_use, true);
    std::vector<uint32_t>& pixels = nested ? own : scratch.pixels;
    const size_t size = static_cast<size_t>(box.width) * static_cast<size_t>(box.height);
    if (pixels.size() < size) pixels.resize(size);
    std::fill_n(pixels.begin(), size, 0u);

    const PixelBuffer sprite{{pixels.data(), size}, box.width, box.height};
    paint(sprite);
    blit_figure_sprite(target, sprite, box.left, box.top, feet_y, style, scale);
    if (!nested) scratch.in_use = false;
}
