/*
 * Advances the fox by one frame. `Fox::update` packs the frame's inputs into a `FoxStep` that
 * refers back to the fox, so the helpers read and change the same state through it. After the
 * clocks, one of three branches moves the body: it hangs from the pointer, obeys whoever leads it,
 * or heeds the pointer and lives by itself. Snow, the balanced ball and the tail follow in all
 * three cases. The tail comes last because it is driven by how far the body has moved since the
 * start of the step.
 */
#include "world/companions/fox.h"

#include "base/num.h"
#include "base/vectors.h"
#include "world/companions/fox_step.h"

#include <algorithm>
#include <cmath>
#include <initializer_list>

namespace {

using enum FoxState;

bool one_of(FoxState state, std::initializer_list<FoxState> states) {
    return std::find(states.begin(), states.end(), state) != states.end();
}

// How long the body takes from one state's pose to another's, s.
float seconds_of_change(FoxState from, FoxState to) {
    const auto falls = [](FoxState state) { return one_of(state, {Leap, Tossed, Dangle, Fall}); };
    const bool walked = one_of(from, {Wander, Dash});
    const bool walks = one_of(to, {Wander, Dash});
    // The first rule that matches wins, so narrow pairs must stand above broad ones. Leap to Land
    // gives 0.08 here; below the rule for falling states it would give 0.14.
    if (to == SlideOff) return 0.10f;
    // Holds in both directions, and ahead of the quick rules: RollOnBack to Flee takes 0.42, not
    // 0.14. With a falling state on the other side the later rules decide.
    if (one_of(RollOnBack, {from, to}) && !falls(from) && !falls(to)) return 0.42f;
    if (to == Fall) return from == SlideOff ? 0.10f : 0.14f;
    if (to == Land) return one_of(from, {Leap, Fall}) ? 0.08f : one_of(from, {Tossed, Dangle, PullUp}) ? 0.14f : 0.24f;
    if (falls(from) || one_of(to, {Flee, Leap, Tossed, Dangle})) return 0.14f;
    if (to == FoxState::Climb) return 0.16f;
    if (to == PullUp) return from == FoxState::Climb ? 0.16f : 0.24f;
    if (from == PullUp) return 0.14f;
    if (from == Idle && (walks || to == Stalk)) return 0.32f;
    if (from == Sleep && walks) return 0.44f;
    if (from == Shake && (walks || to == Idle)) return 0.20f;
    if (from == Stretch && (to == Wander || to == Idle)) return 0.26f;
    if (from == Land && (to == Wander || to == Idle)) return 0.22f;
    if (to == Idle && (walked || from == Stalk)) return 0.32f;
    if ((to == Idle && from == LieAwake) || (to == LieAwake && from == Idle)) return 0.34f;
    if (to == Sleep && walked) return 0.44f;
    if (to == Sleep && from == LieAwake) return 0.38f;
    if (to == Stretch && one_of(from, {Idle, LieAwake, Sleep})) return 0.20f;
    if (to == Shake) return from == Stretch ? 0.16f : 0.20f;
    return 0.24f;
}

void hang_from_pointer(const FoxStep& step) {
    Fox& fox = step.fox;
    // Without a pointer it stays where it hangs and keeps its last drag speed.
    if (!step.pointer) return;
    const Vec2 before{fox.x, fox.y};
    // The grab offset from `pick_up` keeps the fox from jumping to the pointer. The inner max
    // keeps the upper limit above the lower one: a strip 50 px wide gives 32..64 instead of
    // 32..18.
    fox.x = clamp_to(step.pointer->x + fox.grab_dx, 32, std::max(step.width - 32.0f, 64.0f));
    fox.y = clamp_to(step.pointer->y + fox.grab_dy, 40, std::max(step.surface, 40.0f));
    const Vec2 moved = Vec2{fox.x, fox.y} - before;
    fox.drag_distance += length_of(moved);
    // A running average, so that one jerky frame doesn't decide the throw in `drop`. From rest, 10
    // px in 0.016 s is 625 px/s and counts as 281. It uses the clamped way, so pulling against the
    // edge adds no speed.
    fox.drag_vx = 0.55f * fox.drag_vx + 0.45f * moved.x / step.dt;
    fox.drag_vy = 0.55f * fox.drag_vy + 0.45f * moved.y / step.dt;
    fox.leg_phase = wrap_phase(fox.leg_phase + 19.0f * step.dt);
    fox.tilt = clamp_to(-0.0012f * fox.drag_vx, -0.52f, 0.52f);
    if (fox.puff_cooldown <= 0 && std::fabs(fox.drag_vx) > 260) fox.wake(step.surface, step.particles);
}

// Others lead it; it only falls by itself.
void obey(const FoxStep& step) {
    constexpr float on_the_ground = 1.5f;
    Fox& fox = step.fox;
    fox.ride.reset();
    fox.tilt = 0;
    // A led fox that stands on the ground must leave here, or gravity would land it anew in each
    // frame and squash it again.
    if (fox.vy == 0 && fox.y > step.surface - on_the_ground) return;
    fox.x = clamp_to(fox.x + fox.vx * step.dt, step.range.x0, step.range.x1);
    fox.vy += fox_gravity * step.dt;
    fox.y += fox.vy * step.dt;
    // y grows downward, so a negative vy is a rise. Landing counts only on the way down.
    if (fox.vy < 0 || fox.y < step.surface) return;
    fox.y = step.surface;
    fox.vx = fox.vy = 0;
    fox.squash = 0.25f;
}

// The pointer.

void measure_pointer(const FoxStep& step) {
    Fox& fox = step.fox;
    const Vec2 last{fox.last_pointer_x, fox.last_pointer_y};
    // NaN stands for "no way known": the pointer is absent now or was absent in the last frame.
    // The speed then halves instead of taking a new sample.
    const float way = step.pointer ? length_of(*step.pointer - last) : std::nanf("");
    if (std::isfinite(way)) {
        constexpr float jump = 260;  // it has been put elsewhere
        // A jump adds nothing, but the old speed still fades by a quarter. Otherwise 20 px in
        // 0.016 s, 1250 px/s, lifts a resting value to about 312.
        fox.pointer_speed = 0.75f * fox.pointer_speed + (way > jump ? 0.0f : 0.25f * std::min(way / step.dt, 4000.0f));
    } else {
        fox.pointer_speed *= 0.5f;
    }
    const Vec2 nowhere{std::nanf(""), std::nanf("")};
    const Vec2 now = step.pointer.value_or(nowhere);
    fox.last_pointer_x = now.x;
    fox.last_pointer_y = now.y;
}

constexpr float calm_pointer = 900;  // px/s

bool touched(const FoxStep& step) {
    const Fox& fox = step.fox;
    return step.pointer && std::fabs(step.pointer->x - fox.x) < 46 &&
           std::fabs(step.pointer->y - (fox.feet_y(step.surface) - 28.0f)) < 36;
}

void enjoy_petting(const FoxStep& step) {
    Fox& fox = step.fox;
    // Must be read before `wake`, which turns Sleep into Idle.
    const bool slept = fox.state == Sleep;
    fox.wake(step.surface, step.particles);
    fox.petting = std::min(fox.petting + 3.5f * step.dt, 1.0f);
    if (slept) {
        step.enter(LieAwake, 2.5f);
    } else if (one_of(fox.state, {Wander, BounceLookingBack, BounceHappily})) {
        step.enter(Idle, 2.5f);
        fox.vx = 0;
    } else if (one_of(fox.state, {Idle, LieAwake})) {
        // Lengthens a short rest but doesn't cut a longer one.
        fox.state_time = std::max(fox.state_time, 1.5f);
    }
}

// Needs a pointer, as it dereferences it. The caller's distance test ensures that, since a missing
// pointer counts as endlessly far.
void dash_from_pointer(const FoxStep& step) {
    Fox& fox = step.fox;
    fox.startle_cooldown = 8;
    step.face(step.pointer->x <= fox.x ? 1.0f : -1.0f);
    step.enter(Dash, 1.3f);
    fox.squash = 0.22f;
    fox.petting = 0;
    const float back = -fox.facing;
    step.kick_snow(4, {{fox.x, step.surface - 2.0f}, {10, 0}, {30.0f * back, 90.0f * back}, {40, 110}});
}

void heed_pointer(const FoxStep& step) {
    Fox& fox = step.fox;
    measure_pointer(step);
    const bool in_touch = touched(step);
    const float away =
        step.pointer ? length_of(*step.pointer - Vec2{fox.x, step.surface - 24.0f}) : std::numeric_limits<float>::max();

    if (in_touch && fox.pointer_speed < calm_pointer) {
        enjoy_petting(step);
    } else {
        count_down(fox.petting, 1.6f * step.dt);
    }
    // Attention and petting exclude each other: from a petting of 0.2 up the goal is 0, even with
    // the pointer close by.
    step.ease(fox.attention, fox.petting < 0.2f && away < 230 ? 1.0f : 0.0f, 6);

    const bool may_dash = fox.startle_cooldown <= 0 && !fox.chase_ball && !fox.ride &&
                          one_of(fox.state, {Wander, Idle, LieAwake, Stretch, Doze, BounceHappily, Wash});
    // Sleep isn't among the states that may dash, so a fast pointer leaves the sleeper alone,
    // while a calm one within 110 px makes it lie awake.
    if (away < 150 && !in_touch && fox.pointer_speed > 1500 && may_dash) {
        dash_from_pointer(step);
    } else if (away < 110 && fox.state == Sleep && fox.pointer_speed < calm_pointer) {
        step.enter(LieAwake, 3);
    }
    if (fox.state != Idle || !step.pointer || fox.red_dot) return;
    const Vec2 to_pointer = *step.pointer - Vec2{fox.x, step.surface - 28.0f};
    // The 14 px band keeps it from flipping from side to side while the pointer is almost above
    // it.
    if (std::fabs(to_pointer.x) <= 14 || length_of(to_pointer) >= 220) return;
    if (to_pointer.x * fox.facing < 0) step.face(to_pointer.x);
}

// Snow on its back.
void shake_snow_off(const FoxStep& step) {
    Fox& fox = step.fox;
    if (fox.state == Shake && fox.snow_cover > 0.01f) {
        // The chance shrinks with the cover, so the spray thins out towards the end. At 0.5 it is
        // 0.8 per frame and side pair.
        if (rng_unit() < 1.6f * fox.snow_cover) {
            for (const float side : {-1.0f, 1.0f}) {
                step.kick_snow(
                    1, {{fox.x + 14.0f * side, fox.y - 24.0f}, {4, 8}, {20.0f * side, 80.0f * side}, {40, 110}});
            }
        }
        count_down(fox.snow_cover, 1.4f * step.dt);
        return;
    }
    const bool may_shake = fox.is_free() && !fox.ride && !step.is_busy_with_ball() &&
                           one_of(fox.state, {Wander, Idle, LieAwake, Doze, BounceHappily, Beg, Wash, Cower});
    if (!may_shake || fox.snow_cover <= 0.55f) return;
    // A rate per second times `dt`: 0.85 at full cover. More snow makes it shake sooner.
    if (rng_unit() >= (0.6f * fox.snow_cover + 0.25f) * step.dt) return;
    step.enter(Shake, 1.15f);
    fox.vx = 0;
    fox.squash = 0.2f;
}

// The tail lags behind what the body does.
void swing_tail(Fox& fox, Vec2 before, float dt) {
    const auto speed = [dt](float way) {
        const float value = way / dt;
        // Limits the speed, so that being put elsewhere within a step doesn't fling the tail.
        return std::isfinite(value) ? clamp_to(value, -600, 600) : 0.0f;
    };
    const Vec2 v{speed(fox.x - before.x), speed(fox.y - before.y)};
    // Three pulls add up: rising or falling, running (the same both ways, full from about 178
    // px/s), and speeding up along the facing. The floor under `dt` keeps very short frames from
    // blowing up the last one.
    float target = clamp_to(0.0014f * v.y, -0.34f, 0.34f) - std::min(0.0009f * std::fabs(v.x), 0.16f) -
                   clamp_to(fox.facing * (v.x - fox.last_vx) / std::max(dt, 0.015f) * 0.00035f, -0.22f, 0.22f);
    if (std::fabs(v.x) < 8 && std::fabs(v.y) < 8 && fox.state != Sleep) {
        target += 0.09f * std::sin(0.62f * fox.body_phase) + 0.045f * std::cos(1.13f * fox.body_phase);
    }
    target = clamp_to(target, -0.48f, 0.48f);
    // A damped spring, stepped speed first and then angle. Its damping of 7.6 is below the
    // critical 13 or so for a stiffness of 42, so the tail overshoots before it settles. The cap
    // on the step keeps a long frame from making it unstable.
    const float h = std::min(dt, 0.05f);
    fox.tail_speed =
        clamp_to(fox.tail_speed + (42.0f * (target - fox.tail_angle) - 7.6f * fox.tail_speed) * h, -4.5f, 4.5f);
    fox.tail_angle = clamp_to(fox.tail_angle + fox.tail_speed * h, -0.52f, 0.52f);
    fox.last_vx = v.x;
}

}  // namespace

