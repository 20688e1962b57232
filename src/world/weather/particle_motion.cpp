/*
 * Moves the particles by one tick and takes out those that are done. particle_phase builds one Air
 * for the whole tick, with its phases reduced up front so that flow merely adds the place, and
 * move_particle picks the motion by kind. Weather is then offered to land_particle and tested for
 * being out of sight, while the other kinds may come to rest on the ground. y grows downwards, so
 * a positive vy falls.
 */
#include "base/num.h"
#include "world/queries.h"
#include "world/weather/falling.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr size_t bearable_particles = most_particles + 50;  // some add without asking
constexpr float heavy_gravity = 920.0f;
constexpr float full_swirl = 3.6f;  // s

// A steadily growing phase, reduced while it is still exact.
float phase_of(double value) {
    // The result lies within -pi..pi. Reducing in double matters because the time keeps growing,
    // and a float would lose the fraction that the sine needs.
    return static_cast<float>(std::remainder(value, 2.0 * std::numbers::pi));
}

// Streaks, chips and sparkles.
bool fly(Particle& p, float dt) {
    p.age += dt;
    // Written as a negation so that a NaN age or life ends the particle too.
    if (!(p.age < p.life)) return false;
    p.vy += (p.kind == ParticleKind::Confetti ? 322.0f : 736.0f) * dt;
    p.x += p.vx * dt;
    p.y += p.vy * dt;
    p.angle += p.spin * dt;
    p.flutter += p.flutter_rate * dt;
    // The fade depends on age alone: 0.3 s into a life of 1.2 s gives 0.75.
    p.alpha = clamp_to(1.0f - p.age / p.life, 0.0f, 1.0f);
    return true;
}

// On the ground they lie still until they are gone.
void come_to_rest(const World& world, Particle& p, float old_y) {
    constexpr float flake = 6;  // px by which one raises the snow under them at most
    const float ground = landing_ground_at(world, p.x, old_y);
    // What was already more than a flake below the ground before this step keeps falling instead
    // of being pulled up.
    if (old_y > ground + flake || p.y < ground) return;
    p.y = ground;
    // Gravity in fly starts again next tick, so a lying particle sinks a little and is put back
    // here each time.
    p.vx = p.vy = p.spin = p.flutter_rate = 0;
}

bool rise(Particle& p, const Air& air) {
    constexpr float shown = 0.6f;  // share of its life
    const float dt = air.tick.dt;
    p.age += dt;
    const float part = clamp_to(p.age / p.life, 0.0f, 1.0f);
    // The heart ends at 60% of its life, just as the alpha below reaches zero; halfway there, at
    // 30%, it is 0.5.
    if (!(part < shown)) return false;
    const float sway = std::sin(phase_of(air.time * static_cast<double>(p.sway_rate)) + p.phase);
    p.x += (0.5f * p.sway * sway + 0.5f * p.vx) * dt;
    p.y += 0.5f * p.vy * dt;
    p.alpha = clamp_to(1.0f - part / shown, 0.0f, 1.0f);
    return true;
}

void plummet(Particle& p, float dt) {
    const float size = std::max(p.size, 0.5f);
    const float terminal = 75.0f * size + 110.0f;
    // Drag balances gravity at the terminal speed, 260 px/s for size 2. fabs keeps the sign, so
    // drag also slows a rising particle, and the bound of -1 keeps a large overspeed from braking
    // harder than gravity pulls.
    p.vy += std::max(1.0f - std::fabs(p.vy) * p.vy / (terminal * terminal), -1.0f) * heavy_gravity * dt;
    // The bound at zero keeps a long tick from turning the sideways motion round.
    p.vx *= std::max(0.0f, 1.0f - (3.0f / size + 1.2f) * dt);
    if (p.size < 3.0f) {
        p.phase += (p.size + 3.0f) * dt;
        p.x += 16.0f / std::max(p.size, 0.8f) * std::sin(p.phase) * dt;
    }
    p.x += p.vx * dt;
    p.y += p.vy * dt;
}

