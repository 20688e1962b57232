/*
 * Draws the desktop fox with what it wears, holds or carries. draw_desktop_fox makes a private
 * copy of the fox, fits it to the character scale and paints from back to front: umbrella, body,
 * costume, star. draw_fox returns the frame of the head, and the costume and the star hang on it,
 * so they can't be drawn before the body. Places are in unit px, which the brush scales; helpers
 * that take a bare target need the factor applied by hand.
 */
#include "base/num.h"
#include "base/vectors.h"
#include "draw/star_icon.h"
#include "renderer/companions/costume.h"
#include "renderer/fox_and_visitors/figures.h"
#include "renderer/fox_and_visitors/fox_body.h"
#include "world/poses/fox_pose.h"
#include "world/queries.h"

#include <cmath>

namespace {

// Held over the ears, from behind them. It is folded away while the fox rolls on its back.
void draw_leaf_umbrella(const UnitBrush& brush, const Fox& fox, float ground_y) {
    constexpr Rgb vein{0.48f, 0.86f, 0.46f};
    // The pose is built here because the umbrella comes before draw_fox, whose head frame doesn't
    // exist yet.
    const FoxPose pose = build_fox_pose(fox, ground_y);
    const FoxHeadFrame head = fox_head_of(pose);
    // Fully open at 1. As the belly turns up, the top sinks from 22 units above the head towards
    // it and everything shrinks along.
    const float open = 1.0f - pose.belly_up;
    if (open < 0.05f) return;
    const Vec2 top{head.x - 1.5f * head.body_facing, head.y - 22.0f * open};
    // Takes offsets from the top and shrinks them, the width included, so the ribs stay on the
    // canopy as it folds.
    const auto line = [&](Vec2 from, Vec2 to, float width, Rgb colour, float alpha) {
        brush.line(top + from * open, top + to * open, width * open, colour, alpha);
    };
    // The handle starts at the neck, a place of the pose and not an offset, so it bypasses the
    // helper above. The canopy then covers its upper end.
    brush.line({head.neck_x, head.neck_y + 6.0f}, top + Vec2{0, 1}, 1.8f, {0.52f, 0.36f, 0.2f}, 0.96f * open);
    brush.ellipse(top, 15.5f * open, 6.2f * open, -0.04f * fox.facing, {{0.34f, 0.78f, 0.38f}, {0.14f, 0.46f, 0.22f}},
                  0.97f);
    line({-13, 1.2f}, {13, 1.2f}, 1.1f, {0.16f, 0.44f, 0.2f}, 0.85f);
    line({0, -5.2f}, {0, 4.5f}, 1, vein, 0.68f);
    line({0, -2}, {-7.5f, 2.5f}, 0.8f, vein, 0.55f);
    line({0, -2}, {7.5f, 2.5f}, 0.8f, vein, 0.55f);
}

void draw_santa_hat(const UnitBrush& brush, const FoxHeadFrame& head) {
    const Vec2 brim{head.x, head.y - 5.5f};
    // The tip leans 4 units back, against the way the head faces.
    const Vec2 tip{head.x - 4.0f * head.facing, head.y - 20.5f};
    brush.triangle(brim - Vec2{7.5f, 0}, brim + Vec2{7.5f, 0}, tip, {0.88f, 0.14f, 0.18f}, 0.98f);
    brush.round_rect(brim, 8.6f, 2.3f, 2, {1, 1, 1}, 0.98f);
    brush.disc(tip, 2.9f, {1, 1, 1}, 0.98f);
}

void draw_scarf(const UnitBrush& brush, const FoxHeadFrame& head, const Fox& fox) {
    const bool runs = fox.state == FoxState::Dash || fox.state == FoxState::Flee;
    // A running fox has its scarf held out steadily at 0.72; otherwise it hangs at 0.25 and sways
    // by 0.1 either way.
    const float swing =
        runs ? 0.72f * head.body_facing : 0.25f * head.body_facing + 0.1f * std::sin(1.4f * fox.body_phase);
    const Vec2 knot{head.neck_x - 1.2f * head.body_facing, head.neck_y + 1.5f};
    brush.round_rect(knot, 7.2f, 3, 2.2f, {0.86f, 0.16f, 0.22f}, 0.98f);
    const float s = brush.scale;
    const Vec2 end = knot + Vec2{-5.2f * head.body_facing, 5.8f};
    // This takes device px, hence the factor on each length and place; the swing is an angle and
    // stays as it is.
    fill_rotated_round_rect(brush.target, end * s, 2.8f * s, 6.2f * s, 1.4f * s, swing, knot * s, {0.92f, 0.72f, 0.22f},
                            0.96f);
}

void draw_glasses(const UnitBrush& brush, const FoxHeadFrame& head) {
    // While the head turns, the glasses slide across the face. The cosine starts at cos(0.42) *
    // 4.6 = 4.2, the same as the resting place, passes 0 halfway and ends at -4.2, so nothing
    // jumps when the turn begins.
    const float ahead = head.turn <= 0.02f
                            ? 4.2f * head.facing
                            : 4.6f * head.body_facing * std::cos(0.42f + (pi - 0.84f) * smoothstep(head.turn));
    const Vec2 middle{head.x + ahead, head.y - 1.0f};
    for (const float side : {-3.0f, 3.0f}) {
        brush.disc(middle + Vec2{side, 0}, 3.2f, {0.15f, 0.14f, 0.20f}, 0.92f);
        brush.disc(middle + Vec2{side, 0}, 2, {0.72f, 0.88f, 1.0f}, 0.45f);
    }
    brush.line(middle - Vec2{0.8f, 0}, middle + Vec2{0.8f, 0}, 1.1f, {0.92f, 0.76f, 0.34f}, 0.95f);
}

void draw_antlers(const UnitBrush& brush, const FoxHeadFrame& head) {
    const Vec2 middle{head.x, head.y - 6.0f};
    for (const float side : {-1.0f, 1.0f}) {
        // x is mirrored by the side, so one set of numbers serves both antlers. The second line
        // branches off about halfway up the first.
        const auto line = [&](Vec2 from, Vec2 to, float width) {
            brush.line(middle + Vec2{from.x * side, from.y}, middle + Vec2{to.x * side, to.y}, width,
                       {0.56f, 0.36f, 0.22f}, 0.98f);
        };
        line({4.2f, 0}, {10, -13}, 2);
        line({7, -6.5f}, {13.7f, -8.5f}, 1.6f);
    }
}

void draw_fox_costume(const UnitBrush& brush, const Fox& fox, const FoxHeadFrame& head, Accessory costume) {
    // A sleeping fox wears nothing, whatever is chosen.
    if (fox.state == FoxState::Sleep) return;
    const float s = brush.scale;
    switch (costume) {
        case Accessory::None:
            break;
        case Accessory::Santa:
            draw_santa_hat(brush, head);
            break;
        case Accessory::Scarf:
            draw_scarf(brush, head, fox);
            break;
        case Accessory::Glasses:
            draw_glasses(brush, head);
            break;
        case Accessory::Antlers:
            draw_antlers(brush, head);
            break;
        // The remaining pieces share one painter that works in device px: places and sizes are
        // multiplied by s, while tilt and facing are not.
        default:
            draw_costume_piece(brush.target,
                               {.head = Vec2{head.x, head.y - 0.6f} * s,
                                .half_width = 8.6f * s,
                                .half_height = 7.6f * s,
                                .tilt = 0.45f * head.tilt,
                                .neck = Vec2{head.neck_x + 2.4f * head.facing, head.neck_y + 2.2f} * s,
                                .facing = head.facing,
                                .crown_lift = -0.4f * s,
                                .hood_offset = 0.6f * s},
                               costume, s);
            break;
    }
}

// The topper of the tree that it has leapt over, in its mouth.
void draw_carried_star(const UnitBrush& brush, const FoxHeadFrame& head, double time) {
    const float k = brush.scale;
    // Just ahead of the muzzle on the side it faces. The glow pulses between 0.2 and 1.
    draw_star_icon(brush.target, Vec2{head.x + 11.5f * head.facing, head.y + 2.4f} * k, 0.62f * k,
                   0.6f + 0.4f * static_cast<float>(std::sin(5.0 * time)));
}

}  // namespace

