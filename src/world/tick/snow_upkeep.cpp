/*
 * Looks after the snow on window tops and taskbars, one step at a time. window_snow_phase compares
 * whether window snow is wanted with the answer of the step before, and so starts, cancels or
 * continues a fade that counts down in world.pile_clear_timer. drift_phase works only while that
 * snow is wanted: it shapes taskbar piles round obstacles and figures, then settles window piles
 * and turns what a gust tears off them into particles. Between steps the work lives in World, as
 * the fade timer, the stillness of each figure and the blow-off budget.
 */
#include "base/num.h"
#include "world/ground_things.h"
#include "world/tick/tick.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr float fade_time = 2.0f;
// Caps what a long rest can save up. Movement drains 2.5 s per second, so even a full 12 s is gone
// after 4.8 s of walking.
constexpr float longest_stillness = 12.0f;
constexpr float shading_from = 1.2f;  // s that a figure must stand still to shape the snow beside it

bool window_snow_wanted(const World& world, const Settings& settings) {
    return world.weather_effect == WeatherEffect::Snow && settings.pile_on_windows;
}

void multiply_heights(Pile& pile, float factor) {
    for (float& height : pile.heights) height *= factor;
    pile.unsettled = true;
}

template <typename Do>
void for_each_ground_pile(World& world, Do act) {
    act(world.ground_pile);
    for (Pile& pile : world.strip_piles) act(pile);
}

// What is left after t seconds of the fade, 1 to 0.
float fade_left(float t) {
    return 1.0f - smoothstep(t / fade_time);
}

// Scales the heights by the ratio of the fade curve now to the curve one step earlier, so the
// factors multiply up to the curve itself without the starting heights being stored. Going from 1
// s left to 0.75 s left, the curve falls from 0.5 to about 0.32, and the heights are multiplied by
// about 0.63.
void fade_snow(World& world, float dt) {
    const float before = fade_left(fade_time - world.pile_clear_timer);
    world.pile_clear_timer = std::max(world.pile_clear_timer - dt, 0.0f);
    if (world.pile_clear_timer <= 0.0f) {
        world.pile_clear_forced = false;
        clear_window_piles(world);
        return;
    }
    const float after = fade_left(fade_time - world.pile_clear_timer);
    // Near its end the curve is almost 0, so the division is skipped and the snow simply goes. The
    // clamp keeps a fade from ever adding snow.
    const float factor = before > 1e-4f ? std::clamp(after / before, 0.0f, 1.0f) : 0.0f;
    for (auto& [window, pile] : world.window_piles) multiply_heights(pile, factor);
    for (IconCap& cap : world.icon_caps) multiply_heights(cap.cap_pile, factor);
    for_each_ground_pile(world, [&](Pile& pile) {
        // The ground piles are of mixed kinds, and only those on a taskbar fade along with the
        // windows.
        if (pile.kind == PileKind::Taskbar) multiply_heights(pile, factor);
    });
}

// Somebody who may stand long enough to shape the snow beside them.
struct Standing {
    // While this is false the figure shapes nothing, and its stillness is set back to 0.
    bool counts = false;
    float x = 0;
    float vy = 0;
    float facing = 1;
    float lean = 14;  // px downwind, at character scale 1
    float half_width = 9.5f;
};

// The slots are fixed: 0 is the fox, 1 to 3 the first three companions, 4 the leading penguin.
// world.stillness_time and world.stillness_x use the same index, so a changed order here would
// hand one figure's stillness to another. A missing companion leaves its slot at the defaults,
// which do not count.
std::array<Standing, 5> standing_figures(const World& world) {
    std::array<Standing, 5> figures;
    const Fox& fox = world.fox;
    figures[0] = {fox.present && !fox.held && !fox.ride, fox.x, fox.vy, fox.facing, 16.0f, 11.0f};
    for (size_t i = 0; i < 3 && i < world.companions.size(); ++i) {
        const Pet& pet = world.companions[i];
        const bool counts = pet.active && !pet.carried && !pet.perch && !pet.ground_override;
        figures[1 + i] = {.counts = counts, .x = pet.x, .vy = pet.vy, .facing = pet.facing};
    }
    const Penguin& leader = world.penguin_leader;
    const bool counts = leader.active && leader.flee_time <= 0.0f && !leader.window;
    figures[4] = {.counts = counts, .x = leader.x, .vy = leader.vy, .facing = leader.facing};
    return figures;
}

