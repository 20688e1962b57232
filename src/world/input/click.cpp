/*
 * Gives a press of the left button to at most one taker. click_at turns away positions that it
 * can't use, lets go of anything still held, then asks things and figures, snow, treats, the sky
 * and the ice brush in that order. A handler returns true when it has taken the press, and false
 * passes it on. What is grabbed gets marked as held or dragged, mostly with its distance from the
 * pointer, so that it needn't jump to the pointer.
 */
#include "base/num.h"
#include "base/random.h"
#include "world/input/decorating.h"
#include "world/input/hits.h"
#include "world/input/pointer.h"
#include "world/placement.h"
#include "world/queries.h"
#include "world/unit_frame.h"

#include <algorithm>
#include <cmath>

// A press of the left button: the first thing that feels it takes it.

namespace {

Vec2 from_figure(const World& world, Vec2 pointer, float x, float y, float ground) {
    return from_feet(pointer, x, feet_at(y, ground), world.character_scale);
}

void spawn_heart_over(World& world, float x, float feet, float height) {
    const float scale = world.character_scale;
    Particle heart = spawn_heart(x, feet - height * scale);
    // The speed grows with the figure like the starting height does: at scale 2 the heart starts
    // twice as high above the feet and moves twice as fast.
    heart.vx *= scale;
    heart.vy *= scale;
    world.particles.push_back(heart);
}

// Trees and their menu.

enum MenuRow { NextTopper, AddOrnament, SurpriseMe, RemoveTree };

void remove_tree(World& world, FestiveTree& tree) {
    // The tree is only marked and told to shrink; it stays in the list for now. The mark keeps the
    // menu from finding it again and frees its ground for figures.
    tree.removing = true;
    tree.target_size = 0.02f;
    world.tree_menu.state = TreeMenuState::Closed;
    spawn_foot_snow(world, {tree.x, tree.y}, 14,
                    {.way = 26, .least_way = 4, .vx = 70, .least_vx = 20, .vy = 80, .least_vy = 50});
    world.sound_cues.push_back(SoundCue::Whoosh);
}

void decorate(World& world, FestiveTree& tree, int row) {
    world.sound_cues.push_back(SoundCue::Arpeggio);
    if (row == NextTopper) change_topper(tree);
    // When no ornament could be hung, nothing is counted and nothing glitters.
    if (row == AddOrnament && !hang_ornament(tree)) return;
    if (row == SurpriseMe) {
        apply_tree_surprise(tree, static_cast<int>(world.tree_melody_index));
        // The surprise uses the index before it moves on, which runs from 0 to 6 and then starts
        // again.
        world.tree_melody_index = (world.tree_melody_index + 1) % 7;
    }
    add_saturating(world.decorations_count, 1);
    spawn_tree_glitter(world, tree, row == SurpriseMe ? 26 : 8,
                       {.width = 52, .height = 95, .foot = 30, .vx = 120, .vy = 110, .rise = 90});
}

bool use_tree_menu(World& world, Vec2 pointer) {
    TreeMenu& menu = world.tree_menu;
    if (menu.state == TreeMenuState::Closed) return false;
    const std::optional<uint8_t> row = tree_menu_row(menu, pointer);
    if (!row) {
        // A press beside the menu closes it but isn't used up, so the same press can still take
        // what lies there.
        menu.state = TreeMenuState::Closed;
        return false;
    }
    const auto tree = std::find_if(world.festive_trees.begin(), world.festive_trees.end(),
                                   [&](const FestiveTree& one) { return one.id == menu.tree_id && !one.removing; });
    if (tree == world.festive_trees.end()) {
        // The tree has gone while its menu was open. The press did hit the menu, so it is taken
        // and doesn't reach what is behind.
        menu.state = TreeMenuState::Closed;
        return true;
    }
    if (*row == RemoveTree) {
        remove_tree(world, *tree);
    } else {
        // Decorating leaves the menu open for the next press, whereas remove_tree closes it.
        decorate(world, *tree, *row);
    }
    world.desktop_changed = true;
    return true;
}

bool take_tree(World& world, Vec2 pointer) {
    std::vector<FestiveTree>& trees = world.festive_trees;
    // The search runs from the end, so where trees overlap the later one in the list is taken.
    const auto tree = std::find_if(trees.rbegin(), trees.rend(), [&](const FestiveTree& one) {
        return touches_tree(one, pointer, world.character_scale);
    });
    if (tree == trees.rend()) return false;
    tree->dragging = true;
    tree->moved = false;
    tree->grab_dx = tree->x - pointer.x;
    tree->grab_dy = tree->y - pointer.y;
    world.held.tree = tree->id;
    // Height above the foot without the figures' scale, to be compared with the tree's size alone.
    // For size 1, the top begins above 107.5 and the base ends below 19; a press 100 px up at
    // scale 2 counts as 50, the middle.
    const float height = (tree->y - pointer.y) / world.character_scale;
    world.held.tree_zone = height > 0.84f * 128 * tree->size ? TreeZone::Top
                           : height < 19 * tree->size        ? TreeZone::Base
                                                             : TreeZone::Middle;
    return true;
}

// The sky.

bool pop_star(World& world, Vec2 pointer) {
    std::vector<ShootingStar>& stars = world.shooting_stars;
    const auto star =
        std::find_if(stars.begin(), stars.end(), [=](const ShootingStar& one) { return touches_star(one, pointer); });
    if (star == stars.end()) return false;
    for (int i = 0; i < 20; ++i) {
        const float vx = 280 * rng_unit() - 140;
        const float vy = 220 * rng_unit() - 110;
        world.particles.push_back(spawn_confetti(star->x, star->y, vx, vy));
    }
    *star = stars.back();
    // The last star has filled the gap, so the order of the stars isn't kept. The confetti had to
    // come first, as it reads the star's position.
    stars.pop_back();
    world.sound_cues.push_back(SoundCue::Arpeggio);
    return true;
}

bool ask_santa(World& world, Vec2 pointer) {
    SantaClick click = world.santa_visit.on_click(pointer.x, pointer.y);
    // A click without a request must not wipe out one that is still waiting.
    if (click.request) world.pending_request = std::move(click.request);
    return click.taken;
}

// Toys.

bool take_slingshot(World& world, Vec2 pointer) {
    Slingshot& slingshot = world.slingshot;
    if (!slingshot.enabled || slingshot.put_away) return false;
    // The pouch is asked before the frame: it starts aiming, the frame only carries the slingshot
    // along.
    if (touches_pouch(slingshot, pointer)) {
        slingshot.aiming = true;
        // A recoil still under way would work against the new pull.
        slingshot.recoil_time = 0;
        pull_pouch(slingshot, pointer);
        return true;
    }
    if (slingshot.aiming || !touches_slingshot(slingshot, pointer)) return false;
    shake_snow_off_slingshot(slingshot, world.particles);
    slingshot.carried = true;
    // Only the distance sideways is kept, as nothing here stores a height for the slingshot.
    slingshot.grab_dx = slingshot.anchor_x - pointer.x;
    world.sound_cues.push_back(SoundCue::Whoosh);
    return true;
}

bool take_campfire(World& world, Vec2 pointer) {
    Campfire& fire = world.campfire;
    if (!fire.enabled) return false;
    if (!touches_campfire(from_figure(world, pointer, fire.x, fire.y, strip_ground_y(world, fire.x)))) return false;
    fire.dragging = true;
    // From now on it counts as put there by the user: settle_toy keeps its place and brings it
    // home instead of letting it find another.
    fire.user_placed = true;
    fire.grab_dx = fire.x - pointer.x;
    world.sound_cues.push_back(SoundCue::Whoosh);
    return true;
}

bool take_mug(World& world, Vec2 pointer) {
    CocoaToy& mug = world.cocoa_mug;
    if (!mug.enabled) return false;
    const float foot = feet_on_line(world, mug.x, mug.y);
    if (!touches_mug(from_feet(pointer, mug.x, foot, world.character_scale))) return false;
    // The foot may differ from the stored y. It is stored before grab_dy is taken, or the mug
    // would jump by the difference.
    mug.y = foot;
    mug.dragging = true;
    mug.user_placed = true;
    mug.grab_dx = mug.x - pointer.x;
    mug.grab_dy = mug.y - pointer.y;
    mug.hop_time = 0.36f;
    spawn_heart_over(world, mug.x, mug.y, 36);
    world.sound_cues.push_back(SoundCue::Pip);
    return true;
}

// Figures.

bool take_fox(World& world, Vec2 pointer) {
    Fox& fox = world.fox;
    if (!fox.present) return false;
    const float ground = ground_at(world, fox.x);
    if (!touches_fox(from_figure(world, pointer, fox.x, fox.y, ground))) return false;
    // pick_up gets world px times 1 / scale: at scale 1.5 a pointer at 300 is passed as 200. The
    // touch test above works in world px and therefore comes before the frame.
    const float unit = 1 / unit_scale(world);
    const UnitFrame frame(world, fox, 0);
    fox.pick_up(pointer * unit, ground * unit, world.particles);
    world.sound_cues.push_back(SoundCue::Pip);
    return true;
}

bool take_penguin(World& world, Vec2 pointer) {
    Penguin& leader = world.penguin_leader;
    if (!leader.active) return false;
    const float feet = feet_on_snow(world, leader.x, leader.y);
    if (!touches_penguin(from_feet(pointer, leader.x, feet, world.character_scale))) return false;
    // As with the mug, the feet are set before the distance to the pointer is taken.
    leader.y = feet;
    leader.held = true;
    leader.sliding = false;
    leader.grab_dx = leader.x - pointer.x;
    leader.grab_dy = leader.y - pointer.y;
    // Speeds and the distance of an earlier drag would otherwise carry over into this one.
    for (float* speed : {&leader.vx, &leader.vy, &leader.drag_vx, &leader.drag_vy, &leader.drag_distance}) *speed = 0;
    spawn_heart_over(world, leader.x, leader.y, 42);
    world.sound_cues.push_back(SoundCue::Pip);
    return true;
}

void call_out(World& world, Species species) {
    if (species == Species::Kitten) world.sound_cues.push_back(SoundCue::KittenPurr);
    if (species == Species::Duckling) world.sound_cues.push_back(SoundCue::DucklingCall);
    if (species == Species::HarpSeal) world.sound_cues.push_back(SoundCue::SealYip);
}

bool take_companion(World& world, Vec2 pointer) {
    const float unit = 1 / unit_scale(world);
    // Later companions are asked first. Testing before counting down ends the loop properly at 0,
    // and at once for an empty list, although size_t can't go below 0.
    for (size_t i = world.companions.size(); i-- > 0;) {
        Pet& pet = world.companions[i];
        const float ground = ground_at(world, pet.x);
        const UnitFrame frame(world, pet, 0);
        // pick_up both tests and takes, so the frame has to be there before it, unlike for the
        // fox. The ground is looked up earlier still, from the x in world px.
        if (!pet.pick_up(pointer * unit, ground * unit, world.particles, world.sound_cues)) continue;
        call_out(world, pet.species);
        // The throw is measured afresh from this point; nothing is left of an earlier one.
        world.held.pet_throw = {.vx = 0, .vy = 0, .last_x = pointer.x, .last_y = pointer.y, .count = 0};
        return true;
    }
    return false;
}

bool honk_snowplow(World& world, Vec2 pointer) {
    Snowplow& plow = world.snowplow;
    if (!plow.active) return false;
    const float ground = strip_ground_y(world, plow.x);
    if (!touches_snowplow(from_figure(world, pointer, plow.x, plow.y, ground))) return false;
    const float unit = 1 / unit_scale(world);
    const UnitFrame frame(world, plow, 0);
    // The plow answers the press at once and isn't held afterwards; yeti and train do the same.
    plow.on_click(pointer.x * unit, ground * unit, world.particles);
    return true;
}

bool knock_yeti(World& world, Vec2 pointer) {
    Yeti& yeti = world.yeti;
    if (!yeti.active) return false;
    if (!touches_yeti(from_figure(world, pointer, yeti.x, yeti.y, strip_ground_y(world, yeti.x)))) return false;
    const UnitFrame frame(world, yeti, 0);
    yeti.knock(world.particles, world.sound_cues);
    return true;
}

bool whistle_train(World& world, Vec2 pointer) {
    Train& train = world.train;
    if (!train.active) return false;
    const Vec2 at = from_figure(world, pointer, train.x, train.y, strip_ground_y(world, train.x));
    // The direction is passed along because the train is touched differently depending on which
    // way it runs.
    if (!touches_train(at, train.dir)) return false;
    const UnitFrame frame(world, train, 0);
    train.whistle(world.particles, world.sound_cues);
    return true;
}

// Snow and ice.

bool take_loose_item(World& world, Vec2 pointer) {
    for (size_t i = world.loose_items.size(); i-- > 0;) {
        LooseItem& item = world.loose_items[i];
        if (!touches_loose_item(item, pointer.x, pointer.y)) continue;
        item.resting = false;
        item.held = true;
        // It must not go on flying or spinning in the hand.
        for (float* value : {&item.vx, &item.vy, &item.spin, &item.squash_time}) *value = 0;
        // This is a position in the list and not an id, so it holds only as long as the items
        // before it stay where they are.
        world.held.loose_item = i;
        world.held.loose_item_offset = Vec2{item.x, item.y} - pointer;
        world.held.loose_item_velocity = {};
        world.sound_cues.push_back(SoundCue::SnowThump);
        return true;
    }
    return false;
}

void start_ice_ledge(World& world, Vec2 pointer) {
    constexpr size_t most_ledges = 10;
    std::vector<IceLedge>& ledges = world.ice_ledges;
    while (ledges.size() >= most_ledges) ledges.erase(ledges.begin());
    // A ledge stays 24 px above the ground, so with ground at 1000 a press at 990 puts it at 976.
    // Where the ground is very high, 56 keeps this limit above the smallest height of 54.
    const float lowest = std::max(landing_ground_y(world, pointer.x, pointer.y) - 24, 56.0f);
    ledges.emplace_back(world.next_ledge_id, pointer.x, clamp_to(pointer.y, 54, lowest));
    // The ledge is held by id, since dropping the oldest ones shifts the positions in the list.
    // The ids count downward, and the number goes down only after both have used it.
    world.held.ledge = world.next_ledge_id--;
    world.sound_cues.push_back(SoundCue::Arpeggio);
}

bool take_something(World& world, Vec2 pointer) {
    // The order decides who gets a press where several overlap: an open menu comes before
    // everything, fox and companions before trees. Later ones aren't asked once one has taken it.
    for (const auto feels : {use_tree_menu, pop_star, ask_santa, take_slingshot, take_fox, take_penguin, take_companion,
                             honk_snowplow, take_tree, take_campfire, take_mug, knock_yeti, whistle_train}) {
        if (feels(world, pointer)) return true;
    }
    return false;
}

}  // namespace

