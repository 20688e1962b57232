#pragma once

#include "base/types.h"
#include "draw/pixel_buffer.h"

#include <algorithm>
#include <cstdint>
#include <vector>

constexpr PixelBox intersection(const PixelBox& a, const PixelBox& b) {
    return {std::max(a.x0, b.x0), std::max(a.y0, b.y0), std::min(a.x1, b.x1), std::min(a.y1, b.y1)};
}

// Which 16 x 16 tiles of a surface have changed.
struct DirtyTiles {
    static constexpr int tile = 16;

    std::vector<uint64_t> words;  // a bit for each tile: row * columns + column, lowest bit first
    int width = 0;                // px of the surface
    int height = 0;
    int columns = 0;
    int rows = 0;
    bool all_dirty = true;  // everything counts as dirty, the bits aren't read

    explicit DirtyTiles(int width = 0, int height = 0);

    // All dirty afterwards; the same size changes nothing.
    void resize(int width, int height);
    void clear();

    // All dirty when the other is, or has another size.
    void merge(const DirtyTiles& other);
    void mark(const PixelBox& box);
    int count() const;

    // Calls `use` with boxes of one tile row each that together are the dirty part of `box`.
    template <typename Use>
    void for_each_run(const PixelBox& box, Use use) const;

    // The fewest that such runs join to: together they are all that is dirty.
    std::vector<PixelBox> boxes() const;

private:
    // First tile from `index` on that is dirty, or clean; `end` when there is none.
    int next(int index, int end, bool is_dirty) const;
};

template <typename Use>
void DirtyTiles::for_each_run(const PixelBox& box, Use use) const {
    if (box.empty()) return;
    if (all_dirty) return use(box);
    const int first_column = box.x0 / tile;
    const int end_column = (box.x1 + tile - 1) / tile;
    for (int row = box.y0 / tile; row * tile < box.y1; ++row) {
        const int start = row * columns;
        const int end = start + end_column;
        int from = next(start + first_column, end, true);
        while (from < end) {
            const int to = next(from, end, false);
            use(intersection(box, {(from - start) * tile, row * tile, (to - start) * tile, (row + 1) * tile}));
            from = next(to, end, true);
        }
    }
}

// Tiles that show pictures which were painted once and laid there unchanged.
struct KeptTiles {
    DirtyTiles tiles;
    std::vector<uint32_t> pictures;  // for each of the tiles: tells which lie there, in their order

    // None afterwards.
    void resize(int width, int height);
    void lay(const PixelBox& box, uint32_t picture);

    // Marks the tiles that show other pictures than in `before`.
    void mark_changes(const KeptTiles& before, DirtyTiles& changed) const;
};

// Marks the tiles under `box` when `target` is the frame that this thread draws right now. Whatever writes pixels calls
// it once, before the first write; sprites and cached layers mark nothing by themselves.
void mark_dirty_rect(const PixelBuffer& target, const PixelBox& box);

// The same for a picture that has its own number and hasn't changed since it was laid there last.
void mark_kept_rect(const PixelBuffer& target, const PixelBox& box, uint32_t picture);

// Until it ends, drawing into `frame` on this thread marks `tiles`, and `kept` where that is given.
class FrameTarget {
public:
    FrameTarget(const PixelBuffer& frame, DirtyTiles& tiles, KeptTiles* kept = nullptr);
    ~FrameTarget();
    FrameTarget(const FrameTarget&) = delete;
    FrameTarget& operator=(const FrameTarget&) = delete;

private:
    const uint32_t* previous_pixels;
    DirtyTiles* previous_tiles;
    KeptTiles* previous_kept;
};
