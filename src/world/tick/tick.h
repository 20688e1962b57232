#pragma once

#include "world/world.h"

#include <optional>
#include <vector>

// What the phases of one tick share.
struct TickContext {
    const Settings& settings;
    const std::vector<WindowRect>& frame_windows;  // as given, topmost first
    bool taskbar_present = false;
    float taskbar_top = 0;
    float dt = 0;  // above 0, at most 0.25
    bool reduced_motion = false;
    Vec2 pointer{};       // -500 for a coordinate that isn't finite
    float wind_base = 0;  // the wind for nearly everything, px/s
    float wind_noise = 0;
    float wind = 0;           // both: moves the flakes only
    float flow_strength = 0;  // of the air round the pointer
    float flow_gain = 0;
    Rect outer{};                                  // box round all strips
    size_t falling_count = 0;                      // weather particles still falling
    std::optional<SnowmanRef> featured_snowman{};  // calm and near the fox
    std::vector<SurfaceSpan> ledges{};             // of the fairy lights, highest first
    std::vector<SurfaceSpan> window_tops{};        // ice ledges behind them
};

// What the phases of one character step share.
struct StepContext {
    const Settings& settings;
    const std::vector<SurfaceSpan>& window_tops;  // ice ledges behind them
    float dt = 0;
    Vec2 pointer;
};

// In the order of `World::update`.
void icon_phase(World& world, TickContext& tick);
void window_pass(World& world, TickContext& tick);
void follow_moved_windows(World& world, const TickContext& tick);  // between two passes
void particle_phase(World& world, TickContext& tick);
void population_phase(World& world, TickContext& tick);
void snow_phase(World& world, TickContext& tick);  // in Snow only
void leaf_phase(World& world, TickContext& tick);  // in Sakura and Autumn
void rain_phase(World& world, TickContext& tick);  // in Rain
void give_back_memory(World& world);
void frost_phase(World& world, TickContext& tick);
void snowman_phase(World& world, TickContext& tick);
void fox_phase(World& world, TickContext& tick);
void slingshot_phase(World& world, TickContext& tick);
void santa_phase(World& world, TickContext& tick);
void tree_phase(World& world, TickContext& tick);
void tip_phase(World& world, TickContext& tick);
void desk_toy_phase(World& world, TickContext& tick);
void wand_phase(World& world, TickContext& tick);
void focus_phase(World& world, TickContext& tick);
void character_phase(World& world, TickContext& tick);  // calls the character step
void glass_phase(World& world, TickContext& tick);
void ice_brush_phase(World& world, TickContext& tick);
void ground_mark_phase(World& world, TickContext& tick);
void wobble_snowmen(World& world, float dt);
void sky_phase(World& world, TickContext& tick);
void fox_meeting_phase(World& world, TickContext& tick);
void firework_phase(World& world, TickContext& tick);

// Of `World::update_characters`.
void red_dot_phase(World& world, StepContext& step);
void companion_phase(World& world, StepContext& step);
void group_play_phase(World& world, StepContext& step);
void pose_phase(World& world, const StepContext& step);
void treat_phase(World& world, StepContext& step);
void separation_phase(World& world, StepContext& step);
void clearance_phase(World& world, StepContext& step);
void greeting_phase(World& world, StepContext& step);
void spacing_phase(World& world, StepContext& step);
void campfire_phase(World& world, StepContext& step);
void encounter_phase(World& world, StepContext& step);
void window_snow_phase(World& world, StepContext& step);
void drift_phase(World& world, StepContext& step);
