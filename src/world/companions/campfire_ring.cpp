/*
 * Seats companions around the fire, one step at a time. `campfire_phase` first gathers what stands
 * near the fire into one Ring, then takes the companions in list order: their clocks run on, and
 * `gather` walks each to a seat, lets it stay where it is or releases it. That Ring is shared and
 * grows on the way: whoever gets a place adds it to `taken`, so `find_seat` no longer offers it to
 * those later in the list. What must last from step to step, the two clocks and whether it is
 * walking, is kept in the guest with the companion's index.
 */
#include "base/num.h"
#include "base/random.h"
#include "world/companions/behaviour.h"
#include "world/companions/spacing.h"
#include "world/ground_things.h"
#include "world/queries.h"
#include "world/tick/tick.h"
#include "world/unit_frame.h"

#include <algorithm>
#include <cmath>

// Around the campfire there is a ring of seats. Companions sit down there for a while, warm themselves and go again.

namespace {

constexpr float seat_width = 34;    // unit px to each side
constexpr float seated = 4;         // s, as long as nothing else comes up
constexpr float pause = 12;         // s until the next sitting
constexpr float nearest_seat = 50;  // unit px from the fire
constexpr float ring_outer = 68;
constexpr float near_fire = 86;
constexpr float slimmest = 15;  // half-width of a companion
constexpr float walking_speed = 110;

struct Seat {
    float x = 0;
    float side = 1;  // of the fire
};

// The fire, the ground beside it and who is there already.
struct Ring {
    float fire_x = 0;
    float fire_y = 0;
    float low = 0;
    float high = 0;
    float scale = 1;
    std::vector<Obstacle> taken{};

    void take(float x, float half_width) { taken.push_back({x, half_width * scale}); }

    // Two sitters need 34 + 34 = 68 unit px between them. The places at 50 and 122 are 72 apart,
    // so both can be filled.
    bool is_free(float x) const {
        return std::none_of(taken.begin(), taken.end(), [&](const Obstacle& other) {
            return std::fabs(x - other.x) < other.half_width + seat_width * scale;
        });
    }

    std::optional<Seat> find_seat(float side) const {
        // Near before far, and its own side before the other: with the fire at 600, scale 1 and
        // side 1 it tries 650, 550, 722 and 478.
        for (const float way : {nearest_seat, -nearest_seat, 122.0f, -122.0f}) {
            const float x = fire_x + way * scale * side;
            if (x >= low && x <= high && is_free(x)) return Seat{x, x < fire_x ? -1.0f : 1.0f};
        }
        return std::nullopt;
    }

