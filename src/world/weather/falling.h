#pragma once

#include "world/tick/tick.h"

// How particles move and where they end, for the weather alone.

// Snow, leaves, petals and rain; the others only fly.
constexpr bool is_weather(ParticleKind kind) {
    return kind <= ParticleKind::RainDrop;
}

// What the speed setting makes of a particle's own speed.
float fall_speed_factor(const Settings& settings);

// The air of this tick: what of the flow doesn't depend on the place.
struct Air {
    explicit Air(const World& world, const TickContext& tick);

    // Speed of the air at a point, and how much it lifts.
    Vec2 flow(float x, float y) const;

    const TickContext& tick;
    double time;
    std::array<float, 6> phases;  // rad
    float flutter_phase;
    Vec2 swirl_centre;
    float swirl;  // 0..1, strength of the snow globe
    Vec2 pointer_speed;
    float pointer_pace;
};

// False when the particle is done.
bool move_particle(Particle& particle, const Air& air);

// Tests what a falling particle has reached since `old`; true when it has landed there. Splashes go to `splashes`.
bool land_particle(World& world, const TickContext& tick, Particle& particle, Vec2 old,
                   std::vector<Particle>& splashes);

// Behind a window, below the screen or where no effects are wanted.
bool is_out_of_sight(const World& world, const TickContext& tick, const Particle& particle);