void FoxStep::kick_snow(int count, const Spray& spray) const {
    for (int i = 0; i < count; ++i) {
        const float x = spray.place.x + spray.spread.x * (2.0f * rng_unit() - 1.0f);
        const float y = spray.place.y + spray.spread.y * (2.0f * rng_unit() - 1.0f);
        // The rise is negated because y grows downward.
        particles.push_back(make_burst_particle(x, y, spray.vx.draw(), -spray.rise.draw(), source_fox_puff, 0));
    }
}

bool Fox::is_free() const {
    return present && !held && !puppet && !scene_busy;
}

void Fox::change_pose() {
    // The fade starts from the stance of the last call, so compare before `stance_seen` is
    // overwritten. Within one state it is just refreshed.
    if (state != stance_seen.state) stance_change.begin(stance_seen, seconds_of_change(stance_seen.state, state));
    stance_seen = stance();
}

void Fox::run_clocks(float dt) {
    body_phase = wrap_phase(body_phase + (state == Flee ? 8.5f : 4.2f) * dt);
    wiggle_phase = wrap_phase(wiggle_phase + 13.0f * dt);
    for (float* time : {&squash, &snowy_nose_left, &chase_cooldown, &crouch_time, &puff_cooldown})
        count_down(*time, dt);
    // One number holds both phases. From -2.2 it counts up to 0, becomes 0.13 with the eyes shut,
    // counts down, and then waits another 2.2 to 5.2 s.
    if (blink > 0) {
        blink -= dt;
        if (blink <= 0) blink = -(2.2f + 3.0f * rng_unit());
    } else {
        blink += dt;
        if (blink >= 0) blink = 0.13f;
    }
    stance_change.run(dt);

    // It turns round in a moment, and its tail swings after it.
    constexpr float turn_time = 0.2f;
    // Holds just in the first frame of a turn, so the tail gets one push. With a `dt` of 0.016,
    // `last_facing` then goes from 1 to 0.84 and the product is above -1.
    if (last_facing * facing <= -1) tail_speed = clamp_to(tail_speed + 2.4f, -4.5f, 4.5f);
    last_facing += clamp_to(facing - last_facing, -2 * dt / turn_time, 2 * dt / turn_time);
}

