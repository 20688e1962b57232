/*
 * Brings a reused buffer from the frame it last showed to the current one with as little clearing
 * and painting as it can. render_frame clears the tiles touched last time, updates the frost
 * corners and the rainbow that the buffer still holds, draws the world over them, empties monitors
 * without effects and lastly lets go of idle caches. The caches live in FrameDriverState for all
 * buffers, while each FrameBuffer records which generation it holds, so buffers that change hands
 * catch up one by one. The steps depend on their order, because the tile records describe the old
 * frame until they are cleared.
 */
#include "renderer/frame_driver.h"

#include "base/num.h"
#include "config/weather.h"
#include "draw/half_res_layer.h"
#include "draw/pixel_font.h"
#include "draw/sprites.h"
#include "renderer/effects/things.h"
#include "renderer/effects/weather.h"
#include "renderer/layers.h"
#include "world/queries.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <tuple>

namespace {

// x1 and y1 are exclusive. The box must lie within the buffer and x0 must not exceed x1, as
// nothing is clipped here.
void zero_box(const PixelBuffer& target, const PixelBox& box) {
    for (int y = box.y0; y < box.y1; ++y) std::fill(target.row(y) + box.x0, target.row(y) + box.x1, 0u);
}

// Clears what this buffer showed last time; a single large clear is cheaper once two fifths of the tiles are dirty.
void clear_frame(FrameBuffer& frame, DirtyTiles& cleared, bool whole) {
    const int tile_count = frame.tiles.columns * frame.tiles.rows;
    cleared = frame.touched();
    // Of 1000 tiles, 400 dirty ones are enough. The flag also tells update_held_layers that the
    // held layers were wiped along with the rest.
    if (whole || cleared.count() * 5 >= tile_count * 2) cleared.all_dirty = true;
    cleared.for_each_run({0, 0, frame.width, frame.height},
                         [&](const PixelBox& box) { zero_box(frame.buffer(), box); });
}

// Bit i stands for strip i: with strips 0 and 2 excluded the result is 5. The loop stops at 64
// because a wider shift is undefined.
uint64_t strips_without_effects(const std::vector<MonitorStrip>& strips) {
    uint64_t bits = 0;
    for (size_t i = 0; i < strips.size() && i < 64; ++i) {
        if (strips[i].excluded) bits |= uint64_t{1} << i;
    }
    return bits;
}

// One shared pixel is enough, so wanted_layers leaves out a corner whole even when it lies only
// partly on such a monitor.
bool touches_excluded(const PixelBuffer& target, const PixelBox& box, const World& world, float scale) {
    return std::any_of(world.strips.begin(), world.strips.end(), [&](const MonitorStrip& strip) {
        return strip.excluded && !intersection(box, strip_box(target, strip, scale)).empty();
    });
}

// Layers and figures reach over to monitors that shall show nothing.
void empty_excluded(const PixelBuffer& target, const World& world, float scale, const DirtyTiles& touched) {
    for (const MonitorStrip& strip : world.strips) {
        if (!strip.excluded) continue;
        // Visits only touched tiles, so the caller has to pass a record of everywhere that pixels
        // may have been written.
        touched.for_each_run(strip_box(target, strip, scale), [&](const PixelBox& box) { zero_box(target, box); });
    }
}

// Copies the overlap of the run first..end with x0..x1, ends exclusive: a run 5..20 and a part
// 10..40 give columns 10 to 19. Nothing happens when they don't meet. `row` and `source` must
// start at the same column.
void copy_run(uint32_t* row, const uint32_t* source, int first, int end, int x0, int x1) {
    const int from = std::max(first, x0);
    const int to = std::min(end, x1);
    if (from < to) std::copy(source + from, source + to, row + from);
}

// The part must lie within the corner's rows, as they index spans and pixels unchecked. Columns
// count from the corner's left edge, hence the shift by corner.x. Pixels are replaced, not
// blended, so this has to come before anything drawn on top.
void copy_corner(const PixelBuffer& target, const FrostCornerCache& corner, const PixelBox& part) {
    for (int y = part.y0; y < part.y1; ++y) {
        const auto row = static_cast<size_t>(y - corner.y);
        const uint32_t* source = corner.pixels.data() + row * static_cast<size_t>(corner.width);
        const auto [first, end] = corner.spans[row];
        copy_run(target.row(y) + corner.x, source, first, end, part.x0 - corner.x, part.x1 - corner.x);
    }
}

void copy_rainbow(const PixelBuffer& target, const RainbowCache& rainbow, const PixelBox& part) {
    for (int y = part.y0; y < part.y1; ++y) {
        const auto row = static_cast<size_t>(y - rainbow.first_row);
        // Cached rows are as wide as the buffer, so columns need no shift, but the cache must have
        // been made for this width.
        const uint32_t* source = rainbow.pixels.data() + row * static_cast<size_t>(target.width);
        const auto [left, left_end, right, right_end] = rainbow.spans[row];
        copy_run(target.row(y), source, left, left_end, part.x0, part.x1);
        copy_run(target.row(y), source, right, right_end, part.x0, part.x1);
    }
}

// A layer that this frame shall show, and how a part of it gets there.
struct WantedLayer {
    // Generation 0 means not wanted; `copy` is then empty and must not be called.
    HeldLayer layer;
    std::function<void(const PixelBox& part)> copy;
};

// A buffer that lost a layer, or still shows an older one, is brought up to date. Old layers go before new ones come:
// their boxes may overlap.
void update_held_layers(FrameBuffer& frame, const DirtyTiles& cleared, const std::array<WantedLayer, 5>& wanted) {
    // The same order as in wanted_layers: four corners, then the rainbow at index 4.
    const std::array<HeldLayer*, 5> held{&frame.held.corners[0], &frame.held.corners[1], &frame.held.corners[2],
                                         &frame.held.corners[3], &frame.held.rainbow};
    for (size_t i = 0; i < held.size(); ++i) {
        if (held[i]->generation == 0) continue;
        // The right generation in a buffer cleared only in part: its pixels stay, and the second
        // loop mends the cleared tiles.
        if (held[i]->generation == wanted[i].layer.generation && !cleared.all_dirty) continue;
        if (!cleared.all_dirty) zero_box(frame.buffer(), held[i]->box);
        // Marked even if the whole buffer was cleared, since the screen still has to learn that
        // the layer went. The record is then reset, which makes the second loop copy the layer in
        // full.
        frame.tiles.mark(held[i]->box);
        *held[i] = {};
    }
    for (size_t i = 0; i < held.size(); ++i) {
        const HeldLayer& layer = wanted[i].layer;
        if (layer.generation == 0) continue;
        // Still equal here only if the layer survived the first loop. Mending puts back the pixels
        // that were there, so no tile is marked; a new layer changes its whole box and marks it.
        if (held[i]->generation == layer.generation) {
            cleared.for_each_run(layer.box, wanted[i].copy);
        } else {
            wanted[i].copy(layer.box);
            frame.tiles.mark(layer.box);
            *held[i] = layer;
        }
    }
}

bool frost_shown(const World& world, const Settings& settings) {
    return settings.season == WeatherEffect::Snow && settings.frosty_corners && world.frost_corners.opacity > 0.01f;
}

// Above a taskbar, whose clock and icons stay readable, on the lowest monitor.
std::array<int, 2> frost_floor(const World& world, int height, float scale) {
    // Ground in pixels at the left and right ends of the world, never below the buffer: a ground
    // of 1032 at scale 1.25 gives 1290.
    const auto ground = [&](float x) {
        return std::min(to_whole<int>(landing_ground_y(world, x, world.world_height) * scale), height);
    };
    return {ground(0), ground(world.world_width)};
}

// The corners are kept ready unless the buffer is so small that they would overlap.
bool frost_fits(const FrostCorners& frost, int width, std::array<int, 2> floor, float scale) {
    // A layer without size, or with fewer than side × side coverage values, can't be cached;
    // render_frame then paints the frost directly.
    for (const FrostLayer& layer : frost.layers) {
        const auto side = static_cast<size_t>(std::max(layer.size, 0));
        if (side == 0 || layer.coverage.size() < side * side) return false;
    }
    // With sizes 100 and 140 at scale 1.25 the corners take 125 and 175 px, so the buffer must be
    // at least 350 wide and the higher floor at least 300 down.
    const float top = std::ceil(static_cast<float>(frost.layers[0].size) * scale);
    const float bottom = std::ceil(static_cast<float>(frost.layers[2].size) * scale);
    return !frost.thaw_mask.empty() && static_cast<float>(width) >= 2 * bottom &&
           static_cast<float>(std::ranges::min(floor)) >= top + bottom;
}

// The rainbow stands over the middle of the world; it is drawn anew only when that place has changed.
void update_rainbow(RainbowCache& cache, const World& world, int width, int height, float scale) {
    const float ground_y = strip_ground_y(world, world.world_width * 0.5f);
    // Exact comparison of floats is enough here: an unchanged world yields the same values, and
    // any difference just costs a repaint.
    if (cache.generation != 0 && !cache.pixels.empty() && cache.buffer_width == width &&
        cache.buffer_height == height && cache.world_width == world.world_width && cache.ground_y == ground_y &&
        cache.scale == scale) {
        return;
    }
    cache.buffer_width = width;
    cache.buffer_height = height;
    cache.world_width = world.world_width;
    cache.ground_y = ground_y;
    cache.scale = scale;
    // The new number makes each buffer drop the old rainbow the next time it is drawn.
    ++cache.generation;

    std::tie(cache.first_row, cache.end_row) = rainbow_rows(world.world_width, ground_y, scale, height);
    const int rows = cache.end_row - cache.first_row;
    // At least one row, because empty pixels count as "not made" above and would cause a repaint
    // in every frame. The fresh vector starts out transparent.
    cache.pixels = std::vector<uint32_t>(static_cast<size_t>(std::max(rows, 1)) * static_cast<size_t>(width));
    const PixelBox painted =
        draw_rainbow({cache.pixels, width, rows}, cache.first_row, world.world_width, ground_y, scale, &cache.spans);
    // One entry per cached row, as copy_rainbow looks them up by row.
    cache.spans.resize(static_cast<size_t>(rows));
    cache.first_col = painted.x0;
    cache.end_col = painted.x1;
}

// Counts frames without use; true when a cache has been idle for exactly `limit` frames.
bool idle_too_long(uint16_t& idle, bool used, uint16_t limit) {
    if (used) {
        idle = 0;
        return false;
    }
    // Stops at 65535 instead of wrapping, or a long idle cache would reach the limit again. With a
    // limit of 8 the eighth unused frame returns true and the ninth doesn't.
    if (idle < 65535) ++idle;
    return idle == limit;
}

std::array<WantedLayer, 5> wanted_layers(FrameDriverState& state, const PixelBuffer& target, const World& world,
                                         float scale, bool frost, bool rainbow) {
    std::array<WantedLayer, 5> wanted;
    if (frost) {
        for (size_t i = 0; i < 4; ++i) {
            // The copy function keeps a reference to this cache, so the cache must not change
            // until update_held_layers has run.
            const FrostCornerCache& corner = state.frost.corners[i];
            const PixelBox box{corner.x, corner.y, corner.x + corner.width, corner.y + corner.height};
            if (corner.version == 0 || box.empty() || touches_excluded(target, box, world, scale)) continue;
            wanted[i] = {{corner.version, box},
                         [=, &corner](const PixelBox& part) { copy_corner(target, corner, part); }};
        }
    }
    if (rainbow) {
        update_rainbow(state.rainbow, world, target.width, target.height, scale);
        const RainbowCache& cache = state.rainbow;
        const PixelBox box{cache.first_col, cache.first_row, cache.end_col, cache.end_row};
        if (!box.empty()) {
            wanted[4] = {{cache.generation, box},
                         [=, &cache](const PixelBox& part) { copy_rainbow(target, cache, part); }};
        }
    }

    // New layers never take the number of one that a buffer may still show.
    if (idle_too_long(state.idle_corners, frost, 8)) {
        const uint64_t last_version = state.frost.last_version;
        state.frost = {};
        state.frost.last_version = last_version;
    }
    if (idle_too_long(state.idle_rainbow, rainbow, 8)) {
        const uint64_t generation = state.rainbow.generation;
        state.rainbow = {};
        state.rainbow.generation = generation;
    }
    return wanted;
}

template <typename T>
void trim(std::vector<T>& list, size_t keep) {
    if (list.capacity() <= 4 * keep) return;
    list = {};
    list.reserve(keep);
}

// Gives back what this thread's painters keep once nothing has needed it for a while.
void release_idle_caches(FrameDriverState& state, RendererState& lists, const World& world, const Settings& settings) {
    // Leaves may still lie on the ground or on windows after the season has changed, so the season
    // alone doesn't decide.
    const bool leaves = traits_of(settings.season).drops_leaves || !world.ground_leaves.empty() ||
                        std::any_of(world.window_leaves.begin(), world.window_leaves.end(),
                                    [](const auto& entry) { return !entry.second.empty(); });
    // This and the checks below have to run in every frame, used or not, as they do the counting.
    if (idle_too_long(state.idle_sprites, leaves, 16)) release_sprites();

    const FireworksShow& show = world.fireworks_show;
    const bool fireworks = !show.rockets.empty() || !show.shells.empty() || !show.sparks.empty() || !show.smoke.empty();
    if (idle_too_long(state.idle_half_res, fireworks, 30)) release_half_res_layer();

    const bool texts = !world.bubbles.empty() || world.focus.remaining > 0 ||
                       std::any_of(world.companions.begin(), world.companions.end(),
                                   [](const Pet& pet) { return pet.emote_kind != EmoteKind::None; });
    if (idle_too_long(state.idle_glyphs, texts, 180)) release_glyphs();

    // These go by the count of frames, not by use. The counter wraps at 65536, a multiple of 256,
    // so the rhythm holds. trim empties the lists, which is fine only because drawing has
    // finished.
    if (++state.frames % 256 == 0) {
        trim(lists.actor_props, 64);
        trim(lists.actor_pets, 16);
        trim(lists.snowman_order, 64);
        release_pile_pictures();
        release_icicle_pictures();
        release_tree_pictures();
    }
}

}  // namespace

