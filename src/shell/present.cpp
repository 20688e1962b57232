#include "shell/present.h"

#include "base/num.h"
#include "config/settings_file.h"
#include "platform/pointer.h"
#include "shell/app.h"
#include "shell/card_export.h"
#include "shell/housekeeping.h"
#include "shell/messages.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <mutex>
#include <utility>

namespace {

using std::chrono::steady_clock;

constexpr int retry_ms = 16;

uint64_t ns_since(time_point start) {
    const std::chrono::nanoseconds passed = steady_clock::now() - start;
    return static_cast<uint64_t>(std::max<int64_t>(0, passed.count()));
}

// What lay beside the frame.
struct Outputs {
    std::vector<PixelBox> changed;
    std::optional<UiRequest> request;
    std::optional<uint8_t> scene_started;
    std::vector<PixelBox> figures;
    bool blank = false;
    bool interactive = false;
    bool click_handled = false;
    bool greeting_finished = false;
    bool slingshot_closed = false;
    uint64_t render_ns = 0;
    uint64_t copy_ns = 0;
};

// The caller holds the lock, here and below. A picture that isn't taken waits on, and gathers what changes meanwhile.
void take_picture(App& app, Outputs& outputs) {
    FrameExchange& frames = *app.frames;
    app.last_presented = frames.frames_posted;

    // During a change of the layout a frame of the old size may wait here; it stays.
    const FrameBuffer& waiting = frames.waiting;
    if (waiting.width == app.overlay_width && waiting.height == app.overlay_height && !waiting.pixels.empty()) {
        const time_point start = steady_clock::now();
        outputs.changed = frames.take(app.presented);
        outputs.copy_ns = ns_since(start);
    }
}

Outputs take_outputs(App& app) {
    FrameExchange& frames = *app.frames;
    Outputs outputs;
    outputs.request = std::exchange(frames.request, std::nullopt);
    outputs.scene_started = std::exchange(frames.scene_started, std::nullopt);
    outputs.figures = frames.figures;
    outputs.blank = frames.blank_sent;
    outputs.interactive = frames.interactive;
    outputs.click_handled = std::exchange(frames.click_handled, false);
    outputs.greeting_finished = std::exchange(frames.greeting_finished, false);
    outputs.slingshot_closed = std::exchange(frames.slingshot_closed, false);
    take_play_counters(app);
    if (frames.bench) outputs.render_ns = frames.bench->last_frame_ns;
    return outputs;
}

void apply_world_settings(App& app, const Outputs& outputs) {
    if (outputs.slingshot_closed && app.settings.slingshot_on) {
        app.settings.slingshot_on = false;
        save_settings(app.settings);
        publish(app);
        app.panel.refresh(app.settings);
    }
    if (outputs.scene_started && app.panel.scene_pick != outputs.scene_started) {
        app.panel.scene_pick = outputs.scene_started;
        app.panel.refresh(app.settings);
    }
    if (outputs.greeting_finished && !app.settings.first_run_done) {
        app.settings.first_run_done = true;
        save_settings(app.settings);
        publish(app);
        app.panel.start_tour(app.settings);
    }
}

// A tap is over before its frame arrives: what it took is let go at once.
void follow_drag(App& app, bool click_handled, bool left_down) {
    if (click_handled && !app.dragging && left_down) {
        app.dragging = true;
    } else if ((click_handled || app.dragging) && !left_down) {
        app.dragging = false;
        send_event(app, {.kind = InputKind::Release});
    }
}

// A desktop without a taskbar may hide one that comes out where the pointer touches the lower edge. Nobody tells when,
// nor how large it is: clicks near the edge are for it until the pointer has left.
bool visits_hidden_taskbar(App& app, const PointerState& pointer) {
    constexpr int touching = 3;
    constexpr int tallest = 64;
    const int to_edge = app.overlay_y + app.overlay_height - pointer.y;
    app.at_lower_edge = app.taskbar_hides && !app.dragging && to_edge <= (app.at_lower_edge ? tallest : touching);
    return app.at_lower_edge;
}

// Only what has changed, unless the opacity has: that counts for every pixel. The window reads the frame where it lies,
// so it hears of each new one, even of one that looks the same.
void update_overlay(App& app, std::span<const PixelBox> changed) {
    FrameBuffer& frame = app.presented;
    if (frame.pixels.empty() || frame.width != app.overlay_width || frame.height != app.overlay_height) return;

    const uint8_t opacity = opacity_byte(app.settings.opacity);
    const bool same_opacity = opacity == app.last_opacity;
    app.last_opacity = opacity;

    const Picture picture{frame.pixels, frame.width, frame.height};
    const PixelBox whole{0, 0, frame.width, frame.height};
    app.overlay->present(picture, same_opacity ? changed : std::span(&whole, 1), opacity);
}

void count_present(PresentBench& bench, const App& app, const Outputs& outputs, uint64_t update_ns) {
    bench.presents += 1;
    bench.present_ns += outputs.copy_ns + update_ns;
    bench.copy_ns += outputs.copy_ns;
    bench.update_ns += update_ns;
    for (const PixelBox& box : outputs.changed) {
        bench.dirty_pixels += static_cast<uint64_t>(box.x1 - box.x0) * static_cast<uint64_t>(box.y1 - box.y0);
    }
    bench.window_pixels += static_cast<uint64_t>(app.overlay_width) * static_cast<uint64_t>(app.overlay_height);
    const uint64_t frame_ns = outputs.copy_ns + update_ns + outputs.render_ns;
    bench.peak_frame_ms = std::max(bench.peak_frame_ms, static_cast<double>(frame_ns) / 1e6);
}

}  // namespace

uint8_t opacity_byte(float opacity) {
    if (!std::isfinite(opacity)) return 255;
    return to_whole<uint8_t>(std::round(clamp_to(opacity, 0.15f, 1.0f) * 255.0f));
}

void set_interactive(App& app, bool interactive) {
    if (!interactive && !app.interactive) return;  // told again while it is: the pointer may have moved
    app.interactive = interactive;
    app.overlay->set_interactive(interactive);
}

void present_and_interact(App& app) {
    if (app.frames->frames_posted == app.last_presented) return;
    const bool busy = !app.overlay->ready();  // the compositor; only the picture waits for it

    Outputs outputs;
    {
        const std::unique_lock lock(app.frames->mutex, std::try_to_lock);
        if (busy || !lock) app.present_timer->start(retry_ms, true);
        if (!lock) return;
        outputs = take_outputs(app);
        if (!busy) take_picture(app, outputs);
    }
    const time_point start = steady_clock::now();
    if (!busy) {
        app.overlay->set_empty(outputs.blank);
        update_overlay(app, outputs.changed);
    }
    if (app.bench) {
        if (!busy) count_present(*app.bench, app, outputs, ns_since(start));
        return;
    }

    const PointerState pointer = pointer_state();
    publish_pointer(app, pointer);
    apply_world_settings(app, outputs);
    follow_drag(app, outputs.click_handled, pointer.left_down);
    if (pointer_hides()) {
        app.overlay->wait_for_pointer_at(outputs.figures);
        outputs.interactive &= pointer.on_window || app.dragging;
    }
    set_interactive(app, outputs.interactive && !visits_hidden_taskbar(app, pointer));

    if (!outputs.request) return;
    if (outputs.request->kind == UiRequestKind::OpenWishBox) {
        app.panel.open_wish_box(app.settings);
        publish(app);
    } else {
        export_card(app, std::move(*outputs.request));
    }
}
