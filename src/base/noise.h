#pragma once

#include <cstdint>

// Smooth noise -1..1 along a line.
float value_noise_1d(float x, uint32_t seed);
