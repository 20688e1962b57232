/*
 * Draws two kinds of prepared picture: turning sprites sampled from baked tables, and a frost
 * texture laid over a corner of the screen. Sprites are baked at 80 x 80 texels on a thread's
 * first draw, then halved twice; a draw picks one level, steps through it in 16.16 fixed point and
 * blends the samples over the target. The tables belong to the thread, so releasing them affects
 * only the calling thread, whose next draw bakes them again. Frost keeps nothing here: coverage
 * and thaw cells come with the call, and colours come from the frost ramp.
 */
#include "draw/sprites.h"

#include "base/num.h"
#include "draw/particle_sprite.h"
#include "draw/tables.h"
#include "draw/wide_pixel.h"

#include <algorithm>
#include <array>

namespace {

// --- Leaves, petals and blossoms.

constexpr int sprite_side = 80;
constexpr int sprite_texels = sprite_side * sprite_side;
// Numbers 0..34 are 7 variants of 5 shapes, 35..42 are 8 variants of shape 2; the baking loops
// rely on this split.
constexpr int sprite_count = 43;
constexpr int sprite_levels = 3;  // whole, half and quarter size: a small leaf is sampled from a small picture

using SpriteTable = std::vector<uint64_t>;

// One table for each level. An empty first table means that this thread has baked nothing yet.
thread_local std::array<SpriteTable, sprite_levels> sprite_tables;

void bake(SpriteTable& table, int sprite, uint8_t variant, uint8_t shape) {
    std::array<uint32_t, sprite_texels> pixels{};
    bake_particle_sprite({pixels, sprite_side, sprite_side}, variant, shape);
    // Texels are stored already spread, so that sampling can weigh all four channels at once.
    std::transform(pixels.begin(), pixels.end(), table.begin() + sprite * sprite_texels, spread);
}

SpriteTable bake_sprites() {
    SpriteTable table(static_cast<size_t>(sprite_count * sprite_texels));
    constexpr std::array<uint8_t, 5> leaves{0, 1, 3, 4, 5};
    for (uint8_t variant = 0; variant < 7; ++variant) {
        // Shape 2 is not in the list, so variant 2 of shape 3 lands at 5 * 2 + 2 = 12.
        for (size_t i = 0; i < leaves.size(); ++i) bake(table, 5 * variant + static_cast<int>(i), variant, leaves[i]);
    }
    for (uint8_t variant = 0; variant < 8; ++variant) bake(table, 35 + variant, variant, 2);
    return table;
}

// Each texel becomes the mean of four; all sprites stand below each other.
SpriteTable halved(const SpriteTable& table, int side) {
    SpriteTable half;
    half.reserve(table.size() / 4);
    // Takes two rows at a time. The sides halved here are 80 and 40, both even, so no pair of rows
    // spans two sprites.
    for (size_t row = 0; row < table.size(); row += 2 * static_cast<size_t>(side)) {
        for (size_t texel = row; texel < row + static_cast<size_t>(side); texel += 2) {
            const size_t below = texel + static_cast<size_t>(side);
            // Four channels of 255 add up to 1020, which fits in 16 bits; the mask drops what the
            // shift pushes into the channel below.
            half.push_back((table[texel] + table[texel + 1] + table[below] + table[below + 1]) >> 2 & wide_channels);
        }
    }
    return half;
}

// Between four texels, by the four highest bits of the fraction; 0 outside the sprite.
uint64_t sample(const uint64_t* sprite, int side, int32_t u, int32_t v) {
    const int column = u >> 16;
    const int row = v >> 16;
    // The blend also reads the texel to the right and the row below, so the last column and row
    // count as outside.
    if (column < 0 || row < 0 || column >= side - 1 || row >= side - 1) return 0;
    const uint64_t* texel = sprite + row * side + column;
    const auto right = static_cast<uint64_t>((u >> 12) & 15);
    const auto lower = static_cast<uint64_t>((v >> 12) & 15);
    const uint64_t upper_row = texel[0] * (16 - right) + texel[1] * right;
    const uint64_t lower_row = texel[side] * (16 - right) + texel[side + 1] * right;
    // The weights add up to 16 * 16 = 256, so a channel reaches at most 255 * 256 = 65280 and
    // cannot run into its neighbour.
    return ((upper_row * (16 - lower) + lower_row * lower) >> 8) & wide_channels;
}

// --- Frost.

constexpr int thaw_cell = 12;  // world px

// Where a column of pixels lies in the layer: between two texels, under one cell.
struct FrostColumn {
    int texel = 0;
    int next = 0;
    float part = 0;
    int cell = 0;
};

FrostColumn frost_place(int pixel, int start, int end, bool mirrored, float inverse_scale, int size, int cells) {
    const int from_corner = mirrored ? end - 1 - pixel : pixel - start;
    const float place =
        clamp_to((static_cast<float>(from_corner) + 0.5f) * inverse_scale - 0.5f, 0.0f, static_cast<float>(size - 1));
    const int texel = static_cast<int>(place);
    const int cell = to_whole<int>(static_cast<float>(pixel) * inverse_scale) / thaw_cell;
    return {texel, std::min(texel + 1, size - 1), place - static_cast<float>(texel), std::clamp(cell, 0, cells - 1)};
}

void lay_frost(uint32_t& pixel, float weight) {
    const int level = std::clamp(static_cast<int>(weight * 256.0f + 0.5f), 1, 256);
    const FrostInk ink = frost_ramp(level);
    // The ramp's premultiplied entry comes from the same blend over an empty pixel, so it can be
    // stored as it is.
    if (pixel == 0)
        pixel = ink.premultiplied;
    else
        blend_level(pixel, ink.colour, level);
}

}  // namespace

