/*
 * Paints a string of coloured bulbs that sway and twinkle, brighter and with a wider halo as
 * `level` rises. It walks along the string once, drawing a piece of wire to each hook and then the
 * bulb below it, and closes with the wire to the far end. The number of sway values sets the
 * number of bulbs.
 */
#include "base/clock_angle.h"
#include "base/num.h"
#include "draw/discs.h"
#include "draw/lines.h"
#include "renderer/effects/weather.h"

#include <algorithm>
#include <array>
#include <cmath>

void draw_fairy_lights(const PixelBuffer& target, const FairyString& lights, const LightString& string, float level,
                       float scale) {
    constexpr std::array<Rgb, 5> colours{
        {{1, 0.82f, 0.36f}, {1, 0.38f, 0.42f}, {0.35f, 0.92f, 0.62f}, {0.45f, 0.8f, 1}, {1, 0.64f, 0.3f}}};
    constexpr Rgb wire{0.16f, 0.22f, 0.2f};
    // Written as a negation so that a scale that is not a number is turned away too.
    if (!target.drawable() || !(scale > 0)) return;

    const auto count = static_cast<float>(lights.sway.size());
    Vec2 last = string.at(0) * scale;
    for (size_t i = 0; i < lights.sway.size(); ++i) {
        const auto number = static_cast<float>(i);
        // Bulbs sit in the middle of equal shares of the string: five of them at 0.1, 0.3, 0.5,
        // 0.7 and 0.9. The sway moves the hook, so wire and bulb swing together.
        const Vec2 hook = (string.at((number + 0.5f) / count) + Vec2{lights.sway[i], 0}) * scale;
        const Vec2 bulb = hook + Vec2{0, 5.5f * scale};
        const Rgb colour = colours[i % colours.size()];
        // Neighbours are 0.9 rad apart, so they do not blink together. Without a level it runs
        // from 0.16 to 1.
        const float twinkle =
            std::min(0.58f + 0.42f * std::sin(0.9f * number + clock_angle(3.1 * lights.time)) + 0.42f * level, 1.25f);
        draw_line(target, last, hook, 1.15f * scale, wire, 0.72f);
        fill_soft_disc(target, bulb, (5 * level + 13) * scale, colour, std::min(0.24f * twinkle, 0.42f));
        fill_soft_disc(target, bulb, 3.6f * scale, colour, std::min(0.92f * twinkle, 1.0f));
        fill_soft_disc(target, bulb - Vec2{0.8f, 0.8f} * scale, 1.4f * scale, {1, 1, 1}, 0.85f);
        last = hook;
    }
    // With no bulbs the loop is skipped and this draws one straight wire from end to end.
    draw_line(target, last, string.at(1) * scale, 1.15f * scale, wire, 0.72f);
}
