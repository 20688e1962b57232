/*
 * Drives a real `Panel` through `handle_input`, with a window that merely takes notes. The fixture
 * renders the panel, looks a control up in `hit_regions` and sends a mouse press to the middle of
 * it, so layout, hit test and reaction are tested together. Results are read from three places:
 * the settings, the settings file in a temporary folder, and `pending_actions`, which pile up
 * until `taken_actions` empties them. The environment, the thumbnails' state and the settings
 * notice belong to the whole process, so these tests can't run side by side in threads.
 */
#include "panel/panel.h"

#include "base/utf8.h"
#include "config/settings_file.h"
#include "config/wallpaper_thumbnails.h"
#include "panel/controls.h"
#include "panel/layout.h"
#include "platform/temporary_folder.h"

#include <chrono>
#include <cmath>
#include <cstdlib>
#include <functional>
#include <map>

namespace {

using Action = PanelActionKind;

// X11 keysyms. Those of Latin letters equal their character codes, which is why tests can pass 'q'
// as a key.
constexpr uint32_t escape = 0xff1b;
constexpr uint32_t control_left = 0xffe3;

// Keeps the last place, the timers and whether `show` was called. It sends no input of its own, so
// what happens in a test is what the test sends.
struct TestWindow final : PanelWindow {
    // 424 wide, as the panel is. The corner isn't at 0, so a mix-up of window and screen
    // coordinates shows: x = 10 in the window is 110 on the screen.
    PixelBox place_now{100, 100, 524, 600};
    // The last interval asked for, by tick. Nothing fires; reading a tick that was never set gives
    // 0.
    std::map<PanelInputKind, int> timers;
    // Set by `show` and by nothing else here, so it tells a panel that was opened by the user from
    // one that was merely placed.
    bool has_keyboard = false;

    // One px for each panel unit, so the rects of regions can be sent as mouse positions
    // unchanged.
    float scale() const override { return 1; }
    void show(const PixelBox& area) override {
        place_now = area;
        has_keyboard = true;
    }
    // Moves the window but leaves `has_keyboard` as it is, unlike `show`.
    void place(const PixelBox& area) override { place_now = area; }
    void raise() override {}
    void step_aside(bool) override {}
    void hide() override {}
    void take_focus() override {}
    void take_all_keys(bool) override {}
    PixelBox area() const override { return place_now; }
    std::vector<PixelBox> covered() const override { return {}; }
    void present(const Picture&) override {}
    void set_timer(PanelInputKind tick, int ms) override { timers[tick] = ms; }
};

// A panel that is shown, in a folder of its own.
struct PanelTest : testing::Test {
    // Declared first and so destroyed last, when the panel is already gone.
    TemporaryFolder folder;
    Settings settings;
    Panel panel;
    // Owned by `panel.window`; valid for as long as the panel keeps that window.
    TestWindow* window = nullptr;

    PanelTest() {
        // Has to come before anything is saved, or the tests would write to the user's own
        // settings. The 1 replaces a value that is already there.
        setenv("XDG_CONFIG_HOME", folder.path("").c_str(), 1);
        wallpaper_thumbnails().loading = true;  // so nobody starts to load some, who would outlive the test
        open_sections(settings);
        auto made = std::make_unique<TestWindow>();
        // Taken before the move, which leaves `made` empty.
        window = made.get();
        panel.window = std::move(made);
        // Set directly instead of through `toggle`, so `show` hasn't been called and
        // `has_keyboard` is still false.
        panel.visible = true;
        panel.monitors = {{"left", "1", false}, {"main", "2", true}};
    }
    ~PanelTest() override { unsetenv("XDG_CONFIG_HOME"); }

    // Unfolds all three tabs and lets monitors be chosen, so that the controls in there have
    // regions to click. Static, because it also has to be applied again to settings that were
    // reset.
    static void open_sections(Settings& settings) {
        settings.panel_more_weather = settings.panel_more_toys = settings.panel_more_settings = true;
        settings.screens = ScreensMode::Choose;
    }

    // The pointer leads into `panel.hit_regions` and is good until the next render. A null means
    // that the control isn't on the tab shown.
    const PanelHitRegion* find(ControlKind kind, uint8_t index) {
        for (const PanelHitRegion& region : panel.hit_regions) {
            // There is one bar to drag by, so its index doesn't matter.
            const bool any_index = kind == ControlKind::DragBar;
            if (region.kind == kind && (any_index || region.index == index)) return &region;
        }
        return nullptr;
    }

