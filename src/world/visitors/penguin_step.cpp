/*
 * Moves one penguin, leader or chick alike, by one time step. `step_penguin` runs the clocks and
 * chooses the state, and then one of three things places the penguin: the pointer that holds it,
 * free flight, or a move on the surface under its feet. On a surface, sliding comes before
 * fleeing, pausing, tricks and walking. A jump is begun by setting `vy`, and the next step carries
 * it out; landing sets it back to 0.
 */
#include "world/visitors/penguin_step.h"

#include "base/num.h"
#include "base/random.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace {

// In px/s²; `hop_up` works out its launch with the same value that `fly` pulls down with.
constexpr float gravity = 760;
constexpr float blend_time = 0.22f;
constexpr float door_width = 60;  // beside each end of the monitor, where nobody stops
constexpr float outside = 48;     // so far beyond an end a penguin has left
constexpr float wall = 24;        // whoever flies stays so far inside
constexpr float high_step = 6;    // a penguin walks down what is lower, and falls off what is higher

bool happens(float probability) {
    return rng_unit() < probability;
}

float snow_line(const Pile& pile, float x) {
    const std::optional<size_t> column = pile.column_at(x);
    // y grows downwards, so the snow's height is subtracted. Where there is no column the bare top
    // counts.
    return pile.top_y - (column ? pile.heights[*column] : 0.0f);
}

// Beyond the ends of the monitor it goes on as it ends there.
float ground_line(const PenguinSurroundings& around, float x) {
    return snow_line(around.ground, clamp_to(x, 0, around.width - 1));
}

float window_line(const PenguinSurroundings& around, const SurfaceSpan& top, float x) {
    const auto pile = around.window_piles.find(top.handle);
    // The smaller y is the higher one, so the feet are never put below the window's top edge.
    return pile == around.window_piles.end() ? top.top : std::min(snow_line(pile->second, x), top.top);
}

bool far_from_ends(const Penguin& penguin, float width) {
    return penguin.x > door_width && penguin.x < width - door_width;
}

bool is_outside(const Penguin& penguin, float width) {
    return penguin.x < -outside || penguin.x > width + outside;
}

void run_clocks(Penguin& penguin, float dt) {
    for (float* clock : {&penguin.squash_time, &penguin.startle_time, &penguin.flap_time, &penguin.sparkle_cooldown}) {
        *clock = std::max(*clock - dt, 0.0f);
    }
    // One number holds both phases: it rises from below 0 while the eyes are open, jumps to 0.12
    // to close them, falls to 0, and then starts again at -1.8 to -4.4.
    if (penguin.blink > 0) {
        penguin.blink -= dt;
        if (penguin.blink <= 0) penguin.blink = -(1.8f + 2.6f * rng_unit());
    } else {
        penguin.blink += dt;
        if (penguin.blink >= 0) penguin.blink = 0.12f;
    }
    penguin.state_time -= dt;
}

PenguinState next_state(Penguin& penguin, float width) {
    // Near the ends it walks on, so no trick begins in the doorway.
    if (!far_from_ends(penguin, width)) {
        penguin.state_time = 3 + 2 * rng_unit();
        return PenguinState::Walk;
    }
    if (happens(0.55f)) {
        penguin.state_time = 4 + 2.5f * rng_unit();
        return PenguinState::Walk;
    }
    penguin.state_time = 1.2f + 0.8f * rng_unit();
    // The ten states from Shiver to Sleep lie side by side in the enum. Adding or moving one there
    // changes what is drawn here, and `trick_pace` and `is_trick` go by the same order.
    const auto trick = static_cast<PenguinState>(static_cast<int>(PenguinState::Shiver) + rng_index(10));
    // Both get the same time, so that the bow in `perform_trick` starts at its beginning.
    if (trick == PenguinState::Bow) penguin.state_time = penguin.bow_duration = 1.6f;
    return trick;
}

