/*
 * Opens a fishing visit at a random place and runs it for 9.5 s; the fish is out after 3.3 s
 * unless already taken.
 */
#include "world/visitors/fishing_spot.h"

#include "base/random.h"

#include <algorithm>

void open_fishing_spot(FishingSpot& spot, float width, float ground_y) {
    // A width of 400 gives 180 to 312, and 1920 gives about 422 to 1498.
    const float low = std::max(0.22f * width, std::min(0.45f * width, 260.0f));
    const float high = std::max(0.78f * width, low);
    spot.x = low + (high - low) * rng_unit();
    spot.y = ground_y;
    spot.remaining = 9.5f;
    spot.active = true;
    spot.ready = false;
    spot.taken = false;
}

void FishingSpot::update(float dt, float ground_y) {
    if (!active) return;
    y = ground_y;
    remaining -= dt;
    phase += 7 * dt;
    if (remaining < 6.2f && !taken) ready = true;
    if (remaining <= 0) active = false;
}

void FishingSpot::rescale(float k) {
    x *= k;
    y *= k;
}

void FishingSpot::shift_x(float dx) {
    x += dx;
}
