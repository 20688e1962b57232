/*
 * Rounds each channel to a byte, 0.18 to 46, and packs them pairwise for blend_level.
 */
#include "draw/blend.h"

#include "base/num.h"

namespace {

uint32_t byte_of(float channel) {
    return static_cast<uint32_t>(clamp_to(channel, 0.0f, 1.0f) * 255.0f + 0.5f);
}

}  // namespace

ByteColor::ByteColor(Rgb colour)
    : br(byte_of(colour.r) << 16 | byte_of(colour.b)), ga(255u << 16 | byte_of(colour.g)) {}
