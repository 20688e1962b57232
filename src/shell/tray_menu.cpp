/*
 * Builds the tray's menu from the current settings and turns the id of a clicked entry back into
 * its command. Kind and choice are packed into the id itself, so no table has to be kept between
 * the two, and a menu that has since been rebuilt doesn't matter. The lists of choices are
 * constants; their radio marks, the labels that vary and the optional entry for restoring a
 * wallpaper come from the settings at the time of the call.
 */
#include "shell/tray_menu.h"

#include "config/wallpapers.h"
#include "config/weather.h"
#include "world/companions/pet.h"

#include <algorithm>
#include <cmath>
#include <string>
#include <string_view>
#include <utility>

namespace {

// A choice must stay below this, or its id would run into those of the next command.
constexpr int choices = 16;  // at most, of one command

TrayItem entry(std::string_view label, Command command, bool checked = false) {
    // The 1 keeps 0 free, which then stands for no command. SetAmount is kind 4, so its choice 2
    // gets 1 + 4 * 16 + 2 = 67.
    return {.id = 1 + static_cast<int>(command.kind) * choices + command.choice,
            .label = std::string(label),
            .checked = checked,
            .radio = false,
            .separator = false,
            .submenu = {}};
}

TrayItem separator() {
    TrayItem item;
    item.separator = true;
    return item;
}

TrayItem submenu(std::string_view label, std::vector<TrayItem> items) {
    TrayItem item;
    item.label = label;
    item.submenu = std::move(items);
    return item;
}

struct Choice {
    std::string_view label;
    uint8_t value;
};

// Marks the entry whose value equals `chosen`. If no value does, none is marked.
void add_choices(std::vector<TrayItem>& items, CommandKind kind, std::span<const Choice> list, int chosen) {
    for (const Choice& choice : list) {
        TrayItem item = entry(choice.label, {kind, choice.value}, choice.value == chosen);
        item.radio = true;
        items.push_back(std::move(item));
    }
}

template <typename T>
constexpr Choice choice(std::string_view label, T value) {
    return {label, static_cast<uint8_t>(value)};
}

// The size is given as weather_count, so this stops compiling when the number of effects and the
// list differ. The order here is only that of the menu, since each choice carries its own value.
constexpr std::array<Choice, weather_count> weather_choices = std::to_array({
    choice("Snow", WeatherEffect::Snow),
    choice("Rain", WeatherEffect::Rain),
    choice("Autumn leaves", WeatherEffect::Autumn),
    choice("Sakura", WeatherEffect::Sakura),
    choice("Fireworks", WeatherEffect::Fireworks),
    choice("Aurora", WeatherEffect::Aurora),
    choice("Starfall", WeatherEffect::Starfall),
    choice("Fireflies", WeatherEffect::Fireflies),
});
constexpr std::array style_choices{
    choice("Gentle", Preset::Gentle),     choice("Cozy", Preset::Cozy),         choice("Windy", Preset::Windy),
    choice("Blizzard", Preset::Blizzard), choice("Romantic", Preset::Romantic),
};
// The values are indices in `tray_amounts`, so both lists must keep the same order.
constexpr std::array amount_choices{choice("Light", 0), choice("Medium", 1), choice("Heavy", 2), choice("Max", 3)};
constexpr std::array friend_choices{choice("Friends: None", 0), choice("Friends: 1", 1), choice("Friends: 2", 2)};

// The settings hold any amount, but the menu has only four, so the closest one is marked: 0.7 is
// 0.2 away from Medium and 0.1 from Heavy, which gives 2. On a tie the lower one stays, as for
// 0.375 between Light and Medium.
int nearest_amount(float amount) {
    int nearest = 0;
    for (int i = 1; i < static_cast<int>(tray_amounts.size()); ++i) {
        const auto distance = [amount](int index) {
            return std::fabs(tray_amounts[static_cast<size_t>(index)] - amount);
        };
        if (distance(i) < distance(nearest)) nearest = i;
    }
    return nearest;
}

std::vector<TrayItem> radio_menu(CommandKind kind, std::span<const Choice> list, int chosen) {
    std::vector<TrayItem> items;
    add_choices(items, kind, list, chosen);
    return items;
}

std::vector<TrayItem> pets_menu(const Settings& settings) {
    std::vector<TrayItem> items;
    for (uint8_t i = 0; i < species_count; ++i) {
        const auto species = static_cast<Species>(i);
        const std::string label =
            std::string(companion_profile(species).species) + " · " + std::string(companion_profile(species).name);
        // The remainder brings a stored index beyond the last species back into range, so some
        // species is marked whenever the pet is on. With the pet off, none is.
        const bool chosen = settings.cute_pet_on && settings.cute_pet_idx % species_count == i;
        items.push_back(entry(label, {CommandKind::PickCompanion, i}, chosen));
        items.back().radio = true;
    }
    items.push_back(separator());
    // A larger stored number is shown as the highest choice, 2, instead of leaving the group
    // without a mark.
    add_choices(items, CommandKind::SetFriends, friend_choices, std::min<int>(settings.pet_friends, 2));
    items.push_back(separator());
    items.push_back(entry("Play a pet scene now", {CommandKind::PlayScene}));
    items.push_back(entry("Toss a Treat", {CommandKind::TossTreat}));
    items.push_back(entry("Laser Pointer", {CommandKind::ToggleLaser}, settings.laser_on));
    return items;
}

std::string with_shortcut(const char* label, const std::string& shortcut) {
    // The inner brackets make a std::string first; without them two plain character pointers would
    // be added, which doesn't compile.
    return shortcut.empty() ? label : label + (" (" + shortcut + ")");
}

std::vector<TrayItem> fun_menu(const Settings& settings, const ShortcutNames& shortcuts) {
    return {
        entry("Send snowmen", {CommandKind::SendSnowmen}),
        entry("One snowman", {CommandKind::OneSnowman}),
        entry("Send the fox", {CommandKind::SendFox}),
        entry("Call Santa", {CommandKind::CallSanta}),
        entry("Plant a tree", {CommandKind::PlantTree}),
        entry("Slingshot", {CommandKind::ToggleSlingshot}, settings.slingshot_on),
        separator(),
        entry("Snowplow", {CommandKind::Snowplow}),
        entry(with_shortcut("Fireworks show", shortcuts.fireworks), {CommandKind::Fireworks}),
        entry("Meteor shower", {CommandKind::MeteorShower}),
        entry("Aurora surge", {CommandKind::AuroraSurge}),
        entry("Snow-globe swirl", {CommandKind::SnowGlobe}),
    };
}

std::vector<TrayItem> wallpaper_menu(const Settings& settings) {
    std::string label = "No wallpapers";
    // The name of the season appears only if it has a wallpaper. The entry keeps its command
    // either way.
    if (season_has_wallpaper(settings.season)) {
        label = "Wallpaper: " + std::string(traits_of(settings.season).name) + " ↻";
    }
    std::vector<TrayItem> items{entry(label, {CommandKind::ApplyWallpaper})};
    // Either record of an earlier wallpaper is enough to offer the way back.
    if (!settings.orig_wallpaper.empty() || !settings.orig_wallpaper_mon.empty()) {
        items.push_back(entry("Restore my original wallpaper", {CommandKind::RestoreWallpaper}));
    }
    return items;
}

}  // namespace

