/*
 * Paints the winter visitors into plain pixel buffers and judges the pictures by their pixels.
 * Most tests put one figure in the middle of a Canvas, draw it facing both ways, then ask the
 * Canvas for the box around the paint and for the share of pixels that break the mirror image. Two
 * others go further: one drives a snowplow through a full pile of snow, the other compares a
 * two-monitor world before and after the visitors come in. The last feeds NaN, infinity and huge
 * numbers to the drawing calls and passes if they return.
 */
#include "base/random.h"
#include "renderer/effects/weather.h"
#include "renderer/fox_and_visitors/figures.h"
#include "renderer/frame_driver.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <limits>
#include <vector>

namespace {

// Room around a figure that stands in the middle.
struct Canvas {
    // The picture is 480 by 200 world px, so the middle is also the axis that mirror_error flips
    // around. A figure put elsewhere would not match its mirror image.
    static constexpr float middle = 240;
    // The y axis points down: there are 160 px of room above the feet and 40 below.
    static constexpr float ground = 160;
    float scale;
    std::vector<uint32_t> pixels;
    PixelBuffer buffer;

    // The buffer looks into the vector, so the vector has to be sized first and must not be
    // resized afterwards. A scale of 1.5 gives 720 by 300 pixels.
    explicit Canvas(float size)
        : scale(size), pixels(static_cast<size_t>(2 * middle * size) * static_cast<size_t>(200 * size)) {
        buffer = {pixels, static_cast<int>(2 * middle * size), static_cast<int>(200 * size)};
    }

    // World px of what is at least so opaque.
    Rect bounds(uint32_t alpha) const {
        // Starts inside out, so that the first match sets all four edges. If no pixel matches, y1
        // stays at -1e6 and a check that it is near the ground fails.
        Rect box{1e6f, 1e6f, -1e6f, -1e6f};
        for (int y = 0; y < buffer.height; ++y) {
            for (int x = 0; x < buffer.width; ++x) {
                // Opacity is the top byte of a pixel, from 0 to 255.
                if (buffer.row(y)[x] >> 24 < alpha) continue;
                // Takes the upper left corner of the pixel, so x1 and y1 fall one pixel short of
                // the outer edge. At scale 2, column 479 reads as 239.5.
                const Vec2 place{static_cast<float>(x) / scale, static_cast<float>(y) / scale};
                box = {std::min(box.x0, place.x), std::min(box.y0, place.y), std::max(box.x1, place.x),
                       std::max(box.y1, place.y)};
            }
        }
        return box;
    }

