/*
 * Draws companions into small buffers that start out empty and judges the result by its pixels:
 * how many are covered, where they lie, and whether two pictures agree. The tests build a pet with
 * `companion`, change the fields they are about and draw into a fresh `Frame`. Two of them go
 * through each pair of species and action with `for_all_companions`. No reference images are kept,
 * so the limits in the checks are loose enough for small changes of a figure.
 */
#include "renderer/companions/companions.h"

#include "draw/dirty_tiles.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <limits>
#include <string>
#include <vector>

namespace {

constexpr float ground_y = 150;

// The buffer looks into `pixels`, which is why what is drawn through it shows up in `covered`.
// `pixels` has to be declared first, since members are initialised in that order.
struct Frame {
    std::vector<uint32_t> pixels;
    PixelBuffer buffer;

    explicit Frame(int width = 240, int height = 190)
        : pixels(static_cast<size_t>(width) * static_cast<size_t>(height)), buffer{pixels, width, height} {}

    size_t covered() const { return pixels.size() - static_cast<size_t>(std::count(pixels.begin(), pixels.end(), 0u)); }
};

Pet companion(Species species, PetAction action, float x = 120) {
    Pet pet;
    // Both are set, so that the pet doesn't look as if its species had just changed.
    pet.species = pet.species_seen = species;
    pet.action = action;
    pet.anim_clock = 0.9f;
    pet.x = x;
    return pet;
}

template <typename Check>
void for_all_companions(Check check) {
    // The check gets its own pet by value and may change it. A failed ASSERT inside the check
    // leaves just that call, and the loops go on with the next pair.
    for (int species = 0; species < species_count; ++species) {
        for (int action = 0; action < pet_action_count; ++action) {
            SCOPED_TRACE("species " + std::to_string(species) + ", action " + std::to_string(action));
            check(companion(static_cast<Species>(species), static_cast<PetAction>(action)));
        }
    }
}

// Whatever is drawn outside the marked tiles would stay on the screen.
size_t unmarked_pixels(const Frame& frame, const DirtyTiles& tiles) {
    size_t unmarked = 0;
    for (int y = 0; y < frame.buffer.height; ++y) {
        for (int x = 0; x < frame.buffer.width; ++x) {
            // Tiles are numbered row by row, 64 to a word: tile 70 is bit 6 of word 1.
            const int bit = y / DirtyTiles::tile * tiles.columns + x / DirtyTiles::tile;
            const bool marked = tiles.words[static_cast<size_t>(bit) / 64] >> (bit % 64) & 1u;
            if (frame.buffer.row(y)[x] != 0 && !marked) ++unmarked;
        }
    }
    return unmarked;
}

}  // namespace

TEST(Companions, MarkWhatTheyCover) {
    for_all_companions([](Pet pet) {
        Frame frame;
        DirtyTiles tiles(frame.buffer.width, frame.buffer.height);
        tiles.clear();
        // Links the buffer to the tiles while it lives; the draw calls below get only the buffer,
        // yet their marks arrive in `tiles`.
        const FrameTarget target(frame.buffer, tiles);
        pet.emote_kind = EmoteKind::Heart;
        // Halfway through its duration the emote is in full view, so its pixels are tested along
        // with the figure's.
        pet.emote_age = 1;
        pet.emote_duration = 2;
        pet.beat_prop = BeatProp{BeatPropKind::Umbrella, 0.5f, 0.5f, 0, 1};
        draw_pet(frame.buffer, pet, ground_y, 1);
        draw_pet_costume(frame.buffer, pet, ground_y, Accessory::Santa, 1);
        draw_pet_emotes(frame.buffer, pet, ground_y, 1, 0, 240, true, true);
        // Without this an empty frame would pass the next check, as it has no unmarked pixels
        // either.
        EXPECT_GT(frame.covered(), 700u);
        EXPECT_EQ(unmarked_pixels(frame, tiles), 0u);
    });
}

// A hat beside the head or a scarf off the neck would hardly touch the figure.
TEST(Companions, WearTheirCostumes) {
    constexpr float far_ground = ground_y + 60;  // keeps the shadow away
    for_all_companions([](Pet pet) {
        if (pet.action == PetAction::Curl && pet.species != Species::Hedgehog) return;  // only a Hedgehog rolls up
        // The figure stays at its usual height in the frame, while the ground at 210 is below the
        // last row, 189.
        pet.y = ground_y;
        Frame figure;
        draw_pet(figure.buffer, pet, far_ground, 1);
        for (int costume = 0; costume <= 8; ++costume) {
            Frame worn;
            draw_pet_costume(worn.buffer, pet, far_ground, static_cast<Accessory>(costume), 1);
            const bool bare = costume == 0 || pet.action == PetAction::Sleep || pet.action == PetAction::Digging ||
                              pet.action == PetAction::Curl;
            // Checks both directions: a costume has to show where one is worn and to leave no
            // pixel where none is. The list repeats the actions that `draw_pet_costume` refuses,
            // so a change there has to be made here too.
            ASSERT_EQ(worn.covered() == 0, bare) << "costume " << costume;
            if (bare) continue;
            size_t touching = 0;
            // Figure and costume are drawn into separate frames, so a pixel counts when both cover
            // it. If a costume has 500 pixels, more than 60 must lie on the figure.
            for (size_t i = 0; i < worn.pixels.size(); ++i) touching += worn.pixels[i] != 0 && figure.pixels[i] != 0;
            EXPECT_GT(static_cast<double>(touching), 0.12 * static_cast<double>(worn.covered()))
                << "costume " << costume;
        }
    });
}

