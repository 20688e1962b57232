#include "base/random.h"
#include "world/placement.h"
#include "world/queries.h"
#include "world/tick/tick.h"
#include "world/visitors/visits.h"

#include <cmath>

namespace {

bool comes_these_days(const World& world, SantaVisits wanted) {
    if (wanted != SantaVisits::December) return wanted == SantaVisits::Always;
    return world.month == 12 || (world.month == 1 && world.day >= 1 && world.day <= 6);
}

void wait_for_santa(World& world, const TickContext& tick) {
    if (!comes_these_days(world, tick.settings.santa_visits)) return;
    world.santa_timer -= tick.dt;
    if (world.santa_timer > 0) return;
    const SantaVisit& santa = world.santa_visit;
    if (santa.flying || santa.parcel_active || santa.state != SantaCard::None) {
        world.santa_timer = 60;
        return;
    }
    call_santa(world);
    world.santa_timer = 14400 + 7200 * rng_unit();
}

// Whose ground counts: monitors may end at different heights.
float standing_place(const SantaVisit& santa) {
    if (santa.parcel_active) return santa.parcel_x;
    const bool card_is_open = santa.state == SantaCard::Open || santa.state == SantaCard::RowHovered;
    return card_is_open ? santa.card_anchor_x : santa.x;
}

// Where a parcel is seen and doesn't burn.
float landing_place(const World& world, float x) {
    constexpr float half_width = 50;  // of one that sways
    const float place = clear_of_panels(world, x, half_width);
    const Campfire& fire = world.campfire;
    const float reach = half_width + 40 * world.character_scale;
    if (!fire.enabled || std::fabs(place - fire.x) >= reach) return place;
    const float left = fire.x - reach;
    const bool has_room = strip_under(world, left - half_width) == strip_under(world, fire.x);
    return has_room && clear_of_panels(world, left, half_width) == left ? left : fire.x + reach;
}

void fly_santa(World& world, const TickContext& tick) {
    SantaVisit& santa = world.santa_visit;
    santa.drop_x = landing_place(world, santa.drop_x);
    santa.reply_x = landing_place(world, santa.reply_x);
    const float ground = ground_at(world, standing_place(santa));
    if (santa.update(tick.dt, world.world_width, world.world_height, ground, tick.pointer.x, tick.pointer.y,
                     world.strips, world.particles)) {
        world.sound_cues.push_back(SoundCue::Arpeggio);
    }
}

}  // namespace

void santa_phase(World& world, TickContext& tick) {
    wait_for_santa(world, tick);
    fly_santa(world, tick);
}
