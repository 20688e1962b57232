/*
 * Computes the short clips from formulas, as mono samples. Each cue has a function that gives
 * make_clip() a lambda from time to value, or mixes several notes into a silent clip with
 * add_note(). Many lambdas keep noise, filters and phases from one sample to the next, so the
 * times must come in order and without gaps. clip_for() picks the function for a cue, and
 * build_clip_bank() stores the results by cue number, where the mixer finds them.
 */
#include "sound/clip_bank.h"

#include "base/num.h"

#include <algorithm>
#include <cmath>
#include <cstdint>

// How each sound is made. t is the time in its clip, tau the time in one of its notes; all times are seconds.

namespace {

using Clip = std::vector<float>;

float time_at(size_t sample) {
    return static_cast<float>(sample) / sample_rate;
}

// Of a tone that has swung so many times.
float wave(float turns) {
    return std::sin(two_pi * turns);
}

float fade(float x) {
    return std::sin(clamp_to(x, 0, 1) * pi / 2);
}

// Squaring the sine gives a slope of 0 at both ends, so a swell has no corner. Halfway it is 0.5;
// outside 0..1 it stays at 0 or 1.
float soft_fade(float x) {
    return fade(x) * fade(x);
}

// `sound` gives the value at a time; it is asked in order.
template <typename Sound>
Clip make_clip(size_t length, Sound sound) {
    Clip clip(length);
    for (size_t i = 0; i < length; ++i) clip[i] = sound(time_at(i));
    return clip;
}

// Adds a note that may be cut off by the clip's end.
template <typename Sound>
void add_note(Clip& clip, size_t start, size_t length, Sound sound) {
    // tau counts from the note's own start. Samples are added, so notes may overlap.
    for (size_t i = 0; i < length && start + i < clip.size(); ++i) clip[start + i] += sound(time_at(i));
}

// A tone whose pitch may change at any time.
struct Tone {
    float phase = 0;

    // Adds up the turns step by step, so a change of pitch bends the tone without a jump and the
    // pitch given is the one heard. In wave(pitch * t) a rising pitch sounds higher than its
    // value, because t multiplies the change as well.
    float advance(float pitch) {
        phase = std::fmod(phase + two_pi * pitch / sample_rate, two_pi);
        return phase;
    }
};

struct Noise {
    // Each clip starts from a fixed state, so its noise is the same on every build.
    uint32_t state;
    float smooth = 0;

    float next() {
        state = state * 1664525u + 1013904223u;
        return 2 * static_cast<float>(state >> 9) * 0x1p-23f - 1;
    }

