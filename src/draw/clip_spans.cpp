/*
 * Keeps drawing out from under windows in different ways. A whole particle is drawn freely and the
 * covered pixels are then copied back; a row is cut beforehand into the pieces that stay open. A
 * rainbow row is painted only between two given columns, while its RainbowRow gathers the columns
 * painted over several calls.
 */
#include "draw/clip_spans.h"

#include "base/num.h"
#include "draw/blend.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace {

constexpr size_t most_covers = 16;

// Pixels put aside; the storage is kept for the next particle.
thread_local std::vector<uint32_t> spare_pixels;

// Rounded outwards, so a pixel that a window covers only in part counts as covered: 1 to 2.5 at
// scale 1 takes pixels 1 and 2.
PixelBox pixels_under(const Rect& window, float scale) {
    return {to_whole<int>(std::floor(window.x0 * scale)), to_whole<int>(std::floor(window.y0 * scale)),
            to_whole<int>(std::ceil(window.x1 * scale)), to_whole<int>(std::ceil(window.y1 * scale))};
}

Rgb rainbow_colour(float across) {
    constexpr std::array<Rgb, 7> bands{{{1.0f, 0.56f, 0.58f},
                                        {1.0f, 0.75f, 0.52f},
                                        {1.0f, 0.94f, 0.58f},
                                        {0.62f, 0.94f, 0.68f},
                                        {0.58f, 0.88f, 0.98f},
                                        {0.66f, 0.72f, 0.98f},
                                        {0.84f, 0.66f, 0.98f}}};
    // 0.09 gives 0 and 0.91 gives 6, so the outermost colours hold a little at both edges.
    const float place = clamp_to((across - 0.09f) * (6.0f / 0.82f), 0.0f, 6.0f);
    // At place 6 this stays at 5, so bands[band + 1] exists and the fraction of 1 gives the last
    // colour.
    const auto band = std::min(static_cast<size_t>(place), bands.size() - 2);
    return mix(bands[band], bands[band + 1], place - static_cast<float>(band));
}

}  // namespace

void draw_particle_clipped(const PixelBuffer& target, const PixelBox& box, std::span<const Rect> windows,
                           const Rect* active, float scale, const std::function<void()>& draw) {
    if (!target.drawable()) return;
    const PixelBox touched = intersection(box, {0, 0, target.width, target.height});
    std::array<PixelBox, most_covers> covers;
    size_t count = 0;
    const auto cover = [&](const Rect& window) {
        const PixelBox part = intersection(touched, pixels_under(window, scale));
        if (!part.empty() && count < covers.size()) covers[count++] = part;
    };
    for (const Rect& window : windows) cover(window);
    if (active != nullptr) cover(*active);

    // Taken out for the time of the call: a nested call inside draw finds an empty vector and
    // can't overwrite these pixels.
    std::vector<uint32_t> saved = std::move(spare_pixels);
    saved.clear();
    for (size_t i = 0; i < count; ++i) {
        for (int y = covers[i].y0; y < covers[i].y1; ++y) {
            saved.insert(saved.end(), target.row(y) + covers[i].x0, target.row(y) + covers[i].x1);
        }
    }
    draw();
    const uint32_t* next = saved.data();
    // Same order as saving, since the copy holds no positions. Where covers overlap, both hold the
    // pixel from before draw.
    for (size_t i = 0; i < count; ++i) {
        const int width = covers[i].x1 - covers[i].x0;
        for (int y = covers[i].y0; y < covers[i].y1; ++y, next += width) {
            std::copy_n(next, width, target.row(y) + covers[i].x0);
        }
    }
    spare_pixels = std::move(saved);
}

void collect_open_spans(std::span<const Rect> windows, float y, float x0, float x1, std::vector<RowSpan>& covered,
                        std::vector<RowSpan>& open) {
    covered.clear();
    open.clear();
    for (const Rect& window : windows) {
        // The lower edge is outside, so a window from 0 to 50 doesn't cover y = 50.
        if (!(window.y0 <= y && y < window.y1 && window.x0 < x1 && window.x1 > x0)) continue;
        const RowSpan span{std::max(window.x0, x0), std::min(window.x1, x1)};
        const auto starts_earlier = [](const RowSpan& a, const RowSpan& b) { return a.start < b.start; };
        covered.insert(std::upper_bound(covered.begin(), covered.end(), span, starts_earlier), span);
    }
    float free_from = x0;
    for (const RowSpan& span : covered) {
        if (free_from < span.start) open.push_back({free_from, span.start});
        // A window inside a wider one must not pull the free start back.
        free_from = std::max(free_from, span.end);
    }
    if (x1 > free_from) open.push_back({free_from, x1});
}

std::pair<int, int> span_rainbow_row(RainbowRow& row, float x0, float x1) {
    constexpr float edge = 0.11f;
    const auto limit = static_cast<float>(row.width);
    const int from = to_whole<int>(clamp_to(std::floor(x0), 0.0f, limit));
    const int to = to_whole<int>(clamp_to(std::ceil(x1), 0.0f, limit));
    int first = 0;
    int end = 0;
    for (int x = from; x < to; ++x) {
        const float dx = static_cast<float>(x) + 0.5f - row.centre_x;
        // 0 at the outer edge, 1 at the inner one.
        const float across = (row.outer_radius - std::sqrt(dx * dx + row.dy2)) / row.band;
        // Negated, so a NaN from a zero band is skipped as well.
        if (!(across > 0.0f && across < 1.0f)) continue;
        const float weight = smoothstep(std::min(across, 1.0f - across) / edge) * row.opacity;
        if (!(weight > 0.004f)) continue;
        blend(row.pixels[x], rainbow_colour(across), weight);
        if (end == 0) first = x;
        end = x + 1;
    }
    if (end == 0) return {0, 0};
    // An end of 0 marks a row with nothing painted yet; its first isn't a column and must not
    // enter the min.
    row.first = row.end == 0 ? first : std::min(row.first, first);
    row.end = std::max(row.end, end);
    return {first, end};
}