PixelBox strip_box(const PixelBuffer& target, const MonitorStrip& strip, float scale) {
    // Neighbours that share an edge round it alike, 480 at scale 1.25 to 600 for both, so neither
    // gap nor overlap arises. Clamping keeps the box within the buffer, as zero_box needs.
    const auto pixel = [scale](float place, int size) {
        return std::clamp(to_whole<int>(std::round(place * scale)), 0, size);
    };
    return {pixel(strip.x0, target.width), pixel(strip.y0, target.height), pixel(strip.x1, target.width),
            pixel(strip.y1, target.height)};
}

bool FrameBuffer::ensure_back_buffer(int new_width, int new_height) {
    new_width = std::max(new_width, 1);
    new_height = std::max(new_height, 1);
    if (!pixels.empty() && width == new_width && height == new_height) return false;
    // Emptied first, because resize alone would keep old pixels, laid out for another width.
    pixels = {};
    pixels.resize(static_cast<size_t>(new_width) * static_cast<size_t>(new_height));
    width = new_width;
    height = new_height;
    tiles.resize(width, height);
    tiles.all_dirty = true;
    // The new pixels hold no layers; an old record would make update_held_layers skip copying
    // them.
    held = {};
    return true;
}

DirtyTiles FrameBuffer::touched() const {
    // Works on a copy, so that asking doesn't alter the buffer's own record. Held layers are
    // tracked apart and aren't included.
    DirtyTiles all = tiles;
    all.merge(kept.tiles);
    return all;
}