    // Presses at the given share of the control's width, on the first tab that has it.
    void press(ControlKind kind, uint8_t index = 0, float share = 0.5f) {
        // The tab in view is tried first, then 0, 1 and 2: each round looks at what the round
        // before has chosen. A control that is on the current tab is therefore pressed without a
        // change of tab.
        for (uint8_t tab = 0; tab < 3; ++tab) {
            panel.render(settings);
            if (find(kind, index) != nullptr) break;
            panel.tab = tab;
        }
        // The last round may have switched to tab 2 without rendering it.
        panel.render(settings);
        // Otherwise a second click on the same control in quick succession would count as a double
        // click and be ignored.
        panel.last_press.reset();  // a click of its own
        const PanelHitRegion* region = find(kind, index);
        // Leaves this function but not the test: `click` still sends its release, and the test
        // goes on as failed.
        ASSERT_NE(region, nullptr) << static_cast<int>(kind);
        const Rect& rect = region->rect;
        // A control from 30 to 394 is pressed at 30 + 364 * 0.5 = 212. The input is complete
        // before the panel handles it, so it doesn't matter that `rect` may be gone afterwards.
        send({.kind = PanelInputKind::MouseDown,
              .x = rect.x0 + (rect.x1 - rect.x0) * share,
              .y = (rect.y0 + rect.y1) / 2});
    }
    // Controls act on the press; the release is there to end a slider's drag.
    void click(ControlKind kind, uint8_t index = 0) {
        press(kind, index);
        send({.kind = PanelInputKind::MouseUp});
    }
    bool send(const PanelInput& input) { return panel.handle_input(settings, input); }
    // One input for each code point. Backspace, Esc and Return can be typed this way too, as
    // control characters.
    void type(std::u32string_view text) {
        for (const char32_t character : text) send({.kind = PanelInputKind::Character, .character = character});
    }
    bool key(uint32_t keysym, uint32_t modifiers = 0) {
        return send({.kind = PanelInputKind::Key, .keysym = keysym, .modifiers = modifiers});
    }
    // Empties the list, so the next call reports what came since. It returns kinds alone: a test
    // that cares for `on`, `text` or `shortcut` has to look at `pending_actions` first.
    std::vector<Action> taken_actions() {
        std::vector<Action> kinds;
        for (const PanelAction& action : panel.pending_actions) kinds.push_back(action.kind);
        panel.pending_actions.clear();
        return kinds;
    }
};

// `Value` is deduced from both arguments, which must agree: for a `uint8_t` field a plain 1 would
// be an `int` and not compile, hence `uint8_t{1}` in the table. The lambda copies both, as it
// outlives the call.
template <typename Value>
auto set(Value Settings::*field, Value value) {
    return [=](Settings& settings) { settings.*field = value; };
}

void nothing(Settings&) {}

}  // namespace

