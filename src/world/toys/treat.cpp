/*
 * Tosses treats into the world and sends a companion or the fox to eat them. drop_treat makes room
 * in the list, places the treat, chooses who comes and then its look, and sets that one running;
 * treat_phase later moves each treat on, first its fall and then its eater, and clears out the
 * eaten and the aged at the end. Of its eater a treat holds a target and an index, tested again at
 * each step; once the eater drops out, the target is Nobody and no other is sent. treat_fall_step
 * works in unit px, so fall converts before and after.
 */
#include "world/toys/treat.h"

#include "base/num.h"
#include "base/random.h"
#include "world/queries.h"
#include "world/tick/tick.h"
#include "world/unit_frame.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>

namespace {

bool is_one_of(auto value, std::initializer_list<decltype(value)> values) {
    return std::find(values.begin(), values.end(), value) != values.end();
}

// Who comes for it.

bool is_free(const Pet& pet) {
    using enum PetAction;
    // This is asked only when a treat is tossed. Later bring_companion tests less, so a pet on its
    // way doesn't lose the treat through its action or a ground_override.
    return pet.active && !pet.carried && !pet.busy() && !pet.engaged() && !pet.ground_override &&
           !is_one_of(pet.action, {Sleep, Digging, Sprawl, Curl});
}

bool is_free(const Fox& fox) {
    using enum FoxState;
    // bring_fox asks this at each step as well, so Dash, which run_to sets, has to be in the list,
    // or the fox would give up at the next step.
    return fox.is_free() && !fox.ride &&
           is_one_of(fox.state, {Wander, Dash, Idle, LieAwake, Doze, Beg, Wash, Cower, Bounce});
}

bool runs_already(const World& world, TreatTarget target, uint32_t companion) {
    return std::any_of(world.treats.begin(), world.treats.end(), [=](const TossedTreat& treat) {
        // There is one fox, so its index doesn't matter. The new treat isn't in the list yet and
        // can't count as its own rival.
        return treat.target == target && (target == TreatTarget::Fox || treat.companion == companion);
    });
}

// The nearest on the same monitor; `idle` leaves out those that run for another treat.
void choose_eater(const World& world, TossedTreat& treat, bool idle) {
    const size_t strip = nearest_strip(world, treat.x);
    float nearest = std::numeric_limits<float>::infinity();
    const auto comes = [&](TreatTarget target, uint32_t companion, float x) {
        const float distance = std::fabs(x - treat.x);
        // The first found wins a tie, companions by index and the fox last, and a NaN distance
        // never wins. If nobody passes, the target stays Nobody.
        if (nearest_strip(world, x) != strip || !(distance < nearest)) return;
        if (idle && runs_already(world, target, companion)) return;
        nearest = distance;
        treat.target = target;
        treat.companion = companion;
    };
    for (uint32_t i = 0; i < world.companions.size(); ++i) {
        if (is_free(world.companions[i])) comes(TreatTarget::Companion, i, world.companions[i].x);
    }
    if (is_free(world.fox)) comes(TreatTarget::Fox, 0, world.fox.x);
}

// What it is.

EmoteKind look_for(const World& world, const TossedTreat& treat) {
    if (treat.target == TreatTarget::Companion)
        return companion_profile(world.companions[treat.companion].species).treat;
    return std::array{EmoteKind::Fish, EmoteKind::Carrot, EmoteKind::Acorn}[treat.id % 3];
}

// What flies.

void add_ring(World& world, float x, float y, float vx, float vy, float angle, float life, float size) {
    if (world.wand_sparkles.size() >= most_wand_sparkles) return;
    world.wand_sparkles.push_back({x, y, vx, vy, angle, 0, life, size, WandSparkleKind::White});
}

void add_sparkles(World& world, Vec2 place, Vec2 speed, float lift) {
    for (int i = 0; i < 6; ++i) {
        const float x = place.x + rng_spread(16);
        const float y = place.y + rng_spread(12);
        world.particles.push_back(spawn_confetti(x, y, rng_spread(speed.x), speed.y * rng_unit() - lift));
    }
}

void add_glow(World& world, float x, float y) {
    world.particles.push_back(spawn_heart(x, y));
}

void spray_snow(World& world, const TossedTreat& treat) {
    const float scale = unit_scale(world);
    for (int i = 0; i < 3; ++i) {
        const float x = treat.x + rng_spread(12) * scale;
        const float vy = -(47 * rng_unit() + 28) * scale;
        world.particles.push_back(
            make_burst_particle(x, treat.rest_y - 2 * scale, rng_spread(96) * scale, vy, source_puff, 0));
    }
    add_ring(world, treat.x, treat.rest_y - 6 * scale, rng_spread(48) * scale, -(28 * rng_unit() + 24) * scale,
             two_pi * rng_unit(), 0.42f, 4);
}

void celebrate_toss(World& world, const TossedTreat& treat) {
    for (int i = 0; i < 4; ++i) {
        const float angle = static_cast<float>(i) * pi / 2;
        const float cosine = std::cos(angle);
        const float sine = std::sin(angle);
        add_ring(world, treat.x + 8 * cosine, treat.y + 6 * sine, 44 * cosine, 28 * sine - 30, angle, 0.55f, 4.4f);
    }
    add_sparkles(world, {treat.x, treat.y}, {150, 110}, 95);
    world.sound_cues.push_back(SoundCue::Pip);
}

void celebrate_meal(World& world, TossedTreat& treat) {
    const float scale = unit_scale(world);
    add_sparkles(world, {treat.x, treat.y}, Vec2{160, 115} * scale, 100 * scale);
    world.sound_cues.push_back(SoundCue::Pip);
    world.sound_cues.push_back(SoundCue::SnowThump);
    // Only a mark: treat_phase is still walking the list and removes the treat after its loop.
    treat.eaten = true;
}

// A companion on its way.

void be_keen(Pet& pet, float way) {
    pet.facing = way >= 0 ? 1.0f : -1.0f;
    pet.action = PetAction::Hop;
    pet.mood = Mood::InLove;
}

void send_to(World& world, Pet& pet, float x) {
    // While frame lives, the pet is measured at scale 1, and so must be the goal: at scale 2 a
    // treat at x 800 is go_to(400). The end of frame puts the pet back.
    const UnitFrame frame(world, pet, 0);
    pet.go_to(x / unit_scale(world));
}

void call_companion(World& world, Pet& pet, const TossedTreat& treat) {
    const float scale = unit_scale(world);
    send_to(world, pet, treat.x);
    // One that is there already would stand and beam instead of eating.
    pet.expression_hold = 0;
    if (pet.y <= 0) pet.y = treat.rest_y;
    be_keen(pet, treat.x - pet.x);
    pet.show_emote(EmoteKind::Heart, 0, 1.8f);
    pet.look_at = Vec2{treat.x, treat.rest_y - 10 * scale};
    if (std::fabs(pet.y - treat.rest_y) < 4 * scale && pet.vy >= 0) pet.vy = -135 * scale;
    pet.vx = pet.facing * 145 * scale;
}

void eat(World& world, Pet& pet, TossedTreat& treat) {
    const float scale = unit_scale(world);
    send_to(world, pet, pet.x);
    pet.vx = 0;
    be_keen(pet, treat.x - pet.x);
    pet.show_emote(EmoteKind::Heart, 0, 1.8f);
    pet.look_at.reset();
    if (pet.vy >= 0) pet.vy = -170 * scale;
    add_glow(world, pet.x, pet.feet_y(treat.rest_y) - 34 * scale);
    celebrate_meal(world, treat);
}

void chase(World& world, Pet& pet, const TossedTreat& treat, float dt) {
    const float scale = unit_scale(world);
    const float way = treat.x - pet.x;
    be_keen(pet, way);
    pet.look_at = Vec2{treat.x, treat.y};
    pet.anim_clock += 4 * dt;
    if (pet.emote_kind == EmoteKind::None) pet.show_emote(EmoteKind::Heart, 0, 1.4f);
    if (std::fabs(pet.feet_y(treat.rest_y) - treat.rest_y) <= 2 * scale) {
        // Steps are made only from the snow, at 145 unit px a second: 2.9 px in 0.02 s at scale 1.
        // The last one is cut to the way left, so the pet doesn't run past the treat.
        const float step = std::min(std::fabs(way), 145 * scale * dt);
        pet.x = clamp_to(pet.x + pet.facing * step, treat.min_x, treat.max_x);
        pet.vy = -115 * scale;
    }
    pet.vx = pet.facing * 145 * scale;
}

bool in_reach(const World& world, const TossedTreat& treat, float x, float reach) {
    const float scale = unit_scale(world);
    // A treat in flight can't be snatched until it is within 28 unit px of the snow line; it
    // usually starts 66 above it.
    return std::fabs(treat.x - x) <= reach * scale && treat.y >= treat.rest_y - 28 * scale;
}

void bring_companion(World& world, TossedTreat& treat, float dt) {
    Pet* pet = treat.companion < world.companions.size() ? &world.companions[treat.companion] : nullptr;
    if (!pet || !pet->active || pet->carried || pet->busy() || pet->engaged()) {
        treat.target = TreatTarget::Nobody;
        return;
    }
    pet->clear_play();
    if (in_reach(world, treat, pet->x, 22)) {
        eat(world, *pet, treat);
    } else {
        chase(world, *pet, treat, dt);
    }
}

// The fox.

void run_to(Fox& fox, float x, float least_time) {
    fox.facing = x >= fox.x ? 1.0f : -1.0f;
    fox.turn = 0;
    fox.state = FoxState::Dash;
    // This only lengthens the dash. bring_fox asks for at least 1.2 s at each step, while call_fox
    // sets 0 first to get exactly 4 s.
    fox.state_time = std::max(fox.state_time, least_time);
}

void call_fox(World& world, const TossedTreat& treat) {
    Fox& fox = world.fox;
    const float scale = unit_scale(world);
    if (fox.y <= 0) fox.y = treat.rest_y;
    fox.state_time = 0;
    run_to(fox, treat.x, 4);
    add_bubble(world.bubbles, fox.x, fox.y - 54 * scale, 1.6f, BubbleIcon::Heart);
    add_glow(world, fox.x, fox.y - 38 * scale);
}

void bring_fox(World& world, TossedTreat& treat) {
    Fox& fox = world.fox;
    const float scale = unit_scale(world);
    if (!is_free(fox)) {
        treat.target = TreatTarget::Nobody;
        return;
    }
    const float feet = fox.feet_y(treat.rest_y);
    if (in_reach(world, treat, fox.x, 26)) {
        fox.state = FoxState::Bounce;
        fox.state_clock = 0;
        fox.state_time = 1.5f;
        fox.puff_cooldown = 1;
        add_glow(world, fox.x, feet - 42 * scale);
        add_bubble(world.bubbles, fox.x, feet - 56 * scale, 2, BubbleIcon::Heart);
        celebrate_meal(world, treat);
        return;
    }
    run_to(fox, treat.x, 1.2f);
    if (fox.puff_cooldown > 0) return;
    fox.puff_cooldown = 1.2f;
    add_bubble(world.bubbles, fox.x, feet - 54 * scale, 1.2f, BubbleIcon::Heart);
}

// Lengths are unit px while it falls.
bool fall(const World& world, TossedTreat& treat, float dt) {
    const float scale = unit_scale(world);
    const auto measure = [&](float factor) {
        // All seven must change together, or the snow line and the ends no longer fit the place.
        // At scale 2 a rest_y of 1000 is 500 for the step and 1000 again after it.
        for (float* length : {&treat.x, &treat.y, &treat.vx, &treat.vy, &treat.rest_y, &treat.min_x, &treat.max_x}) {
            *length *= factor;
        }
    };
    if (scale != 1) measure(1 / scale);
    const bool bounced = treat_fall_step(treat, dt);
    if (scale != 1) measure(scale);
    return bounced;
}

void step_treat(World& world, TossedTreat& treat, float dt) {
    if (fall(world, treat, dt)) spray_snow(world, treat);
    if (treat.target == TreatTarget::Companion) bring_companion(world, treat, dt);
    if (treat.target == TreatTarget::Fox) bring_fox(world, treat);

    // The eater came too late, so it stops staring at the place. The index is good here, as
    // bring_companion has just tested it; eat resets the look itself.
    if (treat.age >= TossedTreat::life && !treat.eaten && treat.target == TreatTarget::Companion) {
        world.companions[treat.companion].look_at.reset();
    }
}

}  // namespace

