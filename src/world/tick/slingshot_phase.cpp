/*
 * Moves the string of lights and runs the slingshot with its target game. The toy is first put in
 * place, by the pointer or by a search for free ground, and then played in small steps of time,
 * because hits are tested between the steps. The game reports through flags and a sound list on
 * the toy, which are passed on to World and cleared in the same tick.
 */
#include "base/num.h"
#include "base/vectors.h"
#include "world/placement.h"
#include "world/queries.h"
#include "world/signs.h"
#include "world/tick/tick.h"
#include "world/unit_frame.h"
#include "world/visitors/visits.h"

#include <algorithm>
#include <cmath>
#include <utility>

// Fairy lights and slingshot.

namespace {

// The wind moves them, and they give way to the pointer.
void sway_lights(World& world, const TickContext& tick) {
    FairyString& lights = world.fairy_string;
    const LightString string = light_string(world, tick.ledges);
    const size_t count = lights.sway.size();
    lights.time += static_cast<double>(tick.dt);
    for (size_t i = 0; i < count; ++i) {
        float& sway = lights.sway[i];
        float& speed = lights.sway_speed[i];
        // Bulbs sit in the middle of equal shares of the string: four of them at 0.125, 0.375,
        // 0.625 and 0.875.
        const Vec2 bulb = string.at((static_cast<float>(i) + 0.5f) / static_cast<float>(count)) + Vec2{sway, 0};
        if (length_of(tick.pointer - bulb) < 38) speed += (tick.pointer.x >= bulb.x ? -195 : 195) * tick.dt;
        // The offset of 0.6 per bulb lets the swing travel along the string instead of moving all
        // bulbs together.
        const auto breeze = static_cast<float>(std::sin(0.6 * static_cast<double>(i) + 1.4 * lights.time));
        // A damped spring. It pulls towards the breeze plus a lean from the wind: with wind_base
        // at 40 the bulb swings around 1.4, by up to 1.8 to either side.
        speed += (-3.8f * speed + 26 * (1.8f * breeze + 0.035f * tick.wind_base - sway)) * tick.dt;
        sway = clamp_to(sway + speed * tick.dt, -18, 18);
    }
}

// Slingshot.

constexpr float half_width = 32;  // it doesn't grow with the figures

// Clearing placed and user_placed makes find_place look for a fresh spot when the toy is switched
// on again.
void pack_up(World& world) {
    Slingshot& toy = world.slingshot;
    world.slingshot.placed = false;
    toy.carried = toy.put_away = toy.user_placed = false;
}

void carry(World& world, Vec2 pointer) {
    const StripFrame strip = strip_frame(world, nearest_strip(world, pointer.x));
    // On a strip too narrow for both margins, the upper bound falls back to low, so the range
    // stays valid.
    const float low = strip.left + slingshot_margin;
    world.slingshot.anchor_x =
        clamp_to(pointer.x + world.slingshot.grab_dx, low, std::max(strip.left + strip.width - slingshot_margin, low));
}

// Without what is soon gone: single snowballs, the things of a scene and panels, of which the settings are one.
std::vector<Obstacle> lasting_neighbours(const World& world) {
    std::vector<Obstacle> neighbours;
    for (const GroundThing& thing : ground_things(world)) {
        const bool lasts = thing.body > 0 && thing.kind != GroundThingKind::Panel;
        // The slingshot itself must be left out, or it would stand in its own way.
        if (lasts && thing.kind != GroundThingKind::Slingshot) neighbours.push_back({thing.x, thing.room});
    }
    return neighbours;
}

// Keeps the present spot while pellets exist or something is held, so the toy doesn't jump during
// play. Otherwise it moves only if its strip is dark or the ground there is no longer free.
void find_place(World& world) {
    Slingshot& toy = world.slingshot;
    const auto stands_well = [&] {
        if (!toy.pellets.empty() || anything_held(world)) return true;
        const size_t strip = nearest_strip(world, toy.anchor_x);
        return !on_dark_strip(world, toy.anchor_x) &&
               ground_spot_free(world, strip, toy.anchor_x, half_width, lasting_neighbours(world));
    };
    if (world.slingshot.placed && stands_well()) return;
    const size_t strip = first_open_strip(world);
    const auto [left, width, ground] = strip_frame(world, strip);
    const float icons = icon_band_on(world, strip);
    // The wishes for a strip from 0 to 1000 with 100 of icons are 146, 280 and 720.
    toy.anchor_x = place_on_strip(world, strip, {left + icons + 46, left + 0.28f * width, left + 0.72f * width},
                                  half_width, GroundThingKind::Slingshot);
    world.slingshot.placed = true;
}

// Aiming goes before carrying, and both before the search. A toy the user has placed is left where
// it is.
void place_slingshot(World& world, const TickContext& tick) {
    Slingshot& toy = world.slingshot;
    toy.enabled = tick.settings.slingshot_on;
    if (!toy.enabled) {
        pack_up(world);
    } else if (toy.aiming) {
        pull_pouch(toy, tick.pointer);
    } else if (toy.carried) {
        carry(world, tick.pointer);
    } else if (!toy.user_placed) {
        find_place(world);
    }
}

// So many steps that no pellet jumps over anything.
int steps_of_flight(const Slingshot& toy, float dt) {
    constexpr float longest_way = 20;
    constexpr int most_steps = 40;
    float fastest = 0;
    for (const Pellet& pellet : toy.pellets) fastest = std::max(fastest, length_of({pellet.vx, pellet.vy}));
    // At 2500 px/s and a dt of 0.016 the way is 40, which makes 3 steps of about 13 each. The cap
    // bounds the work; beyond it the steps grow longer.
    return std::min(to_whole<int>(fastest * dt / longest_way) + 1, most_steps);
}

// Also runs while the toy is switched off. Needs at least one strip, as the nearest one is indexed
// directly.
void play(World& world, float dt) {
    Slingshot& toy = world.slingshot;
    const int steps = steps_of_flight(toy, dt);
    const float ground = ground_at(world, toy.anchor_x);
    const MonitorStrip& strip = world.strips[nearest_strip(world, toy.anchor_x)];
    toy.targets_x = (strip.x0 + strip.x1) / 2;
    toy.targets_y = strip.y0;
    for (int i = 0; i < steps; ++i) {
        if (update_target_game(toy, dt / static_cast<float>(steps), world.world_width, ground, world.particles)) {
            world.sound_cues.push_back(SoundCue::Arpeggio);
            add_saturating(world.targets_hit, 1);
        }
        hit_pellets(world);
    }
    // Asked after the steps and reset in the same go, so one request calls Santa once.
    if (std::exchange(toy.santa_request, false)) call_santa(world);
    world.sound_cues.insert(world.sound_cues.end(), toy.sound_cues.begin(), toy.sound_cues.end());
    // Without this the same sounds would be queued again on the next tick.
    toy.sound_cues.clear();
}

}  // namespace

void slingshot_phase(World& world, TickContext& tick) {
    world.swirl_timer = std::max(world.swirl_timer - tick.dt, 0.0f);
    if (tick.settings.fairy_lights) sway_lights(world, tick);
    place_slingshot(world, tick);
    play(world, tick.dt);
}
