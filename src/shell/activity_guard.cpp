/*
 * Keeps two smoothed levels, for the user's input and for the sound, and decides when the effects
 * must rest. `update` and `update_music` read the platform and hand the readings to `follow_input`
 * and `follow_peak`, which do the arithmetic and can be fed by hand. `run_activity_guard` forms a
 * fresh verdict from the session flags, the overlay and the windows, and compares it with
 * `auto_paused`. Only a change of that flag reaches the sound and the render thread, so the guard
 * can be called as often as needed. `poll_power` treats `low_power` the same way.
 */
#include "shell/activity_guard.h"

#include "base/num.h"
#include "base/utf8.h"
#include "platform/audio_device.h"
#include "platform/helpers.h"
#include "platform/pointer.h"
#include "platform/session.h"
#include "shell/app.h"
#include "shell/messages.h"
#include "shell/monitors.h"
#include "shell/present.h"
#include "shell/window_scan.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <string_view>
#include <utility>

namespace {

constexpr float long_absence = 300.0f;  // s
constexpr uint32_t long_absence_ms = 300'000;
constexpr uint32_t half_the_clock = 0x80000000u;  // a longer difference of time stamps is a negative one
constexpr uint32_t recent_ms = 5000;
constexpr uint32_t busy_ms = 240;

bool covers(const PixelBox& window, const PixelBox& monitor) {
    return window.x0 <= monitor.x0 && window.y0 <= monitor.y0 && window.x1 >= monitor.x1 && window.y1 >= monitor.y1;
}

// Rates are per second.
void approach(float& level, float target, float dt, float rise, float fall) {
    // The cap at 1 keeps a long frame from overshooting: with a rise of 16, 0.05 s goes 0.8 of the
    // way, and 0.1 s lands on the target.
    level += std::min(1.0f, dt * (target > level ? rise : fall)) * (target - level);
}

bool has_word(std::string_view text, std::string_view word) {
    // Only a to z count as letters, so the text must be in lower case already. A digit ends a
    // word: "obs" is found in "obs64".
    const auto letter_at = [text](size_t place) {
        return place < text.size() && text[place] >= 'a' && text[place] <= 'z';
    };
    // A rejected match doesn't end the search: in "jobs obs" the one at 1 follows a letter, the
    // one at 5 counts. At place 0, `place - 1` wraps to the largest size, which `letter_at` takes
    // for "no letter".
    for (size_t place = text.find(word); place != text.npos; place = text.find(word, place + 1)) {
        if (!letter_at(place - 1) && !letter_at(place + word.size())) return true;
    }
    return false;
}

bool excluded_program_in_front(const Settings& settings, std::span<const DesktopWindow> windows,
                               WindowHandle foreground) {
    if (!settings.pause_excluded || settings.excluded_apps.empty()) return false;
    const auto front = std::ranges::find(windows, foreground, &DesktopWindow::handle);
    if (foreground == 0 || front == windows.end() || !front->visible || front->minimised) return false;
    return is_excluded(window_program(foreground), settings.excluded_apps);
}

bool fullscreen_in_front(const Settings& settings, std::span<const DesktopWindow> windows, WindowHandle foreground) {
    if (!settings.pause_fullscreen) return false;
    const auto front = front_user_window(windows, foreground);
    return front && front->fullscreen;
}

// The panel stays above other windows, but not above a film.
void clear_the_view(App& app) {
    if (!app.panel.visible || !app.panel.window) return;
    const std::vector<DesktopWindow> windows = desktop_windows();
    const auto front = front_user_window(windows, foreground_window());
    // A film on another monitor doesn't overlap the panel and leaves it alone. The call is made
    // with false as well, so that the panel learns when the film is over.
    app.panel.window->step_aside(front && front->fullscreen && overlap(front->frame, app.panel.window->area()) > 0);
}

bool must_pause(const App& app) {
    // The flags come first: when one of them decides, no windows need to be listed.
    if (app.suspended || app.locked || app.disconnected || !app.display_on) return true;
    // Even unseen, the greeting leads somebody new to the settings.
    if (!app.overlay->can_be_seen() && app.settings.first_run_done) return true;
    const std::vector<Monitor> screens = monitors();
    const std::vector<DesktopWindow> windows = desktop_windows();
    // This holds whatever the settings say. The two checks below depend on settings and look at
    // the front window alone, so they can pause while another monitor still shows the desktop.
    if (!desktop_visible(screens, windows)) return true;
    const WindowHandle foreground = foreground_window();
    return fullscreen_in_front(app.settings, windows, foreground) ||
           excluded_program_in_front(app.settings, windows, foreground);
}

}  // namespace

