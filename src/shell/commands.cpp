/*
 * Turns menu choices, hotkeys and panel input into changed settings, events for the world and
 * duties of the shell. run_command handles what concerns the program itself and returns early; the
 * other commands go through apply_command, and the result is published, shown in the panel and
 * saved. apply_panel_input lets the panel change the settings first, compares them with values
 * noted beforehand, and then carries out the actions the panel has queued. On both ways the
 * activity guard, the sound and the window scan follow the new settings, and the scan runs only
 * when the effects go from resting to running.
 */
#include "shell/commands.h"

#include "base/num.h"
#include "config/preset_code.h"
#include "config/settings_file.h"
#include "config/wallpapers.h"
#include "online/live_weather.h"
#include "online/update_check.h"
#include "platform/clipboard.h"
#include "shell/activity_guard.h"
#include "shell/app.h"
#include "shell/hotkeys.h"
#include "shell/messages.h"
#include "shell/window_scan.h"

#include <algorithm>
#include <array>
#include <chrono>
#include <optional>
#include <string>
#include <utility>

namespace {

// What the world has to do for a command, and for a wish of the panel.
template <typename Kind>
struct EventOf {
    Kind from;
    InputKind event;
};
// Commands without an entry here, such as SetStyle or ToggleLaser, change the settings and send no
// event of their own. Several commands may lead to the same kind of event as an action of the
// panel.
constexpr std::array command_events{
    EventOf{CommandKind::MeteorShower, InputKind::MeteorShower},
    EventOf{CommandKind::AuroraSurge, InputKind::AuroraSurge},
    EventOf{CommandKind::PlayScene, InputKind::PlayScene},
    EventOf{CommandKind::TossTreat, InputKind::Treat},
    EventOf{CommandKind::CozyShowcase, InputKind::FrostYeti},
    EventOf{CommandKind::OneSnowman, InputKind::OneSnowman},
    EventOf{CommandKind::CallSanta, InputKind::CallSanta},
    EventOf{CommandKind::PlantTree, InputKind::PlantTree},
    EventOf{CommandKind::Snowplow, InputKind::Snowplow},
    EventOf{CommandKind::Fireworks, InputKind::Fireworks},
    EventOf{CommandKind::SnowGlobe, InputKind::SnowGlobe},
    EventOf{CommandKind::SendSnowmen, InputKind::SendSnowmen},
    EventOf{CommandKind::ClearSnow, InputKind::ClearSnow},
    EventOf{CommandKind::SendFox, InputKind::SendFox},
};
// Actions without an entry, such as CopyPreset or Quit, are finished once carry_out returns.
// Showcase needs both: carry_out sets the preset, and the event from here calls the visitors.
constexpr std::array panel_events{
    EventOf{PanelActionKind::SetSeason, InputKind::SetWeather},
    EventOf{PanelActionKind::EmptyDesktop, InputKind::EmptyDesktop},
    EventOf{PanelActionKind::EraseLedges, InputKind::EraseIceLedges},
    EventOf{PanelActionKind::FireworksNow, InputKind::Fireworks},
    EventOf{PanelActionKind::SnowGlobe, InputKind::SnowGlobe},
    EventOf{PanelActionKind::FocusToggle, InputKind::FocusTimer},
    EventOf{PanelActionKind::FocusRestart, InputKind::FocusLength},
    EventOf{PanelActionKind::SendSnowplow, InputKind::Snowplow},
    EventOf{PanelActionKind::SendPenguins, InputKind::Penguins},
    EventOf{PanelActionKind::SendTrain, InputKind::Train},
    EventOf{PanelActionKind::StartScene, InputKind::PlayScene},
    EventOf{PanelActionKind::DropTreat, InputKind::Treat},
    EventOf{PanelActionKind::SummonYeti, InputKind::FrostYeti},
    EventOf{PanelActionKind::SendSnowmen, InputKind::SendSnowmen},
    EventOf{PanelActionKind::PlantTree, InputKind::PlantTree},
    EventOf{PanelActionKind::CallSanta, InputKind::CallSanta},
    EventOf{PanelActionKind::Showcase, InputKind::AllVisitors},
    EventOf{PanelActionKind::SendWish, InputKind::WishText},
};

// Looks the kind up by the `from` side of the table; the first match counts, so a second entry for
// the same kind would have no effect.
template <typename Kind, size_t n>
std::optional<InputEvent> event_of(const std::array<EventOf<Kind>, n>& table, Kind kind) {
    const auto entry = std::ranges::find(table, kind, &EventOf<Kind>::from);
    if (entry == table.end()) return std::nullopt;
    // Only the kind is filled in. A caller that has an effect, a number or a text adds it
    // afterwards, as apply_panel_input does.
    return InputEvent{.kind = entry->event};
}

// Changes the settings alone and sends nothing; apply_command finds out from the season whether
// the world must hear of new weather. Choices are wrapped or clamped, so that any number gives a
// valid value.
void change_settings(Settings& settings, Command command) {
    switch (command.kind) {
        case CommandKind::SetWeather:
            settings.season = static_cast<WeatherEffect>(command.choice % weather_count);
            break;
        case CommandKind::MeteorShower:
            // The shower brings its own weather. With another season before, apply_command
            // therefore sends SetWeather ahead of the MeteorShower event.
            settings.season = WeatherEffect::Starfall;
            break;
        case CommandKind::AuroraSurge:
            settings.season = WeatherEffect::Aurora;
            break;
        case CommandKind::SetStyle:
            // Wraps over six presets: a choice of 7 gives preset 1.
            settings.set_preset(static_cast<Preset>(command.choice % 6));
            break;
        case CommandKind::SetAmount:
            settings.amount = tray_amounts[command.choice % tray_amounts.size()];
            // An amount picked by hand no longer belongs to a preset, so the menu must stop
            // marking one.
            settings.preset = Preset::Custom;
            break;
        case CommandKind::PickCompanion:
            settings.cute_pet_idx = static_cast<uint8_t>(command.choice % species_count);
            settings.cute_pet_on = true;
            break;
        case CommandKind::SetFriends:
            // Clamped instead of wrapped: a choice of 5 means 2 friends, not some smaller number.
            settings.pet_friends = std::min<uint8_t>(command.choice, 2);
            settings.cute_pet_on = true;
            break;
        case CommandKind::PlayScene:
            settings.cute_pet_on = true;
            // A scene needs a companion and at least one friend. 0 becomes 1, while 2 stays 2.
            settings.pet_friends = std::max<uint8_t>(settings.pet_friends, 1);
            break;
        case CommandKind::TossTreat:
            settings.cute_pet_on = true;
            break;
        case CommandKind::ToggleLaser:
            settings.laser_on = !settings.laser_on;
            break;
        case CommandKind::CozyShowcase:
            settings.apply_cozy_winter();
            break;
        case CommandKind::SendFox:
            settings.fox_on = true;
            break;
        case CommandKind::ToggleSlingshot:
            settings.slingshot_on = !settings.slingshot_on;
            break;
        case CommandKind::ToggleAmbience:
            settings.ambience_on = !settings.ambience_on;
            break;
        case CommandKind::ToggleEffects:
            settings.enabled = !settings.enabled;
            break;
        // SnowGlobe, Fireworks and others like them leave the settings alone and live only in the
        // table of events.
        default:
            break;
    }
}

// The next picture comes at the next choice.
void change_wallpaper(App& app) {
    Settings& settings = app.settings;
    const WeatherEffect season = settings.season;
    const size_t count = season_wallpapers(season).size();
    // The check for an empty list also protects the remainder by `count` further down from a
    // division by zero.
    if (!season_has_wallpaper(season) || count == 0) return;
    // Has to come before apply_wallpaper, because afterwards the desktop would already show the
    // new picture.
    remember_original_wallpaper(settings);
    // A reference into the settings, so moving it on is enough for save_settings below to store
    // it. Each season keeps its own place in its list.
    uint32_t& next = settings.wallpaper_idx[static_cast<size_t>(season)];
    const uint32_t index = present_wallpaper(wallpaper_search_dirs(), season, next);
    if (apply_wallpaper(season, index)) {
        // Counts on from the index that was really used, which may differ from the one wished for.
        // With 3 pictures, index 2 leads back to 0. After a failure the place stays, and the next
        // choice tries there again.
        next = static_cast<uint32_t>((index + 1) % count);
    } else if (app.tray) {
        app.tray->show_message("Quillaby", wallpaper_stays);
    }
    save_settings(settings);
}

void restore_wallpaper(App& app) {
    if (!restore_original_wallpaper(app.settings)) return;
    save_settings(app.settings);
    app.panel.refresh(app.settings);
}

// Refused combinations leave the old one in force.
PanelStatus change_pause_hotkey(App& app, const Hotkey& wanted) {
    // The check against the fixed shortcuts comes first, because register_pause_hotkey gives up
    // the old shortcut before it tries the new one.
    const time_point now = std::chrono::steady_clock::now();
    if (is_taken_hotkey(wanted)) return {"That shortcut already does something in Quillaby", true, now};
    if (!register_pause_hotkey(app, wanted)) {
        // By now the old shortcut is released. The settings still hold its text, so renewing from
        // them brings it back.
        renew_pause_hotkey(app);
        return {"That shortcut is used by another app", true, now};
    }
    // Stored only after the desktop has accepted it; a refused shortcut must not reach the file.
    app.settings.pause_hotkey = wanted.to_text();
    save_settings(app.settings);
    return {"On/off shortcut is now " + wanted.to_text(), false, now};
}

// What the shell does itself.
void carry_out(App& app, const PanelAction& action) {
    switch (action.kind) {
        case PanelActionKind::FetchWeather:
            maybe_fetch_weather(app.settings.auto_weather, true);
            break;
        case PanelActionKind::Showcase:
            app.settings.set_preset(Preset::Cozy);
            break;
        case PanelActionKind::CopyPreset: {
            const bool copied = clipboard_set_text(preset_code_export(app.settings));
            app.panel.status = {copied ? "Preset copied to the clipboard" : "The clipboard didn't take the preset",
                                !copied, std::chrono::steady_clock::now()};
            // The status is set first, since this refresh is what brings it to the panel.
            app.panel.refresh(app.settings);
            break;
        }
        case PanelActionKind::CheckUpdates:
            check_for_updates(app, true);
            break;
        case PanelActionKind::SetShortcut:
            app.panel.status = change_pause_hotkey(app, action.shortcut);
            app.panel.refresh(app.settings);
            break;
        case PanelActionKind::Quit:
            quit_event_loop();
            break;
        default:
            break;
    }
}

// A pointer that only passes over the panel changes nothing.
bool may_change_settings(const Panel& panel, const PanelInput& input) {
    switch (input.kind) {
        case PanelInputKind::MouseMove:
            // While a slider is held, each move may set a new value.
            return panel.slider_drag.has_value();
        case PanelInputKind::MouseLeave:
        case PanelInputKind::FocusTick:
        case PanelInputKind::ThumbnailTick:
        case PanelInputKind::StatusTick:
            return false;
        default:
            // Kinds not named above count as changes. That costs at most a needless publish,
            // whereas a wrong `false` would keep a change from the render thread.
            return true;
    }
}

// Called when the user stops following the weather. Without it, a result still waiting from before
// could change the season as soon as following is switched on again.
void forget_live_weather() {
    Locked<std::optional<time_point>>& last = last_weather_fetch();
    const std::lock_guard lock(last.mutex);
    last.value.reset();
    fetched_weather() = std::nullopt;
}

}  // namespace