std::optional<uint32_t> Fox::update(float dt, float strip_width, const Pile& ground,
                                    const std::unordered_map<WindowHandle, Pile>& window_piles,
                                    std::span<const SurfaceSpan> windows, Vec2 pointer, std::vector<Snowball>& balls,
                                    std::vector<Particle>& particles, std::optional<FoxPrey> prey) {
    // Written as `!(dt > 0)` to catch NaN too; the steps below divide by `dt`.
    if (!present || !(dt > 0) || !std::isfinite(dt)) return std::nullopt;
    constexpr float nowhere = -900;
    const bool pointer_counts =
        std::isfinite(pointer.x) && std::isfinite(pointer.y) && pointer.x > nowhere && pointer.y > nowhere;
    FoxStep step{.fox = *this,
                 .dt = dt,
                 .width = strip_width,
                 .ground = ground,
                 .window_piles = window_piles,
                 .windows = windows,
                 .pointer = pointer_counts ? std::optional(pointer) : std::nullopt,
                 .balls = balls,
                 .particles = particles,
                 .prey = prey};
    step.surface = step.snow_at(x);
    step.range = {45, std::max(strip_width - 45.0f, 80.0f)};
    // Zero or less means "on the ground", so it must become a real height before `before` is
    // taken, or the tail would see a huge fall.
    if (y <= 0) y = step.surface;
    const Vec2 before{x, y};

    if (is_free()) step.ride_window();
    run_clocks(dt);
    // Being held goes before being led, even if `puppet` or `scene_busy` is set.
    if (held) {
        hang_from_pointer(step);
    } else if (!is_free()) {
        obey(step);
    } else {
        // Runs down only while the fox is free; being held or led doesn't use it up.
        count_down(startle_cooldown, dt);
        heed_pointer(step);
        step.look_for_prey();
        step.live();
    }
    shake_snow_off(step);
    step.balance_ball();
    swing_tail(*this, before, dt);
    return step.knocked;
}
