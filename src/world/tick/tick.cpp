/*
 * Advances the whole world by one step. World::update takes over the settings, turns away unusable
 * steps, fills a TickContext and passes it through the phases in a fixed order, so that what one
 * phase writes there can serve those after it. The helpers melt ground snow, make the wind from
 * the running time alone, smooth the pointer's speed and scale the depth of the piles.
 */
#include "world/tick/tick.h"

#include "base/num.h"
#include "base/vectors.h"
#include "world/saved_desktop.h"

#include <algorithm>
#include <cmath>

namespace {

// A longer pause is cut down to this, so after a stall of 3 s the world moves on by only 0.25 s.
constexpr float longest_step = 0.25f;               // s
constexpr float window_pass_period = 1.0f / 30.0f;  // s

// Called before the check for a pause, so a new season or size takes hold even while the world
// stands still.
void follow_settings(World& world, const Settings& settings) {
    if (settings.season != world.weather_effect) {
        set_weather(world, settings.season);
        apply_settings(world, settings);
    }
    set_character_size(world, settings.char_size);
    world.snowball_toys_enabled = settings.roll_snowballs && settings.pile_on_windows;
}

void melt(Pile& pile, float depth) {
    if (pile.kind != PileKind::Ground) return;
    for (float& height : pile.heights) {
        // Skips bare columns, so a pile without snow is not marked as unsettled.
        if (!(height > 0.0f)) continue;
        // A rest below 0.05 goes at once. In rain a step of 0.02 s melts 0.072, so a height of 0.1
        // becomes 0 and not 0.028.
        height = height - depth < 0.05f ? 0.0f : height - depth;
        pile.unsettled = true;
    }
}

void melt_ground(World& world, float dt) {
    if (world.weather_effect == WeatherEffect::Snow) return;
    // In px per second: 20 px of snow last about 5.6 s in rain and 9.1 s in other weather.
    const float depth = (world.weather_effect == WeatherEffect::Rain ? 3.6f : 2.2f) * dt;
    melt(world.ground_pile, depth);
    for (Pile& pile : world.strip_piles) melt(pile, depth);
}

void scale_drifts(World& world, float setting) {
    // A setting that is not finite falls back to the normal depth.
    const float depth = std::isfinite(setting) ? clamp_to(setting, 0.5f, 1.6f) : 1.0f;
    world.ground_pile.set_depth_scale(depth);
    for (Pile& pile : world.strip_piles) pile.set_depth_scale(depth);
    for (auto& [window, pile] : world.window_piles) pile.set_depth_scale(depth);
}

Rect box_round_strips(const World& world) {
    // Starts from the main area, so the box covers that even without strips; strips to the left or
    // above push its corner below 0.
    Rect box{0.0f, 0.0f, world.world_width, world.world_height};
    for (const MonitorStrip& strip : world.strips) {
        box.x0 = std::min(box.x0, strip.x0);
        box.y0 = std::min(box.y0, strip.y0);
        box.x1 = std::max(box.x1, strip.x1);
        box.y1 = std::max(box.y1, strip.y1);
    }
    return box;
}

// A gust comes once in each stretch of 8.5 s, at its own time and for 2 to 4 s.
float gust_envelope(double time) {
    constexpr double stretch = 8.5;
    // The same input gives the same value, so a gust follows from the time alone and needs no
    // stored state.
    const auto chance = [](double a) {
        const double value = std::fabs(std::sin(12.9898 * a + 4.1414) * 43758.547);
        return value - std::floor(value);
    };
    if (!(time > 0.0)) return 0.0f;
    const double n = std::floor(time / stretch);
    const double duration = 2.0 + 2.0 * chance(n);
    // Leaves at least 0.5 s before the next stretch, so gusts never overlap. With a chance of 0.5
    // and a duration of 3 s, a gust runs from 2.5 s to 5.5 s into its stretch.
    const double start = stretch * n + chance(n + 0.37) * (stretch - duration - 0.5);
    const double u = (time - start) / duration;
    if (u < 0.0 || u >= 1.0) return 0.0f;
    const double swell = std::sin(std::numbers::pi * u);
    // The squared sine starts and ends softly: 0.5 after a quarter of the gust, 1 in the middle.
    return static_cast<float>(swell * swell);
}

void find_wind(World& world, TickContext& tick) {
    const double t = world.world_time;
    const float base = tick.settings.wind_speed_px();
    const auto noise =
        static_cast<float>(6.0 * std::sin(0.92 * t + 0.4) + 9.0 * std::sin(0.41 * t + 1.3) + 14.0 * std::sin(0.14 * t));
    const float strength = std::fabs(base) / 90.0f + 1.0f;

    // Cleared first, so a gust does not linger when the style changes away from Gusty.
    world.gust = 0.0f;
    switch (tick.settings.wind_style) {
        case WindStyle::Breeze:
            tick.flow_strength = strength;
            tick.wind_noise = noise;
            break;
        case WindStyle::Gusty: {
            world.gust = gust_envelope(t);
            const float push = (0.8f * std::fabs(base) + 150.0f) * world.gust;
            tick.flow_strength = strength + 0.6f * world.gust;
            // A gust pushes the way the set wind blows, and to the right when there is none. With
            // a base of 50 it peaks at 190.
            tick.wind_noise = (base < -0.5f ? -push : push) + 0.7f * noise;
            break;
        }
        case WindStyle::Blizzard:
            tick.flow_strength = 1.2f * strength;
            tick.wind_noise = 0.55f * noise;
            break;
        case WindStyle::Calm:
            tick.flow_strength = 0.45f;
            tick.wind_noise = 0.25f * noise;
            break;
    }
    tick.wind_base = base;
    tick.wind = base + tick.wind_noise;
    // Runs from 0.6 in still air to 1.2 at 90 px/s and above.
    tick.flow_gain = 0.6f + 0.4f * std::min(std::fabs(tick.wind) / 60.0f, 1.5f);
    // Adds up small steps, so a change of wind bends the travel but never makes it jump.
    world.wind_travel += 0.8 * static_cast<double>(tick.wind) * static_cast<double>(tick.dt);
}

void measure_pointer(World& world, const TickContext& tick) {
    constexpr float fastest = 1800;  // px/s
    const auto speed = [&](float now, float last) {
        // Without an earlier position the speed is 0, not a leap from nowhere.
        return std::isfinite(last) ? clamp_to((now - last) / tick.dt, -fastest, fastest) : 0.0f;
    };
    const Vec2 v{speed(tick.pointer.x, world.prev_cursor.x), speed(tick.pointer.y, world.prev_cursor.y)};
    // The limit is needed again here, as two axes at 1800 make about 2546 along the diagonal. Each
    // step keeps 72% of the old value, so the speed fades after a stop.
    world.pointer_speed = 0.28f * std::min(length_of(v), fastest) + 0.72f * world.pointer_speed;
    world.pointer_vx = 0.3f * v.x + 0.7f * world.pointer_vx;
    world.pointer_vy = 0.3f * v.y + 0.7f * world.pointer_vy;
}

}  // namespace

