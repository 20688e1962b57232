/*
 * Leads companions near the campfire to seats, lets them warm themselves for a while and makes
 * them pause before the next sitting. Each step, campfire_phase builds one Ring with the ground
 * beside the fire and the yeti and fox as obstacles, then goes through the companions in order.
 * Sitting reaches the timers of one companion, and gather decides whether it walks to a seat,
 * stays or gets up. Whoever stays or heads for a seat adds that place to the ring, so earlier
 * companions choose first and later ones fit in around them.
 */
#include "base/num.h"
#include "base/random.h"
#include "world/queries.h"
#include "world/tick/tick.h"
#include "world/unit_frame.h"

#include <algorithm>
#include <cmath>

// Around the campfire there is a ring of seats. Companions sit down there for a while, warm themselves and go again.

namespace {

constexpr float seat_width = 34;  // unit px to each side
constexpr float seated = 4;       // s, as long as nothing else comes up
constexpr float pause = 12;       // s until the next sitting
constexpr float ring_inner = 38;  // unit px from the fire
constexpr float ring_outer = 68;
constexpr float near_fire = 86;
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

    // Two companions need 68 unit px between them, 34 for each. Seats at 50 and 122 on the same
    // side are 72 apart, so one doesn't block the other.
    bool is_free(float x) const {
        return std::none_of(taken.begin(), taken.end(), [&](const Obstacle& other) {
            return std::fabs(x - other.x) < other.half_width + seat_width * scale;
        });
    }

    // The near seats come first, its own side before the other, then the far ones. If none is free
    // it shares the first that lies on the ground; if none lies there, the near seat is moved to
    // the edge of the ground.
    Seat find_seat(float side) const {
        const std::array<Seat, 4> seats{{{fire_x + 50 * scale * side, side},
                                         {fire_x - 50 * scale * side, -side},
                                         {fire_x + 122 * scale * side, side},
                                         {fire_x - 122 * scale * side, -side}}};
        const auto inside = [&](const Seat& seat) { return seat.x >= low && seat.x <= high; };
        for (const Seat& seat : seats) {
            if (inside(seat) && is_free(seat.x)) return seat;
        }
        const auto any = std::find_if(seats.begin(), seats.end(), inside);
        return any != seats.end() ? *any : Seat{clamp_to(seats[0].x, low, high), side};
    }
};

Ring find_ring(const World& world) {
    constexpr float edge = 22;
    Ring ring{.fire_x = world.campfire.x, .scale = unit_scale(world)};
    ring.fire_y = ground_at(world, ring.fire_x);
    const size_t strip_number = nearest_strip(world, ring.fire_x);
    const StripFrame strip = strip_frame(world, strip_number);
    ring.high = strip.left + strip.width - edge;
    // Kept from passing high, or find_seat would clamp to a reversed range when the icons leave no
    // room.
    ring.low = std::min(strip.left + icon_band_on_strip_index(world, strip_number) + edge, ring.high);

    const float reach = 120 * ring.scale;
    if (world.yeti.active && std::fabs(world.yeti.x - ring.fire_x) < reach) ring.take(world.yeti.x, 48);
    if (world.fox.present && std::fabs(world.fox.x - ring.fire_x) < reach) ring.take(world.fox.x, 38);
    return ring;
}

// Timers of the companions that have some; the others never get a seat for long.
struct Sitting {
    float* seat_time = nullptr;
    float* rest_time = nullptr;
    bool* walking = nullptr;

    // Past the end of the timers the pointers stay null: the methods then do nothing and the
    // questions answer false.
    Sitting(World& world, size_t index) {
        if (index >= world.campfire_seat_time.size()) return;
        seat_time = &world.campfire_seat_time[index];
        rest_time = &world.campfire_rest_time[index];
        walking = &world.campfire_walking[index];
    }

