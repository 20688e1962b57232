/*
 * Draws smoke at half the target's width and height, then enlarges it smoothly over the target.
 * draw_half_res_layer paints the puffs into a layer kept per thread, whose tiles record what was
 * touched, so that enlarging and wiping can pass over the rest. The wipe returns the layer to
 * zeros, which the next call relies on.
 */
#include "draw/half_res_layer.h"

#include "base/num.h"
#include "draw/glow.h"
#include "draw/rows.h"
#include "draw/smoke.h"
#include "draw/wide_pixel.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace {

struct HalfResLayer {
    std::vector<uint32_t> pixels;  // empty between two frames
    DirtyTiles tiles{0, 0};
};

thread_local HalfResLayer layer;

// Each pixel becomes two, mixed with its neighbours beside it and in the farther row. The row in the middle counts
// three times.
void enlarge_row(const uint32_t* middle, const uint32_t* farther, int width, const PixelBox& part,
                 std::vector<uint32_t>& out) {
    // Adds 8 to each channel to round the division by 16. The weights are 9, 3, 3 and 1, so a lone
    // 160 gives 90 in its own four pixels and 30 right beside them.
    constexpr uint64_t half = 0x0008000800080008;
    const auto column = [=](int x) {
        const int place = std::clamp(x, 0, width - 1);
        return 3 * spread(middle[place]) + spread(farther[place]);
    };
    out.clear();
    uint64_t left = column(part.x0 - 1);
    uint64_t here = column(part.x0);
    for (int x = part.x0; x < part.x1; ++x) {
        const uint64_t right = column(x + 1);
        out.push_back(packed((3 * here + left + half) >> 4 & wide_channels));
        out.push_back(packed((3 * here + right + half) >> 4 & wide_channels));
        left = here;
        here = right;
    }
}

void enlarge_over(const PixelBuffer& target, const PixelBuffer& half, const PixelBox& part) {
    static thread_local std::vector<uint32_t> line;
    // The doubled layer can be a pixel larger than an odd target: 101 px give 51 and then 102, cut
    // back to 101.
    const PixelBox box{2 * part.x0, 2 * part.y0, std::min(2 * part.x1, target.width),
                       std::min(2 * part.y1, target.height)};
    mark_dirty_rect(target, box);
    for (int y = box.y0; y < box.y1; ++y) {
        // Even rows lean on the row above, odd ones on the row below: 6 mixes 3 with 2, and 7
        // mixes 3 with 4.
        const int farther = std::clamp(y % 2 == 0 ? y / 2 - 1 : y / 2 + 1, 0, half.height - 1);
        enlarge_row(half.row(y / 2), half.row(farther), half.width, part, line);
        lay_row_over(target.row(y) + box.x0, line.data(), box.x1 - box.x0);
    }
}

}  // namespace

Ink smoke_look(const SmokePuff& puff) {
    constexpr Rgb grey{0.54f, 0.58f, 0.66f};
    const float way = clamp_to(puff.age / puff.life, 0, 1);
    // The light of the burst soon leaves it.
    const float light = 0.55f * clamp_to(1 - way / 0.45f, 0, 1);
    return {mix(grey, {puff.r, puff.g, puff.b}, light),
            std::pow(1 - way, 1.15f) * std::min(5 * way, 1.0f) * puff.alpha};
}

void draw_smoke_puff(const PixelBuffer& target, const SmokePuff& puff, float scale) {
    const Ink look = smoke_look(puff);
    if (!(look.weight > 0.004f)) return;
    draw_glow(target, Vec2{puff.x, puff.y} * scale, puff.radius * scale, look.colour, look.weight, 0.14f);
}

void draw_half_res_layer(const PixelBuffer& target, std::span<const SmokePuff> puffs, float scale) {
    if (!target.drawable()) return;
    const int width = (target.width + 1) / 2;
    const int height = (target.height + 1) / 2;
    const size_t size = static_cast<size_t>(width) * static_cast<size_t>(height);
    // The same number of pixels in another shape can be reused, since all are zero.
    if (layer.pixels.size() != size) layer.pixels = std::vector<uint32_t>(size);
    layer.tiles.resize(width, height);
    // A new size makes everything dirty, so clear has to follow resize.
    layer.tiles.clear();
    const PixelBuffer half{layer.pixels, width, height};
    {
        // Ends before the enlarging, so that marks on the target count for the outer frame again.
        const FrameTarget marking(half, layer.tiles);
        for (const SmokePuff& puff : puffs) draw_smoke_puff(half, puff, 0.5f * scale);
    }
    const PixelBox all{0, 0, width, height};
    layer.tiles.for_each_run(all, [&](const PixelBox& part) { enlarge_over(target, half, part); });
    // A second pass, because enlarging also reads pixels of neighbouring runs, which must not be
    // wiped yet.
    layer.tiles.for_each_run(all, [&](const PixelBox& part) {
        for (int y = part.y0; y < part.y1; ++y) std::fill(half.row(y) + part.x0, half.row(y) + part.x1, 0u);
    });
}

void release_half_res_layer() {
    // Frees the calling thread's layer alone; its next draw allocates a new one.
    layer = HalfResLayer{};
}
