/*
 * Checks the marks and ids of the tray menu, the events that apply_command returns, and the way of
 * one command to the render thread and the settings file. The menu is a tree, so collect flattens
 * it before entries are examined. The first three tests work on plain settings; the last one needs
 * a FakeDesktop, because run_command publishes and saves.
 */
#include "shell/commands.h"

#include "shell/fake_desktop.h"
#include "world/companions/pet.h"

#include <gtest/gtest.h>

namespace {

std::vector<InputKind> kinds(const std::vector<InputEvent>& events) {
    std::vector<InputKind> list;
    for (const InputEvent& event : events) list.push_back(event.kind);
    return list;
}

// Visits an entry before its submenu, so the list has the order in which the menu reads. The
// pointers lead into `items`, which must live as long as the list.
void collect(const std::vector<TrayItem>& items, std::vector<const TrayItem*>& all) {
    for (const TrayItem& item : items) {
        all.push_back(&item);
        collect(item.submenu, all);
    }
}

// Labels of the entries that carry a mark.
std::vector<std::string> marked(const Settings& settings) {
    // Kept in a variable because `all` points into it; the labels are copied before it goes.
    const std::vector<TrayItem> menu = tray_menu(settings, {});
    std::vector<const TrayItem*> all;
    collect(menu, all);
    std::vector<std::string> labels;
    for (const TrayItem* item : all) {
        if (item->checked) labels.push_back(item->label);
    }
    return labels;
}

}  // namespace

TEST(TrayMenu, MarksWhatIsChosen) {
    using Labels = std::vector<std::string>;
    Settings settings;
    settings.cute_pet_idx = 3;
    // Built from the profile, so a renamed companion doesn't break the test. Index 3 stands for
    // ShibaPup.
    const std::string pet = std::string(companion_profile(Species::ShibaPup).species) + " · " +
                            std::string(companion_profile(Species::ShibaPup).name);
    EXPECT_EQ(marked(settings), (Labels{"Snow", "Gentle", "Medium", pet, "Friends: None"}));

    settings.season = WeatherEffect::Autumn;
    settings.preset = Preset::Custom;
    settings.amount = 0.375f;
    // Without a companion its name loses the mark, but the number of friends keeps one.
    settings.cute_pet_on = false;
    settings.pet_friends = 2;
    settings.laser_on = settings.slingshot_on = settings.ambience_on = true;
    EXPECT_EQ(marked(settings),
              (Labels{"Autumn leaves", "Light", "Friends: 2", "Laser Pointer", "Slingshot", "Ambience"}));
    settings.amount = 0.7f;
    // Custom marks no preset, so the amount comes second, right after the season.
    EXPECT_EQ(marked(settings)[1], "Heavy");
}

TEST(TrayMenu, EveryEntryStandsForItsOwnCommand) {
    Settings settings;
    settings.orig_wallpaper = "/picture";
    // With the effects off, the entry that toggles them reads "Resume", which is looked up below
    // together with its shortcut.
    settings.enabled = false;
    const std::vector<TrayItem> menu = tray_menu(settings, {"", "", "Ctrl+Shift+F9", ""});
    std::vector<const TrayItem*> all;
    collect(menu, all);
    std::vector<int> ids;
    for (const TrayItem* item : all) {
        // Separators and entries that merely open a submenu carry no command.
        if (item->separator || !item->submenu.empty()) continue;
        EXPECT_TRUE(command_of(item->id)) << item->label;
        // `ids` holds the entries before this one, so a repeated id fails at its second use, with
        // the label in the message.
        EXPECT_EQ(std::ranges::count(ids, item->id), 0) << item->label;
        ids.push_back(item->id);
    }
    // Has to be adapted when the menu gains or loses an entry. It also shows that collect reached
    // the submenus.
    EXPECT_EQ(ids.size(), 54u);
    const auto pause = std::ranges::find(menu, "Resume (Ctrl+Shift+F9)", &TrayItem::label);
    // Ends the test here, since the next line would follow an end iterator.
    ASSERT_NE(pause, menu.end());
    EXPECT_EQ(command_of(pause->id), (Command{CommandKind::ToggleEffects}));
    // Neither zero nor a number beyond the menu's range may turn into a command.
    EXPECT_FALSE(command_of(0));
    EXPECT_FALSE(command_of(100'000));
}

TEST(Commands, TellTheWorldWhatChanged) {
    using Kinds = std::vector<InputKind>;
    Settings settings;
    // Works on the same settings each time, so the expectations build on each other and their
    // order matters.
    const auto run = [&settings](CommandKind kind, int choice = 0) {
        return kinds(apply_command(settings, {kind, static_cast<uint8_t>(choice)}));
    };
    // The settings start with choice 0, so nothing has changed and the world hears nothing.
    EXPECT_EQ(run(CommandKind::SetWeather, 0), Kinds{});
    EXPECT_EQ(run(CommandKind::SetWeather, 2), Kinds{InputKind::SetWeather});
    EXPECT_EQ(settings.season, WeatherEffect::Rain);
    EXPECT_EQ(run(CommandKind::MeteorShower), (Kinds{InputKind::SetWeather, InputKind::MeteorShower}));
    // Starfall is already set from the line before; only the shower itself is left to send.
    EXPECT_EQ(run(CommandKind::MeteorShower), Kinds{InputKind::MeteorShower});
    // The cozy look leaves Starfall, hence the weather event before the yeti.
    EXPECT_EQ(run(CommandKind::CozyShowcase), (Kinds{InputKind::SetWeather, InputKind::FrostYeti}));
    EXPECT_EQ(run(CommandKind::SetAmount, 3), Kinds{});
    EXPECT_EQ(settings.amount, 1.0f);
    EXPECT_EQ(settings.preset, Preset::Custom);

    // Both are lowered first, so that PlayScene has to raise them.
    settings.cute_pet_on = false;
    settings.pet_friends = 0;
    EXPECT_EQ(run(CommandKind::PlayScene), Kinds{InputKind::PlayScene});
    EXPECT_TRUE(settings.cute_pet_on);
    EXPECT_EQ(settings.pet_friends, 1);
}

// The render thread gets settings and events of one command together; the file has them, too.
TEST(Commands, ReachTheRenderThreadAndTheFile) {
    FakeDesktop desktop;
    run_command(desktop.app, {CommandKind::SetWeather, static_cast<uint8_t>(WeatherEffect::Aurora)});
    const SharedState& shared = *desktop.app.shared;
    EXPECT_EQ(shared.settings.season, WeatherEffect::Aurora);
    // The count starts at 1, and one command publishes exactly once.
    EXPECT_EQ(shared.settings_generation, 2u);
    // An assertion that stops, because the next line reads the first event.
    ASSERT_EQ(shared.events.size(), 1u);
    EXPECT_EQ(shared.events[0].effect, WeatherEffect::Aurora);
    EXPECT_TRUE(shared.wake);
    EXPECT_NE(desktop.folder.read("settings.ini").find("season=aurora"), std::string::npos);
}
