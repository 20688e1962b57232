/*
 * Runs every drawing function in two tables through the same checks, using random but repeatable
 * numbers. The checks compare the grouped form with the plain one, look for a dirty mark under
 * each changed pixel, and feed in values and buffers that must draw nothing. Further tests pin
 * down single pixels of known shapes, the direction of the light and the order of corners. A shape
 * added to a table is covered by the general checks without more code.
 */
#include "draw/shapes.h"
#include "base/num.h"
#include "draw/dirty_tiles.h"
#include "draw/discs.h"
#include "draw/face_parts.h"
#include "draw/glow.h"
#include "draw/glow_digits.h"
#include "draw/hanging_icicle.h"
#include "draw/ice_hole.h"
#include "draw/item_icon.h"
#include "draw/lines.h"
#include "draw/outlines.h"
#include "draw/particle_sprite.h"
#include "draw/pixel_font.h"
#include "draw/shaded.h"
#include "draw/star_icon.h"
#include "draw/test_frame.h"

#include <gtest/gtest.h>

#include <functional>
#include <limits>
#include <random>

namespace {

constexpr Rgb red{0.9f, 0.2f, 0.1f};
constexpr ShadeColors fur{{1.0f, 0.8f, 0.5f}, {0.4f, 0.2f, 0.1f}};
constexpr EyeStyle eye{true, red, 2.2f, 2.6f, {}, 1.3f, {}, {}};

// Numbers for one shape: a place, lengths of some px, an angle, an alpha.
struct Numbers {
    // Where the shape sits: its centre, one end or a corner, depending on the entry.
    Vec2 place;
    // The second end or opposite corner of shapes that have one; the open and the lidded eye take
    // it as their seventh argument.
    Vec2 other;
    // What a and b stand for changes with the entry: radii, half sizes, line widths or, for the
    // eyes, an alpha.
    float a;
    float b;
    float angle;
    float alpha;
};

using Shape = std::function<void(const PixelBuffer&, const Numbers&)>;

// The name appears in failure messages; the function maps the common numbers to the arguments of
// one drawing call.
struct NamedShape {
    const char* name;
    Shape draw;
};

// Filled eight pixels at once.
const std::vector<NamedShape> fast_shapes{
    {"soft disc", [](auto& t, auto& n) { fill_soft_disc(t, n.place, n.a, red, n.alpha); }},
    {"disc", [](auto& t, auto& n) { fill_disc(t, n.place, n.a, red, n.alpha); }},
    {"glow", [](auto& t, auto& n) { draw_glow(t, n.place, n.a, red, n.alpha, 0.4f); }},
    {"sparkle", [](auto& t, auto& n) { draw_sparkle(t, n.place, n.a, n.alpha, n.angle); }},
    {"line", [](auto& t, auto& n) { draw_line(t, n.place, n.other, n.a, red, n.alpha); }},
    {"tapered capsule",
     [](auto& t, auto& n) { draw_tapered_capsule(t, n.place, n.other, n.a, n.b, red, 0.1f, n.alpha); }},
    {"triangle",
     [](auto& t, auto& n) {
         // The third corner takes its x from one point and its y from the other, which makes a
         // right-angled triangle. Its corners run either way round, depending on where the points
         // lie.
         fill_triangle(t, n.place, n.other, {n.other.x, n.place.y}, red, n.alpha);
     }},
    {"box", [](auto& t, auto& n) { fill_round_rect(t, n.place, n.a, n.b, 2.0f, red, n.alpha); }},
    {"turned box",
     [](auto& t, auto& n) { fill_rotated_round_rect(t, n.place, n.a, n.b, 2.0f, n.angle, n.place, red, n.alpha); }},
    {"shaded capsule", [](auto& t, auto& n) { fill_shaded_capsule(t, n.place, n.a, n.other, n.b, fur, n.alpha); }},
    {"shaded ellipse", [](auto& t, auto& n) { fill_shaded_ellipse(t, n.place, n.a, n.b, n.angle, fur, n.alpha); }},
    {"shaded box",
     [](auto& t, auto& n) { fill_shaded_round_box(t, n.place, n.a, n.b, 3.0f, n.angle, n.place, fur, n.alpha); }},
    {"ellipse outline", [](auto& t, auto& n) { stroke_ellipse(t, n.place, n.a, n.b, 1.5f, red, n.alpha); }},
    {"fan",
     [](auto& t, auto& n) {
         // The sign of the angle picks the side, so random numbers try both halves.
         const float side = n.angle < 0 ? -1.0f : 1.0f;
         // The outer radius is a + b, which keeps it beyond the inner one for positive b.
         fill_shape(t, Fan{n.place, side, 0.8f, n.a, n.a + n.b, 3, -0.6f, 0.7f, 0.14f, n.alpha}, fur);
     }},
    {"quad",
     [](auto& t, auto& n) {
         // An upright rectangle between two opposite corners. The corners are listed around its
         // outline, as a convex shape needs, and their direction flips when the points change
         // sides.
         fill_shaded_quad(t, {{n.place, {n.other.x, n.place.y}, n.other, {n.place.x, n.other.y}}}, fur, n.alpha);
     }},
};

// Everything else.
const std::vector<NamedShape> other_shapes{
    {"heart", [](auto& t, auto& n) { draw_heart(t, n.place, n.a, n.alpha); }},
    {"glow digit", [](auto& t, auto& n) { draw_glow_digit(t, '8', n.place, n.a, n.b, 1.0f, n.alpha); }},
    {"carrot", [](auto& t, auto& n) { draw_carrot(t, n.place, 3 * n.a, n.b, n.angle, 1.0f, n.alpha); }},
    {"wood stick", [](auto& t, auto& n) { draw_wood_stick(t, n.place, n.a, n.other, n.b, 1.0f); }},
    {"candy stick", [](auto& t, auto& n) { draw_candy_stick(t, n.place, n.other, n.a, 2.2f, 1.0f); }},
    {"icicle", [](auto& t, auto& n) { draw_hanging_icicle(t, n.place, 3 * n.a, n.b, 1.0f); }},
    {"eye", [](auto& t, auto& n) { draw_eye(t, n.place, eye, EyeType::Open, -1.0f, n.other, 0, 1, 1, n.a); }},
    {"lidded eye", [](auto& t, auto& n) { draw_eye(t, n.place, eye, EyeType::Grumpy, -1.0f, n.other, 0, 1, 1, n.a); }},
    {"spiral eye", [](auto& t, auto& n) { draw_eye(t, n.place, eye, EyeType::Spiral, -1.0f, {}, n.b, 1, 1, n.a); }},
    {"shadow", [](auto& t, auto& n) { draw_ground_shadow(t, n.place, n.a, 1.0f, n.b); }},
    {"icon", [](auto& t, auto& n) { draw_item_icon(t, n.place, 12, 1, n.alpha, 0.2f * n.a); }},
    {"star", [](auto& t, auto& n) { draw_star_icon(t, n.place, 0.1f * n.a, n.alpha); }},
    {"ice hole", [](auto& t, auto& n) { draw_ice_hole(t, n.place, n.a, n.b, 0.6f, 0, 0.5f, 0, n.alpha, 1.0f); }},
    {"leaf", [](auto& t, auto& n) { draw_particle_sprite(t, n.place, n.a, n.angle, n.b, 1, 3, n.alpha); }},
    {"small text", [](auto& t, auto& n) { draw_text(t, "gA%", n.place, 0.2f * n.a, 1.0f, red, n.alpha); }},
    {"large text", [](auto& t, auto& n) { draw_text(t, "gA%", n.place, 0.2f * n.a, 2.0f, red, n.alpha); }},
    {"huge text", [](auto& t, auto& n) { draw_text(t, "gA", n.place, 12.0f + n.a, 2.0f, red, n.alpha); }},
};

// Works on a copy, so the table of fast shapes stays as it is for the test that uses it alone.
std::vector<NamedShape> everything() {
    std::vector<NamedShape> all = fast_shapes;
    all.insert(all.end(), other_shapes.begin(), other_shapes.end());
    return all;
}

// Places reach 10 px beyond the frame on all sides, so that many shapes are cut by an edge, and
// alphas go a little above 1. The braces are evaluated from left to right, so a seed gives the
// same numbers on each run of a build.
Numbers any_numbers(std::mt19937& random, float width, float height) {
    const auto between = [&](float low, float high) { return std::uniform_real_distribution(low, high)(random); };
    const auto place = [&] { return Vec2{between(-10.0f, width + 10.0f), between(-10.0f, height + 10.0f)}; };
    return {place(), place(), between(0.3f, 16.0f), between(0.3f, 16.0f), between(-7.0f, 7.0f), between(0.01f, 1.1f)};
}

}  // namespace

