/*
 * Draws a companion together with the ground it stands in. draw_pet paints the shadow, the back
 * parts of holes and the puddle, then the body through a sprite, then the front parts and effects,
 * so the body appears to stand inside a hole. The body's lower rows are erased in the sprite
 * rather than on the target, which keeps the scenery behind it whole.
 */
#include "base/num.h"
#include "renderer/companions/companion_things.h"
#include "renderer/companions/companions.h"
#include "renderer/companions/figure_sprite.h"
#include "renderer/companions/painters.h"

#include <algorithm>
#include <cmath>

namespace {

// Head in the snow, on the ground itself.
bool digs(const Pet& pet, float ground_y) {
    return (pet.action == PetAction::Digging || comes_out_of_snow(pet)) &&
           pet.active_overlay().kind != PoseOverlayKind::TailOnly &&
           (pet.y <= 0 || !pet.in_scene || std::fabs(ground_y - pet.y) <= 2);
}

// Stands in the hole that its play has opened, or comes out of it.
bool sunk(const Pet& pet) {
    // A finished play can still count: while a change away from Sink is running, the body stays
    // cut off at the ground unless it is carried.
    const PoseOverlay& overlay = pet.active_overlay();
    if (pet.play && overlay.kind == PoseOverlayKind::Sink && overlay.a > 0.02f) return true;
    const auto& changes = pet.overlay_change.changes;
    return !pet.carried && std::any_of(changes.begin(), changes.end(), [](const auto& change) {
        return change.from.kind == PoseOverlayKind::Sink && change.progress < 1;
    });
}

void draw_shadow(const UnitBrush& brush, const Pet& pet, float feet_y, float ground_y) {
    const bool on_back = pet.action == PetAction::Roll;
    brush.ground_shadow({pet.x + (on_back ? 3.0f * pet.facing : 0.0f), ground_y}, on_back ? 24.0f : 20.0f,
                        std::max(0.0f, ground_y - feet_y));
}

// Moves a copy into the sprite's coordinates. A ground override has to move too, or it would stay
// in the target's coordinates.
Pet in_sprite(const Pet& pet, float feet_y, Vec2 corner) {
    Pet copy = pet;
    copy.shift_x(-corner.x);
    copy.y = feet_y - corner.y;
    if (copy.ground_override) *copy.ground_override -= corner.y;
    return copy;
}

void clear_below(const PixelBuffer& sprite, float y) {
    // Clamped to the height, so a line below the sprite clears nothing and one above it clears
    // everything.
    const int first = std::clamp(to_whole<int>(std::round(y)), 0, sprite.height);
    std::fill(sprite.row(first), sprite.row(sprite.height), 0u);
}

void draw_body(const PixelBuffer& target, const Pet& pet, float feet_y, float ground_y, const SpriteBox& box,
               float scale) {
    draw_through_sprite(target, box, feet_y, {}, scale, [&](const PixelBuffer& sprite) {
        const Vec2 corner = box.corner(scale);
        const float ground = ground_y - corner.y;
        paint_pet(sprite, in_sprite(pet, feet_y, corner), ground, pet.x, scale);
        if (sunk(pet)) {
            clear_below(sprite, ground * scale);
        } else if (digs(pet, ground_y)) {
            // A digging body keeps 1.2 unit px more than a sunk one.
            clear_below(sprite, (ground + 1.2f) * scale);
        }
    });
}

}  // namespace

void draw_pet(const PixelBuffer& target, const Pet& pet, float ground_y, float scale) {
    if (!target.drawable() || !pet.active) return;
    const UnitBrush brush{target, scale};
    const float feet_y = pet.feet_y(ground_y);
    const bool digging = digs(pet, ground_y);
    const std::optional<DigPlace> dig = dig_place(pet, ground_y, digging);

    if (!digging && !sunk(pet) && pet.active_overlay().kind != PoseOverlayKind::TailOnly) {
        draw_shadow(brush, pet, feet_y, ground_y);
    }
    draw_snow_hole_back(brush, pet);
    if (dig) draw_dig_back(brush, *dig);
    draw_puddle(brush, pet, ground_y);

    const SpriteBox box = SpriteBox::around({pet.x, feet_y}, 70, 96, 14, scale);
    // Comes after the ground parts, which are drawn even when the body's box misses the target.
    if (!box.meets(target)) return;
    draw_body(target, pet, feet_y, ground_y, box, scale);

    draw_snow_hole_front(brush, pet);
    if (dig) draw_dig_front(brush, *dig, pet);
    draw_beat_effect(brush, pet, feet_y);
    draw_beat_prop(brush, pet, feet_y, ground_y);
}
