/*
 * Lets the fox react to what it comes across. Meeting the penguin leader takes precedence over the
 * campfire, and a meeting starts a timer that holds off both. The music note is decided separately
 * and may come in the same step, provided no bubble is showing by then.
 */
#include "base/random.h"
#include "world/queries.h"
#include "world/tick/tick.h"
#include "world/unit_frame.h"

#include <algorithm>
#include <cmath>

// The fox greets penguins, sits down by the campfire and hears the music.

namespace {

bool meet_penguins(World& world) {
    const Fox& fox = world.fox;
    const Penguin& leader = world.penguin_leader;
    if (!leader.active || leader.held || !fox.is_free()) return false;
    const float scale = unit_scale(world);
    const float fox_y = feet_on_line(world, fox.x, fox.y);
    // At scale 1 they meet when less than 42 px apart and with feet less than 32 px apart in
    // height, so a fox on a window does not greet penguins far below.
    if (!(std::fabs(fox.x - leader.x) < 42.0f * scale)) return false;
    if (!(std::fabs(fox_y - feet_on_line(world, leader.x, leader.y)) < 32.0f * scale)) return false;
    // For 7.5 seconds no new greeting starts, though the two may still stand together.
    world.fox_plans.meet_timer = 7.5f;
    world.particles.push_back(spawn_heart((fox.x + leader.x) / 2.0f, fox_y - 42.0f * scale));
    add_bubble(world.bubbles, fox.x, fox_y - 58.0f * scale, 2.6f, BubbleIcon::Heart);
    world.sound_cues.push_back(SoundCue::Pip);
    return true;
}

void sit_by_campfire(World& world) {
    Fox& fox = world.fox;
    const Campfire& fire = world.campfire;
    if (!fire.enabled || !fox.is_free() || fox.ride || fox.state != FoxState::Wander) return;
    const float scale = unit_scale(world);
    const float distance = std::fabs(fox.x - fire.x);
    // The fox lies down in a ring around the fire: at scale 1, 60 px away will do, while 30 is too
    // close and 92 too far.
    if (!(distance >= 44.0f * scale && distance < 92.0f * scale)) return;
    const float ground = strip_ground_y(world, fox.x);
    if (!(std::fabs(ground - strip_ground_y(world, fire.x)) < 24.0f * scale)) return;
    // The chance is taken once per step, whatever its length, so more steps per second bring it
    // about sooner.
    if (rng_unit() >= 0.012f) return;
    fox.facing = fire.x < fox.x ? -1.0f : 1.0f;
    fox.state = FoxState::LieAwake;
    fox.state_time = 5.5f;
    if (world.bubbles.size() <= 3) {
        add_bubble(world.bubbles, fox.x, ground - 56.0f * scale, 2.8f, BubbleIcon::Mug);
    }
}

}  // namespace

void fox_meeting_phase(World& world, TickContext& tick) {
    // This runs down even while the fox is absent.
    world.fox_plans.meet_timer = std::max(world.fox_plans.meet_timer - tick.dt, 0.0f);
    if (!world.fox.present) return;
    if (world.fox_plans.meet_timer <= 0.0f && !meet_penguins(world)) sit_by_campfire(world);

    const bool loud = tick.settings.music_sync && world.music_level > 0.42f;
    if (loud && world.bubbles.empty() && rng_unit() < 0.008f) {
        const float top = feet_on_line(world, world.fox.x, world.fox.y) - 58.0f * unit_scale(world);
        add_bubble(world.bubbles, world.fox.x, top, 2.4f, BubbleIcon::Note);
    }
}
