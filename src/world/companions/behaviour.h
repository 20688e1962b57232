#pragma once

#include "world/companions/pet.h"

#include <cstdint>
#include <initializer_list>
#include <span>
#include <vector>

// What the parts of a companion's life ask of each other. Places and speeds are unit px, x from the left edge of the
// companion's monitor.

// What it meets in one frame.
struct PetSurroundings {
    float dt = 0;
    float width = 0;      // of its monitor
    float ground_y = 0;   // under it: the snow, or what it was put on
    float surface_y = 0;  // that it stands on or falls to: the ground or the top of a window
    bool standing = false;
    std::span<const SurfaceSpan> windows;
    Vec2 pointer;  // NaN while it is nowhere
    float pointer_speed = 0;
    std::vector<Particle>& particles;
    std::vector<SoundCue>& cues;

    // It turns back here and at `pet_left_end`.
    float right_end() const;
};
inline constexpr float pet_left_end = 36;

// The facing that looks there.
constexpr float facing_to(float from, float to) {
    return to >= from ? 1.0f : -1.0f;
}

// Chance, 0..1, from a generator of its own.
float roll(uint32_t& state);

// Down to 0.
void count_down(float& timer, float dt);

// Windows and ways.
const SurfaceSpan* find_window(std::span<const SurfaceSpan> windows, WindowHandle handle);
void find_footing(const Pet& pet, PetSurroundings& around);
void fall(Pet& pet, const PetSurroundings& around);
bool is_climbing(const Pet& pet);
bool start_climb(Pet& pet, const PetSurroundings& around);
void climb(Pet& pet, const PetSurroundings& around);
bool leave_window_top(Pet& pet, const PetSurroundings& around);
void stay_on_window_top(Pet& pet, const PetSurroundings& around);

// Moves it by its speed, slower the closer the next figure is; true when that stops it. `as_it_is` keeps its pose.
bool advance_walk(Pet& pet, float dt, bool may_turn, bool as_it_is);

// True when it has arrived.
bool walk_to_step(Pet& pet, float x, float speed, float dt);

// Small performances between the beats.
void start_landing_tumble(Pet& pet, const PetSurroundings& around);
void tumble(Pet& pet, const PetSurroundings& around);
void fidget(Pet& pet, const PetSurroundings& around, bool clock_ran);

// Its story.
Beat current_beat(const Pet& pet);
void act_out_story(Pet& pet, const PetSurroundings& around);
void restart_story(Pet& pet);
void forget_story(Pet& pet);

// Turns the page when one of these is due.
void skip_story_step(Pet& pet, std::initializer_list<Beat> beats);

// The little dragon keeps itself in the air; false when it doesn't hover.
bool hover(Pet& pet, const PetSurroundings& around);

// Takes it out of whatever it does.
void interrupt(Pet& pet);

// Pointer and laser dot.
void notice_pointer(Pet& pet, const PetSurroundings& around);
void hang_from_pointer(Pet& pet, const PetSurroundings& around);
bool red_dot_in_reach(const Pet& pet);
void chase_red_dot(Pet& pet, const PetSurroundings& around);

// One frame of its own little play.
void play_step(Pet& pet, const PetSurroundings& around);

// A bit of what falls from the sky in that weather.
void spawn_pet_effect(WeatherEffect style, Vec2 place, Vec2 velocity, std::vector<Particle>& particles);

// A fan of them, rising.
void scatter_sparkles(Pet& pet, Vec2 place, int count, std::vector<Particle>& particles);

// Water from under its feet.
void splash(Pet& pet, float y, int count, SoundCue cue, std::vector<Particle>& particles, std::vector<SoundCue>& cues);
