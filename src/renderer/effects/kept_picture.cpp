#include "renderer/effects/kept_picture.h"

#include "draw/dirty_tiles.h"

#include <algorithm>
#include <cstring>

namespace {

uint32_t over(uint32_t upper, uint32_t lower) {
    const uint32_t keep = 255 - (upper >> 24);
    const auto scaled = [keep](uint32_t pair) {
        const uint32_t product = pair * keep + 0x00800080u;
        return (product + ((product >> 8) & 0x00FF00FFu)) >> 8 & 0x00FF00FFu;
    };
    return upper + (scaled(lower & 0x00FF00FFu) | scaled(lower >> 8 & 0x00FF00FFu) << 8);
}

// Little lies behind: most of the frame there is still empty.
void lay_row_over(uint32_t* frame, const uint32_t* picture, int count) {
    constexpr int block = 16;
    for (int x = 0; x < count; x += block) {
        const int length = std::min(block, count - x);
        uint32_t behind = 0;
        for (int i = 0; i < length; ++i) behind |= frame[x + i];
        if (behind == 0) {
            std::memcpy(frame + x, picture + x, static_cast<size_t>(length) * sizeof(uint32_t));
        } else {
            for (int i = 0; i < length; ++i) frame[x + i] = over(picture[x + i], frame[x + i]);
        }
    }
}

}  // namespace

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
