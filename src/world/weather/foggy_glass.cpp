/*
 * Keeps a grid of fog over the screen, lets a wipe clear it, and now and then leaves a falling
 * drop behind.
 */
#include "world/weather/foggy_glass.h"

#include "base/random.h"
#include "world/weather/glass_cells.h"

#include <algorithm>

namespace {

constexpr int cell_size = 10;

}  // namespace

void FoggyGlass::resize(int width, int height) {
    // One extra cell covers the remainder: 1925 px give 193 columns, and anything under 20 px
    // gives 2.
    cols = std::max(width / cell_size, 1) + 1;
    rows = std::max(height / cell_size, 1) + 1;
    cells.assign(static_cast<size_t>(cols) * static_cast<size_t>(rows), 1.0f);
}

void FoggyGlass::wipe(float x, float y, float radius, bool make_drop) {
    constexpr size_t most_drops = 48;
    wipe_cells(cells, cols, rows, cell_size, {x, y}, radius, 0.72f);
    if (!make_drop || drops.size() >= most_drops || rng_unit() >= 0.28f) return;
    FogDrop drop;
    drop.x = x + rng_spread(20);
    drop.y = y + rng_between(-4, 8);
    drop.vy = rng_between(28, 68);
    drop.size = rng_between(2, 3.6f);
    drop.life = rng_between(2.2f, 4.5f);
    drops.push_back(drop);
}