// Buffers below eight pixels of width are filled one pixel at a time, so strips of a picture show the plain form.
TEST(Shapes, EightPixelsAtOnceLookLikeOneAtATime) {
    constexpr int width = 70;
    constexpr int height = 40;
    // Seven is one less than a group, and ten such strips make up the width of 70 exactly. On a
    // processor without AVX2 both drawings use the plain form and the test compares it with
    // itself.
    constexpr int strip_width = 7;
    std::mt19937 random(1);
    for (const NamedShape& shape : fast_shapes) {
        for (int round = 0; round < 200; ++round) {
            const Numbers numbers = any_numbers(random, width, height);
            // Even rounds draw on an empty frame, odd ones over an opaque colour, since blending
            // takes different values from below in each case. The strip must start out the same.
            TestFrame picture(width, height, round % 2 == 0 ? 0 : 0xFF406080);
            shape.draw(picture.buffer, numbers);
            for (int left = 0; left < width; left += strip_width) {
                TestFrame strip(strip_width, height, round % 2 == 0 ? 0 : 0xFF406080);
                Numbers moved = numbers;
                // Moving the shape left by the strip's offset puts column x of the strip where
                // column left + x of the picture is. Both points have to move, or lines and
                // triangles would change their form.
                moved.place.x -= static_cast<float>(left);
                moved.other.x -= static_cast<float>(left);
                shape.draw(strip.buffer, moved);
                for (int y = 0; y < height; ++y) {
                    for (int x = 0; x < strip_width; ++x) {
                        // One step of difference is allowed, because the moved coordinates round
                        // differently in float.
                        ASSERT_LE(difference(picture.at(left + x, y), strip.at(x, y)), 1)
                            << shape.name << " " << round << " at " << left + x << ", " << y;
                    }
                }
            }
        }
    }
}

