/*
 * Blends thin layers of colour over the sky strips or the whole frame. The sky painters ask
 * SkyRows for the box of a strip, which also marks it dirty, and then for the runs of each row
 * that windows leave open. Haze and film are costly to work out, so they are sampled every few px,
 * and spread fills in the weights that blend_row takes. Each painter first returns if its strength
 * is too low to show. The helper objects live for one call and hold references to its arguments.
 */
#include "base/clock_angle.h"
#include "base/num.h"
#include "draw/clip_spans.h"
#include "draw/discs.h"
#include "draw/lines.h"
#include "draw/rows.h"
#include "draw/shapes.h"
#include "draw/tables.h"
#include "renderer/effects/weather.h"

#include <algorithm>
#include <cmath>

// What lies over a whole sky or the whole screen: the tint of the night, the haze of a blizzard, lightning and the film
// on the glass. All are one colour with a weight that changes slowly.

namespace {

// The part of the sky that no window covers.
class SkyRows {
public:
    // Windows are copied as world px, the unit in which each_run compares them. The buffer is only
    // referred to and has to outlive this object.
    SkyRows(const PixelBuffer& buffer, const World& world, float display_scale) : target(buffer), scale(display_scale) {
        for (const WindowRect& window : world.windows) {
            windows.push_back({window.left, window.top, window.right, window.bottom});
        }
    }

    // The pixels of an area, marked.
    PixelBox open(const Rect& area) const {
        const auto within = [](float place, int size) { return std::clamp(to_whole<int>(place), 0, size); };
        // From world px to device px, cut to the frame. The far edges are rounded up so that a
        // partly covered pixel still belongs to the box: 100.2 at scale 1.5 is 150.3 and ends at
        // 151. An area beside the frame collapses to an empty box and marks nothing.
        const PixelBox box{within(area.x0 * scale, target.width), within(area.y0 * scale, target.height),
                           within(std::ceil(area.x1 * scale), target.width),
                           within(std::ceil(area.y1 * scale), target.height)};
        if (!box.empty()) mark_dirty_rect(target, box);
        return box;
    }

    // Calls `use` with the first and the end column of each open part of a row.
    template <typename Use>
    void each_run(const PixelBox& box, int y, Use use) {
        // Back to world px, because the windows are stored in them.
        const auto left = static_cast<float>(box.x0) / scale;
        const auto right = static_cast<float>(box.x1) / scale;
        collect_open_spans(windows, static_cast<float>(y) / scale, left, right, covered, free);
        for (const RowSpan& span : free) {
            // Rounding may push a span past the box, so both ends are clamped to it, and the end
            // also to `first`. A run can be empty but never reversed.
            const int first = std::clamp(to_whole<int>(span.start * scale), box.x0, box.x1);
            use(first, std::clamp(to_whole<int>(std::ceil(span.end * scale)), first, box.x1));
        }
    }

private:
    const PixelBuffer& target;
    float scale;
    std::vector<Rect> windows;
    // Scratch space for one row, kept as members so that the rows of a frame share the memory.
    std::vector<RowSpan> covered;
    std::vector<RowSpan> free;
};

// Even slopes between samples that lie `step` px apart.
template <int step>
void spread(std::span<const float> samples, std::vector<float>& weights) {
    // N samples make (N - 1) * step weights; the last sample is only the far end of the last
    // slope. With step 8, the samples 0 and 0.4 give 0, 0.05 and so on up to 0.35. There must be
    // at least one sample, as the size is unsigned.
    weights.resize((samples.size() - 1) * step);
    for (size_t i = 0; i + 1 < samples.size(); ++i) {
        const float start = samples[i];
        const float slope = (samples[i + 1] - start) / step;
        float* weight = &weights[i * step];
        for (int j = 0; j < step; ++j) weight[j] = start + slope * static_cast<float>(j);
    }
}

// A blizzard's wind as the haze shows it.
struct Gale {
    double time = 0;  // s
    float speed = 0;  // px/s, unsigned
    float direction = 1;
    float pace = 1;  // half as fast with reduced motion
};

// Clouds of fine snow: long waves that bend and drift.
class HazeNoise {
public:
    explicit HazeNoise(const Gale& gale) {
        // Reduced motion slows this clock, and with it drift and bending alike.
        const double air = gale.time * static_cast<double>(gale.pace);
        // Distance in px that the clouds have moved. The clamp keeps them drifting in a calm: at
        // wind 0 it is still 0.35 * 60 = 21 px/s at full pace.
        const double way = 0.35 * static_cast<double>(clamp_to(gale.speed, 60, 240) * gale.direction) * air;
        // The factors equal the wave numbers in `along`, so both waves travel by exactly `way` px.
        // Change one and the other has to follow. The products are formed in double, since a float
        // loses fine steps as the time grows.
        drift = clock_angle(0.0061 * way);
        slow_drift = clock_angle(0.0023 * way);
        bend = clock_angle(0.21 * air);
        slow_bend = clock_angle(0.37 * air);
    }

