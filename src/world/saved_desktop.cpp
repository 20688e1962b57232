/*
 * Turns the live world into a SavedDesktop and back again. restore_desktop takes the pending
 * desktop once, fits its coordinates to the monitors that are there, and puts back Santa's pause,
 * the toys, the trees and the snowmen. From then on keep_desktop, called with the time passed,
 * compares a hash of the freshly built desktop with the last one kept and calls save_desktop after
 * a delay. While a desktop is still pending, both saving functions return at once, so a world that
 * has restored nothing can't replace the saved one. Hash, timers and flags live in World between
 * calls.
 */
#include "world/saved_desktop.h"

#include "base/num.h"
#include "base/random.h"
#include "config/file_writer.h"
#include "platform/helpers.h"
#include "world/homes.h"
#include "world/queries.h"
#include "world/remap.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <string>
#include <utility>

namespace {

// Trees.

SavedTree saved_tree(const World& world, const FestiveTree& tree) {
    const std::array<uint8_t, 9>& ornaments = tree.ornament_counts;
    const auto& visit = world.fox_plans.tree_visit;
    SavedTree saved;
    // A tree moved away from its home is saved at home, so a monitor that is away for a while
    // doesn't change the file.
    saved.x = tree.home_x.value_or(tree.x);
    // Snow lifts a tree, which is no change worth saving.
    saved.y = tree.surface == SurfaceKind::Ground ? strip_ground_y(world, tree.x) : tree.y;
    // plant_saved_tree sets both size and target_size from this one value.
    saved.scale = tree.target_size;
    saved.balls = ornaments[0];
    saved.lights = ornaments[1];
    saved.bells = ornaments[2];
    std::copy(ornaments.begin() + 3, ornaments.end(), saved.ornaments.begin());
    saved.topper = tree.topper;
    // A topper that the fox is carrying still counts as on its tree, so his visit changes neither
    // the hash nor the file.
    saved.topper_shown = tree.has_topper || (visit && visit->carrying && visit->tree_id == tree.id);
    saved.tinsel = tree.has_tinsel;
    return saved;
}

// Counts, size and topper come from a file and are brought into range here. A tree that finds no
// landing spot is left out.
void plant_saved_tree(World& world, const SavedTree& saved, float x, float y) {
    FestiveTree tree;
    tree.size = tree.target_size = clamp_to(saved.scale, 0.6f, 1.8f);
    // A place on a home monitor stays even if that monitor is away; only an x outside all home
    // strips is moved onto a strip.
    if (!strip_under(world.home_strips, x)) x = onto_strip(world, x, 40);
    const auto spot = find_window_landing_spot(world, x, y, 0);
    if (!spot) return;
    tree.id = world.next_tree_id++;
    tree.surface = spot->surface;
    tree.window = spot->window;
    tree.x = x;  // also behind a window that covers the ground now
    tree.y = spot->surface == SurfaceKind::Ground ? ground_at(world, x) : spot->y;
    tree.phase = two_pi * rng_unit();

    std::array<uint8_t, 9>& ornaments = tree.ornament_counts;
    ornaments[0] = std::min<uint8_t>(saved.balls, 8);
    ornaments[1] = std::min<uint8_t>(saved.lights, 13);
    ornaments[2] = std::min<uint8_t>(saved.bells, 6);
    std::transform(saved.ornaments.begin(), saved.ornaments.end(), ornaments.begin() + 3,
                   [](uint8_t count) { return std::min<uint8_t>(count, 4); });
    // An unknown topper becomes 0, not the nearest valid one: 99 gives 0, 5 stays 5.
    tree.topper = saved.topper < 6 ? saved.topper : uint8_t{0};
    tree.has_topper = saved.topper_shown;
    tree.has_tinsel = saved.tinsel;
    world.festive_trees.push_back(tree);
}

// Snowmen.

void put_up_snowmen(World& world, std::vector<SavedSnowman> snowmen) {
    if (world.weather_effect == WeatherEffect::Snow) {
        restore_snowmen(world, snowmen);
    } else {
        // Without snow they wait here, and built_desktop saves them from the same stash.
        world.stashed_snowmen = std::move(snowmen);
    }
}

// How the saved screen lies on this one.
struct Fit {
    float x_factor = 1;
    float y_factor = 1;
    float shift = 0;

