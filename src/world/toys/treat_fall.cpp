/*
 * Moves one item through a step of time: it falls, rebounds at half speed from the ends of its
 * range, bounces at most three times and then rests at a whole turn.
 */
#include "base/num.h"
#include "world/toys/treat.h"

#include <algorithm>
#include <cmath>

bool item_fall_step(ToyItem& item, float dt) {
    if (!(dt > 0) || !std::isfinite(dt)) return false;
    dt = std::min(dt, 0.1f);
    item.age += dt;
    if (item.resting && item.vy >= 0) return false;

    item.vy += 680 * dt;
    item.x += item.vx * dt;
    item.y += item.vy * dt;
    item.angle += item.spin * dt;
    if (item.x < item.min_x) {
        item.x = item.min_x;
        item.vx = 0.5f * std::fabs(item.vx);
    } else if (item.x > item.max_x) {
        item.x = item.max_x;
        item.vx = -0.5f * std::fabs(item.vx);
    }
    if (item.y < item.rest_y - 4.2f) return false;

    item.y = item.rest_y - 4.2f;
    if (item.vy > 85 && item.bounces < 3) {
        item.vx *= 0.65f;
        item.vy *= -0.45f;
        item.spin *= 0.55f;
        ++item.bounces;
        return true;
    }
    item.vx = item.vy = item.spin = 0;
    item.resting = true;
    item.angle = std::round(item.angle / two_pi) * two_pi;
    // True only if it came to rest without a bounce; each bounce has already reported itself.
    return item.bounces == 0;
}
