#include "base/random.h"
#include "base/vectors.h"
#include "world/poses/appearance.h"
#include "world/poses/bird_pose.h"
#include "world/poses/fox_pose.h"
#include "world/poses/pet_pose.h"
#include "world/poses/seal_pose.h"
#include "world/queries.h"
#include "world/world.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <string>

namespace {

using Body = std::array<Vec2, 5>;  // head, trunk and paws from the feet

Body shown_body(Pet pet) {
    pet.facing = pet.shown_facing();
    switch (build_of(pet.species)) {
        case PetBuild::Bird: {
            const BirdPose pose = blend_bird_pose(pet.species == Species::Penguin, pet, {}, 1);
            return {pose.head, pose.body, pose.body, pose.near_foot, pose.far_foot};
        }
        case PetBuild::Seal: {
            const SealPose pose = blend_seal_pose(pet, {}, 1);
            return {pose.head, pose.chest, pose.body, pose.near_flipper, pose.far_flipper};
        }
        case PetBuild::FourLegged:
            break;
    }
    const PetPose pose = blend_action_pose(PetAppearance::of_species(pet.species), pet, {}, 1);
    return {pose.head, pose.chest, pose.hip, pose.front_paw_b, pose.rear_paw_b};
}

Body shown_body(Fox fox) {
    fox.facing = fox_shown_facing(fox);
    fox.x = fox.y = 0;
    const FoxPose pose = build_fox_pose(fox, 0);
    return {pose.head, pose.shoulder, pose.hip, pose.near_front_paw, pose.near_hind_paw};
}

// The last four frames of a figure.
struct Film {
    std::array<Body, 4> bodies;
    std::array<bool, 4> counts{};

    void add(const Body& body, bool counts_too) {
        std::rotate(bodies.begin(), bodies.begin() + 1, bodies.end());
        std::rotate(counts.begin(), counts.begin() + 1, counts.end());
        bodies.back() = body;
        counts.back() = counts_too;
    }

    // How much farther something went in one frame than in those before and after it. A quick movement is no jump.
    float jump() const {
        if (std::find(counts.begin(), counts.end(), false) != counts.end()) return 0;
        float most = 0;
        for (size_t part = 0; part < bodies[0].size(); ++part) {
            const auto way = [&](size_t frame) { return bodies.at(frame + 1)[part] - bodies.at(frame)[part]; };
            most = std::max(most, std::min(length_of(way(1) - way(0)), length_of(way(1) - way(2))));
        }
        return most;
    }
};

}  // namespace

// An hour with all that companions and fox do, alone, together and in scenes.
TEST(Motion, NobodyJumpsFromOneFrameToTheNext) {
    constexpr float farthest = 15;  // px
    seed_process(3);
    for (int quarter = 0; quarter < 4; ++quarter) {
        Settings settings;
        settings.amount = 0;
        settings.pet_friends = 2;
        settings.char_size = CharSize::Normal;
        settings.fox_on = true;
        settings.yeti_on = false;
        settings.visitor = VisitorMode::Off;
        World world(1920, 1080, settings);
        world.pending_scene.reset();
        set_monitor_layout(world, {{.x1 = 1920, .y1 = 1080, .ground = 1040, .primary = true}});
        world.icon_band = 0;
        world.icon_band_timer = 1e6f;
        apply_settings(world, settings);
        std::fill(strip_pile(world, 0)->heights.begin(), strip_pile(world, 0)->heights.end(), 10.0f);
        for (size_t i = 0; i < world.companions.size(); ++i) {
            Pet& pet = world.companions[i];
            pet.species = pet.species_seen = static_cast<Species>((3 * quarter + static_cast<int>(i)) % species_count);
        }
        const std::vector<WindowRect> windows{{5, 700, 860, 1300, 1000}, {6, 1400, 700, 1850, 900}};
        std::array<Film, 4> films;
        for (int frame = 0; frame < 15 * 60 * 35; ++frame) {
            const std::vector<Pet> before = world.companions;
            const float fox_squash = world.fox.squash;
            world.scene_director.cooldown = std::min(world.scene_director.cooldown, 25.0f);
            world.update(1 / 35.0f, windows, false, 0, -500, -500, settings);
            world.particles.clear();
            world.sound_cues.clear();
            // Whoever lands gives way with all its weight.
            films[3].add(shown_body(world.fox), world.fox.squash <= fox_squash + 0.1f);
            for (size_t i = 0; i < 3; ++i) {
                const Pet& pet = world.companions.at(i);
                films.at(i).add(shown_body(pet), pet.squash <= before.at(i).squash + 0.1f);
            }
            for (size_t i = 0; i < films.size(); ++i) {
                ASSERT_LT(films.at(i).jump(), farthest)
                    << (i < 3 ? companion_profile(world.companions.at(i).species).species : "the fox") << ", quarter "
                    << quarter << ", frame " << frame;
            }
        }
    }
}
