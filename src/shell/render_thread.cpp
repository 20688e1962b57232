/*
 * Simulates the desktop world and draws it, round after round, on a thread of its own. A round
 * copies what the user interface has published into `seen`, applies the input events to `world`,
 * moves it on by the time that has passed and hands a finished frame to the exchange. A paused
 * round sends a blank frame, saves and sleeps; a still one rests without drawing. The two mutexes
 * are taken one after the other, never nested. The world outlives an error in the loop, so it can
 * still be saved afterwards.
 */
#include "shell/render_thread.h"

#include "base/num.h"
#include "config/file_writer.h"
#include "platform/helpers.h"
#include "platform/pointer.h"
#include "shell/activity_guard.h"
#include "shell/crash_log.h"
#include "shell/speech_bubble.h"
#include "sound/audio_thread.h"
#include "world/companions/greeting.h"
#include "world/input/pointer.h"
#include "world/saved_desktop.h"
#include "world/world.h"

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <exception>
#include <stdexcept>
#include <string>
#include <thread>
#include <utility>

namespace {

using std::chrono::duration;
using std::chrono::milliseconds;
using std::chrono::nanoseconds;
using std::chrono::steady_clock;

// 28 ms stand for 35 frames a second.
constexpr uint32_t full_rate_ms = 28;

// A plain 28 ms would give 35.7 frames a second. 28,571,000 ns times 35 make 0.999985 s, so this
// one value is swapped for the finer one; other periods are taken as they are, 50 as 50 ms.
nanoseconds frame_period(uint64_t period_ms) {
    return period_ms == full_rate_ms ? nanoseconds(28'571'000) : nanoseconds(milliseconds(period_ms));
}

uint64_t elapsed_ns(time_point since) {
    // A negative count would become a huge number when cast to unsigned, so it ends at zero.
    return static_cast<uint64_t>(std::max<int64_t>(0, nanoseconds(steady_clock::now() - since).count()));
}

// What the user interface has published, as this thread saw it last.
struct Published {
    Settings settings;
    // Starts below the shared counter, which begins at 1, so the first look takes the settings
    // over.
    uint64_t settings_generation = 0;
    std::vector<WindowRect> windows;
    uint64_t windows_generation = 0;
    std::vector<MonitorStrip> strips;
    uint64_t strips_generation = 0;
    std::optional<float> taskbar_y;
    WindowHandle foreground_window = 0;
    std::vector<Rect> covered;
    uint32_t frame_period_ms = full_rate_ms;
    Vec2 pointer;
    int width = 1;
    int height = 1;
    float scale = 1;

    bool news = false;            // settings or lists differ from the last look
    bool layout_pending = false;  // the world hasn't got the strips yet; a pause may lie in between

    // Takes the lock itself, unlike `look`, because FrameLoop builds `world` from these values
    // before any round has run.
    explicit Published(SharedState& shared) {
        const std::lock_guard lock(shared.mutex);
        look(shared);
    }
    void look(const SharedState& shared);
    bool paused() const { return !settings.enabled || settings.auto_paused; }
};

// The caller holds the lock.
void Published::look(const SharedState& shared) {
    // Tells of this look alone. What a paused round drops here isn't missed, since
    // `sleep_while_paused` clears `still_drawn` and the next round that isn't paused draws anyway.
    news = false;
    if (settings_generation != shared.settings_generation) {
        settings = shared.settings;
        settings_generation = shared.settings_generation;
        news = true;
    }
    if (windows_generation != shared.windows_generation) {
        windows = shared.windows;
        windows_generation = shared.windows_generation;
        news = true;
    }
    if (strips_generation != shared.strips_generation) {
        strips = shared.strips;
        strips_generation = shared.strips_generation;
        news = true;
        layout_pending = true;
    }
    // These have no counter and don't set `news`: a pointer that moves over a still desktop brings
    // no new frame by itself. `must_draw` compares the size and the hover result on its own.
    taskbar_y = shared.taskbar_y;
    foreground_window = shared.foreground_window;
    covered = shared.covered;
    frame_period_ms = std::max(shared.frame_period_ms, 1u);
    pointer = {shared.pointer_x, shared.pointer_y};
    width = std::max(shared.overlay_width, 1);
    height = std::max(shared.overlay_height, 1);
    // Sizes and positions are divided by the scale later on, so it must not reach zero.
    scale = std::max(shared.display_scale, 0.5f);
}

// Tests make the thread fail: "error" or "stall" in this variable.
void fail_on_request(const Heartbeat& heartbeat) {
    constexpr uint64_t fault_round = 20;
    // `loops` is raised before this call, so the 20th round is the one that looks at the variable.
    // A stall keeps the count at 20 until `quit` is set.
    if (heartbeat.loops != fault_round) return;
    const char* wanted = std::getenv("QUILLABY_TEST_FAULT");
    if (wanted == nullptr) return;
    if (wanted == std::string("error")) throw std::runtime_error("test fault");
    while (wanted == std::string("stall") && !heartbeat.quit) std::this_thread::sleep_for(milliseconds(50));
}

class FrameLoop {
public:
    // The world is measured in world px: an overlay of 1920 device px at a scale of 1.25 makes it
    // 1536 wide.
    FrameLoop(Heartbeat& own_heartbeat, SharedState& shared_state, FrameExchange& frame_exchange,
              const std::function<void()>& on_frame)
        : heartbeat(own_heartbeat),
          shared(shared_state),
          frames(frame_exchange),
          frame_ready(on_frame),
          seen(shared_state),
          world(static_cast<float>(seen.width) / seen.scale, static_cast<float>(seen.height) / seen.scale,
                seen.settings) {
        // What the last render thread has built may still be on its way to the disk.
        const auto& writer = file_writer();
        if (auto newest = writer ? writer->newest_desktop() : std::nullopt) world.pending_desktop = std::move(newest);
    }