void draw_cached_sprite(const PixelBuffer& target, const SpriteSampleJob& job) {
    if (!target.drawable() || job.sprite < 0 || job.sprite >= sprite_count) return;
    if (sprite_tables[0].empty()) {
        sprite_tables[0] = bake_sprites();
        for (int i = 1; i < sprite_levels; ++i) {
            const auto level = static_cast<size_t>(i);
            sprite_tables[level] = halved(sprite_tables[level - 1], sprite_side >> (i - 1));
        }
    }
    const int level = std::clamp(job.level, 0, sprite_levels - 1);
    const int side = sprite_side >> level;
    const uint64_t* sprite = sprite_tables[static_cast<size_t>(level)].data() + job.sprite * side * side;
    // A halved texel k lies midway between texels 2k and 2k + 1, so half a texel comes off before
    // halving, and 1.5 before quartering: 10.5 becomes 5 at level 1.
    const auto at_level = [level](int32_t texels) { return (texels - (((1 << level) - 1) << 15)) >> level; };
    // No factor may pass 256, or a product could spill out of its 16 bits.
    const auto alpha_factor = static_cast<uint64_t>(std::clamp(job.alpha, 0, 256));
    const auto shade = static_cast<uint64_t>(std::clamp(job.shade, 0, 256));
    const auto red_shade = static_cast<uint64_t>(std::clamp(job.red_shade, 0, 256));
    int32_t row_u = at_level(job.u);
    int32_t row_v = at_level(job.v);
    for (int y = job.box.y0; y < job.box.y1; ++y, row_u += job.u_row >> level, row_v += job.v_row >> level) {
        uint32_t* row = target.row(y);
        int32_t u = row_u;
        int32_t v = row_v;
        for (int x = job.box.x0; x < job.box.x1; ++x, u += job.u_column >> level, v += job.v_column >> level) {
            const uint64_t texel = ((sample(sprite, side, u, v) * alpha_factor) >> 8) & wide_channels;
            const uint64_t alpha = texel >> 48;
            if (alpha == 0) continue;
            constexpr uint64_t alpha_channel = 0x00FF000000000000;
            constexpr uint64_t red_channel = 0x0000000000FF0000;
            constexpr uint64_t green_and_blue = wide_channels & ~alpha_channel & ~red_channel;
            // Alpha stays unshaded: lowering only the colour darkens the sprite without making it
            // more transparent.
            const uint64_t shaded = (texel & green_and_blue) * shade + (texel & red_channel) * red_shade;
            const uint64_t source = (shaded >> 8 & wide_channels) | (texel & alpha_channel);
            // While no colour exceeds its alpha, the sum stays within a byte: at alpha 200 it is
            // at most 200 + 54.
            row[x] = packed(source + ((spread(row[x]) * (255 - alpha) >> 8) & wide_channels));
        }
    }
}

