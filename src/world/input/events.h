#pragma once

#include "config/settings.h"

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

struct World;

// What the user does to the world; the user interface sends it, the render thread applies it.
enum class InputKind : uint8_t {
    SetWeather,  // effect
    MeteorShower,
    AuroraSurge,
    EmptyDesktop,
    EraseIceLedges,
    Fireworks,
    SnowGlobe,
    FocusTimer,   // flag = run, number = minutes
    FocusLength,  // number = minutes
    Snowplow,
    Penguins,
    Train,
    PlayScene,
    Treat,
    FrostYeti,
    OneSnowman,
    SendSnowmen,
    ClearSnow,
    SendFox,
    PlantTree,
    CallSanta,
    DailySanta,  // number = day
    WishText,    // text
    Greeting,
    AllVisitors,
    LeftClick,   // x, y, flag = Alt was down
    Wheel,       // x, y, notches
    RightClick,  // x, y
    Release,
    DisplayChange,  // width, height and the four numbers after them
};

// A sender fills what its kind names.
struct InputEvent {
    InputKind kind{};
    WeatherEffect effect = WeatherEffect::Snow;
    uint64_t number = 0;
    bool flag = false;
    float x = 0;  // pointer, world px
    float y = 0;
    float notches = 0;  // wheel, positive away from the user
    std::string text{};
    int32_t width = 0;  // of the overlay, device px
    int32_t height = 0;
    float display_scale = 0;  // the new one
    float shift_x = 0;        // in new world px
    float shift_y = 0;
    float ratio = 0;  // old scale / new scale
};

enum class UiRequestKind : uint8_t { CardPage, SantaLetter, WishReply, UserWish, LetterText, OpenWishBox };

// What the world asks of the user interface.
struct UiRequest {
    UiRequestKind kind{};
    uint64_t number = 0;  // letter 1..12, or preset wish 0..7
    std::string text{};   // the wish, or the letter
};

// A sound to play.
enum class SoundCue : uint8_t {
    Arpeggio,
    Pip,
    Whoosh,
    Thunder,
    SnowThump,
    TrainWhistle,
    Pop,
    Boop,
    Fling,
    DucklingCall,
    KittenPurr,
    SlideWhistle,
    SealYip,
};
inline constexpr int sound_count = static_cast<int>(SoundCue::SealYip) + 1;

struct InputResult {
    std::optional<UiRequest> request;
    bool click_handled = false;
    std::optional<uint8_t> scene_started;  // index of the scene that "Play scene" has started
};

InputResult apply_input_events(World& world, std::vector<InputEvent> events, const Settings& settings, bool alt_down);
