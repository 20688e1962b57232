/*
 * Keeps the list of snowballs in order while they roll, stack, get pushed, burst or are cleared
 * away. A stack is a chain: each upper ball is marked stacked and names the one below by
 * parent_id, and seat_stack derives the upper places from the base, so moving a base has to be
 * followed by it. Functions mostly take ids, because pointers into the vector are lost when it
 * grows or shrinks. Rolling ties the parts together: it takes snow from a pile, enlarges the ball
 * and reseats whatever it carries.
 */
#include "world/toys/snowball.h"

#include "base/num.h"
#include "world/placement.h"
#include "world/queries.h"
#include "world/toys/snowball_stack.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

// The list of snowballs: who lies where, who stands on whom, what they do to the snow.

namespace {

// Also bounds the walks along a chain, so parent ids that form a ring cannot trap them.
constexpr size_t tallest_stack = 7;
constexpr float full_radius = 30;  // a rolling ball stops growing

float seat_y(const Snowball& below, float radius) {
    // Balls overlap by 15 %: radii 20 and 14 put the centres 28.9 px apart, not 34.
    return below.y - 0.85f * (below.radius + radius);
}

// A rolling ball takes snow along its way; returns px².
float gather_snow(Pile& pile, float from, float to, float radius) {
    const float reach = 0.8f * radius;
    const auto first = pile.column_at(std::max(std::min(from, to) - reach, pile.x0));
    // The right edge itself lies past the last column, hence the 0.1 px.
    const auto last = pile.column_at(std::min(std::max(from, to) + reach, pile.x0 + pile.width - 0.1f));
    if (!first || !last) return 0;
    // The share grows with the way: 8 px with radius 10 take 0.6 * 8 / 16 = 0.3 of the snow. It is
    // capped at 0.6, so some snow stays behind however far the ball jumps.
    const float part = std::min(std::fabs(to - from) * 0.6f / (1.6f * radius), 0.6f);
    float taken = 0;
    for (size_t column = *first; column <= *last; ++column) {
        if (pile.blocked[column]) continue;
        // Added up before the column is lowered, or less would be counted than was taken.
        taken += part * pile.heights[column];
        pile.heights[column] -= part * pile.heights[column];
    }
    pile.unsettled = true;
    // Heights times the column width make an area; 15 % of it is lost.
    return taken * Pile::column_width * 0.85f;
}

// Three balls on each other: they get the right sizes, parts and a hat.
void complete_snowman(World& world, Snowball& base, Snowball& body, Snowball& head) {
    std::array<float, 3> radii{base.radius, body.radius, head.radius};
    std::sort(radii.begin(), radii.end(), std::greater<>());
    // Kept from before the base changes size, so that it grows upwards from the same foot.
    const float foot = base.y + base.radius;
    base.radius = radii[0];
    // Radii 30, 29 and 28 become 30, 24 and 18.7. The limits of the head use the new body, so the
    // order of these lines counts.
    body.radius = clamp_to(radii[1], 0.62f * base.radius, 0.8f * base.radius);
    head.radius = clamp_to(radii[2], 0.46f * base.radius, 0.78f * body.radius);
    base.y = foot - base.radius;
    seat_stack(world.snowballs, base);

    base.role = SnowballRole::Plain;
    body.role = SnowballRole::Body;
    head.role = SnowballRole::Head;
    const SnowmanStyle style = next_snowman_style(world);
    head.hat = style.hat;
    head.hat_color = style.color;
    head.accessory_flags &= static_cast<uint8_t>(~1u);
    head.pop_state = true;
    head.pop_delay = head.pop_time = head.pop_depth = 0;
    // Needs the head's final y, so it follows seat_stack.
    head.pop_base_y = head.y + head.radius;

    add_saturating(world.snowmen_built, 1);
    snow_puff_at(world, base.x, foot, base.radius, foot - (head.y - head.radius));
    world.sound_cues.push_back(SoundCue::Arpeggio);
}

bool in_the_way(const Snowball& ball, uint32_t pusher) {
    // Stacked balls are left out because they come along with their base.
    return ball.id != pusher && !ball.airborne && !ball.held && !ball.on_nose && !ball.building && !ball.stacked;
}

}  // namespace

