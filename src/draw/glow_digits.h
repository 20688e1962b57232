#pragma once

#include "base/types.h"
#include "draw/pixel_buffer.h"

#include <cstdint>

void draw_glow_digit(const PixelBuffer& target, char digit, Vec2 place, float sx, float sy, float stroke, float alpha);

// The New Year's countdown: `progress` 0..1 within the second; place and size are world px.
void draw_countdown_number(const PixelBuffer& target, uint8_t number, float progress, Vec2 place, float size,
                           float scale);
