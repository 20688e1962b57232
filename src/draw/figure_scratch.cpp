/*
 * Keeps two sprite buffers per thread and lays a finished figure sprite over the target.
 * blit_figure_sprite clips the sprite, marks the clipped box as dirty and then goes row by row: it
 * skips the empty ends, darkens pixels toward the feet, adds the rim light if the style wants it,
 * and blends the row from a reused line buffer. The sprite itself is only read.
 */
#include "draw/figure_scratch.h"

#include "base/num.h"
#include "draw/dirty_tiles.h"
#include "draw/rows.h"

#include <algorithm>
#include <array>
#include <cstring>

namespace {

constexpr Rgb rim_colour{0.34f, 0.48f, 0.68f};

uint32_t alpha_at(const PixelBuffer& sprite, int x, int y) {
    // Beyond the sprite counts as empty, so callers may ask for the neighbours of border pixels.
    if (x < 0 || y < 0 || x >= sprite.width || y >= sprite.height) return 0;
    return sprite.row(y)[x] >> 24;
}

// A premultiplied pixel, part of the way to a colour.
uint32_t tinted(uint32_t pixel, Rgb colour, float part) {
    const auto alpha = static_cast<float>(pixel >> 24);
    const auto channel = [&](int shift, float value) {
        const auto old = static_cast<float>((pixel >> shift) & 255u);
        // The colour is multiplied by alpha first, so the result stays premultiplied: alpha 200,
        // channel 100 and white at 0.13 give 113.
        return static_cast<uint32_t>(old + (value * alpha - old) * part + 0.5f) << shift;
    };
    return (pixel & 0xFF000000u) | channel(16, colour.r) | channel(8, colour.g) | channel(0, colour.b);
}

// The upper edge catches light, the outline glows a little blue.
uint32_t with_rim_light(const PixelBuffer& sprite, int x, int y, uint32_t pixel, float highlight) {
    constexpr uint32_t solid = 221;
    const uint32_t alpha = pixel >> 24;
    // Without y >= 2 the top two rows would look past the sprite, read 0 and be lit as an edge.
    if (y >= 2 && alpha >= 181 && alpha_at(sprite, x, y - 2) < 90) pixel = tinted(pixel, {1.0f, 1.0f, 1.0f}, highlight);
    if (alpha >= 220) return pixel;
    const bool beside_body = alpha_at(sprite, x - 1, y) >= solid || alpha_at(sprite, x + 1, y) >= solid ||
                             alpha_at(sprite, x, y - 1) >= solid || alpha_at(sprite, x, y + 1) >= solid;
    return beside_body ? tinted(pixel, rim_colour, 0.26f) : pixel;
}

// Where the next pixel that isn't empty lies; most of a sprite is.
int next_painted(const uint32_t* pixels, int x, int end) {
    for (; x + 8 <= end; x += 8) {
        std::array<uint64_t, 4> eight;
        // Copying eight pixels into four words tests them together without relying on how the row
        // is aligned.
        std::memcpy(eight.data(), pixels + x, sizeof eight);
        if ((eight[0] | eight[1] | eight[2] | eight[3]) != 0) break;
    }
    while (x < end && pixels[x] == 0) ++x;
    return x;
}

// A premultiplied pixel under a light of 0..256.
uint32_t dimmed(uint32_t pixel, uint32_t light) {
    // Red and blue share one multiplication. 255 * 256 + 128 still fits in 16 bits, so neither
    // spills into the other, and light 256 leaves the pixel unchanged; a larger light would break
    // this.
    const uint32_t red_blue = ((pixel & 0x00FF00FFu) * light + 0x00800080u) >> 8;
    const uint32_t green = ((pixel >> 8) & 0xFFu) * light + 0x80u;
    return (pixel & 0xFF000000u) | (red_blue & 0x00FF00FFu) | (green & 0xFF00u);
}

}  // namespace

FigureScratch& figure_scratch(bool yeti) {
    thread_local FigureScratch scratches[2];
    return scratches[yeti ? 1 : 0];
}

void blit_figure_sprite(const PixelBuffer& target, const PixelBuffer& sprite, int64_t left, int64_t top, float feet_y,
                        const FigureBlitStyle& style, float scale) {
    if (!target.drawable() || !sprite.drawable()) return;
    const auto clip = [](int64_t start, int size, int limit) {
        // Clamping in 64 bits before the cast keeps far-off places from overflowing; start -5 with
        // size 20 gives 0 to 15.
        const auto first = static_cast<int>(std::clamp<int64_t>(start, -size, limit));
        return std::pair{std::max(first, 0), std::min(first + size, limit)};
    };
    const auto [x0, x1] = clip(left, sprite.width, target.width);
    const auto [y0, y1] = clip(top, sprite.height, target.height);
    const PixelBox box{x0, y0, x1, y1};
    if (box.empty()) return;
    mark_dirty_rect(target, box);

    static thread_local std::vector<uint32_t> line;
    const float feet = feet_y * scale - static_cast<float>(top);
    const float band_start = feet - style.band * scale;
    const float band = std::max(feet - band_start, 1.0f);
    for (int y = box.y0; y < box.y1; ++y) {
        const int sprite_y = static_cast<int>(y - top);
        const uint32_t* source = sprite.row(sprite_y);
        int end = static_cast<int>(box.x1 - left);
        const int first = next_painted(source, static_cast<int>(box.x0 - left), end);
        // An empty row stops here, which also guarantees that the search for the last painted
        // pixel ends.
        if (first == end) continue;
        while (source[end - 1] == 0) --end;

        const float way = clamp_to((static_cast<float>(sprite_y) - band_start) / band, 0.0f, 1.0f);
        // Squaring gathers the darkening near the feet: at strength 0.13 the light is 256 above
        // the band, 248 halfway and 223 at the feet.
        const auto light = to_whole<uint32_t>((1.0f - style.strength * way * way) * 256.0f + 0.5f);
        const float highlight = style.strength * (1.0f - 0.6f * way);
        line.resize(static_cast<size_t>(end - first));
        uint32_t* shown = line.data();
        for (int x = first; x < end; ++x) {
            const uint32_t pixel = dimmed(source[x], light);
            const bool in_rim_light = style.rim_light && pixel != 0;
            *shown++ = in_rim_light ? with_rim_light(sprite, x, sprite_y, pixel, highlight) : pixel;
        }
        lay_row_over(target.row(y) + left + first, line.data(), end - first);
    }
}
