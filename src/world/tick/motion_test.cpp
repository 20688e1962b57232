/*
 * Runs whole worlds through their normal update for simulated hours and watches how the figures
 * move. The first test turns each figure into five points relative to its feet and looks for
 * single frames in which one of them leaps. The second follows the figures across a crowded
 * desktop and adds up the time they walk on the spot, the fox's flickering and the yeti's mood.
 * Seeds are set at the start of a test or round, so a failure can be run again.
 */
#include "base/random.h"
#include "base/vectors.h"
#include "world/poses/appearance.h"
#include "world/poses/bird_pose.h"
#include "world/poses/fox_pose.h"
#include "world/poses/pet_pose.h"
#include "world/poses/seal_pose.h"
#include "world/queries.h"
#include "world/test_desk.h"
#include "world/toys/snowball_stack.h"
#include "world/visitors/visits.h"
#include "world/world.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <string>

namespace {

using Body = std::array<Vec2, 5>;  // head, trunk and paws from the feet

// Takes a copy, whose facing can be replaced by the shown one without touching the world's pet.
// The builds have different parts, so each is mapped to the same five places; a bird has no hip
// here and gives its body twice.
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
    return {pose.head, pose.chest, pose.hip, pose.near_front_paw, pose.near_hind_paw};
}

Body shown_body(Fox fox) {
    fox.facing = fox_shown_facing(fox);
    // With the feet at 0 the pose comes out relative to them, so the way the fox travels is not
    // part of it.
    fox.x = fox.y = 0;
    const FoxPose pose = build_fox_pose(fox, 0);
    return {pose.head, pose.shoulder, pose.hip, pose.near_front_paw, pose.near_hind_paw};
}

// The last four frames of a figure.
struct Film {
    std::array<Body, 4> bodies;
    // False at first, so jump stays 0 until four real frames are in.
    std::array<bool, 4> counts{};

    void add(const Body& body, bool counts_too) {
        // The oldest frame is turned to the back, where the new one overwrites it.
        std::rotate(bodies.begin(), bodies.begin() + 1, bodies.end());
        std::rotate(counts.begin(), counts.begin() + 1, counts.end());
        bodies.back() = body;
        counts.back() = counts_too;
    }

    // How much farther something went in one frame than in those before and after it. A quick movement is no jump.
    float jump() const {
        // One frame that doesn't count silences the film for as long as it is in it, four frames
        // in all.
        if (std::find(counts.begin(), counts.end(), false) != counts.end()) return 0;
        float most = 0;
        for (size_t part = 0; part < bodies[0].size(); ++part) {
            // The step from one frame to the next; four frames give three. Steps of 2, 20 and 3 px
            // in a line differ by 18 and 17, a jump of 17. Steps of 2, 20 and 20 give 0, since the
            // movement goes on.
            const auto way = [&](size_t frame) { return bodies.at(frame + 1)[part] - bodies.at(frame)[part]; };
            most = std::max(most, std::min(length_of(way(1) - way(0)), length_of(way(1) - way(2))));
        }
        return most;
    }
};

// A full desktop: trees and snowmen among the icons, a campfire, windows, visitors and the yeti.
struct FullDesktop {
    static constexpr float width = 1920;
    static constexpr float frame = 1 / 35.0f;

    // Must come before world, which is built from it. The constructor has choose fill it first.
    Settings settings;
    World world;
    std::vector<WindowRect> windows{{5, 700, 860, 1200, 1000}, {6, 1300, 600, 1750, 760}, {7, 320, 300, 620, 900}};

