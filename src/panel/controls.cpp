/*
 * Turns a click on a panel control into changes to the settings and the panel, and into actions
 * queued in pending_actions for the shell. click_control first closes what other controls left
 * open, then looks the control up in two tables, one of plain switches and one of plain actions,
 * and handles the rest in a switch. Code that may change the season notes the old one first and
 * calls follow_season afterwards, which queues an action if it differs. The focus countdown lives
 * in the panel, and its helpers clear an expired one before they act.
 */
#include "panel/controls.h"

#include "base/num.h"
#include "config/autostart.h"
#include "config/excluded_apps.h"
#include "config/hosts.h"
#include "config/preset_code.h"
#include "config/settings_file.h"
#include "config/wallpapers.h"
#include "panel/layout.h"
#include "panel/text_boxes.h"
#include "platform/autostart.h"
#include "platform/clipboard.h"
#include "platform/links.h"
#include "platform/pointer.h"
#include "platform/process.h"

#include <algorithm>
#include <array>
#include <chrono>
#include <cmath>
#include <filesystem>

namespace {

// Ties a control to the one setting it flips. A switch that has to do more than that, such as
// MatchWeatherToggle, belongs in the switch of click_control instead, because a match in this
// table ends the click.
struct Toggle {
    ControlKind kind;
    bool Settings::*on;
};

constexpr std::array toggles{
    Toggle{ControlKind::MasterSwitch, &Settings::enabled},
    Toggle{ControlKind::FoxToggle, &Settings::fox_on},
    Toggle{ControlKind::SlingshotToggle, &Settings::slingshot_on},
    Toggle{ControlKind::CampfireToggle, &Settings::campfire_on},
    Toggle{ControlKind::CocoaToggle, &Settings::cocoa_mug_on},
    Toggle{ControlKind::WindowPilesToggle, &Settings::pile_on_windows},
    Toggle{ControlKind::SnowBehindWindowsToggle, &Settings::snow_behind_windows},
    Toggle{ControlKind::ClearActiveWindowToggle, &Settings::keep_active_clear},
    Toggle{ControlKind::GoldenSnowToggle, &Settings::golden_snow},
    Toggle{ControlKind::SnowOnIconsToggle, &Settings::snow_on_icons},
    Toggle{ControlKind::CursorSwirlToggle, &Settings::avoid_cursor},
    Toggle{ControlKind::SnowballsToggle, &Settings::roll_snowballs},
    Toggle{ControlKind::FrostCornersToggle, &Settings::frosty_corners},
    Toggle{ControlKind::IciclesToggle, &Settings::icicles},
    Toggle{ControlKind::LightningToggle, &Settings::lightning},
    Toggle{ControlKind::SkyFireworksToggle, &Settings::fireworks},
    Toggle{ControlKind::FairyLightsToggle, &Settings::fairy_lights},
    Toggle{ControlKind::SoundEffectsToggle, &Settings::sound_fx},
    Toggle{ControlKind::AmbienceToggle, &Settings::ambience_on},
    Toggle{ControlKind::WinterWandToggle, &Settings::winter_wand},
    Toggle{ControlKind::MusicSyncToggle, &Settings::music_sync},
    Toggle{ControlKind::CozySunsetToggle, &Settings::auto_sunset},
    Toggle{ControlKind::IceBrushToggle, &Settings::ice_brush_on},
    Toggle{ControlKind::FoggyGlassToggle, &Settings::foggy_glass_on},
    Toggle{ControlKind::PauseFullscreenToggle, &Settings::pause_fullscreen},
    Toggle{ControlKind::PauseForAppsToggle, &Settings::pause_excluded},
    Toggle{ControlKind::StoryModeToggle, &Settings::story_mode},
    Toggle{ControlKind::PetsToggle, &Settings::cute_pet_on},
    Toggle{ControlKind::LaserToggle, &Settings::laser_on},
    Toggle{ControlKind::CheckWeeklyToggle, &Settings::auto_update_check},
};

// Ties a control to an action that needs no further data and changes no setting. Controls that
// also touch the settings, such as CallYeti, are handled in click_control.
struct Errand {
    ControlKind control;
    PanelActionKind action;
};

constexpr std::array errands{
    Errand{ControlKind::SendSnowmen, PanelActionKind::SendSnowmen},
    Errand{ControlKind::PlantTree, PanelActionKind::PlantTree},
    Errand{ControlKind::CallSanta, PanelActionKind::CallSanta},
    Errand{ControlKind::SendSnowplow, PanelActionKind::SendSnowplow},
    Errand{ControlKind::SendPenguin, PanelActionKind::SendPenguins},
    Errand{ControlKind::SendTrain, PanelActionKind::SendTrain},
    Errand{ControlKind::SnowGlobe, PanelActionKind::SnowGlobe},
    Errand{ControlKind::FireworksBurst, PanelActionKind::FireworksNow},
    Errand{ControlKind::ClearScreen, PanelActionKind::EmptyDesktop},
    Errand{ControlKind::EraseIceLedges, PanelActionKind::EraseLedges},
    Errand{ControlKind::CopyPreset, PanelActionKind::CopyPreset},
    Errand{ControlKind::CheckUpdates, PanelActionKind::CheckUpdates},
    Errand{ControlKind::Quit, PanelActionKind::Quit},
};

// For actions that are nothing but their kind; those that carry a season, a shortcut or a state
// are pushed where that value is known.
void queue(Panel& panel, PanelActionKind kind) {
    panel.pending_actions.push_back({.kind = kind});
}

// The next enumerator; the first after the last, and for a value that is none.
template <typename Value>
void cycle(Value& value, Value last) {
    // Counted in size_t, so a small enum type can't wrap around before the comparison. `last` has
    // to be the highest enumerator: one added behind it would not be reached until the callers
    // name it.
    const auto next = static_cast<size_t>(value) + 1;
    value = next > static_cast<size_t>(last) ? Value{} : static_cast<Value>(next);
}

void cycle_volume(float& volume) {
    for (const float step : {0.25f, 0.5f, 0.75f, 1.0f}) {
        // The margin of 0.01 absorbs rounding in a stored volume: 0.495 counts as 0.5 and goes on
        // to 0.75. A volume that isn't finite takes the first step, 0.25, and 1.0 passes all four
        // and starts again below.
        if (!std::isfinite(volume) || volume < step - 0.01f) {
            volume = step;
            return;
        }
    }
    volume = 0.25f;
}

void cycle_fox_visits(Settings& settings) {
    const uint8_t minutes = settings.fox_visit_mins;
    // Goes 10, 20, 40, 0 and back to 10; a value outside this row also continues with 10.
    settings.fox_visit_mins = minutes == 10 ? 20 : minutes == 20 ? 40 : minutes == 40 ? 0 : 10;
    settings.fox_on = true;
}

void cycle_outfit(Settings& settings) {
    // A reference into the wardrobe, so the step is stored for the current pet. The remainder
    // keeps a stored index that is too large inside the array.
    Accessory& outfit = settings.cute_pet_wardrobe[settings.cute_pet_idx % species_count];
    cycle(outfit, Accessory::Flowers);
    // The outfit in use is a second copy and has to follow the wardrobe.
    settings.accessory = outfit;
}

// After anything that may have changed the weather.
void follow_season(Panel& panel, const Settings& settings, WeatherEffect before) {
    // Callers needn't know whether a preset or an import touched the season; if it stayed the
    // same, nothing is queued.
    if (settings.season == before) return;
    panel.wallpapers_available = season_has_wallpaper(settings.season);
    panel.pending_actions.push_back({.kind = PanelActionKind::SetSeason, .season = settings.season});
}

void import_preset(Panel& panel, Settings& settings, time_point now) {
    const auto code = clipboard_get_text();
    // Has to be read before the import, which may overwrite the season.
    const WeatherEffect before = settings.season;
    // Without text on the clipboard the import isn't tried, and the failure message is shown.
    const bool imported = code && preset_code_import(settings, *code);
    panel.status = {imported ? "Preset imported" : "The clipboard holds no preset; copy one first", !imported, now};
    if (imported) follow_season(panel, settings, before);
}

void show_wallpaper(Panel& panel, Settings& settings, size_t index, time_point now) {
    const auto season = static_cast<size_t>(settings.season);
    const size_t count = season_wallpapers(settings.season).size();
    // Guards the access to wallpaper_idx below. A season without wallpapers has a count of 0, so
    // any index ends here, and the remainder further down can't divide by zero.
    if (season >= settings.wallpaper_idx.size() || index >= count) return;
    // Comes before the change, since afterwards the earlier wallpaper is no longer the current
    // one.
    remember_original_wallpaper(settings);
    if (!apply_wallpaper(settings.season, static_cast<uint32_t>(index))) {
        panel.status = {std::string(wallpaper_stays), true, now};
        return;
    }
    // Stores the one to show next, not the one just applied: after index 2 of 3 it is 0. A failed
    // attempt returns above and leaves the position as it was.
    settings.wallpaper_idx[season] = static_cast<uint32_t>((index + 1) % count);
    panel.wallpapers_available = true;
}

void show_next_wallpaper(Panel& panel, Settings& settings, time_point now) {
    // Looked up anew at the click, so the panel also learns when the pictures have gone.
    panel.wallpapers_available = season_has_wallpaper(settings.season);
    const size_t count = season_wallpapers(settings.season).size();
    if (!panel.wallpapers_available || count == 0) return;
    const uint32_t next = settings.wallpaper_idx[static_cast<size_t>(settings.season) % weather_count];
    // The search begins at the stored position. The remainder keeps its result below count, which
    // the check above has shown not to be 0.
    show_wallpaper(panel, settings, present_wallpaper(wallpaper_search_dirs(), settings.season, next) % count, now);
}

// Starts a full countdown from `now`, both for a new timer and for a running one whose length was
// changed. Without a window there is no tick, but the end is still set.
void aim_focus_timer(Panel& panel, time_point now) {
    panel.focus_end = now + std::chrono::minutes(panel.focus_minutes);
    if (panel.window) panel.window->set_timer(PanelInputKind::FocusTick, 1000);
}

void switch_focus_timer(Panel& panel, time_point now) {
    // A countdown that has run out may still be marked as running. Without this the click would
    // switch it off instead of starting a new one.
    stop_expired_focus(panel, now);
    panel.focus_running = !panel.focus_running;
    if (panel.focus_running) {
        aim_focus_timer(panel, now);
    } else {
        panel.focus_end.reset();
        if (panel.window) panel.window->set_timer(PanelInputKind::FocusTick, 0);
    }
    // Carries the state after the switch, so the shell needn't keep count of the clicks.
    panel.pending_actions.push_back({.kind = PanelActionKind::FocusToggle, .on = panel.focus_running});
}

void cycle_focus_minutes(Panel& panel, time_point now) {
    stop_expired_focus(panel, now);
    // Goes 15, 25, 50 and back to 15. While the timer runs, the new length counts from now; the
    // minutes already spent are not deducted.
    panel.focus_minutes = panel.focus_minutes == 15 ? 25 : panel.focus_minutes == 25 ? 50 : 15;
    if (!panel.focus_running) return;
    aim_focus_timer(panel, now);
    queue(panel, PanelActionKind::FocusRestart);
}

void set_startup(Panel& panel, const Settings& settings) {
    set_launch_at_startup(settings.launch_at_startup);
    // Asked after the entry was set, and just when startup is wanted: a block doesn't matter to
    // someone who has it off.
    panel.startup_blocked = settings.launch_at_startup && autostart_blocked();
}

void reset(Panel& panel, Settings& settings) {
    // The first click merely arms the button and the second one resets. A click on another control
    // in between disarms it in leave_others.
    if (!panel.reset_armed) {
        panel.reset_armed = true;
        return;
    }
    panel.reset_armed = false;
    // A full copy, because startup, season and shortcut are each compared with their old value to
    // find what has to follow.
    const Settings before = settings;
    settings.reset_keep_personal();
    if (settings.launch_at_startup != before.launch_at_startup) set_startup(panel, settings);
    follow_season(panel, settings, before.season);

    // The shell stores the new shortcut as soon as it works.
    const auto shortcut = Hotkey::parse(settings.pause_hotkey);
    if (shortcut && settings.pause_hotkey != before.pause_hotkey) {
        // The old shortcut goes back into the settings, and the default travels in the action
        // instead.
        settings.pause_hotkey = before.pause_hotkey;
        panel.pending_actions.push_back({.kind = PanelActionKind::SetShortcut, .shortcut = *shortcut});
    }
}

// At least one monitor stays on, and the list of those switched off never outgrows what is read back.
void switch_monitor(Settings& settings, const std::vector<PanelMonitor>& monitors, size_t index) {
    if (index >= monitors.size()) return;
    constexpr size_t longest_list = 16;
    std::vector<std::string>& off = settings.screens_off;
    // `chosen` is what the settings ask for, `on` is what is really in use. They differ when a
    // primary monitor stands in because no other is left.
    const auto chosen = monitor_enabled(monitors, settings.screens, off);
    const auto on = panel_monitors_on(settings, monitors);

    // A primary monitor that only stands in for the others is chosen from now on.
    for (size_t i = 0; i < monitors.size(); ++i) {
        // Say A and B are both listed as off and A stands in. A click on B takes A off the list
        // here and B below, so both are on; otherwise A would go dark as soon as B came on.
        if (on[i] && !(i < chosen.size() && chosen[i])) std::erase(off, monitors[i].label);
    }
    if (!on[index]) {
        std::erase(off, monitors[index].label);
    } else if (std::count(on.begin(), on.end(), true) > 1) {
        off.push_back(monitors[index].label);
        // Drops the oldest labels from the front, so the one just added stays.
        if (off.size() > longest_list) off.erase(off.begin(), off.end() - longest_list);
    }
}

void turn_tour(Panel& panel, int step) {
    // Pages run from 0 to 2. A step beyond page 2 closes the tour, and a step back from page 0
    // stays there.
    const int page = panel.tour_page.value_or(0) + step;
    panel.tour_page = page > 2 ? std::nullopt : std::optional(static_cast<uint8_t>(std::max(page, 0)));
}

void start_window_drag(Panel& panel) {
    if (!panel.window) return;
    const PointerState pointer = pointer_state();
    const PixelBox area = panel.window->area();
    panel.window_drag = true;
    // Pointer and window positions are taken together at the start, so a later pointer position
    // gives the distance the window has to move.
    panel.drag_cursor_start = {pointer.x, pointer.y};
    panel.drag_window_start = {area.x0, area.y0};
}

void start_slider_drag(Panel& panel, Settings& settings, const PanelHitRegion& region, float x) {
    // The slider and the ends of its track are kept in the panel, because later moves of the
    // pointer may lie outside the region that was clicked.
    panel.slider_drag = region.index;
    panel.slider_x0 = region.track_x0;
    panel.slider_x1 = region.track_x1;
    // The value follows the press at once, so a click without any movement also sets the slider.
    set_slider(settings, region.index, x, region.track_x0, region.track_x1);
}

void toggle_more(Settings& settings, uint8_t tab) {
    constexpr std::array sections{&Settings::panel_more_weather, &Settings::panel_more_toys,
                                  &Settings::panel_more_settings};
    // Tabs past the third have no such section, and a click there changes nothing.
    if (tab < sections.size()) settings.*sections[tab] = !(settings.*sections[tab]);
}

// The guide lies beside the program, a few folders above it or on the web.
void open_companion_guide(Panel& panel, time_point now) {
    std::filesystem::path folder = std::filesystem::path(program_path()).parent_path();
    // Looks in the program's own folder and up to four above it. The limit is needed because the
    // parent of a root folder is that root again, so the path might never become empty.
    for (int level = 0; level < 5 && !folder.empty(); ++level) {
        const std::filesystem::path page = folder / "website" / "index.html";
        std::error_code error;
        // With an error code, a folder that can't be read counts as one without the page instead
        // of throwing.
        if (std::filesystem::exists(page, error)) {
            open_url(page.string());
            return;
        }
        folder = folder.parent_path();
    }
    if (site_host().empty()) {
        panel.status = {"Quillaby has no web site yet", false, now};
    } else {
        open_url("https://" + site_host());
    }
}

void capture_shortcut(Panel& panel) {
    // A second click on the same control gives up the capture.
    panel.shortcut_capture = !panel.shortcut_capture;
    panel.status.reset();
    // The window has to have the focus for the keys to reach it.
    if (panel.shortcut_capture && panel.window) panel.window->take_focus();
}

// A click elsewhere ends what waits for a second step, and stores what is being written.
void leave_others(Panel& panel, Settings& settings, ControlKind kind) {
    if (kind != ControlKind::ResetDefaults) panel.reset_armed = false;
    if (kind != ControlKind::ShortcutCapture) panel.shortcut_capture = false;
    // SendWish is spared as well as the box itself, since it deals with the text that is still
    // being written.
    if (kind != ControlKind::WishBox && kind != ControlKind::SendWish) commit_wish_text(panel, settings);
    if (kind != ControlKind::NameBox) commit_name_text(panel, settings);
}

}  // namespace

