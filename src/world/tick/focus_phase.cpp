/*
 * Counts the focus timer down and, in the step that brings it to zero, holds one celebration with
 * sound, fireworks, penguins, hearts and confetti. While time remains, an hourglass may appear
 * above the fox at random if no other bubble is showing. The effects go into lists in the world
 * that other phases use too.
 */
#include "base/num.h"
#include "base/random.h"
#include "world/queries.h"
#include "world/tick/tick.h"
#include "world/unit_frame.h"
#include "world/visitors/visits.h"

#include <algorithm>
#include <cmath>

// The focus timer, and the party at its end.

namespace {

float fox_ground(const World& world) {
    return feet_on_line(world, world.fox.x, world.fox.y);
}

void ring_of_confetti(World& world) {
    constexpr int count = 10;
    const float scale = unit_scale(world);
    const float y = fox_ground(world) - 24 * scale;
    // The sparkle list is shared and capped: with room for two more, the ring ends after two
    // pieces.
    for (int i = 0; i < count && world.wand_sparkles.size() < most_wand_sparkles; ++i) {
        const float angle = two_pi * static_cast<float>(i) / count;
        const Vec2 out{std::cos(angle), std::sin(angle)};
        WandSparkle confetti;
        confetti.x = world.fox.x + 14 * scale * out.x;
        confetti.y = y + 10 * scale * out.y;
        confetti.vx = 52 * out.x;
        // The pieces fly outwards in a flattened ring, and the -38 lifts it as a whole. The first,
        // at angle 0, starts 14 units right of the fox with a velocity of (52, -38).
        confetti.vy = 34 * out.y - 38;
        confetti.angle = angle;
        confetti.life = 0.95f;
        confetti.size = 5.5f;
        confetti.kind = static_cast<WandSparkleKind>(i % 3);
        world.wand_sparkles.push_back(confetti);
    }
}

// The work is done: fireworks, penguins and happy companions.
void celebrate(World& world) {
    const float scale = unit_scale(world);
    world.sound_cues.push_back(SoundCue::Arpeggio);
    world.fireworks_show.launch_cascade(world.world_width, world.world_height);
    if (!world.penguin_leader.family_active()) send_penguins(world);
    if (world.fox.present) {
        const float ground = fox_ground(world);
        add_bubble(world.bubbles, world.fox.x, ground - 58 * scale, 3, BubbleIcon::Heart);
        world.particles.push_back(spawn_heart(world.fox.x, ground - 36 * scale));
    }
    for (Pet& pet : world.companions) {
        if (!pet.active) continue;
        // A carried or busy companion keeps its expression and emote but still gets the heart
        // below.
        if (!pet.carried && !pet.busy()) {
            pet.held_expression = Mood::InLove;
            pet.expression_hold = 1.4f;
            pet.show_emote(EmoteKind::Heart, 0, 2.4f);
        }
        const float feet = pet.feet_y(strip_ground_y(world, pet.x));
        world.particles.push_back(spawn_heart(pet.x, feet - 28 * scale));
    }
    ring_of_confetti(world);
}

}  // namespace

void focus_phase(World& world, TickContext& tick) {
    // Zero means that no timer is running, so the party cannot repeat in later steps.
    if (!(world.focus.remaining > 0)) return;
    world.focus.remaining = std::max(world.focus.remaining - tick.dt, 0.0f);
    if (world.focus.remaining <= 0) {
        celebrate(world);
    } else if (rng_unit() < 0.002f && world.bubbles.empty() && world.fox.present) {
        const float y = fox_ground(world) - 58 * unit_scale(world);
        add_bubble(world.bubbles, world.fox.x, y, 2.6f, BubbleIcon::Hourglass);
    }
}