    // Each way through `run_round` ends in a wait of its own, so the loop needs none. During a
    // pause the round doesn't return and `loops` stands still; `idle` marks that case.
    void run() {
        while (!heartbeat.quit) {
            ++heartbeat.loops;
            fail_on_request(heartbeat);
            run_round();
        }
    }
    // Runs in each paused round and once more when the thread ends. A replaced thread must not
    // write, or its older desktop could overwrite a newer one.
    void save() {
        if (!heartbeat.replaced && !seen.settings.only_for_this_run) save_desktop(world);
    }

private:
    // What a round finds out on its way to the screen.
    struct Round {
        bool had_events = false;
        InputResult input;
        bool interactive = false;
        WorldPace pace;
        uint64_t update_ns = 0;
        uint64_t render_ns = 0;
        FrameStats stages;
    };

    void run_round();
    void ask_for_scene(std::vector<InputEvent>& events);
    void tick(Round& round);
    void read_clock();
    void play_sounds();
    bool must_draw(const Round& round);
    void draw(Round& round);
    void hand_over(Round& round);
    void post();
    void pace(const WorldPace& wanted);
    void rest(const WorldPace& wanted);
    void send_blank_frame();
    void sleep_while_paused();

    // Plain references: `render_thread_main` keeps what they point to alive through its
    // parameters, which outlive the loop.
    Heartbeat& heartbeat;
    SharedState& shared;
    FrameExchange& frames;
    const std::function<void()>& frame_ready;

    // Must stay above `world`: members are built in the order of their declaration, and the world
    // takes its size and settings from here.
    Published seen;
    World world;
    ActivityTracker tracker;
    FrameDriverState driver;
    RendererState lists;
    FrameBuffer frame;

