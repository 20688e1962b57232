/*
 * Plays scenes with snowballs on a test desk with two windows and the ground, and checks what is
 * left after a number of ticks. Balls are dropped by add_ball or made by pointer moves, then
 * desk.tick lets the world run. Most scenes read the vector by index or count on consecutive ids,
 * so the order in which balls are added matters. Snowmen are checked from the head down through
 * parent_id.
 */
#include "world/toys/snowball.h"

#include "world/test_desk.h"

#include <gtest/gtest.h>

#include <cmath>

namespace {

constexpr WindowHandle left_window = 7;
constexpr WindowHandle right_window = 8;

struct Snowballs : testing::Test {
    // The left window spans x 400 to 1000 and the right one 1200 to 1700, both with their top at y
    // 500, which leaves a gap of 200 px between them.
    TestDesk desk{{{left_window, 400, 500, 1000, 900}, {right_window, 1200, 500, 1700, 900}}};
    World& world = desk.world;

    Snowball& add_ball(float x, float y, float radius, float vx, float vy) {
        Snowball ball = make_snowball(world.next_snowball_id++, x, y);
        ball.radius = radius;
        launch_snowball(ball, vx, vy);
        world.snowballs.push_back(ball);
        // The reference points into the vector, so the next ball added may leave it dangling.
        // Callers take the id or finish with the ball first.
        return world.snowballs.back();
    }

    // On the ground under x, or on a window.
    uint32_t add_snowman(float x, const Pile& pile) {
        // The balls start 20, 50 and 80 px above the pile, lowest first, and land on each other in
        // that order. So the base has the head's id minus 2 and the body the id minus 1.
        for (int i = 0; i < 3; ++i) add_ball(x, pile.top_y - 20 - 30 * static_cast<float>(i), 14, 0, 0);
        desk.tick(60);
        const Snowball& head = world.snowballs.back();
        EXPECT_EQ(head.role, SnowballRole::Head);
        EXPECT_TRUE(is_whole(head));
        return head.id;
    }

    bool is_whole(const Snowball& head) const {
        const Snowball* body = find_snowball(world.snowballs, head.parent_id);
        const Snowball* base = body ? find_snowball(world.snowballs, body->parent_id) : nullptr;
        const auto sits = [](const Snowball& top, const Snowball& below) {
            // x must match exactly because a seated ball takes over the x of the one below. Balls
            // overlap a little: two of radius 14 sit 23.8 px apart, not 28.
            return top.stacked && top.parent_id == below.id && top.x == below.x &&
                   std::fabs(below.y - top.y - 0.85f * (below.radius + top.radius)) < 0.01f;
        };
        return base && sits(head, *body) && sits(*body, *base) && head.role == SnowballRole::Head &&
               body->role == SnowballRole::Body && !base->stacked && !base->airborne;
    }

    bool is_whole(uint32_t id) const {
        const Snowball* head = find_snowball(world.snowballs, id);
        return head && is_whole(*head);
    }
};

}  // namespace

TEST_F(Snowballs, BecomeASnowmanInTheHand) {
    EXPECT_TRUE(hover_at(world, 700, 492, desk.settings, false));
    EXPECT_FALSE(hover_at(world, 700, 460, desk.settings, false));
    ASSERT_TRUE(desk.press({700, 492}));
    desk.release();
    // The pointer goes far off the screen, since near the snow it would keep acting on it while
    // the world runs.
    desk.pointer = {-500, -500};
    desk.tick(30);
    ASSERT_EQ(world.snowballs.size(), 1u);
    EXPECT_EQ(world.snowballs[0].window, left_window);

    // Both balls are let go a few pixels beside the middle, at 705 and 698; is_whole still asks
    // for one common x.
    desk.drag({500, 492}, {705, 478});
    desk.drag({900, 492}, {698, 462});
    desk.pointer = {-500, -500};
    desk.tick(30);
    ASSERT_EQ(world.snowballs.size(), 3u);
    const uint32_t head_id = world.snowballs[2].id;
    ASSERT_TRUE(is_whole(head_id));
    EXPECT_EQ(world.snowmen_built, 1u);

    // A ball takes its hat off, the hand puts it back.
    add_ball(600, world.snowballs[2].y - 8, 8, 500, -40);
    desk.tick(100);
    ASSERT_TRUE(is_whole(head_id));
    ASSERT_EQ(world.loose_items.size(), 1u);
    const LooseItem hat = world.loose_items[0];
    EXPECT_TRUE(hat.resting);
    // The flag is set while the hat is off and cleared again once it is back on the head.
    EXPECT_EQ(world.snowballs[2].accessory_flags, 1);
    desk.drag({hat.x, hat.y}, {world.snowballs[2].x, world.snowballs[2].y - 5});
    EXPECT_TRUE(world.loose_items.empty());
    EXPECT_EQ(world.snowballs[2].accessory_flags, 0);
}

