/*
 * Tests the poses of the two birds and the seal by a handful of points, since the limits are the
 * same for either kind of body. outline_of solves the blended pose of a pet and reduces it to an
 * Outline, and largest_step compares two of those. The tests then run through actions, clock and
 * blend progress in small steps and look for jumps, broken mirroring, points below the ground and
 * effects that should or shouldn't show.
 */
#include "base/vectors.h"
#include "world/poses/bird_pose.h"
#include "world/poses/seal_pose.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <string>
#include <vector>

namespace {

constexpr Vec2 feet{200, 300};

// What counts of either kind of body.
struct Outline {
    // largest_step pairs the points by their index, so both outlines have to come from the same
    // kind of body: the seal has six points, a bird four.
    std::vector<Vec2> points;  // the head is the first, the body the second
    float side = 1;            // of the head
    float lean = 0;            // of the head
    bool has_head = true;
};

// The feet are scaled along with the pose, so at scale 2 they stand at x 400.
Outline outline_of(Species species, const Pet& pet, float scale = 1) {
    if (species == Species::HarpSeal) {
        const SealPose pose = blend_seal_pose(pet, feet * scale, scale);
        return {{pose.head, pose.body, pose.chest, pose.tail, pose.far_flipper, pose.near_flipper},
                pose.facing,
                pose.tilt + pose.head_tilt,
                pose.head_hidden < 0.5f};
    }
    const BirdPose pose = blend_bird_pose(species == Species::Penguin, pet, feet * scale, scale);
    return {{pose.head, pose.body, pose.far_foot, pose.near_foot},
            pose.look,
            pose.look * pose.head_tilt,
            pose.head_hidden < 0.5f};
}

Pet posing(Species species, PetAction action, float clock = 0.7f) {
    Pet pet;
    pet.species = species;
    pet.action = action;
    pet.anim_clock = clock;
    return pet;
}

// The way of the point that moves farthest, so a single jumping foot isn't averaged away.
float largest_step(const Outline& a, const Outline& b) {
    float largest = 0;
    for (size_t i = 0; i < a.points.size(); ++i) largest = std::max(largest, length_of(b.points[i] - a.points[i]));
    return largest;
}

template <typename Check>
void for_all_poses(Check check) {
    for (const Species species : {Species::Penguin, Species::Duckling, Species::HarpSeal}) {
        for (int action = 0; action < pet_action_count; ++action) {
            SCOPED_TRACE("species " + std::to_string(static_cast<int>(species)) + ", action " + std::to_string(action));
            // A failed ASSERT in the check leaves just that call, and the loop goes on with the
            // next pose; the trace names the one that failed.
            check(species, static_cast<PetAction>(action));
        }
    }
}

}  // namespace

TEST(BirdsAndSeal, HoldTogetherAndMoveWithoutJumps) {
    for_all_poses([](Species species, PetAction action) {
        Outline last = outline_of(species, posing(species, action, 0));
        for (float clock = 0; clock < 12; clock += 0.01f) {
            const Outline next = outline_of(species, posing(species, action, clock));
            // A hundredth of the clock may move no point by 1.2 px or more. The first pass
            // compares clock 0 with itself.
            ASSERT_LT(largest_step(last, next), 1.2f) << clock;
            ASSERT_LT(length_of(next.points[0] - next.points[1]), 23) << clock;
            // y grows downwards, so this is how deep a point may lie in the ground; with the head
            // in the snow it may be 3 px.
            for (const Vec2 point : next.points) ASSERT_LE(point.y, feet.y + (next.has_head ? 0.5f : 3.0f)) << clock;
            last = next;
        }
    });
}

