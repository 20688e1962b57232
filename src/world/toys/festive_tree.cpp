/*
 * Plants festive trees and changes them afterwards: growth and timers, ornaments, and what happens
 * when something hits them. `plant_tree` picks a place by how many trees stand already and adds
 * the tree to `world.festive_trees`. The functions that change a look or register a hit set timers
 * on the tree, and `update_tree_timers` runs them down to 0. Hits also add particles, sounds or a
 * flying ball to the world.
 */
#include "world/toys/festive_tree.h"

#include "base/num.h"
#include "base/random.h"
#include "world/placement.h"
#include "world/queries.h"
#include "world/unit_frame.h"

#include <algorithm>
#include <cmath>

namespace {

// In the order of `FestiveTree::ornament_counts`.
constexpr std::array<uint8_t, 9> most_ornaments{8, 13, 6, 4, 4, 4, 4, 4, 4};

struct SurpriseLook {
    std::array<uint8_t, 9> ornaments;
    uint8_t topper;
    bool tinsel;
};

// Each count is 0 or the full number of its kind, so `add_ornament` later skips the hung kinds and
// fills the others.
constexpr std::array<SurpriseLook, 7> surprise_looks{{
    {{8, 13, 0, 0, 0, 0, 0, 0, 0}, 0, true},
    {{0, 13, 0, 4, 4, 0, 0, 0, 0}, 2, false},
    {{0, 13, 0, 0, 0, 4, 0, 0, 4}, 1, false},
    {{0, 0, 6, 0, 0, 0, 4, 4, 0}, 3, true},
    {{8, 0, 0, 4, 0, 0, 4, 0, 0}, 4, false},
    {{0, 13, 6, 0, 0, 4, 4, 0, 0}, 5, false},
    {{0, 13, 0, 0, 4, 0, 0, 4, 0}, 0, true},
}};

// Where the next tree should stand.
std::vector<float> wanted_places(const World& world, size_t strip) {
    const auto [left, width, ground] = strip_frame(world, strip);
    const float icons = left + icon_band_on(world, strip);
    // `plant_tree` removes surplus trees first and adds the new one last, so this counts only the
    // trees that stay beside it.
    switch (world.festive_trees.size()) {
        case 0:
            return {icons + 72, left + 0.34f * width, left + 0.5f * width};
        case 1:
            return {left + width - 120, left + 0.8f * width, left + 0.65f * width};
        default:
            return {left + 0.5f * width, left + 0.65f * width, icons + 180};
    }
}

// The snow leaves in four bands, the highest first, to both sides in turn.
void drop_snow(World& world, const FestiveTree& tree, float hit_vx, int count) {
    // Band 0 starts 100 tree units above the foot and 8 to 30 out; band 3 starts 34 above it and 8
    // to 48 out, following the cone.
    const float scale = world.character_scale * tree.size;
    for (int i = 0; i < count; ++i) {
        const auto band = static_cast<float>(i % 4);
        const float side = i % 2 == 0 ? -1.0f : 1.0f;
        const float x = tree.x + scale * side * ((22 + 6 * band) * rng_unit() + 8);
        const float y = tree.y - (100 - 22 * band) * scale + 8 * rng_unit() - 4;
        const float vx = 0.08f * hit_vx + side * (50 * rng_unit() + 20);
        spawn_burst_particle(world, x, y, vx, 70 * rng_unit() - 60, source_snowball);
    }
}

}  // namespace

bool tree_covers(const FestiveTree& tree, float character_scale, Vec2 place, float reach) {
    const float scale = tree.size * character_scale;
    const float height = tree.y - place.y;
    // Written as a negated test so that a NaN height counts as a miss.
    if (!(height >= 18 * scale - reach && height <= 124 * scale + reach)) return false;
    // At scale 1 and reach 0, a height of 73 is half way up (55 / 110), where the branches reach
    // 0.6 * 46 = 27.6 px to each side.
    const float way_up = clamp_to((height - 18 * scale) / (110 * scale), 0, 1);
    return std::fabs(place.x - tree.x) <= (1 - 0.8f * way_up) * 46 * scale + reach;
}

void plant_tree(World& world) {
    std::vector<FestiveTree>& trees = world.festive_trees;
    while (trees.size() >= most_trees) trees.erase(trees.begin());
    FestiveTree tree;
    tree.id = world.next_tree_id++;
    const size_t strip = first_open_strip(world);
    tree.x = place_on_strip(world, strip, wanted_places(world, strip), 53, GroundThingKind::None);
    tree.y = ground_at(world, tree.x);
    tree.phase = two_pi * rng_unit();
    trees.push_back(tree);
    world.desktop_changed = true;
}

