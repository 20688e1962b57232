/*
 * Paints things into small frames and checks the pixels without stored pictures. The tests set up
 * a state by hand, paint it, and look at single pixels, at the box of what was drawn, or at
 * whether two pictures differ. Where nothing may show, several draws go into one frame, so that a
 * single stray pixel of one of them is enough to fail.
 */
#include "renderer/effects/things.h"

#include "draw/test_frame.h"
#include "renderer/toys/toys.h"

#include <gtest/gtest.h>

#include <set>

namespace {

// It stands in the middle of the 160 by 180 frame of picture_of, 10 px above its lower edge. The
// counts are cleared so that a test sees just the ornaments it adds.
FestiveTree bare_tree() {
    FestiveTree tree;
    tree.x = 80;
    tree.y = 170;
    tree.ornament_counts = {};
    return tree;
}

std::vector<uint32_t> picture_of(const FestiveTree& tree) {
    TestFrame frame(160, 180);
    draw_festive_tree(frame.buffer, tree, 1, 1);
    return frame.pixels;
}

// Rows and columns that something is drawn in; x1 and y1 are outside.
PixelBox drawn_box(const TestFrame& frame) {
    // Starts inside out, so the first drawn pixel sets all four sides; an empty frame gives back
    // this inverted box.
    PixelBox box{frame.buffer.width, frame.buffer.height, 0, 0};
    for (int y = 0; y < frame.buffer.height; ++y) {
        for (int x = 0; x < frame.buffer.width; ++x) {
            if (frame.at(x, y) == 0) continue;
            box = {std::min(box.x0, x), std::min(box.y0, y), std::max(box.x1, x + 1), std::max(box.y1, y + 1)};
        }
    }
    return box;
}

}  // namespace

TEST(TreePicture, ShowsEachDecorationUpToItsPlaces) {
    constexpr std::array<uint8_t, 9> places{8, 13, 6, 4, 4, 4, 4, 4, 4};
    for (size_t kind = 0; kind < places.size(); ++kind) {
        FestiveTree tree = bare_tree();
        std::vector<uint32_t> before = picture_of(tree);
        for (uint8_t count = 1; count <= places[kind]; ++count) {
            tree.ornament_counts[kind] = count;
            const std::vector<uint32_t> now = picture_of(tree);
            // The comparison is with the picture one ornament earlier, so an ornament that is
            // hidden behind the others fails too.
            EXPECT_NE(now, before) << kind << " " << int{count};
            before = now;
        }
        // Here `before` holds the picture with every place taken, and a larger count must not
        // change it.
        tree.ornament_counts[kind] = 255;
        EXPECT_EQ(picture_of(tree), before) << kind;
    }
}

TEST(TreePicture, KeepsStillAndShedsItsSnow) {
    FestiveTree tree = bare_tree();
    tree.ornament_counts = {8, 13, 6, 4, 4, 4, 4, 4, 4};
    tree.has_tinsel = true;
    tree.phase = 2;
    EXPECT_EQ(picture_of(tree), picture_of(tree));

    tree = bare_tree();
    const std::vector<uint32_t> clean = picture_of(tree);
    // Snow as thin as this mustn't show at all, and a load of 3 further down has to look like 1.
    tree.snow_load = 0.02f;
    EXPECT_EQ(picture_of(tree), clean);
    tree.snow_load = 1;
    const std::vector<uint32_t> snowy = picture_of(tree);
    EXPECT_NE(snowy, clean);
    tree.snow_load = 3;
    EXPECT_EQ(picture_of(tree), snowy);
    tree.snow_load = 0;
    tree.shed = 1;  // just hit
    EXPECT_EQ(picture_of(tree), clean);
    tree.shed = 0.5f;
    EXPECT_NE(picture_of(tree), clean);
}

TEST(TreePicture, LooksTheSameWhenTaken) {
    FestiveTree tree = bare_tree();
    tree.snow_load = 0.7f;
    const std::vector<uint32_t> standing = picture_of(tree);
    tree.dragging = true;
    const std::vector<uint32_t> taken = picture_of(tree);
    int most = 0;
    for (size_t i = 0; i < standing.size(); ++i) most = std::max(most, difference(standing[i], taken[i]));
    EXPECT_LT(most, 5);
}

TEST(CampfirePicture, StandsOnTheGroundWhileItBurns) {
    Campfire fire;
    fire.x = 100;
    fire.sparks = {{100, 60, 0, 0, 0.1f, 1, 2}};
    TestFrame frame(200, 200);
    draw_campfire(frame.buffer, fire, 150, 1, 1);
    draw_campfire_glow(frame.buffer, fire, 150, 1, 1);
    EXPECT_TRUE(frame.empty());

    fire.enabled = true;
    draw_campfire(frame.buffer, fire, 150, 1, 1);
    EXPECT_GT(frame.alpha(100, 146), 240);  // a stone
    TestFrame lifted(200, 200);
    // With y set the fire stands at 120 and the ground of 150 no longer counts: the stone moves
    // from 146 to 116, both 4 above their base.
    fire.y = 120;
    draw_campfire(lifted.buffer, fire, 150, 1, 1);
    EXPECT_GT(lifted.alpha(100, 116), 240);
    EXPECT_LT(lifted.alpha(100, 146), 100);
}

