/*
 * Clears a disc out of a grid of glass cells: it narrows the grid to the rows and columns the disc
 * can touch, then lowers the cells whose middle lies inside.
 */
#include "world/weather/glass_cells.h"

#include "base/num.h"

#include <algorithm>
#include <cmath>
#include <utility>

void wipe_cells(std::vector<float>& cells, int cols, int rows, int cell_size, Vec2 middle, float radius, float rim) {
    const auto size = static_cast<float>(cell_size);
    const auto touched = [=](float place, int count) {
        return std::pair{std::clamp(to_whole<int>(std::floor((place - radius) / size)), 0, count),
                         std::clamp(to_whole<int>(std::ceil((place + radius) / size)), 0, count)};
    };
    const auto [top, bottom] = touched(middle.y, rows);
    const auto [left, right] = touched(middle.x, cols);
    for (int row = top; row < bottom; ++row) {
        for (int column = left; column < right; ++column) {
            const float dx = (static_cast<float>(column) + 0.5f) * size - middle.x;
            const float dy = (static_cast<float>(row) + 0.5f) * size - middle.y;
            const float part = (dx * dx + dy * dy) / (radius * radius);
            // Written so that a NaN, as from 0 / 0 with a radius of 0, skips the cell too.
            if (!(part < 1)) continue;
            float& cell = cells[static_cast<size_t>(row * cols + column)];
            // Halfway out, part is 0.25, so a rim of 0.8 leaves 0.2 at most.
            cell = std::min(cell, rim * part);
        }
    }
}
