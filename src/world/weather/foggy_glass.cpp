#include "world/weather/foggy_glass.h"

#include <algorithm>

namespace {

constexpr int cell_size = 10;

}  // namespace

void FoggyGlass::resize(int width, int height) {
    cols = std::max(width / cell_size, 1) + 1;
    rows = std::max(height / cell_size, 1) + 1;
    cells.assign(static_cast<size_t>(cols) * static_cast<size_t>(rows), 1.0f);
}