// Nothing is remembered here, so a change of settings shows only in a menu built afterwards. The
// toggle for effects names what a click will do: "Pause" while they are enabled, "Resume"
// otherwise.
std::vector<TrayItem> tray_menu(const Settings& settings, const ShortcutNames& shortcuts) {
    return {
        submenu("Weather", radio_menu(CommandKind::SetWeather, weather_choices, static_cast<int>(settings.season))),
        submenu("Style", radio_menu(CommandKind::SetStyle, style_choices, static_cast<int>(settings.preset))),
        submenu("Amount", radio_menu(CommandKind::SetAmount, amount_choices, nearest_amount(settings.amount))),
        separator(),
        submenu("Pets", pets_menu(settings)),
        submenu("Fun", fun_menu(settings, shortcuts)),
        submenu("Wallpaper", wallpaper_menu(settings)),
        separator(),
        entry("Cozy Showcase", {CommandKind::CozyShowcase}),
        entry("Ambience", {CommandKind::ToggleAmbience}, settings.ambience_on),
        entry("Clear snow", {CommandKind::ClearSnow}),
        entry(with_shortcut(settings.enabled ? "Pause" : "Resume", shortcuts.effects), {CommandKind::ToggleEffects}),
        entry("Open settings…", {CommandKind::OpenPanel}),
        entry("Check for updates…", {CommandKind::CheckUpdates}),
        separator(),
        entry("Quit", {CommandKind::Quit}),
    };
}

// The reverse of entry(): 67 becomes 66, and 66 / 16 = 4 is SetAmount with 66 % 16 = 2 as its
// choice.
std::optional<Command> command_of(int menu_id) {
    const int number = menu_id - 1;
    // Quit must stay the last kind, as it sets the upper limit: it is number 27, so ids from 449
    // on are refused. The choice is not checked against the kind, so a caller can get one that no
    // entry has.
    if (number < 0 || number / choices > static_cast<int>(CommandKind::Quit)) return std::nullopt;
    return Command{static_cast<CommandKind>(number / choices), static_cast<uint8_t>(number % choices)};
}
