#pragma once

#include "base/types.h"
#include "config/desktop_file.h"
#include "world/toys/snowball.h"

#include <array>
#include <cstdint>
#include <span>
#include <vector>

// A snowman is three stacked balls, not a record: base, body and head.

struct SnowmanRef {
    uint32_t base_id = 0;
    uint32_t head_id = 0;
    float head_x = 0;  // centre; the base has the same x
    float head_y = 0;
};

struct SnowmanHit {
    uint32_t base_id = 0;
    double time = 0;    // world time of the last one
    uint8_t count = 1;  // the fifth breaks it
};

struct SnowmanWobble {
    uint32_t base_id = 0;
    float time = 0;  // s, gone above 0.9
};

// Three balls that come in by hops.
struct SnowmanHopBuild {
    uint32_t base_id = 0;
    uint32_t body_id = 0;
    uint32_t head_id = 0;
    float base_radius = 0;
    float start_x = 0;
    float target_x = 0;
    float delay = 0;
    float elapsed = 0;
    uint32_t puffs_done = 0;  // hops already marked with snow
};

// The snowman that builds itself: balls rolled across the snow one after another.
struct AutoSnowmanBuild {
    static constexpr std::array<float, 3> radii{20.0f, 14.4f, 10.4f};

    std::array<uint32_t, 3> ids{};  // base, body, head; a ball exists only from its stage on
    uint8_t stage = 0;              // roll base, roll body, hop, roll head, hop
    float elapsed = 0;
    float dir = 1;
    float start_x = 0;
    float target_x = 0;
    Vec2 hop_from;
};

struct SnowmanStyle {
    SnowmanHat hat{};
    uint8_t color = 0;
};

// Those that stand on the ground.
std::vector<SnowmanRef> find_snowmen(const std::vector<Snowball>& balls);

// With their places at home. Those whose head the fox has taken are whole again.
std::vector<SavedSnowman> snowmen_to_save(const World& world);
void remember_stolen_head(World& world, uint32_t ball);
void restore_snowmen(World& world, const std::vector<SavedSnowman>& snowmen);

// Whoever stands near `x` was disturbed.
void forget_snowman_looks_near(World& world, float x);
SnowmanStyle next_snowman_style(World& world);
void step_hop_builds(World& world, float dt);
void spawn_one_snowman(World& world);

// Snowmen hop in; returns how many have set out.
int send_snowmen(World& world);

// Room for one between `ends`; `placed` don't stand there yet.
bool snowman_spot_is_free(const World& world, float x, float radius, Span ends, std::span<const Obstacle> placed);
