/*
 * Checks piles through their public functions: construction, surface lookup, deposits, settling,
 * wind drift, moved surfaces, cuts and pieces for figures. Many tests write heights or blocked
 * directly to get round numbers, and the expected values follow from columns 3 px wide. The longer
 * simulations check trends and limits instead of exact depths, with expect_sound testing that each
 * height lies between 0 and its capacity.
 */
#include "world/weather/pile.h"

#include "base/noise.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <limits>
#include <numeric>

namespace {

constexpr float no_number = std::numeric_limits<float>::quiet_NaN();

void expect_sound(const Pile& pile) {
    for (size_t i = 0; i < pile.heights.size(); ++i) {
        // A NaN height fails too, since comparisons with it are false. A failed ASSERT leaves only
        // this helper, so the calling test goes on.
        ASSERT_GE(pile.heights[i], 0.0f) << i;
        ASSERT_LE(pile.heights[i], pile.capacities[i]) << i;
    }
}

}  // namespace

TEST(Pile, NoiseIsSmoothAndBounded) {
    for (const uint32_t seed : {0u, 1u, 0xFFFFFFFFu}) {
        for (float x = -300.0f; x < 300.0f; x += 0.25f) {
            const float value = value_noise_1d(x, seed);
            ASSERT_LE(std::fabs(value), 1.0f);
            ASSERT_LT(std::fabs(value_noise_1d(x + 0.25f, seed) - value), 0.1f) << x;
        }
    }
}

TEST(Pile, EveryKindHoldsTheDepthOfItsSurface) {
    const Pile ground = Pile::new_ground(0, 1040, 1920, true);
    EXPECT_EQ(ground.heights.size(), 640u);
    EXPECT_NEAR(ground.capacities[320], 24.8f, 3.5f);
    EXPECT_NEAR(ground.heights[320], 7.0f, 1.2f);
    // Near the end of the ground the first layer is thinner than the 7 px or so in the middle.
    EXPECT_LT(ground.heights[0], 4.5f);

    const Pile window = Pile::new_window(100, 200, 600, window_pile_seed(42));
    EXPECT_GT(window.capacities[100], 20.0f);
    EXPECT_LT(window.capacities[0], 12.0f);
    EXPECT_EQ(window.snow(), 0.0f);

    EXPECT_EQ(IconCap({10, 10, 58, 58}).cap_pile.heights.size(), 16u);
    const IconCap wide({0, 0, 100, 40});
    EXPECT_FLOAT_EQ(wide.cap_pile.width, 42.0f);
    // The narrower cap sits in the middle of the icon: 29 + 42 / 2 = 50.
    EXPECT_FLOAT_EQ(wide.cap_pile.x0, 29.0f);

    // Widths that make no sense still give one column, so code that takes size() - 1 or clamps to
    // the last column keeps working.
    for (const float width : {-5.0f, 0.0f, 1.0f, no_number}) {
        EXPECT_EQ(Pile::new_ground(0, 0, width, true).heights.size(), 1u);
        EXPECT_EQ(Pile::new_window(0, 0, width, 1).heights.size(), 1u);
    }
}

TEST(Pile, SurfaceRunsBetweenColumnsAndEndsWithThePile) {
    Pile pile = Pile::new_ground(100, 500, 9, false);
    pile.heights = {2, 6, 10};
    // The centres are at 101.5, 104.5 and 107.5, so x = 103 lies between depths 2 and 6: 500 - 4 =
    // 496.
    EXPECT_FLOAT_EQ(*pile.height_at(103), 496);  // half way between two centres
    // The right end still belongs to the pile and has the depth of the last column.
    EXPECT_FLOAT_EQ(*pile.height_at(109), 490);
    EXPECT_FALSE(pile.height_at(109.01f));
    EXPECT_FALSE(pile.height_at(99.99f));
    EXPECT_FALSE(pile.height_at(no_number));
    pile.blocked[1] = 1;
    // 103 is the first x of the blocked middle column, so the bare line counts there. Just left of
    // it, at 102.9, the surface still slopes towards that column's stored depth of 6.
    EXPECT_FLOAT_EQ(*pile.height_at(103), 500);
    EXPECT_FLOAT_EQ(*pile.height_at(102.9f), 500 - (2 + 4 * (2.9f / 3 - 0.5f)));
}