PenguinState choose_state(Penguin& penguin, float width) {
    // The order is the rank: being held beats fleeing, fleeing beats sliding, and all of them beat
    // the fire and the clock.
    if (penguin.held) return PenguinState::Held;
    if (penguin.flee_time > 0) return PenguinState::Flee;
    if (penguin.sliding) return PenguinState::Slide;
    if (penguin.in_fire) return PenguinState::Walk;
    const bool let_go = penguin.state == PenguinState::Held;  // else it would hang in the air for a while
    return penguin.state_time > 0 && !let_go ? penguin.state : next_state(penguin, width);
}

void enter_state(Penguin& penguin, float width, float dt) {
    const PenguinState old = penguin.state;
    penguin.state = choose_state(penguin, width);
    if (penguin.state == PenguinState::Slide && (old != PenguinState::Slide || penguin.slide_duration <= 0)) {
        // A short slide is lengthened here to the 1.4 s that `slide` reckons with at the least.
        penguin.slide_duration = std::max(penguin.slide_left, 1.4f);
    }
    if (penguin.state != old) {
        penguin.prev_state = old;
        penguin.pose_blend = 0;
    }
    penguin.pose_blend = std::min(penguin.pose_blend + dt / blend_time, 1.0f);
}

void hang_from_pointer(Penguin& penguin, const PenguinSurroundings& around) {
    // The offset from the grab is kept, so the penguin doesn't jump to the pointer when it is
    // picked up.
    const Vec2 feet = around.pointer + Vec2{penguin.grab_dx, penguin.grab_dy};
    const Vec2 way = feet - Vec2{penguin.x, penguin.y};
    penguin.x = feet.x;
    penguin.y = feet.y;
    // Adds up the path, by which `drop` tells a click from a drag.
    penguin.drag_distance += std::hypot(way.x, way.y);
    // Smoothed, so that one jerky step doesn't decide the throw; a step of no time would divide by
    // zero.
    if (around.dt > 0) {
        penguin.drag_vx = 0.55f * penguin.drag_vx + 0.45f * way.x / around.dt;
        penguin.drag_vy = 0.55f * penguin.drag_vy + 0.45f * way.y / around.dt;
    }
    penguin.phase = wrap_phase(penguin.phase + 22 * around.dt);
    penguin.tilt = clamp_to(-0.0014f * penguin.drag_vx, -0.52f, 0.52f);
    if (std::fabs(penguin.drag_vx) > 240 && penguin.sparkle_cooldown <= 0) {
        penguin.sparkle_cooldown = 0.28f;
        around.particles.push_back(spawn_heart(penguin.x - 10 + 20 * rng_unit(), penguin.y - 40));
    }
}

// The surface under its feet. Past the end of a window top it slides off.
float footing(Penguin& penguin, const PenguinSurroundings& around) {
    if (penguin.window) {
        const auto top = std::find_if(around.tops.begin(), around.tops.end(),
                                      [&](const SurfaceSpan& one) { return one.handle == *penguin.window; });
        if (top != around.tops.end() && penguin.x >= top->open.x0 + 12 && penguin.x <= top->open.x1 - 12) {
            return window_line(around, *top, penguin.x);
        }
        // Either the window is gone, and it simply falls, or it has come within 12 px of the end
        // of the open part and slides off with a push.
        penguin.window.reset();
        if (top != around.tops.end()) {
            start_belly_slide(penguin, 1.8f, -85);
            penguin.vx = 135 * penguin.facing;
        }
    }
    return ground_line(around, penguin.x);
}

void land(Penguin& penguin, float y, std::optional<WindowHandle> window) {
    penguin.y = y;
    // `step_penguin` lets it fly as long as `vy` isn't 0, so this is what ends the flight.
    penguin.vx = penguin.vy = 0;
    penguin.window = window;
    penguin.squash_time = window ? 0.22f : 0.24f;
}