void drop_treat(World& world, float x) {
    constexpr size_t most_treats = 6;
    if (!std::isfinite(x)) x = world.world_width / 2;
    const float scale = unit_scale(world);
    const StripFrame strip = strip_frame(world, nearest_strip(world, x));
    std::vector<TossedTreat>& treats = world.treats;
    // The oldest goes before the choice is made, so its runner counts as idle again unless it has
    // another treat.
    if (treats.size() >= most_treats) treats.erase(treats.begin());

    TossedTreat treat;
    treat.id = world.next_treat_id++;
    treat.min_x = strip.left + 36 * scale;
    // On a monitor from 960 to 1920 at scale 1 this gives 996 to 1884. One narrower than 72 unit
    // px would put the right end before the left, so both then meet at min_x.
    treat.max_x = std::max(strip.left + strip.width - 36 * scale, treat.min_x);
    treat.x = clamp_to(x, treat.min_x, treat.max_x);
    treat.rest_y = ground_at(world, treat.x);
    treat.y = std::max(treat.rest_y - 66 * scale, 24.0f);
    treat.vx = rng_spread(20) * scale;
    treat.vy = -110 * scale;
    treat.spin = rng_spread(10);
    // First only those who run for nothing yet are asked; a second try takes the nearest of all
    // that are free.
    for (const bool idle : {true, false}) {
        if (treat.target == TreatTarget::Nobody) choose_eater(world, treat, idle);
    }
    treat.look = look_for(world, treat);

    treats.push_back(treat);
    celebrate_toss(world, treat);
    if (treat.target == TreatTarget::Companion) call_companion(world, world.companions[treat.companion], treat);
    if (treat.target == TreatTarget::Fox) call_fox(world, treat);
}

