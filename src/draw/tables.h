#pragma once

#include "draw/blend.h"

#include <cstdint>

// Values worked out once.

struct FrostInk {
    uint32_t premultiplied = 0;
    ByteColor colour;
};

// Colour of frost by its weight 0..256.
FrostInk frost_ramp(int weight);

// Exponents 1.12, 1.25, 1.3 and 1.35.
enum class PowerTable : uint8_t { Aurora, Star, Spark, Ember };

float table_sin(float angle);
float table_power(PowerTable table, float x);

// Asked once.
bool has_avx2();
