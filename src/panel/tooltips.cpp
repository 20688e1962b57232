/*
 * Turns a panel control into the help text shown for it. Kinds that come in numbered sets (tabs,
 * seasons, presets, sliders) are looked up by index in a small list of their own, the update check
 * builds its text around the configured host, and other kinds are searched for in one table. A
 * lookup that finds nothing gives an empty string, not an error. The tables are fixed at compile
 * time and nothing here keeps state between calls.
 */
#include "config/hosts.h"
#include "panel/layout.h"

#include <algorithm>
#include <array>

namespace {

// clang-format off
constexpr std::array tab_tips{
    "Choose season, intensity, sound, and screen effects",
    "Choose desktop pets, interactive toys, and visitors",
    "Startup, auto-pause, wallpapers, and presets",
};

// An entry's position is its season index, so a text inserted in the middle moves the later ones
// to the wrong seasons. Keep the comma after each line: adjacent string literals join, so a
// missing one would merge two tips and shift those after it by one place.
constexpr std::array season_tips{
    "Falling snow with window piles, snowballs, and icicles",
    "Nighttime firework bursts over your desktop",
    "Falling rain, splashes, and optional lightning",
    "Cherry blossom petals drifting in a gentle breeze",
    "Golden leaves drifting and swirling across windows",
    "Northern lights with a soft night sky that swells now and then",
    "Twinkling stars and meteors · Alt+click the sky for one",
    "Warm fireflies drift, blink and rest on your windows",
};

// Five entries, for preset indexes 0 to 4. The array takes its length from the list, so adding a
// line also widens the range that tip_for accepts.
constexpr std::array preset_tips{
    "Calm snow with light wind and soft motion",
    "Brisker snowfall with a steady crosswind",
    "Heavy, fast-blowing snow across the screen",
    "Winter snow with fairy lights, fire, cocoa, and fox",
    "Soft sakura petals with fairy lights and wand",
};

// Index 0 is the amount, followed by size, speed, sideways push, visibility and pile depth. The
// percentages are plain text with no link to the sliders' real limits, so a change of range has to
// be repeated here by hand.
constexpr std::array slider_tips{
    "Adjust how many flakes, drops, or petals appear",
    "Scale snowflake, drop, petal, or leaf size (10%-100%)",
    "Adjust falling speed (10%-100%)",
    "Push weather left or right; center is calm",
    "Adjust overlay visibility (15%-100%)",
    "How deep snow piles on window tops and the taskbar",
};

// One row of the table below. The text points at a string literal, which lives as long as the
// program, so a row owns nothing and can be constexpr.
struct Tip {
    ControlKind kind;
    const char* text;
};

// Searched from the top, so a second row for the same kind would never be reached; otherwise the
// order has no effect. Each row spells out Tip because the array deduces its element type and
// length from the rows. Some wording repeats values held elsewhere and must change with them: the
// 60 letters for WishBox match longest_wish in text_boxes.cpp, and the 0, 1 or 2 friends match
// friend_counts in toys_tab.cpp.
constexpr std::array tips{
    Tip{ControlKind::DragBar, "Drag to move this panel"},
    Tip{ControlKind::Hide, "Hide this panel to the system tray (Esc)"},
    Tip{ControlKind::MasterSwitch, "Turn all Quillaby effects on or off (shortcut in Settings)"},
    Tip{ControlKind::MoreToggle, "Show or hide extra options in this tab"},
    Tip{ControlKind::SendSnowmen, "Three snowmen hop in onto your taskbar (up to 5 on screen)"},
    Tip{ControlKind::FoxToggle, "Show or hide the curious desktop fox"},
    Tip{ControlKind::PlantTree, "Plant a festive tree you can drag and decorate"},
    Tip{ControlKind::CallSanta, "Send Santa flying across with a daily gift"},
    Tip{ControlKind::SlingshotToggle, "Aim and shoot jingle bells at targets"},
    Tip{ControlKind::SendSnowplow, "Send a snowplow to clear taskbar snow piles"},
    Tip{ControlKind::CampfireToggle, "Place a crackling campfire at the bottom"},
    Tip{ControlKind::CocoaToggle, "Place a steaming mug of hot cocoa"},
    Tip{ControlKind::FocusTimer, "Start or pause the on-screen focus timer"},
    Tip{ControlKind::WindowPilesToggle, "Let snow and leaves collect on top of windows"},
    Tip{ControlKind::SnowBehindWindowsToggle, "Snow falls only on the desktop, hidden behind open windows"},
    Tip{ControlKind::ClearActiveWindowToggle, "No snow over the window you are using; its snow cap melts"},
    Tip{ControlKind::GoldenSnowToggle, "Golden flakes on Christmas, New Year and rare lucky days"},
    Tip{ControlKind::WindStyleCycle, "Wind style: Calm, Breeze, Gusty (sudden gusts) or Blizzard"},
    Tip{ControlKind::SnowOnIconsToggle, "Add tiny snow caps onto desktop icons"},
    Tip{ControlKind::CursorSwirlToggle, "Swirl falling weather gently around your cursor"},
    Tip{ControlKind::SnowballsToggle, "Roll snowballs and build mini snowmen on the taskbar"},
    Tip{ControlKind::FrostCornersToggle, "Grow frost crystals in screen corners during Snow"},
    Tip{ControlKind::IciclesToggle, "Hang icicles under window edges during Snow"},
    Tip{ControlKind::LightningToggle, "Show lightning flashes and thunder during Rain"},
    Tip{ControlKind::SkyFireworksToggle, "Launch periodic fireworks in any season"},
    Tip{ControlKind::FairyLightsToggle, "String warm glowing lights along windows"},
    Tip{ControlKind::SoundEffectsToggle, "Play soft chimes and toy sound effects"},
    Tip{ControlKind::AmbienceToggle, "Play gentle background weather audio"},
    Tip{ControlKind::AmbienceVolume, "Cycle background audio volume (25% to 100%)"},
    Tip{ControlKind::SoundEffectsVolume, "Cycle sound effects volume (25% to 100%)"},
    Tip{ControlKind::WinterWandToggle, "Leave a sparkling trail behind your mouse cursor"},
    Tip{ControlKind::MusicSyncToggle, "Make pets, fox, and lights pulse with audio"},
    Tip{ControlKind::MatchWeatherToggle, "Check local forecast every 3h to match season"},
    Tip{ControlKind::CozySunsetToggle, "Switch to Cozy Winter from 6 PM to 6 AM"},
    Tip{ControlKind::IceBrushToggle, "Click and drag on screen to draw ice ledges"},
    Tip{ControlKind::FoggyGlassToggle, "Condense frost across the screen to wipe away"},
    Tip{ControlKind::PauseFullscreenToggle, "Pause effects while games or videos are fullscreen"},
    Tip{ControlKind::PauseForAppsToggle, "Pause effects when an excluded app is focused"},
    Tip{ControlKind::ExcludedApps, "Edit excluded app names"},
    Tip{ControlKind::DemoReel, "Play a guided showcase of Quillaby scenes"},
    Tip{ControlKind::CopyPreset, "Copy a shareable weather code to clipboard"},
    Tip{ControlKind::ImportPreset, "Load a weather code from your clipboard"},
    Tip{ControlKind::RunAtStartupToggle, "Start Quillaby automatically when you sign in"},
    Tip{ControlKind::OutfitCycle, "Cycle hat or outfit for the selected pet"},
    Tip{ControlKind::VisitorsCycle, "Choose automatic visitors: Off, Penguins, Plow, Both"},
    Tip{ControlKind::VisitFrequencyCycle, "How often automatic visitors drop by"},
    Tip{ControlKind::CharacterSize, "Scale pets and toys (Auto fits your monitor)"},
    Tip{ControlKind::SnowGlobe, "Shake the screen into a swirling snow globe"},
    Tip{ControlKind::ApplyWallpaper, "Apply a matching desktop wallpaper for this season"},
    Tip{ControlKind::RestoreWallpaper, "Restore the desktop wallpaper you had before"},
    Tip{ControlKind::CompanionGuide, "Open the Quillaby companion guide"},
    Tip{ControlKind::SendPenguin, "Send a penguin sliding across your taskbar"},
    Tip{ControlKind::SendTrain, "Send the winter express train across the bottom"},
    Tip{ControlKind::CallYeti, "Call the frost yeti onto your screen now"},
    Tip{ControlKind::YetiToggle, "Allow the friendly frost yeti to visit"},
    Tip{ControlKind::StoryModeToggle, "Let pets act out spontaneous mini stories"},
    Tip{ControlKind::NextPet, "Switch to the next desktop pet"},
    Tip{ControlKind::PickPet, "Select this pet companion"},
    Tip{ControlKind::FriendsCycle, "Add 0, 1, or 2 extra pet friends"},
    Tip{ControlKind::PlayScene, "Play a mini story scene with your pets"},
    Tip{ControlKind::TossTreat, "Drop a snack for pets to chase (or Alt+Click)"},
    Tip{ControlKind::PetsToggle, "Show or hide your desktop pet companions"},
    Tip{ControlKind::LaserToggle, "Your cursor shines a red dot for pets to chase"},
    Tip{ControlKind::CozyShowcase, "Switch to Cozy Winter with pets, lights, and campfire"},
    Tip{ControlKind::FocusMinutes, "Cycle focus timer length: 15m, 25m, or 50m"},
    Tip{ControlKind::FireworksBurst, "Launch a burst of fireworks right now"},
    Tip{ControlKind::ClearScreen, "Clear snow piles, icicles, and screen toys"},
    Tip{ControlKind::EraseIceLedges, "Erase all hand-drawn ice ledges"},
    Tip{ControlKind::ResetDefaults, "Click twice to restore calm default settings"},
    Tip{ControlKind::Quit, "Exit Quillaby completely"},
    Tip{ControlKind::DismissNotice, "Dismiss this settings recovery message"},
    Tip{ControlKind::WishBox, "Write your own wish for Santa (up to 60 letters, stays on this PC)"},
    Tip{ControlKind::SendWish, "Send your wish: it folds into a star and Santa catches it"},
    Tip{ControlKind::SantaVisitsCycle, "When Santa drops by on his own: December (to Jan 6), any time, or off"},
    Tip{ControlKind::ShortcutCapture, "Click, then press a new shortcut for turning Quillaby on and off"},
    Tip{ControlKind::ReduceMotionCycle, "Fewer, calmer particles and no flashes · Auto follows the system's animations"},
    Tip{ControlKind::WallpaperThumb, "Set this picture as your desktop wallpaper"},
    Tip{ControlKind::MoreWallpapers, "Show more wallpapers for this weather"},
    Tip{ControlKind::OpenStartupApps, "Open the desktop's startup settings to turn Quillaby back on there"},
    Tip{ControlKind::FoxVisitsCycle, "The fox stays, or visits now and then (about every 10, 20 or 40 min)"},
    Tip{ControlKind::NameBox, "Your name for Santa's letters (blank = \"Dear friend\"; stays on this PC)"},
    Tip{ControlKind::CheckWeeklyToggle, "Quietly check for a new version once a week"},
    Tip{ControlKind::ScreensMode, "Which screens get snow, piles and characters"},
    Tip{ControlKind::MonitorToggle, "Show Quillaby on this screen (one always stays on)"},
    Tip{ControlKind::WelcomeTour, "See the short welcome tour again"},
    Tip{ControlKind::TourNext, "Next page"},
    Tip{ControlKind::TourBack, "Previous page"},
    Tip{ControlKind::TourClose, "Close the welcome tour"},
};

// clang-format on

template <typename Tips>
std::string tip_for(const Tips& list, uint8_t index) {
    // The bound comes from the list passed in: the last season tip is at index 7, and 8 gives an
    // empty string instead of a read past the end. Both branches end up as const char*, and the
    // std::string is built from that on return.
    return index < list.size() ? list[index] : "";
}

}  // namespace

