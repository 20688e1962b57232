/*
 * Tests whether the pointer lies on a figure, tree, slingshot, star, menu or excluded monitor. The
 * tests for figures expect a point already passed through from_feet, so negative y is above the
 * feet; the others take the pointer in world px. Nothing here changes the world.
 */
#include "world/input/hits.h"

#include <algorithm>
#include <cmath>

bool on_excluded_monitor(const World& world, Vec2 pointer) {
    return std::any_of(world.strips.begin(), world.strips.end(), [=](const MonitorStrip& strip) {
        return strip.excluded && pointer.x >= strip.x0 && pointer.x <= strip.x1 && pointer.y >= strip.y0 &&
               pointer.y <= strip.y1;
    });
}

// The middle lies 28 above the feet, so the box runs from 64 above to 8 below, edges left out.
bool touches_fox(Vec2 at) {
    return std::fabs(at.x) < 46 && std::fabs(at.y + 28) < 36;
}

bool touches_penguin(Vec2 at) {
    return std::fabs(at.x) < 34 && std::fabs(at.y + 28) < 34;
}

bool touches_companion(Vec2 at) {
    return std::fabs(at.x) <= 34 && at.y >= -72 && at.y <= 8;
}

bool touches_snowplow(Vec2 at) {
    return std::fabs(at.x) < 64 && std::fabs(at.y + 30) < 38;
}

bool touches_yeti(Vec2 at) {
    return std::fabs(at.x) < 55.44f && std::fabs(at.y + 49.28f) < 58.52f;
}

bool touches_train(Vec2 at, float dir) {
    // The wagons trail 255 behind x. With dir 1 the box runs from -279 to 28, with dir -1 from -24
    // to 283.
    const float tail = -255 * dir;
    return at.x >= std::min(tail, 0.0f) - 24 && at.x <= std::max(tail, 0.0f) + 28 && at.y >= -68 && at.y <= 8;
}

bool touches_campfire(Vec2 at) {
    return std::fabs(at.x) <= 32 && at.y >= -52 && at.y <= 6;
}

bool touches_mug(Vec2 at) {
    return std::fabs(at.x) <= 24 && at.y >= -38 && at.y <= 4;
}

bool touches_tree(const FestiveTree& tree, Vec2 pointer, float scale) {
    const Vec2 at = from_feet(pointer, tree.x, tree.y, scale);
    // The box grows with the tree: size 1.5 reaches 72 to each side and 192 up.
    return !tree.removing && std::fabs(at.x) <= 48 * tree.size && at.y <= 0 && at.y >= -128 * tree.size;
}

bool touches_pouch(const Slingshot& slingshot, Vec2 pointer) {
    const float dx = pointer.x - slingshot.pouch_x;
    const float dy = pointer.y - slingshot.pouch_y;
    // A circle of radius 34, compared in squares to spare the root.
    return !slingshot.carried && dx * dx + dy * dy <= 34 * 34;
}

bool touches_slingshot(const Slingshot& slingshot, Vec2 pointer) {
    return std::fabs(pointer.x - slingshot.anchor_x) <= 30 && pointer.y >= slingshot.anchor_y - 34 &&
           pointer.y <= slingshot.anchor_y + 56;
}

bool touches_star(const ShootingStar& star, Vec2 pointer) {
    return std::fabs(star.x - pointer.x) < 34 && std::fabs(star.y - pointer.y) < 34;
}

bool on_tree_menu(const TreeMenu& menu, Vec2 pointer) {
    return menu.state != TreeMenuState::Closed && pointer.x >= menu.x && pointer.x <= menu.x + tree_menu_width &&
           pointer.y >= menu.y && pointer.y <= menu.y + tree_menu_height;
}

std::optional<uint8_t> tree_menu_row(const TreeMenu& menu, Vec2 pointer) {
    constexpr float margin = 6;
    constexpr float row_height = 24;
    // Floor, not a cast, keeps the top margin out: 5 px down gives -1, where a cast would give row
    // 0. From 102 px on the row is 4, the bottom margin, so 6 + 4 * 24 + 6 makes up the menu's
    // height of 108.
    const float row = std::floor((pointer.y - menu.y - margin) / row_height);
    if (!on_tree_menu(menu, pointer) || row < 0 || row >= 4) return std::nullopt;
    return static_cast<uint8_t>(row);
}

bool snow_play_on(const Settings& settings) {
    return settings.season == WeatherEffect::Snow && settings.roll_snowballs && settings.pile_on_windows;
}