// Each case begins with default settings, applies the expected change to a copy and clicks the
// control. Comparing the whole text of the settings also catches a control that changes something
// besides its own. The panel itself isn't reset, so its tab and other state carry over from case
// to case.
TEST_F(PanelTest, EachControlDoesItsOwnAndNothingElse) {
    struct Case {
        ControlKind kind;
        uint8_t index;
        // Turns the settings before the click into those expected after it.
        std::function<void(Settings&)> change;
        // Empty unless a row says otherwise, and then the click must not ask the shell for
        // anything.
        std::vector<Action> actions{};
    };
    using Kind = ControlKind;
    const auto flip = [](bool Settings::*field) {
        return [=](Settings& changed) { changed.*field = !(changed.*field); };
    };
    // Changes are relative to the defaults with all sections open. So a cycle moves one step from
    // its default, a volume clicked in the middle becomes 0.5, and the last row folds a section up
    // instead of opening it.
    const std::vector<Case> cases{
        {Kind::MasterSwitch, 0, flip(&Settings::enabled)},
        {Kind::Season, 5, set(&Settings::season, WeatherEffect::Aurora), {Action::SetSeason}},
        {Kind::Season, 0, nothing},
        {Kind::Preset, 2, [](Settings& s) { s.set_preset(Preset::Blizzard); }},
        {Kind::Preset, 4, [](Settings& s) { s.set_preset(Preset::Romantic); }, {Action::SetSeason}},
        {Kind::AmbienceToggle, 0, flip(&Settings::ambience_on)},
        {Kind::AmbienceVolume, 0, set(&Settings::ambience_volume, 0.5f)},
        {Kind::SoundEffectsToggle, 0, flip(&Settings::sound_fx)},
        {Kind::SoundEffectsVolume, 0, set(&Settings::sfx_volume, 0.5f)},
        {Kind::WindowPilesToggle, 0, flip(&Settings::pile_on_windows)},
        {Kind::SnowBehindWindowsToggle, 0, flip(&Settings::snow_behind_windows)},
        {Kind::ClearActiveWindowToggle, 0, flip(&Settings::keep_active_clear)},
        {Kind::GoldenSnowToggle, 0, flip(&Settings::golden_snow)},
        {Kind::SnowOnIconsToggle, 0, flip(&Settings::snow_on_icons)},
        {Kind::SnowballsToggle, 0, flip(&Settings::roll_snowballs)},
        {Kind::IciclesToggle, 0, flip(&Settings::icicles)},
        {Kind::FrostCornersToggle, 0, flip(&Settings::frosty_corners)},
        {Kind::CursorSwirlToggle, 0, flip(&Settings::avoid_cursor)},
        {Kind::LightningToggle, 0, flip(&Settings::lightning)},
        {Kind::FairyLightsToggle, 0, flip(&Settings::fairy_lights)},
        {Kind::WinterWandToggle, 0, flip(&Settings::winter_wand)},
        {Kind::MusicSyncToggle, 0, flip(&Settings::music_sync)},
        {Kind::WindStyleCycle, 0, set(&Settings::wind_style, WindStyle::Gusty)},
        {Kind::NextPet, 0, set(&Settings::cute_pet_idx, uint8_t{1})},
        {Kind::PickPet, 10, set(&Settings::cute_pet_idx, uint8_t{10})},
        {Kind::PetsToggle, 0, flip(&Settings::cute_pet_on)},
        {Kind::FriendsCycle, 0, set(&Settings::pet_friends, uint8_t{1})},
        {Kind::TossTreat, 0, nothing, {Action::DropTreat}},
        {Kind::FoxToggle, 0, flip(&Settings::fox_on)},
        {Kind::FoxVisitsCycle, 0, set(&Settings::fox_visit_mins, uint8_t{10})},
        {Kind::YetiToggle, 0, flip(&Settings::yeti_on), {Action::SummonYeti}},
        {Kind::CallYeti, 0, set(&Settings::yeti_on, true), {Action::SummonYeti}},
        {Kind::LaserToggle, 0, flip(&Settings::laser_on)},
        {Kind::CozyShowcase, 0, [](Settings& s) { s.apply_cozy_winter(); }, {Action::SummonYeti}},
        {Kind::SendSnowmen, 0, nothing, {Action::SendSnowmen}},
        {Kind::PlantTree, 0, nothing, {Action::PlantTree}},
        {Kind::SlingshotToggle, 0, flip(&Settings::slingshot_on)},
        {Kind::CampfireToggle, 0, flip(&Settings::campfire_on)},
        {Kind::CocoaToggle, 0, flip(&Settings::cocoa_mug_on)},
        {Kind::CallSanta, 0, nothing, {Action::CallSanta}},
        {Kind::SendSnowplow, 0, nothing, {Action::SendSnowplow}},
        {Kind::SendTrain, 0, nothing, {Action::SendTrain}},
        {Kind::VisitorsCycle, 0, set(&Settings::visitor, VisitorMode::Off)},
        {Kind::VisitFrequencyCycle, 0, set(&Settings::visit_freq, VisitFrequency::EveryMinute)},
        {Kind::OutfitCycle, 0, [](Settings& s) { s.cute_pet_wardrobe[0] = s.accessory = Accessory::Santa; }},
        {Kind::StoryModeToggle, 0, flip(&Settings::story_mode)},
        {Kind::IceBrushToggle, 0, flip(&Settings::ice_brush_on)},
        {Kind::EraseIceLedges, 0, nothing, {Action::EraseLedges}},
        {Kind::FoggyGlassToggle, 0, flip(&Settings::foggy_glass_on)},
        {Kind::SnowGlobe, 0, nothing, {Action::SnowGlobe}},
        {Kind::SkyFireworksToggle, 0, flip(&Settings::fireworks)},
        {Kind::DemoReel, 0, [](Settings& s) { s.set_preset(Preset::Cozy); }, {Action::Showcase}},
        {Kind::SendPenguin, 0, nothing, {Action::SendPenguins}},
        {Kind::FireworksBurst, 0, nothing, {Action::FireworksNow}},
        {Kind::ClearScreen, 0, nothing, {Action::EmptyDesktop}},
        {Kind::Quit, 0, nothing, {Action::Quit}},
        {Kind::RunAtStartupToggle, 0, flip(&Settings::launch_at_startup)},
        {Kind::PauseFullscreenToggle, 0, flip(&Settings::pause_fullscreen)},
        {Kind::MatchWeatherToggle, 0, flip(&Settings::auto_weather), {Action::FetchWeather}},
        {Kind::CozySunsetToggle, 0, flip(&Settings::auto_sunset)},
        {Kind::CharacterSize, 2, set(&Settings::char_size, CharSize::Large)},
        {Kind::SantaVisitsCycle, 0, set(&Settings::santa_visits, SantaVisits::Always)},
        {Kind::CheckUpdates, 0, nothing, {Action::CheckUpdates}},
        {Kind::CheckWeeklyToggle, 0, flip(&Settings::auto_update_check)},
        {Kind::ScreensMode, 1, set(&Settings::screens, ScreensMode::Main)},
        {Kind::ReduceMotionCycle, 0, set(&Settings::reduce_motion, ReduceMotion::On)},
        {Kind::PauseForAppsToggle, 0, flip(&Settings::pause_excluded)},
        {Kind::CopyPreset, 0, nothing, {Action::CopyPreset}},
        {Kind::MoreToggle, 1, flip(&Settings::panel_more_toys)},
    };
    for (const Case& c : cases) {
        settings = {};
        // The reset has folded the sections again. This comes before the copy, so both sides have
        // them open.
        open_sections(settings);
        Settings expected = settings;
        c.change(expected);
        click(c.kind, c.index);
        const int kind = static_cast<int>(c.kind);
        EXPECT_EQ(settings_text(settings), settings_text(expected)) << kind;
        // Also clears the list for the next case.
        EXPECT_EQ(taken_actions(), c.actions) << kind;
        // A click saves even if it changes nothing: season 0 comes right after season 5, so the
        // file would still say Aurora otherwise.
        EXPECT_EQ(folder.read("settings.ini"), settings_text(expected)) << kind;
    }
}

