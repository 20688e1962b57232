#pragma once

#include "base/types.h"

#include <cstddef>
#include <cstdint>
#include <limits>
#include <optional>

// Speed of the pointer while a companion is carried; valid while `count` is above 0.
struct PetThrowTracker {
    float vx = 0;
    float vy = 0;
    float last_x = std::numeric_limits<float>::quiet_NaN();
    float last_y = std::numeric_limits<float>::quiet_NaN();
    uint32_t count = 0;
};

// Where a tree was pressed: what a click there changes.
enum class TreeZone : uint8_t { Top, Middle, Base };

// What the pointer holds or plays with. Balls and trees by id, loose items by index.
struct HeldThings {
    std::optional<uint32_t> snowball;
    Vec2 snowball_offset;  // ball minus pointer
    Vec2 snowball_velocity;
    std::optional<Vec2> pull_origin;   // where the held ball was taken
    std::optional<uint32_t> scooped;   // ball rolled out of the snow by the free pointer
    std::optional<size_t> loose_item;  // follows when an earlier item goes
    Vec2 loose_item_offset;
    Vec2 loose_item_velocity;
    std::optional<uint32_t> tree;
    TreeZone tree_zone{};
    std::optional<int64_t> ledge;  // being drawn
    PetThrowTracker pet_throw;
};