void watch_stillness(World& world, const std::array<Standing, 5>& figures, float dt, float scale) {
    for (size_t i = 0; i < figures.size(); ++i) {
        const Standing& figure = figures[i];
        float& still = world.stillness_time[i];
        // Written as a negation so that a vy that is not a number also counts as moving.
        if (!figure.counts || !(std::fabs(figure.vy) < 4.0f * scale)) {
            still = 0;
        } else if (std::fabs(figure.x - world.stillness_x[i]) < 0.35f * scale) {
            still = std::min(still + dt, longest_stillness);
        } else {
            // Drains instead of resetting, so a short shuffle does not undo a long rest.
            still = std::max(still - 2.5f * dt, 0.0f);
        }
        // Stored for figures that do not count as well, so that x is always compared with the step
        // just before.
        world.stillness_x[i] = figure.x;
    }
}

void let_taskbars_drift(World& world, float dt, float wind, float scale) {
    const std::array<Standing, 5> figures = standing_figures(world);
    watch_stillness(world, figures, dt, scale);

    const std::vector<GroundThing> things = ground_things(world);
    std::vector<Obstacle> obstacles;
    std::vector<Trough> troughs;
    std::vector<float> walkers;
    for_each_ground_pile(world, [&](Pile& pile) {
        if (pile.kind != PileKind::Taskbar) return;
        const auto on_pile = [&](float x) { return x >= pile.x0 && x <= pile.x0 + pile.width; };
        // The lists are shared by all piles to reuse their storage, so each pile has to start with
        // them empty.
        obstacles.clear();
        troughs.clear();
        walkers.clear();
        for (const GroundThing& thing : things) {
            if (thing.drift_stop > 0 && on_pile(thing.x)) obstacles.push_back({thing.x, thing.drift_stop});
        }
        for (size_t i = 0; i < figures.size(); ++i) {
            const Standing& figure = figures[i];
            const float still = world.stillness_time[i];
            if (!figure.counts || !on_pile(figure.x)) continue;
            if (still > shading_from) {
                // In a clear wind the hollow lies downwind; in a weak one it lies behind the
                // figure's back.
                const float side = std::fabs(wind) > 8.0f ? std::copysign(1.0f, wind) : -figure.facing;
                // The last value is the hollow's strength: 0 after 1.2 s of standing, 0.5 after
                // 2.7 s and 1 from 4.2 s on.
                troughs.push_back({figure.x + side * figure.lean * scale, figure.half_width * scale,
                                   std::clamp((still - shading_from) / 3.0f, 0.0f, 1.0f)});
            } else if (still < 0.2f && std::fabs(figure.vy) < 4.0f * scale) {
                // Between 0.2 s and 1.2 s of stillness a figure is neither a walker nor a cause of
                // a hollow.
                walkers.push_back(figure.x);
            }
        }
        pile.update_drift(dt, wind, obstacles, troughs, walkers);
    });
}

// Snow that a gust has torn off a window's top.
struct Clump {
    float x = 0;
    float y = 0;
    float number = 0;  // within its window
    WindowHandle window = 0;
};

// The limit holds for the tries in one window and for the clumps of all windows together, so the
// first windows visited can use it up. Columns are picked from a sine of time, handle and try
// number.
void tear_clumps(World& world, WindowHandle window, Pile& pile, float direction, size_t most,
                 std::vector<Clump>& clumps) {
    const size_t columns = pile.heights.size();
    for (size_t t = 0; clumps.size() < most && t < most && columns > 0; ++t) {
        const double angle =
            1.91 * static_cast<double>(t) + 37.3 * world.world_time + 0.013 * static_cast<double>(window);
        const auto k =
            std::min(to_whole<size_t>(std::fabs(std::sin(angle)) * 0.7 * static_cast<double>(columns)), columns - 1);
        // Counts from the upwind end and stays within about 70% of the width. With 100 columns and
        // a sine of 0.5, k is 35: column 35 in a wind to the right, column 64 in one to the left.
        const size_t column = direction > 0 ? k : columns - 1 - k;
        float& height = pile.heights[column];
        if (height <= 2.0f) continue;
        // Takes at most 0.8 and leaves at least 1.5: a height of 5 drops to 4.2, one of 2.1 to
        // 1.5.
        height -= std::min(height - 1.5f, 0.8f);
        pile.unsettled = true;
        clumps.push_back({pile.column_x(column), pile.top_y - height, static_cast<float>(t), window});
    }
}

