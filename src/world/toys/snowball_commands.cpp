/*
 * Lets the pointer pick balls up, press new ones from snow, aim them like a sling and roll them
 * along a surface, and lets a dragged window shed its snow and balls. A ball in the hand or being
 * rolled is remembered in `world.held` by id and looked up again on each call, because the ball
 * list can grow and move its elements. Picking and scooping both end in `hold`, which sets the
 * origin and offset that dragging and aiming read later.
 */
#include "base/num.h"
#include "base/random.h"
#include "base/vectors.h"
#include "world/queries.h"
#include "world/toys/snowball_stack.h"

#include <algorithm>
#include <cmath>

// What the pointer and dragged windows do with snowballs.

namespace {

// Radius of a ball pressed from that much snow.
float pressed_radius(float area) {
    // Up to about 84 square px the radius is 6, from about 524 on it is 15. Between them, 300
    // square px give sqrt(1.35 * 300 / pi), about 11.4.
    return clamp_to(std::sqrt(1.35f * std::max(area, 0.0f) / pi), 6, 15);
}

// Whatever stands on a ball that is taken away hops off, and the rest is no snowman any more.
void dissolve_stack(World& world, uint32_t id) {
    std::vector<Snowball>& balls = world.snowballs;
    const uint32_t base = stack_base(balls, id);
    // The ids are gathered before anything is launched, since a launched ball leaves its stack and
    // could no longer be found through it.
    const std::vector<uint32_t> above = collect_stack(balls, id);
    for (const uint32_t part : collect_stack(balls, base)) find_snowball(balls, part)->role = SnowballRole::Plain;
    for (size_t i = 1; i < above.size(); ++i) {
        const float vx = 100 * rng_unit() - 50;
        launch_snowball(*find_snowball(balls, above[i]), vx, -(40 + 60 * rng_unit()));
    }
    world.snowman_looks.erase(base);
}

// Overwrites the surface and window, so callers must have finished with them. The ball need not be
// in the list yet, as only its id and position are remembered.
void hold(World& world, Snowball& ball, Vec2 pointer) {
    ball.surface = SurfaceKind::Ground;
    ball.window = 0;
    ball.building = ball.on_ground = ball.on_nose = ball.stacked = false;
    ball.role = SnowballRole::Plain;
    ball.squash = 0;
    ball.home_x.reset();
    ball.home_ground.reset();
    ball.held = true;
    world.held.snowball = ball.id;
    world.held.scooped.reset();
    world.held.pull_origin = {ball.x, ball.y};
    // Keeps the grabbed point under the pointer: a ball centred 4 px to the left of it stays 4 px
    // to the left while it is dragged.
    world.held.snowball_offset = Vec2{ball.x, ball.y} - pointer;
    world.held.snowball_velocity = {};
}

// A loose ball of that surface within reach of x, the ball of the last frame first.
std::optional<uint32_t> ball_to_roll(const World& world, const SurfaceSample& surface, float x, float last_x) {
    const auto lies_there = [&](const Snowball& ball) {
        return is_free(ball) && !ball.stacked && !ball_on(world.snowballs, ball.id) &&
               lies_on(ball, surface.kind, surface.handle, surface.top_y);
    };
    const Snowball* last = world.held.scooped ? find_snowball(world.snowballs, *world.held.scooped) : nullptr;
    // Measured from the pointer's previous x, so that a quick movement doesn't lose the ball. With
    // radius 10 it may lie 35 px from that point, while a newly chosen ball must be within 22 px
    // of the current x.
    if (last && lies_there(*last) && std::fabs(last->x - last_x) <= last->radius + 25) return last->id;
    const auto near = std::find_if(world.snowballs.begin(), world.snowballs.end(), [&](const Snowball& ball) {
        return lies_there(ball) && std::fabs(ball.x - x) <= ball.radius + 12;
    });
    return near == world.snowballs.end() ? std::nullopt : std::optional(near->id);
}

std::optional<uint32_t> begin_ball(World& world, const SurfaceSample& surface, float x) {
    const bool on_ground = surface.kind == SurfaceKind::Ground;
    const Pile* pile = pile_for_snowball(world, surface.kind, surface.handle, on_ground, {x, surface.top_y});
    const std::optional<size_t> column = pile ? pile->column_at(x) : std::nullopt;
    if (!column || !(pile->heights[*column] > 1.5f)) return std::nullopt;
    Snowball ball = make_snowball(world.next_snowball_id++, x, surface.top_y - 2);
    ball.surface = surface.kind;
    ball.window = surface.handle;
    ball.on_ground = on_ground;
    world.snowballs.push_back(ball);
    // Comes after the push so that the new ball counts towards the limit; its id is passed as the
    // one to keep.
    cap_snowballs(world, ball.id);
    return ball.id;
}

void throw_flakes(World& world, Vec2 foot, float depth, float count, WindowHandle window, Vec2 kick) {
    for (; count > 0 && world.particles.size() < most_particles; count -= 1) {
        // The fraction left after the whole flakes is the chance of one more: a count of 2.4
        // throws two and, four times in ten, a third.
        if (count < 1 && rng_unit() >= count) return;
        const float x = foot.x + 3 * rng_unit() - 1.5f;
        const float y = foot.y - rng_unit() * depth;
        const float share = 0.35f + 0.65f * rng_unit();
        const float vx = share * kick.x + 70 * rng_unit() - 35;
        const float vy = share * kick.y + 70 * rng_unit() - 45;
        Particle snow = make_burst_particle(x, y, vx, vy, static_cast<int64_t>(window), world.world_time + 1.6);
        snow.size = rng_unit() < 0.35f ? 4.5f + 3 * rng_unit() : 1.6f + 2 * rng_unit();
        snow.passes_windows = true;
        world.particles.push_back(snow);
    }
}

void shake_off(World& world, Pile& pile, WindowHandle window, float fraction, Vec2 kick) {
    constexpr float flake = 2.2f;  // px of depth that one flake stands for
    float sum = 0;
    for (const float height : pile.heights) sum += height;
    const float room = std::max(1200 - static_cast<float>(world.particles.size()), 16.0f);
    // Thins out the flakes, not the loss of snow. With a summed depth of 8800 and a fraction of
    // 0.5, 2000 flakes are due; if 600 particles exist already, there is room for 600 and the
    // share shown is 0.3.
    const float shown = std::min(room / std::max(fraction * sum / flake, 1.0f), 1.0f);
    for (size_t i = 0; i < pile.heights.size(); ++i) {
        const float depth = pile.heights[i];
        // Leaves no thin remnant: at a fraction of 0.5 a depth of 10 loses 5, but a depth of 3
        // would keep only 1.5 and so loses everything.
        const float taken = (1 - fraction) * depth < 1.8f ? depth : fraction * depth;
        pile.heights[i] = depth <= 0.6f ? 0.0f : depth - taken;
        if (depth <= 0.6f) continue;
        throw_flakes(world, {pile.column_x(i), pile.top_y}, depth, taken / flake * shown, window, kick);
    }
    pile.unsettled = true;
}

}  // namespace

