#pragma once

#include <cstdint>
#include <optional>
#include <string>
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

enum class GreetingStage : uint8_t { None, WalkIn, Hop, Speech };

// What a companion says; the first line is the title.
struct SpeechBubble {
    std::string text;
    float x = 0;  // top of its head
    float y = 0;
    float left = 0;  // edges of its monitor
    float right = 0;
    float alpha = 0;
    float pop = 1;   // scale while it pops in
};

// At most 8 at a time.
void add_bubble(std::vector<Bubble>& bubbles, float x, float y, float life, BubbleIcon kind);
void space_bubbles(World& world);

std::optional<SpeechBubble> pet_speech_bubble(const World& world);

// A greeting waits or runs: scenes, plays and daily moments wait.
bool is_greeting(const World& world);

// Ends the greeting.
void reset_pet_interaction(World& world);