// Compares the season before and after instead of asking which command it was, so commands that
// change the weather as a side effect are covered too. From Snow, MeteorShower gives SetWeather
// and then MeteorShower; a second one gives MeteorShower alone.
std::vector<InputEvent> apply_command(Settings& settings, Command command) {
    const WeatherEffect before = settings.season;
    change_settings(settings, command);
    std::vector<InputEvent> events;
    // Goes in first, so that the command's own event finds the new weather already set.
    if (settings.season != before) events.push_back({.kind = InputKind::SetWeather, .effect = settings.season});
    if (auto event = event_of(command_events, command.kind)) events.push_back(std::move(*event));
    return events;
}

// The commands in the switch return without publishing; those for the wallpaper save the settings
// themselves. Everything else takes the common way below, where the order matters.
void run_command(App& app, Command command) {
    switch (command.kind) {
        case CommandKind::CheckUpdates:
            check_for_updates(app, true);
            return;
        case CommandKind::ApplyWallpaper:
            change_wallpaper(app);
            return;
        case CommandKind::RestoreWallpaper:
            restore_wallpaper(app);
            return;
        case CommandKind::OpenPanel:
            toggle_panel(app);
            return;
        case CommandKind::Quit:
            quit_event_loop();
            return;
        default:
            break;
    }

    // Noted before the command changes the settings; compared below to notice that the effects
    // have just started.
    const bool ran = effects_run(app.settings);
    std::vector<InputEvent> events = apply_command(app.settings, command);
    if (app.settings.enabled && !ran) run_activity_guard(app);  // it rests while the effects are off
    update_sound(app.settings);
    // Asked anew, since the command may have switched the effects on. Windows seen before a rest
    // may have moved or closed, so they are scanned before the world goes on.
    if (effects_run(app.settings) && !ran) scan_windows(app);
    publish(app, std::move(events));
    app.panel.refresh(app.settings);
    save_settings(app.settings);
}