TEST(Shapes, EveryChangedPixelIsMarked) {
    std::mt19937 random(2);
    for (const NamedShape& shape : everything()) {
        // Guards against a test that passes because nothing was painted: at least one of the 60
        // rounds must leave a pixel.
        bool drawn = false;
        for (int round = 0; round < 60; ++round) {
            TestFrame frame(150, 90);
            DirtyTiles tiles(150, 90);
            // Begins without marks, so that those found later come from this shape.
            tiles.clear();
            {
                // The target lives just as long as the drawing and is gone before the marks are
                // read.
                const FrameTarget target(frame.buffer, tiles);
                shape.draw(frame.buffer, any_numbers(random, 150, 90));
            }
            for (int y = 0; y < 90; ++y) {
                for (int x = 0; x < 150; ++x) {
                    if (frame.at(x, y) == 0) continue;
                    drawn = true;
                    // Tiles are 16 px square, counted row by row and kept 64 to a word. With 10
                    // columns, pixel (100, 40) is in tile 2 * 10 + 6 = 26, which is bit 26 of word
                    // 0.
                    const auto tile = static_cast<size_t>(y / 16 * tiles.columns + x / 16);
                    // Tests one direction only: a changed pixel needs a mark, while a marked tile
                    // without changes is allowed.
                    ASSERT_TRUE((tiles.words[tile / 64] >> (tile % 64)) & 1) << shape.name << " at " << x << ", " << y;
                }
            }
        }
        EXPECT_TRUE(drawn) << shape.name;
    }
}

