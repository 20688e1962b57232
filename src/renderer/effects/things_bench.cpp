/*
 * Times the painting of a fixed scene, split so that the cost of the trees can be told from that
 * of the rest. The scene is built before the measured part, and the two lambdas then paint it into
 * the frame that measure hands them.
 */
#include "base/random.h"
#include "renderer/copies_bench.h"
#include "renderer/effects/things.h"
#include "renderer/effects/weather.h"
#include "renderer/toys/toys.h"

// What everything that stands about adds to a frame: three trees in their best, the campfire, six treats and the fairy
// lights.

namespace {

constexpr float ground = 1040;

void full_desk(benchmark::State& state) {
    seed_process(2);
    std::vector<FestiveTree> trees(3);
    for (size_t i = 0; i < trees.size(); ++i) {
        FestiveTree& tree = trees[i];
        tree.x = 300 + 600 * static_cast<float>(i);
        tree.y = ground;
        tree.ornament_counts = {8, 13, 6, 4, 4, 4, 4, 4, 4};
        tree.has_tinsel = true;
        tree.topper = static_cast<uint8_t>(i);
        tree.snow_load = 1;
    }
    Campfire fire;
    fire.enabled = true;
    fire.x = 600;
    // 200 steps of 1/35 add up to about 5.7, so the fire is painted as those steps leave it, not
    // as it starts.
    for (int i = 0; i < 200; ++i) update_campfire(fire, 1 / 35.0f, 1920, ground, 0, 0);
    std::vector<TossedTreat> treats(6);
    for (size_t i = 0; i < treats.size(); ++i) {
        treats[i].x = 700 + 60 * static_cast<float>(i);
        treats[i].y = treats[i].rest_y = ground;
        treats[i].look = static_cast<EmoteKind>(3 + i);
    }
    FairyString lights;
    const auto draw_trees = [&](const PixelBuffer& frame) {
        for (const FestiveTree& tree : trees) draw_festive_tree(frame, tree, 1, 1);
    };
    const auto draw_rest = [&](const PixelBuffer& frame) {
        draw_fairy_lights(frame, lights, {28, 1892, 10}, 0, 1);
        draw_campfire(frame, fire, ground, 1, 1);
        draw_treat_shadows(frame, treats, 1, 1);
        draw_treats(frame, treats, 1, 1);
        draw_campfire_glow(frame, fire, ground, 1, 1);
    };
    measure(state, [&](const PixelBuffer& frame) {
        // Argument 0 passes both tests and paints the whole scene; 1 stops the second and 2 the
        // first.
        if (state.range(0) != 2) draw_trees(frame);
        if (state.range(0) != 1) draw_rest(frame);
    });
}

}  // namespace

BENCHMARK(full_desk)->Name("Desk/0 all, 1 trees, 2 the rest")->DenseRange(0, 2)->UseManualTime();
