#pragma once

#include <cstdint>
#include <string_view>

// Closed is the test: an open menu may be in either of the other states.
enum class TreeMenuState : uint8_t { Open, RowHovered, Closed };

// The menu beside a tree.
struct TreeMenu {
    TreeMenuState state = TreeMenuState::Closed;
    uint8_t row = 0;  // 0..3, with RowHovered
    uint32_t tree_id = 0;
    float x = 0;  // top left of the 134 x 108 box
    float y = 0;
    float age = 0;
    float away = 0;  // s that the pointer is far off
};

// A hint beside what it explains.
struct Tip {
    std::string_view text;
    uint32_t bit = 0;
    float x = 0;
    float y = 0;
    float age = 0;  // s, gone at 6.5
};
