/*
 * Steps the yeti through short scenes at a fixed frame length and compares his place, mode, load
 * and joints with worked numbers. Clearing holds the yeti together with the ground, fox, fire and
 * fishing spot that his update reads, so a test changes those fields and then calls step(). One
 * long run looks for limits that must hold on every frame, the other scenes each set up a single
 * situation, and the last test asks yeti_pose() directly without any stepping. Lengths are pixels
 * with y growing downward, so a smaller y is higher up.
 */
#include "world/visitors/yeti.h"

#include "base/num.h"
#include "base/random.h"
#include "base/vectors.h"
#include "world/poses/yeti_pose.h"

#include <gtest/gtest.h>

#include <cmath>
#include <set>

namespace {

constexpr float frame = 1 / 35.0f;

// He alone on a monitor, with whatever a test puts beside him.
struct Clearing {
    float width = 1000;
    float ground_y = 700;
    float fox_x = 0;
    bool fox = false;
    float fire_x = 0;
    bool fire = false;
    FishingSpot spot;
    Yeti yeti;
    std::vector<Particle> particles;
    std::vector<SoundCue> cues;

    // enter() chooses its own starting place, so x is overwritten with the middle of the 1000 px
    // width; the distances in the tests count from 500.
    Clearing() {
        yeti.enter(width, ground_y);
        yeti.x = 500;
    }
    YetiHits step() {
        // Only the particles are emptied for each frame; the sound cues are left as they are.
        particles.clear();
        return yeti.update(frame, width, ground_y, fox_x, fox, fire_x, fire, spot, particles, cues);
    }
    // Writes the mode and its time directly, so a scene can begin in the middle of a mode without
    // waiting for the yeti to choose it.
    void start(YetiMode mode, float seconds) {
        yeti.mode = mode;
        yeti.mode_left = seconds;
    }
};

}  // namespace

TEST(Yeti, LivesOnHisMonitorAndLeavesAtItsEnd) {
    // A fixed seed makes the random choices of this long run repeatable.
    seed_process(3);
    Clearing place;
    Yeti& yeti = place.yeti;
    place.fire = true;
    place.fire_x = 700;
    std::set<YetiMode> seen;
    // 52500 frames are 1500 seconds. The fox comes and goes every 100 seconds, and a knock lands
    // about every 26 seconds.
    for (int i = 0; i < 35 * 1500; ++i) {
        place.fox = i % 7000 < 3500;
        place.fox_x = 500 + 440 * std::sin(0.001f * static_cast<float>(i));
        // The ground rolls between 688 and 712 with his own x, so walking alone takes him up and
        // down.
        place.ground_y = 700 + 12 * std::sin(0.02f * yeti.x);
        if (i % 900 == 0) yeti.knock(place.particles, place.cues);
        const Vec2 before{yeti.x, yeti.y};
        // The pose has to be taken before the step, since it is the one that the new joints are
        // compared with below.
        const YetiPose shown = shown_yeti_pose(yeti);
        place.step();
        seen.insert(yeti.mode);
        ASSERT_TRUE(yeti.x >= 48 && yeti.x <= 952);
        ASSERT_LE(yeti.y, place.ground_y);
        ASSERT_LT(std::fabs(yeti.x - before.x), 10);
        // Relies on the order of the enum: a mode inserted between Laugh and Rest falls under the
        // campfire check too.
        const bool stays = yeti.mode >= YetiMode::Laugh && yeti.mode <= YetiMode::Rest;
        ASSERT_TRUE(!stays || std::fabs(yeti.x - place.fire_x) > 60) << "in the campfire";
        ASSERT_LE(yeti.snowballs.size(), 12u);
        ASSERT_LE(yeti.bubbles.size(), 8u);
        for (size_t joint = 0; joint < shown.joints.size(); ++joint) {
            const Vec2 now = yeti.pose->joints[joint];
            ASSERT_TRUE(std::isfinite(now.x) && now.y < 12);
            // 19 px per frame is the most a joint may move, also when the mode changes in between.
            ASSERT_LT(length_of(now - shown.joints[joint]), 19) << "joint " << joint << " jumps";
        }
    }
    // Thirteen different modes must have come up, otherwise the limits above were tested on too
    // little.
    EXPECT_EQ(seen.size(), 13u);

    yeti.mode = YetiMode::Leave;
    yeti.facing = 1;
    while (yeti.active) place.step();
    // He becomes inactive about 75 px past the right edge at 1000, not at the edge itself.
    EXPECT_NEAR(yeti.x, 1075, 4);
    // What he has thrown still comes down.
    place.fox = false;
    // Two more seconds of steps after he has gone: update() must go on moving what is in the air
    // while he is inactive.
    for (int i = 0; i < 70; ++i) place.step();
    EXPECT_TRUE(yeti.snowballs.empty());
    EXPECT_TRUE(yeti.bubbles.empty());
}

