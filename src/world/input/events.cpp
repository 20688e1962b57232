/*
 * Applies a batch of input events to the world, one after another, so a later event sees what an
 * earlier one changed. A switch hands each event to its command, here or in the neighbouring
 * modules. What the caller must learn, such as a handled click, a request for the user interface
 * or a started scene, is gathered in one InputResult. Events that come from the user also mark the
 * desktop as touched.
 */
#include "world/input/events.h"

#include "base/random.h"
#include "world/input/commands.h"
#include "world/input/pointer.h"
#include "world/placement.h"
#include "world/unit_frame.h"
#include "world/visitors/visits.h"
#include "world/world.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

StripFrame first_open(const World& world) {
    return strip_frame(world, first_open_strip(world));
}

void start_meteor_shower(NightSky& sky) {
    sky.shower_left = 20;
    // Draws from the sky's own generator, not the shared rng_unit, and yields just 1 or -1.
    sky.shower_dir = xorshift64_unit(sky.rng) < 0.5f ? 1.0f : -1.0f;
}

void start_aurora_surge(NightSky& sky) {
    sky.surge_active = true;
    sky.surge_elapsed = 0;
}

// Unlike the clearing in empty_desktop, this one fades the window piles. The timer is read after
// fade_window_piles: if it isn't running then, the clearing isn't marked as forced and no sound is
// queued.
void clear_snow(World& world) {
    fade_window_piles(world);
    world.pile_clear_forced = world.pile_clear_timer > 0;
    if (world.pile_clear_forced) world.sound_cues.push_back(SoundCue::Arpeggio);
}

void send_daily_santa(World& world, uint64_t day) {
    // The ground is stored first because start_daily isn't passed it.
    world.santa_visit.ground = first_open(world).ground_y;
    world.santa_visit.start_daily(world.world_width, world.world_height, day);
    world.sound_cues.push_back(SoundCue::Arpeggio);
}

void send_wish(World& world, const std::string& text) {
    SantaVisit& santa = world.santa_visit;
    const bool card_is_open = santa.state == SantaCard::Open || santa.state == SantaCard::RowHovered;
    // While the card is open, the wish keeps the ground Santa already has; otherwise the first
    // open strip gives it. A refused wish leaves desktop_changed alone and makes no sound.
    const float ground = card_is_open ? santa.ground : first_open(world).ground_y;
    if (!santa.take_wish(text, world.world_width, ground)) return;
    world.desktop_changed = true;
    world.sound_cues.push_back(SoundCue::Arpeggio);
}

void play_scene(World& world, const Settings& settings, InputResult& result) {
    apply_settings(world, settings);
    // The start counter is compared before and after, since the call itself reports nothing here.
    // Without that, an older last_index could pass for a new start. The check for a negative index
    // matters because -1 would become 255 in a uint8_t.
    const uint32_t starts = world.scene_director.starts;
    start_scene_now(world);
    if (world.scene_director.starts != starts && world.scene_director.last_index >= 0) {
        result.scene_started = static_cast<uint8_t>(world.scene_director.last_index);
    }
}

void left_click(World& world, const InputEvent& event, const Settings& settings, bool alt_down, InputResult& result) {
    // The flag says Alt was down when the click was sent. Such a click counts only if hovering
    // with Alt finds something there; alt_down is the state at the time of applying.
    if (event.flag && !hover_at(world, event.x, event.y, settings, true)) return;
    if (!click_at(world, event.x, event.y, settings, event.flag || alt_down)) return;
    // The exchange empties pending_request, so a request is handed over once. A click that raises
    // one reports the request instead of click_handled.
    if (std::optional<UiRequest> request = std::exchange(world.pending_request, std::nullopt)) {
        result.request = std::move(request);
    } else {
        result.click_handled = true;
    }
}

