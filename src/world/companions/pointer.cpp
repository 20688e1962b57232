/*
 * Turns petting, grabbing, throwing, calls, greetings and a falling icicle into new state on a
 * pet. pick_up sets carried and dragging and stores where the pet was gripped; hang_from_pointer
 * then moves it with the pointer, and fling or set_down ends the hold. Short reactions are written
 * straight into action and the held expression, longer ones are left in interjected as a
 * StoryStep. go_to, look_toward, the icicle and the greetings turn away a pet that is busy or
 * carried.
 */
#include "base/num.h"
#include "base/vectors.h"
#include "world/companions/behaviour.h"
#include "world/companions/spacing.h"

#include <algorithm>
#include <cmath>

// What the user does to companions, and what catches their attention.

namespace {

constexpr float handled_nap_block = 12;  // s after being handled without a nap at night
constexpr float greeting_nap_block = 15;

void face(Pet& pet, float x) {
    pet.facing = facing_to(pet.x, x);
}

// hang_from_pointer shows held_expression for as long as expression_hold is above 0, so a held
// face outranks the mood of the moment.
void hold_face(Pet& pet, Mood mood, float seconds) {
    pet.held_expression = mood;
    pet.expression_hold = seconds;
}

void forget_red_dot(Pet& pet) {
    pet.red_dot_active = false;
    pet.red_dot_phase = RedDotPhase::Crouch;
    pet.red_dot_timer = 0;
}

// startle_cooldown keeps one fast sweep of the pointer from setting this off on each frame, as
// notice_pointer waits for it to run out.
void jump_in_fright(Pet& pet, const PetSurroundings& around) {
    pet.clear_play();
    pet.startle_cooldown = 3.5f;
    pet.sweat = 1;
    pet.show_emote(EmoteKind::Exclaim, 0, 1);
    if (pet.species == Species::Hedgehog) {
        hold_face(pet, Mood::Startled, 0.25f);
        // From the pointer towards the pet, so it faces away: pointer at 100, pet at 140 gives the
        // direction of +40.
        pet.beat_start_facing = facing_to(around.pointer.x, pet.x);
        pet.interjected = StoryStep{Beat::RollBall};
        pet.beat_started = false;
    } else {
        hold_face(pet, Mood::Startled, 0.9f);
        // Only near the ground, or a fright in mid-air would give it a second jump; y grows
        // downwards, so negative is up.
        if (std::fabs(pet.y - around.ground_y) < 2) pet.vy = -190;
    }
    pet.squash = 0.6f;
    around.cues.push_back(SoundCue::Pip);
}

void enjoy_petting(Pet& pet, float head_y, const PetSurroundings& around) {
    pet.clear_play();
    // Petting calls this on each frame, and only the first finds no love still held, so the sound
    // comes once.
    if (pet.expression_hold <= 0.05f || pet.held_expression != Mood::InLove) {
        around.cues.push_back(SoundCue::Pip);
        if (pet.action == PetAction::Sleep) pet.beat_left = 0;
    }
    hold_face(pet, Mood::InLove, 1.2f);
    pet.petting_tick += around.dt;
    // At 0.016 s a frame the sum first passes 0.45 on the 29th, so a heart rises about twice a
    // second.
    if (pet.petting_tick <= 0.45f) return;
    pet.petting_tick = 0;
    around.particles.push_back(spawn_heart(pet.x + 16 * (roll(pet.rng) - 0.5f), head_y - 18));
}

// Neither taken nor busy with itself.
bool is_approachable(const Pet& pet) {
    return pet.active && !pet.carried && !pet.busy() && !pet.play && !pet.reacting();
}

// Leaves interjected alone: callers set or clear it afterwards, and the cleared beat_started lets
// the next beat begin afresh.
void stop_beat(Pet& pet) {
    pet.beat_overlay = {};
    pet.beat_effect.reset();
    pet.beat_prop.reset();
    pet.marker.reset();
    pet.stretch_amount = 0;
    pet.beat_started = false;
}

bool begin_greeting(Pet& pet, Beat beat) {
    // Tested before anything is written, so a refused greeting leaves the pet as it was.
    if (!is_approachable(pet) || pet.red_dot_active || pet.perch || pet.climb) return false;
    pet.was_resting = pet.action == PetAction::LieAwake || pet.action == PetAction::Sleep;
    pet.nap_block = greeting_nap_block;
    skip_story_step(pet, {Beat::Nap});
    stop_beat(pet);
    pet.look_at.reset();
    pet.vx = 0;
    pet.interjected = StoryStep{beat};
    return true;
}

}  // namespace