    explicit FullDesktop(int round) : settings(choose(round)), world(width * monitors(round), 1080, settings) {
        std::vector<MonitorStrip> strips{{.x1 = width, .y1 = 1080, .ground = 1040, .has_taskbar = true}};
        if (monitors(round) == 2) strips.push_back({.x0 = width, .x1 = 2 * width, .y1 = 1000, .ground = 1000});
        strips[0].primary = true;
        set_monitor_layout(world, strips);
        world.pending_desktop.reset();
        world.icon_band = 240;
        world.icon_band_timer = 1e6f;
        apply_settings(world, settings);
        for (size_t i = 0; i < world.companions.size(); ++i) {
            Pet& pet = world.companions[i];
            // Round 0 starts with species 0, 4 and 8 and round 1 with 3, 7 and 11, each wrapped at
            // species_count. Both fields are set so that they agree.
            pet.species = pet.species_seen =
                static_cast<Species>((3 * round + 4 * static_cast<int>(i)) % species_count);
            // A different start for each pet and round; the + 1 keeps the first pet of round 0
            // from starting at 0.
            pet.rng = static_cast<uint32_t>(100 * round) + static_cast<uint32_t>(i) + 1;
        }
        // The settings go into each update, so they have to name the species that the first
        // companion was just given.
        settings.cute_pet_idx = static_cast<uint8_t>(world.companions[0].species);
        for (const float x : {120.0f, 1500.0f}) {
            world.festive_trees.push_back({.id = static_cast<uint32_t>(x), .x = x, .y = ground_at(world, x)});
        }
        for (const float x : {215.0f, 900.0f}) add_snowman(world, x, strip_ground_y(world, x), {20, 14, 10});
        summon_yeti(world);
        step(2);
    }

    // Odd rounds have two monitors.
    static float monitors(int round) { return round % 2 == 0 ? 1.0f : 2.0f; }

    static Settings choose(int round) {
        Settings chosen;
        chosen.amount = 0;
        chosen.pet_friends = 2;
        chosen.yeti_on = chosen.campfire_on = chosen.cocoa_mug_on = true;
        chosen.visit_freq = VisitFrequency::Every5Minutes;
        // Round 3 has the size of round 0 again, but on two monitors.
        chosen.char_size = static_cast<CharSize>(round % 3);
        return chosen;
    }