TEST_F(Snowballs, RollOutOfTheSnowUnderThePointer) {
    desk.pointer = {450, 492};
    desk.tick();
    desk.move({800, 492}, 40);
    ASSERT_EQ(world.snowballs.size(), 1u);
    const Snowball& ball = world.snowballs[0];
    EXPECT_FLOAT_EQ(ball.x, 800);
    EXPECT_GT(ball.radius, 20);
    // Heights are y values: less than 500 means that some snow still covers the window, more than
    // 492 that its surface now lies below the pointer's path.
    EXPECT_LT(world.window_piles[left_window].height_at(600), 500.0f);
    EXPECT_GT(world.window_piles[left_window].height_at(600), 492.0f);
    desk.move({1300, 300}, 1);
    EXPECT_FALSE(world.held.scooped);
}

TEST_F(Snowballs, FlyFromTheHand) {
    struct Case {
        Vec2 from_origin;  // ball minus the place where it was taken
        Vec2 drag;
        Vec2 thrown;
    };
    // A drag passes on three quarters of its speed: 300 gives 225. Pulled back by 100 px, the ball
    // flies the other way, unless the drag is fast, as with 800. The last case would give 1500 and
    // 675, but each axis has its own limit.
    const Case cases[] = {
        {{20, 0}, {300, 0}, {225, 0}},  {{100, 0}, {300, 0}, {-620, 0}},   {{0, 200}, {0, 0}, {0, -1150}},
        {{100, 0}, {800, 0}, {600, 0}}, {{0, 0}, {2000, 900}, {900, 600}},
    };
    for (const Case& throwing : cases) {
        world.snowballs.clear();
        Snowball& ball = add_ball(1100, 300, 8, 0, 0);
        // add_ball leaves the ball flying. To be in the hand it needs its own flag as well as its
        // id in world.held.
        ball.airborne = false;
        ball.held = true;
        world.held.snowball = ball.id;
        world.held.pull_origin = Vec2{ball.x, ball.y} - throwing.from_origin;
        world.held.snowball_velocity = throwing.drag;
        drop_held(world);
        EXPECT_TRUE(ball.airborne);
        EXPECT_NEAR(ball.vx, throwing.thrown.x, 0.1f);
        EXPECT_NEAR(ball.vy, throwing.thrown.y, 0.1f);
    }
    EXPECT_EQ(world.throws_count, 5u);
}

TEST_F(Snowballs, LandOrBurst) {
    // Onto the other window, gently.
    uint32_t id = add_ball(1180, 455, 8, 150, -20).id;
    desk.tick(60);
    const Snowball* landed = find_snowball(world.snowballs, id);
    ASSERT_TRUE(landed);
    EXPECT_EQ(landed->window, right_window);

    // Hard into its snow.
    const float snow_before = *world.window_piles[right_window].height_at(1600);
    add_ball(1600, 470, 12, 0, 500);
    desk.tick(5);
    // Only the ball that landed before is left. The other one burst and raised the snow, so the
    // height has a smaller y than before.
    EXPECT_EQ(world.snowballs.size(), 1u);
    EXPECT_LT(world.window_piles[right_window].height_at(1600), snow_before);

    // At the fox, at the edge of the screen, and past a companion to the ground.
    world.fox.present = true;
    world.fox.x = 1100;
    world.fox.y = 1080;
    add_ball(1000, 1060, 8, 400, 0);
    add_ball(30, 300, 8, -300, 0);
    world.companions[0].active = true;
    world.companions[0].x = 200;
    const uint32_t missed = add_ball(150, 1035, 8, 100, -50).id;
    desk.tick(20);
    // Left are the ball on the right window and the one that missed the companion; those thrown at
    // the fox and the screen edge are gone.
    EXPECT_EQ(world.snowballs.size(), 2u);
    ASSERT_TRUE(find_snowball(world.snowballs, missed));
    EXPECT_TRUE(find_snowball(world.snowballs, missed)->on_ground);
}

