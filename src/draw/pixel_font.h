#pragma once

#include "base/types.h"
#include "draw/pixel_buffer.h"

#include <array>
#include <cstdint>
#include <string_view>

struct Glyph {
    std::array<uint8_t, 9> rows{};  // column c = bit 4 - c
    uint8_t advance = 0;            // 0 = not in the font
};

const Glyph& pixel_glyph(char32_t character);

// Width in px without a gap after the last character; `cell` is px.
float measure_text(std::string_view text, float cell);

// `place` is the left edge and the middle of the seven body rows. `cell` is px, `ui_scale` the display scale, which
// only picks the look.
void draw_text(const PixelBuffer& target, std::string_view text, Vec2 place, float cell, float ui_scale, Rgb colour,
               float alpha);

// Forgets the strokes kept from earlier texts.
void release_glyphs();
