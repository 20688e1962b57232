/*
 * Records which tiles of a frame were drawn on. A FrameTarget names the frame for this thread;
 * drawing then reports its boxes through mark_dirty_rect or mark_kept_rect. Pictures laid
 * unchanged go to KeptTiles where one is given, and mark_changes compares two of these and makes
 * dirty only what differs. The bits are read back as runs or joined boxes.
 */
#include "draw/dirty_tiles.h"

#include <algorithm>
#include <bit>

namespace {

// The frame that this thread draws right now.
thread_local const uint32_t* frame_pixels = nullptr;
thread_local DirtyTiles* frame_tiles = nullptr;
thread_local KeptTiles* frame_kept = nullptr;

// Rounded up: 64 tiles fit one word, 65 need two.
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
    // Gives memory back after a big surface has become small, but not for 64 words or fewer.
    if (words.capacity() > std::max<size_t>(2 * words.size(), 64)) words.shrink_to_fit();
    all_dirty = true;
}

void DirtyTiles::clear() {
    std::fill(words.begin(), words.end(), uint64_t{0});
    all_dirty = false;
}

void DirtyTiles::merge(const DirtyTiles& other) {
    // Bits of another size stand for other tiles and can't be joined.
    if (other.all_dirty || other.width != width || other.height != height) all_dirty = true;
    if (all_dirty) return;
    for (size_t i = 0; i < std::min(words.size(), other.words.size()); ++i) words[i] |= other.words[i];
}

void DirtyTiles::mark(const PixelBox& box) {
    if (all_dirty || words.empty() || box.empty()) return;
    const int first_column = std::clamp(box.x0 / tile, 0, columns - 1);
    // x1 is the first column outside, so a box that ends at 16 stays in tile 0.
    const int last_column = std::clamp((box.x1 - 1) / tile, 0, columns - 1);
    const int first_row = std::clamp(box.y0 / tile, 0, rows - 1);
    const int last_row = std::clamp((box.y1 - 1) / tile, 0, rows - 1);
    for (int row = first_row; row <= last_row; ++row) {
        const auto first = static_cast<size_t>(row * columns + first_column);
        const auto last = static_cast<size_t>(row * columns + last_column);
        // Ones from the first tile up, and below ones up to the last: tiles 3 to 5 give 0x38.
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

int DirtyTiles::next(int index, int end, bool is_dirty) const {
    while (index < end) {
        const uint64_t word = words[static_cast<size_t>(index) / 64];
        // Inverted before the shift, so the zeros that come in at the top don't count as clean
        // tiles.
        const uint64_t rest = (is_dirty ? word : ~word) >> (index % 64);
        // Rows share words, so the hit may lie in the next row; end cuts it off.
        if (rest != 0) return std::min(index + std::countr_zero(rest), end);
        // On to the next word's first tile: from 70 to 128.
        index += 64 - index % 64;
    }
    return end;
}

std::vector<PixelBox> DirtyTiles::boxes() const {
    std::vector<PixelBox> list;
    std::vector<size_t> above;  // those that reach down to the row, from left to right
    std::vector<size_t> here;
    size_t left_of_run = 0;
    int row = 0;
    for_each_run({0, 0, width, height}, [&](const PixelBox& run) {
        if (run.y0 != row) {
            above.swap(here);
            // A row without runs in between ends the boxes above it.
            if (run.y0 != row + tile) above.clear();
            here.clear();
            left_of_run = 0;
            row = run.y0;
        }
        while (left_of_run < above.size() && list[above[left_of_run]].x0 < run.x0) ++left_of_run;
        const size_t upper = left_of_run < above.size() ? above[left_of_run] : list.size();
        // A box grows downwards while its sides stay.
        if (upper < list.size() && list[upper].x0 == run.x0 && list[upper].x1 == run.x1) {
            list[upper].y1 = run.y1;
            here.push_back(upper);
        } else {
            here.push_back(list.size());
            list.push_back(run);
        }
    });
    return list;
}

int DirtyTiles::count() const {
    if (all_dirty) return columns * rows;
    int tiles = 0;
    for (const uint64_t word : words) tiles += std::popcount(word);
    return tiles;
}

void KeptTiles::resize(int width, int height) {
    tiles.resize(width, height);
    // After a change of size all_dirty is set, and mark would then record nothing.
    tiles.clear();
    pictures.resize(static_cast<size_t>(tiles.columns) * static_cast<size_t>(tiles.rows));
}

void KeptTiles::lay(const PixelBox& box, uint32_t picture) {
    constexpr uint32_t prime = 16777619;
    constexpr int tile = DirtyTiles::tile;
    const PixelBox inside = intersection(box, {0, 0, tiles.width, tiles.height});
    if (inside.empty()) return;
    for (int row = inside.y0 / tile; row * tile < inside.y1; ++row) {
        for (int column = inside.x0 / tile; column * tile < inside.x1; ++column) {
            const auto index = static_cast<size_t>(row * tiles.columns + column);
            const bool first = (tiles.words[index / 64] >> index % 64 & 1) == 0;
            // The factor makes the order count: 1 then 2 differs from 2 then 1. A clear bit starts
            // afresh, so numbers from before the last resize don't matter.
            pictures[index] = (first ? 0 : pictures[index] * prime) + picture;
        }
    }
    // Only after the loop, which reads these bits to tell the first picture.
    tiles.mark(inside);
}

// The words of changed are indexed like these, so it must have the same size.
void KeptTiles::mark_changes(const KeptTiles& before, DirtyTiles& changed) const {
    if (before.tiles.width != tiles.width || before.tiles.height != tiles.height) changed.all_dirty = true;
    if (changed.all_dirty) return;
    for (size_t i = 0; i < tiles.words.size(); ++i) {
        // Kept in only one of the two.
        changed.words[i] |= tiles.words[i] ^ before.tiles.words[i];
        for (uint64_t both = tiles.words[i] & before.tiles.words[i]; both != 0; both &= both - 1) {
            const size_t index = 64 * i + static_cast<size_t>(std::countr_zero(both));
            // both & -both is the lowest set bit, the tile just compared.
            if (pictures[index] != before.pictures[index]) changed.words[i] |= both & -both;
        }
    }
}

void mark_dirty_rect(const PixelBuffer& target, const PixelBox& box) {
    if (frame_tiles != nullptr && target.pixels.data() == frame_pixels) frame_tiles->mark(box);
}

void mark_kept_rect(const PixelBuffer& target, const PixelBox& box, uint32_t picture) {
    // Without kept tiles a picture counts as a change; with them its tiles get dirty only through
    // mark_changes.
    if (frame_kept == nullptr) return mark_dirty_rect(target, box);
    if (target.pixels.data() == frame_pixels) frame_kept->lay(box, picture);
}

// Holds plain pointers: tiles and kept must outlive it, and nested targets must end in reverse
// order, or the wrong frame comes back.
FrameTarget::FrameTarget(const PixelBuffer& frame, DirtyTiles& tiles, KeptTiles* kept)
    : previous_pixels(frame_pixels), previous_tiles(frame_tiles), previous_kept(frame_kept) {
    frame_pixels = frame.pixels.data();
    frame_tiles = &tiles;
    frame_kept = kept;
}

FrameTarget::~FrameTarget() {
    frame_pixels = previous_pixels;
    frame_tiles = previous_tiles;
    frame_kept = previous_kept;
}
