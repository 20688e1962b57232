/*
 * Paints a fox lying on its back, each shape over the ones before it: shadow, tail, fur, belly,
 * legs and, last, the head. Places are measured from the feet, and `ahead` is multiplied by the
 * facing, so one set of numbers serves both directions.
 */
#include "renderer/rig_renderer/fox_parts.h"

#include <algorithm>
#include <cmath>

void draw_fox_on_back(const LogicalBrush& brush, const Fox& fox, const FoxHeadFrame& head, float ground_y) {
    const float f = fox.facing;
    const Vec2 feet{fox.x, fox.feet_y(ground_y)};
    const auto at = [&](float ahead, float lower) { return feet + Vec2{ahead * f, lower}; };
    const auto leg = [&](Vec2 joint, Vec2 paw, bool far) {
        draw_fox_front_leg(brush, {.joint = joint, .paw = paw, .facing = f, .far = far});
    };
    // Added to the far paw and taken from the near one, so they swing opposite ways by up to 6 px.
    const Vec2 wave{6.0f * std::sin(fox.leg_phase), 0};
    brush.ground_shadow(feet, 22, std::max(ground_y - feet.y, 0.0f));
    draw_fox_tail(
        brush,
        {.root = at(12, -6), .facing = -f, .angle = 0.25f, .phase = fox.leg_phase, .sway = 0.32f, .curl = 0.12f});
    brush.ellipse(at(0, -7.5f), 16, 7.2f, 0, fox_fur);
    brush.ellipse(at(0, -10), 11, 5.2f, 0, fox_cream, 0.98f);
    leg(at(-7, -8), at(-13, -16) + wave, true);
    leg(at(7, -8), at(13, -16) - wave, false);
    draw_fox_head(
        brush, head,
        {.ear_lift = 0.15f, .blush = 1.2f, .eyes_closed = true, .happy_eyes = true, .snowy_nose = fox.rest_lock > 0});
}
