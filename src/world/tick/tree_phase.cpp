/*
 * Lets a held festive tree follow the pointer and makes trees spin, ring and lose snow when the
 * pointer sweeps fast across them. The drag comes first, so the sweep test sees this tick's
 * position; it runs from the previous cursor to the current pointer. Timers follow, and shrunken
 * trees go last, when no loop holds a reference to them any more.
 */
#include "base/num.h"
#include "base/random.h"
#include "base/vectors.h"
#include "world/input/hits.h"
#include "world/queries.h"
#include "world/tick/tick.h"

#include <algorithm>
#include <cmath>

namespace {

void drag_tree(World& world, Vec2 pointer) {
    const auto tree = std::find_if(world.festive_trees.begin(), world.festive_trees.end(),
                                   [&](const FestiveTree& one) { return world.held.tree == one.id; });
    // Without a tree of the held id the drag does nothing.
    if (tree == world.festive_trees.end()) return;
    // A press that hardly moves is a tap, and leaves the tree where it is.
    const Vec2 place{pointer.x + tree->grab_dx, pointer.y + tree->grab_dy};
    // Once set, it lets the tree follow moves of under 3 px too; nothing here resets it.
    if (std::fabs(place.x - tree->x) > 3 || std::fabs(place.y - tree->y) > 3) tree->moved = true;
    if (!tree->moved) return;
    tree->x = onto_strip(world, place.x, 0);
    // Uses the new x, as the ground height depends on it. With the ground at 1080, a place at 1200
    // gives 1080 and one at 10 gives 60.
    tree->y = std::min(std::max(ground_at(world, tree->x), 60.0f), std::max(place.y, 60.0f));
}

// The part of a way that is left inside a slab.
struct Stretch {
    // Fractions of the way, 0 at its start and 1 at its end. Cuts only narrow them.
    float from = 0;
    float to = 1;

    // A single shared point still counts as inside.
    bool empty() const { return !(from <= to); }

    // From 0 with a step of 100, a slab from 20 to 60 leaves 0.2 to 0.6. A negative step swaps the
    // two crossings, hence the min and max.
    void cut(float start, float step, float low, float high) {
        // Without movement along this axis the start decides alone, and the division is avoided.
        // No later cut can raise `to` from -1 again.
        if (std::fabs(step) < 1e-6f) {
            if (start < low || start > high) to = -1;
            return;
        }
        const float first = (low - start) / step;
        const float second = (high - start) / step;
        from = std::max(from, std::min(first, second));
        to = std::min(to, std::max(first, second));
    }
};

bool sweeps(const FestiveTree& tree, float scale, Vec2 from, Vec2 way) {
    // The box stands on the tree's foot: at size and scale 1 it is 108 px wide and 132 high.
    // Testing the whole way catches a pointer that jumps over the tree within one tick.
    const float half_width = 54 * tree.size * scale;
    Stretch inside;
    inside.cut(from.x, way.x, tree.x - half_width, tree.x + half_width);
    inside.cut(from.y, way.y, tree.y - 132 * tree.size * scale, tree.y);
    return !inside.empty();
}

// Loose snow from the foot up to the top.
void shake_off_crumbs(World& world, const FestiveTree& tree, float pointer_vx) {
    const float scale = tree.size * world.character_scale;
    for (int i = 0; i < 5 && world.wand_sparkles.size() < most_wand_sparkles; ++i) {
        // Runs from 0.1 to 0.9, and the sideways spread narrows from 1.04 to 0.56 on the way up.
        const float way_up = (static_cast<float>(i) + 0.5f) / 5;
        WandSparkle crumb;
        crumb.x = tree.x + (1.1f - 0.6f * way_up) * rng_spread(64) * scale;
        crumb.y = tree.y - (26 + 94 * way_up) * scale;
        crumb.vx = rng_spread(28) + 0.25f * clamp_to(pointer_vx, -90, 90);
        crumb.vy = -(22 * rng_unit() + 12);
        crumb.angle = two_pi * rng_unit();
        crumb.life = 0.65f;
        crumb.size = 4.2f;
        world.wand_sparkles.push_back(crumb);
    }
}

void brush_trees(World& world, const TickContext& tick) {
    constexpr float fast = 260;
    const Vec2 way = tick.pointer - world.prev_cursor;
    const float distance = length_of(way);
    if (world.festive_trees.empty() || !(distance >= 4) || on_excluded_monitor(world, tick.pointer)) return;
    // Either speed is enough. In a tick of 0.016 s, 4 px make 250 px/s, too slow, and 5 px make
    // 312.
    if (!(distance / tick.dt >= fast) && !(world.pointer_speed >= fast)) return;
    for (FestiveTree& tree : world.festive_trees) {
        if (tree.dragging || !sweeps(tree, world.character_scale, world.prev_cursor, way)) continue;
        // Until the cooldown ends, a further sweep keeps up a slow spin at most, without sound or
        // crumbs.
        if (tree.swipe_cooldown > 0) {
            tree.spin_boost = std::max(tree.spin_boost, 0.45f);
            continue;
        }
        tree.spin_boost = 1.1f;
        tree.swipe_cooldown = 1.5f;
        world.sound_cues.push_back(SoundCue::Arpeggio);
        shake_off_crumbs(world, tree, way.x / tick.dt);
    }
}

}  // namespace

void tree_phase(World& world, TickContext& tick) {
    if (world.held.tree) drag_tree(world, tick.pointer);
    brush_trees(world, tick);
    for (FestiveTree& tree : world.festive_trees) update_tree_timers(tree, tick.dt);
    std::erase_if(world.festive_trees, [](const FestiveTree& tree) { return tree.removing && tree.size < 0.08f; });
}
