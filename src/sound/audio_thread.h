#pragma once

#include "config/settings.h"
#include "world/input/events.h"

// The only sound thread; it starts with the first thing to be heard. Any thread may call these.

// `enabled` is false while paused.
void audio_set_state(bool enabled, bool ambience_on, float volume, WeatherEffect kind, bool campfire_on);
void audio_play_effect(bool sound_fx, float volume, SoundCue id);

// Stops and joins; nothing sounds afterwards.
void audio_shutdown();