// The tables come before the switch, so a control listed in one of them never reaches a case
// below. An empty result means save and redraw; just a few cases, such as dragging the window or
// changing tabs, ask for less.
ClickResult click_control(Panel& panel, Settings& settings, const PanelHitRegion& region, float x, time_point now) {
    // Must come first, so that the click acts on settings that already hold the finished texts.
    leave_others(panel, settings, region.kind);

    for (const Toggle& toggle : toggles) {
        if (toggle.kind == region.kind) {
            settings.*toggle.on = !(settings.*toggle.on);
            return {};
        }
    }
    for (const Errand& errand : errands) {
        if (errand.control == region.kind) {
            queue(panel, errand.action);
            return {};
        }
    }

    // Taken before the cases that may change the season; follow_season compares against it.
    const WeatherEffect before = settings.season;
    switch (region.kind) {
        case ControlKind::DragBar:
            start_window_drag(panel);
            return {.save = false};
        case ControlKind::Hide:
            panel.hide();
            return {.save = false, .redraw = false};
        case ControlKind::Tab:
            panel.tab = region.index;
            // The third tab gets a fresh answer each time it is opened, since the files may have
            // changed meanwhile.
            if (panel.tab == 2) panel.wallpapers_available = season_has_wallpaper(settings.season);
            return {.save = false};
        case ControlKind::MoreToggle:
            toggle_more(settings, region.index);
            break;
        case ControlKind::Season:
            settings.season = static_cast<WeatherEffect>(region.index);
            follow_season(panel, settings, before);
            break;
        case ControlKind::Preset:
            settings.set_preset(static_cast<Preset>(region.index));
            follow_season(panel, settings, before);
            break;
        case ControlKind::Slider:
            start_slider_drag(panel, settings, region, x);
            break;
        case ControlKind::FocusTimer:
            switch_focus_timer(panel, now);
            break;
        case ControlKind::FocusMinutes:
            cycle_focus_minutes(panel, now);
            break;
        case ControlKind::WindStyleCycle:
            cycle(settings.wind_style, WindStyle::Blizzard);
            break;
        case ControlKind::AmbienceVolume:
            cycle_volume(settings.ambience_volume);
            break;
        case ControlKind::SoundEffectsVolume:
            cycle_volume(settings.sfx_volume);
            break;
        case ControlKind::MatchWeatherToggle:
            settings.auto_weather = !settings.auto_weather;
            // Asks right away when switched on; switching off needs no request.
            if (settings.auto_weather) queue(panel, PanelActionKind::FetchWeather);
            break;
        case ControlKind::ExcludedApps:
            edit_excluded_apps();
            settings.excluded_apps = load_excluded_apps();
            break;
        case ControlKind::DemoReel:
            settings.set_preset(Preset::Cozy);
            // Queued ahead of the showcase, so a change of season comes first in the list.
            follow_season(panel, settings, before);
            queue(panel, PanelActionKind::Showcase);
            break;
        case ControlKind::ImportPreset:
            import_preset(panel, settings, now);
            break;
        case ControlKind::RunAtStartupToggle:
            settings.launch_at_startup = !settings.launch_at_startup;
            set_startup(panel, settings);
            break;
        case ControlKind::OutfitCycle:
            cycle_outfit(settings);
            break;
        case ControlKind::VisitorsCycle:
            cycle(settings.visitor, VisitorMode::Both);
            break;
        case ControlKind::VisitFrequencyCycle:
            cycle(settings.visit_freq, VisitFrequency::Every15Minutes);
            break;
        case ControlKind::CharacterSize:
            settings.char_size = static_cast<CharSize>(region.index);
            break;
        case ControlKind::ApplyWallpaper:
            show_next_wallpaper(panel, settings, now);
            break;
        case ControlKind::WallpaperThumb:
            show_wallpaper(panel, settings, region.index, now);
            break;
        case ControlKind::RestoreWallpaper:
            restore_original_wallpaper(settings);
            break;
        case ControlKind::MoreWallpapers:
            ++panel.wallpaper_page;
            break;
        case ControlKind::CompanionGuide:
            open_companion_guide(panel, now);
            break;
        case ControlKind::CallYeti:
            // Calling the yeti also switches it on, while the toggle below summons it just when it
            // goes from off to on.
            settings.yeti_on = true;
            queue(panel, PanelActionKind::SummonYeti);
            break;
        case ControlKind::YetiToggle:
            settings.yeti_on = !settings.yeti_on;
            if (settings.yeti_on) queue(panel, PanelActionKind::SummonYeti);
            break;
        case ControlKind::NextPet:
            // The last species is followed by the first, and a stored index that is out of range
            // is brought back into it.
            settings.cute_pet_idx = static_cast<uint8_t>((settings.cute_pet_idx % species_count + 1) % species_count);
            settings.cute_pet_on = true;
            break;
        case ControlKind::PickPet:
            settings.cute_pet_idx = static_cast<uint8_t>(region.index % species_count);
            settings.cute_pet_on = true;
            break;
        case ControlKind::FriendsCycle:
            // Goes 0, 1, 2 and back to 0. Choosing friends also switches the pet on.
            settings.pet_friends = static_cast<uint8_t>((settings.pet_friends + 1) % 3);
            settings.cute_pet_on = true;
            break;
        case ControlKind::PlayScene:
            // A scene needs the pet and at least one friend; otherwise no action is queued.
            if (settings.cute_pet_on && settings.pet_friends > 0) queue(panel, PanelActionKind::StartScene);
            break;
        case ControlKind::TossTreat:
            settings.cute_pet_on = true;
            queue(panel, PanelActionKind::DropTreat);
            break;
        case ControlKind::CozyShowcase:
            settings.apply_cozy_winter();
            follow_season(panel, settings, before);
            queue(panel, PanelActionKind::SummonYeti);
            break;
        case ControlKind::ResetDefaults:
            reset(panel, settings);
            break;
        case ControlKind::DismissNotice:
            panel.notice.reset();
            set_settings_notice(std::nullopt);
            break;
        case ControlKind::WishBox:
            open_wish_text(panel, settings);
            break;
        case ControlKind::NameBox:
            open_name_text(panel, settings);
            break;
        case ControlKind::SendWish:
            send_wish(panel, settings);
            break;
        case ControlKind::SantaVisitsCycle:
            cycle(settings.santa_visits, SantaVisits::Always);
            break;
        case ControlKind::ShortcutCapture:
            capture_shortcut(panel);
            break;
        case ControlKind::ReduceMotionCycle:
            cycle(settings.reduce_motion, ReduceMotion::Off);
            break;
        case ControlKind::OpenStartupApps:
            open_startup_settings();
            break;
        case ControlKind::FoxVisitsCycle:
            cycle_fox_visits(settings);
            break;
        case ControlKind::ScreensMode:
            // Larger indexes count as 2, which keeps the cast within the modes meant here.
            settings.screens = static_cast<ScreensMode>(std::min<uint8_t>(region.index, 2));
            break;
        case ControlKind::MonitorToggle:
            switch_monitor(settings, panel.monitors, region.index);
            break;
        case ControlKind::WelcomeTour:
            panel.tour_page = 0;
            break;
        case ControlKind::TourNext:
            turn_tour(panel, 1);
            break;
        case ControlKind::TourBack:
            turn_tour(panel, -1);
            break;
        case ControlKind::TourClose:
            panel.tour_page.reset();
            break;
        default:
            break;
    }
    return {};
}

