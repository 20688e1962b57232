#pragma once

#include "config/settings.h"
#include "draw/dirty_tiles.h"
#include "renderer/frame_driver.h"
#include "world/input/events.h"
#include "world/strip.h"

#include <array>
#include <atomic>
#include <condition_variable>
#include <cstdint>
#include <mutex>
#include <optional>
#include <vector>

// What the user interface and the render thread hand each other. Locks are held for copies only, never both at once
// and never across a question to the desktop.

// User interface to render thread.
struct SharedState {
    std::mutex mutex;                 // guards the rest
    std::condition_variable changed;  // wakes the render thread from every wait
    bool wake = false;                // a wake-up that came early
    Settings settings;
    uint64_t settings_generation = 1;  // grows when they are replaced
    std::vector<WindowRect> windows;   // that carry snow, topmost first, world px
    uint64_t windows_generation = 0;
    std::vector<MonitorStrip> strips;  // one for each monitor, the primary one first
    uint64_t strips_generation = 0;
    std::vector<InputEvent> events;  // taken whole, applied in order
    std::optional<float> taskbar_y;  // top of the primary taskbar, world px
    WindowHandle foreground_window = 0;
    std::vector<Rect> covered;      // by docks and the settings panel, world px
    uint32_t frame_period_ms = 28;  // 28 stands for 1/35 s
    float pointer_x = 0;            // world px
    float pointer_y = 0;
    int overlay_width = 1;  // device px
    int overlay_height = 1;
    float display_scale = 1;  // device px for each world px

    void push_input_event(InputEvent event);

    // New settings and events in one step.
    void publish(const Settings& new_settings, std::vector<InputEvent> new_events);
    void signal_wake_event();
};

// How the render thread is doing; each has its own.
struct Heartbeat {
    std::atomic<uint64_t> loops = 0;     // grows in every round, drawn or not
    std::atomic<bool> idle = false;      // waits while paused
    std::atomic<bool> failed = false;    // ended by an error
    std::atomic<bool> quit = false;      // ends the thread; it still saves the desktop
    std::atomic<bool> replaced = false;  // another has taken its place: it saves and hands over nothing
};

// Sums of the bench mode.
struct RenderBench {
    uint64_t frames = 0;
    uint64_t update_ns = 0;
    uint64_t render_ns = 0;
    uint64_t last_frame_ns = 0;
    uint64_t dirty_tiles = 0;
    uint64_t tiles = 0;
    std::array<uint64_t, 3> levels{};
    FrameStats stages;
};

// Render thread to user interface.
struct FrameExchange {
    std::atomic<uint64_t> frames_posted = 0;  // grows with each frame handed over; readable without the lock
    std::mutex mutex;                         // guards the rest
    FrameBuffer waiting;                      // newest finished frame
    DirtyTiles dirty;                         // of all frames handed over since the last one shown
    std::optional<UiRequest> request;         // a newer one replaces it
    bool interactive = false;                 // the pointer is over something that wants it
    std::vector<PixelBox> figures;            // where they are, px of the frame; only for a pointer that hides
    bool click_handled = false;               // a click was taken: a drag may start
    bool greeting_finished = false;
    bool slingshot_closed = false;            // the world put the toy away
    std::array<uint32_t, 5> play_counters{};  // added up, in the order of `Settings::play_stats`
    uint32_t tips_shown = 0;
    std::optional<uint8_t> scene_started;  // index of the scene that a command started last
    bool blank_sent = false;               // an empty frame was handed over for this pause
    std::optional<RenderBench> bench;      // present in bench mode

    // Puts a finished frame here; `frame` becomes the one that waited. The caller holds the lock.
    void hand_over(FrameBuffer& frame);

    // Takes the waiting frame for one that is on the screen; returns what of the screen has changed. The caller holds
    // the lock.
    std::vector<PixelBox> take(FrameBuffer& presented);
};