bool lies_on(const Snowball& ball, SurfaceKind surface, WindowHandle window, float surface_y) {
    constexpr float highest = 120;  // px, in deep snow
    if (ball.surface != surface) return false;
    // On the ground the height decides, with room for deep snow, which keeps apart grounds at very
    // different heights. On a window the handle is enough and surface_y is not used.
    return surface == SurfaceKind::Ground ? std::fabs(ball.y - surface_y) < highest : ball.window == window;
}

Snowball* find_snowball(std::vector<Snowball>& balls, uint32_t id) {
    return const_cast<Snowball*>(find_snowball(std::as_const(balls), id));
}

// Null when there is no such ball; otherwise the pointer holds until the list grows or shrinks.
const Snowball* find_snowball(const std::vector<Snowball>& balls, uint32_t id) {
    const auto found = std::find_if(balls.begin(), balls.end(), [=](const Snowball& ball) { return ball.id == id; });
    return found == balls.end() ? nullptr : &*found;
}

// A stacked ball passes here; is_loose is the stricter test.
bool is_free(const Snowball& ball) {
    return !ball.airborne && !ball.held && !ball.on_nose && !ball.hidden && !ball.pop_state && !ball.building;
}

bool touches_snowball(const Snowball& ball, float px, float py) {
    const float dx = px - ball.x;
    const float dy = py - ball.y;
    const float reach = ball.radius + 3;
    return !ball.airborne && !ball.hidden && !ball.pop_state && dx * dx + dy * dy <= reach * reach;
}

// Clears whatever else the ball was doing, so that airborne is its one state. parent_id keeps its
// old value, which counts for nothing while stacked is false.
void launch_snowball(Snowball& ball, float vx, float vy) {
    ball.surface = SurfaceKind::Ground;
    ball.window = 0;
    ball.stacked = ball.on_ground = ball.held = ball.on_nose = ball.hidden = ball.pop_state = ball.building = false;
    ball.pop_delay = ball.idle_time = ball.squash = 0;
    ball.home_x.reset();
    ball.home_ground.reset();
    ball.airborne = true;
    ball.vx = std::isfinite(vx) ? vx : 0;
    ball.vy = std::isfinite(vy) ? vy : 0;
}

// Snow under and around a ball.

Pile* pile_for_snowball(World& world, SurfaceKind surface, WindowHandle window, bool ground_allowed, Vec2 at) {
    if (surface == SurfaceKind::WindowTop) {
        const auto pile = world.window_piles.find(window);
        return pile == world.window_piles.end() ? nullptr : &pile->second;
    }
    // Null tells the caller that there is no snow to take.
    if (!ground_allowed) return nullptr;
    return strip_pile(world, landing_strip(world.strips, at.x, at.y).value_or(nearest_strip(world, at.x)));
}

float snowball_rest_y(const Pile& pile, float x, float radius) {
    const auto snow_at = [&](float place) {
        // Places beyond the pile are read at its edge, so a ball at the rim still gets three
        // samples.
        return pile.height_at(clamp_to(place, pile.x0, pile.x0 + pile.width)).value_or(pile.top_y);
    };
    const float snow = (snow_at(x - radius / 2) + 2 * snow_at(x) + snow_at(x + radius / 2)) / 4;
    // The ball sinks by 0.35 of its radius, but at most 1.5 px below the pile's foot. With top_y
    // 1000, radius 10 and 20 px of snow it is min(983.5, 1001.5) - 10 = 973.5.
    return std::min(snow + 0.35f * radius, pile.top_y + 1.5f) - radius;
}

