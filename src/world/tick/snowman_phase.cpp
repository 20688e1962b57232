/*
 * Steps the snowballs' pops, the fox's ball and the snowmen. snowman_phase leaves the nearest
 * snowman that has been calm for long enough in tick.featured_snowman, and World::update calls it
 * just before fox_phase. wobble_snowmen is called on its own later in the same step and squashes
 * whole stacks after a hit.
 */
#include "world/queries.h"
#include "world/tick/tick.h"

#include <algorithm>
#include <cmath>

namespace {

void step_pops(World& world, float dt) {
    constexpr float pop_duration = 0.45f;
    for (Snowball& ball : world.snowballs) {
        if (!ball.pop_state) continue;
        ball.pop_time = std::min(ball.pop_time + dt, pop_duration);
        ball.pop_state = ball.pop_time < pop_duration;
    }
}

void step_fox_ball(World& world, float dt) {
    world.fox_ball.time_left = std::max(world.fox_ball.time_left - dt, 0.0f);
    if (world.fox_ball.time_left <= 0) world.fox_ball.id.reset();
}

// The fox may visit a snowman that has been left alone for a while.
void find_calm_snowman(World& world, TickContext& tick) {
    constexpr float calm_after = 45;
    const std::vector<SnowmanRef> snowmen = find_snowmen(world.snowballs);
    // Drops the ages of snowmen that are gone, so the map does not keep growing.
    std::erase_if(world.snowman_looks, [&](const auto& age) {
        return std::none_of(snowmen.begin(), snowmen.end(),
                            [&](const SnowmanRef& snowman) { return snowman.base_id == age.first; });
    });
    const auto distance = [&](const SnowmanRef& snowman) { return std::fabs(snowman.head_x - world.fox.x); };
    for (const SnowmanRef& snowman : snowmen) {
        // A snowman seen for the first time is inserted with age 0 and starts counting at once.
        const float age = world.snowman_looks[snowman.base_id] += tick.dt;
        if (age < calm_after || !is_among_figures(world.strips, snowman.head_x, snowman.head_y)) continue;
        const bool nearer = !tick.featured_snowman || distance(snowman) < distance(*tick.featured_snowman);
        if (nearer) tick.featured_snowman = snowman;
    }
}

}  // namespace

void snowman_phase(World& world, TickContext& tick) {
    step_pops(world, tick.dt);
    step_fox_ball(world, tick.dt);
    find_calm_snowman(world, tick);
}

void wobble_snowmen(World& world, float dt) {
    constexpr float wobble_time = 0.9f;  // s that a hit one wobbles
    std::vector<Snowball>& balls = world.snowballs;
    std::erase_if(world.snowman_wobbles, [&](SnowmanWobble& wobble) {
        const Snowball* base = find_snowball(balls, wobble.base_id);
        if (!base) return true;
        wobble.time += dt;
        const bool over = wobble.time > wobble_time;
        // A swing that dies away: about 0.08 at 0.06 s, and near 0.001 by 0.9 s, so the end at 0
        // makes no visible jump.
        const float squash = over ? 0.0f : 0.11f * std::sin(26.0f * wobble.time) * std::exp(-5.0f * wobble.time);
        const float foot = base->y + base->radius;
        for (const uint32_t id : collect_stack(balls, wobble.base_id)) {
            Snowball* ball = find_snowball(balls, id);
            ball->squash = squash;
            // Every ball is squashed about the foot of the lowest one, so the stack stays on the
            // ground.
            ball->squash_anchor_y = foot;
        }
        // The entry goes only after a squash of 0 was written, or the balls would stay deformed.
        return over;
    });
}
