#pragma once

#include "draw/dirty_tiles.h"
#include "draw/pixel_buffer.h"
#include "world/companions/greeting.h"

// A speech bubble on a finished frame.
void draw_speech_bubble(const PixelBuffer& target, DirtyTiles& tiles, const SpeechBubble& bubble, float scale);
