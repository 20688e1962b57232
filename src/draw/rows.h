#pragma once

#include "base/types.h"

#include <cstdint>
#include <span>

// Whole rows of pixels at once.

// A row of a premultiplied picture over one of the frame.
void lay_row_over(uint32_t* frame, const uint32_t* picture, int count);

// One colour over a row of pixels, with a weight from 0 to 1 for each or for all.
void blend_row(uint32_t* pixels, std::span<const float> weights, Rgb colour);
void blend_row(std::span<uint32_t> pixels, float weight, Rgb colour);
