/*
 * Drives a train over a 1200 px stretch of uneven snow, with no world around it. Line owns the
 * snow, particles and cues that the train writes to, and its step passes them to update with no
 * wind. One test follows whole crossings in both directions at two frame lengths; the other checks
 * what a whistle does to a moving train and to one that has not started.
 */
#include "world/visitors/train.h"

#include "base/num.h"
#include "base/random.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

namespace {

constexpr float frame = 1 / 35.0f;
constexpr float width = 1200;
constexpr float ground_y = 700;

struct Line {
    Pile snow = Pile::new_ground(0, ground_y, width, false);
    Train train;
    std::vector<Particle> particles;
    std::vector<SoundCue> cues;

    // Deep and uneven.
    explicit Line(float dir) {
        for (size_t i = 0; i < snow.heights.size(); ++i) {
            snow.heights[i] = 12 + 10 * std::sin(0.1f * static_cast<float>(i));
        }
        // start picks the direction itself, so it is repeated until the wanted one comes up.
        // Clearing the cues first leaves just those of the last start, which the crossing test
        // compares exactly.
        do {
            cues.clear();
            train.start(width, ground_y, cues);
        } while (train.dir != dir);
    }
    void step(float dt = frame) { train.update(dt, width, ground_y, 0, snow, particles, cues); }
};

}  // namespace

TEST(Train, CrossesTheMonitorBothWaysAndClearsItsTrack) {
    seed_process(2);
    for (const float dir : {1.0f, -1.0f}) {
        for (const float dt : {frame, 0.1f}) {
            Line line(dir);
            Train& train = line.train;
            EXPECT_EQ(train.x, dir > 0 ? -80 : width + 80);
            EXPECT_EQ(train.puffs.size(), 4u);
            float slowest = 1000;
            size_t most_puffs = 0;
            float rolled = 0;
            while (train.active) {
                const float before = train.x;
                const float angle = train.wheel_angle;
                line.step(dt);
                // remainder brings the difference into -pi..pi, so an angle that wraps after a
                // full turn still adds just the small step it made.
                rolled += std::remainder(train.wheel_angle - angle, two_pi);
                slowest = std::min(slowest, std::fabs(train.x - before) / dt);
                most_puffs = std::max(most_puffs, train.puffs.size());
            }
            // The tolerance covers one long step past the mark: 155 px/s for 0.1 s is 15.5 px.
            EXPECT_NEAR(train.x, dir > 0 ? width + 310 : -310, 16);
            EXPECT_NEAR(slowest, 0.72f * 155, 1);
            EXPECT_GT(rolled * dir, 50) << "wheels turn the way it goes";
            for (const TrainPuff& puff : train.puffs) EXPECT_LE(puff.vx * dir, 0) << "smoke stays behind";
            EXPECT_TRUE(most_puffs > 10 && most_puffs <= 76) << most_puffs;
            EXPECT_LE(*std::max_element(line.snow.heights.begin(), line.snow.heights.end()), 5);
            EXPECT_EQ(line.cues, (std::vector<SoundCue>{SoundCue::TrainWhistle, SoundCue::Arpeggio,
                                                        SoundCue::TrainWhistle, SoundCue::Arpeggio}));
            // Its smoke stays for a while.
            EXPECT_FALSE(train.puffs.empty());
            for (float t = 0; t < 3; t += dt) line.step(dt);
            EXPECT_TRUE(train.puffs.empty());
        }
    }
}

TEST(Train, WhistlesAndHurriesAfterAClick) {
    Line line(1);
    Train& train = line.train;
    while (train.x < 300) line.step();
    line.cues.clear();
    line.particles.clear();
    train.whistle(line.particles, line.cues);
    EXPECT_EQ(line.cues, std::vector<SoundCue>{SoundCue::TrainWhistle});
    EXPECT_EQ(line.particles.size(), 11u);
    const float before = train.x;
    line.step(0.1f);
    // 22.475 px in 0.1 s is 224.75 px/s, 1.45 times the base speed of 155.
    EXPECT_NEAR(train.x - before, 22.475f, 0.01f);
    for (int i = 0; i < 35 * 3; ++i) line.step();
    EXPECT_EQ(train.hurry_time, 0);

    Train gone;
    gone.whistle(line.particles, line.cues);
    EXPECT_EQ(gone.hurry_time, 0);
}
