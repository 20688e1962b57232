// Everything that the program can sound like, as WAV files to listen to and to look at.
//
//     sound_sheet FOLDER [SECONDS]

#include "sound/mixer.h"

#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <string>
#include <vector>

namespace {

// Renders each sound cue and four ambiences into memory and writes every one to a WAV file of its
// own. Each sound gets a new Mixer, so nothing of the one before rings on in it; rendered() draws
// the samples from it, and write_wav() puts a header in front of them.
void write_wav(const std::string& path, const std::vector<int16_t>& sound) {
    const auto size = static_cast<uint32_t>(2 * sound.size());
    constexpr uint32_t rate = 44100;
    // 44 bytes, little-endian. Two words hold a pair of 16-bit fields each: 2 channels with format
    // 1, and 16 bits with 4 bytes per frame. The 36 counts the header after its first two words.
    const uint32_t header[]{0x46464952, size + 36, 0x45564157,   0x20746d66, 16,  2 << 16 | 1,
                            rate,       4 * rate,  16 << 16 | 4, 0x61746164, size};
    std::ofstream file(path, std::ios::binary);
    file.write(reinterpret_cast<const char*>(header), sizeof header);
    file.write(reinterpret_cast<const char*>(sound.data()), size);
}

std::vector<int16_t> rendered(Mixer& mixer, float seconds) {
    // Cut to whole frames before doubling, so left and right stay paired.
    std::vector<int16_t> sound(2 * static_cast<size_t>(seconds * sample_rate));
    mixer.render(sound);
    return sound;
}

}  // namespace

int main(int count, char** arguments) {
    if (count < 2) {
        std::fputs("sound_sheet FOLDER [SECONDS]\n", stderr);
        return 1;
    }
    const std::string folder = std::string(arguments[1]) + "/";
    const float seconds = count > 2 ? std::strtof(arguments[2], nullptr) : 10;
    // In the order of SoundCue, whose number is the index. A new cue needs its name here, or its
    // entry is a null pointer.
    const char* clips[sound_count]{"arpeggio",      "pip",           "whoosh",  "thunder", "snow_thump",
                                   "train_whistle", "pop",           "boop",    "fling",   "duckling_call",
                                   "kitten_purr",   "slide_whistle", "seal_yip"};
    for (int i = 0; i < sound_count; ++i) {
        Mixer mixer;
        mixer.play(static_cast<SoundCue>(i), 1);
        write_wav(folder + clips[i] + ".wav", rendered(mixer, 1.3f));
    }
    struct Ambience {
        const char* name;
        WeatherEffect season;
        bool campfire;
    };
    constexpr Ambience ambiences[]{{"snow", WeatherEffect::Snow, false},
                                   {"rain", WeatherEffect::Rain, false},
                                   {"chimes", WeatherEffect::Aurora, false},
                                   {"campfire", WeatherEffect::Autumn, true}};
    for (const Ambience& ambience : ambiences) {
        Mixer mixer;
        mixer.wishes = {.season = ambience.season, .enabled = true, .campfire_on = ambience.campfire};
        write_wav(folder + "ambience_" + ambience.name + ".wav", rendered(mixer, seconds));
    }
}