void apply_panel_input(App& app, const PanelInput& input) {
    // Concerns only how the overlay and the panel's window lie over each other; no setting is
    // touched, so nothing is published.
    if (input.kind == PanelInputKind::Placed) {
        app.overlay->lie_behind(app.panel.window->covered());
        return;
    }
    // These three are copies, because handle_input changes app.settings in place and the old
    // values would be gone.
    const bool followed_weather = app.settings.auto_weather;
    const bool ran = effects_run(app.settings);
    const std::string pause_hotkey = app.settings.pause_hotkey;
    if (!app.panel.handle_input(app.settings, input)) return;
    // Queued actions count even when the input itself is of a harmless kind. Otherwise plain
    // pointer moves and ticks end here, without publishing or running the guard.
    if (app.panel.pending_actions.empty() && !may_change_settings(app.panel, input)) return;

    if (followed_weather && !app.settings.auto_weather) forget_live_weather();
    // Catches a shortcut that handle_input itself has put into the settings. One chosen through
    // SetShortcut is registered later, in carry_out, and so isn't registered twice.
    if (app.settings.pause_hotkey != pause_hotkey) renew_pause_hotkey(app);

    std::vector<InputEvent> events;
    // The list is emptied before the loop and the loop walks over its own copy, so no action runs
    // twice and new ones queued meanwhile can't disturb it.
    for (PanelAction& action : std::exchange(app.panel.pending_actions, {})) {
        // Comes before the text is moved out of the action below.
        carry_out(app, action);
        auto event = event_of(panel_events, action.kind);
        if (!event) continue;
        // Filled in for each event, whatever its kind, so the table needs to map nothing but
        // kinds.
        event->effect = action.season;
        event->number = app.panel.focus_minutes;
        event->flag = action.on;
        event->text = std::move(action.text);
        events.push_back(std::move(*event));
    }
    // Also called with no events, because a changed setting has to reach the render thread as
    // well.
    publish(app, std::move(events));
    run_activity_guard(app);
    if (effects_run(app.settings) && !ran) scan_windows(app);
    update_sound(app.settings);
}

void toggle_panel(App& app) {
    app.panel.toggle(app.settings);
}

void check_for_updates(App& app, bool manual) {
    // A benchmark run asks nothing of the network, not even by hand.
    if (app.bench) return;
    // The callback keeps a reference to the app, which therefore has to outlive the check.
    start_update_check(manual, [&app](UpdateResult result, bool asked) { on_update_result(app, result, asked); });
}