    void tick(float dt) const {
        if (!seat_time) return;
        if (*seat_time > 0) {
            *seat_time = std::max(*seat_time - dt, 0.0f);
            // Only a sitting that runs out starts the pause; get_up ends one without it.
            if (*seat_time <= 0) *rest_time = pause;
        } else {
            *rest_time = std::max(*rest_time - dt, 0.0f);
        }
    }
    void sit() const {
        if (seat_time) *seat_time = seated;
    }
    void get_up() const {
        if (seat_time) *seat_time = 0;
    }
    void walk(bool on) const {
        if (walking) *walking = on;
    }
    bool is_walking() const { return walking && *walking; }
    bool is_seated() const { return seat_time && *seat_time > 0; }
    bool has_rested() const { return rest_time && *rest_time <= 0; }
};

void warm_itself(Pet& pet, const Ring& ring, float facing) {
    pet.facing = facing;
    pet.vx = 0;
    pet.action = PetAction::Attend;
    pet.mood = Mood::Content;
    pet.look_at = Vec2{ring.fire_x, ring.fire_y - 14};
}

void go_to_seat(Pet& pet, Ring& ring, const Sitting& sitting, float dt) {
    const Seat seat = ring.find_seat(pet.x >= ring.fire_x ? 1.0f : -1.0f);
    const float way = seat.x - pet.x;
    if (std::fabs(way) > 3) {
        pet.facing = way >= 0 ? 1.0f : -1.0f;
        pet.action = PetAction::Walk;
        pet.vx = 0;
        // The last step is cut to the way that is left, so it doesn't run past the seat and have
        // to turn back.
        pet.x += pet.facing * std::min(walking_speed * dt, std::fabs(way));
        pet.anim_clock = wrap_phase(pet.anim_clock + 7.5f * dt);
        sitting.walk(true);
    } else {
        pet.x = seat.x;
        pet.interjection_cooldown = std::max(pet.interjection_cooldown, seated);
        warm_itself(pet, ring, -seat.side);
        sitting.sit();
        sitting.walk(false);
    }
    // Taken while it is still on the way, so the next companion looks for another seat.
    ring.take(seat.x, seat_width);
}

void stay_in_ring(Pet& pet, Ring& ring, const Sitting& sitting) {
    sitting.walk(false);
    ring.take(pet.x, seat_width);
    // Relies on the order of PetAction: a companion in a pose from Sit on isn't drawn into a new
    // sitting.
    if (sitting.has_rested() && pet.action < PetAction::Sit && !sitting.is_seated()) sitting.sit();
    if (!sitting.is_seated()) return;
    warm_itself(pet, ring, ring.fire_x >= pet.x ? 1.0f : -1.0f);
    if (pet.emote_kind == EmoteKind::None && rng_unit() < 0.008f) pet.show_emote(EmoteKind::Heart, 0, 2);
}

void gather(const World& world, Pet& pet, Ring& ring, const Sitting& sitting, float dt) {
    const float level = pet.feet_y(strip_ground_y(world, pet.x));
    const bool may_sit = pet.active && !pet.carried && !pet.busy() && !pet.engaged() && !pet.ground_override &&
                         std::fabs(level - ring.fire_y) < 24;
    if (!may_sit) {
        sitting.get_up();
        sitting.walk(false);
        return;
    }
    // Divided by the scale, so that it can be compared with the ring's constants in unit px.
    const float distance = std::fabs(pet.x - ring.fire_x) / ring.scale;
    const bool too_close = distance < ring_inner && pet.action != PetAction::Sliding && pet.action != PetAction::Hop;
    // Its own place isn't in the ring yet, so is_free sees only the yeti, the fox and companions
    // handled before it. A taken place sends it to a seat even if its distance is right.
    if (too_close || (distance < near_fire && (sitting.is_walking() || !ring.is_free(pet.x)))) {
        go_to_seat(pet, ring, sitting, dt);
    } else if (distance >= ring_inner && distance <= ring_outer) {
        stay_in_ring(pet, ring, sitting);
    } else {
        sitting.get_up();
    }
}

}  // namespace

void campfire_phase(World& world, StepContext& step) {
    if (!world.campfire.enabled || !std::isfinite(world.campfire.x)) return;
    // Made anew each step, so taken places don't carry over; the timers and walking flags in the
    // world do.
    Ring ring = find_ring(world);
    for (size_t i = 0; i < world.companions.size(); ++i) {
        const Sitting sitting(world, i);
        sitting.tick(step.dt);
        gather(world, world.companions[i], ring, sitting, step.dt);
    }
}