void fly(Penguin& penguin, const PenguinSurroundings& around) {
    const Vec2 before{penguin.x, penguin.y};
    penguin.x += penguin.vx * around.dt;
    penguin.vy += gravity * around.dt;
    penguin.y += penguin.vy * around.dt;
    penguin.phase = wrap_phase(penguin.phase + 16 * around.dt);
    // Only one that crosses the line from inside bounces back, at 0.6 of its speed. One that comes
    // in from beyond the end isn't moved.
    if (before.x >= wall && penguin.x < wall) {
        penguin.x = wall;
        penguin.facing = 1;
        penguin.vx = 0.6f * std::fabs(penguin.vx);
    } else if (before.x <= around.width - wall && penguin.x > around.width - wall) {
        penguin.x = around.width - wall;
        penguin.facing = -1;
        penguin.vx = -0.6f * std::fabs(penguin.vx);
    }

    // Tops count only on the way down, so it can jump up past an edge and land on it afterwards.
    if (penguin.vy > 0) {
        for (const SurfaceSpan& top : around.tops) {
            // 20 px inside the ends, so that `footing`, which asks for 12, doesn't make it slide
            // off at once.
            if (penguin.x < top.open.x0 + 20 || penguin.x > top.open.x1 - 20) continue;
            // It must have passed the edge in this step, with 8 px to spare: for a top at 500,
            // going from 490 to 503 lands, while one already at 520 falls past.
            if (top.top + 8 >= before.y && penguin.y >= top.top) return land(penguin, top.top, top.handle);
        }
    }
    const float line = ground_line(around, penguin.x);
    if (penguin.y >= line) land(penguin, line, std::nullopt);
}

void slide(Penguin& penguin, const PenguinSurroundings& around) {
    penguin.slide_left -= around.dt;
    penguin.phase = wrap_phase(penguin.phase + 13 * around.dt);
    const float progress = clamp_to(1 - penguin.slide_left / std::max(penguin.slide_duration, 1.4f), 0, 1);
    // It pushes off, shoots forward, slows and runs out. Halfway through, the pace is 1 - 0.55 *
    // 0.14 = 0.923, about 171 px/s; at 0.9 of the time it is down to about 31.
    const float pace = progress < 0.16f   ? 0.7f
                       : progress < 0.36f ? 1.18f
                       : progress < 0.82f ? 1 - 0.55f * (progress - 0.36f)
                                          : 0.3f * std::max(0.0f, 1 - (progress - 0.82f) / 0.18f);
    const float speed = penguin.flee_time > 0 ? std::max(penguin.flee_speed, 195.0f) : 185 * pace;
    penguin.x += penguin.facing * speed * around.dt;
    if (progress < 0.82f && happens(0.42f)) {
        const float vx = -penguin.facing * (24 + 32 * rng_unit());
        kick_up_snow(around.particles, penguin.x - 16 * penguin.facing, penguin.y - 2, vx, -(28 + 44 * rng_unit()));
    }
    if (penguin.slide_left > 0) return;
    penguin.sliding = false;
    // The state is changed outside `enter_state`, so the blend from the slide has to be started
    // here too.
    penguin.prev_state = PenguinState::Slide;
    penguin.state = PenguinState::Walk;
    penguin.pose_blend = 0;
    // Gives it time to walk before it may draw a new state.
    penguin.state_time = std::max(penguin.state_time, 2.5f);
    penguin.squash_time = 0.2f;
}

