/*
 * Draws the snow that leaves a shaking body, mirrored on both sides. Two short streaks per side
 * are always drawn, and three looping drops join them when asked for. Nothing is stored between
 * frames: each place follows from `time` alone.
 */
#include "base/num.h"
#include "draw/discs.h"
#include "draw/lines.h"
#include "renderer/companions/painters.h"

#include <algorithm>
#include <cmath>

namespace {

// Drops that fly out in arcs on one side, each again and again.
void draw_flung_drops(const PixelBuffer& target, Vec2 centre, float half_width, float ground_y, float time,
                      float amount, float side, float scale) {
    for (int i = 0; i < 3; ++i) {
        const auto n = static_cast<float>(i);
        // The fraction of `turns` is the drop's progress from 0 to 1, spaced by a third between
        // drops and shifted on the right so the sides differ. At time 10 the right side's second
        // drop has 1.4 + 0.33 + 0.15 = 1.88, so it is 0.88 through its arc.
        const float turns = 0.14f * time + 0.33f * n + (side > 0 ? 0.15f : 0.0f);
        const float way = turns - std::floor(turns);
        const float up = 6.0f + 4.2f * n;
        const Vec2 place{centre.x + side * ((12.5f * way + 3.5f + 1.8f * n) * scale + 0.82f * half_width),
                         std::min(centre.y + (11.5f * way * way - 4.0f * way - up) * scale, ground_y - scale)};
        const float radius = std::max(1.15f - 0.35f * way - 0.12f * n, 0.6f) * scale;
        // Opacity falls to 0 toward the end, which hides the jump back to the start.
        const float alpha = 0.88f * std::pow(1.0f - way, 0.55f) * amount;
        fill_soft_disc(target, place, radius, {0.94f, 0.98f, 1.0f}, alpha);
        fill_soft_disc(target, place - Vec2{0.18f * scale, 0.18f * scale}, 0.45f * radius, {1, 1, 1}, 0.9f * alpha);
    }
}

}  // namespace

void draw_side_spray(const PixelBuffer& target, Vec2 centre, float half_width, float ground_y, float time, float amount,
                     bool flung, float scale) {
    const float width = std::max(0.72f * scale, 0.68f);
    const float alpha = clamp_to(0.34f * amount, 0.0f, 0.42f);
    // Holds a streak's middle 2.6 above the ground, so its lower half of 1.5 ends clear of it.
    const float lowest = ground_y - 2.6f * scale;
    for (const float side : {-1.0f, 1.0f}) {
        const auto streak = [&](float reach, float lower, float lean) {
            const float y = std::min(centre.y + lower * scale, lowest);
            const float x = centre.x + side * (half_width + reach * scale);
            draw_line(target, {x, y - 1.5f * scale},
                      {x + side * lean * scale, std::min(y + 1.5f * scale, ground_y - 0.8f * scale)}, width,
                      {0.94f, 0.97f, 1.0f}, alpha);
        };
        streak(2.0f, -3.25f, 0.8f);
        streak(4.8f, 3.25f, 0.5f);
        if (flung) draw_flung_drops(target, centre, half_width, ground_y, time, amount, side, scale);
    }
}
