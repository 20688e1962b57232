/*
 * Measures drawing alone: each benchmark first brings a visitor into a typical state, and then
 * only the painter runs inside measure. The movers are stepped by 1/35 s from a fixed seed, so
 * that each run draws the same picture.
 */
#include "base/random.h"
#include "renderer/copies_bench.h"
#include "renderer/fox_and_visitors/figures.h"

#include <cmath>

// What a visitor adds to a frame.

namespace {

constexpr int width = 1920;
constexpr int height = 1080;
constexpr float ground = 1040;

void penguin_family(benchmark::State& state) {
    // Has to come before the spawn, which may draw random numbers.
    seed_process(2);
    Penguin leader;
    spawn_penguin_family(leader, width);
    Pile snow = Pile::new_ground(0, ground, width, true);
    std::unordered_map<WindowHandle, Pile> no_piles;
    std::vector<Particle> particles;
    // 400 steps are about 11.4 s of world time, enough to leave the starting state.
    for (int i = 0; i < 400; ++i) leader.update_family(1 / 35.0f, width, snow, no_piles, {}, 0, 0, particles);
    measure(state, [&](const PixelBuffer& frame) { draw_penguin(frame, leader, ground, 1); });
}

void snowplow(benchmark::State& state) {
    seed_process(2);
    Pile snow = Pile::new_ground(0, ground, width, false);
    // Snow at full height along the whole ground, for the plow to meet.
    snow.heights = snow.capacities;
    std::unordered_map<WindowHandle, Pile> no_piles;
    std::vector<Particle> particles;
    std::vector<SoundCue> cues;
    Snowplow plow;
    // The loop below drives it to within 4 px of the middle. That stretch is 8 px wide, so a step
    // has to stay shorter or it could be jumped over.
    plow.enter(width, ground, {});
    while (std::fabs(plow.x - width / 2) > 4) plow.update(1 / 35.0f, width, snow, no_piles, {}, particles, cues);
    measure(state, [&](const PixelBuffer& frame) { draw_snowplow(frame, plow, ground, 1); });
}

void train(benchmark::State& state) {
    seed_process(2);
    Pile snow = Pile::new_ground(0, ground, width, false);
    std::vector<Particle> particles;
    std::vector<SoundCue> cues;
    Train express;
    // Brought to the middle like the snowplow.
    express.start(width, ground, cues);
    while (std::fabs(express.x - width / 2) > 4) express.update(1 / 35.0f, width, ground, 0, snow, particles, cues);
    measure(state, [&](const PixelBuffer& frame) { draw_train(frame, express, ground, 1); });
}

// In the mode that takes the most, and on the way to it.
void yeti(benchmark::State& state) {
    // Set by hand without any update, so the pose rests on these fields.
    Yeti figure;
    figure.active = true;
    figure.x = width / 2;
    figure.y = ground;
    figure.mode = YetiMode::SnowAngel;
    figure.prev_pose = yeti_pose(figure);
    figure.pose_blend = 0.9f;
    figure.bubbles = {{.follow = true}};
    measure(state, [&](const PixelBuffer& frame) { draw_yeti(frame, figure, ground, 1); });
}

void santa_with_parcel(benchmark::State& state) {
    seed_process(2);
    std::vector<Particle> particles;
    SantaVisit santa;
    // Flown until it reaches the middle at 960 px.
    santa.start(width, height);
    while (santa.x < width / 2) santa.update(1 / 35.0f, width, ground, 0, 0, particles);
    measure(state, [&](const PixelBuffer& frame) {
        // One ground height each for the sleigh and the two reindeer places.
        draw_santa_sleigh(frame, santa, {santa.ground, santa.ground, santa.ground}, 1);
        // A parcel that has landed, without parachute and still closed.
        draw_gift_box(frame, 600, ground, true, false, 0, 1, 0, 1);
    });
}

}  // namespace

BENCHMARK(penguin_family)->UseManualTime();
BENCHMARK(snowplow)->UseManualTime();
BENCHMARK(train)->UseManualTime();
BENCHMARK(yeti)->UseManualTime();
BENCHMARK(santa_with_parcel)->UseManualTime();