TEST(Shapes, SenselessNumbersAndBuffersDrawNothing) {
    constexpr float nan = std::numeric_limits<float>::quiet_NaN();
    constexpr float infinite = std::numeric_limits<float>::infinity();
    const Numbers good{{20, 20}, {30, 25}, 5, 4, 0.3f, 0.8f};
    for (const NamedShape& shape : everything()) {
        TestFrame frame(50, 50);
        // The order matters, since all values share one frame. The huge finite ones may leave
        // something in it and so come after the three that must leave it empty.
        for (const float bad : {nan, infinite, -infinite, 1e30f, -1e30f}) {
            Numbers numbers = good;
            numbers.place.x = bad;
            shape.draw(frame.buffer, numbers);
            // Replaces the whole place, so that x is good again and y alone is bad.
            numbers.place = {20, bad};
            shape.draw(frame.buffer, numbers);
            if (std::isfinite(bad)) continue;
            EXPECT_TRUE(frame.empty()) << shape.name << " at " << bad;
            // The rest mustn't write past the buffer, which only the sanitizers see.
            for (float Numbers::*value : {&Numbers::a, &Numbers::b, &Numbers::angle, &Numbers::alpha}) {
                // Starts from good numbers each time, so one member is bad at a time.
                numbers = good;
                numbers.*value = bad;
                TestFrame other(50, 50);
                shape.draw(other.buffer, numbers);
            }
        }
        TestFrame fresh(50, 50);
        // Claims 50 by 50 pixels but holds only 100 of the 2500, so a shape must look at the
        // buffer's real length before it paints. The next call has no pixels at all.
        shape.draw({fresh.buffer.pixels.first(100), 50, 50}, good);
        shape.draw({{}, 0, 0}, good);
        EXPECT_TRUE(fresh.empty()) << shape.name;
    }
}

TEST(Shapes, FaintOrTinyOnesLeaveNoTrace) {
    TestFrame frame(32, 32);
    // Tiles are watched along with pixels: a shape that is given up must not mark anything either.
    DirtyTiles tiles(32, 32);
    tiles.clear();
    const FrameTarget target(frame.buffer, tiles);
    constexpr Vec2 middle{16, 16};
    fill_soft_disc(frame.buffer, middle, 0.4f, red, 1.0f);
    fill_soft_disc(frame.buffer, middle, 5.0f, red, 0.003f);
    fill_disc(frame.buffer, middle, 0.0f, red, 1.0f);
    draw_glow(frame.buffer, middle, 0.3f, red, 1.0f, 0.5f);
    draw_sparkle(frame.buffer, middle, 0.25f, 1.0f, 0.0f);
    draw_heart(frame.buffer, middle, 0.25f, 1.0f);
    draw_tapered_capsule(frame.buffer, middle, {20, 20}, 2.0f, 2.0f, red, 0.003f, 0.003f);
    stroke_ellipse(frame.buffer, middle, 5.0f, 0.25f, 1.0f, red, 1.0f);
    // A radius of exactly 0.2 is still refused, because the limit itself doesn't count as visible.
    fill_shaded_ellipse(frame.buffer, middle, 0.2f, 9.0f, 0.0f, fur, 1.0f);
    // All four corners lie on one diagonal, so the doubled area is 0 and below the 0.001 that a
    // quad needs.
    fill_shaded_quad(frame.buffer, {{{1, 1}, {5, 5}, {9, 9}, {3, 3}}}, fur, 1.0f);
    draw_candy_stick(frame.buffer, middle, {16, 20}, 0.5f, 2.0f, 1.0f);
    draw_hanging_icicle(frame.buffer, middle, 0.5f, 4.0f, 1.0f);
    EXPECT_TRUE(frame.empty());
    EXPECT_EQ(tiles.count(), 0);
}