    // Out of the fire, whoever sits there; not into a snowman, or it would be sent back.
    Seat way_out(float side) const {
        const auto place = [this](float to) { return fire_x + nearest_seat * scale * to; };
        const auto has_room = [&](float to) { return place(to) >= low && place(to) <= high; };
        // Changes sides just when that helps; with room on neither it keeps the wanted one, even
        // outside `low` and `high`.
        if (!has_room(side) && has_room(-side)) side = -side;
        return {place(side), side};
    }
};

Ring find_ring(const World& world) {
    Ring ring{.fire_x = world.campfire.x, .scale = unit_scale(world)};
    ring.fire_y = ground_at(world, ring.fire_x);
    const size_t strip_number = nearest_strip(world, ring.fire_x);
    const StripFrame strip = strip_frame(world, strip_number);
    const float edge = pet_left_end * ring.scale;
    ring.high = strip.left + strip.width - edge;
    ring.low = strip.left + icon_band_on(world, strip_number) + edge;
    const bool among_icons = ring.fire_x - nearest_seat * ring.scale < ring.low;  // and so are its seats
    // On a strip from 0 with 200 px of icons, a fire at 280 would have its left seat at 230, short
    // of `low` at 236; then the icons are ignored and `low` becomes 36. Limiting it by `high`
    // keeps the range from turning over here on a narrow strip.
    if (among_icons) ring.low = std::min(strip.left + edge, ring.high);

    const float reach = 120 * ring.scale;
    if (world.yeti.active && std::fabs(world.yeti.x - ring.fire_x) < reach) ring.take(world.yeti.x, 48);
    if (world.fox.present && std::fabs(world.fox.x - ring.fire_x) < reach) ring.take(world.fox.x, 38);
    for (const Pet& pet : world.companions) {
        // `gather` gives busy companions no place, so theirs is taken beforehand.
        if (pet.active && pet.busy() && !pet.perch) ring.take(pet.x, seat_width);
    }
    for (const GroundThing& thing : ground_things(world)) {
        if (thing.body <= 0 || thing.cosy) continue;
        ring.taken.push_back({thing.x, thing.body});
        // The ground beside the fire ends there.
        const float room = thing.body + slimmest * ring.scale;
        // With the fire at 600, scale 1 and a body of 12 at 520, `low` rises to 520 + 12 + 15 =
        // 547. The place at 550 is then still in range for `way_out`, though `find_seat` refuses
        // it, as 30 is less than 12 + 34.
        if (thing.x < ring.fire_x) {
            ring.low = std::max(ring.low, thing.x + room);
        } else {
            ring.high = std::min(ring.high, thing.x - room);
        }
    }
    return ring;
}

// One clock runs at a time: 4 s of sitting, then 12 s of rest. A sitting that `gather` cuts short
// sets no new rest.
void pass_time(CampfireGuest& guest, float dt) {
    if (guest.seat_time > 0) {
        guest.seat_time = std::max(guest.seat_time - dt, 0.0f);
        if (guest.seat_time <= 0) guest.rest_time = pause;
    } else {
        guest.rest_time = std::max(guest.rest_time - dt, 0.0f);
    }
}

void warm_itself(Pet& pet, const Ring& ring, float facing) {
    pet.facing = facing;
    pet.vx = 0;
    pet.action = PetAction::Attend;
    pet.mood = Mood::Content;
    pet.look_at = Vec2{ring.fire_x, ring.fire_y - 14};
}

void go_to_seat(Pet& pet, const Seat& seat, Ring& ring, CampfireGuest& guest, bool in_fire, float dt) {
    const float way = seat.x - pet.x;
    const float side = way >= 0 ? 1.0f : -1.0f;
    // Behind somebody it goes at their pace, or waits until they move on; but not in the fire.
    constexpr float slowest = 10;
    const float room = in_fire ? std::fabs(way) : (free_way(pet, side) - least_way) * ring.scale;
    // At 35 frames a second a full step is 110 / 35 = 3.1 px. With less than 0.3 px of room, or a
    // negative one, it stands still but keeps `walking`, so that `gather` goes on looking for a
    // seat for it.
    const float step = std::min({walking_speed * dt, std::fabs(way), room});
    if (std::fabs(way) > 3 && step < slowest * dt) {
        pet.vx = 0;
        pet.action = PetAction::Stand;
        guest.walking = true;
    } else if (std::fabs(way) > 3) {
        pet.clear_play();
        pet.facing = side;
        pet.action = PetAction::Walk;
        pet.vx = 0;
        pet.x += side * step;
        pet.anim_clock = wrap_phase(pet.anim_clock + 7.5f * dt);
        guest.walking = true;
    } else {
        pet.x = seat.x;
        pet.interjection_cooldown = std::max(pet.interjection_cooldown, seated);
        warm_itself(pet, ring, -seat.side);
        guest.seat_time = seated;
        guest.walking = false;
    }
    // Reserved from the first step of the way on, and also while it waits.
    ring.take(seat.x, seat_width);
}

void stay_in_ring(Pet& pet, Ring& ring, CampfireGuest& guest) {
    guest.walking = false;
    ring.take(pet.x, seat_width);
    // Relies on the order of PetAction: LieAwake and what comes after it aren't interrupted for a
    // sitting.
    if (guest.rest_time <= 0 && pet.action < PetAction::LieAwake && !(guest.seat_time > 0)) guest.seat_time = seated;
    if (!(guest.seat_time > 0)) return;
    warm_itself(pet, ring, ring.fire_x >= pet.x ? 1.0f : -1.0f);
    if (pet.emote_kind == EmoteKind::None && rng_unit() < 0.008f) pet.show_emote(EmoteKind::Heart, 0, 2);
}

void gather(const World& world, Pet& pet, Ring& ring, CampfireGuest& guest, float dt) {
    const float level = pet.feet_y(strip_ground_y(world, pet.x));
    const bool may_sit = pet.active && !pet.carried && !pet.busy() && !pet.engaged() && !pet.ground_override &&
                         !pet.climb && pet.vy == 0 && pet.stand_look_left <= 0 && std::fabs(level - ring.fire_y) < 24;
    if (!may_sit) {
        guest.seat_time = 0;
        guest.walking = false;
        return;
    }
    const float distance = std::fabs(pet.x - ring.fire_x) / ring.scale;
    const bool passes = pet.action == PetAction::Sliding || pet.action == PetAction::Curl;
    const bool in_fire = in_campfire(world, pet.x);
    const bool too_close = in_fire && !passes;
    const bool has_place = ring.is_free(pet.x);
    const float side = pet.x >= ring.fire_x ? 1.0f : -1.0f;
    std::optional<Seat> seat;
    // Whoever a tree keeps from the fire has no seat there.
    const bool beside_it = distance < near_fire && pet.x >= ring.low && pet.x <= ring.high;
    if (too_close || (beside_it && (guest.walking || !has_place))) seat = ring.find_seat(side);
    // With no seat to be had, a walker leaves the fire the way it faces rather than turning back.
    if (too_close && !seat) seat = ring.way_out(pet.action == PetAction::Walk ? pet.facing : side);
    if (seat) {
        go_to_seat(pet, *seat, ring, guest, too_close, dt);
    } else if (has_place && !in_fire && distance <= ring_outer) {
        stay_in_ring(pet, ring, guest);
    } else {
        guest.seat_time = 0;
        guest.walking = false;
    }
}

}  // namespace

void campfire_phase(World& world, StepContext& step) {
    if (!world.campfire.enabled || !std::isfinite(world.campfire.x)) return;
    Ring ring = find_ring(world);
    for (size_t i = 0; i < std::min(world.companions.size(), world.campfire_guests.size()); ++i) {
        CampfireGuest& guest = world.campfire_guests[i];
        pass_time(guest, step.dt);
        gather(world, world.companions[i], ring, guest, step.dt);
    }
}
