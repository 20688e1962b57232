/*
 * Draws a gift box through its whole life: hanging from a parachute, lying closed on the ground,
 * opening and fading away. draw_gift_box is driven by `open`: up to 0 the box is closed, then
 * light and ribbon come out while the lid flies off, and from 1.25 to 1.7 everything fades. The
 * pieces are painted back to front in frames that hang on one point at the bottom of the box, so
 * the lid comes last.
 */
#include "base/num.h"
#include "renderer/fox_and_visitors/figures.h"
#include "renderer/fox_and_visitors/part_frame.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr ShadeColors ribbon{{1, 0.9f, 0.4f}, {0.76f, 0.56f, 0.14f}};
constexpr ShadeColors silk{{0.94f, 0.22f, 0.24f}, {0.64f, 0.1f, 0.14f}};

// The light that breaks out of the open box, and the ribbon that slides apart.
void draw_inside(const PartFrame& parcel, float open, float fade) {
    // The light is full from open 0.5 on, while the ribbon halves below need until about 0.56 to
    // slide 16 px out and 14 down.
    const float light = std::min(1.0f, 2 * open) * fade;
    parcel.box({0, -19}, 11, 2.4f, 1.2f, {{0.3f, 0.04f, 0.06f}, {0.2f, 0.02f, 0.04f}}, 0.98f * fade);
    parcel.glow({0, -25.5f}, 40, {1, 0.88f, 0.4f}, 0.75f * light, 0.35f);
    for (int i = 0; i < 5; ++i) {
        // Five rays fan out from -0.64 to 0.64 rad; adding i to the sine keeps their lengths from
        // changing in step.
        const float lean = 0.32f * static_cast<float>(i - 2);
        const float length = (22 + 12 * std::fabs(std::sin(6 * open + static_cast<float>(i)))) * light;
        parcel.line({0, -20.5f}, {length * std::sin(lean), -20.5f - length * std::cos(lean)}, 2, {1, 0.92f, 0.56f},
                    0.45f * light);
    }
    const float apart = std::min(1.8f * open, 1.0f);
    for (const float side : {-1.0f, 1.0f}) {
        parcel.line({side * (6 + 16 * apart), 14 * apart - 19.5f}, {side * (12 + 16 * apart), 14 * apart - 9.5f}, 2,
                    {1, 0.86f, 0.32f}, 0.95f * fade);
    }
}

// It flies up to the right, turns and falls back.
void draw_lid(const PartFrame& parcel, float open, float tilt, float fade) {
    // The lid fades on its own between 0.9 and 1.3, on top of the fade of the whole box.
    const float alpha = fade * (open > 0.9f ? clamp_to(1 - (open - 0.9f) / 0.4f, 0, 1) : 1.0f);
    if (!(alpha > 0.01f)) return;
    const float left = 1 - clamp_to(open / 0.55f, 0, 1);
    // Quick at first, then slowing: at open 0.275 the lid has already gone 0.75 of its way, and at
    // 0.55 it is at the top, 43 px up.
    const float way = 1 - left * left;
    // From here on the fall grows with the square: 7.35 px at open 0.9, 33.75 at 1.3.
    const float late = std::max(open - 0.55f, 0.0f);
    const PartFrame lid = parcel.turned_at({15 * way, 60 * late * late - 17 - 26 * way}, 0.75f * way + tilt);
    lid.box({0, 0}, 13.2f, 3.2f, 1.4f, {{0.98f, 0.24f, 0.26f}, {0.68f, 0.1f, 0.14f}}, 0.99f * alpha);
    for (const float side : {-1.0f, 1.0f}) {
        lid.ellipse({3.4f * side, -4.6f}, 3.2f, 1.6f, {{1, 0.9f, 0.4f}, {0.78f, 0.58f, 0.16f}}, 0.99f * alpha,
                    -0.35f * side);
    }
    lid.ellipse({0, -3.1f}, 1.8f, 1.8f, {{1, 0.94f, 0.52f}, {0.82f, 0.62f, 0.18f}}, 0.99f * alpha);
}

}  // namespace

