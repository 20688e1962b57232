/*
 * Converts between the world and a SceneFile, and decides when the scene is written. restore_scene
 * uses up the pending scene, works out one Fit for the present screen and runs every saved place
 * through it before trees, toys and snowmen go up. keep_scene then watches for changes by
 * comparing hashes of the scene's text and starts a short countdown to save_scene. Both do nothing
 * as long as a scene is pending, so the file isn't overwritten before it has been restored. The
 * hash, the timers and the changed flag are kept in World.
 */
#include "world/saved_scene.h"

#include "base/num.h"
#include "base/random.h"
#include "platform/helpers.h"
#include "world/homes.h"
#include "world/queries.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <string>
#include <utility>

namespace {

// Counts the trees already in the world too, so a longer list in the file is cut off there.
constexpr size_t most_trees = 3;

// Trees.

SceneTree saved_tree(const World& world, const FestiveTree& tree) {
    const std::array<uint8_t, 9>& ornaments = tree.ornament_counts;
    const auto& visit = world.fox_plans.tree_visit;
    SceneTree saved;
    // The home place goes before the present one, so a tree that is only standing elsewhere for
    // now keeps its home in the file.
    saved.x = tree.home_x.value_or(tree.x);
    saved.y = tree.y;
    saved.scale = tree.target_size;
    saved.gifts = ornaments[0];
    saved.garland = ornaments[1];
    saved.hangings = ornaments[2];
    // The first three counts have fields of their own; the other six are copied in order, and
    // plant_saved_tree reads them back the same way.
    std::copy(ornaments.begin() + 3, ornaments.end(), saved.ornaments.begin());
    saved.topper = tree.topper;
    // While the fox carries the topper, the tree is saved as if it still had it.
    saved.topper_shown = tree.has_topper || (visit && visit->carrying && visit->tree_id == tree.id);
    saved.decor_flag = tree.has_tinsel;
    return saved;
}

void plant_saved_tree(World& world, const SceneTree& saved, float x, float y) {
    FestiveTree tree;
    // Both sizes start at the clamped value: a saved 7 becomes 1.8 and a 0 becomes 0.6.
    tree.size = tree.target_size = clamp_to(saved.scale, 0.6f, 1.8f);
    // Home strips may cover a monitor that is away. An x on one of them is kept, any other is
    // moved onto a strip.
    if (!strip_under(world.home_strips, x)) x = onto_strip(world, x, 40);
    const auto spot = find_window_landing_spot(world, x, y, 0);
    // Returns before an id is taken or a tree is added.
    if (!spot) return;
    tree.id = world.next_tree_id++;
    tree.surface = spot->surface;
    tree.hwnd = spot->hwnd;
    tree.x = x;  // also behind a window that covers the ground now
    tree.y = spot->surface == SnowballSurface::Ground ? ground_at(world, x) : spot->y;
    tree.phase = two_pi * rng_unit();

    std::array<uint8_t, 9>& ornaments = tree.ornament_counts;
    // The limits also hold for a damaged file: 99 gifts become 8.
    ornaments[0] = std::min<uint8_t>(saved.gifts, 8);
    ornaments[1] = std::min<uint8_t>(saved.garland, 13);
    ornaments[2] = std::min<uint8_t>(saved.hangings, 6);
    std::transform(saved.ornaments.begin(), saved.ornaments.end(), ornaments.begin() + 3,
                   [](uint8_t count) { return std::min<uint8_t>(count, 4); });
    tree.topper = saved.topper < 6 ? saved.topper : uint8_t{0};
    tree.has_topper = saved.topper_shown;
    tree.has_tinsel = saved.decor_flag;
    world.festive_trees.push_back(tree);
}

// Snowmen.

void put_up_snowmen(World& world, std::vector<SceneSnowman> snowmen) {
    if (world.weather_effect == WeatherEffect::Snow) {
        restore_snowballs(world, snowmen);
    } else {
        // Kept until it snows. Meanwhile built_scene saves this stash, so a rainy run doesn't lose
        // the snowmen.
        world.stashed_snowmen = std::move(snowmen);
    }
}

// How the saved screen lies on this one.
struct Fit {
    float x_factor = 1;
    float y_factor = 1;
    float shift = 0;

