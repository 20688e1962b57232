#pragma once

#include "config/hotkey.h"
#include "config/settings.h"
#include "platform/tray.h"

#include <array>
#include <cstdint>
#include <optional>
#include <vector>

// Commands of the tray's menu; hotkeys give some of them, too.
enum class CommandKind : uint8_t {
    SetWeather,  // choice = effect
    MeteorShower,
    AuroraSurge,
    SetStyle,       // choice = preset
    SetAmount,      // choice = index in `tray_amounts`
    PickCompanion,  // choice = species
    SetFriends,     // choice 0..2
    PlayScene,
    TossTreat,
    ToggleLaser,
    CozyShowcase,
    OneSnowman,
    CallSanta,
    PlantTree,
    Snowplow,
    Fireworks,
    SnowGlobe,
    SendSnowmen,
    ClearSnow,
    SendFox,
    ToggleSlingshot,
    CheckUpdates,
    ApplyWallpaper,
    RestoreWallpaper,
    ToggleAmbience,
    ToggleEffects,
    OpenPanel,
    Quit,
};

struct Command {
    CommandKind kind{};
    uint8_t choice = 0;

    friend bool operator==(const Command&, const Command&) = default;
};

// Light, Medium, Heavy, Max.
inline constexpr std::array tray_amounts{0.25f, 0.5f, 0.8f, 1.0f};

// The menu as the settings are now; each entry's id stands for its command.
std::vector<TrayItem> tray_menu(const Settings& settings, const ShortcutNames& shortcuts);
std::optional<Command> command_of(int menu_id);
