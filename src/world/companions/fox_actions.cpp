/*
 * Changes the fox on behalf of others: the pointer, the snowplow, thrown balls, companions and
 * visits. Most of these methods just set state, timers and velocities, and later calls of
 * `Fox::update` turn them into movement; `fox_advance_to_target` moves the fox itself. Taking and
 * giving back belong together: `pick_up` is undone by `drop`, and a walk that marks the fox as
 * puppet lasts until `release`. Calls that the fox can't follow at the moment leave it as it is.
 */
#include "base/num.h"
#include "base/vectors.h"
#include "world/companions/fox_step.h"
#include "world/queries.h"
#include "world/unit_frame.h"

#include <algorithm>
#include <cmath>

// What others do to the fox.

namespace {

using enum FoxState;

// Drops the stalked ball but leaves `nose_ball` and the balancing alone.
void forget_play(Fox& fox) {
    fox.chase_ball.reset();
    fox.leap_windup = 0;
    fox.leaped = false;
}

void enter(Fox& fox, FoxState state, float seconds) {
    fox.state = state;
    fox.state_time = seconds;
    fox.state_clock = 0;
}

// Refuses a fox that is held, led, fleeing, in the air or at a window's side.
bool may_be_called(const Fox& fox) {
    return fox.is_free() && fox.state != Flee && !on_windows_or_in_air(fox.state);
}

float spread(float half) {
    return half * (2.0f * rng_unit() - 1.0f);
}

}  // namespace

// Goes by the state, not the height: the hops of `hop_away` and `booped` don't count, nor does a
// fox that sits on a window.
bool on_windows_or_in_air(FoxState state) {
    switch (state) {
        case Leap:
        case Tossed:
        case Dangle:
        case Fall:
        case FoxState::Climb:
        case PullUp:
        case SlideOff:
            return true;
        default:
            return false;
    }
}

void Fox::release() {
    puppet = scene_busy = false;
    for (float* value : {&vx, &vy, &drag_vx, &drag_vy, &crouch_time, &stretch, &tail_angle, &tail_speed, &last_vx,
                         &turn, &tilt, &head_tilt}) {
        *value = 0;
    }
    rising = false;
    forget_play(*this);
    climb.reset();
    // A held fox keeps dangling until `drop`; it has just lost its other claims.
    if (!held) enter(*this, Idle, 2);
}

void Fox::arrive(float strip_width, float ground_y) {
    present = true;
    held = false;
    ride.reset();
    red_dot.reset();
    // Must come before `enter`, since it leaves the fox in Idle.
    release();
    enter(*this, Wander, 4.0f + 4.0f * rng_unit());
    // The default stance is Wander, the state just entered, so `change_pose` starts no fade from
    // the pose in which the fox left.
    stance_seen = {};
    stance_change.finish();
    snowy_nose_left = squash = ride_left = ride_top = 0;
    // A strip of 1000 px gives 80..920. A narrow one still gives 80..120.
    x = 80.0f + (std::max(strip_width - 80.0f, 120.0f) - 80.0f) * rng_unit();
    y = ground_y;
    // Both are set together, or `run_clocks` would play a turn on arrival.
    facing = last_facing = rng_unit() < 0.5f ? 1.0f : -1.0f;
}

void Fox::pick_up(Vec2 pointer, float ground_y, std::vector<Particle>& particles) {
    // A stored y of 0 can mean "on the ground". It has to become the real height before the grab
    // offset is taken from it.
    y = feet_y(ground_y);
    held = true;
    ride.reset();
    climb.reset();
    forget_play(*this);
    grab_dx = x - pointer.x;
    grab_dy = y - pointer.y;
    for (float* value : {&vx, &vy, &drag_vx, &drag_vy, &drag_distance, &crouch_time, &turn}) *value = 0;
    enter(*this, Dangle, 0);
    // The state is Dangle by now, so this can add a heart but no longer changes the state.
    wake(ground_y, particles);
}

