#pragma once

#include <cstdint>
#include <vector>

struct World;

enum class BubbleIcon : uint8_t { Heart, Mug, Note, Hourglass };

// A thought over a figure.
struct Bubble {
    float x = 0;
    float y = 0;
    float age = 0;
    float life = 0;
    BubbleIcon kind{};
};

// At most 8 at a time.
void add_bubble(std::vector<Bubble>& bubbles, float x, float y, float life, BubbleIcon kind);
void raise_bubbles(World& world, float dt);
void space_bubbles(World& world);
