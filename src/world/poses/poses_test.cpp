/*
 * Holds the pose solver and the two anchor functions to limits and symmetries rather than to
 * stored poses. The pose tests build a Pet with posing, solve it through pose_of and judge the
 * result mainly by its seven joints, where largest_step gives the longest way that one joint moves
 * between two poses. The sweeps go through the species in four_legged, and SCOPED_TRACE names the
 * combination that failed. Y grows downwards, so a smaller y is higher up.
 */
#include "base/vectors.h"
#include "world/poses/appearance.h"
#include "world/poses/pet_pose.h"

#include <gtest/gtest.h>

#include <array>
#include <cmath>
#include <vector>

namespace {

constexpr Vec2 feet{200, 300};

const std::vector<Species> four_legged{Species::SnowFox,   Species::Kitten,   Species::ShibaPup, Species::Bunny,
                                       Species::PolarBear, Species::Reindeer, Species::Hedgehog, Species::MintDragon};

// Places the pet at feet in unscaled px; pose_of does the scaling. The stance change keeps its
// defaults, so a test that wants a blend sets from and progress itself.
Pet posing(Species species, PetAction action, float clock = 0.7f) {
    Pet pet;
    pet.species = pet.species_seen = species;
    pet.action = action;
    pet.anim_clock = clock;
    pet.x = feet.x;
    pet.y = feet.y;
    return pet;
}

PetPose pose_of(const Pet& pet, float scale = 1) {
    return blend_action_pose(PetAppearance::of_species(pet.species), pet, feet * scale, scale);
}

std::array<Vec2, 7> joints_of(const PetPose& pose) {
    return {pose.hip,           pose.chest,         pose.head,          pose.far_hind_paw,
            pose.near_hind_paw, pose.far_front_paw, pose.near_front_paw};
}

// Both arrays list the joints in the same order, so index i compares a joint with itself. Taking
// the maximum lets a single jumping joint show, where an average would hide it.
float largest_step(const PetPose& a, const PetPose& b) {
    float largest = 0;
    for (size_t i = 0; i < 7; ++i) largest = std::max(largest, length_of(joints_of(b)[i] - joints_of(a)[i]));
    return largest;
}

std::string label(Species species, int action) {
    return "species " + std::to_string(static_cast<int>(species)) + ", action " + std::to_string(action);
}

}  // namespace

TEST(PetPoses, HoldTogetherInEveryAction) {
    for (const Species species : four_legged) {
        const PetAppearance& look = PetAppearance::of_species(species);
        for (int action = 0; action < pet_action_count; ++action) {
            SCOPED_TRACE(label(species, action));
            Pet pet = posing(species, static_cast<PetAction>(action));
            // Digging may bring the head down to the ground, so it is excused from the head height
            // check below, but not from the limits on the joints.
            const bool buried = pet.action == PetAction::Digging;
            // Takes 54 samples up to 6.89, a little more than the full turn of 2 pi that a
            // movement following sin(clock) needs.
            for (float clock = 0; clock < 7; clock += 0.13f) {
                pet.anim_clock = clock;
                const PetPose pose = pose_of(pet);
                EXPECT_LT(length_of(pose.head - pose.chest), look.head_forward + look.head_rise + look.head_rx + 4);
                EXPECT_LT(length_of(pose.chest - pose.hip), 1.4f * look.body_length + 8);
                for (const Vec2 joint : joints_of(pose)) {
                    EXPECT_LE(joint.y, feet.y + 0.01f);
                    EXPECT_GT(joint.y, feet.y - 60);
                }
                if (!buried) {
                    EXPECT_LT(pose.head.y, feet.y - 0.4f * look.head_ry);
                }
            }
        }
    }
}