// Clicks every region of every tab and sends the settings through their text and back. The structs
// are compared here, not the texts, so a field that the file leaves out shows up as soon as a
// control changes it.
TEST_F(PanelTest, WhatIsChosenIsThereAfterARestart) {
    using enum ControlKind;
    // These hold fractions that lose digits in the text, so they wouldn't come back exactly equal.
    const auto is_rounded_in_the_file = [](ControlKind kind) {
        return kind == Slider || kind == AmbienceVolume || kind == SoundEffectsVolume;
    };
    // A monitor that is switched off goes into the settings by name, so names with commas, signs
    // and @ have to survive the file.
    panel.monitors = {{"1280x1024@-1280,0", "1", false}, {"1920x1080@0,0", "2", true}};
    // `panel.tab` is the loop's counter and is also changed by clicks on tabs. It is put back
    // after each region, or the loop would skip tabs or repeat them.
    for (panel.tab = 0; panel.tab < 3; ++panel.tab) {
        panel.render(settings);
        // A copy, since each click renders and replaces the original.
        const std::vector<PanelHitRegion> regions = panel.hit_regions;
        for (const PanelHitRegion& region : regions) {
            if (is_rounded_in_the_file(region.kind)) continue;
            const uint8_t tab = panel.tab;
            const Settings before = settings;
            // The settings are restored after each click, but the rest of the panel's state isn't,
            // so a region from the list may no longer be there.
            if (find(region.kind, region.index) != nullptr) click(region.kind, region.index);
            EXPECT_EQ(parse_settings(settings_text(settings)).settings, settings)
                << static_cast<int>(region.kind) << ", " << static_cast<int>(region.index);
            settings = before;
            panel.tab = tab;
            // Brings the regions back in line with the restored settings before the next lookup.
            panel.render(settings);
        }
    }
}