void draw_gift_parachute(const PixelBuffer& target, float x, float y, float line_top_y, float sway, float scale) {
    // Never more than about 2.2 px to either side.
    const float swing = 14 * std::sin(-0.16f * std::sin(sway));
    // Brings a height on the target into figure px; draw_gift_box passes 21 px above the ground
    // point, which gives -21 here.
    const float lines_end = (line_top_y - y) / scale;
    const PartFrame parcel(target, {x, y}, scale, 1);
    const PartFrame canopy = parcel.upright({swing, 0});
    const auto cord = [&](Vec2 top, float end_x) {
        // Just the upper end follows the swing, the lower one stays on the parcel. The cords come
        // before the canopy, which covers their tops.
        parcel.line(top + Vec2{swing, 0}, {end_x, lines_end}, 1.1f, {0.94f, 0.9f, 0.8f}, 0.88f);
    };
    cord({-20, -42}, -12);
    cord({0, -44}, 0);
    cord({20, -42}, 12);
    canopy.ellipse({-13, -45.5f}, 11, 10.2f, silk, 0.99f, -0.15f);
    canopy.ellipse({13, -45.5f}, 11, 10.2f, silk, 0.99f, 0.15f);
    canopy.ellipse({0, -49.2f}, 13.6f, 12.2f, {{1, 0.97f, 0.9f}, {0.86f, 0.8f, 0.68f}});
    for (const float side : {-1.0f, 1.0f}) {
        canopy.capsule({6 * side, -60}, 0.9f, {10 * side, -42}, 0.9f, {{0.94f, 0.22f, 0.24f}, {0.66f, 0.12f, 0.15f}},
                       0.92f);
    }
    canopy.capsule({-22.5f, -41.5f}, 1.1f, {22.5f, -41.5f}, 1.1f, {{1, 0.9f, 0.42f}, {0.78f, 0.58f, 0.16f}}, 0.98f);
}

void draw_gift_box(const PixelBuffer& target, float x, float y, bool landed, bool parachute, float sway, float age,
                   float open, float scale) {
    if (!std::isfinite(x) || !std::isfinite(y)) return;
    const float fade = open > 1.25f ? clamp_to(1 - (open - 1.25f) / 0.45f, 0, 1) : 1.0f;
    if (fade <= 0.01f) return;
    const PartFrame parcel(target, {x, y}, scale, 1);
    // The glow pulses between 0.1 and 0.8 and stops as soon as the box opens.
    if (landed && open <= 0) {
        parcel.soft_disc({0, -12}, 32, {1, 0.82f, 0.28f}, 0.45f + 0.35f * std::sin(3.5f * age));
    }
    if (!landed && parachute) draw_gift_parachute(target, x, y, y - 21 * scale, sway, scale);

    const float tilt = landed ? 0.0f : 0.12f * std::sin(sway);
    const PartFrame box = parcel.turned_at({0, -11.5f}, tilt);
    box.box({0, 1.5f}, 13.5f, 11.5f, 2.6f, {{0.1f, 0.06f, 0.08f}, {0.05f, 0.03f, 0.05f}}, 0.28f * fade);
    box.box({0, 0}, 12.5f, 10.5f, 2.2f, {{0.9f, 0.18f, 0.22f}, {0.54f, 0.07f, 0.1f}}, 0.99f * fade);
    if (open > 0) {
        draw_inside(parcel, open, fade);
    } else {
        // Needs no fade, since a closed box has a fade of 1. Once open, the two halves in
        // draw_inside take its place.
        box.box({0, 0}, 2.2f, 10.6f, 0.4f, ribbon, 0.98f);
    }
    box.box({0, 1}, 12.4f, 1.9f, 0.4f, {{0.99f, 0.88f, 0.36f}, {0.74f, 0.54f, 0.14f}}, 0.96f * fade);
    draw_lid(parcel, open, tilt, fade);
}
