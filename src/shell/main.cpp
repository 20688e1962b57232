#include "base/random.h"
#include "config/autostart.h"
#include "config/file_writer.h"
#include "config/settings_file.h"
#include "draw/app_icon.h"
#include "online/live_weather.h"
#include "panel/text_boxes.h"
#include "platform/helpers.h"
#include "platform/pointer.h"
#include "platform/process.h"
#include "platform/session.h"
#include "shell/activity_guard.h"
#include "shell/app.h"
#include "shell/bench.h"
#include "shell/commands.h"
#include "shell/crash_log.h"
#include "shell/hotkeys.h"
#include "shell/housekeeping.h"
#include "shell/messages.h"
#include "shell/monitors.h"
#include "shell/options.h"
#include "shell/present.h"
#include "shell/tray_menu.h"
#include "shell/window_scan.h"
#include "sound/audio_thread.h"

#include <chrono>
#include <cstdlib>
#include <iostream>
#include <thread>

namespace {

using std::chrono::milliseconds;
using std::chrono::steady_clock;

constexpr int icon_size = 32;
constexpr std::chrono::seconds busy_disk(40);  // may take so long for the last files

int fail(const std::string& reason) {
    std::cerr << "quillaby: " << reason << std::endl;
    return EXIT_FAILURE;
}

enum class Start { Alone, SecondCopy, PlaceTaken };

// Files are read only once the copy before has written its last, when it listens no more. One that goes on listening
// after it was told to quit hangs: it is ended.
Start become_the_only_copy(App& app, bool replace) {
    constexpr std::chrono::seconds patience(5);
    const auto claim = [&app] { return claim_program([&app](CopyRequest request) { on_copy_request(app, request); }); };
    const time_point deadline = steady_clock::now() + 2 * busy_disk;
    time_point unheard = steady_clock::now();
    while (!claim()) {
        const bool heard = ask_running_copy(replace ? CopyRequest::Quit : CopyRequest::OpenPanel);
        if (heard && !replace) return Start::SecondCopy;
        const time_point now = steady_clock::now();
        if (!heard) unheard = now;
        if (now - unheard > patience) end_running_copy();
        if (now > deadline) return Start::PlaceTaken;
        std::this_thread::sleep_for(milliseconds(20));
    }
    return Start::Alone;
}

Settings users_settings() {
    Settings settings = load_settings();
    const bool mended = get_settings_notice().has_value();  // what was damaged is replaced at once
    if (sync_autostart_at_launch(settings) || mended) save_settings(settings);
    return settings;
}

void take_settings(App& app, Settings settings) {
    settings.system_reduce_motion = read_reduce_motion();
    settings.low_power = on_battery();
    app.last_opacity = opacity_byte(settings.opacity);
    app.settings = std::move(settings);

    SharedState& shared = *app.shared;
    shared.settings = app.settings;
    shared.frame_period_ms = frame_period_ms(app.settings.low_power);
    shared.overlay_width = app.overlay_width;
    shared.overlay_height = app.overlay_height;
    shared.display_scale = app.display_scale;
}

void start_bench(App& app, float seconds) {
    app.frames->bench.emplace();
    app.bench.emplace();
    app.bench->duration = seconds;
    app.bench->started = steady_clock::now();
    app.bench->cpu_start = process_cpu_time();
    app.bench_timer = make_timer([&app] {
        const std::chrono::duration<float> passed = steady_clock::now() - app.bench->started;
        if (passed.count() >= app.bench->duration) quit_event_loop();
    });
    app.bench_timer->start(50, false);
}

void show_tray(App& app) {
    const std::string& shortcut = app.panel.shortcuts.panel;
    app.tray = create_tray(
        render_app_icon(icon_size), icon_size,
        "Quillaby — Click for Controls" + (shortcut.empty() ? "" : " (" + shortcut + ")"),
        [&app] { return tray_menu(app.settings, app.panel.shortcuts); },
        [&app](TrayEvent event, int id) { on_tray_event(app, event, id); });
    app.panel.has_tray = app.tray->add();
}

void make_panel(App& app) {
    app.panel = Panel::create();
    app.panel.window =
        create_panel_window("Quillaby Launcher", [&app](const PanelInput& input) { apply_panel_input(app, input); });
}

void make_timers(App& app) {
    app.present_timer = make_timer([&app] { present_and_interact(app); });
    app.scan_timer = make_timer([&app] { look_at_windows(app); });
    app.housekeeping_timer = make_timer([&app] { housekeeping_step(app); });
    app.housekeeping_timer->start(2000, false);
}

// Somebody new is greeted by a companion, or by a message where there is none; everybody else finds the panel open.
void welcome(App& app, bool started_by_desktop) {
    if (app.settings.first_run_done) {
        if (!started_by_desktop) toggle_panel(app);
        return;
    }
    // In a Wayland session only X11 programs let shortcuts through.
    const std::string shortcut = pointer_hides() ? "" : app.panel.shortcuts.panel;
    const std::string hello = "Hi! I live here now.";
    const std::string more = app.panel.has_tray ? "Right-click the snowflake in the tray for more."
                             : shortcut.empty() ? "Start me once more to see the settings."
                                                : "Press " + shortcut + " to see the settings.";
    if (!app.settings.cute_pet_on) app.tray->show_message("Quillaby", hello + " " + more);
    send_event(app, {.kind = InputKind::Greeting, .text = hello + "\n" + more});
}

void start_living_here(App& app, const Options& options) {
    register_hotkeys(app);
    show_tray(app);
    watch_session([&app](SessionEvent event) { on_session_event(app, event); });
    run_activity_guard(app);
    welcome(app, options.startup);
}

void save_everything(App& app) {
    commit_wish_text(app.panel, app.settings);  // somebody may still be writing it
    commit_name_text(app.panel, app.settings);
    {
        const std::lock_guard lock(app.frames->mutex);
        take_play_counters(app);
    }
    record_usage_day(app, today(), true);
}

// What the user has built last goes to the disk meanwhile.
void end_render_thread(App& app) {
    app.heartbeat->quit = true;
    app.shared->signal_wake_event();
}

// One that hangs is left behind.
void await_render_threads(App& app) {
    const time_point deadline = steady_clock::now() + milliseconds(2500);
    for (const std::future<void>& thread : app.render_threads) thread.wait_until(deadline);
}

int run(const Options& options, std::optional<Settings> settings) {
    App& app = *new App;  // threads that are left behind may still use it
    const bool bench = options.bench_seconds.has_value();
    const Start start = bench ? Start::Alone : become_the_only_copy(app, options.replace);
    if (start == Start::SecondCopy) return EXIT_SUCCESS;
    if (start == Start::PlaceTaken) return fail("another copy runs, doesn't answer and can't be ended");

    read_layout(app);
    app.overlay =
        create_overlay_window("Quillaby", [&app](const OverlayEvent& event) { on_overlay_event(app, event); });
    if (!app.overlay) return fail("the desktop gave no window to draw in");

    file_writer() = std::make_unique<FileWriter>();
    if (!settings) settings = bench ? Settings{} : users_settings();
    if (bench) settings->first_run_done = settings->only_for_this_run = true;
    take_settings(app, std::move(*settings));
    if (bench) start_bench(app, *options.bench_seconds);
    if (!bench && app.settings.auto_weather) maybe_fetch_weather(true, true);
    make_panel(app);

    make_timers(app);
    app.watchdog.last_check = steady_clock::now();
    start_render_thread(app);
    scan_windows(app);
    reassert_overlay(app);
    if (!bench) start_living_here(app, options);

    run_event_loop();

    end_render_thread(app);
    if (!bench) {
        stop_listening();
        unregister_hotkeys();
        save_everything(app);
        app.tray.reset();
    }
    app.panel.window.reset();
    app.overlay.reset();
    await_render_threads(app);
    audio_shutdown();
    file_writer()->finish(steady_clock::now() + busy_disk);
    const bool reported = !bench || write_bench_reports(app, options.out);
    if (app.watchdog.given_up) return fail("drawing fails again and again; see crash.log");
    return reported ? EXIT_SUCCESS : fail("can't write " + options.out);
}

}  // namespace

int main(int argc, char** argv) {
    std::string error;
    const auto options = parse_options({argv + 1, argv + argc}, error);
    if (!options) return fail(error);
    std::optional<Settings> settings;
    if (options->config && !(settings = load_config_file(*options->config, error))) return fail(error);

    install_crash_hook();
    seed_process(static_cast<uint64_t>(std::chrono::system_clock::now().time_since_epoch().count()));
    if (!start_platform(argc, argv)) return EXIT_FAILURE;

    // Workers may still run: nothing that they use is taken down.
    std::_Exit(run(*options, std::move(settings)));
}
