/*
 * Paints a rainbow row by row as two runs of pixels, one for each side of the arc, which meet in
 * the middle above the inner circle. Arc derives all measures from the size of the world, and
 * rainbow_rows and draw_rainbow both build it from the same values, so they agree on the rows. The
 * target may be a strip of the frame that begins at `first_row`.
 */
#include "base/num.h"
#include "draw/clip_spans.h"
#include "renderer/effects/weather.h"

#include <algorithm>
#include <cmath>

namespace {

// An arc over the middle of the world, in px. It fades out toward its feet.
struct Arc {
    float centre_x = 0;
    float top = 0;
    float outer_radius = 0;
    float inner_radius = 0;
    float end = 0;

    // A world 1000 wide with the ground at 600 gives, at scale 1, a radius of 430, a band about 71
    // wide, a top at 51 and an end at 360, well above the ground.
    Arc(float world_width, float ground_y, float scale) {
        const float radius = std::max(std::min(0.43f * world_width, 0.88f * ground_y), 40.0f);
        outer_radius = radius * scale;
        inner_radius = std::max(outer_radius - std::max(0.165f * radius, 20.0f) * scale, 4 * scale);
        centre_x = 0.5f * world_width * scale;
        top = 0.085f * ground_y * scale;
        end = std::min(0.88f * outer_radius + top, 0.6f * ground_y * scale);
    }

    float opacity(float y) const {
        // Full strength down to here, then a smooth fade to nothing at `end`. In the example above
        // that is from about 187 to 360.
        const float fade_from = top + 0.44f * (end - top);
        return 0.28f * (1 - smoothstep((y - fade_from) / std::max(end - fade_from, 1e-5f)));
    }
};

bool is_seen(float world_width, float ground_y, float scale) {
    return scale > 0.01f && ground_y > 10 && world_width > 10 && std::isfinite(ground_y) && std::isfinite(world_width);
}

}  // namespace

std::pair<int, int> rainbow_rows(float world_width, float ground_y, float scale, int height) {
    if (!is_seen(world_width, ground_y, scale)) return {0, 0};
    const Arc arc(world_width, ground_y, scale);
    // One row to spare on either side; the clamps keep the range within the frame and its end from
    // coming before its start.
    const int first = std::clamp(to_whole<int>(std::floor(arc.top - 1)), 0, height);
    return {first, std::clamp(to_whole<int>(std::ceil(arc.end + 1)), first, height)};
}

// `first_row` must not lie below the first row that rainbow_rows gives, since rows are taken from
// the target relative to it. The box returned counts rows of the whole frame, not of the strip.
// `spans` gets an entry for each row of the rainbow's range, all zeros where nothing was painted,
// and stays empty if there is no rainbow.
PixelBox draw_rainbow(const PixelBuffer& target, int first_row, float world_width, float ground_y, float scale,
                      std::vector<std::array<uint16_t, 4>>* spans) {
    if (spans) spans->clear();
    if (!target.drawable() || !is_seen(world_width, ground_y, scale)) return {};
    const Arc arc(world_width, ground_y, scale);
    const auto [first, end] = rainbow_rows(world_width, ground_y, scale, first_row + target.height);
    RainbowRow row;
    row.width = target.width;
    row.centre_x = arc.centre_x;
    row.outer_radius = arc.outer_radius;
    row.band = std::max(arc.outer_radius - arc.inner_radius, 1.0f);

    // Starts inside out, so that the first run sets all four sides; without any run it stays
    // empty.
    PixelBox painted{target.width, end, 0, first};
    for (int y = first; y < end; ++y) {
        std::array<uint16_t, 4> runs{};
        const float middle = static_cast<float>(y) + 0.5f;
        // Distance from the centre of the circles, which lies one outer radius below the top;
        // negative above it.
        const float down = middle - arc.top - arc.outer_radius;
        row.dy2 = down * down;
        row.opacity = arc.opacity(middle);
        const float outer2 = arc.outer_radius * arc.outer_radius - row.dy2;
        if (outer2 > 0 && row.opacity > 0.0014f) {
            row.pixels = target.row(y - first_row);
            const float outer = std::sqrt(outer2);
            // Above the inner circle the root would be of a negative number; 0 makes both runs
            // reach the middle and close the arc.
            const float inner = std::sqrt(std::max(arc.inner_radius * arc.inner_radius - row.dy2, 0.0f));
            const auto left = span_rainbow_row(row, arc.centre_x - outer, arc.centre_x - inner);
            // Starts no earlier than the left run ended, so that a pixel shared in the middle
            // isn't blended twice.
            const auto right = span_rainbow_row(row, std::max(arc.centre_x + inner, static_cast<float>(left.second)),
                                                arc.centre_x + outer);
            runs = {static_cast<uint16_t>(left.first), static_cast<uint16_t>(left.second),
                    static_cast<uint16_t>(right.first), static_cast<uint16_t>(right.second)};
            for (const auto& [run, run_end] : {left, right}) {
                if (run == run_end) continue;
                painted = {std::min(painted.x0, run), std::min(painted.y0, y), std::max(painted.x1, run_end), y + 1};
            }
        }
        if (spans) spans->push_back(runs);
    }
    return painted.empty() ? PixelBox{} : painted;
}
