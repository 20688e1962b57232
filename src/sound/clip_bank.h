#pragma once

#include "world/input/events.h"

#include <array>
#include <vector>

inline constexpr float sample_rate = 44100;  // Hz, of all sound

// The short sounds of the program: mono, -1..1. They are made of formulas, always the same.
struct ClipBank {
    std::array<std::vector<float>, sound_count> clips;  // by `SoundCue`
};

ClipBank build_clip_bank();

// Built on first use, which takes some 20 ms. Any thread.
const ClipBank& clip_bank();
