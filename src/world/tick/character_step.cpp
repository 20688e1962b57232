/*
 * Takes everything that lives on the desktop through one frame. The steps work on the same world
 * one after another, so each sees what those before it have changed, and their order matters.
 * Visitors move first, then companions with their scenes and plays, then snow and ambient guests.
 */
#include "world/queries.h"
#include "world/tick/visitor_steps.h"
#include "world/visitors/visits.h"

void World::update_characters(float dt, const std::vector<SurfaceSpan>& window_tops, float pointer_x, float pointer_y,
                              const Settings& settings) {
    StepContext step{settings, window_tops, dt, {pointer_x, pointer_y}};

    schedule_visits(*this, dt, settings);
    flee_from_snowplow(*this);
    step_penguins(*this, step);
    step_snowplow(*this, step);
    step_train(*this, step);
    fishing_spot.update(dt, ground_at(*this, fishing_spot.x));

    // Applied before the companions' phases, so that a changed setting holds for them in this same
    // frame.
    apply_settings(*this, settings);
    greeting_phase(*this, step);
    red_dot_phase(*this, step);
    spacing_phase(*this, step);
    companion_phase(*this, step);
    run_scene_step(*this, dt, settings);
    campfire_phase(*this, step);
    encounter_phase(*this, step);
    group_play_phase(*this, step);
    treat_phase(*this, step);
    separation_phase(*this, step);
    clearance_phase(*this, step);
    // Whoever was told to do something else turns to it from the pose that the last frame has shown.
    pose_phase(*this, step);

    window_snow_phase(*this, step);
    drift_phase(*this, step);
    step_yeti(*this, step);
    ambient_visits(*this, dt, settings);
    space_bubbles(*this);
}
