/*
 * Steps SantaVisit through whole visits and checks what the user gets out of them: the parcel of
 * the day, the wish card, and the answer to a wish. The fixture drives a lone SantaVisit on a 1920
 * px stage in steps of 1/35 s, with the random numbers seeded so that draws repeat. The tests
 * without the fixture build a TestDesk, because they change monitors, taskbar or snow and look at
 * what a desk tick then makes of the parcel or the card.
 */
#include "world/visitors/santa_visit.h"

#include "base/random.h"
#include "world/test_desk.h"

#include <gtest/gtest.h>

#include <cmath>

namespace {

struct SantaTest : testing::Test {
    static constexpr float width = 1920;
    static constexpr float ground = 1040;
    SantaVisit santa;
    std::vector<Particle> particles;

    void SetUp() override {
        seed_process(1);
        santa.ground = ground;
    }

    bool step(float pointer_x = 0, float pointer_y = 0) {
        return santa.update(1 / 35.0f, width, ground, pointer_x, pointer_y, particles);
    }

    // Returns whether a wish was caught meanwhile.
    bool run(float seconds) {
        bool caught = false;
        // Stepping goes on after a catch, so the full time passes in either case; run(2) makes 70
        // steps.
        for (int i = 0; i < static_cast<int>(seconds * 35); ++i) caught |= step();
        return caught;
    }

    SantaClick click_parcel() { return santa.on_click(santa.parcel_x + 20, santa.parcel_y - 12); }

    // Day 10 brings the wish card. The 30 s let the parcel land, and the 2 s outlast the 1.7 s
    // after which an opened parcel is gone. ASSERT_EQ needs a function that returns void, and a
    // failure there ends this helper but not the test that called it.
    void open_card() {
        santa.start_daily(width, 1080, 10);
        run(30);
        EXPECT_TRUE(click_parcel().taken);
        run(2);
        ASSERT_EQ(santa.state, SantaCard::Open);
    }

    // Rows lie 33 px apart: row 0 is 44 px below the card's top, row 4 is 176 px below it.
    Vec2 row(int number) const {
        const CardBox box = santa.card_box();
        return {box.center_x, box.top + 44 + 33 * static_cast<float>(number)};
    }
};

}  // namespace

TEST_F(SantaTest, DropsAParcelForTheDay) {
    struct Case {
        uint64_t day;
        ParcelKind kind;
        std::optional<UiRequestKind> request;
        uint64_t number;
    };
    const Case cases[] = {{9, ParcelKind::Letter, UiRequestKind::SantaLetter, 10},
                          {10, ParcelKind::WishCard, std::nullopt, 0},
                          {11, ParcelKind::HolidayCard, UiRequestKind::CardPage, 0}};
    for (const Case& now : cases) {
        santa = {};
        // The reset has wiped the ground that SetUp gave, so it has to be set again.
        santa.ground = ground;
        santa.start_daily(width, 1080, now.day);
        float highest = ground;
        for (int i = 0; i < 35 * 30; ++i) {
            step();
            if (santa.parcel_active) highest = std::min(highest, santa.parcel_y);
        }
        EXPECT_FALSE(santa.flying);
        ASSERT_TRUE(santa.parcel_landed);
        // y grows downward. With the ground at 1040 the parcel must have been seen above 888, so
        // it can't simply appear where it ends up.
        EXPECT_LT(highest, ground - 92 - 60);
        EXPECT_EQ(santa.parcel_y, ground - 2);
        EXPECT_EQ(santa.parcel_kind, now.kind);

        // 25 px beside the centre misses a box, while the 20 px of click_parcel() hit. Together
        // they pin its clickable width.
        EXPECT_FALSE(santa.on_click(santa.parcel_x + 25, santa.parcel_y - 12).taken);
        const SantaClick click = click_parcel();
        EXPECT_TRUE(click.taken);
        // Fatal, because `*now.request` below may be read only when both sides hold a value.
        ASSERT_EQ(click.request.has_value(), now.request.has_value());
        if (click.request) {
            EXPECT_EQ(click.request->kind, *now.request);
            EXPECT_EQ(click.request->number, now.number);
        }
        // The parcel is opening by now, and a second click must not yield the request again.
        EXPECT_FALSE(click_parcel().request);
        run(2);
        EXPECT_FALSE(santa.parcel_active);
    }
}