// petting_time grows by dt while a slow pointer is near the head and shrinks twice as fast
// otherwise, so 0.5 s of petting and 0.2 s away leave 0.1 s. Joy shows between 0.6 and 12 s.
void notice_pointer(Pet& pet, const PetSurroundings& around) {
    constexpr float had_enough = 12;  // s; a pointer left lying about must not keep it for ever
    const float head_y = pet.feet_y(around.ground_y) - companion_profile(pet.species).head_height;
    const float distance = length_of(around.pointer - Vec2{pet.x, head_y});
    // The last test leans on the order of PetAction: Climb and what is declared after it count as
    // not free.
    const bool free = !pet.flung && pet.tumble_left <= 0 && !pet.red_dot_active && !pet.climb &&
                      !in_daily_moment(pet) && pet.action < PetAction::Climb;
    if (free && around.pointer_speed > 950 && distance < 95 && pet.startle_cooldown <= 0 &&
        pet.action != PetAction::Sleep) {
        jump_in_fright(pet, around);
    }
    if (free && distance < 42 && around.pointer_speed < 260) {
        pet.petting_time += around.dt;
    } else if (pet.petting_time >= had_enough) {
        // Straight to zero, for a gradual fall from 12 would pass through the range of joy again
        // and bring hearts for 5.7 s with the pointer gone.
        pet.petting_time = 0;
    } else {
        pet.petting_time = std::max(pet.petting_time - 2 * around.dt, 0.0f);
    }
    if (free && pet.petting_time > 0.6f && pet.petting_time < had_enough) enjoy_petting(pet, head_y, around);
}

void hang_from_pointer(Pet& pet, const PetSurroundings& around) {
    const float dt = around.dt;
    pet.clear_play();
    pet.in_group_play = false;
    pet.play_overlay = pet.beat_overlay = {};
    pet.beat_effect.reset();
    pet.beat_prop.reset();
    pet.red_dot_active = false;
    pet.perch.reset();
    pet.climb.reset();
    pet.hopping = false;
    pet.climb_pause = 0;
    pet.perch_time = 0;
    pet.carried_time += dt;
    pet.vx = pet.vy = 0;
    if (pet.dragging && std::isfinite(around.pointer.x)) {
        const Vec2 wanted = around.pointer + pet.grab_offset;
        // The max keeps the upper bound from falling below the lower: a width of 50 would give 18,
        // under the 32 on the left.
        const Vec2 place{clamp_to(wanted.x, 32, std::max(around.width - 32, 32.0f)),
                         clamp_to(wanted.y, 48, std::max(around.ground_y, 48.0f))};
        // Speed comes from the way moved in this frame. The floor caps the factor at 125, so a
        // very short or zero dt can't blow it up.
        const float per_second = 1 / std::max(dt, 0.008f);
        pet.vx = (place.x - pet.x) * per_second;
        pet.vy = (place.y - pet.y) * per_second;
        pet.x = place.x;
        pet.y = place.y;
        if (std::fabs(pet.vx) > 12) pet.facing = facing_to(0, pet.vx);
    }
    pet.action = PetAction::Dangle;
    pet.anim_clock = wrap_phase(pet.anim_clock + 10 * dt);
    pet.look = mix(pet.look, {0, 0.8f}, std::min(6 * dt, 1.0f));
    pet.mood = pet.expression_hold > 0   ? pet.held_expression
               : std::fabs(pet.vx) > 45  ? Mood::Laughing
               : pet.carried_time > 1.4f ? Mood::Grumpy
                                         : Mood::Startled;
    // With the running change finished and Dangle noted as seen, settle finds nothing to blend and
    // the pose shows at once.
    pet.stance_change.finish();
    pet.stance_seen.action = PetAction::Dangle;
}

bool Pet::pick_up(Vec2 pointer, float ground_y, std::vector<Particle>& particles, std::vector<SoundCue>& cues) {
    const float feet = feet_y(ground_y);
    // Feet at 700 can be gripped from y 628 to 708, and up to 34 to either side.
    const bool hit = std::fabs(pointer.x - x) <= 34 && pointer.y >= feet - 72 && pointer.y <= feet + 8;
    if (!active || !hit) return false;
    nap_block = handled_nap_block;
    was_resting = false;
    skip_story_step(*this, {Beat::Nap});
    interrupt(*this);
    forget_red_dot(*this);
    carried = dragging = true;
    falling = flung = false;
    vx = vy = 0;
    carried_time = 0;
    throw_velocity = {};
    tumble_left = 0;
    tumble_stage = 0;
    stunned_left = 0;
    dizzy_left = 0;
    action = PetAction::Wobbling;
    // Feet minus pointer, added back on each frame of the drag, so the pet doesn't leap to the
    // cursor.
    grab_offset = Vec2{x, feet} - pointer;
    squash = 0.85f;
    hold_face(*this, Mood::Startled, 0.45f);
    sweat = 0.8f;
    cues.push_back(SoundCue::Pip);
    for (int i = 0; i < 6; ++i) {
        const Vec2 side = turned({1, 0}, static_cast<float>(i) * pi / 3);
        spawn_pet_effect(WeatherEffect::Snow, Vec2{x, feet - 28} + side * 10, {55 * side.x, 35 * side.y - 45},
                         particles);
    }
    return true;
}