    // Share of the pixels that differ from a mirrored picture.
    double mirror_error(const Canvas& other) const {
        // Both canvases must have the same size, because the width of this one picks the columns
        // in the other. Only this picture's paint is counted in the divisor, though stray paint in
        // the other still adds differences.
        double differences = 0;
        // Starts at one so that a blank picture doesn't divide by zero.
        double painted = 1;
        for (int y = 0; y < buffer.height; ++y) {
            for (int x = 0; x < buffer.width; ++x) {
                const uint32_t a = buffer.row(y)[x];
                const uint32_t b = other.buffer.row(y)[buffer.width - 1 - x];
                painted += a >> 24 > 40;
                // Each channel that is off by more than 40 adds a quarter, so small differences
                // from smoothing don't count. With 999 painted pixels, 40 pixels wrong in all four
                // channels give 40 / 1000 = 0.04.
                for (const int shift : {0, 8, 16, 24}) {
                    const int difference = static_cast<int>(a >> shift & 255u) - static_cast<int>(b >> shift & 255u);
                    differences += std::abs(difference) > 40 ? 0.25 : 0;
                }
            }
        }
        return differences / painted;
    }
};

// Freezes a penguin at one moment of a state, with progress from 0 to 1. The phase runs up while
// the remaining times run down: 0.25 gives phase 2.25, state_time 1.2 and slide_left 1.51.
Penguin penguin_in(PenguinState state, float progress) {
    Penguin penguin;
    penguin.active = true;
    penguin.state = penguin.prev_state = state;
    penguin.x = Canvas::middle;
    penguin.y = Canvas::ground;
    penguin.phase = 9 * progress;
    penguin.state_time = 1.6f * (1 - progress);
    penguin.bow_duration = 1.6f;
    penguin.slide_duration = 2;
    // The extra 0.01 keeps some of the slide left at progress 1.
    penguin.slide_left = 2 * (1 - progress) + 0.01f;
    // The two flags repeat what the state says, and have to agree with it to make a consistent
    // penguin.
    penguin.sliding = state == PenguinState::Slide;
    penguin.held = state == PenguinState::Held;
    return penguin;
}

// The yeti's clocks all run upwards: progress 0.25 gives hop_time 0.6 and windup_time 0.2875. In
// Tumble that hop_time still shows the ice streak, which ends at 0.85.
Yeti yeti_in(YetiMode mode, float progress) {
    Yeti yeti;
    yeti.active = true;
    yeti.mode = mode;
    yeti.x = Canvas::middle;
    yeti.y = Canvas::ground;
    yeti.phase = 9 * progress;
    yeti.hop_time = 2.4f * progress;
    yeti.windup_time = 1.15f * progress;
    yeti.blink = -1;
    return yeti;
}

// Both counts rely on the named value being the last of its enum and on the values running from
// zero without gaps. One added behind it would be skipped by the loops below.
constexpr int yeti_modes = static_cast<int>(YetiMode::Leave) + 1;
constexpr int penguin_states = static_cast<int>(PenguinState::Held) + 1;

}  // namespace

TEST(VisitorPictures, PenguinsStandOnTheGroundAndFaceBothWays) {
    for (const float scale : {1.0f, 2.0f}) {
        for (int state = 0; state < penguin_states; ++state) {
            // Quarters are exact in binary, so the loop reaches 1 and makes five rounds.
            for (float progress = 0; progress <= 1; progress += 0.25f) {
                SCOPED_TRACE(testing::Message() << "state " << state << ", progress " << progress << ", x" << scale);
                Canvas right(scale);
                Canvas left(scale);
                Penguin penguin = penguin_in(static_cast<PenguinState>(state), progress);
                draw_penguin(right.buffer, penguin, Canvas::ground, scale);
                // The first picture keeps the default facing, so the mirror check needs that
                // default to be the opposite of -1.
                penguin.facing = -1;
                draw_penguin(left.buffer, penguin, Canvas::ground, scale);

                // 230 of 255 is about 0.9 opacity, which picks out the body and ignores faint
                // paint. The box with alpha 1 further down takes in everything that was touched.
                const Rect solid = right.bounds(230);
                const bool hops = penguin.state == PenguinState::Hop || penguin.state == PenguinState::HappyHop;
                const bool lies = penguin.state == PenguinState::OnBack || penguin.state == PenguinState::Sleep;
                if (penguin.held) {
                    EXPECT_LT(solid.y1, Canvas::ground - 15);
                } else {
                    // Hopping and lying penguins may be 9 px off the ground line, others 5.
                    EXPECT_NEAR(solid.y1, Canvas::ground, hops || lies ? 9 : 5);
                }
                const Rect all = right.bounds(1);
                EXPECT_TRUE(all.x0 > Canvas::middle - 45 && all.x1 < Canvas::middle + 45) << all.x0 << ' ' << all.x1;
                EXPECT_GT(all.y0, Canvas::ground - 75);
                EXPECT_LT(right.mirror_error(left), 0.04);
            }
        }
    }
}

