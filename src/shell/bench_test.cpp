/*
 * Compares both texts letter by letter, first for an empty run and then for sums that give short
 * decimals.
 */
#include "shell/bench.h"

#include <gtest/gtest.h>

TEST(Bench, ReportsInOneLine) {
    const PresentBench none;
    // With no frames each average must be a plain 0, and the line still valid JSON.
    EXPECT_EQ(bench_report(none, {}, 2, 0),
              "{\"secs\":2.000,\"frames\":0,\"avg_fps\":0.00,\"cpu_pct_one_core\":0.00,\"peak_frame_ms\":0.000,"
              "\"avg_update_ms\":0.000,\"avg_render_ms\":0.000,\"avg_present_ms\":0.000,\"dirty_pct\":0.00,"
              "\"idle_level_histogram\":[0,0,0]}\n");

    PresentBench present;
    present.cpu_start = 10'000'000;
    // 70 presents in 2 s make 35 per second. The render side has 100 frames, so an average over
    // the wrong count would show.
    present.presents = 70;
    present.present_ns = 35'000'000;
    present.copy_ns = 7'000'000;
    present.update_ns = 28'000'000;
    present.dirty_pixels = 1;
    // One of three pixels checks the rounding to 33.33.
    present.window_pixels = 3;
    present.peak_frame_ms = 4.5;
    RenderBench render{.frames = 100,
                       .update_ns = 50'000'000,
                       .render_ns = 200'000'000,
                       .last_frame_ns = 0,
                       .dirty_tiles = 1,
                       .tiles = 8,
                       .levels = {90, 10, 4},
                       .stages = {}};
    // 1'000'000 ns over 100 frames are 0.01 ms each.
    render.stages.fx = 1'000'000;
    EXPECT_EQ(bench_report(present, render, 2, 12'500'000),
              "{\"secs\":2.000,\"frames\":70,\"avg_fps\":35.00,\"cpu_pct_one_core\":12.50,\"peak_frame_ms\":4.500,"
              "\"avg_update_ms\":0.500,\"avg_render_ms\":2.000,\"avg_present_ms\":0.500,\"dirty_pct\":12.50,"
              "\"idle_level_histogram\":[90,10,4]}\n");
    EXPECT_EQ(bench_diagnostics(present, render),
              "copy_ms=0.100 ulw_ms=0.400 bbox_pct=33.33% | clear=0.000 snow=0.000 piles=0.000 chars=0.000 pets=0.000 "
              "fx=0.010\n");
}