    float x(float saved) const { return saved * x_factor + shift; }
};

// A monitor that is there again keeps its things; on another screen all move in proportion.
Fit fit_to_screen(const World& world, const SavedDesktop& desktop) {
    // A saved size of 64 or less, or NaN, gives 1, which also rules out a division by zero. 1920
    // saved and 960 now give 0.5.
    const auto factor = [](float now, float saved) { return saved > 64 ? now / saved : 1.0f; };
    const float y_factor = factor(world.world_height, desktop.screen_height);
    for (const MonitorStrip& strip : world.strips) {
        for (const auto& [left, right] : desktop.monitors) {
            // Monitors are matched by width alone, and the first match decides the shift for
            // everything. A saved monitor from 1600 to 3520 that now begins at 0 gives a shift of
            // -1600, so a tree saved at 2600 stands at 1000.
            if (std::fabs((strip.x1 - strip.x0) - (right - left)) <= 1) return {1, y_factor, strip.x0 - left};
        }
    }
    return {factor(world.world_width, desktop.screen_width), y_factor, 0};
}

// Restarting the program doesn't bring him sooner.
void remember_santa(World& world, uint64_t called_at) {
    constexpr uint64_t least_pause = 14400;  // s
    world.santa_called_at = std::max(world.santa_called_at, called_at);
    if (called_at == 0) return;
    const uint64_t now = unix_now();
    // A clock that was set back counts as no time elapsed, and the unsigned difference can't wrap.
    // A call 1000 s ago leaves 13400 s; one older than the pause leaves 0.
    const uint64_t elapsed = now > called_at ? now - called_at : 0;
    const uint64_t left = least_pause - std::min(elapsed, least_pause);
    world.santa_timer = std::max(world.santa_timer, static_cast<float>(left));
}

// Campfire and mug.

template <typename Toy>
std::optional<float> saved_place(const Toy& toy) {
    // A toy that the user hasn't placed isn't saved, so the next run is free to find it a spot.
    return toy.user_placed ? std::optional(toy.home_x.value_or(toy.x)) : std::nullopt;
}

template <typename Toy>
void put_back(Toy& toy, const Fit& fit, std::optional<float> saved) {
    if (!saved) return;
    toy.x = fit.x(*saved);
    toy.placed = toy.user_placed = true;
    toy.enabled = true;  // takes up its ground, should another one be looking for a place
}

// All that the file holds.
SavedDesktop built_desktop(const World& world) {
    SavedDesktop desktop;
    for (const FestiveTree& tree : world.festive_trees) {
        if (!tree.removing) desktop.trees.push_back(saved_tree(world, tree));
    }
    desktop.snowmen = world.weather_effect == WeatherEffect::Snow ? snowmen_to_save(world) : world.stashed_snowmen;
    std::ranges::sort(desktop.snowmen, {}, &SavedSnowman::x);  // a head that comes or goes changes nothing
    desktop.santa_called_at = world.santa_called_at;
    desktop.campfire_x = saved_place(world.campfire);
    desktop.mug_x = saved_place(world.cocoa_mug);

    // Places count from the corner of all monitors that they belong to.
    const std::vector<MonitorStrip>& monitors = world.home_strips.empty() ? world.strips : world.home_strips;
    // With monitors from -1600 to 1920 the corner is -1600, so a tree at 1000 is saved as 2600.
    // The saved places thus don't depend on which monitor is the origin.
    const Rect screen = box_round(monitors);
    for (SavedTree& tree : desktop.trees) tree.x -= screen.x0;
    Remap{-screen.x0, -screen.y0}.snowmen(desktop.snowmen);
    for (std::optional<float>* place : {&desktop.campfire_x, &desktop.mug_x}) {
        if (*place) **place -= screen.x0;
    }
    for (const MonitorStrip& strip : monitors)
        desktop.monitors.emplace_back(strip.x0 - screen.x0, strip.x1 - screen.x0);
    desktop.screen_width = screen.x1 - screen.x0;
    desktop.screen_height = world.world_height;
    return desktop;
}

// Only differences that show in the text count as a change. std::hash need not agree between runs,
// which is fine for a value compared within one World.
uint64_t hash_of(const SavedDesktop& desktop) {
    return std::hash<std::string>()(desktop_text(desktop));
}

// What the user has thrown or sent for may still become part of a snowman.
bool hand_is_at_work(const World& world) {
    return anything_held(world) || !world.slingshot.pellets.empty() || !world.hop_builds.empty() ||
           std::ranges::any_of(world.snowballs, &Snowball::airborne);
}

}  // namespace