// Flakes, leaves and petals follow the air, the lighter the quicker.
void drift(Particle& p, const Air& air) {
    const float dt = air.tick.dt;
    const bool tumbles = p.kind != ParticleKind::Snowflake;
    // vy stays the speed in still air and fall_speed is the actual one. Zero means that it has not
    // been set yet, so leaves and petals get their slower response here on their first tick.
    if (p.fall_speed == 0.0f) {
        p.fall_speed = p.vy;
        if (tumbles) p.response = 0.55f;
    }
    const Vec2 flow = air.flow(p.x, p.y);
    p.flutter += (1.0f + 0.35f * std::sin(3.1f * p.phase + air.flutter_phase)) * p.flutter_rate * dt;
    const float across = std::cos(p.flutter);
    const float along = 1.0f - across * across;

    // The exponential makes the approach independent of the tick length: with dt 0.016 and
    // response 0.25 the speed covers about 6% of the difference.
    const float follow = 1.0f - std::exp(-dt / std::max(p.response, 0.04f));
    p.vx += (flow.x * p.wind_response + p.sway * across - p.vx) * follow;
    // The flutter varies the fall between 0.82 and 1.12 times vy.
    const float fall = 0.75f * std::min(p.wind_response, 1.0f) * flow.y + (1.12f - 0.3f * along) * p.vy;
    // An updraught may lift, but within limits: at vy 60 the speed stops at -79 px/s.
    p.fall_speed = std::max(p.fall_speed + (fall - p.fall_speed) * follow, -0.65f * p.vy - 40.0f);

    p.x += p.vx * dt;
    p.y += p.fall_speed * dt;
    p.angle += p.spin * dt;
    if (tumbles) p.flutter += 0.6f * p.flutter_rate * dt;
}

// What leaves the screens at one side comes back at the other.
void wrap_sideways(Particle& p, const Rect& outer) {
    constexpr float margin = 60.0f;
    // The span includes both margins, so a particle 5 px past the right margin reappears 5 px
    // inside the left one, out of view in both places.
    const float span = std::max(outer.x1 - outer.x0, 1.0f) + 2.0f * margin;
    if (p.x < outer.x0 - margin) {
        p.x += span;
    } else if (p.x > outer.x1 + margin) {
        p.x -= span;
    }
}

}  // namespace

// Members are initialised in the order of their declaration, so time has to be declared before the
// phases that use it. A swirl_timer of 1.8 s gives half the swirl, and anything from 3.6 s up
// gives the full one.
Air::Air(const World& world, const TickContext& shared)
    : tick(shared),
      time(world.world_time),
      phases{phase_of(0.21 * time),
             phase_of(0.57 * time + 2.1),
             phase_of(0.11 * time - 0.0096 * world.wind_travel),
             phase_of(-0.07 * time),
             phase_of(-0.23 * time - 0.021 * world.wind_travel + 1.7),
             phase_of(0.19 * time)},
      flutter_phase(phase_of(0.53 * time)),
      swirl_centre{(shared.outer.x0 + shared.outer.x1) / 2.0f, 0.48f * shared.outer.y1},
      swirl(clamp_to(world.swirl_timer / full_swirl, 0.0f, 1.0f)),
      pointer_speed{world.pointer_vx, world.pointer_vy},
      pointer_pace(world.pointer_speed) {}