TEST(Pile, AFlakeSpreadsOverItsNeighbours) {
    Pile ground = Pile::new_ground(0, 100, 300, false);
    ground.blocked[1] = 1;
    ground.deposit(0, 1);
    // The share of 0.75 for the blocked column is lost, and the columns behind it still get
    // theirs.
    EXPECT_EQ((std::vector<float>(ground.heights.begin(), ground.heights.begin() + 5)),
              (std::vector<float>{1, 0, 0.45f, 0.2f, 0}));

    // From half the full speed on, the wind lays it one column farther.
    for (const auto& [wind, middle] : {std::pair{70.0f, 50}, {80.0f, 51}, {-80.0f, 49}, {no_number, 50}}) {
        Pile taskbar = Pile::new_taskbar(0, 100, 300);
        taskbar.deposit_on_taskbar(50, 1, wind, 0.45f);
        const auto most = std::max_element(taskbar.heights.begin(), taskbar.heights.end());
        EXPECT_EQ(most - taskbar.heights.begin(), middle) << wind;
    }
    for (const float amount : {no_number, -1.0f, std::numeric_limits<float>::infinity()}) {
        Pile window = Pile::new_window(0, 100, 300, 1);
        window.deposit_on_window(50, amount, 0, 0.45f);
        EXPECT_EQ(window.snow(), 0.0f);
    }
}

TEST(Pile, SteepSnowSlidesUntilItRests) {
    Pile pile = Pile::new_ledge(0, 0, 6, 9);
    pile.capacities = {9, 9};
    pile.heights = {5, 1};
    pile.unsettled = true;
    pile.relax_slopes();
    // The difference of 4 is 3 above what may stand; 30% of that, 0.9, changes columns.
    EXPECT_FLOAT_EQ(pile.heights[0], 4.1f);
    EXPECT_FLOAT_EQ(pile.heights[1], 1.9f);
    EXPECT_TRUE(pile.unsettled);
    // Each pass leaves 40% of the excess: 3, 1.2, 0.48 and so on. Six passes in all are enough to
    // clear `unsettled`, so 20 leave a wide margin.
    for (int i = 0; i < 20; ++i) pile.relax_slopes();
    EXPECT_FALSE(pile.unsettled);
    EXPECT_NEAR(pile.heights[0] - pile.heights[1], 1.0f, 0.1f);
}

TEST(Pile, LongSnowfallLevelsOffOnWindowsAndTaskbars) {
    Pile window = Pile::new_window(0, 0, 900, window_pile_seed(7));
    Pile taskbar = Pile::new_taskbar(0, 0, 900);
    Pile deep_window = window;
    Pile deep_taskbar = taskbar;
    for (Pile* pile : {&deep_window, &deep_taskbar}) pile->set_depth_scale(1.6f);
    float earlier[2]{};
    for (int minute = 0; minute < 150; ++minute) {
        // Taken before the snow of minute 120 falls, so the comparison at the end covers the last
        // 30 minutes.
        if (minute == 120) earlier[0] = window.snow(), earlier[1] = taskbar.snow();
        for (int tick = 0; tick < 60 * 10; ++tick) {
            if (tick % 4 == 0) {
                // Within a minute this hits every fourth column twice; the minute's 131 shifts the
                // pattern, so four minutes reach all 300.
                const int column = (minute * 131 + tick * 17) % 300;
                for (Pile* pile : {&window, &deep_window}) pile->deposit_on_window(column, 1.2f, 18, 0.45f);
                for (Pile* pile : {&taskbar, &deep_taskbar}) pile->deposit_on_taskbar(column, 1.2f, 18, 0.45f);
            }
            for (Pile* pile : {&window, &deep_window}) pile->update(0.1f, 18);
            for (Pile* pile : {&taskbar, &deep_taskbar}) pile->update_drift(0.1f, 18, {}, {}, {});
        }
        expect_sound(window);
        expect_sound(taskbar);
    }
    EXPECT_NEAR(window.snow(), earlier[0], 0.03f * earlier[0]);
    EXPECT_NEAR(taskbar.snow(), earlier[1], 0.03f * earlier[1]);
    // An average of more than 3 px a column, so a pile that stays level because it is nearly bare
    // doesn't pass.
    EXPECT_GT(window.snow(), 300 * 3.0f);
    EXPECT_GT(taskbar.snow(), 300 * 3.0f);
    // The depth factor is 1.6, but the snow only has to be 1.3 times as deep, as melting and
    // smoothing also shape the balance.
    EXPECT_GT(deep_window.snow(), 1.3f * window.snow());
    EXPECT_GT(deep_taskbar.snow(), 1.2f * taskbar.snow());
}

