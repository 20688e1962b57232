/*
 * Walks idle figures out of what stands on the ground. `clearance_phase` lists the ground things
 * with a body, then moves each companion that is inside one a step towards the nearest free place,
 * and the fox after them. No target is kept: the search runs anew each step from where the figure
 * has got to. The list is shared and the order matters, since the stage of a running scene is
 * added to it after the companions, so that it keeps out the fox and not the actors.
 */
#include "base/num.h"
#include "world/companions/fox_step.h"
#include "world/companions/spacing.h"
#include "world/ground_things.h"
#include "world/queries.h"
#include "world/tick/tick.h"
#include "world/unit_frame.h"

#include <algorithm>
#include <cmath>
#include <limits>

// Nobody stands inside a tree, a snowman or a toy: who does walks out to the nearest free place.

namespace {

constexpr float fox_half_width = 22;
constexpr float walking_speed = 110;

struct Thing {
    float x = 0;
    float half_width = 0;
    float ground_y = 0;
    bool cosy = false;  // one may stand close to it; companions have seats there
};

struct Things {
    std::vector<Thing> list{};
    float scale = 1;

    // The comparison is strict, so a figure exactly at the edge is free and isn't sent on. Without
    // `by_cosy_too` cosy things don't count; that decides whether a companion has to leave, while
    // the search for its new place counts them.
    bool blocked(float x, float level, float half_width, bool by_cosy_too = true) const {
        return std::any_of(list.begin(), list.end(), [&](const Thing& thing) {
            return std::fabs(level - thing.ground_y) < 24 * scale &&
                   std::fabs(x - thing.x) < reach(thing, half_width) && (by_cosy_too || !thing.cosy);
        });
    }

    // Free ground around a place that isn't blocked.
    float room_at(float x, float level, float half_width) const {
        Span room{-std::numeric_limits<float>::infinity(), std::numeric_limits<float>::infinity()};
        for (const Thing& thing : list) {
            if (!(std::fabs(level - thing.ground_y) < 24 * scale)) continue;
            if (thing.x < x) {
                room.x0 = std::max(room.x0, thing.x + reach(thing, half_width));
            } else {
                room.x1 = std::min(room.x1, thing.x - reach(thing, half_width));
            }
        }
        // Trees of half-width 10 at 100 and 150 leave a figure of half-width 12 the places from
        // 122 to 128, so 6. A side without a thing stays infinite.
        return room.x1 - room.x0;
    }

