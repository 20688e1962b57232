#pragma once

#include <cstdint>

// When the last input came, worked out from how long there was none.
struct IdleStamp {
    uint32_t last_input = 0;  // ms, wraps

    // "now - idle" wobbles by some ms from question to question; only more than that is a new input.
    void update(uint32_t now, uint32_t idle) {
        constexpr int32_t wobble = 50;
        const uint32_t input = now - idle;
        if (static_cast<int32_t>(input - last_input) > wobble || !known_) last_input = input;
        known_ = true;
    }

private:
    bool known_ = false;
};