// For each slider: press in the middle, drag past both ends, let go, move again.
TEST_F(PanelTest, SlidersFollowThePointerAndSaveWhenLetGo) {
    struct Case {
        uint8_t slider;
        float Settings::*field;
        // Values at the ends of the track and half way, which is their mean: for opacity (0.15 +
        // 1) / 2 = 0.575.
        float left, middle, right;
        // The first four sliders are part of a preset, so moving one makes it `Custom`. Opacity
        // and drift depth leave it alone.
        Preset preset;
    };
    for (const Case& c :
         {Case{0, &Settings::amount, 0, 0.5f, 1, Preset::Custom},
          Case{1, &Settings::size, 0.1f, 0.55f, 1, Preset::Custom},
          Case{2, &Settings::speed, 0.1f, 0.55f, 1, Preset::Custom}, Case{3, &Settings::wind, -1, 0, 1, Preset::Custom},
          Case{4, &Settings::opacity, 0.15f, 0.575f, 1, Preset::Gentle},
          Case{5, &Settings::drift_depth, 0.5f, 1.05f, 1.6f, Preset::Gentle}}) {
        settings.set_preset(Preset::Gentle);
        press(ControlKind::Slider, c.slider);
        // The press alone sets the value; no move is needed.
        EXPECT_NEAR(settings.*c.field, c.middle, 0.001f) << int{c.slider};
        // Far left of the track and far below it: a drag goes by x alone and stops at the end of
        // the range.
        send({.kind = PanelInputKind::MouseMove, .x = -500, .y = 900});
        EXPECT_FLOAT_EQ(settings.*c.field, c.left) << int{c.slider};
        send({.kind = PanelInputKind::MouseMove, .x = 2000, .y = 900});
        send({.kind = PanelInputKind::MouseUp});
        // The button is up, so this move must not count and the value stays at the right end.
        send({.kind = PanelInputKind::MouseMove, .x = 100, .y = 900});
        EXPECT_FLOAT_EQ(settings.*c.field, c.right) << int{c.slider};
        EXPECT_EQ(settings.preset, c.preset);
        EXPECT_EQ(folder.read("settings.ini"), settings_text(settings));
    }
    // A panel that goes away in the midst of it keeps the value, too.
    press(ControlKind::Slider, 0);
    // No release follows. Esc hides the panel, and that has to save what the drag has set so far.
    send({.kind = PanelInputKind::MouseMove, .x = 100});
    key(escape);
    EXPECT_EQ(folder.read("settings.ini"), settings_text(settings));

    const float before = settings.amount;
    // Every ordered comparison with NaN is false, so limiting a value by comparisons can let it
    // through. The amount must stay as it was.
    set_slider(settings, 0, NAN, 30, 394);
    EXPECT_EQ(settings.amount, before);
}

TEST_F(PanelTest, TheFocusTimerSaysWhatItWants) {
    click(ControlKind::FocusTimer);
    // The action carries the wanted state, so the shell needn't know what it was before.
    EXPECT_TRUE(panel.pending_actions.back().on);
    EXPECT_EQ(window->timers[PanelInputKind::FocusTick], 1000);
    click(ControlKind::FocusMinutes);
    // One step on from the default of 25.
    EXPECT_EQ(panel.focus_minutes, 50u);
    EXPECT_EQ(taken_actions(), (std::vector{Action::FocusToggle, Action::FocusRestart}));
    // Counted anew from the click: 50 minutes less the moment since, where the old end was at most
    // 25 away.
    EXPECT_GT(*panel.focus_end - std::chrono::steady_clock::now(), std::chrono::minutes(49));

    // One that has run out starts anew, however late the panel looks.
    panel.focus_end = std::chrono::steady_clock::now() - std::chrono::seconds(1);
    click(ControlKind::FocusTimer);
    EXPECT_TRUE(panel.focus_running);
    click(ControlKind::FocusTimer);
    EXPECT_FALSE(panel.focus_running);
    EXPECT_FALSE(panel.pending_actions.back().on);
    taken_actions();
    // With no timer running, a new length gives the shell nothing to restart.
    click(ControlKind::FocusMinutes);
    EXPECT_EQ(taken_actions(), std::vector<Action>{});
}

TEST_F(PanelTest, AResetTakesTwoClicksInARow) {
    settings.amount = 0.9f;
    settings.wish_text = "Snow";
    settings.season = WeatherEffect::Rain;
    settings.pause_hotkey = "Ctrl+Alt+Q";
    // The first click arms the reset, the one on another control disarms it, and the third arms it
    // again. So nothing is reset yet, and the next click is the second in a row.
    click(ControlKind::ResetDefaults);
    click(ControlKind::CopyPreset);
    click(ControlKind::ResetDefaults);
    EXPECT_EQ(settings.amount, 0.9f);
    taken_actions();

    click(ControlKind::ResetDefaults);
    EXPECT_EQ(settings.amount, Settings{}.amount);
    // What the user has written isn't a default to go back to.
    EXPECT_EQ(settings.wish_text, "Snow");
    // The old shortcut stays in force until the shell has the new one.
    EXPECT_EQ(settings.pause_hotkey, "Ctrl+Alt+Q");
    // The default shortcut goes to the shell as a request.
    EXPECT_EQ(panel.pending_actions.back().shortcut, Hotkey::parse("Ctrl+Alt+P"));
    EXPECT_EQ(taken_actions(), (std::vector{Action::SetSeason, Action::SetShortcut}));
}