    // Scales first, then shifts. At half the width a saved 1000 lands at 500.
    float x(float saved) const { return saved * x_factor + shift; }
};

// A monitor that is there again keeps its things; on another screen all move in proportion.
Fit fit_to_screen(const World& world, const SceneFile& scene) {
    // A missing, tiny or NaN size fails the comparison and leaves the scale at 1.
    const auto factor = [](float now, float saved) { return saved > 64 ? now / saved : 1.0f; };
    const float y_factor = factor(world.world_height, scene.screen_height);
    for (const MonitorStrip& strip : world.strips) {
        for (const auto& [left, right] : scene.monitors) {
            // The same width, to within 1, is taken for the same monitor. Its scale stays 1 and
            // the distance between its old and new left edge moves the whole scene. Heights are
            // scaled all the same.
            if (std::fabs((strip.x1 - strip.x0) - (right - left)) <= 1) return {1, y_factor, strip.x0 - left};
        }
    }
    return {factor(world.world_width, scene.screen_width), y_factor, 0};
}

// Restarting the program doesn't bring him sooner.
void remember_santa(World& world, uint64_t called_at) {
    constexpr uint64_t least_pause = 14400;  // s
    world.santa_called_at = std::max(world.santa_called_at, called_at);
    // Without a recorded call the timer is left as it is.
    if (called_at == 0) return;
    const uint64_t now = unix_now();
    const uint64_t elapsed = now > called_at ? now - called_at : 0;
    // Capping elapsed at the pause keeps this unsigned difference from wrapping. After 4400 s
    // there are 10000 s left, after a day 0.
    const uint64_t left = least_pause - std::min(elapsed, least_pause);
    // Only ever lengthens the wait; a timer that is already longer stays.
    world.santa_timer = std::max(world.santa_timer, static_cast<float>(left));
}

// Campfire and mug.

template <typename Toy>
std::optional<float> saved_place(const Toy& toy) {
    // Only a place chosen by the user is worth keeping; put_back sets the same flag, so it is
    // saved again in the next run.
    return toy.user_placed ? std::optional(toy.x) : std::nullopt;
}

template <typename Toy>
void put_back(Toy& toy, const Fit& fit, std::optional<float> saved) {
    if (!saved) return;
    toy.x = fit.x(*saved);
    toy.placed = toy.user_placed = true;
}

// All that the file holds.
SceneFile built_scene(const World& world) {
    SceneFile scene;
    for (const FestiveTree& tree : world.festive_trees) {
        if (!tree.removing) scene.trees.push_back(saved_tree(world, tree));
    }
    scene.snowmen = world.weather_effect == WeatherEffect::Snow ? snowball_stack_groups(world) : world.stashed_snowmen;
    std::ranges::sort(scene.snowmen, {}, &SceneSnowman::x);  // a head that comes or goes changes nothing
    scene.santa_called_at = world.santa_called_at;
    scene.campfire_x = saved_place(world.campfire);
    scene.mug_x = saved_place(world.cocoa_mug);

    // Places count from the left edge of all monitors that they belong to.
    const std::vector<MonitorStrip>& monitors = world.home_strips.empty() ? world.strips : world.home_strips;
    // Once restored, the home strips count, not the present ones, so the box stays the same while
    // a monitor is away. If it begins at -1600, an x of 200 is saved as 1800.
    const Rect screen = box_round(monitors);
    for (SceneTree& tree : scene.trees) tree.x -= screen.x0;
    for (SceneSnowman& snowman : scene.snowmen) snowman.x -= screen.x0;
    for (std::optional<float>* place : {&scene.campfire_x, &scene.mug_x}) {
        if (*place) **place -= screen.x0;
    }
    for (const MonitorStrip& strip : monitors) scene.monitors.emplace_back(strip.x0 - screen.x0, strip.x1 - screen.x0);
    scene.screen_width = screen.x1 - screen.x0;
    scene.screen_height = world.world_height;
    return scene;
}

uint64_t hash_of(const SceneFile& scene) {
    // Compares what would be written: a difference that doesn't show in the text causes no save.
    return std::hash<std::string>()(scene_text(scene));
}

}  // namespace

void restore_scene(World& world) {
    // This tick has looked at the windows, so trees find theirs.
    if (!world.pending_scene || world.window_pass_time > 0) return;
    // Taken out of the world, so later calls return early and saving is allowed from now on.
    SceneFile scene = *std::exchange(world.pending_scene, std::nullopt);
    const Fit fit = fit_to_screen(world, scene);
    // Filled before the trees are planted, which check their x against these strips.
    for (const auto& [left, right] : scene.monitors) {
        world.home_strips.push_back({.x0 = fit.x(left), .x1 = fit.x(right), .y1 = world.world_height});
    }

    remember_santa(world, scene.santa_called_at);
    put_back(world.campfire, fit, scene.campfire_x);
    put_back(world.cocoa_mug, fit, scene.mug_x);
    for (const SceneTree& tree : scene.trees) {
        if (world.festive_trees.size() >= most_trees) break;
        // The height passed is one above the scaled one: a tree saved at 500 is looked for with
        // 499 at scale 1.
        plant_saved_tree(world, tree, fit.x(tree.x), tree.y * fit.y_factor - 1);
    }
    for (SceneSnowman& snowman : scene.snowmen) snowman.x = fit.x(snowman.x);
    put_up_snowmen(world, std::move(scene.snowmen));
    settle_built_things(world, world.strips);
}

void keep_scene(World& world, float dt) {
    if (world.pending_scene) return;
    // Taken once, after restoring, so the restored scene is the state that later ones are compared
    // with.
    if (world.scene_hash == 0 && !world.scene_changed) world.scene_hash = hash_of(built_scene(world));
    world.scene_hash_timer += dt;
    if (world.scene_hash_timer >= 1.5f) {
        world.scene_hash_timer = 0;
        if (hash_of(built_scene(world)) != world.scene_hash) world.scene_changed = true;
    }
    if (!world.scene_changed) return;
    // Starts the countdown, and starts it again when it ran out with something held or when the
    // write failed.
    if (world.scene_save_timer <= 0) world.scene_save_timer = 2;
    world.scene_save_timer -= dt;
    if (world.scene_save_timer <= 0 && !anything_held(world)) save_scene(world);
}

// Another session of the same user may have saved its own scene: it stays unless this one has changed.
void save_scene(World& world) {
    if (world.pending_scene) return;
    const SceneFile scene = built_scene(world);
    const uint64_t hash = hash_of(scene);
    // The file is written only if the hash differs. A failed write leaves scene_changed set and
    // the old hash in place, so keep_scene comes back to it.
    world.scene_changed = hash != world.scene_hash && !save_scene_file(scene);
    if (!world.scene_changed) world.scene_hash = hash;
}
