/*
 * Paints snow, flakes, rain and icicles into a small transparent frame and reads back where and
 * how strongly they show. `pile_of` and `flake_at` give piles of even depth and flakes of fixed
 * size, so that a test can name exact pixels. Only the comparison of the flake layers spawns
 * flakes, and it therefore sums 50 of them. Results are read as single pixels through `alpha` or
 * as the box that `painted` finds.
 */
#include "renderer/effects/weather.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <utility>
#include <vector>

namespace {

// A frame of 600 x 200 px that tells where something was painted.
struct Canvas {
    std::vector<uint32_t> pixels = std::vector<uint32_t>(600 * 200);

    PixelBuffer buffer() { return {pixels, 600, 200}; }
    int alpha(int x, int y) { return static_cast<int>(buffer().row(y)[x] >> 24); }

    // The box of what has at least this alpha.
    PixelBox painted(int least = 1) {
        // It starts inside out, so a frame with nothing painted gives an empty box; x1 and y1 lie
        // one past the last pixel.
        PixelBox box{600, 200, 0, 0};
        for (int y = 0; y < 200; ++y) {
            for (int x = 0; x < 600; ++x) {
                if (alpha(x, y) < least) continue;
                box = {std::min(box.x0, x), std::min(box.y0, y), std::max(box.x1, x + 1), std::max(box.y1, y + 1)};
            }
        }
        return box;
    }
};

Pile pile_of(Pile pile, float depth) {
    std::fill(pile.heights.begin(), pile.heights.end(), depth);
    return pile;
}

Particle flake_at(float x, float y) {
    Particle flake;
    flake.layer = 1;
    flake.x = x;
    flake.y = y;
    flake.size = 3;
    flake.alpha = 1;
    return flake;
}

}  // namespace

TEST(SnowDrawing, WindowSnowHangsOverItsEdges) {
    Canvas canvas;
    draw_window_pile(canvas.buffer(), pile_of(Pile::new_window(100, 100, 300, 5), 5), 1, 0);
    // The limit of 60 leaves out the faint parts. 100 - 4.7 = 95.3 lies in column 95 and 400 + 4.7
    // = 404.7 in column 404, so x1 is 405.
    const PixelBox box = canvas.painted(60);
    // 5 px of snow reach out 4.7 px at each end; lip and shadow lie below the edge.
    EXPECT_EQ(box.x0, 95);
    EXPECT_EQ(box.x1, 405);
    EXPECT_GT(canvas.alpha(110, 95), 200);
    EXPECT_EQ(canvas.alpha(110, 94), 0);
    EXPECT_GT(box.y1, 101);
    EXPECT_LE(box.y1, 106);
}

TEST(SnowDrawing, NothingLiesUnderAnotherWindow) {
    Pile pile = pile_of(Pile::new_window(100, 100, 300, 5), 5);
    std::fill(pile.blocked.begin() + 30, pile.blocked.begin() + 40, uint8_t{1});
    Canvas canvas;
    draw_window_pile(canvas.buffer(), pile, 1, 0);
    EXPECT_GT(canvas.alpha(180, 98), 200);
    // With columns 3 px wide, the blocked ones run from 100 + 30 * 3 = 190 to 100 + 40 * 3 = 220;
    // one pixel at either end is left out.
    for (int x = 191; x < 219; ++x) EXPECT_EQ(canvas.alpha(x, 98), 0) << x;
}

TEST(SnowDrawing, GroundSnowStandsOnItsLine) {
    // At 1.5 the pile is made 600 / 1.5 = 400 wide, so it still fills the frame; its top lands at
    // 112 * 1.5 = 168 and its line at 180.
    for (const float scale : {1.0f, 1.5f}) {
        Canvas canvas;
        draw_ground_pile(canvas.buffer(), pile_of(Pile::new_ground(0, 120, 600 / scale, true), 8), scale, 0);
        EXPECT_EQ(canvas.painted(200),
                  (PixelBox{0, static_cast<int>(112 * scale), 600, static_cast<int>(120 * scale)}));
    }
}

TEST(SnowDrawing, ThereIsNoneWhereItCantBeSeen) {
    Canvas canvas;
    draw_window_pile(canvas.buffer(), pile_of(Pile::new_window(100, 100, 300, 5), 0.07f), 1, 0);
    draw_window_pile(canvas.buffer(), pile_of(Pile::new_window(100, 0, 300, 5), 5), 1, 0);
    draw_ground_pile(canvas.buffer(), pile_of(Pile::new_ground(0, 120, 600, true), 0.14f), 1, 0);
    // 0.34 is just below the 0.35 at which `draw_icon_cap` begins to paint.
    draw_icon_cap(canvas.buffer(), pile_of(Pile::new_ledge(100, 100, 48, 9), 0.34f), 1);
    EXPECT_TRUE(canvas.painted().empty());
}