    // About 0.45 to 1.2, for places that lie `step` apart in one row.
    void along(float x, float step, float y, std::vector<float>& values) const {
        // What depends on y alone is worked out once per row. The inner sine shifts the long wave
        // by up to 0.9 rad from row to row, which bends the clouds.
        const float row = 0.9f * table_sin(0.013f * y + bend) - drift;
        const float slow_row = slow_bend - slow_drift - 0.017f * y;
        for (float& value : values) {
            // One wave is about 1030 px long and the other about 2730, so samples a few px apart
            // are enough to follow them.
            const float wave = table_sin(0.0061f * x + row);
            const float slow_wave = table_sin(0.0023f * x + slow_row);
            // 0.28 and 0.22 add up to 0.5, which keeps the bracket within 0 to 1 and the value
            // within 0.45 to 1.2.
            value = 0.75f * (0.5f + 0.28f * wave + 0.22f * slow_wave) + 0.45f;
            x += step;
        }
    }

private:
    float drift;
    float slow_drift;
    float bend;
    float slow_bend;
};

// Long thin gusts of snow.
void draw_gusts(const PixelBuffer& target, const World& world, const Rect& area, const Gale& gale, float scale) {
    const int count = gale.pace < 1 ? 5 : 9;
    const float height = std::max(area.y1 - area.y0, 1.0f);
    for (int i = 0; i < count; ++i) {
        // The hash depends on the index alone, so a gust keeps its place, depth, length and
        // opacity from frame to frame without being stored.
        const uint32_t hash = (static_cast<uint32_t>(i) * 0x9E3779B1u) ^ 0x51ED270Bu;
        const float place = static_cast<float>(hash & 255) / 255;
        const float depth = static_cast<float>(hash >> 8 & 255) / 255;
        // 120 to about 298 px long; the next line gives an opacity of 0.1 to 0.16.
        const float length = static_cast<float>(hash >> 16 & 127) * 1.4f + 120;
        const float opacity = static_cast<float>(hash >> 24 & 15) / 15 * 0.06f + 0.1f;
        // Depth makes a gust faster as well as lower: 1.6 to 2.6 times the wind, which counts as
        // at least 80 px/s.
        const float speed = (depth + 1.6f) * clamp_to(gale.speed, 80, 260) * gale.pace;
        // The lap is the strip and two lengths, so that a gust wraps round while out of sight. For
        // a strip from 0 to 1000 and length 200 it is 1400: the head goes from -200 to 1200 and
        // the tail from -400 to 1000.
        const float way = 2 * length + area.x1 - area.x0;
        const auto travelled = static_cast<float>(std::fmod(
            static_cast<double>(speed) * gale.time + static_cast<double>(place * way), static_cast<double>(way)));
        const float head = gale.direction > 0 ? area.x0 + travelled - length : area.x1 - travelled + length;
        const float tail = head - length * gale.direction;
        const float y = area.y0 + (0.22f + 0.7f * depth) * height + 6 * std::sin(clock_angle(i + 0.9 * gale.time));
        // The middle of the gust decides for all of it: it is drawn whole or left out, not cut at
        // the window's edge.
        const bool hidden = std::any_of(world.windows.begin(), world.windows.end(), [&](const WindowRect& window) {
            const float middle = (head + tail) / 2;
            return middle >= window.left && middle < window.right && y >= window.top && y < window.bottom;
        });
        if (hidden) continue;
        for (int j = 0; j < 6; ++j) {
            const float from = static_cast<float>(j) / 6;
            const float to = static_cast<float>(j + 1) / 6;
            const auto at = [&](float part) {
                return Vec2{tail + (head - tail) * part, y - 2.5f * std::sin(part * pi)} * scale;
            };
            // Each piece takes the stronger of its two ends, which gives 0.5, 0.87, 1, 1, 0.87 and
            // 0.5. With the start alone the first piece would have no opacity.
            const float swell = std::max(std::sin(from * pi), std::sin(to * pi));
            draw_line(target, at(from), at(to), (1.5f * swell + 0.8f) * scale, {0.94f, 0.96f, 1}, swell * opacity);
        }
    }
}

// The film between the middles of its cells, at places in a row that lie `step` apart.
class FilmRows {
public:
    // `count` has to be the size of the vector later passed to `at`, which indexes both buffers by
    // it.
    FilmRows(const FoggyGlass& film, size_t count, float row_step)
        : glass(film), step(row_step), upper(count), lower(count) {}