TEST(VisitorPictures, TheYetiIsBigStandsOnTheGroundAndFacesBothWays) {
    for (const float scale : {0.6f, 1.5f}) {
        for (int mode = 0; mode < yeti_modes; ++mode) {
            for (float progress = 0; progress <= 1; progress += 0.25f) {
                SCOPED_TRACE(testing::Message() << "mode " << mode << ", progress " << progress << ", x" << scale);
                Canvas right(scale);
                Canvas left(scale);
                Yeti yeti = yeti_in(static_cast<YetiMode>(mode), progress);
                draw_yeti(right.buffer, yeti, Canvas::ground, scale);
                yeti.facing = -1;
                draw_yeti(left.buffer, yeti, Canvas::ground, scale);

                const Rect solid = right.bounds(230);
                // With steps of a quarter this holds for progress 0 alone, the very start of the
                // tumble.
                const bool falls = yeti.mode == YetiMode::Tumble && progress < 0.25f;
                EXPECT_NEAR(solid.y1, Canvas::ground, falls ? 12 : 7);
                EXPECT_GT(solid.y1 - solid.y0, 38);
                const Rect all = right.bounds(1);
                EXPECT_TRUE(all.x0 > Canvas::middle - 110 && all.x1 < Canvas::middle + 110) << all.x0 << ' ' << all.x1;
                EXPECT_GT(all.y0, Canvas::ground - 150);
                // The snow angel's scarf hangs on the same side always.
                EXPECT_LT(right.mirror_error(left), yeti.mode == YetiMode::SnowAngel ? 0.08 : 0.04);
            }
        }
    }
}

TEST(VisitorPictures, SnowplowDrivesOnItsLineBothWays) {
    constexpr float width = 2000;
    Canvas pictures[2] = {Canvas(2), Canvas(2)};
    for (const float facing : {1.0f, -1.0f}) {
        // The comparison gives the index: 1 for facing right, 0 for facing left.
        Canvas& canvas = pictures[facing > 0];
        Snowplow plow;
        plow.active = true;
        plow.facing = facing;
        plow.x = Canvas::middle;
        plow.y = Canvas::ground;
        // Turned the other way when driving left, so that the wheels can mirror too.
        plow.wheel_turn = 30 * facing;
        plow.honk_time = 0.3f;
        plow.fullness = 0.8f;
        plow.load = width;
        draw_snowplow(canvas.buffer, plow, 0, 2);
        const Rect solid = canvas.bounds(230);
        EXPECT_NEAR(solid.y1, Canvas::ground, 3);
        EXPECT_GT(canvas.bounds(1).x0, Canvas::middle - 200);
        EXPECT_LT(canvas.bounds(1).x1, Canvas::middle + 200);
    }
    EXPECT_LT(pictures[0].mirror_error(pictures[1]), 0.1);
}

TEST(VisitorPictures, TheTrainRunsOnItsLineBothWays) {
    constexpr float scale = 1.5f;
    for (const float turn : {0.0f, 40.0f, 41.3f}) {
        Canvas pictures[2] = {Canvas(scale), Canvas(scale)};
        for (const float dir : {1.0f, -1.0f}) {
            Canvas& canvas = pictures[dir > 0];
            Train train;
            train.active = true;
            train.dir = dir;
            // Places x at 350 or 130, equally far from the middle, so that the two pictures can be
            // mirror images.
            train.x = Canvas::middle + 110 * dir;
            train.y = Canvas::ground;
            train.wheel_angle = turn * dir;
            train.steam_time = 0.6f;
            // The puff stays on the mirror axis for both directions. It hangs above the expected
            // top of the train at 98, so it has to stay fainter than 230 for the y0 check to hold.
            train.puffs = {{.x = Canvas::middle, .y = 40, .size = 8, .life = 1}};
            draw_train(canvas.buffer, train, 0, scale);
            const Rect solid = canvas.bounds(230);
            EXPECT_NEAR(solid.y1, Canvas::ground, 3);
            EXPECT_NEAR(solid.y0, Canvas::ground - 62, 4);
            EXPECT_NEAR(solid.x1 - solid.x0, 294, 5);
        }
        EXPECT_LT(pictures[0].mirror_error(pictures[1]), 0.04);
    }
}

