/*
 * Computes endless fire, rain, wind and bells, one stereo sample at a time. Noise from a shared
 * SoundChance runs through low-pass filters of the form x += (input - x) * share, where a smaller
 * share leaves lower tones; Drips adds short tones to fire and rain. Filters, phases and
 * loudnesses keep their state between calls, so next() has to be called once for each sample at
 * sample_rate, or pitches and times shift.
 */
#include "sound/ambience.h"

#include "base/num.h"
#include "sound/clip_bank.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr Drips::Habit sparks_of_fire{0.004f, 0.00005f, 0.05f, 0.07f, 620, 780, 0.45f, 0.9975f};
constexpr Drips::Habit drops_of_rain{0.004f, 0.00035f, 0.035f, 0.065f, 780, 1350, 0.65f, 0.9945f};

constexpr std::array<float, 8> chime_scale{523.25f, 587.33f, 659.25f, 783.99f, 880, 1046.5f, 1174.66f, 1318.51f};

void swing(float& phase, float step) {
    phase = std::fmod(phase + step, two_pi);
}

}  // namespace

Stereo heard_from(float pan) {
    const float side = clamp_to(pan, -0.7f, 0.7f) * 0.5f;
    return {1 - side, 1 + side};
}

float SoundChance::unit() {
    state = state * 1664525u + 1013904223u;
    // 24 bits fit a float exactly, so the greatest value stays just below 1.
    return static_cast<float>(state >> 8) * 0x1p-24f;
}

Stereo Drips::next(const Habit& habit, SoundChance& chance) {
    // Draws only while the last tone is nearly gone. For rain, 0.00035 a sample means some 15
    // drops in a second of quiet.
    if (loudness < habit.silence && chance.unit() < habit.chance) {
        loudness = habit.softest + habit.louder * chance.unit();
        pitch = habit.lowest + habit.higher * chance.unit();
        phase = 0;
        place = chance.place(habit.spread);
    }
    if (!(loudness > 0.0001f)) {
        loudness = 0;
        return {};
    }
    swing(phase, pitch * two_pi / sample_rate);
    const float sound = std::sin(phase) * loudness;
    loudness *= habit.ring;
    return place * sound;
}

Stereo CampfireSound::next(SoundChance& chance) {
    const float noise = chance.noise();
    hiss += (noise - hiss) * 0.015f;
    rumble += (hiss - rumble) * 0.012f;
    unrest += (std::fabs(noise) - unrest) * 0.002f;

    if (pop_loudness < 0.005f && chance.unit() < 0.00022f) {
        pop_loudness = 0.09f + 0.14f * chance.unit();
        pop_place = chance.place(0.55f);
    }
    pop_air += (noise - pop_air) * 0.36f;
    const float pop = pop_loudness * (noise - pop_air);
    pop_loudness *= 0.992f;

    const float base = (0.35f * unrest + 0.28f) * rumble;
    Stereo sound{0.96f * base, 1.04f * base};
    sound += pop_place * pop;
    sound += sparks.next(sparks_of_fire, chance);
    return sound;
}

float RainSound::Curtain::next(float noise) {
    fast += (noise - fast) * 0.18f;
    slow += (fast - slow) * 0.015f;
    // The difference of two low-passes leaves the band between them.
    return fast - slow;
}

Stereo RainSound::next(SoundChance& chance) {
    const float here = left.next(chance.noise());
    const float there = right.next(chance.noise());
    swing(swell, 0.0000199466f);  // 0.14 Hz
    Stereo sound = Stereo{here, there} * ((0.86f + 0.14f * std::sin(swell)) * 0.22f);
    sound += drops.next(drops_of_rain, chance);
    return sound;
}

float SnowWindSound::Draught::next(float noise, float strength) {
    band += (noise - band) * (0.025f + 0.045f * strength);
    slow += (band - slow) * 0.006f;
    return 0.009f * noise + (0.18f + 0.14f * strength) * (band - slow);
}

Stereo SnowWindSound::next(SoundChance& chance) {
    const float here = chance.noise();
    const float there = chance.noise();
    swing(angle, 0.000015672345f);  // 0.11 Hz
    // The right ear is 1.15 rad ahead, so a gust is strongest there about 1.7 s before the left.
    return {left.next(here, 0.5f + 0.5f * std::sin(angle)), right.next(there, 0.5f + 0.5f * std::sin(angle + 1.15f))};
}

Stereo ChimeSound::Bell::next() {
    if (loudness == 0) return {};
    swing(phase, pitch * two_pi / sample_rate);
    attack = std::min(attack + 0.00012597631f, 1.0f);
    const float sound = (std::sin(phase) + 0.18f * std::sin(2 * phase)) * loudness * attack;
    loudness *= 0.999935f;
    if (loudness < 0.0001f) loudness = 0;
    return place * sound;
}

void ChimeSound::strike(SoundChance& chance) {
    // Takes the quieter bell. A bell rings for about 2.1 s and two rests last at least 2.6 s, so
    // that one is silent by now and can be replaced without a click.
    Bell& bell = bells[1].loudness < bells[0].loudness ? bells[1] : bells[0];
    // The + 1 moves the note on, so the same one never sounds twice in a row.
    note = (note + to_whole<uint64_t>(3 * chance.unit()) + 1) % chime_scale.size();
    bell = {.pitch = chime_scale[note], .loudness = 0.045f, .place = chance.place(0.55f)};
    rest = to_whole<uint32_t>((1.3f + 1.4f * chance.unit()) * sample_rate);
}

Stereo ChimeSound::next(SoundChance& chance) {
    if (rest > 0)
        --rest;
    else
        strike(chance);

    Stereo sound = bells[0].next();
    sound += bells[1].next();
    air.left += (chance.noise() - air.left) * 0.03f;
    air.right += (chance.noise() - air.right) * 0.03f;
    sound += air * 0.04f;
    return sound;
}
