/*
 * Judges from the render thread's heartbeat whether it is alive, and replaces it if not.
 * take_pulse() adds up the time without a new loop from one check to the next; watchdog_check()
 * acts on the result, logs it and counts the restarts until it gives up and closes the program.
 */
#include "shell/watchdog.h"

#include "shell/app.h"
#include "shell/crash_log.h"

#include <chrono>
#include <string>
#include <utility>

namespace {

constexpr uint32_t most_restarts = 3;
constexpr float longest_stall = 5.0f;  // s
constexpr float longest_gap = 4.0f;    // s between two checks that can be compared

}  // namespace

Pulse take_pulse(Watchdog& watchdog, const Heartbeat& heartbeat, time_point now) {
    // The time of this check is stored before any return, so a gap never spans more than two
    // checks.
    const float gap = std::chrono::duration<float>(now - std::exchange(watchdog.last_check, now)).count();
    if (heartbeat.failed) return Pulse::Failed;

    const uint64_t loops = heartbeat.loops;
    // Progress, a late check or an idle thread clears the sum. Otherwise, checks 2 s apart add up
    // to 2, 4 and 6 s, and the third reports a stall.
    if (loops != watchdog.last_loops || gap > longest_gap || heartbeat.idle) {
        watchdog.last_loops = loops;
        watchdog.stall_seconds = 0;
        return Pulse::Fine;
    }
    watchdog.stall_seconds += gap;
    return watchdog.stall_seconds > longest_stall ? Pulse::Stalled : Pulse::Fine;
}

void watchdog_check(App& app) {
    Watchdog& watchdog = app.watchdog;
    const Pulse pulse = take_pulse(watchdog, *app.heartbeat, std::chrono::steady_clock::now());
    if (pulse == Pulse::Fine || watchdog.given_up) return;

    const std::string event = std::string("render thread ") + (pulse == Pulse::Failed ? "panicked" : "stalled");
    if (watchdog.restarts >= most_restarts) {
        watchdog.given_up = true;
        write_watchdog_log(event + " again after " + std::to_string(most_restarts) + " restarts; closing");
        quit_event_loop();
        return;
    }
    ++watchdog.restarts;
    // The new thread must not inherit the old one's standstill.
    watchdog.stall_seconds = 0;
    watchdog.last_loops = 0;
    write_watchdog_log(event + "; restarting it (" + std::to_string(watchdog.restarts) + " of " +
                       std::to_string(most_restarts) + ")");

    // Nobody waits for the old one: it may hang for ever.
    app.heartbeat->replaced = true;
    app.heartbeat->quit = true;
    app.shared->signal_wake_event();
    {
        const std::lock_guard lock(app.frames->mutex);
        app.frames->blank_sent = false;
    }
    start_render_thread(app);
}
