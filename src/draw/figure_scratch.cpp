#include "draw/figure_scratch.h"

#include "base/num.h"
#include "draw/blend.h"

#include <algorithm>
#include <array>
#include <cstring>

namespace {

constexpr Rgb rim_colour{0.34f, 0.48f, 0.68f};

uint32_t alpha_at(const PixelBuffer& sprite, int x, int y) {
    if (x < 0 || y < 0 || x >= sprite.width || y >= sprite.height) return 0;
    return sprite.row(y)[x] >> 24;
}

// The upper edge catches light, the outline glows a little blue.
Rgb with_rim_light(const PixelBuffer& sprite, int x, int y, Rgb colour, float highlight) {
    constexpr uint32_t solid = 221;
    const uint32_t alpha = alpha_at(sprite, x, y);
    if (y >= 2 && alpha >= 181 && alpha_at(sprite, x, y - 2) < 90) colour = mix(colour, {1.0f, 1.0f, 1.0f}, highlight);
    const bool beside_body = alpha_at(sprite, x - 1, y) >= solid || alpha_at(sprite, x + 1, y) >= solid ||
                             alpha_at(sprite, x, y - 1) >= solid || alpha_at(sprite, x, y + 1) >= solid;
    return alpha < 220 && beside_body ? mix(colour, rim_colour, 0.26f) : colour;
}

// Where the next pixel that isn't empty lies; most of a sprite is.
int next_painted(const uint32_t* pixels, int x, int end) {
    for (; x + 8 <= end; x += 8) {
        std::array<uint64_t, 4> eight;
        std::memcpy(eight.data(), pixels + x, sizeof eight);
        if ((eight[0] | eight[1] | eight[2] | eight[3]) != 0) break;
    }
    while (x < end && pixels[x] == 0) ++x;
    return x;
}

// An opaque pixel under a light of 0..256.
uint32_t dimmed(uint32_t pixel, uint32_t light) {
    const uint32_t red_blue = ((pixel & 0x00FF00FFu) * light + 0x00800080u) >> 8;
    const uint32_t green = ((pixel >> 8) & 0xFFu) * light + 0x80u;
    return 0xFF000000u | (red_blue & 0x00FF00FFu) | (green & 0xFF00u);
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
        const auto first = static_cast<int>(std::clamp<int64_t>(start, -size, limit));
        return std::pair{std::max(first, 0), std::min(first + size, limit)};
    };
    const auto [x0, x1] = clip(left, sprite.width, target.width);
    const auto [y0, y1] = clip(top, sprite.height, target.height);
    const PixelBox box{x0, y0, x1, y1};
    if (box.empty()) return;
    mark_dirty_rect(target, box);

    const float feet = feet_y * scale - static_cast<float>(top);
    const float band_start = feet - style.band * scale;
    const float band = std::max(feet - band_start, 1.0f);
    for (int y = box.y0; y < box.y1; ++y) {
        const int sprite_y = static_cast<int>(y - top);
        const float way = clamp_to((static_cast<float>(sprite_y) - band_start) / band, 0.0f, 1.0f);
        const float light = 1.0f - style.strength * way * way;
        const float highlight = style.strength * (1.0f - 0.6f * way);
        const auto whole_light = to_whole<uint32_t>(light * 256.0f + 0.5f);
        const uint32_t* source = sprite.row(sprite_y);
        uint32_t* row = target.row(y);
        const int end = static_cast<int>(box.x1 - left);
        for (int x = next_painted(source, static_cast<int>(box.x0 - left), end); x < end;
             x = next_painted(source, x + 1, end)) {
            const uint32_t pixel = source[x];
            const uint32_t alpha = pixel >> 24;
            if (alpha == 255 && !style.rim_light) {
                row[left + x] = dimmed(pixel, whole_light);
                continue;
            }
            if (alpha == 0) continue;
            const float factor = light / static_cast<float>(alpha);
            Rgb colour = scaled({static_cast<float>((pixel >> 16) & 255u), static_cast<float>((pixel >> 8) & 255u),
                                 static_cast<float>(pixel & 255u)},
                                factor);
            if (style.rim_light) colour = with_rim_light(sprite, x, sprite_y, colour, highlight);
            blend(row[left + x], colour, static_cast<float>(alpha) / 255.0f);
        }
    }
}
