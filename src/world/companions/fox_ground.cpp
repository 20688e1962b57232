/*
 * Moves the fox along whatever it stands on and decides what it does next. FoxStep::live() is the
 * entry: a visible laser dot takes over entirely, else state_time is counted down and the state
 * picks the path, roam() for going about, stay() for keeping in place, or the methods for flying
 * and climbing. roam() and stay() both call settle() first to bring the feet to the surface, then
 * play the state and pick a successor once state_time has run out. surface and range must be set
 * before, since the steps measure against them. y grows downward, so upward speeds are negative.
 */
#include "base/num.h"
#include "base/vectors.h"
#include "world/companions/fox_step.h"

#include <cmath>
#include <span>

// What the fox does on the ground and on window tops.

namespace {

using enum FoxState;

struct Gait {
    float speed = 0;     // px/s
    float leg_rate = 0;  // rad/s
};

constexpr Gait walk_by_day{58, 11.5f};
constexpr Gait walk_by_night{41.76f, 8.97f};
constexpr Gait run_by_day{136, 18.5f};
constexpr Gait run_by_night{102, 14.8f};

// What may come next, each below its mark of one draw.
struct Choice {
    float mark;
    FoxState state;
    float seconds;
    float more = 0;  // up to so many seconds longer
};

constexpr Choice after_walking[]{
    {0.14f, Dash, 2.6f, 1.8f},    {0.24f, Dig, 3.6f},      {0.34f, RollOnBack, 2.8f}, {0.44f, BounceLookingBack, 2.4f},
    {0.54f, BounceHappily, 2.6f}, {0.64f, MuzzleUp, 2.5f}, {2, Idle, 2.8f, 2.4f},
};
constexpr Choice after_idling[]{
    {0.16f, Doze, 2},         {0.30f, Wash, 2.4f},           {0.44f, Beg, 3},         {0.56f, Cower, 2.2f},
    {0.68f, FlickSnow, 1.6f}, {0.80f, LieAwake, 2.2f, 1.4f}, {0.90f, Stretch, 1.85f}, {2, Wander, 4.5f, 3.5f},
};

void choose(const FoxStep& step, std::span<const Choice> choices) {
    Fox& fox = step.fox;
    const float draw = rng_unit();
    for (const Choice& choice : choices) {
        // There is no digging on a window, and the share of Dig then falls to the next entry: a
        // draw of 0.2 passes it by and stops at 0.34, RollOnBack.
        if (draw >= choice.mark || (choice.state == Dig && fox.ride)) continue;
        step.enter(choice.state, choice.seconds + choice.more * rng_unit());
        // end_lying() would take a leftover rising for a waking fox and lead the next LieAwake to
        // Stretch instead of Sleep.
        fox.rising = false;
        fox.stretch = 0;
        return;
    }
}

void go_either_way(const FoxStep& step, float seconds, float more) {
    step.enter(Wander, seconds + more * rng_unit());
    step.face(rng_unit() < 0.5f ? -1.0f : 1.0f);
}

// The head's angle to a point, seen from `eyes` px above the ground.
float look_at(const FoxStep& step, Vec2 point, float eyes, float least_distance, float lowest, float highest) {
    const Vec2 way = point - Vec2{step.fox.x, step.surface - eyes};
    // Negative angles look up. The absolute x makes the result the same for both facings, and
    // least_distance keeps a point overhead from giving too steep an angle. A point 100 px aside
    // and 100 px above the eyes gives -0.785, which hold_head() limits to -0.55.
    return clamp_to(std::atan2(way.y, std::max(std::fabs(way.x), least_distance)), lowest, highest);
}

// Without a pointer the distance is infinite, so a caller that finds it below its limit may
// dereference step.pointer.
float pointer_distance(const FoxStep& step, float height) {
    return step.pointer ? length_of(*step.pointer - Vec2{step.fox.x, step.surface - height})
                        : std::numeric_limits<float>::infinity();
}

// Looks ahead again, or at the pointer while it sits or lies.
void hold_head(const FoxStep& step) {
    Fox& fox = step.fox;
    const bool looks = (fox.state == Idle || fox.state == LieAwake) && pointer_distance(step, 24) < 240;
    const float target =
        looks ? look_at(step, *step.pointer, fox.state == LieAwake ? 18.0f : 34.0f, 24, -0.55f, 0.25f) : 0.0f;
    step.ease(fox.head_tilt, target, 6);
}

void kick_up_run(const FoxStep& step, float chance) {
    if (rng_unit() >= chance) return;
    // Facing right, back is -1 and vx runs from -18 to -56. Range::draw() interpolates, so low may
    // lie above high.
    const float back = -step.fox.facing;
    step.kick_snow(1, {.place = {step.fox.x + 18.0f * back, step.surface - 2.0f},
                       .vx = {18.0f * back, 56.0f * back},
                       .rise = {26, 74}});
}

void flee(FoxStep& step) {
    Fox& fox = step.fox;
    // Before it runs it stays where it is and looks back, for as long as crouch_time lasts.
    if (fox.crouch_time > 0) {
        fox.turn = 1;
        return;
    }
    step.ease(fox.turn, std::sin(0.65f * fox.body_phase) > 0.35f ? 1.0f : 0.0f, 12);
    step.advance(fox.flee_speed, 23);
    // advance() may just have turned Flee into Leap at the end of the range, and then no more snow
    // flies from the run.
    if (fox.state == Flee) kick_up_run(step, 0.42f);
}

void roam(FoxStep& step) {
    Fox& fox = step.fox;
    step.settle();
    // wander() eases head and turn by itself, and flee() sets turn. Easing them here too would
    // pull against that.
    if (fox.state != Wander) {
        hold_head(step);
        if (fox.state != Flee) count_down(fox.turn, 5.0f * step.dt);
    }
    switch (fox.state) {
        case Wander:
            step.wander();
            break;
        case Dash: {
            const Gait run = fox.night ? run_by_night : run_by_day;
            step.advance(run.speed, run.leg_rate);
            kick_up_run(step, 0.24f);
            break;
        }
        case Flee:
            flee(step);
            break;
        default:
            step.stalk();
            break;
    }
    // The move above may have started a leap or a climb. Its new speed and time must not be
    // overwritten by the choices below.
    if (fox.state != Wander && fox.state != Dash && fox.state != Flee && fox.state != Stalk) return;
    if (fox.state != Flee && step.take_to_window()) return;
    if (fox.state_time > 0) return;
    // Without a chase_ball stalk() does nothing, so a Stalk left behind by the laser dot waits
    // until its time is up and ends here.
    if (fox.state == Stalk) {  // a last hop
        step.enter(Leap, 0.7f);
        fox.vx = 145.0f * fox.facing;
        fox.vy = -215;
    } else if (fox.state == Flee) {
        step.enter(Shake, 1.6f);
        fox.turn = 0;
    } else {
        choose(step, after_walking);
    }
}

void dig(const FoxStep& step) {
    Fox& fox = step.fox;
    fox.leg_phase = wrap_phase(fox.leg_phase + 22.0f * step.dt);
    if (fox.state_clock >= 0.95f && fox.state_clock < 2.65f && rng_unit() < 0.48f) {
        const float back = -fox.facing;
        step.kick_snow(1, {.place = {fox.x - 12.0f * back, step.surface - 3.0f},
                           .vx = {24.0f * back, 68.0f * back},
                           .rise = {42, 102}});
    }
    // The 4.2 s outlast the 0.95 s that remain of a Dig of 3.6 s, so this happens once per dig. A
    // nose still snowy from before keeps its time.
    if (fox.state_clock >= 2.65f && fox.snowy_nose_left <= 0) {  // up again, with snow on its nose
        fox.snowy_nose_left = 4.2f;
        fox.squash = fox_landing_time;
    }
    if (fox.state_time <= 0) step.enter(Idle, 2.8f + 2.2f * rng_unit());
}

void stretch(const FoxStep& step) {
    Fox& fox = step.fox;
    const float clock = fox.state_clock;
    fox.leg_phase = wrap_phase(fox.leg_phase + 12.0f * step.dt);
    // Two movements in one value: up to 0.48 in the first 0.95 s, then from 0.5 to 1 in the next
    // 0.9 s. A clock of 1.4 gives 0.5 + 0.25. The full 1 comes at 1.85 s, just as the state ends.
    fox.stretch = clock < 0.95f ? 0.48f * clock / 0.95f : 0.5f + std::min((clock - 0.95f) / 0.9f * 0.5f, 0.5f);
    if (fox.state_time <= 0) step.enter(Shake, 0.65f);
}

float leg_rate_in_place(FoxState state) {
    switch (state) {
        case Shake:
            return 34;
        case RollOnBack:
        case BounceHappily:
            return 14;
        case BounceLookingBack:
        case Bounce:
            return 18;
        default:
            return 8;
    }
}

// Little performances on the spot.
void perform(const FoxStep& step) {
    Fox& fox = step.fox;
    fox.leg_phase = wrap_phase(fox.leg_phase + leg_rate_in_place(fox.state) * step.dt);
    if (fox.state == Shake && rng_unit() < 0.35f) {
        step.kick_snow(1,
                       {.place = {fox.x, step.surface - 24.0f}, .spread = {14, 8}, .vx = {-75, 75}, .rise = {25, 75}});
    }
    constexpr float flick = 0.6f;  // s
    // True in the one update that passes 0.6 s, since stay() has already added dt to the clock.
    // With a dt of 0.03 and a clock of 0.61, the value before was 0.58.
    if (fox.state == FlickSnow && fox.state_clock >= flick && fox.state_clock - step.dt < flick) {
        const float f = fox.facing;
        step.kick_snow(
            1, {.place = {fox.x + 16.0f * f, step.surface - 6.0f}, .vx = {95.0f * f, 160.0f * f}, .rise = {75, 130}});
    }
    if (fox.state_time > 0) return;
    if (fox.state == Shake) {
        step.enter(Wander, 3.5f + 2.3f * rng_unit());
    } else if (fox.state == Bounce || rng_unit() < 0.65f) {
        go_either_way(step, 3.5f, 2.3f);
    } else {
        step.enter(Bounce, 1.6f);
        fox.squash = 0.24f;
    }
}

void end_idling(const FoxStep& step) {
    Fox& fox = step.fox;
    if (fox.night && rng_unit() < 0.55f) {
        step.enter(LieAwake, 1.6f + 1.2f * rng_unit());
        fox.rising = false;
        return;
    }
    choose(step, after_idling);
    if (fox.state == Wander) step.face(rng_unit() < 0.5f ? -1.0f : 1.0f);
}

// Runs the round of sleep, with rising as its memory: LieAwake, Sleep, LieAwake again for 0.45 s
// with rising set, Stretch, and then Shake from stretch(). Without rising the second LieAwake
// would lead back to Sleep each time.
void end_lying(const FoxStep& step) {
    Fox& fox = step.fox;
    if (fox.state == Sleep) {
        fox.rising = true;
        step.enter(LieAwake, 0.45f);
    } else if (fox.rising) {
        fox.rising = false;
        step.enter(Stretch, 1.85f);
        fox.stretch = 0;
    } else {
        step.enter(Sleep, fox.night ? 8.5f + 5.0f * rng_unit() : 5.0f + 3.0f * rng_unit());
    }
}

void stay(FoxStep& step) {
    Fox& fox = step.fox;
    step.settle();
    hold_head(step);
    // Comes before the state is played, so the first update after enter() sees a clock of dt, not
    // 0.
    fox.state_clock += step.dt;
    if (fox.state == Idle || fox.state == LieAwake) {
        count_down(fox.turn, 5.0f * step.dt);
    } else {
        fox.turn = 0;
    }
    switch (fox.state) {
        case Idle:
            if (fox.state_time <= 0) end_idling(step);
            break;
        case LieAwake:
        case Sleep:
            if (fox.state_time <= 0) end_lying(step);
            break;
        case Land:
            if (fox.state_time <= 0) step.enter(Idle, 2.2f);
            break;
        case Dig:
            dig(step);
            break;
        case Stretch:
            stretch(step);
            break;
        default:
            perform(step);
            break;
    }
}

}  // namespace

