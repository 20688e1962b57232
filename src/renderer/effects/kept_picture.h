#pragma once

#include "base/types.h"
#include "draw/pixel_buffer.h"

#include <cstdint>
#include <unordered_map>
#include <vector>

// Snow and ice lie still most of the time: what was painted once is kept and laid over each frame.
struct KeptPicture {
    PixelBox box;                  // in the frame
    std::vector<uint32_t> pixels;  // premultiplied, of the box
    int frame_width = 0;           // the frame that it was made for
    int frame_height = 0;
    float scale = 0;
    uint32_t number = 0;  // another one after each reset
    bool used = true;     // since the last release

    bool made_for(const PixelBuffer& frame, float display_scale) const;

    // An empty picture of that part of the frame.
    void reset(const PixelBuffer& frame, float display_scale, const PixelBox& part);

    // The same pixels to paint on; its origin is `corner` of the frame.
    PixelBuffer paper() { return {pixels, box.x1 - box.x0, box.y1 - box.y0}; }
    Vec2 corner() const { return {static_cast<float>(box.x0), static_cast<float>(box.y0)}; }

    // Cuts off what is empty all around.
    void trim();

    // Indexed by columns of the frame. Whoever changes what the frame shows already marks the place dirty.
    uint32_t* row(int y);
};

void lay_over(const PixelBuffer& target, KeptPicture& picture);

// Nothing lies outside of `part`.
void lay_part_over(const PixelBuffer& target, KeptPicture& picture, const PixelBox& part);

// Forgets the pictures that weren't drawn since the last call.
template <typename Pictures>
void release_unused(Pictures& pictures) {
    std::erase_if(pictures, [](const auto& entry) { return !entry.second.used; });
    for (auto& [thing, picture] : pictures) picture.used = false;
}