Vec2 Air::flow(float x, float y) const {
    const float slow = std::sin(0.0006f * y - 0.0024f * x + phases[0]);
    const float ripple = std::sin(-0.0051f * x + phases[1]);
    const float a = 0.0096f * x + phases[2];
    const float b = 0.0118f * y + phases[3];
    const float c = 0.021f * x + phases[4];
    const float d = 0.0175f * y + phases[5];
    const float strength = tick.flow_strength;
    // The amplitudes of the two eddies match their wave numbers: 9.1 * 0.021 equals 10.92 *
    // 0.0175, and 18.29 * 0.0096 equals 14.88 * 0.0118. This keeps the eddies free of divergence,
    // so they don't herd particles together; change such numbers in pairs.
    Vec2 flow{strength * (-9.1f * std::sin(c) * std::sin(d) + 18.29f * std::sin(a) * std::cos(b)) +
                  tick.flow_gain * (6.0f * ripple + 10.0f * slow) + tick.wind,
              strength * (-10.92f * std::cos(c) * std::cos(d) - 14.88f * std::cos(a) * std::sin(b))};

    if (swirl > 0.0f) {
        const Vec2 from = Vec2{x, y} - swirl_centre;
        // The floor of 24 px avoids a division by zero and lets the turning fade out towards the
        // centre.
        const float distance = std::max(std::hypot(from.x, from.y), 24.0f);
        flow.x -= from.y / distance * 460.0f * swirl;
        flow.y += -140.0f * swirl + 0.45f * from.x / distance * 460.0f * swirl;
    }

    if (tick.settings.avoid_cursor) {
        const Vec2 from = Vec2{x, y} - tick.pointer;
        const float square = from.x * from.x + from.y * from.y;
        const float reach = pointer_pace > 180.0f ? 120.0f : 80.0f;
        // Right under the pointer there is no usable direction, hence the lower bound.
        if (square > 1.0f && square < reach * reach) {
            const float distance = std::sqrt(square);
            // Falls off with the square: 40 px away with a reach of 80 gives 0.25, an outward push
            // of 57.5 px/s.
            const float near = (1.0f - distance / reach) * (1.0f - distance / reach);
            const float round = std::min(0.3f * pointer_pace, 320.0f) * near;
            flow.x += 0.85f * near * pointer_speed.x + (230.0f * near * from.x - round * from.y) / distance;
            flow.y +=
                0.85f * near * pointer_speed.y + (0.7f * 230.0f * near * from.y + 0.6f * round * from.x) / distance;
        }
    }
    return flow;
}

// The order of the tests matters. The short-lived kinds also have burst set, and plummet neither
// ages nor fades them, so their kind has to be tested before burst.
bool move_particle(Particle& particle, const Air& air) {
    const TickContext& tick = air.tick;
    if (particle.kind == ParticleKind::Heart) return rise(particle, air);
    if (!is_weather(particle.kind)) return fly(particle, tick.dt);
    if (particle.burst) {
        plummet(particle, tick.dt);
    } else if (particle.kind == ParticleKind::RainDrop) {
        // Rain takes its wind straight from the tick, so eddies, swirl and pointer leave it alone.
        particle.x += (0.2f * tick.wind_noise + 0.55f * tick.wind_base + 16.0f) * tick.dt;
        particle.y += particle.vy * tick.dt;
        wrap_sideways(particle, tick.outer);
    } else {
        drift(particle, air);
        wrap_sideways(particle, tick.outer);
    }
    return true;
}

void particle_phase(World& world, TickContext& tick) {
    const Air air(world, tick);
    // Kept apart until the loop is over: growing the vector inside it could invalidate the
    // reference to the current particle.
    std::vector<Particle> splashes;
    std::vector<Particle>& particles = world.particles;
    tick.falling_count = 0;
    // Runs backwards because a removed particle is replaced by the last one, which has then
    // already been moved in this tick.
    for (size_t i = particles.size(); i-- > 0;) {
        Particle& particle = particles[i];
        const Vec2 old{particle.x, particle.y};
        bool stays = move_particle(particle, air) && std::isfinite(particle.x) && std::isfinite(particle.y);
        if (stays && is_weather(particle.kind)) {
            // Landing is tried on the way down only, and before the sight test, so that snow
            // landing at an edge still counts.
            stays = !(particle.y > old.y && land_particle(world, tick, particle, old, splashes)) &&
                    !is_out_of_sight(world, tick, particle);
            if (stays && !particle.burst) ++tick.falling_count;
        } else if (stays && particle.y > old.y) {
            come_to_rest(world, particle, old.y);
        }
        if (stays) continue;
        particle = particles.back();
        particles.pop_back();
    }
    particles.insert(particles.end(), splashes.begin(), splashes.end());
    if (particles.size() > bearable_particles) {
        // Cutting at the front spares the splashes just appended.
        particles.erase(particles.begin(), particles.end() - static_cast<std::ptrdiff_t>(bearable_particles));
    }
}