TEST(VisitorPictures, SnowIsGoneBehindTheSnowplow) {
    seed_process(4);
    Canvas canvas(1);
    Pile snow = Pile::new_ground(0, Canvas::ground, 2 * Canvas::middle, false);
    // Fills each column as high as it can go.
    snow.heights = snow.capacities;
    std::unordered_map<WindowHandle, Pile> no_piles;
    std::vector<Particle> particles;
    std::vector<SoundCue> cues;
    Snowplow plow;
    plow.enter(2 * Canvas::middle, Canvas::ground, {});
    // Gives the share of columns with snow at row 150, 10 px above the ground, in either order of
    // the two ends. Four columns are left out at each end: from 0 to 240 it looks at 4 to 235,
    // which is 232 columns.
    const auto painted = [&](float from, float to) {
        std::fill(canvas.pixels.begin(), canvas.pixels.end(), 0u);
        draw_ground_pile(canvas.buffer, snow, 1, 0);
        int count = 0;
        // The braces choose the minmax that returns values. With two plain arguments it would
        // return references to temporaries that are gone by the next line.
        const auto [first, last] = std::minmax({static_cast<int>(from), static_cast<int>(to)});
        for (int x = first + 4; x < last - 4; ++x) count += canvas.buffer.row(150)[x] >> 24 > 100;
        return static_cast<float>(count) / static_cast<float>(std::max(last - first - 8, 1));
    };
    // The plow may come in from either side, so start is the edge behind it and end the one it
    // drives towards.
    const float start = plow.facing > 0 ? 0 : 2 * Canvas::middle;
    const float end = plow.facing > 0 ? 2 * Canvas::middle : 0;
    EXPECT_GT(painted(start, end), 0.8f);
    // Ends when a step lands within 5 px of the middle. At 35 steps a second a plow of up to 350
    // px per second moves at most 10 px a step and can't jump over that window.
    while (std::fabs(plow.x - Canvas::middle) > 5) {
        plow.update(1 / 35.0f, 2 * Canvas::middle, snow, no_piles, {}, particles, cues);
    }
    EXPECT_EQ(painted(start, plow.x), 0);
    // Leaves out the 70 px right ahead of the plow's x, where the snow may already be disturbed.
    EXPECT_GT(painted(plow.x + 70 * plow.facing, end), 0.8f);
    while (plow.active) plow.update(1 / 35.0f, 2 * Canvas::middle, snow, no_piles, {}, particles, cues);
    EXPECT_EQ(painted(start, end), 0);
}

TEST(VisitorPictures, OtherMonitorsDontShowWhoComesIn) {
    Settings settings;
    settings.season = WeatherEffect::Aurora;
    // No snowfall, fox or companions, so that the visitors are what differs between the two
    // pictures.
    settings.amount = 0;
    settings.fox_on = settings.yeti_on = false;
    World world(960, 400, settings);
    // Two monitors of 480 px side by side. The strips set to 1 below put the visitors on the
    // second.
    set_monitor_layout(world, {{.x1 = 480, .y1 = 400, .ground = 400, .primary = true},
                               {.x0 = 480, .x1 = 960, .y1 = 400, .ground = 400}});
    world.companions.clear();
    const auto picture = [&] {
        std::vector<uint32_t> pixels(960 * 400);
        RendererState lists;
        FrameStats stats;
        draw_world({pixels, 960, 400}, world, settings, 1, lists, stats, false);
        return pixels;
    };
    const std::vector<uint32_t> empty = picture();
    world.visitor_strips[VisitorStrip::Penguins] = world.visitor_strips[VisitorStrip::Snowplow] = 1;
    world.penguin_leader = penguin_in(PenguinState::Walk, 0);
    // Just 4 px inside the second monitor, so the penguin's body reaches over the border and has
    // to be cut off there.
    world.penguin_leader.x = 484;
    world.penguin_leader.y = 400;
    world.snowplow.active = true;
    world.snowplow.x = 500;
    world.visitor_strips[VisitorStrip::Yeti] = 1;
    world.yeti = yeti_in(YetiMode::Wave, 0.5f);
    world.yeti.x = 500;
    world.yeti.y = 400;
    world.visitor_strips[VisitorStrip::Train] = 1;
    world.train.active = true;
    world.train.x = 620;
    world.train.y = 400;
    const std::vector<uint32_t> busy = picture();
    int seen = 0;
    for (size_t i = 0; i < busy.size(); ++i) {
        if (busy[i] == empty[i]) continue;
        ++seen;
        // The remainder is the pixel's column. ASSERT stops at the first stray pixel instead of
        // reporting thousands.
        ASSERT_GE(i % 960, 480u);
    }
    // Without this the test would also pass if no visitor was drawn at all.
    EXPECT_GT(seen, 2000);
}

