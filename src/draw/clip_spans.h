#pragma once

#include "base/types.h"
#include "draw/pixel_buffer.h"

#include <algorithm>
#include <cstdint>
#include <functional>
#include <span>
#include <utility>
#include <vector>

struct RowSpan {
    float start = 0;
    float end = 0;

    friend bool operator==(const RowSpan&, const RowSpan&) = default;
};

// Runs `draw`, then puts back the pixels of `box` that the windows (and `active`, the last of at most 16) cover.
// Windows are world px.
void draw_particle_clipped(const PixelBuffer& target, const PixelBox& box, std::span<const Rect> windows,
                           const Rect* active, float scale, const std::function<void()>& draw);

// The parts of a row that no window covers; fills both lists.
void collect_open_spans(std::span<const Rect> windows, float y, float x0, float x1, std::vector<RowSpan>& covered,
                        std::vector<RowSpan>& open);

// One row of the rainbow.
struct RainbowRow {
    uint32_t* pixels = nullptr;
    int width = 0;
    float centre_x = 0;
    float dy2 = 0;  // squared distance of the row from the centre
    float outer_radius = 0;
    float band = 0;
    float opacity = 0;
    int first = 0;  // columns painted so far
    int end = 0;
};

// First and end column painted; 0, 0 = nothing.
std::pair<int, int> span_rainbow_row(RainbowRow& row, float x0, float x1);