void draw_desktop_fox(const PixelBuffer& target, const World& world, const Settings& settings, float scale,
                      float character_scale) {
    if (!target.drawable() || !world.fox.present) return;
    const UnitBrush brush{target, scale * character_scale};
    // A copy, since facing, size and moods are changed below and the world must stay as it is.
    Fox fox = world.fox;
    fox.facing = fox_shown_facing(fox);
    if (character_scale != 1) {
        // The brush multiplies by the character scale, so the copy is divided by it first. At
        // scale 2 a fox at 600 becomes 300 and is drawn at 600 again, twice as large.
        fox.rescale(1.0f / character_scale);
        fox.petting = fox.attention = 0;
    }
    // Looked up with the world's own x, as the copy's may be rescaled, and then brought to the
    // same units: ground at 1040 is 520 at scale 2.
    const float ground_y = ground_at(world, world.fox.x) / character_scale;

    if (settings.season == WeatherEffect::Rain) draw_leaf_umbrella(brush, fox, ground_y);
    const FoxHeadFrame head = draw_fox(brush, fox, ground_y);
    // During a focus session a fox without an accessory puts on glasses; a chosen one takes
    // precedence.
    const bool studies = settings.accessory == Accessory::None && world.focus.remaining > 0;
    draw_fox_costume(brush, fox, head, studies ? Accessory::Glasses : settings.accessory);
    if (world.fox_plans.tree_visit && world.fox_plans.tree_visit->carrying)
        draw_carried_star(brush, head, world.world_time);
}
