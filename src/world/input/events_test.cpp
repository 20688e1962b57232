/*
 * Sends events through apply_input_events, or settings through apply_settings, and checks the
 * fields of the world afterwards. The cases cover odd input, the focus timer, display changes,
 * weather changes and the choice of companions. GoogleTest builds a new fixture for each test, so
 * no world is carried from one to the next.
 */
#include "world/input/events.h"

#include "world/world.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

namespace {

struct Events : testing::Test {
    World world{1920, 1080, {}};
    Settings settings;

    InputResult send(std::vector<InputEvent> events) {
        return apply_input_events(world, std::move(events), settings, false);
    }
};

}  // namespace

// Has no expectations: it passes if no combination crashes or hangs.
TEST_F(Events, EveryKindIsHarmlessInAnEmptyWorld) {
    constexpr float odd_numbers[] = {0, -1e30f, std::numeric_limits<float>::quiet_NaN(),
                                     std::numeric_limits<float>::infinity()};
    settings.cute_pet_idx = 200;
    settings.pet_friends = 9;
    for (const float odd : odd_numbers) {
        // Runs up to DisplayChange, so that must stay the last kind for the loop to reach them
        // all.
        for (int kind = 0; kind <= static_cast<int>(InputKind::DisplayChange); ++kind) {
            InputEvent event;
            event.kind = static_cast<InputKind>(kind);
            event.effect = WeatherEffect::Rain;
            event.number = ~uint64_t{0};
            // The first byte can't occur in valid UTF-8.
            event.text = "\xff wish";
            event.x = event.y = event.notches = event.shift_x = event.ratio = event.display_scale = odd;
            // Sent twice, so the second event meets whatever the first one left.
            send({event, event});
        }
        world.companions.clear();
    }
}

TEST_F(Events, SetTheFocusTimer) {
    // 0 means the usual 25 minutes, and 500 is cut to 180, or 10800 s.
    const std::pair<uint64_t, float> seconds_by_minutes[] = {{0, 1500}, {25, 1500}, {45, 2700}, {500, 10800}};
    for (const auto& [minutes, seconds] : seconds_by_minutes) {
        send({{.kind = InputKind::FocusLength, .number = minutes}});
        EXPECT_EQ(world.focus.remaining, seconds);
        EXPECT_EQ(world.focus.total, seconds);
    }
}

TEST_F(Events, ChangeTheDisplay) {
    // 3000 / 1.5 gives 2000. The height of 0 is raised to 1 px, and the expected 64 is the lower
    // limit that remap_world keeps.
    InputEvent event{.kind = InputKind::DisplayChange, .width = 3000, .height = 0, .display_scale = 1.5f, .ratio = 1};
    send({event});
    EXPECT_EQ(world.world_width, 2000);
    EXPECT_EQ(world.world_height, 64);
    // Below the least accepted scale of 0.25, so 1 is used and the width becomes 3000.
    event.display_scale = 0.2f;
    send({event});
    EXPECT_EQ(world.world_width, 3000);
}

TEST_F(Events, MeteorsFlyOneWay) {
    // Starts at 0, a value the shower never picks, so the check proves that a direction was
    // chosen. Either one passes.
    world.night_sky.shower_dir = 0;
    send({{.kind = InputKind::SetWeather, .effect = WeatherEffect::Starfall}, {.kind = InputKind::MeteorShower}});
    EXPECT_EQ(world.night_sky.shower_left, 20);
    EXPECT_EQ(std::fabs(world.night_sky.shower_dir), 1);
    send({{.kind = InputKind::SetWeather, .effect = WeatherEffect::Aurora}});
    EXPECT_EQ(world.night_sky.shower_left, 0);
}

TEST_F(Events, AnotherWeatherClearsWhatTheOldOneLeft) {
    const auto litter = [&] {
        world.snowballs = {make_snowball(1, 500, 1000)};
        world.loose_items.resize(2);
        // Index of the second of the two items; it must be reset when the list is emptied.
        world.held.loose_item = 1;
        world.window_spots[3] = {{}};
        world.ground_leaves.resize(4);
        world.lightning_flash = 0.5f;
        world.companions[0].snow_on_head = 0.7f;
    };
    litter();
    send({{.kind = InputKind::SetWeather, .effect = WeatherEffect::Rain}});
    EXPECT_TRUE(world.snowballs.empty() && world.loose_items.empty() && !world.held.loose_item);
    EXPECT_TRUE(world.ground_leaves.empty() && world.frost_corners.thaw_mask.empty());
    EXPECT_FALSE(world.window_spots.empty());
    EXPECT_EQ(world.lightning_flash, 0.5f);
    EXPECT_EQ(world.companions[0].snow_on_head, 0);

    // Litters again because the rain removed part of it. Snow must keep the balls and the snow on
    // the head, and remove the window spots and the lightning that rain kept.
    litter();
    send({{.kind = InputKind::SetWeather, .effect = WeatherEffect::Snow}});
    EXPECT_EQ(world.snowballs.size(), 1u);
    EXPECT_TRUE(world.window_spots.empty());
    EXPECT_EQ(world.lightning_flash, 0);
    EXPECT_FALSE(world.frost_corners.thaw_mask.empty());
    EXPECT_EQ(world.companions[0].snow_on_head, 0.7f);
}

TEST_F(Events, SettingsChooseTheCompanions) {
    // Both numbers are higher than the choices on offer: 9 must end at the Duckling, and 5 friends
    // must give three companions in all.
    settings.cute_pet_idx = 9;
    settings.pet_friends = 5;
    settings.cute_pet_on = false;
    world.local_hour = 22;
    apply_settings(world, settings);
    ASSERT_EQ(world.companions.size(), 3u);
    EXPECT_EQ(world.companions[0].species, Species::Duckling);
    EXPECT_FALSE(world.companions[2].active);
    EXPECT_TRUE(world.companions[2].night);

    // Whoever is there stays for another setting.
    world.companions[1].x = 1234;
    // The odd x set above would be lost if the companions were built anew.
    settings.music_sync = true;
    apply_settings(world, settings);
    EXPECT_EQ(world.companions[1].x, 1234);
    EXPECT_TRUE(world.companions[1].music_pulse);
    // Without friends the first companion remains, even though the pet is switched off.
    settings.pet_friends = 0;
    apply_settings(world, settings);
    EXPECT_EQ(world.companions.size(), 1u);
}
