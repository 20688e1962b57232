/*
 * Ages footprints and ripples, adds new ones and then steps the snow lumps. Prints come at
 * intervals from whoever is walking at that moment, with a Walker as the common form of fox, pets
 * and penguins; ripples come by chance while it rains. Both lists are capped, and old entries go
 * before new ones are added.
 */
#include "base/num.h"
#include "base/random.h"
#include "world/queries.h"
#include "world/tick/tick.h"
#include "world/unit_frame.h"

#include <algorithm>
#include <cmath>

// What feet, rain and broken snowmen leave on the ground.

namespace {

struct Walker {
    float x = 0;
    float y = 0;  // feet; 0 or less = on the ground
    std::optional<WindowHandle> window;
    bool paw = false;
    float reach = 0;  // how far its feet may be from the snow
};

// The print is set by the depth, with y growing downwards. Snow 10 px deep puts it 2.5 px below
// the surface, 20 px deep 3.2 px, the most; in shallow snow it lies 0.8 px above. At the cap new
// prints are dropped, not old ones.
void leave_print(World& world, const Walker& walker) {
    constexpr size_t most_prints = 140;
    if (world.footprints.size() >= most_prints) return;
    const SurfaceKind surface = walker.window ? SurfaceKind::WindowTop : SurfaceKind::Ground;
    const std::optional<SnowDepth> snow = snow_depth_at(world, walker.x, surface, walker.window.value_or(0));
    // Feet too far from the snow leave nothing, as in a leap. A height of 0 or less skips this
    // test.
    if (!snow || (walker.y > 0 && !(std::fabs(walker.y - snow->surface_y) < walker.reach))) return;
    // In deep snow a foot sinks in.
    const float y = snow->depth < 4.5f
                        ? snow->surface_y - 0.8f
                        : std::min(snow->surface_y + clamp_to(0.25f * snow->depth, 1.6f, 3.2f), snow->top_y - 1.5f);
    world.footprints.push_back({.x = walker.x, .y = y, .paw = walker.paw, .on_ground = !walker.window});
}

bool leaves_paw_prints(Species species) {
    return build_of(species) != PetBuild::Bird;
}

void leave_prints(World& world) {
    const float scale = unit_scale(world);
    const Fox& fox = world.fox;
    // This relies on the order of FoxState: the states before Idle, Wander among them, leave
    // prints.
    if (fox.is_free() && fox.state < FoxState::Idle) leave_print(world, {fox.x, fox.y, fox.ride, true, 6 * scale});
    for (const Pet& pet : world.companions) {
        const bool walks =
            pet.action == PetAction::Walk || pet.action == PetAction::Sliding || std::fabs(pet.vx) > 14 * scale;
        if (!pet.active || pet.carried || pet.busy() || !walks) continue;
        leave_print(world, {pet.x, pet.y, pet.perch, leaves_paw_prints(pet.species), 5 * scale});
    }
    const Penguin& leader = world.penguin_leader;
    // Penguins pass 0 as their height, so they need no reach.
    if (leader.active && !leader.held) leave_print(world, {leader.x, 0, leader.window});
    for (const Penguin& chick : leader.followers) {
        if (chick.active) leave_print(world, {chick.x, 0, chick.window});
    }
}

void step_prints(World& world, float dt) {
    constexpr float interval = 0.18f;
    for (Footprint& print : world.footprints) print.age += dt;
    drop_old_footprints(world);
    world.footprint_timer += dt;
    if (world.footprint_timer < interval) return;
    // Starts from zero instead of carrying the rest over, so a long tick leaves one set of prints
    // and not several.
    world.footprint_timer = 0;
    leave_prints(world);
}

void step_ripples(World& world, float dt) {
    constexpr size_t enough_ripples = 36;
    // The condition ages the ripple as well, once per call.
    std::erase_if(world.ripples, [dt](Ripple& ripple) { return (ripple.age += dt) >= ripple.life; });
    if (world.weather_effect != WeatherEffect::Rain || world.ripples.size() >= enough_ripples) return;
    if (rng_unit() >= 0.14f) return;
    const std::vector<size_t> wet = strips_with_effects(world.strips);
    const size_t choice = wet.empty() ? 0 : wet[static_cast<size_t>(rng_index(static_cast<int>(wet.size())))];
    const MonitorStrip& strip = world.strips[choice];
    const float left = strip.x0 + 20;
    // On a very narrow monitor the right end still lies 20 px beyond the left one.
    const float right = std::max(strip.x1 - 20, strip.x0 + 40);
    world.ripples.push_back({rng_between(left, right), strip.ground - 1.5f, 0, 0.25f});
}

}  // namespace

void ground_mark_phase(World& world, TickContext& tick) {
    step_prints(world, tick.dt);
    step_ripples(world, tick.dt);
    step_snow_lumps(world, tick.dt);
}