// On a desktop that nobody can ask, and without feh.
TEST_F(PanelTest, SaysThatTheWallpaperStays) {
    // A copy, because `setenv` may invalidate the pointer that `getenv` returned.
    const std::string programs = std::getenv("PATH");
    // No program can be found in there, so none can be started to set a wallpaper.
    setenv("PATH", folder.path("").c_str(), 1);
    unsetenv("XDG_CURRENT_DESKTOP");
    for (const ControlKind kind : {ControlKind::ApplyWallpaper, ControlKind::WallpaperThumb}) {
        // So the error seen below belongs to this control and not to the one before.
        panel.status.reset();
        click(kind);
        EXPECT_TRUE(panel.status && panel.status->is_error);
    }
    // A wallpaper that couldn't be set isn't remembered as the chosen one.
    EXPECT_EQ(settings.wallpaper_idx, Settings{}.wallpaper_idx);
    setenv("PATH", programs.c_str(), 1);
}

TEST_F(PanelTest, CapturesAShortcut) {
    click(ControlKind::ShortcutCapture);
    // Ctrl by itself is the beginning of a shortcut; the capture goes on waiting.
    key(control_left, KeyModifier::Ctrl);
    // Shift alone isn't enough for a shortcut. The panel says so and keeps waiting for a better
    // one.
    key('q', KeyModifier::Shift);
    EXPECT_TRUE(panel.shortcut_capture);
    EXPECT_TRUE(panel.status && panel.status->is_error);
    EXPECT_NEAR(window->timers[PanelInputKind::StatusTick], 6000, 1000);  // the hint bar goes back to the hints
    key('q', KeyModifier::Ctrl | KeyModifier::Alt);
    EXPECT_FALSE(panel.shortcut_capture);
    // 3 is Ctrl and Alt together, as sent above.
    EXPECT_EQ(panel.pending_actions.back().shortcut, (Hotkey{3, 'q'}));

    // Neither Esc nor a click elsewhere leaves the next key to it.
    taken_actions();
    click(ControlKind::ShortcutCapture);
    // Ends the capture and nothing more; without one, Esc would hide the panel.
    key(escape);
    EXPECT_TRUE(panel.visible);
    click(ControlKind::ShortcutCapture);
    // Opening the box ends the capture, so Ctrl+V belongs to the box and must not become the
    // shortcut.
    click(ControlKind::WishBox);
    key('v', KeyModifier::Ctrl);
    EXPECT_EQ(taken_actions(), std::vector<Action>{});
}

TEST_F(PanelTest, WritesNameAndWish) {
    click(ControlKind::NameBox);
    // Spaces at the ends go, the tab and spaces in between become one space, and the backspace
    // removes the whole snowman, three bytes in UTF-8.
    type(U"  Zoë\t  Øst☃\b ");
    // Opening the other box stores the name.
    click(ControlKind::WishBox);
    EXPECT_EQ(settings.santa_name, "Zoë Øst");
    // The limit of 60 counts characters, not bytes: 60 of these take 120 bytes.
    type(std::u32string(70, U'é'));
    EXPECT_EQ(count_characters(panel.wish_input), 60u);
    // The backspace leaves 59, and Esc closes the box but keeps the text.
    type(U"\b\x1b");
    EXPECT_EQ(count_characters(settings.wish_text), 59u);

    click(ControlKind::WishBox);
    // 59 backspaces empty the box; one more on an empty text does no harm.
    type(std::u32string(59, U'\b') + U"\b");
    click(ControlKind::SendWish);  // nothing to send yet
    EXPECT_TRUE(panel.wish_box_open);
    // Return sends the wish and closes the box.
    type(U"skates\r");
    EXPECT_FALSE(panel.wish_box_open);
    EXPECT_EQ(panel.pending_actions.back().text, "skates");
    EXPECT_EQ(taken_actions(), std::vector{Action::SendWish});
    // With no box open, a character isn't taken, and the return value says so.
    EXPECT_FALSE(send({.kind = PanelInputKind::Character, .character = U'x'}));

    // What an input method hasn't finished is kept when the panel closes.
    click(ControlKind::NameBox);
    // This text is in `composing` and not yet in `name_input`; closing appends it to the stored
    // name, with which the box was opened.
    send({.kind = PanelInputKind::Composing, .text = "선"});
    panel.toggle(settings);
    EXPECT_EQ(settings.santa_name, "Zoë Øst선");
}

TEST_F(PanelTest, AWishFromTheOverlayGoesIntoItsOwnBox) {
    click(ControlKind::NameBox);
    type(U"Ida");
    panel.tour_page = 1;
    // Has to store the name, close its box and end the tour before the wish box opens, or the next
    // characters would land in the name.
    panel.open_wish_box(settings);
    type(U"snow");
    EXPECT_EQ(settings.santa_name, "Ida");
    EXPECT_EQ(panel.wish_input, "snow");
    EXPECT_FALSE(panel.tour_page);
}

