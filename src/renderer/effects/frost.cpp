/*
 * Paints the frost corners either straight into the frame or into one kept picture per corner.
 * Both ways take the place from corner_box and paint through draw_corner. The cached way repaints
 * a corner only if the size, floor, scale, opacity or frost generation changed, or if has_thawed
 * finds enough change in the thaw mask under it. keep_corner then stores the pixels, the painted
 * span of each row and a snapshot of the mask, against which the next call compares.
 */
#include "base/num.h"
#include "draw/sprites.h"
#include "renderer/effects/weather.h"

#include <algorithm>
#include <cmath>

// Frost in the corners. Its picture changes only when somebody wipes it, and while it freezes over again.

namespace {

constexpr int thaw_cell = 12;  // world px

// In steps of 1/64, so that a fade changes the picture 64 times at most.
float visible_opacity(const FrostCorners& frost) {
    // 0.503 becomes 32/64 = 0.5. Anything under 1/128 becomes 0, at which both drawing functions
    // return; the smallest step above it, about 0.016, still passes their 0.01 limit.
    return std::round(clamp_to(frost.opacity, 0, 1) * 64) / 64;
}

// Corners count from the top left one, row by row.
bool on_right(size_t corner) {
    return corner % 2 == 1;
}
bool at_bottom(size_t corner) {
    return corner >= 2;
}

// `floor` holds the bottom edge for the left side and for the right side, so the two lower corners
// can sit at different heights. A size of 100 at scale 1.5, in a width of 800 with a floor of 600,
// puts corner 3 at 650, 450 to 800, 600. A box is never larger than the room there is.
PixelBox corner_box(const FrostLayer& layer, size_t corner, int width, std::array<int, 2> floor, float scale) {
    const int side = to_whole<int>(std::ceil(static_cast<float>(layer.size) * scale));
    const int height = floor[on_right(corner)];
    const int w = std::min(side, width);
    const int h = std::min(side, height);
    const int x = on_right(corner) ? width - w : 0;
    const int y = at_bottom(corner) ? height - h : 0;
    return {x, y, x + w, y + h};
}

// `x` and `y` are the box's place in the target.
void draw_corner(const PixelBuffer& target, const FrostCorners& frost, size_t corner, const PixelBox& box, int x, int y,
                 float scale) {
    lay_frost_corner(target, {.layer = frost.layers[corner],
                              .thaw = frost.thaw_mask,
                              .thaw_columns = frost.cols,
                              .thaw_rows = frost.rows,
                              .box = box,
                              .x = x,
                              .y = y,
                              .mirror_x = on_right(corner),
                              .mirror_y = at_bottom(corner),
                              .opacity = visible_opacity(frost),
                              .scale = scale});
}

// The cells touched by a run of pixels, as a half-open range kept within the mask. The last pixel
// is `end_px - 1`, hence the + 1 after dividing. Pixels 0 to 151 at scale 2 end at world px 75, in
// cell 6, so the range is 0 to 7.
std::pair<int, int> cells_under(int first_px, int end_px, float scale, int cells) {
    const auto cell = [scale](int px) { return to_whole<int>(static_cast<float>(px) / scale) / thaw_cell; };
    const int first = std::clamp(cell(first_px), 0, cells);
    return {first, std::clamp(cell(end_px - 1) + 1, first, cells)};
}

// Goes row by row. The snapshot is written and read back through this same walk, so its order must
// stay the same for both.
template <typename Use>
void for_each_cell(const FrostCornerCache& corner, const FrostCorners& frost, Use use) {
    for (int row = corner.mask_rows.first; row < corner.mask_rows.second; ++row) {
        for (int column = corner.mask_cols.first; column < corner.mask_cols.second; ++column) {
            use(frost.thaw_mask[static_cast<size_t>(row * frost.cols + column)]);
        }
    }
}

// Small changes wait until they add up, but where frost begins or ends each one counts.
bool has_thawed(const FrostCornerCache& corner, const FrostCorners& frost) {
    // Without a snapshot there is nothing to compare with, so the corner counts as changed.
    if (corner.mask_snapshot.empty()) return true;
    size_t i = 0;
    bool changed = false;
    for_each_cell(corner, frost, [&](float now) {
        const float before = corner.mask_snapshot[i++];
        if (now == before) return;
        // The comparison is with the mask as last painted, not with the last frame, so slow
        // changes do add up: from 0.5, a cell at 0.504 waits and at 0.508 counts. Below 0.12, or
        // on reaching 1, the smallest change counts.
        changed |= std::fabs(now - before) > 0.005f || std::min(now, before) < 0.12f || now >= 1;
    });
    return changed;
}

void keep_corner(FrostCornerCache& cache, const FrostCorners& frost, size_t corner, const PixelBox& box, float scale) {
    // Another size starts from an empty cache, version included; the caller gives a new version
    // afterwards. At the same size the vectors can use their memory again.
    if (cache.width != box.x1 - box.x0 || cache.height != box.y1 - box.y0) cache = {};
    cache.x = box.x0;
    cache.y = box.y0;
    cache.width = box.x1 - box.x0;
    cache.height = box.y1 - box.y0;
    const auto width = static_cast<size_t>(cache.width);
    const auto height = static_cast<size_t>(cache.height);
    cache.pixels.assign(width * height, 0u);
    // The picture has its own pixels that begin at the box's corner, so it is painted at 0, 0 and
    // not at the box's place in the frame.
    draw_corner({cache.pixels, cache.width, cache.height}, frost, corner, box, 0, 0, scale);

    cache.spans.resize(height);
    for (size_t y = 0; y < height; ++y) {
        const auto row = cache.pixels.begin() + static_cast<ptrdiff_t>(y * width);
        const auto end = row + static_cast<ptrdiff_t>(width);
        const auto painted = [](uint32_t pixel) { return pixel != 0; };
        const auto first = std::find_if(row, end, painted);
        // Searching backwards gives the last painted pixel, and `base()` points one past it, so
        // spans are half-open. A row painted at columns 3 and 9 gives 3, 10; an empty row gives 0,
        // 0. Columns must fit into 16 bits.
        const auto last = std::find_if(std::reverse_iterator(end), std::reverse_iterator(first), painted);
        cache.spans[y] = first == end
                             ? std::pair<uint16_t, uint16_t>{}
                             : std::pair{static_cast<uint16_t>(first - row), static_cast<uint16_t>(last.base() - row)};
    }

    cache.mask_cols = cells_under(box.x0, box.x1, scale, frost.cols);
    cache.mask_rows = cells_under(box.y0, box.y1, scale, frost.rows);
    cache.mask_snapshot.clear();
    for_each_cell(cache, frost, [&](float cell) { cache.mask_snapshot.push_back(cell); });
}

}  // namespace

