#pragma once

#include <array>
#include <cstdint>

// The quiet sounds that go on for hours, computed sample by sample.

struct Stereo {
    float left = 0;
    float right = 0;

    Stereo& operator+=(Stereo other) {
        left += other.left;
        right += other.right;
        return *this;
    }
    friend Stereo operator*(Stereo sound, float k) { return {sound.left * k, sound.right * k}; }
};

// How loud something at `pan`, -0.7..0.7 from left to right, is in each ear.
Stereo heard_from(float pan);

// The chance that all of them share.
struct SoundChance {
    uint32_t state = 0x5EEDC027;

    float unit();  // 0..1, never 1
    float noise() { return 2 * unit() - 1; }
    Stereo place(float spread) { return heard_from(noise() * spread); }
};

// A short ringing tone now and then, each at a pitch and a place of its own.
struct Drips {
    struct Habit {
        float silence;  // below this loudness the next one may come
        float chance;   // for each sample
        float softest;
        float louder;  // at most that much more
        float lowest;  // Hz
        float higher;
        float spread;
        float ring;  // share that is left after a sample
    };

    float loudness = 0;
    float phase = 0;
    float pitch = 0;
    Stereo place{0.5f, 0.5f};

    Stereo next(const Habit& habit, SoundChance& chance);
};

struct CampfireSound {
    float hiss = 0;
    float rumble = 0;
    float unrest = 0;
    float pop_loudness = 0;
    float pop_air = 0;
    Stereo pop_place{0.5f, 0.5f};
    Drips sparks;

    Stereo next(SoundChance& chance);
};

struct RainSound {
    struct Curtain {
        float fast = 0;
        float slow = 0;

        float next(float noise);
    };

    Curtain left;
    Curtain right;
    float swell = 0;  // rad
    Drips drops;

    Stereo next(SoundChance& chance);
};

struct SnowWindSound {
    struct Draught {
        float band = 0;
        float slow = 0;

        float next(float noise, float strength);
    };

    Draught left;
    Draught right;
    float angle = 0;

    Stereo next(SoundChance& chance);
};

// Bells that wander upwards through a scale of five tones, and the air between them.
struct ChimeSound {
    struct Bell {
        float phase = 0;
        float pitch = 0;
        float loudness = 0;  // 0 = free
        float attack = 0;
        Stereo place;

        Stereo next();
    };

    uint64_t note = 0;
    uint32_t rest = 11025;  // samples until the next bell
    std::array<Bell, 2> bells{};
    Stereo air;

    Stereo next(SoundChance& chance);

private:
    void strike(SoundChance& chance);
};
