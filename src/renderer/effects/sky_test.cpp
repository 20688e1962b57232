/*
 * Paints aurora, sky tint, stars, smoke, frost and foggy glass into frames in memory and measures
 * the pixels. Softness is judged by `hardest_edge`, which finds the greatest step between
 * neighbours; other tests paint the same thing in two ways and compare. The tint and star tests
 * share one world that outlives them, so both fetch it through `starry_world`, which puts its
 * window back.
 */
#include "draw/test_frame.h"
#include "renderer/effects/weather.h"

#include "draw/smoke.h"

#include <gtest/gtest.h>

#include <cmath>

// Light in the sky is soft: an edge in it is a fault.

namespace {

// The greatest step between two pixels that lie `dx`, `dy` apart.
int hardest_edge(const TestFrame& frame, int dx, int dy) {
    int most = 0;
    // Starting at `dy` and `dx` keeps the partner pixel inside the frame.
    for (int y = dy; y < frame.buffer.height; ++y) {
        for (int x = dx; x < frame.buffer.width; ++x) {
            most = std::max(most, difference(frame.at(x, y), frame.at(x - dx, y - dy)));
        }
    }
    return most;
}

// The world is built once and shared, so its window is set anew at each call; the star test takes
// it away. It covers x 200 to 400 and y 0 to 200, without the last column and row.
World& starry_world() {
    static Settings settings;
    static World world(640, 360, settings);
    world.windows = {{7, 200, 0, 400, 200}};
    return world;
}

}  // namespace

TEST(AuroraDrawing, HasNoEdgesAndEndsInTheUpperThird) {
    for (const float surge : {0.0f, 1.0f}) {
        // A width that leaves some columns over.
        TestFrame frame(1283, 600);
        draw_aurora(frame.buffer, {0, 0, 1283, 600}, 1e6, 1, surge);
        EXPECT_LE(hardest_edge(frame, 1, 0), 12) << surge;
        EXPECT_LE(hardest_edge(frame, 0, 1), 12) << surge;
        // Calm light must be gone at row 200 of 600; a surge may reach down to row 260. The row
        // just above may hold an alpha of 6 at most, so the light has to fade out and not be cut
        // off.
        const int band = surge > 0 ? 260 : 200;
        int strongest = 0;
        for (int x = 0; x < 1283; ++x) {
            EXPECT_EQ(frame.at(x, band), 0u) << x;
            EXPECT_LE(frame.alpha(x, band - 1), 6) << x;
            for (int y = 0; y < band; ++y) strongest = std::max(strongest, frame.alpha(x, y));
        }
        EXPECT_NEAR(strongest, surge > 0 ? 153 : 88, 12) << surge;
    }

    // From one frame to the next nothing jumps, not even after a month.
    TestFrame before(1283, 600);
    TestFrame after(1283, 600);
    // A float near 2.6e6 has steps of 0.25, so a step of 1/35 only shows if the time stays a
    // double until it has been reduced.
    draw_aurora(before.buffer, {0, 0, 1283, 600}, 2.6e6, 1, 0);
    draw_aurora(after.buffer, {0, 0, 1283, 600}, 2.6e6 + 1.0 / 35, 1, 0);
    int jump = 0;
    for (size_t i = 0; i < before.pixels.size(); ++i)
        jump = std::max(jump, difference(before.pixels[i], after.pixels[i]));
    EXPECT_LE(jump, 3);

    // A second monitor has folds as wide as the first, and they go on from there.
    TestFrame two(2566, 700);
    // The area starts 100 rows down, so equal rows also show that the light hangs from the top of
    // its area and not of the frame.
    draw_aurora(two.buffer, {0, 100, 1283, 700}, 2.6e6, 1, 0);
    draw_aurora(two.buffer, {1283, 100, 2566, 700}, 2.6e6, 1, 0);
    for (int y = 0; y < 600; ++y) {
        ASSERT_TRUE(std::equal(before.buffer.row(y), before.buffer.row(y) + 1283, two.buffer.row(100 + y))) << y;
    }
    EXPECT_LE(hardest_edge(two, 1, 0), 12);

    TestFrame row(100, 1);
    draw_aurora(row.buffer, {0, 0, 100, 1}, 0, 1, 0);
    draw_aurora(row.buffer, {0, 0, 100, 1}, NAN, 1, 0);
    EXPECT_TRUE(row.empty());
}

TEST(SkyTint, DarkensTheUpperSkyButNoWindow) {
    TestFrame frame(640, 360);
    draw_sky_tint(frame.buffer, starry_world(), 1, 0.62f, 0.4f);
    EXPECT_NEAR(frame.alpha(100, 0), 102, 2);
    EXPECT_LT(frame.alpha(100, 210), 4);
    EXPECT_LE(hardest_edge(frame, 0, 1), 102);
    EXPECT_EQ(frame.at(300, 100), 0u);
    // Columns 199 and 400 are the first beside the window: the tint has to reach right up to it.
    EXPECT_GT(frame.alpha(199, 100), 20);
    EXPECT_GT(frame.alpha(400, 100), 20);
}