    void at(float y, std::vector<float>& values) {
        // A cell's value belongs to its middle, hence the half: y = 15 is exactly row 1, and the
        // clamp holds the first row's value above y = 5.
        const float place = clamp_to(y / cell - 0.5f, 0, static_cast<float>(glass.rows - 1));
        const int row = static_cast<int>(place);
        // A row of cells serves about 10 world px, so the sideways blending is repeated only when
        // the row changes. For the last row both buffers hold the same cells.
        if (row != looked_at) {
            look(row, upper);
            look(std::min(row + 1, glass.rows - 1), lower);
            looked_at = row;
        }
        const float down = place - static_cast<float>(row);
        for (size_t i = 0; i < values.size(); ++i) values[i] = upper[i] + (lower[i] - upper[i]) * down;
    }

private:
    static constexpr float cell = 10;

    void look(int row, std::vector<float>& values) const {
        // Cells lie row after row, `cols` to a row.
        const float* cells = &glass.cells[static_cast<size_t>(row * glass.cols)];
        for (size_t i = 0; i < values.size(); ++i) {
            // The same half cell and clamp as in `at`, now sideways; past the last middle the edge
            // cell goes on.
            const float place =
                clamp_to(static_cast<float>(i) * step / cell - 0.5f, 0, static_cast<float>(glass.cols - 1));
            const int column = static_cast<int>(place);
            const float next = cells[std::min(column + 1, glass.cols - 1)];
            values[i] = cells[column] + (next - cells[column]) * (place - static_cast<float>(column));
        }
    }

    const FoggyGlass& glass;
    float step;
    std::vector<float> upper;
    std::vector<float> lower;
    int looked_at = -1;
};

}  // namespace

void draw_sky_tint(const PixelBuffer& target, const World& world, float scale, float band, float strength) {
    // The tests are written as !(a > b) so that a NaN is turned away too.
    if (!target.drawable() || !(strength > 0.004f) || !(scale > 0) || !std::isfinite(scale)) return;
    SkyRows rows(target, world, scale);
    for (const Rect& area : skies_with_effects(world.strips)) {
        const float height = std::max(area.y1 - area.y0, 1.0f) * band;
        const PixelBox box = rows.open({area.x0, area.y0, area.x1, area.y0 + height});
        for (int y = box.y0; y < box.y1; ++y) {
            const float down = clamp_to((static_cast<float>(y) / scale - area.y0) / height, 0, 1);
            // Full strength at the top, 0.325 of it halfway down the band and 0 at its end.
            const float weight = clamp_to((0.6f * down + 1) * (1 - down) * (1 - down) * strength, 0, 0.85f);
            // The weight falls all the way down, so once a row is too faint the rest are as well.
            if (!(weight > 1.0f / 256)) break;
            const Rgb colour{0.02f + 0.04f * down, 0.035f + 0.035f * down, 0.12f + 0.08f * down};
            rows.each_run(box, y, [&](int first, int end) {
                blend_row({target.row(y) + first, target.row(y) + end}, weight, colour);
            });
        }
    }
}

void draw_blizzard_haze(const PixelBuffer& target, const World& world, float scale, float strength, float wind_px,
                        bool reduced_motion) {
    if (!target.drawable() || !(strength > 0.004f) || !(scale > 0) || !std::isfinite(scale)) return;
    // A wind between -1 and 0 still counts as blowing to the right.
    const Gale gale{world.world_time, std::fabs(wind_px), wind_px < -1 ? -1.0f : 1.0f, reduced_motion ? 0.5f : 1.0f};
    const float breath = std::sin(clock_angle(0.31 * gale.time * static_cast<double>(gale.pace)));
    const HazeNoise noise(gale);
    constexpr int step = 16;       // px between two looks at the noise
    constexpr int rows_alike = 4;  // they differ by less than one shade

    SkyRows rows(target, world, scale);
    std::vector<float> samples;
    std::vector<float> weights;
    for (const Rect& area : skies_with_effects(world.strips)) {
        // The haze fills the lower 58 % of the strip.
        const float height = 0.58f * std::max(area.y1 - area.y0, 1.0f);
        const PixelBox box = rows.open({area.x0, area.y1 - height, area.x1, area.y1});
        if (box.empty()) continue;
        // One slope more than the whole steps covers the remainder: 100 px give 8 samples and 112
        // weights.
        samples.resize(static_cast<size_t>(box.x1 - box.x0) / step + 2);
        float weight = 0;
        for (int y = box.y0; y < box.y1; ++y) {
            // The first row of the box always passes, so weights are ready before they are used.
            // The three rows after it reuse them along with `weight`.
            if ((y - box.y0) % rows_alike == 0) {
                const float world_y = static_cast<float>(y) / scale;
                const float down = clamp_to((world_y - area.y1 + height) / height, 0, 1);
                // From 0 at the upper edge of the haze to full at the floor, while the breath
                // moves it between 0.72 and 1.
                weight = (0.75f + 0.25f * down) * std::pow(down, 1.4f) * strength * (0.86f + 0.14f * breath);
                noise.along(static_cast<float>(box.x0) / scale, step / scale, world_y, samples);
                for (float& sample : samples) sample = clamp_to(weight * sample, 0, 0.5f);
                spread<step>(samples, weights);
            }
            // Skipped, not ended as in the sky tint, because the haze grows stronger downwards.
            if (weight < 0.004f) continue;
            rows.each_run(box, y, [&](int first, int end) {
                // weights[0] belongs to column box.x0, not to column 0 of the frame.
                const auto run = std::span(weights).subspan(static_cast<size_t>(first - box.x0));
                blend_row(target.row(y) + first, run.first(static_cast<size_t>(end - first)), {0.9f, 0.93f, 0.97f});
            });
        }
        draw_gusts(target, world, area, gale, scale);
    }
}

