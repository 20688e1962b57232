#pragma once

#include "base/types.h"

#include <cstddef>
#include <cstdint>
#include <vector>

struct World;
struct Settings;
struct RestingLeaf;

enum class ParticleKind : uint8_t {
    Snowflake,
    Leaf,
    Petal,
    RainDrop,
    Streak,
    Chip,
    Heart,
    Confetti,
};

// Where a particle came from, when it wasn't a window. Above 0 it is that window's handle.
inline constexpr int64_t source_none = -1;
inline constexpr int64_t source_ground_leaf = -2;    // lifted off the ground; doesn't land there before `stamp`
inline constexpr int64_t source_snowball = -3;       // bits of a snowball, snow off a hit tree
inline constexpr int64_t source_fox_puff = -77;      // removed where it lands, leaves no snow
inline constexpr int64_t source_toss = -88;          // slingshot, trees, a flick of the pointer
inline constexpr int64_t source_snowman_bits = -96;  // off a hit snowman
inline constexpr int64_t source_build_puff = -97;    // balls landing, rolling or stacked
inline constexpr int64_t source_icon_snow = -98;     // off an icon cap, or scooped; not on a cap before `stamp`
inline constexpr int64_t source_puff = -99;          // companions, visitors, scenes; as source_fox_puff

// Everything small that falls, flies or glitters. Which fields count depends on the kind.
struct Particle {
    uint8_t layer = 0;  // 0 far, 1 middle, 2 near; for drawing
    int64_t source = source_none;
    float x = 0;  // of a rain drop: its lower end
    float y = 0;
    float vx = 0;          // flakes, leaves, petals: current sideways speed, eased to the flow
    float vy = 0;          // flakes, leaves, petals: their own steady fall speed, which the flow never changes
    float fall_speed = 0;  // flakes, leaves, petals: current vertical speed; 0 = not set yet
    float size = 0;        // px; of a rain drop: its length
    float alpha = 0;
    float sway = 0;           // sideways px/s
    float sway_rate = 0;      // rad/s
    float phase = 0;          // look, glint and golden choice of a flake; wobble of others
    float wind_response = 0;  // share of the flow that moves it
    float angle = 0;
    float spin = 0;          // rad/s
    float flutter = 0;       // tumbling about the long axis
    float flutter_rate = 0;  // rad/s
    double stamp = 0;        // world time until which it can't land where it came from
    float age = 0;
    float life = 0;      // of streaks, chips, hearts and confetti
    float response = 0;  // s, how slowly it follows the flow
    ParticleKind kind{};
    uint8_t variant = 0;          // colour; of a flake: 1 = may glint
    uint8_t shape = 0;            // outline of a leaf
    bool burst = false;           // heavy snow: falls, is drawn in front, leaves fixed amounts
    bool passes_windows = false;  // in front of them
};

// No spawner adds to so many in the world.
inline constexpr size_t most_particles = 1600;

// The spawners that return a particle leave adding it to the caller.
Particle spawn_snowflake(size_t layer, float x, float y, bool passes_windows, float size_factor, float speed_factor);
Particle spawn_leaf(float x, float y, float size_factor, float speed_factor);
Particle spawn_petal(float x, float y, float size_factor, float speed_factor);
Particle spawn_rain_drop(float x, float y, float size_factor, float speed_factor);
Particle spawn_streak(float x, float y, float vx, float vy);
Particle spawn_chip(float x, float y, float vx, float vy);
std::vector<Particle> spawn_chip_burst(float x, float y, float inherited_vx, size_t count);
Particle spawn_heart(float x, float y);
Particle spawn_confetti(float x, float y, float vx, float vy);

// A lump of thrown snow.
Particle make_burst_particle(float x, float y, float vx, float vy, int64_t source, double stamp);

// Adds one, unless there are `most_particles`.
void spawn_burst_particle(World& world, float x, float y, float vx, float vy, int64_t source);

// How many flakes, leaves or drops the weather keeps in the air.
int weather_particle_count(const Settings& settings);

// One more of what the weather sends; `y` counts only when the first screen is filled.
void spawn_weather_particle(World& world, const Settings& settings, bool fill, float y);

// Positions and speeds of the particles from `start` on.
void scale_particles_from(std::vector<Particle>& particles, size_t start, float k);
