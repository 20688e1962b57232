/*
 * The steps from which the beats are put together: poses, stages, chance, particles and places.
 * They work on the pet and its surroundings for a single frame of `around.dt` seconds. What has to
 * outlast the frame, such as the stage and its age, is kept in the pet.
 */
#include "world/companions/beats.h"

#include "base/num.h"

#include <algorithm>

void BeatFrame::face_inward() {
    if (pet.x < 120) {
        pet.facing = 1;
    } else if (pet.x > around.width - 120) {
        pet.facing = -1;
    }
}

void BeatFrame::show(PetAction action, Mood mood, float clock_rate) {
    pet.action = action;
    pet.mood = mood;
    pet.anim_clock += clock_rate * around.dt;
}

void BeatFrame::bend(PoseOverlayKind kind, float a, float b, float c) {
    pet.beat_overlay = {.kind = kind, .a = a, .b = b, .c = c};
}

void BeatFrame::hold_face(Mood mood, float seconds) {
    pet.held_expression = mood;
    pet.expression_hold = seconds;
}

void BeatFrame::emote(EmoteKind kind, float seconds) {
    pet.show_emote(kind, 0, seconds);
}

void BeatFrame::cue(SoundCue sound) {
    around.cues.push_back(sound);
}

void BeatFrame::open_umbrella(float tilt, float splashing) {
    bend(PoseOverlayKind::RainSway, tilt);
    pet.beat_prop = BeatProp{.kind = BeatPropKind::Umbrella, .a = tilt, .b = splashing};
}

void BeatFrame::walk(Mood mood, float clock_rate, float blocked_rate, bool may_turn) {
    pet.action = PetAction::Walk;
    pet.mood = mood;
    const bool blocked = advance_walk(pet, around.dt, may_turn, false);
    pet.anim_clock += (blocked ? blocked_rate : clock_rate) * around.dt;
}

float BeatFrame::spring(float least, float most) const {
    return clamp_to(profile.hop, least, most);
}

bool BeatFrame::opening() const {
    // The age is one dt in the first frame and two in the second, so 1.5 tells them apart despite
    // rounding.
    return pet.beat_elapsed <= 1.5f * around.dt;
}

bool BeatFrame::passes(float moment) const {
    // With a dt of 0.016 and a moment of 0.5, only the frame at 0.512 passes: the one before it
    // was at 0.496.
    return pet.beat_elapsed >= moment && pet.beat_elapsed - around.dt < moment;
}

void BeatFrame::next_stage() {
    ++pet.beat_stage;
    pet.beat_elapsed = 0;
}

bool BeatFrame::only_once() {
    // The stage itself is the mark, so a beat that uses this cannot count stages as well.
    if (pet.beat_stage > 0) return false;
    pet.beat_stage = 1;
    return true;
}

void BeatFrame::wait() {
    pet.beat_left += around.dt;
}

void BeatFrame::play_to_stage(uint8_t last, float patience) {
    // Before the last stage the beat may overrun by `patience` seconds; with `endless` it cannot
    // end there. From the last stage on `over` stays as it was.
    if (pet.beat_stage < last) over = pet.beat_left <= -patience;
}

float BeatFrame::random() {
    return roll(pet.rng);
}

float BeatFrame::random(Spread spread) {
    return spread.low + spread.more * random();
}

bool BeatFrame::now_and_then(float per_second) {
    // A rate of 22 at a dt of 0.016 gives a chance of 0.35 in this frame, and at most one hit.
    return around.dt * per_second > random();
}

void BeatFrame::puff(Vec2 place, Vec2 velocity) {
    spawn_pet_effect(pet.weather, place, velocity, around.particles);
}

void BeatFrame::burst(int count, Vec2 place, float width, Spread up) {
    for (int i = 0; i < count; ++i) {
        const float vx = (random() - 0.5f) * width;
        puff(place, {vx, -random(up)});
    }
}

void BeatFrame::spray(int count, Vec2 place, Spread ahead, Spread up) {
    for (int i = 0; i < count; ++i) {
        const float vx = random(ahead) * pet.facing;
        puff(place, {vx, -random(up)});
    }
}

void BeatFrame::sparkles(Vec2 place, int count) {
    scatter_sparkles(pet, place, count, around.particles);
}

void BeatFrame::splashes(int count, SoundCue sound) {
    splash(pet, around.surface_y, count, sound, around.particles, around.cues);
}

Vec2 BeatFrame::muzzle() const {
    return pet_head_anchor(pet, around.surface_y);
}

float BeatFrame::head_top() const {
    return pet.feet_y(around.surface_y) - companion_profile(pet.species).head_height;
}

float BeatFrame::clamped(float x, float margin) const {
    // In a narrow world the upper bound would fall below the lower: width 80 and margin 48 give 48
    // for both.
    return clamp_to(x, margin, std::max(around.width - margin, margin));
}

bool BeatFrame::has_flippers() const {
    return build_of(pet.species) == PetBuild::Bird;
}
