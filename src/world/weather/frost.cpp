/*
 * Holds the frost pictures of the four screen corners and a mask of what has been thawed. The mask
 * follows the screen in cells of 12 px. An empty one marks a record without frost, on which
 * `resize` and `thaw` do nothing.
 */
#include "world/weather/frost.h"

#include "world/weather/frost_growth.h"
#include "world/weather/glass_cells.h"

#include <algorithm>

namespace {

constexpr int thaw_cell = 12;

void cover_screen(FrostCorners& frost, int width, int height) {
    frost.width = width;
    frost.height = height;
    frost.cols = std::max(width / thaw_cell, 1) + 1;
    frost.rows = std::max(height / thaw_cell, 1) + 1;
    frost.thaw_mask.assign(static_cast<size_t>(frost.cols) * static_cast<size_t>(frost.rows), 1.0f);
}

}  // namespace

FrostCorners::FrostCorners(int screen_width, int screen_height) {
    if (screen_width <= 0 || screen_height <= 0) return;
    cover_screen(*this, screen_width, screen_height);
    layers = grow_frost(frost_sizes(width, height));
}

void FrostCorners::resize(int new_width, int new_height) {
    if (thaw_mask.empty()) return;
    cover_screen(*this, new_width, new_height);
    const FrostSizes sizes = frost_sizes(width, height);
    // A 1920 px wide screen that grows from 1080 to 1200 px keeps its sizes, so the pictures stay,
    // but the mask is whole again.
    if (sizes == FrostSizes{layers[0].size, layers[2].size}) return;
    layers = grow_frost(sizes);
    ++generation;
}

void FrostCorners::thaw(float x, float y, float radius) {
    // Written this way, the test also turns away NaN.
    if (thaw_mask.empty() || !(radius > 0)) return;
    thawed = true;
    wipe_cells(thaw_mask, cols, rows, thaw_cell, {x, y}, radius, 0.85f);
}

void FrostCorners::refreeze() {
    std::fill(thaw_mask.begin(), thaw_mask.end(), 1.0f);
    opacity = 0.75f;
    target_opacity = 1;
    active = true;
}

void FrostCorners::clear() {
    layers = {};
    thaw_mask.clear();
    opacity = 0;
    active = false;
}