void run_away(Penguin& penguin, const PenguinSurroundings& around) {
    penguin.flee_time -= around.dt;
    // It stands while startled, but the time to flee is already running.
    if (penguin.startle_time > 0) {
        penguin.look_back = 1;
        return;
    }
    const float glance = std::sin(penguin.phase / 4) > 0.25f ? 1.0f : 0.0f;
    // Eases towards the glance; the cap at 1 keeps a long step from overshooting.
    penguin.look_back += (glance - penguin.look_back) * std::min(12 * around.dt, 1.0f);
    penguin.x += penguin.facing * penguin.flee_speed * around.dt;
    penguin.phase = wrap_phase(penguin.phase + 26 * around.dt);
    if (happens(0.34f)) {
        const float vx = -penguin.facing * (18 + 30 * rng_unit());
        kick_up_snow(around.particles, penguin.x - 8 * penguin.facing, penguin.y - 2, vx, -(24 + 36 * rng_unit()));
    }
}

void stand_still(Penguin& penguin, float dt) {
    penguin.pause_time -= dt;
    penguin.phase = wrap_phase(penguin.phase + 2.4f * dt);
    penguin.look_aside = std::sin(0.9f * penguin.phase);
    if (penguin.flap_time <= 0 && happens(0.025f)) penguin.flap_time = 0.85f;
}

// Radians per second of the animation, by state.
constexpr std::array<float, 14> trick_pace{0, 0, 0, 8.5f, 7.5f, 8.5f, 8.5f, 3.2f, 8, 8.5f, 5.5f, 2, 2, 0};

bool is_trick(PenguinState state) {
    return state >= PenguinState::Shiver && state <= PenguinState::Sleep;
}

void perform_trick(Penguin& penguin, float dt) {
    penguin.phase = wrap_phase(penguin.phase + trick_pace[static_cast<size_t>(penguin.state)] * dt);
    // Runs from 0 to 1 over a bow. For one of 1.6 s it goes forward during the first 0.29 s and
    // then stays in place.
    const float dive = 1 - clamp_to(penguin.state_time / std::max(penguin.bow_duration, 0.8f), 0, 1);
    if (penguin.state == PenguinState::Hop || (penguin.state == PenguinState::Bow && dive < 0.18f)) {
        penguin.x += 0.45f * penguin.facing * penguin.speed * dt;
    } else if (penguin.state == PenguinState::Call) {
        penguin.look_aside = 0.6f * std::sin(0.7f * penguin.phase);
    } else if (penguin.state == PenguinState::Peck) {
        penguin.look_aside = 0.5f * std::sin(0.5f * penguin.phase);
    }
}

// A window top within a penguin's jump.
const SurfaceSpan* find_hop_surface(std::span<const SurfaceSpan> tops, float ground_y, float x) {
    const auto found = std::find_if(tops.begin(), tops.end(), [=](const SurfaceSpan& top) {
        // The top must be over 90 px wide and more than 26 but at most 145 px up; it may begin up
        // to 55 px to the side. The first that fits is taken, not the nearest.
        return top.open.x1 - top.open.x0 > 90 && top.top < ground_y - 26 && top.top >= ground_y - 145 &&
               x >= top.open.x0 - 55 && x <= top.open.x1 + 55;
    });
    return found == tops.end() ? nullptr : &*found;
}

bool hop_up(Penguin& penguin, const PenguinSurroundings& around) {
    const SurfaceSpan* top = find_hop_surface(around.tops, penguin.y, penguin.x);
    if (!top) return false;
    // The 22 px on top let it clear the edge, so that it comes down on it.
    const float height = std::max(penguin.y - top->top, 28.0f) + 22;
    // The speed that just reaches that height: a top 100 px up needs 122 px, which gives about 431
    // px/s.
    const float launch = std::sqrt(2 * gravity * height);
    // The way up takes launch / gravity, so it is to be over its target shortly after the highest
    // point, here at about 0.65 s.
    const float time = std::max(1.15f * launch / gravity, 0.25f);
    // 24 px inside the ends, as `fly` lands it only from 20 px on.
    const float target = clamp_to(penguin.x, top->open.x0 + 24, top->open.x1 - 24);
    penguin.vx = clamp_to((target - penguin.x) / time, -210, 210);
    penguin.vy = -launch;
    penguin.flap_time = 0.75f;
    return true;
}

