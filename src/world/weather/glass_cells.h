#pragma once

#include "base/types.h"

#include <vector>

// Frost and condensation lie on the glass in square cells, 1 untouched .. 0 clear.

// The pointer clears a disc: wholly in its middle, down to `rim` at its edge. Nothing gets denser.
void wipe_cells(std::vector<float>& cells, int cols, int rows, int cell_size, Vec2 middle, float radius, float rim);