TEST(BirdsAndSeal, MirrorTheOtherWay) {
    for (const Species species : {Species::Penguin, Species::Duckling, Species::HarpSeal}) {
        for (const PetAction action : {PetAction::Rest, PetAction::LieAwake, PetAction::Walk, PetAction::Sleep,
                                       PetAction::Digging, PetAction::Stretching, PetAction::Perch}) {
            Pet pet = posing(species, action);
            const Outline right = outline_of(species, pet, 2);
            pet.facing = -1;
            const Outline left = outline_of(species, pet, 2);
            EXPECT_EQ(left.side, -right.side);
            EXPECT_NEAR(left.lean, -right.lean, 0.001f);
            for (size_t i = 0; i < right.points.size(); ++i) {
                // Mirrored about the feet at 2 * feet.x, so the two places add up to twice that:
                // 410 on one side belongs to 390 on the other, 800 in all.
                EXPECT_NEAR(left.points[i].x, 4 * feet.x - right.points[i].x, 0.01f);
                EXPECT_NEAR(left.points[i].y, right.points[i].y, 0.01f);
            }
        }
    }
}

TEST(BirdsAndSeal, BlendFromOneActionToTheNext) {
    for_all_poses([](Species species, PetAction action) {
        for (int from = 0; from < pet_action_count; ++from) {
            Pet pet = posing(species, action);
            const Outline end = outline_of(species, pet);
            // Progress 0 is still the pose it comes from, progress 1 the new one.
            pet.stance_change.newest().from.action = static_cast<PetAction>(from);
            pet.stance_change.newest().progress = 0;
            Outline last = outline_of(species, pet);
            const float way = largest_step(last, end);
            for (int i = 1; i <= 50; ++i) {
                pet.stance_change.newest().progress = static_cast<float>(i) / 50.0f;
                const Outline next = outline_of(species, pet);
                // An even blend would take 0.02 of the way in each of the 50 steps. Up to four
                // times that is allowed for easing, and 0.3 px for short ways.
                ASSERT_LT(largest_step(last, next), 0.3f + 0.08f * way) << "from " << from << " at " << i;
                last = next;
            }
            EXPECT_LT(largest_step(last, end), 0.01f);
        }
    });
}

// It dives in head first and comes out of the snow before its head is seen.
TEST(BirdsAndSeal, HideTheirHeadsInTheSnow) {
    for (const Species species : {Species::Penguin, Species::Duckling, Species::HarpSeal}) {
        for (const bool into : {true, false}) {
            Pet pet = posing(species, into ? PetAction::Digging : PetAction::Stand);
            pet.stance_change.newest().from.action = into ? PetAction::Stand : PetAction::Digging;
            // Just before and just after the middle, where the head is switched off or on. In both
            // it has to be less than 3 px above the ground, or it would vanish in plain sight.
            for (const float progress : {0.49f, 0.51f}) {
                pet.stance_change.newest().progress = progress;
                const Outline outline = outline_of(species, pet);
                EXPECT_EQ(outline.has_head, into == (progress < 0.5f));
                EXPECT_GT(outline.points[0].y, feet.y - 3);
            }
        }
    }
}

TEST(BirdsAndSeal, BendWithTheirMoment) {
    for (const Species species : {Species::Penguin, Species::Duckling, Species::HarpSeal}) {
        const auto outline_with = [&](auto change) {
            Pet pet = posing(species, PetAction::Walk);
            change(pet);
            return outline_of(species, pet);
        };
        const Outline walking = outline_with([](Pet&) {});
        const Outline running = outline_with([](Pet& pet) { pet.beat_overlay.kind = PoseOverlayKind::Run; });
        EXPECT_GT(largest_step(walking, running), 3);

        const Outline held = outline_with([](Pet& pet) { pet.carried = true; });
        const Outline held_running = outline_with([](Pet& pet) {
            pet.carried = true;
            pet.squash = 1;
            pet.beat_overlay.kind = PoseOverlayKind::Run;
        });
        // Held by the pointer, it hangs the same whatever the landing and the overlay say, hence
        // the exact 0.
        EXPECT_EQ(largest_step(held, held_running), 0);

        const auto head_y = [&](PetAction action, float squash) {
            Pet pet = posing(species, action);
            pet.squash = squash;
            return outline_of(species, pet).points[0].y;
        };
        // The squash is 0 here, so the crouch comes from the action alone; a greater y is lower.
        EXPECT_GT(head_y(PetAction::Skid, 0), head_y(PetAction::Stand, 0) + 3) << "a landing presses it down";
        EXPECT_EQ(head_y(PetAction::Sleep, 0), head_y(PetAction::Sleep, 1));
    }
}
