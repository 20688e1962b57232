/*
 * Runs one time step for all balls: support drops what has lost its hold, melt shrinks what has
 * lain idle, roll_and_bump moves loose balls and parts those that overlap, and fly_snowballs comes
 * last. The steps share the flags, the speed and the idle_time of each ball. Rolling and bumping
 * set idle_time back to zero, which puts off melting. Positions are screen pixels with y
 * downwards, and the snow under a ball is looked up again as a Pile whenever a step needs it.
 */
#include "base/num.h"
#include "base/random.h"
#include "world/queries.h"
#include "world/toys/snowball_stack.h"

#include <algorithm>
#include <cmath>

// Snowballs that lie somewhere: they settle, melt, roll and bump into each other.

namespace {

constexpr float gravity = 920;
constexpr float smallest_radius = 2;  // melted

// What doesn't hold falls.

bool is_held_up(const World& world, const Snowball& ball) {
    // The ball's own flag isn't enough: the hand or the fox must also name this ball, otherwise it
    // counts as let go and falls.
    if (ball.held) return world.held.snowball == ball.id;
    if (ball.on_nose) return world.fox.nose_ball == ball.id;
    if (ball.stacked) {
        // A parent that is gone, flies or was picked up carries nothing. So a stack comes down
        // ball by ball, each noticing on its own turn, at the latest in the next update.
        const Snowball* below = find_snowball(world.snowballs, ball.parent_id);
        return below && !below->airborne && !below->held && !below->on_nose;
    }
    // A flying ball counts as held up because it needs no second launch, which would wipe out its
    // speed.
    return ball.airborne || ball.building || ball.on_ground || ball.surface == SurfaceKind::WindowTop;
}

// What stands still sinks with the snow and falls off a window that has become too narrow.
void settle(World& world, Snowball& base, float dt) {
    const Pile* pile = pile_for_snowball(world, base.surface, base.window, base.on_ground, {base.x, base.y});
    if (!pile) return;
    if (base.surface == SurfaceKind::WindowTop && (base.x < pile->x0 || base.x > pile->x0 + pile->width)) {
        launch_snowball(base, 0, 0);
        return;
    }
    base.vx = 0;
    // A positive gap means the snow has sunk. The base follows at no more than 160 px/s, 4 px in a
    // step of 0.025 s, and isn't raised when the snow is higher.
    const float gap = snowball_rest_y(*pile, base.x, base.radius) - base.y;
    if (gap > 0) base.y += std::min(gap, 160 * dt);
    // Whatever stands on the base has to follow it down, or gaps would open in the stack.
    seat_stack(world.snowballs, base);
}

void support(World& world, float dt) {
    for (Snowball& ball : world.snowballs) {
        if (!is_held_up(world, ball)) {
            // The role goes before the launch, so that a falling head or body no longer passes for
            // part of a snowman.
            if (ball.stacked) ball.role = SnowballRole::Plain;
            launch_snowball(ball, 0, 0);
        }
        if (ball.role == SnowballRole::Body && !ball.stacked) ball.role = SnowballRole::Plain;
        const bool stands = is_free(ball) && !ball.stacked && world.held.scooped != ball.id;
        // Loose balls are left to roll(), which finds their height itself; settle() would set
        // their speed to zero.
        if (stands && !is_loose(world, ball)) settle(world, ball, dt);
    }
}

// Melting.

void water_snow(World& world, const Snowball& ball, float area) {
    const std::optional<size_t> strip = landing_strip(world.strips, ball.x, ball.y);
    Pile* pile = ball.surface == SurfaceKind::WindowTop
                     ? pile_for_snowball(world, ball.surface, ball.window, false, {ball.x, ball.y})
                     : (ball.on_ground && strip ? strip_pile(world, *strip) : nullptr);
    const std::optional<size_t> column = pile ? pile->column_at(ball.x) : std::nullopt;
    if (!column || pile->blocked[*column]) return;
    // The melted ring comes back as snow in the one column under the ball, a fifth of it lost, and
    // never above what the column can hold.
    pile->heights[*column] =
        std::min(pile->heights[*column] + 0.8f * area / Pile::column_width, pile->capacities[*column]);
    pile->unsettled = true;
}

void melt(World& world, float dt) {
    constexpr float patience = 90;  // s
    for (Snowball& ball : world.snowballs) {
        // A ball that is airborne but slow may be stuck between others, so its time counts as
        // well; any faster flight sets the clock back to zero.
        const bool wedged = ball.airborne && std::hypot(ball.vx, ball.vy) < 120;
        ball.idle_time = wedged || is_loose(world, ball) ? ball.idle_time + dt : 0.0f;
        if (ball.idle_time < patience) continue;
        // After 90 idle seconds the radius shrinks by 0.25 px/s, so a ball of 10 takes 32 s to get
        // down to 2.
        const float melted = std::min(ball.radius, 0.25f * dt);
        water_snow(world, ball, two_pi * ball.radius * melted);
        ball.radius -= melted;
        // The centre sinks by what the radius lost, so the underside stays on the snow.
        ball.y += melted;
    }
    // Erasing moves the later balls to other places in the vector, so it waits until the loop is
    // done. Parts of stacks and balls in flight or in the hand stay, however small.
    std::erase_if(world.snowballs, [](const Snowball& ball) {
        return ball.radius < smallest_radius && !ball.airborne && !ball.held && !ball.stacked &&
               ball.role == SnowballRole::Plain;
    });
}

// Rolling.

float slope_under(const Pile& pile, const Snowball& ball) {
    // The slope is taken between two points on either side, at least 3 px away, so single bumps
    // count for less. Beyond an end the height of the end is used.
    const float reach = std::max(0.8f * ball.radius, 3.0f);
    const auto snow_at = [&](float x) {
        return pile.height_at(clamp_to(x, pile.x0, pile.x0 + pile.width)).value_or(pile.top_y);
    };
    return (snow_at(ball.x + reach) - snow_at(ball.x - reach)) / (2 * reach);
}

void bounce_off_ends(Snowball& ball, const Pile& pile) {
    const float first_x = pile.x0 + ball.radius;
    const float last_x = pile.x0 + pile.width - ball.radius;
    if (ball.x < first_x) {
        ball.x = first_x;
        // fabs makes the new speed point inwards whichever way the ball was going.
        ball.vx = 0.35f * std::fabs(ball.vx);
    } else if (ball.x > last_x) {
        ball.x = last_x;
        ball.vx = -0.35f * std::fabs(ball.vx);
    }
}

void roll(World& world, Snowball& ball, float dt) {
    const Pile* pile = pile_for_snowball(world, ball.surface, ball.window, ball.on_ground, {ball.x, ball.y});
    if (!pile) return;
    const float slope = slope_under(*pile, ball);
    const float rest = snowball_rest_y(*pile, ball.x, ball.radius);
    // A ball at rest is left alone, so its idle_time keeps growing and it can melt.
    if (std::fabs(slope) < 0.07f && ball.vx == 0 && std::fabs(ball.y - rest) < 0.05f) return;
    roll_snowball_step(ball, dt, gravity, slope, rest);
    if (ball.vx != 0) ball.idle_time = 0;

    if (ball.surface == SurfaceKind::Ground) {
        bounce_off_ends(ball, *pile);
    } else if (ball.x < pile->x0 || ball.x > pile->x0 + pile->width) {
        // Windows have no walls: a ball whose centre passes the end flies off with the speed it
        // had.
        launch_snowball(ball, ball.vx, 0);
        return;
    }
    // The ball has moved, so another pile may lie under it now. Where the snow rises faster than
    // the step lifts the ball, this keeps it from sinking in by more than 0.5 px.
    pile = pile_for_snowball(world, ball.surface, ball.window, ball.on_ground, {ball.x, ball.y});
    if (pile) ball.y = std::min(ball.y, snowball_rest_y(*pile, ball.x, ball.radius) + 0.5f);
}

// Collisions of balls side by side.

bool can_touch(const Snowball& a, const Snowball& b) {
    const auto lies = [](const Snowball& ball) {
        return !ball.airborne && !ball.held && !ball.on_nose && !ball.building && !ball.hidden && !ball.stacked;
    };
    return lies(a) && lies(b) && a.surface == b.surface && a.on_ground == b.on_ground &&
           (a.surface == SurfaceKind::Ground || a.window == b.window);
}

void spawn_bump_snow(World& world, float x, float y, float speed) {
    const int count = std::clamp(to_whole<int>(speed / 60), 1, 4);
    for (int i = 0; i < count; ++i) {
        const float snow_y = y - 4 * rng_unit();
        const float vx = 80 * rng_unit() - 40;
        spawn_burst_particle(world, x, snow_y, vx, -(50 * rng_unit() + 30), source_snowball);
    }
}

// `rolls` tells which of the two can move; the other one is as good as a wall.
void bump(World& world, Snowball& a, Snowball& b, bool a_rolls, bool b_rolls) {
    const float reach = a.radius + b.radius;
    const float dx = b.x - a.x;
    const float dy = b.y - a.y;
    if (!(std::fabs(dy) < 0.98f * reach)) return;
    // How far apart the centres must be sideways for the balls to just touch. Two of radius 10
    // with a height difference of 12 need 16; if dx is 10, the push is 6.
    const float apart = std::sqrt(std::max(reach * reach - dy * dy, 0.0f));
    if (!(std::fabs(dx) < apart)) return;

    const float side = dx >= 0 ? 1.0f : -1.0f;
    const float mass_a = a.radius * a.radius;
    const float mass_b = b.radius * b.radius;
    const float mass = mass_a + mass_b;
    // The lighter ball gives way more: with radii 10 and 20 the masses are 100 and 400, and a
    // takes 0.8 of the push.
    const float share_a = !a_rolls ? 0.0f : !b_rolls ? 1.0f : mass_b / mass;
    const float push = (apart - std::fabs(dx)) * side;
    const float contact_x = a.x + a.radius * side;
    const float approach = side * (a.vx - b.vx);
    if (approach > 0) {
        if (!a_rolls) {
            b.vx *= -0.4f;
        } else if (!b_rolls) {
            a.vx *= -0.4f;
        } else {
            constexpr float bounce = 0.45f;
            const float momentum = a.vx * mass_a + b.vx * mass_b;
            const float rebound = (a.vx - b.vx) * bounce;
            // Momentum is kept and 45 % of the closing speed comes back: equal balls at 100 and
            // -100 part at -45 and 45.
            a.vx = (momentum - rebound * mass_b) / mass;
            b.vx = (momentum + rebound * mass_a) / mass;
        }
    }
    a.x -= share_a * push;
    b.x += (1 - share_a) * push;
    a.idle_time = b.idle_time = 0;
    if (approach > 40) spawn_bump_snow(world, contact_x, (a.y + b.y) / 2, approach);
}

void roll_and_bump(World& world, float dt) {
    std::vector<Snowball>& balls = world.snowballs;
    std::vector<bool> rolls(balls.size());
    // Asked once before anything moves. A ball that roll() sends off a window keeps its mark, but
    // can_touch() then leaves it out.
    for (size_t i = 0; i < balls.size(); ++i) rolls[i] = is_loose(world, balls[i]);
    for (size_t i = 0; i < balls.size(); ++i) {
        if (rolls[i]) roll(world, balls[i], dt);
    }
    for (size_t i = 0; i < balls.size(); ++i) {
        for (size_t j = i + 1; j < balls.size(); ++j) {
            if ((rolls[i] || rolls[j]) && can_touch(balls[i], balls[j])) {
                bump(world, balls[i], balls[j], rolls[i], rolls[j]);
            }
        }
    }
}

}  // namespace

void update_snowballs(World& world, float dt) {
    if (!(dt > 0) || !std::isfinite(dt)) return;
    support(world, dt);
    melt(world, dt);
    roll_and_bump(world, dt);
    fly_snowballs(world, dt);
}