void release_sprites() {
    sprite_tables = {};
}

void lay_frost_corner(const PixelBuffer& target, const FrostBlit& blit) {
    const FrostLayer& layer = blit.layer;
    const auto size = static_cast<size_t>(std::max(layer.size, 0));
    // The negated comparison also turns away a scale that is not a number.
    if (!target.drawable() || !(blit.scale > 0.0f) || size == 0 || layer.coverage.size() < size * size) return;
    if (layer.row_extents.size() < size || blit.thaw_columns <= 0 || blit.thaw_rows <= 0) return;
    if (blit.thaw.size() < static_cast<size_t>(blit.thaw_columns) * static_cast<size_t>(blit.thaw_rows)) return;

    // The part of the screen's box that lies inside the target.
    const int right = blit.x - blit.box.x0;
    const int down = blit.y - blit.box.y0;
    const PixelBox box{std::max(blit.box.x0, -right), std::max(blit.box.y0, -down),
                       std::min(blit.box.x1, target.width - right), std::min(blit.box.y1, target.height - down)};
    const float inverse_scale = 1.0f / blit.scale;
    // Every row uses the same horizontal places, so they are worked out once.
    std::vector<FrostColumn> columns;
    for (int x = box.x0; x < box.x1; ++x) {
        columns.push_back(
            frost_place(x, blit.box.x0, blit.box.x1, blit.mirror_x, inverse_scale, layer.size, blit.thaw_columns));
    }

    for (int y = box.y0; y < box.y1; ++y) {
        const FrostColumn place =
            frost_place(y, blit.box.y0, blit.box.y1, blit.mirror_y, inverse_scale, layer.size, blit.thaw_rows);
        if (place.texel >= layer.rows_used) continue;
        const auto upper = static_cast<size_t>(place.texel);
        const auto lower = static_cast<size_t>(place.next);
        // Two rows are mixed, so the longer one decides where drawing ends.
        const int extent = std::max(layer.row_extents[upper], layer.row_extents[lower]);
        const float* upper_row = &layer.coverage[upper * size];
        const float* lower_row = &layer.coverage[lower * size];
        const float* thaw = &blit.thaw[static_cast<size_t>(place.cell * blit.thaw_columns)];
        uint32_t* row = target.row(y + down) + box.x0 + right;
        for (size_t i = 0; i < columns.size(); ++i) {
            const FrostColumn& column = columns[i];
            if (column.texel >= extent) continue;
            const float strength = thaw[column.cell] * blit.opacity;
            // This also keeps the division below away from zero.
            if (!(strength > 0.01f)) continue;
            const float above =
                upper_row[column.texel] + (upper_row[column.next] - upper_row[column.texel]) * column.part;
            const float below =
                lower_row[column.texel] + (lower_row[column.next] - lower_row[column.texel]) * column.part;
            const float cover = above + (below - above) * place.part;
            // Both the cover and its product with the strength must pass 0.01: at strength 0.5 the
            // cover must be above 0.02.
            if (cover > std::max(0.01f, 0.01f / strength)) lay_frost(row[i], cover * strength);
        }
    }
}
