#pragma once

#include "base/num.h"
#include "world/companions/behaviour.h"

#include <algorithm>

// One frame of a companion's play by itself: a row of phases, told by `phase` and `phase_time`.
struct Solo {
    Pet& pet;
    SoloPlay& play;
    const PetSurroundings& around;
    Span range;  // where it may stand

    float time() const { return play.phase_time; }
    float dt() const { return around.dt; }
    float chance() const { return roll(pet.rng); }
    bool starts() const { return play.phase == 0 && play.phase_time <= 1.5f * around.dt; }
    bool ends(float length) const {
        if (play.phase_time < length) return false;
        ++play.phase;
        play.phase_time = 0;
        return true;
    }

    void show(PetAction action, Mood mood, float clock_rate = 0) const {
        pet.action = action;
        pet.mood = mood;
        pet.anim_clock += clock_rate * around.dt;
    }
    // In the air it hops, whatever it does when it stands.
    void land(PetAction action, Mood mood, float clock_rate = 0) const {
        show(around.standing ? action : PetAction::Hop, mood, clock_rate);
    }
    void watch(Vec2 place) const { pet.look_at = place; }
    void cue(SoundCue sound) const { around.cues.push_back(sound); }

    void stand_at(float x) const { pet.x = clamp_to(x, range.x0, range.x1); }
    void go(float speed) const {
        pet.vx = speed * pet.facing;
        stand_at(pet.x + pet.vx * around.dt);
    }
    float walking_speed() const { return companion_profile(pet.species).pace * 38; }
    void hop(float up, float vx = 0) const {
        if (!around.standing) return;
        pet.vy = -up;
        pet.vx = vx;
    }

    // What flies in this weather.
    void effect(Vec2 place, Vec2 velocity) const { spawn_pet_effect(pet.weather, place, velocity, around.particles); }
    // All at once, to both sides.
    void burst(Vec2 place, int count, float wide, float rise, float more_rise) const {
        for (int i = 0; i < (play.quiet ? 4 : count); ++i) {
            effect(place, {wide * (chance() - 0.5f), -(rise + more_rise * chance())});
        }
    }
    // So many a second.
    template <typename Spawn>
    void stream(float rate, float quiet_rate, Spawn spawn) const {
        play.particles_due += (play.quiet ? quiet_rate : rate) * around.dt;
        for (; play.particles_due >= 1; --play.particles_due) spawn();
    }
    // Snow from under its feet, backward.
    void throw_back(float rate, float quiet_rate, Vec2 slowest, Vec2 more) const {
        stream(rate, quiet_rate, [&] {
            effect({pet.x - 8 * pet.facing, play.ground_y - 2},
                   {-(slowest.x + more.x * chance()) * pet.facing, -(slowest.y + more.y * chance())});
        });
    }
};

// With what lies or falls there.
void watch_flake(const Solo& solo);
void feel_flake_on_nose(const Solo& solo);
void pounce_on_ball(const Solo& solo);
void dig_hole(const Solo& solo);
void find_puddle(const Solo& solo);
void roll_snowball(const Solo& solo);
void take_snow_shower(const Solo& solo);
void catch_fish(const Solo& solo);
void roll_in_snow(const Solo& solo);