void draw_frost_corners(const PixelBuffer& target, const FrostCorners& frost, std::array<int, 2> floor, float scale) {
    if (!target.drawable() || !(scale > 0.01f) || !(visible_opacity(frost) > 0.01f)) return;
    for (size_t corner = 0; corner < frost.layers.size(); ++corner) {
        const PixelBox box = corner_box(frost.layers[corner], corner, target.width, floor, scale);
        mark_dirty_rect(target, box);
        draw_corner(target, frost, corner, box, box.x0, box.y0, scale);
    }
}

void draw_frost_corners_cached(FrostCaches& caches, const FrostCorners& frost, int width, std::array<int, 2> floor,
                               float scale) {
    const float opacity = visible_opacity(frost);
    if (!(scale > 0.01f) || !(opacity > 0.01f) || frost.thaw_mask.empty()) return;
    // What all corners share is compared once. If any of it differs, every corner is repainted and
    // has_thawed isn't asked, as its snapshot belongs to the old state.
    const bool same = caches.width == width && caches.floor == floor && caches.scale == scale &&
                      caches.opacity == opacity && caches.frost_generation == frost.generation;
    for (size_t i = 0; i < caches.corners.size(); ++i) {
        FrostCornerCache& corner = caches.corners[i];
        if (same && corner.version != 0 && !has_thawed(corner, frost)) continue;
        keep_corner(corner, frost, i, corner_box(frost.layers[i], i, width, floor, scale), scale);
        // Version 0 means never painted. The counter runs across all corners, so two pictures
        // don't get the same version.
        corner.version = ++caches.last_version;
    }
    caches.width = width;
    caches.floor = floor;
    caches.scale = scale;
    caches.opacity = opacity;
    caches.frost_generation = frost.generation;
}