    // A smaller share leaves lower tones.
    float smoothed(float share) { return smooth += (next() - smooth) * share; }
};

// A voice sounds strongest round one pitch, whatever it sings.
struct Throat {
    int harmonics;
    float width;    // Hz
    float keynote;  // how much more of it
};

// A harmonic weighs more the nearer it lies to centre. With the duckling's throat, a pitch of 425
// Hz and a centre of 1225 Hz, the third (1275 Hz) gets 0.97 and the first 0.12 + 0.35 = 0.47.
// Dividing by the sum of the weights keeps the result within -1..1. Orders are whole numbers, so
// the wrap of the phase at a full turn goes unheard.
float sing(const Throat& throat, float phase, float pitch, float centre) {
    float sum = 0;
    float weights = 0;
    for (int k = 1; k <= throat.harmonics; ++k) {
        const float order = static_cast<float>(k);
        const float away = (order * pitch - centre) / throat.width;
        const float weight = 1 / (1 + away * away) + (k == 1 ? throat.keynote : 0);
        sum += weight * std::sin(order * phase);
        weights += weight;
    }
    return sum / std::max(weights, 0.0001f);
}

// One syllable of a call: its pitch goes from the first to the second and falls to the third.
struct Syllable {
    size_t start;  // samples
    size_t length;
    float from;  // Hz
    float top;
    float to;
    float loudness;
};

Clip arpeggio() {
    struct Note {
        size_t start;
        float pitch;
        float loudness;
    };
    constexpr std::array<Note, 3> notes{{{0, 1046.5f, 0.14f}, {2646, 1318.51f, 0.12f}, {5292, 1568, 0.14f}}};
    Clip clip(24255);
    for (const Note& note : notes) {
        // Asks for the length of the whole clip; the later notes, 0.06 and 0.12 s in, are cut off
        // by add_note().
        add_note(clip, note.start, clip.size(), [&](float tau) {
            const float turns = note.pitch * tau;
            return note.loudness * (wave(turns) + 0.25f * wave(2 * turns)) * std::min(120 * tau, 1.0f) *
                   std::exp(-7.5f * tau);
        });
    }
    return clip;
}

Clip pip() {
    return make_clip(7938, [](float t) {
        const float pitch = 920 + 480 * (1 - std::exp(-20 * t));
        // Heard higher than pitch while it climbs: at 0.05 s pitch is about 1223 Hz, but the turns
        // add up at 1400 Hz.
        return std::exp(-18 * t) * std::min(250 * t, 1.0f) * 0.16f * wave(pitch * t);
    });
}

Clip whoosh() {
    return make_clip(21168, [air = Noise{0x13572468}](float t) mutable {
        // Rises to 0.75 at 0.12 s and is back at 0 after 0.48 s, the length of the clip.
        const float swell = std::max(1 - t / 0.48f, 0.0f) * std::min(t / 0.12f, 1.0f);
        return std::exp(-4.5f * t) * 0.04f * wave(1480 * t) + swell * 0.22f * air.smoothed(0.08f);
    });
}

Clip thunder() {
    return make_clip(50715, [air = Noise{0xCAFEBABE}](float t) mutable {
        return (0.14f * wave(54 * t) + 0.42f * air.smoothed(0.018f)) * std::min(t / 0.08f, 1.0f) * std::exp(-2.1f * t);
    });
}

Clip snow_thump() {
    return make_clip(13230, [snow = Noise{0xDEADBEEF}](float t) mutable {
        // The tone starts at 110 Hz and slows to a standstill at 0.125 s, when the whole has faded
        // to a quarter.
        return std::exp(-11 * t) * (0.2f * wave(110 * t * std::exp(-8 * t)) + 0.28f * snow.smoothed(0.14f));
    });
}

Clip train_whistle() {
    struct Pipe {
        float pitch;
        float loudness;
    };
    constexpr std::array<Pipe, 4> pipes{{{293.66f, 0.14f}, {369.99f, 0.11f}, {440, 0.08f}, {587.33f, 0.04f}}};
    return make_clip(31752, [&](float t) {
        const float vibrato = 1 + 0.008f * wave(6 * t);
        float chord = 0;
        for (const Pipe& pipe : pipes) chord += pipe.loudness * wave(vibrato * pipe.pitch * t);
        // The chord holds until 0.48 s, then dies away. Some 12% is left when the clip ends at
        // 0.72 s, and Voice::next() fades that out.
        return chord * std::min(24 * t, 1.0f) * std::exp(-9 * std::max(t - 0.48f, 0.0f));
    });
}

Clip pop() {
    return make_clip(7056, [air = Noise{0xCAFEBABE}](float t) mutable {
        const float pitch = std::max(180 - 620 * t, 60.0f);
        return std::exp(-22 * t) * (0.18f * wave(pitch * t) + 0.26f * air.smoothed(0.24f));
    });
}

Clip boop() {
    return make_clip(10584, [](float t) {
        const float pitch = 260 + 380 * (1 - std::exp(-18 * t));
        return std::exp(-13 * t) * std::min(200 * t, 1.0f) * 0.22f * wave(pitch * t);
    });
}

// The call of one who flies through the air.
Clip fling() {
    return make_clip(18522, [voice = Tone{}](float t) mutable {
        const float vibrato = 1 + 0.085f * std::exp(-4.5f * t) * wave(18 * t);
        const float phase = voice.advance((165 + 365 * (1 - std::exp(-14 * t))) * vibrato);
        const float tone =
            0.2f * (std::sin(phase) + 0.26f * std::sin(2 * phase) + 0.09f * std::exp(-10 * t) * std::sin(3 * phase));
        return std::exp(-6 * t) * std::min(t / 0.005f, 1.0f) * clamp_to((0.42f - t) / 0.03f, 0, 1) * tone;
    });
}

Clip duckling_call() {
    constexpr Throat throat{7, 300, 0.35f};
    constexpr std::array<Syllable, 2> syllables{{
        {0, 5292, 350, 425, 285, 0.22f},
        {6835, 7276, 385, 465, 305, 0.24f},
    }};
    Clip clip(14994);
    for (const Syllable& part : syllables) {
        const float length = time_at(part.length);
        // A fresh Tone for each syllable starts it at phase 0.
        add_note(clip, part.start, part.length, [&, voice = Tone{}](float tau) mutable {
            const float way = clamp_to(tau / length, 0, 1);
            // Up in the first quarter, down in the rest. Both halves give part.top at 0.25, so the
            // pitch doesn't jump. Halfway up the first syllable it is 350 + 75 * 0.5 = 387.5 Hz.
            const float pitch = way < 0.25f ? part.from + (part.top - part.from) * 4 * way
                                            : part.top + (part.to - part.top) * (way - 0.25f) / 0.75f;
            const float tone = sing(throat, voice.advance(pitch), pitch, 1320 - 380 * way);
            return std::pow(clamp_to((length - tau) / 0.035f, 0, 1), 1.3f) * std::min(tau / 0.01f, 1.0f) * tone *
                   part.loudness;
        });
    }
    return clip;
}

Clip kitten_purr() {
    return make_clip(29988, [breath = Noise{0x9E3779B9}, voice = Tone{}](float t) mutable {
        const float rolling = wave(26.5f * t);
        const float body = 0.16f * (0.45f * wave(53 * t) + 0.38f * wave(106 * t) + 0.17f * wave(159 * t));
        const float phase = voice.advance(330 + 65 * (1 - std::exp(-3.5f * t)));
        const float tone = (0.65f + 0.35f * rolling) * std::sin(phase) * 0.055f;
        const float swell = 0.78f + 0.22f * wave(1.45f * t);
        // The factor runs from 0.04 to 1, so the purr all but stops 26.5 times a second. The
        // body's tones are 2, 4 and 6 times that, which makes each roll sound alike.
        const float purr = (0.52f + 0.48f * rolling) * (body + 0.045f * breath.smoothed(0.025f)) + tone;
        return soft_fade((0.68f - t) / 0.16f) * swell * purr * soft_fade(t / 0.09f);
    });
}

// Up, a long way down, and the landing.
Clip slide_whistle() {
    constexpr float landing = 0.21f;
    const auto pitch_at = [](float way) {
        if (way < 0.28f) return 420 + 760 * smoothstep(way / 0.28f);
        // 0.2542373 is 300 / 1180: the fall begins at 1180 Hz, where the rise ended, and reaches
        // 300 Hz when way is 1.
        return 1180 * std::pow(0.2542373f, std::pow((way - 0.28f) / 0.72f, 0.85f));
    };
    return make_clip(15435, [=, air = Noise{0x511B511D}, whistle = Tone{}, drum = Tone{}, breath = 0.0f,
                             dust = 0.0f](float t) mutable {
        // One draw feeds both filters. They run from the first sample, so dust has long settled
        // when the landing needs it.
        const float noise = air.next();
        breath += (noise - breath) * 0.18f;
        dust += (noise - dust) * 0.11f;

        const float way = std::min(t / 0.26f, 1.0f);
        const float trill = 1 + 0.015f * wave(22 * t) * std::min(3 * way, 1.0f);
        const float phase = whistle.advance(pitch_at(way) * trill);
        float sound = (0.22f * (std::sin(phase) + 0.16f * std::sin(2 * phase)) + 0.03f * breath) *
                      soft_fade(t / 0.012f) * soft_fade((0.275f - t) / 0.055f);
        // The drum sets in at 0.21 s, under a whistle that fades out until 0.275 s. Its phase
        // isn't advanced before, so the beat starts from 0.
        if (t >= landing) {
            const float tau = t - landing;
            const float beat = drum.advance(145 - 80 * (1 - std::exp(-28 * tau)));
            sound += soft_fade(tau / 0.012f) * std::exp(-19 * tau) * (0.16f * std::sin(beat) + 0.26f * dust);
        }
        return clamp_to(soft_fade(t / 0.006f) * soft_fade((0.35f - t) / 0.035f) * sound, -0.9f, 0.9f);
    });
}

Clip seal_yip() {
    constexpr Throat throat{6, 340, 0.55f};
    constexpr std::array<Syllable, 2> syllables{{
        {176, 4233, 340, 600, 275, 0.3f},
        {5821, 5909, 370, 650, 290, 0.33f},
    }};
    Clip clip(12348);
    // Lives outside the loop, so the second syllable goes on in the noise instead of repeating
    // that of the first.
    Noise air{0x5EA1A4F2};
    for (const Syllable& part : syllables) {
        const float length = time_at(part.length);
        add_note(clip, part.start, part.length, [&, voice = Tone{}](float tau) mutable {
            const float way = clamp_to(tau / length, 0, 1);
            const float base = way < 0.24f ? part.from + (part.top - part.from) * smoothstep(way / 0.24f)
                                           : part.top + (part.to - part.top) * std::pow((way - 0.24f) / 0.76f, 0.82f);
            const float pitch = base * (1 + 0.032f * (1 - 0.5f * way) * wave(34 * tau));
            const float tone = sing(throat, voice.advance(pitch), pitch, 1040 - 360 * way);
            // Breath joins late: nothing until way is 0.45, fully open at 0.7, and thinning
            // towards the end through 1 - way.
            const float breath = (1 - way) * clamp_to((way - 0.45f) * 4, 0, 1) * 0.22f * air.smoothed(0.22f);
            return soft_fade((length - tau) / 0.032f) * soft_fade(tau / 0.012f) * (breath + tone) * part.loudness;
        });
    }
    for (size_t i = 0; i < clip.size(); ++i) {
        const float t = time_at(i);
        clip[i] = clamp_to(clip[i] * soft_fade(t / 0.004f) * soft_fade((0.28f - t) / 0.012f), -0.9f, 0.9f);
    }
    return clip;
}

std::vector<float> clip_for(SoundCue cue) {
    switch (cue) {
        using enum SoundCue;
        case Arpeggio:
            return arpeggio();
        case Pip:
            return pip();
        case Whoosh:
            return whoosh();
        case Thunder:
            return thunder();
        case SnowThump:
            return snow_thump();
        case TrainWhistle:
            return train_whistle();
        case Pop:
            return pop();
        case Boop:
            return boop();
        case Fling:
            return fling();
        case DucklingCall:
            return duckling_call();
        case KittenPurr:
            return kitten_purr();
        case SlideWhistle:
            return slide_whistle();
        case SealYip:
            return seal_yip();
    }
    // An empty clip must not be played: Voice::next() reads a sample before it compares the
    // position with the size. A new cue therefore needs its case above.
    return {};
}

}  // namespace

ClipBank build_clip_bank() {
    ClipBank bank;
    for (size_t i = 0; i < sound_count; ++i) bank.clips[i] = clip_for(static_cast<SoundCue>(i));
    return bank;
}

const ClipBank& clip_bank() {
    // C++ builds a local static once, even when several threads arrive together; the others wait
    // until it is ready.
    static const ClipBank bank = build_clip_bank();
    return bank;
}