TEST(Yeti, HitsAFoxThatStandsStill) {
    for (const float distance : {-420.0f, -140.0f, 60.0f, 139.0f, 300.0f}) {
        Clearing place;
        place.fox = true;
        place.fox_x = 500 + distance;
        place.yeti.start_snowball_play();
        bool hit = false;
        // The |= evaluates step() on every frame, even after a hit, so the full two seconds are
        // played.
        for (int i = 0; i < 35 * 2; ++i) hit |= place.step().fox_hit;
        EXPECT_TRUE(hit) << distance;
    }
}

TEST(Yeti, IsKnockedBySnowballsAndByTheFoxThatHeRunsInto) {
    struct Case {
        const char* what;
        float x;
        float height;  // above the ground
        YetiMode mode;
        bool knocked;
    };
    for (const Case& now :
         {Case{"at his belly", 520, 30, YetiMode::Rest, true}, Case{"beside him", 530, 30, YetiMode::Rest, false},
          Case{"over his head", 500, 60, YetiMode::Rest, false},
          Case{"on his way out", 500, 30, YetiMode::Leave, false}}) {
        Clearing place;
        place.start(now.mode, 9);
        // The ball starts at 700 minus its height, so 30 above the ground is y 670. At 20 px to
        // his side it hits, at 30 px it misses.
        place.yeti.snowballs = {{.x = now.x, .y = 700 - now.height}};
        place.step();
        EXPECT_EQ(place.yeti.mode == YetiMode::Knocked, now.knocked) << now.what;
        // A ball that knocks him is used up, while one that misses or meets him on his way out
        // stays in the list.
        EXPECT_EQ(place.yeti.snowballs.empty(), now.knocked) << now.what;
    }

    Clearing place;
    place.fox = true;
    place.fox_x = 560;
    place.yeti.facing = 1;
    place.start(YetiMode::Dash, 5);
    // 20 frames are a little over half a second, enough to cover the 60 px to the fox but short
    // enough to find him still down.
    for (int i = 0; i < 20; ++i) place.step();
    EXPECT_EQ(place.yeti.mode, YetiMode::Knocked);
    EXPECT_LT(place.yeti.vx, 0) << "he falls away from it";
    // He gets up and runs after it.
    place.fox_x = 700;
    bool caught = false;
    // Stops at the frame of the catch, so the place and mode checked below are those of that very
    // frame.
    for (int i = 0; i < 35 * 4 && !caught; ++i) caught = place.step().fox_caught;
    EXPECT_TRUE(caught);
    EXPECT_NEAR(place.yeti.x, 700, 28);
    EXPECT_EQ(place.yeti.mode, YetiMode::Stroll);
}

TEST(Yeti, TakesTheFishThatComesOutOfTheIce) {
    Clearing place;
    place.start(YetiMode::Stroll, 20);
    place.yeti.facing = -1;
    place.spot = {.x = 400, .y = 700, .remaining = 9.5f, .active = true};
    for (int i = 0; i < 35 * 12 && !place.spot.taken; ++i) {
        place.spot.update(frame, 700);
        // Read between the two updates, because the yeti's step may take the fish and change the
        // spot.
        const bool out = place.spot.ready;
        place.step();
        if (place.spot.taken) {
            EXPECT_TRUE(out);
            EXPECT_LT(std::fabs(place.yeti.x - 400), 42);
        }
        // Turns him round at 380 and 420, so he keeps crossing the hole at 400 until the fish is
        // out.
        if (place.yeti.x < 380) place.yeti.facing = 1;
        if (place.yeti.x > 420) place.yeti.facing = -1;
    }
    ASSERT_TRUE(place.spot.taken);
    EXPECT_EQ(place.yeti.carry, YetiCarry::Fish);
    EXPECT_EQ(place.yeti.mode, YetiMode::Dash);
    for (int i = 0; i < 35 * 6; ++i) place.step();
    EXPECT_EQ(place.yeti.carry, YetiCarry::Nothing);
}