// Moves a ball along its surface with all that follows from it. The snow and the turn are worked
// out from the old x, so both come before x is set.
void roll_snowball_to(World& world, uint32_t id, SurfaceKind surface, WindowHandle window, float new_x,
                      float surface_y) {
    Snowball* ball = find_snowball(world.snowballs, id);
    // The negated comparison also turns away NaN.
    if (!ball || !(std::fabs(new_x - ball->x) > 0.01f)) return;
    ball->idle_time = 0;
    Pile* pile = pile_for_snowball(world, surface, window, surface == SurfaceKind::Ground, {ball->x, ball->y});
    const float gathered = pile ? gather_snow(*pile, ball->x, new_x, ball->radius) : 0.0f;
    if (ball->radius < full_radius) {
        // Growth by area: radius 10 plus 150 px² of snow gives sqrt(47.7 + 100), about 12.2. A
        // full ball still clears its way but stays at its size.
        ball->radius = std::min(std::sqrt(gathered / pi + ball->radius * ball->radius), full_radius);
    }
    turn_snowball(*ball, new_x - ball->x);
    ball->x = new_x;
    ball->y = surface_y - ball->radius + 1.5f;
    seat_stack(world.snowballs, *ball);
    forget_snowman_looks_near(world, new_x);
}

void land_snowball(World& world, uint32_t id, float x, float radius) {
    const float ground = strip_ground_y(world, x);
    roll_snowball_to(world, id, SurfaceKind::Ground, 0, x, ground);
    Snowball* ball = find_snowball(world.snowballs, id);
    if (!ball) return;
    // Rolling may have enlarged the ball, or done nothing for a tiny move, so the wanted size and
    // place are set afterwards.
    ball->radius = radius;
    ball->x = x;
    ball->y = ground - radius + 1.5f;
    ball->on_ground = true;
    ball->surface = SurfaceKind::Ground;
}

// Only makes the pieces; the ball stays in the list until remove_snowball.
void burst_snowball(World& world, uint32_t id, float x, float y, int count) {
    const Snowball* ball = find_snowball(world.snowballs, id);
    if (!ball) return;
    for (const SnowballFragment& chunk : snowball_burst_chunks(*ball, x, y, count)) {
        Particle snow = make_burst_particle(chunk.x, chunk.y, chunk.vx, chunk.vy, source_snowball, 0);
        snow.size = clamp_to(chunk.size, 1.6f, 5.2f);
        snow.alpha = chunk.alpha;
        world.particles.push_back(snow);
        // At the limit further chunks are dropped here, while their particles still fly.
        if (world.snowball_fragments.size() < most_fragments) world.snowball_fragments.push_back(chunk);
    }
}

void step_snowball_fragments(std::vector<SnowballFragment>& fragments, float dt, float gravity) {
    if (!(dt > 0) || !std::isfinite(dt)) return;
    // A long pause counts as 0.1 s, so pieces don't leap across the screen.
    dt = std::min(dt, 0.1f);
    // Exponential, so two half steps slow a piece as much as one whole step.
    const float drag = std::exp(-3.4f * dt);
    const float fall = std::isfinite(gravity) ? 0.42f * gravity * dt : 0.0f;
    std::erase_if(fragments, [=](SnowballFragment& bit) {
        bit.age += dt;
        // Runs before age is divided by life; the negated comparison also removes a piece with no
        // life at all.
        if (!std::isfinite(bit.x) || !std::isfinite(bit.y) || !std::isfinite(bit.life) || !(bit.age < bit.life)) {
            return true;
        }
        bit.vx *= drag;
        bit.vy = bit.vy * drag + fall;
        bit.x += bit.vx * dt;
        bit.y += bit.vy * dt;
        bit.size = clamp_to(bit.size * (1 + 0.55f * dt), 0.6f, 24);
        const float t = clamp_to(bit.age / bit.life, 0, 1);
        // Fades faster than a straight line, 0.41 at half its life, and reaches 0 just as the
        // piece is removed.
        bit.alpha = clamp_to((1 - 0.35f * t) * (1 - t), 0, 1);
        return false;
    });
}

// Stacks.

const Snowball* ball_on(const std::vector<Snowball>& balls, uint32_t id) {
    // parent_id alone is not enough, since a launched ball keeps it.
    const auto top = std::find_if(balls.begin(), balls.end(),
                                  [=](const Snowball& ball) { return ball.stacked && ball.parent_id == id; });
    return top == balls.end() ? nullptr : &*top;
}