// In the hand.

bool pick_snowball_at(World& world, float x, float y) {
    std::vector<Snowball>& balls = world.snowballs;
    Snowball* picked = nullptr;
    for (Snowball& ball : balls) {
        if (touches_snowball(ball, x, y) && (!picked || ball.y < picked->y)) picked = &ball;
    }
    if (!picked) return false;

    Snowball& ball = *picked;
    // Asked before `dissolve_stack`, which throws off the balls above and would make a carrying
    // ball look alone.
    const bool alone = !ball.stacked && !ball_on(balls, ball.id);
    dissolve_stack(world, ball.id);
    if (ball.radius < 7 && alone) {
        const float gathered = scoop_snow_at(world, ball.surface, ball.window, {ball.x, ball.y});
        const float foot = ball.y + ball.radius;
        // With radius 5 and 200 square px gathered, the ball has about 279 and grows to 10.9; with
        // none gathered it still reaches the minimum of 6. Its foot was noted first, so it grows
        // upwards and not into the snow.
        ball.radius = pressed_radius(pi * ball.radius * ball.radius + gathered);
        ball.y = foot - ball.radius;
        scoop_spray(world, ball.x, foot, ball.surface == SurfaceKind::WindowTop, ball.window);
    }
    hold(world, ball, {x, y});
    return true;
}

bool scoop_snowball_at(World& world, float x, float y) {
    const std::optional<SurfacePoint> surface = surface_under_point(world, x, y);
    if (!surface) return false;
    const float taken = scoop_snow_at(world, surface->kind, surface->handle, {x, y});
    if (!(taken > 1)) return false;
    Snowball ball = make_snowball(world.next_snowball_id++, x, y);
    ball.radius = pressed_radius(taken);
    hold(world, ball, {x, y});
    world.snowballs.push_back(ball);
    cap_snowballs(world, ball.id);
    scoop_spray(world, x, surface->top_y - 2, surface->kind == SurfaceKind::WindowTop, surface->handle);
    return true;
}

void scoop_spray(World& world, float x, float y, bool from_window, WindowHandle window) {
    const int64_t source = from_window ? static_cast<int64_t>(window) : source_icon_snow;
    float side = -1;
    for (int i = 0; i < 7 && world.particles.size() < most_particles; ++i) {
        const float snow_x = x + side * (10 * rng_unit() + 2);
        const float snow_y = y - (4 * rng_unit() + 2);
        const float vx = side * (60 * rng_unit() + 25);
        const float vy = -(80 * rng_unit() + 70);
        world.particles.push_back(make_burst_particle(snow_x, snow_y, vx, vy, source, world.world_time + 0.35));
        side = -side;
    }
    world.sound_cues.push_back(SoundCue::SnowThump);
}