// Ends in one of three ways: it lands on a window's top edge, hops for joy after a mere click, or
// falls with part of the throw. Windows are tried first, so a click on a fox that sits on one sets
// it back there.
void Fox::drop(float ground_y, std::span<const SurfaceSpan> windows, std::vector<Particle>& particles) {
    if (!held) return;
    held = false;
    ride.reset();
    climb.reset();
    tilt = 0;
    constexpr float thrown_up = -700;  // px/s
    // y grows downward, so a faster upward throw than 700 px/s skips the windows and isn't caught
    // by an edge it flies past.
    if (drag_vy >= thrown_up) {
        for (const SurfaceSpan& window : windows) {
            if (x < window.left + 24 || x > window.right - 24 || std::fabs(y - window.top) >= 44) continue;
            y = window.top;
            vx = vy = 0;
            ride = window.handle;
            ride_left = window.left;
            ride_top = window.top;
            squash = fox_landing_time;
            return enter(*this, Land, 0.28f);
        }
    }
    // `drag_distance` adds up the whole path, so shaking the fox and bringing it back doesn't
    // count as a click.
    if (drag_distance < 14 && std::fabs(y - ground_y) < 26) {  // hardly moved: a hop for joy
        enter(*this, Leap, 0.8f);
        vx = 95.0f * facing;
        vy = -270;
        squash = 0.2f;
        for (int i = 0; i < 4; ++i) particles.push_back(spawn_heart(x + spread(16), y - 38.0f));
        return;
    }
    enter(*this, Fall, 2);
    // A drag of 800 px/s becomes 440; one of 1200 would give 660 and is cut to 540.
    vx = clamp_to(0.55f * drag_vx, -540, 540);
    vy = clamp_to(0.55f * drag_vy, -420, 420);
    if (std::fabs(vx) > 25) facing = vx < 0 ? -1.0f : 1.0f;
}

// The snowplow comes.
void Fox::startle(float direction, float speed, std::vector<Particle>& particles) {
    // Relies on the order of `FoxState`: Climb, PullUp and SlideOff come after Bounce. A state
    // added behind them is refused here and in `booped` too.
    if (!present || held || state == Leap || state > Bounce) return;
    // Outruns the plow: at 200 px/s the fox runs 284. Below about 144 the floor of 205 holds.
    flee_speed = std::max(1.42f * speed, 205.0f);
    facing = direction;
    // Already under way or in the air: it takes the new speed and direction but keeps its state
    // and isn't frozen again.
    if (state == Flee || state == Tossed || state == Dangle || state == Fall) {
        state_time = std::max(state_time, 1.8f);
        return;
    }
    turn = 1;  // looks back at it
    head_tilt = 0;
    crouch_time = 0.16f;
    stretch = 0;
    rising = false;
    forget_play(*this);
    enter(*this, Flee, 2.6f);
    particles.push_back(
        make_burst_particle(x, std::max(y, 40.0f) - 44.0f, -22.0f * direction, -72, source_fox_puff, 0));
}

void Fox::booped(float ball_vx, std::vector<Particle>& particles) {
    if (!present || held || state > Bounce) return;
    if (!balancing) nose_ball.reset();
    // One hit adds 0.6, enough by itself to pass the 0.55 above which `shake_snow_off` may start.
    snow_cover = std::min(snow_cover + 0.6f, 1.0f);
    enter(*this, Dig, 1.2f);
    // Set after `enter`, which puts the clock back to 0.
    state_clock = 1.45f;  // digs at once
    climb.reset();
    stretch = 0;
    rising = false;
    forget_play(*this);
    vy = -175;
    squash = 0.28f;
    snowy_nose_left = 2;
    if (std::fabs(ball_vx) > 20) facing = ball_vx > 0 ? 1.0f : -1.0f;
    for (int i = 0; i < 10; ++i) {
        particles.push_back(make_burst_particle(x + spread(14), y - 12.0f - 20.0f * rng_unit(), spread(85),
                                                -40.0f - 80.0f * rng_unit(), source_build_puff, 0.5));
    }
}

void Fox::wake(float ground_y, std::vector<Particle>& particles) {
    if (!present) return;
    // Stands before the cooldown test, so the sleeper wakes even when no heart is due.
    if (state == Sleep) {
        rising = false;
        enter(*this, Idle, 4);
    }
    if (puff_cooldown > 0) return;
    puff_cooldown = 0.3f;
    particles.push_back(spawn_heart(x + 6.0f * facing + spread(10), feet_y(ground_y) - 54.0f));
}

bool Fox::get_up() {
    if (!may_be_called(*this)) return false;
    forget_play(*this);
    vx = vy = turn = tilt = crouch_time = stretch = 0;
    // Read before `enter` replaces the state. A lying fox takes 0.45 s to get up; others stretch
    // for 1.85 s.
    rising = state == LieAwake || state == Sleep;
    if (rising) {
        enter(*this, LieAwake, 0.45f);
    } else {
        enter(*this, Stretch, 1.85f);
    }
    return true;
}

