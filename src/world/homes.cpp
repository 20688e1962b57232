#include "world/homes.h"

#include "world/placement.h"
#include "world/queries.h"
#include "world/toys/snowball_stack.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

// How far the ground has sunk below something that stays. What lies on a monitor where figures don't live stays there.
float sinking(const World& world, const std::vector<MonitorStrip>& before, float x, float y) {
    const auto old_strip = landing_strip(before, x, y);
    const bool follows_figures = is_among_figures(before, x, y);
    const auto new_strip = follows_figures ? strip_under(world, x) : landing_strip(world.strips, x, y);
    return old_strip && new_strip ? world.strips[*new_strip].ground - before[*old_strip].ground : 0.0f;
}

// Home when its monitor is back, to the nearest one when it has gone; none while it may stay.
template <typename Thing>
std::optional<float> new_place(const World& world, Thing& thing, float half_width) {
    if (thing.home_x && strip_under(world, *thing.home_x)) return *std::exchange(thing.home_x, std::nullopt);
    if (strip_under(world, thing.x)) return std::nullopt;
    if (!thing.home_x && std::isfinite(thing.x)) thing.home_x = thing.x;
    return place_on_strip(world, nearest_strip(world, thing.x), {thing.x}, half_width, GroundThingKind::None);
}

void settle_tree(World& world, FestiveTree& tree, const std::vector<MonitorStrip>& before) {
    if (const auto x = new_place(world, tree, 53 * tree.size * world.character_scale)) {
        tree.x = *x;
        tree.y = ground_at(world, *x);
        tree.surface = SurfaceKind::Ground;
        tree.window = 0;
    } else if (tree.surface == SurfaceKind::Ground) {
        tree.y += sinking(world, before, tree.x, tree.y);
    }
}

void settle_snowman(World& world, Snowball& base, const std::vector<MonitorStrip>& before) {
    if (const auto x = new_place(world, base, base.radius)) {
        base.x = *x;
        base.y = strip_ground_y(world, *x) - base.radius + 1.5f;
    } else {
        base.y += sinking(world, before, base.x, base.y);
    }
    seat_stack(world.snowballs, base);
}

// One that the user has put nowhere finds its own place.
template <typename Toy>
void settle_toy(World& world, Toy& toy, float half_width) {
    if (!toy.user_placed || toy.dragging) return;
    if (const auto x = new_place(world, toy, half_width * world.character_scale)) toy.x = *x;
}

bool lies_on_ground(const Snowball& ball) {
    return ball.on_ground && !ball.stacked && !ball.airborne && !ball.held && !ball.building;
}

bool anything_is_away(const World& world) {
    const auto is_away = [](const auto& thing) { return thing.home_x.has_value(); };
    return is_away(world.campfire) || is_away(world.cocoa_mug) || std::ranges::any_of(world.festive_trees, is_away) ||
           std::ranges::any_of(world.snowballs, is_away) ||
           std::ranges::any_of(world.stashed_snowmen,
                               [&](const SavedSnowman& snowman) { return !strip_under(world, snowman.x); });
}

}  // namespace

void settle_built_things(World& world, const std::vector<MonitorStrip>& before) {
    for (FestiveTree& tree : world.festive_trees) {
        if (!tree.dragging) settle_tree(world, tree, before);
    }
    for (Snowball& ball : world.snowballs) {
        if (!lies_on_ground(ball)) continue;
        if (ball_on(world.snowballs, ball.id)) {
            settle_snowman(world, ball, before);
        } else {
            ball.y += sinking(world, before, ball.x, ball.y);
        }
    }
    settle_toy(world, world.campfire, 42);
    settle_toy(world, world.cocoa_mug, 30);
    if (!anything_is_away(world)) {
        world.home_strips.clear();
    } else if (world.home_strips.empty()) {
        world.home_strips = before;
    }
}