TEST(VisitorPictures, SurviveNonsense) {
    Canvas canvas(1);
    for (const float odd :
         {std::numeric_limits<float>::quiet_NaN(), std::numeric_limits<float>::infinity(), -1e30f, 1e9f, 0.0f}) {
        for (int state = 0; state < penguin_states; ++state) {
            Penguin penguin = penguin_in(static_cast<PenguinState>(state), 0.3f);
            // Copied before the leader's values are spoilt, so each follower has just one bad
            // coordinate.
            penguin.followers = {penguin, penguin};
            penguin.phase = penguin.size = penguin.slide_left = odd;
            penguin.followers[0].x = penguin.followers[1].y = odd;
            draw_penguin(canvas.buffer, penguin, odd, 1);
        }
        for (int mode = 0; mode < yeti_modes; ++mode) {
            Yeti yeti = yeti_in(static_cast<YetiMode>(mode), 0.3f);
            yeti.phase = yeti.hop_time = yeti.windup_time = yeti.hit_cooldown = odd;
            // One bubble follows his head and the other hangs at its own place, so both ways
            // through draw_thoughts get bad numbers.
            yeti.bubbles = {{.x = odd, .age = odd, .follow = true}, {.x = 5, .y = odd}};
            yeti.snowballs = {{.x = odd}};
            draw_yeti(canvas.buffer, yeti, Canvas::ground, 1);
            // Comes after a first drawing at a good x, because draw_yeti leaves out the figure
            // when x is not finite and the odd clocks would never reach it. The train, plow and
            // sleigh below are drawn twice in the same way.
            yeti.x = odd;
            draw_yeti(canvas.buffer, yeti, odd, 1);
        }
        Train train;
        train.active = true;
        train.wheel_angle = train.elapsed = train.steam_time = odd;
        train.puffs = {{.x = odd, .age = odd}, {.size = odd, .life = 1}};
        draw_train(canvas.buffer, train, 100, 1);
        train.x = odd;
        draw_train(canvas.buffer, train, odd, 1);
        Snowplow plow;
        plow.active = true;
        plow.load = plow.engine_phase = plow.pitch = odd;
        plow.spray.resize(3);
        plow.smoke.resize(3);
        draw_snowplow(canvas.buffer, plow, 100, 1);
        plow.x = plow.wheel_turn = odd;
        draw_snowplow(canvas.buffer, plow, 100, 1);
        SantaVisit santa;
        santa.x = 100;
        santa.gallop = santa.ground = santa.swing = odd;
        draw_santa_sleigh(canvas.buffer, santa, {santa.ground, santa.ground, santa.ground}, 1);
        santa.x = odd;
        draw_santa_sleigh(canvas.buffer, santa, {santa.ground, santa.ground, santa.ground}, 1);
        draw_gift_box(canvas.buffer, odd, 50, false, true, 1, 1, 0, 1);
        draw_gift_box(canvas.buffer, 50, 50, false, true, odd, odd, 0.5f, 1);
        draw_gift_box(canvas.buffer, 50, 50, true, false, 0, 0, odd, 1);
    }
}