void blow_away(World& world, const Clump& clump, float i, float direction, float strength) {
    const auto chance = [&](double phase) {
        const double angle =
            91.7 * world.world_time + 3.1 * static_cast<double>(i) + static_cast<double>(clump.number) + phase;
        return std::clamp(0.5f * static_cast<float>(std::sin(angle)) + 0.5f, 0.0f, 1.0f);
    };
    const auto source = static_cast<int64_t>(clump.window);
    const auto add_flake = [&](float x, float y, double phase) {
        Particle flake = spawn_snowflake(1, x, y, false, 0.75f, 1.0f);
        flake.vx = (110.0f * chance(phase) + 110.0f) * direction * strength;
        flake.vy = std::min(flake.vy, 40.0f);
        flake.alpha = std::min(flake.alpha + 0.15f, 0.95f);
        flake.source = source;
        flake.stamp = world.world_time + 1.2;
        world.particles.push_back(flake);
    };
    add_flake(clump.x, clump.y - 3.0f, 0.0);
    add_flake(clump.x - 5.0f * direction, clump.y - 7.0f, 1.37);

    // One value drives both speed and size, so bigger lumps fly faster.
    const float force = chance(2.74);
    Particle lump = make_burst_particle(clump.x - 10.0f * direction, clump.y - 11.0f,
                                        (110.0f * force + 110.0f) * direction * strength * 0.7f,
                                        -(46.0f * force + 24.0f), source, world.world_time + 0.8);
    lump.size = 0.8f * force + 1.2f;
    lump.alpha = 0.85f;
    world.particles.push_back(lump);
}

void settle_window_tops(World& world, const Settings& settings, float dt, float wind) {
    const float strength = settings.wind_style == WindStyle::Gusty ? world.gust : 0.0f;
    const bool blows = strength > 0.3f;
    // Saves up fractions of a clump between steps. At full strength and 0.02 s a step adds 0.42,
    // so the first clump is due on the third step.
    world.blow_off_budget = blows ? world.blow_off_budget + (strength - 0.3f) * dt * 30.0f : 0.0f;
    const auto most = static_cast<size_t>(std::min(std::floor(world.blow_off_budget), 4.0f));
    const float direction = wind < -0.5f ? -1.0f : 1.0f;
    // 0 stands for no window.
    const WindowHandle kept_clear = settings.keep_active_clear ? world.active_window.value_or(0) : 0;

    std::vector<Clump> clumps;
    for (auto& [window, pile] : world.window_piles) {
        pile.update(dt, wind);
        if (blows && window != kept_clear) tear_clumps(world, window, pile, direction, most, clumps);
    }
    // Charged in full even if too little snow was found, so misses do not add up to a later burst.
    world.blow_off_budget -= static_cast<float>(most);
    for (size_t i = 0; i < clumps.size() && world.particles.size() < most_particles; ++i) {
        blow_away(world, clumps[i], static_cast<float>(i), direction, strength);
    }

    const auto active = world.window_piles.find(kept_clear);
    if (active == world.window_piles.end()) return;
    // The fixed part brings thin snow right down to 0, which a proportional loss alone would only
    // approach. At 8 px the loss is 5.6 px/s.
    for (float& height : active->second.heights) height = std::max(height - (0.55f * height + 1.2f) * dt, 0.0f);
    active->second.unsettled = true;
}

}  // namespace

void window_snow_phase(World& world, StepContext& step) {
    const bool wanted = window_snow_wanted(world, step.settings);
    // Fades only on the change from wanted to unwanted, so window_piles_enabled must still hold
    // the last step's answer here.
    if (!wanted && world.window_piles_enabled && world.pile_clear_timer <= 0.0f) fade_window_piles(world);
    world.window_piles_enabled = wanted;

    if (world.pile_clear_timer <= 0.0f) {
        world.pile_clear_forced = false;
    } else if (wanted && !world.pile_clear_forced) {
        // Wanted again in mid-fade: the countdown is dropped and the snow stays at the height it
        // has reached. A forced fade runs on instead.
        world.pile_clear_timer = 0;
    } else {
        fade_snow(world, step.dt);
    }
}

void drift_phase(World& world, StepContext& step) {
    if (!window_snow_wanted(world, step.settings)) return;
    const float wind = step.settings.wind_speed_px();
    // With a scale of 0 the limits for standing still would be 0 too, and nobody could ever pass
    // them.
    let_taskbars_drift(world, step.dt, wind, std::max(world.character_scale, 0.01f));
    settle_window_tops(world, step.settings, step.dt, wind);
}