void FoxStep::settle() {
    constexpr float step_down = 6;  // what gives way under it without a fall
    fox.tilt = 0;
    // A small gap is closed at once and a larger one starts a fall: over a surface at 1000 a
    // resting fox at 996 is set down, while one at 990 falls. Any vertical speed keeps a hop
    // going, even right at the surface.
    if (fox.vy != 0 || fox.y < surface - step_down) {
        fox.vy += fox_gravity * dt;
        fox.y += fox.vy * dt;
        // Landing takes both a speed that isn't upward and feet at the surface, or a hop would end
        // in the update after its start.
        if (fox.vy < 0 || fox.y < surface) return;
    }
    fox.y = surface;
    fox.vy = 0;
}

void FoxStep::advance(float speed, float leg_rate) {
    const float way = speed * dt;
    const float before = fox.x;
    fox.x += way * fox.facing;
    fox.leg_phase = wrap_phase(fox.leg_phase + leg_rate * dt);
    const float inward = fox.x < range.x0 ? 1.0f : fox.x > range.x1 ? -1.0f : 0.0f;
    if (inward == 0) return;
    // The range can shift away from the fox, so it comes back by one step per update instead of
    // jumping. From 700, with a range that begins at 800 and a way of 1.74 px, the inner clamp
    // gives 800 and the outer one 701.74.
    fox.x = clamp_to(clamp_to(fox.x, range.x0, range.x1), before - way, before + way);
    if (fox.state == Flee) {  // over itself and back
        fox.ride.reset();
        enter(Leap, 0.9f);
        // Uses the old facing, so it must come before face() turns the fox round. After that,
        // speed and facing agree.
        fox.vx = -145.0f * fox.facing;
        fox.vy = -310;
        face(-fox.facing);
    } else if (!fox.red_dot && !jump_off()) {
        fox.facing = inward;
    }
}