TEST(Stars, KeepTheirPlacesBehindAWindow) {
    World& world = starry_world();
    TestFrame covered(640, 360);
    draw_starfall_sky(covered.buffer, world, 1, 1, 1);
    world.windows.clear();
    TestFrame open(640, 360);
    draw_starfall_sky(open.buffer, world, 1, 1, 1);
    int hidden = 0;
    for (int y = 0; y < 360; ++y) {
        for (int x = 0; x < 640; ++x) {
            // Inside the window and up to 15 px around it the two pictures may differ: 200 - 15 =
            // 185, 400 + 15 = 415, 200 + 15 = 215. Stars count as hidden only from 15 px inside.
            const bool near_window = x > 185 && x < 415 && y < 215;
            ASSERT_TRUE(near_window || covered.at(x, y) == open.at(x, y)) << x << ", " << y;
            if (x >= 215 && x < 385 && y < 185) hidden += open.at(x, y) != 0 && covered.at(x, y) == 0;
        }
    }
    EXPECT_GT(hidden, 30);
}

TEST(Smoke, LooksTheSameAtHalfTheResolution) {
    SmokePuff puff;
    puff.radius = 40;
    puff.age = 0.3f;
    puff.life = 1.5f;
    puff.r = 1;
    puff.alpha = 0.5f;
    // Inside, over an edge, and beside another one.
    std::vector<SmokePuff> puffs(4, puff);
    // At scale 2 the centres land at twice these places: the last at 640, 220, the corner pixel of
    // an odd-sized frame, and the first at 200, 120, where the final check looks.
    const std::array<Vec2, 4> places{{{100, 60}, {2, 3}, {150.5f, 61.5f}, {320, 110}}};
    for (size_t i = 0; i < puffs.size(); ++i) puffs[i].x = places[i].x, puffs[i].y = places[i].y;

    TestFrame full(641, 221, 0xFF203040);
    TestFrame half(641, 221, 0xFF203040);
    for (const SmokePuff& each : puffs) draw_smoke_puff(full.buffer, each, 2);
    // The layer is clean again for the next frame.
    for (int i = 0; i < 2; ++i) {
        // Both rounds start from the same background, so smoke left in the layer by the first
        // would show in the second.
        std::fill(half.pixels.begin(), half.pixels.end(), 0xFF203040);
        draw_half_res_layer(half.buffer, puffs, 2);
    }
    for (int y = 0; y < 221; ++y) {
        for (int x = 0; x < 641; ++x) ASSERT_LE(difference(full.at(x, y), half.at(x, y)), 4) << x << ", " << y;
    }
    EXPECT_GT(difference(half.at(200, 120), 0xFF203040), 40);
    release_half_res_layer();
}

TEST(FrostDrawing, KeptCornersFollowTheWipedGlass) {
    FrostCorners frost(640, 360);
    frost.opacity = 1;
    FrostCaches caches;
    std::array floor{360, 360};
    const auto draw = [&] { draw_frost_corners_cached(caches, frost, 640, floor, 1); };
    draw();
    const auto versions = [&] {
        std::vector<uint64_t> all;
        for (const FrostCornerCache& corner : caches.corners) all.push_back(corner.version);
        return all;
    };
    const std::vector<uint64_t> before = versions();
    frost.thaw_mask[0] = 0.996f;
    draw();
    EXPECT_EQ(versions(), before);
    frost.thaw(10, 350, 40);
    draw();
    // The corners share one count of versions: corner 3 was painted last, so painting corner 2, at
    // the lower left, again gives before[3] + 1.
    EXPECT_EQ(versions(), (std::vector{before[0], before[1], before[3] + 1, before[3]}));

    // Both ways give the same picture, here with a taskbar on the right.
    frost.thaw_mask[0] = 1;
    // Only the right floor rises, from 360 to 330, so column 637 has frost at row 327 and none at
    // 331.
    floor[1] = 330;
    draw();
    TestFrame direct(640, 360);
    draw_frost_corners(direct.buffer, frost, floor, 1);
    for (const FrostCornerCache& corner : caches.corners) {
        for (int y = 0; y < corner.height; ++y) {
            for (int x = 0; x < corner.width; ++x) {
                ASSERT_EQ(corner.pixels[static_cast<size_t>(y * corner.width + x)],
                          direct.at(corner.x + x, corner.y + y));
            }
        }
    }
    EXPECT_GT(direct.alpha(3, 3), 40);
    EXPECT_LT(direct.alpha(10, 350), 10);
    EXPECT_GT(direct.alpha(637, 327), 40);
    EXPECT_EQ(direct.alpha(637, 331), 0);
}

TEST(FoggyGlass, IsThinInTheMiddleAndSoftWhereItWasWiped) {
    FoggyGlass glass;
    glass.resize(640, 360);
    glass.fade = 1;
    glass.wipe(320, 40, 22, false);
    TestFrame frame(640, 360);
    draw_foggy_glass(frame.buffer, glass, 1);
    EXPECT_NEAR(frame.alpha(320, 180), 16, 2);
    EXPECT_NEAR(frame.alpha(0, 0), 87, 3);
    // The wiped spot has to be clearer than even the thin fog in the middle, and the steps around
    // it are held to 6 below.
    EXPECT_LT(frame.alpha(320, 40), 12);
    EXPECT_LE(hardest_edge(frame, 1, 0), 6);
    EXPECT_LE(hardest_edge(frame, 0, 1), 6);
}
