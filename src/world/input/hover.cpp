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

Vec2 from_figure(const Look& look, float x, float y) {
    return from_feet(look.pointer, x, feet_on_line(look.world, x, y), look.scale);
}

bool on_toy(const Look& look) {
    const Campfire& fire = look.world.campfire;
    const CocoaToy& mug = look.world.cocoa_mug;
    const SnowballToy& slingshot = look.world.slingshot;
    return (fire.enabled && touches_campfire(from_figure(look, fire.x, fire.y))) ||
           (mug.enabled && touches_mug(from_figure(look, mug.x, mug.y))) ||
           (slingshot.enabled && !slingshot.put_away &&
            (touches_pouch(slingshot, look.pointer) || touches_slingshot(slingshot, look.pointer)));
}

bool on_sky_thing(const Look& look) {
    const SantaVisit& santa = look.world.santa_visit;
    const std::vector<ShootingStar>& stars = look.world.shooting_stars;
    return santa.parcel_at(look.pointer.x, look.pointer.y) || santa.panel_contains(look.pointer.x, look.pointer.y) ||
           std::any_of(stars.begin(), stars.end(),
                       [&](const ShootingStar& star) { return touches_star(star, look.pointer); });
}

bool on_companion(const Look& look) {
    const std::vector<Pet>& companions = look.world.companions;
    return std::any_of(companions.begin(), companions.end(), [&](const Pet& pet) {
        return pet.active && touches_companion(from_figure(look, pet.x, pet.y));
    });
}

bool on_visitor(const Look& look) {
    const Fox& fox = look.world.fox;
    const Penguin& penguin = look.world.penguin_leader;
    const Snowplow& plow = look.world.snowplow;
    const Train& train = look.world.train;
    const Yeti& yeti = look.world.yeti;
    return (fox.present && touches_fox(from_figure(look, fox.x, fox.y))) ||
           (penguin.active && touches_penguin(from_figure(look, penguin.x, penguin.y))) ||
           (plow.active && touches_snowplow(from_figure(look, plow.x, plow.y))) ||
           (train.active && touches_train(from_figure(look, train.x, train.y), train.dir)) ||
           (yeti.active && touches_yeti(from_figure(look, yeti.x, yeti.y)));
}

bool on_tree(const Look& look) {
    const std::vector<FestiveTree>& trees = look.world.festive_trees;
    return std::any_of(trees.begin(), trees.end(),
                       [&](const FestiveTree& tree) { return touches_tree(tree, look.pointer, look.scale); });
}

bool on_snow(const Look& look) {
    const float x = look.pointer.x;
    const float y = look.pointer.y;
    const std::vector<Snowball>& balls = look.world.snowballs;
    const std::vector<LooseItem>& items = look.world.loose_items;
    return std::any_of(balls.begin(), balls.end(), [=](const Snowball& b) { return snowball_grab_test(b, x, y); }) ||
           std::any_of(items.begin(), items.end(), [=](const LooseItem& i) { return loose_item_grab_test(i, x, y); }) ||
           surface_under_point(look.world, x, y);
}

}  // namespace

bool anything_held(const World& world) {
    return world.held.ledge || world.held.snowball || world.held.loose_item || world.held.tree ||
           world.slingshot.aiming || world.slingshot.carried || world.campfire.dragging || world.cocoa_mug.dragging ||
           world.fox.held || world.penguin_leader.held ||
           std::any_of(world.companions.begin(), world.companions.end(), [](const Pet& pet) { return pet.carried; });
}

bool hover_at(const World& world, float x, float y, const Settings& settings, bool alt) {
    const Look look{world, {x, y}, character_scale_for(world, settings.char_size)};
    if (on_excluded_monitor(world, look.pointer)) return false;
    if (anything_held(world) || settings.ice_brush_on) return true;
    if (on_toy(look) || on_tree_menu(world.tree_menu, look.pointer) || on_sky_thing(look) || on_visitor(look) ||
        on_companion(look) || on_tree(look) || (snow_play_on(settings) && on_snow(look))) {
        return true;
    }
    return alt && (point_on_strip(world, x, y) || hit_monitor(world, x, y, settings.fireworks, settings.season));
}