// The first press changes the panel's size, so it moves away under the pointer.
TEST_F(PanelTest, ADoubleClickCountsOnce) {
    for (const ControlKind kind : {ControlKind::Tab, ControlKind::MoreToggle}) {
        for (uint8_t tab = 0; tab < 3; ++tab) {
            panel.last_press.reset();
            // A tab is pressed while another one is open, for tab 2 that is tab 0. Each section's
            // toggle is found on its own tab.
            panel.tab = kind == ControlKind::Tab ? static_cast<uint8_t>((tab + 1) % 3) : tab;
            panel.refresh(settings);
            const Rect& rect = find(kind, tab)->rect;
            // Kept in screen coordinates, since the mouse stays there while the window moves. It
            // is computed before the press, which may replace the region that `rect` refers to.
            const Vec2 place{(rect.x0 + rect.x1) / 2 + static_cast<float>(window->place_now.x0),
                             (rect.y0 + rect.y1) / 2 + static_cast<float>(window->place_now.y0)};
            const auto press_there = [&] {
                // Read again for each press: for a place at x = 300, a window at 100 gets 200, and
                // one that has moved to 110 gets 190.
                const PixelBox& area = window->place_now;
                send({.kind = PanelInputKind::MouseDown,
                      .x = place.x - static_cast<float>(area.x0),
                      .y = place.y - static_cast<float>(area.y0)});
                send({.kind = PanelInputKind::MouseUp});
            };
            press_there();
            const std::string once = settings_text(settings);
            const auto hover = panel.hover;
            // Whatever lies under the pointer by now, this press must do nothing, neither undo the
            // first nor set off another control.
            press_there();
            EXPECT_EQ(panel.tab, tab);
            EXPECT_EQ(settings_text(settings), once) << static_cast<int>(kind) << ' ' << int{tab};
            // What is lit is what lies there now.
            EXPECT_EQ(hover, panel_hit_test(panel.hit_regions, *panel.pointer));
            EXPECT_EQ(taken_actions(), std::vector<Action>{});
        }
    }
}

TEST_F(PanelTest, WhatIsWrittenOutlivesThePanel) {
    click(ControlKind::NameBox);
    type(U"Ida");
    // The panel is visible, so this hides it, which stores the open box's text and writes the
    // file.
    panel.toggle(settings);
    EXPECT_EQ(settings.santa_name, "Ida");
    EXPECT_EQ(folder.read("settings.ini"), settings_text(settings));
}

// Nobody has asked for it: what the user types goes where it went before.
TEST_F(PanelTest, TheTourLeavesTheKeyboardAlone) {
    panel.hide();
    // Comes up through the window's other operations, not `show`, which is what would take the
    // keyboard.
    panel.start_tour(settings);
    EXPECT_TRUE(panel.visible);
    EXPECT_EQ(panel.tour_page, 0);
    EXPECT_FALSE(window->has_keyboard);
    panel.hide();
    panel.toggle(settings);
    EXPECT_TRUE(window->has_keyboard);
}

// One Esc for each layer: first the box, then the tour, at last the panel.
TEST_F(PanelTest, EscapeClosesWhatWasOpenedLast) {
    panel.tour_page = 0;
    panel.name_box_open = true;
    key(escape);
    EXPECT_FALSE(panel.name_box_open);
    key(escape);
    EXPECT_FALSE(panel.tour_page);
    EXPECT_TRUE(panel.visible);
    key(escape);
    EXPECT_FALSE(panel.visible);
}

TEST_F(PanelTest, OneMonitorAlwaysStaysOn) {
    // With all of them off, the primary monitor counts as on. The click on it can't switch it off,
    // but takes it out of the list, so it is now on by choice.
    settings.screens_off = {"left", "main"};
    click(ControlKind::MonitorToggle, 1);  // stands in for all, and can't go
    EXPECT_EQ(settings.screens_off, std::vector<std::string>{"left"});
    click(ControlKind::MonitorToggle, 0);
    EXPECT_EQ(settings.screens_off, std::vector<std::string>{});

    // The list is full with monitors that aren't connected. The new name must still get in, at the
    // end, and push an old one out instead of growing the list.
    settings.screens_off.assign(16, "gone");
    click(ControlKind::MonitorToggle, 0);
    EXPECT_EQ(settings.screens_off.size(), 16u);
    EXPECT_EQ(settings.screens_off.back(), "left");
}

