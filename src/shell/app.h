#pragma once

#include "base/types.h"
#include "config/settings.h"
#include "panel/panel.h"
#include "platform/overlay_window.h"
#include "platform/timers.h"
#include "platform/tray.h"
#include "renderer/frame_driver.h"
#include "shell/monitors.h"
#include "shell/shared_state.h"

#include <array>
#include <cstdint>
#include <future>
#include <memory>
#include <optional>
#include <vector>

// Watches the render thread.
struct Watchdog {
    time_point last_check;
    uint64_t last_loops = 0;
    float stall_seconds = 0;
    uint32_t restarts = 0;
    bool given_up = false;
};

// Sums of the bench mode on this side.
struct PresentBench {
    uint64_t cpu_start = 0;  // 100 ns
    float duration = 0;      // s
    time_point started;
    uint64_t presents = 0;
    uint64_t present_ns = 0;
    uint64_t copy_ns = 0;
    uint64_t update_ns = 0;
    uint64_t dirty_pixels = 0;
    uint64_t window_pixels = 0;
    double peak_frame_ms = 0;
};

// Everything that the user interface's thread owns. Filled once at start-up.
struct App {
    Settings settings;  // the live record
    Panel panel;
    std::shared_ptr<SharedState> shared = std::make_shared<SharedState>();
    std::shared_ptr<FrameExchange> frames = std::make_shared<FrameExchange>();
    std::shared_ptr<Heartbeat> heartbeat;           // of the current render thread
    std::vector<std::future<void>> render_threads;  // ready when the thread has ended; one more for each restart
    FrameBuffer presented;                          // on the screen
    uint64_t last_presented = 0;                    // count of the frames at that time
    uint8_t last_opacity = 255;
    bool interactive = false;  // the overlay takes the mouse
    bool dragging = false;
    StandingBars standing_bars;
    bool taskbar_hides = false;  // or the desktop has none
    bool at_lower_edge = false;  // the pointer may be on a taskbar that has come out
    bool scan_is_near = false;   // of the windows, because one has moved
    int overlay_x = 0;           // corner of the virtual screen, device px
    int overlay_y = 0;
    int overlay_width = 1;
    int overlay_height = 1;
    float display_scale = 1;  // 0.5..4
    float pointer_x = 0;      // world px
    float pointer_y = 0;
    bool suspended = false;
    bool locked = false;
    bool disconnected = false;
    bool display_on = true;
    std::optional<time_point> last_tray_click;
    bool update_balloon = false;         // a click on the message opens the download page
    std::array<uint32_t, 5> run_play{};  // not yet in `Settings::play_stats`
    uint32_t run_tips = 0;               // not yet in `Settings::tips_seen`
    std::optional<time_point> last_stats_save;
    std::optional<time_point> last_power_poll;
    uint64_t last_update_attempt = 0;  // UNIX seconds
    bool night = false;                // as `auto_sunset_season` knows it
    Watchdog watchdog;
    std::optional<PresentBench> bench;  // present in bench mode

    std::unique_ptr<OverlayWindow> overlay;
    std::unique_ptr<Tray> tray;
    std::unique_ptr<Timer> scan_timer;          // windows, 250 ms
    std::unique_ptr<Timer> housekeeping_timer;  // 2 s
    std::unique_ptr<Timer> present_timer;       // tries again 16 ms after the frames were in use
    std::unique_ptr<Timer> bench_timer;         // 50 ms
};

bool effects_run(const Settings& settings);
void start_render_thread(App& app);

// The render thread gets the live settings and the events together and looks at them at once.
void publish(App& app, std::vector<InputEvent> events = {});
void send_event(App& app, InputEvent event);

// The sound follows the live settings.
void update_sound(const Settings& settings);
