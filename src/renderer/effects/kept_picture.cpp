#include "draw/dirty_tiles.h"
#include "draw/rows.h"
#include "renderer/effects/kept_picture.h"


#include <algorithm>

bool KeptPicture::made_for(const PixelBuffer& frame, float display_scale) const {
    return frame_width == frame.width && frame_height == frame.height && scale == display_scale;
}

void KeptPicture::reset(const PixelBuffer& frame, float display_scale, const PixelBox& part) {
    frame_width = frame.width;
    frame_height = frame.height;
    scale = display_scale;
    box = part;
    pixels.assign(static_cast<size_t>(box.x1 - box.x0) * static_cast<size_t>(box.y1 - box.y0), 0u);
}

uint32_t* KeptPicture::row(int y) {
    return pixels.data() + static_cast<ptrdiff_t>(y - box.y0) * (box.x1 - box.x0) - box.x0;
}

void lay_over(const PixelBuffer& target, KeptPicture& picture, int first_row) {
    PixelBox box = picture.box;
    box.y0 = std::max(box.y0, first_row);
    picture.used = true;
    if (box.empty()) return;
    mark_dirty_rect(target, box);
    for (int y = box.y0; y < box.y1; ++y) {
        lay_row_over(target.row(y) + box.x0, picture.row(y) + box.x0, box.x1 - box.x0);
    }
}
