/*
 * Checks the drawing of particles, frost and figure sprites on small frames, and the lookup tables
 * against the functions they replace. Each drawing test paints into a fresh frame and then reads
 * single pixels or counts covered ones. The frost cases share one hand-made layer, whose edges are
 * placed so that neighbouring pixels fall on either side of a thaw cell or of the last used row.
 */
#include "draw/sprites.h"
#include "draw/figure_scratch.h"
#include "draw/particle_sprite.h"
#include "draw/tables.h"
#include "draw/test_frame.h"

#include "base/num.h"

#include <gtest/gtest.h>

#include <cmath>

namespace {

// Only an alpha above 100 counts, which leaves out faint edge pixels.
int covered(const TestFrame& frame) {
    return static_cast<int>(
        std::count_if(frame.pixels.begin(), frame.pixels.end(), [](uint32_t pixel) { return pixel >> 24 > 100; }));
}

// Full coverage in the corner's first 20 columns of 10 rows.
FrostLayer corner_layer() {
    // At full thaw and opacity a coverage of 0.5 gives alpha 0.5 * 256 = 128, the value expected
    // below.
    FrostLayer layer{std::vector<float>(40 * 40), std::vector<uint16_t>(40), 40, 10};
    for (size_t y = 0; y < 10; ++y) {
        layer.row_extents[y] = 20;
        std::fill_n(&layer.coverage[y * 40], 20, 0.5f);
    }
    return layer;
}

}  // namespace

TEST(ParticleSprite, TurnsAndTumbles) {
    TestFrame flat(60, 60);
    TestFrame turned(60, 60);
    TestFrame edge_on(60, 60);
    TestFrame back(60, 60);
    draw_particle_sprite(flat.buffer, {30, 30}, 20.0f, 0.0f, 0.0f, 3, 4, 1.0f);
    draw_particle_sprite(turned.buffer, {30, 30}, 20.0f, 0.5f * pi, 0.0f, 3, 4, 1.0f);
    draw_particle_sprite(edge_on.buffer, {30, 30}, 20.0f, 0.0f, 0.5f * pi, 3, 4, 1.0f);
    draw_particle_sprite(back.buffer, {30, 30}, 20.0f, 0.0f, pi, 3, 4, 1.0f);
    EXPECT_GT(covered(flat), 400);
    EXPECT_NEAR(covered(turned), covered(flat), 20);
    // Seen edge on, the sprite must keep about 14% of its area instead of vanishing.
    EXPECT_NEAR(covered(edge_on), 0.14 * covered(flat), 30);
    // The stem points left, then up; the back is darker.
    const auto ink_beside = [](const TestFrame& frame, int dx, int dy) {
        int sum = 0;
        for (int i = -5; i <= 5; ++i) sum += frame.alpha(30 + 21 * dx + i * dy, 30 + 21 * dy + i * dx);
        return sum;
    };
    EXPECT_GT(ink_beside(flat, -1, 0), 100);
    EXPECT_EQ(ink_beside(flat, 1, 0), 0);
    EXPECT_GT(ink_beside(turned, 0, -1), 100);
    EXPECT_EQ(ink_beside(turned, 0, 1), 0);
    const auto green = [](uint32_t pixel) { return static_cast<double>((pixel >> 8) & 255u); };
    EXPECT_NEAR(green(back.at(36, 30)), green(flat.at(36, 30)) * 170 / 256, 3);
    release_sprites();
}

