/*
 * Brings the fox onto windows, keeps it there and takes it off again. take_to_window begins either
 * a climb, which goes on through climb, pull_up and a short Leap, or a jump at a top; fly carries
 * both through the air, and land_on_window sets ride. While ride is set, ride_window moves the fox
 * with the window and sets surface and range. jump_off leaves with a leap, whereas lose_hold leads
 * through slide_off into a Fall. y grows downward, so a height is surface minus top.
 */
#include "base/num.h"
#include "base/vectors.h"
#include "world/companions/fox_step.h"

#include <cmath>

// The fox in the air, on windows and on their sides.

namespace {

using enum FoxState;

constexpr float farthest_ride = 14;  // px that a window may move in a frame without throwing it off
constexpr float top_margin = 26;     // it keeps so far from a top's ends
constexpr float narrowest_top = 95;
constexpr float paw_reach = 30;  // above its feet

bool usable(const SurfaceSpan& window, const Fox& fox) {
    return std::isfinite(window.left) && std::isfinite(window.right) && std::isfinite(window.top) &&
           window.open.x1 - window.open.x0 > narrowest_top && window.handle != fox.ride;
}

// The window whose side it stands at, looking there.
const SurfaceSpan* side_to_climb(const FoxStep& step) {
    const Fox& fox = step.fox;
    for (const SurfaceSpan& window : step.windows) {
        const float height = step.surface - window.top;
        if (!usable(window, fox) || window.is_ice() || height <= 40 || height > 280) continue;
        // The side has to reach down to 30 px above its feet or lower, or there would be nothing
        // to grip from where it stands.
        if (window.bottom < step.surface - paw_reach) continue;
        const float side = fox.facing > 0 ? window.left : window.right;
        const float inward = (fox.x - side) * fox.facing;
        // From 18 px short of the side to 6 px past it: facing right with window.left at 500, x
        // may be 482 to 506; facing left with window.right at 800, 794 to 818.
        if (inward >= -18 && inward <= 6 && window.is_open(side)) return &window;
    }
    return nullptr;
}

const SurfaceSpan* ledge_in_reach(const FoxStep& step) {
    for (const SurfaceSpan& window : step.windows) {
        const float height = step.surface - window.top;
        if (usable(window, step.fox) && height > 36 && height <= 220 && step.fox.x >= window.open.x0 - 90 &&
            step.fox.x <= window.open.x1 + 90) {
            return &window;
        }
    }
    return nullptr;
}

void start_climb(const FoxStep& step, const SurfaceSpan& window) {
    Fox& fox = step.fox;
    step.enter(FoxState::Climb, 4);
    fox.turn = 0;
    fox.ride.reset();
    fox.climb = ::Climb{window.handle, fox.facing > 0 ? window.left : window.right, window.top};
    fox.vx = fox.vy = 0;
}

void leap_onto(const FoxStep& step, const SurfaceSpan& window) {
    Fox& fox = step.fox;
    const float goal = clamp_to(fox.x, window.open.x0 + 34.0f, window.open.x1 - 34.0f);
    // The speed that just rises the height plus 34 px, from v² = 2gh, so that it comes down onto
    // the top from above. A top 100 px up gives a rise of 134 px. The time below is that of the
    // rise and 15% more, and vx is chosen to cover the way to goal in it, within 260 px/s.
    const float speed = std::sqrt(2.0f * fox_gravity * (std::max(step.surface - window.top, 36.0f) + 34.0f));
    const float time = speed / fox_gravity * 1.15f;
    if (goal != fox.x) step.face(goal - fox.x);
    step.enter(Leap, 1.2f);
    fox.turn = 0;
    fox.ride.reset();
    fox.vx = clamp_to((goal - fox.x) / std::max(time, 0.25f), -260, 260);
    fox.vy = -speed;
}

void leap_down(const FoxStep& step) {
    Fox& fox = step.fox;
    fox.ride.reset();
    step.enter(Leap, 1.2f);
    fox.vx = 120.0f * fox.facing;
    fox.vy = -230;
}

void land_on_window(const FoxStep& step, const SurfaceSpan& window) {
    Fox& fox = step.fox;
    fox.y = step.snow_on(window);
    fox.vx = fox.vy = 0;
    fox.ride = window.handle;
    // ride_window measures the window's next move from these two, so they must be set together
    // with ride.
    fox.ride_left = window.left;
    fox.ride_top = window.top;
    fox.squash = fox_landing_time;
    step.enter(Land, 0.28f);
}

// Null, and it loses its hold, when the window has gone or moved too far.
const SurfaceSpan* climbed_window(FoxStep& step) {
    Fox& fox = step.fox;
    const SurfaceSpan* window = fox.climb ? find_window(step.windows, fox.climb->window) : nullptr;
    if (window) {
        // The side isn't stored but found again as the edge nearer to the kept edge_x. With edge_x
        // at 500 and a window now from 508 to 900, it is the left one, 8 px off, and the fox
        // follows it, facing right.
        const bool left = std::fabs(window->left - fox.climb->edge_x) <= std::fabs(window->right - fox.climb->edge_x);
        const float edge = left ? window->left : window->right;
        if (std::fabs(edge - fox.climb->edge_x) <= farthest_ride &&
            std::fabs(window->top - fox.climb->top) <= farthest_ride) {
            // Kept up to date on each call, so that farthest_ride limits the move since the last
            // call and not the whole way since the climb began.
            fox.climb->edge_x = edge;
            fox.climb->top = window->top;
            step.face(left ? 1.0f : -1.0f);
            return window;
        }
    }
    step.lose_hold();
    return nullptr;
}

}  // namespace