bool treat_fall_step(TossedTreat& treat, float dt) {
    if (!(dt > 0) || !std::isfinite(dt)) return false;
    dt = std::min(dt, 0.1f);
    // Age counts on while it rests, as this is what ends its stay.
    treat.age += dt;
    if (treat.resting && treat.vy >= 0) return false;

    treat.vy += 680 * dt;
    treat.x += treat.vx * dt;
    treat.y += treat.vy * dt;
    treat.angle += treat.spin * dt;
    if (treat.x < treat.min_x) {
        treat.x = treat.min_x;
        treat.vx = 0.5f * std::fabs(treat.vx);
    } else if (treat.x > treat.max_x) {
        treat.x = treat.max_x;
        treat.vx = -0.5f * std::fabs(treat.vx);
    }
    if (treat.y < treat.rest_y - 4.2f) return false;

    treat.y = treat.rest_y - 4.2f;
    // Tossed at scale 1 from 66 above the snow, it lands at about 310, leaves at 140, comes down
    // again and leaves at 63, and then is too slow and rests after two bounces.
    if (treat.vy > 85 && treat.bounces < 3) {
        treat.vx *= 0.65f;
        treat.vy *= -0.45f;
        treat.spin *= 0.55f;
        ++treat.bounces;
        return true;
    }
    treat.vx = treat.vy = treat.spin = 0;
    treat.resting = true;
    // It comes to lie upright, at the nearest whole turn: 7.0 becomes 6.28.
    treat.angle = std::round(treat.angle / two_pi) * two_pi;
    // True only for a landing without a bounce before, so a soft landing sprays snow too, but
    // settling after a bounce doesn't.
    return treat.bounces == 0;
}

void treat_phase(World& world, StepContext& step) {
    if (!(step.dt > 0) || !std::isfinite(step.dt)) return;
    for (TossedTreat& treat : world.treats) step_treat(world, treat, std::min(step.dt, 0.1f));
    std::erase_if(world.treats, [](const TossedTreat& treat) { return treat.eaten || treat.age >= TossedTreat::life; });
}