    // Each update takes a whole frame, so any time above 0 and up to one frame gives exactly one
    // update.
    void step(float seconds) {
        for (float t = 0; t < seconds; t += frame) {
            world.update(frame, windows, true, 1040, -500, -500, settings);
            world.particles.clear();
            world.sound_cues.clear();
        }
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
        settings.yeti_on = settings.campfire_on = true;
        settings.visitor = VisitorMode::Off;
        World world(1920, 1080, settings);
        world.pending_desktop.reset();
        set_monitor_layout(world, {{.x1 = 1920, .y1 = 1080, .ground = 1040, .primary = true}});
        world.icon_band = 0;
        world.icon_band_timer = 1e6f;
        apply_settings(world, settings);
        summon_yeti(world);
        std::fill(strip_pile(world, 0)->heights.begin(), strip_pile(world, 0)->heights.end(), 10.0f);
        for (size_t i = 0; i < world.companions.size(); ++i) {
            Pet& pet = world.companions[i];
            // Quarter 0 has species 0, 1 and 2, the next one 3, 4 and 5, and so on around
            // species_count.
            pet.species = pet.species_seen = static_cast<Species>((3 * quarter + static_cast<int>(i)) % species_count);
        }
        const std::vector<WindowRect> windows{{5, 700, 860, 1300, 1000}, {6, 1400, 700, 1850, 900}};
        std::array<Film, 4> films;
        for (int frame = 0; frame < 15 * 60 * 35; ++frame) {
            // Taken before the update, as a landing shows by the squash growing within the frame.
            const std::vector<Pet> before = world.companions;
            const float fox_squash = world.fox.squash;
            // Waits of more than 25 s are cut short, so that many scenes fit into a quarter of an
            // hour.
            world.scene_director.cooldown = std::min(world.scene_director.cooldown, 25.0f);
            world.update(1 / 35.0f, windows, false, 0, -500, -500, settings);
            world.particles.clear();
            world.sound_cues.clear();
            // Whoever lands gives way with all its weight.
            films[3].add(shown_body(world.fox), world.fox.squash <= fox_squash + 0.1f);
            // The three companions have films 0 to 2 and the fox has film 3; the message below
            // relies on that.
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

TEST(Motion, EverybodyGetsOnWhereMuchStandsInTheWay) {
    constexpr float farthest = 15;  // px in a frame
    constexpr float half_an_hour = 1800;
    float lost = 0;  // s, after the first one of each try
    int flickers = 0;
    for (int round = 0; round < 4; ++round) {
        seed_process(static_cast<uint64_t>(round) + 1);
        FullDesktop desktop(round);
        World& world = desktop.world;
        std::array<OnTheSpot, 4> walks;
        bool fox_turned = false;
        float calm = 0;
        float dazed = 0;
        for (float t = 0; t < half_an_hour; t += FullDesktop::frame) {
            const std::vector<Pet> before = world.companions;
            const Fox fox = world.fox;
            // Half a frame makes step run exactly once, whatever rounding does to the sum.
            desktop.step(FullDesktop::frame / 2);
            for (size_t i = 0; i < 3; ++i) {
                const Pet& pet = world.companions.at(i);
                // Looks at both ends of the frame, so take-off and landing count as flight too.
                const bool flies = pet.vy != 0 || before.at(i).vy != 0;
                ASSERT_TRUE(flies || std::fabs(pet.x - before.at(i).x) < farthest)
                    << companion_profile(pet.species).species << ", round " << round << " after " << t << " s: from "
                    << before.at(i).x << " to " << pet.x;
                if (pet.action == PetAction::Climb && pet.vy == 0) {
                    const auto climbed = std::find_if(world.windows.begin(), world.windows.end(),
                                                      [&](const auto& one) { return one.handle == pet.climb->window; });
                    // A climber may hang at most 50 px below its window's lower edge.
                    ASSERT_LT(pet.y, climbed->bottom + 50) << "holds on to nothing";
                }
                // Whoever chases its tail is in the Walk action but is meant to stay where it is.
                const bool chases_tail = pet.beat_overlay.kind == PoseOverlayKind::Spin;
                walks.at(i).watch(pet.x, pet.action == PetAction::Walk && !chases_tail, FullDesktop::frame);
            }
            const bool leaps = world.fox.vy != 0 || fox.vy != 0 || world.fox.puppet;
            ASSERT_TRUE(leaps || std::fabs(world.fox.x - fox.x) < farthest)
                << "the fox, round " << round << " after " << t << " s: from " << fox.x << " to " << world.fox.x;
            const bool turns = world.fox.facing != fox.facing;
            // Turning in two frames running is a flicker; a single turn is not.
            flickers += turns && fox_turned ? 1 : 0;
            fox_turned = turns;
            const bool runs = world.fox.state == FoxState::Wander || world.fox.state == FoxState::Dash;
            walks[3].watch(world.fox.x, runs && !leaps, FullDesktop::frame);
            // Counts for each of the four walkers on its own, so two that are stuck together cost
            // double.
            for (const OnTheSpot& walk : walks) lost += walk.seconds > 1 ? FullDesktop::frame : 0;
            calm += world.yeti.mode == YetiMode::Juggle || world.yeti.mode == YetiMode::Rest ? FullDesktop::frame : 0;
            dazed += world.yeti.mode == YetiMode::Knocked ? FullDesktop::frame : 0;
        }
        // In each round the yeti must juggle or rest for longer than it lies knocked out.
        EXPECT_GT(calm, dazed) << round;
    }
    // Less than 2 s for four walkers over four half hours, which is eight hours of watching.
    EXPECT_LT(lost, 2);
    EXPECT_LT(flickers, 40) << "the fox turns to and fro";
    RecordProperty("lost", std::to_string(lost));
    RecordProperty("flickers", flickers);
}
