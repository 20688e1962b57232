#pragma once

#include "base/types.h"
#include "config/hotkey.h"
#include "config/season_clock.h"
#include "config/settings.h"
#include "platform/panel_window.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

// The settings panel. Everything in it is measured in panel units; the window has `scale` px for each.

enum class ControlKind : uint8_t {
    DragBar,
    Hide,
    MasterSwitch,
    Tab,         // index = tab
    MoreToggle,  // index = tab
    Season,      // index = effect
    Preset,      // index 0..4
    Slider,      // index: amount, size, speed, wind, opacity, drift depth
    SendSnowmen,
    FoxToggle,
    PlantTree,
    CallSanta,
    SlingshotToggle,
    SendSnowplow,
    CampfireToggle,
    CocoaToggle,
    FocusTimer,
    WindowPilesToggle,
    SnowBehindWindowsToggle,
    ClearActiveWindowToggle,
    GoldenSnowToggle,
    WindStyleCycle,
    SnowOnIconsToggle,
    CursorSwirlToggle,
    SnowballsToggle,
    FrostCornersToggle,
    IciclesToggle,
    LightningToggle,
    SkyFireworksToggle,
    FairyLightsToggle,
    SoundEffectsToggle,
    AmbienceToggle,
    AmbienceVolume,
    SoundEffectsVolume,
    WinterWandToggle,
    MusicSyncToggle,
    MatchWeatherToggle,
    CozySunsetToggle,
    IceBrushToggle,
    FoggyGlassToggle,
    PauseFullscreenToggle,
    PauseForAppsToggle,
    ExcludedApps,
    DemoReel,
    CopyPreset,
    ImportPreset,
    RunAtStartupToggle,
    OutfitCycle,
    VisitorsCycle,
    VisitFrequencyCycle,
    CharacterSize,  // index = size
    SnowGlobe,
    ApplyWallpaper,
    RestoreWallpaper,
    CompanionGuide,
    SendPenguin,
    SendTrain,
    CallYeti,
    YetiToggle,
    StoryModeToggle,
    NextPet,
    PickPet,  // index = species
    FriendsCycle,
    PlayScene,
    TossTreat,
    PetsToggle,
    LaserToggle,
    CozyShowcase,
    FocusMinutes,
    FireworksBurst,
    ClearScreen,
    EraseIceLedges,
    ResetDefaults,
    Quit,
    DismissNotice,
    WishBox,
    SendWish,
    SantaVisitsCycle,
    ShortcutCapture,
    ReduceMotionCycle,
    WallpaperThumb,  // index = position
    MoreWallpapers,
    OpenStartupApps,
    FoxVisitsCycle,
    NameBox,
    CheckUpdates,
    CheckWeeklyToggle,
    ScreensMode,    // index = mode
    MonitorToggle,  // index = position
    WelcomeTour,
    TourNext,
    TourBack,
    TourClose,
};

// What the shell does for the panel.
enum class PanelActionKind : uint8_t {
    SetSeason,  // season
    EmptyDesktop,
    EraseLedges,
    FireworksNow,
    SnowGlobe,
    FocusToggle,  // on
    FocusRestart,
    FetchWeather,
    SendSnowplow,
    SendPenguins,
    SendTrain,
    StartScene,
    DropTreat,
    SummonYeti,
    SendSnowmen,
    PlantTree,
    CallSanta,
    Showcase,
    CopyPreset,
    SendWish,  // text
    CheckUpdates,
    SetShortcut,  // shortcut
    Quit,
};

struct PanelAction {
    PanelActionKind kind{};
    WeatherEffect season{};
    bool on = false;
    Hotkey shortcut{};
    std::string text{};
};

// A place that takes clicks; the first one hit counts, edges belong to it.
struct PanelHitRegion {
    ControlKind kind{};
    uint8_t index = 0;
    float track_x0 = 0;  // of a slider
    float track_x1 = 0;
    Rect rect;
};

struct PanelStatus {
    std::string text;
    bool is_error = false;
    time_point shown_at;
};

struct ScreenPoint {
    int x = 0;
    int y = 0;
};

// The last press of the mouse button, to know a double click.
struct PanelPress {
    ControlKind kind{};
    uint8_t index = 0;
    Vec2 place;      // on the screen, device px
    PixelBox panel;  // where it was
    time_point time;
};

struct Panel {
    std::unique_ptr<PanelWindow> window;  // the owner makes it after `create`; none: every operation does nothing
    float scale = 1;                      // px for each panel unit
    bool visible = false;
    uint8_t tab = 0;                          // Weather, Toys & pets, Settings
    std::optional<uint8_t> tour_page;         // 0..2
    std::vector<PanelHitRegion> hit_regions;  // of the layout shown last
    std::optional<Vec2> pointer;              // last position
    std::optional<size_t> hover;              // in `hit_regions`
    std::optional<PanelPress> last_press;
    std::optional<uint8_t> slider_drag;  // slider 0..5
    float slider_x0 = 0;                 // ends of its track
    float slider_x1 = 0;
    bool window_drag = false;
    ScreenPoint drag_cursor_start;  // device px
    ScreenPoint drag_window_start;
    bool wish_box_open = false;  // never both
    bool name_box_open = false;
    std::string wish_input;  // being edited
    std::string name_input;
    std::string composing;          // put together by an input method, not yet part of either
    bool shortcut_capture = false;  // the next key becomes the shortcut
    bool reset_armed = false;       // first of two clicks
    bool focus_running = false;
    std::optional<time_point> focus_end;
    uint64_t focus_minutes = 25;        // 15, 25, 50
    std::optional<uint8_t> scene_pick;  // scene played last, 0..23
    uint64_t wallpaper_page = 0;
    bool wallpapers_available = false;  // for the season
    bool startup_blocked = false;       // the desktop has switched the start entry off
    bool has_tray = true;               // with the icon that opens the panel
    std::vector<PanelMonitor> monitors;
    ShortcutNames shortcuts;
    std::optional<std::string> notice;         // about the settings file, for one showing
    std::optional<PanelStatus> status;         // shown for 6 s
    std::vector<PanelAction> pending_actions;  // the shell takes them after each input

    // Hidden and without a window. The owner gives it one whose handler calls `handle_input` and then carries out
    // `pending_actions`.
    static Panel create();

    void toggle(Settings& settings);

    // Shows itself, but leaves the keyboard to whoever has it.
    void start_tour(const Settings& settings);
    void refresh(const Settings& settings);
    void reposition(const Settings& settings);
    void set_monitors(std::vector<PanelMonitor> now, const Settings& settings);
    void render(const Settings& settings);
    void open_wish_box(Settings& settings);

    // Texts being edited are dropped.
    void hide();
    bool handle_input(Settings& settings, const PanelInput& input);
};
