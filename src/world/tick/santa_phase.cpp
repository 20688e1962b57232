/*
 * Decides when Santa sets out by himself and steps the visit in progress. A timer in World calls
 * him once it runs out in the permitted season; after that the visit's own update flies him, while
 * this code supplies the ground height and moves landing places to where a parcel can be reached.
 * Places are corrected before the ground is looked up, since the ground depends on them.
 */
#include "base/random.h"
#include "world/placement.h"
#include "world/queries.h"
#include "world/tick/tick.h"
#include "world/visitors/visits.h"

#include <cmath>

namespace {

// December lasts here from 1 December to 6 January. Always is true on any day, and other values
// are false.
bool comes_these_days(const World& world, SantaVisits wanted) {
    if (wanted != SantaVisits::December) return wanted == SantaVisits::Always;
    return world.month == 12 || (world.month == 1 && world.day >= 1 && world.day <= 6);
}

// Out of season the timer stands still and keeps what was left of it.
void wait_for_santa(World& world, const TickContext& tick) {
    if (!comes_these_days(world, tick.settings.santa_visits)) return;
    world.santa_timer -= tick.dt;
    if (world.santa_timer > 0) return;
    const SantaVisit& santa = world.santa_visit;
    if (santa.flying || santa.parcel_active || santa.state != SantaCard::None) {
        // The last visit isn't over, so ask again in a minute.
        world.santa_timer = 60;
        return;
    }
    call_santa(world);
    // Four to six hours: 0.5 from rng_unit() gives 18000 s, or five hours.
    world.santa_timer = 14400 + 7200 * rng_unit();
}

// Whose ground counts: monitors may end at different heights.
float standing_place(const SantaVisit& santa) {
    if (santa.parcel_active) return santa.parcel_x;
    const bool card_is_open = santa.state == SantaCard::Open || santa.state == SantaCard::RowHovered;
    return card_is_open ? santa.card_anchor_x : santa.x;
}

// The nearest place where a parcel is seen and doesn't burn.
float landing_place(const World& world, float x) {
    constexpr float half_width = 50;  // of one that sways
    constexpr float half_card = 142;  // which opens above it, wherever that has drifted
    constexpr float step = 8;
    const float from_fire = half_width + 40 * world.character_scale;
    // Both edges of the card must lie on the same strip as the place itself. clear_of_panels must
    // hand the place back unchanged, and at a character_scale of 1 a burning campfire has to be 90
    // away.
    const auto is_free = [&](float place) {
        const std::optional<size_t> strip = strip_under(world, place);
        return strip && !world.strips[*strip].excluded && strip_under(world, place - half_card) == strip &&
               strip_under(world, place + half_card) == strip && clear_of_panels(world, place, half_width) == place &&
               !(world.campfire.enabled && std::fabs(place - world.campfire.x) < from_fire);
    };
    // Searches outwards in steps of 8, left before right, so the first hit is the nearest within
    // that grid. If nothing is free, x comes back as it was.
    for (float way = 0; way < world.world_width; way += step) {
        for (const float place : {x - way, x + way}) {
            if (is_free(place)) return place;
        }
    }
    return x;
}

void fly_santa(World& world, const TickContext& tick) {
    SantaVisit& santa = world.santa_visit;
    // Repeated until the drop, as panels or the fire may change meanwhile. A place that is still
    // free passes the first probe and stays put.
    if (santa.flying && !santa.dropped) santa.drop_x = landing_place(world, santa.drop_x);
    if (santa.state == SantaCard::Answering) santa.reply_x = landing_place(world, santa.reply_x);
    // Nobody could open it on a monitor that is gone, and no other would come.
    if (santa.parcel_active && (!strip_under(world, santa.parcel_x) || on_dark_strip(world, santa.parcel_x))) {
        santa.parcel_x = landing_place(world, onto_strip(world, santa.parcel_x, 0));
    }
    const float ground = ground_at(world, standing_place(santa));
    if (santa.update(tick.dt, world.world_width, ground, tick.pointer.x, tick.pointer.y, world.particles)) {
        world.sound_cues.push_back(SoundCue::Arpeggio);
    }
}

}  // namespace

void santa_phase(World& world, TickContext& tick) {
    wait_for_santa(world, tick);
    fly_santa(world, tick);
}