float ActivityTracker::update(float dt) {
    const auto input_time = last_input_time();
    if (!input_time) {
        // Without a reading the level just fades. `slept` stays as it is, so sleep in the meantime
        // is added at the next reading.
        if (dt > 0) approach(activity, 0, dt, 16.0f, 4.2f);
        return activity;
    }
    const float asleep = std::chrono::duration<float>(time_asleep()).count();
    // The exchange leaves only the growth: from 100 s to 500 s of sleep adds 400 s. The first
    // time, all sleep so far is added, but `follow_input` then starts `longest_idle` afresh.
    longest_idle += asleep - std::exchange(slept, asleep);  // an absence, too

    const auto now = std::chrono::steady_clock::now().time_since_epoch();
    const auto now_ms = static_cast<uint32_t>(std::chrono::duration_cast<std::chrono::milliseconds>(now).count());
    // Both stamps wrap at 32 bits, and the unsigned difference stays right across the wrap: 100 -
    // 4294967280 gives 116.
    const uint32_t idle_ms = now_ms - *input_time;
    // Input stamped 3 ms after `now_ms` would give 4294967293, so it counts as input at this
    // moment.
    return follow_input(dt, idle_ms > half_the_clock ? 0 : idle_ms, *input_time);
}

float ActivityTracker::follow_input(float dt, uint32_t idle_ms, uint32_t input_time) {
    // Returns before any state changes, so a new stamp isn't lost: the next call with a usable
    // `dt` still sees it as new.
    if (!std::isfinite(dt) || !(dt > 0)) return activity;

    const float idle = static_cast<float>(idle_ms) * 0.001f;
    // The first reading has no earlier stamp to be compared with, so it can't count as new input
    // or as a return.
    const bool first = !std::exchange(started, true);
    const bool new_input = !first && input_time != last_input;
    const uint32_t away_ms = input_time - last_input;
    // The stamps show an absence between two inputs; `longest_idle` also holds the sleep that
    // `update` added. It must be read here, before it starts again below.
    if (new_input && ((away_ms >= long_absence_ms && away_ms <= half_the_clock) || longest_idle >= long_absence)) {
        came_back = true;
    }
    recent = idle_ms < recent_ms;
    // The maximum keeps added sleep: 400 s stays although the idle time now reads 2 s.
    longest_idle = first || new_input ? idle : std::max(longest_idle, idle);
    last_input = input_time;
    // New input counts even when it is older than `busy_ms`, or a slow frame would miss a single
    // key press.
    approach(activity, new_input || idle_ms < busy_ms ? 1.0f : 0.0f, dt, 16.0f, 4.2f);
    return activity;
}

float ActivityTracker::update_music(float dt, bool on) {
    // While off, the peak isn't asked for and `music_level` keeps its value, from which it goes on
    // later.
    return on ? follow_peak(dt, audio_peak()) : 0.0f;
}

float ActivityTracker::follow_peak(float dt, float peak) {
    if (std::isfinite(dt) && dt > 0) approach(music_level, clamp_to(peak, 0.0f, 1.0f), dt, 18.0f, 5.5f);
    return music_level;
}

bool desktop_visible(std::span<const Monitor> monitors, std::span<const DesktopWindow> windows) {
    const auto covered = [&](const Monitor& monitor) {
        return std::ranges::any_of(windows, [&](const DesktopWindow& window) {
            return window.fullscreen && is_user_window(window) && covers(window.frame, monitor.area);
        });
    };
    // `all_of` is true for an empty list, so without the first test a moment with no monitors
    // would pause the effects. One window must cover a monitor alone; two halves don't add up.
    return monitors.empty() || !std::ranges::all_of(monitors, covered);
}

// An entry may have ".exe" at its end. Inside paths and titles it counts as a word of its own: "obs" doesn't mean
// "jobs".
bool is_excluded(const WindowProgram& program, std::span<const std::string> list) {
    const std::string title = ascii_lower(program.title);
    return std::ranges::any_of(list, [&](const std::string& line) {
        const std::string_view entry = trimmed(line);
        // An empty word would be found at the start of a path such as "/opt", so a blank line
        // would exclude nearly everything.
        if (entry.empty()) return false;
        return entry == program.name || entry == program.name + ".exe" || has_word(program.path, entry) ||
               has_word(title, entry);
    });
}

void run_activity_guard(App& app) {
    if (app.bench) return;
    // Comes before the early return, because the panel has to react even when the verdict stays
    // the same.
    clear_the_view(app);
    const bool paused = must_pause(app);
    if (paused == app.settings.auto_paused) return;
    app.settings.auto_paused = paused;

    std::vector<InputEvent> events;
    if (paused) {
        app.dragging = false;
        set_interactive(app, false);
        events.push_back({.kind = InputKind::Release});
    } else {
        reassert_overlay(app);
        scan_windows(app);
    }
    // Has to follow the change of `auto_paused`, which `effects_run` reads.
    update_sound(app.settings);
    publish(app, std::move(events));
}

uint32_t frame_period_ms(bool low_power) {
    // 20 frames per second on low power, else about 36.
    return low_power ? 50 : 28;
}

void poll_power(App& app) {
    app.last_power_poll = std::chrono::steady_clock::now();
    const bool low = on_battery();
    if (low == app.settings.low_power) return;
    app.settings.low_power = low;
    {
        // The render thread shares this state, hence the lock. It ends with the block, before
        // `publish` turns to the same state.
        const std::lock_guard lock(app.shared->mutex);
        app.shared->frame_period_ms = frame_period_ms(low);
    }
    publish(app);
}
