/*
 * Rolls a resting drop, size 1.6 to 3.2, alpha 0.55 to 0.85.
 */
#include "world/weather/rain.h"

#include "base/random.h"

WindowSpot new_window_spot(float x) {
    const float size = 1.6f + 1.6f * rng_unit();
    return {x, size, 0.55f + 0.3f * rng_unit()};
}
