/*
 * Finds new places for trees, snowmen, campfire and mug after the monitors have changed. A thing
 * goes home if its home lies on a strip again, becomes a guest on the nearest strip if its own has
 * gone, and otherwise stays, with trees and snowmen following the ground's height. home_x
 * remembers where a guest came from, and world.home_strips the layout in which those homes are
 * measured. settle_built_things must run once world.strips is new, with the old strips passed in;
 * it works out one shift for all before it moves anything.
 */
#include "world/homes.h"

#include "world/placement.h"
#include "world/queries.h"
#include "world/remap.h"
#include "world/toys/snowball_stack.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <tuple>
#include <utility>

namespace {

struct Change {
    const std::vector<MonitorStrip>& before;
    std::optional<Vec2> shift;  // of all monitors since they were last there together; none while any is away
};

// A desktop may count from another corner while some monitors are away.
std::optional<Vec2> shift_between(std::vector<MonitorStrip> home, std::vector<MonitorStrip> now) {
    // No stored layout means that nothing is away; a different count means that the old set isn't
    // complete yet.
    if (home.empty() || home.size() != now.size()) return std::nullopt;
    const Rect old_box = box_round(home);
    const Rect box = box_round(now);
    const Vec2 shift{box.x0 - old_box.x0, box.y0 - old_box.y0};
    const auto edges = [](const MonitorStrip& strip) { return std::tuple(strip.x0, strip.x1); };
    // The monitors may be listed in another order than before, so both copies are sorted to pair
    // them up.
    std::ranges::sort(home, {}, edges);
    std::ranges::sort(now, {}, edges);
    const auto same = [shift](const MonitorStrip& a, const MonitorStrip& b) {
        // Only the sides are compared, with 1 px for rounding. A monitor whose ground has moved
        // still counts as the same.
        return std::fabs(a.x0 + shift.x - b.x0) <= 1 && std::fabs(a.x1 + shift.x - b.x1) <= 1;
    };
    return std::ranges::equal(home, now, same) ? std::optional(shift) : std::nullopt;
}

// How far the ground has sunk below something that stays. What lies on a monitor where figures don't live stays there.
float sinking(const World& world, const std::vector<MonitorStrip>& before, float x, float y) {
    const auto old_strip = landing_strip(before, x, y);
    const bool follows_figures = is_among_figures(before, x, y);
    const auto new_strip = follows_figures ? strip_under(world, x) : landing_strip(world.strips, x, y);
    // Ground that goes from 1040 to 1000 gives -40, which lifts the thing. Without a strip before
    // or after there is nothing to compare, so it stays.
    return old_strip && new_strip ? world.strips[*new_strip].ground - before[*old_strip].ground : 0.0f;
}

template <typename Thing>
float place_as_guest(const World& world, Thing& thing, float half_width) {
    // The x stays NaN on return, so the caller must store the result in it.
    const float x = std::exchange(thing.x, std::numeric_limits<float>::quiet_NaN());  // isn't in its own way
    // Only the first move sets the home. A guest that has to move again keeps its real one.
    if (!thing.home_x && std::isfinite(x)) thing.home_x = x;
    return place_on_strip(world, nearest_strip(world, x), {x}, half_width, GroundThingKind::None);
}

template <typename Thing>
void shift_home(Thing& thing, const Change& change) {
    // A thing without a home gets its shifted place as one, and new_place then takes it there: x
    // 500 with a shift of 1920 becomes home 2420. Without a shift sideways it can stay.
    if (change.shift && change.shift->x != 0) thing.home_x = thing.home_x.value_or(thing.x) + change.shift->x;
}

// Home when its monitor is back, to the nearest one when it has gone; none while it may stay.
template <typename Thing>
std::optional<float> new_place(const World& world, Thing& thing, float half_width) {
    // Home is asked first, so a guest returns even where it could stay. Taking the value also
    // empties home_x, and the thing is no guest any more.
    if (thing.home_x && strip_under(world, *thing.home_x)) return *std::exchange(thing.home_x, std::nullopt);
    if (strip_under(world, thing.x)) return std::nullopt;
    return place_as_guest(world, thing, half_width);
}

void settle_tree(World& world, FestiveTree& tree, const Change& change) {
    // A tree on a window doesn't follow the shift of the monitors.
    if (tree.surface == SurfaceKind::Ground) shift_home(tree, change);
    if (const auto x = new_place(world, tree, 53 * tree.size * world.character_scale)) {
        tree.x = *x;
        tree.y = ground_at(world, *x);
        tree.surface = SurfaceKind::Ground;
        tree.window = 0;
    } else if (tree.surface == SurfaceKind::Ground) {
        tree.y += sinking(world, change.before, tree.x, tree.y);
    }
}

void settle_snowman(World& world, Snowball& base, const Change& change) {
    // This has to be read from the old strips, before the base is moved.
    base.home_ground = home_ground(change.before, base);
    shift_home(base, change);
    if (change.shift && base.home_ground) *base.home_ground += change.shift->y;
    const std::optional<float> x = new_place(world, base, base.radius);
    base.x = x.value_or(base.x);
    // Its own monitor lay above or below.
    if (!base.home_x && base.home_ground && is_among_figures(world.strips, base.x, *base.home_ground))
        base.x = place_as_guest(world, base, base.radius);
    if (base.home_ground) {
        // y is the middle of the ball, which sinks 1.5 px into the snow: ground 1000 and radius 30
        // give 971.5.
        base.y = landing_ground_y(world, base.x, *base.home_ground) - base.radius + 1.5f;
    } else if (x) {
        base.y = strip_ground_y(world, *x) - base.radius + 1.5f;
    } else {
        base.y += sinking(world, change.before, base.x, base.y);
    }
    // The upper balls are seated last, when the base has its final place.
    seat_stack(world.snowballs, base);
}

// One that the user has put nowhere finds its own place, and another one when it may stand where something comes home.
template <typename Toy>
void settle_toy(World& world, Toy& toy, float half_width, const Change& change) {
    if (!toy.user_placed && change.shift) toy.placed = false;
    if (!toy.user_placed || toy.dragging) return;
    shift_home(toy, change);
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
    const Change change{before, shift_between(world.home_strips, world.strips)};
    for (FestiveTree& tree : world.festive_trees) {
        if (!tree.dragging) settle_tree(world, tree, change);
    }
    for (Snowball& ball : world.snowballs) {
        if (!lies_on_ground(ball)) continue;
        // A ball that carries another is a snowman's base and takes the rest along. Single balls
        // only follow the height of the ground.
        if (ball_on(world.snowballs, ball.id)) {
            settle_snowman(world, ball, change);
        } else {
            ball.y += sinking(world, before, ball.x, ball.y);
        }
    }
    settle_toy(world, world.campfire, 42, change);
    settle_toy(world, world.cocoa_mug, 30, change);
    if (change.shift) {
        // Stashed snowmen keep the coordinates of the full layout, so they move only when that
        // layout is back.
        Remap{change.shift->x, change.shift->y}.snowmen(world.stashed_snowmen);
        world.home_strips.clear();
    } else if (world.home_strips.empty() && anything_is_away(world)) {
        // Stored at the first loss only. Unplug one of two monitors and the old pair is kept here;
        // further changes don't replace it, and when both are back, a shift is found and the
        // layout is cleared.
        world.home_strips = before;
    }
}