void Pet::fling(float throw_vx, float throw_vy) {
    if (!active) return;
    // What isn't finite counts as 0, since clamping can't be relied on for NaN. A throw of 1500 to
    // the right becomes 900.
    throw_velocity = {std::isfinite(throw_vx) ? clamp_to(throw_vx, -900, 900) : 0.0f,
                      std::isfinite(throw_vy) ? clamp_to(throw_vy, -800, 600) : 0.0f};
    interrupt(*this);
    forget_red_dot(*this);
    carried = dragging = false;
    carried_time = 0;
    vx = throw_velocity.x;
    vy = throw_velocity.y;
    if (std::fabs(vx) > 5) facing = facing_to(0, vx);
    release_y = y;
    falling = flung = true;
    tumble_left = 0;
    tumble_stage = 0;
    expression_hold = 0;
    dizzy_left = 0;
    stunned_left = 0;
    shake_off_left = 0;
    squash = 0.75f;
    action = PetAction::Hop;
    mood = Mood::Startled;
}

void Pet::set_down(float ground_y) {
    carried = dragging = false;
    carried_time = 0;
    vy = 0;
    squash = 0.7f;
    release_y = y;
    // With the ground at 700, a y of 690 starts a fall and 697 doesn't.
    falling = y > 0 && ground_y - y > 4;
    if (action != PetAction::Wobbling && action != PetAction::Dangle) return;
    action = PetAction::Stand;
    mood = Mood::Content;
}

void Pet::go_to(float target) {
    if (!std::isfinite(target) || !active || carried || busy()) return;
    clear_play();
    stop_beat(*this);
    climb.reset();
    expression_hold = 0;
    skip_story_step(*this, {Beat::Think, Beat::Pout, Beat::Nap});
    // Near enough to be there already: it is glad on the spot, and a step still in interjected is
    // dropped.
    if (std::fabs(target - x) <= 14) {
        interjected.reset();
        vx = 0;
        look_at.reset();
        action = PetAction::Hop;
        mood = Mood::InLove;
        hold_face(*this, Mood::InLove, 1.6f);
        emote_kind = last_emote_kind = EmoteKind::Heart;
        emote_age = 0;
        emote_duration = 1.6f;
        return;
    }
    face(*this, target);
    emote_kind = EmoteKind::None;
    action = PetAction::Walk;
    mood = Mood::Content;
    // 55.1 times pace, but at least 52: pace 0.7 gives 38.6 and so 52, pace 1.2 gives 66. face
    // must come first, as facing sets the sign.
    vx = std::max(companion_profile(species).pace * 38 * 1.45f, 52.0f) * facing;
    interjected = StoryStep{Beat::ChaseTreat};
    beat_target_x = target;
}

// Only the sideways distance to the icicle is limited, to 68; its height just decides where the
// pet looks.
bool Pet::notice_falling_icicle(Vec2 icicle, float ground_y) {
    const bool finite = std::isfinite(icicle.x) && std::isfinite(icicle.y) && std::isfinite(ground_y);
    const bool in_sight = finite && std::fabs(icicle.x - x) <= 68 && std::fabs(feet_y(ground_y) - ground_y) <= 6;
    if (!in_sight || !is_approachable(*this) || perch || ground_override || icicle_cooldown > 0 ||
        action == PetAction::Sleep) {
        return false;
    }
    if (std::fabs(icicle.x - x) > 2) face(*this, icicle.x);
    vx = 0;
    look_at = icicle;
    squash = 0.35f;
    icicle_cooldown = 12;
    action = PetAction::LookUp;
    hold_face(*this, Mood::Startled, 0.7f);
    show_emote(EmoteKind::Exclaim, 0, 0.9f);
    return true;
}

void Pet::look_toward(float target) {
    if (busy() || carried) return;
    face(*this, target);
    hold_face(*this, Mood::InLove, 1.4f);
    show_emote(EmoteKind::Heart, 0, 1.3f);
    // A pet that is already rising keeps its speed.
    if (vy >= 0) vy = -150;
}

bool Pet::welcome_back(float target) {
    // The target is tested first, because begin_greeting already changes the pet.
    if (!std::isfinite(target) || !begin_greeting(*this, Beat::WelcomeBack)) return false;
    beat_target_x = target;
    return true;
}

bool Pet::morning_routine() {
    return begin_greeting(*this, Beat::MorningRoutine);
}
