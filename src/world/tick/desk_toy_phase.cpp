/*
 * Advances the things that stand about on the desktop by one tick and lets them act on snow, fox
 * and companions. desk_toy_phase first brings figures off dark monitors, then handles flicked snow
 * and trees, then the fire and the mug. Both toys take the same path: set enabled, follow the drag
 * or find a place, update their own animation, and affect what is near them if enabled. Everything
 * passes through World, with time, pointer and settings from the tick. Fire and mug share the
 * fox's puff_cooldown, so the fire, which comes first, gets the fox when both are in reach.
 */
#include "base/num.h"
#include "base/random.h"
#include "base/vectors.h"
#include "world/input/hits.h"
#include "world/placement.h"
#include "world/queries.h"
#include "world/tick/tick.h"
#include "world/toys/snowball_stack.h"
#include "world/unit_frame.h"

#include <algorithm>
#include <cmath>

// Campfire and cocoa mug, the snow that a quick pointer flicks away, and the snow on the trees.

namespace {

// Equal positions give 1, so a figure's facing never becomes 0.
float side_of(float x, float from) {
    return x < from ? -1.0f : 1.0f;
}

// Monitors that were switched off.

void leave_dark_monitors(World& world) {
    const std::vector<Span> open = grounds_with_effects(world.strips);
    // Without an open ground there is nowhere to go, so everybody stays put.
    if (open.empty() || std::ranges::none_of(world.strips, &MonitorStrip::switched_off)) return;
    // The scene is dropped before anybody is moved, so the checks on fox and companions below see
    // their state after it.
    if (world.scene_director.running() && world.strips[visitor_strip(world, VisitorStrip::Stage)].switched_off) {
        world.scene_director.drop_scene(world.companions, &world.fox);
    }
    // Empty when the figure isn't on a dark strip, which means that it stays where it is.
    const auto way_out = [&](float x) -> std::optional<float> {
        if (!on_dark_strip(world, x)) return std::nullopt;
        return nearest_place_on(open, x);
    };
    // A fox that isn't free is left alone; as this runs in each tick, it moves once it is free.
    // The ride ends because the fox is no longer where it was riding.
    if (const auto x = way_out(world.fox.x); x && world.fox.is_free()) {
        world.fox.x = *x;
        world.fox.ride.reset();
    }
    for (Pet& pet : world.companions) {
        const std::optional<float> x = way_out(pet.x);
        // Carried and inactive companions keep their place. For the others the perch is cleared
        // with the move, since it belongs to the spot they leave.
        if (!x || !pet.active || pet.carried) continue;
        pet.x = *x;
        pet.perch.reset();
    }
}

// A quick pointer flicks snow off everything that it passes.

void throw_flicked_snow(World& world, const PileHit& hit, Vec2 pointer_speed, float strength) {
    // One to three lumps for a hit: 1 removed gives 0.6 and is raised to 1, 10 removed give 6 and
    // are cut to 3.
    const int lumps = to_whole<int>(clamp_to(0.6f * hit.removed, 1, 3));
    for (int i = 0; i < lumps; ++i) {
        const float push = (60 + 120 * rng_unit()) * strength;
        // Both parts point the way the pointer went, so snow never flies back against it. At 2000
        // to the left the strength is 0.6: 36 to 108 of push plus 160 from the pointer's own
        // speed.
        const float vx = std::copysign(push, pointer_speed.x) + 0.08f * pointer_speed.x;
        // Negative is up.
        const float vy = -(60 + 100 * rng_unit()) * strength;
        world.particles.push_back(make_burst_particle(hit.x, hit.y - 2, vx, vy, source_toss, 0));
    }
}

void flick_snow(World& world, const TickContext& tick) {
    constexpr float fast = 1100;
    constexpr size_t most_hits = 10;
    const Vec2 from = world.prev_cursor;
    const Vec2 way = tick.pointer - from;
    const float speed = length_of(way) / tick.dt;
    // The negated form also returns when a value is NaN, since such comparisons are false. Under 6
    // across there is no sideways stroke, so a straight downward one does nothing; over 600 in one
    // tick is taken for a jump.
    if (!(std::fabs(way.x) >= 6 && std::fabs(way.x) <= 600 && speed >= fast)) return;
    if (anything_held(world) || on_excluded_monitor(world, tick.pointer)) return;

    // 1100 gives 0, which is raised to a quarter; full strength is reached at 2600.
    const float strength = clamp_to((speed - fast) / 1500, 0.25f, 1);
    std::vector<PileHit> hits;
    // The piles share one list of hits, so the limit below holds for the whole stroke and not for
    // each pile.
    const auto cut = [&](Pile& pile) {
        pile.cut_along(from.x, from.y, tick.pointer.x, tick.pointer.y, way.x < 0 ? -1 : 1, strength, hits);
    };
    cut(world.ground_pile);
    for (Pile& pile : world.strip_piles) cut(pile);
    for (auto& [window, pile] : world.window_piles) cut(pile);
    // Limits the particles to 30 in a tick. Snow cut beyond the tenth hit is gone from the pile
    // all the same, but throws no lumps.
    if (hits.size() > most_hits) hits.resize(most_hits);
    for (const PileHit& hit : hits) throw_flicked_snow(world, hit, way * (1 / tick.dt), strength);
    if (!hits.empty()) world.desktop_changed = true;
}

// Trees.

// It falls when the window has gone or was pulled away from under it.
void keep_on_window(World& world, FestiveTree& tree) {
    // Looked up by handle in each tick, so the tree rises and sinks with the window's top. Its x
    // isn't changed, so a window that moves sideways can slide out from under it.
    const auto window = std::find_if(world.windows.begin(), world.windows.end(),
                                     [&](const WindowRect& one) { return one.handle == tree.window; });
    if (window != world.windows.end() && tree.x >= window->left && tree.x <= window->right) {
        tree.y = window->top;
        return;
    }
    // Surface and window change together: from the next tick snow_on_trees takes the ground branch
    // for this tree.
    tree.surface = SurfaceKind::Ground;
    tree.window = 0;
    tree.y = ground_at(world, tree.x);
    world.desktop_changed = true;
}

void snow_on_trees(World& world, const TickContext& tick) {
    const float amount = std::min(tick.settings.amount, 1.5f);
    const bool snows = world.weather_effect == WeatherEffect::Snow && amount > 0;
    // At amount 1 a bare tree is full after about 167 seconds of snow, and a full one is bare
    // after 100 without.
    const float change = (snows ? 0.006f * amount : -0.01f) * tick.dt;
    for (FestiveTree& tree : world.festive_trees) {
        // While it is dragged its y must not be pulled back to the ground or the window.
        if (tree.dragging) continue;
        tree.snow_load = clamp_to(tree.snow_load + change, 0, 1);
        if (tree.surface == SurfaceKind::WindowTop) {
            keep_on_window(world, tree);
        } else {
            tree.y = ground_at(world, tree.x);
        }
    }
}

// Now and then the fox looks at a tree with balls on it.
void glance_at_tree(World& world, float dt) {
    Fox& fox = world.fox;
    if (world.fox_plans.glance_timer > 0) world.fox_plans.glance_timer -= dt;
    // The timer rests at or below 0 until the fox wanders freely, so a glance that is due waits
    // for the next chance.
    if (world.fox_plans.glance_timer > 0 || !fox.is_free() || fox.state != FoxState::Wander) return;
    // Set before a tree is looked for, so without a decorated one the fox also waits 70 to 150
    // seconds before it looks again.
    world.fox_plans.glance_timer = 70 + 80 * rng_unit();
    const FestiveTree* nearest = nullptr;
    for (const FestiveTree& tree : world.festive_trees) {
        if (tree.surface != SurfaceKind::Ground || tree.ornament_counts[0] == 0) continue;
        if (!nearest || std::fabs(tree.x - fox.x) < std::fabs(nearest->x - fox.x)) nearest = &tree;
    }
    if (nearest) fox.facing = nearest->x > fox.x ? 1.0f : -1.0f;
}

// Toys that stand on the ground.

// Stays while no icon is in its way and its monitor is on.
bool needs_place(const World& world, bool placed, float x, float half_width) {
    return !placed || on_dark_strip(world, x) || !ground_spot_free(world, nearest_strip(world, x), x, half_width, {});
}

// A toy keeps to its monitor as long as that one is on.
size_t strip_for_toy(const World& world, float x) {
    return on_dark_strip(world, x) ? first_open_strip(world) : nearest_strip(world, x);
}

void sit_down_beside(Fox& fox, float x) {
    // Callers go on with their hearts and cooldown even when this returns, so a fox that already
    // sits gets them without turning.
    if (fox.state != FoxState::Wander) return;
    fox.facing = side_of(x, fox.x);
    fox.state = FoxState::Idle;
    fox.state_time = 3.2f;
    fox.vx = 0;
}

// A press that hardly moves doesn't settle it away from its home.
template <typename Toy>
bool stays_a_guest(Toy& toy, Vec2 pointer) {
    // pointer.x + grab_dx is where the toy would go. Within 3 pixels the callers skip the drag.
    // Beyond that home_x is cleared for good, so coming back to the start doesn't make it a guest
    // again.
    if (toy.home_x && std::fabs(pointer.x + toy.grab_dx - toy.x) <= 3) return true;
    toy.home_x.reset();
    return false;
}

// Campfire.

void place_campfire(World& world) {
    Campfire& fire = world.campfire;
    constexpr float half_width = 42;
    // A fire that the user has placed isn't moved here, not even for icons.
    if (fire.user_placed || !needs_place(world, world.campfire.placed, fire.x, half_width)) return;
    const size_t strip = strip_for_toy(world, fire.x);
    const auto [left, width, ground] = strip_frame(world, strip);
    // In order of preference, beginning just right of the icons; the mug's list begins at the
    // right edge, which keeps the two apart where there is room.
    const std::vector<float> wanted{left + icon_band_on(world, strip) + 120, left + 0.36f * width, left + 0.64f * width,
                                    left + 0.78f * width};
    fire.x = place_on_strip(world, strip, wanted, half_width, GroundThingKind::Campfire);
    fire.y = ground_at(world, fire.x);
    world.campfire.placed = true;
}

void drag_campfire(World& world, const TickContext& tick) {
    Campfire& fire = world.campfire;
    if (stays_a_guest(fire, tick.pointer)) return;
    const float scale = unit_scale(world);
    const float left = tick.outer.x0;
    // Keeps the upper limit above the lower on a narrow monitor: at scale 1 and a width of 100 the
    // edge less 56 would be 44, below the lower limit of 56, so 80 is used.
    const float right = std::max(left + 80 * scale, tick.outer.x1 - 56 * scale);
    fire.user_placed = true;
    fire.x = clamp_to(tick.pointer.x + fire.grab_dx, left + 56 * scale, right);
    fire.y = ground_at(world, fire.x);
}

void burn(World& world, const TickContext& tick) {
    const float ground = ground_at(world, world.campfire.x);
    const StripFrame strip = strip_frame(world, nearest_strip(world, world.campfire.x));
    const float unit = 1 / unit_scale(world);
    const float music = tick.settings.music_sync ? world.music_level : 0.0f;
    // Ground and strip are read before this, while campfire.x is in world coordinates.
    // update_campfire gets width and ground divided by the scale, and the frame has to stay in
    // scope around that call.
    const UnitFrame frame(world, world.campfire, strip.left);
    update_campfire(world.campfire, tick.dt, strip.width * unit, ground * unit, tick.wind_base, music);
}

void melt_snow(World& world, float dt) {
    const float reach = 36 * unit_scale(world);
    Pile* pile = strip_pile(world, nearest_strip(world, world.campfire.x));
    if (!pile) return;
    for (size_t i = 0; i < pile->heights.size(); ++i) {
        const float distance = std::fabs(pile->column_x(i) - world.campfire.x);
        if (distance >= reach || pile->heights[i] <= 0) continue;
        // Melts 14 a second right at the fire and less towards the edge: 7 at half the reach,
        // nothing at 36. Never goes below 0.
        pile->heights[i] = std::max(pile->heights[i] - (1 - distance / reach) * 14 * dt, 0.0f);
        pile->unsettled = true;
    }
}

// Nobody has put beside the fire what only waits there for its own monitor.
bool is_guest(const World& world, const Snowball& ball) {
    // A ball in a stack goes by the one at the bottom, so a snowman is spared or melts as a whole.
    const Snowball* base = find_snowball(world.snowballs, stack_base(world.snowballs, ball.id));
    return world.campfire.home_x || (base && base->home_x);
}

void melt_snowballs(World& world, float dt) {
    constexpr float least_radius = 3;
    const float scale = unit_scale(world);
    const Campfire& fire = world.campfire;
    // Ids are gathered first, since removing a ball inside the loop would change the list that is
    // being walked through.
    std::vector<uint32_t> melted;
    for (Snowball& ball : world.snowballs) {
        if (ball.airborne || ball.held) continue;
        if (std::fabs(ball.x - fire.x) > 72 * scale || std::fabs(ball.y - fire.y) > 75 * scale) continue;
        if (is_guest(world, ball)) continue;
        // A ball of radius 10 lasts 5 seconds before it is under the least radius.
        ball.radius -= 1.4f * dt;
        if (ball.radius < least_radius) melted.push_back(ball.id);
    }
    for (const uint32_t id : melted) remove_snowball(world, id);
}

void warm_fox(World& world) {
    Fox& fox = world.fox;
    const Campfire& fire = world.campfire;
    const float scale = unit_scale(world);
    const float feet = feet_on_line(world, fox.x, fox.y);
    // A fox on a window above the fire isn't warmed: its feet must be within 28 of the ground
    // there.
    if (!fox.is_free() || !(std::fabs(feet - ground_at(world, fire.x)) <= 28 * scale)) return;
    const float distance = std::fabs(fox.x - fire.x);
    // A ring around the fire: nearer than 42 it would sit in the flames, and from 92 on it is too
    // far away.
    if (!(distance >= 42 * scale && distance < 92 * scale) || fox.puff_cooldown > 0) return;
    sit_down_beside(fox, fire.x);
    fox.puff_cooldown = 2.6f;
    add_bubble(world.bubbles, fox.x, feet - 54 * scale, 2.2f, BubbleIcon::Heart);
}

void tend_campfire(World& world, const TickContext& tick) {
    Campfire& fire = world.campfire;
    fire.enabled = tick.settings.campfire_on && !world.pending_desktop;  // trees and snowmen come first
    if (!fire.enabled) {
        // Makes place_campfire look for a fresh spot when the fire is switched on again, unless
        // the user has placed it.
        world.campfire.placed = false;
    } else if (fire.dragging) {
        drag_campfire(world, tick);
    } else {
        place_campfire(world);
    }
    // Runs for a fire that is off as well, so that update_campfire gets to see the change of
    // enabled.
    burn(world, tick);
    if (!fire.enabled) return;
    melt_snow(world, tick.dt);
    melt_snowballs(world, tick.dt);
    warm_fox(world);
}

// Cocoa mug.

void place_mug(World& world) {
    CocoaToy& mug = world.cocoa_mug;
    constexpr float half_width = 30;
    if (mug.user_placed || !needs_place(world, world.cocoa_mug.placed, mug.x, half_width)) return;
    const size_t strip = strip_for_toy(world, mug.x);
    const auto [left, width, ground] = strip_frame(world, strip);
    const float right = left + width;
    // On a monitor 1920 wide these are 1834, 1760 and about 1382.
    mug.x = place_on_strip(world, strip, {right - 86, right - 160, left + 0.72f * width}, half_width,
                           GroundThingKind::CocoaMug);
    mug.y = ground_at(world, mug.x);
    world.cocoa_mug.placed = true;
}

void drag_mug(World& world, const TickContext& tick) {
    CocoaToy& mug = world.cocoa_mug;
    if (stays_a_guest(mug, tick.pointer)) return;
    mug.user_placed = true;
    // Measured under the spot where the mug will stand and not under the pointer, which may have
    // gripped it off centre.
    const float ground = ground_at(world, tick.pointer.x + mug.grab_dx);
    drag_cocoa_toy(mug, tick.pointer.x, tick.pointer.y, tick.outer.x0, tick.outer.x1, ground);
}

void steam(World& world, const TickContext& tick) {
    const float ground = ground_at(world, world.cocoa_mug.x);
    const StripFrame strip = strip_frame(world, nearest_strip(world, world.cocoa_mug.x));
    const float unit = 1 / unit_scale(world);
    const UnitFrame frame(world, world.cocoa_mug, strip.left);
    // The pointer is made relative to the strip's left edge before it is scaled, to match the
    // frame.
    update_cocoa_toy(world.cocoa_mug, tick.dt, strip.width * unit, ground * unit, tick.wind_base,
                     (tick.pointer.x - strip.left) * unit, tick.pointer.y * unit);
}

// Close enough to smell it, and not in it.
bool beside_mug(const World& world, float x, float feet, float least) {
    const float scale = unit_scale(world);
    const Vec2 way{x - world.cocoa_mug.x, feet - world.cocoa_mug.y};
    // least applies sideways alone, while the 65 is the straight distance and so also rules out
    // those on another level.
    return std::fabs(way.x) >= least * scale && length_of(way) <= 65 * scale;
}

void tempt_companion(World& world, Pet& pet) {
    const bool asleep = pet.action == PetAction::Sleep;
    // Relies on the order of PetAction: whatever comes before Hop counts as idle. While an emote
    // shows, the companion isn't tempted again.
    const bool idle = pet.active && !pet.carried && !pet.busy() && !pet.reacting() && !pet.play &&
                      pet.emote_kind == EmoteKind::None && (asleep || pet.action < PetAction::Hop);
    const float feet = feet_on_line(world, pet.x, pet.y);
    if (!idle || !beside_mug(world, pet.x, feet, 38)) return;
    // A sleeper gets its heart without turning or changing its face.
    if (!asleep) {
        pet.facing = side_of(world.cocoa_mug.x, pet.x);
        pet.held_expression = Mood::InLove;
        pet.expression_hold = 1.4f;
    }
    pet.show_emote(EmoteKind::Heart, 0, 2.2f);
    world.particles.push_back(spawn_heart(pet.x, feet - 32 * unit_scale(world)));
}

void tempt_fox(World& world) {
    Fox& fox = world.fox;
    const float feet = feet_on_line(world, fox.x, fox.y);
    if (!fox.is_free() || fox.puff_cooldown > 0 || !beside_mug(world, fox.x, feet, 44)) return;
    sit_down_beside(fox, world.cocoa_mug.x);
    fox.puff_cooldown = 2.6f;
    const float scale = unit_scale(world);
    world.particles.push_back(spawn_heart(fox.x, feet - 42 * scale));
    add_bubble(world.bubbles, fox.x, feet - 56 * scale, 2.4f, BubbleIcon::Mug);
}

void serve_cocoa(World& world, const TickContext& tick) {
    CocoaToy& mug = world.cocoa_mug;
    mug.enabled = tick.settings.cocoa_mug_on && !world.pending_desktop;
    if (!mug.enabled) {
        world.cocoa_mug.placed = false;
    } else if (mug.dragging) {
        drag_mug(world, tick);
    } else {
        place_mug(world);
    }
    steam(world, tick);
    if (!mug.enabled) return;
    for (Pet& pet : world.companions) tempt_companion(world, pet);
    tempt_fox(world);
}

}  // namespace

// Dark monitors are cleared first, so that the steps after it find the figures where they belong.
// Trees are put on their ground before the fox looks at them and before the toys search for a
// place.
void desk_toy_phase(World& world, TickContext& tick) {
    leave_dark_monitors(world);
    flick_snow(world, tick);
    snow_on_trees(world, tick);
    step_knocked_ornaments(world, tick.dt);
    glance_at_tree(world, tick.dt);
    tend_campfire(world, tick);
    serve_cocoa(world, tick);
}