TEST_F(Snowballs, BumpIntoEachOther) {
    world.ground_pile = Pile::new_ground(0, 1080, 1920, false);
    TestDesk::lay_snow(world.ground_pile, 0);
    for (const float side : {-1.0f, 1.0f}) {
        // The centres are 19 px apart with a reach of 20, so the balls overlap from the start. At
        // y 1071.5 they already rest on the bare ground, and no drop disturbs the result.
        Snowball& ball = add_ball(1100 + 9.5f * side, 1071.5f, 10, -100 * side, 0);
        ball.airborne = false;
        ball.on_ground = true;
    }
    // One short step straight through update_snowballs: friction takes only about 0.1 px/s, well
    // within the tolerance of 1.
    update_snowballs(world, 0.001f);
    EXPECT_NEAR(world.snowballs[0].vx, -45, 1);
    EXPECT_NEAR(world.snowballs[1].vx, 45, 1);
    EXPECT_NEAR(world.snowballs[1].x - world.snowballs[0].x, 20, 0.1f);
}

TEST_F(Snowballs, MeltWhenLeftAlone) {
    const uint32_t id = add_ball(1100, 1050, 4, 0, 0).id;
    desk.tick(100);
    // Saves waiting 90 s. A tick is 0.02 s, so of the next 60 the first 0.1 s still counts as
    // patience and 1.1 s melt the ball.
    world.snowballs[0].idle_time = 89.9f;
    desk.tick(60);
    EXPECT_NEAR(world.snowballs[0].radius, 4 - 0.25f * 1.1f, 0.01f);
    // From about 3.73 down to 2 takes 6.9 s, and 400 ticks are 8 s.
    desk.tick(400);
    EXPECT_FALSE(find_snowball(world.snowballs, id));
}

TEST_F(Snowballs, LeaveSnowmenWhole) {
    const uint32_t on_window = add_snowman(700, world.window_piles[left_window]);
    const uint32_t on_ground = add_snowman(1100, world.ground_pile);

    // Crowded.
    for (int i = 0; i < 40; ++i) {
        const uint32_t id = add_ball(1000 + 20 * static_cast<float>(i), 1040, 5, 0, 0).id;
        desk.tick(5);
        cap_snowballs(world, id);
        ASSERT_TRUE(is_whole(on_window) && is_whole(on_ground)) << i;
    }
    // Six of these are the two snowmen, so 20 of the 40 small balls remain.
    EXPECT_EQ(world.snowballs.size(), 26u);

    // On a window that moves slowly, and becomes too narrow.
    for (int i = 0; i < 50; ++i) {
        desk.windows[0].left += 1;
        desk.windows[0].right += 1;
        desk.windows[0].top -= 1;
        desk.tick(2);
        ASSERT_TRUE(is_whole(on_window)) << i;
    }
    EXPECT_FLOAT_EQ(find_snowball(world.snowballs, on_window)->x, 750);
    EXPECT_LT(find_snowball(world.snowballs, on_window)->y, 420);
    // The snowman stands at 750 by now, beyond the new end of the window, so it has to fall, and
    // everything must come to rest again.
    desk.windows[0].right = 700;
    desk.tick(200);
    for (const Snowball& ball : world.snowballs) EXPECT_FALSE(ball.airborne) << ball.id;

    // Rolled into.
    desk.pointer = {950, 1075};
    desk.tick();
    // The pointer rolls a ball out of the snow and pushes the whole snowman along, from 1100 to
    // past 1260.
    desk.move({1250, 1075}, 60);
    ASSERT_TRUE(is_whole(on_ground));
    EXPECT_GT(find_snowball(world.snowballs, on_ground)->x, 1260);
    desk.pointer = {-500, -500};

    // While the snow melts under it.
    TestDesk::lay_snow(world.ground_pile, 0);
    desk.tick(50);
    const Snowball* base = find_snowball(world.snowballs, on_ground - 2);
    ASSERT_TRUE(is_whole(on_ground));
    // With no snow left the base sinks until its underside is 1.5 px below the ground line at
    // 1080.
    EXPECT_NEAR(base->y + base->radius, 1081.5f, 0.1f);

    // While it doesn't snow.
    const Snowball before = *find_snowball(world.snowballs, on_ground);
    desk.settings.season = WeatherEffect::Rain;
    desk.tick(3);
    EXPECT_TRUE(world.snowballs.empty());
    desk.settings.season = WeatherEffect::Snow;
    desk.tick(3);
    ASSERT_EQ(world.snowballs.size(), 3u);
    const Snowball& restored = world.snowballs[2];
    EXPECT_TRUE(is_whole(restored));
    EXPECT_EQ(restored.x, before.x);
    EXPECT_EQ(restored.radius, before.radius);
    EXPECT_EQ(restored.hat, before.hat);
    EXPECT_EQ(restored.hat_color, before.hat_color);
}