// Goes from the base upwards, as each seat depends on the one just set. The base has to be in
// `balls`: its id is looked up and used without a check.
void seat_stack(std::vector<Snowball>& balls, const Snowball& base) {
    const Snowball* below = &base;
    for (const uint32_t id : collect_stack(balls, base.id)) {
        Snowball& ball = *find_snowball(balls, id);
        if (id == base.id) continue;
        const float y = seat_y(*below, ball.radius);
        // Shifted by the same way as the ball, and therefore before y is overwritten.
        ball.pop_base_y += y - ball.y;
        ball.x = below->x;
        ball.y = y;
        ball.surface = below->surface;
        ball.window = below->window;
        below = &ball;
    }
}

// Walks down the chain and stops at a ball that isn't stacked or whose parent is gone, so for a
// lone ball or an unknown id it returns the id itself.
uint32_t stack_base(const std::vector<Snowball>& balls, uint32_t id) {
    for (size_t i = 1; i < tallest_stack; ++i) {
        const Snowball* ball = find_snowball(balls, id);
        if (!ball || !ball->stacked || !find_snowball(balls, ball->parent_id)) break;
        id = ball->parent_id;
    }
    return id;
}

// From `id` upwards, lowest first, leaving out what is below it. The result has at least `id`,
// even if no such ball exists.
std::vector<uint32_t> collect_stack(const std::vector<Snowball>& balls, uint32_t id) {
    std::vector<uint32_t> stack{id};
    while (stack.size() < tallest_stack) {
        const Snowball* next = ball_on(balls, stack.back());
        if (!next) break;
        stack.push_back(next->id);
    }
    return stack;
}

bool can_carry_another(const std::vector<Snowball>& balls, const Snowball& top) {
    if (top.airborne || top.held || top.on_nose || top.hidden || top.building || ball_on(balls, top.id)) return false;
    const Snowball* below = top.stacked ? find_snowball(balls, top.parent_id) : nullptr;
    // Holds stacks to three: a base and the ball on it can carry another, but not one whose
    // support is itself stacked.
    return !below || !below->stacked;
}

std::optional<uint32_t> find_stack_top_near(const std::vector<Snowball>& balls, uint32_t exclude_id, float x, float y,
                                            float radius) {
    const Snowball* nearest = nullptr;
    for (const Snowball& top : balls) {
        const float dx = std::fabs(x - top.x);
        const float dy = top.y - y;
        // The ball has to be above the centre of the other. For a top of radius 20 and a ball of
        // 10 it must be less than 22.5 px to the side and 66 px up.
        if (!(dy > 0) || !(dx < 0.95f * top.radius + 0.35f * radius) || !(dy < top.radius + radius + 36)) continue;
        if (nearest && dx >= std::fabs(x - nearest->x)) continue;
        if (top.id != exclude_id && can_carry_another(balls, top)) nearest = &top;
    }
    return nearest ? std::optional(nearest->id) : std::nullopt;
}

void stack_snowball(World& world, uint32_t id, uint32_t on_id) {
    std::vector<Snowball>& balls = world.snowballs;
    Snowball* ball = find_snowball(balls, id);
    const Snowball* below = find_snowball(balls, on_id);
    if (!ball || !below || ball == below) return;
    ball->held = ball->on_nose = ball->on_ground = ball->airborne = false;
    ball->vx = ball->vy = 0;
    ball->stacked = true;
    ball->parent_id = on_id;

    // Found after the link is made, so the walk leads from the new ball down to the foot of the
    // whole stack.
    const uint32_t base_id = stack_base(balls, id);
    seat_stack(balls, *find_snowball(balls, base_id));
    const std::vector<uint32_t> stack = collect_stack(balls, base_id);
    if (stack.size() == 3) {
        complete_snowman(world, *find_snowball(balls, stack[0]), *find_snowball(balls, stack[1]),
                         *find_snowball(balls, stack[2]));
    } else {
        world.sound_cues.push_back(SoundCue::SnowThump);
    }
    // The look is filed under the base's id and belongs to the stack as it was before.
    world.snowman_looks.erase(base_id);
}

