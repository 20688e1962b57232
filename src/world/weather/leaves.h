#pragma once

#include "base/types.h"
#include "draw/particle_sprite.h"

#include <cstdint>
#include <optional>
#include <vector>

struct World;
struct Settings;
struct MonitorStrip;

// A leaf or petal that has come to rest.
struct RestingLeaf {
    float x = 0;  // on a window: from its left edge; on the ground: world x
    float y = 0;  // from the surface line, negative = higher
    float size = 0;
    float angle = 0;
    float flip = 0;  // as `Particle::flutter`
    float alpha = 0.95f;
    float wobble_time = 0;  // s that it keeps turning
    float flight_time = 0;  // s that a gust slides it
    float slide_vx = 0;
    float rest_age = 0;  // petals only
    size_t strip = 0;    // on whose ground it lies
    uint8_t variant = 0;
    uint8_t shape = 0;  // `petal_shape`, else the outline of a leaf
    bool fading = false;
};

void rest_leaf_on_ground(World& world, Vec2 at, float size, float angle, uint8_t variant, uint8_t shape);

// `x` is measured from the window's left edge.
void rest_leaf_on_window(World& world, WindowHandle window, float x, float window_width, float size, float angle,
                         uint8_t variant, uint8_t shape);

// A resting leaf flies again.
void spawn_falling_leaf(World& world, float x, float y, const RestingLeaf& leaf, std::optional<WindowHandle> window,
                        float vx, float vy, float no_land_delay, const Settings& settings);

// The leaves of a window that is gone fall.
void drop_window_leaves(World& world, WindowHandle window, float left, float top, float vx, float vy,
                        const Settings& settings);

void keep_leaves_on_strips(std::vector<RestingLeaf>& leaves, const std::vector<MonitorStrip>& strips);
void keep_leaves_on_window(std::vector<RestingLeaf>& leaves, float window_width);
