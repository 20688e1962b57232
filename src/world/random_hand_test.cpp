/*
 * Plays a long random game with the pointer on a TestDesk and checks that nothing stays held and
 * no snowball hangs in the air. RestlessHand::play is one step: move the pointer, perhaps press,
 * release or send a request, shift a window, tick the desk, then inspect the snowballs. The hand
 * keeps its goal, the drift of the windows and the flight time of each ball between steps. A fatal
 * assertion in a helper leaves only that helper, so the loop in the test asks for failures before
 * the next step.
 */
#include "world/queries.h"
#include "world/test_desk.h"

#include <gtest/gtest.h>

#include <array>
#include <cmath>
#include <map>
#include <random>

// Somebody plays with everything, without plan or patience: nothing may stick to the pointer or hang in the air.

namespace {

class RestlessHand {
public:
    explicit RestlessHand(uint32_t seed) : random(seed) {
        Settings& settings = desk.settings;
        settings.fox_on = settings.cute_pet_on = settings.yeti_on = settings.campfire_on = true;
        settings.cocoa_mug_on = settings.slingshot_on = true;
        settings.pet_friends = 2;
        // Even seeds keep the monitors TestDesk starts with; odd ones get two on top of each
        // other, the upper with its ground at 560. Four seeds in a row cover each case twice.
        if (seed % 2 == 0) return;
        set_monitor_layout(desk.world, {{.x1 = 1920, .y1 = 600, .ground = 560, .has_taskbar = true, .primary = true},
                                        {.y0 = 600, .x1 = 1920, .y1 = 1080, .ground = 1080}});
    }

    void play() {
        // Half of the goals lie between 440 and 519, around the upper edges at 500 and 450 where
        // the two windows start.
        if (chance(60)) goal = {number(0, 1920), chance(2) ? number(440, 520) : number(0, 1080)};
        // Covers half of the remaining way or a twentieth of it, so that things are flung as well
        // as dragged.
        desk.pointer = desk.pointer + (goal - desk.pointer) * (chance(3) ? 0.5f : 0.05f);
        // Jumps right onto something before the press below, otherwise small things would hardly
        // ever be caught.
        if (chance(40)) desk.pointer = target();
        // Nobody remembers whether the button is down: a press can follow a press, and a release
        // can come without one.
        if (chance(25)) {
            desk.press(desk.pointer);
            if (chance(3)) let_go();
        }
        if (chance(20)) let_go();
        if (chance(400)) send(requests[static_cast<size_t>(number(0, static_cast<int>(requests.size())))]);
        if (chance(300)) send(chance(2) ? InputKind::RightClick : InputKind::Wheel);
        if (chance(5000)) desk.settings.season = chance(2) ? WeatherEffect::Rain : WeatherEffect::Snow;
        if (chance(700)) desk.settings.season = WeatherEffect::Snow;
        move_windows();
        desk.tick();
        look_round();
    }

private:
    static constexpr std::array requests{InputKind::OneSnowman, InputKind::SendSnowmen, InputKind::PlantTree,
                                         InputKind::Treat,      InputKind::Penguins,    InputKind::FrostYeti};

    // The upper bound is excluded and must be greater than low, so a list has to be checked for
    // being empty before its size is passed.
    float number(int low, int high) { return static_cast<float>(std::uniform_int_distribution(low, high - 1)(random)); }
    bool chance(int one_in) { return number(0, one_in) == 0; }

    // Whatever lies about.
    Vec2 target() {
        const World& world = desk.world;
        // Each line gets a quarter of what the ones before left over. With loose items about, that
        // is 16, 12 and 9 in 64, and 27 in 64 for a snowball.
        if (chance(4) && !world.loose_items.empty()) return {world.loose_items[0].x, world.loose_items[0].y};
        if (chance(4)) return {world.fox.x, world.fox.y - 20};
        if (chance(4)) return {world.companions[0].x, world.companions[0].y - 20};
        if (world.snowballs.empty()) return goal;
        const Snowball& ball =
            world.snowballs[static_cast<size_t>(number(0, static_cast<int>(world.snowballs.size())))];
        return {ball.x, ball.y};
    }

    void send(InputKind kind) {
        InputEvent event{.kind = kind};
        event.x = desk.pointer.x;
        event.y = desk.pointer.y;
        event.notches = number(-3, 4);
        apply_input_events(desk.world, {event}, desk.settings, chance(4));
    }

    // After a release neither the world as a whole nor any single item or ball may count as held,
    // whatever was grabbed and however.
    void let_go() {
        desk.release();
        ASSERT_FALSE(anything_held(desk.world));
        for (const LooseItem& item : desk.world.loose_items) ASSERT_FALSE(item.held);
        for (const Snowball& ball : desk.world.snowballs) ASSERT_FALSE(ball.held);
    }

    void move_windows() {
        if (chance(500)) drift = {number(-6, 7), number(-4, 5)};
        if (chance(100)) drift = {};
        WindowRect& window = desk.windows[static_cast<size_t>(number(0, 2))];
        // A step that would leave the screen at the sides or rise above 200 is dropped, and the
        // window waits for another drift.
        if (window.left + drift.x < 0 || window.right + drift.x > 1920 || window.top + drift.y < 200) return;
        // Both sides move together but the bottom stays at 900, so the width is kept and the
        // height changes.
        window = {window.handle, window.left + drift.x, window.top + drift.y, window.right + drift.x, 900};
    }

    void look_round() {
        const World& world = desk.world;
        ASSERT_LT(world.snowballs.size(), 50u);
        for (const Snowball& ball : world.snowballs) {
            // One sum checks five values, because a NaN or infinity in any of them leaves the sum
            // not finite.
            ASSERT_TRUE(std::isfinite(ball.x + ball.y + ball.vx + ball.vy + ball.radius));
            // A new id starts at 0 and landing sets it back, so only one unbroken flight counts.
            // The limit of 8 is reached after about 400 steps of 0.02.
            float& flight = flights[ball.id];
            flight = ball.airborne ? flight + 0.02f : 0;
            ASSERT_LT(flight, 8) << ball.id << " hangs at " << ball.x << ", " << ball.y;
            if (!ball.stacked) continue;
            const Snowball* below = find_snowball(world.snowballs, ball.parent_id);
            const bool stands = below && !below->airborne && !below->held && !below->building;
            // A stacked ball must be straight above its parent only while that parent rests. If
            // the parent is gone, flying, held or being built, the ball is let off.
            ASSERT_TRUE(!stands || std::fabs(ball.x - below->x) < 0.01f);
        }
    }

    TestDesk desk{{{7, 400, 500, 1000, 900}, {8, 1200, 450, 1700, 900}}};
    std::mt19937 random;
    Vec2 goal{900, 490};
    Vec2 drift;
    std::map<uint32_t, float> flights;
};

}  // namespace

TEST(RestlessHand, LeavesNothingBehind) {
    // Another hand with every shuffled run.
    const auto first = static_cast<uint32_t>(testing::UnitTest::GetInstance()->random_seed());
    for (uint32_t seed = first; seed < first + 4; ++seed) {
        RestlessHand hand(seed);
        for (int i = 0; i < 5000 && !HasFatalFailure(); ++i) hand.play();
        ASSERT_FALSE(HasFatalFailure()) << "seed " << seed;
    }
}