TEST(PetPoses, MoveWithoutJumps) {
    for (const Species species : four_legged) {
        for (int action = 0; action < pet_action_count; ++action) {
            SCOPED_TRACE(label(species, action));
            Pet pet = posing(species, static_cast<PetAction>(action), 0);
            PetPose last = pose_of(pet);
            for (int i = 1; i < 700; ++i) {
                pet.anim_clock = static_cast<float>(i) * 0.01f;
                const PetPose next = pose_of(pet);
                // The clock advances by 0.01 per step, so 1.5 px allows a joint at most 150 px per
                // unit of clock. A branch that switches the pose at some clock value shows up as
                // one long step.
                EXPECT_LT(largest_step(last, next), 1.5f) << pet.anim_clock;
                last = next;
            }
        }
    }
}

TEST(PetPoses, BlendFromOneActionToTheNext) {
    for (const Species species : four_legged) {
        for (int from = 0; from < pet_action_count; ++from) {
            for (int to = 0; to < pet_action_count; ++to) {
                if (from == to || to == static_cast<int>(PetAction::Dangle)) continue;
                SCOPED_TRACE(label(species, from) + " to " + std::to_string(to));
                Pet pet = posing(species, static_cast<PetAction>(to));
                // Taken before the blend is set up, so it is the plain target that the blend must
                // have reached at progress 1.
                const PetPose end = pose_of(pet);
                pet.stance_change.newest().from.action = static_cast<PetAction>(from);
                pet.stance_change.newest().progress = 0;
                PetPose last = pose_of(pet);
                const float way = largest_step(last, end);
                for (int i = 1; i <= 50; ++i) {
                    pet.stance_change.newest().progress = static_cast<float>(i) / 50.0f;
                    const PetPose next = pose_of(pet);
                    // Each step covers 2% of the progress. Allowing 6% of the whole way leaves
                    // room for easing, which is faster in the middle, and 0.01 px covers rounding
                    // when the two poses nearly agree. With a way of 20 px, a step must stay below
                    // 1.21 px.
                    ASSERT_LT(largest_step(last, next), 0.01f + 0.06f * way);
                    last = next;
                }
                EXPECT_LT(largest_step(last, end), 0.01f);
            }
        }
    }
}

// A tail that wags slowly and one that wags fast have nothing in common after some minutes; their mixture must not
// flutter.
TEST(PetPoses, BlendTheWagOfTheTail) {
    Pet pet = posing(Species::SnowFox, PetAction::Walk, 5000);
    pet.stance_change.newest().from = {PetAction::Stand, pet.anim_clock};
    // Compares swing times sine instead of the phase. Two phases that are 1000 radians apart,
    // mixed evenly, would turn by 10 radians in each hundredth of progress.
    const auto wag = [&](float progress) {
        pet.stance_change.newest().progress = progress;
        const PetPose pose = pose_of(pet);
        return pose.tail_wag * std::sin(pose.tail_phase);
    };
    for (float progress = 0; progress < 0.99f; progress += 0.01f) {
        EXPECT_NEAR(wag(progress), wag(progress + 0.01f), 0.01f) << progress;
    }
}

TEST(PetPoses, MirrorTheOtherWay) {
    for (const Species species : four_legged) {
        for (const PetAction action :
             {PetAction::Rest, PetAction::Stand, PetAction::LieAwake, PetAction::Walk, PetAction::Hop, PetAction::Sleep,
              PetAction::Stretching, PetAction::Climb, PetAction::Tumble}) {
            SCOPED_TRACE(label(species, static_cast<int>(action)));
            Pet pet = posing(species, action);
            const PetPose right = pose_of(pet, 2);
            pet.facing = -1;
            const PetPose left = pose_of(pet, 2);
            for (size_t i = 0; i < 7; ++i) {
                // At scale 2 the feet are at x 400, so the mirror image of x is 800 - x: a joint
                // at 420 must come out at 380.
                EXPECT_NEAR(joints_of(left)[i].x, 4 * feet.x - joints_of(right)[i].x, 0.01f);
                EXPECT_NEAR(joints_of(left)[i].y, joints_of(right)[i].y, 0.01f);
            }
            EXPECT_NEAR(left.tilt, -right.tilt, 0.0001f);
            EXPECT_EQ(left.facing, -right.facing);
        }
    }
}

