/*
 * Moves the flying balls by one step and settles what they run into: desktop sides, trees, resting
 * balls, stacks, the fox, snowmen and snow. `fly_snowballs` drives it all. Hits are first gathered
 * as small records with ids and the needed positions or speeds, and applied in a second pass,
 * since breaking and stacking change the balls that the search walks over. Arrivals are judged
 * after the bounces, from the corrected positions and speeds, and each ball gets at most one of
 * them per step.
 */
#include "base/num.h"
#include "base/random.h"
#include "base/vectors.h"
#include "world/queries.h"
#include "world/toys/snowball_stack.h"
#include "world/unit_frame.h"

#include <algorithm>
#include <cmath>
#include <limits>

// Snowballs in the air, and what becomes of them and of whatever they hit.

namespace {

constexpr float gravity = 920;
// The root is about 118 px/s.
constexpr float hard_throw = 14000;  // square of a speed that knocks something off

float speed_square(const Snowball& ball) {
    return ball.vx * ball.vx + ball.vy * ball.vy;
}

void spawn_bit(World& world, float x, float y, Vec2 speed, int64_t source) {
    spawn_burst_particle(world, x, y, speed.x, speed.y, source);
}

// The sides of the desktop.

struct WallSplat {
    uint32_t id = 0;
    Vec2 at;
    float side = 1;
};

// Needs at least one strip, as the search for the outer sides starts from the first. The floor is
// infinite because landing is decided later, in `find_arrivals`.
std::vector<WallSplat> move_flying(World& world, float dt) {
    float left = world.strips.front().x0;
    float right = world.world_width;
    for (const MonitorStrip& strip : world.strips) {
        left = std::min(left, strip.x0);
        right = std::max(right, strip.x1);
    }
    std::vector<WallSplat> splats;
    for (Snowball& ball : world.snowballs) {
        if (!ball.airborne) continue;
        const float vx = ball.vx;
        move_snowball(ball, dt, gravity, left, right, std::numeric_limits<float>::infinity());
        // A sideways speed that changed its sign means that the ball met a side in this move. Only
        // one that came in faster than 240 px/s splats; a slower one just bounces.
        if (std::fabs(vx) <= 240 || !(vx * ball.vx < 0)) continue;
        const float side = std::copysign(1.0f, vx);
        splats.push_back({ball.id, {ball.x + side * ball.radius, ball.y}, side});
    }
    return splats;
}

void splat_on_walls(World& world, const std::vector<WallSplat>& splats) {
    for (const auto& [id, at, side] : splats) {
        const Snowball* ball = find_snowball(world.snowballs, id);
        // The ball may have gone since the splat was noted, as `crumble_wedged` and `hit_trees`
        // run in between; 6 then stands in for its radius.
        const float radius = ball ? ball->radius : 6;
        break_ball(world, id, at, 16);
        const int count = std::min(to_whole<int>(radius / 2) + 3, 9);
        for (int i = 0; i < count; ++i) {
            // `side` points into the wall, so subtracting it places the crumbs on the desktop and
            // sends them back inwards.
            const float x = at.x - side * (2 + rng_unit() * (radius - 2));
            const float y = at.y + (2 * rng_unit() - 1) * 0.6f * radius;
            const float vx = -side * (20 + 70 * rng_unit());
            spawn_bit(world, x, y, {vx, 100 * rng_unit() - 90}, source_snowball);
        }
        world.sound_cues.push_back(SoundCue::Pop);
    }
}

// Festive trees.

struct TreeHit {
    size_t tree = 0;
    uint32_t id = 0;
    Vec2 at;
    float vx = 0;
};

void hit_trees(World& world) {
    const std::vector<FestiveTree>& trees = world.festive_trees;
    std::vector<TreeHit> hits;
    for (const Snowball& ball : world.snowballs) {
        // 28900 is the square of 170 px/s; balls at that speed or slower pass through the trees.
        if (trees.empty() || !ball.airborne || speed_square(ball) <= 28900) continue;
        const auto tree = std::find_if(trees.begin(), trees.end(), [&](const FestiveTree& one) {
            return tree_covers(one, world.character_scale, {ball.x, ball.y}, 0.6f * ball.radius);
        });
        if (tree == trees.end()) continue;
        hits.push_back({static_cast<size_t>(tree - trees.begin()), ball.id, {ball.x, ball.y}, ball.vx});
    }
    for (const TreeHit& hit : hits) {
        break_ball(world, hit.id, hit.at, 12);
        tree_burst(world, hit.tree, hit.at.x, hit.at.y, hit.vx);
    }
}

// Resting balls.

const Snowball* stack_to_land_on(const World& world, const Snowball& ball) {
    // Only a falling ball without much sideways speed can be caught. For a ball of radius 8 over a
    // top of radius 10, the centres must be less than 8 px apart in x, and the top's centre at
    // most 16.56 px below the ball's, so they already overlap a little.
    if (!(ball.vy > 0) || !(std::fabs(ball.vx) < 320)) return nullptr;
    const auto id = find_stack_top_near(world.snowballs, ball.id, ball.x, ball.y, ball.radius);
    const Snowball* top = id ? find_snowball(world.snowballs, *id) : nullptr;
    const bool lands = top && top->radius >= 5 && std::fabs(top->x - ball.x) < 0.8f * top->radius &&
                       top->y - ball.y <= (ball.radius + top->radius) * 0.92f &&
                       !belongs_elsewhere(world, ball.id, top->id);
    return lands ? top : nullptr;
}

bool bounce_off(World& world, Snowball& ball, Snowball& other) {
    const Vec2 way{ball.x - other.x, ball.y - other.y};
    const float reach = ball.radius + other.radius;
    const float square = dot(way, way);
    // Balls with practically the same centre have no direction to part in, and the division below
    // would fail.
    if (!(square >= 1e-6f) || !(square < reach * reach)) return false;
    const float distance = std::sqrt(square);
    const Vec2 normal = way * (1 / distance);
    const float approach = ball.vx * normal.x + ball.vy * normal.y;
    if (!(approach < 0)) return false;
    // Cancels the approach and gives back 35 percent of it. A ball falling at 100 px/s onto one
    // straight below has the normal (0, -1) and an approach of -100, so vy becomes 100 - 135 =
    // -35.
    ball.vy -= 1.35f * approach * normal.y;
    ball.vx = (ball.vx - 1.35f * approach * normal.x) * 0.85f;
    ball.x += normal.x * (reach - distance);
    ball.y += normal.y * (reach - distance);
    if (approach < -60) {
        const Vec2 contact = Vec2{ball.x, ball.y} - normal * ball.radius;
        spawn_bit(world, contact.x, contact.y, {40 * normal.x, -(30 + 40 * rng_unit())}, source_snowball);
        spawn_bit(world, contact.x, contact.y, {-30 * normal.x, -(20 + 40 * rng_unit())}, source_snowball);
    } else if (ball.idle_time > 0.3f) {
        // Nothing balances on a round top, and two balls make way for a third.
        const float side = way.x != 0 ? std::copysign(12.0f, way.x) : (ball.id % 2 == 0 ? 12.0f : -12.0f);
        ball.vx += side;
        if (is_loose(world, other)) other.vx -= side;
    }
    return true;
}

// A fast ball hits a snowman instead of bouncing off its parts.
void bounce_off_resting(World& world) {
    std::vector<Snowball>& balls = world.snowballs;
    for (Snowball& ball : balls) {
        // A ball about to settle on a stack must not be bounced away first, or `find_arrivals`
        // would no longer see it landing.
        if (!ball.airborne || stack_to_land_on(world, ball)) continue;
        const bool hard = speed_square(ball) > hard_throw;
        for (Snowball& other : balls) {
            const bool part = other.stacked || other.role != SnowballRole::Plain;
            // Hard throws pass over snowman parts here so that `snowman_part_hit` finds them with
            // their speed intact. The first bounce ends the search, so a ball bounces at most once
            // per step.
            if (is_free(other) && !(hard && part) && bounce_off(world, ball, other)) break;
        }
    }
}

// Where the flying balls arrive.

struct StackLanding {
    uint32_t id = 0;
    uint32_t top = 0;
};

struct FoxHit {
    uint32_t id = 0;
    float vx = 0;
};

struct SurfaceLanding {
    uint32_t id = 0;
    SurfaceKind surface = SurfaceKind::Ground;
    WindowHandle window = 0;
};

struct Arrivals {
    std::vector<StackLanding> on_stacks;
    std::vector<FoxHit> on_fox;
    std::vector<SnowmanShot> on_snowmen;
    std::vector<SurfaceLanding> on_surfaces;
};

Vec2 fox_middle(const World& world) {
    const Fox& fox = world.fox;
    const float feet = feet_on_snow(world, fox.x, fox.y);
    return {fox.x, feet - 16 * world.character_scale};
}

// Such a ball hits neither the fox nor a snowman, so the fox isn't struck by its own toss.
bool knocked_by_fox(const World& world, const Snowball& ball) {
    return world.fox.tossed_ball == ball.id || (world.fox_ball.id == ball.id && world.fox_ball.time_left > 0);
}

bool hits_fox(const World& world, const Snowball& ball) {
    const Fox& fox = world.fox;
    if (!fox.present || fox.held || fox.nose_ball == ball.id) return false;
    if (knocked_by_fox(world, ball)) return false;
    const Vec2 fox_at = fox_middle(world);
    return std::hypot(ball.x - fox_at.x, ball.y - fox_at.y) <= ball.radius + 24 * world.character_scale;
}

// A near miss counts as well: with radii 8 and 10 the centres may be almost 30 px apart in x and
// 34 in y. Among several parts the nearest rim wins, not the nearest centre: a body of radius 20
// at 30 px beats a head of radius 10 at 25 px, by 10 to 15.
const Snowball* snowman_part_hit(const World& world, const Snowball& ball) {
    if (!(speed_square(ball) > hard_throw) || knocked_by_fox(world, ball)) return nullptr;
    const Snowball* nearest = nullptr;
    float least = std::numeric_limits<float>::max();
    for (const Snowball& part : world.snowballs) {
        const float reach = ball.radius + part.radius;
        if (part.id == ball.id || !is_free(part) || (!part.stacked && part.role == SnowballRole::Plain) ||
            !(std::fabs(part.x - ball.x) < reach + 12) || !(std::fabs(part.y - ball.y) < reach + 16)) {
            continue;
        }
        const float distance = std::hypot(part.x - ball.x, part.y - ball.y) - part.radius;
        if (distance >= least) continue;
        least = distance;
        nearest = &part;
    }
    return nearest;
}

// It has reached the snow in this step, or lies within 2 px of it.
bool reaches_window_snow(const Pile& pile, const Snowball& ball, float dt) {
    const std::optional<size_t> column = pile.column_at(ball.x);
    if (!column || pile.blocked[*column] || !(ball.vy >= 0)) return false;
    const float snow = pile.top_y - pile.heights[*column];
    // Lets a ball that was already below the edge fall on behind the window. With the edge at 500
    // and 10 px of snow, a ball now at 506 that moved 10 px came from 496, below 492, and passes;
    // had it moved 15 px, it came from 491 and lands.
    const bool was_below = ball.y > pile.top_y + 2 && ball.y - ball.vy * dt > snow + 2;
    return ball.y >= snow && !was_below;
}

bool reaches_ground(World& world, const Snowball& ball) {
    const std::optional<size_t> strip = landing_strip(world.strips, ball.x, ball.y);
    const Pile* pile = strip ? strip_pile(world, *strip) : nullptr;
    const std::optional<size_t> column = pile ? pile->column_at(ball.x) : std::nullopt;
    return column && ball.y >= pile->top_y - pile->heights[*column];
}

std::optional<SurfaceLanding> surface_reached(World& world, const Snowball& ball, float dt) {
    // Windows come before the ground, and the first match in their list wins.
    for (const WindowRect& window : world.windows) {
        const auto pile = world.window_piles.find(window.handle);
        if (pile != world.window_piles.end() && reaches_window_snow(pile->second, ball, dt)) {
            return SurfaceLanding{ball.id, SurfaceKind::WindowTop, window.handle};
        }
    }
    if (!reaches_ground(world, ball)) return std::nullopt;
    return SurfaceLanding{ball.id, SurfaceKind::Ground, 0};
}

// The order of the branches is the priority: a stack catches a ball before the fox does, then come
// snowmen, and snow is last. A ball that matches none of them flies on.
Arrivals find_arrivals(World& world, float dt) {
    Arrivals arrivals;
    for (const Snowball& ball : world.snowballs) {
        if (!ball.airborne) continue;
        if (const Snowball* top = stack_to_land_on(world, ball)) {
            arrivals.on_stacks.push_back({ball.id, top->id});
        } else if (hits_fox(world, ball)) {
            arrivals.on_fox.push_back({ball.id, ball.vx});
        } else if (const Snowball* part = snowman_part_hit(world, ball)) {
            arrivals.on_snowmen.push_back(
                {ball.id, part->id, {ball.x, ball.y}, ball.vx, std::sqrt(speed_square(ball))});
        } else if (const std::optional<SurfaceLanding> landing = surface_reached(world, ball, dt)) {
            arrivals.on_surfaces.push_back(*landing);
        }
    }
    return arrivals;
}

// Wedged in where it can't fall any farther.
void crumble_wedged(World& world) {
    const auto wedged = [](const Snowball& ball) { return ball.airborne && ball.idle_time > 1.5f; };
    // Takes just the first one found, so several wedged balls crumble over successive steps.
    const auto ball = std::find_if(world.snowballs.begin(), world.snowballs.end(), wedged);
    if (ball != world.snowballs.end()) break_ball(world, ball->id, {ball->x, ball->y}, 8);
}

void drop_lost(World& world) {
    float floor = world.world_height;
    for (const MonitorStrip& strip : world.strips) floor = std::max(floor, strip.y1);
    // Catches balls that found no snow to land on, once they are more than 60 px below the lowest
    // strip.
    std::erase_if(world.snowballs, [=](const Snowball& ball) { return ball.airborne && ball.y > floor + 60; });
}

// The fox.

void hit_fox(World& world, const FoxHit& hit) {
    break_ball(world, hit.id, fox_middle(world), 8);
    const float scale = unit_scale(world);
    const UnitFrame frame(world, world.fox, 0);
    world.fox.booped(hit.vx / scale, world.particles);
    world.sound_cues.push_back(SoundCue::Pip);
}

// Stacks and surfaces.

// Another ball may have been faster.
void land_on_stack(World& world, const StackLanding& landing) {
    const Snowball* ball = find_snowball(world.snowballs, landing.id);
    const Snowball* top = find_snowball(world.snowballs, landing.top);
    // Checked again because an earlier landing in this step may have filled the place, or the ball
    // may have stopped flying.
    if (ball && ball->airborne && top && can_carry_another(world.snowballs, *top)) {
        stack_snowball(world, landing.id, landing.top);
    }
}

// True means that nothing is left to do, either because the ball came to rest or because it has
// gone. False leaves it to `splat`: it was faster than 300 px/s or there is no pile.
bool lands_softly(World& world, const SurfaceLanding& landing) {
    Snowball* ball = find_snowball(world.snowballs, landing.id);
    if (!ball) return true;
    const bool on_ground = landing.surface == SurfaceKind::Ground;
    const Pile* pile = pile_for_snowball(world, landing.surface, landing.window, on_ground, {ball->x, ball->y});
    if (!pile || !(speed_square(*ball) <= 300 * 300)) return false;
    ball->airborne = false;
    ball->vx *= 0.55f;
    ball->vy = 0;
    ball->surface = landing.surface;
    ball->window = landing.window;
    ball->on_ground = on_ground;
    ball->y = snowball_rest_y(*pile, ball->x, ball->radius);
    return true;
}

// A heap, highest in the middle.
void add_snow(Pile& pile, float x, float half_width, float area) {
    const std::optional<size_t> middle = pile.column_at(x);
    if (!middle) return;
    const int reach = std::max(to_whole<int>(half_width / Pile::column_width), 2);
    const auto weight = [=](int offset) {
        return 1 - static_cast<float>(std::abs(offset)) / static_cast<float>(reach + 1);
    };
    // The weights fall off evenly to both sides. With a reach of 2 they are 1/3, 2/3, 1, 2/3 and
    // 1/3, with a sum of 3, so an area of 90 is split into 10, 20, 30, 20 and 10.
    float sum = 0;
    for (int offset = -reach; offset <= reach; ++offset) sum += weight(offset);
    for (int offset = -reach; offset <= reach; ++offset) {
        const auto column = static_cast<int64_t>(*middle) + offset;
        // Shares beyond the ends, on blocked columns or above a column's capacity are lost, not
        // passed on to the neighbours. The signed type keeps a column left of the first one
        // negative instead of wrapping round.
        if (column < 0 || column >= static_cast<int64_t>(pile.heights.size())) continue;
        const auto i = static_cast<size_t>(column);
        if (pile.blocked[i]) continue;
        pile.heights[i] =
            std::min(pile.heights[i] + weight(offset) / sum * area / Pile::column_width, pile.capacities[i]);
    }
    pile.unsettled = true;
}

void splat(World& world, const SurfaceLanding& landing) {
    // A copy, because position and radius are still needed after the ball is broken.
    // `lands_softly` has already sorted out ids that no longer exist.
    const Snowball ball = *find_snowball(world.snowballs, landing.id);
    break_ball(world, ball.id, {ball.x, ball.y}, std::min(to_whole<int>(0.9f * ball.radius) + 6, 20));
    const bool on_ground = landing.surface == SurfaceKind::Ground;
    if (on_ground && !strip_under(world, ball.x)) return;
    Pile* pile = pile_for_snowball(world, landing.surface, landing.window, on_ground, {ball.x, ball.y});
    // Seven tenths of the ball's disc become snow: radius 10 leaves about 220 square px, spread
    // over some 14 px to each side.
    if (pile) add_snow(*pile, ball.x, 1.4f * ball.radius, 0.7f * pi * ball.radius * ball.radius);
}

void land_on_surfaces(World& world, std::vector<SurfaceLanding> landings) {
    // The test itself settles the soft landings, so only the balls that must burst remain, and one
    // sound covers them all.
    std::erase_if(landings, [&](const SurfaceLanding& landing) { return lands_softly(world, landing); });
    for (const SurfaceLanding& landing : landings) splat(world, landing);
    if (!landings.empty()) world.sound_cues.push_back(SoundCue::Pop);
}

}  // namespace

void fly_snowballs(World& world, float dt) {
    const std::vector<WallSplat> splats = move_flying(world, dt);
    crumble_wedged(world);
    hit_trees(world);
    splat_on_walls(world, splats);
    bounce_off_resting(world);

    const Arrivals arrivals = find_arrivals(world, dt);
    // Runs once the arrivals are known, so their ids may have gone by the time they are handled;
    // the landing functions look each ball up again.
    drop_lost(world);
    for (const FoxHit& hit : arrivals.on_fox) hit_fox(world, hit);
    for (const SnowmanShot& shot : arrivals.on_snowmen) hit_snowman(world, shot);
    for (const StackLanding& landing : arrivals.on_stacks) land_on_stack(world, landing);
    land_on_surfaces(world, arrivals.on_surfaces);
}
