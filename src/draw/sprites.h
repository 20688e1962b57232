#pragma once

#include "base/types.h"
#include "draw/blend.h"
#include "draw/pixel_buffer.h"

#include <cstdint>
#include <span>
#include <vector>

// Pictures kept ready: leaves, petals and flakes that turn, and the frost of the corners.

struct SpriteSampleJob {
    int sprite = 0;  // 0..42
    PixelBox box;    // inside the target
    int32_t u = 0;   // 16.16: texel of the first pixel, and the steps of a row and a column
    int32_t v = 0;
    int32_t u_row = 0;
    int32_t v_row = 0;
    int32_t u_column = 0;
    int32_t v_column = 0;
    int level = 0;    // how often the picture was halved: 0..2
    int alpha = 256;  // 0..256
    int shade = 256;  // of green and blue
    int red_shade = 256;
};

// Marks nothing: the caller does.
void draw_cached_sprite(const PixelBuffer& target, const SpriteSampleJob& job);
void release_sprites();

// The grown texture of one frosty corner.
struct FrostLayer {
    std::vector<float> coverage;        // size x size, row by row, 0..0.5, the corner at (0, 0)
    std::vector<uint16_t> row_extents;  // texels to draw in each row
    int size = 0;                       // texels = world px; 0 = empty
    int rows_used = 0;
};

struct FrostBlit {
    const FrostLayer& layer;
    std::span<const float> thaw;  // cells of 12 x 12 world px, 1 intact .. 0 wiped
    int thaw_columns = 0;
    int thaw_rows = 0;
    PixelBox box;  // on the screen; picks the thaw cells
    int x = 0;     // of its corner in the target
    int y = 0;
    bool mirror_x = false;
    bool mirror_y = false;
    float opacity = 1;
    float scale = 1;
};

// Marks nothing: the caller does.
void lay_frost_corner(const PixelBuffer& target, const FrostBlit& blit);
