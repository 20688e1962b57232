#pragma once

#include "base/types.h"
#include "world/strip.h"

#include <array>
#include <cstdint>
#include <optional>

struct World;

// Every length of a tree is tree units x `size` x character scale.
struct FestiveTree {
    uint32_t id = 0;
    SurfaceKind surface = SurfaceKind::Ground;
    WindowHandle window = 0;
    float x = 0;  // foot
    float y = 0;
    std::optional<float> home_x{};  // on a monitor that is away
    float size = 1.05f;
    float target_size = 1.05f;  // `size` eases to it; 0.6..1.8, 0.02 while removing
    uint8_t size_step = 1;      // 0, 1, 2 = 0.82, 1.05, 1.32
    float phase = 0;            // of the glitter
    float spin_boost = 0;       // s after a swipe of the pointer
    float swipe_cooldown = 0;
    float jiggle = 0;                              // s that it shakes sideways
    float snow_load = 0;                           // 0..1
    float shed = 0;                                // snow falling off after a hit, 1..0
    std::array<uint8_t, 9> ornament_counts{3, 4};  // balls 8, lights 13, bells 6, small ones 4 each
    uint8_t next_ornament = 0;                     // kind tried next
    uint8_t last_ornament = 0;                     // kind added last
    bool has_tinsel = false;
    uint8_t topper = 0;      // star, crystal, bow, angel, heart, holly
    bool has_topper = true;  // false while the fox carries it
    float ball_pop = 0;      // s, when that group has changed
    float light_pop = 0;
    float bell_pop = 0;
    float tinsel_pop = 0;
    float topper_pop = 0;
    float add_pop = 0;  // of the newest ornament
    float fox_cooldown = 20;
    bool dragging = false;
    bool moved = false;  // the drag went beyond 3 px; cleared by the next press
    float grab_dx = 0;   // tree minus pointer
    float grab_dy = 0;
    bool removing = false;  // shrinking away
};

// Of the balls, in the order in which they are hung up.
inline constexpr std::array<Rgb, 8> tree_ball_colours{{
    {0.94f, 0.22f, 0.28f},
    {1.0f, 0.8f, 0.24f},
    {0.26f, 0.68f, 0.98f},
    {0.92f, 0.28f, 0.5f},
    {1.0f, 0.78f, 0.24f},
    {0.28f, 0.86f, 0.56f},
    {0.94f, 0.22f, 0.28f},
    {0.28f, 0.68f, 0.98f},
}};

struct LandingSpot {
    SurfaceKind surface = SurfaceKind::None;
    WindowHandle window = 0;
    float x = 0;
    float y = 0;
};

void plant_tree(World& world);
void update_tree_timers(FestiveTree& tree, float dt);

// One of the seven looks of "Surprise me".
void apply_tree_surprise(FestiveTree& tree, int index);

// False when the tree is full.
bool add_ornament(FestiveTree& tree);

// Within the cone of its branches, `reach` px more to all sides.
bool tree_covers(const FestiveTree& tree, float character_scale, Vec2 place, float reach);

// Something has hit a tree: its snow falls off.
void tree_burst(World& world, size_t index, float x, float y, float hit_vx);

// A ball comes off and flies away from the fox.
void fox_knock_ornament(World& world, size_t index);
std::optional<LandingSpot> find_window_landing_spot(const World& world, float x, float y, float half_width);