float FoxStep::snow_on(const SurfaceSpan& window) const {
    const auto pile = window_piles.find(window.handle);
    // The bare top serves where the window has no pile or the pile gives no height at fox.x.
    return pile == window_piles.end() ? window.top : pile->second.height_at(fox.x).value_or(window.top);
}

void FoxStep::lose_hold() {
    fox.climb.reset();
    fox.ride.reset();
    fox.vx = fox.vy = 0;
    fox.tilt = 0;
    fox.turn = 0;
    fox.crouch_time = 0;
    fox.stretch = 0;
    fox.rising = false;
    fox.chase_ball.reset();
    fox.leap_windup = 0;
    fox.leaped = false;
    enter(SlideOff, 0.65f);
    kick_snow(7, {.place = {fox.x, fox.y - 8.0f}, .spread = {14, 6}, .vx = {-75, 75}, .rise = {40, 110}});
}

void FoxStep::ride_window() {
    if (!fox.ride) return;
    if (fox.state == Tossed || fox.state == Dangle || fox.state == Fall || fox.state == SlideOff) {
        fox.ride.reset();
        return;
    }
    const SurfaceSpan* window = find_window(windows, *fox.ride);
    // Where a nearer window covers it. Then it may not be listed any more, but its snow is.
    if (window ? !window->is_open(clamp_to(fox.x, window->left, window->right)) : window_piles.contains(*fox.ride)) {
        // lose_hold clears the ride and what else was going on, but enters SlideOff; leap_down has
        // to come after it, so that the fox ends up in a Leap.
        lose_hold();
        leap_down(*this);
        return;
    }
    const Vec2 moved = window ? Vec2{window->left - fox.ride_left, window->top - fox.ride_top} : Vec2{};
    if (!window || std::fabs(moved.x) > farthest_ride || std::fabs(moved.y) > farthest_ride ||
        fox.x + moved.x < window->left - 6.0f || fox.x + moved.x > window->right + 6.0f) {
        lose_hold();
        return;
    }
    // In a Leap it isn't carried along, but ride_left and ride_top are still updated below, so the
    // missed move isn't added later in one go.
    if (fox.state != Leap) {
        fox.x += moved.x;
        fox.y += moved.y;
    }
    fox.ride_left = window->left;
    fox.ride_top = window->top;
    surface = snow_on(*window);

    // On a top that goes beyond the monitor it stays where it can be seen.
    const float left = std::max(window->open.x0, 0.0f);
    const float right = std::min(window->open.x1, width);
    const float middle = (left + right) / 2.0f;
    // On a top too narrow for both margins the two ends meet in the middle, so the range never
    // turns inside out: 100 to 140 gives 120 to 120.
    range.x0 = std::min(left + top_margin, middle);
    range.x1 = std::max(right - top_margin, range.x0);
}

bool FoxStep::take_to_window() {
    // The draw comes last, so a random number is used up only when nothing else forbids it; it
    // lets about 1 call in 60 through.
    if (fox.red_dot || fox.chase_ball || rng_unit() >= 0.016f) return false;
    if (fox.state == Wander && !fox.climb) {
        if (const SurfaceSpan* window = side_to_climb(*this)) {
            start_climb(*this, *window);
            return true;
        }
    }
    if (const SurfaceSpan* window = ledge_in_reach(*this)) {
        leap_onto(*this, *window);
        return true;
    }
    return false;
}

// Otherwise a window that stays where it is would keep it for ever.
bool FoxStep::jump_off() {
    constexpr float room = 90;
    const float landing = fox.x + (top_margin + room) * fox.facing;
    // It must come down inside the monitor, 116 px ahead: at x = 100 and facing left, landing is
    // -16 and it stays.
    if (!fox.ride || fox.balancing || landing < 0 || landing > width || rng_unit() >= 0.3f) return false;
    leap_down(*this);
    return true;
}