void update_tree_timers(FestiveTree& tree, float dt) {
    // A target that is not finite would make `growth` useless, and the line after next would then
    // copy that target into `size`.
    if (!std::isfinite(tree.target_size)) tree.target_size = tree.size;
    const float growth = tree.target_size - tree.size;
    // At 60 steps a second this closes a fifth of the gap each time; the cap at 1 keeps a long
    // step from overshooting.
    tree.size = std::fabs(growth) > 0.001f ? tree.size + std::min(12 * dt, 1.0f) * growth : tree.target_size;

    // With 1.1 s or more of boost left the phase runs 4.2 times as fast, and slows evenly to
    // normal as the boost runs out.
    tree.phase = wrap_phase(tree.phase + 3.2f * dt * (1 + 3.2f * std::min(tree.spin_boost / 1.1f, 1.0f)));
    tree.shed = std::max(tree.shed - 1.1f * dt, 0.0f);
    for (float* timer : {&tree.spin_boost, &tree.swipe_cooldown, &tree.jiggle, &tree.fox_cooldown, &tree.add_pop,
                         &tree.ball_pop, &tree.light_pop, &tree.bell_pop, &tree.tinsel_pop, &tree.topper_pop}) {
        *timer = std::max(*timer - dt, 0.0f);
    }
}

void apply_tree_surprise(FestiveTree& tree, int index) {
    // A negative index becomes a huge `size_t`, so the remainder still falls inside the table.
    const SurpriseLook& look = surprise_looks[static_cast<size_t>(index) % surprise_looks.size()];
    tree.ornament_counts = look.ornaments;
    tree.topper = look.topper;
    tree.has_topper = true;
    tree.has_tinsel = look.tinsel;
    tree.ball_pop = tree.light_pop = tree.bell_pop = tree.tinsel_pop = tree.topper_pop = 0.2f;
    tree.add_pop = 0;
    tree.jiggle = 0.5f;
}

bool add_ornament(FestiveTree& tree) {
    // Kinds take turns and full ones are passed over. `next_ornament` must be below 9, as it is
    // used as an index before it wraps. On a full tree nine tries bring it back to where it
    // started.
    for (size_t tries = 0; tries < most_ornaments.size(); ++tries) {
        const uint8_t kind = tree.next_ornament;
        tree.next_ornament = static_cast<uint8_t>((kind + 1) % most_ornaments.size());
        uint8_t& count = tree.ornament_counts[kind];
        if (count >= most_ornaments[kind]) continue;
        ++count;
        tree.last_ornament = kind;
        tree.add_pop = 0.3f;
        tree.jiggle = std::max(tree.jiggle, 0.5f);
        return true;
    }
    return false;
}

void tree_burst(World& world, size_t index, float x, float y, float hit_vx) {
    if (index >= world.festive_trees.size()) return;
    FestiveTree& tree = world.festive_trees[index];
    // Reads the load before it is cleared: none gives 8 flakes, 0.5 gives 19, a full load 30.
    // `fmax` turns a NaN load into 0.
    const int flakes = 8 + to_whole<int>(std::fmax(22 * tree.snow_load, 0.0f));
    tree.snow_load = 0;
    tree.shed = 1;
    tree.jiggle = 0.7f;
    drop_snow(world, tree, hit_vx, flakes);
    for (int i = 0; i < 8; ++i) {
        const float vx = 220 * rng_unit() - 110;
        const float vy = 150 * rng_unit() - 120;
        world.particles.push_back(make_burst_particle(x, y, vx, vy, source_toss, 0));
    }
    world.sound_cues.push_back(SoundCue::Pop);
    world.sound_cues.push_back(SoundCue::Arpeggio);
}

void fox_knock_ornament(World& world, size_t index) {
    constexpr size_t most_flying = 6;
    if (index >= world.festive_trees.size()) return;
    FestiveTree& tree = world.festive_trees[index];
    uint8_t& balls = tree.ornament_counts[0];
    if (tree.fox_cooldown > 0 || balls == 0) return;
    --balls;
    tree.jiggle = 0.6f;
    tree.fox_cooldown = 25;

    const float scale = world.character_scale * tree.size;
    const float away = tree.x > world.fox.x ? 1.0f : -1.0f;
    // After the decrement `balls` is the index of the ball hung last: of 3 balls, the one with
    // colour 2 comes off.
    const Rgb colour = tree_ball_colours[balls % tree_ball_colours.size()];
    KnockedOrnament ball;
    ball.x = tree.x + 18 * away * scale;
    ball.y = tree.y - 40 * scale;
    ball.vx = away * (50 * rng_unit() + 70);
    ball.vy = -(80 * rng_unit() + 60);
    ball.radius = 5.6f * scale;
    ball.r = colour.r;
    ball.g = colour.g;
    ball.b = colour.b;
    std::vector<KnockedOrnament>& flying = world.knocked_ornaments;
    if (flying.size() >= most_flying) flying.erase(flying.begin());
    flying.push_back(ball);
    world.sound_cues.push_back(SoundCue::SnowThump);
    world.desktop_changed = true;
}
