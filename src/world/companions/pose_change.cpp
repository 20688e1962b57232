/*
 * Blends what is shown of a pet when its action, overlay or facing changes. settle compares each
 * with the copy it last saw; a difference starts a timed change, then the copy is renewed and the
 * change moves on by dt. shown_facing turns what is left of a turn into a side and a width.
 */
#include "world/companions/behaviour.h"

#include "base/num.h"

#include <algorithm>
#include <array>
#include <cmath>

// How long one pose takes to turn into another.

namespace {

using enum PetAction;

// Poses as bits.
using Poses = uint32_t;

// Each action becomes one bit, so action 3 gives 8. Values must stay below 32, as a wider shift of
// a 32-bit number is undefined.
template <typename... Actions>
constexpr Poses poses(Actions... actions) {
    return ((Poses{1} << static_cast<unsigned>(actions)) | ...);
}
constexpr Poses any = ~Poses{0};
constexpr Poses upright = poses(Rest, Stand, Walk);

struct PoseChange {
    Poses from;
    Poses to;
    float seconds;
};

// The first that fits.
constexpr std::array<PoseChange, 24> changes{{
    {poses(Hop), poses(Skid), 0.08f},
    {poses(Hop, Dangle), any, 0.14f},
    {any, poses(Climb, Perch, Tumble), 0.14f},
    {poses(Skid), poses(Rest, Stand, Hop, Sliding, Wobbling), 0.16f},
    {any, poses(Hop, Dangle), 0.14f},
    {poses(Digging), any, 0.28f},
    {poses(Sprawl, Bound, Skid, Tumble), any, 0.14f},
    {any, poses(Digging), 0.28f},
    {any, poses(Sprawl, Curl, Skid), 0.14f},
    {poses(Crouch), any, 0.16f},
    {any, poses(Crouch, Shaking, Wobbling), 0.16f},
    {upright | poses(Roll), poses(Attend), 0.42f},
    {poses(Attend), upright | poses(Roll), 0.42f},
    {poses(LieAwake), poses(Attend), 0.44f},
    {poses(Attend), poses(LieAwake), 0.44f},
    {poses(Sleep), poses(LieAwake), 0.5f},
    {poses(LieAwake), poses(Sleep), 0.5f},
    {upright, poses(Sleep), 0.55f},
    {poses(Sleep), upright, 0.55f},
    {poses(LieAwake), poses(Roll), 0.42f},
    {poses(Roll), upright | poses(LieAwake), 0.42f},
    {poses(Attend, LieAwake, Sleep), poses(Stretching), 0.36f},
    {poses(Stretching), upright, 0.36f},
    {any, any, 0.3f},
}};

// Order decides: Hop to Digging takes 0.14 from an early row, not 0.28. The closing any-to-any row
// guarantees a hit, so the result needs no test for the end.
float seconds_of_change(PetAction from, PetAction to) {
    const auto fits = [&](const PoseChange& change) { return (change.from & poses(from)) && (change.to & poses(to)); };
    return std::find_if(changes.begin(), changes.end(), fits)->seconds;
}

constexpr float turn_time = 0.2f;     // s
constexpr float bend_time = 0.18f;    // from one overlay to the next
constexpr float stretch_time = 0.3f;  // from the bow to the hind stretch

void change_pose(Pet& pet, float dt) {
    if (pet.action != pet.stance_seen.action) {
        // begin needs the old stance, so stance_seen is overwritten only afterwards.
        pet.stance_change.begin(pet.stance_seen, seconds_of_change(pet.stance_seen.action, pet.action));
    }
    pet.stance_seen = {pet.action, pet.anim_clock};
    pet.stance_change.run(dt);
}

// It leaves a stretch as it was, and begins another one anew once nothing is seen of it.
void stretch(Pet& pet, float dt) {
    if (pet.action != Stretching) return;
    const auto& shown = pet.stance_change.changes;
    const bool goes_on =
        pet.stance_seen.action == Stretching || std::any_of(shown.begin(), shown.end(), [](const auto& change) {
            return change.from.action == Stretching && change.progress < 1;
        });
    const float goal = pet.stretch_amount < 0.49f ? 0.0f : 1.0f;
    // A new stretch jumps to its goal; one that goes on needs 0.3 s for the whole way.
    const float step = goes_on ? dt / stretch_time : 1.0f;
    pet.hind_stretch += clamp_to(goal - pet.hind_stretch, -step, step);
}

// It breathes out now what it has breathed in.
bool breath_turns(const PoseOverlay& from, const PoseOverlay& to) {
    const bool breathes = to.kind == PoseOverlayKind::Sneeze || to.kind == PoseOverlayKind::Puff;
    // The kind may stay the same while a flips within one frame, such as from 0.6 to -0.5.
    return breathes && from.a > 0.3f && to.a < -0.3f;
}

void change_overlay(Pet& pet, float dt) {
    const PoseOverlay& overlay = pet.active_overlay();
    if (overlay.kind != pet.overlay_seen.kind || breath_turns(pet.overlay_seen, overlay)) {
        // To or from TailOnly the change is ended as soon as it has begun, so the overlay switches
        // at once.
        const bool hides =
            overlay.kind == PoseOverlayKind::TailOnly || pet.overlay_seen.kind == PoseOverlayKind::TailOnly;
        pet.overlay_change.begin(pet.overlay_seen, bend_time);
        if (hides) pet.overlay_change.finish();
    }
    pet.overlay_seen = overlay;
    pet.overlay_change.run(dt);
}

}  // namespace

// stretch must run first: it asks stance_seen for the previous action, which change_pose
// overwrites.
void Pet::settle(float dt) {
    stretch(*this, dt);
    change_pose(*this, dt);
    change_overlay(*this, dt);
    if (facing == facing_seen) {
        count_down(turn_left, dt);
    } else {
        // Halfway round it turns back from where it is.
        turn_left = turn_time - turn_left;
        facing_seen = facing;
    }
}

float Pet::shown_facing() const {
    if (turn_left <= 0) return facing;
    // With 0.2 s left this gives the old side, at 0.1 s the minimum of 0.3, near 0 the new side. A
    // reversal at 0.05 s leaves 0.15 s, which gives the same width of 0.71 on the same side.
    const float turned = -std::cos(pi * (1 - turn_left / turn_time));
    // Straight from ahead it would have one eye.
    return facing * std::copysign(std::max(std::fabs(turned), 0.3f), turned);
}
