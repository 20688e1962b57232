/*
 * Handles right clicks and wheel turns by offering the point to one handler after another until
 * one returns true. A right click tries the slingshot, then a tree's menu, then the ice ledge
 * under the pointer; with the brush on, a click that hits none of them takes away the last ledge
 * in the list. The wheel changes a tree's target size. False means that the event found no use
 * here.
 */
#include "base/num.h"
#include "base/random.h"
#include "world/input/hits.h"
#include "world/input/pointer.h"
#include "world/queries.h"

#include <algorithm>
#include <cmath>
#include <iterator>

// The right button and the wheel.

namespace {

bool dismiss_slingshot(World& world, Vec2 pointer) {
    Slingshot& slingshot = world.slingshot;
    if (!slingshot.enabled || slingshot.put_away) return false;
    if (!touches_slingshot(slingshot, pointer) && !touches_pouch(slingshot, pointer)) return false;
    put_slingshot_away(slingshot, world.particles);
    world.slingshot_dismissed = true;
    world.sound_cues.push_back(SoundCue::Whoosh);
    return true;
}

// To the right of its tree, where there is room.
void open_tree_menu(World& world, const FestiveTree& tree, float scale) {
    // The strip under the tree sets the limits, or the whole world if there is none. At size 1 and
    // scale 1 the gap is 58, so with a menu width of 134 a tree at x 1850 needs room up to 2042;
    // failing that, the menu opens at 1658.
    const std::optional<size_t> strip = strip_under(world, tree.x);
    const float left = strip ? world.strips[*strip].x0 + 4 : 4.0f;
    const float right = strip ? world.strips[*strip].x1 : world.world_width;
    const float gap = 48 * tree.size * scale + 10;
    const bool has_room = right >= tree.x + gap + tree_menu_width;

    TreeMenu& menu = world.tree_menu;
    menu = {};
    menu.state = TreeMenuState::Open;
    menu.tree_id = tree.id;
    menu.x = has_room ? tree.x + gap : std::max(tree.x - gap - tree_menu_width, left);
    // The inner max keeps the upper limit at 4 or more, so the clamp range can't turn over in a
    // world shorter than the menu.
    menu.y =
        clamp_to(tree.y - 64 * tree.size * scale - 54, 4, std::max(world.world_height - tree_menu_height - 4, 4.0f));
}

bool toggle_tree_menu(World& world, Vec2 pointer, float scale) {
    std::vector<FestiveTree>& trees = world.festive_trees;
    // Searching from the back lets the tree added last win where trees overlap.
    const auto tree = std::find_if(trees.rbegin(), trees.rend(),
                                   [&](const FestiveTree& one) { return touches_tree(one, pointer, scale); });
    if (tree == trees.rend()) return false;
    // A second click on the same tree closes its menu, while a click on another tree moves the
    // menu there.
    if (world.tree_menu.state != TreeMenuState::Closed && world.tree_menu.tree_id == tree->id) {
        world.tree_menu.state = TreeMenuState::Closed;
    } else {
        open_tree_menu(world, *tree, scale);
    }
    world.sound_cues.push_back(SoundCue::SnowThump);
    return true;
}

void shatter(World& world, const IceLedge& ledge, float x) {
    for (int i = 0; i < 8; ++i) {
        const float chip_x = x + 32 * rng_unit() - 16;
        const float vx = 100 * rng_unit() - 50;
        const float vy = 80 * rng_unit() - 70;
        // The height is read again at the chip's own x, so chips start along the ledge's curve and
        // not on a level line.
        world.particles.push_back(spawn_chip(chip_x, ice_ledge_y(ledge, chip_x), vx, vy));
    }
}

bool erase_ice_ledge(World& world, Vec2 pointer) {
    std::vector<IceLedge>& ledges = world.ice_ledges;
    const auto ledge = std::find_if(ledges.rbegin(), ledges.rend(), [=](const IceLedge& one) {
        return pointer.x >= one.x_min - 14 && pointer.x <= one.x_max + 14 &&
               std::fabs(pointer.y - ice_ledge_y(one, pointer.x)) <= 22;
    });
    if (ledge == ledges.rend()) return false;
    shatter(world, *ledge, pointer.x);
    // A reverse iterator's base() points one past its element, so std::prev is needed to erase the
    // ledge that was found. shatter has to run before this, while the reference is still valid.
    ledges.erase(std::prev(ledge.base()));
    world.sound_cues.push_back(SoundCue::Arpeggio);
    return true;
}

}  // namespace

bool right_click_at(World& world, float x, float y, const Settings& settings) {
    const Vec2 pointer{x, y};
    const float scale = character_scale_for(world, settings.char_size);
    if (dismiss_slingshot(world, pointer) || toggle_tree_menu(world, pointer, scale) ||
        erase_ice_ledge(world, pointer)) {
        return true;
    }
    if (!settings.ice_brush_on || world.ice_ledges.empty()) return false;
    world.ice_ledges.pop_back();
    world.sound_cues.push_back(SoundCue::Arpeggio);
    return true;
}

bool wheel_at(World& world, float x, float y, float notches, const Settings& settings) {
    std::vector<FestiveTree>& trees = world.festive_trees;
    const float scale = character_scale_for(world, settings.char_size);
    const auto tree = std::find_if(trees.rbegin(), trees.rend(), [&](const FestiveTree& one) {
        return touches_tree(one, {x, y}, scale);
    });
    if (tree == trees.rend()) return false;
    // A wheel value that isn't finite leaves the size alone, but the event still counts as used.
    if (std::isfinite(notches)) {
        const float factor = std::max(1 + 0.1f * clamp_to(notches, -5, 5), 0.3f);
        tree->target_size = clamp_to(factor * tree->target_size, 0.6f, 1.8f);
    }
    world.desktop_changed = true;
    return true;
}