void FoxStep::fly() {
    const Vec2 before{fox.x, fox.y};
    // A Leap with hardly any sideways speed goes forward at 135 px/s all the same; fox.vx itself
    // isn't changed.
    const float speed = fox.state == Leap && std::fabs(fox.vx) < 10 ? 135.0f * fox.facing : fox.vx;
    fox.x += speed * dt;
    fox.vy += fox_gravity * dt;
    fox.y += fox.vy * dt;
    constexpr float wall = 40;
    if (fox.x < wall) {
        fox.x = wall;
        fox.vx = 0.6f * std::fabs(fox.vx);
        fox.facing = 1;
    } else if (fox.x > width - wall) {
        fox.x = width - wall;
        fox.vx = -0.6f * std::fabs(fox.vx);
        fox.facing = -1;
    }
    if (fox.state == Leap) bat_ball_in_air();

    // Tops count only on the way down, so it can rise past a window's edge; with leaped set it
    // comes down to the ground instead.
    if (fox.vy > 0 && !fox.leaped) {
        for (const SurfaceSpan& window : windows) {
            const float top = snow_on(window);
            // Compares the heights before and after this frame, so a fast fall can't slip through
            // a top: with top at 300, going from 290 to 312 lands. The 8 px let it land even if it
            // was already slightly below, as when the snow has grown. The first window in the list
            // that fits wins.
            if (before.y <= top + 8.0f && fox.y >= top && fox.x >= window.open.x0 + top_margin &&
                fox.x <= window.open.x1 - top_margin) {
                land_on_window(*this, window);
                return;
            }
        }
    }
    const float ground_y = snow_at(fox.x);
    if (fox.y < ground_y) return;
    fox.y = ground_y;
    fox.vx = fox.vy = 0;
    fox.squash = fox_landing_time;
    kick_snow(6, {.place = {fox.x, ground_y - 4.0f}, .spread = {12, 0}, .vx = {-80, 80}, .rise = {45, 110}});
    // When this returns true, the states below must not replace what it has begun.
    if (land_among_balls()) return;
    if (fox.state == Fall) {
        enter(Land, 0.28f);
    } else {
        enter(Idle, 2.2f);
    }
}

void FoxStep::climb() {
    // On null, climbed_window has already entered SlideOff, so nothing more may be set here.
    if (!climbed_window(*this)) return;
    ease(fox.x, fox.climb->edge_x - 6.0f * fox.facing, 12);
    fox.y = std::min(fox.y - 105.0f * dt, surface);
    fox.leg_phase = wrap_phase(fox.leg_phase + 16.0f * dt);
    fox.tilt = -0.15f * fox.facing;
    fox.state_clock += dt;
    // The climb is over 16 px below the top, or when state_time has run out. The highest side, 280
    // px, takes about 2.5 s at 105 px/s. Either way the fox is then put 14 px below the top, where
    // pull_up holds it.
    if (fox.y > fox.climb->top + 16.0f && fox.state_time > 0) return;
    fox.y = fox.climb->top + 14.0f;
    enter(PullUp, 0.75f);
    fox.tilt = 0;
    fox.head_tilt = -0.12f;
}

void FoxStep::pull_up() {
    if (!climbed_window(*this)) return;
    fox.state_clock += dt;
    fox.x = fox.climb->edge_x - 5.0f * fox.facing;
    fox.y = fox.climb->top + 14.0f;
    fox.tilt = 0;
    fox.head_tilt = 0.12f * std::sin(6.0f * fox.state_clock) - 0.08f;
    if (fox.state_time > 0) return;
    // The hold is given up before the hop, and fly takes over. The fox starts 5 px outside the
    // edge, so it has to get 31 px inward before top_margin lets fly land it, if the top is open
    // from that edge on.
    fox.climb.reset();
    enter(Leap, 1);
    fox.vx = 90.0f * fox.facing;
    fox.vy = -230;
    fox.squash = 0.18f;
}

void FoxStep::slide_off() {
    fox.leg_phase = wrap_phase(fox.leg_phase + 36.0f * dt);
    fox.body_phase = wrap_phase(fox.body_phase + 12.0f * dt);
    fox.tilt = 0.22f * std::sin(0.5f * fox.leg_phase);
    fox.y = std::min(fox.y + 18.0f * dt, surface);
    if (rng_unit() < 0.28f) {
        kick_snow(1, {.place = {fox.x, fox.y - 8.0f}, .spread = {14, 6}, .vx = {-75, 75}, .rise = {40, 110}});
    }
    if (fox.state_time > 0) return;
    enter(Fall, 2);
    fox.vx = 0;
    // Already moving down and with leaped cleared by lose_hold, it can be caught by a window top
    // below as soon as fly runs.
    fox.vy = 20;
    fox.tilt = 0;
}