void restore_desktop(World& world) {
    // This tick has looked at the windows, so trees find theirs.
    if (!world.pending_desktop || world.window_pass_time > 0) return;
    // Emptying pending_desktop makes this happen once and lets keep_desktop and save_desktop start
    // working.
    SavedDesktop desktop = *std::exchange(world.pending_desktop, std::nullopt);
    const Fit fit = fit_to_screen(world, desktop);
    // These strips must be in place before the trees, as plant_saved_tree looks x up in them.
    for (const auto& [left, right] : desktop.monitors) {
        world.home_strips.push_back({.x0 = fit.x(left), .x1 = fit.x(right), .y1 = world.world_height});
    }

    remember_santa(world, desktop.santa_called_at);
    put_back(world.campfire, fit, desktop.campfire_x);
    put_back(world.cocoa_mug, fit, desktop.mug_x);
    for (const SavedTree& tree : desktop.trees) {
        if (world.festive_trees.size() >= most_trees) break;
        plant_saved_tree(world, tree, fit.x(tree.x), tree.y * fit.y_factor - 1);
    }
    // Heights can't be compared while a monitor above or below is away.
    Remap{fit.shift, 0, fit.x_factor}.snowmen(desktop.snowmen);
    put_up_snowmen(world, std::move(desktop.snowmen));
    settle_built_things(world, world.strips);
}

void keep_desktop(World& world, float dt) {
    if (world.pending_desktop) return;
    // The first call after restoring takes the baseline, so what was just put up isn't itself a
    // change. A hash of 0 stands for no baseline yet.
    if (world.desktop_hash == 0 && !world.desktop_changed) world.desktop_hash = hash_of(built_desktop(world));
    world.desktop_hash_timer += dt;
    if (world.desktop_hash_timer >= 1.5f) {
        world.desktop_hash_timer = 0;
        if (hash_of(built_desktop(world)) != world.desktop_hash) {
            world.desktop_changed = true;
        } else if (!hand_is_at_work(world)) {
            // A touch that led to no difference is forgotten at the next check, unless something
            // thrown or sent for may still have an effect.
            world.desktop_touched = false;
        }
    }
    if (!world.desktop_changed) return;
    // Further changes don't restart a running countdown. If something is held when it ends, or the
    // write fails, another two seconds begin.
    if (world.desktop_save_timer <= 0) world.desktop_save_timer = 2;
    world.desktop_save_timer -= dt;
    if (world.desktop_save_timer <= 0 && !anything_held(world)) save_desktop(world);
}

void save_desktop(World& world) {
    if (world.pending_desktop) return;
    DesktopChange change{built_desktop(world), world.known_desktop, world.desktop_touched};
    const uint64_t hash = hash_of(change.desktop);
    // Compared afresh, since a change may have been undone during the wait.
    world.desktop_changed = hash != world.desktop_hash;
    if (!world.desktop_changed) return;
    if (const auto& writer = file_writer()) {
        writer->write(std::move(change));
    } else if (write_change(change)) {
        world.known_desktop = std::move(change.known);
    } else {
        // The old hash and desktop_changed stay, so keep_desktop tries again.
        return;
    }
    world.desktop_hash = hash;
    world.desktop_changed = false;
}
