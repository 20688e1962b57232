/*
 * Draws a float between two bounds from the calling thread's generator.
 */
#pragma once

#include "base/random.h"

inline float rng_between(float low, float high) {
    return low + (high - low) * rng_unit();
}