TEST(Companions, StayOffFramesThatTheyMiss) {
    constexpr float far = 1e30f;
    const float nan = std::numeric_limits<float>::quiet_NaN();
    // Far to the right, far to the left, far below, just off the left edge, and no number at all.
    // The huge values and the NaN would be undefined behaviour if they were converted to int
    // unchecked.
    for (const Vec2 place : {Vec2{far, 0}, Vec2{-far, 0}, Vec2{120, far}, Vec2{-200, 0}, Vec2{nan, 0}}) {
        Frame frame;
        Pet pet = companion(Species::Penguin, PetAction::Walk, place.x);
        pet.y = place.y;
        draw_pet(frame.buffer, pet, ground_y, 1);
        draw_pet_costume(frame.buffer, pet, ground_y, Accessory::Crown, 1);
        // The pet far below still stands at column 120, so its shadow on the ground may be seen;
        // the other places must leave the frame empty.
        const size_t shadow = place.y > 0 ? 1000 : 0;
        EXPECT_LE(frame.covered(), shadow) << place.x << ", " << place.y;
    }

    // One that is half outside looks as in a larger frame.
    Frame small(60, 190);
    Frame large;
    // At x = 55 the kitten reaches over the right edge of the frame that is 60 wide, but fits into
    // the one that is 240 wide.
    for (const Frame* frame : {&small, &large}) {
        draw_pet(frame->buffer, companion(Species::Kitten, PetAction::Stand, 55), ground_y, 1);
    }
    for (int y = 0; y < 190; ++y) {
        // Only the first 60 pixels of a row exist in both frames. Clipping must not shift or
        // change them.
        ASSERT_TRUE(std::equal(small.buffer.row(y), small.buffer.row(y) + 60, large.buffer.row(y))) << y;
    }

    Frame empty;
    Pet gone = companion(Species::Kitten, PetAction::Stand);
    gone.active = false;
    draw_pet(empty.buffer, gone, ground_y, 1);
    EXPECT_EQ(empty.covered(), 0u);
}

TEST(Companions, DisappearInTheSnow) {
    const auto lowest_body_row = [](const Pet& pet) {
        Frame frame;
        draw_pet(frame.buffer, pet, ground_y, 1);
        int lowest = 0;
        for (int y = 0; y < frame.buffer.height; ++y) {
            // The top byte is the pixel's alpha; fainter pixels, up to 60 of 255, don't count as
            // body. Later rows overwrite earlier ones, so the last hit is the lowest, and an empty
            // frame gives 0.
            if (std::any_of(frame.buffer.row(y), frame.buffer.row(y) + 240,
                            [](uint32_t pixel) { return pixel >> 24 > 60; })) {
                lowest = y;
            }
        }
        return lowest;
    };
    Pet pet = companion(Species::Penguin, PetAction::Stand);
    pet.play = SoloPlay{};
    pet.play->spot = pet.x;
    pet.play->ground_y = ground_y;
    pet.play->overlay = {PoseOverlayKind::Sink, 0, 0.8f, pet.x, 0};
    EXPECT_LT(lowest_body_row(pet), 150);

    // With the hole open, its lip lies before the body.
    pet.play->prop = PlayPropKind::SnowHole;
    // The same sunken pet as before, so the rows that are now covered below the ground line come
    // from the hole.
    pet.play->size = 1;
    EXPECT_GT(lowest_body_row(pet), 151);
}

TEST(Companions, ComeOutOfTheirHoleWhereItIs) {
    for (int species = 0; species < species_count; ++species) {
        Pet pet = companion(static_cast<Species>(species), PetAction::Stand);
        pet.play = SoloPlay{};
        pet.play->overlay = {PoseOverlayKind::Sink, 0, 0.8f, pet.x, 0};
        // The order matters: the pet first settles into the sunken pose, then the overlay is
        // removed, and the short second step catches it on its way out.
        pet.settle(1);
        pet.play->overlay = {};
        pet.settle(0.03f);
        Frame frame;
        draw_pet(frame.buffer, pet, ground_y, 1);
        float sum = 0;
        // Adds up the columns of the covered pixels, `i % 240` being the column in a frame of the
        // default width. Divided by their number this is the mean: columns 118 and 122 give 120.
        // The picture may be at most 12 px off, so it can't slide in from elsewhere.
        for (size_t i = 0; i < frame.pixels.size(); ++i) sum += frame.pixels[i] != 0 ? static_cast<float>(i % 240) : 0;
        EXPECT_NEAR(sum / static_cast<float>(frame.covered()), pet.x, 12) << "species " << species;
    }
}

TEST(Companions, ShowWhatTheyFeelWhenAllowed) {
    const auto covered = [](const Pet& pet, bool emote, bool zs) {
        Frame frame;
        draw_pet_emotes(frame.buffer, pet, ground_y, 1, 0, 240, emote, zs);
        return frame.covered();
    };
    Pet pet = companion(Species::ShibaPup, PetAction::Sleep);
    pet.mood = Mood::Asleep;
    // The two switches are independent: allowing emotes doesn't bring out the signs of sleep.
    EXPECT_EQ(covered(pet, true, false), 0u);
    EXPECT_GT(covered(pet, true, true), 0u);

    pet = companion(Species::ShibaPup, PetAction::Stand);
    pet.emote_kind = EmoteKind::Star;
    pet.emote_duration = 2;
    pet.emote_age = 0.02f;
    EXPECT_EQ(covered(pet, true, true), 0u) << "it has not appeared yet";
    pet.emote_age = 0.06f;
    const size_t small = covered(pet, true, true);
    pet.emote_age = 1;
    // In whole numbers, more than one and a half times the area: 40 pixels at first need more than
    // 60 later.
    EXPECT_GT(2 * covered(pet, true, true), 3 * small) << "it pops up";
    EXPECT_EQ(covered(pet, false, true), 0u);
}