TEST(Frost, LiesInItsCornerWhereNothingThawedIt) {
    const FrostLayer layer = corner_layer();
    // Four cells of 12 px in a row, the second wiped.
    const std::vector<float> thaw{1, 0, 1, 1};
    FrostBlit blit{layer, thaw, 4, 1, {0, 0, 40, 40}, 5, 3, false, false, 1.0f, 1.0f};
    TestFrame frame(50, 50);
    lay_frost_corner(frame.buffer, blit);
    EXPECT_EQ(frame.alpha(5, 3), 128);
    EXPECT_EQ(frame.alpha(16, 12), 128);
    // Frame column 17 is screen column 12, the first of the wiped cell.
    EXPECT_EQ(frame.alpha(17, 3), 0);
    // Frame row 13 is layer row 10, the first one past the used rows.
    EXPECT_EQ(frame.alpha(5, 13), 0);

    // At the other corners the layer is mirrored, the cells stay.
    blit.mirror_x = blit.mirror_y = true;
    TestFrame mirrored(50, 50);
    lay_frost_corner(mirrored.buffer, blit);
    // This is screen pixel (39, 39), the last of the box and now texel (0, 0).
    EXPECT_EQ(mirrored.alpha(44, 42), 128);
    EXPECT_EQ(mirrored.alpha(29, 33), 128);
    // Screen column 23 still belongs to the wiped cell, though it now lies 16 texels from the
    // corner.
    EXPECT_EQ(mirrored.alpha(28, 42), 0);
    EXPECT_EQ(mirrored.alpha(44, 32), 0);

    // Twice as large on a screen with twice as many pixels, cut at the frame's edges.
    FrostBlit large{layer, thaw, 4, 1, {0, 0, 80, 80}, 0, 0, false, false, 1.0f, 2.0f};
    TestFrame small(30, 10);
    lay_frost_corner(small.buffer, large);
    // Column 23 is 11.5 world px and still in the first cell; column 24 is 12 and starts the wiped
    // one.
    EXPECT_EQ(small.alpha(23, 9), 128);
    EXPECT_EQ(small.alpha(24, 9), 0);
}

TEST(FigureSprite, IsLaidOverTheFrameAndDarkensTowardsTheFeet) {
    TestFrame sprite(10, 100, 0xFF808080);
    sprite.pixels[0] = 0;
    sprite.pixels[1] = 0x80404040;
    TestFrame frame(30, 60, 0xFF0000FF);
    // Feet at frame row 50, the band 40 px above them.
    blit_figure_sprite(frame.buffer, sprite.buffer, 5, 0, 25.0f, {.band = 20, .strength = 0.5f}, 2.0f);
    EXPECT_EQ(frame.at(4, 10), 0xFF0000FF);
    EXPECT_EQ(frame.at(5, 0), 0xFF0000FF);
    // Alpha 0x80 lets about half the blue through: 0x40 + 0x7F = 0xBF, give or take one for
    // rounding.
    EXPECT_LE(difference(frame.at(6, 0), 0xFF4040BF), 1);
    EXPECT_EQ(frame.at(7, 10), 0xFF808080);
    // Halfway down the band the grey is 128 * (1 - 0.5 * 0.25) = 112: the darkening grows with the
    // square of the way, where a straight ramp would give 96.
    EXPECT_EQ(frame.at(7, 30), 0xFF707070);
    EXPECT_EQ(frame.at(7, 50), 0xFF404040);
    // Below the feet the full darkening goes on.
    EXPECT_EQ(frame.at(7, 59), 0xFF404040);

    const std::vector<uint32_t> before = frame.pixels;
    // Just outside the frame, and at the limits of the type, where careless sums of position and
    // size would overflow.
    for (const int64_t far :
         {int64_t{-100}, int64_t{60}, std::numeric_limits<int64_t>::min(), std::numeric_limits<int64_t>::max()}) {
        blit_figure_sprite(frame.buffer, sprite.buffer, far, 0, 25.0f, {}, 2.0f);
        blit_figure_sprite(frame.buffer, sprite.buffer, 0, far > 0 ? 60 : far, 25.0f, {}, 2.0f);
    }
    EXPECT_EQ(frame.pixels, before);
}

TEST(Tables, AreCloseToWhatTheyStandFor) {
    // Covers about three turns on either side of zero, so the wrapping of negative angles is
    // tested too.
    for (float x = -20.0f; x < 20.0f; x += 0.37f) EXPECT_NEAR(table_sin(x), std::sin(x), 1e-4) << x;
    for (float x = 0.0f; x <= 1.0f; x += 0.03125f) {
        EXPECT_NEAR(table_power(PowerTable::Aurora, x), std::pow(x, 1.12f), 1e-3) << x;
        EXPECT_NEAR(table_power(PowerTable::Ember, x), std::pow(x, 1.35f), 1e-3) << x;
    }
    EXPECT_EQ(table_power(PowerTable::Spark, 1.0f), 1.0f);
    EXPECT_EQ(frost_ramp(0).premultiplied, 0u);
    EXPECT_EQ(frost_ramp(256).premultiplied, 0xFFE0F2FF);
    // Weight 22 still has the thin colour: 0.54 * 255 rounds to 138 for red, 0.94 * 255 to 240 for
    // blue.
    EXPECT_EQ(frost_ramp(22).colour.br, 138u << 16 | 240u);
}