// Pushes like a row of beads: each ball that is moved becomes the pusher of the next, until one is
// already clear of it. The pointers in `row` hold only while the list neither grows nor shrinks.
void push_snowball_row(World& world, uint32_t id, float x, int dir, SurfaceKind surface, WindowHandle window, float x0,
                       float width, float ground_y) {
    std::vector<Snowball>& balls = world.snowballs;
    const Snowball* pusher = find_snowball(balls, id);
    if (!pusher) return;
    const float side = dir < 0 ? -1.0f : 1.0f;
    std::vector<Snowball*> row;
    for (Snowball& ball : balls) {
        const bool ahead = (ball.x - x) * side > 0 && ball.x >= x0 && ball.x <= x0 + width;
        if (ahead && in_the_way(ball, id) && lies_on(ball, surface, window, ground_y)) row.push_back(&ball);
    }
    // Nearest first, or a ball would be pushed by one that lies behind it.
    std::stable_sort(row.begin(), row.end(),
                     [=](const Snowball* a, const Snowball* b) { return (a->x - x) * side < (b->x - x) * side; });

    for (Snowball* ball : row) {
        // Just touching: a pusher at 100 with radius 20 puts a ball of radius 10 at 130. The
        // pusher's radius is read here because its own roll may have enlarged it.
        const float new_x = pusher->x + side * (pusher->radius + ball->radius);
        if ((new_x - ball->x) * side <= 0) return;
        const float first_x = x0 + ball->radius;
        const float last_x = x0 + width - ball->radius;
        if (new_x >= first_x && new_x <= last_x) {
            roll_snowball_to(world, ball->id, surface, window, new_x, ground_y);
        } else if (surface == SurfaceKind::Ground && ball_on(balls, ball->id)) {
            // A snowman at the edge of the screen has nowhere to go.
            roll_snowball_to(world, ball->id, surface, window, clamp_to(new_x, first_x, last_x), ground_y);
        } else {
            // Past the edge a ball without a load is thrown off instead of rolled.
            ball->x = new_x;
            launch_snowball(*ball, 140 * side, -40);
        }
        pusher = ball;
    }
}

// Too many balls.

bool is_loose(const World& world, const Snowball& ball) {
    // Neither carries nor is carried, isn't part of a snowman and isn't in use, so taking it away
    // leaves no other ball without support.
    return is_free(ball) && !ball.stacked && ball.role == SnowballRole::Plain && world.held.scooped != ball.id &&
           !ball_on(world.snowballs, ball.id);
}

bool drop_oldest_snowball(World& world, std::optional<uint32_t> keep_id) {
    // The first loose ball in the list counts as the oldest, which rests on new ones being added
    // at the back. An empty keep_id differs from every id and so spares none.
    const auto oldest = std::find_if(world.snowballs.begin(), world.snowballs.end(),
                                     [&](const Snowball& ball) { return keep_id != ball.id && is_loose(world, ball); });
    if (oldest == world.snowballs.end()) return false;
    world.snowballs.erase(oldest);
    return true;
}

void cap_snowballs(World& world, uint32_t keep_id) {
    // Stops as well when nothing loose is left, so the list can stay above the limit.
    while (world.snowballs.size() > most_balls && drop_oldest_snowball(world, keep_id)) {
    }
}

// Balls that stood on it keep its id as parent_id; stack_base copes with that by checking that the
// parent exists.
void remove_snowball(World& world, uint32_t id) {
    std::erase_if(world.snowballs, [=](const Snowball& ball) { return ball.id == id; });
}

void break_ball(World& world, uint32_t id, Vec2 at, int chunks) {
    // Has to come first, since the chunks are made from the ball while it is still in the list.
    burst_snowball(world, id, at.x, at.y, chunks);
    remove_snowball(world, id);
}
