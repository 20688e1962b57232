#pragma once

#include "world/world.h"

#include <cstdint>
#include <optional>

// What lies under the pointer. Boxes round a figure take the pointer measured from its feet in unit px, y down.

bool on_excluded_monitor(const World& world, Vec2 pointer);

constexpr Vec2 from_feet(Vec2 pointer, float x, float feet, float scale) {
    return {(pointer.x - x) / scale, (pointer.y - feet) / scale};
}

bool touches_fox(Vec2 at);
bool touches_penguin(Vec2 at);
bool touches_companion(Vec2 at);
bool touches_snowplow(Vec2 at);
bool touches_yeti(Vec2 at);
bool touches_train(Vec2 at, float dir);
bool touches_campfire(Vec2 at);
bool touches_mug(Vec2 at);

// A tree that shrinks away is out of reach.
bool touches_tree(const FestiveTree& tree, Vec2 pointer, float scale);

// The pouch can't be pulled while the slingshot is moved.
bool touches_pouch(const Slingshot& slingshot, Vec2 pointer);
bool touches_slingshot(const Slingshot& slingshot, Vec2 pointer);
bool touches_star(const ShootingStar& star, Vec2 pointer);

inline constexpr float tree_menu_width = 134;
inline constexpr float tree_menu_height = 108;
bool on_tree_menu(const TreeMenu& menu, Vec2 pointer);

// None in the margins too.
std::optional<uint8_t> tree_menu_row(const TreeMenu& menu, Vec2 pointer);

bool snow_play_on(const Settings& settings);
