/*
 * Takes icicles through growing, dripping, falling and being hit, with one window above another
 * over a single strip. Lengths and gaps are random, so the checks rest on bounds and counts, or
 * the test sets the lengths itself.
 */
#include "world/weather/icicles.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

namespace {

constexpr WindowHandle upper = 1;
constexpr WindowHandle lower = 2;
const std::vector<WindowRect> windows{{upper, 0, 0, 600, 100}, {lower, 0, 600, 600, 700}};
const std::vector<MonitorStrip> strips{{.x0 = 0, .y0 = 0, .x1 = 1000, .y1 = 1000, .ground = 1000}};

IcicleField field_with_row() {
    IcicleField field;
    grow_icicle_row(field, upper, 600);
    // The sync counts 60 s as one step of 0.25 s; it also records the window's position, which
    // knock_icicles needs.
    sync_icicle_windows(field, 60, {{upper, 0, 100}});
    return field;
}

// Supplies the strips, so a test gives only the point and the radius.
std::vector<Vec2> knock_icicles(IcicleField& field, float x, float y, float radius) {
    return ::knock_icicles(field, x, y, radius, strips);
}

}  // namespace

TEST(Icicles, HangInOneRowUnderWideWindowsOnly) {
    IcicleField field;
    grow_icicle_row(field, upper, 99);
    EXPECT_TRUE(field.rows.empty());
    grow_icicle_row(field, upper, 100);
    const size_t count = field.rows.at(upper).size();
    EXPECT_GE(count, 1u);
    // The row's first icicle is at 16 px or more, so the free stretch up to 94 is at most 78 px
    // and gets nothing new.
    grow_icicle_row(field, upper, 110);
    EXPECT_EQ(field.rows.at(upper).size(), count);

    // The part by which a window grows gets its own, which begin small.
    grow_icicle_row(field, upper, 2000);
    const std::vector<Icicle>& row = field.rows.at(upper);
    EXPECT_GT(row.back().x, 1850);
    for (size_t i = count; i < row.size(); ++i) {
        EXPECT_GT(row[i].x, row[i - 1].x);
        EXPECT_EQ(row[i].length, 0);
    }
}

TEST(Icicles, LongOnesDripWhileTheirWindowIsThere) {
    IcicleField field = field_with_row();
    std::vector<Icicle>& row = field.rows.at(upper);
    row.assign(200, row.front());
    for (Icicle& icicle : row) icicle.length = icicle.max_length = 20;
    // 30 s outlast the longest timer and phase, so only the missing window keeps drops away.
    for (int i = 0; i < 300; ++i) sync_icicle_windows(field, 0.1f, {});
    EXPECT_TRUE(field.drips.empty());
    for (int i = 0; i < 300; ++i) sync_icicle_windows(field, 0.1f, {{upper, 0, 100}});
    EXPECT_EQ(field.drips.size(), 80u);
    // Exactly 16.5 px is not enough, for only longer ones drip.
    for (Icicle& icicle : row) icicle.length = icicle.max_length = 16.5f;
    field.drips.clear();
    for (int i = 0; i < 300; ++i) sync_icicle_windows(field, 0.1f, {{upper, 0, 100}});
    EXPECT_TRUE(field.drips.empty());
}

// However fast it has become, an icicle breaks on the window below and not behind it.
TEST(Icicles, FallOnTheNextSurface) {
    for (const float step : {0.01f, 1.0f / 35.0f, 0.1f}) {
        IcicleField field = field_with_row();
        remove_window_icicles(field, upper, 0, 100);
        field.falling.resize(1);
        FallingIcicle& icicle = field.falling.front();
        icicle.x = 300;
        icicle.vx = 0;
        std::vector<Particle> particles;
        for (int i = 0; i < 500 && !field.falling.empty(); ++i) {
            update_falling_icicles(field, step, 1000, particles, windows, strips);
        }
        ASSERT_EQ(particles.size(), 6u);
        // Chips start 2 px above the lower window's top at 600. With steps of 0.1 s the tip covers
        // over 80 px at once there, far more than the 16 px of landing depth.
        for (const Particle& chip : particles) EXPECT_NEAR(chip.y, 598, 6) << step;
    }
}

TEST(Icicles, BreakWhereTheyAreHit) {
    IcicleField field = field_with_row();
    const std::vector<Icicle> before = field.rows.at(upper);
    const std::vector<Vec2> hits = knock_icicles(field, 300, 105, 60);
    const auto near = std::count_if(before.begin(), before.end(), [](const Icicle& icicle) {
        return icicle.x > 240 && icicle.x < 360 && icicle.length > 3;
    });
    // Half an icicle's width adds to the radius, so one just beyond 60 px may break too.
    EXPECT_GE(static_cast<std::ptrdiff_t>(hits.size()), near);
    EXPECT_EQ(field.falling.size(), hits.size());
    for (const FallingIcicle& icicle : field.falling) {
        const float dx = icicle.x - 300;
        EXPECT_TRUE(std::fabs(dx) <= 0.5f || dx * icicle.vx > 0) << "flies away from the hit";
    }
    EXPECT_TRUE(knock_icicles(field, 300, 105, 0).empty());

    // Their places stay empty for a while, then they grow again.
    const auto hanging = [&field] {
        return std::ranges::count_if(field.rows.at(upper), [](const Icicle& icicle) { return icicle.length > 3; });
    };
    const auto all = static_cast<std::ptrdiff_t>(before.size());
    const auto broken = static_cast<std::ptrdiff_t>(hits.size());
    // 15 s are less than the shortest rest of 20 s, so nothing has come back yet.
    for (int i = 0; i < 60; ++i) sync_icicle_windows(field, 0.25f, {});
    EXPECT_EQ(hanging(), all - broken);
    // 150 s more cover the longest rest of 90 s and the growth past 3 px.
    for (int i = 0; i < 600; ++i) sync_icicle_windows(field, 0.25f, {});
    EXPECT_EQ(hanging(), all);
}
