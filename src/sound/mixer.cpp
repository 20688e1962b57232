/*
 * Mixes clips and ambience into 16-bit stereo, left and right in turn. render() adds one sample of
 * each source at a time and bends the peaks. play() puts a clip on a voice, while wishes steer the
 * ambience, whose levels glide to their targets. The sound thread stops rendering when audible()
 * is false, so that must stay true as long as either source can be heard.
 */
#include "sound/mixer.h"

#include "base/num.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr float glide = 0.00035f;  // share of the way in a sample: some 65 ms
constexpr float rest_left = 0.99f;

// From left to right, in turn.
constexpr std::array<float, 8> voice_places{-0.24f, 0.24f, -0.14f, 0.14f, -0.3f, 0.3f, -0.08f, 0.08f};

void glide_to(float& level, float target) {
    level += (target - level) * glide;
    // The glide alone only creeps towards 0. A true 0 lets ambience() skip the layer and audible()
    // turn false.
    if (target == 0 && std::fabs(level) < silence) level = 0;
}

bool has_chimes(WeatherEffect season) {
    return season == WeatherEffect::Sakura || season == WeatherEffect::Aurora || season == WeatherEffect::Starfall;
}

bool dies_away(Stereo sound) {
    // True while either ear is still above silence.
    return std::max(std::fabs(sound.left), std::fabs(sound.right)) > silence;
}

// Loud moments are bent softly instead of cut off.
int16_t to_sample(float value) {
    constexpr float knee = 0.75f;
    constexpr float above = 0.23f;
    if (!std::isfinite(value)) return 0;
    const float loudness = std::fabs(value);
    // The curve leaves the knee with slope 1, so it has no corner there: 1.0 becomes about 0.93,
    // and large values approach 0.98.
    if (loudness > knee) value = std::copysign(knee + above * std::tanh((loudness - knee) / above), value);
    return to_whole<int16_t>(std::round(clamp_to(value, -0.98f, 0.98f) * 32767));
}

}  // namespace

Stereo Voice::next() {
    constexpr float ending = 441;  // samples: some clips are cut off while they still sound
    if (!clip) return {};
    const float left = static_cast<float>(clip->size() - position);
    last = place * ((*clip)[position] * volume * std::min(left / ending, 1.0f));
    if (++position == clip->size()) clip = nullptr;
    return last;
}

void Mixer::play(SoundCue id, float volume) {
    const auto number = static_cast<size_t>(id);
    if (number >= sound_count || !std::isfinite(volume) || volume <= 0.001f) return;
    // Free voices count as 0 and go first; when all are busy, the one with the lowest serial, the
    // oldest, gives way.
    const auto order = [](const Voice& voice) { return voice.clip ? voice.serial : 0; };
    Voice& voice = *std::ranges::min_element(voices, {}, order);
    // A jump to 0 would click, so the last value of the voice cut off lives on in rest, which
    // loses 1% a sample: after 10 ms about 1% is left.
    if (voice.clip) rest += voice.last;
    const float pan = id == SoundCue::Thunder ? 0 : voice_places[next_serial % voice_places.size()];
    voice = {&bank.clips[number], 0, next_serial++, std::min(volume, 1.0f), heard_from(pan), {}};
}

Stereo Mixer::ambience() {
    const bool on = wishes.ambience_on && wishes.enabled;
    const auto wanted = [on](bool layer) { return on && layer ? 1.0f : 0.0f; };
    // All levels move before the early return, and each layer on its own, so a change of weather
    // fades one into the other.
    glide_to(level, on && std::isfinite(wishes.volume) ? clamp_to(wishes.volume, 0, 1) : 0);
    glide_to(campfire_level, wanted(wishes.campfire_on));
    glide_to(rain_level, wanted(wishes.season == WeatherEffect::Rain));
    glide_to(snow_wind_level, wanted(wishes.season == WeatherEffect::Snow));
    glide_to(chime_level, wanted(has_chimes(wishes.season)));
    if (level <= 0) return {};

    Stereo sound;
    if (campfire_level > 0) sound += campfire.next(chance) * campfire_level;
    if (rain_level > 0) sound += rain.next(chance) * rain_level;
    if (snow_wind_level > 0) sound += snow_wind.next(chance) * snow_wind_level;
    if (chime_level > 0) sound += chimes.next(chance) * chime_level;
    return sound * level;
}

Stereo Mixer::clips() {
    rest = dies_away(rest) ? rest * rest_left : Stereo{};
    Stereo sound = rest;
    for (Voice& voice : voices) sound += voice.next();
    return sound;
}

void Mixer::render(std::span<int16_t> out) {
    // An odd element at the end is left untouched.
    for (size_t i = 0; i + 1 < out.size(); i += 2) {
        Stereo sound = ambience();
        sound += clips();
        out[i] = to_sample(sound.left);
        out[i + 1] = to_sample(sound.right);
    }
}

bool Mixer::audible() const {
    // Has to name the same layers as ambience(), or the thread would sleep while a new one is
    // wanted.
    const bool has_ambience = wishes.campfire_on || wishes.season == WeatherEffect::Rain ||
                              wishes.season == WeatherEffect::Snow || has_chimes(wishes.season);
    const bool wanted = has_ambience && wishes.enabled && wishes.ambience_on && wishes.volume > silence;
    const bool fades = level > silence && std::max({campfire_level, rain_level, snow_wind_level, chime_level}) > 0;
    return wanted || fades || dies_away(rest) || std::ranges::any_of(voices, &Voice::clip);
}
