#pragma once

#include "base/types.h"

#include <span>

// The ten digits as line drawings in a box from -1 to 1 each way, y down.

struct DigitLine {
    Vec2 from;
    Vec2 to;
};

// Anything else draws a 0.
std::span<const DigitLine> digit_lines(char digit);