void change_display(World& world, const InputEvent& event) {
    // A scale that is NaN, infinite or below 0.25 counts as 1, which keeps the division below
    // sound. Sides are at least 1 device px: 3000 px at 1.5 gives 2000 world px, and 0 px gives 1
    // / 1.5.
    const float scale = std::isfinite(event.display_scale) && event.display_scale >= 0.25f ? event.display_scale : 1.0f;
    const auto side = [scale](int32_t pixels) { return static_cast<float>(std::max(pixels, 1)) / scale; };
    remap_world(world, event.shift_x, event.shift_y, event.ratio, side(event.width), side(event.height));
}

void apply(World& world, const InputEvent& event, const Settings& settings, bool alt_down, InputResult& result) {
    switch (event.kind) {
        case InputKind::SetWeather:
            return set_weather(world, event.effect);
        case InputKind::MeteorShower:
            return start_meteor_shower(world.night_sky);
        case InputKind::AuroraSurge:
            return start_aurora_surge(world.night_sky);
        case InputKind::EmptyDesktop:
            return empty_desktop(world);
        case InputKind::EraseIceLedges:
            world.ice_ledges.clear();
            // The ledge being drawn must be let go together with the list.
            world.held.ledge.reset();
            return;
        case InputKind::Fireworks:
            return launch_fireworks(world);
        case InputKind::SnowGlobe:
            return start_snow_globe_swirl(world);
        case InputKind::FocusTimer:
            return toggle_focus_timer(world, event.flag, event.number);
        case InputKind::FocusLength:
            return set_focus_length(world, event.number);
        case InputKind::Snowplow:
            return start_snowplow(world);
        case InputKind::Penguins:
            return send_penguins(world);
        case InputKind::Train:
            return start_train(world);
        case InputKind::PlayScene:
            return play_scene(world, settings, result);
        case InputKind::Treat:
            // Settings are applied before the treat is dropped, as in play_scene, so both work
            // with the settings that came with this batch.
            apply_settings(world, settings);
            return drop_treat(world, first_open(world).left + first_open(world).width / 2);
        case InputKind::FrostYeti:
            return summon_yeti(world);
        case InputKind::OneSnowman:
            return spawn_one_snowman(world);
        case InputKind::SendSnowmen:
            send_snowmen(world);
            return;
        case InputKind::ClearSnow:
            return clear_snow(world);
        case InputKind::SendFox:
            return send_fox(world);
        case InputKind::PlantTree:
            return plant_tree(world);
        case InputKind::CallSanta:
            return call_santa(world);
        case InputKind::DailySanta:
            return send_daily_santa(world, event.number);
        case InputKind::WishText:
            return send_wish(world, event.text);
        case InputKind::Greeting:
            world.greeting.requested = true;
            world.greeting.speech = event.text;
            // Takes back the mark of an earlier greeting, so this request starts as not done.
            world.greeting_done = false;
            return;
        case InputKind::AllVisitors:
            return call_all_visitors(world);
        case InputKind::LeftClick:
            return left_click(world, event, settings, alt_down, result);
        case InputKind::Wheel:
            wheel_at(world, event.x, event.y, event.notches, settings);
            return;
        case InputKind::RightClick:
            right_click_at(world, event.x, event.y, settings);
            return;
        case InputKind::Release:
            return drop_held(world);
        case InputKind::DisplayChange:
            return change_display(world, event);
    }
}

// The others may come while nobody is there.
bool comes_from_user(InputKind kind) {
    using enum InputKind;
    // Names the exceptions, so a newly added kind counts as coming from the user unless it is
    // listed here.
    return kind != SetWeather && kind != DailySanta && kind != Greeting && kind != Release && kind != DisplayChange;
}

}  // namespace

InputResult apply_input_events(World& world, std::vector<InputEvent> events, const Settings& settings, bool alt_down) {
    InputResult result;
    for (const InputEvent& event : events) {
        apply(world, event, settings, alt_down, result);
        // Set even when the event had no effect, such as a click that hit nothing.
        if (comes_from_user(event.kind)) world.desktop_touched = true;
    }
    return result;
}
