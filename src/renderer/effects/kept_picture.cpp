/*
 * Keeps the pixels of one part of the frame and lays them over later frames. The owner calls
 * `reset`, paints, may `trim`, and then lays the picture over the target for as long as `made_for`
 * holds.
 */
#include "renderer/effects/kept_picture.h"

#include "draw/dirty_tiles.h"
#include "draw/rows.h"

#include <algorithm>
#include <utility>

bool KeptPicture::made_for(const PixelBuffer& frame, float display_scale) const {
    return frame_width == frame.width && frame_height == frame.height && scale == display_scale;
}

void KeptPicture::reset(const PixelBuffer& frame, float display_scale, const PixelBox& part) {
    frame_width = frame.width;
    frame_height = frame.height;
    scale = display_scale;
    box = part;
    // One counter for all pictures of a thread, so that a number tells both the picture and its
    // painting apart from others.
    thread_local uint32_t last_number = 0;
    number = ++last_number;
    pixels.assign(static_cast<size_t>(box.x1 - box.x0) * static_cast<size_t>(box.y1 - box.y0), 0u);
}

void KeptPicture::trim() {
    // Starts inside out, so the first painted pixel sets all four sides. If nothing is painted it
    // stays so, and no row is copied.
    PixelBox ink{box.x1, box.y1, box.x0, box.y0};
    for (int y = box.y0; y < box.y1; ++y) {
        for (int x = box.x0; x < box.x1; ++x) {
            if (row(y)[x] != 0) ink = {std::min(ink.x0, x), std::min(ink.y0, y), std::max(ink.x1, x + 1), y + 1};
        }
    }
    std::vector<uint32_t> rest;
    for (int y = ink.y0; y < ink.y1; ++y) rest.insert(rest.end(), row(y) + ink.x0, row(y) + ink.x1);
    pixels = std::move(rest);
    box = ink;
}

uint32_t* KeptPicture::row(int y) {
    // Takes off `box.x0` so that frame columns can be used directly. With a box from 100, 20 and
    // 50 wide, `row(22)[110]` is pixel 110 of the vector. Only columns inside the box may be read.
    return pixels.data() + static_cast<ptrdiff_t>(y - box.y0) * (box.x1 - box.x0) - box.x0;
}

void lay_over(const PixelBuffer& target, KeptPicture& picture) {
    lay_part_over(target, picture, picture.box);
}

void lay_part_over(const PixelBuffer& target, KeptPicture& picture, const PixelBox& part) {
    const PixelBox box = intersection(picture.box, part);
    // Set before the empty check, so a picture asked for but wholly outside of `part` survives
    // release_unused.
    picture.used = true;
    if (box.empty()) return;
    mark_kept_rect(target, box, picture.number);
    for (int y = box.y0; y < box.y1; ++y) {
        lay_row_over(target.row(y) + box.x0, picture.row(y) + box.x0, box.x1 - box.x0);
    }
}