void FoxStep::wander() {
    if (pointer_distance(*this, 28) < 220) {
        const float ahead = fox.facing * (pointer->x - fox.x);
        // Between -18 and 8 px turn keeps its course, so the head doesn't flicker when the pointer
        // is right above. Facing right at 800, a pointer at 770 turns the head back, one at 790
        // changes nothing and one at 820 turns it forward.
        if (ahead < -18) ease(fox.turn, 1, 7.5f);
        if (ahead > 8) ease(fox.turn, 0, 7.5f);
        ease(fox.head_tilt, look_at(*this, *pointer, 31, 24, -0.48f, 0.25f), 7.5f);
    } else {
        ease(fox.turn, 0, 5);
        ease(fox.head_tilt, 0, 5);
    }
    const Gait walk = fox.night ? walk_by_night : walk_by_day;
    advance(walk.speed, walk.leg_rate);
}

bool FoxStep::sees_red_dot() const {
    // A NaN or infinite dot counts as none, since its coordinates go into facing, speed and head
    // angle.
    return fox.state != Flee && !on_windows_or_in_air(fox.state) && fox.red_dot && std::isfinite(fox.red_dot->x) &&
           std::isfinite(fox.red_dot->y);
}

void FoxStep::follow_red_dot() {
    constexpr float there = 28;
    constexpr float near = 110;
    const Vec2 dot = *fox.red_dot;
    const float way = clamp_to(dot.x, range.x0, range.x1) - fox.x;  // as near as it can get
    const float distance = std::fabs(way);
    // Drops all plans for a ball or a sleep, so that none of them resumes when the dot goes out.
    fox.chase_ball.reset();
    fox.leap_windup = 0;
    fox.leaped = false;
    fox.rising = false;
    fox.stretch = 0;
    fox.crouch_time = 0;
    // live() returns before its own countdown on this path, so the time still runs once per
    // update.
    count_down(fox.state_time, dt);
    settle();
    if (distance > there) face(way);

    // Three zones by distance: at 150 px it walks, at 80 it stalks and may jump, at 20 it sits and
    // looks.
    if (distance <= there) {
        fox.vx = 0;
        if (std::fabs(dot.x - fox.x) > 2) face(dot.x - fox.x);
        fox.turn = 0;
        if (fox.state != Idle) enter(Idle, 0.6f);
        fox.state_time = std::max(fox.state_time, 0.4f);
        fox.body_phase = wrap_phase(fox.body_phase + 1.8f * dt);
        ease(fox.head_tilt, look_at(*this, dot, 36, 18, -0.52f, 0.28f), 8);
    } else if (distance >= near) {
        if (fox.state != Wander) enter(Wander, 0.4f);
        fox.state_time = std::max(fox.state_time, 0.25f);
        wander();
    } else if (fox.state != Stalk) {
        enter(Stalk, 0.3f);
    } else if (distance >= 55 && fox.state_time <= 0 && surface - dot.y > 18) {  // jumps at it
        // The speed that just reaches a height h is the root of 2 * gravity * h, with h 12 px more
        // than the dot's height. A dot 60 px up gives 72 px. speed / fox_gravity is the time to
        // the top, so vx brings it to the dot about then, unless a limit cuts in.
        const float speed = std::sqrt(2.0f * fox_gravity * clamp_to(surface - dot.y + 12.0f, 48, 115));
        enter(Leap, 1.1f);
        fox.vx = clamp_to(way / std::max(speed / fox_gravity, 0.22f), -220, 220);
        fox.vy = -speed;
        fox.squash = 0.2f;
    } else {
        advance(42, 7);
        ease(fox.head_tilt, look_at(*this, dot, 26, 24, -0.48f, 0.25f), 8);
    }
}

void FoxStep::live() {
    if (sees_red_dot()) return follow_red_dot();
    count_down(fox.state_time, dt);
    switch (fox.state) {
        case Wander:
        case Dash:
        case Flee:
        case Stalk:
            return roam(*this);
        case Leap:
        case Fall:
            return fly();
        case Tossed:
        case Dangle:
            // These two have no movement of their own here. They become Fall, and the next update
            // lets it fly.
            return enter(Fall, 2);
        case FoxState::Climb:
            return climb();
        case PullUp:
            return pull_up();
        case SlideOff:
            return slide_off();
        default:
            return stay(*this);
    }
}
