/*
 * A laser dot drives a small state machine in the pet. set_red_dot takes the dot's position and
 * decides whether a chase starts, goes on or ends; chase_red_dot then moves a running chase
 * forward by one time step, through crouch, run and caught. Both work on the red_dot_ fields of
 * the pet. chase_red_dot does not check that a chase is on, which is what red_dot_in_reach can
 * tell its caller.
 */
#include "base/num.h"
#include "world/companions/behaviour.h"

#include <algorithm>
#include <cmath>

// Small hunters chase the laser dot; the others wake up to look at it.

namespace {

constexpr float reach_x = 450;
constexpr float reach_y = 260;

// This rests on the order of the enum: a species placed before Bunny becomes a hunter.
bool hunts(Species species) {
    return species <= Species::Bunny;
}

void stop_chase(Pet& pet) {
    const bool chased = pet.red_dot_active;
    pet.red_dot_active = false;
    pet.red_dot_phase = RedDotPhase::Crouch;
    pet.red_dot_timer = 0;
    // The phase and timer are reset in any case, but pose and speed only after a real chase, so a
    // call with the dot off leaves an idle pet's pose alone.
    if (!chased || pet.in_scene || pet.carried || pet.flung || pet.tumble_left > 0) return;
    pet.beat_overlay = {};
    pet.look_at.reset();
    pet.vx = 0;
    if (pet.action != PetAction::Crouch && pet.action != PetAction::Sprawl) return;
    pet.action = PetAction::Rest;
    pet.mood = Mood::Neutral;
}

void drop_everything_for_it(Pet& pet) {
    pet.nap_block = 12;
    skip_story_step(pet, {Beat::Nap});
    pet.clear_play();
    pet.in_group_play = false;
    pet.play_overlay = pet.beat_overlay = {};
    pet.marker.reset();
    pet.beat_started = false;
    pet.beat_effect.reset();
    pet.beat_prop.reset();
    pet.interjected.reset();
}

bool dozes(const Pet& pet) {
    return pet.action == PetAction::Sleep || (pet.interjected && pet.interjected->beat == Beat::Nap) ||
           (pet.play && pet.play->kind == SoloPlayKind::Nap);
}

void enter(Pet& pet, RedDotPhase phase) {
    pet.red_dot_phase = phase;
    // The timer counts from the start of the phase, so the limits in chase_red_dot are times
    // within one phase.
    pet.red_dot_timer = 0;
    pet.beat_overlay = {};
}

void run_after_dot(Pet& pet, float way, const PetSurroundings& around) {
    const float distance = std::fabs(way);
    if (distance > 16) pet.facing = facing_to(0, way);
    // On its feet it runs beyond 68, leaps from there down to 16 and catches the dot within 16. In
    // the air none of these apply and it just keeps the hop pose.
    if (around.standing && distance > 68) {
        pet.action = PetAction::Walk;
        pet.mood = Mood::Startled;
        pet.beat_overlay = {.kind = PoseOverlayKind::Run};
        // The floor keeps slow species quick enough: a pace of 1 gives 102.6 and is raised to 115,
        // a pace of 2 gives 205.2 and stays.
        pet.vx = std::max(companion_profile(pet.species).pace * 38 * 2.7f, 115.0f) * pet.facing;
        pet.x += pet.vx * around.dt;
        pet.anim_clock += 18 * around.dt;
        return;
    }
    if (around.standing && distance <= 16) {
        enter(pet, RedDotPhase::Caught);
        pet.vx = 0;
        pet.squash = 0.75f;
        pet.action = PetAction::Sprawl;
        pet.mood = Mood::Startled;
        pet.show_emote(EmoteKind::Question, 0, 0.8f);
        around.cues.push_back(SoundCue::Pop);
        return;
    }
    if (around.standing) {
        constexpr float flight = 39.0f / 68;  // s in the air
        pet.vy = -195;
        // Distance over flight time, so the leap covers just the way to the dot: 34 away gives
        // about 59.
        pet.vx = clamp_to(way / flight, -220, 220);
        around.cues.push_back(SoundCue::Whoosh);
    }
    pet.action = PetAction::Hop;
    pet.mood = Mood::Laughing;
    pet.beat_overlay = {};
    pet.anim_clock += 12 * around.dt;
}

}  // namespace

void Pet::set_red_dot(float dot_x, float dot_y, bool on) {
    if (!on || !std::isfinite(dot_x) || !std::isfinite(dot_y) || !active || carried || in_scene || flung ||
        tumble_left > 0) {
        stop_chase(*this);
        return;
    }
    const bool in_reach = std::fabs(dot_x - x) <= reach_x && (y <= 0 || std::fabs(dot_y - y) <= reach_y);
    if (!hunts(species)) {
        // Once it stands, it is no longer asleep by its action. With red_dot_active off,
        // stop_chase returns before it clears look_at, so the glance at the dot survives.
        if (in_reach && dozes(*this)) {
            drop_everything_for_it(*this);
            action = PetAction::Stand;
            mood = Mood::Curious;
            look_at = Vec2{dot_x, dot_y};
        }
        stop_chase(*this);
        return;
    }
    if (!in_reach) {
        stop_chase(*this);
        return;
    }
    // Only the first call of a chase resets the phase; later ones just move the dot.
    if (!red_dot_active) {
        drop_everything_for_it(*this);
        was_resting = false;
        shake_off_left = 0;
        red_dot_phase = RedDotPhase::Crouch;
        red_dot_timer = 0;
    }
    red_dot_active = true;
    red_dot_x = dot_x;
    red_dot_y = dot_y;
}

bool red_dot_in_reach(const Pet& pet) {
    return pet.red_dot_active && pet.action != PetAction::Sleep && hunts(pet.species) &&
           std::fabs(pet.red_dot_x - pet.x) <= reach_x && std::fabs(pet.red_dot_y - pet.y) <= reach_y;
}

void chase_red_dot(Pet& pet, const PetSurroundings& around) {
    const float way = pet.red_dot_x - pet.x;
    pet.red_dot_timer += around.dt;
    pet.look_at = Vec2{pet.red_dot_x, pet.red_dot_y};
    switch (pet.red_dot_phase) {
        case RedDotPhase::Crouch:
            pet.vx = 0;
            if (std::fabs(way) > 2) pet.facing = facing_to(0, way);
            pet.action = PetAction::Crouch;
            pet.mood = Mood::Startled;
            pet.beat_overlay = {};
            pet.anim_clock += 10 * around.dt;
            // The timer already holds this step, so with even steps only the first passes: 1 dt is
            // below 1.5 dt, 2 dt is not.
            if (pet.red_dot_timer <= 1.5f * around.dt) {
                pet.show_emote(EmoteKind::Exclaim, 0, 1);
                around.cues.push_back(SoundCue::Pip);
            }
            if (pet.red_dot_timer >= 0.36f) enter(pet, RedDotPhase::Run);
            break;
        case RedDotPhase::Run:
            run_after_dot(pet, way, around);
            break;
        case RedDotPhase::Caught:
            if (!around.standing) break;
            // Wider than the 16 that count as a catch, so a slightly trembling dot doesn't restart
            // the chase.
            if (std::fabs(way) > 36) {
                enter(pet, RedDotPhase::Crouch);
                break;
            }
            pet.vx = 0;
            pet.action = pet.red_dot_timer < 0.25f ? PetAction::Sprawl : PetAction::Crouch;
            pet.mood = Mood::Startled;
            pet.anim_clock += 4 * around.dt;
            break;
    }
}