// A monitor is unplugged while windows still hang where it was.
TEST(IcicleDrawing, KeptPicturesStayInsideOfASmallerFrame) {
    Icicle icicle;
    icicle.length = 20;
    icicle.width = 6;
    Canvas canvas;
    draw_window_icicle(canvas.buffer(), icicle, {300, 150}, 1);
    EXPECT_FALSE(canvas.painted().empty());
    std::fill(canvas.pixels.begin(), canvas.pixels.end(), 0u);
    // The same icicle at the same place, with only 155 rows: its tip would come to about 150 + 20
    // = 170, so the paint has to stop at the last row.
    draw_window_icicle({canvas.pixels, 600, 155}, icicle, {300, 150}, 1);
    EXPECT_EQ(canvas.painted().y1, 155);
}

TEST(FlakeDrawing, WindowsHideWhatLiesBehind) {
    ParticlePassContext pass;
    pass.behind = {{100, 50, 300, 150}};
    struct Case {
        const char* what;
        float x;
        bool burst;
        bool left_half;
        bool right_half;
    };
    // The window starts at column 100, so a flake centred there keeps its left half and loses the
    // right one; a thrown flake is painted in front of the window.
    for (const Case& each : {Case{"inside", 200, false, false, false}, Case{"at the edge", 100, false, true, false},
                             Case{"outside", 60, false, true, true}, Case{"thrown", 200, true, true, true}}) {
        Canvas canvas;
        Particle flake = flake_at(each.x, 100);
        flake.burst = each.burst;
        draw_weather_particle(canvas.buffer(), flake, 1, 0, pass);
        EXPECT_EQ(canvas.alpha(static_cast<int>(each.x) - 1, 100) > 0, each.left_half) << each.what;
        EXPECT_EQ(canvas.alpha(static_cast<int>(each.x), 100) > 0, each.right_half) << each.what;
    }
}

TEST(FlakeDrawing, NearOnesAreLargerFasterAndSharper) {
    float last_size = 0;
    float last_speed = 0;
    int64_t last_blur = 600 * 200;
    for (uint8_t layer = 0; layer < 3; ++layer) {
        float size = 0;
        float speed = 0;
        for (int i = 0; i < 50; ++i) {
            const Particle flake = spawn_snowflake(layer, 300, 100, false, 1, 1);
            size += flake.size;
            speed += flake.vy;
        }
        // `exchange` hands back the sum of the layer before and stores this one for the next
        // round.
        EXPECT_GT(size, std::exchange(last_size, size));
        EXPECT_GT(speed, std::exchange(last_speed, speed));

        // One as large as the others covers less.
        Particle flake = flake_at(300, 100);
        flake.layer = layer;
        Canvas canvas;
        draw_weather_particle(canvas.buffer(), flake, 1, 0, {});
        const int64_t blur = std::ssize(canvas.pixels) - std::ranges::count(canvas.pixels, 0u);
        EXPECT_LT(blur, std::exchange(last_blur, blur));
    }
}

TEST(FlakeDrawing, FadesBesideTheActiveWindow) {
    const auto strength = [](float x, bool keep_clear) {
        ParticlePassContext pass;
        if (keep_clear) pass.keep_clear = Rect{100, 50, 300, 150};
        Canvas canvas;
        draw_weather_particle(canvas.buffer(), flake_at(x, 100), 1, 0, pass);
        return canvas.alpha(static_cast<int>(x), 100);
    };
    // The fade is 12 px wide: at 88 it has not begun, at 94 half of the flake's strength is left,
    // and inside the window nothing is.
    EXPECT_EQ(strength(88, true), strength(88, false));
    EXPECT_NEAR(strength(94, true), strength(94, false) / 2, 3);
    EXPECT_EQ(strength(101, true), 0);
}

TEST(RainDrawing, WindSlantsTheDrop) {
    Particle drop = flake_at(300, 150);
    drop.kind = ParticleKind::RainDrop;
    drop.size = 30;
    drop.vy = 500;
    Canvas calm;
    draw_weather_particle(calm.buffer(), drop, 1, 0, {});
    Canvas windy;
    draw_weather_particle(windy.buffer(), drop, 1, 150, {});
    // The drop's place is its lower end: the streak reaches up from row 150 and grows fainter on
    // the way. Wind with a positive sign leaves the upper end further left.
    EXPECT_GT(calm.painted().x0, windy.painted().x0 + 3);
    EXPECT_GT(calm.alpha(299, 147), calm.alpha(299, 130));
    EXPECT_NEAR(calm.painted().y1, 151, 1);
}