FrameStats render_frame(FrameDriverState& state, RendererState& lists, FrameBuffer& frame, const World& world,
                        const Settings& settings, float scale) {
    FrameStats stats;
    const PixelBuffer target = frame.buffer();
    if (!target.drawable()) return stats;
    frame.tiles.resize(frame.width, frame.height);

    // The film and the ice brush touch every pixel; a monitor that gains or loses its effects is shown anew.
    const bool glass_fogged = world.foggy_glass.fade > 0.015f;
    const uint64_t excluded = strips_without_effects(world.strips);
    // Compared with this buffer's own record, so after a change each buffer is redrawn whole at
    // its own turn.
    const bool whole = glass_fogged || settings.ice_brush_on || excluded != frame.held.excluded;

    StageClock clock;
    // Still reads the tiles of the previous frame, so it must precede tiles.clear() and the
    // resizing of `kept`.
    clear_frame(frame, state.cleared, whole || frame.tiles.all_dirty);
    clock.add_to(stats.clear);
    frame.kept.resize(frame.width, frame.height);
    if (!settings.enabled || settings.auto_paused) {
        // Wants nothing, so all held layers are removed. The old tile marks stay in place, which
        // tells the screen where something vanished.
        update_held_layers(frame, state.cleared, {});
        return stats;
    }

    frame.tiles.clear();
    frame.tiles.all_dirty = whole;
    frame.held.excluded = excluded;
    const bool frost = frost_shown(world, settings);
    const auto floor = frost_floor(world, frame.height, scale);
    const bool frost_cached = frost && frost_fits(world.frost_corners, frame.width, floor, scale);
    // Must come before wanted_layers, which reads the versions and boxes of the corners.
    if (frost_cached) draw_frost_corners_cached(state.frost, world.frost_corners, frame.width, floor, scale);
    const bool rainbow_cached = settings.season == WeatherEffect::Rain && !glass_fogged;
    update_held_layers(frame, state.cleared, wanted_layers(state, target, world, scale, frost_cached, rainbow_cached));

    // Has to be a named object, since a temporary would end on this line. Held layers are handled
    // before it exists because they mark their tiles themselves.
    const FrameTarget marking(target, frame.tiles, &frame.kept);
    if (frost && !frost_cached) draw_frost_corners(target, world.frost_corners, floor, scale);
    clock.add_to(stats.fx);
    draw_world(target, world, settings, scale, lists, stats, rainbow_cached);
    // Mending held layers writes into cleared tiles without marking them, so the tiles touched in
    // this frame wouldn't be enough; both records are gone through.
    empty_excluded(target, world, scale, state.cleared);
    empty_excluded(target, world, scale, frame.touched());
    release_idle_caches(state, lists, world, settings);
    return stats;
}
