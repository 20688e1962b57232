#pragma once

#include "draw/pixel_buffer.h"

#include <cstdint>
#include <vector>

// Figures are painted into a sprite of their own and then laid over the frame as a whole.
struct FigureScratch {
    std::vector<uint32_t> pixels;
    bool in_use = false;
};

struct FigureBlitStyle {
    float band = 60;  // darkening above the feet, px (the yeti's in figure units)
    float strength = 0.13f;
    bool rim_light = false;  // light upper edge and cool rim
};

// The thread's: one for companions, one for the yeti.
FigureScratch& figure_scratch(bool yeti);

// `feet_y` is in unit px (for the yeti in figure units, with the figure's scale).
void blit_figure_sprite(const PixelBuffer& target, const PixelBuffer& sprite, int64_t left, int64_t top, float feet_y,
                        const FigureBlitStyle& style, float scale);