    time_point deadline = steady_clock::now();
    time_point last_tick = deadline;
    time_point scene_wanted{};  // till then "Play scene" is tried again
    uint64_t last_second = 0;   // in which the clock was read, UNIX time
    time_point last_figures{};
    std::vector<PixelBox> figures;
    bool rested = false;                // the last round drew nothing
    bool still_drawn = false;           // the still desktop has been drawn once
    // Zero by zero at first, a size that `seen` can't have, so the first frame counts as news.
    std::pair<int, int> handed_size{};  // of the last frame handed over
    bool handed_interactive = false;
};

void FrameLoop::run_round() {
    std::vector<InputEvent> events;
    {
        const std::lock_guard lock(shared.mutex);
        seen.look(shared);
        // Taken under the same lock as the settings, so events that `publish` sent along with new
        // settings are applied with those.
        events.swap(shared.events);
    }
    const bool alt_down = pointer_state().alt_down;
    // Comes before `had_events` is set, so a repeated request counts as an event, too.
    ask_for_scene(events);

    Round round;
    round.had_events = !events.empty();
    if (round.had_events) round.input = apply_input_events(world, std::move(events), seen.settings, alt_down);
    if (world.scene_director.running()) scene_wanted = {};

    if (seen.paused()) {
        send_blank_frame();
        save();  // the machine may go to sleep now, and never wake up
        sleep_while_paused();
        return;
    }

    tick(round);
    play_sounds();
    round.interactive = hover_at(world, seen.pointer.x, seen.pointer.y, seen.settings, alt_down);
    round.pace = world_pace(world, seen.settings, seen.frame_period_ms);

    if (!must_draw(round)) {
        rest(round.pace);
        return;
    }
    draw(round);
    hand_over(round);
    post();
    pace(round.pace);
}

// Companions that are in mid-air can't begin a scene just then.
void FrameLoop::ask_for_scene(std::vector<InputEvent>& events) {
    const time_point now = steady_clock::now();
    if (std::ranges::find(events, InputKind::PlayScene, &InputEvent::kind) != events.end()) {
        scene_wanted = now + std::chrono::seconds(2);
    } else if (now < scene_wanted) {
        events.push_back({.kind = InputKind::PlayScene});
    }
}

void FrameLoop::tick(Round& round) {
    const time_point now = steady_clock::now();
    const float passed = duration<float>(now - last_tick).count();
    // After a rest, 0.2 s count in full; after a drawn frame or a pause they are cut to 0.1, so
    // the world doesn't leap.
    const float dt = clamp_to(passed, 0.001f, rested ? 0.25f : 0.1f);
    last_tick = now;
    rested = false;

    world.music_level = tracker.update_music(dt, seen.settings.music_sync);
    world.user_activity = tracker.update(dt);
    world.user_present = tracker.recent;
    // The exchange comes first and clears the flag even while the cooldown runs, so a return in
    // that time isn't kept for later.
    if (std::exchange(tracker.came_back, false) && !(world.welcome.cooldown > 0)) {
        world.welcome.pending = true;
        world.welcome.time_left = 12.0f;
        world.welcome.x = seen.pointer.x;
    }
    read_clock();
    // Done before the update, so this step has the new layout already. An empty list leaves the
    // world's layout as it was.
    if (seen.layout_pending && !seen.strips.empty()) set_monitor_layout(world, seen.strips);
    seen.layout_pending = false;

    world.covered = seen.covered;
    world.active_window.reset();
    if (seen.foreground_window != 0) world.active_window = seen.foreground_window;
    const time_point start = steady_clock::now();
    world.update(dt, seen.windows, seen.taskbar_y.has_value(), seen.taskbar_y.value_or(0.0f), seen.pointer.x,
                 seen.pointer.y, seen.settings);
    round.update_ns = elapsed_ns(start);
}

// As each second begins. Once a second by another clock, the New Year's countdown now and then left out a number.
void FrameLoop::read_clock() {
    const uint64_t second = unix_now();
    // `last_second` starts at 0, so the first round sets the time. A clock that is put back counts
    // as a change, too, and seconds that a long round skipped aren't made up.
    if (std::exchange(last_second, second) == second) return;
    const LocalTime time = local_time();
    set_local_time(world, time.year, time.month, time.day, time.hour, time.minute, time.second);
}

void FrameLoop::play_sounds() {
    const Settings& settings = seen.settings;
    audio_set_state(true, settings.ambience_on, settings.ambience_volume, settings.season, settings.campfire_on);
    // Comes before `must_draw`, so cues go out in rounds without a frame as well. The exchange
    // empties the list, so none is played twice.
    for (const SoundCue cue : std::exchange(world.sound_cues, {})) {
        audio_play_effect(settings.sound_fx, settings.sfx_volume, cue);
    }
}

// A still desktop is drawn once, then only when something is new.
bool FrameLoop::must_draw(const Round& round) {
    const bool still = round.pace.level >= 2;
    // Events count as news because `round.input` reaches the user interface only along with a
    // frame.
    const bool news = seen.news || round.had_events || round.interactive != handed_interactive ||
                      handed_size != std::pair(seen.width, seen.height);
    const bool draws = !still || news || !still_drawn;
    // The first still round draws and the second doesn't; a lively one in between clears the flag,
    // so the next stillness is drawn once again.
    still_drawn = still;
    return draws;
}

void FrameLoop::draw(Round& round) {
    const time_point start = steady_clock::now();
    // `hand_over` swaps buffers, so the one held now may have the size of an earlier frame.
    frame.ensure_back_buffer(seen.width, seen.height);
    round.stages = render_frame(driver, lists, frame, world, seen.settings, seen.scale);
    // Goes on top of the finished scene and marks its place in the frame's own tiles, so it is
    // handed over as part of the frame.
    if (const auto bubble = pet_speech_bubble(world)) {
        draw_speech_bubble(frame.buffer(), frame.tiles, *bubble, seen.scale);
    }
    round.render_ns = elapsed_ns(start);
}

// The caller holds the lock of the exchange that `bench` lives in. `tiles` adds the whole grid, so
// `dirty_tiles` can be set against it: 200 touched tiles in a grid of 40 by 20 are a quarter.
// Levels above 2 are counted with 2.
void count_frame(RenderBench& bench, const FrameBuffer& frame, uint64_t update_ns, uint64_t render_ns,
                 const FrameStats& stages, uint8_t level) {
    bench.frames += 1;
    bench.update_ns += update_ns;
    bench.render_ns += render_ns;
    bench.last_frame_ns = update_ns + render_ns;
    bench.dirty_tiles += static_cast<uint64_t>(frame.touched().count());
    bench.tiles += static_cast<uint64_t>(frame.tiles.columns) * static_cast<uint64_t>(frame.tiles.rows);
    bench.levels[std::min<size_t>(level, 2)] += 1;
    bench.stages.clear += stages.clear;
    bench.stages.snow += stages.snow;
    bench.stages.piles += stages.piles;
    bench.stages.chars += stages.chars;
    bench.stages.pets += stages.pets;
    bench.stages.fx += stages.fx;
}

// In cells, row by row.
std::vector<PixelBox> find_figures(const World& world, const Settings& settings, int width, int height, float scale) {
    constexpr int cell = 20;
    std::vector<PixelBox> found;
    for (int y = 0; y < height; y += cell) {
        // Reset for each row, so `found.back()` can't be a box of the row above.
        bool before = false;
        for (int x = 0; x < width; x += cell) {
            const auto middle = [scale](int edge) { return (static_cast<float>(edge) + cell / 2.0f) / scale; };
            const bool here = figure_at(world, middle(x), middle(y), settings);
            if (here && before) found.back().x1 = x + cell;
            if (here && !before) found.push_back({x, y, x + cell, y + cell});
            before = here;
        }
    }
    return found;
}

void FrameLoop::hand_over(Round& round) {
    handed_size = {seen.width, seen.height};
    constexpr auto step = milliseconds(200);  // of a walking companion
    // The search takes many lookups, so it is done before the lock is taken and at most five times
    // a second; frames in between carry the last list again.
    if (pointer_hides() && last_tick - last_figures > step) {
        last_figures = last_tick;
        figures = find_figures(world, seen.settings, seen.width, seen.height, seen.scale);
    }
    handed_interactive = round.interactive;

    const std::lock_guard lock(frames.mutex);
    if (heartbeat.replaced) return;
    if (frames.bench) {
        // Must come before the swap below, after which `frame` is another buffer with other tiles.
        count_frame(*frames.bench, frame, round.update_ns, round.render_ns, round.stages, round.pace.level);
    }
    frames.hand_over(frame);
    frames.interactive = round.interactive;
    frames.figures = figures;
    frames.blank_sent = false;
    // A round without a request leaves one that hasn't been taken yet. The flags below stay set in
    // the same way, while each exchange clears the world's own, so nothing is reported twice.
    if (round.input.request) frames.request = std::move(round.input.request);
    if (round.input.scene_started) frames.scene_started = round.input.scene_started;
    frames.click_handled |= round.input.click_handled;
    frames.greeting_finished |= std::exchange(world.greeting_done, false);
    frames.slingshot_closed |= std::exchange(world.slingshot_dismissed, false);
    frames.tips_shown |= std::exchange(world.tips_new, 0u);
    const std::array counters{&world.snowmen_built, &world.targets_hit, &world.throws_count, &world.decorations_count,
                              &world.fox_happy_count};
    for (size_t i = 0; i < counters.size(); ++i) {
        // The world's counts go back to zero, so each addition holds just what is new. What
        // gathers in rounds without a frame waits in the world for the next one.
        add_saturating(frames.play_counters[i], std::exchange(*counters[i], 0u));
    }
}

// Called once the exchange is unlocked, so `frame_ready` may take that lock. The flag is read
// again because it may have been set in between.
void FrameLoop::post() {
    if (heartbeat.replaced) return;
    frame_ready();
}

// The mean rate holds; after a long round nothing is caught up, and rounds that were called early aren't rested from.
void FrameLoop::pace(const WorldPace& wanted) {
    const nanoseconds period = frame_period(wanted.period_ms);
    const time_point now = steady_clock::now();
    // With a period of 28.571 ms counted from 0, a round done at 10 waits 18.571 ms. One done at
    // 40 doesn't wait, and the next is due at 57.142, which makes up the delay. One done at 100 is
    // too late for that, and the count starts again from 100.
    deadline = std::min(deadline, now) + period;
    if (deadline + period < now) deadline = now;
    std::unique_lock lock(shared.mutex);
    // New events don't end this wait, unlike the one in `rest`; without a `wake` they are looked
    // at when the period is over.
    shared.changed.wait_until(lock, deadline, [this] { return shared.wake || heartbeat.quit; });
    shared.wake = false;
}

// The world goes on slowly while nothing moves on the screen.
void FrameLoop::rest(const WorldPace& wanted) {
    {
        const std::lock_guard lock(frames.mutex);
        if (frames.bench) frames.bench->levels[2] += 1;
    }
    std::unique_lock lock(shared.mutex);
    // The counters are compared with `seen`, so settings or windows that came after this round's
    // look end the rest at once, even if their notification was missed.
    shared.changed.wait_for(lock, milliseconds(wanted.period_ms), [this] {
        return shared.wake || heartbeat.quit || !shared.events.empty() ||
               shared.settings_generation != seen.settings_generation ||
               shared.windows_generation != seen.windows_generation;
    });
    shared.wake = false;
    rested = true;
    deadline = steady_clock::now();
}

// Once for each pause, and again when the overlay has another size.
void FrameLoop::send_blank_frame() {
    const Settings& settings = seen.settings;
    audio_set_state(false, settings.ambience_on, settings.ambience_volume, settings.season, settings.campfire_on);

    const std::pair size(seen.width, seen.height);
    {
        const std::lock_guard lock(frames.mutex);
        // Each event ends the sleep, so one pause may take several rounds; the later ones stop
        // here.
        if (heartbeat.replaced || (frames.blank_sent && handed_size == size)) return;
    }
    if (!frame.ensure_back_buffer(seen.width, seen.height)) {
        // Zero is a fully transparent pixel. The records of what was drawn go with the pixels;
        // `FrameExchange::take` still marks the old picture's place, from the tiles of the frame
        // on the screen.
        std::fill(frame.pixels.begin(), frame.pixels.end(), 0u);
        frame.tiles = DirtyTiles(seen.width, seen.height);
        frame.kept = KeptTiles();
        frame.held = {};
    }
    handed_size = size;
    handed_interactive = false;
    {
        const std::lock_guard lock(frames.mutex);
        frames.hand_over(frame);
        frames.interactive = false;
        frames.figures.clear();
        frames.blank_sent = true;
    }
    post();
}

void FrameLoop::sleep_while_paused() {
    {
        std::unique_lock lock(shared.mutex);
        heartbeat.idle = true;
        // Has no time limit, and `wake` alone doesn't end it. The condition asks the shared
        // settings, because `seen` still holds those of the paused round. After an event in a
        // lasting pause, the next round applies it and sleeps again.
        shared.changed.wait(lock, [this] {
            return heartbeat.quit || !shared.events.empty() ||
                   (shared.settings.enabled && !shared.settings.auto_paused);
        });
        heartbeat.idle = false;
    }
    // The screen is blank now, so even a still desktop must be drawn. With `rested` off, the first
    // step is at most 0.1 s, however long the pause was.
    still_drawn = false;
    rested = false;
    deadline = steady_clock::now();
}

}  // namespace

void render_thread_main(std::shared_ptr<Heartbeat> heartbeat, std::shared_ptr<SharedState> shared,
                        std::shared_ptr<FrameExchange> frames, std::function<void()> frame_ready) {
    // Declared outside the `try`, so the world survives an exception in `run` and can be saved. It
    // stays null when the constructor throws, and then there is nothing to save.
    std::unique_ptr<FrameLoop> loop;
    bool failed = true;
    try {
        loop = std::make_unique<FrameLoop>(*heartbeat, *shared, *frames, frame_ready);
        loop->run();
        failed = false;
    } catch (const std::exception& error) {
        write_crash_report(error.what());
    } catch (...) {
        write_crash_report("unknown error");
    }

    // The next thread starts from what is saved here.
    try {
        if (loop) loop->save();
    } catch (const std::exception& error) {
        write_crash_report(error.what());
    }
    // Set after the saving, so whoever sees `failed` finds the save already attempted. An error in
    // saving is reported but doesn't raise the flag.
    heartbeat->idle = false;
    heartbeat->failed = failed;
}
