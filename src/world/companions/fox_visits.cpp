/*
 * Decides when the fox goes away and when it comes back, one tick at a time. tick counts down and
 * returns Leave or Return once, then answers Nothing until fox_left or fox_back is called, which
 * sets the next period's length and advances counter. The random lengths are hashed from counter,
 * so the same counter gives the same lengths.
 */
#include "world/companions/fox.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr float minute = 60;

// Each draw has a seed of its own for every period.
constexpr uint32_t stay_draw = 0xCC623AF3;
constexpr uint32_t next_stay_draw = 0x08D12E65;
constexpr uint32_t away_draw = 0xA708A81E;
constexpr uint32_t longest_away_draw = 0x6A99B4AC;

float period_chance(uint32_t period, uint32_t draw) {
    return fox_chance(period * 0x3C6EF372u + draw);
}

float stay_length(uint32_t period, uint32_t draw) {
    return 180.0f + 120.0f * period_chance(period, draw);
}

}  // namespace

float fox_chance(uint32_t seed) {
    uint32_t h = seed ^ 0x85EBCA6Bu;
    h ^= h >> 16;
    h *= 0x7FEB352Du;
    h ^= h >> 15;
    h *= 0x846CA68Bu;
    // Both parts of the xor fit in 24 bits, so the result lies in [0, 1) and a float holds it
    // exactly.
    return static_cast<float>((h >> 8) ^ (h >> 24)) * 0x1p-24f;
}

FoxCall FoxVisitSchedule::tick(float dt, uint8_t minutes, bool busy) {
    const float passed = std::isfinite(dt) ? std::clamp(dt, 0.0f, 1.0f) : 0.0f;
    switch (state) {
        case FoxVisit::Present:
            if (minutes == 0) {
                // Infinity marks a stay without end; once minutes is above zero, the next tick
                // finds it not finite and draws a real length.
                remaining = std::numeric_limits<float>::infinity();
                return FoxCall::Nothing;
            }
            remaining = std::isfinite(remaining) ? std::max(remaining - passed, 0.0f) : stay_length(counter, stay_draw);
            // Time runs on while busy, so an overdue fox leaves on the first tick that isn't.
            if (busy || remaining > 0) return FoxCall::Nothing;
            state = FoxVisit::Leaving;
            return FoxCall::Leave;
        case FoxVisit::Away: {
            // Shorter when the user has chosen less meanwhile.
            const float longest =
                (0.8f + 0.4f * period_chance(counter, longest_away_draw)) * 1.2f * minute * static_cast<float>(minutes);
            // With minutes at 10 the cap lies between 576 and 864 s; at 0 it is 0, so the fox
            // returns on this tick.
            remaining = std::min(remaining, longest) - passed;
            if (remaining > 0) return FoxCall::Nothing;
            state = FoxVisit::Returning;
            return FoxCall::Return;
        }
        default:
            return FoxCall::Nothing;
    }
}

void FoxVisitSchedule::fox_left(uint8_t minutes) {
    state = FoxVisit::Away;
    remaining = (0.8f + 0.4f * period_chance(counter, away_draw)) * minute * std::max<float>(minutes, 1);
    ++counter;
}

void FoxVisitSchedule::fox_back() {
    state = FoxVisit::Present;
    remaining = stay_length(counter, next_stay_draw);
    ++counter;
}