TEST(Shapes, CoverWhatTheirFormulasSay) {
    TestFrame frame(40, 40);
    constexpr Rgb white{1, 1, 1};
    // A centre at 10.5 is the middle of pixel 10, so distances to other pixels in the row are
    // whole numbers: pixel 19 is 9 px away.
    fill_soft_disc(frame.buffer, {10.5f, 10.5f}, 10.0f, white, 1.0f);
    EXPECT_EQ(frame.at(10, 10), 0xFFFFFFFF);
    EXPECT_NEAR(frame.alpha(19, 10), 255 * 0.1 * 12 / 11, 1);  // 0.9 of the radius
    draw_glow(frame.buffer, {30.5f, 10.5f}, 8.0f, white, 0.7f, 1.0f);
    // 1.6 * 0.7 = 1.12 is more than full, so the middle comes out as plain opaque white.
    EXPECT_EQ(frame.at(30, 10), 0xFFFFFFFF);  // the core shines 1.6 times as strong
    // Pixel 34 is 4 px from the centre, half the radius; the product is about 50.8.
    EXPECT_NEAR(frame.alpha(34, 10), 255 * 1.6 * 0.7 * 0.178, 2);
    fill_disc(frame.buffer, {10.5f, 30.5f}, 4.0f, white, 0.5f);
    EXPECT_EQ(frame.alpha(10, 30), 128);
    // This pixel's centre is 4 px away, right on the radius, and gets half the disc's alpha. The
    // next one is 5 px away, past the half pixel of fade.
    EXPECT_EQ(frame.alpha(14, 30), 64);
    EXPECT_EQ(frame.alpha(15, 30), 0);
    draw_heart(frame.buffer, {30, 30}, 5.0f, 1.0f);
    EXPECT_EQ(frame.at(30, 30), 0xFFFF5C8F);
    EXPECT_EQ(frame.alpha(27, 26), 255);  // a lobe above, nothing beside the point below
    EXPECT_EQ(frame.alpha(27, 34), 0);
}

TEST(Shapes, LightComesFromAbove) {
    TestFrame frame(60, 60);
    constexpr ShadeColors light_to_dark{{1, 1, 1}, {0, 0, 0}};
    // Light is white and shade is black, so one channel tells how far a pixel has gone from top to
    // bottom: high is light, low is shade.
    const auto green = [&](int x, int y) { return static_cast<int>((frame.at(x, y) >> 8) & 255u); };
    fill_shaded_capsule(frame.buffer, {10, 15}, 6.0f, {50, 15}, 6.0f, light_to_dark, 1.0f);
    // The quarter turn lays the long radius of 12 along the x axis, so the ellipse spans x from 3
    // to 27 and its own top points to the right.
    fill_shaded_ellipse(frame.buffer, {15, 40}, 6.0f, 12.0f, 0.5f * pi, light_to_dark, 1.0f);
    fill_shaded_round_box(frame.buffer, {45, 40}, 10.0f, 8.0f, 3.0f, 0.0f, {}, light_to_dark, 1.0f);
    // Rows 10 and 19 have their centres 4.5 px above and below the capsule's axis at 15. Rows 33
    // and 46 lie 6.5 px either side of the box's middle in the same way.
    EXPECT_GT(green(30, 10), 200);
    EXPECT_LT(green(30, 19), 55);
    EXPECT_GT(green(45, 33), 210);
    EXPECT_LT(green(45, 46), 45);
    // A turned ellipse keeps the light on its own top.
    EXPECT_GT(green(24, 40), 190);
    EXPECT_LT(green(5, 40), 65);
}

TEST(Shapes, CornersMayComeInEitherOrder) {
    TestFrame one(40, 40);
    TestFrame other(40, 40);
    fill_triangle(one.buffer, {3, 4}, {30, 10}, {12, 35}, red, 0.7f);
    // The same corners backwards: the doubled area is 783 in one order and -783 in the other, and
    // the picture must not depend on that sign.
    fill_triangle(other.buffer, {12, 35}, {30, 10}, {3, 4}, red, 0.7f);
    fill_shaded_quad(one.buffer, {{{20, 20}, {38, 22}, {36, 38}, {18, 30}}}, fur, 1.0f);
    fill_shaded_quad(other.buffer, {{{18, 30}, {36, 38}, {38, 22}, {20, 20}}}, fur, 1.0f);
    // A step of 1 is allowed, since sums taken in another order may round differently.
    for (int y = 0; y < 40; ++y) {
        for (int x = 0; x < 40; ++x) ASSERT_LE(difference(one.at(x, y), other.at(x, y)), 1) << x << ", " << y;
    }
    // Well inside the triangle and left of the quad, so the pixel shows the alpha alone: 0.7 * 255
    // = 178.5, rounded up. It also proves that the two frames aren't equal merely because both are
    // empty.
    EXPECT_EQ(one.alpha(15, 15), 179);
}
