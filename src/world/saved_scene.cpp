#include "world/saved_scene.h"

#include "base/num.h"
#include "base/random.h"
#include "platform/helpers.h"
#include "world/queries.h"

#include <algorithm>
#include <utility>

namespace {

constexpr size_t most_trees = 3;

// Trees.

SceneTree saved_tree(const World& world, const FestiveTree& tree) {
    const std::array<uint8_t, 9>& ornaments = tree.ornament_counts;
    const auto& visit = world.fox_plans.tree_visit;
    SceneTree saved;
    saved.x = tree.x;
    saved.y = tree.y;
    saved.scale = tree.target_size;
    saved.gifts = ornaments[0];
    saved.garland = ornaments[1];
    saved.hangings = ornaments[2];
    std::copy(ornaments.begin() + 3, ornaments.end(), saved.ornaments.begin());
    saved.topper = tree.topper;
    saved.topper_shown = tree.has_topper || (visit && visit->carrying && visit->tree_id == tree.id);
    saved.decor_flag = tree.has_tinsel;
    return saved;
}

void plant_saved_tree(World& world, const SceneTree& saved, float x, float y) {
    FestiveTree tree;
    tree.size = tree.target_size = clamp_to(saved.scale, 0.6f, 1.8f);
    const float half_width = 53 * tree.size * world.character_scale;
    const auto spot = find_window_landing_spot(world, onto_strip(world, x, 40), y, half_width);
    if (!spot) return;
    tree.id = world.next_tree_id++;
    tree.surface = spot->surface;
    tree.hwnd = spot->hwnd;
    tree.x = spot->x;
    tree.y = spot->y;
    tree.phase = two_pi * rng_unit();

    std::array<uint8_t, 9>& ornaments = tree.ornament_counts;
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

bool stands_in_a_snowman(const Snowball& ball) {
    return ball.stacked && !ball.airborne && !ball.held && !ball.hidden && !ball.pop_state;
}

// Changes whenever a snowman comes, goes or moves.
uint64_t hash_snowmen(const std::vector<Snowball>& balls) {
    uint64_t hash = 0x14650FB0739D0383;
    for (const Snowball& ball : balls) {
        if (!stands_in_a_snowman(ball)) continue;
        const auto x = static_cast<uint64_t>(to_whole<int64_t>(ball.x));
        const auto look = static_cast<uint64_t>(ball.hat) * 6 + ball.hat_color;
        hash = (hash ^ (x << 16) ^ (look << 40) ^ to_whole<uint64_t>(ball.radius)) * 0x100000001B3;
    }
    return hash;
}

void put_up_snowmen(World& world, std::vector<SceneSnowman> snowmen, float x_factor) {
    if (world.weather_effect == WeatherEffect::Snow) {
        restore_snowballs(world, snowmen, x_factor);
        return;
    }
    for (SceneSnowman& snowman : snowmen) snowman.x *= x_factor;
    world.stashed_snowmen = std::move(snowmen);
}

// Restarting the program doesn't bring him sooner.
void remember_santa(World& world, uint64_t called_at) {
    constexpr uint64_t least_pause = 14400;  // s
    world.santa_called_at = std::max(world.santa_called_at, called_at);
    if (called_at == 0) return;
    const uint64_t now = unix_now();
    const uint64_t elapsed = now > called_at ? now - called_at : 0;
    const uint64_t left = least_pause - std::min(elapsed, least_pause);
    world.santa_timer = std::max(world.santa_timer, static_cast<float>(left));
}

}  // namespace

void restore_scene(World& world) {
    // This tick has looked at the windows, so trees find theirs.
    if (!world.pending_scene || world.window_pass_time > 0) return;
    const SceneFile scene = *std::exchange(world.pending_scene, std::nullopt);
    const auto factor = [](float now, float saved) { return saved > 64 ? now / saved : 1.0f; };
    const float x_factor = factor(world.world_width, scene.screen_width);
    const float y_factor = factor(world.world_height, scene.screen_height);

    remember_santa(world, scene.santa_called_at);
    for (const SceneTree& tree : scene.trees) {
        if (world.festive_trees.size() >= most_trees) break;
        plant_saved_tree(world, tree, tree.x * x_factor, tree.y * y_factor - 1);
    }
    put_up_snowmen(world, scene.snowmen, x_factor);
    world.scene_hash = hash_snowmen(world.snowballs);
}

void keep_scene(World& world, float dt) {
    if (world.pending_scene) return;
    world.scene_hash_timer += dt;
    if (world.scene_hash_timer >= 1.5f) {
        world.scene_hash_timer = 0;
        const uint64_t hash = hash_snowmen(world.snowballs);
        if (std::exchange(world.scene_hash, hash) != hash) world.scene_changed = true;
    }
    if (!world.scene_changed) return;
    if (world.scene_save_timer <= 0) world.scene_save_timer = 2;
    world.scene_save_timer -= dt;
    if (world.scene_save_timer <= 0 && !anything_held(world)) save_scene(world);
}

void save_scene(World& world) {
    if (world.pending_scene) return;
    world.scene_changed = false;
    SceneFile scene;
    for (const FestiveTree& tree : world.festive_trees) {
        if (!tree.removing) scene.trees.push_back(saved_tree(world, tree));
    }
    scene.snowmen =
        world.weather_effect == WeatherEffect::Snow ? snowball_stack_groups(world.snowballs) : world.stashed_snowmen;
    scene.santa_called_at = world.santa_called_at;
    scene.screen_width = world.world_width;
    scene.screen_height = world.world_height;
    save_scene_file(scene);
}