void drag_held_snowball(World& world, float dt, float px, float py) {
    Snowball* ball = world.held.snowball ? find_snowball(world.snowballs, *world.held.snowball) : nullptr;
    if (!ball) return;
    const Vec2 target = Vec2{px, py} + world.held.snowball_offset;
    const Vec2 way = target - Vec2{ball->x, ball->y};
    // Smooths the speed over several frames: a steady 360 px/s from rest reads 108 after one frame
    // and about 184 after two. With a dt of 0 the old value stays, which avoids a division by
    // zero.
    if (dt > 0) world.held.snowball_velocity = way * (0.3f / dt) + world.held.snowball_velocity * 0.7f;
    turn_snowball(*ball, way.x);
    ball->x = target.x;
    ball->y = target.y;
    forget_snowman_looks_near(world, target.x);
}

// The ball flies against the pull, from its present place towards the origin. Below 30 px there is
// no throw; 50 px give 310 px/s, and from about 185 px on the speed stays at 1150.
std::optional<Vec2> pulled_back(const World& world, const Snowball& ball) {
    if (!world.held.pull_origin) return std::nullopt;
    const Vec2 way = *world.held.pull_origin - Vec2{ball.x, ball.y};
    const float length = length_of(way);
    if (!std::isfinite(length) || length < 30) return std::nullopt;
    return way * (std::min(6.2f * length, 1150.0f) / length);
}

std::optional<SnowballThrow> held_snowball_throw(const World& world) {
    const Snowball* ball = world.held.snowball ? find_snowball(world.snowballs, *world.held.snowball) : nullptr;
    if (!ball || find_stack_top_near(world.snowballs, ball->id, ball->x, ball->y, ball->radius)) return std::nullopt;
    const std::optional<Vec2> speed = pulled_back(world, *ball);
    // Fades the throw out while the hand is moving fast: full strength up to 350 px/s, one half at
    // 560 and nothing from 770 on.
    const float strength = clamp_to(1 - (length_of(world.held.snowball_velocity) - 350) / 420, 0, 1);
    if (!speed || strength <= 0.02f) return std::nullopt;
    return SnowballThrow{ball->x, ball->y, speed->x, speed->y, strength};
}

// Without a button: the pointer rolls a ball along the snow, and that one pushes the others.

void cursor_scoop_update(World& world, float px, float py) {
    const SurfaceSample surface = snowy_surface_at(world, px, py);
    if (surface.kind == SurfaceKind::None) {
        world.held.scooped.reset();
        return;
    }
    if (!(std::fabs(px - world.prev_cursor.x) > 0.2f)) return;
    std::optional<uint32_t> id = ball_to_roll(world, surface, px, world.prev_cursor.x);
    if (!id) id = begin_ball(world, surface, px);
    world.held.scooped = id;
    if (!id) return;
    Snowball* ball = find_snowball(world.snowballs, *id);
    ball->role = SnowballRole::Plain;  // a lost head loses its face

    const float first_x = surface.x0 + ball->radius;
    const float last_x = surface.x0 + surface.width - ball->radius;
    // On a surface narrower than the ball the two limits cross, and the ball keeps its x.
    const float target = first_x <= last_x ? clamp_to(px, first_x, last_x) : ball->x;
    const float way = target - ball->x;
    // A ball just begun under the pointer usually has no way to go yet, so it starts rolling with
    // the next movement.
    if (!(std::fabs(way) > 0.01f)) return;
    roll_snowball_to(world, *id, surface.kind, surface.handle, target, surface.top_y);
    push_snowball_row(world, *id, target, way < 0 ? -1 : 1, surface.kind, surface.handle, surface.x0, surface.width,
                      surface.top_y);
}

void kick_window_snowballs(World& world, Pile& pile, WindowHandle window, float fraction, float vx, float vy) {
    // A window moving sideways at 1000 px/s gives flakes a kick of up to 320 and balls 160. The
    // lift below adds 20 to 60 px/s upwards, so balls hop even when there is no vertical movement.
    const Vec2 kick{clamp_to(0.32f * vx, -380, 380), clamp_to(0.25f * vy, -120, 160)};
    for (Snowball& ball : world.snowballs) {
        if (ball.surface != SurfaceKind::WindowTop || ball.window != window) continue;
        const float lift = 20 + 40 * rng_unit();
        launch_snowball(ball, clamp_to(0.5f * kick.x, -260, 260), clamp_to(0.3f * kick.y - lift, -120, 90));
    }
    shake_off(world, pile, window, fraction, kick);
}
