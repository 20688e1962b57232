#pragma once

#include "base/types.h"
#include "config/settings.h"
#include "draw/pixel_buffer.h"

// The head that a costume is put on; device px.
struct CostumeFrame {
    Vec2 head;  // centre
    float half_width = 0;
    float half_height = 0;
    float tilt = 0;
    Vec2 neck;  // place of the bowtie
    float facing = 1;
    float crown_lift = 0;   // lowers crown and flowers
    float hood_offset = 0;  // growth of the hood
};

// Crown, hood, bowtie and flowers.
void draw_costume_piece(const PixelBuffer& target, const CostumeFrame& frame, Accessory costume, float scale);
