/*
 * Converts what pets, the fox and their plays remember when the origin or the scale of their
 * coordinates changes. shift_x adds to x places alone, while rescale multiplies heights, speeds
 * and offsets as well: with k = 2 an x of 100 becomes 200 and a vx of 30 becomes 60. Where a
 * field's meaning depends on a kind, the kind is checked first. A new field that holds a length
 * needs its line in rescale, and one in shift_x too if it is an x.
 */
#include "world/companions/fox.h"
#include "world/companions/pet.h"
#include "world/companions/pet_director.h"

// Companions and the fox are stored in world px and think in unit px of their monitor. Whatever they keep of a place
// goes along when they change the frame.

namespace {

void multiply(std::optional<float>& length, float k) {
    if (length) *length *= k;
}

void multiply(Vec2& point, float k) {
    point = point * k;
}

void multiply(std::optional<Vec2>& point, float k) {
    if (point) multiply(*point, k);
}

void multiply(std::optional<Climb>& climb, float k) {
    if (!climb) return;
    climb->edge_x *= k;
    climb->top *= k;
}

void multiply(SoloPlay& play, float k) {
    for (float* length :
         {&play.ground_y, &play.start_x, &play.target_x, &play.target_y, &play.span_left, &play.span_right}) {
        *length *= k;
    }
    // For a MuzzleTwinkle spot isn't treated as a place, so it stays as it is, here and in
    // shift_x.
    if (play.prop != PlayPropKind::MuzzleTwinkle) play.spot *= k;
    if (play.overlay.kind == PoseOverlayKind::Sink) play.overlay.b *= k;
}

// The holes that it still comes out of while its pose changes.
template <typename Move>
void move_holes(Pet& pet, Move move) {
    // Only a Sink keeps an x in b; for other kinds b must not be touched.
    const auto move_hole = [&](PoseOverlay& overlay) {
        if (overlay.kind == PoseOverlayKind::Sink) move(overlay.b);
    };
    move_hole(pet.overlay_seen);
    for (auto& change : pet.overlay_change.changes) move_hole(change.from);
}

}  // namespace

void SoloPlay::shift_x(float dx) {
    start_x += dx;
    target_x += dx;
    if (prop != PlayPropKind::MuzzleTwinkle) spot += dx;
    if (overlay.kind == PoseOverlayKind::Sink) overlay.b += dx;
}

void Pet::shift_x(float dx) {
    // The speeds, the heights and grab_offset are left out, since moving the origin sideways
    // doesn't change them.
    for (float* place : {&x, &perch_left, &red_dot_x, &beat_target_x}) *place += dx;
    if (climb) climb->edge_x += dx;
    if (point_of_interest) *point_of_interest += dx;
    if (look_at) look_at->x += dx;
    if (beat_prop && beat_prop->kind == BeatPropKind::Leaf) beat_prop->a += dx;
    if (beat_effect && beat_effect->kind == BeatEffectKind::PuffBurst) beat_effect->x += dx;
    if (dig_mark) dig_mark->x += dx;
    if (play) {
        play->shift_x(dx);
        // SoloPlay::shift_x leaves the ends of the span alone, so they are moved here.
        play->span_left += dx;
        play->span_right += dx;
    }
    move_holes(*this, [dx](float& hole) { hole += dx; });
}

void Pet::rescale(float k) {
    for (float* length :
         {&x, &y, &vx, &vy, &perch_left, &perch_top, &release_y, &red_dot_x, &red_dot_y, &beat_target_x}) {
        *length *= k;
    }
    multiply(climb, k);
    multiply(ground_override, k);
    multiply(grab_offset, k);
    multiply(point_of_interest, k);
    multiply(look_at, k);
    if (beat_prop && beat_prop->kind == BeatPropKind::Leaf) {
        beat_prop->a *= k;
        beat_prop->b *= k;
    }
    if (beat_effect && beat_effect->kind == BeatEffectKind::PuffBurst) {
        beat_effect->x *= k;
        beat_effect->y *= k;
    }
    if (dig_mark) {
        dig_mark->x *= k;
        dig_mark->ground_y *= k;
    }
    if (play) multiply(*play, k);
    move_holes(*this, [k](float& hole) { hole *= k; });
}

void Fox::shift_x(float dx) {
    x += dx;
    ride_left += dx;
    if (climb) climb->edge_x += dx;
    if (red_dot) red_dot->x += dx;
}

void Fox::rescale(float k) {
    for (float* length :
         {&x, &y, &vx, &vy, &grab_dx, &grab_dy, &drag_vx, &drag_vy, &drag_distance, &ride_left, &ride_top}) {
        *length *= k;
    }
    // The stance last seen and those it still changes from keep a speed too; left at the old
    // scale, they would no longer match fox.vy.
    stance_seen.vy *= k;
    for (auto& change : stance_change.changes) change.from.vy *= k;
    multiply(climb, k);
    multiply(red_dot, k);
}

void GroupPlay::rescale(float k) {
    for (float* length : {&stage_left, &stage_right, &ground_y, &spot_a, &spot_b}) *length *= k;
    for (Vec2* place : {&thing_at, &toss.from, &toss.to}) *place = *place * k;
    if (auto* stick = std::get_if<TuggedStick>(&thing)) stick->other_end = stick->other_end * k;
}
