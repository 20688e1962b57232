/*
 * Ends every kind of hold when the button is let go. drop_held runs one release function per kind,
 * and each does nothing if its kind isn't held, so the call is harmless with empty hands. Holds
 * kept as ids or indexes are cleared before the object is looked up, because it may be gone by
 * now. Thrown things take their speed from the velocities tracked in world.held, while figures are
 * brought onto a strip first and then dropped in unit coordinates.
 */
#include "base/num.h"
#include "base/random.h"
#include "base/vectors.h"
#include "world/input/decorating.h"
#include "world/input/pointer.h"
#include "world/placement.h"
#include "world/queries.h"
#include "world/unit_frame.h"

#include <algorithm>
#include <cmath>
#include <utility>

// The left button goes up: everything that the pointer holds lands or flies.

namespace {

// Gathers landing surfaces across the whole world width, converted from px by the factor unit.
// fairy_light_anchors is called for the surfaces it puts into the list.
std::vector<SurfaceSpan> unit_surfaces(const World& world, float unit) {
    std::vector<SurfaceSpan> surfaces;
    fairy_light_anchors(world, surfaces);
    return collect_surfaces_in_band(surfaces, 0, world.world_width, 0, unit);
}

// Hats, noses and scarves.

void spray_crumbs(World& world, const ItemAnchor& anchor, float size) {
    // At most three crumbs, to the left, in the middle and to the right; fewer when the shared
    // sparkle list is nearly full.
    for (int side = -1; side <= 1 && world.wand_sparkles.size() < most_wand_sparkles; ++side) {
        WandSparkle crumb;
        crumb.x = anchor.x + 0.7f * size * static_cast<float>(side);
        crumb.y = anchor.y - 0.3f * size;
        crumb.vx = 22 * static_cast<float>(side);
        crumb.vy = -(16 * rng_unit() + 24);
        crumb.angle = two_pi * rng_unit();
        crumb.life = 0.5f;
        crumb.size = 4.8f;
        world.wand_sparkles.push_back(crumb);
    }
}

void put_back(World& world, size_t index, const ItemAnchor& anchor) {
    // A copy, because the erase below destroys the original while its kind, hat and size are still
    // needed.
    const LooseItem item = world.loose_items[index];
    world.loose_items.erase(world.loose_items.begin() + static_cast<std::ptrdiff_t>(index));
    if (Snowball* head = find_snowball(world.snowballs, anchor.id)) {
        // A set bit means that the item is missing from the head, so clearing it puts the item
        // back. With a kind value of 2 the mask drops bit 4, and flags of 6 become 2.
        head->accessory_flags &= static_cast<uint8_t>(~(1u << static_cast<unsigned>(item.kind)));
        if (item.kind == LooseItemKind::Hat) {
            head->hat = item.hat;
            head->hat_color = item.hat_color;
        }
    }
    spray_crumbs(world, anchor, item.size);
    forget_snowman_looks_near(world, anchor.x);
    world.sound_cues.push_back(SoundCue::Arpeggio);
}

void release_loose_item(World& world) {
    const std::optional<size_t> index = std::exchange(world.held.loose_item, std::nullopt);
    // The hold is a position in the list, so it is checked against the present size before use.
    if (!index || *index >= world.loose_items.size()) return;
    LooseItem& item = world.loose_items[*index];
    if (const std::optional<ItemAnchor> anchor = nearest_snowball_to_item(world, item)) {
        put_back(world, *index, *anchor);
        // put_back has erased the item, so the reference must not be used after this.
        return;
    }
    item.held = false;
    // The item keeps 60% of the pointer's speed within limits. A sideways drag of 1000 gives 600,
    // cut to 500, and the spin of 10 that follows from it is cut to 8.
    item.vx = clamp_to(0.6f * world.held.loose_item_velocity.x, -500, 500);
    item.vy = clamp_to(0.6f * world.held.loose_item_velocity.y, -500, 400);
    item.spin = clamp_to(0.02f * item.vx, -8, 8);
}

// Figures.

void release_fox(World& world) {
    Fox& fox = world.fox;
    if (!fox.held) return;
    // The x is settled first, because the ground height is looked up from it.
    fox.x = onto_strip(world, fox.x, 45);
    const float unit = 1 / unit_scale(world);
    const float ground = ground_at(world, fox.x);
    // drop takes its ground and surfaces in units, and this frame puts the fox into units until
    // the function returns. Anything that needs fox.x in px has to come before it.
    const UnitFrame frame(world, fox, 0);
    fox.drop(ground * unit, unit_surfaces(world, unit), world.particles);
}

// Taken to another monitor, the leader is soon joined by its chicks.
void call_chicks(const World& world, Penguin& leader, size_t from, size_t to) {
    const StripFrame strip = strip_frame(world, to);
    // The chicks wait outside the edge nearest to where they come from and face inward. At scale 1
    // they stand 42, 84, 126 px and so on beyond it.
    const bool from_left = strip_frame(world, from).left < strip.left;
    float distance = 0;
    for (Penguin& chick : leader.followers) {
        distance += 42 * world.character_scale;
        chick.x = from_left ? strip.left - distance : strip.left + strip.width + distance;
        chick.facing = from_left ? 1.0f : -1.0f;
        // A window from the old monitor must not hold a chick that now comes in along another
        // strip.
        chick.window.reset();
        for (float* value : {&chick.y, &chick.vx, &chick.vy, &chick.pause_time}) *value = 0;
    }
}

void release_penguin(World& world) {
    Penguin& leader = world.penguin_leader;
    if (!leader.held) return;
    leader.x = onto_strip(world, leader.x, 24);
    // Read before the entry is overwritten below, as the comparison decides whether the chicks
    // have to follow.
    const size_t old_strip = visitor_strip(world, VisitorStrip::Penguins);
    const size_t new_strip = nearest_strip(world, leader.x);
    world.visitor_strips[VisitorStrip::Penguins] = new_strip;
    if (new_strip != old_strip) call_chicks(world, leader, old_strip, new_strip);
    const float unit = 1 / unit_scale(world);
    std::vector<SurfaceSpan> windows = unit_surfaces(world, unit);
    // The leader may land on windows but not on ice ledges.
    std::erase_if(windows, [](const SurfaceSpan& surface) { return surface.is_ice(); });
    const float ground = ground_at(world, leader.x);
    const UnitFrame frame(world, leader, 0);
    leader.drop(ground * unit, windows, world.particles);
}

void release_companion(World& world, Pet& pet) {
    const PetThrowTracker& tracker = world.held.pet_throw;
    pet.x = onto_strip(world, pet.x, 36);
    const float unit = 1 / unit_scale(world);
    const float ground = ground_at(world, pet.x) * unit;
    const UnitFrame frame(world, pet, 0);
    // A height of zero or less counts as not set, and the ground takes its place.
    if (pet.y <= 0) pet.y = ground;

    const auto speed = [&](float tracked, float own) {
        // Tracked speeds are in px and need converting, while the pet's own are already in units.
        // The choice is made for x and y separately.
        return tracker.count > 0 && std::isfinite(tracked) ? tracked * unit : own;
    };
    // A pet flies when faster than 130 units or more than 12 above the ground. A speed of (100,
    // 90) gives 18100 against 16900 and flies; (90, 90) gives 16200 and doesn't.
    const auto flies = [&](Vec2 v) { return dot(v, v) > 130 * 130 || pet.y < ground - 12; };
    const Vec2 own{pet.vx, pet.vy};
    const Vec2 thrown{speed(tracker.vx, own.x), speed(tracker.vy, own.y)};
    if (flies(thrown)) {
        pet.fling(thrown.x, thrown.y);
        world.sound_cues.push_back(SoundCue::Fling);
    } else if (flies(own)) {
        pet.fling(own.x, own.y);
    } else {
        pet.set_down(ground);
    }
}

void release_companions(World& world) {
    for (Pet& pet : world.companions) {
        if (pet.carried) release_companion(world, pet);
    }
    // The tracker serves any carried pet, so it is cleared after the loop and not inside it.
    world.held.pet_throw = {};
}

// Trees.

void decorate_by_zone(World& world, FestiveTree& tree, TreeZone zone) {
    if (zone == TreeZone::Top) {
        change_topper(tree);
    } else if (zone == TreeZone::Base) {
        constexpr float sizes[] = {0.82f, 1.05f, 1.32f};
        tree.size_step = tree.size_step < 2 ? static_cast<uint8_t>(tree.size_step + 1) : uint8_t{0};
        tree.target_size = sizes[tree.size_step];
    } else {
        hang_ornament(tree);
    }
    add_saturating(world.decorations_count, 1);
    spawn_tree_glitter(world, tree, 8, {.width = 48, .height = 85, .foot = 40, .vx = 110, .vy = 105, .rise = 85});
    world.sound_cues.push_back(SoundCue::Arpeggio);
}

void replant(World& world, FestiveTree& tree) {
    const float half_width = 53 * tree.size * world.character_scale;
    const std::optional<LandingSpot> spot = find_window_landing_spot(world, tree.x, tree.y, half_width);
    // Without a landing spot the tree stays where the drag left it.
    if (!spot) return;
    tree.surface = spot->surface;
    tree.window = spot->window;
    tree.x = spot->x;
    tree.home_x.reset();
    tree.y = spot->y;
    tree.jiggle = 0.4f;
    spawn_foot_snow(world, {tree.x, tree.y}, 8,
                    {.way = 18, .least_way = 6, .vx = 60, .least_vx = 30, .vy = 60, .least_vy = 40});
}

void release_tree(World& world) {
    const std::optional<uint32_t> id = std::exchange(world.held.tree, std::nullopt);
    if (!id) return;
    const auto tree = std::find_if(world.festive_trees.begin(), world.festive_trees.end(),
                                   [&](const FestiveTree& one) { return one.id == *id; });
    if (tree == world.festive_trees.end()) return;
    tree->dragging = false;
    world.desktop_changed = true;
    // A press without movement is a tap and decorates the zone remembered from the press.
    if (tree->moved) {
        replant(world, *tree);
    } else {
        decorate_by_zone(world, *tree, world.held.tree_zone);
    }
}

// Toys.

void release_toys(World& world) {
    Slingshot& slingshot = world.slingshot;
    if (slingshot.aiming) release_pouch(slingshot);
    if (slingshot.carried) {
        slingshot.anchor_x = clear_of_panels(world, slingshot.anchor_x, 32);
        set_slingshot_down(slingshot, world.particles);
        world.sound_cues.push_back(SoundCue::SnowThump);
    }
    CocoaToy& mug = world.cocoa_mug;
    // Both flags are read here, before the lines below clear them.
    if (world.campfire.dragging || mug.dragging) world.desktop_changed = true;
    if (std::exchange(world.campfire.dragging, false)) {
        world.campfire.x = clear_of_panels(world, world.campfire.x, 42 * world.character_scale);
    }
    if (!mug.dragging) return;
    mug.dragging = false;
    mug.x = clear_of_panels(world, onto_strip(world, mug.x, 40), 30 * world.character_scale);
    const float ground = strip_ground_y(world, mug.x);
    // The mug keeps its old height if the strip gives no usable ground.
    if (std::isfinite(ground) && ground > 0) mug.y = ground;
}

// Snowballs.

void release_snowball(World& world) {
    const std::optional<uint32_t> id = std::exchange(world.held.snowball, std::nullopt);
    Snowball* ball = id ? find_snowball(world.snowballs, *id) : nullptr;
    // The pull has to be worked out before its origin is reset. The origin is reset even if the
    // ball has vanished, so it can't carry over to the next hold.
    const std::optional<Vec2> pulled = ball ? pulled_back(world, *ball) : std::nullopt;
    world.held.pull_origin.reset();
    if (!ball) return;
    ball->held = false;
    // Stacking goes before throwing: a ball let go near a stack joins it whatever its speed.
    if (const auto top = find_stack_top_near(world.snowballs, *id, ball->x, ball->y, ball->radius)) {
        stack_snowball(world, *id, *top);
        return;
    }
    const Vec2 drag = world.held.snowball_velocity;
    Vec2 speed{clamp_to(0.75f * drag.x, -900, 900), clamp_to(0.75f * drag.y, -750, 600)};
    // A pulled ball shoots by its pull unless the pointer moved at 700 or more, which counts as an
    // ordinary throw.
    if (pulled && length_of(drag) < 700) speed = *pulled;
    launch_snowball(*ball, speed.x, speed.y);

    const float pace = length_of(speed);
    // A sideways drag of 400 launches at 300, enough to count as a throw but not for the sound.
    if (pace > 160) add_saturating(world.throws_count, 1);
    if (pace > 380) world.sound_cues.push_back(SoundCue::Whoosh);
}

}  // namespace

void drop_held(World& world) {
    world.held.ledge.reset();
    release_loose_item(world);
    release_toys(world);
    release_fox(world);
    release_penguin(world);
    release_companions(world);
    release_tree(world);
    release_snowball(world);
}
