#pragma once

#include "base/types.h"
#include "draw/pixel_buffer.h"
#include "world/weather/pile.h"

#include <cstdint>
#include <functional>
#include <vector>

// Snow lies still most of the time: a pile's picture is kept, and only columns whose snow has changed are painted anew.
struct PilePicture {
    PixelBox box;  // in the frame
    std::vector<uint32_t> pixels;
    bool used = false;

    // What it shows.
    Pile pile;
    float scale = 0;
    int frame_width = 0;
    int frame_height = 0;
    float room = 0;  // deepest snow that has a place in it, world px

    uint32_t* row(int y) { return pixels.data() + static_cast<ptrdiff_t>(y - box.y0) * (box.x1 - box.x0) - box.x0; }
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

// Forgets the pictures that weren't drawn since the last call.
void release_pile_pictures();
