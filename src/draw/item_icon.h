#pragma once

#include "base/types.h"
#include "draw/pixel_buffer.h"

#include <cstdint>

// A small picture of what somebody thinks of or eats; `kind` has the numbers of `EmoteKind`.
void draw_item_icon(const PixelBuffer& target, Vec2 centre, uint8_t kind, uint8_t variant, float alpha, float size);