void World::update(float dt, const std::vector<WindowRect>& frame_windows, bool taskbar_present, float taskbar_top,
                   float pointer_x, float pointer_y, const Settings& settings) {
    follow_settings(*this, settings);
    // Later code divides by tick.dt, so a dt that is zero, negative or not finite must not get
    // past this line.
    if (!settings.enabled || settings.auto_paused || !(dt > 0.0f) || !std::isfinite(dt)) return;

    TickContext tick{.settings = settings, .frame_windows = frame_windows};
    tick.taskbar_present = taskbar_present;
    tick.taskbar_top = taskbar_top;
    tick.dt = std::min(dt, longest_step);
    tick.reduced_motion = settings.reduced_motion();
    tick.outer = box_round_strips(*this);

    melt_ground(*this, tick.dt);
    icon_phase(*this, tick);
    world_time += static_cast<double>(tick.dt);
    window_pass_time += tick.dt;
    if (window_pass_time >= window_pass_period) {
        window_pass(*this, tick);
        // Starts again from 0 and does not carry the surplus over: steps of 0.01 s give a full
        // pass on every fourth one.
        window_pass_time = 0.0f;
    } else {
        follow_moved_windows(*this, tick);
    }

    // Set only now, so the phases above cannot use this step's pointer. An unknown pointer goes to
    // a point outside the main area.
    tick.pointer = {std::isfinite(pointer_x) ? pointer_x : -500.0f, std::isfinite(pointer_y) ? pointer_y : -500.0f};
    find_wind(*this, tick);
    particle_phase(*this, tick);
    population_phase(*this, tick);
    give_back_memory(*this);
    frost_phase(*this, tick);
    snowman_phase(*this, tick);
    fox_phase(*this, tick);
    slingshot_phase(*this, tick);
    restore_desktop(*this);
    // A run that is not to be kept still restores the desktop above.
    if (!settings.only_for_this_run) keep_desktop(*this, tick.dt);
    santa_phase(*this, tick);
    tree_phase(*this, tick);
    tip_phase(*this, tick);
    desk_toy_phase(*this, tick);
    wand_phase(*this, tick);
    focus_phase(*this, tick);
    character_phase(*this, tick);
    glass_phase(*this, tick);
    ice_brush_phase(*this, tick);
    // Compares with prev_cursor, so it has to come before that is overwritten below.
    measure_pointer(*this, tick);
    scale_drifts(*this, settings.drift_depth);
    ground_mark_phase(*this, tick);
    wobble_snowmen(*this, tick.dt);
    sky_phase(*this, tick);
    fox_meeting_phase(*this, tick);
    fox.change_pose();  // when everybody has told it what to do
    raise_bubbles(*this, tick.dt);
    firework_phase(*this, tick);
    // Comes last, so that during a step prev_cursor always means the position of the step before.
    prev_cursor = tick.pointer;
}
