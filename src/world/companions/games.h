#pragma once

#include "base/num.h"
#include "world/companions/behaviour.h"
#include "world/companions/pet_director.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <span>
#include <vector>

// One frame of what companions play together: a row of beats, told by `beat` and `beat_time`. Places are unit px.
struct Game {
    GroupPlay& play;
    std::array<Pet*, 3> cast;  // null beyond those who play
    Fox* fox;                  // only in its own games
    float fox_ground;
    float dt;
    std::vector<Particle>& particles;
    std::vector<SoundCue>& cues;

    Pet& a() const { return *cast[0]; }
    Pet& b() const { return *cast[1]; }

    // The beat.
    float time() const { return play.beat_time; }
    bool starts() const { return play.prev_beat_time <= 0; }
    bool passes(float moment) const { return play.beat_time >= moment && play.prev_beat_time < moment; }
    bool every(float seconds) const {
        return std::floor(play.beat_time / seconds) > std::floor(play.prev_beat_time / seconds);
    }
    void next_beat() const {
        ++play.beat;
        play.beat_time = play.prev_beat_time = 0;
    }
    bool ends(float length) const {
        if (play.beat_time < length) return false;
        next_beat();
        return true;
    }

    // The stage.
    float left() const { return play.stage_left + 42; }
    float right() const { return std::max(play.stage_right - 42, left()); }
    float on_stage(float x) const { return clamp_to(x, left(), right()); }

    // Turns the play round when somebody who runs its way comes that near to an end.
    void turn_at_ends(float x, float margin) const {
        if (play.facing > 0 ? x >= right() - margin : x <= left() + margin) play.facing = -play.facing;
    }

    // Walks there, faster when `due` would come too early; true once it has arrived.
    bool walk(Pet& pet, float x, float speed, float due = 0) const {
        constexpr float fastest = 380;
        const float target = on_stage(x);
        const float left_over = due - play.beat_time;
        if (left_over > dt) speed = std::max(speed, std::min(std::fabs(target - pet.x) / left_over, fastest));
        return walk_to_step(pet, target, speed, dt);
    }

    // The same, and faces a side there.
    bool take_place(Pet& pet, float x, float speed, float due, float facing) const {
        const bool arrived = walk(pet, x, speed, due);
        if (arrived) pet.facing = facing;
        return arrived;
    }

    // Stays at a place that may move; whoever isn't there yet slides the rest of the way.
    void keep_at(Pet& pet, float x) const {
        constexpr float fastest = 240;
        const float way = on_stage(x) - pet.x;
        pet.x += clamp_to(way, -fastest * dt, fastest * dt);
    }

    // Trots after a place that moves.
    void follow(Pet& pet, float x, float speed) const {
        const float way = on_stage(x) - pet.x;
        pet.facing = std::fabs(way) > 2 ? facing_to(0, way) : play.facing;
        pet.x += clamp_to(way, -speed * dt, speed * dt);
    }

    void run(Pet& pet, float speed, float facing) const {
        pet.facing = facing;
        pet.x += clamp_to(on_stage(pet.x + speed * facing * dt) - pet.x, -speed * dt, speed * dt);
    }

    // Between two who face each other; those with a long nose keep `noses` px more than none between them.
    float apart(float distance, float noses) const { return std::max(distance, elbow_room(a(), b()) + noses); }
    static float elbow_room(const Pet& one, const Pet& other) {
        return (companion_profile(one.species).personal_width + companion_profile(other.species).personal_width) / 2;
    }

    // What they show.
    void show(Pet& pet, PetAction action, Mood mood, float clock_rate = 0) const {
        pet.action = action;
        pet.mood = mood;
        pet.anim_clock += clock_rate * dt;
    }
    void face_each_other() const {
        a().facing = facing_to(a().x, b().x);
        b().facing = -a().facing;
    }
    void watch(Pet& pet, float x, float height) const { pet.look_at = Vec2{x, play.ground_y - height}; }
    static void lean(Pet& pet, float tilt, float forward, float down) {
        pet.play_overlay = {PoseOverlayKind::Lean, 0, tilt, forward, down};
    }

    // Off the ground, wherever it is, or only when it stands there.
    static void leap(Pet& pet, float up, float vx = 0) {
        pet.vx = vx;
        pet.vy = -up;
    }
    static void hop(Pet& pet, float up) {
        if (pet.vy == 0) leap(pet, up);
    }

    void cue(SoundCue sound) const { cues.push_back(sound); }
    void puff(Vec2 place, Vec2 velocity) const {
        particles.push_back(make_burst_particle(place.x, place.y, velocity.x, velocity.y, source_puff, 0));
    }
    void heart(float x, float height) const { particles.push_back(spawn_heart(x, play.ground_y - height)); }

    // A ring of snow, upward.
    void burst(Vec2 place, int count, float wide, float start, float high) const {
        for (int i = 0; i < count; ++i) {
            const float angle = two_pi * static_cast<float>(i) / static_cast<float>(count);
            puff(place, {wide * std::cos(angle), -start - high * std::fabs(std::sin(angle))});
        }
    }
};

// Where each game can be found: running, resting, teasing, with the fox.
void play_tag(const Game& game);
void play_follow_the_leader(const Game& game);
void play_gift_race(const Game& game);
void play_walk_together(const Game& game);

void play_orb_nap(const Game& game);
void play_nuzzle(const Game& game);
void play_stretch_together(const Game& game);
void play_contagious_yawn(const Game& game);
void play_back_to_back(const Game& game);
void play_wake_up_boop(const Game& game);

void play_pounce_surprise(const Game& game);
void play_tug_of_war(const Game& game);
void play_tickle(const Game& game);

void play_fox_sneak_pounce(const Game& game);
void play_fox_snowball_toss(const Game& game);

// Who plays, as indices of the companions.
struct Players {
    std::array<size_t, 3> cast{};
    size_t count = 0;
};

// False when somebody isn't free: then nothing has changed.
bool start_group_play(PetDirector& director, GroupPlayKind kind, const Players& players, std::span<Pet> pets,
                      std::span<const StageSpan> spans, Fox* fox);

// One frame of the group play, if one runs.
void step_group_play(GroupPlay& play, std::span<Pet> pets, Fox* fox, float fox_ground, float dt,
                     std::vector<Particle>& particles, std::vector<SoundCue>& cues);

StageSpan span_of(std::span<const StageSpan> spans, size_t index);

// What the director has decided for a companion on its own.
void start_solo_play(Pet& pet, SoloPlayKind kind, const StageSpan& span, float facing, Vec2 target, bool quiet);

// It stops what it does; its story goes on there later.
void put_story_aside(Pet& pet);
