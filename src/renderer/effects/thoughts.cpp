/*
 * Paints small paper bubbles with a picture in them. For each bubble draw_bubbles works out the
 * opacity, fits the place to the bubble's monitor and asks the labels shared by the frame for that
 * place; the thought is painted if it is granted. Bubbles are handled in the order of the span, so
 * a later one gives way to an earlier one.
 */
#include "base/num.h"
#include "draw/item_icon.h"
#include "renderer/effects/things.h"
#include "renderer/fox_and_visitors/part_frame.h"
#include "renderer/toys/boards.h"
#include "world/companions/pet.h"
#include "world/queries.h"

#include <algorithm>
#include <limits>

namespace {

// It pops up and vanishes instead of fading all the way.
float opacity_of(const Bubble& bubble) {
    // With a life of 2 it appears at age 0.11, where `shown` reaches 0.55, straight away at 0.74,
    // and it is gone again after 1.835.
    const float t = clamp_to(bubble.age / bubble.life, 0, 1);
    float shown = 1;
    if (t < 0.1f) shown = t / 0.1f;
    if (t > 0.85f) shown = (1 - t) / 0.15f;
    return shown < 0.55f ? 0.0f : 0.74f + 0.26f * clamp_to((shown - 0.55f) / 0.45f, 0, 1);
}

// The monitor under it, or the nearest one, in px.
Span monitor_around(std::span<const MonitorStrip> strips, float x, float scale, float frame_width) {
    Span monitor{0, frame_width};
    float nearest = std::numeric_limits<float>::infinity();
    for (const MonitorStrip& strip : strips) {
        const float distance = std::max({strip.x0 - x, x - strip.x1, 0.0f});
        // Inside a strip the distance is 0. On a tie the first strip wins, which settles the edge
        // that two monitors share. Without strips the whole frame remains.
        if (!(distance < nearest)) continue;
        nearest = distance;
        monitor = {std::max(strip.x0 * scale, 0.0f), std::min(strip.x1 * scale, frame_width)};
    }
    return monitor;
}

void draw_mug_icon(const PartFrame& place, float alpha) {
    constexpr Rgb red{0.85f, 0.26f, 0.28f};
    place.box({0, 1}, 4.5f, 4, 1.5f, {red, red}, alpha);
    place.soft_disc({0, -3.5f}, 2.2f, {0.75f, 0.82f, 0.92f}, 0.7f * alpha);
}

void draw_thought(const PartFrame& place, BubbleIcon icon, float alpha) {
    constexpr Rgb paper{0.96f, 0.98f, 1};
    place.disc({-4, 14}, 2.2f, {0.95f, 0.97f, 1}, 0.85f * alpha);
    place.box({}, 13, 10, 7.5f, {paper, paper}, 0.96f * alpha);
    switch (icon) {
        case BubbleIcon::Heart:
            return draw_heart(place.target, place.origin, 5.8f * place.scale, std::min(1.05f * alpha, 1.0f));
        case BubbleIcon::Mug:
            return draw_mug_icon(place, alpha);
        case BubbleIcon::Note:
            return draw_item_icon(place.target, place.origin, static_cast<uint8_t>(EmoteKind::Note), 0, alpha,
                                  place.scale);
        case BubbleIcon::Hourglass:
            return draw_hourglass(place, {0.92f, 0.62f, 0.16f}, alpha);
    }
}

}  // namespace

void draw_bubbles(const PixelBuffer& target, std::span<const Bubble> bubbles, float scale, float figure_scale,
                  std::span<const MonitorStrip> strips, FrameLabels& labels) {
    const auto width = static_cast<float>(target.width);
    const auto height = static_cast<float>(target.height);
    for (const Bubble& bubble : bubbles) {
        const float alpha = opacity_of(bubble);
        // This has to come before take, or a bubble that can't be seen would hold a place.
        if (!(alpha > 0)) continue;
        const Vec2 wanted = Vec2{bubble.x, bubble.y} * scale;
        const Span monitor = monitor_around(strips, bubble.x, scale, width);
        // draw_thought reaches 13 to each side, 10 up and 14 + 2.2 = 16.2 down from the place, so
        // the sizes given here leave some room around it.
        const Vec2 place = fit_bubble(wanted.x, wanted.y, wanted.x, monitor.x0, monitor.x1, 0, height,
                                      16 * figure_scale, 14 * figure_scale, 18 * figure_scale);
        if (!labels.take(place)) continue;
        if (bubble.kind == BubbleIcon::Heart) labels.heart_drawn = true;
        draw_thought({target, place, figure_scale, 1}, bubble.kind, alpha);
    }
}