TEST(WandTrail, BreaksWhereThePointerJumped) {
    LaserDot dot;
    for (float x = 20; x <= 100; x += 10) dot.trail.push_back({x, 50, 0.9f});
    // 300 px lie between the two runs, against 10 between neighbours, so x = 250 in the middle of
    // the gap has to stay empty.
    for (float x = 400; x <= 480; x += 10) dot.trail.push_back({x, 50, 0.9f});
    TestFrame frame(900, 100);
    draw_laser_trail(frame.buffer, dot, 1);
    EXPECT_GT(frame.alpha(60, 50), 100);
    EXPECT_GT(frame.alpha(440, 50), 100);
    EXPECT_EQ(frame.alpha(250, 50), 0);

    // The dot is too far off to be joined, but it is there.
    dot.dot_x = 800;
    dot.dot_y = 50;
    draw_laser_trail(frame.buffer, dot, 1);
    EXPECT_GT(frame.alpha(800, 50), 240);
    EXPECT_EQ(frame.alpha(650, 50), 0);
}

TEST(WandTrail, IsEvenWhereItsPiecesMeet) {
    LaserDot dot;
    // The points are 10 px apart, so pieces that were blended twice where they meet would stand
    // out in every tenth column. Row 52 is a little off the middle line at 50.
    for (float x = 20; x <= 180; x += 10) dot.trail.push_back({x, 50, 0.6f});
    TestFrame frame(200, 100);
    draw_laser_trail(frame.buffer, dot, 1);
    for (int x = 40; x < 160; ++x) EXPECT_LE(difference(frame.at(x, 52), frame.at(100, 52)), 1) << x;
}

TEST(Thoughts, KeepTheirDistanceAndTheirMonitor) {
    const std::vector<MonitorStrip> strips{{0, 0, 400, 300, 300, true}, {400, 0, 800, 300, 300, true}};
    const auto draw = [&](std::vector<Bubble> bubbles) {
        TestFrame frame(800, 300);
        FrameLabels labels;
        // The labels are new for each call, so one draw can't take places from the next.
        labels.spacing = 120;
        draw_bubbles(frame.buffer, bubbles, 1, 1, strips, labels);
        EXPECT_EQ(labels.heart_drawn, !frame.empty());
        return drawn_box(frame);
    };
    const Bubble first{100, 100, 1, 2, BubbleIcon::Heart};
    const PixelBox alone = draw({first});
    // 80 px is under the spacing of 120, so the second heart is dropped; the 130 px of the next
    // line are enough.
    EXPECT_EQ(draw({first, {180, 100, 1, 2, BubbleIcon::Heart}}), alone);
    EXPECT_NE(draw({first, {230, 100, 1, 2, BubbleIcon::Heart}}), alone);
    // A bubble centred on 402 would reach 13 px to the left, to 389 on the other monitor, if it
    // weren't moved.
    EXPECT_GE(draw({{402, 2, 1, 2, BubbleIcon::Heart}}).x0, 400);
    // 0.1 / 2 is 0.05 of its life, which is half of the way up and still under the 0.55 where
    // opacity_of begins to show it.
    EXPECT_TRUE(draw({{100, 100, 0.1f, 2, BubbleIcon::Heart}}).empty());  // not yet
}

TEST(TreatPicture, TellsOneFromAnother) {
    const auto draw = [](EmoteKind look, float age) {
        TossedTreat treat;
        treat.look = look;
        treat.age = age;
        treat.x = treat.y = 50;
        TestFrame frame(100, 100);
        draw_treats(frame.buffer, {treat}, 1, 1);
        return frame.pixels;
    };
    using enum EmoteKind;
    std::set<std::vector<uint32_t>> pictures;
    for (const EmoteKind look : {Fish, Carrot, Bone, Acorn, Star, Question}) pictures.insert(draw(look, 0));
    EXPECT_EQ(pictures.size(), 6u);
    EXPECT_EQ(std::ranges::count(draw(Fish, TossedTreat::life), 0u), 100 * 100) << "gone";
}

TEST(Signs, StayOnTheScreen) {
    for (const float scale : {1.0f, 2.0f}) {
        // -50 and 900 lie outside the frame, which is 500 wide before scaling; the sign has to
        // keep 2 from either edge.
        for (const float x : {-50.0f, 0.0f, 250.0f, 900.0f}) {
            TestFrame frame(static_cast<int>(500 * scale), static_cast<int>(120 * scale));
            draw_tip(frame.buffer, {"Right-click the tree to decorate it", 16, x, 90, 1}, scale);
            const PixelBox box = drawn_box(frame);
            EXPECT_GE(box.x0, static_cast<int>(2 * scale)) << x;
            EXPECT_LE(box.x1, static_cast<int>(498 * scale)) << x;
        }
    }
    // Nothing to see before and after.
    TestFrame frame(300, 200);
    draw_tip(frame.buffer, {"Tip", 1, 150, 90, 0}, 1);
    draw_tip(frame.buffer, {"Tip", 1, 150, 90, 6.5f}, 1);
    draw_tree_menu(frame.buffer, {TreeMenuState::Open, 0, 1, 20, 20, 0, 0}, 1);
    draw_tree_menu(frame.buffer, {TreeMenuState::Open, 0, 1, 20, 20, 1, 2.5f}, 1);
    EXPECT_TRUE(frame.empty());

    // The dots of the timer run out with it.
    const auto blue = [](float left) {
        TestFrame timer(300, 100);
        draw_focus_timer(timer.buffer, {0, 0, 300, 100}, left, 1500, 1);
        // With 300 of 1500 left a fifth of the time remains, less than a quarter, so this dot has
        // gone out; at 1500 it is lit.
        return timer.at(258 + 11, 42) & 255u;  // at a quarter past
    };
    EXPECT_GT(blue(1500), 150u);
    EXPECT_LT(blue(300), 100u);
}
