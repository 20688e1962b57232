#include "world/visitors/fishing_spot.h"

#include "base/random.h"

#include <algorithm>

void open_fishing_spot(FishingSpot& stand, float width, float ground_y) {
    const float low = std::max(0.22f * width, std::min(0.45f * width, 260.0f));
    const float high = std::max(0.78f * width, low);
    stand.x = low + (high - low) * rng_unit();
    stand.y = ground_y;
    stand.remaining = 9.5f;
    stand.active = true;
    stand.ready = false;
    stand.taken = false;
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
