#pragma once

#include "base/types.h"
#include "world/companions/behaviour.h"

#include <cstdint>
#include <limits>

// The beats, each a body that runs once a frame, and what they are made of.

// From `low` to `low + more`.
struct Spread {
    float low = 0;
    float more = 0;
};

// One frame of what a companion acts out. A beat runs through stages; `beat_elapsed` is the time in the stage.
struct BeatFrame {
    Pet& pet;
    const PetSurroundings& around;
    const CompanionProfile& profile;
    StoryStep step;
    float tempo = 1;            // slower at night
    float walk_speed = 0;       // px/s
    bool over = false;          // the beat ends with this frame; its body may say otherwise
    bool distractible = false;  // something else may come in between

    // Everyday beats.
    void begin_wander();
    void wander();
    void begin_think();
    void think();
    void search();
    void dig();
    void begin_celebrate();
    void celebrate();
    void sneeze();
    void pout();
    void munch();
    void nap();
    void chase_tail();
    void lie_belly_up();
    void scratch();
    void groom();
    void stretch();
    void shake();
    void wobble();
    void binky();
    void zoom();
    void pounce();
    void slide_on_belly();
    void begin_chase_treat();
    void chase_treat();

    // Of single species.
    void begin_catch_flakes();
    void catch_flakes();
    void begin_seek_cursor();
    void seek_cursor();
    void hunt_cursor();
    void chase_imagined_dot();
    void bristle();
    void run_from_snowball();
    void fly();
    void shake_antlers();
    void balance_acorn();
    void roll_as_ball();
    void try_fire();
    void hiccup();
    void hover_and_plop();
    void begin_sing();
    void sing();
    void kick_boots();

    // Of the weather and of greetings.
    void hop_in_puddle();
    void taste_petal();
    void begin_welcome();
    void welcome();
    void begin_morning();
    void begin_the_day();

    // What the beats are made of.
    void face_inward();
    void show(PetAction action, Mood mood, float clock_rate);
    void bend(PoseOverlayKind kind, float a = 0, float b = 0, float c = 0);
    void hold_face(Mood mood, float seconds);
    void emote(EmoteKind kind, float seconds);
    void cue(SoundCue sound);
    void open_umbrella(float tilt, float splashing);

    // Walks on its way; slower behind somebody, and may turn around.
    void walk(Mood mood, float clock_rate, float blocked_rate, bool may_turn);

    // How well the species jumps.
    float spring(float least, float most) const;

    // Stages.
    bool opening() const;             // in the first frame of a stage
    bool passes(float moment) const;  // in the frame in which the stage gets that old
    void next_stage();
    bool only_once();  // true once in a beat without stages
    void wait();       // the time of the beat stands still
    void play_to_stage(uint8_t last, float patience = 2);
    static constexpr float endless = std::numeric_limits<float>::infinity();

    // Chance and what flies about.
    float random();
    float random(Spread spread);
    bool now_and_then(float per_second);
    void puff(Vec2 place, Vec2 velocity);
    void burst(int count, Vec2 place, float width, Spread up);
    void spray(int count, Vec2 place, Spread ahead, Spread up);
    void sparkles(Vec2 place, int count);
    void splashes(int count, SoundCue sound);

    // Places.
    Vec2 muzzle() const;
    float head_top() const;
    float clamped(float x, float margin) const;
    bool has_flippers() const;
};