// Called for the press on a slider with the track ends of its region. Sliders 0 to 3 end in the
// Custom preset, while 4 and 5 return early and leave the preset as it is.
void set_slider(Settings& settings, uint8_t slider, float x, float track_x0, float track_x1) {
    // A NaN would pass through the arithmetic into the settings, so such input leaves them
    // untouched.
    if (!std::isfinite(x) || !std::isfinite(track_x0) || !std::isfinite(track_x1)) return;
    // The share of the track left of the pointer: x 150 on a track from 100 to 300 gives 0.25. A
    // width of at least 1 avoids dividing by zero, and a pointer beyond the ends gives 0 or 1.
    const float t = clamp_to((x - track_x0) / std::max(track_x1 - track_x0, 1.0f), 0, 1);
    switch (slider) {
        case 0:
            settings.amount = t;
            break;
        case 1:
            // Begins at 0.1 so that the left end doesn't mean nothing at all; 0.25 of the track
            // gives 0.325.
            settings.size = clamp_to(0.1f + 0.9f * t, 0.1f, 1);
            break;
        case 2:
            settings.speed = clamp_to(0.1f + 0.9f * t, 0.1f, 1);
            break;
        case 3:
            // The middle of the track is no wind, and the sign gives the direction: 0.25 becomes
            // -0.5.
            settings.wind = clamp_to(2 * t - 1, -1, 1);
            break;
        case 4:
            settings.opacity = clamp_to(0.15f + 0.85f * t, 0.15f, 1);
            return;
        case 5:
            // Runs from 0.5 to 1.6 in steps of 0.05. At 0.3 of the track, 0.83 times 20 is 16.6,
            // which rounds to 17 and gives 0.85.
            settings.drift_depth = std::round((0.5f + 1.1f * t) * 20) / 20;
            return;
        default:
            return;
    }
    settings.preset = Preset::Custom;
}

void stop_expired_focus(Panel& panel, time_point now) {
    // The end itself already counts as reached. A running timer without an end is left alone, as
    // there is nothing to compare.
    if (!panel.focus_running || !panel.focus_end || now < *panel.focus_end) return;
    // Changes the panel's state without queuing an action; callers that need one push their own
    // afterwards.
    panel.focus_running = false;
    panel.focus_end.reset();
}
