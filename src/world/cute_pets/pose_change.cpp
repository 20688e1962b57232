#include "world/cute_pets/behaviour.h"

#include "base/num.h"

#include <algorithm>
#include <array>
#include <cmath>

// How long one pose takes to turn into another.

namespace {

using enum PetAction;

// Poses as bits.
using Poses = uint32_t;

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
    {poses(Pounced, Sway, Skid, Tumble), any, 0.14f},
    {any, poses(Digging), 0.28f},
    {any, poses(Pounced, Curl, Skid), 0.14f},
    {poses(Crouch), any, 0.16f},
    {any, poses(Crouch, Shaking, Wobbling), 0.16f},
    {upright | poses(Roll), poses(Attend), 0.42f},
    {poses(Attend), upright | poses(Roll), 0.42f},
    {poses(Sit), poses(Attend), 0.44f},
    {poses(Attend), poses(Sit), 0.44f},
    {poses(Sleep), poses(Sit), 0.5f},
    {poses(Sit), poses(Sleep), 0.5f},
    {upright, poses(Sleep), 0.55f},
    {poses(Sleep), upright, 0.55f},
    {poses(Sit), poses(Roll), 0.42f},
    {poses(Roll), upright | poses(Sit), 0.42f},
    {poses(Attend, Sit, Sleep), poses(Stretching), 0.36f},
    {poses(Stretching), upright, 0.36f},
    {any, any, 0.3f},
}};

float seconds_of_change(PetAction from, PetAction to) {
    const auto fits = [&](const PoseChange& change) { return (change.from & poses(from)) && (change.to & poses(to)); };
    return std::find_if(changes.begin(), changes.end(), fits)->seconds;
}

constexpr float turn_time = 0.2f;     // s
constexpr float bend_time = 0.18f;    // from one overlay to the next
constexpr float stretch_time = 0.3f;  // from the bow to the hind stretch

void change_pose(Pet& pet, float dt) {
    if (pet.action != pet.blend_seen) {
        // On the way it can turn back; a change that isn't halfway through goes on from the older pose.
        const bool turns_back = pet.action == pet.blend_from && pet.blend_progress < 1;
        if (turns_back || pet.blend_progress >= 0.5f) pet.blend_from = pet.blend_seen;
        pet.blend_time = seconds_of_change(pet.blend_from, pet.action);
        pet.blend_progress = turns_back ? 1 - pet.blend_progress : 0;
        pet.blend_seen = pet.action;
    }
    if (pet.blend_progress < 1)
        pet.blend_progress = std::min(pet.blend_progress + dt / std::max(pet.blend_time, 0.05f), 1.0f);
}

// It leaves a stretch as it was.
void stretch(Pet& pet, float dt) {
    if (pet.action != Stretching) return;
    const float goal = pet.stretch_amount < 0.49f ? 0.0f : 1.0f;
    const float step = pet.blend_seen == Stretching ? dt / stretch_time : 1.0f;
    pet.hind_stretch += clamp_to(goal - pet.hind_stretch, -step, step);
}

// It breathes out now what it has breathed in.
bool breath_turns(const PoseOverlay& from, const PoseOverlay& to) {
    const bool breathes = to.kind == PoseOverlayKind::Sneeze || to.kind == PoseOverlayKind::Puff;
    return breathes && from.a > 0.3f && to.a < -0.3f;
}

void change_overlay(Pet& pet, float dt) {
    const PoseOverlay& overlay = pet.active_overlay();
    if (overlay.kind != pet.overlay_seen.kind || breath_turns(pet.overlay_seen, overlay)) {
        const bool turns_back = overlay.kind == pet.overlay_from.kind && pet.overlay_progress < 1;
        // What was below the ground is seen at once where it comes out.
        const bool comes_out = pet.overlay_seen.kind == PoseOverlayKind::Sink;
        const bool hides =
            overlay.kind == PoseOverlayKind::TailOnly || pet.overlay_seen.kind == PoseOverlayKind::TailOnly;
        if (turns_back || pet.overlay_progress >= 0.5f) pet.overlay_from = pet.overlay_seen;
        pet.overlay_progress = comes_out || hides ? 1 : turns_back ? 1 - pet.overlay_progress : 0;
    }
    pet.overlay_seen = overlay;
    pet.overlay_progress = std::min(pet.overlay_progress + dt / bend_time, 1.0f);
}

}  // namespace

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
    const float turned = -std::cos(pi * (1 - turn_left / turn_time));
    // Straight from ahead it would have one eye.
    return facing * std::copysign(std::max(std::fabs(turned), 0.3f), turned);
}