void walk(Penguin& penguin, const PenguinSurroundings& around) {
    penguin.look_aside *= std::max(0.0f, 1 - 6 * around.dt);
    penguin.x += penguin.facing * penguin.speed * around.dt;
    penguin.walk_time -= around.dt;
    penguin.phase = wrap_phase(penguin.phase + 10.5f * around.dt);
    // Near the ends the time may run out without effect; the stop or slide then waits until it is
    // farther in.
    if (penguin.walk_time <= 0 && far_from_ends(penguin, around.width)) {
        if (happens(0.26f)) {
            start_belly_slide(penguin, 2.2f, -110);
            penguin.walk_time = 6 + 6 * rng_unit();
            return;
        }
        penguin.pause_time = 1.4f + 1.4f * rng_unit();
        if (happens(0.55f)) penguin.flap_time = 0.9f;
        penguin.walk_time = 5 + 6 * rng_unit();
    }
    // Only from the ground; one that stands on a window top doesn't hop on to the next.
    if (!penguin.window && happens(0.012f) && hop_up(penguin, around)) return;
    if (happens(0.14f)) {
        const float vx = -penguin.facing * (8 + 14 * rng_unit());
        kick_up_snow(around.particles, penguin.x - 4 * penguin.facing, penguin.y - 2, vx, -(18 + 27 * rng_unit()));
    }
}

void move_on_surface(Penguin& penguin, const PenguinSurroundings& around) {
    if (penguin.sliding) return slide(penguin, around);
    if (penguin.flee_time > 0) return run_away(penguin, around);
    penguin.look_back = std::max(0.0f, penguin.look_back - 5 * around.dt);
    // Ends a pause that was begun before it came into the fire, so that it walks on.
    if (penguin.in_fire) penguin.pause_time = 0;
    if (penguin.pause_time > 0) return stand_still(penguin, around.dt);
    if (is_trick(penguin.state)) return perform_trick(penguin, around.dt);
    walk(penguin, around);
}

}  // namespace

void start_belly_slide(Penguin& penguin, float duration, float vy) {
    // With `vy` below 0 it flies first. The slide's time runs only in `slide`, so it is spent on
    // the surface and not in the air.
    penguin.sliding = true;
    penguin.slide_left = penguin.slide_duration = duration;
    penguin.vy = vy;
}

void kick_up_snow(std::vector<Particle>& particles, float x, float y, float vx, float vy) {
    particles.push_back(make_burst_particle(x, y, vx, vy, source_puff, 0));
}

void step_penguin(Penguin& penguin, const PenguinSurroundings& around) {
    if (!penguin.active) return;
    // A new penguin has `y` 0 and is set on the ground here; otherwise it would fall in from the
    // top of the screen.
    if (!(penguin.y > 0)) penguin.y = ground_line(around, penguin.x);
    run_clocks(penguin, around.dt);
    enter_state(penguin, around.width, around.dt);
    // Before the footing is looked up, so that neither ground nor window pulls at a penguin in the
    // hand.
    if (penguin.held) return hang_from_pointer(penguin, around);

    const float line = footing(penguin, around);
    // With the surface at 1000, a penguin at 995 is set down on it, while one at 990 falls. Rising
    // snow lifts it at once.
    if (penguin.vy != 0 || penguin.y < line - high_step) return fly(penguin, around);
    penguin.y = line;
    // Whoever is outside comes in, whoever goes out has left.
    const bool was_outside = is_outside(penguin, around.width);
    // Chicks start farther out than 48 px and must turn inwards, whatever direction they had.
    if (was_outside) penguin.facing = penguin.x < 0 ? 1.0f : -1.0f;
    move_on_surface(penguin, around);
    // Only the step that crosses the line counts as leaving; otherwise chicks that are still on
    // their way in would be gone at once.
    if (!was_outside && is_outside(penguin, around.width)) penguin.active = false;
}