bool click_at(World& world, float x, float y, const Settings& settings, bool alt) {
    const Vec2 pointer{x, y};
    // Such a press changes nothing, not even what is held. A NaN would also fail comparisons in
    // the tests further down.
    if (!std::isfinite(x) || !std::isfinite(y) || on_excluded_monitor(world, pointer)) return false;
    // The release of the last press got lost.
    if (anything_held(world)) drop_held(world);
    // The tests below measure with the size of the figures, so it has to be current before the
    // first one.
    set_character_size(world, settings.char_size);

    if (take_something(world, pointer)) return true;
    // Snow lying about is picked up before new snow is scooped; each of the three is tried only if
    // the one before found nothing.
    if (snow_play_on(settings) &&
        (take_loose_item(world, pointer) || pick_snowball_at(world, x, y) || scoop_snowball_at(world, x, y))) {
        return true;
    }
    // Treats come after things and snow, so Alt doesn't keep a press from taking them.
    if (alt && is_along_ground(world, x, y)) {
        drop_treat(world, x);
        return true;
    }
    if (sky_takes_click(world, x, y, settings.fireworks, settings.season)) {
        sky_click(world, x, y, settings.season);
        return true;
    }
    // With the brush off nobody wants the press, and the caller learns so.
    if (!settings.ice_brush_on) return false;
    start_ice_ledge(world, pointer);
    return true;
}
