#pragma once

#include <cstdint>
#include <optional>
#include <string>

struct World;

enum class GreetingStage : uint8_t { None, WalkIn, Hop, Speech };

// The first companion walks in and says hello; all zero while it doesn't.
struct Greeting {
    bool requested = false;
    GreetingStage stage = GreetingStage::None;
    uint8_t hops = 0;
    bool fox_joined = false;
    float stage_time = 0;
    float total_time = 0;
    float speech_time = 0;
    float stop_x = 0;  // of the companion
    float fox_x = 0;
    std::string speech;
};

// The user is back after a long absence.
struct WelcomeBack {
    bool pending = false;
    float time_left = 0;  // s until it is too late for one
    float cooldown = 0;
    float x = 0;  // of the pointer
};

// What a companion says; the first line is the title.
struct SpeechBubble {
    std::string text;
    float x = 0;  // top of its head
    float y = 0;
    float left = 0;  // edges of its monitor
    float right = 0;
    float alpha = 0;
    float pop = 1;  // scale while it pops in
};

// A greeting waits or runs: scenes, plays and daily moments wait.
bool is_greeting(const World& world);
void end_greeting(World& world);
std::optional<SpeechBubble> pet_speech_bubble(const World& world);
