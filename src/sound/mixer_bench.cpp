/*
 * Times the mixer on one second of sound, 44100 pairs of left and right, while eight clips play
 * over the layers of the ambience.
 */
#include "sound/mixer.h"

#include <benchmark/benchmark.h>

// One second of all layers and eight clips.
static void mix(benchmark::State& state) {
    Mixer mixer;
    mixer.wishes = {.season = WeatherEffect::Rain, .enabled = true, .campfire_on = true};
    std::vector<int16_t> second(2 * 44100);
    for (auto _ : state) {
        mixer.snow_wind_level = mixer.chime_level = 1;
        for (int i = 0; i < 8; ++i) mixer.play(SoundCue::Thunder, 1);
        mixer.render(second);
    }
}

BENCHMARK(mix)->Unit(benchmark::kMillisecond);
