#pragma once

#include "base/types.h"
#include "draw/pixel_buffer.h"
#include "renderer/effects/kept_picture.h"
#include "world/weather/pile.h"

#include <functional>

// The picture of a pile; only columns whose snow has changed are painted anew.
struct PilePicture : KeptPicture {
    // What it shows.
    Pile pile;
    float room = 0;  // deepest snow that has a place in it, world px
};

// World px that the paint reaches beyond the pile's surface.
struct PileReach {
    float sides = 0;
    float below = 0;
};

// Paints the pile's snow over the columns `first` to `end` of the frame, which are empty.
using PaintPile = std::function<void(PilePicture& picture, int first, int end)>;

void draw_pile_picture(const PixelBuffer& target, const Pile& pile, float scale, PileReach reach,
                       const PaintPile& paint);