TEST(PetPoses, BendWithItsMoment) {
    const auto pose_with = [](auto change) {
        Pet pet = posing(Species::Kitten, PetAction::Stand);
        change(pet);
        return pose_of(pet);
    };
    const PetPose plain = pose_with([](Pet&) {});

    // Values on both sides pin the thresholds: a glance of 0.45 backwards doesn't turn the pet
    // round yet, 0.46 does. In the same way a squash of 0.05 still counts as standing and 0.06
    // doesn't.
    EXPECT_EQ(pose_with([](Pet& pet) { pet.look.x = -0.45f; }).facing, 1);
    EXPECT_EQ(pose_with([](Pet& pet) { pet.look.x = -0.46f; }).facing, -1);
    EXPECT_NEAR(pose_with([](Pet& pet) { pet.look.y = -1; }).head.y, plain.head.y - 2, 0.001f);
    EXPECT_EQ(pose_with([](Pet& pet) { pet.squash = 0.05f; }).kind, PetPoseKind::Standing);
    EXPECT_EQ(pose_with([](Pet& pet) { pet.squash = 0.06f; }).kind, PetPoseKind::Squashed);
    EXPECT_GT(pose_with([](Pet& pet) { pet.mood = Mood::Content; }).tail_wag, plain.tail_wag);

    const auto run = [](PetAction action) {
        return [action](Pet& pet) {
            pet.beat_overlay.kind = PoseOverlayKind::Run;
            pet.action = action;
        };
    };
    EXPECT_EQ(pose_with(run(PetAction::Walk)).kind, PetPoseKind::Zooming);
    EXPECT_EQ(pose_with(run(PetAction::Attend)).kind, PetPoseKind::Seated);

    // Who is held hangs, whatever it did.
    const PetPose held = pose_with([](Pet& pet) { pet.carried = true; });
    // Sets the run overlay and a full squash along with carried. The joints must still match those
    // of the pet that is merely held, so being carried has to win over both.
    const PetPose held_running = pose_with([&](Pet& pet) {
        run(PetAction::Walk)(pet);
        pet.squash = 1;
        pet.carried = true;
    });
    EXPECT_EQ(held.kind, PetPoseKind::Dangling);
    EXPECT_LT(largest_step(held, held_running), 0.001f);
}

TEST(PetPoses, PutTheMuzzleInFrontOfTheHead) {
    for (const Species species : four_legged) {
        for (const float facing : {1.0f, -1.0f}) {
            Pet pet = posing(species, PetAction::Stand);
            pet.facing = facing;
            const Vec2 muzzle = pet_head_anchor(pet, 0);
            const Vec2 head = pose_of(pet).head;
            const PetAppearance& look = PetAppearance::of_species(species);
            EXPECT_GT(facing * (muzzle.x - head.x), 0.58f * look.head_rx);
            EXPECT_NEAR(muzzle.y, head.y, 0.5f * look.head_ry);
        }
    }
}

TEST(Emotes, HaveRoomOnTheirMonitor) {
    Pet pet = posing(Species::Kitten, PetAction::Stand);
    pet.emote_kind = EmoteKind::Heart;
    pet.emote_duration = 2;
    const auto anchor = [&] { return emote_anchor(pet, 700, 2, 0, 800, 1600); };

    pet.emote_age = 0.02f;
    EXPECT_FALSE(anchor());
    pet.emote_age = 1;
    ASSERT_TRUE(anchor());
    // The anchor is in scaled px, hence the factor 2: the pet is at 400 here and at 770 after its
    // move to 385.
    EXPECT_GT(anchor()->x, 2 * pet.x);
    pet.x = 385;  // at the right edge it changes sides
    EXPECT_LT(anchor()->x, 2 * pet.x);
    pet.y = 20;  // and stays below the upper one
    EXPECT_EQ(anchor()->y, 32);
}