TEST(Yeti, SitsDownBesideTheFire) {
    struct Case {
        float fire_x;
        float icons;
        float seat;
    };
    // The seat is 78 px from the fire, as in 700 - 78 = 622 or 300 + 78 = 378. With 400 px
    // reserved for icons 378 is ruled out, and 452 is expected instead.
    for (const Case& now :
         {Case{700, 0, 622}, Case{300, 0, 378}, Case{90, 0, 168}, Case{990, 0, 912}, Case{300, 400, 452}}) {
        Clearing place;
        place.fire = true;
        place.fire_x = now.fire_x;
        place.yeti.icon_reserve = now.icons;
        place.start(YetiMode::WarmAtCampfire, 9);
        for (int i = 0; i < 35 * 6; ++i) place.step();
        EXPECT_NEAR(place.yeti.x, now.seat, 0.1f) << now.fire_x;
        // He looks toward the fire: with the seat at 452 and the fire at 300 he faces left.
        EXPECT_EQ(place.yeti.facing > 0, now.fire_x >= now.seat) << now.fire_x;
        EXPECT_EQ(place.yeti.warm, 1);
    }
}

TEST(Yeti, PutsHandsAndFeetWhereTheyBelong) {
    using enum YetiMode;
    // The place is given for a yeti facing right, with y 0 at the ground, so a standing head lies
    // near -52.
    struct Case {
        YetiMode mode;
        float phase;
        YetiJoint joint;
        Vec2 place;
    };
    const Case cases[] = {
        {Stroll, 0, Head, {1.1f, -52.06f}},
        {Stroll, 0, LeadFoot, {12, 0}},
        {Stroll, 0, TrailFoot, {-9.6f, 0}},
        {Stroll, 0, LeadKnee, {10.915f, -10.7f}},
        {Stroll, 0, TrailKnee, {-6.503f, -10.25f}},
        {Stroll, 0, LeadElbow, {4.365f, -30.685f}},
        {Stroll, 0, TrailElbow, {-14.498f, -28.899f}},
        {Approach, 0, LeadHand, {16.8f, -30}},
        {Approach, 0, TrailFoot, {-10.6f, -1}},
        {Dash, 0, LeadHand, {-23, -28.46f}},
        {Dash, pi, LeadHand, {20, -42.46f}},
        {Chase, pi, TrailHand, {-17.1f, -34.46f}},
        {Knocked, 0, LeadHand, {27.2f, -46.4f}},
        {Juggle, 0, LeadElbow, {13.568f, -22.737f}},
        {Juggle, 0, LeadKnee, {11.793f, -12.112f}},
        {Laugh, 0, TrailHand, {8.1f, -26}},
        {SnowAngel, 0, TrailHand, {27.5f, -23.5f}},
        {Rest, 0, Head, {20.5f, -13.4f}},
        {Tumble, 0, Pelvis, {2.8594f, -14.5625f}},
    };
    for (const float facing : {1.0f, -1.0f}) {
        for (const Case& now : cases) {
            Yeti yeti;
            yeti.mode = now.mode;
            yeti.phase = now.phase;
            yeti.facing = facing;
            // Set alike for all cases, so that a pose depending on these timers still gives one
            // definite result.
            yeti.hit_cooldown = 1.65f;
            yeti.hop_time = 0.5f;
            const Vec2 place = yeti_pose(yeti).joints[now.joint];
            const int mode = static_cast<int>(now.mode);
            // Facing left mirrors x and leaves y alone, so one table serves both directions.
            EXPECT_NEAR(place.x, facing * now.place.x, 0.002f) << "mode " << mode << ", joint " << now.joint;
            EXPECT_NEAR(place.y, now.place.y, 0.002f) << "mode " << mode << ", joint " << now.joint;
        }
    }
}