// The index matters only to the four kinds that have a list. For the others it is ignored, so the
// pet chips, which toys_tab.cpp registers as PickPet with indexes 0, 1, 2 and so on, share one
// tip.
std::string panel_tooltip(ControlKind kind, uint8_t index) {
    // The named cases return before the table is searched, so a row added to tips for one of them
    // would have no effect. A new kind that needs a different text per index needs a list above
    // and a case here.
    switch (kind) {
        case ControlKind::Tab:
            // Index 0 gives the text about season and sound, 1 the pets and toys, 2 startup and
            // presets; from 3 up the tip is empty.
            return tip_for(tab_tips, index);
        case ControlKind::Season:
            return tip_for(season_tips, index);
        case ControlKind::Preset:
            return tip_for(preset_tips, index);
        case ControlKind::Slider:
            return tip_for(slider_tips, index);
        case ControlKind::CheckUpdates:
            // Tested first because the sentence below would have a gap where the host name
            // belongs.
            if (site_host().empty()) return "Quillaby has no web site yet, so there is nowhere to ask";
            // The host comes from a call, so this text is put together each time and cannot be a
            // row in the constexpr table.
            return "Ask " + site_host() + " for a newer version (never downloads anything)";
        // Kinds without a case go on to the table. Because of this default, a new ControlKind that
        // has neither a case nor a row still compiles and just gets an empty tooltip.
        default:
            break;
    }
    // Compares the kinds one by one and stops at the first match. With no match find_if gives
    // end(), which must not be read, so the result is tested before its text is used.
    const auto tip = std::find_if(tips.begin(), tips.end(), [kind](const Tip& each) { return each.kind == kind; });
    return tip != tips.end() ? tip->text : "";
}
