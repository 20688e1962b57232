#include "draw/dirty_tiles.h"

#include <algorithm>
#include <bit>

namespace {

// The frame that this thread draws right now.
thread_local const uint32_t* frame_pixels = nullptr;
thread_local DirtyTiles* frame_tiles = nullptr;

size_t words_for(int tiles) {
    return (static_cast<size_t>(tiles) + 63) / 64;
}

}  // namespace

DirtyTiles::DirtyTiles(int new_width, int new_height) {
    resize(new_width, new_height);
}

void DirtyTiles::resize(int new_width, int new_height) {
    new_width = std::max(new_width, 0);
    new_height = std::max(new_height, 0);
    if (new_width == width && new_height == height) return;
    width = new_width;
    height = new_height;
    columns = (width + tile - 1) / tile;
    rows = (height + tile - 1) / tile;
    words.assign(words_for(columns * rows), 0);
    if (words.capacity() > std::max<size_t>(2 * words.size(), 64)) words.shrink_to_fit();
    all_dirty = true;
}

void DirtyTiles::clear() {
    std::fill(words.begin(), words.end(), uint64_t{0});
    all_dirty = false;
}

void DirtyTiles::merge(const DirtyTiles& other) {
    if (other.all_dirty || other.width != width || other.height != height) all_dirty = true;
    if (all_dirty) return;
    for (size_t i = 0; i < std::min(words.size(), other.words.size()); ++i) words[i] |= other.words[i];
}

void DirtyTiles::mark(const PixelBox& box) {
    if (all_dirty || words.empty() || box.empty()) return;
    const int first_column = std::clamp(box.x0 / tile, 0, columns - 1);
    const int last_column = std::clamp((box.x1 - 1) / tile, 0, columns - 1);
    const int first_row = std::clamp(box.y0 / tile, 0, rows - 1);
    const int last_row = std::clamp((box.y1 - 1) / tile, 0, rows - 1);
    for (int row = first_row; row <= last_row; ++row) {
        const auto first = static_cast<size_t>(row * columns + first_column);
        const auto last = static_cast<size_t>(row * columns + last_column);
        const uint64_t from_first = ~uint64_t{0} << (first % 64);
        const uint64_t to_last = ~uint64_t{0} >> (63 - last % 64);
        if (first / 64 == last / 64) {
            words[first / 64] |= from_first & to_last;
            continue;
        }
        words[first / 64] |= from_first;
        for (size_t word = first / 64 + 1; word < last / 64; ++word) words[word] = ~uint64_t{0};
        words[last / 64] |= to_last;
    }
}

std::optional<PixelBox> DirtyTiles::bounds() const {
    if (width == 0 || height == 0) return std::nullopt;
    if (all_dirty) return PixelBox{0, 0, width, height};
    int left = columns;
    int right = -1;
    int top = rows;
    int bottom = -1;
    for (size_t word = 0; word < words.size(); ++word) {
        for (uint64_t bits = words[word]; bits != 0; bits &= bits - 1) {
            const int index = static_cast<int>(word) * 64 + std::countr_zero(bits);
            left = std::min(left, index % columns);
            right = std::max(right, index % columns);
            top = std::min(top, index / columns);
            bottom = std::max(bottom, index / columns);
        }
    }
    if (right < 0) return std::nullopt;
    return PixelBox{left * tile, top * tile, std::min(right * tile + tile, width),
                    std::min(bottom * tile + tile, height)};
}

int DirtyTiles::count() const {
    if (all_dirty) return columns * rows;
    int tiles = 0;
    for (const uint64_t word : words) tiles += std::popcount(word);
    return tiles;
}

void mark_dirty_rect(const PixelBuffer& target, const PixelBox& box) {
    if (frame_tiles != nullptr && target.pixels.data() == frame_pixels) frame_tiles->mark(box);
}

FrameTarget::FrameTarget(const PixelBuffer& frame, DirtyTiles& tiles)
    : previous_pixels(frame_pixels), previous_tiles(frame_tiles) {
    frame_pixels = frame.pixels.data();
    frame_tiles = &tiles;
}

FrameTarget::~FrameTarget() {
    frame_pixels = previous_pixels;
    frame_tiles = previous_tiles;
}
