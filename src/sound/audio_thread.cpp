#include "sound/audio_thread.h"

#include "sound/audio_control.h"

namespace {

// Lives as long as the process: a sound server that hangs may keep its thread.
AudioControl& control() {
    static auto& control = *new AudioControl(open_audio_device);
    return control;
}

}  // namespace

void audio_set_state(bool enabled, bool ambience_on, float volume, WeatherEffect kind, bool campfire_on) {
    control().set_wishes({volume, kind, enabled, ambience_on, campfire_on});
}

void audio_play_effect(bool sound_fx, float volume, SoundCue id) {
    if (sound_fx) control().play(id, volume);
}

void audio_shutdown() {
    control().shut_down();
}
