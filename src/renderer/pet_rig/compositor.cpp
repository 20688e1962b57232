/*
 * Paints one companion into the frame, together with its shadow and the snow and props around it.
 * The body goes first into a cleared sprite of its own, so that rows below the ground can be wiped
 * without touching the frame, and is then blitted. The things around it are drawn straight into
 * the frame in two passes, one before the blit and one after, so the companion ends up between
 * them. The sprite memory is shared through the figure scratch, whose `in_use` flag decides who
 * may have it.
 */
#include "base/num.h"
#include "draw/figure_scratch.h"
#include "renderer/pet_rig/companion_things.h"
#include "renderer/pet_rig/companions.h"
#include "renderer/pet_rig/painters.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <utility>
#include <vector>

namespace {

// Head in the snow, on the ground itself; the mound stays until the head is painted again.
bool digs(const Pet& pet, float ground_y) {
    // For the first half of the blend out of digging the head still counts as buried, unless the
    // companion has been picked up.
    const bool comes_out = pet.blend_from == PetAction::Digging && pet.blend_progress < 0.5f && !pet.carried;
    // In a scene the feet may be at most 2 away from the ground: with the ground at 200, a `y` of
    // 198.5 digs and one of 190 does not.
    return (pet.action == PetAction::Digging || comes_out) && pet.active_overlay().kind != PoseOverlayKind::TailOnly &&
           (pet.y <= 0 || !pet.in_scene || std::fabs(ground_y - pet.y) <= 2);
}

// Stands in the hole that its play has opened.
bool sunk(const Pet& pet) {
    const PoseOverlay& overlay = pet.active_overlay();
    return pet.play && overlay.kind == PoseOverlayKind::Sink && overlay.a > 0.02f;
}

void draw_shadow(const LogicalBrush& brush, const Pet& pet, float feet_y, float ground_y) {
    const bool on_back = pet.action == PetAction::Roll;
    brush.ground_shadow({pet.x + (on_back ? 3.0f * pet.facing : 0.0f), ground_y}, on_back ? 24.0f : 20.0f,
                        std::max(0.0f, ground_y - feet_y));
}

// The part of the frame that a companion may cover, px; far away it stays far away.
struct SpriteBox {
    int64_t left = 0;
    int64_t top = 0;
    int width = 0;
    int height = 0;
};

// At scale 2 this gives 140 px to each side, 192 above the feet and 28 below, a sprite of 280 by
// 220. The corner is 64 bits wide so that subtracting the margins can't overflow for a position at
// the limit of an int.
SpriteBox sprite_box(const Pet& pet, float feet_y, float scale) {
    const int half_width = to_whole<int>(std::ceil(70.0f * scale));
    const int above = to_whole<int>(std::ceil(96.0f * scale));
    const int below = to_whole<int>(std::ceil(14.0f * scale));
    return {int64_t{to_whole<int>(pet.x * scale)} - half_width, int64_t{to_whole<int>(feet_y * scale)} - above,
            2 * half_width, above + below};
}

bool meets(const SpriteBox& box, const PixelBuffer& target) {
    return box.width > 0 && box.height > 0 && box.left < target.width && box.top < target.height &&
           box.left + box.width > 0 && box.top + box.height > 0;
}

// Works on a copy, so the companion in the world keeps its place. An overridden ground has to move
// by the same corner, or it would lie outside the sprite.
Pet in_sprite(const Pet& pet, float feet_y, Vec2 corner) {
    Pet copy = pet;
    copy.shift_x(-corner.x);
    copy.y = feet_y - corner.y;
    if (copy.ground_override) *copy.ground_override -= corner.y;
    return copy;
}

// A line above the sprite wipes it whole, one below it wipes nothing.
void clear_below(const PixelBuffer& sprite, float y) {
    const int first = std::clamp(to_whole<int>(std::round(y)), 0, sprite.height);
    std::fill(sprite.row(first), sprite.row(sprite.height), 0u);
}

void draw_body(const PixelBuffer& target, const Pet& pet, float feet_y, float ground_y, const SpriteBox& box,
               float scale) {
    FigureScratch& scratch = figure_scratch(false);
    std::vector<uint32_t> own;
    // If a figure is painted while another holds the scratch, it gets a vector of its own, as
    // sharing would overwrite pixels not yet blitted. Only the outermost user gives the flag back.
    const bool nested = std::exchange(scratch.in_use, true);
    std::vector<uint32_t>& pixels = nested ? own : scratch.pixels;
    const size_t size = static_cast<size_t>(box.width) * static_cast<size_t>(box.height);
    // The buffer grows but never shrinks, so it may be larger than this sprite and still hold an
    // earlier figure; hence the fill over exactly `size` pixels.
    if (pixels.size() < size) pixels.resize(size);
    std::fill_n(pixels.begin(), size, 0u);

    const PixelBuffer sprite{{pixels.data(), size}, box.width, box.height};
    const Vec2 corner{static_cast<float>(box.left) / scale, static_cast<float>(box.top) / scale};
    const float ground = ground_y - corner.y;
    paint_pet(sprite, in_sprite(pet, feet_y, corner), ground, pet.x, scale);
    if (sunk(pet)) {
        clear_below(sprite, ground * scale);
    } else if (digs(pet, ground_y)) {
        // A digger keeps a sliver below the ground line. At scale 1 with feet and ground at 200
        // the sprite starts at 104, the ground is row 96, and rows from 97 on are wiped; a sunk
        // one loses row 96 too.
        clear_below(sprite, (ground + 1.2f) * scale);
    }
    blit_figure_sprite(target, sprite, box.left, box.top, feet_y, {}, scale);
    if (!nested) scratch.in_use = false;
}

}  // namespace

void composite_pet(const PixelBuffer& target, const Pet& pet, float ground_y, float scale) {
    if (!target.drawable() || !pet.active) return;
    const LogicalBrush brush{target, scale};
    const float feet_y = pet.feet_y(ground_y);
    const bool digging = digs(pet, ground_y);
    const std::optional<DigPlace> dig = dig_place(pet, ground_y, digging);

    if (!digging && !sunk(pet) && pet.active_overlay().kind != PoseOverlayKind::TailOnly) {
        draw_shadow(brush, pet, feet_y, ground_y);
    }
    draw_snow_hole_back(brush, pet);
    if (dig) draw_dig_back(brush, *dig);
    draw_puddle(brush, pet, ground_y);

    const SpriteBox box = sprite_box(pet, feet_y, scale);
    // Outside the frame the body and all that lies in front of it are skipped; the shadow and the
    // backs have already been drawn by then.
    if (!meets(box, target)) return;
    draw_body(target, pet, feet_y, ground_y, box, scale);

    draw_snow_hole_front(brush, pet);
    if (dig) draw_dig_front(brush, *dig, pet);
    draw_beat_effect(brush, pet, feet_y);
    draw_beat_prop(brush, pet, feet_y, ground_y);
}
