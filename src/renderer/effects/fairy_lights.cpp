#include "base/clock_angle.h"
#include "base/num.h"
#include "draw/discs.h"
#include "draw/lines.h"
#include "renderer/effects/weather.h"

#include <algorithm>
#include <array>
#include <cmath>

void draw_fairy_lights(const PixelBuffer& target, const FairyString& lights, const std::vector<SurfaceSpan>& anchors,
                       float level, float scale) {
    constexpr std::array<Rgb, 5> colours{
        {{1, 0.82f, 0.36f}, {1, 0.38f, 0.42f}, {0.35f, 0.92f, 0.62f}, {0.45f, 0.8f, 1}, {1, 0.64f, 0.3f}}};
    constexpr Rgb wire{0.16f, 0.22f, 0.2f};
    if (!target.drawable() || !(scale > 0)) return;

    // Over the highest window, else along the top of the screen.
    float start = 28;
    float end = std::max(static_cast<float>(target.width) / scale - 28, 120.0f);
    float top = 10;
    if (!anchors.empty()) {
        start = anchors[0].left + 18;
        end = anchors[0].right - 18;
        top = std::max(anchors[0].top + 4, 10.0f);
    }
    const float span = std::max(end - start, 60.0f);
    const auto count = static_cast<float>(lights.sway.size());
    Vec2 last = Vec2{start, top} * scale;
    for (size_t i = 0; i < lights.sway.size(); ++i) {
        const auto number = static_cast<float>(i);
        const float along = (number + 0.5f) / count;
        const Vec2 hook = Vec2{start + span * along + lights.sway[i], top + 11 * std::sin(pi * along)} * scale;
        const Vec2 bulb = hook + Vec2{0, 5.5f * scale};
        const Rgb colour = colours[i % colours.size()];
        const float twinkle =
            std::min(0.58f + 0.42f * std::sin(0.9f * number + clock_angle(3.1 * lights.time)) + 0.42f * level, 1.25f);
        draw_line(target, last, hook, 1.15f * scale, wire, 0.72f);
        fill_soft_disc(target, bulb, (5 * level + 13) * scale, colour, std::min(0.24f * twinkle, 0.42f));
        fill_soft_disc(target, bulb, 3.6f * scale, colour, std::min(0.92f * twinkle, 1.0f));
        fill_soft_disc(target, bulb - Vec2{0.8f, 0.8f} * scale, 1.4f * scale, {1, 1, 1}, 0.85f);
        last = hook;
    }
    draw_line(target, last, Vec2{end, top} * scale, 1.15f * scale, wire, 0.72f);
}
