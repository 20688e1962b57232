/*
 * Answers, without changing the world, whether a point is over something that reacts to the mouse.
 * Both public queries pack the world, the point and the character scale into one Look and chain
 * hit tests that stop at the first success. figure_at stops at figures and toys, while hover_at
 * also counts things in hand, the ice brush, snow and, with alt, ground and sky.
 */
#include "world/ground_things.h"
#include "world/input/hits.h"
#include "world/input/pointer.h"
#include "world/queries.h"

#include <algorithm>

namespace {

struct Look {
    const World& world;
    Vec2 pointer;
    float scale;
};

// The figure's own y goes through feet_on_line first, so the fox and the companions are tested
// against the same idea of where their feet are.
Vec2 from_figure(const Look& look, float x, float y) {
    return from_feet(look.pointer, x, feet_on_line(look.world, x, y), look.scale);
}

bool on_sky_thing(const Look& look) {
    const SantaVisit& santa = look.world.santa_visit;
    const std::vector<ShootingStar>& stars = look.world.shooting_stars;
    return santa.parcel_at(look.pointer.x, look.pointer.y) || santa.card_at(look.pointer.x, look.pointer.y) ||
           std::any_of(stars.begin(), stars.end(),
                       [&](const ShootingStar& star) { return touches_star(star, look.pointer); });
}

bool on_companion(const Look& look) {
    const std::vector<Pet>& companions = look.world.companions;
    return std::any_of(companions.begin(), companions.end(), [&](const Pet& pet) {
        return pet.active && touches_companion(from_figure(look, pet.x, pet.y));
    });
}

bool on_fox(const Look& look) {
    const Fox& fox = look.world.fox;
    return fox.present && touches_fox(from_figure(look, fox.x, fox.y));
}

bool on_figure(const Look& look, const Settings& settings) {
    return touches_ground_thing(look.world, look.pointer, look.scale, snow_play_on(settings)) || on_fox(look) ||
           on_companion(look) || on_sky_thing(look) || on_tree_menu(look.world.tree_menu, look.pointer);
}

bool on_snow(const Look& look) {
    const float x = look.pointer.x;
    const float y = look.pointer.y;
    const std::vector<LooseItem>& items = look.world.loose_items;
    return std::any_of(items.begin(), items.end(), [=](const LooseItem& i) { return touches_loose_item(i, x, y); }) ||
           surface_under_point(look.world, x, y);
}

}  // namespace

// Holds live in two places: ids and indexes in world.held, and flags on the objects themselves. A
// new draggable thing has to be added here as well as to drop_held.
bool anything_held(const World& world) {
    return world.held.ledge || world.held.snowball || world.held.loose_item || world.held.tree ||
           world.slingshot.aiming || world.slingshot.carried || world.campfire.dragging || world.cocoa_mug.dragging ||
           world.fox.held || world.penguin_leader.held ||
           std::any_of(world.companions.begin(), world.companions.end(), [](const Pet& pet) { return pet.carried; });
}

bool hover_at(const World& world, float x, float y, const Settings& settings, bool alt) {
    const Look look{world, {x, y}, character_scale_for(world, settings.char_size)};
    // This comes before the held check, so an excluded monitor doesn't take the mouse even in the
    // middle of a drag.
    if (on_excluded_monitor(world, look.pointer)) return false;
    // During a drag the pointer counts as hovering over empty sky too, so a drag isn't lost when
    // the pointer outruns its object.
    if (anything_held(world) || settings.ice_brush_on) return true;
    if (on_figure(look, settings) || (snow_play_on(settings) && on_snow(look))) return true;
    return alt && (is_along_ground(world, x, y) || sky_takes_click(world, x, y, settings.fireworks, settings.season));
}

bool figure_at(const World& world, float x, float y, const Settings& settings) {
    const Look look{world, {x, y}, character_scale_for(world, settings.char_size)};
    return !on_excluded_monitor(world, look.pointer) && on_figure(look, settings);
}