TEST_F(PanelTest, TellsAboutTheSettingsFileUntilSomebodyHasSeenIt) {
    set_settings_notice("kept");
    // The notice is kept outside the panel; a refresh fetches it.
    panel.refresh(settings);
    EXPECT_EQ(panel.notice, "kept") << "it may come while the panel is open";
    panel.start_tour(settings);
    // Hides the panel. A notice is dropped when a showing ends, but this one had the tour in
    // front.
    panel.toggle(settings);
    EXPECT_EQ(get_settings_notice(), "kept") << "the tour doesn't show it";
    panel.toggle(settings);
    // With the tour gone, the next hiding ends a showing in which the notice could be read. That
    // also clears it for the tests that follow.
    panel.tour_page.reset();
    panel.toggle(settings);
    EXPECT_FALSE(get_settings_notice());
}

// What is drawn on a row of its own covers no other row, and all stays on the card.
TEST_F(PanelTest, ControlsStandApartAndInside) {
    // True if the two overlap in both directions by more than 0.01. Rows that merely touch don't
    // count: 80 to 100 and 100 to 120 are apart.
    const auto crossed = [](const Rect& a, const Rect& b) {
        constexpr float edge = 0.01f;
        return a.x0 < b.x1 - edge && b.x0 < a.x1 - edge && a.y0 < b.y1 - edge && b.y0 < a.y1 - edge;
    };
    // Together with the open sections from the fixture, these bring in what the layout shows for a
    // blocked start entry and a notice.
    settings.launch_at_startup = panel.startup_blocked = true;
    panel.notice = "notice";
    for (const bool wallpapers : {false, true}) {
        panel.wallpapers_available = wallpapers;
        for (uint8_t tab = 0; tab < 3; ++tab) {
            const PanelLayout layout = build_panel_layout(tab, settings, panel_view(panel, {}));
            std::vector<Rect> places;
            for (const PanelHitRegion& region : layout.regions) {
                // The bar to drag by is left out of both checks.
                if (region.kind != ControlKind::DragBar) places.push_back(region.rect);
            }
            for (size_t i = 0; i < places.size(); ++i) {
                const Rect& rect = places[i];
                // The card runs from 14 to 410, so controls keep 12 units from its sides.
                EXPECT_TRUE(rect.x0 >= 26 && rect.x1 <= 398 && rect.y1 <= layout.height + 14) << int{tab} << ' ' << i;
                for (size_t j = 0; j < i; ++j)
                    EXPECT_FALSE(crossed(rect, places[j])) << int{tab} << ' ' << i << ' ' << j;
            }
        }
    }
}

TEST_F(PanelTest, NamesOnlyShortcutsThatWork) {
    // Joins the texts of the tour's last page with a bar after each. A bar in the expected text
    // thus proves that the item ends there, with no further sentence.
    const auto last_tour_text = [this](ShortcutNames names) {
        panel.shortcuts = std::move(names);
        panel.tour_page = 2;
        std::string all;
        // Binding to the member `items` keeps the whole temporary layout alive for the loop.
        for (const PanelItem& item : build_panel_layout(0, settings, panel_view(panel, {})).items)
            if (const auto* text = std::get_if<TextItem>(&item)) all += text->text + "|";
        return all;
    };
    // In order, the names are for opening the settings, swirling the snow and pausing. An empty
    // name is a shortcut that doesn't work, and its part of the sentence is left out.
    EXPECT_NE(last_tour_text({"Ctrl+Alt+F", "Ctrl+Alt+S", "Ctrl+Alt+Q", ""})
                  .find("Clear snow. Ctrl+Alt+F opens settings, Ctrl+Alt+Q pauses (you can change it in Settings), "
                        "Ctrl+Alt+S swirls the snow.|"),
              std::string::npos);
    EXPECT_NE(last_tour_text({"", "Ctrl+Alt+S", "", ""}).find("Clear snow. Ctrl+Alt+S swirls the snow.|"),
              std::string::npos);
    // With no name at all, the whole sentence about shortcuts goes.
    EXPECT_NE(last_tour_text({}).find("Clear snow.|"), std::string::npos);

    panel.has_tray = false;
    EXPECT_NE(last_tour_text({"Ctrl+Alt+F", "", "", ""}).find("these settings. Ctrl+Alt+F opens settings.|"),
              std::string::npos);
    // Without a tray there is no icon to point to, so the snowflake must not be mentioned.
    EXPECT_EQ(last_tour_text({}).find("snowflake"), std::string::npos);
}

TEST_F(PanelTest, ShortensTextsFromTheFront) {
    // Six characters but seven bytes, so it fits if characters are counted.
    EXPECT_EQ(ellipsize("snöwy!", 6), "snöwy!");
    // The sign is one of the four, which leaves room for the last three.
    EXPECT_EQ(ellipsize("snöwy!", 4), "…wy!");
}
