#pragma once

#include "config/settings.h"
#include "sound/ambience.h"
#include "sound/clip_bank.h"
#include "world/input/events.h"

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>

// What the user wants to hear all the time.
struct SoundWishes {
    float volume = 0.35f;  // of the ambience, 0..1
    WeatherEffect season = WeatherEffect::Snow;
    bool enabled = false;
    bool ambience_on = true;
    bool campfire_on = false;

    friend bool operator==(const SoundWishes&, const SoundWishes&) = default;
};

inline constexpr float silence = 0.00001f;

// A clip that plays, and fades at its end.
struct Voice {
    const std::vector<float>* clip = nullptr;  // none = free
    size_t position = 0;
    uint64_t serial = 0;  // larger is newer
    float volume = 0;
    Stereo place{1, 1};
    Stereo last;

    Stereo next();
};

// Mixes ambience and clips. It belongs to the sound thread and allocates nothing while it plays.
struct Mixer {
    const ClipBank& bank = clip_bank();
    SoundWishes wishes;
    uint64_t next_serial = 1;
    std::array<Voice, 8> voices{};
    Stereo rest;  // what clips that had to make room leave behind: it dies away within some ms, so nothing clicks
    float level = 0;

    // The layers of the ambience, each with its own level.
    float campfire_level = 0;
    float rain_level = 0;
    float snow_wind_level = 0;
    float chime_level = 0;
    SoundChance chance;
    CampfireSound campfire;
    RainSound rain;
    SnowWindSound snow_wind;
    ChimeSound chimes;

    // The oldest of eight makes room.
    void play(SoundCue id, float volume);

    // Fills the buffer with pairs of left and right.
    void render(std::span<int16_t> out);

    // Something can be heard or is about to be.
    bool audible() const;

private:
    Stereo ambience();
    Stereo clips();
};
