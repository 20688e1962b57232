/*
 * Links the user interface's thread with the render thread and the sound.
 */
#include "shell/app.h"

#include "shell/present.h"
#include "shell/render_thread.h"
#include "sound/audio_thread.h"

#include <thread>
#include <utility>

bool effects_run(const Settings& settings) {
    return settings.enabled && !settings.auto_paused;
}

void start_render_thread(App& app) {
    app.heartbeat = std::make_shared<Heartbeat>();
    // Only posts, so `app` is used on the main thread alone; it must outlive the posted calls.
    const auto frame_ready = [&app] { post_to_main([&app] { present_and_interact(app); }); };
    // The copied pointers keep the shared state alive for a detached thread, even when a restart
    // replaces `app.heartbeat`.
    std::packaged_task<void()> life([heartbeat = app.heartbeat, shared = app.shared, frames = app.frames, frame_ready] {
        render_thread_main(heartbeat, shared, frames, frame_ready);
    });
    // The future must be taken before the task is moved away.
    app.render_threads.push_back(life.get_future());
    std::thread(std::move(life)).detach();
}

void publish(App& app, std::vector<InputEvent> events) {
    app.shared->publish(app.settings, std::move(events));
    app.shared->signal_wake_event();
}

void send_event(App& app, InputEvent event) {
    app.shared->push_input_event(std::move(event));
    app.shared->signal_wake_event();
}

void update_sound(const Settings& settings) {
    audio_set_state(effects_run(settings), settings.ambience_on, settings.ambience_volume, settings.season,
                    settings.campfire_on);
}