TEST_F(SantaTest, FetchesAPresetWish) {
    open_card();
    EXPECT_EQ(santa.presets, (std::array<uint8_t, 4>{2, 4, 7, 1}));
    step(row(2).x, row(2).y);
    EXPECT_EQ(santa.state, SantaCard::RowHovered);
    EXPECT_EQ(santa.row, 2);
    // Asking for the wish box leaves the card up, so the click on row 2 below still counts.
    const SantaClick write = santa.on_click(row(4).x, row(4).y);
    ASSERT_TRUE(write.request);
    EXPECT_EQ(write.request->kind, UiRequestKind::OpenWishBox);

    // Row 2 holds preset 7, which has to come back as the number of the reply.
    EXPECT_TRUE(santa.on_click(row(2).x, row(2).y).taken);
    EXPECT_FALSE(santa.parcel_active);
    EXPECT_TRUE(run(3));
    run(8);
    ASSERT_TRUE(santa.parcel_active && santa.parcel_landed);
    // The letter is a little larger than a box.
    const SantaClick reply = santa.on_click(santa.parcel_x + 25, santa.parcel_y - 12);
    ASSERT_TRUE(reply.request);
    EXPECT_EQ(reply.request->kind, UiRequestKind::WishReply);
    EXPECT_EQ(reply.request->number, 7u);
}

TEST_F(SantaTest, FetchesAWrittenWishFromEitherSide) {
    for (const float stage : {1920.0f, 700.0f}) {
        santa = {};
        EXPECT_FALSE(santa.take_wish("  \n ", stage, ground));
        ASSERT_TRUE(santa.take_wish("a red sled", stage, ground));
        // One wish at a time: the second is refused while the first is on its way.
        EXPECT_FALSE(santa.take_wish("another one", stage, ground));
        EXPECT_GE(std::fabs(santa.x - santa.wish_x), 440);
        EXPECT_TRUE(santa.speed >= 220 && santa.speed <= 560);
        EXPECT_TRUE(run(3));
        run(9);
        const SantaClick reply = click_parcel();
        ASSERT_TRUE(reply.request);
        EXPECT_EQ(reply.request->kind, UiRequestKind::UserWish);
        EXPECT_EQ(reply.request->text, "a red sled");
    }
}

TEST(SantasParcel, StaysOnTheGround) {
    TestDesk desk;
    SantaVisit& santa = desk.world.santa_visit;
    santa.parcel_active = santa.parcel_landed = true;
    santa.parcel_x = 900;
    // The taskbar goes and comes, and snow falls.
    for (const float ground : {1080.0f, 1040.0f}) {
        set_monitor_layout(desk.world, {{.x1 = 1920, .y1 = 1080, .ground = ground, .has_taskbar = ground < 1080}});
        for (const float depth : {0.0f, 20.0f}) {
            TestDesk::lay_snow(desk.world.ground_pile, depth);
            desk.tick();
            EXPECT_NEAR(santa.parcel_y, ground - depth - 2, 1);
        }
    }
    // Its monitor is taken away.
    santa.parcel_x = 1900;
    set_monitor_layout(desk.world, {{.x1 = 800, .y1 = 600, .ground = 600}});
    desk.tick();
    EXPECT_LT(santa.parcel_x, 800);
}

// Whoever opens an old letter in that moment still gets the answer.
TEST_F(SantaTest, TheAnswerWaitsForAnOpenParcel) {
    santa.start_daily(width, 1080, 9);
    run(30);
    ASSERT_TRUE(santa.take_wish("a red sled", width, ground));
    run(20);
    // The answer has had 20 s to come, but the letter is still unopened. The click below makes
    // room for it.
    ASSERT_EQ(santa.parcel_kind, ParcelKind::Letter);
    click_parcel();
    run(12);
    ASSERT_TRUE(santa.parcel_active);
    EXPECT_EQ(santa.parcel_kind, ParcelKind::WishReply);
    // 0 means closed: the answer must not inherit the opening time of the letter before it.
    EXPECT_EQ(santa.parcel_open, 0);
    EXPECT_TRUE(click_parcel().request);
}

TEST(SantasCard, KeepsToTheGroundOfItsMonitor) {
    TestDesk desk;
    set_monitor_layout(desk.world, {{.x1 = 960, .y1 = 700, .ground = 700, .primary = true},
                                    {.x0 = 960, .x1 = 1920, .y1 = 1080, .ground = 1080}});
    SantaVisit& santa = desk.world.santa_visit;
    santa.state = SantaCard::Open;
    santa.card_anchor_x = 1400;
    santa.card_anchor_y = 1060;
    // The sleigh is above the other monitor, or has gone.
    for (const float sleigh : {500.0f, 2200.0f}) {
        // 500 is above the left monitor, whose ground is at 700, and 2200 is right of both
        // monitors. The card hangs on its anchor at 1400, so neither may pull it up.
        santa.x = sleigh;
        desk.tick();
        EXPECT_GT(santa.card_box().bottom, 1000) << sleigh;
    }
}
