#pragma once

#include "base/types.h"
#include "draw/pixel_buffer.h"

#include <cstdint>
#include <optional>
#include <vector>

// Which 16 x 16 tiles of a surface have changed.
struct DirtyTiles {
    static constexpr int tile = 16;

    std::vector<uint64_t> words;  // a bit for each tile: row * columns + column, lowest bit first
    int width = 0;                // px of the surface
    int height = 0;
    int columns = 0;
    int rows = 0;
    bool all_dirty = true;        // everything counts as dirty, the bits aren't read

    explicit DirtyTiles(int width = 0, int height = 0);

    // All dirty afterwards; the same size changes nothing.
    void resize(int width, int height);
    void clear();

    // All dirty when the other is, or has another size.
    void merge(const DirtyTiles& other);
    void mark(const PixelBox& box);
    std::optional<PixelBox> bounds() const;
    int count() const;
};

// Marks the tiles under `box` when `target` is the frame that this thread draws right now. Whatever writes pixels calls
// it once, before the first write; sprites and cached layers mark nothing by themselves.
void mark_dirty_rect(const PixelBuffer& target, const PixelBox& box);

// Until it ends, drawing into `frame` on this thread marks `tiles`.
class FrameTarget {
public:
    FrameTarget(const PixelBuffer& frame, DirtyTiles& tiles);
    ~FrameTarget();
    FrameTarget(const FrameTarget&) = delete;
    FrameTarget& operator=(const FrameTarget&) = delete;

private:
    const uint32_t* previous_pixels;
    DirtyTiles* previous_tiles;
};