TEST(Pile, WindCarriesTaskbarSnowToItsEnd) {
    for (const float wind : {-150.0f, 150.0f}) {
        Pile pile = Pile::new_taskbar(0, 0, 600);
        std::fill(pile.heights.begin(), pile.heights.end(), 4.0f);
        for (int i = 0; i < 600; ++i) pile.update_drift(0.05f, wind, {}, {}, {});
        expect_sound(pile);
        const auto half = pile.heights.begin() + 100;
        const float left = std::accumulate(pile.heights.begin(), half, 0.0f);
        const float right = std::accumulate(half, pile.heights.end(), 0.0f);
        // Multiplying by the wind turns the sign for the leftward case, so one check covers both
        // directions.
        EXPECT_GT((right - left) * wind, 0.0f);
    }
}

TEST(Pile, MovedSurfaceKeepsTheSnowInPlace) {
    Pile pile = Pile::new_window(100, 50, 300, 3);
    for (size_t i = 0; i < 100; ++i)
        pile.heights[i] = std::min(2.0f + 0.05f * static_cast<float>(i), pile.capacities[i]);
    // Set before the move, so the ceiling of 36 below shows that the factor survives it: 24 * 1.5.
    pile.set_depth_scale(1.5f);
    const Pile before = pile;
    const std::vector<ShedSnow> shed = pile.shed_outside(130, 60, 300);
    // The left end moves by 30 px, so the ten columns there lose their surface. They are reported
    // at their old place, the first with its centre at 101.5 and y 50.
    ASSERT_EQ(shed.size(), 10u);
    EXPECT_FLOAT_EQ(shed[0].x, 101.5f);
    EXPECT_FLOAT_EQ(shed[0].y, 50);
    // Column 40 of the new pile and column 50 of the old both have their centre at x = 251.5. The
    // last ten columns are new and start bare.
    EXPECT_FLOAT_EQ(pile.heights[40], before.heights[50]);
    EXPECT_EQ(pile.heights[99], 0.0f);
    EXPECT_FLOAT_EQ(pile.ceiling, 36);
    expect_sound(pile);
}

TEST(Pile, APlowCutsAndPushesAhead) {
    Pile pile = Pile::new_ground(0, 100, 300, false);
    pile.heights[50] = 20;
    std::vector<PileHit> hits;
    // Column 50 covers 150 to 153, so the line meets only this one. It loses 0.45 * 20 = 9 px,
    // which is also the most a single cut may take.
    EXPECT_FLOAT_EQ(pile.cut_along(150, 95, 152.9f, 95, 1, 1, hits), 9);
    ASSERT_EQ(hits.size(), 1u);
    EXPECT_FLOAT_EQ(hits[0].y, 80);
    EXPECT_FLOAT_EQ(pile.heights[50], 11);
    EXPECT_FLOAT_EQ(pile.heights[51], 0);
    // Of the 9 px, 80% is pushed on, which is 7.2; column 51 is skipped and 52 takes 40% of it.
    EXPECT_FLOAT_EQ(pile.heights[52], 0.4f * 7.2f);
    EXPECT_EQ(pile.cut_along(400, 95, 500, 95, 1, 1, hits), 0.0f);
}

TEST(Pile, WhatAFigureTakesFromItsPieceIsGone) {
    Pile pile = Pile::new_ground(0, 1000, 900, true);
    Pile piece = pile_segment_copy(pile, 200, 80, 1.5f);
    EXPECT_NEAR(*piece.height_at(200) * 1.5f, *pile.height_at(300), 1.5f);
    const std::vector<float> before = piece.heights;
    const float deep = pile.heights[100];
    // These ten columns cover 180 to 210 in the figure's frame, so 270 to 315 in the world, which
    // are columns 90 to 104 of the pile.
    for (size_t i = 20; i < 30; ++i) piece.heights[i] *= 0.5f;
    shrink_pile_to(pile, before, piece, 1.5f);
    EXPECT_LT(pile.heights[95], 0.6f * deep);
    // Column 50 lies left of the piece, which begins at 180 in the world, so it must equal that of
    // a pile built anew with the same arguments.
    EXPECT_FLOAT_EQ(pile.heights[50], Pile::new_ground(0, 1000, 900, true).heights[50]);
    expect_sound(pile);
}
