/*
 * Decides when visitors come without being called. Two clocks run side by side: schedule_visits
 * counts down to the penguins or the snowplow chosen in the settings, and ambient_visits to the
 * small scenes of story mode. Both give way while visitor_on_screen holds, but differently: the
 * first countdown stands still, whereas the ambient timer runs out and then waits at zero for a
 * free frame. Both expect to be called regularly with the time passed in seconds.
 */
#include "world/visitors/visits.h"

#include "base/num.h"
#include "base/random.h"
#include "world/placement.h"
#include "world/queries.h"
#include "world/unit_frame.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace {

constexpr float deep_snow = 22;       // px on average: a plow is wanted
constexpr float urgent_visit = 12;    // s
constexpr double settling_time = 45;  // s after the start that the desktop has to itself

bool is_deep(const Pile& pile) {
    // Compares totals and so needs no division: a pile of 100 columns is deep above 2200.
    return pile.snow() > deep_snow * static_cast<float>(std::max<size_t>(pile.heights.size(), 1));
}

bool plow_is_wanted(const World& world) {
    for (size_t i = 0; i < world.strips.size(); ++i) {
        const Pile* pile = strip_pile(world, i);
        if (!world.strips[i].excluded && pile && is_deep(*pile)) return true;
    }
    // One deep monitor is enough, but it takes two windows worth plowing.
    return std::count_if(world.windows.begin(), world.windows.end(),
                         [&](const WindowRect& window) { return is_worth_plowing(world, window); }) >= 2;
}

void send_visitor(World& world, const Settings& settings) {
    const bool plow_is_ready = world.plow_cooldown <= 0;
    switch (settings.visitor) {
        case VisitorMode::Off:
            break;
        case VisitorMode::Penguins:
            send_penguins(world);
            break;
        case VisitorMode::Snowplow:
            if (plow_is_ready) {
                start_snowplow(world);
            } else {
                // Replaces the interval that schedule_visits has just set, so the next try falls
                // when the plow is ready. This is why the countdown must be set before the call.
                world.visit_countdown = world.plow_cooldown;
            }
            break;
        case VisitorMode::Both:
            if (world.plow_next && plow_is_ready) {
                start_snowplow(world);
                world.plow_next = false;
            } else {
                // Also taken when it is the plow's turn but it is not ready; plow_next stays true
                // and the plow keeps its turn.
                send_penguins(world);
                world.plow_next = true;
            }
            break;
    }
}

// Somebody has left a rod and a hole in the ice.
void start_ice_fishing(World& world) {
    const size_t strip_number = visitor_strip(world, VisitorStrip::Yeti);
    const StripFrame strip = strip_frame(world, strip_number);
    const float scale = unit_scale(world);
    FishingSpot& spot = world.fishing_spot;
    spot = {};
    open_fishing_spot(spot, strip.width / scale, ground_at(world, world.yeti.x) / scale);
    // The spot is opened in unscaled units, so it must be scaled before it is shifted. The other
    // way round, a left edge of 1920 would become 3840 at scale 2.
    spot.rescale(scale);
    spot.shift_x(strip.left);
    spot.x = place_on_strip(world, strip_number, {spot.x, strip.left + strip.width / 2}, 44 * scale,
                            GroundThingKind::FishingSpot);
    world.visitor_strips[VisitorStrip::FishingSpot] = strip_number;
}

using Visit = void (*)(World&);
constexpr std::array<Visit, 6> visits_with_yeti{summon_yeti,          start_train,   start_ice_fishing,
                                                start_showcase_visit, send_penguins, summon_yeti};
constexpr std::array<Visit, 3> visits_without_yeti{start_train, start_ice_fishing, send_penguins};

}  // namespace

float seconds_between_visits(VisitFrequency frequency) {
    switch (frequency) {
        case VisitFrequency::EveryMinute:
            return 60;
        case VisitFrequency::Every5Minutes:
            return 300;
        case VisitFrequency::Every15Minutes:
            break;
    }
    return 900;
}

bool visitor_on_screen(const World& world) {
    return world.penguin_leader.family_active() || world.snowplow.active || world.train.active ||
           world.fishing_spot.active || world.santa_visit.flying;
}

float visitor_ground_y(const World& world, size_t visitor, float x) {
    return ground_on(world, visitor_strip(world, visitor), x);
}

void schedule_visits(World& world, float dt, const Settings& settings) {
    // Stands before the early return, so the plow's rest also runs down with visits off or while
    // others are here.
    if (!world.snowplow.active) world.plow_cooldown = std::max(world.plow_cooldown - dt, 0.0f);
    if (settings.visitor == VisitorMode::Off || visitor_on_screen(world)) return;

    world.visit_countdown -= dt;
    if (settings.season == WeatherEffect::Snow && world.plow_cooldown <= 0 && world.visit_countdown > urgent_visit &&
        plow_is_wanted(world)) {
        // Shortens a long wait once. From 300 s it drops to 12, and the test above then fails, so
        // the countdown can run out.
        world.visit_countdown = urgent_visit;
    }
    if (world.visit_countdown > 0) return;
    world.visit_countdown = seconds_between_visits(settings.visit_freq);
    send_visitor(world, settings);
}

void ambient_visits(World& world, float dt, const Settings& settings) {
    if (!settings.story_mode) return;
    world.ambient_timer -= dt;
    if (world.ambient_timer > 0) return;
    if (world.world_time < settling_time || world.scene_director.running() || visitor_on_screen(world)) {
        // Holding it at zero makes the scene start in the first free frame.
        world.ambient_timer = 0;
        return;
    }
    world.ambient_timer = 60 + 90 * rng_unit();

    if (settings.season != WeatherEffect::Snow) {
        const StripFrame strip = strip_frame(world, visitor_strip(world, VisitorStrip::Yeti));
        weather_moment_step(world, settings, strip.left, strip.width, ground_at(world, world.yeti.x));
        return;
    }
    // Both tables share the counter. Turn 4 sends penguins with the yeti on; with him off, 4 % 3 =
    // 1 is ice fishing.
    const size_t turn = world.ambient_counter++;
    if (settings.yeti_on) {
        visits_with_yeti[turn % visits_with_yeti.size()](world);
    } else {
        visits_without_yeti[turn % visits_without_yeti.size()](world);
    }
}