TEST_F(Snowballs, BreakASnowmanWithTheFifthHit) {
    const uint32_t id = add_snowman(1100, world.ground_pile);
    const auto shoot = [&] {
        const Snowball* body = find_snowball(world.snowballs, id - 1);
        // Aimed anew each time from 80 px to the left of the snowman's first place, slightly
        // upwards. Without a body nothing is thrown, and time just passes.
        if (body) add_ball(1020, body->y + 6, 6, 300, -60);
        desk.tick(30);
    };
    for (int i = 0; i < 4; ++i) shoot();
    EXPECT_TRUE(is_whole(id));
    // Four hits, a pause of 10 s and four more don't break it, so the earlier ones no longer
    // count. The next is the fifth since the pause.
    world.world_time += 10;
    for (int i = 0; i < 4; ++i) shoot();
    EXPECT_TRUE(is_whole(id));
    shoot();
    EXPECT_TRUE(world.snowballs.empty());
    EXPECT_EQ(world.snow_lumps.size(), 1u);
    EXPECT_EQ(world.loose_items.size(), 3u);
}

TEST_F(Snowballs, GiveASnowmanOneHead) {
    add_ball(700, 470, 14, 0, 0);
    add_ball(700, 440, 12, 0, 0);
    desk.tick(60);
    ASSERT_TRUE(world.snowballs[1].stacked);
    const float above = world.snowballs[1].y - 18;
    // Both come down on the body at the same height, 3 px to either side. Either may become the
    // head, so the ids 3 and 4 are both accepted, but just one of them may be stacked.
    add_ball(697, above, 8, 0, 20);
    add_ball(703, above, 8, 0, 20);
    desk.tick(100);
    EXPECT_EQ(world.snowmen_built, 1u);
    EXPECT_TRUE(is_whole(3u) || is_whole(4u));
    EXPECT_NE(world.snowballs[2].stacked, world.snowballs[3].stacked);
}

TEST_F(Snowballs, SendSnowmenToTheirPlaces) {
    // Five snowmen have a place here: the first call sends three, the second the remaining two,
    // and the third finds nothing to do.
    for (const int sent : {3, 2, 0}) {
        EXPECT_EQ(send_snowmen(world), sent);
        desk.tick(1000);
        EXPECT_TRUE(world.hop_builds.empty());
    }
    const std::vector<SnowmanRef> snowmen = find_snowmen(world.snowballs);
    ASSERT_EQ(snowmen.size(), 5u);
    for (const SnowmanRef& snowman : snowmen) EXPECT_TRUE(is_whole(snowman.head_id));

    // One that is caught on its way falls.
    world.snowballs.clear();
    ASSERT_EQ(send_snowmen(world), 3);
    desk.tick(100);
    // Caught after 100 ticks, while still on its way. The copy keeps the place for the drag even
    // if the vector changes.
    const Snowball head = world.snowballs[2];
    desk.drag({head.x, head.y}, {head.x + 60, 900});
    desk.tick(1000);
    EXPECT_GE(find_snowmen(world.snowballs).size(), 2u);  // the head may even fly back
    for (const Snowball& ball : world.snowballs) EXPECT_TRUE(!ball.airborne && !ball.building) << ball.id;
}