// Doesn't store the target: it turns the fox that way and lets it stretch. Within 8 px, or for a
// target that isn't finite, it keeps its side.
bool Fox::walk_toward(float target_x) {
    if (!may_be_called(*this)) return false;
    if (std::fabs(target_x - x) > 8 && std::isfinite(target_x)) {
        facing = target_x >= x ? 1.0f : -1.0f;
        turn = 0;
    }
    rising = false;
    forget_play(*this);
    vx = vy = crouch_time = stretch = 0;
    enter(*this, Stretch, 1.85f);
    return true;
}

void Fox::hop_away(float from_x, std::vector<Particle>& particles) {
    if (!present || held || puff_cooldown > 0) return;
    puff_cooldown = 1.8f;
    facing = from_x > x ? -1.0f : 1.0f;
    // The state stays as it is; gravity ends the hop. At 820 px/s² it rises about 23 px and
    // carries the fox some 31 px along level ground.
    vx = 65.0f * facing;
    vy = -195;
    squash = 0.3f;
    for (int i = 0; i < 5; ++i) {
        particles.push_back(spawn_confetti(from_x + spread(16), y - 24.0f - 48.0f * rng_unit(), spread(40),
                                           -35.0f - 45.0f * rng_unit()));
    }
    particles.push_back(spawn_heart(x, y - 42.0f));
}

Vec2 Fox::head_anchor(float ground_y, float ball_radius) const {
    const FoxHeadFrame head = fox_head_frame(*this, ground_y, 1);
    // A ball of radius 10 sits 16 px ahead of the head's centre and 6.5 px below it.
    return {head.x + (0.75f * ball_radius + 8.5f) * head.facing, head.y + 3.0f + 0.35f * ball_radius};
}

namespace {

// Beside all monitors the nearest one's ground goes on, and for a few steps also below or above another monitor.
size_t strip_walked_on(const World& world) {
    const Fox& fox = world.fox;
    const size_t nearest = nearest_strip(world, fox.x);
    for (size_t i = 0; i < world.strips.size(); ++i) {
        const MonitorStrip& strip = world.strips[i];
        const bool on_its_ground = fox.y > strip.y0 && fox.y <= strip.y1;
        const bool near = std::fabs(fox.x - clamp_to(fox.x, strip.x0, strip.x1)) < 80 * unit_scale(world);
        // Stacked monitors share the same x, so the fox's height has to tell which ground it is
        // on.
        if (i != nearest && on_its_ground && near && are_stacked(strip, world.strips[nearest])) return i;
    }
    return nearest;
}

}  // namespace

// One frame of a led walk; true once it has arrived. `puppet` stays set even then, so the caller
// has to release the fox. The speed is in unit px, while `fox.x` is in world px here, hence the
// scale.
bool fox_advance_to_target(World& world, float x, float speed, float dt) {
    Fox& fox = world.fox;
    const float scale = unit_scale(world);
    const float step = speed * scale * dt;
    const float way = x - fox.x;
    fox.puppet = true;
    fox.state = Wander;
    fox.vy = 0;
    // Snaps to the target when it is within one step, or the fox would overshoot and turn back and
    // forth around it.
    if (std::fabs(way) <= std::max(step, 0.5f)) {
        fox.x = x;
        fox.vx = 0;
        return true;
    }
    fox.facing = way < 0 ? -1.0f : 1.0f;
    fox.vx = scale * speed * fox.facing;
    fox.x += step * fox.facing;
    // The legs speed up with the root of the speed: four times 58 px/s doubles the pace, and
    // longer strides make up the rest.
    fox.leg_phase = wrap_phase(fox.leg_phase + std::sqrt(speed / 58.0f) * 11.5f * dt);
    fox.y = ground_on(world, strip_walked_on(world), fox.x);
    return false;
}

void end_fox_tree_visit(World& world) {
    if (!world.fox_plans.tree_visit) return;
    // Copied because the reset below destroys the original.
    const FoxTreeVisit visit = *world.fox_plans.tree_visit;
    world.fox_plans.tree_visit.reset();
    if (visit.carrying) {
        for (FestiveTree& tree : world.festive_trees) {
            if (tree.id != visit.tree_id) continue;
            tree.has_topper = true;
            tree.topper_pop = 0.2f;
        }
    }
    // `release` would also clear `scene_busy` and pull the fox out of its scene.
    if (!world.fox.scene_busy) world.fox.release();
}