void draw_lightning(const PixelBuffer& target, float flash, const std::vector<Vec2>& bolt, float scale) {
    if (!target.drawable() || !(flash > 0.01f)) return;
    // The sky lights up in the top 40 % of the frame, fading evenly towards the lower edge.
    const int rows = static_cast<int>(0.4f * static_cast<float>(target.height));
    mark_dirty_rect(target, {0, 0, target.width, rows});
    for (int y = 0; y < rows; ++y) {
        const float weight = 0.11f * flash * (1 - static_cast<float>(y) / static_cast<float>(rows));
        if (!(weight > 0.003f)) break;
        blend_row({target.row(y), target.row(y) + target.width}, weight, {0.78f, 0.85f, 1});
    }

    std::vector<GlowLine> lines;
    // Each pair of neighbouring points makes a line. A bolt of no points or one leaves just the
    // lit sky.
    for (size_t i = 1; i < bolt.size(); ++i) lines.push_back({bolt[i - 1] * scale, bolt[i] * scale});
    if (lines.empty()) return;
    fill_shape(target, GlowLines{lines, scale, 7 * scale, std::min(flash, 1.0f)}, {{1, 1, 1}, {0.65f, 0.78f, 1}});
}

void draw_foggy_glass(const PixelBuffer& target, const FoggyGlass& glass, float scale) {
    if (!target.drawable() || !(glass.fade > 0.015f) || !(scale > 0) || glass.cells.empty()) return;
    constexpr int step = 8;  // px between two looks at the film
    // Again one slope beyond the width: 1920 px take 242 samples and 1928 weights, and the surplus
    // is cut off when blending.
    std::vector<float> samples(static_cast<size_t>(target.width) / step + 2);
    std::vector<float> weights;
    // 0 in the middle and 0.55 at the edges, growing with the square. Across and down are added,
    // so a corner reaches the cap of 1.
    const auto from_middle = [](int place, int size) {
        const float away = 2 * static_cast<float>(place) / static_cast<float>(size) - 1;
        return 0.55f * away * away;
    };
    std::vector<float> across(samples.size());
    // The sideways part is the same for all rows, so it is worked out once.
    for (size_t i = 0; i < across.size(); ++i) across[i] = from_middle(static_cast<int>(i) * step, target.width);
    FilmRows film(glass, samples.size(), step / scale);
    for (int y = 0; y < target.height; ++y) {
        const float down = from_middle(y, target.height);
        film.at(static_cast<float>(y) / scale, samples);
        for (size_t i = 0; i < samples.size(); ++i) {
            // Thin in the middle of the screen.
            const float edge = clamp_to(across[i] + down, 0.18f, 1);
            // With a full cell and full fade the film weighs 0.34 in a corner and 0.06 in the
            // middle.
            samples[i] = clamp_to(samples[i] * glass.fade * edge * 0.34f, 0, 0.38f);
        }
        spread<step>(samples, weights);
        blend_row(target.row(y), std::span(weights).first(static_cast<size_t>(target.width)), {0.84f, 0.9f, 0.96f});
    }
    // Drops come after the film to lie on it. Each fades evenly over its life, and the small white
    // disc up and to the left is its highlight.
    for (const FogDrop& drop : glass.drops) {
        const float alpha = clamp_to(1 - drop.age / drop.life, 0, 1) * glass.fade;
        fill_disc(target, Vec2{drop.x, drop.y} * scale, drop.size * scale, {0.72f, 0.86f, 0.98f}, 0.65f * alpha);
        fill_disc(target, Vec2{drop.x - 0.7f, drop.y - 0.7f} * scale, 0.45f * drop.size * scale, {1, 1, 1},
                  0.9f * alpha);
    }
}