    // Half-widths of 20 and 16 keep 36 px apart; if the thing is cosy, 20 will do.
    static float reach(const Thing& thing, float half_width) {
        return thing.half_width + (thing.cosy ? 0 : half_width);
    }
};

Things find_things(const World& world) {
    Things things{.scale = unit_scale(world)};
    for (const GroundThing& thing : ground_things(world)) {
        if (thing.body > 0) things.list.push_back({thing.x, thing.body, ground_at(world, thing.x), thing.cosy});
    }
    return things;
}

// Where others act out a story without the fox.
std::optional<Thing> stage_of_others(const World& world) {
    const SceneDirector& director = world.scene_director;
    if (!director.running() || director.claims_fox()) return std::nullopt;
    const float room = 24 * unit_scale(world);
    // Starts turned inside out, so the first actor sets both ends. Actors at 300 and 420 give 276
    // to 444 at scale 1: middle 360, half-width 84. Without an actor among the companions the
    // half-width stays far below 0 and blocks nothing.
    Span stage{std::numeric_limits<float>::max(), std::numeric_limits<float>::lowest()};
    for (const size_t actor : director.scene->cast) {
        if (actor >= world.companions.size()) continue;
        const float x = world.companions[actor].x;
        stage = {std::min(stage.x0, x - room), std::max(stage.x1, x + room)};
    }
    const float middle = (stage.x0 + stage.x1) / 2;
    return Thing{middle, stage.x1 - middle, ground_at(world, middle)};
}

// None when it may stay, or when there is no room anywhere.
std::optional<float> scan_free_spot(const Things& things, float x, float level, float half_width, Span range) {
    if (!things.blocked(x, level, half_width)) return std::nullopt;
    const float step = 4 * things.scale;
    // Enough to get from one end of the range to the other. Needs a scale above 0, or the loop
    // wouldn't advance, and a range that isn't turned over.
    const float reach = std::max(range.x1 - range.x0, 0.0f) + step;
    for (float way = step; way <= reach; way += step) {
        // From 100 at scale 1 it tries 104, 96, 108, 92; at equal distance the right side wins.
        // Past an end of the range, the end itself is tried.
        for (const float candidate : {x + way, x - way}) {
            const float place = clamp_to(candidate, range.x0, range.x1);
            // A gap narrower than a step would be found from here and missed from there.
            const bool fits = !things.blocked(place, level, half_width);
            if (fits && things.room_at(place, level, half_width) >= step) return place;
        }
    }
    return std::nullopt;
}

// Of the monitor under x, without the desktop icons.
Span free_range(const World& world, float x, float margin) {
    const size_t strip_number = nearest_strip(world, x);
    const StripFrame strip = strip_frame(world, strip_number);
    const float high = strip.left + strip.width - margin;
    const float low = strip.left + icon_band_on(world, strip_number) + margin;
    // If the icons leave no room, both ends are `high`: one place is left, not a range turned
    // over.
    return {std::min(low, high), high};
}

// As far as it gets without walking through somebody.
Span way_between_others(const World& world, const Pet& pet, float level, Span range) {
    const float scale = unit_scale(world);
    // Two with a personal width of 30 keep 0.9 * (30 + 30) = 54 unit px apart. With neighbours
    // close on both sides the range can turn over, which `clear_companion` takes as no way out.
    const auto stop_at = [&](float x, float other_level, float width) {
        if (!(std::fabs(other_level - level) < 32 * scale)) return;
        const float room = 0.9f * (companion_profile(pet.species).personal_width + width) * scale;
        if (x >= pet.x) {
            range.x1 = std::min(range.x1, x - room);
        } else {
            range.x0 = std::max(range.x0, x + room);
        }
    };
    for (const Pet& other : world.companions) {
        // Compared by address: `pet` has to be the element of the list, as a copy would stand in
        // its own way.
        if (&other == &pet || !other.active || other.carried || !std::isfinite(other.x)) continue;
        stop_at(other.x, other.feet_y(ground_at(world, other.x)), companion_profile(other.species).personal_width);
    }
    const Fox& fox = world.fox;
    if (fox.is_free() && std::isfinite(fox.x)) {
        stop_at(fox.x, feet_on_snow(world, fox.x, fox.y), fox_personal_width);
    }
    return range;
}

// One step of the way out; true while it walks.
template <typename T>
bool step_out(T& figure, float place, float scale, float dt) {
    const float way = place - figure.x;
    const float step = walking_speed * scale * dt;
    figure.vx = 0;
    // From 10 px away, at 35 frames a second and scale 1, three steps of 3.1 px return true; the
    // fourth call covers the last 0.6 px exactly and returns false.
    if (!(std::fabs(way) > step)) {
        figure.x = place;
        return false;
    }
    figure.facing = way >= 0 ? 1.0f : -1.0f;
    figure.x += figure.facing * step;
    return true;
}

bool may_move(const Pet& pet, float scale) {
    if (!pet.active || pet.carried || pet.busy() || pet.engaged() || pet.perch || pet.climb || pet.ground_override ||
        pet.play || pet.red_dot_active || pet.stand_look_left > 0 || !std::isfinite(pet.x)) {
        return false;
    }
    if (pet.action == PetAction::Stand) return has_way(pet, pet.facing);  // else it waits to walk on
    if (is_at_ease(pet.action)) return true;
    switch (pet.action) {
        case PetAction::Hop:
        case PetAction::Digging:
        case PetAction::Sliding:
        case PetAction::Bound:
        case PetAction::Tumble:
            return false;
        default:
            // `step_out` sets `vx` to 0, so a walk begun here doesn't fail this test in the next
            // frame.
            return std::fabs(pet.vx) < 4 * scale;
    }
}

void clear_companion(const World& world, const Things& things, Pet& pet, float dt) {
    if (!may_move(pet, things.scale)) return;
    const Span range = free_range(world, pet.x, pet_left_end * things.scale);
    const float level = pet.feet_y(ground_at(world, pet.x));
    const float half_width = companion_profile(pet.species).half_width * things.scale;
    if (!things.blocked(pet.x, level, half_width, false)) return;
    const Span way = way_between_others(world, pet, level, range);
    if (way.x0 > way.x1) return;
    const std::optional<float> place = scan_free_spot(things, pet.x, level, half_width, way);
    if (!place) return;
    if (step_out(pet, *place, things.scale, dt)) {
        pet.action = PetAction::Walk;
        pet.anim_clock = wrap_phase(pet.anim_clock + 7.5f * dt);
    } else if (pet.action == PetAction::Walk) {
        pet.action = PetAction::Stand;
    }
}

// Not while it walks: it passes by, or bumps into a tree and hops away.
bool may_move(const Fox& fox) {
    if (!fox.is_free() || fox.ride || fox.climb || !std::isfinite(fox.x)) return false;
    switch (fox.state) {
        case FoxState::Wander:
        case FoxState::Dash:
        case FoxState::Flee:
        case FoxState::Stalk:
        case FoxState::Land:
            return false;
        default:
            return !on_windows_or_in_air(fox.state);
    }
}

void clear_fox(const World& world, const Things& things, Fox& fox, float dt) {
    if (!may_move(fox)) return;
    const Span range = free_range(world, fox.x, 46 * things.scale);
    const float level = feet_on_snow(world, fox.x, fox.y);
    const std::optional<float> place = scan_free_spot(things, fox.x, level, fox_half_width * things.scale, range);
    if (!place || !step_out(fox, *place, things.scale, dt)) return;
    // `may_move` refuses Wander, so the fox gets one step in the right direction here and is then
    // left to its own walk until its state changes.
    fox.state = FoxState::Wander;
    fox.leg_phase = wrap_phase(fox.leg_phase + 7.5f * dt);
}

}  // namespace

void clearance_phase(World& world, StepContext& step) {
    Things things = find_things(world);
    for (Pet& pet : world.companions) clear_companion(world, things, pet, step.dt);
    if (const std::optional<Thing> stage = stage_of_others(world)) things.list.push_back(*stage);
    const bool is_chased = world.yeti.active && world.yeti.mode == YetiMode::Chase;  // it ducks wherever it is
    if (!is_chased) clear_fox(world, things, world.fox, step.dt);
}
