/*
 * Checks that `space_bubbles` keeps bubbles and the pets' emotes from covering one another and
 * holds bubbles inside the monitor. The two pets stand 50 px apart at the bottom of a 1920 by 1080
 * world, close enough for their emotes to collide.
 */
#include "world/visitors/bubble.h"

#include "world/world.h"

#include <gtest/gtest.h>

namespace {

struct Bubbles : testing::Test {
    World world{1920, 1080, {}};

    Bubbles() {
        world.companions.resize(2);
        for (Pet& pet : world.companions) {
            pet.x = 800;
            pet.y = 1080;
        }
        world.companions[1].x = 850;
    }

    static void emote(Pet& pet, float age) {
        pet.emote_kind = EmoteKind::Star;
        pet.emote_age = age;
        pet.emote_duration = 1.5f;
    }
};

}  // namespace

TEST_F(Bubbles, KeepApartAndOnTheirMonitor) {
    world.bubbles = {{500, 500, 1, 2, {}}, {600, 500, 1, 2, {}}, {1930, 400, 1, 2, {}}, {300, 1085, 1, 2, {}}};
    space_bubbles(world);
    // Of the two bubbles 100 px apart one goes, so the one from 1930 is now at index 1, drawn in
    // to 16 px from the right edge.
    ASSERT_EQ(world.bubbles.size(), 3u);
    EXPECT_EQ(world.bubbles[1].x, 1904);
    EXPECT_EQ(world.bubbles[2].y, 1062);

    // At 1.5 times the size even 150 px is too close.
    world.character_scale = 1.5f;
    world.bubbles = {{500, 500, 1, 2, {}}, {650, 500, 1, 2, {}}};
    space_bubbles(world);
    EXPECT_EQ(world.bubbles.size(), 1u);
}

TEST_F(Bubbles, TheLaterOneGivesWay) {
    Pet& pet = world.companions[0];
    emote(pet, 1);
    world.bubbles = {{820, 1020, 0.02f, 2, {}}};
    space_bubbles(world);
    EXPECT_TRUE(world.bubbles.empty());
    EXPECT_EQ(pet.emote_kind, EmoteKind::Star);

    world.bubbles = {{820, 1020, 0.5f, 2, {}}};
    space_bubbles(world);
    EXPECT_EQ(world.bubbles.size(), 1u);
    EXPECT_EQ(pet.emote_kind, EmoteKind::None);

    emote(pet, 1);
    // A pet in a scene keeps its emote, although the bubble is still there.
    pet.in_scene = true;
    space_bubbles(world);
    EXPECT_EQ(pet.emote_kind, EmoteKind::Star);
}

TEST_F(Bubbles, AnEmoteWaitsForRoom) {
    Pet& first = world.companions[0];
    Pet& second = world.companions[1];
    emote(first, 0.03f);
    emote(second, 0.03f);
    space_bubbles(world);
    EXPECT_EQ(first.emote_kind, EmoteKind::Star);
    EXPECT_EQ(second.emote_kind, EmoteKind::None);
    ASSERT_TRUE(second.deferred_emote);
    first.emote_age = 1;
    space_bubbles(world);
    EXPECT_EQ(second.emote_kind, EmoteKind::None);

    // With the first emote over, the second pet gets its turn, with a kind other than its last
    // one.
    first.emote_kind = EmoteKind::None;
    second.last_emote_kind = EmoteKind::Star;
    space_bubbles(world);
    EXPECT_NE(second.emote_kind, EmoteKind::None);
    EXPECT_NE(second.emote_kind, EmoteKind::Star);
    EXPECT_EQ(second.emote_duration, 1.5f);
    EXPECT_FALSE(second.deferred_emote);
}
